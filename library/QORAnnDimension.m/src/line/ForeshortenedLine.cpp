/*
 * Keeps the settings of a foreshortened dimension line and works out where that line begins. Most
 * settings sit in the slots of ForshortenedLineBlock, but the begin point is a pair of properties
 * on the object, and the element it follows is held through QORDrwForshortenServices. The move
 * behaviour decides which of these counts, and a change of it drops the reference.
 * SetForeshortened declares the facet and its defaults on first use, and the mode readers fail
 * without a facet. OlderForeshortenedLine stores nothing itself: it passes each call on to the
 * present interface of the same object.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/ForeshortenedLine.h"

#include <cmath>
#include <memory>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/view.h"
#include "host/features/path_object.h"
#include "host/math/finite.h"
#include "host/modeler/topology.h"
#include "host/part/brep_access.h"
#include "host/part/product.h"
#include "interfaces/connector.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/SuspendedSubscription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

namespace {

// These names are the keys of the stored begin point. Reading, writing and removing must use the
// same two strings, and their spelling differs from that of the methods, so a tidied name would no
// longer find points already stored.
constexpr const char* BeginPointX = "FSBeginingPointX";
constexpr const char* BeginPointY = "FSBeginingPointY";

bool IsMode(int mode) { return mode == 0 || mode == 1; }
bool IsMoveBehavior(int behavior) { return behavior == BeginPointIsComputed || behavior == BeginPointStays; }

// The dimension follows the reference by its own connections, which are made anew with it.
HRESULT ReplaceReference(const QORIDrwDimDimension_var& dimension, QORBaseUnknown* reference) {
  // This has to be a named object: a temporary would end with its own statement, before the
  // reference is set. It lasts until the function returns, so the whole replacement falls within
  // it.
  const SuspendedSubscription renewed(dimension);
  return QORDrwForshortenServices::SetBeginingPointReference(dimension, reference);
}

// The instance through which the view shows the element of a part; null for other elements.
QORIProduct_var FindProduct(const QORIView_var& view, const QORIBRepAccess_var& element) {
  const QORIDrwResult_var result = view;
  const QORIHlrView_var shown = result ? result->GetHlrView() : QORIHlrView_var();
  const QORCell_var cell = element ? element->GetCell() : QORCell_var();
  if (!shown || !cell) return nullptr;
  QORListValQORIDrawItem_var items;
  shown->GetItemsOfCell(cell, nullptr, items);
  // The list counts from 1. If the view shows several items for the cell, the product of the first
  // one is taken.
  return items.Size() ? items[1]->GetProduct() : QORIProduct_var();
}

// A line of the drawing is followed itself, elements of a part and those that are reached by a path through a new
// connector. Null: the view shows nothing of it that could be followed.
QORBaseUnknown_var MakeReference(const QORBaseUnknown_var& element, const QORIView_var& view,
                                 const QORIContainer_var& container, const QORMathPoint2D& beginPoint) {
  // The begin point goes in as the picked place, which is why the caller must be able to compute
  // it before a reference can be made.
  QORAnnSelection selection(view, element, FindProduct(view, element), &beginPoint, AnnPickElement,
                            QORAnnConfiguration::AnnGvqConfig);
  if (FAILED(selection.FormatData())) return nullptr;
  constexpr unsigned char Flat = 1;
  QORAnnType type = TypeUndef;
  selection.GetType(type, Flat);
  if (type == Type3D) {
    QORAnnAssociativity record;
    selection.GetAssociativity(record);
    return QORDrwDimServices::CreateConnectorFromSelection(container, selection, record, view);
  }
  // Anything neither in space nor in the drawing plane gives null, which SetBeginingPointReference
  // turns into E_UNEXPECTED.
  if (type != Type2D) return nullptr;
  const QORIPathObject_var path = element;
  // An element that is no path object is its own reference; a path gets a connector in its place.
  if (!path) return element;
  const QORIDrwSubscriber_var connector = QORDrwConnectorFactory::CreateDrwConnector(container, path, nullptr, nullptr);
  if (connector) AnnFails(SUCCEEDED(connector->DoConnection()), "Failed DoConnection of the connector");
  return connector;
}

}  // namespace

// --------------------------------------------------------------------------------------------------------- Settings

HRESULT ForeshortenedLine::ReadMode(const DimInteger& parameter, int& mode, const char* complaint) const {
  // On every failure the caller finds 0 here, which is also a valid mode, so only the result tells
  // a real 0 from a missing one.
  mode = 0;
  const int stored = Slots().Get(parameter);
  // A line without the facet is told apart from a bad stored value: the first gives E_UNEXPECTED
  // without a complaint, the second E_FAIL with one.
  if (!Slots().HasFacet(ForshortenedLineBlock.group.facet)) return E_UNEXPECTED;
  if (AnnFails(IsMode(stored), complaint)) return E_FAIL;
  mode = stored;
  return S_OK;
}
HRESULT ForeshortenedLine::WriteMode(const DimInteger& parameter, int mode, const char* complaint) const {
  if (AnnFails(IsMode(mode), complaint)) return E_INVALIDARG;
  return Slots().Set(parameter, mode);
}

HRESULT ForeshortenedLine::GetValueLocationMode(int& mode) {
  return ReadMode(ForshortenedLineBlock.ValueLocationMode, mode, "ValueLocationMode is not set or contain a bad value");
}
HRESULT ForeshortenedLine::SetValueLocationMode(int mode) {
  const DimInteger& parameter = ForshortenedLineBlock.ValueLocationMode;
  const DimSlots slots = Slots();
  // Compared before the write, since afterwards the stored mode would equal the new one. With 0
  // stored, setting 1 on a foreshortened line moves the value to the middle; setting 0 again moves
  // nothing, and neither does a change while the line is not foreshortened.
  const bool changesPart = slots.Get(DimensionLineBlock.IsForshorten) && slots.Get(parameter) != mode;
  const HRESULT result = WriteMode(parameter, mode, "Bad input for SetValueLocationMode");
  if (SUCCEEDED(result) && changesPart) PutValueInMiddle(GetDimensionOf(this));
  return result;
}
HRESULT ForeshortenedLine::GetSegmentOrientationMode(int& mode) {
  return ReadMode(ForshortenedLineBlock.OrientationMode, mode, "");
}
HRESULT ForeshortenedLine::SetSegmentOrientationMode(int mode) {
  return WriteMode(ForshortenedLineBlock.OrientationMode, mode, "Bad input for SetSegmentOrientationMode");
}

HRESULT ForeshortenedLine::GetForeShortenAngle(double& degrees) {
  degrees = 0.0;
  return Slots().Read(ForshortenedLineBlock.Angle, degrees) ? S_OK : E_UNEXPECTED;
}
HRESULT ForeshortenedLine::SetForeShortenAngle(double degrees) {
  // Only an angle of practically zero is refused. The sign is free, so -60 passes as well as 60.
  if (AnnFails(std::abs(degrees) > GetDrwTolerance(DrwAngular))) return E_INVALIDARG;
  return Slots().Set(ForshortenedLineBlock.Angle, degrees);
}
HRESULT ForeshortenedLine::GetForeShortenSymbolScale(double& scale) {
  scale = 0.0;
  return Slots().Read(ForshortenedLineBlock.SymbolScale, scale) ? S_OK : E_UNEXPECTED;
}
HRESULT ForeshortenedLine::SetForeShortenSymbolScale(double scale) {
  return Slots().Set(ForshortenedLineBlock.SymbolScale, scale);
}
HRESULT ForeshortenedLine::GetForeShortenSymbolRatio(double& ratio) {
  ratio = 0.0;
  return Slots().Read(ForshortenedLineBlock.SymbolRatio, ratio) ? S_OK : E_UNEXPECTED;
}
HRESULT ForeshortenedLine::SetForeShortenSymbolRatio(double ratio) {
  // The bound is the square of the length tolerance, so far smaller ratios pass than the tolerance
  // itself would allow: with a tolerance of 0.01 it would be 0.0001. Zero and negative ratios are
  // refused.
  if (AnnFails(ratio > GetDrwTolerance(DrwLength) * GetDrwTolerance(DrwLength))) return E_INVALIDARG;
  return Slots().Set(ForshortenedLineBlock.SymbolRatio, ratio);
}

// Needs both coordinates; with only one stored it fails and leaves the caller's point as it was.
// GetBeginingPoint relies on that failure to go on to the computed point.
HRESULT ForeshortenedLine::GetCenterPoint(QORMathPoint2D& centre) {
  const DimSlots slots = Slots();
  if (!slots.Has(ForshortenedLineBlock.CenterPointX) || !slots.Has(ForshortenedLineBlock.CenterPointY)) return E_FAIL;
  centre = {slots.Get(ForshortenedLineBlock.CenterPointX), slots.Get(ForshortenedLineBlock.CenterPointY)};
  return S_OK;
}
HRESULT ForeshortenedLine::SetCenterPoint(const double centre[2]) {
  const HRESULT result = Slots().Set(ForshortenedLineBlock.CenterPointX, centre[0]);
  // Y is written only once X has been, so a failure in between leaves the new X beside the former
  // Y.
  return FAILED(result) ? result : Slots().Set(ForshortenedLineBlock.CenterPointY, centre[1]);
}

// ------------------------------------------------------------------------------------------------------- Begin point

HRESULT ForeshortenedLine::GetMoveBehavior(int& behavior) {
  unsigned char stored;
  if (!Slots().Read(ForshortenedLineBlock.MoveBehavior, stored)) return E_UNEXPECTED;
  if (AnnFails(IsMoveBehavior(stored), "MoveBehavior is not set or contain a bad value")) return E_FAIL;
  behavior = stored;
  return S_OK;
}
// Switches between a computed begin point and one that stays. The behaviour must already be
// readable, so this fails on a line that has none stored. The new behaviour is written last, after
// the data of the former one has been removed without failure.
HRESULT ForeshortenedLine::SetMoveBehavior(int behavior) {
  if (AnnFails(IsMoveBehavior(behavior), "Bad input for SetMoveBehavior")) return E_INVALIDARG;
  int current;
  HRESULT result = GetMoveBehavior(current);
  if (FAILED(result)) return result;
  // Setting the same behaviour again must not go on, since the steps below would drop the
  // reference.
  if (current == behavior) return S_OK;
  result = RemoveBeginingPointReference();
  // Comes after the reference has gone, because removing a reference first calls
  // HoldBeginingPoint. A point kept from before has no use once the begin point is computed.
  if (SUCCEEDED(result) && behavior == BeginPointIsComputed) result = RemoveBeginingPoint();
  if (FAILED(result)) return result;
  return Slots().Set(ForshortenedLineBlock.MoveBehavior, static_cast<unsigned char>(behavior));
}

// For a begin point that stays, the stored properties come first, then the centre, and only then
// the computed point. With BeginPointIsComputed both stored sources are passed over, even when
// they hold values.
HRESULT ForeshortenedLine::GetBeginingPoint(QORMathPoint2D& point) {
  point = QORMathPoint2D();
  int behavior;
  if (FAILED(GetMoveBehavior(behavior))) return E_UNEXPECTED;
  if (behavior == BeginPointStays) {
    const QORIProperty_var properties = GetImpl();
    // Read into a local point, so that a lone X without its Y does not reach the caller.
    QORMathPoint2D stored;
    if (ReadProperty(properties, BeginPointX, stored.x) && ReadProperty(properties, BeginPointY, stored.y)) {
      point = stored;
      return S_OK;
    }
    if (SUCCEEDED(GetCenterPoint(point))) return S_OK;
  }
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  return SUCCEEDED(QORDrwForshortenServices::ComputeBeginingPoint(dimension, point)) ? S_OK : E_UNEXPECTED;
}
// Stores the point but leaves the move behaviour alone: while that is BeginPointIsComputed,
// GetBeginingPoint does not read what is written here. The dimension is marked for update even if
// a write failed, as X may have changed already.
HRESULT ForeshortenedLine::SetBeginingPoint(const QORMathPoint2D& point) {
  if (!AreFinite(point)) return E_INVALIDARG;
  HRESULT result = WriteProperty(GetImpl(), BeginPointX, point.x);
  if (SUCCEEDED(result)) result = WriteProperty(GetImpl(), BeginPointY, point.y);
  if (const QORISpecObject_var dimension = GetDimensionOf(this)) dimension->SetUpToDate(0);  // properties mark nothing
  return result;
}
HRESULT ForeshortenedLine::RemoveBeginingPoint() {
  const QORIProperty_var properties = GetImpl();
  if (AnnMissing(properties)) return E_UNEXPECTED;
  properties->RemoveProperty(BeginPointX);
  return properties->RemoveProperty(BeginPointY);
}

// --------------------------------------------------------------------------------------------------------- Reference

HRESULT ForeshortenedLine::SetBeginingPointReference(const QORBaseUnknown_var& element) {
  if (AnnMissing(element)) return E_INVALIDARG;
  // Which elements qualify is decided where the interface is implemented, by type and in some
  // cases by a condition on the object.
  if (!QORIAnnForeshortenedBeginingPointReference_var(element)) return E_INVALIDARG;
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const QORIDrwEltInView_var inView = element;
  // Elements that do not know a view pass this test, as there is no parent view to compare.
  if (inView && AnnFails(inView->GetParentView() == GetViewOf(this))) return E_INVALIDARG;
  QORMathPoint2D beginPoint;
  if (AnnFails(GetBeginingPoint(beginPoint) == S_OK)) return E_UNEXPECTED;
  const QORIContainer_var container = QORISpecObject_var(dimension)->GetFeatContainer();
  const QORBaseUnknown_var reference = MakeReference(element, GetViewOf(this), container, beginPoint);
  return AnnMissing(reference) ? E_UNEXPECTED : ReplaceReference(dimension, reference);
}

// On S_OK the caller owns the geometry and must delete it. S_FALSE means that there is no
// reference; then, as on failure, the pointer is not set, so callers should start it at null.
HRESULT ForeshortenedLine::GetBeginingPointReferenceGeometry(QORAnn2DGeometry*& geometry) {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  QORBaseUnknown_var reference;
  QORDrwForshortenServices::GetBeginingPointReference(dimension, reference);
  if (!reference) return S_FALSE;
  const QORIDrwEltInView_var inView = reference;
  if (AnnMissing(inView)) return E_UNEXPECTED;
  // Reported only: the geometry is still returned for a reference in another view.
  AnnFails(inView->GetParentView() == GetViewOf(this), "The dimension and the reference are not in the same view");
  auto found = std::make_unique<QORAnn2DGeometry>();
  QORAnn3DGeometry inSpace;
  if (AnnFails(SUCCEEDED(QORDrwDimServices::Get2DElem(reference, QORAnnConfiguration::AnnGvqConfig, *found, inSpace))))
    return E_UNEXPECTED;
  geometry = found.release();
  return S_OK;
}

HRESULT ForeshortenedLine::HasBeginingPointReference(bool& has) {
  // Stays true if the dimension is missing, so the flag means something only together with a
  // successful result.
  has = true;
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  QORBaseUnknown_var reference;
  QORDrwForshortenServices::GetBeginingPointReference(dimension, reference);
  has = static_cast<bool>(reference);
  return S_OK;
}
HRESULT ForeshortenedLine::RemoveBeginingPointReference() {
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  bool has = false;
  // Done while the reference is still in place, since after the replacement there would be nothing
  // left to hold the point by. Without a reference this step is skipped.
  if (SUCCEEDED(HasBeginingPointReference(has)) && has) QORDrwForshortenServices::HoldBeginingPoint(dimension);
  return ReplaceReference(dimension, nullptr);
}

// ---------------------------------------------------------------------------------------------------------- The form

HRESULT ForeshortenedLine::IsForeshortened(unsigned char& flag) {
  if (AnnMissing(Slots())) return E_UNEXPECTED;
  flag = Slots().Get(DimensionLineBlock.IsForshorten);
  return S_OK;
}

// Turns the foreshortened form on or off. Any flag other than 0 counts as on. Turning it off
// removes the reference and the stored begin point but keeps the facet with its other settings, so
// they are back when the form is turned on again.
HRESULT ForeshortenedLine::SetForeshortened(unsigned char flag) {
  const DimSlots slots = Slots();
  const QORIDrwDimDimensionLine_var line = GetImpl();
  if (AnnMissing(slots) || AnnMissing(line)) return E_UNEXPECTED;
  // Defaults are given only when the facet is first declared. An angle changed to 45 therefore
  // remains 45 after the form is turned off and on, and does not return to 60.
  if (flag && !slots.HasFacet("FShortLine")) {
    if (AnnFails(SUCCEEDED(slots.DeclareFacet("FShortLine")))) return E_UNEXPECTED;
    slots.Set(ForshortenedLineBlock.ValueLocationMode, 0);
    slots.Set(ForshortenedLineBlock.OrientationMode, 0);
    slots.Set(ForshortenedLineBlock.Angle, 60.0);
    slots.Set(ForshortenedLineBlock.SymbolScale, 1.0);
    slots.Set(ForshortenedLineBlock.SymbolRatio, 0.5);
    slots.Set(ForshortenedLineBlock.MoveBehavior, BeginPointIsComputed);
    line->SetRepresentation(DimLineRegular);
  }
  // Both removals must succeed before the form is switched; otherwise the line stays marked as
  // foreshortened.
  if (!flag && (FAILED(RemoveBeginingPointReference()) || FAILED(RemoveBeginingPoint()))) return E_UNEXPECTED;
  const QORIDrwDimDimension_var dimension = GetDimensionOf(this);
  QORDrwForshortenServices::SetForshortenVersion(dimension);
  // Must come before the write below, which would make both sides equal. Setting the state the
  // line already has leaves the value where it is.
  if (slots.Get(DimensionLineBlock.IsForshorten) != (flag != 0)) PutValueInMiddle(dimension);
  return slots.Set(DimensionLineBlock.IsForshorten, flag != 0);
}

// ---------------------------------------------------------------------------------------------------- The older form

namespace {

// What the line answers, else the value that stands for a failure.
template <class Answer, class Itf, class Value>
Answer Ask(const OlderForeshortenedLine* line, HRESULT (Itf::*get)(Value&), Answer onFailure) {
  const QORIAnnDimensionLineForeshortened_var present = line->GetImpl();
  Value value{};
  // The failure value replaces whatever the getter left behind, so a partly answered call does not
  // show through.
  if (AnnMissing(present) || AnnFails(SUCCEEDED((*present.*get)(value)))) return onFailure;
  return value;
}
// Argument is deduced apart from Value because the setters differ: the modes take an int, while
// the begin point is taken by reference. A single shared parameter would give the compiler two
// conflicting types.
template <class Itf, class Value, class Argument>
HRESULT Tell(const OlderForeshortenedLine* line, HRESULT (Itf::*set)(Value), const Argument& value) {
  const QORIAnnDimensionLineForeshortened_var present = line->GetImpl();
  if (AnnMissing(present)) return E_UNEXPECTED;
  const HRESULT result = (*present.*set)(value);
  AnnFails(SUCCEEDED(result));
  return result;
}

}  // namespace

using Present = QORIAnnDimensionLineForeshortened;

// The failure values differ in what they reveal: -1 is no mode and 0.0 is an angle the setter
// refuses, so both can be told from real answers. The 1.0 and 0.5 of scale and ratio equal the
// defaults, so there a failure cannot be told from an untouched line.
int OlderForeshortenedLine::GetValueLocationMode() { return Ask(this, &Present::GetValueLocationMode, -1); }
int OlderForeshortenedLine::GetSegmentOrientationMode() { return Ask(this, &Present::GetSegmentOrientationMode, -1); }
double OlderForeshortenedLine::GetForshortenedAngle() { return Ask(this, &Present::GetForeShortenAngle, 0.0); }
double OlderForeshortenedLine::GetSymbolScale() { return Ask(this, &Present::GetForeShortenSymbolScale, 1.0); }
double OlderForeshortenedLine::GetSymbolRatio() { return Ask(this, &Present::GetForeShortenSymbolRatio, 0.5); }
// The setters without a result drop the one Tell returns, so a refused value shows only in its
// report.
void OlderForeshortenedLine::SetValueLocationMode(int mode) { Tell(this, &Present::SetValueLocationMode, mode); }
void OlderForeshortenedLine::SetSegmentOrientationMode(int mode) {
  Tell(this, &Present::SetSegmentOrientationMode, mode);
}
void OlderForeshortenedLine::SetForshortenedAngle(double degrees) {
  Tell(this, &Present::SetForeShortenAngle, degrees);
}
void OlderForeshortenedLine::SetSymbolScale(double scale) { Tell(this, &Present::SetForeShortenSymbolScale, scale); }
void OlderForeshortenedLine::SetSymbolRatio(double ratio) { Tell(this, &Present::SetForeShortenSymbolRatio, ratio); }

HRESULT OlderForeshortenedLine::GetCenterPoint(double point[2]) {
  if (!point) return E_INVALIDARG;
  const QORIAnnDimensionLineForeshortened_var present = GetImpl();
  QORMathPoint2D centre;
  // A line without a centre gives E_UNEXPECTED here, where the present interface gives E_FAIL. It
  // is not reported, as having no centre is an ordinary state.
  if (AnnMissing(present) || FAILED(present->GetCenterPoint(centre))) return E_UNEXPECTED;
  centre.GetCoord(point);
  return S_OK;
}
HRESULT OlderForeshortenedLine::SetBeginingPoint(const double point[2]) {
  if (!point) return E_INVALIDARG;
  return Tell(this, &Present::SetBeginingPoint, QORMathPoint2D(point));
}
HRESULT OlderForeshortenedLine::SetMoveBehavior(int behavior) {
  return Tell(this, &Present::SetMoveBehavior, behavior);
}
HRESULT OlderForeshortenedLine::GetMoveBehavior(int* behavior) {
  if (!behavior) return E_INVALIDARG;
  const QORIAnnDimensionLineForeshortened_var present = GetImpl();
  // The result is passed on unchanged, and on failure the caller's value stays as it was.
  return AnnMissing(present) ? E_UNEXPECTED : present->GetMoveBehavior(*behavior);
}
