/*
 * Tells whether a view is broken, and shifts a curve to where such a view shows it.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"

#include "host/drawing/view.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

bool QORDrwBrokenViewServices::IsViewBroken(const QORIView_var& view) {
  const QORIDftGenData_var generation = view ? view->GetGenerationData() : QORIDftGenData_var();
  return generation && generation->GetBreak();
}

HRESULT QORDrwBrokenViewServices::TranslatePCurve(const QORIView_var& view, QORPCurve_var& curve) {
  if (!view || !curve) return E_FAIL;
  if (!IsViewBroken(view)) return S_OK;
  const QORMathPoint2D start = curve->EvalUV(curve->GetLimits().GetLow());
  QORMathPoint2D shown;
  if (QORAnnViewContAccessTool::ComputeCoordsInBrokenView(view, start, shown) != S_OK) return S_OK;
  // The whole curve follows its start: a start at (10, 0) that is shown at (4, 0) moves every
  // point by (-6, 0).
  return QORAnnCurvesServices::PCurveTranslate(curve, shown - start);
}
