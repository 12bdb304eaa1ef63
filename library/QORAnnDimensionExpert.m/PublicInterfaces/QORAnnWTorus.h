// Analyzer of a toroidal face.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRound.h"

class QORAnnWTorus : public QORAnnWRound {
 public:
  // Its circles by their number in the record. All but the sections turn about the axis.
  enum Circle : int { Inner = 1, Outer = 2, Middle = 3, LeftSection = 4, RightSection = 5, Top = 6, Bottom = 7 };

  // What the second information of a selection asks for. Dimensions ask for any shape by a number of their own.
  enum Wanted : int { AnyShape = 0, CircleAboutAxis = 1, AxisOrEnd = 2, AnyToMeasure = 3 };

  QORAnnWTorus(const QORMathPlane& plane, const QORAnnAnnotable* annotable);

 protected:
  std::vector<Shape> ListShapes(QORAnnViewing viewing) const override;
  HRESULT PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const override;
  HRESULT GetShape(const Shape& shape, QORAnn3DGeometry& geometry) const override;
  HRESULT AnswerNothing() const override { return E_FAIL; }

 private:
  double GetInnerRadius() const;
  std::optional<QORAnnCircle> GetCircle(int number) const;
  std::optional<QORAnnCircle> FindShownSection(const QORAnnCircle& section) const;

  double minorRadius_ = 0, majorRadius_ = 0;
  QORSurLimits limits_;  // u about the axis, v around the tube
};
