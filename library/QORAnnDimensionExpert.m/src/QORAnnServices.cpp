/*
 * Tests whether a transformation is the identity within the numeric tolerance; a null pointer
 * gives E_FAIL.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

#include <cmath>

#include "host/math/math3d.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"

// The isometry test is needed beside the trace: scaling by 2, 0.5 and 0.5 also has a trace of 3.
HRESULT QORAnnServices::IsTransfoIdentity(const QORMathTransformation* transformation) {
  constexpr double tolerance = GetAnnTolerance(AnnNumeric);
  // Only the identity among the isometries has a trace of 3.
  return transformation && std::abs(transformation->GetMatrix().GetTrace() - 3) <= tolerance &&
                 transformation->GetVector().Norm() <= tolerance && transformation->IsIsometry()
             ? S_OK
             : E_FAIL;
}
