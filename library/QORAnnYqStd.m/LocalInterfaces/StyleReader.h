// Reads the values of a style for those who see it as properties of an annotation.
#pragma once

#include <initializer_list>

#include "interfaces/standard.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/StyleNames.h"

class StyleReader {
 public:
  explicit StyleReader(const QORBaseUnknown_var& style);
  explicit operator bool() const { return style_; }
  const QORIDftStyle_var& Style() const { return style_; }

  bool IsOf(std::initializer_list<const char*> families) const;
  bool IsDimension() const;  // a measured one, not a coordinate dimension

  HRESULT Get(const char* path, QORUnicodeString& value) const { return style_->GetStringValue(path, 1, value); }
  HRESULT Get(const char* path, double& value) const { return style_->GetRealValue(path, 1, &value); }
  HRESULT Get(const char* path, int& value) const { return style_->GetIntegerValue(path, 1, &value); }

 private:
  QORIDftStyle_var style_;
  QORUnicodeString family_;
};

// E_FAIL, and an unchanged code: the text is none of the names.
template <class Code>
HRESULT FindCode(const StyleNames& names, const QORUnicodeString& text, Code& code) {
  const auto* found = names.Find(text);
  if (found) code = static_cast<Code>(found->second);
  return found ? S_OK : E_FAIL;
}
