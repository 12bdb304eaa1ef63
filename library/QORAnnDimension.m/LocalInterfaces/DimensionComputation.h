// Computes a dimension anew from the elements of its constraint, so that it goes on measuring what it measured.
//
// It starts from how the dimension was drawn last and what it remembers (DimensionMemory.h). What has turned since, the
// view or a component, takes that along (MovedSince.h). Then the dimension is drawn (Redrawing.h), and once more where
// it came to the wrong places, arms or sides (FormerPlaces.h, FormerArms.h, FormerSides.h).
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/DimensionParts.h"

// The description is that of a dimension without points, and gets them. E_FAIL: it can't be measured any more.
HRESULT ComputeAgain(const DimensionParts& parts, const QORIDrwDimRepresentation_var& representation,
                     QORDrwDimBuildOrigin origin, const QORMathPoint2D& position, QORAnnDescription& description);

// Of a dimension that was just made, and has its points from there.
void RememberNewDimension(const DimensionParts& parts, QORAnnDescription& description);
// Of one that was just loaded, if its drawing is older than that. The first change would come too late: it has the
// dimension computed itself. After one that was made while the drawing was closed, nothing is remembered. False: its
// part isn't loaded yet.
bool RememberOlderDimension(QORDrwDimDimensionMdl& model);
