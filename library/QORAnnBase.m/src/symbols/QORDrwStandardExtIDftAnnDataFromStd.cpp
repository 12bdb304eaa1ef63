/*
 * Answers which symbols, weld signs, roughness signs and frames a drafting standard offers, and
 * how they are drawn. Four dictionaries are filled on first use through Get and kept until
 * ResetCache, so they show a changed standard only after that call. The parent standard's name
 * gives the family, and the version decides how much is read from the standard's records instead
 * of the built-in tables. The lookups of engineering symbols return S_OK for the standard's own
 * data, S_NOTAPPLIED for built-in data and S_FALSE for a miss or a substitution.
 */
#include "library/QORAnnBase.m/LocalInterfaces/QORDrwStandardExtIDftAnnDataFromStd.h"

#include <algorithm>

#include "host/standard/fonts.h"
#include "interfaces/standard.h"
#include "library/QORAnnBase.m/LocalInterfaces/QORDftSymbolData.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnConstants.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnSymbols.h"
#include "library/QORAnnBase.m/PublicInterfaces/StandardFrames.h"

QOR_BOA(QORDrwStandardExtIDftAnnDataFromStd, QORIDftAnnDataFromStd)

QORDrwStandardExtIDftAnnDataFromStd::QORDrwStandardExtIDftAnnDataFromStd() = default;
QORDrwStandardExtIDftAnnDataFromStd::~QORDrwStandardExtIDftAnnDataFromStd() = default;

namespace {

constexpr const char *FirstSymbolFont = "SYM1.font", *SecondSymbolFont = "SYM2.font", *DraftingFont = "KWISO1.otf";

// What stands for a symbol that can't be drawn: the standard's own choice, or an asterisk.
constexpr const char* Substitution = "<SUBSTITUTION>";
constexpr const char* SubstitutionFont = "SSS4.font";
constexpr char16_t SubstitutionCharacter = 0x2217;
constexpr const char* SubstitutionIcon16 = "AAAAAACAAIAIkASgBCAAAAAABCAEoAiQEIgAgACAAAA=";
constexpr const char* SubstitutionIcon22 =
    "AAAAAAAAAAAAABAAABAABBCABBCAAhEAAQIAAIQAAAAAAAAAAAAAAQIAAhEABBCABBCAABAAABAAABAAAAAAAAAA";

// Versions of standards in which something changed.
enum : int {
  OwnSymbols = 90,         // standards list their engineering symbols
  OwnUsage = 180,          // and say where each may be used
  FramePositions = 190,    // and the order of their frames
  CommonEdgeSymbol = 210,  // "EdgeCommon" in place of "Edge"
  FewerWeldSymbols = 230,
  OwnLayDirections = 260  // up to this version all standards have those of ANSI
};

// ASME has no family of its own and falls under ANSI. Unknown names don't get here, because
// GetStandardName has already turned them into ISO.
unsigned FamilyOf(const QORUnicodeString& standard) {
  return standard == DftStandardName_ISO ? SymbolOfISO : standard == DftStandardName_JIS ? SymbolOfJIS : SymbolOfANSI;
}

// The default argument is evaluated where the function is called, so a report names the caller's
// place. CheckTag passes its own location on for the same reason.
HRESULT CheckName(const QORUnicodeString& name, std::source_location where = std::source_location::current()) {
  return AnnFails(!name.IsNull(), "", where) ? E_INVALIDARG : S_OK;
}
HRESULT CheckTag(const QORUnicodeString& tag, std::source_location where = std::source_location::current()) {
  // This must come first, since an empty tag has no first or last character to look at.
  if (FAILED(CheckName(tag, where))) return E_INVALIDARG;
  return tag[0] == u'<' && tag[tag.GetLength() - 1] == u'>' ? S_OK : E_INVALIDARG;
}

// A font is usable if the font list knows its index. An empty name is reported but still looked
// up.
bool HasUsableFont(const QORDftSymbolData& symbol) {
  QORUnicodeString font, text;
  symbol.GetFontAndText(font, text);
  if (font.IsNull()) AnnReport("Invalid font name");
  return QORDrwFontList::sGetDrwFontList()->Index(font) >= 0;
}

// The names of the records that are wanted, by their positions.
template <class Record, class Condition>
void ListInOrder(const QORDftDictionary<Record>& records, QORListValQORUnicodeString& names, Condition isWanted) {
  std::vector<const Record*> wanted;
  for (const Record* record : records)
    if (isWanted(*record)) wanted.push_back(record);
  // The sort is stable, so records with equal positions stay in the order in which the dictionary
  // gives them.
  std::ranges::stable_sort(wanted, {}, &Record::GetPosition);
  // The caller's list is replaced, not extended.
  names.RemoveAll();
  for (const Record* record : wanted) {
    QORUnicodeString name;
    record->GetName(name);
    names.Append(name);
  }
}

// These overloads let ListOffered reach the key of either kind of row, whose fields have different
// names.
const QORUnicodeString& NameOf(const RoughSymbolStruct& row) { return row.tag; }
const QORUnicodeString& NameOf(const WeldSymbolStruct& row) { return row.name; }

// The symbols of a table that a family of standards offers. Some were withdrawn in later versions.
template <class Row, int N>
HRESULT ListOffered(const Row (&rows)[N], unsigned family, QORListValQORUnicodeString& names, bool isLater = false,
                    std::initializer_list<const char*> withdrawn = {}) {
  names.RemoveAll();
  // A row is offered if it shares at least one bit with the wanted families, so several families
  // may be passed at once. The order is that of the table, and the withdrawn names count only when
  // isLater is set.
  for (const Row& row : rows)
    if (row.standards & family && !(isLater && std::ranges::count(withdrawn, NameOf(row)))) names.Append(NameOf(row));
  return S_OK;
}

}  // namespace

template <class Record>
const QORDftDictionary<Record>* QORDrwStandardExtIDftAnnDataFromStd::Get(
    std::unique_ptr<QORDftDictionary<Record>>& dictionary) {
  if (dictionary) return dictionary.get();
  const QORIDftStandard_var standard = GetImpl();
  // Nothing is stored without a standard, so the next call tries again.
  if (AnnMissing(standard)) return nullptr;
  dictionary = std::make_unique<QORDftDictionary<Record>>();
  // The record type picks the overload of Fill. Whatever it manages to add, even nothing, is kept
  // until ResetCache.
  Fill(*dictionary, standard);
  return dictionary.get();
}

// The records die with their dictionaries, so no pointer got from Get or Find may be used after
// this call.
HRESULT QORDrwStandardExtIDftAnnDataFromStd::ResetCache() {
  symbols_.reset();
  roughSymbols_.reset();
  weldSymbols_.reset();
  frames_.reset();
  return S_OK;
}

QORUnicodeString QORDrwStandardExtIDftAnnDataFromStd::GetStandardName() {
  const QORIDftStandard_var standard = GetImpl();
  if (AnnMissing(standard)) return DftStandardName_ISO;
  char16_t* parent = nullptr;
  standard->GetParentName(&parent);
  const QORUnicodeString name = parent;
  // The parent name arrives in an array that this method has to free, after the string has been
  // built from it.
  delete[] parent;
  for (const QORUnicodeString& known :
       {DftStandardName_ISO, DftStandardName_ANSI, DftStandardName_JIS, DftStandardName_ASME})
    if (name == known) return name;
  // An unknown parent is reported and then treated as ISO, so callers get one of the four known
  // names.
  AnnFails(false);
  return DftStandardName_ISO;
}

int QORDrwStandardExtIDftAnnDataFromStd::GetStandardVersion() {
  const QORIDftStandard_var standard = GetImpl();
  // Version 0 is below each threshold, so without a standard the oldest rules apply.
  return AnnMissing(standard) ? 0 : standard->GetVersion();
}

// ---------------------------------------------------------------------------------------------------------------
// Symbols of texts and geometric tolerances

namespace {

// Before the standards said it themselves, these symbols could be used everywhere.
bool IsUsedEverywhere(const QORUnicodeString& tag, unsigned family) {
  static constexpr struct {
    const char* tag;
    unsigned standards = SymbolOfAll;
  } symbols[] = {{"<DIAMETER>"},
                 {"<ENVELOPE>"},
                 {"<FREESTATE>"},
                 {"<LEASTMATERIAL>"},
                 {"<MAXMATERIAL>"},
                 {"<PROJTOLZONE>"},
                 {"<NOACTUALSIZE>"},
                 {"<TANGENTPLANE>"},
                 {"<Unequally>"},
                 {"<ST>"},
                 {"<ARROW>"},
                 {"<Reciprocity>", SymbolOfISOAndJIS},
                 {"<SQUARE>", SymbolOfANSI},
                 {"<RIGHTTRIANGLE>", SymbolOfANSI}};
  // Rows that name no standards take SymbolOfAll. For ISO, "<DIAMETER>" therefore matches, while
  // "<SQUARE>" has only the ANSI bit and doesn't.
  return std::ranges::any_of(symbols, [&](const auto& row) { return row.standards & family && tag == row.tag; });
}

}  // namespace

void QORDrwStandardExtIDftAnnDataFromStd::Fill(QORDftDictionary<QORDftEngSymbolData>& symbols,
                                               const QORIDftStandard_var& standard) {
  const unsigned family = FamilyOf(GetStandardName());
  const int version = GetStandardVersion();
  // The built-in tables don't tell the three uses apart, so a tag gets all of them or none.
  const auto usageOf = [&](const QORUnicodeString& tag) {
    const unsigned char used = IsUsedEverywhere(tag, family);
    return QORDftSymbolUsage{used, used, used};
  };
  // One icon serves for both sizes. The font follows the family: the first symbol font for ANSI,
  // the second for ISO and JIS.
  const auto addBuiltIn = [&](const QORDrwCstTxt& row, int position) {
    const QORUnicodeString icon = row.resourceKey;
    symbols.Add(row.tag, family == SymbolOfANSI ? FirstSymbolFont : SecondSymbolFont, row.character, position, icon,
                icon, usageOf(row.tag), 0);
  };
  // Such a standard is not asked for records at all. The built-in table is taken whole, with the
  // row number as position.
  if (version < OwnSymbols) {
    for (int i = 0; i < SymbolListSize; ++i) addBuiltIn(SymbolList[i], i);
    return;
  }

  const int count = CountRecords(standard, "EngineeringSymbols");
  if (count < 1) AnnReport("No EngineeringSymbols node found");
  // The records of a standard are counted from 1.
  for (int i = 1; i <= count; ++i) {
    // A value that can't be read becomes an empty text, so for isYes a missing usage means no.
    const auto text = [&](const char* path) {
      QORUnicodeString value;
      return SUCCEEDED(standard->GetStringValue(path, i, value)) ? value : QORUnicodeString();
    };
    const auto isYes = [&](const char* path) -> unsigned char { return text(path) == "Yes"; };
    QORUnicodeString tag, font;
    int position = 0, character = 0;
    // A record needs all four values, and its code must fit into one char16_t: 0xFFFF passes,
    // 0x10000 doesn't. A record that fails is reported and skipped, and the others are still read.
    if (FAILED(standard->GetStringValue("EngineeringSymbols.Name", i, tag)) ||
        FAILED(standard->GetStringValue("EngineeringSymbols.Font", i, font)) ||
        FAILED(standard->GetIntegerValue("EngineeringSymbols.Position", i, &position)) ||
        FAILED(standard->GetIntegerValue("EngineeringSymbols.Charcode", i, &character)) || character > 0xFFFF) {
      AnnReport("Pb when retrieving datas from standard");
      continue;
    }
    QORDftSymbolUsage usage = {isYes("EngineeringSymbols.ToleranceValue"), isYes("EngineeringSymbols.DatumReference"),
                               isYes("EngineeringSymbols.Notes")};
    // From version 90 up to 179 the tags listed in IsUsedEverywhere override what the record says.
    // Other tags keep the flags that were read.
    if (version < OwnUsage && IsUsedEverywhere(tag, family)) usage = {1, 1, 1};

    // A code below 1 means that the record brings no character of its own. The substitution symbol
    // then takes the constants above. Any other tag must be in SymbolList, which supplies font,
    // character, icons and usage, while the position remains that of the record. A tag found in
    // neither place is reported and left out.
    if (character >= 1) {
      symbols.Add(tag, font, static_cast<char16_t>(character), position, text("EngineeringSymbols.Icon16x16"),
                  text("EngineeringSymbols.Icon22x22"), usage, 1);
    } else if (tag == Substitution) {
      symbols.Add(tag, SubstitutionFont, SubstitutionCharacter, position, SubstitutionIcon16, SubstitutionIcon22, usage,
                  1);
    } else {
      const auto* builtIn = std::ranges::find(SymbolList, tag, &QORDrwCstTxt::tag);
      if (!AnnFails(builtIn != std::end(SymbolList))) addBuiltIn(*builtIn, position);
    }
  }
  // With no records at all the report above has been made already, so this one is held back.
  if (count >= 1 && !symbols.Find(Substitution)) AnnReport("No SUBSTITUTION Symbol node found");
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::CheckSymbol(const QORUnicodeString& tag) {
  if (FAILED(CheckTag(tag))) return E_INVALIDARG;
  const auto* symbols = Get(symbols_);
  if (!symbols) return E_UNEXPECTED;
  const QORDftEngSymbolData* symbol = symbols->Find(tag);
  // S_FALSE passes SUCCEEDED, so a caller that wants to know whether the tag exists must compare
  // the result itself.
  return !symbol ? S_FALSE : symbol->IsFromStandard() ? S_OK : S_NOTAPPLIED;
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetSymbol(const QORUnicodeString& tag, QORUnicodeString& font,
                                                       QORUnicodeString& text) {
  if (FAILED(CheckTag(tag))) return E_INVALIDARG;
  const auto* symbols = Get(symbols_);
  if (!symbols) return E_UNEXPECTED;
  const QORDftEngSymbolData* symbol = symbols->Find(tag);
  // Only a symbol from the standard has its font checked. If that font isn't available the
  // substitution is returned, just as for an unknown tag.
  if (symbol && (!symbol->IsFromStandard() || HasUsableFont(*symbol))) {
    symbol->GetFontAndText(font, text);
    return symbol->IsFromStandard() ? S_OK : S_NOTAPPLIED;
  }
  return GetSubstitution(font, text);
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetSubstitution(QORUnicodeString& font, QORUnicodeString& text) {
  const auto* symbols = Get(symbols_);
  const QORDftEngSymbolData* substitution = symbols ? symbols->Find(Substitution) : nullptr;
  // Before version 90 standards list no symbols, so a missing substitution is normal and not
  // reported.
  if (!substitution && GetStandardVersion() >= OwnSymbols) AnnReport("No SUBSTITUTION Symbol node found");
  // The standard's own choice is taken only if its font can be used. The constants are the last
  // resort, so font and text are set on either path.
  if (substitution && HasUsableFont(*substitution)) {
    substitution->GetFontAndText(font, text);
  } else {
    font = SubstitutionFont;
    text = SubstitutionCharacter;
  }
  return S_FALSE;
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetSymbolList(QORListValQORUnicodeString& tags) {
  const auto* symbols = Get(symbols_);
  if (!symbols) return E_UNEXPECTED;
  const QORDftEngSymbolData* substitution = symbols->Find(Substitution);
  // The presence of the substitution record decides which list is given. It is left out of the
  // list itself because it only stands in for other symbols. Without it the tags come from
  // SymbolList in table order, and S_NOTAPPLIED tells the caller so.
  if (substitution) {
    ListInOrder(*symbols, tags, [=](const QORDftEngSymbolData& symbol) { return &symbol != substitution; });
    return S_OK;
  }
  tags.RemoveAll();
  for (const QORDrwCstTxt& row : SymbolList) tags.Append(row.tag);
  return S_NOTAPPLIED;
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetSymbolIcons(const QORUnicodeString& tag, QORUnicodeString& icon16,
                                                            QORUnicodeString& icon22) {
  // Some callers pass "__<DIAMETER>__".
  const int end = tag.SearchSubString(">__", 3);
  const bool isWrapped = tag.SearchSubString("__<") == 0 && end > 0;
  // In "__<DIAMETER>__" the closing part starts at 11, so 10 characters from position 2 give
  // "<DIAMETER>".
  const QORUnicodeString plainTag = isWrapped ? tag.GetSubString(2, end - 1) : tag;
  if (FAILED(CheckTag(plainTag))) return E_INVALIDARG;
  const auto* symbols = Get(symbols_);
  if (!symbols) return E_UNEXPECTED;
  const QORDftEngSymbolData* symbol = symbols->Find(plainTag);
  // There is no substitute for icons: both strings stay as the caller passed them.
  if (!symbol) return S_FALSE;
  symbol->GetIcons(icon16, icon22);
  return symbol->IsFromStandard() ? S_OK : S_NOTAPPLIED;
}

// The pointer to member selects which of the three usage flags is tested, so the public lists
// below share one filter and one order.
HRESULT QORDrwStandardExtIDftAnnDataFromStd::ListUsable(unsigned char QORDftSymbolUsage::*where,
                                                        QORListValQORUnicodeString& tags) {
  const auto* symbols = Get(symbols_);
  if (!symbols) return E_UNEXPECTED;
  ListInOrder(*symbols, tags, [=](const QORDftEngSymbolData& symbol) { return symbol.GetFlags().*where; });
  return S_OK;
}
HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetToleranceValueSymbols(QORListValQORUnicodeString& tags) {
  return ListUsable(&QORDftSymbolUsage::inToleranceValues, tags);
}
HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetDatumReferenceSymbols(QORListValQORUnicodeString& tags) {
  return ListUsable(&QORDftSymbolUsage::inDatumReferences, tags);
}
HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetNoteSymbols(QORListValQORUnicodeString& tags) {
  return ListUsable(&QORDftSymbolUsage::inNotes, tags);
}

// ---------------------------------------------------------------------------------------------------------------
// Welding

void QORDrwStandardExtIDftAnnDataFromStd::Fill(QORDftDictionary<QORDftWeldSymbolData>& symbols,
                                               const QORIDftStandard_var&) {
  const unsigned family = FamilyOf(GetStandardName());
  // The fonts are assigned differently from those of the engineering symbols: here ISO takes the
  // first and ANSI and JIS take the second.
  const char* familyFont = family == SymbolOfISO ? FirstSymbolFont : SecondSymbolFont;
  const auto add = [&](const WeldSymbolStruct& row, const char* font) {
    // The size before the record is added serves as its position, so the numbering runs on through
    // all three tables.
    symbols.Add(row.name, font, row.character, symbols.Size(), row.resourceKey);
  };
  for (const WeldSymbolStruct& row : WeldSymbolList) {
    const bool isOnlyInFirstFont = std::ranges::count(
        std::initializer_list<const char*>{"Scarf", "Stud", "InclinedJoint", "SurfaceJoint", "Edge", "EdgeCommon"},
        row.name);
    // The order of the tests matters: "MeltThrough" takes the drafting font in every family.
    // "Stud" takes the first font for JIS by the second test and for ISO by its family font, but
    // the second font for ANSI.
    add(row, row.name == "MeltThrough"                    ? DraftingFont
             : isOnlyInFirstFont && family == SymbolOfJIS ? FirstSymbolFont
                                                          : familyFont);
  }
  // The first row of these tables is "NoWelding" again.
  for (int i = 1; i < WeldSymbolCompListSize; ++i) add(WeldSymbolCompList[i], familyFont);
  for (int i = 1; i < WeldFinishSymbolListSize; ++i) add(WeldFinishSymbolList[i], familyFont);
}

bool QORDrwStandardExtIDftAnnDataFromStd::IsWeldSymbol(const QORUnicodeString& name) {
  if (FAILED(CheckName(name))) return false;
  const auto* symbols = Get(weldSymbols_);
  if (!symbols || !symbols->Find(name)) return false;
  // The dictionary is filled without regard to the version, so the change of name is applied here.
  // At version 209 "EdgeCommon" is refused, from 210 on "Edge" is. GetWeldSymbol makes no such
  // difference.
  return name != (GetStandardVersion() < CommonEdgeSymbol ? "EdgeCommon" : "Edge");
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetWeldSymbol(const QORUnicodeString& name, QORUnicodeString& font,
                                                           QORUnicodeString& text) {
  if (FAILED(CheckName(name))) return E_INVALIDARG;
  const auto* symbols = Get(weldSymbols_);
  if (!symbols) return E_UNEXPECTED;
  // An unknown name leaves font and text untouched and still gives S_OK. IsWeldSymbol is the
  // method that tells whether a name exists.
  if (const QORDftWeldSymbolData* symbol = symbols->Find(name)) symbol->GetFontAndText(font, text);
  return S_OK;
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetWeldSymbolIcons(const QORUnicodeString& name, QORUnicodeString& icon16,
                                                                QORUnicodeString& icon22) {
  if (FAILED(CheckName(name))) return E_INVALIDARG;
  const auto* symbols = Get(weldSymbols_);
  if (!symbols) return E_UNEXPECTED;
  if (const QORDftWeldSymbolData* symbol = symbols->Find(name)) symbol->GetIcons(icon16, icon22);
  // Weld icons come from the built-in tables and never from the standard, so the result is the
  // same whether or not the name was found.
  return S_NOTAPPLIED;
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetWeldSymbolList(QORListValQORUnicodeString& names) {
  // Withdrawn names vanish only from what is offered. The dictionary keeps them, so GetWeldSymbol
  // can still supply them for annotations that use them.
  return ListOffered(WeldSymbolList, FamilyOf(GetStandardName()), names, GetStandardVersion() >= FewerWeldSymbols,
                     {"VFlareISO", "SurfaceJoint", "InclinedJoint"});
}
HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetWeldComplementaryList(QORListValQORUnicodeString& names) {
  return ListOffered(WeldSymbolCompList, FamilyOf(GetStandardName()), names, GetStandardVersion() >= FewerWeldSymbols,
                     {"Flush"});
}
HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetWeldFinishList(QORListValQORUnicodeString& names) {
  return ListOffered(WeldFinishSymbolList, FamilyOf(GetStandardName()), names, GetStandardVersion() >= FewerWeldSymbols,
                     {"F", "G", "H", "U"});
}

// ---------------------------------------------------------------------------------------------------------------
// Surface roughness

void QORDrwStandardExtIDftAnnDataFromStd::Fill(QORDftDictionary<QORDftRoughSymbolData>& symbols,
                                               const QORIDftStandard_var&) {
  // Symbols and lay directions share one dictionary and one run of positions, and all are drawn
  // with the drafting font.
  const auto add = [&symbols](const RoughSymbolStruct& row) {
    symbols.Add(row.tag, DraftingFont, row.character, symbols.Size());
  };
  std::ranges::for_each(RoughSymbolList, add);
  std::ranges::for_each(RoughSymbolDirList, add);
}

bool QORDrwStandardExtIDftAnnDataFromStd::IsRoughSymbol(const QORUnicodeString& tag) {
  if (FAILED(CheckTag(tag))) return false;
  const auto* symbols = Get(roughSymbols_);
  return symbols && symbols->Find(tag);
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetRoughSymbol(const QORUnicodeString& tag, QORUnicodeString& font,
                                                            QORUnicodeString& text) {
  if (FAILED(CheckTag(tag))) return E_INVALIDARG;
  const auto* symbols = Get(roughSymbols_);
  if (!symbols) return E_UNEXPECTED;
  const QORDftRoughSymbolData* symbol = symbols->Find(tag);
  // An unknown tag takes the built-in asterisk directly, without asking for the standard's
  // substitution.
  if (!symbol) {
    font = SubstitutionFont;
    text = SubstitutionCharacter;
    return S_FALSE;
  }
  // A known symbol whose font is unavailable takes the standard's substitution if there is one.
  // This also returns S_FALSE, so both cases look alike to the caller.
  if (!HasUsableFont(*symbol)) return GetSubstitution(font, text);
  symbol->GetFontAndText(font, text);
  return S_OK;
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetRoughSymbolList(QORListValQORUnicodeString& tags) {
  return ListOffered(RoughSymbolList, FamilyOf(GetStandardName()), tags);
}
HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetRoughDirectionList(QORListValQORUnicodeString& tags) {
  unsigned families = FamilyOf(GetStandardName());
  // The ANSI bit is added to the family's own, not put in its place: JIS at version 260 offers the
  // rows of JIS and ANSI, at 261 those of JIS alone.
  if (GetStandardVersion() <= OwnLayDirections) families |= SymbolOfANSI;
  return ListOffered(RoughSymbolDirList, families, tags);
}
HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetRoughWPDirectionList(QORListValQORUnicodeString& tags) {
  return ListOffered(RoughSymbolWPList, FamilyOf(GetStandardName()), tags);
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetTypeCodes(QORRawCollint& codes) {
  const bool isANSI = FamilyOf(GetStandardName()) == SymbolOfANSI;
  // The two conditions overlap on purpose: ISO at version 260 gets 0 to 2 and 4 to 9, at 261 only
  // 4 to 9, and ANSI gets 0 to 2 in any version. The codes are added to those already in the list.
  if (isANSI || GetStandardVersion() <= OwnLayDirections) codes.Append({0, 1, 2});
  if (!isANSI) codes.Append({4, 5, 6, 7, 8, 9});
  return S_OK;
}

// ---------------------------------------------------------------------------------------------------------------
// Frames

void QORDrwStandardExtIDftAnnDataFromStd::Fill(QORDftDictionary<QORDftFrameDefData>& frames,
                                               const QORIDftStandard_var& standard) {
  for (const char* name : BuiltInFrames) {
    QORDrwFrameData frame;
    // The size before the add makes the type equal to the index in BuiltInFrames, so the order of
    // that table must match QORDrwFrameType. Positions start one higher, at 1.
    frame.Type = static_cast<QORDrwFrameType>(frames.Size());
    frame.VerticalMargin = frame.HorizontalMargin = 1.0;
    frames.Add(name, frame, frames.Size() + 1);
  }
  const int builtIn = frames.Size();
  // Older standards don't state positions, so their frames keep the order in which they are
  // recorded.
  const bool hasPositions = GetStandardVersion() >= FramePositions;
  for (int i = 1, count = CountRecords(standard, "Frames"); i <= count; ++i) {
    QORUnicodeString name;
    if (FAILED(standard->GetStringValue("Frames.Name", i, name))) name = "";
    QORDrwFrameData frame;
    ReadStandardFrame(standard, i, frame);
    int position = i - 1;
    if (hasPositions && FAILED(standard->GetIntegerValue("Frames.Pos", i, &position))) position = 0;
    constexpr int lastPosition = 100000;  // of all that anybody looks for
    // The standard's frames are put behind the built-in ones. With 10 of those, position 2 becomes
    // 10 + 1 + 2 = 13. A position that can't be read counts as 0, and the upper limit keeps the
    // sum from overflowing.
    frames.Add(name, frame, builtIn + 1 + std::min(position, lastPosition));
  }
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetFrameType(const QORUnicodeString& name, int& type) {
  // A failed call leaves 0, which is also the type of the first built-in frame, so only the result
  // tells them apart.
  type = 0;
  if (FAILED(CheckName(name))) return E_INVALIDARG;
  const auto* frames = Get(frames_);
  if (!frames) return E_UNEXPECTED;
  const QORDftFrameDefData* frame = frames->Find(name);
  if (!frame) return E_FAIL;
  type = frame->GetValues().Type;
  return S_OK;
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetFrameName(int type, QORUnicodeString& name) {
  name = "";
  constexpr int MaxType = FirstStandardFrame + FrameParallelogram;
  // FrameUnknown is exempt from the limit because it has an answer of its own below.
  if (AnnFails(type <= MaxType || type == FrameUnknown)) return E_INVALIDARG;
  const auto* frames = Get(frames_);
  if (!frames) return E_UNEXPECTED;
  QORListValQORUnicodeString names;
  ListInOrder(*frames, names, [type](const QORDftFrameDefData& frame) { return frame.GetValues().Type == type; });
  if (names.Size() == 0) {
    // For FrameUnknown the caller gets the name of FrameNone to work with, although the result is
    // still E_FAIL.
    if (type == FrameUnknown) name = BuiltInFrames[FrameNone];
    return E_FAIL;
  }
  // The list counts from 1. If several frames have this type, the one with the lowest position
  // gives the name.
  name = names[1];
  return S_OK;
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetFrameValues(const QORUnicodeString& name, int& type, int& behavior,
                                                            double& length, double& height, double& radius,
                                                            double& offset, double& verticalMargin,
                                                            double& horizontalMargin) {
  if (FAILED(CheckName(name))) return E_INVALIDARG;
  const auto* frames = Get(frames_);
  if (!frames) return E_UNEXPECTED;
  const QORDftFrameDefData* frame = frames->Find(name);
  // On failure none of the eight outputs is written, unlike in GetFrameType, which resets its
  // output first.
  if (!frame) return E_FAIL;
  const QORDrwFrameData& values = frame->GetValues();
  type = values.Type;
  behavior = values.Behavior;
  length = values.Length;
  height = values.Height;
  radius = values.Radius;
  offset = values.Offset;
  verticalMargin = values.VerticalMargin;
  horizontalMargin = values.HorizontalMargin;
  return S_OK;
}

HRESULT QORDrwStandardExtIDftAnnDataFromStd::GetFrameNameList(QORListValQORUnicodeString& names) {
  const auto* frames = Get(frames_);
  if (!frames) return E_UNEXPECTED;
  // The condition accepts all records, so the built-in frames are listed together with those of
  // the standard, sorted by the positions given in Fill.
  ListInOrder(*frames, names, [](const QORDftFrameDefData&) { return true; });
  return S_OK;
}
