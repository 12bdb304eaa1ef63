// One part in two documents: the left hand of a right-hand part, or its next revision where only names have changed.
#pragma once

#include <optional>

#include "host/part/brep_access.h"

// Where both have the same shape, each cell lies at the same place of that, whatever it is called there. So whoever
// measures one finds the very same in the other part.
struct QORSamePart {
  // The tools of both. None: the shapes differ.
  static std::optional<QORSamePart> Find(const QORFeature& tool, const QORFeature& other);
  // From the revision to the part that the access leads into.
  static std::optional<QORSamePart> FindFrom(QORDocument& revision, const QORIBRepAccess_var& access);

  // From the one to the other, and back. Null: it can't be told from others.
  QORCell_var Carry(const QORCell_var& cell) const;
  QORCell_var CarryBack(const QORCell_var& cell) const;

  QORBody_var body, other;
  QORMathTransformation motion;  // that makes the one the other
};
