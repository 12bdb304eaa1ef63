/*
 * Presents the main or the dual value of a dimension as an object of its own, on top of a feature
 * that holds both. The type, fixed at construction, decides which facet of that feature is meant.
 * GetFeature translates the general facet name and selects it, and the component extension hands
 * out text, tolerance and format interfaces of the same object.
 */
#include "library/QORAnnDimensionSubset.m/PublicInterfaces/QORDrwDimValueSubset.h"

#include <string_view>

#include "host/runtime/error.h"
#include "host/standard/enums.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionSubset.m/LocalInterfaces/StoredDimFormats.h"

class QORDrwDimValueComponent : public QORImplements<QORIDrwDimValueComponent> {
  QOR_CLASS(QORDrwDimValueComponent, QORIDrwDimValueComponent, QORInterfaceExtension, "QORDrwDimValueSubset")

 public:
  QORIDrwDimDressUp_var GetDressUp() override { return GetImpl(); }
  QORIDrwDimText_var GetText() override { return GetImpl(); }
  QORIDrwDimTolerance_var GetTolerance() override { return GetImpl(); }
  QORIDrwDimFormat_var GetFormat(int kind) override;
};
QOR_BOA(QORDrwDimValueComponent, QORIDrwDimValueComponent)

// Extensions name the type before there is a value.
[[maybe_unused]] static QORMetaClass* const valueType = QORDrwDimValueSubset::MetaObject();

QORDrwDimValueSubset::QORDrwDimValueSubset(const QORBaseUnknown_var& value, const QORUnicodeString& name)
    : _ValueType(name == "Main" ? DimMainValue : DimDualValue), _BaseFeature(value) {
  // The value has to answer the interface of the base feature, as GetFeature uses it without a
  // check.
  ANN_CHECK(_BaseFeature);
}

QORIDrwDimValueComponent_var QORDrwDimValueSubset::Make(const QORBaseUnknown_var& value, DimValueType type) {
  const char* name = type == DimMainValue ? "Main" : "Dual";
  return QORVar<QORDrwDimValueSubset>::Adopt(new QORDrwDimValueSubset(value, name));
}

const char* QORDrwDimValueSubset::GetFacet(const char* name) const {
  const std::string_view wanted = name;
  const bool isMain = _ValueType == DimMainValue;
  // Just these two facets exist once for each value: "DimTol" becomes "DimTolDual" for a dual one.
  // Other names are returned as the caller's own pointer, so they live no longer than the
  // argument.
  if (wanted == "DimValComp") return isMain ? "DimValCompMain" : "DimValCompDual";
  if (wanted == "DimTol") return isMain ? "DimTolMain" : "DimTolDual";
  return name;
}

QORIEarlySpec_var QORDrwDimValueSubset::GetFeature(const char* facet) const {
  // The selection is made on the base feature itself and isn't undone here. With a null facet, the
  // caller gets the feature with whatever was selected last.
  if (facet) _BaseFeature->SelectFacet(GetFacet(facet));
  return _BaseFeature;
}

QORIDrwDimFormat_var QORDrwDimValueComponent::GetFormat(int kind) {
  constexpr int OfValue = 1;
  if (kind == OfValue) return GetImpl();
  const auto* subset = QORExtensionOf<QORDrwDimValueSubset>(this);
  const QORIDrwDimDimension_var dimension = subset->GetDimension();
  // Only a chamfer has a second value to format; for other dimensions, or without one, the answer
  // is null.
  if (!dimension || dimension->GetDimensionType() != DrwDimChamfer) return nullptr;
  return QORVar<QORDrwDimSecondaryValueSubset>::Adopt(
      new QORDrwDimSecondaryValueSubset(subset->GetFeature(nullptr), subset->GetValueType()));
}
