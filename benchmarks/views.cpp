// What it costs to bring a view up to date after one hole of a plate has changed, beside the geometry kernel's own time
// for the new body and its projected edges. It should take at most twice as long.
#include <cstdio>

#include "benchmarks/time.h"
#include "host/drawing/generated.h"
#include "host/features/fields.h"
#include "host/modeler/operators.h"
#include "host/part/part.h"
#include "host/part/product.h"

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
}
