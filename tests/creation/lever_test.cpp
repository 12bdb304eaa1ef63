// The angle between a lever and the part that it turns on is that of the arms that were picked, wherever it leans.
#include <cmath>
#include <random>

#include "interfaces/annotation.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

// Two full remainders bring a negative angle into 0 to 360, since fmod keeps the sign of its
// argument. What lies past a half turn is then read the other way round, because a dimension shows
// an angle without a sense of turning. So -150 becomes 210 and then 150, and 290 becomes 70.
double Fold(double degrees) {
  degrees = std::fmod(std::fmod(degrees, 360) + 360, 360);
  return degrees > 180 ? 360 - degrees : degrees;
}

// Holds the one angle that a test watches. A test has to create it before it calls Read, which
// uses it without asking whether it is there.
class Lever : public PartDimension {
 protected:
  // Updating comes first, as the value would otherwise still be that from before the last change.
  // The checks are not fatal, so a failed one is reported and the value is returned all the same.
  // A test in which the dimension is meant to be marked as lost must therefore update by itself
  // and not call this.
  double Read() const {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_FALSE(IsMarked(angle));
    return angle->GetValue()->GetValue() * QORRadianToDegree;
  }

  QORIDrwDimDimension_var angle;
};

class AssembledLever : public Lever {
 protected:
  // The bar is drawn about its own origin, 8 wide and 90 long, so that placing it needs nothing
  // but LeaningBy. It starts at 30 degrees, and the tests rely on that as the first value.
  AssembledLever() {
    QORDocument* const bar = QORPartBuilder::CreatePart("Lever");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(bar), {}, {-4, -45, 1, 4, -45, 1, 4, 45, 1, -4, 45}, 5);
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
    base = QORProductBuilder::AddInstance(root, plate.document);
    lever = QORProductBuilder::AddInstance(root, bar, LeaningBy(30));
    view = sheet.Show(root, Sheet::Top());
    // The point (4, 40) of the bar's right side is carried along with the bar to about (53.5,
    // 66.6) in the sheet. The second pick is on the upright edge of the plate, so the angle
    // between both equals the leaning.
    const QORMathPoint onSide = LeaningBy(30) * QORMathPoint(4, 40, 0);
    angle = Create(DrwDimAngle, {{{onSide.x, onSide.y}}, {{100, 50}}}, {80, 90});
  }
  // Turns about the upright line through (70, 30), which is the common pivot. Plate and lever both
  // turn about it, so their angles can simply be subtracted.
  static QORMathTransformation Turn(double degrees) {
    return QORMathTransformation::Rotation(QORMathLine({70, 30, 0}, QORMathVector(0, 0, 1)),
                                           degrees * QORDegreeToRadian);
  }
  // The right-hand factor acts first: the bar's middle is put on the pivot, and then everything is
  // turned about it. The other way round the bar would be turned about the origin and its middle
  // would not stay at the pivot.
  static QORMathTransformation LeaningBy(double degrees) {
    return Turn(degrees) * QORMathTransformation({}, {70, 30, 0});
  }

  QORIProduct_var base, lever;
};

TEST_F(AssembledLever, HasTheSameAngleWhicheverWayItLeans) {
  // Coming back to 30 again and again shows that the value does not depend on the positions that
  // were passed on the way. All angles are within a half turn, so the absolute value does without
  // Fold.
  for (const double degrees : {-20, 30, -30, 30, -60, 30, 90, 150, 30}) {
    QORProductBuilder::Move(lever, LeaningBy(degrees));
    EXPECT_NEAR(Read(), std::abs(degrees), 1e-6);
  }
}

// The parameter is the seed of a random walk. The standard fixes the numbers of this generator, so
// a failing seed gives the same walk again.
class MovedLevers : public AssembledLever, public testing::WithParamInterface<int> {};

TEST_P(MovedLevers, KeepTheirAngle) {
  std::mt19937 random(GetParam());
  const auto choose = [&](int n) { return static_cast<int>(random() % n); };
  double leaning = 30, turned = 0;
  ASSERT_NEAR(Read(), 30, 1e-6);
  std::string done;  // to here
  for (int step = 0; step < 8; ++step) {
    const int what = choose(5);
    // The half degree keeps the difference to the plate's whole degrees away from 0 and 180, where
    // the two lines would be parallel and have no corner.
    if (what < 2) leaning = choose(360) + 0.5;
    if (what == 2) turned = choose(360);
    if (what == 3) leaning = choose(360) + 0.5, turned = choose(360);
    if (what == 4) {  // the view
      // The view is turned within the drawing plane by a whole number of degrees, and with side -1
      // its second axis is reversed, so that the assembly is seen from below. Neither changes the
      // angle between two lines that lie flat, and so the expected value has no part for it. The
      // plane stays until another step of this kind.
      const double by = choose(360) * QORDegreeToRadian, side = choose(2) ? 1 : -1;
      const QORMathVector u(std::cos(by), std::sin(by), 0);
      view->GetGenerationData()->SetPlane({{0, 0, 0}, u, side * QORMathVector(-u.y, u.x, 0)});
    }
    // Both are placed anew in each step, also where nothing has changed, as the positions are
    // absolute and do not add up.
    QORProductBuilder::Move(base, Turn(turned));
    QORProductBuilder::Move(lever, LeaningBy(leaning));
    done += " " + std::to_string(what) + ":" + std::to_string(leaning) + "/" + std::to_string(turned);
    // Leaning 350.5 with the plate at 20 gives 330.5, which folds to 29.5. The assertion ends the
    // walk at the first wrong value, and the message lists each step up to there.
    ASSERT_NEAR(Read(), Fold(leaning - turned), 1e-4) << done;
  }
}
INSTANTIATE_TEST_SUITE_P(Seeds, MovedLevers, testing::Range(0, 40));

// A crank turns in front of a round bar: its pin passes that, and never goes round it.
TEST_F(Lever, IsMeasuredToTheSameSideOfABarInEachPosition) {
  // The distance of the hole's axis from the crank's pivot, and half the thickness of the bar's
  // shank.
  constexpr double reach = 30, radius = 4;
  QORDocument *const crank = QORPartBuilder::CreatePart("Crank"), *const bar = QORPartBuilder::CreatePart("Bar");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(crank);
  QORPartBuilder::AddPad(tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {-10, -10, 1, 40, -10, 1, 40, 10, 1, -10, 10}, 5);
  QORPartBuilder::AddHole(tool, {reach, 0, 15}, {0, 0, -1}, 6, 5);
  // The profile is turned fully about the y axis: a shank of radius 4, and from y = 90 a head of
  // radius 7. Seen from above, the shank has two straight outlines, at x = 4 and x = -4, and the
  // one at 4 gets picked.
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(bar), {},
                           {0, -100, 1, radius, -100, 1, radius, 90, 1, 7, 90, 1, 7, 100, 1, 0, 100}, 2 * QORPI);
  const auto turn = [](double degrees) { return TurnAboutZ(degrees * QORDegreeToRadian); };
  const auto findPin = [&](double degrees) { return turn(degrees) * QORMathPoint(reach, 0, 0); };
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Drive")),
                        first = QORProductBuilder::AddInstance(root, crank, turn(20)),
                        second = QORProductBuilder::AddInstance(root, bar);
  view = sheet.Show(root, Sheet::Top());
  // The hole is 6 wide, so 3 beside its middle is a point on its rim. The pick asks for the axis,
  // so the distance is taken from the middle of the hole.
  const QORMathPoint2D rim(findPin(20).x + 3, findPin(20).y);
  const QORIDrwDimDimension_var distance = Create(DrwDimDistance, {{rim, AnnPickAxis}, {{radius, 80}}}, {50, 120});
  // Pairs of crank and bar angles, in degrees. The last pair puts the crank back to 20 and the bar
  // to 0, which the check at the end of the test builds on.
  constexpr std::pair<double, double> positions[] = {{50, 0},  {120, 0}, {200, 0},  {290, 0},  {10, 0},    {180, 0},
                                                     {40, 30}, {0, 150}, {270, 60}, {100, 20}, {100, 240}, {20, 0}};
  for (const auto& [crankAt, barAt] : positions) {
    SCOPED_TRACE(testing::Message() << "the crank at " << crankAt << " degrees, the bar at " << barAt);
    QORProductBuilder::Move(first, turn(crankAt));
    QORProductBuilder::Move(second, turn(barAt));
    // In the frame of the bar the pin stands at 30 times the cosine of the difference, and the
    // measured outline at 4. For 120 and 0 that is |-15 - 4| = 19. Had the dimension gone over to
    // the outline at -4, it would show 11.
    Expect(distance, std::abs(findPin(crankAt - barAt).x - radius));
  }
  // Turned over, it shows its outlines the other way round.
  for (const QORMathVector& axis : {QORMathVector(0, 1, 0), QORMathVector(0, 0, 1)}) {
    // Nothing is checked in these two positions. They are updated so that the dimension has been
    // through them before the bar comes back.
    QORProductBuilder::Move(second, QORMathTransformation::Rotation({QORMathPoint(), axis}, QORPI));
    QORUpdateContainer(sheet.GetContainer());
  }
  QORProductBuilder::Move(second, {});
  Expect(distance, findPin(20).x - radius);
}

// The same as a feature of the part itself.
class InnerLever : public Lever {
 protected:
  // The corners of a box 8 wide and 40 long about (70, middle), three numbers for each corner.
  // With the middle at 0 the box lies across the front border of the plate.
  static std::vector<double> Lean(double degrees, double middle = 30) {
    return DrawTurnedBox({70, middle}, 8, 40, degrees);
  }
};

TEST_F(InnerLever, KeepsItsAngle) {
  const std::vector<double> start = Lean(30);
  QORRawColldouble profile;
  for (double value : start) profile.Append(value);
  const QORISpecObject_var lever = QORPartBuilder::AddPad(plate.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, profile, 5);
  Sheet::Update(view);
  const double c = std::cos(30 * QORDegreeToRadian), s = std::sin(30 * QORDegreeToRadian);
  // The point (4, 15) of the upright box, turned by 30 degrees about its middle: on its right side
  // and 5 short of the upper end.
  angle = Create(DrwDimAngle, {{{70 + c * 4 - s * 15, 30 + s * 4 + c * 15}}, {{100, 50}}}, {80, 90});
  ASSERT_TRUE(angle);
  for (const double degrees : {30, 10, -20, 30, -60, 30, 100, 150, 170, 190, 150, 30, -30, 30}) {
    // Here the profile itself is rewritten and no instance moves, so the part is built anew for
    // each angle.
    QORFields(lever).SetReals("Profile", Lean(degrees));
    EXPECT_NEAR(Read(), Fold(degrees), 1e-4) << degrees;
  }
  // It turns right round while both of its ends are milled off.
  AddBox({0, 40}, {100, 60}, 10, 20, 1);
  // Of the lever there remains what lies between y = 20 and y = 40. At 30 degrees its axis would
  // reach from about 12.7 to 47.3, so both ends of the picked side are now made by these cuts. The
  // next line turns it by half a turn from 30 to -150.
  AddBox({0, 0}, {100, 20}, 10, 20, 1);
  QORFields(lever).SetReals("Profile", Lean(-150));
  EXPECT_NEAR(Read(), 150, 1e-4);
}

// Turned over the border of the plate, a pocket has its corners only at one end of each side, now at this one and now
// at the other.
TEST_F(InnerLever, KeepsItsAngleWhereItIsCutOff) {
  const std::vector<double> start = Lean(30, 0);
  const QORISpecObject_var pocket = QORPartBuilder::AddPad(
      plate.tool, {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}},
      {start[0], start[1], 1, start[3], start[4], 1, start[6], start[7], 1, start[9], start[10]}, 10, 1);
  Sheet::Update(view);
  const double c = std::cos(30 * QORDegreeToRadian), s = std::sin(30 * QORDegreeToRadian);
  // As in the test before, but about y = 0. The point is at a height of about 15, on the half of
  // the pocket's side that lies within the plate.
  angle = Create(DrwDimAngle, {{{70 + c * 4 - s * 15, s * 4 + c * 15}}, {{100, 50}}}, {80, 90});
  ASSERT_TRUE(angle);
  for (const double degrees : {30, -10, 160, 20, 200, 40, 190, 290, -30}) {
    QORFields(pocket).SetReals("Profile", Lean(degrees, 0));
    EXPECT_NEAR(Read(), Fold(degrees), 1e-4) << degrees;
  }
}

// Seen aslant, no side of a block tells which way it looks.
TEST_F(InnerLever, KeepsTheArmsThatItsFeatureTakesAlong) {
  QORDocument* const document = QORPartBuilder::CreatePart("Block");
  // Both start at the corner (30, 0) and run to the far ends of the two edges. The expected value
  // is worked out from these same directions, so they also say which of the four angles at the
  // corner is meant.
  const QORMathVector sides[] = {{-80, 0, 0}, {-20, 60, 0}};  // from their corner
  const QORISpecObject_var block =
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, {-50, 0, 1, 30, 0, 1, 10, 60, 1, -50, 60}, 10);
  const QORMathPlane aslant({0, 0, 0}, {0.8, 0.6, 0}, {-0.36, 0.48, 0.8});
  const auto see = [&](const QORMathPoint& point) {
    QORMathPoint2D seen;
    aslant.Project(point, seen.x, seen.y);
    return seen;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(document), aslant);
  const QORMathPoint corner(30, 0, 10);
  // The picks are the middles of both edges on the upper face, and the last point lies between the
  // arms.
  angle = Create(DrwDimAngle, {{see(corner + 0.5 * sides[0])}, {see(corner + 0.5 * sides[1])}},
                 see(corner + 0.2 * (sides[0] + sides[1])));
  ASSERT_TRUE(angle);
  for (const double degrees : {0, 180, 100, 280, 130, 0}) {
    const QORMathTransformation turn =
        QORMathTransformation::Rotation(QORMathLine({}, QORMathVector(0, 0, 1)), degrees * QORDegreeToRadian);
    Lay(block, turn * QORMathPlane());
    // The picture plane goes through the origin, so a direction drawn from there projects to a
    // direction in the view. At 0 degrees the arms become (-64, 28.8) and (20, 36), which are 94.8
    // degrees apart, although the block's own corner has 71.6.
    const QORMathVector2D first = see(QORMathPoint() + turn * sides[0]) - QORMathPoint2D(),
                          second = see(QORMathPoint() + turn * sides[1]) - QORMathPoint2D();
    EXPECT_NEAR(Read(), std::abs(first.GetAngleTo(second)) * QORRadianToDegree, 1e-6) << degrees;
  }
}

// Of the wall that a groove has cut there are other edges once the plate has left it, but they run elsewhere.
TEST_F(InnerLever, IsLostWithItsEdge) {
  // The groove runs right through between x = 40 and 60 with its floor at a height of 6, which is
  // the line picked first.
  AddBox({40, -1}, {60, 61}, 6, 11, 1);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  angle = Create(DrwDimAngle, {{{50, 6}}, {{0, 5}}}, {10, -4});
  ASSERT_TRUE(angle);
  EXPECT_NEAR(Read(), 90, 1e-6);
  // The plate is turned by a quarter and now extends from x = 200 back to 140. The groove stays at
  // 40 to 60 and cuts nothing there any more.
  QORFields(plate.pad).SetReals("Plane", {200, 0, 0, 0, 1, 0, -1, 0, 0});
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(angle));
}

// The two sides of a valley lean past each other, and neither has corners of its own.
TEST_F(Lever, KeepsItsAngleToAValleyWhoseSidesChange) {
  // The slanted side goes through the front wall at depth below the upper face and meets that face
  // at width from the wall. It is drawn on by 5 in both directions so that the cut has no edge
  // inside the plate: for (6, 9) it goes through (0, 4) and (9, 10).
  const auto bevel = [](double depth, double width) -> std::vector<double> {
    return {-5, 10 - depth - 5 * depth / width, 1, width + 5 * width / depth, 15, 1, -5, 15};
  };
  const auto add = [&](const std::vector<double>& profile) {
    return QORPartBuilder::AddPad(plate.tool, {{-5, 0, 0}, {0, 1, 0}, {0, 0, 1}}, ToProfile(profile), 120, 1);
  };
  // The slopes (6, 9) and (7, 7) meet where 4 + 2y/3 = 3 + y, at y = 3, and that line is picked
  // from above. With (8, 5) they meet at y = 1.67, and the first slope is now the one nearer to
  // the front wall. The line still runs along x, so the angle must not change.
  const QORISpecObject_var first = add(bevel(6, 9));
  add(bevel(7, 7));
  // Takes off a corner of the plate along x + y = 131, and (85.5, 45.5) is the middle of the new
  // edge.
  QORPartBuilder::AddPad(plate.tool, {}, {101, 30, 1, 101, 61, 1, 70, 61}, 20, 1);
  Sheet::Update(view);
  angle = Create(DrwDimAngle, {{{50, 3}}, {{85.5, 45.5}}}, {60, 30});
  ASSERT_TRUE(angle);
  const double before = Read();
  QORFields(first).SetReals("Profile", bevel(8, 5));
  EXPECT_NEAR(Read(), before, 1e-6);
}

}  // namespace

// What a section cuts has no corners there, and an edge that ends at other features has none of its own: there the
// faces tell where an arm points.
TEST_F(Lever, KeepsItsAngleWithoutCorners) {
  const Plate other;
  // The slope rises from (0, 7) to (3, 10) in y and z, so its upper edge shows at y = 3 from
  // above.
  QORPartBuilder::AddPad(other.tool, {{-5, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {-5, 2, 1, 8, 15, 1, -5, 15}, 120, 1);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORProductBuilder::AddInstance(root, plate.document);
  const QORIProduct_var turned = QORProductBuilder::AddInstance(root, other.document, {{}, {200, 0, 0}});
  for (const bool isCut : {true, false}) {
    SCOPED_TRACE(isCut ? "a side in a section" : "the edge of a bevel");
    const auto readAt = [&](double degrees) {
      const QORMathLine axis({250, 30, 5}, isCut ? QORMathVector(0, 1, 0) : QORMathVector(0, 0, 1));
      // The plate is first shifted to x = 200 and then turned about its own middle. In the section
      // the axis points into the picture, and in the view from above it points to the viewer, so
      // both times the turn is seen at its full size.
      QORProductBuilder::Move(turned, QORMathTransformation::Rotation(axis, degrees * QORDegreeToRadian) *
                                          QORMathTransformation({}, {200, 0, 0}));
      return Read();
    };
    view = sheet.Show(root, isCut ? Sheet::Front() : Sheet::Top());
    if (isCut) {
      const double ends[] = {-100, 30, 400, 30};
      Sheet::Cut(view, ends);
    }
    angle = isCut ? Create(DrwDimAngle, {{{45, 10}}, {{200, 5}}}, {150, -30})
                  : Create(DrwDimAngle, {{{100, 50}}, {{250, 3}}}, {150, 40});
    ASSERT_TRUE(angle);
    const double leaning = readAt(12);
    // Whether the arms make 78 or 102 degrees depends on the picks, so either is accepted here,
    // and the rest is measured against it. If it is 102, a turn of 192 gives 282, which folds to
    // 78, and one of 168 gives 258, which folds to 102.
    EXPECT_NEAR(std::abs(leaning - 90), 12, 1e-6);
    EXPECT_NEAR(readAt(192), 180 - leaning, 1e-6);
    EXPECT_NEAR(readAt(168), leaning, 1e-6);
    EXPECT_NEAR(readAt(0), 90, 1e-6);
  }
}

// Seen from the side, the end of a pin is a line without corners. A pin that has turned about its axis looks as before.
TEST_F(Lever, KeepsTheAngleOfARoundEnd) {
  QORDocument* const pin = QORPartBuilder::CreatePart("Pin");
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(pin), {}, {5, 0, 0, 8}, 40);
  // Read from the right: the pin turns about its own axis, then leans about the line of sight, and
  // then moves to its place. In another order the turn would be about an axis that the pin does
  // not lie on.
  const auto lean = [](double degrees, double turned) {
    const QORMathLine across({}, QORMathVector(0, -1, 0)), axis({}, QORMathVector(0, 0, 1));
    return QORMathTransformation({}, {50, 30, 30}) *
           QORMathTransformation::Rotation(across, degrees * QORDegreeToRadian) *
           QORMathTransformation::Rotation(axis, turned * QORDegreeToRadian);
  };
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  QORProductBuilder::AddInstance(root, plate.document);
  const QORIProduct_var instance = QORProductBuilder::AddInstance(root, pin, lean(30, 0));
  view = sheet.Show(root, Sheet::Front());
  const QORMathPoint onEnd = lean(30, 0) * QORMathPoint(2, 0, 40);
  angle = Create(DrwDimAngle, {{{onEnd.x, onEnd.z}}, {{80, 10}}}, {80, 40});
  ASSERT_TRUE(angle);
  for (const auto& [degrees, turned] :
       {std::pair(30, 0), {50, 0}, {-30, 0}, {30, 180}, {100, 180}, {170, 0}, {-100, 90}, {-60, 0}, {30, 0}}) {
    QORProductBuilder::Move(instance, lean(degrees, turned));
    // The end is seen as a line at right angles to the pin's axis, so it makes the same angle with
    // the horizontal as the pin does with the vertical. The turn about the axis does not enter.
    EXPECT_NEAR(Read(), Fold(degrees), 1e-6) << "turned by " << turned;
  }
}

// A section cuts a narrow bevel across, and goes on doing so as the component turns under it.
TEST_F(Lever, KeepsItsAngleToABevelThatIsCutAcross) {
  const Plate other;
  QORPartBuilder::AddPad(other.tool, {{-5, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {-4, 5, 1, 8, 11, 1, -4, 11}, 120, 1);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var turned = QORProductBuilder::AddInstance(root, other.document);
  // Places the component and returns the slope for the same angle, so a call that is made for its
  // value also moves it. The bevel rises by 1 in 2 across its width, and a section at a slant to
  // it shows less: 0.433 for 60 degrees, which is 23.4 degrees.
  const auto turnTo = [&](double degrees) {
    QORProductBuilder::Move(
        turned, QORMathTransformation::Rotation({{50, 3, 0}, QORMathVector(0, 0, 1)}, degrees * QORDegreeToRadian));
    return 0.5 * std::sin(degrees * QORDegreeToRadian);  // the slope that the section shows
  };
  // The component must be turned before the view is made, as the pick below is meant for 80
  // degrees. The cut at y = 3 goes through the axis of the turn, where the bevel has a height of
  // 8.5 at any angle.
  const double slope = turnTo(80), ends[] = {-100, 3, 400, 3};
  view = sheet.Show(root, Sheet::Front());
  Sheet::Cut(view, ends);
  angle = Create(DrwDimAngle, {{{51, 8.5 - slope}}, {{30, 0}}}, {20, 30});
  ASSERT_TRUE(angle);
  // The picks may give the acute angle or the one that completes it to 180. That is found out
  // once, and the same one is required from then on.
  const bool isAcute = Read() < 90;
  for (const double degrees : {80, 120, 100, 60}) {
    const double expected = std::atan(turnTo(degrees)) * QORRadianToDegree;
    EXPECT_NEAR(Read(), isAcute ? expected : 180 - expected, 1e-6) << degrees;
  }
}

// A pocket that is turned far has its sides lean past the face that it opens. Where another cut has taken one end of
// their edge, too, that still points to the other one.
TEST_F(Lever, KeepsItsAngleToAPocketThatIsTurnedAndCutOff) {
  const auto turned = [](double x, double degrees) { return DrawTurnedBox({x, 8}, 23, 14, degrees); };
  const auto cut = [&](const QORMathPlane& plane, const std::vector<double>& profile, double size) {
    return QORPartBuilder::AddPad(plate.tool, plane, ToProfile(profile), size, 1);
  };
  const QORISpecObject_var pocket = cut({{0, 0, 4}, {1, 0, 0}, {0, 1, 0}}, turned(30, 86), 20);
  // A slot from below that ends at a height of 6, between x = 60 and 75. In its second position
  // the pocket's side meets the front at about x = 67.5, so the slot takes the lower end of their
  // edge, from 4 to 6.
  cut({{0, 0, -1}, {1, 0, 0}, {0, 1, 0}}, {60, -5, 1, 75, -5, 1, 75, 30, 1, 60, 30}, 7);
  // The slope runs from (110, -2) to (70, 14), which is 0.4 down for each 1 to the right. It goes
  // through (90, 6), the second pick.
  cut({{0, -10, 0}, {1, 0, 0}, {0, 0, 1}}, {110, -2, 1, 110, 14, 1, 70, 14}, -120);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // Where the long side of the pocket, 7 from its middle, crosses the front at y = 0. The middle
  // is 8 behind it, which gives about 36.5.
  const double x = 30 + 7 / std::sin(86 * QORDegreeToRadian) - 8 / std::tan(86 * QORDegreeToRadian);
  angle = Create(DrwDimAngle, {{{x, 7}}, {{90, 6}}}, {60, 20});
  ASSERT_TRUE(angle);
  const double before = Read();
  EXPECT_NEAR(std::abs(before - 90), std::atan(0.4) * QORRadianToDegree, 1e-6);
  QORFields(pocket).SetReals("Profile", turned(70, -51));
  EXPECT_NEAR(Read(), before, 1e-6);
}

// The profile has an upright side and one that goes in by 20 over a height of 40. The first angle
// is between these two, atan(0.5), and the second is at the corner (80, 40). Changing the sign of
// the direction mirrors the outline in the view, and also reverses the way the depth goes, so the
// four cases have the wedge on either side with its body in front or behind.
TEST_F(PartDimension, KeepsTheAnglesOfAWedgeThatIsMirrored) {
  const auto extrude = [this](const QORMathVector& along, double depth) {
    QORFields(plate.pad).SetReals("Plane", {0, 0, 0, along.x, along.y, along.z, 0, 0, 1});
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 80, 40, 1, 0, 40});
    QORFields(plate.pad).SetReal("Size", depth);
  };
  extrude({1, 0, 0}, -60);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const Pick slope{{95, 10}}, left{{0, 20}}, upper{{50, 40}};
  const QORIDrwDimDimension_var acute = Create(DrwDimAngle, {left, slope}, {40, 100}),
                                obtuse = Create(DrwDimAngle, {upper, slope}, {70, 30});
  for (const auto& [along, depth] : {std::pair(1, 60), {-1, 60}, {-1, -60}, {1, -60}}) {
    SCOPED_TRACE(testing::Message() << "to " << along << ", " << depth << " deep");
    extrude({1.0 * along, 0, 0}, depth);
    Expect(acute, std::atan(0.5));
    Expect(obtuse, QORPI - std::atan(2));
  }
}

// No face beside the measured lines is seen edge-on meanwhile.
TEST_F(PartDimension, HasItsAnglesBackWhenAMirroredWedgeWasAslant) {
  // The profile's upward direction is tipped about the x axis, from upright towards the back.
  // Negating both the angle and the depth gives the mirror image in the plane y = 0.
  const auto extrude = [this](double degrees, double depth) {
    const double radians = degrees * QORDegreeToRadian;
    QORFields(plate.pad).SetReals("Plane", {0, 0, 0, 1, 0, 0, 0, std::sin(radians), std::cos(radians)});
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 60, 40, 1, 30, 40});
    QORFields(plate.pad).SetReal("Size", depth);
  };
  extrude(0, -60);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORIDrwDimDimension_var apex = Create(DrwDimAngle, {{{15, 20}}, {{80, 20}}}, {50, 100});
  const double before = apex->GetValue()->GetValue();
  for (const double degrees : {60, 120, 141, -141, 160}) {
    SCOPED_TRACE(testing::Message() << "turned by " << degrees << " degrees");
    // Aslant, then its mirror image, then the position from the start. What the dimension does in
    // the first two is left open; the update merely has to succeed.
    for (const auto& [turned, depth] : {std::pair(degrees, -60), {-degrees, 60}, {0.0, -60}}) {
      extrude(turned, depth);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    }
    Expect(apex, before);
  }
}

// From behind the cut shows the upper side of one plate and the end of another. Both lie elsewhere when it passes
// through them again, and nothing tells any more where the arms pointed.
TEST_F(Lever, DoesNotBecomeTheRestOfTheCircleWhileItIsLost) {
  const auto layPlate = [this](const QORMathVector& at) {
    QORFields(plate.pad).SetReals("Profile", {-64, -40, 1, 64, -40, 1, 64, 40, 1, -64, 40});
    QORFields(plate.pad).SetReals("Plane", {at.x, at.y, at.z, 1, 0, 0, 0, 1, 0});
  };
  const auto place = [](const QORMathVector& at, int quarters) {
    return QORMathTransformation({}, at) * TurnAboutZ(quarters * QORPIBY2);
  };
  // Both instances show the same plate, so laying it elsewhere later moves both, and the second
  // one the opposite way because it is turned by half.
  layPlate({0, 0, 0});
  for (const QORISpecObject_var& hole : {plate.left, plate.right}) QORDeleteFeature(hole);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        first = QORProductBuilder::AddInstance(root, plate.document, place({0, -2, -7}, 0)),
                        second = QORProductBuilder::AddInstance(root, plate.document, place({170, -1, 4}, 2));
  view = sheet.Show(root, {{}, {-1, 0, 0}, {0, 0, 1}});
  const double ends[] = {-300, 28, 300, 28}, nearer[] = {-300, 26, 300, 26};
  const QORISpecObject_var cut = Sheet::Cut(view, ends);
  // Seen from behind, x is negated: (-141, 14) is on the upper side of the second plate, and (-64,
  // 0) is on the end of the first.
  angle = Create(DrwDimAngle, {{{-141, 14}}, {{-64, 0}}}, {-14, 130});
  ASSERT_TRUE(angle);
  EXPECT_NEAR(Read(), 90, 1e-6);
  layPlate({30, -8, 2});
  EXPECT_NEAR(Read(), 90, 1e-6);
  // The first plate now ends at y = -5 - 8 + 40 = 27, short of the cut at 28. From behind it is
  // still seen beyond the cut. From the front it lies on the side that is taken away, so the next
  // step loses the arm.
  QORProductBuilder::Move(first, place({-5, -5, -11}, 0));
  EXPECT_NEAR(Read(), 90, 1e-6);
  ASSERT_EQ(view->GetGenerationData()->SetPlane(Sheet::Front()), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(angle));
  QORProductBuilder::Move(second, place({165, 8, 5}, 3));
  // At 26 the cut goes through the first plate again. The two pointers are the start and the end
  // of the line, with two coordinates each.
  QORSketchServices::SetLine(cut, nearer, nearer + 2);
  EXPECT_NEAR(Read(), 90, 1e-6);
}

// The plate is turned end for end, and leans a little since, so that its sides are seen aslant. The pocket in it stays.
TEST_F(Lever, KeepsTheArmOfAPocketWhosePlateTurns) {
  for (const double degrees : {30, 80, 120}) {
    SCOPED_TRACE(degrees);
    const double c = std::cos(degrees * QORDegreeToRadian), s = std::sin(degrees * QORDegreeToRadian);
    QORFields(plate.pad).SetReals("Plane", {0, 0, 0, 1, 0, 0, 0, 1, 0});
    const QORISpecObject_var pocket = QORPartBuilder::AddPad(plate.tool, {{47, 30, 4}, {c, s, 0}, {-s, c, 0}},
                                                             {-10, -5, 1, 10, -5, 1, 10, 5, 1, -10, 5}, 40, 1);
    Sheet::Update(view);
    // The point (-7, -5) of the pocket, near one end of its long side, and then the front edge of
    // the plate.
    angle = Create(DrwDimAngle, {{{47 - 7 * c + 5 * s, 30 - 7 * s - 5 * c}}, {{95, 0}}}, {80, 20});
    ASSERT_TRUE(angle);
    EXPECT_NEAR(Read(), degrees, 1e-6);
    const QORMathPoint middle(50, 30, 0);
    // The tilt by 0.14, about 8 degrees, acts first, and the half turn follows. The plate's edge
    // then points the opposite way while the pocket keeps its direction, which leaves 180 minus
    // the angle.
    const QORMathPlane turned =
        QORMathTransformation::Rotation({middle, QORMathVector(0, 0, 1)}, QORPI) *
        (QORMathTransformation::Rotation({middle, QORMathVector(1, 0, 0)}, 0.14) * QORMathPlane());
    Lay(plate.pad, turned);
    EXPECT_NEAR(Read(), 180 - degrees, 1e-6);
    // The plate, the sheet and the view serve for all three angles, so the dimension and then the
    // pocket are taken away before the next round.
    QORDeleteFeature(angle);
    QORDeleteFeature(pocket);
  }
}

// A mirrored plate has its walls on the other side of their edges, which shows only where they are seen edge-on.
TEST_F(Lever, KeepsTheArmOfAPocketWhosePlateIsMirroredAndBack) {
  constexpr double degrees = 75;
  const double c = std::cos(degrees * QORDegreeToRadian), s = std::sin(degrees * QORDegreeToRadian);
  QORPartBuilder::AddPad(plate.tool, {{47, 30, 4}, {c, s, 0}, {-s, c, 0}}, {-10, -5, 1, 10, -5, 1, 10, 5, 1, -10, 5},
                         40, 1);
  Sheet::Update(view);
  angle = Create(DrwDimAngle, {{{47 - 7 * c + 5 * s, 30 - 7 * s - 5 * c}}, {{95, 0}}}, {80, 20});
  ASSERT_TRUE(angle);
  const double thickness = QORFields(plate.pad).GetReal("Size");
  const auto mirror = [&](bool isMirrored) {
    // The profile is drawn from the back edge forwards. That reverses the direction in which it is
    // extruded, and the negative size makes up for this, so the plate fills the same space while
    // its front and back walls change places.
    QORFields(plate.pad).SetReals("Plane", {0, isMirrored ? 60. : 0, 0, 1, 0, 0, 0, isMirrored ? -1. : 1, 0});
    QORFields(plate.pad).SetReal("Size", isMirrored ? -thickness : thickness);
  };
  mirror(true);
  EXPECT_NEAR(Read(), degrees, 1e-6);
  // From here the front and back walls are seen aslant. The plate is mirrored back in this view,
  // and the values in between are not compared; the reads bring the sheet up to date after each
  // step and check that the arms are not lost.
  view->GetGenerationData()->SetPlane({{}, {1, 0, 0}, {0, 0.8, 0.6}});
  Read();
  mirror(false);
  Read();
  view->GetGenerationData()->SetPlane(Sheet::Top());
  EXPECT_NEAR(Read(), degrees, 1e-6);
}

// What it stands on stays meanwhile.
TEST_F(PartDimension, KeepsTheAngleOfABlockThatIsMirroredAndTurned) {
  const QORMathPlane above({0, 0, 10}, {1, 0, 0}, {0, 1, 0});
  const QORISpecObject_var block =
      QORPartBuilder::AddPad(plate.tool, above, {-10, -10, 1, 10, -10, 1, 2, 10, 1, -4, 8}, 15);
  // Mirrored is 1 or -1. It reverses the first direction of the profile and with it the direction
  // of extrusion, so the size changes its sign too, and the block still stands on the plate.
  const auto place = [&](double degrees, int mirrored) {
    const double c = std::cos(degrees * QORDegreeToRadian), s = std::sin(degrees * QORDegreeToRadian);
    const QORMathPoint at = above.EvalPoint(48, 30);
    QORFields(block).SetReals("Plane", {at.x, at.y, at.z, mirrored * c, mirrored * s, 0, -s, c, 0});
    QORFields(block).SetReal("Size", mirrored * 15);
  };
  place(0, 1);
  Sheet::Update(view);
  const QORIDrwDimDimension_var corner = Create(DrwDimAngle, {{{45, 20}}, {{54, 30}}}, {50, 27});
  ASSERT_TRUE(corner);
  for (const auto& [degrees, mirrored] : {std::pair(0, 1), {-4, -1}, {0, 1}, {30, -1}, {15, 1}}) {
    SCOPED_TRACE(testing::Message() << (mirrored < 0 ? "mirrored, at " : "at ") << degrees);
    place(degrees, mirrored);
    // At the corner (10, -10) one arm runs along the base and the other goes 8 back over a height
    // of 20, which makes 68.2 degrees. Neither mirroring nor turning changes that.
    Expect(corner, std::atan2(20, 8));
  }
}

// Each lies in another plane, so a view may pass to the other side of one of them alone.
TEST_F(PartDimension, KeepsTheAngleOfSkewEdgesHoweverItsViewTurns) {
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 60, 60, 1, 0, 60});
  QORFields(plate.pad).SetReal("Size", 40);
  QORPartBuilder::AddPad(plate.tool, {{}, {1, 0, 0}, {0, 0, 1}}, {100, 0, 1, 200, 0, 1, 160, 40}, -60);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{30, 40}}, {{180, 20}}}, {100, 60});
  Expect(angle, 135 * QORDegreeToRadian);
  // The first edge runs along (1, 1, 0), so it points right for -40 degrees and left for -60,
  // having passed upright at -45. The slope points left throughout. The order crosses that
  // position several times.
  for (const double degrees : {0, -40, -60, -75, -30, -65, 0}) {
    SCOPED_TRACE(testing::Message() << "seen from above, turned by " << degrees << " degrees");
    const double c = std::cos(degrees * QORDegreeToRadian), s = std::sin(degrees * QORDegreeToRadian);
    const QORMathVector right(c, s, 0), up(-0.6 * s, 0.6 * c, 0.8), edge(1, 1, 0), slope(-40, 0, 40);
    view->GetGenerationData()->SetPlane(QORMathPlane({}, right, up));
    // The components of each direction along the axes of the view. At 0 degrees they are (1, 0.6)
    // and (-40, 32), which makes 110.4 degrees in the picture.
    const QORMathVector2D arms[] = {{edge * right, edge * up}, {slope * right, slope * up}};
    Expect(angle, std::acos(arms[0] * arms[1] / arms[0].Norm() / arms[1].Norm()));
  }
}

// One edge of its upper face leads into the picture, and shows as a short piece of the line that this face is seen as.
TEST_F(PartDimension, KeepsTheAngleToAWallWhoseEdgePassesTheLineOfSight) {
  // The left side of the plate runs from x = near at the front to x = far at the back. From the
  // front its upper edge is a level piece between these two, and its direction in the view turns
  // round when far becomes the greater one.
  const auto lean = [&](double near, double far) {
    QORFields(plate.pad).SetReals("Profile", {near, 0, 1, 100, 0, 1, 100, 60, 1, far, 60});
  };
  lean(2, 0);
  QORPartBuilder::AddPad(plate.tool, {{}, {1, 0, 0}, {0, 0, 1}}, {150, 0, 1, 200, 0, 1, 160, 40}, -60);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  ItemPick edge{nullptr, {1, 10}};
  // The point alone does not tell the edge apart, since the back edge of the same face is drawn
  // over it. So an item is taken if its edge runs nearly along y and its drawing goes through the
  // point.
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
    const QORLine_var line = edges && edges->Size() ? QORLine_var((*edges)[1]->GetCurve()) : QORLine_var();
    const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
    const bool leadsAway = line && std::abs(line->GetDirection() * QORMathVector(0, 1, 0)) > 0.9;
    if (leadsAway && drawn.GetObject() && drawn.GetObject()->DistanceWithPoint(edge.point) < 1e-6) edge.item = item;
  }
  ASSERT_TRUE(edge.item);
  const ItemPick slope{FindItem({180, 20}), {180, 20}};
  const QORIDrwDimDimension_var angle = CreateDimension(view, DrwDimAngle, {edge, slope}, {150, 30});
  ASSERT_TRUE(angle);
  const double before = angle->GetValue()->GetValue();
  EXPECT_NEAR(before, 45 * QORDegreeToRadian, 1e-6);
  // The edge changes from pointing left to pointing right and back, and from 2 to 20 in length.
  // The line of the upper face stays level, so 45 degrees has to remain.
  for (const auto& [near, far] : {std::pair(0, 2), {5, 0}, {0, 20}, {2, 0}}) {
    SCOPED_TRACE(testing::Message() << "from " << near << " to " << far);
    lean(near, far);
    Expect(angle, before);
  }
}

// Also further than square to where it was, and wherever the pin beside it is drawn from.
TEST_F(PartDimension, KeepsTheArmsOfAConeThatTurns) {
  // Leans the axis of the cone by this angle from upright towards the right, about the middle of
  // its base at (70, 30, 60).
  const auto direct = [](double degrees) {
    const double x = std::sin(degrees * QORDegreeToRadian), z = std::cos(degrees * QORDegreeToRadian);
    return std::vector<double>{70, 30, 60, z, 0, -x, x, 0, z};
  };
  const QORISpecObject_var pin = QORPartBuilder::AddShaft(plate.tool, {{20, 30, 10}, {1, 0, 0}, {0, 0, 1}},
                                                          {0, 0, 1, 5, 0, 1, 5, 40, 1, 0, 40}, QOR2PI),
                           cone = QORPartBuilder::AddShaft(plate.tool, {{70, 30, 60}, {1, 0, 0}, {0, 0, 1}},
                                                           {0, 0, 1, 8, 0, 1, 6, 20, 1, 0, 20}, QOR2PI);
  constexpr double start = 30;
  QORFields(cone).SetReals("Plane", direct(start));
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const double x = std::sin(start * QORDegreeToRadian), z = std::cos(start * QORDegreeToRadian);
  // Halfway up the cone, where its radius is 7, on the left outline.
  const QORMathPoint2D onCone(70 - 7 * z + 10 * x, 60 + 7 * x + 10 * z);
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{25, 30}}, {onCone}}, {45, 60});
  // The radius goes from 8 to 6 over a height of 20, so the left outline leans 5.7 degrees further
  // than the axis. At 130 the angle to the upright pin is thus 135.7.
  const double lean = std::atan(0.1);
  for (const double degrees : {start, 130.0, 40.0, 130.0}) {
    QORFields(cone).SetReals("Plane", direct(degrees));
    Expect(angle, degrees * QORDegreeToRadian + lean);
  }
  // The pin is drawn from its upper end downwards. It fills the same space, but its own direction
  // is reversed, and the angle must not follow that.
  QORFields(pin).SetReals("Plane", {20, 30, 50, 1, 0, 0, 0, 0, -1});
  Expect(angle, 130 * QORDegreeToRadian + lean);
}
