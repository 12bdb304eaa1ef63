// What a plate with holes costs: making its body, making it again after one hole changed, naming all its cells and
// finding them again. Ten times as many holes should cost at most 20 times as much. Nearly all of it is one
// cut in the geometry kernel, which takes 28 times as long. Then the same for a reed, whose gaps are all in one
// outline.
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

class Reed {
 public:
  explicit Reed(int gaps)
      : gaps_(gaps), tool_(QORPartBuilder::GetTool(QORPartBuilder::CreatePart("reed"))), pad_(Draw(0.4)) {}
  void Build() { QORIGeometricalElement_var(tool_)->GetBody(); }
  void Change() {
    const QORRawColldouble outline = GetOutline(0.5);
    QORFields(pad_).SetReals("Profile", {outline.begin(), outline.end()});
    Build();
  }

 private:
  QORISpecObject_var Draw(double width) { return QORPartBuilder::AddPad(tool_, {}, GetOutline(width), 3); }
  QORRawColldouble GetOutline(double width) const {
    constexpr double pitch = 0.9, foot = 20, height = 60;
    QORRawColldouble outline{0, 0, 1, pitch * (gaps_ + 1), 0, 1, pitch * (gaps_ + 1), height};
    for (int i = gaps_; i > 0; --i) {
      const double left = pitch * i, right = left + width;
      for (const double each : {1.0, right, height, 1.0, right, foot, 1.0, left, foot, 1.0, left, height})
        outline.Append(each);
    }
    for (const double each : {1.0, 0.0, height}) outline.Append(each);
    return outline;
  }

  int gaps_;
  QORISpecObject_var tool_, pad_;
};

template <class Subject>
struct Step {
  const char* name;
  void (Subject::*run)();
};

template <class Subject>
void Compare(const char* what, const std::vector<Step<Subject>>& steps) {
  constexpr int few = 100, many = 1000;
  Subject small(few), large(many);
  for (const auto& [name, run] : steps) {
    const double fast = Time(1, [&](int) { (small.*run)(); }), slow = Time(1, [&](int) { (large.*run)(); });
    std::printf("%-15s %4d %s %8.1f ms   %4d %s %8.1f ms   %5.1f times\n", name, few, what, fast / 1e6, many, what,
                slow / 1e6, slow / fast);
  }
}

}  // namespace

int main() {
  Compare<Plate>("holes", {{"build", &Plate::Build},
                           {"change a hole", &Plate::Change},
                           {"name all cells", &Plate::Name},
                           {"find them", &Plate::Find}});
  Compare<Reed>("gaps", {{"build", &Reed::Build}, {"change them", &Reed::Change}});
}
