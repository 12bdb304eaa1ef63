#include "library/QORAnnDimension.m/PublicInterfaces/ChainedValues.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/postponed.h"
#include "host/legacy/dimension_layout.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DrawnDimension.h"
#include "library/QORAnnStyle.m/PublicInterfaces/DimensionStyleFamily.h"

namespace {

using Box = std::array<QORMathPoint2D, 4>;  // upper left, upper right, lower right, lower left

Box GetBox(const LegacyDimension& drawn) {
  Box box;
  drawn.Box(box.data());
  return box;
}

// From where to where it reaches in a direction.
std::ranges::minmax_result<double> GetReach(const Box& box, const QORMathVector2D& direction) {
  std::array<double, 4> corners;
  std::ranges::transform(box, corners.begin(),
                         [&](const QORMathPoint2D& corner) { return (corner - QORMathPoint2D()) * direction; });
  return std::ranges::minmax(corners);
}

// How far the boxes lie from each other in a direction; below 0: they overlap.
double GetGap(const Box& first, const Box& second, const QORMathVector2D& direction) {
  const auto [low1, high1] = GetReach(first, direction);
  const auto [low2, high2] = GetReach(second, direction);
  return std::max(low2 - high1, low1 - high2);
}

// A value may have several lines of them.
double GetDigitHeight(const LegacyDimension& drawn) {
  double height = 0;
  for (const LegacyTextPiece& text : drawn.Layout().texts) height = std::max(height, text.height);
  return height;
}

// What tells two values apart: more between numbers in a row than between two digits, or more between rows than between
// the two values of one dimension.
struct Gaps {
  double inRow, betweenRows;
};

bool ReadAsOne(const Box& first, const Box& second, const Gaps& gaps) {
  const QORMathVector2D right = first[1] - first[0], up = first[0] - first[3];
  return right.Norm() > 0 && up.Norm() > 0 && GetGap(first, second, Unit(right)) < gaps.inRow &&
         GetGap(first, second, Unit(up)) < gaps.betweenRows;
}

// How far the first box has to go in that direction to leave the gap to the second one.
double GetWayPast(const Box& first, const Box& second, const QORMathVector2D& direction, const Gaps& gaps) {
  double way = HUGE_VAL;
  for (const auto& [side, gap] :
       {std::pair(first[1] - first[0], gaps.inRow), {first[0] - first[3], gaps.betweenRows}}) {
    const double slope = Unit(side) * direction;
    if (std::abs(slope) < GetDrwTolerance(DrwNumeric)) continue;
    const QORMathVector2D ahead = std::copysign(1.0, slope) * Unit(side);
    way = std::min(way, (GetReach(second, ahead).max + gap - GetReach(first, ahead).min) / std::abs(slope));
  }
  return way;
}

// Values that count from an origin stand behind their extension lines, and stay on that side.
enum class Sides { Both, Usual };

// The boxes that have their place. Only neighbours are compared.
class Places {
 public:
  // Boxes whose centres lie further apart than that never read as one.
  explicit Places(double reach) : reach_(reach) {}

  void Take(const Box& box) {
    const auto [column, row] = GetCell(box);
    cells_[{column, row}].push_back(box);
    ++count_;
  }
  std::size_t GetCount() const { return count_; }
  // The one that the box would read as one with. Null: it has room there.
  const Box* FindNeighbour(const Box& box, const Gaps& gaps) const {
    const auto [column, row] = GetCell(box);
    for (const long x : {column - 1, column, column + 1})
      for (const long y : {row - 1, row, row + 1})
        if (const auto cell = cells_.find({x, y}); cell != cells_.end())
          for (const Box& other : cell->second)
            if (ReadAsOne(box, other, gaps)) return &other;
    return nullptr;
  }

 private:
  using Cell = std::pair<long, long>;
  Cell GetCell(const Box& box) const {
    const QORMathPoint2D centre = box[0] + 0.5 * (box[2] - box[0]);
    return {std::lround(centre.x / reach_), std::lround(centre.y / reach_)};
  }

  const double reach_;
  std::map<Cell, std::vector<Box>> cells_;
  std::size_t count_ = 0;
};

// Where the standard leaves the distance free, new values stand off their lines as their style says.
bool IsMovedAcross(const LegacyDimension& value, const QORIDrwDimDimension_var& dimension) {
  if (!value.IsMovedAcross()) return false;
  const QORIDrwStandard_var standard = QORAnnModelToolbox::GetStandard(dimension);
  double along = 0, across = 0, usual = 0;
  dimension->GetValue()->GetOffset(along, across);
  return !standard || FAILED(GetDefaultValueOffsetY(*standard, dimension, usual)) || across != usual;
}

// Finds the nearest free place on a line across the dimension line.
void MakeWay(LegacyDimension& value, const QORIDrwDimDimension_var& dimension, double scale, const Places& others,
             Sides sides) {
  value.SetEvasion(0);
  const double digit = GetDigitHeight(value);
  // The line tells apart what stands on both sides of it, however tall. Who makes way leaves a little more.
  const Gaps needed{0.6 * digit, sides == Sides::Both ? 0.4 / scale : 0.3 * digit}, left{0.7 * digit, 0.4 * digit};
  if (!others.FindNeighbour(GetBox(value), needed) || IsMovedAcross(value, dimension)) return;

  YqDimensionData usual;
  value.Placement(usual);
  const auto move = [&](double across) {
    value.SetEvasion(across - usual.across);
    return GetBox(value);
  };
  constexpr double alike = 0.01;
  double nearest = HUGE_VAL;
  const int usualSide = usual.across < 0 ? -1 : 1;
  for (const int side : {usualSide, -usualSide}) {
    if (side != usualSide && sides == Sides::Usual) continue;
    double across = side * std::abs(usual.across);
    const QORMathVector2D outwards = move(across + side)[0] - move(across)[0];  // from an arc, each its own way
    for (std::size_t passed = 0; passed <= others.GetCount(); ++passed) {
      const Box box = move(across);
      const Box* const neighbour = others.FindNeighbour(box, needed);
      if (!neighbour || outwards.Norm() == 0) break;
      across += side * scale * GetWayPast(box, *neighbour, Unit(outwards), left);
    }
    if (std::abs(across) < std::abs(nearest) - alike) nearest = across;
  }
  move(nearest);
}

// Whether the lines of its members bend to make room for their values.
bool HasFunnels(const QORIDrwDimSystem_var& system) {
  const QORIDrwCumulatedDimSystem_var settings = system;
  const QORIDrwDimSystemMdl_var model = system;
  unsigned char hasFunnels = 0;
  QORDrwDimType kind = DrwDimNoType;
  return settings && model && SUCCEEDED(settings->GetAddFunnel(hasFunnels)) && hasFunnels &&
         SUCCEEDED(model->GetDimensionType(&kind)) && kind != DrwDimAngle;
}

}  // namespace

void KeepValuesApart(const QORIDrwDimSystem_var& system) {
  QORDrwDimSystemType type = DimSystemBasic;
  QORListValQORBaseUnknown_var members;
  if (!system || FAILED(system->GetSystemType(&type)) || FAILED(system->GetDimensions(members))) return;
  const bool isCumulated = type == DimSystemCumulated;
  if (type != DimSystemChained && (!isCumulated || HasFunnels(system))) return;
  struct Value {
    QORBaseUnknown_var member;
    LegacyDimension* drawn;
    double scale;
    Box before;
  };
  std::vector<Value> values;
  double largest = 0;
  const auto measure = [&largest](const Box& box) { largest = std::max(largest, box[0].DistanceTo(box[2])); };
  for (const QORBaseUnknown_var& member : members) {
    const DrawnDimension drawn(member);
    LegacyDimension* const value = drawn.GetDrawing();
    if (!value) continue;
    values.push_back({member, value, drawn.GetScale(), GetBox(*value)});
    measure(values.back().before);
  }
  if (values.empty()) return;
  const auto& zero = values.front().drawn->Layout().zero;
  if (zero) measure(*zero);
  constexpr double furthest = 2.5, least = 1.0;  // diagonals of the largest one, and mm on paper
  Places places(furthest * largest + least / values.front().scale);
  if (zero) places.Take(*zero);
  for (const auto& [member, drawn, scale, before] : values) {
    MakeWay(*drawn, member, scale, places, isCumulated ? Sides::Usual : Sides::Both);
    const Box after = GetBox(*drawn);
    places.Take(after);
    if (after == before) continue;
    QORDfsVisuEventsToolbox::DispatchModify(member);
    if (const QORIDrwAssociativeObservable_var observable = member) observable->NotifyObservers();
  }
}

void ArrangeMembersSoon(const QORIDrwDimSystem_var& system) {
  QORPostponed::Do(system, [](const QORBaseUnknown_var& waiting) {
    ShowInnerSymbol(waiting);
    KeepValuesApart(waiting);
  });
}
