// How a dimension system is moved as a whole.
#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"
#include "host/features/postponed.h"
#include "host/math/finite.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/FirstMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwDimSystemMdl.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMembership.h"

namespace {

constexpr double Tolerance = GetDrwTolerance(DrwLength);

// That of the first vector that has a length.
QORMathVector2D GetDirection(std::initializer_list<QORMathVector2D> vectors) {
  // Vectors are tried in the order given, so callers put the best one first. When all are too
  // short the result is (0, 1).
  for (const QORMathVector2D& vector : vectors)
    if (vector.Norm() >= GetDrwTolerance(DrwNumeric)) return vector / vector.Norm();
  return {0, 1};
}

QORMathPoint2D GetMiddle(const MemberLines& lines) { return lines.ends[0] + 0.5 * (lines.ends[1] - lines.ends[0]); }

// An angle has no line at its vertex.
double KeepOffCentre(double radius) {
  constexpr double smallest = 10 * Tolerance;
  // A radius within ten tolerances of the vertex, on either side, becomes 10.1 tolerances.
  return std::abs(radius) < smallest ? 1.01 * smallest : radius;
}

QORMathVector2D GetBisector(const QORIDrwDimDimension_var& member, const MemberLines& lines) {
  const QORMathVector2D bisector =
      GetDirection({GetMiddle(lines) - lines.centre, lines.ends[0] - lines.centre, {1, 0}});
  // Above a half turn the middle of the chord lies on the side away from the arc, so the direction
  // is turned round.
  return GetMeasuredValue(member) > QORPI ? -bisector : bisector;
}

void OffsetAngles(const QORIDrwDimDimension_var& base, const SystemMembers& others, double offset, int sectorMode) {
  const auto getRadius = [](const MemberLines& lines) { return lines.ends[0].DistanceTo(lines.centre); };
  const auto moveTo = [&](const QORIDrwDimDimension_var& member, const MemberLines& lines, double radius) {
    member->PositionFromPoint(lines.centre + radius * GetBisector(member, lines), DimMovesLine, sectorMode);
  };
  const MemberLines lines(base);
  const double radius = getRadius(lines), moved = KeepOffCentre(radius + offset);
  moveTo(base, lines, moved);
  const bool isFlipped = moved < 0;  // to the other side of the vertex
  // Radii on the far side are negative. With a base at 20 and an offset of -50, the base goes to
  // -30 and the shift is -10; a member at 30 goes to -40 and keeps its distance of 10.
  const double shift = isFlipped ? moved + radius : moved - radius;
  for (const QORIDrwDimDimension_var& member : others) {
    const MemberLines own(member);
    moveTo(member, own, KeepOffCentre((isFlipped ? -getRadius(own) : getRadius(own)) + shift));
  }
}

// Away from what is measured.
QORMathVector2D GetOutwards(const MemberLines& lines) {
  // A line that runs through its own anchor shows no side, so the quarter turn of the line
  // decides.
  return GetDirection({lines.ends[0] - lines.anchors[0], lines.GetQuarterTurn()});
}

void OffsetLengths(const QORIDrwDimDimension_var& base, const SystemMembers& others, double offset, int sectorMode,
                   QORDrwDimSystemType type, const QORMathPoint2D* point) {
  constexpr double tolerance = GetDrwTolerance(DrwNumeric), step = 10.0;
  // A copy from before the move: the height and the old direction are needed after the base has
  // gone elsewhere.
  const MemberLines before(base);
  const QORMathLine2D outwards(before.anchors[0], GetOutwards(before));
  const double height = outwards.Project(before.ends[0]);
  const bool isOffsetType = base->GetDimensionType() == DrwDimDistanceOffset;
  const bool hasOneLine = type == DimSystemChained || type == DimSystemCumulated,
             isOnElement = std::abs(height) < tolerance;
  const bool followsPoint = isOnElement && hasOneLine && isOffsetType && point;
  base->PositionFromPoint(followsPoint ? *point : outwards.EvalPoint(height + offset), DimMovesLine, sectorMode);

  SystemMembers all{base};
  all.insert(all.end(), others.begin(), others.end());
  // The base stands first in the list because the others follow it. This has to come before the
  // lines are read again, since the turn and the common line are taken from the result.
  FollowFirstMember(all);
  const MemberLines after(base);
  const double turn = std::abs(outwards.GetDirection().GetAngleTo(GetOutwards(after)));
  const bool isFlipped = turn > QORPI - GetDrwTolerance(DrwAngular);  // to the other side of what is measured
  // For a height of 10 and an offset of -25 the base lands at -15 and the shift is -5. A member at
  // height 20 then goes to -25, still 10 beyond the base.
  const double shift = isFlipped ? offset + 2 * height : offset;
  const QORMathVector2D along = after.ends[1] - after.ends[0];
  const QORMathVector2D up = GetDirection({Turned(along)});
  double stacked = 0;
  for (const QORIDrwDimDimension_var& member : others) {
    // Counts for each member, so stacked offset distances on their element come to lie 10, 20 and
    // 30 from the base, or on the other side when flipped.
    stacked += isFlipped ? -step : step;
    const MemberLines own(member);
    if (isOffsetType && (hasOneLine || (type == DimSystemStacked && isOnElement))) {
      const QORMathLine2D line(after.ends[0] + (hasOneLine ? 0.0 : stacked) * up, along);
      // Moves the member square to the common line and keeps its place along it.
      member->PositionFromPoint(line.EvalPoint(line.Project(GetMiddle(own))), DimMovesLine, sectorMode);
      QORIDrwDimDimensionMdl_var(member)->SetExtLinesVisibility(0, 0);
      continue;
    }
    double ownHeight, unused;
    // A line that doesn't cross the outward direction in one point has no height along it, and its
    // member stays where it is.
    if (outwards.Intersect({own.ends[0], own.ends[1] - own.ends[0]}, ownHeight, unused) != 1) continue;
    member->PositionFromPoint(outwards.EvalPoint((isFlipped ? -ownHeight : ownHeight) + shift), DimMovesLine,
                              sectorMode);
  }
}

}  // namespace

// Moves one base dimension and lets the others follow at their old distances. Of the offset only y
// counts: along the radius for angles, away from what is measured for lengths.
HRESULT QORDrwDimSystemMdl::OffsetSystem(QORMathVector2D offset, int movedPart, int sectorMode,
                                         const QORMathPoint2D* point) {
  if (movedPart != DimMovesLine || !AreFinite(offset)) return E_INVALIDARG;
  const QORIDrwDimLineUp_var layout = GetImpl();
  const QORPostponed::Scope once;
  // Any layout still due has to be done first, because the distances between members are taken
  // from where they stand now.
  LineUpIfDue(GetImpl());
  SystemMembers others = GetMembers(GetImpl());
  if (!layout || others.empty()) return E_FAIL;

  const bool measuresAngles = IsAngle(others.front());
  QORIDrwDimDimension_var base;
  // While the sector is kept, the innermost angle leads: of radii 20, 30 and 40 it is the one at
  // 20. Radii within the tolerance of zero are passed over, and if none is left the layout names
  // the base.
  if (measuresAngles && sectorMode == DimSectorKept) {
    double smallest = GetDrwTolerance(DrwInfinity);
    for (const QORIDrwDimDimension_var& member : others) {
      const MemberLines lines(member);
      const double radius = lines.ends[0].DistanceTo(lines.centre);
      if (radius <= Tolerance || radius >= smallest) continue;
      smallest = radius;
      base = member;
    }
  }
  if (!base && (FAILED(layout->GetBaseDimension(base)) || !base)) return E_FAIL;
  // The base is moved on its own; left in the list it would be moved a second time.
  std::erase(others, base);
  QORDrwDimSystemType type;
  if (FAILED(GetSystemType(type))) type = DimSystemChained;
  if (measuresAngles)
    OffsetAngles(base, others, offset.y, sectorMode);
  else
    OffsetLengths(base, others, offset.y, sectorMode, type, point);
  return S_OK;
}
