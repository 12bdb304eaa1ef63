#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <ranges>

#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// They have kept their numbers, or all were drawn anew with more or fewer before them.
bool AreNumberedAlike(const Families& families, const Members& own, const Members& others) {
  bool haveKept = true, areAnew = true;
  for (std::size_t i = 0; i < own.size(); ++i) {
    const std::ptrdiff_t higher = others[i]->GetNumber() - own[i]->GetNumber(),
                         later = (others[i] - families.second.data()) - (own[i] - families.first.data());
    haveKept &= higher == 0;
    areAnew &= higher == later;
  }
  return haveKept || areAnew;
}

// They were made one by one as the others, and each is still wider than the one before, or still narrower.
bool AreInOneOrder(const Families& families, const Members& own, const Members& others) {
  if (own.size() != others.size() || !AreNumberedAlike(families, own, others)) return false;
  for (std::size_t i = 0; i < own.size(); ++i) {
    if (!MayBeOne(*own[i], *others[i])) return false;
    if (i == 0) continue;
    const double step = GetReach(*own[i]) - GetReach(*own[i - 1]),
                 stepThere = GetReach(*others[i]) - GetReach(*others[i - 1]);
    if (IsSame(step, 0) || IsSame(stepThere, 0) || step * stepThere < 0) return false;
  }
  return true;
}

// How differently they have grown, or a lone one at all. Sizes of a series grow together, lengths less so than widths.
double GetUnevenness(const Couples& pairs) {
  const auto getSpread = [&](auto getSize) {
    const auto getGrowth = [&](const Couple& pair) { return std::log(getSize(*pair.second) / getSize(*pair.first)); };
    const auto [least, most] = std::ranges::minmax(pairs | std::views::transform(getGrowth));
    return pairs.size() > 1 ? most - least : std::abs(most);
  };
  return getSpread(GetReach) + 0.2 * getSpread(GetLength);
}

// Without one of them, or with all. Nobody: they have another order then.
Couples MatchSteps(const Families& families, Members own, Members others, const Member* leftOut) {
  std::erase(own, leftOut);
  std::erase(others, leftOut);
  Couples pairs;
  if (!AreInOneOrder(families, own, others)) return pairs;
  for (std::size_t i = 0; i < own.size(); ++i) pairs.emplace(own[i], others[i]);
  return pairs;
}

// One step may have been put in, or left out: the one without which all others have clearly grown more alike.
Couples FindSteps(const Families& families, const Members& own, const Members& others) {
  const std::size_t fewer = std::min(own.size(), others.size()), more = std::max(own.size(), others.size());
  if (fewer == 0 || more > fewer + 1) return {};
  // Other rules tell about a lone one, and about a body that gets its first step.
  if (fewer == 1 && (more == 1 || own[0] == &families.first[0])) return {};
  if (more == fewer) return MatchSteps(families, own, others, nullptr);
  constexpr double clearly = 1.5;
  double least = std::numeric_limits<double>::max();
  Couples found;
  for (const Member* const leftOut : own.size() > others.size() ? own : others) {
    Couples pairs = MatchSteps(families, own, others, leftOut);
    if (pairs.empty()) continue;
    const double unevenness = GetUnevenness(pairs);
    if (clearly * unevenness < least)
      found = std::move(pairs);
    else if (unevenness <= clearly * least)
      found.clear();
    least = std::min(least, unevenness);
  }
  return found;
}

}  // namespace

void PairSteps(Families& families) {
  for (const Member& each : families.first) {
    if (each.twin) continue;
    const auto goesItsWay = [&](const Member& other) { return AreDrawnOneWay(each, other); };
    const auto isStep = [&](const Member& other) { return goesItsWay(other) && AreOnOneAxis(each, other); };
    const Members own = ListLeft(families.first, isStep);
    Members others = ListLeft(families.second, isStep);
    // Their axis may lie higher in the next size. That is clear where nothing else goes their way.
    if (others.empty() && own.size() == ListLeft(families.first, goesItsWay).size()) {
      others = ListLeft(families.second, goesItsWay);
      if (std::ranges::any_of(others, [&](const Member* other) { return !AreOnOneAxis(*others[0], *other); })) continue;
    }
    for (const Couple& pair : FindSteps(families, own, others)) Join(pair);
  }
}

}  // namespace revisions
