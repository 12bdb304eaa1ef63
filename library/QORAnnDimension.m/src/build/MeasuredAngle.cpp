#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredAngle.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <span>
#include <string>

#include "host/modeler/topology.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionComputation.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"

namespace {

constexpr double LengthTolerance = GetDrwTolerance(DrwLength);

// The numbers by which sectors differ, as QORAnnAngLineLine has them.
constexpr int OppositeFirstArm = 7, OppositeSecondArm = 5, OppositeArms = 2, RestOfCircle = 4;
static_assert((OppositeFirstArm ^ OppositeSecondArm) == OppositeArms);

bool IsReflex(double radians) { return radians > QORPI; }

int GetSign(double value) { return std::abs(value) < LengthTolerance ? 0 : value > 0 ? 1 : -1; }

// ---- Corners are known by the faces that meet in them

using Names = std::vector<std::string>;

std::string GetFeature(const std::string& face) { return face.substr(0, face.find('.')); }

// Along the line in which two planes meet: their normals tell which way is which, whatever makes its ends.
struct WayBetweenFaces {
  std::uint32_t there, back;  // the names of both ways
  QORMathVector vector;
  bool isOfTwoFeatures;
};
struct NamedPlane {
  std::string name;
  QORMathVector normal;
};
WayBetweenFaces GetWayBetween(const NamedPlane& first, const NamedPlane& second) {
  return {GetNumber(first.name + '>' + second.name), GetNumber(second.name + '>' + first.name),
          Cross(first.normal, second.normal), GetFeature(first.name) != GetFeature(second.name)};
}

// None: the face is round.
std::optional<NamedPlane> GetPlane(const QORFace_var& face) {
  int orientation = 1;
  const QORPlane_var surface = face->GetSurface(&orientation);
  if (!surface) return {};
  return NamedPlane{face->GetLabel(), orientation * surface->GetPlane().GetNormal()};
}

// None: the edge doesn't lie between two planes.
std::optional<WayBetweenFaces> GetWayBetweenFaces(const QOREdge_var& edge) {
  QORListValQORBaseUnknown_var faces;
  edge->ListBoundedCells(nullptr, faces);
  if (faces.Size() != 2) return {};
  const std::optional<NamedPlane> first = GetPlane(faces[1]), second = GetPlane(faces[2]);
  return first && second ? std::optional(GetWayBetween(*first, *second)) : std::nullopt;
}

// Where the edge passes through the plane.
std::vector<QORMathPoint> FindCrossings(const QOREdge_var& edge, const QORMathPlane& plane) {
  const QORCurve_var curve = edge->GetTrimmedCurve();
  const QORCrvLimits limits = curve->GetLimits();
  constexpr int parts = 8;  // of a curve that may pass to and fro
  std::vector<QORMathPoint> crossings;
  QORMathPoint last;
  double lastHeight = 0;
  for (int i = 0; i <= parts; ++i) {
    const QORMathPoint point = curve->EvalPoint(limits.low + 1.0 * i / parts * (limits.high - limits.low));
    const double height = (point - plane.GetOrigin()) * plane.GetNormal();
    if (i > 0 && (height > 0) != (lastHeight > 0))
      crossings.push_back(last + lastHeight / (lastHeight - height) * (point - last));
    last = point;
    lastHeight = height;
  }
  return crossings;
}

// Of an edge of a round face, or of one that isn't cut.
QORMathPoint GetMiddle(const QOREdge_var& edge, bool isOfPlane) {
  const QORCurve_var curve = edge->GetTrimmedCurve();
  // The rim of a round face stays around its axis, whatever is cut out of it.
  if (const QORCircle_var rim = isOfPlane ? QORCurve_var() : curve) return rim->GetCenter();
  const QORCrvLimits limits = curve->GetLimits();
  constexpr int parts = 4;
  QORMathVector sum;
  for (int j = 0; j < parts; ++j)
    sum += curve->EvalPoint(limits.low + (j + 0.5) / parts * (limits.high - limits.low)) - QORMathPoint();
  return QORMathPoint() + sum / parts;
}

}  // namespace

// --------------------------------------------------------------------------------------------------------- Its corners

// Corners between the faces of one feature stay at their end of a line. Others move along it with the feature that
// makes them.
void MeasuredAngle::FindCorners(const DimensionParts& parts, const QORBaseUnknown_var& element, Line& line) {
  const QORIDrwConnector_var connector = element;
  if (!connector) return;
  QORAnnParent parent(connector, parts.GetConfiguration());
  QORMathPlane plane;
  if (FAILED(parent.GetViewPlaneAfterTransfo(plane))) return;
  const auto add = [&](const QORCell_var& corner, const Names& own, const std::string& feature,
                       const QORMathPoint& place) {
    for (const std::string& name : GetFaceNames(corner)) {
      if (std::ranges::find(own, name) != own.end()) continue;
      Corner& found = line.corners.emplace_back(GetNumber(name), QORMathPoint2D(), GetFeature(name) == feature);
      plane.Project(place, found.place.x, found.place.y);
    }
  };
  const auto takeWay = [&](const WayBetweenFaces& way) {
    QORMathDirection right, up;
    plane.GetDirections(right, up);
    line.way = {way.there, way.back, {way.vector * right, way.vector * up}, way.isOfTwoFeatures && !line.isCut};
  };
  for (int i = 1; i <= parent.GetGeomListSize(); ++i) {
    QORBaseUnknown_var geometry;
    parent.GetGeometry(geometry, i);
    QORCell_var cell = geometry;
    // What a section makes has no names, but the face that it cuts has.
    const QOREdge_var shown = cell;
    line.isCut = shown && shown->GetCutFace();
    if (line.isCut) {
      QORListValQORBaseUnknown_var faces;
      QORCntrTopoUtilities::GetCellsFromConnector(connector, faces);
      cell = faces.Size() ? faces[1] : QORBaseUnknown_var();
    }
    const Names own = cell ? GetFaceNames(cell) : Names();
    if (own.empty()) continue;
    if (const QORFace_var face = cell) {
      const std::optional<NamedPlane> flat = GetPlane(face);
      std::optional<QORMathPlane> cut;
      if (line.isCut && flat) {
        cut = plane;
        cut->SetOrigin(shown->GetCurve()->EvalPoint(shown->GetCurve()->GetLimits().GetLow()));
        takeWay(GetWayBetween(*flat, {"cut", plane.GetNormal()}));
      }
      for (const QOREdge_var edge : face->ListEdges()) {
        const auto places = cut ? FindCrossings(edge, *cut) : std::vector{GetMiddle(edge, flat.has_value())};
        for (const QORMathPoint& place : places) add(edge, own, GetFeature(own[0]), place);
      }
    } else if (const QOREdge_var edge = cell) {
      // The later feature has drawn the line on the other one.
      const auto getAge = [](const std::string& face) { return std::atoi(face.c_str()); };
      const std::string latest = *std::ranges::max_element(own, {}, getAge);
      QORVertex_var ends[2];
      edge->GetVertices(ends[0], ends[1]);
      for (const QORVertex_var& end : ends)
        if (end) add(end, own, GetFeature(latest), end->GetPoint()->GetPoint());
      if (const auto way = GetWayBetweenFaces(edge)) takeWay(*way);
    }
  }
  std::ranges::stable_partition(line.corners, &Corner::isOwn);
}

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
    FindCorners(parts, element, line);
  }
}

// ------------------------------------------------------------------------------------------------------------ Its arms

int MeasuredAngle::GetWayToLine(const Line& line) const {
  const double start = (line.start - vertex_) * line.arm, end = (line.end - vertex_) * line.arm;
  if (std::min(start, end) > -LengthTolerance) return 1;
  return std::max(start, end) < LengthTolerance ? -1 : 0;
}

MeasuredArms MeasuredAngle::Describe(const std::optional<MeasuredArms>& before) const {
  MeasuredArms described;
  for (std::size_t i = 0; i < lines_.size(); ++i) {
    const Line& line = lines_[i];
    MeasuredArms::Arm& arm = described.arms[i];
    arm.towardsLine = GetWayToLine(line);
    const double along = line.way.vector * line.arm;
    if (std::abs(along) > LengthTolerance) arm.betweenFaces = along > 0 ? line.way.there : line.way.back;
    const auto getPlace = [&](const Corner& corner) { return (corner.place - vertex_) * line.arm; };
    const auto take = [&](std::span<const Corner> corners) {
      if (corners.empty()) return false;
      const Corner &first = *std::ranges::max_element(corners, {}, getPlace),
                   &last = *std::ranges::min_element(corners, {}, getPlace);
      if (getPlace(first) - getPlace(last) < LengthTolerance || first.name == last.name) return false;
      arm.corner = first.name;
      arm.otherCorner = last.name;
      return true;
    };
    const auto others = std::ranges::find(line.corners, false, &Corner::isOwn);
    if (take({line.corners.begin(), others}) || take(line.corners) || others == line.corners.begin()) continue;
    const Corner& single = line.corners.front();  // nothing has a name at the other end
    const QORMathPoint2D middle = line.start + (line.end - line.start) / 2;
    const double way = (single.place - middle) * line.arm;
    if (std::abs(way) > LengthTolerance) (way > 0 ? arm.corner : arm.otherCorner) = single.name;
  }
  const bool isStraight = std::abs(std::sin(radians_)) < GetDrwTolerance(DrwAngular);
  described.sector = sector_;
  described.isReflex = isStraight && before ? before->isReflex : IsReflex(radians_);
  return described;
}

// 1: the arm points to where it did, -1 the other way, 0: nothing tells.
//
// No sign alone is sure. A box that is turned far has its corners change places along the line in which it meets a
// face; two faces that lean past each other tell the other direction of their edge; and that turns with its feature.
int MeasuredAngle::GetSense(const Line& line, const MeasuredArms::Arm& before, const FormerArm& former,
                            bool hasMoved) const {
  const QORMathPoint2D middle = line.start + (line.end - line.start) / 2;
  const auto find = [&](std::uint32_t name) {
    const auto found = std::ranges::find(line.corners, name, &Corner::name);
    return name && found != line.corners.end() ? std::optional(found->place) : std::nullopt;
  };
  const auto corner = find(before.corner), other = find(before.otherCorner);
  const int byCorners = GetSign((corner.value_or(middle) - other.value_or(middle)) * line.arm);
  int byFaces = 0;
  const bool isSeenFromBehind = line.isCut && hasMoved;  // perhaps: then a cut has the part on its other side
  if (before.betweenFaces && !isSeenFromBehind)
    for (const auto& [name, sense] : {std::pair(line.way.there, 1), {line.way.back, -1}})
      if (name == before.betweenFaces) byFaces = sense * GetSign(line.way.vector * line.arm);
  constexpr double clearly = 0.5;
  const double along = (line.isRim ? former.onRim : former.onLine) * line.arm;
  const int signs[] = {corner && other ? byCorners : 0, byFaces, std::abs(along) > clearly ? GetSign(along) : 0};
  if (const int sum = signs[0] + signs[1] + signs[2]) return GetSign(sum);
  // Faces have leant past each other where their line lies just as it did. Had it been turned end for end, another
  // corner of its own would show.
  const bool hasOwnCorner = !line.corners.empty() && line.corners.front().isOwn;
  const bool isAsBefore = line.way.isOfTwoFeatures && !hasOwnCorner && std::abs(along) > 1 - LengthTolerance;
  if (isAsBefore && signs[2] == byCorners) return byCorners;
  for (const int sign : signs)
    if (sign) return sign;
  return byCorners ? byCorners : GetWayToLine(line) * before.towardsLine;
}

std::optional<int> MeasuredAngle::FindSector(const MeasuredArms& before, const FormerArm (&former)[2],
                                             bool hasMoved) const {
  if (lines_.size() < 2 || sector_ == DrwDimNoSector) return {};
  int sector = sector_, away = 0;
  bool isReflex = IsReflex(radians_);
  constexpr int opposite[] = {OppositeFirstArm, OppositeSecondArm};
  for (int i : {0, 1}) {
    const int sense = GetSense(lines_[i], before.arms[i], former[i], hasMoved);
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
