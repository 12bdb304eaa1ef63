// Cells as another part designates them, in which the features have other numbers.
#pragma once

#include "host/modeler/cell_name.h"
#include "host/modeler/topology.h"

// The other part.
struct QORPartThere {
  const QORFaceName::Numbers& numbers;  // what its features are here
  QORBody_var body;                     // null: it is gone
  QORMath3x3Matrix turn;                // from its directions to those here
};

// What QORBody::FindCells answers there, with the features of this part. Where some of them were made in another order,
// names sort otherwise, and others are the younger ones: so the whole body is seen as that part would name it.
std::vector<QORCell_var> QORFindRenumbered(const QORBody_var& body, const QORCellName& designation,
                                           const QORPartThere& there);

// The cell in that body. Its axes, and those of the part, are the ones that the other part would have in its place.
QORCell_var QORSeeRenumbered(const QORCell_var& cell, const QORPartThere& there);
