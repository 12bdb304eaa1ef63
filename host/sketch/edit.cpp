/*
 * Moves an element of a sketch together with what shares points with it, in two phases. Planning
 * spreads from the element to its points, from these to the curves that meet there, and on to
 * their other points, until nothing new has to move or something refuses. After that the new
 * "Data" are written and the former ones logged, so a refusal leaves the sketch as it was. The log
 * joins the calls: a caller can return to an earlier length of it, and the subscribers are told
 * from it.
 */
#include "host/sketch/edit.h"

#include <algorithm>
#include <set>

#include "host/drawing/visualization.h"
#include "host/features/fields.h"
#include "host/sketch/elements.h"
#include "host/sketch/solve.h"

namespace {

constexpr double Near = 1e-9;  // mm

bool IsAxis(const QORBaseUnknown& element) {
  return element.IsAKindOf("2DAxis_Origin") || element.IsAKindOf("2DAxis_HDirection") ||
         element.IsAKindOf("2DAxis_VDirection");
}

// Lists of different lengths count as different, since std::equal gets the ends of both.
bool AreNear(const std::vector<double>& a, const std::vector<double>& b) {
  return std::equal(a.begin(), a.end(), b.begin(), b.end(), [](double x, double y) { return std::abs(x - y) < Near; });
}

bool GetPlace(const QORBaseUnknown_var& point, QORMathPoint2D& place) {
  const IDMPoint2D_var data = point;
  double xy[2];
  if (!data || FAILED(data->GetPointData(xy))) return false;
  place = QORMathPoint2D(xy);
  return true;
}

constexpr const char* PointNames[] = {"StartPoint", "EndPoint", "Center"};

}  // namespace

bool QORIsFreeElement(const QORBaseUnknown_var& element) {
  return element && element->IsAKindOf("SketchElement") && !IsAxis(*element) && !QORFields(element).GetInt("Fixed");
}

bool QORSketchEdit::Move(const QORBaseUnknown_var& element, const QORMathTransformation2D& t) {
  QORBaseUnknown_var moved = element;
  if (const QORI2DPointOnCurve_var point = element)  // keeps its place on the curve, which moves as a whole
    if (FAILED(point->GetCurve(moved))) return false;
  QORFeature* record = QORFeature::Of(moved);
  Plan plan;
  if (!record || !Place(*record, t, plan)) return false;
  for (const auto& [feature, motion] : plan) {
    const QORFields fields(feature);
    const std::vector<double> before = fields.GetReals("Data");
    // The plan holds an element once, so one call logs it once. A later call may log it again,
    // with the data that it has by then.
    log_.push_back({feature, before});
    fields.SetReals("Data", QORTransformElementData(*feature, before, motion));
  }
  return true;
}

// With its points, and all that hangs on them.
bool QORSketchEdit::Place(QORFeature& element, const QORMathTransformation2D& t, Plan& plan) {
  std::vector<QORFeature*> points;  // all known before anything follows them
  bool moves = false;
  if (!Add(element, t, plan, moves)) return false;
  if (!moves) return true;
  if (IDMPoint2D_var(&element)) {
    points.push_back(&element);
  } else {
    // Both ends get their motions before a curve follows either. Follow looks up the other end in
    // the plan and takes it as staying when it isn't there.
    for (const char* name : PointNames) {
      const QORBaseUnknown_var pointElement = QORFields(&element).GetObject(name);
      QORFeature* point = QORFeature::Of(pointElement);
      if (!point) continue;
      if (!Add(*point, t, plan, moves)) return false;
      // A point that is there already, or planned already, isn't followed again. This ends the
      // recursion in a closed outline.
      if (moves) points.push_back(point);
    }
  }
  return std::all_of(points.begin(), points.end(), [&](QORFeature* point) { return Follow(*point, t, plan); });
}

// False when the element is fixed, or on its way to another place. It only moves when it isn't there already.
bool QORSketchEdit::Add(QORFeature& element, const QORMathTransformation2D& t, Plan& plan, bool& moves) {
  const std::vector<double> before = QORFields(&element).GetReals("Data");
  const std::vector<double> after = QORTransformElementData(element, before, t);
  moves = false;
  // Several ways may lead to one element. That is fine as long as both motions give the same data;
  // otherwise the whole plan fails.
  if (const QORMathTransformation2D* planned = Find(plan, &element))
    return AreNear(after, QORTransformElementData(element, before, *planned));
  // Asked before the test for fixed elements, so that a fixed one which the motion leaves in place
  // is no obstacle.
  if (AreNear(before, after)) return true;
  if (!QORIsFreeElement(&element)) return false;
  plan.emplace_back(&element, t);
  moves = true;
  return true;
}

const QORMathTransformation2D* QORSketchEdit::Find(const Plan& plan, const QORFeature* element) {
  for (const auto& [planned, motion] : plan)
    if (planned == element) return &motion;
  return nullptr;
}

// The curves that share the point.
bool QORSketchEdit::Follow(QORFeature& point, const QORMathTransformation2D& t, Plan& plan) {
  QORMathPoint2D from;
  if (!GetPlace(&point, from)) return false;
  const QORMathPoint2D to = t * from;
  for (const QORFeature::Pointer& pointer : QORFeature::Pointing(&point)) {
    const QORUnicodeString name = pointer.key->GetName();
    const bool isJoined = std::any_of(std::begin(PointNames), std::end(PointNames),
                                      [&name](const char* pointName) { return name == pointName; });
    if (!isJoined || !pointer.holder->IsAKindOf("SketchElement")) continue;
    if (const QORMathTransformation2D* planned = Find(plan, pointer.holder)) {
      // A curve with a motion of its own must take the shared point to the same place, or the
      // joint would come apart.
      if ((*planned * from).DistanceTo(to) > Near) return false;
      continue;
    }
    // A plain shift, which stays for a centre and for a curve without ends.
    QORMathTransformation2D motion({}, to - from);
    double ends[4];
    const IDMCurve2D_var curve = pointer.holder;
    if (name != "Center" && curve && SUCCEEDED(curve->GetEndPoints(ends, ends + 2))) {
      const bool isStart = name == "StartPoint";
      const QORMathPoint2D other(isStart ? ends + 2 : ends);
      const QORBaseUnknown_var otherPoint = QORFields(pointer.holder).GetObject(isStart ? "EndPoint" : "StartPoint");
      const QORMathTransformation2D* planned = Find(plan, QORFeature::Of(otherPoint));
      // A line from (0,0) to (10,0) whose end goes to (10,5) keeps (0,0) for its start, unless the
      // plan moves that too. The motion is then made from both pairs of places.
      const QORMathPoint2D otherTo = planned ? *planned * other : other;
      if (to.DistanceTo(otherTo) < Near) return false;  // nothing would be left of it
      motion = QORMoveBoth(from, other, to, otherTo);
    }
    if (!Place(*pointer.holder, motion, plan)) return false;
  }
  return true;
}

void QORSketchEdit::GoBack(std::size_t count) {
  // Backwards, so that an element written several times ends with the oldest of the values taken
  // back.
  while (log_.size() > count) {
    QORFields(log_.back().element).SetReals("Data", log_.back().before);
    log_.pop_back();
  }
}

void QORSketchEdit::Tell() const {
  std::set<const QORFeature*> told;
  // The first entry of an element has its oldest data, and the set lets just that one through. An
  // element that came back to exactly these data isn't told.
  for (const Written& written : log_)
    if (told.insert(written.element).second && written.before != QORFields(written.element).GetReals("Data"))
      QORDfsVisuEventsToolbox::DispatchModify(written.element);
}
