// A window for developers that shows the traces of dimensions and connectors, and appends them to a text file.
#pragma once

#include "host/runtime/dialog.h"

class MFDebugEditorForDim : public QORFrmDialog {
 public:
  explicit MFDebugEditorForDim(QORDialog* parent);  // shows the traces unless another one does
  MFDebugEditorForDim(QORDlgWindow* window, QORDialog* owner);
  ~MFDebugEditorForDim() override;

  // Control characters and colours are left out. The rest of a line is shown once it ends, or gets too long.
  void WriteDriver(const char* text);
  void Raz(int now);  // not 0: closes the window

  static unsigned char IsDbgWndCreated;        // 1 while there is one
  static MFDebugEditorForDim* _StaticPtOnWnd;  // the latest

 private:
  void Build();
  void File(QORCommand*, QORNotification*, void*);
  void FileOk(QORCommand*, QORNotification*, void*);
  void FileCancel(QORCommand*, QORNotification*, void*);
  void Write(QORCommand*, QORNotification*, void*);
  void Clear(QORCommand*, QORNotification*, void*);
  void Ok(QORCommand*, QORNotification*, void*);
  void ChooseFile(const QORUnicodeString& file);
  void Append(char character);
  void WriteDriverSetLine();

  QORDlgEditor* editor_ = nullptr;
  QORDlgPushButton* writeButton_ = nullptr;
  QORDlgFile* filePanel_ = nullptr;  // while it is open
  std::string line_;
  int lineCount_ = 0;
  QORUnicodeString file_;
};
