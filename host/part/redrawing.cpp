#include "host/part/redrawing.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "host/features/revisions.h"
#include "host/part/drawn_pad.h"
#include "host/part/looks.h"

namespace part {

namespace {

const Step* Find(const std::vector<Step>& steps, int key) {
  const auto found = std::ranges::find(steps, key, &Step::key);
  return found == steps.end() ? nullptr : &*found;
}

std::optional<QORMathPoint> FindPlace(const Step& step) {
  if (step.values[0].size() == 3) return QORMathPoint(step.values[0].data());
  const std::optional<QORMathPlane> plane = ReadPlane(step.values[0]);
  const Corners corners = plane ? ListCorners(step.values[1], *plane) : Corners();
  return corners.empty() ? std::nullopt : std::optional(FindMiddle(corners));
}

std::optional<DrawnPad> FindPad(const Step* step) {
  if (!step || step->values[2].size() != 1) return {};
  return ReadPad(step->values[0], step->values[1], step->values[2][0]);
}

bool HaveSameCorners(const DrawnPad& pad, const DrawnPad& other) {
  return pad.CountSides() == other.CountSides() && std::ranges::all_of(pad.corners, [&](const QORMathPoint& corner) {
           return std::ranges::any_of(other.corners, [&](const QORMathPoint& each) {
             return each.DistanceTo(corner) < QORGetDefaultTolerance().length;
           });
         });
}

QORMathTransformation2D Carry(const QORMathPlane& from, const QORMathPlane& to) {
  QORMathVector2D origin;
  to.Project(from.GetOrigin(), origin.x, origin.y);
  return {{CarryVector({1, 0}, from, to), CarryVector({0, 1}, from, to)}, origin};
}

}  // namespace

const QORMath3x3Matrix& Edit::GetTurnOfPart() {
  if (turn_) return *turn_;
  std::vector<QORRevisions::Edited> features;
  for (const Step& each : former_) {
    const Step* const now = Find(present_, each.key);
    const QORISpecObject_var found = now ? FindFeature(tool_, each.key) : nullptr;
    if (!found) continue;
    const QORFeature& feature = *QORFeature::Of(found);
    features.push_back({&feature, GetLook(feature, each), GetLook(feature, *now)});
  }
  return turn_.emplace(QORRevisions::FindTurn(features));
}

bool Edit::HasTurnedBelow(int key, const std::vector<double>& numbers) {
  const Step *const before = Find(former_, key), *const now = Find(present_, key);
  constexpr int plane = 0, profile = 1, directions = 3;
  return before && now && before->values[profile] == now->values[profile] && before->values.back() == numbers &&
         std::ranges::equal(before->values[plane] | std::views::drop(directions),
                            now->values[plane] | std::views::drop(directions)) &&
         !GetTurnOfPart().IsIdentity();
}

bool Edit::StartsAtFormerEnd(int key, const std::vector<double>& numbers) {
  const Step *const before = Find(former_, key), *const now = Find(present_, key);
  const std::optional<DrawnPad> pad = FindPad(before), drawn = FindPad(now);
  if (!pad || !drawn || before->values.back() != numbers) return false;
  if (const QORMath3x3Matrix& ofPart = GetTurnOfPart(); !ofPart.IsIdentity()) return ofPart * pad->up * drawn->up < 0;
  // It was drawn anew from its other end, unless it has turned over with its plane, or goes to the other side of that.
  const double back = before->values[2][0] * now->values[2][0] < 0 ? -(pad->up * drawn->up) : 0,
               moved = (FindMiddle(drawn->corners) - FindMiddle(pad->corners)) * pad->up;
  return back > 0 && moved > 0 && moved < pad->up * pad->up + back;
}

int Edit::CountTurned(int key, const DrawnPad& pad, const DrawnPad& drawn) const {
  const QORMath3x3Matrix turn = FindTurn(pad, drawn);
  const QORMathPoint middle = FindMiddle(pad.corners), middleNow = FindMiddle(drawn.corners);
  const double near = QORGetDefaultTolerance().length;
  // Along what the turn leaves alone, other sizes may have moved anything.
  const auto getNorm = [&](const QORMathVector& way) { return (way - turn * way).Norm(); };
  const auto isDrawnSo = [&](const Step& step, const Step& stepNow) {
    const std::optional<DrawnPad> other = FindPad(&step), otherNow = FindPad(&stepNow);
    return other && otherNow && (FindTurn(*other, *otherNow) * turn.Inverse()).IsIdentity();
  };
  // 1: what was there has turned about the pad, too; -1: it lies as it did; 0: it would be there either way.
  const auto compare = [&](const QORMathPoint& place, const QORMathPoint& placeNow) {
    const QORMathVector way = place - middle, wayNow = placeNow - middleNow;
    const double missed = getNorm(turn * way - wayNow), moved = getNorm(way - wayNow);
    return std::abs(missed - moved) <= near ? 0 : 4 * missed < moved ? 1 : -1;
  };
  int turned = 0, inMiddle = 0;
  for (const Step& each : former_) {
    const Step* const other = each.key == key ? nullptr : Find(present_, each.key);
    const std::optional<QORMathPoint> place = FindPlace(each), placeNow = other ? FindPlace(*other) : std::nullopt;
    const int told = place && placeNow ? compare(*place, *placeNow) : 0;
    if (told > 0 && place->DistanceTo(*placeNow) <= near)
      inMiddle = inMiddle > 0 || isDrawnSo(each, *other) ? 1 : -1;
    else
      turned += told;
  }
  // Nothing else tells it of a plain board, but in the mirror image that lies on the other side of its origin.
  if (turned == 0 && inMiddle == 0 && key == former_.front().key) return std::max(compare({}, {}), 0);
  // What lies in the middle of a part stays there in its mirror image, too: others tell more.
  return turned == 0 ? inMiddle : turned;
}

Redrawing Edit::FindRedrawing(int key) {
  const Step *const before = Find(former_, key), *const now = Find(present_, key);
  const std::optional<DrawnPad> pad = FindPad(before), drawn = FindPad(now);
  if (!pad || !drawn) return {};
  const QORMathPlane plane = *ReadPlane(before->values[0]), planeNow = *ReadPlane(now->values[0]);
  if (const QORMath3x3Matrix& ofPart = GetTurnOfPart(); !ofPart.IsIdentity()) {
    const QORMathVector up = ofPart * pad->up;
    const QORMath3x3Matrix lean = ofPart.GetDeterminant() < 0 ? FindLean(up, drawn->up) : QORMath3x3Matrix();
    if ((lean * up).IsParallel(drawn->up)) {
      const QORMathPlane turned = QORMathTransformation(ofPart, {}) * plane;
      const QORMathVector origin = turned.GetOrigin() - QORMathPoint();  // it leans about that
      return {Lying::WithPart, Carry(QORMathTransformation(lean, origin - lean * origin) * turned, planeNow)};
    }
  }
  if (!pad->up.IsParallel(drawn->up)) return {};
  const int turned = CountTurned(key, *pad, *drawn);
  if (turned > 0) return {Lying::Turned, {}};
  // Where no other one tells, only another plane does, or that it covers exactly what it did on the body of the part:
  // that itself may be the mirror image.
  const bool hasStayed = before != &former_.front() && HaveSameCorners(*pad, *drawn);
  if (turned == 0 && before->values[0] == now->values[0] && !hasStayed) return {};
  return {Lying::AsItDid, Carry(plane, planeNow)};
}

}  // namespace part
