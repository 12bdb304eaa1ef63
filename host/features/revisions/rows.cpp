#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <utility>

#include "host/features/revisions/assignment.h"
#include "host/features/revisions/changes.h"
#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

using Features = std::vector<const Member*>;

// Equal ones in one line, or each as far from the next one: perhaps also a grid or a ring.
struct Row {
  enum { None = -1 };
  int axis;          // along which they lie in one line; none: it has all that are equal
  Features members;  // as they were made
  Features equal;    // also those beside it
  const Member *start, *end;
  double pitch;  // 0: they are unevenly spaced
};

std::vector<Features> Group(const Features& members, const auto& areTogether) {
  std::vector<Features> groups;
  for (const Member* const each : members) {
    const auto group =
        std::ranges::find_if(groups, [&](const Features& others) { return areTogether(*others[0], *each); });
    (group == groups.end() ? groups.emplace_back() : *group).push_back(each);
  }
  return groups;
}

std::vector<Features> GroupEqual(const Features& members) {
  return Group(members, [](const Member& a, const Member& b) { return MayBeOne(a, b) && AreOfOneSize(a, b); });
}

// Whatever sizes they have.
std::vector<Features> GroupDrawnAlike(const Features& members) {
  return Group(members, [](const Member& a, const Member& b) {
    return MayBeOne(a, b) && AreDrawnOneWay(a, b) && AreDrawnAlike(a, b);
  });
}

// One of them in another size. Not so with components: these are drawn alike, whatever part they show.
bool MayBeResized(const Member& one, const Member& there) {
  return !one.IsComponent() && MayBeOne(one, there) && AreDrawnAlike(one, there);
}

Features ListPlaced(const std::vector<Member>& members) {
  Features placed;
  for (const Member& each : members)
    if (each.look && !each.look->middle.empty()) placed.push_back(&each);
  return placed;
}

double FindPitch(const Features& members) {
  double pitch = 0;
  for (const Member* const each : members) {
    double nearest = std::numeric_limits<double>::max();
    for (const Member* const other : members)
      if (other != each) nearest = std::min(nearest, GetDistance(*each, *other));
    if (pitch > 0 && !IsSame(nearest, pitch)) return 0;
    pitch = nearest;
  }
  return pitch;
}

double FindNearest(const Features& members) {
  double nearest = std::numeric_limits<double>::max();
  for (std::size_t i = 0; i < members.size(); ++i)
    for (std::size_t j = 0; j < i; ++j) nearest = std::min(nearest, GetDistance(*members[i], *members[j]));
  return nearest;
}

constexpr std::size_t onlyTwo = 2;

void AddRow(const Features& members, const Features& equal, int axis, std::vector<Row>& rows) {
  if (members.size() < onlyTwo) return;
  const double pitch = FindPitch(members);
  const bool isUneven = axis != Row::None && FindNearest(members) > near;
  if (pitch == 0 && !isUneven) return;
  const auto [start, end] =
      std::ranges::minmax_element(members, {}, [](const Member* each) { return each->look->middle; });
  rows.push_back({axis, members, equal, *start, *end, pitch});
}

void AddLines(const Features& equal, int axis, std::vector<Row>& rows) {
  const auto areInLine = [axis](const Member& one, const Member& other) { return LieInOneLine(axis, one, other); };
  for (const Features& line : Group(equal, areInLine)) AddRow(line, equal, axis, rows);
}

Features ListLeft(const std::vector<Member>& members) {
  Features left = ListPlaced(members);
  std::erase_if(left, [](const Member* each) { return each->twin; });
  return left;
}

std::vector<Row> ListRowsAndPairs(const std::vector<Features>& groups) {
  std::vector<Row> rows;
  for (const Features& equal : groups) {
    AddRow(equal, equal, Row::None, rows);
    for (int axis = 0; axis < std::ssize(equal[0]->look->middle); ++axis) AddLines(equal, axis, rows);
  }
  return rows;
}

// Two are none: they have some distance anyway.
std::vector<Row> ListRows(const std::vector<Features>& groups) {
  std::vector<Row> rows = ListRowsAndPairs(groups);
  std::erase_if(rows, [](const Row& row) { return row.members.size() == onlyTwo; });
  return rows;
}

// A row of each revision.
struct RowPair {
  // In a thicker wall, all that are in one row may begin higher.
  bool IsThere(const Member& one, const Member& there) const {
    constexpr auto isLevel = [](const Row& each) { return IsSame(each.start->look->height, each.end->look->height); };
    if (families.IsThere(one, there)) return true;
    const bool areOfOneRow = row.members[0]->GetNumber() == other.members[0]->GetNumber(),
               areLevel = isLevel(row) && isLevel(other);
    return areOfOneRow && areLevel && HasStayedInLine(one, there);
  }

  const Families& families;
  const Row &row, &other;
};

// Something in one of them is known already, and isn't in the other one.
bool AreKnownApart(const Row& row, const Row& other) {
  const auto hasTwinBeside = [](const Features& members, const Features& others) {
    return std::ranges::any_of(
        members, [&](const Member* each) { return each->twin && !std::ranges::count(others, each->twin); });
  };
  return hasTwinBeside(row.members, other.members) || hasTwinBeside(other.members, row.members);
}

// Those that were put into a row later stand between the others, but come after them. Where a row is unevenly spaced,
// as the holes of a wind chest, it is another one unless most stand where one stood. As many between the same ends have
// no other pitch: the middle one of three was moved aside, and is as far from both.
bool IsSpacedAnew(const RowPair& rows) {
  const auto& [families, row, other] = rows;
  const bool isUneven = row.pitch == 0 || other.pitch == 0,
             haveSameEnds = rows.IsThere(*row.start, *other.start) && rows.IsThere(*row.end, *other.end);
  if (!isUneven && (IsSame(row.pitch, other.pitch) || (haveSameEnds && row.members.size() == other.members.size())))
    return false;
  std::size_t stayed = 0;
  bool haveNumbersChanged = false, hasOrderChanged = false;
  for (std::size_t i = 0; i < row.members.size(); ++i)
    for (std::size_t j = 0; j < other.members.size(); ++j) {
      const Member &one = *row.members[i], &there = *other.members[j];
      if (!MayBeOne(one, there) || !rows.IsThere(one, there)) continue;
      ++stayed;
      haveNumbersChanged |= one.GetNumber() != there.GetNumber();
      hasOrderChanged |= i != j;
    }
  // Where each stands in the place of one, they were only made in another order.
  return haveNumbersChanged && hasOrderChanged &&
         (isUneven ? 2 : 1) * stayed < std::max(row.members.size(), other.members.size());
}

// In another length, each has its share of it, such as the slots for the frets of a neck.
bool IsInProportion(const Row& row, const Row& other) {
  const std::size_t count = row.members.size();
  const double length = GetDistance(*row.start, *row.end), lengthThere = GetDistance(*other.start, *other.end);
  if (count != other.members.size() || IsSame(length, lengthThere)) return false;
  for (std::size_t i = 0; i < count; ++i)
    if (!IsSame(GetDistance(*row.start, *row.members[i]) / length,
                GetDistance(*other.start, *other.members[i]) / lengthThere))
      return false;
  return true;
}

bool HasOtherPitch(const Row& row, const Row& other) {
  if (row.pitch > 0 && other.pitch > 0) return !IsSame(row.pitch, other.pitch);
  return row.pitch == 0 && other.pitch == 0 && IsInProportion(row, other);
}

// Others that are equal may have changed places with it, unless it still lies in its line. Those that are as far apart
// as before may have moved with everything else.
bool HasKeptItsLine(const Row& row, const Row& other) {
  const bool isAlone = row.equal.size() == row.members.size() && other.equal.size() == other.members.size();
  return isAlone || (HasOtherPitch(row, other) && LieInOneLine(row.axis, *row.start, *other.start));
}

// Components may also be new ones that show the next version of the part. Where the former version is still there, or
// the next one was there already, they are two parts that are called alike.
bool ShowNextVersion(const Families& families, const Member& one, const Member& there) {
  const auto isAmong = [](const std::vector<Member>& members, const Member& shown) {
    return std::ranges::any_of(
        members, [&](const Member& each) { return each.look && each.look->content == shown.look->content; });
  };
  return ShowOnePart(one, there) && !isAmong(families.second, one) && !isAmong(families.first, there);
}

// A row that has moved on may also lack its first one now: those that stand where others stood tell that, unless next
// to nobody stands where one stood.
bool StandWhereOthersStood(const Families& families, const Features& row, const Features& other) {
  const std::size_t count = row.size();
  std::size_t stayed = 0, passed = 0;
  for (std::size_t i = 0; i < count; ++i)
    for (std::size_t j = 0; j < count; ++j)
      if (families.IsThere(*row[i], *other[j])) ++(i == j ? stayed : passed);
  return passed > 0 && 2 * (stayed + passed) >= count;
}

// Whether they still follow each other, each evenly or in proportion, or most as far from the next one as before.
// Components that now follow each other the other way are rather those of a mirror image.
bool IsInOrder(const Families& families, const Row& row, const Row& other) {
  const std::size_t count = row.members.size();
  const bool areAlike = AreOfOneSize(*row.start, *other.start) || ShowNextVersion(families, *row.start, *other.start);
  if (row.axis != other.axis || count != other.members.size() || !areAlike) return false;
  if (HasOtherPitch(row, other)) return row.pitch > 0 || !StandWhereOthersStood(families, row.members, other.members);
  const auto isMadeUpwards = [](const Row& each) {
    return each.members.front()->GetNumber() < each.members.back()->GetNumber();
  };
  if (row.start->IsComponent() && isMadeUpwards(row) != isMadeUpwards(other)) return false;
  std::size_t kept = 0;
  for (std::size_t i = 1; i < count; ++i)
    kept += IsSame(GetDistance(*row.members[i - 1], *row.members[i]),
                   GetDistance(*other.members[i - 1], *other.members[i]));
  return 2 * kept >= count && !StandWhereOthersStood(families, row.members, other.members);
}

// Whether it has got more behind its last one, such as a longer rail, or lost some there, and all others have gone the
// same way, with their numbers. Not where its last one has gone with an end of the part, or some stand where others
// stood along it: then others may as well come before its first one, or be missing there. So they may where it has
// fewer now, unless each is still the nearest to its former place.
bool HasOtherLastOnes(const Families& families, const Row& row, const Row& other) {
  const std::size_t count = row.members.size(), countThere = other.members.size();
  if (row.axis != other.axis || count == countThere || !MayBeOne(*row.start, *other.start) ||
      !AreOfOneSize(*row.start, *other.start))
    return false;
  const QORMathVector way = GetWay(*row.start, *other.start);
  if (countThere < count && 2 * way.Norm() > FindNearest(row.members)) return false;
  if (HasPartGone(families, GetWay(*row.members.back(), *other.members.back()) - families.shift)) return false;
  for (std::size_t i = 0; i < std::min(count, countThere); ++i) {
    const Member &one = *row.members[i], &there = *other.members[i];
    if (one.GetNumber() != there.GetNumber() || !Takes({{}, way}, one, there)) return false;
  }
  return std::ranges::none_of(row.members, [&](const Member* one) {
    return std::ranges::any_of(other.members, [&](const Member* there) {
      return families.IsThere(*one, *there) || IsSame(one->look->middle[row.axis], there->look->middle[row.axis]);
    });
  });
}

// The ends of a row, if they still stand there. A ring has none in truth, but it was begun somewhere.
Aside FindStayed(const RowPair& rows) {
  const auto& [families, row, other] = rows;
  Aside stayed;
  const auto addStayed = [&](const Member* one, const Member* there) {
    if (rows.IsThere(*one, *there)) stayed.insert({one, there});
  };
  addStayed(row.start, other.start);
  addStayed(row.end, other.end);
  return stayed;
}

// As they were made, each as far round the axis as the next one.
bool GoRound(const QORMathLine& axis, const Features& equal) {
  const double pitch = QOR2PI / static_cast<double>(equal.size());
  return std::ranges::any_of(std::array{pitch, -pitch}, [&](double radians) {
    const QORMathTransformation turn = QORMathTransformation::Rotation(axis, radians);
    for (std::size_t i = 0; i < equal.size(); ++i)
      if (!Takes(turn, *equal[i], *equal[(i + 1) % equal.size()])) return false;
    return true;
  });
}

// About the axis of their part, or along their own, like the screws about the bore of a housing.
bool IsRing(const Features& equal, const std::optional<QORMathLine>& axisOfPart) {
  constexpr std::size_t few = 2;
  if (equal.size() <= few) return false;
  if (axisOfPart && GoRound(*axisOfPart, equal)) return true;
  const std::optional<QORMathLine> along = FindAxis(*equal[0]);
  QORMathVector sum;
  for (const Member* const each : equal) sum += QORMathVector(each->look->middle.data());
  return along && GoRound({QORMathPoint() + sum / static_cast<double>(equal.size()), along->GetDirection()}, equal);
}

// Also those that are known: without them, the others would be no ring. Equal ones may be in several rings, each in a
// plane of its own, such as the bolts at both ends of a pipe, or the holes all around a strainer.
std::vector<Features> ListRings(const std::vector<Member>& members) {
  const std::optional<QORMathLine> axisOfPart = FindAxis(members[0]);
  const auto lieAcross = [](const std::optional<QORMathLine>& axis, const Member& one, const Member& other) {
    return axis && std::abs(GetWay(one, other) * axis->GetDirection()) < near;
  };
  const auto lieAcrossPart = [&](const Member& one, const Member& other) { return lieAcross(axisOfPart, one, other); };
  const auto lieAcrossTheirOwn = [&](const Member& one, const Member& other) {
    return lieAcross(FindAxis(one), one, other) && lieAcross(FindAxis(other), one, other);
  };
  std::vector<Features> rings;
  for (const Features& equal : GroupEqual(ListPlaced(members)))
    for (const std::vector<Features>& groups : {Group(equal, lieAcrossTheirOwn), Group(equal, lieAcrossPart)}) {
      const std::size_t count = rings.size();
      std::ranges::copy_if(groups, std::back_inserter(rings),
                           [&](const Features& each) { return IsRing(each, axisOfPart); });
      if (rings.size() > count) break;
    }
  return rings;
}

constexpr std::size_t tooFew = 8;  // any of them may have been left out

// As many still follow each other, each about as far from the one before as it was: none is missing between them. Where
// it is rather as far as its neighbour was, they have moved on by one. A ring may have been begun elsewhere.
bool FollowAsBefore(const Families& families, const Features& equal, const Features& others) {
  const std::size_t count = equal.size();
  if (count <= tooFew || count != others.size() || !MayBeOne(*equal[0], *others[0]) ||
      !AreOfOneSize(*equal[0], *others[0]))
    return false;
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
  std::vector<Features> seams;
  for (const Features& equal : GroupEqual(ListLeft(members))) {
    if (equal.size() <= tooFew) continue;
    const double far = 1.5 * FindNearest(equal);
    std::vector<Features> parts(1);
    for (const Member* const each : equal) {
      if (!parts.back().empty() && GetDistance(*parts.back().back(), *each) > far) parts.emplace_back();
      parts.back().push_back(each);
    }
    std::ranges::copy_if(parts, std::back_inserter(seams), [&](const Features& part) {
      double length = 0;
      for (std::size_t i = 1; i < part.size(); ++i) length += GetDistance(*part[i - 1], *part[i]);
      const double way = GetDistance(*part.front(), *part.back());
      return part.size() > tooFew && way > far && length > way + near;
    });
  }
  return seams;
}

using Heirs = std::map<const Member*, const Member*>;

// Then none was put in or left out, wherever one seam ends and the next one begins.
bool AreAsMany(const Families& families, const Member& one, const Member& there) {
  const auto count = [](const std::vector<Member>& members, const Member& equal) {
    return std::ranges::count_if(
        ListLeft(members), [&](const Member* each) { return MayBeOne(*each, equal) && AreOfOneSize(*each, equal); });
  };
  return count(families.first, one) == count(families.second, there);
}

// Each is counted from the nearer end, or from the nearest one that has stayed. Where this leads two neighbours apart,
// both are gone: their distance would be another one.
void AddAlongSeam(const Families& families, const Features& seam, Features other, Heirs& heirs) {
  const std::ptrdiff_t count = std::ssize(seam), countThere = std::ssize(other);
  if (count == countThere || !MayBeOne(*seam[0], *other[0]) || !AreAsWide(*seam[0], *other[0])) return;
  if (AreAsMany(families, *seam[0], *other[0])) return;
  const QORMathVector way = families.turn * GetWay(*seam.front(), *seam.back()),
                      wayThere = GetWay(*other.front(), *other.back());
  if (std::abs(way * wayThere) < 0.7 * way.Norm() * wayThere.Norm()) return;
  if (way * wayThere < 0) std::ranges::reverse(other);
  std::vector<std::pair<std::ptrdiff_t, std::ptrdiff_t>> known;
  Aside stayed;
  for (std::ptrdiff_t i = 0; i < count && !families.IsTurned(); ++i)
    for (std::ptrdiff_t j = 0; j < countThere; ++j)
      if (families.IsThere(*seam[i], *other[j])) {
        known.emplace_back(i, j);
        stayed.insert(other[j]);
      }
  known.insert(known.end(), {{0, 0}, {count - 1, countThere - 1}});
  std::vector<std::ptrdiff_t> places;
  for (std::ptrdiff_t i = 0; i < count; ++i) {
    const auto& [one, there] =
        *std::ranges::min_element(known, {}, [i](const auto& each) { return std::abs(each.first - i); });
    places.push_back(there + i - one);
  }
  for (std::ptrdiff_t i = 0; i < count; ++i) {
    const std::ptrdiff_t place = places[i];
    const bool isParted = (i > 0 && places[i - 1] != place - 1) || (i + 1 < count && places[i + 1] != place + 1);
    const bool isOnSeam = place >= 0 && place < countThere;
    if (isOnSeam && !isParted && !stayed.contains(other[place])) heirs[seam[i]] = other[place];
  }
}

using Pairs = std::set<std::pair<const Member*, const Member*>>;

void JoinPairs(Families& families, const Pairs& pairs) {
  families.JoinMoved(families.FindPairs([&](const Member& one, const Member& there) {
    return pairs.contains({&one, &there});
  }));
}
void JoinHeirs(Families& families, const Heirs& heirs) { JoinPairs(families, {heirs.begin(), heirs.end()}); }

// Their order may be another one. Each ring goes with the one whose first member needs the smallest changes to be its
// own first member.
std::vector<std::pair<Features, Features>> FindSameRings(const Families& families) {
  const std::vector<Features> rings = ListRings(families.first), others = ListRings(families.second);
  std::vector<std::pair<Features, Features>> same;
  if (rings.empty() || rings.size() != others.size()) return same;
  const Changes changes(families);
  Prices prices;
  for (const Features& ring : rings) {
    std::vector<double>& row = prices.emplace_back();
    for (const Features& other : others) row.push_back(changes.GetPrice(*ring[0], *other[0]));
  }
  const Assignment assignment(prices, Changes::gone);
  for (std::size_t i = 0; i < rings.size(); ++i)
    if (const std::optional<std::size_t> there = assignment.Find(i)) same.emplace_back(rings[i], others[*there]);
  return same;
}

void PairRows(Families& families, const auto& group, const auto& areSame) {
  const auto listLines = [&group](const std::vector<Member>& members) {
    std::vector<Row> rows = ListRows(group(ListLeft(members)));
    std::erase_if(rows, [](const Row& row) { return row.axis == Row::None; });
    for (Row& each : rows) std::ranges::sort(each.members, {}, [](const Member* one) { return one->look->middle; });
    return rows;
  };
  Heirs heirs;
  const std::vector<Row> others = listLines(families.second);
  for (const Row& row : listLines(families.first))
    for (const Row& other : others)
      if (areSame(row, other) && HasKeptItsLine(row, other))
        for (std::size_t i = 0; i < std::min(row.members.size(), other.members.size()); ++i)
          heirs[row.members[i]] = other.members[i];
  JoinHeirs(families, heirs);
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

// As many, of one part, or of the next one if one of them is already known as that.
bool MayBeSameOnes(const Features& equal, const Features& others) {
  if (equal.size() == 1 || equal.size() != others.size()) return false;
  const auto isAmongOthers = [&](const Member* one) {
    return one->IsComponent() && one->twin && std::ranges::count(others, one->twin) > 0;
  };
  return ShowOnePart(*equal[0], *others[0]) || std::ranges::any_of(equal, isAmongOthers);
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

// Or one may stand where another one stood.
bool IsAnyInDoubt(const Pairs& pairs, const Features& others) {
  return std::ranges::any_of(pairs, [&](const auto& pair) {
    const auto& [one, there] = pair;
    const bool isKnownOtherwise = (one->twin || there->twin) && one->twin != there;
    const auto hasTakenItsPlace = [&](const Member* other) { return other != there && HasPlaceOf(*one, *other); };
    return isKnownOtherwise || FindAngle(*one, *there, {}) > near || std::ranges::any_of(others, hasTakenItsPlace);
  });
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
// together now. What stands apart has stayed, or goes along, like the space bar of a keyboard. A ring has another
// order.
Pairs FindAtAnotherPitch(const Families& families, const Grid& grid, const Grid& there) {
  if (IsSame(grid.pitch, there.pitch)) return {};
  const auto hasStayed = [&](const Member* each) {
    return std::ranges::any_of(there.apart, [&](const Member* other) { return families.IsThere(*each, *other); });
  };
  const bool haveStayed = grid.apart.size() == there.apart.size() && std::ranges::all_of(grid.apart, hasStayed);
  if (!haveStayed && grid.all.size() <= tooFew) return {};
  const Features &own = haveStayed ? grid.members : grid.all, &others = haveStayed ? there.members : there.all;
  const bool isInDoubt = own.size() != others.size() || IsRing(own, FindAxis(families.first[0])) ||
                         StandWhereOthersStood(families, own, others);
  const Pairs pairs = isInDoubt ? Pairs() : FindArrangedAlike(own, others);
  return HaveLinesMovedOn(families, pairs) ? Pairs() : pairs;
}

enum class Width { Same, Other };

// With another width only where neither may be any other grid, which is as wide or has as many.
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
  const auto mayBeAnother = [](const Grid& grid, const Grid& there, const std::vector<Grid>& among) {
    return std::ranges::any_of(among, [&](const Grid& other) {
      return &other != &there && (other.all.size() == grid.all.size() || AreAsWide(*other.all[0], *grid.all[0]));
    });
  };
  const auto areAlike = [&](const Grid& grid, const Grid& there) {
    const Member &one = *grid.all[0], &other = *there.all[0];
    if (width == Width::Same)
      return (MayBeOne(one, other) && AreAsWide(one, other)) || ShowNextVersion(families, one, other);
    return MayBeResized(one, other) && !mayBeAnother(grid, there, others) && !mayBeAnother(there, grid, grids);
  };
  Pairs pairs;
  for (const Grid& grid : grids)
    for (const Grid& there : others)
      if (areAlike(grid, there)) pairs.merge(FindAtAnotherPitch(families, grid, there));
  return pairs;
}

// Whom each has become, if all have gone that way, but for one that may be missing now. Empty: they haven't. The last
// ones are often at the far end, and tell that soonest.
Pairs FindMoved(const Features& field, const Features& other, const QORMathVector& way) {
  Pairs pairs;
  bool isOneMissing = false;
  for (const Member* const each : field | std::views::reverse) {
    const auto there =
        std::ranges::find_if(other, [&](const Member* one) { return (GetWay(*each, *one) - way).Norm() < near; });
    if (there != other.end())
      pairs.emplace(each, *there);
    else if (std::exchange(isOneMissing, true))
      return {};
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

}  // namespace

void PairMovedFields(Families& families) {
  const std::vector<Features> others = GroupEqual(ListLeft(families.second));
  Pairs pairs;
  for (const Features& field : GroupEqual(ListLeft(families.first)))
    for (const Features& other : others) {
      const bool haveOthersJoined = field.size() > tooFew && other.size() > field.size();
      if (!haveOthersJoined || !MayBeOne(*field[0], *other[0]) || !AreOfOneSize(*field[0], *other[0])) continue;
      std::vector<Pairs> found;
      for (const Member* const first : other)
        if (Pairs moved = FindMoved(field, other, GetWay(*field[0], *first)); !moved.empty())
          found.push_back(std::move(moved));
      const bool isClear = found.size() == 1 && found[0].size() == field.size();
      if (isClear && !HaveMostStayed(families, field, other)) pairs.merge(found[0]);
    }
  JoinPairs(families, pairs);
}

bool HaveFieldsStayed(const Families& families) {
  const std::vector<Features> others = GroupEqual(ListPlaced(families.second));
  return std::ranges::any_of(GroupEqual(ListPlaced(families.first)), [&](const Features& field) {
    return std::ranges::any_of(others, [&](const Features& other) {
      const bool areAlike = field.size() > tooFew && field.size() == other.size() && MayBeResized(*field[0], *other[0]);
      return areAlike && !FindArrangedAlike(field, other).empty() &&
             FindArrangedAlike(field, other, families.turn).empty();
    });
  });
}

Aside PairRings(Families& families) {
  Aside aside;
  for (const auto& [ring, other] : FindSameRings(families)) {
    const std::size_t count = ring.size(), countThere = other.size();
    if (count == countThere) continue;
    const bool haveOpposite = count % 2 == 0 && countThere % 2 == 0;
    families.JoinMoved(families.FindPairs([&](const Member& one, const Member& there) {
      return (&one == ring[0] && &there == other[0]) ||
             (haveOpposite && &one == ring[count / 2] && &there == other[countThere / 2]);
    }));
    aside.insert(ring.begin(), ring.end());
    aside.insert(other.begin(), other.end());
  }
  return aside;
}

void PairAtAnotherPitch(Families& families) {
  for (const Width width : {Width::Same, Width::Other}) JoinPairs(families, FindGridsAtAnotherPitch(families, width));
  PairRows(families, GroupEqual, [&](const Row& row, const Row& other) {
    return HasOtherPitch(row, other) && IsInOrder(families, row, other);
  });
  // Of unevenly spaced ones, that tells enough, also where each slot of a neck is longer than the one before.
  PairRows(families, GroupDrawnAlike, [&](const Row& row, const Row& other) {
    if (row.pitch != 0 || row.axis != other.axis || !HasOtherPitch(row, other)) return false;
    return !row.start->IsComponent() && MayBeOne(*row.start, *other.start) &&
           !StandWhereOthersStood(families, row.members, other.members);
  });
}

void PairAlongRows(Families& families) {
  PairRows(families, GroupEqual, [&](const Row& row, const Row& other) {
    return HasOtherLastOnes(families, row, other) || (!HasOtherPitch(row, other) && IsInOrder(families, row, other));
  });
}

void PairAlongBentRows(Families& families) {
  const std::vector<Features> others = GroupEqual(ListLeft(families.second));
  Heirs heirs;
  for (const Features& equal : GroupEqual(ListLeft(families.first)))
    for (const Features& other : others)
      if (FollowAsBefore(families, equal, other))
        for (std::size_t i = 0; i < equal.size(); ++i) heirs[equal[i]] = other[i];
  JoinHeirs(families, heirs);
}

void PairAlongSeams(Families& families) {
  const std::vector<Features> seams = ListSeams(families.first), others = ListSeams(families.second);
  if (seams.size() != others.size()) return;
  Heirs heirs;
  for (std::size_t i = 0; i < seams.size(); ++i) AddAlongSeam(families, seams[i], others[i], heirs);
  JoinHeirs(families, heirs);
}

// Past equal ones that have stayed, to a place as far beyond one of them as it stood before one: a row that lacks its
// first one, and has got another at its far end.
static bool HasLeapt(const Families& families, const Member& one, const Member& there) {
  std::vector<double> before, beyond;
  for (const Member& each : families.first) {
    if (!each.twin || !MayBeOne(each, one) || !AreOfOneSize(each, one) || !families.IsThere(each, *each.twin)) continue;
    const double from = GetDistance(one, each), to = GetDistance(each, there);
    if (!IsSame(from + to, GetDistance(one, there))) continue;
    before.push_back(from);
    beyond.push_back(to);
  }
  return std::ranges::any_of(
      before, [&](double from) { return std::ranges::any_of(beyond, [&](double to) { return IsSame(from, to); }); });
}

// Whom each of several equal ones has become, where all of them have gone the same way.
static Heirs FindMovedTogether(const Families& families) {
  const std::vector<Features> others = GroupEqual(ListLeft(families.second));
  Heirs heirs;
  for (const Features& group : GroupEqual(ListLeft(families.first)))
    for (const Features& other : others) {
      if (group[0]->IsComponent() || group.size() < 2 || !MayBeOne(*group[0], *other[0]) ||
          !AreOfOneSize(*group[0], *other[0]))
        continue;
      const std::vector<std::size_t> places = MatchMovedTogether(group, other);
      if (!places.empty() && HasLeapt(families, *group[0], *other[places[0]])) continue;
      for (std::size_t i = 0; i < places.size(); ++i) heirs.emplace(group[i], other[places[i]]);
    }
  return heirs;
}

void PairMovedTogether(Families& families) { JoinHeirs(families, FindMovedTogether(families)); }

Aside FindMovedGroups(const Families& families) {
  Aside moved;
  for (const auto& [one, there] : FindMovedTogether(families))
    if (GetDistance(*one, *there) > near) moved.insert({one, there});
  return moved;
}

void PairArrangedAlike(Families& families) {
  const std::vector<Features> others = GroupEqual(ListPlaced(families.second));
  Pairs pairs;
  for (const Features& equal : GroupEqual(ListPlaced(families.first)))
    for (const Features& there : others)
      if (MayBeSameOnes(equal, there))
        if (Pairs alike = FindArrangedAlike(equal, there); !IsAnyInDoubt(alike, there)) pairs.merge(alike);
  JoinPairs(families, pairs);
}

Aside FindMixedUp(const std::vector<Member>& members, const std::vector<Member>& others) {
  constexpr std::size_t few = 2;
  const std::vector<Features> equalOthers = GroupEqual(ListPlaced(others));
  Aside mixedUp;
  for (const Features& row : GroupEqual(ListPlaced(members))) {
    Features twins;
    for (const Member* const each : row)
      if (each->twin) twins.push_back(each->twin);
    if (row.size() <= few || GroupEqual(twins).size() < 2 || FindPitch(row) == 0 || FindPitch(twins) > 0) continue;
    const auto hasTwin = [&](const Features& equal) { return std::ranges::find_first_of(equal, twins) != equal.end(); };
    Features former;
    for (const Features& equal : equalOthers)
      if (equal.size() > former.size() && hasTwin(equal)) former = equal;
    if (former.size() <= few || FindPitch(former) == 0) continue;
    for (std::size_t i = 0; i < row.size(); ++i)
      if (i >= former.size() || row[i]->twin != former[i]) mixedUp.insert(row[i]);
  }
  return mixedUp;
}

Aside FindSpacedAnew(const Families& families) {
  const std::vector<Row> rows = ListRowsAndPairs(GroupEqual(ListPlaced(families.first))),
                         others = ListRowsAndPairs(GroupEqual(ListPlaced(families.second)));
  Aside aside, stayed;
  const Likeness mayBeExchanged = families.FindExchangeable();
  for (const Row& row : rows)
    for (const Row& other : others) {
      const RowPair both{families, row, other};
      // Other parts may now stand at the end of each row, where it has got one more.
      if (row.start->IsComponent() && !mayBeExchanged(*row.start, *other.start)) continue;
      if (row.axis != other.axis || AreKnownApart(row, other) || !IsSpacedAnew(both)) continue;
      stayed.merge(FindStayed(both));
      if (std::min(row.members.size(), other.members.size()) == onlyTwo) continue;
      for (const Row* const each : {&row, &other}) aside.insert(each->members.begin(), each->members.end());
    }
  // What ends one row, or is all of it, may stand in the middle of all that are equal: two corners of a plate do, when
  // more screws come between them.
  for (const Member* const each : stayed) aside.erase(each);
  return aside;
}

}  // namespace revisions
