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
  double length, height;  // of its middle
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
    const double height = corners[i].y + getWay(i).y / 2;
    sides.push_back({kinds[i], GetSign(radii) * GetSign(outwards.x), GetSign(outwards.y), length, height});
  }
  return sides;
}

struct TurnedProfile {
  explicit TurnedProfile(const QORFields& feature) : profile(feature.GetReals("Profile")), sides(ReadSides(profile)) {
    if (const std::vector<double> plane = feature.GetReals("Plane"); plane.size() == 9) {
      origin = QORMathVector(&plane[0]);
      axis = QORMathVector(&plane[6]);
    }
  }
  int GetStart() const { return QORBodyBuilder::GetStartOfShaft(part::ListNumbers(profile)); }

  std::vector<double> profile;
  Sides sides;
  QORMathVector origin, axis;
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
    return AreAll(order, [&](const Side& side, const Side& there) {
      return side.kind == there.kind && side.out == there.out && side.along == order.hand * there.along;
    });
  }
  std::vector<Order> List(int hand) const {
    std::vector<Order> fitting;
    for (int first = 0; first < Count(); ++first)
      for (const int step : {1, -1})
        if (const Order order{first, step, hand}; Fits(order)) fitting.push_back(order);
    return fitting;
  }
  bool HasSameSizes(const Order& order) const {
    return AreAll(order, [](const Side& a, const Side& b) { return std::abs(a.length - b.length) < 1e-6; });
  }
  // How far the sides are along the axis from where they were.
  double Miss(const Order& order) const {
    double sum = 0;
    for (int i = 0; i < Count(); ++i) {
      const double height = other_.sides[order.Get(i, Count())].height;
      sum += std::abs((other_.origin + height * other_.axis - own_.origin) * own_.axis - own_.sides[i].height);
    }
    return sum;
  }

 private:
  int Count() const { return static_cast<int>(own_.sides.size()); }
  template <class Alike>
  bool AreAll(const Order& order, const Alike& areAlike) const {
    for (int i = 0; i < Count(); ++i)
      if (!areAlike(own_.sides[i], other_.sides[order.Get(i, Count())])) return false;
    return true;
  }

  const TurnedProfile &own_, &other_;
};

std::optional<Order> FindOrder(const TurnedProfile& own, const TurnedProfile& other) {
  if (own.sides.empty() || own.sides.size() != other.sides.size()) return {};
  const Matching matching(own, other);
  const int sameHand = own.axis * other.axis < 0 ? -1 : 1;
  const Order atRest{0, 1, sameHand}, mirrored{0, 1, -sameHand};
  if (matching.Fits(atRest)) return atRest;
  std::vector<Order> begunElsewhere = matching.List(sameHand);
  if (matching.Fits(mirrored)) {
    // What looks alike from both ends, as a lens does, may also lie as it did.
    const bool liesAsItDid = begunElsewhere.size() == 1 && !matching.HasSameSizes(mirrored) &&
                             matching.Miss(begunElsewhere[0]) < matching.Miss(mirrored) - 1e-6;
    return liesAsItDid ? begunElsewhere[0] : mirrored;
  }
  if (begunElsewhere.empty()) begunElsewhere = matching.List(-sameHand);  // of its mirror image
  return begunElsewhere.size() == 1 ? std::optional(begunElsewhere[0]) : std::nullopt;
}

}  // namespace

QORFaceName::Twin part::MatchTurned(const QORFeature& feature, const QORFeature& other) {
  const TurnedProfile own{QORFields(&feature)}, there{QORFields(&other)};
  const std::optional<Order> order = FindOrder(own, there);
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
