// The texts of a dimension value, put together on paper: base line at y = 0, to the right from x = 0.
#pragma once

#include "host/legacy/dimension.h"

class LegacyValueBlock {
 public:
  struct Piece {
    QORUnicodeString text;
    int font;  // index in QORDrwFontList
    double ratio, spacing, height, width, x, y;
  };
  struct Rule {
    QORMathPoint2D start, end;
  };

  // Everything that the dimension says: both values with their signs, tolerances, texts, frame and scoring.
  static LegacyValueBlock Of(const LegacyDimension& dimension);
  static LegacyValueBlock Zero(const LegacyDimension& dimension);  // what others count from
  static QORUnicodeString NumberText(const LegacyDimension& dimension, int item);
  static bool HasTextsAlone(const LegacyTolerance& tolerance);  // such as fits, without deviations

  const std::vector<Piece>& Pieces() const { return pieces_; }
  const std::vector<Rule>& Rules() const { return rules_; }
  double Left() const { return left_; }
  double Right() const { return right_; }
  double Bottom() const { return bottom_; }
  double Top() const { return top_; }
  double Width() const { return right_ - left_; }
  double Height() const { return top_ - bottom_; }

 private:
  using Values = std::vector<int>;  // items, in the order in which they are written

  static double Number(const LegacyDimension& dimension, int item);
  static bool HasLimits(const LegacyTolerance& tolerance);
  static bool HasFalseText(const LegacyDimension& dimension, int side);
  static int FindLastToleranced(const LegacyDimension& dimension, const Values& items);
  static LegacyValueBlock Group(const LegacyDimension& dimension, int side);
  static LegacyValueBlock Numbers(const LegacyDimension& dimension, int side, const Values& items);
  static LegacyValueBlock Tolerance(const LegacyDimension& dimension, int side, int item);
  static LegacyValueBlock Fits(const LegacyDimension& dimension, int side, int item, double height);
  static LegacyValueBlock Deviations(const LegacyDimension& dimension, int side, int item, double height);
  static LegacyValueBlock Limits(const LegacyDimension& dimension, int side, int item);
  static LegacyValueBlock Text(const LegacyDimension& dimension, const QORUnicodeString& text, int font, double height);
  // A number whose decimals start at x = 0, so that those of another one can stand under them.
  static LegacyValueBlock Decimal(const LegacyDimension& dimension, const QORUnicodeString& text, int item,
                                  double height);
  static LegacyValueBlock SideText(const LegacyDimension& dimension, int side, int place);
  static LegacyValueBlock Stack(const LegacyValueBlock& upper, const LegacyValueBlock& lower, double gap,
                                double lineHeight);

  bool IsEmpty() const { return pieces_.empty(); }
  void Include(double left, double right, double bottom, double top);
  void Add(const LegacyValueBlock& other, double x, double y);
  void Append(const LegacyValueBlock& other, double gap = 0);  // behind what is there
  void AddBelow(const LegacyValueBlock& other, double gap);    // in the middle
  void AddAbove(const LegacyValueBlock& other, double gap);
  void AddFrame(const LegacyDimensionStyle& style);
  void AddScores(const LegacyDimensionStyle& style);  // lines under, through or over it
  void AddArcSign(const LegacyDimensionStyle& style);

  std::vector<Piece> pieces_;
  std::vector<Rule> rules_;
  double left_ = 0, right_ = 0, bottom_ = 0, top_ = 0;
};
