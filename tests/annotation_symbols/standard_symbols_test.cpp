// Which symbols and frames a drafting standard offers, and how they are drawn.
#include "host/drawing/annotation_parts.h"
#include "host/legacy/standard.h"
#include "host/runtime/system.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnSymbols.h"
#include "tests/annotation_symbols/filled_standard.h"

namespace {

// Asks one standard for its symbols and lists. Ask and NamesOf take the method to call as a member
// pointer, so symbols, weld symbols and roughness symbols go through the same code and a table of
// cases can name its method.
class StandardSymbols : public StandardTest {
 protected:
  // What one lookup gives, compared as a whole. The result matters as much as the glyph: from
  // GetSymbol, S_OK comes with a symbol of the standard's records, S_NOTAPPLIED with a built-in
  // one and S_FALSE with a replacement.
  struct Drawn {
    HRESULT result;
    std::string font;
    QORUnicodeString text;
    bool operator==(const Drawn&) const = default;
  };
  using Lookup = HRESULT (QORIDftAnnDataFromStd::*)(const QORUnicodeString&, QORUnicodeString&, QORUnicodeString&);
  Drawn Ask(Lookup lookup, const char* name) {
    QORUnicodeString font, text;
    const HRESULT result = (data->*lookup)(name, font, text);
    return {result, font.ConvertToChar(), text};
  }
  using List = HRESULT (QORIDftAnnDataFromStd::*)(QORListValQORUnicodeString&);
  std::vector<std::string> NamesOf(List list) {
    // The list isn't empty at the call, so a method that appended instead of replacing would show
    // up as an extra first name.
    QORListValQORUnicodeString names = {"old"};
    EXPECT_TRUE(SUCCEEDED((data->*list)(names)));
    std::vector<std::string> texts;
    for (const QORUnicodeString& name : names) texts.push_back(name.ConvertToChar());
    return texts;
  }

  const QORIDftAnnDataFromStd_var data = standard;
};
using Names = std::vector<std::string>;

TEST_F(StandardSymbols, OfTheDefaultStandardsCanAllBeDrawn) {
  for (const char* parent : {"ISO", "ANSI", "ASME", "JIS"}) {
    SCOPED_TRACE(parent);
    Fill(parent, 280, 280);
    const Names tags = NamesOf(&QORIDftAnnDataFromStd::GetSymbolList);
    EXPECT_GT(tags.size(), 160u);
    EXPECT_EQ(tags[0], "<DIAMETER>");
    for (const std::string& tag : tags) {
      // A check for mere success would also accept S_FALSE, the result that comes with a replaced
      // symbol.
      EXPECT_EQ(Ask(&QORIDftAnnDataFromStd::GetSymbol, tag.c_str()).result, S_OK) << tag;
      QORUnicodeString icon16, icon22;
      EXPECT_EQ(data->GetSymbolIcons(tag, icon16, icon22), S_OK);
      EXPECT_FALSE(icon16.IsNull() || icon22.IsNull()) << tag;
    }
    EXPECT_EQ(NamesOf(&QORIDftAnnDataFromStd::GetFrameNameList).size(), 43u);
  }
}

TEST_F(StandardSymbols, AreBuiltInForOldStandards) {
  // Without default content there are no records to ask, so the glyphs are built in. A known tag
  // gives its own glyph, an unknown one a glyph that stands for it.
  Fill("ANSI", 80);
  EXPECT_EQ(Ask(&QORIDftAnnDataFromStd::GetSymbol, "<DIAMETER>"), (Drawn{S_NOTAPPLIED, "SYM1.font", u'\u2300'}));
  EXPECT_EQ(Ask(&QORIDftAnnDataFromStd::GetSymbol, "<NONE>"), (Drawn{S_FALSE, "SSS4.font", u'\u2217'}));
  EXPECT_EQ(data->CheckSymbol("<DIAMETER>"), S_NOTAPPLIED);
  EXPECT_EQ(NamesOf(&QORIDftAnnDataFromStd::GetSymbolList).size(), 40u);
  EXPECT_EQ(NamesOf(&QORIDftAnnDataFromStd::GetDatumReferenceSymbols),
            (Names{"<DIAMETER>", "<ENVELOPE>", "<FREESTATE>", "<LEASTMATERIAL>", "<MAXMATERIAL>", "<PROJTOLZONE>",
                   "<NOACTUALSIZE>", "<TANGENTPLANE>", "<SQUARE>", "<ST>", "<ARROW>", "<Unequally>"}));
}

TEST_F(StandardSymbols, ThatCannotBeDrawnAreReplaced) {
  // Writes a record as lines of name, type and value. The character goes in as a decimal number:
  // 0xF001 becomes "Charcode:int:61441". A symbol is offered for notes if its record says "Yes".
  const auto add = [this](const char* name, int position, const char* font, int character, const char* notes = "No") {
    AddRecord("EngineeringSymbols", {std::string("Name:string:") + name, "Position:int:" + std::to_string(position),
                                     std::string("Font:string:") + font, "Charcode:int:" + std::to_string(character),
                                     std::string("Notes:string:") + notes});
  };
  Add({"EngineeringSymbols"});
  add("<MINE>", 4, "SYM1.font", 0xF001, "Yes");
  add("<SUBSTITUTION>", 2, "SYM1.font", u'?');
  // Character 0 gives nothing to draw, but this tag has a built-in glyph, which is preferred to
  // the substitution. The record still decides the position, 9.
  add("<DIAMETER>", 9, "SYM1.font", 0, "Yes");
  add("<NOFONT>", 1, "Missing.font", u'A', "Yes");
  // 0x1F600 is above 0xFFFF and doesn't fit into one char16_t. Unlike the tag with the missing
  // font, this one is also left out of the list of symbols.
  add("<TOOFAR>", 5, "SYM1.font", 0x1F600);
  // Comes after the records and asks for no default content, which would replace them.
  Fill("ISO", 200);

  // The <SUBSTITUTION> record supplies this glyph. Once the list is gone, at the end of the test,
  // the built-in replacement takes its place.
  const Drawn substitution = {S_FALSE, "SYM1.font", u'?'};
  const struct {
    const char* tag;
    Drawn expected;
  } cases[] = {{"<MINE>", {S_OK, "SYM1.font", u'\uF001'}},
               {"<DIAMETER>", {S_NOTAPPLIED, "SYM2.font", u'\u2300'}},
               {"<NOFONT>", substitution},
               {"<TOOFAR>", substitution},
               {"<NONE>", substitution}};
  for (const auto& [tag, expected] : cases) EXPECT_EQ(Ask(&QORIDftAnnDataFromStd::GetSymbol, tag), expected) << tag;
  // The records were added with positions 4, 2, 9, 1 and 5. Of these 2 is the substitution itself
  // and 5 can't be drawn, which leaves 1, 4 and 9.
  EXPECT_EQ(NamesOf(&QORIDftAnnDataFromStd::GetSymbolList), (Names{"<NOFONT>", "<MINE>", "<DIAMETER>"}))
      << "by position, also where positions are missing";
  EXPECT_EQ(NamesOf(&QORIDftAnnDataFromStd::GetNoteSymbols), (Names{"<NOFONT>", "<MINE>", "<DIAMETER>"}));
  EXPECT_EQ(NamesOf(&QORIDftAnnDataFromStd::GetToleranceValueSymbols), Names{"<DIAMETER>"}) << "a built-in one";

  tree.DeleteNodeWithPath("Root.EngineeringSymbols");
  EXPECT_EQ(data->CheckSymbol("<MINE>"), S_OK) << "kept until the cache is reset";
  data->ResetCache();
  EXPECT_EQ(data->CheckSymbol("<MINE>"), S_FALSE);
  EXPECT_EQ(Ask(&QORIDftAnnDataFromStd::GetSymbol, "<MINE>"), (Drawn{S_FALSE, "SSS4.font", u'\u2217'}));
}

TEST_F(StandardSymbols, AreAskedForByTag) {
  Fill("ISO", 80);
  for (const char* tag : {"DIAMETER", "<DIAMETER", "DIAMETER>", ""}) {
    QORLog::Clear();
    EXPECT_EQ(data->CheckSymbol(tag), E_INVALIDARG) << tag;
    EXPECT_FALSE(data->IsRoughSymbol(tag)) << tag;
    // Only the empty text has *tag equal to 0. It has to leave two lines in the two logs together,
    // the other tags none, so the log is cleared in each round.
    EXPECT_EQ(QORLog::Lines("error").size() + QORLog::Lines("abend").size(), *tag ? 0u : 2u) << tag;
  }
  QORUnicodeString icon, wrapped, icon22;
  EXPECT_EQ(data->GetSymbolIcons("<DIAMETER>", icon, icon22), S_NOTAPPLIED);
  // Text around the brackets doesn't matter for the icon, whereas a missing bracket made the tag
  // invalid above.
  EXPECT_EQ(data->GetSymbolIcons("__<DIAMETER>__", wrapped, icon22), S_NOTAPPLIED);
  EXPECT_EQ(wrapped, icon);
  EXPECT_EQ(icon, "I_GDT_Diameter");
}

TEST_F(StandardSymbols, OfWeldingAndRoughnessDependOnStandardAndVersion) {
  using Data = QORIDftAnnDataFromStd;
  // The first four cases are pairs on both sides of a change: ANSI loses F, G, H and U between 220
  // and 240, JIS loses Flush between 220 and 230.
  const struct {
    List list;
    const char* parent;
    int version;
    Names expected;
  } lists[] = {
      {&Data::GetWeldFinishList, "ANSI", 220, {"NoWelding", "C", "F", "G", "H", "M", "R", "U"}},
      {&Data::GetWeldFinishList, "ANSI", 240, {"NoWelding", "C", "M", "R"}},
      {&Data::GetWeldComplementaryList, "JIS", 220, {"NoWelding", "Flat", "Convex", "Concave", "Flush", "Smooth"}},
      {&Data::GetWeldComplementaryList, "JIS", 230, {"NoWelding", "Flat", "Convex", "Concave", "Smooth"}},
      {&Data::GetRoughSymbolList, "ASME", 280, {"<RzSubScript>", "<Sm>"}},
  };
  for (const auto& [list, parent, version, expected] : lists) {
    Fill(parent, version);
    EXPECT_EQ(NamesOf(list), expected) << parent << version;
  }

  Fill("ISO", 250);
  EXPECT_EQ(NamesOf(&Data::GetRoughDirectionList).size(), 11u);
  Fill("ISO", 300);
  const Names directions = NamesOf(&Data::GetRoughDirectionList);
  ASSERT_EQ(directions.size(), 4u);
  EXPECT_EQ(directions.front(), "<PerpPredomDir>");
  // This method adds to what it is given, unlike the lists of names: the -1 has to stay in front
  // of the six codes.
  QORRawCollint codes = {-1};
  data->GetTypeCodes(codes);
  EXPECT_EQ(std::vector<int>(codes.begin(), codes.end()), (std::vector<int>{-1, 4, 5, 6, 7, 8, 9}));

  // The same symbol changes its name between these versions, so exactly one of the two names is
  // known in each.
  for (const int version : {200, 220}) {
    Fill("ISO", version);
    EXPECT_EQ(data->IsWeldSymbol("Edge"), version == 200);
    EXPECT_EQ(data->IsWeldSymbol("EdgeCommon"), version == 220);
  }
  // Fonts differ by standard and by symbol: JIS takes Fillet from another font than ISO, but Stud
  // from SYM1.font. "None" is a valid weld symbol without a glyph, while "<NONE>" is an unknown
  // roughness symbol and gets the replacement.
  const struct {
    Lookup lookup;
    const char *parent, *name;
    Drawn expected;
  } symbols[] = {{&Data::GetWeldSymbol, "ISO", "Fillet", {S_OK, "SYM1.font", u'\uF035'}},
                 {&Data::GetWeldSymbol, "JIS", "Fillet", {S_OK, "SYM2.font", u'\uF035'}},
                 {&Data::GetWeldSymbol, "JIS", "Stud", {S_OK, "SYM1.font", u'\uF05C'}},
                 {&Data::GetWeldSymbol, "ISO", "MeltThrough", {S_OK, "KWISO1.otf", u'\uF05A'}},
                 {&Data::GetWeldSymbol, "ISO", "None", {S_OK, "", ""}},
                 {&Data::GetRoughSymbol, "ISO", "<Ra>", {S_OK, "KWISO1.otf", u'\uF156'}},
                 {&Data::GetRoughSymbol, "ISO", "<NONE>", {S_FALSE, "SSS4.font", u'\u2217'}}};
  for (const auto& [lookup, parent, name, expected] : symbols) {
    Fill(parent, 280);
    EXPECT_EQ(Ask(lookup, name), expected) << parent << name;
  }
}

TEST_F(StandardSymbols, OfAnUnknownStandardAreThoseOfISO) {
  // An unknown parent name is no error: the data answers under the name of ISO.
  Fill("DIN", 280);
  EXPECT_EQ(data->GetStandardName(), "ISO");
}

TEST_F(StandardSymbols, FramesAreBuiltInOrTheStandardsOwn) {
  Add({"Frames"});
  // The record with the higher Pos is added first, so that the order of the records and the order
  // by Pos give different last names.
  AddRecord("Frames", {"Name:string:Last", "Type:int:7", "Pos:int:1", "Behavior:int:1", "Length:float:20"});
  AddRecord("Frames", {"Name:string:First", "Type:int:3", "Pos:int:0", "Radius:float:10"});
  // Version 180 keeps the order of the records, in which "First" ends the list. Version 190 sorts
  // by Pos, and "Last" with its 1 comes after "First" with its 0.
  const struct {
    int version;
    const char* lastName;
  } orders[] = {{180, "First"}, {190, "Last"}};
  for (const auto& [version, lastName] : orders) {
    Fill("ISO", version);
    const Names names = NamesOf(&QORIDftAnnDataFromStd::GetFrameNameList);
    // The two records follow 22 built-in frames.
    ASSERT_EQ(names.size(), 24u);
    EXPECT_EQ(names[3], "Variable_Circle");
    EXPECT_EQ(names.back(), lastName) << version;
  }

  int type, behavior;
  double length, height, radius, offset, vertical, horizontal;
  EXPECT_EQ(
      data->GetFrameValues("Variable_Square", type, behavior, length, height, radius, offset, vertical, horizontal),
      S_OK);
  EXPECT_TRUE(type == 2 && behavior == 0 && length == 0 && vertical == 1 && horizontal == 1);
  EXPECT_EQ(data->GetFrameValues("Last", type, behavior, length, height, radius, offset, vertical, horizontal), S_OK);
  // The standard's own frames get their type plus 50, which keeps them apart from the built-in
  // ones: 7 becomes 57. Fields that the record lacks come out as 0.
  EXPECT_TRUE(type == 57 && behavior == 1 && length == 20 && height == 0 && vertical == 0);
  EXPECT_EQ(data->GetFrameType("None", type), E_FAIL);

  // Type 3 is the built-in circle, while 53 is the record with type 3. No record has type 4, so 54
  // fails, and 72 is refused as an argument.
  const struct {
    int type;
    HRESULT result;
    const char* name;
  } names[] = {{3, S_OK, "Variable_Circle"},
               {53, S_OK, "First"},
               {54, E_FAIL, ""},
               {72, E_INVALIDARG, ""},
               {255, E_FAIL, "NoFrame"}};
  for (const auto& expected : names) {
    // The name is overwritten also when the call fails, so the old text must not survive.
    QORUnicodeString name = "old";
    EXPECT_EQ(data->GetFrameName(expected.type, name), expected.result) << expected.type;
    EXPECT_EQ(name, expected.name);
  }
}

TEST_F(StandardSymbols, FramesWithNumbersOutOfRangeDoNoHarm) {
  Add({"Frames"});
  // The type is 7 below the greatest int, so adding 50 to it would overflow. The frame stays in
  // the list, but its type is given as FrameNone. The position is just as large and must not serve
  // as an index.
  AddRecord("Frames", {"Name:string:Damaged", "Type:int:2147483640", "Pos:int:2147483640"});
  Fill("ISO", 190);
  EXPECT_EQ(NamesOf(&QORIDftAnnDataFromStd::GetFrameNameList).back(), "Damaged");
  int type;
  EXPECT_EQ(data->GetFrameType("Damaged", type), S_OK);
  EXPECT_EQ(type, FrameNone);
}

TEST_F(StandardSymbols, AreKnownToThePlatform) {
  // Checks both ends of the table, since a symbol added or lost in between would shift the last
  // place.
  EXPECT_EQ(LegacyTables::PlaceOfSymbol(u'\u2300'), 0);
  EXPECT_EQ(LegacyTables::PlaceOfSymbol(u'\u24CA'), SymbolListSize - 1);
  // A frame of the drawing understands the same built-in names as the standard's list and turns
  // them into the type.
  const QORIDrwAnnFrame_var frame = QORFeatureCatalog::Create("DrwAnnFrame", scene.GetContainer());
  EXPECT_EQ(frame->SetFrameName("Variable_Parallelogram"), S_OK);
  EXPECT_EQ(frame->GetFrameType(), FrameParallelogram);
}

}  // namespace
