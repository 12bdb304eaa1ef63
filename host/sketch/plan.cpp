// What a plan measures on its planned places.
#include "host/sketch/plan.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double Exact = 1e-7;  // mm or radians

}  // namespace

std::optional<QORGap> QORPlan::FindGap(const Value& value) const {
  const Curve &first = curves[value.curves[0]], &second = curves[value.curves[1]];
  const Curve* line = first.kind == Curve::Line ? &first : second.kind == Curve::Line ? &second : nullptr;
  const QORMathDirection2D direction = line ? SpanOf(*line) : QORMathVector2D();
  return QORFindGap(PlaceOf(first), PlaceOf(second), line ? &direction : nullptr, value.direction);
}

double QORPlan::GetMiss(const Value& value) const {
  const Curve& first = curves[value.curves[0]];
  if (value.kind == Value::Radius) return first.newRadius - value.wanted;
  if (value.kind == Value::Angle)
    return std::remainder(SpanOf(first).GetAngleTo(SpanOf(curves[value.curves[1]])) - value.wanted, QOR2PI);
  const auto gap = FindGap(value);
  return gap ? gap->length - value.wanted : std::nan("");
}

bool QORPlan::Holds(const Value& value) const {
  if (value.kind == Value::Distance && IsBetweenLines(value) &&
      !SpanOf(curves[value.curves[0]]).IsParallel(SpanOf(curves[value.curves[1]])))
    return false;
  return std::abs(GetMiss(value)) < Exact;
}

bool QORPlan::IsLevelOrUpright(const Curve& line) const {
  const QORMathVector2D span = SpanOf(line);
  return std::min(std::abs(span.x), std::abs(span.y)) < QORGetDefaultTolerance().angular * span.Norm();
}

bool QORPlan::AreTangent(int first, int second, int end) const {
  const auto across = [&](const Curve& curve) -> QORMathVector2D {
    if (curve.kind == Curve::Line) return {-SpanOf(curve).y, SpanOf(curve).x};
    const bool isArc = curve.kind == Curve::Circle && curve.points.size() == 3 && curve.points[0] != end;
    return isArc ? points[end].to - PlaceOf(curve) : QORMathVector2D();
  };
  const Curve &one = curves[first], &other = curves[second];
  if (first == second || (one.kind != Curve::Circle && other.kind != Curve::Circle)) return false;
  const QORMathVector2D a = across(one), b = across(other);
  return a.SquareNorm() > 0 && b.SquareNorm() > 0 && a.IsParallel(b);
}

QORMathTransformation2D QORMoveBoth(const QORMathPoint2D& first, const QORMathPoint2D& second,
                                    const QORMathPoint2D& newFirst, const QORMathPoint2D& newSecond) {
  const QORMathVector2D from = second - first, to = newSecond - newFirst;
  if (from.SquareNorm() == 0) return {{}, newFirst - first};
  // As complex numbers: to / from.
  const double cosine = (from * to) / from.SquareNorm(), sine = Cross(from, to) / from.SquareNorm();
  const QORMath2x2Matrix matrix({cosine, sine}, {-sine, cosine});
  return {matrix, (newFirst - QORMathPoint2D()) - matrix * (first - QORMathPoint2D())};
}
