/*
 * Gathers equal members into groups and tells from distances, turns and counts how a group is laid
 * out and how it has changed between two revisions. ListPlaced and ListLeft pick the candidates,
 * Group and GroupEqual sort them, and the tests after these work on one group or compare two.
 * Features and Pairs hold plain pointers into vectors of members, so those vectors must neither
 * grow nor go away meanwhile. JoinPairs is where the families themselves change.
 */
#include "host/features/revisions/groups.h"

#include <algorithm>
#include <array>
#include <limits>
#include <optional>

#include "host/features/revisions/range.h"

namespace revisions {

namespace {

// As they were made, each as far round the axis as the next one.
bool GoRound(const QORMathLine& axis, const Features& equal) {
  const double pitch = QOR2PI / static_cast<double>(equal.size());
  // They may have been made either way round, so both signs are tried. Six of them need 60 degrees
  // from each to the next one.
  return std::ranges::any_of(std::array{pitch, -pitch}, [&](double radians) {
    const QORMathTransformation turn = QORMathTransformation::Rotation(axis, radians);
    // The remainder closes the ring: the last one has to land on the first one.
    for (std::size_t i = 0; i < equal.size(); ++i)
      if (!Takes(turn, *equal[i], *equal[(i + 1) % equal.size()])) return false;
    return true;
  });
}

}  // namespace

Features ListPlaced(const std::vector<Member>& members) {
  Features placed;
  for (const Member& each : members)
    if (each.look && !each.look->middle.empty()) placed.push_back(&each);
  return placed;
}

Features ListLeft(const std::vector<Member>& members) {
  Features left = ListPlaced(members);
  std::erase_if(left, [](const Member* each) { return each->twin; });
  return left;
}

bool MayBeEachOther(const Member& a, const Member& b) { return MayBeOne(a, b) && AreOfOneSize(a, b); }

std::vector<Features> Group(const Features& members, const Likeness& areTogether) {
  std::vector<Features> groups;
  for (const Member* const each : members) {
    // Each is compared with the first one of a group alone and joins the first group that fits, so
    // the order of the members can matter.
    const auto group =
        std::ranges::find_if(groups, [&](const Features& others) { return areTogether(*others[0], *each); });
    (group == groups.end() ? groups.emplace_back() : *group).push_back(each);
  }
  return groups;
}

std::vector<Features> GroupEqual(const Features& members) { return Group(members, MayBeEachOther); }

bool HaveGrownAlike(const std::vector<Features>& rows, const std::vector<Features>& others) {
  return std::ranges::equal(rows, others, [&](const Features& row, const Features& other) {
    // Sums instead of differences, as sizes are unsigned and rows may have shrunk. Rows of 3 and 4
    // that have become 5 and 6 pass: 6 + 3 == 4 + 5.
    return other.size() + rows[0].size() == row.size() + others[0].size();
  });
}

double FindNearest(const Features& members) {
  // This is also the result for fewer than two members.
  double nearest = std::numeric_limits<double>::max();
  for (std::size_t i = 0; i < members.size(); ++i)
    for (std::size_t j = 0; j < i; ++j) nearest = std::min(nearest, GetDistance(*members[i], *members[j]));
  return nearest;
}

std::vector<Features> PartAtGaps(const Features& members, double far) {
  // There is a part from the start, so back() is valid, and no members give one empty part.
  std::vector<Features> parts(1);
  for (const Member* const each : members) {
    if (!parts.back().empty() && GetDistance(*parts.back().back(), *each) > far) parts.emplace_back();
    parts.back().push_back(each);
  }
  return parts;
}

bool IsRing(const Features& equal, const std::optional<QORMathLine>& axisOfPart) {
  constexpr std::size_t few = 2;
  // Any two points are half a turn apart about the point halfway between them, so two would tell
  // nothing.
  if (equal.size() <= few) return false;
  if (axisOfPart && GoRound(*axisOfPart, equal)) return true;
  const std::optional<QORMathLine> along = FindAxis(*equal[0]);
  QORMathVector sum;
  for (const Member* const each : equal) sum += QORMathVector(each->look->middle.data());
  // The middles of an even ring have its centre as their mean, so the axis is laid through that.
  return along && GoRound({QORMathPoint() + sum / static_cast<double>(equal.size()), along->GetDirection()}, equal);
}

bool StandWhereOthersStood(const Families& families, const Features& equal, const Features& others) {
  const std::size_t count = equal.size();
  std::size_t stayed = 0, passed = 0;
  // Holes at 0, 10, 20 and 30 that are at 10, 20, 30 and 40 now give passed = 3 and stayed = 0,
  // and 2 * 3 >= 4 holds.
  for (std::size_t i = 0; i < count; ++i)
    for (std::size_t j = 0; j < count; ++j)
      if (families.IsThere(*equal[i], *others[j])) ++(i == j ? stayed : passed);
  return passed > 0 && 2 * (stayed + passed) >= count;
}

bool ShowNextVersion(const Families& families, const Member& one, const Member& there) {
  const auto isAmong = [](const std::vector<Member>& members, const Member& shown) {
    return std::ranges::any_of(
        members, [&](const Member& each) { return each.look && each.look->content == shown.look->content; });
  };
  // ShowOnePart has to come first: it makes sure that both have a look, which isAmong reads.
  return ShowOnePart(one, there) && !isAmong(families.second, one) && !isAmong(families.first, there);
}

void JoinPairs(Families& families, const Pairs& pairs) {
  // Pairs are looked up by address, so they must point to the members of these very families.
  families.JoinMoved(families.FindPairs([&](const Member& one, const Member& there) {
    return pairs.contains({&one, &there});
  }));
}

}  // namespace revisions
