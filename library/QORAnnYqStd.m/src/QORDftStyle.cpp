/*
 * Presents one style of a standard as an object whose values are reached by paths relative to the
 * style. Each access goes through parameters_, which finds and keeps the parameter for a path, and
 * the parameter does the reading or writing. Because the parameters carry both family and style
 * name, they resolve to nodes of the value tree and not to legacy parameters. The style holds no
 * values itself, so changes go straight to the standard.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/QORDftStyle.h"

#include "host/drawing/toolboxes.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardKeywords.h"

QOR_BOA(QORDftStyle, QORIDftStyle)

namespace {

// The caller owns the allocated text. An empty text is reported as E_FAIL with a null pointer, not
// as an empty string.
HRESULT HandOut(const QORUnicodeString& text, char16_t** out) {
  if (!out) return E_INVALIDARG;
  *out = text.IsNull() ? nullptr : QORDftStandardToolbox::AllocateWChar(text);
  return *out ? S_OK : E_FAIL;
}

}  // namespace

// The standard is dereferenced at once and so must not be null. The lambda captures this and runs
// later, whenever the cache needs a new start, so it relies on the style staying at its address.
// Note the order: family comes before name in the parameter, but after it here.
QORDftStyle::QORDftStyle(const QORIDftStandard_var& standard, const QORUnicodeString& name,
                         const QORUnicodeString& family)
    : name_(name), family_(family), standard_(standard), version_(standard->GetVersion()), parameters_([this] {
        return QORDftStdParameter(QORIDftStandard_var(standard_.Get()), "", family_, name_);
      }) {}

// Asks the style manager afresh on each call, so a style that has since vanished from the standard
// is noticed. A missing manager counts as null too.
int QORDftStyle::IsNull() const {
  const QORIDftStyleManager_var styles = standard_.Get();
  QORIDftStyle_var present;
  return !styles || FAILED(styles->GetStyle(name_.View().data(), family_.View().data(), present.Receive()));
}

HRESULT QORDftStyle::GetName(char16_t** name) { return HandOut(name_, name); }
HRESULT QORDftStyle::GetFamily(char16_t** family) { return HandOut(family_, family); }

HRESULT QORDftStyle::GetStyleManager(QORIDftStyleManager** manager) {
  if (AnnMissing(manager)) return E_UNEXPECTED;
  // A pointer that is already set is refused, since overwriting it would lose the reference it
  // holds.
  if (AnnFails(!*manager, "*oStyleManager should be NULL")) return E_FAIL;
  const QORIDftStyleManager_var found = standard_.Get();
  if (AnnMissing(found)) return E_UNEXPECTED;
  *manager = found;
  (*manager)->AddRef();
  return S_OK;
}

// ---- Values

HRESULT QORDftStyle::GetParameterType(const char* path, int* type, int* count) {
  if (!type) return E_INVALIDARG;
  const QORDftStdParameter* parameter = parameters_.Find(path);
  *type = parameter ? parameter->GetType() : 0;
  if (count) *count = parameter ? parameter->GetCount() : 0;
  return *type ? S_OK : E_FAIL;
}

HRESULT QORDftStyle::GetParameterState(const char* path, int* state) {
  // Cleared here as well as in the getter, so that the caller sees 0 whichever way Run fails.
  if (state) *state = 0;
  return parameters_.Run(path, &QORDftStdParameter::GetStateFlag, state);
}

HRESULT QORDftStyle::GetStringValue(const char* path, int index, QORUnicodeString& value) {
  const HRESULT result = parameters_.RunOn(path, index, &QORDftStdParameter::GetStringValue, value);
  // Replaces the empty text that the parameter's getter leaves on failure. Callers must go by the
  // result and not test for an empty value.
  if (FAILED(result)) value = "XXX";
  return result;
}
HRESULT QORDftStyle::GetStringValues(const char* path, QORUnicodeString** values, int* count) {
  return parameters_.Run(path, &QORDftStdParameter::GetStringValues, values, count);
}

HRESULT QORDftStyle::GetRealValue(const char* path, int index, double* value) {
  if (value) *value = 0;
  return parameters_.RunOn(path, index, &QORDftStdParameter::GetRealValue, value);
}
HRESULT QORDftStyle::GetRealValues(const char* path, double* values, int* count) {
  return parameters_.Run(path, &QORDftStdParameter::GetRealValues, values, count);
}

// Colours, which are of another type, are read and written whole.
const QORDftStdParameter* QORDftStyle::FindInteger(const char* path, int index) {
  const QORDftStdParameter* parameter = parameters_.Find(path);
  const bool isThere =
      parameter && parameter->GetType() == StandardInteger && index >= 1 && index <= parameter->GetMaxIndex();
  return isThere ? parameter : nullptr;
}

HRESULT QORDftStyle::GetIntegerValue(const char* path, int index, int* value) {
  if (value) *value = 0;
  const QORDftStdParameter* parameter = FindInteger(path, index);
  return parameter ? parameter->GetIntegerValue(index, value) : E_FAIL;
}
HRESULT QORDftStyle::GetIntegerValues(const char* path, int* values, int* count) {
  return parameters_.Run(path, &QORDftStdParameter::GetIntegerValues, values, count);
}

HRESULT QORDftStyle::SetStringValue(const char* path, int index, QORUnicodeString value) {
  return parameters_.RunOn(path, index, &QORDftStdParameter::SetStringValue, value);
}
// The texts are written, and callers are told E_NOTIMPL as ever. E_FAIL: there are no texts at the path.
HRESULT QORDftStyle::SetStringValues(const char* path, QORUnicodeString** values, int count) {
  // The path is checked before the array, so a null array at a path without texts gives E_FAIL and
  // not E_INVALIDARG.
  const QORDftStdParameter* parameter = parameters_.Find(path);
  if (!parameter || !IsStandardText(parameter->GetType())) return E_FAIL;
  if (!values) return E_INVALIDARG;
  parameter->SetStringValues(values, count);
  return E_NOTIMPL;
}

HRESULT QORDftStyle::SetRealValue(const char* path, int index, double value) {
  return parameters_.RunOn(path, index, &QORDftStdParameter::SetRealValue, value);
}
HRESULT QORDftStyle::SetRealValues(const char* path, const double* values, int count) {
  return parameters_.Run(path, &QORDftStdParameter::SetRealValues, values, count);
}

HRESULT QORDftStyle::SetIntegerValue(const char* path, int index, int value) {
  // Same gate as for reading, so the type and the index range are checked before anything is
  // written.
  const QORDftStdParameter* parameter = FindInteger(path, index);
  return parameter ? parameter->SetIntegerValue(index, value) : E_FAIL;
}
HRESULT QORDftStyle::SetIntegerValues(const char* path, const int* values, int count) {
  return parameters_.Run(path, &QORDftStdParameter::SetIntegerValues, values, count);
}

// S_OK is returned even when nothing could be listed.
HRESULT QORDftStyle::ListParameters(QORListValQORUnicodeString& paths) {
  parameters_.GetWhole().ListRelativeValueNames(paths);
  return S_OK;
}
