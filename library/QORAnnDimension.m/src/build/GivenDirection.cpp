#include "library/QORAnnDimension.m/LocalInterfaces/GivenDirection.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <memory>

#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionLine.h"
#include "library/QORAnnDimension.m/PublicInterfaces/LineDirection.h"

// What has no direction of its own, as a line has, has its length along the first axis.
static bool IsLengthOfCurve(const DimensionParts& parts) {
  if (parts.type != DrwDimLength) return false;
  const std::optional<MeasuredShape> shape = MeasuredShape::Read(parts);
  return shape && shape->kind == MeasuredShape::OtherCurve;
}

std::optional<GivenDirection> ReadDirection(const DimensionParts& parts) {
  if (parts.type == DrwDimAngle) return {};
  const int measuring = parts.GetModes().measuring;
  if (measuring == DrwDimProjectedMeasure && IsLengthOfCurve(parts)) return GivenDirection{DrwDimXRep, {1, 0}};
  if (measuring == DrwDimXMeasure || measuring == DrwDimYMeasure)
    return GivenDirection{measuring, {double(measuring == DrwDimXMeasure), double(measuring == DrwDimYMeasure)}};
  int lineMode = DrwDimNoRep;
  double degrees = 0;
  QORBaseUnknown_var reference;
  if (measuring != DrwDimDirectionMeasure || GetLeaderInSystem(parts.dimension) ||
      FAILED(parts.line->GetLineOrientation(lineMode, reference, degrees)) || reference)
    return {};
  const double radians = degrees * QORDegreeToRadian;
  return GivenDirection{DrwDimDirectionRep, {std::cos(radians), std::sin(radians)}};
}

bool LeadsSquarelyToEdge(const DimensionParts& parts, const QORMathVector2D& along) {
  for (int i : {1, 2}) {
    MeasuredElement element(parts, i);
    element.Measure(parts);
    const std::unique_ptr<QORAnnLine2D> edge(element.flat.AsLine());
    if (edge && std::abs(edge->GetDirection() * along) < GetDrwTolerance(DrwAngular)) return true;
  }
  return false;
}

namespace {

bool IsSameDirection(const QORMathVector2D& first, const QORMathVector2D& second) {
  return (first - second).Norm() < GetDrwTolerance(DrwAngular);
}

// What is measured along an axis of the view, or a given direction, is measured along the same one of the part.
GivenDirection TurnDirection(const QORMathVector2D& along, const QORMathPlane& before, const QORMathPlane& now) {
  const QORMathVector2D turned = CarryVector(along, before, now);
  constexpr double radians = GetDrwTolerance(DrwAngular);
  const int mode = std::abs(turned.y) < radians   ? DrwDimXRep
                   : std::abs(turned.x) < radians ? DrwDimYRep
                                                  : DrwDimDirectionRep;
  return {mode, turned};
}

// Seen aslant, it stays along its axis of the view, unless that shows more of the other one of the part by now.
GivenDirection ExchangeAxes(const GivenDirection& along, const QORMathPlane& before, const QORMathPlane& now) {
  constexpr double mostly = 0.75;
  const QORMathVector2D other(along.vector.y, along.vector.x);
  if (along.lineMode == DrwDimDirectionRep || std::abs(CarryVector(along.vector, before, now) * other) < mostly)
    return along;
  return {along.lineMode == DrwDimXRep ? DrwDimYRep : DrwDimXRep, other};
}

// The axes of the view, as they lie for an end, and those of the part that it belongs to.
struct AxesAtEnd {
  AxesAtEnd(const DimensionParts& parts, int end, const QORMathPlane& seen) {
    seen.GetDirections(right, up);
    const QORICst_var constraint = parts.dimension->GetDimCst();
    QORBaseUnknown_var element = constraint ? constraint->GetElement(end + 1) : QORBaseUnknown_var();
    if (constraint && !element) element = constraint->GetElement(1);  // both ends lie on that
    const FacesBeside beside(element, parts.GetConfiguration());
    if (!beside.faces.empty()) part = beside.faces[0]->GetAxesOfPart();
  }
  QORMathDirection right, up;
  QORMath3x3Matrix part;
};

// The same, where the part has changed as well. A side of its outline tells its axes, and leans otherwise by now: what
// lies along an axis of the view still does.
GivenDirection TurnByQuarters(const QORMathVector2D& along, const QORMathPlane& before, const QORMathPlane& now) {
  const QORMathVector2D right = CarryVector({1, 0}, before, now), up = CarryVector({0, 1}, before, now);
  const QORMathVector2D axis = std::abs(right.x) > std::abs(right.y) ? QORMathVector2D(std::copysign(1, right.x), 0)
                                                                     : QORMathVector2D(0, std::copysign(1, right.y));
  const double hand = std::copysign(1, right.x * up.y - right.y * up.x);
  return TurnDirection(along.x * axis + hand * along.y * QORMathVector2D(-axis.y, axis.x), now, now);
}

// Once the view shows the part again from where the direction was chosen, that is how it is measured: whatever the view
// has shown in between, and wherever the part has gone meanwhile. None: it looks from elsewhere, or has only turned in
// its plane since it showed the part last.
std::optional<GivenDirection> ReturnToDirection(const DimensionParts& parts, const GivenDirection& present,
                                                const SeenPlanes& seen, bool wasSquare) {
  const std::optional<ChosenDirection> before = ChosenDirection::Read(parts);
  if (!before || !IsSameDirection(before->now, present.vector)) return {};
  std::optional<GivenDirection> found;
  for (int i : {0, 1}) {
    const AxesAtEnd axes(parts, i, seen.ends[i]);
    const QORMathPlane then({}, axes.part * before->right[i], axes.part * before->up[i]), now({}, axes.right, axes.up);
    if (!then.GetNormal().IsParallel(now.GetNormal()) || (wasSquare && !IsSamePlane(then, now))) return {};
    const bool isSamePart = (before->part[i] - axes.part.GetColumn(0)).Norm() < GetDrwTolerance(DrwAngular);
    const GivenDirection turned = (isSamePart ? TurnDirection : TurnByQuarters)(before->chosen, then, now);
    if (found && !IsSameDirection(found->vector, turned.vector)) return {};
    found = turned;
  }
  return found;
}

// Such as the height of a hinge above the foot of a leg that leans: it is no size of the leg. What leads straight from
// one end to the other is one, such as the wheelbase of a frame that stands level.
bool IsAskewInComponent(const DimensionParts& parts, const StoredPoints& drawn, const QORMathVector2D& along,
                        const SeenPlanes& seen) {
  const bool isStraight = std::abs(Cross(drawn.points[4] - drawn.points[3], along)) < GetDrwTolerance(DrwLength);
  if (isStraight || !AreOfOneComponent(parts, seen) || LeadsSquarelyToEdge(parts, along)) return false;
  const QORMathVector way = Lift(along, seen.ends[0]);
  const QORMath3x3Matrix component, part = AxesAtEnd(parts, 0, seen.ends[0]).part;
  return std::ranges::none_of(std::array{0, 1, 2}, [&](int i) {
    return way.IsParallel(component.GetColumn(i)) || way.IsParallel(part.GetColumn(i));
  });
}

// Such as the height from one wheel to the next. Components that are moved alike, as on a rocker that tilts, leave it
// to the view, unless it leads squarely to an edge: that takes it along.
bool IsBetweenComponents(const DimensionParts& parts, const GivenDirection& present, const QORMathPlane& before,
                         const SeenPlanes& seen) {
  return !AreOfOneComponent(parts, seen) && !LeadsSquarelyToEdge(parts, CarryVector(present.vector, before, seen.view));
}

// All members of a system lie like its first one.
bool StaysInView(const DimensionParts& parts, const GivenDirection& present, const QORMathPlane& before,
                 const SeenPlanes& seen) {
  const std::optional<ChosenDirection> chosen = ChosenDirection::Read(parts);
  if (chosen && chosen->isOfRow && IsSameDirection(chosen->now, present.vector)) return false;
  const QORIDrwDimDimension_var leader = GetLeaderInSystem(parts.dimension);
  if (!leader) return IsLeftToView(parts) || IsBetweenComponents(parts, present, before, seen);
  const DimensionParts first(*QORExtensionOf<QORDrwDimDimensionMdl>(leader->GetImpl()));
  return IsLeftToView(first) || IsBetweenComponents(first, present, before, SeenPlanes::Find(first));
}

void StoreChosen(const DimensionParts& parts, const QORMathVector2D& along, const SeenPlanes& seen, bool isAskew) {
  ChosenDirection chosen{along, {}, {}, along, {}};
  for (int i : {0, 1}) {
    const AxesAtEnd axes(parts, i, seen.ends[i]);
    const QORMath3x3Matrix intoPart = axes.part.Inverse();
    chosen.right[i] = intoPart * axes.right;
    chosen.up[i] = intoPart * axes.up;
    chosen.part[i] = axes.part.GetColumn(0);
  }
  chosen.isAskew = isAskew;
  chosen.Store(parts);
}

}  // namespace

std::optional<GivenDirection> FollowDirection(const DimensionParts& parts, const SeenPlanes& then,
                                              const SeenPlanes& seen) {
  const std::optional<GivenDirection> present = ReadDirection(parts);
  if (!present) return {};
  const QORMathPlane carried = seen.Carry(then, 0), &now = seen.view;
  const bool staysInView = !IsSamePlane(carried, then.view) && StaysInView(parts, *present, carried, seen);
  const bool isAskew = staysInView && IsLeftToView(parts);
  if (staysInView) ChosenDirection::Forget(parts);  // it lies otherwise in them from now on
  const QORMathPlane& before = staysInView ? then.view : carried;
  const bool isSquare = before.GetNormal().IsParallel(now.GetNormal());
  const GivenDirection turned =
      ReturnToDirection(parts, *present, seen, isSquare)
          .value_or(isSquare ? TurnDirection(present->vector, before, now) : ExchangeAxes(*present, before, now));
  if (isAskew) StoreChosen(parts, turned.vector, seen, isAskew);
  if (turned.lineMode == present->lineMode &&
      (turned.lineMode != DrwDimDirectionRep || IsSameDirection(turned.vector, present->vector)))
    return {};
  return turned;
}

void StoreDirection(const DimensionParts& parts, const StoredPoints& drawn, const SeenPlanes& seen) {
  const std::optional<GivenDirection> present = ReadDirection(parts);
  if (!present) return ChosenDirection::Forget(parts);
  const std::optional<ChosenDirection> before = ChosenDirection::Read(parts);
  if (before && IsSameDirection(before->now, present->vector)) return;
  StoreChosen(parts, present->vector, seen, IsAskewInComponent(parts, drawn, present->vector, seen));
}

bool IsLeftToView(const DimensionParts& parts) {
  const std::optional<ChosenDirection> chosen = ChosenDirection::Read(parts);
  const std::optional<GivenDirection> present = ReadDirection(parts);
  const bool isAsChosen = chosen && present && IsSameDirection(chosen->now, present->vector);
  return isAsChosen && chosen->isAskew;
}

void TurnLine(const DimensionParts& parts, const GivenDirection& direction) {
  const std::optional<GivenDirection> present = ReadDirection(parts);
  std::optional<ChosenDirection> chosen = ChosenDirection::Read(parts);
  const bool isKnown = chosen && present && IsSameDirection(chosen->now, present->vector);
  QORCast<QORDrwDimDimensionLine>(&*parts.line)->Turn(direction.lineMode, direction.vector);
  const std::optional<GivenDirection> turned = ReadDirection(parts);
  if (!isKnown || !turned) return;
  chosen->now = turned->vector;
  chosen->Store(parts);
}

QORMathVector2D CarryWithPart(const QORIDrwDimDimension_var& dimension, const QORMathVector2D& direction,
                              const QORMathPlane& now) {
  const std::optional<QORMathPlane> before = ReadPlane(dimension);
  const QORICst_var constraint = dimension->GetDimCst();
  const QORBaseUnknown_var element = constraint ? constraint->GetElement(1) : QORBaseUnknown_var();
  const bool isDrawn = element && !FollowsPart(element);
  return !before || isDrawn || IsSamePlane(*before, now) ? direction : CarryVector(direction, *before, now);
}

HRESULT MeasureAlongRow(const QORIDrwDimDimension_var& dimension, double degrees) {
  QORDrwDimDimensionMdl& model = *QORExtensionOf<QORDrwDimDimensionMdl>(dimension->GetImpl());
  const HRESULT result = model.SetModesAndOrientation(DrwDimDirectionMeasure, DrwDimDirectionRep, nullptr, degrees);
  if (FAILED(result)) return result;
  const DimensionParts parts(model);
  StoreDirection(parts, parts.GetPoints(), SeenPlanes::Find(parts));
  if (std::optional<ChosenDirection> direction = ChosenDirection::Read(parts)) {
    direction->isOfRow = true;
    direction->Store(parts);
  }
  return result;
}

bool HasLostRow(const QORIDrwDimDimension_var& first) {
  const QORIDrwDimDimensionMdl_var leader = first;
  return leader && leader->IsImpossibleUpdateColor(nullptr) &&
         DimensionModes(leader).measuring == DrwDimProjectedMeasure;
}

std::optional<QORMathVector2D> FollowRow(const QORIDrwDimDimension_var& member) {
  const DimensionParts parts(*QORExtensionOf<QORDrwDimDimensionMdl>(member->GetImpl()));
  const std::optional<SeenPlanes> then = SeenPlanes::Read(parts);
  const StoredPoints last = parts.GetPoints();
  const QORMathVector2D line = last.points[1] - last.points[0];
  if (!then || line.Norm() < GetDrwTolerance(DrwLength)) return {};
  const SeenPlanes now = SeenPlanes::Find(parts);
  const QORMathPlane before[] = {now.Carry(*then, 0), now.Carry(*then, 1)};
  if (!before[0].GetNormal().IsParallel(now.view.GetNormal())) return {};
  const QORMathVector2D turned = CarryVector(Unit(line), before[0], now.view);
  if (!IsSameDirection(turned, CarryVector(Unit(line), before[1], now.view))) return {};
  return turned;
}
