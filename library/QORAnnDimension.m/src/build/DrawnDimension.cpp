/*
 * Finds the legacy element of a dimension, shows it at the scale and angle of its view, and places
 * its value. Both constructors end in handing that view to the element; the one that asks the
 * model for it skips this when there is none.
 */
#include "library/QORAnnDimension.m/LocalInterfaces/DrawnDimension.h"

#include <cmath>

#include "host/drawing/records.h"
#include "interfaces/dimension.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDftAnnotationToolBox.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"

LegacyDimension* GetDrawing(const QORIYqDimension_var& element) {
  TrivexEntity* const entity = GetTrivexEntity(element);
  return entity ? entity->AsDimension() : nullptr;
}

int DrawnDimension::GetVersionOf(QORBaseUnknown* dimension) {
  int version = 0;
  QORDrwAnnComponentServices::GetVersionNumber(dimension, version);
  return version;
}

DrawnDimension::DrawnDimension(QORBaseUnknown* dimension) : version_(GetVersionOf(dimension)), versioner_(version_) {
  const QORIDrwDimDimensionMdl_var model = dimension;
  if (model && SUCCEEDED(model->GetLegacyDimension(element_)) && element_) ShowAsInView(dimension);
}

DrawnDimension::DrawnDimension(QORBaseUnknown* dimension, const QORIYqDimension_var& element, int version)
    : version_(version), versioner_(version), element_(element) {
  ShowAsInView(dimension);
}

void DrawnDimension::ShowAsInView(QORBaseUnknown* dimension) {
  double radians = 0.0;
  QORDftAnnotationToolBox::GetViewScaleForAnnotVisu(dimension, &scale_, &radians);
  // Negated so that a scale that is no number becomes 1, too, like zero or a negative one.
  if (!(scale_ > 0.0)) scale_ = 1.0;
  element_->SetViewTransform(scale_, radians);
}

void DrawnDimension::PutValue(double along, double across) {
  // The position is still set after the reset, so the distance across isn't lost.
  if (std::abs(along) < GetDrwTolerance(DrwLength)) element_->ResetTextPosition(version_);
  element_->SetTextPosition(version_, along, across);
}
