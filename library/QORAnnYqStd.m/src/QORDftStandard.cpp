/*
 * Gives access to a drafting standard that is stored as a feature of a drawing. Its names and
 * version are attributes of the feature, while the values are looked up by path through
 * parameters_, which hands each request to the parameter found there. Line thicknesses have their
 * own table, filled on first use and read by GetDoubleValue and GetThicknessIndex. ResetCache
 * empties both, so it has to be called when the underlying values have changed.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/QORDftStandard.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "host/drawing/drawing.h"
#include "host/drawing/toolboxes.h"
#include "host/standard/services.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardKeywords.h"

QOR_TIE(QORDftStandard, QORIDftStandard, QORIDrwStandard)

namespace {

constexpr const char* ThicknessPath = "LineThickness.mm";

// The comparison is exact, so only these five spellings count as a parent.
bool IsParentStandard(const QORUnicodeString& name) {
  constexpr const char* names[] = {"ISO", "ANSI", "JIS", "ASME", "DIN"};
  return std::ranges::any_of(names, [&](const char* each) { return name == each; });
}

}  // namespace

// ---- The standard feature

HRESULT QORDftStandard::GetStandardName(char16_t** name) {
  if (!name) return E_INVALIDARG;
  *name = QORDftStandardToolbox::AllocateWChar(GetName());
  return S_OK;
}

// This getter may write: a feature without a usable name is given ANSI, so later calls find a
// stored value.
QORUnicodeString QORDftStandard::GetName() {
  const QORISpecObject_var feature = GetImpl();
  if (const QORISpecAttribute_var stored = feature->GetAttribute("StandardName"); stored && stored->IsValued())
    return stored->GetString();
  SetStandardName(u"ANSI");
  return "ANSI";
}

HRESULT QORDftStandard::SetStandardName(const char16_t* name) {
  // The attribute is added before the name is checked, so a null name fails but may leave an
  // attribute without a value.
  const QORISpecAttribute_var stored =
      QORISpecObject_var(GetImpl())->AddAttribute("StandardName", tk_string, sp_NEUTRAL);
  return stored && name ? stored->SetString(name) : E_FAIL;
}

// The parent is derived from the standard's own name only while the attribute is missing. A
// standard named JIS gets JIS as its parent. One with a name outside the five gets an attribute
// without a value, and this and later calls answer ANSI.
HRESULT QORDftStandard::GetParentName(char16_t** name) {
  if (!name) return E_INVALIDARG;
  const QORISpecObject_var feature = GetImpl();
  QORISpecAttribute_var parent = feature->GetAttribute("ParentName");
  if (!parent) {
    parent = feature->AddAttribute("ParentName", tk_string, sp_NEUTRAL);
    // Read directly and not through GetName, which would store ANSI in a feature without a name.
    const QORISpecAttribute_var own = feature->GetAttribute("StandardName");
    if (parent && own && IsParentStandard(own->GetString())) parent->SetString(own->GetString());
  }
  *name = QORDftStandardToolbox::AllocateWChar(parent && parent->IsValued() ? parent->GetString() : "ANSI");
  return S_OK;
}

HRESULT QORDftStandard::SetParentName(const char16_t* name) {
  // Stricter than SetStandardName, which takes any name: a parent has to be one of the five.
  if (!name || !IsParentStandard(name)) return E_FAIL;
  const QORISpecAttribute_var parent = QORISpecObject_var(GetImpl())->AddAttribute("ParentName", tk_string, sp_NEUTRAL);
  return parent ? parent->SetString(name) : E_FAIL;
}

int QORDftStandard::GetVersion() {
  const QORISpecAttribute_var version = QORISpecObject_var(GetImpl())->GetAttribute("Version");
  // 0 stands for a missing version, which GetParameterName takes as a sign of a standard that was
  // never converted.
  return version ? version->GetInt() : 0;
}

// ---- Where its values are

QORIContainer_var QORDftStandard::GetDrawing() { return QORISpecObject_var(GetImpl())->GetFeatContainer(); }

HRESULT QORDftStandard::GetStandardValueAccess(QORIStandardValue** access) {
  if (!access) return E_INVALIDARG;
  *access = nullptr;
  QORBaseUnknown* service = nullptr;
  const QORIContainer_var drawing = GetDrawing();
  if (FAILED(QORGetStandardValueService(drawing, &service))) return E_FAIL;
  // The handle takes over the reference the service came with. The caller gets one of its own
  // through AddRef and has to release it.
  const QORIStandardValue_var values = QORBaseUnknown_var::Adopt(service);
  if (!values) return E_FAIL;
  *access = values;
  (*access)->AddRef();
  return S_OK;
}

HRESULT QORDftStandard::GetYqAnnotationStandard(QORIAnnotationStandard** standard) {
  if (!standard) return E_INVALIDARG;
  *standard = nullptr;
  const QORIDrwAccessContainer_var access = GetDrawing();
  void* found = nullptr;
  if (!access || FAILED(access->GetYqContainer(IID_QORIAnnotationStandard, &found)) || !found) return E_FAIL;
  *standard = static_cast<QORIAnnotationStandard*>(found);
  return S_OK;
}

QORUnicodeString QORDftStandard::GetParameterName(const QORUnicodeString& path) {
  // Only attributes directly below the dimension node of a standard with version 0 are translated.
  // Any other path is returned unchanged.
  if (QORDftStandardServices::GetFatherNode(path) != QORDftStdPersistence::QORDftStdNodeDimension || GetVersion() != 0)
    return path;
  // A standard that was never converted has the value in the legacy standard.
  const QORUnicodeString keyword = QORDftStandardServices::GetAttributeSingleName(path);
  const QORUnicodeString alias = QORDftStandardServices::GetParamFromKeyword(keyword);
  return alias.IsNull() ? path : alias;
}

// Pointers obtained from GetThicknesses must not be used after this, as the table behind them is
// emptied.
HRESULT QORDftStandard::ResetCache() {
  parameters_.Clear();
  thicknesses_.clear();
  return S_OK;
}

// ---- Values

HRESULT QORDftStandard::GetParameterType(const char* path, int* type, int* count) {
  if (!type) return E_INVALIDARG;
  const QORDftStdParameter* parameter = parameters_.Find(path);
  *type = parameter ? parameter->GetType() : 0;
  // The count is optional. For an unknown path, type and count both become 0 and the call fails.
  if (count) *count = parameter ? parameter->GetCount() : 0;
  return *type ? S_OK : E_FAIL;
}

HRESULT QORDftStandard::GetParameterStatus(const char* path, int* status) {
  return parameters_.Run(path, &QORDftStdParameter::GetStateFlag, status);
}

HRESULT QORDftStandard::GetStringValue(const char* path, int index, QORUnicodeString& value) {
  const HRESULT result = parameters_.RunOn(path, index, &QORDftStdParameter::GetStringValue, value);
  // On failure callers still get a visible text instead of whatever the variable held before.
  if (FAILED(result)) value = "XXX";
  return result;
}

HRESULT QORDftStandard::GetDoubleValue(const char* path, int index, double* value) {
  if (!value) return E_INVALIDARG;
  *value = 0;
  // Thicknesses are answered from the table when the index is in range, counted from 1. Entries
  // that could not be read hold -999, fail the test against -1 and go on to the general lookup
  // below.
  if (path && !std::strcmp(path, ThicknessPath) && index >= 1 && index <= ThicknessCount &&
      GetThicknesses()[index] > -1.0) {
    *value = GetThicknesses()[index];
    return S_OK;
  }
  return parameters_.RunOn(path, index, &QORDftStdParameter::GetRealValue, value);
}

HRESULT QORDftStandard::GetIntegerValue(const char* path, int index, int* value) {
  if (!value) return E_INVALIDARG;
  *value = 0;
  return parameters_.RunOn(path, index, &QORDftStdParameter::GetIntegerValue, value);
}

HRESULT QORDftStandard::GetStringValues(const char* path, QORUnicodeString** values, int* count) {
  if (!values) return E_INVALIDARG;
  return parameters_.Run(path, &QORDftStdParameter::GetStringValues, values, count);
}

HRESULT QORDftStandard::GetDoubleValues(const char* path, double* values, int* count) {
  if (!values) return E_INVALIDARG;
  return parameters_.Run(path, &QORDftStdParameter::GetRealValues, values, count);
}

HRESULT QORDftStandard::GetIntegerValues(const char* path, int* values, int* count) {
  if (!values) return E_INVALIDARG;
  return parameters_.Run(path, &QORDftStdParameter::GetIntegerValues, values, count);
}

HRESULT QORDftStandard::GetValueAsText(const char* path, int index, QORUnicodeString& text) {
  text = "";
  return parameters_.RunOn(path, index, &QORDftStdParameter::GetValueAsText, text);
}

HRESULT QORDftStandard::GetValuesAsTexts(const char* path, QORUnicodeString** texts, int* count) {
  if (count) *count = 0;
  if (!texts) return E_INVALIDARG;
  // Numbers are read into a buffer of the size reported for the parameter and then written as text
  // one by one. The caller must provide that many strings. Types other than text, integer and real
  // end with E_FAIL.
  int type = 0, size = 0;
  if (FAILED(GetParameterType(path, &type, &size))) return E_FAIL;
  if (IsStandardText(type)) return GetStringValues(path, texts, count);
  HRESULT result = E_FAIL;
  if (IsStandardInteger(type)) {
    std::vector<int> values(size);
    result = GetIntegerValues(path, values.data(), count);
    for (int i = 0; i < size; ++i) *texts[i] = QORUnicodeString::FromNum(values[i]);
  } else if (type == StandardReal) {
    std::vector<double> values(size);
    result = GetDoubleValues(path, values.data(), count);
    for (int i = 0; i < size; ++i) *texts[i] = QORUnicodeString::FromNum(values[i], "%f");
  }
  return result;
}

// ---- Lists

HRESULT QORDftStandard::ListParameterNames(QORListValQORUnicodeString& names) {
  parameters_.GetWhole().ListRelativeValueNames(names);
  return S_OK;
}

HRESULT QORDftStandard::GetRecordTypeName(const char* path, QORUnicodeString& name) {
  name = "";
  const QORDftStdParameter* parameter = parameters_.Find(path);
  // Only parameters that hold records have such a name. For others the name stays empty and the
  // call fails.
  return parameter && parameter->GetType() == StandardRecords ? parameter->GetNodeText(name) : E_FAIL;
}

HRESULT QORDftStandard::GetRecordFieldPaths(const char* path, QORListValQORUnicodeString& paths) {
  paths.RemoveAll();
  const QORDftStdParameter* parameter = parameters_.Find(path);
  return parameter && parameter->GetType() == StandardRecords ? parameter->GetNodeEntryNames(paths) : E_FAIL;
}

HRESULT QORDftStandard::GetDescriptionNames(const char* kind, QORListValQORUnicodeString& names) {
  return parameters_.GetWhole().ListDescriptionNames(kind, names);
}

// The table is built once and kept until ResetCache. It has one entry more than there are
// thicknesses, so that the index can count from 1, and entry 0 stays at -999.
const double* QORDftStandard::GetThicknesses() {
  if (!thicknesses_.empty()) return thicknesses_.data();
  thicknesses_.assign(ThicknessCount + 1, -999.0);
  QORDftStdParameter parameter = parameters_.GetWhole().GetBelow(ThicknessPath);
  // Reading the first value decides for the whole table: if it fails, all thicknesses come from
  // QORGetMMThickness. If it succeeds, a later entry that cannot be read keeps -999.
  const bool isThere = parameter.Resolve() && SUCCEEDED(parameter.GetRealValue(1, &thicknesses_[1]));
  for (int i = 1; i <= ThicknessCount; ++i) {
    double thickness;
    if (!isThere)
      thicknesses_[i] = QORGetMMThickness(i, 0);
    else if (SUCCEEDED(parameter.GetRealValue(i, &thickness)))
      thicknesses_[i] = thickness;
  }
  return thicknesses_.data();
}

HRESULT QORDftStandard::GetThicknessIndex(double millimetres, int* index) {
  // Written as a negation so that NaN is refused as well, since it fails every comparison.
  if (!(millimetres >= 0) || !index) return E_INVALIDARG;
  const double* const thicknesses = GetThicknesses();
  *index = 1;
  // Finds the nearest thickness. With 0.5 at index 1 and 1.0 at index 2, a request for 0.75 is
  // equally far from both and stays at 1, because only a smaller distance replaces the choice.
  for (int i = 2; i <= ThicknessCount; ++i)
    if (std::abs(thicknesses[i] - millimetres) < std::abs(thicknesses[*index] - millimetres)) *index = i;
  return S_OK;
}

HRESULT QORDftStandard::GetSymbolFontAndChar(const QORUnicodeString& symbol, QORUnicodeString& font,
                                             QORUnicodeString& character) {
  const QORIDftAnnDataFromStd_var symbols = GetImpl();
  if (AnnMissing(symbols)) return E_UNEXPECTED;
  // The results go into local strings first, so the caller's font and character stay untouched
  // when the symbol is not found.
  QORUnicodeString symbolFont, text;
  const HRESULT result = symbols->GetSymbol(symbol, symbolFont, text);
  // Needs its own test, as codes starting with S_ count by convention as success and would pass
  // the FAILED check.
  if (result == S_NOTAPPLIED) return E_FAIL;
  if (FAILED(result)) return result;
  font = symbolFont;
  // A symbol may come with a longer text, of which only the first character is passed on.
  character = text.GetSubString(0, 1);
  return S_OK;
}
