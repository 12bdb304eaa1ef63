/*
 * Carries text settings between drawing annotations and styles: the Apply functions read a style
 * and set the annotation, the Update functions go the other way. Fonts and blanking pass through
 * the annotation's QORIDrwTextProperties, and an annotation without that interface is left alone,
 * with no error. Apart from these, two small helpers read a dimension format's name and translate
 * its display factor in both directions. Nothing is remembered between calls.
 */
#include "library/QORAnnStyle.m/LocalInterfaces/TextStyleParameters.h"

#include "interfaces/public.h"
#include "interfaces/text.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORAnnStyleToolbox.h"

namespace {

constexpr const char* FontPrefixes[] = {"Font", "Graphic"};
constexpr const char* BlankingPath = "Font.Blanking";
// Holds the names of the older table with the same modes, so ApplyBlanking can read with it
// whatever the version of the standard.
constexpr StyleNames BlankingNames{
    {{"No", BlankNone}, {"AreaFill", BlankArea}, {"Yes", BlankArea}, {"AreaFillandGeometry", BlankAreaAndGeometry}},
    BlankNone,
    "No"};
constexpr StyleNames OlderBlankingNames{{{"No", BlankNone}, {"Yes", BlankArea}}, BlankNone, "No"};
constexpr int FirstVersionWithBlankedGeometry = 100;

}  // namespace

HRESULT GetNameOfFormat(QORIDrwDimFormat& format, QORUnicodeString& name) {
  const HRESULT result = format.GetFormatName(name);
  name.Strip();
  return result;
}

namespace {

HRESULT Mirror(QORIDrwDimFormat& format, int& factor) {
  int count = 0;
  if (FAILED(format.GetAvailableFormatDisplayFactor(count)) || factor < 1 || factor > count) return E_FAIL;
  // Counts from the other end: of three factors, 1 becomes 3, 2 stays and 3 becomes 1. Doing it
  // twice gives the first number back, so Get and Set share it.
  if (count == 2 || count == 3) factor = count + 1 - factor;
  return S_OK;
}

}  // namespace

HRESULT DisplayedFactor::Get(QORIDrwDimFormat& format, int& factor) {
  const HRESULT result = format.GetFormatDisplayFactor(factor);
  return FAILED(result) ? result : Mirror(format, factor);
}
HRESULT DisplayedFactor::Set(QORIDrwDimFormat& format, int factor) {
  const HRESULT result = Mirror(format, factor);
  int present = 0;
  // A factor that the format already has isn't written again, and the answer is S_OK.
  if (FAILED(result) || (SUCCEEDED(format.GetFormatDisplayFactor(present)) && present == factor)) return result;
  return format.SetFormatDisplayFactor(factor);
}

void ApplyFonts(QORIDftStyle* style, const QORBaseUnknown_var& annotation) {
  const QORIDrwTextProperties_var text = annotation;
  if (!text) return;
  for (const char* prefix : FontPrefixes)
    QORAnnStyleToolbox::ApplyFontStyle(style, prefix, text, 0, DftStyleDefaultContext);
}

void UpdateFonts(const QORBaseUnknown_var& annotation, QORIDftStyle* style) {
  const QORIDrwTextProperties_var text = annotation;
  if (!text) return;
  for (const char* prefix : FontPrefixes) QORAnnStyleToolbox::ApplyFontProperties(prefix, text, style);
}

void ApplyBlanking(QORIDftStyle* style, const QORBaseUnknown_var& annotation) {
  const QORIDrwTextProperties_var text = annotation;
  QORUnicodeString name;
  if (!text || FAILED(style->GetStringValue(BlankingPath, 1, name))) return;
  if (const auto* found = BlankingNames.Find(name))
    text->SetBlankingMode(static_cast<QORDrwBlankingMode>(found->second));
}

HRESULT UpdateBlanking(const QORBaseUnknown_var& annotation, QORIDftStyle* style) {
  const QORIDrwTextProperties_var text = annotation;
  QORDrwBlankingMode mode;
  if (!text || FAILED(text->GetBlankingMode(mode))) return S_OK;
  const QORIDftElementWithStandard_var element = annotation;
  if (AnnMissing(element)) return E_UNEXPECTED;
  QORIDftStandard_var standard;
  if (AnnFails(SUCCEEDED(element->GetStandard(standard.Receive())) && standard)) return E_UNEXPECTED;
  // Version 99 still gets the older names, version 100 the full table.
  const StyleNames& names =
      standard->GetVersion() < FirstVersionWithBlankedGeometry ? OlderBlankingNames : BlankingNames;
  return style->SetStringValue(BlankingPath, 1, names.Name(mode));
}
