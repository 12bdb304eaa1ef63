/*
 * Supplies a dimension and a dimension system made of plain features, for tests that need no full
 * build. Loading the program registers both feature types. Make then creates the feature and its
 * early objects and links them through attributes, and the methods read those attributes back
 * through the feature.
 */
#include "tests/dimension_lines/test_dimension.h"

#include "interfaces/legacy.h"

QOR_TIE(TestDimension, QORIDrwDimDimension)
QOR_TIE(TestDimensionModel, QORIDrwDimDimensionMdl)
QOR_TIE(TestSystem, QORIDrwDimSystem)

static const bool typesAreKnown = [] {
  // Runs during static initialisation, so that the types are in the catalogue before a test adds
  // such a feature. The constant exists to have something to initialise.
  QORFeatureCatalog::AddType("TestDimension", "DrwDimension", "");
  QORFeatureCatalog::AddType("TestSystem", "DrwDimSystem", "");
  return true;
}();

DimSlots TestDimension::Early() const {
  const QORISpecAttrAccess_var access = GetImpl();
  return DimSlots(access->GetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly()));
}

TestDimension::Made TestDimension::Make(const Scene& scene, QORDrwDimType type, const char* linesType) {
  const QORISpecObject_var feature = scene.Add("TestDimension");
  const QORISpecObject_var early = QORCreateEarlySpec("QORDrwDimensionEarly", "", scene.GetContainer());
  const QORISpecObject_var lines = QORCreateEarlySpec(linesType, "", scene.GetContainer());
  // The feature must point to its early object, since Early() finds the slots through this
  // attribute.
  QORISpecAttrAccess_var(feature)->SetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly(), early);
  const DimSlots slots(early);
  slots.Set(DimensionInstanceBlock.DimensionLines, lines);
  const QORISpecObject_var value = QORCreateEarlySpec("QORDrwDimValueEarly", "", scene.GetContainer());
  slots.Set(DimensionInstanceBlock.DimensionValue, value);
  slots.Set(DimensionInstanceBlock.DimType, type);
  slots.Set(DimensionStyleBlock.RepMode, DrwDimProjectedRep);
  // One lines object fills three members: as itself, as dimension line and as extension line.
  return {feature, early, lines, lines, lines, value};
}

void TestSystem::Make(const Scene& scene, QORDrwDimSystemType type, const QORListValQORBaseUnknown_var& members) {
  const QORISpecAttrAccess_var system = scene.Add("TestSystem");
  system->SetInt(QORKeySetDraftCatalog::GetKeyDrwDimSystemSystemType(), type);
  // These lists count from 1. Changing the father puts each member into the system's list, from
  // which GetDimensions reads them in order.
  for (int i = 1; i <= members.Size(); ++i)
    QORISpecObject_var(members[i])->ChangeFather("_FtrList", system, "DimensionList");
}
HRESULT TestSystem::GetDimensions(QORListValQORBaseUnknown_var& members) {
  const QORISpecAttrAccess_var access = GetImpl();
  const QORISpecAttrKey_var list = QORKeySetDraftCatalog::GetKeyDrwDimSystemDimensionList();
  for (int i = 1; i <= access->GetListSize(list); ++i) members.Append(access->GetSpecObject(list, i));
  return S_OK;
}
HRESULT TestSystem::GetSystemType(QORDrwDimSystemType* type) {
  *type = static_cast<QORDrwDimSystemType>(
      QORISpecAttrAccess_var(GetImpl())->GetInt(QORKeySetDraftCatalog::GetKeyDrwDimSystemSystemType()));
  return S_OK;
}
