#include "host/modeler/unite.h"

#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_Copy.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <BRep_Tool.hxx>
#include <ShapeUpgrade_UnifySameDomain.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopTools_MapOfShape.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <optional>
#include <set>

#include "host/modeler/shape.h"

namespace kernel {

namespace {

// How round faces go on in each other. Their parameters start over at the seam of each turn.
class Turns {
 public:
  explicit Turns(const TopoDS_Shape& shape) {
    TopExp::MapShapes(shape, TopAbs_FACE, faces_);
    turnOf_.resize(faces_.Extent() + 1);
    std::iota(turnOf_.begin(), turnOf_.end(), 0);

    TopTools_IndexedMapOfShape edges;
    std::vector<std::vector<Side>> sides(1);
    for (int face = 1; face <= faces_.Extent(); ++face) {
      if (!GetSurface(face)->IsUPeriodic()) continue;
      for (TopExp_Explorer each(faces_(face), TopAbs_EDGE); each.More(); each.Next()) {
        double low, high;
        const Handle(Geom2d_Curve) onFace =
            BRep_Tool::CurveOnSurface(TopoDS::Edge(each.Current()), TopoDS::Face(faces_(face)), low, high);
        const auto edge = static_cast<std::size_t>(edges.Add(each.Current()));
        if (edge == sides.size()) sides.emplace_back();
        if (!onFace.IsNull()) sides[edge].push_back({face, Point(onFace->Value((low + high) / 2))});
      }
    }
    for (int edge = 1; edge <= edges.Extent(); ++edge)
      if (sides[edge].size() == 2) Connect(edges(edge), sides[edge][0], sides[edge][1]);
  }

  bool AreAnyToUnite() const { return areAnyToUnite_; }

  const std::vector<TopoDS_Shape>& GetEdgesBetweenRoundFaces() const { return edges_; }

  // Where the kernel can't unite two round faces, but tries: some it spoils, and with others it never ends.
  std::vector<TopoDS_Shape> ListEdgesToKeep() const {
    std::vector<TopoDS_Shape> edges = betweenStrangers_;
    std::set<int> followed, following;
    for (const Seam& seam : seams_)
      if (FindTurn(seam.before) != FindTurn(seam.after)) {
        followed.insert(FindTurn(seam.before));
        following.insert(FindTurn(seam.after));
      }
    // The seams of a turn that lies between two others.
    for (const Seam& seam : seams_)
      if (following.contains(FindTurn(seam.before)) || followed.contains(FindTurn(seam.after)))
        edges.push_back(seam.edge);
    return edges;
  }

 private:
  struct Side {
    int face;
    QORMathPoint2D middle;  // of the edge, in the parameters of the face
  };
  struct Seam {
    TopoDS_Shape edge;
    int before, after;  // the faces that end and start there
  };

  Handle(Geom_Surface) GetSurface(int face) const { return Unbounded(BRep_Tool::Surface(TopoDS::Face(faces_(face)))); }

  void Connect(const TopoDS_Shape& edge, const Side& first, const Side& second) {
    if (first.face == second.face) return;
    edges_.push_back(edge);
    const Handle(Geom_Surface) surface = GetSurface(first.face);
    const double period = surface->UPeriod();
    QORMathTransformation2D map;
    const bool isSame = IsSame(surface, GetSurface(second.face), map);
    const double start = std::min((map * QORMathPoint2D(0, 0)).x, (map * QORMathPoint2D(period, 0)).x);
    if (!isSame || std::abs(std::remainder(start, period)) > kernelConfusion) {
      betweenStrangers_.push_back(edge);
      return;
    }
    areAnyToUnite_ = true;
    const double ahead = first.middle.x - ((map * second.middle).x - start);
    if (std::abs(ahead) < period / 2)
      turnOf_[FindTurn(first.face)] = FindTurn(second.face);
    else
      seams_.push_back(ahead > 0 ? Seam{edge, first.face, second.face} : Seam{edge, second.face, first.face});
  }

  // One of the faces that go on in each other without a seam between them.
  int FindTurn(int face) const {
    while (turnOf_[face] != face) face = turnOf_[face];
    return face;
  }

  TopTools_IndexedMapOfShape faces_;
  std::vector<int> turnOf_;  // by face: itself, or another one of its turn
  std::vector<Seam> seams_;
  bool areAnyToUnite_ = false;
  std::vector<TopoDS_Shape> edges_;             // between two round faces
  std::vector<TopoDS_Shape> betweenStrangers_;  // of faces on different surfaces, or whose turns start elsewhere
};

// The corners of faces that close both ways, as that of a ring of round section does: where the kernel joins edges of
// such a face, it turns it inside out.
std::vector<TopoDS_Shape> ListCornersToKeep(const TopoDS_Shape& shape) {
  std::vector<TopoDS_Shape> corners;
  for (TopExp_Explorer face(shape, TopAbs_FACE); face.More(); face.Next()) {
    const BRepAdaptor_Surface surface(TopoDS::Face(face.Current()));
    if (!surface.IsUClosed() || !surface.IsVClosed()) continue;
    for (TopExp_Explorer corner(face.Current(), TopAbs_VERTEX); corner.More(); corner.Next())
      corners.push_back(corner.Current());
  }
  return corners;
}

// Whether a face is left with nothing but its holes, as where two halves of such a ring were to become one.
bool HasLostBorder(const TopoDS_Shape& shape) {
  for (TopExp_Explorer each(shape, TopAbs_FACE); each.More(); each.Next()) {
    const TopoDS_Face face = TopoDS::Face(each.Current());
    const Handle(Geom_Surface) surface = BRep_Tool::Surface(face);
    if (!surface->IsUClosed() || !surface->IsVClosed()) continue;
    if (BRepTopAdaptor_FClass2d(face, kernelConfusion).PerformInfinitePoint() != TopAbs_OUT) return true;
  }
  return false;
}

// Whether an edge has a face on one side only: a seam that another edge touches, as where a branch is as wide as its
// tube, or the rim of a ball whose halves were to become one.
bool IsTorn(const TopoDS_Shape& shape) {
  TopTools_MapOfShape open;
  for (TopExp_Explorer edge(shape, TopAbs_EDGE); edge.More(); edge.Next())
    if (!BRep_Tool::Degenerated(TopoDS::Edge(edge.Current())) && !open.Add(edge.Current())) open.Remove(edge.Current());
  return !open.IsEmpty();
}

// Null when the kernel fails, or spoils a round face.
TopoDS_Shape TryToUnite(const TopoDS_Shape& shape, const std::vector<TopoDS_Shape>& cellsToKeep, bool areAnyRound,
                        BRepTools_History& history) {
  // The kernel writes into the edges of the round faces that it unites, and these belong to the bodies that the shape
  // was made from, too.
  std::optional<BRepBuilderAPI_Copy> copy;
  if (areAnyRound) copy.emplace(shape, false);
  ShapeUpgrade_UnifySameDomain united(copy ? copy->Shape() : shape, true, true, true);
  united.SetSafeInputMode(false);
  for (const TopoDS_Shape& cell : cellsToKeep) united.KeepShape(copy ? copy->ModifiedShape(cell) : cell);
  try {
    united.Build();
  } catch (const Standard_Failure&) {
    return {};
  }
  if (copy && (HasLostBorder(united.Shape()) || (IsTorn(united.Shape()) && !IsTorn(shape)))) return {};
  if (copy) {
    TopTools_ListOfShape all;
    all.Append(shape);
    history.Merge(all, *copy);
  }
  history.Merge(united.History());
  return united.Shape();
}

}  // namespace

TopoDS_Shape Unite(const TopoDS_Shape& shape, BRepTools_History& history) {
  const Turns turns(shape);
  std::vector<TopoDS_Shape> cellsToKeep = turns.ListEdgesToKeep();
  std::ranges::copy(ListCornersToKeep(shape), std::back_inserter(cellsToKeep));
  TopoDS_Shape united = TryToUnite(shape, cellsToKeep, turns.AreAnyToUnite(), history);
  if (united.IsNull() && turns.AreAnyToUnite()) {
    std::ranges::copy(turns.GetEdgesBetweenRoundFaces(), std::back_inserter(cellsToKeep));
    united = TryToUnite(shape, cellsToKeep, true, history);
  }
  // The body is right without it, too, only in more faces.
  return united.IsNull() ? shape : united;
}

}  // namespace kernel
