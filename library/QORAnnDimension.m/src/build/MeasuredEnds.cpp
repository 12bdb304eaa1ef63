#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredEnds.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "host/modeler/places.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_system.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/PlaceOnBend.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// Cosines between two ways: the largest one where they are square, as a fillet ends just at its side, and the least one
// where they lead to the same side.
constexpr double square = 1e-3, alike = 0.7;

const QORAnnLine2D* GetLine(const QORAnn2DGeometry& flat) { return flat.Get<QORAnnLine2D>(); }

// What such a record means of its faces, also where a section shows only what it cuts of them.
QORAnn2DGeometry ShowAs(const QORAnnAssociativity& record, const QORIDrwConnector_var& connector,
                        const QORAnnConfiguration& configuration) {
  const QORAnnParent shown(connector, configuration);
  QORListValQORBaseUnknown_var faces;
  QORCntrTopoUtilities::GetCellsFromConnector(connector, faces);
  QORAnnParent wanted(shown.GetView(), faces, record, configuration);
  QORMathTransformation place;
  if (SUCCEEDED(shown.GetAssemblyTransfo(place))) wanted.SetAssemblyTransfo(place);
  if (SUCCEEDED(shown.GetAlignedTransfo(place))) wanted.SetAlignedTransfo(place);
  if (const QORISpecObject_var profile = QORCntrUtilities::GetCuttingLine(connector)) wanted.SetCuttingProfile(profile);
  wanted.FormatData();
  QORAnn2DGeometry flat;
  wanted.Get2DGeometry(flat, 0);
  return flat;
}

// Whether any feature of its part has them.
bool HasCorners(const QORIDrwConnector_var& connector) {
  QORBody_var body;
  if (FAILED(QORCntrTopoUtilities::GetBodyFromConnector(connector, body))) return false;
  return std::ranges::any_of(body->ListFaces(), [](const QORFace_var& face) { return !face->IsRound(); });
}

}  // namespace

MeasuredEnds::MeasuredEnds(const DimensionParts& parts, QORAnnDescription& description, const SeenPlanes& planes,
                           const std::optional<SeenPlanes>& seen, const MeasuredSides& before)
    : parts_(parts),
      planes_(planes),
      seen_(seen),
      before_(before),
      along_(description.Pt2LDC() - description.Pt1LDC()),
      ends_{{parts, 1}, {parts, 2}} {
  ends_[0].foot = ends_[0].middle = description.Pt1LDR();
  ends_[1].foot = ends_[1].middle = description.Pt2LDR();
  for (End& end : ends_) {
    if (end.element) end.Measure(parts);
    if (const QORAnnLine2D* line = GetLine(end.flat)) end.line = line->GetDirection();
  }
  for (int i : {0, 1}) {
    End& end = ends_[i];
    if (end.connector && end.line && end.IsOutline()) ListOutlines(end);
    if (end.connector && end.line && end.line->IsParallel(along_)) ListPieces(end);
    if (parts.type == DrwDimDistance && end.connector && !end.line && IsOnCurve(i)) ListSides(i);
  }
  SortSides();
}

// --------------------------------------------------------------------------------------------------------------- Sides

void MeasuredEnds::ListOutlines(End& end) const {
  QORAnnAssociativity ofAxis;
  ofAxis.Contour = ctAxis;
  const QORAnn2DGeometry axis = ShowAs(ofAxis, end.connector, parts_.GetConfiguration());
  const QORAnnLine2D* const line = GetLine(axis);
  if (!line) return;
  const QORMathLine2D middle = line->AsLine();
  const auto findMiddle = [&](const QORMathPoint2D& point) { return middle.EvalPoint(middle.Project(point)); };
  // Both start at the tip of a cone: from there the other end tells which one it is.
  for (const QORMathPoint2D& other : {end.flat.GetStartPoint(), end.flat.GetEndPoint()})
    if (end.foot.DistanceTo(findMiddle(end.foot)) < LengthTolerance) end.foot = other;
  end.middle = findMiddle(end.foot);
  QORAnnAssociativity other = end.record;
  other.Contour = other.Contour == ctLeft ? ctRight : ctLeft;
  end.sides = {{end.record, end.foot}, {other, end.middle - (end.foot - end.middle)}};
  // The bowed end of a plate has one alone, and moves its axis past whatever is beside it as it gets another radius.
  if (!GetLine(ShowAs(other, end.connector, parts_.GetConfiguration()))) end.middle = end.foot;
}

// The two pieces in which a section cuts a ring, or the end of a hollow boss, end alike. Only their order names them,
// and it is the other one in the mirror image of the part.
void MeasuredEnds::ListPieces(End& end) const {
  PieceEnds ends(end.record.RealA);
  if (!ends.areShared) return;
  ends.Exchange();
  QORAnnAssociativity other = end.record;
  other.RealA = ends.Pack();
  const QORAnn2DGeometry piece = ShowAs(other, end.connector, parts_.GetConfiguration());
  if (!GetLine(piece)) return;
  const auto getMiddle = [](const QORAnn2DGeometry& flat) {
    return flat.GetStartPoint() + 0.5 * (flat.GetEndPoint() - flat.GetStartPoint());
  };
  end.middle = getMiddle(end.flat) + 0.5 * (getMiddle(piece) - getMiddle(end.flat));
  end.sides = {{end.record, end.foot}, {other, end.middle - (end.foot - end.middle)}};
}

// Also an arc that ends just at its side has that, and an outline that shows as a circle.
bool MeasuredEnds::IsOnCurve(int i) const {
  const End& end = ends_[i];
  const bool wasOnSide = before_.sides[i] && !before_.isAtEnd[i] && end.IsAtExtremity();
  return end.record.IsOnSide() || end.IsOutline() || wasOnSide || IsAtEnd(i) == false;
}

void MeasuredEnds::ListSides(int i) {
  End& end = ends_[i];
  const std::optional<QORMathVector2D>& otherLine = ends_[1 - i].line;
  const bool isNothing = along_.Norm() < LengthTolerance;  // such as to the end of an arc that a line runs through
  const QORMathVector2D across = isNothing && otherLine ? *otherLine : Turned(along_);
  QORAnnAssociativity record = end.record;
  record.CurvePoint = apUndefined;
  for (const int side : {siLeft, siRight, siCenter}) {
    record.Side = side;
    QORAnnAssociativity found = record;  // where other features have cut that side away, the nearest end of the arc
    QORMathPoint2D& point = side == siCenter ? end.middle : end.sides.emplace_back(record).point;
    end.flat.GetAnchorPoint(parts_.type, found, &across.x, &point.x);
  }
  // A true size lies in a plane of its own. The view may look at that from behind, where left is right.
  if (!end.record.IsOnSide() || !parts_.IsTrueSize()) return;
  const auto getDistance = [&end](const Place& side) { return side.point.DistanceTo(end.foot); };
  if (std::ranges::min_element(end.sides, {}, getDistance)->record.Side != end.record.Side)
    std::swap(end.sides[0].record, end.sides[1].record);
}

QORMathVector2D MeasuredEnds::FindWay() const {
  if (along_.Norm() > LengthTolerance) {
    for (const End& end : ends_)  // the outlines of a cone lean, but lie across its axis from each other
      if (end.line && end.IsRound()) {
        const QORMathDirection2D across(end.sides[0].point - end.sides[1].point);
        const double share = along_ * across;
        const bool runsAlongIt = std::abs(share) < LengthTolerance;
        return runsAlongIt ? QORMathVector2D(across) : share * across;
      }
    return along_;
  }
  QORMathVector2D between = ends_[1].middle - ends_[0].middle;
  for (const End& end : ends_)
    if (end.line) between = between - (between * *end.line) * *end.line;
  return between.Norm() > LengthTolerance ? between : CarryWay(0);
}

void MeasuredEnds::SortSides() {
  way_ = FindWay();
  const double sense = (ends_[1].middle - ends_[0].middle) * way_;
  areAbreast_ = std::abs(sense) < LengthTolerance;
  if (sense < 0) way_ = -way_;
  for (int i : {0, 1}) {
    std::vector<Place>& sides = ends_[i].sides;
    if (!sides.empty() && (sides[0].point - sides[1].point) * way_ * (i == 0 ? 1 : -1) < 0)
      std::swap(sides[0], sides[1]);
  }
  // Where their middles lie abreast, it is as far either way: the side that is measured is that of before.
  const int first = ends_[0].IsRound() ? 0 : 1;
  const bool isNamedAsBefore = !before_.sides[first] || GetSide(first) == before_.sides[first];
  if (isNamedAsBefore || !areAbreast_) return;
  way_ = -way_;
  for (End& end : ends_) std::ranges::reverse(end.sides);
}

bool MeasuredEnds::LieApart() const {
  return ends_[0].IsRound() && ends_[1].IsRound() && (ends_[1].sides[0].point - ends_[0].sides[0].point) * way_ >= 0;
}

MeasuredSides::Side MeasuredEnds::GetSide(int i) const {
  const End& end = ends_[i];
  if (!end.IsRound()) return MeasuredSides::NoSide;
  const double toNear = end.foot.DistanceTo(end.sides[0].point), toFar = end.foot.DistanceTo(end.sides[1].point);
  if (std::abs(toNear - toFar) < LengthTolerance) return MeasuredSides::NoSide;
  return toNear < toFar ? MeasuredSides::Near : MeasuredSides::Far;
}

// A sphere shows as a whole circle, however little of it is there. A bore doesn't become a boss.
int MeasuredEnds::FindBulge(int i) const {
  const End& end = ends_[i];
  const auto* const curve = end.flat.Get<QORAnnCurve2D>();
  if (!end.connector || !end.IsRound() || end.line || !curve) return 0;
  int bulge = 0;
  for (const QORFace_var& face : FacesBeside(end.connector, parts_.GetConfiguration()).faces) {
    const QORElementarySurface_var surface = face->GetSurface();
    const bool mayBend = QORSphere_var(surface) || (QORCylinder_var(surface) && !curve->IsClosed());
    QORCellPlace place;
    if (!mayBend || !QORCellPlace::Find(face, place)) continue;
    const int own = (place.point - surface->GetAxis().GetOrigin()) * place.direction > 0 ? 1 : -1;
    if (bulge && bulge != own) return 0;
    bulge = own;
  }
  return bulge;
}

bool MeasuredEnds::AreSidesAbreast(int i) const {
  const std::vector<Place>& sides = ends_[i].sides;
  return !sides.empty() && !areAbreast_ && std::abs((sides[0].point - sides[1].point) * way_) < LengthTolerance;
}

bool MeasuredEnds::RunsAlongOutline(const End& end) const {
  if (!end.line || !end.IsOutline() || along_.Norm() < LengthTolerance) return false;
  return std::abs(along_ * QORMathDirection2D(end.sides[0].point - end.sides[1].point)) < LengthTolerance;
}

std::array<MeasuredSides::Side, 2> MeasuredEnds::CarrySides() const {
  // The middle of an arc that is bent the other way by now has moved through that: what is measured looks the same way
  // as before.
  const auto isBentBack = [this](int i) { return before_.bulges[i] && FindBulge(i) == -before_.bulges[i]; };
  const bool areBentBack[] = {isBentBack(0), isBentBack(1)}, isAnyBentBack = areBentBack[0] || areBentBack[1];
  const bool areExchanged = HavePassed(), areAlike = before_.sides[0] == before_.sides[1];
  if (!isAnyBentBack && areAlike && LieApart() && before_.whileApart) return {before_.whileApart, before_.whileApart};
  std::array<MeasuredSides::Side, 2> sides;
  for (int i : {0, 1}) {
    const bool isOpposite = isAnyBentBack ? areBentBack[i] != (CarryWay(i) * way_ < 0) : areExchanged;
    sides[i] = isOpposite ? static_cast<MeasuredSides::Side>(-before_.sides[i]) : before_.sides[i];
  }
  return sides;
}

bool MeasuredEnds::ReturnToSides() const {
  const std::array<MeasuredSides::Side, 2> sides = CarrySides();
  bool isElsewhere = false;
  for (int i : {0, 1}) {
    const End& end = ends_[i];
    if (!end.IsRound() || !before_.sides[i] || RunsAlongOutline(end)) continue;
    // An outline that shows as a circle has its sides there, unless the distance runs another way by now.
    if (!end.line && !end.record.IsOnSide() && std::abs(CarryWay(i) * way_) <= LengthTolerance) continue;
    const QORAnnAssociativity& wanted = end.sides[sides[i] == MeasuredSides::Near ? 0 : 1].record;
    if (wanted.Side == end.record.Side && wanted.Contour == end.record.Contour && wanted.RealA == end.record.RealA)
      continue;
    end.connector->SetStoredAssociativity(wanted);
    isElsewhere = true;
  }
  for (int i : {0, 1}) isElsewhere |= ReturnToTangency(i);
  return isElsewhere;
}

std::optional<bool> MeasuredEnds::RunsBack(int i) const {
  if (!IsAtTangency(i) || !ends_[i].connector) return {};
  const FacesBeside beside(ends_[i].connector, parts_.GetConfiguration());
  return ends_[i].FindCorners(beside.view).AreExchanged(before_.corners[i]);
}

// Such places have a number, which counts from the start of the curve. It tells nothing once that runs the other way,
// or has fewer of them.
bool MeasuredEnds::ReturnToTangency(int i) const {
  const End& end = ends_[i];
  if (!before_.bellies[i].count || !IsAtTangency(i) || !end.connector) return false;
  const std::vector<Place> places = ListTangencies(i);
  const auto isThere = [&](const Place& each) { return each.point.DistanceTo(end.foot) < LengthTolerance; };
  if (RunsBack(i) != true && std::ranges::any_of(places, isThere)) return false;
  const double wanted = CarryBelly(i).place;
  const auto nearest = std::ranges::min_element(
      places, {}, [&](const Place& each) { return std::abs(FindShare(end.flat, each.point) - wanted); });
  if (nearest == places.end() || isThere(*nearest)) return false;
  end.connector->SetStoredAssociativity(nearest->record);
  return true;
}

MeasuredSides::Belly MeasuredEnds::CarryBelly(int i) const {
  MeasuredSides::Belly belly = before_.bellies[i];
  if (belly.count && RunsBack(i) == true) belly.place = 1 - belly.place;
  return belly;
}

// The way between them has turned round, and neither of them with it: each sees the other on its opposite side. Where
// they part after they were abreast, it is enough that one of them hasn't turned, from wherever they are seen.
bool MeasuredEnds::HavePassed() const {
  // The other hand of an assembly has its components where they are: nothing has moved there.
  const bool isOtherHand = before_.hand && before_.hand != FindHandOfAssembly(parts_);
  if (isOtherHand && !AreOfOneComponent(parts_, planes_)) return false;
  for (int i : {0, 1})
    if (TurnsBeforeBar(i)) return CarryWay(1 - i) * way_ < 0;
  const bool areParting = before_.areAbreast && !areAbreast_;
  const QORMathVector& way = before_.towards[0].along;
  const QORMathVector stayed = seen_ ? planes_.Leave(*seen_, 0, way) : way;
  if (stayed * Lift(way_, planes_.ends[0]) > 0) return false;
  if (areParting) return CarryWay(0) * way_ <= 0 || CarryWay(1) * way_ <= 0;
  for (int i : {0, 1}) {
    const QORMathVector2D taken = CarryWay(i);
    const bool hasLeant = taken.Norm() < 1 - GetDrwTolerance(DrwNumeric);  // within its part
    // A middle or a corner may, like that of a flange which goes round its vessel and is seen from the front.
    if (hasLeant && IsPoint(i)) continue;
    if (hasLeant || taken * way_ > -alike) return false;
  }
  return true;
}

bool MeasuredEnds::TurnsBeforeBar(int i) const {
  const bool isPinOrCorner = IsPoint(i) || (!ends_[i].IsRound() && ends_[i].IsAtExtremity());
  const bool isBeforeOther = ends_[1 - i].line && !AreOfOneComponent(parts_, planes_);
  return seen_ && isPinOrCorner && isBeforeOther && !WereTurnedOver();
}

bool MeasuredEnds::WereTurnedOver() const {
  return before_.wereTurnedOver ||
         (seen_ && std::ranges::any_of(std::array{0, 1}, [this](int end) {
            return planes_.ends[end].GetNormal() * seen_->ends[end].GetNormal() < 1 - GetDrwTolerance(DrwNumeric);
          }));
}

// ----------------------------------------------------------------------------------------------------------- Landmarks

// What is round shows the same however it turns about its axis, and goes by its part there. One that is all round
// doesn't tell it of its first axis, either: a branch that goes round that looks as though the whole had turned.
FacesBeside MeasuredEnds::FindLandmarks(int i) const {
  FacesBeside beside(ends_[i].connector, parts_.GetConfiguration());
  if (ends_[i].IsRound() && !HasCorners(ends_[i].connector))
    std::erase_if(beside.faces, [](const QORFace_var& face) {
      return face->GetAxes().GetColumn(2).IsParallel(face->GetAxesOfPart().GetColumn(0));
    });
  return beside;
}

QORMathVector2D MeasuredEnds::CarryWay(int i) const {
  const FacesBeside beside = FindLandmarks(i);
  return Show(beside.CarryLine(before_.towards[i], {Lift(way_, beside.view), {}}), beside.view);
}

std::optional<MeasuredEnds::Course> MeasuredEnds::FindCourse(int end) const {
  const auto* const curve = ends_[end].flat.Get<QORAnnCurve2D>();
  QORMathPoint2D onCurve;
  double distance = 0;
  QORMathVector2D tangent, bend;
  if (!curve || FAILED(curve->ProjectPoint(ends_[end].foot, nullptr, onCurve, distance, &tangent, &bend))) return {};
  return Course{tangent, bend};
}

bool MeasuredEnds::IsAtTangency(int end) const {
  QORAnnAssociativity places[2];
  QORAnnServices::GetCstAssocDataForDistanceDim(parts_.dimension->GetDimCst(), places[0], places[1]);
  return places[end].CurvePoint == apTangencyPoint;
}

MeasuredLine MeasuredEnds::FindStart(int i) const {
  const End& end = ends_[i];
  const QORAnn3DGeoObject* const curve = end.inSpace.GetObject();
  if (!end.IsAtExtremity() || !curve || end.flat.GetGeometryType() <= d2Line || !end.flat.IsClosed()) return {};
  return FacesBeside(end.connector, parts_.GetConfiguration()).FindStart(curve->GetStartPoint());
}

std::optional<QORMathDirection2D> MeasuredEnds::FindBellyWay(int i) const {
  if (along_.Norm() > LengthTolerance) return way_;
  const std::optional<QORMathVector2D>& otherLine = ends_[1 - i].line;
  return otherLine ? std::optional<QORMathDirection2D>(Turned(*otherLine)) : std::nullopt;
}

std::vector<MeasuredEnds::Place> MeasuredEnds::ListTangencies(int i) const {
  const std::optional<QORMathDirection2D> way = FindBellyWay(i);
  if (!way) return {};
  const QORMathVector2D across = Turned(*way);  // as extension lines run
  int count = 0;
  double* coordinates = nullptr;
  QORAnnAssociativity* records = nullptr;
  ends_[i].flat.GetListOfAnchorPoint(DrwDimDistance, &across.x, count, coordinates, records);
  const std::unique_ptr<double[]> heldCoordinates(coordinates);
  const std::unique_ptr<QORAnnAssociativity[]> heldRecords(records);
  std::vector<Place> places;
  for (int place = 0; place < count; ++place) {
    if (records[place].CurvePoint != apTangencyPoint) continue;
    QORAnnAssociativity record = ends_[i].record;
    record.CurvePoint = apTangencyPoint;
    record.Parameter = records[place].Parameter;
    places.push_back({record, QORMathPoint2D(coordinates + 2 * place)});
  }
  return places;
}

MeasuredSides::Belly MeasuredEnds::FindBelly(int i) const {
  const End& end = ends_[i];
  const std::optional<Course> course = FindCourse(i);
  const std::optional<QORMathDirection2D> way = FindBellyWay(i);
  if (!course || !way) return CarryBelly(i);
  const std::vector<Place> places = ListTangencies(i);
  const auto isThere = [&](const Place& each) { return end.foot.DistanceTo(each.point) < LengthTolerance; };
  if (std::ranges::none_of(places, isThere)) return {};
  MeasuredSides::Belly belly;
  belly.count = static_cast<int>(places.size());
  belly.place = FindShare(end.flat, end.foot);
  const double outwards = (i == 0 ? -1 : 1) * (course->bend * *way);
  if (std::abs(course->tangent * *way) <= square) belly.away = outwards < 0 ? 1 : -1;
  return belly;
}

// A distance to the side of an arc goes to the nearer end where the side isn't part of it. None: it is on neither.
std::optional<bool> MeasuredEnds::IsAtEnd(int end) const {
  const QORAnnAssociativity& record = ends_[end].record;
  const bool isOnEnd = record.Side == siUndefined && ends_[end].IsAtExtremity();
  const auto* curve = ends_[end].flat.Get<QORAnnCurve2D>();
  if (ends_[end].line || !(record.IsOnSide() || isOnEnd) || !curve || curve->IsClosed()) return {};
  // From its centre it is as far to the other arc whichever way: this end only happens to be a side.
  const std::optional<QORMathPoint2D> otherCentre = ends_[1 - end].flat.GetCentre();
  if (isOnEnd && otherCentre && otherCentre->DistanceTo(ends_[end].foot) < LengthTolerance) return true;
  const std::optional<Course> course = FindCourse(end);
  if (!course) return {};
  return std::abs(course->tangent * QORMathDirection2D(along_)) > square;
}

// Also where the side of the arc happens to lie just there.
bool MeasuredEnds::StaysAtEnd(int end) const {
  const QORAnn2DGeometry& arc = ends_[end].flat;
  const auto isThere = [&](const QORMathPoint2D& place) { return place.DistanceTo(ends_[end].foot) < LengthTolerance; };
  return before_.isAtEnd[end] && before_.isCurved[end] && IsAtEnd(end) == false &&
         (isThere(arc.GetStartPoint()) || isThere(arc.GetEndPoint()));
}

// --------------------------------------------------------------------------------------------------------- What it was

MeasuredSides MeasuredEnds::Describe() const {
  // A smallest distance goes on where its outline shows as a circle, and may come back to that.
  const auto isHidden = [&](int i) { return before_.sides[i] && !ends_[i].IsRound(); };
  if (parts_.type != DrwDimDistance && (isHidden(0) || isHidden(1))) return before_;
  MeasuredSides now;
  const bool isOnSide = ends_[0].IsRound() || ends_[1].IsRound();
  for (int i : {0, 1}) {
    now.isAtEnd[i] = IsAtEnd(i) == true || ends_[i].flat.GetGeometryType() == d2Point || StaysAtEnd(i);
    now.isCurved[i] = ends_[i].line ? before_.isCurved[i] : ends_[i].flat.GetGeometryType() > d2Line;
    now.sides[i] = AreSidesAbreast(i) ? CarrySides()[i] : GetSide(i);
    now.bulges[i] = FindBulge(i);
    now.bellies[i] = before_.bellies[i].count || !IsAtTangency(i) ? CarryBelly(i) : FindBelly(i);
    now.outlines[i] = ReturnToOutline(parts_, i + 1, {});
    if (now.outlines[i].along.Norm() == 0) now.outlines[i] = FindStart(i);
    if (isOnSide) {
      const FacesBeside beside = FindLandmarks(i);
      now.towards[i] = beside.Remember(Lift(way_, beside.view));
    }
    if (!ends_[i].IsRound() && ends_[i].line) now.walls[i] = FindWall(i);
    const bool isTangency = ends_[i].record.CurvePoint == apTangencyPoint;
    if (!isTangency && !ends_[i].IsAtExtremity()) continue;
    const FacesBeside beside(ends_[i].connector, parts_.GetConfiguration());
    if (isTangency) now.towardsEnd[i] = beside.Remember(Lift(way_, beside.view));
    if (const auto way = ends_[i].FindWayToExtremity(beside.view)) now.towardsEnd[i] = beside.Remember(*way);
    now.corners[i] = ends_[i].FindCorners(beside.view).Choose(before_.corners[i]);
  }
  if (now.sides[0] && now.sides[0] == now.sides[1]) now.whileApart = LieApart() ? now.sides[0] : before_.whileApart;
  now.areAbreast = areAbreast_;
  now.hand = FindHandOfAssembly(parts_);
  now.wereTurnedOver = WereTurnedOver();
  // What shows as a circle meanwhile may be a line again, and a row that slants to a line may come to run along it.
  now.squareTo = FindSquareLines();
  for (int i : {0, 1})
    if (!ends_[i].line || GetLeaderInSystem(parts_.dimension)) now.squareTo |= before_.squareTo & (i + 1);
  return now;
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

std::optional<QORMathVector2D> MeasuredEnds::FindDirection(const StoredPoints& last) const {
  std::optional<QORMathVector2D> wanted;
  if (ends_[0].line && ends_[1].line) {
    const QORMathVector2D square = Turned(*ends_[1].line);
    if (before_.squareTo == 2 || KeepsChain(square, last)) wanted = square;
  } else if (ShareCentre()) {
    wanted = last.points[1] - last.points[0];
  }
  for (int i : {0, 1})
    if (const auto was = IsSeenOnEnd(i) ? FindFormerWay(i) : std::nullopt) wanted = Show(*was, planes_.ends[i]);
  if (!wanted || wanted->Norm() < LengthTolerance || wanted->IsParallel(along_)) return {};
  return IsMeasuredAsItLies() ? wanted : std::nullopt;
}

bool MeasuredEnds::IsSeenOnEnd(int i) const {
  const bool wasLine = before_.squareTo & (i + 1);
  return wasLine && !ends_[i].record.IsOnAxis() && !ends_[1 - i].line && ends_[i].flat.GetGeometryType() == d2Point;
}

bool MeasuredEnds::IsMeasuredAsItLies() const { return parts_.GetModes().measuring == DrwDimProjectedMeasure; }

// Two arcs tell by their middles which way leads from the one to the other.
bool MeasuredEnds::ShareCentre() const {
  const auto centre = ends_[0].flat.GetCentre(), otherCentre = ends_[1].flat.GetCentre();
  return !before_.squareTo && centre && otherCentre && centre->DistanceTo(*otherCentre) < LengthTolerance &&
         (ends_[0].flat.IsClosed() || ends_[1].flat.IsClosed());
}

bool MeasuredEnds::KeepsChain(const QORMathVector2D& direction, const StoredPoints& last) const {
  if (before_.squareTo != bothLines || !direction.IsParallel(last.points[1] - last.points[0])) return false;
  const QORIDrwDimSystem_var system = QORDrwDimServices::DimensionInASystem(parts_.dimension);
  QORDrwDimSystemType type = DimSystemBasic;
  return system && SUCCEEDED(system->GetSystemType(&type)) && type == DimSystemChained;
}
