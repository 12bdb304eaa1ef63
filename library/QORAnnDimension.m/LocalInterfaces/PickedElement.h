// An element that a dimension is to measure, and where it counts as picked.
#pragma once

#include <memory>
#include <vector>

#include "host/drawing/axis_lines.h"
#include "host/drawing/elements_2d.h"
#include "host/features/path_object.h"
#include "interfaces/connector.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"

struct PickedElement {
  QORBaseUnknown_var element;
  QORMathPoint2D pick;
  QORAnnInfo info = AnnPickElement;

  // Somewhere on the element, but not in its middle, where either end could be meant.
  static PickedElement On(const QORBaseUnknown_var& element) {
    constexpr double share = 0.3;
    QORMathPoint2D point;
    double start = 0, end = 0;
    if (const IDMPoint2D_var place = element) {
      place->GetPointData(&point.x);
    } else if (const IDMCurve2D_var curve = element; curve && SUCCEEDED(curve->GetParamExtents(&start, &end))) {
      double param = start + share * (end - start);
      curve->GetPointAtParam(1, &param, &point.x);
    }
    return {element, point};
  }

  bool IsDrawn() const {
    const QORBaseUnknown_var drawn = QORGetEndOfPath(element);
    return QORI2DWFGeometry_var(drawn) || QORI2DPointOnCurve_var(drawn) || QORIsAxisOrCentreLine(drawn);
  }
  bool IsShownOfPart() const { return !IsDrawn() && !QORIDrwConnector_var(element); }

  std::unique_ptr<QORAnnSelection> Select(const QORIView_var& view, const QORAnnConfiguration& configuration) const {
    if (IsDrawn()) return std::make_unique<QORAnnSelection>(view, element, nullptr, &pick, info, configuration);
    if (const QORIDrwConnector_var connector = element) return std::make_unique<QORAnnSelection>(connector, pick, info);
    return std::make_unique<QORAnn3D2DSelection>(view, element, nullptr, &pick, info, configuration);
  }
};

// The selections of several such elements, as the experts take them. They live as long as this.
class PickedSelections {
 public:
  PickedSelections(const std::vector<PickedElement>& picked, const QORIView_var& view,
                   const QORAnnConfiguration& configuration) {
    for (const PickedElement& element : picked) {
      selections_.push_back(element.Select(view, configuration));
      list_.Append(selections_.back().get());
    }
  }
  const QORListPtrQORAnnSelection& GetList() const { return list_; }

 private:
  std::vector<std::unique_ptr<QORAnnSelection>> selections_;
  QORListPtrQORAnnSelection list_;
};
