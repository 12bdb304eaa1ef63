// Dimensions that are copied and pasted: they measure on where they can, else they keep their look and follow nothing.
#include <gtest/gtest.h>

#include "host/features/copy_paste.h"
#include "host/features/undo.h"
#include "host/runtime/system.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "tests/dimension_extensions/look.h"

namespace {

class DimensionCopiesTest : public testing::Test {
 protected:
  struct Case {
    const char* what;
    QORDrwDimType type;
    int constraint;
    std::vector<QORISpecObject_var> elements;
    QORMathPoint2D place;
  };
  Dimension Measure(const Case& each) const {
    const Dimension made = scene.Measure(each.type, each.constraint, each.elements, each.place);
    made.model->Build(DrwOriginOwnGeometry);
    return made;
  }
  // The pasted dimension; empty when there is none.
  static Dimension Paste(const QORListValQORBaseUnknown_var& objects, const QORBaseUnknown_var& target) {
    EXPECT_EQ(QORClipboard::Copy(objects), S_OK);
    return FindDimension(QORClipboard::Paste(target));
  }
  static Dimension FindDimension(const QORListValQORBaseUnknown_var& objects) {
    for (const QORBaseUnknown_var& object : objects)
      if (QORIDrwDimDimension_var(object)) return {object, object, object};
    return {};
  }
  static int CountMembers(const Scene& scene) {
    QORListValQORBaseUnknown_var members;
    scene.GetContainer()->ListMembers("", members);
    return members.Size();
  }

  const DimensionScene scene, other;
  const QORIView_var secondView = QORDrawingServices::NewView(scene.sheet, ViewSketched, "Second view");
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({0, 0}, {50, 50}), circle = scene.Circle({200, 0}, 10);
  const std::vector<Case> cases = {{"distance", DrwDimDistance, CstDistance, {lower, upper}, {120, 10}},
                                   {"length", DrwDimLength, CstLength, {lower}, {50, -20}},
                                   {"angle", DrwDimAngle, CstAngle, {lower, slanting}, {60, 20}},
                                   {"radius", DrwDimRadius, CstRadius, {circle}, {220, 20}}};
};

TEST_F(DimensionCopiesTest, MeasureOnInTheirView) {
  const QORMathTransformation2D twice({{2, 0}, {0, 2}}, {});
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const Dimension original = Measure(each);
    const int before = CountMembers(scene);
    const std::vector<double> look = GetLook(original);
    const Dimension copy = Paste({original.feature}, scene.view);
    ASSERT_TRUE(copy.feature);
    EXPECT_EQ(copy.dimension->GetView(), scene.view);
    ExpectLook(copy, look);

    QORSketchServices::Transform(each.elements.back(), twice);
    EXPECT_NEAR(copy.GetValue(), original.GetValue(), 1e-9);
    EXPECT_EQ(std::abs(copy.GetValue() - look[0]) > 1, each.type != DrwDimAngle) << "it follows";
    QORDeleteFeature(copy.feature);
    EXPECT_EQ(CountMembers(scene), before);
    ExpectLook(original, GetLook(original));
    QORDeleteFeature(original.feature);
  }
}

// Whatever was selected first.
TEST_F(DimensionCopiesTest, FollowTheGeometryThatCameAlong) {
  for (const auto& each : cases)
    for (const QORIView_var& target : {scene.view, secondView, other.view})
      for (const bool isDimensionFirst : {false, true}) {
        SCOPED_TRACE(testing::Message() << each.what << " into "
                                        << QORISpecObject_var(target)->GetName().ConvertToChar()
                                        << (isDimensionFirst ? ", first" : ", last"));
        const Dimension original = Measure(each);
        const std::vector<double> look = GetLook(original);
        QORListValQORBaseUnknown_var objects;
        if (isDimensionFirst) objects.Append(original.feature);
        for (const QORISpecObject_var& element : each.elements) objects.Append(element);
        if (!isDimensionFirst) objects.Append(original.feature);
        ASSERT_EQ(QORClipboard::Copy(objects), S_OK);
        const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
        const Dimension copy = FindDimension(pasted);
        ASSERT_TRUE(copy.feature);
        EXPECT_EQ(copy.dimension->GetView(), target);
        ExpectLook(copy, look);

        const QORMathTransformation2D bigger({{1.5, 0}, {0, 1.5}}, {});
        for (const QORBaseUnknown_var& element : pasted)
          if (QORI2DWFGeometry_var(element)) QORSketchServices::Transform(element, bigger);
        EXPECT_NEAR(copy.GetValue(), look[0] * (each.type == DrwDimAngle ? 1 : 1.5), 1e-6);
        ExpectLook(original, look);
        QORDeleteFeature(original.feature);
      }
}

TEST_F(DimensionCopiesTest, KeepTheirLookWhereTheirGeometryIsNot) {
  for (const auto& each : cases)
    for (const QORIView_var& target : {secondView, other.view}) {
      SCOPED_TRACE(testing::Message() << each.what << " into "
                                      << QORISpecObject_var(target)->GetName().ConvertToChar());
      const Dimension original = Measure(each);
      const std::vector<double> look = GetLook(original);
      const Dimension copy = Paste({original.feature}, target);
      ASSERT_TRUE(copy.feature);
      EXPECT_EQ(copy.dimension->GetView(), target);
      ExpectLook(copy, look);

      const QORMathTransformation2D up({}, {0, 7});
      QORSketchServices::Transform(each.elements[0], up);
      copy.feature->Update(nullptr);
      ExpectLook(copy, look);
      QORDeleteFeature(copy.feature);
      EXPECT_FALSE(original.IsMarked());
      QORSketchServices::Transform(each.elements[0], up.Inverse());
      ExpectLook(original, look);
      QORDeleteFeature(original.feature);
    }
}

TEST_F(DimensionCopiesTest, GoAndComeBackWithUndoAndRedo) {
  const Dimension original = scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, 10});
  const std::vector<double> look = GetLook(original);
  for (const QORIView_var& target : {scene.view, secondView}) {
    const int before = CountMembers(scene);
    ASSERT_EQ(QORClipboard::Copy({original.feature}), S_OK);
    QORUndoManager::Begin();
    const Dimension copy = FindDimension(QORClipboard::Paste(target));
    QORUndoManager::Commit();
    ASSERT_TRUE(copy.feature);
    const int after = CountMembers(scene);
    QORUndoManager::Undo();
    EXPECT_EQ(CountMembers(scene), before);
    ExpectLook(original, look);
    QORUndoManager::Redo();
    EXPECT_EQ(CountMembers(scene), after);
    ExpectLook(copy, look);
    QORSketchServices::Transform(upper, QORMathTransformation2D({}, {0, 5}));
    EXPECT_NEAR(copy.GetValue(), target == scene.view ? 45 : 40, 1e-9);
    QORSketchServices::Transform(upper, QORMathTransformation2D({}, {0, -5}));
  }
}

TEST_F(DimensionCopiesTest, MeasureFromTheElementThatTheyArePastedOnto) {
  const QORISpecObject_var top = scene.Line({0, 65}, {90, 65}), elsewhere = other.Line({0, 65}, {90, 65});
  const Dimension original = Measure(cases[0]);
  const std::vector<double> look = GetLook(original);
  const int before = CountMembers(scene);
  const Dimension copy = Paste({original.feature}, top);
  ASSERT_TRUE(copy.feature);
  EXPECT_NEAR(copy.GetValue(), 25, 1e-6) << "from the top to the upper line";
  QORSketchServices::Transform(top, QORMathTransformation2D({}, {0, 10}));
  EXPECT_NEAR(copy.GetValue(), 35, 1e-6);
  ExpectLook(original, look);
  QORDeleteFeature(copy.feature);
  EXPECT_EQ(CountMembers(scene), before);

  EXPECT_FALSE(Paste({original.feature}, elsewhere).feature) << "it measures nothing there";
  EXPECT_EQ(CountMembers(scene), before);
  const Dimension toCircle = Paste({original.feature}, circle);
  EXPECT_NEAR(toCircle.GetValue(), 40, 1e-6) << "of its centre from the upper line";
  QORDeleteFeature(toCircle.feature);
  const Dimension radius = Measure(cases[3]);
  EXPECT_FALSE(Paste({radius.feature}, top).feature) << "a line has none";
  ExpectLook(original, look);
}

TEST_F(DimensionCopiesTest, AreRefusedWhenTheOriginalHasLostItsElements) {
  const Dimension original = Measure(cases[0]);
  QORDeleteFeature(upper);
  ASSERT_TRUE(original.IsMarked());
  const int before = CountMembers(scene);
  EXPECT_FALSE(Paste({original.feature}, scene.view).feature);
  EXPECT_EQ(CountMembers(scene), before);
}

}  // namespace
