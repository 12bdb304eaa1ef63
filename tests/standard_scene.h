// Gives the drawing of a test a drafting standard with content, as a workshop would have it.
#pragma once

#include <unistd.h>

#include <cstdio>
#include <filesystem>
#include <string>

#include "host/standard/manager.h"
#include "interfaces/standard.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"
#include "tests/scene.h"

// A file of today, made from a legacy one, in a directory of its own.
inline std::string ConvertStandard(const char* keywords) {
  const std::filesystem::path directory =
      std::filesystem::temp_directory_path() / ("drawing_standard_" + std::to_string(::getpid()));
  std::filesystem::create_directories(directory);
  const std::string legacy = directory / "Workshop.QORDrwStandard";
  std::FILE* file = std::fopen(legacy.c_str(), "w");
  std::fputs(keywords, file);
  std::fclose(file);
  QORDrwParseStandard converter(legacy);
  converter.Decode(QORDftStdKeyword);
  QORString output;
  QORDrwParseStandardUpgradeOptions options;
  converter.Encode(QORDftStdXML, directory.c_str(), output, options);
  return output;
}

// The keywords begin with the parent standard, which the drawing may be given another one for.
inline HRESULT ImportStandard(const Scene& scene, const char* keywords = "ParentStandard,JIS\n", int resetLegacy = 0,
                              const char* givenParent = nullptr) {
  const QORIContainer_var drawing = scene.GetContainer();
  const std::string file = ConvertStandard(keywords), text = keywords;
  const std::size_t parent = text.find(',') + 1;
  const std::string own = text.substr(parent, text.find('\n') - parent);
  const HRESULT result = QORImportStandard(drawing, file, "Workshop", givenParent ? givenParent : own, resetLegacy);
  std::filesystem::remove_all(std::filesystem::path(file).parent_path());
  return result;
}

inline QORIDftStandard_var GetStandard(const Scene& scene) {
  QORIDftStandard_var standard;
  QORIDftStandardManager_var(scene.GetContainer())->GetCurrentStandard(standard.Receive());
  return standard;
}

// Null: the standard has no such style.
inline QORIDftStyle_var GetStyle(const QORIDftStandard_var& standard, const char16_t* family,
                                 const char16_t* name = u"Default") {
  QORIDftStyle_var style;
  QORIDftStyleManager_var(standard)->GetStyle(name, family, style.Receive());
  return style;
}
