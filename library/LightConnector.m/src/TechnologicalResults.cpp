// Features that point at a hole, a thread or a user feature of a part by its label: they find it again when it was made
// anew, or copied.
#include "library/LightConnector.m/LocalInterfaces/TechnologicalResults.h"

#include "host/features/associations.h"
#include "host/features/feature_types.h"
#include "host/part/brep_access.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

// The order decides: a result that offers both the thread and the hole interface counts as a
// thread.
TechResKind KindOf(const QORBaseUnknown_var& result) {
  if (QORIPrtTechResThread_var(result)) return TechResKind::Thread;
  if (QORIPrtTechResHole_var(result)) return TechResKind::Hole;
  if (QORIPrtTechResUserFeature_var(result)) return TechResKind::UserFeature;
  AnnReport("Unkown Technological Result type");
  return TechResKind::Unknown;
}

namespace {

// A label alone isn't enough, since results of different kinds may share it. With a hole and then
// a thread both labelled "A", a search for Thread passes over the first and returns the second. Of
// several that fit, the first in the list wins. Null means that the list couldn't be had or that
// nothing fits.
QORITerTechResBase_var FindInBody(const QORITerTechResBody_var& body, const QORUnicodeString& label, TechResKind kind) {
  const QORIListQORITerTechRes_var results = QORCreateQORIListQORITerTechRes();
  int count = 0;
  if (FAILED(QORCreateQORITerTechnoResultServices()->ListByLabel(body, label.ConvertToChar(), results)) ||
      FAILED(results->Count(&count)))
    return nullptr;
  for (int i = 0; i < count; ++i)
    if (QORITerTechResBase_var result; SUCCEEDED(results->Item(i, result)) && KindOf(result) == kind) return result;
  return nullptr;
}

}  // namespace

// Searches the bodies in the order in which the document lists them and stops at the first match,
// so a label that occurs in two bodies leads to the earlier one.
QORITerTechResBase_var FindTechRes(const QORITerDocument_var& document, const QORUnicodeString& label,
                                   TechResKind kind) {
  QORVar<QORIUnknownList> bodies;
  int count = 0;
  if (AnnMissing(document) || AnnFails(SUCCEEDED(document->ListBodies(bodies.Receive()))) || !bodies) return nullptr;
  bodies->Count(&count);
  for (int i = 0; i < count; ++i) {
    QORITerTechResBody_var body;
    const auto out = body.ReceiveAny();
    // A body that can't be had is reported and passed over; the ones after it are still searched.
    if (AnnFails(SUCCEEDED(bodies->Item(i, out.iid, out.object)))) continue;
    if (const QORITerTechResBase_var result = FindInBody(body, label, kind)) return result;
  }
  return nullptr;
}

namespace {

// A missing connector gives a null key, so the one test of the key covers both. This writes the
// same attribute that GetTarget reads.
HRESULT SetTarget(const QORISpecAttrAccess_var& connector, const QORBaseUnknown_var& target) {
  const QORISpecAttrKey_var key = connector ? connector->GetAttrKey("Target") : nullptr;
  return AnnMissing(key) || AnnFails(SUCCEEDED(connector->SetLinkable(key, target))) ? E_UNEXPECTED : S_OK;
}

}  // namespace

class QOREDrwConnectorBaseAccess : public QORIDrwConnectorBaseAccess {
  QOR_CLASS(QOREDrwConnectorBaseAccess, QORIDrwConnectorBaseAccess, QORInterfaceExtension, "DrwConnectorBase")
 public:
  // Null has two causes: the attribute is missing, which is reported, or it holds no object, which
  // isn't. GetFeature below takes null as the sign to search by label.
  QORISpecObject_var GetTarget() override {
    const QORISpecAttrAccess_var access = GetImpl();
    const QORISpecAttrKey_var key = access ? access->GetAttrKey("Target") : nullptr;
    return AnnMissing(key) ? nullptr : access->GetSpecObject(key);
  }
};
QOR_BOA(QOREDrwConnectorBaseAccess, QORIDrwConnectorBaseAccess)

class QORDrwConnectorTechResReconciliationAdapter : public QORIDrwConnectorTechResReconciliation {
  QOR_CLASS(QORDrwConnectorTechResReconciliationAdapter, QORIDrwConnectorTechResReconciliation, QORImplementation)
 public:
  // The kind travels as a plain int and must hold the value of a TechResKind, as GetFeature passes
  // it.
  virtual QORITerTechResBase_var FindTechResInDocument(const QORITerDocument_var& document,
                                                       const QORUnicodeString& label, int kind) {
    return FindTechRes(document, label, static_cast<TechResKind>(kind));
  }
};

// Finds the target of a connector again in two ways: by label in the connector's own document, or
// after a copy through the associations between old and new objects. Both end in SetTarget.
class QOREDrwConnectorTechResReconciliation : public QORDrwConnectorTechResReconciliationAdapter {
  QOR_CLASS(QOREDrwConnectorTechResReconciliation, QORDrwConnectorTechResReconciliationAdapter, QORInterfaceExtension,
            "DrwConnectorTechnologicalResult")
 public:
  // Gives no result: whether something was found shows only in the target. When nothing is found,
  // the target stays as it was. The kind is read and never written.
  void ReconcileByLabel(const QORUnicodeString& label, int* kind) override {
    const QORILinkableObject_var connector = GetImpl();
    if (AnnMissing(connector) || AnnMissing(kind)) return;
    if (const QORITerTechResBase_var found = FindTechResInDocument(connector->GetDocument(), label, *kind))
      SetTarget(connector, found);
  }

  // The new body is the one associated to the father of the old result. It must have exactly one
  // result in the default 3D view, as with two it would be open in which of them to look for the
  // counterpart. Without an associated body the request is null, and the target isn't touched.
  HRESULT Reconcile(QORBaseUnknown_var* oldResult, QORBaseUnknown_Associations* associations) override {
    const QORISpecObject_var old = oldResult ? *oldResult : nullptr;
    if (AnnMissing(old) || AnnMissing(associations)) return E_UNEXPECTED;
    const QORITerTechResBody_var newBody = associations->IsAssociatedTo(old->GetFather());
    const QORIBodyRequest_var request = newBody;
    QORListValQORBaseUnknown_var results;
    if (AnnMissing(request) || AnnFails(SUCCEEDED(request->ListResults(MfDefault3DView, results))) ||
        AnnFails(results.Size() == 1))
      return E_UNEXPECTED;
    QORBaseUnknown_var found;
    // The list counts from 1, so results[1] is the single element that was just checked for.
    const HRESULT result = QORCreateQORITerTechnoResultServices()->Reconcile(old, newBody, results[1], found);
    return AnnFails(SUCCEEDED(result)) || AnnMissing(found) ? E_UNEXPECTED : SetTarget(GetImpl(), found);
  }
};
QOR_BOA(QOREDrwConnectorTechResReconciliation, QORIDrwConnectorTechResReconciliation)

class QOREDrwConnectorTechResFeatureAccess : public QORIDrwConnectorFeatureAccess {
  QOR_CLASS(QOREDrwConnectorTechResFeatureAccess, QORIDrwConnectorFeatureAccess, QORInterfaceExtension,
            "DrwConnectorTechResThread", "DrwConnectorTechResHole", "DrwConnectorTechResUserFeat")
 public:
  // Goes from this feature to its connector and takes the target from there. If there is none, the
  // connector searches by label and stores what it finds, so the target is read a second time. A
  // later call then finds it at once without a search.
  QORISpecObject_var GetFeature() override {
    const QORISpecObject_var self = GetImpl();
    const QORISpecAttribute_var link = self->GetAttribute("TechnologicalResult"), label = self->GetAttribute("Label");
    const QORISpecObject_var connector = link ? link->GetSpecObject() : nullptr;
    const QORIDrwConnectorBaseAccess_var access = connector;
    if (AnnMissing(access)) return nullptr;
    if (const QORISpecObject_var target = access->GetTarget()) return target;
    const QORIDrwConnectorTechResReconciliation_var reconciliation = connector;
    if (AnnMissing(reconciliation)) return nullptr;
    // Must agree with KindOf, which judges the results that are found. What is neither thread nor
    // hole is the third type that this class extends, the user feature.
    int kind = static_cast<int>(self->GetImpl()->IsAKindOf("DrwConnectorTechResThread") ? TechResKind::Thread
                                : self->GetImpl()->IsAKindOf("DrwConnectorTechResHole") ? TechResKind::Hole
                                                                                        : TechResKind::UserFeature);
    reconciliation->ReconcileByLabel(label ? label->GetString() : "", &kind);
    return access->GetTarget();
  }
};
QOR_BOA(QOREDrwConnectorTechResFeatureAccess, QORIDrwConnectorFeatureAccess)
