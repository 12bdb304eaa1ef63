// The keywords of legacy standard files.
#pragma once

#include <span>
#include <string_view>

enum StandardValueType { StandardInteger = 3, StandardReal = 4, StandardText = 6 };

enum StandardKeywordGroup { StandardParameter, ToleranceField, NumericalDisplayField };

struct StandardKeyword {
  // Without alias the parameter has the keyword's own name. Type 0: a value of this keyword is not kept.
  constexpr StandardKeyword(const char* keyword, int type, const char* alias = nullptr, bool isRequired = true)
      : keyword(keyword), alias(alias ? alias : keyword), type(type), isRequired(isRequired) {}

  const char* keyword;
  const char* alias;  // the parameter of the legacy annotation standard, or of a description, that it sets
  int type;
  bool isRequired;
};

// In the order of QORDftStandardServices::GetIndexFromKeyword.
std::span<const StandardKeyword> GetStandardKeywords();
StandardKeywordGroup GetGroupOfKeyword(int place);  // from 0; fields stand only inside descriptions
