// What an annotation follows when it is tied to a curve: the unbounded line, the full circle or ellipse that the
// element lies on, or any other curve, continued beyond its ends by its tangents there.
#pragma once

#include "host/math/math2d.h"
#include "host/sketch/elements.h"

class QORIDrwAssociativePosition;
using QORIDrwAssociativePosition_var = QORVar<QORIDrwAssociativePosition>;

class QORSupport {
 public:
  explicit QORSupport(const QORBaseUnknown_var& element);
  explicit operator bool() const { return kind_ != None; }  // false: the element is no curve

  double GetParam(const QORMathPoint2D& point) const;  // of the foot of the point
  QORMathPoint2D GetPoint(double param) const;
  // The same, but no further than the ends of the element.
  QORMathPoint2D GetPointOnElement(double param) const;
  QORMathPoint2D GetNearestOnElement(const QORMathPoint2D& point) const { return GetPointOnElement(GetParam(point)); }
  QORMathDirection2D GetTangent(double param) const;
  QORMathVector2D GetLeftNormal(double param) const;
  // The parameters of the ends of a line. False: there is no line, or it has no ends.
  bool GetEnds(double ends[2]) const;

 private:
  enum Kind { None, Line, Circle, Curve };
  Kind kind_ = None;
  QORMathPoint2D origin_;
  QORMathDirection2D direction_;
  double radius_ = 0;
  IDMCurve2D_var element_, curve_;
  double low_ = 0, high_ = 0;
  bool isClosed_ = false;
};

// Ties an annotation or a leader to what shows the same now as its element did. What stood on the element stands on the
// other one too, and not beside it.
void QORTieToHeir(const QORIDrwAssociativePosition_var& tie, const QORBaseUnknown_var& heir);
// Where the annotation stands that a tie belongs to, or where the leader ends.
QORMathPoint2D QORPlaceOfOwner(const QORISpecObject_var& tie);
