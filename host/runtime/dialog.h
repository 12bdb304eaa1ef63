// Dialogs without a screen: widgets keep what is shown in them, and a test (or a host with a real screen) presses the
// buttons with Fire. Layout, styles and visibility are accepted and have no effect.
#pragma once

#include <functional>
#include <string>
#include <variant>
#include <vector>

#include "host/runtime/text.h"

class QORNotification;

// What a dialog callback is told to have come from.
class QORCommand {
 public:
  virtual ~QORCommand() = default;
};

enum QORDlgEvent { QORDlgActivate, QORDlgOk, QORDlgCancel, QORDlgClose };

class QORDialog : public QORCommand {
 public:
  // Made with new: the parent deletes its children.
  QORDialog(QORDialog* parent, const char* name, int style = 0);
  QORDialog(const QORDialog&) = delete;
  QORDialog& operator=(const QORDialog&) = delete;
  ~QORDialog() override;

  void SetRectangle(int /*x*/, int /*y*/, int /*width*/, int /*height*/) {}
  void SetGridPlace(int /*row*/, int /*column*/, int /*rows*/, int /*columns*/, int /*justification*/) {}
  void SetResizable(int /*row*/, int /*column*/) {}  // -1 = none
  void SetVisibility(int) {}
  void SetTitle(const QORUnicodeString& title) { title_ = title; }  // the name until then
  void SetSensitivity(int sensitivity) { sensitivity_ = sensitivity; }
  int GetSensitivity() const { return sensitivity_; }  // 8 on, 16 off

  // Deletes the dialog once its callbacks are done: in the next QORApplication::RunPending.
  void RequestDelayedDestruction();

  // The target must outlive the dialog.
  template <class C>
  void Connect(QORDlgEvent event, C* target, void (C::*method)(QORCommand*, QORNotification*, void*),
               void* data = nullptr) {
    connections_.push_back({event, [=](QORCommand* from) { (target->*method)(from, nullptr, data); }});
  }
  void Fire(QORDlgEvent event);                         // calls what is connected, with a null notification
  QORDialog* FindChild(const QORUnicodeString& title);  // at any depth, null when there is none

 private:
  friend struct QORApplication;
  static void DestroyRequested();

  struct Connection {
    QORDlgEvent event;
    std::function<void(QORCommand*)> call;
  };
  QORDialog* parent_;
  QORUnicodeString title_;
  int sensitivity_ = 8;
  std::vector<QORDialog*> children_;
  std::vector<Connection> connections_;
};

class QORFrmDialog : public QORDialog {
 public:
  using QORDialog::QORDialog;
};
class QORDlgWindow : public QORDialog {
 public:
  using QORDialog::QORDialog;
};
class QORDlgFrame : public QORDialog {
 public:
  using QORDialog::QORDialog;
};
class QORDlgPushButton : public QORDialog {
 public:
  using QORDialog::QORDialog;
};

// A text area. Lines from 0; a line that is not there is empty.
class QORDlgEditor : public QORDialog {
 public:
  using QORDialog::QORDialog;
  void AppendLine(const QORUnicodeString& text) { lines_.push_back(text); }
  QORUnicodeString GetLine(int line) const;
  int GetLineCount() const { return static_cast<int>(lines_.size()); }
  void ClearLine(int line);  // takes the line out; -1 all of them
  void SetFirstVisibleLine(int line) { firstVisibleLine_ = line > 0 ? line : 0; }
  int GetFirstVisibleLine() const { return firstVisibleLine_; }
  int GetVisibleTextHeight() const { return 20; }

 private:
  std::vector<QORUnicodeString> lines_;
  int firstVisibleLine_ = 0;
};

// A panel that asks for a file.
class QORDlgFile : public QORDialog {
 public:
  using QORDialog::QORDialog;
  void Choose(const QORUnicodeString& path) { selection_ = path; }  // what the user does before Fire(QORDlgOk)
  QORUnicodeString GetDirectory() const;
  QORUnicodeString GetSelection() const { return selection_; }  // with its directory

 private:
  QORUnicodeString selection_;
};

enum QORDlgUnit : int {};

class QORDlgControl : public QORDialog {
 public:
  using QORDialog::QORDialog;
  void SetUnit(QORDlgUnit unit) { unit_ = unit; }
  QORDlgUnit GetUnit() const { return unit_; }
  void SetPrecision(int precision, int) { precision_ = precision; }
  int GetPrecision() const { return precision_; }

 private:
  QORDlgUnit unit_{};
  int precision_ = 0;
};

// A list of numbers or texts to choose from. Lines from 0.
class QORDlgCombo : public QORDlgControl {
 public:
  using QORDlgControl::QORDlgControl;
  int GetLineCount() const { return static_cast<int>(lines_.size()); }
  // No such line, or one of the other kind: the value is unchanged.
  void GetLine(int line, double& value) const;
  void GetLine(int line, QORUnicodeString& text) const;
  // Inserts before the line; -1 appends. The selection stays on what was selected.
  void SetLine(double value, int line, int style);
  void SetLine(const QORUnicodeString& text, int line, int style);
  // Selects a line, or the first with this very value. None: nothing is selected.
  void SetSelect(int line, int);
  void SetSelect(double value, int);
  void SetSelect(const QORUnicodeString& text, int);
  int GetSelect() const { return selected_; }  // -1 = none

 private:
  using Line = std::variant<double, QORUnicodeString>;
  void Insert(const Line& content, int line);
  void Select(const Line& content);

  std::vector<Line> lines_;
  int selected_ = -1;
};
