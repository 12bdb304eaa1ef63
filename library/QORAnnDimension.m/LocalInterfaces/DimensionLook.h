// What a dimension's look consists of: all its settings, read once for a build. The legacy standard is told from them
// how to draw the dimension, and its legacy element what it doesn't take from there.
//
//   const DimensionLook look(dimension);
//   if (!look) return;  // a part of the dimension is missing, which was reported
//
// Codes are those of the interfaces that change the settings; lengths are paper millimetres, angles degrees.
#pragma once

#include <optional>

#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/legacy.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"

class LegacyStandard;

struct DimensionLook {
  explicit DimensionLook(const QORIDrwDimDimension_var& dimension);
  explicit operator bool() const { return legacy != nullptr; }

  // ---- What it is
  int type = DrwDimNoType, version = 1;
  int symmetry = 0;  // 1: half a dimension
  bool isCumulated = false;
  int quantity = DimOfNothing;                       // DimQuantity
  int chamferFormat = 0, chamferRepresentation = 0;  // 0: it is no chamfer
  bool isSingleSided = false;                        // IsASingleSidedDim

  // ---- Its line
  struct Line {
    int representation = DimLineRegular, reference = 0, orientation = 0;
    int symbolMode = 0, firstSymbol = 0, secondSymbol = 0, leaderSymbol = 0;
    int overrunSide = 0;
    bool hasOneSymbol = false, isForeshortened = false;
  } line;

  // ---- Its extension lines
  struct ExtensionLines {
    double overrun = 0;  // of both, where an element has no values of its own
    double gaps[2] = {}, overruns[2] = {};
    bool hasFunnel = false, isInterrupted = false;
  } extension;

  // ---- Where its value stands
  int autoMode = DimPlacedByHand;
  std::optional<int> valueSide;     // where it can be chosen
  std::optional<int> sideOfCircle;  // or of a bevel, for a line that ends there on one side only
  int valueReference = 0, valueOrientation = 0;
  double along = 0, across = 0;  // the second counts only where the standard leaves it free

  // ---- What its value says
  struct Value {
    QORUnicodeString font;
    double height = 0, ratio = 1, spacing = 0.2;
    QORUnicodeString texts[4];  // before, behind, above, below
    QORUnicodeString sign;
    int signPlace = 1;  // 2 before, 3 behind the value

    std::optional<int> display;  // position of its description; none: as all are written
    int displayFactor = 1, roundingType = 0;
    double precision = 0.01;

    int toleranceKind = 0, toleranceLayout = 0;  // the second: position of its description
    bool hasLimits = false, hasFit = false, replacesFit = false, keepsFit = false;
    double lowerLimit = 0, upperLimit = 0;
    QORUnicodeString firstFit, secondFit;  // as they are shown
  };
  enum Side { Main, Dual, SideCount };
  Value values[SideCount];  // without a dual value the main one twice
  bool isDual = false;      // it has both
  int dualDisplay = 0;
  int scoring[3] = {}, frame[3] = {};
  int falseMode = DimNotFake;
  QORUnicodeString falseTexts[SideCount];  // they stand in place of the values
  bool isTextOnly = false;                 // a text of the dimension itself does

  // ---- For what few dimensions have
  QORIDrwDimFunnel_var GetFunnel() const;  // null: its extension lines have none
  QORIDrwDimDimension_var dimension;
  QORIDrwDimDimensionLine_var lineAccess;
  QORIDrwDimExtensionLine_var extensionAccess;
  QORIDrwDimValue_var valueAccess;
  QORIDrwDimDimensionMdl_var model;
  QORIAnnotationStandard_var standard;  // of the drawing
  LegacyStandard* legacy = nullptr;     // the same

 private:
  void ReadKind(const DimSlots& slots);
  void ReadLines(const DimSlots& slots);
  void ReadPlacing(const DimSlots& slots, const DimSlots& ofValue);
  void ReadValues(const DimSlots& slots);
  void ReadValue(const DimSlots& slots, Side side, bool hasText);
  void ReadFits(int kept);  // state of the values whose fit is kept
  QORIDrwDimDressUp_var GetAccess(Side side) const;
};
