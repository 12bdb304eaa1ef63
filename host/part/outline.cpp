#include "host/part/outline.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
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
std::optional<Drawing> FindDrawing(const std::vector<double>& profile, const QORMathPlane& plane = {}) {
  return Draw(part::ListCorners(profile, plane), {0, 0, 1});
}

// The same from either end and either way round, a box from each of its sides too.
std::vector<Drawing> ListDirections(const Drawing& drawn) {
  std::vector<Drawing> directions;
  std::optional<Drawing> end = drawn;
  for (int ends = 0; end && ends < 3; ++ends, end = end->StartAtSide())
    for (const Drawing& start : {*end, end->StartAtOtherEnd()})
      directions.insert(directions.end(), {start, start.RunBack()});
  return directions;
}

// From a point to the one that follows it.
QORMathVector GetWay(const Corners& corners, std::size_t i) { return corners[(i + 1) % corners.size()] - corners[i]; }
bool RunAlike(const QORMathVector& way, const QORMathVector& other) {
  constexpr double alike = 0.9;
  return way * other >= alike * way.Norm() * other.Norm();
}
bool RunAlike(const Corners& corners, const Corners& others, const QORMath3x3Matrix& turn = {}) {
  for (std::size_t i = 0; i < corners.size(); ++i)
    if (!RunAlike(turn * GetWay(corners, i), GetWay(others, i))) return false;
  return true;
}

// Side by side, however each of them lies.
bool LookAlike(const Drawing& own, const Drawing& other) {
  return RunAlike(own.corners, other.corners, other.GetAxes() * own.GetAxes().Inverse());
}

// In a part that was turned or mirrored so.
Drawing Turn(const Drawing& drawn, const QORMath3x3Matrix& turn) {
  Drawing turned{{}, turn * drawn.up, drawn.faces};
  for (const QORMathPoint& corner : drawn.corners) turned.corners.push_back(QORMathTransformation(turn, {}) * corner);
  return turned;
}

// The other one as it would have been drawn the own way, in a part that lies as it did. None: it is another one.
std::optional<Drawing> DrawAlike(const Drawing& own, const Drawing& other) {
  std::optional<Drawing> best;
  double least = std::numeric_limits<double>::max();
  const auto consider = [&](const Drawing& way) {
    if (way.up * own.up <= 0 || !RunAlike(own.corners, way.corners)) return;
    const QORMathVector moved = FindMiddle(way.corners) - FindMiddle(own.corners);
    double missed = 0;
    for (std::size_t i = 0; i < own.corners.size(); ++i) missed += (own.corners[i] + moved).DistanceTo(way.corners[i]);
    if (missed >= least - QORGetDefaultTolerance().length) return;
    best = way;
    least = missed;
  };
  for (const Drawing& direction : ListDirections(other))
    for (int side = 0; side < direction.CountSides(); ++side) consider(direction.BeginAt(side));
  return best;
}

// As it would be if it reached as far as the other one.
Corners Stretch(Corners corners, const Corners& others) {
  for (double QORMathPoint::*const axis : {&QORMathPoint::x, &QORMathPoint::y, &QORMathPoint::z}) {
    const auto [low, high] = std::ranges::minmax(corners, {}, axis);
    const auto [lowThere, highThere] = std::ranges::minmax(others, {}, axis);
    const double length = high.*axis - low.*axis,
                 factor = length > QORGetDefaultTolerance().length ? (highThere.*axis - lowThere.*axis) / length : 1;
    for (QORMathPoint& each : corners) each.*axis = lowThere.*axis + factor * (each.*axis - low.*axis);
  }
  return corners;
}

// Whether the side that starts there lies on the line where the other one did.
bool LieOnOneLine(const Corners& corners, std::size_t i, const Corners& others, std::size_t j) {
  const QORMathVector side = GetWay(corners, i);
  const double near = QORGetDefaultTolerance().length * side.Norm();
  return side.IsParallel(GetWay(others, j)) && Cross(side, others[j] - corners[i]).Norm() < near;
}

// How much speaks for it that the sides that start there are one. That it lies on its former line tells more than that
// it is about as long, and near where it was: so others are by chance, as those of a groove.
double RateSides(const Corners& corners, std::size_t start, const Corners& others, std::size_t startThere) {
  for (std::size_t i = 0; i < pointsOfSide; ++i)
    if (!RunAlike(GetWay(corners, start + i), GetWay(others, startThere + i))) return 0;
  const QORMathPoint &from = corners[start], &to = corners[(start + pointsOfSide) % corners.size()],
                     &fromThere = others[startThere], &toThere = others[(startThere + pointsOfSide) % others.size()];
  const double length = from.DistanceTo(to), lengthThere = fromThere.DistanceTo(toThere), both = length + lengthThere,
               moved = from.DistanceTo(fromThere) + to.DistanceTo(toThere);
  if (both == 0) return 0;  // they make no face
  return std::min(length, lengthThere) / std::max(length, lengthThere) + both / (both + moved) +
         2 * LieOnOneLine(corners, start, others, startThere);
}

// The sides that are still there where an outline has lost some, or got new ones, in a part that lies as it did: both
// in their order, paired so that as much as possible speaks for it.
class RedrawnOutline {
 public:
  RedrawnOutline(const Drawing& own, const Drawing& other)
      : support_(own.CountSides(), std::vector<double>(other.faces.size())), gone_(own.CountSides()) {
    for (const Drawing& way : ListDirections(other)) {
      if (way.up * own.up <= 0 || FindTurn(way.corners) * FindTurn(own.corners) <= 0) continue;
      const Corners stretched = Stretch(way.corners, own.corners);
      Ratings ratings(own.CountSides(), std::vector<double>(way.CountSides()));
      for (std::size_t i = 0; i < ratings.size(); ++i)
        for (std::size_t j = 0; j < ratings[i].size(); ++j)
          ratings[i][j] = RateSides(own.corners, i * pointsOfSide, stretched, j * pointsOfSide);
      if (way.faces == other.faces && own.CountSides() == way.CountSides())
        for (std::size_t i = 0; i < ratings.size(); ++i) asNumbered_ += ratings[i][i];
      for (const auto& [rating, side, there] : ListSurest(ratings)) PairFrom(side, there, ratings, way);
    }
  }

  // The other one's by the own ones, as QORFaceName::Twin tells them. None: the numbers tell as much, or it is another
  // outline.
  std::vector<int> ListFaces() const {
    const double few = 0.75 * static_cast<double>(std::min(support_.size(), support_[0].size() - 2));
    if (best_ <= few || best_ < asNumbered_ + clearly) return {};
    std::vector<int> faces = {way_.faces.front()};
    for (std::size_t i = 0; i < support_.size(); ++i) faces.push_back(FindFace(i));
    faces.push_back(way_.faces.back());
    return faces;
  }

  // As QORFaceName::Twin tells them. A parted side becomes one of its pieces, if it was none.
  std::vector<std::pair<int, int>> ListPieces(std::vector<int>& faces) const {
    const std::size_t count = support_.size();
    std::vector<std::vector<bool>> lines;
    for (std::size_t i = 0; i < count; ++i) lines.push_back(FindLine(i));
    std::vector<std::pair<int, int>> all;
    for (std::size_t i = 0; i < count; ++i) {
      const std::vector<int> pieces = FindPieces(lines[(i + count - 1) % count], lines[i], lines[(i + 1) % count]);
      if (pieces.size() < 2) continue;
      int& face = faces[i + 1];
      if (std::ranges::find(pieces, face) == pieces.end()) face = pieces[0];
      for (const int piece : pieces)
        if (piece != face) all.emplace_back(static_cast<int>(i) + 1, piece);
    }
    return all;
  }

 private:
  using Ratings = std::vector<std::vector<double>>;  // of each own side with each one there
  static constexpr double clearly = 0.8;

  // The pairs of sides that have most likely stayed, from which on both outlines can be read, each after its rating.
  static std::vector<std::tuple<double, std::size_t, std::size_t>> ListSurest(const Ratings& ratings) {
    std::vector<std::tuple<double, std::size_t, std::size_t>> surest;
    for (std::size_t i = 0; i < ratings.size(); ++i) {
      const auto best = std::ranges::max_element(ratings[i]);
      if (*best > 0) surest.emplace_back(*best, i, best - ratings[i].begin());
    }
    std::ranges::sort(surest, std::greater());
    constexpr std::size_t enough = 16;
    if (surest.size() > enough) surest.resize(enough);
    return surest;
  }

  void PairFrom(std::size_t first, std::size_t firstThere, const Ratings& ratings, const Drawing& way) {
    const std::vector<int>& faces = way.faces;
    const std::size_t count = ratings.size(), countThere = ratings[0].size();
    const auto rate = [&](std::size_t i, std::size_t j) {
      return ratings[(first + i) % count][(firstThere + j) % countThere];
    };
    // How well the sides before and after them can be paired.
    Ratings before(count + 1, std::vector<double>(countThere + 1)), after = before;
    for (std::size_t i = 0; i < count; ++i)
      for (std::size_t j = 0; j < countThere; ++j)
        before[i + 1][j + 1] = std::max({before[i][j + 1], before[i + 1][j], before[i][j] + rate(i, j)});
    for (std::size_t i = count; i-- > 0;)
      for (std::size_t j = countThere; j-- > 0;)
        after[i][j] = std::max({after[i + 1][j], after[i][j + 1], after[i + 1][j + 1] + rate(i, j)});
    for (std::size_t i = 0; i < count; ++i) {
      const std::size_t side = (first + i) % count;
      for (std::size_t j = 0; j <= countThere; ++j) {
        gone_[side] = std::max(gone_[side], before[i][j] + after[i + 1][j]);
        if (j == countThere || rate(i, j) == 0) continue;
        double& support = support_[side][faces[(firstThere + j) % countThere + 1]];
        support = std::max(support, before[i][j] + rate(i, j) + after[i + 1][j + 1]);
      }
    }
    if (after[0][0] <= best_) return;
    best_ = after[0][0];
    way_ = way;
  }

  // Which sides there lie on the straight line on which an own one lies now. None: it is gone, or on any of several.
  std::vector<bool> FindLine(std::size_t side) const {
    const std::vector<double>& support = support_[side];
    const double best = std::ranges::max(support);
    std::vector<bool> line(way_.CountSides());
    if (best < gone_[side] + clearly) return line;
    std::vector<std::size_t> likely;
    for (std::size_t j = 0; j < line.size(); ++j)
      if (support[way_.faces[j + 1]] > best - clearly) likely.push_back(j);
    if (likely.empty()) return line;
    for (std::size_t j = 0; j < line.size(); ++j) line[j] = j == likely[0] || IsOnLine(way_.corners, likely[0], j);
    const bool isOne = std::ranges::all_of(likely, [&](std::size_t j) { return line[j]; });
    return isOne ? line : std::vector<bool>(line.size());
  }
  static bool IsOnLine(const Corners& corners, std::size_t side, std::size_t other) {
    const std::size_t start = side * pointsOfSide, first = other * pointsOfSide;
    for (std::size_t i = first; i < first + pointsOfSide; ++i)
      if (!RunAlike(GetWay(corners, start), GetWay(corners, i)) || !LieOnOneLine(corners, start, corners, i))
        return false;
    return true;
  }
  // Whether a groove begins where a side ends. A boss may as well stand between two sides.
  static bool LeadsInwards(const Corners& corners, std::size_t side) {
    const std::size_t end = (side + 1) * pointsOfSide % corners.size();
    return Cross(FindTurn(corners), GetWay(corners, side * pointsOfSide)) * GetWay(corners, end) > 0;
  }
  // What grooves have left there of a side: all on its line, from the side before it to the one after it. The corners
  // between them may have been cut since.
  std::vector<int> FindPieces(const std::vector<bool>& before, const std::vector<bool>& line,
                              const std::vector<bool>& after) const {
    const std::size_t count = line.size();
    const auto isStart = [&](std::size_t i) {
      return line[i] && (before[(i + count - 1) % count] || before[(i + count - 2) % count]);
    };
    std::size_t first = 0;
    while (first < count && !isStart(first)) ++first;
    std::vector<int> pieces;
    for (std::size_t i = first; first < count && i < first + count; ++i) {
      if (!line[i % count]) continue;
      pieces.push_back(way_.faces[i % count + 1]);
      if (after[(i + 1) % count] || after[(i + 2) % count]) return pieces;
      if (!LeadsInwards(way_.corners, i % count)) return {};
    }
    return {};
  }

  // Nowhere: it is gone, or may be one of several.
  int FindFace(std::size_t side) const {
    const std::vector<double>& support = support_[side];
    const auto best = std::ranges::max_element(support);
    const auto isClear = [&](double other) { return *best >= other + clearly; };
    const bool isOne = isClear(gone_[side]) && std::ranges::count_if(support, std::not_fn(isClear)) == 1;
    return isOne ? static_cast<int>(best - support.begin()) : QORFaceName::Twin::nowhere;
  }

  Ratings support_;           // the best order in which an own side is that face there
  std::vector<double> gone_;  // and in which it is none
  double best_ = 0, asNumbered_ = 0;
  Drawing way_;  // the other one, as it fits best
};

// As QORFaceName::Twin tells it, of which the numbers of these faces are told.
QORFaceName::Twin Describe(const Drawing& other, const Drawing& way, std::vector<int> faces) {
  QORFaceName::Twin twin(0, std::move(faces));
  const QORMath3x3Matrix axes = other.GetAxes().Inverse() * way.GetAxes();
  for (int i : {0, 1, 2}) twin.axes[i] = {axes.GetColumn(i).x, axes.GetColumn(i).y, axes.GetColumn(i).z};
  return twin;
}

QORFaceName::Twin MatchRedrawn(const Drawing& own, const Drawing& other) {
  const RedrawnOutline redrawn(own, other);
  std::vector<int> faces = redrawn.ListFaces();
  if (faces.empty()) return {};
  std::vector<std::pair<int, int>> pieces = redrawn.ListPieces(faces);
  QORFaceName::Twin twin = Describe(other, own, std::move(faces));
  twin.pieces = std::move(pieces);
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

bool HasSameLengths(const Drawing& own, const Drawing& other) {
  for (std::size_t i = 0; i < own.corners.size(); ++i)
    if (std::abs(GetWay(own.corners, i).Norm() - GetWay(other.corners, i).Norm()) > QORGetDefaultTolerance().length)
      return false;
  return true;
}

// It was drawn anew where it had been, from another corner on or the other way round. With the same lengths it has
// rather been turned.
bool IsBegunElsewhere(const Drawing& own, const Drawing& other) {
  if (HasSameLengths(own, other)) return false;
  for (const Drawing& way : {other, other.RunBack()})
    for (int side = 0; side < way.CountSides(); ++side)
      if (RunAlike(own.corners, way.BeginAt(side).corners)) return true;
  return false;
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
  if (own->CountSides() != there->CountSides()) return false;
  if (RunAlike(own->corners, there->corners)) return true;
  return LookAlike(*own, *there) && !IsBegunElsewhere(*own, *there);
}

std::vector<int> part::PairFaces(const std::vector<double>& profile, const std::vector<double>& other,
                                 const QORMathPlane& plane) {
  const std::optional<Drawing> own = FindDrawing(profile), there = FindDrawing(other, plane);
  if (!own || !there) return {};
  const std::vector<int> faces = RedrawnOutline(*own, *there).ListFaces();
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
