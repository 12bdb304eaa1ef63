#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpDistance.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "host/drawing/toolboxes.h"
#include "host/modeler/operators.h"
#include "host/modeler/places.h"
#include "host/modeler/topology.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWCyl.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

// A line without end is measured at its middle, or at the end that it has.
std::optional<QORMathPoint2D> GetOnlyAnchor(const QORAnnMeasured& element, const QORAnnConfiguration& configuration) {
  const QORAnnLine2D* const line = element.GetLine();
  const int endsAtInfinity = element.CountEndsAtInfinity();
  if (endsAtInfinity == AnnLineUnbounded) return line->GetCenter().AsPoint();
  if (endsAtInfinity == AnnLineBounded || !configuration.IsEffective(SinceHalfLines)) return {};
  QORAnnPointCharacteristics atStart;
  line->GetStartPoint().GetCharacteristics(atStart);
  return (atStart == AnnPointFinite ? line->GetStartPoint() : line->GetEndPoint()).AsPoint();
}

// The centre of a circle or ellipse that was picked for it.
std::optional<QORMathPoint2D> GetPickedCentre(const QORAnnMeasured& element) {
  const auto selection = dynamic_cast<const QORAnnSelection*>(element.annotable.get());
  QORAnnInfo info = AnnPickElement;
  if (selection) selection->GetInfo(info);
  return info == AnnPickAxis ? element.geometry.GetCentre() : std::nullopt;
}

// From the centre.
QORMathDirection2D GetWayToMiddle(const QORAnnCircle2D& arc) {
  double start, end;
  arc.GetAngles(start, end);
  return {std::cos((start + end) / 2), std::sin((start + end) / 2)};
}

// None: it is no arc, or measured at its centre.
std::optional<QORMathPoint2D> GetMiddleOfArc(const QORAnnMeasured& element) {
  const QORAnnCircle2D* const circle = element.GetCircle();
  if (!circle || circle->IsClosed() || element.record.CurvePoint == apCenter || GetPickedCentre(element)) return {};
  return circle->GetCenter().AsPoint() + circle->GetRadius() * GetWayToMiddle(*circle);
}

}  // namespace

// -------------------------------------------------------------------------------------------------------- Circle pairs

bool QORAnnExpCirclePair::AreConcentric() const {
  const QORAnnCircle2D *first = elements_[0].GetCircle(), *second = elements_[1].GetCircle();
  return first && second && first->GetCenter().DistanceTo(second->GetCenter()) < tolerance &&
         std::abs(first->GetRadius() - second->GetRadius()) >= tolerance;
}

HRESULT QORAnnExpCirclePair::ComputeCirclePair(bool isOldData) {
  const QORAnnCircle2D *first = elements_[0].GetCircle(), *second = elements_[1].GetCircle();
  if (IsTrueSize() || !first || !second) return E_FAIL;
  const QORMathPoint2D centre = first->GetCenter().AsPoint();
  const QORMathPoint2D otherCentre = AreConcentric() ? centre : second->GetCenter().AsPoint();

  // Freely measured, the ray runs through the middle of the shorter arc.
  QORMathDirection2D ray = GetPrescribedDirection().value_or(QORMathDirection2D());
  if (!GetPrescribedDirection() && !(first->IsClosed() && second->IsClosed())) {
    double length, otherLength;
    first->GetLength(length);
    second->GetLength(otherLength);
    ray = GetWayToMiddle(length <= otherLength ? *first : *second);
  }
  const bool isUpright = std::abs(ray.x) < tolerance;
  if (!isOldData && (isUpright ? ray.y : ray.x) < 0) ray = -ray;

  // The records count the sides by this ray.
  int& side = elements_[0].record.CurvePoint;
  int& otherSide = elements_[1].record.CurvePoint;
  bool isRight = isOldData || side != apLeft || otherSide != apLeft;
  if (const auto& pick = elements_[0].pick) {
    const QORMathVector2D reach = first->GetRadius() * ray;
    isRight = pick->DistanceTo(centre + reach) <= pick->DistanceTo(centre - reach);
  }
  const auto isOnEither = [&](const QORMathPoint2D& point) {
    constexpr unsigned char onTheArc = 1;
    return first->IsIncluded(point, onTheArc) || second->IsIncluded(point, onTheArc);
  };
  const bool mustLieOnArcs = measuringMode_ == DrwDimXMeasure || measuringMode_ == DrwDimYMeasure;
  for (bool isLastTry : {false, true}) {
    const QORMathVector2D out = isRight ? ray : -ray;
    const QORMathPoint2D anchor = centre + first->GetRadius() * out,
                         otherAnchor = otherCentre + second->GetRadius() * out;
    if (mustLieOnArcs && !(isOnEither(anchor) && isOnEither(otherAnchor))) {
      if (isLastTry) return E_FAIL;
      isRight = !isRight;
      continue;
    }
    side = otherSide = isRight ? apRight : apLeft;
    const QORMathDirection2D normal = GetNormal(ray);
    const QORAnn2DGeometry reference = isOldData ? elements_[placing_.mode == DimPosSecond].geometry
                                                 : QORAnn2DGeometry(QORAnnPoint2D(centre, configuration_));
    Place(DrwDimDistance, reference, elements_[0].record, anchor, normal);
    SetLines(anchor, otherAnchor, normal);
    break;
  }
  return S_OK;
}

// ---------------------------------------------------------------------------------------------- Distances and lengths

QORAnnExpDistance::QORAnnExpDistance(const QORAnnRequest& request) : QORAnnExpCirclePair(request) {
  QORAnnAnnotable* const annotable = elements_[0].annotable.get();
  if (count_ != 1 || !annotable || !configuration_.IsEffective(SinceAxisLengths)) return;
  constexpr int alongItsAxis = 2;  // what the length of a round face is
  const QORAnnSurfType surface = elements_[0].GetSurfType();
  if (surface == stCylinder || surface == stCone) annotable->SetCompute3DType(alongItsAxis);
}

HRESULT QORAnnExpDistance::CheckLocalRules() {
  const bool isOnItem = dynamic_cast<const QORAnn3D2DSelection*>(elements_[0].annotable.get());
  if (count_ != 1 || !isOnItem || elements_[0].GetSurfType() != stCylinder) return S_OK;
  return IsOutlinePicked() || EndsInCircles() ? S_OK : E_FAIL;
}

// An outline, or a wall that a section cuts along its axis, is as long as the view shows it, whatever the cylinder ends
// at. A seam that is picked shows none.
bool QORAnnExpDistance::IsOutlinePicked() const {
  const QORAnnMeasured& element = elements_[0];
  QORAnnAssociativity record;
  element.annotable->GetAssociativity(record);
  QORISpecObject_var profile;
  int isCutAlongAxis = 0;
  element.annotable->GetCuttingProfile(profile, isCutAlongAxis);
  const bool isOutline = record.Contour == ctLeft || record.Contour == ctRight || (profile && isCutAlongAxis);
  if (!element.pick || !isOutline) return false;
  constexpr unsigned char inView = 0;
  QORAnn2DGeometry shown;
  element.annotable->Get2DGeometry(shown, inView);
  return shown.GetObject() && shown.GetObject()->DistanceWithPoint(*element.pick) < tolerance;
}

// Whether the cylinder is bounded by circles at both ends of its axis. Otherwise that has no length that the whole face
// shares.
bool QORAnnExpDistance::EndsInCircles() const {
  const QORAnnAnnotable& face = *elements_[0].annotable;
  constexpr int onlyRecognized = 1;
  if (face.GetCanonicalGeometry(-1, onlyRecognized)) return true;
  const QORListValQORBaseUnknown_var pieces = face.ListElements();
  for (const QORFace_var piece : pieces)
    if (!piece) return true;
  const QORAnnWCyl cylinder(face.IntoElement(viewPlane_), &face);
  QORAnnLine axis(configuration_);
  if (FAILED(cylinder.GetAxisLine(axis))) return false;
  QORListValQORBaseUnknown_var edges;
  QORMfTopoServices::GetBoundaryCells(pieces, edges);
  const auto hasCircle = [&](const QORMathPoint& centre) {
    return std::any_of(edges.begin(), edges.end(), [&](const QOREdge_var& edge) {
      const QORCircle_var circle = edge->GetCurve();
      return circle && std::abs(circle->GetRadius() - cylinder.GetRadius()) < tolerance &&
             circle->GetCenter().DistanceTo(centre) < tolerance;
    });
  };
  return hasCircle(axis.GetStartPoint()) && hasCircle(axis.GetEndPoint());
}

HRESULT QORAnnExpDistance::Generate3D() {
  const HRESULT result = QORAnnExpert::Generate3D();
  return FAILED(result) || description_.GetMode() != DrwDimLength ? result : Relimit3D();
}

HRESULT QORAnnExpDistance::Generate2D() {
  const HRESULT result = QORAnnExpert::Generate2D();
  return FAILED(result) || description_.GetMode() != DrwDimLength ? result : Relimit2D();
}

HRESULT QORAnnExpDistance::CheckLocal2DRules() {
  return description_.GetMode() == DrwDimLength ? CheckLength() : CheckDistance();
}

HRESULT QORAnnExpDistance::CheckLength() const {
  const bool isPoint = elements_[0].geometry.GetGeometryType() == d2Point;
  return !isPoint && elements_[0].CountEndsAtInfinity() == AnnLineBounded ? S_OK : E_FAIL;
}

HRESULT QORAnnExpDistance::CheckDistance() const {
  // A circle or ellipse that the view shows from its edge by now has neither sides nor a centre. Nor has the rim of a
  // hole in a bent face, which looks like a circle only along the hole.
  for (const QORAnnMeasured& element : elements_) {
    const QORAnnAssociativity& record = element.record;
    const bool hangsOnSide = record.IsOnSide();
    const QORAnn3DType inSpace = element.geometry3D.GetGeometryType();
    const bool hangsOnCentre = record.CurvePoint == apCenter && (inSpace == d3Circle || inSpace == d3Ellipse);
    if (element.GetLine() && (hangsOnSide || hangsOnCentre)) return E_FAIL;
    const bool isFreeCurve = element.geometry.GetGeometryType() == d2Curve;
    if (isFreeCurve && (hangsOnSide || record.CurvePoint == apCenter)) return E_FAIL;
  }
  // From a centre to another one, or to the side of a circle, it runs in no other direction, as it would where the view
  // shows an axis in place of that centre.
  for (int i : {0, 1}) {
    const QORAnnMeasured &centre = elements_[i], &other = elements_[1 - i];
    const bool isOnCircle = !other.GetLine() && (other.record.CurvePoint == apCenter || other.record.IsOnSide());
    if (centre.record.CurvePoint == apCenter && centre.GetLine() && isOnCircle) return E_FAIL;
  }
  // Along the axis that the view shows by now of a hole whose centre was measured there is no distance to that.
  if (const auto direction = GetPrescribedDirection()) {
    for (const QORAnnMeasured& element : elements_)
      if ((element.CountEndsAtInfinity() == AnnLineUnbounded || element.record.CurvePoint == apCenter) &&
          element.GetLine() && std::abs(element.GetLine()->GetDirection() * *direction) >= tolerance)
        return E_FAIL;
    return S_OK;
  }
  const QORAnnLine2D *first = elements_[0].GetLine(), *second = elements_[1].GetLine();
  if (!first || !second || std::abs(Cross(first->GetDirection(), second->GetDirection())) < tolerance) return S_OK;
  // The line that the dimension isn't placed by gives a mere point, which an unbounded one hasn't. Nor has the axis
  // that the view now shows of a hole whose centre was measured.
  const QORAnnMeasured& other = elements_[placing_.mode != DimPosSecond];
  if (other.CountEndsAtInfinity() == AnnLineUnbounded) return E_FAIL;
  for (const QORAnnMeasured& element : elements_)
    if (element.record.CurvePoint == apCenter) return E_FAIL;
  if (!configuration_.IsEffective(SinceNoPlaneDistances)) return S_OK;
  for (const QORAnnMeasured& element : elements_) {
    if (!element.annotable) continue;
    QORAnn3DType type;
    element.annotable->Get3DType(type);
    const bool isPlanar =
        type == d3Plane || ((type == d3Surface || type == d3Face) && element.GetSurfType() == stPlane);
    if (isPlanar && QORDfsPrivateSpecToolbox::IsItAViewForKVB(element.annotable->GetView()) != S_OK) return E_FAIL;
  }
  return S_OK;
}

// From a side or centre to another one. Circles that have come to lie about one centre leave such a distance as it is:
// only a new one becomes the gap between them, and a width over steps of a shaft that are seen on end.
bool QORAnnExpDistance::HangsOnCircles() const {
  const auto isOnCircle = [](const QORAnnMeasured& element) {
    const bool isOutline = element.record.Contour == ctLeft || element.record.Contour == ctRight;
    return !isOutline && (element.record.IsOnSide() || element.record.CurvePoint == apCenter);
  };
  return isOnCircle(elements_[0]) && isOnCircle(elements_[1]);
}

HRESULT QORAnnExpDistance::DispatchDimCase() {
  const bool isDistance = description_.GetMode() == DrwDimDistance;
  if (isDistance && AreConcentric() && !HangsOnCircles()) {
    const QORMathVector2D given = description_.measuringDirection;
    description_.SetMode(DrwDimDistanceOffset);
    description_.measuringDirection = given;
    return ComputeCirclePair(!configuration_.IsEffective(SincePickedArcSides));
  }

  QORMathDirection2D along = ComputeMeasureDirection(Source::Picks);
  QORMathDirection2D extension = extensionDirection_ ? Orient(*extensionDirection_) : GetNormal(along);
  QORMathPoint2D anchors[2];
  ComputeAnchorPoints(Source::Picks, extension, anchors);
  if (!GetPrescribedDirection() && !extensionDirection_) Settle(along, extension, anchors);

  if (placing_.point) {
    // Slanted extension lines carry the line sideways.
    double onExtension, unused;
    const QORMathLine2D first(anchors[0], extension);
    if (std::abs(extension * along) > tolerance * tolerance &&
        first.Intersect({*placing_.point, along}, onExtension, unused) == 1)
      placing_.point = first.EvalPoint(onExtension);
    AdjustLineAnchors(*placing_.point, extension, anchors);
  } else if (const QORAnnMeasured* const element = GetPlacingElement()) {
    if (placing_.domain == DimPosDomain1 && element->CountEndsAtInfinity() == AnnLineUnbounded)
      placing_.mode = placing_.mode == DimPosSecond ? DimPosFirst : DimPosSecond;
  }
  QORAnnMeasured* const element = GetPlacingElement();
  if (!element) return E_FAIL;
  Place(description_.GetMode(), element->geometry, element->record, anchors[element - elements_.data()], extension);
  if (!placing_.point) AdjustLineAnchors(place_, extension, anchors);
  for (int i = 0; isDistance && i < 2; ++i)
    if (!IsLeftOfBall(elements_[i], anchors[i])) return RefuseElement(i, "is a ball that has been cut off there");

  if (slantDegrees_ != 0)
    extension = Orient(QORMath2x2Matrix::Rotation(slantDegrees_ * QORDegreeToRadian) * GetNormal(along));
  description_.Pt1LDR() = GetOnlyAnchor(elements_[0], configuration_).value_or(anchors[0]);
  description_.Pt2LDR() = isDistance ? GetOnlyAnchor(elements_[1], configuration_).value_or(anchors[1]) : anchors[1];
  if (!SetLineEnds({place_, along}, extension)) return E_FAIL;
  if (isDistance) HideCoveredExtensionLines();
  if (slantDegrees_ == 0) return S_OK;
  unsigned char isSlantable = 0;
  IsSlantable(&isSlantable);
  return isSlantable ? S_OK : E_FAIL;
}

// Of a ball the whole outline is known, whatever other features have left of it.
bool QORAnnExpDistance::IsLeftOfBall(const QORAnnMeasured& element, const QORMathPoint2D& side) const {
  if (element.GetSurfType() != stSphere || !element.record.IsOnSide()) return true;
  const auto* circle = element.geometry3D.Get<QORAnnCircle>();
  if (!circle) return true;
  const QORMathPlane plane = element.annotable->IntoElement(plane_);
  const QORMathPlane throughCentre(circle->GetCenter(), circle->GetFirstDirection(), circle->GetSecondDirection());
  QORMathPoint point = throughCentre.Project(plane.EvalPoint(side.x, side.y));
  QORMathTransformation place;
  if (SUCCEEDED(element.annotable->GetDittoTransfo(place))) point = place.Inverse() * point;
  return std::ranges::any_of(element.annotable->ListElements(), [&](const QORFace_var& face) {
    return !face || QORCellPlace::GetDistance(point, face) < tolerance;
  });
}

// Where it hangs on the elements tells along what it measures, and that in turn where it hangs. An update starts from
// the records alone, and has to come out at the same.
void QORAnnExpDistance::Settle(QORMathDirection2D& along, QORMathDirection2D& extension, QORMathPoint2D anchors[2]) {
  const auto getPlaces = [this] {
    const QORAnnAssociativity &first = elements_[0].record, &second = elements_[1].record;
    return std::tuple(first.Side, first.CurvePoint, first.Parameter, second.Side, second.CurvePoint, second.Parameter);
  };
  constexpr int picksCount = 4, tries = 8;  // then any place will do that stays
  for (int i = 0; i < tries; ++i) {
    const auto before = getPlaces();
    along = ComputeMeasureDirection(Source::Records);
    extension = GetNormal(along);
    ComputeAnchorPoints(i < picksCount ? Source::Picks : Source::Records, extension, anchors);
    if (getPlaces() == before) return;
  }
}

// Across lines for a distance, along the line for a length, else from one element's characteristic point to the
// other's. Arcs about one centre, such as the round tips of a gear, are measured from middle to middle, so that it
// doesn't matter how the part lies.
QORMathDirection2D QORAnnExpDistance::ComputeMeasureDirection(Source source) {
  if (const auto prescribed = GetPrescribedDirection()) return Orient(*prescribed);
  const QORDrwDimType type = description_.GetMode();
  QORMathVector2D normal;
  if (SUCCEEDED(elements_[0].geometry.GetNormal(type, normal))) return GetNormal(normal);
  if (type == DrwDimDistance) {
    if (SUCCEEDED(elements_[1].geometry.GetNormal(type, normal))) return GetNormal(normal);
    QORMathPoint2D first, second;
    if (GetCharacteristicPoint(elements_[0], source, first) && GetCharacteristicPoint(elements_[1], source, second)) {
      if (first.DistanceTo(second) >= tolerance) return Orient(second - first);
      first = GetMiddleOfArc(elements_[0]).value_or(first);
      second = GetMiddleOfArc(elements_[1]).value_or(second);
      if (first.DistanceTo(second) < tolerance) return {1, 0};
      const QORMathDirection2D along = Orient(second - first);
      KeepOnArcs(along);
      return along;
    }
  }
  return {1, 0};
}

// Left and right are counted along the direction. That turns round as arcs about one centre are turned, and would leave
// only an end of each.
void QORAnnExpDistance::KeepOnArcs(const QORMathDirection2D& along) {
  const QORMathDirection2D extension = GetNormal(along);
  const auto turn = [](QORAnnAssociativity& record) {
    if (record.IsOnSide()) record.Side = record.Side == siLeft ? siRight : siLeft;
  };
  const auto isOnArc = [&](const QORAnnMeasured& element, bool isTurned) {
    QORAnnAssociativity record = element.record;
    if (isTurned) turn(record);
    const bool isOnSide = record.IsOnSide();
    QORMathPoint2D point;
    element.geometry.GetAnchorPoint(DrwDimDistance, record, &extension.x, &point.x);
    return record.IsOnSide() == isOnSide;
  };
  const auto areOnArcs = [&](bool isTurned) {
    return isOnArc(elements_[0], isTurned) && isOnArc(elements_[1], isTurned);
  };
  if (areOnArcs(false) || !areOnArcs(true)) return;
  for (const int i : {0, 1}) turn(elements_[i].record);
}

bool QORAnnExpDistance::GetCharacteristicPoint(QORAnnMeasured& element, Source source, QORMathPoint2D& point) {
  if (source == Source::Records || !element.pick) return element.geometry.GetCarPoint(element.record, point) == S_OK;
  const auto centre = GetPickedCentre(element);
  return element.geometry.GetCarPoint(centre.value_or(*element.pick), point) == S_OK;
}

void QORAnnExpDistance::ComputeAnchorPoints(Source source, const QORMathDirection2D& extension,
                                            QORMathPoint2D anchors[2]) {
  const bool isDistance = description_.GetMode() == DrwDimDistance;
  // Without a line to go by, curves are free to choose among their ends.
  const bool isFree =
      !GetPrescribedDirection() && (!isDistance || (!elements_[0].GetLine() && !elements_[1].GetLine()));
  for (int i = 0; i < (isDistance ? 2 : 1); ++i) {
    QORAnnMeasured& element = elements_[i];
    if (const auto centre = isDistance ? GetPickedCentre(element) : std::nullopt) {
      anchors[i] = *centre;
      element.record.CurvePoint = apCenter;
      continue;
    }
    const bool isFreeCurve = isFree && element.geometry.GetGeometryType() == d2Curve;
    QORMathPoint2D found[2];
    GetAnchors(element, source == Source::Picks ? element.pick : std::nullopt, isFreeCurve ? nullptr : &extension,
               found);
    anchors[i] = found[0];
    if (!isDistance) anchors[1] = found[1];
  }
}

// Lines that run along the extension lines are measured from the end that lies nearer to the dimension line.
void QORAnnExpDistance::AdjustLineAnchors(const QORMathPoint2D& place, const QORMathDirection2D& extension,
                                          QORMathPoint2D anchors[2]) {
  if (description_.GetMode() != DrwDimDistance || (!elements_[0].GetLine() && !elements_[1].GetLine())) return;
  for (int i : {0, 1}) {
    const QORAnnLine2D* const line = elements_[i].GetLine();
    if (!line || std::abs(Cross(line->GetDirection(), extension)) >= tolerance * tolerance) continue;
    QORAnnAssociativity record;  // what the dimension hangs on stays
    elements_[i].geometry.GetAnchorPoint(DrwDimDistance, &place.x, &extension.x, &anchors[i].x, record);
  }
  if (slantDegrees_ != 0 && !(anchors[1] - anchors[0]).IsOrthogonal(extension)) ChooseEndsSquareTo(extension, anchors);
}

// Slanted extension lines need feet on one line across them: the pair of ends that has it, nearest to the place given.
void QORAnnExpDistance::ChooseEndsSquareTo(const QORMathDirection2D& extension, QORMathPoint2D anchors[2]) {
  double best = GetAnnTolerance(AnnInfinity);
  QORAnnAssociativity chosen[] = {elements_[0].record, elements_[1].record};
  for (const auto& ends : {std::pair(apExtremity1, apExtremity1),
                           {apExtremity2, apExtremity1},
                           {apExtremity1, apExtremity2},
                           {apExtremity2, apExtremity2}}) {
    QORAnnAssociativity records[] = {elements_[0].record, elements_[1].record};
    if (elements_[0].GetLine()) records[0].CurvePoint = ends.first;
    if (elements_[1].GetLine()) records[1].CurvePoint = ends.second;
    QORMathPoint2D points[2];
    for (int i : {0, 1}) elements_[i].geometry.GetAnchorPoint(DrwDimDistance, records[i], &extension.x, &points[i].x);
    const double distance = placing_.point ? points[0].DistanceTo(*placing_.point) : 0;
    if (distance >= best || !(points[1] - points[0]).IsOrthogonal(extension)) continue;
    best = distance;
    for (int i : {0, 1}) {
      chosen[i] = records[i];
      anchors[i] = points[i];
    }
  }
  for (int i : {0, 1}) elements_[i].record = chosen[i];
}

// An extension line is left out where it would be drawn over the measured line.
void QORAnnExpDistance::HideCoveredExtensionLines() {
  const auto getCode = [this](const QORAnnMeasured& element, const QORMathPoint2D& end) {
    const QORAnnLine2D* const line = element.GetLine();
    if (!line || !line->IsIncluded(end)) return LegacyShown;
    const bool isAxis = AnnIsExactly<QORAnnAxis2D>(line) && configuration_.IsEffective(SinceLinesOnAxes);
    const bool isPlane = element.CountEndsAtInfinity() != AnnLineBounded && element.GetSurfType() == stPlane;
    return isAxis || isPlane ? LegacyShown : LegacyHidden;
  };
  description_.extLine1 = getCode(elements_[0], description_.Pt1LDC());
  description_.extLine2 = getCode(elements_[1], description_.Pt2LDC());
}

// ------------------------------------------------------------------------------------------------------------ Offsets

HRESULT QORAnnExpDistanceOffset::CheckLocal2DRules() {
  if (count_ != 2) return E_FAIL;
  for (int i : {0, 1})
    if (elements_[i].geometry.GetGeometryType() == d2Point) return E_FAIL;
  return S_OK;
}

HRESULT QORAnnExpDistanceOffset::DispatchDimCase() {
  QORAnnMeasured& element = elements_[0];
  if (measuringMode_ != DrwDimProjectedMeasure) {
    const QORAnnCircle2D *first = elements_[0].GetCircle(), *second = elements_[1].GetCircle();
    // Circles that have moved apart since the dimension was made are still measured.
    const bool wasOffset =
        !element.pick && first && second && std::abs(first->GetRadius() - second->GetRadius()) >= tolerance;
    constexpr bool isOldData = false;
    return AreConcentric() || wasOffset ? ComputeCirclePair(isOldData) : E_FAIL;
  }

  std::optional<QORMathPoint2D> from = element.pick ? element.pick : placing_.point;
  std::optional<Offset> offset = from ? FindOffset(*from) : std::nullopt;
  if (offset && !offset->isSquare) {
    from = offset->onSecond;  // from there the way back may be square
    if (const auto again = FindOffset(*from)) offset = again;
  }
  if (offset && offset->isSquare) {
    double distance;
    element.geometry.GetAnnParamAtPoint(*from, element.record.Parameter, distance);
    element.record.CurvePoint = apParam;
  } else {
    if (element.pick) return E_FAIL;
    if (const auto stored = FindStoredOffset(from))
      offset = stored;
    else if (!offset || origin_ == DrwOriginOwnGeometry)
      return E_FAIL;
  }
  description_.Pt1LDR() = description_.Pt1LDC() = offset->onFirst;
  description_.Pt2LDR() = description_.Pt2LDC() = offset->onSecond;
  description_.extLine1 = description_.extLine2 = LegacyHidden;
  return S_OK;
}

std::optional<QORAnnExpDistanceOffset::Offset> QORAnnExpDistanceOffset::FindOffset(const QORMathPoint2D& from) const {
  Offset offset;
  double distance;
  QORMathVector2D along(1, 0);
  if (FAILED(elements_[0].geometry.ProjectPoint(from, nullptr, offset.onFirst, distance, &along, nullptr))) return {};
  const QORMathVector2D normal = Turned(along);
  const HRESULT result =
      elements_[1].geometry.ProjectPoint(offset.onFirst, &normal, offset.onSecond, distance, nullptr, nullptr);
  if (FAILED(result)) return {};
  // The way misses it. A line has a near end to go back from, a whole circle its middle.
  if (const QORAnnCircle2D* const missed = elements_[1].GetCircle(); result != S_OK && missed && missed->IsClosed())
    offset.onSecond = missed->GetCenter().AsPoint();
  // Through the middle of a circle the way is square to its other side, too.
  const QORAnnCircle2D* const circle = elements_[0].GetCircle();
  const QORMathPoint2D centre = circle ? circle->GetCenter().AsPoint() : offset.onFirst;
  const bool isThroughCentre = (offset.onFirst - centre) * (offset.onSecond - centre) < 0;
  offset.isSquare = result == S_OK && !isThroughCentre;
  return offset;
}

// At the place on the first element that the dimension was stored with. Where the element itself was moved, the place
// next to the dimension line comes first.
std::optional<QORAnnExpDistanceOffset::Offset> QORAnnExpDistanceOffset::FindStoredOffset(
    const std::optional<QORMathPoint2D>& from) {
  QORAnnMeasured& element = elements_[0];
  const auto findAt = [&](double place) -> std::optional<Offset> {
    QORMathPoint2D point;
    if (FAILED(element.geometry.GetPointAtAnnParam(place, point))) return {};
    const std::optional<Offset> offset = FindOffset(point);
    return offset && offset->isSquare ? offset : std::nullopt;
  };
  double place, distance;
  if (origin_ == DrwOriginOwnGeometry && from && SUCCEEDED(element.geometry.GetAnnParamAtPoint(*from, place, distance)))
    if (const auto offset = findAt(place)) return offset;
  const auto offset = findAt(element.record.Parameter);
  if (offset && origin_ != DrwOriginOwnGeometry) element.record.CurvePoint = apParam;
  return offset;
}
