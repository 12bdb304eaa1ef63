// What generated views answer beside the interfaces of every view.
#pragma once

#include <vector>

#include "host/drawing/view.h"
#include "host/runtime/list.h"

class QORGeometry;
using QORGeometry_var = QORVar<QORGeometry>;
class QORCurve;
using QORCurve_var = QORVar<QORCurve>;
class QORPCurve;
using QORPCurve_var = QORVar<QORPCurve>;
class QORBody;
using QORBody_var = QORVar<QORBody>;
class QORCell;
using QORCell_var = QORVar<QORCell>;
class QORFace;
using QORFace_var = QORVar<QORFace>;
using QORListPtrQORFace = QORList<QORFace*>;
class QOREdge;
using QOREdge_var = QORVar<QOREdge>;
using QORListPtrQOREdge = QORList<QOREdge*>;
class QORVertex;
using QORVertex_var = QORVar<QORVertex>;
class QORIBasicTool;
using QORIBasicTool_var = QORVar<QORIBasicTool>;
class QORIBRepAccess;
using QORIBRepAccess_var = QORVar<QORIBRepAccess>;

QOR_INTERFACE(QORIDrawItem)
using QORListValQORIDrawItem_var = QORList<QORIDrawItem_var>;
struct QOR2DBoundingBox;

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

// Whether the product belongs to the assembly that the view shows. Another view may show the part alone.
bool QORIsBelowSource(const QORIView_var& view, const QORIProduct_var& product);

// The products through which the view shows the part behind the given one: the part's own root, or its components. Of
// these the same one as the given component, where the view shows that.
std::vector<QORIProduct_var> QORListProductsShowing(const QORIView_var& view, const QORIProduct_var& part);

// To what an item shows of its part. Null for other elements.
QORIBRepAccess_var QORGetAccessOf(const QORBaseUnknown_var& item);

// Named curves that a feature offers without having cells. Sought: the one nearest to the pick; E_FAIL when none is
// nearer than 1 mm.
QOR_INTERFACE(QORIDrwTmpGeomOnFeat)
class QORIDrwTmpGeomOnFeat : public QORInterface<QORIDrwTmpGeomOnFeat> {
 public:
  // The first is for a curve where a section cuts the feature.
  virtual HRESULT IdentifyGenerated(QORDftGenContext* context, const QORMathPlane& plane, const QORPCurve_var& curve,
                                    const QORMathPoint2D& pick, QORUnicodeString& name) = 0;
  virtual HRESULT Identify(QORDftGenContext* context, const QORMathPlane& plane, const QORPCurve_var& curve,
                           const QORMathPoint2D& pick, QORUnicodeString& name) = 0;
  virtual HRESULT GetGeometry(const QORUnicodeString& name, const QORGeoFactory_var& factory,
                              QORBaseUnknown_var& element) = 0;                           // a copy in that container
  virtual HRESULT SetCurve(const QORUnicodeString& name, const QORCurve_var& curve) = 0;  // null takes it away
  virtual void ListNames(QORListValQORUnicodeString& names) = 0;
};

// A line or point of a generated view, with what it shows of a part: an edge, the silhouette of a face, a vertex, where
// a section cuts a face, or a curve of a feature. Also answers the interfaces of 2D elements for its shape.
//
// Nothing is hidden in a view. Where lines of several cells coincide, each item tells them all, its own first.
class QORIDrawItem : public QORInterface<QORIDrawItem> {
 public:
  virtual QORGeometry_var GetGeometry() = 0;  // in the drawing's container of geometry, on the view's plane
  // Appended: the faces on both sides of an edge, or the face of a silhouette. The pointers are borrowed.
  virtual void GetFaces(QORListPtrQORFace& faces, int = 1, int = 1) = 0;
  virtual QORListPtrQOREdge* GetEdges(int = 1, int = 1) = 0;  // a new list, or null; the caller deletes it
  virtual QORVertex_var GetVertex(int = 1, int = 1) = 0;
  virtual QORBody_var GetBody(int = 1, int = 1, int = 0) = 0;
  virtual QORIProduct_var GetProduct() = 0;       // the instance that shows the part, or the part's own root
  virtual void GetPath(QORRawCollint& tags) = 0;  // numbers of the products from the root to this one; appended
  virtual QORIBasicTool_var GetTool() = 0;        // that the cell belongs to
  virtual QORISpecObject_var GetFeature() = 0;    // the last one that made the cell
  // Of an item that shows a curve of a feature; else E_FAIL. Each output may be null. The transformation is new: from
  // the object into its part.
  virtual HRESULT GetDescribedFeature(QORISpecObject_var* feature, QORBaseUnknown_var* object = nullptr,
                                      QORUnicodeString* name = nullptr,
                                      QORMathTransformation** transformation = nullptr) = 0;
  // The element of the section's profile that cuts here. E_FAIL outside sections.
  virtual HRESULT GetGeneratingElement(QORISpecObject_var& element, int& flag) = 0;
  virtual QORIDrwTmpGeomOnFeat_var GetTmpGeomOnFeat() = 0;  // null unless it shows a curve of a feature
  virtual char GetShowMode() = 0;          // 's': an edge between faces that go over into each other; 'v'
  virtual int GetModificationCount() = 0;  // grows whenever the item changes
};
// What a vector of the view is in the axes of the part that such an item shows. Zero for other elements.
QORMathVector QORCarryToPart(const QORBaseUnknown_var& item, const QORMathVector2D& seen);
// On which side of a line that a view shows the part ends, as its face tells, or those beside its edge, of a straight
// one the flat ones: 1 on the left of the direction, -1 on the right. 0: they don't tell, as those of a ridge in the
// midst of the part, or it is no such item. A drawn curve has its outside where it bulges there, a drawn line has 1,
// and once it is mirrored -1.
int QORFindOutside(const QORBaseUnknown_var& item, const QORMathPoint2D& place, const QORMathVector2D& direction);
// Which way a straight line that a view shows runs, in the axes of its part: a view or component that turns doesn't
// change it. Zero for other elements.
QORMathVector QORFindSense(const QORBaseUnknown_var& item);

// The items that a view shows. Lists are appended to. A null product: in any product.
//
// Update brings them in line with the parts. Items keep standing for the same cells; those of unchanged cells do not
// change at all. As long as the document of a part is closed, the view stays as it is.
QOR_INTERFACE(QORIHlrView)
class QORIHlrView : public QORInterface<QORIHlrView> {
 public:
  virtual void GetItems(QORListValQORIDrawItem_var& items) = 0;
  virtual void GetItemsOfCell(const QORCell_var& cell, const QORIProduct_var& product,
                              QORListValQORIDrawItem_var& items) = 0;  // of a face those of its edges too
  // Of the cells that a connector, an access or a part feature stands for; of flat faces their borders.
  virtual void GetItemsOfElement(const QORBaseUnknown_var& element, QORListValQORIDrawItem_var& items,
                                 QORBaseUnknown* = nullptr, QORBaseUnknown* = nullptr) = 0;
  virtual QORListValQORIDrawItem_var* GetItemsOfProduct(
      const QORIProduct_var& product) = 0;   // new, the caller deletes it
  virtual QOR2DBoundingBox* GetBox() = 0;    // new, in view coordinates; null when empty
  virtual HRESULT GetData(void*& data) = 0;  // null
  virtual int IsHlrOn() = 0;
  virtual void SetCellHidden(const QORCell_var& cell, const QORIProduct_var& product,
                             int hidden) = 0;  // from the next update on
};

QOR_INTERFACE(QORIDrwResult)
class QORIDrwResult : public QORInterface<QORIDrwResult> {
 public:
  virtual QORIHlrView_var GetHlrView() = 0;  // null before the first generation
};
