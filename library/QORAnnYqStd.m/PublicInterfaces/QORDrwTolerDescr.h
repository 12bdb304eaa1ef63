// How the legacy standard of a drawing lays out a tolerance beside its value.
#pragma once

#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwSTDValue.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwStdDescription.h"

// Keeps the layout of a tolerance as separate values, each of which knows whether it was set, so
// that a description can be filled field by field before CheckConsistency judges the whole.
class QORDrwTolerDescr : public QORDrwStdDescription {
 public:
  QORDrwTolerDescr();
  int CheckConsistency() override;
  int CreateDescriptionInModel() override;
  int LoadDescriptionFromModel() override;
  const char* Type() override { return "TOLERANCE"; }
  QORUnicodeString Name() override;
  int GetFieldStrings(const char* field, QORUnicodeString& name, QORUnicodeString& comment) override;
  int Valuate(const char* field, const char* text) override;

  // A value starts Untyped, and its typed setters and getters work only once SetType has given it
  // the matching type.
  QORDrwSTDValue TolName, TolType, TolSepar_1, TolSepar_2, TolSymbolH, TolSepTo_1, TolSepTo_2, TolSepTo_3, TolTrailing,
      TolFractLine, TolPtOnValue, TolAnchorPt, TolIntX, TolIntY, TolExtY, TolExtX, TolMergeSame, TolShowNull, TolScale;
  QORDrwSTDValue TolDispFact;  // may stay unset: 1
};
