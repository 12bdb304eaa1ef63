// Rims: the edges in which a cylinder ends on another round face. The kernel keeps them as splines through points of
// both faces, good for drawing. A short piece of one tells little of the circle that it shows along the axis of its
// cylinder: that circle comes from the cylinder itself.
#pragma once

#include <Geom_BSplineCurve.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Cylinder.hxx>

#include "host/modeler/curves.h"

namespace kernel {

// The same spline, with the cylinders that it runs on. These go along wherever it is copied and moved to. To the kernel
// it is a spline like any other.
class RimSpline : public Geom_BSplineCurve {
 public:
  RimSpline(const Geom_BSplineCurve& spline, std::vector<gp_Cylinder> cylinders);

  const std::vector<gp_Cylinder>& GetCylinders() const { return cylinders_; }
  void Transform(const gp_Trsf& motion) override;
  Handle(Geom_Geometry) Copy() const override;

 private:
  std::vector<gp_Cylinder> cylinders_;
};

// Lets the rims of a new shape know their cylinders.
void FindRims(const TopoDS_Shape& shape);

// Those that all pieces of a rim run on.
std::vector<gp_Cylinder> GetSharedCylinders(const std::vector<Piece>& pieces);

// What the curve shows on the plane, as an arc of the cylinder that is seen along its axis. No curve: there is none.
FlatStretch ShowArc(const Geom_Curve& curve, const FlatStretch& seen, const gp_Ax3& plane);

// What it shows there when that is no arc. It is still known as a rim, so that nobody takes a short piece of it for an
// arc with a centre of its own. Null: the curve is no rim.
Handle(Geom_Curve) ShowRim(const Geom_Curve& curve, const FlatStretch& seen, const gp_Ax3& plane);

}  // namespace kernel
