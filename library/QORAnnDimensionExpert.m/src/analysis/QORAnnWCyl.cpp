#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWCyl.h"

#include <cmath>

#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

QORAnnWCyl::QORAnnWCyl(const QORMathPlane& plane, const QORAnnAnnotable* annotable) : QORAnnWRuled(plane, annotable) {
  if (!annotable_) return;
  constexpr unsigned char asStored = 0;
  const QORCylinder_var cylinder = QORAnnSurfEval(GetWholeSurface(), asStored, GetWireConfiguration()).AsCylinder();
  if (AnnMissing(cylinder)) return;
  SetAxis(cylinder->GetAxis());
  startRadius_ = endRadius_ = cylinder->GetRadius() * scale_;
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

HRESULT QORAnnWCyl::GetCircle(int, QORAnnCircle& circle) const {
  if (!line_) return E_FAIL;
  const QORMathDirection u = axis_.GetFirstDirection(), v = axis_.GetSecondDirection();
  const QORMathVector toStart = startRadius_ * (std::cos(startAngle_) * u + std::sin(startAngle_) * v);
  // Of the circles at the two ends the one that the view shows in front.
  const QORMathPoint start = line_->GetStartPoint(), end = line_->GetEndPoint();
  const QORMathPoint& centre = (end - start) * plane_.GetNormal() > 0 ? end : start;
  circle = QORAnnCircle(centre, toStart, u, v, endAngle_ - startAngle_, GetWireConfiguration());
  return S_OK;
}
