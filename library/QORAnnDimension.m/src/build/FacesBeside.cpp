/*
 * Gathers the faces that a measured element is, borders or is cut by, and uses them as landmarks
 * for a direction in space. The constructor fills the view plane, the edge and the face list,
 * which the other methods only read. FindLine and FindStart produce a MeasuredLine holding a
 * direction together with face numbers and the direction relative to those faces. After a change,
 * CarryLine, CarryWithPart, AgreeOn and WereMirrored look these faces up again by number and
 * rebuild or judge the direction from those still found.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/project.h"
#include "host/modeler/cell_name.h"
#include "interfaces/connector.h"
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredElement.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"

// The order of the list matters: FindLine takes the surface of the first face, and Remember keeps
// only as many faces as a line has room for. A connector that does not follow a part leaves the
// list empty.
FacesBeside::FacesBeside(const QORBaseUnknown_var& connector, const QORAnnConfiguration& configuration) {
  if (!FollowsPart(connector)) return;
  const QORAnnParent parent(connector, configuration);
  QORBaseUnknown_var element;
  parent.GetGeometry(element);
  if (FAILED(parent.GetViewPlaneAfterTransfo(view))) return;
  if (const QORFace_var face = element) faces.push_back(face);
  edge = element;
  if (edge) {
    QORListValQORBaseUnknown_var cells;
    edge->ListBoundedCells(nullptr, cells);
    for (const QORFace_var face : cells)
      if (face) faces.push_back(face);
    if (const QORFace_var cut = edge->GetCutFace()) faces.push_back(cut);
  }
}

FacesBeside::FacesBeside(const DimensionParts& parts, int element)
    : FacesBeside(MeasuredElement(parts, element).element, parts.GetConfiguration()) {}

// The direction seen in the view is replaced by that of a straight edge or of the axis of a
// cylinder or cone, which holds in space. Its sense still follows the view: an axis of (0, 0, -1)
// shown as (0, 0, 1) gives a product of -1 and is reversed.
MeasuredLine FacesBeside::FindLine(const QORMathVector2D& way) const {
  QORMathDirection right, up;
  view.GetDirections(right, up);
  const QORMathVector shown = QORMathDirection(way.x * right + way.y * up);
  const QORLine_var straight = edge ? edge->GetCurve() : QORCurve_var();
  const QORElementarySurface_var surface = edge || faces.empty() ? QORSurface_var() : faces[0]->GetSurface();
  std::optional<QORMathVector> inSpace;
  if (straight) inSpace = straight->GetDirection();
  // The outline of a steep cone may be one that leans as far to the other side, once the part has turned about its
  // axis.
  if (QORCylinder_var(surface) || QORCone_var(surface)) inSpace = surface->GetAxis().GetThirdDirection();
  return Remember(!inSpace ? shown : *inSpace * shown < 0 ? -*inSpace : *inSpace);
}

MeasuredLine FacesBeside::Remember(const QORMathVector& way) const {
  MeasuredLine line{way, {}};
  for (std::size_t i = 0; i < std::min(faces.size(), std::size(line.beside)); ++i)
    line.beside[i] = {GetNumber(faces[i]), {faces[i], way}};
  return line;
}

// Out from the axis and along it are added, so that one direction tells both the side of the seam
// and the end. With a seam from (5, 0, 0) to (5, 0, 10) and the axis along z, the first end gives
// (1, 0, 1) and the second (1, 0, -1).
MeasuredLine FacesBeside::FindStart(const QORMathPoint& place) const {
  for (const QORFace_var& face : faces) {
    const std::optional<QORMathAxis> axis = QORFindAxis(face->GetSurface());
    if (!axis) continue;
    for (const QOREdge_var border : face->ListEdges()) {
      if (border->GetSmoothness() != QOREdge::Seam) continue;
      QORVertex_var start, end;
      border->GetVertices(start, end);
      if (!start || !end) continue;
      const QORMathPoint ends[] = {start->GetPoint()->GetPoint(), end->GetPoint()->GetPoint()};
      const bool isAtEnd = place.DistanceTo(ends[1]) < place.DistanceTo(ends[0]);
      if (place.DistanceTo(ends[isAtEnd]) > GetDrwTolerance(DrwCoarse)) continue;
      const QORMathDirection along = axis->GetThirdDirection(),
                             out = place - QORMathLine(axis->GetOrigin(), along).Project(place);
      // The rim of an opening in its side may cross the seam twice: it leads away to either end.
      const bool leadsBack = (ends[!isAtEnd] - ends[isAtEnd]) * along < 0;
      const QORMathDirection way = leadsBack ? out - along : out + along;
      return {way, {{GetNumber(face), {face, way}}, {}}};
    }
  }
  return {};
}

// The face whose direction is most nearly parallel to the present line wins, in either sense.
// Among equals the one that turned furthest from the former direction wins, so a reversed one
// beats one that stayed; after that the earlier face. Without a known face the former direction is
// returned.
QORMathVector FacesBeside::CarryLine(const MeasuredLine& before, const MeasuredLine& now) const {
  constexpr double step = 1e-6;
  std::optional<QORMathVector> best;
  std::pair<double, double> bestRank;
  for (const QORFace_var& face : faces) {
    const Landmark* const known = before.Find(GetNumber(face));
    if (!known) continue;
    const QORMathVector taken = known->way.Find(face);
    // Rounding to steps keeps numerical noise from deciding before the second rank is looked at.
    const std::pair rank(std::round(std::abs(taken * now.along) / step), -(taken * before.along));
    if (best && rank <= bestRank) continue;
    best = taken;
    bestRank = rank;
  }
  return best.value_or(before.along);
}

std::optional<QORMathVector> FacesBeside::CarryWithPart(const MeasuredLine& before) const {
  for (const QORFace_var& face : faces)
    if (const Landmark* const known = before.Find(GetNumber(face))) return known->way.FindInPart(face);
  return {};
}

// Each known face sets bit 1 if it carries the line against its present sense, otherwise bit 2.
// Only both together, 3, are a disagreement, so no known face at all counts as agreement.
bool FacesBeside::AgreeOn(const MeasuredLine& before, const MeasuredLine& now) const {
  int senses = 0;
  for (const QORFace_var& face : faces) {
    const Landmark* const known = before.Find(GetNumber(face));
    if (known) senses |= known->way.Find(face) * now.along < 0 ? 1 : 2;
  }
  return senses != 3;
}

bool FacesBeside::WereMirrored(const MeasuredLine& before) const {
  return std::ranges::any_of(faces, [&](const QORFace_var& face) {
    const Landmark* const known = before.Find(GetNumber(face));
    return known && known->way.WasMirrored(face);
  });
}

// The normals are taken in the order of the remembered line, not of the face list, since
// exchanging them would change the sign. Normals along x and y with a way along z give 1, and with
// the way reversed -1.
int FacesBeside::FindTurn(const MeasuredLine& line, const QORMathVector& way) const {
  QORMathVector outwards[2];
  for (const QORFace_var& face : faces)
    for (int i : {0, 1}) {
      int orientation = 1;
      const QORPlane_var plane = face->GetSurface(&orientation);
      if (plane && GetNumber(face) == line.beside[i].face) outwards[i] = orientation * plane->GetPlane().GetNormal();
    }
  const double turn = Cross(outwards[0], outwards[1]) * way;
  return std::abs(turn) < GetDrwTolerance(DrwAngular) ? 0 : turn > 0 ? 1 : -1;
}

bool FacesBeside::IsToldInSpace(const QORMathVector& way, const QORMathVector& other) {
  constexpr double nearly = 0.9;
  return std::abs(way * other) > nearly;
}

// Ways nearly parallel in space are compared there, since a foreshortened image tells less. Others
// are compared by the cosine between their images in the view.
double FacesBeside::Compare(const QORMathVector& way, const QORMathVector& other, bool isAlongWall) const {
  const QORMathDirection sight = view.GetNormal();
  const QORMathVector shown = way - (way * sight) * sight, with = other - (other * sight) * sight;
  if (IsToldInSpace(way, other)) return isAlongWall ? std::copysign(way * other, shown * with) : way * other;
  const double length = shown.Norm() * with.Norm();
  constexpr double hardly = 0.1;  // it is seen as a point by now, or nearly so
  return length < hardly ? 0 : shown * with / length;
}

// Returns a reference to one of its arguments, which must outlive its use. On a near tie the way
// that stayed is kept.
const QORMathVector& ChooseWay(const QORMathVector& stayed, const QORMathVector& taken, const QORMathVector& now) {
  return std::abs(taken * now) > std::abs(stayed * now) + GetDrwTolerance(DrwAngular) ? taken : stayed;
}

std::uint32_t GetNumber(const QORFace_var& face) { return QORCellName(face->GetLabel()).GetNumber(); }
