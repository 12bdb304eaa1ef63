#include "library/QORAnnYqContainer.m/PublicInterfaces/QORAnnotationStandardToolbox.h"

#include "host/legacy/model.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnYqContainer.m/LocalInterfaces/QORDrwMappingTable.h"

HRESULT QORAnnotationStandardToolbox::ResetAnnotationStandard(QORIAnnotationStandard* standard,
                                                              unsigned char reinitialize, unsigned char updateFonts) {
  TrivexEntity* container = GetTrivexEntity(standard);
  if (AnnMissing(container)) return E_UNEXPECTED;
  container->AsContainer()->Standard()->Clear();
  if (!reinitialize) return S_OK;
  standard->InitializeStandard();
  auto* fonts = QORExtensionOf<QORDrwMappingTable>(standard);
  if (AnnMissing(fonts)) return E_UNEXPECTED;
  fonts->MarkForReset();
  return updateFonts && FAILED(fonts->Update(true)) ? E_UNEXPECTED : S_OK;
}
