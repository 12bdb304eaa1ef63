// For who edits partial lengths: the ends of what was picked, and the other side of a single limit.
#include "host/drawing/constraints.h"
#include "host/drawing/records.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

// Gives the two ends in view coordinates. For most modes they are those of the flat geometry; for
// a true dimension they are the ends in space, projected onto the view plane as it lies after the
// transformation.
HRESULT QORDrwDimServices::GetCurvesExtremitiesForPartialDim(const QORAnnSelection* selection,
                                                             QORDrwDimMeasuringMode mode, QORMathPoint2D& first,
                                                             QORMathPoint2D& second) {
  if (AnnMissing(selection)) return E_UNEXPECTED;
  QORAnn2DGeometry flat;
  selection->Get2DGeometry(flat, 0);
  if (AnnMissing(flat.GetObject())) return E_UNEXPECTED;
  if (mode != DrwDimTrueDimMeasure) {
    first = flat.GetStartPoint();
    second = flat.GetEndPoint();
    return S_OK;
  }
  QORAnn3DGeometry inSpace;
  QORMathPlane plane;
  selection->Get3DWFGeometry(inSpace);
  selection->GetViewPlaneAfterTransfo(plane);
  if (AnnMissing(inSpace.GetObject())) return E_UNEXPECTED;
  plane.Project(inSpace.GetObject()->GetStartPoint(), first.x, first.y);
  plane.Project(inSpace.GetObject()->GetEndPoint(), second.x, second.y);
  return S_OK;
}

// S_OK means exactly one limit. None, several or an unreadable list give S_FALSE, which SUCCEEDED
// would accept, so compare with S_OK as InvertPartialDim does.
HRESULT QORDrwDimServices::IsInvertPartialDimPossible(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (AnnMissing(model)) return E_UNEXPECTED;
  QORListValQORBaseUnknown_var limits;
  return SUCCEEDED(model->GetLimitingElements(limits)) && limits.Size() == 1 ? S_OK : S_FALSE;
}

// Moves the single limit to the other end of the curve by swapping the end in the stored records,
// then mirrors the line and updates.
HRESULT QORDrwDimServices::InvertPartialDim(const QORIDrwDimDimension_var& dimension) {
  if (AnnFails(IsInvertPartialDimPossible(dimension) == S_OK, "has no single limit")) return E_UNEXPECTED;
  const QORICst_var constraint = dimension->GetDimCst();
  const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
  const QORISpecObject_var feature = dimension;
  if (AnnMissing(constraint) || AnnMissing(line) || AnnMissing(feature)) return E_UNEXPECTED;

  // Records that name neither extremity stay as they are. The else matters: two separate tests
  // would swap the first end and at once swap it back.
  const auto keepOtherEnd = [](QORAnnAssociativity& record) {
    if (record.CurvePoint == apExtremity1)
      record.CurvePoint = apExtremity2;
    else if (record.CurvePoint == apExtremity2)
      record.CurvePoint = apExtremity1;
  };
  QORAnnAssociativity record;
  QORAnnServices::GetCstAssocData(constraint, record);
  keepOtherEnd(record);
  QORAnnServices::AdjustCst(record, constraint);
  // A connector keeps a record of its own, which has to name the same end as the constraint.
  if (const QORIDrwConnector_var connector = constraint->GetElement(1)) {
    connector->GetStoredAssociativity(record);
    keepOtherEnd(record);
    connector->SetStoredAssociativity(record);
  }
  double shift = 5;
  int domain;
  line->GetPositioning(shift, domain);
  // A shift of 8 becomes -8, which puts the line on the opposite side.
  line->SetPositioningShift(-shift);
  // Runs last, so that it sees the new end and the new shift together.
  feature->Update(nullptr);
  return S_OK;
}
