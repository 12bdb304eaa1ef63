/*
 * Gives the icon of a symbol as the Base64 text of a picture of one bit a pixel. SymbolIcon first
 * looks in PixelIcons for a row whose condition the editor holds and returns its text as it
 * stands. Otherwise it runs the strokes of Drawings through a Picture: Draw turns each stroke into
 * points, DrawLine and Fill work on these, and Set is the one place that blackens a pixel. Letters
 * consist of strokes too, so Draw and DrawLetters call each other. Coordinates refer to the field
 * of 20 by 20 whatever the size, until Pixel converts them.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/SymbolIcons.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string_view>
#include <vector>

#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"

namespace {

// clang-format off

// Strokes on a field of 20 by 20, the origin at the upper left. M x y x y ...: a line through the points; F x y x y
// ...: a filled polygon; A x y radius from to: an arc, in degrees from the right, counter-clockwise; O x y radius: a
// circle; 'EF': letters in the middle.
struct Drawing {
  // The symbol is compared whole, with its angle brackets and its case. In the strokes, the first
  // number must follow its letter at once, since TakeNumbers skips a blank only after a number.
  // Draw does not check how many numbers there are: A needs five and O three.
  const char *symbol, *strokes;
};
// An M that is to be closed repeats its first point, as "M4 4 16 4 16 16 4 16 4 4" does for
// <SQUARE>. An F need not, because Fill joins the last corner to the first. Two rows for one
// symbol would be drawn over each other, as SymbolIcon does not stop at the first.
constexpr Drawing Drawings[] = {
    {"<SUBSTITUTION>", "M10 4 10 16M5 7 15 13M5 13 15 7"},
    {"<DIAMETER>", "O10 10 7M3 17 17 3"},
    {"<POSITION>", "O10 10 6M10 1 10 19M1 10 19 10"},
    {"<PLUSMINUS>", "M10 3 10 13M5 8 15 8M5 17 15 17"},
    {"<DEGREE>", "O10 6 3"},
    {"<MICRO>", "M6 5 6 18M6 12 8 14 11 14 14 11M14 5 14 14"},
    {"<ANGULAR>", "M15 4 3 16 18 16"},
    {"<CIRCULAR>", "O10 10 7"},
    {"<CONCENTRIC>", "O10 10 8O10 10 4"},
    {"<CYLINDRIC>", "O10 10 4M2 17 9 3M11 17 18 3"},
    {"<PARALLEL>", "M5 17 9 3M11 17 15 3"},
    {"<PERPENDICULAR>", "M10 3 10 16M3 16 17 16"},
    {"<SYMMETRY>", "M6 6 14 6M3 10 17 10M6 14 14 14"},
    {"<TOTALRUNOUT>", "M2 17 9 5M5 6 9 5 9 9M10 17 17 5M13 6 17 5 17 9M2 17 10 17"},
    {"<STRAIGHT>", "M2 10 18 10"},
    {"<FLATNESS>", "M6 6 18 6 14 14 2 14 6 6"},
    {"<LINEPROFILE>", "A10 14 8 0 180"},
    {"<SURFPROFILE>", "A10 14 8 0 180M2 14 18 14"},
    {"<CIRCULARRUNOUT>", "M5 17 15 4M10 5 15 4 15 9"},
    {"<COUNTERSUNK>", "M3 5 10 15 17 5"},
    {"<COUNTERBORE>", "M3 6 3 14 17 14 17 6"},
    {"<DEPTH>", "M4 3 16 3M10 3 10 17M6 12 10 17 14 12"},
    {"<CENTERLINE>", "'CL'"},
    {"<OHM>", "M3 17 8 17 8 15 5 12 5 7 8 4 12 4 15 7 15 12 12 15 12 17 17 17"},
    {"<ENVELOPE>", "O10 10 9'E'"},
    {"<FREESTATE>", "O10 10 9'F'"},
    {"<LEASTMATERIAL>", "O10 10 9'L'"},
    {"<MAXMATERIAL>", "O10 10 9'M'"},
    {"<PROJTOLZONE>", "O10 10 9'P'"},
    {"<NOACTUALSIZE>", "O10 10 9'S'"},
    {"<TANGENTPLANE>", "O10 10 9'T'"},
    {"<LOWEROREQUAL>", "M15 3 5 8 15 13M5 17 15 17"},
    {"<GREATEROREQUAL>", "M5 3 15 8 5 13M5 17 15 17"},
    {"<THREADPREFIX>", "'M'"},
    {"<SLOPE>", "M2 15 18 15 18 8 2 15"},
    {"<CONICALTAPER>", "M4 4 16 10 4 16 4 4M1 10 19 10"},
    {"<UPTRIANGLE>", "M10 3 18 17 2 17 10 3"},
    {"<SQUARE>", "M4 4 16 4 16 16 4 16 4 4"},
    {"<ST>", "'ST'"},
    {"<ARROW>", "M2 10 18 10M6 7 2 10 6 13M14 7 18 10 14 13"},
    {"<Unequally>", "O10 10 9'U'"},
    {"<SpotFace>", "M1 4 1 16 19 16 19 4'SF'"},
    {"<CF>", "'CF'"},
    {"<Independency>", "O10 10 9'I'"},
    {"<RIGHTTRIANGLE>", "M5 3 17 10 5 17 5 3"},
    {"<LEFTTRIANGLE>", "M15 3 3 10 15 17 15 3"},
    {"<Reciprocity>", "O10 10 9'R'"},
    {"<ModifierA>", "O10 10 9'A'"},
    {"<LP>", "'LP'"},
    {"<LS>", "'LS'"},
    {"<GG>", "'GG'"},
    {"<GX>", "'GX'"},
    {"<GN>", "'GN'"},
    {"<CC>", "'CC'"},
    {"<CA>", "'CA'"},
    {"<CV>", "'CV'"},
    {"<SX>", "'SX'"},
    {"<SN>", "'SN'"},
    {"<SA>", "'SA'"},
    {"<SM>", "'SM'"},
    {"<SD>", "'SD'"},
    {"<SR>", "'SR'"},
    {"<BETWEEN>", "M2 10 18 10F2 10 6 7 6 13F18 10 14 7 14 13"},
    {"<ORIENTATIONCONSTRAINTONLY>", "M3 4 9 10 3 16M17 4 11 10 17 16"},
    {"<LeastSquare>", "O10 10 9'G'"},
    {"<Circumscribed>", "O10 10 9'N'"},
    {"<Tangent>", "O10 10 9'T'"},
    {"<Inscribed>", "O10 10 9'X'"},
    {"<AD>", "'AD'"},
    {"<GC>", "'GC'"},
    {"<LG>", "'LG'"},
    {"<LC>", "'LC'"},
    {"<SQ>", "'SQ'"},
    {"<SUP>", "'SUP'"},
    {"<IdentFinalMach>", "M3 3 17 3 17 17 3 17 3 3F7 7 13 7 13 13 7 13"},
    {"<IdentFinal>", "M3 3 17 3 17 17 3 17 3 3M3 7 17 7M3 10 17 10M3 13 17 13"},
    {"<MobilityTrans>", "M10 2 10 18M7 6 10 2 13 6M7 14 10 18 13 14"},
    {"<MobilityRot>", "A10 10 7 -60 240M11 13 6 16 7 10"},
    {"<Gravity>", "M4 2 16 2M10 2 10 18M6 13 10 18 14 13"},
    {"<DevelopedLength>", "O10 6 4M2 14 18 14M5 11 2 14 5 17M15 11 18 14 15 17"},
    {"<LSection>", "M5 2 5 17 16 17"},
    {"<IBeamSection>", "M5 3 15 3M10 3 10 17M5 17 15 17"},
    {"<ChannelSection>", "M15 3 5 3 5 17 15 17"},
    {"<HBeamSection>", "M4 3 4 17M4 10 16 10M16 3 16 17"},
    {"<TSection>", "M3 4 17 4M10 4 10 17"},
    {"<FlatBar>", "M1 7 19 7 19 13 1 13 1 7"},
    {"<SingleRoundHeadedFlats>", "M15 6 1 6 1 14 15 14A15 10 4 -90 90"},
    {"<DoubleRoundHeadedFlats>", "M5 6 15 6M5 14 15 14A15 10 4 -90 90A5 10 4 90 270"},
    {"<UnequalRoundHeadedFlats>", "M4 7 14 5M4 13 14 15A14 10 5 -90 90A4 10 3 90 270"},
    {"<ChamferedFlats>", "M1 14 4 6 16 6 19 14 1 14"},
    {"<DiamondSection>", "M10 2 18 10 10 18 2 10 10 2"},
    {"<TrapezoidalSection>", "M6 5 14 5 18 15 2 15 6 5"},
    {"<OvalTube>",
     "M7 4 13 4M7 16 13 16A13 10 6 -90 90A7 10 6 90 270M7 7 13 7M7 13 13 13A13 10 3 -90 90A7 10 3 90 270"},
    {"<SlotWithRoundEndTube>", "M6 6 14 6M6 14 14 14A14 10 4 -90 90A6 10 4 90 270"},
    {"<RightAngledTrapezoidTube>", "M4 4 12 4 17 16 4 16 4 4M6 6 10 6 14 14 6 14 6 6"},
    {"<LSectionWithInnerEdge>", "M7 4 4 4 4 16 16 16 16 13"},
    {"<ScaleneChannelSection>", "M11 3 5 3 5 17 17 17"},
    {"<ChannelSectionWithInnerEdge>", "M15 6 15 3 5 3 5 17 15 17 15 14"},
    {"<HatSection>", "M1 15 5 15 5 5 15 5 15 15 19 15"},
    {"<ZSection>", "M3 4 10 4 10 16 17 16"},
    {"<LipZSection>", "M3 7 3 4 10 4 10 16 17 16 17 13"},
    {"<ObliqueLipZSection>", "M2 8 4 4 10 4 10 16 16 16 18 12"},
    {"<RectangularHollowSection>", "M2 5 18 5 18 15 2 15 2 5M5 8 15 8 15 12 5 12 5 8"},
    {"<PSectionTube>", "M5 18 5 3 15 3 15 11 5 11"},
    {"<SurfaceJoints>", "M3 8 17 8M3 12 17 12"},
    {"<InclinedJoints>", "M6 16 10 4M10 16 14 4"},
    {"<FoldJoints>", "M16 6 5 6A5 9 3 90 270M5 12 16 12M16 9 8 9"},
    {"<PressedJoints>", "M2 8 6 8 8 14 12 14 14 8 18 8M2 11 5 11 7 17 13 17 15 11 18 11"},
    {"<StraightSidedSpline>", "M2 14 5 14 5 6 8 6 8 14 12 14 12 6 15 6 15 14 18 14"},
    {"<InvoluteSplineAndSerrations>", "M2 14 5 6 8 14 11 6 14 14 17 6"},
    {"<DynamicProfile>", "M10 4 17 16 3 16 10 4"},
    {"<ArcArrow2>", "A10 14 8 20 160M13 7 18 11 17 5"},
    {"<Z1>", "'Z1'"},
    {"<Z2>", "'Z2'"},
    {"<UpperHalfCircleBlackFilled>", "F2 14 3 10 6 7 10 6 14 7 17 10 18 14"},
    {"<HorizontalLeftBottomAngleTriangle>", "M2 15 18 15 2 6 2 15"},
    {"<HorizontalRightTopAngleTriangle>", "M18 5 2 5 18 14 18 5"},
    {"<HorizontalLeftTopAngleTriangle>", "M2 5 18 5 2 14 2 5"},
    {"<HorizontalRightBottomAngleTriangle>", "M18 15 2 15 18 6 18 15"},
    {"<VerticalRightBottomAngleTriangle>", "M14 18 5 18 14 2 14 18"},
    {"<VerticalRightTopAngleTriangle>", "M14 2 5 2 14 18 14 2"},
    {"<VerticalLeftBottomAngleTriangle>", "M6 18 15 18 6 2 6 18"},
    {"<VerticalLeftTopAngleTriangle>", "M6 2 15 2 6 18 6 2"},
    {"<Sink>", "M1 6 6 6A10 6 4 180 360M14 6 19 6"},
    {"<VerticalRightBottomTopAngleTriangles>", "M9 18 2 18 9 2 9 18M18 2 11 2 18 18 18 2"},
    {"<VerticalLeftBottomTopAngleTriangles>", "M2 18 9 18 2 2 2 18M11 2 18 2 11 18 11 2"},
    {"<HorizontalLeftRightBottomAngleTriangles>", "M2 9 18 9 2 2 2 9M18 18 2 18 18 11 18 18"},
    {"<HorizontalLeftRightTopAngleTriangles>", "M2 2 18 2 2 9 2 2M18 11 2 11 18 18 18 11"},
    {"<PartingSurfaceMovingFixed>", "M7 10 10 4 13 10 10 16 7 10M1 10 7 10M13 10 19 10"},
    {"<Porosity>", "M3 3 17 3 17 17 3 17 3 3O7 7 1O13 8 1O9 13 1O14 14 1"},
    {"<UndisturbedSurfs>", "M3 6 10 16 17 6M1 16 19 16"},
    {"<EjectorMark>", "O10 10 7M5 5 15 15M15 5 5 15"},
    {"<SurfaceEnlargement>", "M2 14 7 14 7 6 13 6 13 14 18 14"},
    {"<PredominantDirectionPerpendicular>", "M3 15 17 15M10 3 10 15M7 7 10 3 13 7"},
    {"<PredominantDirectionParallel>", "M3 15 17 15M3 8 17 8M13 5 17 8 13 11"},
    {"<SurfaceCenterCircular>", "O10 10 8O10 10 5O10 10 2"},
    {"<PredominantDirectionAngle>", "M3 16 17 16M3 16 14 5M9 5 14 5 14 10"},
    {"<OhmLowerCase>", "M6 5 3 9 3 13 5 16 8 16 10 13 12 16 15 16 17 13 17 9 14 5M10 9 10 13"},
    {"<TradeMark>", "'TM'"},
    {"<AlmostEqualTo>", "M3 8 6 6 9 7 12 8 17 6M3 14 6 12 9 13 12 14 17 12"},
    {"<NotEqualTo>", "M4 7 16 7M4 13 16 13M14 3 6 17"},
    {"<HorizontalRightTopAngleTriangleFilled>", "F18 5 2 5 18 14"},
    {"<HorizontalLeftTopAngleTriangleFilled>", "F2 5 18 5 2 14"},
    {"<HorizontalRightBottomAngleTriangleFilled>", "F18 15 2 15 18 6"},
    {"<VerticalRightBottomAngleTriangleFilled>", "F14 18 5 18 14 2"},
    {"<VerticalRightTopAngleTriangleFilled>", "F14 2 5 2 14 18"},
    {"<VerticalLeftBottomAngleTriangleFilled>", "F6 18 15 18 6 2"},
    {"<VerticalLeftTopAngleTriangleFilled>", "F6 2 15 2 6 18"},
};

// Letters on a field of 4 by 6.
struct Letter {
  char letter;
  const char* strokes;
};
// A text in quotes can use only the characters that have a row here; another one would leave a
// blank of its width. The strokes keep to 0 to 4 across and 0 to 6 down, which DrawLetters counts
// on to centre the text.
constexpr Letter Letters[] = {
    {'1', "M1 1 2 0 2 6"},
    {'2', "M0 1 1 0 3 0 4 1 0 6 4 6"},
    {'A', "M0 6 2 0 4 6M1 4 3 4"},
    {'C', "M4 1 3 0 1 0 0 1 0 5 1 6 3 6 4 5"},
    {'D', "M0 0 2 0 4 2 4 4 2 6 0 6 0 0"},
    {'E', "M4 0 0 0 0 6 4 6M0 3 3 3"},
    {'F', "M4 0 0 0 0 6M0 3 3 3"},
    {'G', "M4 1 3 0 1 0 0 1 0 5 1 6 3 6 4 5 4 3 2 3"},
    {'I', "M2 0 2 6"},
    {'L', "M0 0 0 6 4 6"},
    {'M', "M0 6 0 0 2 3 4 0 4 6"},
    {'N', "M0 6 0 0 4 6 4 0"},
    {'P', "M0 6 0 0 3 0 4 1 4 2 3 3 0 3"},
    {'Q', "M1 0 3 0 4 1 4 5 3 6 1 6 0 5 0 1 1 0M2 4 4 6"},
    {'R', "M0 6 0 0 3 0 4 1 4 2 3 3 0 3M2 3 4 6"},
    {'S', "M4 1 3 0 1 0 0 1 0 2 1 3 3 3 4 4 4 5 3 6 1 6 0 5"},
    {'T', "M0 0 4 0M2 0 2 6"},
    {'U', "M0 0 0 5 1 6 3 6 4 5 4 0"},
    {'V', "M0 0 2 6 4 0"},
    {'X', "M0 0 4 6M4 0 0 6"},
    {'Z', "M0 0 4 0 0 6 4 6"},
};

// Icons that were set pixel by pixel come before the drawings; the first row that applies counts. An empty text leaves
// a size to the drawing.
struct PixelIcon {
  const char* symbol;
  // A row with Always has to follow the rows of the same symbol with a narrower condition, or
  // those would not be reached: <MinimaxFeat> has ForANSIAndASME, then WithDraftingFont, then
  // Always.
  unsigned condition;
  const char *icon16, *icon22;
};
constexpr PixelIcon PixelIcons[] = {
    {"<DIAMETER>", Always, "AAAIAAQAB8AGIAoQEQgRCBCIEIgIUARgA+AAIAAQAAA=",
     "AAAABAAAAgAAAgAAAfwAAQIAAoEABECABECACCBACCBACBBACBBABAiABAiAAgUAAQYAAP4AAAIAAAEAAAEAAAAA"},
    {"<SLOPE>", Always, "AAAAAAAAAAAAAAAAf/5AYEYAYAAAAAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAP//wAADAAAwAAMAADAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<CONICALTAPER>", Always, "AAAAAAAAAAAAABAAAQAAEAAQAQAQAAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAGAAAEYAAEAgAEACAEACAEAgAEIAAGAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<FIRSTANGLE>", Always, "AAAAAAAAAAAAAAUAQRBBAkECQRAFAAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAQQgEAgQQAJAQAAIQAAIQAJAEAgQAQQgAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<THIRDANGLE>", Always, "AAAAAAAAAAAAAAAOCMJAgkCCCIIADgAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAEIBoIEYICQAIQAAIQAAICQAIIEYIEIBoAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<FIRSTANGLECENTERLINES>", Always, "AAAAAAAAAAAAAAUAQRBBAkECQRAFAAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAQQgEAgQQAJAQAAIQAAIQAJAEAgQAQQgAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<THIRDANGLECENTERLINES>", Always, "AAAAAAAAAAAAAAgOCMJIgkiCCIIIDgAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAEIBoIEYICQAIQAAIQAAICQAIIEYIEIBoAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<MinimaxFeat>", ForANSIAndASME, "AYAOcBAIIARDwkQiRAKEAoQCRAJEIkPCIAQQCA/wAAA=",
     "ADAAAc4ABgGACABAEAAgIHgQIIQQQQIIQgAIQgAIggAIggAIQgAIQgAIQQIIIIQQIHgQEAAgCABABgGAAf4AAAAA"},
    {"<MinimaxFeat>", WithDraftingFont, "AAAAAAfgCBATyCIEIAQgBCAEIAQiBBPICBAH4AAAAAA=",
     "AAAAAAAAAPwAA4cABgGACDjAGPhgEIAgMIAwIIAQIIAQIIAQIIAQMIAwEIAgGPhgCDjABgGAA4cAAPwAAAAAAAAA"},
    {"<MinimaxFeat>", Always, "AYAOcBAII8REIkgCSAKIAogCSAJIEkQiI8QQCA/wAAA=",
     "ADAAAc4ABgGACABAEPwgIQIQIgEQQgAIQgAIQgAIggAIggAIQgAIQgAIQgAIIgEQIQIQEPwgCABABgGAAf4AAAAA"},
    {"<IdentInter>", Always, "AAAAAAfgCZARiCPEJ+Qn5C/0L/Q//BAICBAH4AAAAAA=",
     "AAAAAAAAAPwAA7cABjGADHhAGHhgEPwgMPwwIf4QI/8QI/8QJ/+QN/+wH//gGABgDABABgGAA4cAAPwAAAAAAAAA"},
    {"<AngleSquareSection>", WithDraftingFont, "AAAAAAAAP/wgBCAEIAQ/hACEAIQAhACEAPwAAAAAAAA=",
     "AAAAAAAAAAAAH//gH//gEAAgEAAgEAAgEAAgEAAgH/AgH/ggABggABggABggABggABggAB/gAB/gAAAAAAAAAAAA"},
    {"<AngleSquareSection>", Always, "AAD//oACgAKAAoACgAL/AgECAQIBAgECAQIBAgH+AAA=",
     "AAAAf//4gAAIgAAIgAAIgAAIgAAIgAAIgAAIgAAI/+AIACAIACAIACAIACAIACAIACAIACAIACAIACAIAB/4AAAA"},
    {"<EndToEnd>", WithDraftingFont, "AAAAAD/8MAwoFCQkIkQhhCGEIkQkJCgUMAw//AAAAAA=",
     "AAAAAAAAAAAAH//gHADgHgHgFwOgE4cgEc4gEPwgEHggEHggEPwgEc4gE4cgFwOgHgHgHADgH//gAAAAAAAAAAAA"},
    {"<EndToEnd>", Always, "f/7AAqAGkAqIEoQigkKBgoGCgkKEIogSkAqgBv/+AAA=",
     "f//4wAAIoAAYkAAoiABIhACIggEIgQIIgIQIgEgIgDAIgDAIgEgIgIQIgQIIggEIhACIiABIkAAooAAY///4AAAA"},
    {"<FROMTO>", Always, "AAAAAAAAAAAAAAAAAIAA8D/8APAAgAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAABwAAB+AP//wAB/gAB8AABgAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<TOFROM>", Always, "AAAAAAAAAAAAAAAAAQAPAD/8DwABAAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAOAAB+AAP//wH+AAA+AAAGAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<ToFromNotFilled>", Always, "AAAAAAAAAAAAAAAADgBz/nIADgAAAAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA4AADIAAcP/4cIAADIAAA4AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<FromToNotFilled>", Always, "AAAAAAAAAAAAAAAAAHB/zgBOAHAAAAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAcAAATAf/w4AAQ4AATAAAcAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<ArcArrow1>", Always, "AAAAAAAAAAAAAAAEIAwgHBA8CDgGKAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAIAAQIAAwIABwIADgEAHgEAPgCAfgBgHgA4fgAHgAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<Transition1>", Always, "AAAAAD/8P/wf+B/4D/AP8AfgB+ADwAPAAYABgAAAAAA=",
     "AAAAAAAAAAAAH//gH//gH//gD//AD//AB/+AB/+AA/8AA/8AAf4AAf4AAPwAAPwAAHgAAHgAADAAAAAAAAAAAAAA"},
    {"<Transition2>", Always, "AAAAAAGAAYADwAPAB+AH4A/wD/Af+B/4P/w//AAAAAA=",
     "AAAAAAAAAAAAADAAAHgAAHgAAPwAAPwAAf4AAf4AA/8AA/8AB/+AB/+AD//AD//AH//gH//gH//gAAAAAAAAAAAA"},
    {"<AsymptoticallyEqualTo>", Always, "AAAAAAAAAAAAAAAAD/AAAAAAAAAI8A+wBgAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA/8AA/8AAAAAAAAAAAAAAAwAAj8AB/sAA+AAAIAAAAAAAAAAAAAAAAAA"},
    {"<PropertyLine>", Always, "AAAD+BMAEwATABMAEwAfgBPAE2ATYBBgEGAQwB+AAAA=",
     "AAAAAH/AAP/ADMAADMAADMAADMAADMAADMAADMAAD/AAD/wADMwADMYADEYADAYADAYADA4ADBwAD/gAD/AAAAAA"},
    {"<PartingSurfaceMoving>", Always, "AAAAAAGAAkAEIAgQEAggBCAEEAgIEAQgAkABgAAAAAA=",
     "AAAAAAAAADAAAHgAAMwAAYYAAwMABgGADADAGABgMAAwMAAwGABgDADABgGAAwMAAYYAAMwAAHgAADAAAAAAAAAA"},
    {"<UpperHalfCircle>", Always, "AAAAAAAAAAAAAAAAAAAAADgcB+AAAAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAPADwD//AAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<Multiply>", Always, "AAAAAAAAAAAYGBw4DnAH4APAA8AH4A5wHDgYGAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAADgHADwPAB4eAA88AAf4AAPwAAHgAAPwAAf4AA88AB4eADwPADgHAAAAAAAAAAAAA"},
    {"<HorizontalRightBottomAngleTriangleInCircle>", Always, "AAAAAAfgCBAQCD/8MDQwxDMEPAQwBBAICBAH4AAAAAA=",
     "AAAAAAAAAPwAA4cABgGADABAGABgH//gOAHwKAcQKBgQKGAQKYAQPgAwGAAgGABgDABABgGAA4cAAPwAAAAAAAAA"},
    {"<HorizontalRightBottomAngleTriangleInCircleFilled>", Always, "AAAAAAfgCBAQCD/8P/Q/xD8EPAQwBBAICBAH4AAAAAA=",
     "AAAAAAAAAPwAA4cABgGACADAGABgH//gP//wL/8QL/gQL+AQL4AQPgAwGAAgGABgCADABgGAA4cAAPwAAAAAAAAA"},
    {"<HorizontalLeftBottomAngleTriangleFilled>", Always, "AAAAAAAAAAAAAD/8D/wD/AD8ADwABAAAAAAAAAAAAAA=",
     "AAAAAAAAAAAAAAAAAAAAAAAAP//wH//wB//wAf/wAH/wAB/wAAfwAAHwAABwAAAQAAAAAAAAAAAAAAAAAAAAAAAA"},
    {"<SUBSTITUTION>", WithDraftingFont, "AAAAAAAAAAAAAAQgBmADwAGAD/Af+AGAAYABgAAAAAA=", ""},
    {"<SUBSTITUTION>", Always, "AAAAAAAAAAABAAkABSADwAPABSAJAAEAAAAAAAAAAAA=", ""},
};

// clang-format on

struct Point {
  double x, y;
};

// A picture of one bit a pixel: rows from the top, in whole bytes, the highest bit on the left.
class Picture {
 public:
  // The bytes start at zero, so a picture without strokes is blank. Size 16 takes 2 bytes a row
  // and 32 in all; size 22 takes 3 a row, the last 2 bits unused, and 66 in all.
  explicit Picture(int size) : size_(size), bytes_(size * RowBytes()) {}

  // Takes one stroke after another off the front of the view until nothing is left. Origin and
  // scale serve to place a letter within the field; with their defaults a drawing keeps its
  // coordinates.
  void Draw(std::string_view strokes, Point origin = {0, 0}, double scale = 1) {
    while (!strokes.empty()) {
      const char kind = strokes.front();
      strokes.remove_prefix(1);
      // The opening quote is gone already. For 'CL' the closing one is then found at 2, so "CL"
      // goes to DrawLetters and three characters are dropped. The closing quote has to be there.
      if (kind == '\'') {
        const size_t end = strokes.find('\'');
        DrawLetters(strokes.substr(0, end));
        strokes.remove_prefix(end + 1);
        continue;
      }
      const std::vector<int> numbers = TakeNumbers(strokes);
      std::vector<Point> points;
      if (kind == 'A' || kind == 'O') {
        // A circle is an arc from 0 to 360 degrees, whose last point falls on the first.
        const int from = kind == 'A' ? numbers[3] : 0, to = kind == 'A' ? numbers[4] : 360;
        // Steps of ten degrees make a chain of short lines: 0 to 180 gives 19 points. The sweep
        // has to be a multiple of ten, or the arc stops short, and must ascend, so an arc around
        // the right side is written as -90 to 90, not 270 to 90.
        for (int angle = from; angle <= to; angle += 10) {
          const double radians = angle * M_PI / 180;
          // The sine is subtracted because y grows downwards: the top of "A10 14 8 0 180", at 90
          // degrees, is the point 10, 6.
          points.push_back({numbers[0] + numbers[2] * std::cos(radians), numbers[1] - numbers[2] * std::sin(radians)});
        }
      } else {
        for (size_t i = 0; i + 1 < numbers.size(); i += 2) points.push_back({1.0 * numbers[i], 1.0 * numbers[i + 1]});
      }
      for (Point& point : points) point = {origin.x + scale * point.x, origin.y + scale * point.y};
      for (size_t i = 1; i < points.size(); ++i) DrawLine(points[i - 1], points[i]);
      // Lines alone leave a closed M hollow; only F gets its inside blackened as well.
      if (kind == 'F') Fill(points);
    }
  }

  // Three bytes make 24 bits, hence four digits of six bits: the bytes 02 00 40 give 0, 32, 1 and
  // 0, which is "AgBA". A last group that is too short is filled up with zeros.
  std::string Base64() const {
    constexpr char digits[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    std::string text;
    for (size_t i = 0; i < bytes_.size(); i += 3) {
      unsigned bits = 0;
      for (size_t k = i; k < i + 3; ++k) bits = bits << 8 | (k < bytes_.size() ? bytes_[k] : 0);
      for (int shift = 18; shift >= 0; shift -= 6) text += digits[bits >> shift & 63];
    }
    // Digits that hold nothing but filling become =. The 32 bytes of size 16 leave a rest of two,
    // so one digit is replaced; a rest of one would replace two, and the 66 bytes of size 22 leave
    // no rest.
    for (size_t rest = bytes_.size() % 3, k = rest; rest && k < 3; ++k) text[text.size() - 3 + k] = '=';
    return text;
  }

 private:
  int RowBytes() const { return (size_ + 7) / 8; }
  // Maps 0 to 20 onto 0 to size - 2. The middle, 10, becomes 7 at size 16 and 10 at size 22, where
  // one unit is one pixel. The last row and column stay free as long as a drawing keeps to the
  // field.
  double Pixel(double coordinate) const { return coordinate * (size_ - 2) / 20; }

  // The view is passed by reference so that Draw goes on behind the numbers. std::from_chars
  // accepts a minus sign but no leading blank, which is why the blank after a number is dropped.
  // Its error at a letter or a quote is the normal end: "10 4 10 16M5 7" gives 10, 4, 10 and 16,
  // and strokes then starts with M.
  static std::vector<int> TakeNumbers(std::string_view& strokes) {
    std::vector<int> numbers;
    for (int number; !strokes.empty();) {
      const auto [end, error] = std::from_chars(strokes.data(), strokes.data() + strokes.size(), number);
      if (error != std::errc()) break;
      numbers.push_back(number);
      strokes.remove_prefix(end - strokes.data());
      if (strokes.starts_with(' ')) strokes.remove_prefix(1);
    }
    return numbers;
  }
  void DrawLetters(std::string_view letters) {
    // A letter is 4 wide and followed by a gap of 1.5, except for the last: two letters take 9.5,
    // three take 15. The scale is 1.5 unless that makes the text wider than 17, so SUP gets 17 /
    // 15, about 1.13.
    const double width = 5.5 * letters.size() - 1.5, scale = std::min(1.5, 17 / width);
    // Puts the middle of the text at 10, 10, where 3 is half the height of a letter. The origin
    // for CL is 2.875, 5.5, and its second letter begins 8.25 further right.
    Point origin = {10 - scale * width / 2, 10 - scale * 3};
    for (char letter : letters) {
      const auto row = std::ranges::find(Letters, letter, &Letter::letter);
      if (row != std::end(Letters)) Draw(row->strokes, origin, scale);
      origin.x += 5.5 * scale;
    }
  }
  // Sets points at most 1 / 1.2 units apart along the longer axis. That is less than a pixel at
  // sizes 16 and 22, so the line has no holes; above size 26 it would need a finer step. From 10,
  // 4 to 10, 16 there are 15 steps and thus 16 points. One step is the minimum, since a line of no
  // length would otherwise divide by zero.
  void DrawLine(Point a, Point b) {
    const int steps =
        std::max(1, static_cast<int>(std::ceil(std::max(std::abs(b.x - a.x), std::abs(b.y - a.y)) * 1.2)));
    for (int i = 0; i <= steps; ++i) Set(a.x + (b.x - a.x) * i / steps, a.y + (b.y - a.y) * i / steps);
  }
  // Tests points half a unit apart: one lies inside if a ray from it to the right crosses an odd
  // number of edges. In the triangle 2 10 6 7 6 13, the point 5, 10 has one crossing, at x = 6,
  // while 1, 10 has two, at 2 and 6, and stays white.
  void Fill(const std::vector<Point>& polygon) {
    for (double y = 0; y <= 20; y += 0.5) {
      for (double x = 0; x <= 20; x += 0.5) {
        bool inside = false;
        // k trails i by one and starts at the last corner, which brings in the closing edge.
        for (size_t i = 0, k = polygon.size() - 1; i < polygon.size(); k = i++) {
          const Point a = polygon[i], b = polygon[k];
          // Comparing both ends with y leaves out level edges, for which the division would be by
          // zero, and keeps a corner on the ray from being counted twice where the outline passes
          // through it.
          if ((a.y > y) != (b.y > y) && x < a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y)) inside = !inside;
        }
        if (inside) Set(x, y);
      }
    }
  }
  // Bits are only ever set, so strokes can cross in any order, and a point outside the picture is
  // dropped. At size 22 the point 10, 4 is column 10 of row 4, hence byte 4 * 3 + 1 = 13 and bit
  // 0x20.
  void Set(double x, double y) {
    const int column = static_cast<int>(std::lround(Pixel(x))), row = static_cast<int>(std::lround(Pixel(y)));
    if (column < 0 || row < 0 || column >= size_ || row >= size_) return;
    bytes_[row * RowBytes() + column / 8] |= 0x80 >> column % 8;
  }

  // Has to stay before bytes_: members are initialised in the order of their declaration, and the
  // length of bytes_ is computed from size_ through RowBytes.
  int size_;
  std::vector<unsigned char> bytes_;
};

}  // namespace

// Expects a size of 16 or 22: anything but 16 selects the text for 22, whereas a drawing is made
// in the size given. A symbol without a row in either table yields a blank picture, not an empty
// text.
std::string SymbolIcon(const StandardEditor& editor, const std::string& symbol, int size) {
  for (const PixelIcon& icon : PixelIcons) {
    if (symbol != icon.symbol || !editor.Holds(icon.condition)) continue;
    const std::string text = size == 16 ? icon.icon16 : icon.icon22;
    if (!text.empty()) return text;
    // The first row that applies has decided, even if its text is empty: <SUBSTITUTION> at 22
    // pixels leaves the search here and is drawn as three lines.
    break;
  }
  Picture picture(size);
  for (const Drawing& drawing : Drawings) {
    if (symbol == drawing.symbol) picture.Draw(drawing.strokes);
  }
  return picture.Base64();
}
