// Profiles as QORPartBuilder takes them.
#pragma once

#include <vector>

#include "host/math/math2d.h"
#include "host/runtime/list.h"

inline QORRawColldouble ToProfile(const std::vector<double>& numbers) {
  QORRawColldouble profile;
  for (const double number : numbers) profile.Append(number);
  return profile;
}

// Straight from corner to corner.
inline std::vector<double> JoinCorners(const std::vector<QORMathPoint2D>& corners) {
  std::vector<double> profile;
  for (const QORMathPoint2D& corner : corners) {
    constexpr double line = 1;
    if (!profile.empty()) profile.push_back(line);
    profile.insert(profile.end(), {corner.x, corner.y});
  }
  return profile;
}
// A regular one, whose first corner lies to the right of its middle.
inline std::vector<double> DrawPolygon(const QORMathPoint2D& middle, double radius, int count) {
  std::vector<QORMathPoint2D> corners;
  for (int i = 0; i < count; ++i)
    corners.push_back((middle + QORMathVector2D(radius, 0)).Rotated(middle, i * QOR2PI / count));
  return JoinCorners(corners);
}
inline std::vector<double> DrawTurnedBox(const QORMathPoint2D& middle, double width, double height, double degrees) {
  std::vector<QORMathPoint2D> corners;
  for (const auto& [x, y] : {std::pair(-0.5, -0.5), {0.5, -0.5}, {0.5, 0.5}, {-0.5, 0.5}})
    corners.push_back((middle + QORMathVector2D(x * width, y * height)).Rotated(middle, degrees * QORDegreeToRadian));
  return JoinCorners(corners);
}
