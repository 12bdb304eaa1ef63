// A curve of the model: the edge of a part, a chain of edges, or what an analysis made.
#pragma once

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3DGeoObject.h"

class QORCurve;
using QORCurve_var = QORVar<QORCurve>;

// Keeps a curve of the modeler for itself. The 3D circle and ellipse derive from it but keep numbers instead.
class QORAnnCurve : public QORAnn3DGeoObject {
  QOR_PLAIN_CLASS(QORAnnCurve, QORAnn3DGeoObject)
 public:
  // Empty: every question is an error.
  explicit QORAnnCurve(const QORAnnConfiguration& configuration) : QORAnn3DGeoObject(configuration) {}
  QORAnnCurve(const QORCurve_var& curve, const QORAnnConfiguration& configuration);
  // Two or more edges that follow each other. The whole circle or ellipse that they make together, or else the first of
  // them alone.
  QORAnnCurve(const QORListValQORBaseUnknown_var& edges, const QORAnnConfiguration& configuration);

  virtual HRESULT GetCurve(QORCurve_var& curve, const QORGeoFactory_var& factory) const;  // made in the factory
  virtual unsigned char IsClosed() const;

  unsigned char IsIncluded(const QORMathPlane& plane) const override;
  // A 2D line, circle or ellipse where the view shows the curve as one, a 2D point where it shows no more, else a 2D
  // curve.
  HRESULT ProjectOnPlane(const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const override;
  QORMathPoint GetStartPoint(unsigned char inside = 0) const override;
  QORMathPoint GetEndPoint(unsigned char inside = 0) const override;
  HRESULT GetLength(double& length) const override;
  // Whatever the mode, a complete circle or ellipse keeps the shorter side.
  HRESULT InnerRelimitation(const QORMathPoint& first, const QORMathPoint& second, int mode) override;
  HRESULT GetSupportPlane(QORMathPlane& plane) const override;

 protected:
  HRESULT CreateGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry) const override;

  // Relimits a copy of the curve and takes it over when that succeeds.
  HRESULT Relimit(const QORMathPoint& first, const QORMathPoint& second, int mode);
  virtual HRESULT TakeOver(const QORCurve_var& curve);

  // Shared by the circle and the ellipse. The angles are those of the projected ellipse, counted from its major axis.
  void GetProjectedAngles(const QORMathPlane& view, const QORMathPoint2D& centre, const QORMathVector2D& majorAxis,
                          double& start, double& end) const;
  // A place beside the point, that far along the conic in its sense.
  QORMathPoint GetPointBeside(const QORMathPoint& point, double distance) const;

  HRESULT ProjectCurve(const QORCurve_var& curve, const QORMathPlane& plane, QORAnn2DGeoObject*& projection) const;

 private:
  QORCurve_var curve_;
};
