// Lengths between the grooves and cross holes of a journal: others are cut into it later, or are moved, or go.
#include <array>
#include <cmath>
#include <string>

#include "host/features/feature.h"
#include "interfaces/dimension_line.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// Expect compares against this value exactly, which works because no land that can be measured has
// a length of zero.
constexpr double gone = 0;  // the length is marked

// The parameter decides whether the journal is shown whole or as a section, so each test runs on
// both kinds of view.
class Land : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  // 60 long and 40 wide. The groove of 2 begins at 10, and the hole of 6 runs through from above at 41.
  Land() {
    // The body must be turned before anything is cut from it. The tool is ready by then, as
    // members are initialised before the constructor's body runs.
    Turn(tool);
    groove = Groove(10, tool);
    hole = Drill(41, tool);
    Show(QORPartBuilder::GetRoot(document));
  }
  // Replaces the view and its lengths, so a later Expect checks those of the last product shown.
  // The picks at 3, 20 and 55 fall into the lands 0 to 10, 12 to 38 and 44 to 60, first on the
  // upper side and then on the lower one.
  void Show(const QORIProduct_var& product) {
    view = sheet.Show(product, Sheet::Front());
    // The line runs along the axis and 5 past either end of the journal, so the whole length is
    // cut.
    if (GetParam()) Sheet::Cut(view, {-5, 0, 65, 0});
    lengths.clear();
    for (const double side : {20, -20})
      for (const double x : {3, 20, 55}) lengths.push_back(Create(DrwDimLength, {{{x, side}}}, {x, 2 * side}));
  }
  QORISpecObject_var Turn(const QORISpecObject_var& journal) const {
    return QORPartBuilder::AddShaft(journal, along, {0, 0, 1, 20, 0, 1, 20, 60, 1, 0, 60}, QOR2PI);
  }
  // Of each point, the first number is the distance from the axis and the second the place along
  // it. The floor lies at 18, and 30 is well outside the radius of 20, so the groove opens through
  // the surface.
  static std::vector<double> GetProfile(double x) { return {18, x, 1, 30, x, 1, 30, x + 2, 1, 18, x + 2}; }
  QORISpecObject_var Groove(double x, const QORISpecObject_var& journal) const {
    QORRawColldouble profile;
    for (const double each : GetProfile(x)) profile.Append(each);
    return QORPartBuilder::AddShaft(journal, along, profile, QOR2PI, 1);
  }
  // Starts 10 above the surface and goes 60 deep, from 30 down to -30, so it leaves the journal on
  // the far side. It takes 3 to either side of x: at 41, that is 38 to 44.
  static QORISpecObject_var Drill(double x, const QORISpecObject_var& journal) {
    return QORPartBuilder::AddHole(journal, {x, 0, 30}, {0, 0, -1}, 6, 60);
  }
  // Takes one value for each land. The lengths are stored three to a side, so the index modulo 3
  // gives both sides of a land the same value.
  void Expect(const char* when, const std::array<double, 3>& expected) const {
    SCOPED_TRACE(when);
    // Brings the sheet up to date with the changed model before anything is read from it.
    QORUpdateContainer(sheet.GetContainer());
    for (std::size_t i = 0; i < lengths.size(); ++i) {
      const double value = expected[i % 3];
      ASSERT_TRUE(lengths[i]);
      // Checked in both directions: a length that still has a value must not be marked either.
      EXPECT_EQ(IsMarked(lengths[i]), value == gone) << i;
      if (value == gone) continue;
      EXPECT_NEAR(lengths[i]->GetValue()->GetValue(), value, 1e-6) << i;
    }
  }

  // The first direction of this plane is Y and the second X, so profiles are given as radius and
  // then length, and are turned about X.
  const QORMathPlane along{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
  QORDocument* document = QORPartBuilder::CreatePart("Journal");
  // Derived from the document, so it has to be declared after it.
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var groove, hole;
  std::vector<QORIDrwDimDimension_var> lengths;
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(InAView, Land, testing::Values(false));
INSTANTIATE_TEST_SUITE_P(InASection, Land, testing::Values(true));

TEST_P(Land, IsAsLongAsBeforeWhateverIsCutIntoIt) {
  const std::array<double, 3> whole{10, 26, 16};
  Expect("at first", whole);
  // The grooves start at 2, 15, 30 and 52, and the holes span 3 to 9, 16 to 22, 31 to 37 and 53 to
  // 59, so each lies inside a single land. Some remove the very spot that was picked, such as the
  // groove from 2 to 4 for the pick at 3.
  for (const double x : {2, 15, 30, 52}) {
    QORISpecObject_var other = Groove(x, tool);
    Expect("with another groove", whole);
    // Removed before the next cut, so there is just one additional cut at a time.
    QORDeleteFeature(other);
    other = Drill(x + 4, tool);
    Expect("with another hole", whole);
    QORDeleteFeature(other);
  }
}

// Where one end is gone, it goes on to the next one. Where its ends have changed places, nothing lies between them.
TEST_P(Land, EndsAtTheSameGrooveAndHole) {
  // The groove now takes 15 to 17, which leaves 0 to 15 before it and 17 to 38 up to the hole.
  QORFields(groove).SetReals("Profile", GetProfile(15));
  Expect("with the groove elsewhere", {15, 21, 16});
  // The groove now takes 50 to 52. The first length still runs to it, across the hole, and the
  // last one runs from 44 to 60 across the groove. The middle one would have to run from 52 back
  // to 38.
  QORFields(groove).SetReals("Profile", GetProfile(50));
  Expect("with the groove behind the hole", {50, gone, 16});
  // A marked length has to recover once its ends are in order again.
  QORFields(groove).SetReals("Profile", GetProfile(10));
  Expect("with the groove back", {10, 26, 16});
  // The middle length now runs on to the end of the journal, and the last one back to the groove:
  // both span 12 to 60.
  QORDeleteFeature(hole);
  Expect("without the hole", {10, 48, 48});
  // The outer lengths reach from end to end, while the middle one has lost both of its own ends.
  QORDeleteFeature(groove);
  Expect("without both", {60, gone, 60});
}

// All lands are as wide, whichever of them it was.
TEST_P(Land, HasItsDiameterWhenTheGrooveAtItsEndIsGone) {
  std::vector<std::pair<QORIDrwDimDimension_var, double>> widths;
  const QORISpecObject_var other = Groove(25, tool);
  // The view must show the second groove before the picks, as those at 20 and 30 are meant for the
  // lands on either side of it.
  Sheet::Update(view);
  for (const double x : {3, 20, 30, 55}) {
    widths.emplace_back(Create(DrwDimDiameterCylinder, {{{x, 20}}}, {x, 0}), 40);
    widths.emplace_back(Create(DrwDimRadiusCylinder, {{{x, 20}}}, {x, 0}), 20);
  }
  // The first deletion joins 0 to 10 with 12 to 25, and the second joins the result with 27 to 38.
  // Diameter and radius stay 40 and 20 throughout.
  for (const QORISpecObject_var& each : {groove, other}) {
    QORDeleteFeature(each);
    // Qualified because the Expect of this class, which takes a whole set of lengths, hides the
    // inherited one.
    for (const auto& [dimension, value] : widths) PartDimension::Expect(dimension, value);
  }
}

// Made in another order, with a groove more in each land, and its own ones elsewhere.
TEST_P(Land, EndsAtTheSameGrooveAndHoleInTheNextRevision) {
  // Builds a separate document with the cuts in the order given. The names are what the revisions
  // have in common, since order and places differ.
  const auto make = [this](const std::vector<std::pair<const char*, double>>& cuts) {
    QORDocument* const revision = QORPartBuilder::CreatePart("Journal");
    const QORISpecObject_var journal = QORPartBuilder::GetTool(revision);
    QORISpecObject_var made = Turn(journal);
    QORFeature::Of(made)->SetName("Journal");
    for (const auto& [name, x] : cuts) {
      // Making a string of one side compares the text, where two plain character pointers would
      // compare addresses.
      made = name == std::string("Hole") ? Drill(x, journal) : Groove(x, journal);
      QORFeature::Of(made)->SetName(name);
    }
    return QORPartBuilder::GetRoot(revision);
  };
  // In the next revision, the hole takes 37 to 43 and the groove 12 to 14. That leaves 0 to 12, 14
  // to 37 and 43 to 60, with A, B and C each inside one of them.
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        first = make({{"Groove", 10}, {"Hole", 41}}),
                        next = make({{"Hole", 40}, {"A", 3}, {"B", 25}, {"Groove", 12}, {"C", 50}}),
                        instance = QORProductBuilder::AddInstance(root, QORILinkableObject_var(first)->GetDocument());
  // The constructor has shown the part by itself. The lengths must be made on the assembly
  // instead, where the part can be exchanged beneath them.
  Show(root);
  Expect("at first", {10, 26, 16});
  QORFields(instance).SetObject("Reference", next);
  Expect("in the next revision", {12, 23, 17});
  QORFields(instance).SetObject("Reference", first);
  Expect("in the first one again", {10, 26, 16});
}

// Both pieces beside a bore end at that and at the rim, as both arcs between two cross holes end at these: only their
// order tells one from the other.
class LandBesideItsLike : public PartDimension {
 protected:
  // Turns an angle from the X axis and a distance from the centre into coordinates.
  static QORMathPoint2D GetPlace(double degrees, double radius) {
    return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
  }
  void Show(const QORMathPlane& plane, const std::array<double, 4>& cut) {
    view = sheet.Show(root, plane);
    Sheet::Cut(view, {cut[0], cut[1], cut[2], cut[3]});
  }
  QORISpecObject_var DrillAt(double x, double diameter) const {
    return QORPartBuilder::AddHole(tool, {x, 0, 20}, {0, 0, -1}, diameter, 20);
  }
  // Half a turn about Z, which takes x and y to their negatives. It moves the instance and not the
  // part, so holes drilled afterwards are still placed in the part's own coordinates.
  void TurnRound() const {
    QORProductBuilder::Move(instance, QORMathTransformation({{-1, 0, 0}, {0, -1, 0}, {0, 0, 1}}, {0, 0, 0}));
  }

  QORDocument* document = QORPartBuilder::CreatePart("Cam");
  // A disc of radius 100 about the origin and 20 thick. The tests make their bores in it.
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                           disc = QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, 100}, 20);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        instance = QORProductBuilder::AddInstance(root, document);
};

TEST_F(LandBesideItsLike, StaysOnItsSideOfAnEccentricBore) {
  // The bore takes 5 to 35, which leaves 105 on the left, from -100, and 65 on the right, up to
  // 100.
  DrillAt(20, 30);
  Show(Sheet::Front(), {-110, 0, 110, 0});
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{-50, 20}}}, {-50, 40}),
                                right = Create(DrwDimLength, {{{50, 20}}}, {50, 40}),
                                thickness = Create(DrwDimDistance, {{{-50, 0}}, {{-50, 20}}}, {-50, 10});
  for (const bool isTurned : {false, true}) {
    if (isTurned) TurnRound();
    // One hole in each piece. The one at -50 goes right through the spot where the left length and
    // the thickness were picked.
    for (const double x : {-50, 60}) {
      SCOPED_TRACE(x);
      const QORISpecObject_var hole = DrillAt(x, 10);
      Expect(left, 105);
      Expect(right, 65);
      Expect(thickness, 20);
      // The thickness is 20 on both sides of the bore, so its value can't show where it is. Its
      // dimension line can: it has to change sides along with the part, and only then.
      QORMathPoint2D middle;
      thickness->GetDimensionLine()->GetDimLineMiddlePoint(&middle.x);
      EXPECT_EQ(middle.x > 0, isTurned) << "it went over to the other side";
      QORDeleteFeature(hole);
    }
  }
}

// Cut along its second direction, and then a little to either side of that.
TEST_F(LandBesideItsLike, StaysOnItsSideWhenItsPartTurnsALittle) {
  QORPartBuilder::AddHole(tool, {0, 20, 20}, {0, 0, -1}, 30, 20);
  Show(Sheet::Front(), {-110, 0, 110, 0});
  // The rows are where the part's axes go. At zero, its Y axis lies along the cut, and the bore's
  // centre comes to 20 on the right.
  const auto turn = [this](double radians) {
    const double cosine = std::cos(radians), sine = std::sin(radians);
    QORProductBuilder::Move(instance, {{{sine, -cosine, 0}, {cosine, sine, 0}, {0, 0, 1}}, {}});
  };
  // The lengths are picked in this position, so the part has to be turned before they are made.
  turn(0);
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{-50, 20}}}, {-50, 40}),
                                right = Create(DrwDimLength, {{{50, 20}}}, {50, 40});
  for (const double radians : {0.0, 0.1, -0.1}) {
    SCOPED_TRACE(radians);
    turn(radians);
    // The turn lifts the bore's centre off the cut by 20 times the sine, so the cut crosses it in
    // a chord shorter than 30. At 0.1, the middle is about 19.90 and half the chord 14.87, which
    // makes the left length about 105.03 and the right one 65.23.
    const double middle = 20 * std::cos(radians), half = std::sqrt(225 - 400 * std::sin(radians) * std::sin(radians));
    Expect(left, 100 + middle - half);
    Expect(right, 100 - middle - half);
  }
}

TEST_F(LandBesideItsLike, StaysBetweenTheSameCrossHoles) {
  // The bore of 180 leaves a wall from 90 to 100.
  QORPartBuilder::AddHole(tool, {0, 0, 20}, {0, 0, -1}, 180, 20);
  // Drills from 110 towards the axis and stops at 80, so it goes through the wall on one side
  // only.
  const auto drill = [this](double degrees) {
    const QORMathPoint2D from = GetPlace(degrees, 110);
    return QORPartBuilder::AddHole(tool, {from.x, from.y, 10}, {-from.x, -from.y, 0}, 8, 30);
  };
  drill(20);
  const QORISpecObject_var second = drill(110);
  Show({{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {-110, 0, 110, 0});
  // The angle that a hole of 8 takes from the circle of radius 100: half its width is 4, and the
  // sine of half the angle 4 / 100. An arc loses half of that at either end, so a quarter turn
  // comes to about 149.08.
  const double hole = 2 * std::asin(0.04);
  const QORIDrwDimDimension_var shorter = Create(DrwDimLengthCircular, {{GetPlace(65, 100)}}, GetPlace(65, 120)),
                                longer = Create(DrwDimLengthCircular, {{GetPlace(245, 100)}}, GetPlace(245, 120));
  for (const bool isTurned : {false, true}) {
    if (isTurned) TurnRound();
    // The hole at 60 degrees parts the shorter arc, and the one at 200 the longer.
    for (const double degrees : {60, 200}) {
      SCOPED_TRACE(degrees);
      const QORISpecObject_var other = drill(degrees);
      Expect(shorter, 100 * (QORPI / 2 - hole));
      Expect(longer, 100 * (1.5 * QORPI - hole));
      QORDeleteFeature(other);
    }
  }
  // With the second hole at 230 degrees, the arc from 20 grows to 210 degrees, and the other
  // shrinks to 150. The one called shorter is now the longer one, so size can't be what tells them
  // apart.
  const QORMathPoint2D from = GetPlace(230, 110);
  QORFields(second).SetReals("Origin", {from.x, from.y, 10});
  // Has to change along with the origin, or the hole would no longer point to the axis.
  QORFields(second).SetReals("Direction", {-from.x, -from.y, 0});
  Expect(shorter, 100 * (210 * QORDegreeToRadian - hole));
  Expect(longer, 100 * (150 * QORDegreeToRadian - hole));
}

// The arcs between notches in the rim of a disc, and between cross holes of a tube, of which the last one is more than
// half a turn.
class ArcBetween : public LandBesideItsLike, public testing::WithParamInterface<bool> {
 protected:
  // A notch is centred on the rim, so half of it lies outside the disc, and it goes through the
  // full thickness. A cross hole starts outside the rim and runs inwards at half the height.
  QORISpecObject_var Part(double degrees) const {
    const QORMathPoint2D at = GetPlace(degrees, IsNotched() ? 100 : 110);
    return IsNotched() ? QORPartBuilder::AddHole(tool, {at.x, at.y, 20}, {0, 0, -1}, 8, 20)
                       : QORPartBuilder::AddHole(tool, {at.x, at.y, 10}, {-at.x, -at.y, 0}, 8, 30);
  }
  // Must place a hole just as Part does. A notch points down wherever it is, so its direction
  // stays.
  void Move(const QORISpecObject_var& hole, double degrees) const {
    const QORMathPoint2D at = GetPlace(degrees, IsNotched() ? 100 : 110);
    QORFields(hole).SetReals("Origin", {at.x, at.y, IsNotched() ? 20. : 10.});
    if (!IsNotched()) QORFields(hole).SetReals("Direction", {-at.x, -at.y, 0});
  }
  // The disc is seen whole. The other case needs the bore to become a tube, and a cut at 10, the
  // height at which the axes of the cross holes lie.
  void ShowRing() {
    if (IsNotched()) {
      view = sheet.Show(root, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}});
    } else {
      QORPartBuilder::AddHole(tool, {0, 0, 20}, {0, 0, -1}, 180, 20);
      Show({{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {-110, 0, 110, 0});
    }
  }
  // The angle only picks an arc, so it must not fall into a hole or notch.
  QORIDrwDimDimension_var Measure(double degrees) {
    return Create(DrwDimLengthCircular, {{GetPlace(degrees, 100)}}, GetPlace(degrees, 120));
  }
  // Takes the angle between the centres. A notch meets the rim where the chord from its centre is
  // 4, so it takes twice asin(2 / 100) to either side. A cross hole has parallel walls and takes
  // asin(4 / 100). For 90 degrees, that gives about 149.079 and 149.077.
  double GetLength(double degrees) const {
    const double hole = IsNotched() ? 4 * std::asin(0.02) : 2 * std::asin(0.04);
    return 100 * (degrees * QORDegreeToRadian - hole);
  }
  static bool IsNotched() { return GetParam(); }
};
INSTANTIATE_TEST_SUITE_P(Of, ArcBetween, testing::Bool(),
                         [](const auto& each) { return each.param ? "Notches" : "CrossHoles"; });

TEST_P(ArcBetween, GoesTheLongWayRoundWhenItIsParted) {
  // The arcs between them are 50, 70 and 240 degrees. The picks at 260 and 45 are the middles of
  // the last and the first.
  for (const double degrees : {20, 70, 140}) Part(degrees);
  ShowRing();
  const QORIDrwDimDimension_var longer = Measure(260), shorter = Measure(45);
  // The one at 300 leaves pieces of 160 and 80 degrees, both less than half a turn, yet the length
  // must still span 240. The one at 50 parts the short arc.
  for (const double degrees : {300, 50}) {
    SCOPED_TRACE(degrees);
    const QORISpecObject_var other = Part(degrees);
    Expect(longer, GetLength(240));
    Expect(shorter, GetLength(50));
    QORDeleteFeature(other);
  }
}

TEST_P(ArcBetween, IsNeverTakenForTheOtherOne) {
  const QORISpecObject_var first = Part(20), second = Part(110);
  ShowRing();
  const QORIDrwDimDimension_var longer = Measure(245), shorter = Measure(65);
  const auto expectBoth = [&] {
    Expect(longer, GetLength(270));
    Expect(shorter, GetLength(90));
  };
  // Checked only after both have moved: in between, they are just 30 degrees apart. Afterwards it
  // is 90 again.
  Move(first, 80);
  Move(second, 170);
  expectBoth();
  // The mirror image turns the way round. A rim can't tell that, and has its lengths marked.
  Move(first, -80);
  Move(second, -170);
  if (!IsNotched()) return expectBoth();
  // The marks are read directly here, so the sheet has to be updated first.
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(longer));
  EXPECT_TRUE(IsMarked(shorter));
}

// Of a rail with four holes, cut along them. Another land comes to end, or to lie, right where each was.
TEST_F(PartDimension, NotesStayOnTheirLandWhenTheHolesMoveAlongWithTheEnd) {
  // Each case starts from the state that the one before it left, so their order matters. Land i
  // lies between ends i and i + 1.
  const struct {
    const char* what;
    std::vector<double> ends;  // of the rail, and the holes between them
  } cases[] = {{"in another pitch", {0, 300, 600, 900, 1200, 1500}},
               {"in the first one again", {0, 200, 400, 600, 800, 1000}},
               {"longer before the first hole", {0, 400, 600, 800, 1000, 1200}},
               {"as short as it was", {0, 200, 400, 600, 800, 1000}},
               {"in another pitch from the first hole on", {0, 200, 600, 1000, 1400, 1600}}};
  const auto draw = [](double length) { return std::vector<double>{0, 0, 1, length, 0, 1, length, 40, 1, 0, 40}; };
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Rail")),
                           rail = QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 1000, 0, 1, 1000, 40, 1, 0, 40}, 10);
  std::vector<QORISpecObject_var> holes;
  for (const double x : {200, 400, 600, 800})
    holes.push_back(QORPartBuilder::AddHole(tool, {x, 20, 10}, {0, 0, -1}, 12, 10));
  view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(tool)->GetDocument()), Sheet::Front());
  // Runs through the centres of the holes, and far enough for the longest rail, which is 1600.
  Sheet::Cut(view, {-5, 20, 2000, 20});
  std::vector<QORIDrwLeader_var> notes;
  std::vector<QORIDrwDimDimension_var> lengths;
  // The middles of the five lands at the first pitch of 200, on the top edge.
  for (const double x : {100, 300, 500, 700, 900}) {
    notes.push_back(WriteNote(view, {x, 10}, FindItem({x, 10})));
    lengths.push_back(Create(DrwDimLength, {{{x, 10}}}, {x, 30}));
  }
  for (const auto& [what, ends] : cases) {
    SCOPED_TRACE(what);
    // The rail and all its holes are changed before anything is checked.
    QORFields(rail).SetReals("Profile", draw(ends.back()));
    for (std::size_t i = 0; i < holes.size(); ++i) QORFields(holes[i]).SetReals("Origin", {ends[i + 1], 20, 10});
    for (std::size_t i = 0; i < notes.size(); ++i) {
      // The ends are centres of holes, of which each takes 6 from the land beside it. The outer
      // lands have a hole at one end only: at a pitch of 300, they are 294 long and the inner ones
      // 288.
      Expect(lengths[i], ends[i + 1] - ends[i] - (i == 0 || i == 4 ? 6 : 12));
      EXPECT_GT(notes[i]->GetPoint(1).x, ends[i]) << i;
      EXPECT_LT(notes[i]->GetPoint(1).x, ends[i + 1]) << i;
    }
  }
}

// Picked on the step itself, near its end. Behind a groove it goes on.
TEST_F(PartDimension, ReachesTheEndOfAStepThatGetsAGroove) {
  const QORMathPlane along{{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
  for (const double endRadius : {15, 19}) {  // a cylinder, and a cone
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Tenon"));
    // The radius is 10 up to 60. There it steps up to 15, and from there runs straight to the end
    // radius at 140.
    QORPartBuilder::AddShaft(tool, along, {0, 0, 1, 10, 0, 1, 10, 60, 1, 15, 60, 1, endRadius, 140, 1, 0, 140}, QOR2PI);
    view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(tool)->GetDocument()), Sheet::Front());
    std::vector<std::pair<QORIDrwDimDimension_var, double>> places;
    for (const int side : {1, -1})
      for (const auto& [place, near] : {std::pair(60, 62), {140, 138}}) {
        // The point on the step is 2 inside its end, at the radius the step has there: on the
        // cone, 15.1 at 62 and 18.9 at 138. The other point is on the end face at 0, so the
        // distance along X is the place itself.
        const QORMathPoint2D face(0, 3), step(near, side * (15 + (endRadius - 15) * (near - 60) / 80)), line(20, 40);
        const auto from = Select(view, {FindItem(face), face}), to = Select(view, {FindItem(step), step});
        places.emplace_back(
            QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, {from.get(), to.get()}, &line.x, DrwDimXMeasure,
                                                      DrwDimXRep, nullptr, QORDrwDimFactory::Associative, 0, false),
            place);
      }
    // Starts as a sliver outside the radius of 10, where there is nothing to cut, and gets its
    // real profile in the loop below.
    const QORISpecObject_var groove = QORPartBuilder::AddShaft(tool, along, {13, 0, 1, 30, 0, 1, 30, 1}, QOR2PI, 1);
    for (const double x : {70, 95, 120}) {
      SCOPED_TRACE(testing::Message() << "up to " << endRadius << " from the axis, groove at " << x);
      // The floor at 13 is below the step's surface, so the groove parts it into two pieces, of
      // which each has just one of its ends.
      QORFields(groove).SetReals("Profile", {13, x, 1, 30, x, 1, 30, x + 10, 1, 13, x + 10});
      for (const auto& [dimension, place] : places) Expect(dimension, place);
    }
  }
}

// Holes from below that reach halfway under a rib leave ceilings level with the top of its plate. They are no lands of
// that: beside the shorter rib of the next revision, it has a single one.
TEST_F(PartDimension, KeepsALevelFaceThatOtherRibsPart) {
  // The plate is 10 thick. The rib starts inside it at 5 and rises to 20, between 60 and 80. Holes
  // at 60 and 80 are centred on its flanks, so half of each lies beneath it.
  const auto make = [](double ribLength, std::vector<double> holes) {
    QORDocument* const document = QORPartBuilder::CreatePart("Ribbed");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 100, 0, 1, 100, 40, 1, 0, 40}, 10);
    QORPartBuilder::AddPad(tool, {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}},
                           {60, 0, 1, 80, 0, 1, 80, ribLength, 1, 60, ribLength}, 15);
    for (const double x : holes) QORPartBuilder::AddHole(tool, {x, 8, 10}, {0, 0, -1}, 6, 10);
    return QORPartBuilder::GetRoot(document);
  };
  // A rib of 40 crosses the whole plate and parts its top in two. One of 30 leaves a strip of 10
  // that joins both sides. The next revision also has its new hole made before the others.
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        first = make(40, {60, 80}), next = make(30, {40, 60, 80});
  const QORISpecObject_var instance =
      QORProductBuilder::AddInstance(root, QORILinkableObject_var(first)->GetDocument());
  view = sheet.Show(root, Sheet::Front());
  // Passes through both ribs, as even the shorter one reaches 30, but misses the holes, which lie
  // between 5 and 11.
  Sheet::Cut(view, {-5, 20, 105, 20});
  const QORIDrwDimDimension_var left = Create(DrwDimDistance, {{{30, 0}}, {{30, 10}}}, {-10, 5}),
                                right = Create(DrwDimDistance, {{{90, 0}}, {{90, 10}}}, {110, 5});
  // Goes to the next revision and back, so both lengths must hold when the two sides become one
  // face and when they part again.
  for (const QORIProduct_var& shown : {next, first}) {
    QORFields(instance).SetObject("Reference", shown);
    Expect(left, 10);
    Expect(right, 10);
  }
}
