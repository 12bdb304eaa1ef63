/*
 * Gives the classes that attach styles to elements a common base, which passes their requests on.
 * Fonts go to QORAnnStyleToolbox and graphics to QORDftStyleApplicationToolbox, each with one
 * method towards the element and one towards the style. What differs by element is the name from
 * GetStyleFamily, which GetStyleTypes hands out as its single type.
 */
#include "library/QORAnnStyle.m/PublicInterfaces/QORDftElementWithStyle.h"

#include "host/drawing/toolboxes.h"
#include "library/QORAnnStyle.m/PublicInterfaces/QORAnnStyleToolbox.h"

// The array comes from new[] and passes to the caller together with the text in it. Null for
// either argument is refused before anything is allocated.
HRESULT QORDftElementWithStyle::GetStyleTypes(char16_t*** types, int* count) {
  if (!types || !count) return E_INVALIDARG;
  *count = 1;
  *types = new char16_t* [1] { QORDftStandardToolbox::AllocateWChar(GetStyleFamily()) };
  return S_OK;
}

HRESULT QORDftElementWithStyle::SetFontProperties(QORIDftStyle* style, const char* prefix, QORIDrwTextProperties* text,
                                                  int force, DftStyleApplyContext context) {
  return QORAnnStyleToolbox::ApplyFontStyle(style, prefix, text, force, context);
}

HRESULT QORDftElementWithStyle::SetGraphicProperties(QORIDftStyle* style, const char* prefix,
                                                     QORIVisProperties* element, int mode, unsigned flags,
                                                     DftStyleApplyContext context, unsigned char option) {
  return QORDftStyleApplicationToolbox::SetGraphicProperties(style, prefix, element, mode, flags, context, option);
}

HRESULT QORDftElementWithStyle::UpdateFontProperties(const char* prefix, QORIDrwTextProperties* text,
                                                     QORIDftStyle* style) {
  return QORAnnStyleToolbox::ApplyFontProperties(prefix, text, style);
}

// Takes values instead of the element, so the caller has to read them first and choose which
// geometry they describe.
HRESULT QORDftElementWithStyle::UpdateGraphicProperties(const char* prefix, QORVisPropertiesValues values, int mode,
                                                        QORIDftStyle* style) {
  return QORDftStyleApplicationToolbox::UpdateStyleWithGraphicProperties(prefix, values, mode, style);
}
