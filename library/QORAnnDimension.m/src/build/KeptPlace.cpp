#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "host/modeler/geometry.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// Across a line, from where the distance of that counts.
QORMathDirection2D FindUp(const QORMathVector2D& along, const QORAnnConfiguration& configuration) {
  return QORAnnMathServices::AnnOrientNormal(Turned(along), configuration);
}

bool CountsDownwards(const QORMathVector2D& along, const QORAnnConfiguration& configuration) {
  return FindUp(along, configuration) * Turned(along) < 0;  // to the right of the direction
}

// What lies along an axis of the view has its line above or below, whatever becomes of the part.
bool IsSlanting(const QORMathVector2D& along) {
  return std::min(std::abs(along.x), std::abs(along.y)) > LengthTolerance;
}

FacesBeside FindFacesBeside(const DimensionParts& parts) {
  return {MeasuredElement(parts, 1).element, parts.GetConfiguration()};
}

// Where that is once the part was mirrored or turned. None: it lies as it did.
std::optional<QORMathVector2D> CarryUpwards(const DimensionParts& parts) {
  const MeasuredLine before = ReadLine(parts, UpwardsProperty);
  const FacesBeside beside = FindFacesBeside(parts);
  const std::optional<QORMathVector> now = beside.CarryWithPart(before);
  const bool hasTurned = now && (*now - before.along).Norm() > GetDrwTolerance(DrwAngular);
  return hasTurned ? std::optional(Show(*now, beside.view)) : std::nullopt;
}

}  // namespace

void StorePosition(const DimensionParts& parts, const QORMathPoint2D& position) {
  WritePlace(parts.properties, PositionProperty, position);
}

bool IsPlacedByElement(int mode) { return mode == DimPosFirst || mode == DimPosSecond; }

bool HasChangedSides(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description) {
  const QORMathVector2D before = old.points[1] - old.points[0];
  QORMathVector2D now = description.Pt2LDC() - description.Pt1LDC();
  if (std::min(before.Norm(), now.Norm()) <= LengthTolerance) return false;
  const QORAnnConfiguration configuration = description.GetConfiguration();
  if (const auto upwards = IsSlanting(before) ? CarryUpwards(parts) : std::nullopt)
    return *upwards * FindUp(now, configuration) < 0;
  if (before * now < -LengthTolerance) now = -now;  // the elements have passed each other
  return CountsDownwards(before, configuration) != CountsDownwards(now, configuration);
}

void StoreUpwards(const DimensionParts& parts, QORAnnDescription& description) {
  const QORMathVector2D along = description.Pt2LDC() - description.Pt1LDC();
  if (!IsSlanting(along)) return;
  const FacesBeside beside = FindFacesBeside(parts);
  StoreLine(parts, UpwardsProperty, beside.Remember(Lift(FindUp(along, description.GetConfiguration()), beside.view)));
}

namespace {

// From its start to its end, or against that: only one of both.
bool IsReadOtherWay(QORMathVector2D before, QORMathVector2D now) {
  return QORAnnMathServices::AnnOrientVector(before) != QORAnnMathServices::AnnOrientVector(now);
}

}  // namespace

bool IsReadFromOtherEnd(const QORMathVector2D& before, const QORMathVector2D& now) {
  const double lengths = before.Norm() * now.Norm(), shared = before * now;
  if (std::min(before.Norm(), now.Norm()) <= LengthTolerance) return false;
  // After a quarter turn, neither end is nearer to where the value was: it stays at its own.
  const bool isQuarterTurn = std::abs(shared) < GetDrwTolerance(DrwNumeric) * lengths;
  return IsReadOtherWay(before, now) == (isQuarterTurn || shared > 0);
}

bool HasArrowElsewhere(const DimensionParts& parts, const QORMathVector2D& before, const QORMathVector2D& now) {
  const bool isInRow = static_cast<bool>(QORDrwDimServices::DimensionInASystem(parts.dimension));
  const bool staysByItsEnd = IsOnCircle(parts.type) || IsChamferInOnePart(parts.dimension) || isInRow;
  return staysByItsEnd ? IsReadOtherWay(before, now) : IsReadFromOtherEnd(before, now);
}

void ScaleOffset(const DimensionParts& parts, double factor) {
  double along = 0, across = 0;
  parts.value->GetOffset(along, across);
  if (along != 0 && std::abs(factor - 1) > GetDrwTolerance(DrwNumeric)) parts.value->SetOffset(factor * along, across);
}

void MirrorOffset(const DimensionParts& parts) { ScaleOffset(parts, -1); }

// ---- As what it measures grows, shrinks or breaks up

QORAnnArcPlace ReadArcPlace(const DimensionParts& parts, double radius) {
  QORAnnArcPlace place;
  double last = 0;
  _SEQUENCE_CORBAAny stored;
  if (!ReadProperty(parts.properties, ArcPlaceProperty, stored) || stored.length() != 4) return {};
  stored[0].Get(place.radius);
  stored[1].Get(place.end);
  stored[2].Get(place.distance);
  stored[3].Get(last);
  const bool isPlace = place.end >= 1 && place.end <= 4 && std::isfinite(place.radius) && std::isfinite(place.distance);
  return isPlace && std::abs(last - radius) < LengthTolerance ? place : QORAnnArcPlace();
}

void StoreArcPlace(const DimensionParts& parts, const QORAnnArcPlace& place, double radius) {
  if (!place.end) {
    parts.properties->RemoveProperty(ArcPlaceProperty);
    return;
  }
  _SEQUENCE_CORBAAny stored;
  stored.length(4);
  stored[0].Set(place.radius);
  stored[1].Set(place.end);
  stored[2].Set(place.distance);
  stored[3].Set(radius);
  WriteProperty(parts.properties, ArcPlaceProperty, stored);
}

void KeepValueByCircle(const DimensionParts& parts, double lineLength) {
  if (!IsOnCircle(parts.type)) return;
  double scale = 1, radians = 0, before = 0, along = 0, across = 0;
  QORDftAnnotationToolBox::GetViewScaleForAnnotVisu(parts.dimension, &scale, &radians);
  const double now = scale * lineLength / 2;
  const bool isKnown = ReadProperty(parts.properties, HalfLineProperty, before);
  if (isKnown && std::abs(now - before) < LengthTolerance) return;
  WriteProperty(parts.properties, HalfLineProperty, now);
  parts.value->GetOffset(along, across);
  const bool isOnLine = parts.line->GetRepresentation() == DimLineRegular &&
                        !QORDrwForshortenServices::GetForshortenedDimLine(parts.dimension);
  if (!isKnown || before < LengthTolerance || along == 0 || !isOnLine) return;
  const double within = std::clamp(along, -before, before);
  parts.value->SetOffset(now / before * within + (along - within), across);
}

namespace {

// From its start to its end, in the parameters of the curve, which may grow with it.
struct Extent {
  explicit Extent(const QORAnn2DGeometry& curve) {
    QORPCurve_var shown;
    if (FAILED(curve.GetObject()->GetProjectedPCurve(shown))) return;
    start = shown->GetLimits().GetLow().value;
    length = shown->GetLimits().GetHigh().value - start;
  }
  double start = 0, length = 1;
};

// From its start to its end. Zero: it is closed.
MeasuredLine FindWayAlong(const FacesBeside& beside, const QORAnn2DGeometry& bend) {
  return beside.Remember(Lift(bend.GetEndPoint() - bend.GetStartPoint(), beside.view));
}

// Of a place on it: out from its centre there, and along it that way.
QORMath2x2Matrix FindAxesOnBend(const QORMathDirection2D& out, const QORMathVector2D& way) {
  return {out, Turned(out) * way < 0 ? -Turned(out) : Turned(out)};
}

}  // namespace

void CarryAlongBend(const DimensionParts& parts, const QORAnn2DGeometry& bend, LastDrawing& last) {
  double place = 0;
  QORMathPoint2D now;
  const Extent extent(bend);
  if (!ReadProperty(parts.properties, BendPlaceProperty, place)) return;
  // In the mirror image of its part it may start where it ended.
  const FacesBeside beside = FindFacesBeside(parts);
  const MeasuredLine wayBefore = ReadLine(parts, OutlineProperty), wayNow = FindWayAlong(beside, bend);
  const QORMathVector taken = beside.CarryLine(wayBefore, wayNow);
  if (taken * wayNow.along < 0) place = 1 - place;
  if (FAILED(bend.GetPointAtAnnParam(extent.start + place * extent.length, now))) return;
  const std::unique_ptr<QORAnnCircle2D> circle(bend.GetLocalCircle(now));
  if (!circle) return;
  const QORMathPoint2D &centre = last.points.points[0], &drawn = last.points.points[1];
  QORMathPoint2D before = drawn;
  QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(parts.GetView(), drawn, before);
  const QORMath2x2Matrix axesBefore = FindAxesOnBend(drawn - centre, Show(wayBefore.along, beside.view)),
                         axes = FindAxesOnBend(now - circle->GetCenter().AsPoint(), Show(taken, beside.view));
  last.position = now + axes * axesBefore.Inverse() * (last.position - before);
  StorePosition(parts, last.position);
}

double FindShare(const QORAnn2DGeometry& curve, const QORMathPoint2D& place) {
  const Extent extent(curve);
  double parameter = extent.start, distance = 0;
  curve.GetAnnParamAtPoint(place, parameter, distance);
  return (parameter - extent.start) / extent.length;
}

void StoreBendPlace(const DimensionParts& parts, const QORAnn2DGeometry& bend, const QORMathPoint2D& measured) {
  StoreLine(parts, OutlineProperty, FindWayAlong(FindFacesBeside(parts), bend));
  const double place = FindShare(bend, measured);
  if (double before = 0; !ReadProperty(parts.properties, BendPlaceProperty, before) || place != before)
    WriteProperty(parts.properties, BendPlaceProperty, place);
}

// ---- As the view turns, or a component does

namespace {

// Square to both arms as they lie in the part. Faces count only when they are seen edge-on, so that for them it is the
// normal of the view. None: the angle isn't one of the part alone.
std::optional<QORMathVector> FindNormalOfAngle(const DimensionParts& parts, const QORMathVector& viewNormal) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  if (!constraint) return {};
  std::optional<QORMathVector> arms[2];
  for (int i : {0, 1}) {
    const QORBaseUnknown_var element = constraint->GetElement(i + 1);
    if (i == 1 && !element) return viewNormal;  // both sides of a cone
    if (QORDrwDimServices::IsParentAvailable(element) != DimParentInPart) return {};
    QORAnn2DGeometry flat;
    QORAnn3DGeometry inSpace;
    QORDrwDimServices::Get2DElem(element, parts.GetConfiguration(), flat, inSpace);
    if (const std::unique_ptr<QORAnnLine> line(inSpace.AsLine()); line && !line->IsPoint())
      arms[i] = line->GetDirection();
  }
  return arms[0] && arms[1] ? Cross(*arms[0], *arms[1]) : viewNormal;
}

// From behind, the same arms enclose the rest of the circle, and the value stands on the other side of the middle.
void TurnSector(const DimensionParts& parts, const QORMathPlane& before, const QORMathPlane& now, LastDrawing& last) {
  const std::optional<QORMathVector> normal = FindNormalOfAngle(parts, now.GetNormal());
  if (!normal || (*normal * before.GetNormal()) * (*normal * now.GetNormal()) >= 0) return;
  QORDrwDimAngleSector turned;
  if (FAILED(QORDrwDimServices::GetComplementaryAngleSector(static_cast<QORDrwDimAngleSector>(last.sector), turned)))
    return;
  last.sector = turned;
  last.isReadFromOtherEnd = true;
}

// An extension line that was cut short starts somewhere across from its end of the element.
QORMathPoint2D FindEndAt(const QORMathPoint2D& foot, const QORMathDirection2D& along, const QORAnn2DGeometry& flat) {
  const QORMathPoint2D ends[] = {flat.GetStartPoint(), flat.GetEndPoint()};
  const auto isBeside = [&](const QORMathPoint2D& end) { return std::abs((end - foot) * along) < LengthTolerance; };
  const bool isFirst =
      isBeside(ends[0]) == isBeside(ends[1]) ? foot.DistanceTo(ends[0]) <= foot.DistanceTo(ends[1]) : isBeside(ends[0]);
  return isFirst ? ends[0] : ends[1];
}

// An element may end now where it started: a distance stays at the same end of it.
void KeepFeet(const DimensionParts& parts, const QORMathPoint2D feet[2], const QORMathDirection2D& along,
              const bool areCarried[2]) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  const QORMathDirection2D across = Turned(along);
  QORAnnAssociativity places[2];
  QORAnnServices::GetCstAssocDataForDistanceDim(constraint, places[0], places[1]);
  bool isElsewhere = false;
  for (int i : {0, 1}) {
    const QORIDrwConnector_var connector = constraint ? constraint->GetElement(i + 1) : QORBaseUnknown_var();
    QORAnnAssociativity record;
    if (!areCarried[i] || !connector || places[i].CurvePoint == apCenter ||
        connector->GetStoredAssociativity(record) != S_OK || record.IsOnSide() || record.Contour == ctLeft ||
        record.Contour == ctRight)
      continue;
    QORMathPoint2D foot = feet[i], unbroken, found;
    if (SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(parts.GetView(), foot, unbroken)))
      foot = unbroken;
    QORAnn2DGeometry flat;
    QORAnn3DGeometry inSpace;
    QORDrwDimServices::Get2DElem(connector, parts.GetConfiguration(), flat, inSpace);
    if (flat.IsClosed()) continue;  // it was a line, and may be one again
    // A curve may also be measured where it turns back, which could lie nearer.
    const bool isAtEnd = record.CurvePoint == apExtremity1 || record.CurvePoint == apExtremity2;
    if (flat.GetGeometryType() == d2Line || (flat.GetObject() && isAtEnd)) foot = FindEndAt(foot, along, flat);
    const QORAnnAssociativity before = record;
    if (!flat.GetAnchorPoint(parts.type, &foot.x, &across.x, &found.x, record)) continue;
    const auto isAt = [&record](const QORAnnAssociativity& place) {
      return record.CurvePoint == place.CurvePoint && record.Parameter == place.Parameter;
    };
    if (!isAt(before)) connector->SetStoredAssociativity(record);
    isElsewhere = isElsewhere || !isAt(places[i]);
    places[i] = record;
  }
  // What is written has the constraint updated.
  if (isElsewhere) QORAnnServices::AdjustCstForDistanceDim(places[0], places[1], constraint);
}

// Where an end of an edge or arc lies now that was measured there. None: it hangs elsewhere on its element.
std::optional<QORMathPoint2D> FollowEnd(const DimensionParts& parts, int element, const QORMathPlane& before,
                                        const QORMathPlane& now, const QORMathPoint2D& foot) {
  MeasuredElement measured(parts, element);
  if (measured.record.IsOnSide() || !measured.IsAtExtremity()) return {};
  measured.Measure(parts);
  const QORAnn3DGeoObject* const curve = measured.inSpace.GetObject();
  if (!curve || measured.flat.IsClosed()) return {};
  QORMathPoint2D was = foot;
  if (measured.inSpace.GetGeometryType() != d3Line) {  // it always starts at the same end, also when the part changes
    QORAnn2DGeometry then;
    measured.inSpace.ProjectOnPlane(before, then);
    was = measured.record.CurvePoint == apExtremity1 ? then.GetStartPoint() : then.GetEndPoint();
  }
  const auto see = [](const QORMathPoint& end, const QORMathPlane& plane) {
    QORMathPoint2D seen;
    plane.Project(end, seen.x, seen.y);
    return seen;
  };
  const QORMathPoint start = curve->GetStartPoint(), end = curve->GetEndPoint();
  return see(see(start, before).DistanceTo(was) < see(end, before).DistanceTo(was) ? start : end, now);
}

// An axis of the view, or a given direction. None: the elements tell.
std::optional<GivenDirection> ReadDirection(const DimensionParts& parts) {
  int measuring = DrwDimNoMeasure, lying = DrwDimNoRep, lineMode = DrwDimNoRep;
  double degrees = 0;
  QORBaseUnknown_var reference;
  if (parts.type == DrwDimAngle || FAILED(parts.model.GetMeasuringRepresentationModes(&measuring, &lying))) return {};
  if (measuring == DrwDimXMeasure || measuring == DrwDimYMeasure)
    return GivenDirection{measuring, {double(measuring == DrwDimXMeasure), double(measuring == DrwDimYMeasure)}};
  if (measuring != DrwDimDirectionMeasure || GetLeaderInSystem(parts.dimension) ||
      FAILED(parts.line->GetLineOrientation(lineMode, reference, degrees)) || reference)
    return {};
  const double radians = degrees * QORDegreeToRadian;
  return GivenDirection{DrwDimDirectionRep, {std::cos(radians), std::sin(radians)}};
}

bool IsSameDirection(const QORMathVector2D& first, const QORMathVector2D& second) {
  return (first - second).Norm() < GetDrwTolerance(DrwAngular);
}

// What is measured along an axis of the view, or a given direction, is measured along the same one of the part.
GivenDirection TurnDirection(const QORMathVector2D& along, const QORMathPlane& before, const QORMathPlane& now) {
  const QORMathVector2D turned = CarryVector(along, before, now);
  constexpr double radians = GetDrwTolerance(DrwAngular);
  const int mode = std::abs(turned.y) < radians   ? DrwDimXRep
                   : std::abs(turned.x) < radians ? DrwDimYRep
                                                  : DrwDimDirectionRep;
  return {mode, turned};
}

// Seen aslant, it stays along its axis of the view, unless that shows more of the other one of the part by now.
GivenDirection ExchangeAxes(const GivenDirection& along, const QORMathPlane& before, const QORMathPlane& now) {
  constexpr double mostly = 0.75;
  const QORMathVector2D other(along.vector.y, along.vector.x);
  if (along.lineMode == DrwDimDirectionRep || std::abs(CarryVector(along.vector, before, now) * other) < mostly)
    return along;
  return {along.lineMode == DrwDimXRep ? DrwDimYRep : DrwDimXRep, other};
}

// The axes of the view, as they lie for an end, and those of the part that it belongs to.
struct AxesAtEnd {
  AxesAtEnd(const DimensionParts& parts, int end, const QORMathPlane& seen) {
    seen.GetDirections(right, up);
    const QORICst_var constraint = parts.dimension->GetDimCst();
    QORBaseUnknown_var element = constraint ? constraint->GetElement(end + 1) : QORBaseUnknown_var();
    if (constraint && !element) element = constraint->GetElement(1);  // both ends lie on that
    const FacesBeside beside(element, parts.GetConfiguration());
    if (!beside.faces.empty()) part = beside.faces[0]->GetAxesOfPart();
  }
  QORMathDirection right, up;
  QORMath3x3Matrix part;
};

// Once the view shows the part again from where the direction was chosen, that is how it is measured: whatever the view
// has shown in between, and wherever the part has gone meanwhile. None: it looks from elsewhere, or has only turned in
// its plane since it showed the part last.
std::optional<GivenDirection> ReturnToDirection(const DimensionParts& parts, const GivenDirection& present,
                                                const SeenPlanes& seen, bool wasSquare) {
  const std::optional<ChosenDirection> before = ChosenDirection::Read(parts);
  if (!before || !IsSameDirection(before->now, present.vector)) return {};
  std::optional<GivenDirection> found;
  for (int i : {0, 1}) {
    const AxesAtEnd axes(parts, i, seen.ends[i]);
    const QORMathPlane then({}, axes.part * before->right[i], axes.part * before->up[i]), now({}, axes.right, axes.up);
    if (!then.GetNormal().IsParallel(now.GetNormal()) || (wasSquare && !IsSamePlane(then, now))) return {};
    const GivenDirection turned = TurnDirection(before->chosen, then, now);
    if (found && !IsSameDirection(found->vector, turned.vector)) return {};
    found = turned;
  }
  return found;
}

// Such as the height from one wheel to the next. Components that are moved alike, as on a rocker that tilts, leave it
// to the view, unless it leads squarely to an edge: that takes it along.
bool IsBetweenComponents(const DimensionParts& parts, const QORMathPlane& before, const SeenPlanes& seen) {
  const std::optional<GivenDirection> present = ReadDirection(parts);
  if (!present || IsSamePlane(seen.ends[0], seen.ends[1])) return false;
  const QORMathVector2D turned = CarryVector(present->vector, before, seen.view);
  for (int i : {1, 2}) {
    MeasuredElement element(parts, i);
    element.Measure(parts);
    const std::unique_ptr<QORAnnLine2D> edge(element.flat.AsLine());
    if (edge && std::abs(edge->GetDirection() * turned) < GetDrwTolerance(DrwAngular)) return false;
  }
  return true;
}

// None: as it is.
std::optional<GivenDirection> FollowDirection(const DimensionParts& parts, const QORMathPlane& before,
                                              const SeenPlanes& seen) {
  const std::optional<GivenDirection> present = ReadDirection(parts);
  if (!present) return {};
  const QORMathPlane& now = seen.view;
  const bool isSquare = before.GetNormal().IsParallel(now.GetNormal());
  const GivenDirection turned =
      ReturnToDirection(parts, *present, seen, isSquare)
          .value_or(isSquare ? TurnDirection(present->vector, before, now) : ExchangeAxes(*present, before, now));
  if (turned.lineMode == present->lineMode &&
      (turned.lineMode != DrwDimDirectionRep || IsSameDirection(turned.vector, present->vector)))
    return {};
  return turned;
}

}  // namespace

void CarryOutlines(const DimensionParts& parts, const QORMathPlane& before, const QORMathPlane& now) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  const bool isMirrored = before.GetNormal().IsParallel(now.GetNormal()) && before.GetNormal() * now.GetNormal() < 0;
  for (int i : {1, 2, 3})
    if (isMirrored && constraint) MirrorOutline(constraint->GetElement(i));
}

void StoreDirection(const DimensionParts& parts, const SeenPlanes& seen) {
  const std::optional<GivenDirection> present = ReadDirection(parts);
  if (!present) return ChosenDirection::Forget(parts);
  const std::optional<ChosenDirection> before = ChosenDirection::Read(parts);
  if (before && IsSameDirection(before->now, present->vector)) return;
  ChosenDirection chosen{present->vector, {}, {}, present->vector};
  for (int i : {0, 1}) {
    const AxesAtEnd axes(parts, i, seen.ends[i]);
    const QORMath3x3Matrix intoPart = axes.part.Inverse();
    chosen.right[i] = intoPart * axes.right;
    chosen.up[i] = intoPart * axes.up;
  }
  chosen.Store(parts);
}

void TurnLine(const DimensionParts& parts, const GivenDirection& direction) {
  const std::optional<GivenDirection> present = ReadDirection(parts);
  std::optional<ChosenDirection> chosen = ChosenDirection::Read(parts);
  const bool isKnown = chosen && present && IsSameDirection(chosen->now, present->vector);
  // For the line this is another direction, along which it starts anew. Its elements have the same one as before.
  const KnownElements known(parts.properties);
  parts.line->SetLineMode(direction.lineMode, &direction.vector.x);
  if (!RemembersElements(parts.properties)) known.PutBack();
  const std::optional<GivenDirection> turned = ReadDirection(parts);
  if (!isKnown || !turned) return;
  chosen->now = turned->vector;
  chosen->Store(parts);
}

void CarryDrawing(const DimensionParts& parts, const SeenPlanes& then, const SeenPlanes& seen, LineMoves moves,
                  LastDrawing& last) {
  const QORMathPlane before = seen.Carry(then, 0), &now = seen.view;
  if (parts.type == DrwDimAngle) TurnSector(parts, before, now, last);
  const bool staysInView = !IsSamePlane(before, then.view) && IsBetweenComponents(parts, before, seen);
  if (staysInView) ChosenDirection::Forget(parts);  // it lies otherwise in them from now on
  last.direction = FollowDirection(parts, staysInView ? then.view : before, seen);
  if (!before.GetNormal().IsParallel(now.GetNormal())) return;
  const bool isMirrored = before.GetNormal() * now.GetNormal() < 0;
  CarryOutlines(parts, before, now);
  const auto carry = [&](QORMathPoint2D& point) { now.Project(before.EvalPoint(point.x, point.y), point.x, point.y); };
  const QORMathVector2D oldAlong = last.points.points[1] - last.points.points[0];
  for (QORMathPoint2D& point : last.points.points) carry(point);
  if (moves == LineMoves::WithPart) carry(last.position);
  if (parts.type == DrwDimAngle) return;

  const QORMathVector2D along = last.points.points[1] - last.points.points[0];
  if (along.Norm() < LengthTolerance) return;
  constexpr bool areCarried[] = {true, true};
  if (parts.type == DrwDimDistance) KeepFeet(parts, last.points.points + 3, along, areCarried);
  const QORAnnConfiguration configuration = parts.GetConfiguration();
  if ((CountsDownwards(oldAlong, configuration) != CountsDownwards(along, configuration)) != isMirrored)
    last.positioning.shift = -last.positioning.shift;

  // The place of its value counts from the direction that the line is read in.
  last.isReadFromOtherEnd =
      IsReadOtherWay(oldAlong, along) && (IsPlacedByElement(last.positioning.mode) || IsOnCircle(parts.type));
}

void CarryEnds(const DimensionParts& parts, const SeenPlanes& before, const SeenPlanes& now, LastDrawing& last) {
  if (parts.type != DrwDimDistance) return;
  const QORMathVector2D along = last.points.points[1] - last.points.points[0];
  const QORICst_var constraint = parts.dimension->GetDimCst();
  QORMathPoint2D feet[2];
  bool areCarried[2] = {};
  for (int i : {0, 1}) {
    const QORMathPlane plane = now.Carry(before, i);
    QORMathPoint2D& foot = last.points.points[3 + i];
    if (IsSamePlane(plane, now.view)) continue;
    if (plane.GetNormal().IsParallel(now.view.GetNormal())) {
      if (plane.GetNormal() * now.view.GetNormal() < 0 && constraint) MirrorOutline(constraint->GetElement(i + 1));
      now.view.Project(plane.EvalPoint(foot.x, foot.y), foot.x, foot.y);
      feet[i] = foot;
    } else if (const auto end = FollowEnd(parts, i + 1, before.ends[i], now.ends[i], foot)) {
      feet[i] = *end;
    } else {
      continue;
    }
    areCarried[i] = true;
  }
  if (along.Norm() >= LengthTolerance) KeepFeet(parts, feet, along, areCarried);
}
