// Scales come in sizes, and so do the documents of their parts: "Cell 5 kg" in one of them is "Cell 15 kg" in the next.
#include <algorithm>
#include <string>

#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"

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
