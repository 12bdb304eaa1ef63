/*
 * Moves the font and frame settings of a text between a style and the text. For fonts and for
 * frames there is one method that applies the style to the text and one that writes the text's
 * values into the style. Both font methods run through TransferFont, where the StyleTransfer that
 * they pass decides the direction, and they treat the font's name and colour themselves. A frame
 * is applied by its name first, and by its type where that fails.
 */
#include "library/QORAnnStyle.m/PublicInterfaces/QORAnnStyleToolbox.h"

#include <memory>

#include "host/drawing/visualization.h"
#include "host/runtime/system.h"
#include "host/standard/fonts.h"
#include "interfaces/annotation.h"
#include "interfaces/public.h"
#include "library/QORAnnStyle.m/PublicInterfaces/StyleTransfer.h"

using Text = QORIDrwTextProperties;

namespace {

constexpr unsigned Opaque = 255;
constexpr double DefaultFontSize = 3.5, LeastFontSize = 0.2;
constexpr StyleNames PitchNames{{{"Fixed", PitchFixed}, {"Variable", PitchVariable}}, PitchVariable, "Fixed"};

// Read once, when the library's globals are set up: a change of the environment during the session
// has no effect.
const bool areFontsRestricted = QORGetEnv("QOR_AllowedFont_LA");

// Those that the standard of the text names; none: any.
QORListValQORUnicodeString GetAllowedTextFonts(const QORBaseUnknown_var& text) {
  constexpr const char* Path = "General.AllowedTextFonts";
  QORListValQORUnicodeString fonts;
  const QORIDftElementWithStandard_var element = text;
  QORIDftStandard_var standard;
  int type = 0, count = 0;
  // A text without a standard, or a parameter of another type, gives the empty list too and so
  // restricts nothing.
  if (!element || FAILED(element->GetStandard(standard.Receive())) || !standard) return fonts;
  if (FAILED(standard->GetParameterType(Path, &type, &count)) || type != StandardText) return fonts;
  for (int i = 1; i <= count; ++i) {
    QORUnicodeString name;
    if (SUCCEEDED(standard->GetStringValue(Path, i, name)) && !name.IsNull()) fonts.Append(name);
  }
  return fonts;
}

QORUnicodeString GetDefaultFont(const QORBaseUnknown_var& text) {
  const QORUnicodeString name = QORDrwFontList::sGetDrwFontList()->GetDrwDefaultFontShortName();
  if (!areFontsRestricted) return name;
  const QORListValQORUnicodeString allowed = GetAllowedTextFonts(text);
  // These lists count from 1 and Locate answers 0 for a missing entry. With B and C allowed and A
  // as the general default, the text gets B; with A among them, it keeps A.
  return allowed.Size() == 0 || allowed.Locate(name) ? name : allowed[1];
}

// Texts have one line at a time, under, through or over them: to take away one that they lack takes away the other.
template <class Get, class Set>
auto SetLineUnlessSame(Get get, Set set) {
  // Example: the text is underlined and the style wants an underline, but no strikethrough. The
  // underline is the same already; the strikethrough is 0 and wanted as 0, so its setter isn't
  // called and the underline survives. A state that can't be read is written in any case.
  return [get, set](Text& text, unsigned char wanted) {
    unsigned char present = 0;
    if (FAILED((text.*get)(present)) || present != wanted) (text.*set)(wanted);
  };
}

// One list serves both directions, so a value added here is applied to texts and also written back
// to styles.
void TransferFont(StyleTransfer& with, const QORIDrwTextProperties_var& text) {
  with.Name("Bold", YesWhenSet, text, &Text::GetBold, &Text::SetBold);
  with.Name("Italic", YesWhenSet, text, &Text::GetItalic, &Text::SetItalic);
  with.Number("Size", text, &Text::GetFontSize, &Text::SetFontSize,
              {.otherwise = DefaultFontSize, .least = LeastFontSize});
  with.Name("Underline", YesWhenSet, text, &Text::GetUnderline,
            SetLineUnlessSame(&Text::GetUnderline, &Text::SetUnderline));
  with.Name("Strikethrough", YesWhenSet, text, &Text::GetStrikeThru,
            SetLineUnlessSame(&Text::GetStrikeThru, &Text::SetStrikeThru));
  with.Name("Overline", YesWhenSet, text, &Text::GetOverline,
            SetLineUnlessSame(&Text::GetOverline, &Text::SetOverline));
  with.Number("Ratio", text, &Text::GetFontRatio, &Text::SetFontRatio, {.otherwise = 1.0, .factor = 100.0});
  with.Number("Slant", text, &Text::GetFontSlant, &Text::SetFontSlant, {.least = 0.0});
  with.Number("Spacing", text, &Text::GetCharacterSpacing, &Text::SetCharacterSpacing, {.factor = 100.0});
  with.Name("Pitch", PitchNames, text, &Text::GetFontPitch, &Text::SetFontPitch);
  with.Name("Kerning", YesWhenSet, text, &Text::GetKerning, &Text::SetKerning);
}

// Annotations with a text style answer the colour of that; the one that they are shown in, and that a style gives them,
// is the colour of their graphics.
HRESULT GetShownColor(const QORIDrwTextProperties_var& text, AnnColor& color) {
  const QORIDrwAnnotationComponent_var annotation = text;
  const QORIVisProperties_var look = text;
  QORVisPropertiesValues shown;
  // The graphics answer only if the text has a global text style and its properties can be read;
  // else the font's own colour is used.
  if (annotation && annotation->GetGlobalTextStyle() && look &&
      SUCCEEDED(look->GetPropertiesAtt(shown, VisColor, VisGeomLines)))
    return shown.GetColor(color.red, color.green, color.blue);
  return text->GetFontColor(color.red, color.green, color.blue, color.alpha);
}

}  // namespace

HRESULT QORAnnStyleToolbox::ApplyFontStyle(QORIDftStyle* style, const char* prefix, QORIDrwTextProperties* text,
                                           int force, DftStyleApplyContext) {
  if (!style || !prefix || !text) return E_FAIL;
  QORUnicodeString name;
  const bool isNamed = SUCCEEDED(style->GetStringValue(StylePath(prefix, "Name").c_str(), 1, name));
  // Without force, a style that lacks the name leaves the font alone. A name that is there but
  // null asks for the default font.
  if (isNamed || force) text->SetFontName(isNamed && !name.IsNull() ? name : GetDefaultFont(text));

  // Force decides the same for the other values: those missing in the style are reset to defaults
  // or left as they are.
  StyleTransfer with(style, StyleTransfer::ToElement, prefix,
                     force ? StyleTransfer::SetDefaults : StyleTransfer::SkipMissing);
  TransferFont(with, text);

  AnnColor color;
  // Graphic.Color is asked only if the text's own parameter can't be read. One that exists but
  // holds no valid colour still succeeds, with the default AnnColor, and ends the search.
  const bool isColored = SUCCEEDED(GetStyleColor(style, StylePath(prefix, "Color").c_str(), color)) ||
                         SUCCEEDED(GetStyleColor(style, "Graphic.Color", color));
  if (isColored || force) text->SetFontColor(color.red, color.green, color.blue, Opaque);
  return S_OK;
}

HRESULT QORAnnStyleToolbox::ApplyFontProperties(const char* prefix, QORIDrwTextProperties* text, QORIDftStyle* style) {
  if (!style || !prefix || !text) return E_FAIL;
  StyleTransfer with(style, StyleTransfer::ToStyle, prefix);
  with.Value("Name", QORIDrwTextProperties_var(text), &Text::GetFontName, &Text::SetFontName);
  TransferFont(with, text);

  AnnColor color;
  // A colour that can't be read is no failure, as there is nothing to write; one that was read
  // must also reach the style for S_OK.
  const bool isWritten =
      FAILED(GetShownColor(text, color)) || SUCCEEDED(SetStyleColor(style, StylePath(prefix, "Color").c_str(), color));
  return SUCCEEDED(with.Result()) && isWritten ? S_OK : E_FAIL;
}

// ------------------------------------------------------------------------------------------------------------- Frame

namespace {

HRESULT ApplyFrameType(QORIDftStyle* style, const char* path, QORIDrwTextProperties* text) {
  int count = 0;
  QORDrwFrameType* supported = nullptr;
  const HRESULT asked = text->GetSupportedFrameTypes(count, &supported);
  // The array is handed over to this method; the owner frees it on every way out.
  const std::unique_ptr<QORDrwFrameType[]> owner(supported);
  // A count of -1 may come without an array, and then the type isn't checked against a list. With
  // other counts a missing array is a failure.
  if (!supported && count != -1) return FAILED(asked) ? asked : E_FAIL;
  QORUnicodeString name;
  QORDrwFrameType type = FrameNone;
  if (SUCCEEDED(style->GetStringValue(path, 1, name))) FindFrameType(name, type);
  // FrameNone, which stands when the style has no name, must be in the list like other types. A
  // refused type leaves the text's frame as it was.
  if (count > 0 && std::find(supported, supported + count, type) == supported + count) return E_FAIL;
  return text->SetFrameType(type);
}

}  // namespace

HRESULT QORAnnStyleToolbox::ApplyFrameStyle(QORIDftStyle* style, const char* prefix, QORIDrwTextProperties* text,
                                            DftStyleApplyContext) {
  if (!style || !text) return E_FAIL;
  const std::string frame = StylePath(prefix, "Frame");
  // The path is a temporary that lives until the end of the full expression: c_str() is good
  // within one call, but must not be kept.
  const auto path = [&frame](const char* member) { return frame + "." + member; };
  QORUnicodeString name, fill;
  const bool isNamed = SUCCEEDED(style->GetStringValue(path("FrameName").c_str(), 1, name)) && !name.IsNull();
  const HRESULT result = isNamed ? text->SetFrameName(name) : E_FAIL;
  if (isNamed && name != "None") {
    if (SUCCEEDED(style->GetStringValue(path("Fill").c_str(), 1, fill)) && fill == "Yes") text->SetFrameFill(1);
    AnnColor color;
    if (SUCCEEDED(GetStyleColor(style, path("FillColor").c_str(), color)))
      text->SetFrameFillColor(color.red, color.green, color.blue, Opaque);
    double horizontal, vertical;
    // SetFrameMargin takes both margins at once, so a style that has just one of them changes
    // neither.
    if (SUCCEEDED(style->GetRealValue(path("HorizontalMargin").c_str(), 1, &horizontal)) &&
        SUCCEEDED(style->GetRealValue(path("VerticalMargin").c_str(), 1, &vertical)))
      text->SetFrameMargin(horizontal, vertical);
  }
  // The type stands in the Frame parameter itself, without a member name. It serves styles that
  // name no frame and texts that refuse the name.
  return SUCCEEDED(result) ? S_OK : ApplyFrameType(style, frame.c_str(), text);
}

HRESULT QORAnnStyleToolbox::ApplyFrameProperties(QORIDftStyle* style, const char* prefix, QORIDrwTextProperties* text) {
  if (!style || !text) return E_FAIL;
  const std::string frame = StylePath(prefix, "Frame");
  const auto path = [&frame](const char* member) { return frame + "." + member; };
  QORUnicodeString name;
  HRESULT result = text->GetFrameName(name);
  if (SUCCEEDED(result) && !name.IsNull()) style->SetStringValue(path("FrameName").c_str(), 1, name);
  QORDrwFrameType type = FrameNone;
  if (FAILED(text->GetFrameType(type))) type = FrameNone;
  // Written for FrameNone too, so that the style doesn't keep the type of an earlier frame.
  style->SetStringValue(frame.c_str(), 1, GetFrameTypeName(type));
  if (type == FrameNone) return result;

  int fill = 0;
  // From here on the result of GetFrameName no longer counts: a frame without a name can still be
  // written with success.
  result = text->GetFrameFill(fill);
  const auto note = [&result](HRESULT written) {
    if (FAILED(written)) result = E_FAIL;
  };
  // A fill that can't be read is written as No, but its failure remains the result. The argument
  // is evaluated before note can change it.
  note(style->SetStringValue(path("Fill").c_str(), 1, SUCCEEDED(result) && fill ? "Yes" : "No"));
  AnnColor color;
  if (SUCCEEDED(text->GetFrameFillColor(color.red, color.green, color.blue, color.alpha)))
    note(SetStyleColor(style, path("FillColor").c_str(), color));
  // These values are written if GetFrameMargin doesn't fill in others, as its result isn't
  // checked.
  double horizontal = 2.0, vertical = 2.0;
  text->GetFrameMargin(horizontal, vertical);
  note(style->SetRealValue(path("HorizontalMargin").c_str(), 1, horizontal));
  note(style->SetRealValue(path("VerticalMargin").c_str(), 1, vertical));
  return result;
}
