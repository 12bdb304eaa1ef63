/*
 * Matches the members of two revisions by place, size and uniqueness. The turn has to be known
 * before FindShift runs, and the shift before HasStayed, HasStayedInPart or IsThere is asked,
 * since these compare places less that shift. FindPairs only lists couples; JoinMoved writes them
 * into the twins and takes some back. Whoever has a twin is skipped by later searches, so the
 * order in which rules join decides what is left for the next one.
 */
#include "host/features/revisions/families.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>

#include "host/features/lost_features.h"
#include "host/features/revisions/changes.h"
#include "host/features/revisions/range.h"

namespace revisions {

bool HaveMiddles(const Member& a, const Member& b) {
  return a.look && b.look && a.look->middle.size() == 3 && b.look->middle.size() == 3;
}

// The zero vector also means that nothing has moved. Where the difference matters, HaveMiddles has
// to be asked as well, as Takes and HasStayedInPart do.
QORMathVector GetWay(const Member& from, const Member& to) {
  if (!HaveMiddles(from, to)) return {};
  return QORMathPoint(to.look->middle.data()) - QORMathPoint(from.look->middle.data());
}

// The member is told from the others by its address, so it has to be an element of that list: a
// copy would meet itself at distance 0. If nobody is alike, the room is the largest double, and
// any move counts as small.
double GetRoom(const Member& member, const std::vector<Member>& members, const Likeness& areAlike) {
  double room = std::numeric_limits<double>::max();
  for (const Member& each : members)
    if (const double distance = GetDistance(each, member);
        &each != &member && distance < room && areAlike(each, member))
      room = distance;
  return room;
}

bool HaveChangedWidths(const Couple& one, const Couple& other) {
  if (!AreOnOneAxis(*one.first, *other.first) || !AreOnOneAxis(*one.second, *other.second)) return false;
  // With reaches 8 and 6 here but 5 and 7 there, the differences are 2 and -2, and their product
  // -4 tells of the exchange. Equal widths on either side give 0 and tell nothing.
  const double wider = GetReach(*one.first) - GetReach(*other.first),
               widerThere = GetReach(*one.second) - GetReach(*other.second);
  return wider * widerThere < -near;
}

bool HasLost(const std::vector<Member>& members, int number, const Member& ofType) {
  const QORFeature& first = *members[0].feature;
  QORFeatureContainer& container = *first.GetContainer();
  // The type is only asked for once the container has confirmed that the number was lost.
  return number > first.GetNumber() && container.HasLost(number) &&
         container.GetFindings<QORLostFeatures>().GetType(number) == ofType.feature->GetMetaObject();
}

QORMathTransformation FindMotion(const Member& from, const Member& to) {
  const std::optional<QORMathTransformation> own = FindPosition(from), there = FindPosition(to);
  // Read from the right: back from its own place to the origin, then on to the other place.
  // Without positions, only the way between the middles is left.
  return own && there ? *there * own->Inverse() : QORMathTransformation({}, GetWay(from, to));
}

bool Takes(const QORMathTransformation& motion, const Member& from, const Member& to) {
  const std::optional<QORMathTransformation> own = FindPosition(from), there = FindPosition(to);
  if (own && there) {
    // What remains after going to its own place, along the motion and back from the other place.
    // From 10 by a motion of 5 to 15, that is 10 + 5 - 15 = 0. Both the rest of the way and the
    // rest of the turn have to vanish.
    const QORMathTransformation missed = there->Inverse() * motion * *own;
    return missed.GetVector().Norm() < near && FindAngle(missed.GetMatrix()) < near;
  }
  return HaveMiddles(from, to) &&
         (motion * QORMathPoint(from.look->middle.data())).DistanceTo(QORMathPoint(to.look->middle.data())) < near;
}

std::vector<std::size_t> MatchMovedTogether(std::span<const Member* const> group,
                                            std::span<const Member* const> others) {
  if (group.size() != others.size()) return {};
  QORMathVector sum;
  for (std::size_t i = 0; i < group.size(); ++i) sum += GetWay(*group[i], *others[i]);
  // The mean way doesn't depend on who is paired with whom, so the order in the lists is free.
  // Middles at 0 and 10, with others at 25 and 15, give ways of 25 and 5, on average 15; this
  // leads 0 to 15 and 10 to 25, and the places are 1, 0.
  const QORMathTransformation motion({}, sum / static_cast<double>(group.size()));
  std::vector<std::size_t> places;
  for (const Member* const each : group) {
    const auto there = std::ranges::find_if(others, [&](const Member* other) { return Takes(motion, *each, *other); });
    if (there == others.end()) return {};
    places.push_back(there - others.begin());
  }
  return places;
}

double Families::ComparePlaces(const Couple& one, const Couple& other) const {
  // A scalar product: if the other one lies 10 to the right here and 8 to the left there, it is
  // -80. It is 0 where the ways are at right angles or a middle is lacking.
  return (turn * GetWay(*one.first, *other.first)) * GetWay(*one.second, *other.second);
}

// Former twins aren't released, so both have to be free or joined to each other already. Only the
// member of the first revision keeps whether the couple is merely likely.
void Join(const Couple& pair, bool isLikely) {
  pair.first->twin = pair.second;
  pair.second->twin = pair.first;
  pair.first->isLikely = isLikely;
}
void Separate(Member& member) {
  // The inner assignment comes first: it clears the twin's side while the pointer to it still
  // exists.
  if (member.twin) member.twin = member.twin->twin = nullptr;
}

static bool AreAlongAxes(const QORMath3x3Matrix& directions) {
  return std::ranges::all_of(std::array{0, 1, 2}, [&](int i) {
    const QORMathVector each = directions.GetColumn(i);
    // For a column of length 1, this allows about 0.00004 radians off an axis, in either
    // direction.
    return std::max({std::abs(each.x), std::abs(each.y), std::abs(each.z)}) > 1 - 1e-9;
  });
}

QORMath3x3Matrix FindAxes(const std::vector<Member>& members, const std::vector<Member>& others,
                          const QORMath3x3Matrix& turn) {
  const auto getAxes = [](const std::vector<Member>& all) -> QORMath3x3Matrix {
    constexpr std::size_t first = 3, second = 6, end = 9;  // behind the origin
    const QORFeatureLook* const look = all.empty() || !all[0].look || all[0].IsComponent() ? nullptr : &*all[0].look;
    if (!look || look->outline.empty() || look->place.size() < end) return {};
    const QORMathVector u(&look->place[first]), v(&look->place[second]);
    return {u, v, Cross(u, v)};
  };
  const QORMath3x3Matrix axes = getAxes(members);
  // The second body's directions are turned back and seen from the first one's axes. If both lie
  // at 30 degrees, this gives the identity, and the axes are used; if only the first does, cosines
  // of 0.87 remain, and the plain axes are kept.
  const bool isAslant = !AreAlongAxes(axes) && AreAlongAxes(axes.Inverse() * turn.Inverse() * getAxes(others));
  return isAslant ? axes : QORMath3x3Matrix();
}

bool Families::HaveBodies() const {
  const auto isBody = [](const Member& each) { return each.look && !each.IsComponent() && !each.look->spots.empty(); };
  return isBody(first[0]) && isBody(second[0]);
}

bool Families::IsTurned() const { return !turn.IsIdentity(); }

// The larger one would be the smaller one there.
static bool HaveExchangedSizes(const Couple& one, const Couple& other) {
  return std::ranges::any_of(std::array{GetReach, GetLength}, [&](const auto& getSize) {
    const double larger = getSize(*one.first) - getSize(*other.first),
                 largerThere = getSize(*one.second) - getSize(*other.second);
    return larger * largerThere < 0 && std::min(std::abs(larger), std::abs(largerThere)) > near;
  });
}

// The pair may be among the others itself: all differences and ways are 0 then, and it hasn't
// passed itself.
bool Families::HasPassedAny(const Couple& pair, const Couples& others) const {
  return std::ranges::any_of(others, [&](const Couple& other) {
    return HaveChangedWidths(pair, other) ||
           ((AreOfOneSize(*pair.first, *other.first) || AreOfOneSize(*pair.second, *other.second) ||
             HaveExchangedSizes(pair, other)) &&
            ComparePlaces(pair, other) < -1e-6);
  });
}

Likeness Families::FindExchangeable() const {
  Aside kept;
  const auto addKept = [&kept](const std::vector<Member>& members, const std::vector<Member>& others) {
    for (const Member& each : members)
      if (!each.twin &&
          std::ranges::any_of(others, [&](const Member& other) { return !other.twin && ShowOnePart(each, other); }))
        kept.insert(&each);
  };
  addKept(first, second);
  addKept(second, first);
  // The set is copied into the answer, which outlives this call. It holds addresses, so the lists
  // mustn't be rebuilt while the answer is in use.
  return [kept](const Member& one, const Member& there) {
    return ShowOnePart(one, there) || (!kept.contains(&one) && !kept.contains(&there));
  };
}

Couples Families::FindPairs(const Likeness& areAlike, const Aside& aside) {
  const auto mayTell = [&aside](const Member& each) { return !aside.contains(&each); };
  const Members others = ListLeft(second, mayTell);
  std::map<Member*, Members> found, claims;
  for (Member* const each : ListLeft(first, mayTell))
    for (Member* const other : others)
      if (MayBeOne(*each, *other) && areAlike(*each, *other)) {
        found[each].push_back(other);
        claims[other].push_back(each);
      }
  Couples pairs;
  // The choice has to be the only one from both sides. If a may be x or y, and b only y, nothing
  // is paired: a has two choices, and y has two claims.
  for (const auto& [each, others] : found)
    if (others.size() == 1 && claims[others[0]].size() == 1) pairs.emplace(each, others[0]);
  return pairs;
}

void Families::JoinMoved(const Couples& pairs) const {
  for (const Couple& pair : pairs) {
    const bool isLikely = havePlaces ? !IsThere(*pair.first, *pair.second) : !AreOfOneSize(*pair.first, *pair.second);
    if (!isLikely || pair.first->wasMissed == pair.second->wasMissed) Join(pair, isLikely);
  }
  // Judged only now, as it depends on the twins just joined, and for both sides before any couple
  // is parted, so that one parting doesn't sway the next verdict. Couples joined by earlier calls
  // stay.
  const Aside mixedUp = FindMixedUp(first, second), mixedUpThere = FindMixedUp(second, first);
  for (const auto& [one, other] : pairs)
    if (one->twin == other && (mixedUp.contains(one) || mixedUpThere.contains(other)))
      one->twin = other->twin = nullptr;
}

bool Families::HasStayed(const Member& one, const Member& other) const {
  if (!IsShifted()) return StandAtOnePlace(one, other);
  return (GetWay(one, other) - shift).Norm() < near && AreDrawnOneWay(one, other) && AreAsWide(one, other);
}

bool Families::HasStayedInPart(const Member& one, const Member& other) const {
  if (HasStayedInLine(one, other)) return true;
  // The comparisons below add the shift but no turn, so in a turned part only the line above can
  // tell.
  if (IsTurned() || one.IsComponent() || !one.look || !other.look) return false;
  if (HaveMiddles(one, other) && (GetWay(one, other) - shift).Norm() < near) return true;
  return std::ranges::any_of(one.look->spots, [&](const QORFeatureLook::Spot& own) {
    const QORMathPoint place = QORMathPoint(own.data()) + shift;
    return std::ranges::any_of(other.look->spots, [&](const QORFeatureLook::Spot& there) {
      return place.DistanceTo(QORMathPoint(there.data())) < near;
    });
  });
}

bool Families::IsThere(const Member& one, const Member& other) const {
  if (IsShifted()) return HasStayed(one, other);
  if (HasPlaceOf(one, other)) return true;
  if (!one.look || !other.look || one.IsComponent() || !first[0].look || !second[0].look) return false;
  // If the part grows from 10 to 15 thick, the rise is 5: what began at height 10 may begin at 15,
  // but not at 12.
  const double rise = std::abs(first[0].look->depth - second[0].look->depth);
  return IsSame(std::abs(one.look->height - other.look->height), rise) && HasStayedInLine(one, other);
}

// The first of the ways that lead the most members of rows to one of their kind.
static QORMathVector FindWayOfRows(const Families& families, const std::vector<QORMathVector>& ways) {
  const QORMath3x3Matrix back = families.turn.Inverse();
  const auto areEqual = [](const Member& one, const Member& other) {
    return MayBeOne(one, other) && AreAsWide(one, other);
  };
  constexpr std::ptrdiff_t few = 2;
  std::vector<const Member*> inRows;
  for (const Member& one : families.first)
    if (std::ranges::count_if(families.first, [&](const Member& other) { return areEqual(one, other); }) > few)
      inRows.push_back(&one);
  // The first of equally good ways wins, so the caller's order is a ranking; without rows, all
  // count 0 and the first one is taken. Places there are turned back, since the ways are given in
  // the directions of the first revision.
  return std::ranges::max(ways, {}, [&](const QORMathVector& way) {
    return std::ranges::count_if(inRows, [&](const Member* one) {
      return std::ranges::any_of(families.second, [&](const Member& there) {
        if (!areEqual(*one, there) || !HaveMiddles(*one, there)) return false;
        const QORMathVector from(one->look->middle.data()), to(there.look->middle.data());
        return (back * to - from - way).Norm() < near;
      });
    });
  });
}

void Families::FindShift() {
  // Cleared first, so that no former shift survives an early return.
  shift = {};
  if (!HaveBodies() || !MayBeOne(first[0], second[0]) || Changes(*this).GetBodyThere() != 0) return;
  const QORMath3x3Matrix axes = FindAxes(first, second, turn), back = axes.Inverse();
  Box own, there;
  own.Add(first[0].look->spots, back);
  there.Add(second[0].look->spots, back * turn.Inverse());
  QORMathVector withStart, withEnd, withTop;  // of which only the upper end has moved, as when it gets thicker
  for (const int axis : {0, 1, 2}) {
    // A length from -50..50 to -60..60 gives low -10 and high 10, for the start and the end; a
    // thickness from 0..8 to 0..12 gives 0 and 4, for the top. An axis whose upper end has stayed
    // is left out, even if its lower end has moved.
    const double low = there[axis].low - own[axis].low, high = there[axis].high - own[axis].high;
    if (std::abs(high) < near) continue;
    withStart += low * axes.GetColumn(axis);
    (std::abs(low) < near ? withTop : withEnd) += high * axes.GetColumn(axis);
  }
  // Its rows may also have stayed, or gone with its other end. Those that are drilled into its top go with that, too.
  if (withStart != QORMathVector())
    shift = FindWayOfRows(*this, {withStart, withStart + withTop, {}, withTop, withEnd + withTop, withEnd});
}

}  // namespace revisions
