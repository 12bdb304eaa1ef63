/*
 * Classifies the curve of an edge and, unless told to keep it, swaps it for a canonical curve made
 * over the range between the edge's ends. The constructor also notes whether the curve was created
 * here, and the destructor deletes it only then.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnEdgeEval.h"

#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

static QORAnnEdgeType Classify(const QORGeometry_var& curve) {
  if (QORLine_var(curve)) return etLine;
  if (QORCircle_var(curve)) return etCircle;  // a circle is an ellipse too
  if (QOREllipse_var(curve)) return etEllipse;
  if (QORConic_var(curve)) return etConic;
  return etCurve;
}

QORAnnEdgeEval::QORAnnEdgeEval(const QOREdge_var& edge, unsigned char keepCurve) {
  if (AnnMissing(edge)) return;
  geometry_ = edge->GetCurve();
  if (!geometry_) return;
  type_ = Classify(geometry_);
  if (keepCurve || type_ == etLine) return;

  QORCrvParam start, end;
  edge->GetEnds(start, end);
  try {
    const QORCurve_var canonical = QORCreateCurveToCanonic(edge->GetFactory(), geometry_, {start, end});
    if (!canonical) return;
    geometry_ = canonical;
    type_ = Classify(canonical);
    // Set only once the new curve is in place: after an empty or failed conversion the edge keeps
    // its own curve, which must not be deleted.
    ownsGeometry_ = true;
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
    AnnUnexpectedError("QORAnnEdgeEval");
  }
}

QORAnnEdgeEval::~QORAnnEdgeEval() {
  if (ownsGeometry_) QORAnnPXMServices::DeleteTheGeometry(geometry_);
}
