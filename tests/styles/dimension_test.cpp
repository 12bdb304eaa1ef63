// Styles of the drafting standard on dimensions, and their look written back into styles.
#include <gtest/gtest.h>

#include <map>
#include <random>
#include <variant>

#include "library/QORAnnStyle.m/PublicInterfaces/DimensionStyleFamily.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORAnnStyleToolbox.h"
#include "tests/creation/drawn.h"
#include "tests/dimension_model/scene.h"
#include "tests/standard_scene.h"

namespace {

using Setting = std::variant<const char*, double, int>;
struct Parameter {
  const char* path;
  std::vector<Setting> settings;
};
const std::vector<Setting> YesNo = {"Yes", "No"}, References = {"Screen", "View", "Dimension line"},
                           Scorings = {"None", "Value", "All"}, Thicknesses = {1, 2, 3},
                           Symbols = {"None", "SimpleArrow", "FilledArrow", "Slash", "DoubleArrow"};
// What a dimension keeps of its style whatever else it has.
const Parameter KeptAlways[] = {
    {"Value.OrientationReference", References},
    {"Value.Angle", {0.0, 30.0}},
    {"Value.OffsetX", {0.0, 1.5}},
    {"Value.Display", {"Show value", "Show box", "Hide value"}},
    {"DualValueDisplay", {"Below", "Fractional", "Side-by-side"}},
    {"ValueDisplayFormat.MainValue.PrecisionMode", {"Decimal", "Fractional"}},
    {"ValueDisplayFormat.MainValue.Precision", {0.1, 0.001}},
    {"ValueDisplayFormat.DualValue.Precision", {0.1, 0.001}},
    {"Fake.Mode", {"None", "Numerical", "Alphanumerical"}},
    {"Fake.MainValue", {"12", "34"}},
    {"Tolerance.MainValue.NumericalLower", {-0.1, -0.25}},
    {"Tolerance.DualValue.NumericalUpper", {0.1, 0.25}},
    {"DimensionLine.Thickness", Thicknesses},
    {"DimensionLine.SecondPartReference", References},
    {"DimensionLine.SecondPartAngle", {0.0, 45.0}},
    {"DimensionLine.LeaderAngle", {60.0, 45.0}},
    {"Symbols.Symbol1.Type", Symbols},
    {"Symbols.Symbol2.Type", Symbols},
    {"Symbols.Symbol1.Thickness", Thicknesses},
    {"Symbols.Symbol2.Thickness", Thicknesses},
    {"ExtensionLine.Thickness", Thicknesses},
    {"ExtensionLine.Left.Hide", YesNo},
    {"ExtensionLine.Right.Hide", YesNo},
    {"ExtensionLine.Left.Overrun", {2.0, 3.0}},
    {"ExtensionLine.Right.Overrun", {2.0, 4.0}},
    {"ExtensionLine.Left.Blanking", {2.0, 1.0}},
    {"ExtensionLine.Right.Blanking", {2.0, 0.5}},
    {"AssociatedTexts.MainValue.Before", {"", "about"}},
    {"AssociatedTexts.MainValue.Lower", {"", "typical"}},
    {"AssociatedTexts.DualValue.Upper", {"", "for reference"}},
    {"Framing.FramedSubpart", {"Value", "Value and tolerance", "Value and tolerance and texts"}},
    {"Framing.FramedGroup", {"Main value", "Dual value", "Both values separately", "Both values as a whole"}},
    {"Framing.Frame", {"None", "Rectangle", "Square", "Circle", "ScoredCircle", "Diamond", "Triangle", "Oblong"}},
    {"Framing.MainValueScoring", Scorings},
    {"Framing.DualValueScoring", Scorings},
    {"Font.Size", {3.5, 5.0}},
    {"Font.Bold", YesNo},
    {"Font.Underline", YesNo},
};
// What a dimension takes only together with certain other settings.
const Parameter KeptSometimes[] = {
    {"Value.Position", {"Auto", "Inside", "Outside"}},
    {"DimensionLine.Representation", {"Regular", "Two parts", "Leader one part", "Leader two parts"}},
    {"DimensionLine.TillCenter", YesNo},
    {"Symbols.SymbolMode", {"Auto", "InIn", "OutOut", "InOut", "OutIn"}},
    {"OneSymbolDiameter", YesNo},
    {"Chamfer.ValueFormat", {"Length", "Length * Length", "Length * Angle", "Angle * Length"}},
    {"Chamfer.DisplayType", {"1 extension line", "2 extension lines"}},
    {"Chamfer.SecondaryValueDisplayFormat.MainValue.Name", {"NUM.DIMM", "NUM.ADMS"}},
    {"ValueDisplayFormat.MainValue.Name", {"NUM.DIMM", "NUM.ADMS"}},
    {"ValueDisplayFormat.MainValue.DisplayedFactorNumber", {1, 2, 3}},
    {"Foreshortened.IsForeshortened", YesNo},
    {"Foreshortened.ValuePosition", {"On short segment", "On long segment"}},
    {"Foreshortened.Orientation", {"Parallel", "Convergent"}},
    {"Foreshortened.Angle", {60.0, 45.0}},
    {"Foreshortened.MoveEndPoint", YesNo},
    {"ExtensionLine.SlantAngle", {0.0, 20.0, 90.0}},
    {"ExtensionLine.Funnel.Display", YesNo},
    {"ExtensionLine.Funnel.Height", {10.0, 7.0}},
    {"ExtensionLine.Funnel.Side", {"Left or bottom", "Right or top", "Both sides"}},
    {"AssociatedTexts.MainValue.Prefix", {"", "R"}},
    {"AssociatedTexts.MainValue.Suffix", {"", "x"}},
};

class DimensionStyleTest : public testing::Test {
 protected:
  using Look = std::map<std::string, std::string>;

  DimensionStyleTest() { EXPECT_EQ(ImportStandard(scene), S_OK); }

  QORIDftStyle_var StyleOf(const Dimension& dimension) const {
    const std::string family = GetDimensionStyleFamily(dimension.dimension);
    return GetStyle(GetStandard(scene), std::u16string(family.begin(), family.end()).c_str());
  }
  QORIDftStyle_var StyleOf(const char16_t* family) const { return GetStyle(GetStandard(scene), family); }
  static bool Set(const QORIDftStyle_var& style, const char* path, const Setting& setting) {
    if (const auto* name = std::get_if<const char*>(&setting)) return style->SetStringValue(path, 1, *name) == S_OK;
    if (const auto* number = std::get_if<double>(&setting)) return style->SetRealValue(path, 1, *number) == S_OK;
    return style->SetIntegerValue(path, 1, std::get<int>(setting)) == S_OK;
  }
  static std::string Get(const QORIDftStyle_var& style, const char* path, const Setting& like) {
    QORUnicodeString name;
    double number = 0;
    int index = 0;
    if (std::holds_alternative<const char*>(like))
      return SUCCEEDED(style->GetStringValue(path, 1, name)) ? name.ConvertToChar() : "";
    if (std::holds_alternative<double>(like))
      return SUCCEEDED(style->GetRealValue(path, 1, &number)) ? std::to_string(number) : "";
    return SUCCEEDED(style->GetIntegerValue(path, 1, &index)) ? std::to_string(index) : "";
  }
  template <class Parameters>
  static void Read(const QORIDftStyle_var& style, const Parameters& parameters, Look& look) {
    for (const auto& [path, settings] : parameters) look[path] = Get(style, path, settings[0]);
  }
  template <class Parameters>
  void SetAtRandom(const QORIDftStyle_var& style, const Parameters& parameters) {
    for (const auto& [path, settings] : parameters) {
      const bool isSet = Set(style, path, settings[random() % settings.size()]);
      EXPECT_TRUE(isSet || std::begin(parameters) == std::begin(KeptSometimes)) << path;
    }
  }
  static HRESULT Apply(const QORIDftStyle_var& style, const Dimension& dimension) {
    return QORIDftElementWithStyle_var(dimension.feature)->SetStyle(style, 0, 0);
  }
  // What the dimension makes of the style, which has it afterwards.
  static Look WriteInto(const QORIDftStyle_var& style, const Dimension& dimension) {
    QORIDftElementWithStyle_var(dimension.feature)->UpdateStyle(style);
    Look look;
    Read(style, KeptAlways, look);
    Read(style, KeptSometimes, look);
    return look;
  }

  const DimensionScene scene;
  std::mt19937 random{18};
};

constexpr QORDrwDimType Types[] = {DrwDimDistance, DrwDimLength,    DrwDimLengthCurvilinear, DrwDimAngle,
                                   DrwDimRadius,   DrwDimFillet,    DrwDimDiameter,          DrwDimDiameterCylinder,
                                   DrwDimChamfer,  DrwDimRadiusEdge};

// Each dimension was dressed by other styles before, foreshortened and drawn in parts.
TEST_F(DimensionStyleTest, AreAppliedByOneApplication) {
  for (const QORDrwDimType type : Types) {
    const Dimension dimension = scene.Make(type), other = scene.Make(type);
    const QORIDftStyle_var style = StyleOf(dimension);
    ASSERT_TRUE(style) << type;
    for (int round = 0; round < 12; ++round) {
      SetAtRandom(style, KeptAlways);
      SetAtRandom(style, KeptSometimes);
      Look wanted;
      Read(style, KeptAlways, wanted);
      ASSERT_EQ(Apply(style, dimension), S_OK) << type;
      ASSERT_EQ(Apply(style, other), S_OK);
      ASSERT_EQ(Apply(style, other), S_OK);
      const Look once = WriteInto(style, dimension), twice = WriteInto(style, other);
      EXPECT_EQ(once, twice) << type << " in round " << round;
      for (const auto& [path, setting] : wanted) EXPECT_EQ(once.at(path), setting) << path << " of " << type;

      const Dimension fresh = scene.Make(type);
      WriteInto(style, dimension);
      ASSERT_EQ(Apply(style, fresh), S_OK);
      EXPECT_EQ(WriteInto(style, fresh), once) << "on another dimension of type " << type;
      if (HasFailure()) return;
    }
  }
}

TEST_F(DimensionStyleTest, FitAllDimensionsThatMeasureTheSame) {
  constexpr std::pair<QORDrwDimType, const char16_t*> families[] = {
      {DrwDimDistance, u"DistanceLengthDimension"},
      {DrwDimLengthCircular, u"DistanceLengthDimension"},
      {DrwDimLengthCurvilinear, u"CurvilinearLengthDimension"},
      {DrwDimDiameterEdge, u"DiameterDimension"},
      {DrwDimFillet, u"RadiusDimension"}};
  for (const auto& [type, family] : families) EXPECT_EQ(Apply(StyleOf(family), scene.Make(type)), S_OK) << type;
}

TEST_F(DimensionStyleTest, OfAnotherFamilyChangeNothing) {
  const Dimension fillet = scene.Make(DrwDimFillet);
  const QORIDftStyle_var own = StyleOf(fillet), other = StyleOf(u"DiameterDimension");
  EXPECT_EQ(own.operator->(), StyleOf(u"RadiusDimension").operator->());
  ASSERT_EQ(Apply(own, fillet), S_OK);
  const Look before = WriteInto(own, fillet);
  SetAtRandom(other, KeptAlways);
  EXPECT_EQ(Apply(other, fillet), E_FAIL);
  EXPECT_EQ(Apply(nullptr, fillet), E_INVALIDARG);
  EXPECT_EQ(WriteInto(own, fillet), before);
}

// Nobody can make a bar of 100 mm with limits of 0 and 0.
TEST_F(DimensionStyleTest, WithoutATolerancePutNoneOnTheDrawing) {
  const Dimension plain = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20});
  const QORIDftStyle_var style = StyleOf(plain);
  for (const bool isCopied : {false, true}) {
    if (isCopied) WriteInto(style, plain);
    const Dimension limits = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20}),
                    fit = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {100, 0})}, {50, 20});
    limits.dimension->SetNumericalTolerance(0.2, -0.1, 0, 0);
    fit.dimension->SetAlphanumericTolerance("H7", "", 0, 0);
    for (const Dimension& toleranced : {limits, fit}) {
      toleranced.model->Build(DrwOriginProperty);
      ASSERT_NE(ReadTexts(toleranced.model), "100");
      ASSERT_EQ(Apply(style, toleranced), S_OK);
      toleranced.model->Build(DrwOriginProperty);
      EXPECT_EQ(ReadTexts(toleranced.model), "100") << (isCopied ? "copied" : "applied");
    }
  }
}

// The limits of H7 at 30 mm are no more those of a hole of 60 mm than its size is.
TEST_F(DimensionStyleTest, BringAFitWithTheLimitsThatItHasThere) {
  const auto measure = [this](double size) {
    return scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {size, 0})}, {12, 20});
  };
  const std::pair<const char*, const char*> rows[] = {
      {"TOL_ALP1", "60H7"}, {"ISOCOMB", "60H70+0.03"}, {"TOL_NUM2", "600+0.03"}, {"TOL_RES2", "6060.03"}};
  for (const auto& [layout, text] : rows)
    for (const char* former : {"", "H7", "g6"}) {
      SCOPED_TRACE(std::string(layout) + " in place of " + former);
      const Dimension source = measure(30), target = measure(60);
      for (const auto& [dimension, fit] : {std::pair(source, "H7"), {target, former}}) {
        if (!*fit) continue;
        dimension.dimension->SetAlphanumericTolerance(fit, "", 0, 0);
        dimension.dimension->GetValue()->GetMainValueComponent()->GetTolerance()->SetToleranceName(layout);
      }
      const QORIDftStyle_var style = StyleOf(source);
      QORIDftElementWithStyle_var(source.feature)->UpdateStyle(style);
      EXPECT_EQ(Apply(style, target), S_OK);
      QORUpdateContainer(scene.GetContainer());
      EXPECT_EQ(ReadTexts(target.model), text);
    }
}

// One style, one tolerance: of three bores, the one that was H7 before read 40 to 40.025 for 39.989 to 40.014.
TEST_F(DimensionStyleTest, BringTypedLimitsWhateverADimensionHadBefore) {
  const auto measure = [this] {
    return scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 0}, {40, 0})}, {12, 20});
  };
  for (const auto& [layout, text] :
       {std::pair("ISOCOMB", "40H7-0.011+0.014"), {"TOL_NUM2", "40-0.011+0.014"}, {"TOL_RES2", "39.98940.014"}}) {
    const Dimension source = measure(), plain = measure(), fitted = measure(), limited = measure();
    for (const Dimension& each : {source, fitted}) each.dimension->SetAlphanumericTolerance("H7", "", 0, 0);
    limited.dimension->SetNumericalTolerance(0.3, -0.3, 0, 0);
    const QORIDrwDimTolerance_var tolerance = source.dimension->GetValue()->GetMainValueComponent()->GetTolerance();
    tolerance->SetToleranceName(layout);
    tolerance->SetUpperValue(0.014);
    tolerance->SetLowerValue(-0.011);
    const QORIDftStyle_var style = StyleOf(source);
    QORIDftElementWithStyle_var(source.feature)->UpdateStyle(style);
    QORUnicodeString name;
    EXPECT_EQ(style->GetStringValue("Tolerance.MainValue.Format", 1, name), S_OK);
    EXPECT_EQ(name, layout) << "the standard has it without blanks behind it";
    for (const Dimension& each : {plain, fitted, limited}) ASSERT_EQ(Apply(style, each), S_OK);
    QORUpdateContainer(scene.GetContainer());
    for (const Dimension& each : {source, plain, fitted, limited}) EXPECT_EQ(ReadTexts(each.model), text);
  }
}

// In a table of sizes, A beside the inches of C means no size at all.
TEST_F(DimensionStyleTest, ReplaceBothLettersOrNone) {
  const auto name = [](const Dimension& dimension, const char* main, const char* dual) {
    dimension.dimension->GetValue()->SetDualValueDisplay(1);
    const QORIDrwDimFakeComponent_var letters = dimension.dimension->GetValue()->GetFakeComponent();
    letters->SetFakeMode(DimFakeText);
    letters->SetFakeMainValue(main);
    letters->SetFakeDualValue(dual);
  };
  const Dimension source = scene.Make(DrwDimDistance), target = scene.Make(DrwDimDistance);
  const QORIDftStyle_var style = StyleOf(source);
  for (const auto& [main, dual, mainThen, dualThen] :
       {std::tuple("A", "A in", "A", "A in"), {"A", "", "A", ""}, {"", "", "C", "C in"}}) {
    name(source, main, dual);
    name(target, "C", "C in");
    QORIDftElementWithStyle_var(source.feature)->UpdateStyle(style);
    ASSERT_EQ(Apply(style, target), S_OK);
    const QORIDrwDimFakeComponent_var letters = target.dimension->GetValue()->GetFakeComponent();
    EXPECT_EQ(letters->GetFakeMainValue(), mainThen);
    EXPECT_EQ(letters->GetFakeDualValue(), dualThen);
  }
}

TEST_F(DimensionStyleTest, CarryColoursAndTheThicknessesOfTheStandard) {
  const Dimension dimension = scene.Make(DrwDimDistance);
  const QORIDftStyle_var style = StyleOf(dimension);
  const int red[] = {255, 0, 0}, black[] = {0, 0, 0};
  for (const char* path : {"DimensionLine.Color", "ExtensionLine.Color", "Symbols.Symbol2.Color", "Font.Color"})
    ASSERT_EQ(style->SetIntegerValues(path, red, 3), S_OK) << path;
  Set(style, "DimensionLine.Thickness", 3);
  ASSERT_EQ(Apply(style, dimension), S_OK);

  int color = 0, symbols[2] = {}, text = 0;
  double thickness = 0, wanted = 0, unused[2];
  constexpr int Red = static_cast<int>(0xFF0000FF), Black = 0xFF;
  dimension.GetLine()->GetColorAndThickness(color, thickness);
  EXPECT_EQ(color, Red);
  ASSERT_EQ(GetStandard(scene)->GetDoubleValue("LineThickness.mm", 3, &wanted), S_OK);
  EXPECT_EQ(thickness, wanted);
  dimension.GetLine()->GetSymbolsColorAndThickness(symbols[0], unused[0], symbols[1], unused[1]);
  EXPECT_EQ(symbols[0], Black);
  EXPECT_EQ(symbols[1], Red);
  dimension.dimension->GetValue()->GetMainValueComponent()->GetDressUp()->GetTextColor(text);
  EXPECT_EQ(text, Red);

  style->SetIntegerValues("ExtensionLine.Color", black, 3);
  WriteInto(style, dimension);
  int stored[3] = {}, count = 0;
  ASSERT_EQ(style->GetIntegerValues("ExtensionLine.Color", stored, &count), S_OK);
  EXPECT_TRUE(stored[0] == 255 && stored[1] == 0 && stored[2] == 0);
}

TEST_F(DimensionStyleTest, GiveTheValueOnlyFramesThatDimensionsHave) {
  const Dimension dimension = scene.Make(DrwDimDistance);
  const QORIDftStyle_var style = StyleOf(dimension);
  const QORIDrwTextProperties_var text = dimension.feature;
  const std::pair<const char*, int> cases[] = {{"Square", 52}, {"Ellipse", 52}, {"", 52}, {"Oblong", FrameOblong}};
  for (const auto& [name, expected] : cases) {
    QORDrwFrameType type = FrameUnknown;
    Set(style, "Framing.Frame", name);
    ASSERT_EQ(Apply(style, dimension), S_OK);
    EXPECT_EQ(text->GetFrameType(type), S_OK);
    EXPECT_EQ(type, expected) << name;
  }
}

// The standard's styles of texts say more about the font than those of dimensions do.
TEST_F(DimensionStyleTest, OfTextsFitTheValue) {
  const Dimension dimension = scene.Make(DrwDimDistance);
  const QORIDrwTextProperties_var text = dimension.feature;
  const QORIDftStyle_var style = StyleOf(u"Text");
  ASSERT_TRUE(Set(style, "Font.Ratio", 80.0) && Set(style, "Font.Spacing", 30.0) &&
              Set(style, "Font.Underline", "Yes"));
  ASSERT_EQ(QORAnnStyleToolbox::ApplyFontStyle(style, "Font", text, 0, DftStyleDefaultContext), S_OK);
  double ratio = 0, spacing = 0;
  unsigned char isUnderlined = 0;
  EXPECT_EQ(text->GetFontRatio(ratio), S_OK);
  EXPECT_EQ(text->GetCharacterSpacing(spacing), S_OK);
  EXPECT_EQ(text->GetUnderline(isUnderlined), S_OK);
  EXPECT_NEAR(ratio, 0.8, 1e-9);
  EXPECT_NEAR(spacing, 0.3, 1e-9);
  EXPECT_TRUE(isUnderlined);
  for (const auto& [name, result] : {std::pair{"Diamond (fixed)", S_OK}, {"Ellipse", E_FAIL}}) {
    Set(style, "Text.Frame", name);
    EXPECT_EQ(QORAnnStyleToolbox::ApplyFrameStyle(style, "Text", text, DftStyleDefaultContext), result) << name;
  }
  QORDrwFrameType type = FrameNone;
  text->GetFrameType(type);
  EXPECT_EQ(type, 55) << "the frame that it had";
}

TEST_F(DimensionStyleTest, FlareOnlyWholeStraightExtensionLines) {
  const Dimension whole = scene.Make(DrwDimDistance), interrupted = scene.Make(DrwDimDistance),
                  curved = scene.Make(DrwDimLengthCurvilinear);
  const QORMathPoint2D anchors[] = {{0, 0}, {50, 0}}, ends[] = {{0, 20}, {50, 20}}, gap[] = {{0, 5}, {0, 8}};
  interrupted.dimension->GetExtensionLine()->SetExtLinePoints(&anchors[0].x, &anchors[1].x, nullptr);
  interrupted.GetLine()->SetDimLinePoints(&ends[0].x, &ends[1].x, nullptr);
  ASSERT_EQ(interrupted.dimension->GetExtensionLine()->AddGap(&gap[0].x, &gap[1].x, 1), S_OK);
  for (const auto& [dimension, expected] : {std::pair{whole, 1}, {interrupted, 0}, {curved, 0}}) {
    const QORIDftStyle_var style = StyleOf(dimension);
    ASSERT_TRUE(Set(style, "ExtensionLine.Funnel.Display", "Yes"));
    ASSERT_EQ(Apply(style, dimension), S_OK);
    const QORIDrwDimExtensionLineLinear_var lines = dimension.dimension->GetExtensionLine();
    EXPECT_EQ(lines ? lines->GetHaveFunnel() : 0, expected) << dimension.dimension->GetDimensionType();
  }
}

TEST_F(DimensionStyleTest, LetDimensionsDriveOrMeasure) {
  const QORISpecObject_var line = scene.Line({0, 0}, {40, 0});
  QORBaseUnknown_var constraint =
      QORICstFactory_var(scene.view)->Create(CstLength, line, 40.0, QORCstVal_Mode_Constrained);
  const Dimension length = scene.Make(DrwDimLength);
  length.dimension->SetDimCst(constraint);
  const QORIDftStyle_var style = StyleOf(length);
  for (const auto& [name, mode] : {std::pair{"No", QORCstVal_Mode_Measured}, {"Yes", QORCstVal_Mode_Constrained}}) {
    ASSERT_TRUE(Set(style, "Driving", name));
    ASSERT_EQ(Apply(style, length), S_OK);
    EXPECT_EQ(QORICst_var(length.feature)->GetMode(), mode) << name;
  }
}

}  // namespace
