/*
 * Turns a dimension request on one to three elements into a laid out and measured dimension. The
 * request's type selects a subclass from a table; the new expert then takes over the remaining
 * settings and runs a fixed chain of steps, from checking the elements through finding their
 * shapes in the view to laying the line and computing its value. The steps hand their results on
 * through shared members, chiefly the elements, the placing and the description, so their order
 * matters: settings come before the run, and results are read after it. The first step that fails
 * ends the run and leaves its name and reason in the refusal. The helpers at the end place the
 * dimension line and fit it to its feet.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"

#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/generated.h"
#include "host/runtime/error.h"
#include "library/LightConnector.m/PublicInterfaces/QORDimTrace.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpAngle.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpChamfer.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpCurvilinear.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpDimSide.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpDistMinMax.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpDistance.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/QORAnnExpRadius.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

}  // namespace

// Elements are numbered from 1 here, and 0 means that no single element is to blame. With element
// 2 and the reason "has none" the text reads "element 2 has none"; with element 0 it is the bare
// reason.
std::string QORAnnRefusal::GetText() const {
  return (element ? "element " + std::to_string(element) + ' ' : std::string()) + reason;
}

// The enumerator itself is returned as the count, so callers depend on its numeric value. Anything
// that isn't a line keeps AnnLineBounded.
int QORAnnMeasured::CountEndsAtInfinity() const {
  QORAnnLineCharacteristics count = AnnLineBounded;
  if (const QORAnnLine2D* const line = GetLine()) line->GetCharacteristics(count);
  return count;
}

// Stays stUndef for an empty slot, so callers needn't test the annotable first.
QORAnnSurfType QORAnnMeasured::GetSurfType() const {
  QORAnnSurfType type = stUndef;
  if (annotable) annotable->GetSurfType(type);
  return type;
}

// Holds for a picked sphere that shows as something other than a full circle. CheckRules uses it
// to turn down kinds that need real ends, since the ends of such an arc come from the view and not
// from the sphere.
bool QORAnnMeasured::IsArcOfSphere() const {
  const auto selection = dynamic_cast<const QORAnnSelection*>(annotable.get());
  QORIDrawItem_var item;
  if (GetSurfType() != stSphere || !selection || FAILED(selection->GetDrawItem(item))) return false;
  QORISpecObject_var cut;
  selection->GetCuttingProfile(cut);
  if (cut) return false;  // a section shows where the sphere ends
  const QORAnn2DGeometry drawn(item, selection->GetAnnConfig());
  return drawn.GetGeometryType() != d2Circle || !drawn.IsClosed();
}

// ----------------------------------------------------------------------------------------------------------- Creation

QORAnnExpert* QORAnnExpert::Create(const QORAnnRequest& request) {
  // Bit n of counts stands for n elements. DrwDimLength has one | three, which is 2 | 8 = 10: one
  // element tests 10 & 2 and passes, two test 10 & 4 and are refused.
  struct Kind {
    QORDrwDimType type;
    int counts;  // of elements that it takes, one bit each
    QORAnnExpert* (*make)(const QORAnnRequest& request);
  };
  constexpr int one = 1 << 1, two = 1 << 2, three = 1 << 3, any = one | two | three;
  // The types must be distinct, as the first row that matches decides and later ones aren't tried.
  static constexpr Kind kinds[] = {
      {DrwDimDistance, two, Make<QORAnnExpDistance>},
      {DrwDimDistanceOffset, any, Make<QORAnnExpDistanceOffset>},
      {DrwDimLength, one | three, Make<QORAnnExpDistance>},
      {DrwDimLengthCurvilinear, any, Make<QORAnnExpCurvilinear>},
      {DrwDimAngle, any, Make<QORAnnExpAngle>},
      {DrwDimRadius, any, Make<QORAnnExpRadius>},
      {DrwDimRadiusTangent, any, Make<QORAnnExpDimTangent>},
      {DrwDimRadiusCylinder, any, Make<QORAnnExpDimCylinder>},
      {DrwDimRadiusEdge, any, Make<QORAnnExpDimEdge>},
      {DrwDimDiameter, any, Make<QORAnnExpDiameter>},
      {DrwDimDiameterTangent, any, Make<QORAnnExpDimTangent>},
      {DrwDimDiameterCylinder, any, Make<QORAnnExpDimCylinder>},
      {DrwDimDiameterEdge, any, Make<QORAnnExpDimEdge>},
      {DrwDimChamfer, any, Make<QORAnnExpChamfer>},
      {DrwDimLengthCircular, any, Make<QORAnnExpCurvilinear>},
      {DrwDimFillet, any, Make<QORAnnExpFillet>},
      {DrwDimRadiusTorus, any, Make<QORAnnExpDimTorus>},
      {DrwDimDiameterTorus, any, Make<QORAnnExpDimTorus>},
      {DrwDimDistanceMin, any, Make<QORAnnExpDistMinMax>},
  };
  for (const Kind& kind : kinds) {
    if (kind.type != request.type) continue;
    const std::size_t count = request.elements.size();
    // The range is tested before the shift, so a long list can't shift beyond the width of an int.
    // It also upholds what the constructor relies on, which has just three slots to fill.
    if (count < 1 || count > 3 || !(kind.counts & 1 << count)) return nullptr;
    try {
      // The result is a raw pointer that the caller owns; Compute wraps it at once. A host error
      // thrown during construction ends here and becomes a null result.
      return kind.make(request);
    } catch (const QORError::ThrowSmartPtr&) {
      return nullptr;
    }
  }
  return nullptr;
}

namespace {

// Without an array the list still gets count null entries, so that Create judges the number that
// was asked for.
std::vector<QORAnnAnnotable*> ListElements(int count, QORAnnAnnotable** elements) {
  if (count < 1) return {};
  return elements ? std::vector(elements, elements + count) : std::vector<QORAnnAnnotable*>(count);
}

}  // namespace

// Places by value and domain: with no point given, Place works out the point from them. The expert
// comes back neither configured nor run, so the caller still has to use the setters and Run.
QORAnnExpert* QORAnnExpert::Create(QORDrwDimType type, const QORMathPlane& viewPlane, int count,
                                   QORAnnAnnotable** elements, const double& positioningValue,
                                   QORDimPositioningDomain domain, QORDimPositioningMode mode,
                                   const QORAnnConfiguration& configuration) {
  return Create({type, viewPlane, ListElements(count, elements), {{}, positioningValue, domain, mode}, configuration});
}

// Places by point: Place then derives the value and domain, and those in placing start out at
// their defaults.
QORAnnExpert* QORAnnExpert::Create(QORDrwDimType type, const QORMathPlane& viewPlane, int count,
                                   QORAnnAnnotable** elements, const QORMathPoint2D& positioningPoint,
                                   QORDimPositioningMode mode, const QORAnnConfiguration& configuration) {
  QORAnnPlacing placing;
  placing.point = positioningPoint;
  placing.mode = mode;
  return Create({type, viewPlane, ListElements(count, elements), placing, configuration});
}

// Hands out an expert only after its whole run succeeded. Follow has to precede Run, because it
// settles the measuring mode and plane that the steps read. The refusal is written on failure
// alone, so a caller's old one survives a success.
std::unique_ptr<QORAnnExpert> QORAnnExpert::Compute(const QORAnnRequest& request, QORAnnRefusal* refusal) {
  std::unique_ptr<QORAnnExpert> expert(Create(request));
  if (expert && SUCCEEDED(expert->Follow(request)) && expert->Run()) return expert;
  const QORAnnRefusal reason =
      expert ? expert->GetRefusal() : QORAnnRefusal{"Create", "it is measured on another number of elements"};
  QORDimTrace& trace = QORDimTrace::OfDimensions();
  if (trace.IsActive()) {
    trace.Dump("Kind ", request.type);
    trace.DumpLN((std::string(" ended in ") + reason.step + ": " + reason.GetText()).c_str());
  }
  if (refusal) *refusal = reason;
  return nullptr;
}

// Takes over what the elements don't tell.
HRESULT QORAnnExpert::Follow(const QORAnnRequest& request) {
  SetAngle(request.slantDegrees);
  SetHalfDimMode(request.isHalf);
  SetOriginBuild(request.origin);
  if (request.isQuick) SetPerfoMode();
  // Without a mode in the request isDriving_ keeps its default, and likewise the limits below.
  if (request.constraintMode) SetCstMode(*request.constraintMode);
  if (request.limits) limits_ = request.limits;
  description_.arcPlace = request.arcPlace;
  SetAngleCreationMode(request.sector);
  SetChamferRepType(request.chamferRepType);
  // Copies are needed because SetLineDirection takes pointers to non-const data. A null pointer
  // tells it that the request left the direction or plane out.
  QORMathVector2D direction = request.direction.value_or(QORMathVector2D());
  QORMathPlane plane = request.trueSizePlane.value_or(QORMathPlane());
  const HRESULT result =
      SetLineDirection(request.measuring, request.representation, request.direction ? &direction.x : nullptr,
                       request.trueSizePlane ? &plane : nullptr);
  // Called for its side effect of recording the refusal, which Compute reads when this method
  // fails.
  EndsIn("SetLineDirection", result,
         request.measuring == DrwDimTrueDimMeasure ? "its elements have no true size, as they lie in no common plane"
                                                   : "it can't be measured that way");
  return result;
}

// Makes three slots whatever the count, so that the second and third can be addressed even if they
// are unused. The elements are copied, so later steps change the expert's own annotables and not
// those of the request.
QORAnnExpert::QORAnnExpert(const QORAnnRequest& request)
    : count_(static_cast<int>(request.elements.size())),
      elements_(3),
      placing_(request.placing),
      plane_(request.viewPlane),
      viewPlane_(request.viewPlane),
      configuration_(request.configuration),
      description_(request.type, request.configuration) {
  for (int i = 0; i < count_; ++i) {
    // The slots from here on keep a null annotable, which CheckRules refuses later; a constructor
    // has no result to report it with.
    if (AnnMissing(request.elements[i])) return;
    QORAnnMeasured& element = elements_[i];
    element.annotable.reset(request.elements[i]->Copy());
    element.annotable->GetAssociativity(element.record);
    // The cell index goes in after GetAssociativity has filled the record, which would otherwise
    // overwrite it. The pick stays unset for measured parents, and that is how later steps tell
    // the two apart.
    if (const auto selection = dynamic_cast<const QORAnnSelection*>(element.annotable.get())) {
      element.pick = selection->GetPoint().AsPoint();
      element.record.CellIndex = selection->GetCellIndex();
    } else if (AnnFails(dynamic_cast<const QORAnnParent*>(element.annotable.get()), "neither picked nor measured")) {
      element.annotable.reset();
    }
  }
}

// ----------------------------------------------------------------------------------------------------- Before the run

HRESULT QORAnnExpert::SetLineDirection(QORDrwDimMeasuringMode measuringMode,
                                       QORDrwDimRepresentationMode representationMode, double* direction,
                                       QORMathPlane* plane) {
  // Curved lengths have no horizontal or vertical variant, so those two modes fall back to the
  // projected one before the modes are compared.
  const bool isCurved = IsCurvedLength(description_.GetMode());
  if (isCurved && (measuringMode == DrwDimXMeasure || measuringMode == DrwDimYMeasure))
    measuringMode = DrwDimProjectedMeasure;
  // Resets to plain projection first and stores the new modes last, so a call that fails leaves
  // the expert measuring by projection and not by a former setting.
  measuringMode_ = DrwDimProjectedMeasure;
  representationMode_ = DrwDimProjectedRep;
  plane_ = viewPlane_;
  // Straight kinds must be drawn the way they are measured. The test compares the numbers of two
  // different enumerations, so their corresponding enumerators have to keep equal values.
  const bool agree = isCurved ? measuringMode == DrwDimProjectedMeasure || measuringMode == DrwDimTrueDimMeasure
                              : static_cast<int>(measuringMode) == representationMode;
  if (AnnFails(agree, "measured otherwise than drawn")) return E_UNEXPECTED;

  switch (measuringMode) {
    case DrwDimXMeasure:
    case DrwDimYMeasure:
    case DrwDimProjectedMeasure:
      break;
    case DrwDimDirectionMeasure:
      if (!direction) return E_FAIL;
      // Kept twice: GetPrescribedDirection reads the member, and the description carries its copy
      // out to the caller.
      measuringDirection_ = description_.measuringDirection = QORMathVector2D(direction);
      break;
    case DrwDimTrueDimMeasure:
      // Curved lengths may be measured in true size and drawn as the view shows them.
      if (!plane && representationMode != DrwDimTrueDimRep) plane = &viewPlane_;
      if (const HRESULT result = SetTrueSizePlane(plane); FAILED(result)) return result;
      break;
    default:
      return E_FAIL;
  }
  measuringMode_ = measuringMode;
  representationMode_ = representationMode;
  return S_OK;
}

// Null leaves the limits as they are and still counts as success.
HRESULT QORAnnExpert::SetLimitingPoints(QORAnnLimitingPoints* points) {
  if (points) limits_ = *points;
  return S_OK;
}
// In degrees; ComputeSlantedPoints converts them and treats exactly 0 as no slant.
HRESULT QORAnnExpert::SetAngle(double degrees) {
  slantDegrees_ = degrees;
  return S_OK;
}
HRESULT QORAnnExpert::SetHalfDimMode(unsigned char half) {
  isHalf_ = half;
  return S_OK;
}
HRESULT QORAnnExpert::SetOriginBuild(QORDrwDimBuildOrigin origin) {
  origin_ = origin;
  return S_OK;
}
// A driving distance or angle may measure nothing, which CheckDimension turns down for others
// unless their kind or the configuration allows it.
HRESULT QORAnnExpert::SetCstMode(QORUnicodeString mode) {
  isDriving_ = mode == QORCstVal_Mode_Constrained;
  return S_OK;
}
HRESULT QORAnnExpert::SetExtLineDirection(double* vector) {
  if (!vector) return E_FAIL;
  extensionDirection_ = QORMathVector2D(vector);
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------------- The run

int QORAnnExpert::Run() {
  // The general reason for a kind, used when a step fails without giving one of its own.
  const char* const needs = GetAnnDimKind(description_.GetMode()).needs;
  const char* const unseen = "its elements don't show as anything that can be measured in this view";
  if (EndsIn("CheckRules", CheckRules(), needs)) return 0;
  // The quick way is tried outside EndsIn, since its failure is no refusal but just leads to the
  // long way. There the order is fixed: the first step creates the analyses, which the second uses
  // for the shapes in space and the third for those in the view.
  if (FAILED(Generate3D2DPerfoMode()) &&
      (EndsIn("DispatchOperator3D2D", DispatchOperator3D2D(), unseen) || EndsIn("Generate3D", Generate3D(), unseen) ||
       EndsIn("Generate2D", Generate2D(), unseen)))
    return 0;
  // The chain stops at the first failure. CheckDimension and ComputeValue read the line ends in
  // the description, so the case must have been dispatched and the graphics applied before them.
  return !EndsIn("CheckLocal2DRules", CheckLocal2DRules(), needs) &&
         !EndsIn("DispatchDimCase", DispatchDimCase(), needs) &&
         !EndsIn("ApplyGraphics", ApplyGraphics(), "it has no halves") &&
         !EndsIn("CheckDimension", CheckDimension(), needs) && !EndsIn("ComputeValue", ComputeValue(), needs) &&
         !EndsIn("Project", Project(), "this view shows the plane of its true size edge-on");
}

// The step may have told a better reason.
bool QORAnnExpert::EndsIn(const char* step, HRESULT result, const char* reason) {
  // Success wipes a reason left by an earlier attempt, so that it can't be mistaken for that of a
  // later failure.
  if (SUCCEEDED(result)) {
    refusal_ = {};  // what it tried first didn't matter
    return false;
  }
  refusal_.step = step;
  // The reason is dereferenced, so it must point to a string at all times; an empty one means that
  // the step gave none.
  if (!*refusal_.reason) refusal_.reason = reason;
  return true;
}

// Returns E_FAIL so that a step can refuse and leave in one statement; EndsIn adds the step's name
// afterwards.
HRESULT QORAnnExpert::Refuse(const char* reason) {
  refusal_.reason = reason;
  return E_FAIL;
}

// Takes an index from 0 and stores a number from 1, as 0 stands for no element: index 1 is
// reported as "element 2".
HRESULT QORAnnExpert::RefuseElement(int element, const char* reason) {
  refusal_.element = element + 1;
  return Refuse(reason);
}

HRESULT QORAnnExpert::CheckRules() {
  // Serves for origins and directions alike, so the length tolerance also bounds how far two unit
  // vectors may differ.
  const auto isNear = [](const QORMathVector& a, const QORMathVector& b) { return (a - b).Norm() < tolerance; };
  QORMathPlane first;
  QORMathDirection firstU, firstV;
  const QORDrwDimType type = description_.GetMode();
  // A curved length with given limits is exempt, because the limits supply the ends that a
  // sphere's outline lacks.
  const bool needsTrueEnds = type == DrwDimDistanceMin || type == DrwDimLength || (IsCurvedLength(type) && !limits_);
  for (int i = 0; i < count_; ++i) {
    const QORAnnAnnotable* annotable = elements_[i].annotable.get();
    if (!annotable || !annotable->IsDimTypeAvailable(type)) return RefuseElement(i, "has none");
    if (needsTrueEnds && elements_[i].IsArcOfSphere())
      return RefuseElement(i, "is the outline of a sphere, which ends nowhere");
    QORMathPlane plane;
    QORMathDirection u, v;
    annotable->GetViewPlane(plane);
    plane.GetDirections(u, v);
    if (i == 0) {
      first = plane;
      firstU = u;
      firstV = v;
    } else if (!isNear(plane.GetOrigin() - first.GetOrigin(), {}) || !isNear(u, firstU) || !isNear(v, firstV)) {
      return Refuse("its elements are seen in different views");
    }
  }
  // From here on the view plane is the one that the elements agree on, in place of the one in the
  // request.
  viewPlane_ = first;
  return CheckLocalRules();
}

// The short way for elements that are measured parents in the very plane of the dimension, whose
// shapes can be read off directly. GetLimits returns a value for three elements unless the kind is
// a chamfer, even when it limits nothing, so those requests take the long way too.
HRESULT QORAnnExpert::Generate3D2DPerfoMode() {
  const QORDrwDimType type = description_.GetMode();
  const bool needsSilhouettes = type == DrwDimAngle || type == DrwDimRadiusCylinder || type == DrwDimRadiusEdge ||
                                type == DrwDimDiameterCylinder || type == DrwDimDiameterEdge;
  if (IsTrueSize() || GetLimits() || (count_ == 1 && needsSilhouettes)) return E_FAIL;
  for (int i = 0; i < count_; ++i) {
    QORAnnMeasured& element = elements_[i];
    const auto parent = dynamic_cast<QORAnnParent*>(element.annotable.get());
    QORMathPlane plane;
    if (!parent || FAILED(parent->GetViewPlane(plane)) || !QORAnnMathServices::AreIdentical(plane, plane_))
      return E_FAIL;
    parent->FormatData();
    parent->Get3DWFGeometry(element.geometry3D);
    parent->Get2DGeometry(element.geometry, 0);
    parent->GetAssociativity(element.record);
    if (!element.geometry.GetObject()) return E_FAIL;
  }
  return S_OK;
}

HRESULT QORAnnExpert::DispatchOperator3D2D() {
  for (int i = 0; i < count_; ++i) {
    QORAnnMeasured& element = elements_[i];
    QORAnnType type;
    element.annotable->GetType(type, 1);
    // Elements without an analysis get their shape from the annotable in Generate2D. One that
    // exists already is kept.
    if (type != Type3D || element.analysis) continue;
    const auto selection = dynamic_cast<QORAnnSelection*>(element.annotable.get());
    int compute3DType = 0;
    element.annotable->GetCompute3DType(compute3DType);
    const QORMathPlane plane = element.annotable->IntoElement(plane_);
    // Prepares the selection and then goes on to build the analysis, which thus starts from a
    // selection that already names the circle.
    if (selection && element.GetSurfType() == stTorus && count_ == 1) {
      SetTorusCircle(*selection, plane);
    } else if (selection && compute3DType == 0 && !IsTrueSize()) {
      // What the pick means was found out when it was made.
      selection->Get3DWFGeometry(element.geometry3D);
      // The selection knows its shape in space, so no analysis is needed. Otherwise control falls
      // through to build one.
      if (element.geometry3D.GetObject()) continue;
    }
    element.analysis = std::make_unique<QORAnnOperator3D2D>(plane, element.annotable.get());
  }
  return S_OK;
}

// Which circles of a torus a dimension of this kind is about, by the way that the plane shows it.
void QORAnnExpert::SetTorusCircle(QORAnnSelection& selection, const QORMathPlane& plane) const {
  // A view that is neither along the axis nor has the axis in its plane leaves the selection as it
  // was.
  const QORDrwDimType type = description_.GetMode();
  const bool isTorusKind = type == DrwDimRadiusTorus || type == DrwDimDiameterTorus;
  QORAnnViewing viewing = vwUnset;
  selection.GetOrientation(plane, viewing);
  if (viewing == vwAlongAxis) selection.SetSecondInfo(QORAnnWTorus::AnyShape);
  if (viewing == vwAxisInPlane)
    selection.SetSecondInfo(isTorusKind            ? QORAnnWTorus::CircleAboutAxis
                            : type == DrwDimLength ? QORAnnWTorus::AxisOrEnd
                                                   : QORAnnWTorus::AnyToMeasure);
}

HRESULT QORAnnExpert::Generate3D() {
  // Reports success regardless; an element that ends up without a shape is refused by Generate2D.
  // Unused slots have no analysis and are passed over.
  for (QORAnnMeasured& element : elements_)
    if (element.analysis) element.analysis->Generate3D(element.geometry3D, element.record);
  return S_OK;
}

HRESULT QORAnnExpert::Generate2D() {
  // The loop goes on after a failure, so if elements 1 and 2 both lack a shape, the refusal names
  // element 2.
  HRESULT result = S_OK;
  for (int i = 0; i < count_; ++i) {
    QORAnnMeasured& element = elements_[i];
    if (element.analysis)
      element.analysis->Generate2D(element.geometry);
    else
      element.annotable->Get2DGeometry(element.geometry, IsTrueSize());
    if (IsTrueSize()) MovePickOntoLine(element);
    if (!element.geometry.GetObject()) result = RefuseElement(i, "doesn't show as a line or curve in this view");
  }
  return result;
}

HRESULT QORAnnExpert::CheckLocal2DRules() {
  for (int i = 0; i < count_; ++i) {
    const QORAnn2DGeometry& geometry = elements_[i].geometry;
    // Catches lines seen end-on, which have no direction to measure along. Other shapes pass
    // whatever their size.
    if (geometry.GetGeometryType() == d2Line && geometry.GetStartPoint().DistanceTo(geometry.GetEndPoint()) < tolerance)
      return RefuseElement(i, "shows as a mere point in this view");
  }
  return S_OK;
}

HRESULT QORAnnExpert::CheckDimension() {
  const QORMathPoint2D &start = description_.Pt1LDC(), &end = description_.Pt2LDC();
  // The comparison is negated on purpose: one with NaN is false, so !(x <= limit) refuses it,
  // whereas x > limit would let it through.
  for (const double coordinate : {start.x, start.y, end.x, end.y})
    if (!(std::abs(coordinate) <= GetAnnTolerance(AnnInfinity)))  // nor is it a number everywhere
      return Refuse("its line would lie too far away");
  if (!QORAnnMathServices::AreIdentical(start, end)) return S_OK;
  const QORDrwDimType type = description_.GetMode();
  // Coinciding ends pass for curved lengths, for distances where the configuration permits zero,
  // and for driving distances and angles.
  const bool mayBeNothing = IsCurvedLength(type) || (type == DrwDimDistance && configuration_.IsNullDimAvailable()) ||
                            ((type == DrwDimDistance || type == DrwDimAngle) && isDriving_);
  return mayBeNothing ? S_OK : Refuse("it would measure nothing, as its ends coincide");
}

HRESULT QORAnnExpert::ComputeValue() {
  // The drawn length is the fallback, and the exact one replaces it only when they differ by no
  // more than rounding. For a circle of radius 10 the exact diameter is 20: a line a rounding
  // error short of 20 yields 20, while a line of 10 keeps 10.
  const double drawn = description_.Pt1LDC().DistanceTo(description_.Pt2LDC());
  double exact = drawn;  // what the line comes to, without its rounding errors
  switch (description_.GetMode()) {
    case DrwDimDistance:
    case DrwDimDistanceOffset:
    case DrwDimLength:
    case DrwDimRadiusTorus:
    case DrwDimDiameterTorus:
    case DrwDimDistanceMin:
      // The feet haven't been through the projection and intersection that produced the line ends,
      // so their distance is free of those errors.
      exact = description_.Pt1LDR().DistanceTo(description_.Pt2LDR());
      break;
    case DrwDimRadius:
    case DrwDimRadiusTangent:
    case DrwDimRadiusCylinder:
    case DrwDimRadiusEdge:
      // Without a circle the exact value remains the drawn one.
      if (const auto circle = elements_[0].GetCircle()) exact = circle->GetRadius();
      break;
    case DrwDimDiameter:
    case DrwDimDiameterTangent:
    case DrwDimDiameterCylinder:
    case DrwDimDiameterEdge:
      if (const auto circle = elements_[0].GetCircle()) exact = 2 * circle->GetRadius();
      break;
    default:
      return E_FAIL;
  }
  description_.SetValue(std::abs(exact - drawn) < GetAnnTolerance(AnnNumeric) ? exact : drawn);
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------- After the run

HRESULT QORAnnExpert::GetDescription(QORAnnDescription& description) const {
  description = description_;
  return S_OK;
}

HRESULT QORAnnExpert::GetAssociativity(int element, QORAnnAssociativity& record) const {
  // Counts from 1, unlike elements_. An unused slot up to 3 is still valid and gives its initial
  // record.
  if (element < 1 || element > 3) return E_INVALIDARG;
  record = elements_[element - 1].record;
  return S_OK;
}

HRESULT QORAnnExpert::GetPositioningPoint(QORMathPoint2D& point) const {
  point = place_;
  return S_OK;
}

// After the run these are the values that Place worked out, which may differ from those in the
// request.
HRESULT QORAnnExpert::GetPositioningData(double& value, QORDimPositioningDomain& domain) const {
  value = placing_.value;
  domain = placing_.domain;
  return S_OK;
}

// ------------------------------------------------------------------------------------------------ What the kinds share

std::optional<QORMathDirection2D> QORAnnExpert::GetPrescribedDirection() const {
  // An empty result, as for projected and true size measuring, means that no direction is imposed.
  if (measuringMode_ == DrwDimXMeasure) return QORMathDirection2D(1, 0);
  if (measuringMode_ == DrwDimYMeasure) return QORMathDirection2D(0, 1);
  if (measuringMode_ == DrwDimDirectionMeasure) return QORMathDirection2D(measuringDirection_);
  return {};
}

QORMathDirection2D QORAnnExpert::Orient(const QORMathVector2D& vector) const {
  return QORAnnMathServices::AnnOrientNormal(vector, configuration_);
}
QORMathDirection2D QORAnnExpert::GetNormal(const QORMathVector2D& vector) const { return Orient(Turned(vector)); }

void QORAnnExpert::GetAnchors(QORAnnMeasured& element, const std::optional<QORMathPoint2D>& pick,
                              const QORMathVector2D* direction, QORMathPoint2D anchors[2]) const {
  // The anchors are both input and output: they travel as x, y, x, y in one array, and what the
  // element doesn't overwrite comes back unchanged. With a pick the element finds them from that
  // point, otherwise from the record.
  const QORDrwDimType type = description_.GetMode();
  const double* const along = direction ? &direction->x : nullptr;
  double found[4] = {anchors[0].x, anchors[0].y, anchors[1].x, anchors[1].y};
  if (pick)
    element.geometry.GetAnchorPoint(type, &pick->x, along, found, element.record);
  else
    element.geometry.GetAnchorPoint(type, element.record, along, found);
  anchors[0] = QORMathPoint2D(found);
  anchors[1] = QORMathPoint2D(found + 2);
}

// Null for the remaining modes, which refer to no single element, so callers have to test it. The
// pointer leads into elements_.
QORAnnMeasured* QORAnnExpert::GetPlacingElement() {
  if (placing_.mode == DimPosNone || placing_.mode == DimPosFirst) return &elements_[0];
  return placing_.mode == DimPosSecond ? &elements_[1] : nullptr;
}

// Works in either direction: from a given point to value and domain, or from these to the point.
// Both branches set place_, which SetLines needs.
void QORAnnExpert::Place(QORDrwDimType type, const QORAnn2DGeometry& geometry, QORAnnAssociativity& record,
                         const QORMathPoint2D& anchor, const QORMathVector2D& normal) {
  if (placing_.point) {
    place_ = *placing_.point;
    geometry.GetPositioningData(type, place_, normal, record, placing_.value, placing_.domain);
    // Some elements count the value from another point than the one that it is added to again.
    QORMathPoint2D found = anchor;
    // Converts the value back to a point and adds the gap along the unit normal. If the place is
    // at (0, 30), the way back gives (0, 25) and the normal is (0, 1), the value grows by 5.
    if (SUCCEEDED(geometry.GetRefPoint(type, anchor, normal, placing_.value, placing_.domain, record, found)))
      placing_.value += (place_ - found) * QORMathDirection2D(normal);
  } else {
    // The anchor stands in as the place should GetRefPoint write none.
    place_ = anchor;
    geometry.GetRefPoint(type, anchor, normal, placing_.value, placing_.domain, record, place_);
  }
}

void QORAnnExpert::SetLines(const QORMathPoint2D& firstFoot, const QORMathPoint2D& secondFoot,
                            const QORMathVector2D& normal) {
  // Drops the place perpendicularly onto the extension line through a foot. With feet (0, 0) and
  // (40, 5), normal (0, 1) and place (15, 10) the ends become (0, 10) and (40, 10), so the line is
  // square to the normal even where the feet aren't level.
  const auto meet = [&](const QORMathPoint2D& foot) {
    const QORMathLine2D extension(foot, normal);
    return extension.EvalPoint(extension.Project(place_));
  };
  description_.Pt1LDR() = firstFoot;
  description_.Pt2LDR() = secondFoot;
  description_.Pt1LDC() = meet(firstFoot);
  description_.Pt2LDC() = meet(secondFoot);
}

HRESULT QORAnnExpert::LayLine(QORAnnMeasured& element, const QORMathPoint2D anchors[2],
                              const QORMathDirection2D& normal) {
  // Must come before SetLines, which reads place_.
  Place(description_.GetMode(), element.geometry, element.record, anchors[0], normal);
  SetLines(anchors[0], anchors[1], normal);
  // Compared with S_OK rather than by SUCCEEDED, because S_FALSE, for a line that can't be
  // slanted, has to count as a failure here.
  return ComputeSlantedPoints(normal) == S_OK ? S_OK : E_FAIL;
}

HRESULT QORAnnExpert::HalveLines() {
  if (!AnnDimKindHas(description_.GetMode(), AnnKindHasHalf)) return E_FAIL;
  // Keeps the half next to the first point and reverses it: ends at 0 and 40 become 20 and 0. The
  // second must be overwritten before the first, whose old value it takes.
  const auto halve = [](QORMathPoint2D& first, QORMathPoint2D& second) {
    const QORMathPoint2D middle = first + (second - first) / 2;
    second = first;
    first = middle;
  };
  halve(description_.Pt1LDR(), description_.Pt2LDR());
  halve(description_.Pt1LDC(), description_.Pt2LDC());
  return S_OK;
}

HRESULT QORAnnExpert::IsSlantable(unsigned char* slantable) const {
  if (!slantable) return E_FAIL;
  // Slanting needs the line to run parallel to its feet, as both ends then shift equally. Feet (0,
  // 0) and (40, 5) under a level line are about 7 degrees off, so that line isn't slantable.
  const QORMathVector2D line = description_.Pt2LDC() - description_.Pt1LDC(),
                        feet = description_.Pt2LDR() - description_.Pt1LDR();
  *slantable = std::abs(line.GetAngleTo(feet)) < GetAnnTolerance(AnnAngular);
  return S_OK;
}

HRESULT QORAnnExpert::ComputeSlantedPoints(const QORMathDirection2D& extensionDirection) {
  const bool isNothing = QORAnnMathServices::AreIdentical(description_.Pt1LDC(), description_.Pt2LDC());
  // Coinciding ends define no line to intersect with, so they are left alone.
  if (slantDegrees_ == 0 || isNothing) return S_OK;
  unsigned char isSlantable = 0;
  IsSlantable(&isSlantable);
  if (!isSlantable) return S_FALSE;
  const QORMathVector2D slanted = QORMath2x2Matrix::Rotation(slantDegrees_ * QORDegreeToRadian) * extensionDirection;
  return SetLineEnds(QORMathLine2D(description_.Pt1LDC(), description_.Pt2LDC()), slanted) ? S_OK : E_FAIL;
}

bool QORAnnExpert::SetLineEnds(const QORMathLine2D& line, const QORMathVector2D& extensionDirection) {
  double first, second, unused;
  // Both intersections are found before either end is written, so a failure, as with parallel
  // lines, leaves the line untouched. The feet themselves don't move.
  if (line.Intersect({description_.Pt1LDR(), extensionDirection}, first, unused) != 1 ||
      line.Intersect({description_.Pt2LDR(), extensionDirection}, second, unused) != 1)
    return false;
  description_.Pt1LDC() = line.EvalPoint(first);
  description_.Pt2LDC() = line.EvalPoint(second);
  return true;
}
