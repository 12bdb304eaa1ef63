// What the descriptions of the legacy standard do alike. Each tells its fields by a function object that calls an
// action with every field, its value, and its place in the record of the legacy standard, which tells the type.
#pragma once

#include <cstring>

#include "host/legacy/record_text.h"
#include "host/legacy/standard.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwSTDValue.h"

// A text, whose field may lack room for it.
template <int length>
struct RecordText {
  char (&field)[length];
  QORString& whole;
};

struct SetType {
  void operator()(const auto&, QORDrwSTDValue& value, int&) const { value.SetType(QORDrwSTDValue::Integer); }
  void operator()(const auto&, QORDrwSTDValue& value, double&) const { value.SetType(QORDrwSTDValue::Double); }
  void operator()(const auto&, QORDrwSTDValue& value, char (&)[8]) const { value.SetType(QORDrwSTDValue::CharX8); }
  void operator()(const auto&, QORDrwSTDValue& value, char (&)[16]) const { value.SetType(QORDrwSTDValue::CharX16); }
  template <int length>
  void operator()(const auto& field, QORDrwSTDValue& value, const RecordText<length>& text) const {
    (*this)(field, value, text.field);
  }
};
struct ToLegacy {
  void operator()(const auto&, const QORDrwSTDValue& value, int& place) const { value.AsInteger(place); }
  void operator()(const auto&, const QORDrwSTDValue& value, double& place) const { value.AsDouble(place); }
  template <int length>
  void operator()(const auto&, const QORDrwSTDValue& value, const RecordText<length>& text) const {
    SetLegacyText(value.GetWholeText(), text.field, text.whole);
  }
};
struct FromLegacy {
  void operator()(const auto&, QORDrwSTDValue& value, int place) const { value.SetInteger(place); }
  void operator()(const auto&, QORDrwSTDValue& value, double place) const { value.SetDouble(place); }
  void operator()(const auto&, QORDrwSTDValue& value, const char (&place)[8]) const {
    value.SetCharX8(std::string(place, 8).c_str());
  }
  void operator()(const auto&, QORDrwSTDValue&, const char (&)[16]) const {}  // the name, which is set already
  template <int length>
  void operator()(const auto&, QORDrwSTDValue& value, const RecordText<length>& text) const {
    value.Valuate(GetLegacyText(text.field, text.whole).ConvertToChar());
  }
};

// 0: there is no such field.
template <class Record, class Description, class ForEachField>
int ValuateField(Description& description, ForEachField forEachField, const char* name, const char* text) {
  if (!name || !text) return 0;
  int isKnown = 0;
  Record unused;
  forEachField(description, unused, [&](const auto& field, QORDrwSTDValue& value, const auto&) {
    if (std::strcmp(field.name, name)) return;
    value.Valuate(text);
    isKnown = 1;
  });
  return isKnown;
}

// From the legacy standard in force, by the name that the description has. 0: there is none, or no consistent one.
template <class Record, class Description, class ForEachField>
int LoadDescription(Description& description, ForEachField forEachField, const QORDrwSTDValue& name) {
  const LegacyStandard* standard = LegacyStandard::Current();
  if (!standard || !name.IsSet()) return 0;
  Record legacy;
  SetLegacyText(name.GetWholeText(), legacy.Name, legacy.wholeName);
  if (FAILED(standard->Read(legacy))) return 0;
  forEachField(description, legacy, FromLegacy());
  return description.CheckConsistency();
}

// For the user; empty when there is no text for it.
QORUnicodeString GetDescriptionTitle(const QORDrwSTDValue& name);
int GetDescriptionFieldStrings(const char* catalog, const char* field, QORUnicodeString& name,
                               QORUnicodeString& comment);
