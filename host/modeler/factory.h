// Containers of geometry, and copies from one into another.
#pragma once

#include <unordered_map>
#include <vector>

#include "host/modeler/topology.h"

// A container of geometry. It holds what its creation functions, the operators and the copies make in it, until that is
// removed or the container closes.
//
// A creation function answers a null handle for degenerate input (a zero length, a radius of 0) and in a closed
// container.
class QORGeoFactory : public QORImplements<> {
  QOR_CLASS(QORGeoFactory, QORBaseUnknown, QORImplementation)
 public:
  QORGeoFactory();
  ~QORGeoFactory() override;

  QORPoint_var CreatePoint(const QORMathPoint& point);
  QORLine_var CreateLine(const QORMathPoint& start, const QORMathPoint& end);             // limits 0 to the length
  QORLine_var CreateLine(const QORMathPoint& origin, const QORMathDirection& direction);  // unbounded: ±2e8
  QORCircle_var CreateCircle(double radius, const QORMathPlane& plane, double start = 0, double end = QOR2PI);
  QOREllipse_var CreateEllipse(double major, double minor, const QORMathPlane& plane, double start = 0,
                               double end = QOR2PI);
  QORCurve_var CreateSpline(const std::vector<QORMathPoint>& points, int closed = 0);  // smooth, through the points

  // 2D curves. Without a support they lie on the container's own plane. A 2D line may have length 0.
  QORPLine_var CreatePLine(const QORMathPoint2D& start, const QORMathPoint2D& end,
                           const QORPlane_var& support = NULL_var);
  QORPCircle_var CreatePCircle(double radius, const QORMathPoint2D& centre, double start, double end,
                               const QORPlane_var& support = NULL_var);
  QORPEllipse_var CreatePEllipse(double major, double minor, const QORMathPoint2D& centre, double axisAngle,
                                 double start, double end, const QORPlane_var& support = NULL_var);
  QORPCurve_var CreatePSpline(const std::vector<QORMathPoint2D>& points, int closed = 0,
                              const QORPlane_var& support = NULL_var);

  QORPlane_var CreatePlane(const QORMathPlane& plane);
  QORCylinder_var CreateCylinder(const QORMathAxis& axis, double radius, double low, double high, double startAngle,
                                 double endAngle);
  QORTorus_var CreateTorus(const QORMathAxis& axis, double majorRadius, double minorRadius);  // complete
  QORBody_var CreateBody();

  QORPlane_var GetSupportPlane();  // of 2D curves made without one; at first the XY plane
  void SetSupportPlane(const QORMathPlane& plane);

  // Takes the object out of the container. The cells of a body live on while a handle holds them, unless they are
  // removed with it as its dependents. An object that is not held by this container: nothing happens.
  void Remove(const QORBaseUnknown_var& object, int withDependents = 0);
  QORGeometry_var GetByTag(int tag) const;  // among the objects held; else null

  QORBaseUnknown_var GetOwner() const;       // the container of features that it serves; null when there is none
  void SetOwner(QORBaseUnknown* container);  // not counted

 private:
  friend struct QORModelerLife;
  std::shared_ptr<QORGeoFactory*> home_;               // null once closed
  std::unordered_map<int, QORPXMObject_var> objects_;  // by tag
  QORPlane_var supportPlane_;
  QORBaseUnknown_WR owner_;
};

QORGeoFactory_var QORCreatePXMContainer(double tolerance);  // the modeler's own 0.001 mm holds, whatever is asked
void QORClosePXMContainer(QORGeoFactory* container);  // removes everything in it; null and a closed one are allowed

// Copies of curves, surfaces, cells and bodies into a container. The copy of a 2D curve keeps its support. Null for any
// other object, and in a closed container.
struct QORCloneManager {
  static QORGeometry_var Copy(const QORBaseUnknown_var& object, const QORGeoFactory_var& target);
};
struct QORTransfoManager {
  static QORGeometry_var Copy(const QORBaseUnknown_var& object, const QORMathTransformation& t,
                              const QORGeoFactory_var& target);
  static void TranslateUV(QORPCurve_var& curve, const QORMathVector2D& vector);  // in place
  static QORPCurve_var CopyUV(const QORPCurve_var& curve, const QORMathVector2D& vector,
                              const QORGeoFactory_var& target);
};
// The kernel's tolerances suit coordinates of some metres: a hundred metres from the origin it loses faces. So a body
// that stands far away is made near the origin, and moved to its site as it is.
struct QORSite {
  static QORMathVector FindFor(const QORMathPoint& place);  // null within ten metres of the origin
  static QORBody_var Move(const QORBody_var& made, const QORMathVector& site, const QORGeoFactory_var& target);
};
// A moved copy that dies with its last handle: there is nothing to remove. Its container is that of the source.
struct QORGeoTemporary {
  static QORGeometry_var Create(const QORGeometry_var& geometry, const QORMathTransformation& t);
};

// What tests see of the modeler, and how they make it fail.
struct QORModelerProbe {
  static int GetContainerCount();                                 // open ones
  static int GetObjectCount(const QORGeoFactory_var& container);  // held by the container
  static void FailAfter(int calls);  // the n-th creation or operator from now throws QORErrorGeometry, once; 0 = none
};
