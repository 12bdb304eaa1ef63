// How a profile that was turned about an axis looks from there. For the sources of this folder alone.
#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

#include "host/math/math2d.h"
#include "host/part/row.h"

namespace part {

constexpr double near = 1e-6;

// Which way it looks: away from the axis or towards it, and to which of its ends.
struct Side {
  // A ring that slants ends at a corner.
  bool IsEnd() const { return std::min(fromLow, fromHigh) < near && (out == 0 || ReachesAxis()); }
  bool HasStayed(const Side& other) const {
    return std::abs(fromLow - other.fromLow) < near || std::abs(fromHigh - other.fromHigh) < near;
  }
  // Whether it starts or ends as far from an end of the part, whatever radius it has, or a flat face at the same
  // radius.
  bool StartsAlike(const Side& other) const { return HasCorner(other, &Side::start); }
  bool EndsAlike(const Side& other) const { return HasCorner(other, &Side::end); }
  bool HasCorner(const Side& other, QORMathPoint2D Side::*corner) const {
    if (out == 0 && along != 0) return std::abs((this->*corner).x - (other.*corner).x) < near;
    const auto getWay = [corner](const Side& side) { return (side.*corner).y - (side.start.y + side.end.y) / 2; };
    const double way = getWay(*this), there = getWay(other);
    return std::abs(fromLow + way - other.fromLow - there) < near ||
           std::abs(fromHigh - way - other.fromHigh + there) < near;
  }
  // As far from an end of the part, and in the same size.
  bool IsUnchanged(const Side& other) const {
    return HasStayed(other) && std::abs(start.x - other.start.x) < near && std::abs(end.x - other.end.x) < near &&
           std::abs(end.y - start.y - (other.end.y - other.start.y)) < near && bulge == other.bulge;
  }
  bool LiesAt(const Side& other) const {
    return LooksLike(other) && start.DistanceTo(other.start) < near && end.DistanceTo(other.end) < near;
  }
  bool LooksLike(const Side& other) const { return out == other.out && along == other.along && bulge == other.bulge; }
  // The wall between two steps looks the other way once the lower one has become the higher, as where the hub of a
  // wheel gets narrower than its tyre.
  bool HasTurnedRound(const Side& other) const {
    return IsCylinder() && other.IsCylinder() && out == -other.out && std::abs(GetRadius() - other.GetRadius()) < near;
  }
  bool IsOnAxis() const { return !IsBent() && start.x < near && end.x < near; }  // unlike that of a ball
  bool IsBent() const { return bulge != 0; }
  bool IsCylinder() const { return !IsBent() && along == 0; }
  double GetLength() const { return start.DistanceTo(end); }
  double GetRadius() const { return (start.x + end.x) / 2; }
  QORMathVector2D GetWay() const { return Unit(end - start); }
  bool ReachesAxis() const { return std::min(start.x, end.x) < near; }
  // In another size. A roof gets steeper or flatter, a flat face may be bent the other way, and the end of a part at
  // its axis may become hollow.
  bool MayBecome(const Side& other) const {
    const bool areEnds = ReachesAxis() && other.ReachesAxis();
    return out == other.out || (along == other.along && (slope == other.slope || areEnds));
  }

  int number;  // among the sides of the profile, from 0
  QORMathPoint2D start, end;
  int bulge = 0, out = 0, along = 0;
  int slope = 0;                     // as out, which is 0 where it is nearly flat
  double fromLow = 0, fromHigh = 0;  // how far its middle is from both ends of the part
  PlaceInRow place = {};
  std::array<QORMathPoint, pointsOfSide> corners = {};
};
using Sides = std::vector<Side>;

// Whatever plane about the axis they were drawn in, from whichever corner and which way round: from the axis on, or
// else from one end, and then outwards there. The hand is -1 for those of a part that lies the other way along its
// axis.
Sides ReadSides(const std::vector<double>& profile, int hand);

Corners ListCorners(const Sides& sides);

// Side by side, whatever sizes they have.
bool LookAlike(const Sides& own, const Sides& other);

// The sides of a groove or collar, and one piece of the step that it parts: a round one has one side, a V has two.
constexpr int interruptions[] = {2, 3, 4};

// Whether one with so many parts a step there, a cone or a flat face.
bool IsInterrupted(const Sides& sides, int i, int interruption);

}  // namespace part
