// A pasted text says what the values that it quotes are now and there, not what they were when it was copied.
#include <gtest/gtest.h>

#include <string>

#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "host/part/part.h"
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

// Half a plate was copied, and the width of the copy deleted. The copy's text must not turn to the width of the
// original.
TEST(PastedQuote, OfALostDimensionReadsNoOther) {
  const DimensionScene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {50, 0});
  const Dimension width = scene.Measure(DrwDimLength, CstLength, {line}, {25, 20});
  QORUnicodeString words = "-";
  const QORIDrwSimpleText_var text =
      QORDrwSimpleTextFactory(scene.view).CreateFeatText(0, -30, JustifyLeft, 3.5, 1, &words, nullptr);
  QORListValQORISpecObject_var values;
  QORIParmPublisher_var(width.feature)->GetDirectChildren("Length", values);
  text->GetSubText(1)->SetText("<" + QORINzkParm_var(values[1])->GetName() + "> wide");

  ASSERT_EQ(QORClipboard::Copy({line, width.feature, text}), S_OK);
  QORIDrwSimpleText_var copy;
  for (const QORBaseUnknown_var& pasted : QORClipboard::Paste(scene.view)) {
    if (QORIDrwSimpleText_var(pasted)) copy = pasted;
    if (QORIDrwDimDimension_var(pasted)) QORDftModelToolbox::DeleteSpec(pasted);
  }
  ASSERT_EQ(QORClipboard::Copy({copy}), S_OK);
  const QORIDrwSimpleText_var second = QORClipboard::Paste(scene.view)[1];
  QORSketchServices::Transform(line, QORMathTransformation2D({{2, 0}, {0, 2}}, {}));
  QORUpdateContainer(scene.GetContainer());
  EXPECT_EQ(text->GetSubText(1)->GetText(0), "100mm wide");
  for (const QORIDrwSimpleText_var& each : {copy, second}) EXPECT_EQ(each->GetSubText(1)->GetText(0), "50mm wide");
}

// Two sheets that were drawn in the same way, but for what was dimensioned first: by their numbers, the blade here is
// the handle there.
TEST(PastedQuote, ReadsNoOtherDimensionOfTheSameNumber) {
  const DimensionScene scene, other;
  const auto measure = [](const DimensionScene& drawing, double length) {
    const Dimension made = drawing.Measure(DrwDimLength, CstLength, {drawing.Line({0, 0}, {length, 0})}, {25, 20});
    QORListValQORISpecObject_var values;
    QORIParmPublisher_var(made.feature)->GetDirectChildren("Length", values);
    return QORINzkParm_var(values[1])->GetName();
  };
  const QORUnicodeString blade = measure(scene, 200);
  ASSERT_EQ(measure(other, 110), blade);
  QORUnicodeString words = "-";
  const QORIDrwSimpleText_var text =
      QORDrwSimpleTextFactory(scene.view).CreateFeatText(0, -30, JustifyLeft, 3.5, 1, &words, nullptr);
  text->GetSubText(1)->SetText("<" + blade + "> long");
  ASSERT_EQ(QORClipboard::Copy({text}), S_OK);
  const QORIDrwSimpleText_var copy = QORClipboard::Paste(other.view)[1];
  QORUpdateContainer(other.GetContainer());
  EXPECT_EQ(copy->GetSubText(1)->GetText(0), "200mm long");

  QORILinkableObject_var(scene.drawing)->GetDocument()->Close();
  EXPECT_EQ(copy->GetSubText(1)->GetText(0), "200mm long");
  copy->GetSubText(1)->SetText("Forged, <" + blade + "> long");
  EXPECT_EQ(copy->GetSubText(1)->GetText(0), "Forged, 200mm long");
}

// Parts have a number, and so has the manual that tells how to put them together. A page of it is copied, and
// translated while nobody has the parts open.
TEST(PastedQuote, OfAPartIsNotWhatTheDrawingCallsTheSame) {
  const Scene scene;
  QORDocument* const part = QORPartBuilder::CreatePart("Screw");
  const QORINzkParmFactory_var ofPart = QORPartBuilder::GetTool(part)->GetFeatContainer(),
                               ofDrawing = scene.GetContainer();
  const QORINzkParm_var number = ofPart->CreateString("Number", "P-100");
  ofDrawing->CreateString("Number", "M-1");
  QORUnicodeString words = "-";
  const QORIDrwSimpleText_var text =
      QORDrwSimpleTextFactory(scene.view).CreateFeatText(0, 0, JustifyLeft, 3.5, 1, &words, nullptr);
  const QORIDrwSubText_var line = text->GetSubText(1);
  line->SetLitteralFormula(ofDrawing->CreateFormula("Quote", line->GetLitteralText(), {number}, "\"Tighten \"+a1"));
  ASSERT_EQ(QORClipboard::Copy({text}), S_OK);
  const QORIDrwSimpleText_var copy = QORClipboard::Paste(scene.view)[1];
  const auto expect = [&](const char* original, const char* translated) {
    EXPECT_EQ(line->GetText(0), original);
    EXPECT_EQ(copy->GetSubText(1)->GetText(0), translated);
  };
  expect("Tighten P-100", "Tighten P-100");
  part->Close();
  copy->GetSubText(1)->SetText("<Number> anziehen");
  expect("Tighten P-100", "P-100 anziehen");
  part->Load();
  number->Valuate("P-101");
  expect("Tighten P-101", "P-101 anziehen");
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

// One paste after the other, with a parameter made in between or the drawing closed and loaded.
TEST(PastedQuote, ReadsWhatTheDrawingHasByThen) {
  const Scene from, to;
  const auto make = [](const Scene& scene, const char* name, int value) {
    return QORINzkParmFactory_var(scene.GetContainer())->CreateInteger(name, value);
  };
  const auto copy = [&](const char* text) {
    QORUnicodeString words = text;
    const QORIDrwSimpleText_var note =
        QORDrwSimpleTextFactory(from.view).CreateFeatText(10, 20, 1, 3.5, 1, &words, nullptr);
    EXPECT_EQ(QORClipboard::Copy({note}), S_OK);
    return QORIDrwSimpleText_var(QORClipboard::Paste(to.view)[1]);
  };
  const auto read = [](const QORIDrwSimpleText_var& note) {
    return std::string(note->GetSubText(1)->GetText(0).ConvertToChar());
  };
  for (const char* name : {"Length", "Depth", "Width"}) make(from, name, 10);
  make(to, "Length", 20);
  QORDocument* const drawing = QORILinkableObject_var(to.GetContainer())->GetDocument();
  QORUndoManager::Begin();
  const QORIDrwSimpleText_var first = copy("cut to <Length> mm");
  const QORINzkParm_var depth = make(to, "Depth", 5);
  const QORIDrwSimpleText_var second = copy("drill <Depth> deep");
  EXPECT_EQ(read(first), "cut to 20 mm");
  EXPECT_EQ(read(second), "drill 5 deep");
  depth->Valuate(6);
  EXPECT_EQ(read(second), "drill 6 deep");
  drawing->Close();
  QORUndoManager::Commit();
  drawing->Load();
  make(to, "Width", 7);
  EXPECT_EQ(read(copy("<Width> wide")), "7 wide");
}
