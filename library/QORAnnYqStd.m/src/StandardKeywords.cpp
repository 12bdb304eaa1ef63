#include "library/QORAnnYqStd.m/LocalInterfaces/StandardKeywords.h"

#include "host/standard/services.h"

namespace {

enum : int { NotStored = 0, Integer = StandardInteger, Real = StandardReal, Text = StandardText };

constexpr StandardKeyword Optional(const char* keyword, int type, const char* alias = nullptr) {
  return {keyword, type, alias, false};
}

// The order may not change: rows are known by their place.
// clang-format off
constexpr StandardKeyword kKeywords[] = {
    Optional("BEGIN_COMMENT_BLOCK", NotStored, ""), Optional("END_COMMENT_BLOCK", NotStored, ""),
    {"ParentStandard", Text, ""},
    {"DIMLUnderline", Integer}, Optional("DIMLOverrun", NotStored), {"DIMLFlippedOverrun", Real},
    {"DIMLNoFlippedOverrun", Real}, {"DIMLShowReverse", Integer}, {"DIMLShowNoReverse", Integer},
    {"DIMLRadiusIntReachCenter", Integer}, {"DIMLDiameterIntReachCenter", Integer},
    {"DIMLRadiusExtReachCenter", Integer}, {"DIMLDiameterExtReachCenter", Integer}, {"DIMTYPos", Real},
    {"DIMTxtJustif", Integer}, {"DIMLTail", Real}, {"DIMLConstantLength", Real}, {"DIMLTextGap", Real},
    {"DIMLFrameGap", Real}, {"DIMLDiameterIntOverrun", Real}, {"DIMLRadiusExtLength", Real},
    {"DIMLDiameterExtLength", Real}, {"SYMBArrowSide", Real}, {"SYMBArrowAngle", Real}, {"SYMBClosedArrowSide", Real},
    {"SYMBClosedArrowAngle", Real}, {"SYMBFilledArrowSide", Real}, {"SYMBFilledArrowAngle", Real},
    {"SYMBSymetricArrowSide", Real}, {"SYMBSymetricArrowAngle", Real}, {"SYMBSlashLength", Real},
    {"SYMBCircleDiameter", Real}, {"SYMBFilledCircleDiameter", Real}, {"SYMBSymetricCircleDiameter", Real},
    {"SYMBCrossCircleDiameter", Real}, {"SYMBTriangleSide", Real}, {"SYMBFilledTriangleSide", Real},
    {"SYMBPlusHeight", Real}, {"SYMBCrossSide", Real}, Optional("SYMBReverseMode", Integer),
    {"SYMBReverseLimit", Real}, {"SCORLeftTail", Real}, {"SCORRightTail", Real}, {"SCORVertSpace", Real},
    Optional("CHFMeasureMode", Integer), Optional("CHFRepModeDist", Integer), Optional("CHFRepModeDistDist", Integer),
    Optional("CHFRepModeDistAngle", Integer), Optional("CHFRepModeAngleDist", Integer), {"CHFSepHeight", Real},
    {"CHFFrameGroup", Integer}, {"HLFIntOverrunMode", Integer}, Optional("HLFExtOverrunMode", Integer),
    {"HLFIntOverrun", Real}, Optional("HLFExtOverrun", Real), {"ASTBeforePosReference", Integer},
    {"ASTAfterPosReference", Integer}, {"ASTInsertPosReference", Integer}, {"ASTUpperPosReference", Integer},
    {"ASTLowerPosReference", Integer}, {"ASTBeforeXDist", Real}, {"ASTAfterXDist", Real}, {"ASTInsertXDist", Real},
    {"ASTUpperXDist", Real}, {"ASTLowerXDist", Real}, {"ASTBeforeYDist", Real}, {"ASTAfterYDist", Real},
    {"ASTInsertYDist", Real}, {"ASTUpperYDist", Real}, {"ASTLowerYDist", Real}, {"TXTAngleAllowed", Integer},
    {"TXTLeaderLeftTail", Real}, {"TXTLeaderRightTail", Real}, {"TXTLeaderVertSpace", Real}, {"TXTLeaderGap", Real},
    {"TXTDatumMode", Integer}, {"TXTThickness", Real, "STDTxThickText"}, {"FAKIdentifyMode", Integer},
    {"FAKUnderlineTail", Real}, {"FAKVerticalOffset", Real}, {"DUASideSepHeight", Real}, {"DUAAboveOffset", Real},
    {"DUAAboveSpace", Real}, {"DUAPosReference", Integer}, {"DUAJustification", Integer},
    {"CUMLSignDisplay", Integer, "CUMLSign"}, {"CUMLOriginSymbol", Integer, "CUMLSymbol"},
    {"CUMLSymbolScale", Real, "CUMLScale"}, {"CUMLExtLDisplay", Integer, "CUMLExtLin"},
    {"CUMLZeroDisplay", Integer, "CUML0Disp"}, {"CUMLTxtReference", Integer, "CUMLTxtOrRefer"},
    {"CUMLTxtOrient", Integer}, {"CUMLTxtAngle", Real}, {"CUMLDimLDisplay", Integer, "CUMLDimLinVis"},
    {"CUMLDimLLength", Real, "CUMLDimLinLeng"}, {"CUMLExtLMode", Integer, "CUMLExtLinMode"},
    {"CUMLExtLOver", Real, "CUMLExtLinTail"}, {"CUMLExtLLength", Real, "CUMLExtLinLeng"},
    {"CUMLDimLTxtVPos", Real, "CUMLTxtDecalY1"}, {"CUMLExtLTxtVPos", Real, "CUMLTxtDecalY2"},
    {"CUMLExtLTxtHPos", Real, "CUMLTxtDecalX"}, {"CUMLExtLTxtRef", Integer, "CUMLTxtPosRefer"},
    {"CUMLTxtVJusti1", Integer}, {"CUMLTxtVJusti2", Integer}, {"CUMLTxtHJusti", Integer}, {"CUMLDimLinMode", Integer},
    {"CUMLTxtDecalY", Real}, {"CUMLTxtVJusti", Integer}, {"CUMLDimLinTail", NotStored},
    Optional("FAKLeftSymb", Integer), Optional("FAKRightSymb", Integer), Optional("FAKSymbHeight", Real),
    {"STDDimDisplayArcSymbol", Integer}, {"STDDimHeightArcSymbol", Real}, {"STDDimOffsetArcSymbol", Real},
    {"STDDimUnderlineModeArcSymbol", Integer}, {"STDDimLengthArcSymbol", Real}, {"STDDimMinLengthArcSymbol", Real},
    {"STDDimMaxLengthArcSymbol", Real},
    // Fields of tolerance descriptions
    Optional("BEGIN_TOLERANCE", NotStored, ""), Optional("END_TOLERANCE", NotStored, ""), {"TolName", Text},
    {"TolType", Integer}, {"TolTrailing", Integer}, {"TolSepar_1", Integer}, {"TolSepar_2", Integer},
    {"TolSymbolH", Real}, {"TolSepTo_1", Integer}, {"TolSepTo_2", Integer}, {"TolSepTo_3", Integer},
    {"TolFractLine", Integer}, {"TolPtOnValue", Integer}, {"TolAnchorPt", Integer}, {"TolIntX", Real},
    {"TolIntY", Real}, {"TolExtX", Real}, {"TolExtY", Real}, {"TolMergeSame", Integer}, {"TolShowNull", Integer},
    {"TolScale", Real},
    // Fields of numerical displays
    Optional("BEGIN_NUMERICAL_DISPLAY", NotStored, ""), Optional("END_NUMERICAL_DISPLAY", NotStored, ""),
    {"NDName", Text, "FNMVAL"}, {"NDType", Integer, "FTYFOR"}, {"NDUnit", Integer, "FUNITE"},
    {"NDFact", Integer, "FNBFAC"}, {"NDExise", Integer, "FEXISE"}, {"NDNulFac_1", Integer, "FACNUL_1"},
    {"NDNulFac_2", Integer, "FACNUL_2"}, {"NDNulFac_3", Integer, "FACNUL_3"}, {"NDSepar_1", Text, "FSEPAR_1"},
    {"NDSepar_2", Text, "FSEPAR_2"}, {"NDSepar_3", Text, "FSEPAR_3"}, {"NDNulOther", Integer, "FRESNV"},
    {"NDAlignFrac", NotStored, ""}, {"NDTypFrac", Integer, "FTYFRA"}, {"NDFinZer", Integer, "FZERFI"},
    {"NDSepNum", Integer, "FSENUM"}, {"NDSep1000", Integer, "FSEMIL"}, {"NDGlobFact", Real, "FAMUAS"},
    {"NDFact_1", Real, "FFACTR_1"}, {"NDFact_2", Real, "FFACTR_2"}, {"NDFact_3", Real, "FFACTR_3"},
    {"NDValPos_1", Real, "FPOVAL_1"}, {"NDValPos_2", Real, "FPOVAL_2"}, {"NDValPos_3", Real, "FPOVAL_3"},
    {"NDSepPos_1", Real, "FPOSEP_1"}, {"NDSepPos_2", Real, "FPOSEP_2"}, {"NDSepPos_3", Real, "FPOSEP_3"},
    {"NDSepScl_1", Real, "FECSEP_1"}, {"NDSepScl_2", Real, "FECSEP_2"}, {"NDSepScl_3", Real, "FECSEP_3"},
    {"NDResScl", Real, "FEPRES"}, {"NDRestX", Real, "FAYOTS"}, {"NDRestY", Real, "FPORES"},
    {"NDOperY", Real, "FDENUM"}, {"NDSepDen", Integer, "FEPDEN"},
};
// clang-format on

constexpr int kFirstToleranceField = 121, kFirstNumericalField = 142;  // places from 0
static_assert(std::string_view(kKeywords[kFirstToleranceField].keyword) == "TolName");
static_assert(std::string_view(kKeywords[kFirstNumericalField].keyword) == "NDName");

[[maybe_unused]] const bool isRegistered = [] {
  for (const StandardKeyword& row : kKeywords) QORDftStandardServices::AddKeyword(row.keyword, row.alias);
  return true;
}();

}  // namespace

std::span<const StandardKeyword> GetStandardKeywords() { return kKeywords; }

StandardKeywordGroup GetGroupOfKeyword(int place) {
  return place >= kFirstNumericalField   ? NumericalDisplayField
         : place >= kFirstToleranceField ? ToleranceField
                                         : StandardParameter;
}
