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

#include "host/features/copied.h"
#include "host/features/feature_hooks.h"
#include "host/features/transactional.h"
#include "host/features/update_state.h"

class QORFeatureContainer;

class QORFeature final : public QORTransactional {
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
  const QORFeatureAttribute* Find(const char* name) const;
  const QORFeatureAttribute* Find(const QORAttributeKey& key) const;  // by its name, whatever the kind
  const QORFeatureAttributes& GetAttributes() const { return state_.attributes; }
  HRESULT AddAttribute(QORAttributeKey& key, int quality);  // S_FALSE when there is one of that name
  HRESULT RemoveAttribute(const QORAttributeKey& key);
  QORISpecAttribute_var GetAttributeObject(QORAttributeKey& key);  // a new one
  // Position 0 appends to a list; a single value ignores the position. E_FAIL when the attribute is absent or of
  // another kind, E_INVALIDARG outside the list.
  HRESULT ChangeValue(const QORAttributeKey& key, int position, QORFeatureValue value);
  HRESULT ChangeNumbers(const QORAttributeKey& key, std::span<const double> numbers);  // all that it has, as one change
  HRESULT Unset(const QORAttributeKey& key);
  HRESULT RemoveAt(const QORAttributeKey& key, int position);
  // Parts that nobody has asked for yet. Of the operations on attributes only Look makes none.
  const QORFeatureAttribute* Look(const QORAttributeKey& key) const;
  const QORFeatureValue* FindUnmade(const QORAttributeKey& key, int position) const;  // null: there is none
  HRESULT ChangeUnmade(const QORAttributeKey& key, int position, double value);       // S_FALSE: there is none
  void MakeParts();

  // ---- Facets of early objects

  const QORFacet* FindFacet(const QORUnicodeString& name) const;
  HRESULT AddFacet(const QORUnicodeString& name, int kind);  // makes it the current one, also when it is there already
  HRESULT RemoveFacet(const QORUnicodeString& name);
  HRESULT SelectFacet(const QORUnicodeString& name);
  // Slots of the current facet by attribute kind; the early object owns what is stored as tk_feature.
  bool HasSlot(int kind, int index) const;
  QORFeatureValue GetSlot(int kind, int index) const;                  // nothing when unvalued
  HRESULT ChangeSlot(int kind, int index, QORFeatureValue value);      // nothing: unset
  HRESULT ChangeReals(std::span<const std::pair<int, double>> reals);  // by index, as one change

  // ---- Links

  static QORFeatureValue LinkTo(const QORBaseUnknown* target);     // a feature or linkable object; null gives nothing
  static QORFeatureValue LinkByName(const _SEQUENCE_octet& name);  // nothing when it is no link name
  static QORBaseUnknown_var Target(const QORFeatureValue* value);  // null when gone or not loaded
  static _SEQUENCE_octet LinkName(const QORFeatureValue* value);   // empty when the target has none
  _SEQUENCE_octet GetLinkName() const;
  std::string GetPlace() const;    // in its document: its container and number
  std::string GetCalling() const;  // its type and the name that a user gave it, with those of all that it belongs to
  // The links that live features have to the object, the oldest first.
  struct Pointer {
    QORFeature* holder;
    QORAttributeKey* key;
  };
  static std::vector<Pointer> Pointing(const QORBaseUnknown* target);
  bool IsUsed() const;  // whether anything but its father points at it
  // Live features of other documents that depend on something in this one.
  static std::vector<QORVar<QORFeature>> DependentsOutside(QORDocument& document);
  // Its own features that depend on something in other open documents.
  static std::vector<QORVar<QORFeature>> DependentsOnOthers(QORDocument& document);
  // What must be up to date before this one is built. Objects that are never built stand for what they point at.
  std::vector<QORVar<QORFeature>> GetInputs() const;
  template <class F>
  void ForEachDependent(F visit) const {  // whose input this one is
    const QORIncomingLinks links = GetIncomingLinks();
    for (const QORIncomingLink& link : links)
      if (link.isInput) visit(*link.holder);
    if (!isBuilt_)
      if (QORFeature* father = GetFather()) visit(*father);
  }
  // Before a document is closed: its links from outside keep what their targets are called now.
  static void RenewNames(QORDocument& document);
  // Binds links that were made by name while their document was closed.
  static void BindNames(QORDocument& document);
  // Links that missed their target in the next revision lead to it by its name there once that has it. The one that it
  // has in the former revision may tell something else after each change.
  void BindFound();
  // Counted; changes of the object put this feature out of date. Not undone.
  void AddExternalInput(const QORBaseUnknown* object);
  HRESULT RemoveExternalInput(const QORBaseUnknown* object);  // S_FALSE when it is none

  // Features that this one owns, in the order of its attributes.
  std::vector<QORVar<QORFeature>> GetParts() const;
  QORVar<QORFeature> FindFirstPart() const;  // null: it has none
  void Detach();                             // leaves the father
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
  // A deleted one, as it was, but for its father and its parts.
  void BringBack();

  // ---- Data of other folders

  template <class T>
  const T* GetData() const {  // null before the first change
    const auto found = std::ranges::find_if(state_.data.GetNode(), IsOf<T>);
    return found == state_.data.GetNode().end() ? nullptr : static_cast<const T*>(found->get());
  }
  template <class T>
  T& ChangeData() {  // made at the first call; call Changed when it is written
    Touch();
    const std::size_t place = std::ranges::find_if(state_.data.GetNode(), IsOf<T>) - state_.data.GetNode().begin();
    if (place == state_.data.size()) state_.data.Append(std::make_shared<T>());
    std::shared_ptr<QORFeatureData>& data = state_.data.Edit(place);
    if (data.use_count() > 1) data = data->Copy();  // an undo step keeps the old one
    return static_cast<T&>(*data);
  }
  // Counts the change, tells the listeners, and unless it is neutral marks the feature and what depends on it.
  void Changed(int quality = sp_IN);
  template <class... Keys>
  void Tell(void (QORFeatureListener::*what)(QORFeature&, Keys&...), Keys&... keys) {
    if (QORFeatureListener::muted) return;
    const QORVar<QORFeature> held = this;
    for (QORFeatureListener* listener : QORFeatureListener::GetAll()) (listener->*what)(*this, keys...);
  }

  // ---- Update

  // Early objects, parameters and relations are never built: a change of one marks its owner and whoever uses it.
  bool IsBuilt() const { return isBuilt_; }
  bool IsEarly() const { return isEarly_; }  // an early object
  void Mark();                               // out of date, with everything that has it as input
  // The same after undo, where anything that it is built from differs from the replaced state.
  void MarkChangesSince(const std::shared_ptr<void>& replaced);
  // The same for what depends on an object of another folder (a body, a legacy element) that has changed.
  static void MarkDependents(const QORBaseUnknown* object);
  // And for what depends on any object that is reached by name in the document, also while nobody holds that object.
  static void MarkDependentsOnNames(QORDocument& document);
  QORUpdateState& GetUpdateState() { return update_; }
  const QORUpdateState& GetUpdateState() const { return update_; }

  int GetModificationCount() const { return modificationCount_; }
  int GetBindParameter() const { return bindParameter_; }
  void SetBindParameter(int mode) { bindParameter_ = mode; }
  int TakesPartInUpdates() const { return takesPartInUpdates_; }
  void SetTakesPartInUpdates(int flag) { takesPartInUpdates_ = flag; }
  bool IsDying() const { return isDying_; }  // in its destructor

 protected:
  std::shared_ptr<void> CopyState() const override;
  void SetState(const std::shared_ptr<void>& state) override;
  void TakeBackParts(const std::shared_ptr<void>& replaced) override;
  void GoIfGivenUp() override;
  bool IsRecorded() const override;

 private:
  void Touch() {
    QORTransactional::Touch();
    update_.Written();
  }
  void CountChange();
  template <class T>
  static bool IsOf(const std::shared_ptr<QORFeatureData>& data) {
    static_assert(std::is_final_v<T>);  // so that no search through its bases is needed
    const QORFeatureData& found = *data;
    return typeid(found) == typeid(T);
  }

  friend struct QORLinkIndex;
  friend class QORUpdateState;

  struct State {  // what undo exchanges
    QORFeatureAttributes attributes;
    QORCopied<QORUnicodeString> name;  // most have none
    QORAnchor<QORFeature> father;
    std::uint64_t isRemoved : 1 = false;
    std::uint64_t fatherLink : 63 = 0;  // the link of the father that owns this one
    QORAnchor<QORFeature> reference;
    QORSharedArray<QORFacet> facets;
    QORSharedArray<std::shared_ptr<QORFeatureData>> data;
  };
  struct ExternalInput {
    QORFeatureValue link;
    int count;
  };
  struct HeldLink {  // as it stands in a state
    const QORFeatureValue* value;
    QORAttributeKey* key;
    bool isInput;
    const QORFacetSlots::Slot* slot;  // null in an attribute
  };

  static constexpr int NoFacet = -1;

  QORFeature() = default;
  static QORFeature* Live(const QORAnchor<QORFeature>& cell) {
    return cell && *cell && !(*cell)->IsNull() ? *cell : nullptr;
  }

  // What the container knows of it: itself, and what a parameter is called.
  void JoinContainer();
  void LeaveContainer();
  void Call(QORCopied<QORUnicodeString> name);

  const QORFeatureAttribute* MakeParts(const QORFeatureAttribute& attribute);
  void AfterChange(const QORFeatureAttribute& attribute);
  HRESULT ChangeSlotOf(std::size_t facet, int kind, int index, QORFeatureValue value);
  void SlotsChanged(QORAttributeKey& facet);

  // The links of this record. Connect gives a link its number and, where it owns, the target its father; Disconnect
  // ends both. Enter and the two others only take links in and out of the index.
  void Connect(QORFeatureValue& value, QORAttributeKey& key, bool isInput, bool owns);
  void Disconnect(const QORFeatureValue& value);
  void Enter(const QORFeatureValue& link, QORAttributeKey& key, bool isInput);
  std::size_t FindExternalInput(const QORFeatureValue& link) const;  // behind the last one when it is none
  // What the one state has and the other one lacks, and perhaps a few that only stand elsewhere.
  static std::vector<HeldLink> LinksOnlyIn(const State& state, const State& other);
  void ConnectAll();
  void DisconnectAll();
  const QORIncomingLinks& GetIncomingLinks() const;
  static QORFeature* PartAt(const QORFeatureValue& link);  // what its holder owns by it; null when gone or not owned
  void BecomeFatherOf(QORFeature& part, const QORFeatureValue& link);
  void LeaveFather();
  bool IsInside(const QORFeature& owner) const;  // or is it
  // After undo each part has one father, and stands with him once, wherever it was moved outside transactions.
  bool TakeBack(const HeldLink& part);  // from a replaced state; false when its place is taken
  bool StandWithOneFather();            // false: nobody holds it
  void LetGo(const QORAttributeKey& key, std::uint64_t id);
  enum Links { AllLinks, Inputs };
  template <class F>
  void ForEachLink(F visit, Links which = AllLinks) const {  // visit(link, key, isInput)
    for (const QORFeatureAttribute& attribute : state_.attributes.GetOwn()) {
      const bool isInput = attribute.quality == sp_IN;
      if (which == Inputs && !isInput) continue;
      for (const QORFeatureValue& value : attribute.values)
        if (value.IsLink()) visit(value, *attribute.key, isInput);
    }
    for (const QORFacet& facet : state_.facets.GetNode())
      for (const auto& slot : facet.slots.GetTextsAndLinks())
        if (slot.value.IsLink()) visit(slot.value, *facet.key, true);
    for (const ExternalInput& input : externalInputs_.GetNode()) visit(input.link, QORLinkIndex::ExternalInput(), true);
  }
  // Leads each link to what replace(value) gives; null leaves it.
  template <class F>
  void ReplaceTargets(F replace) {
    const auto newLink = [&](const QORFeatureValue& value, QORAttributeKey& key, bool isInput) -> QORFeatureValue {
      if (!value.IsLink()) return {};
      const QORBaseUnknown_var target = replace(value);
      if (!target) return {};
      Disconnect(value);
      QORFeatureValue link = LinkTo(target);
      Connect(link, key, isInput, false);
      return link;
    };
    struct Replacement {
      long place;
      std::size_t index;
      QORFeatureValue link;
    };
    std::vector<Replacement> replacements;
    for (const QORFeatureAttribute& attribute : state_.attributes.GetOwn())
      for (std::size_t i = 0; i < attribute.values.size(); ++i)
        if (QORFeatureValue link = newLink(attribute.values[i], *attribute.key, attribute.quality == sp_IN);
            link.IsLink())
          replacements.push_back({attribute.place, i, std::move(link)});
    for (Replacement& each : replacements)
      state_.attributes.Edit(each.place).values.Set(each.index, std::move(each.link));
    for (std::size_t i = 0; i < state_.facets.size(); ++i) {
      const QORFacet facet = state_.facets[i];
      std::vector<QORFacetSlots::Slot> slots;
      for (const auto& [kind, index, value] : facet.slots.GetTextsAndLinks())
        if (QORFeatureValue link = newLink(value, *facet.key, true); link.IsLink())
          slots.push_back({kind, index, std::move(link)});
      for (auto& [kind, index, link] : slots) state_.facets.Edit(i).slots.Set(kind, index, std::move(link));
    }
  }

  // There are several for each dimension: none of these leaves a gap.
  int number_ = 0;
  QORMetaClass* type_ = nullptr;
  QORAnchor<QORFeature> self_;
  QORAnchor<QORFeatureContainer> container_;
  State state_;
  QORIncomingLinks incoming_;
  QORUpdateState update_{*this};
  int currentFacet_ = NoFacet;
  int modificationCount_ = 0;
  bool isBuilt_ : 1 = true;
  bool isEarly_ : 1 = false;
  bool isParameter_ : 1 = false;
  bool ownsUnbuilt_ : 1 = false;  // or has owned parts that are never built
  bool isGoing_ = false;          // being deleted
  bool isDying_ = false;
  int bindParameter_ = 0;
  int takesPartInUpdates_ = 1;
  mutable unsigned listedIn_ = 0;  // the last list of inputs that this one was put into
  QORSharedArray<ExternalInput> externalInputs_;
};
