// A pasted text says what the values that it quotes are now and there, not what they were when it was copied.
#include <gtest/gtest.h>

#include <string>

#include "host/features/copy_paste.h"
#include "host/knowledge/parameter.h"
#include "interfaces/kinds.h"
#include "interfaces/lifecycle.h"
#include "interfaces/text.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/dimension_model/scene.h"

TEST(PastedQuote, SaysWhatItsDimensionSaysNow) {
  for (const bool isWithItsView : {false, true}) {
    SCOPED_TRACE(isWithItsView ? "with its view" : "alone");
    const DimensionScene scene;
    const QORISpecObject_var line = scene.Line({0, 0}, {50, 0});
    const Dimension length = scene.Measure(DrwDimLength, CstLength, {line}, {25, 20});
    const QORIView_var second = QORDrawingServices::NewView(scene.sheet, ViewSketched, "Second view");
    QORUnicodeString words[] = {"-"};
    const QORIDrwSimpleText_var text =
        QORDrwSimpleTextFactory(second).CreateFeatText(0, -30, JustifyLeft, 3.5, 1, words, nullptr);
    QORListValQORISpecObject_var values;
    QORIParmPublisher_var(length.feature)->GetDirectChildren("Length", values);
    ASSERT_EQ(values.Size(), 1);
    text->GetSubText(1)->SetText("<" + QORINzkParm_var(values[1])->GetName() + "> long");

    ASSERT_EQ(QORClipboard::Copy({isWithItsView ? QORBaseUnknown_var(second) : QORBaseUnknown_var(text)}), S_OK);
    QORSketchServices::Transform(line, QORMathTransformation2D({{2, 0}, {0, 2}}, {}));
    QORUpdateContainer(scene.GetContainer());
    ASSERT_EQ(QORClipboard::Paste(scene.sheet).Size(), 1);
    QORUpdateContainer(scene.GetContainer());
    QORListValQORBaseUnknown_var texts;
    scene.GetContainer()->ListMembers("QORIDrwSimpleText", texts);
    ASSERT_EQ(texts.Size(), 2);
    for (const QORIDrwSimpleText_var each : texts)
      EXPECT_EQ(std::string(each->GetSubText(1)->GetText(0).ConvertToChar()), "100mm long")
          << (each == text ? "the original" : "the copy");
  }
}

TEST(PastedQuote, ReadsTheParameterOfThatNameInTheNewDrawing) {
  const Scene scene;
  const QORINzkParm_var material = QORINzkParmFactory_var(scene.GetContainer())->CreateString("Material", "steel");
  QORUnicodeString words[] = {"-"};
  const QORIDrwSimpleText_var text =
      QORDrwSimpleTextFactory(scene.view).CreateFeatText(0, -30, JustifyLeft, 3.5, 1, words, nullptr);
  text->GetSubText(1)->SetText("of <Material>");
  for (const QORISpecObject_var& copied :
       {QORISpecObject_var(text), QORISpecObject_var(scene.view), QORISpecObject_var(scene.sheet)}) {
    SCOPED_TRACE(copied->GetType().ConvertToChar());
    const Scene other;
    const QORINzkParm_var itsMaterial = QORINzkParmFactory_var(other.GetContainer())->CreateString("Material", "brass");
    ASSERT_EQ(QORClipboard::Copy({copied}), S_OK);
    ASSERT_EQ(QORClipboard::Paste(other.drawing).Size(), 1);
    QORListValQORBaseUnknown_var texts;
    other.GetContainer()->ListMembers("QORIDrwSimpleText", texts);
    ASSERT_EQ(texts.Size(), 1);
    const QORIDrwSubText_var copy = QORIDrwSimpleText_var(texts[1])->GetSubText(1);
    EXPECT_EQ(copy->GetText(0), "of brass");
    itsMaterial->Valuate("bronze");
    EXPECT_EQ(copy->GetText(0), "of bronze");
  }
  material->Valuate("iron");
  EXPECT_EQ(text->GetSubText(1)->GetText(0), "of iron") << "the original keeps its own";
}
