/*
 * Adapts welding symbols to a change of drawing standard and carries the knowledge needed for it
 * through copy and paste. The relevant settings of a standard are read into a plain value, and
 * ConvertWelding compares an old and a new one to decide what to change. A copy in the clipboard
 * gets the value of its original as a property; when pasted, it gives that value up and is
 * converted to the standard it now stands under.
 */
#include "library/QORAnnStyle.m/LocalInterfaces/WeldingStandard.h"

#include "host/drawing/toolboxes.h"
#include "host/features/copy_paste.h"
#include "host/runtime/value.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/WeldingConversion.h"

WeldingStandard ReadWeldingStandard(const QORIDftAnnDataFromStd_var& standard) {
  WeldingStandard read{standard->GetStandardName(), standard->GetStandardVersion()};
  const QORIDrwStandard_var settings = standard;
  const auto readText = [&](const char* path, QORUnicodeString& text) {
    // Read into a local first, so a failed read leaves the text in the result as it was.
    QORUnicodeString found;
    if (settings && SUCCEEDED(settings->GetStringValue(path, 1, found))) text = found;
  };
  readText("Annotation.Welding.WeldingDisplay", read.display);
  readText("Annotation.Welding.WeldingStaggeredDisplay", read.staggered);
  return read;
}

void ConvertWelding(const QORIDftWelding_var& welding, const WeldingStandard& old, const WeldingStandard& now) {
  constexpr int firstVersionWithEdge = 210;
  const auto isOther = [](const QORUnicodeString& name) { return name == "ANSI" || name == "JIS"; };
  // ISO to JIS gives FromISOWeldingSymbols and ANSI to ISO gives ToISOWeldingSymbols, while ANSI
  // to JIS keeps the symbols.
  const WeldingSymbolChange change = old.parent == "ISO" && isOther(now.parent)   ? FromISOWeldingSymbols
                                     : now.parent == "ISO" && isOther(old.parent) ? ToISOWeldingSymbols
                                                                                  : SameWeldingSymbols;
  // True for a step from 209 to 210, but not from 210 to 211 or back to 209.
  const bool upgradesEdge = old.version < firstVersionWithEdge && now.version >= firstVersionWithEdge;
  if (IsWeldingSystemChange(old.parent, old.display, now.parent, now.display)) SwapWeldingSides(welding);
  if (change != SameWeldingSymbols || upgradesEdge) ConvertWeldingSymbols(welding, upgradesEdge, change);

  // Counts in both directions; with any other value on either side the texts stay.
  const bool losesStaggering = (old.staggered == "Usual" && now.staggered == "Alternative") ||
                               (old.staggered == "Alternative" && now.staggered == "Usual");
  if (!losesStaggering) return;
  for (const int number : {12, 13}) {
    QORIDrwPrivateText_var text;
    if (SUCCEEDED(welding->GetText(number, text.Receive())) && text) text->SetString("");
  }
  const QORISpecObject_var feature = welding;
  feature->SetUpToDate(0);
  feature->Update(nullptr);
}

// ---- Copies

namespace {

constexpr const char* CopiedUnder = "WeldingStandard";  // a property of copies in the clipboard

// Restore reads these values by position, so order and count must change in both together.
CORBAAny Store(const WeldingStandard& standard) {
  _SEQUENCE_CORBAAny values;
  values.length(4);
  values[0].Set(standard.parent);
  values[1].Set(standard.version);
  values[2].Set(standard.display);
  values[3].Set(standard.staggered);
  CORBAAny stored;
  stored.Set(values);
  return stored;
}

// False for another type or length. The standard may be partly filled by then, so use it only
// after true.
bool Restore(const CORBAAny& stored, WeldingStandard& standard) {
  _SEQUENCE_CORBAAny values;
  return stored.Get(values) && values.length() == 4 && values[0].Get(standard.parent) &&
         values[1].Get(standard.version) && values[2].Get(standard.display) && values[3].Get(standard.staggered);
}

}  // namespace

// A copy comes under the standard of the drawing that it is pasted into. That of the original may be another one by
// then, so the copy in the clipboard remembers it.
class QORWeldingCCP : public ObjectCCP_SPEC {
  QOR_CLASS(QORWeldingCCP, QORICutAndPastable, QORInterfaceExtension, "DrwWelding")
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const int result = ObjectCCP_SPEC::Update(copies, format, targets);
    const QORBaseUnknown_var copy = GetImpl();
    const QORIProperty_var properties = copy;
    const bool isInClipboard = QORSpecIsClipSource(copies.GetTargetContainer());
    // In the clipboard the original is asked for its standard, after pasting the copy itself.
    const QORIDftAnnDataFromStd_var standard =
        QORAnnModelToolbox::GetStandard(isInClipboard ? copies.WasAssociatedTo(copy) : copy);
    if (isInClipboard) {
      if (standard) properties->SetProperty(CopiedUnder, Store(ReadWeldingStandard(standard)));
      return result;
    }
    CORBAAny stored;
    WeldingStandard old;
    const bool isKnown = SUCCEEDED(properties->GetProperty(CopiedUnder, stored)) && Restore(stored, old);
    // Removed even when it couldn't be restored, so that the pasted symbol doesn't keep it.
    properties->RemoveProperty(CopiedUnder);
    if (isKnown && standard) ConvertWelding(copy, old, ReadWeldingStandard(standard));
    return result;
  }
};
QOR_BOA(QORWeldingCCP, QORICutAndPastable)
