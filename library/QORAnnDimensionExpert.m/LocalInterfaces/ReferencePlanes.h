// The rules by which elements of parts give the plane of their true size.
#pragma once

#include "host/math/math3d.h"
#include "host/modeler/topology.h"

class QORAnnConfiguration;

namespace reference {

enum Kind { Nothing, Point, Line, Conic, Curve, CylinderAxis, ConeAxis };

// What counts of a cell, where its part stands.
struct Element {
  Kind kind = Nothing;
  QORMathPoint origin;         // the vertex, a point of the line or axis, or the centre
  QORMathDirection direction;  // of the line or axis
  QORMathPlane plane;          // that the curve lies in
  bool isPlanar = false;       // a free-form curve may lie in none
};
Element Read(const QORCell_var& cell, const QORMathTransformation& place, const QORAnnConfiguration& configuration);

HRESULT GetPlane(const Element& first, const Element& second, const QORMathPlane& view, QORMathPlane& plane);
HRESULT GetPlaneOfEdge(const Element& edge, const QORMathPlane& view, QORMathPlane& plane);
HRESULT GetPlaneOfFace(const QORCell_var& face, const QORMathTransformation& place, const QORMathPlane& view,
                       const QORAnnConfiguration& configuration, QORMathPlane& plane);

}  // namespace reference
