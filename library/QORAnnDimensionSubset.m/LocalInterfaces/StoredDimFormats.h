// How the values of a dimension are written, as its early object keeps it.
#pragma once

#include "library/QORAnnBase.m/PublicInterfaces/QORDrwDimFormatAdapter.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/QORDrwDimValueSubset.h"

class QORDrwStoredDimFormat : public QORDrwDimFormatAdapter {
 public:
  HRESULT GetFormatName(QORUnicodeString& name) override;  // S_FALSE: it follows no description
  HRESULT GetFormatUnit(int& unit) override;
  HRESULT GetFormatPrecision(double& precision) override;
  HRESULT GetFormatType(int& type) override;
  HRESULT GetFormatDisplayFactor(int& factor) override;  // what suits the unit until it is set

 protected:
  struct Fields {
    const DimByte &unit, &type, &displayFactor;
    const DimReal& precision;
    const DimListedDescription& description;
  };
  virtual const Fields& GetFields() = 0;
  virtual DimSlots GetSlots() = 0;  // empty: the dimension has no such value

  QORISpecObject_var DoGetFeature() override = 0;
  HRESULT DoSetDisplayFactor(const int& factor) override;
  HRESULT DoSetName(const QORUnicodeString& name) override;
  HRESULT DoSetUnit(const int& unit) override;
  HRESULT DoSetPrecision(const double& precision) override;
  HRESULT DoSetType(const int& type) override;

 private:
  template <int code, class Value>
  HRESULT Read(const DimParameter<code>& field, Value& value);
};

// That of a chamfer's second value.
class QORDrwDimSecondaryValueSubset : public QORDrwStoredDimFormat {
  QOR_CLASS(QORDrwDimSecondaryValueSubset, QORBaseUnknown, QORImplementation)

 public:
  QORDrwDimSecondaryValueSubset(const QORBaseUnknown_var& value, DimValueType type)
      : _ValueType(type), _BaseFeature(value) {}

 private:
  const Fields& GetFields() override;
  DimSlots GetSlots() override;
  QORISpecObject_var DoGetFeature() override { return _BaseFeature; }

  DimValueType _ValueType;
  QORIEarlySpec_var _BaseFeature;
};
