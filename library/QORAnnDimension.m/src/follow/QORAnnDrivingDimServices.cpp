/*
 * Decides whether a drawing dimension may drive its constraint, turns the dimension's value into
 * the one the constraint takes, and finds or swaps the elements it holds. Both public questions
 * end in CanDriveMeasuring, which first tests the dimension and its view, then the elements: one
 * path is for an element held to a connector, the other for elements drawn in the sketch.
 * GetElementsForDrivingCst supplies those elements, with helper points and directions already
 * replaced by real geometry. ChangeElements relies on the same decision: it sets a driving
 * constraint to measured, runs the caller's change, and lets the constraint drive again only if
 * the new elements allow it.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/drawing/records.h"
#include "host/drawing/view.h"
#include "host/knowledge/formulas.h"
#include "host/modeler/factory.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "interfaces/view_context.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionMemory.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MadeForDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnViewContAccessTool.h"

namespace {

constexpr double tolerance = GetDrwTolerance(DrwLength);

// Both axis values count alike. GetElementsForDrivingCst uses this to choose when a direction
// gives way to the origin of the sketch.
bool IsAlongAxis(const QORICst_var& constraint) {
  const QORUnicodeString direction = constraint->GetAttributeValue(QORCstAttr_Direction);
  return direction == QORCstVal_Direction_1 || direction == QORCstVal_Direction_2;
}

// ------------------------------------------------------------------------------------------------------- May it drive?

bool IsFixed(const QORI2DConstraintAnalysis_var& analysis, const QORBaseUnknown_var& element) {
  constexpr int FixedState = 11, FreeToMove = 5;
  if (!element || QORIDrwConnector_var(element) || QORI2DDirection_var(element) || element->IsAKindOf("2DAxis_Origin"))
    return true;
  QORRawCollint states;
  if (analysis && QORI2DWFGeometry_var(element) && SUCCEEDED(analysis->GetElementStates(element, states)) &&
      states.Locate(FixedState))
    return true;
  const QORI2DCstDiagnostic_var diagnostic = element;
  // Every diagnostic but FreeToMove counts as fixed, so a state not foreseen here refuses driving
  // rather than allowing it.
  return diagnostic && diagnostic->GetDiagnostic() != FreeToMove;
}

// A constraint drives round elements by their centres and radii, where a dimension may show the distance of their sides
// or their width.
bool MeasuresSides(const QORICst_var& constraint, const QORBaseUnknown_var* elements) {
  const int kind = constraint->GetCstType();
  const QORUnicodeString side = constraint->GetAttributeValue(QORCstAttr_Side);
  const bool hasSide = side == QORCstVal_Side_Positive || side == QORCstVal_Side_Negative;
  return (kind == CstLength || (kind == CstDistance && hasSide)) &&
         std::any_of(elements, elements + 2, [](const QORBaseUnknown_var& element) {
           return QORI2DCircle_var(element) || QORI2DEllipse_var(element);
         });
}

// Another constraint that drives the same lines may only do so along another direction.
bool CanDriveSketchElements(const QORIView_var& view, const QORICst_var& constraint, QORBaseUnknown_var* elements) {
  // The second element may be missing, the first may not: both are tested before anything else
  // looks at them.
  if (!QORAnnServices::IsIDMxxx2DElt(elements[0]) || (elements[1] && !QORAnnServices::IsIDMxxx2DElt(elements[1])) ||
      MeasuresSides(constraint, elements))
    return false;
  const QORI2DConstraintAnalysis_var analysis = view;
  const int kind = constraint->GetCstType();
  const bool isAlone = kind == CstLength || kind == CstRadius;
  // A length or radius depends on one element, which is refused only if it is imported. Other
  // kinds are refused only if both elements are fixed, since one movable element is enough to take
  // up a new value.
  if (isAlone ? bool(QORI2DImportedGeometry_var(elements[0]))
              : IsFixed(analysis, elements[0]) && IsFixed(analysis, elements[1]))
    return false;
  int status = 0;
  QORBaseUnknown_var present;
  if (!analysis || FAILED(analysis->AnalyseConstraint(QORFCstTypeTo2DCstType(kind), elements, status, present)))
    return false;
  // Here the analysis has either accepted the constraint or found that the one in the way is this
  // very constraint, which is no conflict.
  if (status != 0 || present == constraint) return true;
  const QORICst_var other = present;
  const auto isLineOrNone = [](const QORBaseUnknown_var& element) { return !element || QORI2DLine_var(element); };
  // What is left is a conflict with another constraint. It is tolerated only for a distance in
  // which each element is a line or missing, and only if the Direction attributes differ.
  return other && kind == CstDistance && isLineOrNone(elements[0]) && isLineOrNone(elements[1]) &&
         other->GetAttributeValue(QORCstAttr_Direction) != constraint->GetAttributeValue(QORCstAttr_Direction);
}

// The dot product is zero for perpendicular vectors, and its absolute value makes the sense of
// either vector irrelevant, so callers may pass start - end or end - start.
bool IsSquareTo(const QORMathVector2D& vector, const QORMathVector2D& measured) {
  return std::abs(vector * measured) <= tolerance;
}

// Whether the distance from a drawn element to what a connector shows of a part is one that the element can be moved
// to.
bool CanDriveToPart(const QORICst_var& constraint, const QORBaseUnknown_var& element,
                    const QORIDrwConnector_var& connector, const QORAnnAssociativity& record,
                    const QORMathVector2D& measured) {
  QORListPtrQORGeometry curves;
  if (FAILED(QORCntrUtilities::GetCurvesFromConnector(connector, curves))) return false;
  double origin[2], direction[2];
  const IDMLine2D_var line = element;
  // Origin and direction are filled only if GetLineData succeeds, so direction may be read only
  // where isLine holds.
  const bool isLine = line && SUCCEEDED(line->GetLineData(origin, direction));
  const bool isCircle = !isLine && QORI2DCircle_var(element);
  // Every curve the connector shows must pass, so one unsuitable curve refuses the whole. An empty
  // list passes, as all_of is true for no elements.
  return std::ranges::all_of(curves, [&](QORGeometry* geometry) {
    const QORPLine_var straight = geometry;
    const QORPCircle_var circle = geometry;
    if (isCircle && !circle) return false;
    if (isLine && circle && constraint->GetAttributeValue(QORCstAttr_Orientation) == QORCstVal_Orient_Undefined &&
        constraint->GetAttributeValue(QORCstAttr_Side) != QORCstVal_Side_Positive)
      return false;
    // A circle or ellipse can be measured to only at its centre, as recorded in the connector's
    // associativity.
    if (circle || QORPEllipse_var(geometry)) return record.CurvePoint == apCenter;
    if (!straight) return true;
    QORMathPoint2D start, end;
    if (FAILED(QORAnnCurvesServices::GetEndPoints(QORPCurve_var(straight), start, end, 0))) return false;
    // A drawn line must run parallel to the straight edge, or there would be no single distance
    // between them. For any other drawn element the edge need only be square to the measured
    // direction.
    const bool isParallel =
        !isLine || std::abs(Cross(QORMathDirection2D(end - start), QORMathVector2D(direction))) <= tolerance;
    return isParallel && IsSquareTo(end - start, measured);
  });
}

// Asks whether the drawn element can move while the connector stays put; thus only the element is
// tested for being fixed. The points of the dimension line give the measured direction. Against a
// part, only distances and offset distances need the check of curves, and other kinds pass at
// once. Against drawn geometry, a circle passes, and a line must be square to the measured
// direction if the dimension is a plain distance.
bool CanDriveToConnector(const QORIDrwDimDimension_var& dimension, const QORICst_var& constraint,
                         const QORBaseUnknown_var& element, const QORIDrwConnector_var& connector) {
  const QORIDrwDimDimensionLine_var dimensionLine = dimension->GetDimensionLine();
  if (IsFixed(dimension->GetView(), element) || AnnMissing(dimensionLine)) return false;
  QORAnnAssociativity record;
  connector->GetStoredAssociativity(record);
  QORAnnType type = TypeUndef;
  QORAnnParent(connector, QORAnnConfiguration(GetConnectorVersion(record.DataVersion))).GetType(type, 0);

  QORMathPoint2D start, end;
  dimensionLine->GetDimLinePoints(&start.x, &end.x, nullptr);
  const int kind = dimension->GetDimensionType();
  if (type == Type3D)
    return (kind != DrwDimDistance && kind != DrwDimDistanceOffset) ||
           CanDriveToPart(constraint, element, connector, record, start - end);
  if (type != Type2D) return false;
  QORBaseUnknown_var drawn;
  if (FAILED(QORCntrUtilities::GetIDMxxx2DElt(connector, drawn)) || !QORI2DEquivalentGeometry_var(drawn)) return false;
  const IDMLine2D_var line = drawn;
  double origin[2], direction[2];
  if (!line) return bool(IDMCircle2D_var(drawn));
  return kind != DrwDimDistance ||
         (SUCCEEDED(line->GetLineData(origin, direction)) && IsSquareTo(QORMathVector2D(direction), start - end));
}

// Curvilinear and circular lengths, minimum distances, measuring along a direction and any
// limiting element rule driving out. An offset distance may drive only when measured along X or Y.
bool CanMeasureSo(const QORIDrwDimDimension_var& dimension, const QORIDrwDimDimensionMdl_var& model, int measuring) {
  const int kind = dimension->GetDimensionType();
  QORListValQORBaseUnknown_var limits;
  model->GetLimitingElements(limits);
  const bool isAlongAxis = measuring == DrwDimXMeasure || measuring == DrwDimYMeasure;
  return kind != DrwDimLengthCurvilinear && kind != DrwDimLengthCircular && kind != DrwDimDistanceMin &&
         measuring != DrwDimDirectionMeasure && limits.Size() == 0 && (kind != DrwDimDistanceOffset || isAlongAxis);
}

// A dimension across a break shows another distance than there is between its elements.
bool IsAcrossBreak(const QORIDrwDimDimension_var& dimension, const QORIDrwDimDimensionMdl_var& model,
                   const QORIView_var& view) {
  int hasGap = 0;
  if (dimension->GetDimensionType() != DrwDimDistance || FAILED(model->GetAddBreakGap(&hasGap)) || !hasGap)
    return false;
  QORMathPoint2D first, second, unused;
  int ignored;
  dimension->GetYqGeometry(first, ignored, ignored, second, ignored, ignored, ignored, unused);
  // Anything but S_OK counts as across a break, so a failed test refuses driving too.
  return QORAnnViewContAccessTool::ArePointsInSameBreakSection(view, first, second) != S_OK;
}

int GetMeasuring(QORIDrwDimDimension* dimension) { return DimensionModes(dimension).measuring; }

// Returns 1 or 0. The measuring mode is passed in rather than read here, so that CanBeginToDrive
// can ask about a mode the dimension does not have yet.
int CanDriveMeasuring(QORIDrwDimDimension* dimension, int measuring) {
  const QORIDrwDimDimension_var self = dimension;
  const QORIDrwDimDimensionMdl_var model = dimension;
  const QORIAnnEltInContext_var inContext = dimension;
  QORIAnn2DPresentationContext_var context;
  if (!model || !inContext || FAILED(inContext->GetPresentationContext(context))) return 0;
  const QORIView_var view = context;
  if (!view || !CanMeasureSo(self, model, measuring)) return 0;

  const QORICst_var constraint = dimension->GetDimCst();
  const QORISpecObject_var feature = dimension, constraintFeature = constraint;
  // The dimension and its constraint must live in the same container.
  if (!constraint || !(feature->GetFeatContainer() == constraintFeature->GetFeatContainer()) ||
      IsAcrossBreak(self, model, view))
    return 0;
  // A constraint that already drives is accepted without looking at its elements. ChangeElements
  // therefore has to set it to measured before asking again.
  if (constraint->GetMode() == QORCstVal_Mode_Constrained) return 1;

  QORBaseUnknown_var elements[3];
  if (FAILED(QORAnnDrivingDimServices::GetElementsForDrivingCst(constraint, elements[0], elements[1], elements[2])))
    return 0;
  QORAnnAssociativity records[2];
  QORAnnServices::GetCstAssocDataForDistanceDim(constraintFeature, records[0], records[1]);
  // A tangency point at either end is refused before the choice between connector and sketch, so
  // it holds for both paths.
  if (records[0].CurvePoint == apTangencyPoint || records[1].CurvePoint == apTangencyPoint) return 0;
  // Tries the pair both ways round, as the connector may be first or second. The first match
  // decides; two connectors, or none, fall through to the sketch test.
  for (const int i : {0, 1}) {
    const QORIDrwConnector_var connector = elements[1 - i];
    if (connector && QORI2DWFGeometry_var(elements[i]))
      return CanDriveToConnector(self, constraint, elements[i], connector);
  }
  return CanDriveSketchElements(view, constraint, elements);
}

}  // namespace

int QORAnnDrivingDimServices::CanDrive(QORIDrwDimDimension* dimension) {
  return AnnMissing(dimension) ? 0 : CanDriveMeasuring(dimension, GetMeasuring(dimension));
}

int QORAnnDrivingDimServices::CanBeginToDrive(QORIDrwDimDimension* dimension) {
  if (AnnMissing(dimension)) return 0;
  const int measuring = GetMeasuring(dimension);
  // CanMeasureSo refuses measuring along a direction, so for a dimension in a system the question
  // is put for projected measuring instead. Without a system the mode stays and the answer is 0.
  const bool isLed = measuring == DrwDimDirectionMeasure && QORDrwDimServices::DimensionInASystem(dimension);
  return CanDriveMeasuring(dimension, isLed ? static_cast<int>(DrwDimProjectedMeasure) : measuring);
}

// ----------------------------------------------------------------------------------------------------------- Its value

double QORAnnDrivingDimServices::GetAdjustingFactor(QORIDrwDimDimension* dimension, const QORICst_var& constraint) {
  if (AnnMissing(dimension) || AnnMissing(constraint)) return 1.0;
  const int kind = constraint->GetCstType(), type = dimension->GetDimensionType();
  const bool isFromAxis = dimension->GetSymmetryMode() == 1 && (kind == CstDistance || kind == CstAngle);
  const double ofWhole = isFromAxis ? 0.5 : 1.0;
  if (IsOfDiameterFamily(type)) return kind == CstRadius ? 0.5 : ofWhole;
  const bool isAcrossAxis = type == DrwDimRadiusCylinder || type == DrwDimRadiusEdge || type == DrwDimRadiusTorus;
  return isAcrossAxis && (kind == CstDistance || kind == CstLength) ? 2.0 * ofWhole : ofWhole;
}

double QORAnnDrivingDimServices::GetDrivingValue(QORIDrwDimDimension* dimension) {
  if (AnnMissing(dimension)) return 0.0;
  return AnnMissing(dimension->GetValue()) ? 0.0 : GetShownValue(dimension);
}

double QORAnnDrivingDimServices::GetConstraintValue(QORIDrwDimDimension* dimension, const QORICst_var& constraint,
                                                    double value) {
  // The factor is applied before the change of unit, and angles alone are converted to degrees. A
  // null constraint leaves the value as it is.
  const double adjusted = GetAdjustingFactor(dimension, constraint) * value;
  return constraint && constraint->GetCstType() == CstAngle ? adjusted * QORRadianToDegree : adjusted;
}

void QORAnnDrivingDimServices::SetDrivingValue(QORIDrwDimDimension* dimension, double value) {
  if (AnnMissing(dimension)) return;
  const QORICst_var constraint = dimension;
  if (!AnnMissing(constraint)) constraint->SetValue(GetConstraintValue(dimension, constraint, value));
}

// -------------------------------------------------------------------------------------------------------- Its elements

namespace {

// S_FALSE: the end of the curve stands for the point now.
HRESULT PutEndInPlace(QORBaseUnknown_var& element, const QORI2DPointOnCurve_var& point) {
  const QORI2DCurve_var curve = QORGetCurveOf(element);
  if (AnnMissing(curve)) return E_UNEXPECTED;
  // The start value of -1 is neither end of the curve, so a ratio that was never filled in fails
  // the check below and leaves the element alone.
  double ratio = -1;
  point->GetRatio(ratio);
  if (AnnFails(ratio == 0.0 || ratio == 1.0, "bad value in PointOnCurveRatio")) return S_OK;
  // Ratio 0 means the start only while the orientation is 0; otherwise the ends change places.
  // With ratio 1 and a non-zero orientation both comparisons are false, hence equal, and the start
  // is taken.
  const bool isStart = (ratio == 0.0) == (curve->GetOrientation() == 0);
  const QORBaseUnknown_var end = isStart ? curve->GetStartElement() : curve->GetEndElement();
  if (!end) return S_OK;  // a curve without points is held at the place itself
  element = end;
  return S_FALSE;
}

HRESULT PutOriginInPlace(QORBaseUnknown_var& element) {
  const QORI2DWFGeometry_var axis = element;
  const QORISketch_var sketch = axis ? axis->GetSketch() : QORISketch_var();
  if (AnnMissing(sketch)) return E_UNEXPECTED;
  QORBaseUnknown_var origin, horizontal, vertical;
  sketch->GetAxisSystem(origin, horizontal, vertical);
  // Without an origin the direction stays in place, which is S_OK and not a failure.
  if (!origin) return S_OK;
  element = origin;
  return S_FALSE;
}

}  // namespace

// S_FALSE tells the caller that at least one of the first two elements was replaced; the third is
// passed on as read. Only distances have elements replaced. On a failure the outputs may be partly
// replaced already, so they should not be used.
HRESULT QORAnnDrivingDimServices::GetElementsForDrivingCst(const QORIDimCst_var& constraint, QORBaseUnknown_var& first,
                                                           QORBaseUnknown_var& second, QORBaseUnknown_var& third) {
  const QORISpecObject_var feature = constraint;
  const QORICst_var attributes = constraint;
  const QORIContainer_var container = feature ? feature->GetFeatContainer() : QORIContainer_var();
  if (AnnMissing(container) || AnnMissing(attributes)) return E_UNEXPECTED;
  constraint->GetElements(container, &first, &second, &third);
  if (constraint->GetCstType() != CstDistance) return S_OK;
  HRESULT result = S_OK;
  for (QORBaseUnknown_var* element : {&first, &second}) {
    HRESULT replaced = S_OK;
    // Only points made for a dimension give way to the end of their curve; other points on a curve
    // are kept.
    if (const QORI2DPointOnCurve_var point = *element; point && IsMadeForDimension(*element))
      replaced = PutEndInPlace(*element, point);
    else if (QORI2DDirection_var(*element) && IsAlongAxis(attributes))
      replaced = PutOriginInPlace(*element);
    if (FAILED(replaced)) return replaced;
    if (replaced == S_FALSE) result = S_FALSE;
  }
  return result;
}

// The leading :: reaches the free function; without it the member would call itself.
void QORAnnDrivingDimServices::ForgetElements(const QORIDrwDimDimension_var& dimension) { ::ForgetElements(dimension); }

HRESULT QORAnnDrivingDimServices::ChangeElements(const QORIDrwDimDimension_var& dimension,
                                                 const std::function<HRESULT()>& change) {
  const QORICst_var constraint = dimension;
  if (AnnMissing(constraint)) return E_UNEXPECTED;
  const bool isDriving = constraint->GetMode() == QORCstVal_Mode_Constrained;
  // The formulas are taken before the mode or the elements change, so that they can be led to
  // whatever constraint the dimension has afterwards.
  const QORFormulasOf formulas(dimension->GetDimCst());
  if (isDriving) constraint->SetMode(QORCstVal_Mode_Measured);
  // The elements and the up-to-date state must be captured before ForgetElements, as the way back
  // after a failed change depends on both.
  const KnownElements known(dimension);
  const QORISpecObject_var feature = dimension;
  const bool wasUpToDate = feature->IsUpToDate(nullptr);
  ForgetElements(dimension);
  const HRESULT result = change();
  // If the new elements cannot be driven, the constraint stays measured. One that was not driving
  // before is never made to drive here.
  if (isDriving && CanDrive(dimension)) constraint->SetMode(QORCstVal_Mode_Constrained);
  formulas.LeadTo(dimension, dimension->GetDimCst());
  if (FAILED(result)) {
    known.PutBack();
    // Marked out of date first so that the update has work to do; it runs only if the dimension
    // was up to date before, otherwise it is left waiting for its next update.
    feature->SetUpToDate(0);
    if (wasUpToDate) feature->Update(nullptr);
    return result;
  }
  // The view is brought up to date only after a successful change. Any success code from the
  // callback, S_FALSE included, comes back as S_OK.
  const QORIView_var view = dimension->GetView();
  if (const QORISketchExternalReferences_var references = view) references->Update();
  if (const QORISketchEditor_var editor = view) editor->Update();
  return S_OK;
}
