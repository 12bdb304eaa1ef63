// Where everything of a legacy dimension stands in its view.
#pragma once

#include <array>
#include <optional>

#include "host/legacy/dimension.h"
#include "host/legacy/text.h"

// What a value stands along. Places are told by their distance from the middle, positive in the sense of the carrier;
// it goes on beyond its ends.
class LegacyCarrier {
 public:
  struct Place {
    QORMathPoint2D point;
    QORMathVector2D tangent;  // unit
  };
  LegacyCarrier() = default;
  static LegacyCarrier Line(const QORMathPoint2D& start, const QORMathPoint2D& end);
  static LegacyCarrier Arc(const QORMathPoint2D& centre, const QORMathPoint2D& start, const QORMathPoint2D& end);
  static LegacyCarrier Circle(const QORMathPoint2D& centre, const QORMathPoint2D& start);
  static LegacyCarrier Curve(std::vector<QORMathPoint2D> points);

  bool IsArc() const { return kind_ == ArcKind; }
  bool IsLine() const { return kind_ == LineKind; }
  double Length() const { return length_; }
  const QORMathPoint2D& Centre() const { return centre_; }
  Place At(double abscissa) const;
  double Project(const QORMathPoint2D& point) const;

 private:
  enum Kind { LineKind, ArcKind, CurveKind } kind_ = LineKind;
  std::vector<QORMathPoint2D> points_;  // ends of a line or arc
  std::vector<double> abscissas_;       // of the points of a curve, from its start
  QORMathPoint2D centre_;
  double radius_ = 0, length_ = 0;
};

struct LegacyDimensionLayout {
  LegacyDimensionLayout(const LegacyDimension& dimension, const LegacyDisplay& display);
  bool IsFor(const LegacyDisplay& display) const;

  std::vector<LegacyDimensionItem> line, extensionLines;
  std::vector<LegacySymbol> symbols;
  std::vector<LegacyTextPiece> texts;
  std::vector<LegacyRule> rules;
  QORMathPoint2D box[4];                              // as LegacyDimension::Box
  std::optional<std::array<QORMathPoint2D, 4>> zero;  // the box of the zero that it writes where it counts from
  YqDimensionData placement;
  LegacyCarrier carrier;  // the dimension line itself
  bool hasSecondPart = false;
  QORMathPoint2D overrunEnd, overrunElbow, overrunTail;

 private:
  class Maker;
  double scale_, angle_, diagonal_[2];
};
