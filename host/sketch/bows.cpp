// Bowed edges stay as they are to the lines beside them, and alike.
#include <algorithm>
#include <cmath>
#include <functional>

#include "host/sketch/wishes.h"

using Curve = QORPlan::Curve;
using Value = QORPlan::Value;

bool QORWishes::EndsOnLines(int curve, const QORMathVector2D& way) const {
  return std::ranges::all_of(plan_.curves[curve].GetEnds(), [&](int end) {
    return std::ranges::any_of(plan_.points[end].curves, [&](int other) {
      return plan_.curves[other].kind == Curve::Line && outline_.GetWay(other).IsParallel(way);
    });
  });
}

// Edges in one line stay so on both sides of a round notch. The ends of a bowed edge stay level, but the new radius of
// a corner changes only one of them. Where two have one centre, like the tops of a frame and of its opening, the longer
// one comes first.
void QORWishes::KeepChords() {
  const auto isBesideNewRadius = [this](int point) {
    return std::ranges::any_of(plan_.points[point].curves,
                               [this](int curve) { return plan_.HasTyped(curve, Value::Radius); });
  };
  std::vector<int> curves;
  for (int i = 0; i < static_cast<int>(plan_.curves.size()); ++i)
    if (plan_.curves[i].IsArc() || outline_.IsBowed(i)) curves.push_back(i);
  std::ranges::stable_sort(curves, std::greater(),
                           [&](int curve) { return plan_.SpanOf(plan_.curves[curve]).SquareNorm(); });
  for (const int i : curves) {
    const auto [start, end] = plan_.curves[i].GetEnds();
    const QORMathVector2D chord = plan_.SpanOf(plan_.curves[i]);
    const bool isLevelBow = outline_.IsBowed(i) && !isBesideNewRadius(start) && !isBesideNewRadius(end) &&
                            (plan_.IsLevelOrUpright(chord) || outline_.IsAxis(Unit(chord)));
    if (isLevelBow || EndsOnLines(i, chord)) KeepWay(~start, ~end, Free);
  }
}

// Bowed edges that are equal and follow each other in one line share the length that they get together.
void QORWishes::KeepScallops() {
  for (int i = 0; i < static_cast<int>(plan_.points.size()); ++i) {
    std::vector<int> others;
    for (const int curve : plan_.points[i].curves)
      if (outline_.IsBowed(curve) && !outline_.HasLength(curve, true))
        others.push_back(plan_.curves[curve].GetOtherEnd(i));
    if (others.size() != 2) continue;
    const Sum difference = {{{~others[0], 1}, {~others[1], 1}, {~i, -2}}};
    if (GetSum(difference).GetValue().Norm() < Exact) KeepBoth(difference, Free);
  }
}

// The middle of a bowed edge stays in the middle between its sides, also where its round corners aren't equal.
void QORWishes::KeepVaults() {
  const auto getAlong = [](int point, const QORMathVector2D& way) { return Share{~point, way.x, -way.y}; };
  for (const auto& [arc, sides, ways] : outline_.GetVaults())
    Keep({{getAlong(plan_.curves[arc].points[0], ways[1] - ways[0]),
           getAlong(plan_.curves[sides[0]].points[0], ways[0]), getAlong(plan_.curves[sides[1]].points[0], -ways[1])},
          {1, 0}},
         Free);
}

bool QORWishes::IsTypedAlong(const QORMathVector2D& span) const {
  return std::ranges::any_of(plan_.GetTyped(), [&](const Value& value) {
    if (value.kind != Value::Distance) return value.kind == Value::Angle;
    const auto gap = plan_.FindGap(value);
    return !gap || std::abs(gap->way * Unit(span)) > Exact;
  });
}

void QORWishes::KeepAsRound(const std::vector<int>& arcs) {
  for (const int arc : arcs) {
    const auto isAsRound = [&](int other) {
      return std::abs(plan_.GetDrawnRadius(other) - plan_.GetDrawnRadius(arc)) < Exact;
    };
    const int first = *std::ranges::find_if(arcs, isAsRound);
    if (first != arc) Keep({{}, {}, 0, plan_.curves[first].radius, plan_.curves[arc].radius}, Free);
  }
}

// Both feet of an arch stay level. If it is pointed, its top stays in the middle, and its halves alike.
void QORWishes::KeepArches(bool areAlike) {
  const auto forPairs = [](const std::vector<int>& row, const auto& keep) {
    for (auto first = row.begin(), last = row.end() - 1; first < last; ++first, --last) keep(*first, *last);
  };
  for (const QOROutline::Arch& arch : outline_.GetArches()) {
    const int start = arch.points.front(), end = arch.points.back();
    const QORMathVector2D span = plan_.GetPlace(end) - plan_.GetPlace(start);
    if (arch.areAlike != areAlike || (!plan_.IsLevelOrUpright(span) && !outline_.IsAxis(Unit(span)))) continue;
    KeepWay(~start, ~end, Free);
    if (!IsTypedAlong(span))
      for (const int foot : {start, end}) KeepPlace(foot, Unit(span), Free);
    if (std::ranges::any_of(arch.arcs, [this](int arc) { return plan_.HasTyped(arc, Value::Radius); }))
      for (const int foot : {start, end}) KeepBoth(At(~foot), Free);
    if (!arch.isPointed) continue;
    if (areAlike) KeepAsRound(arch.arcs);
    forPairs(arch.points, [&](int first, int last) {
      if (span.IsParallel(plan_.GetPlace(last) - plan_.GetPlace(first))) KeepWay(~first, ~last, Free);
    });
    forPairs(arch.points, [&](int first, int last) {
      const Sum aside = {{{~arch.middle, 2}, {~first, -1}, {~last, -1}}};
      if (std::abs(GetSum(aside).GetValue() * Unit(span)) < Exact) Keep({aside, Unit(span)}, Free);
    });
  }
}
