// The font and size of characters in the legacy standard of a drawing. It can be read only.
#pragma once

#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwSTDValue.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwStdDescription.h"

class QORDrwGraphDescr : public QORDrwStdDescription {
 public:
  QORDrwGraphDescr();
  int CheckConsistency() override;
  int CreateDescriptionInModel() override;
  int LoadDescriptionFromModel() override;
  const char* Type() override { return "CHARACTER_GRAPHISM"; }
  QORUnicodeString Name() override;
  int GetFieldStrings(const char* field, QORUnicodeString& name, QORUnicodeString& comment) override;
  int Valuate(const char* field, const char* text) override;

  QORDrwSTDValue GNMGRC, GPOLCA, GCHASS, GHAUCA, GHTFLA, GVALRA, GLARCA, GHAUTE, GTAUHO, GANGIN, GSPICA;
};
