#include "host/modeler/site.h"

#include <TopLoc_Datum3D.hxx>
#include <TopoDS_Iterator.hxx>
#include <gp_Trsf.hxx>

namespace kernel {

namespace {

// Tells the move to a site from those that shapes have in each other.
class Site : public TopLoc_Datum3D {
 public:
  using TopLoc_Datum3D::TopLoc_Datum3D;
};

}  // namespace

TopLoc_Location MakeSite(const gp_Vec& away) {
  gp_Trsf move;
  move.SetTranslation(away);
  return Handle(TopLoc_Datum3D)(new Site(move));
}

TopLoc_Location GetSite(const TopoDS_Shape& shape) {
  TopLoc_Location last = shape.Location();
  while (!last.IsIdentity() && !last.NextLocation().IsIdentity()) last = last.NextLocation();
  if (!last.IsIdentity()) return dynamic_cast<const Site*>(last.FirstDatum().get()) ? last : TopLoc_Location();
  const bool isLoose = !shape.IsNull() && shape.ShapeType() == TopAbs_COMPOUND;  // what was put together
  const TopoDS_Iterator parts = isLoose ? TopoDS_Iterator(shape) : TopoDS_Iterator();
  return parts.More() ? GetSite(parts.Value()) : TopLoc_Location();
}

}  // namespace kernel
