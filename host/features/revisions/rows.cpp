#include <algorithm>
#include <limits>
#include <optional>

#include "host/features/revisions/groups.h"
#include "host/features/revisions/range.h"
#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

// Equal ones in one line, or each as far from the next one: perhaps also a grid or a ring.
struct Row {
  enum { None = -1 };
  int axis;          // along which they lie in one line; none: it has all that are equal
  Features members;  // as they were made
  Features equal;    // also those beside it
  const Member *start, *end;
  double pitch;  // 0: they are unevenly spaced
};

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

std::vector<Row> ListRows(const std::vector<Features>& groups) {
  std::vector<Row> rows;
  for (const Features& equal : groups) {
    AddRow(equal, equal, Row::None, rows);
    for (int axis = 0; axis < std::ssize(equal[0]->look->middle); ++axis) AddLines(equal, axis, rows);
  }
  return rows;
}

double GetLength(const Row& row) { return GetDistance(*row.start, *row.end); }

// Each has its share of the length, such as the slots for the frets of a neck.
bool IsInProportion(const Row& row, const Row& other) {
  const std::size_t count = row.members.size();
  const double length = GetLength(row), lengthThere = GetLength(other);
  if (count != other.members.size()) return false;
  for (std::size_t i = 0; i < count; ++i)
    if (!IsSame(GetDistance(*row.start, *row.members[i]) / length,
                GetDistance(*other.start, *other.members[i]) / lengthThere))
      return false;
  return true;
}

bool HasOtherPitch(const Row& row, const Row& other) {
  if (row.pitch > 0 && other.pitch > 0) return !IsSame(row.pitch, other.pitch);
  return row.pitch == 0 && other.pitch == 0 && !IsSame(GetLength(row), GetLength(other)) && IsInProportion(row, other);
}

// As many of two rows as the shorter one has, from one end of their parts on.
struct FirstOnes {
  FirstOnes(const Families& families, const Row& row, const Row& other, bool isFromLow) {
    const std::size_t count = std::min(row.members.size(), other.members.size());
    const auto take = [&](Row whole) {
      if (!isFromLow) std::ranges::reverse(whole.members);
      whole.members.resize(count);
      whole.start = whole.members.front();
      whole.end = whole.members.back();
      return whole;
    };
    const auto getWayFromEnd = [isFromLow](const Row& first, const Member& body) {
      Box reach;
      reach.Add(body.look->spots);
      const double end = isFromLow ? reach[first.axis].low : reach[first.axis].high;
      return std::abs(first.start->look->middle[first.axis] - end);
    };
    const Row own = take(row), there = take(other);
    members = own.members;
    others = there.members;
    if (!IsInProportion(own, there)) return;
    scale = GetLength(there) / GetLength(own);
    const double way = getWayFromEnd(own, families.first[0]), wayThere = getWayFromEnd(there, families.second[0]);
    const double missed = std::abs(*scale * way - wayThere);
    constexpr double ofNearest = 0.01;  // many are drawn from the place that counts, and have their middle beside it
    // At nearly the same scale, a way that has stayed misses it by little, too.
    isFromEnd = missed < ofNearest * FindNearest(others) && missed < std::abs(way - wayThere);
  }

  Features members, others;
  std::optional<double> scale;  // none: they aren't in proportion
  bool isFromEnd = false;       // the way to the first one has that scale, too
};

// Those that follow each other at the pitch of the row.
std::vector<Features> ListFields(const Row& row) { return PartAtGaps(row.members, row.pitch + near); }

// A punch goes on by whole pitches, so that the next field of perforations may stand where some of the former one
// stood. It has rather moved as a whole than lost its first ones, and got as many behind its last one.
bool HaveSameFields(const Row& row, const Row& other) {
  const std::vector<Features> fields = ListFields(row);
  return row.pitch > 0 && fields.size() > 1 && HaveGrownAlike(fields, ListFields(other));
}

// Whether they still follow each other, each evenly or in proportion, or most as far from the next one as before.
// Components that now follow each other the other way are rather those of a mirror image.
bool IsInOrder(const Families& families, const Row& row, const Row& other) {
  const std::size_t count = row.members.size();
  const bool areAlike = AreAsWide(*row.start, *other.start) || ShowNextVersion(families, *row.start, *other.start);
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
  return 2 * kept >= count &&
         (HaveSameFields(row, other) || !StandWhereOthersStood(families, row.members, other.members));
}

// Whether it has got more behind its last one, such as a longer rail, or lost some there, and all others have gone the
// same way, with their numbers. Not where its last one has gone with an end of the part, or some stand where others
// stood along it: then others may as well come before its first one, or be missing there. So they may where it has
// fewer now, unless each is still the nearest to its former place.
bool HasOtherLastOnes(const Families& families, const Row& row, const Row& other) {
  const std::size_t count = row.members.size(), countThere = other.members.size();
  if (row.axis != other.axis || count == countThere || !MayBeEachOther(*row.start, *other.start)) return false;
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

// Where all have, their places tell enough.
bool HaveOnlySomeStayed(const Families& families, const Row& row, const Row& other) {
  const std::size_t count = std::min(row.members.size(), other.members.size());
  std::size_t stayed = 0;
  for (std::size_t i = 0; i < count; ++i) stayed += families.IsThere(*row.members[i], *other.members[i]);
  return stayed > 0 && stayed < count;
}

// Others that are equal may have changed places with it, unless it still lies in its line. Those that are as far apart
// as before may have moved with everything else, unless some are still there, such as the first field of a drum's
// perforations where the others have moved on.
bool HasKeptItsLine(const Families& families, const Row& row, const Row& other) {
  const bool isAlone = row.equal.size() == row.members.size() && other.equal.size() == other.members.size();
  return isAlone || (LieInOneLine(row.axis, *row.start, *other.start) &&
                     (HasOtherPitch(row, other) || HaveOnlySomeStayed(families, row, other)));
}

bool AreAsDeep(const Row& row, const Row& other) {
  return row.start->IsComponent() || IsSame(row.start->look->depth, other.start->look->depth);
}

void PairInOrder(const Features& members, const Features& others, Pairs& pairs) {
  for (std::size_t i = 0; i < std::min(members.size(), others.size()); ++i) pairs.emplace(members[i], others[i]);
}

void PairRows(Families& families, const auto& group, const auto& areSame, const auto& pairMembers) {
  const auto listLines = [&group](const std::vector<Member>& members) {
    std::vector<Row> lines = ListRows(group(ListLeft(members)));
    // Two are none: they have some distance anyway.
    std::erase_if(lines, [](const Row& row) { return row.axis == Row::None || row.members.size() == onlyTwo; });
    for (Row& each : lines) std::ranges::sort(each.members, {}, [](const Member* one) { return one->look->middle; });
    return lines;
  };
  Pairs pairs;
  const std::vector<Row> others = listLines(families.second);
  for (const Row& row : listLines(families.first))
    for (const Row& other : others)
      if (areSame(row, other) && HasKeptItsLine(families, row, other)) pairMembers(row, other, pairs);
  JoinPairs(families, pairs);
}
void PairRows(Families& families, const auto& group, const auto& areSame) {
  PairRows(families, group, areSame,
           [](const Row& row, const Row& other, Pairs& pairs) { PairInOrder(row.members, other.members, pairs); });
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

}  // namespace

// However deep they go, which a thicker part changes.
static std::vector<Features> GroupAsWide(const Features& members) {
  return Group(members, [](const Member& a, const Member& b) { return MayBeOne(a, b) && AreAsWide(a, b); });
}
// Whatever sizes they have.
static std::vector<Features> GroupDrawnAlike(const Features& members) {
  return Group(members, [](const Member& a, const Member& b) {
    return MayBeOne(a, b) && AreDrawnOneWay(a, b) && AreDrawnAlike(a, b);
  });
}

// They have only got another size along their row, such as the windows of a wider front, which are as high as they
// were.
static bool AreResizedAlong(const Row& row, const Row& other) {
  const Member &one = *row.start, &there = *other.start;
  if (IsRound(one) || !MayBeOne(one, there) || !AreDrawnAlike(one, there)) return false;
  Box reach, reachThere;
  reach.Add(one.look->spots);
  reachThere.Add(there.look->spots);
  reach[row.axis] = reachThere[row.axis];
  return reach.IsSame(reachThere);
}

// Of unevenly spaced ones that have another scale, and of which there are more or fewer now, only those from one end on
// are in proportion. The slots for the frets of a neck are so seen from any of them: there it counts at which end of
// the part the scale begins. Those that have kept their distances may have moved.
static void PairRowsAtAnotherScale(Families& families) {
  const auto pairFirst = [&](const Row& row, const Row& other, Pairs& pairs) {
    const FirstOnes fromLow(families, row, other, true), fromHigh(families, row, other, false);
    const auto haveStayed = [](const FirstOnes& each) { return each.scale && IsSame(*each.scale, 1); };
    if (haveStayed(fromLow) || haveStayed(fromHigh)) return;
    const bool isFromOneEnd = fromLow.scale.has_value() != fromHigh.scale.has_value();
    if (!isFromOneEnd && fromLow.isFromEnd == fromHigh.isFromEnd) return;
    const FirstOnes& first = (isFromOneEnd ? fromLow.scale.has_value() : fromLow.isFromEnd) ? fromLow : fromHigh;
    if (!StandWhereOthersStood(families, first.members, first.others)) PairInOrder(first.members, first.others, pairs);
  };
  const auto mayBeSame = [](const Row& row, const Row& other) {
    return row.pitch == 0 && other.pitch == 0 && row.axis == other.axis && row.members.size() != other.members.size() &&
           MayBeOne(*row.start, *other.start);
  };
  PairRows(families, GroupDrawnAlike, mayBeSame, pairFirst);
}

void PairRowsAtAnotherPitch(Families& families) {
  PairRows(families, GroupEqual, [&](const Row& row, const Row& other) {
    return HasOtherPitch(row, other) && AreAsDeep(row, other) && IsInOrder(families, row, other);
  });
  PairRows(families, GroupEqual, [&](const Row& row, const Row& other) {
    if (row.axis != other.axis || row.members.size() != other.members.size() || row.start->IsComponent()) return false;
    return HasOtherPitch(row, other) && AreResizedAlong(row, other) &&
           !StandWhereOthersStood(families, row.members, other.members);
  });
  // Of unevenly spaced ones, that tells enough, also where each slot of a neck is longer than the one before.
  PairRows(families, GroupDrawnAlike, [&](const Row& row, const Row& other) {
    if (row.pitch != 0 || row.axis != other.axis || !HasOtherPitch(row, other)) return false;
    return !row.start->IsComponent() && MayBeOne(*row.start, *other.start) &&
           !StandWhereOthersStood(families, row.members, other.members);
  });
  if (families.HaveBodies()) PairRowsAtAnotherScale(families);
}

// Where its last one still stands there, and its first one doesn't, it has got others before that, or lost some there.
static void PairField(const Families& families, Features field, Features other, Pairs& pairs) {
  if (!families.IsThere(*field.front(), *other.front()) && families.IsThere(*field.back(), *other.back()))
    for (Features* const each : {&field, &other}) std::ranges::reverse(*each);
  PairInOrder(field, other, pairs);
}

void PairFieldsOfRows(Families& families) {
  const auto hasOtherFields = [&](const Row& row, const Row& other) {
    if (row.pitch == 0 || row.axis != other.axis || !IsSame(row.pitch, other.pitch)) return false;
    const std::vector<Features> fields = ListFields(row), others = ListFields(other);
    return fields.size() > 1 && fields.size() == others.size() &&
           !std::ranges::equal(fields, others, {}, &Features::size, &Features::size);
  };
  const auto pairFields = [&](const Row& row, const Row& other, Pairs& pairs) {
    const std::vector<Features> fields = ListFields(row), others = ListFields(other);
    for (std::size_t i = 0; i < fields.size(); ++i) PairField(families, fields[i], others[i], pairs);
  };
  const auto mayBeResized = [](const Member& one, const Member& there) {
    return MayBeOne(one, there) && AreDrawnAlike(one, there);
  };
  for (const Likeness& areAlike : {Likeness(MayBeEachOther), Likeness(mayBeResized)}) {
    const auto areSame = [&](const Row& row, const Row& other) {
      return areAlike(*row.start, *other.start) && hasOtherFields(row, other);
    };
    PairRows(families, GroupEqual, areSame, pairFields);
  }
}

void PairAlongRows(Families& families) {
  const auto hasMoved = [&](const Row& row, const Row& other) {
    return !HasOtherPitch(row, other) && IsInOrder(families, row, other);
  };
  PairRows(families, GroupEqual, [&](const Row& row, const Row& other) {
    return HasOtherLastOnes(families, row, other) || (AreAsDeep(row, other) && hasMoved(row, other));
  });
  PairRows(families, GroupAsWide, hasMoved);
}

Aside FindSpacedAnew(const Families& families) {
  const std::vector<Row> rows = ListRows(GroupEqual(ListPlaced(families.first))),
                         others = ListRows(GroupEqual(ListPlaced(families.second)));
  Aside aside, stayed;
  const Likeness mayBeExchanged = families.FindExchangeable();
  for (const Row& row : rows)
    for (const Row& other : others) {
      const RowPair both{families, row, other};
      // Other parts may now stand at the end of each row, where it has got one more. Besides, all rows of an assembly
      // whose parts were exchanged would be compared with each other.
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

}  // namespace revisions
