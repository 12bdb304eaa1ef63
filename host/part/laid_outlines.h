// An outline laid over another one: how likely its sides are those of that. For the sources of this folder alone.
#pragma once

#include <cstddef>
#include <vector>

#include "host/part/drawn_pad.h"
#include "host/part/row.h"

namespace part {

class LaidOutlines {
 public:
  // Stretched to the size of the other one; or as it lies, where more sides are where they were then.
  static LaidOutlines Lay(const Corners& corners, const Corners& others);

  // How much speaks for it that a side is that one there: more than this where it is in its place, and as much as can
  // where it stands exactly as it did. 0: it is none.
  static constexpr double inPlace = 2, unmoved = 2 + inPlace;
  double Rate(std::size_t side, std::size_t there) const;
  // It would have gone to another place of its row. When the next code of a key leaves another notch out, there are as
  // many as before, but each of those between has become its neighbour.
  bool IsElsewhereInRow(std::size_t side, std::size_t there) const;

 private:
  struct Outline {
    explicit Outline(Corners corners);
    std::size_t Count() const { return places.size(); }
    const QORMathPoint& From(std::size_t side) const { return corners[side * pointsOfSide]; }
    const QORMathPoint& To(std::size_t side) const { return From((side + 1) % Count()); }
    QORMathVector GetSide(std::size_t side) const { return To(side) - From(side); }
    QORMathVector GetBeside(std::size_t side, int by) const { return GetSide((side + Count() + by) % Count()); }
    // Between two levels, as that of a notch.
    bool IsFlank(std::size_t side) const;
    // Of a stair: 2 for a tread or riser within the flight, as its next neighbours but one are like it. The first and
    // the last one have 1, and go with the landings that they lead to. 0: it is none, as a scallop at the end of a row.
    int CountStepsBeside(std::size_t side) const;
    QORMathVector GetLandingBeside(std::size_t side) const;  // to which the first or the last step leads
    bool HasSide(const QORMathVector& way) const;

    Corners corners;
    std::vector<PlaceInRow> places;
  };
  using Test = bool (LaidOutlines::*)(std::size_t, std::size_t) const;

  LaidOutlines(const Corners& corners, const Corners& others) : own_(corners), other_(others) {}
  bool HasMovedWithRows() const;
  bool HaveSameRow() const;
  std::size_t CountWhere(Test isThere) const;  // sides for which it holds with any side there
  bool HoldsHereOrBeside(Test test, std::size_t side, std::size_t there) const;
  bool HasMoved(std::size_t side, std::size_t there) const;
  bool HasMovedInRow(std::size_t side, std::size_t there) const;
  bool IsLevel(std::size_t side, std::size_t there) const;
  bool IsOnItsLine(std::size_t side, std::size_t there) const;
  bool StandsAsBefore(std::size_t side, std::size_t there) const;
  bool MayBe(std::size_t side, std::size_t there) const;

  Outline own_, other_;
  bool hasSameRow_ = false;    // of equal notches at the same pitch, of which any may be left out
  bool isRowInPlace_ = false;  // and most of them are where they were
};

// The faces of the other one, which runs as this does, side by side. Nowhere: that may as well be another one in a row.
std::vector<int> ListKept(const DrawnPad& own, const DrawnPad& other);

// Whether another side, of this or another outline, lies on the straight line of the first one, and runs as that.
bool IsOnLine(const Corners& corners, std::size_t side, const Corners& others, std::size_t other);

}  // namespace part
