/*
 * Holds one standard: its parameters and its lists of numerical displays, tolerances and
 * graphisms. The defaults of displays and tolerances come from tables shared by the whole process
 * and are copied into each new content. Reading goes through Visible, which shows the defaults of
 * "ASME" while the standard doesn't exist; changes go through Writable, which creates it if need
 * be and gives it a new revision. Descriptions are known by position, from 1, so new ones go to
 * the end and replaced ones keep their place. Save and Load carry everything in two blocks of
 * doubles, 281 for the parameters and 282 for the descriptions.
 */
#include "host/legacy/standard.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "host/legacy/blocks.h"
#include "host/legacy/description_blocks.h"
#include "host/legacy/record_text.h"
#include "host/standard/fonts.h"

namespace {

constexpr char NameOfStandard[] = "UNMSTD  ";
constexpr int DefaultGraphisms = 46;

// Handed over by the library. Made on first use, because that happens while libraries load.
struct Tables {
  // Each standard copies these two lists when its content is made; what is added later doesn't
  // reach it.
  std::vector<LegacyNumericalDisplay> numericalDisplays;
  std::vector<LegacyTolerance> tolerances;
  std::vector<char16_t> symbols;
  static Tables& Get() {
    static auto* const tables = new Tables;
    return *tables;
  }
};

// Fills the whole field, padded with blanks and without a terminator; a longer text is cut.
template <int N>
void SetText(char (&field)[N], const char* text) {
  std::memcpy(field, LegacyName(text, N).data(), N);
}

// ---- Names of descriptions

template <class Description>
const QORString& GetWholeName(const Description& description) {
  // Returned by reference, so it has to outlive the call. Descriptions without a wholeName count
  // as having an empty one, which lets the same searches serve all kinds.
  static const QORString none;
  if constexpr (requires { description.wholeName; })
    return description.wholeName;
  else
    return none;
}

template <class Description>
QORUnicodeString GetName(const Description& description) {
  return GetLegacyText(description.Name, GetWholeName(description));
}

// Works on constant and other lists alike.
template <class Descriptions>
auto FindRecord(Descriptions& descriptions, const char* name) {
  // Compares all 16 bytes, so the names in the list have to be padded with blanks. The first of
  // several equal ones is found.
  const std::string wanted = LegacyName(name, 16);
  return std::find_if(descriptions.begin(), descriptions.end(), [&wanted](const auto& description) {
    return std::memcmp(description.Name, wanted.data(), 16) == 0;
  });
}

// A name as a record would have it.
struct RecordName {
  explicit RecordName(const QORUnicodeString& name) { SetLegacyText(name, field, whole); }
  // The field alone tells the name, with nothing lost; then no text is kept beside it.
  bool IsWhole() const { return whole.empty(); }
  char field[16];
  QORString whole;
};

template <class Descriptions>
auto FindWhole(Descriptions& descriptions, const QORUnicodeString& name) {
  const RecordName wanted(name);
  const std::string_view text = name.ConvertToChar();
  return std::find_if(descriptions.begin(), descriptions.end(), [&](const auto& description) {
    const QORString& whole = GetWholeName(description);
    // A description with a whole name is compared by that alone. One without is compared by its
    // field, but only if the wanted name fits a field without loss: "A B" must not find a record
    // that is really called "AB".
    return whole.empty() ? wanted.IsWhole() && std::ranges::equal(wanted.field, description.Name) : whole == text;
  });
}

// Older files cut names after 16 letters: both those of records and those that ask for them.
template <class Descriptions>
auto Find(Descriptions& descriptions, QORUnicodeString name) {
  name.Strip();
  // The exact name goes first, so that the looser rules below can't prefer another description.
  const auto found = FindWhole(descriptions, name), none = descriptions.end();
  if (found != none) return found;
  const RecordName wanted(name);
  const auto record = FindRecord(descriptions, wanted.field);
  // A name that fits its field also finds a record with a longer name beside it: "AB" finds "A B".
  if (record == none || wanted.IsWhole()) return record;
  // A longer name finds a record that holds just its first 16 letters and has no whole name:
  // "ABCDEFGHIJKLMNOPQR" finds "ABCDEFGHIJKLMNOP". A record with a whole name is known to be
  // another one.
  const bool isCut = GetName(*record) == name.GetSubString(0, sizeof wanted.field);
  return isCut && GetWholeName(*record).empty() ? record : none;
}

// Where names begin alike, or have no letter that records know, a number behind them tells them apart.
template <class Description>
void MakeRecordNameUnique(const std::vector<Description>& others, Description& description) {
  // Taken before the field changes, because the name may stand nowhere else.
  const QORUnicodeString name = GetName(description);
  const std::string field(description.Name, 16), letters = field.substr(0, field.find(' '));
  // Starts behind the count of the others: with 12 of them, "ABCDEFGHIJKLMNOP" becomes
  // "ABCDEFGHIJKLMN13". The letters give way to the digits so that both fit into 16, and the real
  // name moves to wholeName. A field that is still free stays as it is.
  for (std::size_t number = others.size() + 1; FindRecord(others, description.Name) != others.end(); ++number) {
    const std::string digits = std::to_string(number);
    SetText(description.Name, (letters.substr(0, 16 - digits.size()) + digits).c_str());
    description.wholeName = name.ConvertToChar();
  }
}

// ---- Descriptions

// Combined tolerances have the type 0; standard files write 8.
void Normalize(LegacyTolerance& description) {
  if (description.TolType == 8) description.TolType = 0;
}
// Replace calls Normalize for whatever it stores; displays need no change.
void Normalize(const LegacyNumericalDisplay&) {}
void Normalize(LegacyGraphism& graphism) {
  // An index from 0 up is taken as settled; only a negative one is looked up from the name of the
  // library.
  if (graphism.fontIndex >= 0) return;
  QORUnicodeString font = QORFont::sGetDefaultFont();
  QORFontFromLibraryName(graphism.Font, font);
  graphism.fontIndex = QORDrwFontList::sGetDrwFontList()->Index(font);
}

template <class Description>
HRESULT Replace(std::vector<Description>& descriptions, Description description) {
  const QORUnicodeString name = GetName(description);
  // Writes the name anew in the form that the searches compare, whatever padding the caller used.
  SetLegacyText(name, description.Name, description.wholeName);
  Normalize(description);
  // Searches for the exact name only. With the rules of Find, a new description could overwrite
  // one whose name merely begins alike.
  const auto present = FindWhole(descriptions, name);
  if (present != descriptions.end()) {
    // The stored field may carry a number from MakeRecordNameUnique. Taking over the caller's
    // field would bring back the clash that the number resolved.
    std::copy_n(present->Name, 16, description.Name);
    description.wholeName = present->wholeName;
    *present = description;
  } else {
    MakeRecordNameUnique(descriptions, description);
    descriptions.push_back(description);
  }
  return S_OK;
}

// Doesn't look for the name; AddGraphism does that before it calls this.
void Add(std::vector<LegacyGraphism>& graphisms, LegacyGraphism graphism) {
  std::ranges::copy(LegacyName(graphism.Name, 16), graphism.Name);
  Normalize(graphism);
  graphisms.push_back(graphism);
}

// Each description that there was stays where it was, as it is now if there still is one of that name.
template <class Description>
void KeepPlaces(const std::vector<Description>& former, std::vector<Description>& present) {
  // With A, B, C before and C, D now, the result is A, B, the new C, D. So a position that
  // somebody holds still means the same name.
  std::vector<Description> kept = former;
  for (const Description& description : present) Replace(kept, description);
  present = std::move(kept);
}

template <class Description>
const Description* At(const std::vector<Description>& descriptions, int position) {
  // Positions count from 1, and others give null. The pointer is good until the list changes.
  return position < 1 || position > static_cast<int>(descriptions.size()) ? nullptr : &descriptions[position - 1];
}

template <class Description>
HRESULT ReadByName(const std::vector<Description>& descriptions, Description& description) {
  // The description serves as question and answer: its name is looked up, then all of it is
  // replaced, including the name. If nothing is found it stays untouched.
  const auto found = Find(descriptions, GetName(description));
  if (found == descriptions.end()) return E_FAIL;
  description = *found;
  return S_OK;
}

LegacyGraphism DefaultGraphism(int number) {
  constexpr const char* Libraries[] = {"SSS1", "SYM1", "SYM2", "KWIS", "MONO", "DSAR", "DSAI", "DSAB", "DSFT", "DSAZ"};
  LegacyGraphism graphism;
  SetText(graphism.Name, ("GRAPHISM" + std::to_string(number)).c_str());
  SetText(graphism.Font, number <= 10 ? Libraries[number - 1] : Libraries[0]);
  SetText(graphism.Option, "");
  graphism.GHAUCA = 3.5;
  graphism.GLARCA = 3.0;
  // The first ten differ by their library and share 0.2. The rest use the first library and grow
  // by 0.01 each: 0.21 for number 11, 0.56 for number 46.
  graphism.GSPICA = number <= 10 ? 0.2 : 0.2 + 0.01 * (number - 10);
  graphism.GHTFLA = 2;
  graphism.GVALRA = graphism.GTAUHO = 1.0;
  graphism.GCHASS = LegacyGraphism::FromGVALRA;
  return graphism;
}

// Content as LegacyStandard::Content, constant when it is written.
template <class Content, class Action>
void ForEachWholeTextOf(Content& content, Action action) {
  // The order here is the order of the texts in the block, for writing and reading alike.
  for (auto& description : content.numericalDisplays) ForEachWholeText(description, action);
  for (auto& description : content.tolerances) ForEachWholeText(description, action);
}

// A reader knows by what is left behind the lists. A writer looks for a text that isn't empty; if
// it finds one, all texts are written, empty ones too, so that the reader can assign them by
// order.
bool HasWholeTexts(const LegacyBlockReader& block, const auto&) { return !block.IsComplete(); }
bool HasWholeTexts(const LegacyBlockWriter&, const auto& content) {
  bool hasAny = false;
  ForEachWholeTextOf(content, [&hasAny](const QORString& text) { hasAny |= !text.empty(); });
  return hasAny;
}

// Whole texts stand behind all the rest, and only where there are some: other standards are stored as they always were.
template <class Block, class Content>
void TransferDescriptions(Block& block, Content& content) {
  const auto pass = [](Block& block, auto& description) { TransferDescription(block, description); };
  // The order of the three lists is part of the stored form.
  block.List(content.numericalDisplays, pass);
  block.List(content.tolerances, pass);
  block.List(content.graphisms, pass);
  if (HasWholeTexts(block, content)) ForEachWholeTextOf(content, [&block](auto& text) { block(text); });
}

// Calls action(list) with the descriptions of a kind. An unknown kind has none.
template <class Content, class Action>
void VisitDescriptions(const Content& content, int kind, Action action) {
  // Each list has its own type, so the action has to be generic. For an unknown kind it isn't
  // called, and callers set their result for that case beforehand.
  if (kind == LegacyNumericalDisplays) action(content.numericalDisplays);
  if (kind == LegacyTolerances) action(content.tolerances);
  if (kind == LegacyGraphisms) action(content.graphisms);
}

}  // namespace

void LegacyTables::AddDefault(const LegacyNumericalDisplay& description) {
  // A default handed over twice under one name replaces the first in its place.
  Replace(Tables::Get().numericalDisplays, description);
}

void LegacyTables::AddDefault(const LegacyTolerance& description) { Replace(Tables::Get().tolerances, description); }

void LegacyTables::AddSymbol(char16_t codePoint) { Tables::Get().symbols.push_back(codePoint); }

int LegacyTables::PlaceOfSymbol(char16_t codePoint) {
  const std::vector<char16_t>& symbols = Tables::Get().symbols;
  // Places count from 0. A symbol that was added twice is found at its first place.
  const auto found = std::find(symbols.begin(), symbols.end(), codePoint);
  return found == symbols.end() ? -1 : static_cast<int>(found - symbols.begin());
}

char16_t LegacyTables::SymbolAt(int place) {
  const std::vector<char16_t>& symbols = Tables::Get().symbols;
  return place >= 0 && place < static_cast<int>(symbols.size()) ? symbols[place] : u'?';
}

LegacyStandard::Content::Content(const char name[16])
    : parameters(name), numericalDisplays(Tables::Get().numericalDisplays), tolerances(Tables::Get().tolerances) {
  // The numbers of graphisms are their places in the list, so they have to be added in this order.
  for (int number = 1; number <= DefaultGraphisms; ++number) Add(graphisms, DefaultGraphism(number));
}

LegacyStandard::LegacyStandard() : content_("ASME") {}

int LegacyStandard::NewRevision() {
  // One count for all standards, so that changes to different standards don't get the same number.
  // A copied standard keeps the number together with its content.
  static int last = 0;
  return ++last;
}

// Starts again from the defaults of the name held so far. Displays and tolerances of the former
// content keep their places: those with the name of a default become that default, others stay as
// they were. Graphisms start anew.
void LegacyStandard::Create() {
  char name[16];
  content_.parameters.Read(NameOfStandard, LegacyText16, 1, name);
  Content fresh(name);
  KeepPlaces(content_.numericalDisplays, fresh.numericalDisplays);
  KeepPlaces(content_.tolerances, fresh.tolerances);
  content_ = std::move(fresh);
  exists_ = true;
  revision_ = NewRevision();
}

void LegacyStandard::Clear() {
  // The content stays in place, though Visible no longer shows it: Create takes the name and the
  // places of the descriptions from it.
  exists_ = false;
  revision_ = NewRevision();
}

void LegacyStandard::Restore(const LegacyStandard& former) {
  // Set aside before the assignment overwrites them.
  std::vector<LegacyGraphism> present = std::move(content_.graphisms);
  *this = former;
  std::vector<LegacyGraphism>& restored = content_.graphisms;
  const auto isSame = [](const LegacyGraphism& a, const LegacyGraphism& b) { return !std::memcmp(a.Name, b.Name, 16); };
  // Graphisms that were only added since then stay, so that their numbers remain valid: if there
  // were 46 and now are 48 whose first 46 names agree, the 48 are kept. Otherwise the former list
  // holds. The comparison of sizes comes first because std::equal would else run past the end of
  // the shorter list.
  if (present.size() <= restored.size() || !std::equal(restored.begin(), restored.end(), present.begin(), isSame))
    return;
  restored = std::move(present);
  // The content now differs from the former one, whose revision came along with the assignment.
  revision_ = NewRevision();
}

HRESULT LegacyStandard::Select(const char name[16]) {
  if (!LegacyParameters::IsStandardName(name)) return E_INVALIDARG;
  if (!exists_) Create();
  char present[16];
  content_.parameters.Read(NameOfStandard, LegacyText16, 1, present);
  // Choosing the present name again keeps changed parameters and makes no new revision. Another
  // name puts all parameters back to its defaults; the descriptions stay.
  if (LegacyName(name, 16) != LegacyName(present, 16)) Writable().parameters = LegacyParameters(name);
  return S_OK;
}

const LegacyStandard::Content& LegacyStandard::Visible() const {
  if (exists_) return content_;
  // Shared by all standards that don't exist, and made once: displays and tolerances handed over
  // later don't appear in it.
  static const auto* const fresh = new Content("ASME");
  return *fresh;
}

// The revision changes before anything is written, so this is only for calls that are about to
// write, not for looking.
LegacyStandard::Content& LegacyStandard::Writable() {
  if (!exists_) Create();
  revision_ = NewRevision();
  return content_;
}

const LegacyParameters& LegacyStandard::Parameters() const { return Visible().parameters; }

int LegacyStandard::Read(const char* name, int type, int count, void* value) const {
  // A standard that doesn't exist has no name to tell, though its other parameters read as
  // defaults.
  if (!exists_ && LegacyName(name, 8) == NameOfStandard) return 0;
  return Parameters().Read(name, type, count, value);
}

int LegacyStandard::ReadByNumber(int number, void* value) const { return Parameters().ReadByNumber(number, value); }

HRESULT LegacyStandard::Write(const char* name, int type, int count, const void* wholeValue) {
  return Writable().parameters.Write(name, type, count, wholeValue);
}

HRESULT LegacyStandard::WriteByNumber(int number, const void* wholeValue) {
  return Writable().parameters.WriteByNumber(number, wholeValue);
}

HRESULT LegacyStandard::Write(const LegacyParameters::Key& key, const void* value) {
  // Writing what is there already neither creates the standard nor makes a new revision, and
  // S_FALSE tells the caller so. An unknown key is held by nothing, so it goes on to Write and
  // gets E_INVALIDARG.
  return Parameters().Holds(key, value) ? S_FALSE : Writable().parameters.Write(key, value);
}

int LegacyStandard::CountDescriptions(int kind) const {
  int count = 0;
  VisitDescriptions(Visible(), kind, [&](const auto& list) { count = static_cast<int>(list.size()); });
  return count;
}

const LegacyNumericalDisplay* LegacyStandard::NumericalDisplay(int position) const {
  return At(Visible().numericalDisplays, position);
}

const LegacyTolerance* LegacyStandard::Tolerance(int position) const { return At(Visible().tolerances, position); }

QORUnicodeString LegacyStandard::DescriptionName(int kind, int position) const {
  QORUnicodeString name;
  VisitDescriptions(Visible(), kind, [&](const auto& list) {
    if (const auto* description = At(list, position)) name = GetName(*description);
  });
  return name;
}

bool LegacyStandard::FindDescription(int kind, const QORUnicodeString& name, int& position) const {
  // Remains 0 when the name or the kind is unknown. The search also accepts names that were cut,
  // as Find does.
  position = 0;
  VisitDescriptions(Visible(), kind, [&](const auto& list) {
    const auto found = Find(list, name);
    if (found != list.end()) position = static_cast<int>(found - list.begin()) + 1;
  });
  return position > 0;
}

HRESULT LegacyStandard::Write(const LegacyNumericalDisplay& description) {
  return Replace(Writable().numericalDisplays, description);
}

HRESULT LegacyStandard::Read(LegacyNumericalDisplay& description) const {
  return ReadByName(Visible().numericalDisplays, description);
}

HRESULT LegacyStandard::Write(const LegacyTolerance& description) {
  return Replace(Writable().tolerances, description);
}

HRESULT LegacyStandard::Read(LegacyTolerance& description) const {
  return ReadByName(Visible().tolerances, description);
}

int LegacyStandard::AddGraphism(const LegacyGraphism& graphism) {
  std::vector<LegacyGraphism>& graphisms = Writable().graphisms;
  // Names are unique among graphisms; 0 tells that this one is taken. Otherwise the new size is
  // the number of the one just added.
  if (FindRecord(graphisms, graphism.Name) != graphisms.end()) return 0;
  Add(graphisms, graphism);
  return static_cast<int>(graphisms.size());
}

int LegacyStandard::FindOrAddGraphism(LegacyGraphism graphism) {
  const std::vector<LegacyGraphism>& present = Visible().graphisms;
  for (std::size_t i = 0; i < present.size(); ++i) {
    LegacyGraphism same = graphism;
    // Given the same name, the two compare equal if all the rest agrees, so a graphism is reused
    // whatever it is called.
    std::copy(std::begin(present[i].Name), std::end(present[i].Name), same.Name);
    if (present[i] == same) return static_cast<int>(i) + 1;
  }
  // Another one may have its name: then the last three characters count up.
  constexpr int Attempts = 1000, Digits = 3;
  // From here on the list seen above may have moved or been replaced, since adding can create the
  // standard.
  int number = AddGraphism(graphism);
  for (int attempt = 0; !number && attempt < Attempts; ++attempt) {
    std::string digits = std::to_string(attempt);
    // Three digits and 1000 attempts belong together: 0 to 999 fit, from "000" on, while a fourth
    // digit would make the count of zeros negative. If every name is taken, the result is 0.
    digits.insert(0, Digits - digits.size(), '0');
    std::copy(digits.begin(), digits.end(), std::end(graphism.Name) - Digits);
    number = AddGraphism(graphism);
  }
  return number;
}

bool LegacyStandard::ReadGraphism(int number, LegacyGraphism& graphism) const {
  const std::vector<LegacyGraphism>& graphisms = Visible().graphisms;
  if (number < 1 || number > static_cast<int>(graphisms.size())) return false;
  // Only reached for a valid number; otherwise the caller's graphism is left untouched.
  graphism = graphisms[static_cast<std::size_t>(number) - 1];
  return true;
}

bool LegacyStandard::ReadGraphism(const char name[16], LegacyGraphism& graphism) const {
  const std::vector<LegacyGraphism>& graphisms = Visible().graphisms;
  const auto found = FindRecord(graphisms, name);
  if (found == graphisms.end()) return false;
  graphism = *found;
  return true;
}

int LegacyStandard::NextGraphism(int after) const {
  // Starts with 0 and ends with 0: of 46 graphisms, 0 leads to 1, 45 to 46, and 46 to 0.
  return after >= 0 && after < CountDescriptions(LegacyGraphisms) ? after + 1 : 0;
}

void LegacyStandard::Save(int block, double*& data, int& count) const {
  // Stays null with a count of 0 for a block other than 281 and 282.
  data = nullptr;
  count = 0;
  const Content& content = Visible();
  LegacyBlockWriter writer;
  if (block == 281) {
    // Each block begins with a number that Load checks: 1 for the parameters, 0 for the
    // descriptions.
    writer(1.0);
    content.parameters.Save(writer);
  } else if (block == 282) {
    writer(0.0);
    TransferDescriptions(writer, content);
  } else {
    return;
  }
  count = static_cast<int>(writer.Values().size());
  // The caller owns the array and has to free it with delete[].
  data = new double[writer.Values().size()];
  std::copy(writer.Values().begin(), writer.Values().end(), data);
}

HRESULT LegacyStandard::Load(const double* data281, int count281, const double* data282, int count282) {
  if (!data281 || !data282 || count281 < 1 || count282 < 1) return E_INVALIDARG;
  // Everything is read into a separate content, and the present one is replaced only after both
  // blocks have passed.
  Content loaded("ASME");
  LegacyBlockReader parameters(data281, count281), descriptions(data282, count282);
  // Both start with the wrong number, so that a value which wasn't read can't pass the check
  // below.
  double first281 = 0.0, first282 = 1.0;
  parameters(first281);
  loaded.parameters.Load(parameters);
  descriptions(first282);
  TransferDescriptions(descriptions, loaded);
  // Each block has to begin with its number and be used up exactly.
  if (first281 != 1.0 || first282 != 0.0 || !parameters.IsComplete() || !descriptions.IsComplete()) return E_INVALIDARG;
  content_ = std::move(loaded);
  exists_ = true;
  revision_ = NewRevision();
  return S_OK;
}
