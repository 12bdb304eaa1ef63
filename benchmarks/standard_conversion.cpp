// What the conversion of a legacy standard costs, beside loading and saving the resulting file with the XML library
// alone. It should stay below ten times as much.
#include <cstdio>
#include <filesystem>
#include <pugixml.hpp>

#include "benchmarks/time.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"

int main() {
  const std::filesystem::path directory = std::filesystem::temp_directory_path() / "standard_conversion";
  std::filesystem::create_directories(directory);
  QORString output;
  const auto convert = [&](int) {
    QORDrwParseStandard converter("examples/data/workshop.QORDrwStandard");
    converter.Decode(QORDftStdKeyword);
    QORDrwParseStandardUpgradeOptions options;
    converter.Encode(QORDftStdXML, directory.c_str(), output, options);
  };
  const auto loadAndSave = [&](int) {
    pugi::xml_document document;
    document.load_file(output.c_str());
    document.save_file(output.c_str());
  };
  convert(0);  // warms up
  if (output.empty()) {
    std::fprintf(stderr, "Run this in the project's folder.\n");
    return 1;
  }
  const double conversion = Time(50, convert), xml = Time(50, loadAndSave);
  std::printf("conversion %.2f ms, XML alone %.2f ms, ratio %.1f\n", conversion / 1e6, xml / 1e6, conversion / xml);
  std::filesystem::remove_all(directory);
}
