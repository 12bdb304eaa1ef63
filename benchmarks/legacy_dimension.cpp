// What it costs to make a dimension in the legacy container and to lay it out, beside a text of one line. It should
// take ten of them at most, the same in a large drawing as in a small one, within a fifth.
#include <cstdio>

#include "benchmarks/time.h"
#include "host/legacy/dimension_layout.h"
#include "host/legacy/text.h"
#include "host/legacy/text_drawing.h"
#include "interfaces/legacy.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"
#include "tests/scene.h"

int main() {
  std::printf("%-12s %14s %12s %8s\n", "dimensions", "dimension, us", "text, us", "times");
  for (const int count : {1'000, 100'000}) {
    const Scene scene;
    QORIAnnotationFactory_var factory;
    const auto out = factory.ReceiveAny();
    QORIDrwAccessContainer_var(scene.GetContainer())->GetYqContainer(out.iid, out.object);
    LegacyContainer& container = *GetTrivexEntity(factory)->AsContainer();
    QORAnnDescription distance(DrwDimDistance, QORAnnConfiguration::AnnGvqConfig);
    distance.SetPoints({0, 20}, {100, 20}, {}, {0, 0}, {100, 0}, {}, {});
    distance.SetValue(100);
    std::size_t drawn = 0;
    const auto makeDimension = [&](int) {
      const QORIYqDimension_var made = QORIYqDimension_var::Adopt(factory->CreateYqDimension(distance));
      drawn += GetTrivexEntity(made)->AsDimension()->Layout().texts.size();
    };
    const auto makeText = [&](int) {
      LegacyText* text = container.AddText(LegacyText::Text);
      text->AddText("Drill and ream", 14);
      drawn += text->Draw().texts.size();
    };
    for (int i = 0; i < count; ++i) makeDimension(i);
    constexpr int repeats = 5'000;
    const double text = Time(repeats, makeText), dimension = Time(repeats, makeDimension);
    std::printf("%-12d %14.2f %12.2f %8.1f\n", count, dimension / 1e3, text / 1e3, dimension / text);
    if (drawn < static_cast<std::size_t>(count)) std::puts("nothing was drawn");
  }
}
