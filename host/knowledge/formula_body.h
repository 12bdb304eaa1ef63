// The body of a formula: texts and inputs, joined by "+". Inputs go by their number from 1, as they are stored, or by
// their name:
//
//   "M" + a1 + " long"
//   "M" + `Bolt\Size` + " long"
//
// A backslash stands in front of each " and each backslash of a text. A ` in a name is written twice.
#pragma once

#include <vector>

#include "host/runtime/text.h"

struct QORFormulaTerm {
  int input = 0;  // from 1; 0 for a text
  QORUnicodeString text;
};

// False: it is none, or names an input that it hasn't got. The terms before that are there.
bool QORReadFormulaBody(const QORUnicodeString& body, const std::vector<QORUnicodeString>& inputNames,
                        std::vector<QORFormulaTerm>& terms);
// With input names given, writes these in place of a1, a2, ...
QORUnicodeString QORWriteFormulaBody(const std::vector<QORFormulaTerm>& terms,
                                     const std::vector<QORUnicodeString>* inputNames);
