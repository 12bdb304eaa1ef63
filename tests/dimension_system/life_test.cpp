// Members and whole systems that are deleted, and come back with undo.
#include <cmath>
#include <set>

#include "host/drawing/commands.h"
#include "host/features/document.h"
#include "library/QORAnnDimensionSystem.m/PublicInterfaces/QORModifySystemChild.h"
#include "tests/creation/drawn.h"
#include "tests/dimension_system/scene.h"

namespace {

// Notes the members that go, and how many the system has at that time.
class MemberWatch : public QOREventSubscriber {
  QOR_CLASS(MemberWatch, QOREventSubscriber, QORImplementation)

 public:
  // The system itself sends the events, through its own dispatcher. No kind of event is named
  // here, so OnEvent has to sort out those it wants.
  explicit MemberWatch(const QORIDrwDimSystem_var& system) : system_(system) {
    const QORIModelEvents_var events = system;
    QORNotificationDispatcher* dispatcher = events->GetDispatcher();
    AddCallback(dispatcher, dispatcher->GetConnexion(), &MemberWatch::OnEvent);
  }
  // Each deletion adds one entry to gone and one to counts, so the two lists run side by side. The
  // object is taken from a copy of the notification, which shows that the copy can stand for the
  // original.
  void OnEvent(const char*, void*, QORNotification* notification, void*, int) {
    auto* change = dynamic_cast<QORModifySystemChild*>(notification);
    if (!change) return;
    const auto clone = QORVar<QORModelNotification>::Adopt(change->Clone());  // outlives the original
    // The smart pointer is turned into a plain one first, since dynamic_cast works on pointers
    // only.
    auto* kept = dynamic_cast<QORModifySystemChild*>(static_cast<QORModelNotification*>(clone));
    auto* deletion = dynamic_cast<QORDelete*>(kept->GetImbeddedNotif());
    ASSERT_TRUE(deletion);
    // The copy must bring its own deletion notice. If it shared that of the original, it would
    // depend on it for as long as it is kept.
    EXPECT_NE(deletion, change->GetImbeddedNotif());
    gone.push_back(deletion->GetObject());
    QORListValQORBaseUnknown_var members;
    system_->GetDimensions(members);
    counts.push_back(members.Size());
  }
  std::vector<QORBaseUnknown_var> gone;
  std::vector<int> counts;

 private:
  QORIDrwDimSystem_var system_;
};

// One stack of three members, 20, 50 and 90 long, all from the first post. They are measured at
// 20, 25 and 40, and the layout makes 20, 28 and 36 of that, the heights each test starts from.
class SystemLifeTest : public DimensionSystemScene {
 protected:
  // The members below are set up before this body runs, so the system is complete when it is
  // updated.
  SystemLifeTest() { system->Update(3); }

  // Of the members that are left, from the shortest to the longest.
  void ExpectHeights(const std::vector<double>& heights) const {
    std::vector<double> found;
    // The heights are collected in the order in which the members were made. A deleted feature
    // counts as null through its handle and is passed over, and the check of the sizes keeps the
    // comparison from reading past the end.
    for (const Dimension& member : members)
      if (!member.feature->IsNull()) found.push_back(GetHeight(member));
    ASSERT_EQ(found.size(), heights.size());
    for (std::size_t i = 0; i < heights.size(); ++i) EXPECT_NEAR(found[i], heights[i], 1e-6);
  }
  // Asks the system for its list, while ExpectHeights looks at the features. Together they show
  // whether both agree on who is left.
  int CountMembers() const {
    QORListValQORBaseUnknown_var listed;
    system->GetDimensions(listed);
    return listed.Size();
  }

  // The order of these fields matters: they are initialized from top to bottom, the members need
  // the posts, and the system needs the members.
  const Post first = Stand(0), second = Stand(20), third = Stand(50), fourth = Stand(90);
  const std::vector<Dimension> members = {Measure(first, second, 20), Measure(first, third, 25),
                                          Measure(first, fourth, 40)};
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemStacked, members);
  const std::vector<double> complete = {20, 28, 36};
};

TEST_F(SystemLifeTest, ClosesRanksWhenAMemberIsDeleted) {
  ExpectHeights(complete);
  const auto watch = QORVar<MemberWatch>::Adopt(new MemberWatch(system));
  {
    // The command ends with this block. The checks that follow look at the finished deletion, and
    // one undo takes all of it back.
    const Step deletion;
    QORDeleteFeature(members[1].feature);
  }
  ASSERT_EQ(watch->gone.size(), 1u);
  EXPECT_TRUE(watch->gone[0] == members[1].feature);
  EXPECT_EQ(watch->counts, std::vector{3}) << "it is told while it still belongs there";
  EXPECT_EQ(CountMembers(), 2);
  // The member of 90 moves in from 36 to 28, the level that has become free.
  ExpectHeights({20, 28});

  QORUndoManager::Undo();
  EXPECT_EQ(CountMembers(), 3);
  ExpectHeights(complete);
  // The layout knows all of them again.
  QORIDrwStackedDimSystem_var(system)->SetOffset(10);
  // With an offset of 10 the restored member has to move as well. If the layout had left it out,
  // the longest would stand at 30 and not at 40.
  ExpectHeights({20, 30, 40});
  QORUndoManager::Redo();
  EXPECT_EQ(CountMembers(), 2);
}

// Another member is the lowest one meanwhile.
TEST_F(SystemLifeTest, StaysAtItsHeightWhenAPostGoesAndComesBack) {
  {
    const Step move;
    // The post goes from 20 to 120, so the lengths become 120, 50 and 90. The first member is now
    // the longest and goes to 36, and the one of 50 takes over the lowest level at 20.
    QORSketchServices::Transform(second.line, QORMathTransformation2D({}, {100, 0}));
    QORUpdateContainer(scene.GetContainer());
  }
  ExpectHeights({36, 20, 28});
  for (int i = 0; i < 2; ++i) {
    QORUndoManager::Undo();
    // The update gives the layout a chance to run on what undo has restored. It may not take the
    // height from the member that was lowest in the meantime, and a second round shows that
    // nothing drifts.
    QORUpdateContainer(scene.GetContainer());
    ExpectHeights(complete);
    QORUndoManager::Redo();
    QORUpdateContainer(scene.GetContainer());
    ExpectHeights({36, 20, 28});
  }
}

// Deleting the system reports each of its three members to the watch and removes them, but not the
// posts they measure. Undo brings back system and members together, and the new offset shows that
// they are tied to each other again.
TEST_F(SystemLifeTest, TakesItsMembersWithIt) {
  const auto watch = QORVar<MemberWatch>::Adopt(new MemberWatch(system));
  {
    const Step deletion;
    QORDeleteFeature(system);
  }
  EXPECT_EQ(watch->gone.size(), 3u);
  ExpectHeights({});
  EXPECT_FALSE(first.line->IsNull());

  QORUndoManager::Undo();
  EXPECT_EQ(CountMembers(), 3);
  ExpectHeights(complete);
  QORIDrwStackedDimSystem_var(system)->SetOffset(10);
  ExpectHeights({20, 30, 40});
}

// Distances between points run from one to the other, but in a system all run along the first one. So they go on, and
// none says another number, whoever leaves.
TEST_F(DimensionSystemScene, MembersKeepTheirDirectionWhoeverLeaves) {
  // The first distance runs along the x axis, so in the system each member tells the difference in
  // x. The point (40, 30) is 50 away from the origin, but its member has to say 40, and that of
  // (80, 20) has to say 80.
  const QORMathPoint2D places[] = {{0, 0}, {30, 0}, {40, 30}, {80, 20}};
  for (const QORDrwDimSystemType type : {DimSystemStacked, DimSystemCumulated})
    for (const bool isDeleted : {true, false}) {
      SCOPED_TRACE(testing::Message() << "type " << type << (isDeleted ? ", deleted" : ", taken out"));
      std::vector<QORISpecObject_var> points;
      for (const QORMathPoint2D& place : places)
        points.push_back(QORI2DWFFactory_var(scene.view)->CreatePoint(&place.x));
      std::vector<Dimension> members;
      for (const int end : {1, 2, 3})
        members.push_back(scene.Measure(DrwDimDistance, CstDistance, {points[0], points[end]}, {20, 40}));
      const QORIDrwDimSystem_var system = MakeSystem(type, members);
      // Looks at the second and the third member, also after they have left the system. Equal
      // heights of both ends mean that the line is still level, and the value has to be the x of
      // the point, which is one place further in the list because the origin comes first.
      const auto expectAsBefore = [&](const char* when) {
        SCOPED_TRACE(when);
        for (const int i : {1, 2}) {
          const auto [start, end] = members[i].GetEnds();
          EXPECT_NEAR(start.y, end.y, 1e-6);
          EXPECT_NEAR(members[i].GetValue(), places[i + 1].x, 1e-6);
        }
      };
      expectAsBefore("at first");
      // The member that gave the direction goes first, either deleted or only taken out. The
      // others have to keep that direction without it.
      if (isDeleted)
        EXPECT_EQ(QORDeleteFeature(members[0].feature), S_OK);
      else
        EXPECT_EQ(system->RemoveDimension(members[0].dimension), S_OK);
      expectAsBefore("without the first one");
      EXPECT_NEAR(std::abs(GetHeight(members[2]) - GetHeight(members[1])), type == DimSystemStacked ? 8 : 0, 1e-6);
      EXPECT_EQ(system->RemoveDimension(members[2].dimension), S_OK);
      expectAsBefore("when another one has left");
      EXPECT_EQ(QORIDrwDimSystemMdl_var(system)->RemoveAllDimensions(0), S_OK);
      expectAsBefore("when all have left");
      // The members are on their own now, and an update could measure them afresh from point to
      // point.
      ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
      expectAsBefore("after an update");
    }
}

// The same length may be told twice, and a member may have been put aside.
TEST_F(DimensionSystemScene, StaysAtItsHeightWhoeverJoinsAndLeaves) {
  const Post origin = Stand(0), near = Stand(20), far = Stand(50);
  const std::vector<Dimension> stacked = {Measure(origin, near, 20), Measure(origin, near, 20),
                                          Measure(origin, far, 20)};
  const QORIDrwDimSystem_var stack = MakeSystem(DimSystemStacked, stacked);
  QORIDrwDimLineUp_var(stack)->Reset();  // as after undo
  // The first two members are equally long, so the remaining one has to be taken for the lowest
  // line and come down to 20, with the longer one at 28.
  EXPECT_EQ(stack->RemoveDimension(stacked[0].dimension), S_OK);
  EXPECT_NEAR(GetHeight(stacked[1]), 20, 1e-6);
  EXPECT_NEAR(GetHeight(stacked[2]), 28, 1e-6);

  const std::vector<Dimension> counted = {Measure(origin, far, 40), Measure(origin, near, 40)};
  const QORIDrwDimSystem_var row = MakeSystem(DimSystemCumulated, counted);
  // Puts the first listed member aside, at 49. With the layout forgotten, the row has to find its
  // height of 40 from the other member, and neither the 49 nor the 70 of the one that joins may
  // win.
  QORDrawingCommands::Move({counted[0].dimension}, QORMathTransformation2D({}, {0, 9}));
  QORIDrwDimLineUp_var(row)->Reset();
  const Dimension joining = Measure(origin, Stand(10), 70);
  ASSERT_EQ(Add(row, joining), S_OK);
  QORIDrwDimSystemMdl_var(row)->ReleaseMembersUpdate();
  for (const Dimension& member : {counted[0], counted[1], joining}) EXPECT_NEAR(GetHeight(member), 40, 1e-6);
}

// A system holds back what its new members tell the display, but not for good.
TEST_F(DimensionSystemScene, AMemberThatLeavesBeforeItsReleaseIsShownWhereItIsMoved) {
  const Post origin = Stand(0), near = Stand(20), far = Stand(50);
  const Dimension first = Measure(origin, near, 20), second = Measure(origin, far, 30);
  QORDimSystemDefinition definition;
  definition.SystemType = DimSystemStacked;
  // Three ways to leave before the system was told to release its new members. None of the cases
  // calls ReleaseMembersUpdate, as that would end the holding back in the usual way.
  const struct {
    const char* how;
    std::function<void(const QORIDrwDimSystem_var& system)> leave;
  } cases[] = {{"taken out", [&](const auto& system) { system->RemoveDimension(second.dimension); }},
               {"all taken out", [](const auto& system) { QORIDrwDimSystemMdl_var(system)->RemoveAllDimensions(0); }},
               {"cancelled", [](const auto&) { QORUndoManager::Abort(); }}};
  double height = 40;
  for (const auto& [how, leave] : cases) {
    QORUndoManager::Begin();
    const QORIDrwDimSystem_var system = QORDrwDimSystemFactory(scene.view).CreateDimSystem(first.dimension, definition);
    ASSERT_EQ(Add(system, second), S_OK) << how;
    leave(system);
    QORUndoManager::Commit();
    // Frees both dimensions for the next case, which makes a new system of them. After a cancelled
    // command there is no system left to ask.
    if (!system->IsNull()) QORIDrwDimSystemMdl_var(system)->RemoveAllDimensions(0);

    QORModelEventLog::Clear();
    second.dimension->MoveDimensionLine({25, height += 10}, DimSectorKept);
    EXPECT_EQ(QORModelEventLog::Count("QORModify", second.feature), 1) << how;
  }
}

// Made, done again and loaded.
TEST_F(DimensionSystemScene, StackedNarrowDimensionsKeepTheirValueWhereItWasPut) {
  for (const int members : {1, 2}) {
    SCOPED_TRACE(testing::Message() << members << " members");
    // Each round stands 300 further to the right, clear of the one before. The first two posts are
    // only 2.5 apart.
    const Post left = Stand(300.0 * members), right = Stand(300.0 * members + 2.5), far = Stand(300.0 * members + 40);
    const Dimension narrow = Measure(left, right, 30), wide = Measure(left, far, 40);
    // Both descriptions are joined into one text, so a single comparison covers both dimensions,
    // including the wide one when it is not a member.
    const auto draw = [&] { return Describe(narrow.model) + Describe(wide.model); };
    {
      const Step step;
      QORDimSystemDefinition definition;  // as the standard wants it
      definition.SystemType = DimSystemStacked;
      const QORIDrwDimSystem_var system =
          QORDrwDimSystemFactory(scene.view).CreateDimSystem(narrow.dimension, definition);
      if (members == 2) {
        EXPECT_EQ(Add(system, wide), S_OK);
        QORIDrwDimSystemMdl_var(system)->ReleaseMembersUpdate();
      }
      // Updates more than once before the drawing is noted, so that what is compared later is a
      // settled state.
      for (int i = 0; i < 3; ++i) QORUpdateContainer(scene.GetContainer());
    }
    const std::string made = draw();
    QORUndoManager::Undo();
    QORUndoManager::Redo();
    EXPECT_EQ(draw(), made) << "done again";
    QORDocument* const document = QORILinkableObject_var(scene.GetContainer())->GetDocument();
    document->Close();
    document->Load();
    EXPECT_EQ(draw(), made) << "loaded";
  }
}

// A setting lays all lines out again. What undo has put back stays, also after the next update.
TEST_F(DimensionSystemScene, UndoingASettingLeavesAMemberWhereItWasPutAside) {
  for (const QORDrwDimSystemType type : {DimSystemChained, DimSystemStacked, DimSystemCumulated}) {
    SCOPED_TRACE(type);
    // The number of the type shifts the posts by hundreds, so the three systems do not share any.
    const Post first = Stand(100 * type), second = Stand(100 * type + 20), third = Stand(100 * type + 50);
    const Dimension aside = Measure(type == DimSystemChained ? second : first, third, 40);
    const QORIDrwDimSystem_var row = MakeSystem(type, {Measure(first, second, 40), aside});
    QORDrawingCommands::Move({aside.dimension}, QORMathTransformation2D({}, {0, 30}));
    QORUpdateContainer(scene.GetContainer());
    const double height = GetHeight(aside);
    {
      const Step step;
      EXPECT_EQ(QORIDrwDimSystemPro_var(row)->SetValueAlignment(SystAlignNone), S_OK);
      QORUpdateContainer(scene.GetContainer());
    }
    // The setting pulls the member back into line, 30 lower: from 70 to 40 in a row, from 78 to 48
    // in a stack. This also proves that undo has something to put back.
    EXPECT_NEAR(GetHeight(aside), height - 30, 1e-6);
    QORUndoManager::Undo();
    QORUpdateContainer(scene.GetContainer());
    EXPECT_NEAR(GetHeight(aside), height, 1e-6);
  }
}

// Only a change that alters the distances between the lines may lay them out again. Moving the
// view does not, so the line stays at 70, 30 above its row, also after loading, when the system
// has to know the scale it was laid out for. A new scale does, and brings it back to 40.
TEST_F(DimensionSystemScene, MovingTheViewOnItsSheetLeavesAMemberWhereItWasPutAside) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50);
  const Dimension aside = Measure(second, third, 40);
  MakeSystem(DimSystemChained, {Measure(first, second, 40), aside});
  QORDrawingCommands::Move({aside.dimension}, QORMathTransformation2D({}, {0, 30}));
  QORUpdateContainer(scene.GetContainer());
  const double height = GetHeight(aside);
  const QORIDftViewMakeUp_var placing = scene.view;
  placing->SetPosition(30, 30);
  EXPECT_NEAR(GetHeight(aside), height, 1e-6);
  QORDocument* const drawing = QORILinkableObject_var(scene.drawing)->GetDocument();
  drawing->Close();
  drawing->Load();
  placing->SetPosition(60, 30);
  EXPECT_NEAR(GetHeight(aside), height, 1e-6) << "loaded";
  placing->SetScale(2);
  EXPECT_NEAR(GetHeight(aside), height - 30, 1e-6) << "laid out for another scale";
}

// Asked to go without its father, it stays.
TEST_F(DimensionSystemScene, NoTwoLinesLieOnEachOtherWhenAMemberIsAskedToGo) {
  const Post first = Stand(0), second = Stand(20), third = Stand(50), fourth = Stand(90);
  const std::vector<Dimension> members = {Measure(first, second, 20), Measure(first, third, 28),
                                          Measure(first, fourth, 36)};
  ASSERT_TRUE(MakeSystem(DimSystemStacked, members));
  // Calls the life cycle of the feature directly instead of QORDeleteFeature. Because the member
  // stays, its level may not be given to another one.
  LifeCycleObject_var(members[1].feature)->remove(0);
  QORUpdateContainer(scene.GetContainer());
  std::set<long> heights;
  for (const Dimension& member : members) heights.insert(std::lround(GetHeight(member)));
  // Rounded heights in a set fall together when two lines coincide, so three entries mean three
  // separate lines. Which line has which height is left open.
  EXPECT_EQ(heights.size(), 3u);
}

// With and without its drawing closed and loaded before the next change.
class RowInItsDrawing : public DimensionSystemScene, public testing::WithParamInterface<bool> {
 protected:
  // The parameter of the test decides. Closing and loading drops what is held only in memory, so
  // the next change has to manage with what was saved.
  void CloseIfAsked() const {
    if (!GetParam()) return;
    QORDocument* const drawing = QORILinkableObject_var(scene.drawing)->GetDocument();
    drawing->Close();
    drawing->Load();
  }
  // Puts the post upright at x with its foot at 0 and its top at 10, and updates, so that the
  // members follow and their system can react.
  void MoveTo(const Post& post, double x) const {
    const QORMathPoint2D foot(x, 0), top(x, 10);
    EXPECT_EQ(QORSketchServices::SetLine(post.line, &foot.x, &top.x), S_OK);
    QORUpdateContainer(scene.GetContainer());
  }

  const Post origin = Stand(0), near = Stand(20), middle = Stand(40), far = Stand(60);
};

TEST_P(RowInItsDrawing, ClosesUpBehindItsFirstLineWhenAnotherWasPutAside) {
  const QORIDrwDimSystem_var stack =
      MakeSystem(DimSystemStacked, {Measure(origin, near, 40), Measure(origin, middle, 40), Measure(origin, far, 40)});
  QORUpdateContainer(scene.GetContainer());
  // The outermost line goes from 56 down to 32, below the first at 40. Moving the middle post
  // afterwards lays the stack out again, and its height has to come from the first line, not from
  // the one that is now lowest.
  QORDrawingCommands::Move({ListMembers(stack)[2].feature}, QORMathTransformation2D({}, {0, -24}));
  QORUpdateContainer(scene.GetContainer());
  CloseIfAsked();
  MoveTo(middle, 41);
  // The members are asked for again, since the drawing may have been loaded in between.
  const std::vector<Dimension> members = ListMembers(stack);
  for (int i = 0; i < 3; ++i) EXPECT_NEAR(GetHeight(members[i]), 40 + 8 * i, 1e-6) << "line " << i;
}

// It stands where the origin was, and the others go on without it.
TEST_P(RowInItsDrawing, StaysInLineWhenAMemberHasLostWhatItMeasures) {
  for (const QORDrwDimSystemType type : {DimSystemCumulated, DimSystemStacked}) {
    SCOPED_TRACE(type);
    const Post start = Stand(100), lost = Stand(110), last = Stand(160), added = Stand(140);
    const QORIDrwDimSystem_var row = MakeSystem(type, {Measure(start, lost, 70), Measure(start, last, 70)});
    QORUpdateContainer(scene.GetContainer());
    // The first member loses its second post, and then the common origin moves from 100 to 101, so
    // that this member can no longer follow. It stays in the system all the same.
    QORDeleteFeature(lost.line);
    MoveTo(start, 101);
    CloseIfAsked();
    QORMathPoint2D top(140, 10);
    QORIDrwDimDimension_var joined;
    // A line is passed here, not a dimension: the system makes the member itself and hands it out.
    // The point tells where on the line it was picked.
    ASSERT_EQ(row->AddDimension(added.line, joined.Receive(), &top, 0, 1), S_OK);
    QORIDrwDimSystemMdl_var(row)->ReleaseMembersUpdate();
    QORUpdateContainer(scene.GetContainer());
    const std::vector<Dimension> members = ListMembers(row);
    const double step = type == DimSystemStacked ? 8 : 0;
    EXPECT_NEAR(GetHeight(members[0]), 70, 1e-6);
    // The new member is last in the list but only 39 long, so it goes between the other two. In a
    // stack the heights are 70 for the damaged member, 78 for the new one and 86 for the one of
    // 59, and in a cumulated system all are 70.
    EXPECT_NEAR(GetHeight(members[2]), 70 + step, 1e-6);
    EXPECT_NEAR(GetHeight(members[1]), 70 + 2 * step, 1e-6);
  }
}

// Runs each test of the fixture twice, first with the drawing left open, then with it closed and
// loaded.
INSTANTIATE_TEST_SUITE_P(ClosedMeanwhile, RowInItsDrawing, testing::Bool());

}  // namespace
