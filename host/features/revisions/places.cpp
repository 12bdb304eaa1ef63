#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

bool HavePlaces(const Families& families) {
  const Member &body = families.first[0], &bodyThere = families.second[0];
  const auto isThere = [&](const Member& one, const Member& there) {
    const bool mayBeOne = one.twin ? one.twin == &there : MayBeOne(one, there);
    return mayBeOne && (families.HasStayed(one, there) || HaveMuchInCommon(one, there) || IsExchangedThere(one, there));
  };
  return std::ranges::any_of(families.second, [&](const Member& there) { return isThere(body, there); }) ||
         std::ranges::any_of(families.first, [&](const Member& one) { return isThere(one, bodyThere); }) ||
         IsRedrawn(body, bodyThere);
}

// Each feature and the one that has the same share of the other part, all corners of it, if that lies so. Empty: not
// all have kept theirs, or the part hasn't grown alike in two directions. Its thickness may have stayed.
static Couples FindInProportion(Families& families, const QORMath3x3Matrix& turn) {
  const QORMath3x3Matrix back = FindAxes(families.first, families.second, turn).Inverse(),
                         backThere = back * turn.Inverse();
  Box whole, wholeThere;
  whole.Add(families.first[0].look->spots, back);
  wholeThere.Add(families.second[0].look->spots, backThere);
  std::array<double, 3> growth;
  for (const int i : {0, 1, 2}) growth[i] = wholeThere[i].GetLength() / whole[i].GetLength();
  std::ranges::sort(growth);
  if (IsSame(growth[1], 1) || (!IsSame(growth[1], growth[0]) && !IsSame(growth[1], growth[2]))) return {};
  const auto keepsShare = [&](const QORFeatureLook::Spot& spot, const QORFeatureLook::Spot& there) {
    const QORFeatureLook::Spot own = TurnSpot(spot, back), other = TurnSpot(there, backThere);
    return std::ranges::all_of(std::array{0, 1, 2}, [&](int i) {
      return whole[i].MissShare(own[i] - whole[i].low, wholeThere[i], other[i] - wholeThere[i].low) < near;
    });
  };
  const auto isThere = [&](const Member& one, const Member& there) {
    return one.look && there.look && one.look->spots.size() == there.look->spots.size() &&
           std::ranges::all_of(one.look->spots, [&](const QORFeatureLook::Spot& spot) {
             return std::ranges::any_of(there.look->spots, [&](const auto& other) { return keepsShare(spot, other); });
           });
  };
  for (const Member& each : families.first)  // the first one that isn't there saves comparing all others
    if (std::ranges::none_of(families.second, [&](const Member& there) { return isThere(each, there); })) return {};
  const Couples pairs = families.FindPairs(isThere);
  return pairs.size() == families.first.size() ? pairs : Couples();
}

bool PairInProportion(Families& families) {
  if (!families.HaveBodies() || IsRound(families.first[0]) || families.first.size() != families.second.size())
    return false;
  const QORMath3x3Matrix found = families.turn, axes = FindAxes(families.first, families.second, found);
  for (const double x : {1, -1})
    for (const double y : {1, -1})
      for (const double z : {1, -1}) {
        const QORMath3x3Matrix turn = found * TurnAlong(axes, QORMath3x3Matrix({x, 0, 0}, {0, y, 0}, {0, 0, z}));
        const Couples pairs = FindInProportion(families, turn);
        if (pairs.empty()) continue;
        families.turn = turn;
        for (const Couple& each : pairs) Join(each);
        return true;
      }
  return false;
}

// Where one was put into a row or left out, such as a slot of a comb, those behind it may have moved on: each is as it
// was, at its place or one pitch on. What bears them may have got another size.
static bool HaveMovedOn(Members fewer, const Members& more, const Aside& bodies) {
  const auto hasGone = [&](const Member* each, const QORMathTransformation& motion) {
    return std::ranges::any_of(
        more, [&](const Member* other) { return Takes(motion, *each, *other) && AreOfOneSize(*each, *other); });
  };
  std::erase_if(fewer, [&](const Member* each) { return bodies.contains(each) || hasGone(each, {}); });
  const auto haveGoneWith = [&](const Member* other) {
    const QORMathTransformation motion = FindMotion(*fewer[0], *other);
    return std::ranges::all_of(fewer, [&](const Member* each) { return hasGone(each, motion); });
  };
  return fewer.empty() || std::ranges::any_of(more, haveGoneWith);
}

// Several of them, such as the cuts of a key that has got one more: their middles have moved along one axis, if at all.
static bool HaveGrownAcrossTheirRow(const Couples& pairs) {
  constexpr std::size_t few = 2;
  const auto haveGrownAlong = [&](const QORMathVector& axis) {
    return std::ranges::all_of(pairs, [&](const Couple& each) {
      return !each.first->look->outline.empty() && Cross(GetWay(*each.first, *each.second), axis).Norm() < near;
    });
  };
  return pairs.size() > few && (haveGrownAlong({1, 0, 0}) || haveGrownAlong({0, 1, 0}) || haveGrownAlong({0, 0, 1}));
}

// All of a type, or all that are left of a row which has got more.
static void JoinInTheirPlaces(Families& families, Couples found) {
  while (!found.empty()) {
    const Member& first = *found.begin()->first;
    const auto isOfItsType = [&](const Member& each) { return AreOfOneType(each, first); };
    const Couples pairs = TakeOut(found, [&](const Couple& pair) { return isOfItsType(*pair.first); });
    Members fewer = ListLeft(families.first, isOfItsType), more = ListLeft(families.second, isOfItsType);
    if (fewer.size() > more.size()) std::swap(fewer, more);
    if (pairs.size() == more.size() || (pairs.size() == fewer.size() && HaveGrownAcrossTheirRow(pairs) &&
                                        !HaveMovedOn(fewer, more, {&families.first[0], &families.second[0]})))
      for (const Couple& each : pairs) Join(each);
  }
}

void PairInTheirPlaces(Families& families) {
  // Such as slots that cross each other: whatever their order, each is rather itself than another one that has turned.
  constexpr auto isAsItWas = [](const Member& a, const Member& b) {
    return !a.IsComponent() && AreInLine(a, b) && AreOfOneSize(a, b);
  };
  JoinInTheirPlaces(families, families.FindPairs(isAsItWas));
  constexpr auto isThere = [](const Member& a, const Member& b) {
    return !a.IsComponent() && (HasPlaceOf(a, b) || HasGrownFromASide(a, b));
  };
  // What is deeper now may as well be its neighbour that has moved there.
  constexpr auto isAsDeep = [](const Couple& each) {
    return IsSame(each.first->look->depth, each.second->look->depth);
  };
  Couples found = families.FindPairs(isThere);
  std::erase_if(found, std::not_fn(isAsDeep));
  JoinInTheirPlaces(families, std::move(found));
}

void PairByPlace(Families& families, const Aside& aside) {
  const auto pair = [&](const Likeness& areAlike, bool areLikely = false) {
    for (const Couple& each : families.FindPairs(areAlike, aside)) Join(each, areLikely && each.first->IsComponent());
  };
  pair([&](const Member& a, const Member& b) { return families.HasStayed(a, b); });
  if (families.IsShifted()) return;
  pair(HaveMuchInCommon, true);  // components may be new ones that show the same part
  // Several that were drawn in the axes of their assembly all have the same place.
  const auto isAlone = [](const Member& each, const std::vector<Member>& members) {
    return std::ranges::count_if(members, [&](const Member& other) { return IsExchangedThere(each, other); }) == 1;
  };
  const Likeness mayBeExchanged = families.FindExchangeable();
  pair(
      [&](const Member& a, const Member& b) {
        const bool isExchanged = IsExchangedThere(a, b) && mayBeExchanged(a, b);
        return isExchanged && isAlone(a, families.first) && isAlone(b, families.second);
      },
      true);
  // What is as large as it was, but above or below, is rather the next one, as on a stair with narrower treads.
  pair([&](const Member& a, const Member& b) {
    return IsResizedInLine(a, b) && (!AreOfOneSize(a, b) || families.IsThere(a, b));
  });
}

void PairOverlapping(Families& families, const Aside& aside) {
  const auto areUnique = [&families](const Member& a, const Member& b, const auto& areAlike) {
    return std::ranges::count_if(families.first, [&](const Member& each) { return areAlike(each, a); }) == 1 &&
           std::ranges::count_if(families.second, [&](const Member& each) { return areAlike(each, b); }) == 1;
  };
  const auto overlap = [&](const Member& a, const Member& b) {
    if (!IsRound(a) || !IsRound(b) || !a.look->outline.empty() || !b.look->outline.empty()) return false;
    const std::optional<QORMathLine> axis = FindAxis(a), there = FindAxis(b);
    return axis && there && axis->GetDirection().IsParallel(there->GetDirection()) &&
           axis->DistanceTo(there->GetOrigin()) < std::min(GetReach(a), GetReach(b)) && areUnique(a, b, AreAsWide);
  };
  families.JoinMoved(families.FindPairs(overlap, aside));
  const auto haveOneRoom = [&](const Member& a, const Member& b) {
    return HaveRoomInCommon(a, b) && areUnique(a, b, AreOfOneType);
  };
  families.JoinMoved(families.FindPairs(haveOneRoom, aside));
}

void PairAsEqualOnes(Families& families, const Aside& aside) {
  const auto isAs = [&](const Member& one, const Member& there) {
    return [&](const Couple& known) { return AreEqual(one, *known.first) && AreEqual(there, *known.second); };
  };
  const auto roundWay = [](const Member& one, const Member& there) {
    const QORMathVector way = GetWay(one, there);
    return std::array{std::lround(way.x / near), std::lround(way.y / near), std::lround(way.z / near)};
  };
  std::map<std::array<long, 3>, std::vector<Couple>> known;  // one of all that are equal, for each way that they went
  for (Member& each : families.first) {
    if (!each.twin || !each.look || each.IsComponent()) continue;
    std::vector<Couple>& gone = known[roundWay(each, *each.twin)];
    if (std::ranges::none_of(gone, isAs(each, *each.twin))) gone.emplace_back(&each, each.twin);
  }
  const auto hasGoneAsAny = [&](const Member& one, const Member& there) {
    const auto gone = known.find(roundWay(one, there));
    return gone != known.end() && std::ranges::any_of(gone->second, isAs(one, there));
  };
  families.JoinMoved(families.FindPairs(hasGoneAsAny, aside));
}

}  // namespace revisions
