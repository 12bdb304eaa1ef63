// What tells whether a cell has kept its shape from one body to the next.
#include <BRepTools.hxx>
#include <BRep_Tool.hxx>
#include <BinTools_CurveSet.hxx>
#include <BinTools_OStream.hxx>
#include <BinTools_SurfaceSet.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <ostream>

#include "host/modeler/shape.h"
#include "host/runtime/digest.h"

namespace {

// Takes in what the kernel writes of its geometry, and keeps nothing of it but a number.
class GeometryDigest : private std::streambuf {
 public:
  // A degenerate edge, as at the pole of a sphere, has no curve in space. Its null handle adds
  // only the placement, and the caller still adds its range and faces.
  void Add(const Handle(Geom_Curve) & curve, const TopLoc_Location& place) {
    if (!curve.IsNull()) BinTools_CurveSet::WriteCurve(curve, writer_);
    Add(place);
  }
  void Add(const Handle(Geom_Surface) & surface, const TopLoc_Location& place) {
    if (!surface.IsNull()) BinTools_SurfaceSet::WriteSurface(surface, writer_);
    Add(place);
  }
  void Add(double value) { writer_ << value; }
  void Add(const gp_Pnt& point) { writer_ << point; }

  std::uint64_t Get() const { return digest_.Get(); }

 private:
  void Add(const TopLoc_Location& place) {
    if (!place.IsIdentity()) writer_ << place.Transformation();
  }
  // No buffer is ever set, so single characters come here and blocks go to xsputn, and nothing
  // waits for a flush. The result must differ from eof, or the stream would fail and drop what
  // follows.
  int_type overflow(int_type byte) override {
    const char taken = traits_type::to_char_type(byte);
    digest_.Add(&taken, 1);
    return traits_type::not_eof(byte);
  }
  std::streamsize xsputn(const char* bytes, std::streamsize count) override {
    digest_.Add(bytes, static_cast<std::size_t>(count));
    return count;
  }

  // The order of these three matters: writer_ writes to stream_, which hands its bytes to this
  // object, and that needs digest_.
  QORDigest digest_;
  std::ostream stream_{this};
  BinTools_OStream writer_{stream_};
};

}  // namespace

// Zero in shapeTrace_ means that nothing has been computed yet.
std::uint64_t QORCell::GetShapeTrace() {
  if (shapeTrace_) return shapeTrace_;
  kernel::Guard("GetShapeTrace", [&] {
    GeometryDigest digest;
    TopLoc_Location place;
    const auto addSurface = [&](const TopoDS_Shape& face) {
      // The surface comes without its placement, which lands in the shared variable and must be
      // added before the next call overwrites it.
      const Handle(Geom_Surface) surface = BRep_Tool::Surface(TopoDS::Face(face), place);
      digest.Add(surface, place);
    };
    const TopoDS_Shape cell = kernel::ShapeOf(*this);
    if (dimension_ == 2) addSurface(cell);
    for (TopExp_Explorer edges(cell, TopAbs_EDGE); edges.More(); edges.Next()) {
      const TopoDS_Edge edge = TopoDS::Edge(edges.Current());
      double low = 0, high = 0;
      const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, place, low, high);
      digest.Add(curve, place);
      digest.Add(low);
      digest.Add(high);
      // The surfaces beside an edge count too, so a neighbour that changes its surface shows even
      // where the curve stays the same.
      for (const TopoDS_Shape& face : topology_->GetFaces(edge)) addSurface(face);
    }
    // A vertex has no edges to explore, so its point is all that counts.
    if (dimension_ == 0) digest.Add(BRep_Tool::Pnt(TopoDS::Vertex(cell)));
    shapeTrace_ = digest.Get();
  });
  return shapeTrace_;
}
