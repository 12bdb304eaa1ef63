/*
 * Upgrades a DrwDimension object by setting its version number, and converts nothing else here.
 */
#include "interfaces/annotation.h"
#include "interfaces/dimension.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

// Brings a dimension of an older drawing to the current version.
class QOREDrwDimensionDibUpgrade : public QORImplements<QORIDibUpgrade> {
  QOR_CLASS(QOREDrwDimensionDibUpgrade, QORIDibUpgrade, QORInterfaceExtension, "DrwDimension")

 public:
  HRESULT Upgrade() override {
    const QORIDrwDimDimension_var dimension = GetImpl();
    // Both interfaces must be there before the version is touched. Otherwise the number stays as
    // it was and the caller gets E_UNEXPECTED.
    if (AnnMissing(dimension) || AnnMissing(QORIDrwDimDimensionMdl_var(dimension))) return E_UNEXPECTED;
    return QORDrwAnnComponentServices::SetCurrentVersionNumber(dimension);
  }
};
QOR_BOA(QOREDrwDimensionDibUpgrade, QORIDibUpgrade)
