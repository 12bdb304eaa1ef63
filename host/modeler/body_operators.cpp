/*
 * Cuts bodies with planes or with each other, gathers loose cells into shells, domains and curves,
 * and tells where a body lies and which edges its faces share, by means of the Open CASCADE
 * kernel. A cut is made in the frame of the first body's site: the edges of the section are
 * chained, joined where one curve can stand for several, turned, moved back, and stored with the
 * face of the first body in which they lie. The order matters, since that face is looked up by the
 * section's own edge, but its slot by the finished one. Links of a chain are indices into the edge
 * list that was chained, so both must be kept together.
 */
#include <BOPTools_AlgoTools.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepAlgoAPI_Section.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakePolygon.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepBuilderAPI_MakeWire.hxx>
#include <BRepExtrema_ExtPF.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <Geom_Plane.hxx>
#include <IntCurvesFace_ShapeIntersector.hxx>
#include <Precision.hxx>
#include <ShapeAnalysis_Surface.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <cmath>

#include "host/modeler/body_builder.h"
#include "host/modeler/operators.h"
#include "host/modeler/shape.h"
#include "host/modeler/site.h"

using kernel::Piece;
using kernel::Run;
using kernel::ShapeOf;

// ------------------------------------------------------------------------------------------------------------ Sections

namespace {

// The orientation of the edge is ignored: the piece runs from the lower parameter to the higher
// one, and whoever follows a chain must reverse it where the link says so. The curve is null for
// an edge that has none in space.
Piece PieceOf(const TopoDS_Edge& edge) {
  double low, high;
  const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, low, high);
  return {curve, low, high};
}

std::vector<TopoDS_Edge> EdgesOf(const TopoDS_Shape& shape) {
  std::vector<TopoDS_Edge> edges;
  // The map holds an edge once even if two faces share it in opposite directions. Without it, a
  // shared edge would enter a chain twice.
  TopTools_IndexedMapOfShape all;
  TopExp::MapShapes(shape, TopAbs_EDGE, all);
  for (int i = 1; i <= all.Extent(); ++i)  // the pole of a sphere is an edge without a curve
    if (!PieceOf(TopoDS::Edge(all(i))).curve.IsNull()) edges.push_back(TopoDS::Edge(all(i)));
  return edges;
}

std::vector<std::vector<kernel::Link>> ChainUp(const std::vector<TopoDS_Edge>& edges) {
  std::vector<std::pair<gp_Pnt, gp_Pnt>> ends;
  for (const TopoDS_Edge& edge : edges) {
    const Piece piece = PieceOf(edge);
    ends.emplace_back(piece.Value(0), piece.Value(1));
  }
  return kernel::ChainUp(ends);
}

bool GoesOnSmoothly(const Piece& before, const Piece& after) {
  const auto along = [](const Piece& piece, double at) {
    gp_Pnt point;
    gp_Vec tangent;
    piece.curve->D1(at, point, tangent);
    return piece.end < piece.start ? -tangent : tangent;
  };
  const gp_Vec a = along(before, before.end), b = along(after, after.start);
  constexpr double smooth = 0.1;  // radians; the kernel approximates these curves, and one face has no such corners
  return a.Magnitude() > 0 && b.Magnitude() > 0 && a.Angle(b) < smooth;
}

// Pieces that follow each other, with the line, circle or ellipse that they run along; that may be none.
struct Group {
  // The form is recognised from the member, not from the argument, which has been moved away by
  // then. This relies on pieces being declared before form, as members are initialised in that
  // order.
  Group(std::vector<Piece> run, const TopoDS_Edge& first)
      : pieces(std::move(run)), edge(first), form(kernel::Recognise(pieces, 1e-5)) {}
  bool IsCanonic() const { return !form.curve.IsNull(); }
  std::vector<Piece> pieces;
  TopoDS_Edge edge;  // the first of them
  kernel::Stretch form;
};

// Unites neighbours of a chain, also its last with its first when it is closed.
template <class Element, class Unite>
void UniteNeighbours(std::vector<Element>& chain, bool isClosed, Unite unite) {
  // The left element takes in the right one, which is erased while i stays, so the grown element
  // meets its next neighbour at once. The callback must change its first argument only when it
  // returns true.
  for (std::size_t i = 1; i < chain.size();)
    if (unite(chain[i - 1], chain[i]))
      chain.erase(chain.begin() + static_cast<std::ptrdiff_t>(i));
    else
      ++i;
  // Here the last element comes before the first, so the union starts with the last one and takes
  // the front place: A B C D becomes DA B C.
  if (isClosed && chain.size() > 1 && unite(chain.back(), chain.front())) {
    chain.front() = chain.back();
    chain.pop_back();
  }
}

}  // namespace

// Works in two passes over each chain. First, edges of one source that go on smoothly become runs,
// then neighbouring runs are united if a single line, circle or ellipse carries both, whatever
// their sources. Each result carries one edge of the input as its source, the one its group began
// with.
std::vector<kernel::JoinedEdge> kernel::JoinEdges(
    const TopoDS_Shape& shape, const std::function<bool(const TopoDS_Shape&, const TopoDS_Shape&)>& haveOneSource) {
  struct Run {
    std::vector<Piece> pieces;
    TopoDS_Edge edge;
  };
  const std::vector<TopoDS_Edge> edges = EdgesOf(shape);
  std::vector<JoinedEdge> joined;
  for (const auto& links : ::ChainUp(edges)) {
    std::vector<Run> runs;
    for (const Link& link : links) {
      const Piece piece = ::PieceOf(edges[link.index]);
      runs.push_back({{link.reversed ? piece.Reversed() : piece}, edges[link.index]});
    }
    // The chain is closed when its last end meets its first start within the length tolerance. A
    // single edge that closes on itself passes too, but then there is no neighbour to unite.
    const bool isClosed =
        runs.back().pieces[0].Value(1).Distance(runs.front().pieces[0].Value(0)) < QORGetDefaultTolerance().length;
    UniteNeighbours(runs, isClosed, [&](Run& before, const Run& after) {
      if (!haveOneSource(before.edge, after.edge) || !GoesOnSmoothly(before.pieces.back(), after.pieces.front()))
        return false;
      before.pieces.insert(before.pieces.end(), after.pieces.begin(), after.pieces.end());
      return true;
    });
    std::vector<Group> groups;
    for (const Run& run : runs) groups.emplace_back(run.pieces, run.edge);
    // The pieces of both groups are recognised anew as a whole, as two lines that meet at a corner
    // are canonic one by one but not together. The left group is replaced only after that has
    // succeeded.
    UniteNeighbours(groups, isClosed, [](Group& before, const Group& after) {
      if (!before.IsCanonic() || !after.IsCanonic()) return false;
      std::vector<Piece> both = before.pieces;
      both.insert(both.end(), after.pieces.begin(), after.pieces.end());
      const Group united(both, before.edge);
      if (!united.IsCanonic()) return false;
      before = united;
      return true;
    });
    for (const Group& group : groups) {
      Stretch curve = group.form;
      // A lone piece without a canonic form keeps its own curve. Several are composed into one,
      // and if that fails too, they stay separate edges that share one source.
      if (curve.curve.IsNull() && group.pieces.size() > 1) curve = Compose(group.pieces);
      const std::vector<Piece> left =
          curve.curve.IsNull() ? group.pieces : std::vector<Piece>{{curve.curve, curve.low, curve.high}};
      for (const Piece& piece : left) {
        // A piece that the chain runs through backwards has its start above its end, so the limits
        // are sorted. The new edge follows its curve, not the chain. One that the kernel cannot
        // build is left out, and the others still count.
        BRepBuilderAPI_MakeEdge edge(piece.curve, std::min(piece.start, piece.end), std::max(piece.start, piece.end));
        if (edge.IsDone()) joined.push_back({edge.Edge(), group.edge});
      }
    }
  }
  return joined;
}

namespace {

// The face of the first shape in which an edge of the section lies; null when the shape is only an edge.
TopoDS_Shape FindCutFace(BRepAlgoAPI_Section& section, const TopoDS_Shape& shape, const TopoDS_Shape& edge) {
  TopoDS_Shape face;
  if (section.HasAncestorFaceOn1(edge, face)) return face;
  // It runs along an edge of the shape.
  for (TopExp_Explorer faces(shape, TopAbs_FACE); faces.More(); faces.Next())
    for (TopExp_Explorer edges(faces.Current(), TopAbs_EDGE); edges.More(); edges.Next()) {
      // An edge that was split is found among its pieces, one that was taken whole is the same
      // edge. Where two faces border it, the one that the explorer meets first is returned. The
      // edge must come from the section itself, not from the joined result.
      const TopTools_ListOfShape& pieces = section.Modified(edges.Current());
      if (edges.Current().IsSame(edge) || pieces.Contains(edge)) return faces.Current();
    }
  return {};
}

// Null stands for no face as well as for several, so callers need only one test.
TopoDS_Face GetOnlyFace(const TopoDS_Shape& shape) {
  TopExp_Explorer faces(shape, TopAbs_FACE);
  if (!faces.More()) return {};
  const TopoDS_Face first = TopoDS::Face(faces.Current());
  faces.Next();
  return faces.More() ? TopoDS_Face() : first;
}

// The kernel knows that a plane cuts a ring in circles only where it runs through the centre to the last bit. Else it
// follows them step by step, which takes ten times as long. So a flat face gets the centre as its origin. Any other one
// is put aside by less than counts: the kernel misses an ellipse where a plane runs along its axis but for rounding, as
// through a leaning hole.
TopoDS_Shape PlaceKnife(const TopoDS_Shape& knife, const TopoDS_Shape& shape) {
  const TopoDS_Face flat = GetOnlyFace(knife);
  const Handle(Geom_Plane) plane =
      Handle(Geom_Plane)::DownCast(flat.IsNull() ? Handle(Geom_Surface)() : BRep_Tool::Surface(flat));
  if (plane.IsNull()) return knife;
  for (TopExp_Explorer faces(shape, TopAbs_FACE); faces.More(); faces.Next()) {
    // The second argument leaves out the bounds of the face, since only the type and the position
    // of its surface are wanted.
    const BRepAdaptor_Surface ring(TopoDS::Face(faces.Current()), false);
    if (ring.GetType() != GeomAbs_Torus) continue;
    const gp_Pnt centre = ring.Torus().Location();
    if (plane->Pln().Distance(centre) > Precision::Confusion()) continue;
    // The surface may be shared with the caller's knife, so the origin is set on a copy, and the
    // face is copied without its borders to get a surface of its own. The borders still fit,
    // because the origin shifts within the plane, by no more than the kernel's confusion across
    // it. The first ring whose centre lies on the plane decides.
    const Handle(Geom_Plane) there = Handle(Geom_Plane)::DownCast(plane->Copy());
    there->SetLocation(centre);
    TopoDS_Face moved = TopoDS::Face(flat.EmptyCopied());
    const BRep_Builder builder;
    builder.UpdateFace(moved, there, {}, BRep_Tool::Tolerance(flat));
    for (TopoDS_Iterator borders(flat); borders.More(); borders.Next()) builder.Add(moved, borders.Value());
    return moved;
  }
  // This is a thousandth of the kernel's confusion of 1e-7, so points that coincided before still
  // do.
  constexpr double beside = 1e-10;
  gp_Trsf aside;
  aside.SetTranslation(gp_Vec(plane->Pln().Axis().Direction()) * beside);
  return knife.Moved(aside);
}

// How one face cuts another. The kernel runs through the edges either way, while dimensions know their ends by their
// order: so the material always lies to the left, for somebody who stands on the cutting face.
class FaceCut {
 public:
  // Changes nothing unless each shape has one face.
  FaceCut(const TopoDS_Shape& shape, const TopoDS_Shape& with) : face_(GetOnlyFace(shape)), knife_(GetOnlyFace(with)) {}

  // The wanted direction is the knife's normal crossed with the face's. With the knife facing Z
  // and the face X, that is Y: somebody upright along Z who walks towards Y has the material, at
  // negative X, on the left. An edge that runs against it is turned, and a closed one keeps its
  // way.
  void Turn(TopoDS_Edge& edge) const {
    if (face_.IsNull() || knife_.IsNull()) return;
    const Piece piece = PieceOf(edge);
    if (piece.Value(0).Distance(piece.Value(1)) < QORGetDefaultTolerance().length) return;  // it is closed
    gp_Pnt middle;
    gp_Vec along;
    piece.curve->D1((piece.start + piece.end) / 2, middle, along);
    if (GetNormal(knife_, middle).Crossed(GetNormal(face_, middle)).Dot(along) >= 0) return;
    // Reversing a curve also mirrors its parameters, so the limits change places: on a line, 2 to
    // 5 becomes -5 to -2. The curve is copied by this, and others that use it keep their
    // direction.
    edge = BRepBuilderAPI_MakeEdge(piece.curve->Reversed(), piece.curve->ReversedParameter(piece.end),
                                   piece.curve->ReversedParameter(piece.start));
  }

 private:
  // The point is projected onto the surface first, since the normal is asked for by surface
  // parameters. It must lie on the face, as the middle of a cut does.
  static gp_Vec GetNormal(const TopoDS_Face& face, const gp_Pnt& at) {
    const double tolerance = QORGetDefaultTolerance().length;
    const gp_Pnt2d place = ShapeAnalysis_Surface(BRep_Tool::Surface(face)).ValueOfUV(at, tolerance);
    return kernel::GetNormal(face, place.X(), place.Y());
  }

  const TopoDS_Face face_, knife_;
};

// Searches the body's own topology first, then that of each added cell, and gives null when none
// knows the shape. The shape must lie where the body lies, so one taken from the frame of the site
// has to be moved back before.
QORCell_var FindCell(const QORBody& body, const TopoDS_Shape& shape) {
  if (body.GetTopology())
    if (const QORCell_var own = body.GetTopology()->FindCell(shape)) return own;
  for (const QORCell_var& cell : body.GetAddedCells())
    if (const QORCell_var added = cell->GetTopology()->FindCell(shape)) return added;
  return nullptr;
}

// Edges and lone vertices where a body meets another shape, which is given as it lies from the site of the body.
QORBody_var Intersect(const QORGeoFactory_var& target, const QORBody_var& body, const TopoDS_Shape& knife) {
  const TopLoc_Location site = kernel::GetSite(ShapeOf(*body));
  const TopoDS_Shape shape = ShapeOf(*body).Moved(site.Inverted());
  if (shape.IsNull() || knife.IsNull()) return nullptr;
  const TopoDS_Shape with = PlaceKnife(knife, shape);
  // The last argument holds the computation back, so that approximation can be switched on before
  // Build runs it.
  BRepAlgoAPI_Section section(shape, with, false);
  section.Approximation(true);
  section.Build();
  if (!section.IsDone()) return nullptr;
  // Two edges have one source when the same pair of faces made both. The two variables are used
  // again for the second shape, which works because the first comparison is done by then. An edge
  // without such a pair, like one along an edge of the body, is not joined in the first pass.
  auto joined = kernel::JoinEdges(section.Shape(), [&](const TopoDS_Shape& a, const TopoDS_Shape& b) {
    TopoDS_Shape onA, onB;
    return section.HasAncestorFaceOn1(a, onA) && section.HasAncestorFaceOn1(b, onB) && onA.IsSame(onB) &&
           section.HasAncestorFaceOn2(a, onA) && section.HasAncestorFaceOn2(b, onB) && onA.IsSame(onB);
  });
  const FaceCut cut(shape, with);
  std::vector<TopoDS_Shape> parts;
  // Turning comes before moving, because the faces that it compares with lie in the frame of the
  // site. The loop changes the joined edges themselves, so that the topology can be asked for
  // their indices below.
  for (kernel::JoinedEdge& each : joined) {
    cut.Turn(each.edge);
    each.edge.Move(site);
    parts.push_back(each.edge);
  }
  // Only vertices outside of any edge are visited, so the ends of the cut edges do not turn up as
  // touching points.
  for (TopExp_Explorer touches(section.Shape(), TopAbs_VERTEX, TopAbs_EDGE); touches.More(); touches.Next())
    parts.push_back(touches.Current().Moved(site));
  if (parts.empty()) return nullptr;

  const auto topology = kernel::Topology::Make(kernel::Together(parts), {}, QORModelerLife::GetHome(target));
  // There is one slot for each edge, and indices count from 1, so edge 1 uses slot 0. A slot stays
  // null where no face is found.
  topology->cutFaces.resize(topology->GetCount(1));
  for (const kernel::JoinedEdge& each : joined)
    if (const TopoDS_Shape face = FindCutFace(section, shape, each.source); !face.IsNull())
      topology->cutFaces[topology->GetIndex(each.edge) - 1] = FindCell(*body, face.Moved(site));
  return kernel::NewBody(target, topology);
}

}  // namespace

QORBody_var QORCreateTopIntersect(const QORGeoFactory_var& target, const QORBody_var& first,
                                  const QORBody_var& second) {
  return Run("QORCreateTopIntersect", [&]() -> QORBody_var {
    if (!QORModelerLife::IsOpen(target) || !first || !second) return nullptr;
    // The second body is brought into the frame of the first one's site. Cut faces are told for
    // the first body only, so exchanging the two changes what the result knows.
    return Intersect(target, first, ShapeOf(*second).Moved(kernel::GetSite(ShapeOf(*first)).Inverted()));
  });
}

QORBody_var QORDynCreateIntersectionSurBody(const QORGeoFactory_var& target, const QORMathPlane& plane,
                                            const QORBody_var& body) {
  return Run("QORDynCreateIntersectionSurBody", [&]() -> QORBody_var {
    if (!QORModelerLife::IsOpen(target) || !body) return nullptr;
    const gp_Trsf toOrigin = kernel::GetSite(ShapeOf(*body)).Inverted().Transformation();
    // A face made from a plane alone has no borders, so it cuts the body wherever the plane meets
    // it.
    return Intersect(target, body, BRepBuilderAPI_MakeFace(gp_Pln(kernel::Ax3(plane)).Transformed(toOrigin)).Face());
  });
}

// The new edge takes over the cut face of the old one, in the only slot that a single edge needs.
// The cut must not be null, and the result is null if no edge can be made.
QOREdge_var QORExtendCut(const QOREdge_var& cut, const QORCurve_var& curve) {
  const QOREdge_var edge = QORBodyBuilder::MakeEdge(cut->GetFactory(), curve);
  if (const QORFace_var face = cut->GetCutFace(); edge && face) edge->GetTopology()->cutFaces = {face};
  return edge;
}

QORBody_var QORCreateTopSkin(const QORGeoFactory_var& target, const QORMathPlane& plane) {
  return Run("QORCreateTopSkin", [&]() -> QORBody_var {
    if (!QORModelerLife::IsOpen(target)) return nullptr;
    return kernel::NewBody(target, BRepBuilderAPI_MakeFace(gp_Pln(kernel::Ax3(plane))).Face());
  });
}

QORBody_var QORCreateTopSkin(const QORGeoFactory_var& target, const QORMathPlane& plane,
                             const QORMathPoint2D corners[4]) {
  return Run("QORCreateTopSkin", [&]() -> QORBody_var {
    if (!QORModelerLife::IsOpen(target)) return nullptr;
    BRepBuilderAPI_MakePolygon border;
    // The corners are coordinates on the plane and must go round the border in order. Close adds
    // the side from the fourth back to the first.
    for (int i = 0; i < 4; ++i) border.Add(kernel::Pnt(plane.EvalPoint(corners[i].x, corners[i].y)));
    border.Close();
    if (!border.IsDone()) return nullptr;
    BRepBuilderAPI_MakeFace face(gp_Pln(kernel::Ax3(plane)), border.Wire());
    if (!face.IsDone()) return nullptr;
    return kernel::NewBody(target, face.Face());
  });
}

// --------------------------------------------------------------------------------------------------- Shells and chains

QORBody_var QORDynCreateShellBody(const QORGeoFactory_var& target, const QORListValQORBaseUnknown_var& faces) {
  return Run("QORDynCreateShellBody", [&]() -> QORBody_var {
    if (!QORModelerLife::IsOpen(target) || faces.Size() == 0) return nullptr;
    std::vector<TopoDS_Shape> shapes;
    std::vector<QORFace_var> sources;
    for (const QORFace_var face : faces) {
      if (!face) return nullptr;
      const TopoDS_Shape shape = ShapeOf(*face);
      // A face given twice, even with opposite orientation, is taken once. This keeps both lists
      // in step with the faces of the shell, whose numbers are used below. An empty entry, by
      // contrast, voids the whole result.
      if (std::any_of(shapes.begin(), shapes.end(), [&](const TopoDS_Shape& each) { return each.IsSame(shape); }))
        continue;
      shapes.push_back(shape);
      sources.push_back(face);
    }
    if (shapes.empty()) return nullptr;
    const auto shell = kernel::Topology::Make(kernel::Together(shapes), {}, QORModelerLife::GetHome(target));
    shell->marks.resize(shapes.size());
    for (std::size_t i = 0; i < sources.size(); ++i) {
      kernel::Topology& from = *sources[i]->GetTopology();
      const int index = sources[i]->GetIndex();
      // A face whose topology has no marks passes on neither mark nor label. The others put theirs
      // at the same place in the shell, where source 0 is face 1, and the first of them also gives
      // the frame.
      if (from.marks.empty()) continue;
      shell->marks[i] = from.marks[index - 1];
      if (!shell->frameOfBody) shell->frameOfBody = from.GetFrame();
      shell->Inherit(2, static_cast<int>(i) + 1, from.GetLabel(2, index), from.GetKey(2, index), true);
    }
    return kernel::NewBody(target, shell);
  });
}

// Sorts the cells by dimension: each vertex gets a domain of its own, edges share one per wire,
// and faces one per connected shell. Null cells are skipped.
void QORPGMCreateTopCreateDomains(const QORBody_var& body, const QORListValQORBaseUnknown_var& cells) {
  Run("QORPGMCreateTopCreateDomains", [&] {
    if (!body) return;
    QORListValQORBaseUnknown_var edges;
    std::vector<QORCell_var> faces;
    for (const QORCell_var cell : cells) {
      if (!cell) continue;
      if (cell->GetDimension() == 2) faces.push_back(cell);
      if (cell->GetDimension() == 1) edges.Append(cell);
      if (cell->GetDimension() == 0) body->CreateDomain(0)->AddCell(cell);
    }
    for (const QORListValQORBaseUnknown_var& wire : kernel::MakeWires(edges)) {
      const QORDomain_var domain = body->CreateDomain(1);
      for (const QORCell_var edge : wire) domain->AddCell(edge);
    }
    std::vector<TopoDS_Shape> shapes;
    for (const QORCell_var& face : faces) shapes.push_back(ShapeOf(*face));
    TopTools_ListOfShape shells;
    if (!shapes.empty())
      BOPTools_AlgoTools::MakeConnexityBlocks(kernel::Together(shapes), TopAbs_EDGE, TopAbs_FACE, shells);
    for (const TopoDS_Shape& shell : shells) {
      const QORDomain_var domain = body->CreateDomain(2);
      TopTools_IndexedMapOfShape members;
      TopExp::MapShapes(shell, TopAbs_FACE, members);
      // Going through the given faces, not through the shell, keeps the caller's order and adds
      // the caller's own cells.
      for (std::size_t i = 0; i < faces.size(); ++i)
        if (members.Contains(shapes[i])) domain->AddCell(faces[i]);
    }
  });
}

// Succeeds only if all edges form a single chain. One edge gives its own curve with its limits,
// and several must be composable into one curve, else the result is null.
QORCurve_var QORPGMCreateTopCleanCrvOperator(const QORGeoFactory_var& target, const QORBody_var& wire) {
  return Run("QORPGMCreateTopCleanCrvOperator", [&]() -> QORCurve_var {
    if (!QORModelerLife::IsOpen(target) || !wire) return nullptr;
    const std::vector<TopoDS_Edge> edges = EdgesOf(ShapeOf(*wire));
    const auto chains = ChainUp(edges);
    if (chains.size() != 1) return nullptr;
    std::vector<Piece> pieces;
    for (const kernel::Link& link : chains[0]) {
      const Piece piece = PieceOf(edges[link.index]);
      pieces.push_back(link.reversed ? piece.Reversed() : piece);
    }
    if (pieces.size() == 1)
      return QORModelerLife::Keep(target, kernel::NewCurve(pieces[0].curve, {pieces[0].start, pieces[0].end}));
    const kernel::Stretch one = kernel::Compose(pieces);
    if (one.curve.IsNull()) return nullptr;
    return QORModelerLife::Keep(target, kernel::NewCurve(one.curve, {one.low, one.high}));
  });
}

// ----------------------------------------------------------------------------------------------------------- Positions

int QORCreateTopProject(const QORMathPoint& point, const QORBody_var& shell, const QORMathDirection* direction) {
  // Returns 1 when the point has a projection on the shell, else 0. With a direction, the line
  // runs both ways from the point, so a face behind it counts as well.
  return Run("QORCreateTopProject", [&] {
    const TopoDS_Shape shape = shell ? ShapeOf(*shell) : TopoDS_Shape();
    if (shape.IsNull()) return 0;
    if (direction) {
      IntCurvesFace_ShapeIntersector line;
      line.Load(shape, 1e-6);
      line.Perform(gp_Lin(kernel::Pnt(point), kernel::Dir(*direction)), -kernelReach, kernelReach);
      return static_cast<int>(line.IsDone() && line.NbPnt() > 0);
    }
    const TopoDS_Vertex vertex = BRepBuilderAPI_MakeVertex(kernel::Pnt(point)).Vertex();
    for (TopExp_Explorer faces(shape, TopAbs_FACE); faces.More(); faces.Next()) {
      // Only perpendicular feet within the face count, not the nearest point of its border. For a
      // square from 0 to 10 at height 0, the point 5 5 3 gives 1, but 15 5 3 gives 0.
      const BRepExtrema_ExtPF feet(vertex, TopoDS::Face(faces.Current()));
      if (feet.IsDone() && feet.NbExt() > 0) return 1;
    }
    return 0;
  });
}

// Measures along the direction from the origin, so the limits can be negative: a body from height
// 0 to 25, seen from height 10 upwards, gives -10 and 15. When 0 is returned, low and high are
// left as they were.
int QORCreateDirBodyExtremum(const QORBody_var& body, const QORMathDirection& direction, const QORMathPoint& origin,
                             double& low, double& high) {
  return Run("QORCreateDirBodyExtremum", [&] {
    const TopoDS_Shape shape = body ? ShapeOf(*body) : TopoDS_Shape();
    if (shape.IsNull()) return 0;
    gp_Trsf turn;  // brings the origin to 0 and the direction to Z
    turn.SetTransformation(gp_Ax3(kernel::Pnt(origin), kernel::Dir(direction)));
    Bnd_Box box;
    // The flags keep triangulations and tolerances out of the box, and the gap is set to zero
    // afterwards, since the corners would include it.
    BRepBndLib::AddOptimal(shape.Moved(TopLoc_Location(turn)), box, false, false);
    if (box.IsVoid()) return 0;
    box.SetGap(0);
    low = kernel::EndAtReach(box.CornerMin().Z());
    high = kernel::EndAtReach(box.CornerMax().Z());
    return 1;
  });
}

// ---------------------------------------------------------------------------------------------------------- Neighbours

namespace {

// The edges around a face, each once, without its seams.
TopTools_IndexedMapOfShape BorderOf(const QORFace_var& face) {
  const TopoDS_Face shape = TopoDS::Face(ShapeOf(*face));
  TopTools_IndexedMapOfShape border;
  for (TopExp_Explorer edges(shape, TopAbs_EDGE); edges.More(); edges.Next()) {
    const TopoDS_Edge edge = TopoDS::Edge(edges.Current());
    // A seam lies twice in its own face and parts it from no other, and a degenerated edge has no
    // length. The side of a cylinder so keeps its two circles and loses the line between them.
    if (!BRep_Tool::Degenerated(edge) && !BRep_Tool::IsClosed(edge, shape)) border.Add(edge);
  }
  return border;
}

}  // namespace

void QORMfTopoServices::GetBoundaryCells(const QORListValQORBaseUnknown_var& faces,
                                         QORListValQORBaseUnknown_var& edges) {
  Run("GetBoundaryCells", [&] {
    struct Border {
      QORFace_var face;
      TopTools_IndexedMapOfShape edges;
    };
    std::vector<Border> borders;
    for (const QORFace_var face : faces)
      if (face) borders.push_back({face, BorderOf(face)});
    for (const Border& border : borders)
      for (int i = 1; i <= border.edges.Extent(); ++i) {
        // An edge that bounds exactly one of the faces is on the outside. Two neighbouring sides
        // of a box have 4 edges each and share one, which leaves 6. Each face should be given
        // once, as the edges of a repeated one count as shared.
        const auto bounds = std::count_if(borders.begin(), borders.end(),
                                          [&](const Border& each) { return each.edges.Contains(border.edges(i)); });
        if (bounds == 1) edges.Append(border.face->GetTopology()->FindCell(border.edges(i)));
      }
  });
}

// The edges come in the order of the first face and as cells of its topology. They are matched by
// identity, so edges that merely coincide in space are not found.
void QORMfTopoServices::GetCommonNeighbors(const QORFace_var& first, const QORFace_var& second,
                                           QORListValQORBaseUnknown_var& edges) {
  Run("GetCommonNeighbors", [&] {
    if (!first || !second) return;
    const TopTools_IndexedMapOfShape border = BorderOf(first), others = BorderOf(second);
    for (int i = 1; i <= border.Extent(); ++i)
      if (others.Contains(border(i))) edges.Append(first->GetTopology()->FindCell(border(i)));
  });
}
