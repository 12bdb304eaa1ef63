/*
 * Holds the table of keywords of a drafting standard and answers what group and value type a
 * keyword has. The place of a row in the table is its identity: callers take the rows from
 * GetStandardKeywords and pass a place to GetGroupOfKeyword or GetTypeOfKeyword. While the program
 * initialises its statics, every row is also given to QORDftStandardServices, in table order. Rows
 * before the tolerance fields get their type from the parameter found by their alias, while the
 * description fields carry it in the row.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardKeywords.h"

#include "host/legacy/parameters.h"
#include "host/standard/services.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

namespace {

// Short names for the type column of the table. None is 0, the same answer that GetTypeOfKeyword
// gives when it finds no parameter, so callers cannot tell the two apart.
enum : int { None = 0, Integer = StandardInteger, Real = StandardReal, Text = StandardText };

// Differs from a plain row only in the false in third place. No type is given, since for a
// standard parameter GetTypeOfKeyword looks it up.
constexpr StandardKeyword Optional(const char* keyword, const char* alias = nullptr) { return {keyword, alias, false}; }
// For the rows of tolerance descriptions and numerical displays. The type has to be written here
// because GetTypeOfKeyword returns it as it stands, with no parameter to fall back on. Field(Real,
// "TolSymbolH"), for example, is answered with StandardReal.
constexpr StandardKeyword Field(int type, const char* keyword, const char* alias = nullptr) {
  return {keyword, alias, true, type};
}

// The order may not change: rows are known by their place.
// clang-format off
constexpr StandardKeyword Keywords[] = {
    Optional("BEGIN_COMMENT_BLOCK", ""), Optional("END_COMMENT_BLOCK", ""), {"ParentStandard", ""},
    {"DIMLUnderline"}, Optional("DIMLOverrun"), {"DIMLFlippedOverrun"}, {"DIMLNoFlippedOverrun"}, {"DIMLShowReverse"},
    {"DIMLShowNoReverse"}, {"DIMLRadiusIntReachCenter"}, {"DIMLDiameterIntReachCenter"}, {"DIMLRadiusExtReachCenter"},
    {"DIMLDiameterExtReachCenter"}, {"DIMTYPos"}, {"DIMTxtJustif"}, {"DIMLTail"}, {"DIMLConstantLength"},
    {"DIMLTextGap"}, {"DIMLFrameGap"}, {"DIMLDiameterIntOverrun"}, {"DIMLRadiusExtLength"}, {"DIMLDiameterExtLength"},
    {"SYMBArrowSide"}, {"SYMBArrowAngle"}, {"SYMBClosedArrowSide"}, {"SYMBClosedArrowAngle"}, {"SYMBFilledArrowSide"},
    {"SYMBFilledArrowAngle"}, {"SYMBSymetricArrowSide"}, {"SYMBSymetricArrowAngle"}, {"SYMBSlashLength"},
    {"SYMBCircleDiameter"}, {"SYMBFilledCircleDiameter"}, {"SYMBSymetricCircleDiameter"}, {"SYMBCrossCircleDiameter"},
    {"SYMBTriangleSide"}, {"SYMBFilledTriangleSide"}, {"SYMBPlusHeight"}, {"SYMBCrossSide"},
    Optional("SYMBReverseMode"), {"SYMBReverseLimit"}, {"SCORLeftTail"}, {"SCORRightTail"}, {"SCORVertSpace"},
    Optional("CHFMeasureMode"), Optional("CHFRepModeDist"), Optional("CHFRepModeDistDist"),
    Optional("CHFRepModeDistAngle"), Optional("CHFRepModeAngleDist"), {"CHFSepHeight"}, {"CHFFrameGroup"},
    {"HLFIntOverrunMode"}, Optional("HLFExtOverrunMode"), {"HLFIntOverrun"}, Optional("HLFExtOverrun"),
    {"ASTBeforePosReference"}, {"ASTAfterPosReference"}, {"ASTInsertPosReference"}, {"ASTUpperPosReference"},
    {"ASTLowerPosReference"}, {"ASTBeforeXDist"}, {"ASTAfterXDist"}, {"ASTInsertXDist"}, {"ASTUpperXDist"},
    {"ASTLowerXDist"}, {"ASTBeforeYDist"}, {"ASTAfterYDist"}, {"ASTInsertYDist"}, {"ASTUpperYDist"},
    {"ASTLowerYDist"}, {"TXTAngleAllowed"}, {"TXTLeaderLeftTail"}, {"TXTLeaderRightTail"}, {"TXTLeaderVertSpace"},
    {"TXTLeaderGap"}, {"TXTDatumMode"}, {"TXTThickness", "STDTxThickText"}, {"FAKIdentifyMode"}, {"FAKUnderlineTail"},
    {"FAKVerticalOffset"}, {"DUASideSepHeight"}, {"DUAAboveOffset"}, {"DUAAboveSpace"}, {"DUAPosReference"},
    {"DUAJustification"}, {"CUMLSignDisplay", "CUMLSign"}, {"CUMLOriginSymbol", "CUMLSymbol"},
    {"CUMLSymbolScale", "CUMLScale"}, {"CUMLExtLDisplay", "CUMLExtLin"}, {"CUMLZeroDisplay", "CUML0Disp"},
    {"CUMLTxtReference", "CUMLTxtOrRefer"}, {"CUMLTxtOrient"}, {"CUMLTxtAngle"}, {"CUMLDimLDisplay", "CUMLDimLinVis"},
    {"CUMLDimLLength", "CUMLDimLinLeng"}, {"CUMLExtLMode", "CUMLExtLinMode"}, {"CUMLExtLOver", "CUMLExtLinTail"},
    {"CUMLExtLLength", "CUMLExtLinLeng"}, {"CUMLDimLTxtVPos", "CUMLTxtDecalY1"},
    {"CUMLExtLTxtVPos", "CUMLTxtDecalY2"}, {"CUMLExtLTxtHPos", "CUMLTxtDecalX"},
    {"CUMLExtLTxtRef", "CUMLTxtPosRefer"}, {"CUMLTxtVJusti1"}, {"CUMLTxtVJusti2"}, {"CUMLTxtHJusti"},
    {"CUMLDimLinMode"}, {"CUMLTxtDecalY"}, {"CUMLTxtVJusti"}, {"CUMLDimLinTail"}, Optional("FAKLeftSymb"),
    Optional("FAKRightSymb"), Optional("FAKSymbHeight"), {"STDDimDisplayArcSymbol"}, {"STDDimHeightArcSymbol"},
    {"STDDimOffsetArcSymbol"}, {"STDDimUnderlineModeArcSymbol"}, {"STDDimLengthArcSymbol"},
    {"STDDimMinLengthArcSymbol"}, {"STDDimMaxLengthArcSymbol"},
    // Fields of tolerance descriptions
    Optional("BEGIN_TOLERANCE", ""), Optional("END_TOLERANCE", ""), Field(Text, "TolName"), Field(Integer, "TolType"),
    Field(Integer, "TolTrailing"), Field(Integer, "TolSepar_1"), Field(Integer, "TolSepar_2"),
    Field(Real, "TolSymbolH"), Field(Integer, "TolSepTo_1"), Field(Integer, "TolSepTo_2"),
    Field(Integer, "TolSepTo_3"), Field(Integer, "TolFractLine"), Field(Integer, "TolPtOnValue"),
    Field(Integer, "TolAnchorPt"), Field(Real, "TolIntX"), Field(Real, "TolIntY"), Field(Real, "TolExtX"),
    Field(Real, "TolExtY"), Field(Integer, "TolMergeSame"), Field(Integer, "TolShowNull"), Field(Real, "TolScale"),
    // Fields of numerical displays
    Optional("BEGIN_NUMERICAL_DISPLAY", ""), Optional("END_NUMERICAL_DISPLAY", ""), Field(Text, "NDName", "FNMVAL"),
    Field(Integer, "NDType", "FTYFOR"), Field(Integer, "NDUnit", "FUNITE"), Field(Integer, "NDFact", "FNBFAC"),
    Field(Integer, "NDExise", "FEXISE"), Field(Integer, "NDNulFac_1", "FACNUL_1"),
    Field(Integer, "NDNulFac_2", "FACNUL_2"), Field(Integer, "NDNulFac_3", "FACNUL_3"),
    Field(Text, "NDSepar_1", "FSEPAR_1"), Field(Text, "NDSepar_2", "FSEPAR_2"), Field(Text, "NDSepar_3", "FSEPAR_3"),
    Field(Integer, "NDNulOther", "FRESNV"), Field(None, "NDAlignFrac", ""), Field(Integer, "NDTypFrac", "FTYFRA"),
    Field(Integer, "NDFinZer", "FZERFI"), Field(Integer, "NDSepNum", "FSENUM"), Field(Integer, "NDSep1000", "FSEMIL"),
    Field(Real, "NDGlobFact", "FAMUAS"), Field(Real, "NDFact_1", "FFACTR_1"), Field(Real, "NDFact_2", "FFACTR_2"),
    Field(Real, "NDFact_3", "FFACTR_3"), Field(Real, "NDValPos_1", "FPOVAL_1"), Field(Real, "NDValPos_2", "FPOVAL_2"),
    Field(Real, "NDValPos_3", "FPOVAL_3"), Field(Real, "NDSepPos_1", "FPOSEP_1"),
    Field(Real, "NDSepPos_2", "FPOSEP_2"), Field(Real, "NDSepPos_3", "FPOSEP_3"),
    Field(Real, "NDSepScl_1", "FECSEP_1"), Field(Real, "NDSepScl_2", "FECSEP_2"),
    Field(Real, "NDSepScl_3", "FECSEP_3"), Field(Real, "NDResScl", "FEPRES"), Field(Real, "NDRestX", "FAYOTS"),
    Field(Real, "NDRestY", "FPORES"), Field(Real, "NDOperY", "FDENUM"), Field(Integer, "NDSepDen", "FEPDEN"),
};
// clang-format on

constexpr int FirstToleranceField = 121, FirstNumericalField = 142;  // places from 0
// Stops the build if a row is added or removed above without moving the constant: one more row
// before TolName would put it at 122 and leave another keyword at 121. Two rows that change places
// within a group are not noticed. The string_view makes this a comparison of the characters and
// not of pointers.
static_assert(std::string_view(Keywords[FirstToleranceField].keyword) == "TolName");
// Depends on the tolerance rows as well: a new tolerance field moves this start but not the one
// above.
static_assert(std::string_view(Keywords[FirstNumericalField].keyword) == "NDName");

// The lambda runs once, when the statics of this code are initialised, and the constant exists
// only to trigger it. Keywords is constexpr and therefore ready by then, but AddKeyword must be
// able to work before main and must not count on statics elsewhere that may be initialised later.
[[maybe_unused]] const bool isRegistered = [] {
  for (const StandardKeyword& row : Keywords) QORDftStandardServices::AddKeyword(row.keyword, row.alias);
  return true;
}();

}  // namespace

// The span refers to the static table itself, so it stays valid and its indexes are the places
// that the functions below expect.
std::span<const StandardKeyword> GetStandardKeywords() { return Keywords; }

// Tests the higher start first, since places from 142 on are also above 121. So 120 is a
// StandardParameter, 121 a ToleranceField and 142 a NumericalDisplayField. The place is not
// checked against the size of the table.
StandardKeywordGroup GetGroupOfKeyword(int place) {
  return place >= FirstNumericalField   ? NumericalDisplayField
         : place >= FirstToleranceField ? ToleranceField
                                        : StandardParameter;
}

// Takes the type from the row for description fields and from the legacy parameter for the rest; 0
// means that no type is known.
int GetTypeOfKeyword(int place) {
  // The place must lie within the table, as it is used as an index without a check.
  const StandardKeyword& row = Keywords[place];
  if (GetGroupOfKeyword(place) != StandardParameter) return row.fieldType;
  // Answered before the search, so its type does not depend on a parameter being found.
  if (std::string_view(row.keyword) == "ParentStandard") return StandardText;
  // The search goes by alias, not by keyword: TXTThickness is looked up as STDTxThickText. A
  // changed alias can therefore change the type that is reported.
  const QORDrwYqStdParam* parameter = FindYqStdParam(row.alias);
  return parameter ? GetStandardValueType(*parameter) : 0;
}

int GetStandardValueType(const QORDrwYqStdParam& parameter) {
  // Whatever is neither LegacyInteger nor LegacyReal counts as text, so a new numeric legacy type
  // would need its own case here.
  return parameter.type == LegacyInteger ? StandardInteger : parameter.type == LegacyReal ? StandardReal : StandardText;
}
