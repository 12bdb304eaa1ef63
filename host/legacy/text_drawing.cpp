/*
 * Turns a legacy text into the polylines, character runs, leaders and end symbols that a display
 * draws. One short-lived Drawer does the work: the visibility parameter decides between contents,
 * a bare box or neither, the kind of text picks the layout, and the leaders come last. Layout is
 * reckoned in paper lengths from the anchor; points go through InView on their way into the
 * drawing, and sizes of characters and symbols are divided by the display scale. Contents may fill
 * the outline themselves, and the box of the text stands in when they don't.
 */
#include "host/legacy/text_drawing.h"

#include <algorithm>
#include <cmath>
#include <map>

#include "host/legacy/frame.h"
#include "host/standard/end_symbols.h"
#include "host/standard/enums.h"
#include "host/standard/fonts.h"

namespace {

enum Scorings { Underlined = 2, StruckThrough, Overlined };
// Values of parameters_[5]; a line with another value starts at the left.
enum Justifications { Centred = 2, Right };

// The signs of characteristics: lines in a square from -1 to 1, and circles around its middle.
struct Sign {
  std::vector<std::vector<QORMathPoint2D>> lines;
  std::vector<double> radii;  // a negative one: only the upper half
};
// A code without a sign yields the empty one, for which DrawSign adds nothing. Both statics
// outlive the call, so the reference stays good.
const Sign& GetCharacteristic(int code) {
  const auto arrow = [](double x) {
    return std::vector<QORMathPoint2D>{{x - .7, -.8}, {x + .7, .8}, {x + .26, .56}, {x + .7, .8}, {x + .52, .33}};
  };
  static const std::map<int, Sign> signs = {
      {1, {{{{-.8, 0}, {.8, 0}}}, {-.8}}},                                              // profile of a surface
      {2, {{}, {-.8}}},                                                                 // profile of a line
      {3, {{{{-1, -.5}, {.5, -.5}, {1, .5}, {-.5, .5}, {-1, -.5}}}, {}}},               // flatness
      {4, {{{{-1, 0}, {1, 0}}}, {}}},                                                   // straightness
      {5, {{{{-1, -.8}, {-.2, .8}}, {{.2, -.8}, {1, .8}}}, {.5}}},                      // cylindricity
      {6, {{}, {.8}}},                                                                  // roundness
      {10, {{{{1, -.7}, {-1, -.7}, {.6, .8}}}, {}}},                                    // angularity
      {11, {{{{-.7, -.8}, {0, .8}}, {{0, -.8}, {.7, .8}}}, {}}},                        // parallelism
      {12, {{{{-1, -.8}, {1, -.8}}, {{0, -.8}, {0, .8}}}, {}}},                         // perpendicularity
      {13, {{{{-1, 0}, {1, 0}}, {{0, -1}, {0, 1}}}, {.6}}},                             // position
      {14, {{}, {.8, .4}}},                                                             // concentricity
      {15, {{{{-.6, .5}, {.6, .5}}, {{-1, 0}, {1, 0}}, {{-.6, -.5}, {.6, -.5}}}, {}}},  // symmetry
      {20, {{arrow(-.3), arrow(.3), {{-1, -.8}, {-.4, -.8}}}, {}}},                     // total runout
      {21, {{arrow(0)}, {}}},                                                           // runout
  };
  static const Sign none;
  const auto found = signs.find(code);
  return found == signs.end() ? none : found->second;
}

// The letters belong to the codes 30 to 35 in their order: 32 gives letters[2], an S. Other codes
// give a question mark.
std::string GetModifier(int code) {
  constexpr std::string_view letters = "MLSPFT";
  constexpr int first = 30;
  return {code >= first && code < first + static_cast<int>(letters.size()) ? letters[code - first] : '?'};
}
constexpr char16_t DiameterSign = 0x2300;

}  // namespace

// Works in paper lengths from the anchor.
class LegacyText::Drawer {
 public:
  explicit Drawer(const LegacyText& text) : text_(text) {}

  // A boxed text shows its box instead of its characters and a hidden one shows neither, but both
  // still get an outline and their leaders. The test for an empty outline has to follow
  // DrawContent, which may have filled it. The result is moved out, so a Drawer serves for one
  // call.
  LegacyTextDrawing Draw() {
    const int shown = text_.ParameterValue("UVISUA  ");
    if (shown == TextBoxBox) drawing_.lines.push_back(GetBox());
    if (shown != TextBoxBox && shown != TextBoxHide) DrawContent();
    if (drawing_.outline.empty()) drawing_.outline.push_back(GetBox());
    for (const LegacyLeader& leader : text_.leaders_) DrawLeader(leader);
    return std::move(drawing_);
  }

 private:
  void Line(std::initializer_list<QORMathPoint2D> points) {
    std::vector<QORMathPoint2D>& line = drawing_.lines.emplace_back();
    for (const QORMathPoint2D& point : points) line.push_back(text_.InView(point.x, point.y));
  }
  void Arc(const QORMathPoint2D& centre, double radius, double from, double to) {
    std::vector<QORMathPoint2D>& line = drawing_.lines.emplace_back();
    constexpr int steps = 48;
    for (int i = 0; i <= steps; ++i) {
      const double angle = from + (to - from) * i / steps;
      line.push_back(text_.InView(centre.x + radius * std::cos(angle), centre.y + radius * std::sin(angle)));
    }
  }
  void Write(const QORUnicodeString& characters, const LegacySegment& look, double x, double y) {
    if (characters == " " || characters.IsNull()) return;
    LegacyGraphism graphism;
    text_.GetContainer()->Standard()->ReadGraphism(look.font, graphism);
    const double scale = LegacyDisplay::Current().Scale();
    // A step of one paper length carries angle and mirrors into the direction. In the view it is
    // 1/scale long, so the factor makes it a unit vector: at scale 2, 0.5 * 2 = 1. MakeReadable
    // relies on that length.
    const QORMathPoint2D start = text_.InView(x, y), next = text_.InView(x + 1, y);
    const double width = QORMeasureText(graphism.fontIndex, characters, look.height, look.ratio, look.spacing);
    drawing_.texts.push_back({characters, graphism.fontIndex, start, (next - start) * scale, look.height / scale,
                              width / scale, look.ratio, look.spacing});
  }
  // Half a turn about its middle, for a text that would stand upside down on the sheet: 1.6 would read 9.1 there.
  static void MakeReadable(LegacyTextPiece& text) {
    const QORMath2x2Matrix onSheet = QORMath2x2Matrix::Rotation(LegacyDisplay::Current().radians);
    if (IsReadable(onSheet * text.direction)) return;
    const QORMathVector2D up = Turned(text.direction);
    // The start moves to the opposite corner, so that the reversed text covers the same rectangle:
    // one 4 wide and 1 high that ran left from (0, 0), with its top towards -y, now starts at (-4,
    // -1) and runs right. This needs the old direction and so comes before the reversal.
    text.start = text.start + text.width * text.direction + text.height * up;
    text.direction = -text.direction;
  }

  // ---- Contents

  std::vector<QORMathPoint2D> GetBox() const {
    QORMathPoint2D corners[4];
    text_.Box(corners);
    return {corners[0], corners[1], corners[2], corners[3], corners[0]};
  }

  void DrawContent() {
    if (text_.kind_ == ToleranceFrame)
      DrawRows();
    else if (text_.isPlaced_)
      DrawRoughness();
    else
      DrawLines();
    DrawFrame();
  }

  void DrawLines() {
    const bool isText = text_.kind_ == Text || text_.kind_ == TextWithLeader;
    const int justification = isText ? text_.parameters_[5] : Centred;
    const std::vector<LegacyText::Line> lines = text_.GetLines();
    if (lines.empty()) return;
    const double widest = std::ranges::max(lines, {}, &LegacyText::Line::width).width;
    const Extent extent = text_.GetExtent();
    const QORMathPoint2D content = text_.GetFrame().content;
    // Base lines count downwards from the top of the first line, so the last one added to the
    // lower edge of the content gives that top. The last line then stands exactly on the edge.
    const double left = extent.left + content.x, top = extent.bottom + content.y + lines.back().baseLine;
    for (const LegacyText::Line& line : lines) {
      // Where the widest line is 10, one of 6 has 4 beside it: it moves right by 2 when centred,
      // by 4 when set to the right, and otherwise not at all.
      const double beside = widest - line.width, baseLine = top - line.baseLine;
      double x = left + (justification == Centred ? beside / 2 : justification == Right ? beside : 0);
      DrawScoring(x, line.width, baseLine, line.height);
      for (const LegacySegment* segment : line.segments) {
        if (segment != line.segments.front()) x += SpacingBefore(*segment);
        Write(ReadLegacyCharacters(segment->bytes), *segment, x, baseLine);
        x += text_.Width(*segment);
      }
    }
  }

  // Drawn once for a whole line of text, not for its segments. With a height of 5 it stands 1
  // below the base line, or 2.5 or 6 above it; other codes draw nothing.
  void DrawScoring(double x, double width, double baseLine, double height) {
    const int scoring = text_.parameters_[2];
    if (scoring < Underlined || scoring > Overlined) return;
    const double above = scoring == Underlined ? -0.2 : scoring == StruckThrough ? 0.5 : 1.2;
    const double y = baseLine + above * height;
    Line({{x, y}, {x + width, y}});
  }

  void DrawRows() {
    const Extent extent = text_.GetExtent();
    QORMathPoint2D corner(extent.left, extent.top);  // the lower left one of the next box
    int row = -1;
    for (const LegacyBox& box : text_.boxes_) {
      // A new row steps down by twice the text height of its first box, and the starting -1 makes
      // the first row do so too: from a top of 20 with heights of 5, the corners lie at 10 and 0.
      // Boxes of one row must follow each other, since a number that comes back later starts
      // another row.
      if (box.row != row) corner = {extent.left, corner.y - 2 * box.text.height};
      row = box.row;
      DrawBox(box, corner);
      corner.x += text_.Width(box);
    }
  }

  // The box is two text heights high and the text stands half a height above its lower side, so in
  // the middle. The rim also goes into the outline, which keeps Draw from adding the box of the
  // whole text there.
  void DrawBox(const LegacyBox& box, const QORMathPoint2D& corner) {
    const double height = box.text.height, right = corner.x + text_.Width(box), top = corner.y + 2 * height;
    Line({corner, {right, corner.y}, {right, top}, {corner.x, top}, corner});
    drawing_.outline.push_back(drawing_.lines.back());
    const QORMathVector2D toMiddle(height, height);
    if (box.content == LegacyBox::Characteristic)
      DrawSign(GetCharacteristic(box.second), corner + toMiddle, 0.7 * height);
    double x = corner.x + height / 2;
    const auto write = [&](const QORUnicodeString& characters, double room) {
      Write(characters, box.text, x, corner.y + height / 2);
      x += room;
    };
    if (box.HasDiameterSign()) write(DiameterSign, height);
    write(ReadLegacyCharacters(box.text.bytes), text_.Width(box.text));
    // The circle's radius is 0.55 heights, so a centre 0.75 further on leaves a gap of 0.2 behind
    // the text.
    if (box.HasModifier()) DrawModifier(box, {x + 0.75 * height, corner.y + height});
  }

  // A letter in a circle, between the text and the side of the box.
  void DrawModifier(const LegacyBox& box, const QORMathPoint2D& centre) {
    const double height = box.text.height;
    Arc(centre, 0.55 * height, 0, 2 * QORPI);
    LegacySegment letter = box.text;
    letter.height *= 0.7;
    letter.bytes = GetModifier(box.second);
    Write(letter.bytes, letter, centre.x - text_.Width(letter) / 2, centre.y - 0.35 * height);
  }

  void DrawSign(const Sign& sign, const QORMathPoint2D& middle, double size) {
    for (const std::vector<QORMathPoint2D>& points : sign.lines) {
      std::vector<QORMathPoint2D>& line = drawing_.lines.emplace_back();
      for (const QORMathPoint2D& point : points)
        line.push_back(text_.InView(middle.x + size * point.x, middle.y + size * point.y));
    }
    for (const double radius : sign.radii) Arc(middle, size * std::abs(radius), 0, radius < 0 ? QORPI : 2 * QORPI);
  }

  // The symbol font has its sign in the place of a letter.
  bool IsPerpendicularLay(const LegacySegment& segment) const {
    LegacyGraphism graphism;
    QORUnicodeString symbolFont;
    // The font has to match too: a t in another one stays a letter. The two lookups fill what the
    // last comparison reads, so they come first.
    return segment.bytes == "t" && text_.GetContainer()->Standard()->ReadGraphism(segment.font, graphism) &&
           SUCCEEDED(QORFontFromLibraryName("DSFT", symbolFont)) &&
           graphism.fontIndex == QORDrwFontList::sGetDrwFontList()->Index(symbolFont);
  }

  // A sign that stands on its tip: open, closed for a machined surface, with a circle for one that stays as it is. Its
  // line is at least as long as the words above and below it.
  void DrawRoughness() {
    // The sign grows with its first text and shrinks to the anchor point when there is none. A
    // height of 3.5 gives a unit of 10.5, the bend at about (6.06, 10.5) and the end of the short
    // arm at (-3.03, 5.25).
    const double unit = text_.segments_.empty() ? 0 : 3 * text_.segments_.front().height;
    const double slope = std::tan(QORPI / 6);
    const auto onArm = [&](double side, double height) {
      return QORMathPoint2D(side * slope * height * unit, height * unit);
    };
    constexpr double shortArm = 0.5, longArm = 1.0;
    const QORMathPoint2D bend = onArm(1, longArm);
    double end = bend.x + unit;
    for (const LegacySegment& segment : text_.segments_) {
      // The gaps from the line up to the text and from the text's top up to the line. The line
      // must span a text when both are less than its height: with the line at 10.5 and a height of
      // 3.5, a text at 12 gives 1.5 and -5 and counts, one at 0 gives -10.5 and 7 and does not.
      const double above = segment.offset.y - bend.y, below = -above - segment.height;
      if (std::max(above, below) < segment.height) end = std::max(end, segment.offset.x + text_.Width(segment));
    }
    Line({onArm(-1, shortArm), {0, 0}, bend, {end, bend.y}});
    constexpr int machined = 2, notMachined = 3;
    if (text_.roughness_ == machined) Line({onArm(-1, shortArm), onArm(1, shortArm)});
    // The circle inscribed in the triangle that the bar would close: its centre lies two thirds of
    // the way up and its radius is a third of the height, 3.5 and 1.75 for a unit of 10.5.
    if (text_.roughness_ == notMachined) Arc({0, unit * shortArm * 2 / 3}, unit * shortArm / 3, 0, 2 * QORPI);
    for (const LegacySegment& segment : text_.segments_)
      Write(IsPerpendicularLay(segment) ? u'\u22A5' : ReadLegacyCharacters(segment.bytes), segment, segment.offset.x,
            segment.offset.y);
    std::ranges::for_each(drawing_.texts, MakeReadable);
  }

  // ---- Frames and leaders

  void DrawFrame() {
    if (text_.isPlaced_) return;
    const Extent extent = text_.GetExtent();
    for (std::vector<QORMathPoint2D>& line : text_.GetFrame().Lines()) {
      for (QORMathPoint2D& point : line) point = text_.InView(extent.left + point.x, extent.bottom + point.y);
      drawing_.lines.push_back(line);
      drawing_.outline.push_back(std::move(line));
    }
  }

  bool IsBelowText(const QORMathPoint2D& point) const {
    QORMathPoint2D corners[4];
    text_.Box(corners);
    const QORMathVector2D across = corners[1] - corners[0], down = corners[3] - corners[0], to = point - corners[0];
    // Compares projections without dividing: 4 along a side of 10 gives 40, which lies between 0
    // and 100. This holds for turned boxes as well, and a point on the rim counts as outside.
    const auto isInside = [&to](const QORMathVector2D& side) { return to * side > 0 && to * side < side * side; };
    return isInside(across) && isInside(down);
  }

  // A triangle stands flat on its line, however the leader comes to it. One that runs along that is no surface.
  static QORMathVector2D StandOn(const LegacyLeader& leader, const QORMathVector2D& direction) {
    const QORMathVector2D along = leader.q - leader.p, across = Turned(along);
    const double towards = direction * across;
    constexpr double alongside = 1e-6;
    // The limit is relative to both lengths, so the size of the drawing does not matter. A line
    // whose ends coincide has a zero normal and is caught here too.
    if (std::abs(towards) <= alongside * direction.Norm() * across.Norm()) return direction;
    // Takes the normal on the side that the leader heads for: with a line along x and a direction
    // of (3, -4), it points to -y.
    return towards < 0 ? -across : across;
  }

  // From what it points at to its point of the text, or the nearest one.
  void DrawLeader(const LegacyLeader& leader) {
    if (leader.points.empty() || IsBelowText(leader.points.front())) return;
    constexpr int room = 16;
    QORMathPoint2D anchors[room];
    int codes[room];
    const int count = text_.AnchorPoints(anchors, codes, room);
    if (!count) return;
    std::vector<QORMathPoint2D> line = leader.points;
    const auto isNearer = [&](const QORMathPoint2D& a, const QORMathPoint2D& b) {
      return a.DistanceTo(line.back()) < b.DistanceTo(line.back());
    };
    // An anchor outside the list, such as 0, gives way to the one nearest to the leader's last own
    // point. Afterwards the line has at least two points, which the direction below needs.
    line.push_back(leader.anchor >= 1 && leader.anchor <= count
                       ? anchors[leader.anchor - 1]
                       : *std::min_element(anchors, anchors + count, isNearer));
    QORMathVector2D direction = line[0] - line[1];
    const int place = FindSizeOfLineSymbol(leader.symbol);
    if (place >= 0 && EndSymbols[leader.symbol].shape == TriangleSymbol) direction = StandOn(leader, direction);
    // When the first two points coincide there may be no direction to divide by; the line is then
    // drawn without a symbol.
    if (place >= 0 && direction.Norm() > 0 && text_.GetContainer()) {
      const LegacyParameters& standard = text_.GetContainer()->Standard()->Parameters();
      drawing_.symbols.push_back({leader.symbol, line[0], direction / direction.Norm(),
                                  standard.Real("SSYLO1", place) / LegacyDisplay::Current().Scale(),
                                  standard.Real("SSYAN1", place)});
    }
    drawing_.leaders.push_back(std::move(line));
  }

  const LegacyText& text_;
  LegacyTextDrawing drawing_;
};

LegacyTextDrawing LegacyText::Draw() const { return Drawer(*this).Draw(); }
