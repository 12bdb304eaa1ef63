// How a dimension returns to the places where it ended, once the view shows the shape of its part from there again
// (PlacesInShape).
#pragma once

#include "library/QORAnnDimension.m/LocalInterfaces/Redrawing.h"

// Those where it ended then. None: the view doesn't show them from there.
std::optional<PlacesInShape> FindPlaces(const DimensionParts& parts, const SeenPlanes& now,
                                        PlacesInShape::Drawing drawing);

class FormerPlaces {
 public:
  // Chosen anew: another angle of its lines, or another place on a bend. Then it has none to return to.
  FormerPlaces(const Redrawing& drawing, bool isChosenAnew);

  bool AreShown() const { return places_.has_value(); }
  QORMathPoint2D Show(int end) const;
  // Has its elements measured there. False: nothing leads there, and they are measured as before.
  bool ReturnTo(Redrawing& drawing) const;
  bool HaveLostValue(const Redrawing& drawing) const;  // in one part, it is the same between them
  // For the time when the view shows them again. False: there are none to wait for.
  bool Remember(const Redrawing& drawing) const;

 private:
  bool HavePassed() const;  // each other, since then
  bool AreEndsOf(const Redrawing& drawing) const;

  const DimensionParts& parts_;
  const SeenPlanes& planes_;
  const bool isChosenAnew_;
  std::optional<PlacesInShape> places_;
};

// ---- Of a length between two holes or notches of a ring or rim, which has two pieces between them

// Only the way round tells which piece it is. That turns when the part becomes its mirror image in place, where nothing
// else shows it than the other piece, which is as long as this one was.
void FollowMirroredRing(Redrawing& drawing);
// On the rim of a part, it can't go over to the other piece.
bool HasLostRim(const Redrawing& drawing);

// ---- Of a length on one piece of an edge or face

// What it ended at is gone, and something else parts the line where it was measured: it may be on either side of that.
bool HasLostPiece(const Redrawing& drawing);
