/*
 * Creates an annotation from a legacy entity or from the element behind a dimension. Both ways
 * reduce their input to an element and a context and meet in Create, which obtains a new feature,
 * fills it and puts it in its context. The result is set only when all of that has succeeded;
 * otherwise the feature and any element copied for it are removed again.
 */
#include "library/QORAnnYqAnnot.m/PublicInterfaces/QORDrwAnnBrokenFactory.h"

#include "host/drawing/toolboxes.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "host/legacy/model.h"
#include "host/runtime/value.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnYqAnnot.m/LocalInterfaces/QORDrwAnnBroken.h"

HRESULT QORDrwAnnBrokenFactory::Aggregate(QORISpecObject_var feature) {
  const QORIView_var view = GetContext();
  // The context has to be a view, because the feature is added to it as an element.
  if (AnnMissing(feature) || AnnMissing(view)) return E_UNEXPECTED;
  return AnnFails(SUCCEEDED(view->AddElement(feature))) ? E_UNEXPECTED : S_OK;
}

void QORDrwAnnBrokenFactory::GetInitSUH(QORUnicodeString& type, QORUnicodeString& clientId, QORUnicodeString& catalog) {
  type = "DrwAnnBroken";
  clientId = "";
  catalog = "DraftCatalog.feat";
}

HRESULT QORDrwAnnBrokenFactory::CreateBrokenAnnotation(TrivexEntity* element, QORIDrwAnnBroken_var& result) {
  // Cleared before any check, so a failed call never leaves an earlier annotation in the result.
  result = nullptr;
  if (AnnMissing(element)) return E_INVALIDARG;
  const QORBaseUnknown_var plug = element->GetPlug();
  return AnnMissing(plug) ? E_UNEXPECTED : Create(plug, QORIDrwAnnBroken::FromEntity, result);
}

HRESULT QORDrwAnnBrokenFactory::CreateBrokenAnnotationFromDimension(QORIDrwDimDimension* dimension,
                                                                    QORIDrwAnnBroken_var& result) {
  result = nullptr;
  if (AnnMissing(dimension)) return E_INVALIDARG;
  QORILinkableObject_var element;
  QORDrwAnnComponentServices::GetYqObject(dimension, element);
  return AnnMissing(element) ? E_UNEXPECTED : Create(element, QORIDrwAnnBroken::FromDimension, result);
}

namespace {

bool Fill(const QORISpecObject_var& feature, const QORBaseUnknown_var& element, int kind,
          QORIDrwAnnBroken::UseContext context) {
  CORBAAny stored;
  // GetUseContext extracts an unsigned short. Stored as another type, the value would not be read,
  // and every annotation would count as FromEntity.
  stored.Set(static_cast<unsigned short>(context));
  const QORIProperty_var properties = feature;
  // The chain stops at the first failure, and duplicating the element comes last, so a failure in
  // the fields or properties leaves no copied element behind.
  return SUCCEEDED(QORFields(feature).SetInt("DrwAnnBrokenType", kind)) &&
         SUCCEEDED(QORDrwAnnComponentServices::SetCurrentVersionNumber(feature)) && properties &&
         SUCCEEDED(properties->SetProperty("Context", stored)) && SUCCEEDED(CopyLegacyElement(element, feature));
}

}  // namespace

HRESULT QORDrwAnnBrokenFactory::Create(const QORBaseUnknown_var& element, QORIDrwAnnBroken::UseContext context,
                                       QORIDrwAnnBroken_var& result) {
  const int kind = GetBrokenKind(element);
  // An unsupported element is refused before a feature exists, so nothing has to be undone.
  if (AnnFails(kind != 0)) return E_INVALIDARG;
  QORISpecObject_var feature;
  unsigned char isDefault = 0;
  // A default instance does not count as new: it is neither filled nor asked for its element.
  const bool isNew = SUCCEEDED(GetInstance(feature, isDefault)) && !isDefault;
  if (AnnFails(isNew && Fill(feature, element, kind, context) && SetInContext(feature) == S_OK)) {
    QORILinkableObject_var copy;
    // The link must be read before the feature is deleted, as it is the only way here to reach the
    // copied element.
    if (isNew) QORDrwAnnComponentServices::GetYqObject(feature, copy);
    QORDftModelToolbox::DeleteSpec(feature);
    if (const LifeCycleObject_var unused = copy) unused->remove(0);  // it would outlive its annotation
    return E_UNEXPECTED;
  }
  result = feature;
  return S_OK;
}
