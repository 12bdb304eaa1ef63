// Makes leaders: black lines that belong to no annotation yet. Null, and a report, when one can't be made.
//
// The anchor point is where the line leaves the text. Each kind of frame has a list of its own, and the number counts
// in that: a text without a frame has 1 on its left and 2 on its right, a box 8 points from its upper left corner on,
// row by row, a circle 8 from its left clockwise. Any other number means the point nearest to the leader's end.
// QORIDftElementWithLeader::GetAnchorPoints tells where they are.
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
