#include "host/part/redrawn_outline.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <tuple>

#include "host/part/equal_groups.h"
#include "host/part/laid_outlines.h"

namespace part {

namespace {

// Both in their order, paired so that as much as possible speaks for it.
class RedrawnOutline {
 public:
  RedrawnOutline(const DrawnPad& own, const DrawnPad& other)
      : own_(own), support_(own.CountSides(), std::vector<double>(other.faces.size())), gone_(own.CountSides()) {
    for (const DrawnPad& way : ListDirectionsAs(own, other)) {
      const Ratings ratings = RateSides(LaidOutlines::Lay(own.corners, way.corners), own, way);
      if (way.faces == other.faces && own.CountSides() == way.CountSides() && !HaveLeft(ratings))
        for (std::size_t i = 0; i < ratings.size(); ++i) asNumbered_ += ratings[i][i];
      for (const auto& [rating, side, there] : ListSurest(ratings)) PairFrom(side, there, ratings, way);
    }
  }

  bool IsAnother() const {
    const double few = 0.75 * static_cast<double>(std::min(support_.size(), support_[0].size() - 2));
    return best_ <= few;
  }
  // As PairSides tells them.
  std::vector<int> ListFaces() const {
    if (best_ < asNumbered_ + clearly) return {};
    std::vector<int> faces = {way_.faces.front()};
    for (std::size_t i = 0; i < support_.size(); ++i) faces.push_back(FindFace(i));
    faces.push_back(way_.faces.back());
    return faces;
  }

  // As QORFaceName::Twin tells them. A parted side becomes one of its pieces, if it was none.
  std::vector<std::pair<int, int>> ListPieces(std::vector<int>& faces) const {
    const std::size_t count = support_.size();
    const std::vector<std::vector<bool>> lines = ListLines(), beside = ListLinesBeside(lines);
    std::vector<std::pair<int, int>> all;
    for (std::size_t i = 0; i < count; ++i) {
      const std::vector<int> pieces = FindPieces(beside[(i + count - 1) % count], lines[i], beside[(i + 1) % count]);
      if (pieces.size() < 2) continue;
      int& face = faces[i + 1];
      if (std::ranges::find(pieces, face) == pieces.end()) face = pieces[0];
      for (const int piece : pieces)
        if (piece != face) all.emplace_back(static_cast<int>(i) + 1, piece);
    }
    return all;
  }
  // Sides that may be any of several on their line, as other grooves part that now, but for their corner with a
  // neighbour: each with the one that has this corner there. The ground of a groove goes with that.
  std::vector<std::pair<int, int>> ListAtCorners() const {
    const std::size_t count = support_.size();
    const std::vector<std::vector<bool>> lines = ListLines(), beside = ListLinesBeside(lines);
    std::vector<std::pair<int, int>> all;
    for (std::size_t i = 0; i < count; ++i) {
      const bool isGround = TurnsInward(i) && TurnsInward((i + 1) % count);
      if (isGround || ListLikely(i).size() < 2) continue;
      const int face = FindAtCorner(beside[(i + count - 1) % count], lines[i], beside[(i + 1) % count]);
      if (face != QORFaceName::Twin::nowhere) all.emplace_back(static_cast<int>(i) + 1, face);
    }
    return all;
  }

 private:
  using Ratings = std::vector<std::vector<double>>;  // of each own side with each one there
  static constexpr double clearly = 0.8;

  static Ratings RateSides(const LaidOutlines& laid, const DrawnPad& own, const DrawnPad& other) {
    Ratings ratings(own.CountSides(), std::vector<double>(other.CountSides()));
    for (std::size_t i = 0; i < ratings.size(); ++i)
      for (std::size_t j = 0; j < ratings[i].size(); ++j) ratings[i][j] = laid.Rate(i, j);
    return ratings;
  }

  // Some are elsewhere now while others are in their place, as where one notch is gone and another one was cut.
  static bool HaveLeft(const Ratings& ratings) {
    for (std::size_t i = 0; i < ratings.size(); ++i)
      if (ratings[i][i] < LaidOutlines::inPlace && std::ranges::max(ratings[i]) > LaidOutlines::inPlace) return true;
    return false;
  }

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

  void PairFrom(std::size_t first, std::size_t firstThere, const Ratings& ratings, const DrawnPad& way) {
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
    ratings_ = ratings;
  }

  // How much more has to speak for a face than for any other one, or for none. Where a side stands exactly as it did,
  // one that is level with it is new, however near. A box that is drawn from elsewhere has the face at an end.
  double GetMargin(std::size_t side, int face) const {
    constexpr double slightly = 0.01;
    const std::vector<double>& ratings = ratings_[side];
    const std::size_t there = std::ranges::find(way_.faces, face) - way_.faces.begin() - 1;
    return there < ratings.size() && ratings[there] > LaidOutlines::unmoved - slightly ? slightly : clearly;
  }
  // The faces that a side may be now. None: it is gone.
  std::vector<int> ListLikely(std::size_t side) const {
    const std::vector<double>& support = support_[side];
    const auto best = std::ranges::max_element(support);
    const double margin = GetMargin(side, static_cast<int>(best - support.begin()));
    if (*best < gone_[side] + margin) return {};
    const double least = *best - margin;
    std::vector<int> likely;
    for (std::size_t face = 0; face < support.size(); ++face)
      if (support[face] > least) likely.push_back(static_cast<int>(face));
    return likely;
  }
  // Which sides there lie on the straight line on which an own one lies now. None: it is gone, or on any of several.
  std::vector<bool> FindLine(std::size_t side) const {
    const std::vector<int> faces = ListLikely(side);
    std::vector<bool> line(way_.CountSides());
    std::vector<std::size_t> likely;
    for (std::size_t j = 0; j < line.size(); ++j)
      if (std::ranges::count(faces, way_.faces[j + 1]) > 0) likely.push_back(j);
    if (likely.empty()) return line;
    for (std::size_t j = 0; j < line.size(); ++j)
      line[j] = j == likely[0] || IsOnLine(way_.corners, likely[0], way_.corners, j);
    const bool isOne = std::ranges::all_of(likely, [&](std::size_t j) { return line[j]; });
    return isOne ? line : std::vector<bool>(line.size());
  }
  bool TurnsInward(std::size_t side) const {  // where it starts
    return GetTurn(own_.corners, side * pointsOfSide) * FindTurn(own_.corners) < 0;
  }
  std::vector<std::vector<bool>> ListLines() const {
    std::vector<std::vector<bool>> lines;
    for (std::size_t i = 0; i < support_.size(); ++i) lines.push_back(FindLine(i));
    return lines;
  }
  // The same for the neighbours of a side: where another piece is what one was, it has still stayed on that line.
  std::vector<std::vector<bool>> ListLinesBeside(std::vector<std::vector<bool>> lines) const {
    for (std::size_t i = 0; i < lines.size(); ++i)
      if (std::ranges::count(lines[i], true) == 0)
        for (std::size_t j = 0; j < lines[i].size(); ++j) lines[i][j] = IsOnLine(own_.corners, i, way_.corners, j);
    return lines;
  }
  // Nowhere: none of the line has a corner with a neighbour, or several have.
  int FindAtCorner(const std::vector<bool>& before, const std::vector<bool>& line,
                   const std::vector<bool>& after) const {
    const std::size_t count = line.size();
    int found = QORFaceName::Twin::nowhere;
    for (std::size_t j = 0; j < count; ++j) {
      if (!line[j] || (!before[(j + count - 1) % count] && !after[(j + 1) % count])) continue;
      if (found != QORFaceName::Twin::nowhere) return QORFaceName::Twin::nowhere;
      found = way_.faces[j + 1];
    }
    return found;
  }
  // What grooves or lugs have left there of a side: all on its line, from the side before it to the one after it. The
  // corners between them may have been cut since. Where only a point parts it, these are sides of their own.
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
      if (line[(i + 1) % count]) return {};
    }
    return {};
  }

  // Nowhere: it is gone, or may be one of several.
  int FindFace(std::size_t side) const {
    const std::vector<int> likely = ListLikely(side);
    const bool isOne = likely.size() == 1 && !IsOfOtherRing(side, likely[0]);
    return isOne ? likely[0] : QORFaceName::Twin::nowhere;
  }
  // A ring may have got another number of equal sides, as a star wheel with more pockets. Those that have turned then
  // may be any of their neighbours.
  bool IsOfOtherRing(std::size_t side, int face) const {
    const std::size_t there = std::ranges::find(way_.faces, face) - way_.faces.begin() - 1;
    if (GetMiddle(own_.corners, side).IsParallel(GetMiddle(way_.corners, there))) return false;
    const auto [fewer, more] = std::minmax({CountEqual(own_.corners, side), CountEqual(way_.corners, there)});
    constexpr int few = 2;
    return fewer != more && more > few;
  }
  static int CountEqual(const Corners& corners, std::size_t side) {
    const double length = GetMiddle(corners, side).Norm();
    int count = 0;
    for (std::size_t i = 0; i < corners.size() / pointsOfSide; ++i)
      count += std::abs(GetMiddle(corners, i).Norm() - length) < QORGetDefaultTolerance().length;
    return count;
  }
  // The middle third of a side: that of an arc runs as its chord does.
  static QORMathVector GetMiddle(const Corners& corners, std::size_t side) {
    return GetWay(corners, side * pointsOfSide + 1);
  }

  const DrawnPad& own_;
  Ratings support_;           // the best order in which an own side is that face there
  std::vector<double> gone_;  // and in which it is none
  double best_ = 0, asNumbered_ = 0;
  DrawnPad way_;     // the other one, as it fits best
  Ratings ratings_;  // of its sides
};

// A land that new groups have parted: each own side with a further piece of it, between what its neighbours have
// become. From end to end they are as long as it was: else the part has also got longer or shorter there.
std::vector<std::pair<int, int>> ListPartedLands(const std::vector<int>& sides, const Corners& own,
                                                 const Corners& others) {
  const int count = static_cast<int>(sides.size()), countThere = static_cast<int>(others.size() / pointsOfSide);
  const auto getSpan = [](const Corners& corners, int first, int end) {
    return corners[end % (corners.size() / pointsOfSide) * pointsOfSide] -
           corners[first % (corners.size() / pointsOfSide) * pointsOfSide];
  };
  std::vector<std::pair<int, int>> pieces;
  for (int i = 0; i < count; ++i) {
    const int before = sides[(i + count - 1) % count], side = sides[i], after = sides[(i + 1) % count];
    if (std::min({before, side, after}) < 0 ||
        (getSpan(own, i, i + 1) - getSpan(others, before + 1, after)).Norm() > QORGetDefaultTolerance().length)
      continue;
    for (int piece = (before + 1) % countThere; piece != after; piece = (piece + 1) % countThere)
      if (piece != side && IsOnLine(others, side, others, piece)) pieces.emplace_back(i, piece);
  }
  return pieces;
}

// None: there is more to it than the groups in its rows.
std::optional<QORFaceName::Twin> PairFacesOfGroups(const DrawnPad& own, const DrawnPad& other) {
  for (const DrawnPad& way : ListDirectionsAs(own, other)) {
    std::optional<std::vector<int>> sides = PairGroups(own.corners, way.corners);
    if (!sides) continue;
    if (const auto back = PairGroups(way.corners, own.corners))
      for (const auto& [side, piece] : ListPartedLands(*back, way.corners, own.corners))
        if ((*sides)[piece] < 0) (*sides)[piece] = side;
    QORFaceName::Twin twin(0, {way.faces.front()});
    for (const int side : *sides) twin.faces.push_back(side < 0 ? side : way.faces[side + 1]);
    twin.faces.push_back(way.faces.back());
    for (const auto& [side, piece] : ListPartedLands(*sides, own.corners, way.corners))
      twin.pieces.emplace_back(side + 1, way.faces[piece + 1]);
    return twin;
  }
  return {};
}

// Where a groove is gone, all that it had left of a side is that side again.
void JoinPieces(const DrawnPad& own, const DrawnPad& other, std::vector<int>& faces) {
  const RedrawnOutline back(other, own);
  std::vector<int> former = back.ListFaces();
  if (former.empty()) return;
  const auto join = [&](int piece, int side) {
    if (faces[piece] == QORFaceName::Twin::nowhere) faces[piece] = side;
  };
  for (const auto& [side, piece] : back.ListPieces(former)) {
    join(piece, side);
    join(former[side], side);
  }
  for (const auto& [side, face] : back.ListAtCorners()) join(face, side);
}

}  // namespace

std::optional<QORFaceName::Twin> PairSides(const DrawnPad& own, const DrawnPad& other) {
  if (auto twin = PairFacesOfGroups(own, other)) return twin;
  const RedrawnOutline redrawn(own, other);
  if (redrawn.IsAnother()) return {};
  QORFaceName::Twin twin(0, redrawn.ListFaces());
  if (twin.faces.empty()) return twin;
  twin.pieces = redrawn.ListPieces(twin.faces);
  for (const auto& [side, face] : redrawn.ListAtCorners())
    if (twin.faces[side] == QORFaceName::Twin::nowhere) twin.faces[side] = face;
  JoinPieces(own, other, twin.faces);
  return twin;
}

}  // namespace part
