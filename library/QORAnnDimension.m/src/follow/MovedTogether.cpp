#include "library/QORAnnDimension.m/PublicInterfaces/MovedTogether.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"
#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionFeat.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"

namespace {

// One after the other, as coefficients. An element that hasn't moved may be lacking.
constexpr std::size_t coefficients = 6;

QORMathTransformation2D GetMotion(const std::vector<double>& motions, int element) {
  const std::size_t first = (element - 1) * coefficients;
  if (motions.size() < first + coefficients) return {};
  const double* c = &motions[first];
  return {{{c[0], c[1]}, {c[2], c[3]}}, {c[4], c[5]}};
}

bool IsSameMotion(const QORMathTransformation2D& first, const QORMathTransformation2D& second) {
  double a[coefficients], b[coefficients];
  first.GetCoef(a);
  second.GetCoef(b);
  return std::ranges::equal(a, b, [](double x, double y) { return std::abs(x - y) < GetDrwTolerance(DrwNumeric); });
}

// A point may have rested where the motion leaves it in its place: in the middle of a turn, or on the axis of a mirror.
bool HasMade(const QORMathTransformation2D& motion, const QORMathTransformation2D& own,
             const QORBaseUnknown_var& element) {
  if (IsSameMotion(motion, own)) return true;
  QORMathPoint2D place;
  const IDMPoint2D_var point = element;
  return point && own.GetMatrix().GetDeterminant() != 0 && SUCCEEDED(point->GetPointData(&place.x)) &&
         (motion * (own.Inverse() * place)).DistanceTo(place) < GetDrwTolerance(DrwLength);
}

// Circles stay circles.
bool KeepsShapes(const QORMathTransformation2D& motion) {
  const QORMathVector2D right = motion * QORMathVector2D(1, 0), up = motion * QORMathVector2D(0, 1);
  const double tolerance = GetDrwTolerance(DrwNumeric) * right.Norm();
  return right.Norm() > 0 && std::abs(right.Norm() - up.Norm()) < tolerance &&
         std::abs(right * up) < tolerance * right.Norm();
}

// Takes the place to where the motion does, and lets nothing grow.
QORMathTransformation2D LeaveSize(const QORMathTransformation2D& motion, const QORMathPoint2D& place) {
  const QORMathVector2D right = motion * QORMathVector2D(1, 0), up = motion * QORMathVector2D(0, 1);
  const QORMathTransformation2D turn({right / right.Norm(), up / right.Norm()}, {});
  return {turn.GetMatrix(), motion * place - turn * place};
}

// Its line stands as far away on paper as before what it measures has grown. Within that, it keeps its share, and so do
// the places where it is cut.
void LeaveDistance(const QORIDrwDimDimension_var& dimension, double growth, const QORMathTransformation2D& rest) {
  TransformCuts(dimension, rest);
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  double shift = 0;
  int domain;
  line->GetPositioning(shift, domain);
  if (domain != DimPosDomain0) line->SetPositioningShift(shift / growth);
  if (dimension->GetDimensionType() == DrwDimAngle) {
    QORMathPoint2D start, end, vertex;
    line->GetDimLinePoints(&start.x, &end.x, &vertex.x);
    for (QORMathPoint2D* const point : {&start, &end}) *point = vertex + 1 / growth * (*point - vertex);
    line->SetDimLinePoints(&start.x, &end.x, nullptr);
  }
  const QORISpecObject_var feature = dimension;
  feature->SetUpToDate(0);
  feature->Update(nullptr);
}

// Marks round a centre were drawn anew one after the other, and have passed or crossed each other on their way. What
// their angle was there doesn't matter: it becomes the rest of the circle only where it has grown or shrunk to that. A
// mark that turns alone is dragged there.
void KeepAngleOfMarks(const QORIDrwDimDimension_var& dimension) {
  const std::vector<double> motions = ReadNumbers(dimension, MotionsProperty);
  for (const int element : {1, 2})
    if (IsSameMotion(GetMotion(motions, element), {})) return;
  const std::vector<double> start = ReadNumbers(dimension, StartAngleProperty);
  const QORICst_var constraint = dimension->GetDimCst();
  QORMathPoint2D place;
  int gap = 0, sector = DrwDimNoSector, drawnSector = DrwDimNoSector;
  if (start.size() != 2 || !ReadPlace(dimension, StartProperty, place) || !constraint ||
      constraint->GetMode() == QORCstVal_Mode_Constrained || !ReadProperty(dimension, GapProperty, gap) ||
      start[1] * gap <= 0 || gap == start[1] || std::abs(dimension->GetValue()->GetValue() - start[0]) < QORPI / 2)
    return;
  dimension->GetAngleSector(sector);
  QORDrwDimAngleSector rest;
  if (!ReadProperty(dimension, SectorProperty, drawnSector) || drawnSector != sector ||  // somebody wants another one
      FAILED(QORDrwDimServices::GetComplementaryAngleSector(static_cast<QORDrwDimAngleSector>(sector), rest)))
    return;
  dimension->SetAngleSector(rest);
  QORISpecObject_var(dimension)->SetUpToDate(0);
}

}  // namespace

void QORDrwDimDimensionFeat::KeepMotion(int element, const std::optional<QORMathTransformation2D>& motion) {
  const QORMathTransformation2D none({{0, 0}, {0, 0}}, {});  // nothing comes back from there
  std::vector<double> motions = ReadNumbers(GetImpl(), MotionsProperty);
  const QORMathTransformation2D before = GetMotion(motions, element);
  while (motions.size() < element * coefficients) motions.insert(motions.end(), {1, 0, 0, 1, 0, 0});
  // What its foreshortened line begins at takes that point along by itself, sooner or later.
  QORBaseUnknown_var beginsAt;
  QORDrwForshortenServices::GetBeginingPointReference(GetImpl(), beginsAt);
  ((beginsAt ? none : motion.value_or(none)) * before).GetCoef(&motions[(element - 1) * coefficients]);
  WriteNumbers(GetImpl(), MotionsProperty, motions);
}

std::optional<QORMathTransformation2D> QORDrwDimDimensionFeat::FindCommonMotion() {
  const std::vector<double> motions = ReadNumbers(GetImpl(), MotionsProperty);
  QORMathPoint2D start;
  if (motions.empty() || isMoving_ || !ReadPlace(GetImpl(), StartProperty, start)) return {};
  const QORICst_var constraint = QORIDrwDimDimension_var(GetImpl())->GetDimCst();
  if (!constraint) return {};
  std::vector<std::pair<QORMathTransformation2D, QORBaseUnknown_var>> moved;
  const QORListValQORBaseUnknown_var elements = constraint->GetElementList();
  for (int i = 1; i <= elements.Size(); ++i) moved.emplace_back(GetMotion(motions, i), elements[i]);
  QORListValQORBaseUnknown_var limits;
  QORIDrwDimDimensionMdl_var(GetImpl())->GetLimitingElements(limits);
  for (int i = 1; i <= limits.Size(); ++i)
    if (!elements.Locate(QORGetCurveOf(limits[i])))  // a point on what is measured goes along with that
      moved.emplace_back(GetMotion(motions, FirstLimit + i - 1), limits[i]);
  for (const auto& [motion, element] : moved)
    if (KeepsShapes(motion) &&
        std::ranges::all_of(moved, [&](const auto& other) { return HasMade(motion, other.first, other.second); }))
      return motion;
  return {};
}

void FollowTogether(const QORIDrwDimDimension_var& dimension) {
  auto* const first = QORExtensionOf<QORDrwDimDimensionFeat>(dimension);
  const std::optional<QORMathTransformation2D> motion = first ? first->FindCommonMotion() : std::nullopt;
  if (!motion) return KeepAngleOfMarks(dimension);
  const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(dimension);
  QORListValQORBaseUnknown_var members;
  if (system) system->GetDimensions(members);
  for (const QORBaseUnknown_var& each : members) {
    auto* const member = QORExtensionOf<QORDrwDimDimensionFeat>(each);
    const std::optional<QORMathTransformation2D> other = member ? member->FindCommonMotion() : std::nullopt;
    const bool isAlike = other && IsSameMotion(*other, *motion);
    if (!isAlike && QORDrwDimServices::IsDimAvailableForBuild(each) > DimElementsGone) return;
  }
  const QORIMove2D_var moved = system ? QORIMove2D_var(system) : QORIMove2D_var(dimension);
  const QORMathTransformation2D alike = LeaveSize(*motion, first->KeepStart());  // texts keep theirs
  // A row begins right at its first element, and would lie on that after a quarter turn.
  const QORMathVector2D back = system ? first->FindWayBack(alike) : QORMathVector2D();
  moved->BeforeMove();
  moved->Move(alike);
  if (back.Norm() >= GetDrwTolerance(DrwLength))
    for (const QORIDrwAnnotation_var member : members) member->Move(back.x, back.y);
  moved->AfterMove();
  const double growth = (*motion * QORMathVector2D(1, 0)).Norm();
  if (std::abs(growth - 1) < GetDrwTolerance(DrwNumeric)) return;
  const QORMathTransformation2D rest = *motion * alike.Inverse();
  if (!system) return LeaveDistance(dimension, growth, rest);
  for (const QORBaseUnknown_var& each : members) LeaveDistance(each, growth, rest);
  QORIDrwDimLineUp_var(system)->Reset();
}
