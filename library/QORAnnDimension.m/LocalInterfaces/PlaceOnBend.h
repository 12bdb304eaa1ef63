// How the radius of a bend stays at its place.
//
// A bend has another radius at each place. As it moves, the dimension goes along with the place that it measures.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"

void CarryAlongBend(const DimensionParts& parts, const QORAnn2DGeometry& bend, LastDrawing& last);
void StoreBendPlace(const DimensionParts& parts, const QORAnn2DGeometry& bend, const QORMathPoint2D& measured);

// How much of a curve lies before a place on it, by its parameter.
double FindShare(const QORAnn2DGeometry& curve, const QORMathPoint2D& place);
