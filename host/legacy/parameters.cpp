/*
 * Keeps the parameters of a standard as one run of bytes, laid out by a table that all standards
 * share. The table only grows at its end, so an offset once found stays right, and each standard
 * fills up its own bytes with defaults when something behind their end is asked for. A name or
 * number leads to a row, the row to a key of offset and size, and the key to a plain copy of
 * bytes. The first 16 bytes are the standard's name, which chooses the family of those defaults.
 * Save and Load pass the same bytes through a block in the order of the table.
 */
#include "host/legacy/parameters.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <map>
#include <unordered_map>

#include "host/legacy/blocks.h"
#include "host/legacy/standard.h"
#include "host/runtime/text.h"

namespace {

constexpr int NameLength = 8;
// Rows without a number of their own are addressed as 1001, 1002 and so on, by their place in the
// table. Find looks at this range first, so numbers given by the library have to stay out of it.
constexpr int OwnNumbers = 1000;
constexpr char NameOfStandard[] = "UNMSTD  ";

// Standards come in three families of defaults.
enum Family { Iso, Jis, Asme };
struct KnownStandard {
  const char* name;
  Family family;
};
constexpr KnownStandard Standards[] = {{"ISO", Iso}, {"DIN", Iso}, {"JIS", Jis}, {"ASME", Asme}, {"ANSI", Asme}};

// Numbers that are neither 1 (integers) nor 0.0 (reals), the same for every element of the parameter.
struct Default {
  // One or more names with blanks between them; they share the values.
  const char* names;
  // Indexed by Family, so the order has to be that of the enum: Iso, Jis, Asme.
  double value[3];
  constexpr Default(const char* names, double all) : names(names), value{all, all, all} {}
  constexpr Default(const char* names, double iso, double jis, double asme) : names(names), value{iso, jis, asme} {}
};
constexpr Default Defaults[] = {
    {"UGEHAU IFCHAU IAFHAU IASHAU IDUHAU ICHAUT IFKHAU", 3.5},
    {"UPACLN", 4.9},
    {"IAFLAR", 3.0},
    {"UVUWVP", 0.2},
    {"UVAPRE", 0.01},
    {"UTNPRE", 0.001},
    {"SREFDI SRFPOC SVAORC", 2},
    {"SCHOD2", 6},
    {"SPROLO", 2},
    {"SCHOE2", 1, 1, 3},
    {"SNMSC2", 10, 10, 11},
    {"STYPDF", 2, 2, 1},
    {"SRFLBE", 1, 1, 2},
    {"SPLCLB SLNCUM", 2.0, 0.5, 0.0},
    {"SPELRB", 0.0, 0.0, 1.5},
    {"SINLCN", 0.0, 0.0, 2.0},
    {"SDEPLR", 2.0},
    {"SVALO3", 45.0},
    {"SLPPLD", 10.0},
    {"SECHE3 SECHE4", 1.0},
    {"SRAPLN", 0.5},
    {"SANTBR", 60.0},
    {"SSYLO1", 2.0},
    {"SSYAN1", 30.0},
    {"SENCEP SSOUEP SLDAEP STEXEP IEPSYM", 0.13},
    {"SVIARC", 2, 2, 1},
    {"STLARC", 0},
    {"SHTARC", 1.0, 1.0, 1.27},
    {"SESARC", 1.0, 0.4, 1.27},
    {"SLNARC", 3.0, 5.0, 3.048},
    {"SLNNRC", 3.0, 5.0, 6.096},
    {"SLNXRC", 10.0, 15.0, 8.89},
};

struct ArrayDefault {
  const char* name;
  // For the first four elements; further ones are 0, and so is one left out here, such as the
  // fourth of UNMENC2.
  int value[4];
};
constexpr ArrayDefault ArrayDefaults[] = {{"UNMFAF", {1, 6, 1, 6}}, {"UNMENC2", {1, 0, 0}}};

// In bytes. The codes of the text types aren't their widths: 18 stands for 8 bytes and 26 for 16.
// 0 marks an unknown type, which AddParameter turns away.
int ElementWidth(int type) {
  switch (type) {
    case LegacyInteger:
      return 4;
    case LegacyReal:
    case LegacyText8:
      return 8;
    case LegacyText16:
      return 16;
    default:
      return 0;
  }
}

Family FamilyOf(const std::string& standard) {
  for (const KnownStandard& known : Standards)
    if (standard == LegacyName(known.name, 16)) return known.family;
  return Asme;
}

const std::unordered_map<std::string, const Default*>& DefaultsByName() {
  // Built on first use and never destroyed, so it can be used while other static objects come and
  // go. The pointers lead into Defaults, which is constant.
  static const auto* const defaults = [] {
    auto* byName = new std::unordered_map<std::string, const Default*>;
    for (const Default& entry : Defaults) {
      QORToken names(entry.names);
      for (QORUnicodeString name = names.GetNextToken(" "); !name.IsNull(); name = names.GetNextToken(" "))
        byName->emplace(LegacyName(name.ConvertToChar(), NameLength), &entry);
    }
    return byName;
  }();
  return *defaults;
}

// The first rule that fits wins: a list for single elements, then a value for the name, then 1 for
// integers and 0 for reals. SCHOE2 is 3 in the Asme family and 1 in the others.
double DefaultNumber(const std::string& name, int type, int element, Family family) {
  for (const ArrayDefault& entry : ArrayDefaults)
    if (name == LegacyName(entry.name, NameLength)) return element < 4 ? entry.value[element] : 0;
  const auto found = DefaultsByName().find(name);
  if (found != DefaultsByName().end()) return found->second->value[family];
  return type == LegacyInteger ? 1.0 : 0.0;
}

// A name as one number, so that a search compares no texts.
std::uint64_t NumberFor(const char* name) {
  // Padding makes "UPACLN" and "UPACLN  " the same number. At most 8 characters are read, so a
  // name that fills its field needs no terminator. The number depends on the byte order of the
  // machine and serves for searching in memory only.
  char padded[NameLength];
  std::fill(std::copy_n(name, strnlen(name, NameLength), padded), std::end(padded), ' ');
  std::uint64_t number;
  static_assert(sizeof padded == sizeof number);
  std::memcpy(&number, padded, sizeof number);
  return number;
}

}  // namespace

// The result has exactly the given length: longer names are cut, shorter ones padded. The name is
// read no further than that, so a full field without a terminator will do.
std::string LegacyName(const char* name, int length) {
  std::string padded(name, strnlen(name, length));
  padded.resize(length, ' ');
  return padded;
}

struct LegacyParameters::Row {
  std::string name;
  // The number is -1 for a row that the library gave none.
  int type, count, number;
  std::size_t offset;
  int Width() const { return ElementWidth(type); }
  std::size_t Size() const { return static_cast<std::size_t>(count) * Width(); }
  Key WholeKey() const { return {offset, Size(), type == LegacyReal}; }
};

// The order of the rows is the layout of the bytes in every LegacyParameters, so rows may be
// neither removed nor reordered. The maps hold places rather than pointers because the vector
// moves its rows when it grows; a row returned by Find is good only until the next Add.
struct LegacyParameters::Table {
  std::vector<Row> rows;
  std::unordered_map<std::uint64_t, int> byName;
  std::map<int, int> byNumber;

  static Table& Get() {
    static Table* const table = [] {
      auto* made = new Table;
      // This has to be the first row: the constructor and Complete expect the name at offset 0.
      made->Add(NameOfStandard, LegacyText16, 1, -1);
      return made;
    }();
    return *table;
  }

  void Add(const std::string& name, int type, int count, int number) {
    const auto [place, isNew] = byName.emplace(NumberFor(name.c_str()), static_cast<int>(rows.size()));
    // The first entry of a name settles its type and count. A later one can only add a number that
    // was still lacking, since another size would shift everything behind it. Rows follow each
    // other without gaps: behind the 16 bytes of the name, four integers take 16 to 31 and the
    // next row starts at 32.
    if (isNew) {
      const std::size_t offset = rows.empty() ? 0 : rows.back().offset + rows.back().Size();
      rows.push_back({name, type, count, -1, offset});
    }
    Row& row = rows[place->second];
    if (number < 0 || row.number >= 0) return;
    row.number = number;
    byNumber.emplace(number, place->second);
  }
  const Row* Find(const char* name) const {
    const auto found = byName.find(NumberFor(name));
    return found == byName.end() ? nullptr : &rows[found->second];
  }
  const Row* Find(const char* name, int type, int count) const {
    const Row* const row = Find(name);
    return row && row->type == type && row->count == count ? row : nullptr;
  }
  const Row* Find(int number) const {
    if (number > OwnNumbers && number <= OwnNumbers + static_cast<int>(rows.size()))
      return &rows[number - OwnNumbers - 1];
    const auto found = byNumber.find(number);
    return found == byNumber.end() ? nullptr : &rows[found->second];
  }
};

void LegacyTables::AddParameter(const char* name, int type, int count, int number) {
  // Every row thereby has a size above 0, which lets a key of size 0 mean that there is no such
  // parameter.
  if (ElementWidth(type) > 0 && count > 0)
    LegacyParameters::Table::Get().Add(LegacyName(name, NameLength), type, count, number);
}

// Only the name is stored; the defaults follow when they are first needed, so that the table may
// still grow until then.
LegacyParameters::LegacyParameters(const char name[16]) : values_(16) {
  std::memcpy(values_.data(), LegacyName(name, 16).data(), 16);  // the first row of the table
}

bool LegacyParameters::IsStandardName(const char name[16]) {
  const std::string wanted = LegacyName(name, 16);
  return std::any_of(std::begin(Standards), std::end(Standards),
                     [&](const KnownStandard& known) { return wanted == LegacyName(known.name, 16); });
}

// Adds what is lacking behind the end and leaves the values before it alone. The defaults follow
// the name held at this moment, so a name written later doesn't change those already filled in.
// Reads come here too, and the bytes may move: a pointer from At isn't to be kept.
void LegacyParameters::Complete() const {
  const Family family = FamilyOf(std::string(reinterpret_cast<const char*>(values_.data()), 16));
  for (const Row& row : Table::Get().rows) {
    if (row.offset < values_.size()) continue;
    // Whole rows are added, so the size always ends where a row ends. Blanks are the default of
    // texts; numbers are written over them below.
    values_.resize(row.offset + row.Size(), std::byte(' '));
    std::byte* const value = &values_[row.offset];
    if (row.name == "SLIPRF  ") std::memset(value, '*', row.Size());
    for (int i = 0; i < row.count; ++i) {
      const double number = DefaultNumber(row.name, row.type, i, family);
      const int integer = static_cast<int>(number);
      if (row.type == LegacyInteger) std::memcpy(value + i * 4, &integer, 4);
      if (row.type == LegacyReal) std::memcpy(value + i * 8, &number, 8);
    }
  }
}

const std::byte* LegacyParameters::At(std::size_t offset) const {
  // Comparing the offset is enough, because a row is either there as a whole or not at all.
  if (offset >= values_.size()) Complete();
  return &values_[offset];
}

LegacyParameters::Key LegacyParameters::FindKey(const char* name, int type, int count, int element) {
  const Row* const row = Table::Get().Find(name, type, count);
  if (!row || element < 0 || element > count) return {};
  Key key = row->WholeKey();
  if (element == 0) return key;
  key.size = row->Width();
  // Element 3 of reals that start at offset 100 is at 116, with a size of 8.
  key.offset += (element - 1) * key.size;
  return key;
}

void LegacyParameters::Read(const Key& key, void* value) const {
  if (key.size) std::memcpy(value, At(key.offset), key.size);
}

bool LegacyParameters::Holds(const Key& key, const void* value) const {
  // Compares bytes, not numbers: 0.0 and -0.0 count as different.
  return key.size && !std::memcmp(value, At(key.offset), key.size);
}

HRESULT LegacyParameters::Write(const Key& key, const void* value) {
  if (!key.size) return E_INVALIDARG;
  double real;
  // All reals are checked before anything is copied, so a refused value changes nothing. They are
  // copied out one by one because the caller's bytes needn't be aligned for a double.
  for (std::size_t at = 0; key.isReal && at < key.size; at += sizeof real) {
    std::memcpy(&real, static_cast<const std::byte*>(value) + at, sizeof real);
    if (!std::isfinite(real)) return E_INVALIDARG;
  }
  // The gap up to this value has to get its defaults first.
  if (key.offset >= values_.size()) Complete();
  std::memcpy(&values_[key.offset], value, key.size);
  return S_OK;
}

int LegacyParameters::Read(const char* name, int type, int count, void* value) const {
  const Key key = FindKey(name, type, count);
  Read(key, value);
  return key.size ? 2 : 0;
}

int LegacyParameters::ReadByNumber(int number, void* value) const {
  const Row* const row = Table::Get().Find(number);
  if (row) Read(row->WholeKey(), value);
  return row ? 2 : 0;
}

int LegacyParameters::NumberOf(const char* name) {
  const Row* const row = Table::Get().Find(name);
  if (!row) return 0;
  // The row at index 2 without a number gets 1003, and Find(1003) leads back to it. Such a number
  // depends on the order in which the library adds its parameters.
  return row->number >= 0 ? row->number : OwnNumbers + 1 + static_cast<int>(row - Table::Get().rows.data());
}

HRESULT LegacyParameters::Write(const char* name, int type, int count, const void* value) {
  return Write(FindKey(name, type, count), value);
}

HRESULT LegacyParameters::WriteByNumber(int number, const void* value) {
  const Row* const row = Table::Get().Find(number);
  return row ? Write(row->WholeKey(), value) : E_INVALIDARG;
}

// Elements count from 0 here, but from 1 in FindKey. A parameter of another type isn't converted
// and gives 0.
int LegacyParameters::Integer(const char* name, int element) const {
  const Row* const row = Table::Get().Find(name);
  int value = 0;
  if (row && row->type == LegacyInteger && element < row->count) std::memcpy(&value, At(row->offset) + element * 4, 4);
  return value;
}

double LegacyParameters::Real(const char* name, int element) const {
  const Row* const row = Table::Get().Find(name);
  double value = 0.0;
  if (row && row->type == LegacyReal && element < row->count) std::memcpy(&value, At(row->offset) + element * 8, 8);
  return value;
}

// One walk serves both ways: a writer takes the elements as they are, a reader replaces them.
template <class Block>
void LegacyParameters::Transfer(Block& block, std::vector<std::byte>& values) {
  // The type of the first argument says how to read the bytes; its value is replaced at once.
  // Copying in and out avoids any demand on alignment.
  const auto pass = [&block](auto number, std::byte* element) {
    std::memcpy(&number, element, sizeof number);
    block(number);
    std::memcpy(element, &number, sizeof number);
  };
  // Values go into the block without names, so their order and types alone tell them apart. Each
  // row has to have its bytes already, which is why Save and Load call Complete first.
  for (const Row& row : Table::Get().rows)
    for (std::size_t at = row.offset; at < row.offset + row.Size(); at += row.Width()) {
      if (row.type == LegacyInteger)
        pass(0, &values[at]);
      else if (row.type == LegacyReal)
        pass(0.0, &values[at]);
      else
        block.Text(reinterpret_cast<char*>(&values[at]), row.Width());
    }
}

void LegacyParameters::Save(LegacyBlockWriter& block) const {
  Complete();
  Transfer(block, values_);
}

bool LegacyParameters::Load(LegacyBlockReader& block) {
  Complete();
  // Read into a copy, so that a malformed block leaves the present values as they were.
  std::vector<std::byte> loaded = values_;
  Transfer(block, loaded);
  if (block.Failed()) return false;
  values_ = std::move(loaded);
  return true;
}
