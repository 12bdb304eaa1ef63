#include "host/sketch/plan_solver.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "host/sketch/rings.h"

namespace {

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

// Far from the origin, coordinates are rounded by 1e-8 mm, which makes more of it at the end of a long wall.
constexpr double Near = 1e-6, Exact = 1e-11;  // mm
constexpr double SmallestStep = 1.0 / 16384;  // of the way: a flat arc may start near a dead point
constexpr QORLinearPass::Limits Hard = {1e-7}, Free = {1e-5};

}  // namespace

// ---------------------------------------------------------------------------------------------------- What has to hold

QORPlanSolver::QORPlanSolver(QORPlan& plan, const QOROutline& outline, const QORTask& task)
    : plan_(plan), outline_(outline), task_(task) {
  FindTurned();
  FindLoose();
  for (int i = 0; i < static_cast<int>(plan.curves.size()); ++i) AddCurve(i);
  for (const QOROutline::Tangent& tangent : outline.GetTangents()) AddTangent(tangent);
  for (const auto& [first, second, areParallel] : outline.GetSides())
    if (areParallel) AddParallel(first, second);
  for (const auto& [first, second, areKept] : outline.GetEqualCorners()) {
    if (plan.HasValue(first, Value::Radius) && plan.HasValue(second, Value::Radius)) continue;  // each has its own
    const int one = plan.curves[first].radius, other = plan.curves[second].radius;
    Add([this, one, other] { return plan_.Get(one) - plan_.Get(other); });
    if (areKept) Add([this, one] { return plan_.Get(one) - plan_.unknowns[one].before; });
  }
  for (const auto& [line, arcs] : outline.GetSpokes())
    for (const int arc : arcs)
      Add([this, &spoke = plan.curves[line], centre = plan.curves[arc].points[0]] {
        return Cross(plan_.Between(spoke.points[0], centre), plan_.GetSpan(spoke)) / Norm(plan_.GetSpan(spoke));
      });
  for (const std::vector<int>& post : task.posts)
    for (const int piece : post)
      for (const int end : plan.curves[piece].points)
        Add([this, &first = plan.curves[post[0]], end] {
          return Cross(plan_.GetSpan(first), plan_.Between(first.points[0], end)) / Norm(plan_.GetSpan(first));
        });
  for (const Value::State state : {Value::Kept, Value::Typed})
    for (int i = 0; i < static_cast<int>(plan.values.size()); ++i)
      if (plan.values[i].state == state)
        for (QORPlan::Miss& getMiss : plan.ListMisses(plan.values[i])) Add(std::move(getMiss), i);
}

// Points step along the sides of their outline and across them: so one that lies askew gets what it would get if it lay
// level.
void QORPlanSolver::FindTurned() {
  for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i)
    if (const QORMathDirection2D& way = outline_.GetAxisAt(i); way.x != 0 && way.y != 0)
      turned_.push_back({plan_.points[i].x, way});
}

// The centre of a flat arc swings far when one of its ends moves by little. Another angle needn't move any: it turns an
// edge about a corner, and the bowed one behind that stays.
void QORPlanSolver::FindLoose() {
  if (plan_.IsAnyTyped(Value::Angle)) return;
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) {
    const Curve& arc = plan_.curves[i];
    if (!arc.IsArc() || !outline_.IsBowed(i)) continue;
    const int x = plan_.points[arc.points[0]].x;
    loose_.insert(loose_.end(), {x, x + 1});
    if (task_.bending != QORBending::Nothing) loose_.push_back(arc.radius);
  }
}

void QORPlanSolver::AddCurve(int index) {
  const Curve& curve = plan_.curves[index];
  if (curve.kind == Curve::Line && KeepsLevel(index))
    Add([this, &curve, way = outline_.GetWay(index)] { return Cross(way, plan_.GetSpan(curve)); });
  if (curve.kind == Curve::Mark) AddMark(curve);
  if (curve.IsArc())
    for (const int end : {curve.points[1], curve.points[2]})
      Add([this, &curve, end] { return Norm(plan_.Between(curve.points[0], end)) - plan_.Get(curve.radius); });
}

// Not what may turn, by itself or with a bar that it hangs on.
bool QORPlanSolver::KeepsLevel(int index) const {
  const Curve& line = plan_.curves[index];
  return line.element && task_.firmness[index] == QORFirmness::Level && !outline_.IsRiding(line) &&
         !task_.MayTurn(plan_, outline_, index);
}

void QORPlanSolver::AddTangent(const QOROutline::Tangent& tangent) {
  const Curve &arc = plan_.curves[tangent.arc], &other = plan_.curves[tangent.other];
  Add([this, &arc, &other, end = tangent.end] {
    const QORNumbers across = plan_.Between(arc.points[0], end);
    if (other.kind == Curve::Line) return across * plan_.GetSpan(other) / Norm(plan_.GetSpan(other));
    const QORNumbers otherAcross = plan_.Between(other.points[0], end);
    return Cross(across, otherAcross) / Norm(otherAcross);
  });
}

void QORPlanSolver::AddParallel(int first, int second) {
  const auto isFree = [this](int line) {  // a slot that a value has made level is a slot still
    return task_.IsLoose(line) && plan_.curves[line].alignment != Curve::MadeLevel;
  };
  if (isFree(first) && isFree(second)) return;
  Add([this, &one = plan_.curves[first], &other = plan_.curves[second]] {
    return Cross(plan_.GetSpan(one), plan_.GetSpan(other)) / Norm(plan_.GetSpan(one));
  });
}

void QORPlanSolver::AddMark(const Curve& mark) {
  const Curve& carrier = plan_.curves[mark.carrier];
  const QORMathVector2D offset = plan_.PlaceOf(mark) - plan_.PlaceOf(carrier);
  QORNumbers (*getSpan)(const QORPlan&, const Curve&) = [](const QORPlan&, const Curve&) { return QORNumbers{1, 0}; };
  if (carrier.kind == Curve::Circle)
    getSpan = [](const QORPlan& plan, const Curve& circle) { return QORNumbers{plan.Get(circle.radius), 0}; };
  else if (carrier.points.size() == 2 && plan_.SpanOf(carrier).SquareNorm() > 0)
    getSpan = [](const QORPlan& plan, const Curve& curve) { return plan.GetSpan(curve); };
  // By how much the span of the curve is turned and scaled to lead to the mark.
  const QORMathVector2D span = getSpan(plan_, carrier).GetValue();
  const double along = offset * span / span.SquareNorm(), left = Cross(span, offset) / span.SquareNorm();
  const auto getMiss = [this, &mark, &carrier, getSpan, along, left] {
    const QORNumbers now = getSpan(plan_, carrier);
    return plan_.Between(carrier.points[0], mark.points[0]) - along * now - left * QORNumbers{0 - now.y, now.x};
  };
  Add([getMiss] { return getMiss().x; });
  Add([getMiss] { return getMiss().y; });
}

std::vector<bool> QORPlanSolver::FindBars() {
  std::vector<bool> hasSize(plan_.curves.size()), isBar(plan_.curves.size());
  for (const int line : outline_.GetLines()) hasSize[line] = outline_.HasSize(line);
  QORLinearPass pass = MakePass();
  for (const Equation& equation : equations_) {
    const QORNumber miss = equation.getMiss();
    if (equation.value < 0 || !plan_.IsBetweenLines(plan_.values[equation.value]) ||
        plan_.values[equation.value].kind == Value::Angle)
      pass.Take(miss - miss.GetValue(), Hard);
  }
  const auto getTurn = [this](int line) {
    const QORNumbers span = plan_.GetSpan(plan_.curves[line]);
    return Cross(outline_.GetWay(line), span) / span.GetValue().Norm();
  };
  const auto test = [&](int first, int second) {
    if (!hasSize[first] || !hasSize[second] || (isBar[first] && isBar[second])) return;
    if (pass.IsDecided(getTurn(first) - getTurn(second))) isBar[first] = isBar[second] = true;
  };
  for (const QORPlan::Point& point : plan_.points)
    for (const int first : point.curves)
      for (const int second : point.curves)
        if (hasSize[first] && hasSize[second] && !plan_.AreParallel(first, second)) test(first, second);
  for (const auto& [first, second, areParallel] : outline_.GetSides())
    if (areParallel) test(first, second);
  return isBar;
}

// ------------------------------------------------------------------------------------------- The way to the solution

QORPlanSolver::Outcome QORPlanSolver::Solve() {
  for (Equation& equation : equations_) equation.lag = IsTyped(equation) ? equation.getMiss().GetValue() : 0;
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i) sizes_.push_back(GetSize(i));
  for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i) places_.push_back(plan_.GetPlace(i));
  QORTask task = task_;
  for (double done = 0; done < 1;) {
    QORLinearPass pass = MakePass();
    const std::optional<double> motion = TakeEquations(pass);
    if (!motion) return Impossible;
    QORWishes wishes(plan_, outline_, task, pass, *motion);
    wishes.Grant();
    if (done == 0) movesOthers_ = wishes.MovesOthers();
    const double before = std::exchange(done, Advance(wishes, pass, done));
    if (done == 1) break;
    if (wishes.AreAllFirm() || FindUsedUp() >= 0) return Stuck;  // what is used up doesn't come back
    // On the way others may have to go along that could have stayed at first.
    constexpr double Progress = 0.05, LeastPatience = 0.1;
    if (done - before < Progress) task.patience /= 2;
    if (task.patience < LeastPatience) return Stuck;
  }
  constexpr double Doubtful = 2, Most = 20;
  const double growth = GetGrowth();
  if (growth > Most || HasFolded() || HasSunk() || HasBent() || QORRings(plan_).HaveCrossed()) return Stuck;
  return growth > Doubtful || HasTurnedBack() ? Makeshift : Solved;
}

// The top of an arch, between its halves.
bool QORPlanSolver::HasSunk() const {
  for (const QOROutline::Arch& arch : outline_.GetArches()) {
    if (!arch.isPointed || arch.arcs.size() % 2 != 0) continue;
    const QORMathVector2D span = plan_.GetDrawn(arch.points.back()) - plan_.GetDrawn(arch.points.front());
    const std::size_t half = arch.arcs.size() / 2;
    for (const int arc : {arch.arcs[half - 1], arch.arcs[half]}) {
      const int centre = plan_.curves[arc].points[0];
      const double before = (plan_.GetDrawn(centre) - plan_.GetDrawn(arch.middle)) * span,
                   now = (plan_.GetPlace(centre) - plan_.GetPlace(arch.middle)) * span;
      if (before * now < 0) return true;
    }
  }
  return false;
}

// A chamfer that leans outwards. A slanting side of the outline may: it is longer than an edge beside it.
bool QORPlanSolver::HasFolded() const {
  constexpr double Least = 1e-6;  // mm
  for (const auto& [line, sides] : outline_.GetChamfers()) {
    const auto isLonger = [&](int side) { return sizes_[side] > sizes_[line]; };
    const auto isReversed = [&](int side) {
      const double reach = plan_.SpanOf(plan_.curves[line]) * outline_.GetWay(side);
      return (outline_.GetWay(line) * outline_.GetWay(side) > 0 ? reach : -reach) < Least;
    };
    if (!plan_.HasTyped(line, Value::Angle) && std::ranges::all_of(sides, isLonger) &&
        std::ranges::any_of(sides, isReversed))
      return true;
  }
  return false;
}

// A house that lies askew, and whose walls don't meet squarely any more: those of a level one are held by equations.
// They are most of its lines, unlike the braces of a truss.
bool QORPlanSolver::HasBent() const {
  if (plan_.IsAnyTyped(Value::Angle)) return false;
  const auto isBent = [this](const std::vector<int>& lines, int first) {
    std::vector<int> walls = lines;
    std::erase_if(walls,
                  [&](int line) { return !QOROutline::AreAlike(outline_.GetWay(first), outline_.GetWay(line)); });
    const auto hasTurned = [&, way = Unit(plan_.SpanOf(plan_.curves[first]))](int wall) {
      constexpr double Visible = 1e-4;  // radians
      const QORMathVector2D other = Unit(plan_.SpanOf(plan_.curves[wall]));
      return std::min(std::abs(way * other), std::abs(Cross(way, other))) > Visible;
    };
    constexpr std::size_t Fewest = 4;
    return walls.size() >= Fewest && 4 * walls.size() > 3 * lines.size() &&
           std::ranges::none_of(walls, [this](int wall) { return task_.IsLoose(wall); }) &&
           std::ranges::any_of(walls, hasTurned);
  };
  return std::ranges::any_of(plan_.rings, [&](std::vector<int> lines) {
    std::erase_if(lines, [this](int edge) { return plan_.curves[edge].kind != Curve::Line; });
    return std::ranges::any_of(lines,
                               [&](int line) { return outline_.IsAxis(outline_.GetWay(line)) && isBent(lines, line); });
  });
}

// A typed angle asks for it.
bool QORPlanSolver::HasTurnedBack() const {
  if (plan_.IsAnyTyped(Value::Angle)) return false;
  return std::ranges::any_of(outline_.GetLines(),
                             [this](int line) { return outline_.GetWay(line) * plan_.SpanOf(plan_.curves[line]) < 0; });
}

namespace {

struct PlacedArc {
  QORMathPoint2D centre, start, end;

  QORMathPoint2D GetMiddle() const {
    return start.Rotated(centre, (start - centre).GetOrientedAngleTo(end - centre) / 2);
  }
  double GetDistance(const QORMathPoint2D& place) const {  // also to its nearer end
    const QORMathVector2D from = start - centre, way = place - centre;
    const bool isBetween = from.GetOrientedAngleTo(way) < from.GetOrientedAngleTo(end - centre);
    return isBetween ? std::abs(way.Norm() - from.Norm()) : std::min(place.DistanceTo(start), place.DistanceTo(end));
  }
};

}  // namespace

// A joint that slides along its curves changes nothing that is seen: their middles tell more.
double QORPlanSolver::GetStraying() const {
  double lag = 0, farthest = 0;
  for (const Equation& equation : equations_) lag = std::max(lag, std::abs(equation.lag));
  for (const Curve& curve : plan_.curves) {
    if (!curve.IsArc()) continue;
    const auto place = [&curve](const auto& at) {
      return PlacedArc{at(curve.points[0]), at(curve.points[1]), at(curve.points[2])};
    };
    const PlacedArc before = place([this](int point) { return places_[point]; }),
                    now = place([this](int point) { return plan_.GetPlace(point); });
    farthest = std::max({farthest, now.GetDistance(before.GetMiddle()), before.GetDistance(now.GetMiddle())});
  }
  for (const QOROutline::Node& node : outline_.GetNodes())
    if (node.points.size() == 1)
      farthest = std::max(farthest, plan_.GetPlace(node.point).DistanceTo(places_[node.point]));
  return lag > 0 ? farthest / lag : 0;
}

bool QORPlanSolver::HasTurned() const {
  const auto turnsNothing = [this](const Value& value) {
    if (outline_.IsOfTrack(value)) return true;
    return value.IsRadius() ? movesOthers_ : value.kind == Value::Distance && plan_.IsBetweenLines(value);
  };
  if (task_.staying == QORTask::Nobody || !std::ranges::all_of(plan_.GetTyped(), turnsNothing)) return false;
  constexpr double Visible = 1e-6;
  return std::ranges::any_of(outline_.GetLines(), [this](int line) {
    return !plan_.IsBrace(line) &&
           std::abs(Cross(outline_.GetWay(line), Unit(plan_.SpanOf(plan_.curves[line])))) > Visible;
  });
}

// Of a line or an arc: how much there is of it. A round corner has nothing left when its sides are in line or fold up.
double QORPlanSolver::GetSize(int index) const {
  const Curve& curve = plan_.curves[index];
  if (curve.kind == Curve::Line) return plan_.SpanOf(curve).Norm();
  if (!curve.IsArc()) return 1;
  const double turn = plan_.GetTurn(curve);
  return outline_.IsCorner(index) ? std::min(turn, QORPI - turn) : turn;
}

bool QORPlanSolver::HasWholeArch() const {
  constexpr double Flat = 0.2;  // radians that may be left
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (const Curve& arc = plan_.curves[i];
        outline_.IsArch(i) && plan_.GetTurn(arc) > QORPI - Flat && !plan_.HasValue(i, Value::Radius))
      return true;
  return false;
}

// The way ends before a line is shorter than any may be, by less than its smallest step.
int QORPlanSolver::FindUsedUp() const {
  constexpr double Least = 1e-3;
  double lag = 0;
  for (const Equation& equation : equations_) lag = std::max(lag, std::abs(equation.lag));
  const double shortest = QORGetDefaultTolerance().length + 8 * SmallestStep * lag;
  for (int i = 0; i < static_cast<int>(sizes_.size()); ++i) {
    const double size = GetSize(i);
    const bool isShort = plan_.curves[i].kind == Curve::Line && size < std::min(shortest, sizes_[i] / 2);
    if (isShort || size < Least * sizes_[i]) return i;
  }
  return -1;
}

// How many times as large the plan has become: lines that are nearly parallel would meet anywhere.
double QORPlanSolver::GetGrowth() const {
  QORMathBox2D drawn, now;
  double lag = 0;
  const auto isCentreOfBent = [this](int point) {  // it swings far where a curve gets flatter
    return task_.bending != QORBending::Nothing && std::ranges::any_of(plan_.points[point].curves, [&](int arc) {
             return plan_.curves[arc].IsArc() && outline_.IsBowed(arc) && plan_.curves[arc].points[0] == point;
           });
  };
  for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i) {
    if (isCentreOfBent(i)) continue;
    drawn.AddInside(plan_.GetDrawn(i));
    now.AddInside(plan_.GetPlace(i));
  }
  // Marks are short, and swing far about a centre where nothing is drawn.
  for (const Value& value : plan_.GetTyped())
    if (const auto centre = plan_.FindCentreOfMarks(value))
      for (QORMathBox2D* const box : {&drawn, &now}) box->AddInside(*centre);
  for (const Equation& equation : equations_) lag = std::max(lag, std::abs(equation.lag));
  return now.GetLow().DistanceTo(now.GetHigh()) / (drawn.GetLow().DistanceTo(drawn.GetHigh()) + lag);
}

// How far the typed values are from their places, together: in a row, each moves all that are behind it. Nothing: they
// can't come nearer.
std::optional<double> QORPlanSolver::TakeEquations(QORLinearPass& pass) const {
  double motion = 0;
  for (const Equation& equation : equations_) {
    const QORNumber miss = equation.getMiss();
    if (pass.Take(miss, Hard) == QORLinearPass::Refused && IsTyped(equation)) return std::nullopt;
    motion += std::abs(miss.GetValue());
  }
  return motion;
}

// From the given part of the way to the one that is answered, in steps after which everything is on its side.
double QORPlanSolver::Advance(const QORWishes& wishes, QORLinearPass& pass, double done) {
  isGivenUp_.assign(wishes.GetCount(), false);
  QORLinearPass* first = &pass;
  for (double step = 1 - done; done < 1 && step >= SmallestStep;) {
    const std::vector<QORPlan::Unknown> before = plan_.unknowns;
    const std::vector<bool> isGivenUp = isGivenUp_;
    const double next = std::min(1.0, done + step);
    NoteSpans();
    if (Approach(wishes, first, 1 - next) && StaysOnItsSide()) {
      done = next;
      step *= 2;
    } else {
      plan_.unknowns = before;
      isGivenUp_ = isGivenUp;
      step = (next - done) / 4;
    }
    first = nullptr;
  }
  return done;
}

// The typed values keep the given part of their lag. The first step is known when nothing lags.
bool QORPlanSolver::Approach(const QORWishes& wishes, QORLinearPass* first, double lagging) {
  constexpr int Steps = 12;
  if (first) Step(*first);
  double before = HUGE_VAL;
  for (int i = 0; i < Steps; ++i) {
    const double worst = GetWorst(wishes, lagging);
    if (worst < Exact || (worst < Near && worst >= before / 2)) return true;
    if (!std::isfinite(worst) || (i > 3 && worst > before)) return false;
    before = worst;
    QORLinearPass pass = MakePass();
    for (const Equation& equation : equations_) pass.Take(equation.getMiss() - lagging * equation.lag, Hard);
    for (int k = 0; k < wishes.GetCount(); ++k)
      if (!isGivenUp_[k] && pass.Take(wishes.GetMiss(k), Free) == QORLinearPass::Refused && !wishes.IsFirm(k))
        isGivenUp_[k] = true;
    Step(pass);
  }
  return false;
}

double QORPlanSolver::GetWorst(const QORWishes& wishes, double lagging) const {
  double worst = 0;
  const auto add = [&worst](double miss) { worst = std::isfinite(miss) ? std::max(worst, std::abs(miss)) : HUGE_VAL; };
  for (const Equation& equation : equations_) add(equation.getMiss().GetValue() - lagging * equation.lag);
  for (int i = 0; i < wishes.GetCount(); ++i)
    if (!isGivenUp_[i]) add(wishes.GetMiss(i).GetValue());
  return worst;
}

void QORPlanSolver::Step(QORLinearPass& pass) {
  if (task_.staying == QORTask::Nobody) pass.Spread();
  for (int i = 0; i < static_cast<int>(plan_.unknowns.size()); ++i)
    if (!plan_.unknowns[i].isFixed) plan_.unknowns[i].now += pass.GetStep(i);
}

void QORPlanSolver::NoteSpans() {
  spans_.clear();
  arcs_.clear();
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (const Curve& curve = plan_.curves[i]; curve.IsArc()) arcs_.push_back({i, plan_.GetTurn(curve)});
  const auto note = [this](int start, int end) {
    spans_.push_back({start, end, plan_.GetPlace(end) - plan_.GetPlace(start)});
  };
  for (const Curve& curve : plan_.curves)
    if (curve.kind != Curve::Mark)
      for (std::size_t i = 1; i < curve.points.size(); ++i) note(curve.points[0], curve.points[i]);
}

// Between two steps nothing turns far, and no arc vanishes to come back as all the rest of its circle.
bool QORPlanSolver::StaysOnItsSide() const {
  constexpr double LeastCosine = 0.85;
  const auto isSame = [this](const Arc& arc) {
    const double turn = plan_.GetTurn(plan_.curves[arc.curve]);
    return std::abs(turn - arc.turn) < QORPI && (turn < QORPI || !outline_.IsCorner(arc.curve));
  };
  return std::ranges::all_of(arcs_, isSame) && std::ranges::all_of(spans_, [this](const Span& span) {
           const QORMathVector2D now = plan_.GetPlace(span.end) - plan_.GetPlace(span.start);
           const double lengths = now.Norm() * span.before.Norm();
           return span.before.Norm() < Near ||
                  (now.Norm() > QORGetDefaultTolerance().length - Near && now * span.before > LeastCosine * lengths);
         });
}

// What has to hold is taken in its order, the values last. One is in the way when it would let the typed ones come no
// nearer, or only by a long way round. None is when they have arrived, and it is the outline that came to cross itself.
int QORPlanSolver::FindAgainst() {
  QORLinearPass pass = MakePass();
  double motion = 0;
  for (const Equation& equation : equations_)
    if (IsTyped(equation)) motion = std::max(motion, std::abs(equation.getMiss().GetValue()));
  if (motion < Near) return -1;
  const QORLinearPass::Limits dear = {Free.leastSlope, 10 * motion};
  for (const bool isOther : {false, true})
    for (const Equation& equation : equations_)
      if (isOther == (equation.value >= 0 && !IsTyped(equation)) &&
          pass.Take(equation.getMiss(), dear) == QORLinearPass::Refused && isOther)
        return equation.value;
  return -1;
}
