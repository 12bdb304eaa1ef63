// What the import of another drafting standard costs a drawing for each of its annotations, beside a rebuild of
// one: twice as much at most, in a large drawing as in a small one. What an empty drawing takes, which is mostly to
// read the file, is taken off.
#include <cstdio>
#include <filesystem>
#include <string>
#include <vector>

#include "benchmarks/time.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/dimension_model/scene.h"
#include "tests/standard_scene.h"

int main(int argc, char**) {
  const char* const parents[] = {"ISO", "ANSI"};
  std::string files[2];
  for (int i : {0, 1}) {
    const std::string made = ConvertStandard((std::string("ParentStandard,") + parents[i] + "\n").c_str());
    files[i] = made + "." + parents[i];
    std::filesystem::rename(made, files[i]);
  }
  const auto timeImport = [&](const DimensionScene& scene) {
    const QORIContainer_var drawing = scene.GetContainer();
    const auto import = [&](int i) { QORImportStandard(drawing, files[i % 2].c_str(), "Workshop", parents[i % 2], 0); };
    import(1);
    return Time(4, import);
  };

  struct Kind {
    const char* name;
    QORISpecObject_var (*make)(const DimensionScene& scene, double y);
    void (*build)(const QORISpecObject_var& annotation);
  };
  const Kind kinds[] = {
      {"dimensions",
       [](const DimensionScene& scene, double y) {
         return scene.Measure(DrwDimLength, CstLength, {scene.Line({0, y}, {100, y})}, {50, y + 5}).feature;
       },
       [](const QORISpecObject_var& annotation) { QORIDrwDimDimensionMdl_var(annotation)->Build(DrwOriginUpdate); }},
      {"texts",
       [](const DimensionScene& scene, double y) {
         QORUnicodeString line = "Deburr all edges";
         return QORISpecObject_var(
             QORDrwSimpleTextFactory(scene.view).CreateFeatText(0, y, JustifyLeft, 3.5, 1, &line, nullptr));
       },
       [](const QORISpecObject_var& annotation) { QORIDrwAnnotationComponent_var(annotation)->Build(); }}};

  const double empty = timeImport(DimensionScene());
  const int largest = argc > 1 ? 100'000 : 10'000;
  std::printf("%-12s %12s %12s %12s %12s\n", "", "count", "rebuild", "import", "ratio");
  for (const Kind& kind : kinds) {
    for (int count = 1'000; count <= largest; count *= 10) {
      const DimensionScene scene;
      std::vector<QORISpecObject_var> annotations;
      for (int i = 0; i < count; ++i) annotations.push_back(kind.make(scene, 10.0 * i));
      const double import = (timeImport(scene) - empty) / count;
      const double rebuild = Time(10'000, [&](int i) { kind.build(annotations[i % count]); });
      std::printf("%-12s %12d %9.1f us %9.1f us %12.2f\n", kind.name, count, rebuild / 1e3, import / 1e3,
                  import / rebuild);
    }
  }
  std::filesystem::remove_all(std::filesystem::path(files[0]).parent_path());
}
