#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "host/features/revisions/groups.h"
#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// As many still follow each other, each about as far from the one before as it was: none is missing between them. Where
// it is rather as far as its neighbour was, they have moved on by one. A ring may have been begun elsewhere.
bool FollowAsBefore(const Families& families, const Features& equal, const Features& others) {
  const std::size_t count = equal.size();
  if (count <= tooFew || count != others.size() || !MayBeEachOther(*equal[0], *others[0])) return false;
  const auto getStep = [&](std::size_t to) { return families.turn * GetWay(*equal[to - 1], *equal[to]); };
  const double pitch = getStep(1).Norm();
  double change = 0, fromFormer = 0, fromNext = 0;
  for (std::size_t i = 1; i < count; ++i) {
    const QORMathVector step = getStep(i), there = GetWay(*others[i - 1], *others[i]);
    // From the end of a row, the next one begins on the same side.
    const double aside = Cross(step, there).Norm() / step.Norm();
    if ((there - step).Norm() > step.Norm() / 3 || aside > pitch) return false;
    if (i == 1 || i + 1 == count) continue;  // has one neighbour only
    change += (there - step).Norm();
    fromFormer += (there - getStep(i - 1)).Norm();
    fromNext += (there - getStep(i + 1)).Norm();
  }
  return change < 2 * std::min(fromFormer, fromNext) && !IsRing(equal, FindAxis(families.first[0])) &&
         !StandWhereOthersStood(families, equal, others);
}

// Many equal ones that were made one beside the other along a bent line, as the stitches of a seam. Not in a straight
// row, and a ring has no ends.
std::vector<Features> ListSeams(const std::vector<Member>& members) {
  constexpr std::size_t few = 3;  // may stand so by chance
  std::vector<Features> seams;
  for (const Features& equal : GroupEqual(ListLeft(members))) {
    if (equal.size() <= tooFew) continue;
    const double far = 1.5 * FindNearest(equal);
    std::ranges::copy_if(PartAtGaps(equal, far), std::back_inserter(seams), [&](const Features& part) {
      double length = 0;
      for (std::size_t i = 1; i < part.size(); ++i) length += GetDistance(*part[i - 1], *part[i]);
      const double way = GetDistance(*part.front(), *part.back());
      return part.size() > few && way > far && length > way + near;
    });
  }
  return seams;
}

// Somebody may have made the last one first.
void BeginAlike(const Families& families, const std::vector<Features>& seams, std::vector<Features>& others) {
  if (seams.empty() || others.empty()) return;
  const auto getWayAcross = [](const std::vector<Features>& all) {
    return GetWay(*all.front()[all.front().size() / 2], *all.back()[all.back().size() / 2]);
  };
  if (families.turn * getWayAcross(seams) * getWayAcross(others) < 0) std::ranges::reverse(others);
}

// Then none was put in or left out, wherever one seam ends and the next one begins.
bool AreAsMany(const Families& families, const Member& one, const Member& there) {
  const auto count = [](const std::vector<Member>& members, const Member& equal) {
    return std::ranges::count_if(ListLeft(members), [&](const Member* each) { return MayBeEachOther(*each, equal); });
  };
  return count(families.first, one) == count(families.second, there);
}

using Places = std::vector<std::pair<std::ptrdiff_t, std::ptrdiff_t>>;  // on a seam and on the other one

Places ListStayed(const Families& families, const Features& seam, const Features& other) {
  Places stayed;
  if (families.IsTurned()) return stayed;
  for (std::ptrdiff_t i = 0; i < std::ssize(seam); ++i)
    for (std::ptrdiff_t j = 0; j < std::ssize(other); ++j)
      if (families.IsThere(*seam[i], *other[j])) stayed.emplace_back(i, j);
  return stayed;
}

// Each is counted from the nearer end, or from the nearest one that has stayed. Where this leads two neighbours apart,
// both are gone: their distance would be another one.
void AddAlongSeam(const Families& families, const Features& seam, Features other, Pairs& pairs) {
  const std::ptrdiff_t count = std::ssize(seam), countThere = std::ssize(other);
  if (count == countThere || !MayBeOne(*seam[0], *other[0]) || !AreAsWide(*seam[0], *other[0])) return;
  if (AreAsMany(families, *seam[0], *other[0])) return;
  const QORMathVector way = families.turn * GetWay(*seam.front(), *seam.back()),
                      wayThere = GetWay(*other.front(), *other.back());
  if (std::abs(way * wayThere) < 0.7 * way.Norm() * wayThere.Norm()) return;
  if (way * wayThere < 0) std::ranges::reverse(other);
  const Places stayed = ListStayed(families, seam, other);
  Places known = stayed;
  known.insert(known.end(), {{0, 0}, {count - 1, countThere - 1}});
  const auto findPlace = [&known](std::ptrdiff_t i) {
    const auto& [one, there] =
        *std::ranges::min_element(known, {}, [i](const auto& each) { return std::abs(each.first - i); });
    return there + i - one;
  };
  for (std::ptrdiff_t i = 0; i < count; ++i) {
    const std::ptrdiff_t place = findPlace(i);
    const bool isParted = (i > 0 && findPlace(i - 1) != place - 1) || (i + 1 < count && findPlace(i + 1) != place + 1),
               isOnSeam = place >= 0 && place < countThere,
               isTaken = std::ranges::find(stayed, place, &Places::value_type::second) != stayed.end();
    if (isOnSeam && !isParted && !isTaken) pairs.emplace(seam[i], other[place]);
  }
}

}  // namespace

void PairAlongBentRows(Families& families) {
  const std::vector<Features> others = GroupEqual(ListLeft(families.second));
  Pairs pairs;
  for (const Features& equal : GroupEqual(ListLeft(families.first)))
    for (const Features& other : others)
      if (FollowAsBefore(families, equal, other))
        for (std::size_t i = 0; i < equal.size(); ++i) pairs.emplace(equal[i], other[i]);
  JoinPairs(families, pairs);
}

void PairAlongSeams(Families& families) {
  std::vector<Features> seams = ListSeams(families.first), others = ListSeams(families.second);
  BeginAlike(families, seams, others);
  // Several side by side have grown together, such as the rows of a bent brush. Of a short one alone, any may have been
  // left out.
  if (seams.size() == 1 || !HaveGrownAlike(seams, others)) {
    for (auto* const each : {&seams, &others})
      std::erase_if(*each, [](const Features& seam) { return seam.size() <= tooFew; });
    BeginAlike(families, seams, others);
  }
  if (seams.size() != others.size()) return;
  Pairs pairs;
  for (std::size_t i = 0; i < seams.size(); ++i) AddAlongSeam(families, seams[i], others[i], pairs);
  JoinPairs(families, pairs);
}

}  // namespace revisions
