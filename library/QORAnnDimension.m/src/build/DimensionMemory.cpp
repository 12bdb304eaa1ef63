#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <vector>

#include "host/drawing/generated_dimension.h"
#include "interfaces/connector.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

constexpr const char *PlaneProperty = "OutputDimPlane", *EndsProperty = "OutputDimEnds",
                     *OrderProperty = "OutputDimOrder", *SidesProperty = "OutputDimSides",
                     *ArmsProperty = "OutputDimArms", *CurveProperty = "OutputDimCircle";
constexpr const char* ElementProperties[] = {PlaneProperty, EndsProperty,  OrderProperty,    SidesProperty,
                                             ArmsProperty,  CurveProperty, ArcPlaceProperty, BendPlaceProperty};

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

using Next = std::vector<double>::const_iterator;

QORMathVector TakeVector(Next& next) {
  const QORMathVector taken(next[0], next[1], next[2]);
  next += 3;
  return taken;
}
Landmark TakeLandmark(Next& next) {
  const auto face = static_cast<std::uint32_t>(*next++);
  return {face, TakeVector(next)};
}
MeasuredLine TakeLine(Next& next) {
  MeasuredLine taken{TakeVector(next), {}};
  for (Landmark& plane : taken.beside) plane = TakeLandmark(next);
  return taken;
}

void Append(std::vector<double>& numbers, const QORMathVector& vector) {
  numbers.insert(numbers.end(), {vector.x, vector.y, vector.z});
}
void Append(std::vector<double>& numbers, const Landmark& landmark) {
  numbers.push_back(landmark.face);
  Append(numbers, landmark.way);
}
void Append(std::vector<double>& numbers, const MeasuredLine& line) {
  Append(numbers, line.along);
  for (const Landmark& plane : line.beside) Append(numbers, plane);
}

}  // namespace

bool RemembersElements(const QORIProperty_var& properties) {
  return !AnnMissing(properties) && std::ranges::any_of(ElementProperties, [&](const char* name) {
    return properties->HasProperty(GetDimName(name));
  });
}

void ForgetElements(const QORIProperty_var& properties) {
  if (AnnMissing(properties)) return;
  for (const char* name : ElementProperties) properties->RemoveProperty(GetDimName(name));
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
  QORIDftGenDimInfo_var offered;  // by the part itself: its constraint knows nothing of components
  if (parts.strength == GenStrong) parts.model.GetGenDimInfo(reinterpret_cast<void**>(offered.Receive()));
  for (int i : {0, 1}) {
    const QORBaseUnknown_var element = constraint && !offered ? constraint->GetElement(i + 1) : QORBaseUnknown_var();
    const QORIConnector_var connector = element;
    const std::unique_ptr<QORMathTransformation> place(offered     ? offered->GetTransfo(parts.GetView())
                                                       : connector ? connector->GiveContext()
                                                                   : nullptr);
    planes.ends[i] = place ? place->Inverse() * planes.view : planes.view;
    const bool isOnlyOne = i == 1 && !element && !offered;  // both of its ends lie on that
    if (isOnlyOne) planes.ends[i] = planes.ends[0];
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

namespace {

QORMathTransformation Map(const QORMathPlane& from, const QORMathPlane& to) {
  const auto getAxes = [](const QORMathPlane& plane) {
    QORMathDirection u, v;
    plane.GetDirections(u, v);
    return QORMathAxis(plane.GetOrigin(), u, v, plane.GetNormal());
  };
  return {getAxes(from), getAxes(to)};
}

}  // namespace

QORMathPlane SeenPlanes::Carry(const SeenPlanes& before, int end) const {
  return Map(ends[end], view) * before.ends[end];
}

QORMathVector SeenPlanes::Leave(const SeenPlanes& before, int end, const QORMathVector& way) const {
  return Map(view, ends[end]) * (Map(before.ends[end], before.view) * way);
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
  MeasuredSides read;
  if (const std::vector<double> numbers = ReadNumbers(parts.properties, SidesProperty); numbers.size() == 40) {
    Next next = numbers.begin();
    for (int i : {0, 1}) {
      read.sides[i] = static_cast<Side>(*next++);
      read.towards[i] = TakeLine(next);
      read.isAtEnd[i] = *next++ != 0;
      read.walls[i] = static_cast<std::uint32_t>(*next++);
    }
    read.squareTo = static_cast<int>(*next++);
    read.outline = TakeLine(next);
  }
  return read;
}

void MeasuredSides::Store(const DimensionParts& parts) const {
  std::vector<double> numbers;
  for (int i : {0, 1}) {
    numbers.push_back(sides[i]);
    Append(numbers, towards[i]);
    numbers.push_back(isAtEnd[i]);
    numbers.push_back(walls[i]);
  }
  numbers.push_back(squareTo);
  Append(numbers, outline);
  WriteNumbers(parts.properties, SidesProperty, numbers);
}

// -------------------------------------------------------------------------------------------------------------- Circle

namespace {

// Empty: it can't be told. Else whether it is a circle, and which round faces have its radius.
std::vector<double> DescribeCircle(const DimensionParts& parts, QORAnn2DGeometry& flat) {
  MeasuredElement measured(parts, 1);
  if (!measured.element || FAILED(measured.Measure(parts))) return {};
  flat = measured.flat;
  int measuring = DrwDimNoMeasure, lying = DrwDimNoRep;
  parts.model.GetMeasuringRepresentationModes(&measuring, &lying);
  const bool isTrueSize = measuring == DrwDimTrueDimMeasure;
  if (isTrueSize ? measured.inSpace.GetGeometryType() != d3Circle : flat.GetGeometryType() != d2Circle) return {false};
  std::vector<double> found{true};
  const FacesBeside beside(measured.element, parts.GetConfiguration());
  for (const QORFace_var& face : beside.faces) {
    const QORCylinder_var cylinder = face->GetSurface();
    if (cylinder && (isTrueSize || cylinder->GetAxis().GetThirdDirection().IsParallel(beside.view.GetNormal())))
      found.push_back(GetNumber(face));
  }
  return found;
}

}  // namespace

bool KeepToCircle(const DimensionParts& parts, QORAnn2DGeometry& bend) {
  if (parts.type != DrwDimRadius && parts.type != DrwDimDiameter) return true;
  QORAnn2DGeometry flat;
  const std::vector<double> now = DescribeCircle(parts, flat), before = ReadNumbers(parts.properties, CurveProperty);
  if (parts.type == DrwDimRadius && (flat.GetGeometryType() == d2Ellipse || flat.GetGeometryType() == d2Curve))
    bend = flat;
  if (before.empty()) WriteNumbers(parts.properties, CurveProperty, now);
  if (before.empty() || now.empty() || !before[0]) return true;
  const auto isSame = [&] {
    return std::find_first_of(before.begin() + 1, before.end(), now.begin() + 1, now.end()) != before.end();
  };
  return now[0] && (before.size() == 1 || now.size() == 1 || isSame());
}

// ---------------------------------------------------------------------------------------------------------------- Line

const Landmark* MeasuredLine::Find(std::uint32_t face) const {
  const Landmark* const known = std::ranges::find(beside, face, &Landmark::face);
  return face && known != std::end(beside) ? known : nullptr;
}

bool KeepToLine(const DimensionParts& parts, double length) {
  if (parts.type != DrwDimLength) return true;
  MeasuredElement measured(parts, 1);
  measured.Measure(parts);
  constexpr unsigned char exactly = 0;
  const std::unique_ptr<QORAnnCircle> rim(measured.inSpace.AsCircle(exactly));
  const QORAnn2DType shown = measured.flat.GetGeometryType();
  const std::vector<double> before = ReadNumbers(parts.properties, CurveProperty);
  if (before.empty()) WriteNumbers(parts.properties, CurveProperty, {double(shown == d2Line), double(rim != nullptr)});
  if (shown <= d2Line || before.size() < 2 || !before[0]) return true;
  const bool wasRim = before[1] != 0;
  return wasRim && rim && std::abs(length - 2 * rim->GetRadius()) < GetDrwTolerance(DrwLength);
}

// ---------------------------------------------------------------------------------------------------------------- Arms

std::optional<MeasuredArms> MeasuredArms::Read(const DimensionParts& parts) {
  const std::vector<double> numbers = ReadNumbers(parts.properties, ArmsProperty);
  if (numbers.size() != 52) return {};
  Next next = numbers.begin();
  MeasuredArms read;
  for (Arm& arm : read.arms) {
    arm.line = TakeLine(next);
    for (int& side : arm.sides) side = static_cast<int>(*next++);
    arm.towardsLine = static_cast<int>(*next++);
    arm.outline = TakeLine(next);
  }
  read.isReflex = *next++ != 0;
  read.sector = static_cast<int>(*next);
  return read;
}

void MeasuredArms::Store(const DimensionParts& parts) const {
  std::vector<double> numbers;
  for (const Arm& arm : arms) {
    Append(numbers, arm.line);
    numbers.insert(numbers.end(), std::begin(arm.sides), std::end(arm.sides));
    numbers.push_back(arm.towardsLine);
    Append(numbers, arm.outline);
  }
  numbers.push_back(isReflex);
  numbers.push_back(sector);
  WriteNumbers(parts.properties, ArmsProperty, numbers);
}
