#include <algorithm>
#include <optional>

#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// Along which it was padded or drilled. Nothing: it has none.
std::optional<QORMathLine> FindAxis(const Member& member) {
  if (!member.look || member.look->middle.size() != 3 || member.look->spots.size() < 2) return {};
  const QORMathPoint start(member.look->spots[0].data()), end(member.look->spots[1].data());
  if (start.DistanceTo(end) < 1e-6) return {};
  return QORMathLine(QORMathPoint(member.look->middle.data()), end - start);
}

bool AreOnOneAxis(const Member& a, const Member& b) {
  const std::optional<QORMathLine> one = FindAxis(a), other = FindAxis(b);
  return one && other && one->GetDirection().IsParallel(other->GetDirection()) &&
         one->DistanceTo(other->GetOrigin()) < 1e-6;
}

// How far it reaches from its axis.
double GetReach(const Member& member) {
  double reach = 0;
  if (const std::optional<QORMathLine> axis = FindAxis(member))
    for (const QORFeatureLook::Spot& spot : member.look->spots)
      reach = std::max(reach, axis->DistanceTo(QORMathPoint(spot.data())) + spot[3]);
  return reach;
}

Members ListLeft(std::vector<Member>& members, const auto& isWanted) {
  Members left;
  for (Member& each : members)
    if (!each.twin && isWanted(each)) left.push_back(&each);
  return left;
}

// They were made one by one as the others, and each is still wider than the one before, or still narrower. Where the
// part lacks something else that was made before them, all of them have moved up together.
bool AreInOneOrder(const Members& own, const Members& others) {
  if (own.size() != others.size()) return false;
  const int shift = others[0]->GetNumber() - own[0]->GetNumber();
  for (std::size_t i = 0; i < own.size(); ++i) {
    if (own[i]->GetNumber() + shift != others[i]->GetNumber() || !MayBeOne(*own[i], *others[i])) return false;
    if (i == 0) continue;
    const double step = GetReach(*own[i]) - GetReach(*own[i - 1]),
                 stepThere = GetReach(*others[i]) - GetReach(*others[i - 1]);
    if (IsSame(step, 0) || IsSame(stepThere, 0) || step * stepThere < 0) return false;
  }
  return true;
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
    const auto goesItsWay = [&](const Member& other) {
      return AreOfOneType(each, other) && AreDrawnOneWay(each, other);
    };
    const auto isStep = [&](const Member& other) { return goesItsWay(other) && AreOnOneAxis(each, other); };
    const Members own = ListLeft(families.first, isStep);
    Members others = ListLeft(families.second, isStep);
    // Their axis may lie higher in the next size. That is clear where nothing else goes their way.
    if (others.empty() && own.size() == ListLeft(families.first, goesItsWay).size()) {
      others = ListLeft(families.second, goesItsWay);
      if (std::ranges::any_of(others, [&](const Member* other) { return !AreOnOneAxis(*others[0], *other); })) continue;
    }
    if (own.size() < 2 || !AreInOneOrder(own, others)) continue;
    for (std::size_t i = 0; i < own.size(); ++i) Join({own[i], others[i]});
  }
}

}  // namespace revisions
