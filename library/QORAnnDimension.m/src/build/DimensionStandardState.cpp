// How a dimension looks, told to the legacy standard, from which its legacy element is made.
#include <array>
#include <cstring>

#include "host/legacy/model.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ChamferFormat.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionValueParts.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimBridgeXqYq.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DrwPropertiesServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/ElementText.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"

namespace {

enum Side { Main = 0, Dual = 1 };
constexpr int SideCount = 2;
enum Reference { OnScreen = 0, OnView = 1, OnLine = 2 };
enum Orientation { Along = 0, Across = 1, AtAngle = 2 };

int YesOrNo(bool is) { return is ? 2 : 1; }

// The entry of a table for a code; the fallback outside.
template <std::size_t size>
int Translate(int code, const int (&table)[size], int fallback) {
  return code >= 0 && code < static_cast<int>(size) ? table[code] : fallback;
}
int TranslateReference(int reference) { return Translate(reference, {1, 4, 3}, 1); }
// What is absolute is level or upright, anything else along or across its reference.
int TranslateOrientation(int orientation, bool isAbsolute) {
  return isAbsolute ? Translate(orientation, {3, 4, 5}, 1) : Translate(orientation, {1, 2, 5}, 1);
}

// Texts of fixed length, as the legacy standard holds them: blank until they are written.
template <int count, int length>
class FixedTexts {
 public:
  FixedTexts() { std::memset(texts_, ' ', sizeof texts_); }
  int Write(int place, const QORUnicodeString& text) {  // the bytes that it took
    const std::string_view bytes = GetElementText(text, length);
    std::memcpy(texts_[place], bytes.data(), bytes.size());
    return static_cast<int>(bytes.size());
  }
  char* operator[](int place) { return texts_[place]; }

 private:
  char texts_[count][length];
};

// What is read of one value.
struct ValueState : DimensionValueParts {
  explicit ValueState(const DimensionValueParts& parts) : DimensionValueParts(parts) {}

  int font = 1;  // number of its legacy font
  QORUnicodeString texts[4], sign;
  int signPlace = 1;  // 2 before, 3 behind the value
  int toleranceKind = 0;
  bool hasLimits = false, hasFit = false, keepsFit = false;
};

class StateWriter {
 public:
  StateWriter(const QORIDrwDimDimension_var& dimension, QORAnnDescription& description)
      : dimension_(dimension),
        description_(description),
        model_(dimension),
        standard_(GetLegacyStandardOf(dimension)),
        fonts_(standard_),
        line_(dimension->GetDimensionLine()),
        value_(dimension->GetValue()),
        values_{ValueState(DimensionValueParts::OfMain(value_)), ValueState(DimensionValueParts::OfDual(value_))},
        isCumulated_(IsCumulatedDim(dimension)),
        quantity_(IsLengthOrAngleDim(dimension)) {
    isDual_ = static_cast<bool>(values_[Dual]);
    if (!isDual_) values_[Dual] = values_[Main];
    const QORIDftDimChamfer_var chamfer = dimension;
    if (dimension->GetDimensionType() == DrwDimChamfer && chamfer) chamfer->GetChamferValFormat(&chamferFormat_);
  }
  bool HasAll() const {
    return !AnnMissing(model_) && !AnnMissing(standard_) && !AnnMissing(fonts_) && !AnnMissing(line_) &&
           !AnnMissing(values_[Main]);
  }

  void Run() {
    ReadValues();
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
  template <class T>
  void Put(const QORDrwYqStdParam& parameter, const T& value) {
    const int size = parameter.element > 0 ? parameter.ElementSize() : parameter.Size();
    if (!AnnFails(sizeof value == static_cast<std::size_t>(size), parameter.name))
      standard_->SetStandardParameter(parameter, &value, 0);
  }
  template <class T>
  void Put(const char* name, const T& value) {
    Put(GetYqStdParam(name), value);
  }

  // ---- Reading

  int GetFont(const QORUnicodeString& name, const DimensionValueParts& value, bool isSymbol) {
    const int version = model_->GetStyleVersion();
    const bool hasOwn = !isSymbol || version >= SinceSymbolWidths;
    QORUnicodeString font = name;
    return fonts_->GetYqFontNumber(font, version, 0, hasOwn ? value.dressUp->GetRatio() : 1.0,
                                   hasOwn ? value.dressUp->GetSpacing() : 0.2, isSymbol);
  }

  void ReadValue(ValueState& value) {
    value.font = GetFont(value.dressUp->GetFontName(), value, false);
    value.text->GetTexts(value.texts[0], value.texts[1], value.texts[2], value.texts[3]);
    for (const int kind : {1, 2}) {
      if (!value.sign.IsNull() || FAILED(value.text->GetPSText(value.sign, kind)) || value.sign.IsNull()) continue;
      value.signPlace = kind + 1;
    }
    value.toleranceKind = value.tolerance->GetToleranceType();
  }
  void ReadValues() {
    enum Kind { Limits = 1, Fit = 2, Both = 4 };
    constexpr int keptBy[SideCount] = {2, 1};  // bits of the state
    const int kept = model_->GetMultiTolStatus();
    for (const Side side : {Main, Dual}) {
      ValueState& value = values_[side];
      if (side == Main || isDual_)
        ReadValue(value);
      else
        value = values_[Main];
      const int kind = value.toleranceKind;
      value.keepsFit = kind == Both && kept > 0 && (kept & keptBy[side]);
      value.hasFit = kind == Fit || kind == Both;
      value.hasLimits = kind == Limits || (kind == Both && !value.keepsFit);
    }
    const QORIDrwDimFakeComponent_var fake = value_->GetFakeComponent();
    if (fake) falseMode_ = fake->GetFakeMode();
    if (falseMode_) {
      falseTexts_[Main] = fake->GetFakeMainValue();
      falseTexts_[Dual] = fake->GetFakeDualValue();
    } else if (value_->GetStringValue(falseTexts_[Main]) == S_OK) {
      falseMode_ = DimFakeText;
      falseTexts_[Dual] = falseTexts_[Main];
    }
  }

  double GetHeight() const {
    constexpr double ofStandards = 3.5;
    const double height = values_[Main].dressUp->GetSize();
    return height > 0 ? height : ofStandards;
  }

  // ---- Which kind of dimension it is

  void WriteKind() {
    const int symmetry = dimension_->GetSymmetryMode();
    if (symmetry == 0) description_.dimensionMode = DrwDimClassical;
    if (symmetry == 1) {
      description_.dimensionMode = DrwDimHalfDim;
      description_.lineMode = LegacyHalfLine;
    }
    if (isCumulated_) {
      description_.dimensionMode = DrwDimCumulate;
      if (line_->GetRepresentation() == DimLineTwoParts) line_->SetRepresentation(DimLineRegular);
    }
    const QORIDrwDimExtensionLine_var extension = dimension_->GetExtensionLine();
    if (extension) Put("SDEPLR", isCumulated_ ? 0.0 : extension->GetOverrun());
    if (chamferFormat_ >= ChfLength && chamferFormat_ <= ChfAngleLength) {
      int representation = 0;
      QORIDftDimChamfer_var(dimension_)->GetChamferRepType(&representation);
      if (representation == ChfRepTwo && line_->GetRepresentation() == DimLineRegular) representation = ChfRepOne;
      Put("SMECHA", chamferFormat_);
      Put(GetYqStdParam("SMESRE", chamferFormat_), representation);
      description_.chamferValue = chamferFormat_;
    }
    const int display = value_->GetDualValueDisplay();
    constexpr int Below = 1, Beside = 3;
    Put("UFDUAL", YesOrNo(display != 0));
    if (display != Beside) Put("SDUFRA", YesOrNo(display != Below));
    Put("SPRLDU", YesOrNo(display == Beside));
  }

  // ---- How its numbers are written

  struct Rounding {
    explicit Rounding(const QORIDrwDimFormat_var& format) {
      if (!format) return;
      if (const double own = format->GetPrecision(); own > 0) precision = own;
      type = format->GetType();
    }
    double precision = 0.01;
    int type = 0;
  };

  // Lengths and angles have formats of their own, each for the main and the dual value.
  void WriteNumberFormats() {
    std::array<int, 4> displays = {1, 6, 1, 6};
    std::array<int, 6> factors, types;
    std::array<double, 6> precisions;
    factors.fill(1);
    if (dimension_->GetDimensionType() == DrwDimChamfer)
      ReadChamferFormats(displays, factors);
    else
      for (const Side side : {Main, Dual}) {
        const QORIDrwDimFormat_var& format = values_[side].format;
        QORUnicodeString name;
        if (quantity_ == DimOfNothing || !format->GetLabel(name) || name.IsNull()) continue;
        standard_->FindDescription("NUMERICAL_DISPLAY", name, &displays[2 * side + quantity_]);
        factors[3 * side + quantity_] = format->GetDisplayFactor();
      }
    if (displays[1] == 1 || displays[3] == 1) displays[1] = displays[3] = 6;

    for (const Side side : {Main, Dual}) {
      const Rounding first(values_[side].format), second(values_[side].secondFormat);
      for (int i = 0; i < 3; ++i) {
        const bool isSecond = chamferFormat_ == (i == DimOfAngle ? ChfLengthAngle : ChfAngleLength);
        precisions[3 * side + i] = (isSecond ? second : first).precision;
        types[3 * side + i] = (isSecond ? second : first).type;
      }
    }
    const bool isAngle = quantity_ == DimOfAngle;
    Put("UNMFAF", displays);
    Put("SFAVNU", std::array{displays[isAngle], displays[2 + isAngle]});
    Put("UNUFAC", factors);
    Put("UVAPRE", precisions);
    Put("UPRCFA", types);
    int autoMode = DimPlacedByHand;
    const HRESULT known = dimension_->GetAutoMode(&autoMode);
    const bool isSideChosen = SUCCEEDED(known) && GetDimensionSlots(dimension_).Has(DimensionStyleBlock.ValueSide);
    if (!isSideChosen) autoMode = DimPlacedAutomatically;
    Put(AutoModeParam, autoMode);
  }

  void ReadChamferFormats(std::array<int, 4>& displays, std::array<int, 6>& factors) {
    QORILinkableObject_var element;
    QORDrwAnnComponentServices::GetYqObject(dimension_, element);
    const QORIYqDimension_var drawn = element;
    for (int side = 0; side <= (isDual_ ? Dual : Main); ++side) {
      const auto read = [&](const QORIDrwDimFormat_var& format, int place, DimQuantity quantity) {
        const int number = isDual_ ? SideCount * place + side + 1 : place + 1;  // as the element counts its values
        SynchronizeChamferFormat(format, quantity == DimOfAngle, standard_, drawn, number,
                                 displays[2 * side + quantity], factors[3 * side + quantity]);
      };
      const bool startsWithAngle = chamferFormat_ == ChfAngleLength;
      read(values_[side].format, 0, startsWithAngle ? DimOfAngle : DimOfLength);
      if (startsWithAngle) read(values_[side].secondFormat, 1, DimOfLength);
      if (chamferFormat_ == ChfLengthAngle) read(values_[side].secondFormat, 1, DimOfAngle);
    }
    if (isDual_) return;
    std::copy_n(displays.begin(), 2, displays.begin() + 2);
    std::copy_n(factors.begin(), 3, factors.begin() + 3);
  }

  void WriteValueDirection() {
    const int orientation = value_->GetValueOrientation(), reference = value_->GetValueReference();
    if (isCumulated_) {
      Put("SMODCU", Translate(orientation, {1, 2, 3}, 1));
      if (orientation == AtAngle) Put("SORLIB", value_->GetAngle());
      return;
    }
    Put("SRFDI6", TranslateReference(reference));
    Put("SMODO6", TranslateOrientation(orientation, reference == OnScreen));
    if (orientation == AtAngle) Put("SVALO6", value_->GetAngle());
  }

  void WriteFalseValue() {
    if (falseMode_ == DimNotFake) return;
    QORDrwYqStdParam signs = GetYqStdParam("SYMBAV", 1);
    signs.element = -1;
    Put(signs, std::array{0, 0});
    Put("STYLIB", falseMode_ == DimFakeText ? 2 : 1);
    if (falseMode_ == DimFakeText) {
      FixedTexts<SideCount, 8> texts;
      const std::array lengths = {texts.Write(Main, falseTexts_[Main]), texts.Write(Dual, falseTexts_[Dual])};
      Put("UKRAIN", lengths);
      Put("ULIBTY", texts);
    } else {
      std::array<double, SideCount> numbers;
      for (const Side side : {Main, Dual})
        if (FAILED(QORDrwDimBridgeXqYq::GetDoubleFromText(falseTexts_[side], numbers[side])))
          numbers[side] = value_->GetValue();
      Put(quantity_ == DimOfLength ? "UVALTY" : "UVOLTY", numbers);
    }
    Put("SPGRAN", std::array{values_[Main].font, values_[Dual].font});
    Put("IFCHAU", GetHeight());
  }

  // ---- Its lines

  void WriteLine() {
    std::array<int, 8> symbols;
    symbols.fill(1);
    Put("SCHOA2", symbols);
    constexpr int automatic = 0, lastMode = 4;
    const int symbolMode = line_->GetSymbolMode();
    if (symbolMode <= lastMode) {
      Put("SAPPLI", YesOrNo(symbolMode == automatic));
      Put("USYPOS", Translate(symbolMode, {3, 1, 2, 4, 5}, 1));
    }

    const int representation = line_->GetRepresentation();
    const bool hasParts = representation == DimLineTwoParts, hasLongLeader = representation == DimLineLeaderTwoParts;
    if (representation == DimLineLeaderOnePart || hasLongLeader) {
      int symbol = 1;
      double degrees = 0, length = 0;
      line_->GetLeaderSymbolMode(symbol);
      line_->GetLeaderAngle(degrees);
      Put("SCHOE2", symbol);
      Put("SVALO3", degrees);
      if (hasLongLeader) {
        line_->GetLeaderLength(length);
        Put("SLPPLD", length);
      }
    }
    Put("UMOBAS", YesOrNo(!HasOneSymbol(dimension_)));
    Put("UPARTI", YesOrNo(hasParts));
    Put("ULIPOS", YesOrNo(hasParts));
    Put("UMOLEA", Translate(representation, {1, 1, 2, 3}, 1));

    description_.extLineSide = line_->GetOverrunSide();
    if (hasParts) {
      double length = 0;
      line_->GetOverrun(length, description_.extLineSide);
      description_.lineSideMode = 1;  // where the user has put it
      Put("SLDACA", length);
    }
    if (!hasParts && !hasLongLeader) return;
    const int orientation = line_->GetOrientation(), reference = line_->GetReference();
    Put(hasParts ? "SRFDI2" : "SRFDI4", TranslateReference(reference));
    Put(hasParts ? "SMODO2" : "SMODO4", TranslateOrientation(orientation, reference != OnLine));
    if (orientation == AtAngle) Put(hasParts ? "SVALO2" : "SVALO4", line_->GetAngle());
  }

  void WriteForeshortening() {
    const auto shortened = QORDrwForshortenServices::GetForshortenedDimLine(dimension_);
    const QORIDrwDimDimensionLineLinear_var linear = line_;
    const bool is = shortened && linear && linear->IsForshortened();
    Put("UMOFOR", YesOrNo(is));
    if (!is) return;
    int first = 0, second = 0;
    line_->GetSymbols(first, second);
    Put("SECRPC", shortened->GetValueLocationMode() + 1);
    Put("STRPAR", shortened->GetSegmentOrientationMode() + 1);
    Put("SANTBR", shortened->GetForshortenedAngle());
    Put("SRAPLN", shortened->GetSymbolRatio());
    Put("SECHE3", shortened->GetSymbolScale());
    Put("SCHOC2", second);
    description_.representation = 2;
  }

  void WriteFunnel() {
    const QORIDrwDimExtensionLineLinear_var extension = dimension_->GetExtensionLine();
    const QORIDrwDimFunnel_var funnel =
        extension && extension->GetHaveFunnel() ? extension->GetFunnel() : QORIDrwDimFunnel_var();
    if (!funnel) return;
    Put("SANBRI", funnel->GetAngle());
    Put("SDECBR", funnel->GetHeight());
    Put("SLBRIS", funnel->GetFunnelMode() == 1 ? -funnel->GetWidth() : funnel->GetWidth());
  }

  // ---- What stands around its values

  static constexpr int SignsOfSide = 11, TextsOfSide = 6;

  void WriteSigns() {
    FixedTexts<SideCount * SignsOfSide, 8> signs;
    std::array<int, SideCount * SignsOfSide> places, fonts;
    const bool hasSigns = !values_[Main].sign.IsNull() || !values_[Dual].sign.IsNull();
    QORIDftAnnDataFromStd_var symbols;
    if (hasSigns) symbols = QORTextBasicServices::GetAnnStandard(dimension_);
    for (const Side side : {Main, Dual}) {
      const ValueState& value = values_[side];
      const Sign sign = FindSign(value, symbols);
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
    if (hasSigns) Put("SPGPRF", fonts);
    Put("SLIPRF", signs);
    Put("SPROSU", places);
  }

  struct Sign {
    QORUnicodeString text;
    int font;
    char legacyCode = 0;  // in the legacy symbol font, in place of a text
  };
  Sign FindSign(const ValueState& value, const QORIDftAnnDataFromStd_var& symbols) {
    constexpr int legacySymbolFont = 9;
    Sign sign{value.sign, value.font};
    QORUnicodeString font, character;
    if (sign.text.IsNull() || !symbols) return sign;
    const HRESULT found = symbols->GetSymbol(value.sign, font, character);
    if (FAILED(found) || character.IsNull()) return sign;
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
    constexpr int places[] = {0, 1, 3, 4};
    FixedTexts<SideCount * TextsOfSide, 16> texts;
    std::array<int, SideCount * TextsOfSide> has, lengths = {}, fonts;
    has.fill(YesOrNo(false));
    bool hasAny = false;
    for (const Side side : {Main, Dual}) {
      const ValueState& value = values_[side];
      hasAny = hasAny || !value.sign.IsNull();
      std::fill_n(fonts.begin() + side * TextsOfSide, TextsOfSide, value.font);
      for (int i = 0; i < 4; ++i) {
        if (value.texts[i].IsNull()) continue;
        const int place = side * TextsOfSide + places[i];
        hasAny = true;
        has[place] = YesOrNo(true);
        lengths[place] = texts.Write(place, value.texts[i]);
      }
    }
    Put("UFTASS", YesOrNo(hasAny));
    Put("UTEXTE", has);
    Put("UCLIBE", lengths);
    Put("UGRAPH", fonts);
    Put("ULIBEL", texts);
    QORDftTextBoxDisplay display = TextBoxValue;
    if (const QORIDrwAnnotationComponent_var component = dimension_) component->GetTextBoxDisplay(display);
    Put("UVISUA", display);
  }

  void WriteTolerances() {
    std::array<int, SideCount> has, formats = {};
    const int count = standard_->GetNbDescriptions("TOLERANCE");
    const ValueState *limits = nullptr, *fit = nullptr;  // the main value's, for both, where it has some
    for (const Side side : {Dual, Main}) {
      const ValueState& value = values_[side];
      has[side] = YesOrNo(value.hasLimits || value.hasFit);
      if (value.hasLimits) limits = &value;
      if (value.hasFit) fit = &value;
      constexpr int oneText = 7;
      QORUnicodeString name;
      if (value.tolerance->GetToleranceName(name)) standard_->FindDescription("TOLERANCE", name, &formats[side]);
      if (value.keepsFit) formats[side] = oneText;
      formats[side] = std::min(formats[side], count);
    }
    Put("UFTOLE", YesOrNo(limits || fit));
    Put("UMODTO2", has);
    if (limits || fit) Put("UNMDTE2", formats);
    if (limits) {
      const double lower = limits->tolerance->GetLowerValue(), upper = limits->tolerance->GetUpperValue();
      Put("UTOLNU", std::array{lower, upper, lower, upper});
    }
    if (!fit) return;
    const QORIDrwDimToleranceAlphaNum_var texts = fit->tolerance;
    const QORUnicodeString behind = fit->keepsFit ? " / ###" : "";
    FixedTexts<2 * SideCount, 8> written;
    for (const Side side : {Main, Dual}) {
      written.Write(2 * side, texts->GetSecondAlphaTol() + behind);
      written.Write(2 * side + 1, texts->GetFirstAlphaTol() + behind);
    }
    Put("UTOLAL", written);
  }

  void WriteScoringAndFrame() {
    QORIDrwDimDressUp& look = *values_[Main].dressUp;
    const int scoring = look.GetScoringDescription1();
    const int ofMain = look.GetScoringDescription2(), ofDual = look.GetScoringDescription3();
    const bool isScored = scoring && (ofMain || ofDual);
    Put("UFSOCO", YesOrNo(isScored));
    if (isScored) Put("SCORED", std::array{Translate(ofMain, {1, 2, 3}, 1), Translate(ofDual, {1, 2, 3}, 1)});
    enum Scoring { Under = 1, Through, Over };
    if (scoring <= Over) {
      Put("USOULI", YesOrNo(scoring == Under));
      Put("URATUR", YesOrNo(scoring == Through));
      Put("USURLI", YesOrNo(scoring == Over));
    }

    const QORIDrwDimFrame_var frame = look.GetFrame();
    if (!frame) return;
    const int shape = frame->GetFrameDescription1();
    Put("UFRACO", YesOrNo(shape != 0));
    if (shape) Put("UNMEN1", Translate(shape, {4, 4, 9, 21, 7, 1, 3, 2, 19}, 4));
    Put("SENCAD", Translate(frame->GetFrameDescription2(), {1, 2, 3}, 1));
    Put("SDUCAD", Translate(frame->GetFrameDescription3(), {3, 4, 2, 1}, 3));
  }

  void WriteCharacters() {
    const double height = GetHeight();
    std::array<double, SideCount * TextsOfSide> heights;
    heights.fill(height);
    Put("UNMGEC", values_[Main].font);
    Put("UGEHAU", height);
    Put("IASHAU", heights);
  }

  const QORIDrwDimDimension_var& dimension_;
  QORAnnDescription& description_;
  const QORIDrwDimDimensionMdl_var model_;
  const QORIAnnotationStandard_var standard_;
  const QORIDrwMappingTable_var fonts_;
  const QORIDrwDimDimensionLine_var line_;
  const QORIDrwDimValue_var value_;
  ValueState values_[SideCount];  // without a dual value the main one twice
  const bool isCumulated_;
  const int quantity_;  // DimQuantity
  bool isDual_ = false;
  int chamferFormat_ = 0;  // 0: it is no chamfer

  int falseMode_ = DimNotFake;
  QORUnicodeString falseTexts_[SideCount];
};

}  // namespace

void QORDrwDimBridgeXqYq::InitYqCurrentState(const QORIDrwDimDimension_var& dimension, QORAnnDescription& description) {
  if (!dimension) return;
  StateWriter writer(dimension, description);
  if (writer.HasAll()) writer.Run();
}
