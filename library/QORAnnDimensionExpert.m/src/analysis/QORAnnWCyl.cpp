/*
 * Measures a cylindrical wall for a drawing view and ties a dimension on its circle to a rim of
 * the part. The constructor stores axis, radius and angles, from which GetCircle builds an arc.
 * Extract takes the geometry from the base class and, if it is a circle, may move it to the rim
 * that FindRim selects among the edges from ListEdges, or replace it by an ellipse. The number of
 * that rim's border goes into RealA of the record, by which the same rim can be found again.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWCyl.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/generated.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWDerived.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnEdgeEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

namespace {

// Compares numbers, since a record keeps a border as RealA and not as a label. An edge that
// carries the border among its other labels matches, too.
bool HasBorder(const QOREdge_var& edge, double border) {
  const auto isSame = [border](const std::string& label) { return QORAnnWDerived::PackBorder(label) == border; };
  return isSame(edge->GetLabel()) || std::ranges::any_of(edge->GetOtherLabels(), isSame);
}

}  // namespace

QORAnnWCyl::QORAnnWCyl(const QORMathPlane& plane, const QORAnnAnnotable* annotable) : QORAnnWRuled(plane, annotable) {
  if (!annotable_) return;
  const QORCylinder_var cylinder =
      QORAnnSurfEval(GetWholeSurface(), QORAnnSurfEval::AsStored, GetWireConfiguration()).AsCylinder();
  if (AnnMissing(cylinder)) return;
  SetAxis(cylinder->GetAxis());
  startRadius_ = endRadius_ = cylinder->GetRadius() * scale_;
  // The wall may be less than a full turn: GetCircle draws its arc between these two angles.
  startAngle_ = cylinder->GetLimits().GetLow().GetU();
  endAngle_ = cylinder->GetLimits().GetHigh().GetU();
  constexpr double halfAngle = 0;
  MeasureAxis(cylinder, halfAngle);
}

std::vector<QORAnnWRound::Shape> QORAnnWCyl::ListShapes(QORAnnViewing viewing) const {
  if (!line_) return {};
  return viewing == vwAlongAxis ? std::vector<Shape>{{}} : ListSides();
}

HRESULT QORAnnWCyl::PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const {
  if (!line_) return E_FAIL;
  shape = IsAxisPicked() ? Shape{ctAxis} : viewing == vwAlongAxis ? Shape{} : PickSide(pick);
  return S_OK;
}

HRESULT QORAnnWCyl::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) {
  const HRESULT result = QORAnnWRuled::Extract(geometry, record);
  if (FAILED(result) || geometry.GetGeometryType() != d3Circle) return result;
  const QORAnnAssociativity stored = GetStoredRecord();
  // Set ahead of the returns below, so that the stored border survives when no rim is looked for
  // or found.
  record.RealA = stored.RealA;
  // From the end all rims are one circle, wherever the wall ends. Somebody who picks that means the one in front.
  const bool isAslant = GetOrientation() == vwOblique;
  // Unless the view is oblique, a dimension that has a parent keeps the circle of the base class.
  if (!isAslant && GetParent()) return result;
  const std::optional<Rim> rim = FindRim(stored.RealA);
  // In an oblique view a centre or a side needs a real rim to lie on; anything else can do with
  // the circle from the base class.
  if (!rim) return isAslant && (stored.CurvePoint == apCenter || stored.IsOnSide()) ? E_FAIL : result;
  record.RealA = rim->border;
  if (isAslant && !rim->isCircle) {
    geometry = rim->curve;
    return result;
  }
  const auto& circle = *geometry.Get<QORAnnCircle>();
  // Only the centre moves to the rim: radius, directions and angle stay those of the wall.
  geometry = QORAnnCircle(rim->GetCentre(), circle.GetRadiusVector(), circle.GetFirstDirection(),
                          circle.GetSecondDirection(), circle.GetAngle(), GetWireConfiguration());
  return result;
}

HRESULT QORAnnWCyl::GetCircle(int, QORAnnCircle& circle) const {
  if (!line_) return E_FAIL;
  const QORMathDirection u = axis_.GetFirstDirection(), v = axis_.GetSecondDirection();
  const QORMathVector toStart = startRadius_ * (std::cos(startAngle_) * u + std::sin(startAngle_) * v);
  // Of the circles at the two ends the one that the view shows in front.
  const QORMathPoint start = line_->GetStartPoint(), end = line_->GetEndPoint();
  // With the start at 0 and the end at 20 along the normal, the end is taken. If both are equally
  // far in front, it is the start.
  const QORMathPoint& centre = (end - start) * plane_.GetNormal() > 0 ? end : start;
  circle = QORAnnCircle(centre, toStart, u, v, endAngle_ - startAngle_, GetWireConfiguration());
  return S_OK;
}

QORMathPoint QORAnnWCyl::Rim::GetCentre() const {
  QORMathPoint centre;
  curve.GetCenter(centre);
  return centre;
}

// Those that were drawn where somebody picked, else all that the faces have.
std::vector<QOREdge_var> QORAnnWCyl::ListEdges() const {
  const auto* selection = GetSelection();
  QORIDrawItem_var item;
  // An empty list counts as nothing drawn, and the faces are asked instead.
  if (selection && SUCCEEDED(selection->GetDrawItem(item)))
    if (const std::unique_ptr<QORListPtrQOREdge> drawn(item->GetEdges()); drawn && drawn->Size())
      return {drawn->begin(), drawn->end()};
  std::vector<QOREdge_var> edges;
  for (const QORFace_var face : annotable_->ListElements())
    if (face)
      for (const QOREdge_var edge : face->ListEdges()) edges.push_back(edge);
  return edges;
}

std::optional<QORAnnWCyl::Rim> QORAnnWCyl::FindRim(double border) const {
  std::optional<Rim> best;
  for (const QOREdge_var& edge : ListEdges()) {
    const QORAnnEdgeEval evaluated(edge);
    const QOREllipse_var round = evaluated.GetCanonicalGeometry();  // a circle is one, too
    // Without a stored border each round edge is a candidate, and the foremost wins.
    if (!round || (border > 0 && !HasBorder(edge, border))) continue;
    // An edge that matched by one of its other labels is recorded under its main one.
    Rim rim{QORAnnWDerived::PackBorder(edge->GetLabel()), QORAnnEllipse(round, GetWireConfiguration()),
            evaluated.GetEdgeType() == etCircle};
    double start;
    rim.curve.GetStartAngle(&start);
    rim.curve.SetEndAngle(start + QOR2PI);  // others may have cut it in pieces
    // Must come before the centres are compared, as the normal of the view is in the placed
    // coordinates.
    rim.curve.ApplyTransformation(place_);
    // Of centres at 0, 12 and 5 along the normal, the one at 12 stays. Among equals the first is
    // kept, so an edge that is listed twice changes nothing.
    if (!best || (rim.GetCentre() - best->GetCentre()) * plane_.GetNormal() > 0) best = rim;
  }
  return best;
}
