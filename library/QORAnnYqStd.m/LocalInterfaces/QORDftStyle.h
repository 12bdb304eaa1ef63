#pragma once

#include "interfaces/standard.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDftStdParameter.h"

// A style of a drawing's standard: the values that one kind of annotation starts with. The style manager makes one
// object for each style.
class QORDftStyle : public QORImplements<QORIDftStyle> {
  QOR_CLASS(QORDftStyle, QORIDftStyle, QORImplementation)

 public:
  QORDftStyle(const QORIDftStandard_var& standard, const QORUnicodeString& name, const QORUnicodeString& family);

  int IsNull() const override;  // 1 also when its standard has another content now, without such a style

  HRESULT GetName(char16_t** name) override;
  HRESULT GetFamily(char16_t** family) override;
  HRESULT GetParameterType(const char* path, int* type, int* count) override;
  HRESULT GetParameterState(const char* path, int* state) override;
  HRESULT GetStringValue(const char* path, int index, QORUnicodeString& value) override;
  HRESULT GetStringValues(const char* path, QORUnicodeString** values, int* count) override;
  HRESULT GetRealValue(const char* path, int index, double* value) override;
  HRESULT GetRealValues(const char* path, double* values, int* count) override;
  HRESULT GetIntegerValue(const char* path, int index, int* value) override;
  HRESULT GetIntegerValues(const char* path, int* values, int* count) override;
  HRESULT SetStringValue(const char* path, int index, QORUnicodeString value) override;
  HRESULT SetStringValues(const char* path, QORUnicodeString** values, int count) override;
  HRESULT SetRealValue(const char* path, int index, double value) override;
  HRESULT SetRealValues(const char* path, const double* values, int count) override;
  HRESULT SetIntegerValue(const char* path, int index, int value) override;
  HRESULT SetIntegerValues(const char* path, const int* values, int count) override;
  HRESULT ListParameters(QORListValQORUnicodeString& paths) override;
  HRESULT GetStyleManager(QORIDftStyleManager** manager) override;
  int GetVersion() override { return version_; }

 private:
  const QORDftStdParameter* FindInteger(const char* path, int index);  // null: no integer, or no such element

  QORUnicodeString name_, family_;
  QORBaseUnknown_WR standard_;  // the standard owns the style
  int version_;
  QORDftParameterCache parameters_;
};
