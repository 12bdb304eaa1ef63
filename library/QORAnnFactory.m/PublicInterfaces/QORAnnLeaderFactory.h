// Makes leaders. A new one belongs to no annotation yet.
#pragma once

#include "interfaces/types.h"

class QORAnnLeaderFactory {
 public:
  // A leader in space that starts at the point; null when it can't be made.
  static QORIAnn3DLeader_var Create3DLeader(QORIContainer_var container, int anchorPoint, double x, double y, double z,
                                            int symbolType);
};
