// How a dimension is drawn again on the side where it was: its line beside what it measures, and a distance at the
// sides of what is round there.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredEnds.h"
#include "library/QORAnnDimension.m/LocalInterfaces/Redrawing.h"

class FormerSides {
 public:
  FormerSides(Redrawing& drawing, const MeasuredSides& before);  // of a distance
  FormerSides(const FormerSides&) = delete;

  bool Draw() { return DrawThere() || DrawOnOthers(); }  // false: the distance is lost
  void Remember() const;

 private:
  bool DrawThere();  // false: it isn't there, and its elements are measured as before
  bool DrawOnOthers();
  bool DrawFrom(const LastDrawing& from, QORDrwDimBuildOrigin origin);
  // Each of these draws it once more where it has to. False: it can't be drawn there.
  bool ReturnToDirection(LastDrawing& from);
  bool ReturnToElements(const LastDrawing& from);
  bool ReturnBesideElements(LastDrawing& from);
  bool MayHaveChanged() const { return drawing_.since.hasMoved || drawing_.IsUpdate(); }

  Redrawing& drawing_;
  const DimensionParts& parts_;
  const MeasuredSides before_;
  std::optional<MeasuredEnds> ends_;  // of a distance, as it is drawn
};
