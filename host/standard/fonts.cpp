/*
 * Answers questions about a fixed set of fonts from one table, and estimates the width of a text
 * without opening a font. FindFace turns a name into a place in Faces, and that place is also the
 * font number that QORMeasureText and the functions with an index take. Widths come from
 * CharacterWidth, which sorts characters into a few classes, many letters of other alphabets by
 * way of a similar Latin one.
 */
#include "host/standard/fonts.h"

#include <cstring>
#include <iterator>
#include <string_view>

#include "host/runtime/characters.h"

namespace {

enum class Spacing { Proportional, Fixed };

struct Face {
  const char* name;
  const char* family;
  int type;
  // 0 is regular, 1 italic, 2 bold, 3 both; it also serves as a place in Styles.
  int style;
  // Four characters, as QORFontFromLibraryName compares just that many.
  const char* library;
  Spacing spacing;
};

// A row's place is its font number, so inserting one renumbers those behind it.
constexpr Face Faces[] = {
    {"SSS1.font", "SSS1", 0, 0, "SSS1", Spacing::Proportional},
    {"SSS4.font", "SSS4", 0, 0, "DSFT", Spacing::Fixed},
    {"SYM1.font", "SYM1", 0, 0, "SYM1", Spacing::Fixed},
    {"SYM2.font", "SYM2", 0, 0, "SYM2", Spacing::Fixed},
    {"KWISO1.otf", "KW ISO 1 (OpenType)", 1, 0, "KWIS", Spacing::Proportional},
    {"Monos.pfb", "Monos", 2, 0, "MONO", Spacing::Fixed},
    {"Qor Sans", "Qor Sans", 1, 0, "DSAR", Spacing::Proportional},
    {"Qor Sans Italic", "Qor Sans", 1, 1, "DSAI", Spacing::Proportional},
    {"Qor Sans Bold", "Qor Sans", 1, 2, "DSAB", Spacing::Proportional},
    {"Qor Sans Bold Italic", "Qor Sans", 1, 3, "DSAZ", Spacing::Proportional},
};
constexpr int FaceCount = std::size(Faces);
constexpr int DefaultFace = 0;

// A family stands in the table with its regular font first, so its short name gives that one.
int FindFace(const QORUnicodeString& name) {
  const std::string_view wanted = name.ConvertToChar();
  // Full names go first, and only then does a family count: "SSS1" is no full name and gives row 0
  // by its family.
  for (int i = 0; i < FaceCount; ++i)
    if (wanted == Faces[i].name) return i;
  for (int i = 0; i < FaceCount; ++i)
    if (wanted == Faces[i].family) return i;
  return -1;
}

bool IsOneOf(char32_t character, const char* characters) {
  // strchr also finds the zero at the end, hence the first test. The second keeps the cast from
  // cutting a code short: 0x2021 would become 0x21, an exclamation mark.
  return character != 0 && character < 0x80 && std::strchr(characters, static_cast<char>(character)) != nullptr;
}

// Letters in the order of their codes, each by a Latin one that is about as wide. An accent makes none wider.
struct Letters {
  char32_t first;
  std::string_view asWideAs;
};
constexpr Letters OtherLetters[] = {
    {0xC0,
     "AAAAAAWCEEEEIIIIDNOOOOOxOUUUUYPbaaaaaawceeeeiiiidnoooooxouuuuypy"
     "AaAaAaCcCcCcCcDdDdEeEeEeEeEeGgGgGgGgHhHhIiIiIiIiIiWnJjKkkLlLlLlL"
     "lLlNnNnNnnNnOoOoOoWwRrRrRrSsSsSsSsTtTtTtUuUuUuUuUuUuWwYyYZzZzZzf"},
    {0x391, "ABTAEZHOIKAMNEOHPRETYOXOOIYaeniuabyoeznoikyuveonpconuoxwwiuouw"},  // Greek
    {0x400,
     "EETTCSIIJWWTKNYHABBTDEWBNNKAMHOHPCTYWXHHWWBWBCWR"  // Cyrillic
     "abbcdewennknmnonpcnywxnnwwnwbcwneehccsiijwwhknyn"},
};

char32_t FindLatinOne(char32_t character) {
  // É is 0xC9, so place 9 of the first row, an E; Æ at place 6 counts as a W.
  for (const auto& [first, asWideAs] : OtherLetters)
    if (character >= first && character - first < asWideAs.size()) return asWideAs[character - first];
  return character;
}

// Letters and signs that no Latin letter is as wide as, in units of the height.
struct WideCharacters {
  char32_t first, last;
  double width;
};
// The first row must keep the lowest code, since CharacterWidth skips the table for anything below
// it.
constexpr WideCharacters WideOnes[] = {
    {U'¼', U'¾', 1.1}, {U'Љ', U'Њ', 1.1}, {U'Ж', U'Ж', 1.1}, {U'Ш', U'Щ', 1.1},
    {U'Ю', U'Ю', 1.1}, {U'—', U'—', 1.1}, {U'…', U'…', 1.1}, {U'‰', U'‰', 1.5},  //
    {U'℀', U'ↈ', 1.1},                                                           // such as ℃, №, ⅝ and Ⅷ
    {U'←', U'⇿', 0.9}, {U'①', U'⛿', 1.1},                                        // such as →, ①, ▽ and ★
};

// In units of the height.
double CharacterWidth(const Face& face, char32_t character) {
  // Accents and squares are asked for before the fixed width, so they keep 0 and 1 in fixed fonts
  // too.
  if (QORIsAccent(character)) return 0;
  if (QORIsSquare(character)) return 1;
  if (face.spacing == Spacing::Fixed) return 0.6;
  // This comes before the Latin letters, because Ж would otherwise pass as a W, 0.9 instead of
  // 1.1.
  if (character >= WideOnes[0].first)
    for (const auto& [first, last, width] : WideOnes)
      if (character >= first && character <= last) return width;
  const char32_t letter = FindLatinOne(character);
  if (IsOneOf(letter, " ijlI.,:;'|!")) return 0.3;
  if (IsOneOf(letter, "ftr()[]/-")) return 0.4;
  if (IsOneOf(letter, "mwMW@%")) return 0.9;
  return letter >= 'A' && letter <= 'Z' ? 0.7 : 0.6;
}

}  // namespace

QORDrwFontList* QORDrwFontList::sGetDrwFontList() {
  static QORDrwFontList list;
  return &list;
}

int QORDrwFontList::Index(const QORUnicodeString& name) const { return FindFace(name); }

int QORDrwFontList::Type(const QORUnicodeString& name) const {
  const int face = FindFace(name);
  return face < 0 ? 0 : Faces[face].type;
}

int QORDrwFontList::Style(const QORUnicodeString& name) const {
  const int face = FindFace(name);
  return face < 0 ? 0 : Faces[face].style;
}

QORUnicodeString QORDrwFontList::ShortName(const QORUnicodeString& name) const {
  const int face = FindFace(name);
  return face < 0 ? "" : Faces[face].family;
}

// style goes in as the wish and comes back as what was found: "Monos" with style 2 has no such
// row, so style becomes 0 and the name "Monos.pfb". An unknown name gives an empty one and leaves
// style alone.
QORUnicodeString QORDrwFontList::GetFontNameBI(const QORUnicodeString& shortName, int& style) const {
  const int regular = FindFace(shortName);
  if (regular < 0) return {};
  for (const Face& face : Faces)
    if (face.style == style && std::strcmp(face.family, Faces[regular].family) == 0) return face.name;
  style = 0;
  return Faces[regular].name;
}

QORUnicodeString QORDrwFontList::GetDrwDefaultFontName() const { return Faces[DefaultFace].name; }
QORUnicodeString QORDrwFontList::GetDrwDefaultFontShortName() const { return Faces[DefaultFace].family; }

int QORFont::sGetFontCount() { return FaceCount; }

HRESULT QORFont::sGetFontGeneralInformation(int index, QORUnicodeString& name, int& type, QORUnicodeString& family) {
  if (index < 0 || index >= FaceCount) return E_INVALIDARG;
  name = Faces[index].name;
  type = Faces[index].type;
  family = Faces[index].family;
  return S_OK;
}

const QORFont* QORFont::sGetFont(const QORUnicodeString& name, int, bool) {
  // One object serves all known names; it is static, so callers may keep the pointer.
  static const QORFont font = {{1000, 0, 1000, 0}};
  return FindFace(name) < 0 ? nullptr : &font;
}

QORUnicodeString QORFont::sGetDefaultFont() { return Faces[DefaultFace].name; }

HRESULT QOROutlineFont::sGetFontOtherGeneralInformation(int index, QORUnicodeString& name, QORUnicodeString& family,
                                                        int& bold, int& italic, QORUnicodeString& style, int& kind,
                                                        float& slant, QORUnicodeString& foundry,
                                                        QORUnicodeString& version, QORUnicodeString& copyright) {
  if (index < 0 || index >= FaceCount) return E_INVALIDARG;
  const Face& face = Faces[index];
  // The index is valid here, so a font of type 0 gets another answer than a wrong index.
  if (face.type == 0) return E_FAIL;
  constexpr const char* Styles[] = {"Regular", "Italic", "Bold", "Bold Italic"};
  name = face.name;
  family = face.family;
  bold = face.style >= 2;
  italic = face.style == 1 || face.style == 3;
  style = Styles[face.style];
  kind = 0;
  slant = 0.0f;
  foundry = version = copyright = QORUnicodeString();
  return S_OK;
}

// The ratio stretches the characters but not the gaps, which are in units of the height too: "AB"
// in font 0 at height 10, ratio 1 and spacing 0.1 is 10 * (0.7 + 0.7 + 0.1) = 15. A font number
// outside the table counts as the default font.
double QORMeasureText(int font, const QORUnicodeString& text, double height, double ratio, double spacing) {
  const Face& face = Faces[font >= 0 && font < FaceCount ? font : DefaultFace];
  double width = 0.0;
  int characters = 0;
  for (std::size_t place = 0; place < text.View().size();) {
    const char32_t character = QORReadCharacter(text.View(), place);
    width += CharacterWidth(face, character) * ratio;
    // An accent adds no gap, and a text without other characters has width 0.
    if (!QORIsAccent(character)) ++characters;
  }
  return characters ? height * (width + spacing * (characters - 1)) : 0.0;
}

HRESULT QORFontFromLibraryName(const char* letters4, QORUnicodeString& font) {
  // Only the first four characters count, so the text may be longer. Null or no match leaves font
  // as it was.
  for (const Face& face : Faces)
    if (letters4 && std::strncmp(letters4, face.library, 4) == 0) {
      font = face.name;
      return S_OK;
    }
  return E_FAIL;
}
