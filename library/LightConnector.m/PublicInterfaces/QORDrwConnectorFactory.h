// Makes connectors.
#pragma once

#include "host/runtime/object.h"

class IDMCurve2D;
class QORIContainer;
using QORIContainer_var = QORVar<QORIContainer>;
class QORIView;

class QORDrwConnectorFactory {
 public:
  // On a line or circle of the view, which the connector keeps as numbers. A connector that comes with a failure holds
  // none: the caller deletes it.
  static HRESULT CreateDrwConnector(const QORIContainer_var& container, QORIView* view, IDMCurve2D* curve,
                                    IUnknown** connector);
};
