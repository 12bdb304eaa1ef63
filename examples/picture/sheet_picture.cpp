/*
 * Draws a sheet as SVG text and writes it to a file. DrawSheet gathers images, curves, threads and
 * annotations, and gives the one Picture the scale, angle and position of an object's view before
 * that object is drawn. The Draw functions break the objects up into polylines and letters in view
 * coordinates; Picture brings these onto the sheet and leaves out elements repeated within a
 * layer. Images come first, then the layers in order, and each annotation is visited again for
 * every layer. What is written later covers what was written before, so the order of calls decides
 * what stays visible.
 */
#include "examples/picture/sheet_picture.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <optional>
#include <sstream>
#include <unordered_set>

#include "examples/picture/letters.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/pictures.h"
#include "host/drawing/thread.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/drawing/visualization.h"
#include "host/features/parts.h"
#include "host/legacy/dimension_layout.h"
#include "host/legacy/text_drawing.h"
#include "host/standard/end_symbols.h"
#include "host/standard/fonts.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/kinds.h"
#include "interfaces/pictures.h"
#include "interfaces/text.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

namespace {

// --------------------------------------------------------------------------------------------------------------- Paper

struct Paper {
  // Millimetres, upright A0. It stays so if the sheet has no format to ask.
  double width = 841, height = 1189;
};

// As the drawing's standard lists it.
std::optional<Paper> FindPaper(const QORISheet_var& sheet, const QORUnicodeString& format) {
  // Without a standard the count stays 0 and the search ends empty. The standard's entries are
  // counted from 1.
  const QORIDftStandard_var standard = QORAnnModelToolbox::GetStandard(sheet);
  int type, count = 0;
  if (standard) standard->GetParameterType("SheetFormat", &type, &count);
  for (int i = 1; i <= count; ++i) {
    QORUnicodeString name;
    Paper paper;
    // The name is compared first, so sizes are read only for the entry that matches. If one of
    // them can't be read, the search goes on with a fresh Paper, and a half-read size never gets
    // out.
    if (SUCCEEDED(standard->GetStringValue("SheetFormat.Name", i, name)) && name == format &&
        SUCCEEDED(standard->GetDoubleValue("SheetFormat.Width", i, &paper.width)) &&
        SUCCEEDED(standard->GetDoubleValue("SheetFormat.Height", i, &paper.height)))
      return paper;
  }
  // Empty, so that the caller keeps the size it has worked out itself.
  return {};
}

Paper GetPaper(const QORISheet_var& sheet) {
  Paper paper;
  const QORIDftSheetFormat_var sheetFormat = sheet;
  QORIDftFormat_var format;
  if (!sheetFormat) return paper;
  const auto out = format.Receive();
  if (FAILED(sheetFormat->GetFormat(IID_QORIDftFormat, out)) || !format) return paper;
  // "A3 ISO": each size is half the one before.
  const std::string name = format->GetName().ConvertToChar();
  // The digit after the A counts the halvings. For "A3", 841 x 1189 becomes 594 x 841, then 420 x
  // 594, then 297 x 420: the halved long side becomes the new short side, so the paper stays
  // upright.
  for (int halvings = name.size() > 1 && name[0] == 'A' ? name[1] - '0' : 0; halvings > 0; --halvings)
    paper = {std::floor(paper.height / 2), paper.width};
  // A size listed by the standard goes before the calculated one.
  paper = FindPaper(sheet, format->GetName()).value_or(paper);
  const bool isLandscape = sheetFormat->GetFormatOrientation() == SheetLandscape;
  // Both sources may give the sides in the other order. An A3 of 297 x 420 on a landscape sheet
  // becomes 420 x 297; one that is already wide is left as it is.
  if (isLandscape != (paper.width > paper.height)) std::swap(paper.width, paper.height);
  return paper;
}

// ---------------------------------------------------------------------------------------------------------- Properties

struct Pen {
  std::string colour = "black";
  // Goes onto the paper unchanged: the scale of the view makes lines longer, not thicker.
  double width = 0.35;  // millimetres
  std::string dashes;   // lengths of strokes and gaps; empty: a full line
};

const Pen ThinPen{"black", 0.13, ""};  // of all that is no line of a part

std::string NameColour(unsigned red, unsigned green, unsigned blue) {
  std::ostringstream colour;
  colour << "rgb(" << red << ',' << green << ',' << blue << ')';
  return colour.str();
}

// The pen passed in holds the defaults. Colour, width and dashes are replaced one by one, each
// only if the object can tell it.
Pen GetPen(const QORBaseUnknown_var& object, Pen pen) {
  const QORIVisProperties_var properties = object;
  QORVisPropertiesValues values;
  // Both calls fill the same values, first for the whole object and then for its lines.
  if (properties)
    for (const QORVisGeomType part : {VisGeomWhole, VisGeomLines}) properties->GetPropertiesAtt(values, VisAll, part);
  unsigned red, green, blue;
  int number;
  if (SUCCEEDED(values.GetColor(red, green, blue))) pen.colour = NameColour(red, green, blue);
  // The property is a number in a list of thicknesses, not a width.
  if (SUCCEEDED(values.GetWidth(number))) pen.width = QORVizDisplayContext::GetThicknessInMM(number);
  if (SUCCEEDED(values.GetLineType(number))) {
    constexpr const char* dashes[] = {"", "1 1", "4 1.5", "7 1 1 1", "7 1 1 1 1 1", "0.5 0.5", "2 1 10 1"};
    // Line types count from 1, the full line. Type 4 gives "7 1 1 1"; a type beyond the list takes
    // the last pattern, and one below 1 is drawn full.
    pen.dashes = dashes[std::clamp(number, 1, static_cast<int>(std::size(dashes))) - 1];
  }
  return pen;
}

// ------------------------------------------------------------------------------------------------------------- Picture

std::string DescribeStyle(int font) {
  QORUnicodeString name, family;
  int type = 0;
  // A font that isn't known is written in the regular style.
  if (FAILED(QORFont::sGetFontGeneralInformation(font, name, type, family))) return "";
  enum { Italic = 1, Bold = 2 };
  const int style = QORDrwFontList::sGetDrwFontList()->Style(name);
  // The two bits can be set together. Each attribute begins with a space because it is put right
  // behind the closing quote of another.
  return std::string(style & Bold ? " font-weight=\"bold\"" : "") + (style & Italic ? " font-style=\"italic\"" : "");
}

// Draws in the coordinates of one view. Everything that an object of a view consists of ends here.
class Picture {
 public:
  // Only a reference is kept, so the stream has to live longer than the picture.
  explicit Picture(std::ostream& svg) : svg_(svg) {}

  // Has to be called before anything of a view is drawn, as these values hold until the next call.
  // The drawn elements aren't forgotten here: they are kept in sheet coordinates, so those of two
  // views can be compared.
  void SetPlace(const QORIDftViewMakeUp_var& makeUp) {
    makeUp->GetScale(scale_);
    makeUp->GetAngle(angle_);
    makeUp->GetPosition(origin_.x, origin_.y);
  }
  // What is drawn until it ends stands where a broken annotation was put.
  void BeginPlacement(const QORIDrwAnnBroken_var& annotation) {
    double x = 0, y = 0, size = 1;
    unsigned char isMirrored = 0;
    annotation->GetPosition(x, y);
    annotation->GetVisualScale(size);
    annotation->IsMirrored(isMirrored);
    const double degrees = angle_ * QORRadianToDegree;
    // SVG applies the rightmost step first. Points arrive here already placed by OnSheet, so the
    // last translation and rotation take the view's position and angle away again. Then come the
    // annotation's own size, mirroring, orientation and position, and at the left the view's angle
    // and position once more. Angles and heights change sign because y points down in SVG.
    svg_ << "<g transform=\"translate(" << origin_.x << ' ' << -origin_.y << ") rotate(" << -degrees << ") translate("
         << x * scale_ << ' ' << -y * scale_ << ") rotate(" << -annotation->GetOrientation() * QORRadianToDegree
         << ") scale(" << (isMirrored ? -size : size) << ' ' << size << ") rotate(" << degrees << ") translate("
         << -origin_.x << ' ' << origin_.y << ")\">\n";
    // Within the group the same text means another place, so an equal element from outside must
    // not keep one from being drawn. The same holds after the group ends.
    drawn_.clear();
  }
  // Each BeginPlacement needs this call, or all that follows would be moved with the annotation
  // and the group would stay open.
  void EndPlacement() {
    svg_ << "</g>\n";
    drawn_.clear();
  }
  // A line that a box has covered in an earlier layer can be drawn again in this one.
  void BeginLayer() { drawn_.clear(); }
  void DrawLine(const std::vector<QORMathPoint2D>& points, const Pen& pen, bool isFilled = false) {
    std::ostringstream line;
    line << "<polyline points=\"";
    for (const QORMathPoint2D& point : points) {
      const QORMathPoint2D there = OnSheet(point);
      line << there.x << ',' << -there.y << ' ';
    }
    // The closing quote of the points is written here or by the next line, and that line also
    // closes the fill. Without a fill, the "none" of the svg element set in DrawSheet holds.
    if (isFilled) line << "\" fill=\"" << pen.colour;
    line << "\" stroke=\"" << pen.colour << "\" stroke-width=\"" << pen.width << '"';
    if (!pen.dashes.empty()) line << " stroke-dasharray=\"" << pen.dashes << '"';
    line << "/>\n";
    Put(line.str());
  }
  // So that no line that is drawn already runs through the box or touches it.
  void HideBehind(const QORMathPoint2D (&box)[4], double margin) {
    // Half of a stroke lies outside the outline, so twice the margin reaches one margin beyond the
    // box. The margin is in units of the view and a pen is not, hence the scale: a margin of 0.7
    // at scale 0.5 gives a stroke 0.7 wide, which reaches 0.35 mm outwards.
    DrawLine({box[0], box[1], box[2], box[3], box[0]}, {"white", 2 * margin * scale_, ""}, true);
  }
  // Each letter on its own: the picture's font has other widths than that of the text.
  void Write(const LegacyTextPiece& text, const Pen& pen) {
    const double degrees = (std::atan2(text.direction.y, text.direction.x) + angle_) * QORRadianToDegree;
    // The width, in the text's own font, of the characters from start up to but without end.
    const auto measure = [&text](std::size_t start, std::size_t end) {
      const auto length = static_cast<int>(end - start);
      return QORMeasureText(text.font, text.text.GetSubString(static_cast<int>(start), length), text.height, text.ratio,
                            text.spacing);
    };
    const std::string style = DescribeStyle(text.font);
    const std::u16string_view characters = text.text.View();
    std::vector<Letter> letters;
    // ReadLetter moves end on, and the next letter begins there.
    for (std::size_t start = 0, end = 0; start < characters.size(); start = end) {
      Letter& letter = letters.emplace_back(ReadLetter(characters, end));
      letter.width = measure(start, end);
      // Measured from the start of the text, so the spacing before the letter counts too. If the
      // text is 10 wide up to the end of a letter that is 4 wide, the middle lies at 8.
      letter.middle = measure(0, end) - letter.width / 2;
    }
    PutInOrder(letters);
    for (const Letter& letter : letters) {
      const QORMathPoint2D middle = OnSheet(text.start + letter.middle * text.direction);
      std::ostringstream element;
      // Anchored in the middle, a letter that is wider or narrower in the picture's font differs
      // equally on both sides. The shift in y comes after the rotation, so it runs across the line
      // of text even when that is slanted.
      element << "<text transform=\"translate(" << middle.x << ' ' << -middle.y << ") rotate(" << -degrees
              << ")\" text-anchor=\"middle\" font-family=\"DejaVu Sans Condensed, DejaVu Sans, sans-serif\"" << style
              << " font-size=\"" << letter.size * text.height * scale_ << "\" y=\""
              << letter.down * text.height * scale_ << "\" fill=\"" << pen.colour << "\">" << letter.characters
              << "</text>\n";
      Put(element.str());
    }
  }

 private:
  QORMathPoint2D OnSheet(const QORMathPoint2D& point) const {
    // Scales, turns, then moves. With the origin at (100, 50), scale 0.5 and 90 degrees, (20, 0)
    // becomes (10, 0), (0, 10) and at last (100, 60). y still points up here; whoever writes the
    // result changes its sign.
    return origin_ + QORMath2x2Matrix::Rotation(angle_) * ((point - QORMathPoint2D()) * scale_);
  }

  // Dimensions that begin at one line each draw it, and would make it bold.
  void Put(const std::string& element) {
    // The whole text of an element is compared. The same line in another colour, or with its ends
    // exchanged, counts as a different one.
    if (drawn_.insert(element).second) svg_ << element;
  }

  std::ostream& svg_;
  std::unordered_set<std::string> drawn_;  // in this layer
  // The origin, scale and angle of the view that was set last; the angle is in radians.
  QORMathPoint2D origin_;
  double scale_ = 1, angle_ = 0;
};

// ------------------------------------------------------------------------------------------------------------ Contents

void DrawCurve(Picture& picture, const QORBaseUnknown_var& object) {
  const QORIDrawItem_var item = object;
  if (item && item->GetShowMode() == 's') return;  // faces that go over into each other show no line
  // Objects without graphic properties count as shown.
  if (const QORIGraphicProperties_var graphics = object; graphics && !graphics->GetShowMode()) return;
  const IDMCurve2D_var curve = object;
  double start, end, ends[4];
  // The end points serve only as a test: a curve that can't give them isn't drawn.
  if (!curve || FAILED(curve->GetEndPoints(ends, ends + 2)) || FAILED(curve->GetParamExtents(&start, &end))) return;
  // A straight line needs only its two ends. Other curves get 97 points, spread evenly over the
  // parameter and not over the length.
  const int steps = IDMLine2D_var(object) ? 1 : 96;
  std::vector<double> params;
  for (int i = 0; i <= steps; ++i) params.push_back(start + (end - start) * i / steps);
  std::vector<QORMathPoint2D> points(params.size());
  // The points are filled as one row of numbers, x and y in turn, so this relies on a point being
  // just two doubles. The list must have its full size before the call.
  if (FAILED(curve->GetPointAtParam(static_cast<unsigned>(params.size()), params.data(), &points[0].x))) return;
  // Lines generated from a part begin with the wider pen, other curves with the thin one; their
  // own properties can still change both.
  picture.DrawLine(points, GetPen(object, item ? Pen() : ThinPen));
}

void DrawThread(Picture& picture, const QORIDrwThread_var& thread) {
  // Only a start value, which GetArc replaces.
  QORMathCircleArc2D arc({1, 0}, {0, 1}, {-1, 0});
  int option = 0;
  const QORIGenDrwDelete_var life = thread;
  // A thread with a status other than 0 is left out; one that can't tell its status is drawn.
  if ((life && life->GetStatus() != 0) || FAILED(thread->GetArc(arc, option))) return;
  constexpr int steps = 96;
  std::vector<QORMathPoint2D> points;
  for (int i = 0; i <= steps; ++i) {
    const double radians = arc.GetStartAngle() + (arc.GetEndAngle() - arc.GetStartAngle()) * i / steps;
    points.push_back(arc.GetCenter() + arc.GetRadius() * QORMathVector2D(std::cos(radians), std::sin(radians)));
  }
  picture.DrawLine(points, GetPen(thread, ThinPen));
}

// The end symbols: their lines in sizes, from the tip in the direction that they point in; those of arrows as wide as
// one of 90 degrees. A line that comes back to its start may be filled.
using Outline = std::vector<QORMathPoint2D>;
// x runs along the direction of the symbol and y to its left, with the tip at (0, 0). A round
// shape also gets a circle of diameter 1 about the tip, and the filling applies to that as well as
// to the lines.
struct SymbolShape {
  std::vector<Outline> lines;
  bool isRound = false, isFilled = false;
};
const Outline Arrow = {{-1, -1}, {0, 0}, {-1, 1}};
const Outline ClosedArrow = {{0, 0}, {-1, -1}, {-1, 1}, {0, 0}};
const Outline Triangle = {{0, -.5}, {-1, 0}, {0, .5}, {0, -.5}};  // stands on what it points at
const Outline Rising = {{-.35, -.35}, {.35, .35}};
const Outline Falling = {{-.35, .35}, {.35, -.35}};
// The place in the list is the code less one, so the order of the rows has to follow the codes.
const SymbolShape SymbolShapes[] = {
    {{Arrow}},                                     // 1 simple arrow
    {{ClosedArrow}},                               // 2 closed
    {{ClosedArrow}, false, true},                  // 3 filled
    {{ClosedArrow}},                               // 4 symmetric
    {{Rising}},                                    // 5 slash
    {{}, true},                                    // 6 circle
    {{}, true, true},                              // 7 filled
    {{}, true},                                    // 8 symmetric
    {{Rising, Falling}, true},                     // 9 crossed
    {{Triangle}},                                  // 10 triangle
    {{Triangle}, false, true},                     // 11 filled
    {{{{-.5, 0}, {.5, 0}}, {{0, -.5}, {0, .5}}}},  // 12 plus
    {{Rising, Falling}},                           // 13 cross
    {{Arrow, {{-2, -1}, {-1, 0}, {-2, 1}}}},       // 14 double arrow
};
// This checks the count alone. Two rows in the wrong order would still compile.
static_assert(std::size(SymbolShapes) == LineSymbolCount - 1, "each end symbol has its shape");

void DrawSymbol(Picture& picture, const LegacySymbol& symbol, const Pen& pen) {
  // Code 0, or one beyond the list, draws nothing.
  if (symbol.code < 1 || symbol.code > static_cast<int>(std::size(SymbolShapes))) return;
  const SymbolShape& shape = SymbolShapes[symbol.code - 1];
  // EndSymbols is indexed by the code itself, unlike SymbolShapes. The outlines fit 90 degrees,
  // where the tangent of half the angle is 1. At 30 degrees it is about 0.27, so an arrow of size
  // 3 ends 3 behind its tip and about 0.8 to each side.
  const double width = EndSymbols[symbol.code].hasAngle ? std::tan(symbol.degrees / 2 * QORDegreeToRadian) : 1;
  const QORMathVector2D along = symbol.size * symbol.direction, left = width * Turned(along);
  // Takes a copy, since the points are changed in place and the shapes are shared by all symbols.
  const auto draw = [&](Outline line) {
    for (QORMathPoint2D& point : line) point = symbol.tip + point.x * along + point.y * left;
    picture.DrawLine(line, pen, shape.isFilled);
  };
  for (const Outline& line : shape.lines) draw(line);
  if (!shape.isRound) return;
  constexpr int steps = 24;
  Outline circle;
  // The last point falls on the first, which closes the circle.
  for (int i = 0; i <= steps; ++i) circle.push_back(QORMathPoint2D(.5, 0).Rotated({}, 2 * QORPI * i / steps));
  draw(circle);
}

void DrawPiece(Picture& picture, const LegacyDimensionItem& piece, const Pen& pen) {
  std::vector<QORMathPoint2D> points{piece.p1};
  if (piece.subType == LegacyDimensionItem::ArcPiece) {
    constexpr int steps = 64;
    // p3 is the centre of an arc that runs counterclockwise from p1 to p2. An angle of -90 degrees
    // therefore means 270, and ends that coincide give a full turn.
    const double full = 2 * QORPI, turn = (piece.p1 - piece.p3).GetAngleTo(piece.p2 - piece.p3);
    const double radians = turn > 0 ? turn : turn + full;
    // Only the points in between: both ends are taken as they are, so the arc meets its neighbours
    // exactly.
    for (int i = 1; i < steps; ++i)
      points.push_back(piece.p3 + QORMath2x2Matrix::Rotation(radians * i / steps) * (piece.p1 - piece.p3));
  }
  points.push_back(piece.p2);
  picture.DrawLine(points, pen);
}

// Texts come last, so that no line of anything else runs through them. Only some hide the part, too.
enum Layer { AnnotationLines, BoxesOverLines, Geometry, BoxesOverAll, FramesAndSymbols, Texts };
// The loop in DrawSheet ends with this one, so a layer added behind the texts has to take its
// place here.
constexpr Layer LastLayer = Texts;

struct Drawn {
  struct Box {
    QORMathPoint2D corners[4];
  };
  std::vector<LegacyTextPiece> texts;
  std::vector<Box> boxes;  // what they hide
  double margin = 0.2;     // around each, in heights
};

void DrawTexts(Picture& picture, const Drawn& drawn, const Pen& pen, Layer layer, QORDrwBlankingMode blanking) {
  // Boxes that hide the geometry come after it. The others come before it, so they cover the lines
  // of annotations, and the part's lines run over them.
  const bool hides = layer == (blanking == BlankAreaAndGeometry ? BoxesOverAll : BoxesOverLines);
  if (hides && blanking != BlankNone && !drawn.texts.empty())
    for (const Drawn::Box& box : drawn.boxes)
      picture.HideBehind(box.corners, drawn.margin * drawn.texts.front().height);
  if (layer != Texts) return;
  for (const LegacyTextPiece& piece : drawn.texts) picture.Write(piece, pen);
}

// A leader that starts on the far side of its text would strike out what that says: it stops where it meets the text.
Outline StopAt(const std::vector<Outline>& text, Outline leader) {
  // Only the last stretch is shortened, and the leader needs at least two points for that.
  const QORMathPoint2D before = leader[leader.size() - 2];
  const QORMathVector2D way = leader.back() - before;
  double length = 1;  // of the way
  for (const Outline& line : text)
    for (std::size_t i = 1; i < line.size(); ++i) {
      const QORMathVector2D side = line[i] - line[i - 1], to = line[i - 1] - before;
      const double sine = Cross(way, side);
      if (sine == 0) continue;  // they run beside each other
      // Solves before + there * way = line[i - 1] + onSide * side. From (0, 0) to (10, 0), with a
      // side from (4, -1) to (4, 1), sine is 20, there is 0.4 and onSide 0.5: the leader ends at
      // (4, 0).
      const double there = Cross(to, side) / sine, onSide = Cross(to, way) / sine;
      // The nearest crossing wins. As length starts at 1, a leader is never made longer, and one
      // that meets no side keeps its end.
      if (there > 0 && onSide >= 0 && onSide <= 1) length = std::min(length, there);
    }
  leader.back() = before + length * way;
  return leader;
}

void DrawText(Picture& picture, const LegacyText& text, const Pen& pen, Layer layer, QORDrwBlankingMode blanking,
              bool stopsLeaders) {
  const LegacyTextDrawing drawing = text.Draw();
  // Each text on its own: a leader that ends on a round frame, or beside a roughness symbol, is seen to its end.
  Drawn drawn{drawing.texts, {}};
  for (const LegacyTextPiece& piece : drawing.texts) {
    const QORMathVector2D right = piece.width * piece.direction, up = piece.height * Turned(piece.direction);
    // The corners go round the box in order, as HideBehind joins each to the next.
    drawn.boxes.push_back({{piece.start + up, piece.start + up + right, piece.start + right, piece.start}});
  }
  // Leaders belong to the lowest layer, so the boxes can cover them. Frames and symbols follow
  // after all boxes and stay whole.
  if (layer == AnnotationLines)
    for (const Outline& leader : drawing.leaders)
      picture.DrawLine(stopsLeaders ? StopAt(drawing.outline, leader) : leader, pen);
  DrawTexts(picture, drawn, pen, layer, blanking);
  if (layer != FramesAndSymbols) return;
  for (const Outline& line : drawing.lines) picture.DrawLine(line, pen);
  for (const LegacySymbol& symbol : drawing.symbols) DrawSymbol(picture, symbol, pen);
}

// Its numbers are those from before.
bool IsOutOfDate(const QORBaseUnknown_var& annotation) {
  QORRawCollint types;
  QORAnnServices::GetAnalysisType(annotation, types, QORAnnServices::ReadStatus);
  // Locate gives a position from 1 on, so 0 means that the state isn't in the list.
  return types.Locate(UnUpdatableDim) > 0;
}

// Each part of a dimension has its own, unless the whole has one.
struct DimensionPens {
  explicit DimensionPens(const QORBaseUnknown_var& object) {
    constexpr double usual = 0.18;
    // The pens for an object that is no dimension are complete after this line.
    line = extensionLines = symbols[0] = symbols[1] = value = GetPen(object, {"black", usual, ""});
    const QORIDrwDimDimension_var dimension = object;
    if (!dimension) return;  // what is left of a broken one
    const auto get = [&dimension](int colour, double thickness) {
      // Red is in the highest byte, then green, then blue; the lowest byte isn't used. 0xFF800000
      // gives rgb(255,128,0). The cast comes before the shift so that no sign is carried along.
      const auto part = [colour](int shift) { return static_cast<unsigned>(colour) >> shift & 255; };
      return GetPen(dimension, {NameColour(part(24), part(16), part(8)), thickness, ""});
    };
    int colours[2];
    double thicknesses[2];
    dimension->GetDimensionLine()->GetColorAndThickness(colours[0], thicknesses[0]);
    line = get(colours[0], thicknesses[0]);
    // The arrays are used again for each part, so a pen has to be made before the next call
    // overwrites them.
    dimension->GetDimensionLine()->GetSymbolsColorAndThickness(colours[0], thicknesses[0], colours[1], thicknesses[1]);
    for (const int end : {0, 1}) symbols[end] = get(colours[end], thicknesses[end]);
    dimension->GetExtensionLine()->GetColorAndThickness(colours[0], thicknesses[0]);
    extensionLines = get(colours[0], thicknesses[0]);
    dimension->GetValue()->GetMainValueComponent()->GetDressUp()->GetTextColor(colours[0]);
    // Letters use only the colour. The width is for the rules that DrawDimension draws with this
    // pen.
    value = get(colours[0], line.width);
    // Comes last, so that red replaces the colours of all parts; the widths stay.
    if (IsOutOfDate(dimension))
      for (Pen* pen : {&line, &extensionLines, &symbols[0], &symbols[1], &value}) pen->colour = "red";
  }
  Pen line, extensionLines, symbols[2], value;
};

void DrawDimension(Picture& picture, const LegacyDimension& dimension, const DimensionPens& pens, Layer layer,
                   QORDrwBlankingMode blanking) {
  const LegacyDimensionLayout& layout = dimension.Layout();
  if (layer == AnnotationLines) {
    for (const LegacyDimensionItem& piece : layout.line) DrawPiece(picture, piece, pens.line);
    for (const LegacyDimensionItem& piece : layout.extensionLines) DrawPiece(picture, piece, pens.extensionLines);
  }
  Drawn drawn{layout.texts, {{}}};  // one for all of them, with the gaps between them
  dimension.Box(drawn.boxes.front().corners);
  // A value that stands close above its own line leaves it whole.
  std::vector<LegacyCarrier> lines{layout.carrier};
  // The margin has to keep clear of the straight pieces as well as of the carrier.
  for (const LegacyDimensionItem& piece : layout.line)
    if (piece.subType == LegacyDimensionItem::StraightPiece) lines.push_back(LegacyCarrier::Line(piece.p1, piece.p2));
  for (const LegacyCarrier& line : lines)
    for (const QORMathPoint2D& corner : drawn.boxes.front().corners) {
      const double gap = corner.DistanceTo(line.At(line.Project(corner)).point);
      // Half of the smallest gap, and at most the usual 0.2. With a gap of 0.7 and a height of 3.5
      // the margin is 0.1 heights, or 0.35, and the white ends halfway to the line. A corner on
      // the line leaves no margin at all.
      if (!layout.texts.empty()) drawn.margin = std::min(drawn.margin, gap / 2 / layout.texts.front().height);
    }
  // A second area to hide, with the same margin as the first.
  if (layout.zero) std::ranges::copy(*layout.zero, drawn.boxes.emplace_back().corners);
  DrawTexts(picture, drawn, pens.value, layer, blanking);
  if (layer != FramesAndSymbols) return;
  for (const LegacyRule& rule : layout.rules) picture.DrawLine({rule.start, rule.end}, pens.value);
  constexpr int secondEnd = 2;
  for (const LegacySymbol& symbol : layout.symbols)
    DrawSymbol(picture, symbol, pens.symbols[symbol.line == secondEnd ? 1 : 0]);
}

void DrawAnnotation(Picture& picture, const QORBaseUnknown_var& object, Layer layer) {
  // An object that can't be deactivated counts as active.
  int isInactive = 0;
  if (const QORIActivate_var activation = object) activation->GetInactivationFlag(&isInactive);
  if (isInactive) return;
  const QORISpecObject_var feature = object;
  const QORISpecAttribute_var link = feature ? feature->GetAttribute("JeleYqElt") : QORISpecAttribute_var();
  QORILinkableObject_var element;
  // The way leads from the feature over its attribute to the linked element and its entity. If a
  // step is missing, nothing is drawn.
  if (link) link->GetLinkable(0, element);
  TrivexEntity* entity = element ? GetTrivexEntity(element) : nullptr;
  if (!entity) return;
  // This display is shared by all annotations. It is emptied first so that nothing of the one
  // before stays, and filled before the text or dimension is asked for its drawing.
  LegacyDisplay& display = LegacyDisplay::Current() = {};
  QORDftModelToolbox::GetScaleOfAnnotation(object, display.scale, &display.radians);
  const QORIDrwAnnBroken_var broken = object;
  // A broken annotation keeps no properties of its texts. Its own lines would strike them out.
  QORDrwBlankingMode blanking = broken ? BlankArea : BlankNone;
  // Where the object has text properties, they replace the value assumed above.
  if (const QORIDrwTextProperties_var text = object) text->GetBlankingMode(blanking);
  // No return may come between this and EndPlacement below.
  if (broken) picture.BeginPlacement(broken);
  unsigned char stopsLeaders = 0;
  if (const QORIDrwEltWithLeader_var leaders = object) leaders->IsBlankingLeaderOnBBoxActive(stopsLeaders);
  if (const LegacyText* text = entity->AsText()) {
    Pen pen = GetPen(object, ThinPen);
    if (IsOutOfDate(object)) pen.colour = "red";
    DrawText(picture, *text, pen, layer, blanking, stopsLeaders);
  }
  if (const LegacyDimension* dimension = entity->AsDimension())
    DrawDimension(picture, *dimension, DimensionPens(object), layer, blanking);
  if (broken) picture.EndPlacement();
}

// One rectangle for each run of equal pixels, as much of it as the crops leave. The first row is the uppermost.
void DrawPixels(Picture& picture, const QOR2DPerforatedPolygonRep& polygon) {
  const QORGraphicMaterial& material = *polygon.GetGraphicMaterial();
  const QORPixelImage& image = *material.GetTexture()->GetImage();
  const QOR2DBoundingBox box = polygon.GetBoundingElement();
  int columns = 0, rows = 0;
  image.GetSize(columns, rows);
  // The planes tell how much of the image goes by per unit of length. A value of 0.02 makes the
  // image 50 wide, and with 100 columns each pixel is 0.5 wide.
  const double width = 1 / material.GetPlanar(0)[0] / columns, height = 1 / material.GetPlanar(1)[1] / rows;
  constexpr int bytes = 3;
  for (int row = 0; row < rows; ++row) {
    // Rows are stored from the top while y points up, so row 0 reaches up to rows * height. The
    // box then cuts off what lies outside the crop.
    const double top = std::min<double>(box.ymax, (rows - row) * height);
    const double bottom = std::max<double>(box.ymin, (rows - row - 1) * height);
    const std::string_view line = std::string_view(image.GetPixels()).substr(bytes * columns * row, bytes * columns);
    // A run has at least one pixel, as the first equals itself, so start always moves on.
    for (int start = 0, end = 0; start < columns; start = end) {
      const std::string_view pixel = line.substr(bytes * start, bytes);
      while (end < columns && line.substr(bytes * end, bytes) == pixel) ++end;
      const double left = std::max<double>(box.xmin, start * width), right = std::min<double>(box.xmax, end * width);
      // Nothing of this run is left within the crop.
      if (left >= right || bottom >= top) continue;
      // Without the cast, a byte above 127 could turn up as a negative colour.
      const auto part = [&](int i) { return static_cast<unsigned char>(pixel[i]); };
      // With a width of 0 only the filling shows, and the rectangles don't grow into their
      // neighbours.
      picture.DrawLine({{left, bottom}, {right, bottom}, {right, top}, {left, top}},
                       {NameColour(part(0), part(1), part(2)), 0, ""}, true);
    }
  }
}

void DrawImage(Picture& picture, const QORI2DGeoVisu_var& image) {
  QORRep* const shown = image ? image->GiveRep() : nullptr;
  // What is shown is either pixels or polylines; anything else draws nothing.
  if (const auto* polygon = QORCast<QOR2DPerforatedPolygonRep>(shown)) DrawPixels(picture, *polygon);
  const auto* drawing = QORCast<QOR2DImageVectorRep>(shown);
  for (int i = 0; drawing && i < drawing->GetImage()->GetPolylineCount(); ++i) {
    const auto& [line, colour] = drawing->GetImage()->GetPolyline(i);
    std::vector<QORMathPoint2D> points;
    for (const QORMathPoint2Df& point : line)
      points.push_back({drawing->GetOrigin().x + point.x, drawing->GetOrigin().y + point.y});
    // Here red, green and blue are the three lowest bytes, unlike the colours of dimensions.
    picture.DrawLine(points, {NameColour(colour >> 16 & 255, colour >> 8 & 255, colour & 255), 0.18, ""});
  }
}

// The profile of a section is drawn across its view, and a break has lines that tell what it cuts out.
bool IsInItsView(const QORBaseUnknown_var& object) {
  if (QORIDrwBrokenLines_var(QORISpecObject_var(object)->GetFather())) return false;
  const QORISketchElement_var element = object;
  // What is no element of a sketch stays. An element of a sketch stays only if that sketch is
  // itself a view.
  return !element || QORIView_var(element->GetSketch());
}

}  // namespace

std::string DrawSheet(const QORISheet_var& sheet) {
  std::ostringstream svg;
  const QORISpecObject_var feature = sheet;
  if (!feature) return "";
  const Paper paper = GetPaper(sheet);
  // One unit is one millimetre, and y runs from minus the height to 0, so the sheet's origin is at
  // the lower left. A landscape A3 gets the viewBox "0 -297 420 297".
  svg << "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"" << paper.width << "mm\" height=\"" << paper.height
      << "mm\" viewBox=\"0 " << -paper.height << ' ' << paper.width << ' ' << paper.height
      << "\" fill=\"none\" stroke-linejoin=\"round\">\n<rect y=\"" << -paper.height << "\" width=\"" << paper.width
      << "\" height=\"" << paper.height << "\" fill=\"white\"/>\n";
  Picture picture(svg);
  QORListValQORBaseUnknown_var images, curves, threads, annotations;
  QORListParts(feature, "QORIAnnImageStream", images);
  QORListParts(feature, "IDMCurve2D", curves);
  QORListParts(feature, "QORIDrwThread", threads);
  QORListParts(feature, "QORIDrwAnnotationComponent", annotations);
  // Tells whether an object is to be drawn here, and only then sets its view in the picture. Each
  // object has to pass it right before it is drawn, since the one before may belong to another
  // view.
  const auto place = [&](const QORBaseUnknown_var& object) {
    const QORIDrwEltInView_var element = object;
    const QORIView_var view = element ? element->GetParentView() : nullptr;
    const QORIDftViewMakeUp_var makeUp = view;
    if (!makeUp || !(view->GetSheet() == sheet) || !IsInItsView(object)) return false;
    picture.SetPlace(makeUp);
    return true;
  };
  // Images lie below everything else.
  for (const QORBaseUnknown_var& image : images)
    if (place(image)) DrawImage(picture, image);
  // The layers form the outer loop: the lines of all annotations are drawn before the box of any,
  // and no box can cover a text, not even that of another annotation.
  for (int layer = AnnotationLines; layer <= LastLayer; ++layer) {
    picture.BeginLayer();
    if (layer == Geometry) {
      for (const QORBaseUnknown_var& curve : curves)
        if (place(curve)) DrawCurve(picture, curve);
      for (const QORBaseUnknown_var& thread : threads)
        if (place(thread)) DrawThread(picture, thread);
    }
    for (const QORBaseUnknown_var& annotation : annotations)
      if (place(annotation)) DrawAnnotation(picture, annotation, static_cast<Layer>(layer));
  }
  svg << "</svg>\n";
  return svg.str();
}

bool WriteSheetPicture(const QORISheet_var& sheet, const std::string& path) {
  std::error_code ignored;
  // A failure needs no report of its own: if the folder is missing, the file can't be opened, and
  // that is told below.
  std::filesystem::create_directories(std::filesystem::path(path).parent_path(), ignored);
  std::ofstream file(path);
  file << DrawSheet(sheet);
  // Closed before the check, because text still in the buffer may fail only when it is written
  // out.
  file.close();
  if (file.fail())
    std::fprintf(stderr, "%s can't be written\n", path.c_str());
  else
    std::printf("The sheet is drawn in %s\n", path.c_str());
  return !file.fail();
}
