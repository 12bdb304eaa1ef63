// What lines of a view and lines of the model have in common.
#pragma once

#include <algorithm>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"

// Cuts a segment back to what lies between two places of its line. It keeps its sense, and an end that a place misses
// by no more than the length tolerance. False, and nothing changes, when a place lies farther out.
template <class Point>
bool AnnCutSegment(Point& start, Point& end, Point first, Point second) {
  if ((second - first) * (end - start) <= 0) std::swap(first, second);
  Point ends[] = {start, end};
  const Point places[] = {first, second};
  for (int i = 0; i < 2; ++i) {
    const bool isInside = (start - places[i]) * (end - places[i]) <= 0;
    if (isInside)
      ends[i] = places[i];
    else if (std::min(places[i].DistanceTo(start), places[i].DistanceTo(end)) > GetAnnTolerance(AnnLength))
      return false;
  }
  start = ends[0];
  end = ends[1];
  return true;
}
