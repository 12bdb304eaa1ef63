/*
 * Lets the auto-save log repeat a recreation of the legacy standard: the base class finds the
 * container, and Redo runs InitializeStandard on its standard.
 */
#pragma once

#include "library/QORAnnYqContainer.m/PublicInterfaces/LegacyContainerModif.h"

// The legacy standard was put back to its start.
class QORAnnotationStandardResetModif : public LegacyContainerModif {
  QOR_CLASS(QORAnnotationStandardResetModif, QOROmbModification, QORImplementation)

 public:
  using LegacyContainerModif::LegacyContainerModif;

 private:
  HRESULT Redo(QORIAnnotationStandard* standard, const QORIContainer_var&) override {
    standard->InitializeStandard();
    return S_OK;
  }
};
