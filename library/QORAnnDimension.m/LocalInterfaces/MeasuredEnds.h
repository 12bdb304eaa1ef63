// Where a distance ends on its two elements.
//
// Something round has a near side, towards the middle of the other element, and a far one: a distance stays on the near
// one, or on the far one, however the two go round each other. Only where one moves through the other does each end
// stay where it is, so that near and far change their names.
//
// Round is a circle, and what has two sides as that has: the outlines of a round face, and the pieces of a ring that is
// cut. One has moved through the other when each sees that on its opposite side, and has not turned itself since the
// last computation. Over two that lay apart, or between them, a distance is so again as soon as they lie apart again.
// A pin or corner that turns in the plane of the view can't go round the outlines of another component: it passes them.
//
// Lines, corners and ends have no sides: ReturnToEnds finds them again. Where the view no longer shows the side, or
// shows another distance than the one that was measured, the dimension has to be marked (LostDistance.cpp).
#pragma once

#include <array>

#include "host/modeler/topology.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"

class MeasuredEnds {
 public:
  // Of what was just computed, as these planes show it. Seen, before: when the last one was described. All but
  // the description have to outlive this.
  MeasuredEnds(const DimensionParts& parts, QORAnnDescription& description, const SeenPlanes& planes,
               const std::optional<SeenPlanes>& seen, const MeasuredSides& before);

  MeasuredSides Describe() const;  // what the dimension has to remember now

  // True: it came to another side, and has to be computed again.
  bool ReturnToSides() const;

  // The elements show, but no longer what was measured between them.
  bool IsAnotherDistance() const;

  // Square to the second element as before, where the first one has become a line, too, or has turned away from a
  // chain. Between circles about one centre, from which no way leads to the other, and between edges that are seen on
  // end by now, as it ran. None: it runs as it should.
  std::optional<QORMathVector2D> FindDirection(const StoredPoints& last) const;

 private:
  static constexpr int bothLines = 3;  // that it is square to

  struct Place {
    QORAnnAssociativity record;
    QORMathPoint2D point;
  };
  struct End : MeasuredElement {
    using MeasuredElement::MeasuredElement;
    bool IsRound() const { return !sides.empty(); }

    QORMathPoint2D foot, middle;          // of what is round
    std::optional<QORMathVector2D> line;  // its direction, when it is straight
    std::vector<Place> sides;             // on offer: the near one and the far one, or none
  };
  void ListOutlines(End& end) const;
  void ListPieces(End& end) const;
  bool IsOnCurve(int end) const;  // at a side of that
  // A middle or a corner.
  bool IsPoint(int end) const { return !ends_[end].IsRound() && !ends_[end].line; }
  void ListSides(int end);
  // From the first element to the second. Where a step between two diameters is gone, and nothing leads from the one to
  // the other, as before.
  QORMathVector2D FindWay() const;
  void SortSides();
  bool LieApart() const;                                  // both are round, and a gap is between them
  MeasuredSides::Side GetSide(int end) const;             // that is measured
  bool AreSidesAbreast(int end) const;                    // neither is nearer to the other element
  std::array<MeasuredSides::Side, 2> CarrySides() const;  // on which each should be measured now
  bool HavePassed() const;
  bool TurnsBeforeBar(int end) const;  // as the pin of a crank does
  bool WereTurnedOver() const;         // since the distance was made, not only in the plane of the view
  // Then neither outline is nearer to the other element, and ReturnToOutline has told which one it is.
  bool RunsAlongOutline(const End& end) const;
  int FindBulge(int end) const;              // as MeasuredSides has it
  FacesBeside FindLandmarks(int end) const;  // faces that take the way along as the element turns
  QORMathVector2D CarryWay(int end) const;   // where it would lead now. Zero: it isn't known

  // A gap is measured square to the first of its two curves. From where none is left, the expert answers with the way
  // to the nearest end of the second one. Where it ended at an arc, a straight edge is another side of the part.
  bool HasLostGap() const;
  // Two circles about one centre have no other distance than the gap between them. It was one across that centre, or
  // from shoulder to shoulder, which shows from the side only.
  bool ShowOnlyGap() const;
  // It was square to a line, and runs along that in a given direction, such as a row (a system of dimensions) has from
  // its first one. Or it is square to no line in its row, since its component has turned alone.
  bool HaveLeftRow() const;
  // Its ends lie otherwise to its row, which ran as the elements of the first one did. These are lost, and can't tell
  // how it runs by now.
  bool HasLostLeader() const;
  // The view looks along it. Of a row, whatever shows there is another distance, unless it is as long: the elements
  // have turned, and the view has followed them. A free one would say 0, which it may only when they have come to lie
  // in line.
  bool IsOutOfSight() const;
  // The wall that was seen edge-on there, such as that of a keyway which has gone round its shaft.
  bool LooksAtReader(int end) const;
  // Other features have left only an end of the arc there, or have given back the rest of its circle. Or an outline
  // shows as a circle, and nothing tells which side of that it was.
  bool HasLostSide(int end) const;
  // A line has become a curve that was seen edge-on. Or it shows as a point or a circle, and the distance runs another
  // way: square to the other element, or straight to its centre.
  bool HasLostLine(int end) const;
  // The distance ran straight from an edge that was seen on end. That shows as a line by now, which has it run another
  // way.
  bool HasLostPoint(int end) const;
  // A curve that was seen edge-on only seemed to end there, as the rim of a shaft does at its outline. The view leans
  // by now, and shows that it goes on.
  bool HasLostEnd(int end) const;
  // Where a curve runs along the distance or square to it, that place only has a number. The mirror image of a part
  // gives that to another one, and so does a curve that gets or loses such a place. An end has it once there is none.
  bool HasLostTangency(int end) const;
  // A closed curve is measured where the kernel begins a round face. That is no place of the part: the mirror image has
  // it anywhere else, and so may a new drawing of the feature.
  bool HasLostStart(int end) const;
  // Another edge shows on the same line in place of one that is gone, and the distance needs more than that line. Where
  // it runs another way than before, the other one lies elsewhere in its face. Or it is the line of the other face,
  // which is seen edge-on by now.
  bool NeedsLostEdge(int end) const;
  // In the part of that end, as long as nothing new is stored. None: nobody has seen it there.
  std::optional<QORMathVector> FindFormerWay(int end = 0) const;
  bool RunsAsBefore() const;
  // An edge that it was square to, and no line is left at the other end. Not an axis: that has its distance from centre
  // to centre then.
  bool IsSeenOnEnd(int end) const;
  bool IsMeasuredAsItLies() const;  // and not along a direction that it was given
  bool ShareCentre() const;         // circles from which no way leads to the other
  // Others stand in line with it, and may measure anything: one feature that turns alone doesn't turn them.
  bool KeepsChain(const QORMathVector2D& direction, const StoredPoints& last) const;
  int FindSquareLines() const;            // as MeasuredSides has them
  std::uint32_t FindWall(int end) const;  // the face that is seen edge-on there. 0: there is none
  std::optional<bool> IsAtEnd(int end) const;
  bool StaysAtEnd(int end) const;
  struct Course {
    QORMathDirection2D tangent;
    QORMathVector2D bend;
  };
  std::optional<Course> FindCourse(int end) const;  // of a curve, where it is measured
  bool IsAtTangency(int end) const;
  MeasuredLine FindStart(int end) const;  // as FacesBeside has it. Zero: it is measured elsewhere
  // Where a curve runs along the distance or square to it.
  std::optional<QORMathDirection2D> FindBellyWay(int end) const;  // along the distance. None: it says 0
  std::vector<Place> ListTangencies(int end) const;
  MeasuredSides::Belly FindBelly(int end) const;
  // The one before, on a curve that may have been drawn anew from its other end.
  MeasuredSides::Belly CarryBelly(int end) const;
  std::optional<bool> RunsBack(int end) const;  // since then. None: its ends don't tell
  bool ReturnToTangency(int end) const;         // as ReturnToSides

  const DimensionParts& parts_;
  const SeenPlanes& planes_;
  const std::optional<SeenPlanes>& seen_;
  const MeasuredSides& before_;
  QORMathVector2D along_;
  QORMathDirection2D way_;   // the same, from the first element to the second
  bool areAbreast_ = false;  // their middles are, so that it leads either way
  End ends_[2];
};
