// How welding symbols follow another standard: some draw the arrow side where others draw the other side, and some
// symbols have another name.
#pragma once

#include "host/drawing/axis_lines.h"

enum WeldingSymbolChange { SameWeldingSymbols = 0, FromISOWeldingSymbols = 1, ToISOWeldingSymbols = 2 };

// 1: the two sides change places. The displays are "System-A" or "System-B".
int IsWeldingSystemChange(QORUnicodeString oldStandard, QORUnicodeString oldDisplay, QORUnicodeString newStandard,
                          QORUnicodeString newDisplay);
// Exchanges all that stands on the two sides; a failure leaves the symbol as it was.
HRESULT SwapWeldingSides(QORIDftWelding* welding);
// Gives the symbols the names of the new standard, and "Edge" the name that it has since version 210. E_FAIL: there is
// nothing to rename.
HRESULT ConvertWeldingSymbols(QORIDftWelding* welding, int upgradesEdge, int change);
