// All members of a system are measured along the first one. Between concentric circles, they also stand on its side of
// the centre.
#pragma once

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

// Measures those anew that don't: the first one may have been dragged around its centre, or be another one.
void FollowFirstMember(const SystemMembers& members);

// A member takes its direction from what it measures, or from the one that leads it. When either is another one, it
// doesn't turn: it goes on in the direction that it had before.
class KeptDirection {
 public:
  explicit KeptDirection(const QORIDrwDimDimension_var& member) : member_(member), lines_(member) {}
  bool Restore() const;  // false: there was nothing to do; else it has to be built again

 private:
  const QORIDrwDimDimension_var member_;
  const MemberLines lines_;
};

void MeasureAnew(const QORIDrwDimDimension_var& dimension);  // such as one that has joined
// One that no other leads any more. What it says stays the same.
void MeasureOnItsOwn(const QORIDrwDimDimension_var& dimension);
void LeadAnew(const QORIDrwDimSystem_var& system);  // after the first member has left: the next one leads the others
// Whether the member is drawn from curve to curve, wherever it is dragged: its line can't leave them.
bool StandsOnCurves(const QORIDrwDimDimension_var& member);
