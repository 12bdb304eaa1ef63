/*
 * Holds a space curve as a private copy and offers length, plane, relimitation and projection for
 * it. Length and relimitation fetch the curve through GetCurve, and relimitation hands the changed
 * one back through TakeOver; QORAnnCircle replaces both to work from its own values. Modeler
 * operations run in a temporary container, and what is to be kept is copied out of it. A
 * projection is tried as a point, line, circle or ellipse first, then as a straight run, and stays
 * a general 2D curve when none of these fits.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCurve.h"

#include <algorithm>
#include <cmath>

#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCurve2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORPXMOrientAttr.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

// A copy that no container holds.
QORCurve_var CopyOf(const QORCurve_var& curve) { return QORGeoTemporary::Create(curve, QORMathTransformation()); }

// The whole circle or ellipse that the edges make together; null when they don't.
QORCurve_var FindWholeConic(const QORListValQORBaseUnknown_var& edges) {
  QORListValQORBaseUnknown_var curves;
  std::vector<QORCrvParam> starts, ends;
  for (const QOREdge_var edge : edges) {
    curves.Append(edge->GetCurve());
    // Each emplace_back grows a different vector, so both references stay valid while GetEnds
    // fills them.
    edge->GetEnds(starts.emplace_back(), ends.emplace_back());
  }
  const QORAnnTemporaryContainer own;
  const QOREllipse_var conic = QORCreateCurveToCanonic(own, curves, starts, ends, GetAnnTolerance(AnnLength) / 100);
  // Only a full turn counts as whole: three quarters of a circle give null. The conic was created
  // in own, so a copy is returned.
  if (!conic || std::abs(conic->GetEndAngle() - conic->GetStartAngle() - QOR2PI) >= GetAnnTolerance(AnnAngular))
    return nullptr;
  return CopyOf(conic);
}

}  // namespace

QORAnnCurve::QORAnnCurve(const QORCurve_var& curve, const QORAnnConfiguration& configuration)
    : QORAnn3DGeoObject(configuration) {
  if (!AnnMissing(curve)) curve_ = CopyOf(curve);
}

QORAnnCurve::QORAnnCurve(const QORListValQORBaseUnknown_var& edges, const QORAnnConfiguration& configuration)
    : QORAnn3DGeoObject(configuration) {
  if (AnnFails(edges.Size() > 1)) return;
  for (const QOREdge_var edge : edges)
    if (AnnMissing(edge)) return;

  // The first edge may be all of a closed curve already.
  const QOREdge_var first = edges[1];
  if (AnnMissing(first->GetCurve())) return;
  // The first edge stands for the whole list unless the conic below replaces it.
  curve_ = first->GetCurve()->IsClosed() ? CopyOf(first->GetCurve()) : first->GetTrimmedCurve();
  const QORCurve_var whole = FindWholeConic(edges);
  // The conic has to be longer than what the first edge gave. For a circle of radius 10 in two
  // halves that is 62.8 against 31.4, so the whole is taken; a first edge that is the full circle
  // already keeps its own curve.
  if (whole &&
      QORAnnCurvesServices::GetLength(whole) >= QORAnnCurvesServices::GetLength(curve_) + GetAnnTolerance(AnnLength))
    curve_ = whole;
}

HRESULT QORAnnCurve::GetCurve(QORCurve_var& curve, const QORGeoFactory_var& factory) const {
  if (AnnMissing(curve_) || AnnMissing(factory)) return E_UNEXPECTED;
  // A clone in the caller's factory, so that Relimit can cut it without touching curve_.
  const QORCurve_var copy = QORAnnPXMServices::CloneGeometry(curve_, factory);
  if (AnnMissing(copy)) return E_UNEXPECTED;
  curve = copy;
  return S_OK;
}

HRESULT QORAnnCurve::CreateGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry) const {
  QORCurve_var curve;
  const HRESULT result = GetCurve(curve, factory);
  geometry = curve;
  return result;
}

unsigned char QORAnnCurve::IsClosed() const { return !AnnMissing(curve_) && curve_->IsClosed(); }

unsigned char QORAnnCurve::IsIncluded(const QORMathPlane& plane) const {
  // A straight line lies in many planes, so its ends are tested instead. Another curve must have a
  // plane of its own that is parallel to the given one, with a sine near 0, and whose origin lies
  // in it. If no such plane is found, the answer is 0.
  if (QORAnnCurvesServices::IsStraight(curve_)) return AreIncluded({GetStartPoint(), GetEndPoint()}, plane);
  QORMathPlane own;
  return SUCCEEDED(GetSupportPlane(own)) &&
         Cross(own.GetNormal(), plane.GetNormal()).Norm() < GetAnnTolerance(AnnLength) &&
         AreIncluded({own.GetOrigin()}, plane);
}

QORMathPoint QORAnnCurve::GetStartPoint(unsigned char inside) const {
  QORMathPoint start, end;
  QORAnnCurvesServices::GetEndPoints(curve_, start, end, inside);
  return start;
}

QORMathPoint QORAnnCurve::GetEndPoint(unsigned char inside) const {
  QORMathPoint start, end;
  QORAnnCurvesServices::GetEndPoints(curve_, start, end, inside);
  return end;
}

HRESULT QORAnnCurve::GetLength(double& length) const {
  const QORAnnTemporaryContainer own;
  QORCurve_var curve;
  // Goes through GetCurve and not curve_, because a QORAnnCircle leaves curve_ unset and builds
  // its curve on demand.
  const HRESULT result = GetCurve(curve, own);
  if (SUCCEEDED(result)) length = QORAnnCurvesServices::GetLength(curve);
  return result;
}

HRESULT QORAnnCurve::GetSupportPlane(QORMathPlane& plane) const {
  return AnnMissing(curve_) ? E_UNEXPECTED : QORAnnCurvesServices::GetSupportPlane(curve_, plane);
}

// ------------------------------------------------------------------------------------------------------- Relimitation

HRESULT QORAnnCurve::InnerRelimitation(const QORMathPoint& first, const QORMathPoint& second, int) {
  return Relimit(first, second, 1);
}

// Cuts a temporary curve and takes it over only when that worked, so a failed cut leaves the
// object as it was. For a QORAnnCircle, GetCurve builds the circle and TakeOver reads its values
// back. TakeOver has to run while own still holds the curve.
HRESULT QORAnnCurve::Relimit(const QORMathPoint& first, const QORMathPoint& second, int mode) {
  const QORAnnTemporaryContainer own;
  try {
    QORCurve_var curve;
    HRESULT result = GetCurve(curve, own);
    if (SUCCEEDED(result)) result = QORAnnCurvesServices::RelimitCurve(curve, first, second, mode);
    return SUCCEEDED(result) ? TakeOver(curve) : result;
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
    return E_FAIL;
  }
}

HRESULT QORAnnCurve::TakeOver(const QORCurve_var& curve) {
  curve_ = CopyOf(curve);
  return S_OK;
}

// --------------------------------------------------------------------------------------------------------- Projection

HRESULT QORAnnCurve::ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const {
  if (AnnMissing(curve_)) return E_UNEXPECTED;
  const HRESULT result = ProjectCurve(curve_, plane, projection);
  if (SUCCEEDED(result) && QORPXMOrientAttr::IsReversed(curve_)) projection->ReverseDirection();
  return result;
}

static QORAnn2DGeoObject* WrapCanonical(const QORPCurve_var& curve, const QORAnnConfiguration& configuration) {
  const QORSurLimits box = curve->GetUVBox();
  const QORMathPoint2D low(box.GetLow().GetU(), box.GetLow().GetV()), high(box.GetHigh().GetU(), box.GetHigh().GetV());
  // Comes before the tests for a type, since a line seen end on shrinks to a point.
  if (low.DistanceTo(high) <= GetAnnTolerance(AnnLength)) return new QORAnnPoint2D(low, configuration);
  if (const QORPLine_var line = curve) return new QORAnnLine2D(line, configuration);
  if (const QORPCircle_var circle = curve) return new QORAnnCircle2D(circle, configuration);
  if (const QORPEllipse_var ellipse = curve) return new QORAnnEllipse2D(ellipse, configuration);
  return nullptr;
}

// A flat curve that is seen along its plane runs on a line, maybe to and fro. Null: it doesn't.
static QORAnn2DGeoObject* WrapStraight(const QORPCurve_var& curve, const QORAnnConfiguration& configuration) {
  const std::vector<QORMathPoint> points = QORSampleCurve(curve);
  const QORMathPoint start = points.front();
  const QORMathPoint farthest =
      *std::ranges::max_element(points, {}, [&](const auto& each) { return start.DistanceTo(each); });
  if (start.DistanceTo(farthest) <= GetAnnTolerance(AnnLength)) return nullptr;
  const QORMathLine line(start, farthest);
  const auto isBeside = [&](const QORMathPoint& point) { return line.DistanceTo(point) > GetAnnTolerance(AnnLength); };
  if (std::ranges::any_of(points, isBeside)) return nullptr;

  // Both ends begin at the lower limit and are pushed outwards by the turning points. With that
  // limit at 0 and turns at 8 and -2, the line runs from -2 to 8, whichever way the curve goes.
  QORCrvParam ends[] = {curve->GetLimits().low, curve->GetLimits().low};
  const auto getReach = [&](const QORCrvParam& at) { return (curve->EvalPoint(at) - start) * line.GetDirection(); };
  for (const QORCrvParam& turn : QORListTurnsAlong(line.GetDirection(), curve)) {
    if (getReach(turn) < getReach(ends[0])) ends[0] = turn;
    if (getReach(turn) > getReach(ends[1])) ends[1] = turn;
  }
  return new QORAnnLine2D(curve->EvalUV(ends[0]), curve->EvalUV(ends[1]), configuration);
}

HRESULT QORAnnCurve::ProjectCurve(const QORCurve_var& curve, const QORMathPlane& plane,
                                  QORAnn2DGeoObject*& projection) const {
  const QORAnnTemporaryContainer own;
  try {
    QORListValQORBaseUnknown_var flat;
    if (!QORCreateProjection(own, curve, plane, flat)) return E_FAIL;
    const QORPCurve_var seen = flat[1];
    QORAnn2DGeoObject* found = WrapCanonical(seen, Configuration());
    if (!found) {
      const double tolerance = Configuration().IsEffective(SinceLengthTolerance) ? GetAnnTolerance(AnnLength) : 1e-5;
      const QORPCurve_var canonical = QORCreateCurveToCanonic(own, seen, seen->GetLimits(), tolerance);
      // WrapStraight gets its turn only if no canonical curve was found. A canonical curve that
      // WrapCanonical can't wrap ends up as a QORAnnCurve2D below, like one that isn't straight.
      found = canonical ? WrapCanonical(canonical, Configuration()) : WrapStraight(seen, Configuration());
    }
    projection = found ? found : new QORAnnCurve2D(seen, Configuration());
    return S_OK;
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
    return E_FAIL;
  }
}

void QORAnnCurve::GetProjectedAngles(const QORMathPlane& view, const QORMathPoint2D& centre,
                                     const QORMathVector2D& majorAxis, double& start, double& end) const {
  start = 0;
  end = QOR2PI;
  if (IsClosed()) return;
  // Polar angles about the projected centre, counted from the major axis. The start may exceed the
  // end when the arc crosses that axis, as with 300 and 40 degrees.
  const auto angleOf = [&](const QORMathPoint& point) {
    return majorAxis.GetOrientedAngleTo(ToView(point, view) - centre);
  };
  start = angleOf(GetStartPoint());
  end = angleOf(GetEndPoint());
  QORMathPlane own;
  GetSupportPlane(own);
  if (own.GetNormal() * view.GetNormal() < 0) std::swap(start, end);  // seen from the back it runs the other way
}

// Moves along the tangent, found as the cross product of normal and radius. This needs a support
// plane with its origin at the centre, as QORAnnCircle provides. A positive distance goes
// counter-clockwise about the normal: from (5, 0) on a circle about the origin towards +y.
QORMathPoint QORAnnCurve::GetPointBeside(const QORMathPoint& point, double distance) const {
  QORMathPlane own;
  GetSupportPlane(own);
  return point + distance * QORMathDirection(Cross(own.GetNormal(), point - own.GetOrigin()));
}
