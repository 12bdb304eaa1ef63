// How a dimension knows the faces that it remembers in the next revision of their part.
//
// It remembers faces by numbers that count in one part alone: where the next revision has made its features in another
// order, they tell other faces. So a dimension also remembers what the faces are called.
#pragma once

#include <optional>

#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"

// Once everything else is stored.
void StoreFaceNames(const DimensionParts& parts);
// Before each build reads anything, whatever asks for it: where an element lies in another part by now, its faces are
// remembered by their numbers there, and where its part has other axes, what lies beside it counts from these. When the
// dimension is lost there, it goes on remembering them as they were: that part may come back.
class FollowedFaces {
 public:
  explicit FollowedFaces(QORDrwDimDimensionMdl& model);
  FollowedFaces(const FollowedFaces&) = delete;
  ~FollowedFaces();

 private:
  void Follow(const DimensionParts& parts);

  QORDrwDimDimensionMdl& model_;
  std::optional<KnownElements> known_;  // this and the next one when it lies in another part
  std::optional<KeptRecords> records_;
};
// Those of the last drawing, in the present part. None: it lies in no part.
std::optional<PlacesInShape> FindLastPlaces(const DimensionParts& parts);
