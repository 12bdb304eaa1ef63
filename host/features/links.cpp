// Who points at what: the links between records, the index that finds them backwards, and ownership.
#include <algorithm>
#include <unordered_set>

#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/features/guards.h"
#include "host/features/link_name.h"

namespace {

std::uint64_t lastLink = 0;

// A foreign target that a link has left, and who held the link.
struct Left {
  std::shared_ptr<const QORForeignTarget> target;
  QORISpecObject_var holder;
};
std::vector<Left>& LeftObjects() {
  static auto& left = *new std::vector<Left>;
  return left;
}

}  // namespace

bool operator==(const QORLink& a, const QORLink& b) {
  if (a.foreign && b.foreign) return a.foreign->place == b.foreign->place;
  return !a.foreign && !b.foreign && a.feature == b.feature;
}

// Foreign targets have no record that could hold this.
std::map<std::string, QORFeature::IncomingLinks>& QORFeature::ForeignLinks() {
  static auto& links = *new std::map<std::string, IncomingLinks>;
  return links;
}

const QORFeature::IncomingLinks& QORFeature::LinksTo(const QORLink& link) {
  static const IncomingLinks none;
  if (link.feature) return *link.feature ? (*link.feature)->incoming_ : none;
  const auto found = ForeignLinks().find(link.foreign->place);
  return found == ForeignLinks().end() ? none : found->second;
}

// ------------------------------------------------------------------------------------------------------------- Targets

QORFeatureValue QORFeature::LinkTo(const QORBaseUnknown* target) {
  if (!target) return {};
  // A record without container would be gone with its last handle: links hold it like an object without a name.
  if (QORFeature* feature = Of(target); feature && feature->container_) return QORLink{0, feature->self_, nullptr};
  auto foreign = std::make_shared<QORForeignTarget>();
  QORBaseUnknown* object = target->GetImpl();
  foreign->object = object;
  const QORILinkableObject_var linkable = object;
  _SEQUENCE_octet name;
  QORLinkName read;
  if (linkable && SUCCEEDED(linkable->GetLinkName(name, 3)) && read.Read(name)) {
    foreign->name = name;
    foreign->place = read.GetPlace();
  } else {
    foreign->held = object;
    foreign->place =
        QORUnicodeString::FromNum(static_cast<double>(reinterpret_cast<std::uintptr_t>(object)), "%a").ConvertToChar();
  }
  return QORLink{0, nullptr, std::move(foreign)};
}

QORFeatureValue QORFeature::LinkByName(const _SEQUENCE_octet& name) {
  QORLinkName read;
  if (!read.Read(name)) return {};
  QORDocument* document = QORDocument::Find(read.document);
  if (document)
    if (const QORBaseUnknown_var object = document->Resolve(read.scheme, read.text)) return LinkTo(object);
  auto foreign = std::make_shared<QORForeignTarget>();
  foreign->name = name;
  foreign->place = read.GetPlace();
  return QORLink{0, nullptr, std::move(foreign)};
}

QORBaseUnknown_var QORFeature::Resolve(const QORForeignTarget& target) {
  if (target.held) return target.held->IsNull() ? nullptr : target.held;
  QORLinkName name;
  name.Read(target.name);
  QORDocument* document = QORDocument::Find(name.document);
  if (!document || document->IsNull()) return nullptr;
  const QORBaseUnknown_var object = target.object.Get();
  return object ? object : document->Resolve(name.scheme, name.text);
}

QORBaseUnknown_var QORFeature::Target(const QORFeatureValue* value) {
  const auto* link = value ? std::get_if<QORLink>(value) : nullptr;
  if (!link) return nullptr;
  return link->foreign ? Resolve(*link->foreign) : QORBaseUnknown_var(Live(link->feature));
}

_SEQUENCE_octet QORFeature::LinkName(const QORFeatureValue* value) {
  const auto* link = value ? std::get_if<QORLink>(value) : nullptr;
  if (!link) return {};
  return link->foreign ? link->foreign->name : *link->feature ? (*link->feature)->GetLinkName() : _SEQUENCE_octet();
}

_SEQUENCE_octet QORFeature::GetLinkName() const {
  QORFeatureContainer* container = GetContainer();
  if (!container) return {};
  return QORMakeLinkName(container->GetDocument(), 'F',
                         container->GetMetaObject()->GetName() + ("/" + std::to_string(number_)));
}

class QORFeatureLinkable : public QORImplements<QORILinkableObject> {
  QOR_CLASS(QORFeatureLinkable, QORBaseUnknown, QORCodeExtension, "Feature")
 public:
  QORDocument* GetDocument() override {
    QORFeatureContainer* container = Container();
    return container ? container->GetDocument() : nullptr;
  }
  QORIContainer_var GetContainer(const char*) override { return Container(); }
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

// --------------------------------------------------------------------------------------------------------------- Index

void QORFeature::Enter(const QORLink& link, QORAttributeKey& key, bool isInput) {
  const QORFeatureContainer* container = GetContainer();
  if (state_.isRemoved || (container && container->GetUse() != QORFeatureContainer::Documents))
    return;  // nobody is told of their links
  IncomingLinks& links = link.foreign ? ForeignLinks()[link.foreign->place] : (*link.feature)->incoming_;
  links.emplace(link.id, Incoming{this, &key, isInput});
}

void QORFeature::Leave(const QORLink& link) {
  if (link.foreign) {
    const auto links = ForeignLinks().find(link.foreign->place);
    if (links == ForeignLinks().end() || !links->second.erase(link.id)) return;
    if (links->second.empty()) ForeignLinks().erase(links);
    if (!isDying_) LeftObjects().push_back({link.foreign, this});
  } else if (*link.feature) {
    (*link.feature)->incoming_.erase(link.id);
  }
}

void QORFeature::Connect(QORFeatureValue& value, QORAttributeKey& key, bool isInput, bool owns) {
  auto* link = std::get_if<QORLink>(&value);
  if (!link) return;
  link->id = ++lastLink;
  Enter(*link, key, isInput);
  if (link->foreign) return;
  QORFeature* part = *link->feature;
  // Where this one is not marked for the link, the next change of the target has to come through.
  if (isInput && IsBeingBuilt()) part->ForgetSpread();
  if (!owns) return;
  if (part->GetFather()) return;
  for (const QORFeature* above = this; above; above = above->GetFather())
    if (above == part) return;  // nobody owns himself
  part->Touch();
  part->state_.father = self_;
  part->state_.fatherLink = link->id;
  if (!part->isBuilt_) part->ForgetSpread();
}

void QORFeature::Disconnect(const QORFeatureValue& value) {
  const auto* link = std::get_if<QORLink>(&value);
  if (!link) return;
  Leave(*link);
  QORFeature* part = link->feature ? *link->feature : nullptr;
  if (!part || part->state_.fatherLink != link->id) return;
  part->Touch();
  part->state_.father = nullptr;
  part->state_.fatherLink = 0;
}

void QORFeature::ConnectAll() {
  ForEachLink([this](const QORLink& link, QORAttributeKey& key, bool isInput) {
    if (link.foreign || *link.feature) Enter(link, key, isInput);
  });
}

void QORFeature::DisconnectAll() {
  ForEachLink([this](const QORLink& link, QORAttributeKey&, bool) { Leave(link); });
}

std::vector<QORFeature::Pointer> QORFeature::Pointing(const QORBaseUnknown* target) {
  std::vector<Pointer> pointers;
  const QORFeatureValue value = LinkTo(target);
  if (const auto* link = std::get_if<QORLink>(&value))
    for (const auto& [id, incoming] : LinksTo(*link))
      if (incoming.key != &ExternalKey() && !incoming.holder->IsNull())
        pointers.push_back({incoming.holder, incoming.key});
  return pointers;
}

std::vector<QORVar<QORFeature>> QORFeature::GetParts() const {
  std::vector<QORVar<QORFeature>> parts;
  ForEachLink([&parts](const QORLink& link, QORAttributeKey&, bool) {
    QORFeature* part = link.feature ? *link.feature : nullptr;
    if (part && !part->IsNull() && part->state_.fatherLink == link.id) parts.emplace_back(part);
  });
  return parts;
}

std::vector<QORVar<QORFeature>> QORFeature::DependentsOutside(QORDocument& document) {
  std::vector<QORVar<QORFeature>> dependents;
  std::unordered_set<const QORFeature*> known;
  const auto collect = [&](const IncomingLinks& links) {
    for (const auto& [id, incoming] : links) {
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
  for (const IncomingLinks* links : NamedLinksInto(document)) collect(*links);
  return dependents;
}

std::vector<const QORFeature::IncomingLinks*> QORFeature::NamedLinksInto(QORDocument& document) {
  // The places of foreign targets begin with their document.
  QORUuid id;
  document.GetUuid(id);
  const std::string place = QORLinkName{id.GetText(), "", "", ' ', ""}.GetPlace();
  const std::string prefix = place.substr(0, place.find('\n') + 1);
  std::vector<const IncomingLinks*> links;
  for (auto each = ForeignLinks().lower_bound(prefix); each != ForeignLinks().end(); ++each) {
    if (!each->first.starts_with(prefix)) break;
    links.push_back(&each->second);
  }
  return links;
}

void QORFeature::BindNames(QORDocument& document) {
  std::vector<QORVar<QORFeature>> holders;
  for (const IncomingLinks* links : NamedLinksInto(document))
    for (const auto& [id, incoming] : *links) holders.emplace_back(incoming.holder);
  for (const auto& holder : holders)
    holder->ReplaceTargets([](const QORFeatureValue& value) {
      const QORBaseUnknown_var target = std::get<QORLink>(value).foreign ? Target(&value) : nullptr;
      const QORFeature* feature = Of(target);
      return feature && feature->GetContainer() ? target : nullptr;
    });
}

// ----------------------------------------------------------------------------------------------------- External inputs

void QORFeature::AddExternalInput(const QORBaseUnknown* object) {
  QORFeatureValue value = LinkTo(object);
  auto* link = std::get_if<QORLink>(&value);
  if (!link) return;
  for (ExternalInput& input : externalInputs_)
    if (input.link == *link) {
      ++input.count;
      return;
    }
  link->id = ++lastLink;
  externalInputs_.push_back({*link, 1});
  Enter(*link, ExternalKey(), true);
  if (link->feature) (*link->feature)->ForgetSpread();
}

HRESULT QORFeature::RemoveExternalInput(const QORBaseUnknown* object) {
  const QORFeatureValue value = LinkTo(object);
  const auto* link = std::get_if<QORLink>(&value);
  const auto input = std::find_if(externalInputs_.begin(), externalInputs_.end(),
                                  [link](const ExternalInput& each) { return link && each.link == *link; });
  if (input == externalInputs_.end()) return S_FALSE;
  if (--input->count) return S_OK;
  Leave(input->link);
  externalInputs_.erase(input);
  TellLeftObjects();
  return S_OK;
}

// ----------------------------------------------------------------------------------------------------------- Ownership

void QORFeature::Detach() {
  QORFeature* father = GetFather();
  if (!father) return;
  const auto isMine = [link = state_.fatherLink](const QORFeatureValue& value) {
    const auto* found = std::get_if<QORLink>(&value);
    return found && found->id == link;
  };
  const auto owning = incoming_.find(state_.fatherLink);  // not in the clipboard
  for (const QORFeatureAttribute& attribute : father->state_.attributes) {
    if (!attribute.Owns() || (owning != incoming_.end() && owning->second.key != attribute.key)) continue;
    // From the end: an owner that is removed gives up its parts in that order.
    const auto found = std::find_if(attribute.values.rbegin(), attribute.values.rend(), isMine);
    if (found == attribute.values.rend()) continue;
    if (attribute.IsList())
      father->RemoveAt(*attribute.key, static_cast<int>(attribute.values.rend() - found));
    else
      father->Unset(*attribute.key);
    return;
  }
  for (QORFacet& facet : father->state_.facets)
    for (const auto& [place, value] : facet.slots)
      if (isMine(value)) {
        father->ChangeSlotOf(facet, place.first, place.second, {});
        return;
      }
}

HRESULT QORFeature::MoveTo(const QORUnicodeString& oldList, QORFeature& newFather, const QORUnicodeString& newList) {
  const QORFeature* father = GetFather();
  const QORFeatureAttribute* target = newFather.Find(newList);
  if (!target || !target->IsList() || !target->Owns() || !father || !father->Find(oldList)) return E_FAIL;
  for (const QORFeature* above = &newFather; above; above = above->GetFather())
    if (above == this) return E_INVALIDARG;
  const QORCounted quiet(muted);
  const QORVar<QORFeature> held = this;
  Detach();
  return newFather.ChangeValue(*target->key, 0, LinkTo(this));
}

// ------------------------------------------------------------------------------------------------------- Left objects

void QORFeature::TellLeftObjects() {
  if (postponed) return;
  for (const Left& left : std::exchange(LeftObjects(), {})) {
    const IncomingLinks& links = LinksTo({0, nullptr, left.target});
    if (std::any_of(links.begin(), links.end(), [](const auto& each) { return each.second.key != &ExternalKey(); }))
      continue;
    const QORILinkableObject_var object = Resolve(*left.target);
    if (object) object->LastLinkGone(left.holder);
  }
}
