#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"

#include <algorithm>
#include <cstring>

#include "host/legacy/standard.h"
#include "host/runtime/error.h"
#include "interfaces/legacy.h"

namespace {

struct Field {
  const char* name;
  int part = 1;     // those of parts that the description doesn't have may stay unset
  int highest = 0;  // numbers from 1 to this one are sound; 0: all are
};

// Calls the action with each field, its value, and its place in the legacy standard, which tells its type.
template <class Action>
void ForEachField(QORDrwNumDispDescr& description, LegacyNumericalDisplay& legacy, Action action) {
#define FIELD(Name, Place, ...) action(Field{#Name __VA_OPT__(, ) __VA_ARGS__}, description.Name, legacy.Place)
#define PART(i)                            \
  FIELD(NDFact_##i, NDFact[i - 1], i);     \
  FIELD(NDSepar_##i, NDSepar[i - 1], i);   \
  FIELD(NDValPos_##i, NDValPos[i - 1], i); \
  FIELD(NDNulFac_##i, NDNulFac[i - 1], i); \
  FIELD(NDSepPos_##i, NDSepPos[i - 1], i); \
  FIELD(NDSepScl_##i, NDSepScl[i - 1], i)
  FIELD(NDName, Name);
  FIELD(NDType, NDType, 1, 3);
  FIELD(NDFact, NDFactCount, 1, 3);
  FIELD(NDUnit, NDUnit, 1, 5);
  FIELD(NDGlobFact, NDGlobFact);
  FIELD(NDExise, NDExise);
  FIELD(NDSep1000, NDSep1000);
  PART(1);
  PART(2);
  PART(3);
  FIELD(NDNulOther, NDNulOther);
  FIELD(NDResScl, NDResScl);
  FIELD(NDFinZer, NDFinZer);
  FIELD(NDSepNum, NDSepNum);
  FIELD(NDTypFrac, NDTypFrac);
  FIELD(NDSepDen, NDSepDen, 1, 2);
  FIELD(NDOperY, NDOperY);
  FIELD(NDRestY, NDRestY);
  FIELD(NDRestX, NDRestX);
#undef PART
#undef FIELD
}

struct SetType {
  void operator()(Field, QORDrwSTDValue& value, int&) const { value.SetType(QORDrwSTDValue::Integer); }
  void operator()(Field, QORDrwSTDValue& value, double&) const { value.SetType(QORDrwSTDValue::Double); }
  void operator()(Field, QORDrwSTDValue& value, char (&)[8]) const { value.SetType(QORDrwSTDValue::CharX8); }
  void operator()(Field, QORDrwSTDValue& value, char (&)[16]) const { value.SetType(QORDrwSTDValue::CharX16); }
};
struct ToLegacy {
  void operator()(Field, const QORDrwSTDValue& value, int& place) const { value.AsInteger(place); }
  void operator()(Field, const QORDrwSTDValue& value, double& place) const { value.AsDouble(place); }
  template <int length>
  void operator()(Field, const QORDrwSTDValue& value, char (&place)[length]) const {
    QORUnicodeString text;
    value.AsString(text);
    std::ranges::copy(LegacyName(text.ToLatin1().c_str(), length), place);
  }
};
struct FromLegacy {
  void operator()(Field, QORDrwSTDValue& value, int place) const { value.SetInteger(place); }
  void operator()(Field, QORDrwSTDValue& value, double place) const { value.SetDouble(place); }
  void operator()(Field, QORDrwSTDValue& value, const char (&place)[8]) const {
    value.SetCharX8(std::string(place, 8).c_str());
  }
  void operator()(Field, QORDrwSTDValue&, const char (&)[16]) const {}  // the name, which is set already
};

}  // namespace

std::unique_ptr<QORDrwNumDispDescr> QORDrwNumDispDescr::Find(QORIAnnotationStandard* standard,
                                                             const QORUnicodeString& name) {
  QORDrwStdDescription* found = standard->GetDescriptionFromName("NUMERICAL_DISPLAY", name);
  return std::unique_ptr<QORDrwNumDispDescr>(static_cast<QORDrwNumDispDescr*>(found));
}

QORDrwNumDispDescr::QORDrwNumDispDescr() {
  LegacyNumericalDisplay types;
  ForEachField(*this, types, SetType());
}

int QORDrwNumDispDescr::CheckConsistency() {
  int isConsistent = 1;
  LegacyNumericalDisplay unused;
  ForEachField(*this, unused, [&](const Field& field, const QORDrwSTDValue& value, const auto&) {
    const int number = value.GetInteger();
    if (field.highest ? number < 1 || number > field.highest : !value.IsSet() && field.part <= NDFact.GetInteger())
      isConsistent = 0;
  });
  return isConsistent;
}

int QORDrwNumDispDescr::CreateDescriptionInModel() {
  LegacyStandard* standard = LegacyStandard::Current();
  if (!standard || !CheckConsistency()) return 0;
  LegacyNumericalDisplay legacy;
  ForEachField(*this, legacy, ToLegacy());
  for (int i = 0; i < 3; ++i) {
    std::string separator(legacy.NDSepar[i], 8);
    QORDrwSTDValue::CleanString(separator.data());
    legacy.NDSeparLength[i] = static_cast<int>(std::strlen(separator.c_str()));
    legacy.Arg11[i] = 1;
  }
  legacy.Arg21 = 2;
  return SUCCEEDED(standard->Write(legacy));
}

int QORDrwNumDispDescr::LoadDescriptionFromModel() {
  const LegacyStandard* standard = LegacyStandard::Current();
  char name[17];
  if (!standard || !NDName.AsCharX16(name)) return 0;
  LegacyNumericalDisplay legacy;
  std::copy_n(name, 16, legacy.Name);
  if (FAILED(standard->Read(legacy))) return 0;
  ForEachField(*this, legacy, FromLegacy());
  return CheckConsistency();
}

QORUnicodeString QORDrwNumDispDescr::Name() {
  QORUnicodeString name;
  char key[17];
  if (NDName.AsCharX16(key)) QORMsgCatalog::GetText("QORDrwDescription", std::string(key) + ".Name", name);
  return name;
}

int QORDrwNumDispDescr::GetFieldStrings(const char* field, QORUnicodeString& name, QORUnicodeString& comment) {
  comment = "";
  QORMsgCatalog::GetText("QORDrwNumDispDescr", std::string(field) + ".Name", name);
  QORMsgCatalog::GetText("QORDrwNumDispDescrComment", std::string(field) + ".Comment", comment);
  return 1;
}

int QORDrwNumDispDescr::Valuate(const char* field, const char* text) {
  if (!field || !text) return 0;
  int isKnown = 0;
  LegacyNumericalDisplay unused;
  ForEachField(*this, unused, [&](const Field& each, QORDrwSTDValue& value, const auto&) {
    if (std::strcmp(each.name, field)) return;
    value.Valuate(text);
    isKnown = 1;
  });
  return isKnown;
}
