/*
 * Keeps the engineering symbols of a standard in step with its version. The tables say what a
 * version adds and what it changes in symbols that are already there; UpgradeEngineeringSymbols
 * applies the changes for one version first and then adds its new symbols. As a change reaches
 * only records that exist, the versions have to be run through in ascending order. Symbols from
 * the early versions carry no statement of where they may be used, and AddSymbolUsage supplies it
 * from a table of its own.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/EngineeringSymbols.h"

#include <algorithm>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/SymbolIcons.h"

namespace {

// Bits that can be combined; Everywhere is the sum of the other three, 1 + 2 + 4.
enum Usage { InTolerances = 1, InDatumReferences = 2, InNotes = 4, Everywhere = 7 };
// Maps each bit to the record value that holds it as "Yes" or "No". Usage 3, for example, means
// "Yes" for ToleranceValue and DatumReference and "No" for Notes. Everywhere needs no row because
// the bits are tested one by one.
constexpr struct {
  Usage usage;
  const char* value;
} Usages[] = {{InTolerances, "ToleranceValue"}, {InDatumReferences, "DatumReference"}, {InNotes, "Notes"}};

// The symbols of a version and what they differ in by the symbol font of the standard: one for ANSI and ASME, the
// OpenType drafting font, one for other ISO and JIS standards.
struct SymbolSet {
  int version;
  // Continues where the previous set ended for the same font. ANSI starts version 130 at 42 and
  // gains six symbols, as <Reciprocity> is for ISO and JIS only, so version 140 starts at 48; the
  // last column gains seven and starts at 49. A symbol added to a set thus shifts the numbers of
  // the later sets. 0 stands where a version adds nothing, as for ANSI and ASME at 180.
  int firstPosition[3];
  // In the same order as firstPosition; a symbol that names its own font overrides it.
  const char* fonts[3];
  // Whether the new records are given the three usage values at once.
  bool hasUsage;
  // What the standard must fulfil to receive the set at all; otherwise UpgradeEngineeringSymbols
  // reports an unknown parent standard.
  unsigned condition = ForAllFour;
};
constexpr const char *ANSI = "SYM1.font", *Drafting = "KWISO1.otf", *ISO = "SYM2.font";
// Looked up by version. A version without a row, such as 160, adds no symbols and merely changes
// existing ones.
constexpr SymbolSet Sets[] = {
    {90, {1, 1, 1}, {ANSI, ISO, ISO}, false, Always},
    {130, {42, 44, 42}, {ANSI, Drafting, ISO}, false},
    {140, {48, 51, 49}, {ANSI, Drafting, ISO}, false},
    {180, {0, 65, 63}, {ANSI, Drafting, ISO}, true},
    {190, {0, 68, 0}, {ANSI, Drafting, ISO}, true},
    {220, {62, 72, 66}, {ANSI, Drafting, ISO}, true},
    {230, {79, 89, 83}, {ANSI, Drafting, ISO}, true},
    {240, {113, 123, 117}, {ANSI, Drafting, ISO}, true},
    {260, {118, 125, 119}, {Drafting, Drafting, Drafting}, true},
    {270, {124, 131, 125}, {Drafting, Drafting, Drafting}, false},
    {280, {155, 162, 156}, {Drafting, Drafting, Drafting}, true},
};

// clang-format off

struct Symbol {
  int version;
  // The key of the symbol, angle brackets included. Changes and Usage180 find a symbol by
  // comparing this text exactly.
  const char* name;
  int code;  // of its character
  // Written only if the set of the version has hasUsage.
  int usage = 0;
  const char* font = nullptr;  // where it is not the one of the set
  // Lets a name occur in several rows: <BETWEEN> at 180 has the character 61716 with the drafting
  // font and 61526 with the other one, and ANSI and ASME receive it only at 240. For one standard,
  // at most one of these rows may hold, or the symbol would be added twice.
  unsigned condition = Always;
};
// The order within a version decides the positions. Rows whose condition does not hold take up no
// number.
constexpr Symbol Symbols[] = {
    {90, "<SUBSTITUTION>", 8727, 0, "SSS4.font"},
    {90, "<DIAMETER>", 8960},
    {90, "<POSITION>", 8982},
    {90, "<PLUSMINUS>", 177},
    {90, "<DEGREE>", 176},
    {90, "<MICRO>", 181},
    {90, "<ANGULAR>", 8736},
    {90, "<CIRCULAR>", 9711},
    {90, "<CONCENTRIC>", 9022},
    {90, "<CYLINDRIC>", 9005},
    {90, "<PARALLEL>", 8741},
    {90, "<PERPENDICULAR>", 8869},
    {90, "<SYMMETRY>", 9007},
    {90, "<TOTALRUNOUT>", 9008},
    {90, "<STRAIGHT>", 9472},
    {90, "<FLATNESS>", 61440},
    {90, "<LINEPROFILE>", 8978},
    {90, "<SURFPROFILE>", 8979},
    {90, "<CIRCULARRUNOUT>", 8599},
    {90, "<COUNTERSUNK>", 9013},
    {90, "<COUNTERBORE>", 9012},
    {90, "<DEPTH>", 8615},
    {90, "<CENTERLINE>", 8452},
    {90, "<OHM>", 8486},
    {90, "<ENVELOPE>", 9402},
    {90, "<FREESTATE>", 9403},
    {90, "<LEASTMATERIAL>", 9409},
    {90, "<MAXMATERIAL>", 9410},
    {90, "<PROJTOLZONE>", 9413},
    {90, "<NOACTUALSIZE>", 9416},
    {90, "<TANGENTPLANE>", 9417},
    {90, "<LOWEROREQUAL>", 8804},
    {90, "<GREATEROREQUAL>", 8805},
    {90, "<THREADPREFIX>", 77},
    {90, "<SLOPE>", 9011, 0, "SYM1.font"},
    {90, "<CONICALTAPER>", 9010, 0, "SYM1.font"},
    {90, "<UPTRIANGLE>", 9651},
    {90, "<SQUARE>", 9633},
    {90, "<ST>", 61525},
    {90, "<ARROW>", 61526},
    {90, "<Unequally>", 9418},
    {130, "<SpotFace>", 61696},
    {130, "<CF>", 61697},
    {130, "<Independency>", 9406},
    {130, "<RIGHTTRIANGLE>", 9655},
    {130, "<LEFTTRIANGLE>", 9665},
    {130, "<Reciprocity>", 9415, 0, nullptr, ForISOAndJIS},
    {130, "<ModifierA>", 9398},
    {140, "<LP>", 61698},
    {140, "<LS>", 61699},
    {140, "<GG>", 61700},
    {140, "<GX>", 61701},
    {140, "<GN>", 61702},
    {140, "<CC>", 61703},
    {140, "<CA>", 61704},
    {140, "<CV>", 61705},
    {140, "<SX>", 61706},
    {140, "<SN>", 61707},
    {140, "<SA>", 61708},
    {140, "<SM>", 61709},
    {140, "<SD>", 61710},
    {140, "<SR>", 61711},
    {180, "<BETWEEN>", 61716, InNotes, nullptr, ForISOAndJIS | WithDraftingFont},
    {180, "<BETWEEN>", 61526, InNotes, nullptr, ForISOAndJIS | WithOtherFont},
    {180, "<FROMTO>", 61717, InNotes, nullptr, ForISOAndJIS},
    {180, "<ORIENTATIONCONSTRAINTONLY>", 61718, InDatumReferences, nullptr, ForISOAndJIS},
    {190, "<FIRSTANGLE>", 61712, 0, nullptr, WithDraftingFont},
    {190, "<THIRDANGLE>", 61713, 0, nullptr, WithDraftingFont},
    {190, "<FIRSTANGLECENTERLINES>", 61714, 0, nullptr, WithDraftingFont},
    {190, "<THIRDANGLECENTERLINES>", 61715, 0, nullptr, WithDraftingFont},
    {220, "<MinimaxFeat>", 9400, InTolerances},
    {220, "<LeastSquare>", 9404, InTolerances},
    {220, "<Circumscribed>", 9411, InTolerances},
    {220, "<Tangent>", 9417, InTolerances},
    {220, "<Inscribed>", 9421, InTolerances},
    {220, "<AD>", 61721},
    {220, "<GC>", 61722},
    {220, "<LG>", 61723},
    {220, "<LC>", 61724},
    {220, "<SQ>", 61725},
    {220, "<SUP>", 61726},
    {220, "<IdentInter>", 9634, InNotes, "KWISO1.otf"},
    {220, "<IdentFinalMach>", 9635, InNotes},
    {220, "<IdentFinal>", 9636, InNotes},
    {220, "<MobilityTrans>", 61728},
    {220, "<MobilityRot>", 61729},
    {220, "<Gravity>", 61727},
    {230, "<DevelopedLength>", 61730},
    {230, "<LSection>", 61731},
    {230, "<IBeamSection>", 61732, 0, "SYM1.font", WithOtherFont},
    {230, "<IBeamSection>", 61732, 0, nullptr, WithDraftingFont},
    {230, "<ChannelSection>", 61733},
    {230, "<HBeamSection>", 61734},
    {230, "<TSection>", 61735},
    {230, "<FlatBar>", 61736},
    {230, "<SingleRoundHeadedFlats>", 61737},
    {230, "<DoubleRoundHeadedFlats>", 61738},
    {230, "<UnequalRoundHeadedFlats>", 61739},
    {230, "<ChamferedFlats>", 61740},
    {230, "<DiamondSection>", 61741},
    {230, "<TrapezoidalSection>", 61742},
    {230, "<AngleSquareSection>", 61743},
    {230, "<OvalTube>", 61744},
    {230, "<SlotWithRoundEndTube>", 61745},
    {230, "<RightAngledTrapezoidTube>", 61746},
    {230, "<LSectionWithInnerEdge>", 61747},
    {230, "<ScaleneChannelSection>", 61748},
    {230, "<ChannelSectionWithInnerEdge>", 61749},
    {230, "<HatSection>", 61750},
    {230, "<ZSection>", 61751},
    {230, "<LipZSection>", 61752},
    {230, "<ObliqueLipZSection>", 61753},
    {230, "<RectangularHollowSection>", 61754},
    {230, "<PSectionTube>", 61755},
    {230, "<SurfaceJoints>", 61756},
    {230, "<InclinedJoints>", 61757},
    {230, "<FoldJoints>", 61758},
    {230, "<PressedJoints>", 61759},
    {230, "<StraightSidedSpline>", 61760},
    {230, "<InvoluteSplineAndSerrations>", 61761},
    {230, "<TOFROM>", 61762},
    {230, "<EndToEnd>", 61537},
    {240, "<FROMTO>", 61717, InNotes, "KWISO1.otf", ForANSIAndASME},
    {240, "<ToFromNotFilled>", 61762, 0, "SYM1.font", ForANSIAndASME},
    {240, "<ToFromNotFilled>", 61762, 0, "SYM2.font", ForISOAndJIS},
    {240, "<FromToNotFilled>", 61717, InNotes, "SYM2.font"},
    {240, "<BETWEEN>", 61716, InNotes, "KWISO1.otf", ForANSIAndASME},
    {240, "<DynamicProfile>", 61776, InTolerances, nullptr, ForANSIAndASME},
    {260, "<ArcArrow1>", 61763},
    {260, "<ArcArrow2>", 61764},
    {260, "<Transition1>", 61765},
    {260, "<Transition2>", 61766},
    {260, "<Z1>", 61767},
    {260, "<Z2>", 61768},
    {270, "<AsymptoticallyEqualTo>", 8771},
    {270, "<PropertyLine>", 8522},
    {270, "<PartingSurfaceMoving>", 9671},
    {270, "<UpperHalfCircle>", 9696},
    {270, "<UpperHalfCircleBlackFilled>", 11210},
    {270, "<HorizontalLeftBottomAngleTriangle>", 57372},
    {270, "<HorizontalRightTopAngleTriangle>", 57373},
    {270, "<HorizontalLeftTopAngleTriangle>", 57374},
    {270, "<HorizontalRightBottomAngleTriangle>", 57375},
    {270, "<VerticalRightBottomAngleTriangle>", 57376},
    {270, "<VerticalRightTopAngleTriangle>", 57377},
    {270, "<VerticalLeftBottomAngleTriangle>", 57378},
    {270, "<VerticalLeftTopAngleTriangle>", 57379},
    {270, "<Sink>", 57380},
    {270, "<VerticalRightBottomTopAngleTriangles>", 61844},
    {270, "<VerticalLeftBottomTopAngleTriangles>", 61845},
    {270, "<HorizontalLeftRightBottomAngleTriangles>", 61846},
    {270, "<HorizontalLeftRightTopAngleTriangles>", 61847},
    {270, "<PartingSurfaceMovingFixed>", 61848},
    {270, "<Porosity>", 61849},
    {270, "<UndisturbedSurfs>", 61850},
    {270, "<EjectorMark>", 61851},
    {270, "<SurfaceEnlargement>", 61852},
    {270, "<PredominantDirectionPerpendicular>", 61853},
    {270, "<PredominantDirectionParallel>", 61854},
    {270, "<SurfaceCenterCircular>", 61855},
    {270, "<PredominantDirectionAngle>", 61952},
    {270, "<OhmLowerCase>", 969},
    {270, "<TradeMark>", 8482},
    {270, "<AlmostEqualTo>", 8776},
    {270, "<NotEqualTo>", 8800},
    {280, "<Multiply>", 215},
    {280, "<HorizontalRightBottomAngleTriangleInCircle>", 61953, InNotes},
    {280, "<HorizontalRightBottomAngleTriangleInCircleFilled>", 61954, InNotes},
    {280, "<HorizontalLeftBottomAngleTriangleFilled>", 61955},
    {280, "<HorizontalRightTopAngleTriangleFilled>", 61956},
    {280, "<HorizontalLeftTopAngleTriangleFilled>", 61957},
    {280, "<HorizontalRightBottomAngleTriangleFilled>", 61958},
    {280, "<VerticalRightBottomAngleTriangleFilled>", 61959},
    {280, "<VerticalRightTopAngleTriangleFilled>", 61960},
    {280, "<VerticalLeftBottomAngleTriangleFilled>", 61961},
    {280, "<VerticalLeftTopAngleTriangleFilled>", 61962},
};

// What a version changes in symbols that are there already.
struct SymbolChange {
  // Applied when the editor is brought to exactly this version.
  int version;
  const char* name;
  int code = 0;  // the character, and with it the icons; 0: none
  // Where it is null, the record keeps its font.
  const char* font = nullptr;
  int usage = 0;  // gained
  unsigned condition = Always;
};
// <SUBSTITUTION> moves from the character 8727 to 42 at version 160 and takes a new font only
// where the drafting font is in use. The last three rows repeat the character the symbol may
// already have, which makes Change renew the icons along with the font.
constexpr SymbolChange Changes[] = {
    {160, "<SUBSTITUTION>", 42, Drafting, 0, WithDraftingFont},
    {160, "<SUBSTITUTION>", 42, nullptr, 0, ForAllFour | WithOtherFont},
    {180, "<SLOPE>", 61719, nullptr, 0, WithDraftingFont},
    {180, "<CONICALTAPER>", 61720, nullptr, 0, WithDraftingFont},
    {220, "<ORIENTATIONCONSTRAINTONLY>", 0, nullptr, InTolerances},
    {230, "<DEGREE>", 0, nullptr, InTolerances},
    {230, "<SQUARE>", 0, nullptr, InTolerances},
    {240, "<FREESTATE>", 0, nullptr, InDatumReferences, ForANSIAndASME},
    {240, "<CF>", 0, nullptr, InNotes, ForANSIAndASME},
    {240, "<FROMTO>", 61717, Drafting},
    {240, "<TOFROM>", 61762, Drafting},
    {240, "<BETWEEN>", 61716, Drafting},
};

// Where the symbols that a standard holds at version 180 may be used, those not named here nowhere.
struct SymbolUsage {
  const char* name;
  int usage;
  unsigned condition;
};
// The rows fall into two groups, for WhenKeeping and WhenUpdating, and the first row that fits the
// name and the editor wins. <DIAMETER> is allowed everywhere when keeping, but only in tolerances
// and datum references when updating.
constexpr SymbolUsage Usage180[] = {
    {"<DIAMETER>", Everywhere, WhenKeeping},
    {"<ENVELOPE>", Everywhere, WhenKeeping},
    {"<FREESTATE>", Everywhere, WhenKeeping},
    {"<LEASTMATERIAL>", Everywhere, WhenKeeping},
    {"<MAXMATERIAL>", Everywhere, WhenKeeping},
    {"<PROJTOLZONE>", Everywhere, WhenKeeping},
    {"<NOACTUALSIZE>", Everywhere, WhenKeeping},
    {"<TANGENTPLANE>", Everywhere, WhenKeeping},
    {"<Unequally>", Everywhere, WhenKeeping},
    {"<ST>", Everywhere, WhenKeeping},
    {"<ARROW>", Everywhere, WhenKeeping},
    {"<Reciprocity>", Everywhere, WhenKeeping | ForISOAndJIS},
    {"<SQUARE>", Everywhere, WhenKeeping | ForANSIAndASME},
    {"<RIGHTTRIANGLE>", Everywhere, WhenKeeping | ForANSIAndASME},

    {"<DIAMETER>", InTolerances | InDatumReferences, WhenUpdating | ForAllFour},
    {"<MAXMATERIAL>", InTolerances | InDatumReferences, WhenUpdating | ForAllFour},
    {"<LEASTMATERIAL>", InTolerances | InDatumReferences, WhenUpdating | ForAllFour},
    {"<FREESTATE>", InTolerances, WhenUpdating | ForAllFour},
    {"<PROJTOLZONE>", InTolerances | InDatumReferences, WhenUpdating | ForISOAndJIS},
    {"<PROJTOLZONE>", InTolerances, WhenUpdating | ForANSIAndASME},
    {"<ModifierA>", InTolerances, WhenUpdating | ForISOAndJIS},
    {"<Reciprocity>", InTolerances, WhenUpdating | ForISOAndJIS},
    {"<ORIENTCONSTRAINTONLY>", InDatumReferences, WhenUpdating | ForISOAndJIS},
    {"<BETWEEN>", InNotes, WhenUpdating | ForISOAndJIS},
    {"<FROMTO>", InNotes, WhenUpdating | ForISOAndJIS},
    {"<TANGENTPLANE>", InTolerances, WhenUpdating | ForANSIAndASME},
    {"<Unequally>", InTolerances, WhenUpdating | ForANSIAndASME},
    {"<ST>", InTolerances, WhenUpdating | ForANSIAndASME},
    {"<RIGHTTRIANGLE>", InDatumReferences, WhenUpdating | ForANSIAndASME},
    {"<ARROW>", InNotes, WhenUpdating | ForANSIAndASME},
};

// clang-format on

void Change(const StandardEditor& editor, QORAnnStandardXMLNode& symbol, const SymbolChange& change) {
  if (change.font) SetRecordValue(symbol, "Font", change.font);
  // The icons are renewed together with the character, so a change of font or usage alone leaves
  // them as they are.
  if (change.code) {
    SetRecordValue(symbol, "Charcode", std::to_string(change.code));
    SetRecordValue(symbol, "Icon16x16", SymbolIcon(editor, change.name, 16));
    SetRecordValue(symbol, "Icon22x22", SymbolIcon(editor, change.name, 22));
  }
  // Only sets values to "Yes". A usage that the symbol already has is never withdrawn by a change.
  for (const auto& [usage, value] : Usages) {
    if (change.usage & usage) SetRecordValue(symbol, value, "Yes");
  }
}

void AddSymbols(StandardEditor& editor, const SymbolSet& set) {
  // The index into the columns of a SymbolSet. The drafting font is asked about only for ISO and
  // JIS; other standards take the first column.
  const int font = !editor.Holds(ForISOAndJIS) ? 0 : editor.Holds(WithDraftingFont) ? 1 : 2;
  int position = set.firstPosition[font];
  for (const Symbol& symbol : Symbols) {
    // Skipping comes before the position is counted up, so the numbers of the symbols added have
    // no gaps.
    if (symbol.version != set.version || !editor.Holds(symbol.condition)) continue;
    editor.AddRecord(
        "Root.EngineeringSymbols", "EngineeringSymbol",
        {std::string("Name:string:") + symbol.name, "Position:int:" + std::to_string(position++),
         std::string("Font:string:") + (symbol.font ? symbol.font : set.fonts[font]),
         "Charcode:int:" + std::to_string(symbol.code), "Icon16x16:string:" + SymbolIcon(editor, symbol.name, 16),
         "Icon22x22:string:" + SymbolIcon(editor, symbol.name, 22)});
    // Sets without usage values end here.
    if (!set.hasUsage) continue;
    for (const auto& [usage, value] : Usages) {
      // Extends the record just added, and writes "No" as well, so that the three values exist for
      // a later change to set.
      editor.ExtendRecord("Root.EngineeringSymbols", "EngineeringSymbol",
                          {value + std::string(":string:") + (symbol.usage & usage ? "Yes" : "No")});
    }
  }
}

}  // namespace

// Takes a single version step. It does not check which version the standard has reached; the
// caller has to go through the steps in order.
void UpgradeEngineeringSymbols(StandardEditor& editor, int version) {
  editor.ForEachRecord("Root.EngineeringSymbols", "EngineeringSymbol", [&](QORAnnStandardXMLNode& symbol, int) {
    const std::string name = RecordValue(symbol, "Name");
    // All fitting rows are applied, in the order of the table, so a later one would override an
    // earlier one.
    for (const SymbolChange& change : Changes) {
      if (change.version == version && name == change.name && editor.Holds(change.condition)) {
        Change(editor, symbol, change);
      }
    }
  });
  // Comes after the changes so that they do not touch the new symbols: at 240, <FROMTO> is changed
  // where ISO and JIS have had it since 180, while ANSI and ASME get it here with the right font
  // from the start.
  const SymbolSet* set = std::ranges::find(Sets, version, &SymbolSet::version);
  if (set == std::end(Sets)) return;
  if (AnnFails(editor.Holds(set->condition), "Unknown parent standard!")) return;
  AddSymbols(editor, *set);
}

// Gives each symbol already in the standard the three usage values. Names and conditions are
// matched against Usage180 for the editor's current state.
void AddSymbolUsage(StandardEditor& editor) {
  editor.ForEachRecord("Root.EngineeringSymbols", "EngineeringSymbol", [&](QORAnnStandardXMLNode& symbol, int) {
    const std::string name = RecordValue(symbol, "Name");
    const auto row = std::ranges::find_if(
        Usage180, [&](const SymbolUsage& row) { return name == row.name && editor.Holds(row.condition); });
    // A symbol without a fitting row gets 0 and therefore "No" three times, rather than no values
    // at all.
    const int usage = row == std::end(Usage180) ? 0 : row->usage;
    for (const auto& [place, value] : Usages) {
      AddRecordValue(symbol, QORAnnStandardXMLValue::Text, value, usage & place ? "Yes" : "No");
    }
  });
}
