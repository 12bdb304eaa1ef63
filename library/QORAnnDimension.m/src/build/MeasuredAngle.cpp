#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredAngle.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "host/modeler/topology.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionComputation.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// The numbers by which sectors differ, as QORAnnAngLineLine has them.
constexpr int OppositeFirstArm = 7, OppositeSecondArm = 5, OppositeArms = 2, RestOfCircle = 4;
static_assert((OppositeFirstArm ^ OppositeSecondArm) == OppositeArms);

bool IsReflex(double radians) { return radians > QORPI; }

int GetSign(double value) { return std::abs(value) < LengthTolerance ? 0 : value > 0 ? 1 : -1; }

}  // namespace

// ------------------------------------------------------------------------------------------------------------ Its arms

MeasuredAngle::MeasuredAngle(const DimensionParts& parts, QORAnnDescription& description, int sector)
    : vertex_(description.PtLDCC()), radians_(description.GetValue()), sector_(sector) {
  const QORICst_var constraint = parts.dimension->GetDimCst();
  for (int i : {0, 1}) {
    const QORBaseUnknown_var element = constraint ? constraint->GetElement(i + 1) : QORBaseUnknown_var();
    if (!element) return;  // it is the one between the sides of a cone
    QORAnn2DGeometry flat;
    QORAnn3DGeometry inSpace;
    QORDrwDimServices::Get2DElem(element, parts.GetConfiguration(), flat, inSpace);
    if (flat.GetGeometryType() != d2Line) return;
    const bool isSecondArm = (i == 1) != IsReversedSector(sector_);
    Line& line = lines_.emplace_back(flat.GetStartPoint(), flat.GetEndPoint());
    line.arm = QORMathDirection2D((isSecondArm ? description.Pt2LDC() : description.Pt1LDC()) - vertex_);
    line.isRim = std::unique_ptr<QORAnnCircle>(inSpace.AsCircle(0)) != nullptr;
    const FacesBeside beside(element, parts.GetConfiguration());
    line.way = beside.FindLine(line.arm);
    line.sight = beside.view.GetNormal();
    FindOutside(beside, line);
  }
}

int MeasuredAngle::Line::FindSide(const QORMathVector& direction) const {
  return GetSign(Cross(way.along, direction) * sight);
}

void MeasuredAngle::FindOutside(const FacesBeside& beside, Line& line) {
  if (!beside.ListPlanes().empty()) {
    Landmark(&faces)[2] = line.way.beside;
    const auto isEdgeOn = [&](const Landmark& each) { return each.face && each.normal.IsOrthogonal(line.sight); };
    if (isEdgeOn(faces[1])) std::swap(faces[0], faces[1]);
    const bool isCut = beside.faces.size() == 1;
    for (int i : {0, 1})
      if (isEdgeOn(faces[i]) || isCut || line.isRim) line.outside[i] = line.FindSide(faces[i].normal);
    return;
  }
  for (const QORFace_var& face : beside.faces)
    if (const QORElementarySurface_var round = face->GetSurface()) {
      const QORMathAxis axis = round->GetAxis();
      QORMathPoint2D middle;
      beside.view.Project(axis.GetOrigin(), middle.x, middle.y);
      // A cylinder is the same from either end.
      if (line.isRim) line.outside[0] = line.FindSide(axis.GetThirdDirection());
      if (QORCone_var(round) && !line.isRim) line.outside[0] = GetSign(Cross(line.arm, line.start - middle));
      return;
    }
}

bool MeasuredAngle::HaveOneAxis(const MeasuredArms& arms) {
  QORMathVector axes[2];
  for (int i : {0, 1})
    if (arms.arms[i].outside) axes[i] = Cross(arms.arms[i].line.along, arms.arms[i].line.beside[0].normal);
  return std::abs(axes[0] * axes[1]) > 1 - GetDrwTolerance(DrwAngular);
}

int MeasuredAngle::CompareOutside(const MeasuredArms::Arm& before, const Line& now, bool isOfOneAxis) {
  const Landmark(&faces)[2] = now.way.beside, (&former)[2] = before.line.beside;
  for (int i : {0, 1})
    if (faces[i].face == former[0].face)
      return before.outside * (isOfOneAxis ? now.FindSide(faces[i].normal) : now.outside[i]);
  const bool isAlone = !faces[1].face && !former[1].face;
  return isAlone ? before.outside * now.outside[0] : 0;
}

void MeasuredAngle::KeepOutside(const MeasuredArms::Arm& before, const Line& line, MeasuredArms::Arm& now) {
  Landmark(&faces)[2] = now.line.beside;
  const auto last = std::ranges::find(faces, before.line.beside[0].face, &Landmark::face);
  now.outside = last == std::end(faces) ? 0 : line.FindSide(last->normal);
  if (now.outside) std::swap(faces[0], *last);
}

int MeasuredAngle::GetWayToLine(const Line& line) const {
  const double start = (line.start - vertex_) * line.arm, end = (line.end - vertex_) * line.arm;
  if (std::min(start, end) > -LengthTolerance) return 1;
  return std::max(start, end) < LengthTolerance ? -1 : 0;
}

MeasuredArms MeasuredAngle::Describe(const std::optional<MeasuredArms>& before) const {
  const bool isStraight = std::abs(std::sin(radians_)) < GetDrwTolerance(DrwAngular);
  if (isStraight && before) {  // of lines that are seen as one, either arm may be drawn
    MeasuredArms kept = *before;
    kept.sector = sector_;
    return kept;
  }
  MeasuredArms described;
  described.sector = sector_;
  described.isReflex = IsReflex(radians_);
  const bool isAslant = std::ranges::any_of(lines_, [](const Line& line) { return !line.outside[0]; });
  for (std::size_t i = 0; i < lines_.size(); ++i) {
    const Line& line = lines_[i];
    MeasuredArms::Arm& arm = described.arms[i];
    arm.line = line.way;
    arm.outside = line.outside[0];
    arm.towardsLine = GetWayToLine(line);
    if (isAslant && before && HaveOneAxis(*before)) KeepOutside(before->arms[i], line, arm);
  }
  return described;
}

std::optional<int> MeasuredAngle::FindSector(const MeasuredArms& before, bool isOfOneComponent,
                                             bool isFromBehind) const {
  if (lines_.size() < 2 || sector_ == DrwDimNoSector) return {};
  int senses[2], bySides[2];  // 1: the arm points to where it did, -1 the other way, 0: nothing tells
  double along[2];
  const bool isOfOneAxis = HaveOneAxis(before);
  for (int i : {0, 1}) {
    // A round end looks the same wherever its rim turns.
    along[i] = lines_[i].isRim ? 0 : GetLikeness(before.arms[i].line, lines_[i].way, lines_[i].sight);
    bySides[i] = CompareOutside(before.arms[i], lines_[i], isOfOneAxis) * (isFromBehind ? -1 : 1);
    constexpr double clearly = 0.5;
    const bool isTold = !bySides[i] || std::abs(along[i]) > clearly;
    senses[i] = isTold ? GetSign(along[i]) : bySides[i];
  }
  // Between two faces of a part that are cut lies material or air, from wherever the section looks.
  if (isOfOneComponent && bySides[0] && bySides[1] && senses[0] * senses[1] != bySides[0] * bySides[1]) {
    const int weaker = std::abs(along[0]) < std::abs(along[1]) ? 0 : 1;
    senses[weaker] = -senses[weaker];
  }
  int sector = sector_, away = 0;
  bool isReflex = IsReflex(radians_);
  constexpr int opposite[] = {OppositeFirstArm, OppositeSecondArm};
  for (int i : {0, 1}) {
    const int sense = senses[i] ? senses[i] : GetWayToLine(lines_[i]) * before.arms[i].towardsLine;
    if (!sense) return {};
    if (sense < 0) {
      sector ^= opposite[i];
      isReflex = !isReflex;
    }
    away -= sense * GetWayToLine(lines_[i]) * before.arms[i].towardsLine;
  }
  if (isReflex != before.isReflex) sector ^= RestOfCircle;
  return away > 0 ? sector ^ OppositeArms : sector;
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
  return present;
}

HRESULT ReturnToSectorLike(const DimensionParts& parts, const DrawnAngle& before) {
  const QORIDrwDimRepresentation_var representation = parts.dimension->GetDimCst();
  if (!parts.AreThere() || !representation) return E_FAIL;
  const LastDrawing last(parts, QORMathPoint2D());
  const auto draw = [&](int sector) -> std::optional<DrawnAngle> {
    QORAnnDescription description(DrwDimAngle, parts.GetConfiguration());
    representation->SetAngleCreationMode(sector);
    const Positioning& place = last.positioning;
    const double radius = last.points.points[2].DistanceTo(last.points.points[0]);
    if (FAILED(DimensionComputation::Prepare(representation, parts, last.position, {DimPosBoth, place.domain, radius},
                                             nullptr)) ||
        FAILED(representation->ComputeDescription(description, DrwOriginUpdate)))
      return {};
    return DrawnAngle(description);
  };
  int present = DrwDimNoSector;
  parts.dimension->GetAngleSector(present);
  const std::optional<DrawnAngle> now = draw(present);
  if (!now) return E_FAIL;
  if (const int sector = FindSectorLike(before, *now, present, draw); sector != present)
    parts.dimension->SetAngleSector(sector);
  return S_OK;
}

std::optional<int> FindSectorPastParallel(const DimensionParts& parts, const StoredPoints& old,
                                          QORAnnDescription& description) {
  const QORMathPoint2D& vertex = description.PtLDCC();
  const QORMathVector2D before = old.points[0] - old.points[2], first = description.Pt1LDC() - vertex,
                        second = description.Pt2LDC() - vertex;
  const bool isBehindVertex = before * first > 0 && (old.points[0] - vertex) * first < 0;
  if (!isBehindVertex || first * second <= 0 || IsReflex(parts.GetValue()) == IsReflex(description.GetValue()))
    return {};
  const QORIDimCst_var constraint = parts.dimension->GetDimCst();
  if (!constraint || constraint->GetMode() == QORCstVal_Mode_Constrained) return {};
  int sector = DrwDimNoSector;
  parts.dimension->GetAngleSector(sector);
  return sector == DrwDimNoSector ? std::optional<int>() : sector ^ OppositeArms ^ RestOfCircle;
}
