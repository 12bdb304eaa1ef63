// The part of a dimension that sets its tolerances: on the main and the dual value at once.
//
// Display modes are 0 and 1. Mode 3 for both sets the main value alone; any other mode is refused, and nothing changes.
#pragma once

#include "interfaces/dimension.h"

class QORDrwDimension : public QORImplements<QORIDrwDimDimension> {
 public:
  void SetAlphanumericTolerance(QORUnicodeString first, QORUnicodeString second, int mainMode, int dualMode) override;
  void SetNumericalTolerance(double upper, double lower, int mainMode, int dualMode) override;
  void UpdateValueComponents() override;
  int HasDualTolerance() override;  // 1: the dual value has a limit

 private:
  template <class Write>
  void SetTolerance(int type, int mainMode, int dualMode, Write write);
};
