// Gives values, those of several changed parameters in turn. Each of these is tried only where the one before it didn't
// lead there:
//
//   Shift       A piece of the plan that hangs on the typed distance alone goes along as it is.
//   Leaning     The posts of a frame lean in one line.
//   Trials      By equations. One element of each typed value stays, then the other one, also to spare an edge that
//               would turn or vanish; then nobody.
//   Turning     The same, while lines are loose although they are level: at first bars and those with a typed angle,
//               then what is measured from them too.
//   Released    The same, while outlines needn't turn as a whole. So it is where one came out bent all the same.
//   Thinner     The same, while walls needn't stay as thick as they are.
//   Thicker     The same, while short walls have to, too: one face would pass the other.
//   One by one  Several values, each by itself.
//   Untied      All of it again, while a boss or a hole may leave its own centre line.
#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>
#include <utility>

#include "host/drawing/constraints.h"
#include "host/sketch/constraint.h"
#include "host/sketch/plan_solver.h"

namespace {

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;
using Firmness = QORFirmness;

// What has not moved keeps its coordinates and its radius to the last bit, and a typed radius is what was typed.
void Settle(QORPlan& plan) {
  const auto settle = [](double& now, double before) {
    constexpr double Noise = 1e-9;
    if (std::abs(now - before) < Noise) now = before;
  };
  for (const Value& value : plan.values)
    if (value.kind == Value::Radius) settle(plan.unknowns[plan.curves[value.curves[0]].radius].now, value.wanted);
  for (QORPlan::Unknown& unknown : plan.unknowns) settle(unknown.now, unknown.before);
}

// Lines that a value has made level or parallel may turn away again: nobody has drawn them so.
void NoteAligned(QORPlan& plan, const QOROutline& outline) {
  for (const int line : outline.GetLines()) {
    const QORMathVector2D& way = outline.GetWay(line);
    Curve& curve = plan.curves[line];
    if (!plan.IsLevelOrUpright(way) && curve.alignment == Curve::AsDrawn && plan.IsLevelOrUpright(curve))
      curve.alignment = Curve::MadeLevel;
  }
  for (const auto& [first, second, wereParallel] : outline.GetSides())
    if (!wereParallel && plan.AreParallel(first, second))
      plan.curves[first].alignment = plan.curves[second].alignment = Curve::MadeParallel;
}

// The points that go along with the second element of a typed distance, over everything but that. Empty: some can't
// move, or the first element is among them.
std::vector<int> FindPiece(const QORPlan& plan, int typed, const QORMathVector2D& way) {
  const auto& [held, moved] = plan.values[typed].curves;
  const auto isCrossing = [&](int index) {  // so that it allows the motion
    const Value& value = plan.values[index];
    const auto gap = plan.IsBetweenPoints(value) || plan.IsAlongRow(value) ? std::nullopt : plan.FindGap(value);
    return gap && std::abs(gap->way * way) < QORGetDefaultTolerance().angular;
  };
  std::vector<bool> isReached(plan.points.size());
  std::vector<int> piece;
  const auto add = [&](int curve) {
    for (const int point : plan.curves[curve].points)
      if (!isReached[point]) {
        isReached[point] = true;
        piece.push_back(point);
      }
  };
  add(moved);
  for (std::size_t i = 0; i < piece.size(); ++i) {
    if (plan.IsFixed(piece[i])) return {};
    for (const int curve : plan.points[piece[i]].curves) {
      if (curve == held) return {};
      add(curve);
      for (const int value : plan.curves[curve].values) {
        const int other = plan.values[value].GetOther(curve);
        if (value != typed && other >= 0 && !isReached[plan.curves[other].points.front()] && !isCrossing(value))
          add(other);
      }
    }
  }
  return piece;
}

// Whether it would leave an edge that it reaches to, other than by sliding along that.
bool IsTorn(const QORPlan& plan, const QORPlan::Rung& rung, const std::vector<bool>& isMoving,
            const QORMathVector2D& shift) {
  const auto moves = [&](int line) { return isMoving[plan.curves[line].points[0]]; };
  const auto isLeft = [&](int side) {
    return moves(side) != moves(rung.line) && !plan.SpanOf(plan.curves[side]).IsParallel(shift);
  };
  return std::ranges::any_of(rung.sides, [&](const auto& sides) { return std::ranges::any_of(sides, isLeft); });
}

// A piece that hangs on the typed distance alone goes along as it is: the equations would say the same. One that stands
// on what it is measured from can't, nor may a louvre leave its stiles for that.
bool Shift(QORPlan& plan, int typed) {
  const Value& value = plan.values[typed];
  if (value.kind != Value::Distance || !value.axes.empty() || plan.HasTie(value.curves[1])) return false;
  const Curve &first = plan.curves[value.curves[0]], &second = plan.curves[value.curves[1]];
  if (plan.IsBetweenLines(value) && !plan.SpanOf(first).IsParallel(plan.SpanOf(second))) return false;
  const auto gap = plan.FindGap(value);
  if (!gap) return false;
  const QORMathVector2D way = plan.IsBetweenPoints(value) ? value.way : gap->way,
                        shift = value.wanted * way - gap->length * gap->way;
  const std::vector<int> piece = FindPiece(plan, typed, QORMathDirection2D(shift));
  std::vector<bool> isMoving(plan.points.size());
  for (const int point : piece) isMoving[point] = true;
  const auto moves = [&isMoving](int point) { return isMoving[point]; };
  if (piece.empty() || plan.IsStoodOn(value, 1) || std::ranges::any_of(plan.ListStanding(value, 0), moves))
    return false;
  const auto isTorn = [&](const QORPlan::Rung& rung) { return IsTorn(plan, rung, isMoving, shift); };
  if (std::ranges::any_of(plan.ListRungs(), isTorn)) return false;
  for (const int point : piece) {
    const int x = plan.points[point].x;
    plan.unknowns[x].now += shift.x;
    plan.unknowns[x + 1].now += shift.y;
  }
  return true;
}

// Who would rather stay decides which solution is found. Each try learns from the one that failed before it.
class Trials {
 public:
  Trials(QORPlan& plan, const QOROutline& outline, const QORTask& task) : plan_(plan), outline_(outline), task_(task) {}

  // False: nothing has moved. The value that stands against it is told, unless one is known already.
  bool Run(int& against) {
    while (true) {
      plan_.unknowns = before_;
      QORPlanSolver solver(plan_, outline_, task_);
      const QORPlanSolver::Outcome outcome = solver.Solve();
      if (outcome == QORPlanSolver::Solved) {
        AvoidStraying(solver.GetStraying());
        if (task_.bending == QORBending::Nothing && task_.staying == QORTask::Preferred && solver.HasTurned())
          AvoidTurning();
        return true;
      }
      hasWay_ = outcome != QORPlanSolver::Impossible;
      // That short walls stay as thick is a guess, which only a sound solution bears out.
      if (outcome == QORPlanSolver::Makeshift && !makeshift_ && !outline_.HasShortWalls()) makeshift_ = plan_.unknowns;
      if (outcome != QORPlanSolver::Makeshift && against < 0) against = solver.FindAgainst();
      if (BendArches(solver) || (outcome != QORPlanSolver::Impossible && ChooseStaying(solver))) continue;
      if (!makeshift_ && (BendCurves() || TiltHalfArches())) continue;
      plan_.unknowns = makeshift_.value_or(before_);
      return makeshift_.has_value();
    }
  }
  // Whether something could begin to move, although it didn't arrive.
  bool HasWay() const { return hasWay_; }

 private:
  // An edge has turned. Maybe none does when they all move for a new radius, when the corners of a notch slide along
  // its shoulders, or when the other one stays. But no row of edges in one line parts for that.
  void AvoidTurning() {
    const std::vector<QORPlan::Unknown> turned = plan_.unknowns;
    const auto countRows = [this] {  // whose edges are in one line still
      return std::ranges::count_if(outline_.GetRows(), [this](const std::vector<int>& row) {
        return std::ranges::all_of(row, [&](int line) { return plan_.AreInLine(row.front(), line); });
      });
    };
    const auto solve = [&, rowCount = countRows()] {
      plan_.unknowns = before_;
      QORPlanSolver solver(plan_, outline_, task_);
      return solver.Solve() == QORPlanSolver::Solved && !solver.HasTurned() && countRows() >= rowCount;
    };
    task_.keepsSlopes = isRadius_ || isPipe_ || IsOfTrack() || HasShoulders();
    if (task_.keepsSlopes && solve()) return;
    task_.keepsSlopes = false;
    task_.staying = QORTask::Other;
    if (IsAnyStanding() || !solve()) plan_.unknowns = turned;
  }

  // On what would rather stay: that can't move away from under a gusset.
  bool IsAnyStanding() const {
    return std::ranges::any_of(plan_.GetTyped(), [this](const Value& value) {
      return value.kind == Value::Distance && plan_.IsStoodOn(value, value.staying);
    });
  }

  bool IsOfTrack() const {
    return std::ranges::any_of(plan_.GetTyped(), [this](const Value& value) { return outline_.IsOfTrack(value); });
  }

  bool HasShoulders() const {
    return std::ranges::any_of(plan_.GetTyped(), [this](const Value& value) {
      return !outline_.ListMeasuredRows(value, value.staying).empty();
    });
  }

  // A ski would get shorter by a metre for a tail that is 2 mm wider, since its sides keep their radii. Maybe others
  // lead to a solution nearby.
  void AvoidStraying(double straying) {
    constexpr double Far = 4;
    const QORBending allowed = isRadius_ ? QORBending::Curves : QORBending::Ends;
    const auto mayBend = [&](int curve) { return outline_.MayBend(curve, allowed); };
    if (straying < Far || task_.bending != QORBending::Nothing || plan_.IsAnyTyped(Value::Angle) ||
        std::ranges::none_of(std::views::iota(0, static_cast<int>(plan_.curves.size())), mayBend))
      return;
    const std::vector<QORPlan::Unknown> strayed = std::exchange(plan_.unknowns, before_);
    task_.bending = allowed;
    QORPlanSolver solver(plan_, outline_, task_);
    if (solver.Solve() == QORPlanSolver::Solved && solver.GetStraying() < straying / 2) return;
    task_.bending = QORBending::Nothing;
    plan_.unknowns = strayed;
  }

  // Where no radius leaves room for another size of what they surround. False: no such size is typed, or they bend.
  bool BendCurves() {
    const auto isJoint = [this](int element) {
      const int point = plan_.curves[element].points[0];
      return std::ranges::any_of(plan_.points[point].curves, [&](int arc) {
        return outline_.MayBend(arc, QORBending::Curves) && plan_.curves[arc].points[0] != point;
      });
    };
    const auto isSizeOfPart = [&](const Value& value) {
      return value.kind != Value::Angle &&
             (!value.axes.empty() || (plan_.IsBetweenPoints(value) && std::ranges::all_of(value.curves, isJoint)));
    };
    if (task_.bending != QORBending::Nothing || !std::ranges::all_of(plan_.GetTyped(), isSizeOfPart)) return false;
    task_ = first_;
    task_.bending = QORBending::Curves;
    return true;
  }

  // False: there are none to bend, or they do already.
  bool BendArches(const QORPlanSolver& failed) {
    if (isRadius_ || task_.bendsArches || !failed.HasWholeArch()) return false;
    task_.bendsArches = true;
    return true;
  }

  // False: there are none, or they do already.
  bool TiltHalfArches() {
    if (task_.tiltsHalfArches || outline_.GetHalfArches().empty()) return false;
    const QORBending bending = task_.bending;  // that has been tried
    task_ = first_;
    task_.bending = bending;
    task_.tiltsHalfArches = true;
    return true;
  }

  // One element stays, then the other one, and again while that spares what would vanish. Where nothing helps, all
  // move. False: nothing is left to try.
  bool ChooseStaying(const QORPlanSolver& failed) {
    if (task_.staying == QORTask::Nobody) return Spare(failed.FindUsedUp());
    if (isRadius_) {
      // Nobody makes room for a corner, unless the values beside it ask for some. All of a track does for a curve that
      // goes over into another one.
      if (!failed.MovesOthers() && !isOnTrack_) return false;
      if (isBoreOrShaft_ && Spare(failed.FindUsedUp())) return true;  // its keyway goes along
      if (task_.keepsSlopes)
        task_.staying = QORTask::Nobody;
      else
        task_.keepsSlopes = true;  // where edges have to move, they needn't turn
    } else if (task_.staying == QORTask::Preferred) {
      usedUpFirst_ = failed.FindUsedUp();
      if (IsAnyStanding() && Spare(usedUpFirst_)) return true;
      task_.staying = QORTask::Other;
    } else if (Spare(usedUpFirst_)) {
      task_.staying = QORTask::Preferred;
    } else {
      task_.spared.clear();
      task_.staying = QORTask::Nobody;
    }
    return true;
  }

  // What would vanish keeps its size in the next try. False: nothing would, or too much is spared already.
  bool Spare(int curve) {
    constexpr std::size_t Most = 4;
    if (curve < 0 || task_.spared.size() == Most || std::ranges::find(task_.spared, curve) != task_.spared.end())
      return false;
    task_.spared.push_back(curve);
    return true;
  }

  QORPlan& plan_;
  const QOROutline& outline_;
  QORTask task_;
  const QORTask first_ = task_;
  const bool isRadius_ = plan_.IsAnyTyped(Value::Radius);
  const bool isBoreOrShaft_ = std::ranges::all_of(plan_.GetTyped(), [this](const Value& value) {
    const Curve& rim = plan_.curves[value.curves[0]];
    return value.IsRadius() && rim.IsArc() && plan_.GetTurn(rim) > QORPI + QORGetDefaultTolerance().angular;
  });
  const bool isOnTrack_ = std::ranges::all_of(plan_.GetTyped(), [this](const Value& value) {
    return outline_.IsOpen(value.curves[0]) && !outline_.IsCorner(value.curves[0]);
  });
  const bool isPipe_ = std::ranges::any_of(plan_.GetTyped(),
                                           [this](const Value& value) { return outline_.FindPipe(value).has_value(); });
  const std::vector<QORPlan::Unknown> before_ = plan_.unknowns;
  std::optional<std::vector<QORPlan::Unknown>> makeshift_;  // counts where there is no better solution
  bool hasWay_ = false;
  int usedUpFirst_ = -1;  // while the preferred ones stayed
};

// A wall turns as a whole. Lines that are measured from it may have to turn along, with the outline that they belong
// to.
void SpreadLoose(const QORPlan& plan, const QOROutline& outline, bool isToMeasured, std::vector<Firmness>& firmness) {
  const auto isLoose = [&firmness](int line) { return firmness[line] == Firmness::Loose; };
  const auto loosenTogether = [&](const auto& lines) {
    if (std::ranges::any_of(lines, isLoose))
      for (const int line : lines) firmness[line] = Firmness::Loose;
  };
  for (std::vector<Firmness> before; before != firmness;) {
    before = firmness;
    for (const int line : outline.GetLines())
      if (std::ranges::any_of(outline.ListFaces(line), isLoose)) firmness[line] = Firmness::Loose;
    if (!isToMeasured) continue;
    for (const Value& value : plan.values)
      if (plan.IsBetweenLines(value)) loosenTogether(value.curves);
    for (const std::vector<int>& piece : outline.GetPieces()) loosenTogether(piece);
  }
}

// Whether a line that is joined to nothing lies as the distances of both its ends from leaning lines make it. It would
// slide far along one that leans by little.
bool IsLaid(const QORPlan& plan, int line) {
  const auto isAcross = [&](int other) {
    if (plan.curves[other].kind != Curve::Line || plan.AreParallel(line, other)) return false;
    const QORMathVector2D span = plan.SpanOf(plan.curves[line]), otherSpan = plan.SpanOf(plan.curves[other]);
    return std::abs(Cross(span, otherSpan)) < std::abs(span * otherSpan);
  };
  const auto isMeasured = [&](int end) {
    return std::ranges::any_of(plan.points[end].curves, [&](int place) {
      return plan.curves[place].kind == Curve::Place && std::ranges::any_of(plan.curves[place].values, [&](int index) {
               const Value& value = plan.values[index];
               return value.kind == Value::Distance && isAcross(value.GetOther(place));
             });
    });
  };
  return plan.IsAlone(plan.curves[line]) && std::ranges::all_of(plan.curves[line].points, isMeasured);
}

// Or upright: by less than anybody draws or measures, as where a wall came to lie that was loose for another size. It
// would slide far along one that leans so little.
bool IsNearlyLevel(const QORPlan& plan, int line) {
  constexpr double least = 1e-5;  // radians
  const QORMathVector2D span = plan.SpanOf(plan.curves[line]);
  return !plan.IsLevelOrUpright(span) && plan.IsLevelOrUpright(span, least);
}

Firmness FindFirmness(const QORPlan& plan, const QOROutline& outline, int curve) {
  const Curve& line = plan.curves[curve];
  if (line.kind != Curve::Line) return Firmness::Slanting;
  if (line.alignment != Curve::AsDrawn || IsLaid(plan, curve) || outline.IsOfCrossedLever(curve))
    return Firmness::Loose;
  if (outline.IsLevelOrUpright(curve) || IsNearlyLevel(plan, curve)) return Firmness::Level;
  if (outline.IsAxis(outline.GetWay(curve))) return Firmness::Square;
  return outline.IsChamfer(curve) ? Firmness::Bevel : Firmness::Slanting;
}

// Of two lines that get another angle one may hang on the other: a branch, like that of a cable, on the way that it
// leads off from, a wing on its wall, and a socket on its part.
void LoosenHanging(const QORPlan& plan, const QOROutline& outline, std::vector<Firmness>& firmness) {
  const auto isMainTrack = [&](int line, int ladder) {  // of a yard: the one beside it leads off from the ladder, too
    return std::ranges::any_of(outline.ListFaces(line), [&](int beside) {
      return beside != line &&
             std::ranges::any_of(plan.curves[beside].points, [&](int end) { return plan.IsDrawnOn(end, ladder); });
    });
  };
  const auto hangsOn = [&](int line, int other) {
    return (plan.BranchesOff(line, other) && !isMainTrack(line, other)) || outline.IsWing(line, other) ||
           outline.FindOtherSideOfSocket(line);
  };
  for (const Value& value : plan.GetTyped()) {
    if (value.kind != Value::Angle) continue;
    const auto& [first, second] = value.curves;
    const bool isFirst = hangsOn(first, second);
    if (isFirst != hangsOn(second, first)) firmness[isFirst ? first : second] = Firmness::Loose;
  }
}

// Of both ends of a step, as a rebate has in the end of a wall: which one lies in a face of that. None: it is no step.
std::optional<int> FindEndInFace(const QORPlan& plan, const QOROutline& outline, const Value& length) {
  if (!plan.IsBetweenPoints(length)) return {};
  const auto endsOn = [&](int side, int line) {
    return std::ranges::count(plan.curves[line].points, plan.curves[length.curves[side]].points[0]) > 0;
  };
  for (const QOROutline::Wall& wall : outline.GetWalls())
    for (const int rebate : wall.rebates)
      for (const int side : {0, 1})
        if (endsOn(1 - side, rebate) && (endsOn(side, wall.first) || endsOn(side, wall.second))) return side;
  return {};
}

// Of the elements of a typed value, which one stays at first: 0 or 1.
int FindStaying(const QORPlan& plan, const QOROutline& outline, const QORTask& task, const Value& value) {
  const auto& [first, second] = value.curves;
  // The less firm line turns. Where both are as firm, the end of a wall does and not the wall, or else the second line.
  if (value.kind == Value::Angle)
    return task.firmness[first] < task.firmness[second] ||
           (task.firmness[first] == task.firmness[second] && outline.IsWallEnd(first, second));
  // What is fixed stays. But a line that is measured from a fixed corner keeps its direction, as if it stayed.
  const auto isLine = [&plan](int element) { return plan.curves[element].kind == Curve::Line; };
  const auto isFixed = [&plan](int element) {
    return std::ranges::all_of(plan.curves[element].points, [&plan](int point) { return plan.IsFixed(point); });
  };
  if (value.kind == Value::Distance && (isFixed(first) || isFixed(second)))
    return isLine(first) == isLine(second) ? !isFixed(first) : isLine(second);
  // A boss gets another place on its part, whichever was picked first, unless it has one already.
  const auto isPlaced = [&plan](int line) {
    return !plan.IsAlone(plan.curves[line]) || plan.HasValue(line, [&](const Value& other) {
      return !other.IsTyped() && plan.IsBetweenLines(other) && !plan.IsAlone(plan.curves[other.GetOther(line)]);
    });
  };
  if (value.kind == Value::Distance)
    for (const int side : {0, 1})
      if (plan.HasTie(value.curves[side]) && !isPlaced(value.curves[side]) && isPlaced(value.curves[1 - side]))
        return 1 - side;
  if (value.onLine) return *value.onLine;
  if (const auto inFace = FindEndInFace(plan, outline, value)) return *inFace;  // the rebate gets deeper
  // The ground stays under a door, whichever of them was picked first. The floor of a notch moves, and not the plate
  // about it.
  return plan.IsStoodOn(value, 1) ||
         std::ranges::any_of(outline.ListMeasuredRows(value, 1), [](const QOROutline::MeasuredRow& row) {
           return row.opposite == QOROutline::MeasuredRow::Inside;
         });
}

// What is loose too when nothing else leads to the typed values: the lines of typed angles, those that nothing but
// their drawing holds, and bars. Not beside a slanting line that turned until there was no room left. Between two
// lines, no width is gained by turning both.
std::vector<Firmness> LoosenMore(QORPlan& plan, const QOROutline& outline, QORTask task, bool hasWay) {
  std::vector<Firmness> firmness = task.firmness;
  const auto isOnCurve = [&plan](int end) { return plan.IsOnCurve(end); };
  const auto isSlanting = [&](int line) {  // by itself, and not as the lines that it ends on
    return !task.IsLoose(line) && !outline.IsAxis(outline.GetWay(line)) &&
           !std::ranges::all_of(plan.curves[line].points, isOnCurve);
  };
  for (const Value& value : plan.GetTyped()) {
    const auto& [first, second] = value.curves;
    const bool isAngle = value.kind == Value::Angle && !(hasWay && isSlanting(first) != isSlanting(second)),
               isWidth = value.kind == Value::Distance && plan.IsBetweenLines(value);
    for (const int line : value.curves)
      if (line >= 0 && (isAngle || (!isWidth && plan.IsAlone(plan.curves[line])))) firmness[line] = Firmness::Loose;
  }
  task.firmness.assign(plan.curves.size(), Firmness::Loose);
  const std::vector<bool> isBar = QORPlanSolver(plan, outline, task).FindBars();
  for (std::size_t i = 0; i < isBar.size(); ++i)
    if (isBar[i]) firmness[i] = Firmness::Loose;
  return firmness;
}

// The end of one line of an angle that lies on the other one. Negative: none.
int FindHub(const QORPlan& plan, const Value& angle) {
  int hub = -1;
  for (const int side : {0, 1})
    for (const int end : plan.curves[angle.curves[side]].points)
      if (plan.IsDrawnOn(end, angle.curves[1 - side])) hub = end;
  return hub;
}

// Whether the line doesn't end at the hub, or another one goes on where it ends.
bool IsBase(const QORPlan& plan, int line, int hub) {
  const auto isNext = [&](int other) {
    return other != line && plan.curves[other].kind == Curve::Line && plan.AreInLine(line, other);
  };
  const std::vector<int>& ends = plan.curves[line].points;
  return std::ranges::count(ends, hub) == 0 ||
         std::ranges::any_of(ends, [&](int end) { return std::ranges::any_of(plan.points[end].curves, isNext); });
}

// The lines of a fan, like the ribs of a canopy, that have given angles to that side of a typed one.
std::vector<int> ListRibs(const QORPlan& plan, const Value& typed, int side, int hub) {
  std::vector<int> ribs = {typed.curves[side]};
  for (std::size_t i = 0; i < ribs.size(); ++i)
    for (const int index : plan.curves[ribs[i]].values) {
      const Value& value = plan.values[index];
      if (value.kind != Value::Angle || value.IsTyped()) continue;
      const int other = value.GetOther(ribs[i]);
      if (plan.IsDrawnOn(hub, other) && std::ranges::count(ribs, other) == 0) ribs.push_back(other);
    }
  return ribs;
}

// They turn together, also where one of them happens to be upright. The base, which goes on in its line, stays.
void LoosenRibs(QORPlan& plan, std::vector<Firmness>& firmness) {
  for (Value& typed : plan.values) {
    if (!typed.IsTyped(Value::Angle)) continue;
    const int hub = FindHub(plan, typed);
    if (hub < 0) continue;
    const auto isBase = [&](int line) { return IsBase(plan, line, hub); };
    const std::vector<int> sides[] = {ListRibs(plan, typed, 0, hub), ListRibs(plan, typed, 1, hub)};
    const bool hasFirstBase = std::ranges::any_of(sides[0], isBase),
               hasSecondBase = std::ranges::any_of(sides[1], isBase);
    if (hasFirstBase != hasSecondBase) typed.staying = hasSecondBase;
    const std::vector<int>& turning = sides[1 - typed.staying];
    if (turning.size() > 1)
      for (const int rib : turning) firmness[rib] = Firmness::Loose;
  }
}

// So do the lines between parking bays, and their kerb stays.
void LoosenBays(QORPlan& plan, std::vector<Firmness>& firmness) {
  for (Value& typed : plan.values) {
    if (!typed.IsTyped(Value::Angle)) continue;
    const std::vector<int> bays[] = {plan.ListBays(typed, 0), plan.ListBays(typed, 1)};
    if (bays[0].empty() == bays[1].empty()) continue;
    typed.staying = bays[0].empty();
    firmness[typed.curves[typed.staying]] = Firmness::Level;
    for (const int line : bays[typed.staying]) firmness[line] = Firmness::Loose;
  }
}

// A tube becomes a cone when its side gets another angle to an end or shoulder, which lies square to its centre line:
// the side beyond that turns as well, though both are upright. Lines that are measured from each other stay parallel.
std::vector<int> LoosenBothSides(QORPlan& plan, std::vector<Firmness>& firmness) {
  std::vector<int> sides;
  const auto findLike = [&plan](int side, const QORMathLine2D& axis) {  // negative: there is none
    for (int line = 0; line < static_cast<int>(plan.curves.size()); ++line)
      if (plan.curves[line].kind == Curve::Line && plan.AreCurvesAlike(side, line, axis)) return line;
    return -1;
  };
  const auto isWidth = [&plan](const Value& value) {
    return value.kind == Value::Distance && plan.IsBetweenLines(value);
  };
  for (Value& typed : plan.values) {
    if (!typed.IsTyped(Value::Angle)) continue;
    for (const QORMathLine2D& axis : typed.axes) {
      const auto isSquare = [&](int line) {
        return plan.SpanOf(plan.curves[line]).IsParallel(Turned(axis.GetDirection()));
      };
      const auto& [first, second] = typed.curves;
      if (isSquare(first) == isSquare(second)) continue;
      const int side = isSquare(first) ? second : first;
      const int opposite = findLike(side, axis);
      if (opposite < 0 || plan.HasValue(side, isWidth) || plan.HasValue(opposite, isWidth)) continue;
      typed.staying = isSquare(second);
      sides.insert(sides.end(), {side, opposite});
    }
  }
  for (const int side : sides) firmness[side] = Firmness::Loose;
  return sides;
}

// False: it has no room, and nothing has moved.
template <class Attempt>
bool Try(QORPlan& plan, const Attempt& attempt) {
  const std::vector<Value> values = plan.values;
  const std::vector<QORPlan::Unknown> unknowns = plan.unknowns;
  if (attempt()) return true;
  plan.values = values;
  plan.unknowns = unknowns;
  return false;
}

// False: there are none, or sizes hold the other side.
bool LeanBothSides(QORPlan& plan, const QOROutline& outline, QORTask task) {
  const std::vector<int> sides = LoosenBothSides(plan, task.firmness);
  const auto hasTurned = [&](int side) { return !outline.GetWay(side).IsParallel(plan.SpanOf(plan.curves[side])); };
  int told = -1;  // what stands against it is told where one side can't lean either
  return !sides.empty() && Trials(plan, outline, task).Run(told) && std::ranges::all_of(sides, hasTurned);
}

// From a corner up to a crease that goes on beyond it, as those of a carton do. The panel behind it keeps its form.
bool IsSideOfFlap(const QORPlan& plan, int line, int floor) {
  const auto isCorner = [&plan](int end) { return plan.CountEdges(end) == 2; };
  const auto isCrossing = [&](int end) {
    return std::ranges::count_if(plan.points[end].curves, [&](int edge) {
             return plan.curves[edge].kind == Curve::Line && plan.AreParallel(edge, floor);
           }) == 2;
  };
  const std::vector<int>& ends = plan.curves[line].points;
  return std::ranges::any_of(ends, isCorner) && std::ranges::any_of(ends, isCrossing);
}

// The post of a frame, with what goes on in its line: level floors meet it on its way that don't end freely, unlike the
// lines between parking bays. Empty: it is none, other values hold it, or its floor can turn alone.
std::vector<int> ListPost(const QORPlan& plan, const QOROutline& outline, const Value& angle, int side) {
  const auto getSpan = [&plan](int line) { return plan.OnSheet(plan.SpanOf(plan.curves[line])); };
  const auto isLevel = [&](int line) {
    return plan.curves[line].kind == Curve::Line && getSpan(line).IsParallel(QORMathVector2D(1, 0));
  };
  const auto isHeld = [&plan](int line) {
    return !plan.curves[line].element ||
           plan.HasValue(line, [&plan](const Value& value) { return !value.IsTyped() && plan.IsBetweenLines(value); });
  };
  const int floor = angle.curves[1 - side];
  const std::vector<int> post = plan.ListFace(angle.curves[side]);
  const auto isFirm = [&](int piece) { return isHeld(piece) || outline.IsOfWall(piece); };
  const QORMathVector2D span = getSpan(post[0]);
  if (std::abs(span.y) < std::abs(span.x) || !isLevel(floor) || std::ranges::any_of(post, isFirm)) return {};
  if (IsSideOfFlap(plan, angle.curves[side], floor)) return {};

  const std::vector<int> joints = outline.ListAlong(post);
  const auto isItsEnd = [&](int point) { return point == joints.front() || point == joints.back(); };
  const auto isOnItsWay = [&](int point) {
    return !isItsEnd(point) && std::ranges::any_of(post, [&](int piece) { return plan.IsDrawnOn(point, piece); });
  };
  const bool isWhole = joints.size() == post.size() + 1;  // unlike both sides of a notch
  if (!isWhole || (!isHeld(floor) && std::ranges::none_of(plan.curves[floor].points, isItsEnd))) return {};
  const auto isOtherFloor = [&](int line) {
    const std::vector<int>& ends = plan.curves[line].points;
    return line != floor && isLevel(line) && std::ranges::any_of(ends, isOnItsWay) &&
           std::ranges::none_of(ends, [&plan](int end) { return plan.IsFreeEnd(end); });
  };
  return std::ranges::any_of(outline.GetLines(), isOtherFloor) ? post : std::vector<int>();
}

// By another angle to one of its floors. False: there is none, or it has no room.
bool LeanPosts(QORPlan& plan, const QOROutline& outline, QORTask task) {
  for (Value& typed : plan.values)
    for (const int side : {0, 1}) {
      if (!typed.IsTyped(Value::Angle)) continue;
      const std::vector<int> post = ListPost(plan, outline, typed, side);
      if (post.empty()) continue;
      typed.staying = 1 - side;
      for (const int piece : post) task.firmness[piece] = Firmness::Loose;
      task.posts.push_back(post);
    }
  return !task.posts.empty() && QORPlanSolver(plan, outline, task).Solve() == QORPlanSolver::Solved;
}

bool Give(QORPlan& plan, const QOROutline& outline, int& against) {
  against = -1;
  // The plate would have to grow for a corner.
  auto typed = plan.GetTyped();
  if (std::ranges::all_of(typed, &Value::IsRadius) &&
      std::ranges::any_of(typed, [&](const Value& value) { return outline.IsBesideFixed(value.curves[0]); }))
    return false;
  QORTask task;
  for (int i = 0; i < static_cast<int>(plan.curves.size()); ++i)
    task.firmness.push_back(FindFirmness(plan, outline, i));
  LoosenHanging(plan, outline, task.firmness);
  for (Value& value : plan.values)
    if (value.IsTyped()) value.staying = FindStaying(plan, outline, task, value);
  LoosenRibs(plan, task.firmness);
  if (Try(plan, [&] { return LeanPosts(plan, outline, task); })) return true;
  LoosenBays(plan, task.firmness);
  if (Try(plan, [&] { return LeanBothSides(plan, outline, task); })) return true;
  Trials trials(plan, outline, task);
  if (trials.Run(against)) return true;
  if (outline.HasTypedSocket() && !outline.GetWalls().empty()) return false;  // it gets thinner before its part turns
  std::vector<Firmness> firmness = LoosenMore(plan, outline, task, trials.HasWay());
  for (const bool isToMeasured : {false, true}) {
    SpreadLoose(plan, outline, isToMeasured, firmness);
    if (firmness == task.firmness) continue;
    task.firmness = firmness;
    if (Trials(plan, outline, task).Run(against)) return true;
  }
  return false;
}

// Gives the typed values.
bool Give(QORPlan& plan, int& against) {
  QOROutline outline(plan);
  std::vector<QORPlan::Unknown> other = plan.unknowns;
  bool isSolved = Give(plan, outline, against);
  if (outline.HasHinged() && !(isSolved && outline.HaveTurnedWhole())) {
    // Something holds what should turn as a whole, or would have to give way to it.
    outline.ReleaseHinged();
    std::swap(plan.unknowns, other);
    if (Give(plan, outline, against))
      isSolved = true;
    else
      std::swap(plan.unknowns, other);
  }
  int told = -1;  // what stands against it is known already
  if (!isSolved && !outline.GetWalls().empty()) {
    outline.ReleaseWalls();
    isSolved = Give(plan, outline, told);
  }
  const auto isClosed = [&](int side) { return plan.curves[side].ring >= 0; };
  const auto isThickness = [&](const Value& value) {  // of the flange of a rim, or across both halves of a tube
    return value.kind == Value::Distance && plan.IsBetweenLines(value) && std::ranges::all_of(value.curves, isClosed);
  };
  if (!isSolved && std::ranges::any_of(plan.GetTyped(), isThickness))
    isSolved = Give(plan, QOROutline(plan, QOROutline::Stubby), told);
  if (!isSolved) return false;
  NoteAligned(plan, outline);
  Settle(plan);
  return true;
}

// Of the formula that gives it. None: it is typed, or its elements were dragged.
std::vector<QORVar<QORFeature>> ListInputs(const Value& value) {
  return QORConstraintRecord(value.constraint).ListInputs();
}

// Several parameters that have changed at once, as for the next size of a carton, lead where they would one after the
// other. False: there is only one, something was dragged too, or there is no room on the way, and nothing has moved.
bool GiveInTurn(QORPlan& plan, std::vector<int> changed) {
  const auto findOthers = [&] {  // behind those that go by the same parameters as the first one
    const std::vector<QORVar<QORFeature>> inputs = ListInputs(plan.values[changed.front()]);
    return std::stable_partition(changed.begin(), changed.end(),
                                 [&](int value) { return ListInputs(plan.values[value]) == inputs; });
  };
  const auto isDragged = [](const Curve& curve) { return curve.element && curve.element->GetUpdateState().IsMarked(); };
  const auto isFree = [&plan](int value) { return ListInputs(plan.values[value]).empty(); };
  if (std::ranges::any_of(plan.curves, isDragged) || std::ranges::any_of(changed, isFree) ||
      findOthers() == changed.end())
    return false;
  const QORPlan before = plan;
  for (const int value : changed) plan.Accept(plan.values[value]);  // until its turn comes
  while (!changed.empty()) {
    const auto others = findOthers();
    const std::span given(changed.begin(), others);
    for (const int value : given) {
      plan.values[value].wanted = before.values[value].wanted;
      plan.values[value].state = Value::Typed;
    }
    int against = -1;
    if (!Give(plan, against)) {
      plan = before;
      return false;
    }
    for (const int value : given) plan.values[value].state = Value::Kept;
    changed.erase(changed.begin(), others);
  }
  return true;
}

bool Solve(QORPlan& plan, const std::vector<int>& changed, int& against) {
  for (const int value : changed)
    if (value == 0 || !ListInputs(plan.values[value]).empty()) QORHoldEdge(plan, value);
  QORFindAxes(plan, changed);
  if (changed.size() == 1 && Shift(plan, changed.front())) return true;
  if (GiveInTurn(plan, changed)) return true;
  for (const int value : changed) plan.values[value].state = Value::Typed;
  if (Give(plan, against)) return true;
  if (changed.size() == 1) return false;
  // Each by itself may be nearer than all at once.
  const std::vector<QORPlan::Unknown> before = plan.unknowns;
  for (const int value : changed) plan.values[value].state = Value::Open;
  for (const int value : changed) {
    plan.values[value].state = Value::Typed;
    if (!Shift(plan, value) && !Give(plan, against)) {
      plan.unknowns = before;
      return false;
    }
    plan.values[value].state = Value::Kept;
  }
  return true;
}

}  // namespace

bool QORSolvePlan(QORPlan& plan, const std::vector<int>& changed, int& against) {
  if (plan.firstTie < plan.values.size()) {
    QORPlan untied = plan;
    untied.ReleaseTies();
    int told = -1;
    if (Solve(plan, changed, told)) return true;
    plan = std::move(untied);
  }
  return Solve(plan, changed, against);
}
