#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

#include <cmath>

#include "host/math/math3d.h"
#include "host/sketch/elements.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"

namespace {

constexpr struct {
  int constraintKind;
  QORDrwDimType type;
  int parents;
} constraints[] = {
    {CstDistance, DrwDimDistance, 2}, {CstLength, DrwDimLength, 1}, {CstAngle, DrwDimAngle, 2},
    {Cst8, DrwDimNoType, 2},          {CstRadius, DrwDimRadius, 1}, {CstChamfer3, DrwDimChamfer, 3},
    {CstChamfer2, DrwDimNoType, 2},   {Cst18, DrwDimNoType, 2},     {CstConeAngle, DrwDimAngle, 1},
};

}  // namespace

HRESULT QORAnnServices::IsTransfoIdentity(const QORMathTransformation* transformation) {
  constexpr double tolerance = GetAnnTolerance(AnnNumeric);
  // Only the identity among the isometries has a trace of 3.
  return transformation && std::abs(transformation->GetMatrix().GetTrace() - 3) <= tolerance &&
                 transformation->GetVector().Norm() <= tolerance && transformation->IsIsometry()
             ? S_OK
             : E_FAIL;
}

QORDrwDimType QORAnnServices::GetDimType(int constraintKind) {
  for (const auto& constraint : constraints)
    if (constraint.constraintKind == constraintKind) return constraint.type;
  return DrwDimNoType;
}

int QORAnnServices::GetCstKind(QORDrwDimType type) {
  if (type == DrwDimDiameter) return CstRadius;
  if (type == DrwDimDiameterCylinder) return CstLength;
  for (const auto& constraint : constraints)
    if (constraint.type == type && type != DrwDimNoType) return constraint.constraintKind;
  return 0;
}

int QORAnnServices::GetExpectedNbParents(int constraintKind, QORDrwDimType type) {
  for (const auto& constraint : constraints)
    if (constraint.constraintKind == constraintKind) return constraint.parents;
  switch (type) {
    case DrwDimDistance:
    case DrwDimDistanceOffset:
    case DrwDimAngle:
    case DrwDimRadiusCylinder:
    case DrwDimDiameterCylinder:
    case DrwDimDistanceMin:
      return 2;
    case DrwDimChamfer:
      return 3;
    case DrwDimNoType:
      return 0;
    default:
      return type >= DrwDimDistance && type <= DrwDimDistanceMin;
  }
}

int QORAnnServices::IsIDMxxx2DElt(const QORBaseUnknown_var& element) {
  return IDMCurve2D_var(element) || IDMPoint2D_var(element) || QORI2DPointOnCurve_var(element);
}
