// How cells run. Two surfaces may meet in several curves, and three of them in several points: these turn different
// sides to the faces. A sense says so:
//
//   < >   which way an edge runs, as the youngest pad beside it sees that: it turns when the pad does
//   +.    without such a pad, which way it runs on each of its faces, in the order of their names; . tells nothing
//   +<-   of a corner, the same for each two of its faces: whether their edge starts or ends there, or how it runs
//   []    after that, where no two of the faces are planes: whether their edge starts or ends there
//   ()    the same of an edge in a pad that ends in two corners of one name, which run alike for the rest
//   lr    of a corner of a plane and two bores or bosses: on which side of each axis it lies, seen from outside
#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRep_Tool.hxx>
#include <Geom2d_Curve.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Iterator.hxx>
#include <TopoDS_Vertex.hxx>
#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <map>

#include "host/modeler/landmark.h"
#include "host/modeler/shape.h"
#include "host/runtime/digest.h"

namespace kernel {

namespace {

// Along its mark, or against it.
constexpr char padWays[] = "<>";
char TellInPad(bool isAlong) { return padWays[isAlong ? 0 : 1]; }

constexpr char starts[] = "[(", ends[] = "])";
bool AreTwoEnds(char end, char other) {  // of one edge between namesakes
  const bool areOpposed =
      (std::strchr(starts, end) && std::strchr(ends, other)) || (std::strchr(ends, end) && std::strchr(starts, other));
  return areOpposed && (end == starts[1] || end == ends[1] || other == starts[1] || other == ends[1]);
}

constexpr char axisSides[] = "lr";
bool AreAcrossAxis(char side, char other) {
  return side != other && std::strchr(axisSides, side) && std::strchr(axisSides, other);
}

char TellSign(double way) { return way == 0 ? '.' : way > 0 ? '+' : '-'; }

GeomAbs_SurfaceType GetKind(const TopoDS_Shape& face) {
  return BRepAdaptor_Surface(TopoDS::Face(face), false).GetType();
}
bool IsPlane(const TopoDS_Shape& face) { return GetKind(face) == GeomAbs_Plane; }

}  // namespace

std::string Topology::GetSense(int dimension, int index) {
  const std::string sense = dimension == 1 ? GetSenseOfEdge(index) : dimension == 0 ? GetSenseOfCorner(index) : "";
  return sense.find_first_not_of('.') == std::string::npos ? "" : sense;
}

// What is round looks the same when it is turned over, or made from its other end. A pad with corners doesn't, so it
// decides, but for the two ends of one edge.
bool Topology::AreOpposed(const std::string& sense, const std::string& other) {
  if (!std::ranges::equal(sense.substr(0, other.size()), other.substr(0, sense.size()), std::not_fn(AreTwoEnds)))
    return true;
  bool areOpposed = false;
  for (std::size_t i = 0; i < std::min(sense.size(), other.size()); ++i)
    if (AreAcrossAxis(sense[i], other[i])) return true;
  for (std::size_t i = 0; i < std::min(sense.size(), other.size()); ++i) {
    const bool isInPad = std::strchr(padWays, sense[i]), isOtherInPad = std::strchr(padWays, other[i]);
    if (isInPad && isOtherInPad) return sense[i] != other[i];
    if (!isInPad && !isOtherInPad && sense[i] != '.' && other[i] != '.') areOpposed |= sense[i] != other[i];
  }
  return areOpposed;
}

bool Topology::IsOnFaces(int dimension, const std::string& sense) {
  return dimension == 1 && sense.find_first_of(padWays) == std::string::npos;
}

// It is asked as the sense was written: the pad may have got its corners since.
bool Topology::IsOpposed(int dimension, int index, const std::string& sense) {
  return AreOpposed(sense, IsOnFaces(dimension, sense) ? GetSenseOnFaces(index) : GetSense(dimension, index));
}

// In which cells that lie side by side along an axis or a diagonal are well apart, so that their order can't tip over
// when a dimension changes a little.
QORMathVector Topology::GetMark(const QORMathVector& first, const QORMathVector& second, const QORMathVector& third) {
  return first + 0.41 * second + 0.64 * third;
}

// Out of the material, in the middle of an edge.
static gp_Vec GetNormal(const TopoDS_Face& face, const TopoDS_Edge& edge) {
  double low, high;
  const Handle(Geom2d_Curve) onFace = BRep_Tool::CurveOnSurface(edge, face, low, high);
  if (onFace.IsNull()) return {};
  const gp_Pnt2d middle = onFace->Value((low + high) / 2);
  gp_Pnt point;
  gp_Vec alongU, alongV;
  BRepAdaptor_Surface(face, false).D1(middle.X(), middle.Y(), point, alongU, alongV);
  const gp_Vec normal = alongU.Crossed(alongV);
  return face.Orientation() == TopAbs_REVERSED ? -normal : normal;
}

// The two faces of an edge in the order of their names, and whether it runs forward: as their normals turn from the
// first to the second. So it does also where the one has come to end at the other that ended there. Of faces that
// pass into each other, the first one lies to its left, seen from outside; and so it does of two sides of one profile,
// whose corner may come to point inwards.
bool Topology::GetSides(int edge, TopoDS_Face (&faces)[2], bool& isForward) {
  const TopTools_ListOfShape& both = GetFaces(cells[1](edge));
  if (both.Extent() != 2) return false;
  if (facesToTheLeft_.empty()) {
    facesToTheLeft_.resize(GetCount(1) + 1);
    for (int face = 1; face <= GetCount(2); ++face)
      for (TopExp_Explorer edges(cells[2](face), TopAbs_EDGE); edges.More(); edges.Next())
        if (edges.Current().Orientation() == TopAbs_FORWARD)
          facesToTheLeft_[cells[1].FindIndex(edges.Current())] = face;
  }
  int first = cells[2].FindIndex(both.First()), second = cells[2].FindIndex(both.Last());
  if (GetLabel(2, second) < GetLabel(2, first)) std::swap(first, second);
  if (GetLabel(2, second) == GetLabel(2, first)) return false;
  faces[0] = TopoDS::Face(cells[2](first));
  faces[1] = TopoDS::Face(cells[2](second));
  const TopoDS_Edge shape = TopoDS::Edge(cells[1](edge).Oriented(TopAbs_FORWARD));
  const gp_Vec normals[] = {GetNormal(faces[0], shape), GetNormal(faces[1], shape)};
  const gp_Vec forward = normals[0].Crossed(normals[1]);
  constexpr double smooth = 1e-3;
  isForward = facesToTheLeft_[edge] == first;
  if (QORFaceName(GetLabel(2, first)).profile == QORFaceName(GetLabel(2, second)).profile) return true;
  if (forward.Magnitude() < smooth * normals[0].Magnitude() * normals[1].Magnitude()) return true;
  const BRepAdaptor_Curve curve(shape);
  gp_Pnt point;
  gp_Vec along;
  curve.D1((curve.FirstParameter() + curve.LastParameter()) / 2, point, along);
  isForward = forward.Dot(along) > 0;
  return true;
}

namespace {

std::optional<gp_Ax3> FindAxes(const TopoDS_Face& face) {
  const BRepAdaptor_Surface surface(face, false);
  switch (surface.GetType()) {
    case GeomAbs_Cylinder:
      return surface.Cylinder().Position();
    case GeomAbs_Cone:
      return surface.Cone().Position();
    case GeomAbs_Sphere:
      return surface.Sphere().Position();
    case GeomAbs_Torus:
      return surface.Torus().Position();
    case GeomAbs_SurfaceOfRevolution:
      return gp_Ax3(surface.AxeOfRevolution().Location(), surface.AxeOfRevolution().Direction());
    default:
      return {};
  }
}

// What is round runs along its axis, from where it was begun.
struct Leg {
  QORMathPoint at;
  QORMathVector along;
  int feature;
};

int GetFeature(const FaceMark& mark) { return mark.labels.empty() ? 0 : QORFaceName(mark.labels[0]).feature; }

std::uint32_t GetNumber(const std::vector<int>& features) {
  QORDigest digest;
  for (const int feature : features) digest.Add(static_cast<std::uint64_t>(feature));
  return static_cast<std::uint32_t>(digest.Get() >> 32);
}

// In the order in which they were made. A bore may be drilled from either end: it tells nothing.
std::vector<Leg> ListLegs(const Topology& topology) {
  std::multimap<int, Leg> legs;
  for (int i = 1; i <= topology.GetCount(2); ++i) {
    const FaceMark& mark = topology.marks[i - 1];
    const TopoDS_Face face = TopoDS::Face(topology.cells[2](i));
    const BRepAdaptor_Surface surface(face, false);
    if (surface.GetType() != GeomAbs_Cylinder && surface.GetType() != GeomAbs_Cone) continue;
    const gp_Ax1 axis = FindAxes(face)->Axis();
    const gp_Pnt place = surface.Value(0, 0);
    const gp_Vec away(axis.Location(), place);
    if (GetNormal(face, 0, 0).Dot(away - away.Dot(axis.Direction()) * gp_Vec(axis.Direction())) < 0) continue;
    legs.emplace(mark.age, Leg{Point(axis.Location()), mark.axes.GetColumn(2), GetFeature(mark)});
  }
  std::vector<Leg> all;
  for (const auto& [age, leg] : legs) all.push_back(leg);
  return all;
}

bool IsInLine(const Leg& leg, const Leg& other) {
  return Cross(leg.along, other.along).Norm() < kernelConfusion &&
         Cross(leg.at - other.at, other.along).Norm() < kernelConfusion;
}

}  // namespace

Topology::Frame Topology::FindFrame() const {
  if (frameOfBody) return *frameOfBody;
  const FaceMark* oldest = nullptr;
  for (const FaceMark& mark : marks)
    if (mark.isOfPad && (!oldest || mark.age < oldest->age)) oldest = &mark;
  if (oldest) return {oldest->axes, GetHand(oldest->axes), GetNumber({GetFeature(*oldest)})};
  if (marks.empty()) return {};
  const std::vector<Leg> legs = ListLegs(*this);
  if (legs.empty()) return {};
  // How the next one leaves the given directions: the way that it runs or, if that tells little, lies. Of two tubes
  // that lean nearly alike, a degree decides which one leans more.
  const QORMathDirection first = legs[0].along;
  auto next = legs.begin();
  const auto findWayOut = [&](const auto& project) -> QORMathVector {
    constexpr double clearly = 0.2, hardly = 0.01;  // of a direction, or in millimetres
    const QORMathVector running = project(next->along), lying = project(next->at - legs[0].at);
    if (running.Norm() > clearly) return running;
    if (lying.Norm() > hardly) return lying;
    return running.Norm() > hardly ? running : QORMathVector();
  };
  QORMathVector across;
  const auto leaveAxis = [&](const QORMathVector& way) { return way - way * first * first; };
  while (across == QORMathVector() && ++next != legs.end()) across = findWayOut(leaveAxis);
  if (next == legs.end()) {  // made from its other end, it looks like its mirror image
    const QORMathVector x(1, 0, 0), y(0, 1, 0), z(0, 0, 1), along = first;
    const auto lie = [&](const QORMathVector& way) { return QORTurnWithAxis(along, -along, way); };
    const bool isFromOther = along * GetMark(x, y, z) < 0;
    return {isFromOther ? QORMath3x3Matrix(lie(x), lie(y), lie(z)) : QORMath3x3Matrix(), 0,
            GetNumber({legs[0].feature})};
  }
  const QORMathDirection second = across;
  const QORMathVector up = Cross(first, second);
  const Leg& last = *next;
  std::vector<int> tellers = {legs[0].feature, last.feature};
  // If it stays in their plane, they look like their mirror image. Then the sides of that are where they were, also
  // once younger features lie beside it.
  const auto leavePlane = [&](const QORMathVector& way) { return way * up * up; };
  QORMathVector out = findWayOut(leavePlane);  // the last one may pass beside the first
  if (out == QORMathVector()) {
    next =
        std::find_if(next, legs.end(), [&](const Leg& leg) { return !IsInLine(leg, legs[0]) && !IsInLine(leg, last); });
    if (next != legs.end()) out = findWayOut(leavePlane);
  }
  const bool isGuessed = out == QORMathVector();
  if (isGuessed)
    out = GetMark({0, 0, 1}, {1, 0, 0}, {0, 1, 0});
  else
    tellers.push_back(next->feature);
  return {{first, second, out * up < 0 ? -up : up}, out * up < 0 ? -1 : 1, GetNumber(tellers), isGuessed};
}

const Topology::Frame& Topology::GetFrame() {
  if (!frame_) frame_ = FindFrame();
  return *frame_;
}
int Topology::GetHandOfPart() { return GetFrame().hand < 0 ? -1 : 1; }
QORMathVector Topology::GetMarkOfPart() {
  const QORMath3x3Matrix& axes = GetFrame().axes;
  return GetMark(axes.GetColumn(0), axes.GetColumn(1), axes.GetColumn(2));
}

Topology::PadMark Topology::FindMarkOfPad(int dimension, int index) {
  const TopoDS_Shape& cell = cells[dimension](index);
  PadMark mark;
  int youngest = -1;
  const auto take = [&](const auto& made) {
    if (!made.isOfPad || made.age <= youngest) return;
    youngest = made.age;
    mark.way = GetMark(made.axes.GetColumn(0), made.axes.GetColumn(1), made.axes.GetColumn(2));
    mark.hand = GetHand(made.axes);
  };
  const auto takeFace = [&](int face) {
    const FaceMark& whole = marks[face - 1];
    if (whole.origins.empty()) return take(whole);
    const std::string& label = dimension == 2 ? whole.labels[0] : GetNamesAt(cell, face)[0];
    for (const FaceMark::Origin& origin : whole.origins)
      if (origin.label == label) return take(origin);
  };
  if (dimension == 2)
    takeFace(index);
  else
    for (const TopoDS_Shape& face : GetFaces(cell)) takeFace(cells[2].FindIndex(face));
  return mark;
}

bool Topology::IsLine(int edge) const {
  return BRepAdaptor_Curve(TopoDS::Edge(cells[1](edge))).GetType() == GeomAbs_Line;
}

// A plane meets a cylinder, a cone, a sphere or the side of a pad in one curve, unless that is a line, and another
// plane in one line.
bool Topology::MayMeetAgain(int edge) {
  int planes = 0, rounds = 0;
  for (const TopoDS_Shape& face : GetFaces(cells[1](edge))) {
    const GeomAbs_SurfaceType kind = GetKind(face);
    planes += kind == GeomAbs_Plane;
    rounds += kind == GeomAbs_Cylinder || kind == GeomAbs_Cone || kind == GeomAbs_Sphere ||
              kind == GeomAbs_SurfaceOfExtrusion;
  }
  return planes != 2 && (planes != 1 || rounds != 1 || IsLine(edge));
}

char Topology::GetSenseInPad(int edge) {
  TopoDS_Face faces[2];
  bool isForward;
  if (!GetSides(edge, faces, isForward) || (IsPlane(faces[0]) && IsPlane(faces[1]))) return 0;
  const PadMark mark = FindMarkOfPad(1, edge);
  if (!mark.hand) return 0;
  QORMathVector way;
  for (const int piece : GetPieces(edge)) {
    const BRepAdaptor_Curve curve(TopoDS::Edge(cells[1](piece)));
    const QORMathVector chord = Point(curve.Value(curve.LastParameter())) - Point(curve.Value(curve.FirstParameter()));
    way += chord * (IsLikeFirst(piece, edge) ? 1 : -1);
  }
  if (way.Norm() < kernelConfusion) return 0;
  // The two lines of a plane on a cone lean to both sides of its axis. Only the way along that tells them apart for
  // certain.
  const bool isFirstFlat = IsPlane(faces[0]);
  const BRepAdaptor_Surface surface(faces[isFirstFlat ? 1 : 0], false);
  const GeomAbs_SurfaceType kind = surface.GetType();
  if (isFirstFlat != IsPlane(faces[1]) && (kind == GeomAbs_Cylinder || kind == GeomAbs_Cone)) {
    const gp_Ax1 axis = kind == GeomAbs_Cone ? surface.Cone().Axis() : surface.Cylinder().Axis();
    const QORMathVector along = Vector(axis.Direction());
    constexpr double rest = 0.1;  // counts where an edge has come to run around the axis
    way = rest * way + way * along * along;
  }
  const double wayInPad = way * mark.way * mark.hand;
  return wayInPad == 0 ? 0 : TellInPad((wayInPad > 0) == isForward);
}

std::string Topology::GetSenseOfEdge(int index) {
  const char inPad = GetSenseInPad(index);
  return inPad ? std::string(1, inPad) : GetSenseOnFaces(index);
}

// The kernel counts along the axis of a round face, and around it, as its outline leads up or down. 1: an axis that
// follows the mark of the part has it so, and so has it in the mirror image. -1: the other way. A part in which nothing
// tells how it lies, such as a feature before it joins its part, has only the way in which that runs itself.
int Topology::GetSenseAlong(const TopoDS_Face& face) {
  const std::optional<gp_Ax3> axes = FindAxes(face);
  if (!axes) return GetHandOfPart();
  const QORMathVector way = GetFrame().hand ? GetMarkOfPart() : marks[cells[2].FindIndex(face) - 1].axes.GetColumn(2);
  return (Vector(axes->Direction()) * way < 0 ? -1 : 1) * GetHandOfPart();
}
int Topology::GetSenseAround(const TopoDS_Face& face) {
  const std::optional<gp_Ax3> axes = FindAxes(face);
  return axes ? GetSenseAlong(face) * GetHandOfPart() * (axes->Direct() ? 1 : -1) : GetHandOfPart();
}

std::string Topology::GetSenseOnFaces(int index) {
  TopoDS_Face faces[2];
  bool isForward;
  if (!GetSides(index, faces, isForward) || !MayMeetAgain(index)) return {};
  const bool isLine = IsLine(index);
  std::string sense;
  for (const TopoDS_Face& face : faces) {
    double way = 0;
    for (const int piece : IsPlane(face) ? std::set<int>() : GetPieces(index)) {
      double low, high;
      const Handle(Geom2d_Curve) onFace = BRep_Tool::CurveOnSurface(TopoDS::Edge(cells[1](piece)), face, low, high);
      if (onFace.IsNull()) continue;
      const gp_Vec2d along(onFace->Value(low), onFace->Value(high));
      way += (isLine ? along.Y() : along.X()) * (IsLikeFirst(piece, index) ? 1 : -1);
    }
    way *= isLine ? GetSenseAlong(face) : GetSenseAround(face);
    constexpr double clear = 0.1;  // millimetres along the surface, or radians around it
    sense += std::abs(way) < clear ? '.' : TellSign(isForward ? way : -way);
  }
  return sense;
}

bool Topology::EndsInNamesakeOf(int edge, int corner) {
  for (const int piece : GetPieces(edge))
    for (TopoDS_Iterator vertices(cells[1](piece)); vertices.More(); vertices.Next())
      if (const int other = cells[0].FindIndex(vertices.Value());
          other != corner && GetLabel(0, other) == GetLabel(0, corner))
        return true;
  return false;
}

// Where two of them cross in a plane, they have four corners there.
std::string Topology::GetSidesOfAxes(int corner) {
  const QORMathPoint place = Point(BRep_Tool::Pnt(TopoDS::Vertex(cells[0](corner))));
  std::map<std::string, TopoDS_Face> rounds;
  QORMathVector outwards;
  for (const TopoDS_Shape& face : GetFaces(cells[0](corner))) {
    if (IsPlane(face))
      outwards = Vector(GetNormal(TopoDS::Face(face), 0, 0));
    else if (GetKind(face) == GeomAbs_Cylinder)
      rounds.emplace(GetLabel(2, cells[2].FindIndex(face)), TopoDS::Face(face));
  }
  if (rounds.size() != 2 || outwards == QORMathVector()) return {};
  std::string sides;
  for (const auto& [name, face] : rounds) {
    const TopoDS_Face& other = rounds.begin()->first == name ? rounds.rbegin()->second : rounds.begin()->second;
    const gp_Ax1 axis = FindAxes(face)->Axis(), otherAxis = FindAxes(other)->Axis();
    const QORMathVector fromAxis = place - Point(axis.Location()), across = Cross(Vector(axis.Direction()), outwards);
    // What stands square to the plane has its sides along the other one.
    const bool isSquare = across.Norm() < kernelConfusion;
    const double side = isSquare ? fromAxis * Vector(otherAxis.Direction()) * GetSenseAlong(other) * GetHandOfPart()
                                 : fromAxis * across * GetSenseAlong(face);
    if (std::abs(side) < kernelConfusion) return {};
    sides += axisSides[side > 0 ? 1 : 0];
  }
  return sides;
}

// Going around a corner, its three faces follow each other in one order or in the other. It shows in whether the edges
// between them, run forward, start or end here. Where a pad tells more, that takes the place of the order: to which
// side the line of two planes leads, or which of its edges with a round face a plane has here.
std::string Topology::GetSenseOfCorner(int index) {
  const TopTools_ListOfShape& around = GetFaces(cells[0](index));
  if (around.Extent() != 3 || std::all_of(around.begin(), around.end(), IsPlane)) return {};
  const bool isBetweenPlanes = std::count_if(around.begin(), around.end(), IsPlane) == 2;
  const PadMark mark = FindMarkOfPad(0, index);
  const int hand = mark.hand ? mark.hand : GetHandOfPart();
  struct Way {
    int end = 0;
    char inPad = 0;
    bool endsInNamesakes = false;
  };
  std::map<std::pair<std::string, std::string>, Way> ways;
  for (const TopoDS_Shape& shape : GetEdges(cells[0](index))) {
    const int edge = cells[1].FindIndex(shape);
    TopoDS_Face faces[2];
    bool isForward;
    if (!edge || !GetSides(edge, faces, isForward)) continue;
    const TopoDS_Edge forward = TopoDS::Edge(shape.Oriented(TopAbs_FORWARD));
    const bool startsHere = TopExp::FirstVertex(forward).IsSame(cells[0](index));
    const bool endsHere = TopExp::LastVertex(forward).IsSame(cells[0](index));
    const int end = int(endsHere) - int(startsHere);
    Way& way = ways[{GetLabel(2, cells[2].FindIndex(faces[0])), GetLabel(2, cells[2].FindIndex(faces[1]))}];
    way.end += (isForward ? end : -end) * hand;
    char inPad = 0;
    if (IsPlane(faces[0]) && IsPlane(faces[1])) {
      const double away = mark.way * Vector(BRepAdaptor_Curve(forward).Line().Direction()) * -end;
      if (away != 0) inPad = TellInPad(away > 0);
    } else if (!isBetweenPlanes) {
      inPad = GetSenseInPad(edge);
      way.endsInNamesakes |= inPad && EndsInNamesakeOf(edge, index);
    }
    if (inPad) way.inPad = inPad;
  }
  std::string sense;
  for (const auto& [names, way] : ways) sense += way.inPad ? way.inPad : TellSign(way.end);
  if (isBetweenPlanes) return sense;
  for (const auto& [names, way] : ways)
    sense += way.end == 0 ? '.' : (way.end > 0 ? ends : starts)[way.endsInNamesakes ? 1 : 0];
  return sense + GetSidesOfAxes(index);
}

}  // namespace kernel
