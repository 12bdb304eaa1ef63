#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredAngle.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <tuple>

#include "host/drawing/project.h"
#include "host/modeler/cell_name.h"
#include "host/modeler/topology.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimension.m/LocalInterfaces/Redrawing.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// The numbers by which other sectors differ, as QORAnnAngLineLine has them.
constexpr int OppositeArms = OppositeFirstArm ^ OppositeSecondArm, RestOfCircle = 4;

bool IsReflex(double radians) { return radians > QORPI; }

// A flat face across its axis, from the edge or cut.
bool IsEndOfRound(const FacesBeside& beside) {
  return beside.faces.size() == 1 && beside.faces[0]->IsRound() && QORPlane_var(beside.faces[0]->GetSurface());
}

int GetSign(double value) { return std::abs(value) < LengthTolerance ? 0 : value > 0 ? 1 : -1; }

}  // namespace

// ------------------------------------------------------------------------------------------------------------ Its arms

MeasuredAngle::MeasuredAngle(const DimensionParts& parts, QORAnnDescription& description, int sector)
    : vertex_(description.PtLDCC()),
      radians_(description.GetValue()),
      sector_(sector),
      isOfRow_(parts.isCumulated || QORDrwDimServices::DimensionInASystem(parts.dimension)) {
  for (int i : {0, 1}) {
    MeasuredElement measured(parts, i + 1);
    if (!measured.element) return;  // it is the one between the sides of a cone
    measured.Measure(parts);
    const QORAnn2DGeometry& flat = measured.flat;
    if (flat.GetGeometryType() != d2Line) return;
    const bool isSecondArm = (i == 1) != IsReversedSector(sector_);
    Line& line = lines_.emplace_back(flat.GetStartPoint(), flat.GetEndPoint());
    line.arm = QORMathDirection2D((isSecondArm ? description.Pt2LDC() : description.Pt1LDC()) - vertex_);
    line.isShownByOther = QORCntrTopoUtilities::IsShownByOther(measured.element);
    line.beside.emplace(measured.element, parts.GetConfiguration());
    line.isRim = std::unique_ptr<QORAnnCircle>(measured.inSpace.AsCircle(0)) || IsEndOfRound(*line.beside);
    line.way = line.beside->FindLine(line.arm);
    FindSides(line);
  }
}

int MeasuredAngle::FindTurnedFeature(const QORFace_var& end, const QORMathPlane& view) const {
  if (!end->IsRound()) return 0;
  for (const QOREdge_var border : end->ListEdges()) {
    QORListValQORBaseUnknown_var beside;
    border->ListBoundedCells(nullptr, beside);
    for (const QORFace_var face : beside) {
      const std::optional<QORMathAxis> axis = QORFindAxis(face->GetSurface());
      if (!axis || !axis->GetThirdDirection().IsParallel(view.GetNormal())) continue;
      QORMathPoint2D centre;
      view.Project(axis->GetOrigin(), centre.x, centre.y);
      if (centre.DistanceTo(vertex_) < LengthTolerance) return QORFaceName(end->GetLabel()).feature;
    }
  }
  return 0;
}

// A wall that is seen aslant shows only its edges.
void MeasuredAngle::FindSides(Line& line) const {
  const QORMathDirection sight = line.beside->view.GetNormal();
  const auto findSide = [&](const QORMathVector& way) { return GetSign(Cross(line.way.along, way) * sight); };
  const bool isCut = line.beside->faces.size() == 1;
  for (std::size_t i = 0; i < std::min(line.beside->faces.size(), std::size(line.sides)); ++i) {
    int orientation = 1;
    const QORSurface_var surface = line.beside->faces[i]->GetSurface(&orientation);
    if (const QORPlane_var plane = surface) {
      const QORMathVector out = orientation * plane->GetPlane().GetNormal();
      if (line.isRim || isCut || out.IsOrthogonal(sight)) line.sides[i] = findSide(out);
      if (line.sides[i] && !line.turned) line.turned = FindTurnedFeature(line.beside->faces[i], line.beside->view);
    } else if (const QORElementarySurface_var round = surface) {
      if (QORCylinder_var(round) && !line.beside->edge) line.isRound = true;
      const QORMathAxis axis = round->GetAxis();
      QORMathPoint2D middle;
      line.beside->view.Project(axis.GetOrigin(), middle.x, middle.y);
      // A cylinder is the same from either end.
      if (line.isRim) line.sides[i] = findSide(axis.GetThirdDirection());
      if (QORCone_var(round) && !line.isRim) line.sides[i] = GetSign(Cross(line.arm, line.start - middle));
    }
  }
}

int MeasuredAngle::CompareSides(const MeasuredArms::Arm& before, const Line& now) {
  int same = 0;
  for (std::size_t i = 0; i < std::size(now.sides); ++i) {
    const Landmark* const known = before.line.Find(now.way.beside[i].face);
    const int each = known ? now.sides[i] * before.sides[known - before.line.beside] : 0;
    if (!each) continue;
    // A shoulder looks the other way once the step beside it is the wider one. The step itself doesn't, unless a hole
    // is drilled from its other end.
    const bool isShoulder = QORPlane_var(now.beside->faces[i]->GetSurface()) != nullptr;
    if (each * same < 0 && !now.beside->AgreeOn(before.line, now.way)) return 0;
    if (!same || !isShoulder) same = each;
  }
  return same;
}

// Every line of a wall looks alike from its edge, also one that ran aslant while the wall was seen from elsewhere.
bool MeasuredAngle::IsOtherWall(const MeasuredArms::Arm& before, const Line& now) {
  for (std::size_t i = 0; i < std::size(now.sides); ++i) {
    const Landmark* const known = before.line.Find(now.way.beside[i].face);
    if (known && now.sides[i] && !before.sides[known - before.line.beside]) return true;
  }
  return false;
}

bool MeasuredAngle::NeedsLostEdge(const MeasuredArms& before) const {
  constexpr double alongside = 1 - GetDrwTolerance(DrwAngular);
  for (std::size_t i = 0; i < lines_.size(); ++i) {
    const auto& [beside, way] = std::tie(*lines_[i].beside, lines_[i].way);
    const QORMathVector taken = beside.CarryLine(before.arms[i].line, way);
    const bool runsElsewhere = std::abs(beside.Compare(taken, way.along)) < alongside;
    if (lines_[i].isShownByOther && (runsElsewhere || IsOtherWall(before.arms[i], lines_[i]))) return true;
  }
  return false;
}

bool MeasuredAngle::IsStraight() const { return std::abs(std::sin(radians_)) < GetDrwTolerance(DrwAngular); }

int MeasuredAngle::GetWayToLine(const Line& line) const {
  const double start = (line.start - vertex_) * line.arm, end = (line.end - vertex_) * line.arm;
  if (std::min(start, end) > -LengthTolerance) return 1;
  return std::max(start, end) < LengthTolerance ? -1 : 0;
}

int MeasuredAngle::FindGap(int before) const {
  if (IsStraight()) return before;
  const bool hasGap = lines_.size() == 2 && std::ranges::all_of(lines_, [this](const Line& line) {
                        return (line.start - vertex_) * (line.end - vertex_) > LengthTolerance;
                      });
  return hasGap ? GetWayToLine(lines_[0]) * (IsReflex(radians_) ? 2 : 1) : 0;
}

// What is round shows the same however far it has turned about its axis. Where the arm on its end was first put tells
// when it has to change sides, as the outline beside it does.
void MeasuredAngle::KeepLandmarks(const MeasuredLine& before, const Line& line, MeasuredLine& now) {
  if (line.beside->CarryLine(before, now) * now.along < -LengthTolerance) return;
  for (Landmark& each : now.beside)
    if (const Landmark* const known = before.Find(each.face)) each = *known;
}

MeasuredArms MeasuredAngle::Describe(const std::optional<MeasuredArms>& before) const {
  const bool isToldByRow = isOfRow_ && std::cos(radians_) < 0;
  if (IsStraight() && before && !isToldByRow) {  // of lines that are seen as one, either arm may be drawn
    MeasuredArms kept = *before;
    kept.sector = sector_;
    return kept;
  }
  MeasuredArms described;
  described.sector = sector_;
  described.isReflex = IsReflex(radians_);
  for (std::size_t i = 0; i < lines_.size(); ++i) {
    const Line& line = lines_[i];
    MeasuredArms::Arm& arm = described.arms[i];
    arm.line = line.way;
    std::ranges::copy(line.sides, arm.sides);
    arm.towardsLine = GetWayToLine(line);
    if (before && line.isRim) KeepLandmarks(before->arms[i].line, line, arm.line);
    if (line.beside->FindTurn(arm.line, arm.line.along) >= 0) continue;
    std::swap(arm.line.beside[0], arm.line.beside[1]);
    std::swap(arm.sides[0], arm.sides[1]);
  }
  return described;
}

MeasuredAngle::Sense MeasuredAngle::FindSense(int i, const MeasuredArms& before, const Moves& moves,
                                              const Way (&ways)[2]) const {
  const Line& line = lines_[i];
  const QORMathVector& now = line.way.along;
  const auto& [taken, stayed] = ways[i];
  const double ofOther = ways[1 - i].taken * ways[1 - i].stayed;
  const auto leadsToLine = [&](int arm) {  // 1: had the arm stayed, -1: it would lead away from it now
    return GetSign(ways[arm].stayed * lines_[arm].way.along) * GetWayToLine(lines_[arm]) * before.arms[arm].towardsLine;
  };
  // A hole in the wall of a tube that lies opposite now was carried there.
  const bool isOpposite = leadsToLine(i) < 0 && leadsToLine(1 - i) >= 0;
  const bool looksSame = moves.isOfOneComponent && line.isRound && ofOther > 0 && !isOpposite &&
                         !line.beside->WereMirrored(before.arms[i].line);
  const QORMathVector& way = looksSame ? ChooseWay(stayed, taken, now) : taken;
  // A round end looks the same wherever its rim turns.
  const bool mayHaveTurned = line.isRim && GetSign(taken * now) * GetSign(stayed * now) <= 0;
  Sense found;
  found.side = CompareSides(before.arms[i], line);
  const double likeness = mayHaveTurned ? 0 : line.beside->Compare(way, now, found.side && moves.isSeenAlike[i]);
  found.sense = mayHaveTurned ? found.side * (moves.isFromBehind ? -1 : 1) : GetSign(likeness);
  // Nor does a hole tell how it has turned, other than by its direction.
  constexpr double alongside = 1 - GetDrwTolerance(DrwAngular);
  const bool hasTurned =
      line.isRim && (std::abs(taken * now) < alongside || (ofOther < alongside && found.side * found.sense < 0));
  found.certainty = hasTurned ? 0 : std::abs(likeness);
  // An edge that has got another slope on its faces may lean to the other side of the line of sight by now.
  // In a mirror image, its faces have changed sides.
  const bool tellsWay =
      line.beside->AgreeOn(before.arms[i].line, line.way) || line.beside->WereMirrored(before.arms[i].line);
  if (tellsWay && FacesBeside::IsToldInSpace(taken, now)) return found;
  const int turn = line.beside->FindTurn(before.arms[i].line, now);
  found.certainty = turn && turn == found.sense;  // else its feature is mirrored
  if (turn) found.sense = turn;
  return found;
}

bool MeasuredAngle::GoesOnFrom(const MeasuredArms& before, const Moves& moves, const Way (&ways)[2]) const {
  // In the mirror image of its part it opens the other way, though slots and holes look the same there.
  const QORMathVector sight = lines_[0].beside->view.GetNormal();
  const int opened = GetSign(Cross(moves.stayed[0], moves.stayed[1]) * sight),
            opens = GetSign(Cross(ways[0].stayed, ways[1].stayed) * sight);
  if (opened * opens < 0) return false;
  double turned = 0;  // both arms
  for (int i : {0, 1}) {
    if (!moves.isSeenAlike[i]) return false;
    turned += ways[i].stayed.GetAngleTo(lines_[i].way.along);
  }
  constexpr double farthest = QORPI / 3 + GetDrwTolerance(DrwAngular);
  const double between = ways[0].stayed.GetAngleTo(ways[1].stayed),
               former = before.isReflex ? 2 * QORPI - between : between;
  return turned < farthest && std::abs(radians_ - former) < QORPI;  // else they have passed each other
}

void MeasuredAngle::KeepInOtherHand(Sense (&senses)[2], const Way (&ways)[2]) const {
  QORMathVector2D was[2];
  for (int i : {0, 1}) was[i] = Show(ways[i].stayed, lines_[i].beside->view);
  const QORMathVector2D &first = lines_[0].arm, &second = lines_[1].arm;
  // Lines that run as they did, or nearly so in another size, were drawn in this hand already, or both hands have them.
  const auto compare = [&](int side) {
    const auto along = [&](int i) { return QORMathVector2D(side * was[i].x, was[i].y) * lines_[i].arm; };
    return std::min(std::abs(along(0)), std::abs(along(1)));
  };
  const bool opensAsBefore = compare(1) > compare(-1) - LengthTolerance;
  const double turn = Cross(was[0], was[1]) * (opensAsBefore ? 1 : -1);
  const double likeness = (was[0] * was[1]) * (first * second) + turn * Cross(first, second);
  if (const int sense = GetSign(likeness) * senses[0].sense) senses[1].sense = sense;
}

std::optional<int> MeasuredAngle::FindSector(const MeasuredArms& before, const Moves& moves) const {
  if (lines_.size() < 2 || sector_ == DrwDimNoSector) return {};
  Way ways[2];
  for (int i : {0, 1}) {
    const FacesBeside& beside = *lines_[i].beside;
    ways[i] = {beside.CarryLine(before.arms[i].line, lines_[i].way), moves.stayed[i]};
    if (moves.isOfOneComponent) ways[i].stayed = beside.CarryWithPart(before.arms[i].line).value_or(moves.stayed[i]);
  }
  Sense senses[] = {FindSense(0, before, moves, ways), FindSense(1, before, moves, ways)};
  // From wherever they are seen, two faces of a part have material or air between them.
  const bool isFirstWeaker = senses[0].certainty < senses[1].certainty;
  Sense &weaker = senses[isFirstWeaker ? 0 : 1], &stronger = senses[isFirstWeaker ? 1 : 0];
  constexpr double clearly = 0.5;
  if (moves.isOfOneComponent && weaker.side && stronger.side && weaker.certainty < clearly)
    weaker.sense = stronger.sense * weaker.side * stronger.side;
  if (moves.isOtherHand) KeepInOtherHand(senses, ways);
  int sector = sector_, away = 0;
  bool isReflex = IsReflex(radians_);
  constexpr int opposite[] = {OppositeFirstArm, OppositeSecondArm};
  for (int i : {0, 1}) {
    int& sense = senses[i].sense;
    const int asToLine = GetWayToLine(lines_[i]) * before.arms[i].towardsLine;
    if (!sense || lines_[i].turned) sense = asToLine;  // an end leads out from its axis, however far it has turned
    if (!sense) return {};
    if (sense < 0) {
      sector ^= opposite[i];
      isReflex = !isReflex;
    }
    away -= sense * asToLine;
  }
  // The marks of a dial are counted all the way round.
  if (isOfRow_ && sector == sector_ && away <= 0 && GoesOnFrom(before, moves, ways)) return sector;
  // Between both ends, the angle grows past half a turn. In the mirror image, it opens the other way.
  const int sides[] = {senses[0].side * senses[0].sense, senses[1].side * senses[1].sense};
  const bool isBetweenEnds =
      lines_[0].turned && lines_[0].turned == lines_[1].turned && sides[0] && sides[0] == sides[1];
  const bool runsOtherWay = IsReversedSector(sector) != IsReversedSector(before.sector);
  if (isBetweenEnds ? runsOtherWay != (sides[0] < 0) : isReflex != before.isReflex) sector ^= RestOfCircle;
  return away > 0 ? sector ^ OppositeArms : sector;
}

int MeasuredAngle::KeepReflex(const MeasuredArms& before) const {
  return IsStraight() || IsReflex(radians_) == before.isReflex ? sector_ : sector_ ^ RestOfCircle;
}

// ------------------------------------------------------------------------------------------------------------ Its look

bool DrawnAngle::IsLike(const DrawnAngle& other) const {
  const auto isOn = [&](int first, int second) {
    return std::max((arms[0] - other.arms[first]).Norm(), (arms[1] - other.arms[second]).Norm()) < LengthTolerance;
  };
  return std::abs(radians - other.radians) < LengthTolerance && (isOn(0, 1) || isOn(1, 0));
}

int FindSectorLike(const DrawnAngle& before, const DrawnAngle& now, int present,
                   const std::function<std::optional<DrawnAngle>(int sector)>& draw) {
  if (now.IsLike(before)) return present;
  for (int sector = DrwDimSector0; sector <= DrwDimSector7; ++sector) {
    const std::optional<DrawnAngle> drawn = sector == present ? std::nullopt : draw(sector);
    if (drawn && drawn->IsLike(before)) return sector;
  }
  // Aslant it is another angle, but never the rest of the circle.
  return IsReflex(now.radians) == IsReflex(before.radians) ? present : present ^ RestOfCircle;
}

HRESULT ReturnToSectorLike(const DimensionParts& parts, const DrawnAngle& before) {
  const QORIDrwDimRepresentation_var representation = parts.dimension->GetDimCst();
  if (!parts.AreThere() || !representation) return E_FAIL;
  LastDrawing from(parts, QORMathPoint2D());
  from.positioning = {DimPosBoth, from.positioning.domain, from.points.points[2].DistanceTo(from.points.points[0])};
  const int present = from.sector;
  const auto draw = [&](int sector) -> std::optional<DrawnAngle> {
    QORAnnDescription description(DrwDimAngle, parts.GetConfiguration());
    from.sector = sector;
    if (FAILED(PrepareDrawing(representation, parts, from, nullptr)) ||
        FAILED(representation->ComputeDescription(description, DrwOriginUpdate)))
      return {};
    return DrawnAngle(description);
  };
  const std::optional<DrawnAngle> now = draw(present);
  if (!now) return E_FAIL;
  if (const int sector = FindSectorLike(before, *now, present, draw); sector != present)
    parts.dimension->SetAngleSector(sector);
  return S_OK;
}

std::optional<int> FindSectorPastParallel(const DimensionParts& parts, const StoredPoints& old,
                                          QORAnnDescription& description, int sector) {
  // All of this has to be the same there and back: lines that turn one after the other end up at the angle that they
  // had.
  int oldGap = 0;
  ReadProperty(parts.properties, GapProperty, oldGap);
  const int gap = MeasuredAngle(parts, description, sector).FindGap(oldGap);
  if (gap == oldGap) return {};
  const QORIDimCst_var constraint = parts.dimension->GetDimCst();
  if (!constraint || constraint->GetMode() == QORCstVal_Mode_Constrained) return {};
  if (sector == DrwDimNoSector) return {};
  const double radians = parts.GetValue(), newRadians = description.GetValue();
  // Marks around a centre have only turned past each other, unless their angle has grown or shrunk through half a turn.
  // Where each of them makes a quarter turn, rounding must not tell the second one from the first.
  constexpr double farthest = QORPI / 2 + GetDrwTolerance(DrwAngular);
  if (oldGap * gap > 0) return std::abs(newRadians - radians) > farthest ? sector ^ RestOfCircle : std::optional<int>();

  const QORMathPoint2D &before = old.points[2], &vertex = description.PtLDCC();
  const QORMathVector2D old1 = Unit(old.points[0] - before), old2 = Unit(old.points[1] - before),
                        arm1 = Unit(description.Pt1LDC() - vertex), arm2 = Unit(description.Pt2LDC() - vertex);
  const double steepest = std::min({old1 * old2, arm1 * arm2, old1 * arm1, old2 * arm2});
  if (steepest < LengthTolerance || IsReflex(radians) == IsReflex(newRadians)) return {};
  return sector ^ OppositeArms ^ RestOfCircle;  // they meet on their other side now
}
