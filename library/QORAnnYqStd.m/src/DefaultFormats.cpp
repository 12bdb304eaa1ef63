// The formats that every standard offers for tolerances and for numbers.
#include "host/legacy/numbers.h"
#include "host/legacy/record_text.h"
#include "host/legacy/standard.h"
#include "host/runtime/text.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/DefaultContent.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"

namespace {

// Two constant tables supply the same formats to two places. While the program or library loads,
// their rows become default records of the legacy standards; later, the two functions at the end
// of the file write them as text records through a StandardEditor. Values that are the same for
// each format are not in the tables but stand as constants in both paths, so a change to one of
// them has to be made twice. Rows are matched to members by position alone: moving or inserting a
// member shifts the meaning of each later column.
struct QORDrwParseStandardTolerFormat {
  int version;  // that brings it
  const char* Name;
  int TolType, TolSepar_1, TolSepar_2;
  double TolSymbolH;
  // The one number of the TolSepTo group that differs between formats; the text records write 0
  // for the first and the third.
  int TolSepTo_2, TolTrailing, TolFractLine, TolPtOnValue, TolAnchorPt;
  // X comes before Y in both pairs, whereas QORDrwTolerDescr declares TolExtY before TolExtX. In
  // CPL_50A1 the columns 0, 0, 0.214286, 0.25 are therefore TolIntX, TolIntY, TolExtX and TolExtY.
  double TolIntX, TolIntY, TolExtX, TolExtY;
  int TolMergeSame, TolShowNull;
  double TolScale;
};

// Has no version, unlike the tolerance rows: these formats are handed out all together.
struct QORDrwParseStandardNumDispFormat {
  const char* Name;
  int NDType, NDUnit, NDNulFac_1, NDNulFac_2, NDFinZer;
  const char* NDSepNum;
  // NDFact is how many parts a number is split into, while NDFact_1 to NDFact_3 are the sizes of
  // those parts, smallest first.
  int NDTypFrac, NDNulOther, NDFact;
  // Sizes are relative to the unit of the whole. NUM.ADMS has three parts in degrees: 0.000277778
  // is 1/3600 for seconds, 0.0166667 is 1/60 for minutes, and 1 is for degrees. NUM.DIMP has two,
  // 1 and 12, for inches and feet, and its unused third is 0.
  double NDFact_1, NDFact_2, NDFact_3;
  // A part without a separator has an empty text, never null, because these pointers are appended
  // to a std::string.
  const char *NDSepar_1, *NDSepar_2, *NDSepar_3;
  // There is no NDSepScl_1 column, since the first scale is 1 in each format.
  double NDSepScl_2, NDSepScl_3, NDSepPos_1, NDSepPos_2, NDSepPos_3;
};

// One format to a line, its fields in the order above.
// clang-format off

constexpr QORDrwParseStandardTolerFormat ToleranceFormats[] = {
    {250, "TOL_NUM2", 2, 0, 0,    1, 0, 2, 1, 8, 2,   0,   0.6,      0.6,     0, 1, 2, 0.7},
    {250, "ANS_NUM2", 2, 0, 0,    1, 0, 0, 1, 8, 2,   0,   0.6,      0.6,     0, 1, 2, 1},
    {250, "DIN_NUM2", 2, 0, 0,    1, 0, 2, 1, 8, 2,   0,   0.6,      0.6,     0, 1, 3, 0.7},
    {250, "SGL_NUM2", 2, 3, 4,    2, 0, 0, 1, 8, 2,   0,   0.6,      0.6,     0, 1, 2, 0.7},
    {250, "INC_NUM2", 2, 0, 0,    1, 0, 2, 1, 8, 2,   0,   0.6,      0.6,     0, 1, 1, 1},
    {250, "TOL_RES2", 4, 0, 0,    1, 0, 2, 1, 9, 3,   0,   0.6,        0,     0, 1, 2, 1},
    {250, "TOL_ALP1", 5, 0, 0,    1, 0, 0, 0, 9, 3,   0,     0,      0.6,     0, 0, 0, 1},
    {250, "TOL_ALP2", 6, 0, 0,    1, 1, 0, 0, 9, 3, 0.6,     0,      0.6,     0, 0, 0, 1},
    {250, "TOL_ALP3", 7, 0, 0,    1, 0, 0, 1, 8, 2,   0,   0.6,      0.6,     0, 0, 0, 0.7},
    {250, "TOL_0.7",  2, 0, 0,    1, 0, 2, 1, 9, 3,   0,  0.25,      0.5,     0, 1, 3, 0.715},
    {250, "TOL_1.0",  2, 0, 0,    1, 0, 2, 1, 9, 3,   0,   0.5,      0.5,     0, 1, 2, 1},
    {250, "ISONUM",   2, 3, 4,  2.5, 0, 0, 1, 9, 3,   0,   0.5,     -0.5,     0, 2, 2, 1},
    {250, "ISOALPH1", 5, 0, 0,    1, 0, 0, 0, 9, 3,   0,     0,      0.5,     0, 0, 0, 1},
    {250, "ISOALPH2", 7, 0, 0,    1, 0, 0, 1, 9, 3,   0,  0.25,      0.5,     0, 0, 0, 0.715},
    {250, "CPL_FLA1", 5, 0, 0, 25.4, 0, 0, 0, 9, 3,   0,     0, 0.285714,     0, 0, 0, 1},
    {250, "CPL_FLA3", 7, 0, 0,    1, 0, 0, 1, 8, 2,   0,   0.5, 0.285714,     0, 0, 0, 1},
    {250, "CPL_50A1", 5, 0, 0, 25.4, 0, 0, 0, 9, 3,   0,     0, 0.214286,  0.25, 0, 0, 0.5},
    {250, "CPL_50A3", 7, 0, 0,    1, 0, 0, 1, 8, 2,   0,  0.25, 0.214286,     0, 0, 0, 0.5},
    {250, "CPL_75A1", 5, 0, 0, 25.4, 0, 0, 0, 9, 3,   0,     0,     0.25, 0.125, 0, 0, 0.75},
    {250, "CPL_75A3", 7, 0, 0, 25.4, 0, 0, 1, 8, 2,   0, 0.375,     0.25,     0, 0, 0, 0.75},
    {250, "MTL_A1N2", 8, 3, 4,    1, 0, 2, 1, 9, 3,   0,   0.6,      0.6,     0, 1, 2, 0.7},
    {250, "ISOCOMB",  8, 3, 4,    1, 0, 2, 1, 9, 3,   0,   0.6,      0.6,     0, 1, 2, 1},
    {260, "TOL_1.1",  2, 0, 0,    1, 0, 2, 1, 9, 3,   0,   0.5,      0.5,     0, 2, 2, 1},
};

constexpr QORDrwParseStandardNumDispFormat NumericalFormats[] = {
    {"NUM.DIMM", 1, 1, 1, 2, 1, ".", 2, 1, 1,           1,         0, 0,       "",  "",       "", 0, 0,   0,   0, 0},
    {"NUM,DIMM", 1, 1, 1, 2, 1, ",", 2, 1, 1,           1,         0, 0,       "",  "",       "", 0, 0,   0,   0, 0},
    {"NUM.DINC", 1, 2, 1, 1, 2, ".", 2, 2, 1,           1,         0, 0,       "",  "",       "", 0, 0,   0,   0, 0},
    {"NUM.DIMP", 1, 2, 1, 2, 1, ".", 2, 2, 2,           1,        12, 0,     "\"", "'",       "", 1, 0, 0.2, 0.2, 0},
    {"ANS.DIMM", 1, 1, 1, 2, 2, ".", 2, 2, 1,           1,         0, 0,       "",  "",       "", 0, 0,   0,   0, 0},
    {"NUM.ADMS", 2, 4, 2, 2, 1, ".", 2, 1, 3, 0.000277778, 0.0166667, 1,     "\"", "'", "\u00B0", 1, 1, 0.2, 0.2, 0.2},
    {"NUM,ADMS", 2, 4, 1, 2, 1, ",", 2, 1, 3, 0.000277778, 0.0166667, 1,     "\"", "'", "\u00B0", 1, 1, 0.2, 0.2, 0.2},
    {"INC.ADMS", 2, 4, 1, 1, 2, ".", 2, 2, 3, 0.000277778, 0.0166667, 1,     "\"", "'", "\u00B0", 1, 1, 0.2, 0.2, 0.2},
    {"NUM.ARAD", 2, 3, 1, 2, 1, ".", 2, 1, 1,           1,         0, 0,       "",  "",       "", 0, 0,   0,   0, 0},
    {"DISTMM",   1, 1, 2, 2, 1, ".", 2, 1, 1,           1,         0, 0,       "",  "",       "", 0, 0,   0,   0, 0},
    {"DISTINCH", 1, 2, 1, 2, 1, ".", 2, 1, 1,           1,         0, 0,     "\"",  "",       "", 0, 0,   0,   0, 0},
    {"ANGLEDEC", 2, 4, 2, 2, 1, ".", 2, 1, 1,           1,         0, 0, "\u00B0",  "",       "", 0, 0,   0,   0, 0},
    {"ANGLEDMS", 2, 4, 2, 2, 1, ".", 2, 1, 3, 0.000277778, 0.0166667, 1,     "\"", "'", "\u00B0", 1, 1,   0,   0, 0},
    {"FEET-INC", 1, 2, 1, 1, 1, ".", 1, 1, 2,           1,        12, 0,     "\"", "'",       "", 1, 0,   0,   0, 0},
};

// clang-format on

std::string Text(int number) { return std::to_string(number); }
// %g keeps six significant digits and drops trailing zeros: 25.4 stays "25.4" and 1.0 becomes "1".
// The table values fit into that; a longer one would be rounded here, while the legacy record
// would receive it in full.
std::string Text(double number) { return QORNumText("%g", number); }

// Turns one row into texts of the form name:type:value, so TOL_0.7 yields "TolScale:float:0.715".
// The type word has to suit the member, as the Text overload is chosen by the member's C++ type
// and not by that word.
void AddToleranceFormat(StandardEditor& editor, const QORDrwParseStandardTolerFormat& format) {
  editor.AddRecord("Root.ToleranceFormats", "ToleranceDisplay",
                   {
                       std::string("Name:string:") + format.Name,       "TolType:int:" + Text(format.TolType),
                       "TolSepar_1:int:" + Text(format.TolSepar_1),     "TolSepar_2:int:" + Text(format.TolSepar_2),
                       "TolSymbolH:float:" + Text(format.TolSymbolH),   "TolSepTo_1:int:0",
                       "TolSepTo_2:int:" + Text(format.TolSepTo_2),     "TolSepTo_3:int:0",
                       "TolTrailing:int:" + Text(format.TolTrailing),   "TolFractLine:int:" + Text(format.TolFractLine),
                       "TolPtOnValue:int:" + Text(format.TolPtOnValue), "TolAnchorPt:int:" + Text(format.TolAnchorPt),
                       "TolIntX:float:" + Text(format.TolIntX),         "TolIntY:float:" + Text(format.TolIntY),
                       "TolExtX:float:" + Text(format.TolExtX),         "TolExtY:float:" + Text(format.TolExtY),
                       "TolMergeSame:int:" + Text(format.TolMergeSame), "TolShowNull:int:" + Text(format.TolShowNull),
                       "TolScale:float:" + Text(format.TolScale),       "TolDispFact:float:1",
                   });
}

// Works like AddToleranceFormat, but the separator of the decimals is written as the number that
// FindLegacySeparator gives for "." or ",", not as a character. The separators of the parts stay
// texts, and an empty one leaves nothing after the second colon.
void AddNumericalFormat(StandardEditor& editor, const QORDrwParseStandardNumDispFormat& format) {
  editor.AddRecord("Root.ValueFormats", "NumericalDisplay",
                   {
                       std::string("Name:string:") + format.Name,
                       "NDType:int:" + Text(format.NDType),
                       "NDUnit:int:" + Text(format.NDUnit),
                       "NDGlobalFact:float:1",
                       "NDNulFac_1:int:" + Text(format.NDNulFac_1),
                       "NDNulFac_2:int:" + Text(format.NDNulFac_2),
                       "NDExise:int:1",
                       "NDSep1000:int:-1",
                       "NDFact_1:float:" + Text(format.NDFact_1),
                       "NDFact_2:float:" + Text(format.NDFact_2),
                       "NDFact_3:float:" + Text(format.NDFact_3),
                       "NDValPos_1:float:0",
                       "NDValPos_2:float:0",
                       "NDValPos_3:float:0",
                       std::string("NDSepar_1:string:") + format.NDSepar_1,
                       std::string("NDSepar_2:string:") + format.NDSepar_2,
                       std::string("NDSepar_3:string:") + format.NDSepar_3,
                       "NDSepScl_1:float:1",
                       "NDSepScl_2:float:" + Text(format.NDSepScl_2),
                       "NDSepScl_3:float:" + Text(format.NDSepScl_3),
                       "NDSepPos_1:float:" + Text(format.NDSepPos_1),
                       "NDSepPos_2:float:" + Text(format.NDSepPos_2),
                       "NDSepPos_3:float:" + Text(format.NDSepPos_3),
                       "NDRestX:float:0.5",
                       "NDRestY:float:0",
                       "NDFinZer:int:" + Text(format.NDFinZer),
                       "NDSepNum:int:" + Text(FindLegacySeparator(format.NDSepNum)),
                       "NDTypFrac:int:" + Text(format.NDTypFrac),
                       "NDSepDen:int:2",
                       "NDOperY:float:0.5",
                       "NDNulOther:int:" + Text(format.NDNulOther),
                       "NDResScl:float:1",
                       "NDFact:int:" + Text(format.NDFact),
                   });
}

// The annotation standard of each drawing begins with the same formats.

void AddToLegacyStandards(const QORDrwParseStandardTolerFormat& format) {
  LegacyTolerance legacy;
  // The name goes to two places, the Name field of the record and wholeName, which are filled
  // together so that they agree.
  SetLegacyText(format.Name, legacy.Name, legacy.wholeName);
  legacy.TolType = format.TolType;
  legacy.TolSepar[0] = format.TolSepar_1;
  legacy.TolSepar[1] = format.TolSepar_2;
  legacy.TolSymbolH = format.TolSymbolH;
  // Array indexes are one less than the numbers in the column names: TolSepTo_2 goes to index 1,
  // just as TolSepar_1 goes to index 0 above.
  legacy.TolSepTo[1] = format.TolSepTo_2;
  legacy.TolTrailing = format.TolTrailing;
  legacy.TolDispFact = 1;
  legacy.TolFractLine = format.TolFractLine;
  legacy.TolPtOnValue = format.TolPtOnValue;
  legacy.TolAnchorPt = format.TolAnchorPt;
  legacy.TolIntX = format.TolIntX;
  legacy.TolIntY = format.TolIntY;
  legacy.TolExtX = format.TolExtX;
  legacy.TolExtY = format.TolExtY;
  legacy.TolMergeSame = format.TolMergeSame;
  legacy.TolShowNull = format.TolShowNull;
  legacy.TolScale = format.TolScale;
  // The same for each format; the text record has no fields for these.
  legacy.Arg7 = legacy.Arg8 = legacy.Arg10 = legacy.Arg20 = 1;
  LegacyTables::AddDefault(legacy);
}

void AddToLegacyStandards(const QORDrwParseStandardNumDispFormat& format) {
  LegacyNumericalDisplay legacy;
  SetLegacyText(format.Name, legacy.Name, legacy.wholeName);
  legacy.NDType = format.NDType;
  legacy.NDUnit = format.NDUnit;
  legacy.NDGlobFact = 1;
  legacy.NDExise = 1;
  legacy.NDSep1000 = -1;
  // The numbered columns are gathered into arrays so that one pass of the loop fills one part. The
  // third entry is a constant 0, as neither the table nor the text record has an NDNulFac_3.
  const int zeros[] = {format.NDNulFac_1, format.NDNulFac_2, 0};
  const double factors[] = {format.NDFact_1, format.NDFact_2, format.NDFact_3};
  const char* const separators[] = {format.NDSepar_1, format.NDSepar_2, format.NDSepar_3};
  // The leading 1 stands for the scale that has no column, and matches NDSepScl_1 in the text
  // record.
  const double scales[] = {1, format.NDSepScl_2, format.NDSepScl_3};
  const double positions[] = {format.NDSepPos_1, format.NDSepPos_2, format.NDSepPos_3};
  // All three parts are filled, used or not. For NUM.DIMP the first pass stores factor 1, the inch
  // sign, scale 1 and position 0.2; the second stores 12, the foot sign, 1 and 0.2; the third
  // stores 0, an empty text, 0 and 0.
  for (int i = 0; i < 3; ++i) {
    legacy.NDNulFac[i] = zeros[i];
    legacy.NDFact[i] = factors[i];
    SetLegacyText(separators[i], legacy.NDSepar[i], legacy.wholeSeparators[i]);
    // Measured on the given text rather than on the field just filled; an empty separator gives 0.
    legacy.NDSeparLength[i] = QORUnicodeString(separators[i]).GetLength();
    legacy.NDSepScl[i] = scales[i];
    legacy.NDSepPos[i] = positions[i];
    legacy.Arg11[i] = 1;
  }
  // This and the constants 2, 0.5 and 1 given below to NDSepDen, NDOperY and NDResScl repeat the
  // texts in AddNumericalFormat and have to stay equal to them.
  legacy.NDRestX = 0.5;
  legacy.NDFinZer = format.NDFinZer;
  legacy.NDSepNum = FindLegacySeparator(format.NDSepNum);
  legacy.NDTypFrac = format.NDTypFrac;
  legacy.NDSepDen = 2;
  legacy.NDOperY = 0.5;
  legacy.NDNulOther = format.NDNulOther;
  legacy.Arg21 = 2;
  legacy.NDResScl = 1;
  // The count of parts has a name of its own here because NDFact is the array of factors in this
  // record. FEET-INC stores 2, so its third factor of 0 is beyond the count.
  legacy.NDFactCount = format.NDFact;
  LegacyTables::AddDefault(legacy);
}

// The constant exists only so that its initializer runs the lambda at load time, before any
// function of this file is called from main. The tables are constexpr and thus ready by then, but
// the order among the globals of different source files is not fixed, so AddDefault must not
// depend on one that is initialized dynamically elsewhere.
const bool LegacyStandardsHaveFormats = [] {
  for (const auto& format : NumericalFormats) AddToLegacyStandards(format);
  for (const auto& format : ToleranceFormats) {
    // Only the formats of the first version become legacy defaults. TOL_1.1, which differs from
    // TOL_1.0 in TolMergeSame alone, belongs to 260 and is left out; a row added for a later
    // version stays out as well.
    if (format.version == 250) AddToLegacyStandards(format);
  }
  return true;
}();

}  // namespace

// Adds all the rows on each call and does not look for formats that are already there, so the
// caller decides when they are due.
void AddNumericalFormats(StandardEditor& editor) {
  for (const auto& format : NumericalFormats) AddNumericalFormat(editor, format);
}

// Adds just what the given version brings, not what came before: 250 adds 22 formats, 260 adds
// only TOL_1.1, and a number that no row has adds nothing. To bring a standard up through several
// versions, call it once for each.
void AddToleranceFormats(StandardEditor& editor, int version) {
  for (const auto& format : ToleranceFormats) {
    if (format.version == version) AddToleranceFormat(editor, format);
  }
}
