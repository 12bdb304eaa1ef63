// The record behind every feature, early object and parameter. For the host's own folders: others see it through the
// interfaces of spec_object.h and early_spec.h.
//
// Every write goes through one of the Change operations below. It compares with the stored value (equal: nothing
// happens), saves the record for undo, stores, counts, marks what depends on it as out of date and tells the listeners.
//
// How the other folders hook in:
//   notifications, formulas    a QORFeatureListener
//   data that no attribute can hold (a parameter's value, a curve, a view's state)
//                              a class derived from QORFeatureData, read with GetData and changed with ChangeData
//   objects that are no features and take part in undo
//                              QORTransactional (transactional.h)
//   behaviour of a type        a class bound on its late type, derived from QORSpecObjectExt
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>
#include <vector>

#include "host/features/spec_object.h"
#include "host/features/transactional.h"
#include "host/runtime/value.h"

class QORDocument;
class QORFeature;
class QORFeatureContainer;

// A weak pointer that stays valid while its target is removed, and is emptied when the target is destroyed.
template <class T>
using QORAnchor = std::shared_ptr<T*>;

// The key of an attribute: one object for each name and kind in the process. Notifications carry it.
class QORAttributeKey : public QORImplements<QORISpecAttrKey> {
  QOR_CLASS(QORAttributeKey, QORBaseUnknown, QORImplementation)
 public:
  static QORAttributeKey* Get(const QORUnicodeString& name, int kind, int elementKind = 0);

  QORUnicodeString GetName() override { return *name; }
  int GetKind() override { return kind; }
  int GetElementKind() override { return elementKind; }
  int IsSameAs(const QORISpecAttrKey_var& other) override;

  const QORUnicodeString* name = nullptr;  // one address for each text: compare the pointers
  int kind = 0;
  int elementKind = 0;
};

// What a reference points at when that is no feature.
struct QORForeignTarget {
  QORBaseUnknown_WR object;
  QORBaseUnknown_var held;  // an object without a lasting name is kept alive by the links to it
  _SEQUENCE_octet name;     // its link name; empty when it has none
  std::string place;        // one text for each target, whatever its document is called now
};

struct QORLink {
  std::uint64_t id = 0;           // given when the link is stored; later links have higher ones
  QORAnchor<QORFeature> feature;  // null for a foreign target
  std::shared_ptr<const QORForeignTarget> foreign;

  friend bool operator==(const QORLink& a, const QORLink& b);  // the same target
};

// Nothing stands for a null reference or an entry that was never written.
using QORFeatureValue = std::variant<std::monostate, int, double, unsigned char, std::u16string, QORLink>;

// The value as T, with numbers converted where nothing is lost; neutral when it is null or something else.
template <class T>
T QORValueAs(const QORFeatureValue* value);

// The values of one attribute. Copies share them until one of the copies is edited: features of a type share their
// start values, and undo steps what did not change.
class QORFeatureValues {
  using Values = std::vector<QORFeatureValue>;

 public:
  std::size_t size() const { return Read().size(); }
  bool empty() const { return Read().empty(); }
  const QORFeatureValue& operator[](std::size_t i) const { return Read()[i]; }
  auto begin() const { return Read().begin(); }
  auto end() const { return Read().end(); }
  auto rbegin() const { return Read().rbegin(); }
  auto rend() const { return Read().rend(); }

  Values& Edit() {
    if (!values_)
      values_ = std::make_shared<Values>();
    else if (values_.use_count() > 1)
      values_ = std::make_shared<Values>(*values_);
    return *values_;
  }
  void Clear() { values_ = nullptr; }
  bool HasLinks() const {
    for (const QORFeatureValue& value : Read())
      if (std::holds_alternative<QORLink>(value)) return true;
    return false;
  }

 private:
  const Values& Read() const {
    static const Values none;
    return values_ ? *values_ : none;
  }
  std::shared_ptr<Values> values_;
};

struct QORFeatureAttribute {
  QORAttributeKey* key = nullptr;
  int quality = 0;  // QORAttrInOut
  bool isValued = false;
  QORFeatureValues values;  // at most one for a single value

  bool IsList() const { return key->kind == tk_list; }
  int ElementKind() const { return IsList() ? key->elementKind : key->kind; }
  bool Owns() const { return ElementKind() == tk_feature || ElementKind() == tk_component; }
  const QORFeatureValue* At(int position) const;  // null outside; a single value ignores the position
};

// A group of slots of an early object, addressed by attribute kind and an index from 1.
struct QORFacet {
  QORAttributeKey* key = nullptr;  // names the facet in notifications
  int kind = 0;
  std::map<std::pair<int, int>, QORFeatureValue> slots;
};

// Data of another folder inside the record: copied, deleted and undone with the feature.
class QORFeatureData {
 public:
  virtual ~QORFeatureData() = default;
  virtual std::shared_ptr<QORFeatureData> Copy() const = 0;
  // On a pasted copy: replace what this points at by its copy, where there is one.
  virtual void Remap(const QORBaseUnknown_Associations&) {}
};

// Told of every change of every record, synchronously. Make one static object of the derived class.
class QORFeatureListener {
 public:
  QORFeatureListener();
  virtual void ValueChanged(QORFeature&, QORAttributeKey&) {}      // written, unset or removed from a list
  virtual void AttributeChanged(QORFeature&, QORAttributeKey&) {}  // an attribute was added or removed
  virtual void DataChanged(QORFeature&) {}                         // by Changed()
  virtual void Deleting(QORFeature&) {}                            // still whole
  virtual void Updated(QORFeature&) {}                             // Build has succeeded in an update

 protected:
  ~QORFeatureListener() = default;
};

class QORFeature : public QORTransactional {
 public:
  // The record behind any pointer to a feature, early object or parameter, or to one of their extensions; null for
  // other objects.
  static QORFeature* Of(const QORBaseUnknown* object);

  // A record without attributes, held by its container (without one: by the caller's handle alone). Types with
  // attributes are made by QORFeatureCatalog::Create.
  static QORVar<QORFeature> Make(const char* lateType, const QORUnicodeString& name, QORFeatureContainer* container);

  // A removed record without any content: stands in where there is none, so that reads are neutral and writes fail.
  static QORFeature& Nobody();

  ~QORFeature() override;
  QORMetaClass* GetMetaObject() const override { return type_; }
  int IsNull() const override;  // removed, or its document is closed
  HRESULT QueryInterface(const IID& iid, void** out) override;
  void Hide(const char* interfaceName, bool hidden);  // for tests: as if this object did not answer the interface

  QORUnicodeString GetName() const;  // the given one, else type and number
  void SetName(const QORUnicodeString& name);
  const QORAnchor<QORFeature>& GetAnchor() const { return self_; }
  int GetNumber() const { return number_; }  // in order of creation, unique in the container
  QORFeatureContainer* GetContainer() const { return container_ ? *container_ : nullptr; }
  QORFeature* GetFather() const { return Live(state_.father); }
  QORFeature* GetReference() const { return Live(state_.reference); }
  void SetReference(QORFeature* reference);

  // ---- Attributes: null when absent; a removed feature has none.

  const QORFeatureAttribute* Find(const QORUnicodeString& name) const;
  const QORFeatureAttribute* Find(const QORAttributeKey& key) const;  // by its name, whatever the kind
  const std::vector<QORFeatureAttribute>& GetAttributes() const { return state_.attributes; }
  HRESULT AddAttribute(QORAttributeKey& key, int quality);  // S_FALSE when there is one of that name
  HRESULT RemoveAttribute(const QORAttributeKey& key);
  QORISpecAttribute_var GetAttributeObject(QORAttributeKey& key);  // the same one each time: it publishes events
  // Position 0 appends to a list; a single value ignores the position. E_FAIL when the attribute is absent or of
  // another kind, E_INVALIDARG outside the list.
  HRESULT ChangeValue(const QORAttributeKey& key, int position, QORFeatureValue value);
  HRESULT Unset(const QORAttributeKey& key);
  HRESULT RemoveAt(const QORAttributeKey& key, int position);

  // ---- Facets of early objects

  const QORFacet* FindFacet(const QORUnicodeString& name) const;
  HRESULT AddFacet(const QORUnicodeString& name, int kind);  // makes it the current one, also when it is there already
  HRESULT SelectFacet(const QORUnicodeString& name);
  // Slots of the current facet by attribute kind; the early object owns what is stored as tk_feature.
  const QORFeatureValue* GetSlot(int kind, int index) const;       // null when unvalued
  HRESULT ChangeSlot(int kind, int index, QORFeatureValue value);  // nothing: unset

  // ---- Links

  static QORFeatureValue LinkTo(const QORBaseUnknown* target);     // a feature or linkable object; null gives nothing
  static QORFeatureValue LinkByName(const _SEQUENCE_octet& name);  // nothing when it is no link name
  static QORBaseUnknown_var Target(const QORFeatureValue* value);  // null when gone or not loaded
  static _SEQUENCE_octet LinkName(const QORFeatureValue* value);   // empty when the target has none
  _SEQUENCE_octet GetLinkName() const;
  // The links that live features have to the object, the oldest first.
  struct Pointer {
    QORFeature* holder;
    QORAttributeKey* key;
  };
  static std::vector<Pointer> Pointing(const QORBaseUnknown* target);
  // Live features of other documents that depend on something in this one.
  static std::vector<QORVar<QORFeature>> DependentsOutside(QORDocument& document);
  // Binds links that were made by name while their document was closed.
  static void BindNames(QORDocument& document);
  // Counted; changes of the object put this feature out of date. Not undone.
  void AddExternalInput(const QORBaseUnknown* object);
  HRESULT RemoveExternalInput(const QORBaseUnknown* object);  // S_FALSE when it is none

  // Features that this one owns, in the order of its attributes.
  std::vector<QORVar<QORFeature>> GetParts() const;
  void Detach();  // leaves the father
  // Copies the feature with all that it owns. References keep pointing at the originals until Remap, called on each
  // copy, replaces those that were copied too. Clone does both; asReference makes each original the reference of its
  // copy.
  QORVar<QORFeature> CopyTo(QORFeatureContainer* container, QORBaseUnknown_Associations& copies);
  void Remap(const QORBaseUnknown_Associations& copies);
  QORVar<QORFeature> Clone(const QORUnicodeString& name, QORFeatureContainer* container, bool asReference,
                           QORBaseUnknown_Associations* associations = nullptr);
  // From its father's list to the end of another, without events.
  HRESULT MoveTo(const QORUnicodeString& oldList, QORFeature& newFather, const QORUnicodeString& newList);
  // Deletes the feature with all that it owns, through the behaviours of their types.
  void Delete();

  // Tells linkable objects that no live feature points at them any more.
  static void TellLeftObjects();
  inline static int postponed = 0;  // TellLeftObjects waits while this is not 0
  inline static int muted = 0;      // no listener is told while this is not 0

  // ---- Data of other folders

  template <class T>
  const T* GetData() const {  // null before the first change
    for (const auto& data : state_.data)
      if (const T* found = dynamic_cast<const T*>(data.get())) return found;
    return nullptr;
  }
  template <class T>
  T& ChangeData() {  // made at the first call; call Changed when it is written
    Touch();
    for (auto& data : state_.data)
      if (dynamic_cast<T*>(data.get())) {
        if (data.use_count() > 1) data = data->Copy();  // an undo step keeps the old one
        return static_cast<T&>(*data);
      }
    state_.data.push_back(std::make_shared<T>());
    return static_cast<T&>(*state_.data.back());
  }
  // Counts the change, tells the listeners, and unless it is neutral marks the feature and what depends on it.
  void Changed(int quality = sp_IN);

  // ---- Update

  // Early objects, parameters and relations are never built: a change of one marks its owner and whoever uses it.
  bool IsBuilt() const { return isBuilt_; }
  bool IsMarked() const { return update_.isMarked; }
  void Mark();  // out of date, with everything that has it as input
  // The same for what depends on an object of another folder (a body, a legacy element) that has changed.
  static void MarkDependents(const QORBaseUnknown* object);
  void ClearMark();
  int GetStamp() const { return update_.stamp; }
  bool WasTriedIn(unsigned run) const { return update_.triedIn == run; }
  // The update of QORSpecObjectExt, which asks the given behaviour whether to build and builds with it.
  int Update(QORSpecObjectExt& behaviour, const QORBaseUnknown_var& domain);

  int GetModificationCount() const { return modificationCount_; }
  int GetBindParameter() const { return bindParameter_; }
  void SetBindParameter(int mode) { bindParameter_ = mode; }
  int TakesPartInUpdates() const { return takesPartInUpdates_; }
  void SetTakesPartInUpdates(int flag) { takesPartInUpdates_ = flag; }

 protected:
  std::shared_ptr<void> CopyState() const override;
  void SetState(const std::shared_ptr<void>& state) override;
  bool IsRecorded() const override;

 private:
  struct State {  // what undo exchanges
    bool isRemoved = false;
    std::vector<QORFeatureAttribute> attributes;
    QORUnicodeString name;
    QORAnchor<QORFeature> father;
    std::uint64_t fatherLink = 0;  // the link of the father that owns this one
    QORAnchor<QORFeature> reference;
    std::vector<QORFacet> facets;
    std::vector<std::shared_ptr<QORFeatureData>> data;
  };
  struct Incoming {
    QORFeature* holder;
    QORAttributeKey* key;
    bool isInput;
  };
  using IncomingLinks = std::map<std::uint64_t, Incoming>;
  struct ExternalInput {
    QORLink link;
    int count;
  };
  struct UpdateState {
    bool isMarked = true;
    bool isSpread = false;  // everything that depends on this one is marked
    bool isBuilding = false;
    bool isUpdating = false;
    bool isWaiting = false;  // for its inputs, which are updated first
    unsigned triedIn = 0;    // the last run that updated this one
    unsigned listedIn = 0;
    int stamp = 0;
  };

  static constexpr int NoFacet = -1;

  QORFeature() = default;
  static QORFeature* Live(const QORAnchor<QORFeature>& cell) {
    return cell && *cell && !(*cell)->IsNull() ? *cell : nullptr;
  }

  QORFeatureAttribute* FindForChange(const QORAttributeKey& key);
  void AfterChange(const QORFeatureAttribute& attribute);
  void Tell(void (QORFeatureListener::*what)(QORFeature&, QORAttributeKey&), QORAttributeKey& key);
  void Tell(void (QORFeatureListener::*what)(QORFeature&));

  // The index of who points at what. Connect also gives the link its number and, where it owns, the target its father;
  // Disconnect ends both. The two others only take all links of this record in and out.
  void Connect(QORFeatureValue& value, QORAttributeKey& key, bool isInput, bool owns);
  void Disconnect(const QORFeatureValue& value);
  void ConnectAll();
  void DisconnectAll();
  template <class F>
  void ForEachLink(F visit) const {  // visit(link, key, isInput)
    for (const QORFeatureAttribute& attribute : state_.attributes)
      for (const QORFeatureValue& value : attribute.values)
        if (const auto* link = std::get_if<QORLink>(&value)) visit(*link, *attribute.key, attribute.quality == sp_IN);
    for (const QORFacet& facet : state_.facets)
      for (const auto& slot : facet.slots)
        if (const auto* link = std::get_if<QORLink>(&slot.second)) visit(*link, *facet.key, true);
    for (const ExternalInput& input : externalInputs_) visit(input.link, ExternalKey(), true);
  }
  static QORAttributeKey& ExternalKey() {
    static QORAttributeKey& key = *QORAttributeKey::Get("", 0);
    return key;
  }
  static const IncomingLinks& LinksTo(const QORLink& link);
  static QORBaseUnknown_var Resolve(const QORForeignTarget& target);
  static std::vector<const IncomingLinks*> NamedLinksInto(QORDocument& document);
  // Leads each link to what replace(value) gives; null leaves it.
  template <class F>
  void ReplaceTargets(F replace) {
    const auto replaceOne = [&](QORFeatureValue& value, QORAttributeKey& key, bool isInput) {
      if (!std::holds_alternative<QORLink>(value)) return;
      const QORBaseUnknown_var target = replace(value);
      if (!target) return;
      Disconnect(value);
      value = LinkTo(target);
      Connect(value, key, isInput, false);
    };
    for (QORFeatureAttribute& attribute : state_.attributes)
      if (attribute.values.HasLinks())
        for (QORFeatureValue& value : attribute.values.Edit())
          replaceOne(value, *attribute.key, attribute.quality == sp_IN);
    for (QORFacet& facet : state_.facets)
      for (auto& slot : facet.slots) replaceOne(slot.second, *facet.key, true);
  }
  void Enter(const QORLink& link, QORAttributeKey& key, bool isInput);
  void Leave(const QORLink& link);
  static std::map<std::string, IncomingLinks>& ForeignLinks();
  HRESULT ChangeSlotOf(QORFacet& facet, int kind, int index, QORFeatureValue value);

  bool IsBeingBuilt() const;
  void SetMark();
  void Spread();  // marks everything that depends on this one
  void ForgetSpread();
  static bool Reach(const IncomingLinks& links, std::vector<QORFeature*>& reached);
  bool ReachThis(std::vector<QORFeature*>& reached);
  static void SpreadFrom(std::vector<QORFeature*>& reached);
  std::vector<QORVar<QORFeature>> GetInputs();
  void UpdateInputs(const QORBaseUnknown_var& domain);
  int BuildAndSpread(QORSpecObjectExt& behaviour);

  QORMetaClass* type_ = nullptr;
  QORAnchor<QORFeature> self_;
  QORAnchor<QORFeatureContainer> container_;
  int number_ = 0;
  State state_;
  IncomingLinks incoming_;
  std::vector<ExternalInput> externalInputs_;
  UpdateState update_;
  int currentFacet_ = NoFacet;
  int modificationCount_ = 0;
  bool isBuilt_ = true;
  bool isGoing_ = false;  // being deleted
  bool isDying_ = false;  // in its destructor
  int bindParameter_ = 0;
  int takesPartInUpdates_ = 1;
  std::map<const QORAttributeKey*, QORISpecAttribute_var> attributeObjects_;
  std::vector<IID> hidden_;
};
