// A part of a sketch as plain numbers. A motion is planned on it, and written only when it is complete. For the sources
// of this folder alone.
#pragma once

#include <optional>
#include <vector>

#include "host/features/feature.h"
#include "host/sketch/measure.h"

struct QORPlan {
  // Curves that are joined share it.
  struct Point {
    QORMathPoint2D from, to;
    bool isFixed = false;
    std::vector<int> curves;

    bool IsMoved() const { return !(from == to); }
  };

  struct Curve {
    enum Kind {
      Place,   // a point
      Line,    // start, end
      Circle,  // centre; of an arc also start and end
      Form,    // centre of an ellipse; start and end of a spline. It keeps its form
      Mark     // a point that keeps its place on a curve: itself, and the points of the curve
    };
    Kind kind = Place;
    QORFeature* element = nullptr;  // to be written; null when it is fixed or none
    std::vector<int> points = {};
    double radius = 0, newRadius = 0;  // of a circle
    double turned = 0;                 // radians
    std::vector<int> values = {};
    int carrier = -1;  // of a mark: its curve
  };

  struct Value {
    enum Kind { Distance, Angle, Radius };
    QORFeature* constraint = nullptr;
    Kind kind = Distance;
    int curves[2] = {-1, -1};  // a radius has one
    std::optional<QORMathDirection2D> direction;
    // Of a distance signed, of an angle the radians from the first line to the second one.
    double wanted = 0;
    // Where two points lie on each other, the way from the first to the second.
    QORMathDirection2D way;
  };

  std::vector<Point> points;
  std::vector<Curve> curves;
  std::vector<Value> values;
  bool isDrivable = true;  // false: one of its constraints can't be given its value by any motion

  // All of these speak of the planned places.
  const QORMathPoint2D& PlaceOf(const Curve& curve) const { return points[curve.points.front()].to; }
  QORMathVector2D SpanOf(const Curve& line) const { return points[line.points[1]].to - PlaceOf(line); }
  bool IsBetweenLines(const Value& value) const {
    return value.kind != Value::Radius && curves[value.curves[0]].kind == Curve::Line &&
           curves[value.curves[1]].kind == Curve::Line;
  }
  bool IsBetweenPoints(const Value& value) const {
    return value.kind == Value::Distance && !value.direction && curves[value.curves[0]].kind != Curve::Line &&
           curves[value.curves[1]].kind != Curve::Line;
  }
  // What it measures less what it should, in millimetres or radians. Not a number: it can't be measured.
  double GetMiss(const Value& value) const;
  std::optional<QORGap> FindGap(const Value& value) const;
  bool Holds(const Value& value) const;
  bool IsLevelOrUpright(const Curve& line) const;
  // Two curves that share this end, one or both of them arcs.
  bool AreTangent(int first, int second, int end) const;
};

// Turns, scales and shifts so that two points come to their new places. Two equal points can only be shifted.
QORMathTransformation2D QORMoveBoth(const QORMathPoint2D& first, const QORMathPoint2D& second,
                                    const QORMathPoint2D& newFirst, const QORMathPoint2D& newSecond);

// ---- The steps of a solution, in their order

// Reads what hangs together with the constraint: all that may have to move with it, up to what is fixed. The number
// given is taken for the stored value of that constraint. Its value is the first one of the plan.
QORPlan QORReadPlan(const QORBaseUnknown_var& constraint, std::optional<double> value);

enum class QORPlanned {
  Done,
  Held,        // that element can't move in this way
  Impossible,  // a line would vanish or turn back
  Uncertain    // as it is it can't; perhaps it can when others follow in other ways
};
// Gives the value by moving the second or the first of its elements (1 or 0) as it is, with all that has to go along.
// Unless it is done the plan stays as it was, and against is the value in its way, if there is one.
QORPlanned QORShiftPlan(QORPlan& plan, int value, int moved, int& against);

// Gives the values at once, by equations, and moves as few points as it can. Unless they are solved against is a value
// in their way, if there is one.
enum class QOROutcome {
  Solved,
  Held,       // nothing that may move has an influence on the values
  OutOfReach  // they can move, but not so far
};
struct QORKeptDirections {
  enum Lines { All, Level, None } lines;  // the upright ones are among the level ones
  bool isTyped;                           // also between points whose distance has changed
};
QOROutcome QORSolvePlan(QORPlan& plan, const std::vector<int>& changed, const std::vector<int>& heldCurves,
                        QORKeptDirections directions, int& against);

// Writes all that has moved.
void QORWritePlan(const QORPlan& plan);
