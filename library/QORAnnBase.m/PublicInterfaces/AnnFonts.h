// Characters keep the name of their font's family, and beside it whether they are bold and italic. As long as that was
// never set, they are what the font of the stored name is.
#pragma once

#include "host/runtime/text.h"

struct AnnFonts {
  enum StyleBits { Regular = 0, Italic = 1, Bold = 2 };

  static int GetStyle(const QORUnicodeString& name);  // Regular for an unknown font
  static bool IsKnown(const QORUnicodeString& name);
  static QORUnicodeString GetFamily(const QORUnicodeString& name);  // an unknown font is its own
  // The font of that style in the family of the stored name; the stored name when it is unknown.
  static QORUnicodeString GetFullName(const QORUnicodeString& stored, bool bold, bool italic);

  // Gives the characters the style of a font, and answers the name to store. An unknown font leaves the style to the
  // one that was there.
  template <class Characters>
  static QORUnicodeString Take(Characters& characters, const QORUnicodeString& name, const QORUnicodeString& former) {
    if (IsKnown(name) || IsKnown(former)) {
      const int style = GetStyle(IsKnown(name) ? name : former);
      characters.SetBold((style & Bold) != 0);
      characters.SetItalic((style & Italic) != 0);
    }
    return GetFamily(name);
  }
};
