#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"

#include <cmath>

void HandOut(const std::vector<AnchorPoint>& places, int& count, double*& points, QORAnnAssociativity*& records) {
  count = static_cast<int>(places.size());
  points = nullptr;
  records = nullptr;
  if (places.empty()) return;
  points = new double[2 * places.size()];
  records = new QORAnnAssociativity[places.size()];
  for (std::size_t i = 0; i < places.size(); ++i) {
    Write(points + 2 * i, places[i].point);
    records[i] = places[i].record;
  }
}

void GetFarthestPair(const std::vector<QORMathPoint2D>& points, const QORMathVector2D& direction, QORMathPoint2D& first,
                     QORMathPoint2D& second) {
  constexpr double rounding = 1e-6;  // both ends of a half circle may lie abreast
  double best = 0;
  for (std::size_t i = 0; i < points.size(); ++i)
    for (std::size_t j = i + 1; j < points.size(); ++j)
      if (const double apart = std::abs((points[i] - points[j]) * direction); apart > best + rounding) {
        best = apart;
        first = points[i];
        second = points[j];
      }
}

bool IsBeyond(const QORMathPoint2D& reference, const QORMathPoint2D& point, const QORMathVector2D& direction) {
  // The end of a quarter arc stands on neither side of its centre, whatever the rounding error says.
  const double near = GetDrwTolerance(DrwLength);
  const QORMathVector2D way = point - reference;
  return (std::abs(direction.x) < near ? way.y : way.x) > near;
}

void SplitValue(double half, double fromMiddle, double& value, QORDimPositioningDomain& domain) {
  // A rounding error beyond an end would leave a value of 0, which doesn't say beyond which.
  const bool isWithin = std::abs(fromMiddle) <= half + GetDrwTolerance(DrwNumeric);
  domain = isWithin ? DimPosDomain0 : DimPosDomain1;
  if (isWithin)
    value = half > 0 ? fromMiddle / half : 0;
  else
    value = fromMiddle - std::copysign(half, fromMiddle);
}

std::optional<double> JoinValue(double half, double value, QORDimPositioningDomain domain) {
  if (domain == DimPosDomain0) return value * half;
  if (domain == DimPosDomain1) return value + (value < 0 ? -half : half);
  return {};
}
