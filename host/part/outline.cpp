#include "host/part/outline.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <map>
#include <numeric>
#include <optional>
#include <string>
#include <tuple>
#include <utility>

#include "host/features/fields.h"
#include "host/features/revisions.h"
#include "host/math/math3d.h"
#include "host/part/edited_profile.h"
#include "host/part/tool.h"
#include "host/part/turned_profile.h"

namespace {

using Corners = std::vector<QORMathPoint>;

std::optional<QORMathPlane> FindPlane(const QORFields& feature) {
  const std::vector<double> plane = feature.GetReals("Plane");
  if (plane.size() != 9) return {};
  return QORMathPlane(QORMathPoint(&plane[0]), QORMathVector(&plane[3]), QORMathVector(&plane[6]));
}

// It returns to its start by itself, and not by the line that closes any other one.
bool IsClosed(const std::vector<double>& profile) {
  constexpr std::size_t circle = 4;
  if (profile.size() <= circle) return false;
  const auto end = profile.end() - 2;
  return std::hypot(end[0] - profile[0], end[1] - profile[1]) < QORGetDefaultTolerance().length;
}

// As QORFaceName::Twin tells it. Where nobody has told which side is which, both have the same ones when one of them
// draws the line that closes the other.
int CompareLengths(const QORFeature& feature, const QORFeature& counterpart, bool areSidesKnown) {
  const std::vector<double> own = QORFields(&feature).GetReals("Profile"),
                            there = QORFields(&counterpart).GetReals("Profile");
  if (areSidesKnown) return static_cast<int>(there.size()) - static_cast<int>(own.size());
  constexpr std::size_t line = 3;
  if (there.size() == own.size() + line && IsClosed(there) && !IsClosed(own)) return line;
  if (own.size() == there.size() + line && IsClosed(own) && !IsClosed(there)) return -static_cast<int>(line);
  return 0;
}

// A place on an item of a profile, by its share of the way. Points between its ends shape an arc or a spline.
QORMathPoint2D Follow(const std::vector<QORMathPoint2D>& points, bool isArc, double share) {
  const QORMathPoint2D& start = points[0];
  if (isArc) {
    const QORMathVector2D through = points[1] - start, end = points[2] - start;
    const double turn = Cross(through, end);
    const bool isStraight = through.IsParallel(end) || std::abs(turn) <= QORGetDefaultTolerance().length * end.Norm();
    if (!isStraight) {
      const QORMathCircleArc2D arc(start, points[1], points[2]);
      const double radians = std::copysign(arc.GetEndAngle() - arc.GetStartAngle(), turn);
      return QORMathTransformation2D::Rotation(arc.GetCenter(), share * radians) * start;
    }
  }
  const double place = share * static_cast<double>(points.size() - 1);
  const std::size_t from = static_cast<std::size_t>(place);
  return points[from] + (place - static_cast<double>(from)) * (points[from + 1] - points[from]);
}

// Twice its area, along the normal about which it runs.
QORMathVector FindTurn(const Corners& corners) {
  QORMathVector turn;
  for (std::size_t i = 1; i < corners.size(); ++i) turn += Cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
  return turn;
}

// A polygon that runs as the outline does: each side has its start there, and two places on its way. None: it is a
// circle, which has no corners, or bounds nothing.
constexpr std::size_t pointsOfSide = 3;
Corners ListCorners(const std::vector<double>& profile, const QORMathPlane& plane) {
  constexpr double line = 1, arc = 2, fillet = 3, spline = 4;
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
    if (count == 0 || count > (profile.size() - i) / 2) return {};
    std::vector<QORMathPoint2D> points = {last};
    for (; count > 0; --count, i += 2) points.emplace_back(profile[i], profile[i + 1]);
    addSide(points, isArc);
    last = points.back();
  }
  if (last.DistanceTo(start) > QORGetDefaultTolerance().length) addSide({last, start}, false);
  return FindTurn(corners).Norm() > QORGetDefaultTolerance().length ? corners : Corners();
}
Corners ListCorners(const QORFields& feature) {
  const std::optional<QORMathPlane> plane = FindPlane(feature);
  return plane ? ListCorners(feature.GetReals("Profile"), *plane) : Corners();
}

QORMathPoint FindMiddle(const Corners& corners) {
  QORMathVector sum;
  for (const QORMathPoint& corner : corners) sum += corner - QORMathPoint();
  return QORMathPoint() + 1.0 / static_cast<double>(corners.size()) * sum;
}

// From where a feature starts to where it ends: all holes of a part may start in the plane about which it was mirrored.
struct Reach {
  QORMathPoint start, end;
};

// None: it has no place of its own.
std::optional<Reach> FindReach(const QORFeature& feature) {
  const QORFields fields(&feature);
  const std::vector<double> origin = fields.GetReals("Origin"), direction = fields.GetReals("Direction");
  if (origin.size() == 3 && direction.size() == 3) {
    const QORMathPoint start(origin.data());
    return Reach{start, start + fields.GetReal("Depth") * QORMathVector(direction.data())};
  }
  const std::optional<QORMathPlane> plane = FindPlane(fields);
  if (!plane) return {};
  const double depth = feature.IsAKindOf("PrtPad") ? fields.GetReal("Size") : 0;
  const auto reachFrom = [&](const QORMathPoint& start) { return Reach{start, start + depth * plane->GetNormal()}; };
  if (const Corners corners = ListCorners(fields); !corners.empty()) return reachFrom(FindMiddle(corners));
  const std::vector<double> profile = fields.GetReals("Profile");
  constexpr std::size_t circle = 4;
  return profile.size() == circle ? std::optional(reachFrom(plane->EvalPoint(profile[1], profile[2]))) : std::nullopt;
}

// Which point of the other outline is the first one here, and whether they follow in the same order.
struct Order {
  std::size_t Get(std::size_t point) const { return (first + (isReversed ? count - point % count : point)) % count; }
  int GetSide(std::size_t side) const {
    return static_cast<int>(Get((isReversed ? side + 1 : side) * pointsOfSide) / pointsOfSide) + 1;
  }
  Corners Arrange(const Corners& others) const {
    Corners arranged;
    for (std::size_t i = 0; i < count; ++i) arranged.push_back(others[Get(i)]);
    return arranged;
  }

  std::size_t count, first = 0;
  bool isReversed = false;
};

// Between two points and the ones that follow them.
bool RunAlike(const Corners& corners, std::size_t i, const Corners& others, std::size_t j) {
  constexpr double alike = 0.9;
  const QORMathVector side = corners[(i + 1) % corners.size()] - corners[i],
                      other = others[(j + 1) % others.size()] - others[j];
  return side * other >= alike * side.Norm() * other.Norm();
}
bool HaveSameDirections(const Corners& corners, const Corners& others) {
  for (std::size_t i = 0; i < corners.size(); ++i)
    if (!RunAlike(corners, i, others, i)) return false;
  return true;
}

// The way along the first side that has a length, and the one from it into the outline.
std::pair<QORMathDirection, QORMathDirection> FindAxes(const Corners& corners) {
  const auto isElsewhere = [&](const QORMathPoint& each) {
    return each.DistanceTo(corners[0]) > QORGetDefaultTolerance().length;
  };
  const auto next = std::ranges::find_if(corners, isElsewhere);
  const QORMathDirection along = *next - corners[0];
  return {along, Cross(FindTurn(corners), along)};
}

// What takes the directions of one outline to those of the other.
QORMath3x3Matrix FindOrientation(const Corners& corners, const Corners& others) {
  const auto [along, across] = FindAxes(corners);
  const auto [alongThere, acrossThere] = FindAxes(others);
  // Its upper side stays above.
  const QORMathVector normal = Cross(along, across), crossed = Cross(alongThere, acrossThere),
                      normalThere = crossed * normal < 0 ? -crossed : crossed;
  return QORMath3x3Matrix(alongThere, acrossThere, normalThere) * QORMath3x3Matrix(along, across, normal).Inverse();
}

// Where the features of both parts stand, which tells how the one lies in the other.
class Surroundings {
 public:
  Surroundings(const QORFeature& feature, const QORFeature& counterpart) {
    Add(feature, counterpart);
    QORDocument& document = *counterpart.GetContainer()->GetDocument();
    for (const QORBaseUnknown_var& each : QORFields(part::ToolOf(&feature)).GetObjects("Features")) {
      const QORFeature& other = *QORFeature::Of(each);
      const QORFeature* const there = &other == &feature ? nullptr : QORRevisions::FindCounterpart(other, document);
      if (there) Add(other, *there);
      if (places_.size() > enough) break;
    }
  }
  bool AreEmpty() const { return places_.size() < 2; }

  // How far the features are from where they would be in a part that was turned or mirrored so. In the next size of a
  // part each keeps its distance from one of the sides, or from the middle, or grows with the part.
  double Miss(const QORMath3x3Matrix& turn) const {
    std::vector<std::pair<Range, Range>> ranges;
    for (int axis : {0, 1, 2})
      ranges.emplace_back(Range(points_, QORMath3x3Matrix().GetColumn(axis)),
                          Range(pointsThere_, turn.GetColumn(axis)));
    const auto getDistance = [&](const QORMathPoint& place, const QORMathPoint& there) {
      double sum = 0;
      for (const auto& [own, other] : ranges) sum += own.Miss(place, other, there);
      return sum;
    };
    double sum = 0;
    for (const auto& [place, there] : places_)  // a hole may have been drilled from the other side
      sum += std::min(getDistance(place.start, there.start) + getDistance(place.end, there.end),
                      getDistance(place.start, there.end) + getDistance(place.end, there.start));
    return sum;
  }

 private:
  // How far a part reaches along an axis.
  struct Range {
    Range(const Corners& points, const QORMathVector& along) : axis(along) {
      const auto [first, last] =
          std::ranges::minmax(points, {}, [this](const QORMathPoint& each) { return Get(each); });
      low = Get(first);
      high = Get(last);
    }
    double Get(const QORMathPoint& place) const { return (place - QORMathPoint()) * axis; }
    double GetShare(const QORMathPoint& place) const { return high > low ? (Get(place) - low) / (high - low) : 0; }
    double Miss(const QORMathPoint& place, const Range& other, const QORMathPoint& there) const {
      const double fromLow = (Get(place) - low) - (other.Get(there) - other.low),
                   fromHigh = (high - Get(place)) - (other.high - other.Get(there));
      const double inProportion = (GetShare(place) - other.GetShare(there)) * (high - low + other.high - other.low) / 2;
      return std::min(
          {std::abs(fromLow), std::abs(fromHigh), std::abs(fromLow - fromHigh) / 2, std::abs(inProportion)});
    }

    QORMathVector axis;
    double low, high;
  };

  void Add(const QORFeature& feature, const QORFeature& counterpart) {
    const std::optional<Reach> place = FindReach(feature), there = FindReach(counterpart);
    if (!place || !there) return;
    places_.emplace_back(*place, *there);
    AddPoints(feature, *place, points_);
    AddPoints(counterpart, *there, pointsThere_);
  }
  static void AddPoints(const QORFeature& feature, const Reach& reach, Corners& points) {
    points.insert(points.end(), {reach.start, reach.end});
    for (const QORMathPoint& corner : ListCorners(QORFields(&feature))) points.push_back(corner);
  }

  static constexpr std::size_t enough = 12;
  std::vector<std::pair<Reach, Reach>> places_;
  Corners points_, pointsThere_;
};

// In a part that was turned or mirrored so.
bool LookAlike(const Corners& corners, const Corners& others, const QORMath3x3Matrix& turn) {
  Corners taken;
  for (const QORMathPoint& corner : corners) taken.push_back(QORMathTransformation(turn, {}) * corner);
  return HaveSameDirections(taken, others);
}

// By quarters, or not at all.
bool IsSquare(const QORMath3x3Matrix& turn) {
  constexpr double along = 0.999;
  return std::ranges::all_of(std::array{0, 1, 2}, [&](int axis) {
    const QORMathVector to = turn.GetColumn(axis);
    return std::max({std::abs(to.x), std::abs(to.y), std::abs(to.z)}) > along;
  });
}

bool AreClose(const Corners& corners, const Corners& others) {
  return FindMiddle(corners).DistanceTo(FindMiddle(others)) < corners[0].DistanceTo(corners[corners.size() / 2]) / 4;
}

// How many sides lie on the line where they did.
int CountStaying(const Corners& corners, const Corners& arranged) {
  int staying = 0;
  for (std::size_t i = 0; i < corners.size(); i += pointsOfSide) {
    const QORMathVector side = corners[i + 1] - corners[i], there = arranged[i + 1] - arranged[i];
    const double near = QORGetDefaultTolerance().length * side.Norm();
    staying += side.IsParallel(there) && Cross(side, arranged[i] - corners[i]).Norm() < near;
  }
  return staying;
}

// The order in which both look alike, in a part that lies as it did, or was moved or mirrored as a whole.
Order FindOrder(const Corners& corners, const Corners& others, const Surroundings& around) {
  Order best{others.size()};
  if (around.AreEmpty() && !AreClose(corners, others)) return best;
  const double near = QORGetDefaultTolerance().length;
  // Where nothing tells that it has moved, the part lies as it did.
  std::tuple least(true, std::numeric_limits<double>::max(), 0, false);
  const QORMath3x3Matrix asNumbered = FindOrientation(corners, others);
  for (std::size_t first = 0; first < others.size(); first += pointsOfSide)
    for (const bool isReversed : {false, true}) {
      const Order order{others.size(), first, isReversed};
      const Corners arranged = order.Arrange(others);
      const bool isAtRest = HaveSameDirections(corners, arranged), isAsNumbered = first == 0 && !isReversed;
      const QORMath3x3Matrix turn = isAtRest ? QORMath3x3Matrix() : FindOrientation(corners, arranged);
      if (!isAsNumbered && !LookAlike(corners, arranged, turn)) continue;
      // That it has moved must be clearer than the numbers.
      const double missed = (isAtRest || isAsNumbered ? 1 : 2) * around.Miss(turn);
      // A wheel looks the same at each of its teeth. That it was turned by some of them, and has grown, is mere chance.
      const bool isChance = missed >= near && !IsSquare(turn) && !IsSquare(turn * asNumbered.Inverse());
      const std::tuple rank(isChance, near * std::round(missed / near), -CountStaying(corners, arranged), !isAtRest);
      if (rank >= least) continue;
      best = order;
      least = rank;
    }
  return best;
}

// As QORFaceName::Twin tells it.
std::array<double, 2> FindStart(const Corners& corners, const Corners& arranged) {
  const auto [first, inwards] = FindAxes(corners);
  const QORMathDirection there = FindAxes(arranged).first;
  return {there * first, -(there * inwards)};
}

// The sides that are still there where an outline has lost some, or got new ones: both in their order, paired so that
// as many as possible run alike and as many corners as possible have stayed.
class RedrawnOutline {
 public:
  RedrawnOutline(const Corners& corners, const Corners& others)
      : corners_(corners),
        others_(others),
        count_(corners.size() / pointsOfSide),
        countThere_(others.size() / pointsOfSide),
        before_(count_ + 1, std::vector<int>(countThere_ + 1)),
        after_(before_) {
    for (std::size_t i = 1; i <= count_; ++i)
      for (std::size_t j = 1; j <= countThere_; ++j)
        before_[i][j] = std::max({before_[i - 1][j], before_[i][j - 1], before_[i - 1][j - 1] + Rate(i - 1, j - 1)});
    for (std::size_t i = count_; i-- > 0;)
      for (std::size_t j = countThere_; j-- > 0;)
        after_[i][j] = std::max({after_[i + 1][j], after_[i][j + 1], after_[i + 1][j + 1] + Rate(i, j)});
  }

  // As QORFaceName::Twin tells them, with the end of the feature after them. None: the numbers tell as much, or it is
  // another outline.
  std::vector<int> ListSides() const {
    int asNumbered = 0;
    for (std::size_t i = 0; i < count_ && count_ == countThere_; ++i) asNumbered += Rate(i, i);
    const int best = before_[count_][countThere_];
    if (best <= asNumbered || 4 * best <= 3 * static_cast<int>(std::min(count_, countThere_))) return {};
    std::vector<int> sides;
    for (std::size_t i = 0; i < count_; ++i) sides.push_back(FindSide(i));
    sides.push_back(static_cast<int>(countThere_) + 1);
    return sides;
  }

 private:
  // A corner that has stayed tells as much as a side that runs alike: others may run so by chance.
  int Rate(std::size_t side, std::size_t other) const {
    const std::size_t start = side * pointsOfSide, startThere = other * pointsOfSide;
    for (std::size_t i = 0; i < pointsOfSide; ++i)
      if (!RunAlike(corners_, start + i, others_, startThere + i)) return 0;
    const auto hasStayed = [&](std::size_t by) {
      return corners_[(start + by) % corners_.size()].DistanceTo(others_[(startThere + by) % others_.size()]) <
             QORGetDefaultTolerance().length;
    };
    return 1 + hasStayed(0) + hasStayed(pointsOfSide);
  }
  // 0: it is gone, or may be one of several.
  int FindSide(std::size_t side) const {
    const int best = before_[count_][countThere_];
    int found = 0;
    for (std::size_t j = 0; j <= countThere_; ++j) {
      if (before_[side][j] + after_[side + 1][j] == best) return 0;
      const int rate = j < countThere_ ? Rate(side, j) : 0;
      if (!rate || before_[side][j] + rate + after_[side + 1][j + 1] != best) continue;
      if (found) return 0;
      found = static_cast<int>(j) + 1;
    }
    return found;
  }

  const Corners &corners_, &others_;
  const std::size_t count_, countThere_;
  std::vector<std::vector<int>> before_, after_;  // how well the sides before and after them can be paired
};

QORFaceName::Twin Match(const QORFeature& feature, const QORFeature& counterpart) {
  if (feature.IsAKindOf("PrtShaft")) return part::MatchTurned(feature, counterpart);
  const Corners corners = ListCorners(QORFields(&feature)), others = ListCorners(QORFields(&counterpart));
  if (corners.empty() || others.empty()) return {};
  if (corners.size() != others.size()) return {0, RedrawnOutline(corners, others).ListSides()};
  const double near = QORGetDefaultTolerance().length;
  const auto areOne = [near](const QORMathPoint& a, const QORMathPoint& b) { return a.DistanceTo(b) < near; };
  if (std::ranges::equal(corners, others, areOne)) return {};
  const Order order = FindOrder(corners, others, Surroundings(feature, counterpart));
  if (order.first == 0 && !order.isReversed)
    return {0, LookAlike(corners, others, FindOrientation(corners, others))
                   ? std::vector<int>()
                   : RedrawnOutline(corners, others).ListSides()};
  QORFaceName::Twin twin;
  for (std::size_t side = 0; side < corners.size() / pointsOfSide; ++side) twin.sides.push_back(order.GetSide(side));
  twin.start = FindStart(others, order.Arrange(others));
  return twin;
}

// Each cell of a part asks for them.
struct KnownTwins {
  struct Known {
    std::pair<int, int> changes{-1, -1};  // in both parts, when they were found
    QORFaceName::Twin twin;
  };
  std::map<std::pair<int, std::string>, Known> all;  // by the feature, and by its counterpart
};

}  // namespace

QORFaceName::Twin part::FindTwin(const QORFeature& feature, const QORFeature& counterpart, int number) {
  QORFeatureContainer &own = *feature.GetContainer(), &other = *counterpart.GetContainer();
  const std::string place = other.GetDocument()->GetIdentifier().ConvertToChar() + counterpart.GetPlace();
  auto& [changes, twin] = own.GetFindings<KnownTwins>().all[{feature.GetNumber(), place}];
  const std::pair now(own.GetChangeCount(), other.GetChangeCount());
  if (std::exchange(changes, now) != now) {
    twin = Match(feature, counterpart);
    twin.longer = CompareLengths(feature, counterpart, !twin.sides.empty());
    NumberSides(feature, counterpart, twin);
  }
  twin.number = number;
  return twin;
}

bool part::HaveSameSides(const std::vector<double>& profile, const std::vector<double>& other) {
  const Corners corners = ListCorners(profile, {}), others = ListCorners(other, {});
  if (corners.empty() || others.empty()) return profile.size() == other.size() && corners.empty() == others.empty();
  return corners.size() == others.size() && LookAlike(corners, others, FindOrientation(corners, others));
}

std::vector<int> part::PairSides(const std::vector<double>& profile, const std::vector<double>& other) {
  const Corners corners = ListCorners(profile, {}), others = ListCorners(other, {});
  if (corners.empty() || others.empty()) return {};
  std::vector<int> sides = RedrawnOutline(corners, others).ListSides();
  if (!sides.empty() || corners.size() != others.size()) return sides;
  sides.resize(corners.size() / pointsOfSide);
  std::iota(sides.begin(), sides.end(), 1);
  return sides;
}

QORFaceName::Numbers part::ListTwins(const QORFeature& tool, const QORFeature& other) {
  QORFaceName::Numbers twins;
  for (const QORBaseUnknown_var& each : QORFields(&tool).GetObjects("Features")) {
    const QORFeature& feature = *QORFeature::Of(each);
    const QORFeature* const counterpart = QORRevisions::FindCounterpart(feature, *other.GetContainer()->GetDocument());
    const bool isThere = counterpart && part::ToolOf(counterpart) == &other;
    twins[QORFields(each).GetInt("Key")] =
        isThere ? FindTwin(feature, *counterpart, QORFields(counterpart).GetInt("Key")) : 0;
  }
  return twins;
}
