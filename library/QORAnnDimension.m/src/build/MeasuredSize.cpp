#include "library/QORAnnDimension.m/LocalInterfaces/MeasuredSize.h"

#include <algorithm>
#include <cmath>
#include <memory>

#include "library/QORAnnDimension.m/LocalInterfaces/FacesBeside.h"
#include "library/QORAnnDimension.m/LocalInterfaces/KeptPlace.h"

namespace {

// Where a hole is cut aslant, its rim shows as a circle from one side only.
MeasuredShape FindCircle(const DimensionParts& parts, const MeasuredElement& measured) {
  int measuring = DrwDimNoMeasure, lying = DrwDimNoRep;
  parts.model.GetMeasuringRepresentationModes(&measuring, &lying);
  const bool isTrueSize = measuring == DrwDimTrueDimMeasure;
  MeasuredShape found{MeasuredShape::Circle};
  if (isTrueSize ? measured.inSpace.GetGeometryType() != d3Circle : measured.flat.GetGeometryType() != d2Circle)
    found.kind = MeasuredShape::OtherCurve;
  const FacesBeside beside(measured.element, parts.GetConfiguration());
  for (const QORFace_var& face : beside.faces) {
    const QORCylinder_var cylinder = face->GetSurface();
    if (cylinder && (isTrueSize || cylinder->GetAxis().GetThirdDirection().IsParallel(beside.view.GetNormal())))
      found.faces.push_back(GetNumber(face));
  }
  return found;
}

MeasuredShape FindLine(const MeasuredElement& measured) {
  constexpr unsigned char exactly = 0;
  const std::unique_ptr<QORAnnCircle> rim(measured.inSpace.AsCircle(exactly));
  return {measured.flat.GetGeometryType() <= d2Line ? MeasuredShape::Line : MeasuredShape::OtherCurve,
          rim ? 2 * rim->GetRadius() : 0};
}

bool RunsAlong(const QOREdge_var& edge, const FacesBeside& line) {
  const QORLine_var straight = edge->GetCurve(), other = line.edge ? line.edge->GetCurve() : QORCurve_var();
  return straight && other && straight->GetDirection().IsParallel(other->GetDirection());
}

// Their faces still meet somewhere, whatever was cut out of that corner.
bool ShareCorner(const FacesBeside& bevel, const FacesBeside& edge) {
  const auto isCorner = [&](const QORFace_var& face, const QOREdge_var& between) {
    QORListValQORBaseUnknown_var faces;
    between->ListBoundedCells(nullptr, faces);
    return !RunsAlong(between, bevel) && !RunsAlong(between, edge) &&
           std::ranges::any_of(edge.faces,
                               [&](const QORFace_var& other) { return other != face && faces.Locate(other); });
  };
  return std::ranges::any_of(bevel.faces, [&](const QORFace_var& face) {
    return std::ranges::any_of(face->ListEdges(), [&](const QOREdge_var between) { return isCorner(face, between); });
  });
}

// The bevel ends at the edge, or did before a part of that corner was cut away.
bool IsBeside(const DimensionParts& parts, const MeasuredElement& bevel, int number) {
  MeasuredElement edge(parts, number);
  if (!FollowsPart(edge.connector) || FAILED(edge.Measure(parts)) || edge.flat.GetGeometryType() != d2Line) return true;
  const QORMathLine2D line(edge.flat.GetStartPoint(), edge.flat.GetEndPoint());
  const FacesBeside beside(bevel.element, parts.GetConfiguration());
  const std::vector<MeasuredElement::LineEnd> ends = bevel.ListEnds();
  const auto isOnLine = [&](const MeasuredElement::LineEnd& end) {
    QORMathPoint2D seen;
    beside.view.Project(end.place, seen.x, seen.y);
    return line.DistanceTo(seen) < GetDrwTolerance(DrwLength);
  };
  return ends.empty() || std::ranges::any_of(ends, isOnLine) ||
         ShareCorner(beside, {edge.element, parts.GetConfiguration()});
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
  if (isRadius && (shown == d2Ellipse || shown == d2Curve)) bend_ = measured.flat;
}

bool MeasuredSize::IsAsItWasMade(double value) const {
  const std::optional<MeasuredShape> before = MeasuredShape::Read(parts_);
  if (!before || !shape_ || before->kind == MeasuredShape::OtherCurve) return true;
  if (before->kind == MeasuredShape::Line && shape_->kind != MeasuredShape::Line)
    return before->diameter > 0 && std::abs(value - shape_->diameter) < GetDrwTolerance(DrwLength);
  const bool isSameFace = before->faces.empty() || shape_->faces.empty() ||
                          std::ranges::find_first_of(before->faces, shape_->faces) != before->faces.end();
  return before->kind == shape_->kind && isSameFace;
}

void MeasuredSize::Remember(const QORMathPoint2D& measured) const {
  if (shape_ && !MeasuredShape::Read(parts_)) shape_->Store(parts_);
  if (bend_.GetObject()) StoreBendPlace(parts_, bend_, measured);
}
