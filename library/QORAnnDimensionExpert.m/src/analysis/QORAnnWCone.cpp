/*
 * Measures a cone for a drawing view: the constructor finds the axis line and the radii at its two
 * ends, and the other methods offer, pick and build shapes from these. Seen along the axis the
 * shapes are the end circles, in other views the sides or the axis. While line_ is unset,
 * ListShapes is empty, and PickShape and GetCircle fail.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWCone.h"

#include <cmath>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORAnnError.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

QORAnnWCone::QORAnnWCone(const QORMathPlane& plane, const QORAnnAnnotable* annotable) : QORAnnWRuled(plane, annotable) {
  if (!annotable_) return;
  const QORCone_var cone =
      QORAnnSurfEval(annotable_->GetCanonicalGeometry(-1, 0), QORAnnSurfEval::AsStored, GetWireConfiguration())
          .AsCone();
  if (AnnMissing(cone)) return;
  SetAxis(cone->GetAxis());
  MeasureAxis(cone, cone->GetAngle());
  if (!line_) return;
  // The cone takes its parameter along the slanted side and unscaled. With a half angle of 60
  // degrees and a scale of 2, a centre 10 along the axis gives 10 / 2 / 0.5 = 10.
  const auto getRadius = [&](const QORMathPoint& centre) {
    const double along = (centre - axis_.GetOrigin()) * axis_.GetThirdDirection() / scale_;
    return cone->GetRadius(along / std::cos(cone->GetAngle())) * scale_;
  };
  startRadius_ = getRadius(line_->GetStartPoint());
  endRadius_ = getRadius(line_->GetEndPoint());
}

std::vector<QORAnnWRound::Shape> QORAnnWCone::ListShapes(QORAnnViewing viewing) const {
  if (!line_) return {};
  if (viewing != vwAlongAxis) return ListSides();
  std::vector<Shape> circles;
  // An end that tapers to a point has no circle, so the list may hold one entry or none.
  if (startRadius_ > GetAnnTolerance(AnnLength)) circles.push_back({ctUndefined, StartCircle});
  if (endRadius_ > GetAnnTolerance(AnnLength)) circles.push_back({ctUndefined, EndCircle});
  return circles;
}

HRESULT QORAnnWCone::PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const {
  const std::vector<Shape> shapes = ListShapes(viewing);
  if (shapes.empty()) return E_FAIL;
  if (viewing != vwAlongAxis) {
    shape = IsAxisPicked() ? Shape{ctAxis} : PickSide(pick);
    return S_OK;
  }
  // A pick right on the start circle means it, however near the other one is.
  const double distance = GetDistanceFromAxis(pick);
  const double toStart = std::abs(distance - startRadius_), toEnd = std::abs(distance - endRadius_);
  const bool isEndNearer = toStart >= GetAnnTolerance(AnnLength) && toEnd < toStart;
  // With a single circle, front and back are the same. With radii 5 and 8, a pick at 7 takes the
  // end; a tie goes to the start.
  shape = isEndNearer ? shapes.back() : shapes.front();
  return S_OK;
}

HRESULT QORAnnWCone::GetCircle(int number, QORAnnCircle& circle) const {
  const double radius = number == StartCircle ? startRadius_ : endRadius_;
  if (!line_ || radius <= GetAnnTolerance(AnnLength)) return E_FAIL;
  circle = GetCircleAbout(number == StartCircle ? line_->GetStartPoint() : line_->GetEndPoint(), radius);
  return S_OK;
}

HRESULT QORAnnWCone::RefuseSides() const {
  (new QORAnnError("", ""))->ThrowOrShow(__FILE__, __LINE__);
  return E_FAIL;
}
