// Lengths of an edge that notches and ribs cross. What was measured over the whole edge stays its length, and what was
// measured on a piece stays the piece, also when that is cut again.
#include <cmath>

#include "tests/creation/part_scene.h"

namespace {

class NotchedEdge : public PartDimension {};

TEST_F(NotchedEdge, HasALengthOnEitherSide) {
  AddBox({40, -5}, {60, 8}, -1, 20, 1);
  Sheet::Update(view);
  Expect(Create(DrwDimLength, {{{10, 0}}}, {10, -20}), 40);
  Expect(Create(DrwDimLength, {{{90, 0}}}, {90, -20}), 40);
}

// A rib parts the edge of the bevel in front; a slot far behind goes.
TEST_F(NotchedEdge, KeepsItsLengthsWhenSomethingElseChanges) {
  const QORISpecObject_var slot = AddBox({-5, 40}, {105, 45}, 8, 20, 1);
  AddBox({26, 0}, {46, 50}, 5, 28);
  QORPartBuilder::AddPad(plate.tool, {{-10, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {-3, 4, 1, 8, 15, 1, -3, 15}, 140, 1);
  Sheet::Update(view);
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{10, 3}}}, {10, -20}),
                                right = Create(DrwDimLength, {{{80, 3}}}, {80, -20});
  Expect(left, 26);
  Expect(right, 54);
  QORDeleteFeature(slot);
  Expect(left, 26);
  Expect(right, 54);
}

class CrossedEdge : public PartDimension {
 protected:
  QORISpecObject_var Cut(double from, double to, double reach = 8) const {
    return QORPartBuilder::AddPad(plate.tool, {{0, 0, -1}, {1, 0, 0}, {0, 1, 0}},
                                  {from, -5, 1, to, -5, 1, to, reach, 1, from, reach}, 21, 1);
  }
  double Read(const QORIDrwDimDimension_var& dimension) const {
    QORUpdateContainer(sheet.GetContainer());
    return IsMarked(dimension) ? -1 : dimension->GetValue()->GetValue();
  }
};

TEST_F(CrossedEdge, KeepsItsWholeLength) {
  const QORIDrwDimDimension_var length = Create(DrwDimLength, {{{20, 0}}}, {10, -20});
  ASSERT_TRUE(length);
  const QORISpecObject_var notch = Cut(40, 60);
  EXPECT_NEAR(Read(length), 100, 1e-6);
  const QORISpecObject_var second = Cut(70, 75);
  EXPECT_NEAR(Read(length), 100, 1e-6);
  QORDeleteFeature(notch);
  EXPECT_NEAR(Read(length), 100, 1e-6);
}

// A rib has parted the edge of a step already, when a boss grows into the piece on its other side.
TEST_F(CrossedEdge, KeepsThePieceWhenAnotherOneIsCut) {
  QORDeleteFeature(plate.right);
  AddBox({-5, -5}, {105, 20}, 5, 20, 1);
  const QORISpecObject_var boss =
      QORPartBuilder::AddPad(plate.tool, {{25, 10, 4}, {1, 0, 0}, {0, 1, 0}}, {5, 0, 0, 8}, 9);
  plate.AddHole(25, 10, 4);
  AddBox({60, 5}, {66, 30}, 4, 13);
  Sheet::Update(view);
  const QORIDrwDimDimension_var length = Create(DrwDimLength, {{{80, 20}}}, {80, -20});
  for (const double radius : {8, 14, 8}) {
    QORFields(boss).SetReals("Profile", {5, 0, 0, radius});
    Expect(length, 34);
  }
}

// Whichever piece of it was picked, and is gone now.
TEST_F(CrossedEdge, KeepsItsDistanceWhilePartOfItIsLeft) {
  const QORISpecObject_var notch = Cut(10, 20);
  Sheet::Update(view);
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{50, 60}}, {{5, 0}}}, {-20, 30});
  ASSERT_TRUE(width);
  const auto move = [&](double from, double to) {
    QORFields(notch).SetReals("Profile", {from, -5, 1, to, -5, 1, to, 8, 1, from, 8});
  };
  move(-5, 20);
  EXPECT_NEAR(Read(width), 60, 1e-6);
  move(-5, 105);
  EXPECT_EQ(Read(width), -1) << "nothing is left";
  move(30, 40);
  EXPECT_NEAR(Read(width), 60, 1e-6);
}

TEST_F(CrossedEdge, KeepsThePieceThatWasMeasured) {
  const QORISpecObject_var notch = Cut(40, 60);
  Sheet::Update(view);
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{20, 0}}}, {10, -20}),
                                right = Create(DrwDimLength, {{{80, 0}}}, {80, -20});
  ASSERT_TRUE(left && right);
  EXPECT_NEAR(Read(left), 40, 1e-6);
  EXPECT_NEAR(Read(right), 40, 1e-6);
  QORFields(notch).SetReals("Profile", {30, -5, 1, 50, -5, 1, 50, 8, 1, 30, 8});
  EXPECT_NEAR(Read(left), 30, 1e-6);
  EXPECT_NEAR(Read(right), 50, 1e-6);
  Cut(70, 75);
  EXPECT_NEAR(Read(left), 30, 1e-6);
  EXPECT_NEAR(Read(right), 50, 1e-6) << "it reached from the notch to the end";
}

// A second notch parts what is left of it, so that nothing tells where it ends now.
TEST_F(CrossedEdge, GoesOnToTheNewEndOfItsPiece) {
  Cut(40, 60);
  Sheet::Update(view);
  const QORIDrwDimDimension_var right = Create(DrwDimLength, {{{80, 0}}}, {80, -20});
  const QORISpecObject_var end = Cut(90, 105);
  EXPECT_NEAR(Read(right), 30, 1e-6);
  const QORISpecObject_var second = Cut(70, 75);
  EXPECT_EQ(Read(right), -1);
  QORDeleteFeature(end);
  EXPECT_NEAR(Read(right), 40, 1e-6);
  QORDeleteFeature(second);
  Cut(55, 105);
  EXPECT_EQ(Read(right), -1) << "only the other piece is left";
}

// A disc that is open over 60 degrees on its right side. A wider piece is cut out on its left.
class CrossedRim : public CrossedEdge {
 protected:
  void SetUp() override {
    for (const QORISpecObject_var& hole : {plate.left, plate.right}) QORDeleteFeature(hole);
    QORFields(plate.pad).SetReals("Profile", {5, 50, 30, radius});
    CutAway({50 + radius * std::sqrt(0.75), 0}, {80, 60});
  }
  QORISpecObject_var CutAway(const QORMathPoint2D& low, const QORMathPoint2D& high) const {
    return AddBox(low, high, -1, 20, 1);
  }
  QORIDrwDimDimension_var Measure(double degrees) const {
    const double at = degrees * QORDegreeToRadian;
    const QORMathPoint2D pick(50 + radius * std::cos(at), 30 + radius * std::sin(at));
    return Create(DrwDimLengthCurvilinear, {{pick}}, {pick.x, pick.y + 5});
  }
  static double Arc(double degrees) { return radius * degrees * QORDegreeToRadian; }
  static constexpr double radius = 20;
};

TEST_F(CrossedRim, KeepsItsWholeLength) {
  Sheet::Update(view);
  const QORIDrwDimDimension_var length = Measure(70);
  Expect(length, Arc(300));
  const QORISpecObject_var left = CutAway({20, 0}, {40, 60});
  Expect(length, Arc(300));
  const QORISpecObject_var lower = CutAway({20, 0}, {80, 30});
  Expect(length, Arc(90));
  QORDeleteFeature(left);
  Expect(length, Arc(150));
  QORDeleteFeature(lower);
  Expect(length, Arc(300));
}

TEST_F(CrossedRim, KeepsThePieceThatWasMeasured) {
  CutAway({40, 40}, {50, 60});
  Sheet::Update(view);
  const QORIDrwDimDimension_var right = Measure(70), left = Measure(180);
  Expect(right, Arc(60));
  Expect(left, Arc(210));
  const QORISpecObject_var notch = CutAway({20, 29}, {35, 35});
  Expect(right, Arc(60));
  Expect(left, Arc(210));
  CutAway({55, 0}, {56, 20});
  Expect(left, Arc(210));
  QORDeleteFeature(notch);
  Expect(left, Arc(210));
}

// Both corners at the bore have the same name.
TEST_F(CrossedEdge, KeepsThePieceBesideABore) {
  const QORMathPlane floor({0, 0, -1}, {1, 0, 0}, {0, 1, 0});
  QORPartBuilder::AddPad(plate.tool, floor, {5, 50, 0, 10}, 21, 1);
  Sheet::Update(view);
  const QORIDrwDimDimension_var left = Create(DrwDimLength, {{{20, 0}}}, {10, -20}),
                                right = Create(DrwDimLength, {{{80, 0}}}, {80, -20});
  ASSERT_TRUE(left && right);
  Cut(70, 75);
  EXPECT_NEAR(Read(left), 40, 1e-6);
  EXPECT_NEAR(Read(right), 40, 1e-6);
  Cut(20, 25);
  EXPECT_NEAR(Read(left), 40, 1e-6);
}

}  // namespace
