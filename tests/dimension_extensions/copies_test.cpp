// Dimensions that are copied and pasted: they measure on where they can, else they keep their look and follow nothing.
#include <gtest/gtest.h>

#include <random>
#include <set>

#include "host/drawing/commands.h"
#include "host/features/copy_paste.h"
#include "host/features/undo.h"
#include "host/runtime/system.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_system.h"
#include "interfaces/public.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORAnnDrivingDimServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "tests/dimension_extensions/look.h"

namespace {

// Dimensions are made in one drawing, sent through the clipboard, a duplicator or a command, and
// then compared with the look that the original had before. Three targets recur: the same view, a
// second view of that drawing and the view of another drawing. What a copy measures is found out
// by moving geometry and reading values again: the original lines for a copy that hangs on them,
// the pasted ones for a copy that brought its own. Counts of container members show whether a
// deleted or refused copy left something behind.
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
    // A failed copy is reported without ending the test, so callers check the feature of the
    // result before they use it.
    EXPECT_EQ(QORClipboard::Copy(objects), S_OK);
    return FindDimension(QORClipboard::Paste(target));
  }
  static Dimension FindDimension(const QORListValQORBaseUnknown_var& objects) {
    // The interface handle is null for an object that isn't a dimension, so pasted lines and
    // circles are passed over. The first dimension found fills all three handles of the result,
    // which are views of one object.
    for (const QORBaseUnknown_var& object : objects)
      if (QORIDrwDimDimension_var(object)) return {object, object, object};
    return {};
  }
  QORISpecObject_var AddArc(const QORMathPoint2D& centre, double radius, double start, double end) const {
    // The address of x is handed over as an array of two coordinates, which relies on y lying
    // right behind it.
    return QORI2DWFFactory_var(scene.view)->CreateCircle(&centre.x, radius, start, end);
  }
  // Compared before a paste and after a delete, the count gives away a constraint or point that a
  // copy left behind, though no test has to name it.
  static int CountMembers(const Scene& scene) {
    QORListValQORBaseUnknown_var members;
    scene.GetContainer()->ListMembers("", members);
    return members.Size();
  }

  // The scenes come first because members are initialised in the order of their declaration, and
  // the view, lines and cases below are made from them. The second view shares the sheet of the
  // first scene, while the other scene is a drawing of its own.
  const DimensionScene scene, other;
  const QORIView_var secondView = QORDrawingServices::NewView(scene.sheet, ViewSketched, "Second view");
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({0, 0}, {50, 50}), circle = scene.Circle({200, 0}, 10),
                           arc = AddArc({-80, 0}, 25, 0.3, 2.8);
  // Several tests pick a case by its index: 0 is the distance of 40, 1 the length of 100 and 3 the
  // radius of 10. New cases belong at the end.
  const std::vector<Case> cases = {{"distance", DrwDimDistance, CstDistance, {lower, upper}, {120, 10}},
                                   {"length", DrwDimLength, CstLength, {lower}, {50, -20}},
                                   {"angle", DrwDimAngle, CstAngle, {lower, slanting}, {60, 20}},
                                   {"radius", DrwDimRadius, CstRadius, {circle}, {220, 20}},
                                   {"radius beside an arc", DrwDimRadius, CstRadius, {arc}, {-50, 10}}};
};

TEST_F(DimensionCopiesTest, MeasureOnInTheirView) {
  const QORMathTransformation2D twice({{2, 0}, {0, 2}}, {});
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const Dimension original = Measure(each);
    // Counted with the original in place, so that deleting the copy must bring back exactly this
    // number.
    const int before = CountMembers(scene);
    const std::vector<double> look = GetLook(original);
    // Measuring may have logged something too; after this, an error can only come from copying or
    // pasting.
    QORLog::Clear();
    const Dimension copy = Paste({original.feature}, scene.view);
    // The message is evaluated only when the check fails, so front() isn't called on an empty
    // list.
    EXPECT_TRUE(QORLog::Lines("error").empty()) << QORLog::Lines("error").front();
    ASSERT_TRUE(copy.feature);
    EXPECT_EQ(copy.dimension->GetView(), scene.view);
    ExpectLook(copy, look);

    // Only the last element is doubled about the origin. The upper line goes from y 40 to 80, so
    // the distance becomes 80; the length becomes 200 and the radii 20 and 50. It isn't halved
    // again, as no later case needs its old size.
    QORSketchServices::Transform(each.elements.back(), twice);
    EXPECT_NEAR(copy.GetValue(), original.GetValue(), 1e-9);
    // The first entry of a look is the value. The slanting line runs through the origin and keeps
    // its direction when doubled, so the angle alone must not change.
    EXPECT_EQ(std::abs(copy.GetValue() - look[0]) > 1, each.type != DrwDimAngle) << "it follows";
    QORDeleteFeature(copy.feature);
    EXPECT_EQ(CountMembers(scene), before);
    ExpectLook(original, GetLook(original));
    QORDeleteFeature(original.feature);
  }
}

// As other applications copy them, with what they measure.
TEST_F(DimensionCopiesTest, AreDuplicatedWithTheirGeometry) {
  for (const auto& each : cases)
    for (const QORIView_var& target : {scene.view, other.view}) {
      SCOPED_TRACE(each.what);
      const Dimension original = Measure(each);
      const std::vector<double> look = GetLook(original);
      QORIDftAnnotation_var made;
      const QORIDftAnnotDuplicator_var duplicator = target;
      // The duplicator is an interface of the target view, so the clipboard has no part in this.
      ASSERT_EQ(duplicator->DuplicateAnnotation(original.feature, made.Receive(), nullptr), S_OK);
      const Dimension copy = {made, made, made};
      ASSERT_TRUE(copy.feature);
      EXPECT_EQ(copy.dimension->GetView(), target);
      // The original geometry is doubled, not that of the copy. A copy that still hung on it would
      // change with it, as a distance of 40 would become 80.
      for (const QORISpecObject_var& element : each.elements)
        QORSketchServices::Transform(element, QORMathTransformation2D({{2, 0}, {0, 2}}, {}));
      ExpectLook(copy, look);
      // Halving takes the doubling back exactly. The fixture shares these elements among the
      // cases, and the next turn measures them again.
      for (const QORISpecObject_var& element : each.elements)
        QORSketchServices::Transform(element, QORMathTransformation2D({{0.5, 0}, {0, 0.5}}, {}));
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
        // The same objects are copied in both orders, since a dimension that is pasted before its
        // lines must still find them.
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
        // The geometry is picked out by its interface, because the order of the pasted objects
        // depends on that of the selection.
        for (const QORBaseUnknown_var& element : pasted)
          if (QORI2DWFGeometry_var(element)) QORSketchServices::Transform(element, bigger);
        // A distance of 40 becomes 60 and a radius of 10 becomes 15, while scaling both sides of
        // an angle alike leaves it as it was.
        EXPECT_NEAR(copy.GetValue(), look[0] * (each.type == DrwDimAngle ? 1 : 1.5), 1e-6);
        // The original must not have been tied to the pasted elements, nor those to the ones it
        // measures.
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

      // For the distance this brings the lower line to y 7, and a copy that still followed it
      // would show 33 instead of 40.
      const QORMathTransformation2D up({}, {0, 7});
      QORSketchServices::Transform(each.elements[0], up);
      // Updated by hand, so that a copy which would lose its look only at the next update is
      // caught as well.
      copy.feature->Update(nullptr);
      ExpectLook(copy, look);
      QORDeleteFeature(copy.feature);
      EXPECT_FALSE(original.IsMarked());
      // The original does follow its line, so the line has to be back before the old look can be
      // expected. The next turn needs it there too.
      QORSketchServices::Transform(each.elements[0], up.Inverse());
      ExpectLook(original, look);
      QORDeleteFeature(original.feature);
    }
}

TEST_F(DimensionCopiesTest, KeepBothValuesOfAChamferWithoutItsLines) {
  const QORIDrwDimDimension_var chamfer = scene.MakeChamfer();
  ASSERT_TRUE(chamfer);
  for (const QORIView_var& target : {secondView, other.view}) {
    const Dimension copy = Paste({chamfer}, target);
    ASSERT_TRUE(copy.feature);
    // Which of the two values comes first isn't laid down here, so the larger and the smaller are
    // compared. The collection counts from 1.
    QORRawColldouble values;
    QORIDrwDimDimensionMdlLocal_var(copy.dimension)->GetChamferValues(values);
    ASSERT_EQ(values.Size(), 2);
    EXPECT_NEAR(std::max(values[1], values[2]), 20, 1e-9);
    EXPECT_NEAR(std::min(values[1], values[2]), 10, 1e-9);
    EXPECT_FALSE(copy.IsMarked());
  }
}

TEST_F(DimensionCopiesTest, LeaveItToTheOriginalToDriveItsGeometry) {
  const Dimension original = Measure(cases[0]);
  const QORICst_var drive = original.feature;
  // From here on the original doesn't just measure: its value sets the distance of the lines.
  drive->SetMode(QORCstVal_Mode_Constrained);
  // Sets the value and updates at once, since the checks below read what the geometry has become.
  const auto type = [](const Dimension& dimension, double value) {
    QORAnnDrivingDimServices::SetDrivingValue(dimension.dimension, value);
    dimension.feature->Update(nullptr);
  };
  const int before = CountMembers(scene);
  // The first copy comes without lines and shares those of the original. The second brings both
  // lines along and can be driven apart from it.
  const Dimension copy = Paste({original.feature}, scene.view),
                  together = Paste({original.feature, lower, upper}, scene.view);
  ASSERT_TRUE(copy.feature && together.feature);
  type(original, 55);
  type(together, 25);
  // This copy was given no value. It has to be updated to take in that the original moved the
  // shared lines from 40 to 55.
  copy.feature->Update(nullptr);
  EXPECT_NEAR(original.GetValue(), 55, 1e-9);
  EXPECT_NEAR(copy.GetValue(), 55, 1e-9) << "it measures what the original drives";
  EXPECT_NEAR(together.GetValue(), 25, 1e-9) << "it has geometry of its own";
  // The constraint is the way to the pasted lines, so they are deleted while the dimension still
  // has it. Without this they would stay in the container and spoil the count.
  for (const QORBaseUnknown_var& line : QORICst_var(together.dimension->GetDimCst())->GetElementList())
    QORDeleteFeature(line);
  for (const Dimension& each : {copy, together}) QORDeleteFeature(each.feature);
  EXPECT_EQ(CountMembers(scene), before);

  // Cutting removes the driving original but leaves its lines, so the pasted dimension may take
  // over the driving. Beside a living original it could only measure.
  ASSERT_EQ(QORClipboard::Cut({original.feature}), S_OK);
  const Dimension moved = FindDimension(QORClipboard::Paste(scene.view));
  ASSERT_TRUE(moved.feature);
  type(moved, 35);
  EXPECT_NEAR(moved.GetValue(), 35, 1e-9) << "nothing else drives it any more";
}

TEST_F(DimensionCopiesTest, AreMeasuredFromTheAxesOfTheirView) {
  QORBaseUnknown_var origin, level, upright;
  // The axes belong to the view and aren't copied with the line. A copy has to find the matching
  // axis of the view it is pasted into.
  scene.view->GetSketch()->GetAxisSystem(origin, level, upright);
  const QORISpecObject_var line = scene.Line({140, 0}, {140, 50});
  // The upright axis lies at x 0 and the line at x 140, hence the 140 below.
  const Dimension original = scene.Measure(DrwDimDistance, CstDistance, {upright, line}, {70, 60});
  EXPECT_NEAR(original.GetValue(), 140, 1e-6);
  for (const QORIView_var& target : {scene.view, secondView, other.view}) {
    // Copied anew for each target, with the line in front, so that it is also the first of the
    // pasted objects.
    ASSERT_EQ(QORClipboard::Copy({line, original.feature}), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
    const Dimension copy = FindDimension(pasted);
    ASSERT_TRUE(copy.feature);
    // Index 1 is the first object, the pasted line. Moving it by 5 gives 145, while the source
    // line stays at 140 for the next turn.
    QORSketchServices::Transform(pasted[1], QORMathTransformation2D({}, {5, 0}));
    EXPECT_NEAR(copy.GetValue(), 145, 1e-6);
  }
}

// Of the elements of a constraint the second one moves.
TEST_F(DimensionCopiesTest, DoNotMoveTheLineThatWasNotCopiedWithThem) {
  const Dimension original = Measure(cases[0]);
  QORICst_var(original.feature)->SetMode(QORCstVal_Mode_Constrained);
  // Only the lower line comes along, so the copy measures from its own lower line to the upper
  // line of the original.
  const Dimension copy = Paste({lower, original.feature}, scene.view);
  ASSERT_TRUE(copy.feature);
  // Were the copy constrained too, it would pull at the upper line that the original drives, and
  // two values would fight over one line.
  EXPECT_EQ(QORICst_var(copy.feature)->GetMode(), QORCstVal_Mode_Measured);
  // The second element moves, so the upper line goes to y 55. The pasted lower line stays at y 0,
  // and the copy measures 55 as well.
  QORAnnDrivingDimServices::SetDrivingValue(original.dimension, 55);
  copy.feature->Update(nullptr);
  EXPECT_NEAR(copy.GetValue(), 55, 1e-6);
}

TEST_F(DimensionCopiesTest, HaveTheLimitsOfTheLineThatCameAlong) {
  const Dimension original = Measure(cases[1]);
  const double place[] = {30, 0};
  // The point lies on the lower line at x 30. With the limit in place the length runs from there
  // to the end at 100, which makes 70.
  const QORISpecObject_var limit = QORI2DWFFactory_var(scene.view)->CreatePoint(place);
  QORAnnAssociativity record;
  record.CurvePoint = apExtremity2;
  const QORIDimCst_var constraint = original.dimension->GetDimCst();
  // The record goes into the constraint before the limiting element is set and the update brings
  // both into the value.
  QORAnnServices::AdjustCst(record, constraint);
  original.model->SetLimitingElements({limit}, 1);
  original.feature->Update(nullptr);
  EXPECT_NEAR(original.GetValue(), 70, 1e-6);
  for (const QORIView_var& target : {scene.view, other.view}) {
    const Dimension copy = Paste({lower, original.feature}, target);
    ASSERT_TRUE(copy.feature);
    const QORMathTransformation2D aside({}, {10, 0});
    // With the limit at x 40 the original has 60 left. The copy keeps its 70, as it has a limit of
    // its own that doesn't move along.
    QORSketchServices::Transform(limit, aside);
    // The copy may lie in either drawing, so both are updated before the values are read.
    for (const Scene* each : {&scene, &other}) QORUpdateContainer(each->GetContainer());
    EXPECT_NEAR(original.GetValue(), 60, 1e-6);
    EXPECT_NEAR(copy.GetValue(), 70, 1e-6);
    // Put back, or the next copy would start from 60.
    QORSketchServices::Transform(limit, aside.Inverse());
  }
}

TEST_F(DimensionCopiesTest, MeasureOnAfterTheOriginalWasCut) {
  const Dimension original = Measure(cases[0]);
  const std::vector<double> look = GetLook(original);
  // After the cut the originals are gone, so whatever the copies need must have been kept by the
  // clipboard.
  ASSERT_EQ(QORClipboard::Cut({original.feature, lower, upper}), S_OK);
  EXPECT_TRUE(original.feature->IsNull() && lower->IsNull());
  // One cut serves both targets: pasting must not use up what the clipboard holds.
  for (const QORIView_var& target : {scene.view, secondView}) {
    const Dimension copy = FindDimension(QORClipboard::Paste(target));
    ASSERT_TRUE(copy.feature);
    ExpectLook(copy, look);
    // The result shows which line this is: moving the lower one down by 5 makes 45 out of 40,
    // while the upper one would give 35.
    QORSketchServices::Transform(copy.dimension->GetDimCst()->GetMeasuredObject(),
                                 QORMathTransformation2D({}, {0, -5}));
    EXPECT_NEAR(copy.GetValue(), 45, 1e-6);
  }
}

// Local ones share nothing with the original but what both measure.
TEST_F(DimensionCopiesTest, StayWhenTheOriginalOrAnotherCopyGoes) {
  // Gives the names of tolerance and format, first of the main and then of the dual value, each
  // followed by a blank. They are stripped because the whole string is compared letter by letter.
  const auto getStyles = [](const Dimension& dimension) {
    std::string names;
    const QORIDrwDimValue_var value = dimension.dimension->GetValue();
    for (const QORIDrwDimValueComponent_var& each : {value->GetMainValueComponent(), value->GetDualValueComponent()}) {
      QORUnicodeString tolerance, format;
      each->GetTolerance()->GetToleranceName(tolerance);
      each->GetFormat(1)->GetLabel(format);
      for (QORUnicodeString* name : {&tolerance, &format}) {
        name->Strip();
        names += std::string(name->ConvertToChar()) + ' ';
      }
    }
    return names;
  };
  // Gives the element that the annotation is linked to, by which two dimensions can be told apart
  // beneath their features.
  const auto getElement = [](const Dimension& dimension) {
    QORILinkableObject_var element;
    EXPECT_EQ(QORDrwAnnComponentServices::GetYqObject(dimension.feature, element), S_OK);
    return element;
  };
  // Both orders are tried, since either of the two may be the last to need the shared constraint.
  for (const bool isOriginalFirst : {true, false}) {
    const Dimension original = Measure(cases[0]);
    const QORIDrwDimValue_var value = original.dimension->GetValue();
    // Both values are shown and three of the four styles are set by name, so that a copy with
    // default styles can't pass. The format of the dual value is left as it is and shows up as
    // NUM.DIMM.
    value->SetDualValueDisplay(1);
    value->GetMainValueComponent()->GetTolerance()->SetToleranceName("TOL_NUM2");
    value->GetMainValueComponent()->GetFormat(1)->SetLabel("NUM.DINC");
    value->GetDualValueComponent()->GetTolerance()->SetToleranceName("TOL_ALP1");
    const std::vector<double> look = GetLook(original);
    const QORISpecObject_var made = QORDrawingCommands::MakeLocal(original.feature, secondView, {});
    ASSERT_TRUE(made);
    const Dimension copy{made, made, made};
    ExpectLook(copy, look);
    EXPECT_EQ(getStyles(copy), "TOL_NUM2 NUM.DINC TOL_ALP1 NUM.DIMM ");
    // Equal looks aren't enough: with one element for both, deleting one dimension would take it
    // from the other.
    EXPECT_FALSE(getElement(copy) == getElement(original));

    const Dimension &gone = isOriginalFirst ? original : copy, &left = isOriginalFirst ? copy : original;
    // Fetched before anything is deleted, since the original may be the first to go and couldn't
    // be asked afterwards.
    const QORISpecObject_var constraint = original.dimension->GetDimCst();
    QORDeleteFeature(gone.feature);
    ExpectLook(left, look);
    // The line isn't moved back. The first turn goes from 40 to 50 and the second from 50 to 60,
    // which is why the look is read anew in each turn.
    QORSketchServices::Transform(upper, QORMathTransformation2D({{1, 0}, {0, 1}}, {0, 10}));
    left.feature->Update(nullptr);
    EXPECT_NEAR(left.GetValue(), look[0] + 10, 1e-6);
    EXPECT_FALSE(left.IsMarked());
    QORDeleteFeature(left.feature);
    // The constraint has to outlive the first deletion, as the one left still measures by it, and
    // go with the second.
    EXPECT_TRUE(constraint->IsNull()) << "nobody needs it any more";
  }
}

TEST_F(DimensionCopiesTest, GoAndComeBackWithUndoAndRedo) {
  const Dimension original = scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, 10});
  const std::vector<double> look = GetLook(original);
  for (const QORIView_var& target : {scene.view, secondView}) {
    const int before = CountMembers(scene);
    // Copying stays outside the transaction, so that one undo takes back the paste and nothing
    // else.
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
    // The handle dates from before the undo, so redo has to bring the same object back to life
    // rather than make another.
    ExpectLook(copy, look);
    QORSketchServices::Transform(upper, QORMathTransformation2D({}, {0, 5}));
    // In its own view the copy follows the upper line from 40 to 45. In the second view it has no
    // geometry and keeps 40.
    EXPECT_NEAR(copy.GetValue(), target == scene.view ? 45 : 40, 1e-9);
    // Taken back, because the original is compared with its old look in the next turn.
    QORSketchServices::Transform(upper, QORMathTransformation2D({}, {0, -5}));
  }
}

TEST_F(DimensionCopiesTest, MeasureFromTheElementThatTheyArePastedOnto) {
  const QORISpecObject_var top = scene.Line({0, 65}, {90, 65}), elsewhere = other.Line({0, 65}, {90, 65});
  const Dimension original = Measure(cases[0]);
  const std::vector<double> look = GetLook(original);
  const int before = CountMembers(scene);
  // The target is a line instead of a view. It takes the place of the lower line, so the copy
  // measures from y 65 to y 40.
  const Dimension copy = Paste({original.feature}, top);
  ASSERT_TRUE(copy.feature);
  EXPECT_NEAR(copy.GetValue(), 25, 1e-6) << "from the top to the upper line";
  // The top line rises to y 75, which is 35 above the upper one. The original knows nothing of it.
  QORSketchServices::Transform(top, QORMathTransformation2D({}, {0, 10}));
  EXPECT_NEAR(copy.GetValue(), 35, 1e-6);
  ExpectLook(original, look);
  QORDeleteFeature(copy.feature);
  EXPECT_EQ(CountMembers(scene), before);

  // This line has the same coordinates but lies in the other drawing, where the upper line isn't.
  // The paste is refused and must leave nothing behind.
  EXPECT_FALSE(Paste({original.feature}, elsewhere).feature) << "it measures nothing there";
  EXPECT_EQ(CountMembers(scene), before);
  // The centre lies at y 0, so the distance to the upper line is 40 again, though the first
  // element is now a circle.
  const Dimension toCircle = Paste({original.feature}, circle);
  EXPECT_NEAR(toCircle.GetValue(), 40, 1e-6) << "of its centre from the upper line";
  QORDeleteFeature(toCircle.feature);
  const Dimension radius = Measure(cases[3]);
  EXPECT_FALSE(Paste({radius.feature}, top).feature) << "a line has none";
  ExpectLook(original, look);
}

TEST_F(DimensionCopiesTest, FollowTheBeginPointThatCameAlong) {
  // An upright line through the centre of the circle, on which the begin point at y -30 lies as
  // well.
  const QORISpecObject_var axis = scene.Line({200, -200}, {200, 200});
  const Dimension original = Measure(cases[3]);
  const QORIAnnDimensionLineForeshortenedEditor_var editor = original.feature;
  ASSERT_EQ(editor->SetForeshorten(1), S_OK);
  ASSERT_EQ(editor->SetMoveBehavior(2), S_OK);
  ASSERT_EQ(editor->SetBeginingPointReferencePosition({200, -30}), S_OK);
  ASSERT_EQ(editor->SetBeginingPointReference(axis), S_OK);
  // Empty when the begin point refers to nothing, which is what a copy without the axis must show.
  const auto getReference = [](const Dimension& dimension) {
    QORBaseUnknown_var reference;
    QORDrwForshortenServices::GetBeginingPointReference(dimension.feature, reference);
    return reference;
  };
  const auto getBeginPoint = [](const Dimension& dimension) {
    QORMathPoint2D point;
    QORIAnnDimensionLineForeshortenedEditor_var(dimension.feature)->GetCenterPoint(point);
    return point;
  };
  for (const QORIView_var& target : {scene.view, secondView}) {
    // The radius is pasted once without its axis and once with both circle and axis, so that
    // losing and following the reference are seen side by side.
    const Dimension alone = Paste({original.feature}, target),
                    together = Paste({original.feature, circle, axis}, target);
    EXPECT_FALSE(getReference(alone));
    // Having a reference doesn't suffice: it must be the pasted axis and not the one of the
    // original.
    EXPECT_TRUE(getReference(together) && !(getReference(together) == axis));
    // Even the copy that lost its reference keeps the place of the point.
    for (const Dimension& copy : {alone, together}) EXPECT_LT(getBeginPoint(copy).DistanceTo({200, -30}), 1e-6);
  }
  EXPECT_EQ(getReference(original), axis);
}

// With the curve that its end was put on.
TEST_F(DimensionCopiesTest, ShareNoPointsThatOneOfThemCouldDelete) {
  // Both lines rise at 45 degrees. They are 60 apart along x but only about 42.4 across, so the
  // two line modes used below give different values.
  const Dimension original = scene.Measure(DrwDimDistance, CstDistance, {slanting, scene.Line({60, 0}, {110, 50})}, {});
  original.GetLine()->SetLineMode(DrwDimXRep, nullptr);
  original.feature->Update(nullptr);
  const double value = original.GetValue();
  const Dimension copy = Paste({original.feature}, scene.view);
  ASSERT_TRUE(copy.feature);
  copy.GetLine()->SetLineMode(DrwDimProjectedRep, nullptr);
  copy.feature->Update(nullptr);
  // The copy has changed its mode for itself. Points shared with the original would carry the
  // change over, so the original is updated and checked next.
  EXPECT_LT(copy.GetValue(), value - 1);
  original.feature->Update(nullptr);
  EXPECT_NEAR(original.GetValue(), value, 1e-9);
  EXPECT_FALSE(original.IsMarked());

  for (const QORIView_var& target : {scene.view, secondView, other.view}) {
    // Deleting a copy must not take along the points by which the original measures.
    QORDeleteFeature(Paste({original.feature}, target).feature);
    // Each step to the left adds 1 along x, so after three targets the original has grown by 3,
    // provided that it still follows its lines.
    QORSketchServices::Transform(slanting, QORMathTransformation2D({}, {-1, 0}));
  }
  EXPECT_NEAR(original.GetValue(), value + 3, 1e-9);
  EXPECT_FALSE(original.IsMarked());
}

// What is drawn there measures the part by itself.
TEST_F(DimensionCopiesTest, ComeLooseFromALayout) {
  const Dimension original = Measure(cases[0]);
  // The clipboard functions take no format, so extracting and pasting are called directly with
  // that of a layout.
  const QORFormat fromLayout("QORZphDrwCont");
  const QORICutAndPastable_var from = scene.GetContainer(), to = other.GetContainer();
  QORListValQORBaseUnknown_var boundary, objects{original.feature}, targets{QORIPathAccess_var(other.view)->GetPath()},
      dimensions;
  from->BoundaryExtract(boundary, &objects, &fromLayout);
  to->Paste(boundary, &targets, &fromLayout);
  // The result is looked up in the container. No dimension was made in the other drawing before,
  // so the one found there is the copy.
  other.GetContainer()->ListMembers("QORIDrwDimDimension", dimensions);
  const Dimension copy = FindDimension(dimensions);
  ASSERT_TRUE(copy.feature);
  ExpectLook(copy, GetLook(original));
  EXPECT_TRUE(QORDrwDimCCPServices::IsAnnotFromQVDView(copy.feature));
}

TEST_F(DimensionCopiesTest, AreRefusedWhereTheyCannotBeRight) {
  // Three originals that can't be copied rightly: one gets a changed tolerance description, one
  // loses its upper line and one the only line it measures.
  const Dimension unknownStyle = Measure(cases[1]), lost = Measure(cases[0]),
                  orphan = scene.Measure(DrwDimLength, CstLength, {scene.Line({0, 90}, {50, 90})}, {20, 95});
  DimSlots(unknownStyle.dimension->GetValue(), "DimTolMain").Set(DimToleranceBlock.NoDescr, 250);
  QORDeleteFeature(upper);
  QORDeleteFeature(orphan.dimension->GetDimCst()->GetMeasuredObject());  // nobody else knows it
  ASSERT_TRUE(lost.IsMarked() && orphan.IsMarked());
  // Counted after the deletions, so that only what a refused paste leaves behind can change the
  // number.
  const int before = CountMembers(scene);
  for (const Dimension& original : {unknownStyle, lost, orphan}) {
    EXPECT_FALSE(Paste({original.feature}, scene.view).feature);
    EXPECT_EQ(CountMembers(scene), before);
  }
}

// Whatever is moved, copied, deleted and undone, and in which of two views.
TEST_F(DimensionCopiesTest, AlwaysShowWhatTheirGeometryHas) {
  // The seed is fixed, so a failure comes back at the same step.
  std::mt19937 random(3);
  // The remainder needs a list that isn't empty. For the dimensions this holds because the last
  // one is never deleted, and the first is made outside the transactions that undo can take back.
  const auto pick = [&](const auto& list) { return list.begin()[random() % (list.end() - list.begin())]; };
  const auto list = [this](const char* what) {
    QORListValQORBaseUnknown_var found;
    scene.GetContainer()->ListMembers(what, found);
    return found;
  };
  const std::vector<QORIView_var> views = {scene.view, secondView};
  Measure(cases[0]);
  const auto change = [&] {
    const QORListValQORBaseUnknown_var dimensions = list("QORIDrwDimDimension");
    const int action = static_cast<int>(random() % 4);
    // With a single dimension left this action isn't dropped but goes on to the paste at the end.
    if (action == 0 && dimensions.Size() > 1) {
      QORDeleteFeature(pick(dimensions));
    } else if (action == 1) {
      const QORISpecObject_var line = pick(list("QORI2DWFGeometry"));
      // Elements that are directions stay where they are. The others move straight up only, on
      // which the check of the values below relies.
      if (!QORI2DDirection_var(line)) QORSketchServices::Transform(line, QORMathTransformation2D({}, {0, 3.7}));
    } else if (dimensions.Size() < 20) {
      QORListValQORBaseUnknown_var objects{pick(dimensions), pick(dimensions)};
      // Both picks may have hit the same dimension, which would otherwise be copied twice.
      objects.RemoveDuplicates();
      // Half of the pastes bring lines along, so dimensions with geometry of their own mix with
      // those that share it or have none.
      if (random() % 2) objects.Append(QORListValQORBaseUnknown_var{lower, upper});
      QORClipboard::Copy(objects);
      QORClipboard::Paste(pick(views));
    }
  };
  for (int step = 0; step < 200; ++step) {
    SCOPED_TRACE(step);
    // Of ten numbers six stand for a change, two for undo and two for redo, so the history grows
    // on the whole but is often walked back and forth.
    const int way = static_cast<int>(random() % 10);
    if (way < 6) {
      QORUndoManager::Begin();
      change();
      QORUndoManager::Commit();
    } else if (way < 8) {
      QORUndoManager::Undo();
    } else {
      QORUndoManager::Redo();
    }

    std::set<const QORBaseUnknown*> constraints;
    for (const QORBaseUnknown_var& each : list("QORIDrwDimDimension")) {
      const Dimension dimension{each, each, each};
      ASSERT_FALSE(dimension.IsMarked());
      const QORICst_var constraint = dimension.dimension->GetDimCst();
      // Inserting fails for a constraint that an earlier dimension already has, so this finds two
      // dimensions that share one.
      ASSERT_TRUE(constraint && constraints.insert(constraint->GetImpl()).second) << "each has its own";
      const QORI2DLine_var first = constraint->GetElement(1), second = constraint->GetElement(2);
      if (!first || !second) continue;  // it keeps its look
      QORMathPoint2D from, to;
      first->GetStartPoint(&from.x);
      second->GetStartPoint(&to.x);
      // The lines are level and are moved only up, so the difference in y of their start points is
      // the distance, wherever they start in x.
      ASSERT_NEAR(dimension.GetValue(), std::abs(to.y - from.y), 1e-6);
    }
    // Each dimension has put one constraint into the set. A higher number in the container means
    // that a deleted or undone dimension left its own behind.
    ASSERT_EQ(list("QORIDimCst").Size(), static_cast<int>(constraints.size())) << "none is left over";
  }
}

}  // namespace
