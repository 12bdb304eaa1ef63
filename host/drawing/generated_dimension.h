// Where a dimension comes from that a part or an application has offered to the drawing.
#pragma once

#include "host/drawing/view.h"
#include "host/part/product.h"

class QORIBRepAccess;
using QORIBRepAccess_var = QORVar<QORIBRepAccess>;

// Answered by the containers of drawings. Makes a feature that tells where a dimension comes from: give it to the
// dimension, which becomes its father.
QOR_INTERFACE(QORIDrwFactory)
class QORIDrwFactory : public QORInterface<QORIDrwFactory> {
 public:
  virtual HRESULT Create(const GUID& iid, void** object) = 0;  // one reference
};

QOR_INTERFACE(QORIDftGenDimInfo)
class QORIDftGenDimInfo : public QORInterface<QORIDftGenDimInfo> {
 public:
  // What offers the dimension (a feature, constraint or parameter), the product that shows it, the object that the
  // dimension was made from, and a second feature when it lies between two. All but the first may be null.
  virtual HRESULT SetFeatureData(const QORBaseUnknown_var& constraintOrParameter, const QORIProduct_var& product,
                                 const QORBaseUnknown_var& object, const QORBaseUnknown_var& second) = 0;
  virtual HRESULT GetFeatures(QORISpecObject_var& first, QORISpecObject_var& second) = 0;  // E_FAIL: the first is gone
  virtual QORBaseUnknown_var GetRecordedObject() = 0;
  virtual HRESULT GetDescribedProduct(QORIProduct_var& product) = 0;  // E_UNEXPECTED: none

  virtual HRESULT SetIdentifier(const QORUnicodeString& identifier) = 0;
  virtual HRESULT GetIdentifier(QORUnicodeString& identifier) = 0;  // E_FAIL: it was never set

  // The object whose changes concern the dimension: what offers it, unless another one is described. The transformation
  // may be null.
  virtual HRESULT SetDescribedObject(const QORBaseUnknown_var& object, const QORUnicodeString& name,
                                     const QORMathTransformation* transformation) = 0;
  virtual HRESULT GetDescribedObject(QORBaseUnknown_var& object) = 0;  // E_FAIL: gone
  // From the object into the space of the view: new, or null when nothing lies between them.
  virtual QORMathTransformation* GetTransfo(const QORIView_var& view) = 0;

  virtual HRESULT SetBRepAccess(const QORBaseUnknown_var& access) = 0;
  virtual QORBaseUnknown_var GetBRepAccess() = 0;

  // Leads all links out of the drawing to the objects of the same names in that document. E_FAIL, and no change, when
  // one is missing there.
  virtual HRESULT Reroute(const QORIDocId_var& document) = 0;
};

// What old drawings keep in its place.
QOR_INTERFACE(QORIDftGen3DTransfoStable)
class QORIDftGen3DTransfoStable : public QORInterface<QORIDftGen3DTransfoStable> {
 public:
  virtual HRESULT GetTransfo(QORMathTransformation& transformation) = 0;  // E_FAIL: none is stored
};
QOR_INTERFACE(QORIDftGen2DTo3DStabilizer)
class QORIDftGen2DTo3DStabilizer : public QORInterface<QORIDftGen2DTo3DStabilizer> {};
QOR_INTERFACE(QORIDrwImportedGeometry)
class QORIDrwImportedGeometry : public QORInterface<QORIDrwImportedGeometry> {};

// Transformations as twelve numbers in an attribute: three columns, then the translation.
HRESULT QORStoreTransformation(const QORBaseUnknown* feature, const QORMathTransformation* transformation);
std::unique_ptr<QORMathTransformation> QORReadTransformation(const QORBaseUnknown* feature);  // null: none
