// The two ways to a feature's attributes: by key, and one attribute at a time.
#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/features/number_list.h"
#include "host/runtime/is_there.h"
#include "host/runtime/value.h"

namespace {

// An object for which Of finds no record counts as one too; what is turned away is a feature whose
// record says IsEarly.
int IsCatalogFeature(QORBaseUnknown* object) {
  const QORFeature* feature = QORFeature::Of(object);
  return !feature || !feature->IsEarly();
}

}  // namespace

// Reading goes from the key to the attribute, then to the value at the position, and last to the
// conversion. A key that the record doesn't know ends as a null value pointer, and the conversion
// has to answer for it. Writing goes through the record's ChangeValue, and its HRESULT is handed
// on unchanged.
class QORFeatureAccess : public QORImplements<QORISpecAttrAccess> {
  QOR_CLASS(QORFeatureAccess, QORBaseUnknown, QORCodeExtension, {"Feature", IsCatalogFeature})
 public:
  QORFeatureAccess() : record_(QORFeature::Of(GetImpl())) {
    // From here on record_ is not null, so the methods use it without a test. A free instance
    // works on the shared Nobody record.
    if (!record_) record_ = &QORFeature::Nobody();  // a free instance
  }
  explicit QORFeatureAccess(QORFeature& record) : record_(&record) {}

  QORISpecAttrKey_var GetAttrKey(const QORUnicodeString& name) override { return FindKey(name); }
  QORISpecAttrKey_var GetAttrKey(const char* name) override { return name ? FindKey(name) : nullptr; }
  // Appends to what the list already holds and doesn't empty it first. A null record adds nothing.
  void ListAttrKeys(QORListValQORISpecAttrKey_var& keys) override {
    if (!record_->IsNull())
      for (const QORFeatureAttribute& attribute : record_->GetAttributes())
        keys.Append(static_cast<QORAttributeKey*>(attribute.key));
  }
  int HasAttribute(const QORISpecAttrKey_var& key) override { return Find(key) != nullptr; }

  // Having an attribute and having a value are two things: an attribute that is there but not
  // valued answers 0 here, while HasAttribute answers 1 for it.
  int IsValued(const QORISpecAttrKey_var& key) override {
    const QORFeatureAttribute* attribute = Find(key);
    return attribute && attribute->isValued;
  }
  HRESULT Unset(const QORISpecAttrKey_var& key) override { return record_->Unset(QORAttributeKey::Of(key)); }

  int GetInt(const QORISpecAttrKey_var& key, int position) override { return QORValueAs<int>(At(key, position)); }
  double GetDouble(const QORISpecAttrKey_var& key, int position) override {
    return QORValueAs<double>(At(key, position));
  }
  unsigned char GetByte(const QORISpecAttrKey_var& key, int position) override {
    return QORValueAs<unsigned char>(At(key, position));
  }
  QORUnicodeString GetString(const QORISpecAttrKey_var& key, int position) override {
    const auto text = QORValueAs<std::u16string>(At(key, position));
    return {text.data(), static_cast<int>(text.size())};
  }
  QORISpecObject_var GetSpecObject(const QORISpecAttrKey_var& key, int position) override {
    return QORFeature::Target(At(key, position));
  }
  HRESULT GetLinkable(const QORISpecAttrKey_var& key, QORFlavorParam, QORILinkableObject_var& object,
                      int position) override {
    // The caller's object is overwritten in any case, so after E_FAIL it is null and not what it
    // was before. The flavor plays no part.
    object = QORFeature::Target(At(key, position));
    return object ? S_OK : E_FAIL;
  }
  _SEQUENCE_octet GetLinkName(const QORISpecAttrKey_var& key, int position) override {
    return QORFeature::LinkName(At(key, position));
  }

  HRESULT SetInt(const QORISpecAttrKey_var& key, int value, int position) override {
    return record_->ChangeValue(QORAttributeKey::Of(key), position, value);
  }
  HRESULT SetDouble(const QORISpecAttrKey_var& key, double value, int position) override {
    return record_->ChangeValue(QORAttributeKey::Of(key), position, value);
  }
  HRESULT SetByte(const QORISpecAttrKey_var& key, unsigned char value, int position) override {
    return record_->ChangeValue(QORAttributeKey::Of(key), position, value);
  }
  HRESULT SetString(const QORISpecAttrKey_var& key, const QORUnicodeString& value, int position) override {
    return record_->ChangeValue(QORAttributeKey::Of(key), position, std::u16string(value.View()));
  }
  HRESULT SetSpecObject(const QORISpecAttrKey_var& key, const QORISpecObject_var& value, int position) override {
    return Link(key, value, position);
  }
  HRESULT SetLinkable(const QORISpecAttrKey_var& key, const QORILinkableObject_var& value, int position) override {
    return Link(key, value, position);
  }
  HRESULT SetLinkName(const QORISpecAttrKey_var& key, const _SEQUENCE_octet& name, int position) override {
    // The name is resolved before the record is touched. When no link comes of it, the answer is
    // E_INVALIDARG and the attribute keeps its value.
    QORFeatureValue link = QORFeature::LinkByName(name);
    return link.IsLink() ? record_->ChangeValue(QORAttributeKey::Of(key), position, std::move(link)) : E_INVALIDARG;
  }

  // 0 can mean three things: no such attribute, an empty list, or an attribute that is no list,
  // even if that one holds a value.
  int GetListSize(const QORISpecAttrKey_var& key) override {
    const QORFeatureAttribute* attribute = Find(key);
    return attribute && attribute->IsList() ? static_cast<int>(attribute->values.size()) : 0;
  }
  HRESULT RemoveAt(const QORISpecAttrKey_var& key, int position) override {
    return record_->RemoveAt(QORAttributeKey::Of(key), position);
  }
  HRESULT RemoveObject(const QORISpecAttrKey_var& key, const QORISpecObject_var& value) override {
    const QORFeatureAttribute* attribute = Find(key);
    if (!attribute || !value) return E_FAIL;
    // The wanted object is made into a link first, because the stored values are links and are
    // compared as such.
    const QORFeatureValue wanted = QORFeature::LinkTo(value);
    // Takes out the first match and leaves later ones. Positions count from 1 and the index from
    // 0, so a match at values[2] becomes RemoveAt(3). Returning at once matters, since the removal
    // changes the list that is being walked.
    for (std::size_t i = 0; i < attribute->values.size(); ++i)
      if (attribute->values[i] == wanted) return record_->RemoveAt(*attribute->key, static_cast<int>(i) + 1);
    return E_FAIL;
  }

 private:
  // Shared by SetSpecObject and SetLinkable, which differ just in the type of handle. A target
  // that is gone is refused before the record changes.
  template <class Handle>
  HRESULT Link(const QORISpecAttrKey_var& key, const Handle& target, int position) {
    if (QORIsGone(target)) return E_INVALIDARG;
    return record_->ChangeValue(QORAttributeKey::Of(key), position, QORFeature::LinkTo(target));
  }
  // Serves both kinds of name. A null char pointer doesn't get here, because GetAttrKey answers it
  // with a null key itself.
  template <class Name>
  QORISpecAttrKey_var FindKey(const Name& name) const {
    const QORFeatureAttribute* attribute = record_->Find(name);
    return attribute ? static_cast<QORAttributeKey*>(attribute->key) : nullptr;
  }
  const QORFeatureAttribute* Find(const QORISpecAttrKey_var& key) const {
    return record_->Find(QORAttributeKey::Of(key));
  }
  const QORFeatureValue* At(const QORISpecAttrKey_var& key, int position) const {
    const QORFeatureAttribute* attribute = Find(key);
    return attribute ? attribute->At(position) : nullptr;
  }

  // Not owned and not counted. Whoever keeps an access object must see to it that the record
  // outlives it; Access() below avoids the question by making a new one for each call.
  QORFeature* record_;
};
QOR_TIE(QORFeatureAccess, QORISpecAttrAccess)

// Made for whoever asks. It may outlive the feature.
class QORFeatureAttributeObject : public QORImplements<QORISpecAttribute> {
  QOR_CLASS(QORFeatureAttributeObject, QORBaseUnknown, QORImplementation)
 public:
  // Takes the feature's anchor and no count on the feature, so an attribute object doesn't keep
  // its feature alive. The key is held by a handle.
  QORFeatureAttributeObject(QORFeature& feature, QORAttributeKey& key) : owner_(feature.GetAnchor()), key_(&key) {}

  // GetAttributeObject makes a new object at each call, so two objects for the same attribute have
  // different addresses and must be compared by owner and key. The anchors are compared, not the
  // features, so this needs no living feature.
  int IsEqual(const QORBaseUnknown* other) const override {
    const auto* attribute = QORCast<QORFeatureAttributeObject>(other);
    return attribute && attribute->owner_ == owner_ && attribute->key_ == key_;
  }
  // Null once the feature is destroyed, because the anchor is emptied then.
  QORISpecObject_var GetOwner() override { return *owner_; }
  QORISpecAttrKey_var GetKey() override { return key_; }

  int IsValued() override { return Access().IsValued(key_); }
  HRESULT Unset() override { return Access().Unset(key_); }
  int GetInt(int position) override { return Access().GetInt(key_, position); }
  double GetDouble(int position) override { return Access().GetDouble(key_, position); }
  unsigned char GetByte(int position) override { return Access().GetByte(key_, position); }
  QORUnicodeString GetString(int position) override { return Access().GetString(key_, position); }
  QORISpecObject_var GetSpecObject(int position) override { return Access().GetSpecObject(key_, position); }
  HRESULT GetLinkable(QORFlavorParam flavor, QORILinkableObject_var& object, int position) override {
    return Access().GetLinkable(key_, flavor, object, position);
  }
  _SEQUENCE_octet GetLinkName(int position) override { return Access().GetLinkName(key_, position); }
  HRESULT SetInt(int value, int position) override { return Access().SetInt(key_, value, position); }
  HRESULT SetDouble(double value, int position) override { return Access().SetDouble(key_, value, position); }
  HRESULT SetByte(unsigned char value, int position) override { return Access().SetByte(key_, value, position); }
  HRESULT SetString(const QORUnicodeString& value, int position) override {
    return Access().SetString(key_, value, position);
  }
  HRESULT SetSpecObject(const QORISpecObject_var& value, int position) override {
    return Access().SetSpecObject(key_, value, position);
  }
  HRESULT SetLinkable(const QORILinkableObject_var& value, int position) override {
    return Access().SetLinkable(key_, value, position);
  }
  HRESULT SetLinkName(const _SEQUENCE_octet& name, int position) override {
    return Access().SetLinkName(key_, name, position);
  }
  int GetListSize() override { return Access().GetListSize(key_); }
  HRESULT RemoveAt(int position) override { return Access().RemoveAt(key_, position); }
  HRESULT RemoveObject(const QORISpecObject_var& value) override { return Access().RemoveObject(key_, value); }

 private:
  // The anchor is asked anew at each call, so a feature destroyed between two calls is noticed.
  // After that, calls end at the Nobody record instead of a dangling pointer.
  QORFeatureAccess Access() const { return QORFeatureAccess(*owner_ ? **owner_ : QORFeature::Nobody()); }

  QORAnchor<QORFeature> owner_;
  QORISpecAttrKey_var key_;
};

QORISpecAttribute_var QORFeature::GetAttributeObject(QORAttributeKey& key) {
  // Adopt takes over the count that the new object starts with. A plain handle would add a second
  // one, and the object would not be freed.
  return QORISpecAttribute_var::Adopt(new QORFeatureAttributeObject(*this, key));
}

// Reads the whole list in one go, without a lookup for each position. An object that is no
// feature, or a key it doesn't have, gives an empty vector, which looks the same as an empty list.
std::vector<double> QORGetNumbers(const QORBaseUnknown* feature, const QORISpecAttrKey_var& key) {
  const QORFeature* record = QORFeature::Of(feature);
  const QORFeatureAttribute* attribute = record ? record->Find(QORAttributeKey::Of(key)) : nullptr;
  std::vector<double> numbers;
  if (attribute) numbers.reserve(attribute->values.size());
  if (attribute)
    for (const QORFeatureValue& value : attribute->values) numbers.push_back(value.GetNumber());
  return numbers;
}

HRESULT QORSetNumbers(const QORBaseUnknown* feature, const QORISpecAttrKey_var& key, std::span<const double> numbers) {
  QORFeature* record = QORFeature::Of(feature);
  return record ? record->ChangeNumbers(QORAttributeKey::Of(key), numbers) : E_FAIL;
}
