/*
 * Builds a dimension in a test scene out of a feature and its early objects, and gathers finished
 * dimensions under a system. Make creates the objects first, then hangs the early one on the
 * feature and the lines and the value on the early one, so that each is reached from the feature.
 * What it returns are several views of these same objects, not copies, so a test may write through
 * one and read through another. PutIntoSystem works on features that Make has already completed.
 */
#include "tests/dimension_lines/bare_dimension.h"

#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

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
  // The one lines object serves as lines, dimension line and extension line. A member is null
  // where the chosen type lacks that interface.
  return {feature, early, lines, lines, lines, value};
}

void PutIntoSystem(const Scene& scene, QORDrwDimSystemType type, const QORListValQORBaseUnknown_var& dimensions) {
  const QORISpecObject_var system = scene.Add("DrwDimSystem");
  QORIDrwDimSystemMdl_var(system)->SetSystemType(type);
  // The order of the list matters: the first dimension is the one that later members measure
  // along.
  for (const QORISpecObject_var dimension : dimensions)
    dimension->ChangeFather("DimensionList", system, "DimensionList");
}
