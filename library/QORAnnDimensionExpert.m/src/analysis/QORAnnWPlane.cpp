/*
 * Finds the line that a planar face shows as when the view looks along it, for a dimension to
 * attach to. Extract first computes a trace, where the plane of the face meets the view plane. It
 * then looks for a truer extent, in a section of the face and, failing that, in its outer
 * boundary. The truer line replaces the trace only if it passes the tests in Extract. RealB of the
 * record tells a later call whether the boundary supplied the line.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWPlane.h"

#include <algorithm>
#include <cmath>

#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnVersions.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOrienter.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWEdge.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

namespace {

constexpr double lengthTolerance = GetAnnTolerance(AnnLength);

// In the record of a dimension: its line comes from the boundary of the face.
constexpr double byBoundary = -10;

// The extents are not compared: a segment from 0 to 10 and one from 20 to 30 on the same line
// still pass. A point has no direction to compare, so it fails.
bool AreOnOneLine(const QORAnnLine& first, const QORAnnLine& second) {
  if (first.IsPoint() || second.IsPoint()) return false;
  const QORMathLine line = first.AsLine();
  return line.GetDirection().IsParallel(second.GetDirection()) &&
         line.DistanceTo(second.GetStartPoint()) < lengthTolerance;
}

// Whether the parameter box belongs to an unbounded plane.
bool IsUnbounded(const QORSurLimits& limits) {
  // The smallest of the four bounds decides, so a face that is limited on even one side counts as
  // bounded.
  constexpr double farAway = 0.9 * GetAnnTolerance(AnnInfinity);
  const QORSurParam low = limits.GetLow(), high = limits.GetHigh();
  return std::min({std::abs(low.u), std::abs(low.v), std::abs(high.u), std::abs(high.v)}) > farAway;
}

}  // namespace

QORPlane_var QORAnnWPlane::GetSurface() const {
  const QORBaseUnknown_var geometry = annotable_ ? annotable_->GetCanonicalGeometry(-1, 0) : QORBaseUnknown_var();
  return geometry ? QORAnnSurfEval(geometry, QORAnnSurfEval::AsStored, GetWireConfiguration()).AsPlane()
                  : QORPlane_var();
}

// The angle is measured on the normal while the answer is about the face, so two results are
// swapped: a normal that lies in the view plane means a face seen edge-on, which is reported as
// vwAlongAxis.
QORAnnViewing QORAnnWPlane::GetOrientation() const {
  const QORPlane_var surface = GetSurface();
  if (!surface) return vwUnset;
  QORMathTransformation place;
  annotable_->GetDittoTransfo(place);
  const QORAnnViewing normal =
      QORAnnOrienter::GetOrientation((place * surface->GetPlane()).GetNormal(), plane_.GetNormal());
  return normal == vwAlongAxis ? vwAxisInPlane : normal == vwAxisInPlane ? vwAlongAxis : normal;
}

HRESULT QORAnnWPlane::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) {
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  // Only a face seen edge-on shows as a line. Past this check the two planes are not parallel, so
  // they do meet.
  if (GetOrientation() != vwAlongAxis) return E_FAIL;
  const QORAnnConfiguration& configuration = GetWireConfiguration();
  const QORPlane_var surface = GetSurface();
  QORAnnLine trace(configuration), better(configuration);
  if (FAILED(GetProjectionByGeometry(surface, trace))) return E_UNEXPECTED;

  QORAnnAssociativity found;
  HRESULT result = GetProjectionBySection(better, found);
  if (FAILED(result)) {
    // Along a side of the parameter box the trace is as long as the face already. A dimension that was made on the
    // trace, or on a cut, still counts in its direction when the view was turned since.
    QORMathDirection u, v;
    surface->GetPlane().GetDirections(u, v);
    if (!trace.GetDirection().IsParallel(u) && !trace.GetDirection().IsParallel(v))
      result = GetProjectionByTopo(better);
    // The boundary mark is written only for a new dimension or one that carried it before. A
    // dimension without the mark instead gets the boundary line turned to the sense of its trace.
    const bool wasOnTrace = GetParent() && GetStoredRecord().RealB != byBoundary;
    if (SUCCEEDED(result) && !wasOnTrace) found.RealB = byBoundary;
    if (SUCCEEDED(result) && wasOnTrace && trace.GetDirection() * better.GetDirection() < 0) better.SetOrientation(-1);
  }
  // With SinceSteadyTraces in effect, a better line that lies off the trace is dropped and the
  // trace is returned. RealB then stays as the caller passed it.
  if (SUCCEEDED(result) && (AreOnOneLine(trace, better) || !configuration.IsEffective(SinceSteadyTraces))) {
    const bool keepsSense = configuration.IsEffective(SinceKeptSense) && !configuration.IsEffective(SinceFreeSense);
    // Two unit directions on one line give a product of 1 or -1, so 0.5 tells the same sense from
    // the opposite one.
    if (keepsSense && trace.GetDirection() * better.GetDirection() < 0.5) better.SetOrientation(-1);
    trace = better;
    record.RealB = found.RealB;
    if (found.Parameter > 0) {  // the plane runs through a hole, which leaves several pieces of the line
      record.Parameter = found.Parameter;
      record.RealA = found.RealA;
    }
  }
  geometry = trace;
  MeasurePick(geometry);
  return S_OK;
}

// Where the face's plane meets that of the view, as far as the parameter box of the face reaches.
HRESULT QORAnnWPlane::GetProjectionByGeometry(const QORPlane_var& surface, QORAnnLine& line) const {
  if (AnnMissing(surface)) return E_UNEXPECTED;
  QORMathTransformation place;
  const bool isPlaced = SUCCEEDED(annotable_->GetDittoTransfo(place));
  QORMathLine meeting({}, QORMathVector(1, 0, 0));
  // The view plane is taken into the part's coordinates so that the surface and its limits can be
  // used as stored. The ends are placed again when the line is built.
  if (!surface->GetPlane().Intersect(isPlaced ? place.Inverse() * plane_ : plane_, meeting)) return E_FAIL;
  const auto getParam = [&](const QORMathPoint& point) {
    return (point - meeting.GetOrigin()) * meeting.GetDirection();
  };

  const QORFace_var face = annotable_->GetCanonicalGeometry(-1, 0);
  const QORSurLimits limits = face ? face->GetLimits() : surface->GetLimits();
  // Only two opposite corners of the box are projected, and from may exceed to. On an oblique line
  // they can fall short of the face: in a square from (0,0) to (10,10), a line along (1,-1) gets
  // the same value for both corners and takes the fixed stretch from -2 to 2 instead.
  double from = getParam(surface->EvalPoint(limits.GetLow())), to = getParam(surface->EvalPoint(limits.GetHigh()));
  if (IsUnbounded(limits)) {
    const double middle = getParam(surface->GetPlane().GetOrigin()), reach = 2 * GetAnnTolerance(AnnInfinity);
    from = middle - reach;
    to = middle + reach;
  } else if (std::abs(to - from) <= lengthTolerance) {
    from = -2;
    to = 2;
  }
  line = QORAnnLine(place * meeting.EvalPoint(from), place * meeting.EvalPoint(to), GetWireConfiguration());
  return S_OK;
}

// Where the plane of the view cuts the face.
HRESULT QORAnnWPlane::GetProjectionBySection(QORAnnLine& line, QORAnnAssociativity& record) const {
  int type = 0;
  annotable_->GetCompute3DType(type);
  constexpr int wholeFace = 1;
  // Failing here sends Extract on to the boundary.
  if (type == wholeFace) return E_FAIL;
  std::unique_ptr<QORAnnAnnotable> cut(annotable_->Copy());
  const auto* parent = GetParent();
  // If the parent still knows its selection point, the cut is made from that selection instead of
  // the plain copy.
  if (QORMathPoint2D pick; parent && SUCCEEDED(parent->GetSelectionPoint(pick)))
    cut = std::make_unique<QORAnnSelection>(*parent, pick);
  QORAnn3DGeometry found;
  QORAnnAssociativity foundRecord;
  QORAnnSection(plane_, cut.get()).Extract(found, foundRecord);
  const auto* cutLine = found.Get<QORAnnLine>();
  if (!cutLine) return E_FAIL;
  line = *cutLine;
  // The record is handed over only on success, so a failed section leaves the caller's record as
  // it was.
  record = foundRecord;
  return S_OK;
}

// How far the boundary of the face reaches, as the view shows it.
HRESULT QORAnnWPlane::GetProjectionByTopo(QORAnnLine& line) const {
  QORBaseUnknown_var element;
  annotable_->GetGeometry(element);
  const QORFace_var face = element;
  if (!face || IsUnbounded(face->GetLimits())) return E_FAIL;
  try {
    QORListValQORBaseUnknown_var edges;
    constexpr int outerLoop = 1;
    face->ListLoopEdges(outerLoop, edges);
    std::vector<QORMathPoint2D> ends;
    for (const QORBaseUnknown_var& edge : edges) {
      const QORAnnAnnotable alone(annotable_->GetView(), edge, GetWireConfiguration());
      QORAnn3DGeometry geometry;
      QORAnn2DGeometry shown;
      QORAnnAssociativity ignored;
      QORAnnWEdge(plane_, &alone).Extract(geometry, ignored);
      geometry.ProjectOnPlane(plane_, shown);
      // Edges that do not show as lines add nothing to the extent.
      if (shown.GetGeometryType() != d2Line) continue;
      ends.push_back(shown.GetStartPoint());
      ends.push_back(shown.GetEndPoint());
    }
    if (ends.empty()) return E_FAIL;
    // Seen edge-on, the ends lie along one line, so the first edge's direction can order them:
    // ends at 0, 4, 4 and 10 give 0 and 10. The result runs the same way as that edge.
    const QORMathVector2D along = ends[1] - ends[0];
    const auto [low, high] = std::minmax_element(ends.begin(), ends.end(), [&](const auto& a, const auto& b) {
      return (a - ends[0]) * along < (b - ends[0]) * along;
    });
    if (low->DistanceTo(*high) <= lengthTolerance) return E_FAIL;
    line = QORAnnLine(plane_.EvalPoint(low->x, low->y), plane_.EvalPoint(high->x, high->y), GetWireConfiguration());
    return S_OK;
  } catch (const QORError::ThrowSmartPtr&) {
    // The error is reported, yet Extract still succeeds, with the trace.
    AnnUnexpectedError("QORAnnWPlane::GetProjectionByTopo");
    return E_FAIL;
  }
}
