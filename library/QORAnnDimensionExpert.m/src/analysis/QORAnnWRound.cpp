/*
 * Holds what round faces share when they are dimensioned. Extract settles on a shape, from the
 * stored record of an existing dimension or from PickShape for a new pick, and asks GetShape for
 * its geometry. ListGeometry lists the shapes on offer and marks the one that Extract found.
 * SetAxis has to run before these, because axis_ and place_ feed the viewing, the sides and the
 * outline. CutToOutline trims curves to the part that the outline of the face covers.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRound.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/toolboxes.h"
#include "host/math/ranges.h"
#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOrienter.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

void QORAnnWRound::SetAxis(const QORMathAxis& ofSurface) {
  // The axis of the surface is kept as it is when there is no annotable or no placement, so axis_
  // is set in either case.
  axis_ = ofSurface;
  if (!annotable_ || FAILED(annotable_->GetDittoTransfo(place_))) return;
  scale_ = QORAnnMathServices::GetScaleRatio(place_);
  axis_ = QORMathAxis(place_ * ofSurface.GetOrigin(), place_ * ofSurface.GetFirstDirection(),
                      place_ * ofSurface.GetSecondDirection(), place_ * ofSurface.GetThirdDirection());
}

HRESULT QORAnnWRound::Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) {
  if (AnnMissing(annotable_)) return E_UNEXPECTED;
  try {
    Shape shape{ctUndefined, record.SubElement};
    QORMathPoint2D pick;
    if (GetParent()) {
      // An existing dimension repeats its stored choice and needs no pick.
      const QORAnnAssociativity stored = GetStoredRecord();
      shape = {stored.Contour, stored.SubElement};
      // From the side there is no rim any more, only the axis.
      const bool isOnRim = stored.Contour == ctUndefined && stored.CurvePoint != apCenter;
      if (isOnRim && GetOrientation() == vwAxisInPlane) return E_FAIL;
    } else if (!GetSelection() || FAILED(GetSelectionPointInProjectionPlane(pick)) ||
               FAILED(PickShape(GetOrientation(), pick, shape))) {
      return E_FAIL;
    }
    // Which side it is holds as well where other features have cut that off.
    record.Contour = shape.contour;
    record.SubElement = shape.circle;
    // The record is filled in by now, so it keeps the choice even when the geometry cannot be had.
    const HRESULT result = GetShape(shape, geometry);
    if (FAILED(result)) return result;
    MeasurePick(geometry);
    return S_OK;
  } catch (const QORError::ThrowSmartPtr&) {
    return E_FAIL;
  }
}

HRESULT QORAnnWRound::ListGeometry(QORAnnListing& listing) {
  listing = {{}, 0, pickDistance_};
  const QORAnnViewing viewing = GetOrientation();
  const std::vector<Shape> shapes = ListShapes(viewing);
  if (shapes.empty()) return AnswerNothing();
  QORAnn3DGeometry picked;
  QORAnnAssociativity found;
  // Extract runs before the loop because it settles which contour and circle to look for.
  // pickDistance_ is read again at the end, since Extract may have changed it.
  const HRESULT result = Extract(picked, found);
  for (const Shape& shape : shapes) {
    auto& [geometry, record] = listing.entries.emplace_back();
    try {
      // A shape that fails still keeps its entry, so the entries stay in step with ListShapes.
      GetShape(shape, geometry);
    } catch (const QORError::ThrowSmartPtr&) {
      geometry = QORAnn3DGeometry();  // it keeps its place
    }
    // From the end the axis is as good as its circle.
    record.Contour = viewing == vwAlongAxis && SUCCEEDED(result) ? found.Contour : shape.contour;
    record.SubElement = shape.circle;
    // From the end the contour was copied from the pick, so there the circle number alone decides
    // the match.
    if (FAILED(result) || record.Contour != found.Contour || shape.circle != found.SubElement) continue;
    record.RealA = found.RealA;
    // The choice counts from one: a match on the third shape gives 3.
    listing.chosen = static_cast<int>(listing.entries.size());
  }
  listing.distance = pickDistance_;
  return FAILED(result) ? AnswerNothing() : result;
}

QORAnnViewing QORAnnWRound::GetOrientation() const {
  return QORAnnOrienter::GetOrientation(axis_.GetThirdDirection(), plane_.GetNormal());
}

HRESULT QORAnnWRound::GetAxisLine(QORAnnLine& line) const {
  if (!line_) return E_FAIL;
  line = *line_;
  return S_OK;
}

bool QORAnnWRound::IsAxisPicked() const {
  const auto* selection = GetSelection();
  if (!selection) return false;
  QORAnnInfo info;
  selection->GetInfo(info);
  return info == AnnPickAxis && QORDfsPrivateSpecToolbox::IsItAViewForKVB(selection->GetView()) != S_OK;
}

QORMathVector QORAnnWRound::GetWayToLeft(const QORMathPlane& plane) const {
  // When the view looks along the axis the cross product vanishes and there is no left, so a zero
  // vector is returned.
  if (QORAnnOrienter::GetOrientation(axis_.GetThirdDirection(), plane.GetNormal()) == vwAlongAxis) return {};
  // Left is meant as seen with the axis pointing up: a normal of (0,0,1) and an axis of (0,1,0)
  // give (-1,0,0). Reversing the axis swaps the sides.
  QORMathVector way = Cross(plane.GetNormal(), axis_.GetThirdDirection());
  way.Normalize();
  return way;
}

QORAnnContour QORAnnWRound::FindSide(const QORMathPoint2D& pick) const {
  // A pick exactly on the axis, or a view along it, gives 0 and counts as right.
  return (plane_.EvalPoint(pick.x, pick.y) - axis_.GetOrigin()) * GetWayToLeft(plane_) > 0 ? ctLeft : ctRight;
}

QORAnnCircle QORAnnWRound::GetCircleAbout(const QORMathPoint& centre, double radius) const {
  const QORMathDirection u = axis_.GetFirstDirection();
  return {centre, radius * u, u, axis_.GetSecondDirection(), QOR2PI, GetWireConfiguration()};
}

QORBody_var QORAnnWRound::GetOutline(const QORAnnAnnotable& element, const QORMathPlane& plane) const {
  QORBody_var outline;
  // The projection works in the part's coordinates, so the plane is taken there first. The outline
  // comes back in the same coordinates, and CutToOutline therefore places its edges.
  const QORMathPlane inPart = place_.Inverse() * plane;
  return SUCCEEDED(element.GetProjection(outline, &inPart)) ? outline : QORBody_var();
}

// The curve behind the handle is trimmed itself, so the caller sees the new limits. If the outline
// covers none of it, the answer is false and the limits stay.
bool QORAnnWRound::CutToOutline(const QORCurve_var& curve, const QORMathPlane& plane) const {
  const QORCrvLimits whole = curve->GetLimits();
  const double start = whole.low.value, length = whole.high.value - start;
  std::vector<std::pair<double, double>> shown;  // from the start of the curve on
  QORListValQORBaseUnknown_var edges;
  const QORBody_var outline = GetOutline(*annotable_, plane);
  constexpr int ofEdges = 1;
  if (outline) outline->ListCells(ofEdges, edges);
  for (const QOREdge_var edge : edges) {
    const QORCurve_var piece = QORGeoTemporary::Create(edge->GetTrimmedCurve(), place_);
    if (const auto range = QORFindRange(piece, curve)) shown.emplace_back(range->first - start, range->second - start);
  }
  if (shown.empty()) return false;
  // Ranges count from the start of the curve. On an open curve from 2 to 12, pieces at 1 to 3 and
  // 3 to 6 unite to 1 to 6, which sets the limits to 3 and 8. A closed curve passes its length as
  // the period, so that pieces may run across its seam.
  const auto [low, high] = UniteRanges(shown, curve->IsClosed() ? length : 0);
  if (high - low < length - GetAnnTolerance(AnnAngular)) curve->SetLimits({start + low, start + high});
  return true;
}

bool QORAnnWRound::CutToOutline(QORAnnCircle& circle) const {
  const QORAnnTemporaryContainer own;
  QORCurve_var curve;
  if (FAILED(circle.GetCurve(curve, own)) || !curve) return false;
  const QORCrvLimits whole = curve->GetLimits();
  const bool isShown = CutToOutline(curve, plane_);
  // The circle is rebuilt only if its limits changed; otherwise the caller's object stays
  // untouched.
  if (curve->GetLimits() != whole) circle = QORAnnCircle(QORCircle_var(curve), GetWireConfiguration());
  return isShown;
}

// The axis is represented by its projected origin, so the result is a true distance from it only
// when the view looks along the axis.
double QORAnnWRound::GetDistanceFromAxis(const QORMathPoint2D& pick) const {
  QORMathPoint2D centre;
  plane_.Project(axis_.GetOrigin(), centre.x, centre.y);
  return centre.DistanceTo(pick);
}
