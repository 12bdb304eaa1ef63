/*
 * Turns the offset distances of a system to the side on which its first member stands, seen from
 * the centre of the circle that this member measures. Centre and anchors give a direction for each
 * member; where one differs from that of the first, its constraint gets the first one's side and
 * the member is built again. A separate query tells whether a member is an offset distance with a
 * projected measure.
 */
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/RingWidths.h"

#include <cmath>
#include <optional>

#include "host/drawing/records.h"
#include "host/sketch/constraints.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/SuspendedSubscription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

std::optional<QORMathPoint2D> GetCentre(const QORIDrwDimDimension_var& member) {
  QORBaseUnknown_var element;
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;
  if (FAILED(GetExtremityElement(member, 1, element)) ||
      FAILED(QORDrwDimServices::Get2DElem(element, QORAnnConfiguration::AnnGvqConfig, flat, inSpace)))
    return std::nullopt;
  // Without a circle there is no centre to go by, and TurnWithFirst then leaves the members as
  // they are.
  const auto* const circle = dynamic_cast<const QORAnnCircle2D*>(flat.GetObject());
  return circle ? std::optional(circle->GetCenter().AsPoint()) : std::nullopt;
}

// The constraint counts the sides along the direction to the right, or upwards.
void SetSide(const QORIDrwDimDimension_var& member, const QORMathDirection2D& outwards) {
  // The sign of x decides unless the direction is upright: (0.6, -0.8) gives apRight, (0, -1)
  // gives apLeft.
  const bool isUpright = std::abs(outwards.x) < GetDrwTolerance(1);
  QORAnnAssociativity side;
  side.CurvePoint = (isUpright ? outwards.y : outwards.x) < 0 ? apLeft : apRight;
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

void TurnWithFirst(const SystemMembers& members) {
  if (members.empty() || members.front()->GetDimensionType() != DrwDimDistanceOffset) return;
  const std::optional<QORMathPoint2D> centre = GetCentre(members.front());
  if (!centre) return;
  const QORMathDirection2D outwards(MemberLines(members.front()).anchors[0] - *centre);
  for (std::size_t i = 1; i < members.size(); ++i) {
    const QORMathDirection2D own(MemberLines(members[i]).anchors[0] - *centre);
    // Directions have length 1, so equal ones differ by 0 and opposite ones by 2, however far the
    // anchors lie from the centre.
    if ((own - outwards).Norm() < GetDrwTolerance(4)) continue;
    SetSide(members[i], outwards);
    // The side has been set in the constraint; the member takes it over when it is built.
    QORIDrwDimDimensionMdl_var(members[i])->Build(DrwOriginUpdate);
  }
}
