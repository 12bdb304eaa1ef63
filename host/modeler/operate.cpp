#include "host/modeler/operate.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Cut.hxx>
#include <BRepAlgoAPI_Fuse.hxx>
#include <BRepBuilderAPI_Transform.hxx>
#include <BRepClass3d_SolidClassifier.hxx>
#include <BRepTools_Modifier.hxx>
#include <BRep_Tool.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <Geom_CylindricalSurface.hxx>
#include <ShapeCustom_DirectModification.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <algorithm>
#include <memory>
#include <optional>

#include "host/modeler/kernel.h"

namespace kernel {

namespace {

// Whether it has a round face that isn't a cylinder.
bool HasTaperOrBend(const TopoDS_Shape& shape) {
  constexpr GeomAbs_SurfaceType kinds[] = {GeomAbs_Cone, GeomAbs_Sphere, GeomAbs_Torus};
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next())
    if (std::ranges::count(kinds, BRepAdaptor_Surface(TopoDS::Face(face.Current()), false).GetType())) return true;
  return false;
}

// Whether a line that should end where it started goes on for a second time, so that it cuts nothing out of its faces.
bool GoesAroundTwice(const TopoDS_Edge& edge) {
  if (edge.Orientation() != TopAbs_INTERNAL || BRep_Tool::IsClosed(edge)) return false;
  double low, high;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, low, high);
  const GeomAPI_ProjectPointOnCurve startInRest(curve->Value(low), curve, low + (high - low) / 4, high);
  return startInRest.NbPoints() && startInRest.LowerDistance() < 10 * kernelConfusion;
}

// Whether corners that lie apart were taken for one, walls were left inside the material, or a bar isn't joined to the
// ring that it crosses: the next cut may leave nothing of such a body.
bool IsWrong(const TopoDS_Shape& shape) {
  constexpr double farApart = 0.5;  // where surfaces hardly cross, good shapes come to a tenth of it
  for (TopExp_Explorer corner(shape, TopAbs_VERTEX); corner.More(); corner.Next())
    if (BRep_Tool::Tolerance(TopoDS::Vertex(corner.Current())) > farApart) return true;
  for (TopExp_Explorer edge(shape, TopAbs_EDGE); edge.More(); edge.Next())
    if (GoesAroundTwice(TopoDS::Edge(edge.Current()))) return true;
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next())
    if (face.Current().Orientation() == TopAbs_INTERNAL) return true;
  return false;
}

bool HasSolid(const TopoDS_Shape& shape) { return !shape.IsNull() && TopExp_Explorer(shape, TopAbs_SOLID).More(); }

// Whether one of the joined solids is gone though it isn't inside the others. Looked at closely: or a part of one.
bool HasLostAny(const TopTools_ListOfShape& joined, const TopoDS_Shape& result, const BRepTools_History& history,
                bool looksClosely) {
  constexpr double samePlace = 1e-3;
  TopTools_IndexedMapOfShape left;
  TopExp::MapShapes(result, TopAbs_FACE, left);
  const auto isLeft = [&](const TopoDS_Shape& face) {
    const TopTools_ListOfShape& pieces = history.Modified(face);
    return left.Contains(face) ||
           std::any_of(pieces.begin(), pieces.end(), [&](const TopoDS_Shape& each) { return left.Contains(each); });
  };
  for (const TopoDS_Shape& shape : joined)
    for (TopExp_Explorer solid(shape, TopAbs_SOLID); solid.More(); solid.Next()) {
      TopExp_Explorer face(solid.Current(), TopAbs_FACE);
      while (face.More() && !isLeft(face.Current())) face.Next();
      if (face.More() && !looksClosely) continue;
      BRepClass3d_SolidClassifier place(result);
      for (TopExp_Explorer corner(solid.Current(), TopAbs_VERTEX); corner.More(); corner.Next()) {
        place.Perform(BRep_Tool::Pnt(TopoDS::Vertex(corner.Current())), samePlace);
        if (place.State() == TopAbs_OUT) return true;
      }
    }
  return false;
}

// Turns the axes of cylinders and rings over. The shape stays as it is.
class TurnedAxes : public ShapeCustom_DirectModification {
 public:
  Standard_Boolean NewSurface(const TopoDS_Face& face, Handle(Geom_Surface) & surface, TopLoc_Location& location,
                              double& tolerance, Standard_Boolean& turnsWires, Standard_Boolean& turnsFace) override {
    surface = BRep_Tool::Surface(face, location);
    if (!IsToTurn(face)) return false;
    surface = surface->VReversed();
    tolerance = BRep_Tool::Tolerance(face);
    turnsWires = turnsFace = true;
    return true;
  }
  Standard_Boolean NewCurve(const TopoDS_Edge& edge, Handle(Geom_Curve) & curve, TopLoc_Location& location,
                            double& tolerance) override {
    double low, high;
    curve = BRep_Tool::Curve(edge, location, low, high);
    if (!curve.IsNull()) curve = Handle(Geom_Curve)::DownCast(curve->Copy());
    tolerance = BRep_Tool::Tolerance(edge);
    return true;
  }
  Standard_Boolean NewCurve2d(const TopoDS_Edge& edge, const TopoDS_Face& face, const TopoDS_Edge&, const TopoDS_Face&,
                              Handle(Geom2d_Curve) & curve, double& tolerance) override {
    double low, high;
    curve = BRep_Tool::CurveOnSurface(edge, face, low, high);
    if (curve.IsNull()) return false;
    curve = Handle(Geom2d_Curve)::DownCast(curve->Copy());
    if (IsToTurn(face)) {
      curve->Mirror(gp::OX2d());
      curve->Translate({0, BRep_Tool::Surface(face)->VReversedParameter(0)});
    }
    tolerance = BRep_Tool::Tolerance(edge);
    return true;
  }

 private:
  static bool IsToTurn(const TopoDS_Face& face) {
    const GeomAbs_SurfaceType kind = BRepAdaptor_Surface(face, false).GetType();
    return kind == GeomAbs_Cylinder || kind == GeomAbs_Torus;
  }
};

TopoDS_Shape TurnAxes(const TopoDS_Shape& shape, BRepTools_History& history) {
  BRepTools_Modifier turned(shape, new TurnedAxes);
  for (const TopAbs_ShapeEnum kind : {TopAbs_VERTEX, TopAbs_EDGE, TopAbs_FACE}) {
    TopTools_IndexedMapOfShape cells;
    TopExp::MapShapes(shape, kind, cells);
    for (int i = 1; i <= cells.Extent(); ++i)
      if (const TopoDS_Shape& now = turned.ModifiedShape(cells(i)); !now.IsSame(cells(i)))
        history.AddModified(cells(i), now);
  }
  return turned.ModifiedShape(shape);
}

std::optional<gp_Cone> FindPointedCone(const TopoDS_Shape& shape) {
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {
    const BRepAdaptor_Surface surface(TopoDS::Face(face.Current()), false);
    if (surface.GetType() != GeomAbs_Cone) continue;
    for (TopExp_Explorer edge(face.Current(), TopAbs_EDGE); edge.More(); edge.Next())
      if (BRep_Tool::Degenerated(TopoDS::Edge(edge.Current()))) return surface.Cone();
  }
  return {};
}

// Takes the tip of a cone back by half a millionth of a millimetre. Its other end stays in its plane.
TopoDS_Shape TakeBackTip(const TopoDS_Shape& shape, BRepTools_History& history) {
  constexpr double step = 5 * kernelConfusion;
  const std::optional<gp_Cone> cone = FindPointedCone(shape);
  if (!cone) return shape;
  const double length = cone->Location().Distance(cone->Apex());
  if (length < 1e3 * step) return shape;
  gp_Trsf smaller;
  smaller.SetScale(cone->Location(), 1 - step / length);
  BRepBuilderAPI_Transform transform(shape, smaller, true);
  TopTools_ListOfShape all;
  all.Append(shape);
  history.Merge(all, transform);
  return transform.Shape();
}

using Change = TopoDS_Shape (*)(const TopoDS_Shape&, BRepTools_History&);

TopTools_ListOfShape ChangeAll(const TopTools_ListOfShape& shapes, Change change, BRepTools_History& history) {
  TopTools_ListOfShape changed;
  for (const TopoDS_Shape& shape : shapes) changed.Append(change(shape, history));
  return changed;
}

TopoDS_Shape Try(const TopTools_ListOfShape& bases, const TopTools_ListOfShape& tools, bool removes, bool mayTryAgain,
                 BRepTools_History& history) {
  std::unique_ptr<BRepAlgoAPI_BooleanOperation> operation;
  if (removes)
    operation = std::make_unique<BRepAlgoAPI_Cut>();
  else
    operation = std::make_unique<BRepAlgoAPI_Fuse>();
  operation->SetArguments(bases);
  operation->SetTools(tools);
  operation->SetNonDestructive(mayTryAgain);  // else it writes its mistakes into these shapes
  operation->Build();
  if (!operation->IsDone()) return {};
  history.Merge(operation->History());
  return operation->Shape();
}

TopoDS_Shape OperateInHalves(const TopTools_ListOfShape& bases, const TopTools_ListOfShape& tools, bool removes,
                             BRepTools_History& history) {
  TopTools_ListOfShape halves[2];
  for (const TopoDS_Shape& tool : tools) halves[2 * halves[0].Extent() >= tools.Extent()].Append(tool);
  const TopoDS_Shape half = Operate(bases, halves[0], removes, history);
  if (half.IsNull()) return {};
  TopTools_ListOfShape next;
  next.Append(half);
  BRepTools_History ofNext;
  const TopoDS_Shape result = Operate(next, halves[1], removes, ofNext);
  history.Merge(ofNext);
  return result;
}

}  // namespace

TopoDS_Shape Operate(const TopTools_ListOfShape& bases, const TopTools_ListOfShape& tools, bool removes,
                     BRepTools_History& history) {
  bool hasFailed = false;
  const auto hasLostAny = [&](const TopoDS_Shape& result) {
    return !removes && (HasLostAny(bases, result, history, hasFailed) || HasLostAny(tools, result, history, hasFailed));
  };
  const bool mayGoWrong = std::any_of(bases.begin(), bases.end(), HasTaperOrBend) ||
                          std::any_of(tools.begin(), tools.end(), HasTaperOrBend);
  if (!mayGoWrong) {
    const TopoDS_Shape result = Try(bases, tools, removes, false, history);
    // Of three equal tubes that meet in one point, it may leave one out, and of a bicycle frame it may leave nothing.
    if (HasSolid(result) && !hasLostAny(result)) return result;
    hasFailed = true;
  }

  // Where the floor of a round pocket lies in the axis of a cone, the kernel finds how they cross only when the axis of
  // the pocket's wall runs the right way; and it never does where the cone's tip lies on that wall. What it makes then
  // is wrong, and uniting the faces of that never ends. Turned axes also help where it misses how a bar crosses a ring.
  // Of two equal tubes, one of which ends in the other, that one has to come last.
  constexpr struct {
    bool turnsAxes, takesBackTips, startsWithLast;
  } attempts[] = {{false, false, false}, {false, true, false}, {true, false, false},
                  {true, true, false},   {false, false, true}, {true, false, true}};
  bool isAnythingLeft = false;
  for (const auto& [turnsAxes, takesBackTips, startsWithLast] : attempts) {
    if (takesBackTips && std::none_of(tools.begin(), tools.end(), FindPointedCone)) continue;
    if (startsWithLast && removes) continue;
    history.Clear();
    TopTools_ListOfShape changedBases = bases, changedTools = tools;
    if (startsWithLast) {
      changedTools.Reverse();
      std::swap(changedBases, changedTools);
    }
    if (turnsAxes) {
      changedBases = ChangeAll(changedBases, TurnAxes, history);
      changedTools = ChangeAll(changedTools, TurnAxes, history);
    }
    if (takesBackTips) changedTools = ChangeAll(changedTools, TakeBackTip, history);
    const TopoDS_Shape result = Try(changedBases, changedTools, removes, true, history);
    // It also loses everything at times. Only when a cut never leaves anything, that is so.
    const bool isLeft = HasSolid(result);
    if (isLeft && !IsWrong(result) && !hasLostAny(result)) return result;
    isAnythingLeft = isAnythingLeft || isLeft;
    hasFailed = true;
  }
  if (!isAnythingLeft && removes) return {};
  // Of a pipe with many bends it takes corners for one that lie apart, unless its legs are joined one after the other.
  history.Clear();
  if (tools.Extent() > 1)
    if (const TopoDS_Shape result = OperateInHalves(bases, tools, removes, history); !hasLostAny(result)) return result;
  throw Standard_Failure("the kernel can't tell how these bodies cross");
}

}  // namespace kernel
