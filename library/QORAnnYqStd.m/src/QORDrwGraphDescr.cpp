/*
 * Holds a graphism description as named values and ties each to its place in a legacy record. One
 * table, ForEachField, drives the set-up of types, the check, the load and the setting of a field
 * by name, so a field added there reaches all four. GNMGRC must hold the name before a load.
 */
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwGraphDescr.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/DescriptionFields.h"

namespace {

constexpr const char* NotProvided = "Not yet implemented !!";

struct Field {
  const char* name;
};

constexpr auto ForEachField = [](QORDrwGraphDescr& description, LegacyGraphism& legacy, auto action) {
#define FIELD(Name, Place) action(Field{#Name}, description.Name, legacy.Place)
  FIELD(GNMGRC, Name);
  FIELD(GPOLCA, Font);
  FIELD(GCHASS, GCHASS);
  FIELD(GHAUCA, GHAUCA);
  FIELD(GHTFLA, GHTFLA);
  FIELD(GVALRA, GVALRA);
  FIELD(GLARCA, GLARCA);
  // GHAUTE and GHAUCA share one place in the record, so a load gives both from the same number.
  FIELD(GHAUTE, GHAUCA);
  FIELD(GTAUHO, GTAUHO);
  FIELD(GANGIN, GANGIN);
  FIELD(GSPICA, GSPICA);
#undef FIELD
};

}  // namespace

QORDrwGraphDescr::QORDrwGraphDescr() {
  LegacyGraphism types;
  ForEachField(*this, types, SetType());
}

// Gives 1 only when GCHASS is 1 or 2 and each field of the table is set.
int QORDrwGraphDescr::CheckConsistency() {
  int isConsistent = GCHASS.GetInteger() == 1 || GCHASS.GetInteger() == 2;
  LegacyGraphism unused;
  ForEachField(*this, unused, [&](const Field&, const QORDrwSTDValue& value, const auto&) {
    if (!value.IsSet()) isConsistent = 0;
  });
  return isConsistent;
}

int QORDrwGraphDescr::LoadDescriptionFromModel() {
  const LegacyStandard* standard = LegacyStandard::Current();
  // Room for 16 characters and the closing zero.
  char name[17];
  LegacyGraphism legacy;
  if (!standard || !GNMGRC.AsCharX16(name) || !standard->ReadGraphism(name, legacy)) return 0;
  // The fields are overwritten before the check, so a result of 0 can also come with loaded
  // values.
  ForEachField(*this, legacy, FromLegacy());
  return CheckConsistency();
}

int QORDrwGraphDescr::CreateDescriptionInModel() {
  AnnReport(NotProvided);
  return 0;
}

QORUnicodeString QORDrwGraphDescr::Name() {
  AnnReport(NotProvided);
  return "";
}

int QORDrwGraphDescr::GetFieldStrings(const char*, QORUnicodeString&, QORUnicodeString&) {
  AnnReport(NotProvided);
  return 0;
}

int QORDrwGraphDescr::Valuate(const char* field, const char* text) {
  return ValuateField<LegacyGraphism>(*this, ForEachField, field, text);
}
