/*
 * Places the values of the members on one side of a system, each in or at the end of the stretch
 * that runs from the end of the member before to its own end. SpecificAlignValues finds the first
 * member to place, reads from the standard where values belong and goes on to AlignLengths or
 * AlignAngles. AlignLengths also sets or removes funnels where values come too close, and
 * FitFunnels runs it once more, leaving alone the values whose line end stays. Both entry points
 * set firstPlaced_ before any aligning, which relies on it.
 */
#include <algorithm>

#include "host/drawing/records.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/MemberFunnel.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemEngines.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

namespace {

// How far the value reaches below the dimension line, towards the geometry.
double GetValueBoxOverlap(const QORIDrwDimDimension_var& member) {
  QORMathLine2D first, second;
  if (FAILED(GetExtensionLines(member, first, second))) return 0.0;
  double lowest = 1.0;  // from 0 at the anchor to 1 at the dimension line
  for (const QORMathPoint2D& corner : GetValueBox(member)) {
    const double height = second.Project(corner);
    // A corner at or behind the anchor doesn't count, and one beyond the dimension line can't
    // lower the start value of 1.
    if (height > 0.0) lowest = std::min(lowest, height);
  }
  // Turns the share into a length: with a line direction 20 long and the lowest corner at 0.7, the
  // value reaches 0.3 * 20 = 6 below.
  return (1.0 - lowest) * second.GetDirection().Norm();
}

bool IsAtDefaultPlace(const QORIDrwDimDimension_var& member) {
  QORMathPoint2D place;
  member->GetYqValuePosition(&place.x, DimValueByDefault);
  return GetValuePosition(member).DistanceTo(place) <= GetDrwTolerance(DrwLength);
}

}  // namespace

HRESULT QORDrwCumulatedSystemEngine::SpecificAlignValues(const SystemMembers& side,
                                                         QORDrwSystValueAlignment alignment) {
  if (side.empty() || (alignment > SystAlignOtherEnd && alignment != SystAlignStandard)) return E_FAIL;
  if (!side.front()->GetView()) return E_FAIL;
  // A new member changes the stretches from its own on.
  firstPlaced_ = 0;
  // With nothing in changed_ the whole side is placed. If the third of five members is the first
  // changed one, the index is 2 and the first two keep their values; if none has changed it equals
  // the size, and there is nothing to do.
  if (!changed_.empty())
    firstPlaced_ = std::ranges::find_if(side, [this](auto& member) { return HasChanged(member); }) - side.begin();
  if (firstPlaced_ == side.size()) return S_OK;

  const ValueReference reference = GetValueReference(side);
  if (alignment == SystAlignStandard) {
    for (std::size_t i = firstPlaced_; i < side.size(); ++i) side[i]->RefreshYqPositioning();
    for (const QORIDrwDimDimension_var& member : side) RefreshProperties(member);
  }
  if (reference != InStretch && reference != AtEnd) return S_OK;
  if (!measuresAngles_)
    AlignLengths(side, alignment, reference);
  else if (reference == InStretch)
    AlignAngles(side, alignment);
  return S_OK;
}

QORDrwCumulatedSystemEngine::ValueReference QORDrwCumulatedSystemEngine::GetValueReference(const SystemMembers& side) {
  // Stays when the first member has no standard to ask.
  int reference = AtEnd;
  if (const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqAnnStandard(side.front()))
    standard->GetStandardParameter(GetYqStdParam("SREFDI"), &reference, nullptr, 0);
  return static_cast<ValueReference>(reference);
}

// What made room for the values before may lead them into each other now.
void QORDrwCumulatedSystemEngine::FitFunnels(const SystemMembers& side) {
  if (side.empty() || measuresAngles_ || layout_.valueAlignment == SystAlignNone) return;
  const ValueReference reference = GetValueReference(side);
  firstPlaced_ = 0;
  if (reference == InStretch || reference == AtEnd) AlignLengths(side, layout_.valueAlignment, reference, Moved::Leave);
}

void QORDrwCumulatedSystemEngine::AlignLengths(const SystemMembers& side, QORDrwSystValueAlignment alignment,
                                               ValueReference reference, Moved moved) {
  // The margin scales with the view: at an inverse scale of 2, 7 becomes 14.
  const double usualMargin = (reference == InStretch ? 7.0 : 5.0) * inverseViewScale_;
  double funnelHeight = 2.0, reach = 0.0;  // of the value before into this stretch
  QORMathPoint2D previousEnd;
  for (std::size_t i = 0; i < side.size(); ++i) {
    const QORIDrwDimDimension_var& member = side[i];
    const Stretch line = GetStretch(member, hasFunnels_ ? LineEnds::AsStored : LineEnds::AsDrawn);
    Stretch stretch{i == 0 ? line.start : previousEnd, line.end, line.isReversed};
    const auto getDrawnEnd = [&] { return GetStretch(member, LineEnds::AsDrawn).end; };
    // Must be taken before the funnel is touched, as it is compared with the end drawn afterwards.
    const QORMathPoint2D drawnEnd = getDrawnEnd();
    bool isWidened = false;
    if (hasFunnels_) {
      const QORMathDirection2D outwards(line.end - line.start);
      // A value at the end has only one half in this stretch.
      const double extent = GetValueTextExtent(member), room = reference == InStretch ? extent : extent / 2;
      // What the value leaves over: a stretch of 20 with a text of 16 leaves 4 in the stretch, or
      // 12 at the end, where only 8 count.
      const double free = (stretch.end - stretch.start) * outwards - room;
      // Where values would touch they are put well apart: two of one dimension stand closer together.
      constexpr double between = 0.8;
      const double apart = reach + std::min(between * reach, usualMargin);
      // At the end, with a margin of 5, a reach of 8 and 6 free, the values would touch: apart is
      // 8 + min(6.4, 5) = 13 and 7 are missing. With 9 free only the margin counts, nothing is
      // missing and the funnel goes.
      const double missing = std::max(usualMargin, free <= reach ? apart : 0.0) - free;
      if (missing > 0) {
        funnelHeight = std::max(funnelHeight, GetValueBoxOverlap(member) / inverseViewScale_);
        isWidened = SetFunnel(member, {MemberFunnel::BothLines, missing / inverseViewScale_, funnelHeight});
      } else {
        RemoveFunnel(member);
      }
      // At the end, the next stretch begins behind the outer half of the moved value, which is why
      // reach then falls to 0.
      if (isWidened) stretch.end += (reference == InStretch ? missing : missing + room) * outwards;
      reach = reference == InStretch || isWidened ? 0.0 : room;
    }
    previousEnd = stretch.end;
    if (moved == Moved::Leave && drawnEnd.DistanceTo(getDrawnEnd()) <= GetDrwTolerance(DrwLength)) continue;

    if (reference == AtEnd) {
      if (changed_.empty() && !IsAtDefaultPlace(member)) member->RefreshYqPositioning();
    } else if (i >= firstPlaced_ && alignment != SystAlignStandard) {
      PlaceLengthValue(member, stretch, isWidened ? SystAlignCenter : alignment);
    }
  }
}

void QORDrwCumulatedSystemEngine::AlignAngles(const SystemMembers& side, QORDrwSystValueAlignment alignment) {
  const QORMathPoint2D centre = MemberLines(side.front()).centre;
  QORMathPoint2D previousEnd;
  for (std::size_t i = 0; i < side.size(); ++i) {
    Stretch arc = GetStretch(side[i], LineEnds::AsStored);
    // Members before firstPlaced_ pass through here too: the first one placed needs the end of its
    // predecessor.
    if (i > 0) arc.start = previousEnd;
    previousEnd = arc.end;
    if (i >= firstPlaced_ && alignment != SystAlignStandard)
      PlaceAngleValue(side[i], arc, centre, alignment, layout_.valuePlacement);
  }
}
