// What a legacy dimension keeps of the standard that was in force when it was made. Lengths are paper millimetres,
// angles degrees; the codes are those of the standard's parameters.
#pragma once

#include <vector>

#include "host/legacy/standard.h"

// Lists of the standard that repeat one entry for each of the two values.
template <class T>
struct LegacyRepeated {
  static constexpr int times = 11;
  T of[2] = {};

  friend bool operator==(const LegacyRepeated&, const LegacyRepeated&) = default;
};

enum LegacyLeaderKind : int { LegacyNoLeader = 1, LegacyPlainLeader = 2, LegacyLeaderWithPart = 3 };

struct LegacyDimensionStyle {
  // The dimension line and its parts
  int parts = 1;                // 2: a second part behind the line
  int leader = LegacyNoLeader;  // the value stands on it, or on the part behind it
  double leaderDegrees = 45;    // from the line
  double leaderLength = 10;
  double secondPartOverrun = 0;
  int secondPartMode = 1, secondPartReference = 1;  // LegacyDirectionMode, LegacyDirectionReference
  double secondPartDegrees = 0;
  int leaderPartMode = 1, leaderPartReference = 1;
  double leaderPartDegrees = 0;
  int foreshortened = 1;  // 2: it is
  int valueOnLongSegment = 1, segmentsConverge = 1;
  double foreshortenedDegrees = 60, foreshortenedRatio = 0.5;
  int reachesCentre[4] = {};  // radii and diameters of one symbol: value inside, outside
  // Extension lines
  double gap = 0, overrun = 0;
  double funnelDegrees = 0, funnelHeight = 0, funnelWidth = 0;
  // End symbols
  int leaderSymbol = 1;
  int symbolsAreAutomatic = 1, symbolPlaces = 1;
  double symbolSizes[13] = {}, symbolDegrees[13] = {};
  // Where the value stands, and how it is turned
  double distanceToLine = 0;  // 0: free
  int valueMode = 1, valueReference = 1;
  double valueDegrees = 0;
  int placesValue = 1;                            // 2: by itself; else on the side of the line's end that was chosen
  int cumulatedMode = 1, cumulatedReference = 1;  // 2: the value stands at the end of its extension line
  int hasCumulatedLine = 1;                       // beside such values
  int showsZero = 1;                              // where they count from
  double cumulatedDegrees = 0;
  // What the value says; pairs and halves of lists belong to the main and the dual value
  double height = 3.5;
  int font = 1;
  int isDual = 1, dualIsBeside = 1, dualIsFraction = 1;
  int displays[4] = {}, factors[6] = {}, chamferValues = 1;
  double precisions[6] = {};
  int fractions[6] = {};  // 2: the rest is a fraction, and the precision its denominator
  LegacyRepeated<int> signPlaces, signFonts;
  LegacyRepeated<char[8]> signs;
  int hasText[12] = {}, textLengths[12] = {}, textFonts[12] = {};
  char texts[12][16] = {};
  double textHeights[12] = {};
  double falseLengths[2] = {}, falseAngles[2] = {};
  // Tolerances, frame, scoring
  int hasTolerance = 1, toleranceOf[2] = {}, toleranceFormats[2] = {};
  double deviations[4] = {};  // lower, upper of each
  char toleranceTexts[4][8] = {};
  int hasFrame = 1, frame = 1, framedPart = 1, framedValues = 1;
  int isScored = 1, isUnderlined = 1, isStruck = 1, isOverlined = 1, scoredParts[2] = {};
  int textBoxDisplay = 1;
  // Sign of an arc length
  int hasArcSign = 1;
  double arcSignHeight = 0, arcSignOffset = 0, arcSignShortest = 0, arcSignLongest = 0;

  friend bool operator==(const LegacyDimensionStyle&, const LegacyDimensionStyle&) = default;

  void Read(const LegacyParameters& from);
  // Calls action(name, field) for each of them, by the name of its parameter.
  template <class Style, class Action>
  static void ForEach(Style& style, Action action);
};

enum LegacyDirectionMode : int { LegacyAlong = 1, LegacyAcross, LegacyHorizontal, LegacyVertical, LegacyAtAngle };
enum LegacyDirectionReference : int { LegacyOnScreen = 1, LegacyOnLine = 3, LegacyOnView = 4 };
constexpr int LegacyYes = 2;  // of parameters that switch something on

template <class Style, class Action>
void LegacyDimensionStyle::ForEach(Style& s, Action action) {
  action("UPARTI  ", s.parts), action("UMOLEA  ", s.leader), action("SVALO3  ", s.leaderDegrees);
  action("SLPPLD  ", s.leaderLength), action("SLDACA  ", s.secondPartOverrun);
  action("SMODO2  ", s.secondPartMode), action("SRFDI2  ", s.secondPartReference);
  action("SVALO2  ", s.secondPartDegrees), action("SMODO4  ", s.leaderPartMode);
  action("SRFDI4  ", s.leaderPartReference), action("SVALO4  ", s.leaderPartDegrees);
  action("UMOFOR  ", s.foreshortened), action("SECRPC  ", s.valueOnLongSegment);
  action("STRPAR  ", s.segmentsConverge), action("SANTBR  ", s.foreshortenedDegrees);
  action("SRAPLN  ", s.foreshortenedRatio), action("SPROLO  ", s.reachesCentre);

  action("SPELRB  ", s.gap), action("SDEPLR  ", s.overrun), action("SANBRI  ", s.funnelDegrees);
  action("SDECBR  ", s.funnelHeight), action("SLBRIS  ", s.funnelWidth);

  action("SCHOE2  ", s.leaderSymbol), action("SAPPLI  ", s.symbolsAreAutomatic), action("USYPOS  ", s.symbolPlaces);
  action("SSYLO1  ", s.symbolSizes), action("SSYAN1  ", s.symbolDegrees);

  action("SPLCLB  ", s.distanceToLine), action("SMODO6  ", s.valueMode), action("SRFDI6  ", s.valueReference);
  action("SVALO6  ", s.valueDegrees), action("SMODCU  ", s.cumulatedMode), action("SORLIB  ", s.cumulatedDegrees);
  action("SREFDI  ", s.cumulatedReference), action("SPRLDE  ", s.hasCumulatedLine), action("SORTIE  ", s.placesValue);
  action("SVAORC  ", s.showsZero);

  action("UGEHAU  ", s.height), action("UNMGEC  ", s.font), action("UFDUAL  ", s.isDual);
  action("SPRLDU  ", s.dualIsBeside), action("SDUFRA  ", s.dualIsFraction), action("UNMFAF  ", s.displays);
  action("UNUFAC  ", s.factors), action("SMECHA  ", s.chamferValues), action("UVAPRE  ", s.precisions);
  action("UPRCFA  ", s.fractions);
  action("SPROSU  ", s.signPlaces), action("SPGPRF  ", s.signFonts), action("SLIPRF  ", s.signs);
  action("UTEXTE  ", s.hasText), action("UCLIBE  ", s.textLengths), action("UGRAPH  ", s.textFonts);
  action("ULIBEL  ", s.texts), action("IASHAU  ", s.textHeights), action("UVALTY  ", s.falseLengths);
  action("UVOLTY  ", s.falseAngles);

  action("UFTOLE  ", s.hasTolerance), action("UMODTO2 ", s.toleranceOf), action("UNMDTE2 ", s.toleranceFormats);
  action("UTOLNU  ", s.deviations), action("UTOLAL  ", s.toleranceTexts), action("UFRACO  ", s.hasFrame);
  action("UNMEN1  ", s.frame), action("SENCAD  ", s.framedPart), action("SDUCAD  ", s.framedValues);
  action("UFSOCO  ", s.isScored), action("SCORED  ", s.scoredParts);
  action("USOULI  ", s.isUnderlined), action("URATUR  ", s.isStruck), action("USURLI  ", s.isOverlined);
  action("UVISUA  ", s.textBoxDisplay);

  action("SVIARC  ", s.hasArcSign), action("SHTARC  ", s.arcSignHeight), action("SESARC  ", s.arcSignOffset);
  action("SLNNRC  ", s.arcSignShortest), action("SLNXRC  ", s.arcSignLongest);
}
