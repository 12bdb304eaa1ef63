// The tie of a direction to an element: an annotation turns with it, and a leader stands square on it.
#include "host/drawing/annotation_parts.h"
#include "host/drawing/heirs.h"
#include "host/drawing/support.h"
#include "host/drawing/tie_to_element.h"
#include "host/math/finite.h"

// Keeps the reference, mode, angle and reference point in the fields of the part, but no computed
// direction. Whatever needs the element goes through GetElement, which looks it up anew, and the
// direction is worked out only in GetPointsAndDirections.
class QORAssociativeOrientation : public QORTieToElement, public QORImplements<QORIDrwAssociativeOrientation> {
  QOR_CLASS(QORAssociativeOrientation, QORBaseUnknown, QORCodeExtension, "DrwAssociativeOrientation")
 public:
  // 0 is good. A part that has no reference at all is good too; 1 is left for one whose reference
  // is set but gives no element.
  int Build() override { return SUCCEEDED(Reevaluate()) || !Fields().IsValued("Reference") ? 0 : 1; }

  QORBaseUnknown_var GetReferenceElement() override { return GetReference(); }
  HRESULT GetAssociatedElement(QORBaseUnknown_var& owned, QORBaseUnknown_var& second) override {
    // There is one element at most, so second is cleared even when the call fails.
    second = nullptr;
    owned = GetElement();
    return owned ? S_OK : E_FAIL;
  }
  QORAssProjectingMode GetProjectingMode() override {
    return static_cast<QORAssProjectingMode>(Fields().GetInt("ProjectingMode"));
  }
  int MustBeDeleted() override { return HasLostReference(); }
  // The direction is asked of the reference when it is needed: only the reference must be there.
  HRESULT Reevaluate() override { return GetElement() ? S_OK : E_FAIL; }
  // On a curve this is the foot of near, with its parameter. An element without a curve gives the
  // nearest of its points, and the parameter is then 0.
  HRESULT GetPointAndParameter(const QORMathPoint2D& near, QORMathPoint2D& point, double& parameter) override {
    const QORBaseUnknown_var element = GetElement();
    if (!element) return E_FAIL;
    const QORSupport support(element);
    if (support) {
      // GetPointsAndDirections passes one object as both near and point, so near must be read
      // before point is written, here and in the other branch.
      parameter = support.GetParam(near);
      point = support.GetPoint(parameter);
    } else {
      const std::vector<QORMathPoint2D> points = ListPoints(element);
      parameter = 0;
      point = points[FindNearest(points, near)];
    }
    return S_OK;
  }
  int GetOrientationMode() override { return Fields().GetInt("OrientationMode"); }
  QORIDrwMarkupable_var GetReferenceGeometry() override { return GetElement(); }
  int IsKeepVertical() override { return Fields().GetInt("KeepVertical"); }
  HRESULT GetEndPoints(QORMathPoint2D& start, QORMathPoint2D& end) override {
    const QORBaseUnknown_var element = GetElement();
    const IDMCurve2D_var curve = element;
    double first[2], last[2];
    if (!curve || FAILED(curve->GetEndPoints(first, last))) return E_FAIL;
    start = QORMathPoint2D(first), end = QORMathPoint2D(last);
    return IDMLine2D_var(element) ? S_OK : S_FALSE;
  }
  // Nothing to reset: no direction is kept here, so the next build asks the reference anyway.
  void OrientationChanged() override {}
  HRESULT Invert() override {
    // Any mode other than AssMode1 becomes AssMode1, and a second call gives AssNearestPoint,
    // whatever the mode was at first.
    return Fields().SetInt("ProjectingMode", GetProjectingMode() == AssMode1 ? AssNearestPoint : AssMode1);
  }
  HRESULT SetReferenceElement(const QORBaseUnknown_var& element, QORAssProjectingMode mode) override {
    // Null isn't refused, because it's the way to detach; only an element that is given but lost
    // is.
    if (element && IsLost(element)) return E_INVALIDARG;
    Refer(Fields(), element);
    return Fields().SetInt("ProjectingMode", mode);
  }

  HRESULT SetReference(const QORMathPoint2D& point, double degrees) override {
    // Tested before the first field is written, so a refused call leaves the old point and angle
    // together.
    if (!AreFinite(point, degrees)) return E_INVALIDARG;
    Fields().SetReal("PointX", point.x);
    Fields().SetReal("PointY", point.y);
    return Fields().SetReal("Angle", degrees);
  }
  // The foot of the reference point on the element, and the element's direction there, turned by the angle.
  int GetPointsAndDirections(QORListPtrQORMathPoint2D& points, QORListPtrQORMathDirection2D& directions) override {
    const QORBaseUnknown_var element = GetElement();
    // Without an element the stored point itself is the foot, and a default direction is turned
    // instead of the element's.
    QORMathPoint2D foot(Fields().GetReal("PointX"), Fields().GetReal("PointY"));
    double parameter;
    if (element) GetPointAndParameter(foot, foot, parameter);
    const QORMathVector2D along = element ? FindDirection(element, foot, GetProjectingMode()) : QORMathDirection2D();
    points.Append(new QORMathPoint2D(foot));
    // With an angle of 90, an element that runs along (1, 0) gives (0, 1), so a leader stands
    // square on it; with 0 an annotation keeps (1, 0).
    directions.Append(
        new QORMathDirection2D(QORMath2x2Matrix::Rotation(Fields().GetReal("Angle") * QORDegreeToRadian) * along));
    return 0;
  }
  HRESULT SetLength(double length) override { return Fields().SetReal("Length", length); }

 private:
  // Of the lines that show a face, the one that the annotation stands on, or that its leader ends on.
  QORBaseUnknown_var GetElement() {
    // The choice depends on where the owner stands now, so it can change when the owner moves, and
    // the result shouldn't be kept between calls.
    const QORMathPoint2D place = QORPlaceOfOwner(this);
    return FindShown(GetReference(), FindPiece(place), place);
  }
};
QOR_TIE(QORAssociativeOrientation, QORIDrwAssociativeOrientation, QORISpecObject, LifeCycleObject, QORITelling)
