// An annotation that takes over the text properties of another looks like it, and still says what it said.
#include "interfaces/text.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/drawn.h"
#include "tests/creation/drawn_scene.h"
#include "tests/standard_scene.h"

namespace {

class CopiedLook : public DimensionCreation {
 protected:
  void SetUp() override { ASSERT_EQ(ImportStandard(scene, "ParentStandard,ISO\n"), S_OK); }

  Dimension MeasureLine() const {
    const QORMathPoint2D place(50, 20);
    return Create(DrwDimLength, {{scene.Line({0, 0}, {100, 0}), {30, 0}}}, &place.x);
  }
  Dimension MeasureCircle(QORDrwDimType type) const {
    const QORMathPoint2D place(50, 20);
    return Create(type, {{scene.Circle({20, 0}, 12.5), {32.5, 0}}}, &place.x);
  }
  static HRESULT TakeOver(const QORISpecObject_var& source, const QORISpecObject_var& target) {
    return QORIDrwTextProperties_var(target)->SetValue(QORIDrwTextProperties_var(source));
  }
};

// A hole of 25 mm must not read as a width of 25, nor its radius as a diameter of 12.5.
TEST_F(CopiedLook, LeavesADimensionItsSign) {
  const auto make = [this] {
    return std::vector{MeasureLine(), MeasureCircle(DrwDimDiameter), MeasureCircle(DrwDimRadius)};
  };
  for (const Dimension& source : make())
    for (const Dimension& target : make()) {
      const std::string before = ReadTexts(target.model);
      constexpr double size = 7;
      ASSERT_EQ(QORIDrwTextProperties_var(source.feature)->SetFontSize(size), S_OK);
      ASSERT_EQ(TakeOver(source.feature, target.feature), S_OK);
      target.model->Build(DrwOriginProperty);
      EXPECT_EQ(GetLayout(target.model).texts.front().height, size);
      EXPECT_EQ(ReadTexts(target.model), before) << "with the look of " << ReadTexts(source.model);
    }
}

// Whether the size of a datum target is a diameter belongs to what it says.
TEST_F(CopiedLook, LeavesADatumTargetItsSign) {
  QORUnicodeString size = "5", name = "A1";
  QORDrwDatumTargetFactory factory(scene.view);
  const QORIDrwDatumTarget_var round = factory.CreateDatumTarget(0, 0, 30, 30, size, name, 1),
                               plain = factory.CreateDatumTarget(0, 0, 30, 60, size, name, 0);
  ASSERT_EQ(TakeOver(round, plain), S_OK);
  EXPECT_FALSE(plain->GetDiameterFlag());
}

// A handle may outlive its text. It would read as all zeros, and put the others elsewhere.
TEST_F(CopiedLook, IsNotTakenFromATextThatIsGone) {
  QORUnicodeString words = "Hem 20";
  for (const bool isClosed : {false, true}) {
    SCOPED_TRACE(isClosed ? "closed" : "deleted");
    const Scene other;
    const QORIDrwSimpleText_var source =
        QORDrwSimpleTextFactory(other.view).CreateFeatText(0, 0, JustifyRight, 5, 1, &words, nullptr);
    const QORIDrwSimpleText_var target =
        QORDrwSimpleTextFactory(scene.view).CreateFeatText(0, 0, JustifyRight, 5, 1, &words, nullptr);
    const QORIDrwTextProperties_var from = source, to = target;
    ASSERT_EQ(to->SetAnchorPoint(AnchorMiddleCenter), S_OK);
    if (isClosed)
      QORILinkableObject_var(other.drawing)->GetDocument()->Close();
    else
      QORDeleteFeature(source);

    EXPECT_EQ(to->SetValue(from), E_INVALIDARG);
    QORDrwAnchorPoint anchor = AnchorTopLeft;
    EXPECT_EQ(to->GetAnchorPoint(anchor), S_OK);
    EXPECT_EQ(anchor, AnchorMiddleCenter);
    EXPECT_EQ(target->GetJustification(), JustifyRight);

    EXPECT_TRUE(FAILED(from->SetAnchorPoint(AnchorTopLeft)));
    EXPECT_TRUE(FAILED(from->SetJustification(JustifyLeft)));
    EXPECT_TRUE(FAILED(from->SetUnderline(1)));
  }
}

}  // namespace
