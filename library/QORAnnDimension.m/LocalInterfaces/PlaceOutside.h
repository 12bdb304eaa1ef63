// Lines of lengths outside of all that a view shows of a part.
//
// The place of a line counts from the end of the edge, or piece of a cut face, that it measures. But a line that was
// put outside keeps its distance from the part when its element moves it, as long as the part has the same size, or
// ends there as before, or lies elsewhere by now, as its other hand does in any size. Once that has only grown or got
// smaller on the side of the line, this only goes along with its element, and so do all lines in details, broken views
// and planes of the part itself: nothing tells there how far the part reaches. What stands outside itself, as a line
// that was drawn beside the part, takes its dimension along, too.
//
// Where the frame of a detail cuts off the element, the line stays as far from the end that is shown, or where it is.
//
// One that was put outside stays there for good, also where the part grows over it for a while. Once that has its
// former sizes again, the line is back at its place, whatever they were in between.
//
// A line that only its element leads out comes back with that. Where it comes near to lines that were put there, all of
// them on that side give way alike, and go back to their places when they can. Rows give way to nobody.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

// Where the line has to go to keep its distance. None: its element hasn't moved it, or something else has, or the part
// has changed.
std::optional<QORMathPoint2D> FindPlaceOutside(const DimensionParts& parts, const StoredPoints& old,
                                               QORAnnDescription& description);

// For that question, at the end of each computation: of a line that was put where it is now, or that has followed its
// element from the old points.
void StorePlaceOutside(const DimensionParts& parts, QORAnnDescription& description);
void KeepPlaceOutside(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description);

// While a dimension is removed: lines that had given way to it go back to their places.
class OthersReturn {
 public:
  explicit OthersReturn(const QORIDrwDimDimension_var& removed);
  OthersReturn(const OthersReturn&) = delete;
  ~OthersReturn();

 private:
  QORIView_var view_;  // null: none has given way
};
