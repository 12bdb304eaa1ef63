#include "host/part/equal_groups.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <ranges>
#include <utility>

#include "host/modeler/cell_name.h"
#include "host/part/row.h"

namespace part {

namespace {

// Of the sides from the start on, each as the one a period before it.
struct GroupRow {
  int start, length, period;

  int GetEnd() const { return start + length; }
};

class Outline {
 public:
  explicit Outline(const Corners& corners)
      : corners_(corners), count_(static_cast<int>(corners.size() / pointsOfSide)) {
    FindRows();
  }

  int Count() const { return count_; }
  const std::vector<GroupRow>& GetRows() const { return rows_; }

  QORMathPoint GetStart(int side) const { return corners_[side % count_ * pointsOfSide]; }
  QORMathPoint GetMiddle(int side) const { return GetStart(side) + 0.5 * (GetStart(side + 1) - GetStart(side)); }
  QORMathVector GetStep(const GroupRow& row) const { return GetStart(row.start + row.period) - GetStart(row.start); }
  bool HasGrowingPitch(const GroupRow& row) const {
    const GroupRow next{row.start + row.period, row.length - row.period, row.period};
    return (GetStep(next) - GetStep(row)).Norm() > QORGetDefaultTolerance().length;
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
  QORMathVector GetGrowth(int side, int period, std::size_t i) const {
    return GetWay(side + period, i) - GetWay(side, i);
  }
  // As the one a period before it. But the pitch of a screw may grow: then a land is longer by as much as the next one
  // is, or the last one was.
  bool IsRepeated(int side, int period) const {
    const double near = QORGetDefaultTolerance().length;
    if (std::ranges::all_of(std::views::iota(std::size_t(0), pointsOfSide),
                            [&](std::size_t i) { return GetGrowth(side, period, i).Norm() < near; }))
      return true;
    const auto growsAs = [&](int other) {
      return (GetGrowth(side, period, 0) - GetGrowth(other, period, 0)).Norm() < near;
    };
    return !IsBent(side) && !IsBent(side + period) && RunsAs(side, *this, side + period) &&
           (growsAs(side + period) || growsAs(side + count_ - period));
  }
  bool IsBent(int side) const { return !IsStraight(corners_, side % count_ * pointsOfSide); }
  // More than two groups. Where rows overlap, the longer one counts: teeth along each fin are no row of their own. But
  // three groups come first: two and a bit may be by chance, as between fins that were left out.
  void FindRows() {
    std::vector<GroupRow> all;
    for (int period = 2; 2 * period < count_; ++period)
      for (int start = 0; start < count_; ++start) {
        if (!IsRepeated(start, period) || IsRepeated(start + count_ - 1, period)) continue;
        int same = 1;
        while (same < count_ && IsRepeated(start + same, period)) ++same;
        if (same > period && same + period <= count_) all.push_back({start, same + period, period});
      }
    std::ranges::stable_sort(all, std::greater(), [](const GroupRow& row) {
      return std::pair(row.length + 1 >= 3 * row.period, row.length);  // behind the last one, there may be no land
    });
    std::vector<bool> isTaken(count_);
    for (const GroupRow& row : all) {
      const auto sides = std::views::iota(row.start, row.GetEnd());
      if (std::ranges::any_of(sides, [&](int side) { return isTaken[side % count_]; })) continue;
      for (const int side : sides) isTaken[side % count_] = true;
      rows_.push_back(row);
    }
    // Two sides are a step of a stair, whose last one goes with the landing, or a point of a jagged edge. But one that
    // is bent is a round groove beside its land.
    std::erase_if(rows_,
                  [&](const GroupRow& row) { return row.period == 2 && IsBent(row.start) == IsBent(row.start + 1); });
    std::ranges::sort(rows_, {}, &GroupRow::start);
  }

  const Corners& corners_;
  const int count_;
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
      if (behind != CountSidesBehind(there_, i, other_.Count()) || !RunAlike(row.GetEnd(), there.GetEnd(), behind) ||
          !RunAlike(row.start, there.start, both) || !RunAlike(row.GetEnd() - both, there.GetEnd() - both, both))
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

  void PairRow(const GroupRow& row, const GroupRow& there) {
    const std::optional<int> moved = row.length == there.length ? 0 : CountSidesBefore(row, there);
    const bool isForward = moved || IsForward(own_.GetStep(row));
    for (int i = 0; i < row.length; ++i) {
      const int place = moved ? i - *moved : FindPlaceBetweenEnds(i, row, there);
      if (place < 0 || place >= there.length) continue;
      if (isForward)
        Set(row.start + i, there.start + place);
      else
        Set(row.GetEnd() - 1 - i, there.GetEnd() - 1 - place);
    }
  }
  // The same where the pitch grows: no two of its groups are as far apart, so that their places tell enough.
  std::optional<int> CountSidesBeforeGrowing(const GroupRow& row, const GroupRow& there) const {
    const int count = row.length / row.period, countThere = there.length / row.period;
    const auto isThere = [&](int group, int groupThere) {
      return own_.GetStart(row.start + group * row.period)
                 .DistanceTo(other_.GetStart(there.start + groupThere * row.period)) < QORGetDefaultTolerance().length;
    };
    for (int before = 2 - countThere; before < count - 1; ++before) {
      const auto both = std::views::iota(std::max(0, before), std::min(count, countThere + before));
      if (std::ranges::all_of(both, [&](int group) { return isThere(group, group - before); }))
        return before * row.period;
    }
    return {};
  }
  // How many are gone at the start of a row that stands as it did, in an outline that does so at one end at least. Less
  // than none: so many are new there. None: it goes with the ends of the outline.
  std::optional<int> CountSidesBefore(const GroupRow& row, const GroupRow& there) const {
    if (own_.HasGrowingPitch(row)) return CountSidesBeforeGrowing(row, there);
    const QORMathVector step = own_.GetStep(row);
    const double near = QORGetDefaultTolerance().length;
    if ((other_.GetStep(there) - step).Norm() > near) return {};
    const QORMathDirection along = step;
    const auto [low, high] = own_.GetReach(along);
    const auto [lowThere, highThere] = other_.GetReach(along);
    const bool hasOnlyMoved = std::abs(highThere - lowThere - (high - low)) < near;
    if (!hasOnlyMoved && std::min(std::abs(lowThere - low), std::abs(highThere - high)) > near) return {};
    const double shift = hasOnlyMoved ? lowThere - low : 0;
    // Wider ones have only their middles where they were, or one of their ends.
    for (int side = 0; side < row.period; ++side)
      for (const auto& get : {&Outline::GetStart, &Outline::GetMiddle}) {
        const double moved = along * ((other_.*get)(there.start + side) - (own_.*get)(row.start + side)) - shift;
        if (AreSteps(moved, step.Norm())) return static_cast<int>(std::round(moved / step.Norm())) * row.period;
      }
    return {};
  }
  // Both counted from the first group on.
  static int FindPlaceBetweenEnds(int place, const GroupRow& row, const GroupRow& there) {
    const int period = std::max(row.period, there.period), longer = there.length - row.length;
    const auto countGroupsAfter = [&](const GroupRow& in) { return (in.length - 1 - place) / period; };
    if (place < period) return place;
    if (countGroupsAfter(row) == 0) return longer % period == 0 ? place + longer : QORFaceName::Twin::nowhere;
    return std::min(countGroupsAfter(row), countGroupsAfter(there)) > 1 ? place : QORFaceName::Twin::nowhere;
  }

  const Outline &own_, &other_;
  std::vector<GroupRow> rows_, there_;
  std::vector<int> sides_;
};

}  // namespace

std::optional<std::vector<int>> PairGroups(const Corners& own, const Corners& other) {
  if (own.size() == other.size()) return {};
  const Outline outline(own), there(other);
  if (outline.GetRows().size() != there.GetRows().size()) return {};
  for (std::size_t first = 0; first < there.GetRows().size(); ++first)
    if (const auto sides = PairedGroups(outline, there, first).Pair()) return sides;
  return {};
}

}  // namespace part
