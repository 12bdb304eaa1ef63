/*
 * Holds the content of texts, tolerance frames, datum symbols and balloons, and works out their
 * size, corners and leader starts. Segments and boxes copy font number, height, pitch and spacing
 * from the container's standard when they are added; later measuring looks up only the font of the
 * graphism again. Nothing of the layout is cached: segments give lines and boxes give rows, from
 * these come the frame and the extent around the anchor, and InView turns the result into drawing
 * coordinates with the shared LegacyDisplay. PlaceNext acts on the next insertion, so it has to
 * come before the addition it is meant for.
 */
#include "host/legacy/text.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>

#include "host/legacy/blocks.h"
#include "host/legacy/frame.h"
#include "host/legacy/standard.h"
#include "host/standard/fonts.h"

namespace {

// Any other placement code puts the segment behind its neighbour.
constexpr int Before = 3;                  // placement of a new segment
constexpr double LineFactor = 1.4;         // distance of base lines to the height, where the standard gives none
constexpr double NormalWidth = 3.0 / 3.5;  // of a character, in heights
constexpr double Diagonal = 0.70710678118654752;

bool IsText(int kind) { return kind == LegacyText::Text || kind == LegacyText::TextWithLeader; }

// Parameters that a text keeps from its creation, and the kinds that do.
enum Kept { Anchor, Visualization, Scoring, HasFrame, FrameType, Justification };
struct KeptParameter {
  const char* name;
  bool texts, balloons, others;
};
// Indexed by Kept, so both must keep the same order. The names are padded to eight characters, the
// form in which LegacyName results are compared with them.
constexpr KeptParameter KeptValues[] = {
    {"SPTACT  ", true, true, true},   {"UVISUA  ", true, true, true},   {"USCWHO  ", true, true, false},
    {"UNBWHO  ", true, false, false}, {"UNMENC2 ", true, false, false}, {"SJUSTE  ", true, false, false},
};

// Where leaders may start on a frame: halves of its width and height from the middle. The tip of a flag is as long as
// half its height, and `flag` counts how often it is taken off.
struct FramePoint {
  // Zero is the middle, 1 the right or upper edge, -1 the left or lower one. AnchorPoints moves x
  // by flag times half the height.
  double x, y, flag = 0;
};
// The place in a list, from 1, is the code that AnchorPoints hands out, so reordering or inserting
// points changes the meaning of codes.
const std::vector<FramePoint>& FramePoints(int frame) {
  static const std::vector<FramePoint> none = {{-1, 0}, {1, 0}};
  static const std::vector<FramePoint> rectangle = {{-1, 1}, {0, 1},   {1, 1},  {-1, 0},
                                                    {1, 0},  {-1, -1}, {0, -1}, {1, -1}};
  static const std::vector<FramePoint> circle = {{-1, 0}, {-Diagonal, Diagonal}, {0, 1},  {Diagonal, Diagonal},
                                                 {1, 0},  {Diagonal, -Diagonal}, {0, -1}, {-Diagonal, -Diagonal}};
  static const std::vector<FramePoint> diamond = {{-1, 0}, {-.5, .5}, {0, 1},  {.5, .5},
                                                  {1, 0},  {.5, -.5}, {0, -1}, {-.5, -.5}};
  static const std::vector<FramePoint> triangle = {{-1, -1}, {-.5, 0}, {0, 1}, {.5, 0}, {1, -1}, {0, -1}};
  // The tip takes half the height off the right end: the corners lose all of it (-1), and the
  // middles of the upper and lower edge move left by half as much (-.5) to stay centred on what
  // remains.
  static const std::vector<FramePoint> rightFlag = {{-1, 1}, {0, 1, -.5}, {1, 1, -1},   {-1, 0},
                                                    {1, 0},  {-1, -1},    {0, -1, -.5}, {1, -1, -1}};
  // Both ends are round here, so the corners move inwards from either side and the middles stay
  // where they are.
  static const std::vector<FramePoint> oblong = {{-1, 1, 1}, {0, 1},      {1, 1, -1}, {-1, 0},
                                                 {1, 0},     {-1, -1, 1}, {0, -1},    {1, -1, -1}};
  switch (frame) {
    case LegacyNoFrame:
      return none;
    case LegacyCircle:
    case LegacyScoredCircle:
      return circle;
    case LegacyDiamond:
      return diamond;
    case LegacyTriangle:
      return triangle;
    case LegacyRightFlag:
      return rightFlag;
    case LegacyOblong:
      return oblong;
    default:
      return rectangle;
  }
}

}  // namespace

// One object for the whole process. InView reads it for every point, so a change shows in the next
// result of each text.
LegacyDisplay& LegacyDisplay::Current() {
  static LegacyDisplay display;
  return display;
}

LegacyText::LegacyText(int kind, const LegacyParameters& standard) : kind_(kind) {
  for (int i = 0; i < static_cast<int>(std::size(KeptValues)); ++i) {
    const KeptParameter& kept = KeptValues[i];
    // A text keeps all six values, a balloon the first three, other kinds only the first two.
    if (IsText(kind) ? kept.texts : kind == Balloon ? kept.balloons : kept.others)
      parameters_[i] = standard.Integer(kept.name);
  }
}

void LegacyText::Place(double x, double y, double radians) { x_ = x, y_ = y, angle_ = radians; }
void LegacyText::Position(double& x, double& y, double& radians) const { x = x_, y = y_, radians = angle_; }

// ---------------------------------------------------------------------------------------------------------------
// Content

// With the characters that the standard asks for now.
LegacySegment LegacyText::NewSegment(const char* utf8, int bytes) const {
  // Needs a container; the callers check for one. Null or a byte count below 1 gives empty text.
  LegacySegment segment;
  segment.bytes.assign(utf8 ? utf8 : "", utf8 && bytes > 0 ? bytes : 0);
  const LegacyStandard& standard = *GetContainer()->Standard();
  const LegacyParameters& parameters = standard.Parameters();
  // Graphisms are numbered from 1, so a smaller value falls back to the first.
  segment.font = std::max(parameters.Integer("UGRPRG  "), 1);
  segment.height = parameters.Real("IAFHAU  ");
  // A text with placed segments does not use the standard's line distance: at height 3.5 its pitch
  // is 1.4 * 3.5 = 4.9.
  segment.pitch = IsText(kind_) && !isPlaced_ ? parameters.Real("UPACLN  ") : LineFactor * segment.height;
  LegacyGraphism graphism;
  if (parameters.Integer("UVUTLF  ") != 1) {
    // Turns an absolute character width into a ratio to the normal one: width 3 at height 3.5
    // gives 3 / (3 / 3.5 * 3.5) = 1. A height of 0 would divide by zero, hence the fixed 1.
    segment.ratio = segment.height > 0 ? parameters.Real("IAFLAR  ") / (NormalWidth * segment.height) : 1.0;
    // Ratio and spacing come either both from the parameters or both from the graphism. If that is
    // unknown, the segment keeps its initial values.
    segment.spacing = parameters.Real("UVUWVP  ");
  } else if (standard.ReadGraphism(segment.font, graphism)) {
    segment.ratio = graphism.WidthRatio();
    segment.spacing = graphism.GSPICA;
  }
  return segment;
}

int LegacyText::Find(int line, int segment) const {
  for (std::size_t i = 0; i < segments_.size(); ++i)
    if (segments_[i].line == line && --segment == 0) return static_cast<int>(i);
  return -1;
}

// Keeps segments_ sorted by line, on which the search for the start of the next line relies.
void LegacyText::Insert(int line, int segment, int placement, bool newLine, LegacySegment added) {
  // Offset and alignment are used up here, also by the first segment, so that they do not carry
  // over to a later one.
  added.offset = std::exchange(nextOffset_, {});
  // The offset then marks the right end of the segment, so its start moves left by the measured
  // width.
  if (std::exchange(nextAlignment_, BeginsThere) == EndsThere) added.offset.x -= Width(added);
  if (segments_.empty()) {
    segments_.push_back(std::move(added));
    return;
  }
  int neighbour = Find(line, segment);
  if (neighbour < 0) {
    // An unknown neighbour means behind the last segment, or on a new line below it.
    neighbour = static_cast<int>(segments_.size()) - 1;
    placement = 1;
  }
  auto at = segments_.begin() + neighbour;
  added.line = at->line;
  if (newLine) {
    ++added.line;
    at = std::find_if(at, segments_.end(), [&added](const LegacySegment& next) { return next.line >= added.line; });
    for (auto below = at; below != segments_.end(); ++below) ++below->line;
  } else if (placement != Before) {
    ++at;
  }
  segments_.insert(at, std::move(added));
}

void LegacyText::AddText(const char* utf8, int bytes) { AddText(1, 1, Before, false, utf8, bytes); }

void LegacyText::AddText(int line, int segment, int placement, bool newLine, const char* utf8, int bytes) {
  if (GetContainer()) Insert(line, segment, placement, newLine, NewSegment(utf8, bytes));
}

void LegacyText::AddNumber(int line, int segment, int placement, bool newLine, double value) {
  if (!GetContainer()) return;
  // The text shows six significant digits, while the number keeps its full value for IntegerValue:
  // 1234567 reads "1.23457e+06".
  const QORString text = QORNumText("%g", value);
  LegacySegment added = NewSegment(text.data(), static_cast<int>(text.size()));
  added.isNumber = true;
  added.number = value;
  Insert(line, segment, placement, newLine, std::move(added));
}

void LegacyText::PlaceNext(double dx, double dy, Alignment alignment) {
  // Holds for the whole text, not just the next segment: GetExtent then goes by the offsets
  // instead of lines and anchor code, and a text loses its frame.
  isPlaced_ = true;
  nextOffset_ = {dx, dy};
  nextAlignment_ = alignment;
}

// Only the characters change; font, height, line and offset stay. The segment no longer counts as
// a number, so IntegerValue gives 0 for it.
HRESULT LegacyText::ReplaceText(int line, int segment, const char* utf8, int bytes) {
  const int present = Find(line, segment);
  if (present < 0) return E_FAIL;
  segments_[present].bytes.assign(utf8 ? utf8 : "", utf8 && bytes > 0 ? bytes : 0);
  segments_[present].isNumber = false;
  return S_OK;
}

int LegacyText::IntegerValue(int line, int segment) const {
  const int present = Find(line, segment);
  if (present < 0 || !segments_[present].isNumber) return 0;
  const double number = segments_[present].number;
  // Cuts towards zero, 2.9 to 2 and -2.9 to -2. The conversion is undefined beyond the range of
  // int, so such values, and NaN, give 0.
  return std::abs(number) < 2147483648.0 ? static_cast<int>(number) : 0;
}

void LegacyText::AddBox(int content, int row, int kind, int first, int second, const char* utf8, int bytes) {
  if (GetContainer()) boxes_.push_back({content, row, kind, first, second, NewSegment(utf8, bytes)});
}

void LegacyText::SetLeader(int index, int mode, const std::vector<QORMathPoint2D>& points, int anchor,
                           const QORMathPoint2D& p, const QORMathPoint2D& q) {
  if (index < 1 || !GetContainer()) return;
  // Leaders left out in between are created with their initial values, so that an index stays
  // valid in any order of calls.
  if (index > static_cast<int>(leaders_.size())) leaders_.resize(index);
  const int symbol = kind_ == DatumFeature ? GetContainer()->Standard()->Parameters().Integer("SNMSC2  ") : 0;
  // Replaces the whole leader including its symbol, so SetLeaderSymbol has to follow this call,
  // not precede it.
  leaders_[index - 1] = {mode, anchor, symbol, p, q, points};
}

// Font numbers mean something only within one standard. Each is looked up in the former one and
// replaced by the number of an equal graphism in the present one; if either step fails, the number
// stays.
void LegacyText::TakeGraphisms(const LegacyStandard& former, LegacyStandard& present) {
  const auto take = [&](int& font) {
    LegacyGraphism graphism;
    if (!former.ReadGraphism(font, graphism)) return;
    if (const int number = present.FindOrAddGraphism(graphism)) font = number;
  };
  for (LegacySegment& segment : segments_) take(segment.font);
  for (LegacyBox& box : boxes_) take(box.text.font);
}

void LegacyText::SetLeaderSymbol(int index, int code) {
  if (index >= 1 && index <= static_cast<int>(leaders_.size())) leaders_[index - 1].symbol = code;
}

// Only the anchor and the justification can be set later; other names are ignored.
void LegacyText::SetParameter(const char* name, int value) {
  for (const int settable : {Anchor, Justification})
    if (LegacyName(name, 8) == KeptValues[settable].name) parameters_[settable] = value;
}

int LegacyText::ParameterValue(const char* name) const {
  for (std::size_t i = 0; i < std::size(KeptValues); ++i)
    if (LegacyName(name, 8) == KeptValues[i].name) return parameters_[i];
  return 0;
}

// ----------------------------------------------------------------------------------------------------------------
// Layout

double LegacyText::Width(const LegacySegment& segment) const {
  // Without a container or a known graphism its initial fontIndex of -1 is used, so the text can
  // still be measured.
  LegacyGraphism graphism;
  if (GetContainer()) GetContainer()->Standard()->ReadGraphism(segment.font, graphism);
  const QORUnicodeString characters = ReadLegacyCharacters(segment.bytes);
  return QORMeasureText(graphism.fontIndex, characters, segment.height, segment.ratio, segment.spacing);
}

// Spacing is a part of the height: 0.2 at height 3.5 gives 0.7.
double LegacyText::SpacingBefore(const LegacySegment& segment) { return segment.spacing * segment.height; }

// The lines point into segments_ and are good only until that changes. Base lines are measured
// downwards from the top of the text.
std::vector<LegacyText::Line> LegacyText::GetLines() const {
  std::map<int, Line> numbered;
  for (const LegacySegment& segment : segments_) {
    Line& line = numbered[segment.line];
    // No spacing before the first segment of a line that has a width.
    line.width += Width(segment) + (line.width > 0 ? SpacingBefore(segment) : 0);
    line.height = std::max(line.height, segment.height);
    line.gap = std::max(line.gap, segment.pitch - segment.height);
    line.segments.push_back(&segment);
  }
  std::vector<Line> lines;
  for (auto& [number, line] : numbered) {
    // The larger gap of two neighbouring lines separates them. Two lines of height 3.5 and pitch
    // 4.9 have gaps of 1.4, hence base lines at 3.5 and 4.9 + 3.5 = 8.4.
    const double top = lines.empty() ? 0 : lines.back().baseLine + std::max(lines.back().gap, line.gap);
    line.baseLine = top + line.height;
    lines.push_back(std::move(line));
  }
  return lines;
}

double LegacyText::Width(const LegacyBox& box) const {
  const double height = box.text.height;
  if (box.content == LegacyBox::Characteristic) return 2 * height;
  // One height of margin in all, and one more for each sign: a text 10 wide at height 3.5 with a
  // diameter sign takes 10 + 2 * 3.5 = 17.
  return Width(box.text) + height * (1 + box.HasDiameterSign() + box.HasModifier());
}

// Boxes of a tolerance frame: side by side in a row, rows below each other.
std::map<int, LegacyText::Size> LegacyText::GetRows() const {
  std::map<int, Size> rows;
  for (const LegacyBox& box : boxes_) {
    Size& row = rows[box.row];
    row.width += Width(box);
    row.height = std::max(row.height, 2 * box.text.height);
  }
  return rows;
}

LegacyText::Size LegacyText::SizeOfRows() const {
  Size size = {0, 0};
  for (const auto& [number, row] : GetRows()) {
    size.width = std::max(size.width, row.width);
    size.height += row.height;
  }
  return size;
}

LegacyText::Extent LegacyText::ExtentOfPlaced() const {
  // Starting from zero keeps the anchor itself inside: one segment at (5, 2), 10 wide and 3 high,
  // gives 0 to 15 across and 0 to 5 upwards.
  Extent extent = {0, 0, 0, 0};
  for (const LegacySegment& segment : segments_) {
    extent.left = std::min(extent.left, segment.offset.x);
    extent.right = std::max(extent.right, segment.offset.x + Width(segment));
    extent.bottom = std::min(extent.bottom, segment.offset.y);
    extent.top = std::max(extent.top, segment.offset.y + segment.height);
  }
  return extent;
}

// Decides where leaders may start, also for a tolerance frame, although GetFrame reports none for
// that.
int LegacyText::Frame() const {
  switch (kind_) {
    case ToleranceFrame:
      return LegacyRectangle;
    case DatumTarget:
      return LegacyScoredCircle;
    case DatumFeature:
      return LegacySquare;
    case Balloon:
      return LegacyCircle;
    default:
      return parameters_[HasFrame] == 2 && !isPlaced_ ? parameters_[FrameType] : LegacyNoFrame;
  }
}

LegacyFrame LegacyText::GetFrame() const {
  if (kind_ == ToleranceFrame) {  // its boxes are its frame
    const Size size = SizeOfRows();
    return {LegacyNoFrame, size.width, size.height, 0};
  }
  const std::vector<Line> lines = GetLines();
  if (lines.empty()) return {Frame(), 0, 0, 0};
  const double width = std::ranges::max(lines, {}, &Line::width).width, height = lines.back().baseLine;
  // The line of a scored circle runs between two lines of text.
  const std::size_t upper = (lines.size() + 1) / 2;
  // Measured upwards from the last base line. With base lines at 3.5 and 8.4 and the second line's
  // top at 4.9, the middle of the gap is 4.2 and the result 8.4 - 4.2 = 4.2. With an odd count the
  // extra line stands above; a single line gives 0.
  const double below = upper < lines.size() ? height - (lines[upper - 1].baseLine + lines[upper].GetTop()) / 2 : 0;
  return {Frame(), width, height, segments_.front().height, below};
}

LegacyText::Extent LegacyText::GetExtent() const {
  if (isPlaced_) return ExtentOfPlaced();
  const LegacyFrame size = GetFrame();
  // Anchor points are numbered column by column from the top left.
  const int anchor = std::clamp(parameters_[Anchor], 1, 9) - 1;
  const double left = -size.width * (anchor / 3) / 2;
  const double top = size.height * (anchor % 3) / 2;
  return {left, left + size.width, top - size.height, top};
}

QORMathPoint2D LegacyText::InView(double x, double y) const {
  const LegacyDisplay& display = LegacyDisplay::Current();
  // Scaled before it is turned, so that the two display factors act along the text's own axes. The
  // anchor is not scaled.
  const QORMathVector2D offset(x * display.diagonal[0] / display.Scale(), y * display.diagonal[1] / display.Scale());
  const QORMathPoint2D anchor(x_, y_);
  return (anchor + offset).Rotated(anchor, angle_);
}

// From the upper left corner along the upper edge, then back along the lower one, as seen before
// turning.
void LegacyText::Box(QORMathPoint2D q[4]) const {
  const Extent extent = GetExtent();
  q[0] = InView(extent.left, extent.top);
  q[1] = InView(extent.right, extent.top);
  q[2] = InView(extent.right, extent.bottom);
  q[3] = InView(extent.left, extent.bottom);
}

// The rows of a tolerance frame differ in length. Where two meet, the longer one counts.
double LegacyText::WidthOfRows(double depth) const {
  constexpr double rounding = 1e-6;
  double width = 0, top = 0;
  for (const auto& [number, row] : GetRows()) {
    // The margin lets a depth on a border belong to both rows despite rounding; a depth outside
    // all rows gives 0.
    if (depth > top - rounding && depth < top + row.height + rounding) width = std::max(width, row.width);
    top += row.height;
  }
  return width;
}

// Writes at most `room` points with their codes and returns how many there are.
int LegacyText::AnchorPoints(QORMathPoint2D* points, int* codes, int room) const {
  const Extent extent = GetExtent();
  const double halfHeight = (extent.top - extent.bottom) / 2;
  int count = 0;
  for (const FramePoint& point : FramePoints(Frame())) {
    if (count >= room) break;
    const double depth = halfHeight * (1 - point.y);
    const double width = kind_ == ToleranceFrame ? WidthOfRows(depth) : extent.right - extent.left;
    // For a right flag from 0 to 20 and 10 high, the upper right point {1, 1, -1} lies at 10 * 2 -
    // 5 = 15.
    points[count] = InView(extent.left + width / 2 * (1 + point.x) + halfHeight * point.flag, extent.top - depth);
    codes[count] = count + 1;
    ++count;
  }
  return count;
}

// ---------------------------------------------------------------------------------------------------------------
// Storage

// One walk serves both ways: the text is constant when it is written.
template <class Block, class Self>
void LegacyText::Transfer(Block& block, Self& text) {
  const auto point = [](Block& block, auto& point) { block(point.x), block(point.y); };
  const auto segment = [point](Block& block, LegacySegment& segment) {
    block(segment.line), block(segment.font), block(segment.height), block(segment.pitch), block(segment.ratio);
    block(segment.spacing), block(segment.isNumber), block(segment.number), block(segment.bytes);
    point(block, segment.offset);
  };
  block(text.kind_), block(text.x_), block(text.y_), block(text.angle_), block(text.parameters_), block(text.variant_);
  block(text.roughness_);
  block(text.isPlaced_);
  block.List(text.segments_, segment);
  block.List(text.boxes_, [segment](Block& block, LegacyBox& box) {
    block(box.content), block(box.row), block(box.kind), block(box.first), block(box.second);
    segment(block, box.text);
  });
  block.List(text.leaders_, [point](Block& block, LegacyLeader& leader) {
    block(leader.mode), block(leader.anchor), block(leader.symbol);
    point(block, leader.p), point(block, leader.q);
    block.List(leader.points, point);
  });
}

void LegacyText::Save(LegacyBlockWriter& block) const { Transfer(block, *this); }
void LegacyText::Load(LegacyBlockReader& block) {
  Transfer(block, *this);
  // Lines follow each other, so there are no more of them than segments.
  const auto isLine = [this](const LegacySegment& segment) {
    return segment.line >= 1 && segment.line <= static_cast<int>(segments_.size());
  };
  // Insert counts line numbers up, so one near the limit of int could overflow. Its own insertions
  // raise the highest line by at most one for each segment added.
  if (!std::ranges::all_of(segments_, isLine)) block.Refuse();
}
