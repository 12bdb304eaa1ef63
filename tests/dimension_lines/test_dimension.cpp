#include "tests/dimension_lines/test_dimension.h"

#include "interfaces/legacy.h"

QOR_TIE(TestDimension, QORIDrwDimDimension)
QOR_TIE(TestDimensionModel, QORIDrwDimDimensionMdl)

static const bool typeIsKnown = [] {
  QORFeatureCatalog::AddType("TestDimension", "DrwDimension", "");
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
  QORISpecAttrAccess_var(feature)->SetSpecObject(QORKeySetDraftCatalog::GetKeyDrwDimensionDimensionEarly(), early);
  const DimSlots slots(early);
  slots.Set(DimensionInstanceBlock.DimensionLines, lines);
  slots.Set(DimensionInstanceBlock.DimType, type);
  slots.Set(DimensionStyleBlock.RepMode, DrwDimProjectedRep);
  return {feature, early, lines, lines, lines};
}
