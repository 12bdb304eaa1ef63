// What changes much of a drawing at once, and would be undone in part with earlier steps.
#pragma once

#include "host/features/document.h"

// While one lives, a step of its own if earlier ones have changed something in the container, also undone ones. Else it
// just stays, as the start of a new drawing does.
class QORLaterStep {
 public:
  explicit QORLaterStep(const QORIContainer_var& container);
  QORLaterStep(const QORLaterStep&) = delete;
  ~QORLaterStep();

 private:
  const bool isStep_;
};
