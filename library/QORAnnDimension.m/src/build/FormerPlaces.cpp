/*
 * Recognizes whether a shape is seen again from where a former drawing showed it, and returns the
 * dimension to the places it had there. FormerPlaces picks a usable record when it is made;
 * ReturnTo then tries variants of the element records until a drawing ends at those places,
 * HaveLostValue compares the value, and Remember keeps the record from before a turn. The free
 * functions do similar work from the measured value and the pieces of an edge or face: one
 * exchanges the piece of a ring, the others report that a rim or piece is no longer the one
 * measured.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/FormerPlaces.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <tuple>

#include "host/modeler/operators.h"
#include "host/part/brep_access.h"
#include "interfaces/connector.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FaceNames.h"
#include "library/QORAnnDimension.m/LocalInterfaces/GivenDirection.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"

namespace {

// Two parts of one shape may differ by less.
constexpr double sameShape = 2e-3;

// All that the record of an element may be called in the mirror image of its part, first as it was.
std::vector<QORAnnAssociativity> ListMirrored(const QORAnnAssociativity& record) {
  constexpr std::tuple<int QORAnnAssociativity::*, int, int> pairs[] = {
      {&QORAnnAssociativity::CurvePoint, apExtremity1, apExtremity2},
      {&QORAnnAssociativity::Side, siLeft, siRight},
      {&QORAnnAssociativity::Contour, ctLeft, ctRight},
      {&QORAnnAssociativity::SubElement, QORAnnWTorus::LeftSection, QORAnnWTorus::RightSection}};
  // Each field that names one of a pair doubles the list: a record with an extremity and a side
  // gives four entries, and eight if it also names a piece with an axis. The unchanged record
  // stays first, so ReturnTo tries it first.
  std::vector<QORAnnAssociativity> all{record};
  for (const auto& [field, one, other] : pairs) {
    if (record.*field != one && record.*field != other) continue;
    // The count is taken before the loop, as the list grows within it.
    for (std::size_t i = 0, count = all.size(); i < count; ++i)
      all.emplace_back(all[i]).*field = record.*field == one ? other : one;
  }
  PieceEnds ends(record.RealA);
  if (ends.axis) {  // it may be the other piece between them
    ends.Exchange();
    for (std::size_t i = 0, count = all.size(); i < count; ++i) all.emplace_back(all[i]).RealA = ends.Pack();
  }
  return all;
}

}  // namespace

// A record counts only if it is of the same dimension type, its places are still in the part and
// the view shows them from the same side.
std::optional<PlacesInShape> FindPlaces(const DimensionParts& parts, const SeenPlanes& now,
                                        PlacesInShape::Drawing drawing) {
  const auto places = PlacesInShape::Read(parts, drawing);
  const bool isThere = places && places->type == parts.type && places->AreInPart() && places->AreSeenFromThere(now);
  return isThere ? places : std::nullopt;
}

// The latest record is preferred to the one from before a turn. Where none is usable places_ stays
// empty, and ReturnTo and HaveLostValue then return false.
FormerPlaces::FormerPlaces(const Redrawing& drawing, bool isChosenAnew)
    : parts_(drawing.parts), planes_(drawing.since.now), isChosenAnew_(isChosenAnew) {
  const bool hasStayedInView = drawing.since.hasTurned && IsLeftToView(parts_);  // while its component turned
  if (isChosenAnew || !drawing.isOfPart || hasStayedInView) return;
  places_ = FindPlaces(parts_, planes_, PlacesInShape::Last);
  if (!places_) places_ = FindPlaces(parts_, planes_, PlacesInShape::BeforeTurn);
  if (places_ && IsAnyDistance(parts_.type) && HavePassed()) places_.reset();
}

// Where another assembly has the components in another order, as its other hand does, the same places of these are on
// their other sides.
bool FormerPlaces::HavePassed() const {
  // With a remembered direction of (1, 0), a second end now 5 to the left of the first gives -5
  // and has passed it. Ends that merely coincide give 0 and have not.
  return (Show(1) - Show(0)) * ::Show(places_->ends[0].along, planes_.ends[0]) < -sameShape;
}

QORMathPoint2D FormerPlaces::Show(int end) const {
  const QORMathPlane& plane = planes_.ends[end];
  return QORMathPoint2D() + ::Show(places_->ends[end].place - (plane.GetOrigin() - QORMathPoint()), plane);
}

// Only the offset along the measured direction counts, as an extension line may start anywhere
// across it. For a remembered end at (10, 0) and the direction (1, 0), an end at (10, 3) matches,
// but one at (10.01, 0) is 0.01 off and does not.
bool FormerPlaces::AreEndsOf(const Redrawing& drawing) const {
  QORAnnDescription& drawn = drawing.drawn;
  const QORMathVector2D along = drawn.Pt2LDC() - drawn.Pt1LDC();
  QORMathPoint2D ends[] = {drawn.Pt1LDR(), drawn.Pt2LDR()};
  // A length may start at its other end.
  if (IsLength(parts_.type) && ::Show(places_->ends[0].along, planes_.ends[0]) * along < 0) std::swap(ends[0], ends[1]);
  for (int i : {0, 1}) {
    const QORMathDirection2D direction = ::Show(places_->ends[i].along, planes_.ends[i]);
    const QORMathVector2D away = ends[i] - Show(i);
    // The dimension line is not scaled to unit length, so the first test limits how far it strays
    // over its whole length, not its angle.
    if (std::abs(Cross(along, direction)) > sameShape || std::abs(away * direction) > sameShape) return false;
  }
  return true;
}

// In the mirror image left is right, and what has an end there may have another one. ReturnToTangency finds ranks.
bool FormerPlaces::ReturnTo(Redrawing& drawing) const {
  if (!places_) return false;
  // Only a drawing that matches lets go of the former records; every other way out leaves them in
  // the keeping of this object.
  KeptRecords former(parts_);
  const MeasuredElement ends[] = {{parts_, 1}, {parts_, 2}};
  for (const QORAnnAssociativity& first : ListMirrored(ends[0].record))
    for (const QORAnnAssociativity& second : ListMirrored(ends[1].record)) {
      if (ends[0].connector) ends[0].connector->SetStoredAssociativity(first);
      if (ends[1].connector) ends[1].connector->SetStoredAssociativity(second);
      // Comes after both records are set, as it works on the pair, and before the drawing that is
      // to show it.
      if (parts_.type == DrwDimDistance) ReturnToEnds(parts_, {});
      if (!drawing.Draw() || !AreEndsOf(drawing)) continue;
      former.LetGo();
      return true;
    }
  return false;
}

// Within one part nothing else can have changed it.
bool FormerPlaces::HaveLostValue(const Redrawing& drawing) const {
  if (!places_ || !places_->ends[0].isCarried || !places_->ends[1].isCarried || !AreOfOneComponent(parts_, planes_))
    return false;
  // A copy, since the value of a chamfer is written into it and the drawing itself has to stay as
  // it is.
  QORAnnDescription drawn = drawing.drawn;
  if (parts_.type == DrwDimChamfer) QORDrwDimServices::GetValueFromCst(parts_.dimension, drawn, drawing.origin);
  return std::abs(drawn.GetValue() - places_->value) > sameShape;
}

// Returns true only if a record from before the turn was stored. That is not done while the shape
// is still seen from there, nor when the elements were chosen anew.
bool FormerPlaces::Remember(const Redrawing& drawing) const {
  if (!drawing.isOfPart) return false;
  std::optional<PlacesInShape> former = PlacesInShape::Read(parts_, PlacesInShape::BeforeTurn);
  if (!former) former = PlacesInShape::Read(parts_, PlacesInShape::Last);
  if (!former && drawing.since.hasMoved) former = FindLastPlaces(parts_);
  // Forgetting has to wait until all the former records have been read above.
  PlacesInShape::Forget(parts_);
  if (!former || isChosenAnew_ || !former->AreInPart() || former->AreSeenFromThere(planes_)) return false;
  std::ranges::copy(former->ends, former->drawn);
  former->Store(parts_, PlacesInShape::BeforeTurn);
  return true;
}

// If the drawn length no longer agrees with the dimension's value, the other piece between the
// same two ends is tried, and kept only if it brings that value back.
void FollowMirroredRing(Redrawing& drawing) {
  const DimensionParts& parts = drawing.parts;
  MeasuredElement ring(parts, 1);
  PieceEnds ends(ring.record.RealA);
  const auto isAsLong = [&] { return std::abs(drawing.drawn.GetValue() - parts.GetValue()) < sameShape; };
  // The drawing comes before the comparison, which reads the value just drawn.
  if (!ring.connector || !ring.record.IsLength || !ends.axis || !drawing.Draw() || isAsLong()) return;
  if (FAILED(ring.Measure(parts)) || ring.flat.GetGeometryType() == d2Line) return;
  KeptRecords former(parts);
  ends.Exchange();
  ring.record.RealA = ends.Pack();
  ring.connector->SetStoredAssociativity(ring.record);
  if (drawing.Draw() && isAsLong()) former.LetGo();
}

// Reports a circular length whose value changed in an update although a piece of the former length
// still runs between its former ends. The record then no longer leads to the piece that was
// measured.
bool HasLostRim(const Redrawing& drawing) {
  const DimensionParts& parts = drawing.parts;
  const auto isAsLong = [&](double length) { return std::abs(length - parts.GetValue()) < sameShape; };
  const bool isOfRim = parts.type == DrwDimLengthCircular && !drawing.IsPartial();
  if (!drawing.IsUpdate() || !isOfRim || isAsLong(drawing.drawn.GetValue())) return false;
  const MeasuredElement rim(parts, 1);
  if (!FollowsPart(rim.connector) || !rim.record.IsLength) return false;
  const QORIBRepAccess_var access = QORIConnector_var(rim.connector)->GiveReferenceObject();
  const QOREdge_var edge = access ? access->GetCell() : nullptr;
  const QORCircle_var whole = edge ? QORCreateWholeCurve(edge->GetCurve()) : QORCurve_var();
  if (!whole) return false;
  const QORListValQORBaseUnknown_var pieces = access->ListPieces();
  const auto ranges = PieceEnds::ListRanges({pieces.begin(), pieces.end()}, whole);
  const auto wasFrom = [&](std::uint32_t start, std::uint32_t end) {
    const auto range = FindRangeFrom(ranges, start, end, QORGetTurn(whole));
    // The range is an angle, so a quarter turn at radius 10 is compared as a length of about
    // 15.708.
    return range && isAsLong((range->second - range->first) * whole->GetRadius());
  };
  const PieceEnds ends(rim.record.RealA);
  // Two ends on a circle bound two pieces, such as 90 and 270 degrees, and their order decides
  // which is meant. Both are tried.
  return wasFrom(ends.start, ends.end) || wasFrom(ends.end, ends.start);
}

namespace {

// What the measured piece of an edge or face ended at, when that was picked.
bool HasLostEnd(const QORIBRepAccess_var& access, const PieceEnds& ends) {
  // Without a numbered start, or with both ends at a joint, the numbers cannot be looked up on
  // neighbouring faces, so the access itself is asked about the corner.
  if (!ends.start || ends.AreAtJoint()) return access->HasLostCorner();
  const QORListValQORBaseUnknown_var pieces = access->ListPieces();
  // One missing end is enough. Each is tested alone, by making a pair of the same number twice.
  return std::ranges::any_of(std::array{ends.start, ends.end}, [&pieces](std::uint32_t end) {
    return std::ranges::none_of(pieces,
                                [end](const QORFace_var face) { return face && PieceEnds(end, end).LieOn(face); });
  });
}

// What is measured, as the view shows it.
struct ShownLine {
  double GetLength() const { return start.DistanceTo(end); }
  // How far an edge or face reaches along it, from its start.
  std::pair<double, double> FindReach(const QORBaseUnknown_var& cell) const {
    // The corners are measured along the line from its start: for a line from (0, 0) to (10, 0) a
    // corner at (12, 3) lies at 12, and one before the start is negative. A cell without corners
    // reaches from 0 to 0 and so counts as touching the start.
    const QORFace_var face = cell;
    std::vector<double> ways;
    for (const QOREdge_var edge : face ? face->ListEdges() : QORListValQORBaseUnknown_var{cell}) {
      QORVertex_var corners[2];
      edge->GetVertices(corners[0], corners[1]);
      for (const QORVertex_var& corner : corners) {
        if (!corner) continue;
        QORMathPoint2D seen;
        plane.Project(corner->GetPoint()->GetPoint(), seen.x, seen.y);
        ways.push_back((seen - start) * Unit(end - start));
      }
    }
    if (ways.empty()) return {};
    const auto [low, high] = std::ranges::minmax(ways);
    return {low, high};
  }

  const QORMathPlane& plane;
  const QORMathPoint2D start, end;
};

}  // namespace

// Finds a piece that took over part of the former length but is no longer measured. Say 0 to 60
// was measured up to a notch, which now lies from 30 to 40. The piece from 40 to 100 is 10 away
// from the present line and reaches more than 10 to either side of the former end at 60, so it was
// lost.
bool HasLostPiece(const Redrawing& drawing) {
  const DimensionParts& parts = drawing.parts;
  const std::optional<SeenPlanes>& then = drawing.since.then;
  if (!then || parts.type != DrwDimLength) return false;
  const MeasuredElement line(parts, 1);
  const QORIConnector_var connector = line.connector;
  const QORIBRepAccess_var access = connector ? connector->GiveReferenceObject() : nullptr;
  if (!access || !HasLostEnd(access, PieceEnds(line.record.RealA))) return false;
  const StoredPoints stored = parts.GetPoints();
  const ShownLine former{then->ends[0], stored.points[3], stored.points[4]},
      present{drawing.since.now.ends[0], drawing.drawn.Pt1LDR(), drawing.drawn.Pt2LDR()};
  const double near = GetDrwTolerance(DrwLength);
  // It has only moved, such as with the end of a longer plate, where its slot was made anew.
  if (std::abs(present.GetLength() - former.GetLength()) < near) return false;
  return std::ranges::any_of(access->ListPieces(), [&](const QORBaseUnknown_var& piece) {
    const auto [low, high] = present.FindReach(piece);
    // One term is the room past the end of the present line, the other the room before its start.
    // Both are negative where the piece overlaps the line.
    const double gap = std::max(low - present.GetLength(), -high);
    if (gap < near) return false;  // it is measured
    // A notch that has only moved a little leaves no more than its own width on the other side of its former place.
    const auto [from, to] = former.FindReach(piece);
    const auto goesOnPast = [&, from = from, to = to](double place) { return from < place - gap && to > place + gap; };
    return goesOnPast(0) || goesOnPast(former.GetLength());
  });
}
