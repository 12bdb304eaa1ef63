// What an annotation follows when it is tied to a curve: the unbounded line, the full circle or ellipse that the
// element lies on, or any other curve, continued beyond its ends by its tangents there.
#pragma once

#include "host/drawing/elements_2d.h"
#include "host/math/math2d.h"

class QORSupport {
 public:
  explicit QORSupport(const QORBaseUnknown_var& element);
  explicit operator bool() const { return kind_ != None; }  // false: the element is no curve

  // Circles and ellipses are round: an edge may be the one or the other, as it is seen.
  enum Kind { None, Line, Round, Curve };
  Kind GetKind() const { return kind_; }
  // The same place of an edge from wherever it is seen: the middle between its ends, or the centre where it has none.
  QORMathPoint2D GetMiddle() const;
  QORMathPoint2D GetCentre() const { return origin_; }  // of what is round

  // Of the foot of the point. On what is round it is the angle at which the centre sees the foot: from the right of the
  // view, or from the major axis of a drawn ellipse, which takes along what stands beside it when it is turned.
  double GetParam(const QORMathPoint2D& point) const;
  QORMathPoint2D GetPoint(double param) const;
  // The same, but no further than the ends of the element.
  QORMathPoint2D GetPointOnElement(double param) const;
  QORMathPoint2D GetNearestOnElement(const QORMathPoint2D& point) const { return GetPointOnElement(GetParam(point)); }
  QORMathDirection2D GetTangent(double param) const;
  QORMathVector2D GetLeftNormal(double param) const;
  // The parameters of the ends of a line, also where its view hides them, or of a drawn curve. False: it is the edge of
  // a part, whose places a tie knows otherwise, or has no ends.
  bool GetEnds(double ends[2]) const;

 private:
  QORMathVector2D GetRay(double radians) const;
  QORMathVector2D GetTurned() const { return Turned(direction_); }

  Kind kind_ = None;
  QORMathPoint2D origin_;
  QORMathDirection2D direction_;  // of the line, or the major axis
  double radius_ = 0;
  double ratio_ = 1;         // of the minor axis to the major one
  QORMathDirection2D zero_;  // from which the angle counts
  IDMCurve2D_var element_, curve_;
  double low_ = 0, high_ = 0;
  bool isClosed_ = false;
};
