// The symbols at the ends of leaders and dimension lines. Whoever adds one adds a row here, and its shape to what draws
// it.
#pragma once

#include <algorithm>
#include <iterator>

#include "host/standard/enums.h"

enum SymbolShape {
  CentredSymbol = 0,  // its size reaches across
  TriangleSymbol,     // its size is a side
  ArrowSymbol         // its size is a side
};

struct EndSymbol {
  QORSymbolType type;
  int lineCode;      // of legacy elements; -1: they can't draw it
  const char* name;  // in drafting standards
  SymbolShape shape = CentredSymbol;
  // Where standards keep its size: a parameter of its node in "DressUp.Symbols", beside an "Angle" or not, and keywords
  // of the node "Dimension" for leaders and dimension lines. Null: nowhere.
  const char* size = nullptr;
  bool hasAngle = false;
  const char *lineSize = nullptr, *lineAngle = nullptr;
  int sinceVersion = 0;     // of standards that know it by these keywords
  bool isOnLeaders = true;  // false: on dimension lines only
};

// Dimension lines know the first ones by their place.
inline constexpr EndSymbol EndSymbols[] = {
    {SymNone, 0, "None"},
    {SymSimpleArrow, 1, "SimpleArrow", ArrowSymbol, "Length", true, "SYMBArrowSide", "SYMBArrowAngle"},
    {SymClosedArrow, 2, "ClosedArrow", ArrowSymbol, "Length", true, "SYMBClosedArrowSide", "SYMBClosedArrowAngle"},
    {SymFilledArrow, 3, "FilledArrow", ArrowSymbol, "Length", true, "SYMBFilledArrowSide", "SYMBFilledArrowAngle"},
    {SymSymmetricArrow, 4, "SymetricArrow", ArrowSymbol, "Length", true, "SYMBSymetricArrowSide",
     "SYMBSymetricArrowAngle"},
    {SymSlash, 5, "Slash", CentredSymbol, nullptr, false, nullptr, nullptr, 0, false},
    {SymCircle, 6, "Circle", CentredSymbol, "Diameter", false, "SYMBCircleDiameter"},
    {SymFilledCircle, 7, "FilledCircle", CentredSymbol, "Diameter", false, "SYMBFilledCircleDiameter"},
    {SymSymmetricCircle, 8, "SymetricCircle", CentredSymbol, "Diameter", false, "SYMBSymetricCircleDiameter"},
    {SymCrossCircle, 9, "CrossCircle", CentredSymbol, "Diameter", false, "SYMBCrossCircleDiameter"},
    {SymTriangle, 10, "Triangle", TriangleSymbol, "Length", false, "SYMBTriangleSide"},
    {SymFilledTriangle, 11, "FilledTriangle", TriangleSymbol, "Length", false, "SYMBFilledTriangleSide"},
    {SymPlus, 12, "Plus", CentredSymbol, "Length", false, "SYMBPlusHeight"},
    {SymCross, 13, "Cross", CentredSymbol, "Length", false, "SYMBCrossSide"},
    {SymDoubleArrow, 14, "DoubleArrow", CentredSymbol, "Length", true, "SYMBArrowSide", "SYMBArrowAngle", 180, false},
    {SymWhiteSquare, -1, "WhiteFilledSquare", CentredSymbol, "Length"},
    {SymBlackSquare, -1, "BlackFilledSquare", CentredSymbol, "Length"},
    {SymWave, -1, "WaveArrow", CentredSymbol, "Diameter"},
    {SymDoubleFilledArrow, -1, "DoubleFilledArrow", CentredSymbol, "Length", true, "SYMBFilledArrowSide",
     "SYMBFilledArrowAngle", 180},
};
inline constexpr int LineSymbolCount = 15;
static_assert([] {
  for (int i = 0; i < static_cast<int>(std::size(EndSymbols)); ++i)
    if (EndSymbols[i].lineCode != (i < LineSymbolCount ? i : -1)) return false;
  return true;
}());

// Null for a code without name.
constexpr const EndSymbol* FindEndSymbol(int type) {
  const auto* found = std::ranges::find(EndSymbols, type, &EndSymbol::type);
  return found == std::end(EndSymbols) ? nullptr : found;
}

// Where legacy standards keep size and angle of a line's symbol, from 0; -1: nowhere. A double arrow is made of simple
// ones.
constexpr int FindSizeOfLineSymbol(int lineCode) {
  if (lineCode < 1 || lineCode >= LineSymbolCount) return -1;
  return (EndSymbols[lineCode].type == SymDoubleArrow ? FindEndSymbol(SymSimpleArrow)->lineCode : lineCode) - 1;
}
