// Which stretch of a curve a piece or an edge covers, and what the corners at its ends are called.
#include <algorithm>

#include "host/modeler/cell_name.h"
#include "host/modeler/operators.h"

std::optional<std::pair<double, double>> QORFindRange(const QORCurve_var& piece, const QORCurve_var& curve) {
  const QORCrvLimits ends = piece->GetLimits();
  double found[3];  // its start, its middle and its end
  for (int i = 0; i < 3; ++i) {
    double distance;
    QORCrvParam at;
    const QORMathPoint point = piece->EvalPoint(ends.low + i / 2. * (ends.high - ends.low));
    if (!QORCreateDistanceMin(point, curve, distance, at) || distance >= QORGetDefaultTolerance().length) return {};
    found[i] = at.value;
  }
  const auto [low, high] = std::minmax(found[0], found[2]);
  const double turn = QORGetTurn(curve);
  const bool isRoundTheEnd = turn > 0 && (found[1] < low || found[1] > high);
  return isRoundTheEnd ? std::pair(high, low + turn) : std::pair(low, high);
}

namespace {

// Where faces have grown together at the corner, it goes by the name of any of them. That with the faces of the edge
// lasts when they come apart. Both corners of a notch in a rim share it, and differ in how they turn.
std::string GetCornerName(const QOREdge_var& edge, const QORVertex_var& corner) {
  const std::vector<std::string> faces = QORCellName(edge->GetLabel()).GetFaces();
  const auto hasFacesOfEdge = [&](const std::string& name) {
    const std::vector<std::string> ofCorner = QORCellName(name).GetFaces();
    return std::ranges::all_of(faces, [&](const auto& face) { return std::ranges::count(ofCorner, face) > 0; });
  };
  const std::string first = corner->GetLabel(), sense = QORCellName(corner->GetDesignation()).GetSense();
  if (hasFacesOfEdge(first)) return first + sense;
  const std::vector<std::string> others = corner->GetOtherLabels();
  const auto found = std::ranges::find_if(others, hasFacesOfEdge);
  return (found == others.end() ? first : *found) + sense;
}

}  // namespace

std::optional<NamedRange<std::string>> QORFindRange(const QOREdge_var& edge, const QORCurve_var& curve) {
  const std::optional<std::pair<double, double>> range = QORFindRange(edge->GetTrimmedCurve(), curve);
  QORVertex_var start, end;
  edge->GetVertices(start, end);
  if (!range || !start || !end) return {};
  const auto [low, high] = *range;
  const QORMathPoint first = curve->EvalPoint(low);
  if (first.DistanceTo(end->GetPoint()->GetPoint()) < first.DistanceTo(start->GetPoint()->GetPoint()))
    std::swap(start, end);
  return NamedRange<std::string>{low, high, GetCornerName(edge, start), GetCornerName(edge, end)};
}

std::vector<std::string> QORListEndCorners(const std::vector<QOREdge_var>& edges) {
  std::vector<std::pair<QORVertex_var, QOREdge_var>> corners;
  for (const QOREdge_var& edge : edges) {
    QORVertex_var ends[2];
    edge->GetVertices(ends[0], ends[1]);
    for (const QORVertex_var& end : ends)
      if (end && !std::erase_if(corners, [&](const auto& corner) { return corner.first == end; }))
        corners.emplace_back(end, edge);
  }
  if (corners.size() != 2) return {};
  std::vector<std::string> names;
  for (const auto& [corner, edge] : corners) names.push_back(GetCornerName(edge, corner));
  return names;
}
