// What the 2D wrappers share when they place dimensions.
#pragma once

#include <optional>
#include <vector>

#include "host/drawing/records.h"
#include "host/math/math2d.h"

// A place where a dimension may hang, with the record that finds it again.
struct AnchorPoint {
  AnchorPoint(const QORMathPoint2D& point, int curvePoint, int side = siUndefined, double parameter = 0)
      : point(point) {
    record.CurvePoint = curvePoint;
    record.Side = side;
    record.Parameter = parameter;
  }
  QORMathPoint2D point;
  QORAnnAssociativity record;
};

// Hands the places out as two arrays that the caller releases; none: no arrays.
void HandOut(const std::vector<AnchorPoint>& places, int& count, double*& points, QORAnnAssociativity*& records);

// Points one after the other, as coordinates.
inline void Write(double* coordinates, const QORMathPoint2D& point) { point.GetCoord(coordinates); }
inline void Write(double* coordinates, const QORMathPoint2D& first, const QORMathPoint2D& second) {
  first.GetCoord(coordinates);
  second.GetCoord(coordinates + 2);
}

// Between points that lie as near as each other, rounding errors don't decide: an update has to choose the same, and so
// has the same pick on a part that lies another way.
inline bool IsNearer(double distance, double than) { return distance < than - GetDrwTolerance(DrwLength); }
// The same for two points, however far beside them the place lies: an update has another one on the same height.
inline bool IsNearer(const QORMathPoint2D& to, const QORMathPoint2D& point, const QORMathPoint2D& than) {
  const QORMathVector2D way = point - than;
  return (to - (than + way / 2)) * way > GetDrwTolerance(DrwLength) / 2 * way.Norm();
}
inline QORMathPoint2D GetNearer(const QORMathPoint2D& to, const QORMathPoint2D& preferred,
                                const QORMathPoint2D& other) {
  return IsNearer(to, other, preferred) ? other : preferred;
}

// The two points that lie farthest apart along the direction; the first such pair.
void GetFarthestPair(const std::vector<QORMathPoint2D>& points, const QORMathVector2D& direction, QORMathPoint2D& first,
                     QORMathPoint2D& second);
// Whether the point lies on the +x side of the reference, for a vertical direction on its +y side. What dimensions
// measure between is sorted by that: the smaller coordinate comes first.
bool IsBeyond(const QORMathPoint2D& reference, const QORMathPoint2D& point, const QORMathVector2D& direction);

// Positioning values along something that reaches as far as half on both sides of its middle. Within that reach the
// value is a share of it (domain 0), beyond it the rest (domain 1).
void SplitValue(double half, double fromMiddle, double& value, QORDimPositioningDomain& domain);
// The way back to the distance from the middle; nothing for another domain.
std::optional<double> JoinValue(double half, double value, QORDimPositioningDomain domain);
