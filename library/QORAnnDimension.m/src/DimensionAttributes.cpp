// What a dimension keeps in attributes of its feature: the mark of a failed update, the elements that limit it, a text
// in place of its value, and settings that few dimensions have.
#include "host/drawing/constraints.h"
#include "host/drawing/generated_dimension.h"
#include "host/features/events.h"
#include "host/features/feature_types.h"
#include "host/runtime/error.h"
#include "host/runtime/is_there.h"
#include "host/runtime/system.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBuildServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimension.m/PublicInterfaces/MadeForDimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

// How many limiting elements were last stored. Kept apart from the list, it lets
// GetLimitingElements notice that some have gone.
constexpr const char* LimitCountAttribute = "NbLimitingElt";
// ReadOrigin in DimensionsOfParts.cpp looks this attribute up by the same text, so the two must
// change together.
constexpr const char* InfoAttribute = "GenDimInfo";
constexpr const char* BreakGapAttribute = "AddBreakGap";

// The caller chooses what stands for a missing attribute or feature; it should be a value that is
// not stored otherwise, such as -1 for a count.
int ReadInt(const QORISpecObject_var& feature, const char* name, int absent) {
  const QORISpecAttribute_var attribute = feature ? feature->GetAttribute(name) : QORISpecAttribute_var();
  return attribute ? attribute->GetInt() : absent;
}
HRESULT WriteInt(const QORISpecObject_var& feature, const char* name, int value) {
  const QORISpecAttribute_var attribute =
      feature ? feature->AddAttribute(name, tk_integer, sp_NEUTRAL) : QORISpecAttribute_var();
  return AnnMissing(attribute) ? E_UNEXPECTED : attribute->SetInt(value);
}

// Locate gives a position counted from 1, so anything above 0 means that driving is among the
// types found.
bool IsDriving(QORBaseUnknown* dimension) {
  QORRawCollint types;
  QORAnnServices::GetAnalysisType(dimension, types, QORAnnServices::ReadStatus);
  return types.Locate(DrivingDim) > 0;
}

}  // namespace

// ---------------------------------------------------------------------------------------- The mark of a failed update

void QORDrwDimDimensionMdl::SetImpossibleUpdateColor(int notice, int mark) {
  // An unattended run with this variable active stops here, before the dimension is marked.
  if (QORGetEnv("QOR_UNATTENDED") && QORDrwDimServices::CheckVariableActivation("NO_FUCHSIA_DIM"))
    QORFatalError("AssertionFailed:0", __FILE__, __LINE__);
  QORAnnServices::SetUpdateMark(GetImpl(), mark);
  // The mark is already stored when others are told, so whoever reads it in response finds the new
  // one.
  if (notice != DimMarkQuietly) TellModification();
}

// Unlike setting the mark, removing it tells nobody.
void QORDrwDimDimensionMdl::ResetImpossibleUpdateColor() { QORAnnServices::RemoveUpdateMark(GetImpl()); }

// The stored number is handed out even when it does not count as a mark; a null pointer asks for
// the answer alone.
unsigned char QORDrwDimDimensionMdl::IsImpossibleUpdateColor(int* mark) {
  const int stored = QORAnnServices::GetUpdateMark(GetImpl());
  if (mark) *mark = stored;
  return stored > DimUnmarked;
}

// Texts that quote the dimension are told separately, and also when the object has no model events
// to dispatch.
void QORDrwDimDimensionMdl::TellModification() {
  if (const QORIModelEvents_var events = GetImpl()) events->Dispatch(QORModify(GetImpl(), 1));
  TellTextsThatQuote(GetImpl());
}

// -------------------------------------------------------------------------------------------------- Limiting elements

HRESULT QORDrwDimDimensionMdl::GetLimitingElements(QORListValQORBaseUnknown_var& elements) {
  // Emptied before any check, so a failing call leaves no elements of an earlier one behind.
  elements.RemoveAll();
  const QORISpecAttrAccess_var attributes = GetImpl();
  if (AnnMissing(attributes)) return E_UNEXPECTED;
  // -1 stands for a dimension whose elements were never counted; such a dimension cannot report a
  // loss.
  const int expected = ReadInt(GetImpl(), LimitCountAttribute, -1);
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimensionLimitingElts(attributes);
  // Without a list, a count above 0 means the elements were lost, which is S_FALSE. With no count,
  // or 0, there was nothing to find, which is E_FAIL.
  if (!key || !attributes->IsValued(key)) return expected > 0 ? S_FALSE : E_FAIL;
  // Places that no longer resolve are skipped and repeated elements are taken once: (A, null, A)
  // gives just A.
  for (int i = 1; i <= attributes->GetListSize(key); ++i) {
    const QORISpecObject_var element = attributes->GetSpecObject(key, i);
    if (element && !elements.Locate(element)) elements.Append(element);
  }
  // The outcome of this check is not used: a longer list is still returned whole.
  AnnFails(elements.Size() <= 2, "Corrupted model");
  // With a count of 2 and one element left, the answer is S_FALSE, though that element is still in
  // the list.
  return expected > 0 && expected != elements.Size() ? S_FALSE : S_OK;
}

// Replaces the list and nothing else. Neither the stored count nor connectors that drop out are
// dealt with here; SetLimitingElements does both.
HRESULT QORDrwDimDimensionMdl::PutLimitingElements(const QORListValQORBaseUnknown_var& elements) {
  const QORISpecAttrAccess_var attributes = GetImpl();
  if (AnnMissing(attributes)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimensionLimitingElts(attributes);
  if (!key) return E_FAIL;
  // Cleared first, because the loop names no position and the old elements would otherwise stay in
  // the list.
  attributes->Unset(key);
  for (const QORBaseUnknown_var& element : elements) attributes->SetSpecObject(key, element);
  return S_OK;
}

// Connectors belong to the dimension and go with their place in the list.
HRESULT QORDrwDimDimensionMdl::SetLimitingElements(const QORListValQORBaseUnknown_var& elements,
                                                   unsigned char storeCount) {
  // The number and existence of the elements are tested before anything is written, so a refused
  // call leaves the stored list and its connectors alone.
  if (AnnFails(elements.Size() <= 2)) return E_UNEXPECTED;
  for (const QORBaseUnknown_var& element : elements)
    if (!QORIsThere(element)) return E_INVALIDARG;
  const QORISpecAttrAccess_var attributes = GetImpl();
  const QORISpecObject_var feature = GetImpl();
  if (AnnMissing(attributes) || AnnMissing(feature)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimensionLimitingElts(attributes);
  if (!key) return E_FAIL;

  // The old elements must be noted now, as PutLimitingElements clears the list they are read from.
  QORListValQORBaseUnknown_var stored;
  for (int i = 1; i <= attributes->GetListSize(key); ++i) stored.Append(attributes->GetSpecObject(key, i));
  PutLimitingElements(elements);
  // Dropped elements go only after the new list is in place, so the dimension no longer refers to
  // them by then. Going from (A, B) to (B, C) hands over A and spares B.
  for (const QORBaseUnknown_var& element : stored)
    if (!elements.Locate(element)) DeleteMadeForDimension(element);
  // An empty list on a dimension that was never counted adds no attribute. One that had a count
  // gets 0, so that GetLimitingElements does not report the removed elements as lost.
  const bool isCounted = static_cast<bool>(feature->GetAttribute(LimitCountAttribute));
  if (storeCount && (isCounted || elements.Size() > 0)) WriteInt(feature, LimitCountAttribute, elements.Size());
  return S_OK;
}

// -------------------------------------------------------------------------------------------------- Texts and origins

HRESULT QORDrwDimDimensionMdl::SetStringValue(const QORUnicodeString& value) {
  const QORISpecAttrAccess_var attributes = GetImpl();
  if (AnnMissing(attributes)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimensionStringValue(attributes);
  return key ? attributes->SetString(key, value) : E_FAIL;
}
// The caller's text is changed only when the answer is S_OK.
HRESULT QORDrwDimDimensionMdl::GetStringValue(QORUnicodeString& value) {
  const QORISpecAttrAccess_var attributes = GetImpl();
  if (AnnMissing(attributes)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimensionStringValue(attributes);
  if (!key) return E_FAIL;
  value = attributes->GetString(key);
  return S_OK;
}

// Without a stored object the caller's pointer is not written, so test the result before using it.
HRESULT QORDrwDimDimensionMdl::GetGenDimInfo(void** info) {
  const QORISpecObject_var feature = GetImpl();
  if (AnnMissing(feature)) return E_UNEXPECTED;
  const QORISpecAttribute_var attribute = feature->GetAttribute(InfoAttribute);
  const QORISpecObject_var stored = attribute ? attribute->GetSpecObject() : QORISpecObject_var();
  return stored ? stored->QueryInterface(IID_QORIDftGenDimInfo, info) : E_FAIL;
}
// The info has to be a feature itself, since the attribute holds a reference to one; anything else
// gives E_FAIL.
HRESULT QORDrwDimDimensionMdl::SetGenDimInfo(QORBaseUnknown* info) {
  const QORISpecObject_var feature = GetImpl(), stored = info;
  if (AnnMissing(info) || AnnMissing(feature)) return E_UNEXPECTED;
  const QORISpecAttribute_var attribute = feature->AddAttribute(InfoAttribute, tk_feature, sp_IN);
  return attribute && stored ? attribute->SetSpecObject(stored) : E_FAIL;
}

// ------------------------------------------------------------------------------------------------------------ Settings

HRESULT QORDrwDimDimensionMdl::SetAngleSector(int sector) {
  constexpr unsigned Settled = 1;
  QORDrwDimBuildServices::SetBuildConfiguration(GetImpl(), QORDrwDimBuildServices::AngleSectorConfiguration, Settled);
  if (AnnFails(sector >= DrwDimNoSector && sector <= DrwDimSector7)) return E_UNEXPECTED;
  const QORISpecAttrAccess_var attributes = GetImpl();
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(attributes) || AnnMissing(dimension)) return E_UNEXPECTED;
  // Stored before sharing, because ShareAngleSector reads the sector back through GetAngleSector.
  attributes->SetInt(QORKeySetDraftCatalog::GetKeyDrwDimensionAngleSector(), sector);

  ShareAngleSector();
  return S_OK;
}
// Only a constraint in the dimension's own container is told. One that lives elsewhere keeps its
// sector, and the dimension's choice stays local. Callers must have checked that the object is a
// dimension and a feature.
void QORDrwDimDimensionMdl::ShareAngleSector() {
  int sector;
  const QORIDimCst_var constraint = QORIDrwDimDimension_var(GetImpl())->GetDimCst();
  const QORIContainer_var own = QORISpecObject_var(GetImpl())->GetFeatContainer();
  if (constraint && own && own == QORISpecObject_var(constraint)->GetFeatContainer() && GetAngleSector(sector) == S_OK)
    constraint->SetAngleSector(sector);
}
// The dimension's own sector wins over that of its constraint. With neither, the answer is 0 and
// still S_OK, so the result code does not tell whether a sector was ever chosen.
HRESULT QORDrwDimDimensionMdl::GetAngleSector(int& sector) {
  sector = 0;
  const QORISpecAttrAccess_var attributes = GetImpl();
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(attributes) || AnnMissing(dimension)) return E_UNEXPECTED;
  const QORISpecAttrKey_var key = QORKeySetDraftCatalog::GetKeyDrwDimensionAngleSector();
  if (attributes->IsValued(key))
    sector = attributes->GetInt(key);
  else if (const QORIDimCst_var constraint = dimension->GetDimCst())
    sector = constraint->GetAngleSector();
  return S_OK;
}

// A driving dimension reports 0 whatever is stored. A dimension that is not a distance gets
// S_NOTAPPLIED too, but with the stored value filled in.
HRESULT QORDrwDimDimensionMdl::GetAddBreakGap(int* value) {
  if (!value) return E_INVALIDARG;
  *value = 0;
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  if (IsDriving(GetImpl())) return S_NOTAPPLIED;
  *value = ReadInt(GetImpl(), BreakGapAttribute, 0);
  return dimension->GetDimensionType() == DrwDimDistance ? S_OK : S_NOTAPPLIED;
}
HRESULT QORDrwDimDimensionMdl::SetAddBreakGap(int value) {
  if (value != 0 && value != 1) return E_INVALIDARG;
  const QORIDrwDimDimension_var dimension = GetImpl();
  if (AnnMissing(dimension)) return E_UNEXPECTED;
  if (dimension->GetDimensionType() != DrwDimDistance) return E_INVALIDARG;
  // Only switching on is refused for a driving dimension; 0 is still accepted, so a setting made
  // earlier can be cleared.
  if (value == 1 && IsDriving(GetImpl())) return E_INVALIDARG;
  return WriteInt(GetImpl(), BreakGapAttribute, value);
}
