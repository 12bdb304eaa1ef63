#include "library/QORAnnDimension.m/LocalInterfaces/TurnedView.h"

#include <memory>

#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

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

void CarryDrawing(const DimensionParts& parts, const SeenPlanes& then, const SeenPlanes& seen, LastDrawing& last) {
  const QORMathPlane before = seen.Carry(then, 0), &now = seen.view;
  if (parts.type == DrwDimAngle) TurnSector(parts, before, now, last);
  last.direction = FollowDirection(parts, then, seen);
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
