// 2D elements of a view: points, lines, circles, ellipses, splines and the axes of the view, in view coordinates
// (millimetres).
#pragma once

#include "host/features/spec_object.h"
#include "host/math/math2d.h"
#include "host/math/math3d.h"
#include "host/runtime/list.h"

class QORGeoFactory;
using QORGeoFactory_var = QORVar<QORGeoFactory>;
class QORGeometry;
using QORGeometry_var = QORVar<QORGeometry>;
class QORPLine;
using QORPLine_var = QORVar<QORPLine>;
class QORPCircle;
using QORPCircle_var = QORVar<QORPCircle>;
class QORPEllipse;
using QORPEllipse_var = QORVar<QORPEllipse>;
QOR_INTERFACE(QORISketch)

// ---- Data of an element. Arrays are the caller's: n pairs (x, y), or n parameters. Parameters are lengths from the
// start on a line, angles on a circle or ellipse. A negative result leaves the outputs as they were.

QOR_INTERFACE(IDMPoint2D)
class IDMPoint2D : public QORInterface<IDMPoint2D> {
 public:
  virtual HRESULT GetPointData(double* xy) = 0;  // E_FAIL when the point has no place
};

QOR_INTERFACE(IDMCurve2D)
class IDMCurve2D : public QORInterface<IDMCurve2D> {
 public:
  virtual HRESULT GetCurveType(
      GUID* type) = 0;  // IID_IDMLine2D, IID_IDMCircle2D, IID_IDMEllipse2D, else IID_IDMCurve2D
  virtual HRESULT GetRangeBox(double* low, double* high) = 0;
  virtual HRESULT GetEndPoints(double* start, double* end) = 0;  // an unbounded line has none
  virtual HRESULT GetParamExtents(double* start, double* end) = 0;
  // The nearest point of the curve for each point; the distances and status values may be null.
  virtual HRESULT GetParamAtPoint(unsigned count, double* points, double* ignored, double* distances, double* params,
                                  unsigned* status) = 0;
  virtual HRESULT GetPointAtParam(unsigned count, double* params, double* points) = 0;
  virtual HRESULT GetTangent(unsigned count, double* params, double* tangents) = 0;  // unit vectors
  virtual HRESULT GetCurvature(unsigned count, double* params, double* normals, double* curvatures) = 0;
  virtual HRESULT GetDerivatives(unsigned count, double* params, double* first, double* second, double* third) = 0;
  virtual HRESULT GetParamAtLength(double from, double length, double* param) = 0;
  virtual HRESULT GetLengthAtParam(double t1, double t2, double* length) = 0;
  virtual HRESULT GetContinuity(unsigned* continuity) = 0;
  virtual HRESULT GetParamAnomaly(double* params, unsigned char* found) = 0;  // room for two
  virtual HRESULT GetGeometryForm(unsigned* form) = 0;
};

// Declares them all in a class that answers them.
#define QOR_CURVE_OVERRIDES                                                                                      \
  HRESULT GetCurveType(GUID* type) override;                                                                     \
  HRESULT GetRangeBox(double* low, double* high) override;                                                       \
  HRESULT GetEndPoints(double* start, double* end) override;                                                     \
  HRESULT GetParamExtents(double* start, double* end) override;                                                  \
  HRESULT GetParamAtPoint(unsigned count, double* points, double* ignored, double* distances, double* params,    \
                          unsigned* status) override;                                                            \
  HRESULT GetPointAtParam(unsigned count, double* params, double* points) override;                              \
  HRESULT GetTangent(unsigned count, double* params, double* tangents) override;                                 \
  HRESULT GetCurvature(unsigned count, double* params, double* normals, double* curvatures) override;            \
  HRESULT GetDerivatives(unsigned count, double* params, double* first, double* second, double* third) override; \
  HRESULT GetParamAtLength(double from, double length, double* param) override;                                  \
  HRESULT GetLengthAtParam(double t1, double t2, double* length) override;                                       \
  HRESULT GetContinuity(unsigned* continuity) override;                                                          \
  HRESULT GetParamAnomaly(double* params, unsigned char* found) override;                                        \
  HRESULT GetGeometryForm(unsigned* form) override;

QOR_INTERFACE(IDMLine2D)
class IDMLine2D : public QORInterface<IDMLine2D> {
 public:
  virtual HRESULT GetLineData(double* origin, double* unitDirection) = 0;
};

QOR_INTERFACE(IDMCircle2D)
class IDMCircle2D : public QORInterface<IDMCircle2D> {
 public:
  virtual HRESULT GetCircleData(double* centre, double* radius) = 0;
};

QOR_INTERFACE(IDMEllipse2D)
class IDMEllipse2D : public QORInterface<IDMEllipse2D> {};

// ---- Elements of a sketch

QOR_INTERFACE(QORI2DWFGeometry)
class QORI2DWFGeometry : public QORInterface<QORI2DWFGeometry> {
 public:
  virtual QORISketch_var GetSketch() = 0;
};
QOR_INTERFACE(QORISketchElement)
class QORISketchElement : public QORInterface<QORISketchElement> {
 public:
  virtual QORISketch_var GetSketch() = 0;
};

QOR_INTERFACE(QORI2DCurve)
class QORI2DCurve : public QORInterface<QORI2DCurve> {
 public:
  virtual int IsClosed() = 0;
  virtual int GetOrientation() = 0;
  virtual void GetStartPoint(double xy[2]) = 0;
  virtual void GetEndPoint(double xy[2]) = 0;
  virtual QORBaseUnknown_var GetStartElement() = 0;  // the point elements; null when the curve was made without
  virtual QORBaseUnknown_var GetEndElement() = 0;
};
QOR_INTERFACE(QORI2DLine)
class QORI2DLine : public QORInterface<QORI2DLine> {
 public:
  virtual void GetStartPoint(double xy[2]) = 0;
  virtual void GetEndPoint(double xy[2]) = 0;
};
QOR_INTERFACE(QORI2DCircle)
class QORI2DCircle : public QORInterface<QORI2DCircle> {
 public:
  virtual void GetCenter(double xy[2]) = 0;
  virtual double GetRadius() = 0;
  virtual double GetStartAngle() = 0;
  virtual double GetEndAngle() = 0;                          // equal angles: a full circle
  virtual QORBaseUnknown_var GetCenterElement(int = 1) = 0;  // may be null
};
QOR_INTERFACE(QORI2DEllipse)
class QORI2DEllipse : public QORInterface<QORI2DEllipse> {
 public:
  // The centre plus the major axis lies on the ellipse; the ratio is that of the minor axis to it.
  virtual HRESULT GetDefinition(double centre[2], double majorAxis[2], double* ratio = nullptr) = 0;
  virtual QORBaseUnknown_var GetCenterElement(int = 1) = 0;
};
// Answered by the axes of a view only: a bounded line has ends.
QOR_INTERFACE(QORI2DDirection)
class QORI2DDirection : public QORInterface<QORI2DDirection> {
 public:
  virtual HRESULT GetPointAndDirection(double point[2], double direction[2]) = 0;
};
QOR_INTERFACE(QORI2DPoint)
class QORI2DPoint : public QORInterface<QORI2DPoint> {};
// A point that stays at a place of its curve. Once that is gone, it has neither a curve nor a place.
QOR_INTERFACE(QORI2DPointOnCurve)
class QORI2DPointOnCurve : public QORInterface<QORI2DPointOnCurve> {
 public:
  virtual HRESULT GetCurve(QORBaseUnknown_var& curve) = 0;
  virtual HRESULT GetRatio(double& ratio) = 0;   // 0 start, 1 end
  virtual HRESULT SetOffset(double offset) = 0;  // 0.0 completes a new one
};
// The curve that a point stays on; any other element itself. Null: the curve is gone.
QORBaseUnknown_var QORGetCurveOf(const QORBaseUnknown_var& element);

QOR_INTERFACE(QORI2DImportedGeometry)
class QORI2DImportedGeometry : public QORInterface<QORI2DImportedGeometry> {};
QOR_INTERFACE(QORI2DProperties)
class QORI2DProperties : public QORInterface<QORI2DProperties> {};

// The element as a curve or point of the geometric modeler: on the plane of the view in the drawing's own container, on
// its XY plane in any other. The same object again while the element is unchanged (created 0).
QOR_INTERFACE(QORI2DEquivalentGeometry)
class QORI2DEquivalentGeometry : public QORInterface<QORI2DEquivalentGeometry> {
 public:
  virtual HRESULT BuildGeometry(const QORGeoFactory_var& factory, QORGeometry_var& geometry,
                                unsigned char& created) = 0;
};

// Answered by views: new elements become their last ones. Null for data without a shape (two equal points, a radius of
// 0).
QOR_INTERFACE(QORI2DWFFactory)
class QORI2DWFFactory : public QORInterface<QORI2DWFFactory> {
 public:
  virtual QORISpecObject_var CreateLine(const double p1[2], const double p2[2]) = 0;
  virtual QORISpecObject_var CreateCircle(const double centre[2], double radius, double start = 0, double end = 0) = 0;
  virtual QORISpecObject_var CreatePoint(const double xy[2]) = 0;
  virtual QORISpecObject_var CreateEllipse(const double centre[2], const double majorAxis[2], double ratio) = 0;
  virtual QORISpecObject_var CreateSpline(int count, const double* xy) = 0;
  virtual QORISpecObject_var CreatePointOnCurve(const QORBaseUnknown_var& curve, const double xy[2]) = 0;
  virtual QORISpecObject_var CreatePointOnCurve(const QORBaseUnknown_var& curve, double param) = 0;
};

// The host's edit commands. Each tells the elements' subscribers once. E_INVALIDARG: a circle can't be stretched.
struct QORSketchServices {
  static HRESULT SetLine(const QORBaseUnknown_var& line, const double p1[2], const double p2[2]);  // in any order
  // S_FALSE: the point is an end or centre, and goes along with its curve. For several curves: see QORISketchEditor.
  static HRESULT Transform(const QORBaseUnknown_var& element, const QORMathTransformation2D& t);
  static HRESULT SetFixed(const QORBaseUnknown_var& element, int fixed);
  // Gives a curve the point elements that it lacks, at its ends or in its centre: constraints can then hold on to them,
  // and other curves share them.
  static HRESULT AddPoints(const QORBaseUnknown_var& curve);
};

// ---- The sketch: answered by views and by the profiles of sections

class QORISketch : public QORInterface<QORISketch> {
 public:
  virtual int GetState() = 0;  // 0 closed; elements may be made in either state
  virtual HRESULT Open(int = 0) = 0;
  virtual HRESULT Close(int = 0, int = 0) = 0;
  virtual HRESULT Recompute() = 0;  // solves its constraints once
  virtual void GetAxis(QORMathPoint& origin, QORMathVector& h, QORMathVector& v) = 0;
  virtual void GetAbsolutePlane(QORMathPlane& plane) = 0;
  virtual void GetAxisSystem(QORBaseUnknown_var& origin, QORBaseUnknown_var& h, QORBaseUnknown_var& v) = 0;  // elements
};

// Answered by views, for those who change several constraints or elements: one evaluation between the two brackets.
QOR_INTERFACE(QORISketchEditor)
class QORISketchEditor : public QORInterface<QORISketchEditor> {
 public:
  virtual int IsEvaluating() = 0;
  virtual HRESULT BeginEvaluate(int = 0) = 0;
  virtual HRESULT Evaluate() = 0;  // as QORISketch::Recompute
  virtual HRESULT EndEvaluate(int = 0, int = 0) = 0;
  virtual HRESULT Update() = 0;  // the same without brackets
};
// Told that constraints of the view have changed. Elements read what they refer to when they are asked: nothing to do.
QOR_INTERFACE(QORISketchExternalReferences)
class QORISketchExternalReferences : public QORInterface<QORISketchExternalReferences> {
 public:
  virtual HRESULT Update() = 0;
};

// ---- Supports: the whole line, circle or ellipse that a curve of the modeler lies on. E_FAIL for a line without
// length.
HRESULT GetLineSupport(const QORPLine_var& line, QORMathPoint2D& origin, QORMathVector2D& unitDirection);
HRESULT GetCircleSupport(const QORPCircle_var& circle, QORMathPoint2D& centre, double& radius);
HRESULT GetEllipseSupport(const QORPEllipse_var& ellipse, QORMathPoint2D& centre, QORMathVector2D& majorDirection,
                          double& major, double& minor);

// Non-zero = the same within the distance (mm) and the angle (radians). Directions may be opposite.
int SameLineSupport(const QORMathPoint2D& p0, const QORMathVector2D& d0, const QORMathPoint2D& p1,
                    const QORMathVector2D& d1, double distance, double radians);
int SameCircleSupport(const QORMathPoint2D& c0, double r0, const QORMathPoint2D& c1, double r1, double distance);
int SameEllipseSupport(const QORMathPoint2D& c0, const QORMathVector2D& d0, double major0, double minor0,
                       const QORMathPoint2D& c1, const QORMathVector2D& d1, double major1, double minor1,
                       double distance, double radians);
