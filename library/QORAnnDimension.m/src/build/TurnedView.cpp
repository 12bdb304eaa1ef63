#include "library/QORAnnDimension.m/LocalInterfaces/TurnedView.h"

#include <cmath>
#include <memory>

#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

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

}  // namespace

void CarryOutlines(const DimensionParts& parts, const QORMathPlane& before, const QORMathPlane& now) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  const bool isMirrored = before.GetNormal().IsParallel(now.GetNormal()) && before.GetNormal() * now.GetNormal() < 0;
  for (int i : {1, 2, 3})
    if (isMirrored && constraint) MirrorOutline(constraint->GetElement(i));
}

void CarryDrawing(const DimensionParts& parts, const SeenPlanes& then, const SeenPlanes& seen, LineMoves moves,
                  LastDrawing& last) {
  const QORMathPlane before = seen.Carry(then, 0), &now = seen.view;
  if (parts.type == DrwDimAngle) TurnSector(parts, before, now, last);
  last.direction = FollowDirection(parts, then, seen);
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
