#pragma once

#include <unordered_map>

#include "interfaces/standard.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDftStdParameter.h"

// The styles of a drawing's standard. A filter is a list of style names in the standard, by which an application
// offers only some of them.
class QORDftStyleManager : public QORImplements<QORIDftStyleManager> {
  QOR_CLASS(QORDftStyleManager, QORBaseUnknown, QORDataExtension, "DrwStandard")

 public:
  HRESULT GetStyle(const char16_t* name, const char16_t* family, QORIDftStyle** style) override;
  HRESULT GetStyles(const char16_t* family, QORIUnknownList** styles, const char16_t* filter) override;
  HRESULT GetStyleFamilies(char16_t*** families, int* count) override;
  HRESULT IsStyleSupported(int* supported) override;
  HRESULT GetDefaultStyle(const char16_t* family, char16_t** name, const char16_t* filter) override;
  HRESULT SetDefaultStyle(const char16_t* family, const char16_t* name, const char16_t* filter) override;
  HRESULT ResetStyles() override;

 private:
  QORIDftStandard_var GetStandard();  // null when it is too old for styles
  bool Exists(const QORUnicodeString& name, const QORUnicodeString& family);
  QORListValQORUnicodeString ReadFilter(const QORUnicodeString& filter);
  QORUnicodeString FindDefault(const QORUnicodeString& family);  // empty: the family has no style

  QORDftParameterCache nodes_{[this] { return QORDftStdParameter(QORIDftStandard_var(GetImpl()), ""); }};
  std::unordered_map<QORUnicodeString, QORUnicodeString> chosen_;  // by family, or "family.filter"
  std::unordered_map<QORUnicodeString, QORIDftStyle_var> styles_;  // by "family.name"
};
