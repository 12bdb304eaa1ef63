// Driving constraints: what moves when a value is typed, and why.
//
//   1. What is fixed stays, with all that is measured from it. Across and upwards are asked apart.
//   2. Of two elements that may move the second one moves; the first one only when the second is held.
//   3. What is measured from a moved element keeps its distance and goes along. Diameters hold nothing.
//   4. Joined curves go along as one piece. Held at their far end, they stretch along themselves, or else turn.
//   5. Level and upright lines stay so, tangents stay tangent, and everything stays on its side of its neighbour.
//   6. In a loop the fewest points move to where all values hold, and what others are measured from stays if it can.
//   7. A value that can't be is refused: nothing moves, and the log names what stands against it.
#pragma once

#include <optional>

#include "host/runtime/object.h"

// Gives the constraint its stored value, or another one, which is stored when its elements have it. S_FALSE: it can't
// be, and nothing has changed.
HRESULT QORDriveConstraint(const QORBaseUnknown_var& constraint, std::optional<double> value = {});

// The same for all constraints of a sketch. S_FALSE: some can't have their values, and what hangs together with them
// has stayed.
HRESULT QORDriveConstraints(const QORBaseUnknown_var& sketch);
