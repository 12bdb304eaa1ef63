#include "tests/dimension_lines/bare_dimension.h"

#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

QOR_TIE(TestSystem, QORIDrwDimSystem)

static const bool typeIsKnown = [] {
  QORFeatureCatalog::AddType("TestSystem", "DrwDimSystem", "");
  return true;
}();

BareDimension BareDimension::Make(const Scene& scene, QORDrwDimType type, const char* linesType) {
  const QORISpecObject_var feature = scene.Add("DrwDimension");
  const QORISpecObject_var early = QORCreateEarlySpec("QORDrwDimensionEarly", "", scene.GetContainer());
  const QORISpecObject_var lines = QORCreateEarlySpec(linesType, "", scene.GetContainer());
  const QORISpecObject_var value = QORCreateEarlySpec("QORDrwDimValueEarly", "", scene.GetContainer());
  QORISpecAttrAccess_var(feature)->SetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly(), early);
  const DimSlots slots(early);
  slots.Set(DimensionInstanceBlock.DimensionLines, lines);
  slots.Set(DimensionInstanceBlock.DimensionValue, value);
  slots.Set(DimensionInstanceBlock.DimType, type);
  slots.Set(DimensionInstanceBlock.CreationType, GenItemWeak);
  slots.Set(DimensionStyleBlock.RepMode, DrwDimProjectedRep);
  slots.Set(DimensionStyleBlock.Version, QORDrwAnnComponentServices::GetCurrentAnnVersion());
  constexpr double textSize = 3.5;
  QORIDrwDimValue_var(value)->GetMainValueComponent()->GetDressUp()->SetSize(textSize);
  return {feature, early, lines, lines, lines, value};
}

void TestSystem::Make(const Scene& scene, QORDrwDimSystemType type, const QORListValQORBaseUnknown_var& members) {
  const QORISpecAttrAccess_var system = scene.Add("TestSystem");
  system->SetInt(QORKeySetDraftCatalog::GetKeyDrwDimSystemSystemType(), type);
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
