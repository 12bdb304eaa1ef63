// What developers see of dimensions and connectors.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <memory>
#include <sstream>

#include "library/LightConnector.m/PublicInterfaces/MFDebugEditorForDim.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/LightConnector.m/PublicInterfaces/QORDimTrace.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"

namespace {

// The dialog is made with the root as its parent and held by reference; the fixture does not
// delete it. The editor is looked up in it, so it must be declared after it.
struct TraceDialogTest : testing::Test {
  QORDialog root{nullptr, "root"};
  MFDebugEditorForDim& dialog = *new MFDebugEditorForDim(&root);
  QORDlgEditor& editor = dynamic_cast<QORDlgEditor&>(*dialog.FindChild("EditorTrace"));
  QORDimTrace trace{"TestChannel", "", QORTraceOn};
};

}  // namespace

TEST_F(TraceDialogTest, ShowsTheLinesOfActiveChannels) {
  trace.Dump("x");
  EXPECT_EQ(editor.GetLineCount(), 0) << "the line has not ended";
  trace.DumpLN("=", 3);
  // DumpF does not end the line, so the next DumpLN completes it. The tab becomes a space, while
  // the bell and the colour sequences vanish, which leaves " y=0.5red".
  trace.DumpF("\ty\a=", 0.5f);
  trace.DumpLN("\x1b[31mred\x1b[0m");
  trace.SetActive(0);
  trace.DumpLN("unseen");
  ASSERT_EQ(editor.GetLineCount(), 2);
  EXPECT_EQ(editor.GetLine(0), "x=3");
  EXPECT_EQ(editor.GetLine(1), " y=0.5red");
}

TEST_F(TraceDialogTest, BreaksLongLinesAndForgetsOldOnes) {
  dialog.WriteDriver(std::string(2500, 'a').c_str());
  // Two full lines of 1024 make 2048 characters. The other 452 wait for a line end and are not
  // counted.
  ASSERT_EQ(editor.GetLineCount(), 2);
  EXPECT_EQ(editor.GetLine(1).View().size(), 1024u);
  for (int i = 0; i < 4000; ++i) dialog.WriteDriver("line\n");
  // With the two lines from before, 4002 have been ended by now, and the oldest are dropped.
  EXPECT_EQ(editor.GetLineCount(), 3001);
}

TEST_F(TraceDialogTest, AppendsToTheChosenFile) {
  const std::filesystem::path path = std::filesystem::temp_directory_path() / "connector_traces.txt";
  // A file left by an earlier run would be appended to and spoil the comparison.
  std::filesystem::remove(path);
  trace.DumpLN("first");
  // No file has been chosen yet, so writing must not create one.
  dialog.FindChild("Write")->Fire(QORDlgActivate);
  EXPECT_FALSE(std::filesystem::exists(path));
  dialog.FindChild("File")->Fire(QORDlgActivate);
  auto& panel = dynamic_cast<QORDlgFile&>(*dialog.FindChild("PanelFile"));
  panel.Choose(path.c_str());
  panel.Fire(QORDlgOk);
  QORApplication::RunPending();
  // Each activation writes the whole text of the editor again, so one traced line appears twice.
  for (int i = 0; i < 2; ++i) dialog.FindChild("Write")->Fire(QORDlgActivate);
  std::stringstream content;
  content << std::ifstream(path).rdbuf();
  EXPECT_EQ(content.str(), "first\nfirst\n");
  std::filesystem::remove(path);
}

TEST_F(TraceDialogTest, EndsWithItsWindow) {
  dialog.Fire(QORDlgClose);
  // The closing takes effect only once the pending work has run.
  QORApplication::RunPending();
  EXPECT_FALSE(MFDebugEditorForDim::IsDbgWndCreated);
  // Nothing is expected of this line but that tracing without a window does no harm.
  trace.DumpLN("nobody listens");
}

TEST(GeometryTrace, TellsKindAndPlace) {
  const QORAnnConfiguration& configuration = QORAnnConfiguration::AnnGvqConfig;
  const QORAnnLine2D line({0, 0}, {1.5, 2}, configuration);
  const QORAnnPoint point({1, 2, 3}, configuration);
  // Takes ownership of the text and frees it once its characters have been copied.
  const auto read = [](QORUnicodeString* text) {
    return std::string(std::unique_ptr<QORUnicodeString>(text)->ConvertToChar());
  };
  EXPECT_EQ(read(QORCntrUtilities::DumpGeom(QORAnn2DGeometry(line))),
            "Trace 2D: line, startPoint( x=0  y=0 )   endPoint( x=1.5  y=2 )");
  // An empty geometry gives the heading alone.
  EXPECT_EQ(read(QORCntrUtilities::DumpGeom(QORAnn2DGeometry())), "Trace 2D: ");
  EXPECT_EQ(read(QORCntrUtilities::DumpGeom(QORAnn3DGeometry(point))), "Trace 3D: Point :   x=1  y=2  z=3");
}
