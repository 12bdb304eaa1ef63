// Extension lines: their gaps at the element, their interruptions, funnel and slant.
#include <gtest/gtest.h>

#include <limits>

#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimExtLineServices.h"
#include "tests/dimension_lines/bare_dimension.h"

namespace {

class ExtensionLineTest : public testing::Test {
 protected:
  // Two lines upwards from (0, 0) and (20, 0) to a dimension line at y = 10.
  BareDimension MakeUpright(QORDrwDimType type = DrwDimDistance) const {
    const BareDimension made = BareDimension::Make(scene, type);
    const double anchors[2][2] = {{0, 0}, {20, 0}}, ends[2][2] = {{0, 10}, {20, 10}};
    // Straight extension lines have no centre, hence the null. Arcs need one, as the test of the
    // diameter shows.
    made.extension->SetExtLinePoints(anchors[0], anchors[1], nullptr);
    made.line->SetDimLinePoints(ends[0], ends[1], nullptr);
    return made;
  }
  static HRESULT Cut(const BareDimension& made, QORMathPoint2D from, QORMathPoint2D to, int side) {
    // A point is handed over as the address of its x, so x and y must lie next to each other. Side
    // 1 is the left line, 2 the right one, 0 both, and 3 the one that is nearer to the cut.
    return made.extension->AddGap(&from.x, &to.x, side);
  }
  struct Interruptions {
    std::vector<double> left, right;
  };
  // Unpacks the answer of the service. An interruption takes four numbers, x and y of its start
  // and then of its end, so the counts are a quarter of the sizes.
  static Interruptions GetInterruptions(const BareDimension& made, HRESULT expected = S_OK) {
    int leftCount, rightCount;
    QORRawColldouble left, right;
    EXPECT_EQ(
        QORDrwDimExtLineServices::GetExtensionLineInterruptions(made.extension, leftCount, left, rightCount, right),
        expected);
    Interruptions found;
    // These collections count from 1, the vectors from 0.
    for (int i = 1; i <= left.Size(); ++i) found.left.push_back(left[i]);
    for (int i = 1; i <= right.Size(); ++i) found.right.push_back(right[i]);
    EXPECT_EQ(leftCount * 4, left.Size());
    EXPECT_EQ(rightCount * 4, right.Size());
    return found;
  }

  const Scene scene;
};

TEST_F(ExtensionLineTest, GivesEachSideTheCommonGapUntilItHasItsOwn) {
  const BareDimension made = MakeUpright();
  const QORIDrwDimExtensionLine3D_var extension = made.extension;
  // Written straight into the slot, so that neither side has a gap of its own yet.
  DimSlots(made.lines).Set(ExtensionLineBlock.Gap, 2.0);
  double left, right;
  extension->GetGaps(left, right);
  EXPECT_EQ(left, 2.0);
  EXPECT_EQ(right, 2.0);
  // Sets both sides and also makes the left one, 1.0, the common gap. The gaps in 3D have no
  // values of their own here and follow the common one.
  extension->SetGaps(1.0, 3.0);
  extension->GetGaps(left, right);
  EXPECT_EQ(right, 3.0);
  EXPECT_EQ(extension->GetGap(), 1.0);
  extension->Get3DGaps(left, right);
  EXPECT_EQ(right, 1.0) << "the common one";
  // One bad value must refuse the pair as a whole. Were the left one stored before the right one
  // is checked, the common gap would read 5.0.
  extension->SetGaps(5.0, std::numeric_limits<double>::quiet_NaN());
  EXPECT_EQ(extension->GetGap(), 1.0) << "what is refused changes neither side nor the common one";

  extension->SetOverruns(4.0, 5.0);
  // The common overrun can change later without touching the sides that have their own: the left
  // one stays at 4.0.
  extension->SetOverrun(6.0);
  extension->GetOverruns(left, right);
  EXPECT_EQ(left, 4.0);
  EXPECT_EQ(extension->GetOverrun(), 6.0);

  unsigned char first, second;
  // It is a flag: whatever is not zero is read back as 1.
  extension->SetExtLineLine3D(7, 0);
  extension->GetExtLineLine3D(first, second);
  EXPECT_EQ(first, 1);
  EXPECT_EQ(second, 0);
}

TEST_F(ExtensionLineTest, InterruptsALineWhereItWasCut) {
  const BareDimension made = MakeUpright();
  // Cuts are projected onto the line and put in order, so this one becomes y = 1 to 3. The next
  // one, 2 to 4, overlaps it, and the two merge into 1 to 4, while 7 to 8 stays separate.
  EXPECT_EQ(Cut(made, {1, 3}, {1, 1}, 1), S_OK);  // either way round, and beside the line
  EXPECT_EQ(Cut(made, {0, 2}, {0, 4}, 1), S_OK);
  EXPECT_EQ(Cut(made, {0, 7}, {0, 8}, 3), S_OK);
  // Side 3 picks the right line, as x = 19 is 1 mm from it and 19 mm from the left one.
  EXPECT_EQ(Cut(made, {19, 5}, {19, 6}, 3), S_OK);
  // Both ends fall on (20, 8). The call succeeds, but no interruption is added.
  EXPECT_EQ(Cut(made, {20, 8}, {25, 8}, 2), S_OK);  // no length along the line
  const Interruptions found = GetInterruptions(made);
  EXPECT_EQ(found.left, (std::vector<double>{0, 1, 0, 4, 0, 7, 0, 8}));
  EXPECT_EQ(found.right, (std::vector<double>{20, 5, 20, 6}));

  // The extension lines are now twice as long. Were gaps kept as a share of the length, 1 to 4
  // would turn into 2 to 8.
  const double moved[2][2] = {{0, 20}, {20, 20}};
  made.line->SetDimLinePoints(moved[0], moved[1], nullptr);
  EXPECT_EQ(GetInterruptions(made).left, found.left) << "they stay where they are";
}

TEST_F(ExtensionLineTest, ClosesTheGapThatIsPointedAt) {
  const BareDimension made = MakeUpright();
  int left, right;
  // One cut more than a line can hold. Each is 0.6 long with 0.4 to the next, so none merge, and
  // the surplus one is dropped although the call reports success.
  for (int i = 0; i < DimMaxGaps + 1; ++i) EXPECT_EQ(Cut(made, {0, i + 0.2}, {0, i + 0.8}, 0), S_OK);
  made.extension->GetNbGaps(&left, &right);
  EXPECT_EQ(left, DimMaxGaps);
  EXPECT_EQ(right, DimMaxGaps);

  const double nearThird[] = {1, 2.5}, nearRight[] = {15, 5};
  // Side 4 removes one gap, the one at the point: y = 2.5 lies within the third, from 2.2 to 2.8.
  // Index 9 is the y where the third gap starts, 2 * 4 + 1, and there the fourth now stands.
  EXPECT_EQ(made.extension->RemoveGaps(4, nearThird), S_OK);
  EXPECT_EQ(GetInterruptions(made).left[9], 3.2) << "the third is gone, the fourth in its place";
  // Side 3 removes all gaps of the nearer line, here the right one.
  EXPECT_EQ(made.extension->RemoveGaps(3, nearRight), S_OK);
  made.extension->GetNbGaps(&left, &right);
  EXPECT_EQ(left, DimMaxGaps - 1);
  EXPECT_EQ(right, 0);
  // Having nothing to remove is no failure, but finding the nearer line without a point is.
  EXPECT_EQ(made.extension->RemoveGaps(2, nullptr), S_FALSE);
  EXPECT_EQ(made.extension->RemoveGaps(3, nullptr), E_FAIL);
}

TEST_F(ExtensionLineTest, InterruptsArcsOnTheSideThatIsNearer) {
  const BareDimension made = BareDimension::Make(scene, DrwDimDiameter);
  // About (0, 0): from the right up by a quarter, and from the left down by a quarter.
  const double anchors[2][2] = {{10, 0}, {-10, 0}}, ends[2][2] = {{0, 10}, {0, -10}}, centre[] = {0, 0};
  // With a centre the extension lines are arcs of radius 10, the second from 180 to 270 degrees.
  made.extension->SetExtLinePoints(anchors[0], anchors[1], centre);
  made.line->SetDimLinePoints(ends[0], ends[1], nullptr);
  // Both points lie outside the circle, at about 198 and 252 degrees, hence within the second arc.
  // They are projected along the ray from the centre.
  const QORMathPoint2D from(-12, -4), to(-4, -12);
  EXPECT_EQ(Cut(made, from, to, 3), S_OK);
  const Interruptions found = GetInterruptions(made);
  EXPECT_TRUE(found.left.empty());
  ASSERT_EQ(found.right.size(), 4u);
  const QORMathPoint2D start(found.right.data()), end(found.right.data() + 2);
  EXPECT_NEAR(start.DistanceTo({0, 0}), 10, 1e-9);
  // A cross product of zero means that the projected point is in line with the centre and the
  // point of the cut.
  EXPECT_NEAR(Cross(start - QORMathPoint2D(), from - QORMathPoint2D()), 0, 1e-9);
  EXPECT_NEAR(Cross(end - QORMathPoint2D(), to - QORMathPoint2D()), 0, 1e-9);

  // Both ends on the centre give no direction for an arc to end at, so there is nothing to
  // interrupt.
  made.line->SetDimLinePoints(centre, centre, nullptr);
  GetInterruptions(made, S_FALSE);
}

TEST_F(ExtensionLineTest, MembersOfAStackedSystemShareTheirLeftLine) {
  const BareDimension made = MakeUpright();
  PutIntoSystem(scene, DimSystemStacked, {made.dimension});
  // A cut on the left alone is refused, but one on both sides succeeds and lands on the right
  // only.
  EXPECT_EQ(Cut(made, {0, 1}, {0, 2}, 1), E_FAIL);
  EXPECT_EQ(Cut(made, {0, 1}, {0, 2}, 0), S_OK);
  const Interruptions found = GetInterruptions(made);
  EXPECT_TRUE(found.left.empty());
  EXPECT_EQ(found.right, (std::vector<double>{20, 1, 20, 2}));
  // The same points allow a slant outside a system, so the refusal comes from the membership.
  EXPECT_EQ(QORIDrwDimExtensionLineLinear_var(made.extension)->SetSlant(30.0), E_UNEXPECTED);
}

TEST_F(ExtensionLineTest, HasAFunnelOrGaps) {
  const BareDimension made = MakeUpright();
  const QORIDrwDimExtensionLineLinear_var extension = made.extension;
  EXPECT_FALSE(extension->GetFunnel());
  Cut(made, {0, 1}, {0, 2}, 1);
  // The gap comes first and wins: the call leaves the funnel off. Once the gaps are removed the
  // funnel can be had, and then it is the cut that is refused.
  extension->SetHaveFunnel(1);
  EXPECT_EQ(extension->GetHaveFunnel(), 0);
  made.extension->RemoveGaps(0, nullptr);
  extension->SetHaveFunnel(1);
  EXPECT_EQ(Cut(made, {0, 1}, {0, 2}, 1), E_FAIL);
  const QORIDrwDimFunnel_var funnel = extension->GetFunnel();
  ASSERT_TRUE(funnel);
  EXPECT_EQ(funnel->GetFunnelSide(), 2);
  EXPECT_EQ(funnel->GetHeight(), 10.0);
  funnel->SetWidth(7.5);
  // Turning the funnel off keeps its settings, and the pointer taken before remains usable.
  extension->SetHaveFunnel(0);
  extension->SetHaveFunnel(1);
  EXPECT_EQ(funnel->GetWidth(), 7.5);
}

TEST_F(ExtensionLineTest, SlantsOnlyWhereThePointsLieAlongTheLine) {
  const BareDimension made = MakeUpright();
  const QORIDrwDimExtensionLineLinear_var extension = made.extension;
  double degrees;
  // At 90 degrees a slant is refused, just below it is not.
  EXPECT_EQ(extension->SetSlant(90.0), E_UNEXPECTED);
  EXPECT_EQ(extension->SetSlant(89.9), S_OK);
  EXPECT_EQ(extension->GetSlant(&degrees), S_OK);
  EXPECT_EQ(degrees, 89.9);
  // The starts now rise from (0, 0) to (20, 5) while the dimension line stays level, so they no
  // longer lie along it.
  const double low[] = {0, 0}, high[] = {20, 5};
  made.extension->SetExtLinePoints(low, high, nullptr);
  EXPECT_EQ(extension->SetSlant(30.0), E_UNEXPECTED);
  // The same points as before: here the type alone decides.
  EXPECT_EQ(QORIDrwDimExtensionLineLinear_var(MakeUpright(DrwDimRadius).extension)->SetSlant(30.0), E_UNEXPECTED);
  EXPECT_EQ(QORIDrwDimExtensionLineLinear_var(MakeUpright(DrwDimRadiusCylinder).extension)->SetSlant(30.0), S_OK);
}

TEST_F(ExtensionLineTest, ClipsADimensionUnlessItsLineIsForeshortened) {
  struct Case {
    QORDrwDimType type;
    int mode;
    int stored;
  };
  // The stored mode is two above the one that is read. A distance stores 1 as 3 and 2 as 4, but a
  // radius turns 1 into 4, so it reads back 2 and not what was set.
  for (const Case& c : {Case{DrwDimDistance, 1, 3}, Case{DrwDimDistance, 2, 4}, Case{DrwDimRadius, 1, 4}}) {
    const BareDimension made = MakeUpright(c.type);
    const QORIDrwDimClipping_var clipping = made.dimension;
    const double point[] = {3, 4};
    QORMathPoint2D read;
    int mode;
    EXPECT_EQ(clipping->RemoveClipping(), S_OK);
    // Mode 3 occurs as a stored value but cannot be passed in. The refused call must leave the
    // dimension unclipped.
    EXPECT_EQ(clipping->SetClipping(point, 3), E_INVALIDARG);
    EXPECT_EQ(clipping->GetClipping(&read.x, &mode), S_FALSE);
    EXPECT_EQ(clipping->SetClipping(point, c.mode), S_OK);
    EXPECT_EQ(clipping->GetStoredClippingMode(), c.stored);
    EXPECT_EQ(clipping->GetClipping(&read.x, &mode), S_OK);
    EXPECT_EQ(read, QORMathPoint2D(3, 4));
    EXPECT_EQ(mode, c.stored - 2);
    // Foreshortening switches off a clipping that was already set and bars a new one.
    QORIDrwDimDimensionLineLinear_var(made.line)->SetForshortened(1);
    EXPECT_EQ(clipping->GetClipping(&read.x, &mode), S_FALSE);
    EXPECT_EQ(clipping->SetClipping(point, 1), E_FAIL);
  }
}

}  // namespace
