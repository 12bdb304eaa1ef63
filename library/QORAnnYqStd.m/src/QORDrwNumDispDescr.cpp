/*
 * Holds a numerical display format as named values and moves them to and from the legacy record of
 * the current standard. The ForEachField table pairs each value with its place in the record and
 * with the rule it must meet; the set-up of types, the check, the load, the write and the setting
 * by name all walk it. A write goes through the check first, so an inconsistent description never
 * reaches the standard.
 */
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"

#include <cstring>

#include "host/legacy/standard.h"
#include "interfaces/legacy.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/DescriptionFields.h"

namespace {

struct Field {
  const char* name;
  int part = 1;     // those of parts that the description doesn't have may stay unset
  int highest = 0;  // numbers from 1 to this one are sound; 0: all are
};

constexpr auto ForEachField = [](QORDrwNumDispDescr& description, LegacyNumericalDisplay& legacy, auto action) {
#define FIELD(Name, Place, ...) action(Field{#Name __VA_OPT__(, ) __VA_ARGS__}, description.Name, legacy.Place)
// Texts have two places in the record, a fixed one and a whole one, which travel together as one
// RecordText.
#define TEXT(Name, Place, Whole, ...) \
  action(Field{#Name __VA_OPT__(, ) __VA_ARGS__}, description.Name, RecordText{legacy.Place, legacy.Whole})
#define PART(i)                                                 \
  FIELD(NDFact_##i, NDFact[i - 1], i);                          \
  TEXT(NDSepar_##i, NDSepar[i - 1], wholeSeparators[i - 1], i); \
  FIELD(NDValPos_##i, NDValPos[i - 1], i);                      \
  FIELD(NDNulFac_##i, NDNulFac[i - 1], i);                      \
  FIELD(NDSepPos_##i, NDSepPos[i - 1], i);                      \
  FIELD(NDSepScl_##i, NDSepScl[i - 1], i)
  TEXT(NDName, Name, wholeName);
  // The numbers after the place fill part and highest: this field belongs to part 1 and must lie
  // between 1 and 3.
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
#undef TEXT
#undef FIELD
};

}  // namespace

// The caller owns the result, which is empty when nothing is found. The standard must not be null,
// and the cast relies on it giving a QORDrwNumDispDescr for this kind.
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
    // With NDFact 2, the fields of part 3 may stay unset while those of parts 1 and 2 must be set.
    // Fields with a highest number are judged by their number alone.
    if (field.highest ? number < 1 || number > field.highest : !value.IsSet() && field.part <= NDFact.GetInteger())
      isConsistent = 0;
  });
  return isConsistent;
}

LegacyNumericalDisplay QORDrwNumDispDescr::AsLegacy() {
  LegacyNumericalDisplay legacy;
  ForEachField(*this, legacy, ToLegacy());
  return legacy;
}

int QORDrwNumDispDescr::CreateDescriptionInModel() {
  LegacyStandard* standard = LegacyStandard::Current();
  if (!standard || !CheckConsistency()) return 0;
  LegacyNumericalDisplay legacy = AsLegacy();
  for (int i = 0; i < 3; ++i) {
    // Takes exactly 8 characters, as the place in the record needs no closing zero; the string
    // adds one. CleanString() shortens the text in place but not the size of the string, hence
    // strlen: "mm" and six spaces give 2.
    std::string separator(legacy.NDSepar[i], 8);
    QORDrwSTDValue::CleanString(separator.data());
    legacy.NDSeparLength[i] = static_cast<int>(std::strlen(separator.c_str()));
    legacy.Arg11[i] = 1;
  }
  legacy.Arg21 = 2;
  // Reached only with the separator lengths filled in, which the table doesn't do.
  return SUCCEEDED(standard->Write(legacy));
}

int QORDrwNumDispDescr::LoadDescriptionFromModel() {
  return LoadDescription<LegacyNumericalDisplay>(*this, ForEachField, NDName);
}

QORUnicodeString QORDrwNumDispDescr::Name() { return GetDescriptionTitle(NDName); }

int QORDrwNumDispDescr::GetFieldStrings(const char* field, QORUnicodeString& name, QORUnicodeString& comment) {
  return GetDescriptionFieldStrings("QORDrwNumDispDescr", field, name, comment);
}

int QORDrwNumDispDescr::Valuate(const char* field, const char* text) {
  return ValuateField<LegacyNumericalDisplay>(*this, ForEachField, field, text);
}
