// The styles of dimensions. Each group of parameters is one list, which dresses a dimension or fills a style.
#include <memory>
#include <utility>

#include "host/drawing/constraints.h"
#include "host/drawing/toolboxes.h"
#include "host/runtime/is_there.h"
#include "host/standard/end_symbols.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnBase.m/PublicInterfaces/StandardFrames.h"
#include "library/QORAnnDimension.m/PublicInterfaces/HeldDimensionText.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "library/QORAnnStyle.m/LocalInterfaces/TextStyleParameters.h"
#include "library/QORAnnStyle.m/PublicInterfaces/DimensionStyleFamily.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORDftElementWithStyle.h"

namespace {

constexpr const char *DistanceFamily = "DistanceLengthDimension", *CurvilinearFamily = "CurvilinearLengthDimension",
                     *AngleFamily = "AngleDimension", *RadiusFamily = "RadiusDimension",
                     *DiameterFamily = "DiameterDimension", *ChamferFamily = "ChamferDimension";
constexpr int FirstVersionWithCurvilinearLengths = 280;

}  // namespace

const char* GetDimensionStyleFamily(const QORIDrwDimDimension_var& dimension) {
  const int type = dimension ? dimension->GetDimensionType() : static_cast<int>(DrwDimNoType);
  if (IsOfRadiusFamily(type)) return RadiusFamily;
  switch (type) {
    case DrwDimAngle:
    case DrwDimAngleArc:
      return AngleFamily;
    case DrwDimDiameterCone:
      return DistanceFamily;
    case DrwDimChamfer:
      return ChamferFamily;
    case DrwDimLengthCurvilinear: {
      const QORIDrwStandard_var standard = QORAnnModelToolbox::GetStandard(dimension);
      return standard && standard->GetVersion() < FirstVersionWithCurvilinearLengths ? DistanceFamily
                                                                                     : CurvilinearFamily;
    }
    default:
      return IsOfDiameterFamily(type) ? DiameterFamily : DistanceFamily;
  }
}

namespace {

// ------------------------------------------------------------------------------------------------------------- Names

constexpr StyleNames YesOrKeep{{{"No", 0}, {"Yes", 1}}, NoStyleCode};
constexpr StyleNames ReferenceNames{{{"Screen", 0}, {"View", 1}, {"Dimension line", 2}}, 0};
constexpr StyleNames DualDisplayNames{{{"No dual value", 0}, {"Below", 1}, {"Fractional", 2}, {"Side-by-side", 3}}, 0};
constexpr StyleNames FakeModeNames{
    {{"None", DimNotFake}, {"Numerical", DimFakeNumber}, {"Alphanumerical", DimFakeText}}, NoStyleCode};
constexpr StyleNames ChamferFormatNames{{{"Length", ChfLength},
                                         {"Length * Length", ChfLengthLength},
                                         {"Length * Angle", ChfLengthAngle},
                                         {"Angle * Length", ChfAngleLength}},
                                        ChfLengthLength};
constexpr StyleNames ChamferDisplayNames{{{"1 extension line", ChfRepTwo}, {"2 extension lines", ChfRepByLengths}},
                                         ChfRepByLengths};
constexpr StyleNames TillCenterNames{{{"Yes", 1}, {"No", 2}}, NoStyleCode};
constexpr StyleNames OneSymbolNames{{{"Yes", 1}, {"No", 2}}, 2, "No"};
constexpr StyleNames SymbolModeNames{{{"Auto", 0}, {"InIn", 1}, {"OutOut", 2}, {"InOut", 3}, {"OutIn", 4}}, 0};
template <int... codes>
struct LineSymbols {
  static constexpr std::initializer_list<std::pair<const char*, int>> names{{EndSymbols[codes].name, codes}...};
};
constexpr auto ListLineSymbols = []<int... codes>(std::integer_sequence<int, codes...>) {
  return LineSymbols<codes...>::names;
};
constexpr StyleNames SymbolNames{ListLineSymbols(std::make_integer_sequence<int, LineSymbolCount>()), 1, "None"};
constexpr StyleNames SegmentNames{{{"On short segment", 0}, {"On long segment", 1}}, NoStyleCode, "On long segment"};
constexpr StyleNames SegmentOrientationNames{{{"Parallel", 0}, {"Convergent", 1}}, NoStyleCode, "Convergent"};
constexpr StyleNames MoveEndPointNames{{{"No", 1}, {"Yes", 2}}, 1, "No"};
constexpr StyleNames HideNames{{{"No", 1}, {"Yes", 0}}, 1, "Yes"};  // the codes say whether a line is shown
constexpr StyleNames FunnelModeNames{{{"External", 0}, {"Internal", 1}}, 0, "External"};
constexpr StyleNames FunnelSideNames{{{"Left or bottom", 0}, {"Right or top", 1}, {"Both sides", 2}}, 2};
// Dimensions have some of the frames in their fixed size only.
constexpr StyleNames FrameNames{{{"None", FrameNone},
                                 {"Rectangle", FrameRectangle},
                                 {"Circle", FrameCircle},
                                 {"RightFlag", FrameRightFlag},
                                 {"Oblong", FrameOblong},
                                 {"Square", FirstStandardFrame + FrameSquare},
                                 {"ScoredCircle", FirstStandardFrame + FrameScoredCircle},
                                 {"Diamond", FirstStandardFrame + FrameDiamond},
                                 {"Triangle", FirstStandardFrame + FrameTriangle}},
                                NoStyleCode};
constexpr StyleNames FramedPartNames{{{"Value", 0}, {"Value and tolerance", 1}, {"Value and tolerance and texts", 2}},
                                     0};
constexpr StyleNames FramedGroupNames{
    {{"Main value", 0}, {"Dual value", 1}, {"Both values separately", 2}, {"Both values as a whole", 3}}, 0};
constexpr StyleNames ScoringNames{{{"None", 0}, {"Value", 1}, {"All", 2}}, 0};

// ----------------------------------------------------------------------------------------------- The dimension's parts

using Dimension = QORIDrwDimDimension;
using Model = QORIDrwDimDimensionMdl;
using Value = QORIDrwDimValue;
using Format = QORIDrwDimFormat;
using Tolerance = QORIDrwDimTolerance;
using Line = QORIDrwDimDimensionLine;
using Foreshortened = QORIDrwDimDimensionLineForshortened;
using ExtensionLine = QORIDrwDimExtensionLine;
using LinearExtension = QORIDrwDimExtensionLineLinear;
using Funnel = QORIDrwDimFunnel;
using DressUp = QORIDrwDimDressUp;
using Frame = QORIDrwDimFrame;

// Without the blanks that pad it, as the standard has it.
int GetNameOfTolerance(Tolerance& tolerance, QORUnicodeString& name) {
  const int isThere = tolerance.GetToleranceName(name);
  name.Strip();
  return isThere;
}

// Whether the value stands where it fits, or on which side of the extension lines.
struct ValuePosition {
  enum Code : int { Automatic, Inside = DimValueInside, Outside = DimValueOutside };
  static constexpr StyleNames Names{{{"Auto", Automatic}, {"Inside", Inside}, {"Outside", Outside}}, Automatic};

  static HRESULT Get(Dimension& dimension, int& position) {
    int mode = 0;
    if (FAILED(dimension.GetAutoMode(&mode))) return E_FAIL;
    if (mode == DimPlacedAutomatically)
      position = Automatic;
    else if (FAILED(dimension.GetValueSide(&position)))
      position = NoStyleCode;
    return S_OK;
  }
  static HRESULT Set(Dimension& dimension, int position) {
    unsigned char isAvailable = 0;
    if (position == Automatic) return dimension.SetAutoMode(DimPlacedAutomatically);
    if (FAILED(dimension.IsValueSideAvailable(&isAvailable)) || !isAvailable) return S_FALSE;
    dimension.SetAutoMode(DimPlacedByHand);
    return dimension.SetValueSide(position);
  }
};

// Dimensions keep a colour in one number, and thicknesses in millimetres.
class LineConverter {
 public:
  explicit LineConverter(const QORBaseUnknown_var& element) : standard_(QORTextBasicServices::GetStandard(element)) {}

  StyleLine ToStyle(int color, double millimetres, int indexWithoutStandard = 1) const {
    StyleLine line{AnnColor::Unpack(color), indexWithoutStandard};
    if (standard_) standard_->GetThicknessIndex(millimetres, &line.thickness);
    return line;
  }
  double GetThickness(const StyleLine& line) const {
    constexpr double Thinnest = 0.13;
    double millimetres = 0;
    const bool isKnown =
        standard_ && SUCCEEDED(standard_->GetDoubleValue("LineThickness.mm", line.thickness, &millimetres));
    return isKnown ? millimetres : Thinnest;
  }

 private:
  QORIDftStandard_var standard_;
};

std::string GetFamily(QORIDftStyle& style) {
  char16_t* family = nullptr;
  if (FAILED(style.GetFamily(&family)) || !family) return "";
  const std::unique_ptr<char16_t[]> owner(family);
  return QORUnicodeString(family).ConvertToChar();
}

// What a dimension takes of its style, or gives to it. The groups are to be called in their order: what decides which
// other settings a dimension has comes before them.
class DimensionStyle {
 public:
  DimensionStyle(const QORBaseUnknown_var& element, QORIDftStyle* style, StyleTransfer::Direction direction)
      : with_(style, direction), style_(style), family_(GetFamily(*style)), lines_(element), dimension_(element) {
    if (!dimension_) return;
    type_ = dimension_->GetDimensionType();
    value_ = dimension_->GetValue();
    line_ = dimension_->GetDimensionLine();
    extension_ = dimension_->GetExtensionLine();
    if (value_) main_ = value_->GetMainValueComponent();
    const QORIDftDimCumulate_var cumulate = dimension_;
    isCumulated_ = cumulate && cumulate->IsCumulate() == S_OK;
  }

  bool HasValue() const { return value_ && main_ && main_->GetText() && QORIDrwDimDimensionMdl_var(dimension_); }
  bool HasLine() const { return static_cast<bool>(line_); }
  bool HasExtensionLines() const { return static_cast<bool>(extension_); }
  HRESULT Result() const { return with_.Result(); }

  void TransferShape();
  void TransferValue();
  void TransferLine();
  void TransferDisplay();  // before the font
  void TransferScale();    // after the font
  void TransferFrame();
  void TransferExtensionLines();

 private:
  bool IsForeshortened() const {
    const QORIDrwDimDimensionLineLinear_var linear = line_;
    return linear && linear->IsForshortened() > 0;
  }
  int GetChamferRepresentation() const {  // 0: not known
    const QORIDftDimChamfer_var chamfer = dimension_;
    int representation = ChfRepByLengths;
    return chamfer && SUCCEEDED(chamfer->GetChamferRepType(&representation)) ? representation : 0;
  }
  int GetPossibleRepresentation(int wanted) const;
  bool TakesFunnel() const;
  void TransferForeshortening();
  void TransferComponent(const char* side, const QORIDrwDimValueComponent_var& component);
  void TransferTolerance(const QORIDrwDimTolerance_var& tolerance);
  void TransferTexts(const QORIDrwDimText_var& text, bool isMain);
  void TransferFormat(const std::string& path, const QORIDrwDimFormat_var& format);
  void TransferFakeValue();
  template <class AnyLine>
  void TransferLook(const char* path, const QORVar<AnyLine>& line, int indexWithoutStandard = 1);
  void TransferFunnel(const QORIDrwDimExtensionLineLinear_var& linear);

  StyleTransfer with_;
  QORIDftStyle* style_;
  std::string family_;  // of the style
  LineConverter lines_;
  QORIDrwDimDimension_var dimension_;
  int type_ = DrwDimNoType;
  bool isCumulated_ = false;
  QORIDrwDimValue_var value_;
  QORIDrwDimValueComponent_var main_;
  QORIDrwDimDimensionLine_var line_;
  QORIDrwDimExtensionLine_var extension_;
};

// ------------------------------------------------------------------------------------------------------------- Shape

int DimensionStyle::GetPossibleRepresentation(int wanted) const {
  const bool hasTwoParts = type_ != DrwDimLengthCurvilinear && type_ != DrwDimDiameterCone &&
                           (type_ < DrwDimSlope || type_ > DrwDimLengthCircular);
  if (IsForeshortened()) return DimLineRegular;
  if (wanted == DimLineLeaderTwoParts) return hasTwoParts ? wanted : DimLineRegular;
  if (wanted != DimLineTwoParts || isCumulated_) return wanted;
  if (type_ != DrwDimChamfer) return hasTwoParts ? wanted : DimLineRegular;
  const int chamfer = GetChamferRepresentation();
  return chamfer == ChfRepTwo || chamfer == ChfRepByLengths ? wanted : DimLineRegular;
}

void DimensionStyle::TransferShape() {
  with_.Name("DualValueDisplay", DualDisplayNames, value_, &Value::GetDualValueDisplay, &Value::SetDualValueDisplay);
  if (value_ && value_->GetDualValueDisplay() && !value_->GetDualValueComponent())
    value_->CreateDualValueComponent(nullptr);
  if (family_ == ChamferFamily) {
    using Chamfer = QORIDftDimChamfer;
    const QORIDftDimChamfer_var chamfer = dimension_;
    with_.Name("Chamfer.ValueFormat", ChamferFormatNames, chamfer, &Chamfer::GetChamferValFormat,
               &Chamfer::SetChamferValFormat);
    with_.Name("Chamfer.DisplayType", ChamferDisplayNames, chamfer, &Chamfer::GetChamferRepType,
               &Chamfer::SetChamferRepType);
  }
  if (family_ == DiameterFamily)
    with_.Name("OneSymbolDiameter", OneSymbolNames, line_, &Line::GetDiameterOneSymbol, &Line::SetDiameterOneSymbol);
  if (family_ == RadiusFamily) TransferForeshortening();
  with_.Name("DimensionLine.Representation", DimensionLineNames, line_, &Line::GetRepresentation,
             [this](Line& line, int wanted) {
               line.SetRepresentation(static_cast<unsigned char>(GetPossibleRepresentation(wanted)));
             });
}

void DimensionStyle::TransferForeshortening() {
  const QORIDrwDimDimensionLineLinear_var linear = line_;
  if (!linear) return;
  with_.Below("Foreshortened", [&] {
    with_.Name("IsForeshortened", YesWhenSet, linear, &QORIDrwDimDimensionLineLinear::IsForshortened,
               [](QORIDrwDimDimensionLineLinear& line, int flag) {
                 if (line.IsForshortened() != flag) line.SetForshortened(flag);
               });
    if (!IsForeshortened()) return;
    if (with_.IsToElement()) line_->SetRepresentation(DimLineRegular);
    const QORIDrwDimDimensionLineForshortened_var line = linear->GetForshortenedLine();
    with_.Name("ValuePosition", SegmentNames, line, &Foreshortened::GetValueLocationMode,
               &Foreshortened::SetValueLocationMode);
    with_.Name("Orientation", SegmentOrientationNames, line, &Foreshortened::GetSegmentOrientationMode,
               &Foreshortened::SetSegmentOrientationMode);
    with_.Number("Angle", line, &Foreshortened::GetForshortenedAngle, &Foreshortened::SetForshortenedAngle);
    with_.Number("Ratio", line, &Foreshortened::GetSymbolRatio, &Foreshortened::SetSymbolRatio);
    with_.Number("SymbolScale", line, &Foreshortened::GetSymbolScale, &Foreshortened::SetSymbolScale);
    with_.Name("MoveEndPoint", MoveEndPointNames, line, &Foreshortened::GetMoveBehavior,
               &Foreshortened::SetMoveBehavior);
  });
}

// ------------------------------------------------------------------------------------------------------------- Value

void DimensionStyle::TransferValue() {
  with_.Name("Value.OrientationReference", ReferenceNames, value_, &Value::GetValueReference,
             &Value::SetValueReference);
  if (!isCumulated_ || !with_.IsToElement()) with_.Number("Value.Angle", value_, &Value::GetAngle, &Value::SetAngle);
  with_.Name("Value.Position", ValuePosition::Names, dimension_, &ValuePosition::Get, &ValuePosition::Set);
  with_.Values({"Value.OffsetX", "Value.OffsetY"}, value_, GetStylePair(&Value::GetOffset),
               SetStylePair(&Value::SetOffset));
  if (with_.IsToElement())
    with_.Name("Value.BrokenDistance", YesOrKeep, QORIDrwDimDimensionMdl_var(dimension_), &Model::GetAddBreakGap,
               &Model::SetAddBreakGap);

  TransferComponent("MainValue", main_);
  TransferComponent("DualValue", value_ ? value_->GetDualValueComponent() : QORIDrwDimValueComponent_var());
  TransferFakeValue();

  // A chamfer can't drive its elements, but stop doing so.
  with_.Name(
      "Driving", YesWhenSet, QORICst_var(dimension_),
      [](QORICst& constraint, int& isDriving) -> HRESULT {
        isDriving = constraint.GetMode() == QORCstVal_Mode_Constrained;
        return S_OK;
      },
      [this](QORICst& constraint, int isDriving) {
        if (!isDriving || type_ != DrwDimChamfer)
          constraint.SetMode(isDriving ? QORCstVal_Mode_Constrained : QORCstVal_Mode_Measured);
      });
}

void DimensionStyle::TransferComponent(const char* side, const QORIDrwDimValueComponent_var& component) {
  if (!component) return;
  const std::string name = side;
  const QORIDrwDimFormat_var format = component->GetFormat(1);
  if (type_ != DrwDimChamfer || family_ == ChamferFamily) TransferFormat("ValueDisplayFormat." + name, format);
  if (family_ == ChamferFamily) TransferFormat("Chamfer.SecondaryValueDisplayFormat." + name, component->GetFormat(2));
  with_.Below(("ValueDisplayFormat." + name).c_str(), [&] {
    with_.Name("PrecisionMode", PrecisionModeNames, format, &Format::GetFormatType, &Format::SetFormatType);
    with_.Number("Precision", format, &Format::GetFormatPrecision, &Format::SetFormatPrecision);
  });
  with_.Below(("Tolerance." + name).c_str(), [&] { TransferTolerance(component->GetTolerance()); });
  with_.Below(("AssociatedTexts." + name).c_str(), [&] { TransferTexts(component->GetText(), component == main_); });
}

void DimensionStyle::TransferTolerance(const QORIDrwDimTolerance_var& tolerance) {
  using Texts = QORIDrwDimToleranceAlphaNum;
  const QORIDrwDimToleranceAlphaNum_var texts = tolerance;
  with_.Value("Format", tolerance, &GetNameOfTolerance, &Tolerance::SetToleranceName);
  // Those of a fit are for this size alone.
  const bool isOfFit = !with_.IsToElement() && QORDrwDimServices::HasLimitsOfFit(dimension_, tolerance);
  const auto get = [&](double (Tolerance::*limit)()) {
    return [=](Tolerance& from, double& value) -> HRESULT {
      value = isOfFit ? 0 : (from.*limit)();
      return S_OK;
    };
  };
  with_.Value("AlphanumericalValue1", texts, &Texts::GetFirstAlphaTol, &Texts::SetFirstAlphaTol);
  with_.Value("AlphanumericalValue2", texts, &Texts::GetSecondAlphaTol, &Texts::SetSecondAlphaTol);
  // Only now: the fit puts its own in place of typed ones.
  with_.Number("NumericalLower", tolerance, get(&Tolerance::GetLowerValue), &Tolerance::SetLowerValue);
  with_.Number("NumericalUpper", tolerance, get(&Tolerance::GetUpperValue), &Tolerance::SetUpperValue);
}

void DimensionStyle::TransferTexts(const QORIDrwDimText_var& text, bool isMain) {
  using Text = QORIDrwDimText;
  enum Kind : int { Prefix = 1, Suffix = 2 };
  if (isMain)  // the prefix comes last: it replaces a suffix
    with_.Values(
        {"Prefix", "Suffix"}, text,
        [](Text& around, std::array<QORUnicodeString, 2>& texts) -> HRESULT {
          around.GetPSText(texts[0], Prefix);
          return around.GetPSText(texts[1], Suffix);
        },
        [](Text& around, const std::array<QORUnicodeString, 2>& texts) {
          around.SetPSText(texts[1], Suffix);
          around.SetPSText(texts[0], Prefix);
        });
  with_.Values(
      {"Before", "After", "Upper", "Lower"}, text,
      [](Text& around, std::array<QORUnicodeString, 4>& texts) -> HRESULT {
        around.GetTexts(texts[0], texts[1], texts[2], texts[3]);
        return S_OK;
      },
      [](Text& around, const std::array<QORUnicodeString, 4>& texts) {
        around.SetTexts(texts[0], texts[1], texts[2], texts[3]);
      });
}

void DimensionStyle::TransferFormat(const std::string& path, const QORIDrwDimFormat_var& format) {
  with_.Below(path.c_str(), [&] {
    with_.Value("Name", format, &GetNameOfFormat, &Format::SetFormatName);
    with_.Value("DisplayedFactorNumber", format, &DisplayedFactor::Get, &DisplayedFactor::Set);
  });
}

void DimensionStyle::TransferFakeValue() {
  using Fake = QORIDrwDimFakeComponent;
  const QORIDrwDimFakeComponent_var fake = value_ ? value_->GetFakeComponent() : QORIDrwDimFakeComponent_var();
  QORUnicodeString mode;
  if (with_.IsToElement() && FAILED(style_->GetStringValue("Fake.Mode", 1, mode))) return;
  with_.Name("Fake.Mode", FakeModeNames, fake, &Fake::GetFakeMode, [](Fake& component, int wanted) {
    if (component.GetFakeMode() != wanted) component.SetFakeMode(static_cast<unsigned char>(wanted));  // clears texts
  });
  // Both belong together: none of a former pair stays beside the other. Without any, those of the dimension stay.
  using Texts = std::array<QORUnicodeString, 2>;
  with_.Values(
      {"Fake.MainValue", "Fake.DualValue"}, fake,
      [](Fake& component, Texts& texts) -> HRESULT {
        texts = {component.GetFakeMainValue(), component.GetFakeDualValue()};
        return S_OK;
      },
      [](Fake& component, const Texts& texts) {
        if (texts[0].IsNull() && texts[1].IsNull()) return;
        component.SetFakeMainValue(texts[0]);
        component.SetFakeDualValue(texts[1]);
      });
}

// --------------------------------------------------------------------------------------------------- Dimension line

template <class AnyLine>
void DimensionStyle::TransferLook(const char* path, const QORVar<AnyLine>& line, int indexWithoutStandard) {
  with_.Value(
      path, line,
      [&](AnyLine& each, StyleLine& look) -> HRESULT {
        int color = 0;
        double thickness = 0;
        each.GetColorAndThickness(color, thickness);
        look = lines_.ToStyle(color, thickness, indexWithoutStandard);
        return S_OK;
      },
      [&](AnyLine& each, const StyleLine& look) {
        each.SetColorAndThickness(look.color.Pack(), lines_.GetThickness(look));
      });
}

void DimensionStyle::TransferLine() {
  TransferLook("DimensionLine", line_);
  with_.Name("DimensionLine.SecondPartReference", ReferenceNames, line_, &Line::GetReference, &Line::SetReference);
  with_.Number("DimensionLine.SecondPartAngle", line_, &Line::GetAngle, &Line::SetAngle);
  with_.Number("DimensionLine.LeaderAngle", line_, &Line::GetLeaderAngle, &Line::SetLeaderAngle);
  with_.Number("DimensionLine.LeaderLength", line_, &Line::GetLeaderLength, &Line::SetLeaderLength);
  QORUnicodeString fromStandard;
  const bool isFromStandard =
      with_.IsToElement() &&
      SUCCEEDED(style_->GetStringValue("DimensionLine.ExtensionFromStandard", 1, fromStandard)) &&
      fromStandard == "Yes";
  if (!isFromStandard)
    with_.Name(
        "DimensionLine.TillCenter", TillCenterNames, line_,
        [](Line& line, int& mode) -> HRESULT {
          constexpr bool AskStandard = true;
          return line.GetTillCenterMode(mode, !AskStandard);
        },
        &Line::SetTillCenterMode);

  with_.Name("Symbols.SymbolMode", SymbolModeNames, line_, &Line::GetSymbolMode, &Line::SetSymbolMode);
  with_.Names({"Symbols.Symbol1.Type", "Symbols.Symbol2.Type"}, SymbolNames, line_, GetStylePair(&Line::GetSymbols),
              SetStylePair(&Line::SetSymbols));
  with_.Values(
      {"Symbols.Symbol1", "Symbols.Symbol2"}, line_,
      [this](Line& line, std::array<StyleLine, 2>& looks) -> HRESULT {
        int colors[2] = {};
        double thicknesses[2] = {};
        line.GetSymbolsColorAndThickness(colors[0], thicknesses[0], colors[1], thicknesses[1]);
        for (int i : {0, 1}) looks[i] = lines_.ToStyle(colors[i], thicknesses[i]);
        return S_OK;
      },
      [this](Line& line, const std::array<StyleLine, 2>& looks) {
        line.SetSymbolsColorAndThickness(looks[0].color.Pack(), lines_.GetThickness(looks[0]), looks[1].color.Pack(),
                                         lines_.GetThickness(looks[1]));
      });
}

// ---------------------------------------------------------------------------------------------------- Text and frame

void DimensionStyle::TransferDisplay() {
  using Text = QORIDrwTextProperties;
  const QORIDrwTextProperties_var text = dimension_;
  with_.Name("Framing.Frame", FrameNames, text, &Text::GetFrameType, &Text::SetFrameType);
  with_.Name("Value.Display", TextDisplayNames, text, &Text::GetTextBoxDisplay, &Text::SetTextBoxDisplay);
}

void DimensionStyle::TransferScale() {
  using Text = QORIDrwTextProperties;
  with_.Name("Font.ApplyScale", YesUnlessNo, QORIDrwTextProperties_var(dimension_), &Text::GetScaleMode,
             &Text::SetScaleMode);
}

void DimensionStyle::TransferFrame() {
  const QORIDrwDimDressUp_var dressUp = main_ ? main_->GetDressUp() : QORIDrwDimDressUp_var();
  const QORIDrwDimFrame_var frame = dressUp ? dressUp->GetFrame() : QORIDrwDimFrame_var();
  with_.Below("Framing", [&] {
    with_.Name("FramedSubpart", FramedPartNames, frame, &Frame::GetFrameDescription2, &Frame::SetFrameDescription2);
    with_.Name("FramedGroup", FramedGroupNames, frame, &Frame::GetFrameDescription3, &Frame::SetFrameDescription3);
    with_.Name("MainValueScoring", ScoringNames, dressUp, &DressUp::GetScoringDescription2,
               &DressUp::SetScoringDescription2);
    with_.Name("DualValueScoring", ScoringNames, dressUp, &DressUp::GetScoringDescription3,
               &DressUp::SetScoringDescription3);
  });
}

// --------------------------------------------------------------------------------------------------- Extension lines

bool DimensionStyle::TakesFunnel() const {
  switch (type_) {
    case DrwDimChamfer:
      if (GetChamferRepresentation() != ChfRepByLengths) return false;
      break;
    case DrwDimDistance:
    case DrwDimLength:
    case DrwDimDistanceMin:
      break;
    default:
      if (!IsRoundBetweenLines(type_) || type_ == DrwDimDiameterCone) return false;
  }
  int left = 0, right = 0;
  return FAILED(extension_->GetNbGaps(&left, &right)) || (!left && !right);
}

void DimensionStyle::TransferExtensionLines() {
  if (!extension_) return;
  constexpr int IndexWithoutStandard = 0;
  TransferLook("ExtensionLine", extension_, IndexWithoutStandard);
  with_.Below("ExtensionLine", [&] {
    const QORIDrwDimExtensionLineLinear_var linear = extension_;
    with_.Number(
        "SlantAngle", linear,
        [](LinearExtension& line, double& degrees) -> HRESULT {
          unsigned char isAllowed = 0;
          return SUCCEEDED(line.IsSlantAllowed(&isAllowed)) && isAllowed ? line.GetSlant(&degrees) : E_FAIL;
        },
        [](LinearExtension& line, double degrees) {
          double present = 0;
          if (FAILED(line.GetSlant(&present)) || present != degrees) line.SetSlant(degrees);
        });
    with_.Names({"Left.Hide", "Right.Hide"}, HideNames, extension_, GetStylePair(&ExtensionLine::GetExtLineHide),
                SetStylePair(&ExtensionLine::SetExtLineHide));
    with_.Values({"Left.Overrun", "Right.Overrun"}, extension_, GetStylePair(&ExtensionLine::GetOverruns),
                 SetStylePair(&ExtensionLine::SetOverruns));
    with_.Values({"Left.Blanking", "Right.Blanking"}, extension_, GetStylePair(&ExtensionLine::GetGaps),
                 SetStylePair(&ExtensionLine::SetGaps));
    if (linear && (!with_.IsToElement() || TakesFunnel())) TransferFunnel(linear);
  });
}

void DimensionStyle::TransferFunnel(const QORIDrwDimExtensionLineLinear_var& linear) {
  with_.Below("Funnel", [&] {
    with_.Name("Display", YesWhenSet, linear, &LinearExtension::GetHaveFunnel, &LinearExtension::SetHaveFunnel);
    const QORIDrwDimFunnel_var funnel = linear->GetFunnel();
    with_.Number("Height", funnel, &Funnel::GetHeight, &Funnel::SetHeight);
    with_.Number("Width", funnel, &Funnel::GetWidth, &Funnel::SetWidth);
    with_.Number("Angle", funnel, &Funnel::GetAngle, &Funnel::SetAngle);
    with_.Name("Mode", FunnelModeNames, funnel, &Funnel::GetFunnelMode, &Funnel::SetFunnelMode);
    with_.Name("Side", FunnelSideNames, funnel, &Funnel::GetFunnelSide, &Funnel::SetFunnelSide);
  });
}

}  // namespace

// ------------------------------------------------------------------------------------------------------ The extension

class QORDftElementWithStyleForDimension : public QORDftElementWithStyle {
  QOR_CLASS(QORDftElementWithStyleForDimension, QORIDftElementWithStyle, QORInterfaceExtension, "DrwDimension")
 public:
  // E_FAIL: the style is of another family, and nothing was set, or the dimension lacks some of its parts.
  HRESULT SetStyle(QORIDftStyle* style, int, int) override {
    if (!QORIsThere(style)) return E_INVALIDARG;
    if (GetFamily(*style) != GetStyleFamily()) return E_FAIL;
    const QORIDrwTextProperties_var text = GetImpl();
    DimensionStyle dimension(GetImpl(), style, StyleTransfer::ToElement);
    dimension.TransferShape();
    dimension.TransferValue();
    dimension.TransferLine();
    if (dimension.HasValue()) {
      const HeldDimensionText held(GetImpl());
      dimension.TransferDisplay();
      SetFontProperties(style, "Font", text, 0, DftStyleDefaultContext);
      dimension.TransferScale();
      ApplyBlanking(style, GetImpl());
      dimension.TransferFrame();
    }
    dimension.TransferExtensionLines();
    return dimension.HasValue() && dimension.HasLine() && dimension.HasExtensionLines() ? S_OK : E_FAIL;
  }

  // Any dimension can fill any style. E_FAIL: the style lacks some of what a dimension has; the rest is written.
  HRESULT UpdateStyle(QORIDftStyle* style) override {
    if (!QORIsThere(style)) return E_INVALIDARG;
    const QORIDrwTextProperties_var text = GetImpl();
    DimensionStyle dimension(GetImpl(), style, StyleTransfer::ToStyle);
    if (!dimension.HasValue() || !dimension.HasLine()) return E_FAIL;
    dimension.TransferShape();
    dimension.TransferValue();
    dimension.TransferLine();
    dimension.TransferDisplay();
    const HRESULT font = UpdateFontProperties("Font", text, style);
    dimension.TransferScale();
    const HRESULT blanking = UpdateBlanking(GetImpl(), style);
    if (blanking == E_UNEXPECTED) return blanking;
    dimension.TransferFrame();
    dimension.TransferExtensionLines();
    const bool isWhole = SUCCEEDED(font) && SUCCEEDED(blanking) && SUCCEEDED(dimension.Result());
    return isWhole && dimension.HasExtensionLines() ? S_OK : E_FAIL;
  }

 protected:
  const char* GetStyleFamily() const override { return GetDimensionStyleFamily(GetImpl()); }
};
QOR_BOA(QORDftElementWithStyleForDimension, QORIDftElementWithStyle)
