// The values of a drawing's standard: paths, elements, records, enumerations.
#include "host/standard/values.h"

#include <gtest/gtest.h>
#include <malloc.h>

#include <cmath>

#include "host/features/undo.h"
#include "host/standard/manager.h"
#include "host/standard/tree.h"

// Being weak, the symbol has a null address unless the program is linked with a sanitizer that
// defines it. It must be tested before it is called.
extern "C" __attribute__((weak)) std::size_t __sanitizer_get_current_allocated_bytes();

namespace {

// Fills the tree of a drawing with an enumeration, a record type, single values, a list of texts
// and two records, then reads and writes it through the service. In the tree the content stands
// below "Root", in the service's paths below "Standard:" and the name of the standard. That name
// is ANSI here although no standard feature has been made yet.
class StandardValueService : public testing::Test {
 protected:
  StandardValueService() {
    document->AddContainer(drawing);
    QORAnnStandardXMLParser& tree = *QORGetStandardTree(drawing);
    // A line names the parent before the first colon and the new node after it, so a parent must
    // come before its children: General before its Fonts.
    for (const char* line :
         {"Enum:YesNo:0", "TypeDef:FrameDef:0", "Root:General:0", "Root.General:Fonts:0", "Root:Frames:0"})
      EXPECT_EQ(S_OK, tree.AddNodeWithPath(line, 0)) << line;
    // Values without a name, as in "Fonts::string", become the elements of a list. Unsigned,
    // Damaged and Large hold numbers at or beyond the limits of an int, or none at all, for the
    // tests of reading.
    for (const char* line :
         {"Enum.YesNo::string:No:0", "Enum.YesNo::string:Yes:0", "TypeDef.FrameDef:Name:string:XXX:0",
          "TypeDef.FrameDef:Height:float:1.5:0", "Root.General:Count:int:7:0", "Root.General:Unsigned:int:4294967295:0",
          "Root.General:Gap:float:2.50:0", "Root.General:Line:color:10 20 30:0", "Root.General:Show:enum.YesNo:No:0",
          "Root.General:Damaged:int:many:0", "Root.General:Large:int:5000000000:0", "Root.General.Fonts::string:SSS1:0",
          "Root.General.Fonts::string:Monos:0"})
      EXPECT_EQ(S_OK, tree.AddValueWithPath(line, 1)) << line;
    // Both records have the same path, Root.Frames.FrameDef. The place -1 picks the last of them,
    // so each name lands in the record that was just added, and the height after the loop in the
    // second.
    for (const char* name : {"First", "Second"}) {
      tree.AddNodeWithPath("Root.Frames:FrameDef:0", 1);
      tree.AddValueWithPath(QORUnicodeString("Root.Frames.FrameDef:Name:string:") + name + ":0", -1);
    }
    tree.AddValueWithPath("Root.Frames.FrameDef:Height:float:4:0", -1);  // the first frame lacks it

    QORBaseUnknown_var service;
    QORGetStandardValueService(drawing, service.Receive());
    values = service;
  }
  // Makes the standard feature if there is none yet. From then on the paths must begin with this
  // name, and those made by Path() fail unless it is "ANSI".
  void Rename(const char* name) const {
    const QORISpecObject_var standard = QORGetStandardFeature(drawing, QORIfMissing::Make);
    standard->AddAttribute("StandardName", tk_string, sp_NEUTRAL)->SetString(name);
  }
  static QORUnicodeString Path(const char* path) { return QORUnicodeString("Standard:ANSI.") + path; }
  // Elements count from 1. The start value of -99 stands in none of the values, so a call that
  // reports success without writing a result is noticed.
  int Integer(const char* path, int k = 1) const {
    int value = -99;
    EXPECT_EQ(S_OK, values->GetInteger(Path(path), k, value)) << path;
    return value;
  }
  double Real(const char* path, int k = 1) const {
    double value = -99;
    EXPECT_EQ(S_OK, values->GetReal(Path(path), k, value)) << path;
    return value;
  }
  std::string Text(const char* path, int k = 1) const {
    QORUnicodeString value;
    EXPECT_EQ(S_OK, values->GetText(Path(path), k, value)) << path;
    return value.ConvertToChar();
  }

  QORDocument* const document = QORDocument::Create("QORDrawing", "Values");
  const QORIContainer_var drawing = QORIContainer_var::Adopt(new QORFeatureContainer("QORDrwCont", document));
  QORIStandardValue_var values;
};

// A record list counts its records, a colour its three parts, a plain node nothing. A field of a
// record, such as Frames.Name, counts 1 although there are two records; which record is meant is
// said by the element number on reading.
TEST_F(StandardValueService, TellsWhatStandsAtAPath) {
  const struct {
    const char* path;
    int kind, count;
  } cases[] = {
      {"General", QORStandardNode, 0},       {"General.Count", QORStandardInteger, 1},
      {"General.Gap", QORStandardReal, 1},   {"General.Line", QORStandardColor, 3},
      {"General.Show", QORStandardItem, 1},  {"General.Fonts", QORStandardText, 2},
      {"Frames", QORStandardRecordList, 2},  {"Frames.Name", QORStandardText, 1},
      {"Frames.Height", QORStandardReal, 1},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.path);
    int kind = -1, count = -1;
    EXPECT_EQ(S_OK, values->GetValueKind(Path(expected.path), kind));
    EXPECT_EQ(expected.kind, kind);
    EXPECT_EQ(S_OK, values->GetValueCount(Path(expected.path), count));
    EXPECT_EQ(expected.count, count);
    EXPECT_EQ(S_OK, values->GetStatus(Path(expected.path)));
    // Only the record list has an element kind. Two texts, as in General.Fonts, don't make a list
    // in this sense, and the call fails for them.
    const bool isList = expected.kind == QORStandardRecordList;
    EXPECT_EQ(isList ? S_OK : E_FAIL, values->GetListElementKind(Path(expected.path), kind));
  }
  // "General.Count.Deeper" goes on below a value, and the empty one leaves a path that ends in a
  // dot.
  for (const char* missing : {"Nothing", "General.Nothing", "Frames.Nothing", "General.Count.Deeper", ""})
    EXPECT_EQ(E_FAIL, values->GetStatus(Path(missing))) << missing;
}

// The name of a standard may itself contain dots, which also part the steps of a path. The root
// must thus be matched against the whole name, in which each dot may be written as a bar, even if
// only some of them are.
TEST_F(StandardValueService, AcceptsTheThreeFormsOfARoot) {
  Rename("ACME.Metal.V2");
  int value;
  for (const char* root : {"Standard:ACME.Metal.V2", "Standard:ACME|Metal|V2", "Standard:ACME|Metal.V2"})
    EXPECT_EQ(S_OK, values->GetInteger(QORUnicodeString(root) + ".General.Count", 1, value)) << root;
  // V20 begins with the right name but goes on with a figure instead of a dot. A mere comparison
  // of beginnings would accept it. "ACME.Metal.V2" lacks the prefix "Standard:".
  for (const char* other : {"Standard:ACME", "Standard:ISO", "ACME.Metal.V2", "Standard:ACME.Metal.V20"})
    EXPECT_EQ(E_FAIL, values->GetInteger(QORUnicodeString(other) + ".General.Count", 1, value)) << other;
}

TEST_F(StandardValueService, ReadsElementsByTypeAndPlace) {
  EXPECT_EQ(7, Integer("General.Count"));
  // 4294967295 fits into 32 bits and comes back as the int with the same bits, -1. The 5000000000
  // of General.Large needs more than 32 bits and is refused below.
  EXPECT_EQ(-1, Integer("General.Unsigned"));
  // An integer may be read as a real, but not the other way round: asking for 2.50 as an integer
  // fails below.
  EXPECT_EQ(7.0, Real("General.Count"));
  EXPECT_EQ(2.5, Real("General.Gap"));
  EXPECT_EQ(20, Integer("General.Line", 2));
  EXPECT_EQ("No", Text("General.Show"));
  EXPECT_EQ("Monos", Text("General.Fonts", 2));
  // Gets all elements at once, without a length being passed, so the array must have room for as
  // many as GetValueCount tells, three for a colour.
  int colors[3];
  EXPECT_EQ(S_OK, values->GetIntegers(Path("General.Line"), colors));
  EXPECT_EQ(30, colors[2]);

  // All three start at 5 and are checked at the end: a failed read must not touch the caller's
  // variable.
  int integer = 5;
  double real = 5;
  QORUnicodeString text = "5";
  EXPECT_EQ(E_FAIL, values->GetInteger(Path("General.Gap"), 1, integer));
  EXPECT_EQ(E_FAIL, values->GetInteger(Path("General.Damaged"), 1, integer));
  EXPECT_EQ(E_FAIL, values->GetInteger(Path("General.Large"), 1, integer));
  EXPECT_EQ(E_FAIL, values->GetReal(Path("General.Show"), 1, real));
  EXPECT_EQ(E_FAIL, values->GetText(Path("General.Count"), 1, text));
  EXPECT_EQ(E_FAIL, values->GetIntegers(Path("General"), &integer));
  // The list has two texts, so 0 and 3 are the nearest numbers outside it.
  for (const int outside : {0, 3}) EXPECT_EQ(E_FAIL, values->GetText(Path("General.Fonts"), outside, text));
  EXPECT_EQ(5, integer);
  EXPECT_EQ(5, real);
  EXPECT_TRUE(text == "5");
}

TEST_F(StandardValueService, ReadsRecordsByFieldWithTheDefaultsOfTheirType) {
  EXPECT_EQ("Second", Text("Frames.Name", 2));
  // The first record has no height of its own, so the 1.5 of the type FrameDef shows through. The
  // second has 4.
  EXPECT_EQ(1.5, Real("Frames.Height", 1));
  EXPECT_EQ(4.0, Real("Frames.Height", 2));
  double height;
  // The default fills in for a missing field, not for a missing record: there are only two.
  EXPECT_EQ(E_FAIL, values->GetReal(Path("Frames.Height"), 3, height));

  QORUnicodeString type;
  // The text of a record list is the name of its type, and ListEntries takes that name to tell the
  // fields in their order, Name and Height.
  EXPECT_EQ(S_OK, values->GetNodeText(Path("Frames"), type));
  EXPECT_TRUE(type == "FrameDef");
  QORListValQORUnicodeString fields;
  EXPECT_EQ(S_OK, values->ListEntries(type, fields));
  ASSERT_EQ(2, fields.Size());
  EXPECT_TRUE(fields[2] == "Height");

  // Writing to a field that the record lacks gives this record its own value. Neither the other
  // record nor the type may change, or every record that relies on the default would change with
  // it.
  EXPECT_EQ(S_OK, values->SetReal(Path("Frames.Height"), 1, 2.25));
  EXPECT_EQ(2.25, Real("Frames.Height", 1));
  EXPECT_EQ(4.0, Real("Frames.Height", 2));
  QORAnnStandardXMLParser& tree = *QORGetStandardTree(drawing);
  EXPECT_TRUE(tree.GetValueWithPath("TypeDef.FrameDef.Height") == "1.5");  // the type keeps its default
}

TEST_F(StandardValueService, WritesWhatItReads) {
  EXPECT_EQ(S_OK, values->SetInteger(Path("General.Count"), 1, -3));
  EXPECT_EQ(-3, Integer("General.Count"));
  // The text in the tree has to be short and exact at once: "0.1" and not 0.1000000000000000055,
  // yet read back it gives the same double.
  EXPECT_EQ(S_OK, values->SetReal(Path("General.Gap"), 1, 0.1));
  EXPECT_EQ(0.1, Real("General.Gap"));
  EXPECT_TRUE(QORGetStandardTree(drawing)->GetValueWithPath("Root.General.Gap") == "0.1");
  // The three parts of a colour share one text, so writing the second must carry the others along:
  // "10 20 30" becomes "10 99 30".
  EXPECT_EQ(S_OK, values->SetInteger(Path("General.Line"), 2, 99));
  EXPECT_TRUE(QORGetStandardTree(drawing)->GetValueWithPath("Root.General.Line") == "10 99 30");

  // An enumeration takes one of its own entries or nothing. The empty text is written last, so the
  // refused "Perhaps" must leave it in place.
  for (const char* accepted : {"Yes", ""}) {
    EXPECT_EQ(S_OK, values->SetText(Path("General.Show"), 1, accepted));
    EXPECT_EQ(accepted, Text("General.Show"));
  }
  EXPECT_EQ(E_FAIL, values->SetText(Path("General.Show"), 1, "Perhaps"));
  EXPECT_EQ("", Text("General.Show"));
}

// Uses the same two path objects throughout, while the tree, the drawing and the name change
// around them. Whatever a path keeps from an earlier read must not outlive such a change. In the
// answers -1 stands for a failed read.
TEST_F(StandardValueService, FollowsThePathsThatItRemembers) {
  const QORStandardPath count = Path("General.Count"), later = Path("General.Later");
  const auto read = [](const QORIStandardValue_var& service, const QORStandardPath& path) {
    int value = 0;
    return SUCCEEDED(service->GetInteger(path, 1, value)) ? value : -1;
  };
  EXPECT_EQ(7, read(values, count));
  // A miss must not be remembered for good: the value is added next, and the same path then finds
  // it.
  EXPECT_EQ(-1, read(values, later));
  EXPECT_EQ(S_OK, QORGetStandardTree(drawing)->AddValueWithPath("Root.General:Later:int:8:0", 1));
  EXPECT_EQ(8, read(values, later));
  EXPECT_EQ(S_OK, values->SetInteger(count, 1, 9));
  EXPECT_EQ(9, read(values, count));

  // A path that was just used in one drawing is tried in an empty second one. It must neither
  // bring the 9 along nor forget it for the first drawing.
  const auto other = QORIContainer_var::Adopt(new QORFeatureContainer("QORDrwCont", document));
  QORBaseUnknown_var service;
  EXPECT_EQ(S_OK, QORGetStandardValueService(other, service.Receive()));
  EXPECT_EQ(-1, read(service, count));
  EXPECT_EQ(9, read(values, count));
  Rename("ISO");
  EXPECT_EQ(-1, read(values, count));
  // The old name comes back first, so that the last read can fail for one reason only: the new
  // tree is empty.
  Rename("ANSI");
  EXPECT_EQ(S_OK, QORSetStandardTree(drawing, std::make_unique<QORAnnStandardXMLParser>()));
  EXPECT_EQ(-1, read(values, count));
}

TEST_F(StandardValueService, RefusesAWriteAsAWhole) {
  QORUnicodeString fonts[] = {"A", "B", "C"};
  QORUnicodeString* const pointers[] = {&fonts[0], &fonts[1], &fonts[2]};
  // Three texts for a list of two are refused before the first is written, hence SSS1 is still
  // there. A list doesn't grow through SetTexts.
  EXPECT_EQ(E_INVALIDARG, values->SetTexts(Path("General.Fonts"), pointers, 3));
  EXPECT_EQ("SSS1", Text("General.Fonts"));
  EXPECT_EQ(S_OK, values->SetTexts(Path("General.Fonts"), pointers, 2));
  EXPECT_EQ("B", Text("General.Fonts", 2));
  // Stricter than reading: an integer isn't accepted for a real value. The wrong type gives
  // E_FAIL, a number that can't be stored E_INVALIDARG, and both leave the 2.5.
  EXPECT_EQ(E_FAIL, values->SetInteger(Path("General.Gap"), 1, 3));
  EXPECT_EQ(E_INVALIDARG, values->SetReal(Path("General.Gap"), 1, std::nan("")));
  EXPECT_EQ(2.5, Real("General.Gap"));
}

TEST_F(StandardValueService, IsWalkedInTheOrderOfTheTree) {
  // The object behind the service also answers as the manager of nodes, so the assignment merely
  // asks it for the other interface. The names that come back are whole paths and can be passed in
  // again.
  const auto namesBelow = [this](const char* path) {
    const QORIStandardManager_var manager = values;
    QORIStandardObject_var node;
    EXPECT_EQ(S_OK, manager->GetNode(path, node.Receive())) << path;
    QORListValQORBaseUnknown_var children;
    node->ListChildren(children);
    std::vector<std::string> names;
    for (const QORBaseUnknown_var& child : children) {
      QORUnicodeString name;
      QORIStandardObject_var(child)->GetName(name);
      names.push_back(name.ConvertToChar());
    }
    return names;
  };
  // General was added before Frames. Sorting by name would turn them round.
  EXPECT_EQ((std::vector<std::string>{"Standard:ANSI.General", "Standard:ANSI.Frames"}), namesBelow("Standard:ANSI"));
  // Below a record list come the fields of its type, once, and not the two records.
  EXPECT_EQ((std::vector<std::string>{"Standard:ANSI.Frames.Name", "Standard:ANSI.Frames.Height"}),
            namesBelow("Standard:ANSI.Frames"));
  EXPECT_TRUE(namesBelow("Standard:ANSI.General.Count").empty());
}

TEST_F(StandardValueService, ServesTheOneStandardOfTheDrawing) {
  EXPECT_FALSE(QORGetStandardFeature(drawing, QORIfMissing::LeaveOut));
  // The first request makes the feature, the second must find it again. One member in the drawing
  // afterwards shows that no second standard was made.
  for (int i = 0; i < 2; ++i) {
    QORIDftStandard_var standard;  // answered once the library is loaded
    QORIDftStandardManager_var(drawing)->GetCurrentStandard(standard.Receive());
  }
  QORListValQORBaseUnknown_var features;
  drawing->ListMembers("QORISpecObject", features);
  ASSERT_EQ(1, features.Size());
  EXPECT_TRUE(features[1]->IsAKindOf("DrwStandard"));
  EXPECT_TRUE(features[1] == QORGetStandardFeature(drawing, QORIfMissing::LeaveOut));
}

TEST_F(StandardValueService, IsOneObjectThatSurvivesClosingAndLoading) {
  QORBaseUnknown_var again;
  EXPECT_EQ(S_OK, QORGetStandardValueService(drawing, again.Receive()));
  EXPECT_TRUE(again == values);
  // While the drawing is closed the service object lives on but answers with failures, and it
  // can't be obtained anew. After loading, the old handle works again, so callers needn't fetch
  // another.
  document->Close();
  EXPECT_EQ(E_FAIL, values->GetStatus(Path("General")));
  EXPECT_EQ(E_FAIL, QORGetStandardValueService(drawing, again.Receive()));
  document->Load();
  EXPECT_EQ(S_OK, QORGetStandardValueService(drawing, again.Receive()));
  EXPECT_TRUE(again == values);
  EXPECT_EQ(7, Integer("General.Count"));
}

TEST_F(StandardValueService, TakesLittleRoomWhileItsDrawingIsClosed) {
  const auto countBytes = [] {
    // In a build with a sanitizer its allocator replaces that of the C library, and mallinfo2
    // wouldn't see the memory in use. Hence the sanitizer's own count goes first.
    return static_cast<double>(__sanitizer_get_current_allocated_bytes ? __sanitizer_get_current_allocated_bytes()
                                                                       : mallinfo2().uordblks);
  };
  // Taken with the drawing open, so the small tree of the fixture is already included and only the
  // 3000 values count as growth.
  const double before = countBytes();
  for (int i = 0; i < 3000; ++i)
    QORGetStandardTree(drawing)->AddValueWithPath("Root.General:Gap" + QORUnicodeString::FromNum(i) + ":float:2:0", 1);
  const double whileOpen = countBytes() - before;
  document->Close();
  // At least half of what the values took must be given back. The last value, read after loading,
  // shows that it was put away and not lost.
  EXPECT_LT(countBytes() - before, 0.5 * whileOpen);
  document->Load();
  EXPECT_EQ(2, Real("General.Gap2999"));
}

TEST_F(StandardValueService, FollowsAnUndoWhileItsDrawingIsClosed) {
  // Begin and Commit make the write one step that can be undone.
  QORUndoManager::Begin();
  EXPECT_EQ(S_OK, values->SetInteger(Path("General.Count"), 1, 8));
  QORUndoManager::Commit();
  document->Close();
  // The step is undone while the tree is put away, so the change from 8 back to 7 has to reach the
  // content that Load brings back. The redo then runs on the open drawing.
  EXPECT_EQ(S_OK, QORUndoManager::Undo());
  document->Load();
  EXPECT_EQ(7, Integer("General.Count"));
  EXPECT_EQ(S_OK, QORUndoManager::Redo());
  EXPECT_EQ(8, Integer("General.Count"));
}

}  // namespace
