// What the cells of parts are called.
#pragma once

#include <cstdint>

#include "host/modeler/cell_name.h"
#include "host/modeler/landmark.h"
#include "host/part/brep_access.h"

// A number for the label of a cell, which no other part has. With a revision of the part, it is the one that the cell
// has there, however its features were made, as far as there are any. The access is any one into the part. 0: not all
// of its features are there.
std::uint32_t QORNumberCellName(const QORIBRepAccess_var& access, const QORCellName& label,
                                QORDocument* revision = nullptr);

// The same for the shape of a cell, whatever that is called. 0: there is no cell.
std::uint32_t QORNumberShape(const QORCell_var& cell);

// The face as the revision would have it, which may have made its features in another order, or begun their outlines at
// other corners: what it remembers in the axes of a face holds there. It is the face itself where no part is the same.
QORSeenFace QORSeeFrom(QORDocument& revision, const QORIBRepAccess_var& access, const QORFace_var& face);
