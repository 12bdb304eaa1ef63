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

constexpr std::size_t pointsOfSide = 3;

// From the same place on, whatever plane it was drawn in.
Corners ListCornersOfCircle(const QORMathPoint& centre, double radius, const QORMathDirection& axis) {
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

Corners ListCorners(const QORFields& feature) {
  const std::optional<QORMathPlane> plane = FindPlane(feature);
  return plane ? part::ListCorners(feature.GetReals("Profile"), *plane) : Corners();
}

QORMathPoint FindMiddle(const Corners& corners) {
  QORMathVector sum;
  for (const QORMathPoint& corner : corners) sum += corner - QORMathPoint();
  return QORMathPoint() + 1.0 / static_cast<double>(corners.size()) * sum;
}

// A box from three edges at a corner.
Corners ListCornersOfBox(const QORMathPoint& start, const QORMathVector& along, const QORMathVector& across) {
  Corners corners;
  QORMathPoint last = start;
  for (const QORMathVector& side : {along, across, -along, -across})
    for (std::size_t i = 0; i < pointsOfSide; ++i, last += 1.0 / pointsOfSide * side) corners.push_back(last);
  return corners;
}

bool AreSame(const Corners& corners, const Corners& others) {
  return std::ranges::equal(corners, others, [](const QORMathPoint& a, const QORMathPoint& b) {
    return a.DistanceTo(b) < QORGetDefaultTolerance().length;
  });
}

// What an outline was swept to, as it was drawn, or as someone else would have drawn the same.
struct Drawing {
  int CountSides() const { return static_cast<int>(faces.size()) - 2; }

  // The way along the first side that has a length, the one out of the outline there, and the one to the other end.
  QORMath3x3Matrix GetAxes() const {
    const auto isElsewhere = [&](const QORMathPoint& each) {
      return each.DistanceTo(corners[0]) > QORGetDefaultTolerance().length;
    };
    const QORMathDirection along = *std::ranges::find_if(corners, isElsewhere) - corners[0];
    return {along, QORMathDirection(Cross(along, FindTurn(corners))), QORMathDirection(up)};
  }

  Drawing BeginAt(int side) const {
    Drawing other = *this;
    std::ranges::rotate(other.corners, other.corners.begin() + side * static_cast<int>(pointsOfSide));
    std::rotate(other.faces.begin() + 1, other.faces.begin() + 1 + side, other.faces.end() - 1);
    return other;
  }
  Drawing RunBack() const {
    Drawing other = *this;
    std::reverse(other.corners.begin() + 1, other.corners.end());
    std::reverse(other.faces.begin() + 1, other.faces.end() - 1);
    return other;
  }
  Drawing StartAtOtherEnd() const {
    Drawing other{corners, -up, faces};
    for (QORMathPoint& corner : other.corners) corner += up;
    std::swap(other.faces.front(), other.faces.back());
    return other;
  }
  // A box can be drawn from each of its sides. None: it isn't one.
  std::optional<Drawing> StartAtSide() const {
    if (CountSides() != 4) return {};
    const QORMathVector along = corners[pointsOfSide] - corners[0], across = corners[3 * pointsOfSide] - corners[0];
    if (!along.IsOrthogonal(across) || !AreSame(corners, ListCornersOfBox(corners[0], along, across))) return {};
    return Drawing{
        ListCornersOfBox(corners[0], across, up), along, {faces[4], faces[0], faces[3], faces[5], faces[1], faces[2]}};
  }

  Corners corners;
  QORMathVector up;        // from these to the other end
  std::vector<int> faces;  // the numbers of its start, its sides and its end
};

// None: its outline bounds nothing.
std::optional<Drawing> Draw(const Corners& corners, const QORMathVector& up) {
  if (corners.empty() || up.Norm() < QORGetDefaultTolerance().length) return {};
  std::vector<int> faces(corners.size() / pointsOfSide + 2);
  std::iota(faces.begin(), faces.end(), 0);
  return Drawing{corners, up, faces};
}
std::optional<Drawing> FindDrawing(const QORFields& pad) {
  const std::optional<QORMathPlane> plane = FindPlane(pad);
  return plane ? Draw(ListCorners(pad), pad.GetReal("Size") * plane->GetNormal()) : std::nullopt;
}
std::optional<Drawing> FindDrawing(const std::vector<double>& profile) {
  return Draw(part::ListCorners(profile, {}), {0, 0, 1});
}

// All ways to draw the same.
std::vector<Drawing> ListWays(const Drawing& drawn) {
  std::vector<Drawing> ends = {drawn}, ways;
  while (ends.size() < 3)
    if (const std::optional<Drawing> next = ends.back().StartAtSide())
      ends.push_back(*next);
    else
      break;
  for (const Drawing& end : ends)
    for (const Drawing& start : {end, end.StartAtOtherEnd()})
      for (const Drawing& way : {start, start.RunBack()})
        for (int side = 0; side < way.CountSides(); ++side) ways.push_back(way.BeginAt(side));
  return ways;
}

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

// In a part that was turned or mirrored so.
Drawing Turn(const Drawing& drawn, const QORMath3x3Matrix& turn) {
  Drawing turned{{}, turn * drawn.up, drawn.faces};
  for (const QORMathPoint& corner : drawn.corners) turned.corners.push_back(QORMathTransformation(turn, {}) * corner);
  return turned;
}

// Side by side, however each of them lies.
bool LookAlike(const Drawing& own, const Drawing& other) {
  const QORMath3x3Matrix turn = other.GetAxes() * own.GetAxes().Inverse();
  return HaveSameDirections(Turn(own, turn).corners, other.corners);
}

// The other one as it would have been drawn the own way, in a part that lies as it did. None: it is another one.
std::optional<Drawing> DrawAlike(const Drawing& own, const Drawing& other) {
  std::optional<Drawing> best;
  double least = std::numeric_limits<double>::max();
  for (const Drawing& way : ListWays(other)) {
    if (way.up * own.up <= 0 || !HaveSameDirections(own.corners, way.corners)) continue;
    const QORMathVector moved = FindMiddle(way.corners) - FindMiddle(own.corners);
    double missed = 0;
    for (std::size_t i = 0; i < own.corners.size(); ++i) missed += (own.corners[i] + moved).DistanceTo(way.corners[i]);
    if (missed >= least - QORGetDefaultTolerance().length) continue;
    best = way;
    least = missed;
  }
  return best;
}

// Of each side: whether nothing lies beyond it.
std::vector<bool> ListOuterSides(const Corners& corners) {
  const QORMathVector turn = FindTurn(corners);
  std::vector<bool> areOuter;
  for (std::size_t i = 0; i < corners.size(); i += pointsOfSide) {
    const QORMathVector out = Cross(corners[i + 1] - corners[i], turn);
    const double near = QORGetDefaultTolerance().length * out.Norm();
    areOuter.push_back(
        std::ranges::all_of(corners, [&](const QORMathPoint& each) { return (each - corners[i]) * out <= near; }));
  }
  return areOuter;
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
        areOuter_(ListOuterSides(corners)),
        areOuterThere_(ListOuterSides(others)),
        before_(count_ + 1, std::vector<int>(countThere_ + 1)),
        after_(before_) {
    for (std::size_t i = 1; i <= count_; ++i)
      for (std::size_t j = 1; j <= countThere_; ++j)
        before_[i][j] = std::max({before_[i - 1][j], before_[i][j - 1], before_[i - 1][j - 1] + Rate(i - 1, j - 1)});
    for (std::size_t i = count_; i-- > 0;)
      for (std::size_t j = countThere_; j-- > 0;)
        after_[i][j] = std::max({after_[i + 1][j], after_[i][j + 1], after_[i + 1][j + 1] + Rate(i, j)});
  }

  int GetRating() const { return before_[count_][countThere_]; }
  int GetRatingAsNumbered() const {
    int rating = 0;
    for (std::size_t i = 0; i < count_ && count_ == countThere_; ++i) rating += Rate(i, i);
    return rating;
  }
  // The other one's by the own ones, as QORFaceName::Twin tells them. None: it is another outline.
  std::vector<int> ListFaces() const {
    if (2 * GetRating() <= 3 * static_cast<int>(std::min(count_, countThere_))) return {};
    std::vector<int> faces = {0};
    for (std::size_t i = 0; i < count_; ++i) faces.push_back(FindSide(i));
    faces.push_back(static_cast<int>(countThere_) + 1);
    return faces;
  }

 private:
  // A corner that has stayed tells as much as a side that runs alike: others may run so by chance, as those of a groove
  // do, which lie further in.
  int Rate(std::size_t side, std::size_t other) const {
    const std::size_t start = side * pointsOfSide, startThere = other * pointsOfSide;
    for (std::size_t i = 0; i < pointsOfSide; ++i)
      if (!RunAlike(corners_, start + i, others_, startThere + i)) return 0;
    const auto hasStayed = [&](std::size_t by) {
      return corners_[(start + by) % corners_.size()].DistanceTo(others_[(startThere + by) % others_.size()]) <
             QORGetDefaultTolerance().length;
    };
    return 2 * (1 + hasStayed(0) + hasStayed(pointsOfSide)) + (areOuter_[side] && areOuterThere_[other]);
  }
  // Nowhere: it is gone, or may be one of several.
  int FindSide(std::size_t side) const {
    const int best = GetRating();
    int found = QORFaceName::Twin::nowhere;
    for (std::size_t j = 0; j <= countThere_; ++j) {
      if (before_[side][j] + after_[side + 1][j] == best) return QORFaceName::Twin::nowhere;
      const int rate = j < countThere_ ? Rate(side, j) : 0;
      if (!rate || before_[side][j] + rate + after_[side + 1][j + 1] != best) continue;
      if (found != QORFaceName::Twin::nowhere) return QORFaceName::Twin::nowhere;
      found = static_cast<int>(j) + 1;
    }
    return found;
  }

  const Corners &corners_, &others_;
  const std::size_t count_, countThere_;
  const std::vector<bool> areOuter_, areOuterThere_;
  std::vector<std::vector<int>> before_, after_;  // how well the sides before and after them can be paired
};

// As QORFaceName::Twin tells it, of which the numbers of these faces are told.
QORFaceName::Twin Describe(const Drawing& other, const Drawing& way, std::vector<int> faces) {
  QORFaceName::Twin twin(0, std::move(faces));
  const QORMath3x3Matrix axes = other.GetAxes().Inverse() * way.GetAxes();
  for (int i : {0, 1, 2}) twin.axes[i] = {axes.GetColumn(i).x, axes.GetColumn(i).y, axes.GetColumn(i).z};
  return twin;
}

// Where an outline has lost some sides, or got new ones, in a part that lies as it did.
QORFaceName::Twin MatchRedrawn(const Drawing& own, const Drawing& other) {
  int best = RedrawnOutline(own.corners, other.corners).GetRatingAsNumbered();
  QORFaceName::Twin twin;
  for (const Drawing& way : ListWays(other)) {
    if (way.up * own.up <= 0 || FindTurn(way.corners) * FindTurn(own.corners) <= 0) continue;
    const RedrawnOutline redrawn(own.corners, way.corners);
    if (redrawn.GetRating() < best || (redrawn.GetRating() == best && twin.faces.empty())) continue;
    std::vector<int> faces = redrawn.ListFaces();
    for (int& face : faces)
      if (face != QORFaceName::Twin::nowhere) face = way.faces[face];
    if (redrawn.GetRating() > best) {
      best = redrawn.GetRating();
      twin = Describe(other, way, std::move(faces));
      continue;
    }
    for (std::size_t i = 0; i < faces.size(); ++i)  // it may be either of them
      if (faces[i] != twin.faces[i]) twin.faces[i] = QORFaceName::Twin::nowhere;
  }
  return twin;
}

QORFaceName::Twin Match(const QORFeature& feature, const QORFeature& counterpart) {
  const QORMath3x3Matrix turn = QORRevisions::FindTurn(feature, counterpart);
  if (feature.IsAKindOf("PrtShaft")) return part::MatchTurned(feature, counterpart, turn);
  const std::optional<Drawing> own = FindDrawing(QORFields(&feature)), other = FindDrawing(QORFields(&counterpart));
  if (!own || !other) return {};
  const Drawing turned = Turn(*own, turn);
  if (own->CountSides() != other->CountSides()) return MatchRedrawn(turned, *other);
  if (const std::optional<Drawing> way = DrawAlike(turned, *other))
    return way->faces == other->faces ? QORFaceName::Twin() : Describe(*other, *way, way->faces);
  return LookAlike(*own, *other) ? QORFaceName::Twin() : MatchRedrawn(turned, *other);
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

std::vector<QORMathPoint> part::ListCorners(const std::vector<double>& profile, const QORMathPlane& plane) {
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
    if (count == 0 || count > (profile.size() - i) / 2) return {};
    std::vector<QORMathPoint2D> points = {last};
    for (; count > 0; --count, i += 2) points.emplace_back(profile[i], profile[i + 1]);
    addSide(points, isArc);
    last = points.back();
  }
  if (last.DistanceTo(start) > QORGetDefaultTolerance().length) addSide({last, start}, false);
  return FindTurn(corners).Norm() > QORGetDefaultTolerance().length ? corners : Corners();
}

QORFaceName::Twin part::FindTwin(const QORFeature& feature, const QORFeature& counterpart, int number) {
  QORFeatureContainer &own = *feature.GetContainer(), &other = *counterpart.GetContainer();
  const std::string place = other.GetDocument()->GetIdentifier().ConvertToChar() + counterpart.GetPlace();
  auto& [changes, twin] = own.GetFindings<KnownTwins>().all[{feature.GetNumber(), place}];
  const std::pair now(own.GetChangeCount(), other.GetChangeCount());
  if (std::exchange(changes, now) != now) {
    twin = Match(feature, counterpart);
    twin.longer = CompareLengths(feature, counterpart, !twin.faces.empty());
    NumberSides(feature, counterpart, twin);
  }
  twin.number = number;
  return twin;
}

bool part::HaveSameSides(const std::vector<double>& profile, const std::vector<double>& other) {
  const std::optional<Drawing> own = FindDrawing(profile), there = FindDrawing(other);
  if (!own || !there) return profile.size() == other.size() && !own == !there;
  return own->CountSides() == there->CountSides() && LookAlike(*own, *there);
}

std::vector<int> part::PairFaces(const std::vector<double>& profile, const std::vector<double>& other) {
  const std::optional<Drawing> own = FindDrawing(profile), there = FindDrawing(other);
  if (!own || !there) return {};
  const std::vector<int> faces = MatchRedrawn(*own, *there).faces;
  return faces.empty() && own->CountSides() == there->CountSides() ? own->faces : faces;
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
