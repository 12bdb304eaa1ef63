// Importing a standard file into a drawing: the order of the steps, and what a failure leaves.
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>

#include "host/standard/manager.h"
#include "host/standard/tree.h"
#include "host/standard/values.h"

namespace {

// Shared by the fixture and the operations, which the import creates through the factories below
// and which therefore have no other way to the test. The fixture's constructor empties it.
std::vector<std::string> steps;
// The beginning of the entry at which an operation fails, such as "legacy before". Empty means
// that none fails.
std::string failingStep;

// Logs its name, the step and the mark found in the drawing's tree at that moment. One entry thus
// proves both the order of the steps and whether the old or the new content was in place.
class RecordedOperation : public QORDftStdImportOp {
 public:
  RecordedOperation(const QORIContainer_var& drawing, const std::string& name)
      : QORDftStdImportOp(drawing), name_(name) {}
  // The factories hand out a bare pointer, so this entry shows that the import has deleted the
  // operation.
  ~RecordedOperation() override { steps.push_back(name_ + " deleted"); }
  HRESULT BeforeImport() override { return Run("before"); }
  HRESULT AfterImport() override { return Run("after"); }

 private:
  HRESULT Run(const char* step) {
    const QORIContainer_var container = GetDftContainer();
    const QORUnicodeString mark = QORGetStandardTree(container)->GetValueWithPath("Root.Mark");
    steps.push_back(name_ + " " + step + " " + mark.ConvertToChar());
    // Each string starts with an empty one, so without the second condition an empty failingStep
    // would make every step fail.
    return steps.back().starts_with(failingStep) && !failingStep.empty() ? E_UNEXPECTED : S_OK;
  }
  std::string name_;
};

}  // namespace

// Extends containers of the type "TestImportCont", the type of the fixture's drawing, so the
// import finds this factory there. The mode becomes part of the logged name: mode 1 gives
// "annotations1".
class TestAnnotationImport : public QORImplements<QORIAnnYqStdImportOpFactory> {
  QOR_CLASS(TestAnnotationImport, QORBaseUnknown, QORCodeExtension, "TestImportCont")
 public:
  QORDftStdImportOp* CreateOperation(QORBaseUnknown*, int mode) override {
    return new RecordedOperation(GetImpl(), "annotations" + std::to_string(mode));
  }
};
QOR_TIE(TestAnnotationImport, QORIAnnYqStdImportOpFactory)

class TestLegacyImport : public QORImplements<QORIDftLegacyStdImportOpFactory> {
  QOR_CLASS(TestLegacyImport, QORBaseUnknown, QORCodeExtension, "TestImportCont")
 public:
  QORDftStdImportOp* CreateOperation() override { return new RecordedOperation(GetImpl(), "legacy"); }
};
QOR_TIE(TestLegacyImport, QORIDftLegacyStdImportOpFactory)

namespace {

class StandardImport : public testing::Test {
 protected:
  // Puts "old" into the drawing and "new" into the file, so that the mark tells which of the two
  // contents a step saw. The version 280 is in the file alone.
  StandardImport() {
    steps.clear();
    failingStep.clear();
    document->AddContainer(drawing);
    WriteMark(*QORGetStandardTree(drawing), "old");
    QORAnnStandardXMLParser file;
    WriteMark(file, "new");
    file.AddValueWithPath("Root:Version:int:280:0", 1);
    EXPECT_EQ(S_OK, file.SaveInFile(path.c_str()));
  }
  ~StandardImport() override { std::filesystem::remove(path); }
  static void WriteMark(QORAnnStandardXMLParser& tree, const char* text) {
    tree.AddValueWithPath(QORUnicodeString("Root:Mark:string:") + text + ":0", 1);
  }
  std::string Mark() const { return QORGetStandardTree(drawing)->GetValueWithPath("Root.Mark").ConvertToChar(); }

  // The process number keeps tests that run at the same time from overwriting or removing each
  // other's file.
  const std::string path =
      (std::filesystem::temp_directory_path() / ("import_test" + std::to_string(::getpid()) + ".xml")).string();
  // Must stay declared before the drawing, whose initializer uses it.
  QORDocument* const document = QORDocument::Create("QORDrawing", "Import");
  const QORIContainer_var drawing = QORIContainer_var::Adopt(new QORFeatureContainer("TestImportCont", document));
};

TEST_F(StandardImport, RunsTheOperationsAroundTheNewContent) {
  EXPECT_EQ(S_OK, QORImportStandard(drawing, path.c_str(), "ACME", "ISO", 1));
  // Only the first four entries are compared in order. The two deletions come after them, in
  // whichever order.
  EXPECT_EQ((std::vector<std::string>{"annotations1 before old", "legacy before old", "annotations1 after new",
                                      "legacy after new"}),
            std::vector<std::string>(steps.begin(), steps.begin() + 4));
  EXPECT_EQ(6u, steps.size());  // and both deleted
  // LeaveOut keeps the check from making the very feature that it looks for.
  const QORISpecObject_var standard = QORGetStandardFeature(drawing, QORIfMissing::LeaveOut);
  ASSERT_TRUE(standard);
  EXPECT_TRUE(standard->GetAttribute("StandardName")->GetString() == "ACME");
  EXPECT_TRUE(standard->GetAttribute("ParentName")->GetString() == "ISO");
  EXPECT_EQ(280, standard->GetAttribute("Version")->GetInt());
}

TEST_F(StandardImport, GoesOnAfterAFailedOperationAndReportsIt) {
  // The second round starts with the "new" of the first one in the drawing. That does no harm,
  // since failingStep matches the beginning of an entry and the mark stands at its end.
  for (const char* failing : {"legacy before", "annotations0 after"}) {
    SCOPED_TRACE(failing);
    steps.clear();
    failingStep = failing;
    EXPECT_EQ(E_UNEXPECTED, QORImportStandard(drawing, path.c_str(), "ACME", "ISO", 0));
    EXPECT_EQ("new", Mark());
    // Four steps and two deletions: a failure neither skips the steps after it nor leaks an
    // operation.
    EXPECT_EQ(6u, steps.size());
  }
}

TEST_F(StandardImport, ChangesNothingWhenTheFileCantBeRead) {
  EXPECT_TRUE(FAILED(QORImportStandard(drawing, (path + ".missing").c_str(), "ACME", "ISO", 0)));
  EXPECT_EQ("old", Mark());
  // Not even a deletion is logged, so the file is read before an operation gets to do anything.
  EXPECT_TRUE(steps.empty());
  EXPECT_FALSE(QORGetStandardFeature(drawing, QORIfMissing::LeaveOut));
}

}  // namespace
