#include "host/part/covered_faces.h"

#include <algorithm>

#include "host/modeler/factory.h"
#include "host/modeler/operators.h"
#include "host/part/tool.h"

namespace part {

namespace {

// With its normal out of the material. None: the face isn't flat.
std::optional<QORMathPlane> FindPlane(const QORFace_var& face) {
  int orientation = 1;
  const QORPlane_var surface = face ? face->GetSurface(&orientation) : QORSurface_var();
  if (!surface) return {};
  const QORMathPlane plane = surface->GetPlane();
  QORMathDirection u, v;
  plane.GetDirections(u, v);
  return orientation < 0 ? QORMathPlane(plane.GetOrigin(), v, u) : plane;
}

// Where the face would be if no other feature covered it. None: its feature is gone.
std::optional<QORMathPlane> FindOwnPlane(const QORFeature& tool, const std::string& face, const QORBody_var& body) {
  const QORISpecObject_var feature = FindFeature(tool, QORFaceName(face).feature);
  const QORGeoFactory_var factory = feature ? body->GetFactory() : nullptr;
  const QORBody_var alone = factory ? MakeAlone(*QORFeature::Of(feature), factory) : nullptr;
  if (!alone) return {};
  const std::optional<QORMathPlane> plane = FindPlane(alone->FindCell(face));
  factory->Remove(alone, 1);
  return plane;
}

bool LieBackToBack(const QORMathPlane& a, const QORMathPlane& b) {
  return a.GetNormal().IsParallel(b.GetNormal()) && a.GetNormal() * b.GetNormal() < 0 &&
         Distance(b.GetOrigin(), a) < QORGetDefaultTolerance().length;
}

}  // namespace

Cells FindAtCoveredFace(const QORFeature& tool, const QORCellName& cell, const QORBody_var& body) {
  const std::vector<std::string> faces = cell.GetFaces();
  std::vector<std::string> gone;
  QORListValQORBaseUnknown_var present, beside;
  for (const std::string& face : faces) {
    const int before = present.Size();
    body->FindCells(face, present);
    if (present.Size() == before) gone.push_back(face);
  }
  const std::optional<QORMathPlane> plane = gone.size() == 1 ? FindOwnPlane(tool, gone[0], body) : std::nullopt;
  if (!plane) return {};
  if (faces.size() == 1) body->ListCells(2, beside);
  for (const QORFace_var face : present)
    for (const QOREdge_var edge : face->ListEdges()) edge->ListBoundedCells(nullptr, beside);
  QORListValQORBaseUnknown_var found;
  for (const QORFace_var face : beside) {
    const std::optional<QORMathPlane> other = FindPlane(face);
    if (!other || !LieBackToBack(*plane, *other)) continue;
    std::vector<std::string> now = faces;
    std::ranges::replace(now, gone[0], face->GetLabel());
    body->FindCells(QORCellName::Compose(cell.GetDimension(), now).GetText(), found);
  }
  found.RemoveDuplicates();
  return {found.begin(), found.end()};
}

}  // namespace part
