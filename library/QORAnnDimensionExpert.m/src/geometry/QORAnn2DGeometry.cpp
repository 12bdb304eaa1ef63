/*
 * Wraps a drawing element or a modeler curve in one plane object and answers questions about it.
 * The constructor chooses the kind of object; if no interface fits or the data can't be read,
 * nothing is held, and the methods check for that before they use the object. Many of them just
 * pass the call on. The others combine the ends, the projected curve and the kind of the object to
 * find reference places, distances, parameters and sides. Lengths are compared with the common
 * length tolerance, never exactly, except where a line's direction is needed.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"

#include <cmath>
#include <limits>

#include "host/drawing/elements_2d.h"
#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/LocalInterfaces/AnchorPoints.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

constexpr double tolerance = GetAnnTolerance(AnnLength);

// This is the middle of the parameter range, which need not lie halfway along the length of the
// curve.
QORMathPoint2D GetMiddle(const QORPCurve_var& curve) {
  const QORCrvLimits limits = curve->GetLimits();
  return curve->EvalUV(0.5 * (limits.GetLow() + limits.GetHigh()));
}

}  // namespace

// Modeler curves are asked for before drawing elements, and within each group the special kinds
// come before the general curve. An element that answers none of them leaves the object empty
// instead of raising an error.
QORAnn2DGeometry::QORAnn2DGeometry(QORBaseUnknown* element, const QORAnnConfiguration& configuration) {
  // An element may answer several of these: the first one counts.
  if (const QORPCurve_var curve = element) {
    // Lines, circles and ellipses are curves as well, so the general curve must stay last or it
    // would swallow them.
    if (const QORPLine_var line = curve)
      Make<QORAnnLine2D>(line, configuration);
    else if (const QORPCircle_var circle = curve)
      Make<QORAnnCircle2D>(circle, configuration);
    else if (const QORPEllipse_var ellipse = curve)
      Make<QORAnnEllipse2D>(ellipse, configuration);
    else
      Make<QORAnnCurve2D>(curve, configuration);
  } else if (const IDMPoint2D_var point = element) {
    double place[2];
    // Without readable coordinates nothing is made, and the object stays empty.
    if (SUCCEEDED(point->GetPointData(place))) Make<QORAnnPoint2D>(place, configuration);
  } else if (const IDMLine2D_var line = element) {
    // An axis also answers as a line, so it has to be asked for first. A line whose segment has
    // shrunk to a point is held as a point, so that later code needn't cope with a line without
    // direction.
    if (const QORI2DDirection_var axis = element)
      Make<QORAnnAxis2D>(axis, configuration);
    else if (const QORAnnLine2D segment(line, configuration); segment.IsPoint())
      Make<QORAnnPoint2D>(segment.GetStartPoint());
    else
      Make<QORAnnLine2D>(segment);
  } else if (const IDMCircle2D_var circle = element) {
    double centre[2], radius;
    if (FAILED(circle->GetCircleData(centre, &radius))) return;
    // A circle smaller than the tolerance is held as its centre. Its type is then d2Point, and the
    // methods below treat it as such.
    if (radius < tolerance)
      Make<QORAnnPoint2D>(centre, configuration);
    else
      Make<QORAnnCircle2D>(circle, configuration);
  } else if (const IDMEllipse2D_var ellipse = element) {
    Make<QORAnnEllipse2D>(ellipse, configuration);
  } else if (const IDMCurve2D_var curve = element) {
    Make<QORAnnCurve2D>(curve, configuration);
  }
}

// ------------------------------------------------------------------------------------- Questions to what is held

QORMathPoint2D QORAnn2DGeometry::GetStartPoint(unsigned char inside) const {
  // With nothing held the answer is a default point, which looks like any other place. Whoever
  // needs to know the difference has to check the object first.
  return GetObject() ? GetObject()->GetStartPoint(inside).AsPoint() : QORMathPoint2D();
}
QORMathPoint2D QORAnn2DGeometry::GetEndPoint(unsigned char inside) const {
  return GetObject() ? GetObject()->GetEndPoint(inside).AsPoint() : QORMathPoint2D();
}
unsigned char QORAnn2DGeometry::IsClosed() const { return GetObject() && GetObject()->IsClosed(); }
unsigned char QORAnn2DGeometry::IsOffsetable() const { return GetObject() && GetObject()->IsOffsetable(); }

HRESULT QORAnn2DGeometry::GetExtremitiesNormals(QORMathVector2D& atStart, QORMathVector2D& atEnd) const {
  return GetObject() ? GetObject()->GetExtremitiesNormals(atStart, atEnd) : E_FAIL;
}
HRESULT QORAnn2DGeometry::GetTheTwoExtremums(const QORMathDirection2D& direction, QORMathPoint2D& first,
                                             QORMathPoint2D& second) const {
  return GetObject() ? GetObject()->GetTheTwoExtremums(direction, first, second) : E_FAIL;
}
QORAnnCircle2D* QORAnn2DGeometry::GetLocalCircle(const QORMathPoint2D& at) const {
  return GetObject() ? GetObject()->GetLocalCircle(at) : nullptr;
}
HRESULT QORAnn2DGeometry::ProjectPoint(const QORMathPoint2D& point, const QORMathVector2D* direction,
                                       QORMathPoint2D& projected, double& distance, QORMathVector2D* firstDerivative,
                                       QORMathVector2D* secondDerivative) const {
  if (!GetObject()) return E_FAIL;
  return GetObject()->ProjectPoint(point, direction, projected, distance, firstDerivative, secondDerivative);
}

// Returns a truth value and not an HRESULT: 1 if an anchor was found, 0 if nothing is held, anchor
// is null or the object fails. SUCCEEDED must not be applied to it, since both values would pass.
int QORAnn2DGeometry::GetAnchorPoint(QORDrwDimType type, const double* pick, const double* direction, double* anchor,
                                     QORAnnAssociativity& record, const QORAnn2DGeometry*) const {
  return GetObject() && anchor && SUCCEEDED(GetObject()->GetAnchorPoint(type, pick, direction, anchor, record));
}
int QORAnn2DGeometry::GetAnchorPoint(QORDrwDimType type, QORAnnAssociativity& record, const double* direction,
                                     double* anchor, const QORAnn2DGeometry*) const {
  return GetObject() && anchor && SUCCEEDED(GetObject()->GetAnchorPoint(type, record, direction, anchor));
}
HRESULT QORAnn2DGeometry::GetListOfAnchorPoint(QORDrwDimType type, const double* direction, int& count, double*& points,
                                               QORAnnAssociativity*& records, const QORAnn2DGeometry*) const {
  // Sets the count to 0 and both arrays to null, so that the caller finds defined outputs even if
  // nothing is held.
  HandOut({}, count, points, records);
  return GetObject() ? GetObject()->GetListOfAnchorPoint(type, direction, count, points, records) : E_FAIL;
}
HRESULT QORAnn2DGeometry::GetCarPoint(QORAnnAssociativity& record, QORMathPoint2D& point) const {
  return GetObject() ? GetObject()->GetCarPoint(record, point) : E_FAIL;
}
HRESULT QORAnn2DGeometry::GetCarPoint(const QORMathPoint2D& near, QORMathPoint2D& point) const {
  return GetObject() ? GetObject()->GetCarPoint(near, point) : E_FAIL;
}

HRESULT QORAnn2DGeometry::GetRefPoint(QORDrwDimType type, const double* point, const double* vector, double value,
                                      QORDimPositioningDomain domain, QORAnnAssociativity& record,
                                      double* place) const {
  if (!GetObject() || !place) return E_FAIL;
  return GetObject()->GetRefPoint(type, point, vector, value, domain, record, place);
}
HRESULT QORAnn2DGeometry::GetRefPoint(QORDrwDimType type, const QORMathPoint2D& point, const QORMathVector2D& vector,
                                      double value, QORDimPositioningDomain domain, QORAnnAssociativity& record,
                                      QORMathPoint2D& place) const {
  if (!GetObject()) return E_FAIL;
  QORMathPoint2D found;
  // The coordinates go on as arrays of two doubles, which relies on y following x directly in
  // points and vectors. The result is gathered in a local point, so place may be the same variable
  // as point without disturbing the input during the call.
  const HRESULT result = GetRefPoint(type, &point.x, &vector.x, value, domain, record, &found.x);
  place = found;
  return result;
}
HRESULT QORAnn2DGeometry::GetPositioningData(QORDrwDimType type, const double* point, const double* direction,
                                             QORAnnAssociativity& record, double& value,
                                             QORDimPositioningDomain& domain) const {
  return GetObject() ? GetObject()->GetPositioningData(type, point, direction, record, value, domain) : E_FAIL;
}
HRESULT QORAnn2DGeometry::GetPositioningData(QORDrwDimType type, const QORMathPoint2D& point,
                                             const QORMathVector2D& direction, QORAnnAssociativity& record,
                                             double& value, QORDimPositioningDomain& domain) const {
  return GetPositioningData(type, &point.x, &direction.x, record, value, domain);
}

// ----------------------------------------------------------------------------------------- Places on what is held

std::optional<QORMathPoint2D> QORAnn2DGeometry::GetCentre() const {
  if (const auto* circle = Get<QORAnnCircle2D>()) return circle->GetCenter().AsPoint();
  if (const auto* ellipse = Get<QORAnnEllipse2D>()) return ellipse->GetCenter().AsPoint();
  return {};
}

// Circles and ellipses give their centre, which as a rule is not on the curve itself. Everything
// else gives its start.
QORMathPoint2D QORAnn2DGeometry::GetDefaultSelectionPt() const {
  const std::optional<QORMathPoint2D> centre = GetCentre();
  return centre ? *centre : GetStartPoint();
}

// The direction matters for circles only; the other kinds ignore it and give a middle. If nothing
// is held, both coordinates are the largest double, as a mark that there is no place.
QORMathPoint2D QORAnn2DGeometry::GetReferencePt(const double* direction) const {
  constexpr double none = std::numeric_limits<double>::max();
  if (const auto* circle = Get<QORAnnCircle2D>()) {
    const QORMathPoint2D centre = circle->GetCenter().AsPoint(), start = circle->GetStartPoint().AsPoint();
    // Goes one radius from the centre along the direction, whose length doesn't matter: centre (0,
    // 0), start (5, 0) and direction (0, 2) give (0, 5). Whether an arc reaches that far round
    // isn't checked.
    if (direction) return centre + start.DistanceTo(centre) * QORMathDirection2D(QORMathVector2D(direction));
    double from, to;
    circle->GetAngles(from, to);
    // Turns the start by half of the sweep. An arc from 0 to 90 degrees that starts at (5, 0)
    // gives about (3.54, 3.54).
    return start.Rotated(centre, (to - from) / 2);
  }
  if (const auto* ellipse = Get<QORAnnEllipse2D>())
    return ellipse->GetPointAtAngle((ellipse->GetStartAngle() + ellipse->GetEndAngle()) / 2);
  if (const auto* curve = Get<QORAnnCurve2D>()) {
    IDMCurve2D_var element;
    QORPCurve_var modelerCurve;
    // The drawing element is preferred and gives the middle of its own parameter range. Only a
    // curve without such an element falls back on its projected modeler curve.
    if (SUCCEEDED(curve->GetIDMCurve2D(element))) {
      double ends[2], middle, point[2] = {0, 0};
      if (FAILED(element->GetParamExtents(ends, ends + 1))) return {};
      middle = (ends[0] + ends[1]) / 2;
      element->GetPointAtParam(1, &middle, point);
      return QORMathPoint2D(point);
    }
    return SUCCEEDED(curve->GetProjectedPCurve(modelerCurve)) ? GetMiddle(modelerCurve) : QORMathPoint2D(none, none);
  }
  if (!GetObject()) return {none, none};
  const QORMathPoint2D start = GetStartPoint();
  // For a point both ends coincide, so this gives the point itself.
  return start + (GetEndPoint() - start) / 2;
}

HRESULT QORAnn2DGeometry::GetMinDistance(const QORAnn2DGeometry& other, QORMathPoint2D& nearest,
                                         QORMathPoint2D& otherNearest, double& distance, QORPCurve* curve,
                                         QORPCurve* otherCurve) const {
  // Stays at -1 on every failure, because the real distance is written only after the search has
  // succeeded.
  distance = -1;
  if (!GetObject() || !other.GetObject()) return E_FAIL;
  const bool isPoint = GetGeometryType() == d2Point, isOtherPoint = other.GetGeometryType() == d2Point;
  // Swaps the roles, along with the outputs and curves, so that below here a point can only be the
  // other one. The swapped call doesn't come back here, since its own object is no point.
  if (isPoint && !isOtherPoint) return other.GetMinDistance(*this, otherNearest, nearest, distance, otherCurve, curve);
  const QORMathPoint2D otherPoint = other.GetStartPoint();
  if (isPoint) {
    nearest = GetStartPoint();
    otherNearest = otherPoint;
    distance = nearest.DistanceTo(otherNearest);
    return S_OK;
  }

  QORPCurve_var first = curve, second = otherCurve;
  // Curves are projected only if the caller gave neither. A caller who gives one must therefore
  // give every curve that is needed: the second may be missing only if the other object is a
  // point.
  if (!first && !second) {
    GetObject()->GetProjectedPCurve(first);
    if (!isOtherPoint) other.GetObject()->GetProjectedPCurve(second);
  }
  if (AnnMissing(first) || (!isOtherPoint && AnnMissing(second))) return E_UNEXPECTED;
  try {
    double found;
    QORCrvParam onFirst, onSecond;
    // The search for a point works in space, so the point is lifted onto the support plane of the
    // first curve. Its coordinates must therefore be meant in that plane.
    const QORMathPlane plane = first->GetSupport()->GetPlane();
    const int isFound = isOtherPoint
                            ? QORCreateDistanceMin(plane.EvalPoint(otherPoint.x, otherPoint.y), first, found, onFirst)
                            : QORCreateDistanceMin(first, second, found, onFirst, onSecond);
    if (!isFound) return E_FAIL;
    nearest = first->EvalUV(onFirst);
    otherNearest = isOtherPoint ? otherPoint : second->EvalUV(onSecond);
    distance = found;
    return S_OK;
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
    AnnUnexpectedError("QORAnn2DGeometry::GetMinDistance");
    return E_FAIL;
  }
}

// The parameter of a line is the share of its length, 0 at the start and 1 at the end; other
// curves use the parameter of their projected curve. On a line from (0, 0) to (10, 0), the point
// (4, 3) has its foot at (4, 0) and gets 0.4. A point has no range and keeps the 1 set here.
HRESULT QORAnn2DGeometry::GetAnnParamAtPoint(const QORMathPoint2D& point, double& param, double& distance) const {
  if (!GetObject()) return E_FAIL;
  param = 1;
  QORPCurve_var curve;
  if (GetGeometryType() == d2Line) {
    QORMathPoint2D foot;
    const QORMathPoint2D start = GetStartPoint();
    // A foot at the start gives exactly 0, which also avoids dividing by zero if both ends
    // coincide.
    if (SUCCEEDED(ProjectPoint(point, nullptr, foot, distance, nullptr, nullptr)))
      param = foot.DistanceTo(start) < tolerance ? 0 : foot.DistanceTo(start) / start.DistanceTo(GetEndPoint());
  } else if (GetGeometryType() != d2Point && SUCCEEDED(GetObject()->GetProjectedPCurve(curve))) {
    QORCrvParam place;
    // If the projection finds no place, the nearer end stands in for it. At equal distances that
    // is the low end.
    if (!QORAnnCurvesServices::SimpleProjectionCurve2D(curve, point, nullptr, place, distance)) {
      const QORCrvLimits limits = curve->GetLimits();
      const double toStart = curve->EvalUV(limits.GetLow()).DistanceTo(point);
      const double toEnd = curve->EvalUV(limits.GetHigh()).DistanceTo(point);
      place = toEnd < toStart ? limits.GetHigh() : limits.GetLow();
      distance = std::min(toStart, toEnd);
    }
    param = place.GetParam();
  }
  return S_OK;
}

// The way back from GetAnnParamAtPoint: on the line from (0, 0) to (10, 0), 0.4 gives (4, 0). For
// lines, values outside 0 to 1 give places beyond the ends.
HRESULT QORAnn2DGeometry::GetPointAtAnnParam(double param, QORMathPoint2D& point) const {
  QORPCurve_var curve;
  if (!GetObject() || GetGeometryType() == d2Point) return E_FAIL;
  if (GetGeometryType() == d2Line) {
    const QORMathPoint2D start = GetStartPoint(), end = GetEndPoint();
    // Without a length each parameter would give the same place, so this is refused.
    if (start == end) return E_FAIL;
    point = start + param * (end - start);
    return S_OK;
  }
  if (FAILED(GetObject()->GetProjectedPCurve(curve))) return E_FAIL;
  point = curve->EvalUV(param);
  return S_OK;
}

// ------------------------------------------------------------------------------------------------------ Comparisons

HRESULT QORAnn2DGeometry::IsIdentical(const QORAnn2DGeometry& other) const {
  // A difference is reported as S_FALSE, which passes SUCCEEDED as well. Callers have to compare
  // with S_OK.
  if (GetGeometryType() != other.GetGeometryType()) return S_FALSE;
  if (AnnMissing(GetObject())) return E_UNEXPECTED;
  const QORMathPoint2D start = GetStartPoint(), end = GetEndPoint();
  const QORMathPoint2D otherStart = other.GetStartPoint(), otherEnd = other.GetEndPoint();
  const auto isOtherEnd = [&](const QORMathPoint2D& point) {
    return point.DistanceTo(otherStart) <= tolerance || point.DistanceTo(otherEnd) <= tolerance;
  };
  // Both start at 0, so objects that report no length of their own compare as equally long.
  double length = 0, otherLength = 0;
  GetObject()->GetLength(length);
  other.GetObject()->GetLength(otherLength);
  // Each end may match either end of the other, so the same line drawn backwards still counts as
  // identical.
  if (!isOtherEnd(start) || !isOtherEnd(end) || std::abs(length - otherLength) > tolerance) return S_FALSE;
  // The two halves of a circle have the same ends and length: their middles tell them apart. That of a cut curve is its
  // own, not the one of the element that it was cut from.
  QORPCurve_var curve;
  const bool isCurve = GetGeometryType() == d2Curve && SUCCEEDED(GetObject()->GetProjectedPCurve(curve));
  const QORMathPoint2D middle = isCurve ? GetMiddle(curve) : GetReferencePt(nullptr);
  return other.GetObject()->DistanceWithPoint(middle) <= tolerance ? S_OK : S_FALSE;
}

// Despite the name, only the listed types get the direction turned across the line; the others get
// the direction of the line itself. Whatever is no line fails.
HRESULT QORAnn2DGeometry::GetNormal(QORDrwDimType type, QORMathVector2D& normal) const {
  const auto* line = Get<QORAnnLine2D>();
  if (!line) return E_FAIL;
  const bool isAcross = type == DrwDimLength || type == DrwDimRadiusEdge || type == DrwDimDiameterEdge ||
                        type == DrwDimRadiusTorus || type == DrwDimDiameterTorus;
  normal = isAcross ? Turned(line->GetDirection()) : line->GetDirection();
  return S_OK;
}

HRESULT QORAnn2DGeometry::GetPCurve(const QORGeoFactory_var& factory, QORPCurve_var& curve) const {
  if (AnnMissing(GetObject()) || AnnMissing(factory)) return E_UNEXPECTED;
  QORPCurve_var own;
  if (FAILED(GetObject()->GetProjectedPCurve(own))) return E_FAIL;
  // The caller gets a copy in the given factory, not the curve that the object works with.
  curve = QORAnnCurvesServices::CloneTheCurve(own, factory);
  return curve ? S_OK : E_FAIL;
}

// Gives 1 or -1 for the side, and 0 if there is none, as for a point or a failed projection. A
// place on the curve itself counts as 1.
int QORAnn2DGeometry::SideSign(const QORMathPoint2D& point, const QORMathVector& normal) const {
  if (const auto* circle = Get<QORAnnCircle2D>()) return circle->SideSign(point, normal);
  QORMathPoint2D foot;
  double distance;
  QORMathVector2D along;
  if (GetGeometryType() == d2Point || FAILED(ProjectPoint(point, nullptr, foot, distance, &along, nullptr))) return 0;
  // With the curve running along (1, 0) and the point 3 above its foot, the cross product is 3:
  // the side is 1 for a normal with z = 1 and -1 for z = -1.
  return Cross(along, point - foot) * normal.z < 0 ? -1 : 1;
}
