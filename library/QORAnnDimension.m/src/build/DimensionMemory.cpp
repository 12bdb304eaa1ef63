/*
 * Stores what a dimension measured as number sequences in its properties and reads it back, so
 * that a later state can be compared with an earlier one. Most memories go through ReadMemory and
 * WriteMemory, which share the lists in Fields; planes and shapes lay out their numbers
 * themselves. Everything ends in ReadNumbers and WriteNumbers, where an empty sequence means that
 * the property is absent. The order of the numbers is the stored format, so new ones may only be
 * added at the end, together with the count that older dimensions may lack. PlacesInShape::Find
 * builds on the stored planes, which therefore have to be written before it.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <type_traits>

#include "host/drawing/generated_dimension.h"
#include "host/drawing/profile_lines.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

constexpr const char *PlaneProperty = "OutputDimPlane", *EndsProperty = "OutputDimEnds",
                     *CutsProperty = "OutputDimCuts", *SidesProperty = "OutputDimSides",
                     *ShapeProperty = "OutputDimShape", *DirectionProperty = "OutputDimDirection";
constexpr const char* PlacesProperties[] = {"OutputDimPlaces", "OutputDimFormerPlaces"};  // by PlacesInShape::Drawing
constexpr const char* ArmsProperties[] = {"OutputDimArms", "OutputDimFormerArms"};        // by MeasuredArms::Drawing
// ForgetElements and KnownElements work from this list. A property that is missing here would
// survive the forgetting and would not be put back.
constexpr const char* ElementProperties[] = {
    PlaneProperty,    EndsProperty,      SidesProperty,     OutlineProperty,     ArmsProperties[0],   ShapeProperty,
    ArcPlaceProperty, BendPlaceProperty, FaceNamesProperty, PlacesProperties[0], PlacesProperties[1], DirectionProperty,
    GapProperty,      SectorProperty,    UpwardsProperty,   ArmsProperties[1],   CutsProperty};

std::vector<double> GetNumbers(const QORMathPlane& plane) {
  const QORMathPlane::Coordinates coordinates = plane.GetCoordinates();
  return {coordinates.begin(), coordinates.end()};
}

// Nothing is checked here: the caller must make sure that PlaneSize numbers follow from first on.
QORMathPlane GetPlane(const std::vector<double>& numbers, std::size_t first) {
  QORMathPlane::Coordinates coordinates;
  std::copy_n(numbers.begin() + static_cast<std::ptrdiff_t>(first), coordinates.size(), coordinates.begin());
  return QORMathPlane(coordinates);
}

// Taken from the array type itself, so that the size tests follow if a plane ever gets more
// coordinates.
constexpr std::size_t PlaneSize = std::tuple_size_v<QORMathPlane::Coordinates>;

// The numbers of a memory, in the order in which they are stored: this one list reads and writes them, and counts them.
template <class Each>
struct Fields {
  // The fold over the comma runs from left to right, so the order of the arguments is the order of
  // storage.
  template <class... Field>
  void List(Field&... fields) const {
    (Visit(fields), ...);
  }

  // Here the recursion ends: flags, integers, enumerations and floating-point numbers each take
  // one place in the sequence.
  template <class Number>
  requires std::is_arithmetic_v<Number> || std::is_enum_v<Number>
  void Visit(Number& number) const { each(number); }
  // An array takes as many places as its elements need together, so changing its length shifts
  // everything stored behind it.
  template <class Field, std::size_t count>
  void Visit(Field (&fields)[count]) const {
    for (Field& field : fields) Visit(field);
  }
  void Visit(QORMathVector2D& vector) const { List(vector.x, vector.y); }
  void Visit(QORMathVector& vector) const { List(vector.x, vector.y, vector.z); }
  void Visit(QORLandmark& way) const { List(way.inFeature, way.inPart, way.hand); }
  void Visit(Landmark& landmark) const { List(landmark.face, landmark.way); }
  void Visit(MeasuredLine& line) const { List(line.along, line.beside); }
  void Visit(ChosenDirection& direction) const {
    List(direction.chosen, direction.right, direction.up, direction.now, direction.part, direction.isOfRow,
         direction.isAskew);
  }
  void Visit(EndCorners& corners) const { List(corners.own, corners.other); }
  void Visit(MeasuredSides::Belly& belly) const { List(belly.count, belly.away); }
  // The places of the bellies are listed near the end and not in the list of Belly. Put there,
  // they would shift all numbers that follow the bellies, and memories without them could no
  // longer be read. Together with hand and wereTurnedOver they are the four numbers that Read
  // allows to be lacking.
  void Visit(MeasuredSides& sides) const {
    List(sides.sides, sides.whileApart, sides.towards, sides.areAbreast, sides.towardsEnd, sides.corners, sides.isAtEnd,
         sides.isCurved, sides.bulges, sides.bellies, sides.outlines, sides.walls, sides.squareTo,
         sides.bellies[0].place, sides.bellies[1].place, sides.hand, sides.wereTurnedOver);
  }
  void Visit(PlacesInShape::End& end) const { List(end.place, end.sight, end.along, end.isCarried); }
  // The flags for cuts come last, apart from their ends, for the same reason: two for drawn and
  // two for ends, the four that PlacesInShape::Read allows to be lacking.
  void Visit(PlacesInShape& places) const {
    List(places.drawn, places.ends, places.type, places.value);
    for (PlacesInShape::End* const ends : {places.drawn, places.ends}) List(ends[0].isCut, ends[1].isCut);
  }
  void Visit(MeasuredArms::Arm& arm) const { List(arm.line, arm.sides, arm.towardsLine, arm.outline); }
  void Visit(MeasuredArms& arms) const { List(arms.arms, arms.isReflex, arms.sector, arms.hand); }

  const Each& each;
};

template <class Memory, class Each>
void ForEachNumber(Memory& memory, const Each& each) {
  Fields<Each>{each}.Visit(memory);
}

// Older dimensions may lack the last ones.
template <class Memory>
std::optional<Memory> ReadMemory(const DimensionParts& parts, const char* name, std::size_t lacking = 0) {
  const std::vector<double> numbers = ReadNumbers(parts.properties, name);
  Memory read;
  std::size_t count = 0;
  // The walk goes through all fields even after the stored numbers have run out, because count
  // must end as the full size of the memory. Fields without a stored number keep their initial
  // values.
  ForEachNumber(read, [&]<class Number>(Number& number) {
    if (count < numbers.size()) number = static_cast<Number>(numbers[count]);
    ++count;
  });
  // For a memory of 20 numbers with 4 that may be lacking, 16 to 20 stored numbers are accepted.
  // Fewer, or more than 20, are taken as another format and yield nothing. An absent property
  // reads as 0 numbers and so fails too.
  const bool isWhole = numbers.size() <= count && numbers.size() + lacking >= count;
  return isWhole ? std::optional(read) : std::nullopt;
}

// The memory is taken by value, because Fields visits mutable references while the Store methods
// are const. Each number becomes a double here and is cast back to its own type in ReadMemory.
template <class Memory>
void WriteMemory(const DimensionParts& parts, const char* name, Memory memory) {
  std::vector<double> numbers;
  ForEachNumber(memory, [&](auto number) { numbers.push_back(static_cast<double>(number)); });
  WriteNumbers(parts.properties, name, numbers);
}

}  // namespace

// An absent property and an empty sequence give the same result, and WriteNumbers relies on that.
std::vector<double> ReadNumbers(const QORIProperty_var& properties, const char* name) {
  _SEQUENCE_CORBAAny stored;
  if (!ReadProperty(properties, name, stored)) return {};
  std::vector<double> numbers(stored.length());
  for (std::size_t i = 0; i < numbers.size(); ++i) stored[static_cast<unsigned>(i)].Get(numbers[i]);
  return numbers;
}

// Equal numbers are not written again, so storing an unchanged memory leaves the properties alone.
// An empty sequence removes the property, which is how the Forget methods work.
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

// Unless exactly two numbers are stored, place keeps the value the caller gave it.
bool ReadPlace(const QORIProperty_var& properties, const char* name, QORMathPoint2D& place) {
  const std::vector<double> stored = ReadNumbers(properties, name);
  if (stored.size() != 2) return false;
  place = {stored[0], stored[1]};
  return true;
}

void WritePlace(const QORIProperty_var& properties, const char* name, const QORMathPoint2D& place) {
  WriteNumbers(properties, name, {place.x, place.y});
}

void ForgetElements(const QORIProperty_var& properties) {
  if (AnnMissing(properties)) return;
  for (const char* name : ElementProperties) properties->RemoveProperty(GetDimName(name));
}

// Takes a snapshot of those element properties that exist. Absent ones are not recorded, and with
// null properties the snapshot is empty.
KnownElements::KnownElements(const QORIProperty_var& properties) : properties_(properties) {
  for (const char* name : ElementProperties)
    if (CORBAAny value; properties_ && SUCCEEDED(properties_->GetProperty(GetDimName(name), value)))
      values_.emplace_back(name, value);
}

// Everything is forgotten first, so that properties which came up after the snapshot disappear
// too. With null properties values_ is empty, and nothing is touched.
void KnownElements::PutBack() const {
  ForgetElements(properties_);
  for (const auto& [name, value] : values_) properties_->SetProperty(GetDimName(name), value);
}

// -------------------------------------------------------------------------------------------------------------- Planes

std::optional<QORMathPlane> ReadPlane(const QORIProperty_var& properties) {
  const std::vector<double> numbers = ReadNumbers(properties, PlaneProperty);
  return numbers.size() == PlaneSize ? std::optional(GetPlane(numbers, 0)) : std::nullopt;
}

// Compares the position of the origin and the direction of both axes, so a plane that was shifted
// or turned within itself counts as a different one. The difference of two unit vectors is nearly
// the angle between them when that is small: for 0.01 radians it is about 0.00999996. It can
// therefore be held against an angular tolerance.
bool IsSamePlane(const QORMathPlane& first, const QORMathPlane& second) {
  QORMathDirection axes[2], others[2];
  first.GetDirections(axes[0], axes[1]);
  second.GetDirections(others[0], others[1]);
  constexpr double radians = GetDrwTolerance(DrwAngular);
  return first.GetOrigin().DistanceTo(second.GetOrigin()) < GetDrwTolerance(DrwLength) &&
         (axes[0] - others[0]).Norm() < radians && (axes[1] - others[1]).Norm() < radians;
}

// The part of the vector along the normal is lost: in the plane of x and y, (1, 2, 3) becomes (1,
// 2).
QORMathVector2D Show(const QORMathVector& vector, const QORMathPlane& plane) {
  QORMathDirection u, v;
  plane.GetDirections(u, v);
  return {vector * u, vector * v};
}

// Subtracting the origin makes a vector of the evaluated point, so the position of the plane has
// no influence. Show undoes this on the same plane.
QORMathVector Lift(const QORMathVector2D& vector, const QORMathPlane& plane) {
  return plane.EvalPoint(vector.x, vector.y) - plane.GetOrigin();
}

namespace {

// Gives the signed distance of the cut from the origin of the view, measured along the normal: a
// cut lying 5 against the normal gives -5. The cut is unfolded before it is compared with the
// view. If no listed cut has the line of the connector, the result is empty.
std::optional<double> FindCut(const QORIDrwConnector_var& connector, const QORMathPlane& view) {
  const QORISketchElement_var line = QORCntrUtilities::GetCuttingLine(connector);
  for (const QORSectionCut& cut : QORListCutsBeside(line))
    if (cut.line == QORBaseUnknown_var(line)) return (cut.unfolding * cut.from - view.GetOrigin()) * view.GetNormal();
  return {};
}

}  // namespace

// Works out the planes from the present state of the view and the parts, whereas Read returns
// those that were stored. Each end gets the plane of the view in the axes of its own component, so
// that a moved component can be told from a moved view.
SeenPlanes SeenPlanes::Find(const DimensionParts& parts) {
  SeenPlanes planes;
  planes.view = QORAnnMathServices::GetViewPlane(parts.GetView());
  const QORIDftGenData_var generation = parts.GetView() ? parts.GetView()->GetGenerationData() : nullptr;
  const bool isSection = generation && generation->GetSection();
  const QORICst_var constraint = parts.dimension->GetDimCst();
  QORIDftGenDimInfo_var offered;  // by the part itself: its constraint knows nothing of components
  if (parts.strength == GenStrong) parts.model.GetGenDimInfo(reinterpret_cast<void**>(offered.Receive()));
  for (int i : {0, 1}) {
    const QORBaseUnknown_var element = constraint && !offered ? constraint->GetElement(i + 1) : QORBaseUnknown_var();
    const QORIConnector_var connector = element;
    if (element && !FollowsPart(connector)) continue;  // it lies in the axes of the view
    // The transformation is owned here and freed after each end. Without one, the end takes the
    // plane of the view as it is.
    const std::unique_ptr<QORMathTransformation> place(offered     ? offered->GetTransfo(parts.GetView())
                                                       : connector ? connector->GiveContext()
                                                                   : nullptr);
    // The inverse leads from the view into the component: if that sits 10 along x, a view with its
    // origin at x = 0 has it at x = -10 in the axes of the component.
    planes.ends[i] = place ? place->Inverse() * planes.view : planes.view;
    if (isSection && connector) planes.cuts[i] = FindCut(connector, planes.view);
    // This works because end 0 has been dealt with in the round before.
    const bool isOnlyOne = i == 1 && !element && !offered;  // both of its ends lie on that
    if (isOnlyOne) {
      planes.ends[i] = planes.ends[0];
      planes.cuts[i] = planes.cuts[0];
    }
  }
  return planes;
}

// Two ends of one component share their plane.
std::optional<SeenPlanes> SeenPlanes::Read(const DimensionParts& parts) {
  const std::optional<QORMathPlane> view = ReadPlane(parts.properties);
  if (!view) return {};
  SeenPlanes planes{*view, {*view, *view}, {}};
  if (const std::vector<double> numbers = ReadNumbers(parts.properties, EndsProperty); numbers.size() >= PlaneSize) {
    // A sequence shorter than two planes holds one for both ends, so the second is read from the
    // start again.
    const std::size_t second = numbers.size() < 2 * PlaneSize ? 0 : PlaneSize;
    planes.ends[0] = GetPlane(numbers, 0);
    planes.ends[1] = GetPlane(numbers, second);
  }
  const std::vector<double> cuts = ReadNumbers(parts.properties, CutsProperty);
  // An infinite number stands for an end without a cut: infinity and 12.5 leave the first empty
  // and set the second to 12.5.
  for (std::size_t i = 0; i < cuts.size() && i < std::size(planes.cuts); ++i)
    if (std::isfinite(cuts[i])) planes.cuts[i] = cuts[i];
  return planes;
}

namespace {

// Moves what lies in the axes of from so that it has the same coordinates in the axes of to.
QORMathTransformation Map(const QORMathPlane& from, const QORMathPlane& to) {
  const auto getAxes = [](const QORMathPlane& plane) {
    QORMathDirection u, v;
    plane.GetDirections(u, v);
    return QORMathAxis(plane.GetOrigin(), u, v, plane.GetNormal());
  };
  return {getAxes(from), getAxes(to)};
}

}  // namespace

// Shows where the earlier plane of the view lies in the present view, as seen by the component at
// this end. If the end's plane is unchanged, the result is the present view itself.
QORMathPlane SeenPlanes::Carry(const SeenPlanes& before, int end) const {
  return Map(ends[end], view) * before.ends[end];
}

// Read from the right: the direction goes from the component into the earlier view, and from there
// by the present view back into the component. It thus keeps its look in the drawing although the
// component has turned. If neither has changed, the two maps cancel out.
QORMathVector SeenPlanes::Leave(const SeenPlanes& before, int end, const QORMathVector& way) const {
  return Map(view, ends[end]) * (Map(before.ends[end], before.view) * way);
}

// Store writes the ends every time, so a dimension without them was not stored by it. Null
// properties do not count as older.
bool SeenPlanes::IsOlder(const QORIProperty_var& properties) {
  return !AnnMissing(properties) && !properties->HasProperty(GetDimName(EndsProperty));
}

void SeenPlanes::Store(const DimensionParts& parts) const {
  WriteNumbers(parts.properties, PlaneProperty, GetNumbers(view));
  std::vector<double> numbers = GetNumbers(ends[0]);
  // The second plane is added only if it differs, and Read tells the two forms apart by their
  // length.
  if (!IsSamePlane(ends[0], ends[1])) std::ranges::copy(GetNumbers(ends[1]), std::back_inserter(numbers));
  WriteNumbers(parts.properties, EndsProperty, numbers);
  // If only one end is cut, the other gets infinity, which keeps both at their index. Without any
  // cut the empty sequence removes the property.
  const bool isCut = cuts[0] || cuts[1];
  WriteNumbers(parts.properties, CutsProperty,
               isCut ? std::vector{cuts[0].value_or(HUGE_VAL), cuts[1].value_or(HUGE_VAL)} : std::vector<double>());
}

std::optional<ChosenDirection> ChosenDirection::Read(const DimensionParts& parts) {
  // These add up to the last 8 numbers in the list of ChosenDirection: part, isOfRow and isAskew.
  // Whoever appends a number there has to raise this count.
  constexpr std::size_t axesOfParts = 6, isOfRow = 1, isAskew = 1;
  return ReadMemory<ChosenDirection>(parts, DirectionProperty, axesOfParts + isOfRow + isAskew);
}
void ChosenDirection::Store(const DimensionParts& parts) const { WriteMemory(parts, DirectionProperty, *this); }
void ChosenDirection::Forget(const DimensionParts& parts) { WriteNumbers(parts.properties, DirectionProperty, {}); }

// ------------------------------------------------------------------------------------------------------- Sides, arms

MeasuredSides MeasuredSides::Read(const DimensionParts& parts) {
  constexpr std::size_t placesOfBellies = 2, hand = 1, wereTurnedOver = 1;
  return ReadMemory<MeasuredSides>(parts, SidesProperty, placesOfBellies + hand + wereTurnedOver)
      .value_or(MeasuredSides());
}
void MeasuredSides::Store(const DimensionParts& parts) const { WriteMemory(parts, SidesProperty, *this); }

// Turns the drawn points into places in the axes of each component, using the planes stored by
// SeenPlanes. Without those the result is an empty PlacesInShape. Only drawn, type and value are
// filled; ends keeps its initial values.
PlacesInShape PlacesInShape::Find(const DimensionParts& parts) {
  const std::optional<SeenPlanes> seen = SeenPlanes::Read(parts);
  if (!seen) return {};
  const StoredPoints stored = parts.GetPoints();
  const auto& points = stored.points;
  QORMathPoint2D ends[] = {points[3], points[4]};
  // On a circle the position of the annotation replaces the first point.
  if (IsOnCircle(parts.type)) parts.annotation->GetPosition(ends[0].x, ends[0].y);
  PlacesInShape places;
  for (int i : {0, 1}) {
    const QORMathPlane& plane = seen->ends[i];
    // Each point is lifted onto the plane of its own end and then moved along the normal by the
    // depth of the cut. With a cut at 5 it lies 5 off the plane, and without one on it.
    const QORMathVector onPlane = plane.EvalPoint(ends[i].x, ends[i].y) - QORMathPoint(), sight = plane.GetNormal();
    places.drawn[i] = {onPlane + seen->cuts[i].value_or(0) * sight, sight, Lift(points[1] - points[0], plane), false,
                       seen->cuts[i].has_value()};
  }
  places.type = parts.type;
  places.value = parts.GetValue();
  return places;
}

std::optional<PlacesInShape> PlacesInShape::Read(const DimensionParts& parts, Drawing drawing) {
  constexpr std::size_t cuts = 4;
  return ReadMemory<PlacesInShape>(parts, PlacesProperties[drawing], cuts);
}
void PlacesInShape::Store(const DimensionParts& parts, Drawing drawing) const {
  WriteMemory(parts, PlacesProperties[drawing], *this);
}
// The arms from before the turn go with the places, while the other arms are kept.
void PlacesInShape::Forget(const DimensionParts& parts) {
  for (const char* name : PlacesProperties) WriteNumbers(parts.properties, name, {});
  WriteNumbers(parts.properties, ArmsProperties[MeasuredArms::BeforeTurn], {});
}

// Asks whether the present planes show the ends as they were seen when they were stored. Three
// things must hold: cuts lie at the same depth, each end is seen along its former normal, and the
// direction between the ends looks alike in both planes.
bool PlacesInShape::AreSeenFromThere(const SeenPlanes& now) const {
  // One component may have turned in the plane of the view, and the other one not.
  const QORMathVector2D ways[] = {Show(ends[0].along, now.ends[0]), Show(ends[1].along, now.ends[1])};
  for (int i : {0, 1}) {
    // Depths are compared only where the end was cut and still is.
    if (!ends[i].isCut || !now.cuts[i]) continue;
    const QORMathVector fromView = ends[i].place - (now.ends[i].GetOrigin() - QORMathPoint());
    if (std::abs(fromView * now.ends[i].GetNormal() - *now.cuts[i]) > GetDrwTolerance(DrwLength)) return false;
  }
  return ends[0].sight.IsParallel(now.ends[0].GetNormal()) && ends[1].sight.IsParallel(now.ends[1].GetNormal()) &&
         (ways[0] - ways[1]).Norm() < GetDrwTolerance(DrwLength);
}

std::optional<MeasuredArms> MeasuredArms::Read(const DimensionParts& parts, Drawing drawing) {
  constexpr std::size_t hand = 1;
  return ReadMemory<MeasuredArms>(parts, ArmsProperties[drawing], hand);
}
void MeasuredArms::Store(const DimensionParts& parts, Drawing drawing) const {
  WriteMemory(parts, ArmsProperties[drawing], *this);
}
// Reads the arms, clears only the hand and stores the rest unchanged. Where no arms or no hand are
// known, nothing is written.
void MeasuredArms::ForgetHand(const DimensionParts& parts) {
  std::optional<MeasuredArms> arms = Read(parts);
  if (!arms || !arms->hand) return;
  arms->hand = UnknownHand;
  arms->Store(parts);
}

MeasuredLine ReadLine(const DimensionParts& parts, const char* name) {
  return ReadMemory<MeasuredLine>(parts, name).value_or(MeasuredLine());
}
// A line without a first landmark is not written, and what was stored under this name before
// stays.
void StoreLine(const DimensionParts& parts, const char* name, const MeasuredLine& line) {
  if (line.beside[0].face) WriteMemory(parts, name, line);
}

// A face of 0 marks an unused entry. The search would find such an entry when asked for 0, so the
// result is dropped in that case.
const Landmark* MeasuredLine::Find(std::uint32_t face) const {
  const Landmark* const known = std::ranges::find(beside, face, &Landmark::face);
  return face && known != std::end(beside) ? known : nullptr;
}

// --------------------------------------------------------------------------------------------------------------- Shape

std::optional<MeasuredShape> MeasuredShape::Read(const DimensionParts& parts) {
  const std::vector<double> numbers = ReadNumbers(parts.properties, ShapeProperty);
  if (numbers.size() < 2) return {};
  return MeasuredShape{static_cast<Kind>(numbers[0]), numbers[1], {numbers.begin() + 2, numbers.end()}};
}

// The order must match Read: a diameter of 8 with the faces 17 and 42 is stored as the kind, 8,
// 17, 42. The number of faces is not stored, since it follows from the length.
void MeasuredShape::Store(const DimensionParts& parts) const {
  std::vector<double> numbers{static_cast<double>(kind), diameter};
  numbers.insert(numbers.end(), faces.begin(), faces.end());
  WriteNumbers(parts.properties, ShapeProperty, numbers);
}
