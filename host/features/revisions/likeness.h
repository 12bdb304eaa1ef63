// What tells whether two features are the same one in two revisions. For the sources of this folder alone.
#pragma once

#include <functional>
#include <optional>
#include <string>

#include "host/features/feature.h"
#include "host/features/revisions.h"
#include "host/math/math3d.h"

namespace revisions {

struct Member {
  explicit Member(const QORVar<QORFeature>& feature);
  int GetNumber() const { return feature->GetNumber(); }
  bool IsComponent() const { return look && !look->content.empty(); }

  QORVar<QORFeature> feature;
  std::string name;  // empty: nobody gave it one
  std::optional<QORFeatureLook> look;
  Member* twin = nullptr;  // in the other revision
  bool isLikely = false;   // no more than that
  bool wasMissed = false;  // when both revisions were compared before
};

using Likeness = std::function<bool(const Member&, const Member&)>;

bool IsSame(double a, double b);                                      // but for rounding
double GetDistance(const Member& a, const Member& b);                 // 0: one has no place
bool LieInOneLine(int axis, const Member& one, const Member& other);  // along that; both have a place
bool IsRound(const Member& member);
// Along which it was padded or drilled. Nothing: it has none.
std::optional<QORMathLine> FindAxis(const Member& member);
double GetReach(const Member& member);   // from its axis; 0: it has none
double GetLength(const Member& member);  // along that

bool AreCalledAlike(const Member& a, const Member& b);
bool AreInLine(const Member& a, const Member& b);  // one may begin above the other
bool StandAtOnePlace(const Member& a, const Member& b);
bool AreAsWide(const Member& a, const Member& b);
bool AreOfOneSize(const Member& a, const Member& b);
bool AreDrawnAlike(const Member& a, const Member& b);   // with as many corners, whatever sizes they have
bool AreDrawnOneWay(const Member& a, const Member& b);  // of one type, wherever
bool AreEqual(const Member& a, const Member& b);        // drawn one way, in one size
bool IsRedrawn(const Member& a, const Member& b);       // not just moved, and seen from the same side
bool IsResizedInLine(const Member& a, const Member& b);
bool HasStayedInLine(const Member& a, const Member& b);  // whatever size it has now
bool AreOnOneAxis(const Member& a, const Member& b);
bool HaveMuchInCommon(const Member& a, const Member& b);
bool ShowOnePart(const Member& a, const Member& b);  // components, perhaps of another version of it
// The next version of a component, or what was put in its place.
bool IsExchangedThere(const Member& a, const Member& b);
bool IsNextVersionThere(const Member& a, const Member& b);  // or the same
// Where the other one was, whatever stands there now.
bool HasPlaceOf(const Member& a, const Member& b);
// Drawn with as many corners there, from one of its sides or around the middle of it, such as a groove that is deeper
// now.
bool HasGrownFromASide(const Member& a, const Member& b);
// Drawn with as many corners, so that one would cover some of the other one, whatever sizes they have.
bool HaveRoomInCommon(const Member& a, const Member& b);
// Components that have only moved along that axis of their assembly, or to the other side of a plane across it. 0: x.
bool AreInLineAlong(int axis, const Member& a, const Member& b);
std::optional<QORMathTransformation> FindPosition(const Member& member);  // of a component in its assembly
double FindAngle(const QORMath3x3Matrix& rotation);                       // radians, in [0, π]
// By how much a component has turned in its assembly, when that lies so itself. Its mirror image can't be built, so
// that it has one of its sides elsewhere there. 0: it is none.
double FindAngle(const Member& a, const Member& b, const QORMath3x3Matrix& turn);
bool AreOfOneType(const Member& a, const Member& b);
bool AreOfOneKind(const Member& a, const Member& b);  // of one type, and not called otherwise
// Nothing that stays for good differs, such as the type.
bool MayBeOne(const Member& a, const Member& b);

}  // namespace revisions
