/*
 * Places the values of stacked dimensions, going through one side of the system in order. For
 * lengths, funnel height and text room grow from member to member, so each result depends on those
 * before it. Angles have neither and are placed one by one.
 */
#include <algorithm>

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/MemberFunnel.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemEngines.h"

HRESULT QORDrwStackedSystemEngine::SpecificAlignValues(const SystemMembers& side, QORDrwSystValueAlignment alignment) {
  if (side.empty()) return E_FAIL;
  const auto isPlaced = [this](const QORIDrwDimDimension_var& member) {
    return changed_.empty() || HasChanged(member);
  };
  if (std::ranges::none_of(side, isPlaced)) return S_OK;
  constexpr double lowestFunnel = 2.0;
  // With an inverse view scale of 2 and members 16 apart in the view, the heights on paper are 2,
  // 10 and 18.
  double funnelHeight = lowestFunnel;
  textRoom_ = 0.0;
  for (std::size_t i = 0; i < side.size(); ++i) {
    const QORIDrwDimDimension_var& member = side[i];
    // All of them begin at one height.
    if (i > 0) funnelHeight += GetDistanceBetween(side[i - 1], member) / inverseViewScale_;
    // A length that keeps its value still passes through, because its funnel and text room count
    // for the members after it.
    const Value value = isPlaced(member) ? Value::Place : Value::Leave;
    if (!measuresAngles_)
      AlignStackedLengthValue(member, alignment, funnelHeight, value);
    else if (value == Value::Place)
      AlignStackedAngleValue(member, alignment);
  }
  return S_OK;
}

HRESULT QORDrwStackedSystemEngine::AlignStackedLengthValue(const QORIDrwDimDimension_var& member,
                                                           QORDrwSystValueAlignment alignment, double funnelHeight,
                                                           Value value) {
  if (!member) return E_FAIL;
  Stretch line = GetStretch(member, hasFunnels_ ? LineEnds::AsStored : LineEnds::AsDrawn);
  if (hasFunnels_) {
    // A funnel reaches beyond those below it.
    const double step = 2.0 * inverseViewScale_, margin = 5.0 * inverseViewScale_;
    // At scale 1, values 10, 6 and 20 wide need room for 10, 12 and 20. A line of length 12 then
    // misses 3, 5 and 13, with the margin of 5.
    textRoom_ = std::max(textRoom_ + step, GetValueTextExtent(member));
    const double missing = textRoom_ + margin - line.GetLength();
    const MemberFunnel funnel{line.isReversed ? MemberFunnel::FirstLine : MemberFunnel::SecondLine,
                              missing / inverseViewScale_, funnelHeight};
    // The line is lengthened here as well, so that the value is centred on the widened line.
    // Without a funnel set, an old one has to go.
    if (alignment == SystAlignCenter && missing > 0 && SetFunnel(member, funnel))
      line.end += missing * QORMathDirection2D(line.end - line.start);
    else
      RemoveFunnel(member);
  }
  return value == Value::Place ? PlaceLengthValue(member, line, alignment) : S_OK;
}

HRESULT QORDrwStackedSystemEngine::AlignStackedAngleValue(const QORIDrwDimDimension_var& member,
                                                          QORDrwSystValueAlignment alignment) {
  if (!member) return E_FAIL;
  return PlaceAngleValue(member, GetStretch(member, LineEnds::AsStored), MemberLines(member).centre, alignment,
                         SystemLayout::BoxMiddle);
}
