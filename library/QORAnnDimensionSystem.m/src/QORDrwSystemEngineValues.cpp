// How a layout aligns the values of its members.
#include <cmath>

#include "host/drawing/records.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngine.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngineServices.h"

HRESULT QORDrwSystemEngine::AlignValues() {
  ResetData();
  // With no changed members noted, AlignMemberValues takes whole sides; AlignChangedValues keeps
  // the list and so can centre those members alone.
  changed_.clear();
  return AlignMemberValues();
}

HRESULT QORDrwSystemEngine::AlignChangedValues() { return AlignMemberValues(); }

HRESULT QORDrwSystemEngine::SpecificAlignValues(const SystemMembers&, QORDrwSystValueAlignment) { return E_FAIL; }

HRESULT QORDrwSystemEngine::AlignMemberValues() {
  const QORDrwSystValueAlignment alignment = layout_.valueAlignment;
  // Alignments that do not suit the kind of system are refused before InitData runs, so a refusal
  // moves no value.
  switch (alignment) {
    case SystAlignNone:
      return S_OK;
    case SystAlignReferenceEnd:
    case SystAlignOtherEnd:
      if (!HasOrigin()) return E_FAIL;
      break;
    case SystAlignBaseValue:
      if (type_ != DimSystemStacked && type_ != DimSystemSymmetric) return E_FAIL;
      break;
    case SystAlignStandard:
      if (type_ != DimSystemCumulated) return E_FAIL;
      break;
    default:
      break;
  }
  if (FAILED(InitData())) return E_FAIL;
  if (alignment > SystAlignStandard) return S_OK;  // of a later release: it moves nothing here
  // Centring looks at no other member, so the changed ones can be handled alone. In the remaining
  // cases whole sides are gone through.
  if (!changed_.empty() && !HasOrigin() && alignment == SystAlignCenter) {
    AlignValueOnCenter(changed_);
    return S_OK;
  }
  for (const SystemMembers& side : sides_) {
    if (alignment == SystAlignBaseValue)
      AlignValueOnBase(side);
    else if (HasOrigin())
      SpecificAlignValues(side, alignment);
    else
      AlignValueOnCenter(side);
  }
  return S_OK;
}

// Each value slides along its own line until it is level with the first one.
HRESULT QORDrwSystemEngine::AlignValueOnBase(const SystemMembers& side) {
  if (side.empty()) return E_FAIL;
  const QORIDrwDimDimension_var& base = side.front();
  const QORMathPoint2D baseValue = GetValuePosition(base);
  const QORMathPoint2D centre = MemberLines(base).centre;
  const QORMathVector2D ray = Unit(baseValue - centre);
  for (std::size_t i = 1; i < side.size(); ++i) {
    const MeasuredLine line(side[i], LineEnds::AsDrawn);
    // For angles the target lies on the ray from the first member's centre through its value, at
    // the radius of the member's own arc.
    QORMathPoint2D target = centre + line.ends[0].DistanceTo(MemberLines(side[i]).centre) * ray;
    if (!measuresAngles_) {
      // For lengths the own line runs through the member's value, parallel to its measured line. A
      // base value at (12, 5) projected onto a horizontal line at height 15 gives (12, 15), so the
      // value keeps its height.
      const QORMathLine2D own(GetValuePosition(side[i]), line.ends[0] - line.ends[1]);
      target = own.EvalPoint(own.Project(baseValue));
    }
    QORDrwSystemEngineServices::PlaceValue(side[i], target);
  }
  return S_OK;
}

HRESULT QORDrwSystemEngine::AlignValueOnCenter(const SystemMembers& members) {
  if (members.empty()) return E_FAIL;
  for (const QORIDrwDimDimension_var& member : members) {
    const MeasuredLine line(member, LineEnds::AsDrawn);
    const auto& [first, second] = line.ends;
    QORMathPoint2D target;
    if (measuresAngles_) {
      const QORMathPoint2D centre = MemberLines(member).centre;
      // Half the oriented angle leads from the first end to the middle of the arc: ends at 30 and
      // 90 degrees give a turn of 30 and a target at 60.
      target = first.Rotated(centre, (first - centre).GetOrientedAngleTo(second - centre) / 2);
    } else {
      const QORMathLine2D own(GetValuePosition(member), first - second);
      target = own.EvalPoint(own.Project(first + 0.5 * (second - first)));
    }
    QORDrwSystemEngineServices::MoveValueTo(member, target);
  }
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------------
// Values of members that share an origin

QORDrwSystemEngine::Stretch QORDrwSystemEngine::GetStretch(const QORIDrwDimDimension_var& member,
                                                           LineEnds which) const {
  const MeasuredLine line(member, which);
  const auto& [first, second] = line.ends;
  // A funnel may have moved the end off the reference, on which both ends of about half a turn lie.
  const auto fromOrigin = [&](const QORMathPoint2D& end) {
    return measuresAngles_ ? firstEnd_.DistanceTo(end) : reference_.DistanceTo(end);
  };
  // The end nearer to the origin becomes the start, and the flag records that the ends were
  // swapped. With the reference at 0 and ends at 50 and 20, the stretch runs from 20 to 50 and is
  // reversed. A tie keeps the drawn order.
  if (fromOrigin(second) < fromOrigin(first)) return {second, first, true};
  return {first, second, false};
}

namespace {

void PutValue(const QORIDrwDimDimension_var& member, const QORMathPoint2D& target,
              SystemLayout::ValuePlacement placement) {
  if (placement == SystemLayout::ReferencePoint)
    QORDrwSystemEngineServices::PlaceValue(member, target);
  else
    QORDrwSystemEngineServices::MoveValueTo(member, target);
}

bool IsAtEnd(QORDrwSystValueAlignment alignment) {
  return alignment == SystAlignReferenceEnd || alignment == SystAlignOtherEnd;
}

}  // namespace

HRESULT QORDrwSystemEngine::PlaceLengthValue(const QORIDrwDimDimension_var& member, const Stretch& stretch,
                                             QORDrwSystValueAlignment alignment) {
  if (!member) return E_FAIL;
  const SystemLayout::ValuePlacement placement = layout_.valuePlacement;
  const QORMathVector2D along = stretch.end - stretch.start;
  if (alignment == SystAlignCenter) PutValue(member, stretch.start + 0.5 * along, placement);
  if (!IsAtEnd(alignment)) return S_OK;

  constexpr double nearest = 2 * GetDrwTolerance(DrwLength);
  // An offset near zero, negative or not, is raised to twice the tolerance, which keeps the
  // distance from vanishing. A larger negative offset stays as it is and shifts the value
  // outwards.
  const double offset = std::abs(layout_.valueOffset) < nearest ? nearest : layout_.valueOffset;
  double distance = offset * inverseViewScale_;
  // Half the text is added so that its edge, not its middle, keeps the offset: offset 2, inverse
  // scale 10 and extent 30 give 20 + 15 = 35.
  if (placement == SystemLayout::BoxMiddle) distance += GetValueTextExtent(member) / 2;
  const QORMathVector2D shift = distance * Unit(along);
  PutValue(member, alignment == SystAlignReferenceEnd ? stretch.start + shift : stretch.end - shift, placement);
  return S_OK;
}

HRESULT QORDrwSystemEngine::PlaceAngleValue(const QORIDrwDimDimension_var& member, const Stretch& arc,
                                            const QORMathPoint2D& centre, QORDrwSystValueAlignment alignment,
                                            SystemLayout::ValuePlacement placement) {
  if (!member) return E_FAIL;
  const double sense = arc.isReversed ? -1.0 : 1.0;
  if (alignment == SystAlignCenter) {
    QORMathVector2D first = arc.start - centre, last = arc.end - centre;
    // The angle is measured from the drawn first end to the second, whichever is the start. Drawn
    // ends at 10 and 70 degrees, reversed, give 60, and half of it turned backwards from 70 ends
    // at 40.
    if (arc.isReversed) std::swap(first, last);
    PutValue(member, arc.start.Rotated(centre, sense * first.GetOrientedAngleTo(last) / 2), placement);
  }
  if (!IsAtEnd(alignment)) return S_OK;

  const bool isFromStart = alignment == SystAlignReferenceEnd;
  const QORMathPoint2D& end = isFromStart ? arc.start : arc.end;
  double distance = layout_.valueOffset * inverseViewScale_;
  if (placement == SystemLayout::BoxMiddle) {
    // How much of the arc a text takes depends on where it stands.
    QORDrwSystemEngineServices::MoveValueTo(member, end);
    distance += GetValueTextExtent(member) / 2;
  }
  const double radius = end.DistanceTo(centre);
  // Arc length over radius is a turn in radians, so 10 at radius 100 turns by 0.1. Without a
  // radius, or past a full turn, the value goes to the end itself.
  double turn = radius > 0 ? distance / radius : 0.0;
  if (turn > QOR2PI) turn = 0.0;
  PutValue(member, end.Rotated(centre, (isFromStart ? sense : -sense) * turn), placement);
  return S_OK;
}
