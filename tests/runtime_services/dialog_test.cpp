// Dialogs without a screen: events reach their targets, and a dialog may ask for its own end in a callback.
#include "host/runtime/dialog.h"

#include <gtest/gtest.h>

#include "host/runtime/system.h"

namespace {

// Goes up in the constructor and down in the destructor, so a panel that is left over and one that
// dies twice both show in the number.
int livePanels = 0;

class Panel : public QORFrmDialog {
 public:
  explicit Panel(QORDialog* parent) : QORFrmDialog(parent, "Panel") {
    ++livePanels;
    auto* frame = new QORDlgFrame(this, "frame");
    auto* write = new QORDlgPushButton(frame, "Button");
    // FindChild looks for this title in the tests, and finds the button from the panel although it
    // lies one level down in the frame.
    write->SetTitle("Write");
    // The last argument comes back as data in Press; the other two connections leave it out.
    write->Connect(QORDlgActivate, this, &Panel::Press, this);
    auto* file = new QORDlgFile(this, "PanelFile");
    file->Connect(QORDlgOk, this, &Panel::FileOk);
    Connect(QORDlgClose, this, &Panel::Close);
  }
  ~Panel() override { --livePanels; }

  void Press(QORCommand* from, QORNotification* notification, void* data) {
    EXPECT_EQ(from, FindChild("Write"));
    EXPECT_EQ(notification, nullptr);
    EXPECT_EQ(data, this);
    ++presses;
  }
  void FileOk(QORCommand* from, QORNotification*, void*) {
    auto* panel = dynamic_cast<QORDlgFile*>(from);
    chosen = panel->GetSelection();
    directory = panel->GetDirectory();
    // The file panel is still the sender of the running callback, so it may not die before Fire
    // has returned.
    panel->RequestDelayedDestruction();
  }
  void Close(QORCommand*, QORNotification*, void*) { RequestDelayedDestruction(); }

  int presses = 0;
  QORUnicodeString chosen, directory;
};

TEST(Dialogs, TellTheirTargets) {
  Panel panel(nullptr);
  panel.FindChild("Write")->Fire(QORDlgActivate);
  // Nothing is connected to this event of the button, so it goes nowhere and presses stays 1.
  panel.FindChild("Write")->Fire(QORDlgOk);
  EXPECT_EQ(panel.presses, 1);

  auto* file = dynamic_cast<QORDlgFile*>(panel.FindChild("PanelFile"));
  ASSERT_TRUE(file);
  file->Choose("/tmp/traces/today.txt");
  file->Fire(QORDlgOk);
  EXPECT_EQ(panel.chosen, "/tmp/traces/today.txt");
  EXPECT_EQ(panel.directory, "/tmp/traces");
  EXPECT_TRUE(panel.FindChild("PanelFile")) << "alive until its callback is over";
  QORApplication::RunPending();
  EXPECT_FALSE(panel.FindChild("PanelFile"));
}

// Three requests meet two panels, and the child would also go with its parent. The count must end
// at 0, not below.
TEST(Dialogs, DieOnceWithTheirParent) {
  auto* parent = new Panel(nullptr);
  auto* child = new Panel(parent);
  parent->Fire(QORDlgClose);
  parent->Fire(QORDlgClose);
  child->Fire(QORDlgClose);
  EXPECT_EQ(livePanels, 2);
  QORApplication::RunPending();
  EXPECT_EQ(livePanels, 0);
}

TEST(Combos, KeepTheirSelectionWhenALineIsInserted) {
  QORDlgCombo combo(nullptr, "Values");
  combo.SetLine(5.0, -1, 64);
  combo.SetLine(20.0, -1, 64);
  combo.SetSelect(20.0, 0);
  // Inserted at 1, the new line turns 5, 20 into 5, 10, 20. The selected 20 moves from 1 to 2, and
  // the selection follows it.
  combo.SetLine(10.0, 1, 64);
  EXPECT_EQ(combo.GetSelect(), 2);
  double value = 0;
  combo.GetLine(1, value);
  EXPECT_EQ(value, 10);
  QORUnicodeString text = "kept";
  combo.GetLine(1, text);
  EXPECT_EQ(text, "kept") << "a number is no text";
  // A text that no line has clears the selection instead of leaving the old one.
  combo.SetSelect("absent", 0);
  EXPECT_EQ(combo.GetSelect(), -1);
}

TEST(Editors, LoseTheOldestLine) {
  QORDlgEditor editor(nullptr, "Trace");
  for (const char* line : {"a", "b", "c"}) editor.AppendLine(line);
  editor.ClearLine(0);
  EXPECT_EQ(editor.GetLineCount(), 2);
  EXPECT_EQ(editor.GetLine(0), "b");
  // Two lines are left, so 2 is just behind the last one and gives an empty text.
  EXPECT_EQ(editor.GetLine(2), "");
  // A position of -1 stands for all lines.
  editor.ClearLine(-1);
  EXPECT_EQ(editor.GetLineCount(), 0);
}

}  // namespace
