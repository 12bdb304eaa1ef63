/*
 * Brings the members of a system into line with its first one, and restores the run of a dimension
 * that is measured on its own. FollowFirstMember measures anew those that run another way than the
 * first or stand on the other side of its circle. MeasureOnItsOwn keeps the former lines in a
 * KeptLine, measures, and measures again if the direction had to be put back. LeadAnew applies
 * this to the first member, then measures the marked ones, and only then asks for the lining up.
 */
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/FirstMember.h"

#include <cmath>
#include <optional>

#include "host/drawing/constraints.h"
#include "host/drawing/records.h"
#include "library/QORAnnDimension.m/PublicInterfaces/LineDirection.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/SuspendedSubscription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMembership.h"

namespace {

// Gives nothing when the element can't be had or its flat geometry isn't a circle;
// FollowFirstMember then leaves the sides alone.
std::optional<QORMathPoint2D> GetCentre(const QORIDrwDimDimension_var& member) {
  QORBaseUnknown_var element;
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;
  if (FAILED(GetExtremityElement(member, 1, element)) ||
      FAILED(QORDrwDimServices::Get2DElem(element, QORAnnConfiguration::AnnGvqConfig, flat, inSpace)))
    return std::nullopt;
  const auto* const circle = flat.Get<QORAnnCircle2D>();
  return circle ? std::optional(circle->GetCenter().AsPoint()) : std::nullopt;
}

// The constraint counts the sides along the direction to the right, or upwards.
void SetSide(const QORIDrwDimDimension_var& member, const QORMathDirection2D& outwards) {
  const bool isUpright = std::abs(outwards.x) < GetDrwTolerance(DrwLength);
  QORAnnAssociativity side;
  // An outward direction of (0, -1) is upright and points down, which gives apLeft; (1, 0) gives
  // apRight.
  side.CurvePoint = (isUpright ? outwards.y : outwards.x) < 0 ? apLeft : apRight;
  // Has to exist before the constraint is adjusted, and lasts until the function returns.
  const SuspendedSubscription silence(QORDrwDimServices::GetDimensionEarly(member));
  const QORIDimCst_var constraint = member->GetDimCst();
  QORAnnServices::AdjustCstForDistanceDim(side, side, constraint);
}

}  // namespace

bool StandsOnCurves(const QORIDrwDimDimension_var& member) {
  int measuring = DrwDimNoMeasure, representation;
  return member->GetDimensionType() == DrwDimDistanceOffset &&
         SUCCEEDED(QORIDrwDimDimensionMdl_var(member)->GetMeasuringRepresentationModes(&measuring, &representation)) &&
         measuring == DrwDimProjectedMeasure;
}

void MeasureAnew(const QORIDrwDimDimension_var& dimension) {
  if (const QORIDrwDimDimensionMdl_var model = dimension) model->Build(DrwOriginUpdate);
}

void FollowFirstMember(const SystemMembers& members) {
  if (members.size() < 2 || IsAngle(members.front())) return;
  const MemberLines first(members.front());
  if (!first.AreComplete()) return;
  const QORMathDirection2D along(GetLineDirection(members.front()));
  const bool mayBeRing = members.front()->GetDimensionType() == DrwDimDistanceOffset;
  const std::optional<QORMathPoint2D> centre = mayBeRing ? GetCentre(members.front()) : std::nullopt;
  const QORMathVector2D outwards = first.anchors[0] - centre.value_or(first.anchors[0]);
  for (std::size_t i = 1; i < members.size(); ++i) {
    const MemberLines own(members[i]);
    // The cross product is how far the member's line strays sideways over its length: a line of
    // (100, 0.5) against (1, 0) gives 0.5. A line running the opposite way still counts as along.
    const bool isAlong = std::abs(Cross(along, own.ends[1] - own.ends[0])) < GetDrwTolerance(DrwLength);
    // With the centre at the origin and the first anchor at (10, 0), an anchor at (-12, 0) gives
    // -120 and lies opposite.
    const bool isOpposite = centre && (own.anchors[0] - *centre) * outwards < 0;
    if (isAlong && !isOpposite) continue;
    // The side must be set before measuring, which works from the constraint.
    if (centre) SetSide(members[i], outwards);
    MeasureAnew(members[i]);
  }
}

// True only when the direction was put back; the caller must then measure again.
bool KeptLine::RestoreDirection(bool hasTurned) const {
  if (member_->GetDimensionType() != DrwDimDistance) return false;
  const MemberLines present(member_);
  QORMathVector2D before = lines_.ends[1] - lines_.ends[0];
  if (hasTurned) {
    const QORMathVector2D then = lines_.anchors[1] - lines_.anchors[0], now = present.anchors[1] - present.anchors[0];
    if (std::abs(now.Norm() - then.Norm()) > GetDrwTolerance(DrwLength)) return false;  // they have moved apart, too
    // The line turns with its anchors: if their connection went from (10, 0) to (0, 10), a line
    // along x now runs along y.
    before = QORMath2x2Matrix::Rotation(then.GetAngleTo(now)) * before;
  }
  if (std::abs(Cross(Unit(before), present.ends[1] - present.ends[0])) < GetDrwTolerance(DrwLength)) return false;
  return SUCCEEDED(MeasureAlongRow(member_, QORMathVector2D(1, 0).AngleTo(before)));
}

void KeptLine::RestoreHeight() const {
  // Only the distance across the former line counts, so a shift along it moves nothing.
  const QORMathLine2D line(lines_.ends[0], lines_.ends[1] - lines_.ends[0]);
  if (!IsAngle(member_) && line.DistanceTo(MemberLines(member_).ends[0]) > GetDrwTolerance(DrwLength))
    member_->MoveDimensionLine(lines_.ends[0], DimSectorKept);
}

void MeasureOnItsOwn(const QORIDrwDimDimension_var& dimension) {
  // Must be made before measuring, which may change the lines it records.
  const KeptLine line(dimension);
  // Marked, though its elements are there: it has lost the one that led it, and lies as the row ran before that turned.
  const bool isStale = IsMarked(dimension) && QORDrwDimServices::IsDimAvailableForBuild(dimension) > DimElementsGone;
  MeasureAnew(dimension);
  if (line.RestoreDirection(isStale)) MeasureAnew(dimension);
}

void LeadAnew(const QORIDrwDimSystem_var& system) {
  const QORIDrwDimDimension_var first = GetFirstMember(system);
  if (!first) return;
  MeasureOnItsOwn(first);
  // Some may have been marked only because the former one had lost what it measured.
  for (const QORIDrwDimDimension_var& member : GetMembers(system))
    if (IsMarked(member)) MeasureAnew(member);
  LineUpSoon(system);
}
