// How the sources of this folder reach the geometry kernel (Open CASCADE). Not for others: no header includes this one.
#pragma once

#include <Geom2d_Curve.hxx>
#include <Geom_Curve.hxx>
#include <Geom_Surface.hxx>
#include <Standard_Failure.hxx>
#include <gp_Ax3.hxx>
#include <gp_Pln.hxx>
#include <gp_Pnt.hxx>
#include <gp_Pnt2d.hxx>
#include <gp_Trsf.hxx>
#include <gp_Vec.hxx>
#include <gp_Vec2d.hxx>
#include <string>

#include "host/modeler/factory.h"

// How far unbounded lines and planes reach: 200 km, beyond what drawings take for infinite.
constexpr double kernelReach = 2e8;
// Nearer than this, two places are one; anything shorter is degenerate.
constexpr double kernelConfusion = 1e-7;
// Faces that meet at a smaller angle, in radians, go over into each other: those of fillets meet within tolerances.
constexpr double kernelSmooth = 1e-4;

namespace kernel {

// What a curve of the layer consists of: a curve in space, or one on a plane. Shared by copies, so never changed.
struct Curve {
  explicit Curve(const Handle(Geom_Curve) & space) : space_(space) {}
  // Space: the same curve on its plane, if that is known.
  Curve(const Handle(Geom2d_Curve) & flat, const QORPlane_var& support, const Handle(Geom_Curve) & space = {})
      : flat(flat), support(support), space_(space) {}

  const Handle(Geom_Curve) & GetSpace() const;  // of a 2D curve: the same curve on its plane
  double GetPeriod() const;                     // 0 when it does not repeat

  const Handle(Geom2d_Curve) flat;
  const QORPlane_var support;

 private:
  mutable Handle(Geom_Curve) space_;
};

struct Surface {
  Handle(Geom_Surface) surface;
  bool isFillet = false;
};

// --------------------------------------------------------------------------------------------------------- Conversions

inline gp_Pnt Pnt(const QORMathPoint& p) { return {p.x, p.y, p.z}; }
inline gp_Vec Vec(const QORMathVector& v) { return {v.x, v.y, v.z}; }
inline gp_Dir Dir(const QORMathDirection& d) { return {d.x, d.y, d.z}; }
inline gp_Pnt2d Pnt(const QORMathPoint2D& p) { return {p.x, p.y}; }
inline gp_Vec2d Vec(const QORMathVector2D& v) { return {v.x, v.y}; }
gp_Ax3 Ax3(const QORMathPlane& plane);
gp_Ax3 Ax3(const QORMathAxis& axis);
gp_Trsf Trsf(const QORMathTransformation& t);  // throws QORErrorGeometry unless it keeps shapes

inline QORMathPoint Point(const gp_Pnt& p) { return {p.X(), p.Y(), p.Z()}; }
inline QORMathVector Vector(const gp_Vec& v) { return {v.X(), v.Y(), v.Z()}; }
inline QORMathPoint2D Point(const gp_Pnt2d& p) { return {p.X(), p.Y()}; }
inline QORMathVector2D Vector(const gp_Vec2d& v) { return {v.X(), v.Y()}; }
inline QORMathDirection Direction(const gp_Dir& d) { return QORMathVector(d.X(), d.Y(), d.Z()); }
template <class Axes>  // gp_Ax2 or gp_Ax3
QORMathPlane Plane(const Axes& axes) {
  return {Point(axes.Location()), Direction(axes.XDirection()), Direction(axes.YDirection())};
}
QORMathAxis Axis(const gp_Ax3& axes);

// -------------------------------------------------------------------------------------------------------------- Making

// A new object of the class that the kernel's curve or surface calls for; its creator holds the one reference.
QORCurve* NewCurve(const Handle(Geom_Curve) & curve, const QORCrvLimits& limits);
QORPCurve* NewPCurve(Handle(Geom2d_Curve) curve, const QORPlane_var& support, const QORCrvLimits& limits,
                     const Handle(Geom_Curve) & space = {});
QORPlane* NewPlane(const QORMathPlane& plane);
double EndAtReach(double coordinate);  // of an open side; any other stays where it is
// What a cut leaves may come with limits of its own.
Handle(Geom_Curve) Untrimmed(Handle(Geom_Curve) curve);
Handle(Geom_Surface) Unbounded(Handle(Geom_Surface) surface);
QORSurface* NewSurface(const Handle(Geom_Surface) & surface, const QORSurLimits& limits, bool isFillet = false);

// What the kernel throws leaves as QORErrorGeometry.
[[noreturn]] void ThrowGeometry(const char* name, const Standard_Failure& failure);
template <class Work>
auto Guard(const char* name, Work&& work) {
  try {
    return work();
  } catch (const Standard_Failure& failure) {
    ThrowGeometry(name, failure);
  }
}

// Runs a creation or an operator so. It counts for the probe, unless it is part of another one.
class Call {
 public:
  explicit Call(const char* name);
  ~Call();
};
template <class Work>
auto Run(const char* name, Work&& work) {
  const Call call(name);
  return Guard(name, work);
}

}  // namespace kernel

// How objects come into a container and leave it.
struct QORModelerLife {
  using Home = std::shared_ptr<QORGeoFactory*>;

  static bool IsOpen(const QORGeoFactory_var& container) { return container && container->home_; }
  static const Home& GetHome(const QORPXMObject& object) { return object.home_; }
  static const Home& GetHome(const QORGeoFactory_var& container) { return container->home_; }

  // Gives a new object to its container, which holds it from now on.
  template <class T>
  static QORVar<T> Keep(const QORGeoFactory_var& container, T* made) {
    return Keep(container, Settle(container->home_, made));
  }
  template <class T>
  static QORVar<T> Keep(const QORGeoFactory_var& container, const QORVar<T>& object) {
    container->objects_.emplace(object->GetTag(), object);
    return object;
  }
  // Lets a new object know its container, which does not hold it: it lives by its handles.
  template <class T>
  static QORVar<T> Settle(const Home& home, T* made) {
    made->home_ = home;
    return QORVar<T>::Adopt(made);
  }
  static void CopyAttributes(const QORPXMObject& from, QORPXMObject& to) { to.attributes_ = from.attributes_; }
  static int GetObjectCount(const QORGeoFactory& container) { return static_cast<int>(container.objects_.size()); }
  static void Close(QORGeoFactory& container);
  static void MarkRemoved(QORPXMObject& object) { object.removed_ = true; }
};
