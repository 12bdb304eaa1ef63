// Analyzer of a face that a free-form profile makes by turning about an axis.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRound.h"

class QORRevolutionSurface;
using QORRevolutionSurface_var = QORVar<QORRevolutionSurface>;

// The sides of its silhouette are the profile, turned into the view.
class QORAnnWRevol : public QORAnnWRound {
 public:
  // Its circles by their number in the record. From the end those where the profile is nearest to the axis and farthest
  // from it, its two ends, and from FirstBulge on each place where it bulges or narrows, in the order of the profile.
  // From the side, where they are lines, those from FirstCrest on: where the profile turns back along the axis.
  enum Circle : int { Narrowest = 1, Widest = 2, ProfileStart = 6, ProfileEnd = 7, FirstBulge = 8, FirstCrest = 100 };

  QORAnnWRevol(const QORMathPlane& plane, const QORAnnAnnotable* annotable);

 protected:
  std::vector<Shape> ListShapes(QORAnnViewing viewing) const override;
  HRESULT PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const override;
  HRESULT GetShape(const Shape& shape, QORAnn3DGeometry& geometry) const override;

 private:
  struct CirclePoint {
    int number;
    QORMathPoint centre;
    double radius;
  };

  void MeasureAxis(const QORRevolutionSurface_var& surface);
  void MeasureTurn(const QORRevolutionSurface_var& surface, const QORSurLimits& limits);
  QORAnnCircle GetCircle(const CirclePoint& at) const;  // as much of it as the face has
  void FindCircles();
  void FindCrests();
  HRESULT PickCircle(const QORMathPoint2D& pick, Shape& shape) const;
  HRESULT PickCrest(const QORMathPoint2D& pick, Shape& shape) const;
  QORAnn2DGeometry GetDrawn() const;      // the line of a view that was picked; empty when there is none
  QORMathVector GetWayToProfile() const;  // from the axis
  HRESULT GetEdge(QORAnnContour side, QORAnn3DGeometry& edge) const;

  double turn_ = QOR2PI;              // of the face about its axis
  QORMathDirection start_, onward_;   // from the axis to where it begins, and the way that it goes on from there
  QORCurve_var profile_;              // where the instance has it
  std::vector<CirclePoint> circles_;  // that the view shows, without those that are only a point of the axis
};
