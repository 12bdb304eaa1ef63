// Annotations in a view whose axes were laid anew, in the same plane or so that it looks at the part from behind: what
// is tied to the part, and what points at it, stays at its place of the part. Texts stay readable.
#pragma once

#include <vector>

#include "host/drawing/annotation_parts.h"
#include "host/drawing/view.h"
#include "host/math/math3d.h"

class QORTurnedAnnotations {
 public:
  // Carries the annotations of the view over, while its items still show the part as it was.
  QORTurnedAnnotations(const QORIView_var& view, const QORMathPlane& before, const QORMathPlane& now);
  // Ties them again, each at its place, to what the view shows there now.
  void TieAgain();

 private:
  struct Tie {
    QORIDrwAssociativePosition_var position;
    QORMathPoint2D point;
  };
  struct Box;

  void Carry(const QORISpecObject_var& annotation);
  void CarryLeaders(const QORISpecObject_var& owner, const Box& text);
  void CarryTie(const QORIDrwAssociativePosition_var& position, const QORMathPoint2D& point);
  QORMathPoint2D Turn(const QORMathPoint2D& point) const;
  QORMathVector2D Turn(const QORMathVector2D& vector) const;

  QORIView_var view_;
  QORMathPlane before_, now_;
  std::vector<Tie> ties_;
};
