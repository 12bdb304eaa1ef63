#pragma once

#include "interfaces/legacy.h"

// Copies a legacy element (text, dimension or dimension system) into another legacy container.
class QOREYqTextNewDuplicate : public QORImplements<QORINewDuplicate> {
  QOR_CLASS(QOREYqTextNewDuplicate, QORINewDuplicate, QORInterfaceExtension, "QOR_98_1", "QOR_98_2", "QOR_98_3")

 public:
  QORListValQORBaseUnknown_var* Duplicate(QORBaseUnknown_var targetContainer, int unused) override;
};

// Tells that a legacy element is a dimension system.
class Extension_YqDimensionSystem : public QORImplements<QORIYqDimensionSystem> {
  QOR_CLASS(Extension_YqDimensionSystem, QORIYqDimensionSystem, QORInterfaceExtension, "QOR_98_3")
};
