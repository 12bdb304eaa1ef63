/*
 * Brings the annotation standard of a drawing up to date after an import, if asked with a reset
 * before it. The factory, attached to three kinds of containers, creates the operation, and
 * AfterImport then works on the legacy standard found through the container. Each change that
 * succeeds is logged as a record of its own, so a replay repeats the reset and the upgrade
 * separately.
 */
#include "library/QORAnnYqStd.m/LocalInterfaces/QORAnnYqStdImportOp.h"

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORAnnotationStandardResetModif.h"
#include "library/QORAnnYqContainer.m/PublicInterfaces/QORAnnotationStandardToolbox.h"

using Toolbox = QORAnnotationStandardToolbox;

// ---- The record of an upgrade

class QORYqAnnStandardUpgradeModif : public LegacyContainerModif {
  QOR_CLASS(QORYqAnnStandardUpgradeModif, QOROmbModification, QORImplementation)

 public:
  using LegacyContainerModif::LegacyContainerModif;

 private:
  // Repeats only the upgrade and needs just the container, so the standard passed in is ignored.
  HRESULT Redo(QORIAnnotationStandard*, const QORIContainer_var& drawingContainer) override {
    return Toolbox::UpgradeYqAnnotationStandard(drawingContainer);
  }
};

class QORYqAnnStandardUpgradeModifMarshall : public LegacyContainerModifMarshal<QORYqAnnStandardUpgradeModif> {
  QOR_CLASS(QORYqAnnStandardUpgradeModifMarshall, QORMarshallableCorba, QORInterfaceExtension,
            "QORYqAnnStandardUpgradeModif")
};
QOR_TIE(QORYqAnnStandardUpgradeModifMarshall, QORMarshallableCorba)

// A log may bring a record back before one was ever made here.
[[maybe_unused]] static const QORMetaClass* const isDeclared = QORYqAnnStandardUpgradeModif::MetaObject();

// ---- The operation

HRESULT QORAnnYqStdImportOp::AfterImport() {
  const QORIContainer_var drawing = GetDftContainer();
  if (AnnMissing(drawing)) return E_UNEXPECTED;
  const QORIAnnotationStandard_var legacy = QORTextBasicServices::GetYqStandardOf(drawing);
  if (mode_ == ResetFirst) {
    const HRESULT reset = Toolbox::ResetAnnotationStandard(legacy, 1, 1);
    // A failed reset is reported but does not end the operation. It is not logged, and the upgrade
    // still follows.
    if (!AnnFails(SUCCEEDED(reset), "Internal error"))
      LegacyContainerModif::Log<QORAnnotationStandardResetModif>(legacy);
  }
  if (AnnFails(SUCCEEDED(Toolbox::UpgradeYqAnnotationStandard(drawing)))) return E_UNEXPECTED;
  // Logged only after success, so that a replay never repeats an upgrade that did not happen.
  LegacyContainerModif::Log<QORYqAnnStandardUpgradeModif>(legacy);
  return S_OK;
}

// ---- Its factory on the containers of drawings and annotated parts

class QORExtIAnnYqStdImportOpFactory : public QORImplements<QORIAnnYqStdImportOpFactory> {
  QOR_CLASS(QORExtIAnnYqStdImportOpFactory, QORIAnnYqStdImportOpFactory, QORInterfaceExtension, "QORDrwCont",
            "QORZphCont", "QORPrtCont")

 public:
  // Returns null without a container, so callers have to check the result.
  QORDftStdImportOp* CreateOperation(QORBaseUnknown*, int mode) override {
    const QORIContainer_var drawing = GetImpl();
    return AnnMissing(drawing) ? nullptr : new QORAnnYqStdImportOp(drawing, mode);
  }
};
QOR_BOA(QORExtIAnnYqStdImportOpFactory, QORIAnnYqStdImportOpFactory)
