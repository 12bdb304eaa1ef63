/*
 * Makes plane curves that belong to no lasting container, and answers questions about the curve
 * that GetShape returns: its kind, extents, points, derivatives and lengths. Queries that need the
 * curve fetch it anew on each call and fail with E_FAIL when there is none. Arrays of points and
 * vectors hold two numbers for each item, so item i starts at 2 * i. Lengths have a sign that
 * follows the direction of the parameter, and the search for a parameter at a given length relies
 * on that.
 */
#include "host/drawing/curve_operations.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/records.h"
#include "host/modeler/operators.h"

namespace {

// Makes a curve in a container that forgets it at once.
template <class Make>
QORPCurve_var Loose(Make make) {
  // Made at the first call and never deleted: all loose curves come from this one factory, and its
  // handle isn't destroyed when the program ends.
  static const QORGeoFactory_var& factory = *new QORGeoFactory_var(QORCreatePXMContainer(GetDrwTolerance(DrwLength)));
  const QORPCurve_var curve = make(*factory);
  if (curve) factory->Remove(curve);
  return curve;
}

QORMathPoint2D PointAt(const QORPCurve_var& curve, double param) { return curve->EvalUV(param); }

// Calls f(param, i) for each parameter.
template <class F>
HRESULT ForEach(const QORPCurve_var& curve, unsigned count, const double* params, F f) {
  // A missing curve is reported before missing parameters. Both are required even for a count of
  // 0, which then calls nothing.
  if (!curve) return E_FAIL;
  if (!params) return E_INVALIDARG;
  for (unsigned i = 0; i < count; ++i) f(params[i], i);
  return S_OK;
}

// Looks at the low limit alone. Axis sets it to minus twice DrwInfinity, well past the threshold.
bool IsUnbounded(const QORPCurve_var& curve) {
  return std::abs(curve->GetLimits().GetLow().GetParam()) >= GetDrwTolerance(DrwInfinity);
}

// Negative when t2 lies before t1. On a line the parameter is the length itself; on a circle of
// radius 10, from 0 to 0.5 gives 5. Other curves are integrated, and the sign is put on
// afterwards.
double LengthBetween(const QORPCurve_var& curve, double t1, double t2) {
  if (curve->IsAKindOf("QORPLine")) return t2 - t1;
  if (const QORPCircle_var circle = curve) return (t2 - t1) * circle->GetRadius();
  const double length = QORDynCreateMassProperties1D(curve, t1, t2);
  return t2 < t1 ? -length : length;
}

}  // namespace

QORPCurve_var QORLooseCurves::Line(const QORMathPoint2D& start, const QORMathPoint2D& end) {
  return Loose([&](QORGeoFactory& factory) { return factory.CreatePLine(start, end); });
}

QORPCurve_var QORLooseCurves::Axis(const QORMathPoint2D& origin, const QORMathVector2D& direction) {
  // With a unit direction the parameter of the axis measures the distance from its origin.
  const QORMathDirection2D unit = direction;
  const QORPCurve_var axis = Line(origin, origin + unit);
  // Twice the threshold of IsUnbounded, so that an axis is recognised there whatever rounding does
  // to its limits.
  const double reach = 2 * GetDrwTolerance(DrwInfinity);
  if (axis) axis->SetLimits({-reach, reach});
  return axis;
}

QORPCurve_var QORLooseCurves::Circle(const QORMathPoint2D& centre, double radius, double start, double end) {
  return Loose([&](QORGeoFactory& factory) { return factory.CreatePCircle(radius, centre, start, end); });
}

QORPCurve_var QORLooseCurves::Ellipse(const QORMathPoint2D& centre, const QORMathVector2D& majorAxis, double ratio,
                                      double start, double end) {
  // The ratio is that of the minor to the major radius: an axis of (3, 4) with ratio 0.5 gives
  // radii 5 and 2.5.
  const double major = majorAxis.Norm();
  const double angle = QORMathVector2D(1, 0).GetAngleTo(majorAxis);
  return Loose(
      [&](QORGeoFactory& factory) { return factory.CreatePEllipse(major, major * ratio, centre, angle, start, end); });
}

QORPCurve_var QORLooseCurves::Spline(const std::vector<QORMathPoint2D>& points) {
  return Loose([&](QORGeoFactory& factory) { return factory.CreatePSpline(points); });
}

// What is no line, circle or ellipse, such as a spline, is reported as a general curve.
HRESULT QORCurveOperations::GetCurveType(GUID* type) {
  const QORPCurve_var curve = GetShape();
  if (!type) return E_INVALIDARG;
  if (!curve) return E_FAIL;
  *type = curve->IsAKindOf("QORPLine")      ? IID_IDMLine2D
          : curve->IsAKindOf("QORPCircle")  ? IID_IDMCircle2D
          : curve->IsAKindOf("QORPEllipse") ? IID_IDMEllipse2D
                                            : IID_IDMCurve2D;
  return S_OK;
}

HRESULT QORCurveOperations::GetRangeBox(double* low, double* high) {
  const QORPCurve_var curve = GetShape();
  if (!low || !high) return E_INVALIDARG;
  if (!curve) return E_FAIL;
  const QORSurLimits box = curve->GetUVBox();
  low[0] = box.GetLow().GetU(), low[1] = box.GetLow().GetV();
  high[0] = box.GetHigh().GetU(), high[1] = box.GetHigh().GetV();
  return S_OK;
}

HRESULT QORCurveOperations::GetEndPoints(double* start, double* end) {
  const QORPCurve_var curve = GetShape();
  if (!start || !end) return E_INVALIDARG;
  // An axis has limits but no ends, so it fails here while GetParamExtents still gives its limits.
  if (!curve || IsUnbounded(curve)) return E_FAIL;
  PointAt(curve, curve->GetLimits().GetLow().GetParam()).GetCoord(start);
  PointAt(curve, curve->GetLimits().GetHigh().GetParam()).GetCoord(end);
  return S_OK;
}

HRESULT QORCurveOperations::GetParamExtents(double* start, double* end) {
  const QORPCurve_var curve = GetShape();
  if (!start || !end) return E_INVALIDARG;
  if (!curve) return E_FAIL;
  *start = curve->GetLimits().GetLow().GetParam();
  *end = curve->GetLimits().GetHigh().GetParam();
  return S_OK;
}

HRESULT QORCurveOperations::GetParamAtPoint(unsigned count, double* points, double*, double* distances, double* params,
                                            unsigned* status) {
  const QORPCurve_var curve = GetShape();
  if (!points || !params) return E_INVALIDARG;
  if (!curve) return E_FAIL;
  // The curve is asked with a point in space, so each pair of coordinates is first lifted onto its
  // plane.
  const QORMathPlane plane = curve->GetSupport()->GetPlane();
  for (unsigned i = 0; i < count; ++i) {
    const QORMathPoint2D point(points + 2 * i);
    QORCrvParam param;
    const HRESULT found = curve->GetParam(plane.EvalPoint(point.x, point.y), param);
    // Stops at the first point without a parameter. Results of the points before it are written
    // already, those of later ones are left as they were.
    if (FAILED(found)) return found;
    params[i] = param.GetParam();
    // How far the given point lies from the curve's point at the parameter found; 0 for a point on
    // the curve.
    if (distances) distances[i] = point.DistanceTo(PointAt(curve, params[i]));
    if (status) status[i] = 0;
  }
  return S_OK;
}

HRESULT QORCurveOperations::GetPointAtParam(unsigned count, double* params, double* points) {
  const QORPCurve_var curve = GetShape();
  if (!points) return E_INVALIDARG;
  return ForEach(curve, count, params, [&](double t, unsigned i) { PointAt(curve, t).GetCoord(points + 2 * i); });
}

HRESULT QORCurveOperations::GetTangent(unsigned count, double* params, double* tangents) {
  const QORPCurve_var curve = GetShape();
  if (!tangents) return E_INVALIDARG;
  return ForEach(curve, count, params, [&](double t, unsigned i) {
    QORMathVector2D tangent;
    curve->EvalUV(t, &tangent);
    // Only the direction is given, towards growing parameters; the speed is to be had from
    // GetDerivatives.
    tangent.Normalize();
    tangent.GetCoord(tangents + 2 * i);
  });
}

// The normal points to the centre of curvature; to the left where the curve is straight.
HRESULT QORCurveOperations::GetCurvature(unsigned count, double* params, double* normals, double* curvatures) {
  const QORPCurve_var curve = GetShape();
  return ForEach(curve, count, params, [&](double t, unsigned i) {
    QORMathVector2D first, second;
    curve->EvalUV(t, &first, &second);
    const double speed = first.Norm();
    const double bend = Cross(first, second);
    // A circle of radius 2 run through by its angle has speed 2 and a cross product of 4: 4 / 8
    // gives 0.5, one over the radius. Where the speed is 0 the division is avoided and the
    // curvature given as 0.
    if (curvatures) curvatures[i] = speed > 0 ? std::abs(bend) / (speed * speed * speed) : 0;
    // Has to wait until speed and bend are taken, which need the full length of the derivative. A
    // negative bend turns right: direction (1, 0) then has the normal (0, -1).
    first.Normalize();
    if (normals) (bend < 0 ? QORMathVector2D(first.y, -first.x) : Turned(first)).GetCoord(normals + 2 * i);
  });
}

HRESULT QORCurveOperations::GetDerivatives(unsigned count, double* params, double* first, double* second,
                                           double* third) {
  const QORPCurve_var curve = GetShape();
  return ForEach(curve, count, params, [&](double t, unsigned i) {
    QORMathVector2D speed, bend;
    curve->EvalUV(t, &speed, &bend);
    if (first) speed.GetCoord(first + 2 * i);
    if (second) bend.GetCoord(second + 2 * i);
    // Leaves only this parameter; the loop in ForEach goes on with the next.
    if (!third) return;
    // Conics repeat themselves; the second derivative of a cubic spline is straight between its points.
    QORMathVector2D change = -speed;
    if (curve->IsAKindOf("QORPLine")) {
      change = {};
    } else if (!curve->IsAKindOf("QORPCircle") && !curve->IsAKindOf("QORPEllipse")) {
      const double low = curve->GetLimits().GetLow().GetParam();
      const double high = curve->GetLimits().GetHigh().GetParam();
      // The third derivative is taken as a difference of second ones, a millionth of the range
      // apart.
      const double step = (high - low) * 1e-6;
      // Keeps both samples on the curve: for a range of 0 to 10 the step is 0.00001, and at t = 10
      // the first sample is taken at 9.99999.
      const double from = std::clamp(t, low, high - step);
      QORMathVector2D before, after;
      curve->EvalUV(from, nullptr, &before);
      curve->EvalUV(from + step, nullptr, &after);
      change = (after - before) / step;
    }
    change.GetCoord(third + 2 * i);
  });
}

// Ends at the end of the curve when the length reaches beyond it.
HRESULT QORCurveOperations::GetParamAtLength(double from, double length, double* param) {
  const QORPCurve_var curve = GetShape();
  if (!param) return E_INVALIDARG;
  if (!curve) return E_FAIL;
  double low = curve->GetLimits().GetLow().GetParam();
  double high = curve->GetLimits().GetHigh().GetParam();
  // From here on low and high enclose the answer, as the start replaces the limit that lies behind
  // it. With a range of 0 to 10, a start of 4 and a length of -3, they become 0 and 4.
  from = std::clamp(from, low, high);
  (length < 0 ? high : low) = from;
  const double all = LengthBetween(curve, from, length < 0 ? low : high);
  // Also catches a start at the very end, where all is 0 and the division below would fail.
  if (std::abs(length) >= std::abs(all)) {
    *param = length < 0 ? low : high;
    return S_OK;
  }
  // The length grows with the parameter: Newton's steps, halving where one leaves the range.
  double t = from + (length < 0 ? low - from : high - from) * (length / all);
  // The first guess shares out the range in proportion, which is already right for lines and
  // circles. For others the count bounds the search, and the last estimate is taken.
  for (int i = 0; i < 60; ++i) {
    const double miss = LengthBetween(curve, from, t) - length;
    if (std::abs(miss) < QORGetDefaultTolerance().intersection * QORGetDefaultTolerance().length) break;
    (miss > 0 ? high : low) = t;
    QORMathVector2D speed;
    curve->EvalUV(t, &speed);
    // Without speed there is no Newton step; low fails the test in the next line and so brings
    // about the halving.
    const double next = speed.Norm() > 0 ? t - miss / speed.Norm() : low;
    t = next > low && next < high ? next : (low + high) / 2;
  }
  *param = t;
  return S_OK;
}

// The parameters are not held to the limits of the curve, and the length is negative when t2 comes
// before t1.
HRESULT QORCurveOperations::GetLengthAtParam(double t1, double t2, double* length) {
  const QORPCurve_var curve = GetShape();
  if (!length) return E_INVALIDARG;
  if (!curve) return E_FAIL;
  *length = LengthBetween(curve, t1, t2);
  return S_OK;
}

// Gives the same answer for all curves without looking at one, so it succeeds even where GetShape
// has none.
HRESULT QORCurveOperations::GetContinuity(unsigned* continuity) {
  if (!continuity) return E_INVALIDARG;
  *continuity = 2;
  return S_OK;
}

// Reports that nothing was found and leaves the first argument untouched.
HRESULT QORCurveOperations::GetParamAnomaly(double*, unsigned char* found) {
  if (!found) return E_INVALIDARG;
  *found = 0;
  return S_OK;
}

// A constant as well; only the output pointer is checked.
HRESULT QORCurveOperations::GetGeometryForm(unsigned* form) {
  if (!form) return E_INVALIDARG;
  *form = 1;
  return S_OK;
}
