// What kind of drawing a legacy dimension is, as its records and its style tell. For its layout alone.
#pragma once

#include "host/legacy/dimension_layout.h"
#include "host/standard/end_symbols.h"

class LegacyDimensionLayout::Form {
 public:
  explicit Form(const LegacyDimension& dimension) : d_(dimension), style_(dimension.Style()) {}

  bool IsArc() const { return d_.Head().lineKind == LegacyArcLine; }
  bool IsCumulated() const { return d_.Head().lineMode == LegacyCumulatedLine; }
  bool IsForeshortened() const {
    return d_.Head().lineKind == LegacyShortenedRadius && style_.foreshortened == LegacyYes;
  }
  bool HasSecondPart() const { return style_.parts == LegacyYes || style_.leader == LegacyLeaderWithPart; }
  bool HasLeader() const { return style_.leader == LegacyPlainLeader || style_.leader == LegacyLeaderWithPart; }
  bool IsChamferInOnePart() const { return d_.Head().kind == LegacyChamfer && d_.ExtensionLineCount() == 1; }
  // Radii and diameters that are measured on the circle itself.
  bool IsOnCircle() const {
    constexpr int onCircle = 2;
    return (IsRadius() || d_.Head().kind == LegacyDiameter) && d_.Head().subKind == onCircle;
  }
  bool IsRadius() const { return d_.Head().kind == LegacyRadius; }
  bool IsValueOutside() const {
    constexpr int outside = 2;
    return d_.valueSide_ == outside;
  }

  // Values that count from a common origin would cover each other in the middle of their lines. They go on where their
  // extension lines end, and may do without the dimension line.
  bool StandsAtEnd() const {
    constexpr int extensionLine = 2;
    return IsCumulated() && style_.cumulatedReference == extensionLine;
  }
  bool HasNoLine() const { return StandsAtEnd() && style_.hasCumulatedLine != LegacyYes; }

  // Callers turn the sign of the place along the line when the value changes its side of a circle.
  bool IsReversed() const {
    constexpr int oneSymbol = 2;
    return IsOnCircle() && (IsRadius() || d_.Head().representation == oneSymbol) && IsValueOutside();
  }

  // ---- Its ends, 0 and 1

  // The end that lies on the element, of dimensions that measure from one side.
  int MeasuredEnd() const {
    if (d_.Head().extensionKind != LegacyArcExtensions) return 1;  // where the only extension line ends
    const QORMathPoint2D& centre = d_.arcs_->circle2[2];
    const double first = d_.points_.Pt1LDC.DistanceTo(centre), second = d_.points_.Pt2LDC.DistanceTo(centre);
    return first > second + QORGetDefaultTolerance().length ? 0 : 1;
  }

  // The end that the second part continues. Dimensions that measure from one side have no choice, and the side of a
  // diameter is told in reading order.
  int OverrunEnd() const {
    if (GetHiddenEnd() >= 0) return 1 - GetHiddenEnd();
    if (d_.ExtensionLineCount() == 1) return MeasuredEnd();
    const bool isAtFirst = d_.overrunSide_ == 1;
    const bool isReversed = d_.Head().kind == LegacyDiameter && d_.Sel().lineStart == 2;
    return isAtFirst == isReversed ? 1 : 0;
  }

  int GetHiddenEnd() const {  // -1: the whole line is shown
    const int end = d_.GetExtras().cut.end;
    return end == 0 || IsForeshortened() ? -1 : d_.ExtensionLineCount() == 1 ? 1 - MeasuredEnd() : end - 1;
  }

  // The ends of what counts from an origin: there, where others start too, and where the value belongs. An angle that
  // runs clockwise is drawn from its second element.
  int OriginEnd() const { return d_.Sel().first == 2 ? 1 : 0; }
  int CountedEnd() const { return 1 - OriginEnd(); }
  bool IsAtOrigin(const LegacyExtensionLine& line) const { return IsCumulated() && line.number - 1 == OriginEnd(); }

  // Towards a value inside, the second part of a line with one end begins where the line comes from, or behind that.
  bool TurnsBack() const { return style_.parts == LegacyYes && d_.ExtensionLineCount() == 1 && !IsValueOutside(); }

  // Radii, and diameters with one symbol, may stop where their value or symbol does.
  bool ReachesCentre() const {
    if (!IsOnCircle() || HasLeader()) return true;
    if (TurnsBack()) return false;
    if (!IsRadius() && d_.ExtensionLineCount() == 2) return true;
    return style_.reachesCentre[2 * !IsRadius() + IsValueOutside()] == LegacyYes;
  }

  // ---- Their symbols

  double SymbolSize(int code) const {
    const int place = FindSizeOfLineSymbol(code);
    return place < 0 ? 0 : style_.symbolSizes[place];
  }
  int GetSymbol(int end) const {
    const int inner = d_.GetExtras().innerSymbols[end];
    return inner ? inner : d_.symbols_[end];
  }
  bool HasSymbol(int end) const { return GetSymbol(end) > 0 && (d_.ExtensionLineCount() == 2 || end == MeasuredEnd()); }

  // What stands where another dimension goes on belongs to both.
  bool MayStandOutside(int end) const { return HasSymbol(end) && !d_.GetExtras().innerSymbols[end]; }

 protected:
  const LegacyDimension& d_;
  const LegacyDimensionStyle& style_;
};
