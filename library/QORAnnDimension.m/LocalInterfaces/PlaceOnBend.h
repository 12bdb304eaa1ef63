// How the radius of a bend stays at its place.
//
// A bend has another radius at each place. As it moves, the dimension goes along with the place that it measures.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"

struct MeasuredBend {
  QORAnn2DGeometry shown;
  QORAnn3DGeometry inSpace;  // in the axes of its part
};

void CarryAlongBend(const DimensionParts& parts, const MeasuredBend& bend, LastDrawing& last);
void StoreBendPlace(const DimensionParts& parts, const QORAnn2DGeometry& bend, const QORMathPoint2D& measured);

// How much of a curve lies before a place on it, by its parameter.
double FindShare(const QORAnn2DGeometry& curve, const QORMathPoint2D& place);
