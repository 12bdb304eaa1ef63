// Whether a container may hold a connector to a target. A drawing that lives in the document of its own part takes only
// what a view shows, technological results and features that tell their cells themselves.
#pragma once

#include "host/part/part.h"
#include "interfaces/types.h"

struct CntrFactDocCheck {
  QORISpecObject_var feature;  // the product
  QORIContainer_var container;
  QORIView_var view;
  QORCell_var cell;
  QORISpecObject_var product;  // the target, when that is no cell
  bool autoRestore = true;     // the target has to be where the product leads now

  bool IsTargetAcceptable() const;
  // The same for temporary geometry of a feature. Takes the container of the view when there is none.
  bool CheckCreationInputs();
};
