#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <ranges>

#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

constexpr double near = 1e-6;

bool AreOnOneAxis(const Member& a, const Member& b) {
  const std::optional<QORMathLine> one = FindAxis(a), other = FindAxis(b);
  return one && other && one->GetDirection().IsParallel(other->GetDirection()) &&
         one->DistanceTo(other->GetOrigin()) < near;
}

Members ListLeft(std::vector<Member>& members, const auto& isWanted) {
  Members left;
  for (Member& each : members)
    if (!each.twin && isWanted(each)) left.push_back(&each);
  return left;
}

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

// 0: it has no axis.
double GetLength(const Member& member) {
  if (!FindAxis(member)) return 0;
  const std::vector<QORFeatureLook::Spot>& spots = member.look->spots;
  return QORMathPoint(spots[0].data()).DistanceTo(QORMathPoint(spots[1].data()));
}

// Along one of the directions of its plane.
double GetWidth(const Member& member, int axis) {
  if (!member.look || member.look->outline.empty()) return 2 * GetReach(member);
  const std::vector<double>& outline = member.look->outline;
  double low = outline[axis], high = low;
  for (std::size_t i = axis; i < outline.size(); i += 2) {
    low = std::min(low, outline[i]);
    high = std::max(high, outline[i]);
  }
  return high - low;
}

// How differently they have grown, a lone one from the body. Sizes of a series grow together, lengths less so than
// widths.
double GetUnevenness(Families& families, Couples pairs) {
  if (pairs.size() == 1) pairs.emplace(&families.first[0], &families.second[0]);
  const auto getSpread = [&](auto getSize) {
    const auto getGrowth = [&](const Couple& pair) {
      const double size = getSize(*pair.first), there = getSize(*pair.second);
      return size > 0 && there > 0 ? std::log(there / size) : 0;  // the body may have none
    };
    const auto [least, most] = std::ranges::minmax(pairs | std::views::transform(getGrowth));
    return most - least;
  };
  const auto getSpreadAlong = [&](int axis) {
    return getSpread([axis](const Member& member) { return GetWidth(member, axis); });
  };
  return (getSpreadAlong(0) + getSpreadAlong(1)) / 2 + 0.2 * getSpread(GetLength);
}

// Each is still wider than the one before, or narrower. Of equal ones, it still begins on the same side of that.
bool AreGradedAlike(const Members& own, const Members& others) {
  for (std::size_t i = 1; i < own.size(); ++i) {
    const auto getStep = [i](const Members& members, const auto& getSize) {
      return getSize(*members[i]) - getSize(*members[i - 1]);
    };
    const auto getHeight = [](const Member& member) { return member.look->height; };
    const double wider = getStep(own, GetReach), widerThere = getStep(others, GetReach);
    const bool areEqual = IsSame(wider, 0) && IsSame(widerThere, 0);
    if ((areEqual ? getStep(own, getHeight) * getStep(others, getHeight) : wider * widerThere) < near) return false;
  }
  return true;
}

Couples Pair(const Members& own, const Members& others) {
  Couples pairs;
  for (std::size_t i = 0; i < own.size(); ++i) {
    if (!MayBeOne(*own[i], *others[i])) return {};
    pairs.emplace(own[i], others[i]);
  }
  return pairs;
}

// Made one by one as the others, without one of them or with all. Nobody: they have another order then.
Couples MatchInOrder(const Families& families, Members own, Members others, const Member* leftOut) {
  std::erase(own, leftOut);
  std::erase(others, leftOut);
  const bool areInOrder =
      own.size() == others.size() && AreNumberedAlike(families, own, others) && AreGradedAlike(own, others);
  return areInOrder ? Pair(own, others) : Couples();
}

// Whoever made another size in another order made the wider ones wider all the same, and the longer ones longer.
Couples MatchBySize(const Families& families, Members own, Members others) {
  if (AreAsWide(families.first[0], families.second[0])) return {};
  for (Members* const members : {&own, &others})
    std::ranges::sort(*members, {}, [](const Member* each) {
      return std::pair(std::round(GetReach(*each) / near), each->look->height);
    });
  const auto getLonger = [](const Members& members, std::size_t i) {
    return GetLength(*members[i]) - GetLength(*members[i - 1]);
  };
  for (std::size_t i = 1; i < own.size(); ++i)
    if (getLonger(own, i) * getLonger(others, i) < -near) return {};
  return AreGradedAlike(own, others) ? Pair(own, others) : Couples();
}

// One step may have been put in, or left out: the one without which all others have clearly grown more alike.
Couples FindSteps(Families& families, const Members& own, const Members& others) {
  const std::size_t fewer = std::min(own.size(), others.size()), more = std::max(own.size(), others.size());
  if (fewer == 0 || more > fewer + 1) return {};
  // Other rules tell about a lone one, and about a body that gets its first step.
  if (fewer == 1 && (more == 1 || own[0] == &families.first[0])) return {};
  if (more == fewer) {
    const Couples inOrder = MatchInOrder(families, own, others, nullptr);
    return inOrder.empty() ? MatchBySize(families, own, others) : inOrder;
  }
  constexpr double clearly = 1.5;
  double least = std::numeric_limits<double>::max();
  Couples found;
  for (const Member* const leftOut : own.size() > others.size() ? own : others) {
    Couples pairs = MatchInOrder(families, own, others, leftOut);
    if (pairs.empty()) continue;
    const double unevenness = GetUnevenness(families, pairs);
    if (clearly * unevenness < least)
      found = std::move(pairs);
    else if (unevenness < clearly * least)
      found.clear();
    least = std::min(least, unevenness);
  }
  return found;
}

}  // namespace

void PairBodies(Families& families) {
  Member &one = families.first[0], &other = families.second[0];
  const auto isLikeBody = [&](const Member& each) { return AreOfOneType(each, one); };
  const Members own = ListLeft(families.first, isLikeBody), others = ListLeft(families.second, isLikeBody);
  const auto isLargest = [](const Member& body, const Members& members) {
    return std::ranges::all_of(members, [&](const Member* each) { return GetReach(*each) <= GetReach(body); });
  };
  // Another plate may have been put under it.
  const auto isStep = [](const Member& body, const Members& members) {
    return std::ranges::any_of(members, [&](const Member* each) { return AreOfOneSize(*each, body); });
  };
  if (!one.twin && !other.twin && one.GetNumber() == other.GetNumber() &&
      (own.size() == others.size() || (!isStep(one, others) && !isStep(other, own))) && MayBeOne(one, other) &&
      IsRedrawn(one, other) && isLargest(one, own) && isLargest(other, others))
    Join({&one, &other});
}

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
