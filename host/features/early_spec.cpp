/*
 * Makes early objects and gives typed access to the slots of their current facet. A shared table
 * leads from a type name to its emulator; creation looks that up, makes the record in the
 * container and runs the emulator on it. From then on QORFeatureSlots, an extension without values
 * of its own, turns typed reads and writes into calls on the underlying QORFeature. An emulator
 * has to be registered before its type can be created.
 */
#include "host/features/early_spec.h"

#include <unordered_map>

#include "host/features/document.h"
#include "host/features/facets.h"
#include "host/features/feature.h"
#include "host/features/feature_types.h"
#include "host/runtime/is_there.h"

namespace {

// Made on first use, so an emulator registered by another file's static initializer finds the map
// whatever order the files start in. It is never destroyed.
std::unordered_map<QORUnicodeString, QOROsmEarlyEmulator*>& Emulators() {
  static auto& emulators = *new std::unordered_map<QORUnicodeString, QOROsmEarlyEmulator*>;
  return emulators;
}

// One kind for each sort of slot, whichever of its codes the caller uses.
int SlotKind(int attributeKind) {
  // Slots are stored under one code of each pair: IsValued with tk_boolean looks at the tk_octet
  // slot that SetByte fills, and tk_component at the tk_feature slot of SetSubObject.
  switch (attributeKind) {
    case tk_boolean:
      return tk_octet;
    case tk_external:
      return tk_specobject;
    case tk_component:
      return tk_feature;
    default:
      return attributeKind;
  }
}

// Climbs until it meets a feature that is not early: two steps from an early object inside an
// early object of a feature. Null when the chain ends before that.
QORFeature* FeatureOf(QORBaseUnknown* part) {
  QORFeature* feature = QORFeature::Of(part);
  while (feature && feature->IsEarly()) feature = feature->GetFather();
  return feature;
}

}  // namespace

// The first registration of a type wins: emplace leaves an existing entry alone, so a second
// emulator gets 0 and is not used. The map keeps a bare pointer, so the emulator has to outlive
// every creation of its type.
unsigned char QOROsmEarlyEmulator::Register(const QORUnicodeString& lateType) {
  QORFeatureCatalog::AddType(lateType, "EarlySpec", "");
  return Emulators().emplace(lateType, this).second;
}

QORISpecObject_var QORCreateEarlySpec(const QORUnicodeString& lateType, const QORUnicodeString& name,
                                      const QORIContainer_var& container) {
  const auto emulator = Emulators().find(lateType);
  QORFeatureContainer* target = QORFeatureContainer::OpenOf(container);
  if (emulator == Emulators().end() || !target) return nullptr;
  const QORVar<QORFeature> early = QORFeature::Make(lateType.ConvertToChar(), name, target);
  emulator->second->OnCreate(early);
  return early;
}

class QORFeatureSlots : public QORImplements<QORIEarlySpec> {
  QOR_CLASS(QORFeatureSlots, QORBaseUnknown, QORCodeExtension, "EarlySpec")
 public:
  // Without a feature behind it the extension works on Nobody, so record_ is never null and the
  // methods below need no test.
  QORFeatureSlots() {
    QORFeature* feature = QORFeature::Of(this);
    record_ = feature ? feature : &QORFeature::Nobody();
  }

  QORISpecObject_var GetOwnerFeature() override { return FeatureOf(record_); }
  HRESULT GetContainer(QORIContainer_var& container) override {
    container = record_->GetContainer();
    return container ? S_OK : E_FAIL;
  }

  HRESULT AddFacet(const char*, const QORUnicodeString& facet, int, int kind, int) override {
    return record_->AddFacet(facet, kind);
  }
  int HasFacet(const QORUnicodeString& facet) override { return record_->FindFacet(facet) != nullptr; }
  HRESULT SelectFacet(const QORUnicodeString& facet) override { return record_->SelectFacet(facet); }

  int GetInt(int index) override { return Get<int>(tk_integer, index); }
  HRESULT SetInt(int value, int index) override { return record_->ChangeSlot(tk_integer, index, value); }
  double GetDouble(int index) override { return Get<double>(tk_double, index); }
  HRESULT SetDouble(double value, int index) override { return record_->ChangeSlot(tk_double, index, value); }
  unsigned char GetByte(int index) override { return Get<unsigned char>(tk_octet, index); }
  HRESULT SetByte(unsigned char value, int index) override { return record_->ChangeSlot(tk_octet, index, value); }
  // Returns S_OK whatever the slot holds, so the result does not tell whether a string was set;
  // IsValued does.
  HRESULT GetString(QORUnicodeString& value, int index) override {
    const auto text = Get<std::u16string>(tk_string, index);
    value = {text.data(), static_cast<int>(text.size())};
    return S_OK;
  }
  HRESULT SetString(const QORUnicodeString& value, int index) override {
    return record_->ChangeSlot(tk_string, index, std::u16string(value.View()));
  }
  QORISpecObject_var GetSpecLink(int index) override { return GetTarget(tk_specobject, index); }
  HRESULT SetSpecLink(const QORISpecObject_var& value, int index, int, int) override {
    return Link(tk_specobject, index, value);
  }
  QORISpecObject_var GetSubObject(int index) override {
    const QORBaseUnknown_var part = GetTarget(tk_feature, index);
    const QORFeature* feature = QORFeature::Of(part);
    if (!feature || !feature->IsEarly()) return part;
    return QORExtensionOf<QORSpecObjectExt>(part);  // early objects have no behaviour of their own
  }
  HRESULT SetSubObject(const QORISpecObject_var& value, int index, int, int) override {
    return Link(tk_feature, index, value);
  }
  HRESULT GetSpecLinkName(_SEQUENCE_octet& name, int index) override {
    const QORFeatureValue link = record_->GetSlot(tk_specobject, index);
    // Assigned before the test, so on E_FAIL the caller's sequence is empty and does not keep its
    // former content.
    name = QORFeature::LinkName(&link);
    return name.length() ? S_OK : E_FAIL;
  }

  int IsValued(int attributeKind, int index) override { return record_->HasSlot(SlotKind(attributeKind), index); }
  HRESULT Unset(int attributeKind, int index) override {
    return record_->ChangeSlot(SlotKind(attributeKind), index, {});
  }

 private:
  template <class T>
  T Get(int kind, int index) const {
    const QORFeatureValue value = record_->GetSlot(kind, index);
    return QORValueAs<T>(&value);
  }
  QORBaseUnknown_var GetTarget(int kind, int index) const {
    const QORFeatureValue link = record_->GetSlot(kind, index);
    return QORFeature::Target(&link);
  }
  HRESULT Link(int kind, int index, const QORISpecObject_var& target) {
    // Refuses a target that is gone before the slot is touched, so the former link stays in place.
    if (QORIsGone(target)) return E_INVALIDARG;
    return record_->ChangeSlot(kind, index, QORFeature::LinkTo(target));
  }

  QORFeature* record_;
};
QOR_TIE(QORFeatureSlots, QORIEarlySpec)

HRESULT QORSetDoubles(const QORIEarlySpec_var& early, std::span<const std::pair<int, double>> values) {
  QORFeature* feature = QORFeature::Of(early);
  return feature ? feature->ChangeReals(values) : E_FAIL;
}

HRESULT QORRemoveFacet(const QORIEarlySpec_var& early, const QORUnicodeString& facet) {
  QORFeature* feature = QORFeature::Of(early);
  return feature ? feature->RemoveFacet(facet) : E_FAIL;
}

QORBaseUnknown_var QORGetFeature(QORBaseUnknown* part) { return FeatureOf(part); }

QORIEarlySpec_var QORGetEarlySpec(QORBaseUnknown* part) {
  QORFeature* early = QORFeature::Of(part);
  return early && early->IsEarly() ? QORExtensionOf<QORFeatureSlots>(early) : nullptr;
}

QORIEarlySpec_var QORGetEarlySpec(QORBaseUnknown* part, const QORISpecAttrKey_var& key) {
  const QORFeature* owner = FeatureOf(part);
  const QORFeatureAttribute* attribute = owner ? owner->Find(QORAttributeKey::Of(key)) : nullptr;
  // Indices count from 1, so this is the first value; further values of the attribute play no
  // part.
  const QORFeatureValue* value = attribute ? attribute->At(1) : nullptr;
  QORFeature* early = value ? value->GetFeature() : nullptr;
  return early && !early->IsNull() ? QORExtensionOf<QORFeatureSlots>(early) : nullptr;
}
