// The fonts of the drafting application and the width of texts in them. One fixed table serves the drafting font list
// and the platform's fonts, so an index means the same font in both.
#pragma once

#include "host/runtime/base.h"
#include "host/runtime/text.h"

// Fonts by name: the full name ("Qor Sans Bold", "SSS1.font") or the short one, which is the family ("Qor Sans",
// "SSS1").
class QORDrwFontList {
 public:
  static QORDrwFontList* sGetDrwFontList();  // never null; borrowed

  int Index(const QORUnicodeString& name) const;                   // from 0; -1 unknown
  int Type(const QORUnicodeString& name) const;                    // 0 stroke, 1 outline, 2 outline of fixed ratio 1
  int Style(const QORUnicodeString& name) const;                   // 0 regular, 1 italic, 2 bold, 3 bold italic
  QORUnicodeString ShortName(const QORUnicodeString& name) const;  // empty when unknown
  // The full name of a style of a family. A style that the family lacks gives the regular font and sets the style to 0;
  // an unknown family gives the empty text.
  QORUnicodeString GetFontNameBI(const QORUnicodeString& shortName, int& style) const;
  QORUnicodeString GetDrwDefaultFontName() const;
  QORUnicodeString GetDrwDefaultFontShortName() const;
};

class QORFont {
 public:
  static int sGetFontCount();
  // The type is that of QORDrwFontList. E_INVALIDARG outside 0..count-1.
  static HRESULT sGetFontGeneralInformation(int index, QORUnicodeString& name, int& type, QORUnicodeString& family);
  // Borrowed; null for an unknown name. The size is that of the glyphs to prepare: there are none to prepare here.
  static const QORFont* sGetFont(const QORUnicodeString& name, int size, bool create);
  static QORUnicodeString sGetDefaultFont();

  // Design widths and heights. All fonts here have m1 - m2 = m3 - m4: the ratio asked for is the ratio drawn.
  short metrics[4];
};

struct QOROutlineFont {
  // Whether the font is bold and italic, with its names; the kind is always 0. E_FAIL for a stroke font.
  static HRESULT sGetFontOtherGeneralInformation(int index, QORUnicodeString& name, QORUnicodeString& family, int& bold,
                                                 int& italic, QORUnicodeString& style, int& kind, float& slant,
                                                 QORUnicodeString& foundry, QORUnicodeString& version,
                                                 QORUnicodeString& copyright);
};

// Width of a text in the unit of the height. The ratio widens the characters; the spacing, a part of the height, stands
// between them. An unknown font measures as the default one.
double QORMeasureText(int font, const QORUnicodeString& text, double height, double ratio, double spacing);

// The font behind a legacy font library, named by up to four letters ("DSFT"). E_FAIL: there is none.
HRESULT QORFontFromLibraryName(const char* letters4, QORUnicodeString& font);
