// What it costs to measure two drawn lines, next to the modeler's own minimum distance between them. The expert should
// take at most half of that, in a large drawing as in a small one.
#include <cstdio>
#include <memory>

#include "benchmarks/time.h"
#include "host/modeler/operators.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnExpert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "tests/scene.h"

int main() {
  const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
  const QORGeoFactory_var modeler = QORCreatePXMContainer(0.001);
  const QORCurve_var curves[] = {modeler->CreateLine({0, 0, 0}, QORMathPoint(100, 0, 0)),
                                 modeler->CreateLine({0, 40, 0}, QORMathPoint(100, 40, 0))};
  const double kernel = Time(20'000, [&](int) {
    double distance;
    QORCrvParam onFirst, onSecond;
    QORCreateDistanceMin(curves[0], curves[1], distance, onFirst, onSecond);
  });

  std::printf("%-12s %12s %12s %8s\n", "elements", "expert, ns", "modeler, ns", "ratio");
  for (const int count : {1'000, 100'000}) {
    const Scene scene;
    const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {100, 40});
    for (int i = 2; i < count; ++i) scene.Line({0, 10.0 * i}, {100, 10.0 * i});
    const QORMathPoint2D pick(90, 0), otherPick(90, 40), place(120, 20);
    QORAnnSelection first(scene.view, lower, nullptr, &pick, AnnPickElement, now),
        second(scene.view, upper, nullptr, &otherPick, AnnPickElement, now);
    QORAnnAnnotable* lines[] = {&first, &second};
    QORMathPlane plane;
    first.GetViewPlane(plane);
    const double expert = Time(20'000, [&](int) {
      const std::unique_ptr<QORAnnExpert> distance(
          QORAnnExpert::Create(DrwDimDistance, plane, 2, lines, place, DimPosFirst, now));
      distance->Run();
    });
    std::printf("%-12d %12.0f %12.0f %8.2f\n", count, expert, kernel, expert / kernel);
  }
}
