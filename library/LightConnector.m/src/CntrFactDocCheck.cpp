/*
 * Decides whether a connector may be made in a container, by the kind of that container and the
 * documents that instance and target lie in. CheckCreationInputs first fills an empty container
 * from the view, whereas IsTargetAcceptable refuses an empty one.
 */
#include "library/LightConnector.m/LocalInterfaces/CntrFactDocCheck.h"

#include "host/drawing/view.h"
#include "host/features/link_services.h"
#include "host/part/tech_results.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

bool CntrFactDocCheck::IsTargetAcceptable() const {
  if (!container) return false;
  const QORBaseUnknown* kind = container->GetImpl();
  const bool isInOneDocument = QORDbiDocumentServices::IsSameLocation(feature, container) == S_OK;
  // A null feature passes here, one from another document doesn't.
  if (kind->IsAKindOf("QORZphCont")) return !feature || isInOneDocument;
  if (!kind->IsAKindOf("QORDrwCont") || !isInOneDocument) return true;
  if (FAILED(QORCntrUtilities::IsAcceptableForPrdLink(feature, 1))) return false;
  // View and cell come together: one without the other is refused. Without both, the product
  // itself has to be a technological result or a pointed feature.
  if (view || cell) return view && cell;
  return QORITerTechResBase_var(product) || QORIDrwPointedFeature_var(product);
}

bool CntrFactDocCheck::CheckCreationInputs() {
  const QORISpecObject_var inView = view;
  const QORIContainer_var ofView = inView ? inView->GetFeatContainer() : nullptr;
  if (!container) container = ofView;
  if (AnnFails(!ofView || ofView == container, "ConnectorFactory:Container of View not equal to given container") ||
      AnnFails(container, "ConnectorFactory:No container given.") ||
      AnnFails(product, "ConnectorFactory:No given specifications."))
    return false;
  const QORILinkableObject_var target = product, instance = feature, holder = container;
  if (!feature) return !container->GetImpl()->IsAKindOf("QORDrwCont") && !container->GetImpl()->IsAKindOf("QORZphCont");
  if (FAILED(QORCntrUtilities::IsAcceptableForPrdLink(feature, 1))) return false;
  // The target has to be in the document that the product stands for.
  if (autoRestore && instance->GetDocument() != target->GetDocument()) {
    // Instance and target lie in different documents here, so the one that the instance refers to
    // is compared by its identity. A target without a document fails.
    QORIDocId_var reference;
    if (FAILED(QORCntrUtilities::GetRefDocIdFromPrdInstance(feature, reference)) ||
        AnnFails(target->GetDocument() && QORDocIdServices::AreEqual(reference, target->GetDocument()->GetDocId())))
      return false;
  }
  const bool isInOneDocument = instance->GetDocument() == holder->GetDocument();
  if (container->GetImpl()->IsAKindOf("QORZphCont"))
    return isInOneDocument && target->GetDocument() == holder->GetDocument();
  if (!container->GetImpl()->IsAKindOf("QORDrwCont")) return true;
  // Within one document only a technological result without a view passes.
  return !isInOneDocument || (!view && QORITerTechResBase_var(product));
}
