// The kernel shape behind bodies and cells. For the sources of this folder alone.
#pragma once

#include <Bnd_Box.hxx>
#include <IntTools_Context.hxx>
#include <TopLoc_Location.hxx>
#include <TopTools_IndexedDataMapOfShapeListOfShape.hxx>
#include <TopTools_IndexedMapOfShape.hxx>
#include <TopoDS_Edge.hxx>
#include <TopoDS_Face.hxx>
#include <TopoDS_Shape.hxx>
#include <gp_Lin.hxx>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <unordered_map>
#include <vector>

#include "host/modeler/cell_name.h"
#include "host/modeler/curves.h"
#include "host/modeler/kernel.h"

namespace kernel {

// 1 or -1, which a mirror exchanges.
inline int GetHand(const QORMath3x3Matrix& axes) { return axes.GetDeterminant() < 0 ? -1 : 1; }

// What a face remembers of its making.
struct FaceMark {
  // One of the faces that a merged one consists of, as it was when they were merged.
  struct Origin {
    std::string label;
    int age;
    QORMath3x3Matrix axes;
    bool isOfPad;
    TopoDS_Face face;
    Bnd_Box box{};  // around it
  };

  std::vector<std::string> labels;  // the first is its own, the others are those of faces merged into it
  bool isFillet = false;
  QORMath3x3Matrix axes{};        // as QORFace has them
  bool isOfPad = false;           // of one whose profile has corners, so that its axes tell how it has turned
  int age = 0;                    // faces of later features have higher ones; pieces of one face the same
  std::vector<Origin> origins{};  // of a merged face; else empty
};

// What tells a cell from others of its label (labels.cpp).
struct CellKey {
  std::string text;
  std::string parent;    // the label of the cell that it comes from, in the body before; empty when it is new
  bool isWhole = false;  // it was not split on the way
};

// What a cell measures, however it lies.
struct Extent {
  Extent() = default;
  explicit Extent(const TopoDS_Shape& cell);
  void Add(const Extent& other);  // of another piece

  QORMathPoint centre;  // of its mass
  double size = 0;      // area or length
};

class Spots;

// A kernel shape with the cells made from it so far. Shared by a body and its cells, so that a cell outlives its body.
struct Topology : std::enable_shared_from_this<Topology> {
  // The marks go by the order of the faces; none at all: the cells have no labels.
  static std::shared_ptr<Topology> Make(const TopoDS_Shape& shape, std::vector<FaceMark> marks,
                                        const QORModelerLife::Home& home);

  int GetCount(int dimension) const { return cells[dimension].Extent(); }
  QORCell_var GetCell(int dimension, int index);   // from 1
  int GetIndex(const TopoDS_Shape& cell) const;    // 0 when it is none of these
  QORCell_var FindCell(const TopoDS_Shape& cell);  // null then

  QORCurve_var GetCurve(int edge);                         // shared by all edges on the same kernel curve
  QORSurface_var GetSurface(int face);                     // shared in the same way
  void SetSurface(int face, const QORSurface_var& whole);  // of a copy: it reaches as far as in the body it comes from
  QORSurLimits GetFaceLimits(int face);
  const Bnd_Box& GetRoughBox(int edge);
  const TopTools_ListOfShape& GetFaces(const TopoDS_Shape& edgeOrVertex);
  const TopTools_ListOfShape& GetEdges(const TopoDS_Shape& vertex);

  std::set<int> GetPieces(int edge) const;            // those that meet only at seams: they are one edge of the part
  int GetFirstPiece(int dimension, int index) const;  // which stands for all of them; other cells are whole
  TopoDS_Shape GetWhole(int dimension, int index) const;  // of an edge all its pieces together

  const std::string& GetLabel(int dimension, int index);
  std::vector<std::string> GetOtherLabels(int dimension, int index);
  // Of merged faces those that lie there, where someone looks along the line.
  std::string GetLabelAlong(int dimension, int index, const gp_Lin& sight);
  const CellKey& GetKey(int dimension, int index);
  // The cells of a label, or those that a label with its key stands for: the best first. The dimension is answered.
  std::vector<int> Find(const std::string& designation, int& dimension);
  // Takes over the key of a cell in the body that this one was made from.
  void Inherit(int dimension, int index, const std::string& label, const CellKey& parent, bool isWhole);
  void InheritAll(Topology& from);  // of a copy

  // Three directions that go along with the part, however that is turned or mirrored. Those of the oldest pad with
  // corners; without one, the way that its first round features run and lie.
  struct Frame {
    friend bool operator==(const Frame& a, const Frame& b) {
      const auto isSame = [&](int axis) { return a.axes.GetColumn(axis) == b.axes.GetColumn(axis); };
      return isSame(0) && isSame(1) && isSame(2) && a.hand == b.hand && a.tellers == b.tellers;
    }

    QORMath3x3Matrix axes{};
    int hand = 0;                 // 1 or -1, which a mirror exchanges. 0: it looks like its mirror image
    std::uint32_t tellers = 0;    // a number for these features
    bool isThirdGuessed = false;  // they lie in one plane, and may have their third direction on either side of it
  };
  const Frame& GetFrame();
  // The same cells, named as by a part that has other numbers for these features. With its frame, as it would lie here:
  // this part may lack what tells that.
  Topology& GetRenumbered(const QORFaceName::Numbers& numbers, const std::optional<Frame>& frame);

  Spots& GetSpots();  // where its cells are (same_shape.cpp)

  void Remove();  // all cells with their curves and surfaces

  TopoDS_Shape shape;
  TopTools_IndexedMapOfShape cells[3];  // by dimension
  std::vector<FaceMark> marks;
  std::optional<Frame> frameOfBody;   // where only some of its faces are there
  std::vector<QORCell_var> cutFaces;  // of a section: by edge, the face that it cuts; else empty
  QORModelerLife::Home home;
  QORBody* body = nullptr;        // keeps the cells once they are made; null when there is none any more
  std::vector<QORCell*> made[3];  // by index - 1; a cell takes itself out when it dies

 private:
  struct EdgeCurve {
    Handle(Geom_Curve) curve;
    TopLoc_Location location;
    double low, high;
    QORCurve_var object;
  };
  struct FaceSurface {
    Handle(Geom_Surface) surface;
    TopLoc_Location location;
    QORSurLimits limits;                           // of this face alone
    std::pair<const Geom_Surface*, double> place;  // near for faces of the same surface, and for few others
    QORSurface_var object;
  };
  template <class Object>
  QORVar<Object> Settle(Object* made);
  std::vector<FaceSurface>& GetFaceSurfaces();

  class Surroundings;
  // The labels that each face at a cell answers to there, its own first; of a face itself, its own.
  std::vector<const std::vector<std::string>*> GetNames(int dimension, int index);
  const std::vector<std::string>& GetNamesAt(const TopoDS_Shape& cell, int face);
  void JoinAtSeams();

  // ---- senses.cpp
  std::string GetSense(int dimension, int index);  // empty: it tells nothing
  static bool AreOpposed(const std::string& sense, const std::string& other);
  static bool IsOnFaces(int dimension, const std::string& sense);      // of an edge, and told without a pad
  bool IsOpposed(int dimension, int index, const std::string& sense);  // whether the cell runs otherwise than that says
  // Whether the two surfaces of an edge may have another one in common.
  bool MayMeetAgain(int edge);
  Frame FindFrame() const;
  QORMathVector GetMarkOfPart();
  int GetHandOfPart();  // 1 also where it has none
  int GetSenseAlong(const TopoDS_Face& face);
  int GetSenseAround(const TopoDS_Face& face);
  // A direction that turns with the youngest pad beside the cell, and is mirrored with it.
  struct PadMark {
    QORMathVector way;
    int hand = 0;  // 1 or -1, which its mirror image exchanges. 0: only the ends of round pads lie there, and what was
                   // turned about an axis
  };
  PadMark FindMarkOfPad(int dimension, int index);
  static QORMathVector GetMark(const QORMathVector& first, const QORMathVector& second, const QORMathVector& third);
  std::string GetSenseOfEdge(int index);
  char GetSenseInPad(int edge);  // 0: no pad tells it, or the edge is closed, or lies between planes
  std::string GetSenseOnFaces(int edge);
  std::string GetSenseOfCorner(int index);
  std::string GetSidesOfAxes(int corner);
  bool EndsInNamesakeOf(int edge, int corner);  // at its other end
  bool GetSides(int edge, TopoDS_Face (&faces)[2], bool& isForward);
  bool IsLine(int edge) const;
  bool IsLikeFirst(int piece, int edge) const { return facesToTheLeft_[piece] == facesToTheLeft_[edge]; }

  void TellHowFeaturesRun(Topology& other);  // the same shape with other names

  const std::string& GetKeyText(int dimension, int index) const { return keys_[dimension][index - 1].text; }
  std::vector<int> FindNamed(int dimension, const std::vector<std::string>& names);  // by their keys
  std::vector<int> ChooseByKey(int dimension, const std::string& key, std::vector<int> found);
  std::vector<int> ChooseByPlace(int dimension, const std::string& step, std::vector<int> alike);
  void PutLargestArcFirst(int dimension, std::vector<int>& found);
  struct Namesake;
  void FindClues(std::vector<Namesake>& all, int steps, bool oneStays) const;
  struct Place;
  std::map<int, Place> FindPlaces(int dimension, const std::vector<int>& sharing);
  void TellAllApart();
  void BeginKey(int dimension, int index);  // with how it runs, when it is new
  void TellApart(int dimension, const std::vector<int>& sharing);
  bool Shows(int dimension, int index, const std::vector<std::string>& steps, std::size_t from);

  std::vector<EdgeCurve> edgeCurves_;
  std::unordered_multimap<const Geom_Curve*, int> edgesOn_;  // places in the list above
  std::vector<Bnd_Box> edgeBoxes_;
  std::vector<FaceSurface> faceSurfaces_;
  std::multimap<std::pair<const Geom_Surface*, double>, int> facesByPlace_;
  // Filled when first needed.
  TopTools_IndexedDataMapOfShapeListOfShape facesOf_[2];  // by dimension
  TopTools_IndexedDataMapOfShapeListOfShape edgesOf_;     // of a vertex
  std::vector<int> facesToTheLeft_;                       // by edge
  std::vector<std::string> labels_[3];
  std::map<std::pair<const TopoDS_TShape*, int>, std::vector<std::string>> namesAt_;  // of edges and vertices, by face
  Handle(IntTools_Context) mergedFaces_;   // the borders of what was merged, for these names
  std::map<int, std::set<int>> piecesOf_;  // of edges that consist of several
  std::vector<CellKey> keys_[3];
  std::unordered_map<std::string, std::vector<int>> cellsOf_[3];  // by dimension and label
  // The first names of the faces that answer to a name, at any of their cells.
  std::unordered_map<std::string, std::set<std::string>> ownNamesOf_;
  std::optional<Frame> frame_;
  std::shared_ptr<Spots> spots_;
  // As other parts name it, the latest ones. What a view shows may stem from several former sizes of a part.
  struct Renumbered {
    QORFaceName::Numbers numbers;  // that were asked for so far
    std::optional<Frame> frame;
    std::shared_ptr<Topology> topology;
  };
  std::vector<Renumbered> renumbered_;
  bool areToldApart_ = false;
  bool removed_ = false;
};

// Moves the range by whole periods, so that it starts within the other one.
void MoveInto(double& low, double& high, double start, double period);

// Whether some of the cell lies in the face: of a face on the same surface an area, of an edge a length. The context
// keeps what it has found out about the border of each face: that of a saw blade costs much.
bool ReachesInto(const TopoDS_Shape& cell, const Bnd_Box& box, const FaceMark::Origin& origin,
                 const opencascade::handle<IntTools_Context>& context);
Bnd_Box GetBoxAround(const TopoDS_Shape& cell);  // a little larger

// Out of the material, at a place of its surface. Where the face ends there doesn't matter: all its edges would be
// measured for that.
gp_Vec GetNormal(const TopoDS_Face& face, double u, double v);

TopoDS_Shape ShapeOf(const QORCell& cell);
TopoDS_Shape ShapeOf(const QORBody& body);  // null shape when it is empty
TopoDS_Shape Together(const std::vector<TopoDS_Shape>& shapes);

// The kernel cuts the curves of sections and silhouettes at seams and elsewhere. This puts them together again: pieces
// of one source that go on smoothly, and any neighbours that run along one line, circle or ellipse. Each chain in
// order.
struct JoinedEdge {
  TopoDS_Edge edge, source;  // source: the first of its pieces
};
std::vector<JoinedEdge> JoinEdges(
    const TopoDS_Shape& pieces, const std::function<bool(const TopoDS_Shape&, const TopoDS_Shape&)>& haveOneSource =
                                    [](auto&, auto&) { return true; });

// A new body in the container, or null for a shape without cells.
QORBody_var NewBody(const QORGeoFactory_var& target, const TopoDS_Shape& shape, std::vector<FaceMark> marks = {});
QORBody_var NewBody(const QORGeoFactory_var& target, const std::shared_ptr<Topology>& topology);

// A cell of its own, which the container does not hold yet.
QORCell_var NewCell(const QORGeoFactory_var& target, const TopoDS_Shape& shape);

// 1 when both are the same surface. The map takes parameters of the second to the first.
bool IsSame(const Handle(Geom_Surface) & first, const Handle(Geom_Surface) & second, QORMathTransformation2D& map);

// Curves, or edges, that follow each other end to end. One of them with its sense in the chain.
struct Link {
  int index;  // from 0
  bool reversed;
};
// Puts them in chains. Where more than two meet, chains end.
std::vector<std::vector<Link>> ChainUp(const std::vector<std::pair<gp_Pnt, gp_Pnt>>& ends);
// The same for edges: each list is a chain in order.
std::vector<QORListValQORBaseUnknown_var> MakeWires(const QORListValQORBaseUnknown_var& edges);

}  // namespace kernel
