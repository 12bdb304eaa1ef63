// Random series of what users do to systems: whatever they do, the lines stay in order.
#include <algorithm>
#include <random>
#include <set>

#include "host/drawing/commands.h"
#include "host/features/copy_paste.h"
#include "host/features/document.h"
#include "tests/dimension_system/scene.h"

namespace {

// One run: the same seed repeats the same choices, as long as the standard library is the same.
struct Series {
  int seed;
  double scale;
  bool doPostsCross;  // when they are moved
};

// Twelve posts stand in a row, and each step picks a random action on them or on the systems
// between them. Start, CopyOrDelete, Change and MovePost act on the drawing; ExpectOrder then
// checks each system by its type. All choices come from random_, so a call to Pick that is added
// or left out changes the rest of the series.
class SystemSeries : public DimensionSystemScene, public testing::WithParamInterface<Series> {
 protected:
  SystemSeries() {
    QORIDftViewMakeUp_var(scene.view)->SetScale(GetParam().scale);
    for (int i = 0; i < 12; ++i) posts_.push_back(Stand(GetPlace(i, i)));
  }

  int Pick(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
  const Post& PickPost() { return posts_[Pick(posts_.size())]; }
  std::vector<QORIDrwDimSystem_var> ListSystems() const {
    QORListValQORBaseUnknown_var systems;
    scene.GetContainer()->ListMembers("QORIDrwDimSystem", systems);
    return {systems.begin(), systems.end()};
  }

  void Start() {
    // The last post is left out, since from + 1 must exist.
    const int from = Pick(posts_.size() - 1);
    static constexpr QORDrwDimSystemType types[] = {DimSystemChained, DimSystemStacked, DimSystemCumulated};
    MakeSystem(types[Pick(3)], {Measure(posts_[from], posts_[from + 1], 20 + Pick(50))});
  }
  void CopyOrDelete(const QORIDrwDimSystem_var& system, int count) {
    // With up to four systems one is copied, from five on one is deleted, which keeps their number
    // small.
    if (count > 4) {
      QORDeleteFeature(system);
      return;
    }
    ASSERT_EQ(QORClipboard::Copy({system}), S_OK);
    EXPECT_TRUE(QORClipboard::Paste(scene.view).Size());
  }
  void Change(const QORIDrwDimSystem_var& system) {
    const std::vector<Dimension> members = ListMembers(system);
    const QORIDrwDimSystemMdl_var model = system;
    QORIDrwDimDimension_var joined;
    // A dimension that was made before may run beside other links of a chain, which then has no clear order.
    const int first = members.empty() || GetParam().doPostsCross ? 0 : 2;
    // An empty system gets 0 or 1, so the cases that take a random member never see an empty list.
    // Otherwise it is 0 to 12, or 2 to 12 where first is 2.
    switch (first + Pick(members.empty() ? 2 : 13 - first)) {
      case 0:
      case 1: {  // refused where it has nothing in common with the others
        const Post &from = PickPost(), &to = PickPost();
        const Dimension made = from.line == to.line ? Dimension() : Measure(from, to, 20 + Pick(50));
        // A refused dimension would otherwise stay in the drawing outside the system.
        if (made.feature && FAILED(system->AddDimension(made.feature, joined.Receive(), nullptr, 0, 1)))
          QORDeleteFeature(made.feature);
        break;
      }
      case 2:
      case 3:
      case 4:
      case 5:
      case 6: {
        const Post& post = PickPost();
        QORMathPoint2D top = GetTop(post);
        system->AddDimension(post.line, joined.Receive(), &top, 0, 1);
        break;
      }
      case 7:
        QORDeleteFeature(members[Pick(members.size())].feature);
        break;
      case 8: {
        const Dimension leaving = members[Pick(members.size())];
        EXPECT_EQ(system->RemoveDimension(leaving.dimension), S_OK);
        QORDeleteFeature(leaving.feature);
        break;
      }
      case 9:
        EXPECT_EQ(model->OffsetSystem({0, Pick(9) - 4.0}, DimMovesLine, DimSectorKept, nullptr), S_OK);
        break;
      case 10:
        QORDrawingCommands::Move({system}, QORMathTransformation2D({}, {0, Pick(9) - 4.0}));
        break;
      case 11: {
        const double motion[] = {0, Pick(9) - 4.0};
        members[Pick(members.size())].dimension->Move(motion);
        break;
      }
      case 12: {
        const QORMathPoint2D place(0, 20 + Pick(50));
        EXPECT_EQ(QORIDrwDimLineUp_var(system)->LineUp(&place), S_OK);
        break;
      }
    }
    model->ReleaseMembersUpdate();
  }
  // Read from the line itself, as MovePost changes that and leaves x of the post as it was.
  static QORMathPoint2D GetTop(const Post& post) {
    QORMathPoint2D start, end;
    IDMCurve2D_var(post.line)->GetEndPoints(&start.x, &end.x);
    return end;
  }
  // No two posts have the same.
  static double GetPlace(int field, int post) { return 10 * field + 0.5 * post; }
  void MovePost() {
    const int post = Pick(posts_.size());
    // Without crossing, a post stands at most 3 to the right of its first place, and the next
    // place is 10.5 further on, so their order stays.
    const double x =
        GetPlace(GetParam().doPostsCross ? Pick(20) : post, post) + (GetParam().doPostsCross ? 0 : Pick(4));
    const QORMathPoint2D foot(x, Pick(3)), top(x, 10 + Pick(5));
    EXPECT_EQ(QORSketchServices::SetLine(posts_[post].line, &foot.x, &top.x), S_OK);
  }
  void CloseAndLoad() const {
    QORDocument* const document = QORILinkableObject_var(scene.drawing)->GetDocument();
    document->Close();
    document->Load();
  }

  void ExpectOrder(const QORIDrwDimSystem_var& system) const {
    QORDrwDimSystemType type;
    ASSERT_EQ(system->GetSystemType(&type), S_OK);
    SCOPED_TRACE(testing::Message() << "system of type " << type);
    const std::vector<Dimension> members = ListMembers(system);
    if (members.empty()) return;
    std::set<QORBaseUnknown*> known;
    std::map<double, int> ends;  // and how many members have one there
    for (const Dimension& member : members) {
      EXPECT_TRUE(known.insert(member.feature->GetImpl()).second) << "each member once";
      EXPECT_EQ(member.feature->GetFather(), system);
      EXPECT_FALSE(member.IsMarked());
      const auto [start, end] = member.GetEnds();
      // Rounded to tenths, ends on one post fall together, while the posts, at multiples of 0.5,
      // stay apart.
      ++ends[std::round(10 * start.x) / 10];
      ++ends[std::round(10 * end.x) / 10];
    }
    if (type != DimSystemStacked) {
      for (const Dimension& member : members) EXPECT_NEAR(GetHeight(member), GetHeight(members[0]), 1e-6);
      if (!GetParam().doPostsCross) {
        // Links that join, and lengths from one origin, have one end more than members: 0 to 1 and
        // 1 to 2 have three.
        EXPECT_EQ(ends.size(), members.size() + 1) << "there is a gap";
      }
      return;
    }
    // To the left of their origin and to its right, the lines rise from the same height.
    const auto origin = std::find_if(ends.begin(), ends.end(),
                                     [&](const auto& end) { return end.second == static_cast<int>(members.size()); });
    ASSERT_NE(origin, ends.end());
    std::vector<double> sides[2];
    for (const Dimension& member : members) {
      const auto [start, end] = member.GetEnds();
      // Members to the left of the origin go into sides[1], the others into sides[0].
      sides[(start.x + end.x) / 2 < origin->first].push_back(GetHeight(member));
    }
    for (std::vector<double>& heights : sides) {
      std::sort(heights.begin(), heights.end());
      // The lines are 8 apart on paper, so 16 in a view at scale 0.5 and 4 at scale 2.
      for (std::size_t i = 1; i < heights.size(); ++i)
        EXPECT_NEAR(heights[i] - heights[i - 1], 8 / GetParam().scale, 1e-6);
    }
    if (sides[0].empty() || sides[1].empty()) return;
    EXPECT_NEAR(sides[0][0], sides[1][0], 1e-6);
  }

  std::vector<Post> posts_;
  std::mt19937 random_{static_cast<unsigned>(GetParam().seed)};
};

TEST_P(SystemSeries, KeepsLinesInOrder) {
  // The series stops at the first failure, so that the trace names the step where it came up.
  for (int step = 0; step < 150 && !HasFailure(); ++step) {
    SCOPED_TRACE(testing::Message() << "step " << step);
    const std::vector<QORIDrwDimSystem_var> systems = ListSystems();
    const int action = Pick(12);
    if (step % 40 == 39) {
      CloseAndLoad();
    } else if (action == 0) {
      QORUndoManager::Redo();
    } else if (action < 3) {
      QORUndoManager::Undo();
    } else {
      // It stays open until the update below is done, so the change and what follows from it are
      // undone together.
      const Step change;
      // Action 3 starts a system while there are fewer than four, and otherwise moves a post.
      if (systems.empty() || (action == 3 && systems.size() < 4))
        Start();
      else if (action < 6)
        MovePost();
      else if (action == 6)
        CopyOrDelete(systems[Pick(systems.size())], systems.size());
      else
        Change(systems[Pick(systems.size())]);
      QORUpdateContainer(scene.GetContainer());
    }
    // Listed again, since the step may have added or deleted systems.
    for (const QORIDrwDimSystem_var& system : ListSystems()) ExpectOrder(system);
  }
}

INSTANTIATE_TEST_SUITE_P(, SystemSeries,
                         testing::Values(Series{1, 1.0, false}, Series{2, 0.5, false}, Series{3, 2.0, false},
                                         Series{4, 1.0, true}, Series{5, 0.5, true}));

}  // namespace
