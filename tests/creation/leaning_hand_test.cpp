// What leans, or stands beside the axis of a post, has another angle in the left hand of its part: each of its sides is
// still the one that it was.
#include <cmath>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

struct Leaning {
  double degrees, hand;  // the left one is -1

  // The left hand mirrors x and leaves y: 20 degrees give 0.94, 0.34 in the right hand and -0.94,
  // 0.34 in the left.
  QORMathVector GetOut() const {
    const double radians = degrees * QORDegreeToRadian;
    return {hand * std::cos(radians), std::sin(radians), 0};
  }
};

// The sheet of a seat and its back rest, with a slot in that.
struct Seat {
  static constexpr double width = 170, depth = 210, length = 260, thickness = 7, slot = 54, slotWidth = 15;

  explicit Seat(const Leaning& back) {
    sheet = QORPartBuilder::AddPad(tool, {{}, {1, 0, 0}, {0, 0, 1}}, ToProfile(GetOutline(back)), -width);
    cut = QORPartBuilder::AddPad(tool, GetPlane(back), ToProfile(GetSlot(back)), thickness, 1);
  }
  // The features stay the same and get new values, while a new Seat has features of its own. The
  // plane of the slot has to change together with the outline, or the slot would no longer lie on
  // the back rest.
  void Edit(const Leaning& back) const {
    const QORMathPlane::Coordinates plane = GetPlane(back).GetCoordinates();
    QORFields(sheet).SetReals("Profile", GetOutline(back));
    QORFields(cut).SetReals("Plane", {plane.begin(), plane.end()});
    QORFields(cut).SetReals("Profile", GetSlot(back));
  }
  // The corners come in the same order in both hands, so the outline of the left one runs round
  // the other way. The factor hand in face keeps the thickness on the side of the seat.
  static std::vector<double> GetOutline(const Leaning& back) {
    const QORMathVector out = back.GetOut();
    const QORMathPoint2D corner(back.hand * depth, 0), end = corner + length * QORMathVector2D(out.x, out.y);
    const QORMathVector2D face = back.hand * thickness * QORMathVector2D(-out.y, out.x);
    return JoinCorners(
        {{}, corner, end, end + face, corner + thickness * QORMathVector2D(-back.hand, 1), {0, thickness}});
  }
  static QORMathPlane GetPlane(const Leaning& back) {
    const QORMathVector out = back.GetOut();
    return {{back.hand * depth, 0, 0}, {out.x, 0, out.y}, {0, back.hand, 0}};
  }
  // The second direction of the plane is turned round in the left hand, so 54 to 69 has to be
  // drawn as -69 to -54 to lie at the same place. With that, the side drawn first is the near one
  // in the right hand and the far one in the left.
  static std::vector<double> GetSlot(const Leaning& back) {
    const double low = back.hand > 0 ? slot : -slot - slotWidth, high = low + slotWidth;
    return {55, low, 1, 125, low, 1, 125, high, 1, 55, high};
  }

  QORDocument* document = QORPartBuilder::CreatePart("Seat");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document), sheet, cut;
};

}  // namespace

// Each hand has its lugs drawn on their other side.
TEST_F(PartDimension, KeepsTheSidesOfALugThatStandsFurtherRoundInTheLeftHandOfItsPost) {
  constexpr double radius = 30, side = 4, thickness = 9, length = 70;
  const auto make = [](const Leaning& lug) {
    QORDocument* const post = QORPartBuilder::CreatePart("Post");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(post);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, radius}, 300);
    // The normal of the plane, out times up, points against across in the right hand and along it
    // in the left. Starting at 13 or at 4, the lug fills the space from 4 to 13 either way.
    const double start = lug.hand > 0 ? side + thickness : side;
    // The other two lugs keep their degrees and have the same shape at other heights, so they are
    // there to be mistaken for the first when that one moves.
    for (const auto& [degrees, low] : {std::pair(lug.degrees, 30.0), {130, 120}, {255, 210}}) {
      const QORMathVector out = Leaning{degrees, lug.hand}.GetOut(), up(0, 0, 1), across = lug.hand * Cross(up, out);
      QORPartBuilder::AddPad(tool, {QORMathPoint() + start * across, out, up},
                             {0, low, 1, length, low, 1, length, low + 50, 1, 0, low + 50}, thickness);
    }
    return post;
  };
  const Leaning first{20, 1};
  view = sheet.Show(QORPartBuilder::GetRoot(make(first)), Sheet::Top());
  const QORMathVector out = first.GetOut();
  const auto measure = [&](double from) {
    // This is a point 50 out along the lug and from beside the axis. The other pick, the rim of
    // the post taken as an axis, makes the distance start in the middle of the post.
    const QORMathPoint2D place(50 * out.x - from * out.y, 50 * out.y + from * out.x);
    return Create(DrwDimDistance, {{{-radius, 0}, AnnPickAxis}, {place}}, {90, 90});
  };
  const QORIDrwDimDimension_var near = measure(side), far = measure(side + thickness);
  // The links go on from one post to the next, so each step starts from the hand and the angle of
  // the step before. A mix-up of the two sides would show as 13 instead of 4.
  for (const Leaning& next : {first, {20, -1}, {33, 1}, {10, -1}, {20, 1}}) {
    SCOPED_TRACE(testing::Message() << next.degrees << " degrees, hand " << next.hand);
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(next)->GetDocId()), S_OK);
    Expect(near, side);
    Expect(far, side + thickness);
  }
}

TEST_F(PartDimension, KeepsTheSidesOfASlotInABackRestThatLeansMoreInItsLeftHand) {
  const Leaning first{72, 1};
  // The seat changes in two ways: its own features are edited, or the links are led to a newly
  // built one.
  for (const bool isEdited : {false, true}) {
    const Seat seat(first);
    view = sheet.Show(QORPartBuilder::GetRoot(seat.document), Sheet::Side());
    // The slot reaches from 55 to 125 up the back rest, so 90 is its middle. Seen from the side,
    // that is lowered by the lean to 90 * sin 72 = 85.6.
    const double height = 90 * first.GetOut().y, farSide = Seat::slot + Seat::slotWidth;
    const QORIDrwDimDimension_var near = Create(DrwDimDistance, {{{0, 200}}, {{Seat::slot, height}}}, {20, 300}),
                                  far = Create(DrwDimDistance, {{{0, 200}}, {{farSide, height}}}, {20, 310});
    for (const Leaning& next : {first, {68, -1}, {80, 1}, {60, -1}, {72, 1}}) {
      SCOPED_TRACE(testing::Message() << next.degrees << " degrees, hand " << next.hand << ", edited " << isEdited);
      if (isEdited)
        seat.Edit(next);
      else
        ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), Seat(next).document->GetDocId()), S_OK);
      Expect(near, Seat::slot);
      Expect(far, farSide);
    }
  }
}

TEST_F(PartDimension, KeepsANoteAtItsPlaceOnAnArmThatLeansOtherwiseInTheLeftHandOfItsPost) {
  constexpr double radius = 12.5, height = 440, length = 330;
  const auto make = [](const Leaning& arm) {
    QORDocument* const post = QORPartBuilder::CreatePart("Post");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(post);
    // The foot reaches 120 to the front and 30 to the back, and from -40 to 60 across, so neither
    // direction is symmetrical. Only x changes with the hand.
    const double back = -arm.hand * 30, front = arm.hand * 120;
    QORPartBuilder::AddPad(tool, {}, {back, -40, 1, front, -40, 1, front, 60, 1, back, 60}, 20);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 2 * radius}, height);
    // The signs are chosen so that across times up gives out, standing upright in x and z. The arm
    // therefore rises from the post in both hands.
    const QORMathVector out = arm.GetOut(), across(0, arm.hand, 0), up(-arm.hand * out.y, 0, arm.hand * out.x);
    QORPartBuilder::AddPad(tool, {{0, 0, height / 2}, across, up}, {5, 0, 0, radius}, length);
    return post;
  };
  // This is the point of the arm's lower outline that is so far along its axis. The factor hand
  // keeps down pointing downwards when the arm leans to the left.
  const auto getWall = [](const Leaning& arm, double along) {
    const QORMathVector out = arm.GetOut();
    const QORMathVector2D way(out.x, out.y), down = arm.hand * QORMathVector2D(out.y, -out.x);
    return QORMathPoint2D(0, height / 2) + along * way + radius * down;
  };
  const Leaning first{50, 1};
  view = sheet.Show(QORPartBuilder::GetRoot(make(first)), Sheet::Front());
  Sheet::Cut(view, {-500, 0, 500, 0});
  // With 0.7 * 330 = 231 along the arm, this is about 158, 389. For 39 degrees in the left hand
  // the same place on the arm is at about -187, 356.
  const QORMathPoint2D place = getWall(first, 0.7 * length);
  const QORIDrwLeader_var leader = WriteNote(view, place, FindItem(place));
  for (const Leaning& next : {first, {39, -1}, {50, 1}, {60, -1}}) {
    SCOPED_TRACE(testing::Message() << next.degrees << " degrees, hand " << next.hand);
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(next)->GetDocId()), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_LT(leader->GetPoint(1).DistanceTo(getWall(next, 0.7 * length)), 1e-3);
  }
}
