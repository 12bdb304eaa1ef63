// Undo and redo.
//
// A transaction keeps the state that each object had before its first change. Undo exchanges these states with those
// that it finds, redo exchanges them again, and then the objects bring in line what is kept outside them. One that has
// changed nothing, such as a refused paste, or was given up, leaves no step: what was undone can still be redone.
//
// An update that follows a transaction belongs to it, unless something was changed in between: whatever it finds out
// anew because of the step comes back with it. So does what was found out about other objects than it has changed: a
// former state tells nothing that was only learned later.
//
// A change outside a transaction cannot be undone. So a part that was added outside one stays with its owner when an
// earlier step of the owner is undone, and goes and comes back with it. It also goes when its place is taken.
#pragma once

#include <memory>
#include <vector>

#include "host/features/transactional.h"
#include "interfaces/lifecycle.h"

// The host's commands.
struct QORUndoManager {
  static void Begin();  // inside a transaction: joins it
  static void Commit();
  static void Abort();    // puts everything back, with nothing to redo
  static HRESULT Undo();  // S_FALSE when there is nothing to undo; E_FAIL inside a transaction
  static HRESULT Redo();
};

// No transaction records what is done while one lives: for what has to stay, whatever is undone.
class QORUnrecorded {
 public:
  QORUnrecorded();
  QORUnrecorded(const QORUnrecorded&) = delete;
  ~QORUnrecorded();
};

// A record of something outside the objects, told when its transaction is undone or redone.
class QORSpecModification : public QORImplements<> {
  QOR_CLASS(QORSpecModification, QORBaseUnknown, QORImplementation)
 public:
  virtual void OnRestore() {}  // after undo and after redo
  virtual void OnForget() {}   // the transaction can be neither undone nor redone any more
};

// While one lives, an update runs. That may be one annotation, built by whoever reads it or wants it drawn at once.
class QORUpdateOfStep {
 public:
  QORUpdateOfStep();
  QORUpdateOfStep(const QORUpdateOfStep&) = delete;
  ~QORUpdateOfStep();
};

class QORSpecTransaction {
 public:
  HRESULT Register(QORSpecModification* record);  // holds a reference

 private:
  friend class QORTransactional;
  friend struct QORUndoManager;
  friend struct QORUndoSteps;
  bool HasChangedNothing() const;  // all that it has made is gone again
  struct Entry {
    QORVar<QORTransactional> object;
    std::shared_ptr<void> state;  // the one that undo, and after it redo, puts back
    bool isNew = false;           // made by the transaction
  };
  std::vector<Entry> entries_;
  std::vector<Entry> found_;  // of the objects that keep what was found out
  std::vector<QORVar<QORSpecModification>> records_;
};

// For what would be undone in part with earlier steps. While one lives, a step of its own if earlier ones have changed
// something in the container, also undone ones. Else it just stays, as the start of a new drawing does.
class QORLaterStep {
 public:
  explicit QORLaterStep(const QORIContainer_var& container);
  QORLaterStep(const QORLaterStep&) = delete;
  ~QORLaterStep();

 private:
  const bool isStep_;
};

// While one lives, a step that has begun and changed nothing yet waits: what an update finds out belongs to the one
// before, and a command that changes nothing itself leaves no step.
class QORFormerStep {
 public:
  QORFormerStep();
  QORFormerStep(const QORFormerStep&) = delete;
  ~QORFormerStep();

 private:
  std::unique_ptr<QORSpecTransaction> waiting_;
};

// What a transaction did to one object, as its undo visitor sees it.
class QORTransSynthesis;
struct QORSpecState {
  QORBaseUnknown_var object;
};
class QORTransSynthIterator {
 public:
  explicit QORTransSynthIterator(QORTransSynthesis* synthesis) : synthesis_(synthesis) {}
  int Next(QORSpecState& state);  // negative at the end

 private:
  QORTransSynthesis* synthesis_;
  int position_ = 0;
};

class QORRichUndoVisitor : public QORImplements<QORIUndoVisitor> {
  QOR_CLASS(QORRichUndoVisitor, QORBaseUnknown, QORImplementation)
 public:
  QORRichUndoVisitor(QORTransSynthesis* synthesis, QORBaseUnknown* object, int mode)
      : synthesis_(synthesis), object_(object), mode_(mode) {}

  HRESULT Visit() override { return DoVisit(); }
  virtual HRESULT DoVisit() { return VisitSynthesis(); }
  virtual HRESULT VisitSynthesis() { return S_OK; }

  QORTransSynthesis* GetTransactionSynthesis() { return synthesis_; }
  QORBaseUnknown_var GetAppUndo() { return object_; }
  int GetMode() const { return mode_; }

 private:
  QORTransSynthesis* synthesis_;  // lives as long as the visit
  QORBaseUnknown_var object_;
  int mode_;
};

// Base of the extensions that give an object its undo visitor.
class QORRichAppUndoExt : public QORImplements<QORIDftCacheCompAppUndo> {
  QOR_CLASS(QORRichAppUndoExt, QORBaseUnknown, QORDataExtension)
 public:
  virtual HRESULT DoCreateSynthesis() { return S_OK; }
  // New, with one reference.
  virtual QORRichUndoVisitor* CreateVisitor(QORTransSynthesis* synthesis, int mode);

  HRESULT GetVisitorForAbort(QORIUndoVisitor** visitor, int mode) override;  // for undo too
  HRESULT GetVisitorForRedo(QORIUndoVisitor** visitor, int mode) override;
  HRESULT CommitTransaction(int, int) override { return S_OK; }
  HRESULT ForgetTransaction(int) override { return S_OK; }
};
