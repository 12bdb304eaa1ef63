// Commands that change or update much of a drawing, and the steps that this belongs to.
#pragma once

#include <memory>

#include "host/features/document.h"
#include "host/features/undo.h"

// For what would be undone in part with earlier steps. While one lives, a step of its own if earlier ones have changed
// something in the container, also undone ones. Else it just stays, as the start of a new drawing does.
class QORLaterStep {
 public:
  explicit QORLaterStep(const QORIContainer_var& container);
  QORLaterStep(const QORLaterStep&) = delete;
  ~QORLaterStep();

 private:
  const bool isStep_;
};

// While one lives, a step that has begun and changed nothing yet waits: what an update finds out belongs to the one
// before, and a command that changes nothing itself leaves no step.
class QORFormerStep {
 public:
  QORFormerStep();
  QORFormerStep(const QORFormerStep&) = delete;
  ~QORFormerStep();

 private:
  std::unique_ptr<QORSpecTransaction> waiting_;
};
