// A bracket with dimensions, drawn as an application does it: it tells what was picked, and where a dimension shall
// stand.
#pragma once

#include <utility>
#include <vector>

#include "host/drawing/view.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"

class Bracket {
 public:
  explicit Bracket(const QORISheet_var& sheet);
  HRESULT MoveUpperEdge(double height) const;
  bool Print() const;  // its dimensions; false: one could not be made

 private:
  struct Pick {
    QORISpecObject_var element;
    QORMathPoint2D point;
    QORAnnInfo meant = AnnPickElement;
  };
  QORISpecObject_var Line(QORMathPoint2D start, QORMathPoint2D end) const;
  QORISpecObject_var Circle(QORMathPoint2D centre, double radius) const;
  void Measure(const char* name, QORDrwDimType kind, const std::vector<Pick>& picks, QORMathPoint2D place);

  const QORIView_var view_;
  const QORISpecObject_var bottom_, left_, top_, slope_;
  std::vector<std::pair<const char*, QORIDrwDimDimension_var>> dimensions_;
};
