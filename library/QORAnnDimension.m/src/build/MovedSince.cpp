#include "library/QORAnnDimension.m/LocalInterfaces/MovedSince.h"

#include <memory>

#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/LocalInterfaces/RoundParts.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// Wherever they lie.
bool HasSameAxes(QORMathPlane plane, const QORMathPlane& other) {
  plane.SetOrigin(other.GetOrigin());
  return IsSamePlane(plane, other);
}

// At whatever depth, as a section that is laid elsewhere.
bool ShowsSamePlaces(QORMathPlane plane, const QORMathPlane& other) {
  plane.SetOrigin(other.Project(plane.GetOrigin()));
  return IsSamePlane(plane, other);
}

// Whether both components have taken along what is measured, even if one of them was shifted besides: so it is in the
// other hand of an assembly that also has another size. Where each has turned at its place, the way from one element to
// the other is still nearer to the former one.
bool HaveMovedTogether(const DimensionParts& parts, const QORMathPlane (&carried)[2], const QORMathPlane& before,
                       const QORMathPlane& now) {
  if (IsSamePlane(carried[0], carried[1])) return true;
  const bool isInView = carried[0].GetNormal().IsParallel(now.GetNormal());
  if (!HasSameAxes(carried[0], carried[1]) || HasSameAxes(carried[0], before) || !isInView) return false;
  QORMathPoint present[2], together[2], apart[2];
  for (int i : {0, 1}) {
    MeasuredElement element(parts, i + 1);
    if (FAILED(element.Measure(parts))) return false;
    const QORMathPoint2D middle = element.flat.GetReferencePt(nullptr);
    present[i] = now.EvalPoint(middle.x, middle.y);
    QORMathPoint2D former;
    carried[i].Project(present[i], former.x, former.y);
    together[i] = carried[0].EvalPoint(former.x, former.y);
    apart[i] = before.EvalPoint(former.x, former.y);
  }
  const QORMathVector way = present[1] - present[0];
  return (way - (together[1] - together[0])).Norm() < (way - (apart[1] - apart[0])).Norm();
}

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
  if (!normal || (*normal * before.GetNormal()) * (*normal * now.GetNormal()) >= -GetDrwTolerance(DrwAngular)) return;
  QORDrwDimAngleSector turned;
  if (FAILED(QORDrwDimServices::GetComplementaryAngleSector(static_cast<QORDrwDimAngleSector>(last.sector), turned)))
    return;
  last.sector = turned;
  last.isReadFromOtherEnd = true;
}

// Beside a curve, the distance of the line counts to the left of the way to its end. Round ones run counter-clockwise
// in each view; others have their left on the other side from behind.
std::optional<bool> ChangesSideOfCurve(const DimensionParts& parts, bool isMirrored) {
  const int representation = parts.GetModes().representation;
  const bool isAlongAxis = representation == DrwDimXRep || representation == DrwDimYRep;
  const QORICst_var constraint = parts.dimension->GetDimCst();
  const QORBaseUnknown_var curve = constraint ? constraint->GetElement(1) : QORBaseUnknown_var();
  if (!IsCurvedLength(parts.type) || isAlongAxis || !curve) return {};
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;
  QORDrwDimServices::Get2DElem(curve, parts.GetConfiguration(), flat, inSpace);
  return isMirrored && flat.GetGeometryType() != d2Circle && flat.GetGeometryType() != d2Ellipse;
}

}  // namespace

MovedSince::MovedSince(const DimensionParts& parts, QORDrwDimBuildOrigin origin) {
  if (!parts.IsOfPart()) return;
  now = SeenPlanes::Find(parts);
  TurnMemoryWithRoundParts(parts, now);
  then = SeenPlanes::Read(parts);
  if (!then) return;
  const QORMathPlane before[] = {now.Carry(*then, 0), now.Carry(*then, 1)};
  hasMoved = !IsSamePlane(before[0], now.view) || !IsSamePlane(before[1], now.view);
  const bool isAlike = HaveMovedTogether(parts, before, then->view, now.view);
  // Also when the component was turned round, and not the view.
  const QORMathDirection sight = now.view.GetNormal(), former = (isAlike ? before[0] : then->view).GetNormal();
  isFromBehind = former.IsParallel(sight) && former * sight < 0;
  // A component that was only shifted has its dimensions go along with their elements. A copy comes to another view of
  // it whole, with its value.
  const bool isInAnotherView = origin == DrwOriginPaste || !IsSamePlane(then->view, now.view);
  const bool isSeenAsBefore = isInAnotherView ? ShowsSamePlaces(before[0], now.view) : HasSameAxes(before[0], now.view);
  hasTurned = hasMoved && isAlike && !isSeenAsBefore;
}

void CarryDrawing(const DimensionParts& parts, const MovedSince& since, LastDrawing& last) {
  if (!since.hasTurned) return;
  const QORMathPlane before = since.now.Carry(*since.then, 0), &now = since.now.view;
  if (parts.type == DrwDimAngle) TurnSector(parts, before, now, last);
  last.direction = FollowDirection(parts, *since.then, since.now);
  if (!before.GetNormal().IsParallel(now.GetNormal())) return;
  const bool isMirrored = before.GetNormal() * now.GetNormal() < 0;
  const auto carry = [&](QORMathPoint2D& point) { now.Project(before.EvalPoint(point.x, point.y), point.x, point.y); };
  const QORMathVector2D oldAlong = last.points.points[1] - last.points.points[0];
  for (QORMathPoint2D& point : last.points.points) carry(point);
  carry(last.position);
  if (parts.type == DrwDimAngle) return;

  const QORMathVector2D along = last.points.points[1] - last.points.points[0];
  if (along.Norm() < LengthTolerance) return;
  const QORAnnConfiguration configuration = parts.GetConfiguration();
  const bool countsOtherWay = CountsDownwards(oldAlong, configuration) != CountsDownwards(along, configuration);
  if (ChangesSideOfCurve(parts, isMirrored).value_or(countsOtherWay != isMirrored))
    last.positioning.shift = -last.positioning.shift;

  // The place of its value counts from the direction that the line is read in.
  last.isReadFromOtherEnd =
      IsReadOtherWay(oldAlong, along) && (IsPlacedByElement(last.positioning.mode) || IsOnCircle(parts.type));
}
