// What a converted standard offers for each parent standard, and what becomes of its users' changes on the way.
#include <gtest/gtest.h>

#include <algorithm>
#include <ctime>
#include <functional>

#include "host/legacy/standard.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/StandardEditor.h"
#include "library/QORAnnYqStd.m/LocalInterfaces/UpgradeSteps.h"

namespace {

// A standard that begins with the little that the steps expect of a legacy file, and climbs the version chain.
class Standard {
 public:
  explicit Standard(const char* parent, bool updating = false) : parent_(parent), updating_(updating) {
    StandardEditor editor = Edit();
    // Each entry gives a path below Root, a type and a value, parted by colons. ToleranceFormats
    // and ValueFormats have no type: they are the nodes that take the records of a list.
    editor.Add("Root", {"General.DefaultTextFont:string:", "DressUp.Symbols.Cross.Length:float:2.0",
                        "DressUp.Symbols.Circle.Diameter:float:2.0", "Dimension.TXTLeaderGap:float:2.5",
                        "Dimension.CUMLTxtDecalY:float:1", "Dimension.DIMLConstantLength:float:0.0",
                        "Dimension.SYMBCrossSide:float:2.0", "Dimension.DIMTYPos:float:7.0", "ToleranceFormats",
                        "ValueFormats"});
    editor.AddRecordType("ToleranceDisplay", {"Name:string:XXX"});
    editor.AddRecordType("NumericalDisplay", {"Name:string:XXX"});
  }

  // Every editor works on the same tree_, so a change through one is seen by the next. The parent
  // standard and the updating flag go along each time, since a step gets nothing but the editor.
  StandardEditor Edit() { return StandardEditor(tree_, parent_, updating_); }

  // Runs the steps behind the last one taken, up to and including the given version. To(30) and
  // then To(40) takes the same steps as To(40) at once, but lets a test edit the tree in between.
  // A version already passed runs nothing.
  Standard& To(int version) {
    for (const UpgradeStep& step : UpgradeSteps) {
      // Since version_ moves with each step, the table must be in ascending order with a different
      // version in each entry: a step with the version of the one before it, or a lower one, would
      // be skipped.
      if (step.version <= version_ || step.version > version) continue;
      StandardEditor editor = Edit();
      step.upgrade(editor);
      version_ = step.version;
    }
    return *this;
  }

  // This is what the tree makes of its own content, not the version_ counted here, so a test can
  // compare it with the version it asked To for.
  int Version() const { return tree_.GetVersion(); }
  std::string operator[](const std::string& path) { return Edit().Text(path); }
  bool Has(const std::string& path) { return Edit().Node(path) != nullptr; }

  std::vector<std::string> Children(const std::string& path) {
    std::vector<std::string> names;
    // A path that leads nowhere gives a null node, which the loop condition catches: the list is
    // then empty. Items and Column do the same.
    const StandardNode node = Edit().Node(path);
    for (int i = 0; node && i < node->GetNumOfNode(); ++i) {
      names.push_back(StandardNode(node->GetNode(i))->GetNodeName().ConvertToChar());
    }
    return names;
  }
  std::vector<std::string> Items(const std::string& path) {
    std::vector<std::string> texts;
    const StandardNode node = Edit().Node(path);
    for (int i = 0; node && i < node->GetNumOfValue(); ++i) {
      texts.push_back(StandardValue(node->GetValue(i))->GetValue().ConvertToChar());
    }
    return texts;
  }
  // One value of each record of a list.
  std::vector<std::string> Column(const std::string& list, const std::string& name) {
    // There is one entry for each record, with "(none)" where the value is missing, so that an
    // index means the same record in every column. Symbol depends on this.
    std::vector<std::string> texts;
    const StandardNode node = Edit().Node(list);
    for (int i = 0; node && i < node->GetNumOfNode(); ++i) {
      const StandardValue value(StandardNode(node->GetNode(i))->GetValueByName(name));
      texts.push_back(value ? value->GetValue().ConvertToChar() : "(none)");
    }
    return texts;
  }
  // Looks the name up in one column and takes the entry at the same place from another. Of two
  // symbols with one name the first counts. "(none)" can mean that there is no such symbol or that
  // its record lacks the value.
  std::string Symbol(const std::string& name, const std::string& value) {
    const std::vector<std::string> names = Column("Root.EngineeringSymbols", "Name");
    const auto place = std::ranges::find(names, name);
    return place == names.end() ? "(none)" : Column("Root.EngineeringSymbols", value)[place - names.begin()];
  }

 private:
  QORAnnStandardXMLParser tree_;
  QORUnicodeString parent_;
  bool updating_;
  int version_ = 1;
};

}  // namespace

TEST(StandardContent, FollowsTheParentStandard) {
  constexpr const char* parents[] = {"ISO", "JIS", "ANSI", "ASME", "none of them"};
  // The texts stand in the order of parents. The fifth column belongs to a name that fits no
  // standard and shows what a conversion gives without a known parent.
  constexpr struct {
    const char* path;
    const char* texts[5];
  } rows[] = {
      {"Styles.DistanceLengthDimension.Default.Value.OffsetY", {"2.0", "0.5", "0.0", "0.0", ""}},
      {"Styles.DistanceLengthDimension.Default.Value.OrientationReference",
       {"Dimension line", "Dimension line", "Screen", "Screen", "Dimension line"}},
      {"Styles.RadiusDimension.Default.DimensionLine.TillCenter", {"Yes", "Yes", "No", "No", "Yes"}},
      {"Styles.DiameterDimension.Default.DimensionLine.TillCenter", {"Yes", "Yes", "No", "No", "Yes"}},
      {"Styles.AngleDimension.Default.Symbols.Symbol2.Type",
       {"SimpleArrow", "SimpleArrow", "FilledArrow", "FilledArrow", "SimpleArrow"}},
      {"Styles.AngleDimension.Default.ValueDisplayFormat.DualValue.Name",
       {"NUM,ADMS", "NUM,ADMS", "NUM,ADMS", "NUM,ADMS", "NUM,ADMS"}},
      {"Styles.CoordinateDimension.Default.ValueDisplayFormat.Name",
       {"NUM.DIMM", "NUM.DIMM", "FEET-INC", "FEET-INC", "NUM.DIMM"}},
      {"Styles.CoordinateDimension.Default.Leader.Symbol",
       {"Automatic", "Automatic", "None", "WhiteFilledSquare", "WhiteFilledSquare"}},
      {"Styles.DatumFeature.Default.Leader.Symbol",
       {"Automatic", "Automatic", "Automatic", "Automatic", "WhiteFilledSquare"}},
      {"Styles.DatumFeature.Default.Text.Frame", {"Rectangle", "Rectangle", "Square", "Square", ""}},
      {"Styles.SectionCallout.Default.Attachment", {"Head", "Tail", "Tail", "Tail", "Tail"}},
      {"Styles.SectionCallout.Default.Profile.LineType", {"4", "4", "4", "4", "4"}},
      {"Styles.ProjectionCallout.Default.Arrows.Position", {"50", "50", "0", "0", "0"}},
      {"Dimension.CUMLTxtDecalY", {"5", "0.5", "0", "0", "1"}},
      {"Dimension.CurvilinearLengthSymbol.STDDimOffsetArcSymbol", {"1.0", "0.4", "1.270", "1.270", "1.0"}},
      {"Dimension.CurvilinearLengthSymbol.STDDimDisplayArcSymbol", {"1", "1", "2", "2", "2"}},
      {"DressUp.Thread.ThreadRepresentation", {"Arc circle", "Circle", "Circle", "Circle", "Circle"}},
      {"DressUp.Symbols.DoubleFilledArrow.Length", {"2", "2", "3.2146", "3.2146", "3.2146"}},
      {"Annotation.Text.LeaderGap", {"0.0", "0.0", "2.0", "2.0", "0.0"}},
      {"Annotation.Roughness.Layout.CutOff",
       {"Not Authorized", "Authorized", "Not Authorized", "Not Authorized", "Not Authorized"}},
      {"Annotation.Roughness.SymbolType.Rough_Basic",
       {"Not Authorized", "Not Authorized", "Authorized", "Authorized", ""}},
      {"Annotation.Welding.WeldingDisplay", {"System-A", "", "", "", ""}},
      {"Annotation.Tolerance.AuxiliaryFeatureIndicators.CollectionPlane", {"Yes", "Yes", "No", "No", "No"}},
      {"View.ViewText.Scale.ScaleString",
       {" (#SCALE_ATTR#)", " (#SCALE_ATTR#)", "#SCALE#: #SCALE_ATTR#", "#SCALE#: #SCALE_ATTR#", ""}},
      {"View.ViewName.Detail.Automatic", {"No", "No", "Yes", "Yes", ""}},
  };
  for (int i = 0; i < 5; ++i) {
    // A standard climbs the chain once and is then read for all rows. Updating is off, and still
    // CUMLTxtDecalY goes from the 1 of the constructor to 5 for ISO and 0.5 for JIS; the unknown
    // parent keeps the 1.
    Standard standard(parents[i]);
    standard.To(280);
    for (const auto& row : rows) {
      EXPECT_EQ(standard[std::string("Root.") + row.path], row.texts[i]) << parents[i] << " " << row.path;
    }
  }
}

TEST(StandardContent, OffersCompleteLists) {
  Standard standard("ISO", true);
  standard.To(280);

  const auto linetypes = standard.Children("Root.LineTypes");
  ASSERT_EQ(linetypes.size(), 64u);
  EXPECT_EQ(linetypes[62], "LineType63");
  EXPECT_EQ(standard["Root.LineTypes.LineType15.Pattern"], "84");
  EXPECT_EQ(standard.Items("Root.LineTypes.LineType3.Segment"), (std::vector<std::string>{"4.0", "-1.5"}));
  // Every code that a line type names has its record in the font, but for the one that never had.
  const std::string font = standard["Root.LineTypes.font"];
  EXPECT_EQ(std::ranges::count(font, '\n'), 300);
  // The line break and "$ " in front of the code tie the match to the beginning of a record, so
  // that the same digits inside another record do not count.
  for (const char* code : {"0042", "0043", "0046", "004A", "0053", "0054"}) {
    EXPECT_NE(font.find(std::string("\n$ ") + code), std::string::npos) << code;
  }

  const auto frames = standard.Column("Root.Frames", "Name");
  ASSERT_EQ(frames.size(), 21u);
  EXPECT_EQ(frames[20], "Parallelogram");
  EXPECT_EQ(standard.Column("Root.Frames", "Pos")[20], "20");
  EXPECT_EQ(standard.Column("Root.Patterns.hatching", "Position").back(), "15");
  EXPECT_EQ(standard.Column("Root.Patterns.vector", "scale"), (std::vector<std::string>{"1.0", "10.0", "10.0"}));
  EXPECT_EQ(standard["TypeDef.motifs.File name"], "c:\\image.jpeg");
  EXPECT_EQ(standard.Column("Root.ValueFormats", "NDSepNum")[1], "6");
  EXPECT_EQ(standard.Column("Root.ValueFormats", "NDSepar_3")[5], "\u00B0");
  EXPECT_EQ(standard.Column("Root.ToleranceFormats", "Name").back(), "TOL_1.1");
  EXPECT_EQ(standard.Column("Root.SheetFormat", "Name")[0], "A0 ISO");
  EXPECT_EQ(standard.Items("Root.General.ToleranceValue.BiAlphanumericalToleranceValues").size(), 31u);
  EXPECT_EQ(standard.Children("Root").back(), "Version");
}

// Calls the action for every value of a tree, with its path.
void ForEachValue(const QORAnnStandardXMLNode& node, const std::string& path,
                  const std::function<void(const QORAnnStandardXMLValue&, const std::string&)>& action) {
  // Values of a node come before those of the nodes below it. The path is that of the node which
  // holds the value, so several values in one node are reported under the same path.
  for (int i = 0; i < node.GetNumOfValue(); ++i) action(*StandardValue(node.GetValue(i)), path);
  for (int i = 0; i < node.GetNumOfNode(); ++i) {
    const StandardNode below(node.GetNode(i));
    ForEachValue(*below, path + "." + below->GetNodeName().ConvertToChar(), action);
  }
}

TEST(StandardContent, ChoosesFromTheItemsOfItsEnumerations) {
  for (const char* parent : {"ISO", "JIS", "ANSI", "ASME"}) {
    for (bool updating : {false, true}) {
      Standard standard(parent, updating);
      standard.To(280);
      int choices = 0;
      ForEachValue(
          *standard.Edit().Node("Root"), "Root", [&](const QORAnnStandardXMLValue& value, const std::string& path) {
            const std::string type = value.GetDeclaredType().ConvertToChar(), text = value.GetValue().ConvertToChar();
            if (!type.starts_with("enum.")) return;
            // A type such as "enum.X" has its items under "Enum.X": five characters are cut off
            // and the prefix is put back with a capital. When the enumeration is not there, Items
            // gives an empty list and the check below fails, so a type that leads nowhere is found
            // as well.
            const auto items = standard.Items("Enum." + type.substr(5));
            EXPECT_TRUE(std::ranges::count(items, text)) << parent << " " << path << " " << type << " " << text;
            ++choices;
          });
      // Without a lower bound the test would also pass if no value had an enumerated type at all.
      EXPECT_GT(choices, 400);
    }
  }
}

TEST(StandardContent, GivesDrawingsTheSameFormats) {
  const LegacyStandard standard;
  EXPECT_EQ(standard.CountDescriptions(LegacyTolerances), 22);
  EXPECT_EQ(standard.CountDescriptions(LegacyNumericalDisplays), 14);
  LegacyNumericalDisplay degrees;
  // Read finds the format by this name, so it has to be filled in first, brought to a length of 16
  // characters.
  std::ranges::copy(LegacyName("NUM,ADMS", 16), degrees.Name);
  ASSERT_EQ(standard.Read(degrees), S_OK);
  EXPECT_EQ(degrees.NDSepNum, 6);
  EXPECT_EQ(degrees.NDFactCount, 3);
  // The first eight bytes are the sign and seven spaces, so the length is given here rather than
  // left to a terminator. The degree sign is the single byte B0, and NDSeparLength counts it
  // without the spaces, hence 1.
  EXPECT_EQ(std::string(degrees.NDSepar[2], 8), "\xB0       ");
  EXPECT_EQ(degrees.NDSeparLength[2], 1);
}

TEST(StandardContent, NumbersItsSymbolsWithoutGap) {
  constexpr struct {
    const char *parent, *font;
    size_t count;
    int gapAfter;  // the drafting font keeps two places free
    const char *symbolFont, *betweenCode;
  } rows[] = {
      {"ANSI", "KW ISO 1 (OpenType)", 165, 0, "SYM1.font", "61716"},
      {"ASME", "", 165, 0, "SYM1.font", "61716"},
      {"JIS", "KW ISO 1", 166, 0, "SYM2.font", "61716"},
      {"ISO", "KW ISO 1 (OpenType)", 170, 41, "KWISO1.otf", "61716"},
  };
  for (const auto& row : rows) {
    Standard standard(row.parent, true);
    // The font is set halfway, so that the remaining steps find it in the default text style. With
    // the same OpenType font, ISO ends with 170 symbols from KWISO1.otf and ANSI with 165 from
    // SYM1.font, so the parent matters too.
    standard.To(120).Edit().Set("Root.Styles.Text.Default.Font.Name", row.font);
    standard.To(280);

    const auto positions = standard.Column("Root.EngineeringSymbols", "Position");
    ASSERT_EQ(positions.size(), row.count) << row.parent;
    for (int i = 0; i < static_cast<int>(positions.size()); ++i) {
      // Positions count from 1, and two are left out behind gapAfter. For ISO, place 40 has
      // position 41, place 41 has 44 and the last, place 169, has 172.
      EXPECT_EQ(positions[i], std::to_string(i + 1 + (row.gapAfter && i >= row.gapAfter ? 2 : 0))) << row.parent;
    }
    EXPECT_EQ(standard.Symbol("<SpotFace>", "Font"), row.symbolFont);
    EXPECT_EQ(standard.Symbol("<BETWEEN>", "Charcode"), row.betweenCode);
    EXPECT_EQ(standard.Symbol("<SUBSTITUTION>", "Charcode"), "42");
    EXPECT_EQ(standard.Symbol("<DEGREE>", "ToleranceValue"), "Yes");
    EXPECT_EQ(standard.Symbol("<NotEqualTo>", "Notes"), "(none)");
    for (const std::string& icon : standard.Column("Root.EngineeringSymbols", "Icon16x16")) {
      // In Base64, 32 bytes take 44 characters, which is one bit for each of 16 by 16 points; 43
      // times "A" and a "=" are 32 zero bytes.
      EXPECT_EQ(icon.size(), 44u);
      EXPECT_NE(icon, std::string(43, 'A') + "=") << "an empty picture";
    }
    for (const std::string& icon : standard.Column("Root.EngineeringSymbols", "Icon22x22")) EXPECT_EQ(icon.size(), 88u);
  }
}

TEST(StandardContent, TellsWhereSymbolsMayBeUsed) {
  // The last three texts are expected in the columns ToleranceValue, DatumReference and Notes. The
  // parent decides along with the symbol: "<SQUARE>" may be used in all three places with ANSI and
  // in none with ISO.
  constexpr struct {
    const char* parent;
    bool updating;
    const char *symbol, *tolerances, *datumReferences, *notes;
  } rows[] = {
      {"ISO", false, "<DIAMETER>", "Yes", "Yes", "Yes"},    {"ISO", false, "<SQUARE>", "No", "No", "No"},
      {"ANSI", false, "<SQUARE>", "Yes", "Yes", "Yes"},     {"ASME", true, "<DIAMETER>", "Yes", "Yes", "No"},
      {"ASME", true, "<RIGHTTRIANGLE>", "No", "Yes", "No"}, {"ASME", true, "<ARROW>", "No", "No", "Yes"},
      {"JIS", true, "<Reciprocity>", "Yes", "No", "No"},    {"JIS", true, "<BETWEEN>", "No", "No", "Yes"},
  };
  for (const auto& row : rows) {
    Standard standard(row.parent, row.updating);
    standard.To(180);
    EXPECT_EQ(standard.Symbol(row.symbol, "ToleranceValue"), row.tolerances) << row.parent << row.symbol;
    EXPECT_EQ(standard.Symbol(row.symbol, "DatumReference"), row.datumReferences) << row.parent << row.symbol;
    EXPECT_EQ(standard.Symbol(row.symbol, "Notes"), row.notes) << row.parent << row.symbol;
  }
}

// Older content stores no version. What it looks like decides which steps a conversion takes, and that none is taken
// twice.
TEST(StandardMigration, LeavesTheMarksOfItsVersion) {
  // A single standard climbs through all the stops, so each version has to be recognised among
  // everything that the earlier steps left behind.
  Standard standard("ISO");
  for (const int version : {2, 30, 40, 50, 60, 70, 80, 90, 100, 110}) {
    standard.To(version);
    EXPECT_EQ(standard.Version(), version);
  }
}

TEST(StandardMigration, RebuildsRoughnessStylesWithWhatTheirUsersChose) {
  Standard standard("ISO");
  // The copy is made in version 30, because on the way to 40 the roughness styles are built anew
  // and the choices of a user have to be carried over into the new form.
  StandardEditor editor = standard.To(30).Edit();
  editor.Copy("Root.Styles.RoughnessSymbol.Default", "Root.Styles.RoughnessSymbol", "Mine");
  // Path and value are parted at the first colon, as "Font: narrow" has one of its own and has to
  // arrive whole.
  editor.Change({"Root.Styles.RoughnessSymbol.Mine.Contact:Without specifications (All surfaces)",
                 "Root.Styles.RoughnessSymbol.Mine.Font.Name:Font: narrow",
                 "Root.Styles.RoughnessSymbol.Mine.Mode:Orthogonal"});
  standard.To(40);
  EXPECT_EQ(standard.Children("Root.Styles.RoughnessSymbol"), (std::vector<std::string>{"Default", "Mine"}));
  EXPECT_EQ(standard["Root.Styles.RoughnessSymbol.Default.Values.SpecificationLine"], "Yes");
  EXPECT_EQ(standard["Root.Styles.RoughnessSymbol.Default.Values.AllAround"], "No");
  // The one Contact text turned into two answers: "Without specifications (All surfaces)" gives No
  // for SpecificationLine and Yes for AllAround, while the default has it the other way round.
  EXPECT_EQ(standard["Root.Styles.RoughnessSymbol.Mine.Values.SpecificationLine"], "No");
  EXPECT_EQ(standard["Root.Styles.RoughnessSymbol.Mine.Values.AllAround"], "Yes");
  EXPECT_EQ(standard["Root.Styles.RoughnessSymbol.Mine.Values.Mode"], "Orthogonal");
  EXPECT_EQ(standard["Root.Styles.RoughnessSymbol.Mine.Font.Name"], "Font: narrow");
  EXPECT_EQ(standard["Root.Annotation.Roughness.LeaderGap"], "2.5");      // as texts had it
  EXPECT_EQ(standard["Root.Annotation.Roughness.LeaderVertSpace"], "0");  // they had none
  EXPECT_FALSE(standard.Has("Enum.RoughnessContact"));
}

TEST(StandardMigration, KeepsTheSheetStylesOfTheUser) {
  Standard standard("ANSI");
  StandardEditor editor = standard.To(50).Edit();
  for (const char* name : {"Mine", "Scaleless"}) editor.Copy("Root.Styles.Sheet.Default", "Root.Styles.Sheet", name);
  editor.Change({"Root.Styles.Sheet.Mine.GlobalScale:2.0", "Root.Styles.Sheet.Mine.ProjectionMethod:First angle",
                 "Root.Styles.Sheet.Mine.GenViewsPosMode:FixedAxis", "Root.Styles.Sheet.Scaleless.GlobalScale:"});
  standard.To(60);
  const auto styles = standard.Children("Root.Styles.Sheet");
  ASSERT_EQ(styles.size(), 10u);
  EXPECT_EQ(styles[0], "A ANSI");
  EXPECT_EQ(styles[6], "J US Standard");
  // Mine comes last, behind nine others, with the scale, projection and view mode it had. Its
  // Format becomes "A ANSI", which is also the name of the first style.
  EXPECT_EQ(styles[9], "Mine");
  EXPECT_EQ(standard["Root.Styles.Sheet.J US Standard.Format"], "J U.S.Standard");
  EXPECT_EQ(standard["Root.Styles.Sheet.Legal.ProjectionMethod"], "Third angle");
  EXPECT_EQ(standard["Root.Styles.Sheet.Mine.GlobalScale"], "2.0");
  EXPECT_EQ(standard["Root.Styles.Sheet.Mine.ProjectionMethod"], "First angle");
  EXPECT_EQ(standard["Root.Styles.Sheet.Mine.GenViewsPosMode"], "FixedAxis");
  EXPECT_EQ(standard["Root.Styles.Sheet.Mine.Format"], "A ANSI");

  // A parent standard without formats has nothing to put in the place of the styles.
  Standard unknown("DIN");
  unknown.To(60);
  EXPECT_EQ(unknown.Children("Root.Styles.Sheet"), std::vector<std::string>{"Default"});
}

TEST(StandardMigration, ConvertsValuesThatChangedTheirType) {
  Standard standard("ISO");
  // The changes are made in version 70, where AlignCumulated still knows "Right" and the callout
  // still has its colour below Text.Font. Up to 100 the first becomes "OppositeReferenceLine" and
  // the second moves to Color.
  StandardEditor editor = standard.To(70).Edit();
  editor.Copy("Root.Styles.DimensionsSystem.Default", "Root.Styles.DimensionsSystem", "Mine");
  editor.Change(
      {"Root.Styles.DimensionsSystem.Mine.AlignCumulated:Right", "Root.Styles.Text.Default.Text.Blanking:No"});
  editor.Change({"Root.Styles.DetailCallout.Default.Text.Font.Color:255 0 0"});
  standard.To(100);
  EXPECT_EQ(standard["Root.Styles.DimensionsSystem.Default.AlignCumulated"], "Center");
  EXPECT_EQ(standard["Root.Styles.DimensionsSystem.Mine.AlignCumulated"], "OppositeReferenceLine");
  EXPECT_EQ(standard["Root.Styles.DetailCallout.Default.Color"], "255 0 0");
  EXPECT_EQ(standard["Root.Styles.Text.Default.Text.Blanking"], "No");
  EXPECT_EQ(standard["Root.Styles.Table.Default.Blanking"], "AreaFill");

  // What cells had is the style of the whole table now, but the margins, which belong to the table.
  const auto table = standard.Children("Root.Styles.Table.Default");
  EXPECT_EQ(table.front(), "CellStyles");
  EXPECT_EQ(table.back(), "VerticalMargin");
  EXPECT_FALSE(standard.Has("Root.Styles.Table.Default.Cells"));
  EXPECT_EQ(standard["Root.Styles.Table.Default.CellStyles.WholeTable.Font.Size"], "3.5");
  EXPECT_FALSE(standard.Has("Root.Styles.Table.Default.CellStyles.WholeTable.VerticalMargin"));
}

TEST(StandardMigration, LeavesDefaultsThatTheUserChanged) {
  Standard callouts("JIS", true);
  // The 30 stands for a user's choice. The angle would be 22.5 without new callouts, as the test
  // with "DIN" shows, and the untouched projection callout of this standard goes to 15.
  callouts.To(100).Edit().Set("Root.Styles.SectionCallout.Default.Arrows.Head.Angle", "30");
  callouts.To(110);
  EXPECT_EQ(callouts["Root.Styles.ProjectionCallout.Default.Type"], "Only one arrow");
  EXPECT_EQ(callouts["Root.Styles.ProjectionCallout.Default.Arrows.Head.Angle"], "15");
  EXPECT_EQ(callouts["Root.Styles.SectionCallout.Default.Arrows.Head.Angle"], "30");
  EXPECT_EQ(callouts["Root.Styles.SectionCallout.Default.Attachment"], "Tail");  // changes end with the one refused

  // "0.0" and "0" both count as the old default, so the way zero is written does not matter.
  // Another length such as 10 is kept, and JIS keeps its zero as well.
  constexpr struct {
    const char *parent, *length, *expected;
  } rows[] = {
      {"ISO", "0.0", "15"}, {"ISO", "0", "15"}, {"ISO", "10", "10"}, {"ASME", "0", "7.62"}, {"JIS", "0.0", "0.0"}};
  for (const auto& row : rows) {
    Standard standard(row.parent, true);
    standard.To(130).Edit().Set("Root.Dimension.DIMLConstantLength", row.length);
    standard.To(140);
    EXPECT_EQ(standard["Root.Dimension.DIMLConstantLength"], row.expected) << row.parent << " " << row.length;
  }

  Standard texts("ANSI", true);
  // A ViewText of the user is already there when the views get their text style. Two styles
  // afterwards, with Default, mean that no second ViewText was added.
  texts.To(110).Edit().Copy("Root.Styles.Text.Default", "Root.Styles.Text", "ViewText");
  texts.To(120);
  EXPECT_EQ(texts["Root.Styles.Text.ViewText.Text.Justification"], "Left");
  EXPECT_EQ(texts.Children("Root.Styles.Text").size(), 2u);
  EXPECT_EQ(texts["Root.View.ViewText.TextStyleName"], "ViewText");
}

// A migration may bring a default style of the same name, or rebuild the kind.
TEST(StandardMigration, LeavesTheStylesOfTheUser) {
  // The user adds the style in version from, and the standard then climbs to version to.
  // BillOfMaterial is taken over two stretches, 140 to 150 and 150 to 160, as each of them has to
  // leave the style alone.
  constexpr struct {
    const char *parent, *kind, *name;
    int from, to;
    const char *value, *text;
  } rows[] = {
      {"ISO", "AngleDimension", "TED", 250, 260, "Framing.Frame", "Oblong"},
      {"ASME", "AngleDimension", "BasicDimension", 250, 260, "Framing.Frame", "Oblong"},
      {"ISO", "BillOfMaterial", "Mine", 140, 150, "NoValueSymbol", "none"},
      {"ISO", "BillOfMaterial", "Mine", 150, 160, "NoValueSymbol", "none"},
  };
  for (const auto& row : rows) {
    SCOPED_TRACE(std::string(row.parent) + " " + row.name);
    Standard standard(row.parent, true);
    const std::string kind = std::string("Root.Styles.") + row.kind, value = kind + "." + row.name + "." + row.value;
    StandardEditor editor = standard.To(row.from).Edit();
    editor.Copy(kind + ".Default", kind, row.name);
    editor.Set(value, row.text);
    standard.To(row.to);
    EXPECT_EQ(standard[value], row.text);
    EXPECT_EQ(standard.Children(kind), (std::vector<std::string>{"Default", row.name}));
  }
}

TEST(StandardMigration, GivesAnUnknownParentStandardNoNewCallouts) {
  // Updating is on, so the old angle remains because the parent is unknown, and not because
  // existing defaults were left alone.
  Standard standard("DIN", true);
  standard.To(110);
  for (const std::string kind : {"ProjectionCallout", "SectionCallout", "DetailCallout"})
    EXPECT_EQ(standard["Root.Styles." + kind + ".Default.Arrows.Head.Angle"], "22.5") << kind;
}

TEST(StandardMigration, TakesTimeInProportionToTheNumberOfStyles) {
  // Gives the processor time that the way from 30 to 280 takes with count more styles in each of
  // four kinds. Making the styles is not part of it.
  const auto migrate = [](int count) {
    Standard standard("ISO", true);
    StandardEditor editor = standard.To(30).Edit();
    for (const char* kind : {"RoughnessSymbol", "Sheet", "Text", "Table"}) {
      const StandardNode styles = editor.Node(std::string("Root.Styles.") + kind), first(styles->GetDefaultNode());
      for (int i = 0; i < count; ++i) {
        const StandardNode style(first->Clone());
        style->SetNodeName(std::to_string(i));
        styles->AddNode(style.get(), -1);
      }
    }
    const auto start = std::clock();
    standard.To(280);
    return static_cast<double>(std::clock() - start);
  };
  // From 500 to 4000 styles is a factor of 8. Work in proportion takes about 8 times as long and
  // work that grows with the square about 64 times, so a limit of 20 tells them apart and leaves
  // room for noise.
  const double few = migrate(500);
  EXPECT_LT(migrate(4000), 20 * few) << "eight times the styles";
}

TEST(StandardMigration, TouchesExistingDefaultsOnlyWhenAsked) {
  for (bool updating : {false, true}) {
    Standard standard("ISO", updating);
    standard.To(280);
    // The text kept is expected without updating, the text updated with it: the circle's diameter
    // stays at the 2.0 of the constructor or becomes 3. A path with the same text twice has to
    // come out equal in both modes.
    const auto expect = [&](const char* path, const char* kept, const char* updated) {
      EXPECT_EQ(standard[path], updating ? updated : kept) << path;
    };
    expect("Root.Styles.DistanceLengthDimension.Default.ExtensionLine.Left.Blanking", "2.0", "1.04");
    expect("Root.Styles.RoughnessSymbol.Default.Values.Type", "Basic", "Line");
    expect("Root.DressUp.Symbols.Circle.Diameter", "2.0", "3");
    expect("Root.Annotation.Roughness.LeaderAnchorAccordingToStandard", "No", "Yes");
    expect("Root.Styles.ChamferDimension.TED.Framing.FramedSubpart", "", "Value and tolerance and texts");
    expect("Root.Styles.CurvilinearLengthDimension.TED.Value.OffsetY", "", "4.0");
    expect("Root.Styles.CurvilinearLengthDimension.Default.AssociatedTexts.MainValue.Prefix", "<LINEPROFILE>",
           "<LINEPROFILE>");
    EXPECT_EQ(standard.Column("Root.Styles.BillOfMaterial.Default.Properties", "Name"),
              updating ? (std::vector<std::string>{"ItemNumber", "Quantity", "V_Name", "V_description", "Material"})
                       : (std::vector<std::string>{"ItemNumber", "PLM_ExternalID", "V_description", "Quantity"}));
    EXPECT_EQ(standard.Column("Root.EngineeringSymbols", "Name").size(), updating ? 166u : 41u);
  }
}
