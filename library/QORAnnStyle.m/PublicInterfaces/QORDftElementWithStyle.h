// The base of what gives annotations their styles: one extension for each kind of annotation, without state.
#pragma once

#include "host/drawing/visualization.h"
#include "interfaces/standard.h"
#include "interfaces/text.h"

// Gives the default answers of the style interface, on which the kinds of annotations build.
// Creating, updating and getting a style answer E_NOTIMPL until a derived class overrides them,
// whereas the style family has no default and must be named. The protected functions carry fonts
// and graphics between a style and an element.
class QORDftElementWithStyle : public QORImplements<QORIDftElementWithStyle> {
 public:
  HRESULT CreateStyle(const char16_t*, const char16_t*, QORIDftStyle**) override { return E_NOTIMPL; }
  HRESULT UpdateStyle(QORIDftStyle*) override { return E_NOTIMPL; }
  HRESULT GetStyle(QORIDftStyle**) override { return E_NOTIMPL; }
  HRESULT GetStyleTypes(char16_t*** types, int* count) override;

 protected:
  virtual const char* GetStyleFamily() const = 0;

  virtual HRESULT SetFontProperties(QORIDftStyle* style, const char* prefix, QORIDrwTextProperties* text, int force,
                                    DftStyleApplyContext context);
  virtual HRESULT SetGraphicProperties(QORIDftStyle* style, const char* prefix, QORIVisProperties* element, int,
                                       unsigned, DftStyleApplyContext context, unsigned char);
  // The opposite way of SetFontProperties: the text is the source and the style is written.
  virtual HRESULT UpdateFontProperties(const char* prefix, QORIDrwTextProperties* text, QORIDftStyle* style);
  virtual HRESULT UpdateGraphicProperties(const char* prefix, QORVisPropertiesValues values, int, QORIDftStyle* style);
};
