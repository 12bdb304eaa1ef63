// What the steps of a build read of their dimension, and what it keeps of its last computation.
#pragma once

#include "host/drawing/constraints.h"
#include "host/drawing/records.h"
#include "host/drawing/view.h"
#include "library/QORAnnDimension.m/LocalInterfaces/DimensionAccess.h"
#include "library/QORAnnDimension.m/LocalInterfaces/QORDrwDimDimensionMdl.h"
#include "library/QORAnnDimension.m/LocalInterfaces/ShownValue.h"
#include "library/QORAnnDimension.m/LocalInterfaces/StoredPoints.h"
#include "library/QORAnnDimension.m/PublicInterfaces/DimensionKinds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"

// Collects the interfaces and stored settings of one dimension when it is constructed, so that
// callers needn't look them up again. When the model yields no dimension, the constructor stops
// early and the rest keeps its defaults. So AreThere has to be asked first: GetValue, SetValue and
// GetView call through their pointers without a check. The settings are as they were at
// construction, while the value and the modes are read at each call.
struct DimensionParts {
  explicit DimensionParts(QORDrwDimDimensionMdl& model)
      : model(model), dimension(model.GetImpl()), annotation(model.GetImpl()), properties(model.GetImpl()) {
    if (!dimension) return;
    const DimSlots slots = GetDimensionSlots(&model);
    const QORISpecObject_var lines = slots.Get(DimensionInstanceBlock.DimensionLines);
    line = lines;
    extension = lines;
    value = slots.Get(DimensionInstanceBlock.DimensionValue);
    lineSlots = DimSlots(QORGetEarlySpec(lines));
    isCumulated = slots.HasFacet(DimCumulateBlock.ZeroDisplay.facet);
    const DimFacetSlots own(slots, DimensionInstanceBlock.DimType.facet);
    own.Read(DimensionInstanceBlock.DimType, type);
    // The type is tested first, so the slot is read for a diameter only, and the flag stays false
    // for other types.
    hasOneSymbol = type == DrwDimDiameter && own.Get(DimensionInstanceBlock.DiameterOneSymbol);
    const DimFacetSlots style(slots, DimensionStyleBlock.Version.facet);
    // Without the style facet the dimension counts as version 1, the same as the member's default.
    version = style ? style.Get(DimensionStyleBlock.Version) : 1;
    hasNullFlag = style.Get(DimensionStyleBlock.DimensionNullFlag);
    isHalf = AnnDimKindHas(type, AnnKindStaysHalf) && style.Get(DimensionStyleBlock.SymmetryMode) == 1;
    strength = model.GetCreationType();
  }
  bool AreThere() const { return line && extension && value && annotation && properties; }
  QORAnnConfiguration GetConfiguration() const { return QORAnnConfiguration(version, 0, hasNullFlag); }
  double GetValue() const {
    double stored = 0;
    // The decimal stored with the dimension line takes precedence; the value object is asked only
    // when that can't be read.
    return ReadValue(stored) ? stored : value->GetValue();
  }
  void SetValue(double now) const {
    double stored = 0;
    // The comparison is exact. With 25.0 stored, setting 25.0 only publishes the shown value,
    // whereas 25.001, or nothing stored, goes through the value object.
    if (!ReadValue(stored) || stored != now)
      value->SetValue(now);
    else
      PublishShownValue(dimension);  // older drawings have another number in the parameter, and a chamfer has two
  }
  DimensionModes GetModes() const { return DimensionModes(&model); }
  // Measured as it is in space, and not as the view shows it.
  bool IsTrueSize() const { return GetModes().measuring == DrwDimTrueDimMeasure; }
  StoredPoints GetPoints() const { return {line, extension}; }
  const QORIView_var& GetView() const {
    // Only a view that was found is kept: after a null result, the next call asks the dimension
    // again.
    if (!view) view = dimension->GetView();
    return view;
  }
  bool IsOfPart() const { return GetView() && GetView()->GetGenerationData(); }  // the view shows one

  // Held by reference, so the model must outlive this object.
  QORDrwDimDimensionMdl& model;
  QORIDrwDimDimension_var dimension;
  QORIDrwAnnotation_var annotation;
  QORIProperty_var properties;
  QORIDrwDimDimensionLine_var line;
  QORIDrwDimExtensionLine_var extension;
  QORIDrwDimValue_var value;
  DimSlots lineSlots{nullptr};
  QORDrwDimType type = DrwDimNoType;
  int version = 1, strength = DimStrengthNoGeom;
  bool hasNullFlag = false, hasOneSymbol = false, isHalf = false, isCumulated = false;

 private:
  bool ReadValue(double& stored) const {
    return DimFacetSlots(lineSlots, DimMathBlock.DecimalValue.facet).Read(DimMathBlock.DecimalValue, stored);
  }

  mutable QORIView_var view;
};

// How the line is placed beside its elements.
struct Positioning {
  int mode = DimPosNone, domain = DimPosDomain2;
  double shift = 0;
};
