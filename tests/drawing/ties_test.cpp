// What ties notes and leaders to elements: how long it lasts, and whom it leads in a ring.
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <utility>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/toolboxes.h"
#include "host/features/undo.h"
#include "interfaces/annotation.h"
#include "tests/leader.h"
#include "tests/sketch/plan_scene.h"

namespace {

// Tests that ties survive undo, failed commands, moves and redrawn curves, and that they let go
// when they should. The fixture holds one note with one leader beside a line from (0, 0) to (10,
// 0). TieToLine makes three ties to that line, two of the note and one of the leader, and
// CountTies tells how many still hold. Changes go through Do, which makes each one step to undo,
// and Update then rebuilds what depends on them. The tests on a PlanScene do without the fixture:
// there a typed size moves the geometry, and the leader must be found at a place computed from the
// solved points.
class TiesTest : public testing::Test {
 protected:
  TiesTest() {
    // Runs outside a transaction, so no undo in the tests takes away the note or its leader.
    note->InitPosition(3, 4, 0);
    leader->SetPoint(0, 5, 0);
    QORIDrwEltWithLeader_var(note)->AddLeader(leader);
  }

  // One call is one step for Undo, however many changes the command makes. The numbers of steps in
  // the tests rest on this.
  template <class Command>
  static void Do(Command command) {
    QORUndoManager::Begin();
    command();
    QORUndoManager::Commit();
  }
  void Update() const { QORUpdateContainer(scene.GetContainer()); }
  void TieToLine() const {
    // A failed ASSERT leaves only this function and the test goes on, so the counts that follow
    // would fail too.
    ASSERT_EQ(note->SetAssociativePosition(line, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    ASSERT_EQ(note->SetAssociativeOrientation(line, AssNearestPoint), S_OK);
    ASSERT_EQ(leader->SetPointedElement(line), S_OK);
    Update();
  }
  // How many of the three ties hold.
  int CountTies() const {
    QORIDrwAssociativePosition_var position;
    QORIDrwAssociativeOrientation_var orientation;
    note->GetAssociativePosition(position);
    note->GetAssociativeOrientation(orientation);
    const QORIDrwAssociativePosition_var end = leader->GetAssociativePosition();
    // A tie counts only if it leads to the line. One that has gone over to another element is left
    // out, though it exists.
    return (position && position->GetReferenceElement() == line) +
           (orientation && orientation->GetReferenceElement() == line) + (end && end->GetReferenceElement() == line);
  }

  // Must stay the first member: the others are made in the order of their declaration and need the
  // scene.
  Scene scene;
  QORIDrwAnnotation_var note = scene.Add("DrwSimpleText");
  QORIDrwLeader_var leader = QORFeatureCatalog::Create("DrwLeader", scene.GetContainer());
  QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
};

// A build that no transaction records must not cost the note its ties, wherever it runs.
TEST_F(TiesTest, HoldAgainWhenTheDeletionOfTheirElementIsUndone) {
  const auto updateOutside = [this] { Update(); };
  const auto updateInside = [this] { Do([this] { Update(); }); };
  const auto turn = [this] { Do([this] { note->SetOrientation(45); }); };
  const struct {
    const char* name;
    std::function<void()> after;
    // An update outside a transaction adds no step of its own, so one undo brings back the line.
    // In the other two cases a second command lies on top of the deletion.
    int steps;  // to undo, with the deletion
  } cases[] = {{"update outside a transaction", updateOutside, 1},
               {"update inside one", updateInside, 2},
               {"another change", turn, 2}};
  // The cases share one scene. Each ends with its deletion undone and the three ties in place,
  // which is where the next one begins.
  for (const auto& each : cases) {
    SCOPED_TRACE(each.name);
    Do([this] { TieToLine(); });
    Do([this] { QORDftModelToolbox::DeleteSpec(line); });
    each.after();
    EXPECT_EQ(CountTies(), 0);
    EXPECT_EQ(leader->GetLeaderState(), 1) << "free";
    for (int i = 0; i < each.steps; ++i) ASSERT_EQ(QORUndoManager::Undo(), S_OK);
    Update();
    // The same handle that was null after the deletion leads to the line again.
    ASSERT_FALSE(line->IsNull());
    EXPECT_EQ(CountTies(), 3);
    for (int i = 0; i < each.steps; ++i) ASSERT_EQ(QORUndoManager::Redo(), S_OK);
    // There is no update between redo or undo and the count here, so the ties must come and go
    // with the step itself.
    EXPECT_EQ(CountTies(), 0);
    for (int i = 0; i < each.steps; ++i) ASSERT_EQ(QORUndoManager::Undo(), S_OK);
    EXPECT_EQ(CountTies(), 3);
  }
}

// A handle may outlive its element. The refusal must not cost the note the ties that it has.
TEST_F(TiesTest, HoldWhenTheElementOfOthersIsGone) {
  TieToLine();
  for (const bool isClosed : {false, true}) {
    SCOPED_TRACE(isClosed ? "closed" : "deleted");
    // Lives for one round, so the second starts with a new document to close.
    const Scene other;
    const QORISpecObject_var gone = other.Line({0, 10}, {10, 20});
    if (isClosed)
      QORILinkableObject_var(gone)->GetDocument()->Close();
    else
      QORDeleteFeature(gone);
    EXPECT_TRUE(FAILED(note->SetAssociativePosition(gone, 0.0, 1, AssDefaultBehavior, AssNearestPoint)));
    EXPECT_TRUE(FAILED(note->SetAssociativeOrientation(gone, AssNearestPoint)));
    EXPECT_TRUE(FAILED(leader->SetPointedElement(gone)));
    // The ties to the line of this scene must still be there. That needs a look at the new element
    // before the old tie is given up.
    EXPECT_EQ(CountTies(), 3);
  }
}

TEST_F(TiesTest, LeaveNoneBehindThatItsNoteHasGivenUp) {
  // Counts the positions that exist in the container, whether or not a note still uses them. The
  // orientation is not among them.
  const auto countParts = [this] {
    QORListValQORBaseUnknown_var parts;
    scene.GetContainer()->ListMembers("QORIDrwAssociativePosition", parts);
    return parts.Size();
  };
  Do([this] { TieToLine(); });
  const QORISpecObject_var other = scene.Line({0, 5}, {10, 5});
  Do([&] { note->SetAssociativePosition(other, 0.0, 1, AssDefaultBehavior, AssNearestPoint); });
  // The note's old position must be gone and not just unused, or there would be three.
  EXPECT_EQ(countParts(), 2) << "of the note and of the leader";
  QORUndoManager::Undo();
  Update();
  EXPECT_EQ(countParts(), 2);
  EXPECT_EQ(CountTies(), 3);
  QORUndoManager::Redo();
  Update();
  EXPECT_EQ(countParts(), 2);
  // The orientation and the leader are still tied to the line. The position of the note now leads
  // to the other one.
  EXPECT_EQ(CountTies(), 2);
}

// A symbol is turned, mirrored or scaled with its note: the leader goes on ending at the same place of it.
TEST_F(TiesTest, GoAlongWithTheCurveThatTheyStandOn) {
  const double centre[] = {3, 2}, axis[] = {8, 0}, bend[] = {0, 0, 10, 4, 20, -3}, quarter = std::numbers::pi / 2;
  const QORI2DWFFactory_var sketch = scene.view;
  // A quarter turn about (-20, 10), a mirror that takes x to 50 - x, and a growth by 1.5 with a
  // shift of 7. Together they change the direction, the sense of rotation and the size of a curve.
  const QORMathTransformation2D turn = QORMathTransformation2D::Rotation({-20, 10}, quarter),
                                mirror({QORMathVector2D(-1, 0), QORMathVector2D(0, 1)}, {50, 0}),
                                growth({QORMathVector2D(1.5, 0), QORMathVector2D(0, 1.5)}, {7, 0});
  const struct {
    const char* name;
    QORISpecObject_var curve;
    // Lies on its curve already, so tying doesn't move the tip: (6, 6) is 3 and 4 from the centre
    // (3, 2), which is the radius 5. On the ellipse with half axes 8 and 4, (7.8, 5.2) is 4.8 and
    // 3.2 away, or 0.6 and 0.8 of them.
    QORMathPoint2D place;
  } cases[] = {{"line", line, {3, 0}},
               {"curve", sketch->CreateSpline(3, bend), {10, 4}},
               {"circle", sketch->CreateCircle(centre, 5), {6, 6}},
               {"arc", sketch->CreateCircle(centre, 5, 0, 2 * quarter), {6, 6}},
               {"ellipse", sketch->CreateEllipse(centre, axis, 0.5), {7.8, 5.2}}};
  for (const auto& [name, curve, place] : cases) {
    SCOPED_TRACE(name);
    leader->SetPoint(0, place.x, place.y);
    ASSERT_EQ(leader->SetPointedElement(curve), S_OK);
    Update();
    QORMathPoint2D expected = place;
    // For the line, (3, 0) goes to (-10, 33), (60, 33), (97, 49.5) and (-59.5, 127). The turn
    // comes again at the end to meet a curve that is already mirrored and scaled.
    for (const QORMathTransformation2D& t : {turn, mirror, growth, turn}) {
      const QORIMove2D_var movable = note;
      // Curve and note are moved in one transaction together with the update, so that one undo
      // takes back everything. The curve changes between BeforeMove and AfterMove.
      Do([&] {
        movable->BeforeMove();
        QORSketchServices::Transform(curve, t);
        movable->Move(t);
        movable->AfterMove();
        Update();
      });
      // Keeps the old place for the check after undo, while expected moves on to the new one.
      const QORMathPoint2D before = std::exchange(expected, t * expected);
      EXPECT_LT(leader->GetPoint(1).DistanceTo(expected), 1e-6);
      QORUndoManager::Undo();
      Update();
      EXPECT_LT(leader->GetPoint(1).DistanceTo(before), 1e-6);
      QORUndoManager::Redo();
      Update();
      EXPECT_LT(leader->GetPoint(1).DistanceTo(expected), 1e-6);
    }
  }
}

// The next update leaves the tip where somebody dragged it.
TEST_F(TiesTest, StayAtTheEndOfACurveThatIsRedrawn) {
  const QORI2DWFFactory_var factory = scene.view;
  const double points[] = {0, 0, 40, 60, 70, 130, 0, 300}, centre[] = {200, 0}, axis[] = {30, 0};
  const QORISpecObject_var ellipse = factory->CreateEllipse(centre, axis, 0.5);
  // CreateEllipse gave a whole one. Written again with the angles 0.4 and 2 at the end, it is open
  // and has ends that can move.
  QORFields(ellipse).SetReals("Data", {200, 0, 30, 0, 0.5, 0.4, 2});
  const struct {
    const char* what;
    QORISpecObject_var curve;
    std::vector<double> longer, shorter;
  } cases[] = {
      {"spline", factory->CreateSpline(4, points), {0, 5, 50, 60, 90, 130, 0, 300, -10, 340}, {0, 10, 45, 60, 80, 130}},
      {"arc", factory->CreateCircle(centre, 50, 0.4, 2), {200, 0, 50, 0, 3}, {200, 0, 50, 0.7, 1.5}},
      {"ellipse", ellipse, {200, 0, 30, 0, 0.5, 0, 3}, {200, 0, 30, 0, 0.5, 0.7, 1.5}}};
  for (const auto& [what, curve, longer, shorter] : cases)
    for (const bool isLast : {false, true}) {
      // Asks the curve at each call, so it tells where the end is now and not where it was when
      // the leader was made. A point is filled as two doubles in a row.
      const auto getEnd = [&, shape = IDMCurve2D_var(curve)] {
        QORMathPoint2D ends[2];
        shape->GetEndPoints(&ends[0].x, &ends[1].x);
        return ends[isLast];
      };
      // Put back as the last of the three shapes, so that the round for the other end begins with
      // the same curve.
      const std::vector<double> drawn = QORFields(curve).GetReals("Data");
      const QORIDrwLeader_var pointing = WriteNote(scene.view, getEnd(), curve);
      for (const std::vector<double>& data : {longer, shorter, drawn}) {
        QORFields(curve).SetReals("Data", data);
        Update();
        const QORMathPoint2D tip = pointing->GetPoint(1);
        EXPECT_LT(tip.DistanceTo(getEnd()), 1e-6) << what << ", end " << isLast << ": " << tip.x << ", " << tip.y;
      }
    }
}

// At either end.
TEST_F(TiesTest, StayWhereTheyAreOnACurveThatIsTrimmedOrGoesOn) {
  using Points = std::vector<double>;
  // Six points, and in rest the four between the ends, as a point takes two numbers.
  const Points drawn{0, 0, 40, 60, 70, 130, 80, 200, 50, 260, 0, 300}, rest(drawn.begin() + 2, drawn.end() - 2);
  const QORISpecObject_var curve = QORI2DWFFactory_var(scene.view)->CreateSpline(6, drawn.data());
  // The third and the fourth point, which all the shapes below have in common, so the tip must not
  // move at all.
  for (const QORMathPoint2D& place : {QORMathPoint2D(70, 130), {80, 200}}) {
    const QORIDrwLeader_var pointing = WriteNote(scene.view, place, curve);
    for (const bool isFirst : {true, false}) {
      // With isFirst the first point is cut off or a new one is put before it, otherwise the same
      // happens at the end. This shifts the place along the curve: (70, 130) is the third point as
      // drawn, the second when the first is cut, and the fourth when one is added before.
      Points trimmed = rest, longer = drawn;
      trimmed.insert(isFirst ? trimmed.end() : trimmed.begin(), isFirst ? drawn.end() - 2 : drawn.begin(),
                     isFirst ? drawn.end() : drawn.begin() + 2);
      longer.insert(isFirst ? longer.begin() : longer.end(), {-30, isFirst ? -50.0 : 350.0});
      for (const Points& points : {trimmed, drawn, longer, drawn}) {
        QORFields(curve).SetReals("Data", points);
        Update();
        const QORMathPoint2D tip = pointing->GetPoint(1);
        EXPECT_LT(tip.DistanceTo(place), 1e-6)
            << points.size() << ", first " << isFirst << ": " << tip.x << ", " << tip.y;
      }
    }
  }
}

TEST_F(TiesTest, AnEndThatIsDraggedStaysOnItsElement) {
  // The wish lies off the element, and the tip must go to the nearest point on it: (8, 3) falls to
  // (8, 0) on the line, and (0, 9) comes in to (0, 5) on the circle of radius 5.
  const struct {
    const char* name;
    QORISpecObject_var element;
    QORMathPoint2D start, wish, expected;
  } cases[] = {{"line", line, {5, 0}, {8, 3}, {8, 0}}, {"circle", scene.Circle({0, 0}, 5), {5, 0}, {0, 9}, {0, 5}}};
  for (const auto& [name, element, start, wish, expected] : cases) {
    SCOPED_TRACE(name);
    leader->SetPoint(0, start.x, start.y);
    ASSERT_EQ(leader->SetPointedElement(element), S_OK);
    Update();
    const QORMathPoint2D before = leader->GetPoint(1);
    const auto expectEnd = [&](const QORMathPoint2D& place) {
      Update();
      EXPECT_LT(leader->GetPoint(1).DistanceTo(place), 1e-6);
    };
    Do([&] {
      // Checked inside the command, so the update is recorded with the drag. If it fails, ASSERT
      // leaves just the lambda and the transaction is still committed.
      ASSERT_EQ(leader->ReplacePoint(1, wish), S_OK);
      expectEnd(expected);
    });
    QORUndoManager::Undo();
    expectEnd(before);
    QORUndoManager::Redo();
    expectEnd(expected);
  }
}

// A typed angle turns a slot with both its round ends.
TEST(Ties, TurnWithAnArcThatAValueTurns) {
  constexpr double half = 5, length = 50;
  const PlanScene plan;
  // Turns the slot by the angle with cosine 0.8 and sine 0.6, which keeps lengths without rounding
  // trouble: the tip at (50, 0) comes to (40, 30).
  const auto at = [](double x, double y) { return QORMathPoint2D(0.8 * x - 0.6 * y, 0.6 * x + 0.8 * y); };
  const PlanScene::Element hub = plan.Point(at(0, 0)), tip = plan.Point(at(length, 0)),
                           lowerStart = plan.Point(at(0, -half)), lowerEnd = plan.Point(at(length, -half)),
                           upperStart = plan.Point(at(length, half)), upperEnd = plan.Point(at(0, half)),
                           edge = plan.Line({0, -50}, {100, -50}), round = plan.Arc(lowerEnd, upperStart, tip);
  plan.Arc(upperEnd, lowerStart, hub);
  plan.Join(lowerStart, lowerEnd);
  plan.Join(upperStart, upperEnd);
  // The angle is measured from this edge. Fixed, it can't turn, so a typed value has to turn the
  // slot.
  PlanScene::Fix(edge);
  const QORICst_var angle = plan.Drive(CstAngle, edge, plan.Join(hub, tip));
  const QORIDrwAnnotation_var note = plan.Add("DrwSimpleText");
  const QORIDrwLeader_var leader = QORFeatureCatalog::Create("DrwLeader", plan.GetContainer());
  // The outermost point of the round end, 5 beyond its centre: (44, 33).
  const QORMathPoint2D place = at(length + half, 0);
  leader->SetPoint(0, place.x, place.y);
  QORIDrwEltWithLeader_var(note)->AddLeader(leader);
  ASSERT_EQ(leader->SetPointedElement(round), S_OK);
  for (const double degrees : {60.0, 150.0, 20.0}) {
    SCOPED_TRACE(degrees);
    const QORMathPoint2D before = leader->GetPoint(1);
    QORUndoManager::Begin();
    angle->SetValue(degrees);
    QORUpdateContainer(plan.GetContainer());
    QORUndoManager::Commit();
    // Worked out from the points after solving: from the centre of the round end straight away
    // from the hub by its radius.
    const QORMathPoint2D expected = plan.At(tip) + half * Unit(plan.At(tip) - plan.At(hub));
    // Makes sure that the slot has really turned. Otherwise a leader that stands still would pass.
    EXPECT_GT(expected.DistanceTo(before), half);
    EXPECT_LT(leader->GetPoint(1).DistanceTo(expected), 1e-6);
    QORUndoManager::Undo();
    QORUpdateContainer(plan.GetContainer());
    EXPECT_LT(leader->GetPoint(1).DistanceTo(before), 1e-6);
    QORUndoManager::Redo();
    QORUpdateContainer(plan.GetContainer());
    EXPECT_LT(leader->GetPoint(1).DistanceTo(expected), 1e-6);
  }
}

// The leech of a sail between its corners. Notes on it and beside it tell of reefs and battens.
TEST(Ties, StayAtTheirPlaceOfABowedEdge) {
  constexpr double half = 5000, radius = 22000, beside = 300;
  const PlanScene plan;
  // The arc runs from clew to head about a centre some 21424 below them, so with a radius of 22000
  // it bows upwards by about 576.
  const PlanScene::Element clew = plan.Point({half, 0}), head = plan.Point({-half, 0}),
                           tack = plan.Point({half, -3000}),
                           leech = plan.Arc(clew, head, QORMathPoint2D(0, -std::sqrt(radius * radius - half * half)));
  plan.Join(head, tack);
  plan.Join(tack, clew);
  const QORICst_var round = plan.Drive(CstRadius, leech), height = plan.Drive(CstDistance, clew, head);
  // The place at a share of the opening angle, counted from the clew, and a distance outside the
  // arc. It reads the points as they are now. A share of 0.5 with 300 outwards is the middle,
  // 22300 from the centre while the radius is 22000.
  const auto getPlace = [&](double share, double outwards) {
    const QORMathPoint2D centre = plan.At(leech);
    const QORMathVector2D first = plan.At(clew) - centre;
    const double opening = first.GetOrientedAngleTo(plan.At(head) - centre);
    return centre + (1 + outwards / first.Norm()) * (QORMath2x2Matrix::Rotation(share * opening) * first);
  };
  constexpr double shares[] = {0.2, 0.5, 0.95};
  std::vector<QORIDrwLeader_var> tips;
  std::vector<QORIDrwAnnotation_var> notes;
  for (const double share : shares) {
    tips.push_back(WriteNote(plan.view, getPlace(share, 0), leech));
    const QORMathPoint2D place = getPlace(share, beside);
    notes.push_back(plan.Add("DrwSimpleText"));
    notes.back()->InitPosition(place.x, place.y, 0);
    ASSERT_EQ(notes.back()->SetAssociativePosition(leech, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  }
  // Each change keeps the sizes typed before, so the order matters: the radius 9000 meets a height
  // of 11000, and 60000 makes the edge nearly flat at 8000. Radius and chord must fit each other,
  // with the radius no less than half the height.
  const struct {
    QORICst_var size;
    double typed;
  } changes[] = {{round, 24200}, {height, 11000}, {round, 9000}, {height, 8000}, {round, 60000}};
  for (const auto& [size, typed] : changes) {
    SCOPED_TRACE(typed);
    size->SetValue(typed);
    QORUpdateContainer(plan.GetContainer());
    // First makes sure that the typed size was reached, as the places below are computed from the
    // solved geometry.
    EXPECT_NEAR(PlanScene::Get(size), typed, 1e-6);
    for (std::size_t i = 0; i < std::size(shares); ++i) {
      QORMathPoint2D place;
      notes[i]->GetPosition(place.x, place.y);
      EXPECT_LT(tips[i]->GetPoint(1).DistanceTo(getPlace(shares[i], 0)), 1e-5) << shares[i];
      // The share goes along with the edge, but the 300 beside it is a fixed distance and doesn't
      // grow with the radius.
      EXPECT_LT(place.DistanceTo(getPlace(shares[i], beside)), 1e-5) << "beside " << shares[i];
    }
  }
}

// A leech that was drawn by eye gets longer with its luff.
TEST(Ties, StayAtTheirPlaceOfASplineThatATypedLengthStretches) {
  const PlanScene plan;
  const PlanScene::Element tack = plan.Point({0, 0}), clew = plan.Point({3000, 0}), head = plan.Point({0, 8000}),
                           leech = plan.Spline(clew, {2200, 4000}, head);
  plan.Join(tack, clew);
  const QORICst_var luff = plan.Drive(CstLength, plan.Join(tack, head));
  // Both numbers are divided by the square of the span, so they don't change when the whole is
  // turned or scaled. The middle point (2200, 4000) is about 0.47 of the way along and 0.08 of its
  // length to the side.
  const auto getPlaceInIt = [&](const QORMathPoint2D& place) {  // along and beside the way from clew to head
    const QORMathVector2D span = plan.At(head) - plan.At(clew), way = place - plan.At(clew);
    return QORMathPoint2D(way * span / span.SquareNorm(), Cross(span, way) / span.SquareNorm());
  };
  std::vector<QORIDrwLeader_var> tips;
  std::vector<QORMathPoint2D> places;
  const IDMCurve2D_var curve = leech;
  double low, high;
  ASSERT_EQ(curve->GetParamExtents(&low, &high), S_OK);
  for (const double share : {0.1, 0.4, 0.8}) {
    // The range of the parameter is asked for and not taken to be 0 to 1.
    double parameter = low + share * (high - low);
    QORMathPoint2D place;
    curve->GetPointAtParam(1, &parameter, &place.x);
    tips.push_back(WriteNote(plan.view, place, leech));
    // Noted before any length is typed, and compared after both changes, so errors can't add up
    // unseen.
    places.push_back(getPlaceInIt(place));
  }
  QORUpdateContainer(plan.GetContainer());
  for (const double typed : {8800.0, 7000.0}) {
    luff->SetValue(typed);
    QORUpdateContainer(plan.GetContainer());
    for (std::size_t i = 0; i < tips.size(); ++i)
      EXPECT_LT(getPlaceInIt(tips[i]->GetPoint(1)).DistanceTo(places[i]), 1e-6) << i << " with " << typed;
  }
}

// As an older file may hold it: the commands refuse such ties.
TEST_F(TiesTest, BringNotesThatFollowEachOtherUpToDate) {
  const QORISpecObject_var other = scene.Add("DrwSimpleText");
  ASSERT_EQ(note->SetAssociativePosition(other, 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  // Makes the second tie through the factory of the other note and not by SetAssociativePosition,
  // which closes the ring: each note now follows the other.
  const QORIDrwAssociativityFactory_var factory = other;
  QORIDrwAssociativePosition_var tie;
  const auto out = tie.ReceiveAny();
  ASSERT_EQ(
      factory->CreateAssociativePosition({0, 0}, note, 1, AssDefaultBehavior, AssNearestPoint, out.iid, out.object),
      S_OK);
  Update();
  // In a ring neither note can wait until the other is done. The update has to come to an end all
  // the same and leave both notes and the tie marked as up to date.
  EXPECT_TRUE(QORISpecObject_var(note)->IsUpToDate(nullptr));
  EXPECT_TRUE(other->IsUpToDate(nullptr));
  EXPECT_TRUE(QORISpecObject_var(tie)->IsUpToDate(nullptr));
}

}  // namespace
