// How a pad was drawn, and how someone else would have drawn the same. For the sources of this folder alone.
#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "host/math/math3d.h"

namespace part {

using Corners = std::vector<QORMathPoint>;
constexpr std::size_t pointsOfSide = 3;  // its start, and two places on its way

// None: these are no origin with two directions.
std::optional<QORMathPlane> ReadPlane(const std::vector<double>& coordinates);
// A polygon that runs as the outline does. None: it bounds nothing.
Corners ListCorners(const std::vector<double>& profile, const QORMathPlane& plane);
QORMathPoint FindMiddle(const Corners& corners);
// Twice its area, along the normal about which it runs.
QORMathVector FindTurn(const Corners& corners);
// From a point to the one that follows it.
inline QORMathVector GetWay(const Corners& corners, std::size_t i) {
  return corners[(i + 1) % corners.size()] - corners[i];
}
// About which axis the outline turns at a corner: out of the part, or into it.
inline QORMathVector GetTurn(const Corners& corners, std::size_t i) {
  return Cross(GetWay(corners, (i + corners.size() - 1) % corners.size()), GetWay(corners, i));
}
// The side that starts there.
bool IsStraight(const Corners& corners, std::size_t start);
bool RunAlike(const QORMathVector& way, const QORMathVector& other);
// Side by side. A slope between two that run as before may rise where it fell, as in a duct that gets wider instead of
// narrower.
bool RunAlike(const Corners& corners, const Corners& others, const QORMath3x3Matrix& turn = {});

struct DrawnPad {
  int CountSides() const { return static_cast<int>(faces.size()) - 2; }
  // The way along the first side that has a length, the one out of the outline there, and the one to the other end.
  QORMath3x3Matrix GetAxes() const;

  DrawnPad BeginAt(int side) const;
  DrawnPad RunBack() const;
  DrawnPad StartAtOtherEnd() const;
  std::optional<DrawnPad> StartAtSide() const;  // a box can be drawn from each of its sides; none: it isn't one

  Corners corners;
  QORMathVector up;        // from these to the other end
  std::vector<int> faces;  // the numbers of its start, its sides and its end
};

// From the one to the other, if the sides have kept their order.
inline QORMath3x3Matrix FindTurn(const DrawnPad& from, const DrawnPad& to) {
  return to.GetAxes() * from.GetAxes().Inverse();
}

// The shortest turn from one direction to the other, from whichever end each was drawn: in the left hand of a part, a
// back rest may lean more, and a lug stand further round its post.
QORMath3x3Matrix FindLean(const QORMathVector& up, const QORMathVector& upThere);

// As its feature stores it. None: it has no plane, or its outline bounds nothing.
std::optional<DrawnPad> ReadPad(const std::vector<double>& plane, const std::vector<double>& profile, double size);
// None: its outline bounds nothing.
std::optional<DrawnPad> SweepOutline(const Corners& corners, const QORMathVector& up);
// The same from either end and either way round, a box from each of its sides too.
std::vector<DrawnPad> ListDirections(const DrawnPad& drawn);
// Those from the same end as the own one, and the same way round.
std::vector<DrawnPad> ListDirectionsAs(const DrawnPad& own, const DrawnPad& drawn);

}  // namespace part
