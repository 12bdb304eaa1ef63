// What one father has in two revisions. For the sources of this folder alone.
#pragma once

#include <algorithm>
#include <iterator>
#include <set>
#include <span>
#include <utility>
#include <vector>

#include "host/features/revisions/likeness.h"

namespace revisions {

using Members = std::vector<Member*>;
using Couple = std::pair<Member*, Member*>;  // one of each revision
using Couples = std::set<Couple>;
using Aside = std::set<const Member*>;  // what a rule can't tell about

// Takes those that are wanted out of all of them.
template <class All>
All TakeOut(All& all, const auto& isWanted) {
  All taken;
  std::ranges::copy_if(all, std::inserter(taken, taken.end()), isWanted);
  std::erase_if(all, isWanted);
  return taken;
}
// Those that are wanted and have no twin.
inline Members ListLeft(std::vector<Member>& members, const auto& isWanted) {
  Members left;
  for (Member& each : members)
    if (!each.twin && isWanted(each)) left.push_back(&each);
  return left;
}

void Join(const Couple& pair, bool isLikely = false);
void Separate(Member& member);                               // from its twin, if it has one
bool HaveMiddles(const Member& a, const Member& b);          // in space
QORMathVector GetWay(const Member& from, const Member& to);  // between their middles; none: one has no place
// To the next one that is alike.
double GetRoom(const Member& member, const std::vector<Member>& members, const Likeness& areAlike);
constexpr double hardly = 0.125;  // of that room: what has moved by less is rather the same one than the next one

// Steps on one axis of which the narrower one would be the wider one there: they have rather another order.
bool HaveChangedWidths(const Couple& one, const Couple& other);

// Whether one of that type had the number there, and was deleted since the first one was made. Where another type had
// it, the part was drawn anew without what is gone, and numbers don't tell.
bool HasLost(const std::vector<Member>& members, int number, const Member& ofType);

// What has taken the one to where the other one stands: a component as a whole, a feature without turning it.
QORMathTransformation FindMotion(const Member& from, const Member& to);
// Whether that motion takes it there, too. What has moved together, such as a row by its pitch or the arms of a lamp
// round its column, is known by this.
bool Takes(const QORMathTransformation& motion, const Member& from, const Member& to);
// Where each of a group has gone, as places among the others, if all have moved as one without turning, in whatever
// order they were made. Empty: they haven't.
std::vector<std::size_t> MatchMovedTogether(std::span<const Member* const> group,
                                            std::span<const Member* const> others);

// Of rows of equal ones that have more or fewer in the other revision, where the twins of some stand beside the row and
// have other sizes: all whose twins aren't in their turn there.
Aside FindMixedUp(const std::vector<Member>& members, const std::vector<Member>& others);

// Those of what bears all others in a part, if that lies aslant in both revisions, but for the turn between them.
QORMath3x3Matrix FindAxes(const std::vector<Member>& members, const std::vector<Member>& others,
                          const QORMath3x3Matrix& turn = {});
inline QORMath3x3Matrix TurnAlong(const QORMath3x3Matrix& axes, const QORMath3x3Matrix& turn) {
  return axes * turn * axes.Inverse();
}

// Neither is empty.
struct Families {
  bool HaveBodies() const;  // the first member of a part bears all others, unlike that of an assembly
  bool IsTurned() const;    // or a mirror image
  // Less than 0: each of both stands rather where the other one did.
  double ComparePlaces(const Couple& one, const Couple& other) const;
  // Whether it and one of the others stand rather as if each were the other one, and are equal, or the larger one would
  // be the smaller one there: they may as well have changed their order. So may those that have the widths of each
  // other on one axis. Where places tell nothing, their distances from each other do.
  bool HasPassedAny(const Couple& pair, const Couples& others) const;
  // Tells whether one that is left may show another part there: not while a component that shows its own part is left,
  // on either side. As things stand now: it asks about all of them only once.
  Likeness FindExchangeable() const;
  // Each that is like one of the others alone, which is like nobody else. Who has a twin already doesn't count.
  Couples FindPairs(const Likeness& areAlike, const Aside& aside = {});
  // Where places tell something, those that have left theirs are no more than likely. What was missed before isn't what
  // was made since, and what stood beside a row isn't the next one in it.
  void JoinMoved(const Couples& pairs) const;
  // Whether it stands where the other one does, as told from where both parts begin.
  bool HasStayed(const Member& one, const Member& other) const;
  // The same for what has got another size there: its middle, its axis or a corner still stands where it stood.
  bool HasStayedInPart(const Member& one, const Member& other) const;
  // Whether one stands where the other one does. What a part has may begin higher in a thicker one.
  bool IsThere(const Member& one, const Member& other) const;
  // Of a part that is drawn around its middle, both ends have moved in the next size, and the next one of a row stands
  // where one stood. Then places are told from where the part begins, as if it were drawn from there. But more of
  // its rows may have stayed, as those on an arm of a beam, or gone with its other end.
  void FindShift();
  bool IsShifted() const { return shift != QORMathVector(); }

  std::vector<Member> first, second;
  // Not where the whole of it is moved, turned, or the mirror image.
  bool havePlaces = true;
  QORMath3x3Matrix turn = {};  // from the first ones to the second ones
  QORMathVector shift = {};    // of where the part begins
};

}  // namespace revisions
