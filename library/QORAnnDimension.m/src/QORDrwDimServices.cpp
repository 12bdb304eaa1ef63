#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

#include "host/features/feature_types.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"

QORIEarlySpec_var QORDrwDimServices::GetDimensionEarly(const QORIDrwDimDimension_var& dimension) {
  const QORISpecAttrAccess_var access = dimension;
  if (!access) return nullptr;
  return access->GetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly());
}

int QORDrwDimServices::IsDimAvailableForBuild(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (AnnMissing(dimension) || AnnMissing(model)) return -1;
  AnnReport("The elements of dimensions can't be checked yet");
  return -1;
}

HRESULT QORDrwDimCCPServices::CheckStylesInStandard(const QORBaseUnknown_var& dimension, QORIAnnotationStandard*) {
  if (!QORIDrwDimDimension_var(dimension)) return S_OK;
  AnnReport("The styles of dimensions can't be checked yet");
  return E_FAIL;
}
