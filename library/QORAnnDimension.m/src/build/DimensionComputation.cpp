#include "library/QORAnnDimension.m/LocalInterfaces/DimensionComputation.h"

#include <algorithm>
#include <cmath>

#include "host/features/undo.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FaceNames.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FormerArms.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FormerPlaces.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FormerSides.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredSize.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOnBend.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOutside.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// ---- What it is measured on

// The rim of a pin on a ridge bends with that. Along the pin it shows as the one circle, along the ridge as another,
// and between them a short piece may look like one.
bool ShowsOtherCircle(const DimensionParts& parts, const MovedSince& since) {
  if (parts.type != DrwDimDistance || !since.then) return false;
  for (int i : {0, 1}) {
    MeasuredElement end(parts, i + 1);
    const bool isOnCircle = end.record.CurvePoint == apCenter || end.record.IsOnSide();
    if (!isOnCircle || since.then->ends[i].GetNormal().IsParallel(since.now.ends[i].GetNormal())) continue;
    end.Measure(parts);
    const QORAnn2DType shown = end.flat.GetGeometryType();
    if ((shown == d2Circle || shown == d2Ellipse) && end.inSpace.GetGeometryType() == d3Curve) return true;
  }
  return false;
}

// What is drawn stays where it is in the view, and so does what is measured from there.
void MirrorOutlines(const DimensionParts& parts) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  if (!constraint || CountDrawnLines(parts)) return;
  for (int i : {1, 2, 3}) MirrorOutline(constraint->GetElement(i));
}

// Circles, and the line of an edge, are measured as well on another edge that shows in its place, and what is round on
// another piece of its wall. Looked at another way, that may show another circle.
bool NeedsLostEdge(const Redrawing& drawing) {
  if (!drawing.isOfPart) return false;
  const DimensionParts& parts = drawing.parts;
  const MovedSince& since = drawing.since;
  if (!parts.IsTrueSize()) {
    const bool isSeenAlike = !since.then || since.then->ends[0].GetNormal().IsParallel(since.now.ends[0].GetNormal());
    const bool isOnWall = parts.type == DrwDimRadiusCylinder || parts.type == DrwDimDiameterCylinder;
    if ((IsOnCircle(parts.type) || isOnWall || parts.type == DrwDimChamfer) && isSeenAlike) return false;
    if (parts.type == DrwDimAngle || parts.type == DrwDimDistance) return false;  // its arms or ends have told
  }
  const QORICst_var constraint = parts.dimension->GetDimCst();
  if (!constraint) return false;
  return std::ranges::any_of(constraint->GetElementList(), [](const QORIDrwConnector_var& connector) {
    return connector && QORCntrTopoUtilities::IsShownByOther(connector);
  });
}

// ---- Where its line has come to stand

// Its position tells how far the breaks of the view move the line.
void ShowInBrokenView(const Redrawing& drawing) {
  const DimensionParts& parts = drawing.parts;
  if (drawing.since.hasTurned) StorePosition(parts, drawing.last.position);
  QORDrwBrokenViewServices::AdjustDimForBrokenView(parts.GetView(), parts.dimension, drawing.drawn);
}

void StorePositioning(const Redrawing& drawing) {
  const DimensionParts& parts = drawing.parts;
  const Positioning now = drawing.GetPositioning();
  Positioning before;
  parts.line->GetPositioning(before.shift, before.domain);
  if (now.shift != before.shift && std::isfinite(now.shift)) WriteProperty(parts.properties, ShiftProperty, now.shift);
  if (now.domain != before.domain) WriteProperty(parts.properties, DomainProperty, now.domain);
}

void RememberArc(const Redrawing& drawing, const FormerArms& arms) {
  const DimensionParts& parts = drawing.parts;
  const LastDrawing& last = drawing.last;
  const bool isFree = !QORDrwDimServices::DimensionInASystem(parts.dimension);
  ShowInBrokenView(drawing);
  // An arc runs counter-clockwise, and comes to its elements in the other order once they are mirrored.
  if (last.isReadFromOtherEnd || arms.HaveChangedOrder()) MirrorOffset(parts);
  const double radius = drawing.drawn.PtLDCC().DistanceTo(drawing.drawn.Pt1LDC());
  const double formerRadius = last.points.points[2].DistanceTo(last.points.points[0]);
  if (!isFree && std::min(formerRadius, radius) > LengthTolerance) ScaleOffset(parts, radius / formerRadius);
  const bool isStored = drawing.GetArcPlace().end && std::abs(radius - last.positioning.shift) < LengthTolerance;
  if (!isStored) StoreArcPlace(parts, isFree ? drawing.drawn.arcPlace : QORAnnArcPlace(), radius);
  StorePositioning(drawing);
}

// The place that the breaks of the view move the line by. Stored as its position, it has them do the same next time.
QORMathPoint2D FindPlaceOnLine(const Redrawing& drawing) {
  const QORMathPoint2D &start = drawing.drawn.Pt1LDC(), &end = drawing.drawn.Pt2LDC();
  if (!QORDrwBrokenViewServices::IsViewBroken(drawing.parts.GetView())) return start;
  const QORMathLine2D line(start, end - start);
  return line.EvalPoint(line.Project(drawing.last.position));
}

void RememberLine(const Redrawing& drawing) {
  const DimensionParts& parts = drawing.parts;
  const LastDrawing& last = drawing.last;
  const bool isBesideElement = IsPlacedByElement(last.positioning.mode);
  if (isBesideElement && drawing.IsUpdate() && drawing.since.then)
    KeepPlaceOutside(parts, last.points, drawing.drawn);
  else if (isBesideElement)
    StorePlaceOutside(parts, drawing.drawn);
  const QORMathPoint2D place = FindPlaceOnLine(drawing);
  ShowInBrokenView(drawing);

  const QORMathPoint2D &start = drawing.drawn.Pt1LDC(), &end = drawing.drawn.Pt2LDC();
  const auto& [oldStart, oldEnd, centre, from, to, otherCentre] = last.points.points;
  const bool mayBeReadAnew = IsOnCircle(parts.type) || (drawing.IsUpdate() && isBesideElement);
  const bool isReadFromOtherEnd = mayBeReadAnew && HasArrowElsewhere(parts, oldEnd - oldStart, end - start);
  if (isReadFromOtherEnd != last.isReadFromOtherEnd) MirrorOffset(parts);
  if (last.direction) TurnLine(parts, *last.direction);
  StorePositioning(drawing);

  // A round size that is measured along an axis now stood at its position. From here on it follows its circle.
  const int mode = drawing.GetPositioning().mode;
  const bool hasGotAxis = mode == DimPosNone && GetTypeWithoutAxis(parts.type) != parts.type;
  if (hasGotAxis) parts.line->SetPositioningMode(DimPosFirst);
  const bool isElsewhere = start.DistanceTo(oldStart) > LengthTolerance || end.DistanceTo(oldEnd) > LengthTolerance;
  if (isElsewhere && IsPlacedByElement(mode) && !drawing.IsByHand())
    StorePosition(parts, IsOnCircle(parts.type) ? start : place);
}

// ---- The computation

// The radius of a bend stays at the place of that where it is measured.
void FollowBend(Redrawing& drawing, const MeasuredBend& bend, const FormerPlaces& places) {
  if (places.AreShown()) {
    drawing.last.position = places.Show(0);
    StorePosition(drawing.parts, drawing.last.position);
  } else if (!drawing.since.hasTurned) {
    CarryAlongBend(drawing.parts, bend, drawing.last);
  }
}

bool ComputeAngle(Redrawing& drawing) {
  FormerArms arms(drawing);
  const FormerPlaces places(drawing, !arms.AreKnown());
  if (drawing.IsByHand()) drawing.FollowSinceMoved();
  if (!arms.Draw() || NeedsLostEdge(drawing) || places.HaveLostValue(drawing)) return false;

  if (places.Remember(drawing)) arms.RememberBeforeTurn();
  arms.Remember();
  RememberArc(drawing, arms);
  return true;
}

// Of a length, size or distance.
bool ComputeLine(Redrawing& drawing) {
  const DimensionParts& parts = drawing.parts;
  MeasuredLine outline;
  if (parts.type == DrwDimDistance) ReturnToOutlines(parts);
  if (IsOfOneElement(parts.type)) outline = ReturnToOutline(parts, 1, ReadLine(parts, OutlineProperty));
  if (parts.type == DrwDimChamfer)
    for (int i : {2, 3}) ReturnToOutline(parts, i, outline);  // the edges beside the bevel
  if (!drawing.FindLimits()) return false;

  const MeasuredSize size(parts);
  const FormerPlaces places(drawing, drawing.IsByHand() && IsOnCircle(parts.type));
  if (drawing.IsUpdate() && size.GetBend().shown.GetObject()) FollowBend(drawing, size.GetBend(), places);
  if (drawing.IsByHand()) drawing.FollowSinceMoved();

  MeasuredSides sides = MeasuredSides::Read(parts);
  if (IsAnyDistance(parts.type) && places.ReturnTo(drawing))
    sides = MeasuredEnds(parts, drawing.drawn, drawing.since.now, drawing.since.then, sides).Describe();
  if (IsLength(parts.type) && places.ReturnTo(drawing)) outline = ReturnToOutline(parts, 1, {});
  if (IsLength(parts.type) && drawing.IsUpdate()) FollowMirroredRing(drawing);
  // Only now: the constraint still has the ends that were tried last.
  if (drawing.isOfPart && parts.type == DrwDimDistance) ReturnToEnds(parts, sides);

  FormerSides line(drawing, sides);
  if (!line.Draw() || !size.IsAsItWasMade(drawing.drawn.GetValue()) || NeedsLostEdge(drawing) ||
      places.HaveLostValue(drawing) || HasLostRim(drawing) || HasLostPiece(drawing))
    return false;

  places.Remember(drawing);
  size.Remember(drawing.drawn.Pt2LDC());
  line.Remember();
  if (IsOfOneElement(parts.type)) StoreLine(parts, OutlineProperty, outline);
  if (drawing.isOfPart) StoreUpwards(parts, drawing.drawn);
  RememberLine(drawing);
  return true;
}

}  // namespace

HRESULT ComputeAgain(const DimensionParts& parts, const QORIDrwDimRepresentation_var& representation,
                     QORDrwDimBuildOrigin origin, const QORMathPoint2D& position, QORAnnDescription& description) {
  const MovedSince since(parts, origin);
  if (ShowsOtherCircle(parts, since)) return E_FAIL;
  KeptRecords records(parts);
  if (since.isFromBehind) MirrorOutlines(parts);
  Redrawing drawing(parts, representation, origin, position, since, description);
  if (!(parts.type == DrwDimAngle ? ComputeAngle(drawing) : ComputeLine(drawing))) return E_FAIL;

  records.LetGo();
  if (!drawing.isOfPart) return S_OK;
  const SeenPlanes& now = since.now;
  if (since.hasMoved || !since.then || !std::ranges::equal(since.then->cuts, now.cuts)) now.Store(parts);
  StoreFaceNames(parts);
  StoreDirection(parts, StoredPoints(description), now);
  return S_OK;
}

void RememberNewDimension(const DimensionParts& parts, QORAnnDescription& description) {
  StorePlaceOutside(parts, description);
  const bool isOfPart = parts.IsOfPart();
  const SeenPlanes planes = isOfPart ? SeenPlanes::Find(parts) : SeenPlanes();
  if (IsAnyDistance(parts.type)) MeasuredEnds(parts, description, planes, {}, {}).Describe().Store(parts);
  MeasuredSize(parts).Remember(description.Pt2LDC());
  if (IsOfOneElement(parts.type)) StoreLine(parts, OutlineProperty, ReturnToOutline(parts, 1, {}));
  if (parts.type == DrwDimAngle) FormerArms::RememberFirst(parts, description);
  if (!isOfPart) return;
  if (parts.type != DrwDimAngle) StoreUpwards(parts, description);
  planes.Store(parts);
  StoreFaceNames(parts);
  StoreDirection(parts, StoredPoints(description), planes);
}

// Whether its elements are where it was drawn last.
static bool IsAsDrawn(const DimensionParts& parts, const QORIDrwDimRepresentation_var& representation) {
  QORAnnDescription description(parts.type, parts.GetConfiguration());
  QORMathPoint2D position;
  parts.annotation->GetPosition(position.x, position.y);
  Redrawing drawing(parts, representation, DrwOriginUpdate, position, {}, description);
  const auto& [start, end, centre, from, to, otherCentre] = drawing.last.points.points;
  return drawing.FindLimits() && drawing.Draw() && description.Pt1LDC().DistanceTo(start) < LengthTolerance &&
         description.Pt2LDC().DistanceTo(end) < LengthTolerance;
}

bool RememberOlderDimension(QORDrwDimDimensionMdl& model) {
  const QORIDrwDimDimension_var dimension = model.GetImpl();
  QORIYqDimension_var drawing;  // none: it is being made
  if (!SeenPlanes::IsOlder(dimension) || FAILED(model.GetLegacyDimension(drawing))) return true;
  const DimensionParts parts(model);
  if (!parts.AreThere() || !parts.IsOfPart()) return true;
  if (QORDrwDimServices::IsDimAvailableForBuild(dimension) < DimElementsDrawn) return false;
  const QORIDrwDimRepresentation_var representation = dimension->GetDimCst();
  if (representation && !IsAsDrawn(parts, representation)) return true;
  QORAnnDescription description(parts.type, parts.GetConfiguration());
  parts.GetPoints().PutInto(description);
  description.SetValue(parts.GetValue());
  const QORUnrecorded stays;  // whoever loads something has changed nothing since the last step
  RememberNewDimension(parts, description);
  return true;
}
