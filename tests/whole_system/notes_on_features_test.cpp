// One feature of a part is turned or made anew: notes go along with it, and those on its outlines stay on their sides.
#include <cmath>
#include <map>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

// Keeps leaders together with the places they should point to. A test writes notes, changes
// features or moves the links of the sheet to another part, and then has Expect update the sheet
// and compare the tips with the places.
class NotesOnFeatures : public PartDimension {
 protected:
  // On all outlines that the view shows of the feature.
  void PointToOutlinesOf(const QORISpecObject_var& feature) {
    // An item is taken if a place can be found on it, if the cell behind it is a face, which tells
    // an outline from a drawn edge, and if that face belongs to the feature. How many items pass
    // depends on the view, so the callers check the size of notes_ afterwards.
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORIBRepAccess_var access = QORFields(item).GetObject("Cell");
      const auto place = FindPlaceOn(item);
      if (place && QORFace_var(access->GetCell()) && access->GetFeature() == feature)
        notes_.emplace_back(WriteNote(view, *place, item), *place);
    }
  }
  // The motion leads from the stored places to the wanted ones. It is not relative to the previous
  // call, as the stored places are left alone, and without an argument the tips must be where they
  // were stored. A failing ASSERT in here ends this method but not the test that calls it.
  void Expect(const QORMathTransformation2D& motion = {}) const {
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [leader, place] : notes_) {
      const QORMathPoint2D tip = leader->GetPoint(1), wanted = motion * place;
      // A tip at the right place is not enough: the leader must still be tied to its item, or it
      // would stay behind at the next change.
      EXPECT_TRUE(leader->GetAssociativePosition());
      EXPECT_LT(tip.DistanceTo(wanted), 1e-6) << tip.x << ", " << tip.y << " for " << wanted.x << ", " << wanted.y;
    }
  }

  // Leaders with the places stored for them. Mostly that is where the note was written, but a test
  // may store a place where it expects the tip later, as the one with the row of holes does.
  std::vector<std::pair<QORIDrwLeader_var, QORMathPoint2D>> notes_;
};

// From 25 degrees on, the lower end of the tube comes out below the plate, where it shows only one of its outlines.
TEST_F(NotesOnFeatures, KeepTheirPlacesOfATubeThatLeansThroughItsPlate) {
  // The point (50, 30, 10) of the part, about which the tube leans, as the front view shows it: x
  // to the right and z up.
  const QORMathPoint2D pivot(50, 10);
  const QORISpecObject_var tube =
      QORPartBuilder::AddPad(plate.tool, {{50, 30, 5}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 15}, 40);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  PointToOutlinesOf(tube);
  ASSERT_EQ(notes_.size(), 2);
  // The lower rim starts 5 below the pivot and 15 beside it, so it gets down to 10 - 15 sin(a) - 5
  // cos(a). That is 0.17 at 20 degrees but -0.87 at 25, below the underside of the plate at 0. The
  // steps cross this limit in both directions.
  for (const double degrees : {10, 20, 25, 35, 20, 0, 30, 5}) {
    SCOPED_TRACE(degrees);
    const double radians = degrees * QORDegreeToRadian;
    const QORMathTransformation lean = QORMathTransformation::Rotation({{50, 30, 10}, QORMathVector(0, 1, 0)}, radians);
    // Worked out from the upright plane at each step, so that the angles are absolute and no
    // rounding adds up. At 30 degrees the origin (50, 30, 5) gets to (47.5, 30, 5.67).
    const QORMathPlane::Coordinates plane = (lean * QORMathPlane({50, 30, 5}, {1, 0, 0}, {0, 1, 0})).GetCoordinates();
    QORFields(tube).SetReals("Plane", {plane.begin(), plane.end()});
    // A positive turn about the y axis takes z towards x, which is clockwise in the front view,
    // hence the minus sign.
    Expect(QORMathTransformation2D::Rotation(pivot, -radians));
  }
}

// Either way the hole takes up the same space, so the places must not change. Its axis is
// reversed, though, and what is left or right as seen along the axis changes over.
TEST_F(NotesOnFeatures, StayOnTheirSidesOfAHoleThatIsDrilledFromItsOtherEnd) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  PointToOutlinesOf(plate.left);
  ASSERT_EQ(notes_.size(), 2);
  for (const double up : {1, -1}) {
    // Upwards it starts at the underside, at 0, and downwards at the top, at 10.
    QORFields(plate.left).SetReals("Origin", {25, 30, up > 0 ? 0.0 : 10.0});
    QORFields(plate.left).SetReals("Direction", {0, 0, up});
    Expect();
  }
}

// Round arms around a hub. A single one looks like its mirror image, unless a pin stands beside it, and three of them
// look the same after a third of a turn.
TEST_F(NotesOnFeatures, StayOnTheirSidesOfArmsThatTurn) {
  constexpr double radius = 10, middle = 20;
  // Angles are those of the first arm, before and after the change, and lengthThen is the length
  // after it. From 10 to 130 degrees three arms cover the same directions as before, so that just
  // the pin tells them apart. From 10 to 190 they point into the former gaps.
  const struct {
    int arms;
    bool hasPin;
    double from, to, length, lengthThen;
  } cases[] = {{1, false, 50, 65, 60, 60}, {1, true, 10, 190, 60, 60}, {3, true, 10, 190, 60, 60},
               {3, true, 10, 190, 60, 72}, {3, true, 10, 187, 60, 55}, {3, true, 10, 130, 60, 60}};
  for (const auto& [count, hasPin, from, to, length, lengthThen] : cases) {
    SCOPED_TRACE(testing::Message() << count << " arms, from " << from << " to " << to << " degrees");
    QORDocument* const hub = QORPartBuilder::CreatePart("Hub");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(hub);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 30}, 2 * middle);
    std::vector<QORISpecObject_var> arms;
    for (int i = 0; i < count; ++i)
      arms.push_back(QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, radius}, length));
    const QORISpecObject_var pin =
        hasPin ? QORPartBuilder::AddHole(tool, {0, 0, 2 * middle}, {0, 0, -1}, 5, 10) : QORISpecObject_var();
    // Lays the arms and the pin for an absolute angle of the first arm. It must run once before
    // the view is shown, since the arms are all made in the same plane.
    const auto turn = [&](double degrees) {
      const auto getWay = [degrees](double more) {
        const double radians = (degrees + more) * QORDegreeToRadian;
        return QORMathVector(std::cos(radians), std::sin(radians), 0);
      };
      // The first axis of the plane points 90 degrees to the left of the arm and the second one
      // up, so that their cross product, along which the pad grows, points outwards.
      for (int i = 0; i < count; ++i) Lay(arms[i], {{0, 0, middle}, getWay(120 * i + 90), {0, 0, 1}});
      // The pin is 30 degrees beside the first arm and 20 from the axis, within the hub. With
      // three arms it is 90 degrees from the next one, so not midway between them, and thus rules
      // out the mirror image as well.
      const QORMathVector atPin = 20 * getWay(30);
      if (pin) QORFields(pin).SetReals("Origin", {atPin.x, atPin.y, 2 * middle});
    };
    turn(from);
    view = sheet.Show(QORPartBuilder::GetRoot(hub), QORMathPlane());
    // Takes a place in the frame of an arm, along its axis and to the left of it, and turns it
    // about the middle of the hub into the view.
    const auto findPlace = [](int arm, double degrees, double along, double left) {
      return QORMathPoint2D(along, left).Rotated({}, (degrees + 120 * arm) * QORDegreeToRadian);
    };
    struct Tip {
      QORIDrwLeader_var leader;
      int arm;
      double fromEnd, left;
    };
    std::vector<Tip> tips;
    // Each arm gets a note on its end, 6 to the left of the axis, and one on either outline, 8
    // before the end. If the sides were confused, the first tip would be off by 12 and the others
    // by 20.
    for (int arm = 0; arm < count; ++arm)
      for (const auto& [fromEnd, left] : {std::pair(0.0, 6.0), std::pair(8.0, radius), std::pair(8.0, -radius)}) {
        const QORMathPoint2D place = findPlace(arm, from, length - fromEnd, left);
        tips.push_back({WriteNote(view, place, FindItem(place)), arm, fromEnd, left});
      }
    // Length and angle change before a single update, so the notes have to cope with both at once.
    for (const QORISpecObject_var& arm : arms) QORFields(arm).SetReal("Size", lengthThen);
    turn(to);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [leader, arm, fromEnd, left] : tips) {
      // Places are measured from the end of the arm. When the length goes from 60 to 72, a note on
      // an outline moves from 52 to 64 along the axis.
      const QORMathPoint2D tip = leader->GetPoint(1), wanted = findPlace(arm, to, lengthThen - fromEnd, left);
      EXPECT_LT(tip.DistanceTo(wanted), 1e-6)
          << arm << ": " << tip.x << ", " << tip.y << " for " << wanted.x << ", " << wanted.y;
    }
  }
}

// They lean towards the reader, who sees their rims as ellipses.
TEST_F(NotesOnFeatures, StayAtTheirPlacesOfRimsThatTurnWithTheirPart) {
  constexpr int count = 3;
  constexpr double radius = 10, lean = 5 * QORDegreeToRadian;
  QORDocument* const hub = QORPartBuilder::CreatePart("Hub");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(hub);
  QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 30}, 40);
  QORISpecObject_var arms[count];
  for (QORISpecObject_var& arm : arms) arm = QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, radius}, 60);
  // Sets angle and length of the arms, both absolute. The angle is that of the first arm, and the
  // others follow at 120 degrees each.
  const auto turn = [&arms](double degrees, double length) {
    for (int i = 0; i < count; ++i) {
      const double radians = (degrees + 120 * i) * QORDegreeToRadian;
      const QORMathVector out(std::cos(radians), std::sin(radians), 0), left(-out.y, out.x, 0);
      // The cross product of both axes is cos(lean) * out + sin(lean) * z, so the arms rise by 5
      // degrees towards a reader who looks from above.
      Lay(arms[i], {{0, 0, 20}, left, std::cos(lean) * QORMathVector(0, 0, 1) - std::sin(lean) * out});
      QORFields(arms[i]).SetReal("Size", length);
    }
  };
  const auto findPlace = [](int arm, double degrees, double length, double onRim) {
    // The angle on the rim counts from the left of the arm towards its upper side. As the end
    // leans, a higher point lies further in: for 0.7 and a length of 60, up is 6.44 and left 7.65,
    // and the distance from the middle is 59.77 - 0.56 = 59.21.
    const double up = radius * std::sin(onRim), left = radius * std::cos(onRim);
    return QORMathPoint2D(length * std::cos(lean) - up * std::sin(lean), left)
        .Rotated({}, (degrees + 120 * arm) * QORDegreeToRadian);
  };
  turn(10, 60);
  view = sheet.Show(QORPartBuilder::GetRoot(hub), QORMathPlane());
  struct Tip {
    QORIDrwLeader_var leader;
    int arm;
    double onRim;
  };
  std::vector<Tip> tips;
  // 0.7 is on the upper half of the rim and to the left of the arm, 3.5 on the lower half and to
  // the right.
  for (int arm = 0; arm < count; ++arm)
    for (const double onRim : {0.7, 3.5}) {
      const QORMathPoint2D place = findPlace(arm, 10, 60, onRim);
      tips.push_back({WriteNote(view, place, FindItem(place)), arm, onRim});
    }
  // From 25 to 145 degrees the arms trade places by a third of a turn, and no pin marks them here,
  // so the picture stays the same while the notes have to move on. The step to 325 is half a turn
  // and a change of length in one.
  for (const auto& [degrees, length] : {std::pair(25.0, 60.0), {145, 60}, {325, 64}, {35, 60}}) {
    turn(degrees, length);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [leader, arm, onRim] : tips)
      EXPECT_LT(leader->GetPoint(1).DistanceTo(findPlace(arm, degrees, length, onRim)), 1e-5)
          << arm << " at " << onRim << ", turned to " << degrees;
  }
}

// The section turns off at the axis of a flange, towards a hole 45 degrees behind its plane.
TEST_F(NotesOnFeatures, StayOnTheirSidesOfAHoleThatASectionTurnsIntoItsPlane) {
  struct Size {
    double fromAxis, diameter;
  };
  const auto make = [](const Size& size) {
    QORDocument* const flange = QORPartBuilder::CreatePart("Flange");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(flange);
    // The hole is as far aside as it is behind, which puts it at fromAxis from the axis: 82.5
    // gives 58.34 for both.
    const double aside = size.fromAxis * std::sqrt(0.5);
    QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, size.fromAxis + 20}, 10);
    QORPartBuilder::AddHole(tool, {aside, aside, 10}, {0, 0, -1}, size.diameter, 10);
    return flange;
  };
  const Size middle{82.5, 12}, small{65, 10}, large{107.5, 14};
  view = sheet.Show(QORPartBuilder::GetRoot(make(middle)), Sheet::Front());
  // The second leg runs at 45 degrees through the hole. Turned into the plane of the first leg,
  // the hole shows at its full distance of 82.5 and not at 58.34.
  const double joints[][2] = {{-100, 0}, {0, 0}, {100, 100}};
  const QORI2DWFFactory_var profile = QORDrawingServices::MakeSection(view);
  for (const int i : {0, 1}) profile->CreateLine(joints[i], joints[i + 1]);
  Sheet::Update(view);
  std::vector<std::pair<QORIDrwLeader_var, int>> leaders;  // with their sides
  for (const int side : {-1, 1}) {
    // At half the thickness of 10, on the wall that faces the axis (76.5) or the one away from it
    // (88.5).
    const QORMathPoint2D wall(middle.fromAxis + side * middle.diameter / 2, 5);
    leaders.emplace_back(WriteNote(view, wall, FindItem(wall)), side);
  }
  // The walls are at 60 and 70 in the small flange and at 100.5 and 114.5 in the large one. Both
  // are on the same side of the former hole each time, so the nearest wall would be the wrong one
  // for one of the notes.
  for (const Size& size : {small, middle, large, middle}) {
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(size)->GetDocId()), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [leader, side] : leaders)
      EXPECT_NEAR(leader->GetPoint(1).x, size.fromAxis + side * size.diameter / 2, 1e-6) << size.fromAxis;
  }
}

// The land on either side of a slot is a side of its own where the slot belongs to the outline, and else a piece of
// one.
TEST_F(NotesOnFeatures, StayOnTheirLandsWhereTheNextVersionHasCutTheSlotOnItsOwn) {
  const QORMathPlane front = Sheet::Front();
  // Returns the tool and not the document, because a slot and a hole are still added to one of the
  // blocks.
  const auto make = [&](const QORRawColldouble& outline) {
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Block"));
    QORPartBuilder::AddPad(tool, front, outline, -50);
    return tool;
  };
  const auto getDocument = [](const QORISpecObject_var& tool) { return QORILinkableObject_var(tool)->GetDocument(); };
  const QORISpecObject_var drawn =
                               make({0, 0, 1, 90, 0, 1, 90, 40, 1, 36, 40, 1, 36, 30, 1, 20, 30, 1, 20, 40, 1, 0, 40}),
                           cut = make({0, 0, 1, 90, 0, 1, 90, 40, 1, 0, 40});
  // The last argument makes the pad take material away. It reaches from 30 to 50, beyond the top
  // at 40, so that the slot is open and leaves the same shape as the outline of the other block.
  QORPartBuilder::AddPad(cut, front, {20, 30, 1, 36, 30, 1, 36, 50, 1, 20, 50}, -50, 1);
  // Notes of the plain view and of the section pile up in notes_, so that each Expect below checks
  // both.
  for (const bool isSection : {false, true}) {
    view = sheet.Show(QORPartBuilder::GetRoot(getDocument(drawn)), {{0, 25, 0}, {1, 0, 0}, {0, 0, 1}});
    if (isSection) Sheet::Cut(view, {-10, 0, 100, 0});
    // Two notes on the land from 0 to 20 and two on the one from 36 to 90.
    for (const double x : {7, 15, 45, 80}) {
      const QORMathPoint2D place(x, 40);
      notes_.emplace_back(WriteNote(view, place, FindItem(place)), place);
    }
  }
  ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), getDocument(cut)->GetDocId()), S_OK);
  Expect();
  // The hole goes up by 10 from the underside and does not reach the lands at 40, but it changes
  // the part once more, without any change to the places.
  QORPartBuilder::AddHole(cut, {60, 25, 0}, {0, 0, 1}, 8, 10);
  Expect();
}

// The journal, which has a groove for its retaining ring, is as thick as the end before it for a while, or as the
// collar behind it.
TEST_F(NotesOnFeatures, StayOnTheirLandsOfAShaftWhoseStepIsGoneForAWhile) {
  // Pairs of radius and position along the axis: the end up to 60, the journal up to 78, and the
  // collar with its radius of 19 up to 120.
  const auto getProfile = [](double end, double journal) {
    return std::vector<double>{0,       0,  1, end, 0,  1, end, 60,  1, journal, 60, 1,
                               journal, 78, 1, 19,  78, 1, 19,  120, 1, 0,       120};
  };
  // The first coordinate of a profile goes along y and the second along x, so that the shaft lies
  // along x and its radii show as heights in the front view.
  const QORMathPlane along{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                           shaft = QORPartBuilder::AddShaft(tool, along, ToProfile(getProfile(14, 15)), QOR2PI);
  // The groove from 74 to 76 goes down to a radius of 13, which is less than the journal ever has,
  // so it splits the journal in each of the steps. Behind it a land of 2 remains, on which the
  // note at 77 sits.
  QORPartBuilder::AddShaft(tool, along, {13, 74, 1, 30, 74, 1, 30, 76, 1, 13, 76}, QOR2PI, 1);
  for (const bool isSection : {false, true}) {
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
    if (isSection) Sheet::Cut(view, {-10, 0, 130, 0});
    for (const QORMathPoint2D& place : {QORMathPoint2D(50, 14), {62, 15}, {72, -15}, {77, 15}, {82, -19}})
      notes_.emplace_back(WriteNote(view, place, FindItem(place)), place);
  }
  // In turn, the step at 60 is gone, then the one at 78, and then the one at 60 again with the
  // smaller radius.
  for (const auto& [end, journal] : {std::pair(15, 15), {14, 19}, {14, 14}}) {
    SCOPED_TRACE(testing::Message() << end << " and " << journal);
    QORFields(shaft).SetReals("Profile", getProfile(end, journal));
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // Just the position along the axis is compared, as the radii differ for now: with an end of 15
    // the note from (50, 14) is at a height of 15.
    for (const auto& [leader, place] : notes_) EXPECT_NEAR(leader->GetPoint(1).x, place.x, 1e-6);
    // The notes must not merely survive the merged lands but also find their own ones again, which
    // Expect checks in both coordinates.
    QORFields(shaft).SetReals("Profile", getProfile(14, 15));
    Expect();
  }
}

// The collar between both seats, of which the second one has a groove, is as thick as they are in the next version.
TEST_F(NotesOnFeatures, StayOnTheirSeatsOfAShaftWhoseNextVersionLacksTheCollarBetweenThem) {
  const auto make = [](double collar) {
    const QORMathPlane along{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    std::vector<double> profile{0,      0,  1, 10, 0,  1, 10, 50,  1, collar, 50, 1,
                                collar, 80, 1, 10, 80, 1, 10, 100, 1, 0,      100};
    // With equal radii the points at 50 and 80 would lie within a straight line. Leaving them out
    // makes a single side of the whole length, in place of three that are flush.
    if (collar == 10) profile = {0, 0, 1, 10, 0, 1, 10, 100, 1, 0, 100};
    QORPartBuilder::AddShaft(tool, along, ToProfile(profile), QOR2PI);
    // From 85 to 87, so that the second seat shows in two pieces, 80 to 85 and 87 to 100. Without
    // the collar the first of them is part of one land from 0 to 85.
    QORPartBuilder::AddShaft(tool, along, {8, 85, 1, 40, 85, 1, 40, 87, 1, 8, 87}, QOR2PI, 1);
    return document;
  };
  QORDocument *const shaft = make(14), *const next = make(10);
  for (const bool isSection : {false, true}) {
    view = sheet.Show(QORPartBuilder::GetRoot(shaft), Sheet::Front());
    if (isSection) Sheet::Cut(view, {-10, 0, 110, 0});
    for (const QORMathPoint2D& place : {QORMathPoint2D(30, 10), {30, -10}, {82, 10}, {82, -10}, {90, 10}, {90, -10}})
      notes_.emplace_back(WriteNote(view, place, FindItem(place)), place);
  }
  // In the next version the notes at 30 and 82 share a land. On the way back they must part again,
  // onto the seats before and behind the collar.
  for (QORDocument* const each : {next, shaft}) {
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), each->GetDocId()), S_OK);
    Expect();
  }
}

// The collar before it gets longer, and the first of two grooves lies in that for a while.
TEST_F(NotesOnFeatures, GoAlongWithTheirLandWhileAGrooveLiesInTheNextOne) {
  // The step is where the thinner neck, which begins at 25, ends and the last land of 25 begins. A
  // later step makes the neck longer and moves that land.
  const auto getProfile = [](double step) {
    return std::vector<double>{0,  0,    1, 15, 0,    1, 15, 25,        1, 13, 25,       1,
                               13, step, 1, 15, step, 1, 15, step + 25, 1, 0,  step + 25};
  };
  const QORMathPlane along{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                           shaft = QORPartBuilder::AddShaft(tool, along, ToProfile(getProfile(50)), QOR2PI);
  // The grooves stay at 54 to 56 and 61 to 63. With the step at 50 both are in the last land, and
  // with the step at 60 the first one is in the neck.
  for (const double groove : {54, 61})
    QORPartBuilder::AddShaft(tool, along, {8, groove, 1, 40, groove, 1, 40, groove + 2, 1, 8, groove + 2}, QOR2PI, 1);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  for (const QORMathPoint2D& place : {QORMathPoint2D(50.6, -15), {59, 15}, {66, 15}})
    notes_.emplace_back(WriteNote(view, place, FindItem(place)), place);
  // The second round starts from a drawing that has been through the change already and must give
  // the same results.
  for (int i = 0; i < 2; ++i) {
    QORFields(shaft).SetReals("Profile", getProfile(60));
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    // The piece behind the second groove grows from 63 to 75 into 63 to 85. The note was 9 before
    // its end, at 66, and stays so at 76. Where the other two are meanwhile is left open.
    EXPECT_NEAR(notes_[2].first->GetPoint(1).x, 76, 1e-6);
    QORFields(shaft).SetReals("Profile", getProfile(50));
    Expect();
  }
}

// Three limbs and two yokes, seen from above where they are cut. The narrower packet on them leaves a land on each side
// of a limb: around the whole core, and around each window.
TEST_F(NotesOnFeatures, StayOnTheLimbsOfACoreThatLacksAPacketForAWhile) {
  const auto make = [](const std::vector<double>& widths) {
    QORDocument* const document = QORPartBuilder::CreatePart("Core");
    double thickness = 50;
    for (const double width : widths) {
      // Takes the middle lines of a limb or yoke and widens them by half the width on each side.
      // For a width of 90 the middle limb goes from -45 to 45 in x and from -45 to 445 in z.
      const auto addPad = [&, half = width / 2](double left, double right, double bottom, double height) {
        QORPartBuilder::AddPad(
            QORPartBuilder::GetTool(document), {{0, 0, bottom - half}, {1, 0, 0}, {0, 1, 0}},
            {left - half, 0, 1, right + half, 0, 1, right + half, thickness, 1, left - half, thickness},
            height + width);
      };
      for (const double x : {-200, 0, 200}) addPad(x, x, 0, 400);
      for (const double z : {0, 400}) addPad(-200, 200, z, 0);
      // The next packet stands out by 10. A width of 60 on one of 90 thus leaves lands from 30 to
      // 45 on both sides of a limb, at a height of 50.
      thickness += 10;
    }
    return document;
  };
  QORDocument *const whole = make({90, 60}), *const thinner = make({90});
  view = sheet.Show(QORPartBuilder::GetRoot(whole), {{0, 0, 200}, {1, 0, 0}, {0, 1, 0}});
  Sheet::Cut(view, {-300, 0, 300, 0});
  // 38 from the middle of a limb is within those lands. Without the narrower packet both notes of
  // a limb are on the same face, and they must part again when it returns.
  for (const double limb : {-200, 0, 200})
    for (const double side : {-38, 38}) {
      const QORMathPoint2D place(limb + side, 50);
      notes_.emplace_back(WriteNote(view, place, FindItem(place)), place);
    }
  for (QORDocument* const each : {thinner, whole}) {
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), each->GetDocId()), S_OK);
    Expect();
  }
}

// A disc with two bolt holes, which lies on its base as the motion tells.
struct Flange {
  explicit Flange(const QORMathTransformation& motion = {}) {
    QORPartBuilder::AddPad(tool, {{0, 0, -20}, {1, 0, 0}, {0, 1, 0}}, {-100, -50, 1, 100, -50, 1, 100, 50, 1, -100, 50},
                           22);
    disc = QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 30}, 10);
    for (const int side : {-1, 1}) holes[side] = QORPartBuilder::AddHole(tool, {20.0 * side, 0, 10}, {0, 0, -1}, 8, 10);
    Lay(motion);
  }
  // The motion counts from the position in which the disc was made, not from the last one. Disc
  // and holes are set together, as the holes do not follow the disc by themselves.
  void Lay(const QORMathTransformation& motion) const {
    const QORMathPlane::Coordinates plane = (motion * QORMathPlane()).GetCoordinates();
    QORFields(disc).SetReals("Plane", {plane.begin(), plane.end()});
    const QORMathVector down = motion * QORMathVector(0, 0, -1);
    for (const auto& [side, hole] : holes) {
      const QORMathPoint origin = motion * QORMathPoint(20.0 * side, 0, 10);
      QORFields(hole).SetReals("Origin", {origin.x, origin.y, origin.z});
      QORFields(hole).SetReals("Direction", {down.x, down.y, down.z});
    }
  }

  QORDocument* document = QORPartBuilder::CreatePart("Flange");
  // Must stay behind the document, since members are initialized in the order of their declaration
  // and the tool is taken from it.
  QORISpecObject_var tool = QORPartBuilder::GetTool(document), disc;
  // By their sides, -1 and 1, from which Lay works out their places again.
  std::map<int, QORISpecObject_var> holes;
};

// Cut through its bolts, the face of a flange shows in three pieces.
TEST_F(NotesOnFeatures, StayOnTheirPiecesOfAFlangeThatIsMovedOrTurned) {
  const Flange flange;
  view = sheet.Show(QORPartBuilder::GetRoot(flange.document), Sheet::Front());
  Sheet::Cut(view, {-100, 0, 100, 0});
  // The holes leave pieces from -30 to -24, from -16 to 16 and from 24 to 30. The middle one gets
  // two notes, one near each hole.
  for (const double x : {-27, -14, 14, 27}) {
    const QORMathPoint2D place(x, 10);
    notes_.emplace_back(WriteNote(view, place, FindItem(place)), place);
  }
  struct Motion {
    double shift, degrees;
  };
  // Absolute motions. After a shift of 30 the middle piece goes from 14 to 46, so it covers the
  // place where the note of the right piece was, at 27.
  const Motion motions[] = {{8, 0}, {30, 0}, {0, 0}, {0, 10}, {0, -5}};
  // First the same part is changed in place, then the links go to a newly made part for each
  // motion.
  for (const bool isNextRevision : {false, true})
    for (const auto& [shift, degrees] : motions) {
      SCOPED_TRACE(testing::Message() << shift << " mm, " << degrees << " degrees, revision " << isNextRevision);
      const double radians = degrees * QORDegreeToRadian;
      const QORMathTransformation turn = QORMathTransformation::Rotation({{}, QORMathVector(0, 1, 0)}, radians),
                                  motion(turn.GetMatrix(), {shift, 0, 0});
      if (isNextRevision)
        ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), Flange(motion).document->GetDocId()), S_OK);
      else
        flange.Lay(motion);
      Expect({QORMath2x2Matrix::Rotation(-radians), {shift, 0}});
    }
}

// It runs through its plate, and has holes across.
TEST_F(NotesOnFeatures, StayOnTheirPiecesOfAPipeThatIsMovedAlongItsAxis) {
  const QORISpecObject_var pipe =
      QORPartBuilder::AddPad(plate.tool, {{50, 30, -40}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 15}, 120);
  // By the heights before any shift, so that the loop below can set absolute positions.
  std::map<double, QORISpecObject_var> crossHoles;
  for (const double height : {30, 50})
    crossHoles[height] = QORPartBuilder::AddHole(plate.tool, {70, 30, height}, {-1, 0, 0}, 8, 40);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // The outlines are at 35 and 65. The holes cover 26 to 34 and 46 to 54, so 36 and 44 are at both
  // ends of one piece, and 56 is on the next.
  for (const double x : {35, 65})
    for (const double height : {36, 44, 56}) {
      const QORMathPoint2D place(x, height);
      notes_.emplace_back(WriteNote(view, place, FindItem(place)), place);
    }
  // With a shift of 20 the lower hole gets exactly to where the upper one was, from 30 to 50, so
  // the former heights mislead.
  for (const double shift : {8, 20, 0}) {
    SCOPED_TRACE(shift);
    QORFields(pipe).SetReals("Plane", {50, 30, shift - 40, 1, 0, 0, 0, 1, 0});
    for (const auto& [height, hole] : crossHoles) QORFields(hole).SetReals("Origin", {70, 30, height + shift});
    Expect({{}, {0, shift}});
  }
}

// Cut through a row of holes, the face of a board shows a land beside each of them.
TEST_F(NotesOnFeatures, StayAtTheirHolesWhenOneOfARowIsGoneAndTheOthersAreWider) {
  constexpr int count = 6;
  constexpr double pitch = 26, narrow = 14, wide = 15, thickness = 10;
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, count * pitch, 0, 1, count * pitch, 60, 1, 0, 60});
  for (const QORISpecObject_var& hole : {plate.left, plate.right}) QORDeleteFeature(hole);
  std::vector<QORISpecObject_var> holes;
  for (int i = 0; i < count; ++i) holes.push_back(plate.AddHole((i + 0.5) * pitch, 30, narrow));
  // The top corner of a hole in the section. For the second hole, at 39, the right one is at 46
  // when narrow and at 46.5 when wide.
  const auto getRim = [](int hole, int side, double diameter) {
    return QORMathPoint2D((hole + 0.5) * pitch + side * diameter / 2, thickness);
  };
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-10, 30, count * pitch + 10, 30});
  for (int gone = 0; gone < count; ++gone) {
    SCOPED_TRACE(gone);
    // The notes of the previous round were stored with other expectations, and one of their holes
    // has been replaced since.
    notes_.clear();
    for (int i = 0; i < count; ++i)
      for (const int side : {-1, 1}) {
        if (i == gone) continue;
        const QORMathPoint2D rim = getRim(i, side, narrow);
        // The item is looked up 1 beside the rim, on the land, because the wall of the hole ends
        // in the rim as well. The place stored is the one with the wider hole.
        notes_.emplace_back(WriteNote(view, rim, FindItem(rim + QORMathVector2D(side, 0))), getRim(i, side, wide));
      }
    QORDeleteFeature(holes[gone]);
    for (int i = 0; i < count; ++i)
      if (i != gone) Plate::SetDiameter(holes[i], wide);
    // Where a hole is gone, the lands on both sides of it are one. Without the third hole it goes
    // from 46.5 to 83.5 and has a note at either end.
    Expect();
    // Put back at the same index, so that holes[i] stays the one at (i + 0.5) * pitch. The update
    // afterwards gives the next round narrow rims to write its notes on.
    holes[gone] = plate.AddHole((gone + 0.5) * pitch, 30, narrow);
    for (const QORISpecObject_var& hole : holes) Plate::SetDiameter(hole, narrow);
    QORUpdateContainer(sheet.GetContainer());
  }
}

// The middle of the tray stays where it is, so that each pocket moves aside when one more is cut, or one less. Where
// the section runs from corner to corner of a pocket, it meets two of its walls there. A wide land still has the former
// places of its notes, but they go along with it.
TEST_F(NotesOnFeatures, GoAlongWithTheirLandsWhenARowOfPocketsGetsOneMore) {
  constexpr double pitch = 48;
  // The place of a note is measured from the middle of the pocket to its left. With 38 it is just
  // 10 from the next middle, yet it has to keep its distance from both.
  const struct {
    int corners;
    double radius, beside;
  } cases[] = {{4, 18, 22}, {6, 18, 22}, {4, 6, 38}};
  for (const auto& [corners, radius, beside] : cases) {
    SCOPED_TRACE(testing::Message() << corners << " corners, " << beside << " mm from the middles");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Tray")),
                             tray = QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 1, 0, 1, 1, 1}, 24);
    std::vector<QORISpecObject_var> pockets;
    // The row is centred on 0: five pockets begin at -96 and six at -120, so one more moves those
    // before it by -24.
    const auto getMiddle = [](int pocket, int count) { return (pocket - 0.5 * (count - 1)) * pitch; };
    const auto arrange = [&](int count) {
      const double half = 0.5 * count * pitch + 10;
      QORFields(tray).SetReals("Profile", {-half, -30, 1, half, -30, 1, half, 30, 1, -half, 30});
      // Pockets go and come at the right end of the row, so an index means the same pocket from
      // the left throughout.
      for (; static_cast<int>(pockets.size()) > count; pockets.pop_back()) QORDeleteFeature(pockets.back());
      for (int i = 0; i < count; ++i) {
        const std::vector<double> outline = DrawPolygon({getMiddle(i, count), 0}, radius, corners);
        // True just for an index past the last pocket, which is then made. It goes from 10 to 30
        // and so through the top of the tray at 24, while a floor of 10 remains.
        if (i == static_cast<int>(pockets.size()))
          pockets.push_back(
              QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, ToProfile(outline), 20, 1));
        QORFields(pockets[i]).SetReals("Profile", outline);
      }
    };
    constexpr int before = 5;
    arrange(before);
    view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(tool)->GetDocument()), Sheet::Front());
    Sheet::Cut(view, {-300, 0, 300, 0});
    std::vector<QORIDrwLeader_var> leaders;
    // One note fewer than pockets, as the land behind the last one is the border of the tray and
    // not a wall between two pockets.
    for (int i = 0; i < before - 1; ++i) {
      const QORMathPoint2D place(getMiddle(i, before) + beside, 24);
      leaders.push_back(WriteNote(view, place, FindItem(place)));
    }
    // One more, back again, and then two more at once, for which the first pocket moves from -96
    // to -144.
    for (const int count : {6, 5, 7}) {
      arrange(count);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      for (int i = 0; i < before - 1; ++i)
        EXPECT_NEAR(leaders[i]->GetPoint(1).x, getMiddle(i, count) + beside, 1e-6) << i << " of " << count;
    }
  }
}

}  // namespace
