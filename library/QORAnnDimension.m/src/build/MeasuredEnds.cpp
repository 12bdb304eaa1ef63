#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredEnds.h"

#include <algorithm>
#include <cmath>

#include "host/modeler/cell_name.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// Only circles and ellipses have a centre and sides. Of the curve in which a leaning boss leaves a shaft, an end would
// be measured in their place, and of the straight edges of a hole that lies half in a side, the middle of one.
bool HasLostCircle(const MeasuredElement& end, const QORAnnConfiguration& configuration) {
  const bool isInMiddle = end.record.CurvePoint == apCenter;
  if (end.flat.GetGeometryType() == d2Curve) return isInMiddle || end.record.Side != siUndefined;
  if (!isInMiddle || end.flat.GetGeometryType() != d2Line) return false;
  const FacesBeside beside(end.connector, configuration);
  return beside.edge && QORLine_var(beside.edge->GetCurve());
}

constexpr double alike = 0.7;  // the least cosine between two ways to the same side

const QORAnnLine2D* GetLine(const QORAnn2DGeometry& flat) { return flat.Get<QORAnnLine2D>(); }

// As the plane shows it, and back.
QORMathVector Lift(const QORMathVector2D& vector, const QORMathPlane& plane) {
  return plane.EvalPoint(vector.x, vector.y) - plane.GetOrigin();
}
QORMathVector2D Show(const QORMathVector& vector, const QORMathPlane& plane) {
  QORMathDirection u, v;
  plane.GetDirections(u, v);
  return {vector * u, vector * v};
}

// Of the round face, also where a section shows only what it cuts of that.
QORAnn2DGeometry GetAxis(const QORIDrwConnector_var& connector, const QORAnnConfiguration& configuration) {
  const QORAnnParent shown(connector, configuration);
  QORListValQORBaseUnknown_var faces;
  QORCntrTopoUtilities::GetCellsFromConnector(connector, faces);
  QORAnnAssociativity record;
  record.Contour = ctAxis;
  QORAnnParent axis(shown.GetView(), faces, record, configuration);
  QORMathTransformation place;
  if (SUCCEEDED(shown.GetAssemblyTransfo(place))) axis.SetAssemblyTransfo(place);
  if (SUCCEEDED(shown.GetAlignedTransfo(place))) axis.SetAlignedTransfo(place);
  axis.FormatData();
  QORAnn2DGeometry flat;
  axis.Get2DGeometry(flat, 0);
  return flat;
}

int GetFeature(const QORFace_var& face) { return QORFaceName(face->GetLabel()).feature; }

// That face or, without one, the plane face of the oldest feature that looks most along the way. Null: there is none.
QORFace_var FindPlane(const std::vector<QORFace_var>& faces, std::uint32_t wanted, const QORMathVector& way) {
  QORFace_var best;
  std::pair<int, double> bestRank;
  for (const QORFace_var& face : faces) {
    if (wanted && GetNumber(face) == wanted) return face;
    const QORPlane_var surface = wanted ? QORSurface_var() : face->GetSurface();
    if (!surface) continue;
    const double likeness = std::abs(surface->GetPlane().GetNormal() * way) / way.Norm();
    const std::pair rank(GetFeature(face), -likeness);
    if (likeness < alike || (best && rank >= bestRank)) continue;
    best = face;
    bestRank = rank;
  }
  return best;
}

std::vector<QORFace_var> ListFaces(const QORIDrwConnector_var& connector) {
  QORBody_var body;
  QORListValQORBaseUnknown_var cells;
  if (connector && SUCCEEDED(QORCntrTopoUtilities::GetBodyFromConnector(connector, body))) body->ListCells(2, cells);
  return {cells.begin(), cells.end()};
}

}  // namespace

MeasuredEnds::MeasuredEnds(const DimensionParts& parts, QORAnnDescription& description, const SeenPlanes& planes,
                           const MeasuredSides& before)
    : parts_(parts),
      planes_(planes),
      before_(before),
      along_(description.Pt2LDC() - description.Pt1LDC()),
      ends_{{parts, 1}, {parts, 2}} {
  ends_[0].foot = ends_[0].middle = description.Pt1LDR();
  ends_[1].foot = ends_[1].middle = description.Pt2LDR();
  for (End& end : ends_) {
    if (!end.element) continue;
    end.Measure(parts);
    if (const QORAnnLine2D* line = GetLine(end.flat)) end.line = line->GetDirection();
    end.isOnCurve = end.record.IsOnSide();
    end.isOnOutline = end.IsOutline() && !end.isOnCurve && end.line;
    FindMiddle(end);
  }
  for (int i : {0, 1})
    if (parts.type == DrwDimDistance && ends_[i].line && ends_[1 - i].isOnCurve) KeepWay(ends_[i]);
}

// An edge may run the other way after any change of the part. An outline has its axis on its right.
void MeasuredEnds::KeepWay(End& end) {
  FacesBeside beside(end.connector, parts_.GetConfiguration());
  const QORMathVector2D onLeft(-end.line->y, end.line->x);
  const QORMathVector left = Lift(onLeft, beside.view);
  // A hole tells its direction, and not how it has turned.
  if (end.record.Contour == ctAxis) {
    const std::vector<QORFace_var> faces = ListFaces(end.connector);
    const std::uint32_t known = before_.line.beside[0].face;
    QORFace_var plane = known ? FindPlane(faces, known, left) : nullptr;
    if (!plane) plane = FindPlane(faces, 0, left);
    if (plane) beside.faces = {plane};
  }
  line_ = beside.Remember(left);
  double sense = end.isOnOutline ? onLeft * end.GetWay() : beside.Compare(beside.CarryLine(before_.line, line_), left);
  // Turned by a quarter, it tells nothing of where the left is.
  if (std::abs(sense) < GetDrwTolerance(DrwAngular)) sense = beside.Compare(before_.line.along, left);
  if (sense >= 0) return;
  end.line = -*end.line;
  line_ = beside.Remember(-left);
}

void MeasuredEnds::FindMiddle(End& end) {
  QORAnnAssociativity record = end.record;
  if (end.isOnCurve) {
    const QORMathVector2D across(-along_.y, along_.x);
    record.Side = siCenter;
    end.flat.GetAnchorPoint(parts_.type, record, &across.x, &end.middle.x);
  } else if (end.isOnOutline) {
    const QORAnn2DGeometry axis = GetAxis(end.connector, parts_.GetConfiguration());
    if (const QORAnnLine2D* line = GetLine(axis)) {
      const QORMathLine2D middle = line->AsLine();
      end.middle = middle.EvalPoint(middle.Project(end.foot));
    }
  }
}

// --------------------------------------------------------------------------------------------------------------- Order

std::optional<CurveOrder> MeasuredEnds::FindOrder() const {
  const bool isFirstOnCurve = ends_[0].isOnCurve, isSecondOnCurve = ends_[1].isOnCurve;
  if (parts_.type != DrwDimDistance || (!isFirstOnCurve && !isSecondOnCurve)) return {};
  const auto getPlace = [](const End& end) { return end.isOnCurve ? end.middle : end.foot; };
  QORMathVector2D between = getPlace(ends_[1]) - getPlace(ends_[0]), along = along_, line;
  for (const End& end : ends_)
    if (!end.isOnCurve && end.line) line = *end.line;
  QORAnnMathServices::AnnOrientVector(along);
  // Measured in any other direction than square to the line, the distance starts at a fixed point of it.
  if (std::abs(line * along) > LengthTolerance) line = {};
  // A line through the middle has it on neither side: each will do, with the order that goes with it.
  if (line.Norm() > 0 && std::abs(Cross(line, between)) < LengthTolerance) between = along;
  if (isFirstOnCurve && isSecondOnCurve) {
    // Two arcs of one circle share their middle.
    if (between.Norm() < LengthTolerance) between = ends_[1].foot - ends_[0].foot;
    const CurveOrder::Sequence sequence =
        between * along > 0 ? CurveOrder::FirstComesFirst : CurveOrder::SecondComesFirst;
    const double radii[] = {ends_[0].GetWay().Norm(), ends_[1].GetWay().Norm()};
    const bool isOnSameSide = ends_[0].record.Side == ends_[1].record.Side;
    if (isOnSameSide || between.Norm() < std::abs(radii[0] - radii[1])) return CurveOrder{CurveOrder::OneInTheOther};
    return CurveOrder{sequence, CurveOrder::LeftOfLine};  // over both stays over both, also when one passes the other
  }
  const double side = Cross(line, isFirstOnCurve ? -between : between);
  return CurveOrder{between * along > 0 ? CurveOrder::FirstComesFirst : CurveOrder::SecondComesFirst,
                    side > 0   ? CurveOrder::LeftOfLine
                    : side < 0 ? CurveOrder::RightOfLine
                               : CurveOrder::NoSide};
}

// From one outline of a face to its other one it is as far whichever comes first.
bool MeasuredEnds::AreAcrossOneFace() const {
  const bool isOfOneComponent = IsSamePlane(planes_.ends[0], planes_.ends[1]);
  if (!isOfOneComponent || !ends_[0].isOnOutline || !ends_[1].isOnOutline) return false;
  std::uint32_t faces[2] = {};
  for (int i : {0, 1}) {
    const FacesBeside beside(ends_[i].connector, parts_.GetConfiguration());
    if (beside.faces.size() == 1) faces[i] = GetNumber(beside.faces[0]);
  }
  return faces[0] && faces[0] == faces[1] && ends_[0].record.Contour != ends_[1].record.Contour;
}

bool MeasuredEnds::ReturnToOrder(const StoredPoints& old) {
  bool isExchanged = false;
  for (int i : {0, 1}) {
    if (!ends_[i].isOnOutline || AreAcrossOneFace() || !ReturnToSide(i)) continue;
    isExchanged = true;
    ends_[i].line = -*ends_[i].line;
    ends_[i].foot = ends_[i].middle - ends_[i].GetWay();
  }
  return ReturnToCurves(old) || isExchanged;
}

bool MeasuredEnds::ReturnToCurves(const StoredPoints& old) const {
  const std::optional<CurveOrder> order = FindOrder();
  if (!order) return false;
  const bool areOutlines = ends_[0].IsOutline() && ends_[1].IsOutline();  // that are seen on end
  if (order->sequence == CurveOrder::OneInTheOther && (areOutlines || HasTurnedRound(0) || HasTurnedRound(1))) {
    bool isExchanged = false;
    for (int i : {0, 1})
      if (ends_[i].isOnCurve && ReturnToSide(i)) isExchanged = true;
    return isExchanged;
  }
  const QORMathVector2D was = old.points[1] - old.points[0];
  const auto isExchanged = [&] {
    if (!before_.order || before_.order->sequence == CurveOrder::OneInTheOther ||
        order->sequence == CurveOrder::OneInTheOther)
      return IsReadFromOtherEnd(was, along_);
    const bool hasOtherOrder = before_.order->sequence != order->sequence;
    if (!before_.order->side || !order->side) return hasOtherOrder && !was.IsParallel(along_);
    // The order changes when both turn round, and also when the line passes the middle of the curve, which is then on
    // its other side. A line that has turned end for end by itself lies where it lay.
    const bool isReadAnew = IsReadFromOtherEnd(was, along_), hasPassed = hasOtherOrder != isReadAnew;
    const bool haveTurned = hasPassed && before_.order->side == order->side;
    return isReadAnew != haveTurned;
  };
  if (!isExchanged()) return false;
  for (const End& end : ends_) ExchangeSides(end.connector, &QORAnnAssociativity::Side, siLeft, siRight);
  return true;
}

int MeasuredEnds::FindFacing(int end) const {
  const End &own = ends_[end], &other = ends_[1 - end];
  if (!own.IsOnSide()) return 0;
  const QORMathDirection2D along = along_;
  const double outwards = (other.middle - own.middle) * along;
  constexpr double nearly = 0.1;  // of its radius: a section may show two sides of one bore about two axes
  const double radius = own.GetWay().Norm();
  const double least = other.IsOnSide() ? std::abs(radius - other.GetWay().Norm()) + nearly * radius : 0;
  if (std::abs(outwards) < least + LengthTolerance) return 0;  // one in the other
  const double facing = own.GetWay() * along * outwards;
  return std::abs(facing) < LengthTolerance ? 0 : facing > 0 ? 1 : -1;
}

// ----------------------------------------------------------------------------------------------------------- Landmarks

// Best of all is what the distance leads to: another feature may have turned alone.
QORFace_var MeasuredEnds::FindLandmark(int end, std::uint32_t face) const {
  const QORMathVector way = Lift(ends_[end].GetWay(), planes_.ends[end]);
  if (way.Norm() < LengthTolerance) return nullptr;
  if (IsSamePlane(planes_.ends[0], planes_.ends[1])) {
    const FacesBeside beside(ends_[1 - end].connector, parts_.GetConfiguration());
    if (const QORFace_var found = FindPlane(beside.faces, face, way)) return found;
  }
  std::vector<QORFace_var> faces = ListFaces(ends_[end].connector);
  if (!face && !faces.empty()) {  // a younger feature may turn alone as well, such as the keyway of a shaft
    const int oldest = GetFeature(*std::ranges::min_element(faces, {}, GetFeature));
    std::erase_if(faces, [&](const QORFace_var& each) { return GetFeature(each) != oldest; });
  }
  return FindPlane(faces, face, way);
}

QORMathVector MeasuredEnds::CarryWay(int end) const {
  const auto& [number, way] = before_.landmarks[end];
  const QORFace_var face = number ? FindLandmark(end, number) : nullptr;
  return face ? face->GetAxes() * way : before_.ways[end];
}

bool MeasuredEnds::HasTurnedRound(int end) const {
  constexpr double backwards = -0.99;  // a feature that was turned otherwise has turned alone
  return CarryWay(end) * before_.ways[end] < backwards * before_.ways[end].SquareNorm();
}

// --------------------------------------------------------------------------------------------------------------- Sides

// In place of a side that other features have cut away there is the nearest end of the arc. It may lie on either side
// of the middle, but always further that way than where the other side is measured.
QORMathVector2D MeasuredEnds::FindWay(int i) const {
  const End& end = ends_[i];
  if (!end.isOnCurve || IsAtEnd(i) != true) return end.GetWay();
  const QORMathVector2D across(-along_.y, along_.x);
  const QORMathDirection2D along = along_;
  QORAnnAssociativity record = end.record;
  record.Side = record.Side == siLeft ? siRight : siLeft;
  QORMathPoint2D other;
  end.flat.GetAnchorPoint(parts_.type, record, &across.x, &other.x);
  return ((end.foot - other) * along) * along;
}

bool MeasuredEnds::ReturnToSide(int i) const {
  const End& end = ends_[i];
  if (!end.IsOnSide()) return false;
  const int facing = before_.facing[i] * FindFacing(i);
  const QORMathVector2D way = FindWay(i);
  const QORMathVector taken = CarryWay(i), now = Lift(way, planes_.ends[i]);
  const QORMathVector& known = before_.ways[i];  // perhaps aslant, as it was seen first
  double likeness = (RunsAsBefore() ? known : ChooseWay(known, taken, now)) * now;
  // Over two pins of one part stays over both, from wherever they are seen. So does the side of any other that is seen
  // from a quarter of a turn away.
  constexpr double hardly = 0.05;
  const bool isOverBoth =
      IsBetweenSides(i) && before_.facing[0] == before_.facing[1] && IsSamePlane(planes_.ends[0], planes_.ends[1]);
  if (facing && (isOverBoth || std::abs(likeness) < hardly * way.Norm() * before_.ways[i].Norm()))
    likeness = facing;
  else if (HasTurnedRound(i))
    likeness = facing > 0 ? facing : taken * now;
  if (likeness > -LengthTolerance) return false;
  GoToOtherSide(i);
  return true;
}

void MeasuredEnds::GoToOtherSide(int i) const {
  if (ends_[i].isOnCurve)
    ExchangeSides(ends_[i].connector, &QORAnnAssociativity::Side, siLeft, siRight);
  else
    ExchangeSides(ends_[i].connector, &QORAnnAssociativity::Contour, ctLeft, ctRight);
}

bool MeasuredEnds::ReturnToSides() const {
  // From the axis of a shaft it is as far to either side, and the outlines look the same all around. Two of them about
  // one axis lie on the same side of that, or across from each other.
  if (std::abs((ends_[1].middle - ends_[0].middle) * QORMathDirection2D(along_)) < LengthTolerance) {
    const double were = CarryWay(0) * CarryWay(1), are = ends_[0].GetWay() * ends_[1].GetWay();
    const bool isElsewhere = IsSamePlane(planes_.ends[0], planes_.ends[1]) && were * are < -LengthTolerance;
    if (isElsewhere) GoToOtherSide(0);
    return isElsewhere;
  }
  const bool isFirstExchanged = ReturnToSide(0), isSecondExchanged = ReturnToSide(1);
  return isFirstExchanged || isSecondExchanged;
}

bool MeasuredEnds::ReturnToRims() const {
  bool isChanged = false;
  const QORMathVector2D across(-along_.y, along_.x);
  for (int i : {0, 1}) {
    const End& end = ends_[i];
    const QORMathVector2D way = Show(before_.ways[i], planes_.ends[i]);
    if (!end.connector || end.line || end.isOnCurve || std::abs(way * along_) < LengthTolerance) continue;
    const bool hasMovedAlong = !before_.isAtEnd[i] && IsAtEnd(i) == true && IsAlong(way);
    std::optional<QORMathPoint2D> centre = end.flat.GetCentre();
    if (!centre && !hasMovedAlong) centre = end.foot;
    if (!centre || !(hasMovedAlong || end.IsOutline())) continue;
    QORAnnAssociativity record = end.record;
    const QORMathPoint2D side = *centre + way;
    QORMathPoint2D found;
    if (!end.flat.GetAnchorPoint(parts_.type, &side.x, &across.x, &found.x, record)) continue;
    end.connector->SetStoredAssociativity(record);
    isChanged = true;
  }
  return isChanged;
}

bool MeasuredEnds::IsAlong(const QORMathVector2D& way) const {
  return std::abs(way * QORMathDirection2D(along_)) > alike * way.Norm();
}

// A distance to the side of an arc goes to the nearer end where the side isn't part of it. None: it is on neither.
std::optional<bool> MeasuredEnds::IsAtEnd(int end) const {
  const QORAnnAssociativity& record = ends_[end].record;
  const bool isOnEnd = record.Side == siUndefined && ends_[end].IsAtExtremity();
  const auto* curve = ends_[end].flat.Get<QORAnnCurve2D>();
  if (ends_[end].line || !(ends_[end].isOnCurve || isOnEnd) || !curve || curve->IsClosed()) return {};
  QORMathPoint2D onCurve;
  double distance = 0;
  QORMathVector2D tangent, bend;
  if (FAILED(curve->ProjectPoint(ends_[end].foot, nullptr, onCurve, distance, &tangent, &bend))) return {};
  constexpr double square = 1e-3;  // a fillet ends just at its side
  return std::abs(tangent * QORMathDirection2D(along_)) > square * tangent.Norm();
}

// --------------------------------------------------------------------------------------------------- Another distance

bool MeasuredEnds::IsAnotherDistance(bool isUpdate) const {
  if (ShowOnlyGap() || HaveLeftRow() || IsRowOutOfSight()) return true;
  for (int i : {0, 1}) {
    const bool isGone = isUpdate && ends_[i].connector && !ends_[i].flat.GetObject();  // such as the half of a bore
    if (isGone || HasLostCircle(ends_[i], parts_.GetConfiguration()) || HasLostSide(i, isUpdate) || HasLostLine(i) ||
        NeedsLostEdge(i))
      return true;
  }
  return false;
}

bool MeasuredEnds::ShowOnlyGap() const {
  constexpr int bothLines = 3;
  const auto isRim = [](const End& end) {
    const bool isOnAxis = end.record.Contour == ctAxis || end.record.CurvePoint == apCenter;
    return end.flat.GetGeometryType() == d2Circle && !end.IsOnSide() && !isOnAxis;
  };
  if (before_.squareTo == bothLines && std::ranges::all_of(ends_, isRim)) return true;
  const bool areConcentric =
      ends_[0].isOnCurve && ends_[1].isOnCurve && ends_[0].middle.DistanceTo(ends_[1].middle) < LengthTolerance;
  const auto getLikeness = [&](int i) { return Show(before_.ways[i], planes_.ends[i]) * ends_[i].GetWay(); };
  return areConcentric && getLikeness(0) * getLikeness(1) < -LengthTolerance;
}

bool MeasuredEnds::HaveLeftRow() const {
  const bool isAslant = !FindSquareLines() && GetLeaderInSystem(parts_.dimension);
  const auto hasLeft = [&](int i) {
    const std::optional<QORMathVector2D>& line = ends_[i].line;
    return line && (isAslant || ((before_.squareTo & (i + 1)) && line->IsParallel(along_)));
  };
  return before_.squareTo && along_.Norm() > LengthTolerance && (hasLeft(0) || hasLeft(1));
}

bool MeasuredEnds::IsRowOutOfSight() const {
  if (!QORDrwDimServices::DimensionInASystem(parts_.dimension)) return false;
  const std::optional<QORMathVector> was = FindFormerWay();
  return was && was->Norm() > LengthTolerance && Show(*was, planes_.ends[0]).Norm() < LengthTolerance;
}

bool MeasuredEnds::HasLostSide(int i, bool isUpdate) const {
  const End& end = ends_[i];
  const std::optional<QORMathPoint2D> centre = end.flat.GetCentre();
  const bool hasOnlyCentre = end.IsOutline() || before_.isAtEnd[i];
  if (centre && hasOnlyCentre && centre->DistanceTo(end.foot) < LengthTolerance) return true;
  const QORMathVector2D way = Show(before_.ways[i], planes_.ends[i]);
  // Who measures it in another direction takes what there is.
  const bool isSameSide = before_.ways[i].Norm() > 0 && (isUpdate || IsAlong(way));
  return isSameSide && !before_.isAtEnd[i] && IsAtEnd(i) == true;
}

bool MeasuredEnds::HasLostLine(int i) const {
  const End& end = ends_[i];
  if (!(before_.squareTo & (i + 1)) || end.line) return false;
  // Of a whole circle there is the centre then, also where the line was an axis. Any other curve only has ends.
  const bool hasCentre =
      end.record.CurvePoint == apCenter || (end.inSpace.GetGeometryType() == d3Circle && end.flat.IsClosed());
  const QORAnn2DType shown = end.flat.GetGeometryType();
  if (shown > d2Line && !hasCentre) return true;
  // Two axes that are seen on end have a distance from centre to centre.
  const bool isAlone = shown == d2Point || before_.squareTo == i + 1;
  return isAlone && (along_.Norm() < LengthTolerance || !RunsAsBefore());
}

bool MeasuredEnds::NeedsLostEdge(int i) const {
  const End& end = ends_[i];
  if (!end.connector || !QORCntrTopoUtilities::IsShownByOther(end.connector)) return false;
  const bool isAtPlace = end.line ? std::abs(*end.line * along_) > LengthTolerance : end.IsAtExtremity();
  const bool isOtherWall = !end.IsOnSide() && before_.landmarks[i].face != FindWall(i);
  return isAtPlace || before_.isAtEnd[i] || !RunsAsBefore() || isOtherWall;
}

// --------------------------------------------------------------------------------------------------------- What it was

MeasuredSides MeasuredEnds::Describe(bool hasMoved) const {
  MeasuredSides sides;
  sides.order = FindOrder();
  sides.line = line_;
  const StoredPoints old(parts_);
  for (int i : {0, 1}) {
    sides.isAtEnd[i] = IsAtEnd(i) == true || ends_[i].flat.GetGeometryType() == d2Point;
    if (!ends_[i].IsOnSide()) {
      const std::optional<QORMathPoint2D> centre = IsAtEnd(i) == false ? ends_[i].flat.GetCentre() : std::nullopt;
      if (centre) sides.ways[i] = Lift(ends_[i].foot - *centre, planes_.ends[i]);
      if (ends_[i].line) sides.landmarks[i].face = FindWall(i);
      continue;
    }
    // Where the side has stayed, the landmark has turned alone, unless that has turned all round.
    const bool hasStayed = !hasMoved && std::abs((ends_[i].foot - old.points[3 + i]) * along_) < LengthTolerance;
    const QORMathVector carried = hasStayed && !HasTurnedRound(i) ? before_.ways[i] : CarryWay(i);
    const QORMathVector2D way = ends_[i].GetWay(), known = Show(carried, planes_.ends[i]);
    const double length = before_.ways[i].Norm();
    const bool isSeenAslant = hasMoved || known.Norm() < alike * length;
    // What has turned away may come back, and the dimension to the same side with it.
    const bool isKnown = length > 0 && (isSeenAslant || known * way > -LengthTolerance);
    sides.ways[i] = isKnown ? carried : Lift(way, planes_.ends[i]);
    const int facing = FindFacing(i);
    sides.facing[i] = facing ? facing : before_.facing[i];
    const bool isInTheOther = sides.order && sides.order->sequence == CurveOrder::OneInTheOther;
    const bool isOverBoth = IsBetweenSides(i) && facing && facing == FindFacing(1 - i);
    if (ends_[i].isOnOutline ? !isOverBoth : isInTheOther) {
      QORFace_var face = before_.landmarks[i].face ? FindLandmark(i, before_.landmarks[i].face) : nullptr;
      if (!face) face = FindLandmark(i);
      if (face) sides.landmarks[i] = RememberWay(face, sides.ways[i]);
    }
  }
  // What shows as a circle meanwhile may be a line again, and a row that slants to a line may come to run along it.
  sides.squareTo = FindSquareLines();
  for (int i : {0, 1})
    if (!ends_[i].line || GetLeaderInSystem(parts_.dimension)) sides.squareTo |= before_.squareTo & (i + 1);
  return sides;
}

std::uint32_t MeasuredEnds::FindWall(int end) const {
  const FacesBeside beside(ends_[end].connector, parts_.GetConfiguration());
  for (const QORFace_var& face : beside.faces)
    if (const QORPlane_var plane = face->GetSurface();
        plane && std::abs(plane->GetPlane().GetNormal() * beside.view.GetNormal()) < GetDrwTolerance(DrwAngular))
      return GetNumber(face);
  return 0;
}

int MeasuredEnds::FindSquareLines() const {
  int lines = 0;
  for (int i : {0, 1})
    if (ends_[i].line && (along_.Norm() < LengthTolerance || ends_[i].line->IsOrthogonal(along_))) lines |= i + 1;
  return lines;
}

std::optional<QORMathVector> MeasuredEnds::FindFormerWay() const {
  const std::optional<SeenPlanes> seen = SeenPlanes::Read(parts_);
  if (!seen) return {};
  const StoredPoints old(parts_);
  return Lift(old.points[1] - old.points[0], seen->ends[0]);
}

bool MeasuredEnds::RunsAsBefore() const {
  const std::optional<QORMathVector> was = FindFormerWay();
  if (!was) return true;
  const bool wasZero = was->Norm() < LengthTolerance, isZero = along_.Norm() < LengthTolerance;
  return wasZero == isZero && was->IsParallel(Lift(along_, planes_.ends[0]));
}

std::optional<QORMathVector2D> MeasuredEnds::FindDirection() const {
  if (before_.squareTo != 2 || !ends_[0].line || !ends_[1].line) return {};
  const QORMathVector2D square(-ends_[1].line->y, ends_[1].line->x);
  return square.IsParallel(along_) ? std::nullopt : std::optional(square);
}
