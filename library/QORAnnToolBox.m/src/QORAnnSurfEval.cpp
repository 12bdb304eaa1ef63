/*
 * Finds out which simple surface an element lies on, and keeps that kind together with the surface
 * that proved it. The constructor first tries the element's own geometry and its reference
 * surface; only if that gives no kind, and the caller allows it, is the face converted to a
 * canonical surface and the search run again. The converted surface belongs to this object and
 * goes with it, so GetCanonicalGeometry hands out a copy of it.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"

#include <cmath>

#include "host/modeler/operators.h"
#include "host/runtime/error.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnAssert.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"

// Client 1 takes no other recognised surface than a cylinder.
static QORSurface_var Recognise(const QORFace_var& face, const QORAnnConfiguration& configuration) {
  try {
    const QORSurface_var found = QORCreateSurfaceToCanonic(face->GetFactory(), face, GetAnnTolerance(AnnLength));
    if (configuration.GetClientType() != 1 || QORCylinder_var(found)) return found;
    // The refused surface was created just above and nobody else receives it, so it has to be
    // removed here.
    QORAnnPXMServices::DeleteTheGeometry(found);
  } catch (const QORErrorGeometry::ThrowSmartPtr&) {
    AnnUnexpectedError("QORAnnSurfEval");
  }
  return nullptr;
}

QORAnnSurfEval::QORAnnSurfEval(const QORBaseUnknown_var& element, unsigned char canonize,
                               const QORAnnConfiguration& configuration) {
  if (AnnMissing(element)) return;
  const QORCell_var cell = element;
  // The element may be a cell or already the geometry itself.
  geometry_ = cell ? cell->GetGeometry() : QORGeometry_var(element);
  if (const QORSurface_var surface = geometry_) reference_ = surface->GetReferenceSurface();
  FindKind();

  if (type_ != stUndef || !canonize) return;
  if (const QORFace_var face = element) {
    recognised_ = Recognise(face, configuration);
    FindKind();
  }
}

QORAnnSurfEval::~QORAnnSurfEval() { QORAnnPXMServices::DeleteTheGeometry(recognised_); }

void QORAnnSurfEval::FindKind() {
  // Sets kind and surface together, so the two agree. The || chain below stops at the first match;
  // without one, neither member is touched.
  const auto is = [this](QORAnnSurfType type, const QORGeometry_var& surface) {
    if (!surface) return false;
    type_ = type;
    kindSurface_ = surface;
    return true;
  };
  if (is(stPlane, AsPlane()) || is(stCylinder, AsCylinder()) || is(stCone, AsCone()) || is(stSphere, AsSphere()))
    return;
  if (!is(stTorus, AsTorus())) is(stRevolution, AsRevolution());
}

static bool HasHeight(const QORSurface_var& surface) {
  const QORSurLimits limits = surface->GetLimits();
  // The absolute value makes the order of the limits irrelevant: V from 5 to 2 is a height of 3.
  return std::abs(limits.GetHigh().GetV() - limits.GetLow().GetV()) >= GetAnnTolerance(AnnLength);
}

QORCylinder_var QORAnnSurfEval::AsCylinder() const {
  const QORCylinder_var cylinder = As<QORCylinder>();
  return cylinder && HasHeight(cylinder) ? cylinder : QORCylinder_var();
}

QORCone_var QORAnnSurfEval::AsCone() const {
  const QORCone_var cone = As<QORCone>();
  // At 90 degrees the cosine is 0 and the cone is flat, so it is refused.
  return cone && HasHeight(cone) && std::abs(std::cos(cone->GetAngle())) >= GetAnnTolerance(AnnLength) ? cone
                                                                                                       : QORCone_var();
}

QORElementarySurface_var QORAnnSurfEval::AsCylinderOrCone() const {
  if (const QORCylinder_var cylinder = AsCylinder()) return cylinder;
  return AsCone();
}

QORGeometry_var QORAnnSurfEval::GetCanonicalGeometry(const QORGeoFactory_var& factory) const {
  // Without a converted surface no factory is needed, and the surface itself is returned instead
  // of a copy.
  if (!recognised_) return kindSurface_;
  if (factory) return QORAnnPXMServices::CloneGeometry(recognised_, factory);
  AnnReport("Bad call of QORAnnSurfEval::GetCanonicalGeometry");
  return nullptr;
}
