// Styles of the drafting standard on annotations and sheets, and their look written back into styles.
#include <gtest/gtest.h>

#include <memory>

#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/standard/fonts.h"
#include "interfaces/kinds.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORAnnStandardDescriptionServices.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORAnnStyleToolbox.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwTolerDescr.h"
#include "tests/standard_scene.h"

namespace {

class StyleTest : public testing::Test {
 protected:
  StyleTest() {
    ImportStandard(scene);
    QORIDrwAnnotationComponent_var(text)->SetGlobalTextStyle(QORTextFactory::CreateTextStyle(scene.GetContainer()));
  }
  QORIDftStyle_var StyleOf(const char16_t* family) const { return GetStyle(GetStandard(scene), family); }
  static QORUnicodeString TextOf(const QORIDftStyle_var& style, const char* path) {
    QORUnicodeString text;
    return SUCCEEDED(style->GetStringValue(path, 1, text)) ? text : "(missing)";
  }
  static double NumberOf(const QORIDftStyle_var& style, const char* path) {
    double number = -1;
    style->GetRealValue(path, 1, &number);
    return number;
  }

  Scene scene;
  QORIDrwTextProperties_var text = scene.Add("DrwSimpleText");
};

TEST_F(StyleTest, CarryTheFontToATextAndBack) {
  const QORIDftStyle_var style = StyleOf(u"Text");
  ASSERT_TRUE(style);
  const int red[] = {255, 0, 0};
  style->SetIntegerValues("Font.Color", red, 3);
  ASSERT_EQ(style->SetRealValue("Font.Size", 1, 0.1), S_OK);
  for (const auto& [path, value] : {std::pair{"Font.Bold", "Yes"}, {"Font.Italic", "No"}, {"Font.Name", ""}})
    ASSERT_EQ(style->SetStringValue(path, 1, value), S_OK) << path;
  ASSERT_EQ(QORAnnStyleToolbox::ApplyFontStyle(style, "Font", text, 0, DftStyleDefaultContext), S_OK);

  QORUnicodeString name;
  double size;
  unsigned char isBold, isItalic;
  unsigned r, g, b;
  QORVisPropertiesValues look;
  EXPECT_EQ(text->GetFontName(name), S_OK);
  EXPECT_EQ(name, QORDrwFontList::sGetDrwFontList()->GetDrwDefaultFontShortName());
  EXPECT_EQ(text->GetFontSize(size), S_OK);
  EXPECT_EQ(size, 3.5) << "too small to be read";
  EXPECT_EQ(text->GetBold(isBold), S_OK);
  EXPECT_EQ(text->GetItalic(isItalic), S_OK);
  EXPECT_TRUE(isBold && !isItalic);
  EXPECT_EQ(QORIVisProperties_var(text)->GetPropertiesAtt(look, VisColor, VisGeomLines), S_OK);
  EXPECT_EQ(look.GetColor(r, g, b), S_OK);
  EXPECT_TRUE(r == 255 && g == 0 && b == 0);

  text->SetFontSize(7.0);
  text->SetBold(0);
  QORAnnStyleToolbox::ApplyFontProperties("Font", text, style);
  EXPECT_EQ(NumberOf(style, "Font.Size"), 7.0);
  EXPECT_EQ(TextOf(style, "Font.Bold"), "No");
}

TEST_F(StyleTest, LeaveWhatTheyLackUnlessDefaultsAreForced) {
  const QORIDftStyle_var style = StyleOf(u"DimensionsSystem");  // without any font
  ASSERT_TRUE(style);
  text->SetItalic(1);
  text->SetFontSize(9.0);
  QORAnnStyleToolbox::ApplyFontStyle(style, "Font", text, 0, DftStyleDefaultContext);
  unsigned char isItalic;
  double size;
  text->GetItalic(isItalic);
  text->GetFontSize(size);
  EXPECT_TRUE(isItalic && size == 9.0);
  QORAnnStyleToolbox::ApplyFontStyle(style, "Font", text, 1, DftStyleDefaultContext);
  text->GetItalic(isItalic);
  text->GetFontSize(size);
  EXPECT_TRUE(!isItalic && size == 3.5);
}

TEST_F(StyleTest, GiveSheetsTheirScaleAndPaper) {
  char16_t* name = nullptr;  // one for each format of paper
  ASSERT_EQ(QORIDftStyleManager_var(GetStandard(scene))->GetDefaultStyle(u"Sheet", &name, nullptr), S_OK);
  const std::unique_ptr<char16_t[]> owner(name);
  const QORIDftStyle_var style = GetStyle(GetStandard(scene), u"Sheet", name);
  const QORIDftElementWithStyle_var sheet = scene.sheet;
  ASSERT_TRUE(style);
  ASSERT_TRUE(sheet);
  ASSERT_EQ(style->SetRealValue("GlobalScale", 1, 2.0), S_OK);
  ASSERT_EQ(style->SetStringValue("ProjectionMethod", 1, "Third angle"), S_OK);
  ASSERT_EQ(style->SetStringValue("GenViewsPosMode", 1, "FixedAxis"), S_OK);
  ASSERT_EQ(style->SetStringValue("Orientation", 1, "Portrait"), S_OK);
  ASSERT_EQ(sheet->SetStyle(style, 0, 0), S_OK);
  EXPECT_EQ(scene.sheet->GetScale(), 2.0);
  EXPECT_EQ(scene.sheet->GetProjectionMethod(), 1);
  EXPECT_EQ(QORIGenerativeSheet_var(scene.sheet)->GetGenViewsPosMode(), 1);
  EXPECT_EQ(QORIDftSheetFormat_var(scene.sheet)->GetFormatOrientation(), SheetPortrait);

  scene.sheet->SetScale(0.5);
  QORIDftSheetFormat_var(scene.sheet)->SetFormatOrientation(SheetLandscape);
  EXPECT_EQ(sheet->UpdateStyle(style), S_OK);
  EXPECT_EQ(NumberOf(style, "GlobalScale"), 0.5);
  EXPECT_EQ(TextOf(style, "Orientation"), "Landscape");
  EXPECT_EQ(TextOf(style, "ProjectionMethod"), "Third angle");
}

TEST_F(StyleTest, TellHowMuchLargerTolerancesAreShown) {
  QORDrwNumDispDescr display;
  QORDrwTolerDescr tolerance;
  display.NDType.SetInteger(1);
  display.NDFact.SetInteger(1);
  display.NDSepar_1.SetCharX8("");
  double factor = 0;
  const struct {
    int type;
    double shown;
    HRESULT result;
    double factor;
  } cases[] = {{3, 2.0, S_FALSE, 1.0}, {1, 1.0 + 1e-7, S_FALSE, 1.0}, {2, 1000.0, S_OK, 1000.0}};
  for (const auto& each : cases) {
    tolerance.TolType.SetInteger(each.type);
    tolerance.TolDispFact.SetDouble(each.shown);
    EXPECT_EQ(QORAnnStandardDescriptionServices::RetrieveToleranceDisplayFactor(display, tolerance, factor),
              each.result);
    EXPECT_EQ(factor, each.factor);
  }
  display.NDSepar_1.SetCharX8("'");
  EXPECT_EQ(QORAnnStandardDescriptionServices::RetrieveToleranceDisplayFactor(display, tolerance, factor), S_FALSE);
}

}  // namespace
