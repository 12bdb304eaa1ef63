#include <optional>
#include <tuple>

#include "host/runtime/is_there.h"
#include "interfaces/text.h"

namespace {

template <class... Value>
using Getter = HRESULT (QORIDrwTextProperties::*)(Value&...);
template <class... Value>
using Setter = HRESULT (QORIDrwTextProperties::*)(const Value&...);

// Copies properties from one object to another. What the source doesn't give or the target doesn't accept stays.
class Copy {
 public:
  Copy(QORIDrwTextProperties& source, QORIDrwTextProperties& target) : source_(source), target_(target) {}

  template <class... Value>
  void operator()(Getter<Value...> get, Setter<Value...> set) {
    std::tuple<Value...> values;
    if (SUCCEEDED(std::apply([&](Value&... value) { return (source_.*get)(value...); }, values)))
      std::apply([&](const Value&... value) { (target_.*set)(value...); }, values);
  }

 private:
  QORIDrwTextProperties& source_;
  QORIDrwTextProperties& target_;
};

}  // namespace

HRESULT QORDrwExtITextProperties::SetValue(const QORIDrwTextProperties_var& source) {
  if (!QORIsThere(source)) return E_INVALIDARG;  // one that is gone reads as all zeros
  using Text = QORIDrwTextProperties;
  Copy copy(*source, *this);

  // Read before anything is set: the source may be this object itself, or have its text style.
  struct {
    Getter<unsigned char> get;
    Setter<unsigned char> set;
    std::optional<unsigned char> value;
  } flags[] = {{&Text::GetBold, &Text::SetBold, {}},
               {&Text::GetItalic, &Text::SetItalic, {}},
               {&Text::GetUnderline, &Text::SetUnderline, {}},
               {&Text::GetOverline, &Text::SetOverline, {}},
               {&Text::GetStrikeThru, &Text::SetStrikeThru, {}},
               {&Text::GetSuperscript, &Text::SetSuperscript, {}},
               {&Text::GetSubscript, &Text::SetSubscript, {}},
               {&Text::GetKerning, &Text::SetKerning, {}},
               {&Text::GetAutoFlip, &Text::SetAutoFlip, {}}};
  for (auto& flag : flags)
    if (unsigned char value = 0; SUCCEEDED((source->*flag.get)(value))) flag.value = value;

  // The font first: it decides about bold and italic. Dimensions of one system that have several give no name.
  QORUnicodeString font;
  if (SUCCEEDED(source->GetFontName(font)) && !font.IsNull()) SetFontName(font);
  copy(&Text::GetFontSize, &Text::SetFontSize);
  copy(&Text::GetFontColor, &Text::SetFontColor);
  copy(&Text::GetColor, &Text::SetColor);

  // Lines through, under and over a text exclude each other in many objects, and so do raised and lowered texts: there,
  // clearing one clears them all. So what is off goes first.
  for (const bool on : {false, true})
    for (const auto& flag : flags)
      if (flag.value && (*flag.value != 0) == on) (this->*flag.set)(*flag.value);

  copy(&Text::GetJustification, &Text::SetJustification);
  QORDrwWrappingMode wrapping = WrapOff;
  double width = 0.0;
  if (SUCCEEDED(source->IsWrapped(wrapping)) && SUCCEEDED(source->GetWrappingWidth(width)))
    SetWrappingWidth(wrapping, width);
  copy(&Text::GetAnchorPoint, &Text::SetAnchorPoint);

  copy(&Text::GetFrameType, &Text::SetFrameType);
  copy(&Text::GetFrameName, &Text::SetFrameName);
  copy(&Text::GetFrameColor, &Text::SetFrameColor);
  copy(&Text::GetFrameThickness, &Text::SetFrameThickness);
  copy(&Text::GetFrameLineType, &Text::SetFrameLineType);
  copy(&Text::GetFrameFill, &Text::SetFrameFill);
  copy(&Text::GetFrameFillColor, &Text::SetFrameFillColor);
  copy(&Text::GetFrameMargin, &Text::SetFrameMargin);
  // No symbols: whether a size is a diameter belongs to what it says.

  copy(&Text::GetLineSpacingMode, &Text::SetLineSpacingMode);
  copy(&Text::GetLineSpacing, &Text::SetLineSpacing);
  copy(&Text::GetMirroring, &Text::SetMirroring);
  copy(&Text::GetFontRatio, &Text::SetFontRatio);
  copy(&Text::GetFontSlant, &Text::SetFontSlant);
  copy(&Text::GetFontPitch, &Text::SetFontPitch);
  copy(&Text::GetCharacterSpacing, &Text::SetCharacterSpacing);
  copy(&Text::GetUnitDisplayMode, &Text::SetUnitDisplayMode);
  copy(&Text::GetScaleMode, &Text::SetScaleMode);
  copy(&Text::GetTextBoxDisplay, &Text::SetTextBoxDisplay);
  copy(&Text::GetTextBackField, &Text::SetTextBackField);
  copy(&Text::GetSuperscriptOffsetFactor, &Text::SetSuperscriptOffsetFactor);
  copy(&Text::GetSubscriptOffsetFactor, &Text::SetSubscriptOffsetFactor);
  copy(&Text::GetSuperscriptSizeFactor, &Text::SetSuperscriptSizeFactor);
  copy(&Text::GetSubscriptSizeFactor, &Text::SetSubscriptSizeFactor);
  copy(&Text::GetBlankingMode, &Text::SetBlankingMode);
  copy(&Text::GetShapesColor, &Text::SetShapesColor);
  copy(&Text::GetShapesThickness, &Text::SetShapesThickness);
  copy(&Text::GetShapesLineType, &Text::SetShapesLineType);
  return S_OK;
}
