// The layout of each kind of dimension system.
#pragma once

#include "library/QORAnnDimensionSystem.m/LocalInterfaces/QORDrwSystemEngine.h"

// End to end on one line. A new member splits the one that it lies in, and the neighbour of a removed one takes over
// its stretch.
class QORDrwChainedSystemEngine : public QORDrwSystemEngine {
 public:
  QORDrwChainedSystemEngine(const SystemMembers& members, const SystemLayout& layout)
      : QORDrwSystemEngine(DimSystemChained, members, layout) {}
};

// From a common origin, one line above the other. A line that is too short for its value may get a funnel.
class QORDrwStackedSystemEngine : public QORDrwSystemEngine {
 public:
  QORDrwStackedSystemEngine(const SystemMembers& members, const SystemLayout& layout)
      : QORDrwSystemEngine(DimSystemStacked, members, layout) {}
};

// From a common origin, all on one line.
class QORDrwCumulatedSystemEngine : public QORDrwSystemEngine {
 public:
  QORDrwCumulatedSystemEngine(const SystemMembers& members, const SystemLayout& layout)
      : QORDrwSystemEngine(DimSystemCumulated, members, layout) {}
};

// One line above the other, on one side.
class QORDrwSymmetricSystemEngine : public QORDrwSystemEngine {
 public:
  QORDrwSymmetricSystemEngine(const SystemMembers& members, const SystemLayout& layout)
      : QORDrwSystemEngine(DimSystemSymmetric, members, layout) {}
};
