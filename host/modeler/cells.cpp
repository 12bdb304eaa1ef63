/*
 * Answers questions about the vertices, edges and faces of a shape: geometry, labels, boxes,
 * neighbours and loops. A cell holds little but a shared topology, a dimension and an index from
 * 1, and looks up its shape and data there. Costly findings, such as the point of a vertex or the
 * box and loops of a face, are kept after the first request. Edge lists and the search for an edge
 * at a point both go through GetLoops and so share its order. The class at the end leads from a
 * piece of geometry, through its factory, to the container and document.
 */
#include <BRepBndLib.hxx>
#include <BRepTools.hxx>
#include <BRepTools_WireExplorer.hxx>
#include <BRep_Tool.hxx>
#include <Bnd_Box.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>
#include <TopoDS_Wire.hxx>
#include <algorithm>
#include <optional>

#include "host/features/document.h"
#include "host/modeler/operators.h"
#include "host/modeler/shape.h"

using kernel::Guard;
using kernel::ShapeOf;
using kernel::Topology;

QORCell::QORCell(std::shared_ptr<Topology> topology, int dimension, int index)
    : topology_(std::move(topology)), dimension_(dimension), index_(index) {}
// The topology keeps a pointer to each living cell without owning it, so a dying cell has to clear
// its entry, or a later lookup would find a dead object. Index 1 has entry 0.
QORCell::~QORCell() { topology_->made[dimension_][index_ - 1] = nullptr; }

QORGeometry_var QORCell::GetGeometry() {
  if (auto* face = dynamic_cast<QORFace*>(this)) return face->GetSurface();
  if (auto* edge = dynamic_cast<QOREdge*>(this)) return edge->GetCurve();
  // What is neither face nor edge is taken for a vertex without a check; a new kind of cell needs
  // its own test above.
  return static_cast<QORVertex*>(this)->GetPoint();
}

std::string QORCell::GetLabel() const { return topology_->GetLabel(dimension_, index_); }
std::string QORCell::GetDesignation() const {
  return Guard("GetDesignation", [&] {
    const std::string label = GetLabel();
    return label.empty() ? label : label + topology_->GetKey(dimension_, index_).text;
  });
}

std::vector<std::string> QORCell::GetOtherLabels() const {
  return Guard("GetOtherLabels", [&] { return topology_->GetOtherLabels(dimension_, index_); });
}

QORCell_var QORCell::GetFirstPiece() {
  const int first = topology_->GetFirstPiece(dimension_, index_);
  return first == index_ ? QORCell_var(this) : topology_->GetCell(dimension_, first);
}

QORPoint_var QORVertex::GetPoint() {
  if (!point_) {
    const gp_Pnt point = BRep_Tool::Pnt(TopoDS::Vertex(ShapeOf(*this)));
    point_ = QORModelerLife::Settle(GetTopology()->home, new QORPoint(kernel::Point(point)));
  }
  return point_;
}

QORCurve_var QOREdge::GetCurve() { return GetTopology()->GetCurve(GetIndex()); }

QORCurve_var QOREdge::GetTrimmedCurve() {
  const QORCurve_var curve = GetCurve();
  if (!curve) return nullptr;
  QORCrvParam start, end;
  GetEnds(start, end);
  return QORModelerLife::Settle(GetTopology()->home, kernel::NewCurve(curve->GetKernel()->GetSpace(), {start, end}));
}

void QOREdge::GetEnds(QORCrvParam& start, QORCrvParam& end) {
  BRep_Tool::Range(TopoDS::Edge(ShapeOf(*this)), start.value, end.value);
  // On a periodic curve the range stored with the edge may lie whole turns away from the curve's
  // limits, so both ends are brought in line with these. Without a curve the stored range stands.
  const QORCurve_var curve = GetCurve();
  if (curve) kernel::MoveInto(start.value, end.value, curve->GetLimits().low.value, curve->GetKernel()->GetPeriod());
}

void QOREdge::GetVertices(QORVertex_var& start, QORVertex_var& end) {
  TopoDS_Vertex first, last;
  // Taken forward, so that start is the vertex at the lower parameter even if the edge is stored
  // reversed.
  TopExp::Vertices(TopoDS::Edge(ShapeOf(*this).Oriented(TopAbs_FORWARD)), first, last);
  start = GetTopology()->FindCell(first);
  end = GetTopology()->FindCell(last);
}

void QOREdge::ListBoundedCells(const QORBody_var& body, QORListValQORBaseUnknown_var& cells) {
  // Without a body the edge's own topology is searched. Faces are added to what the list already
  // holds.
  const auto topology = body ? body->GetTopology() : GetTopology();
  if (!topology) return;
  for (const TopoDS_Shape& face : topology->GetFaces(ShapeOf(*this))) cells.Append(topology->FindCell(face));
}

QORFace_var QOREdge::GetCutFace() const {
  const std::vector<QORCell_var>& faces = GetTopology()->cutFaces;
  return faces.empty() ? QORFace_var() : QORFace_var(faces[GetIndex() - 1]);
}

QOREdge::Smoothness QOREdge::GetSmoothness() {
  return Guard("GetSmoothness", [&]() -> Smoothness {
    const TopoDS_Edge edge = TopoDS::Edge(ShapeOf(*this));
    const TopTools_ListOfShape& faces = GetTopology()->GetFaces(edge);
    // A lone face that meets itself along the edge, as a cylinder does, gives Seam; an open border
    // gives Sharp.
    if (faces.Extent() == 1) return BRep_Tool::IsClosed(edge, TopoDS::Face(faces.First())) ? Seam : Sharp;
    if (faces.Extent() != 2) return Sharp;
    gp_Vec normals[2];
    Handle(Geom_Surface) surfaces[2];
    int i = 0;
    for (const TopoDS_Shape& shape : faces) {
      const TopoDS_Face face = TopoDS::Face(shape);
      double low, high;
      const Handle(Geom2d_Curve) onFace = BRep_Tool::CurveOnSurface(edge, face, low, high);
      if (onFace.IsNull()) return Sharp;
      const gp_Pnt2d middle = onFace->Value((low + high) / 2);
      normals[i] = kernel::GetNormal(face, middle.X(), middle.Y());
      surfaces[i] = kernel::Unbounded(BRep_Tool::Surface(face));
      ++i;
    }
    // The cross product is the sine of the angle times both lengths, so the normals need not have
    // length 1. The dot product is needed as well: opposite normals also have a sine of 0, but
    // make a fold and count as Sharp.
    if (normals[0].Crossed(normals[1]).Magnitude() >= kernelSmooth * normals[0].Magnitude() * normals[1].Magnitude() ||
        normals[0].Dot(normals[1]) <= 0)
      return Sharp;
    QORMathTransformation2D map;
    return kernel::IsSame(surfaces[0], surfaces[1], map) ? Seam : Tangent;
  });
}

QORSurface_var QORFace::GetSurface(int* orientation) {
  // A surface given through SetSurface goes before that of the topology and brings its own
  // orientation, so the two must be set together.
  if (orientation)
    *orientation = ownSurface_ ? ownOrientation_ : ShapeOf(*this).Orientation() == TopAbs_REVERSED ? -1 : 1;
  return ownSurface_ ? ownSurface_ : GetTopology()->GetSurface(GetIndex());
}

void QORFace::SetSurface(const QORSurface_var& surface, int orientation) {
  ownSurface_ = surface;
  ownOrientation_ = orientation;
}

QORMath3x3Matrix QORFace::GetAxes() const {
  const std::vector<kernel::FaceMark>& marks = GetTopology()->marks;
  return marks.empty() ? QORMath3x3Matrix() : marks[GetIndex() - 1].axes;
}

QORMath3x3Matrix QORFace::GetAxesOfPart() const { return GetTopology()->GetFrame().axes; }

int QORFace::GetHand() const {
  // IsRound also answers true when there are no marks, so an empty list is not indexed here.
  return IsRound() ? GetTopology()->GetFrame().hand : kernel::GetHand(GetTopology()->marks[GetIndex() - 1].axes);
}

bool QORFace::IsRound() const {
  const std::vector<kernel::FaceMark>& marks = GetTopology()->marks;
  return marks.empty() || !marks[GetIndex() - 1].isOfPad;
}

QORSurLimits QORFace::GetLimits() { return GetTopology()->GetFaceLimits(GetIndex()); }

static QORMathBox ToReach(const Bnd_Box& box) {
  // A void box has no corners, and asking for them throws. Directions in which a box is open come
  // back as huge numbers, which is why each bound goes through EndAtReach.
  if (box.IsVoid()) return {};
  double c[6];
  box.Get(c[0], c[1], c[2], c[3], c[4], c[5]);
  for (double& each : c) each = kernel::EndAtReach(each);
  return {{c[0], c[1], c[2]}, {c[3], c[4], c[5]}};
}

namespace {

struct KnownBox {
  std::optional<QORMathBox> box;
};

}  // namespace

// The kernel searches long for that of a bend, or of a curve that was turned.
QORMathBox QORFace::GetBox() {
  std::optional<QORMathBox>& known = GetFindings<KnownBox>().box;
  if (!known)
    known = Guard("GetBox", [&] {
      Bnd_Box box;
      BRepBndLib::AddOptimal(ShapeOf(*this), box, false, false);
      box.SetGap(0);
      return ToReach(box);
    });
  return *known;
}

QORMathBox QORFace::GetRoughBox() {
  return Guard("GetRoughBox", [&] {
    Bnd_Box box;
    // Quicker than the optimal box but roomier, as the margin for tolerances stays in. Nothing is
    // kept between calls.
    BRepBndLib::Add(ShapeOf(*this), box, false);
    return ToReach(box);
  });
}

const std::vector<std::vector<int>>& QORFace::GetLoops() {
  // Empty also means not yet found, so a face without wires is looked through again at each call.
  if (!loops_.empty()) return loops_;
  const TopoDS_Face face = TopoDS::Face(ShapeOf(*this));
  // Both measure all edges of the face.
  const TopoDS_Wire outer = BRepTools::OuterWire(face);
  double uLow, uHigh, vLow, vHigh;
  BRepTools::UVBounds(face, uLow, uHigh, vLow, vHigh);

  std::vector<std::vector<int>> loops;
  const auto add = [&](const TopoDS_Wire& wire) {
    std::vector<int>& loop = loops.emplace_back();
    BRepTools_WireExplorer walk;
    // On the side of a full cylinder the walk passes circle, seam, circle, seam, which leaves
    // three indices. An edge with index 0 is left out.
    for (walk.Init(wire, face, uLow, uHigh, vLow, vHigh); walk.More(); walk.Next())
      if (const int edge = GetTopology()->GetIndex(walk.Current()); edge && std::ranges::find(loop, edge) == loop.end())
        loop.push_back(edge);  // a seam is passed twice
  };
  if (!outer.IsNull()) add(outer);
  for (TopoDS_Iterator wires(face); wires.More(); wires.Next())
    if (wires.Value().ShapeType() == TopAbs_WIRE && !wires.Value().IsSame(outer)) add(TopoDS::Wire(wires.Value()));
  return loops_ = std::move(loops);
}

void QORFace::ListLoopEdges(int loop, QORListValQORBaseUnknown_var& edges) {
  Guard("ListLoopEdges", [&] {
    const auto& loops = GetLoops();
    // Loops count from 1; a number out of range leaves the list as it was.
    if (loop < 1 || loop > static_cast<int>(loops.size())) return;
    for (const int edge : loops[loop - 1]) edges.Append(GetTopology()->GetCell(1, edge));
  });
}

QORListValQORBaseUnknown_var QORFace::ListEdges() {
  return Guard("ListEdges", [&] {
    QORListValQORBaseUnknown_var edges;
    for (const std::vector<int>& loop : GetLoops())
      for (const int edge : loop) edges.Append(GetTopology()->GetCell(1, edge));
    return edges;
  });
}

QOREdge_var QORFace::FindEdgeAt(const QORMathPoint& point, double reach) {
  return Guard("FindEdgeAt", [&] {
    QOREdge_var nearest;
    Bnd_Box around(kernel::Pnt(point), kernel::Pnt(point));
    around.Enlarge(reach);
    for (const std::vector<int>& loop : GetLoops())
      for (const int index : loop) {
        // The cheap box test goes first, to spare distant edges the smoothness and distance that
        // follow.
        if (GetTopology()->GetRoughBox(index).IsOut(around)) continue;
        const QOREdge_var edge = GetTopology()->GetCell(1, index);
        double distance;
        QORCrvParam ignored;
        if (edge->GetSmoothness() == QOREdge::Seam ||
            !QORCreateDistanceMin(point, edge->GetTrimmedCurve(), distance, ignored) || distance >= reach)
          continue;
        // Each hit narrows the reach: with 5 asked for and edges at 3, 4 and 2 in turn, the first
        // and the third are taken, and the third is the answer. An edge at exactly the reach is
        // not found.
        reach = distance;
        nearest = edge;
      }
    return nearest;
  });
}

// Links hold cells and bodies themselves: a name that lasts is made by the part that they belong to.
class QORGeometryLinkable : public QORImplements<QORILinkableObject> {
  QOR_CLASS(QORGeometryLinkable, QORBaseUnknown, QORCodeExtension, QORCell::MetaObject()->GetName(),
            QORBody::MetaObject()->GetName())
 public:
  QORDocument* GetDocument() override {
    const QORILinkableObject_var container = GetContainer(nullptr);
    return container ? container->GetDocument() : nullptr;
  }
  QORIContainer_var GetContainer(const char*) override {
    // The name asked for plays no part. Geometry without a factory has no container, and therefore
    // no document.
    const QORGeoFactory_var factory = QORCast<QORGeometry>(GetImpl())->GetFactory();
    return factory ? factory->GetOwner() : nullptr;
  }
  HRESULT GetLinkName(_SEQUENCE_octet&, int) override { return E_NOTIMPL; }
};
QOR_TIE(QORGeometryLinkable, QORILinkableObject)
