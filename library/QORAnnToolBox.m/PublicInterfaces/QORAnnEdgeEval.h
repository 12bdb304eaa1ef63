// What an edge is: a line, a circle, an ellipse or a free-form curve, also where the part's data don't say so.
#pragma once

#include "host/modeler/topology.h"
#include "host/standard/enums.h"

class QORAnnEdgeEval {
 public:
  // A spline that runs along a line, circle or ellipse counts as one, unless its own curve is to be kept.
  explicit QORAnnEdgeEval(const QOREdge_var& edge, unsigned char keepCurve = 0);
  QORAnnEdgeEval(const QORAnnEdgeEval&) = delete;
  QORAnnEdgeEval& operator=(const QORAnnEdgeEval&) = delete;
  ~QORAnnEdgeEval();

  QORAnnEdgeType GetEdgeType() const { return type_; }
  // The curve as that kind; null for etUndef. It may stand in the part's container for as long as this object lives:
  // copy what is needed longer.
  QORGeometry_var GetCanonicalGeometry() const { return geometry_; }

 private:
  QORGeometry_var geometry_;
  QORAnnEdgeType type_ = etUndef;
  bool ownsGeometry_ = false;
};
