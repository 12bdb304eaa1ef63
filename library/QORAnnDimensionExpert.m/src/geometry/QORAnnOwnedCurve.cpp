/*
 * Swaps the held curve for another, first removing the old one from its factory.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOwnedCurve.h"

#include "host/modeler/factory.h"

void QORAnnOwnedCurve::Set(const QORPCurve_var& curve) {
  if (curve_)
    if (const QORGeoFactory_var container = curve_->GetFactory()) container->Remove(curve_);
  curve_ = curve;
}
