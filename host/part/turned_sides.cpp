#include "host/part/turned_sides.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>

#include "host/part/drawn_pad.h"

namespace part {

static int GetSign(double number) { return std::abs(number) < near ? 0 : number < 0 ? -1 : 1; }

Sides ReadSides(const std::vector<double>& profile, int hand) {
  const std::vector<QORMathPoint> corners = ListCorners(profile, {});
  if (corners.size() <= pointsOfSide) return {};
  double radii = 0;
  for (const QORMathPoint& corner : corners) radii += corner.x;
  const auto get = [&](std::size_t i) {
    const QORMathPoint& corner = corners[i % corners.size()];
    return QORMathPoint2D(radii < 0 ? -corner.x : corner.x, hand * corner.y);
  };
  double area = 0;
  for (std::size_t i = 0; i < corners.size(); ++i) area += Cross(get(i) - get(0), get(i + 1) - get(0));
  constexpr double nearlyFlat = 0.3;  // as the faces of a lens, which may be bent the other way
  Corners seen;
  for (std::size_t i = 0; i < corners.size(); ++i) seen.emplace_back(get(i).x, get(i).y, 0);
  const std::vector<PlaceInRow> places = FindPlacesInRows(seen);
  Sides sides;
  for (std::size_t i = 0; i < corners.size(); i += pointsOfSide) {
    Side side{static_cast<int>(i / pointsOfSide), get(i), get(i + pointsOfSide)};
    if (area < 0) std::swap(side.start, side.end);
    const QORMathVector2D way = side.end - side.start;
    side.bulge = GetSign(Cross(get(i + 1) - side.start, side.GetWay()));
    side.slope = GetSign(way.y);
    side.out = std::abs(way.y) < nearlyFlat * std::abs(way.x) ? 0 : side.slope;
    side.along = -GetSign(way.x);
    side.place = places[side.number];
    for (std::size_t k = 0; k < pointsOfSide; ++k)
      side.corners[k] = seen[(area < 0 ? i + pointsOfSide - k : i + k) % seen.size()];
    sides.push_back(side);
  }
  if (area < 0) std::ranges::reverse(sides);
  const auto getPlace = [](const Side& side) { return (side.start.y + side.end.y) / 2; };
  const auto [low, high] = std::ranges::minmax(sides | std::views::transform(getPlace));
  for (Side& side : sides) {
    side.fromLow = getPlace(side) - low;
    side.fromHigh = high - getPlace(side);
  }
  const auto getStart = [&](const Side& side) { return std::pair(!side.IsOnAxis(), getPlace(side)); };
  std::ranges::rotate(sides, std::ranges::min_element(sides, {}, getStart));
  return sides;
}

Corners ListCorners(const Sides& sides) {
  Corners corners;
  for (const Side& side : sides) corners.insert(corners.end(), side.corners.begin(), side.corners.end());
  return corners;
}

bool LookAlike(const Sides& own, const Sides& other) {
  return std::ranges::equal(own, other, [](const Side& a, const Side& b) { return a.LooksLike(b); });
}

bool IsInterrupted(const Sides& sides, int i, int interruption) {
  if (i < 0 || i + interruption >= static_cast<int>(sides.size())) return false;
  const Side &piece = sides[i], &other = sides[i + interruption];
  if ((other.start - piece.end) * piece.GetWay() < near) return false;  // the other one doesn't lie beyond it
  return !piece.IsBent() && !other.IsBent() && piece.GetWay() * other.GetWay() > 1 - near &&
         std::abs(Cross(piece.GetWay(), other.start - piece.start)) < near;
}

}  // namespace part
