/*
 * Implements curves in space and on a plane as a shared kernel curve with a pair of parameter
 * limits. The kernel data is constant: setters build a new object and hand it to SetKernel
 * together with the limits, so others who hold the old one see no change. Circles and ellipses are
 * rebuilt as a whole through SetData. Curves on a plane also keep a flat curve and a support
 * plane, and their own methods work on the flat one, while EvalPoint and Eval work in space.
 */
#include <BndLib_Add2dCurve.hxx>
#include <Bnd_Box2d.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Ellipse.hxx>
#include <Geom2d_Line.hxx>
#include <Geom2d_TrimmedCurve.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Hyperbola.hxx>
#include <Geom_Line.hxx>
#include <algorithm>
#include <cmath>

#include "host/modeler/curves.h"
#include "host/modeler/kernel.h"
#include "host/modeler/operators.h"

using kernel::Point;
using kernel::Vector;

// The kernel object of a class whose constructor made sure of its type.
template <class Type, class Kernel>
static const Type& As(const Kernel& object) {
  // The cast is unchecked, so a curve of another type is undefined behaviour. Where a class may
  // hold two kinds, as QOREllipse does, the kind must be asked for first.
  return static_cast<const Type&>(*object);
}

void QORCrvLimits::SetToUnion(const QORCrvLimits& other) {
  // All four values are compared, so either pair may come in the wrong order: 5 to 1 and 3 to 8
  // give 1 to 8.
  const auto [least, most] = std::minmax({low, high, other.low, other.high});
  *this = {least, most};
}

// ----------------------------------------------------------------------------------------------------- Curves in space

QORCurve::QORCurve(std::shared_ptr<const kernel::Curve> data, const QORCrvLimits& limits)
    : data_(std::move(data)), limits_(limits) {}

void QORCurve::SetKernel(std::shared_ptr<const kernel::Curve> data, const QORCrvLimits& limits) {
  data_ = std::move(data);
  limits_ = limits;
}

// Of the parameters of an unbounded curve. A hyperbola grows with their exponential.
static double GetReach(const Handle(Geom_Curve) & curve) {
  const auto hyperbola = Handle(Geom_Hyperbola)::DownCast(curve);
  if (hyperbola.IsNull()) return kernelReach;
  // The points of a hyperbola lie at a cosh t and b sinh t, so t may grow until the larger radius
  // times sinh t meets the reach. For a reach of 10000 radii that is asinh(10000), about 9.9.
  return std::asinh(kernelReach / std::max(hyperbola->MajorRadius(), hyperbola->MinorRadius()));
}

// Gives the natural ends of the curve, cut to the reach, but widened where the limits in force go
// further. Limits of 5 to 7 on a circle thus give 0 to 7.
QORCrvLimits QORCurve::GetMaxLimits() const {
  const bool isFlat = !data_->flat.IsNull();
  const double low = isFlat ? data_->flat->FirstParameter() : data_->GetSpace()->FirstParameter();
  const double high = isFlat ? data_->flat->LastParameter() : data_->GetSpace()->LastParameter();
  const double reach = GetReach(data_->GetSpace());
  // An unbounded line that starts at its far end lies beyond the reach already.
  return {std::min(std::max(low, -reach), limits_.low.value), std::max(std::min(high, reach), limits_.high.value)};
}

void QORCurve::SetLimits(const QORCrvLimits& limits) {
  double low = limits.low.value, high = limits.high.value;
  // On a conic that now spans a full turn, an end below the start means an arc across the seam: 5
  // to 1 adds ceil(4 / 2 pi) = 1 turn and gives 5 to 7.28. On a conic already cut to an arc, and
  // on other curves, the two are exchanged.
  if (high < low) {
    const bool isConic = data_->GetPeriod() == QOR2PI;
    if (isConic && limits_.high.value - limits_.low.value > QOR2PI - 1e-9)
      high += std::ceil((low - high) / QOR2PI) * QOR2PI;
    else
      std::swap(low, high);
  }
  // A periodic curve may start anywhere but spans one period at most; other curves are held inside
  // GetMaxLimits.
  if (const double period = data_->GetPeriod()) {
    high = std::min(high, low + period);
  } else {
    const QORCrvLimits largest = GetMaxLimits();
    low = std::clamp(low, largest.low.value, largest.high.value);
    high = std::clamp(high, largest.low.value, largest.high.value);
  }
  limits_ = {low, high};
}

QORMathPoint QORCurve::EvalPoint(const QORCrvParam& p) const { return Point(data_->GetSpace()->Value(p.value)); }

void QORCurve::Eval(const QORCrvParam& p, QORMathPoint* point, QORMathVector* first, QORMathVector* second) const {
  gp_Pnt at;
  gp_Vec d1, d2;
  data_->GetSpace()->D2(p.value, at, d1, d2);
  if (point) *point = Point(at);
  if (first) *first = Vector(d1);
  if (second) *second = Vector(d2);
}

HRESULT QORCurve::GetParam(const QORMathPoint& point, QORCrvParam& p) const {
  const QORCurve_var self = const_cast<QORCurve*>(this);
  double distance;
  // The ends are among the candidates, so a point off the curve also gets its nearest place and
  // S_OK.
  return QORCreateDistanceMin(point, self, distance, p) ? S_OK : E_FAIL;
}

int QORCurve::IsClosed() const {
  // Only the end points are compared, so a curve of next to no length counts as closed too.
  return EvalPoint(limits_.low).DistanceTo(EvalPoint(limits_.high)) < QORGetDefaultTolerance().length;
}

static std::unique_ptr<QORMathCurve> FindMathForm(const QORCurve& curve) {
  const kernel::Piece whole{curve.GetKernel()->GetSpace(), curve.GetLimits().low.value, curve.GetLimits().high.value};
  // A form that is neither line nor circle ends in null, and so does a missing one, as a DownCast
  // of a null handle stays null.
  const Handle(Geom_Curve) form = kernel::Recognise({whole}, 1e-5).curve;
  if (!Handle(Geom_Line)::DownCast(form).IsNull())
    return std::make_unique<QORMathLine>(Point(whole.Value(0)), Vector(gp_Vec(whole.Value(0), whole.Value(1))));
  const auto circle = Handle(Geom_Circle)::DownCast(form);
  if (circle.IsNull()) return nullptr;
  const gp_Ax2& axes = circle->Position();
  return std::make_unique<QORMathCircle>(Point(axes.Location()), circle->Radius(), kernel::Direction(axes.XDirection()),
                                         kernel::Direction(axes.YDirection()));
}

std::unique_ptr<QORMathCurve> QORCurve::GetMathForm() const {
  return kernel::Guard("GetMathForm", [this] { return FindMathForm(*this); });
}

namespace {

// An ellipse's axes, radii and limits, whichever radius is the larger.
struct EllipseData {
  // The kernel refuses an ellipse whose major radius is the smaller one. Radii 2 and 5 become
  // major 5 and minor 2 on axes turned by 90 degrees, so the angles lose 90 degrees: the tip of
  // the longer axis, given at 90, is then at 0.
  EllipseData(double first, double second, double start, double end)
      : major(std::max(first, second)), minor(std::min(first, second)), isTurned(first < second) {
    const double turn = isTurned ? QORPIBY2 : 0;  // the major axis is then the second one
    limits = kernel::Turn(start - turn, end - turn);
  }
  double major, minor;
  bool isTurned;
  QORCrvLimits limits;
};

}  // namespace

QORMathPoint QORLine::GetOrigin() const { return Point(As<Geom_Line>(GetKernel()->GetSpace()).Position().Location()); }
QORMathDirection QORLine::GetDirection() const {
  return kernel::Direction(As<Geom_Line>(GetKernel()->GetSpace()).Position().Direction());
}

QORMathPlane QORConic::GetPlane() const { return kernel::Plane(As<Geom_Conic>(GetKernel()->GetSpace()).Position()); }
QORMathPoint QORConic::GetCenter() const { return Point(As<Geom_Conic>(GetKernel()->GetSpace()).Location()); }

double QOREllipse::GetMajorRadius() const {
  const Handle(Geom_Curve)& curve = GetKernel()->GetSpace();
  // The kernel curve may be a circle, whose one radius then answers for both.
  const auto circle = Handle(Geom_Circle)::DownCast(curve);
  return circle.IsNull() ? As<Geom_Ellipse>(curve).MajorRadius() : circle->Radius();
}
double QOREllipse::GetMinorRadius() const {
  const Handle(Geom_Curve)& curve = GetKernel()->GetSpace();
  const auto circle = Handle(Geom_Circle)::DownCast(curve);
  return circle.IsNull() ? As<Geom_Ellipse>(curve).MinorRadius() : circle->Radius();
}
void QOREllipse::SetData(double major, double minor, const QORMathPlane& plane, double start, double end) {
  kernel::Guard("SetData", [&] {
    const EllipseData data(major, minor, start, end);
    gp_Ax2 axes = kernel::Ax3(plane).Ax2();
    // Has to match the quarter turn that EllipseData takes off the angles, or the limits would cut
    // out another arc.
    if (data.isTurned) axes.Rotate(axes.Axis(), QORPIBY2);
    SetKernel(std::make_shared<kernel::Curve>(new Geom_Ellipse(axes, data.major, data.minor)), data.limits);
  });
}

void QORCircle::SetData(double radius, const QORMathPlane& plane, double start, double end) {
  kernel::Guard("SetData", [&] {
    SetKernel(std::make_shared<kernel::Curve>(new Geom_Circle(kernel::Ax3(plane).Ax2(), radius)),
              kernel::Turn(start, end));
  });
}

// ----------------------------------------------------------------------------------------------------------- 2D curves

QORMathPoint2D QORPCurve::EvalUV(const QORCrvParam& p, QORMathVector2D* first, QORMathVector2D* second) const {
  gp_Pnt2d at;
  gp_Vec2d d1, d2;
  GetKernel()->flat->D2(p.value, at, d1, d2);
  if (first) *first = Vector(d1);
  if (second) *second = Vector(d2);
  return Point(at);
}

QORPlane_var QORPCurve::GetSupport() const { return GetKernel()->support; }

void QORPCurve::SetSupport(const QORPlane_var& plane) {
  // A null plane leaves the old support in place. The flat curve and the limits carry over, so
  // parameters keep their meaning.
  if (plane) SetKernel(std::make_shared<kernel::Curve>(GetKernel()->flat, plane), GetLimits());
}

void QORPCurve::TranslateUV(const QORMathVector2D& vector) {
  // Translated makes a moved copy; moving the flat curve itself would shift it for all who share
  // it.
  const auto moved = Handle(Geom2d_Curve)::DownCast(GetKernel()->flat->Translated(kernel::Vec(vector)));
  SetKernel(std::make_shared<kernel::Curve>(moved, GetSupport()), GetLimits());
}

QORSurLimits QORPCurve::GetUVBox() const {
  return kernel::Guard("GetUVBox", [&]() -> QORSurLimits {
    const QORCrvLimits limits = GetLimits();
    Bnd_Box2d box;
    BndLib_Add2dCurve::AddOptimal(GetKernel()->flat, limits.low.value, limits.high.value, 0, box);
    box.SetGap(0);
    double uLow, vLow, uHigh, vHigh;
    box.Get(uLow, vLow, uHigh, vHigh);
    return {{uLow, vLow}, {uHigh, vHigh}};
  });
}

static gp_Ax2d Ax2d(const QORMathPoint2D& centre, double angle = 0) {
  return {kernel::Pnt(centre), gp_Dir2d(std::cos(angle), std::sin(angle))};
}

double QORPCircle::GetRadius() const { return As<Geom2d_Circle>(GetKernel()->flat).Radius(); }
QORMathPoint2D QORPCircle::GetCenter() const { return Point(As<Geom2d_Circle>(GetKernel()->flat).Location()); }
// The present centre and angles are read before SetData replaces the kernel object.
void QORPCircle::SetRadius(double radius) { SetData(radius, GetCenter(), GetStartAngle(), GetEndAngle()); }
void QORPCircle::SetData(double radius, const QORMathPoint2D& centre, double start, double end) {
  kernel::Guard("SetData", [&] {
    SetKernel(std::make_shared<kernel::Curve>(new Geom2d_Circle(Ax2d(centre), radius), GetKernel()->support),
              kernel::Turn(start, end));
  });
}

double QORPEllipse::GetMajorRadius() const { return As<Geom2d_Ellipse>(GetKernel()->flat).MajorRadius(); }
double QORPEllipse::GetMinorRadius() const { return As<Geom2d_Ellipse>(GetKernel()->flat).MinorRadius(); }
QORMathPoint2D QORPEllipse::GetCenter() const { return Point(As<Geom2d_Ellipse>(GetKernel()->flat).Location()); }
double QORPEllipse::GetAxisAngle() const {
  // Measured to the major axis, so the answer may differ from the angle given: radii 2 and 5 at
  // angle 0 read back as pi / 2.
  const gp_Dir2d major = As<Geom2d_Ellipse>(GetKernel()->flat).XAxis().Direction();
  return std::atan2(major.Y(), major.X());
}
void QORPEllipse::SetData(double major, double minor, const QORMathPoint2D& centre, double axisAngle, double start,
                          double end) {
  kernel::Guard("SetData", [&] {
    const EllipseData data(major, minor, start, end);
    const Handle(Geom2d_Ellipse) ellipse =
        new Geom2d_Ellipse(Ax2d(centre, axisAngle + (data.isTurned ? QORPIBY2 : 0)), data.major, data.minor);
    SetKernel(std::make_shared<kernel::Curve>(ellipse, GetKernel()->support), data.limits);
  });
}
