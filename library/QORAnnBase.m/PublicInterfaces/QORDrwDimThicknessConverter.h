// From a line thickness in millimetres to the number of the nearest pen, 1 to 63.
#pragma once

#include "interfaces/types.h"

struct QORVizDisplayContext;

class QORDrwDimThicknessConverter {
 public:
  // The pens are those of the element's drafting standard, else of the table of 63 thicknesses, else of the display
  // context, else of the platform.
  explicit QORDrwDimThicknessConverter(const QORBaseUnknown_var& element = nullptr,
                                       const QORVizDisplayContext* context = nullptr, const float* table = nullptr);
  void RefreshDatas(const QORBaseUnknown_var& element, const QORVizDisplayContext* context) {
    *this = QORDrwDimThicknessConverter(element, context);
  }

  int ConvertThickness(float millimetres) const;  // 0: none is near; the lower number of two equally near ones

 private:
  static constexpr int PenCount = 63;
  QORIDftStandard_var standard_;  // null unless it defines thicknesses
  float millimetres_[PenCount];
};
