/*
 * Keeps the name, display factor and precision of a format together in one property, as a sequence
 * of FieldCount values. A getter reads the whole sequence and picks its field; a setter reads it,
 * replaces one field and writes everything back. The name has to be set first, because the other
 * setters refuse to start a new sequence.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnFormatProperty.h"

#include "host/features/spec_object.h"
#include "host/runtime/value.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

bool QORAnnFormatProperty::Read(_SEQUENCE_CORBAAny& fields) {
  const QORIProperty_var properties = GetImpl();
  CORBAAny stored;
  if (AnnMissing(properties) || FAILED(properties->GetProperty(propertyName_, stored))) return false;
  // A sequence of another length is refused as a whole, since the fields are found by their index.
  return !AnnFails(stored.Get(fields) && fields.length() == FieldCount);
}

template <class Value>
HRESULT QORAnnFormatProperty::Get(Field field, Value& value) {
  _SEQUENCE_CORBAAny fields;
  // On S_DEFAULTED the caller relies on the default that it put into value beforehand.
  return Read(fields) && fields[field].Get(value) ? S_OK : S_DEFAULTED;
}

template <class Value>
HRESULT QORAnnFormatProperty::Set(Field field, const Value& value) {
  _SEQUENCE_CORBAAny fields;
  if (!Read(fields)) {
    // Only a name can begin a format. The other fields then start with the same values that the
    // getters answer by default, 1 and 0.01.
    if (field != Name) return E_INVALIDARG;
    fields.length(FieldCount);
    fields[DisplayFactor].Set(short{1});
    fields[Precision].Set(0.01);
  }
  fields[field].Set(value);
  CORBAAny stored;
  stored.Set(fields);
  const QORIProperty_var properties = GetImpl();
  if (AnnMissing(properties)) return E_UNEXPECTED;
  const HRESULT result = properties->SetProperty(propertyName_, stored);
  // The text is written in this format, but a change of a property marks nobody.
  if (const QORISpecObject_var feature = GetImpl(); feature && SUCCEEDED(result)) feature->SetUpToDate(0);
  return result;
}

HRESULT QORAnnFormatProperty::GetFormatName(QORUnicodeString& name) {
  name = "";
  const HRESULT result = Get(Name, name);
  // Only a stored name is padded; the default stays empty.
  if (result == S_OK) name.PadRight(16);
  return result;
}
HRESULT QORAnnFormatProperty::GetFormatUnit(int& unit) {
  // S_FALSE passes SUCCEEDED but not a comparison with S_OK, so callers must choose their test
  // with care.
  return SUCCEEDED(GetFormatDisplayUnit(unit)) ? S_FALSE : E_FAIL;
}
HRESULT QORAnnFormatProperty::GetFormatPrecision(double& precision) {
  precision = 0.01;
  return Get(Precision, precision);
}
HRESULT QORAnnFormatProperty::GetFormatType(int& type) {
  type = 1;
  return S_OK;
}
HRESULT QORAnnFormatProperty::GetFormatDisplayFactor(int& factor) {
  // The field is stored as a short, so it is read through a short and widened afterwards.
  short stored = 1;
  const HRESULT result = Get(DisplayFactor, stored);
  factor = stored;
  return result;
}

HRESULT QORAnnFormatProperty::DoSetName(const QORUnicodeString& name) { return Set(Name, name); }
HRESULT QORAnnFormatProperty::DoSetDisplayFactor(const int& factor) {
  return Set(DisplayFactor, static_cast<short>(factor));
}
HRESULT QORAnnFormatProperty::DoSetPrecision(const double& precision) { return Set(Precision, precision); }
