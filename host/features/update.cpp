// Which features are out of date, and how they are brought up to date.
//
// A change marks everything that depends on it, however far. An update builds the inputs of a feature first, each once
// in a run, then the feature, which marks its dependents again.
//
// Features may depend on each other in a ring. Each of them is built once, the one that the update came to first as the
// last, and then all count as up to date: a feature does not mark what was built on its own way, for it.
//
// An update goes only where it has work: a mark wakes whoever looks at the marked feature in an update, which are its
// dependents and its owner, and these their owners, up to the container. Owners remember which of their parts are
// awake, so that one change costs the same among ten and among ten thousand. They sleep again when an update leaves
// nothing out of date there. A type that comes to be out of date without a mark never sleeps.
//
// A mark that comes from further away than a feature's inputs only says that something may have changed. When they turn
// out to be as they were at its last build, it rests: it is up to date again without a build. An input tells by
// HasChanged whether its build has made a difference.
//
// Marks spread and chains are updated without recursion, however long they are. A feature remembers that everything
// that depends on it is marked, so that its next change costs nothing. This ends, for it and for everything in front of
// it, as soon as one of the dependents is built.
//
// What is built may write on features that an update has passed already, as a dimension does on its value, which a note
// in an earlier view quotes. So the update of a container runs again until nothing is left that it has put out of date.
#include <algorithm>
#include <set>
#include <unordered_set>

#include "host/features/bring_up_to_date.h"
#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/features/guards.h"
#include "host/features/postponed.h"
#include "host/features/telling.h"
#include "host/features/undo.h"
#include "host/features/unmarked.h"
#include "host/runtime/error.h"
#include "host/runtime/system.h"
#include "interfaces/annotation.h"

namespace {

unsigned currentRun = 0;  // of the outermost update
int openMarks = 0;        // made in this run, and not built since
int runningUpdates = 0;
int runningBuilds = 0;
int documentUpdates = 0;
unsigned currentDocumentUpdate = 0;  // the outermost one
int failures = 0;                    // of all updates so far
int lastStamp = 0;

struct Failure {
  QORVar<QORFeature> feature;
  std::string text;
};
auto& toldFailures = *new std::vector<Failure>;  // of that document update

bool IsUpToDate(QORFeature* feature, const QORBaseUnknown_var& domain) {
  const QORISpecObject_var object = feature;
  return !object || object->IsUpToDate(domain);
}

// The first document update that told that the feature can't be built; 0: it is built.
struct ToldFailure final : QORFeatureData {
  unsigned update = 0;
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<ToldFailure>(*this); }
};

void SetToldIn(QORFeature& feature, unsigned update) {
  const auto* told = feature.GetData<ToldFailure>();
  if ((told ? told->update : 0) != update) feature.ChangeData<ToldFailure>().update = update;
}

bool HasToTell(QORFeature& failed) {
  using enum QORITelling::Telling;
  const QORITelling_var feature = &failed;
  const auto telling = feature ? feature->TellsFailure() : Always;
  if (telling != Once || !documentUpdates) return telling != Never;
  const auto* told = failed.GetData<ToldFailure>();
  if (!told || !told->update) SetToldIn(failed, currentDocumentUpdate);
  return failed.GetData<ToldFailure>()->update == currentDocumentUpdate;
}

// What a user knows by name: the annotation that depends on the feature in its drawing, else the feature itself.
std::string NameOnSheet(QORFeature& failed) {
  std::vector<QORFeature*> reached = {&failed};
  std::unordered_set<const QORFeature*> known = {&failed};
  for (std::size_t next = 0; next < reached.size(); ++next) {
    if (QORIDrwAnnotation_var(reached[next])) {
      const QORISaying_var saying = reached[next];
      const QORUnicodeString shown = saying ? saying->GetShownText() : "";
      return (shown == "" ? reached[next]->GetName() : reached[next]->GetName() + " (" + shown + ")").ConvertToChar();
    }
    reached[next]->ForEachDependent([&](QORFeature& dependent) {
      if (dependent.GetContainer() == failed.GetContainer() && known.insert(&dependent).second)
        reached.push_back(&dependent);
    });
  }
  return failed.GetName().ConvertToChar();
}

// Members of a container that could not be built, and no update of all of it has told so yet.
struct Untold {
  std::set<int> numbers;
};

// The next update of its document tries it again, whoever else sleeps there by then, and tells of it.
void LeaveUntold(const QORFeature& failed) {
  if (failed.GetContainer()) failed.GetContainer()->GetFindings<Untold>().numbers.insert(failed.GetNumber());
}

// Null: there is no cause but the feature itself.
void ReportFailure(QORFeature& failed, QORError_var cause) {
  std::string text = NameOnSheet(failed) + " can't be updated";
  if (cause)
    text += std::string(": ") + cause->GetText().ConvertToChar();
  else
    cause = QORError_var::Adopt(new QORError(text.c_str()));
  QORError::QORSetLastError(cause);
  ++failures;
  if (documentUpdates)
    toldFailures.push_back({&failed, text});
  else
    LeaveUntold(failed);
}

bool IsLeft(const Failure& failure) { return !failure.feature->IsNull() && !IsUpToDate(failure.feature, nullptr); }

// A dimension and what it is tied to may both tell of it.
void LogFailures() {
  std::unordered_set<std::string> logged;
  for (const Failure& each : toldFailures)
    if (IsLeft(each) && logged.insert(each.text).second) QORSysLogError(each.text.c_str());
}

// Updates another feature on the way. In the update of a document an error stops nobody else and is told at the end,
// else it reaches the caller.
void UpdateOther(const QORISpecObject_var& other, const QORBaseUnknown_var& domain) {
  try {
    other->Update(domain);
  } catch (const std::exception& error) {
    if (!documentUpdates) throw;
    const auto* const own = dynamic_cast<const QORError::ThrowSmartPtr*>(&error);
    ReportFailure(*QORFeature::Of(other),
                  own ? QORError_var((*own).operator->()) : QORError_var::Adopt(new QORError(error.what())));
  }
}

}  // namespace

// --------------------------------------------------------------------------------------------------------------- Marks

// Objects that are never built are looked through.
template <class F>
void QORUpdateState::ForEachBuiltDependent(F visit) {
  static unsigned lastCall = 0;
  const unsigned call = ++lastCall;
  std::vector<QORUpdateState*> passed;
  const auto visitDependents = [&](const QORUpdateState& of) {
    of.feature_.ForEachDependent([&](QORFeature& dependent) {
      QORUpdateState& state = dependent.update_;
      if (dependent.IsBuilt()) {
        visit(state);
      } else if (state.passedIn_ != call) {
        state.passedIn_ = call;
        passed.push_back(&state);
      }
    });
  };
  visitDependents(*this);
  for (std::size_t next = 0; next < passed.size(); ++next) visitDependents(*passed[next]);
}

// Marks what depends on a change, step by step.
class QORUpdateState::Marking {
 public:
  // What was built for the builder on its way stays up to date. Null: there is none.
  explicit Marking(const QORUpdateState* builder) : builder_(builder) {}

  void From(QORUpdateState& changed) {
    changed.areDependentsMarked_ = true;
    reached_.push_back(&changed);
    Finish();
  }
  void From(const QORIncomingLinks& links) {
    for (const QORIncomingLink& link : links)
      if (link.isInput) Reach(link.holder->update_);
    Finish();
  }

 private:
  void Finish() {
    for (std::size_t next = 0; next < reached_.size(); ++next)
      reached_[next]->feature_.ForEachDependent([this](QORFeature& dependent) { Reach(dependent.update_); });
    if (!isComplete_)
      for (QORUpdateState* state : reached_) state->areDependentsMarked_ = false;
  }

  void Reach(QORUpdateState& dependent) {
    if (dependent.isBuilding_) return;  // marks its dependents itself when it is built
    if (dependent.feature_.IsBuilt()) {
      // A part of a feature under construction is left alone, and so is the other side of a ring.
      if (dependent.GetBuilder() || WasBuiltForBuilder(dependent)) {
        isComplete_ = false;
        return;
      }
      dependent.SetMark();
    }
    if (dependent.areDependentsMarked_) return;
    if (dependent.isOnItsWay_) {
      dependent.owesDependents_ = true;
      isComplete_ = false;
      return;
    }
    dependent.areDependentsMarked_ = true;
    reached_.push_back(&dependent);
  }

  bool WasBuiltForBuilder(const QORUpdateState& dependent) const {
    return builder_ && dependent.doneAt_ > builder_->wayBegan_ && builder_->Needs(dependent);
  }

  const QORUpdateState* builder_;
  std::vector<QORUpdateState*> reached_;
  bool isComplete_ = true;
};

// The feature under construction that this one belongs to, which may be itself; null when there is none.
const QORUpdateState* QORUpdateState::GetBuilder() const {
  if (runningBuilds)
    for (const QORFeature* feature = &feature_; feature; feature = feature->GetFather())
      if (feature->update_.isBuilding_) return &feature->update_;
  return nullptr;
}

// Whether the other one was built on this one's way as an input of it, however far.
bool QORUpdateState::Needs(const QORUpdateState& other) const {
  std::unordered_set<const QORFeature*> known;
  std::vector<QORVar<QORFeature>> inputs = feature_.GetInputs();
  for (std::size_t next = 0; next < inputs.size(); ++next) {
    const QORFeature* input = inputs[next];
    if (input == &other.feature_) return true;
    if (input->update_.doneAt_ <= wayBegan_ || !known.insert(input).second) continue;
    for (const auto& further : input->GetInputs()) inputs.push_back(further);
  }
  return false;
}

void QORUpdateState::Mark() {
  // What a feature writes on itself and on its parts while it is built does not put them out of date.
  if (feature_.IsBuilt() && !GetBuilder()) {
    isDisturbed_ = true;
    SetMark();
    SpreadMarks();  // its build will tell whether they are disturbed
  } else {
    MarkDependents();
  }
}

void QORUpdateState::SetMark() {
  if (isMarked_) return;
  isMarked_ = true;
  markedIn_ = currentRun;
  ++openMarks;
  triedIn_ = 0;
  Wake();
  WakeDependents();
}

void QORUpdateState::Clear() {
  if (isMarked_ && markedIn_ == currentRun) --openMarks;
  isMarked_ = false;
  ForgetInInputs();
}

void QORUpdateState::BuiltElsewhere() {
  Clear();
  isDisturbed_ = false;
  DisturbDependents();
}

void QORUpdateState::MarkDependents() {
  DisturbDependents();
  SpreadMarks();
}

void QORUpdateState::SpreadMarks() {
  if (!areDependentsMarked_) Marking(GetBuilder()).From(*this);
}

void QORUpdateState::MarkHolders(const QORIncomingLinks& links) {
  for (const QORIncomingLink& link : links)
    if (link.isInput) link.holder->update_.Disturb();
  Marking(nullptr).From(links);
}

void QORUpdateState::Written() {
  if (!isDisturbed_ && feature_.IsBuilt() && !GetBuilder()) isDisturbed_ = true;
}

void QORUpdateState::Disturb() {
  isDisturbed_ = true;
  if (!feature_.IsBuilt()) DisturbDependents();
}

void QORUpdateState::DisturbDependents() {
  ForEachBuiltDependent([](QORUpdateState& dependent) { dependent.isDisturbed_ = true; });
}

void QORUpdateState::DependentAdded() {
  if (!areDependentsMarked_) return;
  areDependentsMarked_ = false;
  std::vector<QORVar<QORFeature>> changed = {&feature_};
  for (std::size_t next = 0; next < changed.size(); ++next)
    for (const auto& input : changed[next]->GetInputs())
      if (std::exchange(input->update_.areDependentsMarked_, false)) changed.push_back(input);
}

void QORUpdateState::LinksReplaced() {
  areDependentsMarked_ = false;
  isDisturbed_ = true;
  DisturbDependents();
  ForgetInInputs();
  hasWork_ = true;
  ExpectUpdate();
  WakeDependents();
}

void QORUpdateState::ForgetInInputs() {
  for (const auto& input : feature_.GetInputs()) input->update_.DependentAdded();
}

// -------------------------------------------------------------------------------------------------------------- Waking

void QORUpdateState::Wake() {
  if (hasWork_) return;
  hasWork_ = true;
  ExpectUpdate();
}

// Updates come from whose output this is, or else from the container.
void QORUpdateState::ExpectUpdate() {
  for (const QORIncomingLink& link : feature_.GetIncomingLinks()) ExpectUpdateBy(link);
  if (feature_.IsBuilt() && !feature_.GetFather() && feature_.GetContainer())
    feature_.GetContainer()->GetWaiting().Put(feature_.GetNumber());
}

void QORUpdateState::ExpectUpdateBy(const QORIncomingLink& link) {
  if (link.isInput || !hasWork_ || !feature_.IsBuilt()) return;
  const QORFeatureAttribute* attribute =
      link.holder->state_.attributes.FindIf([&](const auto& each) { return each.key.Is(*link.GetKey()); });
  if (!attribute || attribute->quality != sp_OUT) return;
  QORUpdateState& owner = link.holder->update_;
  owner.wokenOutputs_.Put({{attribute->place, link.number}, feature_.self_});
  owner.Wake();
}

void QORUpdateState::OwnerGone() {
  if (hasWork_) ExpectUpdate();
}

void QORUpdateState::LinkAdded() {
  if (feature_.IsBuilt())
    Wake();
  else
    WakeDependents();
}

void QORUpdateState::WakeDependents() {
  ForEachBuiltDependent([](QORUpdateState& dependent) { dependent.Wake(); });
}

bool QORUpdateState::NeedsVisit() const {
  if (!hasWork_ || !feature_.IsBuilt()) return false;
  const QORIUnmarked_var unmarked = &feature_;
  return isMarked_ || (unmarked && unmarked->IsAskedAtEachUpdate());
}

// Sleeps until it is woken, if nothing is left to do.
void QORUpdateState::Settle() {
  if (NeedsVisit() || !feature_.IsRecorded()) return;
  for (const auto& input : feature_.GetInputs())
    if (input->update_.NeedsVisit()) return;
  if (!FindWokenOutput({})) hasWork_ = false;
}

// -------------------------------------------------------------------------------------------------------------- Update

// A feature whose inputs are looked at, until it is built.
class QORUpdateState::OnItsWay {
 public:
  explicit OnItsWay(QORFeature* feature) : feature(feature), inputs(feature->GetInputs()) {
    QORUpdateState& state = feature->update_;
    if (!state.isOnItsWay_) state.wayBegan_ = lastStamp;
    state.isOnItsWay_ = true;
  }
  OnItsWay(const OnItsWay&) = delete;
  ~OnItsWay() { feature->update_.EndWay(); }

  const QORVar<QORFeature> feature;
  const std::vector<QORVar<QORFeature>> inputs;
  std::size_t next = 0;
};

void QORUpdateState::EndWay() {
  isOnItsWay_ = false;
  // Marked on its way, and not built after all.
  if (std::exchange(owesDependents_, false) && !areDependentsMarked_) Marking(this).From(*this);
}

void QORUpdateState::UpdateInputs(OnItsWay& way, const QORBaseUnknown_var& domain) {
  std::vector<std::unique_ptr<OnItsWay>> waiting;
  while (true) {
    OnItsWay& last = waiting.empty() ? way : *waiting.back();
    if (last.next < last.inputs.size()) {
      QORFeature* input = last.inputs[last.next++];
      const QORUpdateState& state = input->update_;
      if (!state.hasWork_ || !input->IsBuilt()) continue;
      if (state.isOnItsWay_ || state.isUpdating_ || state.WasTriedInThisRun()) continue;
      if (!IsUpToDate(input, domain)) waiting.push_back(std::make_unique<OnItsWay>(input));
      continue;
    }
    if (waiting.empty()) return;
    UpdateOther(last.feature, domain);  // whatever comes of it, those that need it are built
    waiting.pop_back();
  }
}

int QORUpdateState::Update(QORSpecObjectExt& behaviour, const QORBaseUnknown_var& domain) {
  if (feature_.IsNull() || !feature_.IsBuilt() || isUpdating_ || !hasWork_) return 0;
  if (!runningUpdates) ++currentRun;
  const QORCounted running(runningUpdates);
  const QORUpdateOfStep recorded;
  const QORPostponed::Scope postponed;
  const QORVar<QORFeature> held = &feature_;
  const QORFlagged updating(isUpdating_);
  triedIn_ = currentRun;
  {
    OnItsWay way(&feature_);
    UpdateInputs(way, domain);
    if (!feature_.IsNull() && MayRest(way)) Rest();
    if (!feature_.IsNull() && !behaviour.IsUpToDate(domain))
      if (const int result = Build(behaviour)) return result;
  }
  UpdateOutputs(domain);
  if (!feature_.IsNull()) Settle();
  return 0;
}

bool QORUpdateState::MayRest(const OnItsWay& way) const {
  return isMarked_ && !isDisturbed_ && std::ranges::none_of(way.inputs, [](const QORVar<QORFeature>& input) {
           return input->IsBuilt() && (input->update_.isMarked_ || input->update_.isOnItsWay_);
         });
}

void QORUpdateState::Rest() {
  doneAt_ = ++lastStamp;
  Clear();
  owesDependents_ = false;
}

int QORUpdateState::Build(QORSpecObjectExt& behaviour) {
  const QORCounted building(runningBuilds);
  const QORFlagged built(isBuilding_);
  const QORError_var known = QORError::QORGetLastError();
  feature_.BindFound();
  if (const int result = behaviour.Build()) {
    SetMark();
    isDisturbed_ = true;
    DisturbDependents();
    if (!HasToTell(feature_)) return result;
    QORError_var cause = QORError::QORGetLastError();
    if (cause == known) cause = nullptr;
    ReportFailure(feature_, cause);
    return result;
  }
  stamp_ = ++lastStamp;
  SetToldIn(feature_, 0);
  Rest();
  isDisturbed_ = false;
  if (behaviour.HasChanged()) MarkDependents();
  feature_.Tell(&QORFeatureListener::Updated);
  return 0;
}

// Those that are asleep, or no outputs any more, are forgotten on the way.
const QORUpdateState::WokenOutput* QORUpdateState::FindWokenOutput(OutputPlace behind) {
  while (const WokenOutput* woken = wokenOutputs_.FindBehind(behind)) {
    const QORFeature* output = *woken->second;
    if (output && !output->IsNull() && output->update_.hasWork_ && output->GetIncomingLinks().Find(woken->first.link))
      return woken;
    const OutputPlace asleep = woken->first;
    wokenOutputs_.Remove(asleep);
  }
  return nullptr;
}

void QORUpdateState::UpdateOutputs(const QORBaseUnknown_var& domain) {
  OutputPlace place;
  while (const WokenOutput* woken = FindWokenOutput(place)) {
    place = woken->first;
    QORFeature* const output = *woken->second;
    if (!output->update_.WasTriedInThisRun()) UpdateOther(output, domain);
  }
}

bool QORUpdateState::WasTriedInThisRun() const { return triedIn_ == currentRun; }

int QORSpecObjectExt::ActiveUpdate() { return documentUpdates > 0; }

namespace {

void UpdateWaiting(QORFeatureContainer& updated) {
  QORFeatureContainer::Numbers& waiting = updated.GetWaiting();
  int number = 0;
  while (const int* next = waiting.FindBehind(number)) {
    number = *next;
    const QORBaseUnknown_var member = updated.Find(number);
    const QORFeature* feature = QORFeature::Of(member);
    const bool isTop = feature && !feature->GetFather() && feature->IsBuilt();
    if (isTop && !feature->GetUpdateState().WasTriedInThisRun()) UpdateOther(member, nullptr);
    if (!isTop || !feature->GetUpdateState().HasWork()) waiting.Remove(number);
  }
  for (const int untold : std::exchange(updated.GetFindings<Untold>().numbers, {})) {
    const QORBaseUnknown_var member = updated.Find(untold);
    const QORFeature* feature = QORFeature::Of(member);
    if (feature && !feature->GetUpdateState().WasTriedInThisRun()) UpdateOther(member, nullptr);
  }
}

enum class Failures { Tell, LeaveUntold };

HRESULT UpdateDocument(const QORIContainer_var& container, Failures wanted) {
  const QORVar<QORFeatureContainer> updated = QORFeatureContainer::Of(container);
  if (!updated) return E_INVALIDARG;
  if (updated->IsNull()) return S_OK;
  const bool isOutermost = !runningUpdates;
  const QORCounted running(runningUpdates);
  const QORUpdateOfStep recorded;
  const QORPostponed::Scope postponed;
  if (!documentUpdates) {
    ++currentDocumentUpdate;
    toldFailures.clear();
  }
  const QORCounted document(documentUpdates);
  constexpr int mostRuns = 10;  // features that put each other out of date for ever end here
  int known = failures;
  for (int run = 1; run <= mostRuns; ++run) {
    if (isOutermost) {
      ++currentRun;
      openMarks = 0;
      known = failures;  // what has failed before is tried again
    }
    UpdateWaiting(*updated);
    QORPostponed::Finish();
    if (!isOutermost || !openMarks) break;
  }
  // What nothing has changed for isn't tried once more.
  if (failures == known && std::ranges::none_of(toldFailures, IsLeft)) return S_OK;
  if (!isOutermost) return E_FAIL;
  if (wanted == Failures::Tell) LogFailures();
  if (wanted == Failures::LeaveUntold)
    for (const Failure& each : toldFailures) {
      SetToldIn(*each.feature, 0);
      LeaveUntold(*each.feature);
    }
  return E_FAIL;
}

}  // namespace

HRESULT QORUpdateContainer(const QORIContainer_var& container) { return UpdateDocument(container, Failures::Tell); }
void QORBringUpToDate(const QORIContainer_var& container) {
  const QORFormerStep former;
  UpdateDocument(container, Failures::LeaveUntold);
}
