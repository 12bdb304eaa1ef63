// What the cells of parts are called.
#pragma once

#include <cstdint>

#include "host/modeler/cell_name.h"
#include "host/part/brep_access.h"

// A number for the label of a cell, by the names of its features: the same in the next revision of the part, which may
// have made them in another order. The access is any one into the part. 0: not all of them are there.
std::uint32_t QORNumberCellName(const QORIBRepAccess_var& access, const QORCellName& label);
