// Between dimensions and the constraints that they measure.
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/records.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MadeForDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MeasuredPoint.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/SuspendedSubscription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

// An arc may end just at the side that is measured, as the round end of a slot does: then that is an end.
void RecordEnd(const QORBaseUnknown_var& element, const QORMathDirection2D& direction, QORAnnAssociativity& record) {
  // A closed circle has no ends, so its record is left as it is.
  const QORI2DCurve_var arc = IDMCircle2D_var(element);
  if (!arc || arc->IsClosed() || !record.IsOnSide()) return;
  QORMathPoint2D side, ends[2];
  arc->GetStartPoint(&ends[0].x);
  arc->GetEndPoint(&ends[1].x);
  const QORMathVector2D across = Turned(direction);
  // The search for the anchor works on a copy, so that the record changes only if an end is really
  // met.
  QORAnnAssociativity found = record;
  QORAnn2DGeometry(element, QORAnnConfiguration::AnnGvqConfig)
      .GetAnchorPoint(DrwDimDistance, found, &across.x, &side.x);
  for (const int end : {apExtremity1, apExtremity2})
    if (side.DistanceTo(ends[end == apExtremity2]) < GetDrwTolerance(DrwLength)) {
      // The record names either a side or an end, so the side is cleared when the end is set. If
      // both ends lie within the tolerance, the second one stays.
      record.Side = siUndefined;
      record.CurvePoint = end;
    }
}

// The element is replaced in place. Anything but a circle or an ellipse, or one without a centre
// element, stays as it is.
void PutCentreInPlace(QORBaseUnknown_var& element) {
  QORBaseUnknown_var centre;
  if (const QORI2DCircle_var circle = element)
    centre = circle->GetCenterElement();
  else if (const QORI2DEllipse_var ellipse = element)
    centre = ellipse->GetCenterElement();
  if (centre) element = centre;
}

}  // namespace

// A line square to the direction gives the same measure at each of its points and needs no end.
// With direction (1, 0), a line along (0, 1) gives 0 and is measured as a whole, one along (0.6,
// 0.8) gives 0.6 and is measured at its end. Curves other than lines count as measured at the end,
// but a line whose data can't be read does not.
bool IsMeasuredAtEnd(const QORBaseUnknown_var& curve, const QORMathDirection2D& direction) {
  const IDMLine2D_var line = curve;
  if (!line) return true;
  double origin[2], along[2];
  return !QORI2DDirection_var(curve) && SUCCEEDED(line->GetLineData(origin, along)) &&
         std::abs(QORMathVector2D(along) * direction) >= GetDrwTolerance(DrwLength);
}

// The ratio runs over the curve's own parameters, not its length: with extents 2 and 6, ratio 0
// gives 2, and 1 gives 6. The result is null if the extents or the point can't be had.
QORISpecObject_var MakeMeasuredPoint(const QORBaseUnknown_var& curve, double ratio,
                                     const QORI2DWFFactory_var& factory) {
  const IDMCurve2D_var shape = curve;
  double start = 0, end = 0;
  if (!factory || !shape || FAILED(shape->GetParamExtents(&start, &end))) return nullptr;
  const QORISpecObject_var made = factory->CreatePointOnCurve(curve, start + ratio * (end - start));
  if (!made) return nullptr;
  QORI2DPointOnCurve_var(made)->SetOffset(0.0);
  MarkAsMadeForDimension(made);
  return made;
}

// Replaces the two elements in place by the points that the constraint shall hold on to. Any other
// count is left untouched and succeeds.
HRESULT QORDrwDimServices::GetAccurateElementsForCst(int count, const QORISpecObject_var& wireframeFactory,
                                                     QORBaseUnknown_var* elements, QORAnnAssociativity* records,
                                                     const QORMathDirection2D& direction) {
  if (count != 2) return S_OK;
  const QORI2DWFFactory_var factory = wireframeFactory;
  if (AnnMissing(factory) || AnnMissing(elements) || AnnMissing(records)) return E_UNEXPECTED;
  if (!elements[0] || !elements[1]) return E_FAIL;
  for (int i = 0; i < count; ++i) {
    if (QORIDrawItem_var(elements[i])) continue;
    // This may turn a side into an end, so it has to run before the curve point is read below.
    RecordEnd(elements[i], direction, records[i]);
    const int curvePoint = records[i].CurvePoint;
    const bool isEnd = curvePoint == apExtremity1 || curvePoint == apExtremity2;
    if (isEnd && IDMCurve2D_var(elements[i]) && IsMeasuredAtEnd(elements[i], direction)) {
      // The comparison serves as the ratio, 0 for the first end and 1 for the second. If no point
      // can be made, the curve itself stays, and that is no failure.
      if (const auto end = MakeMeasuredPoint(elements[i], curvePoint == apExtremity2, factory)) elements[i] = end;
    } else if (records[i].IsOnAxis()) {
      PutCentreInPlace(elements[i]);
    }
  }
  return S_OK;
}

HRESULT QORDrwDimServices::GetValueFromCst(const QORIDrwDimDimension_var& dimension, QORAnnDescription& description,
                                           QORDrwDimBuildOrigin origin) {
  if (!dimension) return E_INVALIDARG;
  const QORIDrwDimDimensionMdl_var model = dimension;
  const QORIDrwDimDimensionMdlLocal_var values = dimension;
  if (AnnMissing(values)) return E_UNEXPECTED;

  const QORICst_var constraint = dimension->GetDimCst();
  const bool isLost = model && model->IsImpossibleUpdateColor(nullptr);
  // The constraint is built again only in an update, between two lines, and if the dimension isn't
  // marked as impossible to update. Otherwise the values are taken as they are stored.
  if (constraint && origin == DrwOriginUpdate && !isLost && IDMLine2D_var(constraint->GetElement(1)) &&
      IDMLine2D_var(constraint->GetElement(2))) {
    // Lives to the end of this block, and so covers the build of the constraint.
    const SuspendedSubscription silence(GetDimensionEarly(dimension));
    QORISpecObject_var(constraint)->Build();
  }

  QORRawColldouble stored;
  const HRESULT result = values->GetChamferValues(stored);
  if (FAILED(result)) return result;
  // The collection counts from 1, and what is missing counts as 0: a single stored 5 gives 5 and
  // 0. If the values can't be read, the description isn't touched.
  double both[] = {stored.Size() > 0 ? stored[1] : 0, stored.Size() > 1 ? stored[2] : 0};
  description.SetValue(both);
  return result;
}
