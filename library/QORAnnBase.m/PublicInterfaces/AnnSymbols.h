// The special symbols that annotation texts can hold: texts and geometric tolerances, surface roughness, welding.
//
// A row ties the tag or name of a symbol, as it is written in texts and in drafting standards, to the character that
// draws it in a symbol font. The tables are filled while the library loads, before all other static objects, and never
// change.
#pragma once

#include "host/runtime/text.h"

// The drafting standards that offer a symbol, one byte each. ASME offers what ANSI does.
enum QORSymbolStandards : unsigned {
  SymbolOfISO = 0xFF,
  SymbolOfANSI = 0xFF00,
  SymbolOfJIS = 0xFF0000,
  SymbolOfISOAndJIS = SymbolOfISO | SymbolOfJIS,
  SymbolOfANSIAndJIS = SymbolOfANSI | SymbolOfJIS,
  SymbolOfAll = SymbolOfISO | SymbolOfANSI | SymbolOfJIS
};

struct QORDrwCstTxt {
  QORUnicodeString tag;  // "<DIAMETER>"
  char16_t character;
  QORString resourceKey;  // of its icon
};
struct RoughSymbolStruct {
  char16_t character;
  QORUnicodeString tag;
  int index;
  unsigned standards;
};
struct WeldSymbolStruct {
  char16_t character;
  QORUnicodeString name;
  QORString resourceKey;
  int index;
  int flag;  // 1 for fillets
  unsigned standards;
};

constexpr int SymbolListSize = 40;
extern const QORDrwCstTxt SymbolList[SymbolListSize];  // texts and geometric tolerances

constexpr int RoughSymbolListSize = 67;
extern const RoughSymbolStruct RoughSymbolList[RoughSymbolListSize];  // roughness, waviness and profile parameters
constexpr int RoughSymbolDirListSize = 11;
extern const RoughSymbolStruct RoughSymbolDirList[RoughSymbolDirListSize];  // lay directions
constexpr int RoughSymbolWPListSize = 7;
extern const RoughSymbolStruct RoughSymbolWPList[RoughSymbolWPListSize];  // lay directions offered to ISO and JIS

constexpr int WeldSymbolListSize = 36;
extern const WeldSymbolStruct WeldSymbolList[WeldSymbolListSize];
constexpr int WeldSymbolCompListSize = 6;
extern const WeldSymbolStruct WeldSymbolCompList[WeldSymbolCompListSize];  // contours
constexpr int WeldFinishSymbolListSize = 12;
extern const WeldSymbolStruct WeldFinishSymbolList[WeldFinishSymbolListSize];

// Single rows of SymbolList.
inline const QORDrwCstTxt& DiameterSymbolStruct = SymbolList[0];
inline const QORDrwCstTxt& PositionSymbolStruct = SymbolList[1];
inline const QORDrwCstTxt& PlusMinusSymbolStruct = SymbolList[2];
inline const QORDrwCstTxt& AngularitySymbolStruct = SymbolList[5];
inline const QORDrwCstTxt& CircularitySymbolStruct = SymbolList[6];
inline const QORDrwCstTxt& ConcentricitySymbolStruct = SymbolList[7];
inline const QORDrwCstTxt& CylindricitySymbolStruct = SymbolList[8];
inline const QORDrwCstTxt& ParallelismSymbolStruct = SymbolList[9];
inline const QORDrwCstTxt& PerpendicularitySymbolStruct = SymbolList[10];
inline const QORDrwCstTxt& SymmetrySymbolStruct = SymbolList[11];
inline const QORDrwCstTxt& TotalRenoutSymbolStruct = SymbolList[12];
inline const QORDrwCstTxt& StraightnessSymbolStruct = SymbolList[13];
inline const QORDrwCstTxt& FlatnessSymbolStruct = SymbolList[14];
inline const QORDrwCstTxt& ProfileOfALineSymbolStruct = SymbolList[15];
inline const QORDrwCstTxt& ProfileOfASurfaceSymbolStruct = SymbolList[16];
inline const QORDrwCstTxt& CircularRunoutSymbolStruct = SymbolList[17];
inline const QORDrwCstTxt& CounterSunkSymbolStruct = SymbolList[18];
inline const QORDrwCstTxt& CounterBoreSymbolStruct = SymbolList[19];
inline const QORDrwCstTxt& DepthSymbolStruct = SymbolList[20];
inline const QORDrwCstTxt& CenterLineSymbolStruct = SymbolList[21];
inline const QORDrwCstTxt& OhmSymbolStruct = SymbolList[22];
inline const QORDrwCstTxt& EnvelopeStruct = SymbolList[23];
inline const QORDrwCstTxt& FreeStateSymbolStruct = SymbolList[24];
inline const QORDrwCstTxt& AtLeastMaterialConditionSymbolStruct = SymbolList[25];
inline const QORDrwCstTxt& AtMaximumMaterialConditionSymbolStruct = SymbolList[26];
inline const QORDrwCstTxt& ProjectedToleranceZoneSymbolStruct = SymbolList[27];
inline const QORDrwCstTxt& RegardlessOfTheActualSizeSymbolStruct = SymbolList[28];
inline const QORDrwCstTxt& TangentPlaneSymbolStruct = SymbolList[29];
inline const QORDrwCstTxt& LowerOrEqualSymbolStruct = SymbolList[30];
inline const QORDrwCstTxt& GreaterOrEqualSymbolStruct = SymbolList[31];
inline const QORDrwCstTxt& SquareStruct = SymbolList[36];
inline const QORDrwCstTxt& STStruct = SymbolList[37];
inline const QORDrwCstTxt& ArrowStruct = SymbolList[38];
inline const QORDrwCstTxt& UnequallySymbolStruct = SymbolList[39];
