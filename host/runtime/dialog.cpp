/*
 * Keeps a tree of widgets in which a parent owns its children, and runs the connected callbacks
 * when Fire is called. A dialog asked to go away waits in one list shared by the process until
 * DestroyRequested empties it, so a callback can request the end of the very dialog that called
 * it. The editor, file and combo widgets hold plain values and answer out-of-range lines without
 * throwing.
 */
#include "host/runtime/dialog.h"

#include <algorithm>

namespace {

std::vector<QORDialog*>& ToDestroy() {
  static auto& dialogs = *new std::vector<QORDialog*>;
  return dialogs;
}

}  // namespace

QORDialog::QORDialog(QORDialog* parent, const char* name, int) : parent_(parent), title_(name) {
  if (parent_) parent_->children_.push_back(this);
}

QORDialog::~QORDialog() {
  while (!children_.empty()) delete children_.back();  // a child takes itself off the list
  if (parent_) std::erase(parent_->children_, this);
  // Without this, a dialog deleted by its parent while waiting for destruction would be deleted a
  // second time.
  std::erase(ToDestroy(), this);
}

void QORDialog::RequestDelayedDestruction() {
  auto& dialogs = ToDestroy();
  if (std::find(dialogs.begin(), dialogs.end(), this) == dialogs.end()) dialogs.push_back(this);
}

// Takes the last entry anew each round, as one destructor may remove several: with a parent and
// its child both waiting, deleting the parent takes both off.
void QORDialog::DestroyRequested() {
  while (!ToDestroy().empty()) delete ToDestroy().back();
}

void QORDialog::Fire(QORDlgEvent event) {
  const std::vector<Connection> connections = connections_;  // a callback may connect others
  for (const Connection& each : connections)
    if (each.event == event) each.call(this);
}

// Searches depth first: everything below one child comes before the next child. The dialog itself
// is not compared.
QORDialog* QORDialog::FindChild(const QORUnicodeString& title) {
  for (QORDialog* child : children_) {
    if (child->title_ == title) return child;
    if (QORDialog* found = child->FindChild(title)) return found;
  }
  return nullptr;
}

QORUnicodeString QORDlgEditor::GetLine(int line) const {
  return line >= 0 && line < GetLineCount() ? lines_[line] : QORUnicodeString();
}

void QORDlgEditor::ClearLine(int line) {
  if (line == -1)
    lines_.clear();
  else if (line >= 0 && line < GetLineCount())
    lines_.erase(lines_.begin() + line);
}

QORUnicodeString QORDlgFile::GetDirectory() const {
  QORUnicodeString directory, file;
  QORSplitPath(selection_, directory, file);
  return directory;
}

namespace {

template <class Lines, class T>
void ReadLine(const Lines& lines, int line, T& value) {
  if (line < 0 || line >= static_cast<int>(lines.size())) return;
  if (const T* held = std::get_if<T>(&lines[line])) value = *held;
}

}  // namespace

void QORDlgCombo::GetLine(int line, double& value) const { ReadLine(lines_, line, value); }
void QORDlgCombo::GetLine(int line, QORUnicodeString& text) const { ReadLine(lines_, line, text); }

void QORDlgCombo::SetLine(double value, int line, int) { Insert(value, line); }
void QORDlgCombo::SetLine(const QORUnicodeString& text, int line, int) { Insert(text, line); }

void QORDlgCombo::Insert(const Line& content, int line) {
  // With 3 lines, both -1 and 7 give place 3, the end.
  const int place = line < 0 ? GetLineCount() : std::min(line, GetLineCount());
  lines_.insert(lines_.begin() + place, content);
  if (selected_ >= place) ++selected_;
}

void QORDlgCombo::SetSelect(int line, int) { selected_ = line >= 0 && line < GetLineCount() ? line : -1; }
void QORDlgCombo::SetSelect(double value, int) { Select(value); }
void QORDlgCombo::SetSelect(const QORUnicodeString& text, int) { Select(text); }

void QORDlgCombo::Select(const Line& content) {
  const auto found = std::find(lines_.begin(), lines_.end(), content);
  selected_ = found == lines_.end() ? -1 : static_cast<int>(found - lines_.begin());
}
