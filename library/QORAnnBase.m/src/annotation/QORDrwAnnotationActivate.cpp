/*
 * Tells whether an annotation is inactive and switches it on or off. The state is either a plain
 * value of the attribute or a parameter, and a parameter may be a Boolean or an older Integer. An
 * Integer is replaced by a Boolean when it is met, even by a mere query, so reading can change the
 * model.
 */
#include "library/QORAnnBase.m/LocalInterfaces/QORDrwAnnotationActivate.h"

#include "host/features/document.h"
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QOR_TIE(QORDrwAnnotationActivate, QORIActivate, QORIActivateInternal)

namespace {

// Under this key a plain value or a Boolean tells activity, so zero or false means inactive. Only
// an Integer holds the flag the other way round.
QORISpecAttrKey_var ActivityKey() { return QORKeySetDraftCatalog::GetKeyDrwAnnotationComponentInactivationFlag(); }

bool IsOf(const QORIType_var& type, const QORIType_var& other) { return type->IsEqual(other); }

}  // namespace

HRESULT QORDrwAnnotationActivate::GetInactivationFlag(int* inactive) {
  if (!inactive) return E_INVALIDARG;
  *inactive = 0;
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  const QOROwnParameter activity(access, ActivityKey());
  if (activity && !activity.IsMade()) {
    *inactive = activity.AsReal() == 0;
    return S_OK;
  }
  const QORINzkParm_var& parameter = activity.GetMade();
  if (!parameter) return S_OK;
  const QORIValue_var value = parameter->GetValue();
  const QORIType_var type = parameter->GetType();
  if (AnnMissing(value) || AnnMissing(type)) return E_UNEXPECTED;
  if (IsOf(type, QORParmDictionary::BooleanType())) *inactive = value->AsBoolean() == QORNzk::False;
  if (!IsOf(type, QORParmDictionary::IntegerType())) return S_OK;
  *inactive = value->AsInteger();
  // The sense is reversed here: an Integer 1 becomes false, any other number true. The caller
  // still gets the number as it was stored.
  return ReplaceOldParameter(*inactive != 1);
}

HRESULT QORDrwAnnotationActivate::Switch(bool on) {
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(access)) return E_UNEXPECTED;
  const QORINzkParm_var parameter = QORNzk_GetParm(access, ActivityKey(), 0);
  if (!parameter) return S_OK;
  const QORIType_var type = parameter->GetType();
  if (AnnMissing(type)) return E_UNEXPECTED;
  if (IsOf(type, QORParmDictionary::BooleanType())) return parameter->Valuate(on ? QORNzk::True : QORNzk::False);
  // An Integer is not set to the new state but replaced by a Boolean that has it. Other types are
  // left alone.
  return IsOf(type, QORParmDictionary::IntegerType()) ? ReplaceOldParameter(on) : S_OK;
}

HRESULT QORDrwAnnotationActivate::ReplaceOldParameter(bool on) {
  const QORISpecObject_var feature = GetImpl();
  const QORINzkParmFactory_var factory = feature ? feature->GetFeatContainer() : QORIContainer_var();
  if (AnnMissing(factory)) return E_UNEXPECTED;
  const QORISpecObject_var parameter = factory->CreateBoolean("Activity", on ? QORNzk::True : QORNzk::False);
  const QORISpecAttrAccess_var access = GetImpl();
  if (AnnMissing(parameter) || AnnFails(SUCCEEDED(access->SetSpecObject(ActivityKey(), parameter))))
    return E_UNEXPECTED;

  // Whoever watched the old parameter watches the new one from now on.
  const QORIDrwSubscriber_var subscriber = GetImpl();
  if (subscriber && subscriber->IsConnected()) {
    subscriber->RemoveConnection();
    subscriber->DoConnection();
  }
  return S_OK;
}
