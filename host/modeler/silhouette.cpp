// The silhouette of a body: the places where its faces turn away from the viewer.
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Common.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Tool.hxx>
#include <Geom2dAdaptor_Curve.hxx>
#include <Geom2dInt_GInter.hxx>
#include <Geom2d_Line.hxx>
#include <Geom_Circle.hxx>
#include <Geom_ConicalSurface.hxx>
#include <Geom_Plane.hxx>
#include <Geom_SphericalSurface.hxx>
#include <Geom_SurfaceOfLinearExtrusion.hxx>
#include <Geom_SurfaceOfRevolution.hxx>
#include <Geom_ToroidalSurface.hxx>
#include <HLRAppli_ReflectLines.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Iterator.hxx>
#include <algorithm>
#include <array>
#include <cmath>
#include <optional>
#include <utility>

#include "host/modeler/operators.h"
#include "host/modeler/shape.h"
#include "host/modeler/site.h"

using kernel::Run;

namespace {

// The silhouette of the whole surface that a face lies on, and what the face leaves of it.
class FaceSilhouette {
 public:
  // This form of BRep_Tool::Surface applies the location of the face, so the surface and the view
  // share one coordinate system.
  FaceSilhouette(const TopoDS_Face& face, const gp_Dir& view)
      : face_(face), surface_(kernel::Unbounded(BRep_Tool::Surface(face))), view_(view) {}

  // Exact lines are gathered in lines_ and cut to the face by Trimmed; what has no simple answer
  // goes to Reflected. Call it once for each object, as a second call would add the same lines
  // again.
  std::vector<TopoDS_Shape> Find() {
    // A plane turns away nowhere: it faces the viewer, or not, as a whole, and its edges show the
    // rest.
    if (surface_->IsKind(STANDARD_TYPE(Geom_Plane))) return {};
    if (const auto sphere = Handle(Geom_SphericalSurface)::DownCast(surface_)) {
      // The great circle square to the view, whatever the sphere's own axis is.
      Add(new Geom_Circle(gp_Ax2(sphere->Location(), view_), sphere->Radius()), 0, QOR2PI);
      return Trimmed();
    }
    if (const auto wall = Handle(Geom_SurfaceOfLinearExtrusion)::DownCast(surface_)) {
      AddRulingsOfWall(*wall);
      return Trimmed();
    }
    // False comes back before any line is added.
    if (!FindIsoLines()) return Reflected();
    return Trimmed();
  }

 private:
  // On a surface of revolution seen along its axis, or square to it, and on cylinders and cones always, the silhouette
  // runs along lines of constant parameters.
  bool FindIsoLines() {
    // For a surface of revolution, gp_Ax3 chooses an X direction by itself, which need not point
    // to where u is zero. So only the location and the main direction may be used there; X and Y
    // count for cylinders and cones alone.
    gp_Ax3 axes;
    const auto elementary = Handle(Geom_ElementarySurface)::DownCast(surface_);
    const auto revolution = Handle(Geom_SurfaceOfRevolution)::DownCast(surface_);
    if (!elementary.IsNull())
      axes = elementary->Position();
    else if (!revolution.IsNull())
      axes = gp_Ax3(revolution->Axis().Location(), revolution->Axis().Direction());
    else
      return false;
    const gp_Vec view(view_), axis(axes.Direction());
    // Both vectors have length one, so their dot product is the cosine of the angle between them
    // and their cross product has its sine as length. Near zero either one can be compared with an
    // angle.
    const double along = view.Dot(axis), parallel = QORGetDefaultTolerance().angular;
    const bool isAlong = view.Crossed(axis).Magnitude() < parallel, isSquare = std::abs(along) < parallel;

    // Planes and spheres have left in Find already, so what remains here is a cylinder or a cone.
    const bool isRuled = revolution.IsNull() && !surface_->IsKind(STANDARD_TYPE(Geom_ToroidalSurface));
    const auto cone = Handle(Geom_ConicalSurface)::DownCast(surface_);
    // True without lines gives an empty result: the wall is seen edge-on all around, and its edges
    // show it.
    if (isRuled && cone.IsNull() && isAlong) return true;  // as most bores are seen
    // This must come before the calls below, which read the parameter range of the face from box_.
    box_.Initialize(face_);
    if (isRuled) {
      const double angle = cone.IsNull() ? 0 : cone->SemiAngle();
      // With half angle a, the normal at u is (X cos u + Y sin u) cos a - axis sin a, and a
      // cylinder has a = 0. A ruling is on the silhouette where the normal is square to the view.
      // A cylinder seen along its X gives cos u = 0, so u is pi/2 and 3 pi/2. A cone seen at less
      // than its half angle from the axis has no such ruling.
      const auto rulings = kernel::SolveTurn(-along * std::sin(angle), view.Dot(axes.XDirection()) * std::cos(angle),
                                             view.Dot(axes.YDirection()) * std::cos(angle), 0);
      for (const double u : rulings) {
        // This moves the ruling to the first turn from the start of the face, since a face may
        // begin at any angle. If it starts at 3 and the ruling is at 1.57, fmod gives -1.43, a
        // turn makes it 4.85, and the ruling is looked for at 7.85. One that lies before the start
        // by rounding alone stays there, and AddRulingOnFace clamps it.
        double fromStart = std::fmod(u - box_.FirstUParameter(), QOR2PI);
        if (fromStart < -rulingTolerance) fromStart += QOR2PI;
        AddRulingOnFace(box_.FirstUParameter() + fromStart);
      }
      return true;
    }
    // Seen askew, such a surface is left to the kernel's reflect lines.
    if (!isAlong && !isSquare) return false;
    if (isSquare) AddProfiles(axes);
    AddCircles(axes, isSquare);
    return true;
  }

  // The two profiles that lie in the plane through the axis square to the view.
  void AddProfiles(const gp_Ax3& axes) {
    // The profiles sought lie where the direction away from the axis is out or its opposite. Their
    // u is the angle from the profile at u = 0, measured on a real point of it. With Z as axis,
    // the view along X and u = 0 on X, out is Y, so the profiles are at pi/2 and 3 pi/2.
    const gp_Vec axis(axes.Direction()), out = axis.Crossed(view_);
    const gp_Pnt start = surface_->Value(0, ProfilePointOffAxis(axes));
    gp_Vec there(axes.Location(), start);
    there -= axis * there.Dot(axis);
    const bool isMirrored = !axes.Direct();  // then its angles count the other way
    const double u = isMirrored ? -there.AngleWithRef(out, axis) : there.AngleWithRef(out, axis);
    AddRuling(u);
    AddRuling(u + M_PI);
  }

  // Those through the places of the profile whose tangent is square to the axis, or parallel to it.
  void AddCircles(const gp_Ax3& axes, bool isTangentSquare) {
    // Seen square to the axis, a circle is on the silhouette where the normal runs along the axis;
    // seen along it, where the normal is radial. For a torus with radii 10 and 2, the first gives
    // two circles of radius 10 at heights 2 and -2, the second two circles of radii 12 and 8.
    // Dividing by the speed makes the slope a pure ratio, whatever the parametrisation of the
    // profile.
    const gp_Vec axis(axes.Direction());
    const Handle(Geom_Curve) profile = surface_->UIso(0);
    const auto slope = [&](double v) {
      gp_Pnt at;
      gp_Vec tangent;
      profile->D1(v, at, tangent);
      const double height = tangent.Dot(axis), speed = tangent.Magnitude();
      if (speed == 0) return 0.0;
      return isTangentSquare ? height / speed : (tangent - axis * height).Dot(RadialAt(axes, at)) / speed;
    };
    const double low = box_.FirstVParameter(), high = box_.LastVParameter();
    auto places = kernel::FindRoots(*profile, low, high, slope, 1e-12);
    // Where the face ends like that, as a half-round bead does beside a shoulder, rounding must not decide: the edge to
    // the next face is smooth there, and shows no line itself.
    const auto isFlat = [&](double v) { return std::abs(slope(v)) < kernelSmooth; };
    // The ends are compared with the roots alone, so a copy is kept while the loop adds to places.
    const std::vector<double> found = places;
    for (const double end : {low, high}) {
      // An end counts as found only if the profile stays flat between it and a root, tested
      // halfway and a quarter of the way from the root. For a root at 1.996 and an end at 2, that
      // is at 1.998 and 1.997. A root farther off, with a slope between, does not keep the end
      // out.
      const bool isFound =
          std::ranges::any_of(found, [&](double v) { return isFlat((v + end) / 2) && isFlat((3 * v + end) / 4); });
      if (isFlat(end) && !isFound) places.push_back(end);
    }
    kernel::SortPlaces(places, *profile);
    for (const double v : places) {
      // The whole circle is added; Trimmed leaves what lies on the face.
      const Handle(Geom_Curve) circle = surface_->VIso(v);
      Add(circle, circle->FirstParameter(), circle->LastParameter());
    }
  }

  // The wall of a pad along a free curve: rulings where the curve turns back in the view.
  void AddRulingsOfWall(const Geom_SurfaceOfLinearExtrusion& wall) {
    // The normal of the wall is the tangent of the profile crossed with the direction of
    // extrusion. Its dot product with the view equals that of the tangent with this vector, so the
    // roots of slope are the rulings where the normal is square to the view.
    const gp_Vec across = gp_Vec(wall.Direction()).Crossed(view_);
    if (across.Magnitude() < QORGetDefaultTolerance().angular) return;  // it is seen as its edge
    box_.Initialize(face_);
    const Handle(Geom_Curve) profile = wall.BasisCurve();
    const auto slope = [&](double u) {
      gp_Pnt at;
      gp_Vec tangent;
      profile->D1(u, at, tangent);
      return tangent.Magnitude() == 0 ? 0.0 : tangent.Normalized().Dot(across);
    };
    for (const double u : kernel::FindRoots(*profile, box_.FirstUParameter(), box_.LastUParameter(), slope, 1e-12))
      AddRulingOnFace(u);
  }

  // As much of a ruling as lies on the face.
  void AddRulingOnFace(double u) {
    // The flag holds for all of lines_, so rulings cut here must not be mixed in one object with
    // the uncut lines of AddRuling and AddCircles. Trimmed would return those uncut.
    areTrimmed_ = true;
    if (u > box_.LastUParameter() + rulingTolerance) return;
    // A ruling that misses the range by no more than the tolerance is taken at its limit, so that
    // one on the very border is not lost to rounding.
    const double place = std::clamp(u, box_.FirstUParameter(), box_.LastUParameter());

    std::vector<double> ends{box_.FirstVParameter(), box_.LastVParameter()};
    // The line starts at v = 0 and runs along v with unit speed, so a parameter on it is the v of
    // the surface. That lets the crossings join the limits in one list.
    const Geom2dAdaptor_Curve ruling(new Geom2d_Line(gp_Pnt2d(place, 0), gp_Dir2d(0, 1)), ends[0], ends[1]);
    for (TopExp_Explorer edges(face_, TopAbs_EDGE); edges.More(); edges.Next()) {
      double low, high;
      const Handle(Geom2d_Curve) border = BRep_Tool::CurveOnSurface(TopoDS::Edge(edges.Current()), face_, low, high);
      if (border.IsNull()) continue;  // the kernel leaves such edges where a slot only touches a bore
      const Geom2dInt_GInter meeting(ruling, Geom2dAdaptor_Curve(border, low, high), kernelConfusion, kernelConfusion);
      for (int i = 1; i <= meeting.NbPoints(); ++i) ends.push_back(meeting.Point(i).ParamOnFirst());
      for (int i = 1; i <= meeting.NbSegments(); ++i) {
        // Where a border runs along the ruling, the ends of the shared stretch divide it like
        // crossings.
        const IntRes2d_IntersectionSegment& shared = meeting.Segment(i);
        if (shared.HasFirstPoint()) ends.push_back(shared.FirstPoint().ParamOnFirst());
        if (shared.HasLastPoint()) ends.push_back(shared.LastPoint().ParamOnFirst());
      }
    }
    std::ranges::sort(ends);
    // Corners are met by two edges and give the same end twice. Merging them keeps slivers from
    // being classified at their middle.
    ends.erase(std::unique(ends.begin(), ends.end(), [](double a, double b) { return b - a < kernelConfusion; }),
               ends.end());
    const Handle(Geom_Curve) line = surface_->UIso(place);
    const BRepTopAdaptor_FClass2d face(face_, rulingTolerance);
    // Holds the start of the current run on the face, so that neighbouring pieces make one edge.
    // With ends 0, 2, 5 and 9 and only the middle piece outside, the edges are 0 to 2 and 5 to 9.
    // If all are inside, it is one edge from 0 to 9.
    std::optional<double> begin;
    for (std::size_t i = 0; i + 1 < ends.size(); ++i) {
      // A piece on the border counts as on the face, since only a clear outside is refused.
      const bool isOnFace = face.Perform(gp_Pnt2d(place, (ends[i] + ends[i + 1]) / 2)) != TopAbs_OUT;
      if (isOnFace && !begin) begin = ends[i];
      if (!isOnFace && begin) Add(line, *std::exchange(begin, std::nullopt), ends[i]);
    }
    if (begin) Add(line, *begin, ends.back());
  }

  // The unit vector from the axis to the point, or zero for a point on the axis, which
  // ProfilePointOffAxis relies on.
  static gp_Vec RadialAt(const gp_Ax3& axes, const gp_Pnt& point) {
    const gp_Vec axis(axes.Direction()), there(axes.Location(), point), out = there - axis * there.Dot(axis);
    return out.Magnitude() > kernelConfusion ? out.Normalized() : gp_Vec(0, 0, 0);
  }

  // A profile may cross the axis, and a point there has no direction to measure an angle from. So
  // the quarters are tried after the middle.
  double ProfilePointOffAxis(const gp_Ax3& axes) const {
    const double low = box_.FirstVParameter(), high = box_.LastVParameter();
    for (const double share : {0.5, 0.25, 0.75})
      if (RadialAt(axes, surface_->Value(0, low + share * (high - low))).Magnitude() > 0)
        return low + share * (high - low);
    return low;
  }

  void AddRuling(double u) { Add(surface_->UIso(u), box_.FirstVParameter(), box_.LastVParameter()); }

  // A curve that the kernel can make no edge of is left out, and the others stay.
  void Add(const Handle(Geom_Curve) & curve, double low, double high) {
    BRepBuilderAPI_MakeEdge edge(curve, low, high);
    if (edge.IsDone()) lines_.push_back(edge.Edge());
  }

  std::vector<TopoDS_Shape> Trimmed() const {
    if (areTrimmed_) return lines_;
    std::vector<TopoDS_Shape> pieces;
    for (const TopoDS_Shape& line : lines_) {
      BRepAlgoAPI_Common common(line, face_);
      if (!common.IsDone()) continue;
      for (const kernel::JoinedEdge& each : kernel::JoinEdges(common.Shape())) pieces.push_back(each.edge);
    }
    return pieces;
  }

  std::vector<TopoDS_Shape> Reflected() const {
    HLRAppli_ReflectLines lines(face_);
    const gp_Ax2 axes(gp_Pnt(), view_);
    const gp_Dir up = axes.YDirection();
    // The numbers are the view direction, the point looked at, and the direction that is up. Any
    // up that is square to the view will do, so the one that gp_Ax2 picks is used.
    lines.SetAxes(view_.X(), view_.Y(), view_.Z(), 0, 0, 0, up.X(), up.Y(), up.Z());
    lines.Perform();
    std::vector<TopoDS_Shape> outlines;
    // A face can hide part of its own outline. Both parts are taken, as this is the whole
    // silhouette and not what is visible of it.
    for (const bool visible : {true, false})
      if (const TopoDS_Shape found = lines.GetCompoundOf3dEdges(HLRBRep_OutLine, visible, true); !found.IsNull())
        outlines.push_back(found);
    if (outlines.empty()) return {};
    std::vector<TopoDS_Shape> joined;
    for (const kernel::JoinedEdge& each : kernel::JoinEdges(kernel::Together(outlines))) joined.push_back(each.edge);
    return joined;
  }

  // In parameters, not lengths: across the rulings of a cylinder of radius 50 it amounts to 5e-5.
  static constexpr double rulingTolerance = 1e-6;

  const TopoDS_Face face_;
  const Handle(Geom_Surface) surface_;
  const gp_Dir view_;
  BRepAdaptor_Surface box_;  // of the face, where its limits matter
  std::vector<TopoDS_Shape> lines_;
  bool areTrimmed_ = false;
};

// Two faces that adjoin where they turn away both have the same line there.
bool IsSameEdge(const TopoDS_Shape& a, const TopoDS_Shape& b) {
  const auto places = [](const TopoDS_Shape& edge) {
    double low, high;
    const Handle(Geom_Curve) curve = BRep_Tool::Curve(TopoDS::Edge(edge), low, high);
    return std::array{curve->Value(low), curve->Value((low + high) / 2), curve->Value(high)};
  };
  const auto first = places(a), second = places(b);
  // The middles must agree as well as the ends, for the two halves of a circle share both ends.
  // The ends may be swapped, as the edges may run opposite ways. Edges that merely overlap count
  // as different.
  const auto isSame = [&](int i, int k) { return first[i].Distance(second[k]) < 1e-6; };
  return isSame(1, 1) && ((isSame(0, 0) && isSame(2, 2)) || (isSame(0, 2) && isSame(2, 0)));
}

}  // namespace

QORBody_var QORCreateTopReflectLine(const QORGeoFactory_var& target, const QORBody_var& shell,
                                    const QORMathDirection& view) {
  return Run("QORCreateTopReflectLine", [&]() -> QORBody_var {
    const TopoDS_Shape shape = QORModelerLife::IsOpen(target) && shell ? kernel::ShapeOf(*shell) : TopoDS_Shape();
    if (shape.IsNull()) return nullptr;
    // The work is done near the origin, and the result is moved back to the site at the end. A
    // site made by MakeSite is a pure shift, so the view direction needs no change.
    const TopLoc_Location site = kernel::GetSite(shape);
    std::vector<TopoDS_Shape> edges;
    for (TopExp_Explorer faces(shape.Moved(site.Inverted()), TopAbs_FACE); faces.More(); faces.Next())
      for (const TopoDS_Shape& edge : FaceSilhouette(TopoDS::Face(faces.Current()), kernel::Dir(view)).Find())
        if (std::none_of(edges.begin(), edges.end(),
                         [&](const TopoDS_Shape& known) { return IsSameEdge(known, edge); }))
          edges.push_back(edge);
    if (edges.empty()) return nullptr;
    return kernel::NewBody(target, kernel::Together(edges).Moved(site));
  });
}
