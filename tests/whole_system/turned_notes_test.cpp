// A view is laid out anew in its plane, or looks at the part from behind: what is tied to the part stays at its place.
#include <cmath>
#include <functional>
#include <iterator>
#include <optional>

#include "host/drawing/annotation_parts.h"
#include "host/features/copy_paste.h"
#include "host/features/undo.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// The largest distance at which two positions count as the same one, in the units of a view.
// FindCorner uses it to recognise a corner, and most checks on positions use it as a strict upper
// bound.
constexpr double tolerance = 1e-6;

// Takes corners 0 and 3 as the two ends of a diagonal, so halfway between them is the middle of
// the box. Unlike the anchor point, the middle doesn't depend on which side of the text is
// anchored, so it can be compared after a view is mirrored. A diagonal of 1 or less fails the
// test, since an empty box would make the comparison worthless.
QORMathPoint2D GetMiddle(const QORISpecObject_var& annotation) {
  QORMathPoint2D corners[4];
  QORIDrwAnnotationComponent_var(annotation)->GetTextBox(corners[0], corners[1], corners[2], corners[3]);
  EXPECT_GT(corners[0].DistanceTo(corners[3]), 1);
  return corners[0] + (corners[3] - corners[0]) / 2;
}

// Ties texts, symbols and leaders to the plate, notes where they are, turns the view and compares.
// Write and Stand make the annotations, Point adds a leader, and GetPlaces reduces each to a list
// of points that ExpectToTurn maps into the turned view. The helpers work on the inherited view
// and sheet at the time of the call, so a test that assigns another view to it redirects them all.
class TurnedNotes : public PartDimension {
 protected:
  // An annotation together with what was measured of it. The leader stays null for annotations
  // without one, such as a text that merely stands beside a hole, and GetPlaces then returns no
  // leader points.
  struct Note {
    const char* what;
    QORISpecObject_var feature;
    QORIDrwLeader_var leader = {};
    std::vector<QORMathPoint2D> places = {};  // before the view is turned
    // Empty when none of the anchor points on offer has the code that the leader reports.
    std::optional<QORMathPoint2D> start = {};
  };

  // Makes a connector to the cell of the part from which the item was drawn, within its body and
  // product. Passing the item itself as a target ties a note to the drawn line instead. Many tests
  // do both, because the two have to find their place again by different means.
  QORBaseUnknown_var Connect(const QORIDrawItem_var& item) const {
    const QORIBRepAccess_var access = QORFields(item).GetObject("Cell");
    return QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), item->GetProduct(), access->GetCell(),
                                                      access->GetBody(), view);
  }
  // Returns the first item that is a point, comes from a vertex of the part and lies at the place.
  // Curves fail the conversion to a point and are passed over. If nothing fits, the result is
  // null, so the caller must name a corner that the view shows at that moment.
  QORIDrawItem_var FindCorner(const QORMathPoint2D& place) const {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const IDMPoint2D_var point = item;
      QORMathPoint2D at;
      // GetPointData gets the address of x and fills in y as well, which relies on the two
      // coordinates lying next to each other in the point. It comes after the null check because
      // item may not be a point at all.
      if (point && item->GetVertex() && SUCCEEDED(point->GetPointData(&at.x)) && at.DistanceTo(place) < tolerance)
        return item;
    }
    return nullptr;
  }
  // The position that GetPosition reports later is that of the anchor, by default the upper left
  // corner. Tests that compare GetPosition can therefore use the place given here, whereas those
  // that compare GetPlaces get the middle of the text.
  QORISpecObject_var Write(const QORMathPoint2D& at, QORDrwAnchorPoint anchor = AnchorTopLeft) const {
    QORUnicodeString lines[] = {"Deburr"};
    const QORIDrwTextProperties_var text =
        QORDrwSimpleTextFactory(view).CreateFeatText(at.x, at.y, JustifyLeft, 5, 1, lines, nullptr);
    text->SetAnchorPoint(anchor);
    return text;
  }
  // Ties a new leader of the note to the target, and returns both under a label for messages. A
  // note may be passed more than once, and then has one leader for each call.
  Note Point(const char* what, const QORISpecObject_var& note, const QORMathPoint2D& at,
             const QORBaseUnknown_var& target) const {
    const QORIDrwLeader_var leader = AddLeader(note, at, target);
    // This sets a bend, not the end on the part: the tests go on to find GetPoint(1) at the place
    // that was pointed at. With an end at (31, 30) the bend is at (36, 38). It is tied to nothing
    // itself, so it shows whether the free points of a leader turn along.
    leader->SetPoint(1, at.x + 5, at.y + 8);
    return {what, note, leader};
  }
  // On that side of the surface.
  QORIDrwRough_var Stand(const QORMathPoint2D& place, const QORBaseUnknown_var& surface,
                         const QORMathVector2D& side) const {
    const QORUnicodeString texts[] = {"1.6", "", "", "", "", ""};
    const QORIDrwRough_var symbol =
        QORDrwRoughnessFactory(view).CreateDrwRoughness(place.x, place.y, 3.5, texts, 1, 1, 1);
    // Position and orientation are tied separately. The first keeps the foot on the surface, the
    // second makes the symbol stand square on it, and neither says on which of the two sides.
    EXPECT_EQ(symbol->SetAssociativePosition(surface, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    EXPECT_EQ(symbol->SetAssociativeOrientation(surface, AssNearestPoint), S_OK);
    symbol->Build();
    // The symbol must have been built before this, because its foot and angle are read from the
    // result. The note is a temporary one that only serves to call GetPlaces.
    const std::vector<QORMathPoint2D> stands = GetPlaces({"", symbol});
    // The product of the symbol's own upward direction and the wanted side is negative if it
    // stands on the wrong one. On a lower edge with the side (0, -1), a symbol that points to (0,
    // 1) gives -1 and is inverted. It has to be built again to show that.
    if ((stands[1] - stands[0]) * side < 0) symbol->InvertRough();
    symbol->Build();
    return symbol;
  }
  // Of a roughness symbol, where it stands, and a point above it.
  static std::vector<QORMathPoint2D> GetPlaces(const Note& note) {
    // A roughness symbol is measured by its foot and its direction, not by a text box. The
    // difference of the two points returned is a vector of length 1, so a product with another
    // unit vector is the cosine of the angle between them.
    if (QORIDrwRough_var(note.feature)) {
      const QORIDrwAnnotation_var symbol = note.feature;
      QORMathPoint2D foot;
      symbol->GetPosition(foot.x, foot.y);
      // The angle comes in degrees and counts counterclockwise. At 0 the second point lies above
      // the foot, at 90 it lies to the left, since (-sin 90, cos 90) is (-1, 0).
      const double radians = symbol->GetOrientation() * QORDegreeToRadian;
      return {foot, foot + QORMathVector2D(-std::sin(radians), std::cos(radians))};
    }
    // The order matters to the callers: index 0 is the middle of the text, and index i is point i
    // of the leader, so index 1 is its end on the part.
    std::vector<QORMathPoint2D> places = {GetMiddle(note.feature)};
    // Leader points are counted from 1. Without a leader the condition is false at once and the
    // middle remains the only place.
    for (int i = 1; note.leader && i <= note.leader->GetNbPoint(); ++i) places.push_back(note.leader->GetPoint(i));
    return places;
  }
  // Where the leader leaves the text, if that was chosen.
  static std::optional<QORMathPoint2D> FindStart(const Note& note) {
    int chosen = 0, second = 0;
    if (note.leader) note.leader->GetAnchor(chosen, second);
    std::optional<QORMathPoint2D> start;
    // The anchor points of the text and their codes come as two parallel lists, counted from 1.
    // The leader knows only the code of the one it uses, so the point is found by looking for that
    // code.
    QORListPtrQORMathPoint2D points;
    QORRawCollint codes;
    QORIDrwEltWithLeader_var(note.feature)->GetLeaderAnchorPoints(points, codes);
    for (int i = 1; i <= points.Size(); ++i)
      if (codes[i] == chosen) start = *points[i];
    // The points in the list are allocated one by one and belong to the caller. The one that was
    // found has been copied by value before they are deleted.
    for (const QORMathPoint2D* point : points) delete point;
    return start;
  }

  // The view's axes as they are.
  void ExpectToTurn(std::vector<Note> notes, const QORMathVector& right, const QORMathVector& up) const {
    // Everything is brought up to date first, so that the places recorded below are settled ones.
    // The notes are passed by value: what is recorded here doesn't reach the caller's notes,
    // though both refer to the same features.
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (Note& each : notes) {
      each.places = GetPlaces(each);
      each.start = FindStart(each);
    }
    // The plane that the view has on entry, built from the axes given. These must be the axes that
    // it really has, and its origin must be that of the part, or every expected place below would
    // be wrong.
    const QORMathPlane before({0, 0, 0}, right, up);
    // Each step goes over to the other side of the plane, since the product of the two axes
    // changes its sign from one row to the next, beginning with the first against the state on
    // entry. The last row restores the axes given, so a caller can go on as if the view had not
    // been touched.
    const struct {
      const char* how;
      QORMathVector x, y;
    } turns[] = {
        {"from behind", -right, up},  {"as it was", right, up},          {"from behind, upside down", right, -up},
        {"upside down", -right, -up}, {"from behind, lying", up, right}, {"as it was again", right, up}};
    for (const auto& [how, x, y] : turns) {
      const QORMathPlane plane({0, 0, 0}, x, y);
      ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      for (const Note& each : notes) {
        SCOPED_TRACE(testing::Message() << each.what << ", " << how);
        const std::vector<QORMathPoint2D> places = GetPlaces(each);
        // The comparison below runs over both lists by the same index, so a leader that has gained
        // or lost a point must end the check here.
        ASSERT_EQ(places.size(), each.places.size());
        // Where a point of the first layout belongs now: it is taken into space by the old plane
        // and projected onto the new one. With axes along x and y, (31, 30) becomes (-31, 30) from
        // behind, and (30, 31) when lying. Nothing is lost on the way, because all the planes
        // coincide and only their axes differ.
        const auto turn = [&](const QORMathPoint2D& point) {
          QORMathPoint2D turned;
          plane.Project(before.EvalPoint(point.x, point.y), turned.x, turned.y);
          return turned;
        };
        for (std::size_t i = 0; i < places.size(); ++i)
          EXPECT_LT(places[i].DistanceTo(turn(each.places[i])), tolerance) << i;
        const std::optional<QORMathPoint2D> start = FindStart(each);
        ASSERT_EQ(start.has_value(), each.start.has_value());
        if (start) {
          // The start must lie on the expected side of the text's middle, without having to be at
          // an exact place. If it was 10 to the right and 1 below, (-10, -1) is expected from
          // behind. A leader that still left on the right would give -100 + 1, which is less than
          // 0.
          EXPECT_GT((*start - places[0]) * (turn(*each.start) - places[0]), 0) << "its leader crosses the text";
        }
        QORIDrwAssociativeOrientation_var direction;
        QORIDrwAnnotation_var(each.feature)->GetAssociativeOrientation(direction);
        // Texts may move with the view but must not turn with it, not even when it is upside down.
        // Those whose orientation is tied to a surface are excepted, and so are roughness symbols,
        // which stand on their line.
        if (!direction && !QORIDrwRough_var(each.feature)) {
          EXPECT_EQ(QORIDrwAnnotation_var(each.feature)->GetOrientation(), 0) << "it is still read from below";
        }
      }
    }
  }
};

TEST_F(TurnedNotes, StayAtTheirPlacesOfAPlate) {
  // The places are points on the outlines as seen from above. The plate reaches from (0, 0) to
  // (100, 60), and the rim belongs to the left hole, which has its middle at (25, 30) and a radius
  // of 6.
  const QORIDrawItem_var rim = FindItem({31, 30}), side = FindItem({0, 20}), top = FindItem({50, 60});
  QORUnicodeString number = "7", datum = "A";
  const QORIDrwEltWithLeader_var balloon = QORDrwBalloonFactory(view).CreateBalloon(20, 60, 10, 80, number);
  EXPECT_EQ(balloon->GetLeader(1)->SetPointedElement(Connect(top)), S_OK);
  balloon->GetLeader(1)->SetAnchorPoint(4);  // to the right, below the middle
  const QORIDrwEltWithLeader_var letter = QORDrwDatumFeatureFactory(view).CreateDatumFeature(0, 15, -20, 15, datum);
  EXPECT_EQ(letter->GetLeader(1)->SetPointedElement(Connect(side)), S_OK);
  // The text begins 2 to the right of the rim. From behind it has to end 2 to the left of it: were
  // it still to begin at its anchor there, it would run back over the hole, and its middle would
  // be in the wrong place.
  const QORISpecObject_var beside = Write({33, 30}, AnchorMiddleLeft);
  // Within this test the name hides the length that is used for comparisons. ExpectToTurn is a
  // function of its own and still compares with that length.
  const QORIDrwGDT_var tolerance = QORDrwGDTFactory(view).CreateGDT(90, 60);
  constexpr int flatness = 2;
  tolerance->SetToleranceType(1, flatness);
  tolerance->SetTolerance(1, 0, "0.1", 0);
  tolerance->SetPosition(110, 75);
  const QORIDrwLeader_var end = QORIDrwEltWithLeader_var(tolerance)->GetLeader(1);
  EXPECT_EQ(end->SetPointedElement(Connect(top)), S_OK);
  QORIDrwCoordDimension_var coordinates;
  const QORBaseUnknown_var corner = FindCorner({100, 60});
  // The corner that is measured, and then the place for the coordinates.
  double pick[] = {100, 60}, place[] = {130, 80};
  ASSERT_EQ(QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(pick, corner, place, coordinates, 0), S_OK);
  const QORBaseUnknown_var hole = Connect(rim);
  EXPECT_EQ(QORIDrwAnnotation_var(beside)->SetAssociativePosition(hole, 0, 1, AssDefaultBehavior, AssNearestPoint),
            S_OK);
  // The calls of Point are made in the order of the list, before the first update in ExpectToTurn.
  // The last entry has no leader, so only the middle of its text is compared.
  ExpectToTurn({Point("a note that points at a hole", Write({60, 80}), {31, 30}, hole),
                Point("at the line of a side", Write({-50, 40}), {0, 20}, side),
                {"a balloon", balloon, balloon->GetLeader(1)},
                {"a datum", letter, letter->GetLeader(1)},
                {"a tolerance", tolerance, end},
                {"coordinates", coordinates, QORIDrwEltWithLeader_var(coordinates)->GetLeader(1)},
                {"a text beside a hole", beside}},
               {1, 0, 0}, {0, 1, 0});
}

// A break takes out what the part has there, from 45 to 60, and moves the rest 12 to the left. From behind there is
// nothing to take out.
TEST_F(TurnedNotes, StayAtTheirPlacesOfABrokenPlate) {
  QORDrawingServices::AddBreak(view, {45, 0}, {60, 0}, 0, -12);
  // The items have to be drawn with the break before they are looked up, because the second note
  // is placed at 70, where the moved part of the outline is now.
  Sheet::Update(view);
  const Note notes[] = {Point("before the break", Write({10, 80}), {10, 60}, Connect(FindItem({10, 60}))),
                        Point("behind it", Write({70, 80}), {70, 60}, Connect(FindItem({70, 60})))};
  // Updates before it compares, so a change of the plane only has to be followed by this call. The
  // ends stay on the upper edge, at a height of 60, in every case.
  const auto expectEnds = [&](const char* when, double first, double second) {
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_LT(notes[0].leader->GetPoint(1).DistanceTo({first, 60}), tolerance) << when;
    EXPECT_LT(notes[1].leader->GetPoint(1).DistanceTo({second, 60}), tolerance) << when;
  };
  expectEnds("as it was", 10, 70);
  // The way from the end of the leader to its text. The end moves by a different amount than a
  // plain mirroring would give, and this tells whether the text went along with it.
  const QORMathVector2D text = GetMiddle(notes[1].feature) - notes[1].leader->GetPoint(1);
  view->GetGenerationData()->SetPlane({{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}});
  // What is seen at 70 with the break lies at 70 + 12 = 82 on the part. As nothing is taken out
  // from behind, it appears at -82 and not at -70. The other note lies before the break, so 10
  // just becomes -10.
  expectEnds("from behind", -10, -82);
  // Mirrored, the text is as far to the left of the end as it was to the right, and at the same
  // height above it.
  EXPECT_LT((GetMiddle(notes[1].feature) - notes[1].leader->GetPoint(1) - QORMathVector2D(-text.x, text.y)).Norm(),
            tolerance);
  view->GetGenerationData()->SetPlane({});
  expectEnds("as it was again", 10, 70);
}

// The updates that follow the turns belong to no step.
TEST_F(TurnedNotes, AreWhereTheyWereWhenTwoStepsAreUndoneAtOnce) {
  const Note notes[] = {Point("at a side", Write({60, 80}), {20, 60}, Connect(FindItem({20, 60}))),
                        Point("at a hole", Write({40, -20}), {31, 30}, FindItem({31, 30}))};
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // Recorded once, after the update. Both rounds below must come back to these same places.
  const std::vector<QORMathPoint2D> before[] = {GetPlaces(notes[0]), GetPlaces(notes[1])};
  // Turns the view within its own plane. The upward axis is the other one turned by 90 degrees:
  // (0.6, 0.8) gives (-0.8, 0.6), and (-1, 0) gives (0, -1), which is upside down and not from
  // behind. The update comes after the commit, so what it does to the notes is not part of the
  // step.
  const auto turn = [this](const QORMathVector& right) {
    QORUndoManager::Begin();
    view->GetGenerationData()->SetPlane({{0, 0, 0}, right, {-right.y, right.x, 0}});
    QORUndoManager::Commit();
    QORUpdateContainer(sheet.GetContainer());
  };
  // Here the update is inside the step, unlike in turn. The radius grows from 6 to 8, which moves
  // the rim under the second note from 31 to 33, and the step itself has to undo that.
  const auto widen = [this] {
    QORUndoManager::Begin();
    Plate::SetDiameter(plate.left, 16);
    QORUpdateContainer(sheet.GetContainer());
    QORUndoManager::Commit();
  };
  for (const bool isPartChanged : {true, false}) {
    SCOPED_TRACE(isPartChanged ? "a change and a turn" : "two turns");
    isPartChanged ? widen() : turn({0.6, 0.8, 0});
    turn({-1, 0, 0});
    // There is no update between the two, so the notes never see the state in the middle. They
    // have to get from the last layout back to the first in one go.
    QORUndoManager::Undo();
    QORUndoManager::Undo();
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const int note : {0, 1}) {
      const std::vector<QORMathPoint2D> places = GetPlaces(notes[note]);
      for (std::size_t i = 0; i < places.size(); ++i)
        EXPECT_LT(places[i].DistanceTo(before[note][i]), tolerance) << notes[note].what << ", " << i;
    }
  }
}

// What else a step does may put the notes on record before they turn. The updates belong to no step.
TEST_F(TurnedNotes, TurnOnceWhenAStepThatDidMoreIsUndoneAndRedone) {
  // One note is tied to the face behind a line, the other to a drawn line itself, so that both
  // ways are undone and redone.
  const Note notes[] = {Point("at a side", Write({60, 80}), {20, 60}, Connect(FindItem({20, 60}))),
                        Point("at a hole", Write({40, -20}), {31, 30}, FindItem({31, 30}))};
  const QORIDftViewMakeUp_var makeUp = view;
  const QORIDrwAnnotation_var text = notes[0].feature;
  // Each change is made in the same step as the turn, once before it and once after it. That makes
  // 12 rounds, all of them starting from the same state.
  const struct {
    const char* what;
    std::function<void()> change;
  } changes[] = {{"moves the view", [&] { makeUp->SetPosition(70, 50); }},
                 {"scales it", [&] { makeUp->SetScale(2); }},
                 {"lays it askew", [&] { makeUp->SetAngle(0.3); }},
                 {"moves a note", [&] { text->SetPosition(80, 90); }},
                 {"turns a note", [&] { text->SetOrientation(30); }},
                 {"changes the part", [&] { Plate::SetDiameter(plate.left, 16); }}};
  // Joins the places of both notes in one list, those of the first in front, so index 0 is the
  // middle of the first text.
  const auto updateAndGetPlaces = [&] {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    std::vector<QORMathPoint2D> places = GetPlaces(notes[0]);
    std::ranges::copy(GetPlaces(notes[1]), std::back_inserter(places));
    return places;
  };
  const auto expectPlaces = [&](const char* when, const std::vector<QORMathPoint2D>& wanted) {
    const std::vector<QORMathPoint2D> places = updateAndGetPlaces();
    ASSERT_EQ(places.size(), wanted.size());
    for (std::size_t i = 0; i < places.size(); ++i)
      EXPECT_LT(places[i].DistanceTo(wanted[i]), tolerance) << when << ", " << i;
  };
  // Taken once for all the rounds. This works only because each round ends with its step undone
  // and the notes updated.
  const std::vector<QORMathPoint2D> before = updateAndGetPlaces();
  for (const auto& [what, change] : changes)
    for (const bool isTurnedFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << what << (isTurnedFirst ? " after" : " before") << " the turn");
      QORUndoManager::Begin();
      if (!isTurnedFirst) change();
      // The same plane with its axes turned. The point (20, 60) on the upper edge goes to (0.6 *
      // 20 + 0.8 * 60, -0.8 * 20 + 0.6 * 60), which is (60, 20).
      view->GetGenerationData()->SetPlane({{0, 0, 0}, {0.6, 0.8, 0}, {-0.8, 0.6, 0}});
      if (isTurnedFirst) change();
      QORUndoManager::Commit();
      const std::vector<QORMathPoint2D> turned = updateAndGetPlaces();
      // Makes sure that the step has really moved the text. Otherwise the comparisons after undo
      // and redo would pass without showing anything.
      EXPECT_GT(turned[0].DistanceTo(before[0]), 10);
      QORUndoManager::Undo();
      expectPlaces("undone", before);
      QORUndoManager::Redo();
      expectPlaces("redone", turned);
      // The state changes three times before the next update. The notes must depend on where the
      // undoing ends, and not on having been updated at each stage. It also leaves everything as
      // the next round expects it.
      QORUndoManager::Undo();
      QORUndoManager::Redo();
      QORUndoManager::Undo();
      expectPlaces("undone without updates on the way", before);
    }
}

// Copies into a view that looks the same way and into one from behind, and then treats the copies
// like notes made there: they have to turn with their new view and follow changes of the part.
TEST_F(TurnedNotes, StayAtTheirPlacesInTheViewThatTheyAreCopiedTo) {
  QORIDrwCoordDimension_var coordinates;
  const QORBaseUnknown_var corner = FindCorner({100, 60});
  double pick[] = {100, 60}, place[] = {130, 80};
  ASSERT_EQ(QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(pick, corner, place, coordinates, 0), S_OK);
  const Note notes[] = {Point("a note that points at a side", Write({60, 80}), {20, 60}, Connect(FindItem({20, 60}))),
                        Point("at a hole", Write({40, -20}), {31, 30}, Connect(FindItem({31, 30}))),
                        Point("at the line of a hole", Write({90, -20}), {80, 30}, FindItem({80, 30})),
                        {"coordinates", coordinates, QORIDrwEltWithLeader_var(coordinates)->GetLeader(1)}};
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // The factor for the horizontal axis of the new view, and so also for the x of each expected
  // place. With -1 the end at (20, 60) is expected at (-20, 60).
  for (const double right : {1, -1}) {
    SCOPED_TRACE(right);
    // Assigned to the member, because ExpectToTurn turns whatever view is there. The notes that
    // are copied stay in the first view, which isn't turned in this test.
    view = sheet.Show(plate.GetRoot(), {{0, 0, 0}, {right, 0, 0}, {0, 1, 0}});
    std::vector<Note> copies;
    for (const Note& each : notes) {
      ASSERT_EQ(QORClipboard::Copy({each.feature}), S_OK);
      // The list of what was pasted is counted from 1. One feature was copied, so its copy is the
      // first entry.
      const QORISpecObject_var copy = QORClipboard::Paste(view)[1];
      copies.push_back({each.what, copy, QORIDrwEltWithLeader_var(copy)->GetLeader(1)});
      const std::vector<QORMathPoint2D> places = GetPlaces(each), there = GetPlaces(copies.back());
      ASSERT_EQ(there.size(), places.size());
      for (std::size_t i = 0; i < places.size(); ++i)
        EXPECT_LT(there[i].DistanceTo({right * places[i].x, places[i].y}), tolerance) << each.what << ", " << i;
    }
    // The axes are those of the new view, not of the one that was copied from. The last turn
    // brings it back to them, which the check below relies on.
    ExpectToTurn(copies, {right, 0, 0}, {0, 1, 0});
    // Shows that the copy is still tied to the hole. Its end was at (31, 30), level with the
    // middle, and goes up by 5 with it, to (31, 35), or to (-31, 35) from behind.
    Plate::MoveHole(plate.left, 25, 35);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_LT(copies[1].leader->GetPoint(1).DistanceTo({right * 31, 35}), tolerance);
    // The hole goes back, because the second round compares new copies with the same first notes.
    Plate::MoveHole(plate.left, 25, 30);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  }
}

// An upright edge at the left end, which the view from above shows as a corner.
TEST_F(TurnedNotes, RoughnessSymbolsStandOnThePartInTheViewThatTheyAreCopiedTo) {
  // Kept as the view to paste into, since the symbol is made in a front view that takes its place
  // in the member.
  const QORIView_var top = view;
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORUnicodeString texts[] = {"", "1.6", "", "", "", ""};
  const QORIDrwAnnotation_var symbol = QORDrwRoughnessFactory(view).CreateDrwRoughness(0, 5, 3.5, texts, 1, 1, 1);
  const QORBaseUnknown_var side = FindItem({0, 5});
  ASSERT_EQ(symbol->SetAssociativePosition(side, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  ASSERT_EQ(symbol->SetAssociativeOrientation(side, AssNearestPoint), S_OK);
  ASSERT_EQ(QORClipboard::Copy({symbol}), S_OK);
  const Note copy = {"a copy", QORClipboard::Paste(top)[1]};
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORMathPoint2D place = GetPlaces(copy)[0];
  // From the front, the upright edges at both ends of the plate's left side lie behind each other
  // in one line. From above they are the corners (0, 0) and (0, 60), and the copy may stand on
  // either of them.
  EXPECT_LT(std::min(place.DistanceTo({0, 0}), place.DistanceTo({0, 60})), tolerance) << place.x << ' ' << place.y;
}

// A copy must be tied to the view that it is in. If it still listened to the view that it came
// from, it would move when that one is turned.
TEST_F(TurnedNotes, CopiesDontTurnWithTheFirstView) {
  const Note notes[] = {Point("a note that points at a side", Write({60, 80}), {20, 60}, Connect(FindItem({20, 60}))),
                        Point("at a hole", Write({40, -20}), {31, 30}, Connect(FindItem({31, 30}))),
                        Point("at the line of a hole", Write({90, -20}), {80, 30}, FindItem({80, 30}))};
  const QORIView_var alike = sheet.Show(plate.GetRoot(), {}), front = sheet.Show(plate.GetRoot(), Sheet::Front());
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  std::vector<Note> copies;
  for (const Note& each : notes) {
    ASSERT_EQ(QORClipboard::Copy({each.feature}), S_OK);
    // Not constant, because the end is changed for the front view below. Each copy takes the list
    // as it is when it is pasted, so the first one keeps the unchanged places.
    std::vector<QORMathPoint2D> places = GetPlaces(each);
    const auto paste = [&](const QORIView_var& there) {
      const QORISpecObject_var copy = QORClipboard::Paste(there)[1];
      copies.push_back({each.what, copy, QORIDrwEltWithLeader_var(copy)->GetLeader(1), places});
    };
    paste(alike);
    // Only the end differs. The text and the bend are expected at the same coordinates in the
    // front view as in the first one.
    places[1].y = 0;  // the leader ends on the lower edge of the plate, which the front view shows there
    paste(front);
  }
  // Turns the view that was copied from, and no other. The copies are compared with the places
  // recorded before this.
  view->GetGenerationData()->SetPlane({{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (const Note& each : copies) {
    const std::vector<QORMathPoint2D> places = GetPlaces(each);
    ASSERT_EQ(places.size(), each.places.size());
    for (std::size_t i = 0; i < places.size(); ++i)
      EXPECT_LT(places[i].DistanceTo(each.places[i]), tolerance) << each.what << ", " << i;
  }
}

// Whichever of them arrives first.
TEST_F(TurnedNotes, GoIntoAnotherDrawingTogetherWithTheDimensionThatTheyPointAt) {
  const QORIDrwDimDimension_var length = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  const QORISpecObject_var note = Write({60, 80});
  // Both calls add a leader to the same note, so the first end belongs to its leader 1 and the
  // second to its leader 2. The order is used again when the copy is checked.
  const QORMathPoint2D ends[] = {Point("at the dimension", note, {50, -5}, length).leader->GetPoint(1),
                                 Point("at the side", note, {60, 60}, FindItem({60, 60})).leader->GetPoint(1)};
  for (const bool isNoteFirst : {false, true}) {
    SCOPED_TRACE(isNoteFirst);
    // A new drawing for each round, so the copy of the round before can't be found in its place.
    const Sheet other;
    const QORIView_var behind = other.Show(plate.GetRoot(), {{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}});
    // Only the order on the clipboard differs. With the note in front, the dimension that it
    // points at has not been pasted yet when the note arrives.
    ASSERT_EQ(isNoteFirst ? QORClipboard::Copy({note, length}) : QORClipboard::Copy({length, note}), S_OK);
    QORClipboard::Paste(behind);
    ASSERT_EQ(QORUpdateContainer(other.GetContainer()), S_OK);
    QORListValQORBaseUnknown_var notes;
    other.GetContainer()->ListMembers("QORIDrwSimpleText", notes);
    // The note is looked up by its type, because its place among the pasted features depends on
    // the order. Exactly one must be there: neither lost nor pasted again along with the
    // dimension.
    ASSERT_EQ(notes.Size(), 1);
    const QORIDrwEltWithLeader_var copy = notes[1];
    // Seen from behind, each end has the opposite x and the same height. For the side that is (60,
    // 60) becoming (-60, 60).
    for (const int i : {0, 1})
      EXPECT_LT(copy->GetLeader(i + 1)->GetPoint(1).DistanceTo({-ends[i].x, ends[i].y}), tolerance) << i;
  }
}

// Coordinates in space belong to the part, so they must not change their sign when the view does.
// They are read from two copies that come to look from behind in different ways.
TEST_F(TurnedNotes, CopiedCoordinatesInSpaceStayTrueFromBehind) {
  QORIDrwCoordDimension_var coordinates;
  const QORBaseUnknown_var corner = FindCorner({100, 60});
  double pick[] = {100, 60}, place[] = {130, 80};
  // The last argument is 1 here and 0 in the other tests. The value is then read with
  // GetCoordinates3D.
  ASSERT_EQ(QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(pick, corner, place, coordinates, 1), S_OK);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  ASSERT_EQ(QORClipboard::Copy({coordinates}), S_OK);
  const QORMathPlane fromBehind({0, 0, 0}, {-1, 0, 0}, {0, 1, 0});
  const QORIView_var views[] = {sheet.Show(plate.GetRoot(), {}), sheet.Show(plate.GetRoot(), fromBehind)};
  QORIDrwCoordDimension_var copies[2];
  for (const int i : {0, 1}) copies[i] = QORClipboard::Paste(views[i])[1];
  // The first copy arrives in a view that looks the same way and is turned afterwards. The second
  // was pasted into a view that already looked from behind.
  views[0]->GetGenerationData()->SetPlane(fromBehind);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // The plate gets 10 longer, so the corner moves from (100, 60) to (110, 60). The copies have to
  // work out their values anew, and can't pass with those they were made with.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 110, 0, 1, 110, 60, 1, 0, 60});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (const QORIDrwCoordDimension_var& each : copies) {
    double x = 0, y = 0, z = 0;
    each->GetCoordinates3D(x, y, z);
    // The expected x is 110 in both, although the views show the corner at -110.
    EXPECT_EQ(QORMathPoint(x, y, z), QORMathPoint(110, 60, 0));
  }
}

// However far it turns at once, and whichever way its edges run.
TEST_F(TurnedNotes, RoughnessSymbolsStayOutsideOfAPlate) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  // The items are looked up in a view of the assembly, so that the symbols are tied to the plate
  // as a component and follow its moves.
  view = sheet.Show(root, {});
  // A point on each of the four sides, and the direction that leads away from the material there.
  // It is in the axes of the part and is carried along with the component below.
  const struct {
    QORMathPoint2D place;
    QORMathVector outwards;
  } sides[] = {{{20, 60}, {0, 1, 0}}, {{20, 0}, {0, -1, 0}}, {{0, 20}, {-1, 0, 0}}, {{100, 20}, {1, 0, 0}}};
  std::vector<QORIDrwAnnotation_var> symbols;
  for (const auto& [place, outwards] : sides)
    symbols.emplace_back(Stand(place, FindItem(place), {outwards.x, outwards.y}));
  // The tilted axis has the length 1 and leaves the plane of the plate a little, so the sides are
  // seen foreshortened but still in order.
  const QORMathVector x(1, 0, 0), y(0, 1, 0), tilted(0, 0.96, 0.28);
  const struct {
    const char* how;
    QORMathVector right, up;  // of the view
    QORMathVector axis;       // that the component has turned about
    double degrees;
    bool isMirrored = false;  // upper and lower side of the plate have changed places
  } turns[] = {{"as it was", x, y, x, 0},
               {"mirrored", x, y, x, 0, true},
               {"the component from behind", x, y, x, 180, true},
               {"the component turned", x, y, {0, 0, 1}, 130, true},
               {"and not mirrored", x, y, {0, 0, 1}, 250},
               {"in a tilted view", x, tilted, x, 0},
               {"that looks from the other side", -x, {0, 0.96, -0.28}, x, 0},
               {"upside down", x, -tilted, x, 0, true}};
  for (const auto& turn : turns) {
    SCOPED_TRACE(turn.how);
    // The axis goes through the middle of the plate, so it turns on the spot and its sides change
    // places.
    const QORMathTransformation position =
        QORMathTransformation::Rotation(QORMathLine({50, 30, 0}, turn.axis), turn.degrees * QORDegreeToRadian);
    // Mirrored, the outline begins at the upper side: first is 60 and last is 0. The plate covers
    // the same area, but the side that was drawn first now lies at 60, and the outline runs round
    // the other way.
    const double first = turn.isMirrored ? 60 : 0, last = 60 - first;
    QORFields(plate.pad).SetReals("Profile", {0, first, 1, 100, first, 1, 100, last, 1, 0, last});
    QORProductBuilder::Move(component, position);
    // The outline, the component and the view all change before a single update, so the symbols
    // get no stage in between to go by.
    view->GetGenerationData()->SetPlane({{0, 0, 0}, turn.right, turn.up});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (std::size_t i = 0; i < symbols.size(); ++i) {
      const std::vector<QORMathPoint2D> stands = GetPlaces({"", symbols[i]});
      // The expected direction takes the same way as the side: first it is mirrored within the
      // part, where only y changes, and then turned with the component. The reverse order would
      // give another direction.
      QORMathVector outwards = sides[i].outwards;
      if (turn.isMirrored) outwards.y *= -1;
      outwards = position * outwards;
      // The direction is projected onto the axes of the view. In a tilted view, (0, 1, 0) projects
      // to a length of 0.96, so the product can't reach 1 there. A limit of 0.9 allows for that,
      // while a symbol that is inverted or lies along the line fails.
      EXPECT_GT((stands[1] - stands[0]) * QORMathVector2D(outwards * turn.right, outwards * turn.up), 0.9) << i;
    }
  }
}

// A component that turns by itself, also when it turns over, or is exchanged for its mirror image.
TEST_F(TurnedNotes, NotesStayBesideTheirPlaceOfAComponent) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  // The mirror image of the plate: each x of the outline, the holes and the slot is 100 minus that
  // of the other plate, such as 75 for 25. The features are made in the same order, so each
  // element has its counterpart.
  const Plate leftHand;
  QORFields(leftHand.pad).SetReals("Profile", {100, 0, 1, 0, 0, 1, 0, 60, 1, 100, 60});
  Plate::MoveHole(leftHand.left, 75, 30);
  Plate::MoveHole(leftHand.right, 30, 30);
  constexpr int remove = 1;
  QORPartBuilder::AddPad(plate.tool, {}, {40, 5, 1, 50, 5, 2, 55, 10, 50, 15, 1, 40, 15, 2, 35, 10, 40, 5}, 10, remove);
  QORPartBuilder::AddPad(leftHand.tool, {}, {60, 5, 1, 50, 5, 2, 45, 10, 50, 15, 1, 60, 15, 2, 65, 10, 60, 5}, 10,
                         remove);
  view = sheet.Show(root, {});
  // The elements and places are those of the first plate, in its position before it is moved. One
  // place lies on the plate and not outside, so the side of the line matters too.
  const struct {
    const char* what;
    QORBaseUnknown_var element;
    QORMathPoint2D place;
  } all[] = {{"above the upper side", FindItem({20, 60}), {20, 64}},
             {"below the lower side", FindItem({20, 0}), {20, -4}},
             {"left of the plate", FindItem({0, 20}), {-4, 20}},
             {"right of the plate", FindItem({100, 20}), {104, 20}},
             {"on the plate", FindItem({100, 40}), {96, 40}},
             {"at a corner", FindCorner({100, 60}), {103, 67}},
             {"at a hole", FindItem({31, 30}), {30, 38}},
             {"at the first end of a slot", FindItem({35, 10}), {31, 17}},
             {"at the last end of a slot", FindItem({55, 10}), {57, 18}}};
  std::vector<std::pair<QORIDrwAnnotation_var, QORMathPoint2D>> notes;
  // All nine places are used twice, once for each way of tying the text. The notes of the second
  // way follow those of the first, so i modulo 9 gives the place that a note belongs to.
  for (const QORAssProjectingMode mode : {AssNearestPoint, AssLocalOffsets})
    for (const auto& [what, element, place] : all) {
      notes.emplace_back(Write(place), place);
      ASSERT_EQ(notes.back().first->SetAssociativePosition(element, 0, 1, AssDefaultBehavior, mode), S_OK) << what;
    }
  const struct {
    QORMathVector axis;
    double degrees;
    bool isLeftHand = false;
  } turns[] = {{{1, 0, 0}, 180},     {{0, 0, 1}, 200},      {{0, 1, 0}, 180},           {{0, 0, 1}, 90}, {{1, 0, 0}, 0},
               {{1, 0, 0}, 0, true}, {{0, 0, 1}, 90, true}, {{0.6, 0.8, 0}, 180, true}, {{0, 0, 1}, 30}};
  for (const auto& [axis, degrees, isLeftHand] : turns) {
    SCOPED_TRACE(testing::Message() << degrees << (isLeftHand ? " degrees, left hand" : " degrees"));
    const QORMathTransformation position =
        QORMathTransformation::Rotation({{50, 30, 0}, axis}, degrees * QORDegreeToRadian);
    // Both parts have the same elements, so the component is exchanged by pointing it at the other
    // root. The move and the exchange reach the notes in the same update.
    const QORIProduct_var part = (isLeftHand ? leftHand : plate).GetRoot();
    QORFields(component).SetObject("Reference", part);
    QORProductBuilder::Move(component, position);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (std::size_t i = 0; i < notes.size(); ++i) {
      const auto& [note, place] = notes[i];
      QORMathPoint2D now;
      note->GetPosition(now.x, now.y);
      // The view looks straight down with its origin at that of the assembly, so a position in it
      // is also a point in space. Undoing the move of the component tells where the text is on the
      // part, and one expected place does for all the turns.
      const QORMathPoint inPart = position.Inverse() * QORMathPoint(now.x, now.y, 0);
      // On the mirror image a note that belongs at x lies at 100 - x, which is converted back. A
      // text expected at 20 is found at 80 there.
      EXPECT_LT(place.DistanceTo({isLeftHand ? 100 - inPart.x : inPart.x, inPart.y}), tolerance)
          << all[i % std::size(all)].what << (i < std::size(all) ? "" : ", by its way from there");
    }
  }
}

// The plate is as long as before on both sides of the axis that it turns about.
TEST_F(TurnedNotes, NotesGoAlongWithAComponentWhoseCutLooksTheSame) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, Sheet::Front());  // before the holes
  // The cut runs at a depth of 5, which is also where the axis of the turns lies. After half a
  // turn the view shows the same outline again, from 0 to 100, and doesn't betray that the side
  // under the notes has gone to the other end.
  Sheet::Cut(view, {-20, 5, 120, 5});
  const QORIDrawItem_var lower = FindItem({20, 0});
  std::vector<Note> notes = {Point("at its line", Write({10, -20}), {20, 0}, lower),
                             Point("at its face", Write({10, -30}), {20, 0}, Connect(lower))};
  // A text is tied to the line and another one to the face behind it, just like the two leaders.
  for (const QORBaseUnknown_var& side : {QORBaseUnknown_var(lower), Connect(lower)}) {
    const QORISpecObject_var beside = Write({20, -4});
    ASSERT_EQ(QORIDrwAnnotation_var(beside)->SetAssociativePosition(side, 0, 1, AssDefaultBehavior, AssNearestPoint),
              S_OK);
    notes.push_back({"beside it", beside});
  }
  // Leaders are judged by their end on the part. Texts without one are judged by their own
  // position.
  const auto getPlace = [](const Note& note) {
    if (note.leader) return note.leader->GetPoint(1);
    QORMathPoint2D place;
    QORIDrwAnnotation_var(note.feature)->GetPosition(place.x, place.y);
    return place;
  };
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORMathLine upright({50, 5, 0}, QORMathVector(0, 0, 1));
  for (const double degrees : {180, 0, 180}) {
    QORProductBuilder::Move(component, QORMathTransformation::Rotation(upright, degrees * QORDegreeToRadian));
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const Note& note : notes) {
      // Half a turn about x = 50 takes 20 to 80, and at 0 degrees it is 20 again. The height
      // doesn't change: 0 for the ends of leaders, -4 for the texts below the line.
      const QORMathPoint2D wanted(degrees == 0 ? 20 : 80, note.leader ? 0 : -4);
      EXPECT_LT(getPlace(note).DistanceTo(wanted), tolerance) << note.what << ", " << degrees;
    }
  }
}

// Each step alone would leave open which side of the line was meant. A round bar looks the same all the time.
TEST_F(TurnedNotes, NotesBesideABarComeBackWhenItTurnsOnceAboutItself) {
  // One plane lies across the x axis, for a bar that is extruded along it. The other contains the
  // axis, for a shaft that is turned about it. Both bars therefore lie level in the front view.
  const QORMathPlane across({0, 0, 0}, {0, 1, 0}, {0, 0, 1}), along({0, 0, 0}, {0, 1, 0}, {1, 0, 0});
  QORDocument *const square = QORPartBuilder::CreatePart("Bar"), *const round = QORPartBuilder::CreatePart("Shaft");
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(square), across, {-15, -15, 1, 15, -15, 1, 15, 15, 1, -15, 15}, 90);
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(round), along,
                           {0, 0, 1, 15, 0, 1, 15, 50, 2, 25, 60, 15, 70, 1, 15, 90, 1, 0, 90}, QOR2PI);
  const struct {
    const char* what;
    QORDocument* part;
    QORMathPoint2D top;
  } sides[] = {{"square", square, {20, 15}}, {"round", round, {20, 15}}, {"its bead", round, {60, 25}}};
  for (const auto& [what, part, top] : sides) {
    SCOPED_TRACE(what);
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                          component = QORProductBuilder::AddInstance(root, part);
    view = sheet.Show(root, Sheet::Front());
    // Outside and inside of the upper line, then inside and outside of the lower one. With the
    // line at 15 these are the heights 19, 11, -11 and -19.
    const QORMathPoint2D places[] = {{top.x, top.y + 4}, {top.x, top.y - 4}, {top.x, 4 - top.y}, {top.x, -4 - top.y}};
    std::vector<QORIDrwAnnotation_var> notes;
    for (const QORMathPoint2D& place : places) {
      // The sign of the height tells which line is meant, as the inner places lie between the
      // lines but still on their own half.
      const QORBaseUnknown_var side = FindItem({top.x, place.y > 0 ? top.y : -top.y});
      notes.emplace_back(Write(place));
      ASSERT_EQ(notes.back()->SetAssociativePosition(side, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    }
    for (const double degrees : {0, 120, 240, 360}) {
      const QORMathLine itself({0, 0, 0}, QORMathVector(1, 0, 0));
      QORProductBuilder::Move(component, QORMathTransformation::Rotation(itself, degrees * QORDegreeToRadian));
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      // After 120 or 240 degrees the edges of the square bar are drawn elsewhere, so its notes
      // have no fixed place to compare until the full turn. The round one is compared at every
      // step.
      if (part == square && degrees != 360) continue;
      for (std::size_t i = 0; i < notes.size(); ++i) {
        QORMathPoint2D now;
        notes[i]->GetPosition(now.x, now.y);
        EXPECT_LT(now.DistanceTo(places[i]), tolerance) << i << ", " << degrees;
      }
    }
  }
}

// From the front, some of the part is seen just where it was seen from above. Then the view looks from behind.
TEST_F(TurnedNotes, NotesStayBesideWhatLooksTheSameFromAnotherSide) {
  std::vector<QORIDrwAnnotation_var> notes;
  // One text for each item of the view, all at the same place, so they are at very different
  // distances from what they are tied to.
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    notes.push_back(Write({80, 5}));
    ASSERT_EQ(notes.back()->SetAssociativePosition(item, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  }
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  std::vector<double> heights[2];
  for (const double right : {1, -1}) {
    // Both planes have z as their upward axis, and only the horizontal one is reversed. A text may
    // thus change its x, but has to keep its height.
    ASSERT_EQ(view->GetGenerationData()->SetPlane({{0, 0, 0}, {right, 0, 0}, {0, 0, 1}}), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    for (const QORIDrwAnnotation_var& note : notes) {
      QORMathPoint2D at;
      note->GetPosition(at.x, at.y);
      // Heights from the front go into the first list, those from behind into the second, both in
      // the order of the notes.
      heights[right < 0].push_back(at.y);
    }
  }
  for (std::size_t i = 0; i < notes.size(); ++i) EXPECT_NEAR(heights[1][i], heights[0][i], tolerance) << i;
}

// The component is moved and leans at once: the rim of its hole is drawn as a circle, an ellipse or a line.
TEST_F(TurnedNotes, NotesBesideAHoleStayBesideIt) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, {});
  const QORMathPoint2D middle(25, 30);
  // Directions from the middle of the hole. There is none downwards.
  const QORMathVector2D sides[] = {{1, 0}, {-1, 0}, {0, 1}};
  const QORIDrawItem_var rim = FindItem({31, 30});
  struct Beside {
    QORIDrwAnnotation_var note;
    QORMathVector2D side;
    double gap;  // to the rim
  };
  std::vector<Beside> all;
  for (const QORBaseUnknown_var& hole : {QORBaseUnknown_var(rim), Connect(rim)})
    for (const QORMathVector2D& side : sides)
      for (const double gap : {0, 2}) {
        // At a gap of 0 the text stands on the rim, at 6 from the middle, and at a gap of 2
        // outside of it. To the right these are (31, 30) and (33, 30).
        all.push_back({Write(middle + (6 + gap) * side), side, gap});
        ASSERT_EQ(all.back().note->SetAssociativePosition(hole, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
      }
  const QORMathVector x(1, 0, 0), y(0, 1, 0);
  const std::pair<QORMathVector, double> turns[] = {{x, 0}, {x, 30}, {y, 60}, {x, 60}, {y, 0}, {x, 90}};
  QORMathVector way;
  for (const auto& [axis, degrees] : turns) {
    // The component goes 40 further in each round while it leans, so staying put and following
    // only one of the two both fail.
    way.x += 40;
    SCOPED_TRACE(testing::Message() << degrees << " degrees about " << (axis == x ? "x, " : "y, ") << way.x);
    const double radians = degrees * QORDegreeToRadian;
    const QORMathTransformation turn = QORMathTransformation::Rotation({{25, 30, 0}, axis}, radians);
    // The turn is applied first, about the middle of the hole, and then the shift. The middle
    // therefore lies exactly at its old place plus the way.
    QORProductBuilder::Move(component, QORMathTransformation({}, way) * turn);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [note, side, gap] : all) {
      QORMathPoint2D now;
      note->GetPosition(now.x, now.y);
      // A circle that leans is seen as an ellipse: it keeps its radius along the axis of the turn
      // and shrinks across it. At 60 degrees about y it is 6 * cos 60 = 3 to the sides and still 6
      // upwards.
      const double radius = (side.y == 0) == (axis == x) ? 6 : 6 * std::cos(radians);
      if (degrees == 90 && side.y != 0) break;  // the line has no such side
      const QORMathPoint2D wanted = middle + QORMathVector2D(way.x, 0) + (radius + gap) * side;
      EXPECT_LT(now.DistanceTo(wanted), tolerance) << side.x << ", " << side.y << ", " << gap;
    }
  }
}

// A part may lie far from the origin of the view, as that of an aircraft does. Looking from elsewhere, that origin is
// another one.
TEST_F(TurnedNotes, TextsStayBesideWhatTheyPointAtWhereThatIsSeenAslant) {
  const QORIDrawItem_var side = FindItem({60, 0});
  const QORIDrwDimDimension_var width = Create(DrwDimLength, {{{60, 0}}}, {50, -20});
  const Note notes[] = {Point("a line", Write({80, -15}), {60, 0}, side),
                        Point("a connector", Write({80, -25}), {60, 0}, Connect(side)),
                        Point("a hole", Write({40, 80}), {31, 30}, FindItem({31, 30})),
                        Point("a dimension", Write({80, -35}), {60, -20}, width)};
  // The way from the end of the leader to the text. It is what has to be kept here, as both of
  // them change their coordinates a lot.
  const auto findWay = [](const Note& note) {
    QORMathPoint2D text;
    QORIDrwAnnotation_var(note.feature)->GetPosition(text.x, text.y);
    return text - note.leader->GetPoint(1);
  };
  QORUpdateContainer(sheet.GetContainer());
  std::vector<QORMathVector2D> ways;
  for (const Note& note : notes) ways.push_back(findWay(note));
  constexpr double nearly = 10;  // the value of a dimension finds its own place
  // With this origin the point at x = 60 is drawn at 12060. A text that went by the old
  // coordinates would be left thousands of units behind.
  const QORMathPoint station(-12000, 0, 0);
  for (const QORMathPlane& plane :
       {QORMathPlane(station, {1, 0, 0}, {0, 0.8, 0.6}), Sheet::Front(), QORMathPlane(station, {1, 0, 0}, {0, 1, 0}),
        QORMathPlane({}, {0.8, 0, 0.6}, {0, 1, 0}), Sheet::Top()}) {
    view->GetGenerationData()->SetPlane(plane);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // The ways are compared with those of the first view, not with the previous plane, so small
    // deviations can't add up unnoticed.
    for (std::size_t i = 0; i < std::size(notes); ++i)
      EXPECT_LT((findWay(notes[i]) - ways[i]).Norm(), nearly) << notes[i].what << " at " << plane.GetOrigin().x;
  }
}

// What points at the upper face ends on one of its edges, and stays at that one.
TEST_F(TurnedNotes, NumeralsWithBentLeadersKeepTheirFormWhereTheyAreSeenFromElsewhere) {
  const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
  // Finds the upper face by a point on it: a point that is projected onto itself lies in the
  // plane. Round faces, such as the walls of the holes, have no plane and are passed over.
  const auto isUpper = [](const QORFace_var& face) {
    const QORPlane_var plane = face->GetSurface();
    return plane && plane->GetPlane().Project({50, 5, 10}) == QORMathPoint(50, 5, 10);
  };
  const QORCell_var upper = *std::ranges::find_if(faces, isUpper);
  // The target is the whole face, which leaves it to the leader on which edge of it to end. The
  // places below lie on four different ones: the upper side, the right side and the rims of both
  // holes.
  const QORBaseUnknown_var face =
      QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), plate.GetRoot(), upper, plate.GetBody(), view);
  const QORMathPoint places[] = {{10, 60, 10}, {100, 20, 10}, {31, 30, 10}, {80, 30, 10}};
  std::vector<Note> notes;
  for (const QORMathPoint& place : places)
    notes.push_back(Point("the face", Write({place.x, 90}), {place.x, place.y}, face));
  QORUpdateContainer(sheet.GetContainer());
  for (Note& each : notes) each.places = GetPlaces(each);
  // From here the first place, (10, 60, 10), is seen at 0.8 * 510 + 0.6 * 10 = 414 across and 60
  // up.
  const QORMathPlane aslant({-500, 0, 0}, {0.8, 0, 0.6}, {0, 1, 0});
  for (const QORMathPlane& plane : {aslant, Sheet::Front(), Sheet::Top(), Sheet::Side(), Sheet::Top()}) {
    view->GetGenerationData()->SetPlane(plane);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (std::size_t i = 0; i < notes.size(); ++i) {
      QORMathPoint2D tip;
      plane.Project(places[i], tip.x, tip.y);
      const std::vector<QORMathPoint2D> now = GetPlaces(notes[i]), before = notes[i].places;
      // Compares the offsets from the end, so text and bend must keep their form around it. Index
      // 1 is the end itself: its offset was 0, and so this also checks that it is exactly at the
      // projected place.
      for (std::size_t k = 0; k < now.size(); ++k)
        EXPECT_LT((now[k] - tip - (before[k] - before[1])).Norm(), tolerance)
            << "point " << k << " of " << i << ", seen along " << plane.GetNormal().x << ' ' << plane.GetNormal().y;
    }
  }
  // The notes are in a view from above again when they are copied. In the side view their ends
  // must lie at the y and z of the same places, so a copy has to find its own edge again.
  const QORIView_var side = sheet.Show(plate.GetRoot(), Sheet::Side());
  for (std::size_t i = 0; i < notes.size(); ++i) {
    QORClipboard::Copy({notes[i].feature});
    const QORIDrwEltWithLeader_var copy = QORClipboard::Paste(side)[1];
    const QORMathPoint2D tip = copy->GetLeader(1)->GetPoint(1);
    EXPECT_LT(tip.DistanceTo({places[i].y, places[i].z}), tolerance) << "copy of " << i << " at " << tip.x;
  }
}

// The frame stays where it is, and cuts off something else of the line.
TEST_F(TurnedNotes, LeadersInADetailEndOnWhatIsLeftOfTheirLine) {
  const QORMathPoint2D corners[] = {{-5, -5}, {30, 55}};
  // The frame is made in the first view, before the member is replaced. The ends of the line give
  // it its extent, from -5 to 30 across and from -5 to 55 up.
  const QORBaseUnknown_var frame = QORI2DWFFactory_var(view)->CreateLine(&corners[0].x, &corners[1].x);
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORDrawingServices::MakeDetail(view, {frame});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORIDrawItem_var side = FindItem({0, 50});
  const Note notes[] = {Point("line", Write({20, 70}), {0, 50}, side),
                        Point("connector", Write({20, 80}), {0, 50}, Connect(side))};
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // In the turned view the left side of the plate lies along the horizontal axis, from 0 to 60,
  // and its point (0, 50) would be at (50, 0). The frame ends at 30, so the nearest point left of
  // the line is (30, 0).
  view->GetGenerationData()->SetPlane({{0, 0, 0}, {0, 1, 0}, {-1, 0, 0}});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (const Note& note : notes)
    EXPECT_LT(note.leader->GetPoint(1).DistanceTo({30, 0}), tolerance) << note.what << note.leader->GetPoint(1).x;
}

// While its origin lies elsewhere, the frame cuts off one of the outlines.
TEST_F(TurnedNotes, LeadersInADetailComeBackToTheirSideOfAHole) {
  // The frame reaches from 15 to 45. The outlines of the hole lie at 25 - 6 = 19 and 25 + 6 = 31,
  // both inside it at first.
  const double centre[] = {30, 5};
  const QORBaseUnknown_var frame = QORI2DWFFactory_var(view)->CreateCircle(centre, 15);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  QORDrawingServices::MakeDetail(view, {frame});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORIDrwLeader_var leaders[] = {WriteNote(view, {19, 5}, FindItem({19, 5})),
                                       WriteNote(view, {31, 5}, FindItem({31, 5}))};
  // With the origin at 8 the outlines are at 11 and 23, and the first is cut off. At -20 they are
  // at 39 and 51, and the second is. The leader whose outline is gone must not stay on the other
  // one when the origin returns to 0.
  for (const double shift : {8, 0, -20, 0}) {
    view->GetGenerationData()->SetPlane({{shift, 0, 0}, {1, 0, 0}, {0, 0, 1}});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  }
  EXPECT_LT(leaders[0]->GetPoint(1).DistanceTo({19, 5}), tolerance) << leaders[0]->GetPoint(1).x;
  EXPECT_LT(leaders[1]->GetPoint(1).DistanceTo({31, 5}), tolerance) << leaders[1]->GetPoint(1).x;
}

// Where the part doesn't end, and around holes: on the same side of the line, however far it turns at once.
TEST_F(TurnedNotes, RoughnessSymbolsStayOnTheirSideOfRidgesAndHoles) {
  // A ridge with its top at y = 90. Seen from above, there is material on both sides of that line,
  // so the side of a symbol can't be told from where the part ends.
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {70, 0, 1, 110, 0, 1, 90, 10}, 100);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, {});
  // The two lines with isHole lie on the rim of the right hole, which has its middle at (70, 30)
  // and a radius of 10. From (76, 38) the side (0.6, 0.8) leads away from the middle, and from
  // (60, 30) the side (1, 0) leads towards it.
  const struct {
    const char* what;
    QORMathPoint2D place;
    QORMathVector side;  // that its symbol stands on
    bool isHole = false, isInside = false;
  } lines[] = {{"the ridge", {30, 90}, {0, 1, 0}},
               {"its other side", {60, 90}, {0, -1, 0}},
               {"the hole", {76, 38}, {0.6, 0.8, 0}, true},
               {"into the hole", {60, 30}, {1, 0, 0}, true, true}};
  std::vector<QORIDrwAnnotation_var> symbols;
  for (const auto& [what, place, side, isHole, isInside] : lines)
    symbols.emplace_back(Stand(place, FindItem(place), {side.x, side.y}));
  const QORMathVector level(0, 1, 0), tilted(0, 0.96, 0.28);
  const struct {
    double degrees;    // that the component is turned by
    QORMathVector up;  // of the view
  } turns[] = {{0, level}, {120, level}, {240, tilted}, {60, tilted}, {200, -tilted}, {350, level}};
  for (const auto& [degrees, up] : turns) {
    SCOPED_TRACE(degrees);
    const QORMathTransformation position =
        QORMathTransformation::Rotation({{50, 30, 0}, QORMathVector(0, 0, 1)}, degrees * QORDegreeToRadian);
    QORProductBuilder::Move(component, position);
    view->GetGenerationData()->SetPlane({{0, 0, 0}, {1, 0, 0}, up});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (std::size_t i = 0; i < symbols.size(); ++i) {
      const std::vector<QORMathPoint2D> stands = GetPlaces({"", symbols[i]});
      if (lines[i].isHole) {  // around which a symbol may stand anywhere
        // The middle of the hole is moved with the component and projected onto the axes of the
        // view. What counts is whether the symbol points away from it or towards it, and a
        // negative product means towards it.
        const QORMathVector middle = position * QORMathPoint(70, 30, 10) - QORMathPoint();
        const QORMathVector2D outwards = stands[0] - QORMathPoint2D(middle.x, middle * up);
        EXPECT_EQ((stands[1] - stands[0]) * outwards < 0, lines[i].isInside) << lines[i].what;
        continue;
      }
      const QORMathVector side = position * lines[i].side;
      // Tilting foreshortens the side, to 0.96 where it runs along y, so a product of 1 can't be
      // asked for.
      EXPECT_GT((stands[1] - stands[0]) * QORMathVector2D(side.x, side * up), 0.8) << lines[i].what;
    }
  }
}

// It turns about its stem, below its slot. The outline of a ball or a ring runs around its axis once that points at the
// reader.
TEST_F(TurnedNotes, StayOnTheBallAndTheRingOfAValveThatIsShut) {
  QORDocument* const document = QORPartBuilder::CreatePart("Ball");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const QORMathPlane turned({0, 0, 0}, {0, 1, 0}, {1, 0, 0});
  constexpr int remove = 1;
  QORPartBuilder::AddShaft(tool, turned, {0, -37, 2, 37, 0, 0, 37}, QOR2PI);
  QORPartBuilder::AddHole(tool, {-37, 0, 0}, {1, 0, 0}, 49, 74);
  QORPartBuilder::AddPad(tool, {{0, 0, 33}, {1, 0, 0}, {0, 1, 0}}, {-40, -4, 1, 40, -4, 1, 40, 4, 1, -40, 4}, 10,
                         remove);
  QORPartBuilder::AddShaft(tool, turned, {5, 60, 0, 6}, QOR2PI);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Valve")),
                        ball = QORProductBuilder::AddInstance(root, document);
  // The uncut and the cut view each get leaders of their own. The ball ends every round at 0
  // degrees, so the second round starts from the same position as the first.
  for (const bool isCut : {false, true}) {
    view = sheet.Show(root, Sheet::Front());
    if (isCut) Sheet::Cut(view, {-100, 0, 100, 0});
    // The first place is the lowest point of the ball, on the axis that it turns about. The second
    // is on the same outline beside the axis, as 12² + 35² = 37². The last two are on the ring,
    // whose section has a radius of 6 around (0, -60): 3.6² + 4.8² = 6².
    const struct {
      QORMathPoint2D place;
      bool isOnStem;  // and so stays all the time
    } places[] = {{{0, -37}, true}, {{-12, -35}, false}, {{0, -66}, false}, {{3.6, -64.8}, false}};
    std::vector<QORIDrwLeader_var> leaders;
    for (const auto& [place, isOnStem] : places)
      leaders.push_back(AddLeader(Write({place.x, -100}), place, FindItem(place)));
    // The steps reach 90 and 0 degrees both directly and by way of 45, so coming back must not
    // depend on the size of the step.
    for (const double degrees : {90, 0, 45, 90, 45, 0}) {
      SCOPED_TRACE(testing::Message() << degrees << (isCut ? " degrees, cut" : " degrees"));
      const QORMathLine stem({0, 0, 0}, QORMathVector(0, 0, 1));
      QORProductBuilder::Move(ball, QORMathTransformation::Rotation(stem, degrees * QORDegreeToRadian));
      QORUpdateContainer(sheet.GetContainer());
      for (std::size_t i = 0; i < leaders.size(); ++i) {
        // While the ball is turned, only the point on the stem has a known place. The others have
        // to be back exactly whenever it is at 0 degrees.
        if (degrees != 0 && !places[i].isOnStem) continue;
        EXPECT_LT(leaders[i]->GetPoint(1).DistanceTo(places[i].place), tolerance) << i;
      }
    }
  }
}

// A ball looks the same from each side, but its drawn outline is a different curve on it after
// each turn. The text has to keep its distance all the same.
TEST_F(TurnedNotes, StandBesideABallFromWhereverThatIsSeen) {
  constexpr double radius = 30, gap = 4;
  QORDocument* const document = QORPartBuilder::CreatePart("Ball");
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(), {0, -radius, 2, radius, 0, 0, radius},
                           QOR2PI);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Joint")),
                        ball = QORProductBuilder::AddInstance(root, document);
  view = sheet.Show(root, Sheet::Front());
  const QORMathVector2D way(-0.6, -0.8);
  // The direction has the length 1, so the text is put at 34 times it, (-20.4, -27.2), and the
  // outline is looked up at 30 times it, (-18, -24).
  const QORMathPoint2D centre, place = centre + (radius + gap) * way;
  const QORIDrwAnnotation_var note = Write(place);
  const QORIDrawItem_var outline = FindItem(centre + radius * way);
  ASSERT_EQ(note->SetAssociativePosition(outline, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  for (const double degrees : {90, 0, 45, 90, 0}) {
    const QORMathLine level({0, 0, 0}, QORMathVector(1, 0, 0));
    QORProductBuilder::Move(ball, QORMathTransformation::Rotation(level, degrees * QORDegreeToRadian));
    QORUpdateContainer(sheet.GetContainer());
    QORMathPoint2D now;
    note->GetPosition(now.x, now.y);
    // At other angles the text may go round the ball, so just the distance from the middle is
    // fixed. At 0 degrees it must also be in its first place again.
    EXPECT_NEAR(now.DistanceTo(centre), radius + gap, tolerance) << degrees;
    if (degrees == 0) {
      EXPECT_LT(now.DistanceTo(place), tolerance);
    }
  }
}

// Repeats the checks on a shaft that lies level in the front view. The parameter says whether the
// view is cut along the axis, which gives the same outline by other items.
class TurnedNotesOnAShaft : public TurnedNotes, public testing::WithParamInterface<bool> {
 protected:
  // 30 wide up to 40, then a cone up to 60, then 50 wide.
  TurnedNotesOnAShaft() {
    QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}},
                             {0, 0, 1, 15, 0, 1, 15, 40, 1, 25, 60, 1, 25, 90, 1, 0, 90}, QOR2PI);
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
    // Without a cut the view is ready. The tests can use it as it is in both cases.
    if (!GetParam()) return;
    Sheet::Cut(view, {-200, 0, 200, 0});
  }
  // Initialised here, because the body of the constructor already adds the shaft to it.
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
};

// Upper and lower outline belong to the same round face, so the face alone doesn't tell where a
// note was. Looking from behind or upside down, each must stay on the side that it had.
TEST_P(TurnedNotesOnAShaft, StayOnTheirSide) {
  const QORIDrawItem_var above = FindItem({20, 15}), below = FindItem({80, -25}), cone = FindItem({50, -20});
  // The cone goes from a radius of 15 at 40 to 25 at 60, so its lower line passes through (50,
  // -20). The text starts below that and is tied to it both in place and in direction.
  const QORISpecObject_var along = Write({45, -25});
  const QORIDrwAnnotation_var text = along;
  ASSERT_EQ(text->SetAssociativePosition(cone, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  ASSERT_EQ(text->SetAssociativeOrientation(cone, AssNearestPoint), S_OK);
  std::vector<Note> notes = {Point("a note that points at the upper side", Write({40, 50}), {10, 15}, Connect(above)),
                             Point("at the lower side", Write({70, -50}), {70, -25}, Connect(below)),
                             Point("at the line of the upper side", Write({-40, 30}), {5, 15}, above),
                             Point("at the line of the lower side", Write({100, -30}), {80, -25}, below),
                             Point("square on the cone", Write({60, -50}), {50, -20}, Connect(cone)),
                             {"a text along the cone", along}};
  // Index 4 is the note that is square on the cone. ExpectToTurn gets copies of the notes, but
  // this handle still refers to the same leader afterwards.
  const QORIDrwLeader_var square = notes[4].leader;
  QORIDrwAssociativeOrientation_var direction;
  const auto out = direction.ReceiveAny();
  // Gives the last stretch of the leader a direction that depends on the cone, so its bend no
  // longer turns merely with the view.
  ASSERT_EQ(QORIDrwAssociativityFactory_var(square)->CreateAssociativeOrientation(square->GetPoint(1), Connect(cone),
                                                                                  AssNearestPoint, out.iid, out.object),
            S_OK);
  direction->SetLength(12);
  ExpectToTurn(notes, {1, 0, 0}, {0, 0, 1});
  const QORMathVector2D end = square->GetPoint(2) - square->GetPoint(1);
  // The lower line runs from (40, -15) to (60, -25), which is the direction (20, -10). A product
  // of 0 means that the leader meets it at a right angle. The first axes are in force again here,
  // as ExpectToTurn ends with them.
  EXPECT_NEAR(std::abs(end * QORMathVector2D(20, -10)), 0, tolerance) << "it is square on the lower side of the cone";
}

// The outward directions are square on their lines: the upper cone runs along (20, 10), and its
// product with (-1, 2) is 0. Ends and walls are covered, each tied to the line and to the face
// behind it.
TEST_P(TurnedNotesOnAShaft, RoughnessSymbolsStayOutsideTheMaterial) {
  const struct {
    const char* what;
    QORMathPoint2D place;
    QORMathVector2D outwards;
  } surfaces[] = {{"the upper side", {20, 15}, {0, 1}},  {"the lower side", {20, -15}, {0, -1}},
                  {"the upper cone", {50, 20}, {-1, 2}}, {"the lower cone", {50, -20}, {-1, -2}},
                  {"the left end", {0, 5}, {-1, 0}},     {"the right end", {90, 5}, {1, 0}}};
  std::vector<Note> notes;
  for (const auto& [what, place, outwards] : surfaces)
    for (const bool isConnected : {false, true}) {
      const QORIDrawItem_var item = FindItem(place);
      notes.push_back({what, Stand(place, isConnected ? Connect(item) : QORBaseUnknown_var(item), outwards)});
      // Subtracts the wanted place and not the measured foot. A symbol that points the right way
      // but stands elsewhere therefore fails as well.
      const QORMathVector2D up = GetPlaces(notes.back())[1] - place;
      EXPECT_LT((up - QORMathDirection2D(outwards)).Norm(), tolerance) << what;
    }
  ExpectToTurn(notes, {1, 0, 0}, {0, 0, 1});
}

// It is round, and looks the same all the time.
TEST_P(TurnedNotesOnAShaft, StandAsTheyDidWhenItTurnsAboutItself) {
  constexpr int remove = 1;
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}},
                           {0, 62, 1, 12, 62, 1, 12, 90, 1, 0, 90}, QOR2PI, remove);
  // The shaft becomes a component here, because the test turns the part and leaves the view alone.
  // The view made by the constructor isn't used any more, so the new one has to be cut again.
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, document);
  view = sheet.Show(root, Sheet::Front());
  if (GetParam()) Sheet::Cut(view, {-200, 0, 200, 0});
  const struct {
    const char* what;
    QORMathPoint2D place;
    QORMathVector2D outwards;
  } surfaces[] = {{"the upper side", {20, 15}, {0, 1}},
                  {"the lower side", {20, -15}, {0, -1}},
                  {"the lower cone", {50, -20}, {-1, -2}},
                  {"its bore", {75, 12}, {0, -1}}};
  std::vector<Note> notes;
  for (const auto& [what, place, outwards] : surfaces) {
    const QORBaseUnknown_var surface = FindItem(place);
    notes.push_back({what, Stand(place, surface, outwards)});
    // Just off the surface on its outer side: 0.4 below and 0.2 to the left for the lower cone,
    // since the direction isn't of length 1.
    const QORISpecObject_var along = Write(place + 0.2 * outwards);
    const QORIDrwAnnotation_var text = along;
    ASSERT_EQ(text->SetAssociativePosition(surface, 0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    ASSERT_EQ(text->SetAssociativeOrientation(surface, AssNearestPoint), S_OK);
    notes.push_back({what, along});
  }
  // Its ends are round, and seen from the edge.
  for (const QORMathPoint2D& end : {QORMathPoint2D(0, 6), {0, -11}, {90, 18}})
    notes.push_back(Point("an end", Write({end.x, 3 * end.y}), end, FindItem(end)));
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (Note& each : notes) each.places = GetPlaces(each);
  // The turns are about the shaft's own axis, so the drawing stays the same and all the places
  // must too. Quarter and half turns are joined by 130 degrees, where nothing falls on an axis of
  // the view.
  for (const double degrees : {180, 90, 0, 130}) {
    QORProductBuilder::Move(
        component, QORMathTransformation::Rotation({{0, 0, 0}, QORMathVector(1, 0, 0)}, degrees * QORDegreeToRadian));
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const Note& each : notes) {
      const std::vector<QORMathPoint2D> places = GetPlaces(each);
      for (std::size_t i = 0; i < places.size(); ++i)
        EXPECT_LT(places[i].DistanceTo(each.places[i]), tolerance) << each.what << ", " << degrees;
    }
  }
}

// The same from wherever a view looks at its axis. That wasn't so for texts: they went on by its radius each time.
TEST_P(TurnedNotesOnAShaft, StandAsTheyDidWhenItsViewTurnsAboutIt) {
  std::vector<Note> notes;
  for (const QORMathPoint2D& place : {QORMathPoint2D(20, 15), {20, -15}, {50, 20}, {80, -25}})
    notes.push_back(Point("a wall", Write({place.x, 60}), place, FindItem(place)));
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (Note& each : notes) each.places = GetPlaces(each);
  // Looks at the shaft from between the front and the top. Its axis still runs along the
  // horizontal axis of the view, so the outline has the same coordinates as before.
  const QORMathPlane aslant({0, 0, 0}, {1, 0, 0}, {0, 0.6, 0.8});
  // Planes come up again after others, and each time the places are compared with the first ones.
  // A shift that is added at every turn would show here.
  for (const QORMathPlane& plane : {Sheet::Top(), Sheet::Front(), aslant, Sheet::Top(), aslant, Sheet::Front()}) {
    view->GetGenerationData()->SetPlane(plane);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const Note& each : notes) {
      const std::vector<QORMathPoint2D> places = GetPlaces(each);
      for (std::size_t i = 0; i < places.size(); ++i)
        EXPECT_LT(places[i].DistanceTo(each.places[i]), tolerance)
            << i << " at " << places[i].x << ' ' << places[i].y << ", seen along " << plane.GetNormal().z;
    }
  }
}

// Runs each of the four tests on the shaft twice, first with the whole view and then with the cut
// one.
INSTANTIATE_TEST_SUITE_P(AsItIsSeenOrCut, TurnedNotesOnAShaft, testing::Bool());

}  // namespace
