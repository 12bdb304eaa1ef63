// Dimensions that are undone, copied, closed and loaded, moved and removed: they show what their geometry has, or are
// marked.
#include <gtest/gtest.h>

#include <random>

#include "host/features/copy_paste.h"
#include "interfaces/annotation.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "tests/dimension_model/scene.h"

namespace {

// A pure shift along y, so level lines stay level and keep their length.
void MoveUp(const QORISpecObject_var& line, double dy) {
  QORSketchServices::Transform(line, QORMathTransformation2D({}, {0, dy}));
}

// Two level lines that are 40 apart are the common ground. The tests change, delete, replace or
// copy them and then look at the dimension, mostly without an explicit update, because it has to
// follow by itself.
class DimensionLifeTest : public testing::Test {
 protected:
  // The order matters to the tests: lower is element 1 and upper is element 2 of the constraint.
  Dimension Measure() const { return scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, 10}); }
  // The value is compared without a tolerance, which suits the whole numbers by which the lines
  // are moved. A dimension that shows the right value but is still marked fails too.
  static void ExpectDrawn(const Dimension& dimension, double value) {
    EXPECT_EQ(dimension.GetValue(), value);
    EXPECT_EQ(dimension.CountPieces(), 3);
    EXPECT_FALSE(dimension.IsMarked());
  }
  // Meant for comparing before and after. The number itself says nothing, since the container also
  // holds the lines and whatever else the drawing brought.
  int CountMembers() const {
    QORListValQORBaseUnknown_var members;
    scene.GetContainer()->ListMembers("", members);
    return members.Size();
  }

  const DimensionScene scene;
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40});
};

TEST_F(DimensionLifeTest, GoesAlongWithUndoAndRedo) {
  const Dimension dimension = Measure();
  {
    // The step ends with the block. It has to be closed before Undo, so that the move is taken
    // back as one whole.
    const Step edit;
    MoveUp(upper, 15);
  }
  // 40 + 15, and nobody asked the dimension to update.
  ExpectDrawn(dimension, 55);
  QORUndoManager::Undo();
  ExpectDrawn(dimension, 40);
  QORUndoManager::Redo();
  ExpectDrawn(dimension, 55);

  {
    const Step deletion;
    QORDeleteFeature(upper);
  }
  EXPECT_TRUE(dimension.IsMarked());
  QORUndoManager::Undo();
  ExpectDrawn(dimension, 55);
  // The right value after the undo could be a mere leftover. Only a further move, 55 + 5 = 60,
  // shows that the dimension is tied to its line again.
  MoveUp(upper, 5);
  ExpectDrawn(dimension, 60);
}

// Whatever is done to it in between.
TEST_F(DimensionLifeTest, FollowsWhatWasGoneAndIsBack) {
  const QORISpecObject_var circle = scene.Circle({0, 0}, 10);
  // Doubles everything about the origin, and so the measured values as well: a distance of 40
  // becomes 80, a radius of 10 becomes 20.
  const QORMathTransformation2D twice({{2, 0}, {0, 2}}, {});
  struct Case {
    QORDrwDimType type;
    int constraint;
    std::vector<QORISpecObject_var> elements;
  };
  for (const Case& c : {Case{DrwDimDistance, CstDistance, {lower, upper}}, Case{DrwDimLength, CstLength, {lower}},
                        Case{DrwDimRadius, CstRadius, {circle}}}) {
    const Dimension dimension = scene.Measure(c.type, c.constraint, c.elements, {60, 20});
    // Each measured element is deleted in turn, and at last the constraint itself. A distance
    // therefore goes through three rounds, a length or a radius through two.
    std::vector<QORISpecObject_var> victims = c.elements;
    victims.push_back(dimension.dimension->GetDimCst());
    for (const QORISpecObject_var& victim : victims) {
      // The text is put together while the victim still exists, since it asks for its type.
      SCOPED_TRACE(testing::Message() << "dimension of type " << c.type << " without "
                                      << victim->GetType().ConvertToChar());
      // Read anew in each round, because the round before doubled the geometry: the distance
      // starts from 40, 80 and 160. The length finds its line already grown from 100 to 800 by the
      // three rounds of the distance.
      const double value = dimension.GetValue();
      {
        const Step deletion;
        QORDeleteFeature(victim);
      }
      EXPECT_TRUE(dimension.IsMarked());
      // An update, a build and a drag are what could wrongly clear the mark or compute a new value
      // while something is missing. The dimension must come through them marked and with its last
      // value.
      dimension.feature->Update(nullptr);
      dimension.model->Build();
      dimension.dimension->PositionFromPoint({70, 25}, DimMovesLineAndValue, DimSectorFromPoint);
      EXPECT_TRUE(dimension.IsMarked());
      EXPECT_EQ(dimension.GetValue(), value);

      QORUndoManager::Undo();
      EXPECT_FALSE(dimension.IsMarked());
      // Scaling after the undo proves that the ties are back: a dimension that only got its old
      // picture again would keep the old value.
      for (const QORISpecObject_var& element : c.elements) QORSketchServices::Transform(element, twice);
      EXPECT_NEAR(dimension.GetValue(), 2 * value, 1e-6);
    }
    QORDeleteFeature(dimension.feature);
  }
}

TEST_F(DimensionLifeTest, LetsGoOfAnElementThatWasReplaced) {
  const Dimension dimension = Measure();
  const QORISpecObject_var other = scene.Line({0, 70}, {80, 70});
  // Elements are counted from 1, so this puts the new line in the place of upper.
  ASSERT_EQ(QORICst_var(dimension.feature)->SetElement(2, other), S_OK);
  dimension.feature->Update(nullptr);
  // Were the dimension still tied to upper, this would mark it. It now measures from 0 to 70.
  QORDeleteFeature(upper);
  ExpectDrawn(dimension, 70);
  MoveUp(other, 5);
  ExpectDrawn(dimension, 75);
}

TEST_F(DimensionLifeTest, TakesItsConstraintWithIt) {
  QORDeleteFeature(Measure().feature);  // the first one brings the standard of the drawing
  // Counted after the first dimension came and went, so that what it left behind is in both
  // counts.
  const int before = CountMembers();
  const Dimension dimension = Measure();
  const QORISpecObject_var constraint = dimension.dimension->GetDimCst();
  {
    const Step deletion;
    QORDeleteFeature(dimension.feature);
  }
  // The handle outlives the object and tells that it is gone. The lines must stay, because the
  // dimension owns its constraint but not what it measures.
  EXPECT_TRUE(constraint->IsNull());
  EXPECT_FALSE(upper->IsNull());
  EXPECT_EQ(CountMembers(), before);
  QORUndoManager::Undo();
  // The undo revives dimension and constraint behind the same handles, and the move that follows
  // shows that they work together again.
  ExpectDrawn(dimension, 40);
  MoveUp(upper, 5);
  ExpectDrawn(dimension, 45);
}

TEST_F(DimensionLifeTest, FollowsItsElementsAgainOnceItsDrawingIsLoaded) {
  const Dimension dimension = Measure();
  QORDocument* document = QORILinkableObject_var(scene.drawing)->GetDocument();
  document->Close();
  document->Load();
  QORListValQORBaseUnknown_var lines, dimensions;
  scene.GetContainer()->ListMembers("IDMLine2D", lines);
  scene.GetContainer()->ListMembers("QORIDrwDimDimension", dimensions);
  ASSERT_EQ(dimensions.Size(), 1);
  // The dimension is found anew in the loaded container, where lists count from 1. The three
  // members are different interfaces of the same object.
  const Dimension loaded{dimensions[1], dimensions[1], dimensions[1]};
  ExpectDrawn(loaded, 40);
  // The handle from before the closing still reaches the line after the loading, and the loaded
  // dimension follows it: 40 + 5.
  MoveUp(upper, 5);
  ExpectDrawn(loaded, 45);
}

TEST_F(DimensionLifeTest, MovesWithWhatItMeasures) {
  const Dimension dimension = Measure();
  const QORMathTransformation2D turn = QORMathTransformation2D::Rotation({0, 0}, QORPIBY2);
  const QORIMove2D_var movable = dimension.feature;
  // The move is bracketed by BeforeMove and AfterMove. In between the lines turn first and the
  // dimension is then told the same motion, so that its own layout turns with them.
  EXPECT_EQ(movable->BeforeMove(), S_OK);
  for (const QORISpecObject_var& line : {lower, upper}) QORSketchServices::Transform(line, turn);
  movable->Move(turn);
  EXPECT_EQ(movable->AfterMove(), S_OK);
  ExpectDrawn(dimension, 40);
  // A quarter turn takes (x, y) to (-y, x): the ends (120, 0) and (120, 40) arrive at (0, 120) and
  // (-40, 120).
  EXPECT_LT(dimension.GetEnds().first.DistanceTo({0, 120}), 1e-6);
  EXPECT_LT(dimension.GetEnds().second.DistanceTo({-40, 120}), 1e-6);
  // A shift by nothing, which touches the line without changing what is measured.
  MoveUp(lower, 0);
  // The lines are upright now, at x = 0 and x = -40, so a shift to the left widens the distance to
  // 45.
  QORSketchServices::Transform(upper, QORMathTransformation2D({}, {-5, 0}));
  ExpectDrawn(dimension, 45);
}

TEST_F(DimensionLifeTest, ACopyMeasuresWhatWasCopiedWithIt) {
  const Dimension dimension = Measure();
  // The pasted list keeps this order: 2 is the copy of upper and 4 that of the dimension.
  ASSERT_EQ(QORClipboard::Copy({lower, upper, dimension.dimension->GetDimCst(), dimension.feature}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(scene.view);
  ASSERT_EQ(pasted.Size(), 4);
  const Dimension copy{pasted[4], pasted[4], pasted[4]};
  copy.feature->Update(nullptr);
  ExpectDrawn(copy, 40);
  MoveUp(pasted[2], 5);
  ExpectDrawn(copy, 45);
  // The original must not notice that the copied line moved.
  ExpectDrawn(dimension, 40);
}

TEST_F(DimensionLifeTest, ACopyInAnotherDrawingLetsGoOfWhatStaysBehind) {
  const Dimension dimension = Measure();
  const Scene other;
  // Only the dimension is copied; its lines stay in the first drawing. The copy still has to have
  // a constraint, one that lives in the new container, and it keeps the value 40.
  ASSERT_EQ(QORClipboard::Copy({dimension.feature}), S_OK);
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(other.view);
  ASSERT_EQ(pasted.Size(), 1);
  const Dimension copy{pasted[1], pasted[1], pasted[1]};
  const QORISpecObject_var constraint = copy.dimension->GetDimCst();
  EXPECT_EQ(constraint->GetFeatContainer(), other.GetContainer());
  EXPECT_EQ(copy.GetValue(), 40);
}

TEST_F(DimensionLifeTest, NeverShowsAnotherValueThanItsGeometryHas) {
  // The seed is fixed, so that a failure can be met again.
  std::mt19937 random(7);
  // Gives 0 to count - 1, so count must be positive.
  const auto upTo = [&](int count) { return static_cast<int>(random() % count); };
  const Dimension dimension = Measure();
  // The lines only ever move along y here, so the heights of their start points are enough to know
  // the distance. The sign is dropped, because lower may climb above upper. A marked dimension
  // admits that it is not up to date and may show anything.
  const auto check = [&] {
    QORMathPoint2D first, second;
    QORI2DLine_var(lower)->GetStartPoint(&first.x);
    QORI2DLine_var(upper)->GetStartPoint(&second.x);
    if (dimension.IsMarked()) return;
    EXPECT_NEAR(dimension.GetValue(), std::abs(second.y - first.y), 1e-6);
  };
  for (int i = 0; i < 300; ++i) {
    SCOPED_TRACE(i);
    // Of the five equally likely numbers two move a line, and one each drags the dimension, undoes
    // and redoes.
    switch (upTo(5)) {
      case 0:
      case 1: {
        const Step edit;
        // Either line moves by -10 to 9, where 0 is possible as well.
        MoveUp(upTo(2) ? lower : upper, upTo(20) - 10);
        break;
      }
      case 2: {
        const Step drag;
        dimension.dimension->PositionFromPoint({100.0 + upTo(50), 10.0 + upTo(20)}, DimMovesLineAndValue,
                                               DimSectorFromPoint);
        break;
      }
      case 3:
        QORUndoManager::Undo();
        break;
      default:
        QORUndoManager::Redo();
    }
    check();
  }
}

// 50 mm of a line that is 100 long, between two points on it.
TEST(DimensionRemoval, LeavesADimensionThatStaysAsItWas) {
  const DimensionScene scene;
  const auto point = [&scene](double x) {
    const double place[] = {x, 0};
    return QORI2DWFFactory_var(scene.view)->CreatePoint(place);
  };
  // The list below holds bare pointers, so this vector owns the selections and must live until the
  // dimension is created.
  std::vector<std::unique_ptr<QORAnnSelection>> owner;
  QORListPtrQORAnnSelection selections;
  // The line comes first and the two points that limit the length after it, each with the x at
  // which it is picked.
  for (const auto& [element, x] :
       {std::pair(scene.Line({0, 0}, {100, 0}), 50.0), {point(20), 20.0}, {point(70), 70.0}}) {
    const QORMathPoint2D pick(x, 0);
    owner.push_back(std::make_unique<QORAnnSelection>(scene.view, element, nullptr, &pick, AnnPickElement,
                                                      QORAnnConfiguration::AnnGvqConfig));
    selections.Append(owner.back().get());
  }
  const double place[] = {50, 20};
  const QORIDrwDimDimension_var length =
      QORDrwDimFactory(scene.view)
          .CreateDrwDimension(DrwDimLength, selections, place, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
                              QORDrwDimFactory::Associative, 0, false);
  ASSERT_TRUE(length);
  // 70 - 20 = 50, and not the 100 of the whole line.
  ASSERT_NEAR(length->GetValue()->GetValue(), 50, 1e-9);

  LifeCycleObject_var(length)->remove(0);
  ASSERT_FALSE(length->IsNull()) << "only its group lets it go";
  // Forces a real update. A dimension that had lost its points in the attempt would no longer come
  // to 50.
  QORISpecObject_var(length)->SetUpToDate(0);
  QORUpdateContainer(scene.GetContainer());
  EXPECT_NEAR(length->GetValue()->GetValue(), 50, 1e-9) << "it is still on the sheet";
}

}  // namespace
