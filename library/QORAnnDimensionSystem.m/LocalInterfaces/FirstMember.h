// All members of a system are measured along the first one. Between concentric circles, they also stand on its side of
// the centre.
#pragma once

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

// Measures those anew that don't: the first one may have been dragged around its centre, or be another one.
void FollowFirstMember(const SystemMembers& members);

// A member takes its direction from what it measures, or from the one that leads it, and its height from what it
// measures. When either is another one, its line stays where it is.
class KeptLine {
 public:
  explicit KeptLine(const QORIDrwDimDimension_var& member) : member_(member), lines_(member) {}
  // False: there was nothing to do; else it has to be built again. Its ends may have turned meanwhile, and the row with
  // them.
  bool RestoreDirection(bool hasTurned = false) const;
  void RestoreHeight() const;  // of a length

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
