// How the part in one revision lies in relation to the other one. For the sources of this folder, and revisions.cpp.
#pragma once

#include <compare>
#include <optional>
#include <span>
#include <vector>

#include "host/features/revisions/families.h"
#include "host/math/math3d.h"

namespace revisions {

struct Pose {
  // What takes the directions in the first part to those in the second one: the identity where that lies as the first
  // one did, else a mirror, or a turn by right angles.
  QORMath3x3Matrix turn;
  double missed = 0;  // how far all features of both are from each other then: the less, the surer
};

// The nearest one by all that both parts have, whatever sizes that has. A part that is the same in both hands lies as
// it did. None: they are no nearer to each other than the limit.
std::optional<Pose> FindPose(const std::vector<Member>& first, const std::vector<Member>& second, double limit);

// Whether the other part has all that the one has, where the motion takes that.
bool IsPartOf(std::span<const Member> members, std::span<const Member> others, const QORMathTransformation& motion);

// In a series, one end of a part is often what the other end of the next size is, so that this looks turned. But those
// with the same numbers stand clearly nearer to each other as they were drawn. False where the turn takes nearly all
// features exactly to others.
bool HaveNamesakesStayed(const std::vector<Member>& first, const std::vector<Member>& second,
                         const QORMath3x3Matrix& turn);

// Whether the corners of the body are only there after the turn, as seen from the ends of its part. It may take the
// same room both ways, like an angle that becomes its left hand.
bool HasBodyTurned(const std::vector<Member>& first, const std::vector<Member>& second, const QORMath3x3Matrix& turn);

// Whether the sides of its outline run as those of the other body only after the turn, whatever sizes both have: such
// as a lever with notches on one half of its upper side.
bool HasOutlineTurned(const Member& body, const Member& bodyThere, const QORMath3x3Matrix& turn);

// Less: the motion, by which the other part has taken the place of the first one in an assembly, leaves them nearer to
// each other than the turn does. Unordered: the first one has no place.
std::partial_ordering CompareInPlace(const std::vector<Member>& first, const std::vector<Member>& second,
                                     const QORMathTransformation& motion, const QORMath3x3Matrix& turn);

// From the one to the other about the axis of what bears them. None: that has no axis, or they have no place.
std::optional<QORMathTransformation> FindMotionRound(const Member& body, const Member& bodyThere, const Member& from,
                                                     const Member& to);

// Of a part whose body is round, and looks the same however it is turned about its axis: by any angle, where all that
// it bears has gone round with it. The identity: only some of that has, such as a ring of holes round a square boss.
// None: that tells nothing.
std::optional<QORMath3x3Matrix> FindTurnAboutAxis(const Families& families);

// As FindPose, for a part that was edited in place, where each of the first has its twin among the second.
QORMath3x3Matrix FindTurnOfEdited(const std::vector<Member>& first, const std::vector<Member>& second);

}  // namespace revisions
