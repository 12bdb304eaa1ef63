// Descriptions of a legacy standard in blocks of doubles. One walk serves reading and writing.
#pragma once

#include "host/legacy/standard.h"

// The order of the calls is the order of the values in the block, for reading as for writing, so a
// field that is moved, added or left out shifts all that follow it. The Arg fields keep their
// places too.
template <class Block>
void TransferDescription(Block& block, LegacyNumericalDisplay& d) {
  block(d.Name), block(d.NDType), block(d.NDUnit), block(d.NDGlobFact), block(d.NDNulFac), block(d.NDExise);
  block(d.NDSep1000), block(d.NDFact), block(d.NDValPos), block(d.NDSepar), block(d.Arg11), block(d.NDSepScl);
  block(d.NDSepPos), block(d.NDRestY), block(d.NDFinZer), block(d.NDSepNum), block(d.NDTypFrac), block(d.NDSepDen);
  block(d.NDOperY), block(d.NDNulOther), block(d.Arg21), block(d.NDResScl), block(d.NDFactCount);
  block(d.NDSeparLength), block(d.NDRestX);
}

// The field wholeName is not part of this walk, nor of the other two; ForEachWholeText hands it
// out.
template <class Block>
void TransferDescription(Block& block, LegacyTolerance& d) {
  block(d.Name), block(d.TolType), block(d.TolSepar), block(d.TolSymbolH), block(d.TolSepTo), block(d.TolTrailing);
  block(d.Arg7), block(d.Arg8), block(d.TolDispFact), block(d.Arg10), block(d.TolFractLine), block(d.TolPtOnValue);
  block(d.TolAnchorPt), block(d.TolIntY), block(d.TolIntX), block(d.TolExtY), block(d.TolExtX), block(d.TolMergeSame);
  block(d.TolShowNull), block(d.Arg20), block(d.TolScale);
}

template <class Block>
void TransferDescription(Block& block, LegacyGraphism& d) {
  block(d.Name), block(d.Font), block(d.GHAUCA), block(d.GLARCA), block(d.GANGIN), block(d.GSPICA), block(d.GHTFLA);
  block(d.GVALRA), block(d.GTAUHO), block(d.GCHASS), block(d.Option), block(d.fontIndex);
}

// Calls action(text) for each text that its field may lack room for.
template <class Description, class Action>
void ForEachWholeText(Description& description, Action action) {
  // The field itself is passed, not a copy, so an action that takes a reference can fill it.
  action(description.wholeName);
  // Decided when compiled: a description without wholeSeparators gives only its name.
  if constexpr (requires { description.wholeSeparators; })
    for (auto& separator : description.wholeSeparators) action(separator);
}
