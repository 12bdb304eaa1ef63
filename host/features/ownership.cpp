// Features that own others: parts have one father, and are deleted with it.
#include <algorithm>

#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/features/guards.h"
#include "host/features/parts.h"

// A feature may be linked many times but is a part at one link only. With a father link of 7, the
// link numbered 7 gives the part, and one numbered 8 to the same feature gives null.
QORFeature* QORFeature::PartAt(const QORFeatureValue& link) {
  QORFeature* part = link.GetFeature();
  return part && !part->IsNull() && part->state_.fatherLink == link.GetLinkNumber() ? part : nullptr;
}

std::vector<QORVar<QORFeature>> QORFeature::GetParts() const {
  std::vector<QORVar<QORFeature>> parts;
  ForEachLink([&parts](const QORFeatureValue& link, QORAttributeKey&, bool) {
    if (QORFeature* part = PartAt(link)) parts.emplace_back(part);
  });
  return parts;
}

QORVar<QORFeature> QORFeature::FindFirstPart() const {
  QORVar<QORFeature> first;
  ForEachLink([&first](const QORFeatureValue& link, QORAttributeKey&, bool) {
    if (!first) first = PartAt(link);
  });
  return first;
}

void QORListParts(const QORBaseUnknown_var& owner, const char* interfaceName, QORListValQORBaseUnknown_var& parts) {
  const QORFeature* const top = QORFeature::Of(owner);
  std::vector<QORVar<QORFeature>> all = top ? top->GetParts() : std::vector<QORVar<QORFeature>>();
  // Parts found are added to the list that is being read, so parts of parts follow at any depth.
  // The sorting afterwards puts them in the order of their numbers, whatever level they are on.
  for (std::size_t next = 0; next < all.size(); ++next)
    for (const QORVar<QORFeature>& part : all[next]->GetParts()) all.push_back(part);
  std::ranges::sort(all, {}, [](const QORVar<QORFeature>& part) { return part->GetNumber(); });
  for (const QORVar<QORFeature>& part : all)
    if (const QORBaseUnknown_var answer = QORQueryByName(part, interfaceName)) parts.Append(answer);
}

// Touch comes before the father is written. The flag for unbuilt parts makes GetInputs go through
// all links of this feature instead of its inputs alone.
void QORFeature::BecomeFatherOf(QORFeature& part, const QORFeatureValue& link) {
  part.Touch();
  part.state_.father = self_;
  part.state_.fatherLink = link.GetLinkNumber();
  if (!part.isBuilt_) ownsUnbuilt_ = true;
}

void QORFeature::LeaveFather() {
  Touch();
  state_.father = nullptr;
  state_.fatherLink = 0;
  update_.OwnerGone();
}

// A feature counts as inside itself. Connect and MoveTo rely on this to keep the chain of fathers
// free of circles, without which this loop would not end.
bool QORFeature::IsInside(const QORFeature& owner) const {
  for (const QORFeature* above = this; above; above = above->GetFather())
    if (above == &owner) return true;
  return false;
}

void QORFeature::Detach() {
  QORFeature* father = GetFather();
  if (!father) return;
  const std::uint64_t link = state_.fatherLink;
  // The incoming link tells by its key which attribute owns the part. When it isn't known, every
  // owning attribute is searched.
  const QORIncomingLink* owning = incoming_.Find(state_.fatherLink);  // not in the clipboard
  for (const QORFeatureAttribute& attribute : father->state_.attributes) {
    if (!attribute.Owns() || (owning && owning->GetKey() != attribute.key)) continue;
    const std::size_t found = attribute.values.FindLink(link);
    if (found == attribute.values.size()) continue;
    // Values are found from 0 but removed from 1: a part found at 0 is removed at position 1.
    if (attribute.IsList())
      father->RemoveAt(*attribute.key, static_cast<int>(found) + 1);
    else
      father->Unset(*attribute.key);
    return;
  }
  // No attribute had the link, so it stands in a slot of a facet, which is emptied.
  for (std::size_t facet = 0; facet < father->state_.facets.size(); ++facet)
    for (const auto& [kind, index, value] : father->state_.facets[facet].slots.GetTextsAndLinks())
      if (value.GetLinkNumber() == link) {
        father->ChangeSlotOf(facet, kind, index, {});
        return;
      }
}

HRESULT QORFeature::MoveTo(const QORUnicodeString& oldList, QORFeature& newFather, const QORUnicodeString& newList) {
  const QORFeature* father = GetFather();
  const QORFeatureAttribute* target = newFather.Find(newList);
  // Everything that can be refused is checked before the part is detached. The old list only has
  // to exist, as Detach finds the place by itself.
  if (!target || !target->IsList() || !target->Owns() || !father || !father->Find(oldList)) return E_FAIL;
  if (newFather.IsInside(*this)) return E_INVALIDARG;
  const QORCounted quiet(QORFeatureListener::muted);
  // Between the two steps no father owns the part, so the handle keeps it. It has to leave the old
  // father first, since Connect gives a father only to a part without one.
  const QORVar<QORFeature> held = this;
  Detach();
  return newFather.ChangeValue(*target->key, 0, LinkTo(this));
}

// Does nothing for a feature that is removed or already being deleted, so a listener or a part may
// call it again on the way.
void QORFeature::Delete() {
  if (IsNull() || isGoing_) return;
  const QORVar<QORFeature> held = this;
  const QORISpecObject_var self = this;  // its behaviour stays until the last step is done
  Touch();
  const QORFlagged going(isGoing_);
  // Listeners are told while parts, links and container are all still in place.
  Tell(&QORFeatureListener::Deleting);
  const std::vector<QORVar<QORFeature>> parts = GetParts();
  // Goes backwards over a copy, because each removal changes the links. The father is asked again
  // each time: removing one part may have taken another along or given it away.
  for (auto part = parts.rbegin(); part != parts.rend(); ++part)
    if (self && (*part)->GetFather() == this) self->Remove(*part, 0);
  Detach();
  update_.MarkDependents();  // whoever has it as input must do without
  DisconnectAll();
  DropExtensions();
  LeaveContainer();
  state_.isRemoved = true;
  QORLinkIndex::TellLeftObjects();
}

void QORFeature::BringBack() {
  if (!state_.isRemoved) return;
  Touch();
  // The flag is cleared in a copy, so SetState still finds the feature removed in the state it
  // replaces.
  const auto state = std::make_shared<State>(state_);
  state->isRemoved = false;
  SetState(state);
  Mark();
}

void QORLetRest(const QORBaseUnknown_var& object) {
  QORFeature* const feature = QORFeature::Of(object);
  if (!feature || feature->IsNull()) return;
  feature->DropIdleExtensions();
  for (const QORVar<QORFeature>& part : feature->GetParts()) QORLetRest(part);
}

// ---------------------------------------------------------------------------------------------------------------- Undo

void QORFeature::TakeBackParts(const std::shared_ptr<void>& replaced) {
  const State& old = *static_cast<const State*>(replaced.get());
  // A removed feature has left the index with all its links, although its state keeps them. When
  // it was removed in just one of the two states, each is compared with an empty one, so that
  // every link counts as lost or gained.
  const bool isComparable = old.isRemoved == state_.isRemoved;
  StandWithOneFather();
  // Only parts still bound by the lost link matter. Another owner takes such a part if there is
  // one; otherwise it is put back here.
  for (const HeldLink& lost : LinksOnlyIn(old, isComparable ? state_ : State()))
    if (QORFeature* part = PartAt(*lost.value); part && !part->StandWithOneFather() && !TakeBack(lost))
      part->Touch();  // no place is left: it goes
  // Collected before any is settled, since settling may edit the state into which the links point.
  std::vector<QORVar<QORFeature>> gained;
  for (const HeldLink& link : LinksOnlyIn(state_, isComparable ? old : State()))
    if (QORFeature* part = link.value->GetFeature(); part && link.value->HasMadeFather()) gained.emplace_back(part);
  for (const QORVar<QORFeature>& part : gained) part->StandWithOneFather();
}

// It stays where it is, or else where it has moved to last. One that is removed stands nowhere.
bool QORFeature::StandWithOneFather() {
  // A copy, because letting go changes the incoming links.
  std::vector<QORIncomingLink> owners;
  std::ranges::copy_if(incoming_, std::back_inserter(owners), &QORIncomingLink::HasMadeFather);
  if (owners.empty()) return false;
  const bool isHeld = incoming_.Find(state_.fatherLink);
  if (!state_.isRemoved && !isHeld) {
    Touch();
    // With a father link of 5 that is gone and owners by 7 and 9, the holder of 9 becomes father
    // and the one of 7 lets go. Had 7 been the father link, 9 would go.
    state_.father = owners.back().holder->self_;
    state_.fatherLink = owners.back().number;
    update_.LinksReplaced();
  }
  for (const QORIncomingLink& owner : owners)
    if (state_.isRemoved || owner.number != state_.fatherLink) owner.holder->LetGo(*owner.GetKey(), owner.number);
  return true;
}

// Takes the link out of the list or place that owns by it, without events.
void QORFeature::LetGo(const QORAttributeKey& key, std::uint64_t id) {
  const QORFeatureAttribute* attribute = Look(key);
  if (!attribute || !attribute->Owns()) return;
  const std::size_t found = attribute->values.FindLink(id);
  if (found == attribute->values.size()) return;
  const QORCounted quiet(QORFeatureListener::muted);
  if (attribute->IsList())
    RemoveAt(key, static_cast<int>(found) + 1);
  else
    Unset(key);
}

bool QORFeature::TakeBack(const HeldLink& part) {
  if (part.slot) {
    const QORFacet* const facet = FindFacet(*part.key->name);
    // A slot that has been filled since isn't overwritten.
    if (!facet || facet->slots.Has(part.slot->kind, part.slot->index)) return false;
    const auto place = facet - state_.facets.GetNode().data();
    state_.facets.Edit(place).slots.Set(part.slot->kind, part.slot->index, *part.value);
    Enter(*part.value, *part.key, true);
    return true;
  }
  const QORFeatureAttribute* attribute = Look(*part.key);
  // A place for a single part is free only when its target is gone; a list always has room.
  if (!attribute || !attribute->Owns() || (!attribute->IsList() && Target(attribute->At(0)))) return false;
  QORFeatureAttribute& own = state_.attributes.Edit(attribute->place);
  const auto isUnmade = [](const QORFeatureValue& value) { return value.GetMaker() != nullptr; };
  if (const auto unmade = std::ranges::find_if(own.values, isUnmade); unmade != own.values.end()) {
    // It was made after that step: now it has the value of then.
    const QORFeatureValue former = *unmade;
    own.values.Set(unmade - own.values.begin(), *part.value);
    own.hasUnmadeParts = std::ranges::any_of(own.values, isUnmade);
    former.GetMaker()->SetValue(*part.value->GetFeature(), former.GetNumber());
  } else {
    if (!own.IsList()) own.values.Clear();
    own.values.Append(*part.value);
  }
  own.isValued = true;
  // Entered under its old number, which the part still has as its father link, so the two fit
  // again without a new father being set.
  Enter(*part.value, *own.key, own.quality == sp_IN);
  return true;
}

// Goes only when it had a father whose link is no longer among the incoming ones. Its own links
// are taken back before its parts are asked, so each part then finds its father's link gone and
// follows, down to the last level.
void QORFeature::GoIfGivenUp() {
  if (IsNull() || !state_.father || incoming_.Find(state_.fatherLink)) return;
  Touch();
  const std::vector<QORVar<QORFeature>> parts = GetParts();
  DisconnectAll();
  LeaveContainer();
  state_.isRemoved = true;
  for (const auto& part : parts) part->GoIfGivenUp();
}
