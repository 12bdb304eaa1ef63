// The font and the frame of texts, to and from a style. The prefix tells where in the style they stand: "Font", "Text".
#pragma once

#include "interfaces/standard.h"
#include "interfaces/text.h"

class QORAnnStyleToolbox {
 public:
  // With the force flag, what the style lacks gets its default; else it stays. A text without font name gets the
  // default font; with the environment variable "QOR_AllowedFont_LA", one that the standard allows.
  static HRESULT ApplyFontStyle(QORIDftStyle* style, const char* prefix, QORIDrwTextProperties* text, int force,
                                DftStyleApplyContext context);
  // Into the style. E_FAIL when the style lacks some of it; the rest is written.
  static HRESULT ApplyFontProperties(const char* prefix, QORIDrwTextProperties* text, QORIDftStyle* style);

  static HRESULT ApplyFrameStyle(QORIDftStyle* style, const char* prefix, QORIDrwTextProperties* text,
                                 DftStyleApplyContext context);
  static HRESULT ApplyFrameProperties(QORIDftStyle* style, const char* prefix, QORIDrwTextProperties* text);
};
