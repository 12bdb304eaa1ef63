/*
 * Turns a keyword file into an XML file in the temporary directory, then imports that into the
 * drawing that the sheet belongs to.
 */
#include "examples/picture/standard.h"

#include <cstdio>
#include <filesystem>

#include "host/standard/manager.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"

HRESULT ImportStandard(const QORISheet_var& sheet, const char* path, const char* parent) {
  QORDrwParseStandard converter(path);
  converter.Decode(QORDftStdKeyword);
  QORString converted;
  QORDrwParseStandardUpgradeOptions options;
  converter.Encode(QORDftStdXML, std::filesystem::temp_directory_path().c_str(), converted, options);
  // Decode's result isn't looked at: the name that Encode fills in is the one test for both steps.
  if (converted.empty()) {
    std::fprintf(stderr, "%s can't be read. Examples look for it in the project's folder: start them there.\n", path);
    return E_FAIL;
  }
  constexpr int resetLegacy = 1;
  const QORIContainer_var drawing = QORISpecObject_var(sheet)->GetFeatContainer();
  return QORImportStandard(drawing, converted, "Workshop", parent, resetLegacy);
}
