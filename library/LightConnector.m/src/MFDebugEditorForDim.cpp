/*
 * Shows trace text in a window whose buttons choose a file, append the shown lines to it and clear
 * them. Text enters through WriteDriver, which gathers characters in line_ until a newline or the
 * length limit passes the line to the editor. A last piece without a newline therefore stays out
 * of sight until more follows. Both constructors run Build, which makes the widgets that the other
 * methods use without checking, and static members tell the rest of the program that a window is
 * there.
 */
#include "library/LightConnector.m/PublicInterfaces/MFDebugEditorForDim.h"

#include <cctype>
#include <fstream>
#include <string_view>

#include "library/LightConnector.m/PublicInterfaces/QORDimTrace.h"

unsigned char MFDebugEditorForDim::IsDbgWndCreated = 0;
MFDebugEditorForDim* MFDebugEditorForDim::_StaticPtOnWnd = nullptr;

namespace {

constexpr const char* WindowName = "MFTracesDim";
constexpr int WindowStyle = 0x401;

enum Sensitivity { On = 8, Off = 16 };

}  // namespace

MFDebugEditorForDim::MFDebugEditorForDim(QORDialog* parent) : QORFrmDialog(parent, WindowName, WindowStyle) {
  Build();
  // The first window made this way becomes the one that QORDimTrace knows; a later one does not
  // replace it.
  if (!QORDimTrace::MFDebugForDimStaticPanelEditor_) QORDimTrace::MFDebugForDimStaticPanelEditor_ = this;
}

MFDebugEditorForDim::MFDebugEditorForDim(QORDlgWindow* window, QORDialog*)
    : QORFrmDialog(window, WindowName, WindowStyle) {
  Build();
}

MFDebugEditorForDim::~MFDebugEditorForDim() {
  QORDimTrace::MFDebugForDimStaticPanelEditor_ = nullptr;
  IsDbgWndCreated = 0;
  _StaticPtOnWnd = nullptr;
}

void MFDebugEditorForDim::Build() {
  constexpr int allSides = 30, frameStyle = 0x40001, editorStyle = 0x4080000, shown = 2;
  SetRectangle(50, 50, 300, 800);
  SetGridPlace(0, 0, 1, 1, allSides);
  SetResizable(-1, 0);
  SetResizable(1, -1);
  auto* frame = new QORDlgFrame(this, "frame", frameStyle);
  frame->SetGridPlace(0, 0, 1, 1, allSides);
  int column = 0;
  // Each call takes the next column, so the order of the calls is the order of the buttons.
  const auto addButton = [&](const char* name, const char* title, auto pressed) {
    auto* button = new QORDlgPushButton(frame, name);
    button->SetTitle(title);
    button->SetGridPlace(0, column++, 1, 1, allSides);
    button->SetSensitivity(On);
    button->Connect(QORDlgActivate, this, pressed);
    return button;
  };
  addButton("WriteButton", "File", &MFDebugEditorForDim::File);
  writeButton_ = addButton("WriteButton", "Write", &MFDebugEditorForDim::Write);
  // Write stays off until ChooseFile has a file name to write to.
  writeButton_->SetSensitivity(Off);
  addButton("ClearButton", "Clear", &MFDebugEditorForDim::Clear);
  editor_ = new QORDlgEditor(this, "EditorTrace", editorStyle);
  editor_->SetGridPlace(1, 0, 1, 1, allSides);
  // All three ways of closing the dialog end in Ok, which destroys the window instead of hiding
  // it.
  for (const QORDlgEvent event : {QORDlgOk, QORDlgCancel, QORDlgClose}) Connect(event, this, &MFDebugEditorForDim::Ok);
  SetVisibility(shown);
  IsDbgWndCreated = 1;
  _StaticPtOnWnd = this;
}

// ------------------------------------------------------------------------------------------------------------- Buttons

void MFDebugEditorForDim::File(QORCommand*, QORNotification*, void*) {
  constexpr int shown = 2;
  filePanel_ = new QORDlgFile(this, "PanelFile");
  filePanel_->SetVisibility(shown);
  filePanel_->Connect(QORDlgOk, this, &MFDebugEditorForDim::FileOk);
  filePanel_->Connect(QORDlgCancel, this, &MFDebugEditorForDim::FileCancel);
}

void MFDebugEditorForDim::FileOk(QORCommand*, QORNotification*, void*) {
  // The selection is read before ChooseFile gives up the panel it comes from.
  if (filePanel_) ChooseFile(filePanel_->GetSelection());
}
void MFDebugEditorForDim::FileCancel(QORCommand*, QORNotification*, void*) { ChooseFile(""); }

// Common end of the file panel for both of its buttons. The new name replaces the earlier one, and
// Write is on only while the name is not null.
void MFDebugEditorForDim::ChooseFile(const QORUnicodeString& file) {
  file_ = file;
  writeButton_->SetSensitivity(file.IsNull() ? Off : On);
  // The panel's own notification is still running here, so its destruction is put off. The pointer
  // is cleared at once so that it is not used again.
  if (filePanel_) filePanel_->RequestDelayedDestruction();
  filePanel_ = nullptr;
}

void MFDebugEditorForDim::Write(QORCommand*, QORNotification*, void*) {
  if (file_.IsNull() || !editor_->GetLineCount()) return;
  // Opened for appending: writing twice adds the shown lines twice and keeps what the file held
  // before.
  std::ofstream file(file_.ConvertToChar(), std::ios::app);
  for (int i = 0; i < editor_->GetLineCount(); ++i) file << editor_->GetLine(i).ConvertToChar() << '\n';
}

void MFDebugEditorForDim::Clear(QORCommand*, QORNotification*, void*) {
  constexpr int all = -1;
  editor_->ClearLine(all);
}

void MFDebugEditorForDim::Ok(QORCommand*, QORNotification*, void*) { RequestDelayedDestruction(); }

void MFDebugEditorForDim::Raz(int now) {
  if (now) RequestDelayedDestruction();
}

// -------------------------------------------------------------------------------------------------------------- Traces

void MFDebugEditorForDim::WriteDriver(const char* text) {
  constexpr std::string_view leftOut = "\a\b\v\f\r";
  for (; *text; ++text) {
    if (*text == '\n') {
      WriteDriverSetLine();
    } else if (*text == '\x1b') {
      // A control sequence ends with its first letter.
      if (text[1] == '[')
        while (text[1] && !std::isalpha(static_cast<unsigned char>(*++text))) {
        }
    } else if (leftOut.find(*text) == leftOut.npos) {
      Append(*text == '\t' ? ' ' : *text);
    }
  }
}

void MFDebugEditorForDim::Append(char character) {
  constexpr std::size_t longestLine = 1024;
  // The full line is passed on before the character is added, so the 1025th character starts a new
  // line.
  if (line_.size() >= longestLine) WriteDriverSetLine();
  line_ += character;
}

void MFDebugEditorForDim::WriteDriverSetLine() {
  constexpr int mostLines = 3000, oldest = 0;
  // The count climbs to 3001. From then on the oldest line goes before each new one is appended.
  if (lineCount_ > mostLines)
    editor_->ClearLine(oldest);
  else
    ++lineCount_;
  editor_->AppendLine(line_);
  line_.clear();
  // Scrolls to the newest line: with 100 lines and a height of 20, the first visible line becomes
  // 81.
  editor_->SetFirstVisibleLine(editor_->GetLineCount() + 1 - editor_->GetVisibleTextHeight());
}
