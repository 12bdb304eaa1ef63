// An element that a dimension is to measure, and where it counts as picked.
#pragma once

#include <memory>

#include "host/sketch/elements.h"
#include "interfaces/connector.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"

struct PickedElement {
  QORBaseUnknown_var element;
  QORMathPoint2D pick;
  QORAnnInfo info = AnnPickElement;

  bool IsDrawn() const { return QORI2DWFGeometry_var(element) || QORI2DPointOnCurve_var(element); }
  bool IsShownOfPart() const { return !IsDrawn() && !QORIDrwConnector_var(element); }

  std::unique_ptr<QORAnnSelection> Select(const QORIView_var& view, const QORAnnConfiguration& configuration) const {
    if (IsDrawn()) return std::make_unique<QORAnnSelection>(view, element, nullptr, &pick, info, configuration);
    if (const QORIDrwConnector_var connector = element) return std::make_unique<QORAnnSelection>(connector, pick, info);
    return std::make_unique<QORAnn3D2DSelection>(view, element, nullptr, &pick, info, configuration);
  }
};
