/*
 * Keeps named settings in one binary block on the annotation. The table of defaults decides which
 * names exist and what type each has, and both access methods consult it before they load the
 * block. A write loads the whole block, changes one entry and stores it again, so the other
 * settings survive.
 */
#include "host/features/spec_object.h"
#include "host/runtime/value.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// Settings of an annotation that don't show, for other applications: a fixed set of names with their defaults. They
// are stored together, in one property of the annotation.
class QOREDrwAnnotationAnnProperties : public QORImplements<QORIAnnProperties> {
  QOR_CLASS(QOREDrwAnnotationAnnProperties, QORIAnnProperties, QORDataExtension, "DrwAnnotation")

 public:
  HRESULT GetProperty(const QOROmxKeyString& key, QOROmxAny& value) override;
  HRESULT SetProperty(const QOROmxKeyString& key, const QOROmxAny& value) override;

 private:
  HRESULT Load(QOROmxKeyValueBlock& settings);
};
QOR_BOA(QOREDrwAnnotationAnnProperties, QORIAnnProperties)

namespace {

constexpr const char* StoredProperty = "NonVisualProperties";

HRESULT GetDefault(const QOROmxKeyString& key, QOROmxAny& value) {
  // Built once, at the first call. A further setting needs its default put in here, or both access
  // methods refuse its name.
  static const QOROmxKeyValueBlock defaults = [] {
    QOROmxKeyValueBlock block;
    QOROmxAny no;
    no.Set(false);
    block.Put("UILock", no);
    return block;
  }();
  return defaults.Find(key, value);
}

}  // namespace

HRESULT QOREDrwAnnotationAnnProperties::Load(QOROmxKeyValueBlock& settings) {
  const QORIProperty_var properties = GetImpl();
  if (AnnMissing(properties)) return E_UNEXPECTED;
  CORBAAny stored;
  // An annotation on which nothing was ever set is no error: the settings stay empty and the
  // defaults hold.
  if (!properties->HasProperty(StoredProperty)) return S_OK;
  _SEQUENCE_octet bytes;
  if (AnnFails(SUCCEEDED(properties->GetProperty(StoredProperty, stored)) && stored.Get(bytes))) return E_UNEXPECTED;
  QORROmxBinaryStream stream(bytes.GetBuffer(), bytes.length());
  return AnnFails(SUCCEEDED(settings.Read(stream))) ? E_UNEXPECTED : S_OK;
}

HRESULT QOREDrwAnnotationAnnProperties::GetProperty(const QOROmxKeyString& key, QOROmxAny& value) {
  QOROmxAny found;
  if (FAILED(GetDefault(key, found))) return E_INVALIDARG;
  QOROmxKeyValueBlock settings;
  if (FAILED(Load(settings))) return E_UNEXPECTED;
  // The default is already in found, so this relies on Find leaving it alone when the key isn't
  // stored. The result then tells a value of the annotation's own from a default.
  const HRESULT own = settings.Find(key, found);
  value = found;
  return SUCCEEDED(own) ? S_OK : S_DEFAULTED;
}

HRESULT QOREDrwAnnotationAnnProperties::SetProperty(const QOROmxKeyString& key, const QOROmxAny& value) {
  QOROmxAny standard;
  // The default also fixes the type: "UILock" takes only a boolean.
  if (FAILED(GetDefault(key, standard)) || value.GetType() != standard.GetType()) return E_INVALIDARG;
  QOROmxKeyValueBlock settings;
  if (FAILED(Load(settings)) || AnnFails(SUCCEEDED(settings.Put(key, value)))) return E_UNEXPECTED;
  QORWOmxBinaryStream stream;
  settings.Write(stream);
  CORBAAny stored;
  stored.Set(_SEQUENCE_octet(stream.GetLength(), stream.GetBuffer()));
  // The property interface needs no test here, since Load has already found it on the same object.
  const HRESULT result = QORIProperty_var(GetImpl())->SetProperty(StoredProperty, stored);
  return AnnFails(SUCCEEDED(result)) ? E_UNEXPECTED : S_OK;
}
