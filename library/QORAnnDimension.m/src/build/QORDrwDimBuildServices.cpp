#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBuildServices.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <optional>

#include "host/drawing/records.h"
#include "host/drawing/view.h"
#include "host/runtime/value.h"
#include "host/sketch/constraints.h"
#include "interfaces/connector.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimGraphicLimit.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORGenDimDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);
constexpr double DefaultOffset = 5.0;  // of a line that nothing else places

// What every build needs of a dimension.
struct Parts {
  explicit Parts(QORDrwDimDimensionMdl& model)
      : model(model), dimension(model.GetImpl()), annotation(model.GetImpl()), properties(model.GetImpl()) {
    if (!dimension) return;
    const DimSlots slots = GetDimensionSlots(&model);
    const QORISpecObject_var lines = slots.Get(DimensionInstanceBlock.DimensionLines);
    line = lines;
    extension = lines;
    value = slots.Get(DimensionInstanceBlock.DimensionValue);
    lineSlots = DimSlots(QORGetEarlySpec(lines));
    isCumulated = slots.HasFacet(DimCumulateBlock.ZeroDisplay.facet);
    const DimFacetSlots own(slots, DimensionInstanceBlock.DimType.facet);
    own.Read(DimensionInstanceBlock.DimType, type);
    hasOneSymbol = type == DrwDimDiameter && own.Get(DimensionInstanceBlock.DiameterOneSymbol);
    const DimFacetSlots style(slots, DimensionStyleBlock.Version.facet);
    version = style ? style.Get(DimensionStyleBlock.Version) : 1;
    hasNullFlag = style.Get(DimensionStyleBlock.DimensionNullFlag);
    isHalf = AnnDimKindHas(type, AnnKindStaysHalf) && style.Get(DimensionStyleBlock.SymmetryMode) == 1;
    strength = model.GetCreationType();
  }
  bool AreThere() const { return line && extension && value && annotation && properties; }
  QORAnnConfiguration GetConfiguration() const { return QORAnnConfiguration(version, 0, hasNullFlag); }
  double GetValue() const {
    double stored = 0;
    return ReadValue(stored) ? stored : value->GetValue();
  }
  void SetValue(double now) const {
    double stored = 0;
    if (!ReadValue(stored) || stored != now)
      value->SetValue(now);
    else if (isHalf)
      PublishShownValue(dimension);  // in older drawings, the parameter has one side
  }
  const QORIView_var& GetView() const {
    if (!view) view = dimension->GetView();
    return view;
  }

  QORDrwDimDimensionMdl& model;
  QORIDrwDimDimension_var dimension;
  QORIDrwAnnotation_var annotation;
  QORIProperty_var properties;
  QORIDrwDimDimensionLine_var line;
  QORIDrwDimExtensionLine_var extension;
  QORIDrwDimValue_var value;
  DimSlots lineSlots{nullptr};
  QORDrwDimType type = DrwDimNoType;
  int version = 1, strength = DimStrengthNoGeom;
  bool hasNullFlag = false, hasOneSymbol = false, isHalf = false, isCumulated = false;

 private:
  bool ReadValue(double& stored) const {
    return DimFacetSlots(lineSlots, DimMathBlock.DecimalValue.facet).Read(DimMathBlock.DecimalValue, stored);
  }

  mutable QORIView_var view;
};

// The ends and the centre of the line, then the same of the extension lines: what a dimension keeps of its last
// computation.
struct StoredPoints {
  explicit StoredPoints(const Parts& parts) {
    parts.line->GetDimLinePoints(&points[0].x, &points[1].x, &points[2].x);
    parts.extension->GetExtLinePoints(&points[3].x, &points[4].x, &points[5].x);
  }
  void PutInto(QORAnnDescription& description) const {
    description.SetPoints(points[0], points[1], points[2], points[3], points[4], points[5], points[5]);
  }
  const double* GetCoordinates() const { return &points[0].x; }

  QORMathPoint2D points[6];
};
static_assert(sizeof(StoredPoints) == 12 * sizeof(double));

void Store(QORAnnDescription& description, const Parts& parts) {
  parts.line->SetDimLinePoints(&description.Pt1LDC().x, &description.Pt2LDC().x, &description.PtLDCC().x);
  parts.extension->SetExtLinePoints(&description.Pt1LDR().x, &description.Pt2LDR().x, &description.Pt1LRC().x);
}

bool IsFinite(QORAnnDescription& description) {
  double points[14];
  description.GetPoints(points);
  for (const double coordinate : points)
    if (!std::isfinite(coordinate)) return false;
  return std::isfinite(description.GetValue());
}

bool HasElementsOfItsOwn(QORDrwDimType type) {
  return type == DrwDimRadiusEdge || type == DrwDimDiameterEdge || type == DrwDimChamfer || type == DrwDimRadiusTorus ||
         type == DrwDimDiameterTorus;
}

// A dimension that can't or mustn't follow its elements keeps its points and value.
bool KeepsGeometry(const Parts& parts, QORDrwDimBuildOrigin origin) {
  const QORIDrwLock_var lock = parts.strength == SketchStrong ? QORIView_var() : parts.GetView();
  if (parts.strength == DimStrengthNoGeom || (lock && origin != DrwOriginIgnoreLock && lock->IsLocked(""))) return true;
  return HasElementsOfItsOwn(parts.type) &&
         QORDrwDimServices::CheckDimElts(parts.dimension, nullptr, QORDrwDimServices::ConvertedAsInPart) ==
             DimElementsGone;
}

// ---- Through what represents the constraint

struct Positioning {
  int mode = DimPosNone, domain = DimPosDomain2;
  double shift = 0;
};

HRESULT Prepare(const QORIDrwDimRepresentation_var& representation, const Parts& parts, const QORMathPoint2D& position,
                const Positioning& wanted, QORAnnLimitingPoints* limits = nullptr) {
  int measuring = DrwDimNoMeasure, lying = DrwDimNoRep;
  QORMathVector2D direction;
  parts.model.GetMeasuringModesAndDirection(&measuring, &lying, &direction.x);
  const QORMathPoint2D directionPoint(direction.x, direction.y);
  representation->SetMeasuringParameter(parts.GetValue());
  double slant = 0;
  if (const QORIDrwDimExtensionLineLinear_var linear = parts.extension; linear && SUCCEEDED(linear->GetSlant(&slant)))
    representation->SetAngle(slant);
  const HRESULT result =
      representation->SetCreationData(&position, measuring, lying, &directionPoint, limits, DefaultOffset);
  return FAILED(result) ? result : representation->SetPositioning(wanted.mode, wanted.domain, wanted.shift);
}

// Radii are placed where the view shows them, everything else where it lies in the part.
void TakeOutOfBrokenView(const Parts& parts, QORMathPoint2D& position) {
  if (!IsOnCircle(parts.type) || parts.strength == SketchStrong) return;
  const QORIView_var view = parts.GetView();
  QORMathPoint2D moved;
  if (SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInUnbreakView(view, position, moved))) position = moved;
}

// What a partial length measures between. E_FAIL: its limits make no sense any more.
HRESULT GetLimits(const Parts& parts, std::unique_ptr<QORAnnLimitingPoints>& limits) {
  if (!QORAnnPartialDimManager::CanBePartial(parts.type)) return S_OK;
  const QORIView_var& view = parts.GetView();
  QORAnnPartialDimManager partial(parts.dimension);
  QORAnnLimitingPoints* found = nullptr;
  if (partial.IsPartialDimValid(view))
    partial.GetLimitingPoints(view, &found);
  else if (partial.IsPartialDimDegenerated(view))
    return E_FAIL;
  limits.reset(found);
  return S_OK;
}

void StorePosition(const Parts& parts, const QORMathPoint2D& position) {
  _SEQUENCE_CORBAAny stored;
  stored.length(2);
  stored[0].Set(position.x);
  stored[1].Set(position.y);
  WriteProperty(parts.properties, "OutputDimPos", stored);
}

bool IsPlacedByElement(int mode) { return mode == DimPosFirst || mode == DimPosSecond; }

// Whether upwards is to the right of the direction.
bool CountsDownwards(const QORMathVector2D& along, const QORAnnConfiguration& configuration) {
  const QORMathVector2D normal(-along.y, along.x);
  return QORAnnMathServices::AnnOrientNormal(normal, configuration) * normal < 0;
}

// The distance of the line from its elements counts upwards, whichever way they run. As they turn past the vertical, it
// has to count the other way for the line to stay on their side.
bool HasChangedSides(const StoredPoints& old, QORAnnDescription& description) {
  const QORMathVector2D before = old.points[1] - old.points[0];
  QORMathVector2D now = description.Pt2LDC() - description.Pt1LDC();
  if (before * now < -LengthTolerance) now = -now;  // the elements have passed each other
  const QORAnnConfiguration configuration = description.GetConfiguration();
  return std::min(before.Norm(), now.Norm()) > LengthTolerance &&
         CountsDownwards(before, configuration) != CountsDownwards(now, configuration);
}

// Whether a line that has turned past the vertical is read from its other end now. From there count the place of the
// value, and the left and right of a circle.
bool IsReadFromOtherEnd(QORMathVector2D before, QORMathVector2D now) {
  QORAnnMathServices::AnnOrientVector(before);
  QORAnnMathServices::AnnOrientVector(now);
  return std::min(before.Norm(), now.Norm()) > LengthTolerance && before * now < 0;
}

// ---- On curves that have a left and a right

constexpr const char* OrderProperty = "OutputDimOrder";  // of what it measures, in the direction that it is read in
enum { FirstComesFirst = 1, SecondComesFirst = 2, OneInTheOther = 3, OrderMask = 3 };
enum { LeftOfLine = 4, RightOfLine = 8, SideMask = 12 };  // where the middle of a curve lies

// None: it ends on no side of a curve.
std::optional<int> FindOrder(const Parts& parts, QORAnnDescription& description) {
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
  const QORMathVector2D between = middles[1] - middles[0];
  QORAnnMathServices::AnnOrientVector(along);
  const int order = between * along > 0 ? FirstComesFirst : SecondComesFirst;
  if (isOnCurve[0] && isOnCurve[1]) {
    const double radii[] = {feet[0].DistanceTo(middles[0]), feet[1].DistanceTo(middles[1])};
    if (between.Norm() < std::abs(radii[0] - radii[1])) return OneInTheOther;
    return order | LeftOfLine;  // over both stays over both, also when one passes the other
  }
  const double side = Cross(line, isOnCurve[0] ? -between : between);
  return order | (side > 0 ? LeftOfLine : side < 0 ? RightOfLine : 0);
}

void StoreOrder(const Parts& parts, QORAnnDescription& description) {
  if (const std::optional<int> order = FindOrder(parts, description))
    WriteProperty(parts.properties, OrderProperty, *order);
}

// Left is right when the part has turned and the dimension is read from its other end since. What was only moved past
// the other element, like an eccentric bore, is measured on the same side as before.
bool HasExchangedSides(const Parts& parts, const StoredPoints& old, QORAnnDescription& description) {
  const std::optional<int> order = FindOrder(parts, description);
  if (!order) return false;
  int before = 0;
  const bool isKnown = ReadProperty(parts.properties, OrderProperty, before);
  if (before != *order) WriteProperty(parts.properties, OrderProperty, *order);
  const QORMathVector2D was = old.points[1] - old.points[0], is = description.Pt2LDC() - description.Pt1LDC();
  if (!isKnown || before == OneInTheOther || order == OneInTheOther) return IsReadFromOtherEnd(was, is);
  const bool isHalfATurn = *order & SideMask && (before & SideMask) == (*order & SideMask);
  return (before & OrderMask) != (*order & OrderMask) && (isHalfATurn || !was.IsParallel(is));
}

// ---- In a view that was turned since

constexpr const char* PlaneProperty = "OutputDimPlane";  // of the view, when the dimension was computed last

void StorePlane(const Parts& parts, const QORMathPlane& plane) {
  QORMathDirection x, y;
  plane.GetDirections(x, y);
  const QORMathPoint origin = plane.GetOrigin();
  const double values[] = {origin.x, origin.y, origin.z, x.x, x.y, x.z, y.x, y.y, y.z};
  _SEQUENCE_CORBAAny stored;
  stored.length(std::size(values));
  for (unsigned i = 0; i < std::size(values); ++i) stored[i].Set(values[i]);
  WriteProperty(parts.properties, PlaneProperty, stored);
}

std::optional<QORMathPlane> ReadPlane(const QORIProperty_var& properties) {
  double values[9];
  _SEQUENCE_CORBAAny stored;
  if (!ReadProperty(properties, PlaneProperty, stored) || stored.length() != std::size(values)) return {};
  for (unsigned i = 0; i < std::size(values); ++i) stored[i].Get(values[i]);
  return QORMathPlane({values[0], values[1], values[2]}, {values[3], values[4], values[5]},
                      {values[6], values[7], values[8]});
}

bool IsSame(const QORMathPlane& first, const QORMathPlane& second) {
  for (const auto& [x, y] : {std::pair(0, 0), {1, 0}, {0, 1}})
    if (first.EvalPoint(x, y).DistanceTo(second.EvalPoint(x, y)) >= LengthTolerance) return false;
  return true;
}

// Square to both arms as they lie in the part. Faces count only when they are seen edge-on, so that for them it is the
// normal of the view. None: the angle isn't one of the part alone.
std::optional<QORMathVector> FindNormalOfAngle(const Parts& parts, const QORMathVector& viewNormal) {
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

void MirrorOffset(const Parts& parts) {
  double along = 0, across = 0;
  parts.value->GetOffset(along, across);
  if (along != 0) parts.value->SetOffset(-along, across);
}

// From behind, the same arms enclose the rest of the circle, and the value stands on the other side of the middle.
void TurnSector(const Parts& parts, const QORMathPlane& before, const QORMathPlane& now) {
  const std::optional<QORMathVector> normal = FindNormalOfAngle(parts, now.GetNormal());
  if (!normal || (*normal * before.GetNormal()) * (*normal * now.GetNormal()) >= 0) return;
  int sector = DrwDimNoSector;
  parts.dimension->GetAngleSector(sector);
  QORDrwDimAngleSector turned;
  if (FAILED(QORDrwDimServices::GetComplementaryAngleSector(static_cast<QORDrwDimAngleSector>(sector), turned))) return;
  parts.dimension->SetAngleSector(turned);
  MirrorOffset(parts);
}

struct DrawnAngle {
  DrawnAngle(double radians, const QORMathPoint2D& start, const QORMathPoint2D& end, const QORMathPoint2D& centre)
      : radians(radians), middle(QORMathDirection2D(start - centre) + QORMathDirection2D(end - centre)) {
    if (radians > QORPI) middle = -middle;
  }
  explicit DrawnAngle(QORAnnDescription& description)
      : DrawnAngle(description.GetValue(), description.Pt1LDC(), description.Pt2LDC(), description.PtLDCC()) {}
  bool IsLike(const DrawnAngle& other) const {
    return std::abs(radians - other.radians) < LengthTolerance && (middle - other.middle).Norm() < LengthTolerance;
  }

  double radians;
  QORMathVector2D middle;  // from the vertex into the angle
};

// Where a dimension ends on its elements has a left and a right.
void Exchange(const QORICst_var& constraint, int QORAnnAssociativity::*member, int left, int right) {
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

// From behind, the left side of a shaft shows on the right.
void MirrorOutlines(const QORICst_var& constraint) {
  Exchange(constraint, &QORAnnAssociativity::Contour, ctLeft, ctRight);
  Exchange(constraint, &QORAnnAssociativity::SubElement, QORAnnWTorus::LeftSection, QORAnnWTorus::RightSection);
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
void KeepFeet(const Parts& parts, const StoredPoints& old) {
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
void TurnDirection(const Parts& parts, const QORMathPlane& before, const QORMathPlane& now) {
  int measuring = DrwDimNoMeasure, lying = DrwDimNoRep, lineMode = DrwDimNoRep;
  double degrees = 0;
  QORBaseUnknown_var reference;
  if (FAILED(parts.model.GetMeasuringRepresentationModes(&measuring, &lying))) return;
  QORMathVector2D along(measuring == DrwDimXMeasure, measuring == DrwDimYMeasure);
  if (measuring == DrwDimDirectionMeasure && !QORDrwDimServices::DimensionInASystem(parts.dimension) &&
      SUCCEEDED(parts.line->GetLineOrientation(lineMode, reference, degrees)) && !reference)
    along = {std::cos(degrees * QORDegreeToRadian), std::sin(degrees * QORDegreeToRadian)};
  if (along.Norm() < LengthTolerance) return;

  QORMathPoint2D start, end;
  now.Project(before.EvalPoint(0, 0), start.x, start.y);
  now.Project(before.EvalPoint(along.x, along.y), end.x, end.y);
  const QORMathVector2D turned = end - start;
  constexpr double radians = GetDrwTolerance(DrwAngular);
  const int mode = std::abs(turned.y) < radians   ? DrwDimXRep
                   : std::abs(turned.x) < radians ? DrwDimYRep
                                                  : DrwDimDirectionRep;
  if (mode != measuring || mode == DrwDimDirectionRep) parts.line->SetLineMode(mode, &turned.x);
}

// What is kept in the axes of the view goes along when these are laid anew in the same plane, or look at it from
// behind: the line stays on its side of the part.
void FollowView(const Parts& parts, const QORMathPlane& before, const QORMathPlane& now, StoredPoints& old,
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

// What is cut, or seen edge-on, may run the other way in a view that was turned: then another sector is the same angle.
template <class Compute>
void KeepAngle(const Parts& parts, const DrawnAngle& before, QORAnnDescription& description, Compute compute) {
  if (DrawnAngle(description).IsLike(before)) return;
  for (int sector = DrwDimSector0; sector <= DrwDimSector7; ++sector)
    if (compute(sector) && DrawnAngle(description).IsLike(before)) {
      parts.dimension->SetAngleSector(sector);
      return;
    }
  int present = DrwDimNoSector;  // the part has changed at the same time
  parts.dimension->GetAngleSector(present);
  compute(present);
}

bool AreElementsInPart(const QORICst_var& constraint) {
  for (int i : {1, 2}) {
    const QORBaseUnknown_var element = constraint ? constraint->GetElement(i) : QORBaseUnknown_var();
    if (!element || QORDrwDimServices::IsParentAvailable(element) != DimParentInPart) return false;
  }
  return true;
}

// A line of a part may run the other way once the part has changed, as a step that led inwards and leads outwards now.
// Then another sector has the same arms.
template <class Compute>
void KeepArms(const Parts& parts, const StoredPoints& old, QORAnnDescription& description, Compute compute) {
  const QORMathDirection2D arms[] = {old.points[0] - old.points[2], old.points[1] - old.points[2]};
  const auto getArm = [&](int i) {
    return QORMathDirection2D((i ? description.Pt2LDC() : description.Pt1LDC()) - description.PtLDCC());
  };
  const auto getTurn = [&](int i) { return QORMathVector2D(arms[i] * getArm(i), Cross(arms[i], getArm(i))); };
  const QORMathVector2D turn = getTurn(0), reversal(-1, 0);
  const bool isTurnedAsAWhole =
      (turn - getTurn(1)).Norm() < LengthTolerance && (turn - reversal).Norm() > LengthTolerance;
  if (isTurnedAsAWhole || (turn.x >= 0 && getTurn(1).x >= 0) || !AreElementsInPart(parts.dimension->GetDimCst()))
    return;
  int best = DrwDimNoSector;
  parts.dimension->GetAngleSector(best);
  double least = GetDrwTolerance(DrwInfinity);
  for (int sector = DrwDimSector0; sector <= DrwDimSector7; ++sector) {
    if (!compute(sector)) continue;
    const double change = (arms[0] - getArm(0)).Norm() + (arms[1] - getArm(1)).Norm() +
                          std::abs(description.GetValue() - parts.GetValue());
    if (change >= least) continue;
    least = change;
    best = sector;
  }
  if (compute(best)) parts.dimension->SetAngleSector(best);
}

// None: something else has moved the arc since.
QORAnnArcPlace ReadArcPlace(const Parts& parts, double radius) {
  QORAnnArcPlace place;
  double last = 0;
  _SEQUENCE_CORBAAny stored;
  if (!ReadProperty(parts.properties, ArcPlaceProperty, stored) || stored.length() != 4) return {};
  stored[0].Get(place.radius);
  stored[1].Get(place.end);
  stored[2].Get(place.distance);
  stored[3].Get(last);
  const bool isPlace = place.end >= 1 && place.end <= 4 && std::isfinite(place.radius) && std::isfinite(place.distance);
  return isPlace && std::abs(last - radius) < LengthTolerance ? place : QORAnnArcPlace();
}

void StoreArcPlace(const Parts& parts, const QORAnnArcPlace& place, double radius) {
  if (!place.end) {
    parts.properties->RemoveProperty(ArcPlaceProperty);
    return;
  }
  _SEQUENCE_CORBAAny stored;
  stored.length(4);
  stored[0].Set(place.radius);
  stored[1].Set(place.end);
  stored[2].Set(place.distance);
  stored[3].Set(radius);
  WriteProperty(parts.properties, ArcPlaceProperty, stored);
}

// Lines that turn past the parallel meet on their other side from then on. The angle between them is then the one of
// the opposite arms, in the other order. What drives the lines counts on, all the way round.
std::optional<int> FindSectorPastParallel(const Parts& parts, const StoredPoints& old, QORAnnDescription& description) {
  const QORMathPoint2D& vertex = description.PtLDCC();
  const QORMathVector2D before = old.points[0] - old.points[2], first = description.Pt1LDC() - vertex,
                        second = description.Pt2LDC() - vertex;
  const bool isBehindVertex = before * first > 0 && (old.points[0] - vertex) * first < 0;
  const auto isReflex = [](double radians) { return radians > QORPI; };
  if (!isBehindVertex || first * second <= 0 || isReflex(parts.GetValue()) == isReflex(description.GetValue()))
    return {};
  const QORIDimCst_var constraint = parts.dimension->GetDimCst();
  if (!constraint || constraint->GetMode() == QORCstVal_Mode_Constrained) return {};

  constexpr int oppositeArms = 2, restOfCircle = 4;  // as QORAnnAngLineLine numbers them
  int sector = DrwDimNoSector;
  parts.dimension->GetAngleSector(sector);
  return sector == DrwDimNoSector ? std::optional<int>() : sector ^ oppositeArms ^ restOfCircle;
}

HRESULT ComputeFromConstraint(const Parts& parts, const QORIDrwDimRepresentation_var& representation,
                              QORDrwDimBuildOrigin origin, QORMathPoint2D& position, QORAnnDescription& description) {
  StoredPoints old(parts);
  Positioning wanted;
  wanted.mode = parts.line->GetPositioning(wanted.shift, wanted.domain);
  const Positioning before = wanted;
  const bool isOfPart = parts.GetView() && parts.GetView()->GetGenerationData();
  const QORMathPlane plane = isOfPart ? QORAnnMathServices::GetViewPlane(parts.GetView()) : QORMathPlane();
  const std::optional<QORMathPlane> oldPlane = isOfPart ? ReadPlane(parts.properties) : plane;
  const bool isTurned = !oldPlane || !IsSame(*oldPlane, plane);
  const bool hasFollowedView = oldPlane && isTurned && (origin == DrwOriginUpdate || origin == DrwOriginPaste);
  if (hasFollowedView) FollowView(parts, *oldPlane, plane, old, position, wanted);
  description.SetOldPoints(old.GetCoordinates());
  if (parts.type == DrwDimChamfer)
    QORDrwDimServices::GetValueFromCst(parts.dimension, description, origin);
  else
    description.SetValue(parts.GetValue());
  const bool isFreeAngle = parts.type == DrwDimAngle && !QORDrwDimServices::DimensionInASystem(parts.dimension);
  if (parts.type == DrwDimAngle) {
    int measuring = 0, lying = 0, sector = DrwDimNoSector;
    parts.model.GetMeasuringRepresentationModes(&measuring, &lying);
    const bool isTrue = lying == DrwDimTrueDimRep && parts.GetConfiguration().IsEffective(SinceTrueAngles);
    wanted.mode = isTrue ? DimPosNone : DimPosBoth;
    if (!isTrue) wanted.shift = old.points[2].DistanceTo(old.points[0]);  // the radius of the arc
    // From behind, a line may start at its other end.
    if (!isTrue && isFreeAngle && !hasFollowedView) description.arcPlace = ReadArcPlace(parts, wanted.shift);
    parts.model.ShareAngleSector();
    parts.dimension->GetAngleSector(sector);
    representation->SetAngleCreationMode(sector);
  }
  TakeOutOfBrokenView(parts, position);

  const QORAnnDescription asked = description;
  std::unique_ptr<QORAnnLimitingPoints> limits;
  if (FAILED(GetLimits(parts, limits))) return E_FAIL;
  const auto compute = [&] {
    description = asked;
    return SUCCEEDED(Prepare(representation, parts, position, wanted, limits.get())) &&
           SUCCEEDED(representation->ComputeDescription(description, origin)) && IsFinite(description);
  };
  if (!compute()) return E_FAIL;
  if (origin == DrwOriginUpdate && IsPlacedByElement(wanted.mode) && HasChangedSides(old, description)) {
    wanted.shift = -wanted.shift;
    if (!compute()) return E_FAIL;
  }
  if (hasFollowedView || origin == DrwOriginPaste) {
    StoreOrder(parts, description);
  } else if (origin == DrwOriginUpdate && HasExchangedSides(parts, old, description)) {
    Exchange(parts.dimension->GetDimCst(), &QORAnnAssociativity::Side, siLeft, siRight);
    if (!compute()) return E_FAIL;
  }
  if (parts.type == DrwDimAngle) {
    const auto computeSector = [&](int sector) {
      representation->SetAngleCreationMode(sector);
      return compute();
    };
    if (hasFollowedView) {
      KeepAngle(parts, DrawnAngle(parts.GetValue(), old.points[0], old.points[1], old.points[2]), description,
                computeSector);
    } else if (origin == DrwOriginUpdate) {
      if (const std::optional<int> sector = FindSectorPastParallel(parts, old, description)) {
        if (!computeSector(*sector)) return E_FAIL;
        parts.dimension->SetAngleSector(*sector);
      } else if (isOfPart && !isTurned) {
        KeepArms(parts, old, description, computeSector);
      }
    }
  }
  Positioning found;
  representation->GetPositioning(found.mode, found.domain, found.shift);
  QORDrwBrokenViewServices::AdjustDimForBrokenView(parts.GetView(), parts.dimension, description);

  const bool hasTwoEnds = parts.type == DrwDimDiameter && !parts.hasOneSymbol;
  if (origin == DrwOriginUpdate && (IsPlacedByElement(wanted.mode) || hasTwoEnds) &&
      IsReadFromOtherEnd(old.points[1] - old.points[0], description.Pt2LDC() - description.Pt1LDC()))
    MirrorOffset(parts);

  // The next build starts from what this one has found.
  if (parts.type == DrwDimAngle) {
    const double radius = description.PtLDCC().DistanceTo(description.Pt1LDC());
    const bool isStored = asked.arcPlace.end && std::abs(radius - wanted.shift) < LengthTolerance;
    if (!isStored) StoreArcPlace(parts, isFreeAngle ? description.arcPlace : QORAnnArcPlace(), radius);
  }
  if (found.shift != before.shift && std::isfinite(found.shift))
    WriteProperty(parts.properties, "OutputDimShift", found.shift);
  if (found.domain != before.domain) WriteProperty(parts.properties, "OutputDimDomain", found.domain);
  const bool hasMoved = description.Pt1LDC().DistanceTo(old.points[0]) > LengthTolerance ||
                        description.Pt2LDC().DistanceTo(old.points[1]) > LengthTolerance;
  if (hasMoved && IsPlacedByElement(found.mode) && origin != DrwOriginOwnGeometry) {
    constexpr bool outOfBrokenView = true;  // where each build takes it from
    QORMathPoint2D place = description.Pt1LDC();
    QORDrwBrokenViewServices::AdjustDimPosForBrokenView(parts.GetView(), parts.dimension, &place.x, outOfBrokenView);
    StorePosition(parts, place);
  }
  if (isTurned) StorePlane(parts, plane);
  return S_OK;
}

// What a part offers. It is computed when its update asks for that; else only the line is laid anew.
HRESULT ComputeFromPart(const Parts& parts, const QORBaseUnknown_var& measured, QORDrwDimBuildOrigin origin,
                        QORMathPoint2D& position, QORAnnDescription& description) {
  const QORIView_var view = parts.GetView();
  if (origin == DrwOriginGenerated) {
    const std::unique_ptr<QORGenDimDescription> computed(
        QORDrwDimServices::BuildGenDimPoints(parts.type, parts.dimension, measured, view, &position.x));
    if (!computed || !IsFinite(*computed) || computed->IsSeenFromItsEnd()) return E_FAIL;
    description = *computed;
    return QORDrwBrokenViewServices::AdjustDimForBrokenView(view, parts.dimension, description);
  }
  StoredPoints(parts).PutInto(description);
  description.SetValue(parts.GetValue());
  if (origin != DrwOriginOwnGeometry) return S_OK;
  QORMathPoint2D shown;
  if (SUCCEEDED(QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, position, shown))) position = shown;
  description.MoveDimensionLine(position);
  return S_OK;
}

HRESULT BuildPoints(const Parts& parts, QORDrwDimBuildOrigin origin, const QORBaseUnknown_var& measured,
                    QORAnnDescription& description) {
  QORMathPoint2D position;
  parts.annotation->GetPosition(position.x, position.y);
  const QORIDrwDimRepresentation_var representation = measured;
  if (!KeepsGeometry(parts, origin)) {
    const bool isOffered = parts.strength == GenStrong;
    const HRESULT result = !representation || isOffered
                               ? ComputeFromPart(parts, measured, origin, position, description)
                               : ComputeFromConstraint(parts, representation, origin, position, description);
    if (SUCCEEDED(result) && !isOffered) QORDrwDimGraphicLimit(parts.GetView(), measured)(description);
    return result;
  }
  StoredPoints(parts).PutInto(description);
  description.SetValue(parts.GetValue());
  if (origin != DrwOriginBuild && origin != DrwOriginProperty) description.MoveDimensionLine(position);
  return S_OK;
}

// ---- The stand-in for the centre of a foreshortened line

// The place of the begin point on the line that it follows, which has to run through the true centre. S_FALSE: the line
// isn't foreshortened. E_FAIL: what it follows doesn't run there.
HRESULT ComputeForeshortenedCentre(const Parts& parts, const QORMathPoint2D& trueCentre, QORMathPoint2D& centre) {
  constexpr int IsComputed = 1;
  if (!parts.lineSlots.HasFacet(ForshortenedLineBlock.Angle.facet) ||
      !QORDrwForshortenServices::GetForshortenedDimLine(parts.dimension))
    return S_FALSE;
  const QORIAnnDimensionLineForeshortened_var line = parts.line;
  if (AnnMissing(line)) return E_UNEXPECTED;
  int behavior = 2;
  if (FAILED(line->GetBeginingPoint(centre)) || AnnFails(SUCCEEDED(line->GetMoveBehavior(behavior)))) return E_FAIL;
  if (behavior == IsComputed) return S_OK;

  QORAnn2DGeometry* made = nullptr;
  const HRESULT result = line->GetBeginingPointReferenceGeometry(made);
  const std::unique_ptr<QORAnn2DGeometry> geometry(made);
  if (result == S_FALSE) return S_OK;
  if (FAILED(result)) return E_FAIL;
  const auto reference = geometry ? dynamic_cast<const QORAnnLine2D*>(geometry->GetObject()) : nullptr;
  if (!reference) return E_FAIL;
  const QORMathLine2D along = reference->AsLine();
  if (along.DistanceTo(trueCentre) > GetAnnTolerance(AnnLength)) return E_FAIL;
  centre = along.EvalPoint(along.Project(centre));
  return S_OK;
}

// How the line goes on behind its end; of a chamfer, whether it has one extension line or two.
void TellRepresentation(const Parts& parts, QORAnnDescription& description) {
  description.representation = parts.line->GetRepresentation();
  int chamfer = 0;
  if (const QORIDftDimChamfer_var access = parts.type == DrwDimChamfer ? parts.dimension : QORIDrwDimDimension_var();
      access && SUCCEEDED(access->GetChamferRepType(&chamfer)))
    description.SetChamferRepType(static_cast<QORDrwDimChfRepType>(chamfer));
}

}  // namespace

QORAnnDescription QORDrwDimBuildServices::InitDescription(QORDrwDimDimensionMdl& model) {
  const Parts parts(model);
  QORAnnDescription description(parts.type, parts.GetConfiguration());
  if (!parts.line) return description;
  TellRepresentation(parts, description);
  if (parts.isHalf) description.dimensionMode = DrwDimHalfDim;
  if (parts.isCumulated) description.lineMode = LegacyCumulatedLine;
  unsigned left = 0, right = 0;
  model.GetExtLinesVisibility(&left, &right);
  if (left) description.extLine1 = static_cast<int>(left);
  if (right) description.extLine2 = static_cast<int>(right);
  description.oneSymbol = parts.hasOneSymbol;
  return description;
}

int QORDrwDimBuildServices::ComputeDescription(QORDrwDimDimensionMdl& model, QORDrwDimBuildOrigin origin,
                                               const QORBaseUnknown_var& measured, QORAnnDescription& description) {
  const Parts parts(model);
  if (!parts.AreThere()) return -1;
  const bool keeps = origin == DrwOriginFactory || origin == DrwOriginProperty ||
                     (origin == DrwOriginBuild && parts.type != DrwDimChamfer);
  double value = parts.GetValue();
  if (keeps) {
    StoredPoints(parts).PutInto(description);
  } else {
    const HRESULT result = BuildPoints(parts, origin, measured, description);
    if (FAILED(result)) {
      AnnReport("QORDrwDimDimensionMdl::Build. Soft error in BuildPoints.");
      model.SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
      return result;
    }
    value = description.GetValue();
  }
  if (origin == DrwOriginFactory) StoreOrder(parts, description);
  if (origin == DrwOriginFactory && parts.GetView() && parts.GetView()->GetGenerationData())
    StorePlane(parts, QORAnnMathServices::GetViewPlane(parts.GetView()));

  QORMathPoint2D centre;
  const HRESULT shortened = ComputeForeshortenedCentre(parts, description.Pt1LRC(), centre);
  if (FAILED(shortened)) model.SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
  if (shortened == S_OK &&
      AnnFails(SUCCEEDED(QORIAnnDimensionLineForeshortened_var(parts.line)->SetCenterPoint(&centre.x))))
    return -1;
  if (shortened != S_FALSE) description.PtLDCC() = centre;

  if (parts.type == DrwDimChamfer) {
    if (QORDrwDimServices::GetValueFromCst(parts.dimension, description, origin) != S_OK)
      model.SetImpossibleUpdateColor(DimTellDisplay, DimMarked);
    value = description.GetValue();
  } else {
    description.SetValue(value);
  }
  parts.SetValue(value);
  QORUnicodeString text;
  if (description.GetStringValue(text) == S_OK) model.SetStringValue(text);
  Store(description, parts);

  int sector = DrwDimNoSector;
  if (parts.type == DrwDimAngle) parts.dimension->GetAngleSector(sector);
  if (IsReversedSector(sector)) description.keepsOrder = 0;
  description.oneSymbol = parts.hasOneSymbol;
  description.SetConfiguration(parts.GetConfiguration());
  TellRepresentation(parts, description);
  const bool isIsolated = parts.strength == DimStrengthNoGeom;
  if (((measured || isIsolated) && origin != DrwOriginFactory) || origin == DrwOriginProperty)
    if (FAILED(BuildCurvilinearDimLine(model, origin, description))) return 1;
  return 0;
}

// ------------------------------------------------------------------------------------------- What was settled for good

namespace {
constexpr const char* ConfigurationProperty = "BuildConfiguration";
}

HRESULT QORDrwDimBuildServices::GetBuildConfiguration(QORBaseUnknown* dimension, int type, unsigned* value) {
  *value = 0;
  const QORIProperty_var properties = dimension;
  if (AnnMissing(properties)) return E_UNEXPECTED;
  unsigned short stored = 0;
  ReadProperty(properties, ConfigurationProperty, stored);
  if (type == WholeConfiguration) *value = stored;
  if (type == AngleSectorConfiguration) *value = stored % 10;
  return S_OK;
}

HRESULT QORDrwDimBuildServices::SetBuildConfiguration(QORBaseUnknown* dimension, int type, unsigned value) {
  unsigned current;
  if (AnnFails(value <= 9) || AnnFails(type == AngleSectorConfiguration)) return E_UNEXPECTED;
  const HRESULT result = GetBuildConfiguration(dimension, type, &current);
  if (FAILED(result) || current == value) return result;
  return WriteProperty(QORIProperty_var(dimension), ConfigurationProperty, static_cast<unsigned short>(value));
}

namespace {

// The same directions of the extension lines, although not the same points.
bool RunsAlike(const QORMathPoint2D& foot, const QORMathPoint2D& end, const QORMathPoint2D& newFoot,
               const QORMathPoint2D& newEnd) {
  const QORMathVector2D difference = QORMathDirection2D(foot - end) - QORMathDirection2D(newFoot - newEnd);
  return difference.Norm() < LengthTolerance;
}

}  // namespace

bool QORDrwDimBuildServices::IsSeenFromAnotherSide(const QORIDrwDimDimension_var& dimension) {
  const std::optional<QORMathPlane> before = ReadPlane(dimension);
  const QORIView_var view = dimension->GetView();
  return before && view && view->GetGenerationData() &&
         !before->GetNormal().IsParallel(QORAnnMathServices::GetViewPlane(view).GetNormal());
}

HRESULT QORDrwDimBuildServices::UpdateAngleSector(QORDrwDimDimensionMdl& model) {
  constexpr unsigned Settled = 1;
  const int version = model.GetStyleVersion();
  unsigned settled = 0;
  if (version < 1 || version >= SinceOwnSectors) return S_OK;
  const HRESULT known = GetBuildConfiguration(model.GetImpl(), AngleSectorConfiguration, &settled);
  if (FAILED(known) || settled) return known;
  SetBuildConfiguration(model.GetImpl(), AngleSectorConfiguration, Settled);  // whatever comes of it

  const Parts parts(model);
  if (parts.type != DrwDimAngle) return S_OK;
  const QORICst_var constraint = parts.dimension->GetDimCst();
  if (!constraint) return E_FAIL;
  if (!QORIDrwConnector_var(constraint->GetElement(1)) && !QORIDrwConnector_var(constraint->GetElement(2))) return S_OK;
  const QORIDrwDimRepresentation_var representation = constraint;
  if (!parts.AreThere() || !representation) return E_FAIL;

  const StoredPoints old(parts);
  const auto& [p1, p2, centre, foot1, foot2, unused] = old.points;
  const double value = parts.GetValue();
  Positioning wanted;
  parts.line->GetPositioning(wanted.shift, wanted.domain);
  wanted.mode = DimPosBoth;
  wanted.shift = centre.DistanceTo(p1);
  QORMathPoint2D position;
  parts.annotation->GetPosition(position.x, position.y);
  int stored = DrwDimNoSector;
  parts.dimension->GetAngleSector(stored);

  std::optional<int> candidate;
  for (int attempt = DrwDimNoSector; attempt <= DrwDimSector7; ++attempt) {
    const int sector = attempt == DrwDimNoSector ? stored : attempt;
    if (attempt != DrwDimNoSector && sector == stored) continue;
    QORAnnDescription computed(DrwDimAngle, QORAnnConfiguration(version));
    representation->SetAngleCreationMode(sector);
    if (FAILED(Prepare(representation, parts, position, wanted)) ||
        FAILED(representation->ComputeDescription(computed, DrwOriginUpdate)))
      return E_FAIL;
    if (std::abs(value - computed.GetValue()) >= LengthTolerance) continue;
    if (attempt == DrwDimNoSector) return S_OK;  // it is right
    const bool isSame =
        computed.Pt1LDC().DistanceTo(p1) < LengthTolerance && computed.Pt2LDC().DistanceTo(p2) < LengthTolerance &&
        computed.Pt1LDR().DistanceTo(foot1) < LengthTolerance && computed.Pt2LDR().DistanceTo(foot2) < LengthTolerance;
    if (isSame) {
      parts.dimension->SetAngleSector(sector);
      return S_OK;
    }
    if (RunsAlike(foot1, p1, computed.Pt1LDR(), computed.Pt1LDC()) &&
        RunsAlike(foot2, p2, computed.Pt2LDR(), computed.Pt2LDC()))
      candidate = sector;
  }
  if (candidate) parts.dimension->SetAngleSector(*candidate);
  return S_OK;
}
