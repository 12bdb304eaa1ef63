// One of the two values that a dimension shows: the measure in the main unit, or once more in the dual one.
//
// Both keep their data in the early object of the dimension's value, each in facets of its own. Their format,
// tolerance, texts and characters are answered by extensions of this object, which is made for each request.
#pragma once

#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimStyleParameters.h"

enum DimValueType : int { DimMainValue = 0, DimDualValue = 1 };

class QORDrwDimValueSubset : public QORImplements<> {
  QOR_CLASS(QORDrwDimValueSubset, QORBaseUnknown, QORImplementation)

 public:
  QORDrwDimValueSubset(const QORBaseUnknown_var& value, const QORUnicodeString& name);  // "Main"; any other: the dual
  static QORIDrwDimValueComponent_var Make(const QORBaseUnknown_var& value, DimValueType type);

  // The early object of the value, with a facet selected: "DimValComp" and "DimTol" mean those of this value, any other
  // name that very one. Null: the selection stays.
  QORIEarlySpec_var GetFeature(const char* facet) const;
  DimValueType GetValueType() const { return _ValueType; }
  QORIDrwDimDimension_var GetDimension() const { return _BaseFeature->GetOwnerFeature(); }  // null: it belongs to none

  DimSlots GetComponent() const { return DimSlots(_BaseFeature, GetFacet("DimValComp")); }
  DimSlots GetTolerance() const { return DimSlots(_BaseFeature, GetFacet("DimTol")); }
  DimSlots GetStyle() const { return DimSlots(_BaseFeature); }  // what both values share

 private:
  const char* GetFacet(const char* name) const;

  DimValueType _ValueType;
  QORIEarlySpec_var _BaseFeature;
};
