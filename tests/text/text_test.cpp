// What annotations say and how: pieces of text with variables, text styles, properties, numbers with a format.
#include "interfaces/text.h"

#include <gtest/gtest.h>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/constraints.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/feature.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "host/standard/fonts.h"
#include "interfaces/annotation.h"
#include "interfaces/public.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"
#include "tests/scene.h"

namespace {

class TextTest : public testing::Test {
 protected:
  std::string Show(int mode) const { return text->GetText(mode).ConvertToChar(); }

  Scene scene;
  QORINzkParmFactory_var parameters = scene.GetContainer();
  QORIDrwSubText_var text = QORTextFactory::CreateSubText(scene.GetContainer());
};

TEST_F(TextTest, FollowsTheParametersThatItNames) {
  const QORINzkParm_var length = parameters->CreateInteger("L", 40), count = parameters->CreateInteger("Count", 2);
  text->SetText("Length <L> mm");
  EXPECT_EQ(Show(0), "Length 40 mm");
  EXPECT_EQ(Show(1), "Length <L> mm");
  length->Valuate(50);
  EXPECT_EQ(Show(0), "Length 50 mm");

  text->SetText("<Count><L>");
  EXPECT_EQ(Show(0), "250");
  EXPECT_EQ(Show(1), "<Count><L>");

  text->SetText("plain");
  EXPECT_FALSE(text->GetLitteralFormula());
  EXPECT_EQ(Show(0), "plain");
  EXPECT_EQ(Show(2), "\"plain\"");
  EXPECT_EQ(Show(5), "");
}

TEST_F(TextTest, SurvivesEditingWhateverItHolds) {
  parameters->CreateInteger("L", 1);
  parameters->CreateInteger("5` wide`", 7);
  for (const char* written :
       {"C:\\new \"a\"+b <L>", "<L>\\\\", "a+\"+<L>+\"b", "x <unknown> <L>", "< > <L> >", "`a` <5` wide`><L> `b`"}) {
    text->SetText(written);
    ASSERT_TRUE(text->GetLitteralFormula()) << written;
    EXPECT_EQ(Show(1), written);
    text->SetText(text->GetText(1));
    EXPECT_EQ(Show(1), written) << "after another round";
  }
  EXPECT_EQ(Show(0), "`a` 71 `b`");
}

TEST_F(TextTest, KnowsParametersByTheNamesThatTheyHaveNow) {
  const auto show = [&](const char* written) {
    text->SetText(written);
    return Show(0);
  };
  EXPECT_EQ(show("<Depth>"), "<Depth>");
  const QORINzkParm_var length = parameters->CreateInteger("Depth", 40);
  EXPECT_EQ(show("<Depth>"), "40");
  QORFeature::Of(length)->SetName("Width");
  EXPECT_EQ(show("<Depth> <Width>"), "<Depth> 40");
  QORUndoManager::Begin();
  text->SetText("");
  QORDeleteFeature(length);
  QORUndoManager::Commit();
  EXPECT_EQ(show("<Width>"), "<Width>");
  QORUndoManager::Undo();
  EXPECT_EQ(show("<Width>"), "40");

  QORDocument* const drawing = QORILinkableObject_var(scene.GetContainer())->GetDocument();
  drawing->Close();
  drawing->Load();
  text = QORTextFactory::CreateSubText(scene.GetContainer());
  EXPECT_EQ(show("<Width>"), "40");
}

// A line of a manual quotes several parts, which all call their number the same. It is translated, and then shortened.
TEST_F(TextTest, ShowsEachOfSeveralNamesakesWhereItStoodWhenItIsEdited) {
  const Scene parts[3];
  QORListValQORBaseUnknown_var numbers;
  for (const Scene& part : parts)
    numbers.Append(QORINzkParmFactory_var(part.GetContainer())
                       ->CreateString("Number", QORUnicodeString::FromNum(numbers.Size() + 1)));
  const struct {
    const char *edited, *shown;
  } cases[] = {{"Screw <Number> onto <Number> below <Number>", "Screw 3 onto 1 below 2"},
               {"<Number> auf <Number>, unter <Number>!", "3 auf 1, unter 2!"},
               {"Screw <Number> below <Number>", "Screw 3 below 2"},
               {"onto <Number> below <Number>", "onto 1 below 2"},
               {"Screw <Number> onto <Number>", "Screw 3 onto 1"}};
  for (const auto& [edited, shown] : cases) {
    text->SetText("");
    text->SetLitteralFormula(parameters->CreateFormula("Quotes", text->GetLitteralText(), numbers,
                                                       "\"Screw \"+a3+\" onto \"+a1+\" below \"+a2"));
    text->SetText(edited);
    EXPECT_EQ(Show(0), shown);
    EXPECT_EQ(Show(1), edited);
  }
}

// A note quotes two sizes, and is translated after they were deleted.
TEST_F(TextTest, GoesOnSayingWhatIsGoneWhenItIsEdited) {
  const QORINzkParm_var width = parameters->CreateInteger("Width", 40), depth = parameters->CreateInteger("Depth", 20);
  text->SetText("<Width> by <Depth>");
  QORDeleteFeature(depth);
  text->SetText("<Width> mal <Depth>");
  width->Valuate(50);
  EXPECT_EQ(Show(0), "50 mal 20");
  QORDeleteFeature(width);
  text->SetText("<Width> \u00D7 20, <Depth>");
  EXPECT_EQ(Show(0), "50 \u00D7 20, <Depth>") << "the depth wasn't quoted any more";
}

// Each view has a parameter of its own, and the first one has gone over to the other view.
TEST_F(TextTest, ShowsTheParameterThatHasTheWholeNameNow) {
  const QORISpecObject_var first = scene.view, second = QORDrawingServices::NewView(scene.sheet, ViewSketched, "Side");
  for (const QORISpecObject_var& view : {first, second}) view->AddAttribute("Sizes", tk_list, tk_component, sp_NEUTRAL);
  const auto add = [&](const QORISpecObject_var& view, int value) {
    const QORINzkParm_var made = parameters->CreateInteger("Depth", value);
    view->GetAttribute("Sizes")->SetSpecObject(made, 0);
    return made;
  };
  const QORINzkParm_var moved = add(first, 40);
  const QORUnicodeString quote = "<" + moved->GetName() + ">";
  text->SetText(quote);
  EXPECT_EQ(Show(0), "40");
  text->SetText("");
  ASSERT_EQ(QORISpecObject_var(moved)->ChangeFather("Sizes", second, "Sizes"), S_OK);
  ASSERT_EQ("<" + add(first, 55)->GetName() + ">", quote);
  text->SetText(quote);
  EXPECT_EQ(Show(0), "55");
}

// Whether an annotation is active lies in a parameter that is only made when somebody asks for it.
TEST_F(TextTest, FindsWhatANoteHasByItsWholeName) {
  for (int i = 0; i < 2; ++i) {
    QORUnicodeString words = "-", quote = "Activity";
    const QORISpecObject_var note =
        QORDrwSimpleTextFactory(scene.view).CreateFeatText(0, 0, JustifyLeft, 3.5, 1, &words, nullptr);
    for (QORISpecObject_var owner = note; owner; owner = owner->GetFather()) quote = owner->GetName() + "\\" + quote;
    text->SetText("<" + quote + ">");
    EXPECT_EQ(Show(0), "true") << quote.ConvertToChar();
  }
}

TEST_F(TextTest, PrefersTheParameterOfThatVeryName) {
  const QORINzkParm_var longer = parameters->CreateInteger("Length", 1), exact = parameters->CreateInteger("Len", 2);
  parameters->CreateInteger("DIAMETER of hole", 3);
  QORListValQORISpecObject_var candidates;
  EXPECT_EQ(text->FindVariable("Len", candidates), exact);
  EXPECT_EQ(text->FindVariable("engt", candidates), longer) << "a part of a name will do";
  EXPECT_FALSE(text->FindVariable("DIAMETER", candidates)) << "that is a symbol";
  text->SetText("<DIAMETER>5");
  EXPECT_EQ(Show(1), "<DIAMETER>5");
  EXPECT_EQ(text->GetText(0).GetLength(), 2) << "the symbol's character and the number";
}

TEST_F(TextTest, NeverShowsWhatAnnotationsKeepToThemselves) {
  const QORISpecObject_var note = scene.Add("DrwSimpleText"), other = scene.Add("DrwSimpleText");
  note->GetAttribute("SubtextList")->SetSpecObject(text);
  const QORIDrwSubText_var secret = QORTextFactory::CreateSubText(scene.GetContainer());
  other->GetAttribute("SubtextList")->SetSpecObject(secret);
  secret->SetText("secret");
  other->GetAttribute("InactivationFlag")->SetSpecObject(parameters->CreateBoolean("Activity", QORNzk::True));
  const std::string itself = std::string("<") + text->GetLitteralText()->GetName().ConvertToChar() + ">";
  for (const std::string& written :
       {std::string("thread <t>"), std::string("<Activ>"), std::string("<SubText>"), itself}) {
    text->SetText(written);
    EXPECT_EQ(Show(0), written);
    EXPECT_FALSE(text->GetLitteralFormula());
  }
  text->SetText("<" + secret->GetLitteralText()->GetName() + ">");
  EXPECT_EQ(Show(0), "secret") << "by its full name it is meant";

  parameters->CreateInteger("Length", 1);
  for (const char* before : {"plain", "<Length>"}) {
    secret->SetText(before);
    secret->SetText(itself.c_str());
    EXPECT_FALSE(secret->GetLitteralFormula()) << "texts that name each other would never come to rest";
    EXPECT_EQ(Show(0), itself);
  }
}

// What a dimension measures has a name too, but a draftsman who writes <1> means no length.
TEST_F(TextTest, TakesNoMeasuredValueThatNobodyNamed) {
  const QORICst_var measured =
      QORICstFactory_var(scene.view)
          ->Create(CstLength, scene.Line({0, 0}, {40, 0}), nullptr, nullptr, 0.0, QORCstVal_Mode_Measured);
  QORISpecObject_var(measured)->Update(nullptr);
  for (const char* written : {"See note <1>", "Datum <D>", "a < > b", "<Length>", "<Drawing>"}) {
    text->SetText(written);
    EXPECT_EQ(Show(0), written);
  }
  text->SetText("<" + measured->GetParameter()->GetName() + "> long");
  EXPECT_EQ(Show(0), "40mm long");
}

TEST_F(TextTest, StylesKeepFontsByFamily) {
  const QORIDrwTextStyle_var style = QORTextFactory::CreateTextStyle(scene.GetContainer());
  const QORDrwFontList& fonts = *QORDrwFontList::sGetDrwFontList();
  const QORUnicodeString family = fonts.GetDrwDefaultFontShortName();
  style->SetBold(0);
  style->SetItalic(0);
  const QORUnicodeString regular = style->GetFontName();
  EXPECT_EQ(fonts.ShortName(regular), family);
  style->SetFontName("No such font");
  EXPECT_EQ(style->GetFontName(), "No such font");
  style->SetColor(10, 20, 30);
  EXPECT_EQ(style->GetColorValue(), 0x0A141EFFu);
  style->SetColor(10, 300, 30);
  EXPECT_EQ(style->GetColorValue() >> 24, 10u) << "too much green leaves the red alone";

  for (int i = 0; i < QORFont::sGetFontCount(); ++i) {
    QORUnicodeString name, familyOfFont;
    int type;
    QORFont::sGetFontGeneralInformation(i, name, type, familyOfFont);
    style->SetFontName(name);
    EXPECT_EQ(style->GetFontName(), name) << "bold and italic follow the font";
    EXPECT_EQ(style->GetBold() != 0, fonts.Style(name) >= 2);
  }
}

TEST_F(TextTest, PropertiesOfAnAnnotationAreThoseOfItsStyleAndFrame) {
  const QORISpecObject_var annotation = scene.Add("DrwSimpleText");
  const QORIDrwTextProperties_var properties = annotation;
  double size = 0;
  EXPECT_EQ(properties->GetFontSize(size), E_FAIL) << "it has no style yet";
  const QORIDrwTextStyle_var style = QORTextFactory::CreateTextStyle(scene.GetContainer());
  QORIDrwAnnotationComponent_var(annotation)->SetGlobalTextStyle(style);
  style->SetCharParameters(3.5, 2, 1, 15, 0.5);
  EXPECT_EQ(properties->SetFontSize(0.19), E_INVALIDARG);
  EXPECT_EQ(properties->SetFontSize(0.2), S_OK);
  double width, slant, spacing;
  int mode;
  style->GetCharParameters(size, width, mode, slant, spacing);
  EXPECT_EQ(size, 0.2);
  EXPECT_EQ(slant, 15);
  EXPECT_EQ(spacing, 0.5);

  unsigned color[4];
  properties->SetColor(10, 20, 30, 40);
  const QORIVisProperties_var look = properties;
  QORVisPropertiesValues faint, found;
  faint.SetOpacity(100);
  ASSERT_EQ(look->SetPropertiesAtt(faint, VisOpaque7, VisGeomLines), S_OK);
  properties->SetFontColor(1, 2, 3, 4);
  properties->GetColor(color[0], color[1], color[2], color[3]);
  EXPECT_EQ(std::vector<unsigned>(color, color + 4), (std::vector<unsigned>{10, 20, 30, 40}));
  unsigned opacity = 0;
  look->GetPropertiesAtt(found, VisOpaque7, VisGeomLines);
  found.GetOpacity(opacity);
  EXPECT_EQ(opacity, 255u) << "what is coloured can be seen";

  QORUnicodeString frame;
  EXPECT_EQ(properties->GetFrameName(frame), S_OK);
  EXPECT_EQ(frame, "NoFrame");
  EXPECT_EQ(properties->SetFrameType(FrameCircle), S_OK);
  QORDrwFrameType type;
  properties->GetFrameType(type);
  EXPECT_EQ(type, FrameCircle);
  EXPECT_EQ(properties->SetTextBoxDisplay(static_cast<QORDftTextBoxDisplay>(9)), E_FAIL);
}

// That of its characters is only stored.
TEST_F(TextTest, TakesOverTheColourThatAnotherIsShownIn) {
  const auto makeNote = [&] {
    const QORISpecObject_var note = scene.Add("DrwSimpleText");
    QORIDrwAnnotationComponent_var(note)->SetGlobalTextStyle(QORTextFactory::CreateTextStyle(scene.GetContainer()));
    return note;
  };
  for (const bool isShown : {true, false}) {
    const QORISpecObject_var source = makeNote(), target = makeNote();
    const QORIDrwTextProperties_var properties = source;
    isShown ? properties->SetFontColor(200, 0, 0, 255) : properties->SetColor(200, 0, 0, 255);
    ASSERT_EQ(QORIDftTextProperties_var(target)->SetValue(properties), S_OK);
    QORVisPropertiesValues look;
    unsigned red = 0, green = 0, blue = 0;
    QORIVisProperties_var(target)->GetPropertiesAtt(look, VisColor, VisGeomLines);
    look.GetColor(red, green, blue);
    EXPECT_EQ(red, isShown ? 200u : 0u);
  }
}

TEST_F(TextTest, OtherApplicationsReachTheProperties) {
  const QORISpecObject_var annotation = scene.Add("DrwSimpleText");
  const QORIDftTextProperties_var properties = annotation;
  ASSERT_TRUE(properties);
  EXPECT_TRUE(QORIDftProperties_var(annotation));
  int color = 1;
  EXPECT_EQ(properties->GetColor(&color), E_FAIL) << "no text style yet";
  EXPECT_EQ(color, 1);
  QORIDrwAnnotationComponent_var(annotation)->SetGlobalTextStyle(QORTextFactory::CreateTextStyle(scene.GetContainer()));

  EXPECT_EQ(properties->SetFontSize(0.19), E_INVALIDARG);
  EXPECT_EQ(properties->SetFontSize(5), S_OK);
  double size = 0;
  EXPECT_EQ(properties->GetFontSize(&size), S_OK);
  EXPECT_EQ(size, 5);
  EXPECT_EQ(properties->GetBold(nullptr), E_INVALIDARG);
  EXPECT_EQ(properties->SetColor(static_cast<int>(0xFF000080)), S_OK);
  unsigned red, green, blue, alpha;
  QORIDrwTextProperties_var(annotation)->GetColor(red, green, blue, alpha);
  EXPECT_EQ(red, 255u);
  EXPECT_EQ(alpha, 128u);
  EXPECT_EQ(properties->GetColor(&color), S_OK);
  EXPECT_EQ(static_cast<unsigned>(color), 0xFF000080u);
  int frame = 0;
  EXPECT_EQ(properties->SetFrameType(FrameCircle), S_OK);
  EXPECT_EQ(properties->GetFrameType(&frame), S_OK);
  EXPECT_EQ(frame, FrameCircle);
  EXPECT_EQ(properties->Reserved28(), E_NOTIMPL);
  char16_t* name = nullptr;
  EXPECT_EQ(properties->GetFontName(&name), S_OK);
  EXPECT_NE(name, nullptr);
  delete[] name;
}

TEST_F(TextTest, FormattedValuesTakeOnlyFormatsBesideThem) {
  const QORISpecObject_var feature = scene.Add("AnnFormattedValue");
  const QORIAnnFormattedValue_var number = feature;
  EXPECT_EQ(number->SetValue(12.5), S_OK);
  double value = 0;
  EXPECT_EQ(number->GetValue(value), S_OK);
  EXPECT_EQ(value, 12.5);
  QORBaseUnknown_var format;
  EXPECT_EQ(number->GetFormat(format), E_FAIL);
  EXPECT_EQ(number->SetFormat(feature), E_INVALIDARG) << "that is no format";
  QORUnicodeString written = "before";
  EXPECT_EQ(number->GetFormattedText(written), E_NOTIMPL);
}

}  // namespace
