// Blocks that stand side by side, such as the ramps of a skate park. What is seen of the wall between two of them
// belongs to the higher one.
#include <functional>

#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/profile.h"

namespace {

// Builds two blocks in one part, the second starting where the first ends, and checks that
// dimensions to the wall between them hold on to it while the blocks change their heights.
// ExpectWidths changes both pads and their common wall step by step and compares the two widths;
// the tests supply the dimensions, taken from above or in a section. The last test swaps the whole
// part for another one instead, with its blocks added in a different order.
class SharedWall : public PartDimension {
 protected:
  static constexpr double width = 2400, otherWidth = 3600, depth = 1200;

  static std::vector<double> Draw(double height) { return {0, 0, 1, depth, 0, 1, depth, height, 1, 0, height}; }
  // From the place on, against the normal of its plane.
  static QORISpecObject_var AddBlock(const QORISpecObject_var& tool, double from, double size, double height) {
    // The normal of this plane is x cross z, which is (0, -1, 0), so a negative size is what makes
    // the block grow towards +y: from 0 with -2400 it fills 0 to 2400.
    return QORPartBuilder::AddPad(tool, {{0, from, 0}, {1, 0, 0}, {0, 0, 1}}, ToProfile(Draw(height)), -size);
  }

  QORDocument* GetDocument() const { return QORFeature::Of(tool)->GetContainer()->GetDocument(); }
  QORIProduct_var GetRoot() const { return QORPartBuilder::GetRoot(GetDocument()); }
  // Of both, whichever is the higher one; the wall between them moves at last.
  void ExpectWidths(
      const QORIDrwDimDimension_var& ofFirst, const QORIDrwDimDimension_var& ofSecond,
      const std::function<void(double)>& expectAt = [](double) {}) const {
    // The fixture starts with the first block higher, 700 to 500, and from there the higher one
    // changes at each step, so the visible wall changes its owner each time.
    constexpr struct {
      double first, second, wall;
    } steps[] = {{700, 1300, width}, {700, 500, width}, {400, 500, width}, {1500, 500, width}, {1500, 1800, 2700}};
    for (const auto& [height, otherHeight, wall] : steps) {
      SCOPED_TRACE(testing::Message() << height << " and " << otherHeight << " high, wall at " << wall);
      QORFields(first).SetReals("Profile", Draw(height));
      QORFields(second).SetReals("Profile", Draw(otherHeight));
      QORFields(first).SetReal("Size", -wall);
      // The first block ends at its size, so the second has to be laid there as well or a gap
      // would open. It keeps its size: with the wall at 2700 it ends at 6300, and its width is
      // still 3600.
      Lay(second, {{0, wall, 0}, {1, 0, 0}, {0, 0, 1}});
      Expect(ofFirst, wall);
      Expect(ofSecond, otherWidth);
      expectAt(wall);
    }
  }

  // Has to stay above the blocks: members are initialised in the order of their declaration, and
  // both blocks are added to this tool.
  const QORISpecObject_var tool = QORPartBuilder::GetTool(QORPartBuilder::CreatePart("Park"));
  const QORISpecObject_var first = AddBlock(tool, 0, width, 700), second = AddBlock(tool, width, otherWidth, 500);
};

TEST_F(SharedWall, IsStillSeenFromAboveWhenTheOtherBlockBecomesTheHigherOne) {
  view = sheet.Show(GetRoot(), Sheet::Top());
  const Pick start{{500, 0}}, wall{{500, width}}, end{{500, width + otherWidth}};
  const QORIDrwDimDimension_var length = Create(DrwDimLength, {wall}, {500, width + 200});
  const QORIDrwLeader_var note = WriteNote(view, wall.point, FindItem(wall.point));
  ExpectWidths(Create(DrwDimDistance, {start, wall}, {-300, 500}), Create(DrwDimDistance, {wall, end}, {-300, 3000}),
               [&](double at) {
                 Expect(length, depth);
                 // The leader keeps its 500 along the wall and follows it across, at last to 2700.
                 EXPECT_LT(note->GetPoint(1).DistanceTo({500, at}), 1e-6);
               });
}

TEST_F(SharedWall, IsStillCutWhenTheOtherBlockBecomesTheHigherOne) {
  view = sheet.Show(GetRoot(), {{depth / 2, 0, 0}, {0, 1, 0}, {0, 0, 1}});
  // The line of the cut reaches beyond both ends, even beyond 6300 where the second block ends in
  // the last step.
  Sheet::Cut(view, {-100, 0, 7000, 0});
  // At 600 there is just the first block, 700 high beside one of 500; the outer ends are picked at
  // 100, below the top of either.
  const Pick start{{0, 100}}, wall{{width, 600}}, end{{width + otherWidth, 100}};
  ExpectWidths(Create(DrwDimDistance, {start, wall}, {500, -300}), Create(DrwDimDistance, {wall, end}, {3000, -300}));
}

// The others stand where they stood, so that it is clear which one is higher now.
TEST_F(SharedWall, BelongsToItsBlockInARevisionMadeInAnotherOrderWithAHigherOne) {
  constexpr double end = width + otherWidth, lastWidth = 2000;
  AddBlock(tool, end, lastWidth, 900);
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Site")),
                        instance = QORProductBuilder::AddInstance(root, GetDocument());
  view = sheet.Show(root, {{0, 0, 0}, {0, 1, 0}, {0, 0, 1}});
  const QORIDrwDimDimension_var height = Create(DrwDimDistance, {{{width / 2, 0}}, {{width / 2, 700}}}, {-300, 300}),
                                others = Create(DrwDimLength, {{{width + 100, 500}}}, {width + 500, 900});
  Expect(height, 700);
  QORDocument* const next = QORPartBuilder::CreatePart("Park");
  // The second block comes first here, so an edge that was looked up by the order of the pads
  // would be found on the wrong block: the height would read 500 instead of 1300.
  AddBlock(QORPartBuilder::GetTool(next), width, otherWidth, 500);
  AddBlock(QORPartBuilder::GetTool(next), 0, width, 1300);
  AddBlock(QORPartBuilder::GetTool(next), end, lastWidth, 900);
  const QORIProduct_var replacement = QORPartBuilder::GetRoot(next);
  QORFields(instance).SetObject("Reference", replacement);
  Expect(height, 1300);
  Expect(others, otherWidth);
}

}  // namespace
