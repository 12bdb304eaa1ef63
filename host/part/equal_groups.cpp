#include "host/part/equal_groups.h"

#include <algorithm>
#include <functional>
#include <ranges>
#include <set>
#include <tuple>
#include <utility>

#include "host/modeler/cell_name.h"
#include "host/part/matched_rows.h"
#include "host/part/row.h"

namespace part {

namespace {

// Of the sides from the start on, each as the one a period before it.
struct GroupRow {
  int GetEnd() const { return start + length; }
  int GetSide(int i, bool isForward) const { return isForward ? start + i : GetEnd() - 1 - i; }
  int CountSidesOfLast() const { return (length - 1) % period + 1; }

  int start, length, period;
};

class Outline {
 public:
  explicit Outline(const Corners& corners)
      : corners_(corners), count_(static_cast<int>(corners.size() / pointsOfSide)) {
    ListKinds();
    FindRows();
  }

  int Count() const { return count_; }
  const std::vector<GroupRow>& GetRows() const { return rows_; }
  // Two groups may be there by chance, but not where the other one has a row of them.
  void TakePairAsIn(const Outline& other) {
    if (!rows_.empty() || other.rows_.size() != 1) return;
    const GroupRow& row = other.rows_[0];
    const int sides = row.CountSidesOfLast();
    const auto isPair = [&](int start) {
      const auto isOfPair = [&](int i) {
        return RunsAs(start + i, other, row.start + i) && (i >= sides || IsSame(start + i, row.period));
      };
      return std::ranges::all_of(std::views::iota(0, row.period + sides), isOfPair);
    };
    const auto starts = std::views::iota(0, count_);
    if (const auto start = std::ranges::find_if(starts, isPair); start != starts.end())
      rows_.push_back({*start, row.period + sides, row.period});
  }

  QORMathPoint GetStart(int side) const { return corners_[side % count_ * pointsOfSide]; }
  // From the first group to the next one. Teeth of different lengths stand side by side, also when their ground slants.
  QORMathVector GetStep(const GroupRow& row) const {
    const QORMathVector step = GetStart(row.start + row.period) - GetStart(row.start);
    if (!IsFlank(row.start) || IsSame(row.start, row.period)) return step;
    const QORMathVector flank = QORMathDirection(GetWay(row.start, 0)), across = step - (step * flank) * flank;
    return 2 * across.Norm() > step.Norm() ? across : step;
  }
  std::pair<double, double> GetReach(const QORMathDirection& along) const {
    const auto [low, high] = std::ranges::minmax(corners_ | std::views::transform([&](const QORMathPoint& corner) {
                                                   return along * (corner - QORMathPoint());
                                                 }));
    return {low, high};
  }
  bool RunsAs(int side, const Outline& other, int there) const {
    return std::ranges::all_of(std::views::iota(std::size_t(0), pointsOfSide),
                               [&](std::size_t i) { return RunAlike(GetWay(side, i), other.GetWay(there, i)); });
  }

 private:
  QORMathVector GetWay(int side, std::size_t i) const {
    return part::GetWay(corners_, side % count_ * pointsOfSide + i);
  }
  // Each way from one side to another one is asked for, and there may be thousands.
  void ListKinds() {
    std::vector<int> firsts;
    for (int side = 0; side < count_; ++side) {
      const auto isAlike = [&](int other) {
        return std::ranges::all_of(std::views::iota(std::size_t(0), pointsOfSide), [&](std::size_t i) {
          return (GetWay(side, i) - GetWay(other, i)).Norm() < QORGetDefaultTolerance().length;
        });
      };
      const auto first = std::ranges::find_if(firsts, isAlike);
      kinds_.push_back(static_cast<int>(first - firsts.begin()));
      if (first == firsts.end()) firsts.push_back(side);
    }
  }
  bool IsSame(int side, int period) const { return kinds_[side % count_] == kinds_[(side + period) % count_]; }
  // As the one a period before it. But a land between two groups may have any length, as in a fretboard.
  bool IsRepeated(int side, int period) const {
    return IsSame(side, period) || (IsSame(side + count_ - 1, period) && IsSame(side + 1, period) && !IsBent(side) &&
                                    !IsBent(side + period) && RunsAs(side, *this, side + period));
  }
  bool IsBent(int side) const { return !IsStraight(corners_, side % count_ * pointsOfSide); }
  // More than two groups. Where rows overlap, the longer one counts: teeth along each fin are no row of their own. So
  // further groups have to stand beside the longest row, or to have all of it in each.
  void FindRows() {
    std::vector<GroupRow> all;
    int longest = 0;
    for (int period = 1; 2 * period + longest < count_; ++period)
      for (int start = 0; start < count_; ++start) {
        if (!IsRepeated(start, period) || IsRepeated(start + count_ - 1, period)) continue;
        int same = 1;
        while (same < count_ && IsRepeated(start + same, period)) ++same;
        if (same <= period || same + period > count_) continue;
        all.push_back({start, same + period, period});
        longest = std::max(longest, all.back().length);
      }
    std::ranges::stable_sort(all, std::greater(), &GroupRow::length);
    std::vector<bool> isTaken(count_);
    for (const GroupRow& row : all) {
      const auto sides = std::views::iota(row.start, row.GetEnd());
      if (std::ranges::any_of(sides, [&](int side) { return isTaken[side % count_]; })) continue;
      for (const int side : sides) isTaken[side % count_] = true;
      rows_.push_back(row);
    }
    // Two sides are a step of a stair, whose last one goes with the landing, or a point of a jagged edge. But one that
    // is bent is a scallop, or a round groove beside its land.
    std::erase_if(rows_, [&](const GroupRow& row) {
      return row.period <= 2 && !IsBent(row.start) && !IsBent(row.start + row.period - 1);
    });
    for (GroupRow& row : rows_) AddOuterFlanks(row, isTaken);
    std::ranges::sort(rows_, {}, &GroupRow::start);
  }
  // Where the teeth of a comb get shorter from one to the next, other lands lie beside the first and the last one than
  // between two. But the flanks there are theirs.
  void AddOuterFlanks(GroupRow& row, std::vector<bool>& isTaken) const {
    const auto take = [&](int side, int toNextTooth) {
      const int next = side + toNextTooth;
      if (isTaken[side % count_] || !IsFlank(side) || !IsFlank(next) || !RunsAs(side, *this, next) ||
          IsSame(next, toNextTooth))
        return false;
      isTaken[side % count_] = true;
      return true;
    };
    const int before = (row.start + count_ - 1) % count_;
    if (take(before, row.period)) {
      row.start = before;
      ++row.length;
    }
    if (take(row.GetEnd(), count_ - row.period)) ++row.length;
  }
  // Between two levels.
  bool IsFlank(int side) const {
    return GetTurn(corners_, side % count_ * pointsOfSide) * GetTurn(corners_, (side + 1) % count_ * pointsOfSide) < 0;
  }

  const Corners& corners_;
  const int count_;
  std::vector<int> kinds_;  // the same where two sides have the same size and direction
  std::vector<GroupRow> rows_;
};

class PairedGroups {
 public:
  // The first row of the one is that row of the other.
  PairedGroups(const Outline& own, const Outline& other, std::size_t firstThere)
      : own_(own),
        other_(other),
        rows_(own.GetRows()),
        there_(other.GetRows()),
        sides_(own.Count(), QORFaceName::Twin::nowhere) {
    std::ranges::rotate(there_, there_.begin() + static_cast<std::ptrdiff_t>(firstThere));
    for (std::size_t i = 0; i < rows_.size(); ++i) LeaveOutLands(rows_[i], there_[i]);
  }

  std::optional<std::vector<int>> Pair() {
    for (std::size_t i = 0; i < rows_.size(); ++i) {
      const GroupRow &row = rows_[i], &there = there_[i];
      const int behind = CountSidesBehind(rows_, i, own_.Count()), both = std::min(row.length, there.length);
      if (row.period != there.period || behind != CountSidesBehind(there_, i, other_.Count()) ||
          !RunAlike(row.GetEnd(), there.GetEnd(), behind) || !RunAlike(row.start, there.start, both) ||
          !RunAlike(row.GetEnd() - both, there.GetEnd() - both, both))
        return {};
      for (int side = 0; side < behind; ++side) Set(row.GetEnd() + side, there.GetEnd() + side);
      PairRow(row, there);
    }
    return sides_;
  }

 private:
  // Up to the next row.
  static int CountSidesBehind(const std::vector<GroupRow>& rows, std::size_t row, int count) {
    const int behind = rows[(row + 1) % rows.size()].start - rows[row].GetEnd();
    return (behind % count + count) % count;
  }
  // The one beside the first or the last group may be as long as those between them, in one of both.
  void LeaveOutLands(GroupRow& row, GroupRow& there) const {
    const int period = std::min(row.period, there.period);
    const auto startAlike = [&](int i, int j) { return RunAlike(row.start + i, there.start + j, period); };
    const auto endAlike = [&](int i, int j) {
      return RunAlike(row.GetEnd() - i - period, there.GetEnd() - j - period, period);
    };
    const auto leaveOut = [](GroupRow& in, int atStart, int atEnd) {
      in.start += atStart;
      in.length -= atStart + atEnd;
    };
    if (!startAlike(0, 0)) leaveOut(startAlike(1, 0) ? row : there, 1, 0);
    if (!endAlike(0, 0)) leaveOut(endAlike(1, 0) ? row : there, 0, 1);
  }
  bool RunAlike(int start, int startThere, int count) const {
    return std::ranges::all_of(std::views::iota(0, count),
                               [&](int i) { return own_.RunsAs(start + i, other_, startThere + i); });
  }
  void Set(int side, int there) { sides_[side % own_.Count()] = there % other_.Count(); }

  // Both are counted the same way, from whichever corner their outlines were begun.
  void PairRow(const GroupRow& row, const GroupRow& there) {
    const QORMathVector step = own_.GetStep(row);
    const bool isForward = IsForward(step);
    const QORMathDirection along = isForward ? step : -step;
    const int sides = std::min(row.CountSidesOfLast(), there.CountSidesOfLast());
    const std::vector<int> groups =
        MatchRows(ListPlaces(own_, row, sides, along), ListPlaces(other_, there, sides, along));
    // Where the next group is gone and several are in its place, the land before it is gone, too, as in MatchRows. But
    // a land without walls is only what grooves have left of a line: any piece of that tells as much.
    const bool haveWalls = row.period - sides > 1;
    const auto areLandsParted = [&](std::size_t group) {
      return haveWalls && group + 2 < groups.size() && groups[group + 1] == gone &&
             groups[group + 2] - groups[group] > 2;
    };
    for (int i = 0; i < row.length; ++i) {
      const std::size_t group = i / row.period;
      const int side = i % row.period;
      int place = gone;
      if (groups[group] != gone && (side < sides || !areLandsParted(group)))
        place = groups[group] * row.period + side;
      else if (side >= sides && group + 1 < groups.size() && groups[group + 1] != gone)  // the land before the next one
        place = (groups[group + 1] - 1) * row.period + side;
      if (place >= 0 && place < there.length) Set(row.GetSide(i, isForward), there.GetSide(place, isForward));
    }
  }
  // Where these sides of each group start and end: the last group may lack the land behind it.
  static RowPlaces ListPlaces(const Outline& outline, const GroupRow& row, int sides, const QORMathDirection& along) {
    RowPlaces places;
    std::tie(places.low, places.high) = outline.GetReach(along);
    const bool isForward = along * outline.GetStep(row) > 0;
    for (int i = 0; i < row.length; i += row.period) {
      const auto [first, last] = std::minmax({row.GetSide(i, isForward), row.GetSide(i + sides - 1, isForward)});
      const auto [start, end] = std::minmax(
          {along * (outline.GetStart(first) - QORMathPoint()), along * (outline.GetStart(last + 1) - QORMathPoint())});
      places.starts.push_back(start);
      places.ends.push_back(end);
    }
    return places;
  }

  const Outline &own_, &other_;
  std::vector<GroupRow> rows_, there_;
  std::vector<int> sides_;
};

// As many are new at the one end as are gone at the other one. In an outline that was begun at another corner, all
// sides are as far on.
bool AreShifted(const std::vector<int>& sides) {
  std::set<std::size_t> shifts;
  for (std::size_t i = 0; i < sides.size(); ++i)
    if (sides[i] != QORFaceName::Twin::nowhere) shifts.insert((sides[i] + sides.size() - i) % sides.size());
  return shifts.size() > 1;
}

}  // namespace

std::optional<std::vector<int>> PairGroups(const Corners& own, const Corners& other) {
  Outline outline(own), there(other);
  outline.TakePairAsIn(there);
  there.TakePairAsIn(outline);
  if (outline.GetRows().size() != there.GetRows().size()) return {};
  for (std::size_t first = 0; first < there.GetRows().size(); ++first)
    if (const auto sides = PairedGroups(outline, there, first).Pair()) {
      if (own.size() == other.size() && !AreShifted(*sides)) return {};
      return sides;
    }
  return {};
}

}  // namespace part
