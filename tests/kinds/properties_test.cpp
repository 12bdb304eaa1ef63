// What the kinds let the user choose about their text, and what they fix.
#include "host/legacy/text_drawing.h"
#include "interfaces/text.h"
#include "tests/kinds/annotation.h"

namespace {

// Reads and writes text settings through QORIDrwTextProperties and compares the answers with what
// each kind of annotation allows. A table drives the frame test through the same calls for seven
// kinds, while the later tests stay with one setting: scoring, blanking, hiding of the text box,
// or the symbol. Features come bare from scene.Add or with words from Make. Only the test that
// hides texts needs Build, before and after the change, because it looks at the drawn element and
// not at the stored setting.
TEST_F(KindsTest, FixTheirFrames) {
  const struct {
    const char* type;
    // A read that answers S_NOTAPPLIED still fills in the frame: DrwBalloon gives that code
    // together with FrameCircle.
    HRESULT read;
    QORDrwFrameType frame;
    const char* name;
    HRESULT write;
  } kinds[] = {{"DrwSimpleText", S_OK, FrameNone, "NoFrame", S_OK},
               {"DrwBalloon", S_NOTAPPLIED, FrameCircle, "Variable_Circle", E_FAIL},
               {"DrwDatumFeature", S_NOTAPPLIED, FrameSquare, "Variable_Square", E_FAIL},
               {"DrwDatumTarget", S_NOTAPPLIED, FrameScoredCircle, "Variable_ScoredCircle", E_FAIL},
               {"DrwRough", S_NOTAPPLIED, FrameNone, "", E_FAIL},
               {"DrwCoordDimension", S_NOTAPPLIED, FrameNone, "", E_FAIL},
               {"DrwGDT", S_NOTAPPLIED, FrameRectangle, "Rectangle", E_FAIL}};
  for (const auto& kind : kinds) {
    SCOPED_TRACE(kind.type);
    const QORIDrwTextProperties_var properties = scene.Add(kind.type);
    QORDrwFrameType frame;
    QORUnicodeString name;
    EXPECT_EQ(properties->GetFrameType(frame), kind.read);
    EXPECT_EQ(frame, kind.frame);
    properties->GetFrameName(name);
    EXPECT_EQ(name, kind.name);
    EXPECT_EQ(properties->SetFrameType(FrameDiamond), kind.write);
    EXPECT_EQ(properties->SetAnchorPoint(AnchorTopCenter), S_OK);
    QORDrwAnchorPoint anchor;
    EXPECT_EQ(properties->GetAnchorPoint(anchor), S_OK);
    EXPECT_EQ(anchor, AnchorTopCenter);
    // The cast carries a plain number past the type check, so the setter itself has to refuse it.
    EXPECT_EQ(properties->SetAnchorPoint(static_cast<QORDrwAnchorPoint>(10)), E_FAIL);
  }
}

TEST_F(KindsTest, LetATextBeFramedAndScored) {
  const QORISpecObject_var feature = Make("DrwSimpleText", {"Drill"});
  const QORIDrwTextProperties_var properties = feature;
  QORDrwFrameType frame;
  EXPECT_EQ(properties->SetFrameName("Variable_Diamond"), S_OK);
  EXPECT_EQ(properties->GetFrameType(frame), S_OK);
  EXPECT_EQ(frame, FrameDiamond);
  // The name has to reach the frame object of the component, not just the properties, where it
  // shows as code 21.
  EXPECT_EQ(QORIDrwAnnotationComponent_var(feature)->GetGlobalFrame()->GetFrameCode(), 21);
  EXPECT_EQ(properties->SetFrameName("Rectangle"), E_FAIL);
  EXPECT_EQ(properties->SetFrameType(FrameLeftFlag), E_FAIL);

  unsigned char value;
  EXPECT_EQ(properties->SetOverline(1), S_OK);
  EXPECT_EQ(properties->SetUnderline(1), S_OK);
  // Setting the underline has cleared the overline, although both calls returned S_OK.
  properties->GetOverline(value);
  EXPECT_FALSE(value) << "one line at most";
  // Even switching strike-through off counts as a choice of line: it takes the underline away.
  EXPECT_EQ(properties->SetStrikeThru(0), S_OK);
  properties->GetUnderline(value);
  EXPECT_FALSE(value);
}

TEST_F(KindsTest, HideWhatLiesBelow) {
  const QORIDrwTextProperties_var properties = scene.Add("DrwBalloon");
  QORDrwBlankingMode mode;
  EXPECT_EQ(properties->GetBlankingMode(mode), S_OK);
  EXPECT_EQ(mode, BlankArea);
  // Each mode differs from the one before it, beginning with the BlankArea read above, so a setter
  // that did nothing would fail in every round.
  for (const auto wanted : {BlankAreaAndGeometry, BlankNone, BlankArea}) {
    EXPECT_EQ(properties->SetBlankingMode(wanted), S_OK);
    properties->GetBlankingMode(mode);
    EXPECT_EQ(mode, wanted);
  }
}

TEST_F(KindsTest, HideTheirTextsOrRefuseTo) {
  for (const char* type : {"DrwSimpleText", "DrwBalloon", "DrwDatumFeature", "DrwDatumTarget", "DrwRough"}) {
    const QORISpecObject_var feature = Make(type, {"1.6", "A1", "", "", "", ""});
    feature->Build();
    // Without this check an annotation that never had texts would pass as hidden.
    ASSERT_FALSE(GetElement(feature)->Draw().texts.empty()) << type;
    const HRESULT hidden = QORIDrwTextProperties_var(feature)->SetTextBoxDisplay(TextBoxHide);
    feature->Build();
    // Both answers are allowed, but the drawing must agree: S_OK means that no texts are left,
    // anything else that they are still drawn.
    EXPECT_EQ(GetElement(feature)->Draw().texts.empty(), hidden == S_OK) << type;
  }
}

TEST_F(KindsTest, OnlyADatumTargetHasADiameterSign) {
  QORUnicodeString name;
  const QORIDrwTextProperties_var target = scene.Add("DrwDatumTarget"), datum = scene.Add("DrwDatumFeature");
  EXPECT_EQ(target->SetSymbol("<DIAMETER>"), S_OK);
  EXPECT_EQ(target->GetSymbol(name), S_OK);
  EXPECT_EQ(name, "<DIAMETER>");
  EXPECT_EQ(target->SetSymbol(static_cast<QORDrwSymbol>(1)), E_FAIL);
  // The datum feature answers the read with E_NOTIMPL and refuses to store even DrwNoSymbol.
  EXPECT_EQ(datum->GetSymbol(name), E_NOTIMPL);
  EXPECT_EQ(datum->SetSymbol(DrwNoSymbol), E_FAIL);
}

}  // namespace
