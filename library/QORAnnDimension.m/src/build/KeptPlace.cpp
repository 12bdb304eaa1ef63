#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"

#include <algorithm>
#include <cmath>

#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// Across a line, from where the distance of that counts.
QORMathDirection2D FindUp(const QORMathVector2D& along, const QORAnnConfiguration& configuration) {
  return QORAnnMathServices::AnnOrientNormal(Turned(along), configuration);
}

// What lies along an axis of the view has its line above or below, whatever becomes of the part.
bool IsSlanting(const QORMathVector2D& along) {
  return std::min(std::abs(along.x), std::abs(along.y)) > LengthTolerance;
}

// Where that is once the part was mirrored or turned. None: it lies as it did.
std::optional<QORMathVector2D> CarryUpwards(const DimensionParts& parts) {
  const MeasuredLine before = ReadLine(parts, UpwardsProperty);
  const FacesBeside beside(parts, 1);
  const std::optional<QORMathVector> now = beside.CarryWithPart(before);
  const bool hasTurned = now && (*now - before.along).Norm() > GetDrwTolerance(DrwAngular);
  return hasTurned ? std::optional(Show(*now, beside.view)) : std::nullopt;
}

}  // namespace

void StorePosition(const DimensionParts& parts, const QORMathPoint2D& position) {
  WritePlace(parts.properties, PositionProperty, position);
}

bool IsPlacedByElement(int mode) { return mode == DimPosFirst || mode == DimPosSecond; }

bool CountsDownwards(const QORMathVector2D& along, const QORAnnConfiguration& configuration) {
  return FindUp(along, configuration) * Turned(along) < 0;
}

bool HasChangedSides(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description) {
  if (IsCurvedLength(parts.type)) return false;  // which counts from its curve, and turns with it
  const QORMathVector2D before = old.points[1] - old.points[0];
  QORMathVector2D now = description.Pt2LDC() - description.Pt1LDC();
  if (std::min(before.Norm(), now.Norm()) <= LengthTolerance) return false;
  const QORAnnConfiguration configuration = description.GetConfiguration();
  if (const auto upwards = IsSlanting(before) ? CarryUpwards(parts) : std::nullopt)
    return *upwards * FindUp(now, configuration) < 0;
  if (before * now < -LengthTolerance) now = -now;  // the elements have passed each other
  return CountsDownwards(before, configuration) != CountsDownwards(now, configuration);
}

void StoreUpwards(const DimensionParts& parts, QORAnnDescription& description) {
  const QORMathVector2D along = description.Pt2LDC() - description.Pt1LDC();
  if (!IsSlanting(along)) return;
  const FacesBeside beside(parts, 1);
  StoreLine(parts, UpwardsProperty, beside.Remember(Lift(FindUp(along, description.GetConfiguration()), beside.view)));
}

bool IsReadOtherWay(QORMathVector2D before, QORMathVector2D now) {
  return QORAnnMathServices::AnnOrientVector(before) != QORAnnMathServices::AnnOrientVector(now);
}

// A line that has turned past the vertical: its value and its arrow stay by the end that is where theirs was.
static bool IsReadFromOtherEnd(const QORMathVector2D& before, const QORMathVector2D& now) {
  const double lengths = before.Norm() * now.Norm(), shared = before * now;
  if (std::min(before.Norm(), now.Norm()) <= LengthTolerance) return false;
  // After a quarter turn, neither end is nearer to where the value was: it stays at its own.
  const bool isQuarterTurn = std::abs(shared) < GetDrwTolerance(DrwNumeric) * lengths;
  return IsReadOtherWay(before, now) == (isQuarterTurn || shared > 0);
}

bool HasArrowElsewhere(const DimensionParts& parts, const QORMathVector2D& before, const QORMathVector2D& now) {
  const bool isInRow = static_cast<bool>(QORDrwDimServices::DimensionInASystem(parts.dimension));
  const bool staysByItsEnd = IsOnCircle(parts.type) || IsChamferInOnePart(parts.dimension) || isInRow;
  return staysByItsEnd ? IsReadOtherWay(before, now) : IsReadFromOtherEnd(before, now);
}

void ScaleOffset(const DimensionParts& parts, double factor) {
  double along = 0, across = 0;
  parts.value->GetOffset(along, across);
  if (along != 0 && std::abs(factor - 1) > GetDrwTolerance(DrwNumeric)) parts.value->SetOffset(factor * along, across);
}

void MirrorOffset(const DimensionParts& parts) { ScaleOffset(parts, -1); }

// ---- As what it measures grows, shrinks or breaks up

QORAnnArcPlace ReadArcPlace(const DimensionParts& parts, double radius) {
  const std::vector<double> stored = ReadNumbers(parts.properties, ArcPlaceProperty);
  if (stored.size() != 4 || !std::ranges::all_of(stored, [](double each) { return std::isfinite(each); })) return {};
  const bool isPlace = stored[1] >= 1 && stored[1] <= 4 && std::abs(stored[3] - radius) < LengthTolerance;
  return isPlace ? QORAnnArcPlace{stored[0], static_cast<int>(stored[1]), stored[2]} : QORAnnArcPlace();
}

void StoreArcPlace(const DimensionParts& parts, const QORAnnArcPlace& place, double radius) {
  const std::vector<double> numbers = {place.radius, static_cast<double>(place.end), place.distance, radius};
  WriteNumbers(parts.properties, ArcPlaceProperty, place.end ? numbers : std::vector<double>());
}

void KeepValueBesideLine(const DimensionParts& parts, double lineLength) {
  if (parts.type == DrwDimAngle) return;
  double scale = 1, radians = 0, before = 0, along = 0, across = 0;
  QORDftAnnotationToolBox::GetViewScaleForAnnotVisu(parts.dimension, &scale, &radians);
  const double now = scale * lineLength / 2;
  const bool isKnown = ReadProperty(parts.properties, HalfLineProperty, before);
  // Nothing has a share of a line without length.
  if (now < LengthTolerance || (isKnown && std::abs(now - before) < LengthTolerance)) return;
  WriteProperty(parts.properties, HalfLineProperty, now);
  parts.value->GetOffset(along, across);
  const bool isOnLine = parts.line->GetRepresentation() == DimLineRegular &&
                        !QORDrwForshortenServices::GetForshortenedDimLine(parts.dimension);
  if (!isKnown || before < LengthTolerance || along == 0 || !isOnLine) return;
  const double within = std::clamp(along, -before, before);
  parts.value->SetOffset(now / before * within + (along - within), across);
}
