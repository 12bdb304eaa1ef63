/*
 * Turns a thickness in millimetres into a pen number, by the element's standard if that can
 * answer, else by the nearest of the pen thicknesses stored at construction.
 */
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwDimThicknessConverter.h"

#include <cmath>

#include "host/drawing/records.h"
#include "host/drawing/visualization.h"
#include "host/standard/services.h"
#include "interfaces/standard.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORTextBasicServices.h"

QORDrwDimThicknessConverter::QORDrwDimThicknessConverter(const QORBaseUnknown_var& element,
                                                         const QORVizDisplayContext* context, const float* table)
    : standard_(QORTextBasicServices::GetStandard(element)) {
  int type = 0;
  // A standard without a readable thickness node is dropped, which sends ConvertThickness straight
  // to the stored values.
  if (standard_ && FAILED(standard_->GetParameterType(QORDftStdPersistence::QORDftStdNodeThickness, &type, nullptr)))
    standard_ = nullptr;
  for (int pen = 1; pen <= PenCount; ++pen)
    millimetres_[pen - 1] = table     ? table[pen - 1]
                            : context ? context->GetThicknessInMM(pen)
                                      : QORGetMMThickness(pen, 1);
}

int QORDrwDimThicknessConverter::ConvertThickness(float millimetres) const {
  int pen = 0;
  if (standard_ && SUCCEEDED(standard_->GetThicknessIndex(millimetres, &pen))) return pen;
  float best = GetDrwTolerance(DrwInfinity);
  int nearest = 0;
  for (int i = 0; i < PenCount; ++i) {
    const float distance = std::abs(millimetres - millimetres_[i]);
    // Only a strictly smaller distance replaces the best, so the lower pen wins a tie. If no pen
    // is near enough, the result stays 0.
    if (distance >= best) continue;
    best = distance;
    nearest = i + 1;
  }
  return nearest;
}
