// A line that passes the middle of a hole leaves the distance between them at the same wall.
#include <cmath>

#include "library/QORAnnDimension.m/LocalInterfaces/PickedElement.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

class DistanceToWall : public PartDimension {
 protected:
  QORIDrwDimDimension_var Measure(const PickedElement& line, const QORMathPoint2D& wall, bool isLineFirst,
                                  QORDrwDimMeasuringMode measuring, QORDrwDimRepresentationMode lying) const {
    const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
    const QORMathPoint2D place(-20, 50);
    const auto onLine = line.Select(view, now), onWall = PickedElement{FindItem(wall), wall}.Select(view, now);
    for (QORAnnSelection* selection : {onLine.get(), onWall.get()}) {
      QORAnn2DType type;
      if (const auto shown = dynamic_cast<QORAnn3D2DSelection*>(selection)) shown->Compute2DType(type);
    }
    QORListPtrQORAnnSelection picked{onLine.get(), onWall.get()};
    if (!isLineFirst) picked = {onWall.get(), onLine.get()};
    return QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, picked, &place.x, measuring, lying, nullptr,
                                                     QORDrwDimFactory::Associative, 0, false);
  }

  const QORMathPoint2D middle{70, 30};
  static constexpr double radius = 10;
  static constexpr std::pair<int, bool> waysToPick[] = {{1, true}, {1, false}, {-1, true}, {-1, false}};
};

TEST_F(DistanceToWall, StaysThereWhenALineTurnsPastTheMiddle) {
  for (const double degrees : {0, 35, 90, 140})  // of the line that runs through the middle
    for (const auto& [side, isLineFirst] : waysToPick) {
      SCOPED_TRACE(testing::Message() << "about " << degrees << " degrees, side " << side
                                      << (isLineFirst ? ", from the line" : ", from the hole"));
      const auto getWay = [&](double turn) {
        const double radians = (degrees + turn) * QORDegreeToRadian;
        return QORMathVector2D(std::cos(radians), std::sin(radians));
      };
      const QORMathVector2D across(-getWay(0).y, getWay(0).x);
      const QORMathPoint2D start = middle - 170 * getWay(0);
      const auto getEnd = [&](double turn) { return start + 50 * getWay(turn); };
      const QORMathPoint2D before = getEnd(-1);
      const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &before.x);
      const QORIDrwDimDimension_var distance = Measure({line, start + 15 * getWay(-1)}, middle + side * radius * across,
                                                       isLineFirst, DrwDimProjectedMeasure, DrwDimProjectedRep);
      ASSERT_TRUE(distance);
      for (const double turn : {-1.0, -0.5, 0.5, 1.5, 0.0, 0.7, 0.0, -0.7, 0.0, 0.5}) {
        const QORMathPoint2D end = getEnd(turn);
        QORSketchServices::SetLine(line, &start.x, &end.x);
        ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
        EXPECT_NEAR(distance->GetValue()->GetValue(), std::abs(Cross(getWay(turn), middle - start) + side * radius),
                    1e-6)
            << "turned by " << turn;
      }
    }
}

// As they bow less, the axes of the ends of a plate pass each other and all that is between them. So do those of the
// opening of a lens, which is the same outline cut out. The first side tells how it lies, and leans with its bow.
TEST_F(DistanceToWall, StaysThereWhenBowedEndsGetOtherRadii) {
  constexpr double length = 60, half = 12, hole = 20, radius = 2, box = 40;
  const auto draw = [](double bow) {
    return ToProfile({length - bow, -half, 2, length, 0, length - bow, half, 1, bow, half, 2, 0, 0, bow, -half});
  };
  for (const bool isOpening : {false, true})
    for (const bool isCut : {false, true}) {
      QORDocument* const document = QORPartBuilder::CreatePart("Front");
      const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
      if (isOpening) QORPartBuilder::AddPad(tool, {}, {-20, -30, 1, 80, -30, 1, 80, 30, 1, -20, 30}, 4);
      const QORISpecObject_var bowed = QORPartBuilder::AddPad(tool, {}, draw(3), 4, isOpening);
      if (isOpening) QORPartBuilder::AddPad(tool, {}, {10, -40, 1, 50, -40, 1, 50, 40, 1, 10, 40}, -4);
      const double top = isOpening ? 0 : 4, depth = 4;
      QORPartBuilder::AddHole(tool, {hole, 0, top}, {0, 0, -1}, 2 * radius, depth);
      QORPartBuilder::AddPad(tool, {{0, 0, top}, {1, 0, 0}, {0, 1, 0}}, {box, -5, 1, 45, -5, 1, 45, 5, 1, box, 5}, 2);
      view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
      if (isCut) Sheet::Cut(view, {-100, 0, 200, 0});
      const Pick start{{0, 2}}, end{{length, 2}}, wall{{hole + radius, top - 2}}, side{{box, top + 1}};
      std::vector<std::pair<QORIDrwDimDimension_var, double>> distances;
      for (const auto& [first, second] :
           {std::pair(start, end), {start, wall}, {wall, end}, {side, start}, {end, side}})
        distances.emplace_back(Create(DrwDimDistance, {first, second}, {20, 20}),
                               std::abs(second.point.x - first.point.x));
      for (const double bow : {2.0, 1.5, 6.0, 1.2, 8.0, 3.0}) {
        SCOPED_TRACE(testing::Message() << "bow " << bow << (isOpening ? ", opening" : "") << (isCut ? ", cut" : ""));
        const QORRawColldouble profile = draw(bow);
        QORFields(bowed).SetReals("Profile", {profile.begin(), profile.end()});
        for (const auto& [distance, value] : distances) Expect(distance, value);
      }
    }
}

TEST_F(DistanceToWall, StaysThereWhenTheHolePassesAnEdgeWhoseEndItIsMeasuredFrom) {
  QORPartBuilder::AddPad(plate.tool, {}, {35, 20, 1, 45, 20, 1, 50, 28, 1, 35, 24}, 10, 1);
  Sheet::Update(view);
  struct {
    QORMathPoint2D pick;
    QORMathVector2D along;
    double end;
  } const edges[] = {
      {{38, 20}, {1, 0}, 35}, {{35, 23}, {0, 1}, 24}, {{47, 27.2}, {1, 0}, 50}, {{47, 27.2}, {0, 1}, 28}};
  struct Measured {
    QORIDrwDimDimension_var distance;
    QORMathVector2D along;
    double fromMiddle, end;
  };
  std::vector<Measured> all;
  for (const auto& [pick, along, end] : edges)
    for (const auto& [side, isLineFirst] : waysToPick) {
      const bool isLevel = along.x != 0;
      all.push_back({Measure({FindItem(pick), pick}, middle + side * radius * along, isLineFirst,
                             isLevel ? DrwDimXMeasure : DrwDimYMeasure, isLevel ? DrwDimXRep : DrwDimYRep),
                     along, side * radius, end});
      ASSERT_TRUE(all.back().distance);
    }
  for (const QORMathPoint2D& place : {QORMathPoint2D(70, 22), {70, 15}, {72, 40}, {70, 20}, {70, 24}, {70, 30}}) {
    Plate::MoveHole(plate.right, place.x, place.y);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (const auto& [distance, along, fromMiddle, end] : all)
      EXPECT_NEAR(distance->GetValue()->GetValue(), std::abs((place - QORMathPoint2D()) * along + fromMiddle - end),
                  1e-6)
          << "from " << end << " along " << along.x << ", " << along.y << " to the hole at " << place.x << ", "
          << place.y;
  }
}

// A slot has cut off its sides, so that the distance ends where the slot does. Once that has moved on, the whole circle
// has no such place.
TEST_F(DistanceToWall, IsMarkedWhileTheEndOfItsArcIsGone) {
  const auto slotAt = [](double y) { return std::vector<double>{10, y, 1, 60, y, 1, 60, y + 11, 1, 10, y + 11}; };
  const QORISpecObject_var slot = AddBox({10, 26}, {60, 37}, -1, 20, 1);
  Sheet::Update(view);
  const double end = 25 + std::sqrt(20.0);
  const Pick rim{{25 + 3.6, 30 - 4.8}};
  const std::pair<QORIDrwDimDimension_var, double> distances[] = {
      {Create(DrwDimDistance, {rim, {{0, 10}}}, {40, -20}), end},
      {Create(DrwDimDistance, {{{100, 10}}, rim}, {40, -20}), 100 - end},
      {Create(DrwDimDistance, {rim, {{70, 20}, AnnPickAxis}}, {40, -20}), std::hypot(70 - end, 4)}};
  for (const double y : {26, 70, 26}) {
    QORFields(slot).SetReals("Profile", slotAt(y));
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [distance, value] : distances) {
      ASSERT_TRUE(distance);
      EXPECT_EQ(IsMarked(distance), y == 70);
      EXPECT_NEAR(distance->GetValue()->GetValue(), value, 1e-6);
    }
  }
  QORFields(slot).SetReals("Profile", slotAt(70));
  view->GetGenerationData()->SetPlane({{0, 0, 0}, {1, 0, 0}, {0, 0.8, 0.6}});
  QORUpdateContainer(sheet.GetContainer());
  for (const auto& [distance, value] : distances) EXPECT_TRUE(IsMarked(distance)) << "where it is an ellipse";
}

// The rim in which a boss meets the plate ends at its border, and is drawn in two pieces: they meet where the surface
// of the boss starts.
TEST_F(DistanceToWall, EndsAtTheSideOfAnOpenRimWhicheverPieceShowsThat) {
  QORPartBuilder::AddPad(plate.tool, {{0, 0, 3}, {1, 0, 0}, {0, 1, 0}}, {5, 50, 9, 12}, 20);
  Sheet::Update(view);
  const QORMathPoint2D onRim(50 - 12 * std::cos(0.3), 9 + 12 * std::sin(0.3));
  int rims = 0;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
    if (!drawn.GetObject() || drawn.GetObject()->DistanceWithPoint(onRim) > 1e-6) continue;
    ++rims;
    Expect(Measure({item, onRim}, {0, 30}, false, DrwDimProjectedMeasure, DrwDimProjectedRep), 38);
  }
  EXPECT_GT(rims, 1);
}

// The bore is open below. A pocket beside the cut parts its wall where the surface of that starts, so that the section
// shows two arcs. The side that lies towards the line is on the upper one.
TEST_F(DistanceToWall, EndsAtTheSideOfACutBoreWhicheverPieceShowsThat) {
  QORPartBuilder::AddPad(plate.tool, {{0, -10, 0}, {1, 0, 0}, {0, 0, 1}}, {5, 50, 3, 4}, -120, 1);
  AddBox({30, 16}, {80, 40}, 6, 20, 1);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  Sheet::Cut(view, {-5, 50, 105, 50});
  const QORMathPoint2D axis(50, 3);
  const auto getWay = [](double degrees) {
    return QORMathVector2D(std::cos(degrees * QORDegreeToRadian), std::sin(degrees * QORDegreeToRadian));
  };
  const QORMathPoint2D start = axis + 60 * getWay(15) - 20 * getWay(105), end = start + 40 * getWay(105);
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  for (const double degrees : {-40, -20, -5, 5, 40}) {
    SCOPED_TRACE(testing::Message() << "picked at " << degrees << " degrees");
    Expect(Measure({line, start + 15 * getWay(105)}, axis + 4 * getWay(degrees), true, DrwDimProjectedMeasure,
                   DrwDimProjectedRep),
           56);
  }
}

// Seen from the front, a box that turns on the plate only moves its upright edge to and fro, although the two sides
// that meet there face the other way in the end.
TEST_F(DistanceToWall, StaysThereWhenTheBoxBesideItTurns) {
  const auto turned = [](double degrees) { return DrawTurnedBox({60, 30}, 20, 10, degrees); };
  QORPartBuilder::AddHole(plate.tool, {15, -1, 5}, {0, 1, 0}, 6, 20);
  const QORISpecObject_var box =
      QORPartBuilder::AddPad(plate.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, ToProfile(turned(86)), 10);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORMathPoint2D onEdge(turned(86)[0], 15);
  for (const auto& [side, isLineFirst] : waysToPick) {
    SCOPED_TRACE(testing::Message() << "side " << side << (isLineFirst ? ", from the line" : ", from the hole"));
    const QORIDrwDimDimension_var distance = Measure({FindItem(onEdge), onEdge}, {15. + 3 * side, 5}, isLineFirst,
                                                     DrwDimProjectedMeasure, DrwDimProjectedRep);
    for (const double degrees : {86, -51, 60, -51, 86}) {
      QORFields(box).SetReals("Profile", turned(degrees));
      Expect(distance, turned(degrees)[0] - 15 - 3 * side);
    }
  }
}

TEST_F(DistanceToWall, StaysThereWhenTheRibBesideItIsTurnedOver) {
  const QORISpecObject_var rib =
      QORPartBuilder::AddPad(plate.tool, {{0, 50, 10}, {1, 0, 0}, {0, 0, 1}}, {10, 0, 1, 40, 0, 1, 10, 20}, 6);
  Sheet::Update(view);
  const QORMathPoint2D onRib(20, 44);
  for (const auto& [side, isLineFirst] : waysToPick) {
    SCOPED_TRACE(testing::Message() << "side " << side << (isLineFirst ? ", from the line" : ", from the hole"));
    const QORIDrwDimDimension_var distance = Measure({FindItem(onRib), onRib}, {70, 30 + side * radius}, isLineFirst,
                                                     DrwDimProjectedMeasure, DrwDimProjectedRep);
    for (const auto& [up, height, y] : {std::tuple(-1, 30, 56), {1, 10, 44}}) {
      Lay(rib, QORMathPlane({0, 50, double(height)}, {1, 0, 0}, {0, 0, double(up)}));
      Expect(distance, y - 30 - side * radius);
    }
  }
}

// From the front, the nozzle passes the middle of the vessel.
TEST_F(DistanceToWall, StaysThereWhenANozzleGoesRoundItsVessel) {
  constexpr double vessel = 500, reach = 700, nozzle = 80, height = 600, drawn = 35;
  const auto findPlane = [](double degrees, double z) {
    const double radians = degrees * QORDegreeToRadian;
    const QORMathVector out(std::cos(radians), std::sin(radians), 0);
    return QORMathPlane(QORMathPoint(0, 0, z) + 300 * out, {-out.y, out.x, 0}, {0, 0, 1});
  };
  const auto findMiddle = [](double degrees) { return reach * std::cos(degrees * QORDegreeToRadian); };
  for (const std::vector<double>& others : {std::vector<double>{}, {0}, {-40}}) {
    QORDocument* const document = QORPartBuilder::CreatePart("Vessel");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const auto add = [&](const QORMathPlane& plane) {
      return QORPartBuilder::AddPad(tool, plane, {5, 0, 0, nozzle}, reach - 300);
    };
    QORPartBuilder::AddPad(tool, {}, {5, 0, 0, vessel}, 2 * height);
    for (const double degrees : others) add(findPlane(degrees, height / 2));
    const QORISpecObject_var moved = add(findPlane(drawn, height));
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
    Sheet::Update(view);
    const Pick rim{{findMiddle(drawn), height + nozzle}, AnnPickAxis};
    std::vector<std::pair<QORIDrwDimDimension_var, int>> distances;
    for (const int side : {-1, 1}) {
      const Pick wall{{side * vessel, 50}};
      for (const std::vector<Pick>& picks : {std::vector{wall, rim}, {rim, wall}})
        distances.emplace_back(Create(DrwDimDistance, picks, {0, -100}), side);
    }
    for (const double degrees : {150., drawn, 100., 215., 300.}) {
      SCOPED_TRACE(testing::Message() << degrees << " degrees, others at " << testing::PrintToString(others));
      Lay(moved, findPlane(degrees, height));
      for (const auto& [distance, side] : distances) Expect(distance, std::abs(findMiddle(degrees) - side * vessel));
    }
  }
}

// All of it is round, and half a turn brings each branch to where the opposite one was.
TEST_F(DistanceToWall, StaysThereWhenAManifoldTurnsWithThePipeBesideItsBranch) {
  constexpr double radius = 6, aside = 18, ofPipe = 3;
  for (const int branches : {1, 4}) {
    QORDocument* const manifold = QORPartBuilder::CreatePart("Manifold");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(manifold);
    QORPartBuilder::AddPad(tool, {{0, 0, -25}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 30}, 50);
    const QORISpecObject_var pipe = QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, ofPipe}, 55);
    std::vector<QORISpecObject_var> arms;
    for (int i = 0; i < branches; ++i)
      arms.push_back(QORPartBuilder::AddPad(tool, QORMathPlane(), {5, 0, 0, radius}, 60));
    const auto turn = [&](double degrees) {
      for (int i = 0; i < branches; ++i) {
        const double radians = (degrees + 360.0 * i / branches) * QORDegreeToRadian;
        const QORMathVector left(-std::sin(radians), std::cos(radians), 0);
        Lay(arms[i], {{}, left, {0, 0, 1}});
        if (i == 0) Lay(pipe, {QORMathPoint() + aside * left, left, {0, 0, 1}});
      }
    };
    turn(0);
    view = sheet.Show(QORPartBuilder::GetRoot(manifold), Sheet::Top());
    const QORIDrwDimDimension_var outside = Create(DrwDimDistance, {{{50, radius}}, {{50, aside + ofPipe}}}, {50, 40}),
                                  inside = Create(DrwDimDistance, {{{50, -radius}}, {{50, aside - ofPipe}}}, {50, 40});
    for (const double degrees : {165, 345, 120, 300}) {
      SCOPED_TRACE(testing::Message() << branches << " branches, at " << degrees << " degrees");
      turn(degrees);
      Expect(outside, aside + ofPipe - radius);
      Expect(inside, aside - ofPipe + radius);
    }
  }
}

// Two slopes along the plate meet in a ridge, whose edge runs the other way once the second one is the steeper of them.
TEST_F(DistanceToWall, StaysThereWhenTheRidgeBesideItRunsTheOtherWay) {
  struct Shape {
    double ridge, steepness, boss, radius;
    bool isTurned = false;  // the whole part was drawn the other way round
  };
  const auto getSlope = [](const Shape& shape, double steepness) -> std::vector<double> {
    const double height = 6, low = height + steepness * (-1 - shape.ridge),
                 high = height + steepness * (61 - shape.ridge);
    if (shape.isTurned) return {61, low, 1, -1, high, 1, -1, 30, 1, 61, 30};
    return {-1, low, 1, 61, high, 1, 61, 30, 1, -1, 30};
  };
  const auto getBoss = [](const Shape& shape) -> std::vector<double> {
    return {5, shape.isTurned ? 55. : 45., shape.isTurned ? 60 - shape.boss : shape.boss, shape.radius};
  };
  constexpr double steady = 0.08;
  const Shape drawn{25, 0.02, 40, 10};
  const auto add = [&](const QORMathPlane& plane, const std::vector<double>& profile, double size, int remove) {
    return QORPartBuilder::AddPad(plate.tool, plane, ToProfile(profile), size, remove);
  };
  const QORMathPlane fromLeft{{-10, 0, 0}, {0, 1, 0}, {0, 0, 1}};
  const QORISpecObject_var first = add(fromLeft, getSlope(drawn, steady), 120, 1),
                           second = add(fromLeft, getSlope(drawn, drawn.steepness), 120, 1),
                           boss = add({{0, 0, 1}, {1, 0, 0}, {0, 1, 0}}, getBoss(drawn), 20, 0);
  Sheet::Update(view);
  struct Measured {
    QORIDrwDimDimension_var distance;
    int side;
  };
  std::vector<Measured> all;
  const QORMathPoint2D onRidge(5, drawn.ridge);
  for (const auto& [side, isLineFirst] : waysToPick) {
    all.push_back({Measure({FindItem(onRidge), onRidge}, {45, drawn.boss + side * drawn.radius}, isLineFirst,
                           DrwDimProjectedMeasure, DrwDimProjectedRep),
                   side});
    ASSERT_TRUE(all.back().distance);
  }
  const Shape shapes[] = {drawn,
                          {25, 0.14, 40, 10},
                          {25, 0.02, 32, 12},  // over the ridge
                          {25, 0.14, 40, 10},
                          {25, 0.02, 20, 10},  // past it
                          {25, 0.14, 32, 12},
                          {25, 0.14, 32, 12, true},
                          {28, 0.02, 32, 12, true},
                          {25, 0.14, 40, 10}};
  for (const Shape& shape : shapes) {
    QORFields(first).SetReals("Profile", getSlope(shape, steady));
    QORFields(second).SetReals("Profile", getSlope(shape, shape.steepness));
    QORFields(boss).SetReals("Profile", getBoss(shape));
    for (const auto& [distance, side] : all) {
      SCOPED_TRACE(testing::Message() << "shape " << &shape - shapes << ", side " << side);
      Expect(distance, std::abs(shape.boss + side * shape.radius - shape.ridge));
    }
  }
}

}  // namespace
