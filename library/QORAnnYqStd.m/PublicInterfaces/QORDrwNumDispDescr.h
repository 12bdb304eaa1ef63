// How the legacy standard of a drawing writes a number: in which unit, in how many parts (degrees, minutes, seconds),
// with which separators and zeros.
#pragma once

#include <memory>

#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwSTDValue.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwStdDescription.h"

class QORIAnnotationStandard;
struct LegacyNumericalDisplay;

// NDFact is the count of the parts; those numbered 1 to 3 belong to one part each, the smallest first.
class QORDrwNumDispDescr : public QORDrwStdDescription {
 public:
  QORDrwNumDispDescr();
  // Null when the standard has none of that name.
  static std::unique_ptr<QORDrwNumDispDescr> Find(QORIAnnotationStandard* standard, const QORUnicodeString& name);

  LegacyNumericalDisplay AsLegacy();

  int CheckConsistency() override;
  int CreateDescriptionInModel() override;
  int LoadDescriptionFromModel() override;
  const char* Type() override { return "NUMERICAL_DISPLAY"; }
  QORUnicodeString Name() override;
  int GetFieldStrings(const char* field, QORUnicodeString& name, QORUnicodeString& comment) override;
  int Valuate(const char* field, const char* text) override;

  QORDrwSTDValue NDName, NDType, NDFact, NDUnit, NDGlobFact, NDExise, NDSep1000;
  QORDrwSTDValue NDFact_1, NDSepar_1, NDValPos_1, NDNulFac_1, NDSepPos_1, NDSepScl_1;
  QORDrwSTDValue NDFact_2, NDSepar_2, NDValPos_2, NDNulFac_2, NDSepPos_2, NDSepScl_2;
  QORDrwSTDValue NDFact_3, NDSepar_3, NDValPos_3, NDNulFac_3, NDSepPos_3, NDSepScl_3;
  QORDrwSTDValue NDNulOther, NDResScl, NDFinZer, NDSepNum, NDTypFrac, NDSepDen, NDOperY, NDRestY, NDRestX;
};
