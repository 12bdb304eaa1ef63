#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCanonicityTool.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QORGeometry_var QORAnnCanonicityTool::GetCanonicCurveFromEdge(const QOREdge_var& edge, int mode,
                                                              const QORGeoFactory_var& factory) {
  if (!edge || !factory) {
    AnnReport("Problem about input data in QORAnnCanonicityTool::GetCanonicCurveFromEdge()");
    return nullptr;
  }
  const QORCurve_var curve = edge->GetCurve();
  if (!curve || QORLine_var(curve) || QORConic_var(curve)) return curve;
  if (mode != 0) return nullptr;

  const std::unique_ptr<QORMathCurve> form = curve->GetMathForm();
  if (const auto* line = dynamic_cast<const QORMathLine*>(form.get()))
    return factory->CreateLine(line->GetOrigin(), line->EvalPoint(line->GetLength()));
  if (const auto* circle = dynamic_cast<const QORMathCircle*>(form.get())) {
    QORMathDirection u, v;
    circle->GetDirections(u, v);
    return factory->CreateCircle(circle->GetRadius(), QORMathPlane(circle->GetCenter(), u, v));
  }
  return nullptr;
}
