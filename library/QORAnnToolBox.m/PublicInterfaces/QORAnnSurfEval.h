// What a face or surface is: a plane, a cylinder and so on, or none of these.
#pragma once

#include "host/modeler/topology.h"
#include "host/standard/enums.h"

class QORAnnConfiguration;

class QORAnnSurfEval {
 public:
  // Whether a free-form face that is one of the kinds in fact counts as it.
  enum Canonize : unsigned char { AsStored, Recognised };

  // The element is a cell or a geometry.
  QORAnnSurfEval(const QORBaseUnknown_var& element, unsigned char canonize, const QORAnnConfiguration& configuration);
  QORAnnSurfEval(const QORAnnSurfEval&) = delete;
  QORAnnSurfEval& operator=(const QORAnnSurfEval&) = delete;
  ~QORAnnSurfEval();

  QORAnnSurfType GetSurfType() const { return type_; }

  // The surface as that kind; null when it is not one. A fillet answers with its cylinder or torus. A cylinder or cone
  // without height is none, nor is a cone as flat as a plane.
  QORPlane_var AsPlane() const { return As<QORPlane>(); }
  QORCylinder_var AsCylinder() const;
  QORCone_var AsCone() const;
  QORElementarySurface_var AsCylinderOrCone() const;
  QORSphere_var AsSphere() const { return As<QORSphere>(); }
  QORTorus_var AsTorus() const { return As<QORTorus>(); }
  QORRevolutionSurface_var AsRevolution() const { return As<QORRevolutionSurface>(); }

  // The surface as the kind found. One that was only recognised lives as long as this object, so the answer is then a
  // copy in the factory, which must be given.
  QORGeometry_var GetCanonicalGeometry(const QORGeoFactory_var& factory) const;

 private:
  template <class Kind>
  QORVar<Kind> As() const {
    for (const QORGeometry_var* surface : {&geometry_, &recognised_, &reference_})
      if (const QORVar<Kind> found = *surface) return found;
    return nullptr;
  }
  void FindKind();

  QORGeometry_var geometry_;     // of the element
  QORGeometry_var recognised_;   // made for this object
  QORGeometry_var reference_;    // what the modeler gives as the plainer form of the surface
  QORGeometry_var kindSurface_;  // the one of the three that gave the type
  QORAnnSurfType type_ = stUndef;
};
