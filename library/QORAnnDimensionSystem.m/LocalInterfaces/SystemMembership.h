// How dimensions come into a system and leave it, and what that means for the others.
#pragma once

#include "host/math/math2d.h"
#include "interfaces/dimension_system.h"

// Moves the dimension from the annotations of its view, or of a detail, into the system, or back to where the system
// stands. S_FALSE: it is there already. An error leaves it where it was.
HRESULT AttachToSystem(const QORISpecObject_var& system, const QORISpecObject_var& dimension);
HRESULT DetachFromSystem(const QORISpecObject_var& system, const QORISpecObject_var& dimension);

// What a new member is measured from.
struct SystemReference {
  QORBaseUnknown_var element;
  QORMathPoint2D point;
};
// A new dimension, measured from there to the element, and attached to the system. An error, and nothing is left of it:
// the system doesn't take it, or it can't be measured or attached.
HRESULT CreateSystemMember(const QORIDrwDimSystem_var& system, const SystemReference& reference,
                           const QORBaseUnknown_var& element, const QORMathPoint2D& position, QORAnnInfo meant,
                           int associative, QORIDrwDimDimension_var& member);
// Lays the new member out with the others, and hands it to the caller, who ends its move.
void LayOutNewMember(const QORIDrwDimLineUp_var& layout, const QORIDrwDimDimension_var& joining,
                     unsigned char aboveHalfTurn, QORIDrwDimDimension** member);

// Before members leave: all of them still go along together with what has changed since the last update. Those that are
// measured anew one by one would stay where they were.
void CatchUp(const QORISpecObject_var& system);
// A member has come, left or changed: the system lines up once, in its next update, or when the command that runs ends.
void LineUpSoon(const QORIDrwDimSystem_var& system);
void LineUpIfDue(const QORIDrwDimSystem_var& system);
// Only where the lines are laid out for another scale of their view.
void LineUpForScale(const QORIDrwDimSystem_var& system);
