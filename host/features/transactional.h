// Objects whose state takes part in undo and redo.
#pragma once

#include <memory>

#include "host/runtime/object.h"

class QORTransactional : public QORImplements<> {
 protected:
  // Call it before each change: the first one inside a transaction keeps the state that undo puts back.
  void Touch();
  // The same before it takes in what was found out about others, which changes nothing: that comes and goes with the
  // step that has led to the present state.
  void TouchFound();

  // The whole state that undo and redo exchange; null where there is nothing to keep.
  virtual std::shared_ptr<void> CopyState() const { return nullptr; }
  virtual void SetState(const std::shared_ptr<void>&) {}
  // Changes outside transactions may leave owners and parts apart when the states of a step are exchanged. First every
  // object takes back the parts of the state that was replaced; then those go that nobody holds. What is touched by
  // this belongs to the step from now on.
  virtual void TakeBackParts(const std::shared_ptr<void>& replaced) { (void)replaced; }
  virtual void GoIfGivenUp() {}
  virtual bool IsRecorded() const { return true; }

 private:
  friend struct QORUndoManager;
  friend struct QORUndoSteps;
  unsigned touchedIn_ = 0;  // number of the last transaction that has this object's state
};
