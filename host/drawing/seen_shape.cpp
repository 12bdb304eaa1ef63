/*
 * Reduces whatever an annotation can refer to, in the view or in space, to one flat shape in the
 * coordinates of the view: a point, line, circle or other curve, where possible with its ends and
 * seen length. An element is first resolved to what it stands for; curves of the view are then
 * read directly, while cells and geometry of a part go through a projector set up for that view.
 * An empty shape means that nothing usable is seen. For a bevel, the line is also lengthened to
 * the neighbouring sides of its profile, which are found through the names of the faces.
 */
#include "host/drawing/seen_shape.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <memory>
#include <set>
#include <sstream>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/items.h"
#include "host/drawing/view.h"
#include "host/features/fields.h"
#include "host/features/path_object.h"
#include "host/modeler/cell_name.h"
#include "host/modeler/topology.h"
#include "host/part/brep_access.h"
#include "host/part/edited_profile.h"
#include "interfaces/connector.h"

namespace {

// Mostly a distance in the view; QORSeeBevel also measures with it how far the length of a
// projected unit normal is from 1.
const double Tolerance = QORGetDefaultTolerance().length;

QORSeenShape PointAt(const QORMathPoint2D& place) {
  QORSeenShape shape;
  shape.kind = QORSeenShape::Point;
  shape.place = place;
  return shape;
}

// The place is just some point of the line. It has no ends until SetEnds gives it some, and those
// from planes and axes stay that way.
QORSeenShape LineAlong(const QORMathPoint2D& place, const QORMathDirection2D& direction) {
  QORSeenShape shape;
  shape.kind = QORSeenShape::Line;
  shape.place = place;
  shape.direction = direction;
  return shape;
}

// The length is handed over rather than taken from the ends, as the two differ on anything curved:
// a full circle has equal ends and still its whole circumference.
void SetEnds(QORSeenShape& shape, const QORMathPoint2D& start, const QORMathPoint2D& end, double length) {
  shape.isBounded = true;
  shape.start = start;
  shape.end = end;
  shape.length = length;
}

// A segment; a point when it is seen end-on.
QORSeenShape Segment(const QORMathPoint2D& start, const QORMathPoint2D& end) {
  const double length = start.DistanceTo(end);
  // Has to come before LineAlong, as a span of nearly no length gives no direction.
  if (length < Tolerance) return PointAt(start);
  QORSeenShape shape = LineAlong(start, end - start);
  SetEnds(shape, start, end, length);
  return shape;
}

// ---- Elements of the view

QORSeenShape SeeCurve(const IDMCurve2D_var& curve) {
  // Lines and circles are told by their own data; whatever fails to give any is treated as a
  // general curve.
  QORSeenShape shape;
  double point[2], other[2], value;
  if (const IDMLine2D_var line = curve; line && SUCCEEDED(line->GetLineData(point, other))) {
    shape = LineAlong(QORMathPoint2D(point), QORMathVector2D(other));
  } else if (const IDMCircle2D_var circle = curve; circle && SUCCEEDED(circle->GetCircleData(point, &value))) {
    shape.kind = QORSeenShape::Circle;
    shape.place = QORMathPoint2D(point);
    shape.radius = value;
  } else {
    shape.kind = QORSeenShape::Curve;
    QORMathVector2D unused;
    // An ellipse is placed by its centre, another curve by its first end. One that has neither
    // gives an empty shape. The ratio that lands in value isn't kept.
    if (!QORGetEllipse(curve, shape.place, unused, value)) {
      if (FAILED(curve->GetEndPoints(point, other))) return {};
      shape.place = QORMathPoint2D(point);
    }
  }
  double low, high;
  // All three calls must succeed, or the shape stays without ends, as an endless line does. For a
  // full circle of radius 10, both ends coincide and the length is about 62.83, by which
  // QORIsWhole recognizes it.
  if (SUCCEEDED(curve->GetEndPoints(point, other)) && SUCCEEDED(curve->GetParamExtents(&low, &high)) &&
      SUCCEEDED(curve->GetLengthAtParam(low, high, &value)))
    SetEnds(shape, QORMathPoint2D(point), QORMathPoint2D(other), value);
  return shape;
}

// ---- Geometry in space

class Projector {
 public:
  // The axes of the view, taken into space, span its plane; their cross product is the direction
  // of sight that the tests below compare with.
  explicit Projector(const QORIView_var& view) : converter_(view) {
    QORMathVector x, y;
    converter_.ViewToSpace(QORMathVector2D(1, 0), x);
    converter_.ViewToSpace(QORMathVector2D(0, 1), y);
    normal_ = Cross(x, y);
  }

  // Cells are unwrapped to their geometry first. An edge passes on its trimmed curve and so keeps
  // its ends, but a face passes on its surface, so its borders have no influence on the shape.
  QORSeenShape See(const QORGeometry_var& geometry) const {
    if (const QORPoint_var point = geometry) return PointAt(Project(point->GetPoint()));
    if (const QORVertex_var vertex = geometry) return See(vertex->GetPoint());
    if (const QOREdge_var edge = geometry) return See(edge->GetTrimmedCurve());
    if (const QORFace_var face = geometry) return See(face->GetSurface());
    if (const QORCurve_var curve = geometry) return SeeCurveInSpace(curve);
    if (const QORSurface_var surface = geometry) return SeeSurface(surface);
    return {};
  }

 private:
  QORMathPoint2D Project(const QORMathPoint& point) const {
    QORMathPoint2D seen;
    converter_.SpaceToView(point, seen);
    return seen;
  }
  // What a vector has along the direction of sight is lost, so it gets shorter the more it leans
  // out of the plane of the view. SeenLength and the edge-on test in QORSeeBevel build on that.
  QORMathVector2D Project(const QORMathVector& vector) const {
    QORMathVector2D seen;
    converter_.SpaceToView(vector, seen);
    return seen;
  }
  bool IsAlongView(const QORMathVector& direction) const {
    // The length of the cross product is the sine of the angle between both, and the product in
    // IsAcrossView its cosine. Both hold for unit vectors, so pass directions.
    return Cross(direction, normal_).Norm() < QORGetDefaultTolerance().angular;
  }
  bool IsAcrossView(const QORMathVector& direction) const {
    return std::abs(direction * normal_) < QORGetDefaultTolerance().angular;
  }

  QORSeenShape SeeCurveInSpace(const QORCurve_var& curve) const {
    const QORCrvLimits limits = curve->GetLimits();
    const QORMathPoint2D start = Project(curve->EvalPoint(limits.GetLow()));
    const QORMathPoint2D end = Project(curve->EvalPoint(limits.GetHigh()));
    const std::unique_ptr<QORMathCurve> form = curve->GetMathForm();
    // A line needs just its projected ends; seen end-on, it becomes a point in Segment.
    if (dynamic_cast<const QORMathLine*>(form.get())) return Segment(start, end);

    QORSeenShape shape;
    shape.kind = QORSeenShape::Curve;
    shape.place = start;
    if (const auto* circle = dynamic_cast<const QORMathCircle*>(form.get())) {
      QORMathDirection u, v;
      circle->GetDirections(u, v);
      const QORMathDirection axis = Cross(u, v);
      const QORMathPoint2D centre = Project(circle->GetCenter());
      if (IsAcrossView(axis)) {
        // A circle seen from its edge is a line as long as its diameter, along the one direction
        // that lies both in its plane and in that of the view. With radius 5 around (20, 0), it
        // may run from (15, 0) to (25, 0). An arc gets the full diameter, too.
        const QORMathVector2D half = circle->GetRadius() * Project(QORMathVector(Cross(axis, normal_)));
        shape = Segment(centre - half, centre + half);
      } else {
        // A circle that leans is an ellipse to the view and counts as a curve, but is still placed
        // by its centre.
        shape.kind = IsAlongView(axis) ? QORSeenShape::Circle : QORSeenShape::Curve;
        shape.place = centre;
      }
      // Set for the line of a circle seen from its edge as well, so a radius alone doesn't make
      // the shape a circle.
      shape.radius = circle->GetRadius();
    } else if (const QORConic_var conic = curve) {
      shape.place = Project(conic->GetCenter());
    }
    // The line across a circle has its own ends already; those of the curve would cut it to what
    // lies between them.
    if (!shape.isBounded) SetEnds(shape, start, end, SeenLength(curve));
    return shape;
  }

  // By Simpson's rule, fine enough for any curve that is drawn.
  double SeenLength(const QORCurve_var& curve) const {
    // The weights run 1, 4, 2, 4 and so on to 4, 1, which takes an even number. They add up to 1 +
    // 256 * 4 + 255 * 2 + 1 = 1536, three times 512, so a tangent of constant length gives that
    // length times the range of the parameter.
    constexpr int Intervals = 512;  // an even number
    const double low = curve->GetLimits().GetLow().GetParam();
    const double step = (curve->GetLimits().GetHigh().GetParam() - low) / Intervals;
    double sum = 0;
    for (int i = 0; i <= Intervals; ++i) {
      QORMathPoint point;
      QORMathVector tangent;
      curve->Eval(low + i * step, &point, &tangent);
      const double weight = i == 0 || i == Intervals ? 1 : i % 2 ? 4 : 2;
      // The tangent is projected before it is measured, so the sum is the length in the view and
      // not the one in space.
      sum += weight * Project(tangent).Norm();
    }
    return sum * step / 3;
  }

  // A plane from its edge is a line. What turns about an axis is a circle along the axis, and the axis from the side.
  QORSeenShape SeeSurface(const QORSurface_var& surface) const {
    // Where a surface refers to another one, that one is looked at instead, down to one that
    // refers to none.
    if (const QORSurface_var reference = surface->GetReferenceSurface()) return SeeSurface(reference);
    if (const QORPlane_var flat = surface) {
      const QORMathPlane plane = flat->GetPlane();
      // A plane is seen from its edge when its normal lies in the plane of the view. From
      // elsewhere it has no line to show, and the shape is empty.
      if (!IsAcrossView(plane.GetNormal())) return {};
      return LineAlong(Project(plane.GetOrigin()), Project(QORMathVector(Cross(plane.GetNormal(), normal_))));
    }
    const std::optional<QORMathAxis> axis = QORFindAxis(surface);
    if (!axis) return {};
    const QORMathPoint2D origin = Project(axis->GetOrigin());
    const QORMathDirection third = axis->GetThirdDirection();

    const QORSphere_var sphere = surface;
    QORSeenShape shape = LineAlong(origin, Project(QORMathVector(third)));
    // A ball is round from everywhere, whichever way its axis points. For the others, an axis that
    // merely leans still counts as a line.
    if (sphere || IsAlongView(third)) shape.kind = QORSeenShape::Circle;
    if (sphere) shape.radius = sphere->GetRadius();
    // The radius of the tube, not that of the ring.
    if (const QORTorus_var torus = surface) shape.radius = torus->GetMinorRadius();
    // Doubled for the whole opening, and without its sign: an angle of -15 degrees gives 30.
    if (const QORCone_var cone = surface) shape.coneDegrees = 2 * std::abs(cone->GetAngle()) * QORRadianToDegree;
    if (const QORCylinder_var cylinder = surface) {
      shape.radius = cylinder->GetRadius();
      shape.isCylinder = true;
    }
    return shape;
  }

  QORDrwCoordConverter converter_;
  // Its sign doesn't matter: one test takes a length, the other an absolute value, and in the line
  // across a circle it would just swap the ends.
  QORMathDirection normal_;
};

// Makes a line run to there, too.
void Reach(QORSeenShape& line, const QORMathPoint2D& point) {
  // Tells on which side the point lies beyond the line. From 0 to 10, a point at 14 moves the end,
  // one at -3 the start, and one at 6 changes nothing. The point becomes an end as it is, so it
  // should lie on the line; place and direction stay.
  const QORMathVector2D way = line.end - line.start;
  if ((point - line.start) * way < 0) line.start = point;
  if ((point - line.end) * way > 0) line.end = point;
  line.length = line.start.DistanceTo(line.end);
}

// A line reaches over all pieces that a connector points at.
QORSeenShape SeeAllPieces(const QORBaseUnknown_var& element, const QORIView_var& view) {
  // Resolving a connector yields the first element that it points at, so this is one piece, and
  // the loop below adds the others.
  QORSeenShape whole = QORSeeElement(element, view);
  const QORIConnector_var connector = element;
  if (!connector || whole.kind != QORSeenShape::Line || !whole.isBounded) return whole;
  for (const QORBaseUnknown_var& piece : connector->ListPointedElements("QORGeometry", nullptr)) {
    const QORSeenShape shape = QORSeeElement(piece, view);
    if (shape.kind != QORSeenShape::Line || !shape.isBounded) continue;
    for (const QORMathPoint2D& end : {shape.start, shape.end}) Reach(whole, end);
  }
  return whole;
}

// Null: it is no connector on a cell of a part.
QORCell_var GetPointedCell(const QORBaseUnknown_var& element) {
  const QORIDrwConnector_var connector = element;
  QORCell_var cell;
  if (connector) connector->GetPointedCell(cell.Receive());
  return cell;
}

// Of the profile that a face belongs to, in the order of its sides. None: it belongs to no profile.
std::vector<int> ListSides(const QORIBRepAccess_var& access, const QORFaceName& face) {
  QORListValQORBaseUnknown_var features;
  access->ListFeatures(features);
  // The face carries the key of its feature, and the first feature with that key decides.
  for (const QORBaseUnknown_var& feature : features)
    if (QORFields(feature).GetInt("Key") == face.feature) return QORListSideNumbers(feature);
  return {};
}

// The last side of a profile meets the first. From the faces of a side and those of the one before or behind it, the
// names that the one on its other side may have.
std::set<std::string> FindNextSides(const QORIBRepAccess_var& access, const QORCellName& edge,
                                    const QORCellName& before) {
  std::set<std::string> next;
  for (const std::string& name : edge.GetFaces())
    for (const std::string& otherName : before.GetFaces()) {
      const QORFaceName face(name), other(otherName);
      // Sides of different profiles aren't neighbours, even if their numbers would fit.
      if (face.profile != other.profile) continue;
      const std::vector<int> sides = ListSides(access, face);  // several pieces of one have its number
      const std::size_t count = sides.size();
      // Goes round in both directions, as a step of count - 1 is one backwards. With sides 1, 2,
      // 3, 4, the face on 2 and the other on 1, a step of 1 matches and gives 3; with the other on
      // 3, the step of 3 gives 1. Adding count before subtracting keeps the unsigned index from
      // wrapping.
      for (std::size_t place = 0; place < count; ++place)
        for (const std::size_t step : {std::size_t{1}, count - 1})
          if (sides[place] == face.side && sides[(place + count - step) % count] == other.side)
            next.insert(QORFaceName(face.profile, sides[(place + step) % count]).Write());
    }
  return next;
}

QORListValQORBaseUnknown_var ListFacesAround(const QORCell_var& cell) {
  QORListValQORBaseUnknown_var faces, around;
  if (const QOREdge_var edge = cell)
    edge->ListBoundedCells(nullptr, faces);
  else
    faces.Append(cell);
  // Goes one face further than the cell: across each edge of its faces to what else that edge
  // bounds. The faces themselves are met again on the way.
  for (const QORFace_var face : faces)
    if (face)
      for (const QOREdge_var edge : face->ListEdges()) edge->ListBoundedCells(nullptr, around);
  return around;
}

// Both faces must be there. A curved one is parallel to nothing.
bool AreParallel(const QORFace_var& face, const QORFace_var& other) {
  const QORPlane_var first = face->GetSurface(), second = other->GetSurface();
  return first && second && first->GetPlane().GetNormal().IsParallel(second->GetPlane().GetNormal());
}

}  // namespace

// The order matters: paths and parts are answered first, and an item without geometry is dropped
// before it could pass as a curve. Null means that there is nothing to see.
QORBaseUnknown_var QORResolveElement(const QORBaseUnknown_var& element) {
  if (QORIPathObject_var(element)) return QORGetEndOfPath(element);
  if (const QORIBRepAccess_var access = element) return access->GetCell();
  // One that its view has put aside shows nothing any more.
  if (const QORIDrawItem_var item = element; item && !item->GetGeometry()) return nullptr;
  const QORIDrwConnector_var connector = element;
  if (!connector) return QORGetCurveOf(element) ? element : QORBaseUnknown_var();
  QORIUnknownList* list = nullptr;
  if (FAILED(connector->GetPointedElementList(&list)) || !list) return nullptr;
  const auto elements = QORIUnknownList_var::Adopt(list);
  QORBaseUnknown* first = nullptr;
  if (FAILED(elements->Item(0, IID_QORBaseUnknown, reinterpret_cast<void**>(&first)))) return nullptr;
  const auto pointed = QORBaseUnknown_var::Adopt(first);
  // A connector that points at another connector yields that one as it is, so no chain of them is
  // followed.
  return QORIDrwConnector_var(pointed) ? pointed : QORResolveElement(pointed);
}

bool QORGetEllipse(const QORBaseUnknown_var& element, QORMathPoint2D& centre, QORMathVector2D& majorAxis,
                   double& ratio) {
  // Both pairs of coordinates are written through the address of x, so y has to follow it directly
  // in memory.
  if (const QORI2DEllipse_var drawn = element) return SUCCEEDED(drawn->GetDefinition(&centre.x, &majorAxis.x, &ratio));
  const QORItemShape* const item = QORGetItemShape(element);
  const QORPEllipse_var shown = item ? item->geometry.Get() : QORGeometry_var();
  double major = 0, minor = 0;
  if (!shown || FAILED(GetEllipseSupport(shown, centre, majorAxis, major, minor))) return false;
  // The axis carries the major size as its length, and the ratio gives the minor one: 20 and 5
  // become an axis of length 20 and a ratio of 0.25.
  majorAxis = major * majorAxis;
  ratio = minor / major;
  return true;
}

QORSeenShape QORSeeBevel(const QORBaseUnknown_var& bevel, const QORBaseUnknown_var& edge, const QORIView_var& view) {
  QORSeenShape seen = SeeAllPieces(bevel, view);
  const QORCell_var cut = GetPointedCell(bevel), beside = GetPointedCell(edge);
  // Without both cells there are no names to find the neighbours by, so the line stays as its
  // pieces show it.
  if (!cut || !beside || seen.kind != QORSeenShape::Line || !seen.isBounded) return seen;
  const QORIConnector_var connector = bevel;
  const QORIBRepAccess_var access = connector->GiveReferenceObject();
  const QORBody_var body = access ? access->GetBody() : QORBody_var();
  if (!body) return seen;
  QORListValQORBaseUnknown_var sides;
  for (const std::string& name : FindNextSides(access, cut->GetLabel(), beside->GetLabel()))
    body->FindCells(name, sides);

  // The caller owns the context. None means that the planes are used where they lie.
  const std::unique_ptr<QORMathTransformation> context(connector->GiveContext());
  const QORMathTransformation place = context ? *context : QORMathTransformation();
  const QORDrwCoordConverter converter(view);
  const auto meet = [&](const QORFace_var& side) -> std::optional<QORMathPoint2D> {
    const QORPlane_var surface = side ? side->GetSurface() : QORSurface_var();
    if (!surface) return {};
    QORMathPoint2D origin;
    QORMathVector2D normal;
    converter.SpaceToView(place * surface->GetPlane().GetOrigin(), origin);
    converter.SpaceToView(place * QORMathVector(surface->GetPlane().GetNormal()), normal);
    // A unit normal keeps its length only if it lies in the plane of the view. One that leans out
    // of it by 30 degrees comes out at about 0.87, and its plane gives no single place on the
    // line.
    const bool isSeenEdgeOn = std::abs(normal.Norm() - 1) < Tolerance;
    double there, unused;
    if (!isSeenEdgeOn || QORMathLine2D(seen.start, seen.direction)
                                 .Intersect({origin, QORMathDirection2D(Turned(normal))}, there, unused) != 1)
      return {};
    // The start is read anew at each call, here and for the intersection, so the result still fits
    // after Reach has moved it.
    return seen.start + there * seen.direction;
  };
  const QORListValQORBaseUnknown_var around = ListFacesAround(cut);
  for (const QORFace_var side : sides) {
    const std::optional<QORMathPoint2D> there = meet(side);
    if (!there) continue;
    const QORMathPoint2D end = there->DistanceTo(seen.start) < there->DistanceTo(seen.end) ? seen.start : seen.end;
    // A face near the cut that is parallel to the side and meets the line right at its end is a
    // step, where the bevel really stops. A line from 0 to 10 with its side at 14 would reach 14,
    // but stays at 10 if such a face lies there.
    const bool endsAtStep = std::ranges::any_of(around, [&](const QORFace_var face) {
      const std::optional<QORMathPoint2D> step = AreParallel(face, side) ? meet(face) : std::nullopt;
      return step && step->DistanceTo(end) < Tolerance;
    });
    if (!endsAtStep) Reach(seen, *there);
  }
  return seen;
}

QORSeenShape QORSeeElement(const QORBaseUnknown_var& element, const QORIView_var& view) {
  const QORBaseUnknown_var seen = QORResolveElement(element);
  if (!seen) return {};
  double xy[2];
  // Points and curves of the view are in its coordinates already and need no view; geometry in
  // space gives an empty shape without one.
  if (const IDMPoint2D_var point = seen)
    return SUCCEEDED(point->GetPointData(xy)) ? PointAt(QORMathPoint2D(xy)) : QORSeenShape();
  if (const IDMCurve2D_var curve = seen) return SeeCurve(curve);
  const QORGeometry_var geometry = seen;
  return geometry && view ? Projector(view).See(geometry) : QORSeenShape();
}

bool QORIsWhole(const QORBaseUnknown_var& element) {
  const QORBaseUnknown_var whole = QORResolveElement(element);
  if (const IDMCurve2D_var drawn = whole) {
    const QORSeenShape shape = SeeCurve(drawn);
    // The ends have to coincide although there is some length between them, which keeps out a
    // curve that is merely tiny.
    return shape.isBounded && shape.length > Tolerance && shape.start.DistanceTo(shape.end) < Tolerance;
  }
  if (const QORFace_var face = whole) {
    if (QORFilletSurface_var(face->GetSurface())) return false;  // its arc is the one of its section
    const QORSurLimits limits = face->GetLimits();
    // Round faces are measured by their range around the axis: half a cylinder spans about 3.14
    // and isn't whole.
    return limits.GetHigh().GetU() - limits.GetLow().GetU() > QOR2PI - QORGetDefaultTolerance().angular;
  }
  const QOREdge_var edge = whole;
  // The trimmed curve of an edge is asked, as an arc isn't closed even though its circle is. An
  // element that resolves to nothing ends here as false.
  const QORCurve_var curve = edge ? edge->GetTrimmedCurve() : QORCurve_var(whole);
  return curve && curve->IsClosed();
}
