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
  SurfaceOrienter(const QORBaseUnknown_var& element, const QORMathPlane& plane) : element_(element), plane_(plane) {}

  QORAnnViewing GetOrientation() const override {
    constexpr unsigned char asStored = 0;
    const QORAnnSurfEval surface(element_, asStored, QORAnnConfiguration::AnnGvqConfig);
    const QORMathDirection normal = plane_.GetNormal();
    if (surface.GetSurfType() == stSphere) return vwAlongAxis;
    if (const QORCylinder_var cylinder = surface.AsCylinder()) return GetAxisOrientation(cylinder, plane_);
    if (const QORRevolutionSurface_var turned = surface.AsRevolution())
      return QORAnnOrienter::GetOrientation(turned->GetAxis().GetThirdDirection(), normal);
    if (const QORPlane_var flat = surface.AsPlane()) {
      // Its normal lies along the view direction when the plane lies across it.
      const QORAnnViewing seen = QORAnnOrienter::GetOrientation(flat->GetPlane().GetNormal(), normal);
      return seen == vwAlongAxis ? vwAxisInPlane : seen == vwAxisInPlane ? vwAlongAxis : seen;
    }
    for (const QORElementarySurface_var& round :
         {QORElementarySurface_var(surface.AsCone()), QORElementarySurface_var(surface.AsTorus())})
      if (round) return QORAnnOrienter::GetOrientation(round->GetAxis().GetThirdDirection(), normal);
    return vwUnset;
  }

 private:
  QORBaseUnknown_var element_;
  QORMathPlane plane_;
};

class WireOrienter : public QORAnnOrienter {
 public:
  explicit WireOrienter(const QORAnnWire* wire) : wire_(wire) {}
  QORAnnViewing GetOrientation() const override { return wire_ ? wire_->GetOrientation() : vwUnset; }

 private:
  const QORAnnWire* wire_;
};

}  // namespace

QORAnnOrienter* QORAnnOrienter::Create(const QORBaseUnknown_var& element, const QORMathPlane& plane) {
  constexpr unsigned char asStored = 0;
  const QORAnnSurfEval surface(element, asStored, QORAnnConfiguration::AnnGvqConfig);
  return surface.GetSurfType() == stUndef ? nullptr : new SurfaceOrienter(element, plane);
}

QORAnnOrienter* QORAnnOrienter::Create(QORAnnWire* wire) { return new WireOrienter(wire); }

QORAnnViewing QORAnnOrienter::GetOrientation(const QORMathDirection& axis, const QORMathDirection& normal) {
  constexpr double tolerance = GetAnnTolerance(AnnAngular);
  if (Cross(axis, normal).Norm() < 10 * tolerance) return vwAlongAxis;
  return std::abs(axis * normal) < 100 * tolerance ? vwAxisInPlane : vwOblique;
}
