#include "host/part/turned_profile.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <vector>

#include "host/features/fields.h"
#include "host/math/math2d.h"
#include "host/math/math3d.h"
#include "host/modeler/body_builder.h"
#include "host/part/outline.h"
#include "host/part/tool.h"

namespace {

// Which way a side looks from the material: away from the axis or towards it, and to which of its ends.
struct Side {
  int kind, out, along;
  double length, radius, height;  // the last two of its middle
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
    const QORMathPoint2D middle = corners[i] + 0.5 * getWay(i);
    sides.push_back({kinds[i], GetSign(radii) * GetSign(outwards.x), GetSign(outwards.y), length, middle.x, middle.y});
  }
  return sides;
}

struct TurnedProfile {
  // In a part that was turned or mirrored so.
  explicit TurnedProfile(const QORFields& feature, const QORMath3x3Matrix& turn = {})
      : profile(feature.GetReals("Profile")), sides(ReadSides(profile)) {
    if (const std::vector<double> plane = feature.GetReals("Plane"); plane.size() == 9) {
      origin = turn * QORMathVector(&plane[0]);
      axis = turn * QORMathVector(&plane[6]);
    }
  }
  // On which of its sides the axis has it.
  int GetHalf() const {
    double radii = 0;
    for (const Side& side : sides) radii += side.radius;
    return radii < 0 ? -1 : 1;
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
  // As QORFaceName::Twin tells them.
  std::vector<int> ListFaces(int count) const {
    if (first == 0 && step == 1) return {};
    std::vector<int> faces = {0};
    for (int i = 0; i < count; ++i) faces.push_back(Get(i, count) + 1);
    faces.push_back(count + 1);
    return faces;
  }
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
  // It wasn't turned over to that order: more sides are where they were than are still the same, or one would have
  // quite another length, as beside a groove that has moved.
  bool HasRatherStayed(const Order& order) const {
    int staying = 0, same = 0;
    for (int i = 0; i < Count(); ++i) {
      const Side &side = own_.sides[i], &turned = other_.sides[order.Get(i, Count())];
      if (std::max(side.length, turned.length) >= 2 * std::min(side.length, turned.length)) return true;
      same += AreSame(side, turned);
      staying += std::ranges::any_of(other_.sides, [&](const Side& there) {
        return side.out == there.out && AreSame(side, there) && std::abs(GetRise(side, there)) < 1e-6;
      });
    }
    return staying > same;
  }

 private:
  int Count() const { return static_cast<int>(own_.sides.size()); }
  double GetRise(const Side& side, const Side& there) const {
    return (other_.origin + there.height * other_.axis - own_.origin) * own_.axis - side.height;
  }
  static bool AreSame(const Side& a, const Side& b) {
    return a.kind == b.kind && std::abs(a.length - b.length) < 1e-6 &&
           std::abs(std::abs(a.radius) - std::abs(b.radius)) < 1e-6;
  }

  const TurnedProfile &own_, &other_;
};

int GetHand(const TurnedProfile& own, const TurnedProfile& other) { return own.axis * other.axis < 0 ? -1 : 1; }

// None: it has got other sides. It may have been turned over, though nothing else in its part was.
std::optional<Order> FindOrder(const TurnedProfile& own, const TurnedProfile& other) {
  if (own.sides.empty() || own.sides.size() != other.sides.size()) return {};
  const Matching matching(own, other);
  const int hand = GetHand(own, other);
  for (const int each : {hand, -hand}) {
    const Order asNumbered{0, 1, each};
    const std::vector<Order> fitting = matching.Fits(asNumbered) ? std::vector{asNumbered} : matching.List(each);
    if (fitting.empty()) continue;
    if (fitting.size() > 1 || (each != hand && matching.HasRatherStayed(fitting[0]))) return {};
    return fitting[0];
  }
  return {};
}

// By their places along and from the axis, whichever plane about it each was drawn in.
QORFaceName::Twin PairRedrawn(const TurnedProfile& own, const TurnedProfile& other) {
  const double across = own.GetHalf() * other.GetHalf(), along = GetHand(own, other);
  return part::PairFaces(own.profile, other.profile, {{}, {across, 0, 0}, {0, along, 0}});
}

}  // namespace

QORFaceName::Twin part::MatchTurned(const QORFeature& feature, const QORFeature& other, const QORMath3x3Matrix& turn) {
  const TurnedProfile own(QORFields(&feature), turn), there{QORFields(&other)};
  const std::optional<Order> order = FindOrder(own, there);
  QORFaceName::Twin twin =
      order ? QORFaceName::Twin(0, order->ListFaces(static_cast<int>(own.sides.size()))) : PairRedrawn(own, there);
  const int hand = order ? order->hand : GetHand(own, there);
  twin.axes[0][0] = twin.axes[2][2] = hand * own.GetStart() * there.GetStart();
  return twin;
}
