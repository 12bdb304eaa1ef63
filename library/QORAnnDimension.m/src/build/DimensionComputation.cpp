#include "library/QORAnnDimension.m/LocalInterfaces/DimensionComputation.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <tuple>

#include "host/drawing/elements_2d.h"
#include "host/features/undo.h"
#include "host/modeler/operators.h"
#include "host/part/brep_access.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FaceNames.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOnBend.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOutside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/TurnedView.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnPartialDimManager.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// Wherever they lie.
bool HasSameAxes(QORMathPlane plane, const QORMathPlane& other) {
  plane.SetOrigin(other.GetOrigin());
  return IsSamePlane(plane, other);
}

// The rim of a pin on a ridge bends with that. Along the pin it shows as the one circle, along the ridge as another,
// and between them a short piece may look like one.
bool ShowsOtherCircle(const DimensionParts& parts, const SeenPlanes& before, const SeenPlanes& now) {
  if (parts.type != DrwDimDistance) return false;
  for (int i : {0, 1}) {
    MeasuredElement end(parts, i + 1);
    const bool isOnCircle = end.record.CurvePoint == apCenter || end.record.IsOnSide();
    if (!isOnCircle || before.ends[i].GetNormal().IsParallel(now.ends[i].GetNormal())) continue;
    end.Measure(parts);
    const QORAnn2DType shown = end.flat.GetGeometryType();
    if ((shown == d2Circle || shown == d2Ellipse) && end.inSpace.GetGeometryType() == d3Curve) return true;
  }
  return false;
}

int CountDrawnLines(const DimensionParts& parts) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  const auto isDrawn = [&](int i) { return constraint && QORI2DWFGeometry_var(constraint->GetElement(i)); };
  return isDrawn(1) + isDrawn(2);
}

// All that the record of an element may be called in the mirror image of its part, first as it was.
std::vector<QORAnnAssociativity> ListMirrored(const QORAnnAssociativity& record) {
  constexpr std::tuple<int QORAnnAssociativity::*, int, int> pairs[] = {
      {&QORAnnAssociativity::CurvePoint, apExtremity1, apExtremity2},
      {&QORAnnAssociativity::Side, siLeft, siRight},
      {&QORAnnAssociativity::Contour, ctLeft, ctRight},
      {&QORAnnAssociativity::SubElement, QORAnnWTorus::LeftSection, QORAnnWTorus::RightSection}};
  std::vector<QORAnnAssociativity> all{record};
  for (const auto& [field, one, other] : pairs) {
    if (record.*field != one && record.*field != other) continue;
    for (std::size_t i = 0, count = all.size(); i < count; ++i)
      all.emplace_back(all[i]).*field = record.*field == one ? other : one;
  }
  PieceEnds ends(record.RealA);
  if (ends.axis) {  // it may be the other piece between them
    ends.Exchange();
    for (std::size_t i = 0, count = all.size(); i < count; ++i) all.emplace_back(all[i]).RealA = ends.Pack();
  }
  if (!ends.areShared && record.Parameter > 0 && !record.IsLength) {  // a rank
    for (std::size_t i = 0, count = all.size(); i < count; ++i)
      for (const int rank : {1, 2, 3})
        if (rank != record.Parameter) all.emplace_back(all[i]).Parameter = rank;
  }
  return all;
}

bool IsOfPart(const DimensionParts& parts) { return parts.GetView() && parts.GetView()->GetGenerationData(); }

void StoreAngle(const DimensionParts& parts, const MeasuredAngle& drawn, int sector,
                const std::optional<MeasuredArms>& before, const MeasuredLine (&outlines)[2]) {
  int formerGap = 0, formerSector = DrwDimNoSector;
  ReadProperty(parts.properties, GapProperty, formerGap);
  if (const int gap = drawn.FindGap(formerGap); gap != formerGap) WriteProperty(parts.properties, GapProperty, gap);
  if (IsOfPart(parts)) {
    MeasuredArms arms = drawn.Describe(before);
    for (int i : {0, 1}) arms.arms[i].outline = outlines[i];
    arms.Store(parts);
    return;
  }
  ReadProperty(parts.properties, SectorProperty, formerSector);
  if (sector != formerSector) WriteProperty(parts.properties, SectorProperty, sector);
}

// What a length or angle is measured on, and which way its line slants.
void StoreWays(const DimensionParts& parts, QORAnnDescription& description, int sector,
               const std::optional<MeasuredArms>& before, const MeasuredLine (&outlines)[2]) {
  if (IsOfOneElement(parts.type)) StoreLine(parts, OutlineProperty, outlines[0]);
  if (IsOfPart(parts)) StoreUpwards(parts, description);
  if (parts.type == DrwDimAngle) StoreAngle(parts, MeasuredAngle(parts, description, sector), sector, before, outlines);
}

}  // namespace

bool IsFinite(QORAnnDescription& description) {
  double points[14];
  description.GetPoints(points);
  for (const double coordinate : points)
    if (!std::isfinite(coordinate)) return false;
  return std::isfinite(description.GetValue());
}

DimensionComputation::DimensionComputation(const DimensionParts& parts,
                                           const QORIDrwDimRepresentation_var& representation,
                                           QORDrwDimBuildOrigin origin, const QORMathPoint2D& position,
                                           QORAnnDescription& description)
    : parts_(parts),
      representation_(representation),
      origin_(origin),
      description_(description),
      isOfPart_(IsOfPart(parts)),
      last_(parts, position),
      sides_(MeasuredSides::Read(parts)),
      arms_(MeasuredArms::Read(parts)),
      records_(parts) {
  if (parts.type != DrwDimAngle) return;
  parts.model.ShareAngleSector();
  parts.dimension->GetAngleSector(last_.sector);
  drawnSector_ = last_.sector;
  if (arms_)
    drawnSector_ = arms_->sector;
  else
    ReadProperty(parts.properties, SectorProperty, drawnSector_);
  hasOtherSector_ = drawnSector_ != last_.sector;
  if (hasOtherSector_) arms_.reset();
}

HRESULT DimensionComputation::Run() {
  if (isOfPart_ && !Follow()) return E_FAIL;
  description_.SetOldPoints(last_.points.GetCoordinates());
  if (parts_.type == DrwDimChamfer)
    QORDrwDimServices::GetValueFromCst(parts_.dimension, description_, origin_);
  else
    description_.SetValue(parts_.GetValue());
  if (parts_.type == DrwDimAngle) PrepareAngle();
  if (parts_.type == DrwDimDistance) ReturnToOutlines(parts_);
  if (isOfPart_ && arms_) ReturnToArms();
  if (isOfPart_) KeepOutlines();
  if (FAILED(FindLimits())) return E_FAIL;
  const MeasuredSize size(parts_);
  if (isOfPart_) places_ = FindPlaces();
  if (size.GetBend().shown.GetObject() && IsUpdate() && (places_ || !hasTurned_)) {
    if (places_) {
      last_.position = ShowPlace(0);
      StorePosition(parts_, last_.position);
    } else {
      CarryAlongBend(parts_, size.GetBend(), last_);
    }
  }
  asked_ = description_;
  if (isOfPart_ && IsByHand()) FollowSinceMoved();
  if (places_ && (IsAnyDistance(parts_.type) || IsLength(parts_.type))) ReturnToPlaces();
  if (isOfPart_ && IsUpdate() && IsLength(parts_.type)) FollowMirroredRing();
  // Only now: the constraint still has the ends that were tried last.
  if (isOfPart_ && parts_.type == DrwDimDistance) ReturnToEnds(parts_, sides_);
  const bool isDrawn = parts_.type == DrwDimAngle ? Draw() && ReturnToSector() : DrawOnSide() || DrawOnOtherSides();
  if (!isDrawn) return E_FAIL;
  if (!size.IsAsItWasMade(description_.GetValue())) return E_FAIL;
  if (isOfPart_ && (NeedsLostEdge() || HasLostPlaces() || HasLostRim())) return E_FAIL;
  size.Remember(description_.Pt2LDC());
  Remember();
  return S_OK;
}

// ---- What has moved

bool DimensionComputation::Follow() {
  planes_ = SeenPlanes::Find(parts_);
  seen_ = SeenPlanes::Read(parts_);
  if (!seen_) return true;
  if (ShowsOtherCircle(parts_, *seen_, planes_)) return false;
  const QORMathPlane &now = planes_.view, before[] = {planes_.Carry(*seen_, 0), planes_.Carry(*seen_, 1)};
  hasMoved_ = !IsSamePlane(before[0], now) || !IsSamePlane(before[1], now);
  // Also when the component was turned round, and not the view.
  const QORMathDirection former = (IsSamePlane(before[0], before[1]) ? before[0] : seen_->view).GetNormal();
  isFromBehind_ = former.IsParallel(now.GetNormal()) && former * now.GetNormal() < 0;
  if (!hasMoved_) return true;
  // A component that was only shifted has its dimensions go along with their elements. A copy comes to another view of
  // it whole, with its value.
  const bool isInAnotherView = origin_ == DrwOriginPaste || !IsSamePlane(seen_->view, now);
  hasTurned_ = IsSamePlane(before[0], before[1]) && (isInAnotherView || !HasSameAxes(before[0], now));
  // What is drawn stays where it is in the view, and so does what is measured from there.
  if (const QORICst_var constraint = parts_.dimension->GetDimCst();
      constraint && isFromBehind_ && !CountDrawnLines(parts_))
    for (int i : {1, 2, 3}) MirrorOutline(constraint->GetElement(i));
  if (hasTurned_) CarryDrawing(parts_, *seen_, planes_, last_);
  return true;
}

// The place is beside the elements as they were when it was moved there. That of a round size stays in the view.
void DimensionComputation::FollowSinceMoved() {
  const bool hasMoved = parts_.properties->HasProperty(GetDimName(MovedProperty));
  if (!hasMoved || IsOnCircle(parts_.type) || !Draw(DrwOriginUpdate)) return;
  const auto& [start, end, vertex, from, to, centre] = last_.points.points;
  last_.position += parts_.type == DrwDimAngle ? description_.PtLDCC() - vertex : description_.Pt1LDR() - from;
}

void DimensionComputation::KeepOutlines() {
  if (IsOfOneElement(parts_.type)) outlines_[0] = ReturnToOutline(parts_, 1, ReadLine(parts_, OutlineProperty));
  if (parts_.type == DrwDimChamfer)
    for (int i : {2, 3}) ReturnToOutline(parts_, i, outlines_[0]);  // the edges beside the bevel
  if (parts_.type != DrwDimAngle) return;
  for (int i : {0, 1}) {
    const MeasuredLine before = arms_ ? arms_->arms[i].outline : MeasuredLine();
    outlines_[i] = ReturnToOutline(parts_, i + 1, before, [&](const QORMathVector& way) { return Leave(i, way); });
  }
}

std::optional<QORMathVector> DimensionComputation::Leave(int end, const QORMathVector& way) const {
  if (!seen_ || hasTurned_ || armsSeen_ || AreOfOneComponent(parts_, planes_)) return {};
  return planes_.Leave(*seen_, end, way);
}

// ---- The drawing

// Two parts of one shape may differ by less.
constexpr double sameShape = 2e-3;

QORMathPoint2D DimensionComputation::ShowPlace(int end) const {
  const QORMathPlane& plane = planes_.ends[end];
  return QORMathPoint2D() + Show(places_->ends[end].place - (plane.GetOrigin() - QORMathPoint()), plane);
}

bool DimensionComputation::IsChosenAnew() const {
  return parts_.type == DrwDimAngle ? !arms_ : IsByHand() && IsOnCircle(parts_.type);
}

std::optional<PlacesInShape> DimensionComputation::FindPlaces(PlacesInShape::Drawing drawing) const {
  const auto places = PlacesInShape::Read(parts_, drawing);
  const bool isThere = places && places->type == parts_.type && places->AreInPart();
  return isThere && !IsChosenAnew() && places->AreSeenFromThere(planes_) ? places : std::nullopt;
}

std::optional<PlacesInShape> DimensionComputation::FindPlaces() const {
  const auto last = FindPlaces(PlacesInShape::Last);
  return last ? last : FindPlaces(PlacesInShape::BeforeTurn);
}

void DimensionComputation::ReturnToArms() {
  armsBeforeTurn_ = MeasuredArms::Read(parts_, MeasuredArms::BeforeTurn);
  if (armsBeforeTurn_) armsSeen_ = FindPlaces(PlacesInShape::BeforeTurn);
  if (armsSeen_)
    arms_ = armsBeforeTurn_;
  else if (!armsBeforeTurn_)
    armsBeforeTurn_ = arms_;
}

bool DimensionComputation::IsAtPlaces() const {
  QORAnnDescription drawn = description_;
  const QORMathVector2D along = drawn.Pt2LDC() - drawn.Pt1LDC();
  QORMathPoint2D ends[] = {drawn.Pt1LDR(), drawn.Pt2LDR()};
  // A length may start at its other end.
  if (IsLength(parts_.type) && Show(places_->ends[0].along, planes_.ends[0]) * along < 0) std::swap(ends[0], ends[1]);
  for (int i : {0, 1}) {
    const QORMathPlane& plane = planes_.ends[i];
    const QORMathDirection2D direction = Show(places_->ends[i].along, plane);
    const QORMathVector2D away = ends[i] - ShowPlace(i);
    if (std::abs(Cross(along, direction)) > sameShape || std::abs(away * direction) > sameShape) return false;
  }
  return true;
}

// In the mirror image left is right, and what has a rank or an end there may have another one.
void DimensionComputation::ReturnToPlaces() {
  KeptRecords former(parts_);
  const MeasuredElement ends[] = {{parts_, 1}, {parts_, 2}};
  const MeasuredSides none;
  for (const QORAnnAssociativity& first : ListMirrored(ends[0].record))
    for (const QORAnnAssociativity& second : ListMirrored(ends[1].record)) {
      if (ends[0].connector) ends[0].connector->SetStoredAssociativity(first);
      if (ends[1].connector) ends[1].connector->SetStoredAssociativity(second);
      if (parts_.type == DrwDimDistance) ReturnToEnds(parts_, none);
      if (!Draw() || !IsAtPlaces()) continue;
      former.LetGo();
      if (IsAnyDistance(parts_.type)) sides_ = MeasuredEnds(parts_, description_, planes_, seen_, sides_).Describe();
      if (IsLength(parts_.type)) outlines_[0] = ReturnToOutline(parts_, 1, {});
      return;
    }
}

// Two holes part a ring in two, and only the way round tells which piece it is. That turns when the part becomes its
// mirror image in place, where nothing else shows it than the other piece, which is as long as this one was.
void DimensionComputation::FollowMirroredRing() {
  MeasuredElement ring(parts_, 1);
  PieceEnds ends(ring.record.RealA);
  const auto isAsLong = [this] { return std::abs(description_.GetValue() - asked_->GetValue()) < sameShape; };
  if (!ring.connector || !ring.record.IsLength || !ends.axis || !Draw() || isAsLong()) return;
  if (FAILED(ring.Measure(parts_)) || ring.flat.GetGeometryType() == d2Line) return;
  KeptRecords former(parts_);
  ends.Exchange();
  ring.record.RealA = ends.Pack();
  ring.connector->SetStoredAssociativity(ring.record);
  if (Draw() && isAsLong()) former.LetGo();
}

// The same on the rim of a part, between its notches. There it can't go over to the other piece.
bool DimensionComputation::HasLostRim() const {
  const double before = asked_->GetValue();
  const auto isAsLong = [before](double length) { return std::abs(length - before) < sameShape; };
  if (!IsUpdate() || parts_.type != DrwDimLengthCircular || isAsLong(description_.GetValue())) return false;
  const MeasuredElement rim(parts_, 1);
  if (!FollowsPart(rim.connector) || !rim.record.IsLength) return false;
  const QORIBRepAccess_var access = QORIConnector_var(rim.connector)->GiveReferenceObject();
  const QOREdge_var edge = access ? access->GetCell() : nullptr;
  const QORCircle_var whole = edge ? QORCreateWholeCurve(edge->GetCurve()) : QORCurve_var();
  if (!whole) return false;
  const QORListValQORBaseUnknown_var pieces = access->ListPieces();
  const auto ranges = PieceEnds::ListRanges({pieces.begin(), pieces.end()}, whole);
  const auto wasFrom = [&](std::uint32_t start, std::uint32_t end) {
    const auto range = FindRangeFrom(ranges, start, end, QORGetTurn(whole));
    return range && isAsLong((range->second - range->first) * whole->GetRadius());
  };
  const PieceEnds ends(rim.record.RealA);
  return wasFrom(ends.start, ends.end) || wasFrom(ends.end, ends.start);
}

// Within one part nothing else can have changed its value.
bool DimensionComputation::HasLostPlaces() const {
  if (!places_ || !places_->ends[0].isCarried || !places_->ends[1].isCarried || !AreOfOneComponent(parts_, planes_))
    return false;
  QORAnnDescription drawn = description_;
  if (parts_.type == DrwDimChamfer) QORDrwDimServices::GetValueFromCst(parts_.dimension, drawn, origin_);
  return std::abs(drawn.GetValue() - places_->value) > sameShape;
}

void DimensionComputation::PrepareAngle() {
  const bool isTrue =
      parts_.GetModes().representation == DrwDimTrueDimRep && parts_.GetConfiguration().IsEffective(SinceTrueAngles);
  Positioning& wanted = last_.positioning;
  wanted.mode = isTrue ? DimPosNone : DimPosBoth;
  if (!isTrue) {
    wanted.shift = last_.points.points[2].DistanceTo(last_.points.points[0]);  // the radius of the arc
    // From behind, a line may start at its other end.
    if (!hasTurned_ && !QORDrwDimServices::DimensionInASystem(parts_.dimension))
      description_.arcPlace = ReadArcPlace(parts_, wanted.shift);
  }
  sector_ = last_.sector;
  representation_->SetAngleCreationMode(sector_);
}

// What a partial length measures between. E_FAIL: its limits make no sense any more.
HRESULT DimensionComputation::FindLimits() {
  if (!QORAnnPartialDimManager::CanBePartial(parts_.type)) return S_OK;
  const QORIView_var& view = parts_.GetView();
  QORAnnPartialDimManager partial(parts_.dimension);
  QORAnnLimitingPoints* found = nullptr;
  if (partial.IsPartialDimValid(view))
    partial.GetLimitingPoints(view, &found);
  else if (partial.IsPartialDimDegenerated(view))
    return E_FAIL;
  limits_.reset(found);
  return S_OK;
}

HRESULT DimensionComputation::Prepare(const QORIDrwDimRepresentation_var& representation, const DimensionParts& parts,
                                      const QORMathPoint2D& position, const Positioning& wanted,
                                      QORAnnLimitingPoints* limits, const std::optional<GivenDirection>& given) {
  constexpr double defaultOffset = 5.0;  // of a line that nothing else places
  int measuring = DrwDimNoMeasure, lying = DrwDimNoRep;
  QORMathVector2D direction;
  const HRESULT directed = parts.model.GetMeasuringModesAndDirection(&measuring, &lying, &direction.x);
  if (FAILED(directed) && direction == QORMathVector2D()) return directed;
  if (given) {
    measuring = lying = given->lineMode;
    direction = given->vector;
  }
  const QORMathPoint2D directionPoint(direction.x, direction.y);
  representation->SetMeasuringParameter(parts.GetValue());
  double slant = 0;
  if (const QORIDrwDimExtensionLineLinear_var linear = parts.extension; linear && SUCCEEDED(linear->GetSlant(&slant)))
    representation->SetAngle(slant);
  const HRESULT result =
      representation->SetCreationData(&position, measuring, lying, &directionPoint, limits, defaultOffset);
  return FAILED(result) ? result : representation->SetPositioning(wanted.mode, wanted.domain, wanted.shift);
}

bool DimensionComputation::Draw(QORDrwDimBuildOrigin origin) {
  description_ = *asked_;
  QORMathPoint2D position = placeOutside_.value_or(last_.position);
  // Radii are placed where the view shows them, everything else where it lies in the part.
  if (!placeOutside_ && IsOnCircle(parts_.type)) position = FindUnbroken(parts_, position);
  return SUCCEEDED(Prepare(representation_, parts_, position, last_.positioning, limits_.get(),
                           keptDirection_ ? keptDirection_ : last_.direction)) &&
         SUCCEEDED(representation_->ComputeDescription(description_, origin)) && IsFinite(description_);
}

// ---- The same side

bool DimensionComputation::ReturnToSide() {
  if (IsAnyDistance(parts_.type) && !FindEnds()) return false;
  // First of all: at another end its line runs another way.
  if (ends_ && (hasMoved_ || IsUpdate()) && ends_->ReturnToSides()) {
    ReturnToEnds(parts_, sides_);  // the other outline of a cone may run the other way
    if (!Draw()) return false;
    ends_.emplace(parts_, description_, planes_, seen_, sides_);
    // An arc without the side that is looked for may have answered with its only one.
    if (ends_->ReturnToSides()) return false;
  }
  const bool isShownElsewhere = hasMoved_ && origin_ == DrwOriginPaste;
  if (IsPlacedByElement(last_.positioning.mode) && (IsUpdate() || isShownElsewhere)) {
    const bool isOnOther = HasChangedSides(parts_, last_.points, description_);
    if (isOnOther) last_.positioning.shift = -last_.positioning.shift;
    if (!hasTurned_) placeOutside_ = FindPlaceOutside(parts_, last_.points, description_);
    if (isOnOther || placeOutside_) {
      if (!Draw(placeOutside_ ? DrwOriginOwnGeometry : origin_)) return false;
      if (ends_) ends_.emplace(parts_, description_, planes_, seen_, sides_);
    }
  }
  return !ends_ || !ends_->IsAnotherDistance();
}

bool DimensionComputation::DrawOnSide() {
  KeptRecords former(parts_);
  const LastDrawing last = last_;
  if (Draw() && ReturnToSide()) {
    former.LetGo();
    return true;
  }
  last_ = last;
  placeOutside_.reset();
  keptDirection_.reset();
  ends_.reset();
  return false;
}

// The cap of a lens has only one of its sides. As it turns, that shows where the other one would have been: only once
// it is drawn there can anybody tell whether it is the one that was measured.
bool DimensionComputation::DrawOnOtherSides() {
  if (parts_.type != DrwDimDistance || !isOfPart_ || !(hasMoved_ || IsUpdate())) return false;
  const MeasuredElement ends[] = {{parts_, 1}, {parts_, 2}};
  const auto hasSide = [&](int i) { return ends[i].connector && ends[i].record.IsOnSide() && sides_.sides[i]; };
  constexpr bool choices[][2] = {{true, true}, {true, false}, {false, true}};
  for (const auto& isChosen : choices) {
    if ((isChosen[0] && !hasSide(0)) || (isChosen[1] && !hasSide(1))) continue;
    KeptRecords former(parts_);
    for (int i : {0, 1})
      if (isChosen[i]) ExchangeSides(ends[i].connector, &QORAnnAssociativity::Side, siLeft, siRight);
    if (!DrawOnSide()) continue;
    former.LetGo();
    return true;
  }
  return false;
}

// Circles, and the line of an edge, are measured as well on another edge that shows in its place, and what is round on
// another piece of its wall. Looked at another way, that may show another circle.
bool DimensionComputation::NeedsLostEdge() const {
  if (!parts_.IsTrueSize()) {
    const bool isSeenAlike = !seen_ || seen_->ends[0].GetNormal().IsParallel(planes_.ends[0].GetNormal());
    const bool isOnWall = parts_.type == DrwDimRadiusCylinder || parts_.type == DrwDimDiameterCylinder;
    if ((IsOnCircle(parts_.type) || isOnWall || parts_.type == DrwDimChamfer) && isSeenAlike) return false;
    if (parts_.type == DrwDimAngle || parts_.type == DrwDimDistance) return false;  // its arms or ends have told
  }
  const QORICst_var constraint = parts_.dimension->GetDimCst();
  if (!constraint) return false;
  return std::ranges::any_of(constraint->GetElementList(), [](const QORIDrwConnector_var& connector) {
    return connector && QORCntrTopoUtilities::IsShownByOther(connector);
  });
}

// Its line has to run the right way before anybody can tell on which side it stands.
bool DimensionComputation::FindEnds() {
  ends_.emplace(parts_, description_, planes_, seen_, sides_);
  if (parts_.type != DrwDimDistance) return true;  // its line runs where it is shortest
  const std::optional<QORMathVector2D> along = ends_->FindDirection(last_.points);
  if (!along) return true;
  keptDirection_ = {DrwDimDirectionRep, *along};
  if (!Draw()) return false;
  ends_.emplace(parts_, description_, planes_, seen_, sides_);
  return true;
}

bool DimensionComputation::DrawSector(int sector) {
  sector_ = sector;
  representation_->SetAngleCreationMode(sector);
  return Draw();
}

// Where nothing but the drawing tells.
int DimensionComputation::FindSector() {
  const int present = sector_;
  if (hasTurned_) {
    const DrawnAngle before(parts_.GetValue(), last_.points);
    // From aslant, another sector only happens to look like it, as all four of a cone with square sides do.
    const bool isSeenAlike = planes_.Carry(*seen_, 0).GetNormal().IsParallel(planes_.view.GetNormal());
    return FindSectorLike(before, DrawnAngle(description_), present, [&](int sector) {
      return isSeenAlike && DrawSector(sector) ? std::optional(DrawnAngle(description_)) : std::nullopt;
    });
  }
  if (!IsUpdate() || hasOtherSector_) return present;
  return FindSectorPastParallel(parts_, last_.points, description_, present).value_or(present);
}

bool DimensionComputation::ReturnToSector() {
  if (!hasTurned_ && CountDrawnLines(parts_) == 2) arms_.reset();  // their own directions tell more
  std::optional<int> sector;
  if (arms_) {
    const MeasuredAngle drawn(parts_, description_, sector_);
    if (drawn.NeedsLostEdge(*arms_)) return false;
    MeasuredAngle::Moves moves{{}, {}, AreOfOneComponent(parts_, planes_), isFromBehind_};
    for (int i : {0, 1}) {
      const QORMathVector& along = arms_->arms[i].line.along;
      moves.stayed[i] = Leave(i, along).value_or(along);
      const auto isFrom = [&](const QORMathVector& sight) {
        return (sight - planes_.ends[i].GetNormal()).Norm() < LengthTolerance;
      };
      moves.isSeenAlike[i] =
          armsSeen_ ? isFrom(armsSeen_->ends[i].sight) : !seen_ || isFrom(seen_->ends[i].GetNormal());
    }
    if (armsSeen_) moves.isFromBehind = !moves.isSeenAlike[0] && !moves.isSeenAlike[1];
    sector = drawn.FindSector(*arms_, moves);
  }
  const bool isKnown = sector.has_value();
  if (!isKnown) sector = FindSector();
  const bool isOneArmTurned = (*sector ^ sector_) % 2;
  const double before = std::cos(description_.GetValue());
  if (*sector != sector_ && !DrawSector(*sector)) return false;
  // Lines that show as one have their arms on either side of the gap between them, whatever they had on the part.
  if (isOneArmTurned && std::abs(before + std::cos(description_.GetValue())) > LengthTolerance) return false;
  // Half of a symmetric angle shows twice what it measures, which has to stay within a full turn.
  QORDrwDimAngleSector rest;
  if (parts_.isHalf && description_.GetValue() > QORPI &&
      SUCCEEDED(QORDrwDimServices::GetComplementaryAngleSector(static_cast<QORDrwDimAngleSector>(sector_), rest)))
    return DrawSector(rest);
  if (isKnown || !arms_) return true;
  const int other = MeasuredAngle(parts_, description_, sector_).KeepReflex(*arms_);
  return other == sector_ || DrawSector(other);
}

// ---- For the next one

void DimensionComputation::Remember() {
  records_.LetGo();
  if (isOfPart_) RememberPlaces();
  if (ends_ && (hasMoved_ || !IsByHand())) ends_->Describe().Store(parts_);
  int before = DrwDimNoSector;
  if (parts_.type == DrwDimAngle) parts_.dimension->GetAngleSector(before);
  if (sector_ != before) parts_.dimension->SetAngleSector(sector_);
  StoreWays(parts_, description_, sector_, arms_, outlines_);
  if (isOfPart_ && (hasMoved_ || !seen_ || !std::ranges::equal(seen_->cuts, planes_.cuts))) planes_.Store(parts_);
  if (isOfPart_) StoreFaceNames(parts_);
  RememberPlace();
  if (isOfPart_) StoreDirection(parts_, planes_);
}

void DimensionComputation::RememberPlaces() {
  std::optional<PlacesInShape> former = PlacesInShape::Read(parts_, PlacesInShape::BeforeTurn);
  if (!former) former = PlacesInShape::Read(parts_, PlacesInShape::Last);
  if (!former && hasMoved_) former = FindLastPlaces(parts_);
  PlacesInShape::Forget(parts_);
  if (!former || IsChosenAnew() || !former->AreInPart() || former->AreSeenFromThere(planes_)) return;
  std::ranges::copy(former->ends, former->drawn);
  former->Store(parts_, PlacesInShape::BeforeTurn);
  if (armsBeforeTurn_) armsBeforeTurn_->Store(parts_, MeasuredArms::BeforeTurn);
}

void DimensionComputation::RememberFirst(const DimensionParts& parts, QORAnnDescription& description) {
  StorePlaceOutside(parts, description);
  const bool isOfPart = IsOfPart(parts);
  const SeenPlanes planes = isOfPart ? SeenPlanes::Find(parts) : SeenPlanes();
  if (isOfPart) planes.Store(parts);
  if (isOfPart) StoreDirection(parts, planes);
  const MeasuredSides none;
  if (IsAnyDistance(parts.type)) MeasuredEnds(parts, description, planes, {}, none).Describe().Store(parts);
  MeasuredSize(parts).Remember(description.Pt2LDC());
  int sector = DrwDimNoSector;
  if (parts.type == DrwDimAngle) parts.dimension->GetAngleSector(sector);
  MeasuredLine outlines[2];
  for (int i : {0, 1})
    if (IsOfOneElement(parts.type) || parts.type == DrwDimAngle) outlines[i] = ReturnToOutline(parts, i + 1, {});
  StoreWays(parts, description, sector, {}, outlines);
  if (isOfPart) StoreFaceNames(parts);
}

bool DimensionComputation::IsAsDrawn() {
  description_.SetOldPoints(last_.points.GetCoordinates());
  description_.SetValue(parts_.GetValue());
  if (parts_.type == DrwDimAngle) PrepareAngle();
  asked_ = description_;
  return SUCCEEDED(FindLimits()) && Draw() &&
         description_.Pt1LDC().DistanceTo(last_.points.points[0]) < LengthTolerance &&
         description_.Pt2LDC().DistanceTo(last_.points.points[1]) < LengthTolerance;
}

bool DimensionComputation::RememberOlder(QORDrwDimDimensionMdl& model) {
  const QORIDrwDimDimension_var dimension = model.GetImpl();
  QORIYqDimension_var drawing;  // none: it is being made
  if (!SeenPlanes::IsOlder(dimension) || FAILED(model.GetLegacyDimension(drawing))) return true;
  const DimensionParts parts(model);
  if (!parts.AreThere() || !IsOfPart(parts)) return true;
  if (QORDrwDimServices::IsDimAvailableForBuild(dimension) < DimElementsDrawn) return false;
  QORAnnDescription description(parts.type, parts.GetConfiguration()), present = description;
  QORMathPoint2D position;
  parts.annotation->GetPosition(position.x, position.y);
  const QORIDrwDimRepresentation_var representation = dimension->GetDimCst();
  if (representation && !DimensionComputation(parts, representation, DrwOriginUpdate, position, present).IsAsDrawn())
    return true;
  parts.GetPoints().PutInto(description);
  description.SetValue(parts.GetValue());
  const QORUnrecorded stays;  // whoever loads something has changed nothing since the last step
  RememberFirst(parts, description);
  return true;
}

void DimensionComputation::RememberPlace() {
  const Positioning& wanted = last_.positioning;
  Positioning before, found;
  before.mode = parts_.line->GetPositioning(before.shift, before.domain);
  if (IsPlacedByElement(wanted.mode) && IsUpdate() && seen_)
    KeepPlaceOutside(parts_, last_.points, description_);
  else if (IsPlacedByElement(wanted.mode))
    StorePlaceOutside(parts_, description_);
  representation_->GetPositioning(found.mode, found.domain, found.shift);
  QORDrwBrokenViewServices::AdjustDimForBrokenView(parts_.GetView(), parts_.dimension, description_);

  const QORMathPoint2D &start = description_.Pt1LDC(), &end = description_.Pt2LDC(), (&old)[6] = last_.points.points;
  const bool mayBeReadAnew = IsOnCircle(parts_.type) || (IsUpdate() && IsPlacedByElement(wanted.mode));
  const bool isReadFromOtherEnd = mayBeReadAnew && HasArrowElsewhere(parts_, old[1] - old[0], end - start);
  // An arc runs counter-clockwise, and comes to its elements in the other order once they are mirrored.
  const bool runsOtherWay = parts_.type == DrwDimAngle && IsReversedSector(drawnSector_) != IsReversedSector(sector_) &&
                            QORDrwDimServices::DimensionInASystem(parts_.dimension);
  if (isReadFromOtherEnd != last_.isReadFromOtherEnd || runsOtherWay) MirrorOffset(parts_);
  if (hasTurned_ && last_.direction) TurnLine(parts_, *last_.direction);
  if (hasTurned_) StorePosition(parts_, last_.position);
  if (parts_.type == DrwDimAngle) {
    const double radius = description_.PtLDCC().DistanceTo(start);
    const bool isStored = asked_->arcPlace.end && std::abs(radius - wanted.shift) < LengthTolerance;
    const bool isFree = !QORDrwDimServices::DimensionInASystem(parts_.dimension);
    const double formerRadius = old[2].DistanceTo(old[0]);
    if (!isFree && std::min(formerRadius, radius) > LengthTolerance) ScaleOffset(parts_, radius / formerRadius);
    if (!isStored) StoreArcPlace(parts_, isFree ? description_.arcPlace : QORAnnArcPlace(), radius);
  }
  // A round size that is measured along an axis now stood at its position. From here on it follows its circle.
  const bool hasGotAxis = found.mode == DimPosNone && GetTypeWithoutAxis(parts_.type) != parts_.type;
  if (hasGotAxis) parts_.line->SetPositioningMode(DimPosFirst);
  if (found.shift != before.shift && std::isfinite(found.shift))
    WriteProperty(parts_.properties, ShiftProperty, found.shift);
  if (found.domain != before.domain) WriteProperty(parts_.properties, DomainProperty, found.domain);
  const bool isElsewhere = start.DistanceTo(old[0]) > LengthTolerance || end.DistanceTo(old[1]) > LengthTolerance;
  if (!isElsewhere || !IsPlacedByElement(found.mode) || IsByHand()) return;
  StorePosition(parts_, QORDrwBrokenViewServices::FindKeptPosition(parts_.dimension, start));
}
