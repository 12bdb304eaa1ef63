/*
 * Tells whether an element is seen along its axis, with its axis in the drawing plane, or
 * obliquely. A factory picks one of two implementations: the one for an element evaluates its
 * surface once and compares its axis with the plane, the one for a wire passes the question on.
 * Both comparisons of directions end in the static GetOrientation, while cylinders are judged by
 * length instead.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOrienter.h"

#include <cmath>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

namespace {

constexpr double lengthTolerance = GetAnnTolerance(AnnLength);

// The axis of a cylinder shows by its length: a long one is oblique at an angle that doesn't matter for a short one.
QORAnnViewing GetAxisOrientation(const QORCylinder_var& cylinder, const QORMathPlane& plane) {
  const QORSurLimits limits = cylinder->GetLimits();
  const double height = std::abs(limits.GetHigh().GetV() - limits.GetLow().GetV());
  const QORMathPoint start = cylinder->GetAxis().GetOrigin();
  const QORMathPoint end = start + height * cylinder->GetAxis().GetThirdDirection();
  const double shown = plane.Project(start).DistanceTo(plane.Project(end));
  return shown < lengthTolerance ? vwAlongAxis : height - shown < lengthTolerance ? vwAxisInPlane : vwOblique;
}

class SurfaceOrienter : public QORAnnOrienter {
 public:
  SurfaceOrienter(std::unique_ptr<const QORAnnSurfEval> surface, const QORMathPlane& plane)
      : surface_(std::move(surface)), plane_(plane) {}

  QORAnnViewing GetOrientation() const override {
    switch (surface_->GetSurfType()) {
      // A sphere shows the same circle from every direction, so no axis is compared.
      case stSphere:
        return vwAlongAxis;
      case stCylinder:
        return GetAxisOrientation(surface_->AsCylinder(), plane_);
      case stRevolution:
        return Compare(surface_->AsRevolution()->GetAxis());
      default:
        break;
    }
    const QORElementarySurface_var surface = surface_->GetCanonicalGeometry(nullptr);
    const QORAnnViewing seen = Compare(surface->GetAxis());
    if (surface_->GetSurfType() != stPlane) return seen;
    // Its normal lies along the view direction when the plane lies across it.
    return seen == vwAlongAxis ? vwAxisInPlane : seen == vwAxisInPlane ? vwAlongAxis : seen;
  }

 private:
  QORAnnViewing Compare(const QORMathAxis& axis) const {
    return QORAnnOrienter::GetOrientation(axis.GetThirdDirection(), plane_.GetNormal());
  }

  std::unique_ptr<const QORAnnSurfEval> surface_;
  QORMathPlane plane_;
};

class WireOrienter : public QORAnnOrienter {
 public:
  explicit WireOrienter(const QORAnnWire* wire) : wire_(wire) {}
  QORAnnViewing GetOrientation() const override { return wire_ ? wire_->GetOrientation() : vwUnset; }

 private:
  // Not owned: the wire has to outlive this object.
  const QORAnnWire* wire_;
};

}  // namespace

QORAnnOrienter* QORAnnOrienter::Create(const QORBaseUnknown_var& element, const QORMathPlane& plane) {
  auto surface =
      std::make_unique<const QORAnnSurfEval>(element, QORAnnSurfEval::AsStored, QORAnnConfiguration::AnnGvqConfig);
  // Null means that the element has no surface to judge. Otherwise nothing here keeps the new
  // object, so its release is left to the caller.
  return surface->GetSurfType() == stUndef ? nullptr : new SurfaceOrienter(std::move(surface), plane);
}

QORAnnOrienter* QORAnnOrienter::Create(QORAnnWire* wire) { return new WireOrienter(wire); }

QORAnnViewing QORAnnOrienter::GetOrientation(const QORMathDirection& axis, const QORMathDirection& normal) {
  constexpr double tolerance = GetAnnTolerance(AnnAngular);
  // For unit directions this length is the sine of the angle, so opposite directions count as
  // parallel too. The product below is the cosine, near zero when the axis lies in the plane.
  if (Cross(axis, normal).Norm() < 10 * tolerance) return vwAlongAxis;
  return std::abs(axis * normal) < 100 * tolerance ? vwAxisInPlane : vwOblique;
}
