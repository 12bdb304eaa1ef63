// What it costs to bring a view up to date after one hole of a plate has changed, beside the geometry kernel's own time
// for the new body and its projected edges. It should take at most twice as long.
//
// And what dimensions cost in a section, beside those of the same plate in a plain view: at most twice as much to make
// one, and five times as much to follow the part.
#include <cstdio>
#include <cstdlib>

#include "benchmarks/time.h"
#include "examples/picture/plate.h"
#include "host/features/fields.h"
#include "host/modeler/operators.h"

namespace {

constexpr double gap = 10, thickness = 8;
constexpr int row = 20;

QORRawColldouble GetOutline(int holes) {
  const double length = row * gap, width = holes / row * gap;
  return {0, 0, 1, length, 0, 1, length, width, 1, 0, width, 1, 0, 0};
}
QORMathPoint GetPlace(int hole) { return {(hole % row + 0.5) * gap, (hole / row + 0.5) * gap, thickness}; }

// The same plate without features, labels to find again or views.
double TimeKernel(int holes, const QORMathPlane& plane, int count) {
  return Time(count, [&](int) {
    const QORGeoFactory_var factory = QORCreatePXMContainer(1e-3);
    std::vector<QORBody_var> cylinders;
    for (int i = 0; i < holes; ++i) {
      const QORMathAxis axis(GetPlace(i), {1, 0, 0}, {0, -1, 0}, {0, 0, -1});
      cylinders.push_back(QORBodyBuilder::MakeCylinder(factory, axis, gap / 4, thickness, std::to_string(i)));
    }
    const QORBody_var pad = QORBodyBuilder::MakePad(factory, QORMathPlane(), GetOutline(holes), thickness, "pad");
    const QORBody_var body = QORBodyBuilder::Combine(factory, pad, cylinders, 1);
    QORListValQORBaseUnknown_var edges, curves;
    body->ListCells(1, edges);
    for (const QOREdge_var edge : edges) QORCreateProjection(factory, edge->GetTrimmedCurve(), plane, curves);
    QORClosePXMContainer(factory);
  });
}

double TimeUpdate(int holes, const QORMathPlane& plane, int count) {
  QORDocument* part = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
  QORPartBuilder::AddPad(tool, QORMathPlane(), GetOutline(holes), thickness);
  QORISpecObject_var hole;
  for (int i = 0; i < holes; ++i) hole = QORPartBuilder::AddHole(tool, GetPlace(i), {0, 0, -1}, gap / 2, thickness);
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Plate")->GetCurrentSheet();
  const QORISpecObject_var view =
      QORDrawingServices::NewGeneratedView(sheet, ViewPrimary, QORPartBuilder::GetRoot(part), plane);
  return Time(count, [&](int i) {
    QORFields(hole).SetReal("Diameter", 4 + 0.1 * i);
    view->Update(nullptr);
  });
}

// ------------------------------------------------------------------------------------------------------------ Sections

// A plate seen from above, or cut along its first row of holes, with dimensions of these.
class DimensionedPlate {
 public:
  DimensionedPlate(int columns, int rows, bool isCut) : columns_(columns), isCut_(isCut) {
    const double length = columns * gap, width = rows * gap;
    QORPartBuilder::AddPad(tool_, QORMathPlane(), {0, 0, 1, length, 0, 1, length, width, 1, 0, width}, thickness);
    for (int i = 0; i < columns * rows; ++i) {
      const QORMathPoint place((i % columns + 0.5) * gap, (i / columns + 0.5) * gap, thickness);
      holes_.push_back(QORPartBuilder::AddHole(tool_, place, {0, 0, -1}, diameter_, thickness));
    }
    const QORMathPlane front{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};
    view_ = QORDrawingServices::NewGeneratedView(sheet_, ViewPrimary, QORPartBuilder::GetRoot(part_),
                                                 isCut ? front : QORMathPlane());
    if (!isCut) return;
    const double start[] = {-1, gap / 2}, end[] = {length + 1, gap / 2};
    QORI2DWFFactory_var(QORDrawingServices::MakeSection(view_))->CreateLine(start, end);
    Update();
  }

  // The diameter of a hole, or what the cut leaves between two of them.
  void Dimension(int i) const {
    const double centre = (i % (columns_ - 1) + 0.5) * gap;
    const QORMathPoint2D pick = isCut_ ? QORMathPoint2D(centre + gap / 2, thickness) : QORMathPoint2D(centre, 2.5);
    const auto made = Measure(view_, isCut_ ? DrwDimLength : DrwDimDiameter, {{pick}}, {centre, thickness + 5 + i});
    const double value = isCut_ ? gap - diameter_ : diameter_;
    if (made && std::abs(made->GetValue()->GetValue() - value) < 1e-6) return;
    std::fprintf(stderr, "Dimension %d can't be made\n", i);
    std::exit(1);
  }
  // Nanoseconds until the dimensions have followed all holes of the row, once the view has.
  double TimeChange() const {
    double time = 0;
    constexpr int changes = 5;
    for (int i = 0; i < changes; ++i) {
      for (int hole = 0; hole < columns_; ++hole) QORFields(holes_[hole]).SetReal("Diameter", 5.1 + 0.1 * i);
      QORISpecObject_var(QORIDrwResult_var(view_)->GetHlrView())->Update(nullptr);
      time += Time(1, [&](int) { Update(); });
    }
    return time / changes;
  }

 private:
  void Update() const { QORUpdateContainer(QORISpecObject_var(sheet_)->GetFeatContainer()); }

  const int columns_;
  const bool isCut_;
  const double diameter_ = 5;
  QORDocument* const part_ = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool_ = QORPartBuilder::GetTool(part_);
  std::vector<QORISpecObject_var> holes_;
  const QORISheet_var sheet_ = QORDrawingServices::NewDrawing("Plate")->GetCurrentSheet();
  QORIView_var view_;
};

struct DimensionCost {
  DimensionCost(int columns, int rows, bool isCut) {
    const DimensionedPlate plate(columns, rows, isCut);
    plate.Dimension(0);  // prepares what all share
    creation = Time(count - 1, [&](int i) { plate.Dimension(i + 1); });
    change = plate.TimeChange();
  }
  static constexpr int count = 100;
  double creation, change;
};

void CompareSections() {
  std::printf("\n%-28s %10s %10s %7s\n", "dimensions", "plain view", "section", "ratio");
  const struct { int columns, rows; } plates[] = {{9, 4}, {20, 15}};
  for (const auto& [columns, rows] : plates) {
    const DimensionCost plain(columns, rows, false), cut(columns, rows, true);
    const auto print = [&, holes = columns * rows](const char* what, double before, double now) {
      std::printf("%4d holes, %-16s %7.2f ms %7.2f ms %7.2f\n", holes, what, before / 1e6, now / 1e6, now / before);
    };
    print("make one", plain.creation, cut.creation);
    print("100 follow", plain.change, cut.change);
  }
}

}  // namespace

int main() {
  std::printf("%-28s %10s %10s %7s\n", "one hole changed", "kernel", "update", "ratio");
  const struct {
    const char* name;
    QORMathPlane plane;
  } views[] = {{"from above", {}}, {"from the front", {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}}};
  for (const int holes : {20, 100, 400})
    for (const auto& view : views) {
      const int count = holes > 100 ? 2 : 5;
      const double kernel = TimeKernel(holes, view.plane, count), update = TimeUpdate(holes, view.plane, count);
      std::printf("%4d holes, %-16s %7.1f ms %7.1f ms %7.2f\n", holes, view.name, kernel / 1e6, update / 1e6,
                  update / kernel);
    }
  CompareSections();
}
