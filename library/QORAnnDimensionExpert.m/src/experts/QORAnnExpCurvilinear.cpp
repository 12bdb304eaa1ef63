/*
 * Dimensions the length of one curve. Once the base class has generated the geometry, it is
 * relimited; DispatchDimCase then checks the kind of curve, chooses with GetWay how the dimension
 * line lies, and lets FindOffset turn a given place into placing_.value before the points are
 * worked out from that value. ComputeValue measures the geometry itself, so the reported length
 * doesn't depend on how the line is drawn.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpCurvilinear.h"

#include <cmath>

#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"

HRESULT QORAnnExpCurvilinear::Generate3D() {
  const HRESULT result = QORAnnExpert::Generate3D();
  return FAILED(result) ? result : Relimit3D();
}
HRESULT QORAnnExpCurvilinear::Generate2D() {
  const HRESULT result = QORAnnExpert::Generate2D();
  return FAILED(result) ? result : Relimit2D();
}

HRESULT QORAnnExpCurvilinear::CheckKind() {
  const bool isCurvilinear = description_.GetMode() == DrwDimLengthCurvilinear;
  switch (elements_[0].geometry.GetGeometryType()) {
    case d2Line:
    case d2Ellipse:
      return S_OK;
    case d2Circle:
      // This mode is what later makes DispatchDimCase fill in the centre of the arc.
      if (isCurvilinear && !IsTrueSize()) description_.SetMode(DrwDimLengthCircular);
      return S_OK;
    case d2Curve:
      return isCurvilinear ? S_OK : E_FAIL;
    default:
      return E_FAIL;
  }
}

HRESULT QORAnnExpCurvilinear::DispatchDimCase() {
  if (representationMode_ == DrwDimTrueDimRep && !IsTrueSize()) return E_FAIL;
  if (const HRESULT result = CheckKind(); FAILED(result)) return result;
  const QORAnn2DGeometry& curve = elements_[0].geometry;
  const QORMathPoint2D start = curve.GetStartPoint(), end = curve.GetEndPoint();
  const Way way = GetWay(start, end);
  if (placing_.point && !FindOffset(start, way)) return E_FAIL;

  const bool isAlongAxis = representationMode_ == DrwDimXRep || representationMode_ == DrwDimYRep;
  place_ = start + placing_.value * way.offStart;
  description_.Pt1LDR() = start;
  description_.Pt2LDR() = end;
  description_.Pt1LDC() = place_;
  if (isAlongAxis) {
    const QORMathLine2D line(place_, way.along);
    // The end is dropped onto the line through place_, so that the line stays parallel to the
    // axis. From (0, 0) to (10, 4) with a value of 5 along x, it runs from (0, 5) to (10, 5), not
    // up to (10, 9).
    description_.Pt2LDC() = line.EvalPoint(line.Project(end));
  } else {
    description_.Pt2LDC() = end + placing_.value * way.offEnd;
  }
  if (const QORAnnCircle2D* const circle = elements_[0].GetCircle();
      circle && description_.GetMode() == DrwDimLengthCircular) {
    description_.PtLDCC() = circle->GetCenter().AsPoint();
    // Here both ends are shifted by one vector, and the centre has to move with them for the arc
    // to keep its radius.
    if (representationMode_ == DrwDimRep6) description_.PtLDCC() += placing_.value * way.offStart;
  }
  description_.representationMode = representationMode_;
  return S_OK;
}

// The line lies along an axis of the view, along the chord, or like the curve itself, beside or around it.
QORAnnExpCurvilinear::Way QORAnnExpCurvilinear::GetWay(const QORMathPoint2D& start, const QORMathPoint2D& end) const {
  if (representationMode_ == DrwDimXRep || representationMode_ == DrwDimDirectionRep) return {{1, 0}, {0, 1}, {0, 1}};
  if (representationMode_ == DrwDimYRep) return {{0, 1}, {1, 0}, {1, 0}};
  const QORAnn2DGeometry& curve = elements_[0].geometry;
  const bool isAround = representationMode_ == DrwDimRep7;
  if (!isAround && !curve.IsClosed()) {
    const QORMathDirection2D chord = end - start;
    return {chord, Turned(chord), Turned(chord)};
  }
  QORMathVector2D atStart, atEnd;
  curve.GetExtremitiesNormals(atStart, atEnd);
  // A closed curve has no chord to go by. Turning this direction gives atStart again, the same
  // relation as for a chord. Around the curve the end moves along its own normal; otherwise both
  // ends shift alike.
  return {-Turned(atStart), atStart, isAround ? atEnd : atStart};
}

// How far the line lies from the curve when it passes through the place that was given.
bool QORAnnExpCurvilinear::FindOffset(const QORMathPoint2D& start, const Way& way) {
  const QORMathPoint2D& place = *placing_.point;
  const QORAnn2DGeometry& curve = elements_[0].geometry;
  const bool followsCurve =
      (representationMode_ == DrwDimRep6 || representationMode_ == DrwDimRep7) && curve.GetGeometryType() != d2Line;
  if (!followsCurve) {
    placing_.value = (place - start) * way.offStart;
    return true;
  }
  QORMathPoint2D foot;
  double distance;
  if (representationMode_ == DrwDimRep7) {
    if (FAILED(curve.ProjectPoint(place, nullptr, foot, distance, nullptr, nullptr))) return false;
    placing_.value = -distance * curve.SideSign(place, {0, 0, 1});
    return true;
  }
  // Any result but S_OK counts as a miss: seen along the offset, the place lies beside the curve,
  // and the nearer of the two extremums serves as the foot.
  if (curve.ProjectPoint(place, &way.offStart, foot, distance, nullptr, nullptr) != S_OK) {
    QORMathPoint2D first, second;
    if (FAILED(curve.GetTheTwoExtremums(way.along, first, second))) return false;
    foot = first.DistanceTo(place) < second.DistanceTo(place) ? first : second;
  }
  placing_.value = (place - foot) * way.offStart;
  return true;
}

HRESULT QORAnnExpCurvilinear::ComputeValue() {
  double length = 0;
  const HRESULT result =
      IsTrueSize() ? elements_[0].geometry3D.GetLength(length) : elements_[0].geometry.GetObject()->GetLength(length);
  if (result != S_OK) return E_FAIL;
  description_.SetValue(length);
  return S_OK;
}
