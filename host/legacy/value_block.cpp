/*
 * Builds the block of characters and lines that a dimension shows for its value, as measured
 * pieces and rules inside a common bounding box. Of starts it and calls Group for the main and, if
 * wanted, the dual side; Group joins sign, numbers, tolerance and side texts from small blocks
 * made by Text. Blocks are joined by their bounds, with the base line of a text at y 0 and gaps in
 * multiples of the text height. Order matters throughout: scores and frames take the bounds of the
 * moment, so what is added later stands outside them.
 */
#include "host/legacy/value_block.h"

#include <algorithm>
#include <cmath>
#include <string_view>

#include "host/legacy/frame.h"
#include "host/legacy/numbers.h"
#include "host/standard/fonts.h"

namespace {

constexpr int sideCount = 2;      // main and dual value
constexpr double lineGap = 0.4;   // between texts that stand above each other, in heights
constexpr double wordGap = 0.5;   // between a value and what stands beside it
constexpr double signGap = 0.25;  // between a sign and its value
// Texts lie in one list, side after side: the one above the dual value is at 1 * 6 + 3 = 9.
constexpr int textsOfSide = 6;
enum SignPlace { NoSign = 1, SignBefore, SignBehind };
enum SideText { BeforeText = 0, BehindText = 1, AboveText = 3, BelowText = 4 };
enum ScoredPart { ScoredValue = 2, ScoredLine };  // with its tolerance and the texts beside it
enum FramedPart { FramedValue = 1, FramedTolerance, FramedTexts };
enum FramedValues { BothTogether = 1, EachOfBoth, MainValue, DualValue };
// The combined type writes a text and the deviations. A type without a name here, such as 2, gives
// stacked deviations alone.
enum ToleranceType {
  CombinedTolerance = 0,
  DeviationsInRow = 1,
  LimitsInRow = 3,
  LimitsStacked = 4,
  OneText = 5,
  TextsInRow = 6,
  TextsStacked = 7
};

// The length is passed along because the records of a style are arrays of fixed size; stripping
// removes the blanks that fill them.
QORUnicodeString FixedText(const char* bytes, int length) {
  QORUnicodeString text;
  text.BuildFromUTF8(bytes, length);
  text.Strip();
  return text;
}

// A whole one stands as it was typed, that of the style without what fills it up.
QORUnicodeString SignText(const QORString& whole, const char (&record)[8]) {
  if (!whole.empty()) return ReadLegacyCharacters(whole);
  const std::string_view sign(record, sizeof record);
  // If nothing but blanks and asterisks follow the first character, that character is the whole
  // sign: an R with seven asterisks gives R. A record such as DIA with five blanks is read
  // entirely and then stripped.
  const bool isCode = sign.find_first_not_of(" *", 1) == std::string::npos;
  QORUnicodeString text = ReadLegacyCharacters(isCode ? sign.substr(0, 1) : sign);
  text.Strip();
  return text;
}

// The style has room for a short one.
std::string_view GetWhole(const QORString& whole, const char (&record)[8]) {
  return whole.empty() ? std::string_view(record, sizeof record) : std::string_view(whole);
}

// Dimensions have numbers of their own for the frames of texts.
int FrameType(int code) {
  constexpr std::pair<int, int> types[] = {{2, LegacyRightFlag}, {3, LegacyOblong},       {4, LegacyCircle},
                                           {7, LegacySquare},    {9, LegacyScoredCircle}, {19, LegacyTriangle},
                                           {21, LegacyDiamond}};
  for (const auto& [number, type] : types)
    if (number == code) return type;
  return LegacyRectangle;
}

// None is a plain 0, but where it is written to the last place it has the sign of its side: +.002 -.000.
QORUnicodeString Signed(double deviation, const QORUnicodeString& text, const char* signOfNone) {
  // Without a decimal point or comma a zero keeps its plain form: 0 stays 0, while .000 becomes
  // -.000 on the lower side.
  const bool hasDecimals = text.View().find_first_of(u".,") != std::u16string_view::npos;
  if (deviation == 0 && hasDecimals) return QORUnicodeString(signOfNone) + text;
  return deviation > 0 ? QORUnicodeString("+") + text : text;
}

// Between two that stand in a row.
QORUnicodeString GetSeparator(const LegacyTolerance& format) {
  const QORUnicodeString separator = GetLegacySeparator(format.TolSepTo[1]);
  return separator.IsNull() ? "/" : separator;
}

}  // namespace

// ---------------------------------------------------------------------------------------------------------------
// Putting blocks together

void LegacyValueBlock::Include(double left, double right, double bottom, double top) {
  const bool isFirst = left_ == right_ && bottom_ == top_;
  left_ = isFirst ? left : std::min(left_, left);
  right_ = isFirst ? right : std::max(right_, right);
  bottom_ = isFirst ? bottom : std::min(bottom_, bottom);
  top_ = isFirst ? top : std::max(top_, top);
}

// Parts are copied and shifted, and the other block stays as it was. One without size is ignored,
// so callers may add an empty result without changing the bounds.
void LegacyValueBlock::Add(const LegacyValueBlock& other, double x, double y) {
  if (other.Width() == 0 && other.Height() == 0) return;
  const QORMathVector2D shift(x, y);
  for (Piece piece : other.pieces_) {
    piece.x += x;
    piece.y += y;
    pieces_.push_back(std::move(piece));
  }
  for (const Rule& rule : other.rules_) rules_.push_back({rule.start + shift, rule.end + shift});
  Include(other.left_ + x, other.right_ + x, other.bottom_ + y, other.top_ + y);
}

// Both keep their base line. The other block's left edge lands at the gap behind the right edge:
// with a right edge at 10, a gap of 2 and a left edge at -1, the shift is 13. The gap is dropped
// when there is nothing in front, and an empty addition leaves none behind.
void LegacyValueBlock::Append(const LegacyValueBlock& other, double gap) {
  Add(other, (IsEmpty() ? right_ : right_ + gap) - other.left_, 0);
}

// Centres on the middle of the bounds: under a block from 0 to 10, one from 0 to 4 is shifted by 3
// and stands from 3 to 7.
void LegacyValueBlock::AddBelow(const LegacyValueBlock& other, double gap) {
  Add(other, (left_ + right_ - other.left_ - other.right_) / 2, bottom_ - gap - other.top_);
}

void LegacyValueBlock::AddAbove(const LegacyValueBlock& other, double gap) {
  Add(other, (left_ + right_ - other.left_ - other.right_) / 2, top_ + gap - other.bottom_);
}

// In the middle of a line of that height.
LegacyValueBlock LegacyValueBlock::Stack(const LegacyValueBlock& upper, const LegacyValueBlock& lower, double gap,
                                         double lineHeight) {
  // With all heights 1 and a gap of 0.4, the pair is 2.4 high and starts at -0.7, so its middle is
  // at 0.5, that of the line. There is no shift in x, which keeps the points that Decimal has put
  // at 0 above each other.
  const double bottom = (lineHeight - upper.Height() - gap - lower.Height()) / 2;
  LegacyValueBlock block;
  block.Add(lower, 0, bottom - lower.bottom_);
  block.Add(upper, 0, bottom + lower.Height() + gap - upper.bottom_);
  return block;
}

void LegacyValueBlock::AddFrame(const LegacyDimensionStyle& style) {
  if (IsEmpty()) return;
  const LegacyFrame frame(FrameType(style.frame), Width(), Height(), style.height / 2);
  // The frame is laid around the block by taking off the place of its content, so pieces that are
  // already there don't move. The wider bounds make later parts start outside the frame.
  const QORMathVector2D corner(left_ - frame.content.x, bottom_ - frame.content.y);
  for (const std::vector<QORMathPoint2D>& line : frame.Lines())
    for (std::size_t i = 1; i < line.size(); ++i) rules_.push_back({line[i - 1] + corner, line[i] + corner});
  Include(corner.x, corner.x + frame.width, corner.y, corner.y + frame.height);
}

// The scores can be combined. They leave the bounds alone, so later texts keep their distance from
// the characters and not from these lines. With a height of 5 they stand 1 below or above the
// block, or through its middle.
void LegacyValueBlock::AddScores(const LegacyDimensionStyle& style) {
  if (IsEmpty()) return;
  const double away = lineGap * style.height / 2;
  const std::pair<int, double> scores[] = {
      {style.isUnderlined, bottom_ - away}, {style.isStruck, (bottom_ + top_) / 2}, {style.isOverlined, top_ + away}};
  for (const auto& [parameter, y] : scores)
    if (parameter == LegacyYes) rules_.push_back({{left_, y}, {right_, y}});
}

// A flat arc above the number.
void LegacyValueBlock::AddArcSign(const LegacyDimensionStyle& style) {
  // The upper limit is raised to the lower one where needed, because std::clamp is undefined when
  // they are the wrong way round.
  const double width =
      std::clamp(Width(), style.arcSignShortest, std::max(style.arcSignShortest, style.arcSignLongest));
  const double middle = (left_ + right_) / 2, foot = top_ + style.arcSignOffset;
  constexpr int pieceCount = 8;
  // A parabola through nine points: at(0) and at(8) are at its foot, at(4) is at full height and
  // at(2), where x is -0.5, at three quarters of it.
  const auto at = [&](int i) {
    const double x = 2.0 * i / pieceCount - 1;
    return QORMathPoint2D(middle + x * width / 2, foot + (1 - x * x) * style.arcSignHeight);
  };
  for (int i = 0; i < pieceCount; ++i) rules_.push_back({at(i), at(i + 1)});
  Include(middle - width / 2, middle + width / 2, foot, foot + style.arcSignHeight);
}

// ---------------------------------------------------------------------------------------------------------------
// What a dimension says

LegacyValueBlock LegacyValueBlock::Text(const LegacyDimension& dimension, const QORUnicodeString& text, int font,
                                        double height) {
  // Starts at 0 on the base line and reaches up to the text height, so parts of letters below the
  // base line are not in the bounds. An empty text gives a block without size.
  LegacyValueBlock block;
  if (text.GetLength() == 0) return block;
  const LegacyDimension::Font& drawn = dimension.FontOf(font);
  const double width = QORMeasureText(drawn.index, text, height, drawn.ratio, drawn.spacing);
  block.pieces_.push_back({text, drawn.index, drawn.ratio, drawn.spacing, height, width, 0, 0});
  block.Include(0, width, 0, height);
  return block;
}

// Shifts the number so that its decimal separator starts at x 0, which lets Stack align two of
// them. If digits are 2 wide and the separator 1, 12.5 moves by 1 - 5 = -4 and 0.25 by 1 - 3 = -2.
// A number without a separator ends about there instead. Items count from 1, the displays from 0.
LegacyValueBlock LegacyValueBlock::Decimal(const LegacyDimension& dimension, const QORUnicodeString& text, int item,
                                           double height) {
  const auto draw = [&](const QORUnicodeString& part) {
    return Text(dimension, part, dimension.ValueFont(item), height);
  };
  const QORUnicodeString separator = GetLegacySeparator(dimension.look_->displays[item - 1].NDSepNum);
  const int point = separator.IsNull() ? -1 : text.SearchSubString(separator);
  const QORUnicodeString whole = text.GetSubString(0, point);  // of .995 nothing, without a point all
  LegacyValueBlock block;
  block.Add(draw(text), draw(separator).Width() - draw(whole + separator).Width(), 0);
  return block;
}

// The dimension's own text goes before that of the style. The length in the style is clamped to
// its record, so that reading can't run past it; a height of 0 or less means that of the value.
LegacyValueBlock LegacyValueBlock::SideText(const LegacyDimension& dimension, int side, int place) {
  const LegacyDimensionStyle& style = dimension.Style();
  const int i = side * textsOfSide + place;
  QORUnicodeString text;
  if (!dimension.GetExtras().texts[i].empty())
    text.BuildFromUTF8(dimension.GetExtras().texts[i].data(), static_cast<int>(dimension.GetExtras().texts[i].size()));
  else if (style.hasText[i] == LegacyYes)
    text = FixedText(style.texts[i], std::clamp(style.textLengths[i], 0, static_cast<int>(sizeof style.texts[i])));
  const double height = style.textHeights[i] > 0 ? style.textHeights[i] : style.height;
  return Text(dimension, text, style.textFonts[i], height);
}

// The measured value, or the false number that stands instead.
double LegacyValueBlock::Number(const LegacyDimension& dimension, int item) {
  // A place holds the side in its remainder and the value in its quotient: 3 is the second value
  // on the dual side. The false number replaces the first value, while a second one is still
  // measured.
  const int place = dimension.FormatPlace(item), side = place % sideCount;
  const bool isSecond = place / sideCount == 1;
  if (!dimension.showsFalseValue_ || isSecond) return dimension.Value(isSecond ? 2 : 1);
  const LegacyDimensionStyle& style = dimension.Style();
  return (dimension.IsAngle(1) ? style.falseAngles : style.falseLengths)[side];
}

bool LegacyValueBlock::HasFalseText(const LegacyDimension& dimension, int side) {
  return dimension.showsFalseValue_ && !dimension.GetExtras().falseTexts[side].empty();
}

QORUnicodeString LegacyValueBlock::NumberText(const LegacyDimension& dimension, int item) {
  const int place = dimension.FormatPlace(item), side = place % sideCount;
  // A negative place has no format and leaves the text empty; it must be caught before the side is
  // used as an index.
  if (place < 0) return "";
  if (!HasFalseText(dimension, side)) {
    // Until a false number is entered, the measured one stands in for it.
    const double number = Number(dimension, item);
    const bool isEntered = dimension.showsFalseValue_ && place / sideCount == 0 && number != dimension.Value(1);
    const auto kind = isEntered ? LegacyDimension::EnteredNumber : LegacyDimension::MeasuredNumber;
    return dimension.WriteNumber(item, number, kind);
  }
  QORUnicodeString text;
  // A false text stands for the entire side: it is given out with the first value, and the second
  // becomes empty, so Numbers skips it together with its x.
  if (place / sideCount == 0)
    text.BuildFromUTF8(dimension.GetExtras().falseTexts[side].data(),
                       static_cast<int>(dimension.GetExtras().falseTexts[side].size()));
  return text;
}

LegacyValueBlock LegacyValueBlock::Zero(const LegacyDimension& dimension) {
  return Text(dimension, dimension.WriteNumber(1, 0, LegacyDimension::EnteredNumber), dimension.ValueFont(1),
              dimension.Style().height);
}

LegacyValueBlock LegacyValueBlock::Limits(const LegacyDimension& dimension, int side, int item) {
  const LegacyDimensionStyle& style = dimension.Style();
  // The deviations lie in pairs, lower then upper, one pair for a side. A value of 25 with -.1 and
  // .2 gives 24.9 and 25.2.
  const double value = Number(dimension, item), *deviations = style.deviations + 2 * side;
  const auto limit = [&](double deviation) {
    return Decimal(dimension, dimension.WriteNumber(item, value + deviation), item, style.height);
  };
  const LegacyValueBlock lower = limit(deviations[0]), upper = limit(deviations[1]);
  const LegacyTolerance& format = dimension.look_->tolerances[side];
  if (format.TolType == LimitsStacked) return Stack(upper, lower, lineGap * style.height, style.height);
  LegacyValueBlock block;
  block.Append(lower);
  block.Append(Text(dimension, GetSeparator(format), dimension.ValueFont(item), style.height));
  block.Append(upper, signGap * style.height);
  return block;
}

// They stand in place of the value.
bool LegacyValueBlock::HasLimits(const LegacyTolerance& tolerance) {
  return tolerance.TolType == LimitsInRow || tolerance.TolType == LimitsStacked;
}

bool LegacyValueBlock::HasTextsAlone(const LegacyTolerance& tolerance) {
  return tolerance.TolType == OneText || tolerance.TolType == TextsInRow || tolerance.TolType == TextsStacked;
}

// Beside the value.
LegacyValueBlock LegacyValueBlock::Tolerance(const LegacyDimension& dimension, int side, int item) {
  // Limits already contain the tolerance and replace the number in Numbers, so nothing may be
  // added for them here. A scale of 0 or less counts as 1.
  const LegacyTolerance& format = dimension.look_->tolerances[side];
  if (!dimension.IsToleranced(item) || HasLimits(format)) return {};
  const double height = dimension.Style().height * (format.TolScale > 0 ? format.TolScale : 1);
  LegacyValueBlock block;
  if (HasTextsAlone(format) || format.TolType == CombinedTolerance) block = Fits(dimension, side, item, height);
  if (!HasTextsAlone(format)) block.Append(Deviations(dimension, side, item, height), signGap * height);
  return block;
}

// Such as H7 and g6, as they were entered.
LegacyValueBlock LegacyValueBlock::Fits(const LegacyDimension& dimension, int side, int item, double height) {
  const LegacyDimensionStyle& style = dimension.Style();
  const LegacyTolerance& format = dimension.look_->tolerances[side];
  const auto read = [&](int i) {
    const std::string_view text = GetWhole(dimension.GetExtras().toleranceTexts[i], style.toleranceTexts[2 * side + i]);
    return FixedText(text.data(), static_cast<int>(text.size()));
  };
  const auto text = [&](const QORUnicodeString& text) {
    return Text(dimension, text, dimension.ValueFont(item), height);
  };
  // The second of the two entries comes first: it stands above or in front. The other is used by
  // the stacked and the row type, and when it is empty the first stands alone.
  const QORUnicodeString second = read(0), first = read(1);
  const bool hasSecond = second.GetLength() > 0;
  if (format.TolType == TextsStacked && hasSecond)
    return Stack(text(first), text(second), lineGap * height, style.height);
  LegacyValueBlock block = text(first);
  if (format.TolType == TextsInRow && hasSecond) block.Append(text(GetSeparator(format) + second));
  return block;
}

// Above each other, or one when both are equal.
LegacyValueBlock LegacyValueBlock::Deviations(const LegacyDimension& dimension, int side, int item, double height) {
  const LegacyDimensionStyle& style = dimension.Style();
  const LegacyTolerance& format = dimension.look_->tolerances[side];
  const double lower = style.deviations[2 * side], upper = style.deviations[2 * side + 1];
  const auto write = [&](double deviation) { return dimension.WriteNumber(item, deviation); };
  const auto text = [&](const QORUnicodeString& text) {
    return Text(dimension, text, dimension.ValueFont(item), height);
  };
  // Deviations of -.1 and .1 become one text with a plus-minus sign. The absolute value matters
  // when the pair is entered the wrong way round, and two zeros are excluded, so that they keep
  // their separate signs.
  if (upper == -lower && upper != 0) return text(QORUnicodeString(u'\u00B1') + write(std::abs(upper)));
  const QORUnicodeString above = Signed(upper, write(upper), "+"), below = Signed(lower, write(lower), "-");
  if (format.TolType == DeviationsInRow) return text(above + GetSeparator(format) + below);
  return Stack(Decimal(dimension, above, item, height), Decimal(dimension, below, item, height), lineGap * height,
               style.height);
}

// One tolerance stands behind all values that have it. Behind its angle, that of a chamfer's length would seem to be
// the angle's.
int LegacyValueBlock::FindLastToleranced(const LegacyDimension& dimension, const Values& items) {
  const auto last = std::find_if(items.rbegin(), items.rend(), [&](int item) { return dimension.IsToleranced(item); });
  return last == items.rend() ? items.back() : *last;
}

LegacyValueBlock LegacyValueBlock::Numbers(const LegacyDimension& dimension, int side, const Values& items) {
  const LegacyDimensionStyle& style = dimension.Style();
  const bool isLimited = HasLimits(dimension.look_->tolerances[side]);
  // If a value behind it has no tolerance, the tolerance is written here, between the two.
  // Otherwise Group writes it, outside the score and frame of the value; both use the same search,
  // so it appears once.
  const int last = FindLastToleranced(dimension, items);
  LegacyValueBlock block;
  for (const int item : items) {
    const int font = dimension.ValueFont(item);
    const bool hasLimits = isLimited && dimension.IsToleranced(item) && !HasFalseText(dimension, side);
    const LegacyValueBlock number =
        hasLimits ? Limits(dimension, side, item) : Text(dimension, NumberText(dimension, item), font, style.height);
    if (number.IsEmpty()) continue;
    if (!block.IsEmpty()) block.Append(Text(dimension, "x", font, style.height), signGap * style.height);
    block.Append(number, signGap * style.height);
    if (item == last && item != items.back()) block.Append(Tolerance(dimension, side, item), signGap * style.height);
  }
  if (dimension.Head().kind == LegacyCurveLength && style.hasArcSign == LegacyYes) block.AddArcSign(style);
  return block;
}

// One value with all that stands around it.
LegacyValueBlock LegacyValueBlock::Group(const LegacyDimension& dimension, int side) {
  const LegacyDimensionStyle& style = dimension.Style();
  Values items;
  // A value with the place -1 has the remainder -1 and so belongs to neither side.
  for (int item = 1; item <= dimension.ValueCount(); ++item)
    if (dimension.FormatPlace(item) % sideCount == side) items.push_back(item);

  const auto frame = [&](LegacyValueBlock& block, FramedPart part) {
    const int framed = style.framedValues;
    // When both values share one frame, a side draws it by itself unless there is a dual value;
    // then it is left to Of, which knows both.
    const bool isFramed = framed == EachOfBoth || framed == (side == 0 ? MainValue : DualValue) ||
                          (framed == BothTogether && style.isDual != LegacyYes);
    if (style.hasFrame == LegacyYes && isFramed && style.framedPart == part) block.AddFrame(style);
  };
  const auto score = [&](LegacyValueBlock& block, ScoredPart part) {
    if (style.isScored == LegacyYes && style.scoredParts[side] == part) block.AddScores(style);
  };

  const int place = style.signPlaces.of[side];
  const LegacyValueBlock sign = place == SignBefore || place == SignBehind
                                    ? Text(dimension, SignText(dimension.GetExtras().signs[side], style.signs.of[side]),
                                           style.signFonts.of[side], style.height)
                                    : LegacyValueBlock();
  LegacyValueBlock value;
  if (place == SignBefore) value.Append(sign);
  value.Append(Numbers(dimension, side, items), signGap * style.height);
  if (place == SignBehind) value.Append(sign, signGap * style.height);
  // Score and frame of the value come before its tolerance is appended, and the wider frame after
  // it. Moving a call would change what it encloses.
  score(value, ScoredValue);
  frame(value, FramedValue);
  if (FindLastToleranced(dimension, items) == items.back())
    value.Append(Tolerance(dimension, side, items.back()), signGap * style.height);
  frame(value, FramedTolerance);

  LegacyValueBlock group = SideText(dimension, side, BeforeText);
  group.Append(value, wordGap * style.height);
  group.Append(SideText(dimension, side, BehindText), wordGap * style.height);
  // The score covers the texts beside the value but has to be drawn before those above and below
  // widen the block.
  score(group, ScoredLine);
  const LegacyValueBlock above = SideText(dimension, side, AboveText), below = SideText(dimension, side, BelowText);
  if (!above.IsEmpty()) group.AddAbove(above, lineGap * style.height);
  if (!below.IsEmpty()) group.AddBelow(below, lineGap * style.height);
  frame(group, FramedTexts);
  return group;
}

LegacyValueBlock LegacyValueBlock::Of(const LegacyDimension& dimension) {
  const LegacyDimensionStyle& style = dimension.Style();
  LegacyValueBlock block = Group(dimension, 0);
  if (style.isDual == LegacyYes) {
    const LegacyValueBlock dual = Group(dimension, 1);
    if (style.dualIsBeside == LegacyYes) {
      constexpr double apart = 1.5;  // a narrow gap would make one number of both
      block.Append(dual, apart * style.height);
    } else {
      // Kept before the dual value is added, since that lowers the bottom. With a height of 5 and
      // a bottom at 0, the dual value begins at -4 and the fraction line lies halfway at -2, as
      // long as the wider of the two.
      const double main = block.bottom_;
      block.AddBelow(dual, 2 * lineGap * style.height);
      const double fractionLine = main - lineGap * style.height;
      if (style.dualIsFraction == LegacyYes)
        block.rules_.push_back({{block.left_, fractionLine}, {block.right_, fractionLine}});
    }
  }
  if (style.hasFrame == LegacyYes && style.isDual == LegacyYes && style.framedValues == BothTogether)
    block.AddFrame(style);
  return block;
}
