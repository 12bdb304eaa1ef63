#include "host/part/turned_profile.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "host/features/fields.h"
#include "host/math/math2d.h"
#include "host/math/math3d.h"
#include "host/part/drawn_pad.h"
#include "host/part/tool.h"

namespace {

constexpr std::size_t pointsOfSide = 3;  // as ListCorners tells them
constexpr double near = 1e-6;

int GetSign(double number) { return std::abs(number) < near ? 0 : number < 0 ? -1 : 1; }

// As it is seen from the axis. Which way it looks: away from the axis or towards it, and to which of its ends.
struct Side {
  bool IsOnAxis() const { return start.x < near && end.x < near; }
  bool IsBent() const { return bulge != 0; }
  bool IsCylinder() const { return !IsBent() && along == 0; }
  double GetLength() const { return start.DistanceTo(end); }
  double GetRadius() const { return (start.x + end.x) / 2; }
  // In another size. A roof gets steeper or flatter, and a flat face may be bent the other way.
  bool MayBecome(const Side& other) const { return out == other.out || (slope == other.slope && along == other.along); }

  int number;  // among the sides of the profile, from 0
  QORMathPoint2D start, end;
  int bulge = 0, out = 0, along = 0;
  int slope = 0;       // as out, which is 0 where it is nearly flat
  bool isEnd = false;  // of the whole part
};
using Sides = std::vector<Side>;

// Whatever plane about the axis they were drawn in, from whichever corner and which way round: from the axis on, or
// else from one end, and then outwards there. The hand is -1 for those of a part that lies the other way along its
// axis.
Sides ReadSides(const std::vector<double>& profile, int hand) {
  const std::vector<QORMathPoint> corners = part::ListCorners(profile, {});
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
  Sides sides;
  for (std::size_t i = 0; i < corners.size(); i += pointsOfSide) {
    Side side{static_cast<int>(i / pointsOfSide), get(i), get(i + pointsOfSide)};
    if (area < 0) std::swap(side.start, side.end);
    const QORMathVector2D way = side.end - side.start;
    side.bulge = GetSign(Cross(get(i + 1) - side.start, way));
    side.slope = GetSign(way.y);
    side.out = std::abs(way.y) < nearlyFlat * std::abs(way.x) ? 0 : side.slope;
    side.along = -GetSign(way.x);
    sides.push_back(side);
  }
  if (area < 0) std::ranges::reverse(sides);
  const auto getPlace = [](const Side& side) { return side.start.y + side.end.y; };
  const auto [low, high] = std::ranges::minmax(sides, {}, getPlace);
  for (Side& side : sides) side.isEnd = getPlace(side) < getPlace(low) + near || getPlace(side) > getPlace(high) - near;
  const auto getStart = [&](const Side& side) { return std::pair(!side.IsOnAxis(), getPlace(side)); };
  std::ranges::rotate(sides, std::ranges::min_element(sides, {}, getStart));
  return sides;
}

// Side by side, whatever sizes they have.
bool LookAlike(const Sides& own, const Sides& other) {
  return std::ranges::equal(own, other, [](const Side& a, const Side& b) {
    return a.out == b.out && a.along == b.along && a.bulge == b.bulge;
  });
}

// How both profiles became one another by the least changes, their sides in their order.
class Pairing {
 public:
  Pairing(const Sides& own, const Sides& other) : own_(own), other_(other) {
    for (const Sides* const sides : {&own_, &other_}) {
      const auto getRadius = [](const Side& side) { return side.start.x; };
      const auto getPlace = [](const Side& side) { return side.start.y; };
      const auto [low, high] = std::ranges::minmax(*sides, {}, getPlace);
      reach_.push_back({getPlace(high) - getPlace(low), getRadius(std::ranges::max(*sides, {}, getRadius))});
    }
    before_ = Sum(false);
    after_ = Sum(true);
  }

  double GetCost() const { return before_.back().back(); }

  // Who changes sizes seldom draws anything anew: only a much better order tells more than the numbers of the sides.
  bool AreAsNumbered() const {
    constexpr double muchBetter = 0.5;
    if (CountOwn() != CountOther()) return false;
    double cost = 0;
    for (int i = 0; i < CountOwn(); ++i)
      cost += own_[i].number == other_[i].number ? Compare(own_[i], other_[i]) : impossible;
    return cost < GetCost() + muchBetter;
  }

  QORFaceName::Twin GetTwin() const {
    if (AreAsNumbered()) return {};
    QORFaceName::Twin twin(0, std::vector<int>(own_.size() + 2, QORFaceName::Twin::nowhere));
    twin.faces.front() = 0;
    twin.faces.back() = CountOther() + 1;
    for (int i = 0; i < CountOwn(); ++i) {
      const std::vector<int> sides = FindSides(i);
      if (sides.empty()) continue;
      const int face = own_[i].number + 1;
      twin.faces[face] = other_[sides[0]].number + 1;
      for (std::size_t next = 1; next < sides.size(); ++next)
        twin.pieces.emplace_back(face, other_[sides[next]].number + 1);
    }
    return twin;
  }

 private:
  struct Reach {
    double length, radius;
  };
  using Costs = std::vector<std::vector<double>>;  // of the first ones of both, by how many these are
  static constexpr int interruption = 4;           // the sides of a groove, and one piece of the step that it parts
  // What each change counts: another size up to 1, by how much it differs.
  static constexpr double impossible = 1e9, lost = 0.8, interrupted = 1.2, turned = 0.2, atEnd = 0.5, clearly = 0.1;

  int CountOwn() const { return static_cast<int>(own_.size()); }
  int CountOther() const { return static_cast<int>(other_.size()); }
  double GetAfter(int i, int j) const { return after_[CountOwn() - i][CountOther() - j]; }

  // A ball has all of its corners on the axis.
  double GetScale(double Reach::*size) const {
    const double own = reach_[0].*size, other = reach_[1].*size;
    return own < near || other < near ? 1 : other / own;
  }
  // A whole part may have grown by that scale.
  static double CompareSizes(double own, double other, double scale) {
    if (std::abs(own - other) < near) return 0;
    if (own < near || other < near) return 1;
    const double ratio = std::log(other / own);
    return std::min(1.0, 0.25 + std::min(std::abs(ratio), std::abs(ratio - std::log(scale))));
  }
  double Compare(const Side& own, const Side& other) const {
    if (own.IsBent() != other.IsBent() || !own.MayBecome(other) || own.IsOnAxis() != other.IsOnAxis())
      return impossible;
    if (own.IsOnAxis()) return 0;
    const bool isFlat = own.out == 0 && other.out == 0;
    const double scale = GetScale(&Reach::radius), scaleAlong = GetScale(&Reach::length),
                 radius = CompareSizes(own.GetRadius(), other.GetRadius(), scale),
                 length = CompareSizes(own.GetLength(), other.GetLength(), isFlat ? scale : scaleAlong),
                 weight = own.IsCylinder() || own.IsBent() ? 1 : 0.3;  // what lies between two steps goes by these
    const bool looksSo = own.along == other.along && own.bulge == other.bulge;
    return weight * (radius + length) + (looksSo ? 0 : turned) + (own.isEnd == other.isEnd ? 0 : atEnd);
  }

  // Whether a groove, or a collar, parts a step there.
  static bool IsInterrupted(const Sides& sides, int i) {
    if (i < 0 || i + interruption >= static_cast<int>(sides.size())) return false;
    const Side &piece = sides[i], &other = sides[i + interruption];
    return piece.IsCylinder() && other.IsCylinder() && piece.out == other.out &&
           std::abs(piece.GetRadius() - other.GetRadius()) < near;
  }
  static bool IsInterruption(const Sides& sides, int start) {
    return start >= 0 && (IsInterrupted(sides, start - 1) || IsInterrupted(sides, start));
  }

  // With the last ones in place of the first ones when it goes from the end.
  Costs Sum(bool isFromEnd) const {
    Sides own = own_, other = other_;
    if (isFromEnd) {
      std::ranges::reverse(own);
      std::ranges::reverse(other);
    }
    Costs costs(own.size() + 1, std::vector<double>(other.size() + 1, impossible));
    costs[0][0] = 0;
    for (int i = 0; i <= CountOwn(); ++i)
      for (int j = 0; j <= CountOther(); ++j) {
        double& least = costs[i][j];
        if (i > 0) least = std::min(least, costs[i - 1][j] + lost);
        if (j > 0) least = std::min(least, costs[i][j - 1] + lost);
        if (i > 0 && j > 0) least = std::min(least, costs[i - 1][j - 1] + Compare(own[i - 1], other[j - 1]));
        if (IsInterruption(own, i - interruption)) least = std::min(least, costs[i - interruption][j] + interrupted);
        if (IsInterruption(other, j - interruption)) least = std::min(least, costs[i][j - interruption] + interrupted);
      }
    return costs;
  }
  double GetCostWithout(int side) const {
    double least = impossible;
    for (int j = 0; j <= CountOther(); ++j) {
      least = std::min(least, before_[side][j] + lost + GetAfter(side + 1, j));
      for (int start = std::max(0, side - interruption + 1); start <= side; ++start)
        if (IsInterruption(own_, start))
          least = std::min(least, before_[start][j] + interrupted + GetAfter(start + interruption, j));
    }
    return least;
  }

  // What an own side has become: several where a groove has parted it. None: it is gone, or may be any of them.
  std::vector<int> FindSides(int side) const {
    const double most = GetCost() + clearly;
    std::vector<int> sides;
    if (GetCostWithout(side) < most) return {};
    for (int j = 0; j < CountOther(); ++j) {
      if (before_[side][j] + Compare(own_[side], other_[j]) + GetAfter(side + 1, j + 1) > most) continue;
      if (!sides.empty() && (j != sides.back() + interruption || !IsInterrupted(other_, sides.back()))) return {};
      sides.push_back(j);
    }
    return sides;
  }

  const Sides &own_, &other_;
  std::vector<Reach> reach_;
  Costs before_, after_;
};

QORFaceName::Twin LoseAll(const Sides& own) {
  return {0, std::vector<int>(own.size() + 2, QORFaceName::Twin::nowhere)};
}

struct Match {
  QORFaceName::Twin twin;
  int hand;
};

enum class Drawn { InPlace, Anew };

// The hand tells how the other one lies along its axis, as far as its part does. It may have been turned over, though
// nothing else there was: where that takes clearly fewer changes. Who edits a profile in place seldom does so.
Match FindMatch(const std::vector<double>& profile, const std::vector<double>& other, int hand, Drawn drawn) {
  const Sides own = ReadSides(profile, 1), there = ReadSides(other, hand), turnedOver = ReadSides(other, -hand);
  if (own.empty() && there.empty()) return {{}, hand};  // rings
  if (own.empty() || there.empty()) return {LoseAll(own), hand};
  const Pairing staying(own, there), turning(own, turnedOver);
  const double share = drawn == Drawn::InPlace ? 0.5 : 0.8;
  const bool isNearer = turning.GetCost() < staying.GetCost();
  if (isNearer && turning.GetCost() <= share * staying.GetCost()) return {turning.GetTwin(), -hand};
  // Where both ends look alike, other sizes are the more common change. Otherwise nothing tells.
  const bool isUnclear = isNearer && drawn == Drawn::Anew && !LookAlike(there, turnedOver);
  return {isUnclear ? LoseAll(own) : staying.GetTwin(), hand};
}

}  // namespace

QORFaceName::Twin part::PairTurned(const std::vector<double>& profile, const std::vector<double>& other) {
  return FindMatch(profile, other, 1, Drawn::InPlace).twin;
}

QORFaceName::Twin part::MatchTurned(const QORFeature& feature, const QORFeature& other, const QORMath3x3Matrix& turn) {
  const auto getProfile = [](const QORFeature& each) { return QORFields(&each).GetReals("Profile"); };
  const auto getAxis = [](const QORFeature& each) {
    const std::vector<double> plane = QORFields(&each).GetReals("Plane");
    return plane.size() == 9 ? QORMathVector(&plane[6]) : QORMathVector();
  };
  auto [twin, hand] = FindMatch(getProfile(feature), getProfile(other),
                                turn * getAxis(feature) * getAxis(other) < 0 ? -1 : 1, Drawn::Anew);
  twin.axes[0][0] = twin.axes[2][2] = hand;
  return twin;
}
