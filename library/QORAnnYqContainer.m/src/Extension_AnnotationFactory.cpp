/*
 * Draws texts, symbols and dimensions as elements of the legacy container behind this object, and
 * returns the interface of the new element with a reference for the caller. The text methods share
 * state through the container's standard: SetCharacters writes font and height there, and the
 * segments added afterwards are drawn with them, so it has to run before the Append it is meant
 * for. Texts with symbols are first cut into runs, because symbols need a font of their own. Font
 * numbers come from the mapping table on the same object.
 */
#include "library/QORAnnYqContainer.m/LocalInterfaces/Extension_AnnotationFactory.h"

#include <algorithm>
#include <string_view>
#include <vector>

#include "host/legacy/dimension.h"
#include "host/legacy/text.h"
#include "interfaces/kinds.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnSymbols.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/ElementText.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/YqDimensionRecords.h"

QOR_BOA(Extension_AnnotationFactory, QORIAnnotationFactory)

namespace {

constexpr int DefaultFont = 1, SymbolFont = 9;
// AddText counts lines and segments from 1, as the diameter sign of a datum target shows, which
// leaves 0 free for this.
constexpr int Last = 0;  // stands for the last line and the last segment
enum Placement { After = 1, Before = 3 };

// With one reference for the caller.
QORIYqText* Answer(const LegacyText* element) {
  // A null element gives null, so a failed creation can be passed straight on. The local variable
  // gives its own reference back at the end, hence the extra AddRef.
  const QORIYqText_var text = element ? element->GetPlug() : nullptr;
  if (text) text->AddRef();
  return text;
}

// The length goes along with the pointer, because a segment cut out of a longer text has no null
// at its end.
void Append(LegacyText* element, bool newLine, std::string_view bytes) {
  element->AddText(Last, Last, After, newLine, bytes.data(), static_cast<int>(bytes.size()));
}

// What is too long for one segment goes on in further ones.
void Append(LegacyText* element, bool newLine, const QORUnicodeString& text) {
  // A null text becomes one blank, so that it still makes a segment and keeps its line.
  std::string_view left = text.IsNull() ? " " : text.ConvertToChar();
  // A new line may begin with the first segment only, so newLine is cleared after it. 300 ASCII
  // characters go out as segments of 132, 132 and 36 bytes.
  for (; !left.empty(); newLine = false) {
    const std::string_view segment = GetElementText(left);
    Append(element, newLine, segment);
    left.remove_prefix(segment.size());
  }
}

// A run of ordinary characters, or one symbol.
struct Run {
  int start, length;
  bool isSymbol;
};

// Cuts a text into runs in reading order that cover it without gaps. If the third of four
// characters is the only symbol, the runs are {0, 2}, {2, 1} as a symbol and {3, 1}. Without
// withLetters, symbols coded as A to Z count as ordinary text. An empty text has no runs.
std::vector<Run> Split(const QORUnicodeString& text, bool withLetters) {
  std::u16string symbols;
  for (const QORDrwCstTxt& symbol : SymbolList)
    if (withLetters || symbol.character < u'A' || symbol.character > u'Z') symbols += symbol.character;
  std::vector<Run> runs;
  for (int start = 0; start < text.GetLength();) {
    // When no symbol is left the search gives npos, which the minimum turns into the length of the
    // text: the rest becomes one ordinary run and the loop ends.
    const int symbol =
        static_cast<int>(std::min<std::size_t>(text.View().find_first_of(symbols, start), text.GetLength()));
    // Two symbols side by side, or one at the start, leave nothing in between, and no empty run is
    // made.
    if (symbol > start) runs.push_back({start, symbol - start, false});
    if (symbol < text.GetLength()) runs.push_back({symbol, 1, true});
    start = symbol + 1;
  }
  return runs;
}

// Where the texts of a roughness symbol stand, in units of three times their height: each from the place of the one
// before. Those on the left end there.
struct RoughnessText {
  int piece;  // 0: the direction of lay
  double x, y;
  LegacyText::Alignment alignment;
};
// The order matters, since changing one entry moves those after it. With height h and the start at
// (-h, 0), the places are (0.4h, 3h), (0.4h, 1.7h), (2h, 3.3h), (0.8h, 0.4h), (-1.3h, 0.4h), (2h,
// 1.7h) and (2h, 0.4h).
constexpr RoughnessText RoughnessTexts[] = {{1, 7.0 / 15, 1, LegacyText::EndsThere},
                                            {2, 0, -13.0 / 30, LegacyText::EndsThere},
                                            {4, 8.0 / 15, 8.0 / 15, LegacyText::BeginsThere},
                                            {0, -0.4, -29.0 / 30, LegacyText::BeginsThere},
                                            {3, -0.7, 0, LegacyText::EndsThere},
                                            {5, 1.1, 13.0 / 30, LegacyText::BeginsThere},
                                            {6, 0, -13.0 / 30, LegacyText::BeginsThere}};
constexpr int PerpendicularLay = 8;  // its sign stands in the symbol font

// Direction 5 gives signs[3], "P". The last one, "t", is a character code for the symbol font, so
// CreateYqRoughness has to switch fonts for it. Directions outside 2 to 8 have no sign.
const char* GetLaySign(int direction) {
  constexpr const char* signs[] = {"M", "C", "R", "P", "X", "=", "t"};  // from direction 2
  return direction >= 2 && direction <= PerpendicularLay ? signs[direction - 2] : "";
}

// Numbers of fonts for one version of annotation.
class Fonts {
 public:
  Fonts(const QORIDrwMappingTable_var& table, int version) : table_(table), version_(version) {}
  // Asks for plain characters: width ratio 1, spacing 0.2, not a symbol font.
  int GetNumber(QORUnicodeString name) const { return table_->GetYqFontNumber(name, version_, 0, 1.0, 0.2, false); }
  int GetNumber(const QORIDrwTextStyle_var& style) const { return GetNumber(style ? style->GetFontName() : ""); }
  // Goes from the legacy name, padded to its 8 characters, to the current font name, and from
  // there to the number for this version.
  int GetSymbolFont() const { return GetNumber(table_->GetFontNameFromYqName("DSFT    ")); }

 private:
  QORIDrwMappingTable_var table_;
  int version_;
};

// Without a style the height is 0, which SetCharacters takes as leaving the present height alone.
double GetHeight(const QORIDrwTextStyle_var& style) {
  double height = 0, width, slant, spacing;
  int ratioMode;
  if (style) style->GetCharParameters(height, width, ratioMode, slant, spacing);
  return height;
}

}  // namespace

// Null when the container makes no element; callers must test for it before they add text.
LegacyText* Extension_AnnotationFactory::AddElement(int kind, double x, double y, double radians) {
  LegacyText* element = GetTrivexEntity(GetImpl())->AsContainer()->AddText(kind);
  if (!AnnMissing(element)) element->Place(x, y, radians);
  return element;
}

// Changes the standard of the whole container, not one element, so the setting stays until the
// next call. A height of 0 or less changes the font alone.
void Extension_AnnotationFactory::SetCharacters(int font, double height) {
  LegacyStandard& standard = *GetTrivexEntity(GetImpl())->AsContainer()->Standard();
  const int useFont = 1;
  standard.Write("UGRPRG  ", LegacyInteger, 1, &font);
  standard.Write("UVUTLF  ", LegacyInteger, 1, &useFont);
  if (height <= 0) return;
  // Lines stand 1.4 heights apart: 3.5 gives 4.9.
  const double pitch = height + height / 2.5;
  standard.Write("IAFHAU  ", LegacyReal, 1, &height);
  standard.Write("UPACLN  ", LegacyReal, 1, &pitch);
}

QORIYqText* Extension_AnnotationFactory::CreateWithText(int kind, double x, double y, double radians,
                                                        QORUnicodeString& text) {
  LegacyText* element = AddElement(kind, x, y, radians);
  // The text is the caller's own string, so a null one comes back as a blank.
  if (text.IsNull()) text = " ";
  if (element) Append(element, false, text);
  return Answer(element);
}

// ---- Symbols

QORIYqText* Extension_AnnotationFactory::CreateYqDatumFeature(double x, double y, double radians,
                                                              QORUnicodeString& text) {
  return CreateWithText(LegacyText::DatumFeature, x, y, radians, text);
}

QORIYqText* Extension_AnnotationFactory::CreateYqBalloon(double x, double y, double radians, QORUnicodeString& text) {
  return CreateWithText(LegacyText::Balloon, x, y, radians, text);
}

QORIYqText* Extension_AnnotationFactory::CreateYqGeomTolerance(double x, double y, double radians) {
  // The frame is returned without any text in it.
  return Answer(AddElement(LegacyText::ToleranceFrame, x, y, radians));
}

QORIYqText* Extension_AnnotationFactory::CreateYqDatumTarget(double x, double y, double radians, int withDiameter,
                                                             QORUnicodeString& upper, QORUnicodeString& lower) {
  // Must be decided before CreateWithText, which turns a null upper text into a blank; afterwards
  // a missing diameter value couldn't be told from a given one.
  const bool isDiameter = withDiameter && !upper.IsNull();
  // Takes over the reference that CreateWithText made for its caller. Answer adds a new one at the
  // end, so the count comes out right on each path.
  const QORIYqText_var answer = QORIYqText_var::Adopt(CreateWithText(LegacyText::DatumTarget, x, y, radians, upper));
  LegacyText* element = answer ? GetTrivexEntity(answer)->AsText() : nullptr;
  if (lower.IsNull()) lower = " ";
  if (!element) return nullptr;
  // Added even when it is blank, so that the target has both its lines.
  Append(element, true, lower);
  if (isDiameter) {
    const char sign = UnicarToSymbol(DiameterSymbolStruct.character);
    // The height 0 keeps the sign as high as the text it precedes.
    SetCharacters(SymbolFont, 0);
    // Goes in front of the first segment of the first line, so an upper text of 20 reads as the
    // diameter sign followed by 20.
    element->AddText(1, 1, Before, false, &sign, 1);
    SetCharacters(DefaultFont, 0);
  }
  return Answer(element);
}

QORIYqText* Extension_AnnotationFactory::CreateYqRoughness(double x, double y, double radians, int withLeader, int type,
                                                           int layDirection, QORISpecAttribute_var subTexts,
                                                           int version) {
  // The style comes from the annotation that owns the subtexts. Without subtexts, owner or style
  // nothing is created.
  const QORIDrwAnnotationComponent_var rough = subTexts ? subTexts->GetOwner() : QORISpecObject_var();
  const QORIDrwTextStyle_var style = rough ? rough->GetGlobalTextStyle() : QORIDrwTextStyle_var();
  const QORIDrwMappingTable_var table = GetImpl();
  LegacyText* element =
      style && table ? AddElement(withLeader ? LegacyText::TextWithLeader : LegacyText::Text, x, y, radians) : nullptr;
  if (!element) return nullptr;
  element->SetVariant(withLeader + 16);
  element->SetRoughness(type);

  const Fonts fonts(table, version);
  const double height = GetHeight(style);
  const int font = fonts.GetNumber(style), symbolFont = fonts.GetSymbolFont();
  // The roughness sign itself is the first segment and needs the symbol font; the texts around it
  // follow one by one.
  SetCharacters(symbolFont, height);
  Append(element, false, QORUnicodeString());
  QORMathVector2D place(-height, 0);  // the sign stands on its tip
  for (const RoughnessText& each : RoughnessTexts) {
    // Piece 0 has no subtext: it stands for the lay direction, whose sign comes from GetLaySign.
    const QORIDrwSubText_var piece = each.piece ? subTexts->GetSpecObject(each.piece) : QORISpecObject_var();
    SetCharacters(!each.piece && layDirection == PerpendicularLay ? symbolFont : font, height);
    // Moved on even when a subtext is missing, because the next place is counted from this one.
    place = place + 3 * height * QORMathVector2D(each.x, each.y);
    element->PlaceNext(place.x, place.y, each.alignment);
    Append(element, false, piece ? piece->GetText(0) : each.piece ? "" : GetLaySign(layDirection));
  }
  return Answer(element);
}

// ---- Texts

QORIYqText* Extension_AnnotationFactory::CreateYqText(double x, double y, double radians, int,
                                                      QORISpecAttribute_var subTexts, int kind, int version) {
  const QORIDrwMappingTable_var table = GetImpl();
  // The first subtext must exist. This is tested before AddElement, so that no empty element stays
  // behind in the container.
  if (!table || !subTexts || !QORIDrwSubText_var(subTexts->GetSpecObject(1))) return nullptr;
  LegacyText* element = AddElement(kind, x, y, radians);
  if (!element) return nullptr;

  const Fonts fonts(table, version);
  const int symbolFont = fonts.GetSymbolFont();
  for (int line = 1; line <= subTexts->GetListSize(); ++line) {
    const QORIDrwSubText_var piece = subTexts->GetSpecObject(line);
    // A gap in the list is passed over and leaves no blank line.
    if (!piece) continue;
    const QORIDrwTextStyle_var style = piece->GetTextStyle();
    const int font = fonts.GetNumber(style);
    QORUnicodeString text = piece->GetText(0);
    // Split gives no runs for an empty text, so a blank stands in to keep the line.
    if (text.IsNull()) text = " ";
    // Capital letters that also code symbols stay letters here; the false asks for that.
    for (const Run& run : Split(text, false)) {
      // Each subtext after the first begins a line with its first run; its other runs go on in
      // that line. Text, symbol, text thus makes three segments in one line, with the font changed
      // twice.
      const bool isNewLine = line > 1 && run.start == 0;
      SetCharacters(run.isSymbol ? symbolFont : font, GetHeight(style));
      if (const char symbol = UnicarToSymbol(text[run.start]); run.isSymbol)
        Append(element, isNewLine, std::string_view(&symbol, 1));
      else
        Append(element, isNewLine, text.GetSubString(run.start, run.length));
    }
  }
  // The standard is shared, so the font of the last run mustn't stay set for what is drawn next.
  SetCharacters(DefaultFont, 0);
  return Answer(element);
}

QORIYqText* Extension_AnnotationFactory::CreateYqTextGrid(int rows, double x, double y, double radians, int,
                                                          QORISpecAttribute_var subTexts, int version) {
  const QORIDrwMappingTable_var table = GetImpl();
  if (!table || !subTexts || !QORIDrwSubText_var(subTexts->GetSpecObject(1))) return nullptr;
  LegacyText* element = AddElement(LegacyText::TextWithLeader, x, y, radians);
  if (!element) return nullptr;

  const Fonts fonts(table, version);
  // Subtexts beyond the full grid, 9 for three rows and otherwise 6, are left out.
  const int full = rows == 3 ? 9 : 6, count = std::min(subTexts->GetListSize(), full);
  // A full grid has three columns, any other two: 6 subtexts make 2 lines of 3 with rows 2, but 3
  // lines of 2 with rows 3.
  const int columns = count == full ? 3 : 2;
  for (int i = 0; i < count; ++i) {
    const QORIDrwSubText_var piece = subTexts->GetSpecObject(i + 1);
    if (!piece) continue;
    const QORIDrwTextStyle_var style = piece->GetTextStyle();
    SetCharacters(fonts.GetNumber(style), GetHeight(style));
    const QORUnicodeString text = piece->GetText(0);
    double number = 0;
    text.ConvertToNum(number);
    // The second column is written as a number, not as text. With three columns that is i = 1, 4
    // and 7, while i = 3 and 6 begin new lines.
    if (i % columns == 1)
      element->AddNumber(Last, Last, After, false, number);
    else
      Append(element, i > 0 && i % columns == 0, text);
  }
  SetCharacters(DefaultFont, 0);
  return Answer(element);
}

void Extension_AnnotationFactory::SplitTextAtSymbols(const QORUnicodeString& text, int* count, int* lengths,
                                                     int* kinds) {
  // The caller's arrays lengths and kinds must hold this many entries; further runs are dropped.
  // Unlike in CreateYqText, capital letters that code symbols count as symbols here.
  constexpr int room = 256;
  *count = 0;
  for (const Run& run : Split(text, true)) {
    if (*count == room) return;
    lengths[*count] = run.length;
    kinds[*count] = run.isSymbol;
    ++*count;
  }
}

// ---- Dimensions

QORIYqDimension* Extension_AnnotationFactory::CreateYqDimension(QORAnnDescription& description) {
  LegacyContainer* container = QORExtensionOf<LegacyContainer>(GetImpl());
  if (AnnMissing(container)) return nullptr;
  YqDimensionRecords records(description);
  double *points = nullptr, *parameters = nullptr;
  int count = 0;
  if (description.GetMode() == DrwDimLengthCurvilinear) {
    description.GetInfoYqCurve(points, count, parameters);
    // A curve without points is drawn as a straight line. For other modes points stays null and
    // count 0, which makes an empty range below.
    records.head.lineKind = count ? LegacyCurveLine : LegacyStraightLine;
  }

  // Not used by name again, but it has to live until AddDimension has returned, so it mustn't
  // become a temporary.
  const YqTextGpVersionner versionner(description.GetConfiguration().GetVersion());
  const LegacyDimension* element =
      container->AddDimension(records.head, records.selection, records.value, records.geometry, records.visualisation,
                              {points, points + count}, parameters);
  if (AnnMissing(element)) return nullptr;
  const QORIYqDimension_var dimension = element->GetPlug();
  if (dimension) dimension->AddRef();
  return dimension;
}
