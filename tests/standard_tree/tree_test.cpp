/*
 * Tests a tree of named nodes and typed values that is read from XML, edited and queried through
 * point-separated paths, and saved again. Most tests run on a fixture with an empty tree and a
 * scratch directory: they fill the tree by edit lines or by decoding, then compare the result as
 * XML text or read single values back. The outermost element is called Root in paths, whatever its
 * name attribute says. Refusal tests take the content beforehand and compare it afterwards, since
 * a failed call must leave the tree as it was. The last two tests use the static keyword and path
 * helpers and need no tree.
 */
#include "host/standard/tree.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "host/standard/services.h"

namespace {

namespace fs = std::filesystem;
using Tree = QORAnnStandardXMLParser;

// What stands inside the outermost element, without indentation.
std::string Content(const Tree& tree) {
  // The search for '>' starts at the first "<std:node", so an XML declaration ahead of it is
  // skipped and the content begins right after the outermost start tag.
  std::string text = tree.SaveInText().ConvertToChar(), content;
  const std::size_t start = text.find('>', text.find("<std:node")) + 1;
  const std::size_t end = text.rfind("</std:node>");
  // An outermost element without content is written self-closed and has no end tag, so its content
  // counts as empty.
  if (end == std::string::npos) return "";
  bool lineStart = true;
  for (char c : text.substr(start, end - start)) {
    // Drops line breaks and the spaces that lead a line, but keeps spaces further on. "\n  <a b>"
    // becomes "<a b>", so expected texts can be written without regard to layout.
    if (c != '\n' && !(lineStart && c == ' ')) content += c;
    lineStart = c == '\n' || (lineStart && c == ' ');
  }
  return content;
}

// The content goes in as raw XML without escaping, which lets tests pass broken markup too.
std::string Document(const std::string& content) { return "<std:node name=\"drafting\">" + content + "</std:node>"; }

// Binary mode keeps the bytes as they are on disk, so the result can be compared exactly. A file
// that can't be opened reads as an empty string.
std::string Read(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

// Each test gets a new fixture, thus an empty tree and a fresh folder. The process id in the name
// keeps test processes that run at the same time apart.
struct StandardTree : testing::Test {
  StandardTree() {
    folder = fs::temp_directory_path() / ("standard_tree_" + std::to_string(getpid()));
    fs::create_directories(folder);
  }
  ~StandardTree() override { fs::remove_all(folder); }

  Tree tree;
  fs::path folder;
};

// The edits run in order on one tree and build on each other, so moving a line changes the
// expected text. A line ends in a position: 0 appends and 1 stands before the first, which is how
// Styles, added after General with position 1, comes out ahead of it.
TEST_F(StandardTree, EditLinesBuildEveryKindOfContent) {
  struct {
    char operation;  // n node, v value, c change, d delete
    const char* line;
    // For nodes added under Root, 0 makes a plain node and 1 a typeval. For values, 1 wraps a
    // named value in a node of that name when the parent is a plain node, as with Colour, while -1
    // puts it straight into the parent. Where two motifs exist, 0 reaches the last and 1 the
    // first.
    int mode;
  } const edits[] = {
      {'n', "Enum:YesNo:0", 0},
      {'v', "Enum.YesNo::string:No:0", 1},
      {'v', "Enum.YesNo::string:Perhaps:0", 1},
      {'v', "Enum.YesNo::string:Yes:1,", 1},  // before the first
      {'n', "TypeDef:motifs:0", 1},
      {'v', "TypeDef.motifs:File name:string:c:\\image.jpeg:0,", 1},
      {'n', "Root:General:4", 0},  // beyond the end: appended
      {'n', "Root:Styles:1", 0},
      {'v', "Root.General:Colour:color:0 128 255:0", 1},
      {'v', "Root.General:Update:enum.YesNo:Yes:1", 1},
      {'v', "Root.General:Update:enum.YesNo:No:0", 1},  // there already
      {'v', "Root.General::float.m.0.0:1.0:0", -1},
      {'n', "Root.General:Frames:0", 0},
      {'n', "Root.General.Frames:motifs:0", 1},
      {'v', "Root.General.Frames.motifs:Name:string:first:0", -1},
      {'n', "Root.General.Frames:motifs:0", 1},
      {'v', "Root.General.Frames.motifs:Name:string::0", 0},
      {'v', "Root.General.Frames.motifs:Pos:int:7:0", 1},  // mode 1: into the first
      {'c', "Root.General.Frames.motifs:Name:1: one", 0},
      {'c', "Root.General.Colour:9 9 9", 0},
      {'n', "Root:Passing:0", 0},
      {'d', "Root.Passing", 0},
  };
  for (const auto& [operation, line, mode] : edits) {
    const HRESULT result = operation == 'n'   ? tree.AddNodeWithPath(line, mode)
                           : operation == 'v' ? tree.AddValueWithPath(line, mode)
                           : operation == 'c' ? tree.ChangeValueWithPath(line)
                                              : tree.DeleteNodeWithPath(line);
    // SUCCEEDED also accepts S_FALSE, so adding Update a second time may report that nothing was
    // done. The expected text shows that its first value, Yes, stays.
    EXPECT_TRUE(SUCCEEDED(result)) << line;
  }
  // Texts may hold colons themselves: "c:\image.jpeg" and "1: one" arrive whole, so a line can't
  // simply be cut at each colon.
  EXPECT_EQ(Content(tree),
            "<std:enumdef name=\"YesNo\">"
            "<std:strval>Yes</std:strval><std:strval>No</std:strval><std:strval>Perhaps</std:strval>"
            "</std:enumdef>"
            "<std:typedef name=\"motifs\"><std:strval name=\"File name\">c:\\image.jpeg</std:strval></std:typedef>"
            "<std:node name=\"Styles\" />"
            "<std:node name=\"General\">"
            "<std:floatval type=\"float.m.0.0\">1.0</std:floatval>"
            "<std:node name=\"Update\"><std:enumval name=\"YesNo\" type=\"enum.YesNo\">Yes</std:enumval></std:node>"
            "<std:node name=\"Colour\"><std:intval type=\"color\">9 9 9</std:intval></std:node>"
            "<std:node name=\"Frames\">"
            "<std:typeval name=\"motifs\">"
            "<std:strval name=\"Name\">1: one</std:strval><std:intval name=\"Pos\">7</std:intval></std:typeval>"
            "<std:typeval name=\"motifs\"><std:strval name=\"Name\" /></std:typeval>"
            "</std:node></std:node>");
}

TEST_F(StandardTree, RefusesMalformedLinesAndMissingParents) {
  tree.AddNodeWithPath("Root:Styles:0", 0);
  // Mode 1 puts the number into a node Size under Styles. Styles therefore holds no value of its
  // own, which is why "Root.Styles:2" has to fail further down.
  tree.AddValueWithPath("Root.Styles:Size:float:3.5:0", 1);
  const std::string before = Content(tree);
  for (const char* line :
       {"", ":", "::", "Root", "Root:", "Root:Name", "Root::0", "Root:Name:x", "Root:Name:-1", "Root:Name:99999999999",
        "Root:a.b:0", "Root:a:b:0", "Rood:Name:0", "Root.Missing:Name:0", ".:Name:0", "Root..Styles:Name:0"}) {
    // Both modes must refuse the same lines. Among them are a name with a point, since points
    // separate path steps, and 99999999999, which is beyond a 32-bit int.
    EXPECT_TRUE(FAILED(tree.AddNodeWithPath(line, 0))) << line;
    EXPECT_TRUE(FAILED(tree.AddNodeWithPath(line, 1))) << line;
  }
  for (const char* line : {"", ":::::", "Root.Styles:Name:string", "Root.Styles:Name:string:text", "Root.Styles:Name:5",
                           "Root.Styles:Name:text:a:0", "Root.Styles:Name::a:0", "Root.Missing:Name:string:a:0"}) {
    EXPECT_TRUE(FAILED(tree.AddValueWithPath(line, 1))) << line;
  }
  for (const char* line : {"", "Root.Styles.Size", "Root.Styles:2", "Root.Styles.Missing:2", "Root.Styles:Missing:2"}) {
    EXPECT_TRUE(FAILED(tree.ChangeValueWithPath(line))) << line;
  }
  // Root itself can't be deleted, nor can a path whose last step is missing even though the steps
  // before it exist.
  for (const char* path : {"", "Root", "Root.Missing", "Root.Styles.Size.Missing", "Rood.Styles"}) {
    EXPECT_TRUE(FAILED(tree.DeleteNodeWithPath(path))) << path;
  }
  EXPECT_EQ(Content(tree), before);
}

TEST_F(StandardTree, ReadsValuesAndNodesByPath) {
  // The second argument says what the first one is: 0 for the XML text itself, 1 for the path of a
  // file.
  ASSERT_EQ(
      tree.DecodeXML(Document("<std:node name='Styles'><std:node name='Text'>"
                              "<std:node name='Frame'><std:enumval name='Frame' type='enum.Frame'>None</std:enumval>"
                              "<std:node name='FrameName'><std:strval>own</std:strval></std:node></std:node>"
                              "<std:typeval name='Angle'><std:floatval name='Value'>30</std:floatval></std:typeval>"
                              "<std:node name='Twice'><std:intval>1</std:intval></std:node>"
                              "<std:node name='Twice'><std:intval>2</std:intval></std:node>"
                              "</std:node></std:node>")
                         .c_str(),
                     0),
      S_OK);
  // A path may stop at a node and yield its value, or go on to the value's own name, so Frame and
  // Frame.Frame both give "None". Of two nodes with the same name the first answers. A missing
  // path and a node without a value of its own both give an empty string, so the result doesn't
  // tell them apart.
  const std::pair<const char*, const char*> values[] = {
      {"Root.Styles.Text.Frame", "None"},
      {"Root.Styles.Text.Frame.Frame", "None"},
      {"Root.Styles.Text.Angle.Value", "30"},
      {"Root.Styles.Text.Frame.FrameName", "own"},
      {"Root.Styles.Text.Twice", "1"},
      {"Root.Styles.Text.Angle", ""},
      {"Root.Styles.Text", ""},
      {"Root.Styles.Missing.Frame", ""},
  };
  for (const auto& [path, text] : values) EXPECT_EQ(tree.GetValueWithPath(path), text) << path;

  const StandardNode styles(tree.GetNodeWithPath("Root.Styles"));
  ASSERT_TRUE(styles);
  // Paths asked of a node start below it, without Root. The index -1 picks the last of the nodes
  // with that name, here the Twice that holds 2.
  const StandardNode last(styles->GetNodeWithPath("Text.Twice", -1)), text(styles->GetDefaultNode());
  EXPECT_EQ(StandardValue(last->GetValue(0))->GetValue(), "2");
  EXPECT_EQ(text->GetNodeName(), "Text");
  // Styles has one child, so 0 is the sole valid index; -1 doesn't mean the last one here, unlike
  // in GetNodeWithPath.
  EXPECT_EQ(styles->GetNode(-1), nullptr);
  EXPECT_EQ(styles->GetNode(1), nullptr);
  EXPECT_EQ(tree.GetNodeWithPath("Root.Styles.Text.Missing"), nullptr);
}

TEST_F(StandardTree, NodesOutliveTheTreeAndCopiesAreIndependent) {
  // Declared outside the block so that both handles are still held after the tree has been
  // destroyed.
  StandardNode style, copy;
  {
    Tree short_lived;
    short_lived.AddNodeWithPath("Root:Default:0", 0);
    short_lived.AddValueWithPath("Root.Default:Size:color:1 2 3:0", 1);
    style.reset(short_lived.GetNodeWithPath("Root.Default"));
    copy.reset(style->Clone());
    copy->SetNodeName("TED");
    const StandardNode root(short_lived.GetNodeWithPath("Root"));
    // The tree takes the node itself and not a copy of it. That is why the change made through
    // Root.TED.Size below is seen through the handle afterwards.
    EXPECT_EQ(root->AddNode(copy.get(), 0), S_OK);
    EXPECT_TRUE(FAILED(copy->AddNode(root.get(), -1)));  // would hold itself
    EXPECT_TRUE(FAILED(root->AddNode(root.get(), -1)));
    short_lived.ChangeValueWithPath("Root.TED.Size:4 5 6");
    // Root has two children at this point, so index 1 is the last. After the deletion just index 0
    // is left, and the same call fails.
    EXPECT_EQ(root->DeleteSubNode(1), S_OK);
    EXPECT_TRUE(FAILED(root->DeleteSubNode(1)));
  }
  // Read after the tree is gone. The original still has "1 2 3" while the clone has "4 5 6", so
  // Clone must copy the nodes and values below it as well.
  const StandardValue old(StandardNode(style->GetNode(0))->GetValue(0)),
      changed(StandardNode(copy->GetNode(0))->GetValue(0));
  EXPECT_EQ(old->GetValue(), "1 2 3");
  EXPECT_EQ(changed->GetValue(), "4 5 6");
  EXPECT_EQ(changed->GetDeclaredType(), "color");

  // Position 0 puts Bold ahead of the existing Size, so it is found at index 0. The enumeration is
  // named "YesNo" here, and the value declares its type with the prefix, as "enum.YesNo".
  EXPECT_EQ(copy->AddNodeWithValue("Bold", QORAnnStandardXMLValue::Enumeration, "No", "YesNo", 0), 1);
  const StandardNode bold(copy->GetNode(0));
  EXPECT_EQ(bold->GetNodeName(), "Bold");
  EXPECT_EQ(StandardValue(bold->GetValueByName("YesNo"))->GetDeclaredType(), "enum.YesNo");
}

// Each name is the beginning of the next and holds the separator of paths, so a lookup that cut at
// points or took the first matching beginning would end in the wrong node.
TEST_F(StandardTree, FindsNamesThatHoldPoints) {
  tree.AddNodeWithPath("Root:Styles:0", 0);
  const StandardNode styles(tree.GetNodeWithPath("Root.Styles"));
  for (const char* name : {"Ra 3", "Ra 3.2", "Ra 3.2.1"}) {
    // Built directly because AddNodeWithPath refuses names that hold a point.
    const StandardNode style(new QORAnnStandardXMLNode(QORAnnStandardXMLNode::Plain, name));
    styles->AddNode(style.get(), -1);
    EXPECT_EQ(style->AddValueOfType("Name", "string", name, -1), S_OK);
    // A second value of the same name is not added and gives S_FALSE, which still counts as
    // success. The lookups below find the first text.
    EXPECT_EQ(style->AddValueOfType("Name", "string", "another", -1), S_FALSE);
  }
  for (const char* name : {"Ra 3", "Ra 3.2", "Ra 3.2.1"}) {
    const QORUnicodeString path = QORUnicodeString("Root.Styles.") + name;
    EXPECT_EQ(tree.GetValueWithPath(path + ".Name"), name);
    EXPECT_EQ(StandardNode(tree.GetNodeWithPath(path))->GetNodeName(), name);
  }
  // Taking out the middle name must not touch the longer one that begins with it.
  EXPECT_EQ(tree.DeleteNodeWithPath("Root.Styles.Ra 3.2"), S_OK);
  EXPECT_EQ(styles->GetNumOfNode(), 2);
  EXPECT_EQ(tree.GetValueWithPath("Root.Styles.Ra 3.2.1.Name"), "Ra 3.2.1");
}

TEST_F(StandardTree, TextsSurviveAFileAsTheyAre) {
  const QORUnicodeString texts[] = {"",
                                    " ",
                                    "  two  ",
                                    "line\nline\n",
                                    "tab\ttab",
                                    "a < b & c > \"d\" 'e'",
                                    "]]>",
                                    "&lt; &#65; &unknown;",
                                    u"\u00b0 \u2300 \u6587 \U0001F4D0",
                                    "5.0:0,"};
  tree.AddNodeWithPath("Root:Texts & <names>:0", 0);
  for (const QORUnicodeString& text : texts) {
    // Mode -1 without a name puts each text straight into the node, in order, so value i can be
    // compared with texts[i]. The text "5.0:0," looks like the end of an edit line itself and must
    // still come through whole.
    tree.AddValueWithPath("Root.Texts & <names>::string:" + text + ":0", -1);
  }
  const std::string path = folder / "texts.xml";
  ASSERT_EQ(tree.SaveInFile(path), S_OK);
  Tree read;
  ASSERT_EQ(read.DecodeXML(path, 1), S_OK);
  const StandardNode node(read.GetNodeWithPath("Root.Texts & <names>"));
  ASSERT_TRUE(node);
  // Stops the test if the count differs, as an empty or blank text that got lost would shift the
  // ones after it.
  ASSERT_EQ(node->GetNumOfValue(), static_cast<int>(std::size(texts)));
  for (int i = 0; i < node->GetNumOfValue(); ++i)
    EXPECT_EQ(StandardValue(node->GetValue(i))->GetValue(), texts[i]) << i;
  EXPECT_EQ(read.SaveInText(), tree.SaveInText());
}

TEST_F(StandardTree, RefusesDamagedFilesAndKeepsItsContent) {
  tree.AddNodeWithPath("Root:Kept:0", 0);
  const std::string before = Content(tree);
  // Puts the given number of nodes inside the outermost one, so nested(63) is 64 levels deep and
  // nested(64) is 65.
  const auto nested = [](int depth) {
    std::string text = "<std:node name='drafting'>";
    for (int i = 0; i < depth; ++i) text += "<std:node name='n'>";
    for (int i = 0; i < depth; ++i) text += "</std:node>";
    return text + "</std:node>";
  };
  // Strings with a zero byte are given an explicit length, because a plain literal would end at
  // that byte.
  const std::string damaged[] = {
      "",
      "no XML at all",
      "<html></html>",
      "<std:node name='drafting'><std:node name='Cut'>",
      Document("<std:node />"),
      Document("<std:unknown name='a' />"),
      Document("<std:intval><std:node name='a' /></std:intval>"),
      Document("<std:intval type='string'>a</std:intval>"),
      Document("<std:enumval>a</std:enumval>"),
      Document("<std:node name='a'><std:typedef name='b' /></std:node>"),
      Document("loose text"),
      Document("") + "loose text",
      Document("") + Document(""),
      Document("") + std::string("\0<", 2),
      Document(std::string("<std:node name='a'>\0\xff\xfe</std:node>", 30)),
      nested(64),
      nested(200000),
  };
  const fs::path path = folder / "damaged.xml";
  for (const std::string& text : damaged) {
    // Each text is tried both as a file and as direct input, since both ways must refuse it. The
    // messages are cut to 80 characters because the deepest text runs to millions.
    std::ofstream(path, std::ios::binary) << text;
    EXPECT_TRUE(FAILED(tree.DecodeXML(path.c_str(), 1))) << text.substr(0, 80);
    EXPECT_TRUE(FAILED(tree.DecodeXML(text, 0))) << text.substr(0, 80);
  }
  std::ofstream(path) << Document("");
  // The file begins with a valid document and is stretched with zero bytes to 67108865 bytes, one
  // more than 64 MiB.
  fs::resize_file(path, (64 << 20) + 1);
  // /dev/zero never ends, so a reader that waited for the end of the file would not return.
  for (const fs::path& unreadable : {path, folder, folder / "missing.xml", fs::path("/dev/zero"), fs::path()}) {
    EXPECT_TRUE(FAILED(tree.DecodeXML(unreadable.c_str(), 1))) << unreadable;
  }
  EXPECT_EQ(Content(tree), before);
  // Stands after the comparison because a successful decode replaces the content. 64 levels are
  // still accepted, one more is not.
  EXPECT_EQ(tree.DecodeXML(nested(63), 0), S_OK);
}

// Left as they are, they would be saved as texts.
TEST_F(StandardTree, RefusesTextsThatStandElsewhere) {
  std::ofstream(folder / "secret.txt") << "secret";
  // Declares one entity that refers to a file and one with its text in place. The declarations
  // alone do no harm to a document, as the last decode here shows; a reference to either in a
  // value makes it fail.
  const std::string types =
      "<!DOCTYPE a [<!ENTITY b SYSTEM \"file://" + (folder / "secret.txt").string() + "\"><!ENTITY c \"cc\">]>";
  for (const char* entity : {"&b;", "&c;"}) {
    EXPECT_TRUE(
        FAILED(tree.DecodeXML(types + Document(std::string("<std:strval name='v'>") + entity + "</std:strval>"), 0)));
    EXPECT_STRNE(tree.GetProblem(), "");
  }
  const char* plain = "<std:strval name='v'>R&amp;D &#8960;5 &lt; 3 & more<![CDATA[&c;]]></std:strval><!-- &b; -->";
  ASSERT_EQ(tree.DecodeXML(types + Document(plain), 0), S_OK);
  EXPECT_EQ(tree.GetValueWithPath("Root.v"), "R&D \u23005 < 3 & more&c;");
  // A successful decode also clears the problem left by the failed ones before it.
  EXPECT_STREQ(tree.GetProblem(), "");
}

TEST_F(StandardTree, ReadsNamesInTheirOwnEncodingOrNotAtAll) {
  // Makes little-endian UTF-16 with its byte order mark by putting a zero byte after each
  // character, which is correct for ASCII alone.
  const auto wide = [](const std::string& text) {
    std::string bytes = "\xFF\xFE";
    for (const char c : text) bytes += {c, '\0'};
    return bytes;
  };
  // A null in the last field means that the file must be refused. Some rows hold bytes outside the
  // strict form of the declared encoding: 0x96 and 0x80 under ISO-8859-1 are read as the dash and
  // the euro sign they are in windows-1252.
  const struct {
    const char *encoding, *written, *read;
  } cases[] = {{"UTF-8", "D\xC3\xBCse", "D\xC3\xBCse"},
               {"ISO-8859-1", "D\xFCse", "D\xC3\xBCse"},
               {"windows-1252", "D\xFCse \x80", "D\xC3\xBCse \xE2\x82\xAC"},
               {"Shift_JIS", "\x90\x7D\x96\xCA", "\xE5\x9B\xB3\xE9\x9D\xA2"},
               // As editors write them: a company's abbreviation, a path, a dash.
               {"Shift_JIS", "\x87\x8A\x8E\x52 c:\\a~", "\u3231\u5C71 c:\\a~"},
               {"EUC-KR", "\x8C\x63", "\uB620"},
               {"GB2312", "\xE9\x46", "\u9555"},
               {"ISO-8859-1", "D\xFCse \x96 \x80", "D\u00FCse \u2013 \u20AC"},
               {"UTF-16", "Ra", "Ra"},
               {"Shift_JIS", "\x90", nullptr},  // half a character
               {"unheard-of", "Ra", nullptr}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.encoding);
    std::string text = std::string("<?xml version=\"1.0\" encoding=\"") + each.encoding + "\"?>" +
                       Document(std::string("<std:strval name='Name'>") + each.written + "</std:strval>");
    // The whole document is converted, declaration included, as a file can't change its encoding
    // midway.
    if (std::string_view(each.encoding) == "UTF-16") text = wide(text);
    std::ofstream(folder / "names.xml", std::ios::binary) << text;
    const bool isRead = SUCCEEDED(tree.DecodeXML((folder / "names.xml").c_str(), 1));
    // STREQ takes two nulls as equal and a null and a text as different, so this one check covers
    // refusal as well as the text read.
    EXPECT_STREQ(isRead ? tree.GetValueWithPath("Root.Name").ConvertToChar() : nullptr, each.read);
  }
}

TEST_F(StandardTree, ReplacesAFileOnlyByACompleteOne) {
  const fs::path path = folder / "ISO.xml", link = folder / "link.xml";
  std::ofstream(path) << Document("<std:intval name='Version'>70</std:intval>");
  fs::permissions(path, fs::perms::owner_read | fs::perms::owner_write);
  // The target is relative and is resolved from the folder of the link.
  fs::create_symlink("ISO.xml", link);
  ASSERT_EQ(tree.DecodeXML(link.c_str(), 1), S_OK);
  tree.ChangeValueWithPath("Root.Version:80");
  // Saving through the link must change the file it points to. The link stays a link, and the file
  // keeps its permissions of read and write for the owner.
  EXPECT_EQ(tree.SaveInFile(link.c_str()), S_OK);
  EXPECT_TRUE(fs::is_symlink(link));
  EXPECT_EQ(Read(path), tree.SaveInText().ConvertToChar());
  EXPECT_EQ(fs::status(path).permissions(), fs::perms::owner_read | fs::perms::owner_write);

  // A leftover of this name must neither block the next save nor survive it; the count of files at
  // the end would show it.
  std::ofstream(folder / ".ISO.xml.saving") << "what a killed run left";
  EXPECT_EQ(tree.SaveInFile(path.c_str()), S_OK);
  EXPECT_EQ(Read(path), tree.SaveInText().ConvertToChar());

  EXPECT_TRUE(FAILED(tree.SaveInFile("")));
  EXPECT_TRUE(FAILED(tree.SaveInFile((folder / "missing" / "ISO.xml").c_str())));
  EXPECT_TRUE(FAILED(tree.SaveInFile(folder.c_str())));
  // On Linux each write to /dev/full fails for lack of space, so this covers a save that breaks
  // off after the file was opened.
  EXPECT_TRUE(FAILED(tree.SaveInFile("/dev/full")));
  // ISO.xml and its link are the two entries. The iterator also lists names that begin with a
  // point, so a leftover temporary file would be counted.
  EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 2);  // nothing is left lying about
}

// A positive stored Version wins over the names present: BlankProp alone would give 100, but 280
// is stored. With -3 or a text stored, the names decide again, giving 2 for Frames and 1 where
// nothing is recognized. Of several known names the one for the latest version counts, so Frames
// with Styles gives 30.
TEST_F(StandardTree, TellsTheVersionOfContentThatStoresNone) {
  const std::pair<const char*, int> versions[] = {
      {"<std:node name='Dimension' />", 1},
      {"<std:node name='Frames' />", 2},
      {"<std:node name='Frames' /><std:node name='Styles' />", 30},
      {"<std:node name='Styles' /><std:enumdef name='AuthorizedMode' />", 40},
      {"<std:node name='EngineeringSymbols' /><std:node name='ViewsSet' />", 90},
      {"<std:enumdef name='BlankProp' /><std:node name='EngineeringSymbols' />", 100},
      {"<std:enumdef name='BlankProp' /><std:node name='Version'><std:intval>280</std:intval></std:node>", 280},
      {"<std:node name='Frames' /><std:node name='Version'><std:intval>-3</std:intval></std:node>", 2},
      {"<std:node name='Version'><std:strval>new</std:strval></std:node>", 1},
  };
  for (const auto& [content, version] : versions) {
    // Stops at a failed decode, since the version would otherwise be that of the previous content.
    ASSERT_EQ(tree.DecodeXML(Document(content), 0), S_OK) << content;
    EXPECT_EQ(tree.GetVersion(), version) << content;
  }
}

TEST(StandardServices, KeywordsKeepTheRowsOfTheirTable) {
  // Asked before the keyword is added, because an unknown keyword has to give -1.
  const int first = QORDftStandardServices::GetIndexFromKeyword("TestFirst");
  EXPECT_EQ(first, -1);
  QORDftStandardServices::AddKeyword("TestFirst", "Alias");
  QORDftStandardServices::AddKeyword("TestSecond", "");
  // Rows are numbered in the order they were added, so the second keyword follows the first
  // directly, wherever in the table that is.
  EXPECT_EQ(QORDftStandardServices::GetIndexFromKeyword("TestSecond"),
            QORDftStandardServices::GetIndexFromKeyword("TestFirst") + 1);
  EXPECT_EQ(QORDftStandardServices::GetParamFromKeyword("TestFirst"), "Alias");
  // Keywords are compared with regard to case, and one that isn't found gives an empty parameter.
  EXPECT_EQ(QORDftStandardServices::GetParamFromKeyword("testfirst"), "");
}

// The last point divides a path: "Styles.Text.Default" gives "Styles.Text" and "Default". Without
// a point there is no father, and the whole text is the name.
TEST(StandardServices, PathsHaveFathersAndSingleNames) {
  EXPECT_EQ(QORDftStandardServices::GetFatherNode("Styles.Text.Default"), "Styles.Text");
  EXPECT_EQ(QORDftStandardServices::GetAttributeSingleName("Styles.Text.Default"), "Default");
  EXPECT_EQ(QORDftStandardServices::GetFatherNode("Styles"), "");
  EXPECT_EQ(QORDftStandardServices::GetAttributeSingleName("Styles"), "Styles");
}

}  // namespace
