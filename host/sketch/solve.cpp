#include "host/sketch/solve.h"

#include <algorithm>
#include <cmath>

namespace {

using Transformation = QORMathTransformation2D;

const QORTolerance& Tolerance = QORGetDefaultTolerance();

QORMathDirection2D Left(const QORMathVector2D& v) { return {-v.y, v.x}; }

Transformation Shift(const QORMathVector2D& vector) { return {{}, vector}; }

Transformation Scale(const QORMathPoint2D& centre, double factor) {
  return {{{factor, 0}, {0, factor}}, (1 - factor) * (centre - QORMathPoint2D())};
}

bool IsParallel(const QORSeenShape& a, const QORSeenShape& b) {
  return std::abs(Cross(a.direction, b.direction)) < Tolerance.angular;
}

// ---- Distances

// From the first element to the second, as it is measured; the unit vector tells the way when they touch.
struct Gap {
  QORMathVector2D vector;
  QORMathDirection2D way;
};

std::optional<Gap> FindGap(const QORCstGeometry& constraint) {
  const QORSeenShape& a = constraint.elements[0];
  const QORSeenShape& b = constraint.elements[1];
  const auto& along = constraint.direction;
  if (a.kind == QORSeenShape::Nothing || b.kind == QORSeenShape::Nothing) return std::nullopt;
  const bool hasLine = a.kind == QORSeenShape::Line || b.kind == QORSeenShape::Line;
  const QORMathVector2D between = b.place - a.place;
  if (!hasLine) {
    const QORMathVector2D vector = along ? (between * *along) * *along : between;
    return Gap{vector, along ? *along : QORMathDirection2D(between)};
  }
  if (a.kind == b.kind && !IsParallel(a, b)) return std::nullopt;
  const QORMathDirection2D normal = Left(a.kind == QORSeenShape::Line ? a.direction : b.direction);
  const QORMathDirection2D way = along ? *along : normal;
  if (std::abs(way * normal) < Tolerance.angular) return std::nullopt;
  return Gap{(between * normal) / (way * normal) * way, way};
}

Transformation ShiftTo(const Gap& gap, double distance) {
  const double present = gap.vector.Norm();
  const QORMathDirection2D way = present > Tolerance.intersection ? QORMathDirection2D(gap.vector) : gap.way;
  return Shift(distance * way - gap.vector);
}

// ---- Angles

double AngleBetween(const QORSeenShape& a, const QORSeenShape& b) {
  return std::abs(a.direction.GetAngleTo(b.direction)) * QORRadianToDegree;
}

// From the angle between the directions to the value, and as well the other way round.
double InSector(int sector, double degrees) {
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
bool HasArms(const QORCstGeometry& constraint) {
  return IsBetweenLines(constraint) && constraint.arms >= DrwDimSector0 && constraint.arms <= DrwDimSector7;
}
double BetweenArms(const QORCstGeometry& constraint) {  // degrees in [0, 360)
  const auto& arms = Arms[constraint.arms];
  QORMathVector2D first = constraint.elements[0].direction, second = constraint.elements[1].direction;
  if (arms.isFirstReversed) first = -first;
  if (arms.isSecondReversed) second = -second;
  if (arms.areExchanged) std::swap(first, second);
  const double degrees = first.GetOrientedAngleTo(second) * QORRadianToDegree;
  return 360 - degrees < Tolerance.angular ? 0 : degrees;
}

// Where the line may be held while it turns: where it meets the other one, or its own point next to there.
QORMathPoint2D FindPivot(const QORSeenShape& moved, const QORSeenShape& other) {
  double t = 0, tOther = 0;
  if (QORMathLine2D(moved.place, moved.direction).Intersect({other.place, other.direction}, t, tOther) != 1)
    return moved.place;
  return moved.place + (moved.isBounded ? std::clamp(t, 0.0, moved.length) : t) * moved.direction;
}

// ---- Chamfers: the bevel, the edge that its angle refers to, and perhaps the other edge beside it

// Along the bevel. Where the face of a part is one, it runs from the one edge to the other.
std::optional<QORMathVector2D> FindSpan(const QORSeenShape& bevel, const QORSeenShape& reference,
                                        const QORSeenShape& other) {
  if (bevel.isBounded) return bevel.end - bevel.start;
  const QORMathLine2D line(bevel.place, bevel.direction);
  double start, end, unused;
  if (other.kind != QORSeenShape::Line || line.Intersect({reference.place, reference.direction}, start, unused) != 1 ||
      line.Intersect({other.place, other.direction}, end, unused) != 1)
    return std::nullopt;
  return line.EvalPoint(end) - line.EvalPoint(start);
}

std::vector<double> MeasureChamfer(const QORSeenShape& bevel, const QORSeenShape& reference,
                                   const QORSeenShape& other) {
  if (bevel.kind != QORSeenShape::Line || reference.kind != QORSeenShape::Line) return {};
  const auto found = FindSpan(bevel, reference, other);
  if (!found) return {};
  const double angle = AngleBetween(bevel, reference);
  const double acute = std::min(angle, 180 - angle);
  const QORMathVector2D span = *found;
  double first = std::abs(span * reference.direction), second = std::abs(Cross(reference.direction, span));
  if (other.kind == QORSeenShape::Line && !IsParallel(reference, other)) {
    // The bevel as a step along the one edge and a step along the other.
    const double sine = Cross(reference.direction, other.direction);
    first = std::abs(Cross(span, other.direction) / sine);
    second = std::abs(Cross(reference.direction, span) / sine);
  }
  return {first, acute, second};
}

std::vector<double> One(double value) { return {value}; }

}  // namespace

std::vector<double> QORMeasure(const QORCstGeometry& constraint) {
  const QORSeenShape& first = constraint.elements[0];
  const QORSeenShape& second = constraint.elements[1];
  const bool isAlone = second.kind == QORSeenShape::Nothing;
  switch (constraint.kind) {
    case CstLength:
      if (isAlone && first.isBounded) {
        if (!constraint.direction) return One(first.length);
        return One(std::abs((first.end - first.start) * *constraint.direction));
      }
      [[fallthrough]];
    case CstDistance:
      if (isAlone && first.isCylinder) return One(first.radius);
      if (const auto gap = FindGap(constraint)) return One(gap->vector.Norm());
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
  const auto* found = std::ranges::find(SectorsToTheLeft, SeenFromSide(constraint, constraint.sector));
  return found == std::end(SectorsToTheLeft) ? DrwDimNoSector : static_cast<int>(found - SectorsToTheLeft);
}

int QORToCstSector(const QORCstGeometry& constraint, int dimensionSector) {
  if (!IsBetweenLines(constraint) || dimensionSector < DrwDimSector0 || dimensionSector > DrwDimSector7)
    return CstSectorNone;
  return SeenFromSide(constraint, SectorsToTheLeft[dimensionSector]);
}

double QORReadInSector(double degrees, int fromSector, int toSector) {
  return InSector(toSector, InSector(fromSector, degrees));
}

std::vector<Transformation> QORSolve(const QORCstGeometry& constraint, int moved, double value) {
  const QORSeenShape& element = constraint.elements[moved];
  const QORSeenShape& other = constraint.elements[1 - moved];
  const bool isAlone = other.kind == QORSeenShape::Nothing;
  switch (constraint.kind) {
    case CstLength:
      if (isAlone && element.isBounded) {
        if (value < Tolerance.length || element.length < Tolerance.length) return {};
        if (!constraint.direction)
          return {Scale(element.start, value / element.length), Scale(element.end, value / element.length)};
        const QORMathVector2D along = *constraint.direction;
        const double present = (element.end - element.start) * along;
        const QORMathVector2D step = (std::copysign(value, present) - present) * along;
        return {QORMoveBoth(element.start, element.end, element.start, element.end + step),
                QORMoveBoth(element.start, element.end, element.start - step, element.end)};
      }
      [[fallthrough]];
    case CstDistance: {
      if (value < 0 || isAlone || element.kind == QORSeenShape::Nothing) return {};
      QORCstGeometry turned = constraint;
      if (moved == 0) std::swap(turned.elements[0], turned.elements[1]);
      Transformation turn;
      QORSeenShape& last = turned.elements[1];
      if (last.kind == QORSeenShape::Line && other.kind == QORSeenShape::Line && !IsParallel(last, other)) {
        const QORMathPoint2D middle = last.isBounded ? last.start + 0.5 * (last.end - last.start) : last.place;
        double angle = last.direction.GetAngleTo(other.direction);
        if (std::abs(angle) > QORPIBY2) angle -= std::copysign(QORPI, angle);
        turn = Transformation::Rotation(middle, angle);
        last.place = turn * last.place;
        last.direction = turn * QORMathVector2D(last.direction);
      }
      const auto gap = FindGap(turned);
      if (!gap) return {};
      return {ShiftTo(*gap, value) * turn};
    }
    case CstAngle: {
      if (!IsBetweenLines(constraint)) return {};
      double turn;
      if (HasArms(constraint)) {
        if (value < 0 || value >= 360) return {};
        const double change = std::remainder(value - BetweenArms(constraint), 360) * QORDegreeToRadian;
        turn = (moved == 1) != Arms[constraint.arms].areExchanged ? change : -change;
      } else {
        const double wanted = InSector(constraint.sector, value);
        if (wanted < 0 || wanted > 180) return {};
        const double present = other.direction.GetAngleTo(element.direction);
        turn = std::copysign(wanted * QORDegreeToRadian, present) - present;
      }
      std::vector<Transformation> motions = {Transformation::Rotation(FindPivot(element, other), turn)};
      if (element.isBounded)
        for (const QORMathPoint2D& end : {element.start, element.end})
          motions.push_back(Transformation::Rotation(end, turn));
      return motions;
    }
    case Cst8:
    case CstRadius:
      if (value < Tolerance.length || element.kind != QORSeenShape::Circle || element.radius <= 0) return {};
      return {Scale(element.place, value / element.radius)};
    default:
      return {};
  }
}

Transformation QORMoveBoth(const QORMathPoint2D& first, const QORMathPoint2D& second, const QORMathPoint2D& newFirst,
                           const QORMathPoint2D& newSecond) {
  const QORMathVector2D from = second - first, to = newSecond - newFirst;
  if (from.SquareNorm() == 0) return Shift(newFirst - first);
  // As complex numbers: to / from.
  const double cosine = (from * to) / from.SquareNorm(), sine = Cross(from, to) / from.SquareNorm();
  const QORMath2x2Matrix matrix({cosine, sine}, {-sine, cosine});
  return {matrix, (newFirst - QORMathPoint2D()) - matrix * (first - QORMathPoint2D())};
}
