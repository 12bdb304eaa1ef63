// Dimensions of a part across a break of its view.
#include <cmath>

#include "host/drawing/edit.h"
#include "host/drawing/records.h"
#include "host/drawing/view_data.h"
#include "host/features/feature.h"
#include "host/knowledge/parameter.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/dimension_system.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/standard_scene.h"

namespace {

// The break takes the centre of the left hole and all to its left, or its middle.
TEST_F(PartDimension, OfAHoleLiesOnWhatABreakLeavesOfIt) {
  // The hole reaches from 19 to 31 with its centre at 25. The first break leaves only what is
  // right of 26; the second leaves a piece at each side.
  for (const auto& [from, to] : {std::pair(11.0, 26.0), std::pair(21.0, 27.0)}) {
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    // What lies behind the break moves up to 3 mm from its other border. For the first break that
    // is -12, so the right end of the hole at 31 is shown and picked at 19.
    const double shift = from - to + 3;
    QORDrawingServices::AddBreak(view, {from, 0}, {to, 0}, 0, shift);
    Sheet::Update(view);
    const QORMathPoint2D right(31 + shift, 30);
    for (const QORDrwDimType kind : {DrwDimRadius, DrwDimDiameter})
      for (const QORMathPoint2D& place : {QORMathPoint2D(0, 10), {25, 60}, {50, 35}, {12, 45}}) {
        SCOPED_TRACE(testing::Message() << "from " << from << ", kind " << kind << ", at " << place.x);
        const QORIDrwDimDimension_var made = Create(kind, {{right}}, place);
        ASSERT_TRUE(made);
        EXPECT_NEAR(made->GetValue()->GetValue(), kind == DrwDimRadius ? 6 : 12, 1e-6);
        QORMathPoint2D ends[2], feet[2];
        unsigned shown[2] = {};
        made->GetDimensionLine()->GetDimLinePoints(&ends[0].x, &ends[1].x, nullptr);
        made->GetExtensionLine()->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
        QORIDrwDimDimensionMdl_var(made)->GetExtLinesVisibility(&shown[0], &shown[1]);
        // The first end of a radius is left out, since it belongs to the centre, where nothing
        // need be drawn. Both ends of a diameter are checked.
        for (int i = kind == DrwDimRadius; i < 2; ++i) {
          EXPECT_TRUE(FindItem(feet[i])) << "foot " << i;
          // An end may lie beside what is left of the hole only if an extension line is shown that
          // leads to it.
          EXPECT_TRUE(shown[i] == LegacyShown || FindItem(ends[i])) << "end " << i;
        }
      }
  }
}

// Half of the hole is left. Along a slanting bar, the place of a border isn't an exact number.
TEST_F(PartDimension, LeadsToACentreOnTheBorderOfABreak) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  // The break ends just at the centre of the right hole. With the shift, the centre is shown at
  // 40, and the rim that is left of it at 50.
  constexpr double centre = 70, shift = -30;
  for (int degrees = 0; degrees < 90; degrees += 7) {
    SCOPED_TRACE(degrees);
    const double radians = degrees * QORDegreeToRadian;
    QORProductBuilder::Move(component, QORMathTransformation::Rotation({{0, 0, 0}, QORMathVector(0, 0, 1)}, radians));
    view = sheet.Show(root, Sheet::Top());
    const QORMathVector2D along = QORMath2x2Matrix::Rotation(radians) * QORMathVector2D(1, 0);
    // Places are given in the bar's own directions and turned along with it, so the same numbers
    // serve for each angle.
    const auto at = [&along](double x, double y) { return QORMathPoint2D() + x * along + y * Turned(along); };
    ASSERT_EQ(QORDrawingServices::AddBreak(view, at(35, 0), at(centre, 0), 0, shift), S_OK);
    Sheet::Update(view);
    const QORIDrwDimDimension_var made =
        Create(DrwDimDistance, {{at(0, 20)}, {at(centre + shift + 10, 30), AnnPickAxis}}, at(20, 70));
    Expect(made, centre);
    QORMathPoint2D feet[2];
    made->GetExtensionLine()->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
    // Measured along the bar, as the foot may lie anywhere across it.
    EXPECT_NEAR((feet[1] - QORMathPoint2D()) * along, centre + shift, 1e-6);
  }
}

// What lies behind the break is shown 10 mm further left.
TEST_F(PartDimension, IsDrawnWhereItWasPutBehindABreak) {
  QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10);
  Sheet::Update(view);
  // For an angle the line is an arc, so the place is compared by its distance from the vertex.
  // This is set to the corner as it is shown, at 100 - 10 = 90, and not taken from the dimension,
  // whose own centre could be shifted as well.
  const auto passesThrough = [](const QORIDrwDimDimension_var& dimension, const QORMathPoint2D& place) {
    QORMathPoint2D start, end, centre;
    dimension->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, &centre.x);
    if (dimension->GetDimensionType() == DrwDimAngle) {
      centre = {90, 0};
      return std::abs(start.DistanceTo(centre) - place.DistanceTo(centre)) < 1e-6;
    }
    return QORMathLine2D(start, end).DistanceTo(place) < 1e-6;
  };
  const struct {
    QORDrwDimType kind;
    std::vector<Pick> picks;
    double value;
  } cases[] = {{DrwDimDistance, {{{87, 0}}, {{87, 60}}}, 60}, {DrwDimAngle, {{{90, 10}}, {{85, 0}}}, QORPIBY2}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.kind);
    const QORIDrwDimDimension_var made = Create(each.kind, each.picks, {78, 12});
    ASSERT_TRUE(made);
    EXPECT_TRUE(passesThrough(made, {78, 12}));
    // Moved once, the line must stay there through an update and through the loss of its links.
    // Each step begins with what the one before it left, so their order matters.
    made->MoveDimensionLine({70, 15}, DimSectorFromPoint);
    EXPECT_TRUE(passesThrough(made, {70, 15}));
    QORISpecObject_var(made)->SetUpToDate(0);
    QORISpecObject_var(made)->Update(nullptr);
    EXPECT_TRUE(passesThrough(made, {70, 15})) << "after an update";
    EXPECT_EQ(QORIIsolate_var(made)->Isolate(0), S_OK);
    EXPECT_TRUE(passesThrough(made, {70, 15})) << "after it was isolated";
    EXPECT_NEAR(made->GetValue()->GetValue(), each.value, 1e-6);
  }
}

// Its ends and its place lie on other sides of the break, which shifts them by different ways.
TEST_F(PartDimension, OfASlantingEdgeStaysWhereABreakHasPutIt) {
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 110, 1, 0, 60});
  view = sheet.Show(plate.GetRoot(), Sheet::Top());
  // The edge goes from (0, 60) to (100, 110), so it is hypot(100, 50), about 111.8 long, and its
  // middle is picked. One dimension is placed before the break and the other behind it; both are
  // made before there is a break.
  const QORIDrwDimDimension_var made[] = {Create(DrwDimLength, {{{50, 85}}}, {20, 90}),
                                          Create(DrwDimLength, {{{50, 85}}}, {80, 140})};
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10), S_OK);
  const auto getEnds = [&](const QORIDrwDimDimension_var& dimension) {
    Expect(dimension, std::hypot(100, 50));
    std::pair<QORMathPoint2D, QORMathPoint2D> ends;
    dimension->GetDimensionLine()->GetDimLinePoints(&ends.first.x, &ends.second.x, nullptr);
    return ends;
  };
  for (const QORIDrwDimDimension_var& dimension : made) {
    const auto before = getEnds(dimension);
    // The ends are compared with those before the first round, not with the last ones. A shift
    // that is applied anew by each update would add up here, even if it were small.
    for (int i = 0; i < 3; ++i) {
      QORISpecObject_var(dimension)->SetUpToDate(0);
      const auto now = getEnds(dimension);
      EXPECT_LT(now.first.DistanceTo(before.first), 1e-6) << "update " << i;
      EXPECT_LT(now.second.DistanceTo(before.second), 1e-6) << "update " << i;
    }
  }
}

// By half a turn, after which the break takes nothing of the plate any more.
TEST_F(PartDimension, GoesRoundWithABrokenView) {
  QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10);
  Sheet::Update(view);
  const QORIDrwDimDimension_var corner = Create(DrwDimAngle, {{{90, 10}}, {{85, 0}}}, {78, 12}),
                                hole = Create(DrwDimDiameter, {{{31, 30}}}, {5, 10});
  ASSERT_TRUE(corner && hole);
  // Both axes of the view are reversed, so the plate now lies between -100 and 0, while the break
  // stays between 40 and 55.
  ASSERT_EQ(view->GetGenerationData()->SetPlane({{}, {-1, 0, 0}, {0, -1, 0}}), S_OK);
  Expect(corner, QORPIBY2);
  Expect(hole, 12);
  QORMathPoint2D start, end, vertex;
  corner->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, &vertex.x);
  EXPECT_LT(vertex.DistanceTo({-100, 0}), 1e-6);
  // The arc was placed at (78, 12), when the corner was shown at (90, 0). It keeps that distance
  // from the corner although the corner is now shown without a shift.
  EXPECT_NEAR(start.DistanceTo(vertex), std::hypot(12, 12), 1e-6);
  hole->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
  // The hole lies before the break and was never shifted, so its place (5, 10) simply changes both
  // signs.
  EXPECT_LT(QORMathLine2D(start, end).DistanceTo({-5, -10}), 1e-6);
}

// Where the view shows that the sides meet, not where they do in the part. The right side leans, and is shown 22 mm
// further left.
TEST_F(PartDimension, IsOfTheAngleThatWasPickedBehindABreak) {
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(),
                         {0, 0, 1, 80, 0, 1, 100, 35, 1, 90, 60, 1, 20, 45, 1, -5, 20}, 20);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  // The right side, from (80, 0) to (100, 35) in the part, is shown from (58, 0) to (78, 35). The
  // first pick lies on it there, at (66, 14).
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {35, 0}, {60, 0}, 0, -22), S_OK);
  Sheet::Update(view);
  const auto draw = [&](const QORMathPoint2D& start, const QORMathPoint2D& end) {
    return QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  };
  const struct {
    const char* what;
    QORMathPoint2D pick, other;
    QORISpecObject_var drawn;  // what the other pick is on, where that isn't of the part
    // Selects one of the angles at the vertex. In the second case the shown lines meet at (100,
    // 73.5), and (92, 50) lies in the acute angle below that. In the part they would meet at (100,
    // 35), and the same place would lie in another angle.
    QORMathPoint2D place;
    double degrees;
  } cases[] = {{"right side, upper edge", {66, 14}, {54, 57}, nullptr, {92.4, 63.5}, 48.1604},
               {"right side, upright line", {66, 14}, {100, 50}, draw({100, 0}, {100, 60}), {92, 50}, 29.7449},
               {"lower edge, slanted line", {50, 0}, {62, -19}, draw({65, -40}, {60, -5}), {45, -15}, 98.1301}};
  for (const auto& each : cases)
    for (const bool isReversed : {false, true}) {
      SCOPED_TRACE(testing::Message() << each.what << (isReversed ? ", reversed" : ""));
      // The list of picks takes plain pointers, so these objects own the selections and have to
      // live until the dimension is made.
      std::unique_ptr<QORAnnSelection> picked[] = {Select(view, {FindItem(each.pick), each.pick}), nullptr};
      // A drawn line is named directly together with its place; an edge of the part is first
      // looked up among the items of the view.
      if (each.drawn)
        picked[1] = std::make_unique<QORAnnSelection>(view, each.drawn, nullptr, &each.other, AnnPickElement,
                                                      QORAnnConfiguration::AnnGvqConfig);
      else
        picked[1] = Select(view, {FindItem(each.other), each.other});
      QORListPtrQORAnnSelection picks;
      // The order of the picks is exchanged in the second round, which must not change which angle
      // is measured: 98.1301 stays so and doesn't become 81.8699.
      for (const int i : {0, 1}) picks.Append(picked[isReversed ? 1 - i : i].get());
      const QORIDrwDimDimension_var made = QORDrwDimFactory(view).CreateDrwDimension(
          DrwDimAngle, picks, &each.place.x, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
          QORDrwDimFactory::Associative, 0, false);
      ASSERT_TRUE(made);
      EXPECT_NEAR(made->GetValue()->GetValue() / QORDegreeToRadian, each.degrees, 1e-3);
    }
}

TEST_F(PartDimension, GoesAlongWithItsGeometryWhenTheViewIsBroken) {
  const struct {
    const char* what;
    std::vector<Pick> picks;
    QORMathPoint2D place, shown;
    double value;
  } cases[] = {{"width", {{{0, 20}}, {{100, 20}}}, {50, -10}, {90, -10}, 100},
               {"height", {{{2, 0}}, {{2, 60}}}, {66, 20}, {56, 60}, 60}};
  std::vector<QORIDrwDimDimension_var> made;
  for (const auto& each : cases) made.push_back(Create(DrwDimDistance, each.picks, each.place));
  const auto expectShown = [&](const char* when) {
    for (std::size_t i = 0; i < made.size(); ++i) {
      SCOPED_TRACE(testing::Message() << cases[i].what << ' ' << when);
      const auto [start, end] = GetLineEnds(made[i]);
      EXPECT_LT(end.DistanceTo(cases[i].shown), 1e-6) << end.x << ' ' << end.y;
      EXPECT_NEAR(made[i]->GetValue()->GetValue(), cases[i].value, 1e-6);
    }
  };
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10), S_OK);
  Sheet::Update(view);
  QORUpdateContainer(sheet.GetContainer());
  expectShown("in the broken view");
  // Without their links, the dimensions must keep both the shifted places and the true values.
  for (const QORIDrwDimDimension_var& dimension : made) EXPECT_EQ(QORIIsolate_var(dimension)->Isolate(0), S_OK);
  expectShown("isolated");
}

// It has no lines there that the breaks could move.
TEST_F(PartDimension, OfAHiddenPartStandsWhereTheBreaksOfItsViewPutIt) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, -10});
  const auto addBreak = [this] { return QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10); };
  const auto expectEnd = [&](double x, const char* when) {
    Expect(width, 100);
    EXPECT_NEAR(GetLineEnds(width).second.x, x, 1e-6) << when;
  };
  ASSERT_EQ(addBreak(), S_OK);
  // Vertices, edges and faces are hidden one kind after the other, so nothing of the plate is left
  // in the view from which a shift could be read.
  for (const int dimension : {0, 1, 2}) {
    QORListValQORBaseUnknown_var cells;
    plate.GetBody()->ListCells(dimension, cells);
    for (const QORBaseUnknown_var& cell : cells) Sheet::HlrOf(view)->SetCellHidden(cell, plate.GetRoot(), 1);
  }
  // The end at 100 must be shifted by the break itself. Taking the break away and adding it again
  // checks that the shift is undone, and that it isn't applied twice.
  expectEnd(90, "hidden");
  QORDeleteFeature(view->GetGenerationData()->GetBreak());
  expectEnd(100, "without the break");
  ASSERT_EQ(addBreak(), S_OK);
  expectEnd(90, "broken again");
}

// The next size of a long part may bring a hole to where the view is broken: the line of its distance would lead to
// another place of the part.
TEST_F(PartDimension, IsMarkedWhileABreakHidesWhatItMeasures) {
  const Pick side{{0, 50}}, otherSide{{100, 50}}, rim{{31, 30}}, hole{{31, 30}, AnnPickAxis};
  const struct {
    const char* what;
    QORIDrwDimDimension_var dimension;
    // Means the left hole, the one that is moved. The other hole is measured too, but it stays
    // beside the break, so its dimension must not be marked.
    bool isOfHole;
    // For the hole at x = 25 and at x = 47. Its rim lies 6 further right, at 53, and the other
    // hole is at 70, which leaves 23 between the two.
    double value, next;
  } cases[] = {
      {"side to hole", Create(DrwDimDistance, {side, hole}, {12, -10}), true, 25, 47},
      {"side to far rim", Create(DrwDimDistance, {side, rim}, {12, -15}), true, 31, 53},
      {"between holes", Create(DrwDimDistance, {hole, {{80, 30}, AnnPickAxis}}, {50, -20}), true, 45, 23},
      {"diameter", Create(DrwDimDiameter, {rim}, {20, 70}), true, 12, 12},
      {"width", Create(DrwDimDistance, {side, otherSide}, {50, -30}), false, 100, 100},
      {"height", Create(DrwDimDistance, {{{47, 0}}, {{47, 60}}}, {47, 20}), false, 60, 60},
      {"other hole", Create(DrwDimDistance, {otherSide, {{80, 30}, AnnPickAxis}}, {90, -10}), false, 30, 30},
  };
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10), S_OK);
  // Marking and value are checked apart from each other: a marked dimension still has to show the
  // true number of the moved hole.
  const auto expect = [&](const char* when, bool isMoved, bool isHidden) {
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [what, dimension, isOfHole, value, next] : cases) {
      SCOPED_TRACE(testing::Message() << what << ", " << when);
      ASSERT_TRUE(dimension);
      EXPECT_EQ(IsMarked(dimension), isHidden && isOfHole);
      EXPECT_NEAR(dimension->GetValue()->GetValue(), isMoved ? next : value, 1e-6);
    }
  };
  expect("beside the break", false, false);
  // The hole now reaches from 41 to 53, wholly inside the break from 40 to 55.
  Plate::MoveHole(plate.left, 47, 30);
  expect("in the break", true, true);
  // Going back and in once more shows that the mark is taken off again and can return.
  Plate::MoveHole(plate.left, 25, 30);
  expect("beside it again", false, false);
  Plate::MoveHole(plate.left, 47, 30);
  expect("in it again", true, true);
  QORDeleteFeature(view->GetGenerationData()->GetBreak());
  // The hole is still at 47, so the new values stay, but nothing hides it any more and the marks
  // must go.
  expect("without the break", true, false);
}

// The side of the plate goes on beyond the break, whichever edge was picked there.
TEST_F(PartDimension, IsNotMarkedForAHiddenEdgeInAShownSide) {
  // The upper edge of the boss runs from 42 to 52 along the upper edge of the plate at 60, and
  // lies wholly in the break. Two lines thus pass through the same place.
  AddBox({42, 50}, {52, 60}, 10, 15);
  Sheet::Update(view);
  std::vector<QORIDrwDimDimension_var> heights;
  // Looking up an item by its place alone would give one of the two lines, so all items are
  // searched and a height is made to each line there.
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
    if (!drawn.GetObject() || drawn.GetObject()->DistanceWithPoint({47, 60}) > 1e-6) continue;
    heights.push_back(
        CreateDimension(view, DrwDimDistance, {{FindItem({47, 0}), {47, 0}}, {item, {47, 60}}}, {47, 20}));
  }
  // Both lines must have been found, or the case of the hidden edge wouldn't be tested at all.
  ASSERT_EQ(heights.size(), 2u) << "the edges of the plate and of the boss on it";
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10), S_OK);
  for (const QORIDrwDimDimension_var& height : heights) Expect(height, 60);
}

// It begins in the break, and ends beyond it.
TEST_F(PartDimension, OfAHiddenBossIsNotMarkedWhereABreakTakesOnlyAnEndOfIt) {
  AddBox({42, 5}, {95, 15}, 10, 16);
  Sheet::Update(view);
  // Picked at x = 70, on the part of the boss that stays visible. Its sides run on from 55 to 95
  // behind the break, so what is measured isn't lost in it.
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{70, 5}}, {{70, 15}}}, {110, 10});
  ASSERT_EQ(QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10), S_OK);
  // The plate's edges are hidden as well, so the answer has to come from where the boss lies and
  // not from its lines.
  for (const QORBaseUnknown_var& edge : plate.GetBody()->ListEdges())
    Sheet::HlrOf(view)->SetCellHidden(edge, plate.GetRoot(), 1);
  Expect(width, 10);
}

// The lower and the upper edge are shown in two pieces, whichever was picked.
TEST_F(PartDimension, ExtendsLinesFromTheirNearEndAcrossABreak) {
  QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10);
  Sheet::Update(view);
  // The pieces are shown from 0 to 40 and from 45 to 90. A pick at 20 is on the left piece and one
  // at 80 on the right, which is at 90 in the part.
  for (const double picked : {20, 80})
    for (const bool isLeft : {true, false}) {
      SCOPED_TRACE(testing::Message() << "picked at " << picked << (isLeft ? ", left" : ", right"));
      const QORIDrwDimDimension_var height =
          Create(DrwDimDistance, {{{picked, 0}}, {{picked, 60}}}, {isLeft ? -10.0 : 110.0, 30});
      QORMathPoint2D feet[2];
      height->GetExtensionLine()->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
      // The feet follow the side on which the line is placed: the end at 0 for the left, and the
      // shown end at 90 for the right. A pick on the far piece must not draw the extension line
      // across the break.
      for (const QORMathPoint2D& foot : feet) EXPECT_NEAR(foot.x, isLeft ? 0 : 90, 1e-6);
    }
}

// The plate gets other ends, too, before the drawing is updated.
TEST_F(PartDimension, LeavesNotesAsFarFromTheirEndWhenABreakGoes) {
  for (const bool areTiedToConnectors : {false, true}) {
    SCOPED_TRACE(areTiedToConnectors ? "connectors" : "lines");
    const auto reach = [&](double from, double to) {
      QORFields(plate.pad).SetReals("Profile", {from, 0, 1, to, 0, 1, to, 60, 1, from, 60});
    };
    // The second round needs the first size of the plate again, since the round before it has left
    // the plate from 4 to 97.
    reach(0, 100);
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    ASSERT_EQ(QORDrawingServices::AddBreak(view, {50, 0}, {60, 0}, 0, -8), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    const auto point = [&](double x) {
      const QORIDrawItem_var line = FindItem({x, 60});
      QORBaseUnknown_var target = line;
      // A note is tied either to the drawn line, or to a connector made for the same edge of the
      // part. Both must lead to the same places.
      if (areTiedToConnectors) {
        const QORIBRepAccess_var access = QORFields(line).GetObject("Cell");
        target = QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), line->GetProduct(), access->GetCell(),
                                                            access->GetBody(), view);
      }
      return WriteNote(view, {x, 60}, target);
    };
    // Each lies 10 from its end of the upper edge: the left one from 0, the right one from 92,
    // where the end at 100 is shown.
    const QORIDrwLeader_var left = point(10), right = point(82);
    // The break goes and the plate changes before a single update, so the notes meet both changes
    // at once. With the same 10 from the new ends at 4 and 97, they come to 14 and 87.
    QORDeleteFeature(view->GetGenerationData()->GetBreak());
    reach(4, 97);
    QORUpdateContainer(sheet.GetContainer());
    EXPECT_NEAR(left->GetPoint(1).x, 14, 1e-6);
    EXPECT_NEAR(right->GetPoint(1).x, 87, 1e-6);
  }
}

// The break takes one of its ends as well as its middle, and shifts what is left.
TEST_F(PartDimension, KeepsTheAngleOfASlantingEdgeInABrokenSection) {
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 110, 1, 0, 70});
  // The first break leaves only 80 to 100 and moves that to between 20 and 40. The second leaves 0
  // to 20, moved to between 60 and 80. Neither leaves the place at 50 where the edge was picked.
  constexpr struct { double from, to, before, after; } breaks[] = {{-5, 80, 0, -60}, {20, 105, 60, 0}};
  for (const auto& [from, to, before, after] : breaks) {
    SCOPED_TRACE(from);
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    Sheet::Cut(view, {-10, -5, 110, -5});
    // Made while the edge is still whole, so the break has to be met by an existing dimension.
    const QORIDrwDimDimension_var slope = Create(DrwDimAngle, {{{50, 0}}, {{50, 90}}}, {130, 50});
    ASSERT_EQ(QORDrawingServices::AddBreak(view, {from, 0}, {to, 0}, before, after), S_OK);
    // The edge rises by 40 over 100. A shift of only one of its ends, by 60, would give another
    // slope.
    Expect(slope, std::atan(0.4));
  }
}

// Drawn where a break has moved the part to: on an ellipse, each place has another radius.
TEST_F(PartDimension, OfADrawnEllipseIsTheSameInABrokenView) {
  const double centre[] = {90, 100}, major[] = {20, 5};
  std::string drawn[2];
  for (const bool isBroken : {false, true}) {
    view = sheet.Show(plate.GetRoot(), Sheet::Top());
    if (isBroken) QORDrawingServices::AddBreak(view, {40, 0}, {55, 0}, 0, -10);
    Sheet::Update(view);
    QORDimensionDefinition record(DrwDimRadius);
    const QORISpecObject_var ellipse = QORI2DWFFactory_var(view)->CreateEllipse(centre, major, 0.5);
    // The end of the major axis, at the centre plus (20, 5). It lies behind the break, but the
    // ellipse is drawn in the view itself and isn't shifted like the plate, so the place has to be
    // taken as it stands.
    record.SetDimElement(0, ellipse, {110, 105}, AnnPickElement);
    record.SetLocationPoint({130, 120});
    QORIDrwDimDimension_var radius;
    ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, radius.Receive()), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    // Whole descriptions are compared, so the break may change neither the value nor anything else
    // that is described.
    drawn[isBroken] = Describe(radius);
  }
  EXPECT_EQ(drawn[1], drawn[0]);
}

}  // namespace
