// Labels of annotations that are named in sequence: A to Z, then AA to ZZ, AAA and so on, or plain numbers.
#pragma once

#include "host/runtime/text.h"
#include "host/standard/enums.h"

class QORAnnLabelIndexToolbox {
 public:
  // 0 to 25 for a letter from A to Z in either case, full-width letters included; -1 for any other character.
  static int GetAlphabetIndex(char16_t character);

  // The label of an index from 1; smaller ones count as 1. An unknown type gives an empty label.
  static QORUnicodeString IndexToLabel(int index, QORReferenceType type);

  // 1 = valid. An empty label is valid; one of several letters repeats the same one, in either case.
  static unsigned char IsValidLabel(QORUnicodeString label, QORReferenceType type);

  // The index of a label, 1 when it is not valid.
  static int LabelToIndex(QORUnicodeString label, QORReferenceType type);
};
