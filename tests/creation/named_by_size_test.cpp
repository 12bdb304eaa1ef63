// Scales come in sizes, and so do the documents of their parts: "Cell 5 kg" in one of them is "Cell 15 kg" in the next.
#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "host/features/link_services.h"
#include "tests/creation/unnamed.h"

namespace {

struct Scale {
  double load, width, length, side;  // of the cell, whose section is square

  static constexpr double sheet = 4, spacer = 3, foot = 20;
  double GetStart() const { return (width - length) / 2; }
  double GetCell() const { return sheet + spacer; }

  QORDocument* MakePart(const char* name, double along, double across, double height) const {
    QORDocument* const part = QORPartBuilder::CreatePart((name + std::to_string(int(load)) + " kg").c_str());
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, {0, 0, 1, along, 0, 1, along, across, 1, 0, across},
                           height);
    return part;
  }
  // In any order.
  QORIProduct_var Assemble(bool isReversed) const {
    QORDocument *const base = MakePart("Base ", width, width, sheet),
                       *const cell = MakePart("Cell ", length, side, side),
                       *const between = MakePart("Spacer ", foot, side, spacer);
    std::vector<std::pair<QORDocument*, QORMathVector>> all = {
        {base, {0, 0, 0}},
        {between, {GetStart(), width / 2, sheet}},
        {cell, {GetStart(), width / 2, GetCell()}},
        {between, {GetStart() + length - foot, width / 2, GetCell() + side}}};
    if (isReversed) std::ranges::reverse(all);
    const QORIProduct_var scale = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Scale"));
    for (const auto& [part, place] : all) QORProductBuilder::AddInstance(scale, part, {{}, place});
    return scale;
  }
};

}  // namespace

TEST_F(PartDimension, StaysAtAPartThatIsNamedAfterItsSize) {
  QORDeleteFeature(view);  // of the plate alone
  constexpr Scale made{5, 200, 80, 12.7};
  view = sheet.Show(made.Assemble(false), Sheet::Front());
  const double start = made.GetStart(), middle = made.GetCell() + made.side / 2, top = made.GetCell() + made.side;
  const Pick left{{start, middle}}, right{{start + made.length, middle}}, above{{start + made.length / 2, top}};
  const QORIDrwDimDimension_var length = Create(DrwDimDistance, {left, right}, {100, 60}),
                                edge = Create(DrwDimDistance, {{{0, 1}}, left}, {20, 60}),
                                height = Create(DrwDimDistance, {{{100, 0}}, above}, {-20, 10});
  for (const Scale& next : {Scale{15, 280, 130, 22}, {30, 350, 150, 40}, made})
    for (const bool isReversed : {false, true}) {
      SCOPED_TRACE(testing::Message() << next.load << " kg" << (isReversed ? ", put together in reverse" : ""));
      QORDocument* const document = QORILinkableObject_var(next.Assemble(isReversed))->GetDocument();
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), document->GetDocId()), S_OK);
      Expect(length, next.length);
      Expect(edge, next.GetStart());
      Expect(height, next.GetCell() + next.side);
    }
}

// Whoever doesn't name his parts has "Part 1", "Part 2" and so on: where one is gone, the next new one isn't its next
// size.
TEST(NumberedParts, AreNotTakenForSizes) {
  const auto makePart = [](const char* name, double length, double height) {
    QORDocument* const part = QORPartBuilder::CreatePart(name);
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, {0, 0, 1, length, 0, 1, length, 10, 1, 0, 10}, height);
    return part;
  };
  const auto assemble = [](const std::vector<std::pair<QORDocument*, QORMathVector>>& all) {
    const QORIProduct_var bench = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Bench"));
    Made made;
    for (const auto& [part, place] : all) made.push_back(QORProductBuilder::AddInstance(bench, part, {{}, place}));
    return made;
  };
  QORDocument *const top = makePart("Part 1", 300, 20), *const vice = makePart("Part 2", 40, 60),
                     *const drawer = makePart("Part 3", 80, 30), *const lamp = makePart("Part 4", 15, 90);
  const QORMathVector under(100, 0, -30);
  const Made made = assemble({{top, {}}, {drawer, under}, {vice, {20, 0, 20}}}),
             next = assemble({{top, {}}, {lamp, {250, 0, 20}}, {drawer, under}});
  EXPECT_EQ(FindCounterpart(made[0], next), QORFeature::Of(next[0]));
  EXPECT_EQ(FindCounterpart(made[1], next), QORFeature::Of(next[2]));
  EXPECT_EQ(FindCounterpart(made[2], next), nullptr);
}
