#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRuled.h"

#include <algorithm>
#include <cmath>

#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWDerived.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"

void QORAnnWRuled::MeasureAxis(const QORElementarySurface_var& surface, double halfAngle) {
  const QORMathLine axis(surface->GetAxis().GetOrigin(), surface->GetAxis().GetThirdDirection());
  const auto setLine = [&](const QORMathPoint& start, const QORMathPoint& end) {
    if (start.DistanceTo(end) > GetAnnTolerance(AnnLength))
      line_ = QORAnnLine(place_ * start, place_ * end, GetWireConfiguration());
  };
  int type = 0;
  annotable_->GetCompute3DType(type);
  constexpr int byExtremums = 2;  // that is how a distance wants it
  QORMathPoint low, high;
  if (!QORFace_var(annotable_->GetCanonicalGeometry(-1, 0))) {
    // An unbounded surface still needs an axis that can be drawn.
    constexpr double unboundedReach = 10;
    const auto limit = [&](double v, double instead) {
      return std::abs(v) > GetAnnTolerance(AnnInfinity) ? instead : v * std::cos(halfAngle);
    };
    const QORSurLimits limits = surface->GetLimits();
    setLine(axis.EvalPoint(limit(limits.GetLow().GetV(), -unboundedReach)),
            axis.EvalPoint(limit(limits.GetHigh().GetV(), unboundedReach)));
  } else if (type == byExtremums && SUCCEEDED(GetFaceExtremumsAlongAxis(axis, low, high))) {
    setLine(low, high);
  } else {
    line_ = JoinPieces();
  }
}

// What the faces of the element cover of the axis together; when they leave a gap, the first alone.
std::optional<QORAnnLine> QORAnnWRuled::JoinPieces() const {
  std::vector<QORAnnLine> pieces;
  for (int i = 1; i <= annotable_->GetGeomListSize(); ++i) {
    QORBaseUnknown_var element;
    annotable_->GetGeometry(element, i);
    constexpr unsigned char asStored = 0;
    const QORAnnSurfEval evaluated(element, asStored, GetWireConfiguration());
    QORElementarySurface_var surface = evaluated.AsCylinder();
    if (!surface) surface = evaluated.AsCone();
    const QORFace_var face = element;
    if (!surface || !face) return std::nullopt;
    const QORSurLimits limits = face->GetLimits();
    if (limits.IsEmpty()) continue;
    const QORMathLine axis(surface->GetAxis().GetOrigin(), surface->GetAxis().GetThirdDirection());
    const auto onAxis = [&](const QORSurParam& corner) { return place_ * axis.Project(surface->EvalPoint(corner)); };
    pieces.emplace_back(onAxis(limits.GetLow()), onAxis(limits.GetHigh()), GetWireConfiguration());
  }
  if (pieces.empty()) return std::nullopt;
  QORListPtrQORAnn3DGeoObject all;
  for (QORAnnLine& piece : pieces) all.Append(&piece);
  const std::unique_ptr<QORAnnLine> joined(QORAnnTopoServices::MergeLines(all));
  const QORAnnLine& axis = joined ? *joined : pieces.front();
  return QORAnnLine(axis.GetStartPoint(), axis.GetEndPoint(), GetWireConfiguration());
}

HRESULT QORAnnWRuled::GetEdge(QORAnnLine& line, const QORMathPlane* plane, int side) const {
  if (!line_) return E_FAIL;
  const QORMathPlane& seen = plane ? *plane : plane_;
  const QORMathVector toLeft = GetWayToLeft(seen);
  if (toLeft == QORMathVector()) return RefuseSides();
  // The sides run where the face turns away from the viewer. Aslant those of a cone don't lie opposite each other.
  const QORMathVector axis = line_->GetEndPoint() - line_->GetStartPoint(), up = axis / axis.Norm();
  const double along = seen.GetNormal() * up, slope = (endRadius_ - startRadius_) / axis.Norm();
  const QORMathVector across = seen.GetNormal() - along * up;
  const double toViewer = slope * along / across.Norm();
  if (std::abs(toViewer) >= 1) return E_FAIL;  // all of it is seen, or nothing
  const QORMathVector way = side * std::sqrt(1 - toViewer * toViewer) * toLeft + toViewer / across.Norm() * across;
  line = CutAtRims(line_->GetStartPoint() + startRadius_ * way, line_->GetEndPoint() + endRadius_ * way);
  return S_OK;
}

// The axis line reaches as far as any side does. Where a rim is slanted or stepped, this one ends before.
QORAnnLine QORAnnWRuled::CutAtRims(const QORMathPoint& start, const QORMathPoint& end) const {
  const QORMathVector way = end - start;
  const QORMathTransformation toPart = place_.Inverse();
  const QORMathLine inPart(toPart * start, toPart * way);
  std::vector<double> met;  // shares of the way
  const auto meet = [&](const QORMathPoint& point) {
    met.push_back((place_ * point - start) * way / way.SquareNorm());
  };
  for (int i = 1; i <= annotable_->GetGeomListSize(); ++i) {
    QORBaseUnknown_var element;
    annotable_->GetGeometry(element, i);
    const QORFace_var face = element;
    if (!face) continue;
    for (const QOREdge_var edge : face->ListEdges()) {
      const QORIntersection found = QORCreateIntersection(edge->GetTrimmedCurve(), inPart);
      for (const QORMathPoint& point : found.points) meet(point);
      for (const auto& [from, to] : found.segments) {
        meet(from);
        meet(to);
      }
    }
  }
  // No rim is at the apex of a cone.
  if (startRadius_ < GetAnnTolerance(AnnLength)) met.push_back(0);
  if (endRadius_ < GetAnnTolerance(AnnLength)) met.push_back(1);
  const auto [low, high] = std::minmax_element(met.begin(), met.end());
  const bool isBounded = !met.empty() && (*high - *low) * way.Norm() > GetAnnTolerance(AnnLength);
  return isBounded ? QORAnnLine(start + *low * way, start + *high * way, GetWireConfiguration())
                   : QORAnnLine(start, end, GetWireConfiguration());
}

namespace {

constexpr double onePiece = -1;  // in the record of a length: its ends tell which

}  // namespace

std::vector<QORAnnWRuled::Piece> QORAnnWRuled::ListPieces(const QORAnnLine& side) const {
  std::vector<Piece> pieces;
  QORBody_var outline;
  QORBaseUnknown_var face;
  QORListValQORBaseUnknown_var edges;
  annotable_->GetGeometry(face);
  if (FAILED(annotable_->GetProjection(outline, &plane_)) || !outline) return pieces;
  constexpr int ofEdges = 1;
  outline->ListCells(ofEdges, edges);
  const QORMathLine whole = side.AsLine();
  for (const QOREdge_var edge : edges) {
    const QORCurve_var curve = edge->GetTrimmedCurve();
    const QORMathPoint start = place_ * curve->EvalPoint(curve->GetLimits().low),
                       end = place_ * curve->EvalPoint(curve->GetLimits().high);
    if (std::max(whole.DistanceTo(start), whole.DistanceTo(end)) < GetAnnTolerance(AnnLength))
      pieces.push_back({QORAnnLine(start, end, GetWireConfiguration()), face, edge});
  }
  std::ranges::sort(pieces, {}, [&](const Piece& piece) {
    return (piece.line.GetStartPoint() - whole.GetOrigin()) * whole.GetDirection();
  });
  return pieces;
}

void QORAnnWRuled::TakePickedPiece(QORAnn3DGeometry& side, QORAnnAssociativity& record) {
  const std::unique_ptr<QORAnnLine> line(side.AsLine());
  QORMathPoint2D pick;
  if (!line || (record.Contour != ctLeft && record.Contour != ctRight) ||
      FAILED(GetSelectionPointInProjectionPlane(pick)))
    return;
  const std::vector<Piece> pieces = ListPieces(*line);
  if (pieces.size() < 2) return;
  const auto getDistance = [&](const Piece& piece) {
    QORAnn2DGeometry shown;
    QORAnn3DGeometry(piece.line).ProjectOnPlane(plane_, shown);
    return shown.GetObject() ? shown.GetObject()->DistanceWithPoint(pick) : GetAnnTolerance(AnnInfinity);
  };
  const Piece& picked = *std::ranges::min_element(pieces, {}, getDistance);
  side = picked.line;
  record.Parameter = onePiece;
  record.RealA = QORAnnWDerived::PackEnds(picked.face, picked.cell);
}

HRESULT QORAnnWRuled::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) {
  const HRESULT result = QORAnnWRound::Extract(geometry, record);
  QORAnnAssociativity stored;
  if (annotable_) annotable_->GetAssociativity(stored);
  const std::unique_ptr<QORAnnLine> side(geometry.AsLine());
  if (FAILED(result) || !side || stored.Parameter != onePiece) return result;
  std::optional<QORMathPoint> start, end;
  stored.CurvePoint = apExtremity1;
  for (const Piece& piece : ListPieces(*side)) {
    const int likeness = QORAnnWDerived::CompareEnds(piece.face, piece.cell, stored);
    if (likeness >= 2 && !start) start = piece.line.GetStartPoint();
    if (likeness % 2 && start) end = piece.line.GetEndPoint();
    if (end) break;
  }
  if (!start || !end) return E_FAIL;
  geometry = QORAnnLine(*start, *end, GetWireConfiguration());
  return result;
}

HRESULT QORAnnWRuled::GetShape(const Shape& shape, QORAnn3DGeometry& geometry) const {
  QORAnnLine line(GetWireConfiguration());
  QORAnnCircle circle(GetWireConfiguration());
  HRESULT result = E_FAIL;
  const QORAnnViewing viewing = GetOrientation();
  // What hangs on the circle goes on to hang on it when the face is seen aslant.
  if ((viewing == vwAlongAxis && shape.contour != ctAxis) || (viewing == vwOblique && shape.contour == ctUndefined)) {
    result = GetCircle(shape.circle, circle);
    if (SUCCEEDED(result)) geometry = circle;
    return result;
  }
  if (shape.contour == ctLeft)
    result = GetLeftEdge(line);
  else if (shape.contour == ctRight)
    result = GetRightEdge(line);
  else if (shape.contour == ctAxis || shape.contour == ctUndefined)
    result = GetAxisLine(line);
  if (FAILED(result)) return result;
  const QORMathPoint middle = line.GetStartPoint() + 0.5 * (line.GetEndPoint() - line.GetStartPoint());
  const bool isSide = shape.contour == ctLeft || shape.contour == ctRight;
  if (isSide && !Reaches(middle - line_->AsLine().Project(middle))) return E_FAIL;
  geometry = line;
  return S_OK;
}

QORAnnWRound::Shape QORAnnWRuled::PickSide(const QORMathPoint2D& pick) const {
  const auto measure = [&](QORAnnContour contour) {
    QORAnn3DGeometry side;
    QORAnn2DGeometry shown;
    GetShape({contour}, side);
    side.ProjectOnPlane(plane_, shown);
    const std::unique_ptr<QORAnnLine2D> line(shown.AsLine());
    return line && !line->IsPoint() ? Distance(pick, line->AsLine()) : GetAnnTolerance(AnnInfinity);
  };
  QORAnnInfo info = AnnPickElement;
  if (const auto* selection = dynamic_cast<const QORAnnSelection*>(annotable_.get())) selection->GetInfo(info);
  const double left = measure(ctLeft), right = measure(ctRight);
  if (info == AnnPickSide) return {left < right ? ctLeft : ctRight};
  const double axis = measure(ctAxis);
  return {left < std::min(right, axis) ? ctLeft : right < std::min(left, axis) ? ctRight : ctAxis};
}
