// A shaft with a keyway and a cross hole, in a view and cut along its axis: its dimensions stay on the side that they
// were put on, whatever is milled into the other one, however the view is turned, and wherever they are copied to.
#include <algorithm>
#include <cmath>

#include "host/drawing/view.h"
#include "host/features/copy_paste.h"
#include "host/features/fields.h"
#include "interfaces/dimension_line.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

constexpr double toDegrees = 180 / QORPI;

class Shaft : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  // It lies along the x axis: 30 wide up to 40, 45 wide up to 90, then a cone that narrows from 36 to 28 up to 130. The
  // keyway lies above, 17.5 from the axis, and the hole of 8 runs through from above at 60.
  Shaft() {
    turned = QORPartBuilder::AddShaft(
        tool, QORMathPlane({0, 0, 0}, {0, 1, 0}, {1, 0, 0}),
        {0, 0, 1, 13, 0, 1, 15, 2, 1, 15, 40, 1, 22.5, 40, 1, 22.5, 90, 1, 18, 90, 1, 14, 130, 1, 0, 130}, QOR2PI);
    Mill(70, 17.5, 1);
    QORPartBuilder::AddHole(tool, {60, 0, 30}, {0, 0, -1}, 8, 60);
  }
  // 12 long and 6 wide, from the height outwards.
  QORISpecObject_var Mill(double x, double height, int outwards) const {
    return QORPartBuilder::AddPad(tool, QORMathPlane({x, -3, height}, {1, 0, 0}, {0, 1, 0}),
                                  {0, 0, 1, 12, 0, 1, 12, 6, 1, 0, 6}, outwards * 40, 1);
  }
  QORIView_var Show(const QORMathPlane& plane, bool isCut) const {
    const QORIView_var shown = sheet.Show(QORPartBuilder::GetRoot(document), plane);
    if (!isCut) return shown;
    Sheet::Cut(shown, {-200, 0, 200, 0});
    return shown;
  }
  static double Read(const QORIDrwDimDimension_var& dimension) {
    if (!dimension) return 0;
    return dimension->GetValue()->GetValue() * (dimension->GetDimensionType() == DrwDimAngle ? toDegrees : 1);
  }

  struct Case {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
    double value;
    QORDrwDimMeasuringMode measuring = DrwDimProjectedMeasure;
    QORIDrwDimDimension_var dimension = {};
  };
  void Make(std::vector<Case>& cases) {
    for (Case& each : cases) {
      const QORDrwDimMeasuringMode measuring = each.measuring;
      each.dimension = Create(each.kind, each.picks, each.place);
      ASSERT_TRUE(each.dimension) << each.what;
      if (measuring != DrwDimProjectedMeasure) each.dimension->GetDimensionLine()->SetLineMode(measuring, nullptr);
    }
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(cases, "as it was made");
  }
  static void Expect(const std::vector<Case>& cases, const char* when) {
    for (const Case& each : cases) {
      EXPECT_NEAR(Read(each.dimension), each.value, 1e-6) << each.what << ", " << when;
      EXPECT_FALSE(IsMarked(each.dimension)) << each.what;
    }
  }
  std::vector<Case> ListCases() const {
    const double half = std::atan(0.1) * toDegrees;
    return {{"from the keyway to the far side", DrwDimDistance, {{{75, 17.5}}, {{45, -22.5}}}, {-20, 0}, 40},
            {"from the keyway to the near side", DrwDimDistance, {{{75, 17.5}}, {{88, 22.5}}}, {-30, 0}, 5},
            {"above, from step to step", DrwDimDistance, {{{42, 22.5}}, {{20, 15}}}, {-40, 0}, 7.5},
            {"across, from step to step", DrwDimDistance, {{{42, 22.5}}, {{20, -15}}}, {-50, 0}, 37.5},
            {"to the near wall of the hole", DrwDimDistance, {{{0, 5}}, {{56, 5}}}, {30, -40}, 56},
            {"to the far wall of the hole", DrwDimDistance, {{{0, 5}}, {{64, 5}}}, {30, -50}, 64},
            {"the cone", DrwDimAngle, {{{110, 16}}}, {100, 0}, 2 * half},
            {"the sides of the cone", DrwDimAngle, {{{110, 16}}, {{110, -16}}}, {100, 0}, 2 * half},
            {"the cone and its end", DrwDimAngle, {{{110, 16}}, {{130, 5}}}, {125, 0}, 90 + half},
            {"the cone and the bevel", DrwDimAngle, {{{110, 16}}, {{1, 14}}}, {20, 0}, 135 - half},
            {"along the cone", DrwDimLength, {{{110, 16}}}, {110, 40}, 40, DrwDimXMeasure},
            {"how the cone narrows", DrwDimLength, {{{110, -16}}}, {150, -16}, 4, DrwDimYMeasure}};
  }

  static QORMathPlane FromTheFront() { return {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}; }

  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var turned;
};

TEST_P(Shaft, KeepsItsDimensionsOnTheirSide) {
  view = Show(FromTheFront(), GetParam());
  std::vector<Case> cases = ListCases();
  Make(cases);
  const QORISpecObject_var below = Mill(70, -18, -1), inTheEnd = Mill(10, 12, 1);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  Expect(cases, "with more keyways");
  const QORISpecObject_var throughTheRim = QORPartBuilder::AddHole(tool, {4, -60, 5}, {0, 1, 0}, 6, 120);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  Expect(cases, "with a hole through the rim of the bevel");
  for (const QORISpecObject_var& each : {below, inTheEnd, throughTheRim}) QORDeleteFeature(each);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  Expect(cases, "without them");
}

TEST_P(Shaft, KeepsItsDimensionsInATurnedView) {
  view = Show(FromTheFront(), GetParam());
  std::vector<Case> cases = ListCases();
  Make(cases);
  const struct {
    const char* how;
    QORMathVector x, y;
  } turns[] = {{"from behind", {-1, 0, 0}, {0, 0, 1}},
               {"upside down", {-1, 0, 0}, {0, 0, -1}},
               {"upright", {0, 0, 1}, {-1, 0, 0}},
               {"slanting", {0.6, 0, 0.8}, {-0.8, 0, 0.6}},
               {"as it was", {1, 0, 0}, {0, 0, 1}}};
  for (const auto& [how, x, y] : turns) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane({{0, 0, 0}, x, y}), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(cases, how);
  }
}

TEST_P(Shaft, HasTheAngleOfItsConeWhicheverWayThatNarrows) {
  view = Show(FromTheFront(), GetParam());
  const double degrees = 2 * std::atan(0.1) * toDegrees;
  std::vector<Case> cases = {{"the cone", DrwDimAngle, {{{110, 16}}}, {100, 0}, degrees},
                             {"its sides", DrwDimAngle, {{{110, 16}}, {{110, -16}}}, {100, 0}, degrees},
                             {"the rest", DrwDimAngle, {{{110, -16}}, {{110, 16}}}, {400, 0}, 360 - degrees}};
  Make(cases);
  for (const char* when : {"turned round", "as it was"}) {
    std::vector<double> profile = QORFields(turned).GetReals("Profile");
    std::iter_swap(std::ranges::find(profile, 18), std::ranges::find(profile, 14));
    QORFields(turned).SetReals("Profile", profile);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(cases, when);
  }
}

// Its other end points to the right now, or the view shows it in a mirror.
TEST_P(Shaft, HasTheAngleBesideItsEndWhicheverWayItLies) {
  view = Show(FromTheFront(), GetParam());
  const double half = std::atan(0.1) * toDegrees;
  std::vector<Case> cases = {{"above", DrwDimAngle, {{{110, 16}}, {{130, 5}}}, {120, 5}, 90 + half},
                             {"below", DrwDimAngle, {{{130, -5}}, {{110, -16}}}, {120, -5}, 90 + half}};
  Make(cases);
  for (const double along : {-1, 1, -1}) {
    QORFields(turned).SetReals("Plane", {0, 0, 0, 0, 1, 0, along, 0, 0});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(cases, along < 0 ? "turned round" : "turned back");
  }
}

// A view from another side shows other sizes between the same elements. There a copy says the same, or isn't made.
TEST_P(Shaft, SaysTheSameInEveryViewThatItIsCopiedTo) {
  view = Show(FromTheFront(), GetParam());
  std::vector<Case> cases = ListCases();
  cases.push_back({"the length", DrwDimDistance, {{{0, 5}}, {{130, 5}}}, {60, -60}, 130});
  Make(cases);
  const struct {
    const char* from;
    QORIView_var view;
    bool showsAll;
  } targets[] = {{"behind", Show({{0, 0, 0}, {-1, 0, 0}, {0, 0, 1}}, GetParam()), true},
                 {"above", Show({}, false), false},
                 {"the end", Show({{0, 0, 0}, {0, 1, 0}, {0, 0, 1}}, false), false}};
  for (const auto& [from, target, showsAll] : targets) {
    std::vector<Case> copies;
    for (const Case& each : cases) {
      ASSERT_EQ(QORClipboard::Copy({each.dimension}), S_OK);
      for (const QORIDrwDimDimension_var copy : QORClipboard::Paste(target))
        if (copy) copies.push_back({each.what, each.kind, {}, {}, each.value, each.measuring, copy});
    }
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(copies, from);
    if (showsAll) {
      EXPECT_EQ(copies.size(), cases.size()) << from;
    }
  }
  Expect(cases, "after they were copied");
}

// Left and right change places when what is measured passes the vertical.
TEST_P(Shaft, HasWhatIsInItsEndAtAnyAngle) {
  const QORISpecObject_var keyway = Mill(-1, 11, 1);
  const QORISpecObject_var holes[] = {QORPartBuilder::AddHole(tool, {-1, 0, 7}, {1, 0, 0}, 3, 11),
                                      QORPartBuilder::AddHole(tool, {-1, 0, -7}, {1, 0, 0}, 3, 11)};
  QORMathVector2D out, across;  // of the keyway, as the end is looked at
  const auto turn = [&](double degrees, double floor = 11) {
    out = {std::cos(degrees / toDegrees), std::sin(degrees / toDegrees)};
    across = {-out.y, out.x};
    const QORMathPoint2D corner = QORMathPoint2D() + floor * out - 3 * across;
    QORFields(keyway).SetReals("Plane", {-1, -corner.x, corner.y, 1, 0, 0, 0, -across.x, across.y});
    for (int i : {0, 1}) {
      const QORMathPoint2D centre = QORMathPoint2D() + (i == 0 ? 7 : -7) * across;
      QORFields(holes[i]).SetReals("Origin", {-1, -centre.x, centre.y});
    }
  };
  turn(70);
  view = Show({{5, 0, 0}, {0, -1, 0}, {0, 0, 1}}, GetParam());
  const auto at = [&](double outwards, double sideways) {
    return Pick{QORMathPoint2D() + outwards * out + sideways * across};
  };
  std::vector<Case> cases = {{"to the far side", DrwDimDistance, {at(11, 0.5), at(-15, 0)}, {40, 0}, 26},
                             {"to the near wall", DrwDimDistance, {at(11, 0.5), at(1.5, 7)}, {-30, 0}, 9.5},
                             {"to the far wall", DrwDimDistance, {at(11, 0.5), at(-1.5, 7)}, {-40, 0}, 12.5},
                             {"over the holes", DrwDimDistance, {at(0, 8.5), at(0, -8.5)}, {0, 40}, 17},
                             {"between them", DrwDimDistance, {at(0, 5.5), at(0, -5.5)}, {0, 50}, 11}};
  Make(cases);
  if (GetParam()) {
    const QORIView_var fromBehind = Show({{5, 0, 0}, {0, 1, 0}, {0, 0, 1}}, true);
    for (Case each : std::vector(cases)) {
      ASSERT_EQ(QORClipboard::Copy({each.dimension}), S_OK);
      each.dimension = QORClipboard::Paste(fromBehind)[1];
      cases.push_back(each);
    }
  }
  for (const double degrees : {110, 260, 80, 300, 70}) {
    turn(degrees);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(cases, std::to_string(degrees).c_str());
  }
  turn(70, -5);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (Case& each : cases)
    for (const auto& [before, now] : {std::pair(26.0, 10.0), {9.5, 6.5}, {12.5, 3.5}})
      if (each.value == before) {
        each.value = now;
        break;
      }
  Expect(cases, "with the keyway milled past the middle");
}

TEST_P(Shaft, HasTheAnglesOfAPocketInItsEndHoweverItTurns) {
  const auto at = [](double radius, double degrees) {
    return QORMathPoint2D(radius * std::cos(degrees / toDegrees), radius * std::sin(degrees / toDegrees));
  };
  const auto getProfile = [&](double degrees) {
    const QORMathPoint2D first = at(10, degrees), second = at(10, degrees + 75);
    return std::vector<double>{0, 0, 1, first.x, first.y, 1, second.x, second.y};
  };
  const QORISpecObject_var pocket =
      QORPartBuilder::AddPad(tool, QORMathPlane({-1, 0, 0}, {0, -1, 0}, {0, 0, 1}), {0, 0, 1, 10, 0, 1, 0, 10}, -12, 1);
  QORFields(pocket).SetReals("Profile", getProfile(20));
  view = Show({{5, 0, 0}, {0, -1, 0}, {0, 0, 1}}, GetParam());
  std::vector<Case> cases = {
      {"between its sides", DrwDimAngle, {{at(5, 20)}, {at(5, 95)}}, at(30, 57), 75},
      {"beside its end", DrwDimAngle, {{at(5, 20)}, {at(10 * std::cos(37.5 / toDegrees), 57.5)}}, at(4, 60), 52.5}};
  Make(cases);
  for (const double degrees : {140, 260, 20, 215}) {
    QORFields(pocket).SetReals("Profile", getProfile(degrees));
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(cases, std::to_string(degrees).c_str());
  }
}

// It turns with the bore, but stays where it is when the bore is moved past the middle.
TEST_P(Shaft, HasTheWallBesideAnEccentricBore) {
  const QORISpecObject_var bore = QORPartBuilder::AddHole(tool, {-1, -4, 3}, {1, 0, 0}, 3, 11);
  view = Show({{5, 0, 0}, {0, -1, 0}, {0, 0, 1}}, GetParam());
  std::vector<Case> cases = {{"the thin wall", DrwDimDistance, {{{12, 9}}, {{5.2, 3.9}}}, {30, 0}, 8.5},
                             {"the thick wall", DrwDimDistance, {{{-12, -9}}, {{2.8, 2.1}}}, {-30, 0}, 18.5}};
  Make(cases);
  const auto move = [&](double x, double y, const char* when) {
    QORFields(bore).SetReals("Origin", {-1, -x, y});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(cases, when);
  };
  move(-1.4, 4.8, "turned past the vertical");
  move(-4.8, -1.4, "turned on");
  std::swap(cases[0].value, cases[1].value);
  move(4, 3, "moved past the middle");
}

INSTANTIATE_TEST_SUITE_P(All, Shaft, testing::Bool(),
                         [](const auto& info) { return info.param ? "InASection" : "InAView"; });

// There its rim falls into pieces, which may be too short to tell the circle that they show as.
TEST_F(Shaft, HasTheDistanceToAHoleThatMovesOverAShoulder) {
  view = Show(FromTheFront(), false);
  const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, {39.9, -60, -5}, {0, 1, 0}, 5, 120);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORIDrwDimDimension_var dimension =
      Create(DrwDimDistance, {{{20, -15}}, {{42.4, -5}, AnnPickAxis}}, {-20, -10});
  ASSERT_TRUE(dimension);
  for (const double x : {39.9, 40.25, 40.02, 37.51, 45.0}) {
    QORFields(hole).SetReals("Origin", {x, -60, -5});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(Read(dimension), 10, 1e-4) << "at " << x;
    EXPECT_FALSE(IsMarked(dimension)) << "at " << x;
  }
}

// Both ends of the rest of its rim have the same name then.
TEST_F(PartDimension, HasTheWidthOfAShaftWhoseEndIsDrilledThrough) {
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddShaft(tool, {{0, 0, 10}, {0, 1, 0}, {1, 0, 0}}, {0, 0, 1, 16, 0, 1, 16, 20, 1, 0, 20}, QOR2PI);
  QORPartBuilder::AddHole(tool, {20, -7, 40}, {0, 0, -1}, 6, 80);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  Expect(Create(DrwDimLength, {{{20, 5}}}, {30, 5}), 20);
}

// The hole has parted it. Then that moves on, and the rim is whole.
TEST_F(PartDimension, ReachesToTheRimOfAStepWhateverThatPassesInto) {
  const double bend = 2 * std::sqrt(0.5);
  const struct {
    const char* what;
    double below;
    QORRawColldouble edge;
  } steps[] = {{"a chamfer", 20, {1, 18, 22}},
               {"a rounding", 20, {3, 18 + bend, 20 + bend, 18, 22}},
               {"a chamfer above a cone", 16, {1, 18, 22}},
               {"a cone above a cone", 16, {1, 12, 40}}};
  for (const auto& [what, below, edge] : steps) {
    SCOPED_TRACE(what);
    QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORRawColldouble profile{0, 0, 1, below, 0, 1, 20, 20};
    profile.Append(edge);
    profile.Append({1, 10, 45, 1, 10, 60, 1, 0, 60});
    QORPartBuilder::AddShaft(tool, {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, profile, QOR2PI);
    const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, {60, 0, 20.5}, {-1, 0, 0}, 6, 120);
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
    const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{5, 60}}, {{15, 20}}}, {40, 30});
    Expect(height, 40);
    QORFields(hole).SetReals("Origin", {60, 0, 52});
    Expect(height, 40);
  }
}

// The milled side of the cone is shorter than the other one. Where a groove parts it, a length is that of the picked
// piece.
TEST_F(Shaft, HasTheLengthOfTheMilledSideHoweverItTurns) {
  const auto turn = [this](double x, const QORMathVector& right, const QORMathVector& up) {
    Lay(turned, QORMathPlane({x, 0, 0}, right, up));
  };
  const double slanting = std::hypot(1, 0.1);
  QORPartBuilder::AddPad(tool, QORMathPlane({120, -30, 5}, {1, 0, 0}, {0, 1, 0}), {0, 0, 1, 40, 0, 1, 40, 60, 1, 0, 60},
                         40, 1);
  for (const bool isParted : {false, true}) {
    SCOPED_TRACE(isParted);
    if (isParted) Mill(88, 5, 1);
    view = Show(FromTheFront(), false);
    std::vector<Case> cases = {{"above", DrwDimLength, {{{110, 16}}}, {110, 40}, (isParted ? 20 : 30) * slanting},
                               {"below", DrwDimLength, {{{110, -16}}}, {110, -40}, 40 * slanting}};
    Make(cases);
    turn(220, {0, -1, 0}, {-1, 0, 0});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(cases, "turned about the upright through the middle of the cone");
    turn(0, {0, 1, 0}, {1, 0, 0});
    const double tilt = 0.3, c = std::cos(tilt), s = std::sin(tilt);
    const QORMathVector looks[][2] = {{{-1, 0, 0}, {0, 0, 1}}, {{1, 0, 0}, {0, s, c}}, {{1, 0, 0}, {0, 0, 1}}};
    for (const auto& [right, up] : looks) {
      ASSERT_EQ(view->GetGenerationData()->SetPlane({{0, 0, 0}, right, up}), S_OK);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    }
    Expect(cases, "seen from behind, from above and as before");
  }
}

// The whole part turns in the picture, or is drawn in a mirror: the flat looks another way, and so do both outlines.
TEST_F(PartDimension, StaysAtItsSideOfAShaftWithAFlatThatTurns) {
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Flat"));
  const QORMathPlane lying({0, 0, 0}, {0, 1, 0}, {1, 0, 0}), milled({20, -30, 12}, {1, 0, 0}, {0, 1, 0});
  const QORISpecObject_var shaft = QORPartBuilder::AddShaft(tool, lying, {0, 0, 1, 20, 0, 1, 20, 60, 1, 0, 60}, QOR2PI),
                           flat = QORPartBuilder::AddPad(tool, milled, {0, 0, 1, 20, 0, 1, 20, 60, 1, 0, 60}, 40, 1);
  view = sheet.Show(QORPartBuilder::GetRoot(QORILinkableObject_var(tool)->GetDocument()), Sheet::Front());
  const QORIDrwDimDimension_var far = Create(DrwDimDistance, {{{30, 12}}, {{10, -20}}}, {-20, 0}),
                                near = Create(DrwDimDistance, {{{30, 12}}, {{10, 20}}}, {-30, 0});
  const QORMathTransformation upsideDown(QORMath3x3Matrix({1, 0, 0}, {0, 1, 0}, {0, 0, -1}), {});
  const auto turn = [](const QORMathVector& axis, double degrees) {
    return QORMathTransformation::Rotation({{0, 0, 0}, axis}, degrees * QORDegreeToRadian);
  };
  const struct {
    const char* how;
    QORMathTransformation place;
    bool isMirrored;
  } places[] = {{"turned past the vertical", turn({0, 1, 0}, -134), false},
                {"turned on", turn({0, 1, 0}, 110), false},
                {"back in its place", {}, false},
                {"in a mirror", upsideDown, true},
                {"the other way round there", turn({0, 0, 1}, 180) * upsideDown, true},
                {"back at once", {}, false}};
  for (const auto& [how, place, isMirrored] : places) {
    SCOPED_TRACE(how);
    for (const auto& [feature, plane] : {std::pair(shaft, lying), {flat, milled}}) Lay(feature, place * plane);
    QORFields(flat).SetReal("Size", isMirrored ? -40 : 40);
    Expect(far, 32);
    Expect(near, 8);
  }
}

// Each of its bulges is wider than the one before, so that all of them show from the end.
TEST_F(PartDimension, HasTheDiametersOfManyBulgesWhenTheyGrow) {
  const auto getProfile = [](double size) {
    constexpr int bulges = 7, pointsOfBulge = 8, count = pointsOfBulge * bulges;
    const auto getRadius = [&](int i) { return size * (20 + 0.4 * i - 3 * std::cos(2 * QORPI * i / pointsOfBulge)); };
    std::vector<double> profile = {0, 0, 1, getRadius(0), 0, 4, double(count)};
    for (int i = 1; i <= count; ++i) profile.insert(profile.end(), {getRadius(i), 2.0 * i});
    profile.insert(profile.end(), {1, 0, 2.0 * count});
    return profile;
  };
  QORDocument* const document = QORPartBuilder::CreatePart("Wave");
  const QORISpecObject_var shaft = QORPartBuilder::AddShaft(
      QORPartBuilder::GetTool(document), {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, ToProfile(getProfile(1)), QOR2PI);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  std::vector<std::pair<QORIDrwDimDimension_var, double>> diameters;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const std::unique_ptr<QORAnnCircle2D> circle(QORAnn2DGeometry(item, QORAnnConfiguration::AnnGvqConfig).AsCircle());
    if (!circle) continue;
    diameters.emplace_back(CreateDimension(view, DrwDimDiameter, {{item, {circle->GetRadius(), 0}}}, {90, 90}),
                           2 * circle->GetRadius());
    ASSERT_TRUE(diameters.back().first);
  }
  ASSERT_GE(diameters.size(), 14u);
  constexpr double growth = 1.1, splineDiffers = 0.02;
  QORFields(shaft).SetReals("Profile", getProfile(growth));
  EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (const auto& [dimension, before] : diameters)
    EXPECT_NEAR(dimension->GetValue()->GetValue(), growth * before, splineDiffers);
}

// From above the rim of the hole crosses the axis of the shaft. What only looks as long as a diameter is none.
TEST_F(Shaft, HasTheDiameterOfWhatIsPicked) {
  view = sheet.Show(QORPartBuilder::GetRoot(document), {});
  for (const QORMathPoint2D& pick : {QORMathPoint2D(64, 0), {56, 0}, {60, 4}})
    EXPECT_NEAR(Read(Create(DrwDimDiameter, {{pick}}, {70, 30})), 8, 1e-6);
  EXPECT_NEAR(Read(Create(DrwDimDiameterEdge, {{{130, 5}}}, {150, 0})), 28, 1e-6);
  EXPECT_FALSE(Create(DrwDimDiameterEdge, {{{110, 16}}}, {150, 0})) << "the side of the cone";
  EXPECT_FALSE(Create(DrwDimDiameterEdge, {{{75, 3}}}, {75, 30})) << "the side of the keyway";
  view = Show(FromTheFront(), true);
  EXPECT_NEAR(Read(Create(DrwDimDiameterEdge, {{{130, 5}}}, {150, 0})), 28, 1e-6) << "its end, where a section cuts it";
  EXPECT_FALSE(Create(DrwDimDiameterEdge, {{{90, 20}}}, {100, 20})) << "what a section leaves of a shoulder";
}

TEST_F(PartDimension, HasTheDiameterThatIsChosenOnARing) {
  QORDocument* const document = QORPartBuilder::CreatePart("Ring");
  constexpr double radius = 50, thickness = 6;
  QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}},
                           {5, radius, 0, thickness / 2}, QOR2PI);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const QORIDrwDimDimension_var ring = Create(DrwDimDiameter, {{{0, radius - thickness / 2}}}, {70, 30});
  Expect(ring, 94);
  enum Circle : int { Inner = 1, Outer = 2, Middle = 3 };
  for (const auto& [circle, diameter] : {std::pair(Outer, 106), {Middle, 100}, {Inner, 94}, {Outer, 106}}) {
    ASSERT_EQ(QORIDrwDimDimensionMdl_var(ring)->SetTorusMeasuringMode(circle), S_OK);
    EXPECT_NEAR(ring->GetValue()->GetValue(), diameter, 1e-6);
  }
}

// Between the thickest piece and the next one, a step 70 wide, or undercuts on both sides of the thickest piece: in
// place or in the next revision, and left out again.
TEST_F(PartDimension, KeepsShouldersBesideWhichOneMoreIsPutIn) {
  enum Piece { None, Step, Undercuts };
  const auto makeProfile = [](Piece piece) {
    std::vector<double> profile{0, 0, 1, 20, 0};
    const auto add = [&](const std::vector<double>& sides) {
      profile.insert(profile.end(), sides.begin(), sides.end());
    };
    if (piece == Undercuts)
      add({1, 20, 46, 1, 16, 46, 1, 16, 50});
    else
      add({1, 20, 50});
    add({1, 40, 50, 1, 40, 150});
    if (piece == Step) add({1, 35, 150, 1, 35, 220});
    if (piece == Undercuts) add({1, 24, 150, 1, 24, 154});
    const double start = profile.back();
    add({1, 30, start, 1, 30, start + 60, 1, 0, start + 60});
    return profile;
  };
  const auto makeSpindle = [&](Piece piece) {
    QORDocument* const document = QORPartBuilder::CreatePart("Spindle");
    QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}},
                             ToProfile(makeProfile(piece)), QOR2PI);
    return document;
  };
  for (const Piece piece : {Step, Undercuts})
    for (const bool isEdited : {true, false})
      for (const bool isCut : {true, false}) {
        SCOPED_TRACE(testing::Message() << (piece == Step ? "step" : "undercuts")
                                        << (isEdited ? ", edited" : ", next revision") << (isCut ? ", cut" : ""));
        QORDocument* const document = makeSpindle(None);
        const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                              component = QORProductBuilder::AddInstance(root, document);
        view = sheet.Show(root, Sheet::Top());
        const double along[] = {-100, 0, 400, 0};
        if (isCut) QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(along, along + 2);
        Sheet::Update(view);
        const Pick first{{50, 30}}, second{{150, 38}}, end{{210, 10}};
        const QORIDrwDimDimension_var thick = Create(DrwDimDistance, {first, second}, {100, 60}),
                                      behind = Create(DrwDimDistance, {second, end}, {180, 60});
        for (const Piece present : {None, piece, None, piece}) {
          if (isEdited) {
            const QORISpecObject_var tool = QORPartBuilder::GetTool(document),
                                     shaft = QORFields(tool).GetObjects("Features")[0];
            QORFields(shaft).SetReals("Profile", makeProfile(present));
          } else {
            const QORISpecObject_var next = QORPartBuilder::GetRoot(makeSpindle(present));
            QORFields(component).SetObject("Reference", next);
          }
          Expect(thick, 100);
          Expect(behind, present == Step ? 130 : present == Undercuts ? 64 : 60);
        }
      }
}

TEST_F(PartDimension, StaysAtItsSideOfABottleThatIsDrawnTheOtherWayRound) {
  constexpr double left = -1, right = 1;  // which half was drawn
  constexpr double foot = 8, neck = 6, height = 100;
  const double middle = std::sqrt(0.5);
  const auto draw = [&](double wall, double half, bool isBack) {
    const double atFoot = wall - foot + foot * middle, atNeck = 18 - neck * middle;
    std::vector<double> profile{0, 0, 1, wall - foot, 0, 3, atFoot, foot - foot * middle, wall, foot, 1, wall, 60};
    profile.insert(profile.end(), {1, 18, 60, 3, atNeck, 66 - neck * middle, 12, 66, 1, 12, height, 1, 0, height});
    if (isBack) {
      profile = {0, height, 1, 12, height, 1, 12, 66, 3, atNeck, 66 - neck * middle, 18, 60, 1, wall, 60};
      profile.insert(profile.end(), {1, wall, foot, 3, atFoot, foot - foot * middle, wall - foot, 0, 1, 0, 0});
    }
    for (std::size_t item = 2; item < profile.size();) {
      const int points = profile[item++] == 3 ? 2 : 1;
      for (int i = 0; i < points; ++i, item += 2) profile[item] *= half;
    }
    return profile;
  };
  QORRawColldouble first;
  for (const double each : draw(30, right, false)) first.Append(each);
  QORDocument* const document = QORPartBuilder::CreatePart("Bottle");
  const QORISpecObject_var bottle =
      QORPartBuilder::AddShaft(QORPartBuilder::GetTool(document), Sheet::Front(), first, QOR2PI);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  const QORIDrwDimDimension_var atFoot =
                                    Create(DrwDimRadius, {{{-22 - foot * middle, foot - foot * middle}}}, {-60, -10}),
                                atNeck = Create(DrwDimRadius, {{{-18 + neck * middle, 66 - neck * middle}}}, {-40, 90});
  const struct {
    double wall, half;
    bool isBack;
  } versions[] = {{30, right, true}, {36, right, true}, {36, left, false}, {30, left, true}, {30, right, false}};
  for (const auto& [wall, half, isBack] : versions) {
    SCOPED_TRACE(testing::Message() << wall << ' ' << half << ' ' << isBack);
    QORFields(bottle).SetReals("Profile", draw(wall, half, isBack));
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    Expect(atFoot, foot);
    Expect(atNeck, neck);
    for (const QORIDrwDimDimension_var& each : {atFoot, atNeck}) {
      double place[2];
      each->GetYqValuePosition(place, DimValueAsDrawn);
      EXPECT_LT(place[0], 0);
    }
  }
}

}  // namespace
