// Gives a value by one rigid motion: an element is shifted or turned, and what hangs on it goes along.
//
// Values carry a motion on where they would change otherwise; so a shift across leaves alone what is measured upwards.
// Joined curves go along too. Only where a curve hangs on something that stays as well, it is stretched along itself
// or, when nothing else helps, turned.
#include <algorithm>
#include <cmath>

#include "host/sketch/plan.h"

namespace {

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;
using Transformation = QORMathTransformation2D;

constexpr double Near = 1e-9;  // mm
const QORTolerance& Tolerance = QORGetDefaultTolerance();

// The angle is kept beside the transformation because curves sum it up in turned, and because a
// zero tells a plain shift from a turn.
struct Motion {
  Transformation t;
  double radians = 0;
};

Motion Shift(const QORMathVector2D& vector) { return {{{}, vector}}; }
Motion Turn(const QORMathPoint2D& centre, double radians) {
  return {Transformation::Rotation(centre, radians), radians};
}
Motion operator*(const Motion& second, const Motion& first) {
  return {second.t * first.t, second.radians + first.radians};
}

// ---- The motions that give the value

// Where the line may be held while it turns: where it meets the other one, or its own point next to there.
QORMathPoint2D FindPivot(const QORPlan& plan, const Curve& moved, const Curve& other) {
  const QORMathPoint2D start = plan.PlaceOf(moved);
  const QORMathVector2D span = plan.SpanOf(moved);
  double t = 0, unused = 0;
  // Here t runs along the span, 0 at the start and 1 at the end. Without a single crossing the
  // line turns about its start.
  if (QORMathLine2D(start, span).Intersect({plan.PlaceOf(other), plan.SpanOf(other)}, t, unused) != 1) return start;
  // Snapping puts the pivot on the end point itself, which then counts as at rest.
  if (std::abs(t) < Near || std::abs(t - 1) < Near) t = std::round(t);
  // With an element, t = 1.4 is cut to 1 and the line turns about its end; without one the
  // crossing is taken where it lies.
  return start + (moved.element ? std::clamp(t, 0.0, 1.0) : t) * span;
}

// Lists the motions in the order they are tried. An empty list means that no gap could be
// measured.
std::vector<Motion> ListMotions(const QORPlan& plan, const Value& value, int moved) {
  const Curve &curve = plan.curves[value.curves[moved]], &other = plan.curves[value.curves[1 - moved]];
  if (value.kind == Value::Angle) {
    const double turn = moved == 1 ? -plan.GetMiss(value) : plan.GetMiss(value);
    std::vector<Motion> motions = {Turn(FindPivot(plan, curve, other), turn)};
    for (const int end : curve.points) motions.push_back(Turn(plan.points[end].to, turn));
    return motions;
  }
  Motion turn;
  QORPlan turned;
  const QORPlan* from = &plan;
  // The distance is measured between parallel lines, so the moved one is first turned about its
  // middle, on a copy.
  if (plan.IsBetweenLines(value) && !plan.SpanOf(curve).IsParallel(plan.SpanOf(other))) {
    double radians = plan.SpanOf(curve).GetAngleTo(plan.SpanOf(other));
    // Parallel lines may point either way, so the smaller turn is enough: 170 degrees become -10.
    if (std::abs(radians) > QORPIBY2) radians -= std::copysign(QORPI, radians);
    turn = Turn(plan.PlaceOf(curve) + 0.5 * plan.SpanOf(curve), radians);
    turned = plan;
    for (const int end : curve.points) turned.points[end].to = turn.t * plan.points[end].to;
    from = &turned;
  }
  const auto gap = from->FindGap(value);
  if (!gap) return {};
  // Points that coincide show no direction, so the value's own way has to serve.
  const bool hasWay = !plan.IsBetweenPoints(value) || gap->length > Near;
  // With 10 wanted and 7 there, 3 are missing: the second curve goes 3 along the way, or the first
  // one 3 against it.
  const QORMathVector2D missing = (value.wanted - gap->length) * (hasWay ? gap->way : value.way);
  // The turn acts first, because the gap was measured after it.
  return {Shift(moved == 1 ? missing : -missing) * turn};
}

// ---- What goes along

class Shifting {
 public:
  // Makes one attempt with one motion. The points move; curves and values only pass the states
  // between them. Nothing but Apply changes the plan for good, so after a failure the caller can
  // try another motion on it.
  Shifting(QORPlan& plan, int value, int moved, const Motion& motion, bool mayTurn)
      : plan_(plan),
        typed_(value),
        moved_(plan.curves[plan.values[value].curves[moved]]),
        held_(plan.curves[plan.values[value].curves[1 - moved]]),
        motion_(motion),
        mayTurn_(mayTurn),
        state_(plan.points.size(), Free),
        reachedOver_(plan.points.size(), -1),
        isStiff_(plan.curves.size()) {}

  QORPlanned Run() {
    // A line that would vanish or turn back goes along as it is.
    for (;;) {
      // A line made stiff takes both ends along and may reach points that were free before, so the
      // states are worked out afresh. What is stiff or uncertain stays so.
      std::ranges::fill(state_, Free);
      if (!Collect()) {
        const bool wasCrushed = std::ranges::find(isStiff_, true) != isStiff_.end();
        return !isCertain_ ? QORPlanned::Uncertain : wasCrushed ? QORPlanned::Impossible : QORPlanned::Held;
      }
      const int crushed = FindCrushed();
      if (crushed < 0) break;
      isStiff_[crushed] = true;
    }
    Apply();
    return QORPlanned::Done;
  }
  int GetAgainst() const { return against_; }

 private:
  enum State : char { Free, Moves, Stays };

  // What has to move, then what hangs on that which stays, and last the rest.
  bool Collect() {
    // The first pass takes only what can't be left behind, and notes loose lines. If there are
    // some, the staying points claim what hangs on them before the second pass moves the rest. In
    // the other order these lines would be dragged along instead of stretched.
    std::vector<int> moving;
    hasLoose_ = false;
    for (const int point : moved_.points)
      if (!Take(point, Moves, moving, -1)) return false;
    if (!Spread(Moves, moving, false)) return false;
    if (!hasLoose_) return true;
    std::vector<int> staying;
    for (const int point : held_.points) Take(point, Stays, staying, -1);
    for (std::size_t i = 0; i < plan_.points.size(); ++i)
      if (plan_.points[i].isFixed) Take(static_cast<int>(i), Stays, staying, -1);
    // The result can be ignored, as Take refuses only points that should move.
    Spread(Stays, staying, true);
    return Spread(Moves, moving, true);
  }

  // From point to point over the curves and values that carry the motion on.
  bool Spread(State state, std::vector<int>& reached, bool overLoose) {
    for (std::size_t i = 0; i < reached.size(); ++i) {
      from_ = reached[i];
      for (const int index : plan_.points[from_].curves) {
        const Curve& curve = plan_.curves[index];
        if (IsLoose(index, reached[i])) {
          hasLoose_ = true;
          if (overLoose)
            for (const int point : curve.points)
              if (state_[point] == Free && !Take(point, state, reached, -1)) return false;
        } else {
          // A curve dragged along whole might have given way otherwise, so a failure from here on
          // is Uncertain, not Held.
          if (state == Moves && curve.points.size() > 1 && !IsAlong(curve)) isCertain_ = false;
          for (const int point : curve.points)
            if (!Take(point, state, reached, -1)) return false;
        }
        // A value carries the state on only from a curve that has it as a whole, not from a line
        // that is merely stretched.
        if (!std::ranges::all_of(curve.points, [&](int p) { return state_[p] == state || IsAtRest(p); })) continue;
        for (const int value : curve.values)
          if (!SpreadOver(value, index, state, reached)) return false;
      }
    }
    from_ = -1;
    return true;
  }

  bool SpreadOver(int index, int from, State state, std::vector<int>& reached) {
    const Value& value = plan_.values[index];
    if (index == typed_ || value.kind == Value::Radius) return true;
    // The comparison picks the other place: with curves 4 and 7, coming from 4, it gives 1 and so
    // curve 7.
    const Curve& other = plan_.curves[value.curves[value.curves[0] == from]];
    if (std::ranges::all_of(other.points, [&](int p) { return state_[p] == state; })) return true;
    if (!Changes(value, plan_.curves[from])) return true;
    for (const int point : other.points)
      if (!Take(point, state, reached, index)) return false;
    return true;
  }

  bool Take(int point, State state, std::vector<int>& reached, int over) {
    // A point in the pivot needn't move, so even a fixed one is no obstacle there. This has to be
    // asked before isFixed.
    if (state_[point] == state || (state == Moves && IsAtRest(point))) return true;
    // The first value on the way is handed on. If value 3 leads to a line and value 5 from there
    // to a fixed one, against_ becomes 3.
    if (from_ >= 0 && reachedOver_[from_] >= 0) over = reachedOver_[from_];
    if (state == Stays) {
      if (state_[point] == Moves) return true;
    } else if (plan_.points[point].isFixed || state_[point] == Stays ||
               std::ranges::find(held_.points, point) != held_.points.end()) {
      against_ = over;
      return false;
    }
    reachedOver_[point] = over;
    state_[point] = state;
    reached.push_back(point);
    return true;
  }

  // Whether one of its ends may move without the other.
  bool IsLoose(int index, int end) const {
    const Curve& curve = plan_.curves[index];
    if (isStiff_[index] || curve.points.size() != 2 || (curve.kind != Curve::Line && curve.kind != Curve::Form))
      return false;
    const QORMathVector2D step = GetStep(end), span = plan_.SpanOf(curve);
    // The cross product over the span's length is the part of the step across the line. For a span
    // (10, 0) a step (3, 0) only changes the length, while (0, 3) would tilt it.
    if (curve.kind == Curve::Line && std::abs(Cross(span, step)) < Near * span.Norm()) return true;
    // A tilt must not break a value, a level or upright place, or a tangent arc.
    return mayTurn_ && curve.values.empty() && !plan_.IsLevelOrUpright(curve) && !IsTangent(index);
  }
  bool IsTangent(int line) const {
    return std::ranges::any_of(plan_.curves[line].points, [&](int end) {
      return std::ranges::any_of(plan_.points[end].curves, [&](int arc) { return plan_.AreTangent(line, arc, end); });
    });
  }
  // It can't but move as a whole, because it can't turn.
  bool IsAlong(const Curve& curve) const {
    return curve.kind == Curve::Line && motion_.radians == 0 && plan_.IsLevelOrUpright(curve);
  }

  QORMathVector2D GetStep(int point) const {
    const QORMathPoint2D place = plan_.points[point].to;
    return motion_.t * place - place;
  }
  bool IsAtRest(int point) const { return GetStep(point).SquareNorm() < Near * Near; }

  // Whether the value would be another one if only this element moved.
  bool Changes(const Value& value, const Curve& curve) {
    // Any step counts as a change here, though one around the other point could keep the distance;
    // hence the doubt.
    if (plan_.IsBetweenPoints(value)) {
      isCertain_ = false;
      return !IsAtRest(curve.points.front());
    }
    // The points are moved in the plan itself to measure, and have to be back before the second
    // GetMiss.
    std::vector<QORMathPoint2D> before;
    for (const int point : curve.points) {
      before.push_back(plan_.points[point].to);
      plan_.points[point].to = motion_.t * before.back();
    }
    const double miss = plan_.GetMiss(value);
    const bool isTurned = plan_.IsBetweenLines(value) && std::abs(motion_.radians) > Tolerance.angular;
    for (std::size_t i = 0; i < before.size(); ++i) plan_.points[curve.points[i]].to = before[i];
    const double change = std::abs(miss - plan_.GetMiss(value));
    if (!isTurned && change < Near) return false;
    // Only a shift straight along the measured way changes the value by its full length. If a
    // shift (3, 4) changes it by 4 and not by 5, another shift might do as well.
    if (motion_.radians != 0 || std::abs(change - motion_.t.GetVector().Norm()) > Near) isCertain_ = false;
    return true;
  }

  // Negative: none.
  int FindCrushed() const {
    for (std::size_t i = 0; i < plan_.curves.size(); ++i) {
      const Curve& curve = plan_.curves[i];
      if (curve.kind != Curve::Line || !curve.element) continue;
      const int start = curve.points[0], end = curve.points[1];
      if (state_[start] != Moves && state_[end] != Moves) continue;
      const QORMathVector2D span = plan_.SpanOf(curve), after = GetPlanned(end) - GetPlanned(start);
      // If the start of a line from (0, 0) to (10, 0) goes 12 to the right, (-2, 0) is left and it
      // turns back; after 10 nothing is left. Under a turn a reversed line may be right, so there
      // only the length counts.
      const bool turnsBack = std::abs(Cross(span, after)) < Near * span.Norm() && span * after < 0;
      if (after.Norm() < Tolerance.length || (turnsBack && motion_.radians == 0)) return static_cast<int>(i);
    }
    return -1;
  }
  QORMathPoint2D GetPlanned(int point) const {
    const QORMathPoint2D place = plan_.points[point].to;
    return state_[point] == Moves ? motion_.t * place : place;
  }

  void Apply() {
    // This comes before the points move, since IsAtRest reads their old places. A line with an end
    // left behind gets no turn added.
    for (Curve& curve : plan_.curves)
      if (std::ranges::all_of(curve.points, [&](int p) { return state_[p] == Moves || IsAtRest(p); }) &&
          std::ranges::any_of(curve.points, [&](int p) { return state_[p] == Moves; }))
        curve.turned += motion_.radians;
    for (std::size_t i = 0; i < plan_.points.size(); ++i) plan_.points[i].to = GetPlanned(static_cast<int>(i));
  }

  QORPlan& plan_;
  const int typed_;
  const Curve &moved_, &held_;
  const Motion motion_;
  const bool mayTurn_;
  std::vector<State> state_;      // of the points
  std::vector<int> reachedOver_;  // of the points: the first value on the way to it, or negative
  std::vector<bool> isStiff_;
  bool hasLoose_ = false;
  bool isCertain_ = true;
  int from_ = -1;     // the point from which others are reached
  int against_ = -1;  // a value
};

}  // namespace

QORPlanned QORShiftPlan(QORPlan& plan, int value, int moved, int& against) {
  QORPlanned result = QORPlanned::Held;
  // Lines are tilted only after each motion has failed without it.
  for (const bool mayTurn : {false, true})
    for (const Motion& motion : ListMotions(plan, plan.values[value], moved)) {
      Shifting shifting(plan, value, moved, motion, mayTurn);
      const QORPlanned planned = shifting.Run();
      if (planned == QORPlanned::Done) return planned;
      // The first obstacle found is the one reported, provided the caller starts with a negative
      // number.
      if (against < 0) against = shifting.GetAgainst();
      if (planned == QORPlanned::Impossible) return planned;
      if (planned == QORPlanned::Uncertain) result = planned;
    }
  return result;
}
