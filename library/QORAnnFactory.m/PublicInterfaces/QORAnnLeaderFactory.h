// Makes leaders: black lines that belong to no annotation yet. Null, and a report, when one can't be made.
#pragma once

#include "interfaces/types.h"

class QORAnnLeaderFactory {
 public:
  static QORIDrwLeader_var CreateLeader(const QORIContainer_var& container);
  static QORIDrwLeader_var CreateLeader(const QORIContainer_var& container, int anchorPoint, double x, double y,
                                        int symbolType);
  // Places of the list that hold no point are left out.
  static QORIDrwLeader_var CreateLeader(const QORIContainer_var& container, int anchorPoint,
                                        const QORListPtrQORMathPoint2D& points, int symbolType);
  // In space.
  static QORIAnn3DLeader_var Create3DLeader(const QORIContainer_var& container, int anchorPoint, double x, double y,
                                            double z, int symbolType);
};
