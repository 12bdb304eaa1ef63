// The parts of the next job are often copies of those of the last one, under names or in a folder of their own: "Op 12
// Pipe 3" is "Op 13 Pipe 3" there.
#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "host/features/link_services.h"
#include "tests/creation/unnamed.h"

namespace {

// Organ pipes, each of its own size, by their numbers.
struct Rank {
  static constexpr double gap = 10, foot = 100;
  static double GetWidth(int pipe) { return 60 - 4 * pipe; }
  // Falls with the number, so that no two pipes are equally tall: pipe 1 has 640, pipe 2 has 586.
  static double GetHeight(int pipe) { return foot + 600 * std::pow(0.9, pipe); }
  // Adds up the widths and gaps of the pipes that stand before this one: in the order 1, 2, 3 pipe
  // 3 starts at 56 + 10 + 52 + 10 = 128. The pipe must be in the order, as nothing else ends the
  // loop.
  double FindStart(int pipe) const {
    double start = 0;
    for (const int* each = order.data(); *each != pipe; ++each) start += GetWidth(*each) + gap;
    return start;
  }
  QORDocument* Assemble() const {
    QORDocument* const rank = QORProductBuilder::CreateProduct("Rank");
    for (const int pipe : order) {
      std::string file = name;
      // Only the first # gives way to the number. A name without one would make replace throw
      // std::out_of_range.
      file.replace(file.find('#'), 1, std::to_string(pipe));
      QORDocument* const part = QORPartBuilder::CreatePart(file.c_str());
      const double width = GetWidth(pipe);
      QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), {}, {0, 0, 1, width, 0, 1, width, 40, 1, 0, 40},
                             GetHeight(pipe));
      // Instances are added from left to right, so another order changes both their sequence and
      // their places.
      QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(rank), part, {{}, {FindStart(pipe), 0, 0}});
    }
    return rank;
  }

  std::vector<int> order;
  std::string name;  // with # for the number
};

}  // namespace

// With another order of the pipes, one more or one fewer, and back.
TEST_F(PartDimension, StaysAtAPartThatIsNamedAfterItsJob) {
  QORDeleteFeature(view);  // of the plate alone
  // No pipe has the same place in both orders.
  const std::vector<int> falling{1, 2, 3, 4, 5, 6}, tower{6, 4, 2, 1, 3, 5};
  const struct {
    const char* what;
    Rank former, next;
  } cases[] = {{"another order", {falling, "Op 12 Pipe #"}, {tower, "Op 13 Pipe #"}},
               {"a number that a pipe has, too", {falling, "Op 3 Pipe #"}, {tower, "Op 4 Pipe #"}},
               {"another folder", {falling, "St Mary/Pipe #"}, {tower, "St John/Pipe #"}},
               {"another version", {falling, "Pipe #_v1"}, {tower, "Pipe #_v2"}},
               {"numbers first", {falling, "# Pipe Mary"}, {tower, "# Pipe John"}},
               {"the first with a name", {falling, "Pipe #"}, {tower, "Op 13 Pipe #"}},
               {"one more", {falling, "Op 12 Pipe #"}, {{1, 2, 3, 4, 5, 6, 7}, "Op 13 Pipe #"}},
               {"one fewer", {falling, "Op 12 Pipe #"}, {{1, 2, 3, 4, 5}, "Op 13 Pipe #"}},
               {"one more than two", {{1, 2}, "Op 12 Pipe #"}, {{3, 1, 2}, "Op 13 Pipe #"}}};
  for (const auto& [what, former, next] : cases) {
    SCOPED_TRACE(what);
    QORDocument *const document = former.Assemble(), *const other = next.Assemble();
    view = sheet.Show(QORProductBuilder::GetRoot(document), Sheet::Front());
    const auto pickTop = [&former](int pipe) {
      return Pick{{former.FindStart(pipe) + Rank::GetWidth(pipe) / 3, Rank::GetHeight(pipe)}};
    };
    const auto pickStart = [&former](int pipe) { return Pick{{former.FindStart(pipe), Rank::GetHeight(pipe) / 2}}; };
    // Wraps around for short ranks: with two pipes, place 4 is the first and place 3 the second.
    const auto getPipe = [&former](int place) { return former.order[place % former.order.size()]; };
    const int high = getPipe(1), low = getPipe(4), left = getPipe(0), right = getPipe(3);
    const QORIDrwDimDimension_var step = Create(DrwDimDistance, {pickTop(high), pickTop(low)}, {-20, 500}),
                                  way = Create(DrwDimDistance, {pickStart(left), pickStart(right)}, {100, 700});
    // To the next job first, then back to the former one, with the same two dimensions.
    for (const auto& [shown, rank] : {std::pair(other, &next), {document, &former}}) {
      EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), shown->GetDocId()), S_OK);
      // Pipes keep their heights in each job, so this value must stay. With two pipes the "high"
      // one is the lower, hence the absolute value.
      Expect(step, std::abs(Rank::GetHeight(high) - Rank::GetHeight(low)));
      // This one follows the order: between pipes 1 and 4 it is 186 in the falling rank, but 162 -
      // 46 = 116 in the tower.
      Expect(way, std::abs(rank->FindStart(right) - rank->FindStart(left)));
    }
    // The next case assigns its own view to the same variable.
    QORDeleteFeature(view);
  }
}
