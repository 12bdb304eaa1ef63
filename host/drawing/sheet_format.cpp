/*
 * Keeps the paper format, orientation and display settings of a drawing sheet as named fields of
 * that sheet, so that the class has no state of its own. A new format name is held against the
 * names in the drafting standard of the sheet before it is stored, and reading a format wraps the
 * stored name in a small object. The conversions at the end translate orientations through the one
 * table of names.
 */
#include <algorithm>

#include "host/drawing/drawing.h"
#include "host/drawing/toolboxes.h"
#include "host/features/fields.h"

namespace {

class SheetFormat : public QORImplements<QORIDftFormat> {
 public:
  static const char* ClassName() { return "SheetFormat"; }
  explicit SheetFormat(const QORUnicodeString& name) : name_(name) {}
  QORUnicodeString GetName() override { return name_; }

 private:
  QORUnicodeString name_;
};

// Falls back to five ISO sizes when there is no standard, it lacks the parameter, or no name can
// be read from it, so the list is not empty. The entries of the standard count from 1.
std::vector<QORUnicodeString> GetFormatNames(const QORBaseUnknown_var& sheet) {
  std::vector<QORUnicodeString> names;
  const QORIDftStandard_var standard = QORAnnModelToolbox::GetStandard(sheet);
  int type = 0, count = 0;
  if (standard && SUCCEEDED(standard->GetParameterType("SheetFormat", &type, &count)))
    for (int i = 1; i <= count; ++i) {
      QORUnicodeString name;
      if (SUCCEEDED(standard->GetStringValue("SheetFormat.Name", i, name))) names.push_back(name);
    }
  if (names.empty()) names = {"A0 ISO", "A1 ISO", "A2 ISO", "A3 ISO", "A4 ISO"};
  return names;
}

// The enum value is the index, so the order here must follow that of the enum; both conversions
// depend on it.
constexpr const char* OrientationNames[] = {"Portrait", "Landscape"};  // by QORDftSheetOrientation

}  // namespace

class QORSheetPaper : public QORImplements<QORIDftSheetFormat, QORIGenerativeSheet> {
  QOR_CLASS(QORSheetPaper, QORBaseUnknown, QORCodeExtension, "Sheet", "SheetZph")
 public:
  HRESULT GetFormat(const GUID& iid, QORIDftFormat** format) override {
    if (!format) return E_INVALIDARG;
    const auto made = QORIDftFormat_var::Adopt(new SheetFormat(Fields().GetText("Format")));
    // The caller gets a reference of its own from QueryInterface, while that of "made" ends with
    // this method.
    return made->QueryInterface(iid, reinterpret_cast<void**>(format));
  }
  HRESULT SetFormat(const QORUnicodeString& name) override {
    const std::vector<QORUnicodeString> names = GetFormatNames(GetImpl());
    // The whole name must match: with the fallback list "A4 ISO" is accepted and "A4" fails, which
    // leaves the field as it was.
    const bool isKnown = std::find(names.begin(), names.end(), name) != names.end();
    return isKnown ? Fields().SetText("Format", name) : E_FAIL;
  }
  int GetFormatOrientation() override { return Fields().GetInt("Orientation"); }
  HRESULT SetFormatOrientation(QORDftSheetOrientation orientation) override {
    return orientation == SheetPortrait || orientation == SheetLandscape ? Fields().SetInt("Orientation", orientation)
                                                                         : E_INVALIDARG;
  }
  int GetDisplayFormat() override { return Fields().GetInt("DisplayFormat"); }
  // Stores 1 for whatever isn't 0, so 5 is read back as 1.
  HRESULT SetDisplayFormat(int isShown) override { return Fields().SetInt("DisplayFormat", isShown != 0); }

  int GetGenViewsPosMode() override { return Fields().GetInt("GenViewsPosMode"); }
  HRESULT SetGenViewsPosMode(int mode) override { return Fields().SetInt("GenViewsPosMode", mode); }

 private:
  QORFields Fields() const { return QORFields(this); }
};
QOR_TIE(QORSheetPaper, QORIDftSheetFormat, QORIGenerativeSheet)

HRESULT QORDftSheetOrientConversions::GetEnumFromName(const QORUnicodeString& name,
                                                      QORDftSheetOrientation& orientation) {
  for (const QORDftSheetOrientation each : {SheetPortrait, SheetLandscape})
    if (name == OrientationNames[each]) return orientation = each, S_OK;
  return E_FAIL;
}

HRESULT QORDftSheetOrientConversions::GetNameFromEnum(QORDftSheetOrientation orientation, QORUnicodeString& name) {
  // Must come before the table is read, which has just these two entries.
  if (orientation != SheetPortrait && orientation != SheetLandscape) return E_FAIL;
  name = OrientationNames[orientation];
  return S_OK;
}
