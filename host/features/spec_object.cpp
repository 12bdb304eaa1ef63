/*
 * Gives features their default behaviour by passing the calls of the public interface on to the
 * QORFeature record behind the object, which is looked up once, at construction. Attributes are
 * found there by name and handed out as objects made from their key. By default deletion is a
 * chain: QORDeleteFeature asks the father to remove its part, the father detaches it and calls its
 * remove, and that deletes the record. Update, IsUpToDate and SetUpToDate meet in the update state
 * of the record.
 */
#include "host/features/spec_object.h"

#include "host/features/document.h"
#include "host/features/feature.h"
#include "interfaces/lifecycle.h"

QOR_TIE(QORSpecObjectExt, QORISpecObject, LifeCycleObject)

QORSpecObjectExt::QORSpecObjectExt() {
  QORFeature* feature = QORFeature::Of(this);
  // Nobody() fills the gap, so the methods below go through record_ without testing the pointer;
  // GetName and GetType ask IsNull instead.
  record_ = feature ? feature : &QORFeature::Nobody();  // a free instance has none
}

// ------------------------------------------------------------------------------------------------------------ Identity

QORUnicodeString QORSpecObjectExt::GetName() { return record_->IsNull() ? QORUnicodeString() : record_->GetName(); }

QORUnicodeString QORSpecObjectExt::GetType() {
  return record_->IsNull() ? QORUnicodeString() : record_->GetMetaObject()->GetName();
}

QORISpecObject_var QORSpecObjectExt::GetReference() { return record_->GetReference(); }

QORISpecObject_var QORSpecObjectExt::GetFather() { return record_->GetFather(); }

HRESULT QORSpecObjectExt::ChangeFather(const QORUnicodeString& listOnFather, const QORISpecObject_var& newFather,
                                       const QORUnicodeString& listOnNewFather) {
  QORFeature* father = QORFeature::Of(newFather);
  return father ? record_->MoveTo(listOnFather, *father, listOnNewFather) : E_INVALIDARG;
}

QORIContainer_var QORSpecObjectExt::GetFeatContainer() { return record_->GetContainer(); }

HRESULT QORSpecObjectExt::Synchronize() {
  if (!record_->GetReference()) return S_OK;
  // The work belongs to the type: a record that does not answer this interface gives S_OK as well,
  // so S_OK does not prove that anything was brought in line.
  const QORISpecSynchronize_var follower = record_;
  return follower ? follower->Synchronize() : S_OK;
}

// ---------------------------------------------------------------------------------------------------------- Attributes

QORISpecAttribute_var QORSpecObjectExt::AddAttribute(const QORUnicodeString& name, int kind, int quality) {
  // A single attribute goes the way of a list without element kind: tk_integer arrives below as
  // list 28 and elementKind 0.
  return AddAttribute(name, kind, 0, quality);
}

QORISpecAttribute_var QORSpecObjectExt::AddAttribute(const QORUnicodeString& name, int list, int elementKind,
                                                     int quality) {
  QORAttributeKey& key = *QORAttributeKey::Get(name, list, elementKind);
  // Only S_OK counts as added. After any other result, even a success code such as S_FALSE, the
  // name decides: an attribute that exists comes back with the kind it has, though another may
  // have been asked for.
  return record_->AddAttribute(key, quality) == S_OK ? record_->GetAttributeObject(key) : GetAttribute(name);
}

HRESULT QORSpecObjectExt::RemoveAttribute(const QORUnicodeString& name) {
  const QORFeatureAttribute* attribute = record_->Find(name);
  return attribute ? record_->RemoveAttribute(*attribute->key) : E_FAIL;
}

QORISpecAttribute_var QORSpecObjectExt::GetAttribute(const QORUnicodeString& name) {
  const QORFeatureAttribute* attribute = record_->Find(name);
  return attribute ? record_->GetAttributeObject(*attribute->key) : nullptr;
}

void QORSpecObjectExt::ListPointing(QORListValQORISpecAttribute_var& links) {
  for (const QORFeature::Pointer& pointer : QORFeature::Pointing(record_))
    links.Append(pointer.holder->GetAttributeObject(*pointer.key));
}

namespace {

int HasDescendants(QORBaseUnknown* object) {
  const QORFeature* feature = QORFeature::Of(object);
  return feature && feature->Find("_FtrList");
}

}  // namespace

class QORFeatureDescendants : public QORImplements<QORIDescendants> {
  QOR_CLASS(QORFeatureDescendants, QORBaseUnknown, QORCodeExtension, {"Feature", HasDescendants})
 public:
  HRESULT Append(const QORISpecObject_var& child) override {
    const QORISpecObject_var owner = this;
    const QORISpecAttribute_var list = owner ? owner->GetAttribute("_FtrList") : nullptr;
    // Without a position the call writes at 0, which appends. A null child is refused here, though
    // the attribute itself would take it.
    return list && child ? list->SetSpecObject(child) : E_FAIL;
  }
};
QOR_TIE(QORFeatureDescendants, QORIDescendants)

// ------------------------------------------------------------------------------------------------------------ Deletion

void QORSpecObjectExt::Remove(const QORBaseUnknown_var& component, int flag) {
  // Keeps this object alive to the end of the call, whatever the deletion of the component
  // releases.
  const QORBaseUnknown_var held = this;
  QORFeature* part = QORFeature::Of(component);
  // Detaching comes before deleting, and concerns only parts of this feature: a component with
  // another father keeps it until its own remove runs.
  if (part && part->GetFather() == record_) part->Detach();
  const LifeCycleObject_var object = component;
  if (object) object->remove(flag);
}

void QORSpecObjectExt::remove(int) { record_->Delete(); }

void QORSpecLifeCycleObjectExt::remove(int) {
  if (QORFeature* feature = QORFeature::Of(this)) feature->Delete();
}

HRESULT QORDeleteFeature(const QORBaseUnknown_var& object) {
  const QORISpecObject_var feature = object;
  const QORISpecObject_var father = feature ? feature->GetFather() : nullptr;
  // Called through the interface, so a father type with a Remove of its own has its say. Remove
  // returns nothing: S_OK tells that the father was asked, not that the object is gone.
  if (father) {
    father->Remove(object, 0);
    return S_OK;
  }
  const LifeCycleObject_var lifeCycle = object;
  if (!lifeCycle) return E_NOINTERFACE;
  lifeCycle->remove(0);
  return S_OK;
}

// -------------------------------------------------------------------------------------------------------------- Update

int QORSpecObjectExt::Update(QORBaseUnknown_var domain) { return record_->GetUpdateState().Update(*this, domain); }

int QORSpecObjectExt::Build() { return 0; }

unsigned char QORSpecObjectExt::IsUpToDate(QORBaseUnknown_var) {
  // To be out of date takes all three: a record that is not null, IsBuilt, and the mark. A marked
  // record for which IsBuilt is false still counts as up to date.
  return record_->IsNull() || !record_->IsBuilt() || !record_->GetUpdateState().IsMarked();
}

void QORSpecObjectExt::SetUpToDate(int flag) {
  if (flag)
    record_->GetUpdateState().BuiltElsewhere();
  else
    record_->Mark();
}

void QORSpecObjectExt::MarkForRebuild() { SetUpToDate(0); }

int QORSpecObjectExt::GetUpdateStamp() { return record_->GetUpdateState().GetStamp(); }

void QORSpecObjectExt::SetBindParameter(int mode) { record_->SetBindParameter(mode); }

int QORSpecObjectExt::GetBindParameter() { return record_->GetBindParameter(); }

HRESULT QORSpecObjServices::GetUpdFlg(const QORISpecObject_var& object, int& flag) {
  const QORFeature* feature = QORFeature::Of(object);
  if (!feature) return E_INVALIDARG;
  flag = feature->TakesPartInUpdates();
  return S_OK;
}

HRESULT QORSpecObjServices::SetUpdFlg(const QORISpecObject_var& object, int flag) {
  QORFeature* feature = QORFeature::Of(object);
  if (!feature) return E_INVALIDARG;
  feature->SetTakesPartInUpdates(flag);
  return S_OK;
}

HRESULT QORDbiUpdateToolbox::GetViewUpdateStatus(const QORBaseUnknown_var& view, int& status) {
  const QORISpecObject_var feature = view;
  if (!feature) return E_FAIL;
  // Asked through the interface, so a view type that overrides IsUpToDate answers for itself.
  status = feature->IsUpToDate(nullptr) ? 0 : 1;
  return S_OK;
}

// --------------------------------------------------------------------------------------------------------------- Tests

int QORFeatureProbe::GetModificationCount(const QORBaseUnknown_var& object) {
  const QORFeature* feature = QORFeature::Of(object);
  return feature ? feature->GetModificationCount() : 0;
}

int QORFeatureProbe::GetFacetKind(const QORBaseUnknown_var& early, const QORUnicodeString& facet) {
  const QORFeature* feature = QORFeature::Of(early);
  const QORFacet* found = feature ? feature->FindFacet(facet) : nullptr;
  return found ? found->kind : 0;
}

void QORFeatureProbe::Hide(const QORBaseUnknown_var& object, const char* interfaceName, bool hidden) {
  if (QORFeature* feature = QORFeature::Of(object)) feature->Hide(interfaceName, hidden);
}
