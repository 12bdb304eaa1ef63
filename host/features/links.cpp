// The links of a feature: what they lead to, who has it as input, and what it depends on.
#include <algorithm>
#include <unordered_set>

#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/features/link_name.h"
#include "interfaces/annotation.h"

namespace {

// The numbers go up by two, and the lowest bit tells whether the link made its holder a father:
// the first link gets 2, or 3 when it owns, the second 4 or 5. None is ever 0, so 0 is free to
// mean no father link, as LeaveFather sets it.
std::uint64_t NextLink(bool owns) {
  static std::uint64_t last = 0;
  last += 2;
  return last + owns;
}

// Many links lead to few documents: one text for each.
const QORUnicodeString& OneOf(const QORUnicodeString& document) {
  // The set is never destroyed and its elements don't move when it grows, so the addresses handed
  // out here can be kept in foreign targets for good.
  static auto& documents = *new std::unordered_set<QORUnicodeString>;
  return *documents.insert(document).first;
}

}  // namespace

// ------------------------------------------------------------------------------------------------------------- Targets

QORFeatureValue QORFeature::LinkTo(const QORBaseUnknown* target) {
  // No target gives an empty value, which is no link.
  if (!target) return {};
  // A record without container would be gone with its last handle: links hold it like an object without a name.
  if (QORFeature* feature = Of(target); feature && feature->container_) return QORFeatureValue(feature->self_);
  // Whatever isn't a feature in a container is reached through a foreign target. It remembers the
  // object and either its name or, when it has no readable one, a handle that keeps it alive.
  const QORHold foreign(new QORForeignTarget);
  QORBaseUnknown* object = target->GetImpl();
  foreign->object = object;
  const QORILinkableObject_var linkable = object;
  _SEQUENCE_octet name;
  QORLinkName read;
  if (linkable && SUCCEEDED(linkable->GetLinkName(name, 3)) && read.Read(name)) {
    foreign->name = std::move(name);
    foreign->place = read.GetPlace();
    foreign->document = &OneOf(read.document);
    foreign->isNamedElsewhere = !read.IsAtHome();
  } else {
    // Without a name nothing could find the object again, so the link holds it. Its address takes
    // the part of the place, so that two such objects have different places.
    foreign->held = object;
    foreign->place =
        QORUnicodeString::FromNum(static_cast<double>(reinterpret_cast<std::uintptr_t>(object)), "%a").ConvertToChar();
  }
  return QORFeatureValue(foreign);
}

// Gives an empty value for octets that are no name. When the document is open and has the object,
// the link is the same as one made by LinkTo; otherwise only the name is kept, and Resolve looks
// for the object each time it is asked.
QORFeatureValue QORFeature::LinkByName(const _SEQUENCE_octet& name) {
  QORLinkName read;
  if (!read.Read(name)) return {};
  QORDocument* document = QORDocument::Find(read.document);
  if (document)
    if (const QORBaseUnknown_var object = document->Resolve(read)) return LinkTo(object);
  const QORHold foreign(new QORForeignTarget);
  foreign->name = name;
  foreign->place = read.GetPlace();
  foreign->document = &OneOf(read.document);
  foreign->isNamedElsewhere = !read.IsAtHome();
  return QORFeatureValue(foreign);
}

// Null when the target can't be reached now, which includes a closed document even if the object
// itself is still in memory. The cheap ways come first: the held object, then the remembered one
// that knows its document, and the name only after these.
static QORBaseUnknown_var Resolve(const QORForeignTarget& target) {
  if (target.held) return target.held->IsNull() ? nullptr : target.held;
  // Its name is only needed to find it, or when it doesn't tell where it lies.
  const QORBaseUnknown_var present = target.object.Get();
  const QORILinkableObject_var linkable = present;
  if (QORDocument* own = linkable ? linkable->GetDocument() : nullptr) return own->IsNull() ? nullptr : present;
  QORLinkName name;
  name.Read(target.name);
  QORDocument* document = QORDocument::Find(name.document);
  if (!document || document->IsNull()) return nullptr;
  if (present && !present->IsNull()) return present;
  // Reached when nothing usable is remembered, for example after LinkByName was given the name of
  // a closed document that has been opened since.
  const QORBaseUnknown_var found = document->Resolve(name);
  // Thousands of links may share the target: the next one finds it without its name. What stands for it in another
  // document may be something else next time, and a feature that is removed isn't found any more.
  if (found && name.IsAtHome() && !QORFeature::Of(found)) target.object = found->GetImpl();
  return found;
}

// The stored name is brought up to date from the object whenever that can be reached, and stays as
// last known when it can't. A held target has no name and answers an empty sequence without being
// resolved.
_SEQUENCE_octet QORForeignTarget::GetName() const {
  const QORILinkableObject_var present = name.length() ? Resolve(*this) : QORBaseUnknown_var();
  _SEQUENCE_octet now;
  if (present && SUCCEEDED(present->GetLinkName(now, 3))) name = QORLinkName::Renew(name, now);
  return name;
}

// A link can be there while its target isn't: a removed feature gives null here just as a missing
// value does, so callers can't tell the two apart by this answer.
QORBaseUnknown_var QORFeature::Target(const QORFeatureValue* value) {
  if (!value) return nullptr;
  if (const QORForeignTarget* foreign = value->GetForeign()) return Resolve(*foreign);
  QORFeature* feature = value->GetFeature();
  return feature && !feature->IsNull() ? feature : nullptr;
}

// Empty for no value, for a value that is no link, and for a feature without container.
_SEQUENCE_octet QORFeature::LinkName(const QORFeatureValue* value) {
  if (!value) return {};
  if (const QORForeignTarget* foreign = value->GetForeign()) return foreign->GetName();
  const QORFeature* feature = value->GetFeature();
  return feature ? feature->GetLinkName() : _SEQUENCE_octet();
}

// A name needs a document to lead to, so a record without container has none. GetLinkName of the
// extension below turns the empty answer into a failure, and LinkTo then holds the record instead.
_SEQUENCE_octet QORFeature::GetLinkName() const {
  QORFeatureContainer* container = GetContainer();
  if (!container) return {};
  return QORMakeLinkName(container->GetDocument(), 'F', GetPlace(), GetCalling());
}

std::string QORFeature::GetPlace() const {
  const QORFeatureContainer* container = GetContainer();
  return container ? container->GetPlace(number_) : "";
}

// Type and title with a blank between them, on one line: a type Hole with the alias "Top", line
// break, "left" gives "Hole Top left". The alias goes before the name when the feature answers
// that interface.
std::string QORLinkName::GetTitle(const QORFeature& feature) {
  const QORIAlias_var alias = &feature;
  std::string title = (alias ? alias->GetAlias() : feature.GetName()).ConvertToChar();
  std::ranges::replace(title, '\n', ' ');
  return feature.GetMetaObject()->GetName() + (' ' + title);
}

// Goes from the feature up to the root, so the innermost comes first. A Hole A in a Body B under a
// root of type Part gives "Hole A/Body B/Part"; the root adds its type alone, without title or
// slash.
std::string QORFeature::GetCalling() const {
  std::string calling;
  // By the state: also while the document is closed.
  for (const QORFeature* each = this; each;) {
    const QORFeature* const father = each->state_.father ? *each->state_.father : nullptr;
    // The root stands for its document, whatever that is called.
    calling += father ? QORLinkName::GetTitle(*each) + '/' : each->GetMetaObject()->GetName();
    each = father;
  }
  return calling;
}

// Lets features be asked for name, document and container through the same interface as foreign
// objects.
class QORFeatureLinkable : public QORImplements<QORILinkableObject> {
  QOR_CLASS(QORFeatureLinkable, QORBaseUnknown, QORCodeExtension, "Feature")
 public:
  QORDocument* GetDocument() override {
    QORFeatureContainer* container = Container();
    return container ? container->GetDocument() : nullptr;
  }
  QORIContainer_var GetContainer(const char*) override { return Container(); }
  // Works for a removed feature too as long as it has a container, whereas GetDocument and
  // GetContainer answer null for one.
  HRESULT GetLinkName(_SEQUENCE_octet& name, int) override {
    const QORFeature* feature = QORFeature::Of(this);
    name = feature ? feature->GetLinkName() : _SEQUENCE_octet();
    return name.length() ? S_OK : E_NOTIMPL;
  }

 private:
  QORFeatureContainer* Container() const {
    const QORFeature* feature = QORFeature::Of(this);
    return feature && !feature->IsNull() ? feature->GetContainer() : nullptr;
  }
};
QOR_TIE(QORFeatureLinkable, QORILinkableObject)

// --------------------------------------------------------------------------------------------------------- Connecting

void QORFeature::Enter(const QORFeatureValue& link, QORAttributeKey& key, bool isInput) {
  // Tells both ends of a link that already has its number: the index and, for a feature, the
  // target itself. The target gets the same number, by which a part later finds the link of its
  // father among its incoming ones.
  const QORFeatureContainer* container = GetContainer();
  if (state_.isRemoved || (container && container->GetUse() != QORFeatureContainer::Documents))
    return;  // nobody is told of their links
  QORLinkIndex::Enter(link, *this, key, isInput);
  update_.LinkAdded();
  if (QORFeature* target = link.GetFeature())
    target->update_.ExpectUpdateBy({link.GetLinkNumber(), key.number, isInput, this});
}

// The steps depend on each other: a foreign target is shared before it is entered, the question of
// the father is settled before the number is drawn because the number records it, and
// BecomeFatherOf copies that number into the part.
void QORFeature::Connect(QORFeatureValue& value, QORAttributeKey& key, bool isInput, bool owns) {
  if (!value.IsLink()) return;
  if (value.GetForeign()) QORLinkIndex::Share(value);
  QORFeature* part = value.GetFeature();
  // One that has a father already keeps it, and nobody owns himself.
  const bool becomesFather = owns && part && !part->GetFather() && !IsInside(*part);
  value.SetLinkNumber(NextLink(becomesFather));
  Enter(value, key, isInput);
  // Foreign targets are never owned and count their dependents nowhere here.
  if (!part) return;
  if (becomesFather) BecomeFatherOf(*part, value);
  if (isInput || owns) part->update_.DependentAdded();
}

// The part loses its father only when this very link made him. Any further link to the same part
// can go without changing who owns it.
void QORFeature::Disconnect(const QORFeatureValue& value) {
  if (!value.IsLink()) return;
  QORLinkIndex::Leave(value, *this);
  QORFeature* part = value.GetFeature();
  if (part && part->state_.fatherLink == value.GetLinkNumber()) part->LeaveFather();
}

// Links are told apart by their number, not by their target: the same part linked anew counts as
// another link. The answer points into the first state, which must neither go away nor be edited
// while it is used.
std::vector<QORFeature::HeldLink> QORFeature::LinksOnlyIn(const State& state, const State& other) {
  std::vector<HeldLink> links;
  const auto isSame = [](const QORFeatureValue& link, const QORFeatureValue& other) {
    return link.GetLinkNumber() == other.GetLinkNumber();
  };
  for (const QORFeatureAttribute& attribute : state.attributes.GetOwn()) {
    const QORFeatureAttribute* twin = other.attributes.Find(attribute.place);
    // An attribute that has changed its key or quality has no twin, so all its links are reported,
    // even those with numbers the other state has too.
    const bool isTwin = twin && twin->key == attribute.key && twin->quality == attribute.quality;
    QORFeatureValues::Compare(attribute.values, isTwin ? twin->values : QORFeatureValues(), [&](auto own, auto others) {
      for (const QORFeatureValue& value : own)
        if (value.IsLink() &&
            std::ranges::none_of(others, [&](const QORFeatureValue& each) { return isSame(value, each); }))
          links.push_back({&value, attribute.key, attribute.quality == sp_IN, nullptr});
    });
  }
  for (const QORFacet& facet : state.facets.GetNode()) {
    const auto twin = std::ranges::find(other.facets.GetNode(), facet.key, &QORFacet::key);
    for (const auto& slot : facet.slots.GetTextsAndLinks()) {
      const auto isThere = [&](const auto& each) { return isSame(slot.value, each.value); };
      if (slot.value.IsLink() &&
          (twin == other.facets.GetNode().end() || std::ranges::none_of(twin->slots.GetTextsAndLinks(), isThere)))
        links.push_back({&slot.value, facet.key, true, &slot});
    }
  }
  return links;
}

// Enters links under the numbers they already have, unlike Connect, which draws new ones. Fathers
// therefore stay as the state has them.
void QORFeature::ConnectAll() {
  ForEachLink([this](const QORFeatureValue& link, QORAttributeKey& key, bool isInput) {
    if (link.GetForeign() || link.GetFeature()) Enter(link, key, isInput);
  });
}

// Only the index forgets the links. The values stay in the state and the parts keep their father
// link, so ConnectAll can enter the same links again.
void QORFeature::DisconnectAll() {
  ForEachLink([this](const QORFeatureValue& link, QORAttributeKey&, bool) { QORLinkIndex::Leave(link, *this); });
}

// ------------------------------------------------------------------------------------------------------- Dependencies

std::vector<QORFeature::Pointer> QORFeature::Pointing(const QORBaseUnknown* target) {
  // One entry for each link, so a holder that points here twice is listed twice. External inputs
  // are left out because they stand in no attribute, and so are holders that are removed.
  std::vector<Pointer> pointers;
  const QORFeatureValue value = LinkTo(target);
  for (const QORIncomingLink& incoming : QORLinkIndex::LinksTo(value))
    if (incoming.GetKey() != &QORLinkIndex::ExternalInput() && !incoming.holder->IsNull())
      pointers.push_back({incoming.holder, incoming.GetKey()});
  return pointers;
}

// The link of the father doesn't count, nor do other links he has to this feature.
bool QORFeature::IsUsed() const {
  return std::ranges::any_of(Pointing(this), [this](const Pointer& link) { return link.holder != GetFather(); });
}

const QORIncomingLinks& QORFeature::GetIncomingLinks() const {
  if (container_) return incoming_;
  // Links hold a record without container like a foreign object.
  return QORLinkIndex::LinksTo(LinkTo(this));
}

// Lists what has to be up to date first. Inputs that aren't built themselves are looked through:
// with an unbuilt S as input that has B as input, the answer is S and B, but only S when S is
// built.
std::vector<QORVar<QORFeature>> QORFeature::GetInputs() const {
  static unsigned lastCall = 0;
  // Every call has its own number, and a feature that carries it is already listed. This spares a
  // set for finding duplicates.
  const unsigned call = ++lastCall;
  std::vector<QORVar<QORFeature>> inputs;
  const auto collect = [&inputs, call](const QORFeatureValue& link, QORAttributeKey&, bool isInput) {
    QORFeature* target = link.GetFeature();
    if (!target || target->IsNull() || target->listedIn_ == call) return;
    // A link that is no input counts only when it owns an unbuilt part. The mark is set after this
    // test, so a target passed over here can still be listed by another link that is an input.
    if (!isInput && (target->isBuilt_ || !PartAt(link))) return;
    target->listedIn_ = call;
    if (inputs.empty()) inputs.reserve(4);  // few have more
    inputs.emplace_back(target);
  };
  // Marked first, so that a feature reached again through its own inputs never lists itself.
  listedIn_ = call;
  // A view has thousands of parts that are built themselves.
  ForEachLink(collect, ownsUnbuilt_ ? AllLinks : Inputs);
  // The list grows while it is read, hence the index and the handle copied out of it: adding may
  // move the elements.
  for (std::size_t next = 0; next < inputs.size(); ++next)
    if (const QORVar<QORFeature> input = inputs[next]; !input->isBuilt_) input->ForEachLink(collect);
  return inputs;
}

// A feature in the middle of its deletion isn't put out of date any more.
void QORFeature::Mark() {
  if (!isGoing_) update_.Mark();
}

// A feature in a container knows its dependents itself; those of anything else are found through
// the index.
void QORFeature::MarkDependents(const QORBaseUnknown* object) {
  const QORFeatureValue link = LinkTo(object);
  if (QORFeature* feature = link.GetFeature())
    feature->update_.MarkDependents();
  else
    QORUpdateState::MarkHolders(QORLinkIndex::LinksTo(link));
}

void QORFeature::MarkDependentsOnNames(QORDocument& document) {
  for (const QORIncomingLinks* links : QORLinkIndex::NamedLinksInto(document)) QORUpdateState::MarkHolders(*links);
}

// Dependents come from two places: links straight to features of the document, and links that know
// their target by name. A holder found by both is listed once, and one without container not at
// all.
std::vector<QORVar<QORFeature>> QORFeature::DependentsOutside(QORDocument& document) {
  std::vector<QORVar<QORFeature>> dependents;
  std::unordered_set<const QORFeature*> known;
  const auto collect = [&](const QORIncomingLinks& links) {
    for (const QORIncomingLink& incoming : links) {
      const QORFeatureContainer* container = incoming.holder->GetContainer();
      const bool isOutside = container && container->GetDocument() != &document;
      if (incoming.isInput && isOutside && !incoming.holder->IsNull() && known.insert(incoming.holder).second)
        dependents.emplace_back(incoming.holder);
    }
  };
  QORListValQORBaseUnknown_var members;
  for (const auto& container : document.GetContainers()) container->ListMembers("", members);
  for (const QORBaseUnknown_var& member : members)
    if (const QORFeature* feature = Of(member)) collect(feature->incoming_);
  for (const QORIncomingLinks* links : QORLinkIndex::NamedLinksInto(document)) collect(*links);
  return dependents;
}

// The opposite direction of DependentsOutside: features of this document with an input in another
// one that is open. A name that leads to a closed document doesn't count.
std::vector<QORVar<QORFeature>> QORFeature::DependentsOnOthers(QORDocument& document) {
  const auto leadsToOther = [&document](const QORFeatureValue& link) {
    const QORDocument* other = nullptr;
    QORLinkName name;
    if (const QORFeature* target = link.GetFeature())
      other = target->GetContainer() ? target->GetContainer()->GetDocument() : nullptr;
    else if (link.GetForeign() && name.Read(link.GetForeign()->name))
      other = QORDocument::Find(name.document);
    return other && other != &document && !other->IsNull();
  };
  std::vector<QORVar<QORFeature>> dependents;
  QORListValQORBaseUnknown_var members;
  for (const auto& container : document.GetContainers()) container->ListMembers("", members);
  for (const QORBaseUnknown_var& member : members) {
    QORFeature* feature = Of(member);
    if (!feature) continue;
    bool depends = false;
    feature->ForEachLink(
        [&](const QORFeatureValue& link, QORAttributeKey&, bool isInput) { depends |= isInput && leadsToOther(link); });
    if (depends) dependents.emplace_back(feature);
  }
  return dependents;
}

// GetName is called for its effect, not its answer: it stores the present name in the target. This
// only works while the objects can still be reached.
void QORFeature::RenewNames(QORDocument& document) {
  for (const QORForeignTarget* target : QORLinkIndex::NamedTargetsIn(document)) target->GetName();
}

void QORFeature::BindNames(QORDocument& document) {
  // The holders are collected first, since replacing targets changes the very lists that are read
  // here. The handles keep them alive meanwhile.
  std::vector<QORVar<QORFeature>> holders;
  for (const QORIncomingLinks* links : QORLinkIndex::NamedLinksInto(document))
    for (const QORIncomingLink& incoming : *links) holders.emplace_back(incoming.holder);
  for (const auto& holder : holders)
    holder->ReplaceTargets([](const QORFeatureValue& value) {
      // Only a feature in a container can be linked directly, so only such a target takes the
      // place of the name.
      const QORBaseUnknown_var target = value.GetForeign() ? Target(&value) : nullptr;
      const QORFeature* feature = Of(target);
      return feature && feature->GetContainer() ? target : nullptr;
    });
}

// Looks again for targets whose name says they are to be found elsewhere than at home, where
// another object may answer to it by now. The feature is touched only when the object found
// differs from the present one.
void QORFeature::BindFound() {
  ReplaceTargets([this](const QORFeatureValue& value) -> QORBaseUnknown_var {
    QORLinkName name;
    if (!value.GetForeign() || !value.GetForeign()->isNamedElsewhere || !name.Read(value.GetForeign()->name))
      return nullptr;
    QORDocument* const document = QORDocument::Find(name.document);
    const QORBaseUnknown_var found = document ? document->Resolve(name) : nullptr;
    if (!found || LinkTo(found) == value) return nullptr;
    Touch();
    return found;
  });
}

// ----------------------------------------------------------------------------------------------------- External inputs

std::size_t QORFeature::FindExternalInput(const QORFeatureValue& link) const {
  // Answers the size of the list when the link isn't there. The link looked for comes fresh from
  // LinkTo and has no number yet, so it is matched by its target.
  const auto inputs = externalInputs_.GetNode();
  return std::ranges::find(inputs, link, &ExternalInput::link) - inputs.begin();
}

// The same object is entered once and counted. After two additions the first removal takes the
// count from 2 to 1 and leaves the link, the second takes it to 0 and the link goes.
void QORFeature::AddExternalInput(const QORBaseUnknown* object) {
  QORFeatureValue link = LinkTo(object);
  if (!link.IsLink()) return;
  const std::size_t known = FindExternalInput(link);
  if (known < externalInputs_.size()) {
    ++externalInputs_.Edit(known).count;
    return;
  }
  // An external input never owns, so its number is always even.
  link.SetLinkNumber(NextLink(false));
  externalInputs_.Append({link, 1});
  Enter(link, QORLinkIndex::ExternalInput(), true);
  if (QORFeature* feature = link.GetFeature()) feature->update_.DependentAdded();
}

HRESULT QORFeature::RemoveExternalInput(const QORBaseUnknown* object) {
  const std::size_t known = FindExternalInput(LinkTo(object));
  if (known == externalInputs_.size()) return S_FALSE;
  if (--externalInputs_.Edit(known).count) return S_OK;
  // The index has to let go before the entry is removed, because the link is read from that entry.
  QORLinkIndex::Leave(externalInputs_[known].link, *this);
  externalInputs_.Remove(known);
  QORLinkIndex::TellLeftObjects();
  return S_OK;
}
