/*
 * Gives access to the text properties of a whole annotation. Font, size, bold and italic go
 * through the global text style of its component, the frame through the component's global frame,
 * and the box display through the component itself. Colour lives in two places: GetColor and
 * SetColor use the style, while SetFontColor works on the graphics. Frame getters answer "no
 * frame" when there is none, whereas frame setters make one first.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnCompTextProperties.h"

#include "host/drawing/annotation_parts.h"
#include "host/drawing/visualization.h"
#include "host/features/feature_types.h"
#include "host/math/finite.h"
#include "interfaces/annotation.h"
#include "interfaces/dimension_system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnColor.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnFonts.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"

QOR_BOA(QORDrwAnnCompTextProperties, QORIDrwTextProperties)

QORIDrwTextStyle_var QORDrwAnnCompTextProperties::GetStyle() {
  const QORIDrwAnnotationComponent_var component = GetImpl();
  return AnnMissing(component) ? QORIDrwTextStyle_var() : component->GetGlobalTextStyle();
}

// ---- Font

HRESULT QORDrwAnnCompTextProperties::GetFontName(QORUnicodeString& name) {
  const QORIDrwTextStyle_var style = GetStyle();
  if (!style) return E_FAIL;
  // The style's name is reduced to its family, so the answer can differ from the name that
  // SetFontName stored.
  name = AnnFonts::GetFamily(style->GetFontName());
  return S_OK;
}

HRESULT QORDrwAnnCompTextProperties::SetFontName(const QORUnicodeString& name) {
  const QORIDrwTextStyle_var style = GetStyle();
  if (!style) return E_FAIL;
  style->SetFontName(name);
  return S_OK;
}

HRESULT QORDrwAnnCompTextProperties::GetFontSize(double& size) {
  const QORIDrwTextStyle_var style = GetStyle();
  if (!style) return E_FAIL;
  size = QORTextBasicServices::GetCharHeight(style);
  return S_OK;
}

HRESULT QORDrwAnnCompTextProperties::SetFontSize(const double& size) {
  // Written as a negated comparison so that NaN is refused too, as each comparison with NaN is
  // false; AreFinite stops infinity. The size is checked before the style is fetched, so a bad
  // size gives E_INVALIDARG even without a style.
  if (!(size >= DftMinFontSize) || !AreFinite(size)) return E_INVALIDARG;
  const QORIDrwTextStyle_var style = GetStyle();
  if (!style) return E_FAIL;
  QORTextBasicServices::SetCharHeight(style, size);
  return S_OK;
}

HRESULT QORDrwAnnCompTextProperties::GetColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) {
  const QORIDrwTextStyle_var style = GetStyle();
  if (!style) return E_FAIL;
  style->GetColor(red, green, blue);
  // The style's GetColor yields three parts only, so alpha is taken from the packed value.
  alpha = AnnColor::Unpack(style->GetColorValue()).alpha;
  return S_OK;
}

HRESULT QORDrwAnnCompTextProperties::SetColor(const unsigned& red, const unsigned& green, const unsigned& blue,
                                              const unsigned& alpha) {
  const QORISpecAttrAccess_var access = GetStyle();
  if (!access) return E_FAIL;
  // Written straight to the attribute as one packed number, which lets alpha be stored together
  // with the colour. GetColor unpacks it from there.
  return access->SetInt(QORKeySetDraftCatalog::GetKeyDrwTextStyleColor(), AnnColor{red, green, blue, alpha}.Pack());
}

HRESULT QORDrwAnnCompTextProperties::GetFontColor(unsigned& red, unsigned& green, unsigned& blue, unsigned& alpha) {
  // Answers the colour of the style, not the one that SetFontColor gives to the graphics.
  return GetColor(red, green, blue, alpha);
}

HRESULT QORDrwAnnCompTextProperties::SetFontColor(const unsigned& red, const unsigned& green, const unsigned& blue,
                                                  const unsigned&) {
  const QORIVisProperties_var look = GetImpl();
  if (!look) return E_FAIL;
  QORVisPropertiesValues color;
  color.SetColor(red, green, blue);
  // The caller's alpha is ignored; the opacity is 255 whatever was passed.
  color.SetOpacity(255);
  return look->SetPropertiesAtt(color, VisAll, VisGeomLines);
}

HRESULT QORDrwAnnCompTextProperties::SetValue(const QORIDrwTextProperties_var& source) {
  // The base class copies first, and its result is the one returned; a failure to copy the graphic
  // colour afterwards is not reported.
  const HRESULT result = QORDrwExtITextProperties::SetValue(source);
  // Texts answer the colour of their style; the one that they are shown in is that of their graphics. Dimensions show
  // what they answer.
  const QORIVisProperties_var look = GetImpl(), wanted = source;
  if (FAILED(result) || !look || !wanted) return result;
  const bool isShownInItsColor = QORIDrwDimDimension_var(source) || QORIDrwDimSystem_var(source);
  QORVisPropertiesValues color;
  // Three cases: a colour on the source's graphics is copied; a text without one resets this
  // annotation, so that no earlier colour outlives the copy; a dimension without one leaves the
  // colour here as it is.
  if (SUCCEEDED(wanted->GetPropertiesAtt(color, VisColor, VisGeomLines)))
    look->SetPropertiesAtt(color, VisColor, VisGeomLines);
  else if (!isShownInItsColor)
    look->ResetPropertiesAtt(VisColor, VisGeomLines);
  return result;
}

HRESULT QORDrwAnnCompTextProperties::GetBold(unsigned char& bold) {
  const QORIDrwTextStyle_var style = GetStyle();
  if (!style) return E_FAIL;
  bold = style->GetBold();
  return S_OK;
}

HRESULT QORDrwAnnCompTextProperties::SetBold(const unsigned char& bold) {
  const QORIDrwTextStyle_var style = GetStyle();
  if (!style) return E_FAIL;
  style->SetBold(bold);
  return S_OK;
}

HRESULT QORDrwAnnCompTextProperties::GetItalic(unsigned char& italic) {
  const QORIDrwTextStyle_var style = GetStyle();
  if (!style) return E_FAIL;
  italic = style->GetItalic();
  return S_OK;
}

HRESULT QORDrwAnnCompTextProperties::SetItalic(const unsigned char& italic) {
  const QORIDrwTextStyle_var style = GetStyle();
  if (!style) return E_FAIL;
  style->SetItalic(italic);
  return S_OK;
}

// ---- Frame and box

QORIDrwAnnFrame_var QORDrwAnnCompTextProperties::MakeFrame() {
  const QORIDrwAnnotationComponent_var component = GetImpl();
  if (AnnMissing(component)) return nullptr;
  // An existing frame is reused, so its other settings survive a change of type or name.
  if (const QORIDrwAnnFrame_var frame = component->GetGlobalFrame()) return frame;
  // The new frame is created in the container of the annotation's own feature. It is then read
  // back from the component, so the caller gets the frame that the component really holds, or null
  // if it took none.
  component->SetGlobalFrame(QORTextFactory::CreateFrame(QORISpecObject_var(GetImpl())->GetFeatContainer()));
  return component->GetGlobalFrame();
}

HRESULT QORDrwAnnCompTextProperties::GetFrameType(QORDrwFrameType& type) {
  const QORIDrwAnnotationComponent_var component = GetImpl();
  const QORIDrwAnnFrame_var frame = component ? component->GetGlobalFrame() : QORIDrwAnnFrame_var();
  // Without a component or frame the answer is FrameNone and still S_OK, and nothing is created by
  // asking.
  type = frame ? frame->GetFrameType() : FrameNone;
  return S_OK;
}

HRESULT QORDrwAnnCompTextProperties::GetFrameName(QORUnicodeString& name) {
  const QORIDrwAnnotationComponent_var component = GetImpl();
  const QORIDrwAnnFrame_var frame = component ? component->GetGlobalFrame() : QORIDrwAnnFrame_var();
  // Preset for an annotation without a frame, which is a valid answer and no failure.
  name = "NoFrame";
  return frame ? frame->GetFrameName(name) : S_OK;
}

HRESULT QORDrwAnnCompTextProperties::SetFrameType(const QORDrwFrameType& type) {
  // Even FrameNone makes a frame if there was none; the type is then set on that frame.
  const QORIDrwAnnFrame_var frame = MakeFrame();
  return frame ? frame->SetFrameType(type) : E_FAIL;
}

HRESULT QORDrwAnnCompTextProperties::SetFrameName(const QORUnicodeString& name) {
  const QORIDrwAnnFrame_var frame = MakeFrame();
  return frame ? frame->SetFrameName(name) : E_FAIL;
}

HRESULT QORDrwAnnCompTextProperties::GetTextBoxDisplay(QORDftTextBoxDisplay& display) {
  // Preset, so that the caller has a defined value when there is no component and E_FAIL comes
  // back.
  display = TextBoxValue;
  const QORIDrwAnnotationComponent_var component = GetImpl();
  return component ? component->GetTextBoxDisplay(display) : E_FAIL;
}

HRESULT QORDrwAnnCompTextProperties::SetTextBoxDisplay(const QORDftTextBoxDisplay& display) {
  const QORIDrwAnnotationComponent_var component = GetImpl();
  return component ? component->SetTextBoxDisplay(display) : E_FAIL;
}
