#include "library/QORAnnDimension.m/PublicInterfaces/ChainedValues.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "host/drawing/annotation_parts.h"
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

// How far the boxes lie from each other in a direction; below 0: they overlap.
double GetGap(const Box& first, const Box& second, const QORMathDirection2D& direction) {
  const auto reach = [&direction](const Box& box) {
    std::array<double, 4> corners;
    std::ranges::transform(box, corners.begin(),
                           [&](const QORMathPoint2D& corner) { return (corner - QORMathPoint2D()) * direction; });
    return std::ranges::minmax(corners);
  };
  const auto [low1, high1] = reach(first);
  const auto [low2, high2] = reach(second);
  return std::max(low2 - high1, low1 - high2);
}

// In heights of the value: numbers in a row are told apart by more than what is between two digits, and rows by more
// than what is between the two values of one dimension.
constexpr double gapInRow = 0.6, gapBetweenRows = 0.4;

bool ReadAsOne(const Box& first, const Box& second, double gap) {
  const QORMathVector2D right = first[1] - first[0], up = first[0] - first[3];
  const double height = up.Norm();
  return right.Norm() > 0 && height > 0 && GetGap(first, second, right) < gapInRow * height &&
         GetGap(first, second, up) < gap;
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
  bool IsFree(const Box& box, double gap) const {
    const auto [column, row] = GetCell(box);
    for (const long x : {column - 1, column, column + 1})
      for (const long y : {row - 1, row, row + 1})
        if (const auto cell = cells_.find({x, y}); cell != cells_.end())
          for (const Box& other : cell->second)
            if (ReadAsOne(box, other, gap)) return false;
    return true;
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
  const auto isFree = [&] {
    const Box box = GetBox(value);
    // The line tells apart what stands on both sides of it, however tall.
    const double gap = sides == Sides::Both ? 0.4 / scale : 0.3 * box[0].DistanceTo(box[3]);
    return others.IsFree(box, gap);
  };
  if (isFree() || IsMovedAcross(value, dimension)) return;

  YqDimensionData usual;
  value.Placement(usual);
  const Box box = GetBox(value);
  const double height = -scale * GetGap(box, box, usual.acrossAxis), distance = std::abs(usual.across);
  const int usualSide = usual.across < 0 ? -1 : 1;
  constexpr std::size_t rowsOfOne = 8;  // that a value with all around it may take
  for (std::size_t row = 0; row <= rowsOfOne * others.GetCount(); ++row)
    for (const int side : {usualSide, -usualSide}) {
      if (side != usualSide && sides == Sides::Usual) continue;
      value.SetEvasion(side * (distance + row * (1 + gapBetweenRows) * height) - usual.across);
      if (isFree()) return;
    }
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
