#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "host/drawing/generated.h"
#include "host/drawing/representation.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

constexpr const char* OrderProperty = "OutputDimOrder";  // of what it measures, in the direction that it is read in
enum { FirstComesFirst = 1, SecondComesFirst = 2, OneInTheOther = 3, OrderMask = 3 };
enum { LeftOfLine = 4, RightOfLine = 8, SideMask = 12 };  // where the middle of a curve lies

constexpr const char* PlaneProperty = "OutputDimPlane";  // of the view, when the dimension was computed last

// Whether upwards is to the right of the direction.
bool CountsDownwards(const QORMathVector2D& along, const QORAnnConfiguration& configuration) {
  const QORMathVector2D normal(-along.y, along.x);
  return QORAnnMathServices::AnnOrientNormal(normal, configuration) * normal < 0;
}

// None: it ends on no side of a curve.
std::optional<int> FindOrder(const DimensionParts& parts, QORAnnDescription& description) {
  if (parts.type != DrwDimDistance) return {};
  const QORICst_var constraint = parts.dimension->GetDimCst();
  QORBaseUnknown_var elements[2];
  QORAnnAssociativity records[2];
  bool isOnCurve[2];
  for (int i : {0, 1}) {
    if (constraint) elements[i] = constraint->GetElement(i + 1);
    const QORIDrwConnector_var connector = elements[i];
    const bool isStored = connector && connector->GetStoredAssociativity(records[i]) == S_OK;
    isOnCurve[i] = isStored && (records[i].Side == siLeft || records[i].Side == siRight);
  }
  if (!isOnCurve[0] && !isOnCurve[1]) return {};

  QORMathVector2D along = description.Pt2LDC() - description.Pt1LDC(), line;
  const QORMathVector2D across(-along.y, along.x);
  const QORMathPoint2D feet[] = {description.Pt1LDR(), description.Pt2LDR()};
  QORMathPoint2D middles[] = {feet[0], feet[1]};
  for (int i : {0, 1}) {
    if (!elements[i]) continue;
    QORAnn2DGeometry flat;
    QORAnn3DGeometry inSpace;
    QORDrwDimServices::Get2DElem(elements[i], parts.GetConfiguration(), flat, inSpace);
    records[i].Side = siCenter;
    if (isOnCurve[i])
      flat.GetAnchorPoint(parts.type, records[i], &across.x, &middles[i].x);
    else if (const auto straight = dynamic_cast<const QORAnnLine2D*>(flat.GetObject()))
      line = straight->GetDirection();
  }
  QORMathVector2D between = middles[1] - middles[0];
  QORAnnMathServices::AnnOrientVector(along);
  // Measured in any other direction than square to the line, the distance starts at a fixed point of it.
  if (std::abs(line * along) > LengthTolerance) line = {};
  // A line through the middle has it on neither side: each will do, with the order that goes with it.
  if (line.Norm() > 0 && std::abs(Cross(line, between)) < LengthTolerance) between = along;
  const int order = between * along > 0 ? FirstComesFirst : SecondComesFirst;
  if (isOnCurve[0] && isOnCurve[1]) {
    const double radii[] = {feet[0].DistanceTo(middles[0]), feet[1].DistanceTo(middles[1])};
    if (between.Norm() < std::abs(radii[0] - radii[1])) return OneInTheOther;
    return order | LeftOfLine;  // over both stays over both, also when one passes the other
  }
  const double side = Cross(line, isOnCurve[0] ? -between : between);
  return order | (side > 0 ? LeftOfLine : side < 0 ? RightOfLine : 0);
}

// Square to both arms as they lie in the part. Faces count only when they are seen edge-on, so that for them it is the
// normal of the view. None: the angle isn't one of the part alone.
std::optional<QORMathVector> FindNormalOfAngle(const DimensionParts& parts, const QORMathVector& viewNormal) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  if (!constraint) return {};
  std::optional<QORMathVector> arms[2];
  for (int i : {0, 1}) {
    const QORBaseUnknown_var element = constraint->GetElement(i + 1);
    if (i == 1 && !element) return viewNormal;  // both sides of a cone
    if (QORDrwDimServices::IsParentAvailable(element) != DimParentInPart) return {};
    QORAnn2DGeometry flat;
    QORAnn3DGeometry inSpace;
    QORDrwDimServices::Get2DElem(element, parts.GetConfiguration(), flat, inSpace);
    if (const std::unique_ptr<QORAnnLine> line(inSpace.AsLine()); line && !line->IsPoint())
      arms[i] = line->GetDirection();
  }
  return arms[0] && arms[1] ? Cross(*arms[0], *arms[1]) : viewNormal;
}

// From behind, the same arms enclose the rest of the circle, and the value stands on the other side of the middle.
void TurnSector(const DimensionParts& parts, const QORMathPlane& before, const QORMathPlane& now) {
  const std::optional<QORMathVector> normal = FindNormalOfAngle(parts, now.GetNormal());
  if (!normal || (*normal * before.GetNormal()) * (*normal * now.GetNormal()) >= 0) return;
  int sector = DrwDimNoSector;
  parts.dimension->GetAngleSector(sector);
  QORDrwDimAngleSector turned;
  if (FAILED(QORDrwDimServices::GetComplementaryAngleSector(static_cast<QORDrwDimAngleSector>(sector), turned))) return;
  parts.dimension->SetAngleSector(turned);
  MirrorOffset(parts);
}

// From behind, the left side of a shaft shows on the right.
void MirrorOutlines(const QORICst_var& constraint) {
  ExchangeSides(constraint, &QORAnnAssociativity::Contour, ctLeft, ctRight);
  ExchangeSides(constraint, &QORAnnAssociativity::SubElement, QORAnnWTorus::LeftSection, QORAnnWTorus::RightSection);
}

// An extension line that was cut short starts somewhere across from its end of the element.
QORMathPoint2D FindEndAt(const QORMathPoint2D& foot, const QORMathDirection2D& along, const QORAnn2DGeometry& flat) {
  if (flat.GetGeometryType() != d2Line) return foot;
  const QORMathPoint2D ends[] = {flat.GetStartPoint(), flat.GetEndPoint()};
  const auto isBeside = [&](const QORMathPoint2D& end) { return std::abs((end - foot) * along) < LengthTolerance; };
  if (isBeside(ends[0]) == isBeside(ends[1])) return foot;
  return isBeside(ends[0]) ? ends[0] : ends[1];
}

// An element may have its left on the right now, or its end where it started: a distance stays at the same places of
// it.
void KeepFeet(const DimensionParts& parts, const StoredPoints& old) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  const QORMathVector2D along = old.points[1] - old.points[0], across = QORMathDirection2D(-along.y, along.x);
  QORAnnAssociativity places[2];
  QORAnnServices::GetCstAssocDataForDistanceDim(constraint, places[0], places[1]);
  for (int i : {0, 1}) {
    const QORIDrwConnector_var connector = constraint ? constraint->GetElement(i + 1) : QORBaseUnknown_var();
    QORAnnAssociativity record;
    if (!connector || places[i].CurvePoint == apCenter || connector->GetStoredAssociativity(record) != S_OK) continue;
    QORMathPoint2D foot = old.points[3 + i], unbroken, found;
    if (SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(parts.GetView(), foot, unbroken)))
      foot = unbroken;
    QORAnn2DGeometry flat;
    QORAnn3DGeometry inSpace;
    QORDrwDimServices::Get2DElem(connector, parts.GetConfiguration(), flat, inSpace);
    foot = FindEndAt(foot, along, flat);
    if (!flat.GetAnchorPoint(parts.type, &foot.x, &across.x, &found.x, record)) continue;
    connector->SetStoredAssociativity(record);
    places[i] = record;
  }
  QORAnnServices::AdjustCstForDistanceDim(places[0], places[1], constraint);
}

// What is measured along an axis of the view, or a given direction, is measured along the same one of the part.
void TurnDirection(const DimensionParts& parts, const QORMathPlane& before, const QORMathPlane& now) {
  int measuring = DrwDimNoMeasure, lying = DrwDimNoRep, lineMode = DrwDimNoRep;
  double degrees = 0;
  QORBaseUnknown_var reference;
  if (FAILED(parts.model.GetMeasuringRepresentationModes(&measuring, &lying))) return;
  QORMathVector2D along(measuring == DrwDimXMeasure, measuring == DrwDimYMeasure);
  if (measuring == DrwDimDirectionMeasure && !GetLeaderInSystem(parts.dimension) &&
      SUCCEEDED(parts.line->GetLineOrientation(lineMode, reference, degrees)) && !reference)
    along = {std::cos(degrees * QORDegreeToRadian), std::sin(degrees * QORDegreeToRadian)};
  if (along.Norm() < LengthTolerance) return;

  const QORMathVector2D turned = CarryVector(along, before, now);
  constexpr double radians = GetDrwTolerance(DrwAngular);
  const int mode = std::abs(turned.y) < radians   ? DrwDimXRep
                   : std::abs(turned.x) < radians ? DrwDimYRep
                                                  : DrwDimDirectionRep;
  if (mode != measuring || mode == DrwDimDirectionRep) parts.line->SetLineMode(mode, &turned.x);
}

}  // namespace

void StorePosition(const DimensionParts& parts, const QORMathPoint2D& position) {
  _SEQUENCE_CORBAAny stored;
  stored.length(2);
  stored[0].Set(position.x);
  stored[1].Set(position.y);
  WriteProperty(parts.properties, "OutputDimPos", stored);
}

bool IsPlacedByElement(int mode) { return mode == DimPosFirst || mode == DimPosSecond; }

bool HasChangedSides(const StoredPoints& old, QORAnnDescription& description) {
  const QORMathVector2D before = old.points[1] - old.points[0];
  QORMathVector2D now = description.Pt2LDC() - description.Pt1LDC();
  if (before * now < -LengthTolerance) now = -now;  // the elements have passed each other
  const QORAnnConfiguration configuration = description.GetConfiguration();
  return std::min(before.Norm(), now.Norm()) > LengthTolerance &&
         CountsDownwards(before, configuration) != CountsDownwards(now, configuration);
}

bool IsReadFromOtherEnd(QORMathVector2D before, QORMathVector2D now) {
  QORAnnMathServices::AnnOrientVector(before);
  QORAnnMathServices::AnnOrientVector(now);
  return std::min(before.Norm(), now.Norm()) > LengthTolerance && before * now < 0;
}

void ExchangeSides(const QORICst_var& constraint, int QORAnnAssociativity::*member, int left, int right) {
  for (int i : {1, 2, 3}) {
    const QORIDrwConnector_var connector = constraint ? constraint->GetElement(i) : QORBaseUnknown_var();
    QORAnnAssociativity record;
    if (!connector || connector->GetStoredAssociativity(record) != S_OK) continue;
    int& side = record.*member;
    if (side != left && side != right) continue;
    side = side == left ? right : left;
    connector->SetStoredAssociativity(record);
  }
}

void StoreOrder(const DimensionParts& parts, QORAnnDescription& description) {
  if (const std::optional<int> order = FindOrder(parts, description))
    WriteProperty(parts.properties, OrderProperty, *order);
}

bool HasExchangedSides(const DimensionParts& parts, const StoredPoints& old, QORAnnDescription& description) {
  const std::optional<int> order = FindOrder(parts, description);
  if (!order) return false;
  int before = 0;
  const bool isKnown = ReadProperty(parts.properties, OrderProperty, before);
  if (before != *order) WriteProperty(parts.properties, OrderProperty, *order);
  const QORMathVector2D was = old.points[1] - old.points[0], is = description.Pt2LDC() - description.Pt1LDC();
  if (!isKnown || before == OneInTheOther || order == OneInTheOther) return IsReadFromOtherEnd(was, is);
  const bool hasOtherOrder = (before & OrderMask) != (*order & OrderMask);
  const bool isBesideLine = before & SideMask && *order & SideMask;
  if (!isBesideLine) return hasOtherOrder && !was.IsParallel(is);
  // The order also changes when the line passes the middle of the curve, which is then on its other side.
  const bool hasPassedMiddle = (before & SideMask) != (*order & SideMask);
  return hasOtherOrder != hasPassedMiddle;
}

void StorePlane(const DimensionParts& parts, const QORMathPlane& plane) {
  const QORMathPlane::Coordinates values = plane.GetCoordinates();
  _SEQUENCE_CORBAAny stored;
  stored.length(std::size(values));
  for (unsigned i = 0; i < std::size(values); ++i) stored[i].Set(values[i]);
  WriteProperty(parts.properties, PlaneProperty, stored);
}

// ---- As what it measures grows, shrinks or breaks up

namespace {

constexpr const char* OutsideProperty = "OutputDimOutside";

// Across a dimension line, upwards.
struct Heights {
  explicit Heights(const QORMathVector2D& along) {
    QORMathVector2D reading = along;
    QORAnnMathServices::AnnOrientVector(reading);
    across = QORMathDirection2D(-reading.y, reading.x);
  }
  double Of(const QORMathPoint2D& point) const { return (point - QORMathPoint2D()) * across; }
  QORMathDirection2D across;
};

struct PlaceOutside {
  double distance = 0;  // from the end of what is shown; below 0 on the lower side
  double height = 0;
  bool operator==(const PlaceOutside&) const = default;
};

std::optional<PlaceOutside> ReadPlaceOutside(const DimensionParts& parts) {
  PlaceOutside place;
  _SEQUENCE_CORBAAny stored;
  if (!ReadProperty(parts.properties, OutsideProperty, stored) || stored.length() != 2) return {};
  stored[0].Get(place.distance);
  stored[1].Get(place.height);
  return std::isfinite(place.distance) && std::isfinite(place.height) ? std::optional(place) : std::nullopt;
}

// From where to where the part reaches. None: the view shows none, or not all of it at its place.
std::optional<std::pair<double, double>> FindReach(const DimensionParts& parts, const Heights& heights) {
  const QORIView_var& view = parts.GetView();
  const QORIDftGenData_var data = view ? view->GetGenerationData() : nullptr;
  const QORIDrwResult_var result = view;
  if (!data || data->GetBreak() || !result) return {};
  const QORIHlrView_var lines = result->GetHlrView();
  const std::unique_ptr<QOR2DBoundingBox> box(lines ? lines->GetBox() : nullptr);
  if (!box) return {};
  const double corners[] = {heights.Of({box->xmin, box->ymin}), heights.Of({box->xmin, box->ymax}),
                            heights.Of({box->xmax, box->ymin}), heights.Of({box->xmax, box->ymax})};
  const auto [low, high] = std::ranges::minmax(corners);
  return std::pair(low, high);
}

}  // namespace

std::optional<QORMathPoint2D> FindPlaceOutside(const DimensionParts& parts, const StoredPoints& old,
                                               QORAnnDescription& description) {
  const QORMathVector2D before = old.points[1] - old.points[0], now = description.Pt2LDC() - description.Pt1LDC();
  if (std::min(before.Norm(), now.Norm()) < LengthTolerance || !before.IsParallel(now)) return {};
  const Heights heights(now);
  const double oldHeight = heights.Of(old.points[0]), height = heights.Of(description.Pt1LDC());
  if (std::abs(height - oldHeight) < LengthTolerance || QORDrwDimServices::DimensionInASystem(parts.dimension))
    return {};
  const std::optional<PlaceOutside> place = ReadPlaceOutside(parts);
  if (!place || std::abs(place->height - oldHeight) > LengthTolerance) return {};
  const auto reach = FindReach(parts, heights);
  if (!reach) return {};
  const double wanted = place->distance + (place->distance < 0 ? reach->first : reach->second);
  return description.Pt1LDC() + (wanted - height) * heights.across;
}

void StorePlaceOutside(const DimensionParts& parts, QORAnnDescription& description) {
  const QORMathVector2D along = description.Pt2LDC() - description.Pt1LDC();
  if (along.Norm() < LengthTolerance) return;
  const Heights heights(along);
  const auto reach = FindReach(parts, heights);
  const std::optional<PlaceOutside> before = ReadPlaceOutside(parts);
  const double height = heights.Of(description.Pt1LDC());
  const double distance = reach ? std::min(height - reach->first, 0.0) + std::max(height - reach->second, 0.0) : 0;
  if (distance == 0) {
    if (before) parts.properties->RemoveProperty(OutsideProperty);
    return;
  }
  if (before == PlaceOutside{distance, height}) return;
  _SEQUENCE_CORBAAny stored;
  stored.length(2);
  stored[0].Set(distance);
  stored[1].Set(height);
  WriteProperty(parts.properties, OutsideProperty, stored);
}

std::optional<QORMathPlane> ReadPlane(const QORIProperty_var& properties) {
  QORMathPlane::Coordinates values;
  _SEQUENCE_CORBAAny stored;
  if (!ReadProperty(properties, PlaneProperty, stored) || stored.length() != std::size(values)) return {};
  for (unsigned i = 0; i < std::size(values); ++i) stored[i].Get(values[i]);
  return QORMathPlane(values);
}

bool IsSamePlane(const QORMathPlane& first, const QORMathPlane& second) {
  for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {0, 1}})
    if (first.EvalPoint(x, y).DistanceTo(second.EvalPoint(x, y)) >= LengthTolerance) return false;
  return true;
}

void MirrorOffset(const DimensionParts& parts) {
  double along = 0, across = 0;
  parts.value->GetOffset(along, across);
  if (along != 0) parts.value->SetOffset(-along, across);
}

void FollowView(const DimensionParts& parts, const QORMathPlane& before, const QORMathPlane& now, StoredPoints& old,
                QORMathPoint2D& position, Positioning& wanted) {
  if (parts.type == DrwDimAngle) TurnSector(parts, before, now);
  if (!before.GetNormal().IsParallel(now.GetNormal())) return;
  const bool isMirrored = before.GetNormal() * now.GetNormal() < 0;
  if (isMirrored) MirrorOutlines(parts.dimension->GetDimCst());
  const auto carry = [&](QORMathPoint2D& point) { now.Project(before.EvalPoint(point.x, point.y), point.x, point.y); };
  const QORMathVector2D oldAlong = old.points[1] - old.points[0];
  for (QORMathPoint2D& point : old.points) carry(point);
  carry(position);
  StorePosition(parts, position);
  if (parts.type == DrwDimAngle) return;
  TurnDirection(parts, before, now);

  const QORMathVector2D along = old.points[1] - old.points[0];
  if (along.Norm() < LengthTolerance) return;
  if (parts.type == DrwDimDistance) KeepFeet(parts, old);
  const QORAnnConfiguration configuration = parts.GetConfiguration();
  if ((CountsDownwards(oldAlong, configuration) != CountsDownwards(along, configuration)) != isMirrored)
    wanted.shift = -wanted.shift;

  // The place of its value counts from the direction that the line is read in.
  QORMathVector2D oldReading = oldAlong, reading = along;
  const bool wasAgainst = QORAnnMathServices::AnnOrientVector(oldReading);
  const bool isAgainst = QORAnnMathServices::AnnOrientVector(reading);
  if (wasAgainst == isAgainst) return;
  const bool hasTwoEnds = parts.type == DrwDimDiameter && !parts.hasOneSymbol;
  if (IsPlacedByElement(wanted.mode) || hasTwoEnds) MirrorOffset(parts);
}
