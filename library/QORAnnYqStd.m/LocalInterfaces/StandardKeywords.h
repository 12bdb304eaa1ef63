// The keywords of legacy standard files.
#pragma once

#include <span>

#include "interfaces/standard.h"

class QORDrwYqStdParam;

constexpr bool IsStandardInteger(int type) { return type == StandardColor || type == StandardInteger; }
constexpr bool IsStandardText(int type) { return type == StandardText || type == StandardItem; }

enum StandardKeywordGroup { StandardParameter, ToleranceField, NumericalDisplayField };

struct StandardKeyword {
  // Without alias the parameter has the keyword's own name.
  constexpr StandardKeyword(const char* keyword, const char* alias = nullptr, bool isRequired = true, int fieldType = 0)
      : keyword(keyword), alias(alias ? alias : keyword), isRequired(isRequired), fieldType(fieldType) {}

  const char* keyword;
  const char* alias;  // the parameter of the legacy annotation standard, or of a description, that it sets
  bool isRequired;
  int fieldType;  // of a field of a description
};

// In the order of QORDftStandardServices::GetIndexFromKeyword; places count from 0.
std::span<const StandardKeyword> GetStandardKeywords();
StandardKeywordGroup GetGroupOfKeyword(int place);  // fields stand only inside descriptions
int GetTypeOfKeyword(int place);                    // 0: values of this keyword are not kept
int GetStandardValueType(const QORDrwYqStdParam& parameter);
