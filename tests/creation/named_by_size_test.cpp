// Scales come in sizes, and so do the documents of their parts: "Cell 5 kg" in one of them is "Cell 15 kg" in the next.
#include <algorithm>
#include <map>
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

namespace {

QORDocument* MakeBlock(const std::string& name, double length, double height) {
  QORDocument* const part = QORPartBuilder::CreatePart(name.c_str());
  QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, {0, 0, 1, length, 0, 1, length, 10, 1, 0, 10}, height);
  return part;
}

Made Assemble(const std::vector<std::pair<QORDocument*, QORMathVector>>& all) {
  const QORIProduct_var assembly = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  Made made;
  for (const auto& [part, place] : all) made.push_back(QORProductBuilder::AddInstance(assembly, part, {{}, place}));
  return made;
}

// The modules of a conveyor, one behind the other, of documents that have this in common.
Made LineUpModules(const std::vector<std::string>& modules, const std::string& version) {
  const std::map<std::string, double> lengths = {{"Infeed", 120}, {"Belt", 200}, {"Scanner", 90}, {"Outfeed", 150}};
  std::map<std::string, QORDocument*> parts;
  for (const auto& [name, length] : lengths) parts[name] = MakeBlock(name + version, length, 12);
  std::vector<std::pair<QORDocument*, QORMathVector>> all = {{MakeBlock("Screw M8", 8, 30), {0, 0, 12}}};
  double start = 0;
  for (const std::string& module : modules) {
    all.push_back({parts[module], {start, 0, 0}});
    start += lengths.at(module);
  }
  return Assemble(all);
}

}  // namespace

// All documents of the next plant may have another letter, or its name. Where it has one more belt, that stands where
// the scanner stood.
TEST(PartsOfTheNextPlant, AreKnownByTheRestOfTheirNames) {
  for (const auto& [version, nextVersion] :
       {std::pair(" A", " B"), {"", " rev C"}, {" Leipzig", " Dresden"}, {" Leipzig A", " Leipzig B"}}) {
    SCOPED_TRACE(std::string(version) + " becomes" + nextVersion);
    const Made made = LineUpModules({"Infeed", "Belt", "Scanner", "Outfeed"}, version),
               next = LineUpModules({"Infeed", "Belt", "Belt", "Scanner", "Outfeed"}, nextVersion);
    EXPECT_EQ(FindCounterpart(made[1], next), QORFeature::Of(next[1]));
    EXPECT_EQ(FindCounterpart(made[3], next), QORFeature::Of(next[4]));
    EXPECT_EQ(FindCounterpart(made[4], next), QORFeature::Of(next[5]));
  }
}

// The plate of one plant, which both have, stays what it is where that of the other one is gone.
TEST(PartsOfTheNextPlant, DontTakeTheNameOfOneThatBothHave) {
  QORDocument* const shared = MakeBlock("Plate Dresden", 60, 10);
  const auto makePart = [](const char* name, double length) { return MakeBlock(name, length, 10); };
  const Made made = Assemble({{makePart("Plate Leipzig", 70), {}},
                              {shared, {100, 0, 0}},
                              {makePart("Foot Leipzig", 30), {200, 0, 0}},
                              {makePart("Top Leipzig", 90), {300, 0, 0}}}),
             next = Assemble({{shared, {}},
                              {makePart("Rail Dresden", 150), {400, 0, 0}},
                              {makePart("Foot Dresden", 30), {200, 0, 0}},
                              {makePart("Top Dresden", 90), {300, 0, 0}}});
  EXPECT_EQ(FindCounterpart(made[1], next), QORFeature::Of(next[0]));
}

// Whoever doesn't name his parts has "Part 1", "Part 2" and so on: where one is gone, the next new one isn't its next
// size. Nor is "Part D" the next version of "Part B".
TEST(NumberedParts, AreNotTakenForSizes) {
  for (const std::string names : {"1234", "ABCD"}) {
    SCOPED_TRACE(names);
    const auto makePart = [&names](std::size_t i, double length, double height) {
      return MakeBlock(std::string("Part ") + names[i], length, height);
    };
    QORDocument *const top = makePart(0, 300, 20), *const vice = makePart(1, 40, 60),
                       *const drawer = makePart(2, 80, 30), *const lamp = makePart(3, 15, 90);
    const QORMathVector under(100, 0, -30);
    const Made made = Assemble({{top, {}}, {drawer, under}, {vice, {20, 0, 20}}}),
               next = Assemble({{top, {}}, {lamp, {250, 0, 20}}, {drawer, under}});
    EXPECT_EQ(FindCounterpart(made[0], next), QORFeature::Of(next[0]));
    EXPECT_EQ(FindCounterpart(made[1], next), QORFeature::Of(next[2]));
    EXPECT_EQ(FindCounterpart(made[2], next), nullptr);
  }
}

// Where both posts of a gate are gone, and it has got two beams, the left beam isn't the next version of the left post.
TEST(PartsOfTwoKinds, AreNotTakenForVersionsByTheirSides) {
  QORDocument *const sill = MakeBlock("Sill", 300, 20), *const rail = MakeBlock("Rail", 300, 10);
  const Made made = Assemble({{sill, {}},
                              {MakeBlock("Post left", 15, 180), {10, 0, 20}},
                              {MakeBlock("Post right", 15, 180), {275, 0, 20}},
                              {rail, {0, 0, 200}}}),
             next = Assemble({{sill, {}},
                              {rail, {0, 0, 200}},
                              {MakeBlock("Beam left", 100, 15), {15, 0, 100}},
                              {MakeBlock("Beam right", 100, 15), {185, 0, 100}}});
  for (const std::size_t post : {1, 2}) EXPECT_EQ(FindCounterpart(made[post], next), nullptr);
}
