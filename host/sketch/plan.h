// A part of a sketch as plain numbers. A motion is planned on it, and written only when it is complete. For the sources
// of this folder alone.
#pragma once

#include <algorithm>
#include <array>
#include <functional>
#include <optional>
#include <ranges>
#include <span>
#include <unordered_map>
#include <vector>

#include "host/features/feature.h"
#include "host/sketch/measure.h"
#include "host/sketch/number.h"

struct QORPlan {
  // A coordinate or a radius.
  struct Unknown {
    double before, now;
    bool isFixed;

    bool IsMoved() const { return now != before; }
  };

  // Curves that are joined share it.
  struct Point {
    int x;  // its unknown; that of y is the next one
    std::vector<int> curves = {};
  };

  struct Curve {
    enum Kind {
      Place,   // a point
      Line,    // start, end
      Circle,  // centre; of an arc also start and end
      Form,    // centre of an ellipse; start and end of a spline. It keeps its form
      Mark     // a point that keeps its place on a curve: itself, and the points of the curve
    };
    Kind kind = Place;
    QORFeature* element = nullptr;  // to be written; null when it is fixed or none
    std::vector<int> points = {};
    int radius = -1;  // of a circle: its unknown
    std::vector<int> values = {};
    int carrier = -1;  // of a mark: its curve
    int ring = -1;     // of an edge: that it belongs to; negative: none
    // Of a line without ends, such as an axis of the view: its points only tell where it runs.
    bool isEndless = false;
    // Of a line: it wasn't drawn level or upright, or parallel to the one beyond its arc, but a value has made it so.
    enum Alignment { AsDrawn, MadeLevel, MadeParallel };
    Alignment alignment = AsDrawn;

    bool IsArc() const { return kind == Circle && points.size() == 3; }
    bool IsWholeCircle() const { return kind == Circle && !IsArc(); }  // like a hole
    bool IsEdge() const { return kind == Line || IsArc(); }            // an outline consists of them
    bool IsSpline() const { return kind == Form && points.size() == 2; }
    std::array<int, 2> GetEnds() const { return {points[points.size() - 2], points.back()}; }  // of an edge or spline
    int GetOtherEnd(int end) const { return GetEnds()[0] == end ? GetEnds()[1] : GetEnds()[0]; }
  };

  struct Value {
    enum Kind { Distance, Angle, Radius };
    QORFeature* constraint = nullptr;
    Kind kind = Distance;
    int curves[2] = {-1, -1};  // a radius has one
    std::optional<QORMathDirection2D> direction;
    // Of a distance signed, of an angle the radians from the first line to the second one.
    double wanted = 0;
    // Of two points, the way from the first to the second: also while they lie on each other, or the first one is of
    // the part and has passed the second, which goes back to its side.
    QORMathDirection2D way;
    enum State {
      Kept,
      Typed,  // it changes
      Open    // it needn't hold yet
    };
    State state = Kept;
    int staying = 0;                       // while it is typed: which of its elements would rather stay
    std::optional<int> onLine = {};        // the same: which of them lies on the centre line of a half that is drawn
    std::vector<QORMathLine2D> axes = {};  // the same: the centre lines of what it measures, first one across it

    bool IsRadius() const { return kind == Radius; }
    std::span<const int> ListCurves() const { return {curves, IsRadius() ? 1u : 2u}; }
    int GetOther(int curve) const { return curves[0] == curve ? curves[1] : curves[0]; }
    bool IsTyped() const { return state == Typed; }
    bool IsTyped(Kind of) const { return IsTyped() && kind == of; }
  };

  // The coordinates count from here: those of a site far out would be too coarse to solve anything with.
  std::optional<QORMathPoint2D> origin;
  QORMathDirection2D xAxis;  // on the sheet
  std::vector<Unknown> unknowns;
  std::vector<Point> points;
  std::vector<Curve> curves;
  std::vector<Value> values;
  std::size_t firstTie = -1;            // of the values: from here on, they tie a boss or a hole to its own centre line
  std::vector<std::vector<int>> rings;  // closed outlines. Two that only share a corner are two
  std::unordered_map<const QORFeature*, int> elements;  // the curve of each, negative for none
  bool isDrivable = true;  // false: one of its constraints can't be given its value by any motion

  int FindCurve(const QORFeature* element) const {  // negative: none
    const auto known = elements.find(element);
    return known == elements.end() ? -1 : known->second;
  }
  int AddUnknown(double value, bool isFixed) {
    unknowns.push_back({value, value, isFixed});
    return static_cast<int>(unknowns.size()) - 1;
  }

  // ---- On the sheet
  // Turns a plan without level or upright lines to where most of them lie straight, so that a value does the same at
  // every angle: else rounding would choose between ends or edges that are alike.
  void LayStraight();
  QORMathPoint2D FromSheet(const QORMathPoint2D& place) const {
    return QORMathPoint2D() + InPlan(place - origin.value_or(QORMathPoint2D()));
  }
  QORMathPoint2D OnSheet(const QORMathPoint2D& place) const {
    return origin.value_or(QORMathPoint2D()) + OnSheet(place - QORMathPoint2D());
  }
  QORMathVector2D InPlan(const QORMathVector2D& way) const { return {xAxis * way, Cross(xAxis, way)}; }
  QORMathVector2D OnSheet(const QORMathVector2D& way) const { return way.x * xAxis + way.y * Turned(xAxis); }

  // ---- As drawn
  QORMathPoint2D GetDrawn(int point) const {
    return {unknowns[points[point].x].before, unknowns[points[point].x + 1].before};
  }
  double GetDrawnRadius(int arc) const { return unknowns[curves[arc].radius].before; }
  bool IsFixed(int point) const { return unknowns[points[point].x].isFixed; }
  bool IsMoved(int point) const {
    return unknowns[points[point].x].IsMoved() || unknowns[points[point].x + 1].IsMoved();
  }

  // ---- As planned
  QORNumber Get(int unknown) const {
    const Unknown& it = unknowns[unknown];
    return it.isFixed ? QORNumber(it.now) : QORNumber::Unknown(unknown, it.now);
  }
  QORNumbers At(int point) const { return {Get(points[point].x), Get(points[point].x + 1)}; }
  QORNumbers Between(int start, int end) const {
    const int from = points[start].x, to = points[end].x;
    return {Get(to) - Get(from), Get(to + 1) - Get(from + 1)};
  }
  QORNumbers GetSpan(const Curve& line) const { return Between(line.points[0], line.points[1]); }
  QORMathPoint2D GetPlace(int point) const {
    return {unknowns[points[point].x].now, unknowns[points[point].x + 1].now};
  }
  QORMathPoint2D PlaceOf(const Curve& curve) const { return GetPlace(curve.points.front()); }
  QORMathVector2D SpanOf(const Curve& edge) const {  // the chord of an arc
    const auto [start, end] = edge.GetEnds();
    return GetPlace(end) - GetPlace(start);
  }

  double GetLength(int edge) const { return SpanOf(curves[edge]).Norm(); }  // from end to end
  double GetRadius(int arc) const { return unknowns[curves[arc].radius].now; }

  auto GetTyped() const {
    return values | std::views::filter([](const Value& value) { return value.IsTyped(); });
  }
  bool IsAnyTyped(Value::Kind kind) const { return std::ranges::count(GetTyped(), kind, &Value::kind) > 0; }
  template <typename Test>  // of a value
  bool HasValue(int curve, Test isIt) const {
    return std::ranges::any_of(curves[curve].values, [&](int value) { return isIt(values[value]); });
  }
  bool HasValue(int curve, Value::Kind kind) const {
    return HasValue(curve, [kind](const Value& value) { return value.kind == kind; });
  }
  bool HasTyped(int curve) const {
    return HasValue(curve, [](const Value& value) { return value.IsTyped(); });
  }
  bool HasTyped(int curve, Value::Kind kind) const {
    return HasValue(curve, [kind](const Value& value) { return value.IsTyped(kind); });
  }
  bool IsBetweenLines(const Value& value) const {
    return value.kind != Value::Radius && curves[value.curves[0]].kind == Curve::Line &&
           curves[value.curves[1]].kind == Curve::Line;
  }
  bool IsBetweenPoints(const Value& value) const {
    return value.kind == Value::Distance && !value.direction && curves[value.curves[0]].kind != Curve::Line &&
           curves[value.curves[1]].kind != Curve::Line;
  }
  bool IsHole(int measured) const;  // its centre, or that of a slot's end or of an eye, is measured
  bool IsBetweenHoles(const Value& value) const;
  // Between two holes or slots of a row, along that. They stay in it, as if measured from one to the other; whatever
  // else is measured along a direction may part.
  bool IsAlongRow(const Value& value) const;
  // What a value asks for: one or two numbers that have to be 0, about a millimetre for each millimetre of motion. They
  // speak of this plan, wherever its elements go. Not a number: it can't be measured.
  using Miss = std::function<QORNumber()>;
  std::vector<Miss> ListMisses(const Value& value) const;
  std::optional<QORGap> FindGap(const Value& value) const;  // none: it is no distance, or can't be measured
  bool Holds(const Value& value) const;
  void Accept(Value& value) const;         // as it is planned
  double GetTurn(const Curve& arc) const;  // from its start to its end, in [0, 2π)
  QORMathPoint2D GetMiddle(const Curve& arc) const;
  // On the sheet, but for so little.
  bool IsLevelOrUpright(const QORMathVector2D& span, double radians = QORGetDefaultTolerance().angular) const;
  bool IsLevelOrUpright(const Curve& line) const { return IsLevelOrUpright(SpanOf(line)); }
  bool AreParallel(int line, int other) const { return SpanOf(curves[line]).IsParallel(SpanOf(curves[other])); }
  bool AreInLine(int line, int other) const;
  bool AreOfOneCircle(int arc, int other) const;  // as drawn
  // Whether it hangs on the line where they meet: on a straight way that goes on there, else where less hangs on it
  // than on the line. Nothing in a closed outline does.
  bool BranchesOff(int branch, int line) const;
  // The slope between two parallel lines of an open way, like sea bed and berm, where nothing else leads off.
  bool IsBank(int line) const;
  // A line that meets another one on its way, like the sign of a window that opens: it may turn.
  bool IsBrace(int line) const;
  bool IsOnCurve(int point) const;  // it keeps its place there
  // Whether only one curve leads there, and it lies on none.
  bool IsFreeEnd(int point) const;
  std::ptrdiff_t CountEdges(int point) const;  // that are joined there
  bool IsEndOfEdge(int point) const;           // and not only a centre
  // A line that is joined to nothing.
  bool IsAlone(const Curve& line) const;
  // Such a line, or one whose outline has been copied and turned about the centre, like the buckets of a wheel.
  bool IsMark(int line, int other, const QORMathPoint2D& centre) const;
  // Of the angle of a mark on a dial or a scale, which is joined to nothing: where it would meet the other line, as
  // both are drawn. That is another mark, with an end on the same ring, or a line from the centre or across it.
  std::optional<QORMathPoint2D> FindCentreOfMarks(const Value& value) const;
  void FindRings();
  bool IsInside(const QORMathPoint2D& place, const std::vector<int>& ring) const;
  // Lines and arcs that are joined, this one first: all of them, or as far as they touch.
  enum Extent { Whole, Smooth };
  std::vector<int> ListOutline(int curve, Extent extent = Whole) const;
  std::vector<bool> MarkOutline(int curve) const;  // its points among all
  // The other lines of its outline that lie in one line with it, as on both sides of a notch.
  std::vector<int> ListInLine(int line) const;
  std::vector<int> ListFace(int line) const;  // the same with this line, which comes last
  std::vector<int> ListNext(int line) const;  // only those that go on from its ends
  // The lines that turn together by another angle to their ground, as those between parking bays do: they begin on it,
  // and the widths between them are given. With what goes on in their lines, like the bays behind, and those beyond the
  // aisle that are measured from the same walls. None: fewer than three begin there.
  std::vector<int> ListBays(const Value& angle, int ground) const;
  // A line that is an element of the distance comes last, after those in one line with it. None: it is no line.
  std::vector<int> ListGround(const Value& distance, int side) const;
  bool IsDrawnOn(int point, int line) const;
  // A point of another outline. An axis of the view is no place to stand on.
  bool StandsOn(int point, int ground) const;
  // A line that is joined to nothing, but reaches from one edge to another, like a louvre between its stiles, or from
  // corner to corner.
  struct Rung {
    int line;
    std::array<std::vector<int>, 2> sides;  // at its start and its end
  };
  std::vector<Rung> ListRungs() const;
  // The points that were drawn on this one of its elements, or in one line with it beyond a notch, and aren't its ends,
  // like the feet of a door on the ground that its height is measured from, or that of a brace which is joined
  // elsewhere. None where the other element lies there too.
  std::vector<int> ListStanding(const Value& distance, int side) const;
  // By the outline of the other element. Plates side by side, corner to corner, don't stand on each other.
  bool IsStoodOn(const Value& distance, int side) const;
  bool AreAlike(int point, int other, const QORMathLine2D& axis) const;        // on both its sides, as drawn
  bool AreCurvesAlike(int curve, int other, const QORMathLine2D& axis) const;  // with all their points
  // Whether it is a centre line that something goes along with.
  bool HasTie(int line) const {
    return curves[line].kind == Curve::Line && HasValue(line, [this](const Value& value) {
             return static_cast<std::size_t>(&value - values.data()) >= firstTie;
           });
  }
  void ReleaseTies();  // all of them
  // Two curves that share this end, one or both of them arcs.
  bool AreTangent(int first, int second, int end) const;
};

// Turns, scales and shifts so that two points come to their new places. Two equal points can only be shifted.
QORMathTransformation2D QORMoveBoth(const QORMathPoint2D& first, const QORMathPoint2D& second,
                                    const QORMathPoint2D& newFirst, const QORMathPoint2D& newSecond);

// ---- The steps of a solution, in their order

// Reads what hangs together with the constraint: all that may have to move with it, up to what is fixed. The number
// given is taken for the stored value of that constraint. Its value is the first one of the plan.
QORPlan QORReadPlan(const QORBaseUnknown_var& constraint, std::optional<double> value);

// What the view has about measured centre lines that are joined to nothing, and that the typed distance may move aside:
// circles, and lines that they cross in the middle.
std::vector<QORFeature*> QORListAboutLines(const QORPlan& plan);
// Such lines, each with a point that goes along with it: the centre of a hole on it, or a corner of a pocket or a boss
// about it. None of what has a place or a width that stands against it.
std::vector<std::array<int, 2>> QORFindTies(const QORPlan& plan);

// Nobody sees where an edge was drawn from: if the changed value is its length, the end that less holds will move, and
// beside a notch that end rather than the side of the plate.
void QORHoldEdge(QORPlan& plan, int changed);

// Finds the drawn centre lines of what the changed values measure, at most one each way: axes, or other lines that run
// along most of the part and beyond an end of it, unlike a shelf in a cabinet or the side of a pocket.
//   - Across a line, a distance is the width of the part, or half of it, like the diameter of a shaft, or lies on one
//     side, like a wall or the length of a slanting one. The part reaches as far on both sides of the line, with at
//     least half of its corners alike, and stands on nothing. Or it leads from one hole to another one beyond an axis,
//     or from the line to one side of a long part that ends about it, like the branch of a tee.
//   - Along a line, it leads to what has its like on the other side, or is half of that, like a shoulder, or to the
//     centre of a round end.
//   - An angle lies between lines that have their likes there, such as a seat and the cone beside it.
//   - A radius is that of an arc that has its like there.
void QORFindAxes(QORPlan& plan, const std::vector<int>& changed);

// Gives the changed values, so that all hold. False: they can't be, and the plan is as it was; against is a value in
// their way, or negative.
bool QORSolvePlan(QORPlan& plan, const std::vector<int>& changed, int& against);

// Writes all that has moved.
void QORWritePlan(const QORPlan& plan);

// Takes along the centre lines that nobody has measured, where all that lies about them has gone one way.
void QORMoveLooseLines(const QORPlan& plan);
