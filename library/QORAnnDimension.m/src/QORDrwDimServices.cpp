#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

#include "host/features/feature_types.h"
#include "host/sketch/constraints.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"

QORIEarlySpec_var QORDrwDimServices::GetDimensionEarly(const QORIDrwDimDimension_var& dimension) {
  const QORISpecAttrAccess_var access = dimension;
  if (!access) return nullptr;
  return access->GetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly());
}

QORIDrwDimSystem_var QORDrwDimServices::DimensionInASystem(const QORIDrwDimDimension_var& dimension) {
  const QORISpecObject_var feature = dimension;
  return feature ? feature->GetFather() : QORISpecObject_var();
}

int QORDrwDimServices::GetParentsNbr(const QORIDrwDimDimension_var& dimension) {
  const QORIDimCst_var constraint = dimension ? dimension->GetDimCst() : QORIDimCst_var();
  switch (constraint ? constraint->GetCstType() : 0) {
    case CstDistance:
    case CstAngle:
    case Cst8:
    case CstChamfer2:
    case Cst18:
      return 2;
    case CstLength:
    case CstRadius:
    case CstConeAngle:
      return 1;
    default:
      return 0;
  }
}

HRESULT QORDrwDimServices::Get2DElem(QORBaseUnknown* element, const QORAnnConfiguration& configuration,
                                     QORAnn2DGeometry& flat, QORAnn3DGeometry& inSpace) {
  if (AnnMissing(element)) return E_INVALIDARG;
  if (const QORIDrwConnector_var connector = element) {
    QORAnnParent parent(connector, configuration);
    parent.FormatData();
    QORAnn2DGeometry found;
    parent.Get2DGeometry(found, 0);
    if (found.GetGeometryType() != d2Undef) {
      flat = found;
      parent.Get3DWFGeometry(inSpace);
      return S_OK;
    }
  }
  const QORAnn2DGeometry found(element, configuration);
  if (found.GetGeometryType() == d2Undef) return E_FAIL;
  flat = found;
  return S_OK;
}

int QORDrwDimServices::IsDimAvailableForBuild(const QORIDrwDimDimension_var& dimension) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (AnnMissing(dimension) || AnnMissing(model)) return -1;
  AnnReport("The elements of dimensions can't be checked yet");
  return -1;
}

bool IsASingleSidedDim(const QORIDrwDimDimension_var& dimension) {
  if (!dimension) return false;
  int mode = 0;
  switch (dimension->GetDimensionType()) {
    case DrwDimRadius:
    case DrwDimRadiusTangent:
    case DrwDimRadiusCylinder:
    case DrwDimRadiusEdge:
      return true;
    case DrwDimDiameter: {
      const QORIDrwDimDimensionLine_var line = dimension->GetDimensionLine();
      return line && SUCCEEDED(line->GetDiameterOneSymbol(mode)) && mode == 1;
    }
    case DrwDimChamfer: {
      const QORIDftDimChamfer_var chamfer = dimension;
      return chamfer && SUCCEEDED(chamfer->GetChamferRepType(&mode)) && mode == ChfRepTwo;
    }
    default:
      return false;
  }
}

HRESULT QORDrwDimCCPServices::CheckStylesInStandard(const QORBaseUnknown_var& dimension, QORIAnnotationStandard*) {
  if (!QORIDrwDimDimension_var(dimension)) return S_OK;
  AnnReport("The styles of dimensions can't be checked yet");
  return E_FAIL;
}
