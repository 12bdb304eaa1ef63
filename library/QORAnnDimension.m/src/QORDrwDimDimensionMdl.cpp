// What the model of a dimension reads and writes.
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"

#include "host/drawing/constraints.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionLine.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"

QOR_BOA(QORDrwDimDimensionMdl, QORIDrwDimDimensionMdl)

// ---------------------------------------------------------------------------------------------------------- The slots

// Any other stored value, GenItemWeak among them, counts as no geometry.
int QORDrwDimDimensionMdl::GetCreationType() {
  int type = DimStrengthNoGeom;
  GetDimensionSlots(this).Read(DimensionInstanceBlock.CreationType, type);
  // Relies on the order of the enumeration. A strength added outside these two ranges reads as
  // DimStrengthNoGeom until the test is widened.
  const bool isKnown = (type >= GenStrong && type <= IntWeak) || (type >= FeatStrong && type <= Furtive3DGeomKO);
  return isKnown ? type : DimStrengthNoGeom;
}
void QORDrwDimDimensionMdl::SetCreationType(int type) {
  GetDimensionSlots(this).Set(DimensionInstanceBlock.CreationType, type);
}

// Without slots the dimension counts as version 1.
int QORDrwDimDimensionMdl::GetStyleVersion() {
  const DimSlots slots = GetDimensionSlots(this);
  return slots ? slots.Get(DimensionStyleBlock.Version) : 1;
}

// Two defaults that must not be mixed up: inside when there are no slots at all, outside when
// there are slots but no side is stored.
unsigned char QORDrwDimDimensionMdl::GetValueSide() {
  const DimSlots slots = GetDimensionSlots(this);
  if (!slots) return DimValueInside;
  unsigned char side = DimValueOutside;  // not stored, or the value would move there
  slots.Read(DimensionStyleBlock.ValueSide, side);
  return side;
}
void QORDrwDimDimensionMdl::SetValueSide(unsigned char side) {
  GetDimensionSlots(this).Set(DimensionStyleBlock.ValueSide, side);
}

// Returns 1 when the slots are there and refuse the write, else 0, also when there are no slots.
int QORDrwDimDimensionMdl::SetDimensionNullFlag(unsigned char flag) {
  const DimSlots slots = GetDimensionSlots(this);
  return slots && slots.Set(DimensionStyleBlock.DimensionNullFlag, flag) != S_OK;
}
unsigned char QORDrwDimDimensionMdl::GetDimensionNullFlag() {
  return GetDimensionSlots(this).Get(DimensionStyleBlock.DimensionNullFlag) != 0;
}

HRESULT QORDrwDimDimensionMdl::SetExtLine3DFlag(unsigned char flag) {
  return GetDimensionSlots(this).Set(DimensionStyleBlock.ExtLine3DFlag, flag);
}
// A dimension without slots counts as having the flag set.
unsigned char QORDrwDimDimensionMdl::GetExtLine3DFlag() {
  const DimSlots slots = GetDimensionSlots(this);
  return !slots || slots.Get(DimensionStyleBlock.ExtLine3DFlag) != 0;
}

// These two values are kept in the slots of the line, not in those of the dimension as the flags
// above.
HRESULT QORDrwDimDimensionMdl::SetExtLinesVisibility(unsigned char left, unsigned char right) {
  const DimSlots slots = GetLineSlots(this);
  if (!slots) return E_FAIL;
  slots.Set(DimMathBlock.LeftExtLineVisu, left);
  slots.Set(DimMathBlock.RightExtLineVisu, right);
  return S_OK;
}
HRESULT QORDrwDimDimensionMdl::GetExtLinesVisibility(unsigned* left, unsigned* right) {
  if (!left || !right) return E_INVALIDARG;
  const DimSlots slots = GetLineSlots(this);
  if (AnnMissing(slots)) return E_UNEXPECTED;
  // Both values must be stored; one alone is not used. Otherwise the two free fields of the
  // extension lines are handed out together with E_FAIL, so the caller receives values even though
  // the result is a failure.
  if (slots.Has(DimMathBlock.LeftExtLineVisu) && slots.Has(DimMathBlock.RightExtLineVisu)) {
    *left = slots.Get(DimMathBlock.LeftExtLineVisu);
    *right = slots.Get(DimMathBlock.RightExtLineVisu);
    return S_OK;
  }
  *left = slots.Get(ExtensionLineBlock.free1);
  *right = slots.Get(ExtensionLineBlock.free2);
  return E_FAIL;
}

// Kinds on a circle take no part in the move states: the flag is refused and moveState_ stays as
// it was. QORDrwDimDimension sets it in BeginMove, then reads and clears it in EndMove.
HRESULT QORDrwDimDimensionMdl::SetBuildInactiveFlag(int flag) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (!dimension || IsOnCircle(dimension->GetDimensionType())) return E_FAIL;
  moveState_ = flag;
  return S_OK;
}
HRESULT QORDrwDimDimensionMdl::GetBuildInactiveFlag(int* flag) {
  if (!flag) return E_INVALIDARG;
  *flag = moveState_;
  return S_OK;
}

// A status of -1 has UpdateMultiTol called first; any other value is returned as kept.
int QORDrwDimDimensionMdl::GetMultiTolStatus() {
  constexpr unsigned char Reset = 1;
  if (multiTolStatus_ == -1) QORDrwDimServices::UpdateMultiTol(GetImpl(), Reset);
  return multiTolStatus_;
}

// Turns a radius into a diameter or the other way round. All the checks come before AdjustDimType,
// so a refusal leaves the dimension unchanged.
HRESULT QORDrwDimDimensionMdl::SwapRadiusDiameter() {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORISpecObject_var feature = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  if (AnnFails(QORDrwDimServices::IsSwapRadDiamPossible(dimension) == S_OK)) return E_FAIL;
  QORIEarlySpec_var lines = dimension->GetDimensionLine();
  const int other = GetRadiusOrDiameterOf(dimension->GetDimensionType());
  if (AnnMissing(lines)) return E_UNEXPECTED;
  if (other == DrwDimNoType) return E_FAIL;
  const HRESULT result = QORDrwDimServices::AdjustDimType(feature, static_cast<QORDrwDimType>(other), lines);
  if (FAILED(result)) return result;
  // The clipping is dropped only after the type has been changed, and before the update draws the
  // dimension with its new type.
  dimension->RemoveClipping();
  feature->Update(nullptr);
  return result;
}

// The element is overwritten in any case and is null on E_FAIL, whether there is no link or it
// leads to something else.
HRESULT QORDrwDimDimensionMdl::GetLegacyDimension(QORIYqDimension_var& element) {
  QORILinkableObject_var linked;
  QORDrwAnnComponentServices::GetYqObject(GetImpl(), linked);
  element = linked;
  return element ? S_OK : E_FAIL;
}

// -------------------------------------------------------------------------------------------- Modes, kept by the line

namespace {

// Null when the dimension has no line or the line is of another class; each caller below turns
// that into E_FAIL. The pointer is for use within the call, as the line belongs to the slot and
// callers do not release it.
QORDrwDimDimensionLine* LineOf(QORBaseUnknown* dimension) {
  const QORIDrwDimDimensionLine_var line = GetDimensionSlots(dimension).Get(DimensionInstanceBlock.DimensionLines);
  return QORCast<QORDrwDimDimensionLine>(line);
}

}  // namespace

HRESULT QORDrwDimDimensionMdl::SetMeasuringRepresentationModes(int measuring, int representation) {
  QORDrwDimDimensionLine* line = LineOf(this);
  return line ? line->SetMeasuringRepresentationModes(measuring, representation) : E_FAIL;
}
HRESULT QORDrwDimDimensionMdl::GetMeasuringRepresentationModes(int* measuring, int* representation) {
  // Checked here because the line takes these by reference, and a null pointer must not be
  // followed.
  if (!measuring || !representation) return E_INVALIDARG;
  QORDrwDimDimensionLine* line = LineOf(this);
  return line ? line->GetMeasuringRepresentationModes(*measuring, *representation) : E_FAIL;
}
HRESULT QORDrwDimDimensionMdl::GetMeasuringModesAndOrientation(int* measuring, int* representation,
                                                               QORBaseUnknown_var& element, double* degrees) {
  if (!measuring || !representation || !degrees) return E_INVALIDARG;
  QORDrwDimDimensionLine* line = LineOf(this);
  return line ? line->GetMeasuringModesAndOrientation(*measuring, *representation, element, *degrees) : E_FAIL;
}
HRESULT QORDrwDimDimensionMdl::GetMeasuringModesAndDirection(int* measuring, int* representation, double direction[2]) {
  if (!measuring || !representation) return E_INVALIDARG;
  QORDrwDimDimensionLine* line = LineOf(this);
  return line ? line->GetMeasuringModesAndDirection(*measuring, *representation, direction) : E_FAIL;
}
HRESULT QORDrwDimDimensionMdl::SetModesAndOrientation(int measuring, int representation, QORBaseUnknown_var element,
                                                      double degrees) {
  QORDrwDimDimensionLine* line = LineOf(this);
  return line ? line->SetModesAndOrientation(measuring, representation, element, degrees) : E_FAIL;
}
HRESULT QORDrwDimDimensionMdl::SetModesAndRecompute(int measuring, int representation, const double* direction) {
  QORDrwDimDimensionLine* line = LineOf(this);
  return line ? line->SetModesAndRecompute(measuring, representation, direction) : E_FAIL;
}

// --------------------------------------------------------------------------------------------------------- On a torus

namespace {

// 1 to 3 are the values that SetTorusMeasuringMode writes. A record with any other SubElement is
// not treated as one that measures a torus.
constexpr int Measures(const QORAnnAssociativity& record) { return record.SubElement >= 1 && record.SubElement <= 3; }

bool MayMeasureTorus(int type) {
  return type == DrwDimRadius || type == DrwDimRadiusTangent || type == DrwDimDiameter ||
         type == DrwDimDiameterTangent || type == DrwDimRadiusTorus || type == DrwDimDiameterTorus;
}

// What the connector measures on its torus; none when it points at anything else.
std::optional<QORAnnAssociativity> GetTorusRecord(const QORIDrwConnector_var& connector, QORDrwDimDimensionMdl& model) {
  QORAnnAssociativity stored;
  connector->GetStoredAssociativity(stored);
  // The version stored with the record wins over that of the dimension's style. A DataVersion of
  // 4.0 gives 4, and one of 0.0 falls back to GetStyleVersion.
  const int version = stored.DataVersion > 0.0 ? static_cast<int>(stored.DataVersion) : model.GetStyleVersion();
  const QORAnnParent parent(connector, QORAnnConfiguration(version, 0, model.GetDimensionNullFlag()));
  QORAnnSurfType surface;
  QORAnnAssociativity record;
  parent.GetSurfType(surface);
  parent.GetAssociativity(record);
  // Both must hold: the surface is a torus and the record says which of its three measures is
  // meant. The empty result becomes S_FALSE in the two calls below.
  if (surface != stTorus || !Measures(record)) return {};
  return record;
}

}  // namespace

// Expects the object to be a dimension, which both callers check first. Null when nothing is
// measured, when the kind cannot measure a torus, or when the first element of the constraint is
// no linked connector.
QORIDrwConnector_var QORDrwDimDimensionMdl::GetTorusConnector() {
  const QORIDrwDimDimension_var dimension = GetImpl();
  const QORICst_var constraint = dimension->GetDimCst();
  if (!constraint || !MayMeasureTorus(dimension->GetDimensionType())) return nullptr;
  const QORIDrwConnector_var connector = constraint->GetElement(1);
  return QORCntrUtilities::GetCntrType(connector) == DrwCntrTypeLinked ? connector : QORIDrwConnector_var();
}

// The list is emptied first, so it holds modes only together with S_OK. S_FALSE means that
// something other than a torus is measured, E_FAIL that nothing is measured.
HRESULT QORDrwDimDimensionMdl::GetTorusMeasuringModes(QORRawCollint& modes) {
  modes.RemoveAll();
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  const QORIDrwConnector_var connector = GetTorusConnector();
  if (!connector) return dimension->GetDimCst() ? S_FALSE : E_FAIL;
  if (!GetTorusRecord(connector, *this)) return S_FALSE;
  modes = {2, 1, 3};
  return S_OK;
}

// Takes the modes that GetTorusMeasuringModes offers and answers with the same S_FALSE and E_FAIL.
HRESULT QORDrwDimDimensionMdl::SetTorusMeasuringMode(int mode) {
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension) || AnnFails(mode >= 1 && mode <= 3)) return E_UNEXPECTED;
  const QORIDrwConnector_var connector = GetTorusConnector();
  if (!connector) return dimension->GetDimCst() ? S_FALSE : E_FAIL;
  std::optional<QORAnnAssociativity> record = GetTorusRecord(connector, *this);
  if (!record) return S_FALSE;
  // Only this field changes. The rest of the record goes back as it was read, so the connector
  // still points at the same torus.
  record->SubElement = mode;
  connector->SetStoredAssociativity(*record);
  const QORISpecObject_var connectorFeature = connector, feature = GetImpl();
  if (AnnMissing(connectorFeature) || AnnMissing(feature)) return E_UNEXPECTED;
  // The connector goes first, because the dimension measures through it and would otherwise be
  // computed from the former mode.
  connectorFeature->Update(nullptr);
  feature->SetUpToDate(0);  // else it stays as it is: its connector leads to the same face as before
  feature->Update(nullptr);
  return S_OK;
}
