// Whatever happens to a row of dimensions: its lines and values never lie on each other, nothing moves unless something
// has changed, and each value is the distance between its posts.
#include <algorithm>
#include <cmath>
#include <random>
#include <sstream>

#include "host/drawing/commands.h"
#include "host/features/document.h"
#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"
#include "tests/dimension_system/scene.h"
#include "tests/standard_scene.h"

namespace {

// Works at random on a row of dimensions over eight posts and checks after each change that the
// row is still sound. One round makes a change, updates, checks the geometry, and takes a text
// picture of the row. Further updates, undo and redo, or closing and loading must then give the
// same picture. The random numbers are seeded by the test's parameter, and all choices draw on one
// generator, so an added or dropped draw changes everything after it. A flag remembers that a
// member was dragged out of line, which relaxes some checks until the row is lined up again.
struct Extent {
  explicit Extent(const std::vector<QORMathPoint2D>& points) {
    for (const QORMathPoint2D& point : points) {
      left = std::min(left, point.x), right = std::max(right, point.x);
      bottom = std::min(bottom, point.y), top = std::max(top, point.y);
    }
  }
  // The overlap must exceed the tolerance in both directions, so boxes that only touch don't
  // count. Lines from 0 to 20 and from 20 to 50 share an end and overlap by 0.
  bool Covers(const Extent& other) const {
    constexpr double touch = 0.01;
    return std::min(right, other.right) - std::max(left, other.left) > touch &&
           std::min(top, other.top) - std::max(bottom, other.bottom) > touch;
  }
  // Starts inside out, so that the first point sets all four sides. Without points it covers
  // nothing.
  double left = HUGE_VAL, right = -HUGE_VAL, bottom = HUGE_VAL, top = -HUGE_VAL;
};

class RowUnderWork : public DimensionSystemScene,
                     public testing::WithParamInterface<std::tuple<QORDrwDimSystemType, int>> {
 protected:
  void SetUp() override {
    ASSERT_EQ(ImportStandard(scene), S_OK);
    for (int i = 0; i < 8; ++i) posts_.push_back(Stand(FindFreePlace()));
    if (type_ != DimSystemSymmetric) {
      row_ = MakeSystem(type_, {Measure(posts_[0], posts_[1], 40)});
      return;
    }
    // Sorted, the posts 3 and 4 are the middle pair, with three posts left on either side for the
    // symmetric row to grow.
    std::ranges::sort(posts_, {}, &Post::x);
    row_ = MakeForeignSystem(type_, {Measure(posts_[3], posts_[4], 40)});
  }

  // An index from 0 to count - 1, so count must be at least 1.
  int Pick(std::size_t count) { return std::uniform_int_distribution(0, static_cast<int>(count) - 1)(random_); }
  double PickLength(double from, double to) { return std::uniform_real_distribution(from, to)(random_); }
  double FindFreePlace(double from = 0, double to = 300) {
    for (;;) {
      const double x = std::round(PickLength(from, to));
      // Whole numbers at least 3 away from each post. A post rules out at most five of them, so
      // eight rule out at most 40 of the 301 by default, and the search soon ends. A much narrower
      // range could make it run forever.
      if (std::ranges::none_of(posts_, [x](const Post& post) { return std::abs(post.x - x) < 3; })) return x;
    }
  }

  // Answers what was done.
  std::string Work() {
    std::ostringstream told;
    const std::vector<Dimension> members = ListMembers(row_);
    const Dimension member = members[Pick(members.size())];
    Post& post = posts_[Pick(posts_.size())];
    // Adding has three of the nine chances, so that rows tend to grow.
    switch (Pick(9)) {
      case 0:
      case 1:
      case 2: {  // what is measured already is refused
        told << "measures " << post.x;
        QORMathPoint2D top(post.x, 10);
        QORIDrwDimDimension_var joined;
        row_->AddDimension(post.line, joined.Receive(), &top, 0, 1);
        QORIDrwDimSystemMdl_var(row_)->ReleaseMembersUpdate();
        break;
      }
      case 3:
        // Leaves at least two members after a removal.
        if (members.size() < 3) break;
        told << "removes " << member.GetValue();
        // Half of the time the member is taken out of the row first, otherwise it is deleted while
        // still part of it.
        if (Pick(2)) {
          EXPECT_EQ(row_->RemoveDimension(member.dimension), S_OK);
        }
        QORDeleteFeature(member.feature);
        break;
      case 4:
        told << "puts another post in place of " << post.x;
        // Members that measured this post lose it. The new one is a different feature, so they
        // don't get it back.
        QORDeleteFeature(post.line);
        post = Stand(FindFreePlace());
        break;
      case 5: {
        const double way = PickLength(-50, 50);
        told << "drags " << member.GetValue() << " by " << way;
        QORDrawingCommands::Move({member.feature}, QORMathTransformation2D({}, {0, way}));
        // Stays set until the row is lined up at the end of the round.
        isOutOfLine_ = true;
        break;
      }
      case 6: {
        told << "moves " << post.x;
        MovePost(post);
        told << " to " << post.x;
        break;
      }
      case 7:
        told << "turns the view";
        // Multiples of 30 degrees, from 0 to 330.
        QORIDftViewMakeUp_var(scene.view)->SetAngle(Pick(12) * QORPI / 6);
        break;
      case 8:
        told << "scales the view";
        // Half, full or double size.
        QORIDftViewMakeUp_var(scene.view)->SetScale(std::pow(2, Pick(3) - 1));
        break;
    }
    return told.str();
  }
  void MovePost(Post& post) {
    double x = FindFreePlace();
    // Where posts pass each other, a chain has no clear order.
    const auto isPassed = [&](const Post& other) { return (other.x - post.x) * (other.x - x) < 0; };
    if (type_ == DimSystemChained && std::ranges::any_of(posts_, isPassed)) x = post.x + 1;
    // The record has to follow the line, as the soundness check compares the dimensions with it.
    post.x = x;
    const QORMathPoint2D foot(x, 0), top(x, 10);
    EXPECT_EQ(QORSketchServices::SetLine(post.line, &foot.x, &top.x), S_OK);
  }
  void Update() const { QORUpdateContainer(scene.GetContainer()); }
  void CloseAndLoad() const {
    QORDocument* const drawing = QORILinkableObject_var(scene.drawing)->GetDocument();
    drawing->Close();
    drawing->Load();
  }

  // What the user sees of it.
  std::string Look() const {
    std::ostringstream seen;
    for (const Dimension& member : ListMembers(row_)) {
      seen << '\n' << member.GetValue() << (member.IsMarked() ? " marked" : "");
      std::vector<QORMathPoint2D> points = GetValueBox(member.dimension);
      const auto [start, end] = member.GetEnds();
      points.insert(points.begin(), {start, end});
      for (const QORMathPoint2D& point : points)
        seen << "  " << std::round(point.x * 1e4) / 1e4 + 0. << ' ' << std::round(point.y * 1e4) / 1e4 + 0.;
    }
    return seen.str();
  }

  void ExpectSound() const {
    const std::vector<Dimension> members = ListMembers(row_);
    for (const Dimension& member : members) {
      const auto [start, end] = member.GetEnds();
      // A marked member has lost what it measured, so its ends needn't stand at a post.
      if (member.IsMarked()) continue;
      for (const double x : {start.x, end.x})
        EXPECT_TRUE(std::ranges::any_of(posts_, [x](const Post& post) { return std::abs(post.x - x) < 1e-6; })) << x;
      EXPECT_NEAR(member.GetValue(), std::abs(end.x - start.x), 1e-6);
    }
    for (auto member = members.begin(); member != members.end(); ++member)
      for (auto other = members.begin(); other != member; ++other) ExpectApart(*member, *other);
  }
  void ExpectApart(const Dimension& member, const Dimension& other) const {
    const bool hasOneLine = type_ == DimSystemChained || type_ == DimSystemCumulated;
    // One that has lost its posts stays on the line where others may be measured now.
    if (hasOneLine && (member.IsMarked() || other.IsMarked())) return;
    const auto getLine = [](const Dimension& of) {
      const auto [start, end] = of.GetEnds();
      // A level line has no height and could never cover another. With 0.1 added, two lines at the
      // same height overlap, while lines a step apart don't.
      return Extent({start, end + QORMathVector2D(0, 0.1)});
    };
    const std::string both = std::to_string(member.GetValue()) + " and " + std::to_string(other.GetValue());
    // Cumulated lines start at one post and share one height, so they lie on each other by design.
    if (type_ != DimSystemCumulated) {
      EXPECT_FALSE(getLine(member).Covers(getLine(other))) << "the lines of " << both << Look();
    }
    if (isOutOfLine_ && !hasOneLine) return;  // the hand has put it over the others
    EXPECT_FALSE(Extent(GetValueBox(member.dimension)).Covers(Extent(GetValueBox(other.dimension))))
        << "the values " << both << Look();
  }

  const QORDrwDimSystemType type_ = std::get<0>(GetParam());
  std::mt19937 random_{static_cast<unsigned>(std::get<1>(GetParam()))};
  std::vector<Post> posts_;
  QORIDrwDimSystem_var row_;
  bool isOutOfLine_ = false;
};

TEST_P(RowUnderWork, StaysInOrder) {
  std::string told;
  // Stops at the first failure, so the last line of the trace names the change that caused it.
  for (int step = 0; step < 40 && !HasFailure(); ++step) {
    {
      const Step change;
      told += "\n" + Work();
      // Updated within the step, so that undo and redo cover the layout as well.
      Update();
    }
    SCOPED_TRACE(told);
    ExpectSound();
    const std::string before = Look();
    // Compares twice: at once, and after an update that has nothing new to work on and so may move
    // nothing.
    const auto expectSame = [&](const char* when) {
      EXPECT_EQ(Look(), before) << when;
      Update();
      EXPECT_EQ(Look(), before) << when << ", and updated";
    };
    expectSame("changed");
    if (step % 3 == 0) {
      QORUndoManager::Undo();
      // Lets the row settle in its undone state, so that redo has to bring the whole picture back
      // from there.
      Update();
      QORUndoManager::Redo();
      expectSame("done again");
    }
    if (step % 5 == 0) {
      CloseAndLoad();
      expectSame("loaded");
    }
    // A row that wasn't dragged is in line already and must look the same. A dragged one may
    // change.
    EXPECT_EQ(row_->Update(2), S_OK);
    if (!isOutOfLine_) expectSame("lined up again");
    // Cleared before the last check, which then also compares the values of rows with several
    // lines.
    isOutOfLine_ = false;
    ExpectSound();
  }
}

// Four kinds with the seeds 1 to 4, as the end of the range is left out: 16 runs.
INSTANTIATE_TEST_SUITE_P(, RowUnderWork,
                         testing::Combine(testing::Values(DimSystemChained, DimSystemStacked, DimSystemCumulated,
                                                          DimSystemSymmetric),
                                          testing::Range(1, 5)));

}  // namespace
