// A number format that is kept in a named property of the object. It is decimal, and its unit is the one displayed.
#pragma once

#include "library/QORAnnBase.m/PublicInterfaces/QORDrwDimFormatAdapter.h"

template <class T>
class QORSequence;
class CORBAAny;

// Until a name is set, getters answer S_DEFAULTED and nothing else can be set.
class QORAnnFormatProperty : public QORDrwDimFormatAdapter {
 public:
  explicit QORAnnFormatProperty(const QORUnicodeString& propertyName) : propertyName_(propertyName) {}

  HRESULT GetFormatName(QORUnicodeString& name) override;
  HRESULT GetFormatUnit(int& unit) override;  // S_FALSE
  HRESULT GetFormatPrecision(double& precision) override;
  HRESULT GetFormatType(int& type) override;
  HRESULT GetFormatDisplayFactor(int& factor) override;

 protected:
  HRESULT DoSetDisplayFactor(const int& factor) override;
  HRESULT DoSetName(const QORUnicodeString& name) override;
  HRESULT DoSetUnit(const int&) override { return S_FALSE; }
  HRESULT DoSetPrecision(const double& precision) override;
  HRESULT DoSetType(const int& type) override { return type == 1 ? S_OK : S_NOTAPPLIED; }

 private:
  enum Field { Name, DisplayFactor, Precision, FieldCount };
  bool Read(QORSequence<CORBAAny>& fields);
  template <class Value>
  HRESULT Get(Field field, Value& value);
  template <class Value>
  HRESULT Set(Field field, const Value& value);

  const QORUnicodeString propertyName_;
};
