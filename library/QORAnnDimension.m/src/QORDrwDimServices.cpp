/*
 * Answers small questions about a dimension: the system that holds it, how many parents its
 * constraint type expects, the geometry of a measured element, the opposite angle sector, the pen
 * for a thickness. Nothing is kept between calls. Callers must test the outcome, since missing
 * input mostly shows up as null, zero or a failure code.
 */
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"

#include "host/drawing/constraints.h"
#include "host/features/feature_types.h"
#include "host/runtime/system.h"
#include "interfaces/connector.h"
#include "interfaces/dimension_line.h"
#include "library/LightConnector.m/PublicInterfaces/QORCntrUtilities.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwDimThicknessConverter.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"

unsigned char QORDrwDimServices::CheckVariableActivation(const char* name) { return name && QORGetEnv(name); }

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
  const int count = constraint ? QORAnnServices::GetExpectedNbParents(constraint->GetCstType(), DrwDimNoType) : 0;
  // A count above 2 comes back as 0, the same answer as for a dimension without a constraint.
  return count <= 2 ? count : 0;
}

HRESULT QORDrwDimServices::Get2DElem(QORBaseUnknown* element, const QORAnnConfiguration& configuration,
                                     QORAnn2DGeometry& flat, QORAnn3DGeometry& inSpace) {
  if (AnnMissing(element)) return E_INVALIDARG;
  if (const QORIDrwConnector_var connector = element)
    return QORCntrUtilities::Measure(connector, configuration, flat, inSpace);
  // Only the flat result is filled for an element that is no connector; inSpace keeps what the
  // caller put there. On failure flat is untouched too.
  const QORAnn2DGeometry found(element, configuration);
  if (found.GetGeometryType() == d2Undef) return E_FAIL;
  flat = found;
  return S_OK;
}

HRESULT QORDrwDimServices::GetComplementaryAngleSector(QORDrwDimAngleSector sector,
                                                       QORDrwDimAngleSector& complementary) {
  complementary = sector;
  if (sector < DrwDimSector0 || sector > DrwDimSector7) return E_FAIL;
  // Half a turn is four of the eight sectors, so 1 gives 5 and 6 gives 2. A sector out of range is
  // handed back unchanged with E_FAIL.
  complementary = static_cast<QORDrwDimAngleSector>((sector + 4) % 8);
  return S_OK;
}

HRESULT QORDrwDimServices::IsValidAsForeShortenedBeginingPointReference(QORBaseUnknown* element, unsigned char& valid) {
  // Written before the element is tested, so valid is 0 even when E_INVALIDARG is returned.
  valid = static_cast<bool>(QORIAnnForeshortenedBeginingPointReference_var(element));
  return AnnMissing(element) ? E_INVALIDARG : S_OK;
}

int QORDrwDimServices::ConvertThickness(QORBaseUnknown* element, float thickness, const float* table,
                                        QORVizDisplayContext* context) {
  constexpr int widest = 63;
  const int pen = QORDrwDimThicknessConverter(element, context, table).ConvertThickness(thickness);
  // A pen of 0 from the converter is replaced by 63.
  return pen ? pen : widest;
}
