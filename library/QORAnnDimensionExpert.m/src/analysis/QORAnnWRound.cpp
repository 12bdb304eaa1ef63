#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRound.h"

#include <algorithm>
#include <cmath>

#include "host/drawing/toolboxes.h"
#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOrienter.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnSelection.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

void QORAnnWRound::SetAxis(const QORMathAxis& ofSurface) {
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
    if (dynamic_cast<const QORAnnParent*>(annotable_.get())) {
      QORAnnAssociativity stored;
      annotable_->GetAssociativity(stored);
      shape = {stored.Contour, stored.SubElement};
      // From the side there is no rim any more, only the axis.
      const bool isOnRim = stored.Contour == ctUndefined && stored.CurvePoint != apCenter;
      if (isOnRim && GetOrientation() == vwAxisInPlane) return E_FAIL;
    } else if (!dynamic_cast<const QORAnnSelection*>(annotable_.get()) ||
               FAILED(GetSelectionPointInProjectionPlane(pick)) || FAILED(PickShape(GetOrientation(), pick, shape))) {
      return E_FAIL;
    }
    const HRESULT result = GetShape(shape, geometry);
    if (FAILED(result)) return result;
    record.Contour = shape.contour;
    record.SubElement = shape.circle;
    MeasurePick(geometry);
    return S_OK;
  } catch (const QORError::ThrowSmartPtr&) {
    return E_FAIL;
  }
}

HRESULT QORAnnWRound::ListGeometry(int& count, QORAnn3DGeometry* geometries, QORAnnAssociativity* records, int& chosen,
                                   double& distance) {
  count = chosen = 0;
  distance = pickDistance_;
  const QORAnnViewing viewing = GetOrientation();
  const std::vector<Shape> shapes = ListShapes(viewing);
  if (shapes.empty()) return AnswerNothing();
  QORAnn3DGeometry picked;
  QORAnnAssociativity found;
  const HRESULT result = Extract(picked, found);
  for (const Shape& shape : shapes) {
    try {
      GetShape(shape, geometries[count]);
    } catch (const QORError::ThrowSmartPtr&) {
      geometries[count] = QORAnn3DGeometry();  // it keeps its place
    }
    // From the end the axis is as good as its circle.
    records[count].Contour = viewing == vwAlongAxis && SUCCEEDED(result) ? found.Contour : shape.contour;
    records[count].SubElement = shape.circle;
    ++count;
    if (SUCCEEDED(result) && records[count - 1].Contour == found.Contour && shape.circle == found.SubElement)
      chosen = count;
  }
  distance = pickDistance_;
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
  const auto* selection = dynamic_cast<const QORAnnSelection*>(annotable_.get());
  if (!selection) return false;
  QORAnnInfo info;
  selection->GetInfo(info);
  return info == AnnPickAxis && QORDfsPrivateSpecToolbox::IsItAViewForKVB(selection->GetView()) != S_OK;
}

QORMathVector QORAnnWRound::GetWayToLeft(const QORMathPlane& plane) const {
  if (QORAnnOrienter::GetOrientation(axis_.GetThirdDirection(), plane.GetNormal()) == vwAlongAxis) return {};
  QORMathVector way = Cross(plane.GetNormal(), axis_.GetThirdDirection());
  way.Normalize();
  return way;
}

QORAnnCircle QORAnnWRound::GetCircleAbout(const QORMathPoint& centre, double radius) const {
  const QORMathDirection u = axis_.GetFirstDirection();
  return {centre, radius * u, u, axis_.GetSecondDirection(), QOR2PI, GetWireConfiguration()};
}

bool QORAnnWRound::Reaches(const QORMathVector& fromAxis) const {
  const QORMathLine axis(axis_.GetOrigin(), axis_.GetThirdDirection());
  for (int i = 1; i <= annotable_->GetGeomListSize(); ++i) {
    QORBaseUnknown_var element;
    annotable_->GetGeometry(element, i);
    const QORFace_var face = element;
    QORSurface_var surface = face ? face->GetSurface() : QORSurface_var();
    if (const QORSurface_var ofFillet = surface ? surface->GetReferenceSurface() : nullptr) surface = ofFillet;
    // Other surfaces don't count their angle.
    if (!QORElementarySurface_var(surface) && !QORRevolutionSurface_var(surface)) return true;
    const QORSurParam low = face->GetLimits().GetLow(), high = face->GetLimits().GetHigh();
    const double half = (high.GetU() - low.GetU()) / 2;
    const QORMathPoint middle = place_ * surface->EvalPoint({low.GetU() + half, (low.GetV() + high.GetV()) / 2});
    const QORMathVector toMiddle = middle - axis.Project(middle);
    if (toMiddle.Norm() < GetAnnTolerance(AnnLength)) return true;
    if (std::abs(toMiddle.GetAngleTo(fromAxis)) <= half + GetAnnTolerance(AnnAngular)) return true;
  }
  return false;
}

bool QORAnnWRound::CutToOutline(const QORCurve_var& curve) const {
  QORBody_var outline;
  QORListValQORBaseUnknown_var edges;
  if (FAILED(annotable_->GetProjection(outline, &plane_)) || !outline) return false;
  constexpr int ofEdges = 1;
  outline->ListCells(ofEdges, edges);

  const QORCrvLimits whole = curve->GetLimits();
  const double length = whole.high.value - whole.low.value, turn = curve->IsClosed() ? length : 0;
  std::vector<QORCrvLimits> shown;
  for (const QOREdge_var edge : edges) {
    const QORCurve_var piece = edge->GetTrimmedCurve();
    const QORCrvLimits ends = piece->GetLimits();
    double found[3];  // its start, its middle and its end
    bool isOnCurve = true;
    for (int i = 0; i < 3 && isOnCurve; ++i) {
      double distance;
      QORCrvParam at;
      const QORMathPoint point = place_ * piece->EvalPoint(ends.low + i / 2. * (ends.high - ends.low));
      isOnCurve = QORCreateDistanceMin(point, curve, distance, at) && distance < GetAnnTolerance(AnnLength);
      found[i] = at.value;
    }
    if (!isOnCurve) continue;
    auto [low, high] = std::minmax(found[0], found[2]);
    const bool isRoundTheEnd = turn > 0 && (found[1] < low || found[1] > high);
    shown.push_back(isRoundTheEnd ? QORCrvLimits(high, low + turn) : QORCrvLimits(low, high));
  }
  if (shown.empty()) return false;

  // Of a closed curve the widest gap is left out.
  std::sort(shown.begin(), shown.end(), [](const auto& a, const auto& b) { return a.low < b.low; });
  QORCrvLimits reach = shown[0];
  for (const QORCrvLimits& each : shown) reach.high = std::max(reach.high.value, each.high.value);
  double widest = reach.low.value + turn - reach.high.value, end = shown[0].high.value;
  for (const QORCrvLimits& each : shown) {
    if (turn > 0 && each.low.value - end > widest) {
      widest = each.low.value - end;
      reach = {each.low, end + turn};
    }
    end = std::max(end, each.high.value);
  }
  if (reach.high.value - reach.low.value > length - GetAnnTolerance(AnnAngular)) return false;
  curve->SetLimits(reach);
  return true;
}

QORAnnCircle QORAnnWRound::CutToOutline(const QORAnnCircle& circle) const {
  const QORAnnTemporaryContainer own;
  QORCurve_var curve;
  const bool isCut = SUCCEEDED(circle.GetCurve(curve, own)) && curve && CutToOutline(curve);
  return isCut ? QORAnnCircle(QORCircle_var(curve), GetWireConfiguration()) : circle;
}

double QORAnnWRound::GetDistanceFromAxis(const QORMathPoint2D& pick) const {
  QORMathPoint2D centre;
  plane_.Project(axis_.GetOrigin(), centre.x, centre.y);
  return centre.DistanceTo(pick);
}
