// Where a dimension of a part starts: at the lines that the view shows of what it measures.
#include <cmath>

#include "host/drawing/constraints.h"
#include "host/drawing/records.h"
#include "host/drawing/thread.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimGraphicLimit.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "tests/creation/part_scene.h"

namespace {

class ShownLimits : public PartDimension {
 protected:
  struct ExtensionLines {
    explicit ExtensionLines(const QORIDrwDimDimension_var& dimension) {
      dimension->GetExtensionLine()->GetExtLinePoints(&feet[0].x, &feet[1].x, nullptr);
      QORIDrwDimDimensionMdl_var(dimension)->GetExtLinesVisibility(&codes[0], &codes[1]);
    }
    QORMathPoint2D feet[2];
    unsigned codes[2] = {};
  };
  void Cut(const QORRawColldouble& profile) {
    QORPartBuilder::AddPad(plate.tool, {{0, 0, -5}, {1, 0, 0}, {0, 1, 0}}, profile, 20, 1);
    Sheet::Update(view);
  }
};

// A notch from y = 20 to 40 leaves two pieces of the left side, the right side is whole.
TEST_F(ShownLimits, AreThoseOfEveryPieceOfANotchedSide) {
  Cut({-5, 20, 1, 10, 20, 1, 10, 40, 1, -5, 40});
  const struct {
    const char* what;
    double height, foot;
    LegacyVisibility left, right;
  } cases[] = {{"below", -10, 0, LegacyShown, LegacyShown},
               {"in the notch, near the lower piece", 25, 20, LegacyShown, LegacyHidden},
               {"in the notch, near the upper piece", 35, 40, LegacyShown, LegacyHidden},
               {"above", 80, 60, LegacyShown, LegacyShown}};
  for (const double picked : {10, 50})
    for (const auto& each : cases) {
      SCOPED_TRACE(testing::Message() << each.what << ", picked at " << picked);
      const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{{0, picked}}, {{100, 20}}}, {50, each.height});
      ASSERT_TRUE(width);
      EXPECT_NEAR(width->GetValue()->GetValue(), 100, 1e-6);
      const ExtensionLines lines(width);
      EXPECT_LT(lines.feet[0].DistanceTo({0, each.foot}), 1e-6) << lines.feet[0].y;
      EXPECT_EQ(lines.codes[0], each.left);
      EXPECT_EQ(lines.codes[1], each.right);
    }
  for (const double onPiece : {10, 50}) {
    const ExtensionLines lines(Create(DrwDimDistance, {{{0, 10}}, {{100, 20}}}, {50, onPiece}));
    EXPECT_EQ(lines.codes[0], LegacyHidden) << "it would run over the side, at " << onPiece;
  }
}

// A slot through the middle of the right hole leaves an upper and a lower arc, 8 mm wide at the sides.
TEST_F(ShownLimits, AreThoseOfEveryArcOfASlottedHole) {
  Cut({50, 26, 1, 90, 26, 1, 90, 34, 1, 50, 34});
  const double side = std::sqrt(100 - 16);
  const QORIDrwDimDimension_var upright = Create(DrwDimDiameter, {{{70, 40}}}, {70, 80}),
                                level = Create(DrwDimDiameter, {{{70, 40}}}, {95, 31});
  ASSERT_TRUE(upright && level);
  EXPECT_EQ(ExtensionLines(upright).codes[0], LegacyHidden);
  EXPECT_EQ(ExtensionLines(upright).codes[1], LegacyHidden);
  const ExtensionLines lines(level);  // it rises to the right: one end lies nearer to each arc
  EXPECT_LT(lines.feet[0].DistanceTo({70 - side, 26}), 1e-6);
  EXPECT_LT(lines.feet[1].DistanceTo({70 + side, 34}), 1e-6);
  EXPECT_EQ(lines.codes[0], LegacyShown);
  EXPECT_EQ(lines.codes[1], LegacyShown);
}

// A notch in the left of a shaft, from z = 20 to 40, leaves two pieces of that outline; the right one is whole.
TEST_F(ShownLimits, AreBothOutlinesOfANotchedShaft) {
  QORDocument* const document = QORPartBuilder::CreatePart("Shaft");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORPartBuilder::AddPad(tool, {}, {5, 0, 0, 20}, 60);
  QORPartBuilder::AddPad(tool, {{0, 0, 20}, {1, 0, 0}, {0, 1, 0}}, {-30, -30, 1, -10, -30, 1, -10, 30, 1, -30, 30}, 20,
                         1);
  view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Front());
  const struct {
    double height, leftFoot;
    LegacyVisibility left, right;
  } cases[] = {
      {-10, 0, LegacyShown, LegacyShown}, {25, 20, LegacyShown, LegacyHidden}, {80, 60, LegacyShown, LegacyShown}};
  for (const double picked : {20, -20})
    for (const auto& each : cases) {
      SCOPED_TRACE(testing::Message() << "at " << each.height << ", picked at " << picked);
      const QORIDrwDimDimension_var diameter = Create(DrwDimDiameterCylinder, {{{picked, 50}}}, {0, each.height});
      ASSERT_TRUE(diameter);
      const ExtensionLines lines(diameter);
      const int left = picked < 0 ? 0 : 1;  // it starts at the picked side
      EXPECT_LT(lines.feet[left].DistanceTo({-20, each.leftFoot}), 1e-6) << lines.feet[left].y;
      EXPECT_EQ(lines.codes[left], each.left);
      EXPECT_EQ(lines.codes[1 - left], each.right);
    }
}

// A thread is drawn as three quarters of a circle, from the right to the bottom.
TEST_F(ShownLimits, AreTheEndsOfADrawnThread) {
  constexpr QORMathPoint2D centre(25, 30), right(31, 30), bottom(25, 24), untouched(1, 1);
  const auto at = [&](double degrees) { return right.Rotated(centre, degrees * QORDegreeToRadian); };
  const QORIView_var other = sheet.Show(plate.GetRoot(), Sheet::Top());
  const QORISpecObject_var gone = plate.AddHole(50, 50, 12);
  QORDrawnThreads::Add(other, centre, 6, QORPI, 0, plate.left);
  QORDrawnThreads::Add(view, centre, 6, QORPI, 0, gone);
  QORDrawnThreads::Add(view, centre, 6, 0, 1.5 * QORPI, plate.left);
  QORDrawnThreads::Add(view, {70, 30}, 10, 0, 0, plate.right);
  ASSERT_EQ(QORDeleteFeature(gone), S_OK);

  struct Case {
    const char* what;
    QORMathPoint2D centre, first, second;
    double diameter;
    QORMathPoint2D feet[2];
    LegacyVisibility codes[2] = {LegacyShown, LegacyShown};
    QORDrwDimType kind = DrwDimDiameter;
  };
  for (const Case& each : {
           Case{"across it", centre, at(45), at(225), 12, {right, bottom}, {LegacyHidden, LegacyHidden}},
           Case{"as near to both ends", centre, at(135), at(315), 12, {right, bottom}, {LegacyHidden, LegacyShown}},
           Case{"from its gap", centre, at(300), at(120), 12, {bottom, right}, {LegacyShown, LegacyHidden}},
           Case{"of another size", centre, at(45), at(225), 12.0001, {untouched, untouched}},
           Case{"beside it", {25.0001, 30}, at(45), at(225), 12, {untouched, untouched}},
           Case{"a whole circle", {70, 30}, {80, 30}, {60, 30}, 20, {untouched, untouched}},
           Case{"seen from the side",
                centre,
                at(45),
                at(225),
                12,
                {untouched, untouched},
                {LegacyShown, LegacyShown},
                DrwDimDiameterCylinder},
       }) {
    SCOPED_TRACE(each.what);
    QORAnnDescription description(each.kind, QORAnnConfiguration::AnnGvqConfig);
    description.SetPoints(each.first, each.second, {}, untouched, untouched, each.centre, each.centre);
    description.SetValue(each.diameter);
    QORDrwDimGraphicLimit(view, nullptr)(description);
    EXPECT_LT(description.Pt1LDR().DistanceTo(each.feet[0]), 1e-6);
    EXPECT_LT(description.Pt2LDR().DistanceTo(each.feet[1]), 1e-6);
    EXPECT_EQ(description.extLine1, each.codes[0]);
    EXPECT_EQ(description.extLine2, each.codes[1]);
  }
}

}  // namespace
