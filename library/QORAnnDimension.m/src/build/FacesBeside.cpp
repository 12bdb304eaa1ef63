#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"

#include <algorithm>
#include <cmath>

#include "host/runtime/digest.h"
#include "interfaces/connector.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"

FacesBeside::FacesBeside(const QORBaseUnknown_var& connector, const QORAnnConfiguration& configuration) {
  if (!QORIDrwConnector_var(connector)) return;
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

std::vector<Landmark> FacesBeside::ListPlanes() const {
  std::vector<Landmark> planes;
  for (const QORFace_var& face : faces) {
    int orientation = 1;
    if (const QORPlane_var surface = face->GetSurface(&orientation))
      planes.push_back({GetNumber(face->GetLabel()), orientation * surface->GetPlane().GetNormal()});
  }
  return planes;
}

MeasuredLine FacesBeside::FindLine(const QORMathVector2D& way) const {
  MeasuredLine line;
  QORMathDirection right, up;
  view.GetDirections(right, up);
  line.along = QORMathDirection(way.x * right + way.y * up);
  const QORLine_var straight = edge ? edge->GetCurve() : QORCurve_var();
  const QORElementarySurface_var surface = edge || faces.empty() ? QORSurface_var() : faces[0]->GetSurface();
  std::optional<QORMathVector> inSpace;
  if (straight) inSpace = straight->GetDirection();
  // The outline of a steep cone may be one that leans as far to the other side, once the part has turned about its
  // axis.
  if (surface && !QORPlane_var(surface)) {
    inSpace = surface->GetAxis().GetThirdDirection();
    line.beside[0] = {GetNumber(faces[0]->GetLabel()), *inSpace};
  }
  if (inSpace) line.along = *inSpace * line.along < 0 ? -*inSpace : *inSpace;
  const std::vector<Landmark> planes = ListPlanes();
  std::copy_n(planes.begin(), std::min(planes.size(), std::size(line.beside)), line.beside);
  return line;
}

std::optional<QORMathVector> TakeAlong(const QORMathVector& vector, const QORMathVector& from,
                                       const QORMathVector& to) {
  constexpr double tolerance = 1e-6;
  const double scale = 1 + from * to;
  if (scale < tolerance) return {};
  const QORMathVector sum = from + to;
  return vector - (sum * vector) / scale * sum + 2 * (from * vector) * to;
}

double GetLikeness(const MeasuredLine& before, const MeasuredLine& now, const QORMathDirection& sight) {
  constexpr double clearly = 0.3;
  double likeness = before.along * now.along, least = 1;
  QORMathVector normals[2][2];  // then and now
  int known = 0;
  bool isTurnedRound = false;
  for (const auto& [face, normal] : now.beside) {
    const auto then = std::ranges::find(before.beside, face, &Landmark::face);
    if (!face || then == std::end(before.beside)) continue;
    normals[0][known] = then->normal;
    normals[1][known++] = normal;
    const std::optional<QORMathVector> taken = TakeAlong(before.along, then->normal, normal);
    // A hole that is drilled from the other side has its axis turned round, and shows the same.
    const bool isAxis = before.along.IsParallel(then->normal);
    if (!taken && !isAxis) isTurnedRound = true;
    // A pocket takes its edges along, and not the plate that it turns in.
    if (!taken || *taken * before.along >= least || std::abs(*taken * now.along) < clearly) continue;
    least = *taken * before.along;
    likeness = *taken * now.along;
  }
  // Another edge of the same wall, which the view shows as one line, has taken its place.
  if (known == 1 && before.beside[1].face && now.beside[1].face) {
    const auto show = [&](const QORMathVector& along) { return along - (along * sight) * sight; };
    const QORMathVector taken = TakeAlong(before.along, normals[0][0], normals[1][0]).value_or(-before.along);
    const double length = show(taken).Norm() * show(now.along).Norm();
    return length < GetDrwTolerance(DrwLength) ? 0 : show(taken) * show(now.along) / length;
  }
  if (!isTurnedRound) return likeness;
  // What looks back now may have turned either way: the edge between two faces tells by their order around it.
  if (known != 2) return 0;
  return (Cross(normals[0][0], normals[0][1]) * before.along) * (Cross(normals[1][0], normals[1][1]) * now.along);
}

std::vector<std::string> GetFaceNames(const QORCell_var& cell) {
  std::vector<std::string> names;
  const std::string label = cell->GetLabel();
  for (std::size_t start = 0; start < label.size();) {
    const std::size_t end = std::min(label.find_first_of("|+", start), label.size());
    if (end > start) names.push_back(label.substr(start, end - start));
    start = end + 1;
  }
  return names;
}

std::uint32_t GetNumber(const std::string& name) {
  QORDigest digest;
  digest.Add(name.data(), name.size());
  return static_cast<std::uint32_t>(digest.Get() >> 32);
}
