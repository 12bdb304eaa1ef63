// Parts with drafted walls exist as a right-hand and as a left-hand one, which have the same features in the same
// order. A drawing of the one that is made to show the other has the same values, or marks what it can't find.
#include <cmath>
#include <functional>

#include "host/drawing/annotation_parts.h"
#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"
#include "tests/profile.h"

namespace {

// A plate from 0 to 100, or its mirror image.
struct Hand {
  double X(double x) const { return isLeft ? 100 - x : x; }
  double Along(double x) const { return isLeft ? -x : x; }
  // What lies in front of the wall is cut away. Upwards the wall leans by 0.05 to each millimetre.
  void DraftFront() const {
    QORPartBuilder::AddPad(tool, {{X(-10), 0, 0}, {0, 1, 0}, {0, 0, 1}},
                           {-15, -5, 1, -0.25, -5, 1, 0.75, 15, 1, -15, 15}, Along(120), 1);
  }
  void DraftSide() const {
    QORPartBuilder::AddPad(tool, {{0, -10, 0}, {1, 0, 0}, {0, 0, 1}},
                           {X(-15), -5, 1, X(-0.25), -5, 1, X(0.75), 15, 1, X(-15), 15}, -120, 1);
  }
  void Drill(double x, double y, double radius, double from) const {
    QORPartBuilder::AddPad(tool, {{0, 0, from}, {1, 0, 0}, {0, 1, 0}}, {5, X(x), y, radius}, 20, 1);
  }

  bool isLeft;
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var pad =
      QORPartBuilder::AddPad(tool, QORMathPlane(), {X(0), 0, 1, X(100), 0, 1, X(100), 60, 1, X(0), 60}, 10);
};

QORIDrwDimDimension_var MeasureAlong(QORDrwDimMeasuringMode axis, const QORIView_var& view, const ItemPick& first,
                                     const ItemPick& second) {
  const auto from = Select(view, first), to = Select(view, second);
  constexpr double place[] = {40, -20};
  const auto lying = static_cast<QORDrwDimRepresentationMode>(axis);
  return QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, {from.get(), to.get()}, place, axis, lying, nullptr,
                                                   QORDrwDimFactory::Associative, 0, false);
}

class LeftHand : public PartDimension {
 protected:
  struct Measured {
    const char* what;
    QORIDrwDimDimension_var dimension;
    double value;
  };
  void Show(const std::function<void(const Hand&)>& shape, const QORMathPlane& plane) {
    for (const Hand* hand : {&right, &left}) shape(*hand);
    view = sheet.Show(root, plane);
  }
  void Exchange(const Hand& hand) const {
    const QORIProduct_var part = QORPartBuilder::GetRoot(hand.document);
    QORFields(instance).SetObject("Reference", part);
    QORUpdateContainer(sheet.GetContainer());
  }
  void ExpectTheSameOfBoth(const std::vector<Measured>& all) const {
    for (const Hand* hand : {&right, &left, &right}) {
      Exchange(*hand);
      for (const auto& [what, dimension, value] : all) {
        ASSERT_TRUE(dimension) << what;
        const bool isMarked = IsMarked(dimension);
        EXPECT_TRUE(isMarked || std::abs(dimension->GetValue()->GetValue() - value) < 1e-6)
            << what << (hand->isLeft ? " of the left hand" : "") << " says " << dimension->GetValue()->GetValue()
            << " for " << value;
      }
    }
  }
  ItemPick FindCorner(const QORMathPoint2D& place) const {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const IDMPoint2D_var point = item;
      QORMathPoint2D at;
      if (point && item->GetVertex() && SUCCEEDED(point->GetPointData(&at.x)) && at.DistanceTo(place) < 1e-6)
        return {item, at};
    }
    return {};
  }

  const Hand right{false}, left{true};
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Mould")),
                        instance = QORProductBuilder::AddInstance(root, right.document);
};

TEST_F(LeftHand, HasTheCornersOfARoundNotchWhereTheyAre) {
  Show(
      [](const Hand& hand) {
        hand.DraftFront();
        hand.Drill(80, 0, 5, -1);
      },
      Sheet::Top());
  const ItemPick side{FindItem({0, 30}), {0, 30}};
  ExpectTheSameOfBoth(
      {{"near corner", CreateDimension(view, DrwDimDistance, {side, FindCorner({75, 0})}, {40, -20}), 75},
       {"far corner", CreateDimension(view, DrwDimDistance, {side, FindCorner({85, 0})}, {40, -30}), 85}});
}

// Whoever draws the other hand of a tank begins with its left end again, too. There the baffles are thicker.
TEST_F(LeftHand, HasItsEndsInAnotherOrder) {
  const auto getThickness = [](const Hand& hand) { return hand.isLeft ? 4 : 3; };
  Show(
      [&](const Hand& hand) {
        const auto add = [&](double from, double to, double height) {
          QORPartBuilder::AddPad(hand.tool, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}},
                                 {from, 0, 1, to, 0, 1, to, 60, 1, from, 60}, height);
        };
        add(0, 2, 40);
        add(98, 100, 40);
        for (const double at : {25, 32, 70}) add(hand.X(at), hand.X(at + getThickness(hand)), 30);
      },
      Sheet::Front());
  const QORIDrwDimDimension_var length = Create(DrwDimDistance, {{{0, 30}}, {{100, 30}}}, {50, 60}),
                                firstChamber = Create(DrwDimDistance, {{{2, 30}}, {{25, 30}}}, {12, 50}),
                                lastChamber = Create(DrwDimDistance, {{{73, 30}}, {{98, 30}}}, {85, 50});
  for (const Hand* hand : {&left, &right, &left}) {
    Exchange(*hand);
    Expect(length, 100);
    Expect(firstChamber, 23);
    Expect(lastChamber, 28 - getThickness(*hand));
  }
}

// Where the section runs from corner to corner, two edges of the floor meet at either end of its line.
TEST_F(LeftHand, HasPocketsAsWideFromCornerToCorner) {
  constexpr double radius = 15, floor = 4;
  const std::pair<int, double> pockets[] = {{4, 22}, {6, 60}};  // how many corners, and where
  Show(
      [&](const Hand& hand) {
        for (const auto& [corners, x] : pockets)
          QORPartBuilder::AddPad(hand.tool, {{0, 0, floor}, {1, 0, 0}, {0, 1, 0}},
                                 ToProfile(DrawPolygon({hand.X(x), 30}, radius, corners)), 10, 1);
      },
      Sheet::Front());
  Sheet::Cut(view, {-10, 30, 110, 30});
  std::vector<QORIDrwDimDimension_var> widths;
  for (const auto& [corners, x] : pockets) widths.push_back(Create(DrwDimLength, {{{x + 3, floor}}}, {x, floor - 3}));
  for (const Hand* hand : {&left, &right}) {
    Exchange(*hand);
    for (const QORIDrwDimDimension_var& width : widths) Expect(width, 2 * radius);
  }
}

// Its detail stays at the corner that the right hand has cut off.
TEST_F(LeftHand, LeavesTheDimensionsOfADetailAtTheirSideUntilTheRightOneIsBack) {
  Show(
      [](const Hand& hand) {
        hand.Drill(80, 10, 4, -1);
        QORPartBuilder::AddPad(hand.tool, {}, {hand.X(0), 45, 1, hand.X(20), 60, 1, hand.X(0), 60}, 10, 1);
      },
      Sheet::Top());
  QORDrawingServices::MakeDetail(view, {sheet.Circle({10, 50}, 20)});
  Sheet::Update(view);
  const Pick side{{0, 40}}, slope{{12, 54}};
  const QORIDrwDimDimension_var all[] = {Create(DrwDimAngle, {side, slope}, {8, 46}),
                                         Create(DrwDimLength, {slope}, {4, 58})};
  const auto read = [&all] {
    std::vector<double> numbers;
    for (const QORIDrwDimDimension_var& each : all) {
      QORMathPoint2D place;
      each->GetYqValuePosition(&place.x, DimValueAsDrawn);
      for (const double number : {each->GetValue()->GetValue(), place.x, place.y}) numbers.push_back(number);
    }
    return numbers;
  };
  const std::vector<double> before = read();
  Exchange(left);
  for (const QORIDrwDimDimension_var& each : all) EXPECT_TRUE(IsMarked(each));
  Exchange(right);
  for (const QORIDrwDimDimension_var& each : all) EXPECT_FALSE(IsMarked(each));
  const std::vector<double> now = read();
  for (std::size_t i = 0; i < before.size(); ++i) EXPECT_NEAR(now[i], before[i], 1e-6) << i;
}

// The drawing hasn't shown the new sizes of the right hand: where its dimensions ended there tells nothing of the left.
TEST_F(LeftHand, HasTheSizesThatBothHandsGotJustBeforeTheyWereExchanged) {
  std::vector<std::pair<QORISpecObject_var, double>> holes;
  Show(
      [&](const Hand& hand) {
        holes.emplace_back(QORPartBuilder::AddHole(hand.tool, {hand.X(30), 20, 10}, {0, 0, -1}, 8, 10), hand.X(30));
      },
      Sheet::Top());
  const QORIDrwDimDimension_var toCentre = Create(DrwDimDistance, {{{50, 0}}, {{34, 20}, AnnPickAxis}}, {-20, 10}),
                                height = Create(DrwDimLength, {{{0, 30}}}, {-30, 30}),
                                diameter = Create(DrwDimDiameter, {{{34, 20}}}, {50, 40});
  for (const auto& [hole, x] : holes) {
    QORFields(hole).SetReals("Origin", {x, 25, 10});
    QORFields(hole).SetReal("Diameter", 12);
  }
  Exchange(left);
  Expect(toCentre, 25);
  Expect(height, 60);
  Expect(diameter, 12);
}

// Aslant, the pin of the one shows to the left of the block, and that of the other to the right.
TEST_F(LeftHand, HasTheSameSideOfAPinAfterItWasExchangedInAViewFromAslant) {
  const QORMathPlane side = Sheet::Side(), aslant = TurnAboutZ(0.3) * side;
  Show(
      [](const Hand& hand) {
        QORPartBuilder::AddPad(hand.tool, {{hand.X(80), 30, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 10}, 40);
        QORPartBuilder::AddPad(hand.tool, {{hand.X(10), 20, 10}, {1, 0, 0}, {0, 1, 0}},
                               {-5, 0, 1, 5, 0, 1, 5, 8, 1, -5, 8}, 20);
      },
      side);
  const Measured all[] = {{"far side", Create(DrwDimDistance, {{{28, 20}}, {{40, 45}}}, {30, 60}), 12},
                          {"near side", Create(DrwDimDistance, {{{28, 20}}, {{20, 45}}}, {30, 70}), 8}};
  for (const Hand* hand : {&left, &right}) {
    view->GetGenerationData()->SetPlane(aslant);
    QORUpdateContainer(sheet.GetContainer());
    Exchange(*hand);
    view->GetGenerationData()->SetPlane(side);
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [what, dimension, value] : all) {
      ASSERT_TRUE(dimension) << what;
      EXPECT_FALSE(IsMarked(dimension)) << what;
      EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6) << what;
    }
  }
}

// From there the mirrored edges show other lengths.
TEST_F(LeftHand, HasTheLengthsOfItsEdgesInAViewFromAslant) {
  const QORMathPlane aslant({0, 0, 0}, {0.8, 0.6, 0}, {-0.36, 0.48, 0.8});
  Show(
      [](const Hand& hand) {  // with a corner cut off
        QORPartBuilder::AddPad(hand.tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}},
                               {hand.X(80), 60, 1, hand.X(110), 30, 1, hand.X(110), 60}, 20, 1);
      },
      aslant);
  const auto see = [&](const Hand& hand, const QORMathPoint& place) {
    QORMathPoint2D seen;
    aslant.Project({hand.X(place.x), place.y, place.z}, seen.x, seen.y);
    return seen;
  };
  struct Edge {
    QORMathPoint start, end;
    QORIDrwDimDimension_var length = nullptr;
  } edges[] = {
      {{0, 0, 10}, {100, 0, 10}}, {{0, 0, 10}, {0, 60, 10}}, {{80, 60, 10}, {100, 40, 10}}, {{0, 0, 0}, {0, 0, 10}}};
  for (auto& [start, end, length] : edges) {
    const QORMathPoint2D from = see(right, start), to = see(right, end);
    length = Create(DrwDimLength, {{from + 0.5 * (to - from)}}, {40, -20});
  }
  for (const Hand* hand : {&right, &left, &right}) {
    SCOPED_TRACE(hand->isLeft ? "left" : "right");
    Exchange(*hand);
    for (const auto& [start, end, length] : edges) Expect(length, see(*hand, start).DistanceTo(see(*hand, end)));
  }
}

TEST_F(LeftHand, HasTheHeightsOfADraftedWallAtItsFootAndTop) {
  Show(
      [](const Hand& hand) {
        hand.DraftSide();
        hand.DraftFront();
        hand.Drill(60, 60, 6, 6);  // a notch that ends 6 above the foot
      },
      Sheet::Front());
  ExpectTheSameOfBoth({{"up from the foot", Create(DrwDimDistance, {{{60, 6}}, {{0.1, 2}}}, {-20, 3}), 6},
                       {"down from the top", Create(DrwDimDistance, {{{60, 6}}, {{0.4, 8}}}, {-20, 8}), 4}});
}

TEST_F(LeftHand, HasTheAnglesOfItsBoresAndPins) {
  Show(
      [](const Hand& hand) {
        hand.DraftSide();
        QORPartBuilder::AddHole(hand.tool, {hand.X(100), 30, 5}, {hand.Along(-1), 0, 0}, 6, 55);
        QORPartBuilder::AddShaft(hand.tool, {{hand.X(80), 20, 10}, {hand.Along(1), 0, 0}, {0, 0, 1}},
                                 {0, 0, 1, 6, 0, 1, 4, 20, 1, 0, 20}, QOR2PI);
      },
      Sheet::Front());
  const Measured bore{"wall to bore", Create(DrwDimAngle, {{{0.25, 5}}, {{60, 2}}}, {20, 6}), std::atan(20)};
  view = sheet.Show(root, Sheet::Side());
  ExpectTheSameOfBoth({bore, {"pin to floor", Create(DrwDimAngle, {{{15, 20}}, {{50, 0}}}, {30, 15}), std::atan(10)}});
}

// A wall that leans to both sides of the parting plane all along the plate is the same on both, but what ends it isn't.
// The rim of a pin has no ends: from the side it only shows two.
TEST_F(LeftHand, HasTheEndsOfItsPartingLineAndItsRimsWhereTheyAre) {
  Show(
      [](const Hand& hand) {
        QORPartBuilder::AddPad(hand.tool, {{-10, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                               {-9, 0, 1, 1, 0, 1, 0, 5, 1, 1, 10, 1, -9, 10}, 120, 1);
        hand.Drill(80, 30, 5, -1);
        QORPartBuilder::AddShaft(hand.tool, {{hand.X(40), 30, 10}, {1, 0, 0}, {0, 0, 1}},
                                 {0, 0, 1, 7, 0, 1, 7, 20, 1, 0, 20}, QOR2PI);
      },
      Sheet::Front());
  const ItemPick bore{FindItem({85, 3}), {85, 3}, AnnPickAxis}, near{FindItem({90, 5}), {90, 5}},
      far{FindItem({10, 5}), {10, 5}}, rim{FindItem({35, 30}), {35, 30}};
  ExpectTheSameOfBoth({{"near end", MeasureAlong(DrwDimXMeasure, view, near, bore), 20},
                       {"far end", MeasureAlong(DrwDimXMeasure, view, far, bore), 80},
                       {"rim", MeasureAlong(DrwDimXMeasure, view, rim, bore), 47}});
}

// Next to the wall is the other outline of a boss then, and that may run down where the first one ran up.
TEST_F(LeftHand, HasTheHeightsOfABossAndTheFloorOfItsCore) {
  Show(
      [](const Hand& hand) {
        const QORMathPlane axis{{hand.X(60), 30, 10}, {1, 0, 0}, {0, 0, 1}};
        hand.DraftSide();
        QORPartBuilder::AddShaft(hand.tool, axis, {0, 0, 1, 8, 0, 1, 7, 20, 1, 0, 20}, QOR2PI);
        QORPartBuilder::AddShaft(hand.tool, axis, {0, 5, 1, 3, 5, 1, 4, 25, 1, 0, 25}, QOR2PI, 1);
      },
      Sheet::Front());
  Sheet::Cut(view, {-10, 30, 110, 30});
  QORUpdateContainer(sheet.GetContainer());
  const auto measure = [this](QORDrwDimMeasuringMode axis, const QORMathPoint2D& wall, const QORMathPoint2D& other) {
    return MeasureAlong(axis, view, {FindItem(wall), wall}, {FindItem(other), other});
  };
  const QORMathPoint2D foot(0.1, 2), top(0.4, 8);
  ExpectTheSameOfBoth({{"foot of the boss", measure(DrwDimYMeasure, foot, {52.05, 11}), 10},
                       {"top of the boss", measure(DrwDimYMeasure, top, {52.95, 29}), 20},
                       {"near end of the floor", measure(DrwDimXMeasure, top, {58, 15}), 56.5},
                       {"far end of the floor", measure(DrwDimXMeasure, top, {62, 15}), 62.5}});
}

// Seen from above, the boss is a circle and has no such sides.
TEST_F(LeftHand, HasEachDistanceOnItsSideOfABoss) {
  Show(
      [](const Hand& hand) {
        QORPartBuilder::AddPad(hand.tool, QORMathPlane(),
                               {hand.X(0), 0, 1, hand.X(5), 0, 1, hand.X(5), 60, 1, hand.X(0), 60}, 30);
        QORPartBuilder::AddShaft(hand.tool, {{hand.X(60), 30, 10}, {1, 0, 0}, {0, 0, 1}},
                                 {0, 0, 1, 7, 0, 1, 7, 20, 1, 0, 20}, QOR2PI);
      },
      Sheet::Front());
  std::vector<Measured> all;
  for (const QORDrwDimType kind : {DrwDimDistance, DrwDimDistanceOffset, DrwDimDistanceMin}) {
    all.push_back({"near side", Create(kind, {{{5, 20}}, {{53, 20}}}, {30, 40}), 48});
    all.push_back({"far side", Create(kind, {{{67, 20}}, {{5, 20}}}, {30, 50}), 62});
  }
  ExpectTheSameOfBoth(all);
  view->GetGenerationData()->SetPlane(Sheet::Top());
  Exchange(left);
  view->GetGenerationData()->SetPlane(Sheet::Front());
  for (const Hand* hand : {&left, &right}) {
    Exchange(*hand);
    for (const Measured& each : all) Expect(each.dimension, each.value);
  }
}

// A section cuts it in two pieces, which have the same edges. That of the left hand stands further from the wall.
TEST_F(LeftHand, HasEachDistanceOnItsPieceOfTheEndOfAHollowBoss) {
  constexpr double further = 5;
  Show(
      [](const Hand& hand) {
        const double x = hand.X(hand.isLeft ? 60 + further : 60);
        QORPartBuilder::AddPad(hand.tool, {}, {hand.X(0), 0, 1, hand.X(5), 0, 1, hand.X(5), 60, 1, hand.X(0), 60}, 40);
        QORPartBuilder::AddShaft(hand.tool, {{x, 30, 10}, {1, 0, 0}, {0, 0, 1}}, {0, 0, 1, 7, 0, 1, 7, 20, 1, 0, 20},
                                 QOR2PI);
        QORPartBuilder::AddHole(hand.tool, {x, 30, 30}, {0, 0, -1}, 6, 15);
      },
      Sheet::Front());
  Sheet::Cut(view, {-10, 30, 110, 30});
  QORUpdateContainer(sheet.GetContainer());
  const auto measure = [this](const QORMathPoint2D& from, const QORMathPoint2D& to) {
    return MeasureAlong(DrwDimXMeasure, view, {FindItem(from), from}, {FindItem(to), to});
  };
  const QORMathPoint2D wall(5, 35), near(53.5, 30), far(66.5, 30);
  const std::vector<Measured> all{
      {"near piece", measure(wall, near), 48},
      {"core in the near piece", measure({56.5, 30}, wall), 52},
      {"far piece", measure(wall, far), 62},
      {"smallest to the far piece", Create(DrwDimDistanceMin, {{wall}, {far}}, {30, 50}), 58},
      {"from piece to piece", measure(near, far), 14}};
  for (const Hand* hand : {&left, &right, &left}) {
    Exchange(*hand);
    for (const auto& [what, dimension, value] : all) {
      SCOPED_TRACE(what);
      const bool leadsToWall = dimension != all.back().dimension;
      Expect(dimension, hand->isLeft && leadsToWall ? value + further : value);
    }
  }
}

// The raw casting has no holes yet, so that there is nothing to measure meanwhile. The boss lies where it did.
TEST_F(PartDimension, KeepsTheSideOfABossFromTheRawCastingToTheOtherHand) {
  const auto make = [](double side, bool isDrilled) {
    QORDocument* const document = QORPartBuilder::CreatePart("Casting");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {side * -20, 0, 1, side * 100, 0, 1, side * 90, 60, 1, side * -20, 60}, 10);
    QORPartBuilder::AddPad(tool, {}, {5, 0, 30, 8}, 30);
    if (isDrilled) QORPartBuilder::AddHole(tool, {side * 80, 30, 10}, {0, 0, -1}, 12, 10);
    return document;
  };
  QORDocument *const right = make(1, true), *const left = make(-1, true), *const raw = make(1, false);
  view = sheet.Show(QORPartBuilder::GetRoot(right), Sheet::Front());
  const QORIDrwDimDimension_var far = Create(DrwDimDistance, {{{-8, 20}}, {{74, 5}, AnnPickAxis}}, {40, 50}),
                                near = Create(DrwDimDistance, {{{74, 5}, AnnPickAxis}, {{8, 20}}}, {40, 60});
  for (QORDocument* const part : {raw, left, raw, right}) {
    QORMoveLinksToDocument(sheet.GetContainer(), part->GetDocId());
    QORUpdateContainer(sheet.GetContainer());
    if (part == raw) {
      EXPECT_TRUE(IsMarked(far));
      continue;
    }
    Expect(far, 88);
    Expect(near, 72);
  }
}

// A pocket in the middle of a plate is the same in both hands: only the hole beside it tells them apart.
TEST_F(PartDimension, KeepsTheAngleOfASymmetricalPocketFromTheOtherHandToTheNextSize) {
  const auto make = [](double length, double hole) {
    QORDocument* const document = QORPartBuilder::CreatePart("Plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const double end = length / 2, wall = length / 4;
    QORPartBuilder::AddPad(tool, {}, {-end, -40, 1, end, -40, 1, end, 40, 1, -end, 40}, 30);
    QORPartBuilder::AddHole(tool, {hole, 30, 30}, {0, 0, -1}, 8, 30);
    QORPartBuilder::AddPad(tool, {{0, 20, 0}, {1, 0, 0}, {0, 0, 1}},
                           {-wall, 30, 1, 3 - wall, 15, 1, wall - 3, 15, 1, wall, 30}, 40, 1);
    return document;
  };
  QORDocument *const right = make(120, 50), *const left = make(120, -50), *const next = make(140, 50);
  view = sheet.Show(QORPartBuilder::GetRoot(right), Sheet::Front());
  Sheet::Cut(view, {-80, 0, 80, 0});
  const QORIDrwDimDimension_var angle = Create(DrwDimAngle, {{{28, 20}}, {{20, 15}}}, {22, 22});
  for (QORDocument* const part : {left, next, left, right}) {
    QORMoveLinksToDocument(sheet.GetContainer(), part->GetDocId());
    Expect(angle, QORPI / 2 + std::atan(0.2));
  }
}

// From the parting plane of a mould, walls lean to both sides. Without draft the halves of each are one face, whose
// edges may run the other way.
TEST_F(PartDimension, KeepsTheHeightsOfAWallThatLosesItsDraft) {
  const auto lean = [](double width, double draft) {
    return std::vector<double>{draft, 0, 1, width - draft, 0, 1, width, 4, 1, width - draft, 10, 1, draft, 10, 1, 0, 4};
  };
  const auto cutFront = [](double draft) {
    return std::vector<double>{-9, 0, 1, draft, 0, 1, 0, 4, 1, draft, 10, 1, -9, 10};
  };
  Lay(plate.pad, {{0, 60, 0}, {1, 0, 0}, {0, 0, 1}});
  QORFields(plate.pad).SetReal("Size", 60);
  const QORISpecObject_var front =
      QORPartBuilder::AddPad(plate.tool, {{-10, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {-9, 0, 1, 0, 0, 1, 0, 10}, 120, 1);
  const auto draw = [&](double draft) {
    QORFields(plate.pad).SetReals("Profile", lean(100, draft));
    QORFields(front).SetReals("Profile", cutFront(draft));
  };
  draw(1);
  AddBox({-10, 20}, {110, 40}, 7, 20, 1);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());

  const ItemPick floor{FindItem({50, 7}), {50, 7}};
  std::vector<std::pair<QORIDrwDimDimension_var, double>> heights;
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
    for (const auto& [place, height] : {std::pair(QORMathPoint2D(99.1, 9.4), 3), {{99.1, 0.4}, 7}}) {
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (drawn.GetGeometryType() == d2Line && drawn.GetObject()->DistanceWithPoint(place) < 1e-6)
        heights.emplace_back(MeasureAlong(DrwDimYMeasure, view, {item, place}, floor), height);
    }
  ASSERT_GE(heights.size(), 4u);
  for (const double draft : {2.0, 0.0, 1.0}) {
    SCOPED_TRACE(draft);
    draw(draft);
    for (const auto& [dimension, height] : heights) Expect(dimension, height);
  }
}

// Nothing in a tube has corners that could tell how it has turned. Its legs themselves do.
TEST_F(PartDimension, KeepsTheAnglesOfABentTubeThatIsMirroredOrTurned) {
  constexpr double radius = 10, lengths[] = {200, 150, 180};
  for (const double degrees : {120.0, 60.0}) {  // between the second and the third leg
    const double bend = degrees * QORDegreeToRadian;
    const QORMathVector2D ways[] = {{1, 0}, {0, 1}, {std::sin(bend), -std::cos(bend)}};
    // Where the legs begin and run, y times the hand, turned then.
    const auto lay = [&](int leg, int hand, double turn) {
      const auto move = [&](const QORMathVector2D& v) {
        const double y = hand * v.y;
        return QORMathVector(std::cos(turn) * v.x - std::sin(turn) * y, std::sin(turn) * v.x + std::cos(turn) * y, 0);
      };
      const QORMathPoint start = QORMathPoint() + move({leg > 0 ? 200.0 : 0.0, leg > 1 ? 150.0 : 0.0});
      return QORMathPlane(start, Cross(QORMathVector(0, 0, 1), move(ways[leg])), {0, 0, 1});
    };
    QORDocument* const document = QORPartBuilder::CreatePart("Tube");
    std::vector<QORISpecObject_var> legs;
    for (int i = 0; i < 3; ++i)
      legs.push_back(
          QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), lay(i, 1, 0), {5, 0, 0, radius}, lengths[i]));
    view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
    const QORMathPoint2D corner(200, 150), onSecond(200 - radius, 75),
        onThird = corner + 100 * ways[2] + radius * QORMathVector2D(-ways[2].y, ways[2].x);
    const QORIDrwDimDimension_var between =
        Create(DrwDimAngle, {{onSecond, AnnPickAxis}, {onThird, AnnPickAxis}}, corner + 50 * (ways[2] - ways[1]));
    const QORIDrwDimDimension_var toEnd = Create(DrwDimAngle, {{{0, 5}}, {onThird, AnnPickAxis}}, {400, 400});
    ASSERT_TRUE(toEnd);
    const double ofEnd = toEnd->GetValue()->GetValue();
    for (const auto& [hand, turn] : {std::pair(1, 0.0), {-1, 0.0}, {1, 0.0}, {1, QORPI}, {-1, 2.0}, {1, 0.0}}) {
      SCOPED_TRACE(testing::Message() << degrees << " degrees, hand " << hand << ", turned by " << turn);
      for (int i = 0; i < 3; ++i) Lay(legs[i], lay(i, hand, turn));
      Expect(between, bend);
      Expect(toEnd, ofEnd);
    }
  }
}

// Its only wall looks the other way.
TEST_F(PartDimension, KeepsTheSidesOfTheBoresInAFlangeThatIsMirrored) {
  QORDocument* const document = QORPartBuilder::CreatePart("Flange");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const QORMathPlane below({0, 0, -1}, {1, 0, 0}, {0, 1, 0});
  QORPartBuilder::AddShaft(tool, Sheet::Front(), {0, 0, 1, 40, 0, 1, 40, 10, 1, 0, 10}, QOR2PI);
  const QORISpecObject_var cut =
      QORPartBuilder::AddPad(tool, below, {30, -60, 1, 60, -60, 1, 60, 60, 1, 30, 60}, 20, 1);
  const QORISpecObject_var bore = QORPartBuilder::AddPad(tool, below, {5, 0, 20, 4}, 20, 1),
                           other = QORPartBuilder::AddPad(tool, below, {5, 0, -10, 5}, 20, 1);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const QORIDrwDimDimension_var nearToFar = Create(DrwDimDistance, {{{0, 16}}, {{0, -15}}}, {50, 0}),
                                farToNear = Create(DrwDimDistance, {{{0, 24}}, {{0, -5}}}, {60, 0});
  for (const int hand : {1, -1, 1}) {
    SCOPED_TRACE(hand);
    Lay(cut, {{0, 0, -1}, {1, 0, 0}, {0, double(hand), 0}});
    QORFields(cut).SetReal("Size", hand * 20);
    QORFields(bore).SetReals("Profile", {5, 0, hand * 20.0, 4});
    QORFields(other).SetReals("Profile", {5, 0, hand * -10.0, 5});
    Expect(nearToFar, 31);
    Expect(farToNear, 29);
  }
}

// Its edges are curves only while the wall leans.
TEST_F(PartDimension, KeepsTheEdgesOfANotchWhenItsWallStandsUpright) {
  const auto lean = [](double slope) {
    return std::vector<double>{-15, -5, 1, -5 * slope, -5, 1, 15 * slope, 15, 1, -15, 15};
  };
  AddBox({0, -5}, {100, 10}, 0, 10);
  const QORISpecObject_var cut =
      QORPartBuilder::AddPad(plate.tool, {{-10, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {-15, -5, 1, -5, -5, 1, -5, 15}, 120, 1);
  QORFields(cut).SetReals("Profile", lean(0.05));
  QORPartBuilder::AddPad(plate.tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}}, {5, 80, 0, 5}, 20, 1);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const double y = 0.05, x = 80 - std::sqrt(25 - y * y);  // of the edge, 1 above the foot
  const QORIDrwDimDimension_var distance = Create(DrwDimDistance, {{{0, 5}}, {{x, 1}}}, {40, -10});
  for (const double slope : {0.05, 0.0, 0.05, -0.05}) {
    SCOPED_TRACE(slope);
    QORFields(cut).SetReals("Profile", lean(slope));
    Expect(distance, 75);
  }
}

// A plate and its pocket are the same in both hands, and two of its four bores stand 2 mm off the others.
struct MouldPlate {
  explicit MouldPlate(double side, double height = 30, double bore = 8) {
    QORPartBuilder::AddPad(tool, {}, {-60, -40, 1, 60, -40, 1, 60, 40, 1, -60, 40}, height);
    for (const QORMathPoint2D& at : {QORMathPoint2D(-48, -30), {50, -30}, {50, 30}, {-50, 30}})
      bores.push_back(QORPartBuilder::AddHole(tool, {side * at.x, at.y, height}, {0, 0, -1}, bore, height));
    QORPartBuilder::AddPad(tool, {{0, 20, 0}, {1, 0, 0}, {0, 0, 1}},
                           {-30, height, 1, -27, height - 15, 1, 27, height - 15, 1, 30, height}, 40, 1);
  }
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  std::vector<QORISpecObject_var> bores;
};

}  // namespace

// Every distance counts from the left edge of the first part, and each way ends where it began.
TEST_F(PartDimension, KeepsDistancesFromTheOtherHandToAnotherSizeOfASymmetricalPlate) {
  const MouldPlate right(1), left(-1), thick(1, 40), wide(1, 30, 10), thickLeft(-1, 40), edited(-1);
  const std::vector<const MouldPlate*> ways[] = {{&left, &thickLeft, &left, &right},
                                                 {&left, &thick, &right, &left, &right},
                                                 {&left, &wide, &right, &thickLeft, &thick, &right},
                                                 {&edited, &wide, &edited, &thick, &right}};
  view = sheet.Show(QORPartBuilder::GetRoot(right.document), Sheet::Top());
  const Pick edge{{-60, 5}};
  for (const std::vector<const MouldPlate*>& way : ways) {
    const std::tuple<const char*, QORIDrwDimDimension_var, double> all[] = {
        {"pocket", Create(DrwDimDistance, {edge, {{-30, 5}}}, {-45, 60}), 30},
        {"near bore", Create(DrwDimDistance, {edge, {{-44, -30}, AnnPickAxis}}, {-45, 70}), 12},
        {"far bore", Create(DrwDimDistance, {edge, {{54, -30}, AnnPickAxis}}, {-45, 80}), 110}};
    for (const MouldPlate* const part : way) {
      QORMoveLinksToDocument(sheet.GetContainer(), part->document->GetDocId());
      QORUpdateContainer(sheet.GetContainer());
      if (part == &edited) {
        for (const QORISpecObject_var& bore : edited.bores) Plate::SetDiameter(bore, 9);
        edited.document->Close();
        edited.document->Load();
      }
      for (const auto& [what, dimension, value] : all) {
        SCOPED_TRACE(testing::Message() << what << " in way " << &way - ways);
        Expect(dimension, value);
      }
    }
  }
}

// That looks like the next size of the left hand, but nothing else has gone there.
TEST_F(PartDimension, CountsFromTheSameEdgeToABoreThatHasMovedToTheOtherSide) {
  for (const double origin : {0, -50})
    for (const bool areOthers : {false, true}) {
      SCOPED_TRACE(testing::Message() << "from " << origin << (areOthers ? ", with others" : ""));
      const auto make = [&](double x, double height) {
        QORDocument* const document = QORPartBuilder::CreatePart("Plate");
        const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
        QORPartBuilder::AddPad(tool, {}, {origin, 0, 1, origin + 100, 0, 1, origin + 100, 60, 1, origin, 60}, height);
        QORPartBuilder::AddHole(tool, {origin + x, 30, height}, {0, 0, -1}, 12, height);
        if (areOthers)
          for (const double each : {10, 90})
            QORPartBuilder::AddHole(tool, {origin + each, 10, height}, {0, 0, -1}, 6, height);
        return document;
      };
      QORDocument *const first = make(20, 10), *const next = make(75, 10), *const thick = make(78, 12);
      view = sheet.Show(QORPartBuilder::GetRoot(first), Sheet::Top());
      const auto d = Create(DrwDimDistance, {{{origin, 5}}, {{origin + 26, 30}, AnnPickAxis}}, {-45, 60});
      for (const auto& [part, value] : {std::pair(next, 75), {first, 20}, {thick, 78}, {next, 75}, {first, 20}}) {
        QORMoveLinksToDocument(sheet.GetContainer(), part->GetDocId());
        Expect(d, value);
      }
    }
}

TEST_F(PartDimension, CountsFromTheSameEdgeToARowOfHolesThatPassesTheMiddle) {
  const auto move = [](const Plate& part, double x) {
    Plate::MoveHole(part.left, x, 15);
    Plate::MoveHole(part.right, x, 45);
  };
  move(plate, 75);
  Sheet::Update(view);
  const QORIDrwDimDimension_var fromLeft = Create(DrwDimDistance, {{{0, 5}}, {{81, 15}, AnnPickAxis}}, {40, -10}),
                                fromRight = Create(DrwDimDistance, {{{100, 5}}, {{85, 45}, AnnPickAxis}}, {90, 70});
  for (const double x : {40, 25, 75, 28, 60}) {
    move(plate, x);
    Expect(fromLeft, x);
    Expect(fromRight, 100 - x);
  }
  for (const double x : {44, 28, 60, 8}) {
    const Plate next;
    move(next, x);
    QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId());
    Expect(fromLeft, x);
    Expect(fromRight, 100 - x);
  }
}

// Its slats look the same from either side, and there are many more of them than of what tells how it hangs.
TEST_F(PartDimension, KeepsTheSideOfTheLockInTheOtherHandOfAWiderShutter) {
  const auto make = [](double width, bool isLeft) {
    QORDocument* const document = QORPartBuilder::CreatePart("Shutter");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    constexpr double height = 1500, stile = 80;
    constexpr int add = 0, cut = 1;
    const auto at = [&](double x) { return isLeft ? width - x : x; };
    const auto fill = [&](double left, double low, double right, double high, double depth, int remove) {
      QORPartBuilder::AddPad(tool, {}, {left, low, 1, right, low, 1, right, high, 1, left, high}, depth, remove);
    };
    fill(at(0), 0, at(stile), height, 40, add);
    fill(at(width - stile), 0, at(width), height, 40, add);
    for (const double rail : {0, 1400}) fill(at(stile), rail, at(width - stile), rail + 100, 40, add);
    for (const double hinge : {200, 700, 1200}) fill(at(-1), hinge, at(3), hinge + 100, 30, cut);
    QORPartBuilder::AddHole(tool, {at(width - 50), 750, 40}, {0, 0, -1}, 20, 40);
    for (int slat = 0; slat < 14; ++slat) fill(stile, 130 + 90 * slat, width - stile, 180 + 90 * slat, 10, add);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(600, false)), Sheet::Top());
  const QORIDrwDimDimension_var toLock = Create(DrwDimDistance, {{{600, 300}}, {{550, 760}, AnnPickAxis}}, {620, 800}),
                                hinge = Create(DrwDimLength, {{{3, 750}}}, {-40, 750});
  for (const double width : {700, 600, 500}) {
    SCOPED_TRACE(width);
    QORMoveLinksToDocument(sheet.GetContainer(), make(width, true)->GetDocId());
    Expect(toLock, 50);
    Expect(hinge, 100);
  }
}

// It is the same in both hands, but has each slot on its other side there, as their numbers tell.
TEST_F(PartDimension, KeepsTheAnglesBetweenTheSlotsOfAColletWhoseLeftHandGetsAnotherBore) {
  constexpr double turn = QORPI / 4;
  const auto make = [](double hand, double bore) -> QORIProduct_var {
    QORDocument* const document = QORPartBuilder::CreatePart("Collet");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {{}, {hand, 0, 0}, {0, 1, 0}}, {5, 0, 0, 30}, hand * 10);
    QORPartBuilder::AddHole(tool, {0, 0, 10}, {0, 0, -1}, bore, 10);
    for (int slot = 0; slot < 8; ++slot) {
      const double x = std::cos(slot * turn), y = std::sin(slot * turn);
      QORPartBuilder::AddPad(tool, {{}, {hand * x, y, 0}, {-hand * y, x, 0}}, {20, -1, 1, 40, -1, 1, 40, 1, 1, 20, 1},
                             hand * (slot % 2 ? 10 : 5), 1);
    }
    return QORPartBuilder::GetRoot(document);
  };
  const QORIProduct_var first = make(1, 12),
                        root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Chuck")),
                        instance = QORProductBuilder::AddInstance(root, QORILinkableObject_var(first)->GetDocument());
  view = sheet.Show(root, Sheet::Top());
  const auto getSide = [](int slot) {
    return QORMathTransformation2D::Rotation({}, slot * turn) * QORMathPoint2D(25, 1);
  };
  std::vector<QORIDrwDimDimension_var> angles;
  for (int slot = 0; slot < 8; ++slot)
    angles.push_back(Create(DrwDimAngle, {{getSide(slot)}, {getSide(slot + 1)}},
                            QORMathTransformation2D::Rotation({}, (slot + 0.5) * turn) * QORMathPoint2D(40, 0)));
  for (const QORIProduct_var& next : std::vector{make(-1, 12), make(-1, 3), first, make(-1, 12), make(-1, 3), first}) {
    QORFields(instance).SetObject("Reference", next);
    for (const QORIDrwDimDimension_var& angle : angles) Expect(angle, turn);
  }
}

// Numbers tell nothing there, and everything has another distance from all ends. The last part is like the first one,
// but nobody has seen it before.
TEST_F(PartDimension, CountsFromTheSameEdgeInALeftHandThatWasMadeInAnotherOrder) {
  enum Order { Onwards, Backwards };
  const auto make = [](double side, double longer, Order order) {
    QORDocument* const document = QORPartBuilder::CreatePart("Plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const double end = 60 + longer / 2;
    QORPartBuilder::AddPad(tool, {}, {-end, -40, 1, end, -40, 1, end, 40, 1, -end, 40}, 20 + longer / 2);
    std::vector<QORMathPoint2D> bores = {{-45, -30}, {45, -30}, {-6, -28}, {-5, 25}, {45, 30}, {-45, 30}};
    if (order == Backwards) std::ranges::reverse(bores);
    for (const QORMathPoint2D& at : bores)
      QORPartBuilder::AddHole(tool, {side * at.x * (1 + longer / 200), at.y, 0}, {0, 0, 1}, 6 + longer / 10, 100);
    const double near = side * (-30 - longer / 2), far = side * -10;
    QORPartBuilder::AddPad(tool, {}, {near, -10, 1, far, -10, 1, far, 10, 1, near, 10}, 100, 1);
    return document;
  };
  for (const Order order : {Onwards, Backwards}) {
    QORDocument* const first = make(1, 0, Onwards);
    view = sheet.Show(QORPartBuilder::GetRoot(first), Sheet::Top());
    const auto pocket = Create(DrwDimDistance, {{{-60, 5}}, {{-30, 5}}}, {-45, 60});
    for (QORDocument* const part : {make(1, 0, order), make(-1, 20, Onwards), make(1, 0, Onwards), first,
                                    make(-1, 20, Backwards), make(-1, 0, order), make(1, 20, Onwards), first}) {
      QORMoveLinksToDocument(sheet.GetContainer(), part->GetDocId());
      Expect(pocket, 30);
    }
  }
}

// Each outline begins at its lower left corner again, and so does each pair of bores, as if nothing had been mirrored.
TEST_F(PartDimension, CountsFromTheSameEdgeInALeftHandThatWasDrawnAnew) {
  const auto make = [](double side, double length) {
    QORDocument* const document = QORPartBuilder::CreatePart("Template");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const double end = length - 25;
    QORPartBuilder::AddPad(tool, {},
                           side > 0 ? QORRawColldouble{0, -60, 1, length, -60, 1, length, 35, 1, end, 60, 1, 0, 60}
                                    : QORRawColldouble{0, -60, 1, end, -60, 1, length, -35, 1, length, 60, 1, 0, 60},
                           10);
    for (const double x : {60, 110, 160, 210})
      for (const double y : {-21, 21}) QORPartBuilder::AddHole(tool, {x, 5 * side + y, 10}, {0, 0, -1}, 8, 10);
    const auto addBox = [&](double left, double right, double middle, double width, double height, int remove) {
      const double low = middle - width / 2, high = middle + width / 2;
      QORPartBuilder::AddPad(tool, {}, {left, low, 1, right, low, 1, right, high, 1, left, high}, height, remove);
    };
    addBox(160, 220, -35 * side, 9, 10, 1);
    addBox(10, 18, 5 * side, 60, 30, 0);
    return document;
  };
  QORDocument* const first = make(1, 420);
  view = sheet.Show(QORPartBuilder::GetRoot(first), Sheet::Top());
  const auto slot = Create(DrwDimDistance, {{{100, -60}}, {{190, -39.5}}}, {130, -50});
  for (QORDocument* const part : {make(-1, 450), first, make(-1, 420), make(1, 450)}) {
    QORMoveLinksToDocument(sheet.GetContainer(), part->GetDocId());
    Expect(slot, 20.5);
  }
}

// All that tells its hand is one outline, which has been begun at another corner.
TEST_F(PartDimension, KeepsTheLegsOfABracketInTheLeftHandOfAnotherSize) {
  const auto make = [](double side, double longer, int firstCorner) {
    std::vector<QORMathPoint2D> corners = {{-50, -30}, {50 + longer, -30}, {50 + longer, -18},
                                           {-35, -18}, {-35, 30 + longer}, {-50, 30 + longer}};
    for (QORMathPoint2D& corner : corners) corner.x *= side;
    std::ranges::rotate(corners, corners.begin() + firstCorner);
    QORDocument* const document = QORPartBuilder::CreatePart("Bracket");
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, ToProfile(JoinCorners(corners)), 10 + longer);
    return document;
  };
  QORDocument* const first = make(1, 0, 0);
  view = sheet.Show(QORPartBuilder::GetRoot(first), Sheet::Top());
  const auto upright = Create(DrwDimDistance, {{{-50, 5}}, {{-35, 5}}}, {-45, 60}),
             lying = Create(DrwDimDistance, {{{0, -30}}, {{0, -18}}}, {-45, 70});
  for (int corner = 0; corner < 6; ++corner)
    for (QORDocument* const part : {make(-1, 10, corner), first}) {
      SCOPED_TRACE(corner);
      QORMoveLinksToDocument(sheet.GetContainer(), part->GetDocId());
      Expect(upright, 15);
      Expect(lying, 12);
    }
}

// Its sides are nearly alike, so that it could have been drawn the other way round, too. But then it had other angles.
TEST_F(PartDimension, KeepsTheSidesOfATriangleThatIsMirroredInAnotherSize) {
  const std::vector<QORMathPoint2D> corners = {{26, 30}, {44, 26}, {34, 66}};
  const auto draw = [&](double side, double larger) {
    std::vector<QORMathPoint2D> drawn = corners;
    for (QORMathPoint2D& corner : drawn) corner = {side * larger * corner.x, larger * corner.y};
    return JoinCorners(drawn);
  };
  QORDocument* const document = QORPartBuilder::CreatePart("Gusset");
  const QORISpecObject_var pad =
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), {}, ToProfile(draw(1, 1)), 10);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const auto right = Create(DrwDimLength, {{corners[1] + 0.5 * (corners[2] - corners[1])}}, {60, 50}),
             left = Create(DrwDimLength, {{corners[2] + 0.5 * (corners[0] - corners[2])}}, {0, 50});
  for (const auto& [side, larger] : {std::pair(-1.0, 1.1), {1.0, 0.8}}) {
    SCOPED_TRACE(larger);
    QORFields(pad).SetReals("Profile", draw(side, larger));
    Expect(right, larger * corners[1].DistanceTo(corners[2]));
    Expect(left, larger * corners[2].DistanceTo(corners[0]));
  }
}

// Its outline looks the same in the mirror, and what lies in its middle stays there: only the window moves.
TEST_F(PartDimension, KeepsTheWindowOfAWallThatIsMirroredInPlace) {
  constexpr double width = 120;
  const auto draw = [](bool isLeft, double x, double y, double dx, double dy) {
    const double near = isLeft ? width - x : x, far = isLeft ? near - dx : near + dx;
    return std::vector<double>{near, y, 1, far, y, 1, far, y + dy, 1, near, y + dy};
  };
  QORDocument* const document = QORPartBuilder::CreatePart("Wall");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const auto add = [&](const std::vector<double>& profile, int remove) {
    return QORPartBuilder::AddPad(tool, {}, ToProfile(profile), 2, remove);
  };
  const QORISpecObject_var wall = add(draw(false, 0, 0, width, 90), 0), slot = add(draw(false, 55, 10, 10, 2), 1),
                           window = add(draw(false, 16, 40, 10, 16), 1);
  for (const double y : {25.0, 70.0}) QORPartBuilder::AddHole(tool, {width / 2, y, 2}, {0, 0, -1}, 4, 2);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
  const Pick side{{0, 20}};
  const auto near = Create(DrwDimDistance, {side, {{16, 45}}}, {10, 100}),
             far = Create(DrwDimDistance, {side, {{26, 45}}}, {10, 110}),
             toSlot = Create(DrwDimDistance, {side, {{55, 11}}}, {10, -10});
  for (const auto& [isLeft, height] : {std::pair(true, 90.0), {false, 97.0}, {true, 85.0}}) {
    SCOPED_TRACE(height);
    QORFields(wall).SetReals("Profile", draw(isLeft, 0, 0, width, height));
    QORFields(slot).SetReals("Profile", draw(isLeft, 55, 10, 10, 2));
    QORFields(window).SetReals("Profile", draw(isLeft, 16, 40, 10, 16));
    Expect(near, 16);
    Expect(far, 26);
    Expect(toSlot, 55);
  }
}

// One of its openings is square in the left hand, so that only the others tell how the plate lies.
TEST_F(PartDimension, KeepsTheSidesOfAFrontPlateWhoseOpeningsChangeInItsLeftHand) {
  const auto make = [](double width, bool isLeft) {
    QORDocument* const document = QORPartBuilder::CreatePart("Front");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const auto place = [&](double x) { return isLeft ? width - x : x; };
    const auto drill = [&](double x, double diameter) {
      QORPartBuilder::AddHole(tool, {place(x), 70, 3}, {0, 0, -1}, diameter, 3);
    };
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, width, 0, 1, width, 260, 1, 0, 260}, 3);
    drill(199, 22);
    if (isLeft)
      QORPartBuilder::AddPad(
          tool, {},
          ToProfile({place(157) - 10, 60, 1, place(157) + 10, 60, 1, place(157) + 10, 80, 1, place(157) - 10, 80}), 3,
          1);
    else
      drill(157, 19);
    drill(109, 16);
    return document;
  };
  QORDocument* const front = make(220, false);
  view = sheet.Show(QORPartBuilder::GetRoot(front), Sheet::Top());
  const auto toFar = Create(DrwDimDistance, {{{0, 5}}, {{210, 70}, AnnPickAxis}}, {100, -10}),
             toNear = Create(DrwDimDistance, {{{0, 5}}, {{117, 70}, AnnPickAxis}}, {50, -20});
  for (QORDocument* const next : {make(220, true), front, make(250, true), front}) {
    QORMoveLinksToDocument(sheet.GetContainer(), next->GetDocId());
    Expect(toFar, 199);
    Expect(toNear, 109);
  }
}

// The width of the larger one is the length of the smaller one. That lacks a hole, but lies as it did.
TEST_F(PartDimension, KeepsTheLegsOfAKneePlateInTheNextSizeWithAHoleLess) {
  const auto make = [](double length, double width, double leg, double foot, const std::vector<QORMathPoint2D>& holes) {
    QORDocument* const document = QORPartBuilder::CreatePart("Knee");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, length, 0, 1, length, foot, 1, leg, foot, 1, leg, width, 1, 0, width},
                           6);
    for (const QORMathPoint2D& hole : holes) QORPartBuilder::AddHole(tool, {hole.x, hole.y, 6}, {0, 0, -1}, 8, 6);
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(150, 100, 80, 50, {{40, 90}})), Sheet::Top());
  const auto length = Create(DrwDimDistance, {{{0, 5}}, {{150, 5}}}, {50, -10});
  QORMoveLinksToDocument(sheet.GetContainer(), make(100, 80, 50, 40, {{90, 20}})->GetDocId());
  Expect(length, 100);
}

// Its four holes were made in another order, so that the floor of a bird house may as well lie there as it did. It was
// put in so that nothing has moved.
TEST_F(PartDimension, KeepsTheAngleToASymmetricalBoardThatWasDrawnAnewInOtherAxes) {
  const QORMathTransformation mirror({{-1, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {10, 0, 0}),
      quarter = QORMathTransformation::Rotation({{10, 0, 0}, QORMathVector(0, 0, 1)}, QORPI / 2);
  const auto make = [](const QORMathTransformation& axes, const std::vector<QORMathPoint>& holes) {
    QORDocument* const document = QORPartBuilder::CreatePart("Floor");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    constexpr double thickness = 18;
    QORPartBuilder::AddPad(tool, {axes * QORMathPoint(), axes * QORMathVector(1, 0, 0), axes * QORMathVector(0, 1, 0)},
                           {0, 0, 1, 144, 0, 1, 144, 164, 1, 0, 164},
                           axes.GetMatrix().GetDeterminant() < 0 ? -thickness : thickness);
    for (const QORMathPoint& each : holes) QORPartBuilder::AddHole(tool, axes * each, {0, 0, 1}, 6, thickness);
    return QORPartBuilder::GetRoot(document);
  };
  const QORMathPoint holes[] = {{129, 15, 0}, {15, 15, 0}, {129, 149, 0}, {15, 149, 0}};
  const struct {
    const char* what;
    QORMathTransformation axes;
    QORIProduct_var part;
  } floors[] = {{"as it was", {}, make({}, {holes[0], holes[1], holes[2], holes[3]})},
                {"mirrored", mirror, make(mirror, {holes[0], holes[1], holes[3], holes[2]})},
                {"turned", quarter, make(quarter, {holes[0], holes[3], holes[1], holes[2]})}};
  QORDocument* const roof = QORPartBuilder::CreatePart("Roof");
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(roof), Sheet::Front(), {0, 200, 1, 100, 100, 1, 100, 300, 1, 0, 300},
                         18);
  const QORIProduct_var house = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("House"));
  QORProductBuilder::AddInstance(house, roof);
  const QORIProduct_var floor =
      QORProductBuilder::AddInstance(house, QORILinkableObject_var(floors[0].part)->GetDocument());
  view = sheet.Show(house, Sheet::Front());
  const QORIDrwDimDimension_var slope = Create(DrwDimAngle, {{{50, 150}}, {{70, 0}}}, {120, 50});
  for (const int shown : {0, 1, 0, 2, 1, 2, 0}) {
    SCOPED_TRACE(floors[shown].what);
    QORFields(floor).SetObject("Reference", floors[shown].part);
    QORProductBuilder::Move(floor, floors[shown].axes.Inverse());
    Expect(slope, QORPI / 4);
  }
}

// One of its lengths is as before, and nearly all holes are at their distances from the sides.
TEST_F(PartDimension, KeepsTheLengthOfATrayThatIsWiderAndLiesTheOtherWayRound) {
  constexpr double length = 240;
  const auto make = [](double width, bool isTurned) {
    QORDocument* const document = QORPartBuilder::CreatePart("Tray");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    const auto place = [=](double x, double y) { return isTurned ? QORMathPoint2D(-y, x) : QORMathPoint2D(x, y); };
    const QORMathPoint2D right = place(length, 0), corner = place(length, width), upper = place(0, width);
    QORPartBuilder::AddPad(tool, {}, {0, 0, 1, right.x, right.y, 1, corner.x, corner.y, 1, upper.x, upper.y}, 3);
    for (const double y : {14, 26, 38})
      for (int i = 0; i < 6; ++i) {
        const QORMathPoint2D at = place(18 + 13 * i, y);
        QORPartBuilder::AddHole(tool, {at.x, at.y, 3}, {0, 0, -1}, 5, 3);
      }
    return document;
  };
  view = sheet.Show(QORPartBuilder::GetRoot(make(120, false)), Sheet::Top());
  const auto all = Create(DrwDimDistance, {{{0, 60}}, {{length, 60}}}, {50, -20}),
             toHole = Create(DrwDimDistance, {{{0, 60}}, {{20.5, 14}, AnnPickAxis}}, {10, -10});
  for (const double width : {134, 120, 150}) {
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), make(width, true)->GetDocId()), S_OK);
    Expect(all, length);
    Expect(toHole, 18);
  }
}

// By names, or from before. That both hands have the same features doesn't tell how these lie.
TEST_F(PartDimension, CountsFromTheSameEdgeOfAStrapWhoseFeaturesAreKnown) {
  const auto getSlot = [](bool isLeft, double width) {
    const double middle = isLeft ? 22 : 10, low = middle - width / 2, high = middle + width / 2;
    return std::vector<double>{30, low, 1, 42, low, 1, 42, high, 1, 30, high};
  };
  const auto make = [&](bool isLeft, double slotWidth, bool areNamed) {
    const auto getY = [isLeft](double y) { return isLeft ? 32 - y : y; };
    const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Strap"));
    const QORISpecObject_var features[] = {
        QORPartBuilder::AddPad(tool, {}, {0, 0, 1, 60, 0, 1, 60, 32, 1, 0, 32}, 3),
        QORPartBuilder::AddPad(tool, {}, ToProfile(getSlot(isLeft, slotWidth)), 3, 1),
        QORPartBuilder::AddHole(tool, {15, getY(8), 3}, {0, 0, -1}, 5, 3),
        QORPartBuilder::AddPad(tool, {}, {60, getY(32), 1, 52, getY(32), 1, 60, getY(24)}, 3, 1)};
    const char* const names[] = {"Strap", "Slot", "Hole", "Corner"};
    for (std::size_t i = 0; areNamed && i < std::size(names); ++i) QORFeature::Of(features[i])->SetName(names[i]);
    return features[1];
  };
  const auto getDocument = [](const QORISpecObject_var& slot) { return QORILinkableObject_var(slot)->GetDocument(); };
  for (const bool areNamed : {false, true}) {
    SCOPED_TRACE(areNamed ? "by names" : "from before");
    const QORISpecObject_var right = make(false, 6, areNamed), left = make(true, areNamed ? 7 : 6, areNamed);
    view = sheet.Show(QORPartBuilder::GetRoot(getDocument(right)), Sheet::Top());
    const QORIDrwDimDimension_var toHole = Create(DrwDimDistance, {{{20, 0}}, {{17.5, 8}, AnnPickAxis}}, {-10, 4});
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), getDocument(left)->GetDocId()), S_OK);
    Expect(toHole, 8);
    QORFields(left).SetReals("Profile", getSlot(true, 8));
    Expect(toHole, 8);
    ASSERT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), getDocument(right)->GetDocId()), S_OK);
    Expect(toHole, 8);
  }
}

// A baking tray, its left hand, which was drilled from the other end, and the next revision of that, drilled from the
// first end again. Only the slot tells the hands apart.
TEST_F(PartDimension, ComesBackFromTheNextRevisionOfALeftHandTray) {
  constexpr double edge = 70, pitch = 95, length = 2 * edge + 3 * pitch, slot = 40;
  const auto make = [&](double radius, bool isLeft, bool isFromOtherEnd) {
    QORDocument* const tray = QORPartBuilder::CreatePart("Tray");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(tray);
    const double round = radius * (1 - std::sqrt(0.5)), start = isLeft ? length - edge - slot : edge;
    QORPartBuilder::AddPad(
        tool, {},
        {radius, 0, 1, length - radius, 0, 2,     length - round, round,  length, radius, 1, length, 200, 1, 0,
         200,    1, 0, radius,          2, round, round,          radius, 0},
        30);
    for (int i = 0; i < 4; ++i)
      QORPartBuilder::AddHole(tool, {edge + (isFromOtherEnd ? 3 - i : i) * pitch, 75, 30}, {0, 0, -1}, 60, 20);
    QORPartBuilder::AddPad(tool, {}, {start, 180, 1, start + slot, 180, 1, start + slot, 190, 1, start, 190}, 30, 1);
    return tray;
  };
  QORDocument* const right = make(10, false, false);
  view = sheet.Show(QORPartBuilder::GetRoot(right), Sheet::Top());
  const double round = 10 * (1 - std::sqrt(0.5));
  const QORIDrwDimDimension_var corner = Create(DrwDimRadius, {{{round, round}}}, {-20, -20}),
                                toSlot = Create(DrwDimDistance, {{{0, 100}}, {{edge, 185}}}, {20, 230});
  for (const auto& [tray, radius] : {std::pair(make(10, true, true), 10), {make(25, true, false), 25}, {right, 10}}) {
    SCOPED_TRACE(radius);
    QORMoveLinksToDocument(sheet.GetContainer(), tray->GetDocId());
    Expect(corner, radius);
    Expect(toSlot, edge);
  }
}
