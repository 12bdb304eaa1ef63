// What slots have left of a flat face, or of a straight edge. For the sources of this folder alone.
#pragma once

#include "host/part/designation.h"

namespace part {

// All of them, by whatever names: they lie in one plane or on one line, along the same faces. Empty: it isn't flat.
Cells ListLands(const QORCell_var& land);

// What lies beside it, and beside none of the others.
QORListValQORBaseUnknown_var ListOwnNeighbours(const QORFace_var& land, const QORListValQORBaseUnknown_var& others);

// The same one in another part, whose directions are turned against those here: by their order, and where there are
// more or fewer, the one that has stayed. Null: it may be any of them.
QORCell_var FindSameLand(const QORCell_var& land, Cells lands, Cells others, const QORMath3x3Matrix& turn);

}  // namespace part
