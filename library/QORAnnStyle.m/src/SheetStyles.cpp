/*
 * Carries scale, projection method and paper settings between a style and a sheet. SetStyle and
 * UpdateStyle of the adapter do the common part, one for each direction, and call SetSpecificStyle
 * or UpdateSpecificStyle in between for what depends on the kind of sheet. Sheets with generated
 * views add their position mode there, while those of layouts add nothing. Trouble with the paper
 * is logged and leaves the returned result as it is.
 */
#include <string>

#include "host/drawing/drawing.h"
#include "host/drawing/toolboxes.h"
#include "host/runtime/is_there.h"
#include "host/runtime/system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORDftElementWithStyleForSheetAdapter.h"
#include "library/QORAnnStyle.m/PublicInterfaces/StyleTransfer.h"

namespace {

constexpr StyleNames ProjectionNames{{{"First angle", 0}, {"Third angle", 1}}, 0, "Third angle"};
constexpr StyleNames PositionModeNames{{{"FixedCG", 0}, {"FixedAxis", 1}}, 0, "FixedCG"};

// Callers go on with the next setting after this, in spite of the wording of the message.
void LogFailure(const char* operation, const char* what) {
  const std::string text =
      std::string(">>> FATAL ERROR in QORDftElementWithStyleForSheetAdapter::") + operation + " - " + what + "\n";
  QORSysLogAbend(text.c_str());
}

}  // namespace

HRESULT QORDftElementWithStyleForSheetAdapter::SetStyle(QORIDftStyle* style, int, int) {
  if (!QORIsThere(style)) return E_INVALIDARG;
  const QORISheet_var sheet = GetImpl();
  // An object that is no sheet has nothing to style, which counts as success.
  if (!sheet) return S_OK;
  // Scale and projection method get a default where the style lacks them. The paper settings below
  // are different: what the style lacks stays as it is on the sheet.
  StyleTransfer with(style, StyleTransfer::ToElement, "", StyleTransfer::SetDefaults);
  with.Number("GlobalScale", sheet, &QORISheet::GetScale, &QORISheet::SetScale, {.otherwise = 1.0});
  with.Name("ProjectionMethod", ProjectionNames, sheet, &QORISheet::GetProjectionMethod,
            &QORISheet::SetProjectionMethod);
  SetSpecificStyle(style);

  const QORIDftSheetFormat_var paper = sheet;
  // The paper is a separate interface; a sheet without it is done at this point.
  if (!paper) return S_OK;
  const auto failed = [](const char* what) { LogFailure("SetStyle", what); };
  QORUnicodeString text;
  // Format, orientation and display are tried independently, so a format that is refused doesn't
  // keep the orientation from being set.
  if (SUCCEEDED(style->GetStringValue("Format", 1, text)) && FAILED(paper->SetFormat(text)))
    failed("The format could not be applied on the sheet.");
  if (SUCCEEDED(style->GetStringValue("Orientation", 1, text))) {
    QORDftSheetOrientation orientation;
    if (FAILED(QORDftSheetOrientConversions::GetEnumFromName(text, orientation)))
      failed("The orientation could not be retrieved.");
    else if (FAILED(paper->SetFormatOrientation(orientation)))
      failed("The orientation could not be applied on the sheet.");
  }
  // Only the exact text No hides the format; any other value shows it.
  if (SUCCEEDED(style->GetStringValue("DisplayFormat", 1, text)) && FAILED(paper->SetDisplayFormat(text != "No")))
    failed("The display mode could not be applied on the sheet.");
  return S_OK;
}

HRESULT QORDftElementWithStyleForSheetAdapter::UpdateStyle(QORIDftStyle* style) {
  if (!QORIsThere(style)) return E_INVALIDARG;
  const QORISheet_var sheet = GetImpl();
  StyleTransfer with(style, StyleTransfer::ToStyle);
  with.Number("GlobalScale", sheet, &QORISheet::GetScale, &QORISheet::SetScale);
  with.Name("ProjectionMethod", ProjectionNames, sheet, &QORISheet::GetProjectionMethod,
            &QORISheet::SetProjectionMethod);
  // This alone decides what is returned. It is kept until the end, so that the paper is still
  // written when the specific part has failed.
  const HRESULT result = UpdateSpecificStyle(style);

  const QORIDftSheetFormat_var paper = sheet;
  if (!paper) return result;
  const auto failed = [](const char* what) { LogFailure("UpdateStyle", what); };
  QORIDftFormat_var format;
  // Without a format, the style keeps the name that it had, and orientation and display are
  // written all the same.
  if (FAILED(paper->GetFormat(QORIDftFormat::ClassId(), format.Receive())) || !format)
    failed("Pas de format sur la sheet.");
  else
    style->SetStringValue("Format", 1, format->GetName());
  QORUnicodeString name;
  const auto orientation = static_cast<QORDftSheetOrientation>(paper->GetFormatOrientation());
  if (FAILED(QORDftSheetOrientConversions::GetNameFromEnum(orientation, name)))
    failed("L'orientation n'a pas pu etre convertie en string.");
  else
    style->SetStringValue("Orientation", 1, name);
  style->SetStringValue("DisplayFormat", 1, paper->GetDisplayFormat() ? "Yes" : "No");
  return result;
}

// Sheets with generated views also tell what of these stays in place when the part changes its size.
class QORDftElementWithStyleForSheet : public QORDftElementWithStyleForSheetAdapter {
  QOR_CLASS(QORDftElementWithStyleForSheet, QORDftElementWithStyleForSheetAdapter, QORInterfaceExtension, "Sheet")
 public:
  // On the way to the sheet a missing mode is replaced by the default, as the adapter does for
  // scale and projection.
  HRESULT SetSpecificStyle(QORIDftStyle* style) override {
    return TransferMode(style, StyleTransfer::ToElement, StyleTransfer::SetDefaults);
  }
  // On the way to the style there is nothing to fill in, so missing values are skipped.
  HRESULT UpdateSpecificStyle(QORIDftStyle* style) override {
    return TransferMode(style, StyleTransfer::ToStyle, StyleTransfer::SkipMissing);
  }

 private:
  // One body for both directions keeps name and accessors the same. Failures of the transfer are
  // reduced to E_FAIL; E_UNEXPECTED means that the sheet has no generative interface.
  HRESULT TransferMode(QORIDftStyle* style, StyleTransfer::Direction direction, StyleTransfer::Missing missing) {
    const QORIGenerativeSheet_var sheet = GetImpl();
    if (AnnMissing(sheet)) return E_UNEXPECTED;
    StyleTransfer with(style, direction, "", missing);
    with.Name("GenViewsPosMode", PositionModeNames, sheet, &QORIGenerativeSheet::GetGenViewsPosMode,
              &QORIGenerativeSheet::SetGenViewsPosMode);
    return SUCCEEDED(with.Result()) ? S_OK : E_FAIL;
  }
};
QOR_BOA(QORDftElementWithStyleForSheet, QORIDftElementWithStyle)

// Sheets of layouts have no generated views.
class QORSheetZphExtIDftElementWithStyle : public QORDftElementWithStyleForSheetAdapter {
  QOR_CLASS(QORSheetZphExtIDftElementWithStyle, QORDftElementWithStyleForSheetAdapter, QORInterfaceExtension,
            "SheetZph")
 public:
  // Scale, projection and paper are still carried over by the adapter; success here lets its
  // UpdateStyle succeed.
  HRESULT SetSpecificStyle(QORIDftStyle*) override { return S_OK; }
  HRESULT UpdateSpecificStyle(QORIDftStyle*) override { return S_OK; }
};
QOR_BOA(QORSheetZphExtIDftElementWithStyle, QORIDftElementWithStyle)
