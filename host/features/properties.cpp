// Small things that every feature can carry beside its attributes: named properties, who made it, its alias. None of
// them puts the feature out of date.
#include <map>
#include <optional>

#include "host/features/alias.h"
#include "host/features/feature.h"

namespace {

struct Properties : QORFeatureData {
  // Shared by copies: an undo step would hold the data of a picture again for each change of its size.
  std::map<QORUnicodeString, std::shared_ptr<const CORBAAny>> values;
  std::optional<QORUnicodeString> owner;
  QORUnicodeString alias;

  std::shared_ptr<QORFeatureData> Copy() const override { return std::make_shared<Properties>(*this); }
};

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
  int HasProperty(const QORUnicodeString& name) override { return static_cast<int>(Read(this).values.count(name)); }

  HRESULT GetProperty(const QORUnicodeString& name, CORBAAny& value) override {
    const auto& values = Read(this).values;
    const auto found = values.find(name);
    if (found == values.end()) return E_FAIL;
    value = *found->second;
    return S_OK;
  }

  HRESULT SetProperty(const QORUnicodeString& name, const CORBAAny& value) override {
    const auto& values = Read(this).values;
    const auto found = values.find(name);
    if (found != values.end() && *found->second == value) return S_OK;
    return Change(this,
                  [&](Properties& properties) { properties.values[name] = std::make_shared<const CORBAAny>(value); });
  }

  HRESULT RemoveProperty(const QORUnicodeString& name) override {
    if (!HasProperty(name)) return S_OK;
    return Change(this, [&](Properties& properties) { properties.values.erase(name); });
  }
};
QOR_TIE(QORFeaturePropertyAccess, QORIProperty)

class QORFeatureOwnerTag : public QORImplements<QORIOwner> {
  QOR_CLASS(QORFeatureOwnerTag, QORBaseUnknown, QORCodeExtension, "Feature")
 public:
  HRESULT SetOwner(const char16_t* owner) override { return SetOwner(QORUnicodeString(owner)); }
  HRESULT SetOwner(const QORUnicodeString& owner) override {
    return Change(this, [&](Properties& properties) { properties.owner = owner; });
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
  Change(this, [&](Properties& properties) { properties.alias = alias; });
}

QORUnicodeString QOREOsmAlias::GetAlias() {
  const QORUnicodeString& alias = Read(this).alias;
  const QORISpecObject_var feature = this;
  return alias.IsNull() && feature ? feature->GetName() : alias;
}
