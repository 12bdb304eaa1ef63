// Styles of the drafting standard on annotations and sheets, and their look written back into styles.
#include <gtest/gtest.h>

#include <memory>
#include <span>
#include <string_view>

#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/standard/fonts.h"
#include "host/standard/tree.h"
#include "host/standard/values.h"
#include "interfaces/public.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORAnnStandardDescriptionServices.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORAnnStyleToolbox.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwNumDispDescr.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwTolerDescr.h"
#include "tests/kinds/annotation.h"
#include "tests/standard_scene.h"

namespace {

// Styles of an imported standard are put on annotations and sheets, and changed annotations are
// written back into styles. A test fetches a style by its family, writes settings under their
// paths, applies them with SetStyle or ApplyFontStyle and checks the getters of the annotation. It
// then changes the annotation and reads the style after UpdateStyle or ApplyFontProperties. Values
// are mostly chosen to differ from what was there before, so that a match can only come from the
// transfer. GoogleTest builds a new fixture for each test, with a text of its own.
class StyleTest : public KindsTest {
 protected:
  // The initializer of text has already run when this body starts, so the text is in the scene
  // before the standard is imported.
  StyleTest() {
    ImportStandard(scene);
    QORIDrwAnnotationComponent_var(text)->SetGlobalTextStyle(QORTextFactory::CreateTextStyle(scene.GetContainer()));
  }
  QORIDftStyle_var StyleOf(const char16_t* family) const { return GetStyle(GetStandard(scene), family); }
  // A setting that cannot be read gives "(missing)", so a failed comparison tells a path that is
  // not there from a wrong value.
  static QORUnicodeString TextOf(const QORIDftStyle_var& style, const char* path) {
    QORUnicodeString text;
    return SUCCEEDED(style->GetStringValue(path, 1, text)) ? text : "(missing)";
  }
  // The result of the read is not checked. No test expects -1, so a read that leaves the number
  // alone still fails the comparison.
  static double NumberOf(const QORIDftStyle_var& style, const char* path) {
    double number = -1;
    style->GetRealValue(path, 1, &number);
    return number;
  }

  QORIDrwTextProperties_var text = scene.Add("DrwSimpleText");
};

TEST_F(StyleTest, CarryTheFontToATextAndBack) {
  const QORIDftStyle_var style = StyleOf(u"Text");
  ASSERT_TRUE(style);
  const int red[] = {255, 0, 0};
  style->SetIntegerValues("Font.Color", red, 3);
  // The style itself accepts 0.1. The size is only replaced when it is applied to the text, where
  // 3.5 is expected below.
  ASSERT_EQ(style->SetRealValue("Font.Size", 1, 0.1), S_OK);
  for (const auto& [path, value] : {std::pair{"Font.Bold", "Yes"}, {"Font.Italic", "No"}, {"Font.Name", ""}})
    ASSERT_EQ(style->SetStringValue(path, 1, value), S_OK) << path;
  // The 0 leaves defaults unforced; LeaveWhatTheyLackUnlessDefaultsAreForced shows what a 1
  // changes.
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
  // Bold is on and italic is off in the style, so two settings that were mixed up would show here.
  EXPECT_TRUE(isBold && !isItalic);
  // The color is checked through the visual properties of the text, as the color of its lines, and
  // not through its font getters.
  EXPECT_EQ(QORIVisProperties_var(text)->GetPropertiesAtt(look, VisColor, VisGeomLines), S_OK);
  EXPECT_EQ(look.GetColor(r, g, b), S_OK);
  EXPECT_TRUE(r == 255 && g == 0 && b == 0);

  // The style still holds 0.1 and "Yes", so 7.0 and "No" can only have come from the text.
  text->SetFontSize(7.0);
  text->SetBold(0);
  QORAnnStyleToolbox::ApplyFontProperties("Font", text, style);
  EXPECT_EQ(NumberOf(style, "Font.Size"), 7.0);
  EXPECT_EQ(TextOf(style, "Font.Bold"), "No");
}

// The same text goes through all rounds, so each round must also take away the line drawn by the
// one before: the second wants only the underline and has to clear the overline of the first.
TEST_F(StyleTest, DrawTheLineThatTheyWantAtATextAndNoOther) {
  const QORIDftStyle_var style = StyleOf(u"Text");
  // The order matters: entry i is compared with isDrawn[i], which the getters below fill as
  // underline, strikethrough, overline.
  constexpr const char* lines[] = {"Font.Underline", "Font.Strikethrough", "Font.Overline"};
  // "none" equals no path, so the last round writes "No" three times and expects a text without
  // lines.
  for (const char* wanted : {"Font.Overline", "Font.Underline", "Font.Strikethrough", "none"}) {
    for (const char* line : lines)
      ASSERT_EQ(style->SetStringValue(line, 1, std::string_view(line) == wanted ? "Yes" : "No"), S_OK);
    ASSERT_EQ(QORAnnStyleToolbox::ApplyFontStyle(style, "Font", text, 0, DftStyleDefaultContext), S_OK);
    unsigned char isDrawn[3] = {};
    text->GetUnderline(isDrawn[0]);
    text->GetStrikeThru(isDrawn[1]);
    text->GetOverline(isDrawn[2]);
    for (int i = 0; i < 3; ++i) EXPECT_EQ(isDrawn[i] != 0, std::string_view(lines[i]) == wanted) << lines[i];
  }
}

TEST_F(StyleTest, LeaveWhatTheyLackUnlessDefaultsAreForced) {
  const QORIDftStyle_var style = StyleOf(u"DimensionsSystem");  // without any font
  ASSERT_TRUE(style);
  // Both values differ from the defaults, italic off and size 3.5, so it can be seen whether the
  // defaults were applied.
  text->SetItalic(1);
  text->SetFontSize(9.0);
  // Without forced defaults, a font that the style lacks leaves the text as it was, italic and 9.0
  // high.
  QORAnnStyleToolbox::ApplyFontStyle(style, "Font", text, 0, DftStyleDefaultContext);
  unsigned char isItalic;
  double size;
  text->GetItalic(isItalic);
  text->GetFontSize(size);
  EXPECT_TRUE(isItalic && size == 9.0);
  // The same call with 1 resets the text although the style has no font: italic goes off and the
  // size becomes 3.5.
  QORAnnStyleToolbox::ApplyFontStyle(style, "Font", text, 1, DftStyleDefaultContext);
  text->GetItalic(isItalic);
  text->GetFontSize(size);
  EXPECT_TRUE(!isItalic && size == 3.5);
}

// A handle may outlive its style, which has nothing to give or to keep by then.
TEST_F(StyleTest, AreRefusedOnceTheyAreGone) {
  const QORISpecObject_var tolerance = scene.Add("DrwGDT"), row = scene.Add("DrwDimSystem");
  // Each annotation is paired with the family whose style it takes. The styles are collected in
  // this order below, so one index serves both lists.
  const std::pair<const char16_t*, QORIDftElementWithStyle_var> cases[] = {
      {u"Text", text},
      {u"Balloon", Make("DrwBalloon", {"7"})},
      {u"DatumFeature", Make("DrwDatumFeature", {"A"})},
      {u"DatumTarget", Make("DrwDatumTarget", {"A", "1"})},
      {u"CoordinateDimension", Make("DrwCoordDimension", {"X"})},
      {u"Tolerance", tolerance},
      {u"DimensionsSystem", row}};
  // A style is lost in two ways: its node is deleted from the tree of the standard, or its whole
  // document is closed.
  for (const bool isClosed : {false, true}) {
    // The styles come from a second scene, so closing its document leaves the annotations of the
    // first one alive to be asked.
    const Scene other;
    ImportStandard(other);
    const QORIContainer_var drawing = other.GetContainer();
    std::vector<QORIDftStyle_var> styles;
    for (const auto& [family, annotation] : cases) {
      styles.push_back(GetStyle(GetStandard(other), family));
      // The style is accepted while it exists, which shows that the later refusal comes from its
      // loss and not from a wrong family. In the second round the annotations must also take a new
      // style after their former one has gone.
      EXPECT_EQ(annotation->SetStyle(styles.back(), 0, 0), S_OK);
    }
    if (isClosed)
      QORILinkableObject_var(other.drawing)->GetDocument()->Close();
    else
      ASSERT_EQ(QORGetStandardTree(drawing)->DeleteNodeWithPath("Root.Styles"), S_OK);
    for (std::size_t i = 0; i < styles.size(); ++i) {
      SCOPED_TRACE(QORUnicodeString(cases[i].first).ConvertToChar() + std::string(isClosed ? ", closed" : ", deleted"));
      // SetStyle has to name the bad argument with E_INVALIDARG, while any failure will do for
      // UpdateStyle.
      EXPECT_EQ(cases[i].second->SetStyle(styles[i], 0, 0), E_INVALIDARG);
      EXPECT_TRUE(FAILED(cases[i].second->UpdateStyle(styles[i])));
    }
  }
}

TEST_F(StyleTest, GiveSheetsTheirScaleAndPaper) {
  char16_t* name = nullptr;  // one for each format of paper
  ASSERT_EQ(QORIDftStyleManager_var(GetStandard(scene))->GetDefaultStyle(u"Sheet", &name, nullptr), S_OK);
  // The name comes back as an array that the caller owns. Holding it here frees it with delete[]
  // even when an ASSERT leaves the test early.
  const std::unique_ptr<char16_t[]> owner(name);
  // The name picks one style of the family; StyleOf asks for a style by family alone.
  const QORIDftStyle_var style = GetStyle(GetStandard(scene), u"Sheet", name);
  // This is the sheet of the scene seen through its style interface, so what SetStyle does is
  // visible through scene.sheet.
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

  // Scale and orientation are changed but the projection is not, so after the update the first two
  // must be new in the style and "Third angle" must still stand.
  scene.sheet->SetScale(0.5);
  QORIDftSheetFormat_var(scene.sheet)->SetFormatOrientation(SheetLandscape);
  EXPECT_EQ(sheet->UpdateStyle(style), S_OK);
  EXPECT_EQ(NumberOf(style, "GlobalScale"), 0.5);
  EXPECT_EQ(TextOf(style, "Orientation"), "Landscape");
  EXPECT_EQ(TextOf(style, "ProjectionMethod"), "Third angle");
}

// A factor is reported with S_OK only where the tolerance is shown at another scale than the
// number. Otherwise the result is S_FALSE, and the factor is still written, as 1.0.
TEST_F(StyleTest, TellHowMuchLargerTolerancesAreShown) {
  QORDrwNumDispDescr display;
  QORDrwTolerDescr tolerance;
  display.NDType.SetInteger(1);
  display.NDFact.SetInteger(1);
  display.NDSepar_1.SetCharX8("");
  // Zero is none of the expected factors, so the first case proves that 1.0 is written even with
  // S_FALSE.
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
  // The tolerance still holds the last case, type 2 at 1000.0, which gave S_OK above. Only the
  // separator has changed, and that alone turns the result into S_FALSE.
  display.NDSepar_1.SetCharX8("'");
  EXPECT_EQ(QORAnnStandardDescriptionServices::RetrieveToleranceDisplayFactor(display, tolerance, factor), S_FALSE);
}

// ---- Annotations with symbols

using Texts = std::initializer_list<std::pair<const char*, const char*>>;

// An ASSERT leaves only the function it stands in. After a refused setting the remaining ones are
// not written, but the calling test goes on, already marked as failed.
void Write(const QORIDftStyle_var& style, Texts texts) {
  for (const auto& [path, value] : texts) ASSERT_EQ(style->SetStringValue(path, 1, value), S_OK) << path;
}

// The height is the font size of the annotation, and 0 if the annotation does not fill it in.
double GetHeight(const QORISpecObject_var& annotation) {
  double height = 0;
  QORIDrwTextProperties_var(annotation)->GetFontSize(height);
  return height;
}

// The roughness symbol has to stay last: the test that places annotations takes the first three
// entries, while the color test runs through the whole list. The texts are what Make is given for
// each type.
const struct {
  const char* type;
  const char16_t* family;
  std::initializer_list<const char*> texts;
} Kinds[] = {{"DrwDatumFeature", u"DatumFeature", {"A"}},
             {"DrwDatumTarget", u"DatumTarget", {"10", "A1"}},
             {"DrwCoordDimension", u"CoordinateDimension", {"1", "2"}},
             {"DrwRough", u"RoughnessSymbol", {"1.6", "", "", "", "", ""}}};

TEST_F(StyleTest, PlaceDatumsAndCoordinatesAndReadThemBack) {
  constexpr int withAnchor = 3;  // all but roughness symbols
  for (const auto& kind : std::span(Kinds).first(withAnchor)) {
    SCOPED_TRACE(kind.type);
    const QORISpecObject_var annotation = Make(kind.type, kind.texts);
    // There are two leaders because the symbol of the style has to reach each of them, not just
    // the first.
    const QORIDrwLeader_var leaders[] = {AddLeader(annotation, 1, 2), AddLeader(annotation, 3, 4)};
    const QORIDftStyle_var style = StyleOf(kind.family);
    const QORIDftElementWithStyle_var dressed = annotation;
    const QORIDrwAnnotationComponent_var component = annotation;
    const QORIDrwTextProperties_var look = annotation;
    ASSERT_TRUE(style && dressed);

    Write(style, {{"OrientationReference", "View or 2D component"},
                  {"AnchorPoint", "Middle right"},
                  {"Display", "Show box"},
                  {"Font.ApplyScale", "Yes"},
                  {"Font.Blanking", "AreaFillandGeometry"},
                  {"Leader.Symbol", "FilledArrow"}});
    ASSERT_EQ(style->SetRealValue("Angle", 1, 30.0), S_OK);
    ASSERT_EQ(style->SetRealValue("Font.Size", 1, 7.0), S_OK);
    ASSERT_EQ(dressed->SetStyle(style, 0, 0), S_OK);
    QORDrwAnchorPoint anchor;
    QORDftTextBoxDisplay display;
    QORDrwScaleMode scaling;
    QORDrwBlankingMode blanking;
    EXPECT_EQ(component->GetOrientationReference(), DftOrientView);
    EXPECT_EQ(component->GetOrientation(), 30.0);
    EXPECT_TRUE(look->GetAnchorPoint(anchor) == S_OK && anchor == AnchorMiddleRight);
    EXPECT_TRUE(look->GetTextBoxDisplay(display) == S_OK && display == TextBoxBox);
    // "Yes" for Font.ApplyScale corresponds to NotScaled; the new annotation below reads back as
    // "No".
    EXPECT_TRUE(look->GetScaleMode(scaling) == S_OK && scaling == NotScaled);
    EXPECT_TRUE(look->GetBlankingMode(blanking) == S_OK && blanking == BlankAreaAndGeometry);
    EXPECT_EQ(GetHeight(annotation), 7.0);
    for (const QORIDrwLeader_var& leader : leaders) EXPECT_EQ(leader->GetSymbol(), SymFilledArrow);

    // A new one has none of these settings yet, and writes what it shows.
    const QORISpecObject_var plain = Make(kind.type, kind.texts);
    // A filled circle differs from the arrow that the style holds by now, so the symbol that is
    // read back must be that of this leader.
    AddLeader(plain, 1, 2)->SetSymbol(SymFilledCircle);
    EXPECT_EQ(QORIDftElementWithStyle_var(plain)->UpdateStyle(style), S_OK);
    for (const auto& [path, value] : Texts{{"OrientationReference", "Sheet"},
                                           {"AnchorPoint", "Bottom left"},
                                           {"Display", "Show value"},
                                           {"Font.ApplyScale", "No"},
                                           {"Font.Blanking", "AreaFill"},
                                           {"Leader.Symbol", "FilledCircle"}})
      EXPECT_EQ(TextOf(style, path), value) << path;
    // The style held 30.0 and 7.0 from above. The new annotation replaces them with its own 90.0
    // and 5.0.
    EXPECT_EQ(NumberOf(style, "Angle"), 90.0);
    EXPECT_EQ(NumberOf(style, "Font.Size"), 5.0);
  }
}

TEST_F(StyleTest, KeepTheColorOfAnAnnotationThatIsReadBack) {
  const int red[] = {255, 0, 0}, blue[] = {0, 0, 255};
  // The vector has room for the three numbers of a color. The check inside is an EXPECT because an
  // ASSERT cannot be used in a function that returns a value.
  const auto colorOf = [](const QORIDftStyle_var& style, const char* path) {
    std::vector<int> color(3);
    int count = 0;
    EXPECT_EQ(style->GetIntegerValues(path, color.data(), &count), S_OK);
    return color;
  };
  for (const auto& kind : Kinds) {
    const QORIDftElementWithStyle_var annotation = Make(kind.type, kind.texts);
    const QORIDftStyle_var style = StyleOf(kind.family);
    ASSERT_EQ(style->SetIntegerValues("Graphic.Color", red, 3), S_OK);
    ASSERT_EQ(annotation->SetStyle(style, 0, 0), S_OK);
    // The style turns blue after the annotation took red from it. Finding red again proves that
    // the update reads the annotation and does not just leave the style alone.
    ASSERT_EQ(style->SetIntegerValues("Graphic.Color", blue, 3), S_OK);
    annotation->UpdateStyle(style);
    EXPECT_EQ(colorOf(style, "Graphic.Color"), std::vector(red, red + 3)) << kind.type;
  }
  const QORIDftStyle_var style = StyleOf(u"Text");
  // The text takes four numbers, but a style keeps three, so only the first three are compared.
  ASSERT_EQ(text->SetFontColor(255, 0, 0, 255), S_OK);
  QORAnnStyleToolbox::ApplyFontProperties("Font", text, style);
  EXPECT_EQ(colorOf(style, "Font.Color"), std::vector(red, red + 3));
}

TEST_F(StyleTest, GiveDatumTargetsTheirDiameterSign) {
  const QORIDrwDatumTarget_var target = Make("DrwDatumTarget", {"10", "A1"});
  const QORIDftStyle_var style = StyleOf(u"DatumTarget");
  Write(style, {{"Diameter", "Yes"}});
  EXPECT_EQ(QORIDftElementWithStyle_var(target)->SetStyle(style, 0, 0), S_OK);
  EXPECT_EQ(target->GetDiameterFlag(), 1);
  // The flag is cleared on the target while the style still says "Yes", so the "No" below must
  // come from the target.
  target->SetDiameterFlag(0);
  EXPECT_EQ(QORIDftElementWithStyle_var(target)->UpdateStyle(style), S_OK);
  EXPECT_EQ(TextOf(style, "Diameter"), "No");
  QORUnicodeString upper = "10", lower = "A1";
  QORBaseUnknown* view = scene.view;
  // By now the style says "No", yet the factory is called with 1 as its last argument: the flag
  // passed at creation wins over the style.
  EXPECT_EQ(QORDrwDatumTargetFactory(view).CreateDatumTarget(1, 2, 3, 4, upper, lower, 1)->GetDiameterFlag(), 1)
      << "what was asked for";
}

TEST_F(StyleTest, GiveCoordinatesTheFormatOfTheirNumbers) {
  const QORISpecObject_var dimension = Make("DrwCoordDimension", {"", ""});
  const QORIDftElementWithStyle_var dressed = dimension;
  const QORIDrwDimFormat_var format = dimension;
  const QORIDftStyle_var style = StyleOf(u"CoordinateDimension");
  // The name is kept before anything is written, as the reference for the comparisons below.
  const QORUnicodeString name = TextOf(style, "ValueDisplayFormat.Name");
  EXPECT_EQ(dressed->UpdateStyle(style), S_OK);
  EXPECT_EQ(TextOf(style, "ValueDisplayFormat.Name"), name) << "a dimension without a format has none to give";

  ASSERT_EQ(style->SetRealValue("ValueDisplayFormat.Precision", 1, 0.001), S_OK);
  ASSERT_EQ(style->SetIntegerValue("ValueDisplayFormat.DisplayedFactorNumber", 1, 1), S_OK);
  ASSERT_EQ(dressed->SetStyle(style, 0, 0), S_OK);
  QORUnicodeString given;
  EXPECT_EQ(format->GetFormatName(given), S_OK);
  // The name in the dimension may be longer than the one in the style, so only as many characters
  // as the style's name has are compared.
  EXPECT_EQ(given.View().substr(0, name.View().size()), name.View());
  EXPECT_EQ(format->GetPrecision(), 0.001);
  EXPECT_EQ(format->GetDisplayFactor(), 1);

  // The precision moves from 0.001 to 0.1, so the style must take it from the dimension. The name
  // has to return in its short form, without what the dimension may have added.
  format->SetFormatPrecision(0.1);
  EXPECT_EQ(dressed->UpdateStyle(style), S_OK);
  EXPECT_EQ(NumberOf(style, "ValueDisplayFormat.Precision"), 0.1);
  EXPECT_EQ(TextOf(style, "ValueDisplayFormat.PrecisionMode"), "Decimal");
  EXPECT_EQ(TextOf(style, "ValueDisplayFormat.Name"), name) << "as the standard lists it";
  // A second dimension takes the style just written, which shows that the format read back is one
  // that can be applied again.
  const QORISpecObject_var second = Make("DrwCoordDimension", {"", ""});
  EXPECT_EQ(QORIDftElementWithStyle_var(second)->SetStyle(style, 0, 0), S_OK) << "what was written can be applied";
}

TEST_F(StyleTest, GiveBalloonsNothingButTheirFont) {
  const QORISpecObject_var balloon = Make("DrwBalloon", {"12"});
  const QORIDftStyle_var style = StyleOf(u"Balloon");
  ASSERT_EQ(style->SetRealValue("Font.Size", 1, 7.0), S_OK);
  // The balloon has to ignore this angle: it takes the size of 7.0 but keeps its orientation of
  // 90.0.
  ASSERT_EQ(style->SetRealValue("Text.Angle", 1, 30.0), S_OK);
  EXPECT_EQ(QORIDftElementWithStyle_var(balloon)->SetStyle(style, 0, 0), S_OK);
  EXPECT_EQ(GetHeight(balloon), 7.0);
  EXPECT_EQ(QORIDrwAnnotation_var(balloon)->GetOrientation(), 90.0);
  QORIDrwTextProperties_var(balloon)->SetFontSize(9.0);
  // The update succeeds without writing the size: the balloon is at 9.0 by now, while the style
  // stays at 7.0.
  EXPECT_EQ(QORIDftElementWithStyle_var(balloon)->UpdateStyle(style), S_OK);
  EXPECT_EQ(NumberOf(style, "Font.Size"), 7.0);
}

TEST_F(StyleTest, FillToleranceFramesOnlyWhenTheyAreNew) {
  const QORIDrwGDT_var tolerance = scene.Add("DrwGDT");
  // The frame comes from scene.Add like the text of the fixture, and is likewise given its global
  // text style by hand.
  tolerance->SetGlobalTextStyle(QORTextFactory::CreateTextStyle(scene.GetContainer()));
  const QORIDftStyle_var style = StyleOf(u"Tolerance");
  Write(style, {{"Type", "Total runout"}, {"Value", "0.05"}, {"Text.OrientationReference", "View or 2D component"}});
  ASSERT_EQ(style->SetRealValue("Text.Angle", 1, 30.0), S_OK);
  ASSERT_EQ(style->SetRealValue("Font.Size", 1, 7.0), S_OK);
  // These are values for the last argument of SetStyle. With 0 the frame also gets its first row
  // from the style; with 1 only its look is applied.
  constexpr int isNew = 0, isFilled = 1;
  const QORIDftElementWithStyle_var dressed = tolerance;
  // This call has to come first. Once the frame has been filled, the check for no rows could not
  // hold.
  EXPECT_EQ(dressed->SetStyle(style, 0, isFilled), S_OK);
  EXPECT_EQ(tolerance->GetNbRow(), 0);
  EXPECT_EQ(tolerance->GetOrientation(), 30.0);
  EXPECT_EQ(tolerance->GetOrientationReference(), DftOrientView);
  EXPECT_EQ(GetHeight(tolerance), 7.0);

  EXPECT_EQ(dressed->SetStyle(style, 0, isNew), S_OK);
  int valueType, modifier;
  QORUnicodeString value;
  // Rows count from 1. "Total runout" in the style becomes type 14 in the first row, with "0.05"
  // as its value.
  tolerance->GetTolerance(1, valueType, value, modifier);
  EXPECT_EQ(tolerance->GetToleranceType(1), 14);
  EXPECT_EQ(value, "0.05");
  EXPECT_EQ(dressed->UpdateStyle(style), S_OK);
}

TEST_F(StyleTest, CarryTheMeaningOfRoughnessSymbolsThereAndBack) {
  const QORIDrwRough_var rough = Make("DrwRough", {"1.6", "", "", "", "", ""});
  const QORIDftElementWithStyle_var dressed = rough;
  const QORIDftStyle_var style = StyleOf(u"RoughnessSymbol");
  // Specification line and all around share one number in the symbol, its contact area: "No" with
  // "Yes" gives 4, and "Yes" with "Yes" corresponds to 2 further down. "Top center" becomes the
  // anchor 1, 2, horizontal before vertical.
  Write(style, {{"Values.Type", "Machining prohibited"},
                {"Values.Mode", "Orthogonal"},
                {"Values.SpecificationLine", "No"},
                {"Values.AllAround", "Yes"},
                {"Text.AnchorPoint", "Top center"}});
  ASSERT_EQ(style->SetRealValue("Font.Size", 1, 7.0), S_OK);
  ASSERT_EQ(dressed->SetStyle(style, 0, 0), S_OK);
  int horizontal = 0, vertical = 0;
  rough->GetAnchor(horizontal, vertical);
  EXPECT_EQ(
      std::vector({rough->GetRoughType(), rough->GetRoughMode(), rough->GetRoughContactArea(), horizontal, vertical}),
      std::vector({3, 8, 4, 1, 2}));
  EXPECT_EQ(GetHeight(rough), 7.0);

  // Each number differs from the one just applied. Type 2 reads back as "Machining required", mode
  // 7 as "=", and anchor 2, 0 as "Bottom right".
  rough->SetRoughType(2);
  rough->SetRoughMode(7);
  rough->SetRoughContactArea(2);
  rough->SetAnchor(2, 0);
  EXPECT_EQ(dressed->UpdateStyle(style), S_OK);
  for (const auto& [path, value] : Texts{{"Values.Type", "Machining required"},
                                         {"Values.Mode", "="},
                                         {"Values.SpecificationLine", "Yes"},
                                         {"Values.AllAround", "Yes"},
                                         {"Text.AnchorPoint", "Bottom right"}})
    EXPECT_EQ(TextOf(style, path), value) << path;
}

TEST_F(StyleTest, DressNewAnnotationsBeforeTheyAreDrawn) {
  // The styles are changed before anything is created, as the factories below must pick up the 7.0
  // by themselves; SetStyle is not called in this test.
  for (const char16_t* family : {u"CoordinateDimension", u"DatumFeature", u"DatumTarget", u"RoughnessSymbol"})
    ASSERT_EQ(StyleOf(family)->SetRealValue("Font.Size", 1, 7.0), S_OK);
  QORBaseUnknown* view = scene.view;
  const QORISpecObject_var line = scene.Line({10, 0}, {40, 5});
  double pick[] = {30, 4}, place[] = {50, 50};
  QORUnicodeString upper = "12", lower = "A1";
  const QORUnicodeString texts[] = {"1.6", "", "", "", "", ""};
  // The roughness symbol is created with a height of its own, which must win over the 7.0 in its
  // style.
  constexpr double entered = 5;
  QORIDrwCoordDimension_var coordinates;
  QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(pick, line, place, coordinates, 0);
  const QORIDrwRough_var rough = QORDrwRoughnessFactory(view).CreateDrwRoughness(1, 2, entered, texts, 2, 3, 4);
  const struct {
    QORISpecObject_var annotation;
    double height;
  } all[] = {{coordinates, 7},
             {QORDrwDatumFeatureFactory(view).CreateDatumFeature(1, 2, 3, 40, upper), 7},
             {QORDrwDatumTargetFactory(view).CreateDatumTarget(1, 2, 3, 40, upper, lower, 0), 7},
             {rough, entered}};
  for (const auto& [annotation, height] : all) {
    // The look is recorded before Build. A new annotation must already be drawn with its style, so
    // building it again may change neither the output, the height behind it nor the anchor.
    const std::string shown = Show(annotation);
    const int anchor = GetElement(annotation)->ParameterValue("SPTACT  ");
    EXPECT_EQ(GetElement(annotation)->Segments()[0].height, height) << shown;
    annotation->Build();
    EXPECT_EQ(Show(annotation), shown);
    EXPECT_EQ(GetElement(annotation)->ParameterValue("SPTACT  "), anchor) << shown;
  }
  // The factory was given 2, 3, 4 as type, contact area and mode, so the getters are listed in
  // that order.
  EXPECT_EQ(std::vector({rough->GetRoughType(), rough->GetRoughContactArea(), rough->GetRoughMode()}),
            std::vector({2, 3, 4}))
      << "what was entered";
  // The style must say "No" here, or the flag of the next target could have come from the style
  // instead of the last argument.
  ASSERT_EQ(TextOf(StyleOf(u"DatumTarget"), "Diameter"), "No");
  const QORIDrwDatumTarget_var round = QORDrwDatumTargetFactory(view).CreateDatumTarget(1, 2, 3, 40, upper, lower, 1);
  EXPECT_EQ(round->GetDiameterFlag(), 1) << "what was entered";
  // With the diameter flag set, the sign is a text segment of its own, next to "12" and "A1".
  EXPECT_EQ(GetElement(round)->Segments().size(), 3u) << "the sign, the size and the name";
}

}  // namespace
