// Analyzer of a cylindrical face.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRuled.h"

class QOREdge;
using QOREdge_var = QORVar<QOREdge>;

// A hole or shaft is a circle from the end. Of all rims the record tells the one that the view showed in front, by the
// faces that meet there.
class QORAnnWCyl : public QORAnnWRuled {
 public:
  QORAnnWCyl(const QORMathPlane& plane, const QORAnnAnnotable* annotable);

  HRESULT Extract(QORAnn3DGeometry& geometry, QORAnnAssociativity& record) override;
  using QORAnnWire::Extract;

  double GetRadius() const { return startRadius_; }

 protected:
  std::vector<Shape> ListShapes(QORAnnViewing viewing) const override;
  HRESULT PickShape(QORAnnViewing viewing, const QORMathPoint2D& pick, Shape& shape) const override;
  HRESULT GetCircle(int number, QORAnnCircle& circle) const override;

 private:
  // Where a plane ends the wall: a circle or, if that slants, an ellipse about the same axis.
  struct Rim {
    QORMathPoint GetCentre() const;

    double border;  // as the record keeps it
    QORAnnEllipse curve;
    bool isCircle;
  };
  // The one of that border; with 0 the one in front. None: it is gone, or no plane ends the wall.
  std::optional<Rim> FindRim(double border) const;
  std::vector<QOREdge_var> ListEdges() const;

  double startAngle_ = 0, endAngle_ = 0;  // radians
};
