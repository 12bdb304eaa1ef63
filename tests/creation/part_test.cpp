// Dimensions of a part: picked in a generated view, and following the part.
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/records.h"
#include "host/features/feature.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/system.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "tests/creation/part_scene.h"
#include "tests/standard_scene.h"

namespace {

// The picks lie on rims: the left hole has its centre at 25 and a diameter of 12, so 31 is 25 + 6,
// and 80 is 70 + 10 for the right one. With AnnPickAxis the centre counts instead of the rim. The
// dimensions are made before the part changes, so that a single update has to bring them along
// together.
TEST_F(PartDimension, FollowsThePart) {
  const struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    QORMathPoint2D place;
    double before, after;
  } cases[] = {
      {"between the sides", DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10}, 100, 100},
      {"from the side to a hole", DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {12, -20}, 25, 30},
      {"between the holes", DrwDimDistance, {{{31, 30}, AnnPickAxis}, {{80, 30}, AnnPickAxis}}, {50, 70}, 45, 40},
      {"diameter", DrwDimDiameter, {{{31, 30}}}, {35, 50}, 12, 16},
      {"radius", DrwDimRadius, {{{80, 30}}}, {85, 50}, 10, 10}};
  std::vector<QORIDrwDimDimension_var> made;
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    made.push_back(Create(each.kind, each.picks, each.place));
    ASSERT_TRUE(made.back());
    EXPECT_NEAR(made.back()->GetValue()->GetValue(), each.before, 1e-9);
  }
  // The centre goes from 25 to 30 and the diameter from 12 to 16. Between the holes that leaves 70
  // - 30 = 40. The sides and the right hole stay, so 100 and 10 must come out unchanged.
  Plate::MoveHole(plate.left, 30, 30);
  Plate::SetDiameter(plate.left, 16);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (std::size_t i = 0; i < made.size(); ++i) {
    SCOPED_TRACE(cases[i].what);
    EXPECT_NEAR(made[i]->GetValue()->GetValue(), cases[i].after, 1e-9);
    EXPECT_FALSE(IsMarked(made[i]));
  }
}

// The body gets its new name before the hole gets its new size. A dimension that had lost the hole
// with the old name would be marked or still tell 12.
TEST_F(PartDimension, FollowsABodyThatWasRenamed) {
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  ASSERT_TRUE(diameter);
  QORFeature::Of(plate.tool)->SetName("Housing");
  Plate::SetDiameter(plate.left, 16);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(diameter->GetValue()->GetValue(), 16, 1e-9);
  EXPECT_FALSE(IsMarked(diameter));
}

TEST_F(PartDimension, StartsAtTheAxisOfAHoleThatIsSeenFromTheSide) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  // Seen from the front, the hole of diameter 12 shows as two lines at 25 - 6 = 19 and 25 + 6 =
  // 31. Picked as an axis, either one has to lead to the centre at 25.
  for (const double outline : {19, 31}) {
    SCOPED_TRACE(outline);
    const Pick axis{{outline, 4}, AnnPickAxis};
    const QORIDrwDimDimension_var offset = Create(DrwDimDistance, {{{0, 4}}, axis}, {12, -20}),
                                  pitch = Create(DrwDimDistance, {axis, {{60, 4}, AnnPickAxis}}, {40, -20}),
                                  gap = Create(DrwDimDistance, {{{0, 4}}, {{outline, 4}}}, {12, -20});
    EXPECT_NEAR(offset->GetValue()->GetValue(), 25, 1e-6);
    EXPECT_NEAR(pitch->GetValue()->GetValue(), 45, 1e-6);
    EXPECT_NEAR(gap->GetValue()->GetValue(), outline, 1e-6) << "the outline itself";
    // With the centre at 35, the offset is 35 and the pitch 70 - 35 = 35 as well. The changed
    // diameter shows that neither depends on how far the outline is from the axis.
    Plate::MoveHole(plate.left, 35, 30);
    Plate::SetDiameter(plate.left, 16);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(offset->GetValue()->GetValue(), 35, 1e-6);
    EXPECT_NEAR(pitch->GetValue()->GetValue(), 35, 1e-6);
    // The picks at 19 and 31 fit only a hole of 12 at 25, so the plate has to be as before, and
    // the view up to date, when the next pass looks for its lines.
    Plate::MoveHole(plate.left, 25, 30);
    Plate::SetDiameter(plate.left, 12);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  }
}

// The cut runs along y = 30 through the centres of both holes and beyond the plate at either end.
// It leaves material from 0 to 19, from 31 to 60 and from 80 on, hence a wall of 19 and a web of
// 60 - 31 = 29. The length is that of the bottom edge of the first piece.
TEST_F(PartDimension, MeasuresWhatASectionCuts) {
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-5, 30, 105, 30});
  const QORIDrwDimDimension_var wall = Create(DrwDimDistance, {{{0, 4}}, {{19, 4}}}, {12, -20}),
                                web = Create(DrwDimDistance, {{{31, 4}}, {{60, 4}}}, {40, -20}),
                                length = Create(DrwDimLength, {{{10, 0}}}, {12, -10});
  ASSERT_TRUE(wall && web && length);
  EXPECT_NEAR(wall->GetValue()->GetValue(), 19, 1e-6);
  EXPECT_NEAR(web->GetValue()->GetValue(), 29, 1e-6);
  EXPECT_NEAR(length->GetValue()->GetValue(), 19, 1e-6);
  // The hole now reaches from 35 - 8 = 27 to 35 + 8 = 43. The wall and its bottom edge grow to 27,
  // the web shrinks to 60 - 43 = 17.
  Plate::MoveHole(plate.left, 35, 30);
  Plate::SetDiameter(plate.left, 16);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(wall->GetValue()->GetValue(), 27, 1e-6);
  EXPECT_NEAR(web->GetValue()->GetValue(), 17, 1e-6);
  EXPECT_NEAR(length->GetValue()->GetValue(), 27, 1e-6);
}

// In an approximate view dimensions keep copies of the lines that it shows. They can't follow the part, and say so.
TEST_F(PartDimension, OfDrawnLinesIsMarkedWhenTheViewShowsThemNoMore) {
  // The second pass has a break that draws what is right of it 10 nearer. The right side is then
  // picked at 90, yet the width must still tell 100.
  for (const double shift : {0, -10}) {
    SCOPED_TRACE(shift == 0 ? "whole" : "broken");
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    constexpr int approximate = 2;
    view->GetGenerationData()->SetGenerationMode(approximate);
    if (shift != 0) QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, shift);
    Sheet::Update(view);
    const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100 + shift, 20}}}, {50, -20}),
                                  hole = Create(DrwDimDiameter, {{{31, 30}}}, {20, 80});
    ASSERT_TRUE(width && hole);
    // The values are compared with the first ones in each state: a marked dimension keeps telling
    // what it measured last, here 100 and 12, and doesn't take over the new size.
    const auto expect = [&](bool isWidthThere, bool isHoleThere, const char* when) {
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      EXPECT_EQ(!IsMarked(width), isWidthThere) << when;
      EXPECT_EQ(!IsMarked(hole), isHoleThere) << when;
      EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6) << when;
      EXPECT_NEAR(hole->GetValue()->GetValue(), 12, 1e-6) << when;
    };
    expect(true, true, "as they were made");
    // The right hole is measured by neither of the two, so its new lines must not mark them.
    Plate::SetDiameter(plate.right, 22);
    expect(true, true, "something else has changed");
    Plate::SetDiameter(plate.left, 14);
    expect(true, false, "with another hole");
    // The right side goes to 110 and takes the line of the width away. The left hole still has 14,
    // so both are marked now.
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 110, 0, 1, 110, 60, 1, 0, 60});
    expect(false, false, "on another plate");
    // With the old sizes the view shows the same lines again, and the marks have to go without the
    // dimensions being made anew. The right hole keeps its 22 here, as it doesn't matter to them.
    Plate::SetDiameter(plate.left, 12);
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60});
    expect(true, true, "as it was");
    // The next pass starts with a new view of the same plate, so the last change is taken back as
    // well.
    Plate::SetDiameter(plate.right, 20);
  }
}

// Both ends of its sides are as near then, and rounding mustn't choose one now and the other at the next update.
TEST_F(PartDimension, RunsThroughTheMiddleOfWhatItMeasures) {
  // The place at (50, 30) is the middle of the plate, equally far from both ends of each side. The
  // turn about the odd point (0.1, 0.7) gives coordinates that are not round: at 180 degrees (0,
  // 20) comes to (0.2, -18.6). Each pass has its own assembly, so that its view shows a single
  // plate.
  for (const double degrees : {0, 90, 180, 270}) {
    SCOPED_TRACE(degrees);
    const QORMathTransformation turned =
        QORMathTransformation::Rotation({{0.1, 0.7, 0}, QORMathVector(0, 0, 1)}, degrees * QORDegreeToRadian);
    const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
    QORProductBuilder::AddInstance(root, plate.document, turned);
    view = sheet.Show(root, Sheet::Top());
    // Picks and places are given as on the plate that isn't turned, and go through the same
    // transformation as the component.
    const auto at = [&turned](double x, double y) {
      const QORMathPoint point = turned * QORMathPoint(x, y, 0);
      return QORMathPoint2D(point.x, point.y);
    };
    Expect(Create(DrwDimDistance, {{at(0, 20)}, {at(100, 20)}}, at(50, 30)), 100);
    Expect(Create(DrwDimDistance, {{at(20, 0)}, {at(20, 60)}}, at(50, 30)), 60);
  }
}

TEST_F(PartDimension, StaysOutsideWhenWhatItMeasuresMoves) {
  // The notch is 20 wide and reaches from the upper side at 60 down to 45. The update is part of
  // it, so places can be read right afterwards.
  const auto cutNotch = [&](double left, double length = 100) {
    const double right = left + 20;
    QORFields(plate.pad).SetReals(
        "Profile", {0, 0, 1, length, 0, 1, length, 60, 1, right, 60, 1, right, 45, 1, left, 45, 1, left, 60, 1, 0, 60});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  };
  cutNotch(40);
  // The lines measured here run upright, so the x of one end tells where the whole line stands.
  const auto getPlace = [](const QORIDrwDimDimension_var& dimension) { return GetLineEnds(dimension).first.x; };
  const Pick floor{{50, 45}}, bottom{{50, 0}}, wall{{40, 50}};
  // This line stands inside the plate, 10 left of the notch. Unlike those outside, it goes along
  // with the notch: for a notch at 70 it is expected at 60.
  const auto within = Create(DrwDimDistance, {floor, bottom}, {30, 20});
  std::vector<std::pair<QORIDrwDimDimension_var, double>> outside;
  for (const double place : {-10, 110}) {
    outside.emplace_back(Create(DrwDimDistance, {floor, bottom}, {place, 20}), place);
    outside.emplace_back(Create(DrwDimLength, {wall}, {place, 50}), place);
  }
  // The last one brings the notch back to 40, so a line that drifted a little with each move would
  // show it there.
  for (const double left : {70, 10, 40}) {
    SCOPED_TRACE(left);
    cutNotch(left);
    for (const auto& [dimension, place] : outside) EXPECT_NEAR(getPlace(dimension), place, 1e-4);
    EXPECT_NEAR(getPlace(within), left - 10, 1e-6) << "beside the notch";
  }
  // The plate only grows at its other end: there, lines go along with the notch.
  cutNotch(60, 130);
  // From 40 to 60 the notch goes 20, while the end of the plate goes 30. The lines at 110 are
  // therefore expected at 130 and not at 140, those at -10 stay.
  for (const auto& [dimension, place] : outside) EXPECT_NEAR(getPlace(dimension), place < 0 ? place : place + 20, 1e-4);
}

// The corners of its box lie farther out than the plate.
TEST_F(PartDimension, StaysAsFarFromASideOfALeaningPlateThatGetsOtherSizes) {
  // Its length is 1, as 0.9216 + 0.0784 = 1, so numbers given to at() are true distances along and
  // across the plate.
  const QORMathVector2D along(0.96, 0.28), across = Turned(along);
  const auto at = [&](double x, double y) { return QORMathPoint2D() + x * along + y * across; };
  const auto draw = [&](double length, double width) {
    const QORMathPoint2D a = at(0, 0), b = at(length, 0), c = at(length, width), d = at(0, width);
    QORFields(plate.pad).SetReals("Profile", {a.x, a.y, 1, b.x, b.y, 1, c.x, c.y, 1, d.x, d.y});
    QORUpdateContainer(sheet.GetContainer());
  };
  draw(100, 60);
  // Both stand 20 outside the side next to them: 80 - 60 above, 120 - 100 beside.
  const auto above = Create(DrwDimDistance, {{at(0, 30)}, {at(100, 30)}}, at(50, 80)),
             beside = Create(DrwDimDistance, {{at(50, 0)}, {at(50, 60)}}, at(120, 30));
  // The sizes change length and width by different amounts, and the last one is the first again.
  // That way a distance that is taken from the wrong side, or that adds up over the updates, can't
  // come out as 20.
  for (const auto& [length, width] : {std::pair(110, 50), {100, 80}, {130, 65}, {100, 60}}) {
    SCOPED_TRACE(testing::Message() << length << " by " << width);
    draw(length, width);
    // The difference is projected on the normal of the side, so it doesn't matter where along the
    // side the dimension line starts.
    EXPECT_NEAR((GetLineEnds(above).first - at(0, width)) * across, 20, 1e-4);
    EXPECT_NEAR((GetLineEnds(beside).first - at(length, 0)) * along, 20, 1e-4);
  }
}

// A line may be drawn beside the part, in the same view: it has its dimension on its own side.
TEST_F(PartDimension, GoesAlongWithALineThatStandsOutsideItself) {
  constexpr double distance = -15;
  const auto at = [](double x, double y) { return std::array{x, y}; };
  // The line is 80 long and lies 20 below the plate, which begins at y = 0. It belongs to the view
  // and not to the part, so moving it changes nothing of the plate.
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(at(10, -20).data(), at(90, -20).data());
  QORDimensionDefinition definition(DrwDimLength);
  definition.SetDimElement(0, line, {30, -20}, AnnPickElement);
  definition.SetLocationPoint({30, -20 + distance});
  QORIDrwDimDimension_var length;
  ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&definition, length.Receive()), S_OK);
  // At 10 the line is within the plate, and the dimension is still expected 15 below it, at -5.
  // The last height is the one it was made with.
  for (const double height : {-25, -35, -50, 10, -20}) {
    QORSketchServices::SetLine(line, at(10, height).data(), at(90, height).data());
    // This brings the sheet up to date too, so it has to come before the ends are read.
    Expect(length, 80);
    EXPECT_NEAR(GetLineEnds(length).first.y, height + distance, 1e-6);
  }
}

// Its holes are where they were, or one is gone.
TEST_F(PartDimension, StaysWhereItWasPutWhenOnlyThePartGrows) {
  // The third hole has its centre at (50, 45) and its rim at 54. It differs in height from the two
  // others, so the rows measure between points that are not level.
  plate.AddHole(50, 45, 8);
  QORUpdateContainer(sheet.GetContainer());
  const Pick left{{31, 30}, AnnPickAxis}, middle{{54, 45}, AnnPickAxis}, right{{80, 30}, AnnPickAxis};
  QORListValQORBaseUnknown_var dimensions;
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated})
    LineUp(type, {40, 80}, {left, middle, right})->GetDimensions(dimensions);
  for (const double place : {70, -10}) dimensions.Append(Create(DrwDimDistance, {left, right}, {50, place}));
  // The rows may still be arranged by this update. The places are noted after it, so that later
  // differences come from the plate alone.
  QORUpdateContainer(sheet.GetContainer());
  const auto getPlace = [](const QORIDrwDimDimension_var& dimension) { return GetLineEnds(dimension).first.y; };
  std::vector<double> places;
  for (const QORIDrwDimDimension_var dimension : dimensions) places.push_back(getPlace(dimension));

  const struct { double low, high; } plates[] = {{0, 65}, {0, 90}, {-15, 90}, {0, 50}, {0, 60}};
  for (const bool isHoleThere : {true, false}) {
    // The hole goes once, before the plates of the second pass. Those that began at it have
    // nothing to measure then, but their lines are held to the same places as before.
    if (!isHoleThere) QORDeleteFeature(plate.left);
    for (const auto& [low, high] : plates) {
      SCOPED_TRACE(testing::Message() << "from " << low << " to " << high << (isHoleThere ? "" : " without the hole"));
      QORFields(plate.pad).SetReals("Profile", {0, low, 1, 100, low, 1, 100, high, 1, 0, high});
      QORUpdateContainer(sheet.GetContainer());
      // The list counts from 1, the noted places from 0.
      for (std::size_t i = 0; i < places.size(); ++i) EXPECT_NEAR(getPlace(dimensions[i + 1]), places[i], 1e-6) << i;
    }
  }
}

// Its line stands above the plate.
struct DistanceOfHoles : PartDimension {
  // The height is that of the dimension line. The holes themselves are at 30, so the value is 45
  // and stays so as long as both move together.
  void Measure(double height) {
    between = Create(DrwDimDistance, {{{31, 30}, AnnPickAxis}, {{80, 30}, AnnPickAxis}}, {50, height});
  }
  // It leaves the update to the caller. That decides whether the new plate and the moved holes
  // arrive in one update or in two, which is what the tests below tell apart.
  void DrawPlate(double low, double high) {
    QORFields(plate.pad).SetReals("Profile", {0, low, 1, 100, low, 1, 100, high, 1, 0, high});
  }
  // Both holes keep their x and get the same height, and the update takes in a plate drawn just
  // before.
  double MoveHoles(double height) {  // answers that of the line
    Plate::MoveHole(plate.left, 25, height);
    Plate::MoveHole(plate.right, 70, height);
    QORUpdateContainer(sheet.GetContainer());
    return GetLineEnds(between).first.y;
  }
  QORIDrwDimDimension_var between;
};

// The growth isn't made up for later, either.
TEST_F(DistanceOfHoles, GoesNoFartherThanTheseOnceThePartHasGrown) {
  // The line begins 10 above the plate. Once the plate has grown to 90 in an update of its own,
  // the line stays at 70, and holes that go from 32 to 33 take it along by that 1 to 71. Going
  // back to 10 above the plate would give 100.
  Measure(70);
  EXPECT_NEAR(MoveHoles(32), 70, 1e-6) << "it keeps its distance from a plate that stays";
  DrawPlate(0, 90);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_NEAR(MoveHoles(33), 71, 1e-6);

  // Plate and holes go up in the same update here. The plate keeps its height of 60, and the line
  // its 10 above it: 260 + 10 = 270.
  DrawPlate(200, 260);
  EXPECT_NEAR(MoveHoles(230), 270, 1e-6) << "nor from one that lies elsewhere";
  DrawPlate(200, 290);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_NEAR(MoveHoles(231), 271, 1e-6);
}

// It has gone along with its holes where the plate got another size. From then on it is as far from that one.
TEST_F(DistanceOfHoles, StaysBesideAPartOfAnotherSizeWhenTheseMoveAgain) {
  Measure(100);
  DrawPlate(0, 80);
  // New size and moved holes come in a single update. Where that puts the line is not tested, only
  // that it is the same place later, when the holes move and the plate stays.
  const double place = MoveHoles(35);
  for (const double height : {15, 40, 20, 35}) EXPECT_NEAR(MoveHoles(height), place, 1e-6) << "holes at " << height;
}

// The view moves on its sheet before it shows what the part has become.
TEST_F(PartDimension, StaysOutsideWhenItsViewIsPutElsewhereBeforeTheUpdate) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{50, 0}}, {{50, 60}}}, {120, 30});
  // The part goes 200 to the right, and the next line shifts the view by as much to the left.
  // Neither is updated until Expect does it, so the update meets both changes at once. The line
  // was 20 beside the plate at 120, and has to be at 120 + 200 = 320 in the view.
  QORProductBuilder::Move(component, {{}, {200, 0, 0}});
  QORIDftViewMakeUp_var(view)->SetPosition(-200, 0);
  Expect(height, 60);
  EXPECT_NEAR(GetLineEnds(height).first.x, 320, 1e-6);
}

// The log of errors is what tells why something can't be made: what works leaves nothing there.
TEST_F(PartDimension, ComplainsOfNothingBetweenDrawnLines) {
  const double vertex[] = {50, 30}, up[] = {50, 60}, aslant[] = {60, 60};
  const QORI2DWFFactory_var drawn = view;
  // Both lines start at (50, 30). One goes straight up, the other 10 aside over a height of 30,
  // which gives the angle of atan2(10, 30), about 0.32.
  const QORISpecObject_var first = drawn->CreateLine(vertex, aslant), second = drawn->CreateLine(vertex, up);
  QORDimensionDefinition definition(DrwDimAngle);
  definition.SetDimElement(0, first, {60, 60}, AnnPickElement);
  definition.SetDimElement(1, second, {50, 58}, AnnPickElement);
  definition.SetLocationPoint({54, 62});
  // It is cleared after the lines are drawn, so that what is read at the end comes from making the
  // dimension and from the update in Expect.
  QORLog::Clear();
  QORIDrwDimDimension_var angle;
  ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&definition, angle.Receive()), S_OK);
  Expect(angle, std::atan2(10, 30));
  EXPECT_EQ(QORLog::Lines("error"), std::vector<std::string>());
}

// Two sides are no ends of a length: it is the whole one then.
TEST_F(PartDimension, LeavesNothingBehindOfWhatDoesNotLimitIt) {
  // The lower side is measured, and the left and right sides are given as its limits. The one
  // connector that may remain is that of the lower side.
  Expect(Create(DrwDimLength, {{{50, 0}}, {{0, 20}}, {{100, 20}}}, {50, -10}), 100);
  QORListValQORBaseUnknown_var connectors;
  sheet.GetContainer()->ListMembers("QORIDrwConnector", connectors);
  EXPECT_EQ(connectors.Size(), 1);
}

TEST_F(PartDimension, MeasuresToTheCentreOfTheHoleThatItIsPutOn) {
  // The new elements are given once with the points where they were picked and once without. Each
  // pass makes its own dimension, as the one before is already on the right hole.
  for (const bool isPicked : {false, true}) {
    const QORIDrwDimDimension_var distance = Create(DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {10, -10});
    Expect(distance, 25);
    QORMathPoint2D side(0, 20), rim(80, 30);
    // Each pointer leads to the x of a point, and the y is expected right behind it.
    double* picks[] = {&side.x, &rim.x};
    ASSERT_EQ(
        QORIDrwDimDimensionMdl_var(distance)->Reroot({}, {FindItem(side), FindItem(rim)}, isPicked ? picks : nullptr),
        S_OK);
    // The rim was picked at 80, but the end was made with AnnPickAxis and must remain at the
    // centre: 70 and not 80.
    Expect(distance, 70);
  }
}

TEST_F(PartDimension, KeepsItsCentreWhenItsConnectorsAreExchanged) {
  const QORIDrwDimDimension_var distance = Create(DrwDimDistance, {{{0, 20}}, {{31, 30}, AnnPickAxis}}, {10, -10});
  const QORIDrwDimDimensionMdl_var model = distance;
  QORListValQORBaseUnknown_var connectors;
  // Connectors are handed over in place of drawn items, without saying that the centre is meant.
  // The dimension has to bring that from its former end.
  for (const QORMathPoint2D& point : {QORMathPoint2D(0, 20), QORMathPoint2D(80, 30)})
    connectors.Append(QORDrwConnectorFactory::CreateDrwConnector(FindItem(point), view, nullptr));
  EXPECT_EQ(model->Reroot({}, connectors, nullptr), S_OK);
  Expect(distance, 70);
  // Back again with the drawn items themselves, which must work on a dimension that has been given
  // foreign connectors.
  EXPECT_EQ(model->Reroot({}, {FindItem({0, 20}), FindItem({31, 30})}, nullptr), S_OK);
  Expect(distance, 25);
}

TEST_F(PartDimension, CanBePutOnOtherElements) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  ASSERT_TRUE(width);
  const QORIDrwDimDimensionMdl_var model = width;
  const auto measure = [&] { return width->GetValue()->GetValue(); };
  QORListValQORBaseUnknown_var picked;
  for (const QORMathPoint2D& point : {QORMathPoint2D(20, 0), QORMathPoint2D(20, 60)}) picked.Append(FindItem(point));
  // With an empty list of numbers both ends are replaced: the width of 100 between the sides
  // becomes the 60 between the lower and the upper one.
  EXPECT_EQ(model->Reroot({}, picked, nullptr), S_OK);
  EXPECT_NEAR(measure(), 60, 1e-6);

  // One end on a copy of the connector that it has already.
  const QORICst_var constraint = width->GetDimCst();
  const QORIDrwConnector_var kept = constraint->GetElement(1);
  ASSERT_TRUE(kept);
  QORISpecObject_var copy;
  QORDrwConnectorFactory::DuplicateDrwConnector(constraint->GetElement(2), copy, nullptr);
  // Only the end with number 2 is exchanged. The first connector isn't given again, so it must
  // survive the call.
  QORRawCollint second;
  second.Append(2);
  QORListValQORBaseUnknown_var connectors;
  connectors.Append(copy);
  EXPECT_EQ(model->Reroot(second, connectors, nullptr), S_OK);
  EXPECT_FALSE(kept->IsNull()) << "it is still measured";
  EXPECT_NEAR(measure(), 60, 1e-6);

  // An update after both exchanges shows that the ends still lead to the part: the upper side goes
  // to 70, and the value with it.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 70, 1, 0, 70});
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(measure(), 70, 1e-6);
  // There are two elements, so number 4 is out of range and must be refused.
  EXPECT_EQ(model->RerouteElementGeometry(4, nullptr), E_UNEXPECTED);
}

TEST_F(PartDimension, RefusesMoreElementsThanAnyDimensionHas) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  ASSERT_TRUE(width);
  const QORICst_var constraint = width->GetDimCst();
  QORListValQORBaseUnknown_var connectors, lines;
  // The four are the two ends twice over, as copies of their connectors and as lines. The lines
  // are the lower and upper sides, so taking the first two of them would give 60 instead of 100.
  for (const int element : {1, 2, 1, 2}) {
    QORISpecObject_var copy;
    QORDrwConnectorFactory::DuplicateDrwConnector(constraint->GetElement(element), copy, nullptr);
    connectors.Append(copy);
    lines.Append(FindItem({50, element == 1 ? 0.0 : 60.0}));
  }
  for (const auto& elements : {connectors, lines}) {
    EXPECT_EQ(QORIDrwDimDimensionMdl_var(width)->Reroot({}, elements, nullptr), E_UNEXPECTED);
    // A refusal must come before anything is replaced: the constraint is still the same object,
    // and the dimension can be updated as before.
    EXPECT_EQ(width->GetDimCst(), constraint);
    Expect(width, 100);
  }
}

TEST_F(PartDimension, StaysWhereItIsDraggedAfterAHoleIsGone) {
  const QORISpecObject_var hole = plate.AddHole(50, 45, 8);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORIDrwDimDimension_var dimension = Create(DrwDimDistance, {{{0, 20}}, {{54, 45}, AnnPickAxis}}, {10, -20});
  ASSERT_TRUE(dimension);
  ASSERT_EQ(QORDeleteFeature(hole), S_OK);
  // The result isn't asked for, since one dimension has lost its hole. That it is marked is
  // checked below, as the dragging is about this state.
  QORUpdateContainer(sheet.GetContainer());
  const QORIDrwDimDimensionMdl_var model = dimension;
  EXPECT_TRUE(model->IsImpossibleUpdateColor(nullptr));
  for (const double height : {80.0, -30.0}) {  // to the other side of the plate, and back
    dimension->MoveDimensionLine({10, height}, DimSectorKept);
    // The line is built again after each move, as an update would do it. It must start from the
    // place that it was dragged to and not from the one it had when the hole went.
    model->Build(DrwOriginUpdate);
    const auto [start, end] = GetLineEnds(dimension);
    EXPECT_NEAR(start.y, height, 1e-6);
    EXPECT_NEAR(end.y, height, 1e-6);
  }
}

// On the upper rims of the holes: the lower ones are drawn at the same place.
struct RimDimension : PartDimension {
  // An item counts when its first edge is a circle with its centre above 9. Items without edges
  // and those with straight ones give a null circle and are passed over. The list of edges counts
  // from 1 and is owned here, hence the pointer that deletes it.
  QORIDrawItem_var FindItem(const QORMathPoint2D& point) const override {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
      const QORCircle_var circle = edges && edges->Size() ? (*edges)[1]->GetCurve() : QORCurve_var();
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (circle && circle->GetCenter().z > 9 && drawn.GetObject()->DistanceWithPoint(point) < 1e-6) return item;
    }
    return nullptr;
  }
};

// The hole's surface starts below its centre, where its rim is cut once more.
TEST_F(RimDimension, OutlivesTheGrooveThatCutItsHole) {
  // The right hole reaches from 20 to 40. The grooves from 15 to 23 and from 37 to 45 each cut its
  // rim on one side only, and the pick at (60, 30) lies on the arc that is left.
  for (const double low : {15, 37}) {  // below and above the centre
    SCOPED_TRACE(low);
    const QORISpecObject_var groove = plate.AddGroove(low, low + 8);
    Sheet::Update(view);
    const QORIDrwDimDimension_var radius = Create(DrwDimRadius, {{{60, 30}}}, {90, 50});
    ASSERT_TRUE(radius);
    QORDeleteFeature(groove);
    // The other diameter proves that the radius follows the hole: 11, where one that is only kept
    // would still be 10. It is set back to 20 for the next groove.
    Plate::SetDiameter(plate.right, 22);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(radius->GetValue()->GetValue(), 11, 1e-9);
    EXPECT_FALSE(IsMarked(radius));
    Plate::SetDiameter(plate.right, 20);
  }
}

// On the edges of a groove's floor, 8 high. From above, others of the same walls show at their places.
struct FloorDimension : PartDimension {
  // The height is taken at one end of the item's first edge. Where no such line runs through the
  // point, the search of the base class decides, so a pick off the floor still finds something.
  QORIDrawItem_var FindItem(const QORMathPoint2D& point) const override {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
      const QORCurve_var curve = edges && edges->Size() ? (*edges)[1]->GetCurve() : QORCurve_var();
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (curve && std::abs(curve->EvalPoint(curve->GetLimits().low).z - 8) < 1e-6 &&
          drawn.GetObject()->DistanceWithPoint(point) < 1e-6)
        return item;
    }
    return PartDimension::FindItem(point);
  }
};

TEST_F(FloorDimension, OutlivesTheGrooveWhereTheViewShowsItsLines) {
  const QORISpecObject_var groove = plate.AddGroove(26, 34);
  Sheet::Update(view);
  // Both points lie between 26 and 34, thus on edges of the floor: one on the left side of the
  // plate, one on the rim of the left hole. The length at the side is the groove's width, 34 - 26
  // = 8.
  const QORMathPoint2D ofSide{0, 29}, ofRim{31, 30};
  const QORIDrwDimDimension_var radius = Create(DrwDimRadius, {{ofRim}}, {90, 50}),
                                aside = Create(DrwDimDistance, {{ofSide}, {ofRim, AnnPickAxis}}, {10, 80}),
                                length = Create(DrwDimLength, {{ofSide}}, {-20, 30});
  Expect(length, 8);
  // FindItem looks into this view from here on, so the picks from above had to come first. Those
  // dimensions stay on the same sheet and are updated with it.
  view = sheet.Show(plate.GetRoot(), Sheet::Side());
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{5, 0}}, {{30, 8}}}, {30, 20});
  Expect(height, 8);
  // At 45 the groove is clear of the left hole, which ends at 36, so the picked piece of rim is
  // gone while the hole is not. The second pass brings the groove back.
  for (const double low : {45, 26}) {
    SCOPED_TRACE(low);
    Plate::MoveGroove(groove, low, low + 8);
    Expect(radius, 6);
    Expect(aside, 25);
    Expect(height, 8);
  }
  // Hole and side outlast the groove, so the radius and the distance still follow, to 30 with the
  // moved hole. The width and the height belonged to the groove itself and can only be marked.
  QORDeleteFeature(groove);
  Plate::MoveHole(plate.left, 30, 30);
  Expect(radius, 6);
  Expect(aside, 30);
  EXPECT_TRUE(IsMarked(length));
  EXPECT_TRUE(IsMarked(height));
}

TEST_F(RimDimension, TellsTheLengthOfAnArcThatIsThere) {
  const QORISpecObject_var groove = plate.AddGroove(14, 22);
  Sheet::Update(view);
  const QORIDrwDimDimension_var length = Create(DrwDimLengthCircular, {{{70, 40}}}, {90, 50});
  ASSERT_TRUE(length);
  // The length of the rim of radius 10 about y = 30 that lies above y. For 22 the arcsine of -0.8
  // is about -0.927, which gives 10 * (3.142 + 1.855), about 49.96.
  const auto above = [](double y) { return 10 * (QORPI - 2 * std::asin((y - 30) / 10)); };
  EXPECT_NEAR(length->GetValue()->GetValue(), above(22), 1e-6);
  // The rim begins at 20, so a piece between 20 and 21 is left under the groove. The dimension has
  // to stay on the upper arc, now about 44.29 long, and not go to that piece or take in both.
  Plate::MoveGroove(groove, 21, 24);  // leaves a small piece of the rim below
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(length->GetValue()->GetValue(), above(24), 1e-6);
}

// On which sides and ends of its elements it was measured before counts for that direction only.
TEST_F(PartDimension, CanBeMeasuredAnotherWayAtAnyTime) {
  constexpr int line = 1, arc = 2;
  const double middle = 20 * std::sqrt(0.5);
  // Each corner is followed by the kind of line that leaves it, and an arc has a point on its way
  // before its end. This one has a radius of 20 about (80, 40) and passes its middle at about
  // (94.1, 54.1). The last corner closes the outline.
  QORFields(plate.pad).SetReals(
      "Profile", {0, 0, line, 100, 0, line, 100, 40, arc, 80 + middle, 40 + middle, 80, 60, line, 15, 60, line, 0, 40});
  Sheet::Update(view);
  // The first point is on the arc, at an angle of 0.5. The second is on the slanted line from (0,
  // 40) to (15, 60), where x = 3 gives y = 40 + 3 * 20 / 15 = 44.
  const QORMathPoint2D corner(80 + 20 * std::cos(0.5), 40 + 20 * std::sin(0.5)), bevel(3, 44), right(100, 30);
  const struct {
    const char* what;
    QORMathPoint2D pick;
    int before, now;
  } cases[] = {{"from along the wall to aslant", right, DrwDimYRep, DrwDimDirectionRep},
               {"from level to square to the bevel", bevel, DrwDimXRep, DrwDimProjectedRep},
               {"from upright to square to the bevel", bevel, DrwDimYRep, DrwDimProjectedRep}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    QORDimensionDefinition record(DrwDimDistance);
    int index = 0;
    for (const QORMathPoint2D& pick : {each.pick, corner}) {
      const QORIDrawItem_var item = FindItem(pick);
      record.SetDimElement(index++, item, pick, AnnPickElement);
    }
    record.SetLocationPoint({50, 90});
    record.SetDimLineOrientation(static_cast<QORDrwDimMeasuringMode>(each.before), DrwDimNoRep, nullptr, 0);
    QORIDrwDimDimension_var distance;
    ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, distance.Receive()), S_OK);
    const double aslant[] = {0.8, 0.6};
    // The dimension exists in its first direction by now, with sides and ends chosen for it. The
    // change has to choose them anew, or the line would run between the wrong points.
    distance->GetDimensionLine()->SetLineMode(each.now, aslant);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_FALSE(IsMarked(distance));
    const auto [start, end] = GetLineEnds(distance);
    // The slanted line goes along (0.6, 0.8), so (0.8, -0.6) is square to it. The cross product is
    // zero for either sense, so it doesn't matter which end comes first.
    const QORMathDirection2D across =
        each.now == DrwDimDirectionRep ? QORMathDirection2D(0.8, 0.6) : QORMathDirection2D(0.8, -0.6);
    EXPECT_LT(std::abs(Cross(QORMathDirection2D(end - start), across)), 1e-6);
    EXPECT_NEAR(distance->GetValue()->GetValue(), start.DistanceTo(end), 1e-6);
  }
}

// Each of them from the left side: to both holes and to the right side. The first one leads.
TEST_F(PartDimension, OfARowFollowsEachDirectionThatIsChosen) {
  // The holes get different heights, so that their distances differ from each other in y as well.
  // The view is updated before the picks, which look for the rim at (80, 40).
  Plate::MoveHole(plate.right, 70, 40);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORIDrwDimSystem_var row =
      LineUp(DimSystemStacked, {50, -20}, {{{0, 20}}, {{31, 30}, AnnPickAxis}, {{80, 40}, AnnPickAxis}, {{100, 20}}});
  QORListValQORBaseUnknown_var members;
  row->GetDimensions(members);
  ASSERT_EQ(members.Size(), 3);
  // The way from the left side's lower end to each element. A value is the part of it along the
  // direction: at 30 degrees the first is 25 * 0.866 + 30 * 0.5, about 36.65. At 0 they are the
  // plain 25, 70 and 100.
  const QORMathVector2D ways[] = {{25, 30}, {70, 40}, {100, 0}};
  for (const double degrees : {30, 60, 0}) {
    const double radians = degrees * QORDegreeToRadian;
    // The direction is set at the first member alone, and the others are expected to take it over.
    QORIDrwDimDimension_var(members[1])
        ->GetDimensionLine()
        ->SetLineModeAndOrientation(DrwDimDirectionRep, nullptr, degrees);
    for (int i = 0; i < 3; ++i) Expect(members[i + 1], ways[i] * QORMathVector2D(std::cos(radians), std::sin(radians)));
  }
}

}  // namespace

TEST_F(PartDimension, StaysAtASideThatIsBentTheOtherWay) {
  // The right side is an arc from (100, 0) to (100, 60) through (side, 30). Above 100 it bulges
  // out, below 100 it bends into the plate.
  const auto getProfile = [](double side) {
    return std::vector<double>{0, 0, 1, 100, 0, 2, side, 30, 100, 60, 1, 0, 60};
  };
  QORFields(plate.pad).SetReals("Profile", getProfile(110));
  Sheet::Update(view);
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{110, 30}}}, {10, -10});
  // The value is that of the arc's outermost or innermost point. For 110 the arc has a radius of
  // 50 about x = 60, for 90 the same radius about x = 140: the centre changes sides, and the
  // dimension must take the other side of the circle to stay at the line. 100 is left out, as
  // three points in a row make no arc.
  for (const double side : {110, 115, 90, 85, 110}) {
    QORFields(plate.pad).SetReals("Profile", getProfile(side));
    Expect(width, side);
  }
}
