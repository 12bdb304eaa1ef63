/*
 * Passes the number format settings for one kind of value on to the dimension format that
 * GetDimFormat finds for it. Setters and getters all go through Forward, which returns early if
 * there is no format. Getters then translate the result, so that a default is reported by the
 * success code their callers expect.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwNumericalPropertiesAdpater.h"

#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"

// Value and Argument are deduced apart, because the operation may take a reference where the
// caller's variable has the plain type, or a value where it is const. A single parameter would
// make the two deductions clash.
template <class Value, class Argument>
HRESULT QORDrwNumericalPropertiesAdpater::Forward(NumPropType kind, HRESULT (QORIDrwDimFormat::*operation)(Value),
                                                  Argument& value) {
  QORIDrwDimFormat_var format;
  const HRESULT result = GetDimFormat(kind, format);
  return FAILED(result) ? result : ((*format).*operation)(value);
}

namespace {

// Any other success of a getter means that the value is a default.
HRESULT Defaulted(HRESULT result, HRESULT code) { return result > 0 ? code : result; }

}  // namespace

HRESULT QORDrwNumericalPropertiesAdpater::SetNumericalDescription(NumPropType kind, const QORUnicodeString& name) {
  int type = 0;
  if (const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqAnnStandard(GetImpl()))
    if (const auto description = QORDrwNumDispDescr::Find(standard, name)) type = description->NDType.GetInteger();
  // A type of 0 means that there is no standard or that it has no description of this name. Either
  // is refused before the format is touched.
  if (!type || CheckDescriptionType(kind, type) != S_OK) return E_INVALIDARG;
  return Forward(kind, &QORIDrwDimFormat::SetFormatName, name);
}
HRESULT QORDrwNumericalPropertiesAdpater::GetNumericalDescription(NumPropType kind, QORUnicodeString& name) {
  // A default is reported as S_DEFAULTED here, but as S_FALSE by the other getters. S_OK and
  // failures pass through unchanged.
  return Defaulted(Forward(kind, &QORIDrwDimFormat::GetFormatName, name), S_DEFAULTED);
}
HRESULT QORDrwNumericalPropertiesAdpater::SetPrecision(NumPropType kind, const double& precision) {
  return Forward(kind, &QORIDrwDimFormat::SetFormatPrecision, precision);
}
HRESULT QORDrwNumericalPropertiesAdpater::GetPrecision(NumPropType kind, double& precision) {
  return Defaulted(Forward(kind, &QORIDrwDimFormat::GetFormatPrecision, precision), S_FALSE);
}
HRESULT QORDrwNumericalPropertiesAdpater::SetNbFactor(NumPropType kind, int count) {
  return Forward(kind, &QORIDrwDimFormat::SetFormatDisplayFactor, count);
}
HRESULT QORDrwNumericalPropertiesAdpater::GetNbFactor(NumPropType kind, int& count) {
  return Defaulted(Forward(kind, &QORIDrwDimFormat::GetFormatDisplayFactor, count), S_FALSE);
}
HRESULT QORDrwNumericalPropertiesAdpater::SetRestDisplayType(NumPropType kind, int type) {
  return Forward(kind, &QORIDrwDimFormat::SetFormatType, type);
}
HRESULT QORDrwNumericalPropertiesAdpater::GetRestDisplayType(NumPropType kind, int& type) {
  return Defaulted(Forward(kind, &QORIDrwDimFormat::GetFormatType, type), S_FALSE);
}
