// Driving constraints: what moves when a value is typed, and why.
//
//   1. What is fixed stays, and so does what is measured from it. Across and upwards are asked apart.
//   2. Of two elements that may move the second one moves. The first one does only when the second is held.
//   3. What is measured from an element that moves keeps its distance: it goes along. Sizes of circles hold nothing.
//   4. Joined curves go along as one piece. Where another value holds their far end, they are stretched along
//      themselves, and only when that does not help they turn. Level and upright lines stay so, tangents stay tangent.
//   5. Everything stays on its side: what was to the right of its neighbour is there for every value.
//   6. Where values close a loop, as few points as possible move to places where all of them hold.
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
