#include "host/legacy/dimension_layout.h"

#include <algorithm>
#include <cmath>

#include "host/legacy/dimension_form.h"
#include "host/legacy/value_block.h"

namespace {

constexpr int leaderLine = 3;         // of the three that have symbols
constexpr double tailOfPart = 0.5;    // of a second part on either side of its value, in heights
constexpr double tailOfArrow = 2;     // of a line behind an arrow that stands outside, in sizes
constexpr double clearOfLines = 0.2;  // around a value, in heights; pictures hide lines that come nearer

static_assert(
    [] {
      for (int code = 0; code < LineSymbolCount; ++code)
        if (FindSizeOfLineSymbol(code) >= static_cast<int>(std::size(LegacyDimensionStyle().symbolSizes))) return false;
      return true;
    }(),
    "legacy standards keep no size of a new end symbol: it takes that of another one, as double arrows do");

double Shortest() { return QORGetDefaultTolerance().length; }
// What just fits has room, wherever it was moved and turned.
bool HasRoom(double room, double needed) { return needed <= room + Shortest(); }

QORMathVector2D Turned(const QORMathVector2D& vector, double radians) {
  return QORMathPoint2D(vector.x, vector.y).Rotated({}, radians) - QORMathPoint2D();
}
QORMathVector2D Left(const QORMathVector2D& vector) { return Turned(vector); }

}  // namespace

// ---------------------------------------------------------------------------------------------------------------
// The layout, one part after the other

class LegacyDimensionLayout::Maker : Form {
 public:
  Maker(const LegacyDimension& dimension, const LegacyDisplay& display, LegacyDimensionLayout& layout)
      : Form(dimension), display_(display), scale_(display.Scale()), layout_(layout) {
    ends_[0] = d_.points_.Pt1LDC;
    ends_[1] = d_.points_.Pt2LDC;
  }

  void Run() {
    MakeDimensionLine();
    MakeExtensionLines();
    block_ = LegacyValueBlock::Of(d_);
    const LegacyCarrier carrier = MakeParts();
    PlaceValue(carrier);
    DrawDimensionLine(SettleReach(carrier));
    DrawSymbols();
    DrawValue();
    EndCarrierAtValue();
    const Stretch shown = GetShown();
    layout_.shownFrom = shown.from;
    layout_.shownTo = shown.to;
  }

 private:
  double InView(double paper) const { return paper / scale_; }
  QORMathPoint2D ShownEnd(int end) const { return ends_[end] + funnelShift_[end]; }

  // Where nothing is left to measure, the line lies across its extension lines, and has two ends for its arrows. A
  // straight one runs as it is read, an arc counter-clockwise.
  void PartEnds(int start) {
    if (ends_[0].DistanceTo(ends_[1]) > Shortest()) return;
    const QORMathPoint2D middle = ends_[start];
    const QORMathDirection2D outwards = IsArc() ? middle - d_.points_.PtLDCC : ExtensionDirection({0, -1});
    const QORMathVector2D half = Shortest() / 2 * Left(outwards);
    const bool runsBackwards = !IsArc() && !IsReadable(half);
    ends_[start] = runsBackwards ? middle + half : middle - half;
    ends_[1 - start] = runsBackwards ? middle - half : middle + half;
  }

  void MakeDimensionLine() {
    const int start = d_.Sel().lineStart == 2 ? 1 : 0;
    const bool isFullCircle = d_.Head().kind == LegacyCurveLength && ends_[0].DistanceTo(ends_[1]) <= Shortest();
    if (IsArc() && isFullCircle) {
      layout_.carrier = LegacyCarrier::Circle(d_.points_.PtLDCC, ends_[start]);
    } else if (d_.Head().lineKind == LegacyCurveLine && d_.curve_->points.size() >= 4) {
      layout_.carrier = LegacyCarrier::Curve(CurvePoints());
    } else {
      PartEnds(start);
      layout_.carrier = IsArc() ? LegacyCarrier::Arc(d_.points_.PtLDCC, ends_[start], ends_[1 - start])
                                : LegacyCarrier::Line(ends_[start], ends_[1 - start]);
    }
  }

  // The measured curve, moved so that it starts at the first end of the line.
  std::vector<QORMathPoint2D> CurvePoints() const {
    std::vector<QORMathPoint2D> points;
    for (std::size_t i = 0; i + 1 < d_.curve_->points.size(); i += 2) points.emplace_back(&d_.curve_->points[i]);
    const double toFirst = points.front().DistanceTo(ends_[0]), toLast = points.back().DistanceTo(ends_[0]);
    const QORMathVector2D shift = ends_[0] - (toFirst <= toLast ? points.front() : points.back());
    for (QORMathPoint2D& point : points) point += shift;
    return points;
  }

  // Places on the dimension line.
  struct Stretch {
    double from, to;
    double Middle() const { return (from + to) / 2; }
    void Include(double place) { from = std::min(from, place), to = std::max(to, place); }
  };
  // From one end to the other, or to where it is cut off.
  Stretch GetShown() const {
    const LegacyCarrier& line = layout_.carrier;
    Stretch shown{-line.Length() / 2, line.Length() / 2};
    const auto endAt = [&shown](bool isFirst, double place) { (isFirst ? shown.from : shown.to) = place; };
    if (line.IsLine())
      for (int i = 0; i < 2; ++i) endAt(line.Project(ends_[i]) < 0, line.Project(ShownEnd(i)));
    const int hidden = GetHiddenEnd();
    const double cut = hidden < 0 ? 0 : line.Project(d_.GetExtras().cut.point);
    if (hidden >= 0 && cut > shown.from && cut < shown.to) endAt(line.Project(ends_[hidden]) < 0, cut);
    return shown;
  }

  // ---- Extension lines

  void MakeExtensionLines() {
    for (int k = 1; k <= d_.ExtensionLineCount(); ++k) {
      LegacyExtensionLine line;
      d_.ExtensionLine(k, line);
      const bool isCutOff = d_.ExtensionLineCount() == 2 && line.number - 1 == GetHiddenEnd();
      if (isCutOff || line.shown != LegacyShown || line.start.DistanceTo(line.end) <= Shortest()) continue;
      const LegacyDimension::Extras::Side& side = d_.GetExtras().sides[line.number - 1];
      if (d_.Head().extensionKind == LegacyArcExtensions)
        AddExtensionArc(line);
      else if (side.hasFunnel && !IsAtOrigin(line) && style_.funnelHeight > 0 && style_.funnelWidth != 0)
        AddFunnel(line);
      else
        AddExtensionLine(line.start, line.end, side.interruptions);
    }
  }

  void AddPiece(const QORMathPoint2D& start, const QORMathPoint2D& end) {
    layout_.extensionLines.push_back({LegacyDimensionItem::ExtensionLine, start, end, {}});
  }

  // In pieces between its interruptions, which are ordered along it.
  void AddExtensionLine(const QORMathPoint2D& start, const QORMathPoint2D& end,
                        const std::vector<QORMathPoint2D>& interruptions) {
    const QORMathDirection2D along(end - start);
    const double length = start.DistanceTo(end);
    double done = 0;
    for (std::size_t i = 0; i + 1 < interruptions.size(); i += 2) {
      const double a = (interruptions[i] - start) * along, b = (interruptions[i + 1] - start) * along;
      const double from = std::clamp(std::min(a, b), done, length), to = std::clamp(std::max(a, b), done, length);
      if (from - done > Shortest()) AddPiece(start + done * along, start + from * along);
      done = to;
    }
    if (length - done > Shortest()) AddPiece(start + done * along, end);
  }

  void AddExtensionArc(const LegacyExtensionLine& line) {
    const QORMathPoint2D& centre = (line.number == 1 ? d_.arcs_->circle1 : d_.arcs_->circle2)[2];
    const bool runsBackwards = Cross(line.start - centre, line.end - centre) < 0;
    layout_.extensionLines.push_back({LegacyDimensionItem::ExtensionLine, runsBackwards ? line.end : line.start,
                                      runsBackwards ? line.start : line.end, centre, LegacyDimensionItem::ArcPiece});
  }

  // The line bends away from the other one, and goes on beside its place.
  void AddFunnel(const LegacyExtensionLine& line) {
    const int i = line.number - 1;
    const QORMathDirection2D along(line.end - line.start);
    const QORMathDirection2D outwards(ends_[i] - ends_[1 - i]);
    const double room = (ends_[i] - line.start) * along;  // the dimension line may lie near to the part
    const double width = InView(style_.funnelWidth), height = std::min(InView(style_.funnelHeight), room);
    const double slope = std::tan(std::clamp(style_.funnelDegrees, 1.0, 89.0) * QORDegreeToRadian);
    const double rise = std::min(std::abs(width) / slope, height);
    const QORMathPoint2D foot = ends_[i] - height * along, bend = foot + rise * along + width * outwards;
    if (room - height > Shortest()) AddPiece(line.start, foot);
    AddPiece(foot, bend);
    AddPiece(bend, line.end + width * outwards);
    funnelShift_[i] = width * outwards;
  }

  // ---- Second parts and leaders: what the value stands on

  bool IsReadableOnSheet(const QORMathVector2D& direction) const {
    return IsReadable(Turned(direction, display_.radians));
  }

  // The direction that two codes and an angle ask for, seen from a line in the view.
  QORMathVector2D Direction(int mode, int reference, double degrees, const QORMathVector2D& line) const {
    const QORMathVector2D level = Turned({1, 0}, -display_.radians);  // on the sheet
    // A standard starts with "along" and "on the screen", which nobody sets together: the line is meant.
    const bool isOnLine = reference == LegacyOnLine || (reference == LegacyOnScreen && mode <= LegacyAcross);
    const QORMathVector2D base = isOnLine ? line : reference == LegacyOnView ? QORMathVector2D(1, 0) : level;
    switch (mode) {
      case LegacyAcross:
      case LegacyVertical:
        return Left(base);
      case LegacyAtAngle:
        return Turned(base, degrees * QORDegreeToRadian);
      default:
        return base;
    }
  }

  double PartLength() const { return InView(block_.Width() + 2 * tailOfPart * style_.height); }

  void SetOverrun(const QORMathPoint2D& end, const QORMathPoint2D& elbow, const QORMathPoint2D& tail) {
    layout_.overrunEnd = end;
    layout_.overrunElbow = elbow;
    layout_.overrunTail = tail;
  }

  // Reads from the left, like the dimension line.
  static LegacyCarrier Readable(const QORMathPoint2D& start, const QORMathPoint2D& end) {
    return IsReadable(end - start) ? LegacyCarrier::Line(start, end) : LegacyCarrier::Line(end, start);
  }

  LegacyCarrier MakeParts() {
    const LegacyCarrier& line = layout_.carrier;
    const QORMathPoint2D end = ends_[OverrunEnd()];
    const double atEnd = line.Project(end);
    const bool runsBackwards = (atEnd < 0) != TurnsBack();
    const QORMathVector2D outwards = runsBackwards ? -line.At(atEnd).tangent : line.At(atEnd).tangent;
    layout_.hasSecondPart = HasSecondPart();

    if (HasLeader()) {
      const LegacyCarrier::Place middle = line.At(GetShown().Middle());
      const QORMathVector2D along = Turned(middle.tangent, style_.leaderDegrees * QORDegreeToRadian);
      const double length = style_.leader == LegacyPlainLeader ? PartLength() : InView(style_.leaderLength);
      const QORMathPoint2D elbow = middle.point + length * along;
      layout_.line.push_back({LegacyDimensionItem::Leader, middle.point, elbow, {}});
      leaderStart_ = {middle.point, -along};
      if (style_.leader == LegacyPlainLeader) {
        SetOverrun(middle.point, elbow, elbow + along);
        return Readable(middle.point, elbow);
      }
      const QORMathVector2D wanted =
          Direction(style_.leaderPartMode, style_.leaderPartReference, style_.leaderPartDegrees, middle.tangent);
      return AddSecondPart(LegacyDimensionItem::LeaderPart, middle.point, elbow, wanted, along);
    }
    if (style_.parts == LegacyYes) {
      const double overrun = InView(d_.SecondPartOverrun());
      const LegacyCarrier::Place elbow = line.At(atEnd + (runsBackwards ? -overrun : overrun));
      const QORMathVector2D wanted =
          Direction(style_.secondPartMode, style_.secondPartReference, style_.secondPartDegrees, line.At(0).tangent);
      return AddSecondPart(LegacyDimensionItem::SecondPart, end, elbow.point, wanted, outwards);
    }
    const QORMathVector2D tail = line.IsArc() ? QORMathDirection2D(end - line.Centre()) : outwards;
    SetOverrun(end, end, end + tail);
    if (!IsForeshortened()) return line;
    const auto [start, stop] = GetCarryingPart();
    return (stop - start) * line.At(0).tangent < 0 ? LegacyCarrier::Line(stop, start)
                                                   : LegacyCarrier::Line(start, stop);
  }

  LegacyCarrier AddSecondPart(int type, const QORMathPoint2D& end, const QORMathPoint2D& elbow,
                              const QORMathVector2D& wanted, const QORMathVector2D& outwards) {
    const QORMathVector2D along = wanted * outwards < -QOREpsilon ? -wanted : wanted;
    const QORMathPoint2D tail = elbow + PartLength() * along;
    layout_.line.push_back({type, elbow, tail, {}});
    SetOverrun(end, elbow, tail);
    return Readable(elbow, tail);
  }

  // What sticks out behind a value that stands in the line would look like a minus sign. A leader goes as far as its
  // value, and a second part to where that was moved.
  void EndCarrierAtValue() {
    const bool isMoved = d_.along_.has_value(), isPlainLeader = style_.leader == LegacyPlainLeader;
    if (!isPlainLeader && !(HasSecondPart() && (style_.distanceToLine == 0 || isMoved))) return;
    LegacyDimensionItem& part = layout_.line[style_.leader == LegacyLeaderWithPart ? 1 : 0];
    const QORMathDirection2D along(part.p2 - part.p1);
    double low = HUGE_VAL, high = -HUGE_VAL;
    for (const QORMathPoint2D& corner : layout_.box) {
      low = std::min(low, (corner - part.p1) * along);
      high = std::max(high, (corner - part.p1) * along);
    }
    const bool isBehind = high <= Shortest();
    if (isPlainLeader && isBehind) return;
    const double end = isBehind ? low : high;
    if (isPlainLeader || isMoved || end < part.p1.DistanceTo(part.p2)) part.p2 = part.p1 + end * along;
  }

  // ---- The value

  void PlaceValue(const LegacyCarrier& carrier) {
    YqDimensionData& placement = layout_.placement;
    const LegacyCarrier::Place middle = carrier.At(0);
    tangent_ = middle.tangent;  // which tells how far the value reaches
    placement.along = d_.along_.value_or(DefaultAlong(carrier));
    tangent_ = carrier.IsLine() ? middle.tangent : carrier.At(InView(placement.along)).tangent;
    const double defaultAcross = StandsAtEnd() ? AcrossAtEnd(carrier) : DefaultAcross(carrier);
    placement.mode = carrier.IsArc() ? YqDimensionData::OnArc : YqDimensionData::Straight;
    // An offset of nothing from a line that isn't there means the place at its end.
    const bool isMovedAcross = d_.MayMoveAcross() && d_.across_ && !(StandsAtEnd() && *d_.across_ == 0);
    placement.evasion = d_.evasion_;
    placement.across = (isMovedAcross ? *d_.across_ : defaultAcross) + d_.evasion_;

    placement.origin = middle.point;
    placement.alongAxis = middle.tangent;
    placement.acrossAxis = Left(middle.tangent);
    if (carrier.IsArc()) {
      placement.acrossAxis = -placement.acrossAxis;  // outwards
      const QORMathPoint2D start = placement.origin + InView(placement.across) * placement.acrossAxis;
      const double radians = InView(placement.along) / placement.origin.DistanceTo(carrier.Centre());
      value_ = start.Rotated(carrier.Centre(), radians);
      return;
    }
    if (IsReversed()) placement.alongAxis = -placement.alongAxis;
    if (!carrier.IsLine()) {
      // The axes of a curve are those at the value's own place.
      const LegacyCarrier::Place place = carrier.At(InView(placement.along));
      placement.alongAxis = place.tangent;
      placement.acrossAxis = Left(place.tangent);
      placement.origin = place.point - InView(placement.along) * place.tangent;
    }
    value_ = placement.origin + InView(placement.along) * placement.alongAxis +
             InView(placement.across) * placement.acrossAxis;
    if (d_.along_ && IsOnCircle() && !HasLeader() && !HasSecondPart() && !IsForeshortened()) KeepBesideCircle();
  }

  // Where a value was put beside its circle, it gives way when it grows, as with a tolerance: it would cover the
  // circle, and an arrow that stands in line with it.
  void KeepBesideCircle() {
    const QORMathPoint2D& centre = d_.arcs_->circle2[2];
    const double radius = ends_[MeasuredEnd()].DistanceTo(centre);
    const QORMathVector2D toValue = value_ - centre, right = ValueDirection();
    if (toValue.Norm() <= radius) return;
    YqDimensionData& placement = layout_.placement;
    const QORMathVector2D outwards = toValue * placement.alongAxis < 0 ? -placement.alongAxis : placement.alongAxis;
    const int end = value_.DistanceTo(ends_[0]) < value_.DistanceTo(ends_[1]) ? 0 : 1;
    const bool isArrowInLine = style_.distanceToLine == 0 && SymbolsOutside()[end];
    const double arrow = isArrowInLine ? tailOfArrow * SymbolSize(GetSymbol(end)) : 0;
    const double needed = radius + InView(clearOfLines * style_.height + arrow);
    const auto getMissing = [&] {
      const QORMathVector2D away = value_ - centre;
      return needed - std::hypot(std::max(std::abs(away * right) - InView(block_.Width() / 2), 0.0),
                                 std::max(std::abs(Cross(right, away)) - InView(block_.Height() / 2), 0.0));
    };
    // No step leads beyond the place that is just free.
    constexpr int mostSteps = 30;
    for (int i = 0; i < mostSteps && getMissing() > Shortest(); ++i) value_ += getMissing() * outwards;
    placement.along = scale_ * ((value_ - placement.origin) * placement.alongAxis);
  }

  // Above the line as it is read.
  double DefaultAcross(const LegacyCarrier& carrier) const {
    if (style_.distanceToLine == 0) return 0;
    const QORMathVector2D tangent = carrier.At(0).tangent;
    const double above = style_.distanceToLine + Reach(Left(tangent_));
    return carrier.IsLine() && IsReadable(tangent) != IsReadableOnSheet(tangent) ? -above : above;
  }

  QORMathVector2D ExtensionDirection(const QORMathVector2D& otherwise) const {
    const QORMathVector2D line = ends_[CountedEnd()] - (CountedEnd() == 1 ? d_.points_.Pt2LDR : d_.points_.Pt1LDR);
    return line.Norm() > Shortest() ? line / line.Norm() : otherwise;
  }

  // The room that the value takes from its middle in a direction, beside whatever stands there; on paper.
  double Reach(const QORMathVector2D& direction) const { return Reach(block_, ValueDirection(), direction); }
  static double Reach(const LegacyValueBlock& block, const QORMathVector2D& right, const QORMathVector2D& direction) {
    return (std::abs(right * direction) * block.Width() + std::abs(Cross(right, direction)) * block.Height()) / 2;
  }
  // The piece of the line that lies below the value, None: the value stands beside it.
  std::optional<Stretch> GetCovered(const LegacyCarrier& line) const {
    const QORMathVector2D right = ValueDirection();
    const double place = line.Project(value_);
    const auto [point, tangent] = line.At(place);
    double from = -HUGE_VAL, to = HUGE_VAL;
    for (const auto& [side, length] : {std::pair(right, block_.Width()), std::pair(Left(right), block_.Height())}) {
      const double half = InView(length / 2), offset = (point - value_) * side, slope = tangent * side;
      if (std::abs(slope) < QOREpsilon && std::abs(offset) >= half) return {};
      if (std::abs(slope) < QOREpsilon) continue;
      const auto [in, out] = std::minmax({(-half - offset) / slope, (half - offset) / slope});
      from = std::max(from, in), to = std::min(to, out);
    }
    if (from >= to) return {};
    return Stretch{place + from, place + to};
  }
  double AcrossAtEnd(const LegacyCarrier& carrier) const {
    const QORMathPoint2D& end = ends_[CountedEnd()];
    const QORMathVector2D left = Left(carrier.At(carrier.Project(end)).tangent);
    const QORMathVector2D acrossAxis = carrier.IsArc() ? -left : left;
    const double outwards = ExtensionDirection(acrossAxis) * acrossAxis < 0 ? -1 : 1;
    double overrun = 0;
    for (int k = 1; k <= d_.ExtensionLineCount(); ++k) {
      LegacyExtensionLine line;
      d_.ExtensionLine(k, line);
      if (!IsAtOrigin(line)) overrun = std::max(0.0, outwards * scale_ * ((line.end - end) * acrossAxis));
    }
    const double gap = std::max(style_.distanceToLine, tailOfPart * style_.height);
    return outwards * (overrun + gap + Reach(acrossAxis));
  }

  // From the middle of a leader, so far that the value clears the dimension line on which it starts.
  double AlongLeader(const LegacyCarrier& leader) const {
    const QORMathVector2D outwards = -leaderStart_.tangent, across = Left(layout_.carrier.At(0).tangent);
    const QORMathVector2D away = across * outwards < 0 ? -across : across;
    const double slope = away * outwards;
    if (slope < QOREpsilon) return 0;
    const LegacyCarrier::Place middle = leader.At(0);
    const double distance =
        scale_ * ((middle.point - leaderStart_.point) * away) + DefaultAcross(leader) * (Left(middle.tangent) * away);
    const double missing = std::max(0.0, tailOfPart * style_.height * slope + Reach(away) - distance);
    return missing / slope * (middle.tangent * outwards);
  }

  // Beyond the second end of the line, or outside its circle, where the user wants the value there or the middle has no
  // room for it. A chamfer's line comes from outside and ends on the bevel.
  double DefaultAlong(const LegacyCarrier& carrier) const {
    if (StandsAtEnd()) return scale_ * carrier.Project(ShownEnd(CountedEnd()));
    if (style_.leader == LegacyPlainLeader) return AlongLeader(carrier);
    const bool carriesValue = !HasLeader() && style_.parts != LegacyYes && !IsForeshortened() && !IsCumulated();
    const bool isChosen = style_.placesValue != LegacyYes;
    if (carriesValue && GetHiddenEnd() >= 0) return scale_ * GetShown().Middle() * (IsReversed() ? -1 : 1);
    if (!carriesValue || !(isChosen ? IsValueOutside() : CoversElement(carrier))) return 0;
    const double end = carrier.Project(ShownEnd(1));
    const bool isBack = IsChamferInOnePart() && !isChosen;
    const double tail = isBack || SymbolsOutside()[1] ? tailOfArrow * SymbolSize(GetSymbol(1)) : 0;
    const double distance = tail + tailOfPart * style_.height + Reach(carrier.At(end).tangent);
    const double place = scale_ * end + ((end < 0) == isBack ? distance : -distance);
    return IsReversed() ? -place : place;
  }

  // Whether the value, in the middle of its line, would lie on what it tells the size of: a circle, a bevel, the sides
  // of an angle or its own extension lines.
  bool CoversElement(const LegacyCarrier& carrier) const {
    const LegacyCarrier::Place middle = carrier.At(0);
    if (IsChamferInOnePart()) {
      const double tail = tailOfArrow * SymbolSize(GetSymbol(1));
      return !HasRoom(carrier.Length() / 2, InView(tail + Reach(middle.tangent)));
    }
    if (IsOnCircle()) return CoversCircle(middle);
    if (d_.ExtensionLineCount() != 2 || d_.Head().kind == LegacyCurveLength) return false;
    if (carrier.IsArc()) return CoversSides(carrier);
    const double room = ShownEnd(1).DistanceTo(ShownEnd(0));
    return !HasRoom(room, InView(2 * (Reach(middle.tangent) + clearOfLines * style_.height)));
  }

  bool CoversCircle(const LegacyCarrier::Place& middle) const {
    const double above = style_.distanceToLine == 0 ? 0 : style_.distanceToLine + Reach(Left(middle.tangent));
    const QORMathVector2D aside =
        (Left(ValueDirection()) * Left(middle.tangent) < 0 ? -above : above) * Left(middle.tangent);
    const QORMathPoint2D& centre = d_.arcs_->circle2[2];
    double farthest = 0;
    for (const QORMathPoint2D& corner : FindCorners(middle.point + aside / scale_))
      farthest = std::max(farthest, corner.DistanceTo(centre));
    return !HasRoom(ends_[MeasuredEnd()].DistanceTo(centre), farthest + InView(clearOfLines * style_.height));
  }

  // Outside its arc an angle has more room between its sides than on it.
  bool CoversSides(const LegacyCarrier& arc) const {
    const QORMathVector2D toMiddle = arc.At(0).point - arc.Centre();
    const double radius = toMiddle.Norm(), halfAngle = arc.Length() / radius / 2;
    const QORMathPoint2D value = arc.Centre() + (radius + InView(DefaultAcross(arc))) / radius * toMiddle;
    for (const QORMathPoint2D& corner : FindCorners(value)) {
      const QORMathVector2D toCorner = corner - arc.Centre();
      const double toSide = halfAngle - std::abs(toMiddle.GetAngleTo(toCorner));
      if (!HasRoom(toCorner.Norm() * std::sin(std::min(toSide, QORPIBY2)), InView(clearOfLines * style_.height)))
        return true;
    }
    return false;
  }

  // Of the value, where its middle stands there.
  std::array<QORMathPoint2D, 4> FindCorners(const QORMathPoint2D& middle) const {
    return FindCorners(block_, ValueDirection(), middle);
  }
  std::array<QORMathPoint2D, 4> FindCorners(const LegacyValueBlock& block, const QORMathVector2D& right,
                                            const QORMathPoint2D& middle) const {
    const QORMathVector2D half = InView(block.Width() / 2) * right, halfUp = InView(block.Height() / 2) * Left(right);
    return {middle - half + halfUp, middle + half + halfUp, middle + half - halfUp, middle - half - halfUp};
  }

  QORMathVector2D ValueDirection() const {
    if (IsCumulated()) return CumulatedDirection(StandsAtEnd() ? ExtensionDirection(Left(tangent_)) : tangent_);
    return Readable(Direction(style_.valueMode, style_.valueReference, style_.valueDegrees, tangent_));
  }
  QORMathVector2D CumulatedDirection(const QORMathVector2D& line) const {
    const int mode = style_.cumulatedMode == 3 ? LegacyAtAngle : style_.cumulatedMode;
    return Readable(Direction(mode, LegacyOnLine, style_.cumulatedDegrees, line));
  }
  QORMathVector2D Readable(const QORMathVector2D& direction) const {
    return IsReadableOnSheet(direction) ? direction : -direction;
  }

  void DrawValue() {
    const QORMathVector2D right = ValueDirection(), up = Left(right);
    const double middleX = (block_.Left() + block_.Right()) / 2, middleY = (block_.Bottom() + block_.Top()) / 2;
    const auto place = [&](double x, double y) {
      return value_ + InView(x - middleX) * display_.diagonal[0] * right +
             InView(y - middleY) * display_.diagonal[1] * up;
    };
    layout_.box[0] = place(block_.Left(), block_.Top());
    layout_.box[1] = place(block_.Right(), block_.Top());
    layout_.box[2] = place(block_.Right(), block_.Bottom());
    layout_.box[3] = place(block_.Left(), block_.Bottom());

    enum TextBoxDisplay { ShowTexts = 1, ShowBox = 3 };
    if (style_.textBoxDisplay == ShowBox)
      for (int i = 0; i < 4; ++i) layout_.rules.push_back({layout_.box[i], layout_.box[(i + 1) % 4]});
    if (style_.textBoxDisplay != ShowTexts) return;
    for (const LegacyValueBlock::Piece& piece : block_.Pieces()) AddText(piece, place(piece.x, piece.y), right);
    for (const LegacyValueBlock::Rule& rule : block_.Rules())
      layout_.rules.push_back({place(rule.start.x, rule.start.y), place(rule.end.x, rule.end.y)});
    if (IsCumulated() && style_.showsZero == LegacyYes) DrawZero();
  }

  void AddText(const LegacyValueBlock::Piece& piece, const QORMathPoint2D& start, const QORMathVector2D& right) {
    layout_.texts.push_back(
        {piece.text, piece.font, start, right, InView(piece.height), InView(piece.width), piece.ratio, piece.spacing});
  }

  // Where all members of a system begin, each writes it, in the same place: they would read like a chain without it.
  void DrawZero() {
    LegacyExtensionLine line;
    if (d_.ExtensionLineCount() != 2 || FAILED(d_.ExtensionLine(OriginEnd() + 1, line))) return;
    const QORMathPoint2D& origin = ends_[OriginEnd()];
    const QORMathVector2D way = origin - line.foot;
    const QORMathDirection2D outwards = way.Norm() > Shortest() ? way : ExtensionDirection(Left(tangent_));
    const LegacyCarrier& carrier = layout_.carrier;
    const QORMathVector2D along = carrier.At(carrier.Project(origin)).tangent;
    const QORMathDirection2D right = CumulatedDirection(StandsAtEnd() ? QORMathVector2D(outwards) : along);
    const LegacyValueBlock zero = LegacyValueBlock::Zero(d_);
    const double distance = tailOfPart * style_.height + Reach(zero, right, outwards);
    const auto box = FindCorners(zero, right, line.end + InView(distance) * outwards);
    layout_.zero = box;
    for (const LegacyValueBlock::Piece& piece : zero.Pieces()) AddText(piece, box[3], right);
  }

  // ---- The dimension line as it is drawn

  // How far the line is drawn: as far as its value, and on as tails of the symbols that stand outside. Settles
  // which of them do.
  Stretch SettleReach(const LegacyCarrier& carrier) {
    const LegacyCarrier& line = layout_.carrier;
    const double measured = line.Project(ends_[MeasuredEnd()]);
    Stretch reach = ReachesCentre() ? GetShown() : Stretch{measured, measured};
    const bool hasSecondPart = !HasLeader() && style_.parts == LegacyYes;
    if (hasSecondPart) reach.Include(line.Project(layout_.overrunElbow));
    const bool carriesValue = !HasLeader() && !hasSecondPart && !IsForeshortened();
    const std::optional<Stretch> covered = carriesValue ? GetCovered(line) : std::nullopt;
    if (carriesValue) IncludeValue(carrier, covered, reach);
    if (d_.ExtensionLineCount() == 1)
      towardsValue_ = std::max(0.0, (measured < 0 ? reach.to : -reach.from) - line.Length() / 2);
    symbolsOutside_ = SymbolsOutside();
    if (covered && !LeavesRoomForSymbols(*covered)) symbolsOutside_ = {MayStandOutside(0), MayStandOutside(1)};
    IncludeTails(reach);
    return reach;
  }

  // As far as the value reaches that stands beside the line, but no further than to one that stands in it.
  void IncludeValue(const LegacyCarrier& carrier, const std::optional<Stretch>& covered, Stretch& reach) const {
    const double place = carrier.Project(value_), half = InView(Reach(tangent_));
    // A value that stands right at an end hangs over it anyway.
    constexpr double atEnd = 1e-6;
    if (place >= reach.from - atEnd && place <= reach.to + atEnd) return;
    reach.from = std::min(reach.from, covered ? covered->to : place - half);
    reach.to = std::max(reach.to, covered ? covered->from : place + half);
  }

  void IncludeTails(Stretch& reach) const {
    for (int i = 0; i < 2; ++i) {
      if (!symbolsOutside_[i] && (ReachesCentre() || i != MeasuredEnd())) continue;
      const double tail = tailOfArrow * InView(SymbolSize(GetSymbol(i)));
      const double atEnd = layout_.carrier.Project(ShownEnd(i));
      reach.Include(atEnd + ((atEnd < 0) == symbolsOutside_[i] ? -tail : tail));
    }
  }

  void DrawDimensionLine(const Stretch& reach) {
    if (HasNoLine()) return;
    if (IsForeshortened()) {
      DrawForeshortened();
      return;
    }
    const LegacyCarrier& line = layout_.carrier;
    const auto [low, high] = reach;
    if (!line.IsLine() && !line.IsArc()) {
      // A curve in short straight pieces.
      constexpr int pieceCount = 64;
      for (int i = 0; i < pieceCount; ++i)
        AddLine(line.At(low + (high - low) * i / pieceCount).point,
                line.At(low + (high - low) * (i + 1) / pieceCount).point);
      return;
    }
    const QORMathPoint2D start = line.At(low).point, end = line.At(high).point;
    if (line.IsLine())
      AddLine(start, end);
    else
      layout_.line.push_back(
          {LegacyDimensionItem::CarryingLine, start, end, line.Centre(), LegacyDimensionItem::ArcPiece});
  }

  void AddLine(const QORMathPoint2D& start, const QORMathPoint2D& end) {
    layout_.line.push_back({LegacyDimensionItem::CarryingLine, start, end, {}});
  }

  // From the circle towards its centre, a jog, and on towards the stand-in for the centre: beside the first part, or on
  // a line that meets it at the circle.
  std::array<QORMathPoint2D, 4> GetForeshortened() const {
    const int measured = MeasuredEnd();
    const QORMathPoint2D start = ends_[measured], trueEnd = ends_[1 - measured], end = d_.points_.PtLDCC;
    const QORMathDirection2D inwards(trueEnd - start);
    const double length = (end - start) * inwards, aside = Cross(inwards, end - start);
    const double slope = std::tan(std::clamp(style_.foreshortenedDegrees, 1.0, 89.0) * QORDegreeToRadian);
    if (style_.segmentsConverge == LegacyYes && length > Shortest()) {
      const double before = length * style_.foreshortenedRatio, incline = std::abs(aside) / length;
      const double rest = std::max(length - before, 0.0);
      const double jog = slope > incline ? std::min(before * incline / (slope - incline), rest) : rest;
      return {start, start + before * inwards, start + (before + jog) / length * (end - start), end};
    }
    const double jog = std::abs(aside) / slope;
    const double before = std::clamp(length * style_.foreshortenedRatio - jog / 2, 0.0, std::max(length - jog, 0.0));
    const QORMathPoint2D bend = start + before * inwards;
    return {start, bend, bend + jog * inwards + aside * Left(inwards), end};
  }
  // The one that the value stands on.
  std::pair<QORMathPoint2D, QORMathPoint2D> GetCarryingPart() const {
    const auto [start, bend, back, end] = GetForeshortened();
    return style_.valueOnLongSegment == LegacyYes ? std::pair(start, bend) : std::pair(back, end);
  }

  void DrawForeshortened() {
    const std::array<QORMathPoint2D, 4> points = GetForeshortened();
    for (std::size_t i = 1; i < points.size(); ++i)
      layout_.line.push_back({LegacyDimensionItem::ForeshortenedPart, points[i - 1], points[i], {}});
    // Where the value was dragged beyond the line, that goes on to it.
    const auto [start, end] = GetCarryingPart();
    const LegacyCarrier part = LegacyCarrier::Line(start, end);
    Stretch reach{-part.Length() / 2, part.Length() / 2};
    IncludeValue(part, GetCovered(part), reach);
    AddLine(part.At(reach.from).point, part.At(reach.to).point);
  }

  // ---- Symbols

  double RoomForSymbol(int end) const { return HasSymbol(end) ? 1.5 * InView(SymbolSize(GetSymbol(end))) : 0; }

  // Between the ends of the line and a value that stands in it. Where the user chose their side, they stay there.
  bool LeavesRoomForSymbols(const Stretch& covered) const {
    if (style_.symbolsAreAutomatic != LegacyYes) return true;
    const LegacyCarrier& line = layout_.carrier;
    const double middle = covered.Middle();
    double places[2];
    for (int i = 0; i < 2; ++i) places[i] = line.Project(ShownEnd(i));
    if (middle < std::min(places[0], places[1]) || middle > std::max(places[0], places[1])) return true;
    for (int i = 0; i < 2; ++i) {
      const double room = places[i] < middle ? covered.from - places[i] : places[i] - covered.to;
      if (HasSymbol(i) && !HasRoom(room, RoomForSymbol(i))) return false;
    }
    return true;
  }

  std::array<bool, 2> SymbolsOutside() const {
    enum Places { InIn = 1, OutOut = 2, Automatic = 3, InOut = 4, OutIn = 5 };
    if (style_.symbolsAreAutomatic != LegacyYes) {
      const int places = style_.symbolPlaces;
      return {places == OutOut || places == OutIn, places == OutOut || places == InOut};
    }
    double needed = 0;
    for (int i = 0; i < 2; ++i) needed += RoomForSymbol(i);
    const double widened = ShownEnd(1).DistanceTo(ShownEnd(0));
    const double room = layout_.carrier.Length() + towardsValue_ + widened - ends_[1].DistanceTo(ends_[0]);
    const bool isTight = !HasRoom(room, needed);
    return {isTight && MayStandOutside(0), isTight && MayStandOutside(1)};
  }

  void DrawSymbols() {
    const LegacyCarrier& line = layout_.carrier;
    // Around a closed curve both ends are one place.
    const bool isClosed = line.Length() > Shortest() && ends_[0].DistanceTo(ends_[1]) <= Shortest();
    for (int i = 0; i < 2; ++i) {
      if (!HasSymbol(i)) continue;
      const double atEnd = isClosed ? (i - 0.5) * line.Length() : line.Project(ends_[i]);
      const QORMathVector2D outwards = atEnd < 0 ? -line.At(atEnd).tangent : line.At(atEnd).tangent;
      AddSymbol(i + 1, GetSymbol(i), ShownEnd(i), symbolsOutside_[i] ? -outwards : outwards);
    }
    if (HasLeader()) AddSymbol(leaderLine, d_.symbols_[leaderLine - 1], leaderStart_.point, leaderStart_.tangent);
  }

  void AddSymbol(int line, int code, const QORMathPoint2D& tip, const QORMathVector2D& direction) {
    const int place = FindSizeOfLineSymbol(code);
    if (place >= 0)
      layout_.symbols.push_back({code, tip, direction, InView(SymbolSize(code)), style_.symbolDegrees[place], line});
  }

  const LegacyDisplay& display_;
  const double scale_;
  LegacyDimensionLayout& layout_;

  QORMathPoint2D ends_[2];
  QORMathVector2D funnelShift_[2];
  LegacyValueBlock block_;
  QORMathPoint2D value_;     // the middle of the value
  QORMathVector2D tangent_;  // of its carrier there
  LegacyCarrier::Place leaderStart_;
  double towardsValue_ = 0;  // how much longer a line with one symbol is than what it measures
  std::array<bool, 2> symbolsOutside_{};
};

LegacyDimensionLayout::LegacyDimensionLayout(const LegacyDimension& dimension, const LegacyDisplay& display)
    : scale_(display.scale), angle_(display.radians), diagonal_{display.diagonal[0], display.diagonal[1]} {
  Maker(dimension, display, *this).Run();
}

bool LegacyDimensionLayout::IsFor(const LegacyDisplay& display) const {
  return scale_ == display.scale && angle_ == display.radians && diagonal_[0] == display.diagonal[0] &&
         diagonal_[1] == display.diagonal[1];
}
