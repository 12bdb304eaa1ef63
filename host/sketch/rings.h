// Closed outlines: curves that are joined end to end. For the sources of this folder alone.
#pragma once

#include <utility>
#include <vector>

#include "host/sketch/plan.h"

class QORRings {
 public:
  explicit QORRings(const QORPlan& plan);

  // Whether one of them now crosses or touches itself where it didn't as drawn, or lies inside out.
  bool HaveCrossed() const;

 private:
  struct Shape {
    int curve;
    QORMathPoint2D start, end, centre;
    double radius;  // 0: a line
    QORMathBox2D box;
  };
  struct Edge {
    int curve;
    bool isReversed;
  };
  using Ring = std::vector<Edge>;        // one way round
  using Crossing = std::pair<int, int>;  // two curves
  using Places = QORMathPoint2D (QORPlan::*)(int) const;

  Shape GetShape(int curve, Places getPlace) const;
  double GetArea(const Ring& ring, Places getPlace) const;
  std::vector<Crossing> ListCrossings(const Ring& ring, Places getPlace) const;
  bool Meet(const Shape& first, const Shape& second) const;  // anywhere but where they are joined
  bool IsJoint(const Shape& first, const Shape& second, const QORMathPoint2D& place) const;
  static bool IsOn(const Shape& shape, const QORMathPoint2D& place);
  static bool Touches(const Shape& shape, const QORMathPoint2D& place);
  // Of the whole circle and the whole line or circle of the other one.
  static std::vector<QORMathPoint2D> ListMeetings(const Shape& circle, const Shape& other);

  const QORPlan& plan_;
  std::vector<Ring> rings_;
};
