/*
 * Compares what a caller believes about a face in a view with what an analysis finds, and brings
 * the curve of an edge to a line or conic. The check puts face and item into one selection, which
 * then serves the wire, the surface type and, on request, the 2D geometry. The curve conversion
 * first looks at the curve's own type and turns to its mathematical form only when that isn't
 * enough.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCanonicityTool.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"

// The viewing and the surface type go both ways: they hold the caller's belief on entry and what
// was found on return. S_OK confirms both, S_FALSE means that one differs, and E_FAIL that no wire
// could be made, which leaves both untouched.
HRESULT QORAnnCanonicityTool::CheckOrientation(QORFace* face, const QORIDrawItem_var& item, int compute2D,
                                               QORAnnViewing* viewing, QORAnnSurfType* surfaceType,
                                               QORAnn2DGeometry** geometry) {
  if (AnnMissing(face) || AnnMissing(item) || AnnMissing(viewing) || AnnMissing(surfaceType) || AnnMissing(geometry))
    return E_UNEXPECTED;
  QORAnnSelection selection(face, item, QORMathPoint2D(), AnnNotCut, QORAnnConfiguration::AnnGvqConfig);
  HRESULT result = E_FAIL;
  if (const std::unique_ptr<QORAnnWire> wire{QORAnnOperator3D2D(&selection).CreateWire()}) {
    // Kept before the outputs are overwritten, since the comparison below needs the old values.
    const QORAnnViewing believedViewing = *viewing;
    const QORAnnSurfType believedType = *surfaceType;
    *viewing = wire->GetOrientation();
    selection.GetSurfType(*surfaceType);
    // A plainer kind only says more exactly what the caller believes.
    const bool isConfirmed = *surfaceType == believedType || (believedType == stUndef && *surfaceType <= stTorus) ||
                             (believedType == stRevolution && *surfaceType >= stCylinder);
    // Both have to agree. A cylinder found where a revolution was believed is confirmed, but with
    // another viewing the answer is still S_FALSE.
    result = isConfirmed && *viewing == believedViewing ? S_OK : S_FALSE;
  }
  // Without this request the geometry pointer is never written.
  if (compute2D == 0) return result;
  constexpr int noSecondInfo = 0;
  // Chosen by the viewing just found, or by the caller's belief when there was no wire. It is set
  // before the analysis is built on the selection.
  selection.SetInfo(*viewing == vwAlongAxis ? AnnPickSide : AnnPickAxis, noSecondInfo);
  QORAnnOperator3D2D analysis(&selection);
  QORAnn3DGeometry found;
  QORAnnAssociativity record;
  analysis.Generate3D(found, record);
  // The caller gets ownership. The result returned still tells only about the check above.
  auto shown = std::make_unique<QORAnn2DGeometry>();
  analysis.Generate2D(*shown);
  *geometry = shown.release();
  return result;
}

QORGeometry_var QORAnnCanonicityTool::GetCanonicCurveFromEdge(const QOREdge_var& edge, int mode,
                                                              const QORGeoFactory_var& factory) {
  if (!edge || !factory) {
    AnnReport("Problem about input data in QORAnnCanonicityTool::GetCanonicCurveFromEdge()");
    return nullptr;
  }
  const QORCurve_var curve = edge->GetCurve();
  // A line or conic is answered as the edge's own curve, not as a copy, whereas the curves made
  // further down are new ones in the factory.
  if (!curve || QORLine_var(curve) || QORConic_var(curve)) return curve;
  // Only mode 0 allows a curve of another type to be recognised by its form.
  if (mode != 0) return nullptr;

  const std::unique_ptr<QORMathCurve> form = curve->GetMathForm();
  if (const auto* line = dynamic_cast<const QORMathLine*>(form.get()))
    return factory->CreateLine(line->GetOrigin(), line->EvalPoint(line->GetLength()));
  if (const auto* circle = dynamic_cast<const QORMathCircle*>(form.get())) {
    QORMathDirection u, v;
    // The directions of the form become the axes of the new circle's plane.
    circle->GetDirections(u, v);
    return factory->CreateCircle(circle->GetRadius(), QORMathPlane(circle->GetCenter(), u, v));
  }
  return nullptr;
}
