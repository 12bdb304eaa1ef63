// Drawn lines that may be centre lines, and what lies about them. For the sources of this folder alone.
#pragma once

#include <cmath>
#include <utility>
#include <vector>

#include "host/sketch/plan.h"

// Of the view, tied to the plan or not.
struct QORDrawnLine {
  bool RunsPast(const QORMathPoint2D& place) const;  // however far aside that lies

  QORMathLine2D axis;
  double length;
  bool isAxis;  // it was made as one, or as a centre line
  int curve;    // of the plan; negative: none
  QORFeature* element;
};

// To another edge, also a round one, like the side of a pocket.
bool QORIsJoined(const QORFeature& line);

// Those that the plan may have for a centre line, or that may end there.
std::vector<QORDrawnLine> QORListLines(const QORPlan& plan);

// Lines and circles of the view, by the places that a centre line would have alike on both sides: the ends of a line,
// or twice the centre.
struct QORDrawnPair {
  QORFeature* element;
  QORMathPoint2D first, second;
};

// Those that reach into the box, also axes and centre lines. The holder is the view, or what holds its annotations.
std::vector<QORDrawnPair> QORListPairs(const QORPlan& plan, const QORBaseUnknown_var& holder, const QORMathBox2D& box);

// Marks the corners of the outline that begins there, also beyond a spline, and lists those that weren't marked yet.
std::vector<int> QORMarkCorners(const QORPlan& plan, int first, std::vector<bool>& isCorner);

// How far to the left of the line, seen along it.
double QORGetAside(const QORMathPoint2D& place, const QORMathLine2D& axis);
// Whether they lie as far from it on both sides, and also on one level, like a mirror image.
bool QORAreOpposite(const QORMathPoint2D& place, const QORMathPoint2D& other, const QORMathLine2D& axis);
bool QORAreAlike(const QORMathPoint2D& place, const QORMathPoint2D& other, const QORMathLine2D& axis);

// Whether it is a distance like a diameter, or like the length of a shaft.
bool QORIsAcross(const QORPlan::Value& value, const QORMathLine2D& axis);
bool QORIsAlong(const QORPlan::Value& value, const QORMathLine2D& axis);

// All of the outlines that the value leads to, sorted, or the centres of two holes across the line. Along it, the
// centre of a round end stands for its outline. Empty: the value doesn't begin and end there.
std::vector<int> QORListMeasuredCorners(const QORPlan& plan, const QORPlan::Value& value, bool isAcross);
bool QORIsCentreOfEdge(const QORPlan& plan, int point);

// How far the outline that begins there reaches along the line.
std::pair<double, double> QORGetReachAlong(const QORPlan& plan, int point, const QORMathLine2D& axis);

bool QORIsOnLine(const QORPlan& plan, int point, const QORMathLine2D& axis);
// Square to it, from one side to the other.
bool QORIsFaceAcross(const QORPlan& plan, const QORPlan::Curve& edge, const QORMathLine2D& axis);
// Of a bore or shaft with a keyway, about a point of the line.
bool QORIsRimAbout(const QORPlan& plan, const QORPlan::Curve& arc, const QORMathLine2D& axis);
// The edge on the other side that runs past the corner, as a pipe does where a branch leads off; negative: none.
int QORFindEdgeOpposite(const QORPlan& plan, int corner, const QORMathLine2D& axis);

// From a side of one part to the same side of its like beyond the line, as the pitch of two latches. From the bore to
// the outside of a tube in section is none.
bool QORIsPitchOfLikes(const QORPlan& plan, const QORPlan::Value& value, const QORMathLine2D& axis);
// Whether the value leads to a tip on the line, like the length of a rafter, or its angle, also where that has a joint.
bool QORLeadsToTip(const QORPlan& plan, const QORPlan::Value& value, const QORMathLine2D& axis);

// The corners of a part, and a line that may run through it.
class QORPartAtLine {
 public:
  QORPartAtLine(const QORPlan& plan, const std::vector<int>& corners, const QORDrawnLine& line);

 protected:
  double GetAside(int point) const { return QORGetAside(plan_.GetDrawn(point), axis_); }
  bool IsOnIt(int point) const;
  bool AreOpposite(int point, int other) const {
    return QORAreOpposite(plan_.GetDrawn(point), plan_.GetDrawn(other), axis_);
  }
  bool IsAlike(int point, const auto& among) const {
    return std::ranges::any_of(among, [&](int other) { return plan_.AreAlike(point, other, axis_); });
  }
  std::ranges::minmax_result<int> GetOutermost() const {
    return std::ranges::minmax(corners_, {}, [this](int corner) { return GetAside(corner); });
  }
  // The corners reach as far on both its sides, and at least half of those beside it lie alike.
  bool IsInTheMiddle() const;
  double GetLengthBeside() const { return std::min(end_, line_.length) - std::max(start_, 0.0); }

  const QORPlan& plan_;
  const std::vector<int>& corners_;
  const QORDrawnLine& line_;
  const QORMathLine2D& axis_;
  // How far the corners beside it, and the arches between them, reach along it.
  double start_ = HUGE_VAL, end_ = -HUGE_VAL;
  bool isTriangle_ = false;  // or a diamond: only two corners lie beside the line, and all others on it

 private:
  void Reach(const QORMathPoint2D& place);
};
