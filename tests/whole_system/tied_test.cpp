// Leaders and dimensions stay with what their view shows: through undo, where it is broken, and in a section.
#include <cmath>
#include <functional>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/commands.h"
#include "host/features/copy_paste.h"
#include "host/features/path_object.h"
#include "host/features/undo.h"
#include "host/runtime/error.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

class TiedToAView : public PartDimension {
 protected:
  QORIDrwLeader_var Point(const QORMathPoint2D& at, const QORBaseUnknown_var& target) const {
    const QORISpecObject_var note = sheet.Add("DrwSimpleText");
    view->AddElement(note);
    return AddLeader(note, at, target);
  }
  // The only one of the view, which closes its gap.
  void MoveBreak(double from, double to) const {
    const QORIDrwBreakView_var definition = view->GetGenerationData()->GetBreak();
    QORListValQORBaseUnknown_var breaks, first, second;
    definition->ListBreaks({1, 0}, breaks);
    QORIDrwBrokenLines_var(breaks[1])->GetLines(first, second);
    for (const auto& [line, x] : {std::pair(first[1], from), std::pair(second[1], to)}) {
      const double start[] = {x, 0}, end[] = {x, 1};
      QORSketchServices::SetLine(line, start, end);
    }
    QORFields(breaks[1]).SetReal("After", from - to);
  }
  // Above the upper edge of the plate.
  QORIDrwAnnotation_var WriteAbove(const QORBaseUnknown_var& target, double x,
                                   QORAssProjectingMode mode = AssNearestPoint) const {
    const QORIDrwAnnotation_var text = sheet.Add("DrwSimpleText");
    view->AddElement(text);
    text->SetPosition(x, 64);
    EXPECT_EQ(text->SetAssociativePosition(target, 0, 1, AssDefaultBehavior, mode), S_OK);
    return text;
  }
  // Along x, 40 thick and 60 long, with a bevel, a neck of 34 at 35 and a fillet of 5 at its end.
  static QORIProduct_var AddPin(const QORIProduct_var& root) {
    QORDocument* const pin = QORPartBuilder::CreatePart("Pin");
    QORPartBuilder::AddShaft(QORPartBuilder::GetTool(pin), {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}},
                             {0,  0,  1,  12, 0,  1,  20, 4,           1,           20, 25, 4, 2, 17,
                              35, 20, 45, 1,  20, 55, 3,  15 + fillet, 55 + fillet, 15, 60, 1, 0, 60},
                             QOR2PI);
    return QORProductBuilder::AddInstance(root, pin);
  }
  static constexpr double fillet = 3.5355339059327378;  // to its middle
  void TurnTo(const QORIProduct_var& component, const QORMathVector& axis, double degrees) const {
    QORProductBuilder::Move(component,
                            QORMathTransformation::Rotation(QORMathLine({0, 0, 0}, axis), degrees * QORDegreeToRadian));
    QORUpdateContainer(sheet.GetContainer());
  }
  // That edge, as the view shows it and as a connector leads to it.
  std::vector<QORBaseUnknown_var> FindUpperEdge() const {
    const QORIDrawItem_var edge = FindItem({10, 60});
    const QORIBRepAccess_var access = QORFields(edge).GetObject("Cell");
    const QORIDrwConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
        sheet.GetContainer(), edge->GetProduct(), access->GetCell(), access->GetBody(), view);
    return {edge, connector};
  }
};

// A numeral stands beside its part, and its leader has a bend on the way there.
TEST_F(TiedToAView, BentLeadersKeepTheirFormWhenTheirTextFollowsItsElement) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, Sheet::Top());
  const double start[] = {0, 60}, end[] = {100, 60}, movedStart[] = {40, 63}, movedEnd[] = {140, 63};
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(start, end);
  std::vector<QORBaseUnknown_var> targets = FindUpperEdge();
  targets.emplace_back(line);
  std::vector<QORIDrwLeader_var> leaders;
  for (const QORBaseUnknown_var& target : targets) {
    leaders.push_back(AddLeader(WriteAbove(target, 20), {10, 60}, target));
    leaders.back()->AddPoint({15, 62});
  }
  QORUpdateContainer(sheet.GetContainer());
  QORProductBuilder::Move(component, {{}, {40, 3, 0}});
  QORSketchServices::SetLine(line, movedStart, movedEnd);
  QORUpdateContainer(sheet.GetContainer());
  for (const QORIDrwLeader_var& leader : leaders) {
    const QORMathPoint2D tip = leader->GetPoint(1), bend = leader->GetPoint(2);
    EXPECT_LT(tip.DistanceTo({50, 63}), 1e-6) << tip.x;
    EXPECT_LT(bend.DistanceTo({55, 65}), 1e-6) << bend.x;
  }
}

// One note is older than the text that both point at, and so is drawn before it.
TEST_F(TiedToAView, LeadersEndBesideATextHoweverOldItIs) {
  const QORIView_var plan = QORDrawingServices::NewView(QORISheet_var(view->GetSheet()), ViewSketched, "Plan");
  const auto write = [&](const QORMathPoint2D& place, const char* text) {
    QORUnicodeString words = text;
    return QORDrwSimpleTextFactory(plan).CreateFeatText(place.x, place.y, JustifyLeft, 5, 1, &words, nullptr);
  };
  const QORIDrwSimpleText_var older = write({20, 60}, "See"), text = write({0, 0}, "Grease weekly"),
                              younger = write({20, 60}, "See");
  const QORIDrwTextProperties_var look = text;
  look->SetFrameType(FrameRectangle);
  QORUndoManager::Begin();
  const QORIDrwLeader_var leaders[] = {AddLeader(older, {10, 10}, text), AddLeader(younger, {10, 10}, text)};
  look->SetFontSize(7);
  QORUndoManager::Commit();

  // In the middle of the longer side above the text, or of the end that has come to lie there.
  const auto expect = [&](const char* when, bool isUpright) {
    QORMathPoint2D corner, right, above, opposite;
    text->GetTextBox(corner, right, above, opposite);
    const QORMathPoint2D end = isUpright ? corner + (above - corner) / 2 : above + (opposite - above) / 2;
    for (const QORIDrwLeader_var& leader : leaders)
      EXPECT_LT(leader->GetPoint(1).DistanceTo(end), 1e-6) << when << ' ' << leader->GetPoint(1).x;
  };
  QORUpdateContainer(sheet.GetContainer());
  expect("new", false);
  QORUndoManager::Undo();
  QORUndoManager::Redo();
  expect("redone", false);
  QORIDftViewMakeUp_var(plan)->SetAngle(QORPIBY2);  // the text stays level on the sheet
  expect("turned", true);
}

// The first one stands beside the dimension, and the second one beside the first.
TEST_F(TiedToAView, NotesBesideEachOtherGoBackWithTheirDimension) {
  const QORIDrwDimDimension_var dimension = Create(DrwDimDistance, {{{0, 30}}, {{100, 30}}}, {50, 90});
  const QORIDrwAnnotation_var first = WriteAbove(dimension, 40), second = WriteAbove(first, 80);
  QORUpdateContainer(sheet.GetContainer());
  const auto getPlaces = [&] {
    std::vector<double> places(4);
    first->GetPosition(places[0], places[1]);
    second->GetPosition(places[2], places[3]);
    return places;
  };
  const std::vector<double> before = getPlaces();
  QORUndoManager::Begin();
  QORDrawingCommands::Move({first, second, dimension}, {{}, {0, 20}});
  QORUpdateContainer(sheet.GetContainer());
  QORUndoManager::Commit();
  const std::vector<double> moved = getPlaces();
  EXPECT_NEAR(moved[3], before[3] + 20, 1e-6);
  for (int i = 0; i < 2; ++i) {
    ASSERT_EQ(QORUndoManager::Undo(), S_OK);
    EXPECT_EQ(getPlaces(), before);
    ASSERT_EQ(QORUndoManager::Redo(), S_OK);
    EXPECT_EQ(getPlaces(), moved);
  }
}

// Undo moves a line without telling anybody.
TEST_F(TiedToAView, LeadersFollowADrawnLineThroughUndo) {
  const double start[] = {-40, 0}, end[] = {-40, 40}, moved[] = {-30, 0}, movedEnd[] = {-30, 40};
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(start, end);
  const QORIPathObject_var path = QORIPathAccess_var(line)->GetPath();
  const QORIDrwLeader_var leader =
      Point({-40, 20}, QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), path, view, nullptr));
  const auto expect = [&](double x) {
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_NEAR(leader->GetPoint(1).x, x, 1e-9);
  };
  expect(-40);
  QORUndoManager::Begin();
  QORSketchServices::SetLine(line, moved, movedEnd);
  QORUndoManager::Commit();
  expect(-30);
  QORUndoManager::Undo();
  expect(-40);
  QORUndoManager::Redo();
  expect(-30);
}

// Seen from the front, a hole is 12 wide; what a section shows of it depends on where it cuts.
TEST_F(TiedToAView, PastedIntoASectionTheyFollowIt) {
  const QORIView_var section = sheet.Show(plate.GetRoot(), Sheet::Front());
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  double cut[] = {-5, 30, 105, 30};
  const QORISpecObject_var line = Sheet::Cut(section, cut);
  QORUpdateContainer(sheet.GetContainer());
  QORClipboard::Copy({Create(DrwDimLength, {{{31, 5}}}, {50, 5})});
  const QORIDrwDimDimension_var depth = QORClipboard::Paste(section)[1];
  for (const double y : {30.0, 33.0, 26.0}) {
    cut[1] = cut[3] = y;
    QORSketchServices::SetLine(line, cut, cut + 2);
    QORUpdateContainer(sheet.GetContainer());
    QORMathPoint2D low, high;
    depth->GetExtensionLine()->GetExtLinePoints(&low.x, &high.x, nullptr);
    EXPECT_NEAR(low.x, 25 + std::sqrt(36 - (y - 30) * (y - 30)), 1e-6);
  }
}

// The upper edge is shown from 0 to 45 and, 12 further left, from 60 on.
TEST_F(TiedToAView, LeadersKeepTheirPieceOfABrokenLine) {
  QORDrawingServices::AddBreak(view, {45, 0}, {60, 0}, 0, -12);
  Sheet::Update(view);
  const double places[] = {10, 70};
  QORIDrwLeader_var leaders[2];
  for (const int i : {0, 1}) {
    const QORIDrawItem_var item = FindItem({places[i], 60});
    const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
    leaders[i] = Point({places[i], 60},
                       QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), item->GetProduct(),
                                                                  QORCell_var((*edges)[1]), item->GetBody(), view));
  }
  for (const auto& [from, to] : {std::pair(0, 100), {5, 100}, {5, 96}, {-3, 96}, {0, 90}}) {
    SCOPED_TRACE(testing::Message() << from << " to " << to);
    const double left = from, right = to;
    QORFields(plate.pad).SetReals("Profile", {left, 0, 1, right, 0, 1, right, 60, 1, left, 60});
    QORUpdateContainer(sheet.GetContainer());
    // Each is as far from its end of the edge as before.
    EXPECT_NEAR(leaders[0]->GetPoint(1).x, left + 10, 1e-6);
    EXPECT_NEAR(leaders[1]->GetPoint(1).x, right - 30, 1e-6);
  }
}

// They have one number where others have two: which point of the element is meant, and which end of a line.
TEST_F(TiedToAView, TiesOfOlderDrawingsCountFromTheSameEnd) {
  const QORIDrwLeader_var leaders[] = {Point({10, 60}, FindItem({10, 60})), Point({90, 60}, FindItem({90, 60}))};
  for (const QORIDrwLeader_var& leader : leaders) {
    const QORIDrwAssociativePosition_var position = leader->GetAssociativePosition();
    const QORFields tie(position);
    tie.SetInt("BasePoint", tie.GetInt("CountsFrom"));
    for (const char* name : {"CountsFrom", "Foreshortening", "Frame"}) EXPECT_EQ(tie.Unset(name), S_OK);
  }
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 120, 0, 1, 120, 60, 1, 0, 60});
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_LT(leaders[0]->GetPoint(1).DistanceTo({10, 60}), 1e-6);
  EXPECT_LT(leaders[1]->GetPoint(1).DistanceTo({110, 60}), 1e-6);
}

// The side of a tooth has a shoulder from 20 to 30. Without that it runs through to the top.
TEST_F(TiedToAView, NotesStayAtTheirPlacesOfASideThatLosesItsShoulder) {
  Plate::MoveHole(plate.left, 0, 25);
  const auto shape = [&](double foot, double head) {
    QORFields(plate.pad).SetReals("Profile", {-foot, 0,  1, foot,  0,  1, foot,  20, 1, head,  30, 1,
                                              head,  50, 1, -head, 50, 1, -head, 30, 1, -foot, 20});
    QORUpdateContainer(sheet.GetContainer());
  };
  shape(20, 12);
  const double heights[] = {3, 14, 33, 48};
  std::vector<QORIDrwLeader_var> leaders;
  for (const double height : heights) {
    const QORMathPoint2D place(height < 20 ? 20 : 12, height);
    leaders.push_back(Point(place, FindItem(place)));
  }
  const auto expect = [&](double foot, double head) {
    for (int i = 0; i < 4; ++i)
      EXPECT_LT(leaders[i]->GetPoint(1).DistanceTo({i < 2 ? foot : head, heights[i]}), 1e-6)
          << leaders[i]->GetPoint(1).y << " for " << heights[i] << ", " << foot << " and " << head;
  };
  for (const auto& [foot, head] : {std::pair(20, 20), {20, 12}, {22, 22}, {22, 14}}) {
    shape(foot, head);
    expect(foot, head);
  }
}

// A slot parts the upper edge of the plate, perhaps while its component moves.
TEST_F(TiedToAView, NotesKeepTheirPieceOfAnEdgeThatIsCut) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, Sheet::Top());
  struct Tied {
    QORIDrwLeader_var leader;
    QORIDrwAnnotation_var beside;
    double x;
  };
  std::vector<Tied> all;
  for (const QORBaseUnknown_var& target : FindUpperEdge())
    for (const double x : {10, 27, 65, 90}) all.push_back({Point({x, 60}, target), WriteAbove(target, x), x});
  QORMathVector way;
  const auto expectToStay = [&](const char* when) {
    for (const bool isMoved : {false, true}) {
      QORUpdateContainer(sheet.GetContainer());
      for (const auto& [leader, text, x] : all) {
        SCOPED_TRACE(testing::Message() << when << (isMoved ? ", then moved" : "") << ", at " << x);
        QORMathPoint2D beside;
        text->GetPosition(beside.x, beside.y);
        EXPECT_LT(leader->GetPoint(1).DistanceTo({x + way.x, 60 + way.y}), 1e-6) << leader->GetPoint(1).x;
        EXPECT_LT(beside.DistanceTo({x + way.x, 64 + way.y}), 1e-6) << beside.x;
      }
      way = way + QORMathVector(35, 5, 0);  // with what is done next
      QORProductBuilder::Move(component, {{}, way});
    }
  };
  expectToStay("as it was");
  const QORISpecObject_var slot = AddBox({40, 50}, {50, 70}, -1, 11, 1), other = AddBox({15, 50}, {20, 70}, -1, 11, 1);
  expectToStay("cut");
  QORDeleteFeature(other);
  QORFields(slot).SetReals("Profile", {30, 50, 1, 60, 50, 1, 60, 70, 1, 30, 70});
  expectToStay("cut further");
  QORDeleteFeature(slot);
  expectToStay("whole again");
}

// The upper side of the plate has a step at 50. For a while both its halves lie at one height, and one line shows them.
TEST_F(TiedToAView, NotesComeBackToTheirHalfOfASideThatWasLevel) {
  const auto shape = [&](double left, double rightStart, double rightEnd) {
    QORFields(plate.pad).SetReals("Profile",
                                  {0, 0, 1, 100, 0, 1, 100, rightEnd, 1, 50, rightStart, 1, 50, left, 1, 0, left});
    QORUpdateContainer(sheet.GetContainer());
  };
  for (const bool isCut : {false, true}) {
    SCOPED_TRACE(isCut ? "in a section" : "in a view");
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    if (isCut) Sheet::Cut(view, {-5, -5, 105, -5});
    shape(50, 60, 60);
    const QORIDrawItem_var halves[] = {FindItem({10, 50}), FindItem({90, 60})};
    const QORIDrwLeader_var leaders[] = {Point({10, 50}, halves[0]), Point({90, 60}, halves[1])};
    const QORUnicodeString texts[] = {"", "1.6", "", "", "", ""};
    const QORIDrwAnnotation_var sign = QORDrwRoughnessFactory(view).CreateDrwRoughness(80, 60, 3.5, texts, 1, 1, 1);
    ASSERT_EQ(sign->SetAssociativePosition(halves[1], 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    ASSERT_EQ(sign->SetAssociativeOrientation(halves[1], AssNearestPoint), S_OK);
    const auto expect = [&](double left, double atSign, double right, double degrees) {
      EXPECT_LT(leaders[0]->GetPoint(1).DistanceTo({10, left}), 1e-6) << leaders[0]->GetPoint(1).y;
      EXPECT_LT(leaders[1]->GetPoint(1).DistanceTo({90, right}), 1e-6) << leaders[1]->GetPoint(1).y;
      QORMathPoint2D place;
      sign->GetPosition(place.x, place.y);
      EXPECT_LT(place.DistanceTo({80, atSign}), 1e-6) << place.x << ' ' << place.y;
      EXPECT_NEAR(sign->GetOrientation(), degrees, 1e-6);
    };
    expect(50, 60, 60, 0);
    for (int time = 0; time < 2; ++time) {
      shape(50, 50, 50);
      expect(50, 50, 50, 0);
      shape(50, 55, 55);
      expect(50, 55, 55, 0);
    }
    QORUndoManager::Begin();
    shape(55, 55, 55);
    QORUndoManager::Commit();
    QORUndoManager::Undo();
    QORUpdateContainer(sheet.GetContainer());
    expect(50, 55, 55, 0);
    QORUndoManager::Redo();
    QORUpdateContainer(sheet.GetContainer());
    expect(55, 55, 55, 0);
    shape(45, 60, 70);
    const QORMathPoint2D tip = leaders[1]->GetPoint(1);
    EXPECT_NEAR(leaders[0]->GetPoint(1).y, 45, 1e-6);
    EXPECT_NEAR(tip.y, 50 + 0.2 * tip.x, 1e-6) << tip.x;
    EXPECT_NEAR(sign->GetOrientation(), std::atan(0.2) * QORRadianToDegree, 1e-6);
  }
}

TEST_F(TiedToAView, NotesGoAlongWithAnEdgeThatMovesWhileItIsCut) {
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  std::vector<std::pair<QORIDrwAnnotation_var, double>> all;
  for (const QORBaseUnknown_var& target : FindUpperEdge())
    for (const double x : {10, 27, 65, 90}) all.emplace_back(WriteAbove(target, x), x);
  QORUpdateContainer(sheet.GetContainer());
  constexpr double way = 35;
  QORFields(plate.pad).SetReals("Profile", {way, 5, 1, way + 100, 5, 1, way + 100, 65, 1, way, 65});
  AddBox({40 + way, 55}, {50 + way, 75}, -1, 11, 1);
  QORUpdateContainer(sheet.GetContainer());
  for (const auto& [text, x] : all) {
    QORMathPoint2D at;
    text->GetPosition(at.x, at.y);
    EXPECT_LT(at.DistanceTo({x + way, 69}), 1e-6) << x << ": " << at.x - way << ' ' << at.y;
  }
}

// By a slot in the plate, or a break of the view.
TEST_F(TiedToAView, NotesStayAtTheirPlaceWhenTheirLineIsPartedLater) {
  constexpr double from = 30, to = 60, shift = -25;
  for (const bool isBroken : {false, true}) {
    SCOPED_TRACE(isBroken ? "broken" : "cut");
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    struct Placed {
      double x;
      QORIDrwAnnotation_var texts[2];
      QORIDrwLeader_var leader;
    };
    std::vector<Placed> all;
    for (const QORBaseUnknown_var& target : FindUpperEdge())
      for (const double x : {10, 26, 65, 90})
        all.push_back({x, {WriteAbove(target, x), WriteAbove(target, x, AssLocalOffsets)}, Point({x, 60}, target)});
    const auto expect = [&](const char* when, double shiftBehind, double way = 0) {
      QORUpdateContainer(sheet.GetContainer());
      for (const auto& [x, texts, leader] : all) {
        const double now = way + (x > to ? x + shiftBehind : x);
        for (const QORIDrwAnnotation_var& text : texts) {
          QORMathPoint2D at;
          text->GetPosition(at.x, at.y);
          EXPECT_LT(at.DistanceTo({now, 64}), 1e-6) << when << ", " << x << ": " << at.x << ' ' << at.y;
        }
        EXPECT_LT(leader->GetPoint(1).DistanceTo({now, 60}), 1e-6) << when << ", leader " << x;
      }
    };
    expect("whole", 0);
    if (isBroken) {
      ASSERT_EQ(QORDrawingServices::AddBreak(view, {from, 0}, {to, 0}, 0, shift), S_OK);
      expect("broken", shift);
      constexpr double way = 3;
      QORFields(plate.pad).SetReals("Profile", {way, 0, 1, way + 100, 0, 1, way + 100, 60, 1, way, 60});
      expect("moved", shift, way);
      continue;
    }
    const QORISpecObject_var slot = AddBox({from, 50}, {to, 70}, -1, 11, 1);
    expect("cut", 0);
    QORDeleteFeature(slot);
    expect("whole again", 0);
  }
}

// Wherever the break is moved, and once it is gone. What it hides waits at the border.
TEST_F(TiedToAView, NotesComeBackThatABreakHasHidden) {
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  struct Tied {
    QORMathPoint2D place;
    QORIDrwLeader_var leader;
    std::vector<QORIDrwAnnotation_var> texts;
  };
  std::vector<Tied> all;
  for (const QORMathPoint2D& place : {QORMathPoint2D(10, 60), {45, 60}, {55, 60}, {85, 60}, {31, 30}, {19, 30}}) {
    const QORIDrawItem_var item = FindItem(place);
    const QORIBRepAccess_var access = QORFields(item).GetObject("Cell");
    const QORBaseUnknown_var connector = QORDrwConnectorFactory::CreateDrwConnector(
        sheet.GetContainer(), item->GetProduct(), access->GetCell(), access->GetBody(), view);
    for (const QORBaseUnknown_var& target : {QORBaseUnknown_var(item), connector}) {
      all.push_back({place, Point(place, target), {}});
      for (const QORAssProjectingMode mode : {AssNearestPoint, AssLocalOffsets}) {
        const QORIDrwAnnotation_var text = sheet.Add("DrwSimpleText");
        view->AddElement(text);
        text->SetPosition(place.x, place.y + 4);
        ASSERT_EQ(text->SetAssociativePosition(target, 0, 1, AssDefaultBehavior, mode), S_OK);
        all.back().texts.push_back(text);
      }
    }
  }
  // The view closes the gap.
  const auto expect = [&](double from, double to) {
    SCOPED_TRACE(testing::Message() << "without " << from << " to " << to);
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [place, leader, texts] : all) {
      const double x = place.x <= from ? place.x : std::max(from, place.x - (to - from));
      const bool isHiddenHole = place.y == 30 && place.x > from && place.x < to;
      const QORMathPoint2D tip = leader->GetPoint(1);
      EXPECT_LT(tip.DistanceTo({x, isHiddenHole ? tip.y : place.y}), 1e-6) << place.x << ": " << tip.x << ' ' << tip.y;
      for (const QORIDrwAnnotation_var& text : texts) {
        QORMathPoint2D at;
        text->GetPosition(at.x, at.y);
        EXPECT_LT(at.DistanceTo({x, place.y + 4}), 1e-6) << place.x << ": " << at.x << ' ' << at.y;
      }
    }
  };
  expect(200, 200);
  QORUndoManager::Begin();
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {30, 0}, {70, 0}, 0, -40), S_OK);
  QORUndoManager::Commit();
  expect(30, 70);
  QORUndoManager::Undo();
  expect(200, 200);
  QORUndoManager::Redo();
  expect(30, 70);
  QORDocument* const document = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
  document->Close();
  const Sheet other;
  other.Show(plate.GetRoot(), Sheet::Top());
  QORUpdateContainer(other.GetContainer());
  document->Load();
  for (const auto& [from, to] : {std::pair(60, 80), {22, 29}, {30, 70}}) {
    MoveBreak(from, to);
    expect(from, to);
  }
  QORDeleteFeature(view->GetGenerationData()->GetBreak());
  expect(200, 200);
}

// Of a section between its holes, with other lands on the same face. A break takes the whole land out, or a detail.
TEST_F(TiedToAView, NotesComeBackToALandThatWasLeftOut) {
  const QORMathPoint2D low(70, -5), corner(110, -5), high(110, 15), centre(95, 5);
  const QORI2DWFFactory_var draw = sheet.view;
  const struct {
    const char* what;
    QORListValQORBaseUnknown_var border;  // none: it is a break
  } cases[] = {{"break", {}},
               {"box", {draw->CreateLine(&low.x, &corner.x), draw->CreateLine(&corner.x, &high.x)}},
               {"circle", {draw->CreateCircle(&centre.x, 12)}}};
  for (const double cut : {30, 33})
    for (const auto& [what, border] : cases) {
      SCOPED_TRACE(testing::Message() << what << ", cut at " << cut);
      view = sheet.Show(plate.GetRoot(), Sheet::Front());
      Sheet::Cut(view, {-5, cut, 105, cut});
      const QORMathPoint2D place(45, 10);
      const QORIDrawItem_var land = FindItem(place);
      const QORIDrwLeader_var leader = Point(place, land);
      const QORIDrwAnnotation_var text = WriteAbove(land, place.x);
      const QORIDftGenData_var generation = view->GetGenerationData();
      if (border.Size())
        QORDrawingServices::MakeDetail(view, border);
      else
        ASSERT_EQ(QORDrawingServices::AddBreak(view, {28, 0}, {65, 0}, 0, -37), S_OK);
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_GT(leader->GetPoint(1).DistanceTo(place), 1);
      const QORISpecObject_var detail = generation->GetDetail();
      QORDeleteFeature(detail ? detail : QORISpecObject_var(generation->GetBreak()));
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_LT(leader->GetPoint(1).DistanceTo(place), 1e-6) << leader->GetPoint(1).x;
      QORMathPoint2D at;
      text->GetPosition(at.x, at.y);
      EXPECT_LT(at.DistanceTo({place.x, 64}), 1e-6) << at.x;
    }
}

// A former break may have left them to another piece of their edge.
TEST_F(TiedToAView, LeadersFollowTheEndOfAnEdgeThatWasBrokenElsewhere) {
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  std::vector<QORIDrwLeader_var> leaders;
  for (const QORBaseUnknown_var& target : FindUpperEdge()) leaders.push_back(Point({12, 60}, target));
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {5, 0}, {23, 0}, 0, -18), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  for (const auto& [from, to, left] : {std::tuple(27, 56, 0), {35, 57, 0}, {35, 57, -4}, {53, 59, -4}, {53, 59, 3}}) {
    MoveBreak(from, to);
    const double start = left;
    QORFields(plate.pad).SetReals("Profile", {start, 0, 1, 100, 0, 1, 100, 60, 1, start, 60});
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwLeader_var& leader : leaders) EXPECT_NEAR(leader->GetPoint(1).x, 12 + left, 1e-6) << from;
  }
}

// Then its pieces aren't in line with each other any more.
TEST_F(TiedToAView, NotesKeepTheirDistanceFromAnEdgeThatSlantsAndIsBrokenElsewhere) {
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  std::vector<QORIDrwAnnotation_var> notes;
  for (const QORBaseUnknown_var& target : FindUpperEdge()) notes.push_back(WriteAbove(target, 12));
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {20, 0}, {40, 0}, 0, -20), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  MoveBreak(50, 60);
  QORFields(plate.pad).SetReals("Profile", {-4, 0, 1, 100, 0, 1, 100, 73, 1, -4, 60});
  QORUpdateContainer(sheet.GetContainer());
  const QORMathVector2D edge(104, 13);
  for (const QORIDrwAnnotation_var& note : notes) {
    QORMathPoint2D place;
    note->GetPosition(place.x, place.y);
    EXPECT_NEAR(Cross(edge, place - QORMathPoint2D(-4, 60)) / edge.Norm(), 4, 1e-6);
  }
}

// What a break hides whole is there again later: only what the part has lost is a failure.
TEST_F(TiedToAView, UpdatesTellOfNotesAtWhatIsGoneAndNotOfWhatABreakHides) {
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrawItem_var rim = FindItem({31, 30});
  const QORIDrwLeader_var leader = Point({31, 30}, rim);
  const QORIBRepAccess_var access = QORFields(rim).GetObject("Cell");
  const QORIDrwAnnotation_var text = sheet.Add("DrwSimpleText");
  view->AddElement(text);
  text->SetPosition(31, 34);
  const QORBaseUnknown_var connector = QORDrwConnectorFactory::CreateDrwConnector(
      sheet.GetContainer(), rim->GetProduct(), access->GetCell(), access->GetBody(), view);
  ASSERT_EQ(text->SetAssociativePosition(connector, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORUndoManager::Begin();
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {10, 0}, {45, 0}, 0, -35), S_OK);
  QORUndoManager::Commit();
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORDocument* const document = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
  document->Close();
  document->Load();
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORUndoManager::Undo();
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORUndoManager::Redo();
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORDeleteFeature(plate.left);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), E_FAIL);
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK) << "told once";
}

// Commands that bring the sheet or a view up to date first leave that to the next update.
TEST_F(TiedToAView, TheNextUpdateTellsWhatIsGoneWhateverWasDoneBefore) {
  const QORISpecObject_var other = sheet.Add("DrwSimpleText");
  const std::pair<const char*, std::function<void()>> commands[] = {
      {"copied", [&] { EXPECT_EQ(QORClipboard::Copy({other}), S_OK); }},
      {"pasted", [&] { EXPECT_TRUE(QORClipboard::Paste(view).Size()); }},
      {"turned", [&] { QORIDftViewMakeUp_var(view)->SetAngle(0.2); }},
      {"seen from elsewhere", [&] {
         view->GetGenerationData()->SetPlane({{0, 5, 0}, {1, 0, 0}, {0, 1, 0}});
       }}};
  for (const auto& [what, command] : commands) {
    SCOPED_TRACE(what);
    const QORISpecObject_var hole = plate.AddHole(50, 15, 8);
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    Point({54, 15}, FindItem({54, 15}));
    view->AddElement(other);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    QORDeleteFeature(hole);
    command();
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), E_FAIL);
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK) << "told once";
  }
}

// A copy changes nothing, though it brings the sheet up to date first.
TEST_F(TiedToAView, ACopyIsNoStepToUndo) {
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrwLeader_var leader = Point({31, 30}, FindItem({31, 30}));
  const QORISpecObject_var other = sheet.Add("DrwSimpleText");
  QORUpdateContainer(sheet.GetContainer());
  const auto copyAndExpect = [&](double wanted) {
    QORUndoManager::Begin();
    EXPECT_EQ(QORClipboard::Copy({other}), S_OK);
    QORUndoManager::Commit();
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_NEAR(leader->GetPoint(1).x, wanted, 1e-6);
  };
  QORUndoManager::Begin();
  Plate::MoveHole(plate.left, 35, 30);
  QORUndoManager::Commit();
  copyAndExpect(41);
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  copyAndExpect(31);
  EXPECT_EQ(QORUndoManager::Redo(), S_OK);
  copyAndExpect(41);
}

// They keep their way from its end, also where it comes to lie over their former place. Without it they stay.
TEST_F(TiedToAView, NotesBesideASlotComeBackWithIt) {
  const QORISpecObject_var slot = AddBox({40, 50}, {50, 70}, -1, 11, 1);
  for (const bool isSection : {false, true}) {
    SCOPED_TRACE(isSection ? "beside a hole in a section" : "beside a slot");
    view = sheet.Show(plate.GetRoot(), isSection ? Sheet::Front() : Sheet::Top());
    if (isSection) Sheet::Cut(view, {-5, 30, 105, 30});
    const double end = isSection ? 31 : 50, y = isSection ? 0 : 60;
    std::vector<std::pair<double, QORIDrwLeader_var>> leaders;
    for (const double way : {1, 3, 8}) leaders.emplace_back(way, Point({end + way, y}, FindItem({end + way, y})));
    constexpr double away = 20;
    for (const auto& [along, across] : {std::pair(2.5, 0.0), {0, 0}, {4, 0}, {-3, 0}, {0, 0}, {0, away}, {0, 0}}) {
      const double left = 40 + along, right = left + 10, low = 50 + across, high = low + 20;
      QORFields(slot).SetReals("Profile", {left, low, 1, right, low, 1, right, high, 1, left, high});
      Plate::MoveHole(plate.left, 25 + along, 30 + across);
      QORUpdateContainer(sheet.GetContainer());
      for (const auto& [way, leader] : leaders)
        EXPECT_LT(leader->GetPoint(1).DistanceTo({end + along + way, y}), 1e-6)
            << way << " beside its end, moved by " << along << " and " << across << ": " << leader->GetPoint(1).x;
    }
  }
}

// The end from which they are counted goes into the break and out of it, with the place itself.
TEST_F(TiedToAView, NotesKeepTheirWayFromAnEndThatMovesWhileABreakHidesThem) {
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDrawItem_var edge = FindItem({12, 60});
  const QORIDrwLeader_var leader = Point({12, 60}, edge);
  const QORIDrwAnnotation_var text = WriteAbove(edge, 12);
  const auto expect = [&](double wanted) {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    QORMathPoint2D above;
    text->GetPosition(above.x, above.y);
    EXPECT_NEAR(leader->GetPoint(1).x, wanted, 1e-6);
    EXPECT_NEAR(above.x, wanted, 1e-6);
  };
  const auto reach = [&](double from, double to) {
    QORFields(plate.pad).SetReals("Profile", {from, 0, 1, to, 0, 1, to, 60, 1, from, 60});
  };
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {11, 0}, {38, 0}, 0, -27), S_OK);
  expect(11);
  reach(-5, 99);
  expect(7);
  QORUndoManager::Begin();
  reach(4, 97);
  QORUndoManager::Commit();
  expect(11);
  QORDocument* const document = QORILinkableObject_var(sheet.GetContainer())->GetDocument();
  document->Close();
  const Sheet other;
  other.Show(plate.GetRoot(), Sheet::Top());
  document->Load();
  expect(11);
  QORUndoManager::Undo();
  expect(7);
  QORUndoManager::Redo();
  expect(11);
  MoveBreak(50, 60);
  reach(2, 120);
  expect(14);
  QORDeleteFeature(view->GetGenerationData()->GetBreak());
  expect(14);
}

// Then the frame cuts the line in two that it was tied to, or the view gets another origin.
TEST_F(TiedToAView, NotesComeBackThatWereHiddenTwice) {
  const QORMathPoint2D corners[] = {{50, -5}, {105, 65}};
  const QORBaseUnknown_var frame = QORI2DWFFactory_var(view)->CreateLine(&corners[0].x, &corners[1].x);
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORIDftGenData_var generation = view->GetGenerationData();
  std::vector<QORIDrwLeader_var> leaders;
  std::vector<QORIDrwAnnotation_var> texts;
  for (const QORBaseUnknown_var& target : FindUpperEdge()) {
    leaders.push_back(Point({30, 60}, target));
    texts.push_back(WriteAbove(target, 30));
  }
  const auto expect = [&](const char* when) {
    QORUpdateContainer(sheet.GetContainer());
    for (const int i : {0, 1}) {
      QORMathPoint2D place;
      texts[i]->GetPosition(place.x, place.y);
      EXPECT_LT(place.DistanceTo({30, 64}), 1e-6) << when << ' ' << i << ": " << place.x;
      EXPECT_LT(leaders[i]->GetPoint(1).DistanceTo({30, 60}), 1e-6) << when << ' ' << i;
    }
  };
  QORDrawingServices::MakeDetail(view, {frame});
  QORUpdateContainer(sheet.GetContainer());
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {50, 0}, {95, 0}, 0, -43), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  QORDeleteFeature(generation->GetBreak());
  QORUpdateContainer(sheet.GetContainer());
  QORDeleteFeature(generation->GetDetail());
  expect("in a detail that was broken");

  ASSERT_EQ(QORDrawingServices::AddBreak(view, {27, 0}, {44, 0}, 0, -15), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  for (const double shift : {7, 0}) {
    generation->SetPlane({{shift, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    QORUpdateContainer(sheet.GetContainer());
  }
  QORDeleteFeature(generation->GetBreak());
  expect("in a broken view that got another origin");
}

// Between two notches nothing but its place tells a piece from the others, once both are filled.
TEST_F(TiedToAView, LeadersStayOnAnEdgeWhoseNotchesAreFilled) {
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 50, 30, 8}, 10);
  struct Box {
    QORMathPoint2D low, high;
  };
  const struct {
    const char* what;
    QORMathPoint2D place;
    Box notches[2], all;
  } edges[] = {{"straight", {45, 60}, {{{20, 50}, {30, 70}}, {{60, 50}, {70, 70}}}, {{20, 50}, {70, 70}}},
               {"round", {50, 38}, {{{40, 28}, {44, 32}}, {{56, 28}, {60, 32}}}, {{40, 32}, {60, 40}}}};
  for (const auto& [what, place, notches, all] : edges) {
    SCOPED_TRACE(what);
    const QORISpecObject_var first = AddBox(notches[0].low, notches[0].high, -1, 21, 1),
                             second = AddBox(notches[1].low, notches[1].high, -1, 21, 1);
    Sheet::Update(view);
    const QORIDrwLeader_var leader = Point(place, FindItem(place));
    const auto expect = [&, at = place](const char* when, HRESULT result) {
      EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), result) << when;
      EXPECT_LT(leader->GetPoint(1).DistanceTo(at), 1e-6) << when;
    };
    expect("notched", S_OK);
    const QORISpecObject_var cut = AddBox(all.low, all.high, -1, 21, 1);
    expect("its piece is cut away, and not the others", E_FAIL);
    plate.AddHole(place.x, 5, 3);
    expect("and something else changes", S_OK);
    QORDeleteFeature(cut);
    expect("notched again", S_OK);
    QORDeleteFeature(first);
    QORDeleteFeature(second);
    expect("filled", S_OK);
  }
}

// Its way from that end may lead past another piece.
TEST_F(TiedToAView, NotesThatKeepTheirWayFromAnEndDoSoWhereverTheyStand) {
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORISpecObject_var slot = AddBox({40, 50}, {50, 70}, -1, 11, 1);
  QORUpdateContainer(sheet.GetContainer());
  const QORIDrawItem_var edge = FindItem({10, 60});
  std::vector<QORIDrwAnnotation_var> texts;
  for (const QORAssProjectingMode mode : {AssLocalOffsets, AssNearestPoint})
    texts.push_back(WriteAbove(edge, 70, mode));
  for (const double end : {38, 35}) {
    QORFields(slot).SetReals("Profile", {end, 50, 1, 50, 50, 1, 50, 70, 1, end, 70});
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwAnnotation_var& text : texts) {
      QORMathPoint2D at;
      text->GetPosition(at.x, at.y);
      EXPECT_LT(at.DistanceTo({end + 30, 64}), 1e-6) << at.x << ' ' << at.y;
    }
  }
}

// The view looks the same when such an edge is cut.
TEST_F(TiedToAView, NotesAtEdgesSeenOnEndComeBackAsTheyWere) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  std::vector<QORIDrwAnnotation_var> texts;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
    if (IDMPoint2D_var(item)) texts.push_back(WriteAbove(item, 10));
  AddBox({-5, 20}, {5, 30}, -1, 11, 1);
  QORUpdateContainer(sheet.GetContainer());
  const auto countPieces = [&] {
    std::vector<int> pieces;
    for (const QORIDrwAnnotation_var& text : texts) {
      QORIDrwAssociativePosition_var tie;
      text->GetAssociativePosition(tie);
      pieces.push_back(QORFields(tie).GetInt("Pieces"));
    }
    return pieces;
  };
  const std::vector<int> pieces = countPieces();
  EXPECT_TRUE(std::ranges::count(pieces, 2));
  QORUndoManager::Begin();
  for (const QORIDrwAnnotation_var& text : texts) QORDeleteFeature(text);
  QORUndoManager::Commit();
  QORUndoManager::Undo();
  EXPECT_EQ(countPieces(), pieces);
}

// Cut through the middle of the holes, the upper side of the plate is shown up to 19, and from 31 on.
TEST_F(TiedToAView, LeadersStayOnASideWhosePieceIsGone) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-5, 30, 105, 30});
  const QORIDrawItem_var side = FindItem({5, 10});
  const QORIBRepAccess_var access = QORFields(side).GetObject("Cell");
  const QORIDrwLeader_var leader =
      Point({5, 10}, QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), side->GetProduct(),
                                                                access->GetCell(), access->GetBody(), view));
  const auto expect = [&](double x) {
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_LT(leader->GetPoint(1).DistanceTo({x, 10}), 1e-6) << leader->GetPoint(1).x;
  };
  expect(5);
  QORUndoManager::Begin();
  Plate::MoveHole(plate.left, 3, 30);
  QORUndoManager::Commit();
  expect(9);
  QORUndoManager::Undo();
  expect(5);  // the piece is back
}

// Its line lies in another plane than the section, and takes nothing along that is tied to what it cuts.
TEST_F(TiedToAView, NotesStayOnTheEndOfAPlateWhenItsCutIsDragged) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORISpecObject_var line = Sheet::Cut(view, {-5, 5, 105, 5});
  const QORIDrawItem_var end = FindItem({100, 4});
  const QORIBRepAccess_var access = QORFields(end).GetObject("Cell");
  const QORIDrwConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
      sheet.GetContainer(), end->GetProduct(), access->GetCell(), access->GetBody(), view);
  const QORIDrwLeader_var leaders[] = {Point({100, 4}, end), Point({100, 4}, connector)};
  for (const double further : {20, 20, -30}) {
    QORSketchServices::Transform(line, QORMathTransformation2D({}, {0, further}));
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwLeader_var& leader : leaders) EXPECT_LT(leader->GetPoint(1).DistanceTo({100, 4}), 1e-6);
  }
}

// A section through the middle of a hole shows its wall at 31; one further up shows nothing of it.
TEST_F(TiedToAView, WhatIsShownAgainIsFollowedAgain) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  double cut[] = {-5, 30, 105, 30};
  const QORISpecObject_var line = Sheet::Cut(view, cut);
  const QORBaseUnknown_var wall = FindItem({31, 5});
  const QORIDrwLeader_var leader = Point({31, 5}, wall);
  QORUnicodeString words = "bored";
  QORIDrwAnnotation_var texts[2];  // the second one is moved while its wall isn't shown
  for (QORIDrwAnnotation_var& text : texts) {
    text = QORDrwSimpleTextFactory(view).CreateFeatText(35, 5, JustifyLeft, 3.5, 1, &words, nullptr);
    ASSERT_EQ(text->SetAssociativePosition(wall, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  }
  for (const bool isUpdatePartOfStep : {true, false}) {
    SCOPED_TRACE(isUpdatePartOfStep);
    const auto cutAt = [&](double y) {
      QORUndoManager::Begin();
      cut[1] = cut[3] = y;
      QORSketchServices::SetLine(line, cut, cut + 2);
      if (isUpdatePartOfStep) QORUpdateContainer(sheet.GetContainer());
      QORUndoManager::Commit();
      QORUpdateContainer(sheet.GetContainer());
    };
    const auto expectPlaces = [&](double ofLeader, const QORMathPoint2D& first, const QORMathPoint2D& second) {
      EXPECT_NEAR(leader->GetPoint(1).x, ofLeader, 1e-6);
      QORMathPoint2D places[2];
      for (const int i : {0, 1}) texts[i]->GetPosition(places[i].x, places[i].y);
      EXPECT_LT(places[0].DistanceTo(first), 1e-6) << places[0].x;
      EXPECT_LT(places[1].DistanceTo(second), 1e-6) << places[1].x;
    };
    cutAt(50);
    EXPECT_FALSE(leader->GetAssociativePosition());
    texts[1]->SetPosition(60, 20);
    cutAt(30 + std::sqrt(11));
    EXPECT_TRUE(leader->GetAssociativePosition());
    expectPlaces(30, {34, 5}, {60, 20});
    cutAt(30);
    expectPlaces(31, {35, 5}, {60, 20});
  }
}

// Its view stays as it is meanwhile. What was never updated before, or is put there now, goes along later all the same.
TEST_F(TiedToAView, NotesGoAlongWithAComponentThatMovesWhileItsPartIsClosed) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Machine")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, Sheet::Top());
  const QORBaseUnknown_var edge = FindItem({10, 60});
  const QORIDrwLeader_var early = Point({40, 60}, edge);
  const QORIDrwAnnotation_var moved = WriteAbove(edge, 30);
  plate.document->Close();
  const QORIDrwLeader_var late = Point({70, 60}, edge);
  const QORIDrwAnnotation_var added = WriteAbove(edge, 80);
  moved->SetPosition(20, 64);
  const auto expectPlaces = [&](const QORMathTransformation& position) {
    QORMathPoint2D places[] = {early->GetPoint(1), late->GetPoint(1), {}, {}};
    moved->GetPosition(places[2].x, places[2].y);
    added->GetPosition(places[3].x, places[3].y);
    const QORMathPoint expected[] = {{40, 60, 0}, {70, 60, 0}, {20, 64, 0}, {80, 64, 0}};
    for (const int i : {0, 1, 2, 3}) {
      const QORMathPoint there = position * expected[i];
      EXPECT_LT(places[i].DistanceTo({there.x, there.y}), 1e-6) << i << ": " << places[i].x << ' ' << places[i].y;
    }
  };
  const double radians = 40 * QORDegreeToRadian;
  const QORMathTransformation position(TurnAboutZ(radians).GetMatrix(), {150, 30, 0});
  QORProductBuilder::Move(component, position);
  QORUpdateContainer(sheet.GetContainer());
  expectPlaces({});
  plate.document->Load();
  QORUpdateContainer(sheet.GetContainer());
  expectPlaces(position);
}

// The end of the plate lies on the other side then.
TEST_F(TiedToAView, LeadersStayOnTheCutOfAComponentThatIsTurned) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-5, 30, 105, 30});
  const QORIDrwLeader_var leader = Point({0, 4}, FindItem({0, 5}));
  const QORMathTransformation half =
      QORMathTransformation::Rotation(QORMathLine({50, 30, 0}, QORMathVector(0, 0, 1)), QORPI);
  QORProductBuilder::Move(component, half);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(leader->GetAssociativePosition());
  EXPECT_LT(leader->GetPoint(1).DistanceTo({100, 4}), 1e-6) << leader->GetPoint(1).x;
}

// The side of a shaft is a line while it is cut along its axis, and else part of an ellipse.
TEST_F(TiedToAView, LeadersComeBackToTheirPlaceOnAShaftThatWasCutAslant) {
  QORDocument* const part = QORPartBuilder::CreatePart("Shaft");
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(part), {{}, {0, 1, 0}, {1, 0, 0}},
                           {0, 0, 1, 15, 0, 1, 15, 90, 1, 0, 90}, QOR2PI);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, part);
  view = sheet.Show(root, Sheet::Front());
  const double cut[] = {-200, 0, 200, 0};
  Sheet::Cut(view, cut);
  const QORMathPoint2D places[] = {{40, 15}, {20, -15}};
  const QORIDrwLeader_var leaders[] = {Point(places[0], FindItem(places[0])), Point(places[1], FindItem(places[1]))};
  const QORMathLine upright({45, 0, 0}, QORMathVector(0, 0, 1));
  for (const double degrees : {20, 0, -35, 0}) {
    SCOPED_TRACE(degrees);
    const double radians = degrees * QORDegreeToRadian;
    QORProductBuilder::Move(component, QORMathTransformation::Rotation(upright, radians));
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const int i : {0, 1}) {
      ASSERT_TRUE(leaders[i]->GetAssociativePosition()) << "the cut still shows its side";
      const QORMathPoint2D tip = leaders[i]->GetPoint(1);
      // The ellipse is as high as the shaft, and longer by the slant.
      EXPECT_NEAR(std::hypot((tip.x - 45) * std::sin(radians), tip.y), 15, 0.01) << tip.x << ' ' << tip.y;
      EXPECT_GT(tip.y * places[i].y, 0);
      if (degrees == 0) {
        EXPECT_LT(tip.DistanceTo(places[i]), 1e-6) << tip.x << ' ' << tip.y;
      }
    }
  }
}

// A hole is drilled into one end of the plate, and a notch parts its front edge. An outline that was only drawn the
// other way round makes no mirror image.
TEST_F(TiedToAView, LeadersGoOverToTheMirrorImageOfTheirPart) {
  const auto make = [](bool isLeftHand, bool isRedrawn = false) {
    const auto x = [isLeftHand](double right) { return isLeftHand ? 100 - right : right; };
    QORDocument* const part = QORPartBuilder::CreatePart("Plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
    const QORRawColldouble outline = {x(0), 0, 1, x(100), 0, 1, x(100), 60, 1, x(0), 60},
                           redrawn = {x(0), 0, 1, x(0), 60, 1, x(100), 60, 1, x(100), 0};
    QORPartBuilder::AddPad(tool, QORMathPlane(), isRedrawn ? redrawn : outline, 10);
    QORPartBuilder::AddPad(tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}}, {5, x(80), 0, 5}, 20, 1);
    QORPartBuilder::AddHole(tool, {x(100), 30, 5}, {isLeftHand ? 1.0 : -1.0, 0, 0}, 6, 55);
    return part;
  };
  QORDocument *const right = make(false), *const left = make(true), *const redrawn = make(false, true);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, right);
  view = sheet.Show(root, Sheet::Top());
  const QORMathPoint2D places[] = {{90, 0}, {20, 0}, {60, 27}, {70, 33}, {10, 60}};
  std::vector<QORIDrwLeader_var> leaders;
  for (const QORMathPoint2D& place : places) leaders.push_back(Point(place, FindItem(place)));
  for (QORDocument* const part : {redrawn, left, right, left, redrawn}) {
    const QORIProduct_var shown = QORPartBuilder::GetRoot(part);
    QORFields(component).SetObject("Reference", shown);
    QORUpdateContainer(sheet.GetContainer());
    for (std::size_t i = 0; i < leaders.size(); ++i) {
      const QORMathPoint2D tip = leaders[i]->GetPoint(1);
      const double x = part == left ? 100 - places[i].x : places[i].x;
      EXPECT_LT(tip.DistanceTo({x, places[i].y}), 1e-6)
          << places[i].x << ", " << places[i].y << (part == left ? " of the left hand" : "") << ": " << tip.x << ' '
          << tip.y;
    }
  }
}

// The hole parts both faces of the plate in two, and a section shows each as two lines.
TEST_F(TiedToAView, LeadersGoOverToTheirSideOfAHoleInAMirrorImageOfAnotherSize) {
  const auto make = [](double hand, double length) {
    QORDocument* const part = QORPartBuilder::CreatePart("Plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, hand * length, 0, 1, hand * length, 60, 1, 0, 60}, 10);
    QORPartBuilder::AddHole(tool, {hand * 0.4 * length, 30, 10}, {0, 0, -1}, 20, 10);
    return part;
  };
  constexpr double right = 1, left = -1;
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, make(right, 100));
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-200, 30, 200, 30});
  const struct {
    double fromEnd, height;
    bool isAtFarEnd;
  } places[] = {{12, 10, false}, {20, 10, true}, {12, 0, false}, {20, 0, true}};
  const auto find = [](const auto& place, double hand, double length) {
    return QORMathPoint2D(hand * (place.isAtFarEnd ? length - place.fromEnd : place.fromEnd), place.height);
  };
  std::vector<QORIDrwLeader_var> leaders;
  for (const auto& each : places) leaders.push_back(Point(find(each, right, 100), FindItem(find(each, right, 100))));
  const std::pair<double, double> versions[] = {{left, 120}, {right, 100}, {left, 80}, {left, 100}, {right, 120}};
  for (const auto& [hand, length] : versions) {
    const QORIProduct_var next = QORPartBuilder::GetRoot(make(hand, length));
    QORFields(component).SetObject("Reference", next);
    QORUpdateContainer(sheet.GetContainer());
    for (std::size_t i = 0; i < leaders.size(); ++i) {
      const QORMathPoint2D tip = leaders[i]->GetPoint(1);
      EXPECT_LT(tip.DistanceTo(find(places[i], hand, length)), 1e-6) << hand * length << ' ' << tip.x << ' ' << tip.y;
    }
  }
}

// In the middle of the longer strip lies another land at the former place.
TEST_F(TiedToAView, LeadersGoOverToTheirLandBesideHolesInALongerPartThatLiesTheOtherWayRound) {
  constexpr double radius = 6, holes[] = {0.2, 0.55};
  const auto make = [&](double hand, double length) {
    QORDocument* const part = QORPartBuilder::CreatePart("Strip");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
    const double end = hand * length, bevel = hand * (length - 12), side = hand * 30;
    QORPartBuilder::AddPad(tool, {}, {0, -side, 1, end, -side, 1, end, 0.4 * side, 1, bevel, side, 1, 0, side}, 10);
    for (const double hole : holes) QORPartBuilder::AddHole(tool, {hole * end, 0, 10}, {0, 0, -1}, 2 * radius, 10);
    return part;
  };
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, make(1, 100));
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-200, 0, 200, 0});
  std::vector<QORIDrwLeader_var> leaders;
  for (const double x : {3, 6, 11, 32, 45, 66, 92}) leaders.push_back(Point({x, 10}, FindItem({x, 10})));
  const auto countHolesBefore = [&](double x, double length) {
    return std::ranges::count_if(holes, [&](double hole) { return hole * length < x; });
  };
  const std::pair<double, double> versions[] = {{-1, 150}, {1, 100}, {-1, 160}};
  for (const auto& [hand, length] : versions) {
    const QORIProduct_var next = QORPartBuilder::GetRoot(make(hand, length));
    QORFields(component).SetObject("Reference", next);
    QORUpdateContainer(sheet.GetContainer());
    std::vector<std::ptrdiff_t> lands;
    for (const QORIDrwLeader_var& leader : leaders)
      lands.push_back(countHolesBefore(hand * leader->GetPoint(1).x, length));
    EXPECT_EQ(lands, (std::vector<std::ptrdiff_t>{0, 0, 0, 1, 1, 2, 2})) << hand * length;
  }
}

// All at once, and nothing lies where it did.
TEST_F(TiedToAView, LeadersStayOnTheirSideOfABossInALongerMirrorImageThatWasRedrawn) {
  const auto make = [](const QORRawColldouble& outline, double x) {
    QORDocument* const part = QORPartBuilder::CreatePart("Plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
    QORPartBuilder::AddPad(tool, {}, outline, 10);
    QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {5, x, 20, 10}, 10);
    return part;
  };
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component =
                            QORProductBuilder::AddInstance(root, make({0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60}, 30)),
                        next = QORPartBuilder::GetRoot(make({-110, 0, 1, 0, 0, 1, 0, 60, 1, -110, 60}, -30));
  view = sheet.Show(root, Sheet::Front());
  const QORIDrwLeader_var leaders[] = {Point({20, 13}, FindItem({20, 13})), Point({40, 17}, FindItem({40, 17}))};
  QORFields(component).SetObject("Reference", next);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_LT(leaders[0]->GetPoint(1).DistanceTo({-20, 13}), 1e-6);
  EXPECT_LT(leaders[1]->GetPoint(1).DistanceTo({-40, 17}), 1e-6);
}

// A shaft in section that is exchanged for the same one, or its next size, made from its other end on, or from a circle
// that begins elsewhere.
TEST_F(TiedToAView, LeadersStayOnTheirSideOfAShaftThatIsMadeAnotherWay) {
  constexpr double length = 40;
  const auto make = [](const QORMathPlane& plane, double radius) {
    QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, plane, {5, 0, 0, radius}, length);
    QORPartBuilder::AddPad(tool, {{length, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {5, 0, 0, 5}, 20);
    return document;
  };
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Pump"));
  const QORIProduct_var component = QORProductBuilder::AddInstance(root, make({{0, 0, 0}, {0, 1, 0}, {0, 0, 1}}, 12));
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-90, 0, 90, 0});
  std::vector<std::pair<QORIDrwLeader_var, int>> leaders;  // with their sides
  for (const int side : {1, -1}) {
    const QORMathPoint2D place(10, 12 * side);
    leaders.emplace_back(Point(place, FindItem(place)), side);
  }
  const struct {
    const char* how;
    QORMathPlane plane;
  } parts[] = {{"circle turned by a quarter", {{0, 0, 0}, {0, 0, 1}, {0, -1, 0}}},
               {"from the other end", {{length, 0, 0}, {0, 0, 1}, {0, 1, 0}}},
               {"from there, turned", {{length, 0, 0}, {0, 1, 0}, {0, 0, -1}}}};
  for (const double radius : {12, 13})
    for (const auto& [how, plane] : parts) {
      SCOPED_TRACE(testing::Message() << how << ", with a radius of " << radius);
      const QORISpecObject_var next = QORPartBuilder::GetRoot(make(plane, radius));
      QORFields(component).SetObject("Reference", next);
      QORUpdateContainer(sheet.GetContainer());
      for (const auto& [leader, side] : leaders)
        EXPECT_LT(leader->GetPoint(1).DistanceTo(QORMathPoint2D(10, side * radius)), 1e-6);
    }
}

// A groove parts the edges that the view shows as its upper left corner. Where a piece lies is seen from above.
TEST_F(TiedToAView, LeadersKeepTheirPieceOfAnEdgeSeenOnEndWhenTheDrawingIsLoaded) {
  plate.AddGroove(6, 41);
  std::vector<double> heights[2];
  for (const bool isLoaded : {false, true}) {
    view = sheet.Show(plate.GetRoot(), Sheet::Front());
    std::vector<QORIDrwLeader_var> leaders;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      QORMathPoint2D corner;
      const IDMPoint2D_var point = item;
      if (point && SUCCEEDED(point->GetPointData(&corner.x)) && corner.DistanceTo({0, 10}) < 1e-6)
        leaders.push_back(Point(corner, item));
    }
    EXPECT_GT(leaders.size(), 4u);
    QORDocument* const drawing = QORILinkableObject_var(sheet.drawing)->GetDocument();
    if (isLoaded) {
      drawing->Close();
      drawing->Load();
      QORUpdateContainer(sheet.GetContainer());
    }
    view->GetGenerationData()->SetPlane(Sheet::Top());
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwLeader_var& leader : leaders) heights[isLoaded].push_back(leader->GetPoint(1).y);
  }
  EXPECT_EQ(heights[0], heights[1]);
}

// Its outlines are no edges, but whatever the view sees last of its round side.
TEST_F(TiedToAView, NotesStayOnTheirOutlineOfAComponentThatTurnsOver) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = AddPin(root);
  struct Turn {
    const char* name;
    QORMathVector axis;
    double degrees, x, y;  // these turn a place in the view
  };
  const Turn turns[] = {{"over", {0, 0, 1}, 180, -1, 1},          {"back", {0, 0, 1}, 0, 1, 1},
                        {"in the view", {0, 1, 0}, 180, -1, -1},  {"back from there", {0, 1, 0}, 0, 1, 1},
                        {"about its axis", {1, 0, 0}, 180, 1, 1}, {"as it was", {1, 0, 0}, 0, 1, 1}};
  for (const bool isCut : {false, true}) {
    view = sheet.Show(root, Sheet::Front());
    if (isCut) Sheet::Cut(view, {-100, 0, 100, 0});
    std::vector<std::pair<QORMathPoint2D, QORIDrwLeader_var>> leaders;
    std::vector<std::pair<QORMathPoint2D, QORIDrwAnnotation_var>> texts;
    for (const QORMathPoint2D& place : {QORMathPoint2D(1, 14), {15, 20}, {35, 17}, {55 + fillet, 15 + fillet}}) {
      const QORIDrawItem_var outline = FindItem(place);
      const QORIBRepAccess_var access = QORFields(outline).GetObject("Cell");
      const QORIDrwConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
          sheet.GetContainer(), outline->GetProduct(), access->GetCell(), access->GetBody(), view);
      leaders.emplace_back(place, Point(place, outline));
      leaders.emplace_back(place, Point(place, connector));
      const QORIDrwAnnotation_var text = sheet.Add("DrwSimpleText");
      view->AddElement(text);
      text->SetPosition(place.x, place.y + 6);
      ASSERT_EQ(text->SetAssociativePosition(outline, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
      texts.emplace_back(QORMathPoint2D(place.x, place.y + 6), text);
    }
    for (const Turn& turn : turns) {
      TurnTo(component, turn.axis, turn.degrees);
      const auto expect = [&](const QORMathPoint2D& now, const QORMathPoint2D& before) {
        EXPECT_LT(now.DistanceTo({before.x * turn.x, before.y * turn.y}), 1e-6)
            << turn.name << (isCut ? ", in a section: " : ": ") << now.x << ' ' << now.y << ", where " << before.x
            << ' ' << before.y << " was";
      };
      for (const auto& [before, leader] : leaders) expect(leader->GetPoint(1), before);
      for (const auto& [before, text] : texts) {
        QORMathPoint2D now;
        text->GetPosition(now.x, now.y);
        expect(now, before);
      }
    }
  }
}

// At 90 degrees, the view shows a circle and no outline.
TEST_F(TiedToAView, LeadersStayOnTheirOutlineOfAPinThatTurnsOverStepByStep) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = AddPin(root);
  view = sheet.Show(root, Sheet::Front());
  const QORIDrwLeader_var onCone = Point({1, 14}, FindItem({1, 14})), onCylinder = Point({15, 20}, FindItem({15, 20}));
  for (const double degrees : {40, 80, 100, 180, 90, 0, 90, 180, 270, 360}) {
    TurnTo(component, {0, 0, 1}, degrees);
    EXPECT_NEAR(onCone->GetPoint(1).y, 14, 1e-6) << degrees;
    EXPECT_NEAR(onCylinder->GetPoint(1).y, 20, 1e-6) << degrees;
  }
}

TEST_F(TiedToAView, NotesStayOnTheRoundedCornerOfAComponentThatTurns) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORDocument* const part = QORPartBuilder::CreatePart("Tab");
  const QORMathPoint2D centre(40, 20);
  const auto at = [&centre](double radius, double degrees) {
    return centre + radius * (QORMath2x2Matrix::Rotation(degrees * QORDegreeToRadian) * QORMathVector2D(1, 0));
  };
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), QORMathPlane(),
                         {0, 0, 1, 50, 0, 1, 50, 20, 2, at(10, 45).x, at(10, 45).y, 40, 30, 1, 0, 30}, 10);
  const QORIProduct_var component = QORProductBuilder::AddInstance(root, part);
  view = sheet.Show(root, Sheet::Top());
  const QORMathPoint2D tip = at(10, 30), place = at(14, 30);
  const QORIDrawItem_var corner = FindItem(tip);
  const QORIDrwLeader_var leader = Point(tip, corner);
  const QORIDrwAnnotation_var text = sheet.Add("DrwSimpleText");
  view->AddElement(text);
  text->SetPosition(place.x, place.y);
  ASSERT_EQ(text->SetAssociativePosition(corner, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  const struct {
    QORMathVector axis;
    double degrees;
  } turns[] = {{{0, 0, 1}, 90}, {{0, 0, 1}, 180}, {{1, 0, 0}, 180}, {{0, 1, 0}, 180}, {{0, 1, 0}, 0}};
  for (const auto& [axis, degrees] : turns) {
    TurnTo(component, axis, degrees);
    const auto turn = QORMathTransformation::Rotation(QORMathLine({0, 0, 0}, axis), degrees * QORDegreeToRadian);
    const auto expect = [&](const QORMathPoint2D& now, const QORMathPoint2D& before) {
      const QORMathPoint wanted = turn * QORMathPoint(before.x, before.y, 0);
      EXPECT_LT(now.DistanceTo({wanted.x, wanted.y}), 1e-6)
          << degrees << " about " << axis.x << axis.y << axis.z << ": " << now.x << ' ' << now.y;
    };
    QORMathPoint2D now;
    text->GetPosition(now.x, now.y);
    expect(now, place);
    expect(leader->GetPoint(1), tip);
  }
}

// A keyway in the top of a shaft and a pocket in its front part the outlines.
TEST_F(TiedToAView, NotesKeepTheirPlaceOnAShaftWhateverPartsItsOutlines) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORDocument* const part = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
  QORPartBuilder::AddShaft(tool, {{}, {0, 1, 0}, {1, 0, 0}}, {0, 0, 1, 20, 0, 1, 20, 100, 1, 0, 100}, QOR2PI);
  QORPartBuilder::AddPad(tool, {{28, 0, 15}, {1, 0, 0}, {0, 1, 0}},
                         {-6, -4, 1, 6, -4, 2, 10, 0, 6, 4, 1, -6, 4, 2, -10, 0, -6, -4}, 9, 1);
  const QORMathPlane front({44, -30, -5}, {1, 0, 0}, {0, 0, 1});
  const QORISpecObject_var pocket = QORPartBuilder::AddPad(tool, front, {0, 0, 1, 10, 0, 1, 10, 10, 1, 0, 10}, -18, 1);
  const QORIProduct_var component = QORProductBuilder::AddInstance(root, part);

  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-200, 0, 200, 0});
  const QORMathPoint2D places[] = {{18, 17}, {48, 20}};  // the round end of the keyway, and beside it
  const QORIDrwLeader_var inSection[] = {Point(places[0], FindItem(places[0])), Point(places[1], FindItem(places[1]))};
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwLeader_var besidePocket = Point({30, -20}, FindItem({30, -20}));
  const QORIDrwAnnotation_var text = sheet.Add("DrwSimpleText");
  view->AddElement(text);
  text->SetPosition(44, -17);
  const QORIDrawItem_var wall = FindItem({44, -19.7});
  ASSERT_EQ(text->SetAssociativePosition(wall, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);

  const auto lean = QORMathTransformation::Rotation(QORMathLine({49, 0, 0}, QORMathVector(0, 1, 0)), 0.05);
  Lay(pocket, lean * front);
  QORUpdateContainer(sheet.GetContainer());
  QORMathPoint2D beside;
  text->GetPosition(beside.x, beside.y);
  EXPECT_LT(beside.DistanceTo({44, -17}), 3) << beside.x << ' ' << beside.y;

  Lay(pocket, QORMathTransformation::Rotation(QORMathLine({49, 0, 0}, QORMathVector(0, 0, 1)), QORPI) * front);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_LT(besidePocket->GetPoint(1).DistanceTo({30, -20}), 0.1) << besidePocket->GetPoint(1).x;

  TurnTo(component, {0, 0, 1}, 180);
  for (const int i : {0, 1})
    EXPECT_LT(inSection[i]->GetPoint(1).DistanceTo({-places[i].x, places[i].y}), 1e-6) << inSection[i]->GetPoint(1).x;
}

// Only its lower outline is left then.
TEST_F(TiedToAView, LeadersEndOnABevelThatIsHalfCutAwayAndTurnsOver) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORDocument* const part = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
  QORPartBuilder::AddShaft(tool, {{}, {0, 1, 0}, {1, 0, 0}}, {0, 0, 1, 15, 0, 1, 20, 5, 1, 20, 60, 1, 0, 60}, QOR2PI);
  const QORIProduct_var component = QORProductBuilder::AddInstance(root, part);
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, {-100, 0, 100, 0});
  const QORIDrwLeader_var leader = Point({2, 17}, FindItem({2, 17}));
  QORPartBuilder::AddPad(tool, {{-5, -30, 14}, {1, 0, 0}, {0, 1, 0}}, {0, 0, 1, 30, 0, 1, 30, 60, 1, 0, 60}, 20, 1);
  QORUpdateContainer(sheet.GetContainer());
  TurnTo(component, {0, 0, 1}, 180);
  const QORMathPoint2D tip = leader->GetPoint(1);
  EXPECT_NEAR(std::abs(tip.y), 15 - tip.x, 1e-6) << tip.x << ' ' << tip.y;
  EXPECT_TRUE(tip.x > -5 - 1e-6 && tip.x < 1e-6) << tip.x;
}

// As the end of a leader does. What a text stands beside may end before it.
TEST_F(TiedToAView, RoughnessSymbolsStayOnAnEdgeThatGetsShort) {
  const QORUnicodeString texts[] = {"", "1.6", "", "", "", ""};
  const QORIDrwAnnotation_var symbol = QORDrwRoughnessFactory(view).CreateDrwRoughness(80, 60, 3.5, texts, 1, 1, 1);
  QORUnicodeString words = "ground";
  const QORIDrwAnnotation_var text =
      QORDrwSimpleTextFactory(view).CreateFeatText(80, 65, JustifyLeft, 3.5, 1, &words, nullptr);
  const QORIDrawItem_var edge = FindItem({80, 60});
  for (const QORIDrwAnnotation_var& each : {symbol, text})
    ASSERT_EQ(each->SetAssociativePosition(edge, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 15, 0, 1, 15, 60, 1, 0, 60});
  QORUpdateContainer(sheet.GetContainer());
  QORMathPoint2D place;
  symbol->GetPosition(place.x, place.y);
  EXPECT_LT(place.DistanceTo({0, 60}), 1e-6) << place.x;
  text->GetPosition(place.x, place.y);
  EXPECT_LT(place.DistanceTo({-5, 65}), 1e-6) << place.x;
}

TEST_F(TiedToAView, AnUpdateNamesTheDimensionThatHasLostItsHole) {
  const QORISpecObject_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {25, 80});
  QORUpdateContainer(sheet.GetContainer());
  QORUndoManager::Begin();
  QORDeleteFeature(plate.left);
  QORUndoManager::Commit();
  for (int update = 0; update < 2; ++update) {
    QORError::QORClearLastError();
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), E_FAIL);
    ASSERT_TRUE(QORError::QORGetLastError());
    EXPECT_EQ(QORError::QORGetLastError()->GetText(), diameter->GetName() + " (\u230012) can't be updated");
  }
  QORUndoManager::Undo();
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
}

// Once: its component may be gone for good.
TEST_F(TiedToAView, AnUpdateNamesTheBalloonWhoseComponentIsGone) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  for (const bool isConnected : {false, true}) {
    SCOPED_TRACE(isConnected);
    const QORIProduct_var component = QORProductBuilder::AddInstance(root, plate.document);
    view = sheet.Show(root, Sheet::Top());
    const QORIDrawItem_var edge = FindItem({10, 60});
    const QORIBRepAccess_var access = QORFields(edge).GetObject("Cell");
    QORBaseUnknown_var target = edge;
    if (isConnected)
      target = QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), component, access->GetCell(),
                                                          access->GetBody(), view);
    QORUnicodeString number = "7";
    const QORIDrwEltWithLeader_var balloon = QORDrwBalloonFactory(view).CreateBalloon(10, 60, 10, 90, number);
    ASSERT_EQ(balloon->GetLeader(1)->SetPointedElement(target), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    QORProductBuilder::RemoveInstance(component);
    QORError::QORClearLastError();
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), E_FAIL);
    ASSERT_TRUE(QORError::QORGetLastError());
    EXPECT_EQ(QORError::QORGetLastError()->GetText(), QORISpecObject_var(balloon)->GetName() + " can't be updated");
    EXPECT_LT(balloon->GetLeader(1)->GetPoint(1).DistanceTo({10, 60}), 1e-6);
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  }
}

// The part changes while the frame of one of two details cuts through what is measured.
TEST_F(TiedToAView, DimensionLinesStandAsIfTheFrameOfADetailHadNeverMoved) {
  const QORIView_var source = view;
  const double centre[] = {50, 30};
  QORISpecObject_var frames[2];
  QORIDrwDimDimension_var lengths[2];
  for (const int i : {0, 1}) {
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    frames[i] = QORI2DWFFactory_var(source)->CreateCircle(centre, 90);
    QORDrawingServices::MakeDetail(view, {frames[i]});
    Sheet::Update(view);
    lengths[i] = Create(DrwDimLength, {{{50, 60}}}, {50, 80});
    ASSERT_TRUE(lengths[i]);
  }
  const auto moveFrame = [&](double up) {
    QORSketchServices::Transform(frames[0], {QORMath2x2Matrix(), {0, up}});
    QORUpdateContainer(sheet.GetContainer());
  };
  const auto getLine = [&](int i) {
    const auto [start, end] = GetLineEnds(lengths[i]);
    return start;
  };
  moveFrame(-85);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 70, 1, 0, 70});
  QORUpdateContainer(sheet.GetContainer());
  moveFrame(85);
  EXPECT_GT(getLine(0).y, 80);
  EXPECT_LT(getLine(0).DistanceTo(getLine(1)), 1e-6) << getLine(0).y;
}

// The lands on the other side of it have nothing to do with that.
TEST_F(TiedToAView, LeadersFollowTheirNotchAfterAnotherOneWasDeleted) {
  const QORISpecObject_var notch = AddBox({60, -5}, {70, 5}, -1, 20, 1);
  Sheet::Update(view);
  const QORIDrwLeader_var leader = Point({75, 0}, FindItem({75, 0}));
  for (const double x : {10., 50.}) Point({x, 0}, FindItem({x, 0}));
  const QORISpecObject_var other = AddBox({20, -5}, {30, 5}, -1, 20, 1);
  QORUpdateContainer(sheet.GetContainer());
  QORDeleteFeature(other);
  QORUpdateContainer(sheet.GetContainer());
  QORFields(notch).SetReals("Profile", {62, -5, 1, 72, -5, 1, 72, 5, 1, 62, 5});
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_NEAR(leader->GetPoint(1).x, 77, 1e-6);
}

// A section shows the ground of all channels as pieces of one face, whose inlet stays while the others move. The frame
// of a detail leaves out some of them.
TEST_F(TiedToAView, LeadersInADetailOfASectionStayInTheirChannel) {
  constexpr int channels = 5;
  constexpr double first = 8, pitch = 8, width = 3, ground = 8;
  const auto draw = [](double moved) {
    std::vector<double> outline{5, 1};
    const auto lineTo = [&](double x, double y) { outline.insert(outline.end(), {1, x, y}); };
    lineTo(8, 1);
    for (int i = 0; i < channels; ++i) {
      const double low = first + pitch * i + moved;
      lineTo(8, low);
      lineTo(95, low);
      lineTo(95, low + width);
      lineTo(8, low + width);
    }
    lineTo(5, first + pitch * (channels - 1) + moved + width);
    return outline;
  };
  for (const QORISpecObject_var& hole : {plate.left, plate.right}) QORDeleteFeature(hole);
  const QORISpecObject_var net =
      QORPartBuilder::AddPad(plate.tool, {{0, 0, ground}, {1, 0, 0}, {0, 1, 0}}, ToProfile(draw(0)), 2, 1);
  constexpr double cutAt = 50, centre[] = {25, ground}, radius = 14;
  const QORISpecObject_var frame = QORI2DWFFactory_var(view)->CreateCircle(centre, radius);
  view = sheet.Show(plate.GetRoot(), {{cutAt, 0, 0}, {0, 1, 0}, {0, 0, 1}});
  QORDrawingServices::MakeDetail(view, {frame});
  Sheet::Cut(view, {-5, 0, 65, 0});
  std::vector<QORIDrwLeader_var> leaders;  // in all channels that the detail shows whole
  for (const int i : {1, 2, 3}) {
    const QORMathPoint2D tip(first + pitch * i + 1, ground);
    leaders.push_back(Point(tip, FindItem(tip)));
  }
  double moved = 0, frameMoved = 0;
  const auto expect = [&] {
    QORUpdateContainer(sheet.GetContainer());
    for (std::size_t i = 0; i < leaders.size(); ++i) {
      const double low = first + pitch * (static_cast<double>(i) + 1) + moved;
      if (std::abs(low + width / 2 - centre[0] - frameMoved) + width / 2 > radius) continue;  // it isn't shown
      EXPECT_NEAR(leaders[i]->GetPoint(1).x, low + 1, 1e-6)
          << i << ", moved by " << moved << ", and the frame by " << frameMoved;
    }
  };
  for (const double by : {-2.0, 4.0, pitch, 0.0, -5.0, 0.0}) {
    moved = by;
    QORFields(net).SetReals("Profile", draw(by));
    expect();
  }
  for (const double by : {pitch, -pitch, 2 * pitch, 0.0}) {
    QORSketchServices::Transform(frame, {QORMath2x2Matrix(), {by - frameMoved, 0}});
    frameMoved = by;
    expect();
  }
}

// Its frame goes along with the end of the plate, by more than it shows of that.
TEST_F(TiedToAView, LeadersInADetailStayAtTheirEndOfAPlateThatGrowsAtBothEnds) {
  const auto resize = [this](double left, double right) {
    QORFields(plate.pad).SetReals("Profile", {left, 0, 1, right, 0, 1, right, 60, 1, left, 60});
  };
  double end = 100;
  resize(-end, end);
  const double centre[] = {end, 0};
  const QORISpecObject_var frame = QORI2DWFFactory_var(view)->CreateCircle(centre, 25);
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORDrawingServices::MakeDetail(view, {frame});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const double ways[] = {0, 9};
  std::vector<QORIDrwLeader_var> leaders;
  for (const double way : ways) leaders.push_back(Point({end - way, 0}, FindItem({90, 0})));
  for (const auto& [left, right] : {std::pair(-110.0, 110.0), {-180.0, 180.0}, {-190.0, 260.0}, {-100.0, 100.0}}) {
    resize(left, right);
    QORSketchServices::Transform(frame, {QORMath2x2Matrix(), {right - end, 0}});
    end = right;
    QORUpdateContainer(sheet.GetContainer());
    for (const int i : {0, 1}) EXPECT_NEAR(leaders[i]->GetPoint(1).x, right - ways[i], 1e-6) << left;
  }
}

// For a while the frame shows only the land on the other side, which ends elsewhere.
TEST_F(TiedToAView, LeadersInADetailComeBackToTheirOwnSideOfANotch) {
  AddBox({68, -5}, {79, 5}, -1, 11, 1);
  const double centre[] = {54, 0}, place = 80;
  const QORISpecObject_var frame = QORI2DWFFactory_var(view)->CreateCircle(centre, 31);
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORDrawingServices::MakeDetail(view, {frame});
  QORUpdateContainer(sheet.GetContainer());
  const QORIDrwLeader_var leader = Point({place, 0}, FindItem({place, 0}));
  for (const auto& [shift, wanted] : {std::pair(-12.0, 68.0), {12.0, place}}) {
    QORSketchServices::Transform(frame, {QORMath2x2Matrix(), {shift, 0}});
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_NEAR(leader->GetPoint(1).x, wanted, 1e-6);
  }
}

// Both ends of their land lie outside the detail. While the hole is away, so does the place that they point at.
TEST_F(TiedToAView, LeadersInADetailOfASectionComeBackWithTheHoleBesideThem) {
  const double centre[] = {45, 10}, place = 42;
  const QORISpecObject_var frame = QORI2DWFFactory_var(view)->CreateCircle(centre, 8);
  view = sheet.Show(plate.GetRoot(), {{0, 30, 0}, {1, 0, 0}, {0, 0, 1}});
  QORDrawingServices::MakeDetail(view, {frame});
  Sheet::Cut(view, {-5, 0, 105, 0});
  const QORIDrwLeader_var leader = Point({place, 10}, FindItem({place, 10}));
  for (const double x : {10, 25}) {
    Plate::MoveHole(plate.left, x, 30);
    QORUpdateContainer(sheet.GetContainer());
  }
  EXPECT_LT(leader->GetPoint(1).DistanceTo({place, 10}), 1e-6) << leader->GetPoint(1).x;
}

// Breaks and frames only take away what a view shows of the part. Dimensions and drawn lines stand beside that.
TEST_F(TiedToAView, LeadersStayOnDimensionsAndDrawnLinesOfABrokenViewAndADetail) {
  const double centre[] = {10, 30}, axisStart[] = {-50, 35}, axisEnd[] = {150, 35};
  const std::function<void()> restrictions[] = {
      [] {},
      [&] {
        ASSERT_EQ(QORDrawingServices::AddBreak(view, {45, 0}, {75, 0}, 0, -20), S_OK);
      },
      [&] { QORDrawingServices::MakeDetail(view, {QORI2DWFFactory_var(sheet.view)->CreateCircle(centre, 40)}); }};
  for (const auto& restrict : restrictions) {
    SCOPED_TRACE(&restrict - restrictions);
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    restrict();
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60});
    QORUpdateContainer(sheet.GetContainer());
    const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{10, 0}}, {{10, 60}}}, {130, 30});
    ASSERT_TRUE(height);
    const QORIDrwLeader_var toValue = Point({130, 30}, height),
                            toAxis = Point({140, 35}, QORI2DWFFactory_var(view)->CreateLine(axisStart, axisEnd));
    for (const double y : {60, 90}) {
      QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, y, 1, 0, y});
      QORUpdateContainer(sheet.GetContainer());
      constexpr double besideValue = 10;
      EXPECT_LT(toValue->GetPoint(1).DistanceTo({130, y / 2}), besideValue) << toValue->GetPoint(1).x;
      EXPECT_LT(toAxis->GetPoint(1).DistanceTo({140, 35}), 1e-6) << toAxis->GetPoint(1).x;
    }
  }
}

}  // namespace
