// Welding symbols follow the conventions of another standard.
#include <gtest/gtest.h>

#include "library/QORAnnYqStd.m/PublicInterfaces/WeldingConversion.h"
#include "tests/scene.h"

namespace {

// Every test gets its own scene with one welding object in it. SetKind and SetVersion choose the
// case, Fill gives each place a distinct text, and Symbols and Texts read them back into one
// string, so that an exchange shows as a changed order in a single comparison.
class WeldingSymbols : public testing::Test {
 protected:
  // The attribute holds the version two bits further up, so 22 is stored as 88.
  void SetVersion(int version) const {
    QORISpecObject_var(welding)->GetAttribute("GlobalParameter")->SetInt(version << 2);
  }
  void SetKind(int kind) const { QORISpecObject_var(welding)->GetAttribute("WeldKind")->SetInt(kind); }
  // Writes into each place what it is called.
  void Fill() const {
    for (int side = 1; side <= 2; ++side) {
      for (int position = 1; position <= 2; ++position) {
        const std::string name = std::to_string(side) + std::to_string(position);
        welding->SetSymbol(side, position, "s" + name);
        welding->SetFinish(side, position, "f" + name);
      }
      welding->SetContour(side, "c" + std::to_string(side));
    }
    for (int number = 1; number <= 15; ++number) Text(number)->SetString(std::to_string(number));
  }
  QORIDrwPrivateText_var Text(int number) const {
    QORIDrwPrivateText_var text;
    welding->GetText(number, text.Receive());
    return text;
  }
  // A space follows each text, the last one too, so expected strings must end in one.
  std::string Texts() const {
    std::string all;
    for (int number = 1; number <= 15; ++number) all += Text(number)->GetString().ConvertToChar() + std::string(" ");
    return all;
  }
  // Reads symbol and finish of places 11, 12, 21 and 22, then the two contours. After Fill that is
  // "s11 f11 s12 f12 s21 f21 s22 f22 c1 c2 ".
  std::string Symbols() const {
    std::string all;
    QORUnicodeString text;
    for (int side = 1; side <= 2; ++side)
      for (int position = 1; position <= 2; ++position) {
        welding->GetSymbol(side, position, text);
        all += text.ConvertToChar() + std::string(" ");
        welding->GetFinish(side, position, text);
        all += text.ConvertToChar() + std::string(" ");
      }
    for (int side = 1; side <= 2; ++side) {
      welding->GetContour(side, text);
      all += text.ConvertToChar() + std::string(" ");
    }
    return all;
  }

  Scene scene;
  // Made from scene, so it must stay declared behind it: members are initialised in the order of
  // declaration and destroyed in reverse.
  const QORIDftWelding_var welding = scene.Add("DrwWelding");
};

TEST_F(WeldingSymbols, ExchangeTheirSidesBetweenSystems) {
  constexpr struct {
    const char *oldStandard, *oldDisplay, *newStandard, *newDisplay;
    int expected;
  } rows[] = {{"ISO", "System-A", "ISO", "System-B", 1},
              {"ISO", "System-A", "ISO", "System-A", 0},
              {"ANSI", "System-A", "JIS", "System-A", 0},
              {"ANSI", "System-A", "ISO", "System-A", 1}};
  for (const auto& row : rows)
    EXPECT_EQ(IsWeldingSystemChange(row.oldStandard, row.oldDisplay, row.newStandard, row.newDisplay), row.expected);
}

TEST_F(WeldingSymbols, TakeEverythingAlongToTheOtherSide) {
  // For kind 1 in versions 20 and 21 the second positions stay where they are: s11 and s21 trade
  // places, s12 does not, and of the texts 1 and 2 trade with 4 and 5. In version 22 the second
  // positions move too, with texts 6 and 7 against 8 and 9, and 10 to 15 in pairs. Kind 2 moves
  // nothing and still succeeds.
  constexpr struct {
    int kind, version;
    const char *symbols, *texts;
  } rows[] = {
      {1, 20, "s21 f21 s12 f12 s11 f11 s22 f22 c2 c1 ", "4 5 3 1 2 6 7 8 9 10 11 12 13 14 15 "},
      {1, 21, "s21 f21 s12 f12 s11 f11 s22 f22 c2 c1 ", "4 5 3 1 2 6 7 8 9 10 11 12 13 14 15 "},
      {1, 22, "s21 f21 s22 f22 s11 f11 s12 f12 c2 c1 ", "4 5 3 1 2 8 9 6 7 11 10 13 12 15 14 "},
      {2, 22, "s11 f11 s12 f12 s21 f21 s22 f22 c1 c2 ", "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 "},
  };
  for (const auto& row : rows) {
    SCOPED_TRACE(row.version);
    SetKind(row.kind);
    SetVersion(row.version);
    Fill();
    const std::string symbols = Symbols(), texts = Texts();
    EXPECT_EQ(SwapWeldingSides(welding), S_OK);
    EXPECT_EQ(Symbols(), row.symbols);
    EXPECT_EQ(Texts(), row.texts);
    EXPECT_EQ(SwapWeldingSides(welding), S_OK);
    EXPECT_EQ(Symbols() + Texts(), symbols + texts) << "twice is as before";
  }
  EXPECT_EQ(SwapWeldingSides(nullptr), E_FAIL);
}

TEST_F(WeldingSymbols, TakeTheNamesOfTheirStandard) {
  constexpr struct {
    const char* symbol;
    int upgradesEdge, change;
    HRESULT result;
    const char* expected;
  } rows[] = {
      {"VFlareISO", 0, FromISOWeldingSymbols, S_OK, "EFlange"},
      {"VFlareISO", 0, ToISOWeldingSymbols, E_FAIL, "VFlareISO"},
      {"EFlange", 0, ToISOWeldingSymbols, S_OK, "VFlareISO"},
      {"Edge", 1, SameWeldingSymbols, S_OK, "EdgeCommon"},
      {"Edge", 0, ToISOWeldingSymbols, E_FAIL, "Edge"},
      {"Fillet", 1, FromISOWeldingSymbols, E_FAIL, "Fillet"},
  };
  for (const auto& row : rows)
    for (const int side : {1, 2}) {
      welding->SetSymbol(side, 2, row.symbol);
      // A symbol that the wanted change does not concern stays as it is and is reported with
      // E_FAIL, as "Fillet" is.
      EXPECT_EQ(ConvertWeldingSymbols(welding, row.upgradesEdge, row.change), row.result) << row.symbol;
      QORUnicodeString symbol;
      welding->GetSymbol(side, 2, symbol);
      EXPECT_EQ(symbol, row.expected);
      welding->SetSymbol(side, 2, "");
    }
}

// Refuses to write one text.
class StubbornWelding : public QORImplements<QORIDftWelding> {
 public:
  HRESULT GetSymbol(int side, int position, QORUnicodeString& text) override { return Get(side * 10 + position, text); }
  HRESULT SetSymbol(int side, int position, const QORUnicodeString& text) override {
    return Set(side * 10 + position, text);
  }
  // Finishes have the keys 8, 9, 15 and 16, which cannot meet the symbols' 11, 12, 21 and 22 in
  // the same map.
  HRESULT GetFinish(int side, int position, QORUnicodeString& text) override { return Get(side * 7 + position, text); }
  // Side 1 is accepted and side 2 refused, so an exchange can have written something before it
  // fails.
  HRESULT SetFinish(int side, int, const QORUnicodeString&) override { return side == 2 ? E_FAIL : S_OK; }
  HRESULT GetContour(int, QORUnicodeString&) override { return S_OK; }
  HRESULT SetContour(int, const QORUnicodeString&) override { return S_OK; }
  HRESULT GetKind(int* kind) override {
    *kind = 1;
    return S_OK;
  }
  // Hands out the one text for every number, with a reference added for the caller to release.
  HRESULT GetText(int, QORIDrwPrivateText** text) override {
    *text = text_;
    (*text)->AddRef();
    return S_OK;
  }

  std::map<int, QORUnicodeString> texts;

 private:
  class PlainText : public QORImplements<QORIDrwPrivateText> {
   public:
    QORUnicodeString GetString() override { return ""; }
    HRESULT SetString(const QORUnicodeString&) override { return S_OK; }
    HRESULT ApplyScale(int, double) override { return S_OK; }
  };
  // Reading a key that is not there enters an empty text, so the map grows by reading.
  HRESULT Get(int key, QORUnicodeString& text) {
    text = texts[key];
    return S_OK;
  }
  HRESULT Set(int key, const QORUnicodeString& text) {
    texts[key] = text;
    return S_OK;
  }
  const QORIDrwPrivateText_var text_ = QORIDrwPrivateText_var::Adopt(new PlainText);
};

TEST(WeldingExchange, ThatFailsLeavesTheSymbolAsItWas) {
  const auto welding = QORVar<StubbornWelding>::Adopt(new StubbornWelding);
  // The symbols differ, so an exchange left half done would show "Edge" in 11 or "Fillet" in 21.
  welding->texts = {{11, "Fillet"}, {21, "Edge"}};
  EXPECT_EQ(SwapWeldingSides(welding), E_FAIL);
  EXPECT_EQ(welding->texts[11], "Fillet");
  EXPECT_EQ(welding->texts[21], "Edge");
}

}  // namespace
