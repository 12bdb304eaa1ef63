// The faces of a part at what a dimension hangs on, and how it knows them again.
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

  std::vector<Landmark> ListPlanes() const;
  MeasuredLine FindLine(const QORMathVector2D& way) const;  // that shows so

  std::vector<QORFace_var> faces;
  QOREdge_var edge;   // null: it is a face
  QORMathPlane view;  // in their axes
};

// As the shortest turn from one direction to another takes it along. None: each way round is as short.
std::optional<QORMathVector> TakeAlong(const QORMathVector& vector, const QORMathVector& from, const QORMathVector& to);

// The cosine between a line and where it ran before: it turns with the face beside it that has turned. 0: nothing
// tells.
double GetLikeness(const MeasuredLine& before, const MeasuredLine& now, const QORMathDirection& sight);

// An edge or corner has the names of the faces that meet there.
std::vector<std::string> GetFaceNames(const QORCell_var& cell);
std::uint32_t GetNumber(const std::string& name);  // to be stored in its place
