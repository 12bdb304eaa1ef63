#include "host/part/covered_faces.h"

#include <algorithm>
#include <map>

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

// Where the flat faces of a feature would be if no other feature covered them, by their names. A wheel that loses teeth
// lacks hundreds of cells at once: the feature is made once for all of them.
struct OwnPlanes {
  int bodyTag = 0;  // of the part for which it was made
  std::map<std::string, QORMathPlane> ofFaces;
};
struct KnownOwnPlanes {
  std::map<int, OwnPlanes> ofFeatures;  // by their numbers
};

OwnPlanes FindOwnPlanes(const QORFeature& feature, const QORBody_var& body) {
  OwnPlanes own{body->GetTag(), {}};
  const QORGeoFactory_var factory = body->GetFactory();
  const QORBody_var alone = factory ? part::MakeAlone(feature, factory) : nullptr;
  if (!alone) return own;
  for (const QORFace_var face : alone->ListFaces())
    if (const std::optional<QORMathPlane> plane = FindPlane(face)) own.ofFaces.emplace(face->GetLabel(), *plane);
  factory->Remove(alone, 1);
  return own;
}

// None: the face isn't flat, or its feature is gone or has lost it.
std::optional<QORMathPlane> FindOwnPlane(const QORFeature& tool, const std::string& face, const QORBody_var& body) {
  const QORISpecObject_var found = part::FindFeature(tool, QORFaceName(face).feature);
  if (!found) return {};
  const QORFeature& feature = *QORFeature::Of(found);
  OwnPlanes& own = feature.GetContainer()->GetFindings<KnownOwnPlanes>().ofFeatures[feature.GetNumber()];
  if (own.bodyTag != body->GetTag()) own = FindOwnPlanes(feature, body);
  const auto plane = own.ofFaces.find(face);
  return plane == own.ofFaces.end() ? std::nullopt : std::optional(plane->second);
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
  if (faces.size() == 1) beside = body->ListFaces();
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
