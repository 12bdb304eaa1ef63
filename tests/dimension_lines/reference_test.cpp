// What the begin point of a foreshortened line may follow, and how those who follow it hear of changes.
#include <gtest/gtest.h>

#include <cmath>
#include <memory>

#include "host/features/copy_paste.h"
#include "host/features/path_object.h"
#include "host/part/brep_access.h"
#include "interfaces/connector.h"
#include "library/QORAnnDimension.m/LocalInterfaces/Observables.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwForshortenServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "tests/dimension_lines/bare_dimension.h"
#include "tests/dimension_model/scene.h"
#include "tests/views/plate.h"

namespace {

// Counts what it is told and keeps the strategy it was told with, so a test can compare both with
// its registration. With leaves set it unregisters from inside Notify, which means the
// observable's list shrinks while NotifyObservers is still walking it.
class Follower : public QORImplements<QORIAnnObserver> {
  QOR_CLASS(Follower, QORIAnnObserver, QORImplementation)
 public:
  int heard = 0;
  QORAnnObserverUpdateStrategy* last = nullptr;
  QORIAnnModificationObservable_var leaves;  // as soon as it is told
  HRESULT Notify(QORAnnObserverUpdateStrategy* strategy) override {
    ++heard;
    last = strategy;
    // The strategy goes along because AddObserver took the observer and the strategy together.
    if (leaves) leaves->RemoveObserver(this, strategy);
    return S_OK;
  }
};

class ReferenceTest : public testing::Test {
 protected:
  // Declared before line, whose initialiser draws in it. Members are built in this order and
  // destroyed in the reverse one, so the scene also outlives the handle.
  const Scene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  // Lifts both ends from y = 0 to y = 1. The places are absolute, so a second call in the same
  // test would set the line where it already is.
  void MoveLine() const {
    const double start[] = {0, 1}, end[] = {10, 1};
    QORSketchServices::SetLine(line, start, end);
  }
};

// Follows one registration from start to end: nobody listens, two followers with different
// strategies hear an edit, both leave during a notification, and nobody listens again.
TEST_F(ReferenceTest, TellsEveryFollowerOfAChangeOnceAndThenForgetsThoseWhoLeft) {
  const QORIAnnModificationObservable_var observable = line;
  ASSERT_TRUE(observable);
  // With no observer registered, the call answers S_FALSE, and S_OK once somebody has been told.
  EXPECT_EQ(observable->NotifyObservers(), S_FALSE);
  const auto first = QORVar<Follower>::Adopt(new Follower), second = QORVar<Follower>::Adopt(new Follower);
  QORAnnObserverUpdateStrategy* immediate = QORAnnObserverUpdateStrategy::GetImmediate();
  QORAnnObserverUpdateStrategy* deferred = QORAnnObserverUpdateStrategy::GetDeferred();
  EXPECT_EQ(observable->AddObserver(first, immediate), S_OK);
  EXPECT_EQ(observable->AddObserver(second, deferred), S_OK);
  MoveLine();
  // One edit may set off more than one notification, so the exact number is left open. What
  // matters is that both followers hear equally often.
  EXPECT_GE(first->heard, 1);
  EXPECT_EQ(first->heard, second->heard);
  EXPECT_EQ(first->last, immediate);
  EXPECT_EQ(second->last, deferred);

  // Taken after the move, so that the explicit notification below can be counted exactly.
  const int before = first->heard;
  // From here on each follower removes itself as soon as it hears something. The first one leaves
  // before the walk is over, and the second must still be told.
  first->leaves = second->leaves = observable;
  EXPECT_EQ(observable->NotifyObservers(), S_OK);
  EXPECT_EQ(first->heard, before + 1);
  EXPECT_EQ(observable->NotifyObservers(), S_FALSE) << "both have left";
  // Removing an observer that has already gone is answered with S_FALSE and is not an error.
  EXPECT_EQ(observable->RemoveObserver(first, immediate), S_FALSE);
  // Clears the handles, so that the followers no longer refer to the line they have left.
  first->leaves = second->leaves = nullptr;
}

// Deletion is observed through an interface of its own. A follower registered there hears nothing
// of an edit, hence 0 after the move and exactly 1 after the deletion.
TEST_F(ReferenceTest, TellsFollowersWhenItIsDeleted) {
  const QORIAnnDeletionObservable_var deletion = line;
  ASSERT_TRUE(deletion);
  const auto follower = QORVar<Follower>::Adopt(new Follower);
  deletion->AddObserver(follower, QORAnnObserverUpdateStrategy::GetDeferred());
  MoveLine();
  EXPECT_EQ(follower->heard, 0);
  QORDeleteFeature(line);
  EXPECT_EQ(follower->heard, 1);
}

// Whether something can be followed is asked by converting it to the reference interface, which
// leaves an empty handle when it can't. The line itself converts; a circle doesn't, nor does a
// path that ends on an ordinary line.
TEST_F(ReferenceTest, AcceptsLinesAndPathsToAxes) {
  EXPECT_TRUE(QORIAnnForeshortenedBeginingPointReference_var(line));
  EXPECT_FALSE(QORIAnnForeshortenedBeginingPointReference_var(scene.Circle({0, 0}, 5)));
  const QORPathElement_var toLine = QORIPathAccess_var(line)->GetPath();
  EXPECT_FALSE(QORIAnnForeshortenedBeginingPointReference_var(toLine)) << "an ordinary line, reached by a path";

  const QORISpecObject_var axis = scene.Add("DrwAxisLine");
  // Two points, (50, -200) and (50, 200), make a vertical axis at x = 50.
  QORFields(axis).SetReals("Data", {50, -200, 50, 200});
  const BareDimension made = BareDimension::Make(scene, DrwDimRadius);
  const QORIAnnDimensionLineForeshortened_var foreshortened = made.line;
  // The line is foreshortened first, then given its reference, the same order as in the other
  // tests here.
  foreshortened->SetForeshortened(1);
  EXPECT_EQ(foreshortened->SetBeginingPointReference(QORIPathAccess_var(axis)->GetPath()), S_OK);
  QORAnn2DGeometry* geometry = nullptr;
  EXPECT_EQ(foreshortened->GetBeginingPointReferenceGeometry(geometry), S_OK);
  // The geometry comes back through a raw pointer that the caller must delete. Taking it over
  // before the check frees it on either outcome.
  const std::unique_ptr<QORAnn2DGeometry> owned(geometry);
  EXPECT_TRUE(geometry && geometry->GetGeometryType() == d2Line);
}

// The editor is obtained from the dimension and not from its line, so these calls show that the
// dimension passes them on to the line.
TEST_F(ReferenceTest, EditsTheLineThroughTheDimension) {
  const BareDimension made = BareDimension::Make(scene, DrwDimRadius);
  const QORIAnnDimensionLineForeshortenedEditor_var editor = made.dimension;
  ASSERT_TRUE(editor);
  EXPECT_EQ(editor->SetForeshorten(1), S_OK);
  EXPECT_EQ(editor->SetBeginingPointReference(line), S_OK);
  // Behaviour 0 is refused with E_INVALIDARG, while the tests below set 2 and get S_OK.
  EXPECT_EQ(editor->SetMoveBehavior(0), E_INVALIDARG);
  unsigned char flag = 0;
  EXPECT_EQ(editor->GetForeshorten(flag), S_OK);
  EXPECT_EQ(flag, 1);
  EXPECT_EQ(editor->Isolate(), S_OK);
  // The flag still holds 1 from the query above, so the 0 expected next proves that this call
  // wrote to it.
  EXPECT_EQ(editor->HasBeginingPointReference(flag), S_OK);
  EXPECT_EQ(flag, 0);
}

// The position is given beside the axis, at (51, 80), before the axis becomes the reference.
// Following the line x = 50 then pulls the point across to (50, 80), its foot on that line.
TEST(ForeshortenedReferenceTest, BeginsOnTheLineThatItFollows) {
  const DimensionScene scene;
  const QORISpecObject_var axis = scene.Line({50, -200}, {50, 200});
  const Dimension radius = scene.Measure(DrwDimRadius, CstRadius, {scene.Circle({50, 50}, 100)}, {110, 110});
  const QORIAnnDimensionLineForeshortenedEditor_var editor = radius.dimension;
  EXPECT_EQ(editor->SetForeshorten(1), S_OK);
  EXPECT_EQ(editor->SetMoveBehavior(2), S_OK);
  EXPECT_EQ(editor->SetBeginingPointReferencePosition({51, 80}), S_OK);
  EXPECT_EQ(editor->SetBeginingPointReference(axis), S_OK);
  QORMathPoint2D begin;
  EXPECT_EQ(editor->GetCenterPoint(begin), S_OK);
  EXPECT_LT(begin.DistanceTo({50, 80}), 1e-9);
  EXPECT_FALSE(radius.IsMarked());
  // Moves the axis to x = 60 while the begin point stays at x = 50. The test asks for no update
  // itself, so the mark has to come from the edit of the axis.
  QORSketchServices::Transform(axis, QORMathTransformation2D({}, {10, 0}));
  EXPECT_TRUE(radius.IsMarked()) << "the centre isn't on the line any longer";
  // Back at x = 50 the axis runs through the begin point again, and the mark must go away by the
  // same route.
  QORSketchServices::Transform(axis, QORMathTransformation2D({}, {-10, 0}));
  EXPECT_FALSE(radius.IsMarked());
}

// Undo has to restore the link as well as the objects: after it, an edit of the axis must reach
// the dimension again.
TEST(ForeshortenedReferenceTest, IsFollowedAgainAfterUndo) {
  const DimensionScene scene;
  const QORISpecObject_var axis = scene.Line({50, -200}, {50, 200});
  const Dimension radius = scene.Measure(DrwDimRadius, CstRadius, {scene.Circle({50, 50}, 100)}, {110, 110});
  const QORIAnnDimensionLineForeshortenedEditor_var editor = radius.dimension;
  editor->SetForeshorten(1);
  editor->SetMoveBehavior(2);
  editor->SetBeginingPointReferencePosition({50, 80});
  editor->SetBeginingPointReference(axis);
  // Both passes work on the same scene. The first takes the link away with Isolate, the second
  // deletes the axis, and the second relies on the first having left everything as it was.
  for (const bool isDeleted : {false, true}) {
    {
      // The inner braces end the step before Undo is called, so that the edit is complete by then.
      const Step step;
      if (isDeleted)
        QORDeleteFeature(axis);
      else
        editor->Isolate();
    }
    ASSERT_EQ(QORUndoManager::Undo(), S_OK);
    QORSketchServices::Transform(axis, QORMathTransformation2D({}, {10, 0}));
    EXPECT_TRUE(radius.IsMarked()) << isDeleted;
    // Besides checking that the mark clears, this brings the axis back to x = 50, where the next
    // pass expects it.
    QORSketchServices::Transform(axis, QORMathTransformation2D({}, {-10, 0}));
    EXPECT_FALSE(radius.IsMarked()) << isDeleted;
  }
}

// The begin point has moved along with the axis. Whatever takes the axis away, it stays where it is drawn.
TEST(ForeshortenedReferenceTest, StaysWhenWhatItFollowedIsGone) {
  enum Way { Isolated, Deleted, CopiedAlone };
  // Each way gets a scene of its own, since each ends with the axis cut off from the dimension.
  for (const Way way : {Isolated, Deleted, CopiedAlone}) {
    SCOPED_TRACE(way);
    const DimensionScene scene;
    const QORISpecObject_var axis = scene.Line({50, -200}, {50, 200}), circle = scene.Circle({50, 50}, 100);
    const Dimension radius = scene.Measure(DrwDimRadius, CstRadius, {circle}, {110, 110});
    QORIAnnDimensionLineForeshortenedEditor_var editor = radius.dimension;
    editor->SetForeshorten(1);
    editor->SetMoveBehavior(2);
    editor->SetBeginingPointReferencePosition({50, 80});
    editor->SetBeginingPointReference(axis);
    // Axis and circle move together by 300, so the begin point goes from (50, 80) to (350, 80).
    // That tells the drawn place apart from the position first set, which a lost link could fall
    // back to.
    for (const QORISpecObject_var& element : {axis, circle})
      QORSketchServices::Transform(element, QORMathTransformation2D({}, {300, 0}));
    if (way == Isolated) editor->Isolate();
    if (way == Deleted) QORDeleteFeature(axis);
    if (way == CopiedAlone) {
      // The radius is copied without the axis, so the pasted dimension has nothing to follow.
      QORClipboard::Copy({radius.feature});
      // Emptied first, so that the assertion below fails if no dimension was pasted instead of
      // passing on the original.
      editor = nullptr;
      for (const QORBaseUnknown_var& copy : QORClipboard::Paste(scene.view))
        if (QORIDrwDimDimension_var(copy)) editor = copy;
      ASSERT_TRUE(editor);
    }
    const QORISpecObject_var feature = editor;
    // Marking the feature as out of date before the update makes it build anew, now without its
    // reference.
    feature->SetUpToDate(0);
    feature->Update(nullptr);
    QORMathPoint2D begin;
    // Starts at 1, so that a call which leaves it alone can't pass for the expected 0.
    unsigned char has = 1;
    EXPECT_EQ(editor->HasBeginingPointReference(has), S_OK);
    EXPECT_EQ(has, 0);
    EXPECT_EQ(editor->GetCenterPoint(begin), S_OK);
    EXPECT_LT(begin.DistanceTo({350, 80}), 1e-9) << begin.x << " " << begin.y;
  }
}

// Only a radius has a centre that may stand elsewhere. An angle would open from another vertex.
TEST(ForeshortenedReferenceTest, LeavesOtherDimensionsAsTheyAre) {
  const DimensionScene scene;
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), slanting = scene.Line({0, 0}, {50, 50});
  const Dimension angle = scene.Measure(DrwDimAngle, CstAngle, {lower, slanting}, {60, 20});
  const auto ends = angle.GetEnds();
  const QORIAnnDimensionLineForeshortenedEditor_var editor = angle.dimension;
  // Switches foreshortening on and then off again. Neither may move the ends, which were recorded
  // before the first switch.
  for (const unsigned char flag : {1, 0}) {
    editor->SetForeshorten(flag);
    // Builds twice, because a change that feeds on its own result might show itself in the second
    // build.
    for (int i = 0; i < 2; ++i) {
      angle.feature->SetUpToDate(0);
      angle.feature->Update(nullptr);
    }
    EXPECT_FALSE(angle.IsMarked());
    EXPECT_LT(angle.GetEnds().first.DistanceTo(ends.first), 1e-9);
    EXPECT_LT(angle.GetEnds().second.DistanceTo(ends.second), 1e-9);
  }
}

// Seen from above, a wall of the plate is a line. Through a connector the begin point follows it.
TEST(PartReferenceTest, FollowsAFaceOfThePart) {
  const Plate plate;
  Sheet sheet;
  sheet.view = sheet.Show(plate.GetRoot(), Sheet::Top());
  const BareDimension made = BareDimension::Make(sheet, DrwDimRadius);
  const QORIAnnDimensionLineForeshortened_var line = made.line;
  line->SetForeshortened(1);
  line->SetMoveBehavior(2);
  // Finds the wall whose normal runs mainly along x and whose plane has its origin at the given x,
  // within 1e-6. The holes drop out because their walls are no planes. If nothing matches, the
  // handle is empty, and the assertion on the wall catches that.
  const auto find = [&](double x) {
    const QORListValQORBaseUnknown_var faces = plate.GetBody()->ListFaces();
    for (const QORCell_var face : faces)
      if (const QORPlane_var plane = face->GetGeometry(); plane && std::abs(plane->GetPlane().GetNormal().x) > 0.5 &&
                                                          std::abs(plane->GetPlane().GetOrigin().x - x) < 1e-6)
        return QORBRepDecodeCellInBody(face, plate.GetBody());
    return QORIBRepAccess_var();
  };
  const QORIBRepAccess_var wall = find(100);
  ASSERT_TRUE(wall);
  line->SetBeginingPoint({100, 20});
  QORIDrwDimDimensionMdl_var(made.dimension)->RelinkConstraint(DrwOriginBuild);  // as each build does
  ASSERT_EQ(line->SetBeginingPointReference(wall), S_OK);
  EXPECT_TRUE(QORIDrwSubscriber_var(made.dimension)->IsConnected());

  // Gives the distance of the shown line from the origin. For a wall seen as the vertical line x =
  // 100 that is 100. A distance is never negative, so -1 stands for no geometry or no line. Both
  // the geometry and the line taken from it are owned here and freed on return.
  const auto getPlace = [&] {
    QORAnn2DGeometry* geometry = nullptr;
    EXPECT_EQ(line->GetBeginingPointReferenceGeometry(geometry), S_OK);
    const std::unique_ptr<QORAnn2DGeometry> owned(geometry);
    const std::unique_ptr<QORAnnLine2D> shown(geometry ? geometry->AsLine() : nullptr);
    return shown ? shown->DistanceWithPoint({0, 0}) : -1.0;
  };
  EXPECT_NEAR(getPlace(), 100, 1e-6);
  // The right-hand corners now lie at x = 120, so the wall that was found at 100 moves there. The
  // reference isn't set again: the same connector has to find the wall in its new place.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 120, 0, 1, 120, 60, 1, 0, 60});
  Sheet::Update(sheet.view);
  EXPECT_NEAR(getPlace(), 120, 1e-6);

  QORBaseUnknown_var connector;
  QORDrwForshortenServices::GetBeginingPointReference(made.dimension, connector);
  EXPECT_TRUE(QORIDrwConnector_var(connector));
  // The connector is fetched before the removal, so that the handle is still there to ask whether
  // its object has gone.
  EXPECT_EQ(line->RemoveBeginingPointReference(), S_OK);
  EXPECT_TRUE(connector->IsNull()) << "it served the dimension alone";
}

}  // namespace
