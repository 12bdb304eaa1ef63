// Extension lines that bend outwards to make room for a value that is longer than its stretch of the dimension line.
#pragma once

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/SystemMember.h"

// Lengths are millimetres on paper.
struct MemberFunnel {
  enum Side { FirstLine = 0, SecondLine, BothLines };  // as drawings store them
  enum Mode { Outwards = 0, Inwards };

  Side side = BothLines;
  double width = 0.0;
  double height = 0.0;  // of the bent part, below the dimension line
};

// False: the lines can't have one, as long as they are interrupted. A funnel that stands right is left alone.
bool SetFunnel(const QORIDrwDimDimension_var& member, const MemberFunnel& funnel);
void RemoveFunnel(const QORIDrwDimDimension_var& member);
