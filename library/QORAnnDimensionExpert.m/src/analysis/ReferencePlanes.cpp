/*
 * Finds the plane in which a dimension on one or two picked elements can be measured. Read turns a
 * cell into an Element, placed by the given transformation, and GetPlane picks one of the Span
 * functions by the kinds of two such elements. GetPlaneOfEdge and GetPlaneOfFace serve a single
 * edge or face, and the first also helps out where two edges span no plane together. Several
 * functions take the view, because a plane that it sees edge-on is turned to face it. The plane
 * argument is written on S_OK and holds no result otherwise.
 */
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/ReferencePlanes.h"

#include <cmath>

#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnEdgeEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

namespace reference {

namespace {

// Compared with lengths as well as with sines and cosines between unit directions.
constexpr double tolerance = GetAnnTolerance(AnnLength);

bool IsAxis(const Element& element) { return element.kind == CylinderAxis || element.kind == ConeAxis; }
// A range test: a kind inserted between Line and Curve in the enumeration would count as an edge.
bool IsEdge(const Element& element) { return element.kind >= Line && element.kind <= Curve; }

bool IsSeenEdgeOn(const QORMathPlane& plane, const QORMathPlane& view) {
  return std::abs(plane.GetNormal() * view.GetNormal()) < tolerance;
}

// A second direction for a plane that only one direction is known of. Old drawings rely on the signs.
QORMathDirection GetCompanion(const QORMathVector& direction, bool isSteep) {
  // Level and square to the direction: (3, 4, 0) gives the direction of (-4, 3, 0), and the two
  // span a plane with its normal along z.
  if (!isSteep) return QORMathVector(-direction.y, direction.x, 0);
  // The level part of a rising direction, which makes the plane vertical: (-3, 4, 5) gives the
  // direction of (-3, 4, 0).
  if (direction.x < tolerance && direction.y >= tolerance) return QORMathVector(direction.x, direction.y, 0);
  return {};
}

HRESULT SpanPoints(const QORMathPoint& first, const QORMathPoint& second, const QORMathPlane& view,
                   QORMathPlane& plane) {
  if (first.DistanceTo(second) < tolerance) return E_FAIL;
  const QORMathDirection along = second - first;
  const QORMathPlane upright(first, along, GetCompanion(along, std::abs(second.z - first.z) >= tolerance));
  // The replacement is spanned by the line through the points and a direction square to both that
  // line and the view normal. It still holds both points and faces the view as far as their line
  // allows.
  plane = IsSeenEdgeOn(upright, view) ? QORMathPlane(first, along, Cross(view.GetNormal(), along)) : upright;
  return S_OK;
}

HRESULT SpanPointAndLine(const QORMathPoint& point, const Element& line, QORMathPlane& plane) {
  const QORMathVector way = point - line.origin;
  // The length is tested first, since a zero vector has no direction that could be compared with
  // the line.
  if (way.Norm() <= tolerance || way.IsParallel(line.direction)) return E_FAIL;
  plane = QORMathPlane(line.origin, line.direction, way);
  return S_OK;
}

// With the middle axis of the conic.
HRESULT SpanPointAndConic(const QORMathPoint& point, const Element& conic, QORMathPlane& plane) {
  const QORMathVector way = point - conic.origin, normal = conic.plane.GetNormal();
  if (way.Norm() <= tolerance) return E_FAIL;
  QORMathDirection u, v;
  conic.plane.GetDirections(u, v);
  // A point on the axis leaves the plane free to turn about it, so the conic's own second
  // direction settles the matter.
  plane = QORMathPlane(conic.origin, normal, way.IsParallel(normal) ? QORMathVector(v) : way);
  return S_OK;
}

HRESULT SpanLines(const Element& first, const Element& second, QORMathPlane& plane) {
  const QORMathVector way = second.origin - first.origin, normal = Cross(first.direction, second.direction);
  if (normal.Norm() < tolerance) {
    if (Cross(way, first.direction).Norm() < tolerance) return E_FAIL;  // the same line
    plane = QORMathPlane(first.origin, first.direction, way);
    return S_OK;
  }
  if (std::abs(way * normal) / normal.Norm() > tolerance) return E_FAIL;  // they pass each other
  // The distance from the first origin along the first line. For a line along x from (0, 0, 0) and
  // one along y from (3, -2, 0), the cross product is (0, 0, 3) and the normal (0, 0, 1), so 3
  // puts the meeting point at (3, 0, 0).
  const double toMeeting = Cross(way, second.direction) * normal / normal.SquareNorm();
  plane = QORMathPlane(first.origin + toMeeting * first.direction, first.direction, second.direction);
  return S_OK;
}

HRESULT SpanEdges(const Element& first, const Element& second, const QORMathPlane& view, QORMathPlane& plane) {
  // An edge that is no line decides alone, the first before the second. Whether the other edge
  // lies in that plane is not checked.
  if (first.kind != Line) return GetPlaneOfEdge(first, view, plane);
  if (second.kind != Line) return GetPlaneOfEdge(second, view, plane);
  const bool isSameLine = Cross(first.direction, second.direction).Norm() < tolerance &&
                          Cross(second.origin - first.origin, first.direction).Norm() < tolerance;
  return isSameLine ? GetPlaneOfEdge(first, view, plane) : SpanLines(first, second, plane);
}

HRESULT SpanAxes(const Element& first, const Element& second, const QORMathPlane& view, QORMathPlane& plane) {
  QORMathPlane common;
  if (FAILED(SpanLines(first, second, common))) return E_FAIL;
  QORMathDirection u, v;
  common.GetDirections(u, v);
  // Reversing the second direction reverses the normal, so the plane turns its front to the view
  // while its first direction stays.
  const bool isFromBehind = common.GetNormal() * view.GetNormal() < 0;
  plane = QORMathPlane(first.origin, u, isFromBehind ? -v : v);
  return S_OK;
}

}  // namespace

Element Read(const QORCell_var& cell, const QORMathTransformation& place, const QORAnnConfiguration& configuration) {
  Element element;
  if (const QORVertex_var vertex = cell) {
    element.kind = Point;
    element.origin = place * vertex->GetPoint()->GetPoint();
  } else if (const QOREdge_var edge = cell) {
    const QORAnnEdgeEval evaluated(edge, !configuration.IsEffective(SinceCanonicalEdges));
    const QORGeometry_var curve = evaluated.GetCanonicalGeometry();
    if (const QORLine_var line = curve) {
      element.kind = Line;
      element.origin = place * line->GetOrigin();
      element.direction = place * line->GetDirection();
    } else if (const QORConic_var conic = curve) {
      element.kind = Conic;
      element.plane = place * conic->GetPlane();
      element.origin = element.plane.GetOrigin();
      element.isPlanar = true;
    } else if (curve) {
      element.kind = Curve;
      // The plane is found in the curve's own frame and placed afterwards. Where none is found,
      // isPlanar is false and the plane must not be used.
      element.isPlanar = SUCCEEDED(QORAnnCurvesServices::GetSupportPlane(curve, element.plane));
      element.plane = place * element.plane;
    }
  } else if (const QORFace_var face = cell) {
    const QORAnnSurfEval surface(face, QORAnnSurfEval::Recognised, configuration);
    const QORElementarySurface_var round = surface.AsCylinderOrCone();
    if (!round) return element;
    element.kind = QORCylinder_var(round) ? CylinderAxis : ConeAxis;
    element.origin = place * round->GetAxis().GetOrigin();
    element.direction = place * round->GetAxis().GetThirdDirection();
  }
  return element;
}

HRESULT GetPlane(const Element& first, const Element& second, const QORMathPlane& view, QORMathPlane& plane) {
  if (first.kind == Nothing || second.kind == Nothing) return E_FAIL;
  // Puts the point first, so the cases below need to look for it in one position. The exchanged
  // call cannot exchange again, because its first kind is then the lower one.
  if (first.kind > second.kind && second.kind == Point) return GetPlane(second, first, view, plane);
  if (first.kind == Point) {
    if (second.kind == Point) return SpanPoints(first.origin, second.origin, view, plane);
    if (second.kind == Conic) return SpanPointAndConic(first.origin, second, plane);
    return second.kind == Curve ? E_FAIL : SpanPointAndLine(first.origin, second, plane);
  }
  if (IsEdge(first) && IsEdge(second)) return SpanEdges(first, second, view, plane);
  if (IsAxis(first) && IsAxis(second)) return SpanAxes(first, second, view, plane);
  const Element& edge = IsAxis(first) ? second : first;
  const Element& axis = IsAxis(first) ? first : second;
  // The axis goes first so that the first direction of the plane runs along it.
  return edge.kind == Line && axis.kind == CylinderAxis ? SpanLines(axis, edge, plane) : E_FAIL;
}

HRESULT GetPlaneOfEdge(const Element& edge, const QORMathPlane& view, QORMathPlane& plane) {
  if (!IsEdge(edge)) return E_FAIL;
  // S_FALSE passes a SUCCEEDED test although the plane was not written, so a caller has to compare
  // with S_OK.
  if (edge.kind == Curve && !edge.isPlanar) return S_FALSE;
  QORMathPlane own = edge.plane;
  if (edge.kind == Line)
    own = QORMathPlane(edge.origin, edge.direction, GetCompanion(edge.direction, edge.direction.z >= tolerance));
  if (IsSeenEdgeOn(own, view)) {
    // Turned about its own first direction, or else the second, until it faces the view.
    QORMathDirection u, v;
    own.GetDirections(u, v);
    // With a view along z and u along z too, their cross product vanishes and v is kept. Keeping u
    // would leave no second direction.
    const QORMathDirection kept = Cross(view.GetNormal(), u).Norm() < tolerance ? v : u;
    own = QORMathPlane(own.GetOrigin(), kept, Cross(view.GetNormal(), kept));
  }
  plane = own;
  return S_OK;
}

HRESULT GetPlaneOfFace(const QORCell_var& face, const QORMathTransformation& place, const QORMathPlane& view,
                       const QORAnnConfiguration& configuration, QORMathPlane& plane) {
  if (!QORFace_var(face)) return E_FAIL;
  const QORAnnSurfEval surface(face, QORAnnSurfEval::Recognised, configuration);
  if (const QORPlane_var flat = surface.AsPlane()) {
    plane = place * flat->GetPlane();
    return S_OK;
  }
  if (surface.AsSphere()) {
    plane = view;
    return S_OK;
  }
  const Element axis = Read(face, place, configuration);
  const QORMathVector across = Cross(view.GetNormal(), axis.direction);
  // An axis that points at the viewer fails, as no plane through it can face the view.
  if (!IsAxis(axis) || across.Norm() < tolerance) return E_FAIL;
  const QORCone_var cone = surface.AsCone();
  const QORSurLimits limits = cone ? cone->GetLimits() : surface.AsCylinder()->GetLimits();
  // On a cone V runs along the slanted side, and the cosine brings it onto the axis: V from 2 to
  // 10 gives 6 on a cylinder, but 3 on a cone with an angle of 60 degrees.
  const double middle =
      0.5 * (limits.GetLow().GetV() + limits.GetHigh().GetV()) * (cone ? std::cos(cone->GetAngle()) : 1);
  plane = QORMathPlane(axis.origin + middle * axis.direction, axis.direction, across);
  return S_OK;
}

}  // namespace reference
