// What it costs a dimension to take its style, as a multiple of an interface query. Every new dimension does it: it
// should stay below 1,000 times as much.
#include <cstdio>
#include <filesystem>

#include "benchmarks/time.h"
#include "host/drawing/toolboxes.h"
#include "tests/dimension_model/scene.h"
#include "tests/standard_scene.h"

int main() {
  const DimensionScene scene;
  if (FAILED(ImportStandard(scene))) return 1;
  const QORISpecObject_var line = scene.Line({0, 0}, {100, 0}), circle = scene.Circle({0, 0}, 30);
  const struct {
    const char* family;
    Dimension dimension;
  } cases[] = {{"DistanceLengthDimension", scene.Measure(DrwDimLength, CstLength, {line}, {50, 20})},
               {"RadiusDimension", scene.Measure(DrwDimRadius, CstRadius, {circle}, {40, 40})},
               {"DiameterDimension", scene.Measure(DrwDimDiameter, CstRadius, {circle}, {40, 40})}};
  for (const auto& [family, dimension] : cases) {
    const auto apply = [&](int) { return QORDftStandardToolbox::ApplyStyle(dimension.feature, family); };
    const auto query = [&](int) { return static_cast<bool>(QORIDrwDimDimensionMdl_var(dimension.feature)); };
    if (FAILED(apply(0))) return 1;
    const double once = Time(5000, apply), queries = Time(1000000, query);
    std::printf("%-25s %.1f us, a query %.1f ns, ratio %.0f\n", family, once / 1e3, queries, once / queries);
  }
}
