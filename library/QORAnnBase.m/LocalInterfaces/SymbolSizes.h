// The symbols at the ends of leaders and dimension lines, as drafting standards name them, and where a standard says
// how large they are.
#pragma once

#include "host/drawing/enums.h"

enum SymbolShape {
  CentredSymbol = 0,  // its length reaches across
  TriangleSymbol,     // its length is a side
  ArrowSymbol         // its length is a side
};

// Parameters are null where the symbol has none.
struct SymbolSizes {
  QORSymbolType symbol;
  const char* name;
  SymbolShape shape = CentredSymbol;
  const char *dressUpLength = nullptr, *dressUpAngle = nullptr;
  const char *length = nullptr, *angle = nullptr;  // on leaders and dimension lines
  int sinceVersion = 0;                            // of standards that have the last two
};

const SymbolSizes* FindSymbolSizes(int symbol);  // null for a code without name
