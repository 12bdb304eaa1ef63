// What is done to the annotations of a drawing when another drafting standard takes the place of its own.
#pragma once

#include <optional>

#include "host/standard/manager.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnStyle.m/LocalInterfaces/FrameConversion.h"
#include "library/QORAnnStyle.m/LocalInterfaces/WeldingStandard.h"

// What has to be known of the old standard once the new one is there.
struct ReplacedStandard {
  static constexpr int ThicknessCount = 62;

  QORUnicodeString parent;  // "ISO", which also stands for "DIN", "ANSI", "JIS" or "ASME"
  int version = 0;
  double thicknesses[ThicknessCount] = {};  // in millimetres; 0: it has none of that index
  int cumulatedTextReference = 0;
  double cumulatedTextPosition = 0.0;
  WeldingStandard welding;
  std::vector<StandardFrame> frames;  // only of standards that name them in an old way
  struct System {
    QORIDrwDimSystem_var system;
    std::vector<QORMathPoint2D> valueCorners;  // as they were drawn
  };
  std::vector<System> systems;
};

class QORDftLegacyStdImportOp : public QORDftStdImportOp {
 public:
  using QORDftStdImportOp::QORDftStdImportOp;
  HRESULT BeforeImport() override;
  // E_UNEXPECTED, and no annotation changes: BeforeImport was not called or failed. An annotation that can't be
  // converted stays as it was.
  HRESULT AfterImport() override;

 private:
  void ConvertAnnotations(const ReplacedStandard& old, const QORIDftAnnDataFromStd_var& data);
  QORListValQORBaseUnknown_var ListMembers(const char* interfaceName) const;

  std::optional<ReplacedStandard> old_;
};

// Gives a dimension what the new standard wants of those that followed the old one, and builds it.
HRESULT ConvertDimension(const ReplacedStandard& old, const QORIDrwStandard_var& standard,
                         const QORUnicodeString& parent, const QORIDrwDimDimension_var& dimension);
// Aligns the values of a cumulated system anew where the new standard places them elsewhere. S_FALSE: it is another
// one.
HRESULT ConvertCumulatedSystem(const ReplacedStandard& old, const QORIDrwStandard_var& standard,
                               const QORIDrwDimSystem_var& system);
