// Default content that steps of the version chain add whole.
#pragma once

#include <initializer_list>

#include "host/standard/enums.h"

class StandardEditor;

// The end symbols that standards know from the beginning, in the order in which files have them.
inline constexpr QORSymbolType StandardSymbols[] = {
    SymSimpleArrow, SymFilledArrow,  SymClosedArrow,     SymSymmetricArrow,
    SymCircle,      SymFilledCircle, SymSymmetricCircle, SymCrossCircle,
    SymSlash,       SymTriangle,     SymFilledTriangle,  SymWhiteSquare,
    SymBlackSquare, SymPlus,         SymCross,           SymDoubleArrow,
    SymWave};

// The kinds of dimensions that measure something, as against coordinate dimensions.
inline constexpr std::initializer_list<const char*> MeasuredDimensions = {
    "DistanceLengthDimension", "AngleDimension", "RadiusDimension", "DiameterDimension", "ChamferDimension"};

void AppendStyleEnums(StandardEditor& editor);  // the enumerations that style values name
void AppendStyles(StandardEditor& editor);      // one default style for each kind
void AppendPatterns(StandardEditor& editor);
void AppendLinetypes(StandardEditor& editor);
void AppendFrames(StandardEditor& editor);  // needs the record type "FrameDef"
void AddNumericalFormats(StandardEditor& editor);
void AddToleranceFormats(StandardEditor& editor, int version);  // those that the version brings
