// Chains without gaps: whoever joins inside splits a member, and whoever leaves hands over its stretch.
#include <algorithm>
#include <ctime>
#include <map>
#include <random>

#include "host/drawing/commands.h"
#include "host/drawing/constraints.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "interfaces/text.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/dimension_system/scene.h"
#include "tests/standard_scene.h"

namespace {

constexpr double Near = 1e-6;

// Posts are upright lines at 0, 20, 50, 90 and 140, and a stretch names two of them by index, in
// either order. Cover measures a stretch, and ExpectCovered tells whether a dimension still has it
// or has taken over another one.
class ChainTest : public DimensionSystemScene {
 protected:
  using Stretch = std::pair<int, int>;  // from post to post

  Dimension Cover(const Stretch& stretch) const {
    // The height depends on the second post, so dimensions to different posts start in different
    // rows: {0, 1} at 27 and {0, 3} at 31. Equal heights later on are the work of the chain.
    return Measure(posts[stretch.first], posts[stretch.second], 25 + 2 * stretch.second);
  }
  std::vector<Dimension> CoverAll(const std::vector<Stretch>& stretches) const {
    std::vector<Dimension> made;
    // The order is kept, so that ExpectCovered can compare members and stretches index by index.
    for (const Stretch& stretch : stretches) made.push_back(Cover(stretch));
    return made;
  }
  static std::vector<Dimension> ListMarked(const QORIDrwDimSystem_var& system) {
    std::vector<Dimension> marked = ListMembers(system);
    // What remains keeps the order of the system's list, so front and back are the first and the
    // last marked member in it.
    std::erase_if(marked, [](const Dimension& each) { return !each.IsMarked(); });
    return marked;
  }
  void ExpectCovered(const Dimension& dimension, const Stretch& stretch) const {
    SCOPED_TRACE(testing::Message() << "from post " << stretch.first << " to post " << stretch.second);
    EXPECT_FALSE(dimension.IsMarked());
    const auto [a, b] = dimension.GetEnds();
    // Sorted on both sides, as neither the order of the posts nor that of the ends counts. minmax
    // returns references, which is fine for coordinates of posts that live as long as the fixture.
    const auto [low, high] = std::minmax(posts[stretch.first].x, posts[stretch.second].x);
    EXPECT_NEAR(std::min(a.x, b.x), low, Near);
    EXPECT_NEAR(std::max(a.x, b.x), high, Near);
    EXPECT_NEAR(dimension.GetValue(), high - low, Near);
  }
  // There must be at least as many stretches as members.
  void ExpectCovered(const std::vector<Dimension>& members, const std::vector<Stretch>& stretches) const {
    for (std::size_t i = 0; i < members.size(); ++i) ExpectCovered(members[i], stretches[i]);
  }

  const Post posts[5] = {Stand(0), Stand(20), Stand(50), Stand(90), Stand(140)};
};

// The number by itself means nothing to the tests. They compare it with an earlier one.
int CountFeatures(const Scene& scene) {
  QORListValQORBaseUnknown_var features;
  scene.GetContainer()->ListMembers("", features);
  return features.Size();
}

TEST_F(ChainTest, SplitsTheMemberThatANewOneLiesIn) {
  // A member from 0 to 90 that gets a new neighbour from 0 to 20 keeps 20 to 90. In the fourth
  // case the member from 20 to 140 gives up its right part and keeps 20 to 50. The reversed pairs
  // show that the order of the posts doesn't matter.
  const struct {
    std::vector<Stretch> members;
    Stretch added;
    std::vector<Stretch> expected;
  } cases[] = {{{{0, 3}}, {0, 1}, {{1, 3}}},
               {{{0, 3}}, {1, 0}, {{1, 3}}},
               {{{3, 0}}, {2, 3}, {{0, 2}}},
               {{{0, 1}, {1, 4}}, {4, 2}, {{0, 1}, {1, 2}}},
               // Nothing to split
               {{{0, 1}}, {1, 3}, {{0, 1}}},
               {{{1, 2}}, {1, 3}, {{1, 2}}}};
  for (const auto& each : cases) {
    SCOPED_TRACE(testing::Message() << "added from " << each.added.first << " to " << each.added.second);
    const std::vector<Dimension> members = CoverAll(each.members);
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, members);
    const Dimension added = Cover(each.added);
    for (int time = 0; time < 2; ++time) {  // the second time, it is a member already
      ASSERT_EQ(Add(system, added), S_OK);
      ExpectCovered(added, each.added);
      ExpectCovered(members, each.expected);
    }
    for (const Dimension& member : members) {
      // The member that was there and the new one were made in different rows and must now share
      // one.
      EXPECT_NEAR(GetHeight(member), GetHeight(added), Near);
      // Where nothing was split, the members keep their stretches and there is no new middle to
      // check.
      if (each.members == each.expected) continue;
      const auto [a, b] = member.GetEnds();
      // The value moves with the stretch: the middle of 0 to 90 is 45, and of the remaining 20 to
      // 90 it is 55.
      EXPECT_NEAR(GetValuePosition(member.dimension).x, (a.x + b.x) / 2, 0.01);
    }
  }
}

// Beside its own lines, it would seem to be the length of the next member.
TEST_F(ChainTest, HasEachValueInItsOwnStretch) {
  // Only 1 mm from the post at 50, so the value is wider than its stretch, whose middle is 50.5.
  const Post near = Stand(51);
  const Dimension narrow = Measure(posts[2], near, 25), next = Measure(near, posts[3], 25);
  const auto getMiddle = [&] {
    // Corners 0 and 1 are the ends of one row and corner 3 lies opposite corner 0, so half the way
    // between 0 and 3 is the middle of the box.
    const std::vector<QORMathPoint2D> box = GetValueBox(narrow.dimension);
    return (box[0] + (box[3] - box[0]) / 2).x;
  };
  narrow.model->Build(DrwOriginProperty);
  EXPECT_GT(std::abs(getMiddle() - 50.5), 3) << "alone, it has no room between its lines";
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {narrow, next});
  ASSERT_EQ(system->Update(3), S_OK);
  // Built once more by itself: a member that forgot its chain here would put the value beside its
  // lines again.
  narrow.model->Build(DrwOriginProperty);
  EXPECT_NEAR(getMiddle(), 50.5, 0.01);
}

// What a reader takes for the number at the member's stretch: its value, with whatever stands close beside it.
std::string ReadValue(const std::vector<Dimension>& members, const Dimension& wanted) {
  // Where a value starts and ends along the row, the height it stands at, and what it says.
  struct Written {
    double start, end, row;
    std::string text;
  };
  const auto look = [](const Dimension& member) {
    const std::vector<QORMathPoint2D> box = GetValueBox(member.dimension);
    return Written{box[0].x, box[1].x, box[0].y, GetLayout(member.model).texts.front().text.ConvertToChar()};
  };
  std::vector<Written> row;
  const std::vector<QORMathPoint2D> box = GetValueBox(wanted.dimension);
  // Half the height of the value counts as a blank: values with a smaller gap between them are
  // read as one.
  const double height = box[2].y - box[0].y, blank = height / 2;
  // Only what stands less than one height above or below the wanted value is in its row. Others
  // can't be mistaken for a part of it.
  for (const Dimension& member : members)
    if (const Written value = look(member); std::abs(value.row - box[0].y) < height) row.push_back(value);
  std::ranges::sort(row, {}, &Written::start);
  std::string read;
  // The end lies far to the left, so the first value always opens a group, and the empty group
  // before it can't be taken for the wanted one.
  double start = 0, end = -1e9;
  for (const Written& value : row) {
    if (value.start - end > blank) {
      // A gap closes the group. If the wanted value lies in it, the whole group is what is read:
      // "3" and "1.5" side by side give "31.5". Otherwise reading starts again with the next
      // value.
      if (start <= box[0].x && end >= box[1].x) return read;
      read.clear();
      start = value.start;
    }
    read += value.text;
    end = std::max(end, value.end);
  }
  // The last group has no gap behind it to close it. As the wanted value is always in its own row,
  // it must be here if no earlier group had it, provided that it is one of the members.
  return read;
}

TEST_F(ChainTest, NeverLetsTwoValuesReadAsOne) {
  // The stretches are 20, 1, 3, 1.5, 1.5 and 33 long. The four in the middle are too narrow for
  // all their values to stand in one row.
  const double narrow[] = {0, 20, 21, 24, 25.5, 27, 60};
  std::vector<Post> stairs;
  for (const double place : narrow) stairs.push_back(Stand(place));
  std::vector<Dimension> members;
  for (std::size_t i = 1; i < stairs.size(); ++i) members.push_back(Measure(stairs[i - 1], stairs[i], 25));
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, members);
  ASSERT_EQ(system->Update(3), S_OK);
  // Each value must read as itself and stay centred over its stretch, so the only way to keep
  // values apart is to put them in different rows.
  const auto expectRead = [&](const std::vector<std::string>& values) {
    for (std::size_t i = 0; i < members.size(); ++i) {
      EXPECT_EQ(ReadValue(members, members[i]), values[i]);
      const std::vector<QORMathPoint2D> box = GetValueBox(members[i].dimension);
      const auto [a, b] = members[i].GetEnds();
      EXPECT_NEAR((box[0].x + box[1].x) / 2, (a.x + b.x) / 2, 0.01) << "at its own stretch";
    }
  };
  const auto getRow = [&](int i) { return GetValueBox(members[i].dimension)[0].y; };
  const std::vector<std::string> values = {"20", "1", "3", "1.5", "1.5", "33"};
  expectRead(values);
  // One member is built again by itself and has to come back to the row that the chain gave it.
  members[3].model->Build(DrwOriginProperty);
  expectRead(values);

  // What grows makes room.
  const double usual = getRow(0);
  EXPECT_GT(std::abs(getRow(2) - usual), 1);
  for (std::size_t i = 0; i < stairs.size(); ++i) {
    // The posts are spread to 0, 20, 40 and so on, which makes all stretches 20 long.
    const double x = 20.0 * i, ends[] = {x, 0, x, 10};
    QORSketchServices::SetLine(stairs[i].line, ends, ends + 2);
  }
  // The system isn't told to update. The change of the lines has to be enough for the values to be
  // laid out again.
  QORUpdateContainer(scene.GetContainer());
  expectRead({"20", "20", "20", "20", "20", "20"});
  // With room for each, none may stay in the row it had been moved to.
  for (std::size_t i = 0; i < members.size(); ++i) EXPECT_NEAR(getRow(i), usual, Near);
}

// Deviations make a value taller, and not its digits: with a blank between them, two of these stand side by side, too.
TEST_F(ChainTest, HasTallValuesOnItsLineWhereTheyHaveRoom) {
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, CoverAll({{0, 1}, {1, 2}}));
  QORListValQORBaseUnknown_var members;
  ASSERT_EQ(system->GetDimensions(members), S_OK);
  // The list comes from the system and counts from 1, so the two members are members[1] and
  // members[2].
  for (const QORIDrwDimDimension_var member : members) member->SetNumericalTolerance(0.013, -0.007, 0, 0);
  // Posts 1 and 2 go to width and twice the width while post 0 stays at 0: both stretches become
  // equally long, and their values lie one width apart.
  const auto setWidth = [&](double width) {
    for (const int i : {1, 2}) {
      const double x = i * width, ends[] = {x, 0, x, 10};
      QORSketchServices::SetLine(posts[i].line, ends, ends + 2);
    }
    QORUpdateContainer(scene.GetContainer());
  };
  // Wide enough to measure how long a value with deviations is, before the tight widths are
  // derived from it.
  setWidth(50);
  const std::vector<QORMathPoint2D> first = GetValueBox(members[1]);
  // The height of the digits, and not that of the box, which the deviations make taller.
  const double digit = GetLayout(members[1]).texts.front().height, length = first[1].x - first[0].x;
  const auto areInLine = [&] { return std::abs(GetValueBox(members[2])[0].y - GetValueBox(members[1])[0].y) < Near; };
  // The gap between two centred values is the width less their length. Rounded up, it is at least
  // one digit height here, and at most half of one in the second try, which is rounded down.
  setWidth(std::ceil(length + digit));
  EXPECT_TRUE(areInLine());
  setWidth(std::floor(length + 0.5 * digit));
  EXPECT_FALSE(areInLine());
}

TEST_F(ChainTest, PutsAValueBackWhenItsNeighbourLeaves) {
  // The stretches are 1 and 3 mm long, so their two values can't stand side by side.
  const Post near = Stand(51), next = Stand(54);
  const Dimension leaving = Measure(posts[2], near, 25), staying = Measure(near, next, 25);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {leaving, staying});
  ASSERT_EQ(system->Update(3), S_OK);
  const auto getRow = [](const Dimension& member) { return GetValueBox(member.dimension)[0].y; };
  // The value that keeps its row gives the usual height. It belongs to the member that leaves, so
  // it has to be read before.
  const double usual = getRow(leaving);
  EXPECT_GT(std::abs(getRow(staying) - usual), 1);
  ASSERT_EQ(system->RemoveDimension(leaving.dimension), S_OK);
  // Nothing is updated in between: removing the neighbour has to lay out the remaining values by
  // itself.
  EXPECT_NEAR(getRow(staying), usual, Near);
}

// There the style puts all of them off their lines, which is no place that somebody chose for one.
TEST_F(ChainTest, KeepsValuesApartWhereTheStandardLeavesTheirDistanceFree) {
  // Imported before the dimensions are made, so that they are created with this style.
  ASSERT_EQ(ImportStandard(scene, "ParentStandard,ISO\nDIMTYPos,0\n"), S_OK);
  const Post near = Stand(51), next = Stand(54);
  const Dimension first = Measure(posts[2], near, 25), second = Measure(near, next, 25);
  ASSERT_EQ(MakeSystem(DimSystemChained, {first, second})->Update(3), S_OK);
  const auto getRow = [](const Dimension& member) { return GetValueBox(member.dimension)[0].y; };
  const double row = getRow(second);
  EXPECT_GT(std::abs(getRow(first) - row), 3);
  // The middle of the stretch from 51 to 54 is 52.5, so the value is moved by 0.2 mm along its
  // line, and the height of the given point must not count.
  second.dimension->PositionFromPoint({52.7, 25}, DimMovesValue, DimSectorKept);
  EXPECT_NEAR(getRow(second), row, Near) << "it was only moved along its line";
}

// Its values are laid out once, and not for each member, also outside of an undo step.
TEST_F(DimensionSystemScene, OfALongChainChangesAsAWhole) {
  using Members = QORListValQORBaseUnknown_var;
  // Each change gets the number of its run, so that a repetition really changes something: the
  // view goes to another place each time, and the standard alternates, with JIS in run 0 and ISO
  // in run 1.
  const struct {
    const char* what;
    void (*change)(const DimensionScene& scene, const Members& members, int run);
  } rows[] = {{"its view is moved", [](const DimensionScene& scene, const Members&,
                                       int run) { QORIDftViewMakeUp_var(scene.view)->SetPosition(10 + run, 0); }},
              {"its members are moved",
               [](const DimensionScene&, const Members& members, int) {
                 QORDrawingCommands::Move(members, QORMathTransformation2D({}, {0, 5}));
               }},
              {"its values are written anew",
               [](const DimensionScene&, const Members& members, int) {
                 constexpr int afterChange = 1;
                 QORIDrwTextProperties_var(QORISpecObject_var(members[1])->GetFather())->Refresh(afterChange);
               }},
              {"its drawing gets another standard", [](const DimensionScene& scene, const Members&, int run) {
                 ImportStandard(scene, run % 2 ? "ParentStandard,ISO\n" : "ParentStandard,JIS\n");
               }}};
  // With 300 members, work that is repeated for each of them stands out clearly against work that
  // is done once.
  constexpr double pitch = 20;
  constexpr int count = 300;
  std::vector<Post> row = {Stand(0)};
  std::vector<Dimension> distances;
  for (int i = 1; i <= count; ++i) {
    row.push_back(Stand(pitch * i));
    distances.push_back(Measure(row[i - 1], row[i], 25));
  }
  const QORIDrwDimSystem_var chain = MakeSystem(DimSystemChained, distances);
  Members members;
  chain->GetDimensions(members);
  // The first member is used by index later on, and the times mean nothing for a shorter chain.
  ASSERT_EQ(members.Size(), count);
  for (const auto& [what, change] : rows) {
    int run = 0;
    // Measures processor time, so other programs that run meanwhile hardly count.
    const auto time = [&] {
      const auto start = std::clock();
      change(scene, members, run++);
      return static_cast<double>(std::clock() - start);
    };
    time();  // the first one may have more to do
    // The smaller of two runs, as a disturbance can only make a run longer.
    const double alone = std::min(time(), time());
    QORUndoManager::Begin();
    // Within a step, a part of the work may wait for the commit, so both are measured and added
    // up.
    const double changing = time();
    const auto start = std::clock();
    QORUndoManager::Commit();
    const double finishing = std::clock() - start;
    // A factor of 4 leaves room for uneven times and is still far below the 300 that one layout
    // for each member would cost.
    EXPECT_LT(alone, 4 * (changing + finishing)) << what;
  }
}

TEST_F(ChainTest, LeavesNoGap) {
  // Neighbours run in different directions here: the second one is measured from post 2 back to
  // post 1.
  const std::vector<Stretch> stretches = {{0, 1}, {2, 1}, {2, 3}, {3, 4}};
  // At either end there is no gap to close. Inside, the member on the left takes over: without {2,
  // 1}, {0, 1} grows from 20 to 50, and without {2, 3}, {2, 1} becomes {1, 3}. The removed
  // dimension is listed with its old stretch, since it stays in the drawing.
  const struct {
    int removed;
    std::vector<Stretch> expected;
  } cases[] = {
      {0, stretches}, {1, {{0, 2}, {2, 1}, {2, 3}, {3, 4}}}, {2, {{0, 1}, {1, 3}, {2, 3}, {3, 4}}}, {3, stretches}};
  for (const auto& each : cases) {
    SCOPED_TRACE(testing::Message() << "removed " << each.removed);
    const std::vector<Dimension> members = CoverAll(stretches);
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, members);
    const QORIDrwDimDimension_var& removed = members[each.removed].dimension;
    ASSERT_EQ(system->RemoveDimension(removed), S_OK);
    // A second removal, now through the other interface, has to fail: it would otherwise stretch
    // the neighbour again.
    EXPECT_EQ(QORIDrwDimLineUp_var(system)->RemoveDimension(removed), E_FAIL) << "its stretch is taken over once";
    ExpectCovered(members, each.expected);
  }
}

TEST_F(ChainTest, ClosesTheGapOfADeletedMember) {
  const std::vector<Dimension> members = CoverAll({{0, 1}, {1, 2}, {2, 3}});
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, members);
  {
    // The scope ends the step before the check, so the commit has run when the gap is looked at,
    // and the undo below takes back the whole deletion.
    const Step deletion;
    QORDeleteFeature(members[1].feature);
  }
  ExpectCovered({members[0], members[2]}, {{0, 2}, {2, 3}});
  QORUndoManager::Undo();
  // One undo brings back the member and also the old end of its neighbour. Both belong to the same
  // step.
  ExpectCovered(members, {{0, 1}, {1, 2}, {2, 3}});
  QORUndoManager::Redo();
  ExpectCovered({members[0], members[2]}, {{0, 2}, {2, 3}});
  // Post 2 moves from 50 to 55, which leaves 90 - 55 = 35 for the member behind it.
  QORSketchServices::Transform(posts[2].line, QORMathTransformation2D({}, {5, 0}));
  EXPECT_NEAR(members[0].GetValue(), 55, Near) << "it follows what it has taken over";
  EXPECT_NEAR(members[2].GetValue(), 35, Near);
}

// Both members that met there are marked. Whichever of them is deleted, the other one takes over its stretch.
TEST_F(ChainTest, ClosesOverAPostThatIsGone) {
  // Index 1 ends at the lost post and index 2 starts there, so both directions of taking over are
  // tried.
  for (const int deleted : {1, 2}) {
    SCOPED_TRACE(deleted);
    // Stands between posts 2 and 3, at 50 and 90, and belongs to this round only.
    const Post lost = Stand(70);
    const std::vector<Dimension> members = {Cover({0, 2}), Measure(posts[2], lost, 30), Measure(lost, posts[3], 30),
                                            Cover({3, 4})};
    MakeSystem(DimSystemChained, members);
    QORDeleteFeature(lost.line);
    QORUpdateContainer(scene.GetContainer());
    for (const int i : {1, 2}) EXPECT_TRUE(members[i].IsMarked());
    QORDeleteFeature(members[deleted].feature);
    QORUpdateContainer(scene.GetContainer());
    // 3 - deleted is the other one of 1 and 2. It now has to reach from 50 to 90, across the place
    // of the lost post.
    ExpectCovered({members[0], members[3 - deleted], members[3]}, {{0, 2}, {2, 3}, {3, 4}});
  }
}

// Devices are taken off their rail, the next ones move up, and who sees the marked dimensions deletes them.
TEST_F(ChainTest, ClosesOverPostsWhoseNextOnesHaveMovedUp) {
  constexpr double pitch = 30;
  // Both the place and the number of the lost posts vary, and the marked members are deleted from
  // either end of the list.
  for (const int first : {1, 2})
    for (const int count : {1, 2})
      for (const bool isFirstDeleted : {true, false}) {
        SCOPED_TRACE(testing::Message() << count << " from " << first << (isFirstDeleted ? "" : ", last one first"));
        // Six posts at 200, 230 and so on up to 350, with five members between them.
        std::vector<Post> row;
        std::vector<Dimension> members;
        for (int i = 0; i < 6; ++i) row.push_back(Stand(200 + i * pitch));
        for (int i = 1; i < 6; ++i) members.push_back(Measure(row[i - 1], row[i], 30));
        const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, members);
        // The posts from "first" on are deleted, "count" of them, and the ones behind them move
        // left by the same number of pitches. For one post from 1, the post at 230 goes and the
        // one from 260 takes its place.
        for (int i = first; i < 6; ++i) {
          if (i < first + count)
            QORDeleteFeature(row[i].line);
          else
            QORSketchServices::Transform(row[i].line, QORMathTransformation2D({}, {-count * pitch, 0}));
        }
        QORUpdateContainer(scene.GetContainer());
        // A run of lost posts touches one member more than it has posts, hence at most count + 1
        // deletions. The loop ends earlier when closing a gap has already mended the rest.
        for (int deleted = 0; deleted <= count; ++deleted) {
          // Listed anew each time, because a deletion gives a neighbour a new end and can take its
          // mark away.
          const std::vector<Dimension> marked = ListMarked(system);
          if (marked.empty()) break;
          QORDeleteFeature((isFirstDeleted ? marked.front() : marked.back()).feature);
          QORUpdateContainer(scene.GetContainer());
        }
        std::vector<double> starts;
        for (const Dimension& each : ListMembers(system)) {
          EXPECT_FALSE(each.IsMarked());
          EXPECT_NEAR(each.GetValue(), pitch, Near);
          starts.push_back(std::min(each.GetEnds().first.x, each.GetEnds().second.x));
        }
        std::ranges::sort(starts);
        // One member less for each lost post. If more were deleted, a stretch of the row would be
        // uncovered.
        ASSERT_EQ(std::ssize(starts), 5 - count);
        // Starts at 200, 230 and so on, together with the equal values, prove that the row has
        // neither a gap nor an overlap.
        for (int i = 0; i < 5 - count; ++i) EXPECT_NEAR(starts[i], 200 + i * pitch, Near);
      }
}

// All members beside it are marked.
TEST_F(ChainTest, LeavesThePostBetweenTwoThatAreGone) {
  // Which marked member is deleted first must not change the result.
  for (const std::size_t first : {0, 1, 2, 3}) {
    SCOPED_TRACE(testing::Message() << "deleted first: " << first);
    std::vector<Post> row;
    std::vector<Dimension> members;
    for (int i = 0; i < 6; ++i) row.push_back(Stand(200 + i * 30));
    for (int i = 1; i < 6; ++i) members.push_back(Measure(row[i - 1], row[i], 30));
    const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, members);
    // The posts at 260 and 320 go and the one at 290 stays between them. Four of the five members
    // have lost an end, and only the first one is whole.
    for (const int gone : {2, 4}) QORDeleteFeature(row[gone].line);
    QORUpdateContainer(scene.GetContainer());
    for (int deleted = 0; deleted < 2; ++deleted) {
      const std::vector<Dimension> marked = ListMarked(system);
      ASSERT_FALSE(marked.empty());
      // The list is shorter in the second round, so the index is limited to its last entry.
      QORDeleteFeature(marked[std::min(first, marked.size() - 1)].feature);
      QORUpdateContainer(scene.GetContainer());
    }
    std::map<double, double> values;  // by where they start
    for (const Dimension& each : ListMembers(system)) {
      EXPECT_FALSE(each.IsMarked());
      // Rounded to whole millimetres, so that the maps can be compared exactly.
      values[std::round(std::min(each.GetEnds().first.x, each.GetEnds().second.x))] = std::round(each.GetValue());
    }
    // The post at 290 still divides the row: 230 to 290 and 290 to 350 are two members, and not
    // one of 120.
    EXPECT_EQ(values, (std::map<double, double>{{200, 30}, {230, 60}, {290, 60}}));
  }
}

// Such as sprinklers from wall to wall, or alone. What stands at the start of their row is removed, and one of the
// others makes way for a beam. As long as a wall is there, it tells how the row runs.
TEST_F(ChainTest, KeepsItsPitchWhenOneMovesAsideWhileItsFirstMemberIsLost) {
  constexpr double pitch = 30;
  constexpr int count = 7;
  using Gone = std::vector<int>;
  // With walls, either the first sprinkler goes or the wall and the sprinkler together. Without
  // walls, the first sprinkler goes.
  for (const auto& [hasWalls, gone] : {std::pair(true, Gone{1}), {true, {0, 1}}, {false, {0}}})
    for (const int moved : {3, 4}) {
      SCOPED_TRACE(testing::Message() << (hasWalls ? "walls, " : "no walls, ") << gone.size() << " gone, " << moved);
      std::vector<Post> row;
      for (int i = 0; i < count; ++i) {
        const double x = i * pitch;
        const bool isWall = hasWalls && (i == 0 || i == count - 1);
        // Walls are upright lines and the others are circles picked at their axis, so a distance
        // between two circles runs from centre to centre and has no direction of its own.
        row.push_back(isWall ? Stand(x) : Post{x, scene.Circle({x, 5}, 5), AnnPickAxis});
      }
      std::vector<Dimension> members;
      for (int i = 1; i < count; ++i) members.push_back(Measure(row[i - 1], row[i], 30));
      const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, members);
      for (const int i : gone) QORDeleteFeature(row[i].line);
      QORUpdateContainer(scene.GetContainer());
      // Taken before anything moves aside. The lost posts stand at the start of the row, so these
      // are the first members, which are deleted below by index.
      const std::size_t lost = ListMarked(system).size();
      // Moved by 4 across the row. Measured from centre to centre, the distance would become about
      // 30.27, and along the row it stays 30.
      QORSketchServices::Transform(row[moved].line, QORMathTransformation2D({}, {0, 4}));
      QORUpdateContainer(scene.GetContainer());
      // With a wall left, moving aside mustn't mark any further member. Without walls this isn't
      // asked for, and only the end result counts.
      EXPECT_TRUE(!hasWalls || ListMarked(system).size() == lost);
      for (std::size_t i = 0; i < lost; ++i) QORDeleteFeature(members[i].feature);
      QORUpdateContainer(scene.GetContainer());
      for (const Dimension& each : ListMembers(system)) {
        EXPECT_FALSE(each.IsMarked());
        EXPECT_NEAR(each.GetValue(), pitch, Near);
      }
    }
}

// A wider one is measured in the same row: there is no gap where the narrow one was.
TEST_F(ChainTest, LeavesWhatStillCoversTheStretch) {
  // Without {2, 3}, the member {0, 2} ends at post 2 and could grow to post 3, but {1, 3} already
  // covers that part.
  const std::vector<Stretch> stretches = {{2, 3}, {1, 3}, {0, 2}};
  const std::vector<Dimension> members = CoverAll(stretches);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, members);
  ASSERT_EQ(system->RemoveDimension(members[0].dimension), S_OK);
  ExpectCovered(members, stretches);
}

// Random joining, leaving, undo and redo. After each step the members, sorted by their start, must
// follow each other without a gap.
TEST_F(ChainTest, StaysWholeWhateverJoinsAndLeaves) {
  // A fixed seed, so that a failure comes back at the same step.
  std::mt19937 random(7);
  const auto choose = [&](int count) { return std::uniform_int_distribution(0, count - 1)(random); };
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {Cover({1, 3})});
  // What the members cover, each from left to right, ordered by where they start.
  const auto list = [&] {
    std::vector<std::pair<double, double>> covered;
    for (const QORIDrwDimDimension_var& member : GetMembers(system)) {
      const MemberLines lines(member);
      covered.emplace_back(std::minmax(lines.ends[0].x, lines.ends[1].x));
    }
    std::ranges::sort(covered);
    return covered;
  };
  for (int step = 0; step < 80; ++step) {
    SCOPED_TRACE(step);
    // A copy from before the action: the chosen member is a reference into it and must stay valid
    // while the system changes.
    const SystemMembers members = GetMembers(system);
    const auto covered = list();
    // 0 is undo and 1 is redo. For the other three values the post decides: one that no member
    // reaches yet joins, and one that is a joint already makes a random member leave.
    const int post = choose(5), action = choose(5);
    const auto isJoint = [&](const Post& post) {
      return std::ranges::any_of(covered, [&](const auto& stretch) {
        return std::abs(stretch.first - post.x) < Near || std::abs(stretch.second - post.x) < Near;
      });
    };
    if (action == 0) {
      QORUndoManager::Undo();
    } else if (action == 1) {
      QORUndoManager::Redo();
    } else if (!isJoint(posts[post])) {
      // From the nearest joint on one side, so that it covers no other one.
      const Step addition;
      int from = post;
      // A post before the chain looks to the right and one behind it to the left. One inside the
      // chain may take either side by chance. In the chosen direction there is always a joint, so
      // the walk below ends.
      const int way =
          covered.front().first > posts[post].x || (covered.back().second > posts[post].x && choose(2)) ? 1 : -1;
      while (!isJoint(posts[from])) from += way;
      ASSERT_EQ(Add(system, Cover({from, post})), S_OK);
    } else if (members.size() > 1) {
      const Step removal;
      const QORIDrwDimDimension_var& leaving = members[choose(static_cast<int>(members.size()))];
      // Half of the time the dimension leaves the system first and is deleted then, otherwise it
      // is deleted while it is still a member. Both ways have to close the gap.
      if (choose(2)) system->RemoveDimension(leaving);
      QORDeleteFeature(leaving);
    }
    const auto now = list();
    ASSERT_FALSE(now.empty());
    for (std::size_t i = 1; i < now.size(); ++i) EXPECT_NEAR(now[i].first, now[i - 1].second, Near);
  }
}

// The centre of an arc, and not its ends.
TEST_F(ChainTest, MeasuresTheNeighbourAtTheSamePlaceOfAnElement) {
  const Post arc{50, scene.Circle({50, 10}, 10)};
  // A quarter of a circle around (50, 10), which ends at (60, 10) and (50, 20).
  QORFields(arc.line).SetReals("Data", {50, 10, 10, 0, QORPIBY2});
  const Dimension whole = Cover({0, 3}), left = Measure(posts[0], arc, 30);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {whole});
  ASSERT_EQ(Add(system, left), S_OK);
  EXPECT_NEAR(left.GetValue(), 50, Near);
  // From the centre at 50 to post 3 at 90. Measured from the end of the arc at 60, it would be 30.
  EXPECT_NEAR(whole.GetValue(), 40, Near);
}

TEST_F(ChainTest, KeepsANeighbourDriving) {
  const Dimension whole = Cover({0, 3}), left = Cover({0, 1});
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {whole});
  const QORICst_var drives = whole.feature;
  // It drives before the other one joins, so splitting has to exchange an end of a driving
  // constraint.
  drives->SetMode(QORCstVal_Mode_Constrained);
  ASSERT_EQ(Add(system, left), S_OK);
  ExpectCovered(whole, {1, 3});
  EXPECT_EQ(drives->GetMode(), QORCstVal_Mode_Constrained);
  // The typed value must act on the new stretch: it changes from 70 to 60, and the first member
  // keeps its 20.
  drives->SetValue(60);
  EXPECT_NEAR(whole.GetValue(), 60, Near);
  EXPECT_NEAR(left.GetValue(), 20, Near);
}

// Their distance along the chain isn't the one that would drive them: nothing was typed, and nothing moves. Places in
// one row have both alike.
TEST_F(ChainTest, DrivesPlacesOnlyWhereThatMovesNone) {
  // The two points are 45 apart along the chain. With one of them 60 higher, their true distance
  // is 75, so driving with the 45 that is shown would move them. At equal height both distances
  // are 45.
  const struct {
    double height;
    bool drivesBefore, drives;
  } cases[] = {{60, false, false}, {60, true, false}, {0, false, true}, {0, true, true}};
  for (const auto& each : cases) {
    SCOPED_TRACE(testing::Message() << each.height << " mm higher" << (each.drivesBefore ? ", drives before" : ""));
    const QORMathPoint2D places[] = {{20, 5}, {65, 5 + each.height}};
    Post points[2];
    for (int i : {0, 1}) points[i] = {places[i].x, QORI2DWFFactory_var(scene.view)->CreatePoint(&places[i].x)};
    const Dimension first = Measure(posts[0], points[0], 25), second = Measure(points[0], points[1], 25);
    const QORICst_var drives = second.feature;
    if (each.drivesBefore) drives->SetMode(QORCstVal_Mode_Constrained);
    MakeSystem(DimSystemChained, {first, second});
    // Asked to drive again once it is in the chain. Where that would move a point, the request
    // must have no effect, whether the constraint drove before or not.
    drives->SetMode(QORCstVal_Mode_Constrained);
    ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
    EXPECT_EQ(drives->GetMode() == QORCstVal_Mode_Constrained, each.drives);
    EXPECT_NEAR(second.GetValue(), 45, Near);
    for (int i : {0, 1}) {
      QORMathPoint2D place;
      IDMPoint2D_var(points[i].line)->GetPointData(&place.x);
      // Each point must still be where it was drawn, also where the constraint does drive.
      EXPECT_LT(place.DistanceTo(places[i]), Near);
    }
  }
}

// A roof joins both posts. One gets another height, and the first member goes along with it.
TEST_F(ChainTest, StaysInLineWhenItsFirstValueIsTyped) {
  // The upright sides are the two posts, 10 and 16 high, so the roof between their tops slants and
  // pulls at both when one of them moves.
  const QORMathPoint2D corners[] = {{0, 10}, {0, 0}, {20, 0}, {20, 16}};
  QORISpecObject_var points[4], walls[4];
  for (int i = 0; i < 4; ++i) points[i] = QORI2DWFFactory_var(scene.view)->CreatePoint(&corners[i].x);
  for (int i = 0; i < 4; ++i) {
    walls[i] = scene.Line(corners[i], corners[(i + 1) % 4]);
    // Neighbouring walls share the same point objects, with the last wall leading back to the
    // first point. That is what makes a moved post change the others.
    QORFields(walls[i]).SetObject("StartPoint", points[i]);
    QORFields(walls[i]).SetObject("EndPoint", points[(i + 1) % 4]);
  }
  const Post left = {0, walls[0]}, right = {20, walls[2]};
  const std::vector<Dimension> members = {Measure(left, right, 25), Measure(right, posts[2], 25), Cover({2, 3})};
  MakeSystem(DimSystemChained, members);
  // With the right post held, the typed 30 has to move the left one, and the members behind it
  // keep their posts.
  QORSketchServices::SetFixed(right.line, 1);
  ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
  const double before = GetHeight(members[0]);
  const QORICst_var drives = members[0].feature;
  drives->SetMode(QORCstVal_Mode_Constrained);
  drives->SetValue(30);
  ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
  EXPECT_NEAR(members[0].GetValue(), 30, Near);
  // The height has to change, otherwise the comparison below would say nothing about the others
  // following it.
  EXPECT_NE(GetHeight(members[0]), before);
  for (const Dimension& member : members) EXPECT_NEAR(GetHeight(member), GetHeight(members[0]), Near);
}

// ------------------------------------------------------------------------------------------------------------------
// Angles

class AngleChainTest : public DimensionSystemScene {
 protected:
  // The angle is kept beside the line, because the line may be drawn either way and wouldn't tell
  // on which side of the centre it lies.
  struct Ray {
    double degrees;
    QORISpecObject_var line;
  };
  static QORMathPoint2D At(double degrees, double radius) {
    return QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
  }
  // Both ways cover the same piece from radius 10 to 50. Only the direction of the line differs.
  Ray Draw(double degrees, bool isInwards) const {
    const QORMathPoint2D near = At(degrees, 10), far = At(degrees, 50);
    return {degrees, isInwards ? scene.Line(far, near) : scene.Line(near, far)};
  }
  Dimension Measure(const Ray& from, const Ray& to, double radius) const {
    // Each ray is picked in its middle, and the place lies halfway between the two: at 55 degrees
    // for rays at 10 and 100. So the angle between the picked sides is meant.
    const QORMathPoint2D picks[] = {At(from.degrees, 30), At(to.degrees, 30)},
                         place = At((from.degrees + to.degrees) / 2, radius);
    QORAnnSelection first(scene.view, from.line, nullptr, &picks[0], AnnPickElement, QORAnnConfiguration::AnnGvqConfig),
        second(scene.view, to.line, nullptr, &picks[1], AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
    const QORIDrwDimDimension_var made =
        QORDrwDimFactory(scene.view)
            .CreateDrwDimension(DrwDimAngle, {&first, &second}, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep,
                                nullptr, QORDrwDimFactory::Associative, 0, false);
    return {made, made, made};
  }
  // Counter-clockwise from one ray to the other.
  static void ExpectCovered(const Dimension& angle, double from, double to) {
    EXPECT_FALSE(angle.IsMarked());
    EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, to - from, Near);
    // The order counts here: the first end belongs to the start of the angle. Both lie at radius
    // 60, so a member that was made at another radius must have been brought to that of the chain.
    const auto [a, b] = angle.GetEnds();
    EXPECT_NEAR(a.DistanceTo(At(from, 60)), 0, Near);
    EXPECT_NEAR(b.DistanceTo(At(to, 60)), 0, Near);
  }
};

TEST_F(AngleChainTest, CoversTheSameAnglesWhateverWayTheLinesRun) {
  // One bit for each of the three rays, which gives all eight combinations of directions.
  for (int directions = 0; directions < 8; ++directions)
    for (const bool isReversed : {false, true}) {
      SCOPED_TRACE(testing::Message() << "directions " << directions << (isReversed ? ", reversed" : ""));
      const Ray first = Draw(10, directions & 1), second = Draw(40, directions & 2), third = Draw(100, directions & 4);
      const Dimension whole = isReversed ? Measure(third, first, 60) : Measure(first, third, 60),
                      part = Measure(second, first, 70);
      const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {whole});
      ASSERT_EQ(Add(system, part), S_OK);
      ExpectCovered(part, 10, 40);
      // The whole angle from 10 to 100 gives up the 30 degrees of its new neighbour, whichever ray
      // it was measured from.
      ExpectCovered(whole, 40, 100);

      const Dimension last = Measure(third, Draw(130, directions & 1), 80);
      ASSERT_EQ(Add(system, last), S_OK);
      ExpectCovered(last, 100, 130);
      ASSERT_EQ(system->RemoveDimension(whole.dimension), S_OK);
      ExpectCovered(last, 100, 130);
      // Once the angle from 40 to 100 has left, its neighbour before it grows to 100, and the one
      // behind it stays as it is.
      ExpectCovered(part, 10, 100);
    }
}

TEST_F(AngleChainTest, LeavesWhatStillCoversTheAngle) {
  const Ray rays[] = {Draw(8, false), Draw(77, false), Draw(94, false), Draw(142, false)};
  // The angle from 8 to 94 ends where the narrow one starts and could take over its stretch, but
  // 77 to 142 still covers it.
  const Dimension narrow = Measure(rays[2], rays[3], 60), wide = Measure(rays[1], rays[3], 60),
                  beside = Measure(rays[0], rays[2], 60);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {narrow, wide, beside});
  ASSERT_EQ(system->RemoveDimension(narrow.dimension), S_OK);
  ExpectCovered(wide, 77, 142);
  ExpectCovered(beside, 8, 94);
}

TEST_F(AngleChainTest, SplitsAnAngleOfMoreThanHalfATurn) {
  const Ray first = Draw(0, false), second = Draw(90, false), third = Draw(270, false);
  const Dimension whole = Measure(first, third, 60), part = Measure(first, second, 70);
  const QORIDrwDimSystem_var system = MakeSystem(DimSystemChained, {whole});
  // Between rays at 0 and 270 there is also the angle of 90 degrees on the other side. The sector
  // chooses the large one, and the update is needed before the ends can be checked.
  whole.dimension->SetAngleSector(DrwDimSector0);
  whole.feature->Update(nullptr);
  ExpectCovered(whole, 0, 270);
  ASSERT_EQ(Add(system, part), S_OK);
  ExpectCovered(part, 0, 90);
  // The rest is exactly half a turn, where the two sides are equally large and the value alone
  // couldn't tell which one is shown.
  ExpectCovered(whole, 90, 270);
}

// ------------------------------------------------------------------------------------------------------------------
// In the view of a part

class PartChainTest : public PartDimension {
 protected:
  // The chain starts with one dimension and others are added later. Constant offset and centred
  // values are set here and not left to defaults.
  QORIDrwDimSystem_var MakeChain(const QORIDrwDimDimension_var& first) const {
    QORDimSystemDefinition definition;
    definition.SystemType = DimSystemChained;
    definition.SetOffsetMode(SystOffsetConstant);
    definition.SetValueAlignmentMode(SystAlignCenter);
    return QORDrwDimSystemFactory(view).CreateDimSystem(first, definition);
  }
  static HRESULT Add(const QORIDrwDimSystem_var& system, const QORIDrwDimDimension_var& dimension) {
    QORIDrwDimDimension_var member;
    return system->AddDimension(dimension, member.Receive(), nullptr, 0, 1);
  }
  static double GetValue(const QORIDrwDimDimension_var& dimension) { return dimension->GetValue()->GetValue(); }

  // A hole is picked on its edge but measured at its axis: 31 is 25 + 6 for the left one and 80 is
  // 70 + 10 for the right one.
  const Pick leftSide{{0, 20}}, rightSide{{100, 20}}, leftHole{{31, 30}, AnnPickAxis}, rightHole{{80, 30}, AnnPickAxis};
};

TEST_F(PartChainTest, FollowsThePartAndLeavesNoConnectorBehind) {
  const QORIDrwDimDimension_var middle = Create(DrwDimDistance, {leftSide, rightSide}, {50, -10}),
                                left = Create(DrwDimDistance, {leftSide, leftHole}, {12, -20}),
                                right = Create(DrwDimDistance, {rightHole, rightSide}, {90, -30});
  const QORIDrwDimSystem_var system = MakeChain(middle);
  ASSERT_TRUE(system);
  // Counted when the three dimensions and the chain exist, so that only what joining and leaving
  // add would make a difference.
  const int before = CountFeatures(sheet);
  EXPECT_EQ(Add(system, left), S_OK);
  EXPECT_EQ(Add(system, right), S_OK);
  // Both ends have given way: from 0 to 100 it shrinks to the part between the holes, 25 to 70.
  EXPECT_NEAR(GetValue(middle), 45, Near);
  Plate::MoveHole(plate.left, 30, 30);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_NEAR(GetValue(middle), 40, Near);

  EXPECT_EQ(system->RemoveDimension(middle), S_OK);
  // The new ends of the middle one needed connectors to the holes. When it leaves, none of them
  // may stay in the drawing.
  EXPECT_EQ(CountFeatures(sheet), before);
  QORDeleteFeature(middle);
  Plate::MoveHole(plate.right, 75, 30);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  // The left one has taken over the stretch up to the right hole, and follows that hole to 75. The
  // right one keeps 100 - 75 = 25.
  EXPECT_NEAR(GetValue(left), 75, Near);
  EXPECT_NEAR(GetValue(right), 25, Near);
}

// The distance between two holes would run from centre to centre by itself, and lead the others there.
TEST_F(PartChainTest, StaysLevelBetweenHolesOfDifferentHeights) {
  // The right hole is raised by 10. From centre to centre the holes are now about 46.1 apart,
  // while the chain has to show the 45 along its direction.
  Plate::MoveHole(plate.right, 70, 40);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  const Pick raisedHole{{80, 40}, AnnPickAxis};
  const QORIDrwDimDimension_var middle = Create(DrwDimDistance, {leftSide, rightSide}, {50, -10}),
                                left = Create(DrwDimDistance, {leftSide, leftHole}, {12, -20}),
                                right = Create(DrwDimDistance, {raisedHole, rightSide}, {90, -30});
  const QORIDrwDimSystem_var system = MakeChain(middle);
  ASSERT_TRUE(system);
  EXPECT_EQ(Add(system, left), S_OK);
  EXPECT_EQ(Add(system, right), S_OK);
  // The text tells what is shown, and equal heights of both ends tell that the line runs level.
  const auto expect = [](const QORIDrwDimDimension_var& dimension, const char* shown) {
    const MemberLines lines(dimension);
    EXPECT_EQ(ReadTexts(dimension), shown);
    EXPECT_NEAR(lines.ends[0].y, lines.ends[1].y, Near);
  };
  expect(left, "25");
  expect(middle, "45");
  expect(right, "30");
  // Moved in both directions. Only the shift from 70 to 75 may show, in both members that meet at
  // this hole.
  Plate::MoveHole(plate.right, 75, 45);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  expect(middle, "50");
  expect(right, "25");
}

TEST_F(PartChainTest, ClosesOverAHoleThatIsGone) {
  for (const int deleted : {1, 2}) {
    SCOPED_TRACE(deleted);
    // At 45 between the other two holes, so that the chain consists of 25, 20, 25 and 30.
    const QORISpecObject_var hole = plate.AddHole(45, 30, 6);
    Sheet::Update(view);
    const QORIDrwDimSystem_var chain =
        LineUp(DimSystemChained, {12, -20}, {leftSide, leftHole, {{48, 30}, AnnPickAxis}, rightHole, rightSide});
    QORDeleteFeature(hole);
    QORUpdateContainer(sheet.GetContainer());
    for (const int i : {1, 2}) EXPECT_TRUE(IsMarked(GetMembers(chain)[i]));
    // The members are listed again for each use, since the deletion changes the list.
    QORDeleteFeature(GetMembers(chain)[deleted]);
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    const SystemMembers members = GetMembers(chain);
    ASSERT_EQ(members.size(), 3u);
    // The two parts that met at the lost hole, 20 and 25, have become one of 45. The others are as
    // before.
    for (const auto& [i, value] : {std::pair(0, 25), {1, 45}, {2, 30}}) EXPECT_NEAR(GetValue(members[i]), value, Near);
    EXPECT_FALSE(IsMarked(members[1]));
  }
}

// The place of a single line counts from the end of the edge that it measures.
TEST_F(PartChainTest, StaysAtItsHeightWhoeverJoinsAndLeaves) {
  AddBox({40, 15}, {60, 50}, 5, 10, 1);
  Sheet::Update(view);
  // One single member from side to side at height -20, the height that has to last.
  const QORIDrwDimSystem_var chain = LineUp(DimSystemChained, {50, -20}, {leftSide, rightSide});
  const auto expectHeight = [&] {
    for (const QORIDrwDimDimension_var& member : GetMembers(chain))
      for (const QORMathPoint2D& end : MemberLines(member).ends) EXPECT_NEAR(end.y, -20, Near);
  };
  for (const double x : {40, 60}) {
    // Made at -30 on purpose: the new member has to come to the chain, and not the chain to it.
    ASSERT_EQ(Add(chain, Create(DrwDimDistance, {leftSide, {{x, 40}}}, {20, -30})), S_OK);
    QORIDrwDimSystemMdl_var(chain)->ReleaseMembersUpdate();
    expectHeight();
  }
  // The middle one of three leaves, so a neighbour is given a new end, and with it another edge to
  // count its height from.
  QORDeleteFeature(GetMembers(chain)[1]);
  QORUpdateContainer(sheet.GetContainer());
  expectHeight();
}

// Each dimension has connectors of its own: what they lead to counts.
TEST_F(PartChainTest, TakesInWhatHangsOnTheSameEdge) {
  const auto measure = [&](const Pick& from, const Pick& to) { return Create(DrwDimDistance, {from, to}, {50, -10}); };
  const QORIDrwDimSystem_var system = MakeChain(measure(leftSide, leftHole));
  ASSERT_TRUE(system);
  // It covers the same stretch as the member that is there, although its connectors are others, so
  // it would add nothing.
  EXPECT_EQ(Add(system, measure(leftSide, leftHole)), E_FAIL);
  // It touches the chain nowhere: the only member ends at the left hole. Two lines further down it
  // is accepted, when the part between the holes has joined.
  EXPECT_EQ(Add(system, measure(rightHole, rightSide)), E_FAIL);
  EXPECT_EQ(Add(system, measure(leftHole, rightHole)), S_OK);
  EXPECT_EQ(Add(system, measure(rightHole, rightSide)), S_OK);
}

// The hole up to which it should reach is gone.
TEST_F(PartChainTest, LeavesANeighbourAsItWasWhenItCantBeRebuilt) {
  // From the side of the part to a drawn line at x = 60, which can be moved by a typed value.
  const QORMathPoint2D bottom(60, 5), top(60, 45), picks[] = {{0, 20}, {60, 20}}, place(30, -10);
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&bottom.x, &top.x);
  const auto measureToLine = [&] {
    QORAnn3D2DSelection side(view, FindItem(picks[0]), nullptr, &picks[0], AnnPickElement,
                             QORAnnConfiguration::AnnGvqConfig),
        drawn(view, line, nullptr, &picks[1], AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
    QORAnn2DType type;
    side.Compute2DType(type);
    return QORDrwDimFactory(view).CreateDrwDimension(DrwDimDistance, {&side, &drawn}, &place.x, DrwDimProjectedMeasure,
                                                     DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0,
                                                     false);
  };
  // Two equal dimensions, each in a chain of its own: one only measures, and the other drives the
  // line.
  const QORIDrwDimDimension_var measured = measureToLine(), driving = measureToLine();
  ASSERT_TRUE(measured && driving);
  const QORICst_var drives = driving;
  drives->SetMode(QORCstVal_Mode_Constrained);
  const QORIDrwDimSystem_var chains[] = {MakeChain(measured), MakeChain(driving)};
  const QORIDrwDimDimension_var joining[] = {Create(DrwDimDistance, {leftSide, leftHole}, {12, -20}),
                                             Create(DrwDimDistance, {leftSide, leftHole}, {12, -20})};
  // The dimensions that are about to join end at this hole, so the update fails because of them.
  QORDeleteFeature(plate.left);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), E_FAIL);
  const int before = CountFeatures(sheet);
  // The results aren't looked at. What counts is that the neighbours and the number of features
  // are the same afterwards.
  for (const int i : {0, 1}) QORIDrwDimLineUp_var(chains[i])->AddDimension(joining[i], 0);
  EXPECT_EQ(CountFeatures(sheet), before);
  EXPECT_EQ(drives->GetMode(), QORCstVal_Mode_Constrained);
  // Both neighbours end at the same line, so the value typed for one of them has to show in the
  // other one, too. That proves that each still hangs on the line.
  drives->SetValue(65);
  for (const QORIDrwDimDimension_var& neighbour : {measured, driving}) {
    SCOPED_TRACE(neighbour == driving ? "driving" : "measured");
    if (neighbour == measured) QORISpecObject_var(measured)->Update(nullptr);  // the other one shows it at once
    EXPECT_FALSE(IsMarked(neighbour));
    EXPECT_NEAR(GetValue(neighbour), 65, Near);
  }
}

}  // namespace
