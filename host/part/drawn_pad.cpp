/*
 * Turns the numbers of a drawn profile into a closed outline of points and sweeps it along a
 * vector, so that two pads can be compared point by point. Each side of an outline gives the same
 * number of points, and the code relies on this when it steps from side to side. The faces are
 * numbered with the start first, then the sides in order, then the other end. Since one solid can
 * be drawn in several ways, the methods of the pad restate it from another corner, sense, end or
 * side, and carry the face numbers along.
 */
#include "host/part/drawn_pad.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace part {

namespace {

// A place on an item of a profile, by its share of the way. Points between its ends shape an arc or a spline.
QORMathPoint2D Follow(const std::vector<QORMathPoint2D>& points, bool isArc, double share) {
  // The share must stay below 1, since the last step reads the point after the one it starts from.
  // An arc needs exactly three points.
  const QORMathPoint2D& start = points[0];
  if (isArc) {
    const QORMathVector2D through = points[1] - start, end = points[2] - start;
    const double turn = Cross(through, end);
    // The cross product divided by the chord is the height of the middle point above it. Below the
    // tolerance no circle can be relied on, and the points are followed straight.
    const bool isStraight = through.IsParallel(end) || std::abs(turn) <= QORGetDefaultTolerance().length * end.Norm();
    if (!isStraight) {
      const QORMathCircleArc2D arc(start, points[1], points[2]);
      // The sign of the cross product gives the sense, so an arc drawn clockwise is also run
      // through clockwise.
      const double radians = std::copysign(arc.GetEndAngle() - arc.GetStartAngle(), turn);
      return QORMathTransformation2D::Rotation(arc.GetCenter(), share * radians) * start;
    }
  }
  // With three points and a share of 0.75 the place is 1.5: halfway from the second to the third.
  const double place = share * static_cast<double>(points.size() - 1);
  const std::size_t from = static_cast<std::size_t>(place);
  return points[from] + (place - static_cast<double>(from)) * (points[from + 1] - points[from]);
}

// From the same place on, whatever plane it was drawn in.
Corners ListCornersOfCircle(const QORMathPoint& centre, double radius, const QORMathDirection& axis) {
  // The helper direction must not be nearly parallel to the axis, or nothing would be left once
  // its part along the axis is taken off.
  const QORMathVector across = std::abs(axis.x) < 0.9 ? QORMathVector(1, 0, 0) : QORMathVector(0, 1, 0);
  const QORMathDirection first = across - across * axis * axis;
  const QORMathVector second = Cross(axis, first);
  Corners corners;
  for (std::size_t i = 0; i < pointsOfSide; ++i) {
    const double turn = static_cast<double>(i) / pointsOfSide * QOR2PI;
    corners.push_back(centre + radius * (std::cos(turn) * first + std::sin(turn) * second));
  }
  return corners;
}

// A box from three edges at a corner.
Corners ListCornersOfBox(const QORMathPoint& start, const QORMathVector& along, const QORMathVector& across) {
  Corners corners;
  QORMathPoint last = start;
  for (const QORMathVector& side : {along, across, -along, -across})
    for (std::size_t i = 0; i < pointsOfSide; ++i, last += 1.0 / pointsOfSide * side) corners.push_back(last);
  return corners;
}

// The order counts, and so does the first point. Lists of different length are never the same.
bool AreSame(const Corners& corners, const Corners& others) {
  return std::ranges::equal(corners, others, [](const QORMathPoint& a, const QORMathPoint& b) {
    return a.DistanceTo(b) < QORGetDefaultTolerance().length;
  });
}

}  // namespace

std::optional<QORMathPlane> ReadPlane(const std::vector<double>& coordinates) {
  if (coordinates.size() != 9) return {};
  return QORMathPlane(QORMathPoint(&coordinates[0]), QORMathVector(&coordinates[3]), QORMathVector(&coordinates[6]));
}

// A circle is its kind, centre and radius. Otherwise a start point is followed by items, each a
// kind and its points, with a count first for a spline. For 0, 0, 1, 10, 0, 1, 10, 5, 1, 0, 5
// three lines are read, and a fourth side closes the outline.
Corners ListCorners(const std::vector<double>& profile, const QORMathPlane& plane) {
  constexpr double line = 1, arc = 2, fillet = 3, spline = 4, circle = 5;
  if (profile.size() == 4 && profile[0] == circle)
    return ListCornersOfCircle(plane.EvalPoint(profile[1], profile[2]), profile[3], plane.GetNormal());
  if (profile.size() < 5) return {};
  Corners corners;
  const auto addSide = [&](const std::vector<QORMathPoint2D>& points, bool isArc) {
    for (std::size_t i = 0; i < pointsOfSide; ++i) {
      const QORMathPoint2D place = Follow(points, isArc, static_cast<double>(i) / pointsOfSide);
      corners.push_back(plane.EvalPoint(place.x, place.y));
    }
  };
  const QORMathPoint2D start(profile[0], profile[1]);
  QORMathPoint2D last = start;
  for (std::size_t i = 2; i < profile.size();) {
    const double item = profile[i++];
    const bool isArc = item == arc || item == fillet;
    std::size_t count = item == line ? 1 : isArc ? 2 : 0;
    if (item == spline && i < profile.size()) count = static_cast<std::size_t>(profile[i++]);
    // An unknown kind, or fewer coordinates than the item needs, makes the whole profile
    // unreadable.
    if (count == 0 || count > (profile.size() - i) / 2) return {};
    std::vector<QORMathPoint2D> points = {last};
    for (; count > 0; --count, i += 2) points.emplace_back(profile[i], profile[i + 1]);
    addSide(points, isArc);
    last = points.back();
  }
  if (last.DistanceTo(start) > QORGetDefaultTolerance().length) addSide({last, start}, false);
  // An outline that encloses no area has no sense of rotation, which later comparisons need.
  return FindTurn(corners).Norm() > QORGetDefaultTolerance().length ? corners : Corners();
}

// Needs at least one corner, as it divides by their number.
QORMathPoint FindMiddle(const Corners& corners) {
  QORMathVector sum;
  for (const QORMathPoint& corner : corners) sum += corner - QORMathPoint();
  return QORMathPoint() + 1.0 / static_cast<double>(corners.size()) * sum;
}

// The sum of a fan of triangles from the first corner: normal to the outline and twice its area
// long. A unit square gives length 2, and running backwards flips the sign.
QORMathVector FindTurn(const Corners& corners) {
  QORMathVector turn;
  for (std::size_t i = 1; i < corners.size(); ++i) turn += Cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
  return turn;
}

bool IsStraight(const Corners& corners, std::size_t start) {
  return GetWay(corners, start).IsParallel(GetWay(corners, start + 1));
}

bool RunAlike(const QORMathVector& way, const QORMathVector& other) {
  constexpr double alike = 0.9;
  // The cosine of about 26 degrees. Against (1, 0), the way (1, 0.4) is alike as 1 exceeds 0.97,
  // but (1, 0.5) isn't, as that needs 1.006.
  return way * other >= alike * way.Norm() * other.Norm();
}
// Both outlines must have the same number of corners, since one index serves both.
bool RunAlike(const Corners& corners, const Corners& others, const QORMath3x3Matrix& turn) {
  const std::size_t count = corners.size();
  const auto runsAlike = [&](std::size_t i) {
    return RunAlike(turn * GetWay(corners, i % count), GetWay(others, i % count));
  };
  const auto runsOn = [&](std::size_t i) {
    return runsAlike(i) && (turn * GetWay(corners, i % count)).IsParallel(GetWay(others, i % count));
  };
  // A straight side may slope differently if it doesn't run backwards and the steps just before
  // and after it are parallel in both outlines.
  const auto isSlope = [&](std::size_t i) {
    const std::size_t start = i - i % pointsOfSide;
    const bool runsBack = RunAlike(turn * GetWay(corners, i), -GetWay(others, i));
    return !runsBack && IsStraight(corners, start) && IsStraight(others, start) && runsOn(start + count - 1) &&
           runsOn(start + pointsOfSide);
  };
  for (std::size_t i = 0; i < count; ++i)
    if (!runsAlike(i) && !isSlope(i)) return false;
  return true;
}

QORMath3x3Matrix DrawnPad::GetAxes() const {
  const auto isElsewhere = [&](const QORMathPoint& each) {
    return each.DistanceTo(corners[0]) > QORGetDefaultTolerance().length;
  };
  // Relies on some corner being away from the first, as in an outline that encloses an area.
  const QORMathDirection along = *std::ranges::find_if(corners, isElsewhere) - corners[0];
  return {along, QORMathDirection(Cross(along, FindTurn(corners))), QORMathDirection(up)};
}

// The end faces keep their places. With four sides, beginning at side 1 turns 0, 1, 2, 3, 4, 5
// into 0, 2, 3, 4, 1, 5.
DrawnPad DrawnPad::BeginAt(int side) const {
  DrawnPad other = *this;
  std::ranges::rotate(other.corners, other.corners.begin() + side * static_cast<int>(pointsOfSide));
  std::rotate(other.faces.begin() + 1, other.faces.begin() + 1 + side, other.faces.end() - 1);
  return other;
}

// The first corner stays, so the side that led back to it becomes the first: 0, 4, 3, 2, 1, 5.
DrawnPad DrawnPad::RunBack() const {
  DrawnPad other = *this;
  std::reverse(other.corners.begin() + 1, other.corners.end());
  std::reverse(other.faces.begin() + 1, other.faces.end() - 1);
  return other;
}

DrawnPad DrawnPad::StartAtOtherEnd() const {
  DrawnPad other{corners, -up, faces};
  // This is the vector of the pad itself, not the reversed one that the copy already has.
  for (QORMathPoint& corner : other.corners) corner += up;
  std::swap(other.faces.front(), other.faces.back());
  return other;
}

// Only for a box. The old first side becomes the new sweep, so the fourth side face is the new
// start and the second the new end.
std::optional<DrawnPad> DrawnPad::StartAtSide() const {
  if (CountSides() != 4) return {};
  const QORMathVector along = corners[pointsOfSide] - corners[0], across = corners[3 * pointsOfSide] - corners[0];
  if (!along.IsOrthogonal(across) || !AreSame(corners, ListCornersOfBox(corners[0], along, across))) return {};
  return DrawnPad{
      ListCornersOfBox(corners[0], across, up), along, {faces[4], faces[0], faces[3], faces[5], faces[1], faces[2]}};
}

std::optional<DrawnPad> SweepOutline(const Corners& corners, const QORMathVector& up) {
  if (corners.empty() || up.Norm() < QORGetDefaultTolerance().length) return {};
  std::vector<int> faces(corners.size() / pointsOfSide + 2);
  std::iota(faces.begin(), faces.end(), 0);
  return DrawnPad{corners, up, faces};
}

QORMath3x3Matrix FindLean(const QORMathVector& up, const QORMathVector& upThere) {
  const QORMathVector there = up * upThere < 0 ? -upThere : upThere;
  // Parallel vectors have no cross product to serve as an axis, and need no rotation.
  if (up.IsParallel(there)) return {};
  return QORMathTransformation::Rotation({{}, Cross(up, there)}, up.GetAngleTo(there)).GetMatrix();
}

std::optional<DrawnPad> ReadPad(const std::vector<double>& plane, const std::vector<double>& profile, double size) {
  const std::optional<QORMathPlane> in = ReadPlane(plane);
  return in ? SweepOutline(ListCorners(profile, *in), size * in->GetNormal()) : std::nullopt;
}

// A box gives three directions with two ends and two senses each, so 12 ways. Other pads stop
// after the first direction, with 4.
std::vector<DrawnPad> ListDirections(const DrawnPad& drawn) {
  std::vector<DrawnPad> directions;
  std::optional<DrawnPad> end = drawn;
  for (int ends = 0; end && ends < 3; ++ends, end = end->StartAtSide())
    for (const DrawnPad& start : {*end, end->StartAtOtherEnd()})
      directions.insert(directions.end(), {start, start.RunBack()});
  return directions;
}
std::vector<DrawnPad> ListDirectionsAs(const DrawnPad& own, const DrawnPad& drawn) {
  std::vector<DrawnPad> directions = ListDirections(drawn);
  // Keeps the ways that are swept towards the same side as the own pad and run round in the same
  // sense.
  std::erase_if(directions, [&](const DrawnPad& way) {
    return way.up * own.up <= 0 || FindTurn(way.corners) * FindTurn(own.corners) <= 0;
  });
  return directions;
}

}  // namespace part
