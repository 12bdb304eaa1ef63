// Legacy dimensions: the lines, symbols and texts that stand on the sheet. A dimension takes the parameters of the
// legacy standard that are in force when it is made. Points are view coordinates; lengths that are set are paper
// lengths, and are divided by the scale in which the view is shown (LegacyDisplay).
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "host/features/copied.h"
#include "host/legacy/dimension_records.h"
#include "host/legacy/dimension_style.h"
#include "host/legacy/model.h"
#include "host/runtime/text.h"

class QORPCurve;
class LegacyNumberWriter;
struct LegacyDimensionLayout;

struct LegacyExtensionLine {
  int number = 0;  // 1 or 2
  int shown = LegacyShown;
  QORMathPoint2D foot, start, end;
  double gap = 0, overrun = 0;  // paper lengths
};

// One piece of the drawing. A third point is the centre of an arc, which runs counter-clockwise.
struct LegacyDimensionItem {
  enum Type : int {
    CarryingLine = 1,  // subType: straight or arc
    SecondPart = 2,    // behind the line
    Leader = 3,
    LeaderPart = 4,  // behind a leader
    ExtensionLine = 5,
    ForeshortenedPart = 6,
  };
  enum SubType : int { StraightPiece = 1, ArcPiece = 2 };
  int type = 0;
  QORMathPoint2D p1, p2, p3;
  int subType = StraightPiece;
};

// An end symbol. The numbers are those of dimension lines: 0 none, 1 simple arrow, 2 closed, 3 filled ...
struct LegacySymbol {
  int code = 0;
  QORMathPoint2D tip;
  QORMathVector2D direction;     // unit; from the line to the tip
  double size = 0, degrees = 0;  // in the view; angle between the sides of an arrow
  int line = 0;                  // as in LegacyDimension::SetSymbol; 0: of a text
};

struct LegacyTextPiece {
  QORUnicodeString text;
  int font = 0;                                          // index in QORDrwFontList
  QORMathPoint2D start;                                  // on the base line
  QORMathVector2D direction;                             // unit
  double height = 0, width = 0, ratio = 1, spacing = 0;  // in the view; ratio and spacing as QORMeasureText
};

// A straight line of the value: frame, underline, fraction.
struct LegacyRule {
  QORMathPoint2D start, end;
};

class LegacyDimension : public LegacyElement {
 public:
  LegacyDimension();  // to be loaded
  // The curve is a list of x, y; its parameters are three numbers, kept for the caller.
  LegacyDimension(const YqDimHead& head, const YqDimSel& sel, const YqDimVal& val, const YqDimGeo& geo,
                  const YqDimVisu& visu, const std::vector<double>& curve, const double* parameters3,
                  const LegacyStandard& standard);
  LegacyDimension* AsDimension() override { return this; }
  static bool CanDraw(const YqDimVal& val, const YqDimGeo& geo);  // false: some number is infinite, or none

  // ---- What it measures
  void Records(YqDimHead& head, YqDimSel& sel, YqDimVal& val, YqDimGeo& geo, YqDimVisu& visu) const;
  // New ends, feet, centres and values; everything else stays.
  HRESULT SetPoints(const YqDimHead& head, const YqDimSel& sel, const YqDimVal& val, const YqDimGeo& geo);
  // The same for one that would be made anew otherwise. False, and nothing changes: more than its place has changed.
  bool MoveTo(const YqDimHead& head, const YqDimSel& sel, const YqDimVal& val, const YqDimGeo& geo,
              const YqDimVisu& visu);
  int Curve(const double*& values, const double*& parameters3) const;  // borrowed; 0: none
  double Value(int which) const;                                       // 1, or 2 for a chamfer's second; else 0
  int LineMode() const;                                                // 1 whole, 2 half a dimension

  // ---- What it says. Items: main value, dual value, then the same of a chamfer's second value; from 1, without gaps.
  int ValueCount() const;
  HRESULT ValueFormat(int item, int& description, int& factor) const;
  int ValueFont(int item) const;  // number of a graphism; 0 outside
  int TextCount() const;
  int TextFont(int item) const;
  QORUnicodeString ValueText(int item) const;  // as drawn, without signs and tolerances
  // 1 before, 2 behind, 4 above and 5 below the main value; 6, 7, 9, 10 of the dual one; 11 and 12 stand instead of the
  // values. What the standard has no room for: 13 and 14 the signs of both values, 15 and 16 the second and the first
  // text of their tolerances. E_INVALIDARG outside 1..16.
  HRESULT SetText(int position, const char* utf8, int bytes);
  void ShowFalseValue();  // numbers of the standard stand instead of the measured ones, where no text 11 or 12 does

  // ---- Where the value stands
  void Placement(YqDimensionData& placement) const;
  // Along the line from its middle; without that, it stays where it is there. Across the line only where the standard
  // leaves that free.
  void SetPlacement(std::optional<double> along, double across);
  void ResetPlacement();
  bool MayMoveAcross() const { return Style().distanceToLine == 0; }
  bool IsMovedAcross() const { return MayMoveAcross() && across_.value_or(0) != 0; }
  int ValueSide() const { return valueSide_; }  // 1 inside, 2 outside
  void SetValueSide(int side) { Change(valueSide_, side); }
  // How much further across the line the value stands than its place is, on paper, so that it can be told from others.
  // Moving the value across the line ends that.
  void SetEvasion(double across) {
    if (across != evasion_) Change(evasion_, across);
  }
  void Box(QORMathPoint2D q[4]) const;  // upper left, upper right, lower right, lower left

  // ---- Its lines
  // 1 straight, 2 arc; the ends and the centre.
  int LineGeometry(QORMathPoint2D& a, QORMathPoint2D& b, QORMathPoint2D& c) const;
  void MiddleOfLine(QORMathPoint2D& middle, QORMathVector2D& direction) const;  // where a leader starts
  // The nearest place, and how far it lies from the middle.
  HRESULT ProjectOnLine(const QORMathPoint2D& point, double& abscissa, QORMathPoint2D& foot,
                        QORMathVector2D& tangent) const;
  void SetOverrun(double length, int mode, int side);  // of the line before its second part
  // Where the line ends, turns and goes on. Without a second part the tail lies one unit further along the line.
  bool OverrunGeometry(QORMathPoint2D& end, QORMathPoint2D& elbow, QORMathPoint2D& tail, double& length,
                       bool& secondPart, int& side) const;

  int ExtensionLineCount() const;  // 1 or 2; a single one has the number 2
  void ExtensionLineOrder(int numbers[2], int selected[2]) const;
  HRESULT ExtensionLine(int k, LegacyExtensionLine& line) const;  // from 1
  void SetExtensionLine(int number, double gap, double overrun);
  void SetInterruptions(int number, const std::vector<QORMathPoint2D>& ends);  // pairs of points on the line
  void SetFunnel(int number, bool on);

  // One end of the line, 1 or 2 as its elements were selected, isn't shown: it stops beside the point. A line with one
  // symbol keeps that.
  struct Cut {
    int end = 0;  // 0: the whole line is shown
    QORMathPoint2D point;
    friend bool operator==(const Cut&, const Cut&) = default;
  };
  void SetCut(const Cut& cut);

  void SetSymbol(int line, int code);  // 1 and 2 of the ends, 3 of the leader
  int Symbol(int line) const;
  // What stands at an end, 1 or 2, where another dimension goes on; 0: its own symbol. Tells whether that is a change.
  bool SetInnerSymbol(int end, int code);
  HRESULT SetParameter(const char* name, int count, const int* values);  // "SPROLO  ", "SCHSYM  "

  // ---- What a display draws
  int ItemCount(int family) const;                                    // 1 dimension line and value, 2 extension lines
  bool Item(int family, int index, LegacyDimensionItem& item) const;  // from 1
  const LegacyDimensionLayout& Layout() const;  // valid until the next change of the element or the display

 private:
  friend struct LegacyDimensionLayout;
  friend class LegacyValueBlock;
  static constexpr int sideCount = 2;  // main and dual value
  struct Side {
    std::optional<double> gap, overrun;
  };
  // The codes of its records. Most dimensions of a drawing are alike and share them.
  struct Kind {
    YqDimHead head;
    YqDimSel sel;
    YqDimValKind val;
    YqDimGeoKind geo;
    int isLineShown[2] = {LegacyShown, LegacyShown};  // LegacyVisibility of the extension lines

    friend bool operator==(const Kind&, const Kind&) = default;
  };
  struct GivenCurve {
    std::vector<double> points;
    double parameters[3] = {};
  };
  // What few dimensions have.
  struct Extras {
    struct Side {
      std::vector<QORMathPoint2D> interruptions;
      bool hasFunnel = false;
      friend bool operator==(const Side&, const Side&) = default;
    };
    QORString texts[12];  // set later; they stand instead of those of the style
    QORString falseTexts[2];
    QORString signs[2], toleranceTexts[2];  // empty: those of the style
    Side sides[2];
    Cut cut;  // its end counts as those of the line
    int innerSymbols[2] = {};
    friend bool operator==(const Extras&, const Extras&) = default;
  };
  struct Font {
    int number = 0, index = 0;
    double ratio = 1, spacing = 0;
    friend bool operator==(const Font&, const Font&) = default;
  };
  // What the dimension keeps of the standard. Most dimensions of a drawing look alike and share it.
  struct Look {
    LegacyDimensionStyle style;
    // Descriptions that the style names by number, so that no later change of the standard alters what is drawn.
    std::vector<LegacyNumericalDisplay> displays;  // one for each value item
    std::vector<LegacyTolerance> tolerances;       // main, dual
    std::vector<Font> fonts;

    friend bool operator==(const Look&, const Look&) = default;
  };

  int Type() const override { return 2; }
  std::unique_ptr<LegacyElement> Clone() const override { return std::make_unique<LegacyDimension>(*this); }
  void Save(LegacyBlockWriter& block) const override;
  void Load(LegacyBlockReader& block) override;
  struct Stored;
  template <class Block, class Self, class AnyStored, class AnyExtras>
  static void Transfer(Block& block, Self& dimension, AnyStored& stored, AnyExtras& extras);
  template <class Block, class AnyLook>
  static void TransferLook(Block& block, AnyLook& look);

  const YqDimHead& Head() const { return kind_->head; }
  const YqDimSel& Sel() const { return kind_->sel; }
  void TakeRecords(const YqDimVal& val, const YqDimGeo& geo, Kind kind);  // of the kind all but what they tell
  const LegacyDimensionStyle& Style() const { return look_->style; }
  void TakeLook(const LegacyStandard& standard);
  void ShareLook();  // with dimensions that look alike
  void KeepDescriptions(const LegacyStandard& standard, Look& look) const;
  double SecondPartOverrun() const { return secondPartOverrun_.value_or(Style().secondPartOverrun); }
  bool IsAngle(int which) const;  // of the first or second value
  // Whether the tolerance is that of this item's value: of a chamfer, its lengths have it, wherever they stand.
  bool IsToleranced(int item) const;
  // In the item's format, but never more coarsely than its tolerance takes. What was entered keeps its digits.
  enum NumberKind { MeasuredNumber, EnteredNumber };
  QORUnicodeString WriteNumber(int item, double value, NumberKind kind = MeasuredNumber) const;
  struct NumberForm;
  NumberForm RefineForTolerance(int item, const LegacyNumberWriter& writer, int factor, NumberForm form) const;
  // From 0: main value, dual value, and the same of a chamfer's second value; -1 outside.
  int FormatPlace(int item) const;
  const Font& FontOf(int number) const;
  template <class T>
  void Change(T& field, const T& value) {
    field = value;
    layout_.reset();
  }
  const Extras& GetExtras() const { return *extras_; }
  // The same for a field that find(extras) gives.
  template <class T, class F>
  void ChangeExtra(const T& value, F find) {
    if (find(GetExtras()) == value) return;
    find(extras_.Edit()) = value;
    layout_.reset();
  }

  std::shared_ptr<const Kind> kind_;
  double values_[2] = {};
  YqDimGeoPoints points_;
  QORCopied<YqDimGeoArcs> arcs_;  // most have none
  QORCopied<GivenCurve> curve_;

  std::shared_ptr<const Look> look_;

  std::optional<double> along_, across_, secondPartOverrun_;
  double evasion_ = 0;
  int valueSide_ = 1;
  int overrunMode_ = 1, overrunSide_ = 2;
  bool showsFalseValue_ = false;
  Side sides_[2];
  int symbols_[3] = {1, 1, 1};
  QORCopied<Extras> extras_;

  mutable std::shared_ptr<const LegacyDimensionLayout> layout_;  // made when it is asked for
};

// A plane curve as the engine keeps it: 65 points, and first parameter, last parameter and length. The array is new[]
// and the caller's. S_FALSE, and none: a line.
HRESULT LegacyCurveValues(QORPCurve* curve, double*& values, int& count, double parameters[3]);
