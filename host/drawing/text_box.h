// Where the text of an annotation is drawn, or the value of a dimension.
#pragma once

#include <optional>

#include "host/math/math2d.h"
#include "interfaces/annotation.h"

struct QORTextBox {
  explicit QORTextBox(const QORIDrwAnnotationComponent_var& annotation) {
    QORMathPoint2D lowerLeft, lowerRight, upperLeft, upperRight;
    annotation->GetTextBox(lowerLeft, lowerRight, upperLeft, upperRight);
    middle = lowerLeft + (upperRight - lowerLeft) / 2;
    right = (lowerRight - lowerLeft) / 2;
    up = (upperLeft - lowerLeft) / 2;
  }
  bool IsDrawn() const { return right.Norm() > 0; }

  QORMathPoint2D middle;
  QORMathVector2D right, up;  // from there to its sides
};

// None: it isn't drawn, or has no text.
inline std::optional<QORMathPoint2D> QORFindMiddleOfText(const QORIDrwAnnotationComponent_var& annotation) {
  if (!annotation) return {};
  const QORTextBox box(annotation);
  return box.IsDrawn() ? std::optional(box.middle) : std::nullopt;
}
