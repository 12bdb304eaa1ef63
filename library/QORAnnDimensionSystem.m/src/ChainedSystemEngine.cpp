#include <algorithm>
#include <cmath>
#include <optional>

#include "host/drawing/constraints.h"
#include "host/drawing/generated.h"
#include "host/drawing/records.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/SuspendedSubscription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/FirstMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/OwnElements.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemEngines.h"

namespace {

// ------------------------------------------------------------------------------------------------------------------
// Where members meet

// The stretch that a member covers, as a scale for the others: millimetres from its first end along its line, or
// radians counter-clockwise.
class Span {
 public:
  explicit Span(const QORIDrwDimDimension_var& member)
      : isAngle_(IsAngle(member)), tolerance_(GetDrwTolerance(isAngle_ ? DrwAngular : DrwLength)), lines_(member) {
    length_ = isAngle_ ? GetMeasuredValue(member) : lines_.ends[0].DistanceTo(lines_.ends[1]);
    isThere_ = SUCCEEDED(GetExtensionLines(member, extensions_[0], extensions_[1])) && length_ >= tolerance_;
  }

  bool IsLongerThan(const Span& other) const { return length_ > other.length_ + tolerance_; }
  double GetPlaceOfEnd(int end) const { return end == 1 ? 0 : length_; }
  // Of another member's end. Nothing: it lies in another direction, or around another vertex.
  std::optional<double> GetPlace(const Span& other, int end) const;
  double GetDistance(double a, double b) const {
    const double distance = std::abs(a - b);
    return isAngle_ ? std::min(distance, QOR2PI - distance) : distance;
  }
  bool AreSame(const std::optional<double>& a, double b) const { return a && GetDistance(*a, b) < tolerance_; }
  bool Covers(const std::optional<double>& place) const {
    return place && ((*place > 0 && *place < length_) || AreSame(place, 0) || AreSame(place, length_));
  }

 private:
  bool isAngle_, isThere_;
  double tolerance_;
  MemberLines lines_;
  QORMathLine2D extensions_[2];
  double length_;
};

std::optional<double> Span::GetPlace(const Span& other, int end) const {
  if (!isThere_ || !other.isThere_ || isAngle_ != other.isAngle_) return std::nullopt;
  const QORMathPoint2D& start = lines_.ends[0];
  if (isAngle_) {
    if (lines_.centre.DistanceTo(other.lines_.centre) >= GetDrwTolerance(DrwLength)) return std::nullopt;
    return (start - lines_.centre).GetOrientedAngleTo(other.lines_.ends[end - 1] - lines_.centre);
  }
  double place, unused;
  constexpr int onePoint = 1;
  if (QORMathLine2D(start, lines_.ends[1]).Intersect(other.extensions_[end - 1], place, unused) != onePoint)
    return std::nullopt;
  return place;
}

struct MemberEnd {
  QORIDrwDimDimension_var member;
  int end = 0;
};

// ------------------------------------------------------------------------------------------------------------------
// Other elements for a member

// What a member measures at one of its ends.
struct Target {
  QORBaseUnknown_var element;
  QORAnnAssociativity place;  // on the element; the constraint keeps it for distances
};

// The place of the end's element in the constraint, from 1.
int GetPosition(const MemberEnd& of) { return IsReversedAngle(of.member) ? GetOtherEnd(of.end) : of.end; }

Target GetTarget(const QORIDrwDimDimension_var& member, int position) {
  const QORICst_var constraint = member->GetDimCst();
  if (!constraint) return {};
  QORAnnAssociativity places[2];
  QORAnnServices::GetCstAssocDataForDistanceDim(constraint, places[0], places[1]);
  return {constraint->GetElement(position), places[position - 1]};
}

void SetTarget(const QORIDrwDimDimension_var& member, int position, const Target& target) {
  const SuspendedSubscription silence(QORDrwDimServices::GetDimensionEarly(member));
  const QORICst_var constraint = member->GetDimCst();
  constraint->SetElement(position, target.element);
  if (constraint->GetCstType() != CstDistance) return;
  QORAnnAssociativity places[2];
  QORAnnServices::GetCstAssocDataForDistanceDim(constraint, places[0], places[1]);
  places[position - 1] = target.place;
  QORAnnServices::AdjustCstForDistanceDim(places[0], places[1], constraint);
}

// Turns one arm of an angle to the other side of the vertex.
constexpr int ReverseArm(int sector, int position) { return sector ^ (position == 1 ? 7 : 5); }

// A line of a generated view and an element of the part can't be measured together.
bool AreMeasurable(const QORBaseUnknown_var& a, const QORBaseUnknown_var& b) {
  return a && b && !(QORIDrawItem_var(a) && QORCntrUtilities::IsOnCell(b)) &&
         !(QORIDrawItem_var(b) && QORCntrUtilities::IsOnCell(a));
}

HRESULT Rebuild(const QORIDrwDimDimension_var& member) {
  const QORISpecObject_var feature = member;
  feature->SetUpToDate(0);
  const bool isBuilt = feature->Update(nullptr) == 0;
  return isBuilt && !QORIDrwDimDimensionMdl_var(member)->IsImpossibleUpdateColor(nullptr) ? S_OK : E_FAIL;
}

// The end of the member is moved to the far end of another one that it meets there. An angle covers that much
// afterwards. An error, and all is as it was.
HRESULT MoveToFarEnd(const MemberEnd& moved, const MemberEnd& meeting, double angle) {
  const QORIDrwDimDimension_var& member = moved.member;
  Target target = GetTarget(meeting.member, GetPosition({meeting.member, GetOtherEnd(meeting.end)}));
  return QORAnnDrivingDimServices::ChangeElements(member, [&]() -> HRESULT {
    const int position = GetPosition(moved);
    const Target former = GetTarget(member, position);
    if (!AreMeasurable(target.element, GetTarget(member, GetOtherEnd(position)).element)) return E_FAIL;

    OwnElements own(member->GetView());
    own.GiveTo(member);
    own.Add(former.element);
    target.element = own.Copy(target.element);
    if (!target.element) return E_FAIL;
    int sector = DrwDimNoSector;
    member->GetAngleSector(sector);
    const KeptLine line(member);
    SetTarget(member, position, target);
    HRESULT result = Rebuild(member);
    if (SUCCEEDED(result) && line.RestoreDirection()) result = Rebuild(member);
    const bool isTurned =
        sector != DrwDimNoSector && std::abs(GetMeasuredValue(member) - angle) > GetDrwTolerance(DrwLength);
    if (SUCCEEDED(result) && IsAngle(member) && isTurned) {
      member->SetAngleSector(ReverseArm(sector, position));  // the new line runs the other way
      result = Rebuild(member);
    }
    if (SUCCEEDED(result)) {
      line.RestoreHeight();
      return S_OK;
    }
    QORAnnDrivingDimServices::ForgetElements(member);
    SetTarget(member, position, former);
    if (IsAngle(member)) member->SetAngleSector(sector);
    Rebuild(member);
    return E_FAIL;
  });
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------------
// Members

namespace {

// The end of a longer member that the new one starts at and lies in. Tells the new one's end there, too.
MemberEnd FindSplitMember(const SystemMembers& members, const QORIDrwDimDimension_var& added, int& meetingEnd) {
  const Span own(added);
  const MeasuredStretch stretch{MemberLines(added)};
  for (const QORIDrwDimDimension_var& member : members) {
    if (IsMarked(member) || !stretch.MayMeet(GetKnownLines(member))) continue;
    const Span split(member);
    const std::optional<double> places[] = {split.GetPlace(own, 1), split.GetPlace(own, 2)};
    if (!split.IsLongerThan(own) || !split.Covers(places[0]) || !split.Covers(places[1])) continue;
    for (const int end : {1, 2})
      for (const int ownEnd : {1, 2})
        if (split.AreSame(places[ownEnd - 1], split.GetPlaceOfEnd(end))) {
          meetingEnd = ownEnd;
          return {member, end};
        }
  }
  return {};
}

// The ends of others that meet the stretch at its end and lead away from there.
std::vector<MemberEnd> FindNeighbours(const SystemMembers& others, const Span& span, int end) {
  std::vector<MemberEnd> neighbours;
  for (const QORIDrwDimDimension_var& other : others) {
    const Span covered(other);
    for (const int otherEnd : {1, 2})
      if (span.AreSame(span.GetPlace(covered, otherEnd), span.GetPlaceOfEnd(end)) &&
          !span.Covers(span.GetPlace(covered, GetOtherEnd(otherEnd))) &&
          !covered.Covers(covered.GetPlace(span, GetOtherEnd(end))))
        neighbours.push_back({other, otherEnd});
  }
  return neighbours;
}

// The end of the stretch that is nearer to the member.
int GetNearerEnd(const Span& span, const QORIDrwDimDimension_var& member) {
  const Span covered(member);
  const auto getDistance = [&](int end) {
    double nearest = GetDrwTolerance(DrwInfinity);
    for (const int otherEnd : {1, 2})
      if (const auto place = span.GetPlace(covered, otherEnd))
        nearest = std::min(nearest, span.GetDistance(*place, span.GetPlaceOfEnd(end)));
    return nearest;
  };
  return getDistance(2) < getDistance(1) ? 2 : 1;
}

// The neighbour towards the first member takes over the stretch of one that leaves. S_FALSE: at an end of the chain,
// there is nothing to close.
HRESULT CloseGap(const SystemMembers& members, const QORIDrwDimDimension_var& leaving, QORIDrwDimDimension_var& heir) {
  SystemMembers others = members;
  const MeasuredStretch stretch{MemberLines(leaving)};
  std::erase_if(others, [&](auto& other) {
    return other == leaving || IsMarked(other) || !stretch.MayMeet(GetKnownLines(other));
  });
  const Span gap(leaving);
  const bool isAlone = members.size() == 1;
  const QORIDrwDimDimension_var& first = members.front() == leaving && !isAlone ? members[1] : members.front();
  const int inner = isAlone ? 1 : GetNearerEnd(gap, first);
  const std::vector<MemberEnd> neighbours = FindNeighbours(others, gap, inner);
  if (neighbours.empty() || FindNeighbours(others, gap, GetOtherEnd(inner)).empty()) return S_FALSE;
  if (neighbours.size() > 1) return E_FAIL;
  heir = neighbours[0].member;
  return MoveToFarEnd(neighbours[0], {leaving, inner}, GetMeasuredValue(heir) + GetMeasuredValue(leaving));
}

// The outer end of a member, and what lies between that and where the first one begins.
struct Reached {
  MemberEnd last;
  double covered;
};

// The member itself, and those that follow each other from its end on.
std::vector<Reached> Follow(const SystemMembers& members, const MemberEnd& start, double covered) {
  std::vector<Reached> reached{{start, covered}};
  while (reached.size() <= members.size()) {
    const auto [last, before] = reached.back();
    const std::vector<MemberEnd> next = FindNeighbours(members, Span(last.member), last.end);
    if (next.size() != 1) break;
    const QORIDrwDimDimension_var& member = next[0].member;
    reached.push_back({{member, GetOtherEnd(next[0].end)}, before + GetMeasuredValue(member)});
  }
  return reached;
}

// What marked members have met at is gone. They still stand where they met, wherever all others have moved. When one of
// them leaves, another one takes over its stretch: between the nearest places on both sides that are left. S_FALSE: it
// met none of them.
HRESULT CloseOverLost(const SystemMembers& members, const QORIDrwDimDimension_var& leaving,
                      QORIDrwDimDimension_var& heir) {
  SystemMembers marked = members;
  std::erase_if(marked, [](const QORIDrwDimDimension_var& each) { return !IsMarked(each); });
  const std::vector<Reached> before = Follow(marked, {leaving, 1}, GetMeasuredValue(leaving)),
                             behind = Follow(marked, {leaving, 2}, 0);
  const std::size_t most = before.size() + behind.size() - 2;
  for (std::size_t steps = 1; steps <= most; ++steps)
    for (std::size_t i = 0; i <= steps; ++i) {
      if (i >= before.size() || steps - i >= behind.size()) continue;
      const Reached &one = before[i], &other = behind[steps - i];
      const bool hasHeirBefore = i > 0;  // else it is the leaving one itself
      const auto& [member, end] = hasHeirBefore ? one.last : other.last;
      const auto& [meeting, farEnd] = hasHeirBefore ? other.last : one.last;
      heir = member;
      const double both = one.covered + other.covered;
      if (SUCCEEDED(MoveToFarEnd({heir, GetOtherEnd(end)}, {meeting, GetOtherEnd(farEnd)}, both))) return S_OK;
    }
  return most == 0 ? S_FALSE : E_FAIL;
}

}  // namespace

HRESULT QORDrwChainedSystemEngine::AddDimension(const QORIDrwDimDimension_var& member, AngleSide side) {
  if (!member || IsMember(member)) return E_FAIL;
  QORDrwSystemEngine::AddDimension(member, side);
  int meetingEnd = 0;
  const MemberEnd split = FindSplitMember(members_, member, meetingEnd);
  if (!split.member) return E_FAIL;
  changed_.push_back(split.member);
  const double rest = GetMeasuredValue(split.member) - GetMeasuredValue(member);
  return MoveToFarEnd(split, {member, meetingEnd}, rest);
}

HRESULT QORDrwChainedSystemEngine::RemoveDimension(const QORIDrwDimDimension_var& member) {
  if (!IsMember(member)) return E_FAIL;
  QORIDrwDimDimension_var heir;
  const HRESULT closed = IsMarked(member) ? CloseOverLost(members_, member, heir) : CloseGap(members_, member, heir);
  if (closed == S_OK) changed_.push_back(heir);
  const HRESULT result = QORDrwSystemEngine::RemoveDimension(member);
  return FAILED(closed) ? closed : result;
}
