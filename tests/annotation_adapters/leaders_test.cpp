// Leaders as other applications see them, and what happens to them when an annotation is isolated.
#include <gtest/gtest.h>

#include <memory>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "interfaces/public.h"
#include "interfaces/standard.h"
#include "interfaces/view_context.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnotationAnnIsolateAdapt.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnotationComponent.h"
#include "tests/scene.h"

namespace {

// An annotation with a direction of its own for each of its four anchor points.
class TestSliding : public QORDrwAnnotationComponent {
  QOR_CLASS(TestSliding, QORDrwAnnotationComponent, QORDataExtension, "TestSliding")
 public:
  // Read anew at each call, so a test can change the directions while the annotation exists. If
  // empty, the call below succeeds with empty lists.
  std::vector<QORMathDirection2D> directions;
  void GetLeaderAnchorPoints(QORListPtrQORMathPoint2D& points, QORRawCollint& codes) override {
    for (int i = 1; i <= 4; ++i) {
      // Point 3 lies at (3, 30), so each coordinate tells which point it came from. The points are
      // made with new and left to whoever receives the list.
      points.Append(new QORMathPoint2D(i, 10 * i));
      codes.Append(i);
    }
  }
  HRESULT GetAnchorDeltasAndVectors(QORRawColldouble& deltas, QORListPtrQORMathDirection2D& vectors) override {
    for (const QORMathDirection2D& direction : directions) {
      deltas.Append(1.0);
      vectors.Append(new QORMathDirection2D(direction));
    }
    return S_OK;
  }
};

// Isolated as datum features are.
class TestDatumIsolate : public QORAnnotationAnnIsolateAdapt {
  QOR_CLASS(TestDatumIsolate, QORIAnnIsolate, QORInterfaceExtension, "TestSliding")
 public:
  // Answers for each TestSliding, so the isolate tests that use the note of the fixture treat it
  // as a datum feature. Those that add a DrwSimpleText or a DrwRough do not pass through here.
  HRESULT GetTypeAnnot(QORDftAnnotationToolBox::TypeAnnot& kind) override {
    kind = QORDftAnnotationToolBox::DatumFeature;
    return S_OK;
  }
};

}  // namespace

QOR_TIE(TestSliding, QORIDrwAnnotationComponent, QORIDrwAnnotation, QORIDrwEltWithLeader, QORIAnnEltWith3DLeader)
QOR_BOA(TestDatumIsolate, QORIAnnIsolate)

namespace {

// Has to happen before the first fixture is built, as that already adds a TestSliding to its
// scene.
const bool typesAreKnown = [] {
  QORFeatureCatalog::AddType("TestSliding", "DrwSimpleText", "");
  return true;
}();

// Leaders are added and changed through the public interface, while some results are read back
// through the inner ones. Thus a test sees what was really stored and not only what the public
// side reports.
class PublicLeadersTest : public testing::Test {
 protected:
  QORIDftLeader_var AddLeader(int anchorPoint = 2, QORSymbolType symbol = SymFilledArrow) {
    const double start[2] = {50, 60};
    QORIDftLeader_var leader;
    // EXPECT and not ASSERT, as a function with a result cannot use the latter. After a failure
    // the returned leader may be empty.
    EXPECT_EQ(leaders->AddLeader(anchorPoint, start, leader.Receive(), symbol), S_OK);
    return leader;
  }
  int AnchorOf(int index) {
    int anchor = -1, second;
    // Leaders count from 1, and an index without a leader must not be passed. The result stays -1
    // if the leader writes no anchor.
    QORIDrwEltWithLeader_var(note)->GetLeader(index)->GetAnchor(anchor, second);
    return anchor;
  }
  double DeltaOf(int index) {
    double delta = -1;
    EXPECT_EQ(leaders->GetAnchorDelta(index, &delta), S_OK);
    return delta;
  }
  QORMathPoint2D PositionOf() {
    QORMathPoint2D position;
    QORIDrwAnnotation_var(note)->GetPosition(position.x, position.y);
    return position;
  }

  // The order of these members matters: the scene makes the note, and the leaders are an interface
  // of that note.
  Scene scene;
  QORISpecObject_var note = scene.Add("TestSliding");
  QORIDftElementWithLeader_var leaders = note;
};

TEST_F(PublicLeadersTest, AreAddedAndRemoved) {
  leaders->SetStandardBehavior(0);
  const QORIDftLeader_var first = AddLeader(2);
  EXPECT_EQ(AnchorOf(1), 2);
  const double start[2] = {0, 0};
  // An output that already holds a leader is refused, since overwriting the pointer would drop a
  // reference that nobody releases.
  QORIDftLeader* taken = first;
  EXPECT_EQ(leaders->AddLeader(1, start, &taken, SymNone), E_FAIL) << "it would be lost";
  // Turning the standard behaviour on also resets the leader that is already there, from anchor 2
  // to 0. The next one asks for 3 and gets 0 as well.
  leaders->SetStandardBehavior(1);
  EXPECT_EQ(AnchorOf(1), 0);
  AddLeader(3);
  EXPECT_EQ(AnchorOf(2), 0);

  int count = 0;
  EXPECT_EQ(leaders->GetNbLeader(&count), S_OK);
  EXPECT_EQ(count, 2);
  QORIDftLeader_var found;
  EXPECT_EQ(leaders->GetLeader(1, found.Receive()), S_OK);
  EXPECT_EQ(found, first);
  EXPECT_EQ(leaders->GetLeader(3, found.Receive()), E_FAIL);
  // Index 0 stands for all leaders, so the count falls from two to none.
  EXPECT_EQ(leaders->RemoveLeader(0), S_OK);
  leaders->GetNbLeader(&count);
  EXPECT_EQ(count, 0);
}

TEST_F(PublicLeadersTest, KeepTheirShiftsByAnchorPoint) {
  EXPECT_EQ(DeltaOf(2), 3.0) << "before one is set";
  EXPECT_EQ(leaders->SetAnchorDelta(5, 1.0), E_FAIL);
  EXPECT_EQ(leaders->SetAnchorDelta(2, 1.5), S_OK);
  EXPECT_EQ(DeltaOf(2), 1.5);

  // Each of the three arrays is allocated by the call and belongs to the caller, hence the owners
  // below. They are set up before the next ASSERT, so nothing leaks if that one ends the test.
  int count = 0, *codes = nullptr;
  double *positions = nullptr, *deltas = nullptr;
  ASSERT_EQ(leaders->GetAnchorPoints(&count, &positions, &codes, &deltas), S_OK);
  const std::unique_ptr<double[]> ownPositions(positions), ownDeltas(deltas);
  const std::unique_ptr<int[]> ownCodes(codes);
  ASSERT_EQ(count, 4);
  // The positions lie in pairs and the arrays count from 0: index 5 = 2 * 2 + 1 is the y of the
  // third point, 3 * 10 = 30. In the same way deltas[1] belongs to anchor point 2.
  EXPECT_EQ(positions[5], 30);
  EXPECT_EQ(codes[3], 4);
  EXPECT_EQ(deltas[1], 1.5);
  EXPECT_EQ(deltas[3], 3.0);

  EXPECT_EQ(leaders->SetAnchorDelta(0, 2.5), S_OK);
  for (int i = 1; i <= 4; ++i) EXPECT_EQ(DeltaOf(i), 2.5) << "all";
}

TEST_F(PublicLeadersTest, RefuseToWriteAnAnchorPointNowhere) {
  EXPECT_TRUE(FAILED(leaders->GetAnchorPoint(1, nullptr)));
}

TEST_F(PublicLeadersTest, HaveASymbolAtTheText) {
  // Starts with another symbol than the expected one, so the answer without a leader must really
  // be written.
  DftAnchorSymbol symbol = DftAnchorSymbol4;
  EXPECT_EQ(leaders->SetAnchorSymbol(DftAnchorSymbol2), E_FAIL) << "no leader";
  EXPECT_EQ(leaders->GetAnchorSymbol(&symbol), S_OK);
  EXPECT_EQ(symbol, DftAnchorSymbol1);
  const QORIDftLeader_var leader = AddLeader();
  for (int i = 1; i <= 4; ++i) {
    EXPECT_EQ(leaders->SetAnchorSymbol(static_cast<DftAnchorSymbol>(i)), S_OK);
    leaders->GetAnchorSymbol(&symbol);
    EXPECT_EQ(symbol, i);
  }
  EXPECT_EQ(leaders->SetAnchorSymbol(static_cast<DftAnchorSymbol>(5)), E_INVALIDARG);
  // The leader can carry symbols that have no counterpart among the four of the public side. Those
  // are read as the first one.
  leader->SetAnchorSymbol(SymSimpleArrow);
  leaders->GetAnchorSymbol(&symbol);
  EXPECT_EQ(symbol, DftAnchorSymbol1) << "one that only the leader knows";
}

TEST_F(PublicLeadersTest, LetTheTextSlideAlongThem) {
  auto& directions = QORExtensionOf<TestSliding>(note)->directions;
  // Only anchor point 2, where the leader starts, has the direction (0, 1). Taking the direction
  // of another point would move the text along x.
  directions = {{1, 0}, {0, 1}, {1, 0}, {1, 0}};
  // With the standard behaviour the leader would get anchor 0 and not the point 2 whose direction
  // is tested.
  leaders->SetStandardBehavior(0);
  AddLeader(2);
  leaders->SetAnchorDelta(0, 1.0);

  EXPECT_EQ(leaders->SlideAlongLeader(1e-9, 0), S_OK);
  EXPECT_EQ(PositionOf(), QORMathPoint2D()) << "too short";

  // The way is projected on the direction: 5 * 0 + 4 * 1 = 4, so the text goes to (0, 4). The
  // shift of that point shrinks by the same 4, from 1 to -3, and the shifts of other points stay.
  EXPECT_EQ(leaders->SlideAlongLeader(5, 4), S_OK);
  EXPECT_NEAR(PositionOf().x, 0, 1e-9) << "only along the leader";
  EXPECT_NEAR(PositionOf().y, 4, 1e-9);
  EXPECT_NEAR(DeltaOf(2), 1.0 - 4, 1e-9) << "takes up the way";
  EXPECT_EQ(DeltaOf(1), 1.0);
  EXPECT_EQ(AnchorOf(1), 2);

  // With no direction to follow, the whole way is taken and the shift at the start of the leader
  // is set to 0.
  directions.clear();
  EXPECT_EQ(leaders->SlideAlongLeader(5, 0), S_OK);
  EXPECT_NEAR(PositionOf().x, 5, 1e-9) << "freely, without a direction";
  EXPECT_EQ(DeltaOf(2), 0);
  EXPECT_EQ(DeltaOf(1), 1.0) << "no leader starts there";
}

// ---------------------------------------------------------------------------------------------------------------

class IsolateTest : public PublicLeadersTest {
 protected:
  int CountLines() const {
    QORListValQORBaseUnknown_var lines;
    scene.GetContainer()->ListMembers("QORI2DLine", lines);
    return lines.Size();
  }
  // The element that annotations and leaders are tied to. Some tests move it after isolating to
  // see whether anything still follows.
  QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
};

TEST_F(IsolateTest, CutsTheTiesAndKeepsThePlace) {
  for (const bool isCommand : {false, true}) {
    const QORISpecObject_var text = scene.Add("DrwSimpleText");
    const QORIDrwAnnotation_var annotation = text;
    annotation->SetPosition(4, 0);
    ASSERT_EQ(annotation->SetAssociativePosition(line, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    // The text is tied to a line of its own scene, and such a tie does not count as an external
    // connector.
    EXPECT_FALSE(QORIAnnIsolate_var(text)->HaveExternalConnector());
    EXPECT_EQ(
        isCommand ? QORIIsolate_var(text)->Isolate(0) : QORIAnnIsolate_var(text)->Isolate(QORIAnnIsolate::DetachLinks),
        S_OK);
    const double start[2] = {0, 20}, end[2] = {10, 20};
    // A text that was still tied would follow the line to y = 20 on the update. Staying at 0 shows
    // that the tie is cut.
    QORSketchServices::SetLine(line, start, end);
    text->Update(nullptr);
    QORMathPoint2D position;
    annotation->GetPosition(position.x, position.y);
    EXPECT_NEAR(position.y, 0, 1e-9) << isCommand;
    const double oldStart[2] = {0, 0}, oldEnd[2] = {10, 0};
    // Both rounds share the line, so it goes back before the next text is placed on it.
    QORSketchServices::SetLine(line, oldStart, oldEnd);
  }
}

TEST_F(IsolateTest, MissesNothingAfterwards) {
  for (const QORIAnnIsolate::ModeToIsolate mode :
       {QORIAnnIsolate::DetachLinks, QORIAnnIsolate::IsolateAndRebuild, QORIAnnIsolate::IsolateOnly}) {
    const QORIDrwLeader_var leader = AddLeader(2, SymFilledArrow);
    ASSERT_EQ(leader->SetPointedElement(line), S_OK);
    // The container must update without failure while the tie exists, so a failure after isolating
    // can be put down to the isolating.
    ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
    EXPECT_EQ(QORIAnnIsolate_var(note)->Isolate(mode), S_OK);
    EXPECT_EQ(leader->GetLeaderState(), 1) << "free";
    EXPECT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK) << mode;
    // The next mode starts with no leader on the note again.
    leaders->RemoveLeader(0);
  }
}

TEST_F(IsolateTest, BearsLeadersThatBranchInACircle) {
  const QORIDrwLeader_var leader = AddLeader(2, SymFilledArrow);
  leader->SetPoint(0, 1, 1);
  const QORIDrwEltWithLeader_var branches = leader;
  branches->AddLeader(leader);
  EXPECT_EQ(branches->GetNbLeader(), 0) << "nobody can make one";

  // AddLeader refuses the circle, so it is written straight into the attribute. Isolating and
  // moving then have to end although the leader lists itself as a branch.
  QORISpecObject_var(leader)->GetAttribute("LeaderList")->SetSpecObject(leader);  // as a file may hold it
  EXPECT_EQ(QORIAnnIsolate_var(note)->Isolate(QORIAnnIsolate::DetachLinks), S_OK);
  QORIMove2D_var(note)->Move({QORMath2x2Matrix(), {20, 0}});
  // The leader can be reached twice, as leader and as its own branch. Moved once, 1 + 20 gives 21,
  // moved twice it would be 41.
  EXPECT_EQ(leader->GetPoint(1), QORMathPoint2D(21, 1)) << "moved once";
  // Opens the circle again before the scene is taken down.
  QORISpecObject_var(leader)->GetAttribute("LeaderList")->Unset();
}

TEST_F(IsolateTest, MakesExtensionLinesReal) {
  const QORISpecObject_var rough = scene.Add("DrwRough");
  const QORIDrwAnnotation_var annotation = rough;
  annotation->SetPosition(20, 0);
  ASSERT_EQ(annotation->SetAssociativeOrientation(line, AssNearestPoint), S_OK);
  QORVisPropertiesValues look;
  look.SetColor(10, 20, 30);
  QORIVisProperties_var(rough)->SetPropertiesAtt(look, VisColor, VisGeomLines);

  const int before = CountLines();
  EXPECT_EQ(QORIAnnIsolate_var(rough)->Isolate(QORIAnnIsolate::DetachLinks), S_OK);
  ASSERT_EQ(CountLines(), before + 1);
  QORListValQORBaseUnknown_var lines;
  scene.GetContainer()->ListMembers("QORI2DLine", lines);
  // The list counts from 1, so its size is the index of the last line, which is taken to be the
  // one just made.
  const QORI2DLine_var made = lines[lines.Size()];
  QORMathPoint2D start, end;
  // The call gets the address of x and writes both coordinates from there, so x and y have to lie
  // side by side in the point.
  made->GetStartPoint(&start.x);
  made->GetEndPoint(&end.x);
  // The new line runs from the symbol back to the edge. The symbol is at 20 and the line of the
  // scene ends at 10, and a gap of 1 is kept at both ends: 10 + 1 = 11. It also takes over the
  // colour of the annotation.
  EXPECT_NEAR(start.x, 21, 1e-9) << "behind the symbol";
  EXPECT_NEAR(end.x, 11, 1e-9) << "a gap from the edge";
  unsigned red, green, blue;
  QORVisPropertiesValues found;
  QORIVisProperties_var(made)->GetPropertiesAtt(found, VisColor, VisGeomLines);
  ASSERT_EQ(found.GetColor(red, green, blue), S_OK);
  EXPECT_EQ(blue, 30u);
}

TEST_F(IsolateTest, FixesTheSymbolThatTheStandardGave) {
  const struct {
    const char16_t* standard;
    // An automatic symbol depends on the standard, so isolating has to replace it by the one in
    // force at that moment. ANSI and ASME differ here. A symbol chosen explicitly is kept as it
    // is.
    QORSymbolType given, expected;
  } cases[] = {{u"ANSI", SymAutomatic, SymNone},
               {u"ASME", SymAutomatic, SymFilledTriangle},
               {u"ISO", SymAutomatic, SymTriangle},
               {u"ISO", SymFilledArrow, SymFilledArrow}};
  for (const auto& [standard, given, expected] : cases) {
    QORIDftStandard_var own;
    ASSERT_EQ(QORIDftElementWithStandard_var(note)->GetStandard(own.Receive()), S_OK);
    // Set before the leader is added and isolated, since each case needs its own standard in force
    // by then.
    own->SetStandardName(standard);
    const QORIDrwLeader_var leader = AddLeader(2, given);
    ASSERT_EQ(leader->SetPointedElement(line), S_OK);
    EXPECT_EQ(QORIAnnIsolate_var(note)->Isolate(QORIAnnIsolate::IsolateOnly), S_OK);
    EXPECT_EQ(leader->GetSymbol(), expected) << QORUnicodeString(standard).ConvertToChar();
    leaders->RemoveLeader(0);
  }
}

}  // namespace
