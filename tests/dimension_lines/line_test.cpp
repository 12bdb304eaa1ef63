// How a dimension line looks, where it stands, and along what the dimension measures.
#include <gtest/gtest.h>

#include <cmath>

#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORDrwYqStdParam.h"
#include "tests/dimension_lines/bare_dimension.h"

namespace {

class DimensionLineTest : public testing::Test {
 protected:
  BareDimension Make(QORDrwDimType type) const { return BareDimension::Make(scene, type); }
  // Between two elements, as it would be measured when nothing else is said.
  BareDimension Measure(const QORISpecObject_var& first, const QORISpecObject_var& second) const {
    const BareDimension made = Make(DrwDimDistance);
    // Makes the constraint measured rather than driving, so the 0.0 is no wanted distance. Setting
    // a mode along an axis or an element works on this constraint.
    QORBaseUnknown_var constraint =
        QORICstFactory_var(scene.view)->Create(CstDistance, first, second, 0.0, QORCstVal_Mode_Measured);
    made.dimension->SetDimCst(constraint);
    return made;
  }
  static QORMathVector2D DirectionOf(const BareDimension& made, int& mode) {
    QORMathVector2D direction;
    // The direction is written as two numbers from the address of x. Mode is an output as well,
    // and tests read it after the call.
    EXPECT_EQ(made.line->GetLineOrientationDirection(mode, &direction.x), S_OK);
    return direction;
  }

  const Scene scene;
};

TEST_F(DimensionLineTest, TakesItsLeaderFromTheStandardUntilOneIsSet) {
  const BareDimension made = Make(DrwDimDistance);
  const QORIAnnotationStandard_var standard = QORTextBasicServices::GetYqStandardOf(scene.GetContainer());
  double degrees = 35.0, read = 0.0;
  ASSERT_EQ(standard->SetStandardParameter(GetYqStdParam("SVALO3"), &degrees, 0), S_OK);
  // E_FAIL says that the line has no angle of its own. The output is still filled, with the one
  // from the standard.
  EXPECT_EQ(made.line->GetLeaderAngle(read), E_FAIL);
  EXPECT_EQ(read, 35.0);
  degrees = 400.0;
  standard->SetStandardParameter(GetYqStdParam("SVALO3"), &degrees, 0);
  EXPECT_EQ(made.line->GetLeaderAngle(read), E_FAIL);
  // 400 is outside the range for a leader, so the fixed 60 degrees take its place.
  EXPECT_EQ(read, 60.0) << "no angle of a leader";

  // The range runs from -360 to 360, both ends included.
  EXPECT_EQ(made.line->SetLeaderAngle(-360.0), S_OK);
  EXPECT_EQ(made.line->SetLeaderAngle(361.0), E_INVALIDARG);
  // NaN compares false with both limits, so a check for being too small or too large would let it
  // through.
  EXPECT_EQ(made.line->SetLeaderAngle(NAN), E_INVALIDARG);
  EXPECT_EQ(made.line->GetLeaderAngle(read), S_OK);
  // The two refused values have left the stored angle as it was.
  EXPECT_EQ(read, -360.0);
  EXPECT_EQ(made.line->SetLeaderLength(0.0), E_INVALIDARG);
  EXPECT_EQ(made.line->SetLeaderSymbolMode(16), E_INVALIDARG);
}

TEST_F(DimensionLineTest, RefusesWhatDoesNotFitTheDimension) {
  const BareDimension radius = Make(DrwDimRadius), distance = Make(DrwDimDistance);
  for (const auto& [made, expected] : {std::pair(radius, 2), std::pair(distance, 3)}) {
    // Three modes in a row, so that a refused one shows by the previous one staying. The radius
    // keeps 2 and ignores 3, the distance takes 3, and 5 is refused by both.
    made.line->SetSymbolMode(2);
    made.line->SetSymbolMode(3);
    made.line->SetSymbolMode(5);
    EXPECT_EQ(made.line->GetSymbolMode(), expected);
  }
  // Starts at 7 to show that the output is reset to 0 even where the dimension does not support
  // the question.
  int mode = 7;
  EXPECT_EQ(distance.line->GetDiameterOneSymbol(mode), E_NOTIMPL);
  EXPECT_EQ(mode, 0);
  EXPECT_EQ(distance.line->SetTillCenterMode(1), E_NOTIMPL);
  EXPECT_EQ(radius.line->SetTillCenterMode(1), S_OK);
  EXPECT_EQ(radius.line->GetTillCenterMode(mode, false), S_OK);
  EXPECT_EQ(mode, 1);

  const BareDimension diameter = Make(DrwDimDiameter);
  // A diameter supports it but has nothing set yet: E_FAIL comes with the default 2, unlike
  // E_NOTIMPL above.
  EXPECT_EQ(diameter.line->GetDiameterOneSymbol(mode), E_FAIL);
  EXPECT_EQ(mode, 2);
  EXPECT_EQ(diameter.line->SetDiameterOneSymbol(1), S_OK);
  EXPECT_EQ(diameter.line->GetDiameterOneSymbol(mode), S_OK);
  EXPECT_EQ(mode, 1);
}

TEST_F(DimensionLineTest, AnswersAlikeInEveryForm) {
  // Other types of lines object answer the common interface, but not the ones for linear or
  // foreshortened lines, whose pointers come out null.
  for (const char* type : {"CircularDimLine", "CurvilinearDimLine"}) {
    const BareDimension made = BareDimension::Make(scene, DrwDimAngle, type);
    ASSERT_TRUE(made.line) << type;
    const double start[] = {1, 2}, end[] = {3, 4}, centre[] = {5, 6};
    made.line->SetDimLinePoints(start, end, centre);
    QORMathPoint2D p1, p2, pc;
    made.line->GetDimLinePoints(&p1.x, &p2.x, &pc.x);
    EXPECT_EQ(pc, QORMathPoint2D(5, 6));
    made.line->SetRepresentation(DimLineTwoParts);
    EXPECT_EQ(made.line->GetRepresentation(), DimLineTwoParts);
    EXPECT_FALSE(QORIDrwDimDimensionLineLinear_var(made.line)) << type;
    EXPECT_FALSE(QORIAnnDimensionLineForeshortened_var(made.line)) << type;
    EXPECT_FALSE(made.line->IsAKindOf("QORDrwDimDimensionLine"));
  }
}

TEST_F(DimensionLineTest, KeepsWhereTheLastBuildPutIt) {
  const BareDimension made = Make(DrwDimDistance);
  made.line->SetPositioningMode(DimPosSecond);
  made.line->SetPositioningShift(12.5);
  made.line->SetPositioningDomain(DimPosDomain2);
  // Changes the slot behind the back of the interface. GetPositioning still has to give the 12.5
  // passed to the setter, not this 3.0.
  DimSlots(made.lines).Set(DimensionLineBlock.PositioningShift, 3.0);
  double shift;
  int domain;
  EXPECT_EQ(made.line->GetPositioning(shift, domain), DimPosSecond);
  EXPECT_EQ(shift, 12.5);
  EXPECT_EQ(domain, DimPosDomain2);
}

// ------------------------------------------------------------------------------------------------------------ Modes

TEST_F(DimensionLineTest, StoresOnlyModesThatTheDimensionHas) {
  // The last member is the mode found in the style afterwards. BareDimension::Make starts with the
  // projected one, which reads as 3, so a refused call shows as 3.
  struct Case {
    QORDrwDimType type;
    int lineMode;
    HRESULT result;
    int stored;
  };
  const QORMathVector2D unused(1, 0);
  // Mode 0 is stored as 1. A mode that exists but does not suit the type gives E_UNEXPECTED, as 6
  // does for a distance, while 8 is no mode at all and gives E_INVALIDARG. Mode 7 is accepted for
  // a curvilinear length.
  for (const Case& c :
       {Case{DrwDimDistance, 0, S_OK, 1}, Case{DrwDimDistance, 2, S_OK, 2}, Case{DrwDimDistance, 3, S_OK, 3},
        Case{DrwDimDistance, 6, E_UNEXPECTED, 3}, Case{DrwDimDistance, 8, E_INVALIDARG, 3},
        Case{DrwDimChamfer, 1, E_UNEXPECTED, 3}, Case{DrwDimRadius, 4, E_UNEXPECTED, 3},
        Case{DrwDimLengthCurvilinear, 7, S_OK, 7}, Case{DrwDimLengthCurvilinear, 1, S_OK, 1}}) {
    const BareDimension made = Make(c.type);
    EXPECT_EQ(made.line->SetLineModeAndOrientation(c.lineMode, nullptr, 0.0), c.result) << c.type << ' ' << c.lineMode;
    EXPECT_EQ(DimSlots(made.early).Get(DimensionStyleBlock.RepMode), c.stored) << c.type << ' ' << c.lineMode;
  }
}

TEST_F(DimensionLineTest, LosesItsClippingWhenItIsMeasuredAnotherWay) {
  const BareDimension made = Make(DrwDimDistance);
  const double point[] = {1, 2};
  made.dimension->SetClipping(point, 1);
  int mode;
  // The projected mode is already set, so this changes nothing and the clipping survives. Only the
  // change to mode 1 drops it.
  made.line->SetLineMode(3, nullptr);
  EXPECT_EQ(made.dimension->GetClippingMode(&mode), S_OK) << "it was measured like that before";
  made.line->SetLineMode(1, nullptr);
  EXPECT_EQ(made.dimension->GetClippingMode(&mode), S_FALSE);
}

// ------------------------------------------------------------------------------------------------------ Orientation

TEST_F(DimensionLineTest, MeasuresAlongTheAxisOrDirectionThatIsSet) {
  const BareDimension made = Measure(scene.Line({0, 0}, {0, 10}), scene.Line({20, 0}, {20, 10}));
  int mode;
  // In mode 3 no direction is set, and a zero vector is returned.
  EXPECT_EQ(DirectionOf(made, mode), QORMathVector2D());
  EXPECT_EQ(mode, 3);
  made.line->SetLineMode(1, nullptr);
  EXPECT_EQ(DirectionOf(made, mode), QORMathVector2D(1, 0));
  EXPECT_EQ(mode, 1);
  made.line->SetLineMode(2, nullptr);
  EXPECT_EQ(DirectionOf(made, mode), QORMathVector2D(0, 1));

  // Without an element the angle counts from the horizontal: the sine of 30 degrees gives y = 0.5.
  // Mode 4 must also undo the vertical axis set just before.
  ASSERT_EQ(made.line->SetLineModeAndOrientation(4, nullptr, 30.0), S_OK);
  const QORMathVector2D direction = DirectionOf(made, mode);
  EXPECT_EQ(mode, 4) << "and not along the axis any longer";
  EXPECT_NEAR(direction.y, 0.5, 1e-12);

  const QORISpecObject_var reference = scene.Line({0, 0}, {5, 5});
  ASSERT_EQ(made.line->SetLineModeAndOrientation(4, reference, 45.0), S_OK);
  QORBaseUnknown_var element;
  double degrees;
  ASSERT_EQ(made.line->GetLineOrientation(mode, element, degrees), S_OK);
  EXPECT_EQ(element, reference);
  EXPECT_EQ(degrees, 45.0);
  // The reference itself rises at 45 degrees, and 45 more make it upright, so x vanishes.
  EXPECT_NEAR(DirectionOf(made, mode).x, 0.0, 1e-12) << "at 45 degrees to the element";
  EXPECT_EQ(made.line->SetLineModeAndOrientation(4, scene.Circle({0, 0}, 5), 0.0), E_FAIL);
  // The element to measure along is the third of the constraint. The refused circle must not have
  // replaced it.
  EXPECT_EQ(QORICst_var(made.dimension->GetDimCst())->GetElement(3), reference);
}

TEST_F(DimensionLineTest, MeasuresOnAsBeforeWhenWhatItShallLieAlongIsNotStraight) {
  const BareDimension made = Measure(scene.Line({0, 0}, {0, 10}), scene.Line({20, 0}, {20, 10}));
  made.line->SetLineMode(2, nullptr);
  const double point[] = {1, 2};
  made.dimension->SetClipping(point, 1);
  // The element has to be checked before anything is changed. If the old axis or the clipping were
  // removed first, the failure would leave the dimension measured in another way than before.
  EXPECT_EQ(made.line->SetLineModeAndOrientation(4, scene.Circle({0, 0}, 5), 0.0), E_FAIL);
  int mode;
  EXPECT_EQ(DirectionOf(made, mode), QORMathVector2D(0, 1));
  EXPECT_EQ(mode, 2);
  EXPECT_EQ(made.dimension->GetClippingMode(&mode), S_OK) << "and it stays clipped";
}

TEST_F(DimensionLineTest, MeasuresSlantingLinesBetweenPointsAndFindsThemAgain) {
  // Parallel lines that lean to the right. Their distance along an axis depends on where on them
  // it is taken, so points are needed.
  const QORISpecObject_var first = scene.Line({0, 0}, {5, 10}), second = scene.Line({20, 0}, {25, 10});
  const BareDimension made = Measure(first, second);
  const double anchors[2][2] = {{5, 10}, {20, 0}};
  // The upper end of the first line and the lower end of the second. These starts decide which
  // points are measured.
  made.extension->SetExtLinePoints(anchors[0], anchors[1], nullptr);
  // Taken once and used to the end, so the constraint must be changed in place and not replaced.
  const QORICst_var constraint = made.dimension->GetDimCst();

  made.line->SetLineMode(1, nullptr);
  QORMathPoint2D points[2];
  for (const int place : {1, 2}) {
    // The lines have given way to points here. The conversion gives null if a place still holds a
    // line, hence the assertion.
    const IDMPoint2D_var point = constraint->GetElement(place);
    ASSERT_TRUE(point);
    point->GetPointData(&points[place - 1].x);
  }
  EXPECT_EQ(points[0], QORMathPoint2D(5, 10));
  EXPECT_EQ(points[1], QORMathPoint2D(20, 0));

  // Going back to the projected mode must bring back the very same lines, so they have to be
  // remembered while the points stand in for them.
  made.line->SetLineMode(3, nullptr);
  EXPECT_EQ(constraint->GetElement(1), first);
  EXPECT_EQ(constraint->GetElement(2), second);
}

TEST_F(DimensionLineTest, MakesARadiusAlongAnAxisOneBetweenTangents) {
  const BareDimension made = Make(DrwDimRadius), unmeasured = Make(DrwDimRadius);
  // Without a constraint the type must not change, since no circle is known to put tangents to.
  unmeasured.line->SetLineMode(2, nullptr);
  EXPECT_EQ(unmeasured.dimension->GetDimensionType(), DrwDimRadius) << "there is nothing to measure along the axis";
  QORBaseUnknown_var constraint =
      QORICstFactory_var(scene.view)->Create(CstRadius, scene.Circle({0, 0}, 5), 0.0, QORCstVal_Mode_Measured);
  made.dimension->SetDimCst(constraint);
  const QORIDrwDimDimensionLineLinear_var line = made.line;
  // Set beforehand to show that the change of type takes it away: a radius between tangents is no
  // longer foreshortened.
  line->SetForshortened(1);
  line->SetLineMode(2, nullptr);
  EXPECT_EQ(made.dimension->GetDimensionType(), DrwDimRadiusTangent);
  EXPECT_EQ(line->IsForshortened(), 0);
  const QORIDrwDimExtensionLineLinear_var extension = made.extension;
  // The way back cleans up likewise. The funnel is allowed between tangents but must not survive
  // on a plain radius.
  extension->SetHaveFunnel(1);
  line->SetLineMode(3, nullptr);
  EXPECT_EQ(made.dimension->GetDimensionType(), DrwDimRadius);
  EXPECT_EQ(extension->GetHaveFunnel(), 0);
}

TEST_F(DimensionLineTest, LaterMembersOfASystemMeasureAlongTheFirstOne) {
  const BareDimension first = Make(DrwDimDistance), later = Make(DrwDimDistance);
  const double start[] = {0, 0}, end[] = {3, 4};
  first.line->SetDimLinePoints(start, end, nullptr);
  // The dimension line of the first member has to be placed before this matters: later members
  // take their direction from it.
  PutIntoSystem(scene, DimSystemStacked, {first.dimension, later.dimension});
  int mode;
  // The first member still answers for itself, with no direction and mode 3.
  EXPECT_EQ(DirectionOf(first, mode), QORMathVector2D());
  EXPECT_EQ(mode, 3);
  // The difference between the ends of the first line, (3, 4), is passed on as it is, not scaled
  // to length 1. The mode reads 4, although none was set on this member.
  EXPECT_EQ(DirectionOf(later, mode), QORMathVector2D(3, 4));
  EXPECT_EQ(mode, 4);
}

// --------------------------------------------------------------------------------------------------- Foreshortening

TEST_F(DimensionLineTest, FindsTheSettingsOfItsForeshorteningAgain) {
  const BareDimension made = Make(DrwDimRadius);
  // This and the next are two interfaces of one object: what is set through one is read through
  // the other.
  const QORIDrwDimDimensionLineLinear_var line = made.line;
  const QORIAnnDimensionLineForeshortened_var foreshortened = made.line;
  // The older object for the settings does not exist before the line is first foreshortened.
  EXPECT_FALSE(line->GetForshortenedLine());
  // Two parts are allowed as long as the line is not foreshortened. The next call puts it back to
  // regular, and after that the same request is ignored.
  line->SetRepresentation(DimLineTwoParts);
  line->SetForshortened(1);
  EXPECT_EQ(line->GetRepresentation(), DimLineRegular);
  line->SetRepresentation(DimLineTwoParts);
  EXPECT_EQ(line->GetRepresentation(), DimLineRegular) << "a foreshortened line has one part";

  const QORIDrwDimDimensionLineForshortened_var older = line->GetForshortenedLine();
  ASSERT_TRUE(older);
  EXPECT_EQ(older->GetForshortenedAngle(), 60.0);
  EXPECT_EQ(older->GetSymbolRatio(), 0.5);
  EXPECT_EQ(foreshortened->SetForeShortenAngle(0.0), E_INVALIDARG);
  EXPECT_EQ(foreshortened->SetForeShortenAngle(30.0), S_OK);
  // Switching it off hides the settings but does not delete them, so 30 degrees are found again,
  // even through the pointer taken earlier.
  line->SetForshortened(0);
  line->SetForshortened(1);
  EXPECT_EQ(older->GetForshortenedAngle(), 30.0);
}

TEST(ForeshortenedLineTest, BeginsBesideTheLineSoThatTheValueHasRoom) {
  // 100 mm long, with a text of 2.5 mm: 75 mm from its start, turned by a sixth of a radian, whichever way it runs.
  for (const double degrees : {0.0, 85.0, 90.0, 170.0, 270.0}) {
    // The end is turned about the start, so the length stays 100 for each angle, upright and
    // downward lines included.
    const QORMathPoint2D start(3, 4), end = QORMathPoint2D(103, 4).Rotated(start, degrees * QORDegreeToRadian);
    const QORMathPoint2D begin = QORDrwForshortenServices::ComputeBeginingPoint(start, end, 2.5);
    EXPECT_NEAR(begin.DistanceTo(start), 75, 1e-9) << degrees;
    // A sixth of a radian is about 9.5 degrees. At 75 mm from the start this leaves the begin
    // about 12.4 mm beside the line.
    EXPECT_NEAR((end - start).GetAngleTo(begin - start), 1 / 6.0, 1e-9) << degrees;
  }
}

TEST_F(DimensionLineTest, BeginsWhereItWasPutForAsLongAsItKeepsThat) {
  const BareDimension made = Make(DrwDimRadius);
  const QORIAnnDimensionLineForeshortened_var line = made.line;
  line->SetForeshortened(1);
  // The begin can keep a reference in this behaviour. Changing to 1 further down gives it up.
  ASSERT_EQ(line->SetMoveBehavior(2), S_OK);
  const double centre[] = {7, 8};
  line->SetCenterPoint(centre);
  QORMathPoint2D point;
  EXPECT_EQ(line->GetBeginingPoint(point), S_OK);
  // No begin has been put anywhere yet, so the centre stands in. Once one is set, it goes before
  // the centre.
  EXPECT_EQ(point, QORMathPoint2D(7, 8));
  line->SetBeginingPoint({1, 2});
  EXPECT_EQ(line->GetBeginingPoint(point), S_OK);
  EXPECT_EQ(point, QORMathPoint2D(1, 2));

  const QORISpecObject_var reference = scene.Line({0, 0}, {5, 5});
  bool has;
  EXPECT_EQ(line->SetBeginingPointReference(reference), S_OK);
  EXPECT_EQ(line->HasBeginingPointReference(has), S_OK);
  EXPECT_TRUE(has);
  EXPECT_EQ(line->SetBeginingPointReference(scene.Circle({0, 0}, 5)), E_INVALIDARG) << "only lines can be followed";
  // Dropping the reference must only cut the link. The line belongs to the drawing, and deleting
  // it would damage what the user drew.
  EXPECT_EQ(line->SetMoveBehavior(1), S_OK);
  line->HasBeginingPointReference(has);
  EXPECT_FALSE(has);
  EXPECT_FALSE(reference->IsNull()) << "a line of the drawing stays";
}

}  // namespace
