/*
 * Holds a tolerance format as named values and exchanges them with the legacy record of the
 * current standard. The ForEachField table gives each value its place and the tolerance types that
 * need it, and the other methods walk this table. CheckConsistency() applies those needs for the
 * current TolType, and a write happens only when it agrees.
 */
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwTolerDescr.h"

#include "library/QORAnnYqStd.m/LocalInterfaces/DescriptionFields.h"

namespace {

// Makes one bit per type: Types(2, 4, 7) is 4 + 16 + 128 = 148.
constexpr unsigned Types(auto... types) { return (... | (1u << types)); }

struct Field {
  const char* name;
  unsigned types = ~0u;  // of tolerance that need it; 0: it may always stay unset
};

constexpr auto ForEachField = [](QORDrwTolerDescr& description, LegacyTolerance& legacy, auto action) {
#define FIELD(Name, Place, ...) action(Field{#Name __VA_OPT__(, ) __VA_ARGS__}, description.Name, legacy.Place)
  action(Field{"TolName"}, description.TolName, RecordText{legacy.Name, legacy.wholeName});
  FIELD(TolType, TolType);
  FIELD(TolSepar_1, TolSepar[0]);
  FIELD(TolSepar_2, TolSepar[1]);
  FIELD(TolSymbolH, TolSymbolH);
  FIELD(TolSepTo_1, TolSepTo[0], Types(1, 3, 5, 6));
  FIELD(TolSepTo_2, TolSepTo[1], Types(1, 3, 5, 6));
  FIELD(TolSepTo_3, TolSepTo[2], Types(1, 3, 5, 6));
  FIELD(TolTrailing, TolTrailing, Types(1, 2, 3, 4));
  FIELD(TolFractLine, TolFractLine, Types(2, 4, 7));
  FIELD(TolPtOnValue, TolPtOnValue);
  FIELD(TolAnchorPt, TolAnchorPt);
  FIELD(TolIntX, TolIntX);
  FIELD(TolIntY, TolIntY);
  FIELD(TolExtY, TolExtY);
  FIELD(TolExtX, TolExtX);
  FIELD(TolMergeSame, TolMergeSame, Types(1, 2, 3, 4));
  FIELD(TolShowNull, TolShowNull, Types(1, 2, 3, 4));
  FIELD(TolScale, TolScale);
  // With no type to need it, this may stay unset; CreateDescriptionInModel() then writes 1.0.
  FIELD(TolDispFact, TolDispFact, 0u);
#undef FIELD
};

}  // namespace

QORDrwTolerDescr::QORDrwTolerDescr() {
  LegacyTolerance types;
  ForEachField(*this, types, SetType());
}

int QORDrwTolerDescr::CheckConsistency() {
  const int type = TolType.GetInteger();
  // A shift by a negative number or by 32 and more is undefined, so such types get no bit. Only
  // the fields needed by all types are then required.
  const unsigned bit = type >= 0 && type < 32 ? 1u << type : 0u;
  int isConsistent = 1;
  LegacyTolerance unused;
  ForEachField(*this, unused, [&](const Field& field, const QORDrwSTDValue& value, const auto&) {
    // The test for ~0u stands apart because bit may be 0, and the mask would then excuse these
    // fields too.
    const bool isNeeded = field.types == ~0u || (field.types & bit);
    if (isNeeded && !value.IsSet()) isConsistent = 0;
  });
  return isConsistent;
}

int QORDrwTolerDescr::CreateDescriptionInModel() {
  LegacyStandard* standard = LegacyStandard::Current();
  if (!standard || !CheckConsistency()) return 0;
  LegacyTolerance legacy;
  ForEachField(*this, legacy, ToLegacy());
  // Comes after the table has filled the record, or the default would be at risk of being
  // overwritten.
  if (!TolDispFact.IsSet()) legacy.TolDispFact = 1.0;
  legacy.Arg7 = legacy.Arg8 = legacy.Arg10 = legacy.Arg20 = 1;
  return SUCCEEDED(standard->Write(legacy));
}

int QORDrwTolerDescr::LoadDescriptionFromModel() {
  return LoadDescription<LegacyTolerance>(*this, ForEachField, TolName);
}

QORUnicodeString QORDrwTolerDescr::Name() { return GetDescriptionTitle(TolName); }

int QORDrwTolerDescr::GetFieldStrings(const char* field, QORUnicodeString& name, QORUnicodeString& comment) {
  return GetDescriptionFieldStrings("QORDrwTolerDescr", field, name, comment);
}

int QORDrwTolerDescr::Valuate(const char* field, const char* text) {
  return ValuateField<LegacyTolerance>(*this, ForEachField, field, text);
}
