// Styles of the drafting standard on dimensions, and their look written back into styles.
#include <gtest/gtest.h>

#include <map>
#include <random>
#include <variant>

#include "library/QORAnnStyle.m/PublicInterfaces/DimensionStyleFamily.h"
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
    for (const auto& [path, settings] : parameters) Set(style, path, settings[random() % settings.size()]);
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

constexpr QORDrwDimType Types[] = {DrwDimDistance, DrwDimLength,  DrwDimLengthCurvilinear, DrwDimAngle,
                                   DrwDimRadius,   DrwDimFillet,  DrwDimDiameter,          DrwDimDiameterCylinder,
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

}  // namespace
