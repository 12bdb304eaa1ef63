// Parts with drafted walls exist as a right-hand and as a left-hand one, which have the same features in the same
// order. A drawing of the one that is made to show the other has the same values, or marks what it can't find.
#include <cmath>
#include <functional>

#include "host/drawing/annotation_parts.h"
#include "tests/creation/part_scene.h"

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
        const bool isMarked = QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr);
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

}  // namespace
