// The ways from a view or an element to what stands behind it: its breaks, its part, its containers and its standard.
// Arguments that an operation can't do without are reported when they are null.
#pragma once

#include "host/runtime/object.h"
#include "host/runtime/text.h"

struct QORMathPoint2D;
class QORMathTransformation;
class QORGeoFactory;
using QORGeoFactory_var = QORVar<QORGeoFactory>;
class QORIContainer;
using QORIContainer_var = QORVar<QORIContainer>;
class QORIDrawItem;
class QORIProduct;
class QORIView;

class QORAnnViewContAccessTool {
 public:
  // ---- Broken views: strips are cut out of what the view shows, and the rest is moved together. A dimension measures
  // what is not cut.

  // From one kind of coordinates to the other. S_FALSE: the point lies in a strip, and is taken to the nearer border.
  // E_FAIL: the view has no breaks.
  static HRESULT ComputeCoordsInBrokenView(QORIView* view, const QORMathPoint2D& point, QORMathPoint2D& result);
  static HRESULT ComputeCoordsInUnbreakView(QORIView* view, const QORMathPoint2D& point, QORMathPoint2D& result);
  // Points of the broken view: S_OK when no break lies between them, else S_FALSE.
  static HRESULT ArePointsInSameBreakSection(QORIView* view, const QORMathPoint2D& first, const QORMathPoint2D& second);

  // ---- Views of a part

  static unsigned char IsAnApproximateView(QORIView* view);
  // From the product's own axes into the view's source: new, the caller deletes it. Null for a sketched view.
  static QORMathTransformation* GetProductToViewMatrix(QORIView* view, QORIProduct* product);
  // How the part that a line of a section's profile cuts is turned into the plane of the view. New, the caller deletes
  // it; the pointer must be null before.
  static HRESULT GetUnfoldTransform(QORBaseUnknown* element, QORMathTransformation** transformation);
  // Where the part of an item stands in its assembly. E_FAIL, and untouched, when it isn't moved there.
  static HRESULT GetASMTransfo(QORIDrawItem* item, QORMathTransformation& transformation);

  // ---- Containers

  // The container of geometry beside a feature. An element of the older generation has another one.
  static HRESULT GetPXMOrYqContFromFeature(QORBaseUnknown* feature, QORBaseUnknown* element,
                                           QORGeoFactory_var& factory);
  // The container of the drawing's features, from any feature or container of the drawing.
  static QORIContainer_var GetDrwCont(QORBaseUnknown* object);
  static QORUnicodeString GetDrwStandardName(QORBaseUnknown* object);  // empty when there is none
};
