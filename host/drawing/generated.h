// What generated views answer beside the interfaces of every view.
#pragma once

#include "host/drawing/view.h"

class QORFace;
using QORFace_var = QORVar<QORFace>;
class QOREdge;
using QOREdge_var = QORVar<QOREdge>;
class QORVertex;
using QORVertex_var = QORVar<QORVertex>;
class QORCell;
using QORCell_var = QORVar<QORCell>;
class QORPCurve;
using QORPCurve_var = QORVar<QORPCurve>;
QOR_INTERFACE(QORIDrawItem)
using QORListValQORIDrawItem_var = QORList<QORIDrawItem_var>;
class QOR2DBoundingBox;

QOR_INTERFACE(QORIDftView)
class QORIDftView : public QORInterface<QORIDftView> {};  // ask it for QORIDftGenView

QOR_INTERFACE(QORIDftGenView)
class QORIDftGenView : public QORInterface<QORIDftGenView> {
 public:
  virtual QORIDftGenData_var GetGenerationData() = 0;
};

// Opened around a series of questions to a generated view.
class QORDftGenContext : public QORImplements<> {
  QOR_CLASS(QORDftGenContext, QORBaseUnknown, QORImplementation)
};
struct QORDftGenContextToolbox {
  // A new context with one reference.
  static HRESULT CreateGenContext(const QORIView_var& view, QORDftGenContext** context, void* = nullptr, int = 0);
  // Before the geometry that an application keeps on its features is asked for in that view: there is nothing to bring
  // up to date.
  static HRESULT UpdateContextForGVSAccessFromView(const QORIView_var& view, QORDftGenContext* context);
};

// Tell that a view is generated.
QOR_INTERFACE(QORIDftGenParamAccess)
class QORIDftGenParamAccess : public QORInterface<QORIDftGenParamAccess> {};
QOR_INTERFACE(TrivexGenerativeViewBehavior)
class TrivexGenerativeViewBehavior : public QORInterface<TrivexGenerativeViewBehavior> {};

// Where products stand in the view. Questions are asked between Begin and End; outside: E_UNEXPECTED.
QOR_INTERFACE(QORIDftGenViewLinksAnalyzer)
class QORIDftGenViewLinksAnalyzer : public QORInterface<QORIDftGenViewLinksAnalyzer> {
 public:
  virtual HRESULT Begin(QORDftGenContext* context) = 0;
  virtual HRESULT End() = 0;
  // A new transformation from the product's own axes into those of the view's source.
  virtual HRESULT GetProductTransfo(const QORIProduct_var& product, int flag,
                                    QORMathTransformation*& transformation) = 0;
};

// A line of a generated view: it shows an edge of a part or the silhouette of a face. Also answers the interfaces of 2D
// curves.
class QORIDrawItem : public QORInterface<QORIDrawItem> {
 public:
  virtual QORPCurve_var GetGeometry() = 0;   // in the drawing's container of geometry
  virtual QORIProduct_var GetProduct() = 0;  // what the line belongs to
};
// For whoever generates a view: a new item of it that shows a copy of the curve. Null when the curve can't be copied.
QORIDrawItem_var QORMakeDrawItem(const QORIView_var& view, const QORPCurve_var& curve, const QORIProduct_var& product);

// The items that a view shows: one for each visible edge, silhouette and vertex of its products. Lists are appended to.
QOR_INTERFACE(QORIHlrView)
class QORIHlrView : public QORInterface<QORIHlrView> {
 public:
  virtual HRESULT SetOption(int = 0) = 0;
  virtual void GetItems(QORListValQORIDrawItem_var& items) = 0;
  virtual void GetItemsOfFace(const QORFace_var& face, const QORIProduct_var& product,
                              QORListValQORIDrawItem_var& items) = 0;
  virtual void GetItemsOfEdge(const QOREdge_var& edge, const QORIProduct_var& product,
                              QORListValQORIDrawItem_var& items) = 0;
  virtual void GetItemsOfVertex(const QORVertex_var& vertex, const QORIProduct_var& product,
                                QORListValQORIDrawItem_var& items) = 0;
  virtual void GetItemsOfElement(const QORBaseUnknown_var& element, QORListValQORIDrawItem_var& items,
                                 QORBaseUnknown* = nullptr, QORBaseUnknown* = nullptr) = 0;
  virtual QORListValQORIDrawItem_var* GetItemsOfProduct(
      const QORIProduct_var& product) = 0;  // new, the caller deletes it
  virtual QOR2DBoundingBox* GetBox() = 0;   // new, in view coordinates; null when empty
  virtual HRESULT GetData(void*& data) = 0;
  virtual int IsHlrOn() = 0;
  virtual void SetCellHidden(const QORCell_var& cell, const QORIProduct_var& product, int hidden) = 0;
};

QOR_INTERFACE(QORIDrwResult)
class QORIDrwResult : public QORInterface<QORIDrwResult> {
 public:
  virtual QORIHlrView_var GetHlrView() = 0;  // null before the first generation
};
