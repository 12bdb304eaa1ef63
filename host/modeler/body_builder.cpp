#include "host/modeler/body_builder.h"

#include <BRepBuilderAPI_MakeEdge.hxx>
#include <BRepBuilderAPI_MakeFace.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepGProp.hxx>
#include <BRepLib.hxx>
#include <BRepPrimAPI_MakePrism.hxx>
#include <BRepPrimAPI_MakeRevol.hxx>
#include <BRep_Builder.hxx>
#include <BRep_Tool.hxx>
#include <ElCLib.hxx>
#include <GProp_GProps.hxx>
#include <Geom_Circle.hxx>
#include <Geom_Line.hxx>
#include <TopExp.hxx>
#include <TopExp_Explorer.hxx>
#include <TopoDS.hxx>
#include <TopoDS_Solid.hxx>
#include <TopoDS_Vertex.hxx>
#include <cmath>
#include <functional>
#include <map>
#include <optional>
#include <ranges>

#include "host/modeler/cell_name.h"
#include "host/modeler/operate.h"
#include "host/modeler/rims.h"
#include "host/modeler/shape.h"
#include "host/modeler/unite.h"

using kernel::FaceMark;
using kernel::Run;

namespace {

struct Profile {
  std::vector<TopoDS_Edge> edges;  // one for each item; null when that has no length
  std::vector<bool> isFillet;
  QORMathDirection along, out;  // of the first one, and away from what the profile encloses
  TopoDS_Face face;
  bool isBeyondAxis = false;  // of what is turned: on the side where radii are negative
};

constexpr double LineItem = 1, ArcItem = 2, FilletItem = 3, SplineItem = 4, CircleItem = 5;  // as the header says

// Of an item, or of the last cap: that which was given for it, else its place.
int NumberItem(const std::vector<int>& numbers, int item) {
  return item >= 1 && item <= static_cast<int>(numbers.size()) ? numbers[item - 1] : item;
}

// The vertices of a profile. Edges share those that lie at one place, also where it touches itself.
class Corners {
 public:
  TopoDS_Vertex Share(const TopoDS_Vertex& vertex) {
    const gp_Pnt place = BRep_Tool::Pnt(vertex);
    // However a profile is drawn, hardly two of its corners are equally far along this way.
    const gp_XYZ aslant(0.5557, 0.6093, 0.5656);
    const double along = place.XYZ().Dot(aslant);
    for (auto next = known_.lower_bound(along - kernelConfusion);
         next != known_.end() && next->first <= along + kernelConfusion; ++next)
      if (BRep_Tool::Pnt(next->second).Distance(place) <= kernelConfusion) return next->second;
    return known_.emplace(along, vertex)->second;
  }

 private:
  std::multimap<double, TopoDS_Vertex> known_;
};

// Reads the flat list of numbers. False when it bounds nothing.
class ProfileReader {
 public:
  enum Use { Pushed, Turned };
  // Circles and arcs count their angles from the direction. The faces: as Sweep wants them.
  ProfileReader(const QORMathPlane& plane, const QORRawColldouble& numbers, const gp_Dir& startOfTurns,
                const std::vector<int>& faces, Use use = Pushed)
      : plane_(plane), numbers_(numbers), startOfTurns_(startOfTurns), faces_(faces), use_(use) {}

  std::optional<Profile> Read() {
    if (numbers_.Size() == 4 && numbers_[1] == CircleItem) {
      const QORMathPoint centre = plane_.EvalPoint(numbers_[2], numbers_[3]);
      if (!(numbers_[4] >= kernelConfusion)) return {};
      const gp_Ax2 axes(kernel::Pnt(centre), kernel::Dir(plane_.GetNormal()), startOfTurns_);
      AddCurve(new Geom_Circle(axes, numbers_[4]), 0, QOR2PI, false);
      return Finish();
    }
    const std::optional<gp_Pnt> start = NextPoint();
    if (!start) return {};
    last_ = *start;
    while (next_ <= numbers_.Size())
      if (!ReadItem()) return {};
    if (last_.Distance(*start) > kernelConfusion) AddLine(*start);
    return Finish();
  }

 private:
  std::optional<gp_Pnt> NextPoint() {
    if (next_ + 1 > numbers_.Size()) return {};
    next_ += 2;
    return kernel::Pnt(plane_.EvalPoint(numbers_[next_ - 2], numbers_[next_ - 1]));
  }

  int CountPointsOf(double kind) {  // of an item without its start; 0: there is no such kind
    if (kind == LineItem) return 1;
    if (kind == ArcItem || kind == FilletItem) return 2;
    return kind == SplineItem && next_ <= numbers_.Size() ? static_cast<int>(numbers_[next_++]) : 0;
  }

  bool ReadItem() {
    const double kind = numbers_[next_++];
    std::vector<gp_Pnt> points{last_};
    for (int left = CountPointsOf(kind); left > 0; --left) {
      const auto point = NextPoint();
      if (!point) return false;
      points.push_back(*point);
    }
    if (points.size() < 2) return false;
    const auto isHere = [&](const gp_Pnt& point) { return point.Distance(last_) <= kernelConfusion; };
    if (std::ranges::all_of(points, isHere)) return AddNothing();
    if (kind == LineItem) return AddLine(points[1]);
    if (kind != SplineItem) return AddArc(points[1], points[2], kind == FilletItem);
    const Handle(Geom_Curve) spline = kernel::Interpolate(points, false);
    return !spline.IsNull() && AddCurve(spline, spline->FirstParameter(), spline->LastParameter(), false);
  }

  // For a step that has become level, or a corner that is no longer rounded.
  bool AddNothing() {
    profile_.edges.emplace_back();
    profile_.isFillet.push_back(false);
    return true;
  }

  // Pieces of one face share their line, as if a later feature had parted it.
  bool AddLine(const gp_Pnt& end) {
    Handle(Geom_Line)& line = lines_[NumberItem(faces_, static_cast<int>(profile_.edges.size()) + 1)];
    if (!line.IsNull() && line->Lin().Distance(last_) <= kernelConfusion &&
        line->Lin().Distance(end) <= kernelConfusion) {
      const double low = ElCLib::Parameter(line->Lin(), last_), high = ElCLib::Parameter(line->Lin(), end);
      if (low < high) return AddCurve(line, low, high, false);
    }
    line = new Geom_Line(last_, gp_Dir(gp_Vec(last_, end)));
    return AddCurve(line, 0, last_.Distance(end), false);
  }

  // From the axis of what is turned: negative on its other side.
  double GetRadius(const gp_Pnt& point) const {
    double across = 0, along = 0;
    plane_.Project(kernel::Point(point), across, along);
    return across;
  }

  // The kernel finds how a ball crosses a cone about its axis only where its centre lies there to the last digit.
  gp_Pnt MoveOntoAxis(const gp_Pnt& centre) const {
    constexpr double rounding = 1e-10;
    double across = 0, along = 0;
    plane_.Project(kernel::Point(centre), across, along);
    return std::abs(across) > rounding ? centre : kernel::Pnt(plane_.EvalPoint(0, along));
  }

  bool AddArc(const gp_Pnt& middle, const gp_Pnt& end, bool isFillet) {
    const gp_Vec a(last_, middle), b(last_, end), normal = a.Crossed(b);
    if (normal.Magnitude() <= kernelConfusion * b.Magnitude()) {  // it has become straight, or ends where it starts
      const double along = a.Dot(b);
      return along > 0 && along < b.SquareMagnitude() && AddLine(end);
    }
    const gp_Pnt centre = MoveOntoAxis(last_.Translated(kernel::ToCentre(a, b)));
    const gp_Ax2 axes(centre, gp_Dir(normal), startOfTurns_);
    const Handle(Geom_Circle) circle = new Geom_Circle(axes, centre.Distance(last_));
    const auto angleOf = [&](const gp_Pnt& point) {
      const gp_Vec there(centre, point);
      return std::atan2(there.Dot(axes.YDirection()), there.Dot(axes.XDirection()));
    };
    const QORCrvLimits turn = kernel::Turn(angleOf(last_), angleOf(end));
    return AddCurve(circle, turn.low.value, turn.high.value, isFillet);
  }

  bool AddCurve(const Handle(Geom_Curve) & curve, double low, double high, bool isFillet) {
    BRepBuilderAPI_MakeEdge edge(curve, low, high);
    if (!edge.IsDone()) return false;
    profile_.edges.push_back(edge.Edge());
    profile_.isFillet.push_back(isFillet);
    for (int third = 0; third < 3; ++third)
      corners_.push_back(kernel::Point(curve->Value(low + third * (high - low) / 3)));
    last_ = curve->Value(high);
    return true;
  }

  // The axis of a face that is turned points as its line or arc runs. So that it is the same whichever way round the
  // profile was drawn, that runs along the axis on the outside.
  void RunAlongAxis(const QORMathVector& turn) {
    double side = 0;
    for (const QORMathPoint& corner : corners_) side += GetRadius(kernel::Pnt(corner));
    profile_.isBeyondAxis = side < 0;
    if (turn * plane_.GetNormal() * side >= 0) return;
    std::map<const Geom_Curve*, Handle(Geom_Curve)> reversed;  // pieces of one face share theirs
    for (TopoDS_Edge& edge : profile_.edges) {
      if (edge.IsNull()) continue;
      double low = 0, high = 0;
      const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge, low, high);
      Handle(Geom_Curve)& back = reversed[curve.get()];
      if (back.IsNull()) back = curve->Reversed();
      edge = BRepBuilderAPI_MakeEdge(back, curve->ReversedParameter(high), curve->ReversedParameter(low)).Edge();
    }
  }

  std::optional<Profile> Finish() {
    if (corners_.empty()) return {};
    QORMathVector turn;
    for (std::size_t i = 1; i < corners_.size(); ++i)
      turn += Cross(corners_[i - 1] - corners_[0], corners_[i] - corners_[0]);
    if (use_ == Turned) RunAlongAxis(turn);
    // The kernel's own maker looks for the place of each corner among all others.
    BRep_Builder builder;
    TopoDS_Wire wire;
    builder.MakeWire(wire);
    Corners corners;
    for (TopoDS_Edge& edge : profile_.edges) {
      if (edge.IsNull()) continue;
      const TopoDS_Edge loose = std::exchange(edge, TopoDS::Edge(edge.EmptyCopied()));
      builder.Add(edge, corners.Share(TopExp::FirstVertex(loose)).Oriented(TopAbs_FORWARD));
      builder.Add(edge, corners.Share(TopExp::LastVertex(loose)).Oriented(TopAbs_REVERSED));
      builder.Add(wire, edge);
    }
    wire.Closed(true);
    BRepBuilderAPI_MakeFace face(gp_Pln(kernel::Ax3(plane_)), wire);
    if (!face.IsDone()) return {};
    GProp_GProps area;
    BRepGProp::SurfaceProperties(face.Face(), area);
    if (std::abs(area.Mass()) < kernelConfusion) return {};
    const auto [item, runsBack] = QORBodyBuilder::FindFirstSide(faces_);
    const auto before = profile_.edges | std::views::take(item);
    const std::size_t start = 3 * std::ranges::count(before, false, &TopoDS_Edge::IsNull) % corners_.size();
    const QORMathVector along = corners_[start + 1] - corners_[start];
    profile_.along = runsBack ? -along : along;
    profile_.out = Cross(along, turn);
    profile_.face = face.Face();
    return profile_;
  }

  const QORMathPlane& plane_;
  const QORRawColldouble& numbers_;
  const gp_Dir startOfTurns_;
  const std::vector<int>& faces_;
  const Use use_;
  std::map<int, Handle(Geom_Line)> lines_;  // by the numbers of their faces
  int next_ = 1;
  gp_Pnt last_;
  std::vector<QORMathPoint> corners_;  // of a polygon that runs as the profile does
  Profile profile_;
};

// A body from a swept profile, its faces labelled by the items that they come from. (The sweep knows them; what the
// kernel's maker says was generated leaves out the planes of a full turn.) Axes: as QORFace has them.
template <class Maker, class KernelSweep>
QORBody_var Sweep(const QORGeoFactory_var& target, const Profile& profile, const QORMath3x3Matrix& axes, Maker& maker,
                  KernelSweep sweep, const std::string& label, const std::vector<int>& numbers) {
  const TopoDS_Shape shape = maker.Shape();
  if (shape.IsNull() || shape.ShapeType() != TopAbs_SOLID) return nullptr;
  TopoDS_Solid solid = TopoDS::Solid(shape);
  BRepLib::OrientClosedSolid(solid);

  TopTools_IndexedMapOfShape faces;
  TopExp::MapShapes(solid, TopAbs_FACE, faces);
  std::vector<FaceMark> marks(faces.Extent());
  const int sides = static_cast<int>(profile.edges.size());
  const bool isPad = std::is_same_v<Maker, BRepPrimAPI_MakePrism> && sides > 1;
  const auto mark = [&](const TopoDS_Shape& face, int item, bool isFillet) {
    const int number = NumberItem(numbers, item);
    if (const int index = faces.FindIndex(face))
      marks[index - 1] = {{QORFaceName(label, number).Write()}, isFillet, axes, isPad, number};
  };
  mark(sweep.FirstShape(), 0, false);
  mark(sweep.LastShape(), sides + 1, false);
  for (int i = 0; i < sides; ++i)
    if (!profile.edges[i].IsNull()) mark(sweep.Shape(profile.edges[i]), i + 1, profile.isFillet[i]);
  return kernel::NewBody(target, solid, marks);
}

// What became of a face: the piece goes by its names. One that was merged before goes on only as those of its faces
// that lie in the piece.
void Trace(const FaceMark& from, const TopoDS_Face& face, const TopoDS_Face& piece, int ageOfBody, FaceMark& to) {
  to.isFillet |= from.isFillet;
  const std::size_t known = to.origins.size();
  const Bnd_Box box = from.origins.empty() || piece.IsSame(face) ? Bnd_Box() : kernel::GetBoxAround(piece);
  const auto add = [&](const FaceMark::Origin& origin) {
    to.origins.push_back(origin);
    to.origins.back().age += ageOfBody;
  };
  const Handle(IntTools_Context) context = new IntTools_Context;
  for (const FaceMark::Origin& origin : from.origins)
    if (piece.IsSame(face) || kernel::ReachesInto(piece, box, origin, context)) add(origin);
  if (to.origins.size() == known)
    for (const std::string& label : from.labels) add({label, from.age, from.axes, from.isOfPad, face});
}

void NameAfterOrigins(FaceMark& mark) {
  for (const FaceMark::Origin& origin : mark.origins)
    if (std::find(mark.labels.begin(), mark.labels.end(), origin.label) == mark.labels.end())
      mark.labels.push_back(origin.label);
  if (!mark.origins.empty()) {
    mark.age = mark.origins[0].age;
    mark.axes = mark.origins[0].axes;
    mark.isOfPad = mark.origins[0].isOfPad;
  }
  if (mark.labels.size() < 2) mark.origins.clear();
  for (FaceMark::Origin& origin : mark.origins)
    if (origin.box.IsVoid()) origin.box = kernel::GetBoxAround(origin.face);
}

}  // namespace

// The same for all pads along one axis, whichever way they grow: only then can the kernel unite their round faces.
static gp_Dir GetStartOfTurns(const QORMathPlane& plane) {
  const QORMathDirection axis = plane.GetNormal();
  const QORMathVector across = std::abs(axis.x) < 0.9 ? QORMathVector(1, 0, 0) : QORMathVector(0, 1, 0);
  return kernel::Vec(across - across * axis * axis);
}

QORBody_var QORBodyBuilder::MakePad(const QORGeoFactory_var& target, const QORMathPlane& plane,
                                    const QORRawColldouble& profile, double height, const std::string& label,
                                    const std::vector<int>& numbers) {
  return Run("MakePad", [&]() -> QORBody_var {
    if (!QORModelerLife::IsOpen(target) || !(std::abs(height) >= kernelConfusion)) return nullptr;
    const auto read = ProfileReader(plane, profile, GetStartOfTurns(plane), numbers).Read();
    if (!read) return nullptr;
    const QORMathVector up = height > 0 ? plane.GetNormal() : -plane.GetNormal();
    BRepPrimAPI_MakePrism prism(read->face, kernel::Vec(up) * std::abs(height));
    return Sweep(target, *read, {read->along, read->out, up}, prism, prism.Prism(), label, numbers);
  });
}

QORBodyBuilder::FirstSide QORBodyBuilder::FindFirstSide(const std::vector<int>& numbers) {
  std::map<int, int> items;  // of the sides that it was made with: younger ones have higher numbers than the last cap
  const int count = static_cast<int>(numbers.size()) - 1;
  for (int i = 0; i < count; ++i)
    if (numbers[i] < numbers.back()) items.emplace(numbers[i], i);
  FirstSide first{items.contains(1) ? items[1] : 0, false};
  if (items.size() < 3) return first;
  const auto lowest = items.begin(), second = std::next(lowest), third = std::next(second);
  const auto countFromLowest = [&](const auto& side) { return (side->second - lowest->second + count) % count; };
  first.runsBack = countFromLowest(third) < countFromLowest(second);
  return first;
}

int QORBodyBuilder::CountSides(const QORRawColldouble& profile) {
  return Run("CountSides", [&] {
    const auto read = ProfileReader(QORMathPlane(), profile, gp::DX(), {}).Read();
    return read ? static_cast<int>(read->edges.size()) : 0;
  });
}

QORBody_var QORBodyBuilder::MakeShaft(const QORGeoFactory_var& target, const QORMathPlane& plane,
                                      const QORRawColldouble& profile, double radians, const std::string& label,
                                      const std::vector<int>& numbers) {
  return Run("MakeShaft", [&]() -> QORBody_var {
    if (!QORModelerLife::IsOpen(target) || !(std::abs(radians) >= kernelConfusion)) return nullptr;
    QORMathDirection u, v;
    plane.GetDirections(u, v);
    // Only square to the axis does an arc start so that it makes a torus, or a sphere.
    const auto readIn = [&](const QORMathPlane& drawn) {
      return ProfileReader(drawn, profile, kernel::Dir(u), numbers, ProfileReader::Turned).Read();
    };
    auto read = readIn(plane);
    // Whichever half of it was drawn, a whole turn starts on the same side: its rims have their ends there.
    if (read && read->isBeyondAxis && std::abs(radians) > QOR2PI - kernelConfusion)
      read = readIn({plane.GetOrigin(), -u, v});
    if (!read) return nullptr;
    const gp_Ax1 axis(kernel::Pnt(plane.GetOrigin()), kernel::Dir(v));
    BRepPrimAPI_MakeRevol turn(read->face, axis, std::clamp(radians, -QOR2PI, QOR2PI));
    const QORMathVector up = radians > 0 ? Cross(v, u) : Cross(u, v);
    // Its third direction runs along the axis, as that of a pad does, wherever the profile begins.
    return Sweep(target, *read, {Cross(v, up), up, v}, turn, turn.Revol(), label, numbers);
  });
}

QORBody_var QORBodyBuilder::MakeBox(const QORGeoFactory_var& target, const QORMathPoint& corner, double dx, double dy,
                                    double dz, const std::string& label) {
  const QORMathPlane base(corner, QORMathVector(1, 0, 0), QORMathVector(0, 1, 0));
  return MakePad(target, base, {0, 0, 1, dx, 0, 1, dx, dy, 1, 0, dy, 1, 0, 0}, dz, label);
}

QORBody_var QORBodyBuilder::MakeCylinder(const QORGeoFactory_var& target, const QORMathAxis& axis, double radius,
                                         double height, const std::string& label) {
  const QORMathPlane base(axis.GetOrigin(), axis.GetFirstDirection(), axis.GetSecondDirection());
  const double sense = base.GetNormal() * axis.GetThirdDirection() < 0 ? -1 : 1;
  return MakePad(target, base, {5, 0, 0, radius}, sense * height, label);
}

QORBody_var QORBodyBuilder::Combine(const QORGeoFactory_var& target, const QORBody_var& base, const QORBody_var& tool,
                                    int remove) {
  return Combine(target, base, std::vector{tool}, remove);
}

QORBody_var QORBodyBuilder::Combine(const QORGeoFactory_var& target, const QORBody_var& base,
                                    const std::vector<QORBody_var>& tools, int remove) {
  return Run("Combine", [&]() -> QORBody_var {
    if (!QORModelerLife::IsOpen(target) || !base || tools.empty()) return nullptr;
    std::vector<QORBody_var> bodies{base};
    bodies.insert(bodies.end(), tools.begin(), tools.end());
    TopTools_ListOfShape baseShapes, toolShapes;
    for (const QORBody_var& body : bodies) {
      const TopoDS_Shape shape = body ? kernel::ShapeOf(*body) : TopoDS_Shape();
      if (shape.IsNull()) return nullptr;
      (baseShapes.IsEmpty() ? baseShapes : toolShapes).Append(shape);
    }
    BRepTools_History history;
    TopoDS_Shape shape = kernel::Operate(baseShapes, toolShapes, remove != 0, history);
    if (shape.IsNull()) return nullptr;
    shape = kernel::Unite(shape, history);
    TopExp_Explorer solids(shape, TopAbs_SOLID);
    if (!solids.More()) return nullptr;
    const TopoDS_Shape only = solids.Current();
    solids.Next();
    if (!solids.More()) shape = only;
    kernel::FindRims(shape);

    const auto result = kernel::Topology::Make(shape, {}, QORModelerLife::GetHome(target));
    result->marks.resize(result->GetCount(2));
    int youngest = -1;
    for (const QORBody_var& body : bodies) {
      const auto& topology = body->GetTopology();
      if (!topology || topology->marks.empty()) continue;
      const int ageOfBody = youngest + 1;
      for (int dimension = 0; dimension <= 2; ++dimension)
        for (int i = 1; i <= topology->GetCount(dimension); ++i) {
          const TopoDS_Shape& cell = topology->cells[dimension](i);
          std::vector<int> pieces;
          for (const TopoDS_Shape& piece : history.Modified(cell))
            if (const int index = result->GetIndex(piece)) pieces.push_back(index);
          if (pieces.empty() && history.Modified(cell).IsEmpty() && !history.IsRemoved(cell))
            if (const int index = result->GetIndex(cell)) pieces.push_back(index);
          for (const int piece : pieces) {
            result->Inherit(dimension, piece, topology->GetLabel(dimension, i), topology->GetKey(dimension, i),
                            pieces.size() == 1);
            if (dimension == 2)
              Trace(topology->marks[i - 1], TopoDS::Face(cell), TopoDS::Face(result->cells[2](piece)), ageOfBody,
                    result->marks[piece - 1]);
          }
        }
      for (const FaceMark& mark : topology->marks) youngest = std::max(youngest, ageOfBody + mark.age);
    }
    for (FaceMark& mark : result->marks) NameAfterOrigins(mark);
    return kernel::NewBody(target, result);
  });
}

QOREdge_var QORBodyBuilder::MakeEdge(const QORGeoFactory_var& target, const QORCurve_var& curve) {
  return Run("MakeEdge", [&]() -> QOREdge_var {
    if (!QORModelerLife::IsOpen(target) || !curve) return nullptr;
    const QORCrvLimits limits = curve->GetLimits();
    BRepBuilderAPI_MakeEdge edge(curve->GetKernel()->GetSpace(), limits.low.value, limits.high.value);
    if (!edge.IsDone()) return nullptr;
    return QORModelerLife::Keep(target, kernel::NewCell(target, edge.Edge()));
  });
}

QORVertex_var QORBodyBuilder::MakeVertex(const QORGeoFactory_var& target, const QORMathPoint& point) {
  return Run("MakeVertex", [&]() -> QORVertex_var {
    if (!QORModelerLife::IsOpen(target)) return nullptr;
    return QORModelerLife::Keep(target,
                                kernel::NewCell(target, BRepBuilderAPI_MakeVertex(kernel::Pnt(point)).Vertex()));
  });
}
