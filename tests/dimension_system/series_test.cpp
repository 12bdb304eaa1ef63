// Random series of what users do to systems: whatever they do, the lines stay in order.
#include <algorithm>
#include <random>
#include <set>

#include "host/drawing/commands.h"
#include "host/features/copy_paste.h"
#include "host/features/document.h"
#include "tests/dimension_system/scene.h"

namespace {

class SystemSeries : public DimensionSystemScene, public testing::WithParamInterface<std::tuple<int, double>> {
 protected:
  SystemSeries() {
    QORIDftViewMakeUp_var(scene.view)->SetScale(scale_);
    for (int i = 0; i < 12; ++i) posts_.push_back(Stand(10 * i));
  }

  int Pick(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
  const Post& PickPost() { return posts_[Pick(posts_.size())]; }
  static std::vector<Dimension> GetMembers(const QORIDrwDimSystem_var& system) {
    QORListValQORBaseUnknown_var listed;
    EXPECT_EQ(system->GetDimensions(listed), S_OK);
    std::vector<Dimension> members;
    for (const QORBaseUnknown_var& member : listed) members.push_back({member, member, member});
    return members;
  }
  std::vector<QORIDrwDimSystem_var> ListSystems() const {
    QORListValQORBaseUnknown_var systems;
    scene.GetContainer()->ListMembers("QORIDrwDimSystem", systems);
    return {systems.begin(), systems.end()};
  }

  void Start() {
    const int from = Pick(posts_.size() - 1);
    static constexpr QORDrwDimSystemType types[] = {DimSystemChained, DimSystemStacked, DimSystemCumulated};
    MakeSystem(types[Pick(3)], {Measure(posts_[from], posts_[from + 1], 20 + Pick(50))});
  }
  void Change(const QORIDrwDimSystem_var& system) {
    const std::vector<Dimension> members = GetMembers(system);
    const QORIDrwDimSystemMdl_var model = system;
    QORIDrwDimDimension_var joined;
    switch (Pick(members.empty() ? 1 : 9)) {
      case 0: {  // refused where it has nothing in common with the others
        const Post &from = PickPost(), &to = PickPost();
        const Dimension made = from.line == to.line ? Dimension() : Measure(from, to, 20 + Pick(50));
        if (made.feature && FAILED(system->AddDimension(made.feature, joined.Receive(), nullptr, 0, 1)))
          QORDeleteFeature(made.feature);
        break;
      }
      case 1:
      case 2: {
        const Post& post = PickPost();
        QORMathPoint2D top = GetTop(post);
        system->AddDimension(post.line, joined.Receive(), &top, 0, 1);
        break;
      }
      case 3:
        QORDeleteFeature(members[Pick(members.size())].feature);
        break;
      case 4: {
        const Dimension leaving = members[Pick(members.size())];
        EXPECT_EQ(system->RemoveDimension(leaving.dimension), S_OK);
        QORDeleteFeature(leaving.feature);
        break;
      }
      case 5:
        EXPECT_EQ(model->OffsetSystem({0, Pick(9) - 4.0}, 2, 1, nullptr), S_OK);
        break;
      case 6:
        QORDrawingCommands::Move({system}, QORMathTransformation2D({}, {0, Pick(9) - 4.0}));
        break;
      case 7: {
        const QORMathPoint2D place(0, 20 + Pick(50));
        EXPECT_EQ(QORIDrwDimLineUp_var(system)->LineUp(&place), S_OK);
        break;
      }
      case 8:
        if (ListSystems().size() > 6) QORDeleteFeature(system);
        EXPECT_EQ(QORClipboard::Copy({ListSystems().front()}), S_OK);
        EXPECT_GT(QORClipboard::Paste(scene.view).Size(), 0);
        return;
    }
    model->ReleaseMembersUpdate();
  }
  static QORMathPoint2D GetTop(const Post& post) {
    QORMathPoint2D start, end;
    IDMCurve2D_var(post.line)->GetEndPoints(&start.x, &end.x);
    return end;
  }
  void MovePost() {
    const Post& post = PickPost();
    const double x = GetTop(post).x + 1 + Pick(7);
    const auto standsThere = [x](const Post& other) { return std::abs(GetTop(other).x - x) < 1e-6; };
    if (std::any_of(posts_.begin(), posts_.end(), standsThere)) return;  // there is no distance between them
    const QORMathPoint2D foot(x, Pick(3)), top(x, 10 + Pick(5));
    EXPECT_EQ(QORSketchServices::SetLine(post.line, &foot.x, &top.x), S_OK);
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
    std::vector<double> heights;
    std::set<QORBaseUnknown*> known;
    for (const Dimension& member : GetMembers(system)) {
      EXPECT_TRUE(known.insert(member.feature->GetImpl()).second) << "each member once";
      EXPECT_EQ(member.feature->GetFather(), system);
      EXPECT_FALSE(member.IsMarked());
      heights.push_back(GetHeight(member));
    }
    if (heights.empty()) return;
    std::sort(heights.begin(), heights.end());
    const double step = type == DimSystemStacked ? 8 / scale_ : 0;
    // To the left and to the right of their origin, stacked members start anew.
    for (std::size_t i = 1; i < heights.size(); ++i) {
      const double rise = heights[i] - heights[i - 1];
      EXPECT_TRUE(std::abs(rise - step) < 1e-6 || std::abs(rise) < 1e-6) << rise;
    }
  }

  const double scale_ = std::get<1>(GetParam());
  std::vector<Post> posts_;
  std::mt19937 random_{static_cast<unsigned>(std::get<0>(GetParam()))};
};

TEST_P(SystemSeries, KeepsLinesInOrder) {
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
      const Step change;
      if (systems.empty() || (action == 3 && systems.size() < 4))
        Start();
      else if (action < 6)
        MovePost();
      else
        Change(systems[Pick(systems.size())]);
      QORUpdateContainer(scene.GetContainer());
    }
    for (const QORIDrwDimSystem_var& system : ListSystems()) ExpectOrder(system);
  }
}

INSTANTIATE_TEST_SUITE_P(, SystemSeries, testing::Combine(testing::Values(1, 2, 3), testing::Values(1.0, 0.5)));

}  // namespace
