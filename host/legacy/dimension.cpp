/*
 * Keeps what a legacy dimension measures, says and looks like, and answers questions about its
 * values, texts and lines. The records are split into codes, which equal dimensions share, and the
 * numbers and points of each one; the style and its descriptions are copied from the standard and
 * shared likewise. Setters change the element's own fields and drop the layout, which Layout()
 * builds again when something asks for it. Shared objects are never altered in place: a change
 * makes a new one and then looks for an equal. The value items, counted from 1, are mapped by
 * FormatPlace to the entries of the style.
 */
#include "host/legacy/dimension.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/legacy/dimension_layout.h"
#include "host/legacy/numbers.h"
#include "host/legacy/value_block.h"
#include "host/math/finite.h"
#include "host/modeler/geometry.h"
#include "host/modeler/operators.h"

namespace {

// A nameless one in place of a description that the standard lacks.
template <class Description>
Description Copy(const Description* description) {
  // The name is filled with blanks, not zeros, so that it still reads as a name of fixed length.
  Description copy;
  if (description)
    copy = *description;
  else
    std::ranges::fill(copy.Name, ' ');
  return copy;
}

// Gives equal values one place: the dimensions of a drawing are of a few kinds, in any order.
template <class T>
void Share(std::shared_ptr<const T>& value) {
  constexpr std::size_t count = 16;
  // Weak pointers, so that this list keeps nothing alive: a value goes with the last dimension
  // that uses it. The sixteen places are filled in turn, and the oldest entry gives way first. A
  // value that has dropped out is merely no longer found, which costs memory but changes no
  // drawing.
  static std::array<std::weak_ptr<const T>, count> latest;
  static std::size_t next = 0;
  for (const auto& each : latest)
    if (const std::shared_ptr<const T> known = each.lock(); known && *known == *value) {
      value = known;
      return;
    }
  latest[next++ % count] = value;
}

}  // namespace

// Both pointers are set even here, because Head() and Style() follow them without asking.
LegacyDimension::LegacyDimension() : kind_(std::make_shared<Kind>()), look_(std::make_shared<Look>()) {}

LegacyDimension::LegacyDimension(const YqDimHead& head, const YqDimSel& sel, const YqDimVal& val, const YqDimGeo& geo,
                                 const YqDimVisu& visu, const std::vector<double>& curve, const double* parameters3,
                                 const LegacyStandard& standard)
    : overrunSide_(geo.side) {
  // The records come first, since TakeLook asks Head() whether this is a chamfer, and the leader
  // symbol below needs the style that TakeLook brings.
  TakeRecords(val, geo, {head, sel, val, geo, {visu.firstLine, visu.secondLine}});
  if (!curve.empty()) {
    GivenCurve& given = curve_.Edit();
    given.points = curve;
    if (parameters3) std::copy_n(parameters3, std::size(given.parameters), given.parameters);
  }
  TakeLook(standard);
  symbols_[2] = Style().leaderSymbol;
}

// The values and points are the dimension's own and are always taken; a new Kind is made only when
// the codes differ. The layout isn't dropped here, so whoever calls this on a finished dimension
// must do it.
void LegacyDimension::TakeRecords(const YqDimVal& val, const YqDimGeo& geo, Kind kind) {
  values_[0] = val.value;
  values_[1] = val.second;
  points_ = geo;
  const YqDimGeoArcs& arcs = geo;
  if (!(arcs == *arcs_)) arcs_ = QORCopied(arcs);
  if (kind_ && kind == *kind_) return;
  kind_ = std::make_shared<Kind>(kind);
  Share(kind_);
}

// While the standard stays as it is, so does the look that its dimensions take. Only a chamfer has other values.
void LegacyDimension::TakeLook(const LegacyStandard& standard) {
  static struct {
    std::weak_ptr<const Look> look;
    int revision;
    bool isChamfer;
  } latest;
  const bool isChamfer = Head().kind == LegacyChamfer;
  // The lock gives null when no dimension holds that look any more, and then it is read anew.
  if (latest.revision == standard.Revision() && latest.isChamfer == isChamfer) look_ = latest.look.lock();
  if (look_) return;
  const auto look = std::make_shared<Look>();
  // Set before it is filled, because KeepDescriptions asks ValueCount and ValueFormat, which read
  // the style through look_.
  look_ = look;
  look->style.Read(standard.Parameters());
  KeepDescriptions(standard, *look);
  ShareLook();
  // Taken after sharing, so that it names the look that is really in use. Otherwise the one just
  // made would vanish and the next dimension would read the standard again.
  latest = {look_, standard.Revision(), isChamfer};
}

void LegacyDimension::ShareLook() { Share(look_); }

void LegacyDimension::KeepDescriptions(const LegacyStandard& standard, Look& look) const {
  for (int item = 1; item <= ValueCount(); ++item) {
    int description, factor;
    ValueFormat(item, description, factor);
    // One for each item in order, so that item n finds its display at n - 1, as WriteNumber
    // expects.
    look.displays.push_back(Copy(standard.NumericalDisplay(description)));
  }
  for (const int position : look.style.toleranceFormats)
    look.tolerances.push_back(Copy(standard.Tolerance(std::max(position, 1))));

  const auto keep = [&](int number) {
    number = std::max(number, 1);
    // Several texts mostly name the same font, which is then kept once.
    if (std::ranges::any_of(look.fonts, [&](const Font& font) { return font.number == number; })) return;
    LegacyGraphism graphism;
    standard.ReadGraphism(number, graphism);
    look.fonts.push_back({number, graphism.fontIndex, graphism.WidthRatio(), graphism.GSPICA});
  };
  keep(look.style.font);
  for (const int number : look.style.textFonts) keep(number);
  for (const int number : look.style.signFonts.of) keep(number);
}

const LegacyDimension::Font& LegacyDimension::FontOf(int number) const {
  static const Font none;
  // The number is raised to 1 in the same way as when the fonts were kept; otherwise a style that
  // names font 0 would not find the font stored as 1.
  const auto font =
      std::ranges::find_if(look_->fonts, [&](const Font& font) { return font.number == std::max(number, 1); });
  return font == look_->fonts.end() ? none : *font;
}

const LegacyDimensionLayout& LegacyDimension::Layout() const {
  const LegacyDisplay& display = LegacyDisplay::Current();
  // Built again after a change, which resets it, and also when the display is no longer the one it
  // was made for.
  if (!layout_ || !layout_->IsFor(display)) layout_ = std::make_shared<LegacyDimensionLayout>(*this, display);
  return *layout_;
}

// ---------------------------------------------------------------------------------------------------------------
// What it measures

void LegacyDimension::Records(YqDimHead& head, YqDimSel& sel, YqDimVal& val, YqDimGeo& geo, YqDimVisu& visu) const {
  head = Head();
  sel = Sel();
  val = {kind_->val, values_[0], values_[1]};
  geo = {points_, *arcs_, kind_->geo};
  visu = {};
  visu.firstLine = kind_->isLineShown[0];
  visu.secondLine = kind_->isLineShown[1];
}

bool LegacyDimension::CanDraw(const YqDimVal& val, const YqDimGeo& geo) {
  return AreFinite(geo.Pt1LDC, geo.Pt2LDC, geo.PtLDCC, geo.Pt1LDR, geo.Pt2LDR, geo.circle1[2], geo.circle2[2],
                   val.value, val.second);
}

HRESULT LegacyDimension::SetPoints(const YqDimHead& head, const YqDimSel& sel, const YqDimVal& val,
                                   const YqDimGeo& geo) {
  if (!CanDraw(val, geo)) return E_INVALIDARG;
  // A copy is changed, since other dimensions may share the present one.
  Kind kind = *kind_;
  kind.head.lineKind = head.lineKind;
  kind.sel.lineStart = sel.lineStart;
  kind.sel.lineEnd = sel.lineEnd;
  kind.geo = geo;
  // The number of extension lines belongs to the dimension and outlasts the new geometry, whatever
  // the caller gives.
  kind.geo.lineCount = kind_->geo.lineCount;
  TakeRecords(val, geo, kind);
  layout_.reset();
  return S_OK;
}

// What few dimensions have may stand at places of its own.
bool LegacyDimension::MoveTo(const YqDimHead& head, const YqDimSel& sel, const YqDimVal& val, const YqDimGeo& geo,
                             const YqDimVisu& visu) {
  // Everything is compared before anything is taken, so a refusal leaves the dimension as it was.
  // Equal codes mean that only points and values differ.
  const Kind kind{head, sel, val, geo, {visu.firstLine, visu.secondLine}};
  if (!(kind == *kind_) || geo.side != overrunSide_ || !(GetExtras() == Extras()) || !curve_->points.empty() ||
      !CanDraw(val, geo))
    return false;
  TakeRecords(val, geo, kind);
  layout_.reset();
  return true;
}

// The result counts doubles, not points: a curve of 65 points gives 130. The pointers lead into
// the dimension itself.
int LegacyDimension::Curve(const double*& values, const double*& parameters3) const {
  const bool hasCurve = !curve_->points.empty();
  values = hasCurve ? curve_->points.data() : nullptr;
  parameters3 = hasCurve ? curve_->parameters : nullptr;
  return static_cast<int>(curve_->points.size());
}

double LegacyDimension::Value(int which) const { return which == 1 || which == 2 ? values_[which - 1] : 0.0; }

int LegacyDimension::LineMode() const { return Head().lineMode == LegacyHalfLine ? LegacyHalfLine : LegacyWholeLine; }

// ---------------------------------------------------------------------------------------------------------------
// What it says

namespace {
enum ChamferValues { OneLength = 1, LengthAndLength, LengthAndAngle, AngleAndLength };
}

// Of a chamfer, the first value is an angle only in AngleAndLength and the second only in
// LengthAndAngle; for the other kinds both follow the kind of the dimension.
bool LegacyDimension::IsAngle(int which) const {
  if (Head().kind != LegacyChamfer) return Head().kind == LegacyAngle;
  return which == 1 ? Style().chamferValues == AngleAndLength : Style().chamferValues == LengthAndAngle;
}

bool LegacyDimension::IsToleranced(int item) const {
  // For an item outside, place is -1 and side is no valid index; the test of place comes first for
  // that reason.
  const int place = FormatPlace(item), side = place % sideCount;
  if (place < 0 || Style().hasTolerance != LegacyYes || Style().toleranceOf[side] != LegacyYes) return false;
  return Head().kind != LegacyChamfer || !IsAngle(place / sideCount + 1);
}

// A chamfer with two values and a dual unit has 2 * 2 = 4 items; one with OneLength and no dual
// unit has 1.
int LegacyDimension::ValueCount() const {
  const bool hasTwo = Head().kind == LegacyChamfer && Style().chamferValues > OneLength;
  return (hasTwo ? 2 : 1) * (Style().isDual == LegacyYes ? sideCount : 1);
}

// An even place is a main value and an odd one a dual value; place / 2 + 1 tells which value it
// is. Without dual values the odd places are skipped: item 2 of a chamfer is then place 2, and
// with them it is place 1.
int LegacyDimension::FormatPlace(int item) const {
  if (item < 1 || item > ValueCount()) return -1;
  return Style().isDual == LegacyYes ? item - 1 : (item - 1) * sideCount;
}

HRESULT LegacyDimension::ValueFormat(int item, int& description, int& factor) const {
  const int place = FormatPlace(item);
  if (place < 0) return E_FAIL;
  const bool isAngle = IsAngle(place / sideCount + 1);
  const int side = place % sideCount;
  // The displays come in pairs of length and angle, the factors in threes. For a dual angle, side
  // is 1 and isAngle is 1, so the display is entry 3 and the factor entry 4.
  description = Style().displays[2 * side + isAngle];
  if (description < 1) description = GetUsualLegacyDisplay(isAngle ? QORUnitOfValues::Angle : QORUnitOfValues::Length);
  factor = std::max(Style().factors[3 * side + isAngle], 1);
  return S_OK;
}

int LegacyDimension::ValueFont(int item) const {
  const int place = FormatPlace(item);
  if (place < 0) return 0;
  return std::max(place % sideCount == 0 ? Style().font : Style().textFonts[6], 1);
}

int LegacyDimension::TextCount() const {
  int count = 0;
  // A text counts when the style shows it or when one was set later. TextFont uses the same test,
  // so that its items match this count.
  for (int i = 0; i < 12; ++i) count += Style().hasText[i] == LegacyYes || !GetExtras().texts[i].empty();
  return count;
}

int LegacyDimension::TextFont(int item) const {
  for (int i = 0; i < 12; ++i)
    if ((Style().hasText[i] == LegacyYes || !GetExtras().texts[i].empty()) && --item == 0)
      return std::max(Style().textFonts[i], 1);
  return 0;
}

// Of the first tolerance text, which may say more behind it.
static bool IsFit(const char (&text)[8]) {
  // The field may fill all eight characters without a closing zero, so its size limits the view.
  // Without a blank the whole of it is tested.
  const std::string_view whole(text, sizeof text);
  return SUCCEEDED(QORDrwToleranceServices::CheckAlphaTolerance(std::string(whole.substr(0, whole.find(' '))).c_str()));
}

// 2, 4, 8 and on.
static bool IsDenominatorOfInches(double precision) {
  int exponent;
  // The fraction that frexp gives is exactly 0.5 only for powers of two: 8 is 0.5 * 2^4, while 10
  // gives 0.625.
  return precision > 1 && std::frexp(precision, &exponent) == 0.5;
}

struct LegacyDimension::NumberForm {
  LegacyRest rest;
  double precision;
};

static constexpr double usualPrecision = 0.01;

QORUnicodeString LegacyDimension::WriteNumber(int item, double value, NumberKind kind) const {
  int description, factor;
  if (FAILED(ValueFormat(item, description, factor))) return "";
  const int place = FormatPlace(item), format = 3 * (place % sideCount) + IsAngle(place / sideCount + 1);
  NumberForm form{LegacyRest::Decimals, Style().precisions[format]};
  if (Style().fractions[format] == LegacyYes)
    form.rest = LegacyRest::Fraction;
  else if (kind == EnteredNumber)
    form.rest = LegacyRest::AsEntered;
  // What was set for fractions stays when decimals take their place, and would round them to 16 mm.
  const bool isLeftOver = form.rest != LegacyRest::Fraction && IsDenominatorOfInches(form.precision);
  // Written as a negation so that a precision that is not a number is replaced as well. A left
  // over 16 becomes 0.01.
  if (!(form.precision > 0) || isLeftOver) form.precision = usualPrecision;
  const LegacyNumberWriter writer(look_->displays[item - 1]);
  // Only a measured value is refined, since an entered number has to appear with the digits it was
  // given.
  if (kind == MeasuredNumber && IsToleranced(item)) form = RefineForTolerance(item, writer, factor, form);
  return writer.Write(value, form.precision, factor, form.rest);
}

// Makes the step finer until the number written with it tells enough for the tolerance: both
// limits, where they are shown, and the measured value, unless false values stand in its place.
// The given form is kept if it is already fine enough.
LegacyDimension::NumberForm LegacyDimension::RefineForTolerance(int item, const LegacyNumberWriter& writer, int factor,
                                                                NumberForm form) const {
  const int place = FormatPlace(item), side = place % sideCount;
  const double lower = Style().deviations[2 * side], upper = Style().deviations[2 * side + 1];
  const bool showsLimits = !LegacyValueBlock::HasTextsAlone(look_->tolerances[side]);
  // A fit without limits has a width of 0, which would ask for nothing. With the assumed width of
  // 0.02, a tenth of it, 0.002, goes into the test of the measured value.
  const bool isFitAlone = !showsLimits && lower == upper && IsFit(Style().toleranceTexts[2 * side + 1]);
  constexpr double narrow = 0.02;  // mm, for fits whose limits nobody knows
  const double width = isFitAlone ? narrow : upper - lower, measured = Value(place / sideCount + 1);
  const auto isFineEnough = [&](double step) {
    // A width that is zero, negative or not a number puts no demand on the measured value.
    return (!showsLimits || (writer.Tells(lower, step, factor) && writer.Tells(upper, step, factor))) &&
           (showsFalseValue_ || !(width > 0) || writer.Tells(measured, step, factor, width / 10));
  };
  // These are references into form, so the change to decimals below is seen by the last loop too.
  auto& [rest, precision] = form;
  if (rest == LegacyRest::Fraction) {  // sixteenths become finer ones before they give way to decimals
    constexpr double finestFraction = 1.0 / 128;
    // Fractions may be given by their denominator: 16 becomes 1/16, then 1/32, 1/64 and at the
    // finest 1/128. A step that is no such fraction, as 0.01, isn't halved and goes straight to
    // decimals if it is too coarse.
    if (precision > 1) precision = 1 / precision;
    while (!isFineEnough(precision) && precision > finestFraction && IsDenominatorOfInches(1 / precision))
      precision /= 2;
    if (!isFineEnough(precision)) form = {LegacyRest::Decimals, usualPrecision};
  }
  constexpr double finest = 1e-6;
  while (rest == LegacyRest::Decimals && precision >= 10 * finest && !isFineEnough(precision)) precision /= 10;
  return form;
}

QORUnicodeString LegacyDimension::ValueText(int item) const { return LegacyValueBlock::NumberText(*this, item); }

HRESULT LegacyDimension::SetText(int position, const char* utf8, int bytes) {
  // Places in the lists of texts, where the third and the sixth of each value are never written.
  constexpr int places[] = {0, 1, 2, 3, 4, 6, 7, 8, 9, 10};
  if (position < 1 || position > 16) return E_INVALIDARG;
  // A null text or a negative count gives an empty text.
  QORString text(utf8 ? utf8 : "", utf8 ? std::max(bytes, 0) : 0);
  if (position <= 10) {
    ChangeExtra(
        text, [&](auto& extras) -> auto& { return extras.texts[places[position - 1]]; });
  } else if (position <= 12) {
    ChangeExtra(
        text, [&](auto& extras) -> auto& { return extras.falseTexts[position - 11]; });
    // False values are shown from here on, even if the text is empty or the same as before, where
    // ChangeExtra alone would do nothing.
    Change(showsFalseValue_, true);
  } else {
    ChangeExtra(
        text, [&](auto& extras) -> auto& {
          return position <= 14 ? extras.signs[position - 13] : extras.toleranceTexts[position - 15];
        });
  }
  return S_OK;
}

void LegacyDimension::ShowFalseValue() { Change(showsFalseValue_, true); }

// ---------------------------------------------------------------------------------------------------------------
// Where the value stands

void LegacyDimension::Placement(YqDimensionData& placement) const { placement = Layout().placement; }

void LegacyDimension::SetPlacement(std::optional<double> along, double across) {
  // A missing distance along the line passes as 0, so only given numbers are refused.
  if (!std::isfinite(along.value_or(0)) || !std::isfinite(across)) return;
  if (along) along_ = along;
  // Compared before across_ is overwritten, while IsMovedAcross below needs the new value. The
  // evasion therefore ends only when the offset changes to one that counts.
  const bool isMoved = across != across_.value_or(0);
  across_ = across;
  if (isMoved && IsMovedAcross()) evasion_ = 0;
  layout_.reset();
}

void LegacyDimension::ResetPlacement() {
  along_.reset();
  across_.reset();
  layout_.reset();
}

void LegacyDimension::Box(QORMathPoint2D q[4]) const { std::copy_n(Layout().box, 4, q); }

// ---------------------------------------------------------------------------------------------------------------
// Its lines

int LegacyDimension::LineGeometry(QORMathPoint2D& a, QORMathPoint2D& b, QORMathPoint2D& c) const {
  a = points_.Pt1LDC;
  b = points_.Pt2LDC;
  c = points_.PtLDCC;
  return Head().lineKind == LegacyArcLine ? LegacyDimensionItem::ArcPiece : LegacyDimensionItem::StraightPiece;
}

void LegacyDimension::MiddleOfLine(QORMathPoint2D& middle, QORMathVector2D& direction) const {
  // Carriers measure from the middle, so 0 is the middle itself, on an arc as on a line.
  const LegacyCarrier::Place place = Layout().carrier.At(0);
  middle = place.point;
  direction = place.tangent;
}

HRESULT LegacyDimension::ProjectOnLine(const QORMathPoint2D& point, double& abscissa, QORMathPoint2D& foot,
                                       QORMathVector2D& tangent) const {
  const LegacyCarrier& carrier = Layout().carrier;
  // A carrier without length has no direction, which both calls below would need.
  if (carrier.Length() == 0) return E_FAIL;
  abscissa = carrier.Project(point);
  const LegacyCarrier::Place place = carrier.At(abscissa);
  foot = place.point;
  tangent = place.tangent;
  return S_OK;
}

void LegacyDimension::SetOverrun(double length, int mode, int side) {
  // A refused length leaves the former overrun, mode and side together as they were.
  if (!std::isfinite(length) || length < 0) return;
  secondPartOverrun_ = length;
  overrunMode_ = mode;
  overrunSide_ = side;
  layout_.reset();
}

bool LegacyDimension::OverrunGeometry(QORMathPoint2D& end, QORMathPoint2D& elbow, QORMathPoint2D& tail, double& length,
                                      bool& secondPart, int& side) const {
  const LegacyDimensionLayout& layout = Layout();
  end = layout.overrunEnd;
  elbow = layout.overrunElbow;
  tail = layout.overrunTail;
  length = SecondPartOverrun();
  secondPart = layout.hasSecondPart;
  side = overrunSide_;
  return true;
}

int LegacyDimension::ExtensionLineCount() const {
  return kind_->geo.lineCount == 1 || Head().lineMode == LegacyHalfLine ? 1 : 2;
}

void LegacyDimension::ExtensionLineOrder(int numbers[2], int selected[2]) const {
  // For two lines selected first to last the result is {1, 2} and {1, 0}; if the second element
  // was selected first, the flags become {0, 1}. A single line gives the number 2 in both places.
  const bool isReversed = Sel().first == 2;
  numbers[0] = ExtensionLineCount() == 1 ? 2 : 1;
  numbers[1] = 2;
  selected[0] = !isReversed;
  selected[1] = isReversed;
}

HRESULT LegacyDimension::ExtensionLine(int k, LegacyExtensionLine& line) const {
  if (k < 1 || k > ExtensionLineCount()) return E_FAIL;
  // A single line counts as the second one and takes its foot, end, visibility and settings from
  // there.
  const bool isFirst = k == 1 && ExtensionLineCount() == 2;
  const double scale = LegacyDisplay::Current().Scale();
  const Side& side = sides_[isFirst ? 0 : 1];
  line.number = isFirst ? 1 : 2;
  line.shown = kind_->isLineShown[isFirst ? 0 : 1];
  line.foot = isFirst ? points_.Pt1LDR : points_.Pt2LDR;
  line.gap = side.gap.value_or(Style().gap);
  line.overrun = side.overrun.value_or(Style().overrun);

  const QORMathPoint2D& end = isFirst ? points_.Pt1LDC : points_.Pt2LDC;
  const double length = line.foot.DistanceTo(end), overrun = line.overrun / scale, least = GetDrwTolerance(DrwLength);
  double gap = line.gap / scale;
  // The early returns below leave a line of no length at the end of the dimension line, not an
  // unset one.
  line.start = line.end = end;
  // With a gap as long as the whole line nothing of it would be left, or it would run backwards.
  if (length <= gap + least) {
    if (length <= least) return S_OK;  // the dimension line meets the element
    // An arrow that is just beside it needs what leads on to it.
    gap = 0;
  }
  if (Head().extensionKind == LegacyArcExtensions) {
    const QORMathPoint2D& centre = (isFirst ? arcs_->circle1 : arcs_->circle2)[2];
    const double radius = line.foot.DistanceTo(centre);
    // Around so small a circle the gap and overrun would become angles of many turns.
    if (radius <= length / 1e6) return S_OK;
    // The sign of the cross product picks the shorter way round from foot to end, so that the gap
    // leads towards the end and the overrun beyond it. Lengths become angles by the radius: a gap
    // of 2 at radius 50 turns by 0.04.
    const double sense = Cross(line.foot - centre, end - centre) < 0 ? -1 : 1;
    line.start = line.foot.Rotated(centre, sense * gap / radius);
    line.end = end.Rotated(centre, sense * overrun / radius);
  } else {
    // The tests above leave only feet that lie farther than the tolerance from the end, so this
    // direction exists.
    const QORMathDirection2D along(end - line.foot);
    line.start = line.foot + gap * along;
    line.end = end + overrun * along;
  }
  return S_OK;
}

// The number is that of the line, not its place in the count: a single extension line is set with
// 2.
void LegacyDimension::SetExtensionLine(int number, double gap, double overrun) {
  if (number < 1 || number > 2 || !std::isfinite(gap) || !std::isfinite(overrun)) return;
  sides_[number - 1].gap = gap;
  sides_[number - 1].overrun = overrun;
  layout_.reset();
}

void LegacyDimension::SetInterruptions(int number, const std::vector<QORMathPoint2D>& ends) {
  if (number == 1 || number == 2)
    ChangeExtra(
        ends, [&](auto& extras) -> auto& { return extras.sides[number - 1].interruptions; });
}

void LegacyDimension::SetFunnel(int number, bool on) {
  if (number == 1 || number == 2)
    ChangeExtra(
        on, [&](auto& extras) -> auto& { return extras.sides[number - 1].hasFunnel; });
}

void LegacyDimension::SetCut(const Cut& given) {
  Cut cut = given;
  int numbers[2], selected[2];
  ExtensionLineOrder(numbers, selected);
  // The caller counts ends as they were selected, the extras as they lie on the line. With the
  // second element selected first, end 1 is kept as 2 and the other way round; 0 stays.
  if (cut.end != 0 && !selected[0]) cut.end = cut.end == 1 ? 2 : 1;
  ChangeExtra(
      cut, [](auto& extras) -> auto& { return extras.cut; });
}

void LegacyDimension::SetSymbol(int line, int code) {
  if (line >= 1 && line <= 3) Change(symbols_[line - 1], code);
}

int LegacyDimension::Symbol(int line) const { return line >= 1 && line <= 3 ? symbols_[line - 1] : 0; }

bool LegacyDimension::SetInnerSymbol(int end, int code) {
  // An unchanged code keeps the present layout.
  if (end < 1 || end > 2 || GetExtras().innerSymbols[end - 1] == code) return false;
  ChangeExtra(
      code, [&](auto& extras) -> auto& { return extras.innerSymbols[end - 1]; });
  return true;
}

HRESULT LegacyDimension::SetParameter(const char* name, int count, const int* values) {
  // Names are compared at eight characters, filled up with blanks.
  const std::string known = LegacyName(name, 8);
  if (known == "SCHSYM  ") return S_OK;  // how false values are marked: nothing of it is drawn
  if (known != "SPROLO  " || count != 4 || !values) return E_INVALIDARG;
  // Equal values return before the look is copied, so it stays shared and the layout stays valid.
  if (std::equal(values, values + count, Style().reachesCentre)) return S_OK;
  const auto look = std::make_shared<Look>(*look_);  // other dimensions may share the present one
  std::copy_n(values, count, look->style.reachesCentre);
  look_ = look;
  // The changed look may equal that of another dimension, and then takes its place.
  ShareLook();
  layout_.reset();
  return S_OK;
}

int LegacyDimension::ItemCount(int family) const {
  const LegacyDimensionLayout& layout = Layout();
  return static_cast<int>(family == 1 ? layout.line.size() : family == 2 ? layout.extensionLines.size() : 0);
}

bool LegacyDimension::Item(int family, int index, LegacyDimensionItem& item) const {
  // An unknown family has a count of 0, so it ends here too.
  if (index < 1 || index > ItemCount(family)) return false;
  item = (family == 1 ? Layout().line : Layout().extensionLines)[index - 1];
  return true;
}

// On failure and for a line the array is null and the count 0, and the parameters aren't touched.
HRESULT LegacyCurveValues(QORPCurve* curve, double*& values, int& count, double parameters[3]) {
  values = nullptr;
  count = 0;
  if (!curve) return E_INVALIDARG;
  if (curve->IsAKindOf("QORPLine")) return S_FALSE;
  // 64 equal steps with both ends; i = 32 takes the middle parameter. The steps are equal in the
  // parameter, not in length along the curve.
  constexpr int pointCount = 65;
  const QORCrvLimits limits = curve->GetLimits();
  const double low = limits.GetLow().GetParam(), high = limits.GetHigh().GetParam();
  auto points = std::make_unique<double[]>(2 * pointCount);  // the curve may fail on the way
  for (int i = 0; i < pointCount; ++i)
    curve->EvalUV(low + (high - low) * i / (pointCount - 1)).GetCoord(&points[2 * i]);
  parameters[0] = low;
  parameters[1] = high;
  parameters[2] = QORDynCreateMassProperties1D(curve, low, high);
  // Given away only after the last call to the curve, so that the array is freed if one of them
  // throws.
  values = points.release();
  count = 2 * pointCount;
  return S_OK;
}
