// A thread of a part as a dimension measures it. No feature of the drawing has its shape: it is computed from the part.
#pragma once

#include <memory>

#include "host/drawing/generated_dimension.h"
#include "host/math/math3d.h"
#include "interfaces/dimension.h"

class QORGeometry;
using QORGeometry_var = QORVar<QORGeometry>;
class QORGeoFactory;
using QORGeoFactory_var = QORVar<QORGeoFactory>;
class QORIDrawItem;
using QORIDrawItem_var = QORVar<QORIDrawItem>;
class QORIDrwThread;
using QORIDrwThread_var = QORVar<QORIDrwThread>;

// The thread as it was when this object was made, whatever becomes of the part.
class QORDftVolatileFeatureDimRep : public QORImplements<> {
  QOR_CLASS(QORDftVolatileFeatureDimRep, QORBaseUnknown, QORImplementation)

 public:
  // From a drawn thread or a path that ends there, an item that shows a thread, or what a dimension keeps of its
  // thread. The version is that of the dimension, -1 of a new one. E_FAIL: it is no thread.
  static HRESULT CreateRepresentation(const QORBaseUnknown_var& element, QORIDrwDimRepresentation_var& representation,
                                      int version);

  QORDftVolatileFeatureDimRep(const QORISpecObject_var& itemOrThread, int version);
  QORDftVolatileFeatureDimRep(const QORIDftGenDimInfo_var& info, int version);

  // The cylinder around the thread, in the coordinates of its part; the same each time. E_FAIL: it has no size.
  HRESULT GetThreadGeometry(QORGeometry_var& geometry);
  // What stands in place of the value, as "M10". Untouched when the thread has no such name, and for its length.
  HRESULT GetThreadText(QORUnicodeString& text, QORDrwDimType kind) const;
  HRESULT GetView(QORIView_var& view) const;
  // Where the part stands in its assembly, and how an aligned section turns it into the view. S_FALSE: it isn't moved.
  int GetProductToViewTransformation(QORMathTransformation& transformation) const;
  int GetUnfoldTransformation(QORMathTransformation& transformation) const;

  // What a dimension of this thread has to keep: a new feature, which the dimension is to own.
  HRESULT CreateGenDimInfo(QORIDftGenDimInfo_var& info) const;

 private:
  using Transformation = std::unique_ptr<QORMathTransformation>;
  struct Shape;

  bool IsThread() const;
  void TakeItem(const QORIDrawItem_var& item);
  void TakeDrawnThread(const QORIDrwThread_var& thread);
  void TakeAccess(const QORIDrwThread_var& thread);
  HRESULT ReadShape(Shape& shape) const;
  HRESULT TakeAxisOfFace(Shape& shape) const;

  int version_;
  QORIProduct_var product_;
  QORIView_var view_;
  Transformation productToView_, unfolding_;  // null: the identity
  QORGeometry_var cylinder_;                  // in no container: it goes with this object
  QORIBRepAccess_var access_;                 // to the face with the thread; may be null
  QORISpecObject_var feature_;                // of the part, that tells about the thread

  // What an item tells about where it comes from.
  QORISpecObject_var describedObject_, sourceElement_;
  QORUnicodeString describedName_;
  Transformation described_;  // of that object
};
