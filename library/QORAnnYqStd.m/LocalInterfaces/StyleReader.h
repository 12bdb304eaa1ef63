// Reads the values of a style for those who see it as properties of an annotation.
#pragma once

#include <initializer_list>
#include <utility>

#include "interfaces/standard.h"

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

// The code of a text in a table; E_FAIL, and an unchanged code, for one that isn't there.
template <class Code>
HRESULT FindCode(std::initializer_list<std::pair<const char*, int>> table, const QORUnicodeString& text, Code& code) {
  for (const auto& [name, value] : table) {
    if (text != name) continue;
    code = static_cast<Code>(value);
    return S_OK;
  }
  return E_FAIL;
}
