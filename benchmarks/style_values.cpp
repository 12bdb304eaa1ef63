// What it costs to read all values of a dimension's style, as a multiple of an interface query. Every dimension does it
// when it takes its style: it should stay below 700 times as much.
#include <cstdio>
#include <filesystem>

#include "benchmarks/time.h"
#include "host/drawing/visualization.h"
#include "host/standard/manager.h"
#include "interfaces/standard.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"
#include "tests/scene.h"

int main() {
  const std::filesystem::path directory = std::filesystem::temp_directory_path() / "style_values";
  std::filesystem::create_directories(directory);
  QORDrwParseStandard converter("examples/data/workshop.QORDrwStandard");
  converter.Decode(QORDftStdKeyword);
  QORString file;
  QORDrwParseStandardUpgradeOptions options;
  converter.Encode(QORDftStdXML, directory.c_str(), file, options);

  const Scene scene;
  const QORIContainer_var drawing = scene.GetContainer();
  const HRESULT imported = QORImportStandard(drawing, file, "ISO", "ISO", 0);
  std::filesystem::remove_all(directory);
  QORIDftStandard_var standard;
  QORIDftStandardManager_var(drawing)->GetCurrentStandard(standard.Receive());
  const QORIDftStyleManager_var styles = standard;
  QORIDftStyle_var style;
  if (FAILED(imported) || FAILED(styles->GetStyle(u"Default", u"DistanceLengthDimension", style.Receive()))) {
    std::fprintf(stderr, "Run this in the project's folder.\n");
    return 1;
  }

  enum { Integer = 3, Real = 4 };
  std::vector<std::pair<std::string, int>> values;
  QORListValQORUnicodeString paths;
  style->ListParameters(paths);
  for (const QORUnicodeString& path : paths) {
    int type = 0;
    style->GetParameterType(path.ConvertToChar(), &type, nullptr);
    values.emplace_back(path.ConvertToChar(), type);
  }
  const auto readAll = [&](int) {
    for (const auto& [path, type] : values) {
      int integer;
      double real;
      QORUnicodeString text;
      if (type == Integer)
        style->GetIntegerValue(path.c_str(), 1, &integer);
      else if (type == Real)
        style->GetRealValue(path.c_str(), 1, &real);
      else
        style->GetStringValue(path.c_str(), 1, text);
    }
  };
  const QORISpecObject_var line = scene.Line({0, 0}, {1, 0});
  const auto query = [&](int) { return static_cast<bool>(QORIVisProperties_var(line)); };
  query(0);  // makes the extension
  const double reads = Time(5000, readAll), queries = Time(1000000, query);
  std::printf("%zu values %.1f us, a query %.1f ns, ratio %.0f\n", values.size(), reads / 1e3, queries,
              reads / queries);
}
