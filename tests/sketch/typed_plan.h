// A plan that tells whether it takes a typed value, and plain arithmetic to compare it with.
#pragma once

#include <cmath>

#include "tests/sketch/plan_scene.h"

struct Plan : PlanScene {
  static bool Type(const QORICst_var& constraint, double value) {
    constraint->SetValue(value);
    return std::abs(Get(constraint) - value) < 1e-8;
  }
};

// Where two bars meet that hang on these points, to the left of the way from the first to the second.
inline QORMathPoint2D Meet(const QORMathPoint2D& first, double length, const QORMathPoint2D& second,
                           double otherLength) {
  const QORMathVector2D way = second - first;
  const double along = (way.SquareNorm() + length * length - otherLength * otherLength) / (2 * way.SquareNorm());
  const double across = std::sqrt(length * length / way.SquareNorm() - along * along);
  return first + along * way + across * QORMathVector2D(-way.y, way.x);
}
