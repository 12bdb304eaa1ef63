// What a dimension remembers of its last computation, so that it goes on measuring the same thing.
//
// After a change the drawing alone doesn't tell what a dimension meant: a hole has two sides, two lines have four arms,
// and a component that was turned round may show just the lines that it showed before. So each computation that
// succeeds leaves this behind for the next one, in properties of the dimension. Older dimensions get it when their
// drawing is loaded.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "host/modeler/landmark.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionParts.h"

// Whoever gives the dimension other elements calls it.
void ForgetElements(const QORIProperty_var& properties);
// All that it remembers, for the case that it keeps its elements after all.
class KnownElements {
 public:
  explicit KnownElements(const QORIProperty_var& properties);
  void PutBack() const;

 private:
  QORIProperty_var properties_;
  std::vector<std::pair<const char*, CORBAAny>> values_;
};

// Of an angle: where its arc was put (QORAnnArcPlace), and the radius that it has now.
inline constexpr const char* ArcPlaceProperty = "OutputDimArc";
// Whether the lines of an angle met away from both of them, as MeasuredAngle::FindGap tells it.
inline constexpr const char* GapProperty = "OutputDimGap";
// The sector in which it was drawn last, where there are no MeasuredArms to tell it.
inline constexpr const char* SectorProperty = "OutputDimSector";
// Half the length of its line on paper. From there on its value stands beside what is measured.
inline constexpr const char* HalfLineProperty = "OutputDimHalfLine";
// Of the radius of a bend: where on the curve it is measured.
inline constexpr const char* BendPlaceProperty = "OutputDimBend";
// What the faces are called that are remembered (FaceNames.h).
inline constexpr const char* FaceNamesProperty = "OutputDimFaces";
// Where the line stands, and x and y of the dimension.
inline constexpr const char *ShiftProperty = "OutputDimShift", *DomainProperty = "OutputDimDomain",
                            *PositionProperty = "OutputDimPos";
// Where it stood at the last update, once what it measures has taken it along: whoever moves both starts from there.
inline constexpr const char* StartProperty = "OutputDimStart";
// Of its value there: the place along its line, the way that this ran, and the end at which it went on to the value.
// And where its first extension line began, and the way from there to the other one.
inline constexpr const char* StartValueProperty = "OutputDimStartValue";
// Of an angle: what it was then, and its gap.
inline constexpr const char* StartAngleProperty = "OutputDimStartAngle";
// What has moved each of its elements since then.
inline constexpr const char* MotionsProperty = "OutputDimMotions";
// It was moved while it couldn't be measured: its next computation begins at its position.
inline constexpr const char* MovedProperty = "OutputDimMoved";
// It was hidden, and nothing followed it, when it had to be built.
inline constexpr const char* LeftOutProperty = "OutputDimLeftOut";

std::vector<double> ReadNumbers(const QORIProperty_var& properties, const char* name);  // empty: there are none
void WriteNumbers(const QORIProperty_var& properties, const char* name, const std::vector<double>& numbers);
bool ReadPlace(const QORIProperty_var& properties, const char* name, QORMathPoint2D& place);  // false: there is none
void WritePlace(const QORIProperty_var& properties, const char* name, const QORMathPoint2D& place);

// ---- From where it was seen

// Of the view, when the dimension was computed last. None: it wasn't stored.
std::optional<QORMathPlane> ReadPlane(const QORIProperty_var& properties);
bool IsSamePlane(const QORMathPlane& first, const QORMathPlane& second);  // with the same axes
QORMathVector2D Show(const QORMathVector& vector, const QORMathPlane& plane);
QORMathVector Lift(const QORMathVector2D& vector, const QORMathPlane& plane);  // back into space

// The plane of the view, and the same in the axes of the component that each end belongs to.
struct SeenPlanes {
  // As the view shows the dimension now. What is drawn, and a part on its own, lies in the axes of the view.
  static SeenPlanes Find(const DimensionParts& parts);
  static std::optional<SeenPlanes> Read(const DimensionParts& parts);
  void Store(const DimensionParts& parts) const;
  // The former plane of the view as it would lie now, had it gone along with the component of that end.
  QORMathPlane Carry(const SeenPlanes& before, int end) const;
  // A direction in the axes of that component then, as it would lie there now, had the component not moved.
  QORMathVector Leave(const SeenPlanes& before, int end, const QORMathVector& way) const;
  static bool IsOlder(const QORIProperty_var& properties);  // at most the plane of the view was stored

  QORMathPlane view, ends[2];
  // Where a section cuts what lies at that end: how far from the plane of the view, towards the reader.
  std::optional<double> cuts[2];
};

// ---- Of what is measured along an axis of the view, or a direction that was given: how this lay in the part

struct ChosenDirection {
  static std::optional<ChosenDirection> Read(const DimensionParts& parts);  // none: nothing was remembered
  void Store(const DimensionParts& parts) const;
  static void Forget(const DimensionParts& parts);

  QORMathVector2D chosen;         // in the axes that the view had then
  QORMathVector right[2], up[2];  // these, in the axes of the part that each end belongs to
  QORMathVector2D now;            // what has become of it as the view turned. Another one: it was chosen anew
  QORMathVector part[2];          // the first axis of that part, in those of its component
  bool isOfRow = false;           // nobody has chosen it: the row ran so, as its elements lay
  bool isAskew = false;           // in the component that it was chosen on: when that turns, it stays in the view
};

// ---- Of a line: which way it ran

// A direction that a face takes along.
struct Landmark {
  std::uint32_t face = 0;  // 0: there is none
  QORLandmark way;
};

struct MeasuredLine {
  const Landmark* Find(std::uint32_t face) const;  // null: it didn't lie there

  QORMathVector along;  // in the axes of its component. Zero: it isn't known
  Landmark beside[2];   // the same way, as the faces there have it
};

// ---- Of a distance: on which side of what is round it ends, and at which end of a line

// At the end that is measured, or the start of a curve that is measured in between, and at the other one: corners of
// the part or, where a section cuts a face, edges of that. Numbers that last as their names do, see PieceEnds. 0: there
// is none, or it has no name.
struct EndCorners {
  std::uint32_t own = 0, other = 0;
};

struct MeasuredSides {
  static MeasuredSides Read(const DimensionParts& parts);
  void Store(const DimensionParts& parts) const;

  enum Side { NoSide = 0, Near = 1, Far = -1 };  // as seen from the middle of the other element
  Side sides[2] = {NoSide, NoSide};
  Side whileApart = NoSide;    // of both, when two round elements last had a gap: it ran between them, or over both
  MeasuredLine towards[2];     // from the first element to the second, as each of them has it
  bool areAbreast = false;     // their middles were, so that either side may turn out to be the near one
  MeasuredLine towardsEnd[2];  // of a line or arc that is measured there: from its other end; of a tangent: any way
  EndCorners corners[2];       // of such a line or curve
  bool isAtEnd[2] = {};        // of an arc that has no such side, or on an edge that is seen as a point
  bool isCurved[2] = {};       // also one that is a line for a while
  int bulges[2] = {};          // of an arc: 1 where the part bulges there, -1 where it is hollow. 0: it can't be told
  // Of a curve that ran along the distance or square to it there, when that was made.
  struct Belly {
    int count = 0;     // of all such places on it. 0: it was measured elsewhere
    int away = 0;      // 1: it bent away from the other element, -1: towards that. 0: it ran along the distance
    double place = 0;  // on the curve, from 0 at its start to 1
  } bellies[2];
  // The way from the axis of a round face: to its outline, see ReturnToOutline, or to where it begins, see
  // HasLostStart.
  MeasuredLine outlines[2];
  std::uint32_t walls[2] = {};  // of a line: the face that is seen edge-on there
  int squareTo = 0;             // the lines that it is square to: element 1, 2, or 3 for both
  std::uint32_t hand = 0;       // of the assembly that has both components: 1 and 2 in turn. 0: there is none
  bool wereTurnedOver = false;  // a component, or the view: their outlines may have changed places since
};

// ---- Of one whose part was exchanged for one of the same shape, such as its mirror image, or whose view leans, or one
// of whose components has turned

// Where it ended: once the view shows that shape again from there, it has to end at the same places, whatever was shown
// in between. Of a radius: where it stands, which tells where a bend is measured. Forgotten once it is measured there.
struct PlacesInShape {
  // Those of the last drawing, once the part was exchanged, and of the one before the view or a component began to
  // turn.
  enum Drawing { Last, BeforeTurn };
  static PlacesInShape Find(const DimensionParts& parts);  // as it was drawn last
  static std::optional<PlacesInShape> Read(const DimensionParts& parts, Drawing drawing);
  void Store(const DimensionParts& parts, Drawing drawing) const;
  static void Forget(const DimensionParts& parts);
  bool AreInPart() const { return ends[0].isCarried || ends[1].isCarried; }
  bool AreSeenFromThere(const SeenPlanes& now) const;

  struct End {                   // in the axes of its component
    QORMathVector place;         // anywhere on the line of sight, but where a section cuts it
    QORMathVector sight, along;  // and along the distance
    bool isCarried = false;      // it lies in a part
    bool isCut = false;          // by a section
  };
  End drawn[2];  // in the part where it was drawn
  End ends[2];   // in the present one
  QORDrwDimType type = DrwDimNoType;
  double value = 0;
};

// ---- Ways that it takes along with its part

// Of a length on the outline of a round face: the way to that, see ReturnToOutline. Of the radius of a bend: from where
// that starts to its end.
inline constexpr const char* OutlineProperty = "OutputDimOutline";
// Of a slanting line: which way is up, from where the distance to its elements counts.
inline constexpr const char* UpwardsProperty = "OutputDimUpwards";

MeasuredLine ReadLine(const DimensionParts& parts, const char* name);
void StoreLine(const DimensionParts& parts, const char* name, const MeasuredLine& line);  // unless no face tells it

// ---- Of a length, radius, diameter or chamfer: what it was made on

struct MeasuredShape {
  static std::optional<MeasuredShape> Read(const DimensionParts& parts);  // none: nothing was remembered
  void Store(const DimensionParts& parts) const;

  enum Kind { OtherCurve = 0, Line = 1, Circle = 2, BevelOfEdges = 3 };
  Kind kind = OtherCurve;
  double diameter = 0;                    // of the rim that a line shows. 0: it is none
  std::vector<std::uint32_t> faces = {};  // the round ones that have the radius of a circle
};

// ---- Of an angle: its arms

struct MeasuredArms {
  struct Arm {
    MeasuredLine line;  // the way that it points
    // Where each of the faces beside the line looks: 1 to the left of the arm, -1 to its right. 0: it can't be told.
    int sides[2] = {};
    int towardsLine = 0;   // 1: from the vertex to the line; -1: away from it; 0: both
    MeasuredLine outline;  // see ReturnToOutline
  };
  // Those of the last drawing, or of PlacesInShape::BeforeTurn. These are forgotten with the places.
  enum Drawing { Last, BeforeTurn };
  static std::optional<MeasuredArms> Read(const DimensionParts& parts, Drawing drawing = Last);
  void Store(const DimensionParts& parts, Drawing drawing = Last) const;
  static void ForgetHand(const DimensionParts& parts);  // one of the components is in its other hand now, or turned

  Arm arms[2];  // of the first and the second element
  bool isReflex = false;
  int sector = DrwDimNoSector;  // in which it was drawn
  static constexpr std::uint32_t UnknownHand = 3;
  std::uint32_t hand = 0;  // as MeasuredSides has it, but of mirror images alone; or this
};
