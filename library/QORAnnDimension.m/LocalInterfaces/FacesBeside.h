// The faces of a part at what a dimension hangs on, and how it knows by them which way a line ran.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "host/modeler/topology.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

// The face itself, those that meet in an edge, or the ones that a section cuts there.
struct FacesBeside {
  FacesBeside(const QORBaseUnknown_var& connector, const QORAnnConfiguration& configuration);
  FacesBeside(const DimensionParts& parts, int element);  // that it measures, from 1

  MeasuredLine FindLine(const QORMathVector2D& way) const;  // that shows so
  MeasuredLine Remember(const QORMathVector& way) const;
  // Of the round face that the kernel merely begins there: out from its axis, and along that. Zero: it begins none.
  MeasuredLine FindStart(const QORMathPoint& place) const;
  // Where the line runs now: one of these faces has taken it along, the one that brings it closest to what is there. Of
  // several that do, the one that has turned: a pocket takes its edges along, and not the plate that it turns in.
  QORMathVector CarryLine(const MeasuredLine& before, const MeasuredLine& now) const;
  std::optional<QORMathVector> CarryWithPart(const MeasuredLine& before) const;  // had none of its features moved
  // False: one of these faces has turned the line round, and the other one hasn't.
  bool AgreeOn(const MeasuredLine& before, const MeasuredLine& now) const;
  bool WereMirrored(const MeasuredLine& before) const;
  // An edge always has the same one of its two plane faces on its left. 1: the first one that the line remembers, as
  // seen along the way from outside. -1: the second one. 0: they don't tell.
  int FindTurn(const MeasuredLine& line, const QORMathVector& way) const;
  // Their cosine: in space, or that in the view when another edge shows in the place of one. 0: it can't be told.
  //
  // Along a wall that is seen edge-on an edge may lead into the picture, and lean to the other side of the line of
  // sight by now. It shows the other way round then, but the wall runs as before.
  double Compare(const QORMathVector& way, const QORMathVector& other, bool isAlongWall = false) const;
  static bool IsToldInSpace(const QORMathVector& way, const QORMathVector& other);  // they are nearly parallel there

  std::vector<QORFace_var> faces;
  QOREdge_var edge;   // null: it is a face
  QORMathPlane view;  // in their axes
};

// What has turned about its own axis shows the same as before, and a way on it can be where it stayed in space, or
// where it was taken to: it stayed, then.
const QORMathVector& ChooseWay(const QORMathVector& stayed, const QORMathVector& taken, const QORMathVector& now);

std::uint32_t GetNumber(const QORFace_var& face);  // of its name, to be stored in its place
