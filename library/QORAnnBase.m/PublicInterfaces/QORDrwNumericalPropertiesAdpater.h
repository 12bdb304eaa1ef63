// Base of everything that answers QORIDrwNumericalProperties: reads and writes the formats of an annotation's values.
#pragma once

#include "interfaces/text.h"

class QORDrwNumericalPropertiesAdpater : public QORImplements<QORIDrwNumericalProperties> {
 public:
  // E_INVALIDARG: the standard has no such description, or it doesn't fit the value.
  HRESULT SetNumericalDescription(NumPropType kind, const QORUnicodeString& name) override;
  HRESULT GetNumericalDescription(NumPropType kind, QORUnicodeString& name) override;
  HRESULT GetListOfAvailableDescriptions(NumPropType, QORListValQORUnicodeString&) override { return E_NOTIMPL; }
  HRESULT SetPrecision(NumPropType kind, const double& precision) override;
  HRESULT GetPrecision(NumPropType kind, double& precision) override;
  HRESULT SetNbFactor(NumPropType kind, int count) override;
  HRESULT GetNbFactor(NumPropType kind, int& count) override;
  HRESULT SetRestDisplayType(NumPropType kind, int type) override;
  HRESULT GetRestDisplayType(NumPropType kind, int& type) override;

 protected:
  // The format of a value. Its failure is that of the operation that asked.
  virtual HRESULT GetDimFormat(NumPropType kind, QORIDrwDimFormat_var& format) = 0;
  // S_OK when a description of that type (1 length, 2 angle) fits the value.
  virtual HRESULT CheckDescriptionType(NumPropType kind, int type) = 0;

 private:
  template <class Value, class Argument>
  HRESULT Forward(NumPropType kind, HRESULT (QORIDrwDimFormat::*operation)(Value), Argument& value);
};
