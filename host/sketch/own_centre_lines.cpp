// A boss or a hole has a centre line of its own. It is tied to that where the line is measured (QORFindTies), and takes
// it along where it isn't (QORMoveLooseLines).
#include <algorithm>
#include <cmath>
#include <map>
#include <ranges>

#include "host/drawing/edit.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "host/sketch/constraint.h"
#include "host/sketch/drawn_lines.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

namespace {

constexpr double Exact = 1e-5;  // mm

// Whether they lie alike on both sides of the line.
bool IsAbout(const QORDrawnLine& line, const QORMathPoint2D& first, const QORMathPoint2D& second) {
  return line.RunsPast(first) && QORAreAlike(first, second, line.axis);
}

// Lines and circles near these lines that the plan hasn't got.
std::vector<QORDrawnPair> ListOthers(const QORPlan& plan, const std::vector<QORDrawnLine>& lines) {
  QORMathBox2D near;
  for (const QORDrawnLine& line : lines)
    for (const double along : {0.0, line.length}) near.AddInside(line.axis.EvalPoint(along));
  near.Inflate(Exact);
  const QORIView_var view = QORConstraintRecord(plan.values.front().constraint).GetView();
  std::vector<QORDrawnPair> others = QORListPairs(plan, view, near);
  std::erase_if(others, [&](const QORDrawnPair& each) {
    return plan.FindCurve(each.element) >= 0 ||
           (!each.element->IsAKindOf("2DLine") && !each.element->IsAKindOf("2DCircle"));
  });
  return others;
}

// What may lie about a line of its own: a hole, by its centre, or an outline, by its corners.
struct Figure {
  std::vector<int> points;
  bool isHole;
  QORMathBox2D box = {};
};

std::vector<Figure> ListFigures(const QORPlan& plan) {
  std::vector<Figure> figures;
  for (const Curve& hole : plan.curves)
    if (hole.IsWholeCircle()) figures.push_back({{hole.points[0]}, true});
  std::vector<bool> isKnown(plan.points.size());
  for (const Curve& edge : plan.curves) {
    if (!edge.IsEdge() || isKnown[edge.GetEnds()[0]]) continue;
    figures.push_back({QORMarkCorners(plan, edge.GetEnds()[0], isKnown), false});
    std::ranges::sort(figures.back().points);
  }
  for (Figure& figure : figures) {
    for (const int point : figure.points) {
      figure.box.AddInside(plan.GetDrawn(point));
      for (const int curve : plan.points[point].curves)
        if (plan.curves[curve].IsArc()) figure.box.AddInside(plan.GetMiddle(plan.curves[curve]));
    }
    figure.box.Inflate(Exact);
  }
  return figures;
}

class Outline : public QORPartAtLine {
 public:
  using QORPartAtLine::QORPartAtLine;

  // The corners that lie about the line: all, or those of what stands out of the part there, like a boss, or is cut
  // into it.
  std::vector<int> ListOwn() const {
    const auto isLeft = [this](int corner) { return GetAside(corner) > Exact; };
    if (std::ranges::all_of(corners_, isLeft) || std::ranges::none_of(corners_, isLeft)) return {};
    if (IsInTheMiddle()) return 2 * GetLengthBeside() + Exact > end_ - start_ ? corners_ : std::vector<int>();
    std::vector<int> own;
    for (const int corner : corners_)
      for (const int edge : plan_.points[corner].curves) {
        const Curve& crossed = plan_.curves[edge];
        if (crossed.IsEdge() && crossed.GetEnds()[0] == corner && line_.RunsPast(plan_.GetDrawn(corner)))
          AddToFoot(edge, own);
      }
    return own;
  }

 private:
  // Pairs of corners, from the edge that the line crosses on, as long as both sides are alike. Where the outline turns
  // back, the next boss begins. It may also close, as an arch does with the lintel below it.
  void AddToFoot(int crossed, std::vector<int>& own) const {
    std::array<int, 2> edges = {crossed, crossed}, ends = plan_.curves[crossed].GetEnds();
    const auto getLevel = [&] { return axis_.Project(plan_.GetDrawn(ends[0])); };
    double level = getLevel(), down = 0;
    std::vector<int> reached;
    for (std::ptrdiff_t known = 0; ends[0] != ends[1] && plan_.AreAlike(ends[0], ends[1], axis_);) {
      if (std::ranges::count(reached, ends[0]) > 0) return;
      reached.insert(reached.end(), ends.begin(), ends.end());
      if (const double step = getLevel() - level; std::abs(step) > Exact) {
        if (step * down < 0) return;
        own.insert(own.end(), reached.begin() + known, reached.end());
        known = std::ssize(reached);
        down = step;
        level += step;
      }
      for (const int side : {0, 1}) {
        const std::vector<int>& joined = plan_.points[ends[side]].curves;
        const auto next = std::ranges::find_if(joined, [&](int edge) {
          return edge != edges[side] && plan_.curves[edge].IsEdge() &&
                 std::ranges::count(plan_.curves[edge].GetEnds(), ends[side]) > 0;
        });
        if (next == joined.end()) return;
        edges[side] = *next;
        ends[side] = plan_.curves[*next].GetOtherEnd(ends[side]);
      }
    }
  }
};

// A hole on a line, an outline that this runs through, or a boss: its corners are pairs.
struct Own {
  std::vector<int> points;
  bool isOutline = false;

  // A line across it, which is joined to nothing.
  bool IsLine(const QORPlan& plan) const {
    return std::ranges::any_of(plan.points[points[0]].curves, [&](int i) { return plan.IsAlone(plan.curves[i]); });
  }
};

std::vector<Own> ListOwn(const QORPlan& plan, const std::vector<Figure>& figures, const QORDrawnLine& line) {
  const QORMathPoint2D start = line.axis.GetOrigin(), end = line.axis.EvalPoint(line.length);
  const auto [left, right] = std::minmax(start.x, end.x);
  const auto [low, high] = std::minmax(start.y, end.y);
  std::vector<Own> all;
  for (const auto& [points, isHole, box] : figures) {
    const QORMathPoint2D from = box.GetLow(), to = box.GetHigh();
    if (to.x < left || from.x > right || to.y < low || from.y > high) continue;
    if (isHole) {
      const QORMathPoint2D centre = plan.GetDrawn(points[0]);
      if (IsAbout(line, centre, centre)) all.push_back({points});
    } else if (Own own{Outline(plan, points, line).ListOwn()}; !own.points.empty()) {
      own.isOutline = own.points == points;
      all.push_back(std::move(own));
    }
  }
  // Lines that only cross each other part a window or a cabinet.
  if (std::ranges::all_of(all, [&](const Own& own) { return own.IsLine(plan); })) all.clear();
  return all;
}

// Both its ends lie on others, like those of a shelf, a path or the fold of a sheet.
bool IsBetweenOthers(const QORDrawnLine& line, const std::vector<QORDrawnLine>& lines) {
  return std::ranges::all_of(std::array{0.0, line.length}, [&](double along) {
    const QORMathPoint2D end = line.axis.EvalPoint(along);
    return std::ranges::any_of(lines, [&](const QORDrawnLine& other) {
      return !other.axis.GetDirection().IsParallel(line.axis.GetDirection()) && other.axis.DistanceTo(end) < Exact &&
             other.RunsPast(end);
    });
  });
}

// Unlike a part, whose centre line is no line of something on it.
bool IsInOther(const QORPlan& plan, const std::vector<int>& corners) {
  return std::ranges::any_of(plan.rings, [&](const std::vector<int>& ring) {
    return std::ranges::count(corners, plan.curves[ring[0]].GetEnds()[0]) == 0 &&
           plan.IsInside(plan.GetDrawn(corners[0]), ring);
  });
}

bool IsMeasuredFrom(const QORPlan& plan, int line, const std::vector<int>& corners) {
  return plan.HasValue(line, [&](const Value& value) {
    return std::ranges::count(corners, plan.curves[value.GetOther(line)].points[0]) > 0;
  });
}

// Those that are joined to nothing, and that the typed distance may move aside.
std::vector<QORDrawnLine> ListMeasuredLines(const QORPlan& plan) {
  std::vector<QORDrawnLine> lines;
  if (plan.values.empty() || plan.values.front().kind != Value::Distance) return lines;
  for (int i = 0; i < static_cast<int>(plan.curves.size()); ++i) {
    const Curve& curve = plan.curves[i];
    if (!plan.IsAlone(curve) || !plan.HasValue(i, Value::Distance)) continue;
    const QORMathPoint2D start = plan.GetDrawn(curve.points[0]), end = plan.GetDrawn(curve.points[1]);
    const QORDrawnLine line{{start, end}, start.DistanceTo(end), false, i, curve.element};
    if (std::abs(Cross(line.axis.GetDirection(), plan.values.front().way)) > Exact) lines.push_back(line);
  }
  return lines;
}

// Whether a value stands against it that these points go along with their line: their own width is typed, or they have
// a place on their part. The first line of a pitch stays there.
bool IsHeld(const QORPlan& plan, const std::vector<int>& points, const QORDrawnLine& line) {
  const Value& typed = plan.values.front();
  const bool isPitch = line.curve == typed.curves[0] && plan.IsAlone(plan.curves[typed.curves[1]]);
  const auto isOfPart = [&](int edge) { return plan.curves[edge].IsEdge() && !plan.IsAlone(plan.curves[edge]); };
  const auto isOwn = [&](int element) {
    return element == line.curve || std::ranges::any_of(plan.curves[element].points, [&](int point) {
             return std::ranges::count(points, point) > 0;
           });
  };
  const auto isAgainst = [&](const Value& value) {
    const auto& [first, second] = value.curves;
    if (!QORIsAcross(value, line.axis) || isOwn(first) == isOwn(second)) return &value == &typed && isOwn(first);
    const int other = isOwn(first) ? second : first;
    return !isPitch && first != line.curve && second != line.curve &&
           std::ranges::any_of(plan.points[plan.curves[other].points[0]].curves, isOfPart);
  };
  return isAgainst(typed) || std::ranges::any_of(points, [&](int point) {
           return std::ranges::any_of(plan.points[point].curves,
                                      [&](int curve) { return plan.HasValue(curve, isAgainst); });
         });
}

using Ties = std::vector<std::array<int, 2>>;

// A boss that is measured from a line without one, like the axis of its part, moves alone: all else rests with that.
void TieRest(const QORPlan& plan, const std::vector<Figure>& figures, Ties& ties) {
  const auto& [from, to] = plan.values.front().curves;
  if (!plan.IsAlone(plan.curves[from])) return;
  std::map<int, int> lineOf;
  for (const auto& [line, point] : ties) lineOf.emplace(point, line);
  const auto isTiedTo = [&](int line) {
    return [&, line](int corner) { return lineOf.contains(corner) && lineOf[corner] == line; };
  };
  for (const auto& [corners, isHole, box] : figures)
    if (!isHole && std::ranges::any_of(corners, isTiedTo(to)) && std::ranges::none_of(corners, isTiedTo(from)) &&
        !IsMeasuredFrom(plan, to, corners))
      for (const int corner : corners)
        if (!lineOf.contains(corner)) ties.push_back({from, corner});
}

}  // namespace

std::vector<QORFeature*> QORListAboutLines(const QORPlan& plan) {
  const std::vector<QORDrawnLine> lines = ListMeasuredLines(plan);
  if (lines.empty()) return {};
  const std::vector<QORDrawnLine> drawn = QORListLines(plan);
  std::vector<QORFeature*> about;
  for (const auto& [element, first, second] : ListOthers(plan, lines))
    if (std::ranges::any_of(lines, [&](const QORDrawnLine& line) {
          return IsAbout(line, first, second) && !IsBetweenOthers(line, drawn);
        }))
      about.push_back(element);
  return about;
}

std::vector<std::array<int, 2>> QORFindTies(const QORPlan& plan) {
  const std::vector<QORDrawnLine> lines = ListMeasuredLines(plan);
  if (lines.empty()) return {};
  const std::vector<QORDrawnLine> drawn = QORListLines(plan);
  const std::vector<Figure> figures = ListFigures(plan);
  Ties ties;
  for (const QORDrawnLine& line : lines) {
    const std::vector<Own> all = ListOwn(plan, figures, line);
    const auto isWhole = [&](const Own& own) { return own.isOutline && !IsInOther(plan, own.points); };
    // The axis of a part that stays takes nothing in that along.
    if (std::ranges::any_of(all, [&](const Own& own) {
          return isWhole(own) && !own.IsLine(plan) && !IsMeasuredFrom(plan, line.curve, own.points);
        }))
      continue;
    std::vector<int> points;
    for (const Own& own : all)
      if (!isWhole(own)) points.insert(points.end(), own.points.begin(), own.points.end());
    if (points.empty() || IsHeld(plan, points, line) || IsBetweenOthers(line, drawn)) continue;
    for (const int point : points) ties.push_back({line.curve, point});
  }
  TieRest(plan, figures, ties);
  return ties;
}

void QORPlan::ReleaseTies() {
  for (Curve& curve : curves)
    std::erase_if(curve.values, [this](int value) { return static_cast<std::size_t>(value) >= firstTie; });
  values.resize(firstTie);
}

namespace {

// As a whole, or across the line: its sides may part. None: it has got another form.
std::optional<QORMathVector2D> FindMotion(const QORPlan& plan, const Own& own, const QORMathLine2D& axis) {
  const auto getMotion = [&](int i) { return plan.GetPlace(own.points[i]) - plan.GetDrawn(own.points[i]); };
  const auto isSame = [&](int i) { return (getMotion(i) - getMotion(0)).Norm() < Exact; };
  const int count = static_cast<int>(own.points.size());
  if (std::ranges::all_of(std::views::iota(0, count), isSame)) return getMotion(0);
  if (own.isOutline) return std::nullopt;
  const QORMathVector2D across = Turned(axis.GetDirection());
  const auto getMiddle = [&](int i) { return 0.5 * (getMotion(i) + getMotion(i + 1)) * across; };
  for (int i = 2; i < count; i += 2)
    if (std::abs(getMiddle(i) - getMiddle(0)) > Exact) return std::nullopt;
  return getMiddle(0) * across;
}

// Of all that lies about the line. None: it parts, or there is nothing.
std::optional<QORMathVector2D> FindMotion(const QORPlan& plan, const std::vector<Own>& all, const QORMathLine2D& axis) {
  std::optional<QORMathVector2D> common;
  for (const Own& own : all) {
    const std::optional<QORMathVector2D> motion = FindMotion(plan, own, axis);
    if (!motion || (common && (*motion - *common).Norm() > Exact)) return std::nullopt;
    if (!common) common = motion;
  }
  return common;
}

// Nothing but holes lie on it, and not in its middle, like a tree on a boundary.
bool IsAsideOfHoles(const QORPlan& plan, const std::vector<Own>& all, const QORDrawnLine& line) {
  const auto getAlong = [&](const Own& own) { return line.axis.Project(plan.GetDrawn(own.points[0])); };
  if (all.empty() || std::ranges::any_of(all, [](const Own& own) { return own.points.size() > 1; })) return false;
  const auto [first, last] = std::ranges::minmax(all | std::views::transform(getAlong));
  return std::abs(first + last - line.length) > Exact;
}

// No value speaks of it, and it is joined to nothing.
bool IsLoose(const QORFeature* line) {
  static const QORUnicodeString* const elements = QORAttributeKey::Find("elts")->name;
  return QORIsFreeElement(line) && !QORIsJoined(*line) &&
         std::ranges::none_of(QORFeature::Pointing(line), [](const QORFeature::Pointer& pointer) {
           return pointer.key->name == elements && QORConstraintRecord(pointer.holder).IsDriving();
         });
}

}  // namespace

void QORMoveLooseLines(const QORPlan& plan) {
  const std::vector<Figure> figures = ListFigures(plan);
  const std::vector<QORDrawnLine> drawn = QORListLines(plan);
  std::vector<QORDrawnLine> lines;
  std::vector<QORMathVector2D> motions;
  for (const QORDrawnLine& line : drawn) {
    if (line.curve >= 0 || line.isAxis || !IsLoose(line.element)) continue;
    const std::vector<Own> all = ListOwn(plan, figures, line);
    const auto motion = FindMotion(plan, all, line.axis);
    if (!motion || motion->Norm() < Exact || IsAsideOfHoles(plan, all, line) || IsBetweenOthers(line, drawn)) continue;
    lines.push_back(line);
    motions.push_back(*motion);
  }
  if (lines.empty()) return;
  std::vector<QORDrawnPair> others = ListOthers(plan, lines);
  std::erase_if(others, [](const QORDrawnPair& each) {  // unless they are edges of something
    return each.element->IsAKindOf("2DLine") && !QORIsJoined(*each.element);
  });
  for (std::size_t i = 0; i < lines.size(); ++i)
    if (std::ranges::none_of(others,
                             [&](const QORDrawnPair& each) { return IsAbout(lines[i], each.first, each.second); }))
      QORSketchServices::Transform(lines[i].element, {{}, plan.OnSheet(motions[i])});
}
