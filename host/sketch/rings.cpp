/*
 * Tells whether moving the points of a sketch has made a closed outline meet itself anew or turn
 * inside out. The constructor walks each outline once and stores the order and direction of its
 * curves; HaveCrossed then compares the places as drawn with those of now. Both go through the
 * same code, since a member pointer picks the getter. Curves become Shapes, whose boxes rule out
 * distant pairs before Meet does the exact test. The plan is held by reference, so it must outlive
 * this object.
 */
#include "host/sketch/rings.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

namespace {

using Curve = QORPlan::Curve;

// Boxes get the same margin that Touches allows, so a pair that only just touches isn't passed
// over.
constexpr double Near = 1e-6;  // mm

}  // namespace

// Where three curves of one meet, nobody can tell which two go on.
QORRings::QORRings(const QORPlan& plan) : plan_(plan) {
  for (const std::vector<int>& curves : plan.rings) {
    std::unordered_map<int, std::vector<int>> joined;  // in each point
    for (const int curve : curves)
      for (const int end : plan.curves[curve].GetEnds()) joined[end].push_back(curve);
    // A single closed way round has as many points as curves. Two triangles that share a side have
    // 5 curves but 4 points, so they are left out.
    if (joined.size() < curves.size()) continue;
    Ring& ring = rings_.emplace_back();
    for (int next = curves[0], point = plan.curves[next].GetEnds()[0]; ring.size() < curves.size();) {
      const auto [start, end] = plan.curves[next].GetEnds();
      ring.push_back({next, start != point});
      point = start == point ? end : start;
      // The comparison serves as index, 1 if this curve is listed first and else 0, and so picks
      // the other one. This needs two curves in each point: an open chain must not get here.
      next = joined[point][joined[point][0] == next];
    }
  }
}

QORRings::Shape QORRings::GetShape(int index, Places getPlace) const {
  const Curve& curve = plan_.curves[index];
  const auto [start, end] = curve.GetEnds();
  Shape shape{index, (plan_.*getPlace)(start), (plan_.*getPlace)(end), {}, 0, {}};
  shape.box = {shape.start, shape.end};
  if (!curve.IsArc()) return shape;
  shape.centre = (plan_.*getPlace)(curve.points[0]);
  shape.radius = shape.start.DistanceTo(shape.centre);
  // Up to half a circle lies in the one about its chord.
  const QORMathVector2D chord = shape.end - shape.start;
  // Arcs run the positive way from start to end, so this turns negative past half a circle. A
  // quarter from (5, 0) to (0, 5) about the origin gives 25, and its box reaches 3.54 about (2.5,
  // 2.5).
  const bool isShort = Cross(shape.start - shape.centre, shape.end - shape.centre) >= 0;
  const QORMathPoint2D middle = isShort ? shape.start + 0.5 * chord : shape.centre;
  const double reach = isShort ? 0.5 * chord.Norm() : shape.radius;
  shape.box = {middle - QORMathVector2D(reach, reach), middle + QORMathVector2D(reach, reach)};
  return shape;
}

// Twice what is inside, negative to the right of the way round.
double QORRings::GetArea(const Ring& ring, Places getPlace) const {
  double area = 0;
  // Measuring from a point of the ring keeps rounding small when the outline lies far from the
  // origin.
  const QORMathPoint2D origin = GetShape(ring[0].curve, getPlace).start;
  for (const auto& [curve, isReversed] : ring) {
    const Shape shape = GetShape(curve, getPlace);
    const QORMathVector2D start = shape.start - origin, end = shape.end - origin;
    double part = Cross(start, end);
    if (shape.radius > 0) {
      const double turn = (shape.start - shape.centre).GetOrientedAngleTo(shape.end - shape.centre);
      // Twice the area between arc and chord. Half a circle of radius 5 has a turn of pi and a
      // sine of 0, which gives 25 pi.
      part += shape.radius * shape.radius * (turn - std::sin(turn));
    }
    area += isReversed ? -part : part;
  }
  return area;
}

bool QORRings::HaveCrossed() const {
  return std::ranges::any_of(rings_, [this](const Ring& ring) {
    const auto isNew = [this](const Crossing& now) {
      return !Meet(GetShape(now.first, &QORPlan::GetDrawn), GetShape(now.second, &QORPlan::GetDrawn));
    };
    if (std::ranges::any_of(ListCrossings(ring, &QORPlan::GetPlace), isNew)) return true;
    // What was drawn across itself, like the crossed legs of a table, has no inside.
    const bool hasTurned = (GetArea(ring, &QORPlan::GetPlace) > 0) != (GetArea(ring, &QORPlan::GetDrawn) > 0);
    return hasTurned && ListCrossings(ring, &QORPlan::GetDrawn).empty();
  });
}

std::vector<QORRings::Crossing> QORRings::ListCrossings(const Ring& ring, Places getPlace) const {
  std::vector<Shape> shapes;
  for (const Edge& edge : ring) shapes.push_back(GetShape(edge.curve, getPlace));
  std::ranges::sort(shapes, {}, [](const Shape& shape) { return shape.box.GetLow().x; });
  std::vector<Crossing> crossings;
  for (auto first = shapes.begin(); first != shapes.end(); ++first)
    for (auto second = first + 1; second != shapes.end(); ++second) {
      // Sorted by left edge, the later shapes start no farther left, so none of them can reach
      // this one. Height isn't sorted, so a miss there skips just one pair.
      if (second->box.GetLow().x > first->box.GetHigh().x + Near) break;
      if (second->box.GetLow().y > first->box.GetHigh().y + Near ||
          first->box.GetLow().y > second->box.GetHigh().y + Near)
        continue;
      if (Meet(*first, *second)) crossings.emplace_back(first->curve, second->curve);
    }
  return crossings;
}

// Where the curves are joined, or so near to that place that two which touch there may seem to cross.
bool QORRings::IsJoint(const Shape& first, const Shape& second, const QORMathPoint2D& place) const {
  constexpr double Visible = 0.01;  // mm
  const auto [start, end] = plan_.curves[first.curve].GetEnds();
  const auto [otherStart, otherEnd] = plan_.curves[second.curve].GetEnds();
  // Ends are compared by point, not by place: two separate points that coincide are no joint, and
  // curves that touch there count as meeting.
  return ((start == otherStart || start == otherEnd) && place.DistanceTo(first.start) < Visible) ||
         ((end == otherStart || end == otherEnd) && place.DistanceTo(first.end) < Visible);
}

// Of a place on its line or circle: whether it lies between the ends.
bool QORRings::IsOn(const Shape& shape, const QORMathPoint2D& place) {
  if (shape.radius == 0) {
    const QORMathVector2D span = shape.end - shape.start;
    // From (0, 0) to (10, 0), a place at x = 4 gives 40 and 60, one at x = 12 gives 120 and -20.
    return (place - shape.start) * span >= 0 && (shape.end - place) * span >= 0;
  }
  const QORMathVector2D start = shape.start - shape.centre;
  return start.GetOrientedAngleTo(place - shape.centre) <= start.GetOrientedAngleTo(shape.end - shape.centre);
}

bool QORRings::Touches(const Shape& shape, const QORMathPoint2D& place) {
  const QORMathVector2D span = shape.end - shape.start;
  // A line without length gives 0 / 0, which is never less than Near, so nothing touches it.
  const double distance = shape.radius == 0 ? std::abs(Cross(span, place - shape.start)) / span.Norm()
                                            : std::abs(place.DistanceTo(shape.centre) - shape.radius);
  return distance < Near && IsOn(shape, place);
}

bool QORRings::Meet(const Shape& first, const Shape& second) const {
  // With the larger radius first, a first radius of 0 means two lines, and ListMeetings gets a
  // circle as its first shape.
  if (first.radius < second.radius) return Meet(second, first);
  const auto touches = [&](const Shape& shape, const QORMathPoint2D& end) {
    return !IsJoint(first, second, end) && Touches(shape, end);
  };
  if (touches(first, second.start) || touches(first, second.end) || touches(second, first.start) ||
      touches(second, first.end))
    return true;
  const auto areBeside = [](const Shape& line, const Shape& other) {
    const QORMathVector2D span = line.end - line.start;
    const double start = Cross(span, other.start - line.start), end = Cross(span, other.end - line.start);
    return start * end < 0;  // 0 where they are joined
  };
  // Two lines cross if each has the ends of the other on opposite sides. Overlapping ones give 0
  // here and are found by their ends above.
  if (first.radius == 0) return areBeside(first, second) && areBeside(second, first);
  return std::ranges::any_of(ListMeetings(first, second), [&](const QORMathPoint2D& place) {
    return !IsJoint(first, second, place) && IsOn(first, place) && IsOn(second, place);
  });
}

// Both places lie on a line: the second shape, or that through the places where two circles meet.
std::vector<QORMathPoint2D> QORRings::ListMeetings(const Shape& circle, const Shape& other) {
  QORMathPoint2D foot;
  QORMathVector2D way;
  if (other.radius == 0) {
    way = Unit(other.end - other.start);
    foot = other.start + ((circle.centre - other.start) * way) * way;
  } else {
    const QORMathVector2D between = other.centre - circle.centre;
    const double distance = between.Norm();
    // Circles about one centre have no line through their meetings, and the division below would
    // fail.
    if (distance < Near) return {};
    const double along =
        (distance * distance + circle.radius * circle.radius - other.radius * other.radius) / (2 * distance);
    foot = circle.centre + along / distance * between;
    way = Turned(between / distance);
  }
  // Half the chord, squared. Radii 5 and 3 with centres 4 apart give along = 4 and square = 9, so
  // the places lie 3 to either side of the foot.
  const double square = circle.radius * circle.radius - foot.SquareDistanceTo(circle.centre);
  if (square <= 0) return {};
  return {foot - std::sqrt(square) * way, foot + std::sqrt(square) * way};
}
