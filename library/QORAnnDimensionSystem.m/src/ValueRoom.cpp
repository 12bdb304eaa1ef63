/*
 * Works out how far apart dimension lines must stand so that their values don't cover each other.
 * Building a room measures how far the value box of one member reaches to either side of its line,
 * and keeps that box with its direction. GetDistanceTo takes the larger of the two reaches that
 * face each other, rounds it up to whole steps, and goes further if the boxes would still overlap
 * there. A room without a value, or with one away from its line, keeps no box.
 */
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/ValueRoom.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"

namespace {

constexpr double Tolerance = GetDrwTolerance(DrwLength);

struct Range {
  double start = 0, end = 0;
  // The ends are left out, so boxes that only touch don't overlap, and the default range from 0 to
  // 0 has nothing.
  bool Has(double value) const { return value > start + Tolerance && value < end - Tolerance; }
};

// How far the second box may be moved in that direction to cover part of the first one.
Range FindOverlap(const std::vector<QORMathPoint2D>& box, const std::vector<QORMathPoint2D>& moved,
                  const QORMathVector2D& direction) {
  if (box.empty() || moved.empty()) return {};
  const auto reach = [](const std::vector<QORMathPoint2D>& corners, const QORMathVector2D& axis) {
    Range reached{HUGE_VAL, -HUGE_VAL};
    for (const QORMathPoint2D& corner : corners) {
      const double place = (corner - QORMathPoint2D()) * axis;
      reached = {std::min(reached.start, place), std::max(reached.end, place)};
    }
    return reached;
  };
  Range overlap{-HUGE_VAL, HUGE_VAL};
  // Two rectangles are apart as soon as one of their side directions shows a gap, so the ranges of
  // all four are intersected. Corners 1 and 2 are the neighbours of corner 0.
  for (const auto* sides : {&box, &moved})
    for (const int next : {1, 2}) {
      const QORMathVector2D axis = Unit((*sides)[next] - (*sides)[0]);
      const Range still = reach(box, axis), moving = reach(moved, axis);
      const Range along{still.start - moving.end, still.end - moving.start};
      const double slope = direction * axis;
      if (std::abs(slope) > GetDrwTolerance(DrwNumeric)) {
        // A reach of 0 to 10 against a moving one of 12 to 16 gives -16 to -2. With slope -0.5
        // that becomes 32 and 4, hence the sorting.
        const auto [start, end] = std::minmax({along.start / slope, along.end / slope});
        overlap = {std::max(overlap.start, start), std::min(overlap.end, end)};
      } else if (!along.Has(0)) {
        // Moving doesn't change the gap on this axis, so no distance makes the boxes meet.
        return {};
      }
    }
  return overlap;
}

}  // namespace

ValueRoom::ValueRoom(const QORIDrwDimDimension_var& member, const QORMathVector2D& outwards) {
  const MemberGeometry geometry(member);
  std::vector<QORMathPoint2D> box = GetValueBox(member);
  if (box.empty()) return;
  const bool isAngle = IsAngle(member);
  const QORMathPoint2D& start = isAngle ? geometry.centre : geometry.ends[0];
  const double lineHeight = isAngle ? geometry.ends[0].DistanceTo(start) : 0.0;
  const QORMathVector2D away = isAngle                          ? Unit(box[0] + 0.5 * (box[3] - box[0]) - start)
                               : geometry.normal * outwards < 0 ? -geometry.normal
                                                                : geometry.normal;
  double low = HUGE_VAL, high = -HUGE_VAL;
  // An arc comes nearer to the middle of a side than to its corners.
  for (const QORMathPoint2D& corner : box)
    for (const QORMathPoint2D& other : box) {
      const QORMathVector2D place = corner + 0.5 * (other - corner) - start;
      // For an angle this is the distance from the arc: with radius 50, places 47 to 55 from the
      // centre give a low of -3 and a high of 5, so 3 inwards and 5 outwards.
      const double height = (isAngle ? place.Norm() : place * away) - lineHeight;
      low = std::min(low, height);
      high = std::max(high, height);
    }
  const double beside = 5.0 * GetInverseViewScale(member);
  if (low > beside || high < -beside) return;
  box_ = std::move(box);
  away_ = away;
  outwards_ = std::max(high, 0.0);
  inwards_ = std::max(-low, 0.0);
}

double ValueRoom::GetDistanceTo(const ValueRoom& next, double present, double step) const {
  const auto roundUp = [step](double distance) {
    return step * std::max(1.0, std::ceil((distance - Tolerance) / step));
  };
  const double distance = roundUp(std::max(outwards_, next.inwards_));
  const Range overlap = FindOverlap(box_, next.box_, next.away_);
  // With step 10, present 20 and reaches of 12 and 4, the distance is 20, a move of 0. If the
  // boxes overlap from -5 to 7, it becomes 27, rounded up to 30.
  return overlap.Has(distance - present) ? roundUp(present + overlap.end) : distance;
}
