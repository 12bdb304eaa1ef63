// Base of the analyzers of faces about an axis. From the end such a face shows circles, from the side its axis between
// the two sides of its silhouette.
#pragma once

#include <optional>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"

class QORAnnWRound : public QORAnnWire {
 public:
  HRESULT Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) override;
  using QORAnnWire::Extract;
  HRESULT ListGeometry(QORAnnListing& listing) override;
  QORAnnViewing GetOrientation() const override;

  // The axis, as far as the face reaches along it. E_FAIL, and untouched: the face has none.
  HRESULT GetAxisLine(QORAnnLine& line) const;

 protected:
  // What such a face can show, by the two numbers of the record that drawings store: one of its circles has a number of
  // its own, the rest is told by the contour.
  struct Shape {
    int contour = ctUndefined;  // QORAnnContour
    int circle = 0;
  };

  static std::vector<Shape> ListSides() { return {{ctLeft}, {ctAxis}, {ctRight}}; }

  using QORAnnWire::QORAnnWire;
  void SetAxis(const QORMathAxis& ofSurface);

  virtual std::vector<Shape> ListShapes(QORAnnViewing viewing) const = 0;  // their order is stored in drawings
  virtual HRESULT PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const = 0;
  virtual HRESULT GetShape(const Shape& shape, QORAnn3DGeometry& geometry) const = 0;
  // Of a list in which nothing is picked, or that is empty because the view looks at the face aslant.
  virtual HRESULT AnswerNothing() const { return line_ ? S_OK : E_FAIL; }

  bool IsAxisPicked() const;  // asked for, in a view that shows axes
  // From the axis to the left side, as seen on the plane: a unit vector. Zero when the plane lies across the axis.
  QORMathVector GetWayToLeft(const QORMathPlane& plane) const;
  QORAnnContour FindSide(const QORMathPoint2D& pick) const;  // of the axis
  // The outline that the view on the plane shows of an element, as it lies in the part. Null: it shows none.
  QORBody_var GetOutline(const QORAnnAnnotable& element, const QORMathPlane& plane) const;
  // Cuts the curve on the surface back to where the outline shows its first and last piece. False, and the curve stays
  // as it is: it shows none.
  bool CutToOutline(const QORCurve_var& curve, const QORMathPlane& plane) const;
  bool CutToOutline(QORAnnCircle& circle) const;
  QORAnnCircle GetCircleAbout(const QORMathPoint& centre, double radius) const;  // a complete one across the axis
  double GetDistanceFromAxis(const QORMathPoint2D& pick) const;                  // seen along the axis

  QORMathTransformation place_;  // of the instance that shows the part, if that isn't told by the annotable's plane
  double scale_ = 1;
  QORMathAxis axis_;  // where the instance has it
  std::optional<QORAnnLine> line_;
};
