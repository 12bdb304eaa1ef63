// What it costs to build dimensions, in interface queries. A rebuild should take at most 3,000, a step of a drag half
// of that, a creation from what was picked three times as much, and all the same in a large drawing as in a small one.
#include <cstdio>
#include <vector>

#include "benchmarks/time.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "tests/dimension_model/scene.h"

namespace {

std::vector<Dimension> Fill(const DimensionScene& scene, int count) {
  std::vector<Dimension> dimensions;
  for (int i = 0; i < count; ++i) {
    const double y = 10.0 * i;
    const QORISpecObject_var lower = scene.Line({0, y}, {100, y}), upper = scene.Line({0, y + 5}, {80, y + 5});
    dimensions.push_back(scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, y}));
  }
  return dimensions;
}

QORISpecObject_var Create(const DimensionScene& scene, const Dimension& example) {
  const QORICst_var constraint = example.dimension->GetDimCst();
  const QORMathPoint2D place(130, 0);
  const auto pick = [&](int i) {
    return QORAnnSelection(scene.view, constraint->GetElement(i), nullptr, nullptr, AnnPickElement,
                           QORAnnConfiguration::AnnGvqConfig);
  };
  QORAnnSelection lower = pick(1), upper = pick(2);
  return QORDrwDimFactory(scene.view)
      .CreateDrwDimension(DrwDimDistance, {&lower, &upper}, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep,
                          nullptr, QORDrwDimFactory::Associative, 0, false);
}

}  // namespace

int main(int argc, char**) {
  const int largest = argc > 1 ? 100'000 : 10'000;
  std::printf("%-12s %12s %12s %12s %12s\n", "dimensions", "rebuild", "style", "drag", "creation");
  for (int count = 1'000; count <= largest; count *= 10) {
    const DimensionScene scene;
    const std::vector<Dimension> dimensions = Fill(scene, count);
    const Dimension& one = dimensions[count / 2];
    const double query = Time(1'000'000, [&](int) { return QORIDrwDimDimensionMdl_var(one.feature) != nullptr; });
    const double rebuild = Time(500, [&](int) { one.model->Build(DrwOriginUpdate); });
    const double style = Time(500, [&](int) { one.model->Build(DrwOriginProperty); });
    one.dimension->BeginMove();
    const double drag = Time(500, [&](int i) {
      one.dimension->PositionFromPoint({120.0 + i % 7, 0}, DimMovesLine, DimSectorFromPoint);
    });
    one.dimension->EndMove();
    constexpr int creations = 200;
    double creation = 0;
    for (int i = 0; i < creations; ++i) {  // each is deleted, so that the drawing stays as large as it is
      QORISpecObject_var made;
      creation += Time(1, [&](int) { made = Create(scene, one); }) / creations;
      QORDeleteFeature(made);
    }
    std::printf("%-12d %12.0f %12.0f %12.0f %12.0f\n", count, rebuild / query, style / query, drag / query,
                creation / query);
  }
}
