// The parameters of the legacy standard, and the keywords by which standards name them.
//
//   int symbol[8];
//   standard->GetStandardParameter(GetYqStdParam("SCHOA2"), symbol, nullptr, 0);
#pragma once

#include <span>
#include <string_view>

#include "host/legacy/parameters.h"

// Reads give the whole value. Writes give what the element says: -1 the whole value, 0 one element for all, else that
// element, from 1.
class QORDrwYqStdParam {
 public:
  constexpr QORDrwYqStdParam(const char* name, int type, int count = 1, int element = -1, int number = -1)
      : name(name), type(type), count(count), element(element), number(number) {}
  constexpr int ElementSize() const { return type == LegacyInteger ? 4 : type == LegacyText16 ? 16 : 8; }
  constexpr int Size() const { return count * ElementSize(); }

  const char* name;
  int type;   // LegacyParameterType
  int count;  // of elements
  int element;
  int number;  // -1: it is known by name only
};

// How the value of a dimension is placed. Standards have no keyword for it.
inline constexpr QORDrwYqStdParam AutoModeParam("SORTIE", LegacyInteger);

struct QORDrwYqStdKeyword {
  const char* keyword;
  QORDrwYqStdParam parameter;
};
std::span<const QORDrwYqStdKeyword> GetYqStdKeywords();
const QORDrwYqStdParam* FindYqStdParam(std::string_view keyword);           // null: it is none
const QORDrwYqStdParam& GetYqStdParam(const char* name, int element = -1);  // the table holds it
