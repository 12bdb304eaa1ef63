#include "host/part/outline.h"

#include <cmath>
#include <map>
#include <optional>
#include <string>
#include <utility>

#include "host/features/fields.h"
#include "host/features/revisions.h"
#include "host/math/math3d.h"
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

// As QORFaceName::Twin tells it: one of them draws the line that closes the other.
int CompareLengths(const QORFeature& feature, const QORFeature& counterpart) {
  const std::vector<double> own = QORFields(&feature).GetReals("Profile"),
                            there = QORFields(&counterpart).GetReals("Profile");
  constexpr std::size_t line = 3;
  if (there.size() == own.size() + line && IsClosed(there) && !IsClosed(own)) return line;
  if (own.size() == there.size() + line && IsClosed(own) && !IsClosed(there)) return -static_cast<int>(line);
  return 0;
}

// Of an outline that has only straight sides; else none.
Corners ListCorners(const QORFields& feature) {
  constexpr double straight = 1;
  const std::vector<double> profile = feature.GetReals("Profile");
  const std::optional<QORMathPlane> plane = FindPlane(feature);
  if (!plane || profile.size() < 8 || profile.size() % 3 != 2) return {};
  Corners corners = {plane->EvalPoint(profile[0], profile[1])};
  for (std::size_t i = 2; i < profile.size(); i += 3) {
    if (profile[i] != straight) return {};
    corners.push_back(plane->EvalPoint(profile[i + 1], profile[i + 2]));
  }
  if (IsClosed(profile)) corners.pop_back();
  return corners;
}

QORMathPoint FindMiddle(const Corners& corners) {
  QORMathVector sum;
  for (const QORMathPoint& corner : corners) sum += corner - QORMathPoint();
  return QORMathPoint() + 1.0 / static_cast<double>(corners.size()) * sum;
}

// From where a feature starts to where it ends: all holes of a part may start in the plane about which it was mirrored.
struct Reach {
  // A hole may have been drilled from the other side.
  double DistanceTo(const Reach& other) const {
    return std::min(start.DistanceTo(other.start) + end.DistanceTo(other.end),
                    start.DistanceTo(other.end) + end.DistanceTo(other.start));
  }
  friend Reach operator*(const QORMathTransformation& motion, const Reach& reach) {
    return {motion * reach.start, motion * reach.end};
  }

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

// Which corner of the other outline is the first one here, and whether they follow in the same order.
struct Order {
  std::size_t Get(std::size_t corner) const { return (first + (isReversed ? count - corner % count : corner)) % count; }
  int GetSide(std::size_t side) const { return static_cast<int>(Get(isReversed ? side + 1 : side)) + 1; }
  Corners Arrange(const Corners& others) const {
    Corners arranged;
    for (std::size_t i = 0; i < count; ++i) arranged.push_back(others[Get(i)]);
    return arranged;
  }

  std::size_t count, first = 0;
  bool isReversed = false;
};

bool HaveSameDirections(const Corners& corners, const Corners& others) {
  constexpr double alike = 0.9;
  for (std::size_t i = 0, next = 1; i < corners.size(); ++i, next = (i + 1) % corners.size()) {
    const QORMathVector side = corners[next] - corners[i], other = others[next] - others[i];
    if (side * other < alike * side.Norm() * other.Norm()) return false;
  }
  return true;
}

// What takes the first sides of one outline to those of the other.
QORMathTransformation FindMotion(const Corners& corners, const Corners& others) {
  const auto findAxes = [](const Corners& all) {
    const QORMathDirection along = all[1] - all[0];
    const QORMathVector next = all[2] - all[1];
    return std::pair(along, QORMathDirection(next - next * along * along));
  };
  const auto [along, across] = findAxes(corners);
  const auto [alongThere, acrossThere] = findAxes(others);
  // Its upper side stays above.
  const QORMathVector normal = Cross(along, across), crossed = Cross(alongThere, acrossThere),
                      normalThere = crossed * normal < 0 ? -crossed : crossed;
  const QORMath3x3Matrix turn =
      QORMath3x3Matrix(alongThere, acrossThere, normalThere) * QORMath3x3Matrix(along, across, normal).Inverse();
  return {turn, (FindMiddle(others) - QORMathPoint()) - turn * (FindMiddle(corners) - QORMathPoint())};
}

// Where the other features of both parts stand.
class Surroundings {
 public:
  Surroundings(const QORFeature& feature, const QORFeature& counterpart) {
    QORDocument& document = *counterpart.GetContainer()->GetDocument();
    for (const QORBaseUnknown_var& each : QORFields(part::ToolOf(&feature)).GetObjects("Features")) {
      const QORFeature& other = *QORFeature::Of(each);
      const QORFeature* const there = &other == &feature ? nullptr : QORRevisions::FindCounterpart(other, document);
      const std::optional<Reach> place = there ? FindReach(other) : std::nullopt,
                                 placeThere = there ? FindReach(*there) : std::nullopt;
      if (place && placeThere) places_.emplace_back(*place, *placeThere);
      if (places_.size() == enough) break;
    }
  }
  bool AreEmpty() const { return places_.empty(); }
  // How far they are from where the motion would have taken them. It may have left the origin of the part where it was:
  // a left hand with other sizes has its middle elsewhere.
  double Miss(const QORMathTransformation& motion) const {
    return std::min(Sum(motion), Sum({motion.GetMatrix(), {}}));
  }

 private:
  double Sum(const QORMathTransformation& motion) const {
    double sum = 0;
    for (const auto& [place, there] : places_) sum += (motion * place).DistanceTo(there);
    return sum;
  }

  static constexpr std::size_t enough = 12;
  std::vector<std::pair<Reach, Reach>> places_;
};

bool AreClose(const Corners& corners, const Corners& others) {
  return FindMiddle(corners).DistanceTo(FindMiddle(others)) < corners[0].DistanceTo(corners[2]) / 4;
}

// The order in which both look alike, in a part that lies as it did, or was moved or mirrored as a whole.
Order FindOrder(const Corners& corners, const Corners& others, const Surroundings& around) {
  Order best{others.size()};
  if (around.AreEmpty() && !AreClose(corners, others)) return best;
  // At a draw the part lies as it did. What tells that it has moved must be clearer than the numbers.
  const double near = QORGetDefaultTolerance().length;
  std::pair least(around.Miss(FindMotion(corners, others)) + near, 0.0);
  for (std::size_t first = 0; first < others.size(); ++first)
    for (const bool isReversed : {false, true}) {
      const Order order{others.size(), first, isReversed};
      const Corners arranged = order.Arrange(others);
      const bool isAtRest = HaveSameDirections(corners, arranged);
      const QORMathTransformation motion = isAtRest ? QORMathTransformation() : FindMotion(corners, arranged);
      Corners taken;
      double moved = 0;
      for (std::size_t i = 0; i < corners.size(); ++i) {
        taken.push_back(motion * corners[i]);
        moved += corners[i].DistanceTo(arranged[i]);
      }
      if (!HaveSameDirections(taken, arranged)) continue;
      const std::pair missed(isAtRest ? around.Miss(motion) : 2 * around.Miss(motion) + near, moved);
      if (missed >= least) continue;
      best = order;
      least = missed;
    }
  return best;
}

// As QORFaceName::Twin tells it.
std::array<double, 2> FindStart(const Corners& corners, const Corners& arranged) {
  QORMathVector turn;
  for (std::size_t i = 1; i < corners.size(); ++i) turn += Cross(corners[i - 1] - corners[0], corners[i] - corners[0]);
  const QORMathDirection first = corners[1] - corners[0], out = Cross(first, turn), there = arranged[1] - arranged[0];
  return {there * first, there * out};
}

QORFaceName::Twin Match(const QORFeature& feature, const QORFeature& counterpart) {
  if (feature.IsAKindOf("PrtShaft")) return part::MatchTurned(feature, counterpart);
  const Corners corners = ListCorners(QORFields(&feature)), others = ListCorners(QORFields(&counterpart));
  if (corners.empty() || corners.size() != others.size()) return {};
  if (HaveSameDirections(corners, others) && AreClose(corners, others)) return {};
  const Order order = FindOrder(corners, others, Surroundings(feature, counterpart));
  QORFaceName::Twin twin;
  if (order.first == 0 && !order.isReversed) return twin;
  for (std::size_t i = 0; i < corners.size(); ++i) twin.sides.push_back(order.GetSide(i));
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
    twin.longer = CompareLengths(feature, counterpart);
  }
  twin.number = number;
  return twin;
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
