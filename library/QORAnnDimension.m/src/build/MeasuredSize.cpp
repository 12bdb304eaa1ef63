/*
 * Classifies what a radius, diameter, length or chamfer dimension measures, so that a later build
 * can tell whether it still measures the same kind of thing. The constructor measures the first
 * element and sends it to one of three finders, by dimension type; their result goes into the
 * optional shape that both other methods use. IsAsItWasMade compares it with the shape stored in
 * the dimension's properties, and Remember stores it there if none is stored yet. Whatever can't
 * be told leaves the shape empty or counts as unchanged.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredSize.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>

#include "host/modeler/cell_name.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrTopoUtilities.h"
#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"

namespace {

// Where a hole is cut aslant, its rim shows as a circle from one side only.
MeasuredShape FindCircle(const DimensionParts& parts, const MeasuredElement& measured) {
  const bool isTrueSize = parts.IsTrueSize();
  MeasuredShape found{MeasuredShape::Circle};
  // At true size the curve in space decides, otherwise its picture in the view, so a tilted circle
  // may be a Circle in one case and OtherCurve in the other.
  if (isTrueSize ? measured.inSpace.GetGeometryType() != d3Circle : measured.flat.GetGeometryType() != d2Circle)
    found.kind = MeasuredShape::OtherCurve;
  const FacesBeside beside(measured.element, parts.GetConfiguration());
  for (const QORFace_var& face : beside.faces) {
    const QORCylinder_var cylinder = face->GetSurface();
    // A face skipped here may leave the list empty, which IsAsItWasMade takes as no sign of a
    // change.
    if (!cylinder || !(isTrueSize || cylinder->GetAxis().GetThirdDirection().IsParallel(beside.view.GetNormal())))
      continue;
    found.faces.push_back(GetNumber(face));
    // Two arcs of an outline are one while their radii are equal.
    for (const std::string& label : face->GetOtherLabels()) found.faces.push_back(QORCellName(label).GetNumber());
  }
  return found;
}

// A circle seen edge-on shows as a line too. Its diameter is kept so that IsAsItWasMade still
// knows it once it is seen aslant.
MeasuredShape FindLine(const MeasuredElement& measured) {
  constexpr unsigned char exactly = 0;
  const std::unique_ptr<QORAnnCircle> rim(measured.inSpace.AsCircle(exactly));
  return {measured.flat.GetGeometryType() <= d2Line ? MeasuredShape::Line : MeasuredShape::OtherCurve,
          rim ? 2 * rim->GetRadius() : 0};
}

using LineEnd = MeasuredElement::LineEnd;

// Where the line ends in its part towards the other one. Null cell: it can't be told.
std::pair<LineEnd, double> FindNearestEnd(const std::vector<LineEnd>& ends, const QORMathPlane& view,
                                          const QORMathLine2D& line) {
  // Without ends this is returned as it stands, with a null cell. Of two equally near ends the
  // first one stays.
  std::pair<LineEnd, double> nearest{{}, std::numeric_limits<double>::max()};
  for (const LineEnd& end : ends) {
    QORMathPoint2D seen;
    view.Project(end.place, seen.x, seen.y);
    if (const double distance = line.DistanceTo(seen); distance < nearest.second) nearest = {end, distance};
  }
  return nearest;
}

// Whether the face runs along that way, as a step beside an edge does.
bool RunsAlong(const QORFace_var& face, const QORMathVector& way) {
  // A null face, or a surface that is neither plane nor cylinder, ends in false.
  const QORSurface_var surface = face ? face->GetSurface() : QORSurface_var();
  if (const QORPlane_var flat = surface) return flat->GetPlane().GetNormal().IsOrthogonal(way);
  const QORCylinder_var round = surface;
  return round && round->GetAxis().GetThirdDirection().IsParallel(way);
}

// Towards the edge, the bevel ends there or where something younger has cut it off, unless that has left another edge
// in the place of the former one.
bool IsBeside(const DimensionParts& parts, const MeasuredElement& bevel, int number) {
  MeasuredElement edge(parts, number);
  // In doubt the bevel counts as lying beside its edge, here as well as for a missing cell below.
  if (!FollowsPart(edge.connector) || FAILED(edge.Measure(parts)) || edge.flat.GetGeometryType() != d2Line) return true;
  const QORMathLine2D line(edge.flat.GetStartPoint(), edge.flat.GetEndPoint());
  const FacesBeside beside(bevel.element, parts.GetConfiguration());
  const auto [end, distance] = FindNearestEnd(bevel.ListEnds(), beside.view, line);
  if (!end.cell || distance < GetDrwTolerance(DrwLength)) return true;

  const QORCellName corner(end.cell->GetLabel());
  const QORMathVector way = FacesBeside(edge.element, parts.GetConfiguration()).FindLine(line.GetDirection()).along;
  std::vector<std::string> others = corner.GetFaces();
  for (const QORFace_var& face : beside.faces) {
    // The corner must be younger than each face beside the bevel. With a face of feature 3, a
    // corner of feature 3 fails and one of feature 5 goes on.
    if (corner.GetLatestFeature() <= QORCellName(face->GetLabel()).GetLatestFeature()) return false;
    std::erase(others, face->GetLabel());
  }
  QORBody_var body;
  QORCntrTopoUtilities::GetBodyFromConnector(bevel.connector, body);
  // Only faces that aren't the bevel's own are left here. One that runs along the edge's direction
  // means another edge has taken its place.
  return std::ranges::none_of(others,
                              [&](const std::string& name) { return body && RunsAlong(body->FindCell(name), way); });
}

MeasuredShape FindBevel(const DimensionParts& parts, const MeasuredElement& bevel) {
  return {IsBeside(parts, bevel, 2) && IsBeside(parts, bevel, 3) ? MeasuredShape::BevelOfEdges
                                                                 : MeasuredShape::OtherCurve};
}

}  // namespace

MeasuredSize::MeasuredSize(const DimensionParts& parts) : parts_(parts) {
  const bool isRadius = parts.type == DrwDimRadius, isLength = parts.type == DrwDimLength,
             isChamfer = parts.type == DrwDimChamfer;
  if (!isRadius && !isLength && !isChamfer && parts.type != DrwDimDiameter) return;
  MeasuredElement measured(parts, 1);
  if (!measured.element || FAILED(measured.Measure(parts))) return;
  if (isChamfer) {
    if (FollowsPart(measured.connector)) shape_ = FindBevel(parts, measured);
    return;
  }
  shape_ = isLength ? FindLine(measured) : FindCircle(parts, measured);
  const QORAnn2DType shown = measured.flat.GetGeometryType();
  // Stays unset for other dimensions, and Remember then stores no place on the curve.
  if (isRadius && (shown == d2Ellipse || shown == d2Curve)) bend_ = {measured.flat, measured.inSpace};
}

bool MeasuredSize::IsAsItWasMade(double value) const {
  const std::optional<MeasuredShape> before = MeasuredShape::Read(parts_);
  if (!before || !shape_ || before->kind == MeasuredShape::OtherCurve) return true;
  // A rim of radius 5 stored as a line has diameter 10. Seen aslant later, it passes with a value
  // of 10 but not with 8.
  if (before->kind == MeasuredShape::Line && shape_->kind != MeasuredShape::Line)
    return before->diameter > 0 && std::abs(value - shape_->diameter) < GetDrwTolerance(DrwLength);
  // One common number is enough: {4, 7} and {7, 9} are the same face.
  const bool isSameFace = before->faces.empty() || shape_->faces.empty() ||
                          std::ranges::find_first_of(before->faces, shape_->faces) != before->faces.end();
  return before->kind == shape_->kind && isSameFace;
}

void MeasuredSize::Remember(const QORMathPoint2D& measured) const {
  // The first shape stays, since overwriting it would make each later comparison one with the
  // latest state. The place on the bend is stored anew each time.
  if (shape_ && !MeasuredShape::Read(parts_)) shape_->Store(parts_);
  if (bend_.shown.GetObject()) StoreBendPlace(parts_, bend_.shown, measured);
}
