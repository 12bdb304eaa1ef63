/*
 * Measures, projects onto, limits, moves and copies curves in space and in a plane. Projection in
 * a plane is lifted into space and done there, so both kinds share one search for the nearest
 * foot. Limiting turns two points into parameters by that projection, and a common helper then
 * sets them and picks the side of a closed conic by its length. GetPCurveFromItem brings this
 * together: it takes the curve of a drawing element or connector as a new one and cuts it between
 * two points. No state is kept between calls.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnCurvesServices.h"

#include <cmath>

#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "interfaces/connector.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwBrokenViewServices.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

namespace {

constexpr double length = GetAnnTolerance(AnnLength);

// The curve's limits. Those of a closed one are moved inwards when that is asked for, by the same tiny length on any
// curve, so that its two ends are distinct points.
QORCrvLimits GetEnds(const QORCurve_var& curve, bool inside) {
  const QORCrvLimits limits = curve->GetLimits();
  if (!inside || !curve->IsClosed()) return limits;
  // Dividing the length by the size of the derivative turns it into a step of the parameter: where
  // that size is 50, the parameter moves by a fiftieth of the length. A derivative of zero gives
  // no step, which avoids the division and leaves that end in place.
  const auto step = [&curve](const QORCrvParam& at) {
    QORMathVector speed;
    curve->Eval(at, nullptr, &speed);
    return speed.Norm() > 0 ? 10 * GetAnnTolerance(AnnNumeric) / speed.Norm() : 0.0;
  };
  return {limits.GetLow() + step(limits.GetLow()), limits.GetHigh() - step(limits.GetHigh())};
}

// Limits the curve to what runs from one place to the other. Of a complete conic mode 1 keeps the shorter side and mode
// 2 the longer one; two halves are as good as each other.
void Relimit(const QORCurve_var& curve, const QORCrvParam& from, const QORCrvParam& to, int mode) {
  const bool isConic = QORConic_var(curve) || QORPCircle_var(curve) || QORPEllipse_var(curve);
  // Whether the curve is closed and how long it is must be asked before the new limits are set;
  // afterwards it is only the piece between them.
  const bool hasSides = isConic && curve->IsClosed();
  const double whole = QORAnnCurvesServices::GetLength(curve);
  curve->SetLimits({from, to});
  if (!hasSides) return;
  // On a circle of length 100 a piece of 70 has an excess of 20, so mode 1 changes to the other
  // 30. A piece of 30 has -20, so mode 2 changes to the other 70. The tolerance keeps two halves
  // from being exchanged by rounding.
  const double excess = QORAnnCurvesServices::GetLength(curve) - whole / 2;
  if ((mode == 1 && excess > length) || (mode == 2 && excess < -length)) {
    const QORCrvLimits other = curve->GetLimits();
    // The other side begins where this one ends and closes a turn after its start: limits 1 and 5
    // become 5 and about 7.28.
    curve->SetLimits({other.GetHigh(), other.GetLow() + QOR2PI});
  }
}

// A second direction for the plane of a straight curve. The rule is arbitrary, but drawings rely on getting the same
// plane again.
QORMathDirection GetSecondDirection(const QORMathDirection& along) {
  // A quarter turn in the xy plane: (1, 0, 0) gives (0, 1, 0).
  if (along.z < length) return QORMathVector(-along.y, along.x, 0);
  // For a direction that rises, the default direction serves unless x is below the tolerance and y
  // is not. So (0, 0.6, 0.8) gets the y axis, which isn't perpendicular to it but still spans a
  // plane with it.
  if (along.x >= length || along.y < length) return {};
  return QORMathVector(along.x, along.y, 0);
}

// Ten points of the curve, the ends included, and the smallest space that holds them.
struct Samples {
  explicit Samples(const QORCurve_var& curve) {
    const QORCrvParam start = curve->GetLimits().GetLow(), whole = curve->GetLimits().GetHigh() - start;
    constexpr int last = 9;
    // The factor is exactly 1 at the last point, so the upper limit itself is sampled.
    for (int i = 0; i <= last; ++i) points.push_back(curve->EvalPoint(start + whole * (1.0 * i / last)));
    FindSpace();
    // Only a curve that seems straight needs a closer look, and a line is known to be straight.
    if (dimension > 1 || QORLine_var(curve) || QORPLine_var(curve)) return;
    points = QORSampleCurve(curve);  // the ten may all lie at the same place of its waves
    FindSpace();
  }
  // Works on whatever the points hold at the moment, so it must run again after they are replaced.
  void FindSpace() {
    QORMathSetOfPoints set(static_cast<int>(points.size()));
    for (int i = 0; i < static_cast<int>(points.size()); ++i) set.SetPoint(i, points[i]);
    QORMathVector third;
    set.GetAffineSpace(origin, first, second, third, dimension);
  }
  std::vector<QORMathPoint> points;
  QORMathPoint origin;
  QORMathVector first, second;
  int dimension;
};

}  // namespace

HRESULT QORAnnCurvesServices::GetEndPoints(const QORCurve_var& curve, QORMathPoint& start, QORMathPoint& end,
                                           unsigned char inside) {
  // A null curve is reported here, while the overload for curves in a plane just answers E_FAIL.
  if (AnnMissing(curve)) return E_UNEXPECTED;
  const QORCrvLimits ends = GetEnds(curve, inside);
  start = curve->EvalPoint(ends.GetLow());
  end = curve->EvalPoint(ends.GetHigh());
  return S_OK;
}

HRESULT QORAnnCurvesServices::GetEndPoints(const QORPCurve_var& curve, QORMathPoint2D& start, QORMathPoint2D& end,
                                           unsigned char inside) {
  if (!curve) return E_FAIL;
  const QORCrvLimits ends = GetEnds(curve, inside);
  start = curve->EvalUV(ends.GetLow());
  end = curve->EvalUV(ends.GetHigh());
  return S_OK;
}

double QORAnnCurvesServices::GetLength(const QORCurve_var& curve) {
  if (!curve) return 0;
  // Measured between the current limits, so the answer changes when the curve is limited anew.
  // Relimit depends on that.
  const QORCrvLimits limits = curve->GetLimits();
  return QORDynCreateMassProperties1D(curve, limits.GetLow(), limits.GetHigh());
}

HRESULT QORAnnCurvesServices::GetSupportPlane(const QORCurve_var& curve, QORMathPlane& plane) {
  if (!curve) return E_FAIL;
  const Samples samples(curve);
  // A straight curve lies in many planes. The one taken starts at the first sample, with its first
  // axis towards the last.
  if (samples.dimension == 1) {
    const QORMathDirection along = samples.points.back() - samples.points[0];
    plane = QORMathPlane(samples.points[0], along, GetSecondDirection(along));
    return S_OK;
  }
  // Points that all coincide, or that need all of space, give no plane.
  if (samples.dimension != 2) return E_FAIL;
  // Already written when a sample turns out to lie too far from it, so the plane means something
  // only with S_OK.
  plane = QORMathPlane(samples.origin, samples.first, samples.second);
  for (const QORMathPoint& point : samples.points)
    if (Distance(point, plane) > length) return E_FAIL;
  return S_OK;
}

// The test for null has to come first, because Samples uses the curve at once.
bool QORAnnCurvesServices::IsStraight(const QORCurve_var& curve) { return curve && Samples(curve).dimension == 1; }

HRESULT QORAnnCurvesServices::GetApproximateGeometry(const QORCurve_var& curve, QORCurve_var& result) {
  if (AnnMissing(curve)) return E_UNEXPECTED;
  // Cleared first, so that a geometry error caught below ends as null and E_FAIL. Exceptions of
  // other types pass through to the caller.
  result = nullptr;
  try {
    result = QORCreateCurveToCanonic(curve->GetFactory(), curve, curve->GetLimits());
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
  }
  return result ? S_OK : E_FAIL;
}

QORPCurve_var QORAnnCurvesServices::CloneTheCurve(const QORPCurve_var& curve, const QORGeoFactory_var& factory) {
  return QORAnnPXMServices::CloneGeometry(curve, factory);
}

HRESULT QORAnnCurvesServices::RelimitCurve(QORCurve_var& curve, const QORMathPoint& first, const QORMathPoint& second,
                                           int mode) {
  // Both points must lie on the curve within the length tolerance. Otherwise the answer is E_FAIL
  // and the curve keeps its limits.
  QORCrvParam from, to;
  double distance;
  for (const auto& [point, param] : {std::pair(&first, &from), std::pair(&second, &to)})
    if (!SimpleProjectionCurve3D(curve, *point, nullptr, *param, distance) || distance > length) return E_FAIL;
  // Only mode 1 is passed on. With any other, 2 included, the piece from the first point to the
  // second is kept, whichever side that is.
  Relimit(curve, from, to, mode == 1 ? mode : 0);
  return S_OK;
}

HRESULT QORAnnCurvesServices::RelimitCurve(QORPCurve_var& curve, const QORMathPoint2D& first,
                                           const QORMathPoint2D& second, int mode) {
  QORCrvParam from, to;
  double distance;
  // Unlike in space, the points may lie away from the curve: the nearest place on it is used,
  // however far that is.
  if (!SimpleProjectionCurve2D(curve, first, nullptr, from, distance) ||
      !SimpleProjectionCurve2D(curve, second, nullptr, to, distance))
    return E_FAIL;
  Relimit(curve, from, to, mode);
  return S_OK;
}

HRESULT QORAnnCurvesServices::PCurveOffset(const QORGeoFactory_var& factory, const QORPCurve_var& curve, double offset,
                                           QORPCurve_var& result) {
  if (!curve || !factory) return E_INVALIDARG;
  const QORPCircle_var source = curve;
  if (!source) {
    result = QORCreateParallel(factory, curve, offset);
    return result ? S_OK : E_FAIL;
  }
  // With radius 10 and offset -15 this is -5. The place at angle 0 then lies 5 beyond the centre
  // on the other side, which is angle π on a circle of radius 5, hence the half turn added to both
  // angles.
  const double radius = source->GetRadius() + offset;
  const double turn = radius < -length ? QORPI : 0;  // it has passed the centre
  // A circle can't shrink to nothing, so when the offset takes up the radius within the tolerance
  // a tiny one of twice the tolerance stands in.
  result = factory->CreatePCircle(std::abs(radius) < length ? 2 * length : std::abs(radius), source->GetCenter(),
                                  source->GetStartAngle() + turn, source->GetEndAngle() + turn, source->GetSupport());
  return result ? S_OK : E_FAIL;
}

HRESULT QORAnnCurvesServices::PCurveTranslate(QORPCurve_var& curve, const QORMathVector2D& vector) {
  if (!curve) return E_INVALIDARG;
  if (!curve->GetFactory()) return E_FAIL;
  // Moves the given curve itself, whereas the overload below leaves its source alone and makes a
  // moved copy.
  QORTransfoManager::TranslateUV(curve, vector);
  return S_OK;
}

HRESULT QORAnnCurvesServices::PCurveTranslate(const QORGeoFactory_var& factory, const QORPCurve_var& curve,
                                              const QORMathPoint2D& from, const QORMathPoint2D& to,
                                              const double* distance, QORPCurve_var& result) {
  if (!curve) return E_INVALIDARG;
  const QORMathVector2D way = to - from;
  result = nullptr;
  try {
    // A distance replaces the length of the way but not its direction, and its sign is dropped.
    // From (0, 0) to (3, 4) the copy moves by (3, 4), or with a distance of -10 by (6, 8).
    result = QORTransfoManager::CopyUV(curve, distance ? QORMathDirection2D(way) * std::abs(*distance) : way, factory);
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
  }
  return result ? S_OK : E_FAIL;
}

unsigned char QORAnnCurvesServices::SimpleProjectionCurve3D(const QORCurve_var& curve, const QORMathPoint& point,
                                                            const QORMathDirection* direction, QORCrvParam& param,
                                                            double& distance, int* count) {
  // Without a direction the point is projected freely, otherwise along it. The count is set even
  // when there is no foot.
  const std::vector<QORCurveFoot> feet = QORCreateProjection(point, curve, direction);
  if (count) *count = static_cast<int>(feet.size());
  const QORCurveFoot* nearest = nullptr;
  // Of feet equally near the first one stays, and one at the infinity tolerance or beyond doesn't
  // count.
  for (const QORCurveFoot& foot : feet)
    if (foot.distance < (nearest ? nearest->distance : GetAnnTolerance(AnnInfinity))) nearest = &foot;
  // The parameter and distance stay untouched here. ProjectPointOnPCurve relies on this to keep
  // its starting values.
  if (!nearest) return 0;
  param = nearest->param;
  distance = nearest->distance;
  return 1;
}

unsigned char QORAnnCurvesServices::SimpleProjectionCurve2D(const QORPCurve_var& curve, const QORMathPoint2D& point,
                                                            const QORMathVector2D* direction, QORCrvParam& param,
                                                            double& distance) {
  if (!curve) return 0;
  const QORMathPlane plane = curve->GetSupport()->GetPlane();
  QORMathDirection along;
  // Taking the origin away turns a point of the plane into a direction in space; without it the
  // position of the plane would be mixed in.
  if (direction) along = plane.EvalPoint(direction->x, direction->y) - plane.GetOrigin();
  return SimpleProjectionCurve3D(curve, plane.EvalPoint(point.x, point.y), direction ? &along : nullptr, param,
                                 distance);
}

HRESULT QORAnnCurvesServices::ProjectPointOnPCurve(const QORPCurve_var& curve, const QORMathPoint2D& point,
                                                   const QORMathVector2D* direction,
                                                   const QORAnnConfiguration& configuration, QORMathPoint2D& projected,
                                                   double& distance, QORMathVector2D* firstDerivative,
                                                   QORMathVector2D* secondDerivative) {
  if (!curve) return E_FAIL;
  const QORCrvLimits limits = curve->GetLimits();
  // If there is no foot, this start and the infinite distance remain, so that an end of the curve
  // can take their place below.
  QORCrvParam place = limits.GetLow();
  distance = GetAnnTolerance(AnnInfinity);
  const bool isFound = SimpleProjectionCurve2D(curve, point, direction, place, distance);
  HRESULT result = isFound ? S_OK : E_FAIL;
  // The ends are left out only when a foot was found along a given direction and the configuration
  // is strict. Otherwise an end 3 away beats a foot 4 away, and the answer becomes S_FALSE.
  if (!isFound || !direction || !configuration.IsEffective(SinceStrictDirections))
    for (const QORCrvParam& end : {limits.GetLow(), limits.GetHigh()})
      if (const double toEnd = curve->EvalUV(end).DistanceTo(point); toEnd < distance) {
        place = end;
        distance = toEnd;
        result = S_FALSE;
      }
  // Evaluated even after E_FAIL, at the lower limit then, so the output is written for every curve
  // that isn't null.
  projected = curve->EvalUV(place, firstDerivative, secondDerivative);
  return result;
}

namespace {

// What the view of a connector shows of it, as a new curve; null for a point, and where there is nothing.
QORPCurve_var CopyFromConnector(const QORIDrwConnector_var& connector, const QORGeoFactory_var& factory,
                                const QORAnnConfiguration& configuration, double& lengthInSpace) {
  QORAnn2DGeometry flat;
  QORAnn3DGeometry inSpace;
  QORPCurve_var curve;
  if (FAILED(QORDrwDimServices::Get2DElem(connector, configuration, flat, inSpace)) ||
      flat.GetGeometryType() == d2Point || FAILED(flat.GetPCurve(factory, curve)))
    return nullptr;
  // Taken from the geometry in space, because the flat curve may be shortened by the projection.
  // It stays as the caller set it when no curve is made.
  inSpace.GetLength(lengthInSpace);
  const QORIDrwEltInView_var element = connector;
  const QORIView_var view = element->GetParentView();
  // Changes the curve in place, before the caller measures or cuts it.
  QORDrwBrokenViewServices::TranslatePCurve(view, curve);
  return curve;
}

}  // namespace

HRESULT QORAnnCurvesServices::GetPCurveFromItem(const QORGeoFactory_var& factory, const QORBaseUnknown_var& item,
                                                QORPCurve_var& result, const QORMathPoint2D* points,
                                                unsigned char use3DLength, double value,
                                                const QORAnnConfiguration& configuration) {
  if (!item || !factory) return E_INVALIDARG;
  // Only a connector fills this in. For other items the length in space stays 0.
  double lengthInSpace = 0;
  if (const QORIDrwConnector_var connector = item) {
    result = CopyFromConnector(connector, factory, configuration, lengthInSpace);
  } else {
    QORGeometry_var shape;
    unsigned char isNew;
    // An item that is neither of these leaves the shape null.
    if (const QORIDrawItem_var generated = item)
      shape = generated->GetGeometry();
    else if (const QORI2DEquivalentGeometry_var element = item)
      element->BuildGeometry(factory, shape, isNew);
    result = CloneTheCurve(shape, factory);  // the element keeps the other and hands it out again
  }
  if (!result) return E_FAIL;
  const double whole = use3DLength ? lengthInSpace : GetLength(result);
  // The value tells which side was measured. Of a whole of 100, a value of 70 means the longer
  // side and 30 the shorter. A whole of 0 says nothing, and the shorter side is taken.
  const bool isLongerSide = whole > 0 && 2 * value > whole;
  // The points, when given, are a pair. If they can't be projected, the curve stays whole and the
  // answer is still S_OK.
  if (points) RelimitCurve(result, points[0], points[1], isLongerSide ? 2 : 1);
  return S_OK;
}
