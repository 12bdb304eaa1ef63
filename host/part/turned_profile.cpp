#include "host/part/turned_profile.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "host/features/fields.h"
#include "host/math/math2d.h"
#include "host/math/math3d.h"

namespace {

// Which way a side looks from the material: away from the axis or towards it, and to which of its ends.
struct Side {
  int kind, out, along;
  friend bool operator==(const Side&, const Side&) = default;
};
using Sides = std::vector<Side>;

int GetSign(double number) { return std::abs(number) < 1e-6 ? 0 : number < 0 ? -1 : 1; }

// Of lines and arcs alone. Empty: there is something else in it, or a side without length.
Sides ReadSides(const std::vector<double>& profile) {
  constexpr int line = 1, fillet = 3;
  std::vector<QORMathPoint2D> corners;
  std::vector<int> kinds;
  for (std::size_t next = 0; next + 1 < profile.size(); next += 2) {
    if (!corners.empty()) {
      const int kind = static_cast<int>(profile[next++]);
      if (kind < line || kind > fillet) return {};
      kinds.push_back(kind);
      if (kind != line) next += 2;
      if (next + 1 >= profile.size()) return {};
    }
    corners.emplace_back(profile[next], profile[next + 1]);
  }
  if (corners.size() < 3) return {};
  if (corners.back().DistanceTo(corners.front()) < 1e-6)
    corners.pop_back();
  else
    kinds.push_back(line);

  double area = 0, radii = 0;
  const auto getWay = [&](std::size_t i) { return corners[(i + 1) % corners.size()] - corners[i]; };
  for (std::size_t i = 0; i < corners.size(); ++i) {
    area += Cross(corners[i] - corners[0], getWay(i));
    radii += corners[i].x;
  }
  Sides sides;
  for (std::size_t i = 0; i < corners.size(); ++i) {
    const QORMathVector2D way = GetSign(area) * getWay(i);
    if (way.Norm() < 1e-6) return {};
    const QORMathVector2D outwards = 1 / way.Norm() * QORMathVector2D(way.y, -way.x);
    sides.push_back({kinds[i], GetSign(radii) * GetSign(outwards.x), GetSign(outwards.y)});
  }
  return sides;
}

// The axis of a plane that is stored: its second direction.
QORMathVector ReadAxis(const QORFields& feature) {
  const std::vector<double> plane = feature.GetReals("Plane");
  return plane.size() == 9 ? QORMathVector(&plane[6]) : QORMathVector();
}

}  // namespace

std::vector<int> part::MatchTurnedSides(const QORFeature& feature, const QORFeature& other) {
  const QORFields own(&feature), there(&other);
  const Sides sides = ReadSides(own.GetReals("Profile")), others = ReadSides(there.GetReals("Profile"));
  const int count = static_cast<int>(sides.size());
  if (sides.size() != others.size()) return {};

  const auto getPlace = [count](int i, int first, int step) { return (first + step * i + count) % count; };
  const auto isMatch = [&](int first, int step, int hand) {
    for (int i = 0; i < count; ++i) {
      const auto& [kind, out, along] = others[getPlace(i, first, step)];
      if (!(sides[i] == Side{kind, out, hand * along})) return false;
    }
    return true;
  };
  constexpr int forwards = 1, backwards = -1;
  const int sameHand = ReadAxis(own) * ReadAxis(there) < 0 ? -1 : 1;
  if (isMatch(0, forwards, sameHand) || isMatch(0, forwards, -sameHand)) return {};
  for (const int hand : {sameHand, -sameHand}) {
    std::vector<std::pair<int, int>> found;
    for (int first = 0; first < count; ++first)
      for (const int step : {forwards, backwards})
        if (isMatch(first, step, hand)) found.emplace_back(first, step);
    if (found.empty()) continue;  // perhaps it is the mirror image
    std::vector<int> numbers;
    for (int i = 0; i < count && found.size() == 1; ++i)
      numbers.push_back(getPlace(i, found[0].first, found[0].second) + 1);
    return numbers;
  }
  return {};
}
