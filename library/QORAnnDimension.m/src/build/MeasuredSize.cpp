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

}  // namespace

MeasuredSize::MeasuredSize(const DimensionParts& parts) : parts_(parts) {
  const bool isRadius = parts.type == DrwDimRadius, isLength = parts.type == DrwDimLength;
  if (!isRadius && !isLength && parts.type != DrwDimDiameter) return;
  MeasuredElement measured(parts, 1);
  if (!measured.element || FAILED(measured.Measure(parts))) return;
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
