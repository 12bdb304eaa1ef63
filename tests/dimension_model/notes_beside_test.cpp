// Notes that stand beside another annotation and read along it.
#include <gtest/gtest.h>

#include <cmath>

#include "host/drawing/text_box.h"
#include "host/drawing/toolboxes.h"
#include "interfaces/public.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnYqAnnot.m/PublicInterfaces/QORDrwAnnBrokenFactory.h"
#include "tests/dimension_model/scene.h"

namespace {

// The tests tie a note to something, remember how it lies as seen from there, turn the other one
// and look again. What a reader sees must not change, although the coordinates on the sheet do.
class NotesBesideTest : public testing::Test {
 protected:
  // The words are taken by value because the factory wants the address of a string that it could
  // change.
  QORISpecObject_var Write(QORUnicodeString words, const QORMathPoint2D& place) const {
    const QORISpecObject_var text =
        QORDrwSimpleTextFactory(scene.view).CreateFeatText(place.x, place.y, 1, 3.5, 1, &words, nullptr);
    text->Build();
    return text;
  }
  // The note is first written free at (30, 12), then tied by position and by orientation, and
  // built once more so that both ties take effect.
  QORISpecObject_var WriteBeside(const QORBaseUnknown_var& other) const {
    const QORISpecObject_var note = Write("2x", {30, 12});
    const QORIDrwAnnotation_var annotation = note;
    EXPECT_EQ(annotation->SetAssociativePosition(other, 0, 1, AssDefaultBehavior, AssLocalOffsets), S_OK);
    EXPECT_EQ(annotation->SetAssociativeOrientation(other, AssNearestPoint), S_OK);
    note->Build();
    return note;
  }
  // Where a reader of the other one finds the note, and how far that is turned for him.
  static std::vector<double> See(const QORISpecObject_var& note, const QORISpecObject_var& other) {
    // Works with the boxes as they are at this moment, so both annotations have to be up to date
    // before.
    const QORTextBox here{QORIDrwAnnotationComponent_var(note)}, there{QORIDrwAnnotationComponent_var(other)};
    const QORMathDirection2D along = there.right;
    const QORMathVector2D way = here.middle - there.middle;
    // The way between the middles is split into a part along the reading direction of the other
    // one and a part across it. If that one reads upwards, (0, 1), a way of (-3, 5) has 5 along
    // it. The third number is an angle in degrees without its sense.
    return {way * along, way * Turned(along), std::abs(along.GetAngleTo(here.right)) * QORRadianToDegree};
  }
  // One tolerance serves two lengths and an angle in degrees.
  static void ExpectSame(const std::vector<double>& seen, const std::vector<double>& before) {
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(seen[i], before[i], 0.3) << i;
  }

  const DimensionScene scene;
};

TEST_F(NotesBesideTest, StayWithATextThatIsLevelInATurnedView) {
  const QORISpecObject_var text = Write("Polished", {50, 20}), note = WriteBeside(text);
  const std::vector<double> before = See(note, text);
  EXPECT_NEAR(before[2], 0, 1e-6);
  // The angles are set one after the other, not added. Nothing is built in between, so the note
  // must be right at once.
  for (const double radians : {0.5, QORPIBY2}) {
    QORDftModelToolbox::FindMakeup(scene.view)->SetAngle(radians);
    ExpectSame(See(note, text), before);
  }
}

TEST_F(NotesBesideTest, TurnWithTheValueOfADimension) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {line}, {50, 20});
  length.dimension->GetValue()->SetValueReference(2);
  const QORISpecObject_var note = WriteBeside(length.feature);
  const std::vector<double> before = See(note, length.feature);
  // The line keeps its length, since 80 and 60 give 100 again. The value therefore reads the same
  // and its box keeps its size; only the slope changes.
  const double start[] = {0, 0}, end[] = {80, 60};
  QORSketchServices::SetLine(line, start, end);
  // The dimension has to be redrawn and the note has to follow it, which one update of the
  // container must achieve.
  QORUpdateContainer(scene.GetContainer());
  ExpectSame(See(note, length.feature), before);
}

// It keeps its angle in radians, which nobody else has to know.
TEST_F(NotesBesideTest, TurnWithABrokenAnnotation) {
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0});
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {line}, {50, 20});
  QORIDrwAnnBroken_var broken;
  ASSERT_EQ(QORDrwAnnBrokenFactory(scene.view).CreateBrokenAnnotationFromDimension(length.dimension, broken), S_OK);
  const QORISpecObject_var note = WriteBeside(broken);
  const QORIDftAnnotation_var forOthers = broken;
  // This interface takes degrees and adds them up, 60 + 30 = 90, while the broken annotation
  // answers with a quarter turn in radians.
  ASSERT_EQ(forOthers->SetOrientation(60), S_OK);
  ASSERT_EQ(forOthers->Rotate(30), S_OK);
  EXPECT_NEAR(broken->GetOrientation(), QORPIBY2, 1e-9);
  double degrees = 0;
  EXPECT_EQ(forOthers->GetOrientation(&degrees, DftOrientView), S_OK);
  EXPECT_NEAR(degrees, 90, 1e-9);

  note->Build();
  QORMathPoint2D place;
  QORIDrwAnnotation_var(note)->GetPosition(place.x, place.y);
  // The quarter turn about the origin takes (x, y) to (-y, x), and so the note from (30, 12) to
  // (-12, 30). Degrees mistaken for radians anywhere on the way would put it elsewhere.
  EXPECT_LT(place.DistanceTo({-12, 30}), 1e-6) << place.x << ", " << place.y;
  EXPECT_NEAR(QORIDrwAnnotation_var(note)->GetOrientation(), 90, 1e-6);
}

}  // namespace
