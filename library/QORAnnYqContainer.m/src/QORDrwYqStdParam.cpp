/*
 * Maps keywords such as DIMLTextGap to the legacy parameters that hold their values, in one
 * constant table that all the code here shares. During static initialisation its rows are
 * registered with LegacyTables, followed by AutoModeParam. After that the table is only read:
 * callers can walk it whole, search it by keyword, or search it by legacy name and element through
 * an index built on the first such request. An unknown keyword is answered with null, whereas an
 * unknown legacy name is a fatal error. Pointers and references handed out lead into the table
 * itself.
 */
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

#include <string_view>
#include <unordered_map>

#include "host/legacy/standard.h"
#include "host/runtime/error.h"

namespace {

// Short names for the type column of the table below. A row gives the keyword, then the legacy
// name, type, count, element and number, of which the last ones can be left out. DIMLUnderline,
// with SOULIB, Integer, 2, 1, 55, is thus element 1 of the 2 integers of SOULIB, whose number is
// 55. Elements count from 1, as SSYLO1 shows with a count of 13 and elements 1 to 13. An element
// of -1 fills the place before a number in rows that pick no single element, such as
// STDTxDatumSymbol.
enum : int { Integer = LegacyInteger, Real = LegacyReal, Text8 = LegacyText8, Text16 = LegacyText16 };

// clang-format off
constexpr QORDrwYqStdKeyword Keywords[] = {
    {"STDTxJustif", {"SJUSTE", Integer}}, {"STDTxDatum", {"STYPDF", Integer}},
    {"STDTxDatumSymbol", {"SNMSC2", Integer, 1, -1, 256}}, {"STDTxAnchPt", {"SPTACT", Integer}},
    {"STDTxThickFrame", {"SENCEP", Real}}, {"STDTxThickScore", {"SSOUEP", Real}},
    {"STDTxThickLeader", {"SLDAEP", Real}}, {"STDTxThickText", {"STEXEP", Real}},
    {"STDTxThickSymb", {"IEPSYM", Real}}, {"STDDimThereIsDual", {"UFDUAL", Integer}},
    {"STDDimKindOfDual", {"SPRLDU", Integer}}, {"STDDimFractionalDual", {"SDUFRA", Integer}},
    {"STDDimValueUnit", {"UNMFAF", Integer, 4}}, {"STDDimValueUnitOrder", {"UNUFAC", Integer, 6, -1, 52}},
    {"STDDimValuePrecision", {"UVAPRE", Real, 6}}, {"STDDimValueFormat", {"UPRCFA", Integer, 6}},
    {"STDNumTextValueUnit", {"UTNFOR", Integer}}, {"STDNumTextValueUnitOrder", {"UTNFAC", Integer, 1, -1, 82}},
    {"STDNumTextValuePrecision", {"UTNPRE", Real}}, {"STDNumTextValueFormat", {"UTNTYP", Integer}},
    {"STDDimFakeMode", {"STYLIB", Integer, 1, -1, 151}}, {"STDDimFakeSymbolMode", {"SCHSYM", Integer, 1, -1, 136}},
    {"STDDimFakeText", {"ULIBTY", Text8, 2, -1, 343}}, {"STDDimFakeTextNbChar", {"UKRAIN", Integer, 2, -1, 346}},
    {"STDDimFakeNumLength", {"UVALTY", Real, 2, -1, 344}}, {"STDDimFakeNumAngle", {"UVOLTY", Real, 2, -1, 345}},
    {"STDDimValueOrient", {"SMODO6", Integer}}, {"STDDimValueRef", {"SRFDI6", Integer}},
    {"STDDimValueAngle", {"SVALO6", Real}}, {"STDDimSymbol", {"SCHOA2", Integer, 8}},
    {"STDDimLeaderSymbol", {"SCHOE2", Integer, 1, -1, 204}}, {"STDDimSymbolMode", {"SAPPLI", Integer}},
    {"STDDimSymbolModeIO", {"USYPOS", Integer}}, {"STDDimDimLineRep", {"UMOBAS", Integer}},
    {"STDDimDimLinePart", {"UPARTI", Integer}}, {"STDDimDimLineTextPos", {"ULIPOS", Integer}},
    {"STDDimDimLine2PartsOverRun", {"SLDACA", Real, 1, -1, 58}}, {"STDDimDimLineLeader", {"UMOLEA", Integer}},
    {"STDDimLeaderFirstAngle", {"SVALO3", Real}}, {"STDDimLeaderLength", {"SLPPLD", Real}},
    {"STDDimLeaderRef", {"SRFDI4", Integer}}, {"STDDimLeaderOrient", {"SMODO4", Integer}},
    {"STDDimLeaderSecondAngle", {"SVALO4", Real}}, {"STDDimDimLineRef", {"SRFDI2", Integer}},
    {"STDDimDimLineOrient", {"SMODO2", Integer}}, {"STDDimDimLineAngle", {"SVALO2", Real}},
    {"STDDimDimLineRadDiaLength", {"SPROLO", Integer, 4}}, {"STDDimThereIsFShort", {"UMOFOR", Integer}},
    {"STDDimFShortTextPos", {"SECRPC", Integer}}, {"STDDimFShortOrient", {"STRPAR", Integer}},
    {"STDDimFShortAngle", {"SANTBR", Real}}, {"STDDimFShortRatio", {"SRAPLN", Real}},
    {"STDDimFShortSymbol", {"SCHOC2", Integer}}, {"STDDimFShortScale", {"SECHE3", Real}},
    {"STDDimOverRun", {"SDEPLR", Real}}, {"STDDimGap", {"SPELRB", Real}},
    {"STDDimFunAngle", {"SANBRI", Real, 1, -1, 149}}, {"STDDimFunHeight", {"SDECBR", Real, 1, -1, 150}},
    {"STDDimFunWidth", {"SLBRIS", Real, 1, -1, 148}}, {"STDDimThereIsText", {"UFTASS", Integer}},
    {"STDDimPSTextOption", {"SPROSU", Integer, 22}}, {"STDDimPSTextFont", {"SPGPRF", Integer, 22}},
    {"STDDimPSText", {"SLIPRF", Text8, 22}}, {"STDDimThereIsBAULText", {"UTEXTE", Integer, 12}},
    {"STDDimBAULTextLength", {"UCLIBE", Integer, 12}}, {"STDDimBAULTextFont", {"UGRAPH", Integer, 12}},
    {"STDDimBAULText", {"ULIBEL", Text16, 12}}, {"STDDimJustifText", {"SRDCAS", Integer, 5}},
    {"STDDimThereIsTolerance", {"UFTOLE", Integer}}, {"STDDimThereIsMainDualTol", {"UMODTO2", Integer, 2}},
    {"STDDimTolNumber", {"UNMDTE2", Integer, 2}}, {"STDDimNumTol", {"UTOLNU", Real, 4}},
    {"STDDimAlphaNumTol", {"UTOLAL", Text8, 4}}, {"STDDimThereIsScoreLine", {"UFSOCO", Integer}},
    {"STDDimScoredElement", {"SCORED", Integer, 2}}, {"STDDimScoringModeUnderScore", {"USOULI", Integer}},
    {"STDDimScoringModeScore", {"URATUR", Integer}}, {"STDDimScoringModeOverScore", {"USURLI", Integer}},
    {"FAKNumDisplay", {"SFAVNU", Integer, 2, -1, 374}}, {"STDDimValueBlockFont", {"UNMGEC", Integer}},
    {"STDDimFakeFont", {"SPGRAN", Integer, 2}}, {"STDDimTextFont", {"UGEFON", Integer, 1, -1, 192}},
    {"STDDimTextSize", {"UGEHAU", Real}}, {"STDDimFakeSize", {"IFCHAU", Real}},
    {"STDDimAssociatedTextSize", {"IASHAU", Real, 12}}, {"STDDimSlant", {"SDECBR", Real}},
    {"STDDimSpacing", {"SDECBR", Real}}, {"STDDimThereIsFrame", {"UFRACO", Integer}},
    {"STDDimFrameType", {"UNMEN1", Integer}}, {"STDDimFrameValue", {"SENCAD", Integer}},
    {"STDDimFrameGroup", {"SDUCAD", Integer}}, {"STDDimCumValSign", {"SCUSIG", Integer}},
    {"STDDimCumZeroDisp", {"SVAORC", Integer}}, {"PANTxHeight", {"IAFHAU", Real}},
    {"PANTxInterline", {"UPACLN", Real}}, {"PANTxFont", {"UGRPRG", Integer, 1, -1, 193}},
    {"PANTxGScoring", {"USCWHO", Integer}}, {"PANTxGFrameYN", {"UNBWHO", Integer}},
    {"PANTxGFrameNb", {"UNMENC2", Integer, 3}}, {"PANTxWidth", {"IAFLAR", Real, 1, -1, 377}},
    {"PANTxRatioHV", {"UVUTLF", Integer, 1, -1, 376}}, {"PANTxSpacing", {"UVUWVP", Real, 1, -1, 382}},
    {"DIMLUnderline", {"SOULIB", Integer, 2, 1, 55}}, {"DIMLShowReverse", {"SEXILI", Integer, 2, 2}},
    {"DIMLShowNoReverse", {"SEXILI", Integer, 2, 1, 62}}, {"DIMLRadiusIntReachCenter", {"SPROLO", Integer, 4, 1}},
    {"DIMLDiameterIntReachCenter", {"SPROLO", Integer, 4, 3}},
    {"DIMLRadiusExtReachCenter", {"SPROLO", Integer, 4, 2}},
    {"DIMLDiameterExtReachCenter", {"SPROLO", Integer, 4, 4}}, {"DIMTYPos", {"SPLCLB", Real}},
    {"DIMTxtJustif", {"SRFLBE", Integer}}, {"DIMLTail", {"SDEPSO", Real, 1, -1, 57}},
    {"DIMLConstantLength", {"SLONLC2", Real, 2, 1}}, {"DIMLTextGap", {"SINNEN", Real, 2, 1, 60}},
    {"DIMLFrameGap", {"SINNEN", Real, 2, 2, 60}}, {"DIMLFlippedOverrun", {"SDEPAS", Real, 2, 1, 61}},
    {"DIMLNoFlippedOverrun", {"SDEPAS", Real, 2, 2, 61}}, {"DIMLDiameterIntOverrun", {"SDPCEN", Real, 1, 0, 64}},
    {"DIMLRadiusExtLength", {"SVALPR", Real, 2, 1, 65}}, {"DIMLDiameterExtLength", {"SVALPR", Real, 2, 2, 65}},
    {"SYMBArrowSide", {"SSYLO1", Real, 13, 1}}, {"SYMBClosedArrowSide", {"SSYLO1", Real, 13, 2}},
    {"SYMBFilledArrowSide", {"SSYLO1", Real, 13, 3}}, {"SYMBSymetricArrowSide", {"SSYLO1", Real, 13, 4}},
    {"SYMBSlashLength", {"SSYLO1", Real, 13, 5}}, {"SYMBCircleDiameter", {"SSYLO1", Real, 13, 6}},
    {"SYMBFilledCircleDiameter", {"SSYLO1", Real, 13, 7}}, {"SYMBSymetricCircleDiameter", {"SSYLO1", Real, 13, 8}},
    {"SYMBCrossCircleDiameter", {"SSYLO1", Real, 13, 9}}, {"SYMBTriangleSide", {"SSYLO1", Real, 13, 10}},
    {"SYMBFilledTriangleSide", {"SSYLO1", Real, 13, 11}}, {"SYMBPlusHeight", {"SSYLO1", Real, 13, 12}},
    {"SYMBCrossSide", {"SSYLO1", Real, 13, 13}}, {"SYMBArrowAngle", {"SSYAN1", Real, 13, 1}},
    {"SYMBClosedArrowAngle", {"SSYAN1", Real, 13, 2}}, {"SYMBFilledArrowAngle", {"SSYAN1", Real, 13, 3}},
    {"SYMBSymetricArrowAngle", {"SSYAN1", Real, 13, 4}}, {"SYMBDistance", {"SCHOA2", Integer, 8, 1}},
    {"SYMBLength", {"SCHOA2", Integer, 8, 1}}, {"SYMBAngle", {"SCHOA2", Integer, 8, 1}},
    {"SYMBDiameter", {"SCHOA2", Integer, 8, 1}}, {"SYMBRadius", {"SCHOA2", Integer, 8, 1}},
    {"SYMBChamfer", {"SCHOA2", Integer, 8, 1}}, {"SYMBReverseMode", {"SAPPLI", Integer}},
    {"SYMBReverseLimit", {"SDIMIN", Real}}, {"SCORLeftTail", {"SDAVST", Real}}, {"SCORRightTail", {"SDARST", Real}},
    {"SCORVertSpace", {"ISTDIS", Real}}, {"CHFMeasureMode", {"SMECHA", Integer}},
    {"CHFRepModeDist", {"SMESRE", Integer, 8, 1}}, {"CHFRepModeDistDist", {"SMESRE", Integer, 8, 2}},
    {"CHFRepModeDistAngle", {"SMESRE", Integer, 8, 3}}, {"CHFRepModeAngleDist", {"SMESRE", Integer, 8, 4}},
    {"CHFSepHeight", {"ICHAUT", Real}}, {"CHFFrameGroup", {"SCHENC", Integer}},
    {"HLFIntOverrunMode", {"SPRODM", Integer, 2, 1}}, {"HLFExtOverrunMode", {"SPRODM", Integer, 2, 2}},
    {"HLFIntOverrun", {"SDPASY", Real}}, {"HLFExtOverrun", {"SVAPRD", Real}},
    {"ASTBeforePosReference", {"SRDCAS", Integer, 5, 1}}, {"ASTAfterPosReference", {"SRDCAS", Integer, 5, 2}},
    {"ASTInsertPosReference", {"SRDCAS", Integer, 5, 3}}, {"ASTUpperPosReference", {"SRDCAS", Integer, 5, 4}},
    {"ASTLowerPosReference", {"SRDCAS", Integer, 5, 5}}, {"ASTBeforeXDist", {"SDECRX", Real, 5, 1}},
    {"ASTAfterXDist", {"SDECRX", Real, 5, 2}}, {"ASTInsertXDist", {"SDECRX", Real, 5, 3}},
    {"ASTUpperXDist", {"SDECRX", Real, 5, 4}}, {"ASTLowerXDist", {"SDECRX", Real, 5, 5}},
    {"ASTBeforeYDist", {"SDECRY", Real, 5, 1}}, {"ASTAfterYDist", {"SDECRY", Real, 5, 2}},
    {"ASTInsertYDist", {"SDECRY", Real, 5, 3}}, {"ASTUpperYDist", {"SDECRY", Real, 5, 4}},
    {"ASTLowerYDist", {"SDECRY", Real, 5, 5}}, {"TXTAngleAllowed", {"SECRIT", Integer}},
    {"TXTLeaderLeftTail", {"SLAVPS", Real}}, {"TXTLeaderRightTail", {"SLAPPS", Real}},
    {"TXTLeaderVertSpace", {"SPLCLI", Real}}, {"TXTLeaderGap", {"SINLCN", Real}},
    {"TXTDatumMode", {"STYPDF", Integer}}, {"FAKIdentifyMode", {"SCHSYM", Integer, 1, -1, 136}},
    {"FAKVerticalOffset", {"SESPFC", Real}}, {"FAKUnderlineTail", {"SDEPFC", Real}},
    {"FAKLeftSymb", {"SYMBAV", Integer, 2, 1, 139}}, {"FAKRightSymb", {"SYMBAV", Integer, 2, 2, 139}},
    {"FAKSymbHeight", {"IFKHAU", Real, 1, -1, 140}}, {"DUASideSepHeight", {"IDUHAU", Real}},
    {"DUAAboveOffset", {"SESDUA", Real}}, {"DUAAboveSpace", {"SDIDUA", Real}},
    {"DUAPosReference", {"SRFDUA", Integer}}, {"DUAJustification", {"SDUALI", Integer}},
    {"CUMLSign", {"SCUSIG", Integer}}, {"CUMLSymbol", {"SCHOD2", Integer}}, {"CUMLScale", {"SECHE4", Real}},
    {"CUMLExtLin", {"SLRORC", Integer}}, {"CUML0Disp", {"SVAORC", Integer}},
    {"CUMLTxtOrRefer", {"SREFDI", Integer, 1, -1, 26}}, {"STDDummy001", {"SRFPOC", Integer, 1, -1, 34}},
    {"CUMLTxtOrient", {"SMODCU", Integer}}, {"CUMLTxtAngle", {"SORLIB", Real}},
    {"CUMLDimLinVis", {"SPRLDE", Integer, 1, -1, 36}}, {"CUMLDimLinLeng", {"SLONGU", Real}},
    {"CUMLExtLinMode", {"SPRLDR", Integer}}, {"CUMLExtLinTail", {"SDEPCU", Real}},
    {"CUMLExtLinLeng", {"SLONLC1", Real, 9, 9, 38}}, {"CUMLTxtDecalY1", {"SPOREL1", Real, 4, 1}},
    {"CUMLTxtDecalY2", {"SPOREL1", Real, 4, 4}}, {"CUMLTxtDecalX", {"SDILRI", Real}},
    {"CUMLTxtPosRefer", {"SREFLC1", Integer, 2, 1}}, {"CUMLTxtVJusti1", {"SJUSTI1", Integer, 4, 1}},
    {"CUMLTxtVJusti2", {"SJUSTI1", Integer, 4, 2}}, {"CUMLTxtHJusti", {"SRFLRI", Integer}},
    {"CUMLDimLinMode", {"SPRLDC", Integer}}, {"CUMLTxtDecalY", {"SLNCUM", Real, 2, 1}},
    {"CUMLTxtVJusti", {"SRFLIC", Integer, 2, 1}}, {"LIBDisplShowMode", {"UVISUA", Integer}},
    {"STDDimDisplayArcSymbol", {"SVIARC", Integer}}, {"STDDimHeightArcSymbol", {"SHTARC", Real}},
    {"STDDimOffsetArcSymbol", {"SESARC", Real}}, {"STDDimUnderlineModeArcSymbol", {"STLARC", Integer}},
    {"STDDimLengthArcSymbol", {"SLNARC", Real}}, {"STDDimMinLengthArcSymbol", {"SLNNRC", Real}},
    {"STDDimMaxLengthArcSymbol", {"SLNXRC", Real}},
};
// clang-format on

[[maybe_unused]] const bool isRegistered = [] {
  // Keywords is constexpr and so is ready when this runs, but the order of initialisation among
  // source files is not fixed, so AddParameter must not rely on another file's static objects
  // being set up first. Neither keyword nor element is passed on, so a name shared by several rows
  // is registered several times: SSYLO1 goes in thirteen times, each time as Real with a count of
  // 13. Rows that share a name therefore need the same type and count.
  for (const auto& [keyword, parameter] : Keywords)
    LegacyTables::AddParameter(parameter.name, parameter.type, parameter.count, parameter.number);
  // AutoModeParam is no row of Keywords, so the loop does not reach it and it needs a call of its
  // own. The functions below go by Keywords alone and do not offer it.
  LegacyTables::AddParameter(AutoModeParam.name, AutoModeParam.type, AutoModeParam.count, AutoModeParam.number);
  return true;
}();

}  // namespace

// The span copies nothing and shows the rows in the order of the table. Several rows can lead to
// the same parameter: a caller that walks them meets STYPDF under both STDTxDatum and
// TXTDatumMode.
std::span<const QORDrwYqStdKeyword> GetYqStdKeywords() { return Keywords; }

// Goes through the rows in order and compares whole keywords, with case: DIMTYPos leads to the
// parameter SPLCLB, while dimtypos gives null. Null is an ordinary answer here, so callers have to
// test for it. The result points into the table and must not be freed.
const QORDrwYqStdParam* FindYqStdParam(std::string_view keyword) {
  // Binding by reference makes parameter the row itself; bound by value, its address would be that
  // of a copy that ends with the loop step.
  for (const auto& [name, parameter] : Keywords)
    if (keyword == name) return &parameter;
  return nullptr;
}

// Finds the row for a legacy name and an element, both exactly as they stand in the table. SINNEN
// with 1 gives the parameter of DIMLTextGap and with 2 that of DIMLFrameGap; SINNEN with 3 is a
// fatal error, as is an unknown name. The name must not be null, because it is turned into a
// string_view.
const QORDrwYqStdParam& GetYqStdParam(const char* name, int element) {
  // Every build of an annotation asks for dozens of them.
  static const auto byName = [] {
    // A multimap, because one legacy name can belong to many rows that differ in their element. It
    // is built once, on the first call, and C++ makes other threads wait until it is ready. Its
    // keys are views of the names and its values addresses of rows, so both have to outlive the
    // index, as the constant table does.
    std::unordered_multimap<std::string_view, const QORDrwYqStdParam*> parameters;
    for (const auto& [keyword, parameter] : Keywords) parameters.emplace(parameter.name, &parameter);
    return parameters;
  }();
  const auto [first, last] = byName.equal_range(name);
  // Rows with the same name and element have no guaranteed order in the multimap, so any of them
  // may be returned. For SCHOA2 with element 1 there are six, from SYMBDistance to SYMBChamfer,
  // and it makes no difference, as all six hold the same values.
  for (auto each = first; each != last; ++each)
    if (each->second->element == element) return *each->second;
  // No return follows, so QORFatalError must not come back: there is no parameter that the
  // reference could be bound to.
  QORFatalError("AssertionFailed:parameter", __FILE__, __LINE__);
}
