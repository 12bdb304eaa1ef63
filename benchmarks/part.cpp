// What a plate with holes costs: making its body, making it again after one hole changed, naming all its cells and
// finding them again. Ten times as many holes should cost at most 20 times as much. Nearly all of it is one
// cut in the geometry kernel, which takes 28 times as long.
#include "host/part/part.h"

#include <cstdio>

#include "benchmarks/time.h"
#include "host/features/fields.h"

namespace {

class Plate {
 public:
  explicit Plate(int holes) : tool_(QORPartBuilder::GetTool(QORPartBuilder::CreatePart("benchmark"))) {
    constexpr int row = 20;
    constexpr double gap = 10, thickness = 8;
    const double length = row * gap, width = holes / row * gap;
    const QORRawColldouble outline{0, 0, 1, length, 0, 1, length, width, 1, 0, width, 1, 0, 0};
    QORPartBuilder::AddPad(tool_, QORMathPlane(), outline, thickness);
    for (int i = 0; i < holes; ++i) {
      const QORMathPoint origin((i % row + 0.5) * gap, (i / row + 0.5) * gap, thickness);
      last_ = QORPartBuilder::AddHole(tool_, origin, {0, 0, -1}, gap / 2, thickness);
    }
  }
  void Build() { QORIGeometricalElement_var(tool_)->GetBody(); }
  void Change() {
    QORFields(last_).SetReal("Diameter", 4);
    Build();
  }
  void Name() {
    const QORBody_var body = QORIGeometricalElement_var(tool_)->GetBody();
    for (const int dimension : {0, 1, 2}) {
      QORListValQORBaseUnknown_var cells;
      body->ListCells(dimension, cells);
      for (const QORBaseUnknown_var& cell : cells) accesses_.push_back(QORBRepDecodeCellInBody(cell, body));
    }
  }
  void Find() {
    for (const QORIBRepAccess_var& access : accesses_)
      if (!access->GetCell()) std::puts("a cell is lost");
  }

 private:
  QORISpecObject_var tool_, last_;
  std::vector<QORIBRepAccess_var> accesses_;
};

}  // namespace

int main() {
  constexpr int few = 100, many = 1000;
  Plate small(few), large(many);
  struct Step {
    const char* name;
    void (Plate::*run)();
  };
  for (const Step& step : {Step{"build", &Plate::Build}, Step{"change a hole", &Plate::Change},
                           Step{"name all cells", &Plate::Name}, Step{"find them", &Plate::Find}}) {
    const double fast = Time(1, [&](int) { (small.*step.run)(); }), slow = Time(1, [&](int) { (large.*step.run)(); });
    std::printf("%-15s %4d holes %8.1f ms   %4d holes %8.1f ms   %5.1f times\n", step.name, few, fast / 1e6, many,
                slow / 1e6, slow / fast);
  }
}
