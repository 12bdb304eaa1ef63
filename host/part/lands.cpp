/*
 * Finds the flat edges or faces that lie in line with a given one, and tells which of another set
 * is the same. ListLands reaches them through shared faces, ListOwnNeighbours keeps the faces that
 * touch one land alone, and FindSameLand goes by order in a row, or else by place.
 */
#include "host/part/lands.h"

#include <algorithm>

namespace part {

namespace {

bool IsFlat(const QORCell_var& cell) { return QORLine_var(cell->GetGeometry()) || QORPlane_var(cell->GetGeometry()); }

QORMathPoint FindMiddle(const QORCell_var& land) {
  const auto halve = [](const QORMathPoint& a, const QORMathPoint& b) { return a + 0.5 * (b - a); };
  if (const QORFace_var face = land) return halve(face->GetBox().GetLowLimit(), face->GetBox().GetHigh());
  QORVertex_var start, end;
  QOREdge_var(land)->GetVertices(start, end);
  return halve(start->GetPoint()->GetPoint(), end->GetPoint()->GetPoint());
}

// For a face, the list holds that face too, since its own edges bound it.
QORListValQORBaseUnknown_var ListFacesBeside(const QORCell_var& cell) {
  QORListValQORBaseUnknown_var faces;
  if (const QORFace_var face = cell)
    for (const QOREdge_var edge : face->ListEdges()) edge->ListBoundedCells(nullptr, faces);
  else
    QOREdge_var(cell)->ListBoundedCells(nullptr, faces);
  faces.RemoveDuplicates();
  return faces;
}

// Both look out of the material on one side, as the floor of a slot and the ceiling of a pocket don't, level though
// they may be.
bool LookTheSameWay(const QORCell_var& land, const QORCell_var& other) {
  const auto getOutwards = [](const QORFace_var& face) {
    int orientation = 0;
    const QORPlane_var plane = face->GetSurface(&orientation);
    return orientation * plane->GetPlane().GetNormal();
  };
  return !QORFace_var(land) || getOutwards(land) * getOutwards(other) > 0;
}

// False: they don't lie in a row along that way, as between slots that cross each other.
bool PutInRow(Cells& lands, const QORMathVector& way) {
  // Copied before sorting, which may put another land at the front.
  const QORMathPoint first = FindMiddle(lands[0]);
  std::ranges::sort(lands, {}, [&](const QORCell_var& land) { return way * (FindMiddle(land) - first); });
  return std::ranges::all_of(lands, [&](const QORCell_var& land) {
    // The cross product is the distance from the line times the length of way, hence that factor.
    // A way of zero length fails, as 0 < 0 is false.
    return Cross(way, FindMiddle(land) - first).Norm() < QORGetDefaultTolerance().length * way.Norm();
  });
}

}  // namespace

Cells ListLands(const QORCell_var& land) {
  if (!IsFlat(land)) return {};
  const bool isFace = bool(QORFace_var(land));
  QORListValQORBaseUnknown_var beside;
  for (const QORFace_var face : ListFacesBeside(land))
    for (const QORBaseUnknown_var& each : isFace ? ListFacesBeside(face) : face->ListEdges()) beside.Append(each);
  // Two lands may share several faces and be found through each; FindSameLand compares counts, so
  // each may be listed only once.
  beside.RemoveDuplicates();
  Cells lands;
  // IsFlat has to come first: LookTheSameWay uses the plane of a face unchecked.
  for (const QORCell_var each : beside)
    if (IsFlat(each) && LieTogether(land, each) && LookTheSameWay(land, each)) lands.push_back(each);
  return lands;
}

QORListValQORBaseUnknown_var ListOwnNeighbours(const QORFace_var& land, const QORListValQORBaseUnknown_var& others) {
  QORListValQORBaseUnknown_var beside = ListFacesBeside(land);
  beside.RemoveValue(land);
  for (const QORFace_var other : others)
    if (!(other == land))
      for (const QORBaseUnknown_var& shared : ListFacesBeside(other)) beside.RemoveValue(shared);
  return beside;
}

// Both lists are copies, so sorting leaves the caller's order alone. Lands must contain land, or
// its index would run past the end.
QORCell_var FindSameLand(const QORCell_var& land, Cells lands, Cells others, const QORMath3x3Matrix& turn) {
  // Middles at 30, 10 and 20 give a way of -10 and the order 30, 20, 10; the turned way sorts the
  // others alike. A single land gives no way, so its place decides.
  const QORMathVector way = FindMiddle(lands.back()) - FindMiddle(lands.front());
  const bool areInRows = PutInRow(lands, way) && PutInRow(others, turn * way);
  if (areInRows && lands.size() == others.size()) return others[std::ranges::find(lands, land) - lands.begin()];
  const QORMathPoint place = QORMathPoint() + turn * (FindMiddle(land) - QORMathPoint());
  const auto same = std::ranges::find_if(others, [&](const QORCell_var& other) {
    return FindMiddle(other).DistanceTo(place) < QORGetDefaultTolerance().length;
  });
  return same == others.end() ? QORCell_var() : *same;
}

}  // namespace part
