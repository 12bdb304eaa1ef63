// One dimension of a system, as the layout reads it. Points lie in the view, directions have length 1 (or 0 where there
// is none).
#pragma once

#include <array>
#include <vector>

#include "host/math/math2d.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"

using SystemMembers = std::vector<QORIDrwDimDimension_var>;  // none of them null

// The dimensions of a system, in stored order. Entries that are none are left out.
SystemMembers GetMembers(const QORIDrwDimSystem_var& system);
QORIDrwDimDimension_var GetFirstMember(const QORIDrwDimSystem_var& system);  // null: it is empty
// The same as the layout knows them, for who comes with each new member.
SystemMembers GetLaidOutMembers(const QORIDrwDimSystem_var& system);

// Members that are moved into line are built in their new place at once. So those that were up to date when this was
// made are so again when it ends, unless somebody still moves them.
class BuiltInPlace {
 public:
  explicit BuiltInPlace(SystemMembers members);
  ~BuiltInPlace();
  BuiltInPlace(const BuiltInPlace&) = delete;

 private:
  SystemMembers members_;
};

// The lines of a member as they stand; what it lacks stays (0, 0).
struct MemberLines {
  MemberLines() = default;
  explicit MemberLines(const QORIDrwDimDimension_var& member);
  bool AreComplete() const { return hasDimensionLine && hasExtensionLines; }
  QORMathVector2D GetQuarterTurn() const;  // the dimension line, from its first end, turned counter-clockwise

  bool hasDimensionLine = false, hasExtensionLines = false;
  QORMathPoint2D anchors[2];  // where the extension lines start
  QORMathPoint2D ends[2];     // of the dimension line
  QORMathPoint2D centre;      // of an angle
};

// The same without a copy, for who asks all members of a system again and again. They are read anew only when somebody
// has written on them. Holds until the next call for this member.
const MemberLines& GetKnownLines(const QORIDrwDimDimension_var& member);

// The stretch that a member measures, seen square to its line. What it has in common with others may be all of it where
// that can't be told, such as between angles.
class MeasuredStretch {
 public:
  explicit MeasuredStretch(const MemberLines& lines);
  bool MayMeet(const MemberLines& others) const;  // in an end at least
  bool MayBeSame(const MemberLines& others) const;

 private:
  struct Reach {
    double start, end;
  };
  bool IsComparable(const MemberLines& others) const;
  Reach GetReach(const MemberLines& of) const;

  QORMathPoint2D origin_;
  QORMathVector2D along_;
  double length_;
  bool isKnown_;
  Reach own_;
};

bool IsMarked(const QORIDrwDimDimension_var& member);  // such as one that has lost what it measures
bool IsAngle(const QORIDrwDimDimension_var& member);
// An angle whose ends belong to its elements in reverse order.
bool IsReversedAngle(const QORIDrwDimDimension_var& member);
double GetMeasuredValue(const QORIDrwDimDimension_var& member);  // mm or radians; 0 without a value
QORMathPoint2D GetValuePosition(const QORIDrwDimDimension_var& member);
double GetInverseViewScale(const QORIDrwDimDimension_var& member);  // view units for a millimetre on paper

// Where a member's dimension line can be taken hold of.
struct MemberGeometry {
  explicit MemberGeometry(const QORIDrwDimDimension_var& member) : MemberGeometry(member, MemberLines(member)) {}
  MemberGeometry(const QORIDrwDimDimension_var& member, const MemberLines& lines);

  QORMathPoint2D ends[2], middle, centre;
  // Away from what is measured: from the geometry towards the line, or from the centre of an angle.
  QORMathVector2D endNormals[2], normal;
};

// How long the dimension line is as it is drawn. A funnel lengthens it, unless the stored ends are asked for.
enum class LineEnds { AsStored, AsDrawn };
struct MeasuredLine {
  MeasuredLine(const QORIDrwDimDimension_var& member, LineEnds which);
  double GetLength() const { return ends[0].DistanceTo(ends[1]); }

  QORMathPoint2D ends[2];
};

// What the member measures at one end, 1 or 2, of its line. E_FAIL: nothing, or there is no such end. A connector is
// the member's own: whoever binds it to another dimension takes a copy.
HRESULT GetExtremityElement(const QORIDrwDimDimension_var& member, int end, QORBaseUnknown_var& element);
std::array<QORBaseUnknown_var, 2> GetExtremityElements(const QORIDrwDimDimension_var& member);  // null for nothing
// Both extension lines, unbounded, starting at their anchors or at the centre. E_FAIL: the member lacks lines.
HRESULT GetExtensionLines(const QORIDrwDimDimension_var& member, QORMathLine2D& first, QORMathLine2D& second);
// How much room the value takes along the dimension line; 0 when it isn't drawn.
double GetValueTextExtent(const QORIDrwDimDimension_var& member);
// QORDrwDimDimValueOrientationMode. The angle in degrees is written only where the value has one of its own.
int GetValueOrientationMode(const QORIDrwDimDimension_var& member, double* degrees);
// The two that lie farthest apart, the first such pair; E_FAIL: fewer than two points.
HRESULT GetFarthestPair(const std::vector<QORMathPoint2D>& points, QORMathPoint2D& first, QORMathPoint2D& second);

// The corners of the drawn value; empty when it isn't drawn.
std::vector<QORMathPoint2D> GetValueBox(const QORIDrwDimDimension_var& member);
// Draws the member anew, so that its lines and its value's box are right.
void RefreshProperties(const QORIDrwDimDimension_var& member);
