// The constraint behind a dimension, and what is kept with it.
#include "host/knowledge/parameter.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnSelectionSetFacade.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactoryServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "tests/experts/scene.h"

namespace {

// Builds the constraint behind a dimension the way a dimension is made, then reads back what it
// holds. Constrain turns picks into selections, lets the expert compute, and gives the expert and
// its description to the selection set facade, which creates the constraint. The tests then check
// its type, elements and value, write and read its associativity through QORAnnServices, and ask
// QORDrwDimServices about the state of its elements. The selections belong to the fixture and are
// replaced by each call of Constrain.
class ConstraintTest : public ExpertTest {
 protected:
  // The measured constraint of a new dimension; null when the elements refuse it.
  QORICst_var Constrain(QORDrwDimType type, const std::vector<Pick>& picks, const QORMathPoint2D& place,
                        QORDrwDimMeasuringMode mode = DrwDimProjectedMeasure) {
    // Ends the selections of the call before, so nothing may still use their pointers.
    selections_.clear();
    QORListPtrQORAnnSelection list;
    std::vector<QORAnnAnnotable*> elements;
    for (const Pick& pick : picks) {
      // The list and the array below get plain pointers. They stay valid while the vector grows,
      // because only the owning pointers move, not the selections.
      selections_.push_back(Select(pick));
      list.Append(selections_.back().get());
      elements.push_back(selections_.back().get());
    }
    // The representation takes over the number of the measuring mode.
    const auto representation = static_cast<QORDrwDimRepresentationMode>(mode);
    const std::unique_ptr<QORAnnExpert> expert(
        QORAnnExpert::Create(type, plane, static_cast<int>(picks.size()), elements.data(), place, DimPosFirst, now));
    // The order matters: the direction is set before Run computes, and the description is read
    // from the expert after it.
    EXPECT_EQ(expert->SetLineDirection(mode, representation, nullptr, nullptr), S_OK);
    EXPECT_EQ(expert->Run(), 1);
    QORAnnDescription description(type, now);
    expert->GetDescription(description);
    const QORIAnnSelectionSetFacade_var facade = QORAnnSelectionSetFacade::Create(scene.view, list);
    QORIDimCst_var constraint;
    int elementsKind;
    const HRESULT result =
        facade->CreateDimConstraint(type, expert.get(), &place, nullptr, &description, mode, representation, nullptr,
                                    nullptr, ChfRepTwo, &elementsKind, &constraint);
    // Result and constraint must agree: success comes with a constraint, refusal with E_FAIL and
    // none.
    EXPECT_EQ(result, constraint ? S_OK : E_FAIL);
    EXPECT_EQ(elementsKind, CstElementsDrawn);
    return constraint;
  }
  static double GetValue(const QORICst_var& constraint) {
    return QORIParmAsStored_var(constraint->GetParameter())->GetStoredValue();
  }

 private:
  std::vector<std::unique_ptr<QORAnnSelection>> selections_;
};

TEST_F(ConstraintTest, MeasuresWhatTheExpertMeasured) {
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40});
  const QORICst_var distance = Constrain(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, {120, 10});
  ASSERT_TRUE(distance);
  EXPECT_EQ(distance->GetCstType(), CstDistance);
  // Elements count from 1, in the order of the picks.
  EXPECT_EQ(distance->GetElement(1), lower);
  EXPECT_EQ(GetValue(distance), 40);
  EXPECT_EQ(distance->GetMode(), QORCstVal_Mode_Measured);

  // The ends are meant, not the lines.
  const QORICst_var across = Constrain(DrwDimDistance, {{lower, {90, 0}}, {upper, {70, 40}}}, {90, 60}, DrwDimXMeasure);
  ASSERT_TRUE(across);
  // Measured along x, the first element is a point on the line instead of the line itself.
  EXPECT_TRUE(QORI2DPointOnCurve_var(across->GetElement(1)));

  const QORISpecObject_var circle = scene.Circle({0, 0}, 10);
  // A diameter dimension rests on a constraint of the radius type.
  EXPECT_EQ(Constrain(DrwDimDiameter, {{circle, {10, 0}}}, {20, 20})->GetCstType(), CstRadius);
  EXPECT_EQ(Constrain(DrwDimLength, {{lower, {10, 0}}}, {20, 20})->GetCstType(), CstLength);
  EXPECT_EQ(Constrain(DrwDimAngle, {{lower, {10, 0}}, {scene.Line({0, 0}, {9, 9}), {8, 8}}}, {20, 20})->GetCstType(),
            CstAngle);
}

TEST_F(ConstraintTest, KeepsHowTheDimensionHangsOnItsElements) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0}), other = scene.Line({0, 40}, {80, 40});
  const QORICst_var constraint = Constrain(DrwDimDistance, {{line, {90, 0}}, {other, {70, 40}}}, {120, 10});
  QORAnnAssociativity first, second;
  QORAnnServices::GetCstAssocDataForDistanceDim(constraint, first, second);
  // The pick at x = 90 is nearer to the end at 100 than to the start at 0, hence the second
  // extremity.
  EXPECT_EQ(first.CurvePoint, apExtremity2);

  first.CurvePoint = apTangencyPoint;
  first.Parameter = 2;
  second.CurvePoint = apExtremity1;
  QORAnnServices::AdjustCstForDistanceDim(first, second, constraint);
  // Fresh records, so that what is compared comes from the constraint and not from the values just
  // filled in.
  QORAnnAssociativity read, readSecond;
  QORAnnServices::GetCstAssocDataForDistanceDim(constraint, read, readSecond);
  EXPECT_EQ(read.CurvePoint, apTangencyPoint);
  EXPECT_EQ(read.Parameter, 2);
  EXPECT_EQ(readSecond.CurvePoint, apExtremity1);

  // Emptied first, so that nothing of the distance data above is written along with the single
  // record.
  first = {};
  first.Contour = ctAxis;
  first.CellIndex = 3;
  first.RealB = 0.5;
  EXPECT_EQ(QORAnnServices::AdjustCst(first, constraint), S_OK);
  read = {};
  QORAnnServices::GetCstAssocData(constraint, read);
  EXPECT_EQ(read.Contour, ctAxis);
  EXPECT_EQ(read.CellIndex, 3);
  EXPECT_EQ(read.RealB, 0.5);
}

TEST_F(ConstraintTest, TellsOnWhichSideOfACircleItMeasures) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0}), circle = scene.Circle({50, 40}, 10);
  for (const double side : {-1, 1}) {
    // The circle reaches from y = 30 to y = 50, and the picks are at 31 and 49: just inside its
    // near and its far side as seen from the line. The near side is the positive one.
    const Pick onCircle{circle, {50, 40 + side * 9}};
    const QORICst_var constraint = Constrain(DrwDimDistance, {{line, {90, 0}}, onCircle}, {120, 10});
    EXPECT_EQ(constraint->GetAttributeValue(QORCstAttr_Side),
              side < 0 ? QORCstVal_Side_Positive : QORCstVal_Side_Negative);
  }
}

TEST_F(ConstraintTest, KnowsWhatBecameOfItsElements) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0}), other = scene.Line({0, 40}, {80, 40});
  EXPECT_EQ(QORDrwDimServices::IsParentAvailable(line), DimParentDrawn);
  EXPECT_EQ(QORDrwDimServices::IsParentAvailable(nullptr), DimParentGone);
  EXPECT_EQ(QORDrwDimServices::IsParentAvailable(scene.sheet), DimParentOther);
  const QORICst_var constraint = Constrain(DrwDimDistance, {{line, {90, 0}}, {other, {70, 40}}}, {120, 10});
  EXPECT_EQ(QORDrwDimServices::CheckDimElts(constraint, nullptr, 0), DimElementsDrawn);
  // Only the second element is removed; one missing element is enough to change the answer for the
  // whole constraint.
  LifeCycleObject_var(other)->remove(0);
  EXPECT_EQ(QORDrwDimServices::CheckDimElts(constraint, nullptr, 0), DimElementsGone);
}

}  // namespace
