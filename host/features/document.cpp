/*
 * Keeps documents and their containers in memory and turns link names back into objects. A
 * container numbers its members, and a document finds its containers by type name, so type name
 * and number together lead back to a feature. Closing deletes no object: the open flag of the
 * document makes its containers report null, and state from other folders is kept as bytes until
 * loading hands it back, before names are bound and listeners are told. Resolve goes from a name
 * to the object, first translating the place where the name was made in another document.
 */
#include "host/features/document.h"

#include <algorithm>
#include <random>
#include <unordered_map>

#include "host/features/closed_documents.h"
#include "host/features/events.h"
#include "host/features/feature.h"
#include "host/features/link_name.h"
#include "host/features/revisions.h"
#include "host/runtime/error.h"
#include "host/runtime/exact_cast.h"
#include "host/runtime/system.h"
#include "interfaces/annotation.h"

// ---------------------------------------------------------------------------------------------------------- Containers

QORFeatureContainer::QORFeatureContainer(const char* lateType, QORDocument* document)
    : type_(QORMetaClass::Find(lateType)), document_(document), self_(this) {
  // The base has to be declared before a late type can be put under it. A name that is still
  // unknown, or not yet known as a container, is then declared as one.
  QORMetaClass::DeclareLateType("QORFeatureContainer", "QORBaseUnknown");
  if (!type_ || !type_->IsAKindOf("QORFeatureContainer"))
    type_ = QORMetaClass::DeclareLateType(lateType, "QORFeatureContainer");
}

QORFeatureContainer::QORFeatureContainer(Use use)
    : QORFeatureContainer(use == Clipboard ? "ClipCont" : "StartupCont", nullptr) {
  use_ = use;
}

// The anchor can outlive the container; whoever still holds it reads null from now on instead of a
// dangling pointer.
QORFeatureContainer::~QORFeatureContainer() { *self_ = nullptr; }

QORFeatureContainer* QORFeatureContainer::Of(const QORBaseUnknown* container) {
  return container ? QORSwiftCast<QORFeatureContainer>(container->GetImpl()) : nullptr;
}

// A container without a document, like the clipboard, does not report null, so it passes here at
// any time.
QORFeatureContainer* QORFeatureContainer::OpenOf(const QORBaseUnknown* container) {
  QORFeatureContainer* found = Of(container);
  return found && !found->IsNull() ? found : nullptr;
}

// Appends to the list without clearing it, so one list can collect from several containers. An
// unknown interface name is no error and adds nothing; only a closed document gives E_FAIL.
HRESULT QORFeatureContainer::ListMembers(const char* interfaceName, QORListValQORBaseUnknown_var& members) {
  if (IsNull()) return E_FAIL;
  const bool all = !interfaceName || !*interfaceName;
  const QORMetaClass* const itf = all ? nullptr : QORMetaClass::Find(interfaceName);
  if (!all && !itf) return S_OK;  // nobody answers it
  // Parts made on demand have to exist before the members are gathered below, or they would be
  // missing from the answer. Listing everything with an empty name does not make them.
  if (!all && QORPartMaker::AnyAnswers(interfaceName)) MakeParts();
  std::vector<QORBaseUnknown_var> present;  // a query may change the container
  present.reserve(members_.size());
  for (const auto& [number, object] : members_)
    if (!object->IsNull()) present.push_back(object);
  for (const QORBaseUnknown_var& object : present)
    if (const QORBaseUnknown_var answer = all ? object : QORQuery(object, itf->GetIID())) members.Append(answer);
  return S_OK;
}

// Goes on behind the last number that was handled. Parts that get new numbers while this runs are
// reached too: with members 3 and 5, a part added as 6 is visited after 5, and wholeUpTo_ ends at
// 6.
void QORFeatureContainer::MakeParts() {
  while (const auto* next = members_.FindBehind(wholeUpTo_)) {
    // Moved on before the parts are made, so that a nested call continues behind this member
    // instead of starting it again.
    wholeUpTo_ = next->first;
    // Holds the member by itself, since making parts may change the map that next points into.
    const QORBaseUnknown_var member = next->second;
    if (QORFeature* feature = QORFeature::Of(member)) feature->MakeParts();
  }
}

QORIContainer_var QORFeatureContainer::GetContainer(const char*) { return this; }

HRESULT QORFeatureContainer::GetLinkName(_SEQUENCE_octet& name, int) {
  if (!document_) return E_NOTIMPL;
  // The text is the type name without a slash, which FindFeature answers with the container
  // itself.
  name = QORMakeLinkName(document_, 'F', GetMetaObject()->GetName());
  return S_OK;
}

HRESULT QORFeatureContainer::GetContainers(QORIContainer_var& container, QORBaseUnknown_var& geometricFactory,
                                           QORBaseUnknown_var& third) {
  container = this;
  geometricFactory = third = nullptr;
  for (const QORBaseUnknown_var& object : others_)
    if (object->IsAKindOf("QORGeoFactory")) geometricFactory = object;
  return S_OK;
}

// Takes its number from the same sequence as the features, so ListMembers shows it in its place by
// order of creation. A null object uses up no number.
void QORFeatureContainer::AddMember(const QORBaseUnknown_var& object) {
  if (!object) return;
  Add(NextNumber(), object);
  others_.push_back(object);
}

QORBaseUnknown_var QORFeatureContainer::Find(int number) const {
  const auto* found = members_.Find(number);
  return found ? found->second : nullptr;
}

std::string QORFeatureContainer::GetPlace(int number) const {
  return std::string(GetMetaObject()->GetName()) + '/' + std::to_string(number);
}

void QORFeatureContainer::AddBlock(const char* name, std::function<_SEQUENCE_octet()> save,
                                   std::function<HRESULT(const _SEQUENCE_octet&)> load,
                                   const QORBaseUnknown_var& keeper) {
  blocks_.push_back({name, std::move(save), std::move(load), keeper, nullptr});
}

// The result points into the vector of blocks, so it is good only until another block is added.
const QORFeatureContainer::Block* QORFeatureContainer::FindBlock(std::string_view name) const {
  const auto found = std::ranges::find(blocks_, name, &Block::name);
  return found == blocks_.end() ? nullptr : &*found;
}

void QORFeatureContainer::Close() {
  // All blocks of this container are saved before its first extension is dropped, while the state
  // can still be read from there.
  for (Block& block : blocks_) block.bytes = std::make_shared<_SEQUENCE_octet>(block.save());
  // Walks over a copy, because dropping extensions may change the members.
  const auto members = members_;
  for (const auto& [number, object] : members) object->DropExtensions();
  DropExtensions();
}

void QORFeatureContainer::Load() {
  // What they depend on may have changed meanwhile.
  for (const auto& [number, object] : members_)
    if (QORFeature* feature = QORFeature::Of(object)) feature->GetUpdateState().LinksReplaced();
  // Taking the bytes out leaves null behind, so they are handed back once only. A block added
  // since the closing has none and is skipped, and one that fails is logged without stopping the
  // others.
  for (Block& block : blocks_)
    if (const auto bytes = std::exchange(block.bytes, nullptr))
      if (FAILED(block.load(*bytes)))
        QORSysLogError((std::string(type_->GetName()) + ": the block \"" + block.name + "\" is damaged").c_str());
}

// ------------------------------------------------------------------------------------------------------------- Session

class QORSessionObject : public QORImplements<QORIDocLifeEvents> {
  QOR_CLASS(QORSessionObject, QORBaseUnknown, QORImplementation)
 public:
  const char* GetLoadContainerEvent() override { return QORLoadContainerNotification::ClassName(); }
};

QORBaseUnknown_var QORSession::GetSession() {
  // Allocated once and not destroyed at exit, so that it can still be used while other statics are
  // being torn down.
  static const QORBaseUnknown_var& session = *new QORBaseUnknown_var(new QORSessionObject);
  return session;
}

// ----------------------------------------------------------------------------------------------------------- Documents

namespace {

// All documents of this process, closed ones too: links may still lead there.
std::vector<QORVar<QORDocument>>& Documents() {
  static auto& documents = *new std::vector<QORVar<QORDocument>>;
  return documents;
}
// The pointers own nothing. They stay valid because Documents() holds a reference to each document
// entered here and nothing takes one out.
std::unordered_map<QORUnicodeString, QORDocument*>& DocumentsByIdentifier() {
  static auto& documents = *new std::unordered_map<QORUnicodeString, QORDocument*>;
  return documents;
}

// What is called so in the document. Null: nothing, or several, so that it is unknown which is meant.
const QORFeature* FindNamesake(const QORDocument& document, const std::string& calling) {
  const QORFeature* found = nullptr;
  QORListValQORBaseUnknown_var members;
  for (const auto& container : document.GetContainers()) container->ListMembers("", members);
  for (const QORBaseUnknown_var& member : members) {
    const QORFeature* const feature = QORFeature::Of(member);
    // The type name is compared first, which is cheaper than composing the calling. A feature
    // without a given name does not count, as there is nothing of its own to know it by.
    if (!feature || !calling.starts_with(feature->GetMetaObject()->GetName()) || feature->GetCalling() != calling ||
        QORRevisions::GetGivenName(*feature).empty())
      continue;
    if (found) return nullptr;
    found = feature;
  }
  return found;
}

// What the document has for a feature of another one. One that is gone there goes on as it was called last.
const QORFeature* FindCounterpart(QORDocument& document, const QORLinkName& name, const std::string& place) {
  QORDocument* const home = QORDocument::Find(name.home);
  const QORBaseUnknown_var there = home ? home->FindFeature(place) : nullptr;
  const QORFeature* const feature = QORFeature::Of(there);
  if (feature) return QORRevisions::Follow(*feature, document, name.missedBy);
  const QORFeature* const former = home ? QORRevisions::FindCounterpartOfGone(place, *home, document) : nullptr;
  return former ? former : FindNamesake(document, name.calling);
}

}  // namespace

// The identity of a document and what can be told of it without opening it.
class QORDocumentId : public QORImplements<QORIDocId> {
  QOR_CLASS(QORDocumentId, QORBaseUnknown, QORImplementation)
 public:
  explicit QORDocumentId(QORLinkName name) : name_(std::move(name)) {}

  HRESULT GetIdentifier(QORUnicodeString& text) override {
    text = name_.document;
    return S_OK;
  }
  HRESULT GetType(QORUnicodeString& type) override {
    type = name_.type;
    return S_OK;
  }
  HRESULT GetStorage(QORUnicodeString& text) override {
    // Asks the document itself first, since SaveAs may have changed its storage name after the
    // link was written. The name in the link serves for documents that this process does not know.
    QORDocument* document = QORDocument::Find(name_.document);
    text = document ? document->StorageName() : name_.storage;
    return S_OK;
  }

 private:
  QORLinkName name_;
};

QORUuid QORUuid::New() {
  static std::mt19937_64& random = *new std::mt19937_64(std::random_device()());
  // Two numbers of 64 bits give 16 hexadecimal digits each, and one character ends the string. The
  // padding keeps the length fixed: 5 becomes fifteen zeros and a 5.
  char text[33];
  const auto high = static_cast<unsigned long long>(random()), low = static_cast<unsigned long long>(random());
  std::snprintf(text, sizeof text, "%016llx%016llx", high, low);
  QORUuid id;
  id.text_ = text;
  return id;
}

QORDocument* QORDocument::Create(const QORUnicodeString& type, const QORUnicodeString& storageName) {
  const auto document = QORVar<QORDocument>::Adopt(new QORDocument);
  QORMetaClass::DeclareLateType("QORDocument", "QORBaseUnknown");
  document->type_ = QORMetaClass::DeclareLateType(type.ConvertToChar(), "QORDocument");
  document->storageName_ = storageName;
  document->uuid_ = QORUuid::New();
  // Needs the new identifier, so it comes after it. Scheme 0 and the empty text mean that the
  // document is named and no object in it.
  document->id_ =
      MakeDocId({document->uuid_.GetText().ConvertToChar(), storageName.ConvertToChar(), type.ConvertToChar(), 0, ""});
  document->root_ = QORVar<QORFeatureContainer>::Adopt(new QORFeatureContainer("QORCompoundContainer", document));
  // This reference keeps the document alive after the local one ends; callers get a plain pointer.
  Documents().push_back(document);
  DocumentsByIdentifier().emplace(document->GetIdentifier(), document);
  return document;
}

QORDocument* QORDocument::Find(const QORUnicodeString& identifier) {
  const auto found = DocumentsByIdentifier().find(identifier);
  return found == DocumentsByIdentifier().end() ? nullptr : found->second;
}

QORReadingClosedDocuments::QORReadingClosedDocuments() {
  // Only closed documents get a reading, and each goes back to closed when this object is
  // destroyed. One that is being read already counts as open here and is left alone.
  for (const auto& document : Documents())
    if (document->IsNull()) readings_.push_back(std::make_unique<const QORDocument::Reading>(*document));
}

// Storage names need not be unique; of several open documents with the same one, the first created
// is found.
QORDocument* QORDocument::FindOpenByStorage(const QORUnicodeString& storageName) {
  for (const auto& document : Documents())
    if (document->isOpen_ && document->storageName_ == storageName) return document;
  return nullptr;
}

QORIDocId_var QORDocument::MakeDocId(const QORLinkName& name) { return QORIDocId_var::Adopt(new QORDocumentId(name)); }

HRESULT QORDocument::GetUuid(QORUuid& id) {
  id = uuid_;
  return S_OK;
}

QORIContainer_var QORDocument::GetRootContainer(const char* interfaceName) {
  for (const auto& container : containers_)
    if (QORQueryByName(container, interfaceName)) return container;
  return nullptr;
}

// Entered twice: in the list that searches and loading go through, and as a member of the compound
// container. Anything that is no feature container is ignored.
void QORDocument::AddContainer(const QORIContainer_var& container) {
  const QORVar<QORFeatureContainer> added = QORFeatureContainer::Of(container);
  if (!added) return;
  containers_.push_back(added);
  root_->AddMember(added);
}

void QORDocument::Close() {
  if (!isOpen_) return;
  // Names are renewed and blocks saved while the document is still open. With the flag cleared
  // first, the containers would report null and list no members.
  QORFeature::RenewNames(*this);
  for (const auto& container : containers_) container->Close();
  isOpen_ = false;
}

void QORDocument::Load() {
  if (isOpen_) return;
  // Has to come first, because the containers count as null until then and would list nothing to
  // bind names or connect subscribers.
  isOpen_ = true;
  for (const auto& container : containers_) container->Load();
  // Waits until every container is loaded, so that names can be bound across containers; those who
  // are notified below then find the links in place.
  QORFeature::BindNames(*this);
  const QORBaseUnknown_var session = QORSession::GetSession();
  QORLoadContainerNotification notification(this);
  QORPublish(session, QORIDocLifeEvents_var(session)->GetLoadContainerEvent(), notification);

  QORListValQORBaseUnknown_var subscribers;
  for (const auto& container : containers_) container->ListMembers("QORIDrwSubscriber", subscribers);
  for (const QORIDrwSubscriber_var subscriber : subscribers) QORTry("loading", [&] { subscriber->DoConnection(); });
  // Whatever changed while one side was closed was told to nobody there.
  for (const auto& dependents : {QORFeature::DependentsOutside(*this), QORFeature::DependentsOnOthers(*this)})
    for (const auto& dependent : dependents)
      if (const QORISpecObject_var feature = dependent) feature->SetUpToDate(0);
}

// The same listener added twice is told twice, but RemoveListener takes out all its entries at
// once.
HRESULT QORDocument::AddListener(QORILoadModeListener* listener) {
  if (!listener) return E_INVALIDARG;
  loadListeners_.emplace_back(listener);
  return S_OK;
}

HRESULT QORDocument::RemoveListener(QORILoadModeListener* listener) {
  return std::erase_if(loadListeners_, [listener](const QORBaseUnknown_WR& each) { return each.Get() == listener; })
             ? S_OK
             : S_FALSE;
}

int QORDocument::IsInLoadMode(const char* containerClass) {
  return containerClass && notLoaded_.contains(containerClass);
}

void QORDocument::SetLoadMode(const char* containerClass, bool notLoaded) {
  if (notLoaded) {
    notLoaded_.insert(containerClass);
    return;
  }
  // A class that was not marked as missing is no news, so the listeners hear nothing.
  if (!notLoaded_.erase(containerClass)) return;
  // A copy, as a listener may add or remove listeners while it is told. Those that have died since
  // are skipped below, because the references are weak.
  const auto listeners = loadListeners_;
  for (const auto& container : containers_) {
    if (!container->IsAKindOf(containerClass)) continue;
    for (const QORBaseUnknown_WR& each : listeners)
      if (const QORILoadModeListener_var listener = each.Get()) listener->ContainerLoaded(this, container);
  }
}

// For "QORDrwCont/12" the slash is at 10, so the first ten characters must equal the whole type
// name of a container, and member 12 of it is returned. The first container of that type decides,
// even if it has no such number.
QORBaseUnknown_var QORDocument::FindFeature(const std::string& place) const {
  const std::size_t slash = place.find('/');
  for (const auto& container : containers_)
    if (place.compare(0, slash, container->GetMetaObject()->GetName()) == 0) {
      if (slash == std::string::npos) return container;
      int number = 0;
      QORUnicodeString(place.substr(slash + 1)).ConvertToNum(number);
      return container->Find(number);
    }
  return nullptr;
}

QORBaseUnknown_var QORDocument::Resolve(const QORLinkName& name) {
  if (!isOpen_) return nullptr;
  std::string text = name.text;
  // Only a name that carries a calling is translated. The text up to the first line break is the
  // place of the feature, and the rest lies within it: where the counterpart of "QORDrwCont/12" is
  // "QORDrwCont/40", only the part before the break is exchanged.
  if (!name.calling.empty()) {
    const std::size_t end = text.find('\n');
    const bool isWithin = end != std::string::npos;
    if (!(uuid_.GetText() == name.home)) {
      const QORFeature* const counterpart = FindCounterpart(*this, name, text.substr(0, end));
      if (!counterpart) return nullptr;
      text = counterpart->GetPlace() + (isWithin ? text.substr(end) : "");
    }
    // For something within a feature the resolver gets the written name as well, behind another
    // line break.
    if (isWithin) text += '\n' + name.WriteText();
  }
  // Features are found right here; other schemes need a resolver that was added to this document,
  // and without one the result is null.
  if (name.scheme == 'F') return FindFeature(text);
  const auto resolver = resolvers_.find(name.scheme);
  return resolver == resolvers_.end() ? nullptr : resolver->second(this, text);
}

_SEQUENCE_octet QORMakeLinkName(QORDocument* document, char scheme, const std::string& text,
                                const std::string& calling) {
  if (!document) return {};
  const std::string id = document->GetIdentifier().ConvertToChar();
  // The identifier goes in twice: as the document to look in and as the home in which the place
  // was valid. Resolve compares the home with its own identifier to see whether the place must be
  // translated.
  return QORLinkName{
      id, document->StorageName().ConvertToChar(), document->GetMetaObject()->GetName(), scheme, text, id, calling}
      .Write();
}
