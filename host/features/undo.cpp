/*
 * Records steps of changes and takes them back or repeats them by exchanging whole object states.
 * The first Touch of an object in a transaction stores a copy of its state; Commit puts the step
 * on the done list, and Undo and Redo move it between done and undone. Each restore swaps the
 * stored states with the present ones, so one step serves both directions. Only when all states
 * are back are links, records, caches and features told to follow. Everything shares the one
 * QORUndoSteps, whose counters tell whether a change belongs to the current step, to the last one
 * or to none.
 */
#include "host/features/undo.h"

#include <optional>
#include <unordered_set>

#include "host/features/document.h"
#include "host/features/events.h"
#include "host/features/feature.h"
#include "host/features/guards.h"
#include "host/features/postponed.h"
#include "host/runtime/error.h"
#include "interfaces/annotation.h"

// The objects of one visit.
class QORTransSynthesis {
 public:
  std::vector<QORBaseUnknown_var> objects;
};

enum class Direction { Back, Forward };  // undo, redo

struct QORUndoSteps {
  using Transaction = std::unique_ptr<QORSpecTransaction>;
  using Objects = std::vector<QORBaseUnknown_var>;

  // Never destroyed, so objects that are touched while the program exits still find it.
  static QORUndoSteps& Get() {
    static QORUndoSteps& steps = *new QORUndoSteps;
    return steps;
  }

  Transaction current;
  std::optional<QORPostponed::Step> postponed;  // as long as there is a current one
  int depth = 0;                                // of transactions begun inside each other
  unsigned number = 0;                          // of the current transaction
  // A count, not a flag: Restore and QORUnrecorded can be active inside each other, and recording
  // resumes when the last of them ends.
  int restoring = 0;                            // nothing is recorded meanwhile, but what settles the step
  std::vector<Transaction> done;
  std::vector<Transaction> undone;
  QORTransSynthesis* synthesis = nullptr;  // of the running visit
  // A step that is over, and yet gets the objects that change because of it.
  class Reopened {
   public:
    explicit Reopened(QORSpecTransaction& step) : entries_(step.entries_) {
      for (const auto& entry : entries_) known_.insert(entry.object);
    }
    void Keep(QORTransactional& object) {
      if (known_.insert(&object).second) entries_.push_back({&object, object.CopyState()});
    }

   private:
    // Refers into the step, which therefore has to outlive this object. Moving the step between
    // the lists does no harm, as only its unique_ptr moves.
    std::vector<QORSpecTransaction::Entry>& entries_;
    std::unordered_set<const QORTransactional*> known_;
  };
  Reopened* settling = nullptr;
  int runningUpdates = 0;
  std::optional<Reopened> updated;           // the last step, by updates that follow it
  // Once set, the last done step no longer describes the present state, so updates stop adding to
  // it. Commit and Step clear it.
  bool isChangedSince = false;               // outside of all steps
  QORSpecTransaction* GetRecording() const;  // the step that a change belongs to now; null: none
  QORSpecTransaction* GetLast() const;       // the one that has led to the present state; null: none, or not alone
  void KeepOutsideOfSteps(QORTransactional& object);

  void Restore(QORSpecTransaction& transaction, Direction direction);
  HRESULT Step(std::vector<Transaction>& from, std::vector<Transaction>& to, Direction direction);
  static void Forget(const QORSpecTransaction& transaction);
  void ForgetUndone();
  bool HaveChanged(const QORFeatureContainer* container) const;  // something in it
  Transaction TakeUnchanged();                                   // the current one. Null: something has changed in it

 private:
  static void Exchange(std::vector<QORSpecTransaction::Entry>& entries);
  void Exchange(QORSpecTransaction& transaction);
  void VisitCaches(const Objects& live, Direction direction);
  static void TellFeatures(const Objects& live);
};

// ----------------------------------------------------------------------------------------------------------- Recording

void QORTransactional::Touch() {
  QORUndoSteps& steps = QORUndoSteps::Get();
  // Has to come before the test of restoring: settling happens inside Restore, where the next line
  // returns.
  if (steps.settling) steps.settling->Keep(*this);
  // The number makes later touches cheap: an object first touched in transaction 5 gets touchedIn_
  // 5 and returns here until transaction 6, where its state is copied anew.
  if (steps.restoring || (steps.current && touchedIn_ == steps.number) || !IsRecorded()) return;
  if (!steps.current) return steps.KeepOutsideOfSteps(*this);
  touchedIn_ = steps.number;
  steps.current->entries_.push_back({this, CopyState(), IsNull() != 0});
}

void QORTransactional::TouchFound() {
  QORSpecTransaction* const step = QORUndoSteps::Get().GetLast();
  if (step && std::ranges::none_of(step->found_, [this](const auto& entry) { return entry.object == this; }))
    step->found_.push_back({this, CopyState()});
}

QORSpecTransaction* QORUndoSteps::GetLast() const {
  // A current step without entries has not moved the state yet, so the question passes to the last
  // done step.
  if (current && !current->entries_.empty()) return current.get();
  return isChangedSince || done.empty() ? nullptr : done.back().get();
}

QORSpecTransaction* QORUndoSteps::GetRecording() const {
  if (current) return current.get();
  return runningUpdates && !isChangedSince && !done.empty() ? done.back().get() : nullptr;
}

void QORUndoSteps::KeepOutsideOfSteps(QORTransactional& object) {
  // A change while no update runs cuts the tie to the last step, and GetRecording then gives null.
  // A change by an update is a consequence of that step and joins its entries, so that undo puts
  // it back too.
  if (!runningUpdates) isChangedSince = true;
  if (!GetRecording()) return;
  if (!updated) updated.emplace(*done.back());
  updated->Keep(object);
}

QORUpdateOfStep::QORUpdateOfStep() { ++QORUndoSteps::Get().runningUpdates; }
QORUpdateOfStep::~QORUpdateOfStep() { --QORUndoSteps::Get().runningUpdates; }

HRESULT QORSpecTransaction::Register(QORSpecModification* record) {
  if (!record) return E_INVALIDARG;
  records_.emplace_back(record);
  return S_OK;
}

bool QORSpecTransaction::HasChangedNothing() const {
  // An object that was null at its first touch and is null again was created and deleted within
  // the step. Such entries, or none at all, leave nothing to undo; a registered record does.
  return records_.empty() &&
         std::ranges::all_of(entries_, [](const Entry& entry) { return entry.isNew && entry.object->IsNull(); });
}

QORSpecTransaction* QORSpecObjServices::GetCurrentTransaction(const QORISpecObject_var&) {
  const QORUndoSteps& steps = QORUndoSteps::Get();
  return steps.restoring ? nullptr : steps.GetRecording();
}

// ----------------------------------------------------------------------------------------------------------- Restoring

void QORUndoSteps::Exchange(std::vector<QORSpecTransaction::Entry>& entries) {
  for (auto& entry : entries) {
    std::shared_ptr<void> replaced = entry.object->CopyState();
    // The entry now holds the state for the way back. If a value went from 3 to 5, the entry holds
    // 3; undo sets 3 and keeps 5, redo sets 5 and keeps 3.
    entry.object->SetState(std::exchange(entry.state, std::move(replaced)));
  }
}

void QORUndoSteps::Exchange(QORSpecTransaction& transaction) {
  // Whether the last link to an object is gone can only be told when all states are back.
  const QORCounted later(QORLinkIndex::postponed);
  Exchange(transaction.found_);
  Exchange(transaction.entries_);
  Reopened all(transaction);
  settling = &all;
  const std::vector<QORSpecTransaction::Entry> exchanged = transaction.entries_;  // settling may add to them
  for (const auto& entry : exchanged) entry.object->TakeBackParts(entry.state);
  // By index, with the size read anew each time: GoIfGivenUp may add entries, which would
  // invalidate iterators, and those entries get their turn as well.
  for (std::size_t i = 0; i < transaction.entries_.size(); ++i)
    QORVar<QORTransactional>(transaction.entries_[i].object)->GoIfGivenUp();
  settling = nullptr;
}

void QORUndoSteps::Restore(QORSpecTransaction& transaction, Direction direction) {
  const QORCounted notRecorded(restoring);
  const QORPostponed::Scope postponed;
  // Collected before the exchange, which overwrites the answer.
  std::unordered_set<const QORTransactional*> wereNull;
  for (const auto& entry : transaction.entries_)
    if (entry.object->IsNull()) wereNull.insert(entry.object);
  Exchange(transaction);

  Objects live, revived, lost;
  for (const auto& entry : std::vector(transaction.entries_)) {
    // Both moments decide. Undoing a deletion turns null into live: revived. Undoing a creation
    // turns live into null: lost. Null both times is neither, and only a feature among those is
    // marked for a later update.
    const bool wasNull = wereNull.contains(entry.object);
    if (entry.object->IsNull()) {
      if (!wasNull) {
        entry.object->DropExtensions();
        lost.emplace_back(entry.object);
      }
      // In a closed document nothing can be brought in line: that is left to the first update after it is loaded.
      if (const QORISpecObject_var feature = wasNull ? QORFeature::Of(entry.object) : nullptr) feature->SetUpToDate(0);
      continue;
    }
    live.emplace_back(entry.object);
    if (wasNull) revived.emplace_back(entry.object);
  }
  QORLinkIndex::TellLeftObjects();

  // An update outside the transaction may have computed from the states that are left now.
  for (const auto& entry : transaction.entries_)
    if (QORFeature* feature = entry.object->IsNull() ? nullptr : QORFeature::Of(entry.object))
      feature->MarkChangesSince(entry.state);

  // All states are back: whoever fails to follow stops nobody else.
  for (const auto& record : transaction.records_) QORTry("undo", [&] { record->OnRestore(); });
  VisitCaches(live, direction);
  for (const QORBaseUnknown_var& object : revived)
    if (!object->IsNull())
      if (const QORIDrwSubscriber_var subscriber = object) QORTry("undo", [&] { subscriber->DoConnection(); });
  TellFeatures(live);
  for (const QORBaseUnknown_var& object : lost) QORTellParentsOfLoss(object);
  // Still inside notRecorded, so what the postponed work changes enters no step.
  QORPostponed::Finish();
}

void QORUndoSteps::VisitCaches(const Objects& live, Direction direction) {
  for (const QORBaseUnknown_var& object : live) {
    if (object->IsNull()) continue;
    const QORIDftCacheCompAppUndo_var caches = object;
    if (!caches) continue;
    QORTransSynthesis visited{{object}};
    // GetVisitorForAbort has no parameter for the objects; CreateVisitor gets them from this
    // field. It points to a local, so it is cleared before the next round.
    synthesis = &visited;
    QORTry("undo", [&] {
      QORIUndoVisitor_var visitor;
      const HRESULT result = direction == Direction::Back ? caches->GetVisitorForAbort(visitor.Receive(), 0)
                                                          : caches->GetVisitorForRedo(visitor.Receive(), 0);
      if (SUCCEEDED(result) && visitor) visitor->Visit();
    });
    synthesis = nullptr;
  }
}

// Each feature once. An object that has nothing to bring in line stands for the nearest feature above it that has.
void QORUndoSteps::TellFeatures(const Objects& live) {
  std::vector<QORIDrwUndoRedo_var> told;
  std::unordered_set<const QORBaseUnknown*> known;
  for (const QORBaseUnknown_var& object : live) {
    QORFeature* feature = QORFeature::Of(object);
    while (feature && feature->IsAKindOf("EarlySpec") && feature->GetFather()) feature = feature->GetFather();
    QORIDrwUndoRedo_var answer = feature ? QORIDrwUndoRedo_var(feature) : QORIDrwUndoRedo_var(object);
    while (!answer && feature && (feature = feature->GetFather())) answer = feature;
    if (answer && known.insert(answer->GetImpl()).second) told.push_back(answer);
  }
  // Called after the collecting is done, because one feature's reaction may delete another; hence
  // the test for null.
  for (const QORIDrwUndoRedo_var& each : told)
    if (!each->IsNull()) QORTry("undo", [&] { each->AfterUndoRedo(); });
}

HRESULT QORUndoSteps::Step(std::vector<Transaction>& from, std::vector<Transaction>& to, Direction direction) {
  if (current || restoring) return E_FAIL;
  if (from.empty()) return S_FALSE;
  // Refers to the entries of the step that is about to leave its list, so it has to go first.
  updated.reset();
  to.push_back(std::move(from.back()));
  from.pop_back();
  isChangedSince = false;
  Restore(*to.back(), direction);
  return S_OK;
}

void QORUndoSteps::Forget(const QORSpecTransaction& transaction) {
  for (const auto& record : transaction.records_) record->OnForget();
}

void QORUndoSteps::ForgetUndone() {
  // The list is emptied before the records hear of it, so an OnForget that comes back here finds
  // no undone steps.
  for (const Transaction& transaction : std::exchange(undone, {})) Forget(*transaction);
}

QORUnrecorded::QORUnrecorded() { ++QORUndoSteps::Get().restoring; }
QORUnrecorded::~QORUnrecorded() { --QORUndoSteps::Get().restoring; }

// ------------------------------------------------------------------------------------------------------------ Commands

void QORUndoManager::Begin() {
  QORUndoSteps& steps = QORUndoSteps::Get();
  // Only the outermost pair counts. Begin, Begin, Commit, Commit takes depth through 1, 2, 1, 0,
  // and the last Commit alone stores the step.
  if (steps.depth++) return;
  steps.current = std::make_unique<QORSpecTransaction>();
  steps.postponed.emplace();
  ++steps.number;
}

void QORUndoManager::Commit() {
  QORUndoSteps& steps = QORUndoSteps::Get();
  if (!steps.depth || --steps.depth) return;
  // Runs while current is still set, so the changes it makes are recorded in this step.
  QORPostponed::Finish();  // belongs to it
  steps.postponed.reset();
  auto ended = std::move(steps.current);
  // Leaves before ForgetUndone: a command that changed nothing does not cost the user the steps
  // that can be redone.
  if (ended->HasChangedNothing()) return;
  steps.ForgetUndone();
  steps.updated.reset();
  steps.done.push_back(std::move(ended));
  steps.isChangedSince = false;
}

void QORUndoManager::Abort() {
  QORUndoSteps& steps = QORUndoSteps::Get();
  if (!steps.depth) return;
  // Ends all levels at once; the Commits of the outer levels then find depth 0 and return.
  steps.depth = 0;
  const auto ended = std::move(steps.current);
  steps.Restore(*ended, Direction::Back);
  steps.postponed.reset();
  // After Restore, since the records have to take part in it before they are let go. The undone
  // steps stay.
  QORUndoSteps::Forget(*ended);
}

HRESULT QORUndoManager::Undo() {
  QORUndoSteps& steps = QORUndoSteps::Get();
  return steps.Step(steps.done, steps.undone, Direction::Back);
}

HRESULT QORUndoManager::Redo() {
  QORUndoSteps& steps = QORUndoSteps::Get();
  return steps.Step(steps.undone, steps.done, Direction::Forward);
}

bool QORUndoSteps::HaveChanged(const QORFeatureContainer* container) const {
  const auto isIn = [container](const QORSpecTransaction::Entry& entry) {
    const QORFeature* const feature = QORFeature::Of(entry.object);
    return feature && feature->GetContainer() == container;
  };
  const auto hasChanged = [&](const Transaction& step) { return std::ranges::any_of(step->entries_, isIn); };
  return std::ranges::any_of(done, hasChanged) || std::ranges::any_of(undone, hasChanged);
}

QORLaterStep::QORLaterStep(const QORIContainer_var& container)
    : isStep_(QORUndoSteps::Get().HaveChanged(QORFeatureContainer::Of(container))) {
  if (isStep_) QORUndoManager::Begin();
}
QORLaterStep::~QORLaterStep() {
  // Goes by the stored answer, not by the lists, which may have changed meanwhile: Commit must
  // match the Begin of the constructor.
  if (isStep_) QORUndoManager::Commit();
}

QORUndoSteps::Transaction QORUndoSteps::TakeUnchanged() {
  // Only entries count here, not records. While the step is out, depth stays as it is, but current
  // is null, so changes are treated as those outside of steps until QORFormerStep puts it back.
  return current && current->entries_.empty() ? std::move(current) : nullptr;
}

QORFormerStep::QORFormerStep() : waiting_(QORUndoSteps::Get().TakeUnchanged()) {}
QORFormerStep::~QORFormerStep() {
  if (waiting_) QORUndoSteps::Get().current = std::move(waiting_);
}

// ------------------------------------------------------------------------------------------------------------ Visitors

int QORTransSynthIterator::Next(QORSpecState& state) {
  if (!synthesis_ || position_ >= static_cast<int>(synthesis_->objects.size())) return -1;
  state.object = synthesis_->objects[position_++];
  return 0;
}

QORRichUndoVisitor* QORRichAppUndoExt::CreateVisitor(QORTransSynthesis* synthesis, int mode) {
  return new QORRichUndoVisitor(synthesis, GetImpl(), mode);
}

HRESULT QORRichAppUndoExt::GetVisitorForAbort(QORIUndoVisitor** visitor, int mode) {
  if (!visitor) return E_INVALIDARG;
  *visitor = CreateVisitor(QORUndoSteps::Get().synthesis, mode);
  return *visitor ? S_OK : E_FAIL;
}

HRESULT QORRichAppUndoExt::GetVisitorForRedo(QORIUndoVisitor** visitor, int mode) {
  // The states are exchanged before a visitor is asked for, so both directions leave it the same
  // work.
  return GetVisitorForAbort(visitor, mode);
}
