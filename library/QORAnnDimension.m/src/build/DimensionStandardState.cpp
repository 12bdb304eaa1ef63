// How a dimension looks, told to the legacy standard, from which its legacy element is made.
#include <array>
#include <cstring>

#include "host/legacy/model.h"
#include "host/legacy/numbers.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ChamferFormat.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionLook.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/DimValueLayout.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/ElementText.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"

namespace {

using Side = DimensionLook::Side;
// Both sides serve as indices: the block of a side starts at side times its size, so in an array
// with three entries for each, the dual value begins at 3.
constexpr Side Main = DimensionLook::Main, Dual = DimensionLook::Dual;
constexpr int SideCount = DimensionLook::SideCount;
enum Reference { OnScreen = 0, OnView = 1, OnLine = 2 };
enum Orientation { Along = 0, Across = 1, AtAngle = 2 };

// The switches count from 1, so a plain bool handed to Put would say something else: false has to
// arrive as 1 and true as 2.
int YesOrNo(bool is) { return is ? 2 : 1; }

// The entry of a table for a code; the fallback outside.
template <std::size_t size>
int Translate(int code, const int (&table)[size], int fallback) {
  // The sign is tested before the table is read, and the size is cast so that a negative code
  // isn't compared as a huge unsigned one. With the table {1, 2, 3} and fallback 1, code 2 gives
  // 3, and codes 3 and -1 give 1.
  return code >= 0 && code < static_cast<int>(size) ? table[code] : fallback;
}
int TranslateReference(int reference) { return Translate(reference, {1, 4, 3}, 1); }
// What is absolute is level or upright, anything else along or across its reference.
int TranslateOrientation(int orientation, bool isAbsolute) {
  // At an angle is 5 either way. An unknown orientation gives 1, which is along the reference,
  // even where the reference is absolute.
  return isAbsolute ? Translate(orientation, {3, 4, 5}, 1) : Translate(orientation, {1, 2, 5}, 1);
}

// Texts of fixed length, as the legacy standard holds them: blank until they are written.
template <int count, int length>
class FixedTexts {
 public:
  // No closing zero is kept, so a reader has to know the length or skip the blanks.
  FixedTexts() { std::memset(texts_, ' ', sizeof texts_); }
  int Write(int place, const QORUnicodeString& text) {  // the bytes that it took
    // The copy relies on this view being no longer than the length asked for. A shorter text
    // leaves what stood behind it, which is blank only when the place is written for the first
    // time.
    const std::string_view bytes = GetElementText(text.ConvertToChar(), length);
    std::memcpy(texts_[place], bytes.data(), bytes.size());
    return static_cast<int>(bytes.size());
  }
  char* operator[](int place) { return texts_[place]; }

 private:
  char texts_[count][length];
};

// The name of a parameter, for a template.
template <std::size_t size>
struct ParameterName {
  // The size of the literal counts its closing zero, so the copied name can be read as an ordinary
  // C string.
  consteval ParameterName(const char (&name)[size]) { std::copy_n(name, size, text); }
  char text[size];
};

// Writes the look into the parameters of the legacy standard and, for what these can't hold, into
// the description. The order in Run matters: the fonts come first because false values, signs,
// texts and characters use them, WriteKind may change the representation that WriteLine reads, and
// WriteNumberFormats settles the displays by which WriteFalseValue converts.
class StateWriter {
 public:
  StateWriter(const DimensionLook& look, QORAnnDescription& description)
      : look_(look), values_(look.values), description_(description), fonts_(look.standard) {}
  // Has to be asked before Run, which uses the font table without testing it again.
  bool HasAll() const { return look_ && !AnnMissing(fonts_); }

  void Run() {
    // Main has to come first, as a dimension without a dual value takes the main font for both
    // sides. So the arrays of fonts never hold an unset number.
    for (const Side side : {Main, Dual})
      valueFonts_[side] =
          side == Main || look_.isDual ? GetFont(values_[side].font, values_[side], false) : valueFonts_[Main];
    WriteKind();
    WriteNumberFormats();
    WriteValueDirection();
    WriteFalseValue();
    WriteLine();
    WriteForeshortening();
    WriteFunnel();
    WriteSigns();
    WriteTexts();
    WriteTolerances();
    WriteScoringAndFrame();
    WriteCharacters();
  }

 private:
  using Value = DimensionLook::Value;

  // The parameter is looked up when it is first written.
  template <ParameterName name, class T>
  void Put(const T& value) {
    // Each pair of name and value type has its own static key, found once and shared by all later
    // writers. The name alone has to lead to the parameter, therefore; one that depends on a
    // number at run time can't go through here.
    static const LegacyParameters::Key key = FindKey(GetYqStdParam(name.text));
    // The value is written as raw bytes, so its type has to have exactly the size of the
    // parameter: six ints for one of six ints, a double and not an int for a real one.
    if (!AnnFails(sizeof value == key.size, name.text)) look_.legacy->Write(key, &value);
  }
  static LegacyParameters::Key FindKey(const QORDrwYqStdParam& parameter) {
    return LegacyParameters::FindKey(parameter.name, parameter.type, parameter.count);
  }

  int GetFont(const QORUnicodeString& name, const Value& value, bool isSymbol) {
    // Fonts of values always take the ratio and spacing of the value. Symbols do so only from that
    // version on; older dimensions keep 1.0 and 0.2, so that they look as before.
    const bool hasOwn = !isSymbol || look_.version >= SinceSymbolWidths;
    QORUnicodeString font = name;
    return fonts_->GetYqFontNumber(font, look_.version, 0, hasOwn ? value.ratio : 1.0, hasOwn ? value.spacing : 0.2,
                                   isSymbol);
  }

  double GetHeight() const {
    constexpr double ofStandards = 3.5;
    // A height of zero or less counts as not given. The dual value has no say here, as one height
    // serves both.
    return values_[Main].height > 0 ? values_[Main].height : ofStandards;
  }

  // ---- Which kind of dimension it is

  void WriteKind() {
    // A symmetry other than 0 and 1 leaves the mode that the description came with.
    if (look_.symmetry == 0) description_.dimensionMode = DrwDimClassical;
    if (look_.symmetry == 1) {
      description_.dimensionMode = DrwDimHalfDim;
      description_.lineMode = LegacyHalfLine;
    }
    // Comes after the symmetry, so a cumulated dimension is that even when it is a half one, too;
    // the line mode set above stays.
    if (look_.isCumulated) {
      description_.dimensionMode = DrwDimCumulate;
      // A cumulated dimension has no line in two parts. The change goes into the dimension itself
      // as well as into the copy here, while the look still tells the former representation: what
      // follows has to read representation_.
      if (representation_ == DimLineTwoParts) {
        representation_ = DimLineRegular;
        look_.lineAccess->SetRepresentation(DimLineRegular);
      }
    }
    if (look_.extensionAccess) Put<"SDEPLR">(look_.isCumulated ? 0.0 : look_.extension.overrun);
    if (const int format = look_.chamferFormat; format >= ChfLength && format <= ChfAngleLength) {
      // Two lines of chamfer text become one on a regular line. This counts the change above, so a
      // cumulated dimension that had two parts is treated as regular, too.
      const bool isOneLine = look_.chamferRepresentation == ChfRepTwo && representation_ == DimLineRegular;
      const int representation = isOneLine ? ChfRepOne : look_.chamferRepresentation;
      Put<"SMECHA">(format);
      // This parameter is picked by the format as well as by its name, which the key kept in Put
      // could not tell apart.
      look_.standard->SetStandardParameter(GetYqStdParam("SMESRE", format), &representation, 0);
      description_.chamferValue = format;
    }
    constexpr int Below = 1, Beside = 3;
    // Without a dual value (0) the three switches are 1, 2, 1; below it is 2, 1, 1. Beside leaves
    // SDUFRA as it was and gives 2 to the other two.
    Put<"UFDUAL">(YesOrNo(look_.dualDisplay != 0));
    if (look_.dualDisplay != Beside) Put<"SDUFRA">(YesOrNo(look_.dualDisplay != Below));
    Put<"SPRLDU">(YesOrNo(look_.dualDisplay == Beside));
  }

  // ---- How its numbers are written

  // Lengths and angles have formats of their own, each for the main and the dual value.
  void WriteNumberFormats() {
    // These hold three entries for each side, one for each quantity, while displays_ holds two, a
    // length and an angle. The display of a dual angle is displays_[3], its factor factors[4].
    std::array<int, 6> factors, types;
    std::array<double, 6> precisions;
    factors.fill(1);
    for (const Side side : {Main, Dual}) {
      const Value& value = values_[side];
      std::fill_n(precisions.begin() + 3 * side, 3, value.precision);
      std::fill_n(types.begin() + 3 * side, 3, value.roundingType);
      // What is skipped keeps the usual display and the factor 1. Precision and rounding are
      // already filled in for all quantities, and a chamfer gets its formats from
      // ReadChamferFormats below.
      if (look_.type == DrwDimChamfer || look_.quantity == DimOfNothing || !value.display) continue;
      // Inches for an angle would be a number that means nothing.
      const LegacyNumericalDisplay* display = look_.legacy->NumericalDisplay(*value.display);
      // An angle refuses a display of type 1, a length one of type 2, and the usual display stays.
      // One that the legacy standard doesn't know can't be judged and is taken as it is.
      if (display && display->NDType == (look_.quantity == DimOfAngle ? 1 : 2)) continue;
      displays_[2 * side + look_.quantity] = *value.display;
      factors[3 * side + look_.quantity] = value.displayFactor;
    }
    if (look_.type == DrwDimChamfer) ReadChamferFormats(factors, precisions, types);
    // One angle with the usual display of lengths is enough to reset both sides, even if the other
    // had a fitting one.
    if (displays_[1] == lengthDisplay_ || displays_[3] == lengthDisplay_) displays_[1] = displays_[3] = angleDisplay_;

    const bool isAngle = look_.quantity == DimOfAngle;
    Put<"UNMFAF">(displays_);
    // The pair for the measured quantity alone: entries 1 and 3 for an angle, 0 and 2 for anything
    // else.
    Put<"SFAVNU">(std::array{displays_[isAngle], displays_[2 + isAngle]});
    Put<"UNUFAC">(factors);
    Put<"UVAPRE">(precisions);
    Put<"UPRCFA">(types);
    static const LegacyParameters::Key autoMode = FindKey(AutoModeParam);
    look_.legacy->Write(autoMode, &look_.autoMode);
  }

  // Both values of a chamfer have formats, which the element may know better.
  void ReadChamferFormats(std::array<int, 6>& factors, std::array<double, 6>& precisions, std::array<int, 6>& types) {
    QORILinkableObject_var element;
    QORDrwAnnComponentServices::GetYqObject(look_.dimension, element);
    const QORIYqDimension_var drawn = element;
    // The first value of a chamfer is a length unless the format begins with the angle. A second
    // one is read only for the two formats that mix both.
    const bool startsWithAngle = look_.chamferFormat == ChfAngleLength;
    for (int side = 0; side <= (look_.isDual ? Dual : Main); ++side) {
      const auto read = [&](const QORIDrwDimFormat_var& format, int place, DimQuantity quantity) {
        // With a dual value the numbers alternate between the sides: first main 1, first dual 2,
        // second main 3, second dual 4. Without it they are just 1 and 2.
        const int number = look_.isDual ? SideCount * place + side + 1 : place + 1;  // as the element counts its values
        SynchronizeChamferFormat(format, quantity == DimOfAngle, look_.standard, drawn, number,
                                 displays_[2 * side + quantity], factors[3 * side + quantity]);
      };
      const QORIDrwDimValueComponent_var value =
          side == Main ? look_.valueAccess->GetMainValueComponent() : look_.valueAccess->GetDualValueComponent();
      const QORIDrwDimFormat_var first = value->GetFormat(1), second = value->GetFormat(2);
      read(first, 0, startsWithAngle ? DimOfAngle : DimOfLength);
      if (startsWithAngle) read(second, 1, DimOfLength);
      if (look_.chamferFormat == ChfLengthAngle) read(second, 1, DimOfAngle);
      for (int i = 0; i < 3; ++i) {
        // Only the entries of the second value pass: the angle for length and angle, all but the
        // angle for angle and length. The others keep the precision and rounding of the value as a
        // whole.
        if (look_.chamferFormat != (i == DimOfAngle ? ChfLengthAngle : ChfAngleLength)) continue;
        const double own = second ? second->GetPrecision() : 0;
        // Zero would be no precision at all, so 0.01 stands in for it, and also where there is no
        // second format.
        precisions[3 * side + i] = own > 0 ? own : 0.01;
        types[3 * side + i] = second ? second->GetType() : 0;
      }
    }
    if (look_.isDual) return;
    // The loop has filled the main side only. The dual one gets the same, two displays and three
    // of each other kind, so that the two halves never disagree.
    std::copy_n(displays_.begin(), 2, displays_.begin() + 2);
    for (auto* each : {&factors, &types}) std::copy_n(each->begin(), 3, each->begin() + 3);
    std::copy_n(precisions.begin(), 3, precisions.begin() + 3);
  }

  void WriteValueDirection() {
    const int orientation = look_.valueOrientation, reference = look_.valueReference;
    // Cumulated dimensions have parameters of their own and no reference, so nothing of the rest
    // applies to them.
    if (look_.isCumulated) {
      Put<"SMODCU">(Translate(orientation, {1, 2, 3}, 1));
      if (orientation == AtAngle) Put<"SORLIB">(look_.valueAccess->GetAngle());
      return;
    }
    Put<"SRFDI6">(TranslateReference(reference));
    // Only the screen counts as absolute here. Across is 4 on the screen, but 2 with the view as
    // reference.
    Put<"SMODO6">(TranslateOrientation(orientation, reference == OnScreen));
    // The angle is written only where the orientation asks for it; otherwise the standard keeps
    // its former one.
    if (orientation == AtAngle) Put<"SVALO6">(look_.valueAccess->GetAngle());
  }

  // A number is entered as it shall be read. What draws it converts it from millimetres or radians.
  double ConvertEntered(double number, Side side) {
    QORUnicodeString name;
    // Reads what WriteNumberFormats has settled, so it must not run before that. For a display in
    // inches, an entered 2 has to become 50.8.
    const int position = displays_[2 * side + (look_.quantity == DimOfAngle)];
    look_.standard->GetDescriptionName("NUMERICAL_DISPLAY", position, &name);
    const auto display = QORDrwNumDispDescr::Find(look_.standard, name);
    // A display without a description has no known unit, so the number goes on as it was entered.
    return display ? LegacyNumberWriter(display->AsLegacy()).FromUnit(number) : number;
  }

  void WriteFalseValue() {
    if (look_.falseMode == DimNotFake) return;
    constexpr int none[] = {0, 0};
    QORDrwYqStdParam signs = GetYqStdParam("SYMBAV", 1);
    signs.element = -1;
    look_.standard->SetStandardParameter(signs, none, 0);
    Put<"STYLIB">(look_.falseMode == DimFakeText ? 2 : 1);
    if (look_.falseMode == DimFakeText) {
      FixedTexts<SideCount, 8> texts;
      // The places are padded with blanks, so the lengths have to be told apart from the texts.
      const std::array lengths = {texts.Write(Main, look_.falseTexts[Main]), texts.Write(Dual, look_.falseTexts[Dual])};
      Put<"UKRAIN">(lengths);
      Put<"ULIBTY">(texts);
    } else {
      std::array<double, SideCount> numbers;
      const double measured = GetShownFactor(description_.GetMode(), look_.symmetry) * look_.valueAccess->GetValue();
      for (const Side side : {Main, Dual}) {
        const HRESULT entered = QORDrwDimBridgeXqYq::GetDoubleFromText(look_.falseTexts[side], numbers[side]);
        // Each side falls back alone: if only the dual text is no number, that side shows the
        // measured value. This one is not converted, since nobody has entered it in the unit of
        // the display.
        numbers[side] = SUCCEEDED(entered) ? ConvertEntered(numbers[side], side) : measured;
      }
      if (look_.quantity == DimOfLength)
        Put<"UVALTY">(numbers);
      else
        Put<"UVOLTY">(numbers);
    }
    Put<"SPGRAN">(std::array{valueFonts_[Main], valueFonts_[Dual]});
    Put<"IFCHAU">(GetHeight());
  }

  // ---- Its lines

  void WriteLine() {
    const DimensionLook::Line& line = look_.line;
    std::array<int, 8> symbols;
    symbols.fill(1);
    Put<"SCHOA2">(symbols);
    constexpr int automatic = 0, lastMode = 4;
    // A mode above 4 leaves both parameters as they are. Mode 0 gives 2 and 3, mode 1 gives 1 and
    // 1.
    if (line.symbolMode <= lastMode) {
      Put<"SAPPLI">(YesOrNo(line.symbolMode == automatic));
      Put<"USYPOS">(Translate(line.symbolMode, {3, 1, 2, 4, 5}, 1));
    }

    const bool hasParts = representation_ == DimLineTwoParts, hasLongLeader = representation_ == DimLineLeaderTwoParts;
    // Both kinds of leader have a symbol and an angle, but only the one in two parts has a length
    // of its own.
    if (representation_ == DimLineLeaderOnePart || hasLongLeader) {
      double degrees = 0, length = 0;
      look_.lineAccess->GetLeaderAngle(degrees);
      Put<"SCHOE2">(line.leaderSymbol);
      Put<"SVALO3">(degrees);
      if (hasLongLeader) {
        look_.lineAccess->GetLeaderLength(length);
        Put<"SLPPLD">(length);
      }
    }
    Put<"UMOBAS">(YesOrNo(!line.hasOneSymbol));
    Put<"UPARTI">(YesOrNo(hasParts));
    Put<"ULIPOS">(YesOrNo(hasParts));
    Put<"UMOLEA">(Translate(representation_, {1, 1, 2, 3}, 1));

    // Set before the overrun is asked for, which may put another side in its place for a line in
    // two parts.
    description_.extLineSide = line.overrunSide;
    if (hasParts) {
      double length = 0;
      look_.lineAccess->GetOverrun(length, description_.extLineSide);
      description_.lineSideMode = 1;  // where the user has put it
      Put<"SLDACA">(length);
    }
    const int reference = TranslateReference(line.reference);
    // Unlike for the value, the view counts as absolute here, too: across is 4 on the screen and
    // on the view, and 2 only along the line's own reference.
    const int orientation = TranslateOrientation(line.orientation, line.reference != OnLine);
    if (hasParts) {
      Put<"SRFDI2">(reference);
      Put<"SMODO2">(orientation);
      if (line.orientation == AtAngle) Put<"SVALO2">(look_.lineAccess->GetAngle());
    } else if (hasLongLeader) {
      Put<"SRFDI4">(reference);
      Put<"SMODO4">(orientation);
      if (line.orientation == AtAngle) Put<"SVALO4">(look_.lineAccess->GetAngle());
    }
  }

  void WriteForeshortening() {
    // Null when the look isn't foreshortened or the line is no linear one, so that the test below
    // covers both.
    const QORIDrwDimDimensionLineLinear_var linear =
        look_.line.isForeshortened ? look_.lineAccess : QORIDrwDimDimensionLine_var();
    const bool is = linear && linear->IsForshortened();
    Put<"UMOFOR">(YesOrNo(is));
    if (!is) return;
    const QORIDrwDimDimensionLineForshortened_var shortened = linear->GetForshortenedLine();
    // The modes count from 0 in the dimension and from 1 in the parameter.
    Put<"SECRPC">(shortened->GetValueLocationMode() + 1);
    Put<"STRPAR">(shortened->GetSegmentOrientationMode() + 1);
    Put<"SANTBR">(shortened->GetForshortenedAngle());
    Put<"SRAPLN">(shortened->GetSymbolRatio());
    Put<"SECHE3">(shortened->GetSymbolScale());
    Put<"SCHOC2">(look_.line.secondSymbol);
    description_.representation = 2;
  }

  void WriteFunnel() {
    const QORIDrwDimFunnel_var funnel = look_.GetFunnel();
    if (!funnel) return;
    Put<"SANBRI">(funnel->GetAngle());
    Put<"SDECBR">(funnel->GetHeight());
    // The sign carries the mode: a width of 5 is written as -5 in mode 1 and as 5 in any other.
    Put<"SLBRIS">(funnel->GetFunnelMode() == 1 ? -funnel->GetWidth() : funnel->GetWidth());
  }

  // ---- What stands around its values

  static constexpr int SignsOfSide = 11, TextsOfSide = 6;

  // Each side fills eleven entries with the same sign, main 0 to 10 and dual 11 to 21. If neither
  // has one, every entry is eight stars. If only the other side has one, the entry is blank but
  // for a star in its second byte.
  void WriteSigns() {
    FixedTexts<SideCount * SignsOfSide, 8> signs;
    std::array<int, SideCount * SignsOfSide> places, fonts;
    const bool hasSigns = !values_[Main].sign.IsNull() || !values_[Dual].sign.IsNull();
    QORIDftAnnDataFromStd_var symbols;
    // Looked up only when needed; FindSign returns before it uses this if there is no sign.
    if (hasSigns) symbols = QORTextBasicServices::GetAnnStandard(look_.dimension);
    for (const Side side : {Main, Dual}) {
      const Value& value = values_[side];
      const Sign sign = FindSign(side, symbols);
      for (int i = side * SignsOfSide; i < (side + 1) * SignsOfSide; ++i) {
        places[i] = value.signPlace;
        fonts[i] = sign.font;
        if (!hasSigns)
          std::memset(signs[i], '*', 8);
        else if (value.sign.IsNull())
          signs[i][1] = '*';
        else if (sign.legacyCode)
          signs[i][0] = sign.legacyCode;
        else
          signs.Write(i, sign.text);
      }
    }
    // Without signs the fonts in the standard stay, while the signs and their places are written
    // in any case.
    if (hasSigns) Put<"SPGPRF">(fonts);
    Put<"SLIPRF">(signs);
    Put<"SPROSU">(places);
  }

  struct Sign {
    QORUnicodeString text;
    int font;
    char legacyCode = 0;  // in the legacy symbol font, in place of a text
  };
  // Falls back to the sign's own text in the font of the value whenever the standard has no
  // character for it.
  Sign FindSign(Side side, const QORIDftAnnDataFromStd_var& symbols) {
    constexpr int legacySymbolFont = 9;
    const Value& value = values_[side];
    Sign sign{value.sign, valueFonts_[side]};
    QORUnicodeString font, character;
    if (sign.text.IsNull() || !symbols) return sign;
    const HRESULT found = symbols->GetSymbol(value.sign, font, character);
    if (FAILED(found) || character.IsNull()) return sign;
    // This is a success code, which FAILED lets pass, so it has to be told apart here. The
    // character then is turned into a code of the legacy symbol font. If that code is 0,
    // WriteSigns writes the text instead.
    if (found == S_NOTAPPLIED) {
      if (value.sign != "<THREADPREFIX>") sign.font = legacySymbolFont;
      sign.legacyCode = UnicarToSymbol(character[0]);
    } else {
      sign.font = GetFont(font, value, true);
      sign.text = character.GetSubString(0, 1);
    }
    return sign;
  }

  void WriteTexts() {
    // A value has four texts but six entries, of which the third and the last stay unused. Those
    // of the dual value go to 6, 7, 9 and 10.
    constexpr int places[] = {0, 1, 3, 4};
    FixedTexts<SideCount * TextsOfSide, 16> texts;
    std::array<int, SideCount * TextsOfSide> has, lengths = {}, fonts;
    has.fill(YesOrNo(false));
    bool hasAny = false;
    for (const Side side : {Main, Dual}) {
      const Value& value = values_[side];
      // A sign alone is enough for the dimension to count as having texts.
      hasAny = hasAny || !value.sign.IsNull();
      std::fill_n(fonts.begin() + side * TextsOfSide, TextsOfSide, valueFonts_[side]);
      for (int i = 0; i < 4; ++i) {
        if (value.texts[i].IsNull()) continue;
        const int place = side * TextsOfSide + places[i];
        hasAny = true;
        has[place] = YesOrNo(true);
        lengths[place] = texts.Write(place, value.texts[i]);
      }
    }
    Put<"UFTASS">(YesOrNo(hasAny));
    Put<"UTEXTE">(has);
    Put<"UCLIBE">(lengths);
    Put<"UGRAPH">(fonts);
    Put<"ULIBEL">(texts);
    QORDftTextBoxDisplay display = TextBoxValue;
    if (const QORIDrwAnnotationComponent_var component = look_.dimension) component->GetTextBoxDisplay(display);
    Put<"UVISUA">(display);
  }

  void WriteTolerances() {
    std::array<int, SideCount> has, formats = {};
    const int count = look_.legacy->CountDescriptions(LegacyTolerances);
    const Value *limits = nullptr, *fit = nullptr;  // the main value's, for both, where it has some
    // Main comes last so that it overrides the dual value. Limits and fit are chosen apart: they
    // may come from different sides.
    for (const Side side : {Dual, Main}) {
      const Value& value = values_[side];
      has[side] = YesOrNo(value.hasLimits || value.hasFit);
      if (value.hasLimits) limits = &value;
      if (value.hasFit) fit = &value;
      constexpr int oneText = 7;
      // Limits that are wanted but not given leave only the text of the fit to show.
      const bool wantsLimits = value.replacesFit || value.toleranceKind == DimLimitsAndFit,
                 hasTextAlone = value.keepsFit || (wantsLimits && !value.hasLimits);
      // The layout is a number among the descriptions of the standard, so it can't exceed their
      // count: with 5 of them, 7 becomes 5.
      formats[side] = std::min(hasTextAlone ? oneText : value.toleranceLayout, count);
    }
    Put<"UFTOLE">(YesOrNo(limits || fit));
    Put<"UMODTO2">(has);
    if (limits || fit) Put<"UNMDTE2">(formats);
    // Those of a fit tell how fine the size has to be.
    if (const Value* known = limits ? limits : fit) {
      const double lower = known->lowerLimit, upper = known->upperLimit;
      Put<"UTOLNU">(std::array{lower, upper, lower, upper});
    }
    if (!fit) return;
    FixedTexts<2 * SideCount, 8> written;
    for (const Side side : {Main, Dual}) {
      // In each pair the second fit goes before the first, and both sides get the same pair.
      written.Write(2 * side, fit->secondFit);
      written.Write(2 * side + 1, fit->firstFit);
    }
    Put<"UTOLAL">(written);
  }

  void WriteScoringAndFrame() {
    const auto [scoring, ofMain, ofDual] = look_.scoring;
    const bool isScored = scoring && (ofMain || ofDual);
    Put<"UFSOCO">(YesOrNo(isScored));
    if (isScored) Put<"SCORED">(std::array{Translate(ofMain, {1, 2, 3}, 1), Translate(ofDual, {1, 2, 3}, 1)});
    enum Scoring { Under = 1, Through, Over };
    // Written even if nothing is scored: kind 0 gives 1, 1, 1 and through gives 1, 2, 1. A kind
    // beyond these leaves all three as they were.
    if (scoring <= Over) {
      Put<"USOULI">(YesOrNo(scoring == Under));
      Put<"URATUR">(YesOrNo(scoring == Through));
      Put<"USURLI">(YesOrNo(scoring == Over));
    }

    const auto [shape, part, group] = look_.frame;
    Put<"UFRACO">(YesOrNo(shape != 0));
    // Shape 0 never gets here, so the first entry of the table only fills its place. Shape 3 gives
    // 21, and one beyond the table gives 4.
    if (shape) Put<"UNMEN1">(Translate(shape, {4, 4, 9, 21, 7, 1, 3, 2, 19}, 4));
    Put<"SENCAD">(Translate(part, {1, 2, 3}, 1));
    Put<"SDUCAD">(Translate(group, {3, 4, 2, 1}, 3));
  }

  void WriteCharacters() {
    const double height = GetHeight();
    std::array<double, SideCount * TextsOfSide> heights;
    heights.fill(height);
    Put<"UNMGEC">(valueFonts_[Main]);
    Put<"UGEHAU">(height);
    Put<"IASHAU">(heights);
  }

  const DimensionLook& look_;
  const DimensionLook::Value (&values_)[SideCount];
  QORAnnDescription& description_;
  const QORIDrwMappingTable_var fonts_;
  // Starts as the look has it and may be changed by WriteKind.
  int representation_ = look_.line.representation;
  int valueFonts_[SideCount] = {};  // numbers of their legacy fonts
  // Have to be declared before displays_, which is initialised from them.
  const int lengthDisplay_ = GetUsualLegacyDisplay(QORUnitOfValues::Length),
            angleDisplay_ = GetUsualLegacyDisplay(QORUnitOfValues::Angle);
  // Of lengths and angles, for the main and the dual value.
  std::array<int, 4> displays_ = {lengthDisplay_, angleDisplay_, lengthDisplay_, angleDisplay_};
};

}  // namespace

// Without a dimension the description stays as it is.
void QORDrwDimBridgeXqYq::InitYqCurrentState(const QORIDrwDimDimension_var& dimension, QORAnnDescription& description) {
  if (dimension) InitYqCurrentState(DimensionLook(dimension), description);
}

void QORDrwDimBridgeXqYq::InitYqCurrentState(const DimensionLook& look, QORAnnDescription& description) {
  StateWriter writer(look, description);
  // If anything is missing, neither the standard nor the description is touched.
  if (writer.HasAll()) writer.Run();
}
