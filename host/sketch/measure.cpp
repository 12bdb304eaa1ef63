/*
 * Finds the values of constraints from the shapes they refer to, and translates between the ways
 * to read an angle. A distance is a gap with a sign, from the first shape to the second: measuring
 * drops the sign, while finding the side needs it. An angle is read between two arms if these are
 * given, or else from the plain angle between the directions, converted by its sector. What can't
 * be measured gives an empty list or no value. A side found beforehand matters for a turn by
 * sector once the lines are parallel, when their directions no longer show it.
 */
#include "host/sketch/measure.h"

#include <algorithm>
#include <cmath>

namespace {

const QORTolerance& Tolerance = QORGetDefaultTolerance();

// The cross product of two directions is the sine between them, so opposite ones count as parallel
// too.
bool IsParallel(const QORSeenShape& a, const QORSeenShape& b) {
  return std::abs(Cross(a.direction, b.direction)) < Tolerance.angular;
}

// ---- Distances

std::optional<QORGap> FindGap(const QORCstGeometry& constraint) {
  const QORSeenShape& a = constraint.elements[0];
  const QORSeenShape& b = constraint.elements[1];
  if (a.kind == QORSeenShape::Nothing || b.kind == QORSeenShape::Nothing) return std::nullopt;
  if (a.kind == QORSeenShape::Line && b.kind == QORSeenShape::Line && !IsParallel(a, b)) return std::nullopt;
  // A line decides across what the gap is measured. Of two parallel ones either would do; two
  // points leave it null.
  const QORSeenShape* line = a.kind == QORSeenShape::Line ? &a : b.kind == QORSeenShape::Line ? &b : nullptr;
  return QORFindGap(a.place, b.place, line ? &line->direction : nullptr, constraint.direction);
}

// ---- Angles

double AngleBetween(const QORSeenShape& a, const QORSeenShape& b) {
  return std::abs(a.direction.GetAngleTo(b.direction)) * QORRadianToDegree;
}

// From the angle between the directions to the value, and as well the other way round.
double InSector(int sector, double degrees) {
  // Each case undoes itself: 30 becomes 150 in the third sector, and 150 becomes 30 again. Nothing
  // is brought into range, so 200 gives -20 there, and callers have to check.
  switch (sector) {
    case CstSector2:
      return degrees < 180 ? degrees + 180 : degrees - 180;
    case CstSector3:
      return 180 - degrees;
    case CstSector4:
      return 360 - degrees;
    default:
      return degrees;
  }
}

// By the sector of the dimension, where the second line lies to the left of the first one. To the right it is the rest
// of the full circle.
constexpr int SectorsToTheLeft[] = {CstSector1, CstSector3, CstSector1, CstSector3,
                                    CstSector4, CstSector2, CstSector4, CstSector2};
// Exchanges the first sector with the fourth and the second with the third, whose values add up to
// 360. That needs the four constants to follow one another. Applied twice it gives the sector
// back, so it serves both directions of the translation.
int SeenFromSide(const QORCstGeometry& constraint, int sector) {
  const bool isLeft = Cross(constraint.elements[0].direction, constraint.elements[1].direction) >= 0;
  return isLeft ? sector : CstSector1 + CstSector4 - sector;
}
bool IsBetweenLines(const QORCstGeometry& constraint) {
  return constraint.kind == CstAngle && constraint.elements[0].kind == QORSeenShape::Line &&
         constraint.elements[1].kind == QORSeenShape::Line;
}

// By the sector of the dimension: which lines are taken against their directions, and whether the second one gives the
// first arm.
constexpr struct {
  bool isFirstReversed, isSecondReversed, areExchanged;
} Arms[] = {{false, false, false}, {false, true, true},  {true, true, false}, {true, false, true},
            {false, false, true},  {false, true, false}, {true, true, true},  {true, false, false}};
// The range check also guards the index into the table of arms, which has to match the numbers of
// the dimension sectors.
bool HasArms(const QORCstGeometry& constraint) {
  return IsBetweenLines(constraint) && constraint.arms >= DrwDimSector0 && constraint.arms <= DrwDimSector7;
}
// With the lines at 0 and 30 degrees, the second entry of the table goes from the reversed second
// line, at 210, to the first one: 150 degrees, just what the third sector gives.
double BetweenArms(const QORCstGeometry& constraint) {  // degrees in [0, 360)
  const auto& arms = Arms[constraint.arms];
  QORMathVector2D first = constraint.elements[0].direction, second = constraint.elements[1].direction;
  if (arms.isFirstReversed) first = -first;
  if (arms.isSecondReversed) second = -second;
  if (arms.areExchanged) std::swap(first, second);
  const double degrees = first.GetOrientedAngleTo(second) * QORRadianToDegree;
  // Arms that coincide may come out just below a full turn by rounding; they are meant to read 0.
  return 360 - degrees < Tolerance.angular ? 0 : degrees;
}

// ---- Chamfers: the bevel, the edge that its angle refers to, and perhaps the other edge beside it

// Along the bevel: from the one edge to the other, or else to its far end, whatever was cut out of it.
std::optional<QORMathVector2D> FindSpan(const QORSeenShape& bevel, const QORSeenShape& reference,
                                        const QORSeenShape& other) {
  // The bevel is taken as endless here, so that it meets the edges even where its own ends were
  // trimmed.
  const QORMathLine2D line(bevel.place, bevel.direction);
  const auto meet = [&](const QORSeenShape& edge) -> std::optional<QORMathPoint2D> {
    double there, unused;
    if (edge.kind != QORSeenShape::Line || line.Intersect({edge.place, edge.direction}, there, unused) != 1) return {};
    return line.EvalPoint(there);
  };
  const auto start = meet(reference), end = meet(other);
  if (start && end) return *end - *start;
  if (!bevel.isBounded) return std::nullopt;
  // Without a point on the reference there is nothing to start from, so the bevel counts from end
  // to end.
  if (!start) return bevel.end - bevel.start;
  // If it meets the reference at 0 and reaches from 2 to 10 on its line, the span is 10 and not 8.
  const bool isEndFarther = start->DistanceTo(bevel.end) > start->DistanceTo(bevel.start);
  return (isEndFarther ? bevel.end : bevel.start) - *start;
}

std::vector<double> MeasureChamfer(const QORSeenShape& bevel, const QORSeenShape& reference,
                                   const QORSeenShape& other) {
  if (bevel.kind != QORSeenShape::Line || reference.kind != QORSeenShape::Line) return {};
  const auto found = FindSpan(bevel, reference, other);
  if (!found) return {};
  const double angle = AngleBetween(bevel, reference);
  const double acute = std::min(angle, 180 - angle);
  const QORMathVector2D span = *found;
  // Along the reference and square to it. This stands where the other edge is absent or parallel
  // to the reference.
  double first = std::abs(span * reference.direction), second = std::abs(Cross(reference.direction, span));
  if (other.kind == QORSeenShape::Line && !IsParallel(reference, other)) {
    // The bevel as a step along the one edge and a step along the other.
    const double sine = Cross(reference.direction, other.direction);
    // With the reference (1, 0), the other edge (0.6, 0.8) and a span of (8, 4), both steps are 5,
    // as 5 along each edge add up to that span. Square to the reference it would have been 8 and
    // 4. The sine can't be 0 here, since parallel edges were excluded.
    first = std::abs(Cross(span, other.direction) / sine);
    second = std::abs(Cross(reference.direction, span) / sine);
  }
  return {first, acute, second};
}

std::vector<double> One(double value) { return {value}; }

}  // namespace

// An empty result means that the shapes don't give such a value. Chamfers give three: the step
// along the reference, the acute angle, and the other step.
std::vector<double> QORMeasure(const QORCstGeometry& constraint) {
  const QORSeenShape& first = constraint.elements[0];
  const QORSeenShape& second = constraint.elements[1];
  const bool isAlone = second.kind == QORSeenShape::Nothing;
  switch (constraint.kind) {
    case CstLength:
      if (isAlone && first.isBounded) {
        if (!constraint.direction) return One(first.length);
        // Only the part in that direction: from (0, 0) to (3, 4) it is 3 along a level one, not 5.
        return One(std::abs((first.end - first.start) * *constraint.direction));
      }
      // A length between two shapes is measured like a distance.
      [[fallthrough]];
    case CstDistance:
      if (isAlone && first.isCylinder) return One(first.radius);
      if (const auto gap = FindGap(constraint)) return One(std::abs(gap->length));
      return {};
    case CstAngle:
      if (first.kind != QORSeenShape::Line || second.kind != QORSeenShape::Line) return {};
      return One(HasArms(constraint) ? BetweenArms(constraint)
                                     : InSector(constraint.sector, AngleBetween(first, second)));
    case Cst8:
    case CstRadius:
      return first.radius > 0 ? One(first.radius) : std::vector<double>();
    case CstChamfer2:
    case CstChamfer3:
      return MeasureChamfer(first, second, constraint.elements[2]);
    case CstConeAngle:
      return first.coneDegrees > 0 ? One(first.coneDegrees) : std::vector<double>();
    default:
      return {};
  }
}

int QORToDimensionSector(const QORCstGeometry& constraint) {
  if (HasArms(constraint)) return constraint.arms;
  if (!IsBetweenLines(constraint) || constraint.sector < CstSector1) return DrwDimNoSector;
  // Each sector stands in the table twice and the first place is found, so the result is 0, 1, 4
  // or 5. A dimension sector of 2 that is translated there and back therefore returns as 0.
  const auto* found = std::ranges::find(SectorsToTheLeft, SeenFromSide(constraint, constraint.sector));
  return found == std::end(SectorsToTheLeft) ? DrwDimNoSector : static_cast<int>(found - SectorsToTheLeft);
}

int QORToCstSector(const QORCstGeometry& constraint, int dimensionSector) {
  if (!IsBetweenLines(constraint) || dimensionSector < DrwDimSector0 || dimensionSector > DrwDimSector7)
    return CstSectorNone;
  return SeenFromSide(constraint, SectorsToTheLeft[dimensionSector]);
}

// The inner call leads back to the angle between the directions, the outer one on to the new
// sector: 150 in the third is 30, which reads 330 in the fourth.
double QORReadInSector(double degrees, int fromSector, int toSector) {
  return InSector(toSector, InSector(fromSector, degrees));
}

std::optional<QORGap> QORFindGap(const QORMathPoint2D& first, const QORMathPoint2D& second,
                                 const QORMathDirection2D* line, const std::optional<QORMathDirection2D>& direction) {
  const QORMathVector2D between = second - first;
  if (!line) {
    // Without a direction, two points are measured along their own connection, so the length has
    // no negative side.
    const QORMathDirection2D way = direction ? *direction : QORMathDirection2D(between);
    return QORGap{way, between * way};
  }
  const QORMathDirection2D normal = Turned(*line);
  const QORMathDirection2D way = direction ? *direction : normal;
  // A way that runs along the line never gets across it, and the division below would fail.
  if (std::abs(way * normal) < Tolerance.angular) return std::nullopt;
  // How far to go along the way until the line is crossed. Between (0, 0) and (3, 4), with a level
  // line and the way (0.6, 0.8), it is 4 / 0.8 = 5. If a direction is given, it doesn't matter to
  // which side the normal points, as its sign cancels out.
  return QORGap{way, (between * normal) / (way * normal)};
}

// The side is 0 or half a turn, so that its cosine gives the sign. There is none where the shapes
// are parallel lines of an angle or lie on each other, as rounding would decide it.
std::optional<double> QORFindSide(const QORCstGeometry& constraint) {
  if (IsBetweenLines(constraint)) {
    const QORSeenShape &first = constraint.elements[0], &second = constraint.elements[1];
    if (IsParallel(first, second)) return std::nullopt;
    return Cross(first.direction, second.direction) > 0 ? 0 : QORPI;
  }
  // Between two points without a direction the gap is never negative, so it tells no side.
  const bool hasSide = constraint.direction || constraint.elements[0].kind == QORSeenShape::Line ||
                       constraint.elements[1].kind == QORSeenShape::Line;
  if (constraint.kind != CstDistance || !hasSide) return std::nullopt;
  const auto gap = FindGap(constraint);
  if (!gap || std::abs(gap->length) < Tolerance.length) return std::nullopt;
  return gap->length > 0 ? 0 : QORPI;
}

// By how many radians the second line has to turn against the first one for the angle to read the
// given degrees.
std::optional<double> QORFindTurn(const QORCstGeometry& constraint, double degrees, double side) {
  if (!IsBetweenLines(constraint)) return std::nullopt;
  if (HasArms(constraint)) {
    if (degrees < 0 || degrees >= 360) return std::nullopt;
    // The shorter way round: from 10 to 350 degrees it is -20 and not 340.
    const double turn = std::remainder(degrees - BetweenArms(constraint), 360) * QORDegreeToRadian;
    // If the second line gives the first arm, turning it forward makes the angle smaller.
    return Arms[constraint.arms].areExchanged ? -turn : turn;
  }
  const double wanted = InSector(constraint.sector, degrees);
  // Two directions are at most 180 degrees apart, so a value outside can't be reached in this
  // sector.
  if (wanted < 0 || wanted > 180) return std::nullopt;
  const double present = constraint.elements[0].direction.GetAngleTo(constraint.elements[1].direction);
  const bool isParallel = std::abs(std::sin(present)) < Tolerance.angular;
  // The second line stays on its side of the first: at -20 degrees, with 30 wanted, it goes to -30
  // and turns by -10. For parallel lines the sign of the present angle is mere rounding, so the
  // side found earlier decides.
  return std::copysign(wanted * QORDegreeToRadian, isParallel ? std::cos(side) : present) - present;
}
