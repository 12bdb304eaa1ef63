// A group of values that the legacy standard of a drawing keeps under one name: how numbers, tolerances or characters
// look. It is filled from the texts of a standard file, or from the legacy standard in force (LegacyStandardScope).
#pragma once

#include "host/runtime/text.h"

class QORDrwStdDescription {
 public:
  virtual ~QORDrwStdDescription() = default;
  virtual int CheckConsistency() = 0;          // 1 = complete and in range
  virtual int CreateDescriptionInModel() = 0;  // writes it into the legacy standard; 0: it isn't consistent
  virtual int LoadDescriptionFromModel() = 0;  // reads the one of its name; 0: there is none, or no consistent one
  virtual const char* Type() = 0;              // "NUMERICAL_DISPLAY", "TOLERANCE" or "CHARACTER_GRAPHISM"
  virtual QORUnicodeString Name() = 0;         // for the user; empty when there is no text for it
  // For the user. A field without a name leaves it as it is.
  virtual int GetFieldStrings(const char* field, QORUnicodeString& name, QORUnicodeString& comment) = 0;
  virtual int Valuate(const char* field, const char* text) = 0;  // 0: there is no such field
  unsigned long Release() {
    delete this;
    return 0;
  }
};
