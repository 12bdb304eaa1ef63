// How an angle is drawn again between the arms that it had: lines have four of them, and any two tell two angles.
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredAngle.h"
#include "library/QORAnnDimension.m/LocalInterfaces/Redrawing.h"

class FormerArms {
 public:
  // Has its elements measured on the outlines of round faces that they were on.
  explicit FormerArms(Redrawing& drawing);

  bool AreKnown() const { return arms_.has_value(); }  // and no other angle of its lines was chosen since
  bool Draw();                                         // false: one of them is lost
  bool HaveChangedOrder() const;                       // the arc runs from the other one by now
  void Remember() const;
  void RememberBeforeTurn() const;  // for the time when the view shows them from there again
  static void RememberFirst(const DimensionParts& parts, QORAnnDescription& description);

 private:
  // Where a direction on the component of that arm would point now, had this one not moved. None: it hasn't moved
  // alone.
  std::optional<QORMathVector> Leave(int arm, const QORMathVector& way) const;
  MeasuredAngle::Moves FindMoves() const;
  bool DrawSector(int sector);
  int FindSector();  // where nothing but the drawing tells

  Redrawing& drawing_;
  const DimensionParts& parts_;
  const int drawnSector_;  // last time
  bool isOtherChosen_ = false;
  std::optional<MeasuredArms> arms_, armsBeforeTurn_;
  std::optional<PlacesInShape> seen_;  // the arms are those from before the turn: they are seen from there again
  MeasuredLine outlines_[2];
};
