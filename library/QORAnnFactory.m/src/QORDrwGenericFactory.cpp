/*
 * Makes the features for the drawing factories and connects them with what surrounds them.
 * GetInstance prefers a default instance and otherwise instantiates the start-up that GetInitSUH
 * names, then sets layer, activity and subscription. SetInContext belongs at the end, when the
 * caller has filled the feature in, because it makes the creation known.
 */
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGenericFactory.h"

#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/document.h"
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "interfaces/annotation.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnFactory.m/LocalInterfaces/DefaultInstance.h"

// The context may be the container itself or a feature; a feature stands for the container that it
// lies in. Null comes back when it is neither.
QORIContainer_var QORDrwGenericFactory::GetContextContainer() const {
  if (const QORIContainer_var container = context_) return container;
  const QORISpecObject_var feature = context_;
  if (AnnMissing(feature) || AnnFails(!feature->IsNull())) return nullptr;
  return feature->GetFeatContainer();
}

HRESULT QORDrwGenericFactory::GetInstance(QORISpecObject_var& feature, unsigned char& isDefault) {
  isDefault = 0;
  feature = nullptr;
  const QORIContainer_var container = GetContextContainer();
  if (AnnMissing(container)) return E_UNEXPECTED;
  QORUnicodeString type, clientId, catalog;
  GetInitSUH(type, clientId, catalog);
  QOROsmSUHandler handler(type, clientId, catalog);
  QORISpecObject_var startup;
  if (AnnFails(SUCCEEDED(handler.IsValid()) && SUCCEEDED(handler.RetrieveSU(startup)))) return E_UNEXPECTED;
  // The start-up is asked for its default instance, so it has to be found even when nothing new is
  // instantiated from it.
  if (const QORIDrwDefault_var defaults = startup) feature = defaults->GetDefaultInstance(GetDefaultName(), container);
  // A default instance that Adapt turns down is deleted, and a new one is made below as if there
  // had been no default.
  if (feature && !Adapt(feature)) {
    QORDftModelToolbox::DeleteSpec(feature);
    feature = nullptr;
  }
  isDefault = feature ? 1 : 0;
  if (!feature && AnnFails(SUCCEEDED(handler.Instanciate(feature, container, "")))) return E_UNEXPECTED;

  const QORIVisProperties_var look = feature;
  if (AnnMissing(look)) return E_UNEXPECTED;
  const QORLayer* layer = QORLayer::GetCurrentLayer();
  QORVisPropertiesValues values;
  values.SetLayer(layer ? layer->GetNumber() : QORLayerNumber::GetNoneLayerNumber());
  look->SetPropertiesAtt(values, VisLayer, VisGeomWhole);
  // Other features are complete at this point; activity and subscription are for annotations.
  if (!QORIDrwAnnotationComponent_var(feature)) return S_OK;

  const QORISpecAttrKey_var activity = QORKeySetDraftCatalog::GetKeyDrwAnnotationComponentInactivationFlag();
  // A default instance can bring a flag of its own, which has to go before the parameter is added
  // anew.
  if (isDefault) DeleteParts(feature->GetAttribute("InactivationFlag"));
  QOROwnParameter::Add(feature, activity, QOROwnParameter::Boolean, "Activity", QORNzk::True);
  const QORIDrwSubscriber_var subscriber = feature;
  if (AnnMissing(subscriber)) return E_UNEXPECTED;
  subscriber->DoConnection();
  return S_OK;
}

HRESULT QORDrwGenericFactory::SetInContext(QORISpecObject_var feature) {
  // The operator | doesn't short-circuit, so all four steps run even when one fails. One failure
  // makes the whole result a failure, but the codes are mixed: test it with SUCCEEDED or FAILED,
  // not against a particular code.
  return ApplyStyle(feature) | Aggregate(feature) | ManageModelEvents(feature) |
         QORAnnModelToolbox::ConnectViewPositioning(feature);
}

HRESULT QORDrwGenericFactory::ManageModelEvents(QORISpecObject_var feature) {
  const QORISpecObject_var owner = feature ? feature->GetFather() : QORISpecObject_var();
  if (!owner) return S_OK;
  QORDfsVisuEventsToolbox::Connect(owner, feature);
  QORDfsVisuEventsToolbox::DispatchCreate(feature, owner);
  return S_OK;
}
