/*
 * Draws a dimension anew through its representation, starting from how it was last drawn. The
 * constructor carries the last drawing along with what has moved and prepares a blank description;
 * FindLimits must come before Draw if a partial dimension is to get its limiting points. Each Draw
 * starts from the blank and accepts the result only if it is finite, so several attempts can
 * follow each other.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/Redrawing.h"

#include <cmath>

#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

bool IsFinite(QORAnnDescription& description) {
  // Room for seven points of two coordinates. The value is tested too, since it can be undefined
  // while the points are fine.
  double points[14];
  description.GetPoints(points);
  for (const double coordinate : points)
    if (!std::isfinite(coordinate)) return false;
  return std::isfinite(description.GetValue());
}

HRESULT PrepareDrawing(const QORIDrwDimRepresentation_var& representation, const DimensionParts& parts,
                       const LastDrawing& from, QORAnnLimitingPoints* limits) {
  constexpr double defaultOffset = 5.0;  // of a line that nothing else places
  int measuring = DrwDimNoMeasure, lying = DrwDimNoRep;
  QORMathVector2D direction;
  const HRESULT directed = parts.model.GetMeasuringModesAndDirection(&measuring, &lying, &direction.x);
  // A failure is forgiven when a direction was filled in all the same.
  if (FAILED(directed) && direction == QORMathVector2D()) return directed;
  // The direction of the last drawing overrules the model, for measuring and for the lie of the
  // line alike.
  if (from.direction) {
    measuring = lying = from.direction->lineMode;
    direction = from.direction->vector;
  }
  const QORMathPoint2D directionPoint(direction.x, direction.y);
  representation->SetMeasuringParameter(parts.GetValue());
  if (parts.type == DrwDimAngle) representation->SetAngleCreationMode(from.sector);
  double slant = 0;
  if (const QORIDrwDimExtensionLineLinear_var linear = parts.extension; linear && SUCCEEDED(linear->GetSlant(&slant)))
    representation->SetAngle(slant);
  const HRESULT result =
      representation->SetCreationData(&from.position, measuring, lying, &directionPoint, limits, defaultOffset);
  const auto& [mode, domain, shift] = from.positioning;
  // The positioning is set after the creation data, and not at all if those were refused.
  return FAILED(result) ? result : representation->SetPositioning(mode, domain, shift);
}

Redrawing::Redrawing(const DimensionParts& parts, const QORIDrwDimRepresentation_var& representation,
                     QORDrwDimBuildOrigin origin, const QORMathPoint2D& position, const MovedSince& since,
                     QORAnnDescription& description)
    : parts(parts),
      representation(representation),
      origin(origin),
      isOfPart(parts.IsOfPart()),
      since(since),
      last(parts, position),
      drawn(description),
      blank_(description) {
  // Has to come first: the old points set next are read from the drawing it has carried along.
  CarryDrawing(parts, since, last);
  blank_.SetOldPoints(last.points.GetCoordinates());
  if (parts.type != DrwDimAngle) return;
  parts.model.ShareAngleSector();
  PlaceArc();
}

void Redrawing::PlaceArc() {
  const bool isTrue =
      parts.GetModes().representation == DrwDimTrueDimRep && parts.GetConfiguration().IsEffective(SinceTrueAngles);
  // A true angle arc is left to the representation; any other is placed by its radius.
  last.positioning.mode = isTrue ? DimPosNone : DimPosBoth;
  if (isTrue) return;
  // From the vertex to the start of the line: (0, 0) and (30, 40) give 50.
  const double radius = last.positioning.shift = last.points.points[2].DistanceTo(last.points.points[0]);
  // From behind, a line may start at its other end.
  if (!since.hasTurned && !QORDrwDimServices::DimensionInASystem(parts.dimension))
    blank_.arcPlace = ReadArcPlace(parts, radius);
}

// False means that the partial dimension has degenerated and shouldn't be drawn. True may also
// come without limits, when the dimension isn't partial.
bool Redrawing::FindLimits() {
  if (!QORAnnPartialDimManager::CanBePartial(parts.type)) return true;
  const QORIView_var& view = parts.GetView();
  QORAnnPartialDimManager partial(parts.dimension);
  QORAnnLimitingPoints* found = nullptr;
  if (partial.IsPartialDimValid(view))
    partial.GetLimitingPoints(view, &found);
  else if (partial.IsPartialDimDegenerated(view))
    return false;
  // Takes ownership of the points; null is a valid outcome and means no limits.
  limits_.reset(found);
  return true;
}

bool Redrawing::Draw(const LastDrawing& from, QORDrwDimBuildOrigin as) {
  // Wipes what an earlier attempt left. After a false result drawn may be half filled and mustn't
  // be used.
  drawn = blank_;
  LastDrawing there = from;
  // Radii are placed where the view shows them, everything else where it lies in the part.
  if (IsOnCircle(parts.type)) there.position = QORDrwBrokenViewServices::FindUnbroken(parts.dimension, from.position);
  return SUCCEEDED(PrepareDrawing(representation, parts, there, limits_.get())) &&
         SUCCEEDED(representation->ComputeDescription(drawn, as)) && IsFinite(drawn);
}

// Reads the representation, so the answer reflects the latest Draw rather than what last holds.
Positioning Redrawing::GetPositioning() const {
  Positioning found;
  representation->GetPositioning(found.mode, found.domain, found.shift);
  return found;
}

// That of a round size stays in the view, and so does all that measures no part.
void Redrawing::FollowSinceMoved() {
  const bool isBesidePart = isOfPart && !IsOnCircle(parts.type);
  if (!isBesidePart || !parts.properties->HasProperty(GetDimName(MovedProperty)) || !Draw(last, DrwOriginUpdate))
    return;
  const auto& [start, end, vertex, from, to, centre] = last.points.points;
  // The trial drawing shows where the element lies now, and the position moves by the same step:
  // if the start goes from (10, 0) to (15, 2), a position of (40, 30) becomes (45, 32). An angle
  // goes by its vertex. The trial still has the old position, so another Draw is needed
  // afterwards.
  last.position += parts.type == DrwDimAngle ? drawn.PtLDCC() - vertex : drawn.Pt1LDR() - from;
}
