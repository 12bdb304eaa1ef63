// Legacy and older standard files become files of the current version, and damaged ones change nothing.
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <random>
#include <sstream>

#include "host/runtime/system.h"
#include "host/standard/tree.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"

namespace {

namespace fs = std::filesystem;

// Reads in binary, so that line ends count in comparisons. A file that cannot be opened gives an
// empty text and no error.
std::string Read(const fs::path& path) {
  std::ostringstream text;
  text << std::ifstream(path, std::ios::binary).rdbuf();
  return text.str();
}

class StandardFiles : public testing::Test {
 protected:
  // The process number in the directory's name keeps test programs that run at the same time
  // apart. What an aborted run left under the same name is removed first.
  StandardFiles() {
    fs::remove_all(directory);
    fs::create_directories(directory);
  }
  ~StandardFiles() override { fs::remove_all(directory); }

  std::string Write(const char* name, const std::string& text) const {
    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // when its path is returned.
    std::ofstream(directory / name, std::ios::binary) << text;
    return (directory / name).string();
  }
  // The path of the converted file, empty when there is none.
  std::string Convert(const std::string& input, QORDftStandardServicesStdType kind = QORDftStdKeyword,
                      const char* to = "out", int target = -1) const {
    fs::create_directories(directory / to);
    QORDrwParseStandard converter(input);
    converter.Decode(kind);
    QORString output;
    QORDrwParseStandardUpgradeOptions options;
    // Encode goes to the current version and names the output itself. For a chosen target the name
    // comes from CreateOutput and the content from EncodeToVersion, so the first call must have
    // set output before the second uses it.
    if (target < 0) {
      converter.Encode(QORDftStdXML, (directory / to).c_str(), output, options);
    } else {
      converter.CreateOutput(QORDftStdXML, (directory / to).c_str(), output);
      converter.EncodeToVersion(target, options, output.c_str());
    }
    return output;
  }

  static const QORUnicodeString Value(const std::string& file, const char* path) {
    QORAnnStandardXMLParser standard;
    EXPECT_EQ(standard.DecodeXML(file, 1), S_OK);
    return standard.GetValueWithPath(path);
  }

  const fs::path directory = fs::temp_directory_path() / ("standard_files_" + std::to_string(::getpid()));
};

// Brings together much that a reader has to cope with: a byte order mark, spaces around a keyword
// and its value, two kinds of line end, a comment block inside another, an unknown keyword, a name
// outside of any description, and a parameter inside one.
constexpr const char* Small =
    "\xEF\xBB\xBF# comment\n"
    "   ParentStandard  ,  JIS   \r\n"
    "SYMBArrowSide,3.5\n"
    "TXTThickness,0.35\n"
    "DIMLUnderline,YES\n"
    "DIMLOverrun,2.0\n"
    "Unknown,1\n"
    "BEGIN_COMMENT_BLOCK\nBEGIN_COMMENT_BLOCK\nEND_COMMENT_BLOCK\nDIMLTail,9\nEND_COMMENT_BLOCK\n"
    "TolName,outside\n"
    "BEGIN_TOLERANCE\nTolName,A & <B>\nTolType,2\nDIMLTextGap,1\nEND_TOLERANCE\n";

TEST_F(StandardFiles, ReadsKeywordFiles) {
  QORDrwParseStandard converter(Write("a.QORDrwStandard", Small));
  converter.Decode(QORDftStdKeyword);
  EXPECT_EQ(converter.GetParentStandard(), "JIS");
  EXPECT_EQ(converter.GetParentStandardId(), 8);
  EXPECT_EQ(converter.GetVersion(), 0);
  ASSERT_TRUE(converter.GetParameter("TXTThickness"));
  EXPECT_EQ(converter.GetParameter("TXTThickness")->GetValue(), "0.35");
  // DIMLTail is dropped because comment blocks nest: the first END_COMMENT_BLOCK closes the inner
  // block and the outer one goes on. DIMLTextGap is dropped as it stands inside a tolerance
  // description.
  for (const char* dropped : {"DIMLOverrun", "Unknown", "DIMLTail", "DIMLTextGap", ""})
    EXPECT_FALSE(converter.GetParameter(dropped)) << dropped;
  ASSERT_TRUE(converter.GetParameter("TolType"));
  // The name comes from the description itself; the TolName in front of BEGIN_TOLERANCE has no
  // effect.
  EXPECT_EQ(converter.GetParameter("TolType")->GetDescriptionName(), "A & <B>");
}

TEST_F(StandardFiles, ConvertsAKeywordFileWithAllThatItSays) {
  const std::string converted = Convert(Write("a.QORDrwStandard", Small));
  EXPECT_EQ(converted, (directory / "out" / "a.xml").string());
  constexpr struct {
    const char *path, *text;
  } rows[] = {{"Root.Version", "280"},
              {"Root.Dimension.ParentStandard", "JIS"},
              {"Root.Dimension.TXTThickness", "0.35"},
              {"Root.Dimension.DIMLUnderline", "2"},
              {"Root.DressUp.Symbols.WhiteFilledSquare.Length", "3.5"},
              {"TypeDef.NumericalDisplay.NDSepar_1", " "},
              {"Root.Styles.Text.Default.Font.Size", "3.5"}};
  for (const auto& row : rows) EXPECT_EQ(Value(converted, row.path), row.text) << row.path;

  QORAnnStandardXMLParser standard;
  standard.DecodeXML(converted, 1);
  const StandardNode tolerances(standard.GetNodeWithPath("Root.ToleranceFormats"));
  // TOL_RES1 comes from the conversion and stands first. The description of the file follows it,
  // and its name has come through XML with "&" and "<" intact.
  EXPECT_EQ(StandardValue(StandardNode(tolerances->GetNode(0))->GetValueByName("Name"))->GetValue(), "TOL_RES1");
  EXPECT_EQ(StandardValue(StandardNode(tolerances->GetNode(1))->GetValueByName("Name"))->GetValue(), "A & <B>");
}

TEST_F(StandardFiles, ConvertingAgainChangesNothing) {
  for (const char* parent : {"ISO", "JIS", "ANSI", "ASME"}) {
    const std::string file = Write("a.QORDrwStandard", std::string("ParentStandard,") + parent + "\nTXTDatumMode,2\n");
    const std::string once = Convert(file);
    const std::string twice = Convert(once, QORDftStdXML, "again");
    // If both conversions failed, two empty texts would compare as equal.
    ASSERT_FALSE(twice.empty());
    EXPECT_TRUE(Read(once) == Read(twice)) << parent;
  }
}

TEST_F(StandardFiles, StopsAtATargetAndGoesOnFromThere) {
  const std::string file = Write("a.QORDrwStandard", "ParentStandard,ISO\n");
  const std::string whole = Read(Convert(file));
  // The targets lie on both sides of 110, from which on the file stores its version; the one for
  // 60 has to be recognised by its content. A step taken twice or left out after the stop would
  // make the result differ from the conversion in one go.
  for (const int target : {60, 110, 150, 210}) {
    const std::string part = Convert(file, QORDftStdKeyword, "part", target);
    EXPECT_EQ(Value(part, "Root.Version"), target < 110 ? "" : QORUnicodeString::FromNum(target));
    EXPECT_TRUE(Read(Convert(part, QORDftStdXML, "rest")) == whole) << target;
  }
}

TEST_F(StandardFiles, ReplacesTheInputOnlyByACompleteFile) {
  const std::string old = Convert(Write("a.QORDrwStandard", "ParentStandard,ISO\n"), QORDftStdKeyword, "same", 150);
  EXPECT_EQ(Convert(old, QORDftStdXML, "same"), old);
  EXPECT_EQ(Value(old, "Root.Version"), "280");

  QORDrwParseStandard converter(old);
  converter.Decode(QORDftStdXML);
  // The text only has to be there for Encode to clear. Convert cannot be used for this case,
  // because it would create the folder that has to be missing.
  QORString output = "before";
  QORDrwParseStandardUpgradeOptions options;
  converter.Encode(QORDftStdXML, (directory / "missing" / "folder").c_str(), output, options);
  EXPECT_EQ(output, "") << "it could not be saved";
}

TEST_F(StandardFiles, LeavesEverythingAloneWhenTheInputIsDamaged) {
  std::string noise(5000, '\0');
  std::mt19937 random(1);
  for (char& c : noise) c = static_cast<char>(random());
  std::string deep = "<std:node name=\"drafting\">";
  // So many open nodes would exhaust the stack of a reader that calls itself for each level
  // without a limit.
  for (int i = 0; i < 100000; ++i) deep += "<std:node name=\"n\">";
  const struct {
    const char* what;
    QORDftStandardServicesStdType kind;
    std::string text;
  } cases[] = {
      {"noise as keywords", QORDftStdKeyword, noise},
      {"noise as XML", QORDftStdXML, noise},
      {"empty", QORDftStdKeyword, ""},
      {"ends in a comment", QORDftStdKeyword, "ParentStandard,ISO\nBEGIN_COMMENT_BLOCK\n"},
      {"ends in a description", QORDftStdKeyword, "ParentStandard,ISO\nBEGIN_TOLERANCE\nTolName,A\n"},
      {"a description without end swallows a parameter", QORDftStdKeyword,
       "ParentStandard,ISO\nBEGIN_TOLERANCE\nTolName,A\nDIMLTail,3.5\n"
       "BEGIN_NUMERICAL_DISPLAY\nNDName,B\nEND_NUMERICAL_DISPLAY\n"},
      {"truncated XML", QORDftStdXML, "<std:node name=\"drafting\"><std:node name=\"General\">"},
      {"deep XML", QORDftStdXML, deep},
      {"entities", QORDftStdXML, "<!DOCTYPE a [<!ENTITY b \"c\">]><a>&b;</a>"},
  };
  // The output takes the name of the input with .xml, so damaged.in would become damaged.xml in
  // this folder. The file already there must survive all the failures.
  const std::string untouched = Write("damaged.xml", "as it was");
  for (const auto& each : cases) {
    const std::string input = Write("damaged.in", each.text);
    EXPECT_EQ(Convert(input, each.kind, "."), "") << each.what;
  }
  EXPECT_EQ(Convert((directory / "missing").string(), QORDftStdKeyword, "."), "");
  EXPECT_EQ(Read(untouched), "as it was");
}

TEST_F(StandardFiles, TakesADescriptionWithoutEndWhereNothingIsLost) {
  // In the refused case above a parameter stands inside the open description and would be lost;
  // here the next BEGIN_TOLERANCE follows directly on the values of the description.
  const std::string text = "ParentStandard,ISO\nBEGIN_TOLERANCE\nTolName,A\nTolType,2\n";
  EXPECT_NE(Convert(Write("a.QORDrwStandard", text + "BEGIN_TOLERANCE\nTolName,B\nEND_TOLERANCE\n")), "");
}

TEST_F(StandardFiles, ReadsAFirstKeywordBehindAByteOrderMark) {
  QORDrwParseStandard converter(Write("a.QORDrwStandard", "\xEF\xBB\xBFParentStandard,ANSI\nDIMLTail,3.5\n"));
  converter.Decode(QORDftStdKeyword);
  EXPECT_EQ(converter.GetParentStandard(), "ANSI");
}

TEST_F(StandardFiles, SayTheSameHoweverTheirLinesEnd) {
  // A lone "\r" has to end a line too, or the whole file would be one line.
  for (const char* end : {"\n", "\r\n", "\r"}) {
    const std::string text = std::string("ParentStandard,JIS") + end + "DIMLTail,3.5" + end + "SYMBArrowSide,4" + end;
    const std::string converted = Convert(Write("a.QORDrwStandard", text));
    EXPECT_EQ(Value(converted, "Root.Dimension.ParentStandard"), "JIS");
    EXPECT_EQ(Value(converted, "Root.Dimension.DIMLTail"), "3.5");
  }
}

// As many programs lay XML out.
TEST_F(StandardFiles, MayHaveTheirValuesOnLinesOfTheirOwn) {
  const std::string current = Convert(Write("a.QORDrwStandard", "ParentStandard,JIS\n")), content = Read(current);
  std::istringstream lines(content);
  std::string laidOut;
  // The line is added in the loop's own step, so continue still copies it unchanged.
  for (std::string line; std::getline(lines, line); laidOut += line + "\n") {
    const std::size_t close = line.find("</std:");
    // Strings stay on their line, except for the parent standard, because white space may belong
    // to a string.
    const bool hasValue = line.find("val") < close && line.find("<std:strval") == line.npos;
    if (close == line.npos || !(hasValue || line.find(">JIS<") != line.npos)) continue;
    // The later place is changed first, so that close is still right when it is used.
    line.insert(close, "\n  ");
    line.insert(line.find('>') + 1, "\n    ");
  }
  const std::string file = Write("b.xml", laidOut);
  QORDrwParseStandard converter(file);
  converter.Decode(QORDftStdXML);
  EXPECT_EQ(converter.GetVersion(), 280);
  EXPECT_TRUE(Read(Convert(file, QORDftStdXML, "again")) == content) << "nothing is added twice";
}

TEST_F(StandardFiles, DoNotKeepTheConverterBusy) {
  using Clock = std::chrono::steady_clock;
  const auto seconds = [&](int count) {
    const std::string file = Write("a.QORDrwStandard", "ParentStandard," + std::string(count, '<') + "\n");
    const auto start = Clock::now();
    QORDrwParseStandard(file).Decode(QORDftStdKeyword);
    return std::chrono::duration<double>(Clock::now() - start).count();
  };
  EXPECT_LT(seconds(800000), 2) << "it took minutes when the time grew with the square of the length";

  // Opening a pipe for reading waits until somebody opens it for writing, and here nobody does.
  // The child process has ten seconds: a reader that hangs is ended by the alarm signal and so
  // does not exit with 0.
  const std::string pipe = directory / "pipe.QORDrwStandard";
  ASSERT_EQ(::mkfifo(pipe.c_str(), 0600), 0);
  EXPECT_EXIT(
      {
        ::alarm(10);
        QORDrwParseStandard(pipe).Decode(QORDftStdKeyword);
        ::_exit(0);
      },
      testing::ExitedWithCode(0), "");
}

TEST_F(StandardFiles, LeaveOutControlCharacters) {
  // XML 1.0 allows no control characters below the space but tab, line feed and carriage return,
  // so the tab stays and the other two go.
  const std::string text = "ParentStandard,ISO\nBEGIN_TOLERANCE\nTolName,A\x01\x1F\tB\nEND_TOLERANCE\n";
  const std::string written = Read(Convert(Write("a.QORDrwStandard", text)));
  EXPECT_EQ(written.find("&#01;"), written.npos) << "no XML reader takes it";
  EXPECT_NE(written.find(">A\tB<"), written.npos);
}

TEST_F(StandardFiles, KeepStylesWithAPointInTheirName) {
  // Version 30 lies before the steps that rebuild roughness and sheet styles, so the names have to
  // pass through both.
  const std::string old =
      Convert(Write("a.QORDrwStandard", "ParentStandard,ISO\n"), QORDftStdKeyword, "out", /* target */ 30);
  QORAnnStandardXMLParser standard;
  ASSERT_EQ(standard.DecodeXML(old, 1), S_OK);
  constexpr const char* kinds[] = {"Root.Styles.RoughnessSymbol", "Root.Styles.Sheet"};
  for (const char* kind : kinds) {
    const StandardNode styles(standard.GetNodeWithPath(kind));
    const StandardNode mine(StandardNode(styles->GetDefaultNode())->Clone());
    mine->SetNodeName("Ra 3.2");
    styles->AddNode(mine.get(), -1);
  }
  // A path split at every point would look for "Ra 3" and then "2", and find no such style.
  standard.ChangeValueWithPath("Root.Styles.RoughnessSymbol.Ra 3.2.Font.Size:7");
  ASSERT_EQ(standard.SaveInFile(old), S_OK);
  const std::string written = Convert(old, QORDftStdXML, "again");
  EXPECT_EQ(Value(written, "Root.Styles.RoughnessSymbol.Ra 3.2.Font.Size"), "7");
  EXPECT_EQ(Value(written, "Root.Styles.Sheet.Ra 3.2.GenViewsPosMode"), "FixedCG");
}

TEST_F(StandardFiles, GiveAllStylesOfAKindANewDefault) {
  QORDrwParseStandard converter(Convert(Write("a.QORDrwStandard", "ParentStandard,ISO\n")));
  converter.Decode(QORDftStdXML);
  constexpr int ISO = 4, ANSI = 1;
  constexpr auto Real = QORAnnStandardXMLValue::Real;
  const auto change = [&](int standards, const char* from, const char* to) {
    return converter.ChangeStyleValue("Root.Styles.Text", "Font.Size", standards, Real, from, to);
  };
  // The result does not tell whether a value changed: the call for ANSI gives 1 and leaves the
  // 3.5, which the next call needs to find. The last call names no standard, gives 0 and changes
  // nothing, as the 7 in the file shows.
  EXPECT_EQ(change(ANSI, "3.5", "9"), 1) << "not meant";
  EXPECT_EQ(change(ISO, "3.5", "7"), 1);
  EXPECT_EQ(change(ISO, "3.5", "9"), 0) << "no longer the old default";
  EXPECT_EQ(change(0, "7", "9"), 0);
  QORDrwParseStandardUpgradeOptions options;
  const std::string file = directory / "changed.xml";
  ASSERT_EQ(converter.EncodeToVersion(-1, options, file.c_str()), S_OK);
  EXPECT_EQ(Value(file, "Root.Styles.Text.Default.Font.Size"), "7");
}

TEST_F(StandardFiles, ReportsWhatALegacyFileLacks) {
  testing::internal::CaptureStderr();
  QORDrwParseStandard(Write("a.QORDrwStandard", "DIMLTail,3.5\nSYMBReverseMode,1\n")).Check(QORDftStdKeyword);
  const std::string report = testing::internal::GetCapturedStderr();
  EXPECT_NE(report.find("Error: Parameter ParentStandard not valuated in Standard file"), report.npos);
  EXPECT_EQ(report.find("Parameter DIMLTail "), report.npos);
  EXPECT_EQ(report.find("Parameter SYMBReverseMode "), report.npos) << "not required";
  // The number counts the required parameters without DIMLTail, so it grows when another one
  // becomes required.
  EXPECT_NE(report.find("Result: 104 missing parameters in standard file"), report.npos) << report;
}

TEST_F(StandardFiles, InsertsLines) {
  QORUnicodeString text = "ad";
  // "ad" becomes "abcd", the null between the pieces being passed over. The next call adds a line
  // end at place 4, the end of the text. Places 9 and -1 lie outside it and change nothing.
  QORDrwParseStandard::InsertOutputLine(text, 1, "b", nullptr, "c", 0);
  QORDrwParseStandard::InsertOutputLine(text, 4, "", 1);
  QORDrwParseStandard::InsertOutputLine(text, 9, "x", 0);
  QORDrwParseStandard::InsertOutputLine(text, -1, "x", 0);
  EXPECT_EQ(text, "abcd\n");
}

}  // namespace
