// Which features are out of date, and how they are brought up to date.
//
// Marks spread and chains are updated without recursion, however long they are. A feature remembers that everything
// that depends on it is marked (isSpread), so that its next change costs nothing. This ends, for it and for everything
// in front of it, as soon as one of the dependents is built.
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

bool QORFeature::IsBeingBuilt() const {
  if (runningBuilds)
    for (const QORFeature* feature = this; feature; feature = feature->GetFather())
      if (feature->update_.isBuilding) return true;
  return false;
}

void QORFeature::Mark() {
  if (isGoing_) return;
  // What a feature writes on itself and on its parts while it is built does not put them out of date.
  if (isBuilt_ && !IsBeingBuilt()) SetMark();
  Spread();
}

void QORFeature::SetMark() {
  if (update_.isMarked) return;
  update_.isMarked = true;
  update_.triedIn = 0;
}

void QORFeature::Spread() {
  if (update_.isSpread) return;
  update_.isSpread = true;
  std::vector<QORFeature*> reached = {this};
  SpreadFrom(reached);
}

void QORFeature::MarkDependents(const QORBaseUnknown* object) {
  const QORFeatureValue value = LinkTo(object);
  const auto* link = std::get_if<QORLink>(&value);
  if (!link) return;
  if (link->feature) return (*link->feature)->Spread();
  std::vector<QORFeature*> reached;
  Reach(LinksTo(*link), reached);
  SpreadFrom(reached);
}

bool QORFeature::Reach(const IncomingLinks& links, std::vector<QORFeature*>& reached) {
  bool all = true;
  for (const auto& [id, link] : links)
    if (link.isInput) all &= link.holder->ReachThis(reached);
  return all;
}

// False when this one is left unmarked although it depends on a change: it belongs to a feature under construction.
bool QORFeature::ReachThis(std::vector<QORFeature*>& reached) {
  if (update_.isBuilding) return true;  // marks its dependents itself when it is built
  if (isBuilt_) {
    if (IsBeingBuilt()) return false;
    SetMark();
  }
  if (!update_.isSpread) {
    update_.isSpread = true;
    reached.push_back(this);
  }
  return true;
}

void QORFeature::SpreadFrom(std::vector<QORFeature*>& reached) {
  bool all = true;
  for (std::size_t next = 0; next < reached.size(); ++next) {
    QORFeature* feature = reached[next];
    // Links hold a record without container like a foreign object.
    const QORFeatureValue self = feature->container_ ? QORFeatureValue() : LinkTo(feature);
    const auto* foreign = std::get_if<QORLink>(&self);
    all &= Reach(foreign ? LinksTo(*foreign) : feature->incoming_, reached);
    if (feature->isBuilt_) continue;
    if (QORFeature* father = feature->GetFather()) all &= father->ReachThis(reached);
  }
  if (!all)
    for (QORFeature* feature : reached) feature->update_.isSpread = false;
}

std::vector<QORVar<QORFeature>> QORFeature::GetInputs() {
  static unsigned lastCall = 0;
  const unsigned call = ++lastCall;
  std::vector<QORVar<QORFeature>> inputs;
  const auto collect = [&inputs, call](const QORLink& link, QORAttributeKey&, bool isInput) {
    QORFeature* target = link.feature ? *link.feature : nullptr;
    if (!target || target->IsNull() || target->update_.listedIn == call) return;
    if (!isInput && (target->isBuilt_ || target->state_.fatherLink != link.id)) return;
    target->update_.listedIn = call;
    inputs.emplace_back(target);
  };
  update_.listedIn = call;
  ForEachLink(collect);
  // Objects that are never built stand for what they point at.
  for (std::size_t next = 0; next < inputs.size(); ++next)
    if (const QORVar<QORFeature> input = inputs[next]; !input->isBuilt_) input->ForEachLink(collect);
  return inputs;
}

void QORFeature::ForgetSpread() {
  if (!update_.isSpread) return;
  update_.isSpread = false;
  std::vector<QORVar<QORFeature>> forgotten = {this};
  for (std::size_t next = 0; next < forgotten.size(); ++next)
    for (const auto& input : forgotten[next]->GetInputs())
      if (std::exchange(input->update_.isSpread, false)) forgotten.push_back(input);
}

void QORFeature::ClearMark() {
  update_.isMarked = false;
  for (const auto& input : GetInputs()) input->ForgetSpread();
}

// -------------------------------------------------------------------------------------------------------------- Update

void QORFeature::UpdateInputs(const QORBaseUnknown_var& domain) {
  // A feature whose inputs are on their way. Those that wait are not entered a second time: the graph may have cycles.
  struct Waiting {
    explicit Waiting(QORFeature* feature) : feature(feature), inputs(feature->GetInputs()) {
      feature->update_.isWaiting = true;
    }
    Waiting(const Waiting&) = delete;
    ~Waiting() { feature->update_.isWaiting = false; }
    QORVar<QORFeature> feature;
    std::vector<QORVar<QORFeature>> inputs;
    std::size_t next = 0;
  };
  std::vector<std::unique_ptr<Waiting>> waiting;
  waiting.push_back(std::make_unique<Waiting>(this));
  while (true) {
    Waiting& last = *waiting.back();
    if (last.next < last.inputs.size()) {
      QORFeature* input = last.inputs[last.next++];
      const UpdateState& state = input->update_;
      if (!input->isBuilt_ || state.isWaiting || state.isUpdating || state.triedIn == currentRun) continue;
      if (!IsUpToDate(input, domain)) waiting.push_back(std::make_unique<Waiting>(input));
      continue;
    }
    const QORVar<QORFeature> ready = last.feature;
    waiting.pop_back();
    if (waiting.empty()) return;
    const QORISpecObject_var object = ready;
    object->Update(domain);  // whatever comes of it, those that need it are built
  }
}

int QORFeature::Update(QORSpecObjectExt& behaviour, const QORBaseUnknown_var& domain) {
  if (IsNull() || !isBuilt_ || update_.isUpdating) return 0;
  if (!runningUpdates) ++currentRun;
  const QORCounted running(runningUpdates);
  const QORFlagged updating(update_.isUpdating);
  const QORVar<QORFeature> held = this;
  update_.triedIn = currentRun;
  UpdateInputs(domain);
  if (!IsNull() && !behaviour.IsUpToDate(domain))
    if (const int result = BuildAndSpread(behaviour)) return result;

  std::vector<QORISpecObject_var> outputs;
  for (const QORFeatureAttribute& attribute : state_.attributes)
    if (attribute.quality == sp_OUT)
      for (const QORFeatureValue& value : attribute.values) outputs.emplace_back(Target(&value));
  for (const QORISpecObject_var& output : outputs) {
    const QORFeature* feature = Of(output);
    if (output && !(feature && feature->WasTriedIn(currentRun))) output->Update(domain);
  }
  return 0;
}

int QORFeature::BuildAndSpread(QORSpecObjectExt& behaviour) {
  const QORCounted building(runningBuilds);
  const QORFlagged built(update_.isBuilding);
  if (const int result = behaviour.Build()) {
    SetMark();
    return result;
  }
  update_.stamp = ++lastStamp;
  ClearMark();
  Spread();
  Tell(&QORFeatureListener::Updated);
  return 0;
}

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
    if (!feature || feature->GetFather() || feature->WasTriedIn(currentRun)) continue;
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
