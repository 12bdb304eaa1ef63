/*
 * Answers small questions that decide how a dimension is built: whether a transformation changes
 * anything, which dimension type fits a constraint kind, how many parents it needs, and whether an
 * element is 2D geometry. The answers come from fixed tables and type queries, with no state kept
 * between calls.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/math/math3d.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"

namespace {

constexpr struct {
  int kind, parents;
} constraints[] = {{CstDistance, 2}, {CstLength, 1},   {CstAngle, 2}, {Cst8, 2},        {CstRadius, 1},
                   {CstChamfer3, 3}, {CstChamfer2, 2}, {Cst18, 2},    {CstConeAngle, 1}};

}  // namespace

HRESULT QORAnnServices::IsTransfoIdentity(const QORMathTransformation* transformation) {
  // A null transformation answers E_FAIL, the same as one that moves something.
  constexpr double tolerance = GetAnnTolerance(AnnNumeric);
  // Only the identity among the isometries has a trace of 3.
  return transformation && std::abs(transformation->GetMatrix().GetTrace() - 3) <= tolerance &&
                 transformation->GetVector().Norm() <= tolerance && transformation->IsIsometry()
             ? S_OK
             : E_FAIL;
}

QORDrwDimType QORAnnServices::GetDimType(int constraintKind) {
  // A cone angle is decided here, ahead of the table.
  if (constraintKind == CstConeAngle) return DrwDimAngle;
  // Kind 0 matches no row, even one whose offered kind is 0.
  for (const QORAnnDimKind& each : ann_dim_kinds::table)
    if (each.offered == constraintKind && constraintKind) return each.kind;
  return DrwDimNoType;
}

int QORAnnServices::GetExpectedNbParents(int constraintKind, QORDrwDimType type) {
  // The constraint kind given has precedence; the kind drawn for the type is tried next.
  // CstDistance thus gives 2 whatever the type.
  for (const int kind : {constraintKind, GetAnnDimKind(type).drawn})
    for (const auto& constraint : constraints)
      if (constraint.kind == kind) return constraint.parents;
  // With neither kind in the table, a type from DrwDimDistance to DrwDimDistanceMin needs 1
  // parent, and anything else 0.
  return type != DrwDimNoType && type >= DrwDimDistance && type <= DrwDimDistanceMin;
}

int QORAnnServices::IsIDMxxx2DElt(const QORBaseUnknown_var& element) {
  return IDMCurve2D_var(element) || IDMPoint2D_var(element) || QORI2DPointOnCurve_var(element);
}
