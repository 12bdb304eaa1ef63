// Points, curves and surfaces of the geometric modeler, and what all modeler objects share.
//
// Every object lives in a container (QORGeoFactory, factory.h) or came out of one. It can be read for as long as a
// handle holds it, also after it was removed or its container closed; IsNull then answers 1. Lengths are millimetres,
// angles radians.
//
// The classes are one tree. A query for one of them succeeds when the object is of that class or derives from it, so a
// circle is an ellipse too: ask for the circle first. IsA answers the exact class.
#pragma once

#include <memory>
#include <vector>

#include "host/math/math2d.h"
#include "host/math/math3d.h"
#include "host/runtime/list.h"
#include "host/runtime/object.h"

class QORGeoFactory;
class QORPXMAttribute;
class QORPlane;
using QORGeoFactory_var = QORVar<QORGeoFactory>;
using QORPXMAttribute_var = QORVar<QORPXMAttribute>;
using QORPlane_var = QORVar<QORPlane>;

// What the geometry kernel keeps behind an object. Declared for the sources of this folder alone.
namespace kernel {
struct Curve;
struct Surface;
}  // namespace kernel

// -------------------------------------------------------------------------------------------------------- Parameters

// A place on a curve.
struct QORCrvParam {
  QORCrvParam(double value = 0) : value(value) {}
  double GetParam() const { return value; }

  friend bool operator==(const QORCrvParam&, const QORCrvParam&) = default;
  friend bool operator<(const QORCrvParam& a, const QORCrvParam& b) { return a.value < b.value; }
  friend QORCrvParam operator+(const QORCrvParam& a, const QORCrvParam& b) { return a.value + b.value; }
  friend QORCrvParam operator-(const QORCrvParam& a, const QORCrvParam& b) { return a.value - b.value; }
  friend QORCrvParam operator*(double factor, const QORCrvParam& p) { return factor * p.value; }
  friend QORCrvParam operator*(const QORCrvParam& p, double factor) { return factor * p.value; }

  double value;
};

// A range on a curve; the two ends keep the order in which they are given.
struct QORCrvLimits {
  QORCrvLimits() = default;
  QORCrvLimits(const QORCrvParam& low, const QORCrvParam& high) : low(low), high(high) {}
  QORCrvParam GetLow() const { return low; }
  QORCrvParam GetHigh() const { return high; }
  void SetToUnion(const QORCrvLimits& other);  // the smallest range that covers both

  friend bool operator==(const QORCrvLimits&, const QORCrvLimits&) = default;

  QORCrvParam low, high;
};

// A place on a surface.
struct QORSurParam {
  QORSurParam(double u = 0, double v = 0) : u(u), v(v) {}
  double GetU() const { return u; }
  double GetV() const { return v; }

  double u, v;
};

// A parameter box on a surface. Empty until it is given corners.
struct QORSurLimits {
  QORSurLimits() = default;
  QORSurLimits(const QORSurParam& low, const QORSurParam& high) : low(low), high(high), empty(false) {}
  int IsEmpty() const { return empty; }
  QORSurParam GetLow() const { return low; }
  QORSurParam GetHigh() const { return high; }
  int Contains(const QORSurLimits& other, double tolerance) const;
  void SetToUnion(const QORSurLimits& other);
  void SetToIntersection(const QORSurLimits& other);  // empty when the boxes are apart
  void Transform(const QORMathTransformation2D& map);

  QORSurParam low, high;
  bool empty = true;
};

// ----------------------------------------------------------------------------------------------------------- Objects

// Names a kind of attribute. One static object for each class of attributes, known by its address.
struct QORPXMAttrId {
  // Answers 1. The parent is the identifier of the base class.
  static short SecureInit(QORPXMAttrId& id, const char* className, const char* domain, const QORPXMAttrId& parent,
                          QORPXMAttribute* (*create)());

  const char* className = "";
  const char* domain = "";
  const QORPXMAttrId* parent = nullptr;
  QORPXMAttribute* (*create)() = nullptr;
};

// Base of what other libraries hang on modeler objects.
class QORPXMAttribute : public QORImplements<> {
  QOR_CLASS(QORPXMAttribute, QORBaseUnknown, QORImplementation)
 public:
  static QORPXMAttrId _UAID;
  static short QORPXMAttrIdSecureInit();
  virtual const QORPXMAttrId* GetPXMAttrId() const { return &_UAID; }
};

class QORPXMObject : public QORImplements<> {
  QOR_CLASS(QORPXMObject, QORBaseUnknown, QORImplementation)
 public:
  QORPXMObject();

  QORGeoFactory_var GetFactory() const;  // the container; null once the object is removed or the container closed
  int IsNull() const override;           // 1 from then on
  int GetTag() const { return tag_; }    // above 0, never used twice in a process

  // Attributes are held with a reference, one for each identifier, and shared with copies of the object.
  void SetAttribute(QORPXMAttribute* attribute);
  QORPXMAttribute* GetAttribute(const QORPXMAttrId* id) const;  // null when there is none; not counted

 private:
  friend struct QORModelerLife;
  std::shared_ptr<QORGeoFactory*> home_;  // shared by all objects of a container, which empties it when it closes
  std::vector<QORPXMAttribute_var> attributes_;
  int tag_;
  bool removed_ = false;
};
using QORIPXMObject = QORPXMObject;
using QORPXMObject_var = QORVar<QORPXMObject>;

class QORGeometry : public QORPXMObject {  // curves, surfaces, cells and bodies
  QOR_CLASS(QORGeometry, QORPXMObject, QORImplementation)
};
using QORGeometry_var = QORVar<QORGeometry>;
using QORListPtrQORGeometry = QORList<QORGeometry*>;

class QORPoint : public QORGeometry {
  QOR_CLASS(QORPoint, QORGeometry, QORImplementation)
 public:
  explicit QORPoint(const QORMathPoint& point) : point_(point) {}
  QORMathPoint GetPoint() const { return point_; }

 private:
  QORMathPoint point_;
};
using QORPoint_var = QORVar<QORPoint>;

// ------------------------------------------------------------------------------------------------------------ Curves

// A curve in space between two limits. One that is neither line nor conic has exactly this class.
class QORCurve : public QORGeometry {
  QOR_CLASS(QORCurve, QORGeometry, QORImplementation)
 public:
  QORCurve(std::shared_ptr<const kernel::Curve> data, const QORCrvLimits& limits);

  QORCrvLimits GetLimits() const { return limits_; }
  // The largest limits possible: a line ±2e8, a conic one turn, a spline its own.
  QORCrvLimits GetMaxLimits() const;
  // Exchanged when high is below low; only a complete conic gets a turn added to high instead. Cut back to the largest
  // possible limits, but those of a closed conic may start anywhere.
  void SetLimits(const QORCrvLimits& limits);

  QORMathPoint EvalPoint(const QORCrvParam& p) const;  // lines and conics also outside the limits
  void Eval(const QORCrvParam& p, QORMathPoint* point, QORMathVector* first = nullptr,
            QORMathVector* second = nullptr) const;
  HRESULT GetParam(const QORMathPoint& point, QORCrvParam& p) const;  // of the nearest place within the limits
  int IsClosed() const;                                               // the points at the two limits coincide

  // A QORMathLine as long as the curve, or a QORMathCircle; also for a free-form curve that runs along one. Else null.
  std::unique_ptr<QORMathCurve> GetMathForm() const;

  const std::shared_ptr<const kernel::Curve>& GetKernel() const { return data_; }

 protected:
  void SetKernel(std::shared_ptr<const kernel::Curve> data, const QORCrvLimits& limits);

 private:
  std::shared_ptr<const kernel::Curve> data_;  // never changed in place, so copies share it
  QORCrvLimits limits_;
};
using QORCurve_var = QORVar<QORCurve>;

class QORLine : public QORCurve {  // the parameter is the length from the origin
  QOR_CLASS(QORLine, QORCurve, QORImplementation)
 public:
  using QORCurve::QORCurve;
  QORMathPoint GetOrigin() const;
  QORMathDirection GetDirection() const;
};
using QORLine_var = QORVar<QORLine>;

class QORConic : public QORCurve {
  QOR_CLASS(QORConic, QORCurve, QORImplementation)
 public:
  using QORCurve::QORCurve;
  QORMathPlane GetPlane() const;  // centre, major axis, minor axis
  QORMathPoint GetCenter() const;
};
using QORConic_var = QORVar<QORConic>;

class QOREllipse : public QORConic {  // the point at t is C + a cos t U + b sin t V
  QOR_CLASS(QOREllipse, QORConic, QORImplementation)
 public:
  using QORConic::QORConic;
  double GetMajorRadius() const;
  double GetMinorRadius() const;
  double GetStartAngle() const { return GetLimits().GetLow().GetParam(); }
  double GetEndAngle() const { return GetLimits().GetHigh().GetParam(); }
  // With a major radius below the minor one the axes change places, and the angles with them.
  void SetData(double major, double minor, const QORMathPlane& plane, double start, double end);
};
using QOREllipse_var = QORVar<QOREllipse>;

class QORCircle : public QOREllipse {
  QOR_CLASS(QORCircle, QOREllipse, QORImplementation)
 public:
  using QOREllipse::QOREllipse;
  double GetRadius() const { return GetMajorRadius(); }
  void SetData(double radius, const QORMathPlane& plane, double start, double end);
};
using QORCircle_var = QORVar<QORCircle>;

// A 2D curve: a curve in the coordinates u and v of a plane. As a QORCurve it is the curve in space on that plane.
// Conics run counter-clockwise.
class QORPCurve : public QORCurve {
  QOR_CLASS(QORPCurve, QORCurve, QORImplementation)
 public:
  using QORCurve::QORCurve;
  QORMathPoint2D EvalUV(const QORCrvParam& p, QORMathVector2D* first = nullptr,
                        QORMathVector2D* second = nullptr) const;
  QORPlane_var GetSupport() const;  // never null
  void SetSupport(const QORPlane_var& plane);
  void TranslateUV(const QORMathVector2D& vector);
  QORSurLimits GetUVBox() const;  // of the curve between its limits; as small as a point for a line of length 0
};
using QORPCurve_var = QORVar<QORPCurve>;

class QORPLine : public QORPCurve {
  QOR_CLASS(QORPLine, QORPCurve, QORImplementation)
 public:
  using QORPCurve::QORPCurve;
};
using QORPLine_var = QORVar<QORPLine>;

class QORPCircle : public QORPCurve {
  QOR_CLASS(QORPCircle, QORPCurve, QORImplementation)
 public:
  using QORPCurve::QORPCurve;
  double GetRadius() const;
  void SetRadius(double radius);
  QORMathPoint2D GetCenter() const;
  double GetStartAngle() const { return GetLimits().GetLow().GetParam(); }
  double GetEndAngle() const { return GetLimits().GetHigh().GetParam(); }
  void SetData(double radius, const QORMathPoint2D& centre, double start, double end);
};
using QORPCircle_var = QORVar<QORPCircle>;

class QORPEllipse : public QORPCurve {  // no base of the 2D circle
  QOR_CLASS(QORPEllipse, QORPCurve, QORImplementation)
 public:
  using QORPCurve::QORPCurve;
  double GetMajorRadius() const;
  double GetMinorRadius() const;
  QORMathPoint2D GetCenter() const;
  double GetAxisAngle() const;  // from the u direction to the major axis
  double GetStartAngle() const { return GetLimits().GetLow().GetParam(); }
  double GetEndAngle() const { return GetLimits().GetHigh().GetParam(); }
  void SetData(double major, double minor, const QORMathPoint2D& centre, double axisAngle, double start, double end);
};
using QORPEllipse_var = QORVar<QORPEllipse>;

// ---------------------------------------------------------------------------------------------------------- Surfaces

// Free-form surfaces, and extrusions of free-form curves, have exactly this class.
class QORSurface : public QORGeometry {
  QOR_CLASS(QORSurface, QORGeometry, QORImplementation)
 public:
  QORSurface(std::shared_ptr<const kernel::Surface> data, const QORSurLimits& limits);

  // Of a body's surface: a box that covers all faces of the body that lie on it, also those with a surface object of
  // their own.
  QORSurLimits GetLimits() const { return limits_; }
  void SetLimits(const QORSurLimits& limits) { limits_ = limits; }
  QORMathPoint EvalPoint(const QORSurParam& p) const;
  // The cylinder or torus of a fillet, with the same limits; null for any other surface.
  QORVar<QORSurface> GetReferenceSurface() const;

  const std::shared_ptr<const kernel::Surface>& GetKernel() const { return data_; }

 private:
  std::shared_ptr<const kernel::Surface> data_;
  QORSurLimits limits_;
};
using QORSurface_var = QORVar<QORSurface>;

class QORElementarySurface : public QORSurface {
  QOR_CLASS(QORElementarySurface, QORSurface, QORImplementation)
 public:
  using QORSurface::QORSurface;
  QORMathAxis GetAxis() const;  // the third direction is the axis, or the plane's normal
};
using QORElementarySurface_var = QORVar<QORElementarySurface>;

class QORPlane : public QORElementarySurface {  // u and v along the two directions
  QOR_CLASS(QORPlane, QORElementarySurface, QORImplementation)
 public:
  using QORElementarySurface::QORElementarySurface;
  QORMathPlane GetPlane() const;
};

class QORCylinder : public QORElementarySurface {  // u is the angle, v the length along the axis
  QOR_CLASS(QORCylinder, QORElementarySurface, QORImplementation)
 public:
  using QORElementarySurface::QORElementarySurface;
  double GetRadius() const;
};
using QORCylinder_var = QORVar<QORCylinder>;

class QORCone : public QORElementarySurface {  // u is the angle, v the length along the generatrix
  QOR_CLASS(QORCone, QORElementarySurface, QORImplementation)
 public:
  using QORElementarySurface::QORElementarySurface;
  double GetAngle() const;  // between axis and generatrix; negative when the cone narrows along its axis
  double GetRadius(double v) const;
};
using QORCone_var = QORVar<QORCone>;

class QORSphere : public QORElementarySurface {  // u is the longitude, v the latitude
  QOR_CLASS(QORSphere, QORElementarySurface, QORImplementation)
 public:
  using QORElementarySurface::QORElementarySurface;
  double GetRadius() const;
};
using QORSphere_var = QORVar<QORSphere>;

class QORTorus : public QORElementarySurface {  // u turns about the axis, v around the tube
  QOR_CLASS(QORTorus, QORElementarySurface, QORImplementation)
 public:
  using QORElementarySurface::QORElementarySurface;
  double GetMajorRadius() const;
  double GetMinorRadius() const;
};
using QORTorus_var = QORVar<QORTorus>;

class QORRevolutionSurface : public QORSurface {  // u is the angle, v the parameter on the profile
  QOR_CLASS(QORRevolutionSurface, QORSurface, QORImplementation)
 public:
  using QORSurface::QORSurface;
  QORMathAxis GetAxis() const;
  QORCurve_var GetProfile() const;
  QORCrvLimits GetProfileLimits() const;
};
using QORRevolutionSurface_var = QORVar<QORRevolutionSurface>;

class QORFilletSurface : public QORSurface {  // of constant radius
  QOR_CLASS(QORFilletSurface, QORSurface, QORImplementation)
 public:
  using QORSurface::QORSurface;
  double GetRadius() const;
};
using QORFilletSurface_var = QORVar<QORFilletSurface>;

// Elements of the older-generation modeler. Their drawings are refused, so no object ever answers these two.
QOR_INTERFACE(QORIYqElementThroughDittoAccess)
class QORIYqElementThroughDittoAccess : public QORInterface<QORIYqElementThroughDittoAccess> {};
QOR_INTERFACE(QORImplementationTrivex)
class QORImplementationTrivex : public QORInterface<QORImplementationTrivex> {};
