#include "host/part/turned_profile.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "host/features/fields.h"
#include "host/math/math2d.h"
#include "host/math/math3d.h"
#include "host/modeler/body_builder.h"
#include "host/part/tool.h"

namespace {

// Which way a side looks from the material: away from the axis or towards it, and to which of its ends.
struct Side {
  int kind, out, along;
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
    const double length = way.Norm();
    if (length < 1e-6) return {};
    const QORMathVector2D outwards = 1 / length * QORMathVector2D(way.y, -way.x);
    sides.push_back({kinds[i], GetSign(radii) * GetSign(outwards.x), GetSign(outwards.y)});
  }
  return sides;
}

struct TurnedProfile {
  explicit TurnedProfile(const QORFields& feature) : profile(feature.GetReals("Profile")), sides(ReadSides(profile)) {
    if (const std::vector<double> plane = feature.GetReals("Plane"); plane.size() == 9) axis = QORMathVector(&plane[6]);
  }
  int GetStart() const { return QORBodyBuilder::GetStartOfShaft(part::ListNumbers(profile)); }

  std::vector<double> profile;
  Sides sides;
  QORMathVector axis;
};

// Where the sides of one are in the other: from which on, in which order, and whether both ends look as they did along
// the axis of the profile, or have changed places.
struct Order {
  int first = 0, step = 1, hand = 1;

  int Get(int side, int count) const { return (first + step * side + count) % count; }
  bool IsAsNumbered() const { return first == 0 && step == 1; }
};

class Matching {
 public:
  Matching(const TurnedProfile& own, const TurnedProfile& other) : own_(own), other_(other) {}

  bool Fits(const Order& order) const {
    for (int i = 0; i < Count(); ++i) {
      const Side &side = own_.sides[i], &there = other_.sides[order.Get(i, Count())];
      if (side.kind != there.kind || side.out != there.out || side.along != order.hand * there.along) return false;
    }
    return true;
  }
  std::vector<Order> List(int hand) const {
    std::vector<Order> fitting;
    for (int first = 0; first < Count(); ++first)
      for (const int step : {1, -1})
        if (const Order order{first, step, hand}; Fits(order)) fitting.push_back(order);
    return fitting;
  }

 private:
  int Count() const { return static_cast<int>(own_.sides.size()); }

  const TurnedProfile &own_, &other_;
};

// It may have been turned over, though nothing else in its part was.
std::optional<Order> FindOrder(const TurnedProfile& own, const TurnedProfile& other, int hand) {
  if (own.sides.empty() || own.sides.size() != other.sides.size()) return {};
  const Matching matching(own, other);
  for (const int each : {hand, -hand}) {
    if (const Order asNumbered{0, 1, each}; matching.Fits(asNumbered)) return asNumbered;
    if (const std::vector<Order> begunElsewhere = matching.List(each); !begunElsewhere.empty())
      return begunElsewhere.size() == 1 ? std::optional(begunElsewhere[0]) : std::nullopt;
  }
  return {};
}

}  // namespace

QORFaceName::Twin part::MatchTurned(const QORFeature& feature, const QORFeature& other, const QORMath3x3Matrix& turn) {
  const TurnedProfile own{QORFields(&feature)}, there{QORFields(&other)};
  const std::optional<Order> order = FindOrder(own, there, turn * own.axis * there.axis < 0 ? -1 : 1);
  QORFaceName::Twin twin;
  if (!order) return twin;
  if (!order->IsAsNumbered()) {
    const int count = static_cast<int>(own.sides.size());
    twin.faces = {0};
    for (int i = 0; i < count; ++i) twin.faces.push_back(order->Get(i, count) + 1);
    twin.faces.push_back(count + 1);
  }
  twin.axes[0][0] = twin.axes[2][2] = order->hand * own.GetStart() * there.GetStart();
  return twin;
}
