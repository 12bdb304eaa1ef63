/*
 * Puts two interfaces on a drawing's standard object, so that callers read a value by its path
 * without knowing whether the legacy standard or the tree holds it. GetParameterName turns the
 * path into a parameter name, parameters_ resolves that name once and keeps the result, and later
 * reads of the same path start from there. Line thicknesses stay outside that cache, in
 * thicknesses_.
 */
#pragma once

#include "interfaces/standard.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDftStdParameter.h"

// The drafting standard of a drawing, as everything else reads it: one way to the values of its content and to the
// parameters of the legacy standard. Where values are found is remembered, and the thicknesses of lines until
// ResetCache.
class QORDftStandard : public QORImplements<QORIDftStandard, QORIDrwStandard> {
  QOR_CLASS(QORDftStandard, QORBaseUnknown, QORDataExtension, "DrwStandard")

 public:
  HRESULT GetStandardName(char16_t** name) override;
  HRESULT GetParentName(char16_t** name) override;
  HRESULT SetStandardName(const char16_t* name) override;
  HRESULT SetParentName(const char16_t* name) override;

  // The count given here tells callers how much room the arrays of the plural getters need.
  HRESULT GetParameterType(const char* path, int* type, int* count) override;
  HRESULT GetParameterStatus(const char* path, int* status) override;
  HRESULT GetStringValue(const char* path, int index, QORUnicodeString& value) override;
  HRESULT GetDoubleValue(const char* path, int index, double* value) override;
  HRESULT GetIntegerValue(const char* path, int index, int* value) override;
  HRESULT GetStringValues(const char* path, QORUnicodeString** values, int* count) override;
  HRESULT GetDoubleValues(const char* path, double* values, int* count) override;
  HRESULT GetIntegerValues(const char* path, int* values, int* count) override;
  HRESULT GetValueAsText(const char* path, int index, QORUnicodeString& text) override;
  HRESULT GetValuesAsTexts(const char* path, QORUnicodeString** texts, int* count) override;

  HRESULT ListParameterNames(QORListValQORUnicodeString& names) override;
  HRESULT GetRecordTypeName(const char* path, QORUnicodeString& name) override;
  HRESULT GetRecordFieldPaths(const char* path, QORListValQORUnicodeString& paths) override;
  HRESULT GetDescriptionNames(const char* kind, QORListValQORUnicodeString& names) override;
  HRESULT GetThicknessIndex(double millimetres, int* index) override;
  HRESULT GetSymbolFontAndChar(const QORUnicodeString& symbol, QORUnicodeString& font,
                               QORUnicodeString& character) override;

  HRESULT GetStandardValueAccess(QORIStandardValue** access) override;
  HRESULT GetYqAnnotationStandard(QORIAnnotationStandard** standard) override;
  HRESULT NoOp() override { return S_OK; }
  int GetVersion() override;
  HRESULT ResetCache() override;

 private:
  static constexpr int ThicknessCount = 63;

  QORIContainer_var GetDrawing();
  QORUnicodeString GetName();
  QORUnicodeString GetParameterName(const QORUnicodeString& path);
  // Element 0 is no thickness, so a search starts at 1 and has to skip negative entries.
  const double* GetThicknesses();  // from index 1; negative ones are not set

  // Both lambdas capture this, so a copied or moved object would still ask the old one. GetImpl()
  // runs when the cache calls the maker, not during construction, and the empty name stands for
  // the whole standard.
  QORDftParameterCache parameters_{[this] { return QORDftStdParameter(QORIDftStandard_var(GetImpl()), ""); },
                                   [this](const QORUnicodeString& path) { return GetParameterName(path); }};
  std::vector<double> thicknesses_;
};
