/*
 * Compares lines and directions within tolerances instead of exactly.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnMathToolbox.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"

HRESULT QORAnnMathToolbox::AreIdenticalLines(const QORMathLine2D& a, const QORMathLine2D& b,
                                             const QORAnnConfiguration& configuration) {
  // E_FAIL means that the question isn't answered for this configuration; S_FALSE means that the
  // lines differ.
  if (!configuration.IsEffective(SinceIdenticalLines)) return E_FAIL;
  const QORMathPoint2D ofA[] = {a.GetOrigin(), a.EvalPoint(1)}, ofB[] = {b.GetOrigin(), b.EvalPoint(1)};
  const double tolerance = GetAnnTolerance(AnnLength);
  // Two sampled points that coincide give no direction to compare.
  if (ofA[0].DistanceTo(ofA[1]) < tolerance || ofB[0].DistanceTo(ofB[1]) < tolerance) return S_FALSE;
  for (const QORMathPoint2D& pointOfA : ofA)
    for (const QORMathPoint2D& pointOfB : ofB)
      if (pointOfA.DistanceTo(pointOfB) > GetAnnTolerance(AnnInfinity)) return S_FALSE;
  const bool isSame = a.DistanceTo(ofB[0]) < tolerance && a.DistanceTo(ofB[1]) < tolerance &&
                      b.DistanceTo(ofA[0]) < tolerance && b.DistanceTo(ofA[1]) < tolerance;
  return isSame ? S_OK : S_FALSE;
}

bool QORAnnMathToolbox::AreVectorsParallel(const QORMathVector2D& u, const QORMathVector2D& v, int mode) {
  if (mode != ByCosine) return u.IsParallel(v);
  const double along = u * v;
  // Squared, so that no root is needed and opposite vectors count as parallel too. For a small
  // tolerance t, 1 - 2t stands for (1 - t) squared, so the cosine must reach about 1 - t in size.
  return along * along >= (1 - 2 * QORGetDefaultTolerance().parallel) * u.SquareNorm() * v.SquareNorm();
}
