// Holes that a view showed from the end, and shows aslant or from the side by now: what was measured on their circles
// is measured there again, or the dimension says that it can't be.
#include <cmath>
#include <functional>
#include <optional>

#include "host/features/fields.h"
#include "interfaces/dimension_line.h"
#include "tests/creation/part_scene.h"

namespace {

constexpr double tolerance = 1e-6, thickness = 10;
const QORMathPoint2D left(25, 30), right(70, 45);

// Turned about the x axis of the part. The upper face comes to the front, and the lower one is its edge at y = 0.
struct Tilt {
  double radians;
  double Across() const { return std::cos(radians); }
  double SeenAt(double y, double z) const { return y * std::cos(radians) + z * std::sin(radians); }
};
using Expected = std::function<std::optional<double>(const Tilt&)>;
Expected Always(double value) {
  return [value](const Tilt&) { return value; };
}

// A distance that was measured to a line says nothing about what another view shows in its place.
TEST_F(PartDimension, IsMarkedWhereTheLineIsNoneAnyMore) {
  // A bulge with a flat, whose edge looks straight from above only, and a notch in the front of the plate.
  QORPartBuilder::AddShaft(plate.tool, {{45, 45, 10}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 8, 0, 2, 12, 8, 8, 16, 1, 0, 16},
                           QOR2PI);
  AddBox({30, 30}, {60, 35}, 10, 30, 1);
  const QORISpecObject_var notch = AddBox({40, -1}, {60, 5}, 2, 7, 1);
  Sheet::Update(view);
  const QORIDrwDimDimension_var toFlat = Create(DrwDimDistance, {{{5, 0}}, {{45, 35}}}, {-20, 10});
  Expect(toFlat, 35);
  ASSERT_EQ(view->GetGenerationData()->SetPlane({{0, 0, 0}, {1, 0, 0}, {0, 0.8, 0.6}}), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(toFlat));

  view->GetGenerationData()->SetPlane(Sheet::Front());
  QORUpdateContainer(sheet.GetContainer());
  const QORIDrwDimDimension_var toNotch = Create(DrwDimDistance, {{{45, 26}}, {{50, 7}}}, {-20, 10});
  Expect(toNotch, 19);
  QORDeleteFeature(notch);
  view->GetGenerationData()->SetPlane(Sheet::Top());  // the front of the plate shows as a line
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(toNotch));
}

// It returns to where it was measured only as long as nobody has changed that.
TEST_F(PartDimension, KeepsWhatWasChangedWhileTheViewLeaned) {
  QORPartBuilder::AddPad(plate.tool, QORMathPlane(), {0, 60, 1, 40, 60, 1, 0, 90}, 10);
  Sheet::Update(view);
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{20, 75}}, {{70, 60}}}, {60, 90}),
                                toHole = Create(DrwDimDistance, {{{0, 20}}, {{31, 30}}}, {50, -10});
  const double slope = std::atan2(30, 40);
  Expect(angle, QORPI - slope);
  Expect(toHole, 31);
  view->GetGenerationData()->SetPlane({{}, {0.96, 0, 0.28}, {0, 1, 0}});
  QORUpdateContainer(sheet.GetContainer());
  angle->SetAngleSector(DrwDimSector0);
  QORIDrwDimDimensionMdl_var(angle)->Build(DrwOriginOwnGeometry);
  Plate::MoveHole(plate.left, 40, 30);
  QORUpdateContainer(sheet.GetContainer());
  view->GetGenerationData()->SetPlane(Sheet::Top());
  Expect(angle, slope);
  Expect(toHole, 46);
}

// From the side the lower edge is seen as a point, and the rounding at the corner as a line. Square to that it is no
// distance from the one to the other.
TEST_F(PartDimension, IsMarkedWhereItsEdgeIsAPointAndTheRoundingALine) {
  const double bend = 10 * (1 - std::sqrt(0.5));
  const QORMathPoint2D middle(100 - bend, 60 - bend);
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 100, 0, 1, 100, 50, 2, middle.x, middle.y, 90, 60, 1, 0, 60});
  Sheet::Update(view);
  for (const QORMathPoint2D& end : {QORMathPoint2D(90, 60), {100, 50}}) {
    const QORIDrwDimDimension_var height =
        CreateDimension(view, DrwDimDistance, {{FindItem({50, 0}), {50, 0}}, {FindItem(middle), end}}, {110, 20});
    Expect(height, end.y);
    for (const bool isFromAbove : {false, true}) {
      view->GetGenerationData()->SetPlane(isFromAbove ? Sheet::Top() : Sheet::Side());
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_EQ(!IsMarked(height), isFromAbove);
      EXPECT_NEAR(height->GetValue()->GetValue(), end.y, tolerance);
    }
  }
}

// Turned into the side in which it starts, a hole lies half outside. Of its rim a straight edge is left, which has no
// centre.
TEST_F(PartDimension, IsNoDistanceToTheCentreOfAHoleThatLiesHalfInASide) {
  QORPartBuilder::AddHole(plate.tool, {20, 0, 7}, {0, 1, 0}, 4, 20);
  const QORISpecObject_var hole = QORPartBuilder::AddHole(plate.tool, {50, 0, 2}, {0, 1, 0}, 6, 20);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const Pick centre{{50, 5}, AnnPickAxis};
  const std::pair<QORIDrwDimDimension_var, double> distances[] = {
      {Create(DrwDimDistance, {{{0, 5}}, centre}, {20, 20}), 50},
      {Create(DrwDimDistance, {{{20, 9}, AnnPickAxis}, centre}, {20, 30}), std::hypot(30, 5)},
      {Create(DrwDimDistance, {{{30, 10}}, centre}, {-20, 5}), 8}};
  for (const bool isTurned : {false, true, false}) {
    QORFields(hole).SetReals("Direction", {isTurned ? 1.0 : 0.0, isTurned ? 0.0 : 1.0, 0});
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [distance, value] : distances) {
      ASSERT_TRUE(distance);
      EXPECT_EQ(IsMarked(distance), isTurned);
      EXPECT_NEAR(distance->GetValue()->GetValue(), value, tolerance);
    }
  }
}

// The floor of a pocket cuts a hole in an arc. Once the pocket is turned on its side, the same edge runs down the hole.
TEST_F(PartDimension, IsNoDistanceToAPointThatWasAnArc) {
  const QORISpecObject_var pocket = AddBox({20, 20}, {40, 40}, 5, 15, 1);
  QORUpdateContainer(sheet.GetContainer());
  const ItemPick other{FindItem({80, 30}), {80, 30}, AnnPickAxis};
  std::vector<QORIDrwDimDimension_var> distances;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
    if (const QORPCircle_var rim = item->GetGeometry(); rim && rim->GetCenter().DistanceTo({25, 30}) < tolerance)
      distances.push_back(CreateDimension(view, DrwDimDistance, {other, {item, {31, 30}, AnnPickAxis}}, {50, 50}));
  Lay(pocket, {{27, 0, -15}, {0, 1, 0}, {0, 0, 1}});
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(std::ranges::any_of(distances, IsMarked));
  for (const QORIDrwDimDimension_var& distance : distances)
    EXPECT_NEAR(distance->GetValue()->GetValue(), 45, tolerance);
}

// From above a bore shows its sides, and from its end a circle. The block that one of them was measured from has turned
// in between, so that nothing tells which side of that it was.
TEST_F(PartDimension, IsNoDistanceToTheCentreInPlaceOfASide) {
  QORPartBuilder::AddHole(plate.tool, {50, 0, 5}, {0, 1, 0}, 6, 40);
  const QORISpecObject_var block = QORPartBuilder::AddPad(plate.tool, {{25, 50, 10}, {1, 0, 0}, {0, 1, 0}},
                                                          {-5, -8, 1, 5, -8, 1, 5, 8, 1, -5, 8}, 6);
  Sheet::Update(view);
  const QORIDrwDimDimension_var gap = Create(DrwDimDistance, {{{30, 55}}, {{47, 20}}}, {40, 80});
  Expect(gap, 17);
  QORFields(block).SetReals("Plane", {25, 50, 10, 0, 1, 0, -1, 0, 0});
  QORUpdateContainer(sheet.GetContainer());
  ASSERT_EQ(view->GetGenerationData()->SetPlane(Sheet::Front()), S_OK);
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(gap)) << gap->GetValue()->GetValue();
}

// From its edge the rim of a pin is a line, aslant an ellipse, which ends nowhere and is as wide as it happens to lie.
TEST_F(PartDimension, IsMarkedWhereARimIsSeenFromItsEdgeNoMore) {
  const QORMathPlane front = Sheet::Front();
  view->GetGenerationData()->SetPlane(front);
  QORPartBuilder::AddPad(plate.tool, {{100, 30, 5}, {0, 1, 0}, {0, 0, 1}}, {5, 0, 0, 4}, 20);  // lies
  QORPartBuilder::AddPad(plate.tool, {{50, 30, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 9}, 20);  // stands
  QORPartBuilder::AddPad(plate.tool, {{80, 30, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 5}, 25);
  AddBox({70, 30}, {90, 50}, 10, 50, 1);  // leaves half of a pin
  Sheet::Update(view);
  const struct {
    const char* what;
    QORIDrwDimDimension_var dimension;
    double value;
    bool isThere[4];  // in each look
  } cases[] = {{"width of a lying rim", Create(DrwDimLength, {{{120, 6}}}, {130, 6}), 8, {true, false, true, true}},
               {"width of a standing rim", Create(DrwDimLength, {{{52, 30}}}, {52, 40}), 18, {true, true, true, true}},
               {"height of a standing rim",
                Create(DrwDimDistance, {{{52, 30}}, {{0, 5}}}, {-10, 5}),
                30,
                {true, true, true, false}},
               {"height of half a rim",
                Create(DrwDimDistance, {{{80, 35}}, {{5, 0}}}, {-20, 5}),
                35,
                {true, true, true, false}}};
  const QORMathVector upright(0, 0, 1), lying(1, 0, 0);
  const std::pair<QORMathVector, double> looks[] = {{upright, 0}, {upright, 10}, {upright, 90}, {lying, 60}};
  for (const int look : {0, 1, 2, 0, 3, 0}) {
    const auto& [axis, degrees] = looks[look];
    const QORMathTransformation turn = QORMathTransformation::Rotation({{}, axis}, degrees * QORDegreeToRadian);
    view->GetGenerationData()->SetPlane(turn * front);
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [what, dimension, value, isThere] : cases) {
      SCOPED_TRACE(testing::Message() << what << ", look " << look);
      ASSERT_TRUE(dimension);
      EXPECT_EQ(IsMarked(dimension), !isThere[look]);
      EXPECT_NEAR(dimension->GetValue()->GetValue(), value, tolerance);
    }
  }
}

// From the side, the rims of a pin and of a bore across it end at their outlines. Aslant they go on there.
TEST_F(PartDimension, IsMarkedWhereARimOnlySeemedToEnd) {
  QORPartBuilder::AddPad(plate.tool, {{50, 30, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 9}, 20);
  QORPartBuilder::AddHole(plate.tool, {50, 21, 20}, {0, 1, 0}, 4, 9);
  const QORMathPlane side = Sheet::Side();
  view->GetGenerationData()->SetPlane(side);
  Sheet::Update(view);
  const double rise = 1.9, seenAt = 30 - std::sqrt(9 * 9 - (4 - rise * rise));  // on the bore
  const std::pair<QORIDrwDimDimension_var, double> distances[] = {
      {Create(DrwDimDistance, {{{0, 5}}, {{37, 30}}}, {20, 40}), 39},
      {Create(DrwDimDistance, {{{30, 0}}, {{seenAt, 20 + rise}}}, {-10, 10}), 22}};
  for (const bool isAslant : {false, true, false}) {
    const QORMathTransformation turn =
        QORMathTransformation::Rotation({{}, QORMathVector(0, 1, 0)}, isAslant ? 0.3 : 0);
    view->GetGenerationData()->SetPlane(turn * side);
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [distance, value] : distances) {
      ASSERT_TRUE(distance);
      EXPECT_EQ(IsMarked(distance), isAslant) << value;
      EXPECT_NEAR(distance->GetValue()->GetValue(), value, tolerance);
    }
  }
}

// Aslant, an edge that gets another slope may lean to the other side of the line of sight. It runs as before.
TEST_F(PartDimension, KeepsItsAngleToAnEdgeThatGetsAnotherSlope) {
  const QORISpecObject_var cut =
      QORPartBuilder::AddPad(plate.tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}}, {90, -1, 1, 101, -1, 1, 101, 11.7}, 12, 1);
  const QORMathDirection right(0.46, -0.89, 0), sight(0.857, 0.441, -0.265);
  const QORMathPlane from({0, 0, 0}, right, Cross(sight, right));
  ASSERT_EQ(view->GetGenerationData()->SetPlane(from), S_OK);
  Sheet::Update(view);
  const auto see = [&from](const QORMathPoint& place) {
    QORMathPoint2D seen;
    from.Project(place, seen.x, seen.y);
    return seen;
  };
  const auto getAngle = [&](double slope) {
    return std::abs((see({1, slope, 0}) - see({})).GetAngleTo(see({1, 0, 0}) - see({})));
  };
  const double steep = 12.7 / 11, flat = 0.7 / 11;
  const QORIDrwDimDimension_var angle =
      Create(DrwDimAngle, {{see({50, 60, 10})}, {see({95, -1 + 5 * steep, 10})}}, see({80, 30, 10}));
  Expect(angle, getAngle(steep));
  QORFields(cut).SetReals("Profile", {90, 4.8, 1, 101, 4.8, 1, 101, 5.5});
  Expect(angle, getAngle(flat));
}

}  // namespace

TEST_F(PartDimension, StaysOnTheCirclesOfHolesThatAreSeenAslant) {
  Plate::MoveHole(plate.right, right.x, right.y);
  const QORISpecObject_var sink = QORPartBuilder::AddShaft(plate.tool, {{50, 15, 10}, {1, 0, 0}, {0, 0, 1}},
                                                           {0, 0, 1, 8, 0, 1, 4, -4, 1, 0, -4}, QOR2PI, 1);
  QORPartBuilder::AddHole(plate.tool, {45, 50, 10}, {0.2, 0, -1}, 6, 30);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);

  const Pick leftAxis{{31, 30}, AnnPickAxis}, rightAxis{{80, 45}, AnnPickAxis}, lower{{30, 0}}, side{{0, 20}};
  const auto none = [](const Tilt&) { return std::optional<double>(); };
  const Expected fromAxisToAxis = [](const Tilt& tilt) {
    return std::hypot(right.x - left.x, (right.y - left.y) * tilt.Across());
  };
  struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    Expected aslant, fromTheSide;
    QORIDrwDimDimension_var dimension = {};
  } cases[] = {{"from hole to hole", DrwDimDistance, {leftAxis, rightAxis}, fromAxisToAxis, Always(45)},
               {"from a side", DrwDimDistance, {side, leftAxis}, Always(25), Always(25)},
               {"up from an edge",
                DrwDimDistance,
                {lower, leftAxis},
                [](const Tilt& tilt) { return tilt.SeenAt(left.y, thickness); },
                none},
               {"up to a hole that runs aslant",
                DrwDimDistance,
                {lower, {{45, 53}, AnnPickAxis}},
                [](const Tilt& tilt) { return tilt.SeenAt(50, thickness); },
                none},
               {"to the near wall of a hole", DrwDimDistance, {side, {{19, 30}}}, Always(19), none},
               {"to the far wall of a hole", DrwDimDistance, {side, {{31, 30}}}, Always(31), none},
               {"the least to a hole", DrwDimDistanceMin, {side, {{19, 30}}}, Always(19), none},
               {"to the rim of a countersink", DrwDimDistance, {side, {{58, 15}}}, Always(58), none},
               {"a diameter", DrwDimDiameter, {{{31, 30}}}, none, none},
               {"a radius", DrwDimRadius, {{{31, 30}}}, none, none},
               {"the radius of a countersink", DrwDimRadius, {{{58, 15}}}, none, none}};
  std::vector<double> before;
  for (auto& each : cases) {
    each.dimension = Create(each.kind, each.picks, {-20, -20});
    ASSERT_TRUE(each.dimension) << each.what;
    before.push_back(each.dimension->GetValue()->GetValue());
  }

  for (const double radians : {0.1, 0.0, 0.6, QORPIBY2, 0.0, 0.3}) {
    const Tilt tilt{radians};
    const QORMathPlane plane({0, 0, 0}, {1, 0, 0}, {0, std::cos(radians), std::sin(radians)});
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (std::size_t i = 0; i < std::size(cases); ++i) {
      SCOPED_TRACE(testing::Message() << cases[i].what << ", turned by " << radians);
      const Expected& turned = radians == QORPIBY2 ? cases[i].fromTheSide : cases[i].aslant;
      const std::optional<double> expected = radians == 0 ? before[i] : turned(tilt);
      const QORIDrwDimDimension_var& dimension = cases[i].dimension;
      EXPECT_EQ(IsMarked(dimension), !expected);
      if (expected) {
        EXPECT_NEAR(dimension->GetValue()->GetValue(), *expected, tolerance);
      }
    }
  }
}

// Of a hole the centre lies in the face at which it ended to the viewer when it was measured: from wherever it is seen
// since, and whatever else its wall has come to end at.
TEST_F(PartDimension, KeepsTheCentreOfAHoleInTheFaceWhereItEnded) {
  Plate::MoveHole(plate.right, 80, 45);
  const auto addAlongY = [this](double y, const QORRawColldouble& profile) {
    return QORPartBuilder::AddPad(plate.tool, {{0, y, 9}, {1, 0, 0}, {0, 0, 1}}, profile, -20);
  };
  const QORISpecObject_var rib = addAlongY(48, {5, 0, 1, 45, 0, 1, 5, 30});
  addAlongY(5, {5, 0, 1, 45, 0, 1, 45, 6, 1, 5, 26});  // a slope over all of a hole
  addAlongY(5, {5, 80, 0, 12});                        // a bar, which leaves no plane end
  struct {
    QORMathPoint end;
    bool isPlane;
    QORIDrwDimDimension_var distance = {};
  } holes[] = {{{25, 42, 10}, true}, {{25, 15, 25}, true}, {{80, 15, 21}, false}};
  for (const auto& hole : holes) QORPartBuilder::AddHole(plate.tool, {hole.end.x, hole.end.y, 60}, {0, 0, -1}, 10, 80);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  for (auto& hole : holes)
    hole.distance = Create(DrwDimDistance, {{{90, 45}, AnnPickAxis}, {{hole.end.x, hole.end.y - 5}, AnnPickAxis}}, {});

  for (const double ofRib : {48, 44}) {  // beside the hole, and over a part of it
    QORFields(rib).SetReals("Plane", {0, ofRib, 9, 1, 0, 0, 0, 0, 1});
    for (const double radians : {0.0, 0.3, QORPI - 0.3, -0.4}) {
      SCOPED_TRACE(testing::Message() << "rib at " << ofRib << ", turned by " << radians);
      const QORMathVector across(std::cos(radians), 0, std::sin(radians));
      ASSERT_EQ(view->GetGenerationData()->SetPlane({{0, 0, 0}, across, {0, 1, 0}}), S_OK);
      ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
      for (const auto& [end, isPlane, distance] : holes) {
        ASSERT_TRUE(distance);
        const QORMathVector way = end - QORMathPoint(80, 45, 10);
        EXPECT_EQ(!IsMarked(distance), isPlane || radians == 0);
        if (isPlane || radians == 0) {
          EXPECT_NEAR(distance->GetValue()->GetValue(), std::hypot(way * across, way.y), tolerance) << end.x << end.y;
        }
      }
    }
  }
}

// The hole runs through where a flat side passes into a round one. The half of its rim that bends with that looks like
// a circle only along the hole, and from above like one of the round side.
TEST_F(PartDimension, IsNoRadiusWhereARimOnlyLookedLikeACircle) {
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 50, 15, 8}, 40);
  AddBox({50, 7}, {70, 23}, 10, 50);
  const QORISpecObject_var hole = QORPartBuilder::AddHole(plate.tool, {50, -5, 30}, {0, 1, 0}, 6, 40);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const std::pair<QORIDrwDimDimension_var, double> sizes[] = {{Create(DrwDimRadius, {{{47, 30}}}, {70, 50}), 1},
                                                              {Create(DrwDimDiameter, {{{47, 30}}}, {70, 60}), 2}};
  const auto expect = [&](const char* when, const QORMathPlane& plane, double radius) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [size, factor] : sizes) {
      EXPECT_EQ(!IsMarked(size), radius > 0) << when;
      if (radius > 0) {
        EXPECT_NEAR(size->GetValue()->GetValue(), factor * radius, tolerance) << when;
      }
    }
  };
  expect("along the hole", Sheet::Front(), 3);
  expect("nearly so", {{0, 0, 0}, {1, 0, 0}, {0, std::sin(0.03), std::cos(0.03)}}, 0);
  expect("aslant", {{0, 0, 0}, {1, 0, 0}, {0, 0.6, 0.8}}, 0);
  expect("from above", Sheet::Top(), 0);
  Plate::SetDiameter(hole, 8);
  expect("from behind", {{0, 0, 0}, {-1, 0, 0}, {0, 0, 1}}, 4);
}

// A pin on a ridge: where both meet, the rim bends with the ridge, and has its centre and sides only from above.
TEST_F(PartDimension, IsNoDistanceWhereARimHasLostItsCentreAndSides) {
  QORPartBuilder::AddPad(plate.tool, {{0, 30, 0}, {0, 1, 0}, {0, 0, 1}}, {5, 0, 10, 15}, 100);
  QORPartBuilder::AddPad(plate.tool, {{50, 30, 0}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 8}, 40);
  AddBox({48, 0}, {100, 60}, 20, 60, 1);  // leaves a part of the pin
  Plate::MoveHole(plate.left, 44, 8);
  Plate::SetDiameter(plate.left, 5);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const Pick side{{0, 5}}, hole{{46.5, 8}, AnnPickAxis}, pin{{42, 30}}, axisOfPin{{42, 30}, AnnPickAxis};
  const std::pair<QORIDrwDimDimension_var, double> distances[] = {
      {Create(DrwDimDistance, {hole, axisOfPin}, {20, 20}), std::hypot(6, 22)},
      {Create(DrwDimDistance, {side, axisOfPin}, {20, 70}), 50},
      {Create(DrwDimDistance, {side, pin}, {20, 80}), 42}};
  const auto lookUp = [](double radians) {
    return QORMathPlane({0, 0, 0}, {1, 0, 0}, {0, std::cos(radians), std::sin(radians)});
  };
  const QORMathPlane alongRidge({0, 0, 0}, {0, 1, 0}, {0, 0, 1});  // which shows the rim as an arc of its own
  for (const QORMathPlane& plane : {lookUp(0), lookUp(0.1), lookUp(0), lookUp(-0.6), alongRidge, lookUp(0)}) {
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    const bool isFromAbove = plane == lookUp(0);
    for (const auto& [distance, value] : distances) {
      ASSERT_TRUE(distance);
      SCOPED_TRACE(testing::Message() << value << ", seen along " << plane.GetNormal().y << ' ' << plane.GetNormal().z);
      EXPECT_EQ(IsMarked(distance), !isFromAbove);
      EXPECT_NEAR(distance->GetValue()->GetValue(), value, tolerance);
    }
  }
}

// A bore ends in the round end of a slot. Of the curve between them a piece is so short that it looks like a piece of
// an ellipse from wherever it is seen, each time about another centre.
TEST_F(PartDimension, IsNoDistanceWhereAShortCurveHasAnotherCentre) {
  AddBox({0, 0}, {100, 60}, 9, 14);
  QORPartBuilder::AddPad(plate.tool, {{43.5, 31.5, -1}, {1, 0, 0}, {0, 1, 0}},
                         {0, -2.8, 1, 6.5, -2.8, 2, 9.3, 0, 6.5, 2.8, 1, 0, 2.8, 2, -2.8, 0, 0, -2.8}, 20, 1);
  QORPartBuilder::AddHole(plate.tool, {0, 36.85, 8.4}, {1, 0, 0}, 9.4, 51.6);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const QORMathPoint2D side(0, 5), pick(51.25, 31.5 + std::sqrt(2.8 * 2.8 - 1.25 * 1.25));
  std::vector<QORIDrwDimDimension_var> distances;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const std::unique_ptr<QORListPtrQOREdge> edges(item->GetEdges());
    const QORPCurve_var drawn = item->GetGeometry();
    const bool isBent = edges && edges->Size() && !QORConic_var((*edges)[1]->GetCurve()) && QORPCircle_var(drawn);
    if (isBent && QORAnn2DGeometry(item, QORAnnConfiguration::AnnGvqConfig).GetObject()->DistanceWithPoint(pick) < 1e-3)
      distances.push_back(
          CreateDimension(view, DrwDimDistance, {{FindItem(side), side}, {item, pick, AnnPickAxis}}, {}));
  }
  ASSERT_EQ(distances.size(), 2u);
  for (const double radians : {0.0, 0.3, -0.3, 0.0}) {
    view->GetGenerationData()->SetPlane({{0, 0, 0}, {std::cos(radians), 0, std::sin(radians)}, {0, 1, 0}});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const QORIDrwDimDimension_var& distance : distances) {
      ASSERT_TRUE(distance);
      EXPECT_EQ(IsMarked(distance), radians != 0);
      EXPECT_NEAR(distance->GetValue()->GetValue(), 50, 1e-3);
    }
  }
}

TEST_F(PartDimension, HasTheCentresOfCutBossesWhereTheCutIs) {
  for (const QORMathPoint& foot : {QORMathPoint(30, 15, 10), QORMathPoint(50, 18, 10)})
    QORPartBuilder::AddPad(plate.tool, {foot, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 6}, 20);
  Sheet::Cut(view, {-50, -15, 150, -15});
  const QORIDrwDimDimension_var distance =
      Create(DrwDimDistance, {{{24, 15}, AnnPickAxis}, {{56, 18}, AnnPickAxis}}, {40, 50});
  for (const double radians : {0.0, 0.1, 0.15, 0.0}) {
    view->GetGenerationData()->SetPlane({{0, 0, 0}, {std::cos(radians), 0, std::sin(radians)}, {0, 1, 0}});
    Expect(distance, std::hypot(20 / std::cos(radians), 3));
  }
  view->GetGenerationData()->SetPlane({{0, 31, 0}, {1, 0, 0}, {0, 0, 1}});  // which cuts along them
  Expect(distance, 20);
}

TEST_F(PartDimension, IsNoRadiusWhereASectionCutsAHoleAslant) {
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                        component = QORProductBuilder::AddInstance(root, plate.document);
  view = sheet.Show(root, Sheet::Top());
  Sheet::Cut(view, {-50, -5, 150, -5});
  const QORIDrwDimDimension_var radius = Create(DrwDimRadius, {{{31, 30}}}, {40, 50});
  for (const double radians : {0.0, 0.1, 0.0}) {
    QORProductBuilder::Move(component, QORMathTransformation::Rotation({{25, 30, 5}, QORMathVector(0, 1, 0)}, radians));
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_EQ(IsMarked(radius), radians != 0) << radians;
    EXPECT_NEAR(radius->GetValue()->GetValue(), 6, tolerance) << radians;
  }
}

TEST_F(PartDimension, HasTheTrueRadiusOfACircleFromEverySide) {
  const QORMathPoint2D rim(31, 30), place(40, 50);
  QORAnn3D2DSelection selection(view, FindItem(rim), nullptr, &rim, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
  QORAnn2DType type;
  ASSERT_EQ(selection.Compute2DType(type), S_OK);
  const QORIDrwDimDimension_var radius =
      QORDrwDimFactory(view).CreateDrwDimension(DrwDimRadius, {&selection}, &place.x, DrwDimTrueDimMeasure,
                                                DrwDimTrueDimRep, nullptr, QORDrwDimFactory::Associative, 0, false);
  ASSERT_TRUE(radius);
  for (const double radians : {0.0, 0.3, 0.8}) {
    const QORMathPlane plane({0, 0, 0}, {1, 0, 0}, {0, std::cos(radians), std::sin(radians)});
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    Expect(radius, 6);
  }
}

// From aslant a curve looks bent otherwise than it is.
TEST_F(PartDimension, KeepsATrueRadiusAtItsPlaceWhenSomethingElseChanges) {
  const double slope = std::sqrt(0.5);
  view = sheet.Show(plate.GetRoot(), {{0, 0, 0}, {1, 0, 0}, {0, slope, slope}});
  const auto show = [&](double x, double y) { return QORMathPoint2D(x, slope * (y + 10)); };
  QORPartBuilder::AddPad(plate.tool, QORMathPlane(),
                         {0, 200, 4, 4, 60, 225, 100, 200, 140, 240, 200, 210, 1, 200, 150, 1, 0, 150}, 10);
  QORUpdateContainer(sheet.GetContainer());
  for (const auto& [picked, place] : {std::pair{show(76, 38), show(80, 50)}, {show(60, 225), show(63, 246)}}) {
    const auto selection = Select(view, {FindItem(picked), picked});
    const QORIDrwDimDimension_var radius =
        QORDrwDimFactory(view).CreateDrwDimension(DrwDimRadius, {selection.get()}, &place.x, DrwDimTrueDimMeasure,
                                                  DrwDimTrueDimRep, nullptr, QORDrwDimFactory::Associative, 0, false);
    ASSERT_TRUE(radius);
    const double value = radius->GetValue()->GetValue();
    QORMathPoint2D centre, tip, last;
    radius->GetDimensionLine()->GetDimLinePoints(&centre.x, &tip.x, nullptr);
    for (const double diameter : {13, 14, 12}) {
      Plate::SetDiameter(plate.left, diameter);
      Expect(radius, value);
      radius->GetDimensionLine()->GetDimLinePoints(&centre.x, &last.x, nullptr);
      EXPECT_LT(last.DistanceTo(tip), tolerance) << diameter;
    }
  }
}

// From behind, the left side of the hole is its right one.
TEST_F(PartDimension, HasItsTrueSizeAtTheSameSideOfAHoleFromBehind) {
  view = sheet.Show(plate.GetRoot(), {{0, 0, 0}, {-1, 0, 0}, {0, 1, 0}});
  const QORMathPoint2D edge(0, 20), place(-10, 80);
  const auto left = Select(view, {FindItem(edge), edge});
  std::vector<QORIDrwDimDimension_var> toNearAndFar;
  for (const QORMathPoint2D& rim : {QORMathPoint2D(-19, 30), QORMathPoint2D(-31, 30)}) {
    const auto hole = Select(view, {FindItem(rim), rim});
    toNearAndFar.push_back(QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, {left.get(), hole.get()}, &place.x,
                                                                     DrwDimTrueDimMeasure, DrwDimTrueDimRep, nullptr,
                                                                     QORDrwDimFactory::Associative, 0, false));
  }
  for (const double x : {25, 40}) {
    Plate::MoveHole(plate.left, x, 30);
    Expect(toNearAndFar[0], x - 6);
    Expect(toNearAndFar[1], x + 6);
  }
}

// A pin that ends aslant has an ellipse there. Its bends can be read only where the view lies in its plane.
TEST_F(PartDimension, IsNoRadiusOfAnEllipseThatIsSeenAslant) {
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 50, 40, 8}, 40);
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, {40, 22, 1, 60, 42, 1, 40, 42}, -60, 1);
  const double slope = std::sqrt(0.5);
  const auto measure = [&](const QORMathPlane& plane) {
    view = sheet.Show(plate.GetRoot(), plane);
    QORMathPoint2D end;
    plane.Project({42, 40, 24}, end.x, end.y);
    return Create(DrwDimRadius, {{end}}, end);
  };
  EXPECT_FALSE(measure({{0, 0, 0}, {1, 0, 0}, {0, 0.6, 0.8}}));
  const QORIDrwDimDimension_var inPlane = measure({{0, 0, 0}, {slope, 0, slope}, {0, 1, 0}});
  ASSERT_TRUE(inPlane);
  EXPECT_NEAR(inPlane->GetValue()->GetValue(), 8 * slope, tolerance);
}
