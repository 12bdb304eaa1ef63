/*
 * Describes a face, edge or vertex by one point and one direction, either from its inside or near
 * a given point, so that it can be told from others by position. Both ways of doing so branch on
 * the cell's dimension and write the place only when they succeed. The distance and label queries
 * stand on their own, and no state is kept between calls.
 */
#include "host/modeler/places.h"

#include <BOPTools_AlgoTools3D.hxx>
#include <BRepAdaptor_Curve.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <GeomAPI_ProjectPointOnSurf.hxx>
#include <IntTools_Context.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>

#include "host/modeler/shape.h"

using kernel::Guard;

bool QORCellPlace::Find(const QORCell_var& cell, QORCellPlace& place) {
  return Guard("GetPlace", [&] {
    const TopoDS_Shape shape = kernel::ShapeOf(*cell);
    gp_Pnt point;
    gp_Vec direction(1, 0, 0);
    if (cell->GetDimension() == 2) {
      const TopoDS_Face face = TopoDS::Face(shape);
      gp_Pnt2d inside;
      // The call answers an error code, so anything but 0 means that no inside point was found.
      if (BOPTools_AlgoTools3D::PointInFace(face, point, inside, new IntTools_Context)) return false;
      direction = kernel::GetNormal(face, inside.X(), inside.Y());
    } else if (cell->GetDimension() == 1) {
      const BRepAdaptor_Curve curve(TopoDS::Edge(shape));
      // Halfway by parameter, not by length: limits of 2 and 6 give the point at 4.
      curve.D1((curve.FirstParameter() + curve.LastParameter()) / 2, point, direction);
    } else {
      point = BRep_Tool::Pnt(TopoDS::Vertex(shape));
    }
    place = {kernel::Point(point), QORMathVector(direction.X(), direction.Y(), direction.Z())};
    return true;
  });
}

bool QORCellPlace::FindNear(const QORMathPoint& point, const QORCell_var& cell, QORCellPlace& place) {
  return Guard("GetPlace", [&] {
    const TopoDS_Shape shape = kernel::ShapeOf(*cell);
    gp_Pnt foot;
    gp_Vec direction(1, 0, 0);
    if (cell->GetDimension() == 2) {
      const TopoDS_Face face = TopoDS::Face(shape);
      // The whole surface is searched, not just what the face's borders enclose, so the foot may
      // lie outside the face.
      const GeomAPI_ProjectPointOnSurf feet(kernel::Pnt(point), BRep_Tool::Surface(face));
      if (!feet.NbPoints()) return false;
      double u, v;
      feet.LowerDistanceParameters(u, v);
      foot = feet.NearestPoint();
      direction = kernel::GetNormal(face, u, v);
    } else if (cell->GetDimension() == 1) {
      double low, high;
      const Handle(Geom_Curve) curve = BRep_Tool::Curve(TopoDS::Edge(shape), low, high);
      // The limits aren't passed on: on a straight edge from 0 to 10, a point beside 15 has its
      // foot at 15, beyond the end.
      const GeomAPI_ProjectPointOnCurve feet(kernel::Pnt(point), curve);
      if (!feet.NbPoints()) return false;
      curve->D1(feet.LowerDistanceParameter(), foot, direction);
    } else {
      foot = BRep_Tool::Pnt(TopoDS::Vertex(shape));
    }
    place = {kernel::Point(foot), QORMathVector(direction.X(), direction.Y(), direction.Z())};
    return true;
  });
}

double QORCellPlace::GetDistance(const QORMathPoint& point, const QORCell_var& cell) {
  return Guard("GetDistance", [&] {
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(kernel::Pnt(point));
    // Measured to the cell within its borders, unlike the foot above: a point on that edge's line
    // at 15 is 5 away.
    return BRepExtrema_DistShapeShape(vertex, kernel::ShapeOf(*cell)).Value();
  });
}

std::string QORCellPlace::GetLabelAlong(const QORMathLine& sight, const QORCell_var& cell) {
  // The cell's own label stands until the lookup has answered.
  std::string label = cell->GetLabel();
  const QORMathDirection way = sight.GetDirection();
  Guard("GetLabelAlong", [&] {
    label = cell->GetTopology()->GetLabelAlong(cell->GetDimension(), cell->GetIndex(),
                                               gp_Lin(kernel::Pnt(sight.GetOrigin()), gp_Dir(way.x, way.y, way.z)));
    return true;
  });
  return label;
}
