// What rules and display commands see of a dimension.
#include <gtest/gtest.h>

#include "host/drawing/commands.h"
#include "host/knowledge/instance.h"
#include "interfaces/annotation.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "tests/dimension_model/scene.h"

namespace {

// Checks what a dimension tells about itself: attributes for rules, published parameters, its
// version and its colours. The fixture draws three lines and puts a distance of 40 and an angle of
// 45 degrees on them. Each test has a scene of its own, so it can change the dimensions freely.
// The tests reach one object through different interfaces, change it there and read the result
// back, in places only after a Build or an Update.
class DimensionExtensionsTest : public testing::Test {
 protected:
  // Adopt takes over the reference that GetValue returns, so it isn't counted twice. The result is
  // null where the dimension has no value under that name.
  static QORIValue_var GetAttribute(const Dimension& dimension, const char* name) {
    return QORIValue_var::Adopt(QORIInstanceAttributes_var(dimension.feature)->GetValue(name));
  }
  static QORListValQORISpecObject_var GetParameters(const Dimension& dimension, const char* type) {
    QORListValQORISpecObject_var parameters;
    QORIParmPublisher_var(dimension.feature)->GetDirectChildren(type, parameters);
    return parameters;
  }

  const DimensionScene scene;
  // The upper line lies 40 above the lower, and the slanting one rises at 45 degrees from the
  // lower one's start. They have to be declared before the dimensions, which are initialised from
  // them.
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({0, 0}, {50, 50});
  const Dimension distance = scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, 10}),
                  angle = scene.Measure(DrwDimAngle, CstAngle, {lower, slanting}, {60, 20});
};

TEST_F(DimensionExtensionsTest, TellRulesTheirKindAndValue) {
  EXPECT_EQ(GetAttribute(distance, "DimensionType")->AsString(), "DrwDimDistance");
  EXPECT_EQ(GetAttribute(angle, "DimensionType")->AsString(), "DrwDimAngle");
  EXPECT_NEAR(GetAttribute(distance, "DimensionValue")->AsReal(), 0.04, 1e-12) << "in metres";
  EXPECT_NEAR(GetAttribute(angle, "DimensionValue")->AsReal(), QORPI / 4, 1e-12) << "in radians";
  EXPECT_FALSE(GetAttribute(distance, "Colour"));
  const struct {
    QORDrwDimType type;
    const char* family;  // null: rules don't know it
  } kinds[] = {{DrwDimDistanceOffset, "DrwDimDistance"},
               {DrwDimDistanceMin, "DrwDimLength"},
               {DrwDimFillet, "DrwDimRadius"},
               {DrwDimDiameterCone, "DrwDimDiameter"},
               {DrwDimSlope, nullptr}};
  for (const auto& [type, family] : kinds) {
    // Writes the kind straight into the stored data, so one dimension can stand for the five
    // kinds; its lines aren't changed to suit.
    DimSlots(QORDrwDimServices::GetDimensionEarly(distance.dimension)).Set(DimensionInstanceBlock.DimType, type);
    const QORIValue_var value = GetAttribute(distance, "DimensionType");
    // A missing value and a null family both become an empty text, so they compare as equal.
    EXPECT_EQ(value ? value->AsString() : "", family ? family : "") << type;
  }
}

TEST_F(DimensionExtensionsTest, TellRulesWhatTheAnalysisFound) {
  const auto is = [&](const char* name) { return GetAttribute(distance, name)->AsBoolean() == QORNzk::True; };
  // The dimension starts with none of these, so the checks below show that the changes set them.
  EXPECT_FALSE(is("DimFakeAttr") || is("DimDrivingAttr") || is("HavingAssocElem"));
  const QORIAnnDimensionValueEditor_var editor = distance.feature;
  // Gives it the number 12.5 in place of the measured 40. The attribute is read only after Build.
  editor->SetFakeMode(DimFakeNumber);
  editor->SetFakeMainNumValue(12.5);
  distance.model->Build();
  EXPECT_TRUE(is("DimFakeAttr"));
  QORICst_var(distance.feature)->SetMode(QORCstVal_Mode_Constrained);
  distance.feature->Update(nullptr);
  EXPECT_TRUE(is("DimDrivingAttr"));
}

TEST_F(DimensionExtensionsTest, PublishTheirValueAndWhatDrivesThem) {
  const auto lengths = GetParameters(distance, "Length");
  ASSERT_EQ(lengths.Size(), 1);
  EXPECT_NEAR(QORIValue_var(lengths[1])->AsReal(), 0.04, 1e-12);
  EXPECT_EQ(GetParameters(angle, "Angle").Size(), 1);
  QORICst_var(distance.feature)->SetMode(QORCstVal_Mode_Constrained);
  // One length was published before; constraining the dimension adds a second.
  EXPECT_EQ(GetParameters(distance, "Length").Size(), 2);
}

TEST_F(DimensionExtensionsTest, OfOlderDrawingsAreBroughtToTheCurrentVersion) {
  using Services = QORDrwAnnComponentServices;
  // The number is put on the dimension but Upgrade is given the drawing, so it has to reach the
  // dimension from there.
  ASSERT_EQ(Services::SetVersionNumber(distance.feature, 51304), S_OK);
  EXPECT_EQ(QORDrawingCommands::Upgrade(scene.drawing), S_OK);
  int version = 0;
  Services::GetVersionNumber(distance.feature, version);
  EXPECT_EQ(version, Services::GetCurrentAnnVersion());
}

TEST_F(DimensionExtensionsTest, ChangeOneColourEverywhere) {
  // Red, green, blue and alpha, from the highest byte to the lowest. Red is too large for an int,
  // hence the cast in `code`.
  constexpr unsigned red = 0xFF0000FF, blue = 0x0000FFFF, black = 0x000000FF;
  const auto code = [](unsigned color) { return static_cast<int>(color); };
  const QORIDrwDimDimensionLine_var line = distance.GetLine();
  const QORIDrwDimExtensionLine_var extension = distance.dimension->GetExtensionLine();
  const QORIDrwTextProperties_var text = distance.feature;
  // No two thicknesses are alike, so one that the recolouring lost or swapped would show below.
  // The black ones have to keep their colour.
  line->SetColorAndThickness(code(red), 0.25);
  line->SetSymbolsColorAndThickness(code(black), 0.3, code(red), 0.35);
  extension->SetColorAndThickness(code(black), 0.4);
  // Its alpha is 7, while the substitution below asks for 255.
  text->SetColor(255, 0, 0, 7);

  // The first four numbers are the colour to replace, the last four the new one: opaque red
  // becomes opaque blue.
  EXPECT_EQ(QORI2DSubstituteColor_var(distance.feature)->SubstituteColor(255, 0, 0, 255, 0, 0, 255, 255), S_OK);
  int colors[4];
  double thicknesses[4];
  line->GetColorAndThickness(colors[0], thicknesses[0]);
  line->GetSymbolsColorAndThickness(colors[1], thicknesses[1], colors[2], thicknesses[2]);
  extension->GetColorAndThickness(colors[3], thicknesses[3]);
  EXPECT_EQ(std::vector(colors, colors + 4), (std::vector{code(blue), code(black), code(blue), code(black)}));
  EXPECT_EQ(std::vector(thicknesses, thicknesses + 4), (std::vector{0.25, 0.3, 0.35, 0.4}));
  unsigned parts[4];
  text->GetColor(parts[0], parts[1], parts[2], parts[3]);
  EXPECT_EQ(parts[2], 255u) << "a text is recoloured whatever its alpha";
}

}  // namespace
