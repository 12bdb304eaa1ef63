/*
 * Finds the straight lines that a cylinder or cone shows in a view: its axis and the two sides
 * where it turns away from the viewer. MeasureAxis fills line_, and GetEdge builds either side
 * from that line and the two end radii, so it fails while line_ is empty. GetShape picks between
 * these lines and a circle by the viewing direction. A side may be broken into pieces: ListPieces
 * finds them, RememberPiece writes the picked one into the record, and Extract later finds it
 * again by the stored names.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRuled.h"

#include <algorithm>
#include <cmath>

#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/PieceEnds.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWDerived.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnTopoServices.h"

static bool IsSide(const QORAnnAssociativity& record) { return record.Contour == ctLeft || record.Contour == ctRight; }

// Tries three sources in turn: the limits of the surface when there is no face, the extent of the
// faces along the axis, and the joined pieces. Points are computed in the coordinates of the
// surface, and place_ is applied only when the line is stored.
void QORAnnWRuled::MeasureAxis(const QORElementarySurface_var& surface, double halfAngle) {
  const QORMathLine axis(surface->GetAxis().GetOrigin(), surface->GetAxis().GetThirdDirection());
  const auto setLine = [&](const QORMathPoint& start, const QORMathPoint& end) {
    // A line shorter than the tolerance isn't stored, because GetEdge divides by its length.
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
    // V runs along the slanted side of a cone, so the cosine turns it into a height on the axis:
    // with a half angle of 60 degrees, v = 10 becomes 5. With an angle of 0 it stays as it is. An
    // infinite limit is replaced by -10 or 10.
    const auto limit = [&](double v, double instead) {
      return std::abs(v) > GetAnnTolerance(AnnInfinity) ? instead : v * std::cos(halfAngle);
    };
    const QORSurLimits limits = surface->GetLimits();
    setLine(axis.EvalPoint(limit(limits.GetLow().GetV(), -unboundedReach)),
            axis.EvalPoint(limit(limits.GetHigh().GetV(), unboundedReach)));
  } else if (type == byExtremums && SUCCEEDED(GetFaceExtremumsAlongAxis(axis, low, high))) {
    setLine(low, high);
  } else {
    // Also reached when the extremums were wanted but couldn't be computed. JoinPieces may return
    // nothing, and then line_ is empty.
    line_ = JoinPieces();
  }
}

// What the faces of the element cover of the axis together; when they leave a gap, the first alone.
std::optional<QORAnnLine> QORAnnWRuled::JoinPieces() const {
  std::vector<QORAnnLine> pieces;
  for (const QORBaseUnknown_var& element : annotable_->ListElements()) {
    const QORAnnSurfEval evaluated(element, QORAnnSurfEval::AsStored, GetWireConfiguration());
    const QORElementarySurface_var surface = evaluated.AsCylinderOrCone();
    const QORFace_var face = element;
    // One element that isn't a face on a cylinder or cone spoils the whole result, whereas a face
    // with empty limits is merely skipped.
    if (!surface || !face) return std::nullopt;
    const QORSurLimits limits = face->GetLimits();
    if (limits.IsEmpty()) continue;
    const QORMathLine axis(surface->GetAxis().GetOrigin(), surface->GetAxis().GetThirdDirection());
    // The corners of the limits lie on the surface, so each is projected onto the axis of its own
    // face before it is placed.
    const auto onAxis = [&](const QORSurParam& corner) { return place_ * axis.Project(surface->EvalPoint(corner)); };
    pieces.emplace_back(onAxis(limits.GetLow()), onAxis(limits.GetHigh()), GetWireConfiguration());
  }
  if (pieces.empty()) return std::nullopt;
  QORListPtrQORAnn3DGeoObject all;
  // The list holds pointers into the vector, so it may be filled only once the vector has stopped
  // growing.
  for (QORAnnLine& piece : pieces) all.Append(&piece);
  const std::unique_ptr<QORAnnLine> joined(QORAnnTopoServices::MergeLines(all));
  const QORAnnLine& axis = joined ? *joined : pieces.front();
  return QORAnnLine(axis.GetStartPoint(), axis.GetEndPoint(), GetWireConfiguration());
}

// The parameter side is the sign that selects the left (+1) or right (-1) line. S_FALSE means that
// the line was computed and stored but the outline doesn't show it, so SUCCEEDED alone doesn't
// tell whether it is visible.
HRESULT QORAnnWRuled::GetEdge(QORAnnLine& line, const QORMathPlane* plane, int side) const {
  if (!line_) return E_FAIL;
  const QORMathPlane& seen = plane ? *plane : plane_;
  const QORMathVector toLeft = GetWayToLeft(seen);
  if (toLeft == QORMathVector()) return RefuseSides();
  // The sides run where the face turns away from the viewer. Aslant those of a cone don't lie opposite each other.
  const QORMathVector axis = line_->GetEndPoint() - line_->GetStartPoint(), up = axis / axis.Norm();
  const double along = seen.GetNormal() * up, slope = (endRadius_ - startRadius_) / axis.Norm();
  const QORMathVector across = seen.GetNormal() - along * up;
  // The part of the radial direction that points to the viewer where the surface is seen edge-on.
  // A cylinder has slope 0, so its sides lie straight to the left and right. With slope 1 and
  // along 0.5, across has length 0.866 and this is 0.577, so way is 0.816 sideways and 0.577
  // towards the viewer, again of length 1.
  const double toViewer = slope * along / across.Norm();
  if (std::abs(toViewer) >= 1) return E_FAIL;  // all of it is seen, or nothing
  const QORMathVector way = side * std::sqrt(1 - toViewer * toViewer) * toLeft + toViewer / across.Norm() * across;
  // The axis line reaches as far as any side does. Where a rim is slanted or stepped, this one ends before.
  const QORMathPoint start = line_->GetStartPoint() + startRadius_ * way, end = line_->GetEndPoint() + endRadius_ * way;
  const QORAnnTemporaryContainer own;
  const QORLine_var whole = own->CreateLine(start, end);
  if (!whole) return E_FAIL;
  // Without a face there is no outline to cut to, and the side counts as shown at its full length.
  const bool isShown = !QORFace_var(annotable_->GetCanonicalGeometry(-1, 0)) || CutToOutline(whole, seen);
  line = QORAnnLine(whole, GetWireConfiguration());
  return isShown ? S_OK : S_FALSE;
}

// The ranges are parameters on the line passed in, so they may be evaluated only on that same
// line. The cells of the parent come first, and the elements of the annotable stand in when there
// are none.
std::vector<NamedRange<std::uint32_t>> QORAnnWRuled::ListPieces(const QORLine_var& side) const {
  QORListValQORBaseUnknown_var faces;
  if (const auto* parent = GetParent()) parent->GetCellList(faces);
  if (faces.Size() == 0) faces = annotable_->ListElements();
  std::vector<NamedRange<std::uint32_t>> pieces;
  for (const QORFace_var face : faces) {
    if (!face) continue;
    const QORBody_var outline = GetOutline({annotable_->GetView(), face, GetWireConfiguration()}, plane_);
    QORListValQORBaseUnknown_var edges;
    constexpr int ofEdges = 1;
    if (outline) outline->ListCells(ofEdges, edges);
    for (const QORBaseUnknown_var& edge : edges)
      if (const auto piece = QORAnnWDerived::FindNamedRange(face, edge, side, place_)) pieces.push_back(*piece);
  }
  return pieces;
}

// Writes the names of the piece nearest to the pick into the record and returns that piece.
// Without a pick, for a contour other than a side, or when no piece is found, the record stays
// untouched.
std::optional<QORAnnLine> QORAnnWRuled::RememberPiece(const QORLine_var& whole, QORAnnAssociativity& record) const {
  QORMathPoint2D pick;
  if (!IsSide(record) || FAILED(GetSelectionPointInProjectionPlane(pick))) return std::nullopt;
  const std::vector<NamedRange<std::uint32_t>> pieces = ListPieces(whole);
  if (pieces.empty()) return std::nullopt;
  const auto getLine = [&](const NamedRange<std::uint32_t>& piece) {
    return QORAnnLine(whole->EvalPoint(piece.low), whole->EvalPoint(piece.high), GetWireConfiguration());
  };
  const auto getDistance = [&](const NamedRange<std::uint32_t>& piece) {
    QORAnn2DGeometry shown;
    QORAnn3DGeometry(getLine(piece)).ProjectOnPlane(plane_, shown);
    // The distance is taken in the projection plane, where the pick lies too. A piece that leaves
    // no projection counts as infinitely far, so it can win only if no other does better.
    return shown.GetObject() ? shown.GetObject()->DistanceWithPoint(pick) : GetAnnTolerance(AnnInfinity);
  };
  const NamedRange<std::uint32_t>& picked = *std::ranges::min_element(pieces, {}, getDistance);
  // RealA keeps the names of the two ends rather than their parameters, so Extract can look the
  // piece up in a newly computed list.
  record.RealA = PieceEnds(picked.start, picked.end).Pack();
  record.Parameter = pieces.size() > 1;  // it isn't whole
  return getLine(picked);
}

// Marks the record as a length once a piece is found, but replaces the geometry only if there are
// several pieces. A side in one piece keeps the line it came with.
void QORAnnWRuled::TakeAsLength(QORAnn3DGeometry& side, QORAnnAssociativity& record) {
  const auto* line = side.Get<QORAnnLine>();
  if (!line) return;
  const QORAnnTemporaryContainer own;
  const std::optional<QORAnnLine> piece =
      RememberPiece(own->CreateLine(line->GetStartPoint(), line->GetEndPoint()), record);
  if (!piece) return;
  record.IsLength = true;
  if (record.Parameter != 0) side = *piece;
}

// Lets the base class extract first, and then narrows a side to the piece or reach that the stored
// record names. Anything that isn't a line passes through unchanged.
HRESULT QORAnnWRuled::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) {
  const HRESULT result = QORAnnWRound::Extract(geometry, record);
  const auto* side = geometry.Get<QORAnnLine>();
  if (FAILED(result) || !side) return result;
  const QORAnnTemporaryContainer own;
  QORLine_var whole = own->CreateLine(side->GetStartPoint(), side->GetEndPoint());
  const QORAnnAssociativity stored = GetStoredRecord();
  // Behind a gap the side goes on, and who measures up to an end of it means that one.
  if (!stored.IsLength) whole = QORCreateWholeCurve(whole);
  // Called for what it writes into the new record; the line it returns isn't needed. The code
  // below reads the stored record instead.
  if (GetSelection()) RememberPiece(whole, record);
  const bool isAtEnd = stored.CurvePoint == apExtremity1 || stored.CurvePoint == apExtremity2,
             isAtEndOfPiece = isAtEnd && IsSide(stored) && stored.RealA > 0;
  if (!stored.IsLength && !isAtEndOfPiece) return result;
  const std::vector<NamedRange<std::uint32_t>> pieces = ListPieces(whole);
  // Parameter is 0 when the side had a single piece at the time it was recorded. Then the reach is
  // sought over all the present pieces, and having none keeps the base result; otherwise the very
  // piece must be found, or the extraction fails.
  const bool wasWhole = stored.Parameter == 0;
  if (wasWhole && pieces.empty()) return result;
  const PieceEnds ends(stored.RealA);
  constexpr double noTurn = 0;
  const auto reach = wasWhole ? ends.FindReach(pieces, noTurn) : ends.FindPiece(pieces);
  if (!reach) return E_FAIL;
  geometry = QORAnnLine(whole->EvalPoint(reach->first), whole->EvalPoint(reach->second), GetWireConfiguration());
  return result;
}

// Along the axis everything but the axis itself is a circle. In other views ctUndefined means the
// axis, except obliquely, where it means the circle.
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
  // This also turns the S_FALSE of a hidden side into a failure, and geometry keeps its former
  // value.
  if (result != S_OK) return E_FAIL;  // the view may not show this side
  geometry = line;
  return S_OK;
}

QORAnnWRound::Shape QORAnnWRuled::PickSide(const QORMathPoint2D& pick) const {
  QORAnnInfo info = AnnPickElement;
  if (const auto* selection = GetSelection()) selection->GetInfo(info);
  if (info == AnnPickSide) return {FindSide(pick)};
  const auto measure = [&](QORAnnContour contour) {
    QORAnn3DGeometry side;
    QORAnn2DGeometry shown;
    // The result isn't checked: a side that can't be had leaves the geometry empty, which measures
    // as infinitely far.
    GetShape({contour}, side);
    side.ProjectOnPlane(plane_, shown);
    const auto* line = shown.Get<QORAnnLine2D>();
    return line && !line->IsPoint() ? Distance(pick, line->AsLine()) : GetAnnTolerance(AnnInfinity);
  };
  const double left = measure(ctLeft), right = measure(ctRight), axis = measure(ctAxis);
  // A side must be strictly nearer than both others. With left 2, right 6 and axis 2 the choice is
  // the axis.
  return {left < std::min(right, axis) ? ctLeft : right < std::min(left, axis) ? ctRight : ctAxis};
}
