/*
 * Answers questions about font names from the platform's font list, which is fetched anew for each
 * question.
 */
#include "library/QORAnnBase.m/PublicInterfaces/AnnFonts.h"

#include "host/standard/fonts.h"

namespace {
const QORDrwFontList& Fonts() { return *QORDrwFontList::sGetDrwFontList(); }
}  // namespace

bool AnnFonts::IsKnown(const QORUnicodeString& name) { return Fonts().Index(name) >= 0; }

int AnnFonts::GetStyle(const QORUnicodeString& name) { return Fonts().Style(name); }

QORUnicodeString AnnFonts::GetFamily(const QORUnicodeString& name) {
  const QORUnicodeString family = Fonts().ShortName(name);
  // A font without a short name in the list is its own family.
  return family.IsNull() ? name : family;
}

QORUnicodeString AnnFonts::GetFullName(const QORUnicodeString& stored, bool bold, bool italic) {
  int style = (bold ? Bold : Regular) | (italic ? Italic : Regular);
  // The style is applied to the family, not to the stored name, which may already carry a style.
  const QORUnicodeString name = Fonts().GetFontNameBI(GetFamily(stored), style);
  return name.IsNull() ? stored : name;
}
