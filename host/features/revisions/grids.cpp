#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <ranges>
#include <utility>

#include "host/features/revisions/groups.h"
#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// One of them in another size. Not so with components: these are drawn alike, whatever part they show.
bool MayBeResized(const Member& one, const Member& there) {
  return !one.IsComponent() && MayBeOne(one, there) && AreDrawnAlike(one, there);
}

// All of them, where neither may be any other group, which is as wide or has as many.
bool HaveOnlyBeenResized(const Features& equal, const Features& there, const auto& groups, const auto& others) {
  constexpr auto mayBeAnother = [](const Features& one, const Features& other, const auto& among) {
    return std::ranges::any_of(among, [&](const Features& each) {
      return &each != &other && MayBeResized(*one[0], *each[0]) &&
             (each.size() == one.size() || AreAsWide(*each[0], *one[0]));
    });
  };
  return MayBeResized(*equal[0], *there[0]) && !mayBeAnother(equal, there, others) &&
         !mayBeAnother(there, equal, groups);
}

// Each by how many of them it has before it along each axis.
using Arrangement = std::map<std::vector<std::ptrdiff_t>, const Member*>;
Arrangement Arrange(const Features& equal, const QORMath3x3Matrix& turn) {
  std::vector<QORMathVector> places;
  for (const Member* const each : equal) places.push_back(turn * QORMathVector(each->look->middle.data()));
  Arrangement arrangement;
  for (std::size_t i = 0; i < equal.size(); ++i) {
    std::vector<std::ptrdiff_t> before;
    for (const auto axis : {&QORMathVector::x, &QORMathVector::y, &QORMathVector::z})
      before.push_back(std::ranges::count_if(
          places, [&](const QORMathVector& other) { return other.*axis < places[i].*axis - near; }));
    arrangement.emplace(before, equal[i]);
  }
  return arrangement;
}

// Empty: they are arranged otherwise.
Pairs FindArrangedAlike(const Features& equal, const Features& others, const QORMath3x3Matrix& turn = {}) {
  const Arrangement former = Arrange(equal, turn), next = Arrange(others, {});
  Pairs pairs;
  if (former.size() != equal.size() || !std::ranges::equal(former | std::views::keys, next | std::views::keys))
    return pairs;
  for (const auto& [before, one] : former) pairs.emplace(one, next.at(before));
  return pairs;
}

// Those that lie in one line along the axis, from end to end.
std::vector<Features> ListRows(const Arrangement& arrangement, std::size_t axis) {
  std::map<std::vector<std::ptrdiff_t>, Features> rows;
  for (const auto& [before, one] : arrangement) {
    std::vector<std::ptrdiff_t> across = before;
    across[axis] = 0;
    rows[across].push_back(one);
  }
  const auto listed = rows | std::views::values;
  return {listed.begin(), listed.end()};
}

// Also where all rows have got as many more, or fewer, such as the tufts of a longer brush.
bool AreArrangedAlike(const Features& equal, const Features& others, const QORMath3x3Matrix& turn) {
  if (equal.size() == others.size()) return !FindArrangedAlike(equal, others, turn).empty();
  const Arrangement former = Arrange(equal, turn), next = Arrange(others, {});
  return std::ranges::any_of(std::array{0, 1, 2}, [&](std::size_t axis) {
    const std::vector<Features> rows = ListRows(former, axis), there = ListRows(next, axis);
    if (!HaveGrownAlike(rows, there)) return false;
    Features own, left;  // but for what is behind the shorter rows
    for (std::size_t i = 0; i < rows.size(); ++i) {
      const auto count = static_cast<std::ptrdiff_t>(std::min(rows[i].size(), there[i].size()));
      own.insert(own.end(), rows[i].begin(), rows[i].begin() + count);
      left.insert(left.end(), there[i].begin(), there[i].begin() + count);
    }
    return !FindArrangedAlike(own, left, turn).empty();
  });
}

// Whom each has become, if all have gone that way. Empty: they haven't. The last ones are often at the far end, and
// tell that soonest.
Pairs FindMoved(const Features& field, const Features& other, const QORMathVector& way) {
  Pairs pairs;
  for (const Member* const each : field | std::views::reverse) {
    const auto there =
        std::ranges::find_if(other, [&](const Member* one) { return (GetWay(*each, *one) - way).Norm() < near; });
    if (there == other.end()) return {};
    pairs.emplace(each, *there);
  }
  return pairs;
}

// They may lack their first ones, and have got others behind their last ones.
bool HaveMostStayed(const Families& families, const Features& field, const Features& other) {
  const auto stayed = std::ranges::count_if(field, [&](const Member* one) {
    return std::ranges::any_of(other, [&](const Member* there) { return families.IsThere(*one, *there); });
  });
  return 2 * stayed > std::ssize(field);
}

// Equal ones that have another one as near as any of them is to the next one, and those that stand apart from them.
struct Grid {
  explicit Grid(const Features& equal) : all(equal), pitch(FindNearest(equal)) {
    for (const Member* const each : equal) {
      const bool isInGrid = std::ranges::any_of(
          equal, [&](const Member* other) { return other != each && IsSame(GetDistance(*each, *other), pitch); });
      (isInGrid ? members : apart).push_back(each);
    }
  }

  Features all;
  double pitch;
  Features members = {}, apart = {};
};

// Whether all have gone as far along an axis as their lines are apart: then they rather lack the first of these, and
// have got another one behind the last.
bool HaveLinesMovedOn(const Families& families, const Pairs& pairs) {
  if (pairs.empty()) return false;
  const Member& first = *pairs.begin()->first;
  const QORMathVector way = GetWay(first, *pairs.begin()->second) - families.shift;
  return std::ranges::any_of(std::array{&QORMathVector::x, &QORMathVector::y, &QORMathVector::z}, [&](const auto axis) {
    const auto hasGoneAsFar = [&](const auto& pair) {
      return std::abs((GetWay(*pair.first, *pair.second) - families.shift - way).*axis) < near;
    };
    const auto isAsFarAway = [&](const auto& pair) {
      return std::abs(std::abs(GetWay(first, *pair.first).*axis) - std::abs(way.*axis)) < near;
    };
    return std::abs(way.*axis) > near && std::ranges::all_of(pairs, hasGoneAsFar) &&
           std::ranges::any_of(pairs, isAsFarAway);
  });
}

// Whom each has become at another pitch, of which no line may have stayed, such as a field of posts that are closer
// together now. Those of a part may have it across their nearest ones alone, like two holes in either leg of a wider
// handle, where components that are as near to each other were rather moved. What stands apart has stayed, or goes
// along, like the space bar of a keyboard. A ring has another order.
Pairs FindAtAnotherPitch(const Families& families, const Grid& grid, const Grid& there) {
  if (grid.all[0]->IsComponent() && IsSame(grid.pitch, there.pitch)) return {};
  const auto hasStayed = [&](const Member* each) {
    return std::ranges::any_of(there.apart, [&](const Member* other) { return families.IsThere(*each, *other); });
  };
  const bool haveStayed = grid.apart.size() == there.apart.size() && std::ranges::all_of(grid.apart, hasStayed);
  const Features &own = haveStayed ? grid.members : grid.all, &others = haveStayed ? there.members : there.all;
  const bool isInDoubt = own.size() != others.size() || IsRing(own, FindAxis(families.first[0])) ||
                         StandWhereOthersStood(families, own, others);
  const Pairs pairs = isInDoubt ? Pairs() : FindArrangedAlike(own, others);
  return HaveLinesMovedOn(families, pairs) ? Pairs() : pairs;
}

enum class Width { Same, Other };

Pairs FindGridsAtAnotherPitch(const Families& families, Width width) {
  constexpr auto listGrids = [](const std::vector<Member>& members) {
    constexpr std::size_t few = 3;  // may stand so by chance
    std::vector<Grid> grids;
    for (const Features& equal : GroupEqual(ListLeft(members)))
      if (equal.size() > few) grids.emplace_back(equal);
    std::erase_if(grids, [](const Grid& grid) { return grid.members.size() <= few; });
    return grids;
  };
  const std::vector<Grid> grids = listGrids(families.first), others = listGrids(families.second);
  const auto areAlike = [&](const Grid& grid, const Grid& there) {
    constexpr auto listAll = std::views::transform(&Grid::all);
    if (width == Width::Other) return HaveOnlyBeenResized(grid.all, there.all, grids | listAll, others | listAll);
    const Member &one = *grid.all[0], &other = *there.all[0];
    return (MayBeOne(one, other) && AreAsWide(one, other)) || ShowNextVersion(families, one, other);
  };
  Pairs pairs;
  for (const Grid& grid : grids)
    for (const Grid& there : others)
      if (areAlike(grid, there)) pairs.merge(FindAtAnotherPitch(families, grid, there));
  return pairs;
}

// As many components of one part, or of the next one if one of them is already known as that.
bool ShowOneAnother(const Features& equal, const Features& others) {
  const auto isAmongOthers = [&](const Member* one) { return one->twin && std::ranges::count(others, one->twin) > 0; };
  return ShowOnePart(*equal[0], *others[0]) || std::ranges::any_of(equal, isAmongOthers);
}

// Or one may stand where another one stood.
bool IsAnyInDoubt(const Pairs& pairs, const Features& others) {
  return std::ranges::any_of(pairs, [&](const auto& pair) {
    const auto& [one, there] = pair;
    const bool isKnownOtherwise = (one->twin || there->twin) && one->twin != there;
    const auto hasTakenItsPlace = [&](const Member* other) { return other != there && HasPlaceOf(*one, *other); };
    return isKnownOtherwise || FindAngle(*one, *there, {}) > near || std::ranges::any_of(others, hasTakenItsPlace);
  });
}

}  // namespace

bool HaveFieldsStayed(const Families& families) {
  const std::vector<Features> others = GroupEqual(ListPlaced(families.second));
  return std::ranges::any_of(GroupEqual(ListPlaced(families.first)), [&](const Features& field) {
    return std::ranges::any_of(others, [&](const Features& other) {
      const bool areAlike = std::min(field.size(), other.size()) > tooFew && MayBeResized(*field[0], *other[0]);
      return areAlike && AreArrangedAlike(field, other, {}) && !AreArrangedAlike(field, other, families.turn);
    });
  });
}

void PairMovedFields(Families& families) {
  const std::vector<Features> others = GroupEqual(ListLeft(families.second));
  Pairs pairs;
  for (const Features& field : GroupEqual(ListLeft(families.first)))
    for (const Features& other : others) {
      const bool haveOthersJoined = field.size() > tooFew && other.size() > field.size();
      if (!haveOthersJoined || !MayBeEachOther(*field[0], *other[0])) continue;
      std::vector<Pairs> found;
      for (const Member* const first : other)
        if (Pairs moved = FindMoved(field, other, GetWay(*field[0], *first)); !moved.empty())
          found.push_back(std::move(moved));
      if (found.size() == 1 && !HaveMostStayed(families, field, other)) pairs.merge(found[0]);
    }
  JoinPairs(families, pairs);
}

void PairGridsAtAnotherPitch(Families& families) {
  for (const Width width : {Width::Same, Width::Other}) JoinPairs(families, FindGridsAtAnotherPitch(families, width));
}

void PairArrangedAlike(Families& families) {
  const std::vector<Features> groups = GroupEqual(ListPlaced(families.first)),
                              others = GroupEqual(ListPlaced(families.second));
  // Holes in a part that has nothing else may as well be those of its left hand, in the same order.
  const bool isHandKnown =
      std::ranges::any_of(families.first | std::views::drop(1), [](const Member& each) { return each.twin; });
  const auto mayBeSameOnes = [&](const Features& equal, const Features& there) {
    if (equal.size() == 1 || equal.size() != there.size()) return false;
    if (equal[0]->IsComponent()) return ShowOneAnother(equal, there);
    if (!isHandKnown) return false;
    return MayBeEachOther(*equal[0], *there[0]) || HaveOnlyBeenResized(equal, there, groups, others);
  };
  Pairs pairs;
  for (const Features& equal : groups)
    for (const Features& there : others)
      if (mayBeSameOnes(equal, there))
        if (Pairs alike = FindArrangedAlike(equal, there); !IsAnyInDoubt(alike, there)) pairs.merge(alike);
  JoinPairs(families, pairs);
}

}  // namespace revisions
