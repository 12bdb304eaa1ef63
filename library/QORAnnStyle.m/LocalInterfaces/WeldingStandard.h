// What a drafting standard decides about welding symbols. One that comes under another standard is changed, so that it
// still tells the same about the weld.
#pragma once

#include "host/drawing/axis_lines.h"
#include "interfaces/text.h"

struct WeldingStandard {
  QORUnicodeString parent;  // "ISO", "ANSI", "JIS" or "ASME"
  int version = 0;
  QORUnicodeString display = "System-A";  // or "System-B"
  QORUnicodeString staggered = "Usual";   // or "Alternative"
};

WeldingStandard ReadWeldingStandard(const QORIDftAnnDataFromStd_var& standard);
void ConvertWelding(const QORIDftWelding_var& welding, const WeldingStandard& old, const WeldingStandard& now);
