// Partial lengths: an element is cut back to the stretch that is measured.
#include <cmath>

#include "host/drawing/seen_shape.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

// Which end of the element a partial length with a single limit keeps: the one nearer to the pick, or the one that the
// record names. Where a closed element was picked at its joint, the limit tells.
template <class Question>
bool KeepsEnd(QORAnnMeasured& element, const QORMathPoint2D& start, const QORMathPoint2D& end,
              const Question& isLimitNearerToEnd) {
  int& kept = element.record.CurvePoint;
  if (!element.pick) {
    AnnFails(kept == apExtremity1 || kept == apExtremity2,
             "Bad dimension associativity value in QORAnnExpCurvilinear::Generate2D()");
    return kept == apExtremity2;
  }
  const bool isAtJoint = start.DistanceTo(end) <= tolerance && element.pick->DistanceTo(end) <= tolerance;
  const bool keepsEnd =
      isAtJoint ? isLimitNearerToEnd() : element.pick->DistanceTo(start) > element.pick->DistanceTo(end);
  kept = keepsEnd ? apExtremity2 : apExtremity1;
  return keepsEnd;
}

// A round element is shown counter-clockwise, whichever way it runs itself: from behind, and in its mirror image, its
// start lies where the one that is shown ends.
bool IsShownBackwards(const QORAnnMeasured& element, const QORMathPlane& view) {
  const QORAnn3DGeoObject* const inSpace = element.geometry3D.GetObject();
  if (!inSpace) {
    QORBaseUnknown_var drawn;
    element.annotable->GetGeometry(drawn);
    return QORRunsAgainstItsImage(QORResolveElement(drawn));
  }
  const QORMathPlane plane = element.annotable->IntoElement(view);
  QORMathPoint2D start;
  plane.Project(inSpace->GetStartPoint(), start.x, start.y);
  const QORAnn2DGeometry& shown = element.geometry;
  return start.DistanceTo(shown.GetStartPoint()) > start.DistanceTo(shown.GetEndPoint());
}

constexpr int fromFirstToSecond = 0, shorterSide = 1;  // what a closed element keeps

}  // namespace

// Those that were given, else the elements that go with the first.
std::optional<QORAnnLimitingPoints> QORAnnExpert::GetLimits() const {
  if (limits_ || count_ < 3 || description_.GetMode() == DrwDimChamfer) return limits_;
  std::optional<QORMathPoint2D> places[2];
  std::optional<QORMathPoint> placesInModel[2];
  for (int i : {0, 1}) {
    if (const auto point = elements_[i + 1].geometry.Get<QORAnnPoint2D>()) places[i] = point->AsPoint();
    if (const auto point = elements_[i + 1].geometry3D.Get<QORAnnPoint>()) placesInModel[i] = point->AsPoint();
    if (IsTrueSize() ? !placesInModel[i] : !places[i]) return QORAnnLimitingPoints();  // it limits nothing
  }
  return QORAnnLimitingPoints(places[0], places[1], placesInModel[0], placesInModel[1]);
}

HRESULT QORAnnExpert::Relimit2D() {
  const auto limits = GetLimits();
  if (!limits || IsTrueSize()) return S_OK;
  QORAnnMeasured& element = elements_[0];
  if (description_.GetMode() == DrwDimLength && !element.GetLine()) return E_FAIL;  // curves have curved lengths
  QORAnn2DGeoObject* const object = element.geometry.GetObject();
  QORMathPoint2D first, second;
  if (!object || FAILED(limits->GetFirst2DPoint(first))) return E_FAIL;
  if (SUCCEEDED(limits->GetSecond2DPoint(second))) return object->InnerRelimitation(first, second, shorterSide);

  QORMathPoint2D start = object->GetStartPoint().AsPoint(), end = object->GetEndPoint().AsPoint();
  if (IsShownBackwards(element, plane_)) std::swap(start, end);
  const bool keepsEnd = KeepsEnd(element, start, end, [&] {
    const auto getPlace = [&](const QORMathPoint2D& point) {
      double place = 0, distance;
      element.geometry.GetAnnParamAtPoint(point, place, distance);
      return place;
    };
    return std::abs(getPlace(first) - getPlace(start)) > std::abs(getPlace(first) - getPlace(end));
  });
  return object->InnerRelimitation(first, keepsEnd ? end : start, fromFirstToSecond);
}

HRESULT QORAnnExpert::Relimit3D() {
  const auto limits = GetLimits();
  if (!limits || !IsTrueSize()) return S_OK;
  QORAnnMeasured& element = elements_[0];
  if (description_.GetMode() == DrwDimLength && element.geometry3D.GetGeometryType() != d3Line) return E_FAIL;
  QORAnn3DGeoObject* const object = element.geometry3D.GetObject();
  QORMathPoint first, second;
  if (!object || !element.analysis || FAILED(limits->GetFirst3DPoint(first))) return E_FAIL;

  int mode = shorterSide;
  if (FAILED(limits->GetSecond3DPoint(second))) {
    mode = fromFirstToSecond;
    const QORMathPlane plane = element.annotable->IntoElement(plane_);
    const auto show = [&](const QORMathPoint& point) {
      QORMathPoint2D shown;
      plane.Project(point, shown.x, shown.y);
      return shown;
    };
    const QORMathPoint start = object->GetStartPoint(), end = object->GetEndPoint();
    const bool keepsEnd = KeepsEnd(element, show(start), show(end), [&] {
      double distance;
      int nearerEnd = 1;
      element.geometry3D.DistanceWithPoint(first, distance, &nearerEnd);
      return nearerEnd == 2;
    });
    second = keepsEnd ? end : start;
  }
  const HRESULT result = object->InnerRelimitation(first, second, mode);
  if (SUCCEEDED(result)) element.analysis->Set3DGeometry(element.geometry3D);
  return result;
}
