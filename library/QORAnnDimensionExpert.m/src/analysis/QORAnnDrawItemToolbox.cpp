/*
 * Answers questions about a drawing item: how its part is placed or unfolded, what generated it
 * and in which plane, and whether any cell lies behind it. No state is kept between calls.
 * Transformations are returned as new objects that the caller must delete, and null means there is
 * none to apply.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDrawItemToolbox.h"

#include <memory>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/features/feature_types.h"
#include "host/modeler/topology.h"
#include "host/part/brep_access.h"
#include "host/runtime/system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

// A breakout that isn't recomputed has cut once and for all.
bool StillCuts(const QORISpecObject_var& breakout) {
  const QORISpecAttrAccess_var access = breakout;
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwBreakOutReCompute(access);
  // Without the attribute a breakout counts as still cutting. With it, 0 means that it doesn't,
  // unless the environment variable is set.
  return !key || access->GetInt(key) != 0 || QORGetEnv("DIMYqBREAKOUT");
}

}  // namespace

QORMathTransformation* QORAnnDrawItemToolbox::GetAssemblyTransfo(QORIDrawItem* item) {
  QORMathTransformation place;
  return SUCCEEDED(QORAnnViewContAccessTool::GetASMTransfo(item, place)) ? new QORMathTransformation(place) : nullptr;
}

QORMathTransformation* QORAnnDrawItemToolbox::GetUnfoldTransfo(QORIDrawItem* item) {
  QORISpecObject_var element;
  int flag = 1;
  if (AnnMissing(item) || FAILED(item->GetGeneratingElement(element, flag))) return nullptr;
  QORMathTransformation* found = nullptr;
  const HRESULT result = QORAnnViewContAccessTool::GetUnfoldTransform(element, &found);
  // Owned straight after the call, so it is freed on each path that returns null, even if the call
  // failed after allocating.
  std::unique_ptr<QORMathTransformation> unfolding(found);
  // IsTransfoIdentity answers through its result code: a failure means that the transformation
  // moves something.
  const bool isMoved = SUCCEEDED(result) && found && FAILED(QORAnnServices::IsTransfoIdentity(found));
  return isMoved ? unfolding.release() : nullptr;
}

int QORAnnDrawItemToolbox::GetGeneratingElement(QORIDrawItem* item, QORISpecObject_var& element, QORMathPlane* plane) {
  QORISpecObject_var found;
  int flag = 1;
  if (AnnMissing(item) || FAILED(item->GetGeneratingElement(found, flag)) || !found) return 0;
  // The flag is returned although the element is left unset. A nonzero result therefore doesn't
  // prove that there is an element; the caller must look at it.
  if (!QORI2DWFGeometry_var(found) && !(QORIDftGenBreakOut_var(found) && StillCuts(found))) return flag;
  element = found;
  if (plane) GetGeneratingPlane(found, plane);
  return flag;
}

HRESULT QORAnnDrawItemToolbox::GetGeneratingPlane(const QORISpecObject_var& element, QORMathPlane* plane) {
  if (AnnMissing(element) || AnnMissing(plane)) return E_UNEXPECTED;
  if (const QORISketchElement_var drawn = element) {
    const QORISketch_var sketch = drawn->GetSketch();
    const IDMCurve2D_var line = element;
    double start[2], end[2];
    if (!sketch || !line || FAILED(line->GetEndPoints(start, end))) return E_FAIL;
    QORMathPlane paper;
    sketch->GetAbsolutePlane(paper);
    // The cut stands upright on the paper along the drawn line. A line from (0, 0) to (10, 0) on a
    // sketch in the XY plane gives a plane through the origin, spanned by (10, 0, 0) and (0, 0,
    // 1).
    const QORMathPoint from = paper.EvalPoint(start[0], start[1]), to = paper.EvalPoint(end[0], end[1]);
    *plane = QORMathPlane(from, to - from, paper.GetNormal());
    return S_OK;
  }
  const QORIDftGenBreakOut_var breakout = element;
  QORMathPlane first, second;
  if (!breakout || FAILED(breakout->GetPlanes(first, second))) return E_FAIL;
  *plane = first;
  return S_OK;
}

int QORAnnDrawItemToolbox::HasNoCell(QORIDrawItem* item) {
  if (AnnMissing(item)) return 1;
  if (const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges()); edges && edges->Size()) return 0;
  QORListPtrQORFace faces;
  item->GetFaces(faces);
  // A vertex alone is enough to count as a cell, so it is asked for last, when there are neither
  // edges nor faces.
  return faces.Size() == 0 && !item->GetVertex();
}

bool QORAnnDrawItemToolbox::AreOneFace(const QORFace_var& first, const QORFace_var& second, const QORBody_var& body) {
  if (first->GetGeometry()->IsA() != second->GetGeometry()->IsA()) return false;  // pieces lie on one surface
  // Equal surface types don't make one face yet: both must also decode to the same access within
  // this body. If either can't be decoded, they count as different.
  const QORIRSur_var firstAccess = QORBRepDecodeCellInBody(first, body);
  const QORIRSur_var secondAccess = QORBRepDecodeCellInBody(second, body);
  return firstAccess && secondAccess && firstAccess->Compare(secondAccess) == 0;
}
