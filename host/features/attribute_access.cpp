// The two ways to a feature's attributes: by key, and one attribute at a time.
#include "host/features/document.h"
#include "host/features/feature.h"
#include "host/runtime/value.h"

namespace {

int IsCatalogFeature(QORBaseUnknown* object) { return !object->IsAKindOf("EarlySpec"); }

// Stands for a key that is null or none of ours: no feature has it.
QORAttributeKey& KeyOf(const QORISpecAttrKey_var& key) {
  static QORAttributeKey& none = *QORAttributeKey::Get("", 0);
  auto* ours = QORCast<QORAttributeKey>(key);
  return ours ? *ours : none;
}

}  // namespace

class QORFeatureAccess : public QORImplements<QORISpecAttrAccess> {
  QOR_CLASS(QORFeatureAccess, QORBaseUnknown, QORCodeExtension, {"Feature", IsCatalogFeature})
 public:
  QORFeatureAccess() { SetFeature(QORFeature::Of(this)); }
  explicit QORFeatureAccess(QORFeature* feature) { SetFeature(feature); }

  QORISpecAttrKey_var GetAttrKey(const QORUnicodeString& name) override {
    const QORFeatureAttribute* attribute = Record().Find(name);
    return attribute ? attribute->key : nullptr;
  }
  void ListAttrKeys(QORListValQORISpecAttrKey_var& keys) override {
    if (!Record().IsNull())
      for (const QORFeatureAttribute& attribute : Record().GetAttributes()) keys.Append(attribute.key);
  }
  int HasAttribute(const QORISpecAttrKey_var& key) override { return Find(key) != nullptr; }

  int IsValued(const QORISpecAttrKey_var& key) override {
    const QORFeatureAttribute* attribute = Find(key);
    return attribute && attribute->isValued;
  }
  HRESULT Unset(const QORISpecAttrKey_var& key) override { return Record().Unset(KeyOf(key)); }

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
    object = QORFeature::Target(At(key, position));
    return object ? S_OK : E_FAIL;
  }
  _SEQUENCE_octet GetLinkName(const QORISpecAttrKey_var& key, int position) override {
    return QORFeature::LinkName(At(key, position));
  }

  HRESULT SetInt(const QORISpecAttrKey_var& key, int value, int position) override {
    return Record().ChangeValue(KeyOf(key), position, value);
  }
  HRESULT SetDouble(const QORISpecAttrKey_var& key, double value, int position) override {
    return Record().ChangeValue(KeyOf(key), position, value);
  }
  HRESULT SetByte(const QORISpecAttrKey_var& key, unsigned char value, int position) override {
    return Record().ChangeValue(KeyOf(key), position, value);
  }
  HRESULT SetString(const QORISpecAttrKey_var& key, const QORUnicodeString& value, int position) override {
    return Record().ChangeValue(KeyOf(key), position, std::u16string(value.View()));
  }
  HRESULT SetSpecObject(const QORISpecAttrKey_var& key, const QORISpecObject_var& value, int position) override {
    return Record().ChangeValue(KeyOf(key), position, QORFeature::LinkTo(value));
  }
  HRESULT SetLinkable(const QORISpecAttrKey_var& key, const QORILinkableObject_var& value, int position) override {
    return Record().ChangeValue(KeyOf(key), position, QORFeature::LinkTo(value));
  }
  HRESULT SetLinkName(const QORISpecAttrKey_var& key, const _SEQUENCE_octet& name, int position) override {
    QORFeatureValue link = QORFeature::LinkByName(name);
    return link.index() ? Record().ChangeValue(KeyOf(key), position, std::move(link)) : E_INVALIDARG;
  }

  int GetListSize(const QORISpecAttrKey_var& key) override {
    const QORFeatureAttribute* attribute = Find(key);
    return attribute && attribute->IsList() ? static_cast<int>(attribute->values.size()) : 0;
  }
  HRESULT RemoveAt(const QORISpecAttrKey_var& key, int position) override {
    return Record().RemoveAt(KeyOf(key), position);
  }
  HRESULT RemoveObject(const QORISpecAttrKey_var& key, const QORISpecObject_var& value) override {
    const QORFeatureAttribute* attribute = Find(key);
    if (!attribute || !value) return E_FAIL;
    const QORFeatureValue wanted = QORFeature::LinkTo(value);
    for (std::size_t i = 0; i < attribute->values.size(); ++i)
      if (attribute->values[i] == wanted) return Record().RemoveAt(*attribute->key, static_cast<int>(i) + 1);
    return E_FAIL;
  }

 private:
  void SetFeature(QORFeature* feature) { anchor_ = (feature ? *feature : QORFeature::Nobody()).GetAnchor(); }
  QORFeature& Record() const { return *anchor_ ? **anchor_ : QORFeature::Nobody(); }
  const QORFeatureAttribute* Find(const QORISpecAttrKey_var& key) const { return Record().Find(KeyOf(key)); }
  const QORFeatureValue* At(const QORISpecAttrKey_var& key, int position) const {
    const QORFeatureAttribute* attribute = Find(key);
    return attribute ? attribute->At(position) : nullptr;
  }

  QORAnchor<QORFeature> anchor_;
};
QOR_TIE(QORFeatureAccess, QORISpecAttrAccess)

// Its own object and not an extension, because a feature has one for each attribute. It may outlive the feature.
class QORFeatureAttributeObject : public QORImplements<QORISpecAttribute> {
  QOR_CLASS(QORFeatureAttributeObject, QORBaseUnknown, QORImplementation)
 public:
  QORFeatureAttributeObject(QORFeature& feature, QORAttributeKey& key)
      : owner_(feature.GetAnchor()), key_(&key), access_(&feature) {}

  QORISpecObject_var GetOwner() override { return *owner_; }
  QORISpecAttrKey_var GetKey() override { return key_; }

  int IsValued() override { return access_.IsValued(key_); }
  HRESULT Unset() override { return access_.Unset(key_); }
  int GetInt(int position) override { return access_.GetInt(key_, position); }
  double GetDouble(int position) override { return access_.GetDouble(key_, position); }
  unsigned char GetByte(int position) override { return access_.GetByte(key_, position); }
  QORUnicodeString GetString(int position) override { return access_.GetString(key_, position); }
  QORISpecObject_var GetSpecObject(int position) override { return access_.GetSpecObject(key_, position); }
  HRESULT GetLinkable(QORFlavorParam flavor, QORILinkableObject_var& object, int position) override {
    return access_.GetLinkable(key_, flavor, object, position);
  }
  _SEQUENCE_octet GetLinkName(int position) override { return access_.GetLinkName(key_, position); }
  HRESULT SetInt(int value, int position) override { return access_.SetInt(key_, value, position); }
  HRESULT SetDouble(double value, int position) override { return access_.SetDouble(key_, value, position); }
  HRESULT SetByte(unsigned char value, int position) override { return access_.SetByte(key_, value, position); }
  HRESULT SetString(const QORUnicodeString& value, int position) override {
    return access_.SetString(key_, value, position);
  }
  HRESULT SetSpecObject(const QORISpecObject_var& value, int position) override {
    return access_.SetSpecObject(key_, value, position);
  }
  HRESULT SetLinkable(const QORILinkableObject_var& value, int position) override {
    return access_.SetLinkable(key_, value, position);
  }
  HRESULT SetLinkName(const _SEQUENCE_octet& name, int position) override {
    return access_.SetLinkName(key_, name, position);
  }
  int GetListSize() override { return access_.GetListSize(key_); }
  HRESULT RemoveAt(int position) override { return access_.RemoveAt(key_, position); }
  HRESULT RemoveObject(const QORISpecObject_var& value) override { return access_.RemoveObject(key_, value); }

 private:
  QORAnchor<QORFeature> owner_;
  QORISpecAttrKey_var key_;
  QORFeatureAccess access_;
};

QORISpecAttribute_var QORFeature::GetAttributeObject(QORAttributeKey& key) {
  QORISpecAttribute_var& object = attributeObjects_[&key];
  if (!object) object = QORISpecAttribute_var::Adopt(new QORFeatureAttributeObject(*this, key));
  return object;
}
