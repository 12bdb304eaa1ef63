#include "host/legacy/standard.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "host/legacy/blocks.h"
#include "host/legacy/description_blocks.h"
#include "host/standard/fonts.h"

namespace {

constexpr char NameOfStandard[] = "UNMSTD  ";
constexpr int DefaultGraphisms = 46;

// Handed over by the library. Made on first use, because that happens while libraries load.
struct Tables {
  std::vector<LegacyNumericalDisplay> numericalDisplays;
  std::vector<LegacyTolerance> tolerances;
  std::vector<char16_t> symbols;
  static Tables& Get() {
    static auto* const tables = new Tables;
    return *tables;
  }
};

template <int N>
void SetText(char (&field)[N], const char* text) {
  std::memcpy(field, LegacyName(text, N).data(), N);
}

// Works on constant and other lists alike.
template <class Descriptions>
auto Find(Descriptions& descriptions, const char* name) {
  const std::string wanted = LegacyName(name, 16);
  return std::find_if(descriptions.begin(), descriptions.end(), [&wanted](const auto& description) {
    return std::memcmp(description.Name, wanted.data(), 16) == 0;
  });
}

// Combined tolerances have the type 0; standard files write 8.
void Normalize(LegacyTolerance& description) {
  if (description.TolType == 8) description.TolType = 0;
}
void Normalize(const LegacyNumericalDisplay&) {}
void Normalize(LegacyGraphism& graphism) {
  if (graphism.fontIndex >= 0) return;
  QORUnicodeString font = QORFont::sGetDefaultFont();
  QORFontFromLibraryName(graphism.Font, font);
  graphism.fontIndex = QORDrwFontList::sGetDrwFontList()->Index(font);
}

template <class Description>
HRESULT Replace(std::vector<Description>& descriptions, Description description) {
  std::memcpy(description.Name, LegacyName(description.Name, 16).data(), 16);
  Normalize(description);
  const auto present = Find(descriptions, description.Name);
  if (present != descriptions.end())
    *present = description;
  else
    descriptions.push_back(description);
  return S_OK;
}

// Each description that there was stays where it was, as it is now if there still is one of that name.
template <class Description>
void KeepPlaces(const std::vector<Description>& former, std::vector<Description>& present) {
  std::vector<Description> kept = former;
  for (const Description& description : present) Replace(kept, description);
  present = std::move(kept);
}

template <class Description>
const Description* At(const std::vector<Description>& descriptions, int position) {
  return position < 1 || position > static_cast<int>(descriptions.size()) ? nullptr : &descriptions[position - 1];
}

template <class Description>
HRESULT ReadByName(const std::vector<Description>& descriptions, Description& description) {
  const auto found = Find(descriptions, description.Name);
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
  graphism.GSPICA = number <= 10 ? 0.2 : 0.2 + 0.01 * (number - 10);
  graphism.GHTFLA = 2;
  graphism.GVALRA = graphism.GTAUHO = 1.0;
  graphism.GCHASS = LegacyGraphism::FromGVALRA;
  return graphism;
}

// Content as LegacyStandard::Content, constant when it is written.
template <class Block, class Content>
void TransferDescriptions(Block& block, Content& content) {
  const auto pass = [](Block& block, auto& description) { TransferDescription(block, description); };
  block.List(content.numericalDisplays, pass);
  block.List(content.tolerances, pass);
  block.List(content.graphisms, pass);
}

}  // namespace

void LegacyTables::AddDefault(const LegacyNumericalDisplay& description) {
  Replace(Tables::Get().numericalDisplays, description);
}

void LegacyTables::AddDefault(const LegacyTolerance& description) { Replace(Tables::Get().tolerances, description); }

void LegacyTables::AddSymbol(char16_t codePoint) { Tables::Get().symbols.push_back(codePoint); }

int LegacyTables::PlaceOfSymbol(char16_t codePoint) {
  const std::vector<char16_t>& symbols = Tables::Get().symbols;
  const auto found = std::find(symbols.begin(), symbols.end(), codePoint);
  return found == symbols.end() ? -1 : static_cast<int>(found - symbols.begin());
}

char16_t LegacyTables::SymbolAt(int place) {
  const std::vector<char16_t>& symbols = Tables::Get().symbols;
  return place >= 0 && place < static_cast<int>(symbols.size()) ? symbols[place] : u'?';
}

LegacyStandard::Content::Content(const char name[16])
    : parameters(name), numericalDisplays(Tables::Get().numericalDisplays), tolerances(Tables::Get().tolerances) {
  for (int number = 1; number <= DefaultGraphisms; ++number) Replace(graphisms, DefaultGraphism(number));
}

LegacyStandard::LegacyStandard() : content_("ASME") {}

int LegacyStandard::NewRevision() {
  static int last = 0;
  return ++last;
}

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
  exists_ = false;
  revision_ = NewRevision();
}

void LegacyStandard::Restore(const LegacyStandard& former) {
  std::vector<LegacyGraphism> present = std::move(content_.graphisms);
  *this = former;
  std::vector<LegacyGraphism>& restored = content_.graphisms;
  const auto isSame = [](const LegacyGraphism& a, const LegacyGraphism& b) { return !std::memcmp(a.Name, b.Name, 16); };
  if (present.size() <= restored.size() || !std::equal(restored.begin(), restored.end(), present.begin(), isSame))
    return;
  restored = std::move(present);
  revision_ = NewRevision();
}

HRESULT LegacyStandard::Select(const char name[16]) {
  if (!LegacyParameters::IsStandardName(name)) return E_INVALIDARG;
  if (!exists_) Create();
  char present[16];
  content_.parameters.Read(NameOfStandard, LegacyText16, 1, present);
  if (LegacyName(name, 16) != LegacyName(present, 16)) Writable().parameters = LegacyParameters(name);
  return S_OK;
}

const LegacyStandard::Content& LegacyStandard::Visible() const {
  if (exists_) return content_;
  static const auto* const fresh = new Content("ASME");
  return *fresh;
}

LegacyStandard::Content& LegacyStandard::Writable() {
  if (!exists_) Create();
  revision_ = NewRevision();
  return content_;
}

const LegacyParameters& LegacyStandard::Parameters() const { return Visible().parameters; }

int LegacyStandard::Read(const char* name, int type, int count, void* value) const {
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
  return Parameters().Holds(key, value) ? S_FALSE : Writable().parameters.Write(key, value);
}

int LegacyStandard::CountDescriptions(int kind) const {
  const Content& content = Visible();
  switch (kind) {
    case LegacyNumericalDisplays:
      return static_cast<int>(content.numericalDisplays.size());
    case LegacyGraphisms:
      return static_cast<int>(content.graphisms.size());
    case LegacyTolerances:
      return static_cast<int>(content.tolerances.size());
    default:
      return 0;
  }
}

const LegacyNumericalDisplay* LegacyStandard::NumericalDisplay(int position) const {
  return At(Visible().numericalDisplays, position);
}

const LegacyTolerance* LegacyStandard::Tolerance(int position) const { return At(Visible().tolerances, position); }

bool LegacyStandard::DescriptionName(int kind, int position, char name[16]) const {
  std::memset(name, ' ', 16);
  if (position < 1 || position > CountDescriptions(kind)) return false;
  const Content& content = Visible();
  const std::size_t i = static_cast<std::size_t>(position) - 1;
  std::memcpy(name,
              kind == LegacyNumericalDisplays ? content.numericalDisplays[i].Name
              : kind == LegacyGraphisms       ? content.graphisms[i].Name
                                              : content.tolerances[i].Name,
              16);
  return true;
}

bool LegacyStandard::FindDescription(int kind, const char name[16], int& position) const {
  const std::string wanted = LegacyName(name, 16);
  char present[16];
  for (position = 1; DescriptionName(kind, position, present); ++position)
    if (std::memcmp(present, wanted.data(), 16) == 0) return true;
  position = 0;
  return false;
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
  if (Find(graphisms, graphism.Name) != graphisms.end()) return 0;
  Replace(graphisms, graphism);
  return static_cast<int>(graphisms.size());
}

int LegacyStandard::FindOrAddGraphism(LegacyGraphism graphism) {
  const std::vector<LegacyGraphism>& present = Visible().graphisms;
  for (std::size_t i = 0; i < present.size(); ++i) {
    LegacyGraphism same = graphism;
    std::copy(std::begin(present[i].Name), std::end(present[i].Name), same.Name);
    if (present[i] == same) return static_cast<int>(i) + 1;
  }
  // Another one may have its name: then the last three characters count up.
  constexpr int Attempts = 1000, Digits = 3;
  int number = AddGraphism(graphism);
  for (int attempt = 0; !number && attempt < Attempts; ++attempt) {
    std::string digits = std::to_string(attempt);
    digits.insert(0, Digits - digits.size(), '0');
    std::copy(digits.begin(), digits.end(), std::end(graphism.Name) - Digits);
    number = AddGraphism(graphism);
  }
  return number;
}

bool LegacyStandard::ReadGraphism(int number, LegacyGraphism& graphism) const {
  const std::vector<LegacyGraphism>& graphisms = Visible().graphisms;
  if (number < 1 || number > static_cast<int>(graphisms.size())) return false;
  graphism = graphisms[static_cast<std::size_t>(number) - 1];
  return true;
}

bool LegacyStandard::ReadGraphism(const char name[16], LegacyGraphism& graphism) const {
  int number;
  return FindDescription(LegacyGraphisms, name, number) && ReadGraphism(number, graphism);
}

int LegacyStandard::NextGraphism(int after) const {
  return after >= 0 && after < CountDescriptions(LegacyGraphisms) ? after + 1 : 0;
}

void LegacyStandard::Save(int block, double*& data, int& count) const {
  data = nullptr;
  count = 0;
  const Content& content = Visible();
  LegacyBlockWriter writer;
  if (block == 281) {
    writer(1.0);
    content.parameters.Save(writer);
  } else if (block == 282) {
    writer(0.0);
    TransferDescriptions(writer, content);
  } else {
    return;
  }
  count = static_cast<int>(writer.Values().size());
  data = new double[writer.Values().size()];
  std::copy(writer.Values().begin(), writer.Values().end(), data);
}

HRESULT LegacyStandard::Load(const double* data281, int count281, const double* data282, int count282) {
  if (!data281 || !data282 || count281 < 1 || count282 < 1) return E_INVALIDARG;
  Content loaded("ASME");
  LegacyBlockReader parameters(data281, count281), descriptions(data282, count282);
  double first281 = 0.0, first282 = 1.0;
  parameters(first281);
  loaded.parameters.Load(parameters);
  descriptions(first282);
  TransferDescriptions(descriptions, loaded);
  if (first281 != 1.0 || first282 != 0.0 || !parameters.IsComplete() || !descriptions.IsComplete()) return E_INVALIDARG;
  content_ = std::move(loaded);
  exists_ = true;
  revision_ = NewRevision();
  return S_OK;
}
