// What the host's commands ask of the objects that they work on, and in which order.
#include "host/drawing/commands.h"

#include <gtest/gtest.h>

#include "host/features/copy_paste.h"
#include "interfaces/legacy.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/dimension_model/scene.h"

namespace {

using Calls = std::vector<std::string>;
// Records what the host's commands call, in order. The test objects below add a line such as "a
// before" for each call, and a test compares the whole list after a command has run. The list is
// shared by all tests, so the fixture empties it each time.
Calls calls;

// Takes the name from the object behind the interface and answers S_OK, so that an override can
// note its call and return in one step.
HRESULT Note(const QORBaseUnknown* object, const char* call) {
  calls.push_back(QORISpecObject_var(object->GetImpl())->GetName().ConvertToChar() + (" " + std::string(call)));
  return S_OK;
}

// Runs while the program's static data is set up, so both types are known before a fixture creates
// objects of them. Other is the link that the export test sets.
const bool registered = [] {
  QORFeatureCatalog::AddType("TestCommanded", "Feature", "Other:r");
  QORFeatureCatalog::AddType("TestClipped", "Feature", "");
  return true;
}();

}  // namespace

// Moving alone and moving with the view both note "before" and "after"; the call between them,
// "move" or "follow", tells which way a command took.
class TestCommanded : public QORImplements<QORIMove2D, QORIDftEquivMatrixForExplode, QORIDrwForLocalRef, QORIDibUpgrade,
                                           QORIZphPDFExportData> {
  QOR_CLASS(TestCommanded, QORBaseUnknown, QORCodeExtension, "TestCommanded")
 public:
  HRESULT BeforeMove() override { return Note(this, "before"); }
  void Move(const QORMathTransformation2D&) override { Note(this, "move"); }
  HRESULT AfterMove() override { return Note(this, "after"); }
  QORListValQORBaseUnknown_var GetMovable() override { return {}; }
  HRESULT BeforeEquivMove() override { return Note(this, "before"); }
  HRESULT EquivMove(const QORMathTransformation2D&) override { return Note(this, "follow"); }
  HRESULT AfterEquivMove() override { return Note(this, "after"); }
  HRESULT UpdateForLocalRef(const double* position, QORBaseUnknown* reference) override {
    // Accepts only a position whose second number is 4, so a test can choose failure with {3, 5}.
    // The name noted is that of the referenced object, not of the copy.
    return position[1] == 4 ? Note(reference, "copied") : E_FAIL;
  }
  HRESULT Upgrade() override { return Note(this, "upgrade"); }
  HRESULT ExportData(const QORBaseUnknown_Associations& copies, QORIZphPDFExportContext_var) override {
    const QORISpecObject_var self = GetImpl(), other = self->GetAttribute("Other")->GetSpecObject();
    // A copy may be exported only when its link is empty or leads into its own container. A link
    // that still led to the original would fail here.
    const bool isInside = !other || other->GetFeatContainer() == self->GetFeatContainer();
    return copies.WasAssociatedTo(self) && isInside ? Note(this, "export") : E_FAIL;
  }
};
QOR_TIE(TestCommanded, QORIMove2D, QORIDftEquivMatrixForExplode, QORIDrwForLocalRef, QORIDibUpgrade,
        QORIZphPDFExportData)

// Asks for its view while it is copied.
class TestClipped : public ObjectCCP_SPEC {
  QOR_CLASS(TestClipped, ObjectCCP_SPEC, QORCodeExtension, "TestClipped")
 public:
  int Update(QORBaseUnknown_Associations& copies, const QORFormat* format,
             QORListValQORBaseUnknown_var* targets) override {
    const QORISpecObject_var copy = GetImpl();
    // Looked up before the base class does its part, and only for the copy that lies in the
    // clipboard; a paste also comes through here and must not overwrite the view.
    if (QORSpecIsClipSource(copy->GetFeatContainer())) viewInClipboard = QORIDrwEltInView_var(copy)->GetParentView();
    return ObjectCCP_SPEC::Update(copies, format, targets);
  }
  // Static because the test has no hold on the object in the clipboard.
  inline static QORIView_var viewInClipboard;
};
QOR_TIE(TestClipped, QORICutAndPastable)

namespace {

class CommandsTest : public testing::Test {
 protected:
  // The members are made before this body runs, so calls noted while a and b were created are
  // dropped too.
  CommandsTest() { calls.clear(); }
  QORISpecObject_var Create(const char* type, const char* name) const {
    return QORFeatureCatalog::Create(type, scene.GetContainer(), name);
  }

  Scene scene;
  const QORISpecObject_var a = Create("TestCommanded", "a"), b = Create("TestCommanded", "b");
  // The line between the two notes nothing, so the lists have to show that a command goes on past
  // it to b.
  const QORListValQORBaseUnknown_var both = {a, scene.Line({0, 0}, {1, 0}), b};
};

TEST_F(CommandsTest, MoveObjectsTogether) {
  const QORMathTransformation2D aside({}, {5, 0});
  EXPECT_EQ(QORDrawingCommands::Move(both, aside), S_FALSE) << "the line stays";
  // Each phase runs over all objects before the next begins: nobody moves until everyone has been
  // asked, and nobody is told it is over while others still move.
  EXPECT_EQ(calls, (Calls{"a before", "b before", "a move", "b move", "a after", "b after"}));
  calls.clear();
  EXPECT_EQ(QORDrawingCommands::MoveWithView(both, aside), S_OK);
  EXPECT_EQ(calls, (Calls{"a before", "b before", "a follow", "b follow", "a after", "b after"}));
}

// A dimension or text that was picked up and put down again: the next undo takes back what was done before.
TEST_F(CommandsTest, MovingNothingLeavesNoStep) {
  // Hides the fixture's scene, as this test needs one that can measure.
  const DimensionScene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {50, 0});
  const Dimension length = scene.Measure(DrwDimLength, CstLength, {line}, {25, -20});
  QORUnicodeString words = "Pipe";
  const QORIDrwSimpleText_var text =
      QORDrwSimpleTextFactory(scene.view).CreateFeatText(5, 60, JustifyLeft, 3.5, 1, &words, nullptr);
  for (const QORBaseUnknown_var& picked : {QORBaseUnknown_var(length.feature), QORBaseUnknown_var(text)}) {
    {
      // The step ends with its block, so the longer line and the move that follows are two
      // separate steps for the undo.
      const Step step;
      constexpr double start[] = {0, 0}, end[] = {70, 0};
      QORSketchServices::SetLine(line, start, end);
      QORUpdateContainer(scene.GetContainer());
    }
    {
      const Step step;
      EXPECT_EQ(QORDrawingCommands::Move({picked}, {}), S_OK);
      QORUpdateContainer(scene.GetContainer());
    }
    // Had the empty move left a step, this would take back only that and the length would stay 70.
    // It returns to 50, which is also where the second round has to start.
    EXPECT_EQ(QORUndoManager::Undo(), S_OK);
    QORUpdateContainer(scene.GetContainer());
    EXPECT_NEAR(length.GetValue(), 50, 1e-9);
  }
}

TEST_F(CommandsTest, MakeALocalCopyOfWhatIsOnlyReferenced) {
  const QORISpecObject_var copy = QORDrawingCommands::MakeLocal(a, scene.view, {3, 4});
  ASSERT_TRUE(copy);
  EXPECT_EQ(calls, Calls{"a copied"});
  EXPECT_EQ(QORIDrwEltInView_var(copy)->GetParentView(), scene.view);
  EXPECT_FALSE(QORDrawingCommands::MakeLocal(a, scene.view, {3, 5})) << "it could not be finished";
}

TEST_F(CommandsTest, ExportCopiesThatPointAtEachOther) {
  const Scene exported;
  // The links form a ring, so whichever object is copied first points at one that has no copy yet.
  // They can be set right only once both copies exist.
  a->GetAttribute("Other")->SetSpecObject(b);
  b->GetAttribute("Other")->SetSpecObject(a);
  QORListValQORBaseUnknown_var copies;
  EXPECT_EQ(QORDrawingCommands::Export({a, b}, exported.GetContainer(), QORDrawingCommands::ForPDF, nullptr, copies),
            S_OK);
  EXPECT_EQ(calls, (Calls{"a export", "b export"}));
  ASSERT_EQ(copies.Size(), 2);
  // These lists count from 1: the copy of a is copies[1], and its link must lead to copies[2], not
  // to the original b.
  EXPECT_EQ(QORISpecObject_var(copies[1])->GetAttribute("Other")->GetSpecObject(), copies[2]);
}

TEST_F(CommandsTest, UpgradeDimensions) {
  EXPECT_EQ(QORDrawingCommands::Upgrade(scene.drawing), S_OK);
  EXPECT_EQ(calls, (Calls{"a upgrade", "b upgrade"}));
}

TEST_F(CommandsTest, ACopyInTheClipboardKnowsTheViewOfItsOriginal) {
  ASSERT_EQ(QORClipboard::Copy({scene.Add("TestClipped")}), S_OK);
  // Taken out and reset in one go, so no view of this scene outlives the test in a static
  // variable.
  EXPECT_EQ(std::exchange(TestClipped::viewInClipboard, nullptr), scene.view);
  const Scene other;
  const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(other.GetContainer());
  ASSERT_EQ(pasted.Size(), 1);
  EXPECT_FALSE(QORIDrwEltInView_var(pasted[1])->GetParentView()) << "it stands in none yet";
}

TEST_F(CommandsTest, APathStandsForTheGeometryAtItsEnd) {
  // both[2] is the line, as counting starts at 1. Its path answers for the interfaces of a line
  // and a curve but not for those of a circle; an object without geometry answers for no curve.
  const QORBaseUnknown_var path = QORIPathAccess_var(both[2])->GetPath();
  EXPECT_TRUE(IDMCurve2D_var(path) && QORI2DLine_var(path));
  EXPECT_FALSE(QORI2DCircle_var(path));
  EXPECT_FALSE(IDMCurve2D_var(QORIPathAccess_var(a)->GetPath()));
}

}  // namespace
