// The legacy standard: parameters, descriptions and the two-block form.
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <functional>
#include <set>

#include "host/legacy/record_text.h"
#include "host/legacy/standard.h"

namespace {

// The field is filled to its full N bytes with no closing zero: a short text gets trailing blanks,
// of a long one only the start is copied. "ISO" in a field of 16 becomes ISO and 13 blanks.
template <int N>
void SetText(char (&field)[N], const char* text) {
  std::memcpy(field, LegacyName(text, N).data(), N);
}

// The tables are shared by the whole program, so they are filled while this variable is
// initialised, before a test runs. A parameter row gives name, type, count of values and number;
// with -1 the table hands out a number of its own.
const bool tablesAreFilled = [] {
  LegacyTables::AddParameter("UGEHAU", LegacyReal, 1, -1);
  LegacyTables::AddParameter("SREFDI", LegacyInteger, 1, 26);
  LegacyTables::AddParameter("SPROLO", LegacyInteger, 4, -1);
  LegacyTables::AddParameter("UNMFAF", LegacyInteger, 4, -1);
  LegacyTables::AddParameter("SPLCLB", LegacyReal, 1, -1);
  LegacyTables::AddParameter("SNMSC2", LegacyInteger, 1, 256);
  LegacyTables::AddParameter("SLIPRF", LegacyText8, 22, -1);
  LegacyTables::AddParameter("ULIBEL", LegacyText16, 12, -1);
  LegacyTables::AddParameter("SDECBR", LegacyReal, 1, -1);
  LegacyTables::AddParameter("SDECBR", LegacyReal, 1, 150);  // the second row only brings the number
  LegacyTolerance combined;
  SetText(combined.Name, "ISOCOMB");
  combined.TolType = 8;
  LegacyTables::AddDefault(combined);
  LegacyNumericalDisplay millimetres;
  SetText(millimetres.Name, "NUM.DIMM");
  LegacyTables::AddDefault(millimetres);
  return true;
}();

std::string NameOf(const LegacyStandard& standard) {
  // The parameter is 16 bytes without a closing zero; the zeroed 17th byte makes it a string. On a
  // cleared standard Read answers 0 and this helper fails.
  char name[17] = {};
  EXPECT_EQ(2, standard.Read("UNMSTD  ", LegacyText16, 1, name));
  return name;
}

// A snapshot of what Save yields, kept in vectors so that tests can compare, damage and reload it.
// Comparison is number by number, so a NaN would make it differ from its own copy.
struct Blocks {
  explicit Blocks(const LegacyStandard& standard) {
    double* data[2];
    int count[2];
    for (const int i : {0, 1}) {
      standard.Save(281 + i, data[i], count[i]);
      values[i].assign(data[i], data[i] + count[i]);
      // Save hands over an array that the caller must free; the vector has its own copy by now.
      delete[] data[i];
    }
  }
  HRESULT LoadInto(LegacyStandard& standard) const {
    return standard.Load(values[0].data(), static_cast<int>(values[0].size()), values[1].data(),
                         static_cast<int>(values[1].size()));
  }
  friend bool operator==(const Blocks&, const Blocks&) = default;
  std::vector<double> values[2];
};

TEST(LegacyParameters, AreKnownByNameAndNumber) {
  LegacyStandard standard;
  int integers[4] = {};
  EXPECT_EQ(2, standard.Read("SPROLO  ", LegacyInteger, 4, integers));
  EXPECT_EQ(2, integers[3]);
  EXPECT_EQ(S_OK, standard.WriteByNumber(26, &integers[0]));
  EXPECT_EQ(2, standard.Read("SREFDI  ", LegacyInteger, 1, integers));

  EXPECT_EQ(150, standard.NumberOf("SDECBR  "));
  const int own = standard.NumberOf("UGEHAU  ");
  // UGEHAU was entered with -1. The number it got lies above 1000, away from given ones such as 26
  // and 150, and serves ReadByNumber like them.
  EXPECT_GT(own, 1000);
  double height = 0.0;
  EXPECT_EQ(2, standard.ReadByNumber(own, &height));
  EXPECT_EQ(3.5, height);
  EXPECT_EQ(0, standard.NumberOf("NOSUCH  "));
}

TEST(LegacyParameters, RefuseWhatTheTableDoesNotHold) {
  LegacyStandard standard;
  // The 7 is a marker: name, type and count must all agree with the table, or Read answers 0 and
  // leaves the target alone. UGEHAU has one value, and a read of two would run past this double.
  double value = 7.0;
  EXPECT_EQ(0, standard.Read("NOSUCH  ", LegacyReal, 1, &value));
  EXPECT_EQ(0, standard.Read("SREFDI  ", LegacyReal, 1, &value));
  EXPECT_EQ(0, standard.Read("UGEHAU  ", LegacyReal, 2, &value));
  EXPECT_EQ(0, standard.ReadByNumber(9999, &value));
  EXPECT_EQ(7.0, value);
  EXPECT_EQ(E_INVALIDARG, standard.Write("NOSUCH  ", LegacyReal, 1, &value));
  value = std::nan("");
  EXPECT_EQ(E_INVALIDARG, standard.Write("UGEHAU  ", LegacyReal, 1, &value));
  EXPECT_EQ(3.5, standard.Parameters().Real("UGEHAU  "));
}

TEST(LegacyStandard, SelectingAnotherOneBringsItsDefaults) {
  const struct {
    const char* name;
    double valueAboveLine;
    int datumSymbol;
  } cases[] = {{"ISO", 2.0, 10}, {"DIN", 2.0, 10}, {"JIS", 0.5, 10}, {"ASME", 0.0, 11}, {"ANSI", 0.0, 11}};
  // It starts as ASME, so beginning the cases with ISO makes the first step a real change. ASME
  // and ANSI expect the same values, and there the name alone shows that the selection changed.
  LegacyStandard standard;
  EXPECT_EQ("ASME            ", NameOf(standard));
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.name);
    EXPECT_EQ(S_OK, standard.Select(expected.name));
    EXPECT_EQ(LegacyName(expected.name, 16), NameOf(standard));
    EXPECT_EQ(expected.valueAboveLine, standard.Parameters().Real("SPLCLB  "));
    EXPECT_EQ(expected.datumSymbol, standard.Parameters().Integer("SNMSC2  "));
    EXPECT_EQ(6, standard.Parameters().Integer("UNMFAF  ", 1));
  }
}

TEST(LegacyStandard, SelectingThePresentOneKeepsItsValues) {
  LegacyStandard standard;
  standard.Select("ISO");
  const double height = 5.0;
  standard.Write("UGEHAU  ", LegacyReal, 1, &height);
  // Trailing blanks do not make another name. Selecting the present standard succeeds without
  // bringing defaults, so the height stays 5 instead of falling back to 3.5; an unknown name
  // changes nothing either.
  EXPECT_EQ(S_OK, standard.Select("ISO             "));
  EXPECT_EQ(5.0, standard.Parameters().Real("UGEHAU  "));
  EXPECT_EQ(E_INVALIDARG, standard.Select("BS"));
  EXPECT_EQ("ISO             ", NameOf(standard));
}

TEST(LegacyStandard, ReadsDefaultsOnceClearedAndComesBackWithTheFirstWrite) {
  LegacyStandard standard;
  standard.Select("JIS");
  const double height = 5.0;
  standard.Write("UGEHAU  ", LegacyReal, 1, &height);
  standard.Clear();
  EXPECT_FALSE(standard.Exists());
  char name[16];
  EXPECT_EQ(0, standard.Read("UNMSTD  ", LegacyText16, 1, name));
  // After Clear a direct Read finds nothing, while Parameters still answers with defaults. They
  // are not those of the JIS selected before, whose SPLCLB would be 0.5.
  EXPECT_EQ(3.5, standard.Parameters().Real("UGEHAU  "));
  EXPECT_EQ(0.0, standard.Parameters().Real("SPLCLB  "));  // as ASME

  const int reference = 2;
  // A write creates the standard again under the name it had. Only the name returns: the height is
  // the default 3.5, not the 5 written before Clear.
  EXPECT_EQ(S_OK, standard.Write("SREFDI  ", LegacyInteger, 1, &reference));
  EXPECT_TRUE(standard.Exists());
  EXPECT_EQ("JIS             ", NameOf(standard));
  EXPECT_EQ(3.5, standard.Parameters().Real("UGEHAU  "));
}

TEST(LegacyDescriptions, AreReplacedInTheirPlace) {
  LegacyStandard standard;
  const int defaults = standard.CountDescriptions(LegacyNumericalDisplays);
  LegacyNumericalDisplay display;
  SetText(display.Name, "FIRST");
  display.NDType = 2;
  display.Arg21 = 17;
  SetText(display.NDSepar[1], "\'");
  standard.Write(display);
  SetText(display.Name, "SECOND          ");
  standard.Write(display);
  // The same name again, padded or not, so this write replaces the record instead of adding a
  // third. It keeps its place too: positions count from 1 after the defaults, so FIRST stays at
  // defaults + 1 and SECOND at defaults + 2.
  SetText(display.Name, "FIRST           ");
  display.NDType = 3;
  standard.Write(display);

  EXPECT_EQ(defaults + 2, standard.CountDescriptions(LegacyNumericalDisplays));
  int position = 0;
  EXPECT_TRUE(standard.FindDescription(LegacyNumericalDisplays, "FIRST", position));
  EXPECT_EQ(defaults + 1, position);
  EXPECT_EQ("SECOND", standard.DescriptionName(LegacyNumericalDisplays, defaults + 2));

  LegacyNumericalDisplay read;
  SetText(read.Name, "FIRST");
  EXPECT_EQ(S_OK, standard.Read(read));
  EXPECT_EQ(3, read.NDType);
  EXPECT_EQ(17, read.Arg21);
  EXPECT_EQ('\'', read.NDSepar[1][0]);
}

// Records have room for 16 letters that Western Europe knows. Those who read no more still tell them apart.
TEST(LegacyDescriptions, KeepTheWholeNameBesideOneThatFits) {
  // Three pairs that are easily confused in 16 bytes: two that agree in their first 16 letters,
  // Werkstattzeichnu, two without a Latin letter, and two that differ by a blank alone.
  const QORUnicodeString names[] = {
      "Werkstattzeichnung_mm", "Werkstattzeichnung_Zoll", u"\u9577\u3055", u"\u82F1\u5BF8", "Werk mm", "Werkmm"};
  LegacyStandard source;
  const int defaults = source.CountDescriptions(LegacyTolerances);
  for (const QORUnicodeString& name : names) {
    LegacyTolerance tolerance;
    SetLegacyText(name, tolerance.Name, tolerance.wholeName);
    source.Write(tolerance);
    // The second write must find the first by its whole name and replace it; otherwise the count
    // would rise by 12 instead of 6.
    source.Write(tolerance);
  }
  LegacyStandard standard;
  ASSERT_EQ(S_OK, Blocks(source).LoadInto(standard));
  ASSERT_EQ(defaults + static_cast<int>(std::size(names)), standard.CountDescriptions(LegacyTolerances));
  std::set<std::string> records;
  int position = 0;
  for (const QORUnicodeString& name : names) {
    EXPECT_TRUE(standard.FindDescription(LegacyTolerances, name, position));
    EXPECT_EQ(name, standard.DescriptionName(LegacyTolerances, position));
    // The 16 bytes must differ without help from the whole name. A set drops duplicates, so six
    // names have to leave six records.
    records.emplace(standard.Tolerance(position)->Name, 16);
  }
  EXPECT_EQ(std::size(names), records.size());
  // It begins with the same 16 letters as two stored names, but where a whole name is stored, that
  // has to agree.
  EXPECT_FALSE(standard.FindDescription(LegacyTolerances, "Werkstattzeichnung_cm", position));
}

TEST(LegacyDescriptions, OfOlderFilesAreKnownByTheStartOfTheirName) {
  LegacyStandard old, present;
  LegacyTolerance tolerance;
  SetText(tolerance.Name, "Werkstattzeichnung");
  old.Write(tolerance);
  SetLegacyText("Werkstattzeichnung", tolerance.Name, tolerance.wholeName);
  present.Write(tolerance);
  // In old only the 16 bytes were set, so the wanted name is compared by its first 16 letters: the
  // 18 of Werkstattzeichnung match, the 9 of Werkstatt do not. In present the bare 16 letters
  // still match, but a longer name that differs does not. Only the first entry spells out the
  // tuple; the others are converted to its type.
  for (const auto& [standard, name, isKnown] : {std::tuple(&old, "Werkstattzeichnung", true),
                                                {&old, "Werkstattzeichnu", true},
                                                {&old, "Werkstatt", false},
                                                {&present, "Werkstattzeichnu", true},
                                                {&present, "Werkstattzeichnung_cm", false}}) {
    int position = 0;
    EXPECT_EQ(isKnown, standard->FindDescription(LegacyTolerances, name, position)) << name;
  }
}

TEST(LegacyDescriptions, UnknownOnesAreReported) {
  LegacyStandard standard;
  // Starts at 5 to show that a failed search sets the position to 0, which stands for no
  // description.
  int position = 5;
  EXPECT_FALSE(standard.FindDescription(LegacyTolerances, "NONE", position));
  EXPECT_EQ(0, position);
  for (const int outside : {0, standard.CountDescriptions(LegacyTolerances) + 1})
    EXPECT_EQ("", standard.DescriptionName(LegacyTolerances, outside));
  EXPECT_EQ(0, standard.CountDescriptions(5));
  LegacyTolerance tolerance;
  SetText(tolerance.Name, "NONE");
  tolerance.TolType = 3;
  EXPECT_EQ(E_FAIL, standard.Read(tolerance));
  EXPECT_EQ(3, tolerance.TolType);
}

TEST(LegacyDescriptions, CombinedTolerancesHaveTheTypeZero) {
  LegacyStandard standard;
  LegacyTolerance tolerance;
  SetText(tolerance.Name, "ISOCOMB");
  EXPECT_EQ(S_OK, standard.Read(tolerance));  // a default
  EXPECT_EQ(0, tolerance.TolType);
  SetText(tolerance.Name, "MTL_A1N2");
  tolerance.TolType = 8;
  standard.Write(tolerance);
  EXPECT_EQ(S_OK, standard.Read(tolerance));
  EXPECT_EQ(0, tolerance.TolType);
}

TEST(LegacyGraphisms, StartWith46AndGrow) {
  LegacyStandard standard;
  int count = 0;
  for (int number = standard.NextGraphism(0); number; number = standard.NextGraphism(number)) ++count;
  EXPECT_EQ(46, count);
  LegacyGraphism symbol;
  ASSERT_TRUE(standard.ReadGraphism(9, symbol));
  EXPECT_EQ("DSFT    ", std::string(symbol.Font, 8));

  LegacyGraphism own = symbol;
  EXPECT_EQ(0, standard.AddGraphism(own));  // the name is in use
  SetText(own.Name, "K3J9QX0A");
  SetText(own.Font, "K3J9QX0A");
  own.fontIndex = 7;
  EXPECT_EQ(47, standard.AddGraphism(own));
  LegacyGraphism read;
  ASSERT_TRUE(standard.ReadGraphism("K3J9QX0A", read));
  EXPECT_EQ(7, read.fontIndex);
  EXPECT_FALSE(standard.ReadGraphism(48, read));
}

TEST(LegacyStandard, TravelsAsTwoBlocks) {
  LegacyStandard source;
  source.Select("DIN");
  // Like 0.715 below, 0.1 has no exact binary form, so the strict comparison after loading would
  // reveal any rounding on the way.
  const double height = 0.1;
  source.Write("UGEHAU  ", LegacyReal, 1, &height);
  char labels[12 * 16];
  for (std::size_t i = 0; i < sizeof labels; ++i) labels[i] = static_cast<char>(i + 100);  // bytes above 127 too
  source.Write("ULIBEL  ", LegacyText16, 12, labels);
  LegacyTolerance tolerance;
  SetText(tolerance.Name, "OWN");
  tolerance.TolScale = 0.715;
  source.Write(tolerance);

  const Blocks blocks(source);
  // The first number tells the kind of block: 1 for parameters, 0 for descriptions.
  EXPECT_EQ(1.0, blocks.values[0].front());
  EXPECT_EQ(0.0, blocks.values[1].front());
  LegacyStandard target;
  EXPECT_EQ(S_OK, blocks.LoadInto(target));
  EXPECT_EQ(blocks, Blocks(target));
  EXPECT_EQ("DIN             ", NameOf(target));
  EXPECT_EQ(0.1, target.Parameters().Real("UGEHAU  "));
  char read[sizeof labels];
  target.Read("ULIBEL  ", LegacyText16, 12, read);
  EXPECT_EQ(0, std::memcmp(labels, read, sizeof labels));
  EXPECT_EQ(S_OK, target.Read(tolerance));
  EXPECT_EQ(0.715, tolerance.TolScale);
}

TEST(LegacyStandard, RefusesMalformedBlocksAndStaysAsItWas) {
  const Blocks sound{LegacyStandard()};
  // Each case damages one block of a sound pair. Of the numbers that stand for text or a count,
  // 1e300 fits no int, so its range has to be checked before it is converted; 2e9 does fit and has
  // to be measured against the length of the data.
  const struct {
    const char* fault;
    int block;
    std::function<void(std::vector<double>&)> damage;
  } cases[] = {
      {"parameters cut", 0, [](auto& values) { values.pop_back(); }},
      {"parameters too long", 0, [](auto& values) { values.push_back(1.0); }},
      {"blocks exchanged", 0, [](auto& values) { values.front() = 0.0; }},
      {"text that is no whole number", 0, [](auto& values) { values[1] = 0.5; }},
      {"text out of range", 0, [](auto& values) { values[1] = 1e300; }},
      {"not a number", 0, [](auto& values) { values[4] = std::nan(""); }},
      {"descriptions cut", 1, [](auto& values) { values.resize(values.size() / 2); }},
      {"count beyond the data", 1, [](auto& values) { values[1] = 2e9; }},
      {"negative count", 1, [](auto& values) { values[1] = -1.0; }},
      {"empty", 1, [](auto& values) { values.clear(); }},
  };
  for (const auto& bad : cases) {
    SCOPED_TRACE(bad.fault);
    Blocks blocks = sound;
    bad.damage(blocks.values[bad.block]);
    LegacyStandard target;
    // JIS is not what the blocks hold, so a load that stopped halfway would show in the comparison
    // with the snapshot.
    target.Select("JIS");
    const Blocks before(target);
    EXPECT_EQ(E_INVALIDARG, blocks.LoadInto(target));
    EXPECT_EQ(before, Blocks(target));
  }
}

}  // namespace
