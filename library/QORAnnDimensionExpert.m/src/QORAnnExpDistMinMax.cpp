/*
 * Builds a dimension along the shortest segment between exactly two elements, in projected measure
 * only and with no face among them.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpDistMinMax.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

HRESULT QORAnnExpDistMinMax::DispatchDimCase() {
  if (count_ != 2 || measuringMode_ != DrwDimProjectedMeasure) return E_FAIL;
  for (int i : {0, 1}) {
    QORAnn3DType type;
    elements_[i].annotable->Get3DType(type);
    if (type != d3Face) continue;
    AnnReport("The outline of faces can't be measured yet");
    return E_FAIL;
  }
  QORMathPoint2D nearest[2];
  double distance = 0;
  // Nearest points that coincide within the tolerance are refused, as they give no direction to
  // build the dimension on.
  if (FAILED(elements_[0].geometry.GetMinDistance(elements_[1].geometry, nearest[0], nearest[1], distance)) ||
      distance < GetAnnTolerance(AnnLength))
    return E_FAIL;
  const QORMathDirection2D normal = GetNormal(nearest[1] - nearest[0]);
  // The comparison serves as an index: 1 places the dimension at the second element, 0 at the
  // first.
  const int placing = placing_.mode == DimPosSecond;
  Place(DrwDimNoType, QORAnnPoint2D(nearest[placing], configuration_), elements_[placing].record, nearest[placing],
        normal);
  SetLines(nearest[0], nearest[1], normal);
  ComputeSlantedPoints(normal);
  return S_OK;
}
