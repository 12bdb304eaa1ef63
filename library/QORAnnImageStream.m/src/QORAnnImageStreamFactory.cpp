/*
 * Makes a picture feature in the given container from the type in the catalog, stamps it with the
 * current version and fills it with the picture. The caller gets the feature after all steps
 * succeeded; otherwise it is deleted again and the answer stays null.
 */
#include "library/QORAnnImageStream.m/PublicInterfaces/QORAnnImageStreamFactory.h"

#include "host/drawing/toolboxes.h"
#include "host/features/feature_types.h"
#include "interfaces/pictures.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

QORAnnImageStreamFactory::QORAnnImageStreamFactory(QORIContainer* container, const char* type)
    : container_(container), type_(type) {
  // A missing container is reported here, but the failure comes with CreateImageStream.
  AnnMissing(container_);
}

HRESULT QORAnnImageStreamFactory::CreateImageStream(QORBaseUnknown* picture, QORBaseUnknown_var& feature) const {
  feature = nullptr;
  QORISpecObject_var made;
  QOROsmSUHandler startup(type_, "", "DraftCatalog.feat");
  if (!container_ || FAILED(startup.IsValid()) || FAILED(startup.Instanciate(made, container_, "")) || !made) {
    AnnReport("The picture can't be made");
    return E_UNEXPECTED;
  }
  const QORIAnnImageStream_var stream = made;
  if (stream && SUCCEEDED(QORDrwAnnComponentServices::SetCurrentVersionNumber(made)) &&
      SUCCEEDED(stream->SetImageStream(picture))) {
    feature = made;
    return S_OK;
  }
  // A failed deletion is reported and doesn't change the result.
  AnnFails(SUCCEEDED(QORDftModelToolbox::DeleteSpec(made)), "DeleteSpec failed!");
  return E_UNEXPECTED;
}
