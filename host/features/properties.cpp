// Small things that every feature can carry beside its attributes: named properties, who made it, its alias. None of
// them puts the feature out of date.
#include <algorithm>
#include <memory>
#include <unordered_map>

#include "host/features/alias.h"
#include "host/features/feature.h"
#include "host/math/finite.h"

namespace {

struct Property {
  const QORUnicodeString* name;  // one address for each text
  // Shared by copies: an undo step would hold the data of a picture again for each change of its size.
  std::shared_ptr<const CORBAAny> value;
};

struct Properties final : QORFeatureData {
  std::vector<Property> values;
  std::shared_ptr<const QORUnicodeString> owner, alias;  // null: none was set

  const Property* Find(const QORUnicodeString& name) const {
    const auto found = std::ranges::find_if(values, [&name](const Property& each) { return *each.name == name; });
    return found == values.end() ? nullptr : &*found;
  }
  void Remove(const QORUnicodeString& name) {
    std::erase_if(values, [&name](const Property& each) { return *each.name == name; });
  }
  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<Properties>(*this); }
};

// What one feature after the other is given under a name, as the plane of their view, is kept once.
std::shared_ptr<const CORBAAny> Keep(const QORUnicodeString* name, const CORBAAny& value) {
  static auto& latest = *new std::unordered_map<const QORUnicodeString*, std::weak_ptr<const CORBAAny>>;
  std::weak_ptr<const CORBAAny>& last = latest[name];
  std::shared_ptr<const CORBAAny> kept = last.lock();
  if (!kept || !(*kept == value)) last = kept = std::make_shared<const CORBAAny>(value);
  return kept;
}

bool IsFinite(const CORBAAny& value) {
  double number = 0;
  _SEQUENCE_CORBAAny values;
  if (value.Get(number)) return AreFinite(number);
  value.Get(values);
  for (int i = 0; i < values.length(); ++i)
    if (!IsFinite(values[i])) return false;
  return true;
}

// Applies the change to the feature behind an extension.
template <class F>
HRESULT Change(const QORBaseUnknown* extension, F change) {
  QORFeature* feature = QORFeature::Of(extension);
  if (!feature || feature->IsNull()) return E_FAIL;
  change(feature->ChangeData<Properties>());
  feature->Changed(sp_NEUTRAL);
  return S_OK;
}

const Properties& Read(const QORBaseUnknown* extension) {
  static const Properties none;
  const QORFeature* feature = QORFeature::Of(extension);
  const Properties* properties = feature && !feature->IsNull() ? feature->GetData<Properties>() : nullptr;
  return properties ? *properties : none;
}

}  // namespace

class QORFeaturePropertyAccess : public QORImplements<QORIProperty> {
  QOR_CLASS(QORFeaturePropertyAccess, QORBaseUnknown, QORCodeExtension, "Feature")
 public:
  int HasProperty(const QORUnicodeString& name) override { return Read(this).Find(name) != nullptr; }

  HRESULT GetProperty(const QORUnicodeString& name, CORBAAny& value) override {
    const Property* found = Read(this).Find(name);
    if (!found) return E_FAIL;
    value = *found->value;
    return S_OK;
  }

  HRESULT SetProperty(const QORUnicodeString& name, const CORBAAny& value) override {
    const Property* found = Read(this).Find(name);
    if (found && *found->value == value) return S_OK;
    if (!IsFinite(value)) return E_INVALIDARG;
    return Change(this, [&](Properties& properties) {
      properties.Remove(name);
      properties.values.reserve(properties.values.size() + 1);  // few get more, and there are many
      const QORUnicodeString* const known = QORAttributeKey::Get(name, 0)->name;
      properties.values.push_back({known, Keep(known, value)});
    });
  }

  HRESULT RemoveProperty(const QORUnicodeString& name) override {
    if (!HasProperty(name)) return S_OK;
    return Change(this, [&](Properties& properties) { properties.Remove(name); });
  }
};
QOR_TIE(QORFeaturePropertyAccess, QORIProperty)

class QORFeatureOwnerTag : public QORImplements<QORIOwner> {
  QOR_CLASS(QORFeatureOwnerTag, QORBaseUnknown, QORCodeExtension, "Feature")
 public:
  HRESULT SetOwner(const char16_t* owner) override { return SetOwner(QORUnicodeString(owner)); }
  HRESULT SetOwner(const QORUnicodeString& owner) override {
    return Change(this,
                  [&](Properties& properties) { properties.owner = std::make_shared<const QORUnicodeString>(owner); });
  }

  HRESULT GetOwner(char16_t*& owner) override {
    const auto& stored = Read(this).owner;
    owner = stored ? stored->ConvertToWideChar() : nullptr;
    return stored ? S_OK : E_FAIL;
  }
  HRESULT GetOwner(QORUnicodeString& owner) override {
    const auto& stored = Read(this).owner;
    if (stored) owner = *stored;
    return stored ? S_OK : E_FAIL;
  }
};
QOR_TIE(QORFeatureOwnerTag, QORIOwner)

void QOREOsmAlias::SetAlias(const QORUnicodeString& alias) {
  Change(this, [&](Properties& properties) { properties.alias = std::make_shared<const QORUnicodeString>(alias); });
}

QORUnicodeString QOREOsmAlias::GetAlias() {
  const auto alias = Read(this).alias;
  if (alias && !alias->IsNull()) return *alias;
  const QORISpecObject_var feature = this;
  return feature ? feature->GetName() : QORUnicodeString();
}
