/*
 * Represents straight 2D elements to be dimensioned: a plain segment, a view axis and a circle
 * seen edge-on. Lines without ends become segments reaching past the infinity tolerance, which
 * IsFinite() recognises later. The GetAnchorPoint() taking a pick notes the chosen end in the
 * record, and the one without a pick turns that record into coordinates. GetPositioningData()
 * reduces a place to a value and domain, and GetRefPoint() goes from these to a place. Later
 * changes of the ends go through SetEnds(), because a curve built from them is cached.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/modeler/factory.h"
#include "host/runtime/system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/Segment.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

bool IsOneOf(QORDrwDimType type, std::initializer_list<QORDrwDimType> types) {
  return std::find(types.begin(), types.end(), type) != types.end();
}

// The cross product is not divided by the lengths, so the threshold amounts to an angle only for
// unit vectors, and a zero vector counts as parallel to whatever it is compared with.
bool IsParallel(const QORMathVector2D& a, const QORMathVector2D& b) {
  return std::abs(Cross(a, b)) < tolerance * tolerance;
}

bool IsFinite(const QORMathPoint2D& point) {
  constexpr double infinity = GetAnnTolerance(AnnInfinity);
  return std::abs(point.x) < infinity && std::abs(point.y) < infinity;
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------- Lines

QORAnnLine2D::QORAnnLine2D(const QORPLine_var& line, const QORAnnConfiguration& configuration)
    : QORAnn2DGeoObject(configuration) {
  if (!line) return;
  const QORCrvLimits limits = line->GetLimits();
  start_ = line->EvalUV(limits.GetLow());
  end_ = line->EvalUV(limits.GetHigh());
}

QORAnnLine2D::QORAnnLine2D(const IDMLine2D_var& element, const QORAnnConfiguration& configuration)
    : QORAnn2DGeoObject(configuration) {
  double ends[4];
  // Bounded elements give two points. When that fails, the same array is filled with an origin and
  // a direction, and the ends go out to infinity on both sides, which keeps the origin in the
  // middle.
  if (SUCCEEDED(IDMCurve2D_var(element)->GetEndPoints(ends, ends + 2))) {
    start_ = QORMathPoint2D(ends);
    end_ = QORMathPoint2D(ends + 2);
  } else if (SUCCEEDED(element->GetLineData(ends, ends + 2))) {
    const QORMathPoint2D origin(ends);
    const QORMathVector2D reach = QORAnnMathServices::GetWayToInfinity(origin, QORMathVector2D(ends + 2));
    start_ = origin - reach;
    end_ = origin + reach;
  }
}

// The points are taken by value because ReverseDirection() passes end_ and start_ themselves:
// through references, the first assignment would overwrite the second argument and both ends would
// become equal.
void QORAnnLine2D::SetEnds(QORMathPoint2D start, QORMathPoint2D end) {
  start_ = start;
  end_ = end;
  curve_.Set(nullptr);
}

unsigned char QORAnnLine2D::IsPoint() const { return start_.DistanceTo(end_) <= tolerance; }

unsigned char QORAnnLine2D::IsIdentical(const QORAnnLine2D& other) const {
  const QORMathPoint2D start = other.GetStartPoint().AsPoint(), end = other.GetEndPoint().AsPoint();
  const auto joins = [this](const QORMathPoint2D& a, const QORMathPoint2D& b) {
    return start_.DistanceTo(a) < tolerance && end_.DistanceTo(b) < tolerance;
  };
  return joins(start, end) || joins(end, start);
}

QORAnnPoint2D QORAnnLine2D::GetCenter() const { return {start_ + (end_ - start_) / 2, Configuration()}; }
QORMathDirection2D QORAnnLine2D::GetDirection() const { return end_ - start_; }

unsigned char QORAnnLine2D::IsIncluded(const QORMathPoint2D& point) const {
  // Compares the detour through the point with the direct length. The excess grows fast beyond an
  // end but slowly beside the segment: on a length of 100, a point 0.1 past an end adds 0.2, one
  // 0.1 beside the middle about 0.0002.
  return start_.DistanceTo(point) + point.DistanceTo(end_) - start_.DistanceTo(end_) < tolerance;
}

HRESULT QORAnnLine2D::GetCharacteristics(QORAnnLineCharacteristics& endsAtInfinity) const {
  endsAtInfinity = QORAnnLineCharacteristics(!IsFinite(start_) + !IsFinite(end_));
  return S_OK;
}

HRESULT QORAnnLine2D::GetLength(double& length) const {
  length = start_.DistanceTo(end_);
  return S_OK;
}

HRESULT QORAnnLine2D::InnerRelimitation(const QORMathPoint2D& first, const QORMathPoint2D& second, int) {
  if (start_ == end_) return E_FAIL;
  const QORMathLine2D line(start_, end_);
  // The cut works on copies and SetEnds() runs after it succeeds, so a failure leaves the segment
  // and its cached curve as they were.
  QORMathPoint2D start = start_, end = end_;
  if (!AnnCutSegment(start, end, line.EvalPoint(line.Project(first)), line.EvalPoint(line.Project(second))))
    return E_FAIL;
  SetEnds(start, end);
  return S_OK;
}

HRESULT QORAnnLine2D::GetProjectedPCurve(QORPCurve_var& curve) const {
  if (!curve_.Get() && _GeoFactory) curve_.Set(_GeoFactory->CreatePLine(start_, end_));
  if (AnnMissing(curve_.Get())) return E_UNEXPECTED;
  curve = curve_.Get();
  return S_OK;
}

QORAnnPoint2D QORAnnLine2D::GetStartPoint(unsigned char) const { return {start_, Configuration()}; }
QORAnnPoint2D QORAnnLine2D::GetEndPoint(unsigned char) const { return {end_, Configuration()}; }
unsigned char QORAnnLine2D::IsOffsetable() const { return IsFinite(start_) && IsFinite(end_); }

HRESULT QORAnnLine2D::GetExtremitiesNormals(QORMathVector2D& atStart, QORMathVector2D& atEnd) const {
  atStart = atEnd = Turned(GetDirection());
  return S_OK;
}

HRESULT QORAnnLine2D::GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,
                                     QORAnnAssociativity& record) const {
  // This type succeeds before the null test and writes neither anchor nor record, so S_OK does not
  // imply an anchor.
  if (type == DrwDimDistanceMin) return S_OK;
  if (!anchor) return E_FAIL;
  if (type == DrwDimLength) return GetAnchorPoint(type, record, direction, anchor);

  // The pick decides when both ends are finite or both infinite, and for the edge-on diameters,
  // which use both ends. Otherwise the finite end is taken: start at infinity and end finite gives
  // apExtremity2. Where the pick would decide but is null, the start is taken.
  const bool isAnyEnd = IsFinite(start_) == IsFinite(end_) || IsOneOf(type, {DrwDimDiameterEdge, DrwDimDiameterTorus});
  const bool isEndNearer = pick && IsNearer(QORMathPoint2D(pick), end_, start_);
  record.CurvePoint = (isAnyEnd ? isEndNearer : IsFinite(end_)) ? apExtremity2 : apExtremity1;
  return GetAnchorPoint(type, record, direction, anchor);
}

HRESULT QORAnnLine2D::GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double*,
                                     double* anchor) const {
  if (type == DrwDimDistanceMin) return S_OK;
  if (!anchor) return E_FAIL;
  // Lengths and the edge and torus types write two points, so anchor needs room for four doubles;
  // the other types write one point. The recorded end comes first for a diameter and last for a
  // radius. Whatever is not apExtremity2 counts as the start, except apMiddle in the single-point
  // case.
  const bool isEnd = record.CurvePoint == apExtremity2;
  const QORMathPoint2D middle = GetCenter().AsPoint();
  if (type == DrwDimLength)
    Write(anchor, start_, end_);
  else if (IsOneOf(type, {DrwDimDiameterEdge, DrwDimDiameterTorus}))
    Write(anchor, isEnd ? end_ : start_, isEnd ? start_ : end_);
  else if (IsOneOf(type, {DrwDimRadiusEdge, DrwDimRadiusTorus}))
    Write(anchor, middle, isEnd ? end_ : start_);
  else
    Write(anchor, isEnd ? end_ : record.CurvePoint == apMiddle ? middle : start_);
  return S_OK;
}

HRESULT QORAnnLine2D::GetListOfAnchorPoint(QORDrwDimType type, const double* direction, int& count, double*& points,
                                           QORAnnAssociativity*& records) const {
  // The outputs are emptied first so that the early returns leave a defined list. One of them is
  // S_OK, so callers must look at count as well as the code.
  HandOut({}, count, points, records);
  if (type == DrwDimDistanceMin) return S_OK;
  if (IsOneOf(type, {DrwDimLength, DrwDimAngle, DrwDimRadiusCylinder, DrwDimDiameterCylinder, DrwDimDiameterEdge,
                     DrwDimDiameterTorus}))
    return E_FAIL;
  if (direction && IsParallel(GetDirection(), QORMathVector2D(direction))) return E_FAIL;
  HandOut({{start_, apExtremity1}, {end_, apExtremity2}}, count, points, records);
  return S_OK;
}

HRESULT QORAnnLine2D::GetRefPoint(QORDrwDimType type, const double* point, const double* vector, double value,
                                  QORDimPositioningDomain domain, QORAnnAssociativity&, double* place) const {
  if (!place || !point || !vector) return E_INVALIDARG;
  const QORMathPoint2D origin(point), middle = GetCenter().AsPoint();
  const QORMathDirection2D along = QORMathVector2D(vector);

  QORMathPoint2D result = origin;
  HRESULT code = S_OK;
  const bool isAcross = IsOneOf(type, {DrwDimDistance, DrwDimChamfer});
  if (isAcross && !IsParallel(GetDirection(), QORMathVector2D(vector))) {
    result += value * along;
  } else if (const auto fromMiddle = JoinValue(std::abs((start_ - middle) * along), value, domain)) {
    // Moves along the vector from origin until the place lies fromMiddle away from the middle in
    // that direction. With origin (0,5), along (1,0), middle (10,0) and fromMiddle 3, the shift is
    // 10 + 3 and the place (13,5).
    result += ((middle - origin) * along + *fromMiddle) * along;
  } else {
    if (!isAcross && domain == DimPosDomain2) result += value * QORMathDirection2D(start_ - end_);
    code = E_FAIL;
  }
  // A place beyond the infinity tolerance is replaced by a finite end, the start first. When both
  // ends are at infinity the middle serves, which for a line built from an origin and a direction
  // is that origin.
  if (!IsFinite(result)) result = IsFinite(start_) ? start_ : IsFinite(end_) ? end_ : middle;
  Write(place, result);
  return code;
}

HRESULT QORAnnLine2D::GetPositioningData(QORDrwDimType type, const double* point, const double* direction,
                                         QORAnnAssociativity& record, double& value,
                                         QORDimPositioningDomain& domain) const {
  value = 0;
  domain = DimPosDomain2;
  if (AnnMissing(point) || AnnMissing(direction)) return E_UNEXPECTED;
  const QORMathPoint2D place(point), middle = GetCenter().AsPoint();
  // The direction is used as given, whereas GetRefPoint() converts its vector to a
  // QORMathDirection2D, so value is a true length only when this vector has length 1.
  const QORMathVector2D along(direction);
  const bool isParallel = IsParallel(along, GetDirection());

  const QORMathPoint2D* from = nullptr;  // else the value is shared out over the segment
  if (type == DrwDimDistance) {
    if (!isParallel) {
      if (record.CurvePoint != apExtremity1 && record.CurvePoint != apExtremity2) return E_FAIL;
      from = record.CurvePoint == apExtremity1 ? &start_ : &end_;
    }
  } else if (IsOneOf(type, {DrwDimLength, DrwDimAngle, DrwDimRadiusCylinder, DrwDimRadiusEdge, DrwDimDiameterCylinder,
                            DrwDimDiameterEdge, DrwDimChamfer, DrwDimRadiusTorus, DrwDimDiameterTorus})) {
    // Perpendicular to the direction the segment has no extent to share out, and both ends project
    // to the same spot, so start_ serves as well as end_.
    if (std::abs(along * GetDirection()) < tolerance * tolerance) from = &start_;
  } else {
    return E_FAIL;
  }
  if (from) {
    value = (place - *from) * along;
    domain = DimPosDomain1;
  } else {
    // The offset from the middle is split against half the extent seen along the direction. For a
    // segment from (0,0) to (10,0), direction (0.6,0.8) and place (8,3), the half is 3 and the
    // offset 4.2.
    const QORMathVector2D half = start_ - middle;
    SplitValue(isParallel ? half.Norm() : std::abs(half * along), (place - middle) * along, value, domain);
  }
  return S_OK;
}

double QORAnnLine2D::DistanceWithPoint(const QORMathPoint2D& point) const {
  QORMathPoint2D nearest;
  double distance;
  // S_FALSE passes SUCCEEDED, so a point beyond an end gets its distance to the nearer end. The
  // fallback to start_ covers a segment shrunk to a point, which ProjectPoint() refuses.
  return SUCCEEDED(ProjectPoint(point, nullptr, nearest, distance, nullptr, nullptr)) ? distance
                                                                                      : start_.DistanceTo(point);
}

HRESULT QORAnnLine2D::ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D*, QORMathPoint2D& projected,
                                   double& distance, QORMathVector2D* firstDerivative,
                                   QORMathVector2D* secondDerivative) const {
  if (IsPoint()) return E_FAIL;
  const QORMathVector2D way = end_ - start_;
  // The quotient is the position along the segment, 0 at start_ and 1 at end_; the IsPoint() test
  // above keeps its divisor from being zero. From (0,0) to (10,0), the point (13,4) gives 1.3 and
  // (13,0), which is off the segment, so (10,0) replaces it, with distance 5 and S_FALSE.
  projected = start_ + (point - start_) * way / way.SquareNorm() * way;
  const bool isOnSegment = IsIncluded(projected);
  if (!isOnSegment) projected = GetNearer(point, start_, end_);
  distance = projected.DistanceTo(point);
  if (firstDerivative) *firstDerivative = way;
  if (secondDerivative) *secondDerivative = {};
  return isOnSegment ? S_OK : S_FALSE;
}

HRESULT QORAnnLine2D::ReverseDirection() {
  SetEnds(end_, start_);
  return S_OK;
}

HRESULT QORAnnLine2D::GetCarPoint(QORAnnAssociativity&, QORMathPoint2D&) const { return E_FAIL; }
HRESULT QORAnnLine2D::GetCarPoint(const QORMathPoint2D&, QORMathPoint2D&) const { return E_FAIL; }

// --------------------------------------------------------------------------------------------------------- View axes

QORAnnAxis2D::QORAnnAxis2D(const QORI2DDirection_var& element, const QORAnnConfiguration& configuration)
    : QORAnnLine2D(configuration) {
  double origin[2], direction[2];
  if (!element || FAILED(element->GetPointAndDirection(origin, direction))) return;
  const char* type = element->GetImpl()->IsA();
  if (type == std::string_view("2DAxis_HDirection") || type == std::string_view("2DAxis_VDirection")) {
    double length = 30;
    if (const QORSettingRepository* settings = QORSettingRepository::GetRepository("DraftingOptions"))
      settings->ReadSetting("ViewAxisSize", &length);
    // Horizontal and vertical axes start at (0,0) and run in the positive direction whatever the
    // sign of the element's own direction. Their length is 30 when there is no settings
    // repository.
    if (direction[0] == 0)
      SetEnds({}, {0, length});
    else if (direction[1] == 0)
      SetEnds({}, {length, 0});
  } else if (const IDMLine2D_var line = element; line && SUCCEEDED(line->GetLineData(origin, direction))) {
    // Keeps the position and direction of the line rather than its extent: with a unit direction,
    // twice the tolerance is long enough for IsPoint() to be false.
    SetEnds(QORMathPoint2D(origin), QORMathPoint2D(origin) + 2 * tolerance * QORMathVector2D(direction));
  }
}

HRESULT QORAnnAxis2D::GetAnchorPoint(QORDrwDimType, const double*, const double*, double* anchor,
                                     QORAnnAssociativity&) const {
  // An axis is anchored at its start whatever the type or pick, and the record is left unchanged.
  if (!anchor) return E_FAIL;
  Write(anchor, GetStartPoint().AsPoint());
  return S_OK;
}

HRESULT QORAnnAxis2D::GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction,
                                     double* anchor) const {
  return GetAnchorPoint(type, nullptr, direction, anchor, record);
}

// --------------------------------------------------------------------------------------------- Circles seen edge-on

QORAnnLine2D QORAnnExtLine2D::MeasuredLine(QORDrwDimType type) const {
  // These types are measured on the alternate ends, the rest on the inherited ones. The result is
  // a plain QORAnnLine2D, so the calls made on it below apply the base class rules to the chosen
  // ends.
  if (IsOneOf(type, {DrwDimAngle, DrwDimRadiusEdge, DrwDimDiameterEdge, DrwDimRadiusTorus, DrwDimDiameterTorus}))
    return {alternateStart_, alternateEnd_, Configuration()};
  return {GetStartPoint().AsPoint(), GetEndPoint().AsPoint(), Configuration()};
}

QORAnnPoint2D QORAnnExtLine2D::GetAlternateStartPoint() const { return {alternateStart_, Configuration()}; }
QORAnnPoint2D QORAnnExtLine2D::GetAlternateEndPoint() const { return {alternateEnd_, Configuration()}; }

HRESULT QORAnnExtLine2D::GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,
                                        QORAnnAssociativity& record) const {
  // An extremity noted in the record refers to the line chosen for this type, so later calls with
  // that record need a type that chooses the same line.
  return MeasuredLine(type).GetAnchorPoint(type, pick, direction, anchor, record);
}
HRESULT QORAnnExtLine2D::GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction,
                                        double* anchor) const {
  return MeasuredLine(type).GetAnchorPoint(type, record, direction, anchor);
}
HRESULT QORAnnExtLine2D::GetListOfAnchorPoint(QORDrwDimType type, const double* direction, int& count, double*& points,
                                              QORAnnAssociativity*& records) const {
  return MeasuredLine(type).GetListOfAnchorPoint(type, direction, count, points, records);
}
HRESULT QORAnnExtLine2D::GetRefPoint(QORDrwDimType type, const double* point, const double* vector, double value,
                                     QORDimPositioningDomain domain, QORAnnAssociativity& record, double* place) const {
  return MeasuredLine(type).GetRefPoint(type, point, vector, value, domain, record, place);
}
HRESULT QORAnnExtLine2D::GetPositioningData(QORDrwDimType type, const double* point, const double* direction,
                                            QORAnnAssociativity& record, double& value,
                                            QORDimPositioningDomain& domain) const {
  return MeasuredLine(type).GetPositioningData(type, point, direction, record, value, domain);
}

HRESULT QORAnnExtLine2D::ReverseDirection() {
  // Both pairs turn together so that apExtremity1 and apExtremity2 keep naming matching sides on
  // either line.
  std::swap(alternateStart_, alternateEnd_);
  return QORAnnLine2D::ReverseDirection();
}
