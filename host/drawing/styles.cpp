// How styles of the drafting standard reach texts and graphic properties.
#include <memory>
#include <string>

#include "host/drawing/records.h"
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/runtime/is_there.h"
#include "host/standard/fonts.h"
#include "interfaces/text.h"

namespace {

// Joins the two names with a dot: "Edge" and "Color" give "Edge.Color". A null or empty prefix
// gives the bare member, without a leading dot.
std::string Below(const char* prefix, const char* member) {
  return prefix && *prefix ? std::string(prefix) + "." + member : member;
}

}  // namespace

// Gathers what the style tells into one set of values and hands that to the element in a single
// call. The result starts as E_FAIL, so a style that has none of the three parameters returns that
// and the element stays untouched.
HRESULT QORDftStyleApplicationToolbox::SetGraphicProperties(QORIDftStyle* style, const char* prefix,
                                                            QORIVisProperties* element, int, unsigned,
                                                            DftStyleApplyContext, unsigned char) {
  if (!style || !element) return E_INVALIDARG;
  QORVisPropertiesValues values;
  HRESULT result = E_FAIL;
  const std::string color = Below(prefix, "Color");
  int type = 0, count = 0, rgb[3] = {}, number = 0;
  // The count is asked for before the values are read, because rgb has room for just three. A
  // negative component leaves the colour out: {-1, 0, 0} sets none, while the line type and the
  // thickness are still tried.
  if (SUCCEEDED(style->GetParameterType(color.c_str(), &type, &count)) && count == 3 &&
      SUCCEEDED(style->GetIntegerValues(color.c_str(), rgb, &count)) && rgb[0] >= 0 && rgb[1] >= 0 && rgb[2] >= 0)
    result = values.SetColor(rgb[0], rgb[1], rgb[2]);
  if (SUCCEEDED(style->GetIntegerValue(Below(prefix, "Linetype").c_str(), 1, &number)))
    result = values.SetLineType(number);
  if (SUCCEEDED(style->GetIntegerValue(Below(prefix, "Thickness").c_str(), 1, &number)))
    result = values.SetWidth(number);
  return FAILED(result) ? result : element->SetPropertiesAtt(values, VisAll, VisGeomLines);
}

// The way back: writes into the style what the values hold, under the same three names that
// SetGraphicProperties reads. A value that isn't set is skipped, so empty values change nothing
// and give S_OK.
HRESULT QORDftStyleApplicationToolbox::UpdateStyleWithGraphicProperties(const char* prefix,
                                                                        const QORVisPropertiesValues& values, int,
                                                                        QORIDftStyle* style) {
  if (!style) return E_INVALIDARG;
  HRESULT result = S_OK;
  // Keeps the first failure and lets the later writes go on. If the colour can't be written but
  // the thickness can, the caller still gets the failure of the colour.
  const auto note = [&result](HRESULT written) {
    if (FAILED(written) && SUCCEEDED(result)) result = written;
  };
  unsigned r, g, b;
  int number;
  if (SUCCEEDED(values.GetColor(r, g, b))) {
    const int rgb[] = {static_cast<int>(r), static_cast<int>(g), static_cast<int>(b)};
    note(style->SetIntegerValues(Below(prefix, "Color").c_str(), rgb, 3));
  }
  if (SUCCEEDED(values.GetLineType(number))) note(style->SetIntegerValue(Below(prefix, "Linetype").c_str(), 1, number));
  if (SUCCEEDED(values.GetWidth(number))) note(style->SetIntegerValue(Below(prefix, "Thickness").c_str(), 1, number));
  return result;
}

// Plain texts. The kinds of annotations built on them take styles of their own families.
class QORDrwTextElementWithStyle : public QORImplements<QORIDftElementWithStyle> {
  QOR_CLASS(QORDrwTextElementWithStyle, QORBaseUnknown, QORCodeExtension, "DrwSimpleText")
 public:
  HRESULT SetStyle(QORIDftStyle* style, int, int) override {
    if (!QORIsThere(style)) return E_INVALIDARG;
    char16_t* family = nullptr;
    const HRESULT named = style->GetFamily(&family);
    // Takes the array over at once, so that each return below frees it with delete[]. It may hold
    // null, which the next check turns away.
    const std::unique_ptr<char16_t[]> owner(family);
    const QORIDrwTextProperties_var text = GetImpl(), wanted = style;
    // The family must match exactly, also in upper and lower case. All of this is checked before
    // the text is changed.
    if (FAILED(named) || !family || std::u16string_view(family) != u"Text" || !text || !wanted) return E_FAIL;

    if (const HRESULT result = text->SetValue(wanted); FAILED(result)) return result;
    // Comes after SetValue, because the fallback has to replace whatever font the text has by
    // then.
    QORUnicodeString font;
    if (FAILED(wanted->GetFontName(font)) || font.IsNull())
      text->SetFontName(QORDrwFontList::sGetDrwFontList()->GetDrwDefaultFontShortName());
    text->Refresh(QORDrwRefreshContext(0));
    return S_OK;
  }
  // CreateStyle, GetStyle and GetStyleTypes leave their out pointers as they were, so a caller
  // must look at the result before reading them.
  HRESULT CreateStyle(const char16_t*, const char16_t*, QORIDftStyle**) override { return E_NOTIMPL; }
  HRESULT UpdateStyle(QORIDftStyle*) override { return E_NOTIMPL; }
  HRESULT GetStyle(QORIDftStyle**) override { return E_NOTIMPL; }
  HRESULT GetStyleTypes(char16_t***, int*) override { return E_NOTIMPL; }
};
QOR_TIE(QORDrwTextElementWithStyle, QORIDftElementWithStyle)
