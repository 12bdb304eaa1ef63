// Which features are out of date, and how they are brought up to date.
//
// A change marks everything that depends on it, however far. An update builds the inputs of a feature first, each once
// in a run, then the feature, which marks its dependents again.
//
// Features may depend on each other in a ring. Each of them is built once, the one that the update came to first as the
// last, and then all count as up to date: a feature does not mark what was built on its own way, for it.
//
// Marks spread and chains are updated without recursion, however long they are. A feature remembers that everything
// that depends on it is marked, so that its next change costs nothing. This ends, for it and for everything in front of
// it, as soon as one of the dependents is built.
#include <unordered_set>

#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/features/guards.h"
#include "host/runtime/error.h"

namespace {

unsigned currentRun = 0;  // of the outermost update
int runningUpdates = 0;
int runningBuilds = 0;
int documentUpdates = 0;
int lastStamp = 0;

bool IsUpToDate(QORFeature* feature, const QORBaseUnknown_var& domain) {
  const QORISpecObject_var object = feature;
  return !object || object->IsUpToDate(domain);
}

}  // namespace

// --------------------------------------------------------------------------------------------------------------- Marks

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
    for (const auto& [id, link] : links)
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
    return builder_ && dependent.stamp_ > builder_->wayBegan_ && builder_->Needs(dependent);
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
    if (input->update_.stamp_ <= wayBegan_ || !known.insert(input).second) continue;
    for (const auto& further : input->GetInputs()) inputs.push_back(further);
  }
  return false;
}

void QORUpdateState::Mark() {
  // What a feature writes on itself and on its parts while it is built does not put them out of date.
  if (feature_.IsBuilt() && !GetBuilder()) SetMark();
  MarkDependents();
}

void QORUpdateState::SetMark() {
  if (isMarked_) return;
  isMarked_ = true;
  triedIn_ = 0;
}

void QORUpdateState::Clear() {
  isMarked_ = false;
  ForgetInInputs();
}

void QORUpdateState::MarkDependents() {
  if (!areDependentsMarked_) Marking(GetBuilder()).From(*this);
}

void QORUpdateState::MarkHolders(const QORIncomingLinks& links) { Marking(nullptr).From(links); }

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
  ForgetInInputs();
}

void QORUpdateState::ForgetInInputs() {
  for (const auto& input : feature_.GetInputs()) input->update_.DependentAdded();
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
      if (!input->IsBuilt() || state.isOnItsWay_ || state.isUpdating_ || state.WasTriedInThisRun()) continue;
      if (!IsUpToDate(input, domain)) waiting.push_back(std::make_unique<OnItsWay>(input));
      continue;
    }
    if (waiting.empty()) return;
    const QORISpecObject_var object = last.feature;
    object->Update(domain);  // whatever comes of it, those that need it are built
    waiting.pop_back();
  }
}

int QORUpdateState::Update(QORSpecObjectExt& behaviour, const QORBaseUnknown_var& domain) {
  if (feature_.IsNull() || !feature_.IsBuilt() || isUpdating_) return 0;
  if (!runningUpdates) ++currentRun;
  const QORCounted running(runningUpdates);
  const QORVar<QORFeature> held = &feature_;
  const QORFlagged updating(isUpdating_);
  triedIn_ = currentRun;
  {
    OnItsWay way(&feature_);
    UpdateInputs(way, domain);
    if (!feature_.IsNull() && !behaviour.IsUpToDate(domain))
      if (const int result = Build(behaviour)) return result;
  }
  UpdateOutputs(domain);
  return 0;
}

int QORUpdateState::Build(QORSpecObjectExt& behaviour) {
  const QORCounted building(runningBuilds);
  const QORFlagged built(isBuilding_);
  if (const int result = behaviour.Build()) {
    SetMark();
    return result;
  }
  stamp_ = ++lastStamp;
  Clear();
  owesDependents_ = false;
  MarkDependents();
  feature_.Tell(&QORFeatureListener::Updated);
  return 0;
}

void QORUpdateState::UpdateOutputs(const QORBaseUnknown_var& domain) {
  std::vector<QORISpecObject_var> outputs;
  for (const QORFeatureAttribute& attribute : feature_.GetAttributes())
    if (attribute.quality == sp_OUT)
      for (const QORFeatureValue& value : attribute.values) outputs.emplace_back(QORFeature::Target(&value));
  for (const QORISpecObject_var& output : outputs) {
    const QORFeature* feature = QORFeature::Of(output);
    if (output && !(feature && feature->update_.WasTriedInThisRun())) output->Update(domain);
  }
}

bool QORUpdateState::WasTriedInThisRun() const { return triedIn_ == currentRun; }

int QORSpecObjectExt::ActiveUpdate() { return documentUpdates > 0; }

HRESULT QORUpdateContainer(const QORIContainer_var& container) {
  if (!container) return E_INVALIDARG;
  QORListValQORBaseUnknown_var members;
  container->ListMembers("QORISpecObject", members);
  if (!runningUpdates) ++currentRun;
  const QORCounted running(runningUpdates);
  const QORCounted document(documentUpdates);
  HRESULT result = S_OK;
  for (const QORBaseUnknown_var& member : members) {
    const QORFeature* feature = QORFeature::Of(member);
    if (!feature || feature->GetFather() || feature->GetUpdateState().WasTriedInThisRun()) continue;
    try {
      const QORISpecObject_var object = member;
      if (object->Update(nullptr) != 0) result = E_FAIL;
    } catch (const QORError::ThrowSmartPtr& error) {  // the others are updated all the same
      QORError::QORSetLastError(error.operator->());
      result = E_FAIL;
    }
  }
  return result;
}
