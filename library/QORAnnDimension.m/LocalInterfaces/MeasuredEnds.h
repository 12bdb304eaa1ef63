// Where a distance ends on its two elements, as the view shows them: what it remembers of that, and how it finds the
// same side again.
#pragma once

#include "host/modeler/topology.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"

class MeasuredEnds {
 public:
  // Of what was just computed, as these planes show it. Before: as the last one was described. Both have to stay.
  MeasuredEnds(const DimensionParts& parts, QORAnnDescription& description, const SeenPlanes& planes,
               const MeasuredSides& before);

  // What the dimension has to remember now. While something turns its sides are seen aslant: what is known stays.
  MeasuredSides Describe(bool hasMoved) const;

  // Exchanges the sides that are no longer the same ones. True: it has to be computed again.
  //
  // When the part, a component of it or the view has turned, the way from the middle of an element leads to its side.
  bool ReturnToSides() const;
  // When the part itself has changed, left is right if it has turned and the dimension is read from its other end
  // since. What was only moved past the other element, like an eccentric bore, is measured on the same side as before.
  bool ReturnToOrder(const StoredPoints& old);

  // A pin that is set upright shows a circle in place of its sides, and an arc that ended at its side may end
  // elsewhere: the dimension stays at that side. True: it has to be computed again.
  bool ReturnToRims() const;

  // The elements show, but no longer what was measured between them.
  bool IsAnotherDistance(bool isUpdate) const;

  // The direction in which it is measured although another element has become straight. None: that is the right one.
  std::optional<QORMathVector2D> FindDirection() const;

 private:
  struct End : MeasuredElement {
    using MeasuredElement::MeasuredElement;
    bool IsOnSide() const { return isOnCurve || isOnOutline; }
    QORMathVector2D GetWay() const { return foot - middle; }

    QORMathPoint2D foot, middle;          // of a curve or round face
    std::optional<QORMathVector2D> line;  // its direction, when it is straight
    bool isOnCurve = false, isOnOutline = false;
  };
  void FindMiddle(End& end);
  // Two circles about one centre have no other distance than the gap between them. It was one across that centre, or
  // from shoulder to shoulder, which shows from the side only.
  bool ShowOnlyGap() const;
  // It was square to a line, and runs along that in a given direction, such as a row has from its first dimension. Or
  // it is square to no line in its row, since its component has turned alone.
  bool HaveLeftRow() const;
  bool IsRowOutOfSight() const;  // the view looks along it: whatever shows there is another distance
  // Other features have left only an end of the arc there, or have given back the rest of its circle. Or an outline
  // shows as a circle, and nothing tells which side of that it was.
  bool HasLostSide(int end, bool isUpdate) const;
  // A line has become a curve that was seen edge-on. Or it shows as a point or a circle, and the distance runs another
  // way: square to the other element, or straight to its centre.
  bool HasLostLine(int end) const;
  // Another edge shows on the same line in place of one that is gone, and the distance needs more than that line. Where
  // it runs another way than before, the other one lies elsewhere in its face. Or it is the line of the other face,
  // which is seen edge-on by now.
  bool NeedsLostEdge(int end) const;
  // In the part, as long as nothing new is stored. None: nobody has seen it there.
  std::optional<QORMathVector> FindFormerWay() const;
  bool RunsAsBefore() const;
  int FindSquareLines() const;            // as MeasuredSides has them
  std::uint32_t FindWall(int end) const;  // the face that is seen edge-on there. 0: there is none
  void KeepWay(End& end);
  std::optional<CurveOrder> FindOrder() const;
  int FindFacing(int end) const;
  // The view shows these alike from behind, so that no order tells whether two have turned round.
  bool IsBetweenSides(int end) const { return ends_[end].isOnOutline && ends_[1 - end].IsOnSide(); }
  bool AreAcrossOneFace() const;
  std::optional<bool> IsAtEnd(int end) const;
  bool IsAlong(const QORMathVector2D& way) const;
  bool ReturnToCurves(const StoredPoints& old) const;
  QORMathVector2D FindWay(int end) const;  // from the middle to the side that is asked for
  bool ReturnToSide(int end) const;
  void GoToOtherSide(int end) const;
  QORFace_var FindLandmark(int end, std::uint32_t face = 0) const;  // 0: the best one
  // From the middle to the side that was measured, as the landmark has taken it along.
  QORMathVector CarryWay(int end) const;
  bool HasTurnedRound(int end) const;

  const DimensionParts& parts_;
  const SeenPlanes& planes_;
  const MeasuredSides& before_;
  QORMathVector2D along_;
  End ends_[2];
  MeasuredLine line_;  // from which a curve is measured
};
