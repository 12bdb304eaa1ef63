#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOperator3D2D.h"

#include <algorithm>

#include "host/modeler/topology.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnEllipse.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnProjection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWCone.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWCyl.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWEdge.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWPlane.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWPoint.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRevol.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWSphere.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"

namespace {

template <class Wire>
QORAnnWire* Make(const QORMathPlane& plane, const QORAnnAnnotable* annotable) {
  return new Wire(plane, annotable);
}

// Which analyzer is for which element. Elements that are no surface have the surface type stUndef; faces count as their
// surface.
const struct {
  QORAnn3DType type;
  QORAnnSurfType surface;
  QORAnnWire* (*make)(const QORMathPlane& plane, const QORAnnAnnotable* annotable);
} analyzers[] = {
    {d3Point, stUndef, Make<QORAnnWPoint>},   {d3Vertex, stUndef, Make<QORAnnWPoint>},
    {d3Line, stUndef, Make<QORAnnWEdge>},     {d3Circle, stUndef, Make<QORAnnWEdge>},
    {d3Ellipse, stUndef, Make<QORAnnWEdge>},  {d3Conic, stUndef, Make<QORAnnWEdge>},
    {d3Curve, stUndef, Make<QORAnnWEdge>},    {d3Edge, stUndef, Make<QORAnnWEdge>},
    {d3Surface, stPlane, Make<QORAnnWPlane>}, {d3Surface, stCylinder, Make<QORAnnWCyl>},
    {d3Surface, stCone, Make<QORAnnWCone>},   {d3Surface, stSphere, Make<QORAnnWSphere>},
    {d3Surface, stTorus, Make<QORAnnWTorus>}, {d3Surface, stRevolution, Make<QORAnnWRevol>},
};

// Whether the axis of a round face is meant: a section doesn't cut that.
bool IsOfAxis(const QORAnnAnnotable& annotable) {
  QORAnnSurfType surface;
  annotable.GetSurfType(surface);
  if (surface == stUndef || surface == stPlane) return false;
  if (const auto selection = dynamic_cast<const QORAnnSelection*>(&annotable)) {
    QORAnnInfo info;
    selection->GetInfo(info);
    return info == AnnPickAxis;
  }
  QORAnnAssociativity record;
  annotable.GetAssociativity(record);
  // So is it where the centre of a circle was, once the cut runs along the hole.
  QORAnnViewing viewing = vwUnset;
  if (record.Contour == ctUndefined && record.CurvePoint == apCenter) annotable.GetOrientation(viewing);
  return record.Contour == ctAxis || viewing == vwAxisInPlane;
}

// Whether a section cuts most of that ellipse out of a face, and so goes across it. Along it shows little more than two
// walls. What others have cut into the wall doesn't matter.
bool GoesAcross(QORAnnEllipse ellipse, const QORAnnLine& axis) {
  double start;
  ellipse.GetStartAngle(&start);
  ellipse.SetEndAngle(start + QOR2PI);
  const QORMathVector along = axis.GetEndPoint() - axis.GetStartPoint();
  QORMathPoint ends[2];
  if (FAILED(ellipse.GetTheTwoExtremums(along, ends[0], ends[1]))) return false;
  const auto getPlace = [&](const QORMathPoint& end) {
    return (end - axis.GetStartPoint()) * along / along.SquareNorm();
  };
  const auto [low, high] = std::minmax({getPlace(ends[0]), getPlace(ends[1])});
  return std::min(high, 1.0) - std::max(low, 0.0) > (high - low) / 2;
}

// Whether somebody who picks the axis of a round face means the centre of what a section cuts there: that of a tube
// which is cut across, however it is bent.
bool IsPickedAcross(const QORMathPlane& plane, const QORAnnAnnotable& face) {
  QORISpecObject_var profile;
  face.GetCuttingProfile(profile);
  if (!profile || !dynamic_cast<const QORAnnSelection*>(&face)) return false;
  QORAnnSurfType surface;
  QORAnnViewing viewing;
  face.GetSurfType(surface);
  face.GetOrientation(plane, viewing);
  const bool hasAxis = surface == stCylinder || surface == stCone;
  if (hasAxis ? viewing != vwOblique : surface == stRevolution && viewing == vwAxisInPlane) return false;

  QORAnn3DGeometry cut, axis;
  QORAnnAssociativity ignored;
  QORAnnSection(plane, &face).Extract(cut, ignored);
  if (!hasAxis) {
    QORAnn2DGeometry shown;
    cut.ProjectOnPlane(plane, shown);
    return shown.GetCentre().has_value();
  }
  const auto ellipse = cut.Get<QORAnnEllipse>();
  if (!ellipse) return false;
  const std::unique_ptr<QORAnnAnnotable> whole(face.Copy());
  whole->SetCuttingProfile(nullptr);
  QORAnnOperator3D2D(plane, whole.get()).Generate3D(axis, ignored);
  const auto line = axis.Get<QORAnnLine>();
  return line && GoesAcross(*ellipse, *line);
}

std::unique_ptr<QORAnnAnnotable> CopyForAnalysis(const QORMathPlane& plane, const QORAnnAnnotable* annotable) {
  if (AnnMissing(annotable)) return nullptr;
  std::unique_ptr<QORAnnAnnotable> copy(annotable->Copy());
  if (IsOfAxis(*copy) && !IsPickedAcross(plane, *copy)) copy->SetCuttingProfile(nullptr);
  return copy;
}

QORMathPlane GetPlane(const QORAnnAnnotable* annotable) {
  QORMathPlane plane;
  if (annotable) annotable->GetViewPlaneAfterTransfo(plane);
  return plane;
}

// Whether a dimension hangs on a line of the silhouette that a round face shows aslant. Only such a pick leaves a rank
// without a contour.
bool IsOnSilhouette(const QORAnnAnnotable& annotable, const QORMathPlane& plane) {
  if (!AnnDimOnComplexSurface || !dynamic_cast<const QORAnnParent*>(&annotable)) return false;
  QORAnnAssociativity record;
  QORAnnViewing viewing;
  annotable.GetAssociativity(record);
  annotable.GetOrientation(plane, viewing);
  return viewing == vwOblique && record.Contour == ctUndefined && record.Parameter >= 1;
}

}  // namespace

QORAnnOperator3D2D::QORAnnOperator3D2D(const QORMathPlane& plane, const QORAnnAnnotable* annotable)
    : annotable_(CopyForAnalysis(plane, annotable)), plane_(plane) {}
QORAnnOperator3D2D::QORAnnOperator3D2D(const QORAnnAnnotable* annotable)
    : QORAnnOperator3D2D(GetPlane(annotable), annotable) {}
QORAnnOperator3D2D::~QORAnnOperator3D2D() = default;

QORAnnWire* QORAnnOperator3D2D::CreateWire() const {
  if (AnnMissing(annotable_)) return nullptr;
  QORISpecObject_var profile;
  annotable_->GetCuttingProfile(profile);
  if (profile) return new QORAnnSection(plane_, annotable_.get());
  QORAnn3DType type;
  QORAnnSurfType surface;
  annotable_->Get3DType(type);
  annotable_->GetSurfType(surface);
  if (type == d3Face && surface != stPlane && IsOnSilhouette(*annotable_, plane_))
    return new QORAnnProjection(plane_, annotable_.get());
  if (type == d3Face) type = d3Surface;
  for (const auto& each : analyzers)
    if (each.type == type && each.surface == surface) return each.make(plane_, annotable_.get());
  if (type == d3Surface && AnnDimOnComplexSurface) return new QORAnnProjection(plane_, annotable_.get());
  return nullptr;
}

HRESULT QORAnnOperator3D2D::Generate3D(QORAnn3DGeometry& geometry, QORAnnAssociativity& record, QORCell_var& cell) {
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  QORBaseUnknown_var element;
  annotable_->GetGeometry(element);
  cell = element;
  HRESULT result = S_OK;
  QORISpecObject_var profile;
  annotable_->GetCuttingProfile(profile);
  // Only a cut is a cell of its own; a silhouette belongs to its face.
  if (const std::unique_ptr<QORAnnWire> wire{CreateWire()})
    result = profile ? wire->Extract(geometry, record, cell) : wire->Extract(geometry, record);
  else
    geometry = QORAnn3DGeometry();
  if (FAILED(result)) geometry = QORAnn3DGeometry();  // some of what was asked for may have been found
  result_ = geometry;
  return result;
}

HRESULT QORAnnOperator3D2D::Generate3D(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) {
  QORCell_var cell;
  return Generate3D(geometry, record, cell);
}

HRESULT QORAnnOperator3D2D::Set3DGeometry(const QORAnn3DGeometry& geometry) {
  result_ = geometry;
  return S_OK;
}

HRESULT QORAnnOperator3D2D::Generate2D(QORAnn2DGeometry& geometry) const {
  return result_.ProjectOnPlane(plane_, geometry);
}

HRESULT QORAnnOperator3D2D::ListGeometry(QORAnnListing& listing) const {
  listing = {};
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  QORISpecObject_var profile;
  QORAnnSurfType surface;
  QORAnnViewing viewing;
  annotable_->GetCuttingProfile(profile);
  annotable_->GetSurfType(surface);
  annotable_->GetOrientation(plane_, viewing);
  // A plane has a line to measure from where it is seen edge-on, a round face when its axis lies straight.
  const bool isSeenStraight = profile || surface == stUndef || surface == stSphere || viewing == vwAlongAxis ||
                              (surface != stPlane && viewing == vwAxisInPlane);
  std::unique_ptr<QORAnnWire> wire;
  if (isSeenStraight)
    wire.reset(CreateWire());
  else if (surface != stPlane && AnnDimOnComplexSurface)
    wire = std::make_unique<QORAnnProjection>(plane_, annotable_.get());
  else if (surface == stCylinder || surface == stCone)
    wire.reset(CreateWire());  // aslant their sides are straight as well
  return wire ? wire->ListGeometry(listing) : E_FAIL;
}
