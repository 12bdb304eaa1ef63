/*
 * Makes points, curves, surfaces and bodies for a container and copies them from one container
 * into another. A creation function checks its input, builds the kernel's geometry and passes the
 * new object through Create, which keeps it in the container. Copies take a second path: Copier
 * finds the class of the source and builds an object that is settled but not kept, and CopyInto
 * then keeps it in the target. Containers and objects share a slot that points to the container;
 * closing empties it, which tells the objects that their container is gone.
 */
#include "host/modeler/factory.h"

#include <BRepBuilderAPI_Transform.hxx>
#include <Geom2d_Circle.hxx>
#include <Geom2d_Ellipse.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_Circle.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <Geom_Ellipse.hxx>
#include <Geom_Line.hxx>
#include <Geom_Plane.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <TopoDS.hxx>
#include <algorithm>
#include <cmath>
#include <utility>

#include "host/features/spec_object.h"
#include "host/modeler/shape.h"
#include "host/modeler/site.h"
#include "host/runtime/exact_cast.h"

// ------------------------------------------------------------------------------------------------------------- Objects

namespace {

// One counter serves the objects of all containers, so a tag that is found in one container cannot
// belong to an object of another.
int lastTag = 0;
// Goes up in the constructor and down in Close, once for each container.
int openContainers = 0;

}  // namespace

// The id keeps the address of its parent, not a copy, so the parent must live at least as long.
// The result gives a static variable something to be initialised with.
short QORPXMAttrId::SecureInit(QORPXMAttrId& id, const char* className, const char* domain, const QORPXMAttrId& parent,
                               QORPXMAttribute* (*create)()) {
  id = {className, domain, &parent, create};
  return 1;
}

QORPXMAttrId QORPXMAttribute::_UAID{"QORPXMAttribute"};
short QORPXMAttribute::QORPXMAttrIdSecureInit() { return 1; }

QORPXMObject::QORPXMObject() : tag_(++lastTag) {}

// The slot behind home_ is shared with the container. Close writes null into it, so this answers
// null from then on without a visit to each object.
QORGeoFactory_var QORPXMObject::GetFactory() const {
  if (IsNull()) return nullptr;
  return *home_;
}

int QORPXMObject::IsNull() const { return removed_ || !home_ || !*home_; }

// Holds at most one attribute per id: one with the same id is dropped before the new one is added.
// A null attribute changes nothing.
void QORPXMObject::SetAttribute(QORPXMAttribute* attribute) {
  if (!attribute) return;
  std::erase_if(attributes_, [attribute](const QORPXMAttribute_var& each) {
    return each->GetPXMAttrId() == attribute->GetPXMAttrId();
  });
  attributes_.push_back(attribute);
}

// Ids are compared by address, so an equal name in another id object does not match.
QORPXMAttribute* QORPXMObject::GetAttribute(const QORPXMAttrId* id) const {
  for (const QORPXMAttribute_var& attribute : attributes_)
    if (attribute->GetPXMAttrId() == id) return attribute;
  return nullptr;
}

// ----------------------------------------------------------------------------------------------------------- Container

QORGeoFactory::QORGeoFactory() : home_(std::make_shared<QORGeoFactory*>(this)) { ++openContainers; }

// Has no effect on a container that was closed before, since Close returns at once when home_ is
// null.
QORGeoFactory::~QORGeoFactory() { QORModelerLife::Close(*this); }

void QORModelerLife::Close(QORGeoFactory& container) {
  if (!container.home_) return;
  // The count goes down and the slot is emptied before any object is released, because destructors
  // that run below may ask for their container.
  --openContainers;
  *std::exchange(container.home_, nullptr) = nullptr;
  // The support plane is held by its own handle, apart from the objects, and has to be released
  // separately.
  container.supportPlane_ = nullptr;
  // Objects that die now find the container closed and empty.
  const auto objects = std::exchange(container.objects_, {});
}

QORGeoFactory_var QORCreatePXMContainer(double) { return QORGeoFactory_var::Adopt(new QORGeoFactory); }

void QORClosePXMContainer(QORGeoFactory* container) {
  if (container) QORModelerLife::Close(*container);
}

void QORGeoFactory::Remove(const QORBaseUnknown_var& object, int withDependents) {
  // The handle may refer to an extension of the object, so the object itself is fetched first.
  // Anything that is no modeler object ends as not found.
  auto* held = object ? QORCast<QORPXMObject>(object->GetImpl()) : nullptr;
  const auto found = held ? objects_.find(held->GetTag()) : objects_.end();
  if (found == objects_.end()) return;
  // Keeps the object alive to the end of the function: erasing the entry may drop the last other
  // handle, and the raw pointer is still used below.
  const QORPXMObject_var last = found->second;
  objects_.erase(found);
  // Handles elsewhere may still hold the object; the mark makes its IsNull answer true although
  // the container is open.
  QORModelerLife::MarkRemoved(*held);
  // Only a body has dependents here. For any other object the flag makes no difference.
  const auto* body = withDependents ? dynamic_cast<QORBody*>(held) : nullptr;
  if (body && body->GetTopology()) body->GetTopology()->Remove();
}

QORGeometry_var QORGeoFactory::GetByTag(int tag) const {
  const auto found = objects_.find(tag);
  if (found == objects_.end()) return nullptr;
  return found->second;
}

// A container is deleted like any other object: that closes it.
class QORGeoFactoryLife : public QORImplements<LifeCycleObject> {
  QOR_CLASS(QORGeoFactoryLife, QORBaseUnknown, QORCodeExtension, QORGeoFactory::MetaObject()->GetName())
 public:
  // The argument is ignored. Only the content goes: the container object itself stays, closed, for
  // as long as handles hold it.
  void remove(int) override { QORClosePXMContainer(QORCast<QORGeoFactory>(GetImpl())); }
};
QOR_TIE(QORGeoFactoryLife, LifeCycleObject)

QORBaseUnknown_var QORGeoFactory::GetOwner() const { return owner_.Get(); }
void QORGeoFactory::SetOwner(QORBaseUnknown* container) { owner_ = container; }

// ------------------------------------------------------------------------------------------------------------ Creation

namespace {

// Makes an object of the container unless that is closed or the maker answers null.
template <class Make>
auto Create(const char* name, const QORGeoFactory_var& container, Make&& make) {
  // The maker runs inside Run, together with the check and the keeping, so a creation function
  // should do its kernel work in the maker and not before it.
  return kernel::Run(name, [&] {
    // In a closed container the maker is not called at all, so nothing is built only to be thrown
    // away.
    auto* made = QORModelerLife::IsOpen(container) ? make() : nullptr;
    using Made = decltype(QORModelerLife::Keep(container, made));
    // Both branches need one type, so the empty handle is of the type that Keep returns for this
    // class.
    return made ? QORModelerLife::Keep(container, made) : Made();
  });
}

}  // namespace

QORPoint_var QORGeoFactory::CreatePoint(const QORMathPoint& point) {
  return Create("CreatePoint", this, [&] { return new QORPoint(point); });
}

QORLine_var QORGeoFactory::CreateLine(const QORMathPoint& start, const QORMathPoint& end) {
  return Create("CreateLine", this, [&]() -> QORLine* {
    const double length = start.DistanceTo(end);
    // Written as a negated comparison so that a length that is not a number is refused too. The
    // radius checks below do the same.
    if (!(length >= kernelConfusion)) return nullptr;
    // The kernel's line has a unit direction, so its parameter is a length. From (0, 0, 0) to (3,
    // 4, 0) the direction is (0.6, 0.8, 0), and the limits 0 and 5 are the two ends.
    const Handle(Geom_Curve) line = new Geom_Line(kernel::Pnt(start), kernel::Dir(QORMathVector(end - start)));
    return new QORLine(std::make_shared<kernel::Curve>(line), {0, length});
  });
}

QORLine_var QORGeoFactory::CreateLine(const QORMathPoint& origin, const QORMathDirection& direction) {
  return Create("CreateLine", this, [&] {
    const Handle(Geom_Curve) line = new Geom_Line(kernel::Pnt(origin), kernel::Dir(direction));
    return new QORLine(std::make_shared<kernel::Curve>(line), {-kernelReach, kernelReach});
  });
}

QORCircle_var QORGeoFactory::CreateCircle(double radius, const QORMathPlane& plane, double start, double end) {
  return Create("CreateCircle", this, [&]() -> QORCircle* {
    if (!(radius >= kernelConfusion)) return nullptr;
    const Handle(Geom_Curve) circle = new Geom_Circle(kernel::Ax3(plane).Ax2(), radius);
    // Equal angles give the complete circle, not an empty arc. A start of 270 degrees and an end
    // of 90 give the half turn through 0.
    return new QORCircle(std::make_shared<kernel::Curve>(circle), kernel::Turn(start, end));
  });
}

QOREllipse_var QORGeoFactory::CreateEllipse(double major, double minor, const QORMathPlane& plane, double start,
                                            double end) {
  return Create("CreateEllipse", this, [&]() -> QOREllipse* {
    // Testing the smaller radius covers both, whichever of the two is given as major.
    if (!(std::min(major, minor) >= kernelConfusion)) return nullptr;
    auto* ellipse = new QOREllipse(nullptr, {});
    // The ellipse starts without a curve and gets its geometry and limits only here, so nothing
    // may use it earlier.
    ellipse->SetData(major, minor, plane, start, end);
    return ellipse;
  });
}

QORCurve_var QORGeoFactory::CreateSpline(const std::vector<QORMathPoint>& points, int closed) {
  return Create("CreateSpline", this, [&]() -> QORCurve* {
    std::vector<gp_Pnt> through;
    for (const QORMathPoint& point : points) through.push_back(kernel::Pnt(point));
    // Null when there are too few points or two neighbours coincide; the caller then gets an empty
    // handle.
    const Handle(Geom_Curve) spline = kernel::Interpolate(through, closed);
    if (spline.IsNull()) return nullptr;
    return kernel::NewCurve(spline, {spline->FirstParameter(), spline->LastParameter()});
  });
}

QORPLine_var QORGeoFactory::CreatePLine(const QORMathPoint2D& start, const QORMathPoint2D& end,
                                        const QORPlane_var& support) {
  return Create("CreatePLine", this, [&] {
    const gp_Vec2d along(kernel::Pnt(start), kernel::Pnt(end));
    const double length = along.Magnitude();
    // The kernel throws when it is asked for the direction of a zero vector. A line that is too
    // short for one runs along the first axis instead; with length 0 both limits are 0 and only
    // the start counts.
    const Handle(Geom2d_Curve) line =
        new Geom2d_Line(kernel::Pnt(start), length < kernelConfusion ? gp_Dir2d(1, 0) : gp_Dir2d(along));
    return new QORPLine(std::make_shared<kernel::Curve>(line, support ? support : GetSupportPlane()), {0, length});
  });
}

QORPCircle_var QORGeoFactory::CreatePCircle(double radius, const QORMathPoint2D& centre, double start, double end,
                                            const QORPlane_var& support) {
  return Create("CreatePCircle", this, [&]() -> QORPCircle* {
    if (!(radius >= kernelConfusion)) return nullptr;
    // The curve is still null, but the support is settled already; SetData then supplies the
    // circle and its limits. The radius is checked first, so a refused circle allocates nothing.
    auto* circle = new QORPCircle(std::make_shared<kernel::Curve>(nullptr, support ? support : GetSupportPlane()), {});
    circle->SetData(radius, centre, start, end);
    return circle;
  });
}

QORPEllipse_var QORGeoFactory::CreatePEllipse(double major, double minor, const QORMathPoint2D& centre,
                                              double axisAngle, double start, double end, const QORPlane_var& support) {
  return Create("CreatePEllipse", this, [&]() -> QORPEllipse* {
    if (!(std::min(major, minor) >= kernelConfusion)) return nullptr;
    auto* ellipse =
        new QORPEllipse(std::make_shared<kernel::Curve>(nullptr, support ? support : GetSupportPlane()), {});
    ellipse->SetData(major, minor, centre, axisAngle, start, end);
    return ellipse;
  });
}

QORPCurve_var QORGeoFactory::CreatePSpline(const std::vector<QORMathPoint2D>& points, int closed,
                                           const QORPlane_var& support) {
  return Create("CreatePSpline", this, [&]() -> QORPCurve* {
    std::vector<gp_Pnt> through;
    // The points are lifted to height 0 so that the interpolation in space can serve for 2D too.
    // Projecting on the XY plane brings the same coordinates back: (3, 4) becomes (3, 4, 0) and
    // then (3, 4) again.
    for (const QORMathPoint2D& point : points) through.emplace_back(point.x, point.y, 0);
    const Handle(Geom_Curve) spline = kernel::Interpolate(through, closed);
    if (spline.IsNull()) return nullptr;
    const auto flat = kernel::ProjectOnPlane({spline, spline->FirstParameter(), spline->LastParameter()}, gp_Ax3());
    // The limits are those that the projection reports, since they have to fit the flat curve and
    // not the spline in space.
    return kernel::NewPCurve(flat.curve, support ? support : GetSupportPlane(), {flat.low, flat.high});
  });
}

QORPlane_var QORGeoFactory::CreatePlane(const QORMathPlane& plane) {
  return Create("CreatePlane", this, [&] { return kernel::NewPlane(plane); });
}

QORCylinder_var QORGeoFactory::CreateCylinder(const QORMathAxis& axis, double radius, double low, double high,
                                              double startAngle, double endAngle) {
  return Create("CreateCylinder", this, [&]() -> QORCylinder* {
    // Low and high may come in either order, but they must differ by the tolerance or more.
    if (!(radius >= kernelConfusion) || !(std::abs(high - low) >= kernelConfusion)) return nullptr;
    const Handle(Geom_Surface) surface = new Geom_CylindricalSurface(kernel::Ax3(axis), radius);
    const QORCrvLimits turn = kernel::Turn(startAngle, endAngle);
    // The first parameter is the angle, the second the height along the axis. Low 10 and high -5
    // give heights from -5 to 10; the angles are not sorted but turned counter-clockwise from
    // start to end.
    return new QORCylinder(std::make_shared<kernel::Surface>(kernel::Surface{surface}),
                           {{turn.low.value, std::min(low, high)}, {turn.high.value, std::max(low, high)}});
  });
}

QORTorus_var QORGeoFactory::CreateTorus(const QORMathAxis& axis, double majorRadius, double minorRadius) {
  return Create("CreateTorus", this, [&]() -> QORTorus* {
    if (!(majorRadius >= kernelConfusion) || !(minorRadius >= kernelConfusion)) return nullptr;
    const Handle(Geom_Surface) surface = new Geom_ToroidalSurface(kernel::Ax3(axis), majorRadius, minorRadius);
    // Both parameters are angles, one about the axis and one around the tube, and each runs
    // through a whole turn.
    return new QORTorus(std::make_shared<kernel::Surface>(kernel::Surface{surface}), {{0, 0}, {QOR2PI, QOR2PI}});
  });
}

QORBody_var QORGeoFactory::CreateBody() {
  return Create("CreateBody", this, [] { return new QORBody; });
}

// Made on first demand. In a closed container SetSupportPlane does nothing, so the answer stays
// null.
QORPlane_var QORGeoFactory::GetSupportPlane() {
  if (!supportPlane_) SetSupportPlane(QORMathPlane());
  return supportPlane_;
}

void QORGeoFactory::SetSupportPlane(const QORMathPlane& plane) {
  // A new plane object takes the place of the old one, which is not altered, so curves that lie on
  // the old one do not move.
  if (home_) supportPlane_ = QORModelerLife::Settle(home_, kernel::NewPlane(plane));
}

// -------------------------------------------------------------------------------------------------------------- Copies

namespace {

// Makes copies that no container holds yet. Without a transformation they share the kernel's geometry.
class Copier {
 public:
  // A null transformation means a plain copy. The site counts only then, and only for shapes;
  // curves, surfaces and points ignore it.
  Copier(const QORMathTransformation* t, const QORModelerLife::Home& home, const TopLoc_Location& site = {})
      : t_(t), trsf_(t ? kernel::Trsf(*t) : gp_Trsf()), site_(site), home_(home) {}

  QORGeometry_var Copy(const QORBaseUnknown_var& source) const {
    auto* object = source ? QORSwiftCast<QORGeometry>(source->GetImpl()) : nullptr;
    // The classes are tried from left to right and the first that fits decides, so a class has to
    // stand before any class it derives from.
    const QORGeometry_var copy = CopyAs<QORPCurve, QORCurve, QORSurface, QORPoint, QORCell, QORBody>(object);
    if (copy) QORModelerLife::CopyAttributes(*object, *copy);
    return copy;
  }

 private:
  template <class First, class... Others>
  QORGeometry_var CopyAs(QORGeometry* object) const {
    if (auto* first = QORSwiftCast<First>(object)) return CopyOf(*first);
    // Ends the recursion at compile time: when the last class does not fit either, the result is
    // null.
    if constexpr (sizeof...(Others) > 0)
      return CopyAs<Others...>(object);
    else
      return nullptr;
  }

  QORGeometry_var CopyOf(const QORPCurve& curve) const {
    Handle(Geom2d_Curve) flat = curve.GetKernel()->flat;
    QORPlane_var support = curve.GetSupport();
    QORCrvLimits limits = curve.GetLimits();
    if (t_) {
      // The plane takes the whole motion, with any turn, shift or mirroring. The curve within it
      // needs only the change of size, about the origin of the plane: at a scale of 2, the point
      // (3, 4) becomes (6, 8) on the moved plane.
      support = QORModelerLife::Settle(home_, kernel::NewPlane(*t_ * support->GetPlane()));
      gp_Trsf2d scale;
      // The kernel gives some mirrorings a negative factor. Used as it is, it would turn the curve
      // by half a turn within a plane that is mirrored already.
      scale.SetScale(gp_Pnt2d(), std::abs(trsf_.ScaleFactor()));
      // Computed from the old curve, so this has to come before the curve is replaced. At a scale
      // of 2 a line's limits 0 and 10 become 0 and 20, while the angles of a circle stay.
      limits = {flat->TransformedParameter(limits.low.value, scale),
                flat->TransformedParameter(limits.high.value, scale)};
      flat = Handle(Geom2d_Curve)::DownCast(flat->Transformed(scale));
    }
    return QORModelerLife::Settle(home_, kernel::NewPCurve(flat, support, limits));
  }

  QORGeometry_var CopyOf(const QORCurve& curve) const {
    Handle(Geom_Curve) space = curve.GetKernel()->GetSpace();
    QORCrvLimits limits = curve.GetLimits();
    if (t_) {
      // As for 2D curves, the limits are converted while the untransformed curve is still at hand.
      limits = {space->TransformedParameter(limits.low.value, trsf_),
                space->TransformedParameter(limits.high.value, trsf_)};
      // Transformed returns a new curve; the source may share the old one with other copies and
      // must not change.
      space = Handle(Geom_Curve)::DownCast(space->Transformed(trsf_));
    }
    return QORModelerLife::Settle(home_, kernel::NewCurve(space, limits));
  }

  QORGeometry_var CopyOf(const QORSurface& source) const {
    Handle(Geom_Surface) surface = source.GetKernel()->surface;
    QORSurLimits limits = source.GetLimits();
    if (t_) {
      // Changes the limits in place, again before the surface is replaced: at a scale of 2 the
      // heights on a cylinder double and its angles stay.
      surface->TransformParameters(limits.low.u, limits.low.v, trsf_);
      surface->TransformParameters(limits.high.u, limits.high.v, trsf_);
      surface = Handle(Geom_Surface)::DownCast(surface->Transformed(trsf_));
    }
    return QORModelerLife::Settle(home_, kernel::NewSurface(surface, limits, source.GetKernel()->isFillet));
  }

  QORGeometry_var CopyOf(const QORPoint& point) const {
    return QORModelerLife::Settle(home_, new QORPoint(t_ ? *t_ * point.GetPoint() : point.GetPoint()));
  }

  QORGeometry_var CopyOf(const QORCell& cell) const {  // loose: it keeps no label
    std::vector<kernel::FaceMark> marks;
    // Cells are numbered from 1 and the marks from 0. The copy has a single face, so it gets a
    // single mark.
    if (cell.GetDimension() == 2 && !cell.GetTopology()->marks.empty())
      marks = {{{},
                cell.GetTopology()->marks[cell.GetIndex() - 1].isFillet,
                Moved(static_cast<const QORFace&>(cell).GetAxes())}};
    const auto copy = kernel::Topology::Make(Moved(kernel::ShapeOf(cell)), marks, home_);
    // The table has one entry for each edge of the source; the copy holds only this edge, so only
    // its entry goes along.
    if (cell.GetDimension() == 1 && !cell.GetTopology()->cutFaces.empty())
      copy->cutFaces = {cell.GetTopology()->cutFaces[cell.GetIndex() - 1]};
    // The face's surface is copied as an object of its own, transformed like the shape, and set as
    // that of face 1.
    if (cell.GetDimension() == 2) copy->SetSurface(1, CopyOf(*cell.GetTopology()->GetSurface(cell.GetIndex())));
    return copy->GetCell(cell.GetDimension(), 1);
  }

  QORGeometry_var CopyOf(const QORBody& body) const {
    const TopoDS_Shape shape = kernel::ShapeOf(body);
    if (shape.IsNull()) return QORModelerLife::Settle(home_, new QORBody);
    const auto& topology = body.GetTopology();
    // The marks belong to the shape that the topology was made with. When the body now shows
    // another one, they could land on wrong faces, so only the shape is copied.
    if (!topology || !topology->shape.IsSame(shape))
      return QORModelerLife::Settle(home_, new QORBody(kernel::Topology::Make(Moved(shape), {}, home_)));
    // A copy by value: the loop moves these marks and leaves those of the source as they are.
    std::vector<kernel::FaceMark> marks = topology->marks;
    for (kernel::FaceMark& mark : marks) {
      mark.axes = Moved(mark.axes);
      for (kernel::FaceMark::Origin& origin : mark.origins) {
        origin.axes = Moved(origin.axes);
        origin.face = TopoDS::Face(Moved(origin.face));
        // Measured anew on the face just moved, so the face must be moved first. Turning the old
        // box would not give one that fits along the axes.
        origin.box = kernel::GetBoxAround(origin.face);
      }
    }
    const auto copy = kernel::Topology::Make(Moved(shape), marks, home_);
    copy->InheritAll(*topology);
    if (topology->frameOfBody) copy->frameOfBody = Moved(*topology->frameOfBody);
    // Taken over unchanged, like the order of the marks: both rely on the moved shape numbering
    // its faces and edges as the source does.
    copy->cutFaces = topology->cutFaces;
    return QORModelerLife::Settle(home_, new QORBody(copy));
  }

  // Axes are directions, so the shift of the transformation plays no part.
  QORMath3x3Matrix Moved(const QORMath3x3Matrix& axes) const { return t_ ? t_->GetMatrix() * axes : axes; }
  kernel::Topology::Frame Moved(const kernel::Topology::Frame& frame) const {
    const QORMath3x3Matrix axes = Moved(frame.axes);
    // A frame with a hand of its own is transformed as a whole, and the hand is read again because
    // a mirroring reverses it.
    if (frame.hand) return {axes, kernel::GetHand(axes), frame.tellers, frame.isThirdGuessed};
    const QORMathVector first = axes.GetColumn(0), second = axes.GetColumn(1);
    // Without a hand the frame must not flip: the third axis is rebuilt from the first two with
    // the hand of the source's axes. Mirroring right-handed axes in x gives (-1, 0, 0) and (0, 1,
    // 0), so the third becomes (0, 0, -1) where plain mirroring would leave (0, 0, 1).
    return {{first, second, kernel::GetHand(frame.axes) * Cross(first, second)}, 0, frame.tellers};
  }
  TopoDS_Shape Moved(const TopoDS_Shape& shape) const {
    // A transformation builds new geometry, because a location cannot carry a scale or a
    // mirroring. Without one, the copy shares the geometry and differs at most by its location.
    return t_ ? BRepBuilderAPI_Transform(shape, trsf_, true).Shape() : shape.Moved(site_);
  }

  const QORMathTransformation* t_;
  gp_Trsf trsf_;
  TopLoc_Location site_;
  // Only a reference, so the home must outlive the copier; the callers use it within one
  // expression.
  const QORModelerLife::Home& home_;
};

QORGeometry_var CopyInto(const char* name, const QORBaseUnknown_var& object, const QORMathTransformation* t,
                         const QORGeoFactory_var& target, const TopLoc_Location& site = {}) {
  return kernel::Run(name, [&]() -> QORGeometry_var {
    if (!QORModelerLife::IsOpen(target)) return nullptr;
    // The copy gets the home of the target from the start, not that of the source, and so do the
    // planes and surfaces made along with it.
    const QORGeometry_var copy = Copier(t, QORModelerLife::GetHome(target), site).Copy(object);
    return copy ? QORModelerLife::Keep(target, copy) : copy;
  });
}

}  // namespace

QORGeometry_var QORCloneManager::Copy(const QORBaseUnknown_var& object, const QORGeoFactory_var& target) {
  return CopyInto("QORCloneManager", object, nullptr, target);
}

QORGeometry_var QORTransfoManager::Copy(const QORBaseUnknown_var& object, const QORMathTransformation& t,
                                        const QORGeoFactory_var& target) {
  return CopyInto("QORTransfoManager", object, &t, target);
}

void QORTransfoManager::TranslateUV(QORPCurve_var& curve, const QORMathVector2D& vector) {
  if (curve) curve->TranslateUV(vector);
}

QORPCurve_var QORTransfoManager::CopyUV(const QORPCurve_var& curve, const QORMathVector2D& vector,
                                        const QORGeoFactory_var& target) {
  // Without a transformation the copy shares the kernel's curve with its source, so TranslateUV
  // has to give it another curve rather than change the shared one.
  const QORPCurve_var copy = CopyInto("QORTransfoManager", curve, nullptr, target);
  if (copy) copy->TranslateUV(vector);
  return copy;
}

QORMathVector QORSite::FindFor(const QORMathPoint& place) {
  constexpr double step = 20000;
  // Rounds each coordinate by itself to the nearest multiple of the step, which leaves at most
  // 10000 between place and site: 31000 / 20000 = 1.55 gives 40000, and 9000 / 20000 = 0.45 gives
  // 0.
  const auto round = [](double coordinate) { return step * std::round(coordinate / step); };
  return {round(place.x), round(place.y), round(place.z)};
}

QORBody_var QORSite::Move(const QORBody_var& made, const QORMathVector& site, const QORGeoFactory_var& target) {
  // Passes a location instead of a transformation, so the geometry near the origin is shared and
  // not recomputed with large coordinates.
  return CopyInto("QORSite", made, nullptr, target, kernel::MakeSite(kernel::Vec(site)));
}

QORGeometry_var QORGeoTemporary::Create(const QORGeometry_var& geometry, const QORMathTransformation& t) {
  return kernel::Run("QORGeoTemporary", [&]() -> QORGeometry_var {
    if (!geometry) return nullptr;
    // An identity is passed as null, which shares the kernel's geometry instead of rebuilding it.
    // The copy is not kept, so the container's objects do not grow.
    return Copier(t.IsIdentity() ? nullptr : &t, QORModelerLife::GetHome(*geometry)).Copy(geometry);
  });
}

// --------------------------------------------------------------------------------------------------------------- Probe

int QORModelerProbe::GetContainerCount() { return openContainers; }
// A null handle counts as a container without objects.
int QORModelerProbe::GetObjectCount(const QORGeoFactory_var& container) {
  return container ? QORModelerLife::GetObjectCount(*container) : 0;
}
