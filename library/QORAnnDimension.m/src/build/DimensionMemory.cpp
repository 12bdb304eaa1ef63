#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "interfaces/connector.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

constexpr const char *PlaneProperty = "OutputDimPlane", *EndsProperty = "OutputDimEnds",
                     *OrderProperty = "OutputDimOrder", *SidesProperty = "OutputDimSides",
                     *ArmsProperty = "OutputDimArms";

// Empty: there are none.
std::vector<double> ReadNumbers(const QORIProperty_var& properties, const char* name) {
  _SEQUENCE_CORBAAny stored;
  if (!ReadProperty(properties, name, stored)) return {};
  std::vector<double> numbers(stored.length());
  for (std::size_t i = 0; i < numbers.size(); ++i) stored[static_cast<unsigned>(i)].Get(numbers[i]);
  return numbers;
}

void WriteNumbers(const QORIProperty_var& properties, const char* name, const std::vector<double>& numbers) {
  if (ReadNumbers(properties, name) == numbers) return;
  if (numbers.empty()) {
    properties->RemoveProperty(name);
    return;
  }
  _SEQUENCE_CORBAAny stored;
  stored.length(static_cast<unsigned>(numbers.size()));
  for (std::size_t i = 0; i < numbers.size(); ++i) stored[static_cast<unsigned>(i)].Set(numbers[i]);
  WriteProperty(properties, name, stored);
}

std::vector<double> GetNumbers(const QORMathPlane& plane) {
  const QORMathPlane::Coordinates coordinates = plane.GetCoordinates();
  return {coordinates.begin(), coordinates.end()};
}

QORMathPlane GetPlane(const std::vector<double>& numbers, std::size_t first) {
  QORMathPlane::Coordinates coordinates;
  std::copy_n(numbers.begin() + static_cast<std::ptrdiff_t>(first), coordinates.size(), coordinates.begin());
  return QORMathPlane(coordinates);
}

constexpr std::size_t PlaneSize = std::tuple_size_v<QORMathPlane::Coordinates>;

}  // namespace

void ForgetElements(const QORIProperty_var& properties) {
  if (AnnMissing(properties)) return;
  for (const char* name : {PlaneProperty, EndsProperty, OrderProperty, SidesProperty, ArmsProperty, ArcPlaceProperty})
    properties->RemoveProperty(name);
}

// -------------------------------------------------------------------------------------------------------------- Planes

std::optional<QORMathPlane> ReadPlane(const QORIProperty_var& properties) {
  const std::vector<double> numbers = ReadNumbers(properties, PlaneProperty);
  return numbers.size() == PlaneSize ? std::optional(GetPlane(numbers, 0)) : std::nullopt;
}

bool IsSamePlane(const QORMathPlane& first, const QORMathPlane& second) {
  for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {0, 1}})
    if (first.EvalPoint(x, y).DistanceTo(second.EvalPoint(x, y)) >= GetDrwTolerance(DrwLength)) return false;
  return true;
}

SeenPlanes SeenPlanes::Find(const DimensionParts& parts) {
  SeenPlanes planes;
  planes.view = QORAnnMathServices::GetViewPlane(parts.GetView());
  const QORICst_var constraint = parts.dimension->GetDimCst();
  for (int i : {0, 1}) {
    const QORIConnector_var connector = constraint ? constraint->GetElement(i + 1) : QORBaseUnknown_var();
    const std::unique_ptr<QORMathTransformation> place(connector ? connector->GiveContext() : nullptr);
    planes.ends[i] = place ? place->Inverse() * planes.view : planes.view;
  }
  return planes;
}

// Two ends of one component share their plane.
std::optional<SeenPlanes> SeenPlanes::Read(const DimensionParts& parts) {
  const std::optional<QORMathPlane> view = ReadPlane(parts.properties);
  if (!view) return {};
  const std::vector<double> numbers = ReadNumbers(parts.properties, EndsProperty);
  if (numbers.size() < PlaneSize) return SeenPlanes{*view, {*view, *view}};
  const std::size_t second = numbers.size() < 2 * PlaneSize ? 0 : PlaneSize;
  return SeenPlanes{*view, {GetPlane(numbers, 0), GetPlane(numbers, second)}};
}

QORMathPlane SeenPlanes::Carry(const SeenPlanes& before, int end) const {
  const auto getAxes = [](const QORMathPlane& plane) {
    QORMathDirection u, v;
    plane.GetDirections(u, v);
    return QORMathAxis(plane.GetOrigin(), u, v, plane.GetNormal());
  };
  return QORMathTransformation(getAxes(ends[end]), getAxes(view)) * before.ends[end];
}

bool SeenPlanes::IsOlder(const QORIProperty_var& properties) {
  _SEQUENCE_CORBAAny stored;
  return ReadProperty(properties, PlaneProperty, stored) && !ReadProperty(properties, EndsProperty, stored);
}

void SeenPlanes::Store(const DimensionParts& parts) const {
  WriteNumbers(parts.properties, PlaneProperty, GetNumbers(view));
  std::vector<double> numbers = GetNumbers(ends[0]);
  if (!IsSamePlane(ends[0], ends[1])) std::ranges::copy(GetNumbers(ends[1]), std::back_inserter(numbers));
  WriteNumbers(parts.properties, EndsProperty, numbers);
}

// --------------------------------------------------------------------------------------------------------------- Sides

MeasuredSides MeasuredSides::Read(const DimensionParts& parts) {
  MeasuredSides sides;
  constexpr int sequences = 4;
  if (int order = 0; ReadProperty(parts.properties, OrderProperty, order))
    sides.order = {static_cast<CurveOrder::Sequence>(order % sequences),
                   static_cast<CurveOrder::Side>(order / sequences)};
  if (std::vector<double> numbers = ReadNumbers(parts.properties, SidesProperty); numbers.size() >= 9) {
    numbers.resize(11);  // older ones don't tell of ends
    for (int i : {0, 1}) {
      sides.ways[i] = {numbers[4 * i], numbers[4 * i + 1], numbers[4 * i + 2]};
      sides.facing[i] = static_cast<int>(numbers[4 * i + 3]);
      sides.isAtEnd[i] = numbers[9 + i] != 0;
    }
    sides.squareTo = static_cast<int>(numbers[8]);
  }
  return sides;
}

void MeasuredSides::Store(const DimensionParts& parts) const {
  constexpr int sequences = 4;
  if (order && order != Read(parts).order)
    WriteProperty(parts.properties, OrderProperty, order->sequence + sequences * order->side);
  std::vector<double> numbers;
  for (int i : {0, 1}) numbers.insert(numbers.end(), {ways[i].x, ways[i].y, ways[i].z, static_cast<double>(facing[i])});
  numbers.push_back(squareTo);
  for (const bool isEnd : isAtEnd) numbers.push_back(isEnd);
  WriteNumbers(parts.properties, SidesProperty, numbers);
}

// ---------------------------------------------------------------------------------------------------------------- Arms

std::optional<MeasuredArms> MeasuredArms::Read(const DimensionParts& parts) {
  const std::vector<double> numbers = ReadNumbers(parts.properties, ArmsProperty);
  if (numbers.size() != 8) return {};
  MeasuredArms read;
  for (int i : {0, 1})
    read.arms[i] = {static_cast<std::uint32_t>(numbers[3 * i]), static_cast<std::uint32_t>(numbers[3 * i + 1]),
                    static_cast<int>(numbers[3 * i + 2])};
  read.isReflex = numbers[6] != 0;
  read.sector = static_cast<int>(numbers[7]);
  return read;
}

void MeasuredArms::Store(const DimensionParts& parts) const {
  std::vector<double> numbers;
  for (const Arm& arm : arms) {
    numbers.push_back(arm.corner);
    numbers.push_back(arm.otherCorner);
    numbers.push_back(arm.towardsLine);
  }
  numbers.push_back(isReflex);
  numbers.push_back(sector);
  WriteNumbers(parts.properties, ArmsProperty, numbers);
}
