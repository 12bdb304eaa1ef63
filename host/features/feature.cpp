/*
 * Keeps the identity, attributes, facets and undo state of a feature, and keeps its container, the
 * link index and the listeners in step with them. The editing methods follow one order: they check
 * the request, call Touch while the old state is still in place, unhook old links and hook up new
 * ones, edit state_, and only then count, mark and tell. A request that would change nothing
 * mostly returns before Touch, so it causes no update. Values may wait as a bare number with a
 * maker; Find turns them into real parts on first access, while Look leaves them alone. SetState
 * swaps in a whole earlier state and repairs the container entries and links that depend on it.
 */
#include "host/features/feature.h"

#include <algorithm>
#include <map>
#include <utility>

#include "host/features/document.h"
#include "host/features/lost_features.h"
#include "host/features/undo.h"
#include "host/math/finite.h"
#include "host/runtime/exact_cast.h"
#include "interfaces/annotation.h"

// ------------------------------------------------------------------------------------------------------------ Identity

namespace {

using Hidden = std::pair<const QORFeature*, IID>;
// Must be true whenever the list below has an entry, because QueryInterface looks at the list only
// then.
bool isAnyHidden = false;  // there are thousands of queries for each dimension
// The vector is allocated once and not deleted, so a feature destroyed late during exit can still
// take its entries out.
std::vector<Hidden>& HiddenInterfaces() {
  static auto& hidden = *new std::vector<Hidden>;
  return hidden;
}
// Kept out of line so that the common path in QueryInterface stays a single test and a call.
[[gnu::noinline]] HRESULT QueryUnlessHidden(QORFeature* feature, const IID& iid, void** out) {
  if (!std::ranges::count(HiddenInterfaces(), Hidden(feature, iid)))
    return feature->QORBaseUnknown::QueryInterface(iid, out);
  // COM expects the out pointer to be null when a query fails.
  if (out) *out = nullptr;
  return E_NOINTERFACE;
}

}  // namespace

QORFeature* QORFeature::Of(const QORBaseUnknown* object) {
  return object ? QORExactCast<QORFeature>(object->GetImpl()) : nullptr;
}

QORVar<QORFeature> QORFeature::Make(const char* lateType, const QORUnicodeString& name,
                                    QORFeatureContainer* container) {
  const auto feature = QORVar<QORFeature>::Adopt(new QORFeature);
  feature->type_ = QORMetaClass::LateType(lateType);
  // Everything except a PassiveFeature counts as built, and only passive features can be
  // parameters. AfterChange and MarkChangesSince depend on this split.
  feature->isBuilt_ = !feature->type_->IsAKindOf("PassiveFeature");
  feature->isEarly_ = feature->type_->IsAKindOf("EarlySpec");
  feature->isParameter_ = !feature->isBuilt_ && feature->type_->IsAKindOf("Parameter");
  // The anchor is a shared cell that points back here. The destructor clears it, so whoever holds
  // the anchor sees null instead of a dangling pointer.
  feature->self_ = QORAnchor<QORFeature>(feature);
  // The name has to be in place before JoinContainer, which enters parameters under it. A null
  // name is left unset, and GetName then composes one.
  if (!name.IsNull()) feature->state_.name = QORCopied(name);
  if (container) {
    feature->container_ = container->GetAnchor();
    feature->number_ = container->NextNumber();
    // Undo of the creation goes back to a removed feature.
    feature->state_.isRemoved = true;
    feature->Touch();
    feature->state_.isRemoved = false;
    // Joins only after isRemoved is false again, so the container receives a live feature.
    feature->JoinContainer();
    feature->update_.OwnerGone();
  }
  return feature;
}

QORFeature& QORFeature::Nobody() {
  static QORFeature& nobody = *[] {
    auto* feature = new QORFeature;
    feature->type_ = QORBaseUnknown::MetaObject();
    feature->self_ = QORAnchor<QORFeature>(feature);
    feature->state_.isRemoved = true;
    return feature;
  }();
  return nobody;
}

QORFeature::~QORFeature() {
  isDying_ = true;
  // Entries are matched by address. One left behind would hide the interface on a later feature
  // that happens to be allocated at the same place.
  if (isAnyHidden) std::erase_if(HiddenInterfaces(), [this](const Hidden& entry) { return entry.first == this; });
  DisconnectAll();
  *self_ = nullptr;
}

int QORFeature::IsNull() const {
  if (state_.isRemoved) return 1;
  // A feature that was given a container is null once that container is destroyed or is null
  // itself. A feature made without a container is null only if it is removed.
  return container_ && (!*container_ || (*container_)->IsNull());
}

HRESULT QORFeature::QueryInterface(const IID& iid, void** out) {
  return isAnyHidden ? QueryUnlessHidden(this, iid, out) : QORBaseUnknown::QueryInterface(iid, out);
}

void QORFeature::Hide(const char* interfaceName, bool hidden) {
  const QORMetaClass* itf = QORMetaClass::Find(interfaceName);
  // An interface without a registered class is identified by an IID built from its name.
  const Hidden entry(this, itf ? itf->GetIID() : IID(interfaceName));
  // Erasing first keeps at most one entry for each pair, so hiding twice is undone by showing
  // once.
  std::erase(HiddenInterfaces(), entry);
  if (hidden) HiddenInterfaces().push_back(entry);
  isAnyHidden = !HiddenInterfaces().empty();
}

QORUnicodeString QORFeature::GetName() const {
  if (!state_.name->IsNull()) return *state_.name;
  // The composed name follows the type and number: type Pad with number 3 gives "Pad.3". It is not
  // stored.
  return QORUnicodeString(type_->GetName()) + "." + std::to_string(number_);
}

void QORFeature::SetName(const QORUnicodeString& name) {
  // Compares with the stored name, not the composed one, so setting "Pad.3" on an unnamed feature
  // does store it.
  if (name == *state_.name) return;
  Touch();
  Call(QORCopied(name));
  if (QORFeatureContainer* container = GetContainer()) container->CountChange();
}

// Changes the name without recording or counting, which lets SetState use it too. The container
// indexes live parameters by name, so the entry must be removed under the old name before the name
// is replaced. A removed parameter has no entry to move.
void QORFeature::Call(QORCopied<QORUnicodeString> name) {
  QORFeatureContainer* const container = isParameter_ && !state_.isRemoved ? GetContainer() : nullptr;
  if (container) container->GetParameterNames().Remove(*state_.name, *this);
  state_.name = std::move(name);
  if (container) container->GetParameterNames().Add(*state_.name, *this);
}

void QORFeature::JoinContainer() {
  QORFeatureContainer* const container = GetContainer();
  if (!container) return;
  container->Add(number_, this);
  if (isParameter_) container->GetParameterNames().Add(*state_.name, *this);
}

// Reverses JoinContainer and must run while state_ still has the name under which the parameter
// was entered. The number and type are kept among the lost features.
void QORFeature::LeaveContainer() {
  QORFeatureContainer* const container = GetContainer();
  if (!container) return;
  if (isParameter_) container->GetParameterNames().Remove(*state_.name, *this);
  container->GetFindings<QORLostFeatures>().Add(number_, type_);
  container->Remove(number_);
}

void QORFeature::SetReference(QORFeature* reference) {
  Touch();
  // Holds the anchor, not the pointer, so the reference reads as null once its target is
  // destroyed.
  state_.reference = reference ? reference->self_ : nullptr;
}

// ---------------------------------------------------------------------------------------------------------- Attributes

const QORFeatureAttribute* QORFeature::Find(const QORUnicodeString& name) const {
  const QORAttributeKey* key = QORAttributeKey::Find(name);
  return key ? Find(*key) : nullptr;
}

const QORFeatureAttribute* QORFeature::Find(const char* name) const {
  const QORAttributeKey* key = QORAttributeKey::Find(name);
  return key ? Find(*key) : nullptr;
}

// May change the feature even though it is const: unmade parts of the attribute are made before it
// is returned. Use Look where that must not happen.
const QORFeatureAttribute* QORFeature::Find(const QORAttributeKey& key) const {
  const QORFeatureAttribute* const attribute = Look(key);
  // That they are made only now is nothing that a reader could see.
  return attribute && attribute->hasUnmadeParts ? const_cast<QORFeature*>(this)->MakeParts(*attribute) : attribute;
}

const QORFeatureAttribute* QORFeature::Look(const QORAttributeKey& key) const {
  if (IsNull()) return nullptr;
  const auto* found =
      state_.attributes.FindIf([&key](const QORFeatureAttribute& attribute) { return attribute.key.Is(key); });
  // An exact key match wins. Only a key that is not the sole one of its name goes on to the search
  // by name.
  if (found || key.isOnlyOne) return found;
  // The null test is needed because RemoveAttribute leaves entries without a key.
  return state_.attributes.FindIf(
      [&key](const QORFeatureAttribute& attribute) { return attribute.key && attribute.key->name == key.name; });
}

HRESULT QORFeature::AddAttribute(QORAttributeKey& key, int quality) {
  if (IsNull()) return E_FAIL;
  // An attribute that is already there keeps its quality and values; S_FALSE tells the caller so.
  if (Find(key)) return S_FALSE;
  Touch();
  const auto place = static_cast<short>(state_.attributes.GetNextPlace());
  state_.attributes.Put({&key, place, static_cast<signed char>(quality), false, false, {}});
  CountChange();
  Tell(&QORFeatureListener::AttributeChanged, key);
  return S_OK;
}

HRESULT QORFeature::RemoveAttribute(const QORAttributeKey& key) {
  const QORFeatureAttribute* found = Find(key);
  if (!found) return E_FAIL;
  // The key and wasInput are taken before Put overwrites the entry that found points to.
  QORAttributeKey& removed = *found->key;
  Touch();
  for (const QORFeatureValue& value : found->values) Disconnect(value);
  const bool wasInput = found->isValued && found->quality == sp_IN;
  // Puts an empty entry at the same place instead of closing the gap, so the places of the other
  // attributes stay valid.
  state_.attributes.Put({nullptr, found->place, 0, false, false, {}});
  CountChange();
  if (wasInput) Mark();
  Tell(&QORFeatureListener::AttributeChanged, removed);
  QORLinkIndex::TellLeftObjects();
  return S_OK;
}

HRESULT QORFeature::ChangeValue(const QORAttributeKey& key, int position, QORFeatureValue value) {
  const QORFeatureAttribute* attribute = Find(key);
  if (!attribute) return E_FAIL;
  // Positions count from 1, and 0 appends to a list. With three values in a list, 0 adds a fourth
  // and 2 replaces the one at index 1. A single attribute without a value takes its first one
  // whatever the position.
  const bool appends = attribute->IsList() ? position == 0 : attribute->values.empty();
  const QORFeatureValue* present = attribute->At(position);
  if ((!appends && !present) || !AreFinite(value.GetNumber())) return E_INVALIDARG;
  if (!attribute->Accepts(value, appends && attribute->IsList() ? nullptr : present)) return E_FAIL;
  if (!appends && *present == value) return S_OK;

  // Has to be read before value is moved into the attribute.
  const bool isUnmade = value.GetMaker() != nullptr;
  Touch();
  if (!appends) Disconnect(*present);
  Connect(value, *attribute->key, attribute->quality == sp_IN, attribute->Owns());
  // Storage may be shared with undo steps, so from here on only own is used, not attribute or
  // present.
  QORFeatureAttribute& own = state_.attributes.Edit(attribute->place);
  if (appends)
    own.values.Append(std::move(value));
  else
    own.values.Set(own.IsList() ? position - 1 : 0, std::move(value));
  own.isValued = true;
  // The flag only accumulates here; MakeParts clears it.
  own.hasUnmadeParts = own.hasUnmadeParts || isUnmade;
  if (QORFeatureContainer* container = isUnmade ? GetContainer() : nullptr) container->ExpectUnmadeParts(number_);
  AfterChange(own);
  return S_OK;
}

HRESULT QORFeature::ChangeNumbers(const QORAttributeKey& key, std::span<const double> numbers) {
  const QORFeatureAttribute* attribute = Find(key);
  // Attributes with links are refused, which is why this method needs no Disconnect or Connect.
  if (!attribute || attribute->HasLinks() || (numbers.size() > 1 && !attribute->IsList())) return E_FAIL;
  if (!std::ranges::all_of(numbers, [](double number) { return AreFinite(number); })) return E_INVALIDARG;
  std::vector<QORFeatureValue> values(numbers.begin(), numbers.end());
  // Every number is checked before Touch, so a refusal leaves the whole list as it was.
  for (std::size_t i = 0; i < values.size(); ++i)
    if (!attribute->Accepts(values[i], attribute->At(static_cast<int>(i) + 1))) return E_FAIL;
  if (std::ranges::equal(attribute->values, values)) return S_OK;

  Touch();
  QORFeatureAttribute& own = state_.attributes.Edit(attribute->place);
  while (own.values.size() > values.size()) own.values.Remove(own.values.size() - 1);
  // Now the shorter of the two lengths. From 4, 5, 6 to 4, 9 the 6 is already gone, present is 2,
  // only index 1 is written and nothing is appended. From 4 to 4, 9 present is 1, nothing is
  // written and 9 is appended.
  const std::size_t present = own.values.size();
  // Those that are the same stay shared with undo steps.
  for (std::size_t i = 0; i < present; ++i)
    if (!(own.values[i] == values[i])) own.values.Set(i, std::move(values[i]));
  own.values.Append(std::span(values).subspan(present));
  own.isValued = true;
  AfterChange(own);
  return S_OK;
}

// Not the same as ChangeNumbers with no numbers, which empties the list but leaves the attribute
// valued.
HRESULT QORFeature::Unset(const QORAttributeKey& key) {
  const QORFeatureAttribute* attribute = Find(key);
  if (!attribute) return E_FAIL;
  if (!attribute->isValued) return S_OK;
  Touch();
  for (const QORFeatureValue& value : attribute->values) Disconnect(value);
  QORFeatureAttribute& own = state_.attributes.Edit(attribute->place);
  own.values.Clear();
  own.isValued = false;
  AfterChange(own);
  return S_OK;
}

HRESULT QORFeature::RemoveAt(const QORAttributeKey& key, int position) {
  const QORFeatureAttribute* attribute = Find(key);
  if (!attribute || !attribute->IsList()) return E_FAIL;
  const QORFeatureValue* present = attribute->At(position);
  if (!present) return E_INVALIDARG;
  Touch();
  // Must come before the removal, since present points into the list. Later values move down by
  // one position.
  Disconnect(*present);
  QORFeatureAttribute& own = state_.attributes.Edit(attribute->place);
  own.values.Remove(position - 1);
  AfterChange(own);
  return S_OK;
}

const QORFeatureValue* QORFeature::FindUnmade(const QORAttributeKey& key, int position) const {
  // Look, not Find: Find would make the very part that is being asked about.
  const QORFeatureAttribute* attribute = Look(key);
  const QORFeatureValue* value = attribute && attribute->hasUnmadeParts ? attribute->At(position) : nullptr;
  return value && value->GetMaker() ? value : nullptr;
}

// Changes the number a part will be made from, without making the part. S_FALSE means there is no
// unmade part at this position, so the caller has to take another way.
HRESULT QORFeature::ChangeUnmade(const QORAttributeKey& key, int position, double value) {
  const QORFeatureValue* part = FindUnmade(key, position);
  if (!part) return S_FALSE;
  if (part->GetNumber() == value) return S_OK;
  // Built before Touch and Edit, because part points into the state that they work on.
  const QORFeatureValue changed(*part->GetMaker(), value);
  Touch();
  QORFeatureAttribute& own = state_.attributes.Edit(Look(key)->place);
  own.values.Set(own.IsList() ? position - 1 : 0, changed);
  CountChange();
  Mark();
  return S_OK;
}

void QORFeature::MakeParts() {
  // The keys are collected first because Find edits the attributes, which must not happen while
  // the loop runs over them.
  std::vector<const QORAttributeKey*> unmade;
  for (const QORFeatureAttribute& attribute : state_.attributes)
    if (attribute.hasUnmadeParts) unmade.push_back(attribute.key);
  for (const QORAttributeKey* key : unmade) Find(*key);
}

const QORFeatureAttribute* QORFeature::MakeParts(const QORFeatureAttribute& attribute) {
  const QORUnrecorded notRecorded;  // undo brings back the number, which goes over to the part
  const long place = attribute.place;
  QORAttributeKey& key = *attribute.key;
  // Cleared before any part is made, so a Find on this attribute from within Make does not start
  // making the parts again.
  state_.attributes.Edit(place).hasUnmadeParts = false;
  for (std::size_t i = 0; i < state_.attributes.Find(place)->values.size(); ++i) {
    const QORFeatureValue value = state_.attributes.Find(place)->values[i];
    const QORPartMaker* maker = value.GetMaker();
    // A list can mix finished values with unmade ones; only those with a maker are replaced.
    if (!maker) continue;
    const QORBaseUnknown_var part = maker->Make(GetContainer(), value.GetNumber());
    QORFeatureValue link = LinkTo(part);
    Connect(link, key, attribute.quality == sp_IN, true);
    state_.attributes.Edit(place).values.Set(i, std::move(link));
  }
  // Who follows the feature follows its parts too.
  if (const QORIDrwSubscriber_var subscriber = this; subscriber && subscriber->IsConnected())
    subscriber->DoConnection();
  // Looked up again by place, since the edits above may have replaced the entry that was passed
  // in.
  return state_.attributes.Find(place);
}

void QORFeature::AfterChange(const QORFeatureAttribute& attribute) {
  QORAttributeKey& key = *attribute.key;
  CountChange();
  // A built feature needs an update only when an input changes; a passive one is marked by any
  // change.
  if (attribute.quality == sp_IN || !isBuilt_) Mark();
  Tell(&QORFeatureListener::ValueChanged, key);  // may change the attributes: the reference ends here
  QORLinkIndex::TellLeftObjects();
}

void QORFeature::CountChange() {
  ++modificationCount_;
  if (QORFeatureContainer* container = GetContainer()) container->CountChange();
}

// Does not call Touch, so a change that undo should cover must be recorded by the caller
// beforehand.
void QORFeature::Changed(int quality) {
  CountChange();
  if (quality == sp_IN) Mark();
  Tell(&QORFeatureListener::DataChanged);
}

namespace {

std::map<std::string, const QORPartMaker*>& Makers() {
  static auto& makers = *new std::map<std::string, const QORPartMaker*>;
  return makers;
}

}  // namespace

// Returns the slot itself, for reading or assigning. Asking for an unknown type creates a null
// entry, which is why AnyAnswers tests for null.
const QORPartMaker*& QORPartMaker::OfStart(const std::string& type) { return Makers()[type]; }

bool QORPartMaker::AnyAnswers(const char* interfaceName) {
  return std::ranges::any_of(Makers(),
                             [=](const auto& each) { return each.second && each.second->Answers(interfaceName); });
}

namespace {

// Created on first use, so listeners that are static objects can register during start-up whatever
// the order of initialisation.
std::vector<QORFeatureListener*>& Listeners() {
  static auto& listeners = *new std::vector<QORFeatureListener*>;
  return listeners;
}

}  // namespace

QORFeatureListener::QORFeatureListener() { Listeners().push_back(this); }

const std::vector<QORFeatureListener*>& QORFeatureListener::GetAll() { return Listeners(); }

// -------------------------------------------------------------------------------------------------------------- Facets

const QORFacet* QORFeature::FindFacet(const QORUnicodeString& name) const {
  if (IsNull()) return nullptr;
  for (const QORFacet& facet : state_.facets.GetNode())
    if (*facet.key->name == name) return &facet;
  return nullptr;
}

HRESULT QORFeature::AddFacet(const QORUnicodeString& name, int kind) {
  if (IsNull()) return E_FAIL;
  // An existing facet keeps its kind and slots and is merely selected.
  if (!FindFacet(name)) {
    Touch();
    state_.facets.Append({QORAttributeKey::Get(name, tk_list), kind, {}});
  }
  return SelectFacet(name);
}

HRESULT QORFeature::RemoveFacet(const QORUnicodeString& name) {
  if (IsNull()) return E_FAIL;
  const QORFacet* facet = FindFacet(name);
  if (!facet) return S_OK;
  Touch();
  for (const auto& slot : facet->slots.GetTextsAndLinks()) Disconnect(slot.value);
  state_.facets.Remove(facet - state_.facets.GetNode().data());
  // Indices after the removed facet shift down. With the third of three facets selected, removing
  // the first would leave index 2 past the end, so the selection is dropped.
  currentFacet_ = NoFacet;
  CountChange();
  Mark();
  QORLinkIndex::TellLeftObjects();
  return S_OK;
}

// A name that is not found clears the selection, so later slot calls fail instead of reaching the
// facet chosen before.
HRESULT QORFeature::SelectFacet(const QORUnicodeString& name) {
  const QORFacet* facet = FindFacet(name);
  currentFacet_ = facet ? static_cast<int>(facet - state_.facets.GetNode().data()) : NoFacet;
  return facet ? S_OK : E_FAIL;
}

bool QORFeature::HasSlot(int kind, int index) const {
  return !IsNull() && currentFacet_ != NoFacet && state_.facets[currentFacet_].slots.Has(kind, index);
}

QORFeatureValue QORFeature::GetSlot(int kind, int index) const {
  if (IsNull() || currentFacet_ == NoFacet) return {};
  return state_.facets[currentFacet_].slots.Get(kind, index);
}

HRESULT QORFeature::ChangeSlot(int kind, int index, QORFeatureValue value) {
  if (IsNull() || currentFacet_ == NoFacet) return E_FAIL;
  return ChangeSlotOf(currentFacet_, kind, index, std::move(value));
}

HRESULT QORFeature::ChangeSlotOf(std::size_t facet, int kind, int index, QORFeatureValue value) {
  if (index < 1 || !AreFinite(value.GetNumber())) return E_INVALIDARG;
  // A copy, so it remains usable for Disconnect whatever happens to the slots.
  const QORFeatureValue present = state_.facets[facet].slots.Get(kind, index);
  if (present == value) return S_OK;

  Touch();
  QORAttributeKey& key = *state_.facets[facet].key;
  Disconnect(present);
  // Slots always count as inputs, and only those of kind tk_feature own what they link to.
  Connect(value, key, true, kind == tk_feature);
  state_.facets.Edit(facet).slots.Set(kind, index, std::move(value));
  SlotsChanged(key);
  return S_OK;
}

// Writes a batch with one Touch and one notification. A single bad index or number rejects all of
// it, and an empty batch returns S_OK without a change.
HRESULT QORFeature::ChangeReals(std::span<const std::pair<int, double>> reals) {
  if (IsNull() || currentFacet_ == NoFacet) return E_FAIL;
  if (std::ranges::any_of(reals, [](const auto& real) { return real.first < 1 || !AreFinite(real.second); }))
    return E_INVALIDARG;
  const QORFacet& facet = state_.facets[currentFacet_];
  const auto isThere = [&](const auto& real) { return facet.slots.Get(tk_double, real.first) == real.second; };
  if (std::ranges::all_of(reals, isThere)) return S_OK;
  // Fetched before Edit, after which facet may refer to replaced storage.
  QORAttributeKey& key = *facet.key;
  Touch();
  QORFacetSlots& slots = state_.facets.Edit(currentFacet_).slots;
  for (const auto& [index, value] : reals) slots.Set(tk_double, index, value);
  SlotsChanged(key);
  return S_OK;
}

void QORFeature::SlotsChanged(QORAttributeKey& facet) {
  CountChange();
  Mark();
  Tell(&QORFeatureListener::ValueChanged, facet);
  QORLinkIndex::TellLeftObjects();
}

// ---------------------------------------------------------------------------------------------------------------- Undo

std::shared_ptr<void> QORFeature::CopyState() const { return std::make_shared<State>(state_); }

bool QORFeature::IsRecorded() const {
  const QORFeatureContainer* container = GetContainer();
  return container && container->GetUse() == QORFeatureContainer::Documents;
}

void QORFeature::SetState(const std::shared_ptr<void>& state) {
  const State& wanted = *static_cast<const State*>(state.get());
  // Making parts is not recorded, so the state coming back may hold bare numbers where there are
  // parts now.
  if (QORFeatureContainer* container = GetContainer()) container->ExpectUnmadeParts(number_);
  if (wanted.isRemoved != state_.isRemoved) {
    DisconnectAll();
    // Leaving needs the old name and joining the new one, so they stand on either side of the
    // assignment.
    if (wanted.isRemoved) LeaveContainer();
    state_ = wanted;
    if (!state_.isRemoved) JoinContainer();
    ConnectAll();
    update_.LinksReplaced();
  } else {
    // A view may hold a hundred thousand links, of which a step changes one.
    if (!(*wanted.name == *state_.name)) Call(wanted.name);
    // The old state is kept to the end of the branch because the links compared below point into
    // it.
    const State left = std::exchange(state_, wanted);
    for (const HeldLink& old : LinksOnlyIn(left, state_)) QORLinkIndex::Leave(*old.value, *this);
    for (const HeldLink& back : LinksOnlyIn(state_, left)) {
      const QORFeatureValue& link = *back.value;
      QORFeature* target = link.GetFeature();
      // A link whose target no longer exists has nothing to be entered for.
      if (!target && !link.GetForeign()) continue;
      Enter(link, *back.key, back.isInput);
      if (target) target->update_.DependentAdded();
    }
    if (state_.father != left.father) update_.LinksReplaced();
  }
  // The selection is not part of the state. If index 2 was selected and only two facets come back,
  // it is dropped.
  if (currentFacet_ >= static_cast<int>(state_.facets.size())) currentFacet_ = NoFacet;
  CountChange();
  update_.Written();
}

// Decides after a state was replaced whether the feature needs an update. A built feature is
// spared if everything it is built from is the same: a differing output value does not mark it, an
// input going from 10 to 12 does. Passive features are marked in any case.
void QORFeature::MarkChangesSince(const std::shared_ptr<void>& replaced) {
  const State& old = *static_cast<const State*>(replaced.get());
  const auto isSame = [](const QORFeatureAttribute& now, const QORFeatureAttribute& before) {
    // Both states can share the same entry, which settles the question without comparing values.
    if (&now == &before) return true;
    if (now.key != before.key || now.quality != before.quality) return false;
    return now.quality != sp_IN || (now.isValued == before.isValued && now.values.IsSameAs(before.values));
  };
  // Facets are not compared; a facet on either side is enough to mark the feature.
  const bool isBuiltFromTheSame = isBuilt_ && state_.isRemoved == old.isRemoved && state_.father == old.father &&
                                  state_.reference == old.reference && *state_.name == *old.name &&
                                  std::ranges::equal(state_.data, old.data) && state_.facets.empty() &&
                                  old.facets.empty() && std::ranges::equal(state_.attributes, old.attributes, isSame);
  if (!isBuiltFromTheSame) Mark();
}
