// What the begin point of a foreshortened line may follow, and how those who follow it hear of changes.
#include <gtest/gtest.h>

#include "host/features/path_object.h"
#include "library/QORAnnDimension.m/LocalInterfaces/Observables.h"
#include "tests/dimension_lines/test_dimension.h"

namespace {

class Follower : public QORImplements<QORIAnnObserver> {
  QOR_CLASS(Follower, QORIAnnObserver, QORImplementation)
 public:
  int heard = 0;
  QORAnnObserverUpdateStrategy* last = nullptr;
  QORIAnnModificationObservable_var leaves;  // as soon as it is told
  HRESULT Notify(QORAnnObserverUpdateStrategy* strategy) override {
    ++heard;
    last = strategy;
    if (leaves) leaves->RemoveObserver(this, strategy);
    return S_OK;
  }
};

class ReferenceTest : public testing::Test {
 protected:
  const Scene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {10, 0});
  void MoveLine() const {
    const double start[] = {0, 1}, end[] = {10, 1};
    QORSketchServices::SetLine(line, start, end);
  }
};

TEST_F(ReferenceTest, TellsEveryFollowerOfAChangeOnceAndThenForgetsThoseWhoLeft) {
  const QORIAnnModificationObservable_var observable = line;
  ASSERT_TRUE(observable);
  EXPECT_EQ(observable->NotifyObservers(), S_FALSE);
  const auto first = QORVar<Follower>::Adopt(new Follower), second = QORVar<Follower>::Adopt(new Follower);
  QORAnnObserverUpdateStrategy* immediate = QORAnnObserverUpdateStrategy::GetImmediate();
  QORAnnObserverUpdateStrategy* deferred = QORAnnObserverUpdateStrategy::GetDeferred();
  EXPECT_EQ(observable->AddObserver(first, immediate), S_OK);
  EXPECT_EQ(observable->AddObserver(second, deferred), S_OK);
  MoveLine();
  EXPECT_GE(first->heard, 1);
  EXPECT_EQ(first->heard, second->heard);
  EXPECT_EQ(first->last, immediate);
  EXPECT_EQ(second->last, deferred);

  const int before = first->heard;
  first->leaves = second->leaves = observable;
  EXPECT_EQ(observable->NotifyObservers(), S_OK);
  EXPECT_EQ(first->heard, before + 1);
  EXPECT_EQ(observable->NotifyObservers(), S_FALSE) << "both have left";
  EXPECT_EQ(observable->RemoveObserver(first, immediate), S_FALSE);
  first->leaves = second->leaves = nullptr;
}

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

TEST_F(ReferenceTest, AcceptsLinesAndPathsToAxes) {
  EXPECT_TRUE(QORIAnnForeshortenedBeginingPointReference_var(line));
  EXPECT_FALSE(QORIAnnForeshortenedBeginingPointReference_var(scene.Circle({0, 0}, 5)));
  const QORPathElement_var toLine = QORIPathAccess_var(line)->GetPath();
  EXPECT_FALSE(QORIAnnForeshortenedBeginingPointReference_var(toLine)) << "an ordinary line, reached by a path";
}

TEST_F(ReferenceTest, EditsTheLineThroughTheDimension) {
  const TestDimension::Made made = TestDimension::Make(scene, DrwDimRadius);
  const QORIAnnDimensionLineForeshortenedEditor_var editor = made.dimension;
  ASSERT_TRUE(editor);
  EXPECT_EQ(editor->SetForeshorten(1), S_OK);
  EXPECT_EQ(editor->SetBeginingPointReference(line), S_OK);
  EXPECT_EQ(editor->SetMoveBehavior(0), E_INVALIDARG);
  unsigned char flag = 0;
  EXPECT_EQ(editor->GetForeshorten(flag), S_OK);
  EXPECT_EQ(flag, 1);
  EXPECT_EQ(editor->Isolate(), S_OK);
  EXPECT_EQ(editor->HasBeginingPointReference(flag), S_OK);
  EXPECT_EQ(flag, 0);
}

}  // namespace
