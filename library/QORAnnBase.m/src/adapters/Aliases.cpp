// The names that users give to annotations and dimension systems. Each keeps its name with itself, so that it travels
// along when the object is copied.
#include "host/features/alias.h"
#include "host/features/feature_types.h"
#include "host/runtime/value.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// Answers the stored name, also an empty one; the platform's default until one was set.
class StoredAlias : public QOREOsmAlias {
 public:
  QORUnicodeString GetAlias() override {
    QORUnicodeString alias;
    return Read(alias) == S_FALSE ? QOREOsmAlias::GetAlias() : alias;
  }

 protected:
  virtual HRESULT Read(QORUnicodeString& alias) = 0;  // S_FALSE: none was set; a failure leaves it empty
};

class QOREDrwAnnotationAlias : public StoredAlias {
  QOR_CLASS(QOREDrwAnnotationAlias, QORIAlias, QORInterfaceExtension, "DrwAnnotation")

 public:
  void SetAlias(const QORUnicodeString& alias) override {
    if (const QORISpecAttrAccess_var access = GetImpl()) access->SetString(Key(), alias);
  }

 protected:
  HRESULT Read(QORUnicodeString& alias) override {
    const QORISpecAttrAccess_var access = GetImpl();
    if (!access) return E_FAIL;
    if (!access->IsValued(Key())) return S_FALSE;
    alias = access->GetString(Key());
    return S_OK;
  }

 private:
  static QORISpecAttrKey_var Key() { return QORKeySetDraftCatalog::GetKeyDrwAnnotationDrwAliasName(); }
};
QOR_BOA(QOREDrwAnnotationAlias, QORIAlias)

class QOREDrwDimSystemAlias : public StoredAlias {
  QOR_CLASS(QOREDrwDimSystemAlias, QORIAlias, QORInterfaceExtension, "DrwDimSystem")

 public:
  void SetAlias(const QORUnicodeString& alias) override {
    const QORIProperty_var properties = GetImpl();
    if (AnnMissing(properties)) return;
    CORBAAny value;
    value.Set(alias);
    properties->SetProperty(Property, value);
  }

 protected:
  HRESULT Read(QORUnicodeString& alias) override {
    const QORIProperty_var properties = GetImpl();
    if (AnnMissing(properties)) return E_UNEXPECTED;
    CORBAAny value;
    return SUCCEEDED(properties->GetProperty(Property, value)) && value.Get(alias) ? S_OK : S_FALSE;
  }

 private:
  static constexpr const char* Property = "PersistentName";
};
QOR_BOA(QOREDrwDimSystemAlias, QORIAlias)
