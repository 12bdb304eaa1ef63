// Systems that are copied and pasted, by themselves or with their members.
#include <cmath>

#include "host/features/copy_paste.h"
#include "host/features/parts.h"
#include "host/features/undo.h"
#include "tests/dimension_extensions/look.h"
#include "tests/dimension_system/scene.h"

namespace {

// Sets up one stacked system of three dimensions, together with the places it can be pasted into:
// its own view, a second view on the same sheet, and a view of another scene. The tests copy the
// system, its members or the sheet around it through the clipboard, then compare the pasted
// members with the originals by index. The fields depend on each other in the order of their
// declaration, since the dimensions read the posts and the system reads the dimensions.
class DimensionSystemCopiesTest : public DimensionSystemScene {
 protected:
  // Returns the first object that converts to a dimension system, or null, which tests take to
  // mean that no system was pasted.
  static QORBaseUnknown_var FindSystem(const QORListValQORBaseUnknown_var& objects) {
    for (const QORBaseUnknown_var& object : objects)
      if (QORIDrwDimSystem_var(object)) return object;
    return nullptr;
  }
  // A failed copy is recorded, but the paste still runs. Whatever else was pasted is dropped, so
  // tests that need the whole list call the clipboard themselves.
  static QORBaseUnknown_var Paste(const QORListValQORBaseUnknown_var& objects, const QORIView_var& target) {
    EXPECT_EQ(QORClipboard::Copy(objects), S_OK);
    return FindSystem(QORClipboard::Paste(target));
  }
  // The container asked is that of scene, also where a test pastes into other.
  int CountMembers() const {
    QORListValQORBaseUnknown_var members;
    scene.GetContainer()->ListMembers("", members);
    return members.Size();
  }

  const std::vector<Post> posts = {Stand(0), Stand(30), Stand(70), Stand(120)};
  // All three begin at the first post, so the values are 30, 70 and 120 in this order, and tests
  // rely on these indices.
  const std::vector<Dimension> dimensions = {Measure(posts[0], posts[1], 20), Measure(posts[0], posts[2], 30),
                                             Measure(posts[0], posts[3], 40)};
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, dimensions);
  const QORIView_var secondView = QORDrawingServices::NewView(scene.sheet, ViewSketched, "Second view");
  const Scene other;
};

TEST_F(DimensionSystemCopiesTest, LookLikeTheirOriginal) {
  std::vector<std::vector<double>> looks;
  // Taken before the first paste, so that copies and originals are held against the same numbers.
  for (const Dimension& member : dimensions) looks.push_back(GetLook(member));
  for (const QORIView_var& target : {scene.view, secondView, other.view}) {
    SCOPED_TRACE(QORISpecObject_var(target)->GetName().ConvertToChar());
    // Deleting the copied system further down must bring the count back to this, which shows that
    // its members go with it.
    const int before = CountMembers();
    const QORISpecObject_var copy = Paste({system}, target);
    ASSERT_TRUE(copy);
    const std::vector<Dimension> members = ListMembers(copy);
    ASSERT_EQ(members.size(), 3u);
    for (int i = 0; i < 3; ++i) {
      EXPECT_EQ(members[i].dimension->GetView(), target);
      ExpectLook(members[i], looks[i]);
      QORBaseUnknown_var found;
      // The pasted members have to name the pasted system as theirs, not the one they were copied
      // from.
      EXPECT_EQ(QORIDftElementInSystem_var(members[i].feature)->GetSystem(found.Receive()), S_OK);
      EXPECT_EQ(found, copy);
    }

    // Only in their own view do they measure the posts.
    const QORMathTransformation2D aside({}, {5, 0});
    QORSketchServices::Transform(posts[3].line, aside);
    // The post at 120 has moved by 5. A copy in the view of the posts follows it to 125, while
    // copies elsewhere keep 120.
    EXPECT_NEAR(members[2].GetValue(), target == scene.view ? 125 : 120, 1e-6);
    // The post has to go back, because the originals are compared with their first look below and
    // the next target expects 120 again.
    QORSketchServices::Transform(posts[3].line, aside.Inverse());
    QORDeleteFeature(copy);
    EXPECT_EQ(CountMembers(), before);
    for (int i = 0; i < 3; ++i) ExpectLook(dimensions[i], looks[i]);
  }
}

TEST_F(DimensionSystemCopiesTest, LeaveAMemberWhereItWasPutAside) {
  const Dimension& aside = dimensions[1];
  aside.dimension->MoveDimensionLine({30, 75}, DimSectorKept);
  QORUpdateContainer(scene.GetContainer());
  // Without this the test could pass for a member that its system had pulled back into the row
  // before it was copied.
  ASSERT_NEAR(GetHeight(aside), 75, 1e-6);
  QORListValQORBaseUnknown_var drawn;
  for (const Post& post : posts) drawn.Append(post.line);
  drawn.Append(system);
  // Two cases paste the posts and the system into a view, the third pastes the whole sheet into
  // the drawing.
  const struct {
    QORListValQORBaseUnknown_var copied;
    QORBaseUnknown_var target;
  } cases[] = {{drawn, secondView}, {drawn, other.view}, {{scene.sheet}, scene.drawing}};
  for (const auto& [copied, target] : cases) {
    SCOPED_TRACE(QORISpecObject_var(target)->GetName().ConvertToChar());
    ASSERT_EQ(QORClipboard::Copy(copied), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(target);
    // The next step reads pasted[1], so an empty list has to end the test here.
    ASSERT_GT(pasted.Size(), 0);
    QORListValQORBaseUnknown_var systems = pasted;
    // A pasted sheet holds the system inside it, so the list is emptied and filled with the
    // systems found among the parts of the sheet.
    if (const QORISheet_var sheet = pasted[1]) {
      systems = {};
      QORListParts(sheet, "QORIDrwDimSystem", systems);
    }
    // The height has to outlast an update, not just the paste.
    for (const QORIContainer_var& each : {scene.GetContainer(), other.GetContainer()}) QORUpdateContainer(each);
    const std::vector<Dimension> members = ListMembers(FindSystem(systems));
    ASSERT_EQ(members.size(), 3u);
    EXPECT_NEAR(GetHeight(members[1]), 75, 1e-6);
  }
}

TEST_F(DimensionSystemCopiesTest, HaveTheirLinesAsFarApartOnPaperWhereTheViewHasAnotherScale) {
  constexpr double scale = 0.5, onPaper = 8;
  QORIDftViewMakeUp_var(secondView)->SetScale(scale);
  const std::vector<Dimension> members = ListMembers(Paste({system}, secondView));
  ASSERT_EQ(members.size(), 3u);
  for (int i = 1; i < 3; ++i)
    EXPECT_NEAR(members[i].GetEnds().first.y - members[i - 1].GetEnds().first.y, onPaper / scale, 1e-6);
}

TEST_F(DimensionSystemCopiesTest, ComeWithAllMembersButTheFirst) {
  const struct {
    std::vector<int> selected;
    bool isSystemCopied;
  } cases[] = {{{0, 1, 2}, true}, {{1, 2}, true}, {{0, 1}, false}, {{2}, false}};
  // The system comes along when the second and third members are both selected. With {1, 2} the
  // copy still has three members, so the first one is added; {0, 1} lacks the third and gives
  // none.
  for (const auto& [selected, isSystemCopied] : cases) {
    QORListValQORBaseUnknown_var objects;
    for (const int i : selected) objects.Append(dimensions[i].feature);
    SCOPED_TRACE(testing::Message() << selected.front() << " to " << selected.back());
    const int before = CountMembers();
    ASSERT_EQ(QORClipboard::Copy(objects), S_OK);
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(scene.view);
    const QORBaseUnknown_var copy = FindSystem(pasted);
    EXPECT_EQ(copy != nullptr, isSystemCopied);
    EXPECT_EQ(copy ? ListMembers(copy).size() : 0, isSystemCopied ? 3u : 0u);
    // An object may be gone by the time the loop reaches it, so IsNull is asked before it is used.
    // The system is deleted after this loop.
    for (const QORBaseUnknown_var& object : pasted)
      if (!object->GetImpl()->IsNull() && QORIDrwAnnotation_var(object)) QORDeleteFeature(object);
    if (copy) QORDeleteFeature(copy);
    EXPECT_EQ(CountMembers(), before);
    for (const Dimension& member : dimensions) {
      // Updated once the copies are gone: an original that had shared its constraint with a copy
      // would now lack it or be marked.
      member.feature->Update(nullptr);
      EXPECT_TRUE(member.dimension->GetDimCst());
      EXPECT_FALSE(member.IsMarked()) << "what a copy had was its own";
    }
  }
}

// The second member runs from a low point to a high one: by itself it would measure 50 between them.
TEST_F(DimensionSystemCopiesTest, OfOneMemberSayWhatItSays) {
  // CreatePoint gets the address of x and finds y right behind it.
  const auto point = [this](const QORMathPoint2D& place) {
    return QORI2DWFFactory_var(scene.view)->CreatePoint(&place.x);
  };
  // The middle pair lies 40 across and 30 up, hence the direct distance of 50.
  const QORISpecObject_var points[] = {point({0, 100}), point({30, 100}), point({70, 130}), point({90, 130})};
  for (const double turn : {0.0, 30.0}) {
    SCOPED_TRACE(turn);
    const auto measure = [&](int start) {
      return scene.Measure(DrwDimDistance, CstDistance, {points[start], points[start + 1]}, {15, 150});
    };
    const Dimension first = measure(0), second = measure(1), third = measure(2);
    // Just the first dimension gets the turned direction; the second takes it over as a member of
    // the chain.
    first.model->SetModesAndOrientation(DrwDimDirectionMeasure, DrwDimDirectionRep, nullptr, turn);
    first.feature->Update(nullptr);
    const QORIDrwDimSystem_var chain = MakeSystem(DimSystemChained, {first, second, third});
    // The step of 40 and 30 projected onto the direction: 40 at 0 degrees, and about 34.64 + 15 =
    // 49.64 at 30 degrees.
    const double value = 40 * std::cos(turn * QORDegreeToRadian) + 30 * std::sin(turn * QORDegreeToRadian);
    ASSERT_NEAR(second.GetValue(), value, 1e-6);
    const auto [start, end] = second.GetEnds();

    for (const QORIView_var& target : {scene.view, secondView}) {
      ASSERT_EQ(QORClipboard::Copy({second.feature}), S_OK);
      int copies = 0;
      for (const QORIDrwDimDimension_var pasted : QORClipboard::Paste(target)) {
        if (!pasted) continue;  // its constraint
        ++copies;
        const Dimension copy = {pasted, pasted, pasted};
        EXPECT_NEAR(copy.GetValue(), value, 1e-6);
        EXPECT_FALSE(copy.IsMarked());
        // A cross product of zero means that the copy's line runs parallel to that of the
        // original.
        EXPECT_NEAR(Cross(copy.GetEnds().second - copy.GetEnds().first, end - start), 0, 1e-6);
        EXPECT_FALSE(QORIProperty_var(copy.feature)->HasProperty("DirectionOfOriginalSystem"));
        copy.feature->Update(nullptr);
        // Asked again after an update, since a copy that had kept the number but not the direction
        // would change here.
        EXPECT_NEAR(copy.GetValue(), value, 1e-6);
      }
      // The loop would also pass if nothing but constraints had been pasted.
      EXPECT_EQ(copies, 1);
    }
    QORDeleteFeature(chain);
  }
}

TEST_F(DimensionSystemCopiesTest, LeaveOutAMemberThatCannotBePasted) {
  dimensions[1].model->SetImpossibleUpdateColor(DimMarkQuietly, DimMarked);
  const QORBaseUnknown_var copy = Paste({system}, scene.view);
  ASSERT_TRUE(copy);
  const std::vector<Dimension> members = ListMembers(copy);
  ASSERT_EQ(members.size(), 2u);
  // The values 30 and 120 remain, so it is the marked one of 70 that was left out.
  EXPECT_NEAR(members[0].GetValue(), 30, 1e-9);
  EXPECT_NEAR(members[1].GetValue(), 120, 1e-9);
  // With the other two marked as well, no member can be pasted, and Paste finds no system.
  for (const int i : {0, 2}) dimensions[i].model->SetImpossibleUpdateColor(DimMarkQuietly, DimMarked);
  EXPECT_FALSE(Paste({system}, scene.view)) << "nothing is left of it";
}

TEST_F(DimensionSystemCopiesTest, GoAndComeBackWithUndoAndRedo) {
  for (const QORIView_var& target : {scene.view, secondView}) {
    const int before = CountMembers();
    ASSERT_EQ(QORClipboard::Copy({system}), S_OK);
    // The paste is one step of its own, so that a single Undo takes back the system and its
    // members together.
    QORUndoManager::Begin();
    const QORBaseUnknown_var copy = FindSystem(QORClipboard::Paste(target));
    QORUndoManager::Commit();
    const int after = CountMembers();
    const std::vector<double> look = GetLook(ListMembers(copy)[1]);
    QORUndoManager::Undo();
    EXPECT_EQ(CountMembers(), before);
    QORUndoManager::Redo();
    EXPECT_EQ(CountMembers(), after);
    // The handle from before Undo is used again, so Redo has to bring back the same object and not
    // merely one like it.
    ExpectLook(ListMembers(copy)[1], look);
    // An update after Redo must find nothing to change.
    EXPECT_EQ(QORIDrwDimSystem_var(copy)->Update(3), S_OK);
    ExpectLook(ListMembers(copy)[1], look);
  }
}

}  // namespace
