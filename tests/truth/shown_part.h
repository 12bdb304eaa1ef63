// Where a part is seen in a view, and which of its faces the lines there come from.
#pragma once

#include <array>
#include <optional>

#include "tests/truth/part_model.h"

struct View {
  struct Cut {
    Point2 from, to;  // y away from the reader
  };

  // On which it shows things: its plane, or each of its cuts, unfolded into the plane of the first one.
  std::vector<Frame> ListFrames() const {
    if (cuts.empty()) return {frame};
    std::vector<Frame> frames;
    for (const auto& [from, to] : cuts) {
      const Vector along = QORMathDirection((to.x - from.x) * frame.u - (to.y - from.y) * frame.n);
      frames.emplace_back(frame.origin + from.x * frame.u - from.y * frame.n - from.x * along, along, frame.v);
    }
    return frames;
  }
  // Whether the cut reaches there.
  bool Shows(std::size_t index, double x) const {
    if (cuts.empty()) return true;
    const auto& [from, to] = cuts[index];
    return (index == 0 || x > from.x) && (index + 1 == cuts.size() || x < from.x + from.DistanceTo(to));
  }

  Frame frame;
  std::vector<Cut> cuts = {};
};

// A line or circle of a view, as somebody sees it who clicks there.
struct Seen {
  bool IsRound() const { return radius > 0; }
  // Whether an arc reaches to where a line in that direction touches its circle, on the side of the pick.
  bool HasSideAlong(const Vector2& line) const {
    const Vector2 across = radius * Vector2(-line.y, line.x), chord = end - start;
    const Point2 side = centre + ((pick - centre) * across > 0 ? 1 : -1) * across;
    return chord.Norm() < 1e-6 || Cross(chord, side - start) * Cross(chord, pick - start) > 1e-6;
  }

  Point2 start, end, pick;
  Point2 centre = {};
  double radius = 0;
};

// In space: a straight line, or a circle about its axis.
struct Curve {
  Point at;
  Vector along;
  double radius = 0;
  Vector normal = {}, other = {};  // of the faces that meet there
  Vector side = {};                // of a line on a round face: where it lies, from the axis
};

// What a line of a view may stand for.
struct Mark {
  enum Kind {
    Trace,    // a flat face, seen from its edge
    Edge,     // between two faces
    Section,  // a face that is cut
    Outline,  // of a round face
    Axis,
    Ring,  // where a round face meets a flat one
    RingOfSection,
    Corner,   // of a turned profile
    FlatRing  // a ring, seen from its edge
  };
  Kind kind;
  FaceId a, b = {};
  std::size_t frame = 0;
  Vector arm = {};  // the way of the line, in the axes of the feature
  Vector armInSpace = {};
  Carried side = {};  // which one it is where there are two
  FaceId wall = {};   // of an edge: the face that was seen edge-on there, and shows the same line without it

  void PointTo(const Part& part, const Vector& way) {
    arm = part.GetFeature(a).frame.ToLocal(way);
    armInSpace = way;
  }
};

class ShownPart {
 public:
  ShownPart(const Part& part, const View& view) : part_(part), view_(view), frames_(view.ListFrames()) {}

  const Part& GetPart() const { return part_; }
  const Frame& GetFrame(const Mark& mark) const { return frames_[mark.frame]; }

  // Where it is now. Nothing: it is gone, or can't be told.
  std::optional<Curve> Find(const Mark& mark) const {
    const Face* const face = part_.Find(mark.a);
    if (!face) return {};
    const std::vector<Curve> found = List(mark.kind, *face, part_.Find(mark.b), GetFrame(mark));
    if (found.empty()) return {};
    if (found.size() == 1) return found[0];
    const Vector side = part_.Find(mark.side);
    const double first = found[0].side * side, second = found[1].side * side;
    // An outline that has turned far away from its side may be either by now.
    if (std::abs(first - second) < (mark.kind == Mark::Outline ? 1 : 0.02)) return {};
    return found[first < second];
  }

  // From the axis of a cylinder to its outline, or to the line in which it is cut. Nothing: it isn't there.
  std::optional<double> FindHalfWidth(const Mark& axis) const {
    const Face& round = *part_.Find(axis.a);
    const Frame& frame = GetFrame(axis);
    if (view_.cuts.empty() || AreParallel(round.axis, frame.n)) return round.radius;
    const std::vector<Curve> sides = List(Mark::Section, round, nullptr, frame);
    if (sides.size() != 2) return {};
    return sides[0].at.DistanceTo(sides[1].at) / 2;
  }

  // Where an edge is gone, the wall that was seen edge-on there takes its place.
  void KeepWall(Mark& mark) const {
    if (mark.kind != Mark::Edge) return;
    if (Find(mark)) {
      mark.wall = IsWall(mark, mark.a) ? mark.a : IsWall(mark, mark.b) ? mark.b : FaceId();
    } else if (IsWall(mark, mark.wall)) {
      const Vector arm = mark.armInSpace;
      mark = {Mark::Trace, mark.wall, {}, mark.frame};
      mark.PointTo(part_, arm);
    }
  }

  // It is there, but nothing tells any more which of the lines it is.
  bool IsUnclear(const Mark& mark) const {
    const Face *const a = part_.Find(mark.a), *const b = part_.Find(mark.b);
    // Cut aslant, a cone shows an ellipse whose middle lies beside the axis.
    if (mark.kind == Mark::Axis && a && a->kind == Face::Cone && a->slope != 0) {
      const Vector& eye = GetFrame(mark).n;
      const bool isCutAslant = !view_.cuts.empty() && std::abs(a->axis * eye) > small && !AreParallel(a->axis, eye);
      if (isCutAslant || (b && b->kind == Face::Flat && !AreParallel(a->axis, b->axis))) return true;
    }
    if (Find(mark)) return false;
    return mark.kind == Mark::FlatRing ? b != nullptr : a && !List(mark.kind, *a, b, GetFrame(mark)).empty();
  }

  // The faces are there, and may meet in another curve.
  bool IsBent(const Mark& mark) const {
    return !Find(mark) && !IsUnclear(mark) && part_.Find(mark.a) && (!mark.b.feature || part_.Find(mark.b));
  }
  bool IsGone(const Mark& mark) const {
    if (Find(mark) || IsUnclear(mark)) return false;
    const bool isRound = mark.kind == Mark::Ring || mark.kind == Mark::RingOfSection || mark.kind == Mark::Corner;
    // A cone that is cut beside its axis hardly shows it, nor does a bent edge whose plane is seen edge-on.
    const bool looksStraight =
        mark.kind == Mark::Section || (mark.kind == Mark::Edge && (IsWall(mark, mark.a) || IsWall(mark, mark.b)));
    return !(isRound || looksStraight) || !IsBent(mark);
  }

  // All that the line may stand for.
  std::vector<Mark> Explain(const Seen& seen) const {
    std::vector<Mark> marks;
    const bool isCut = !view_.cuts.empty();
    for (std::size_t frame = 0; frame < frames_.size(); ++frame) {
      if (!view_.Shows(frame, seen.pick.x)) continue;
      const auto consider = [&](Mark::Kind kind, const Face& a, const Face* b = nullptr) {
        for (const Curve& curve : List(kind, a, b, frames_[frame])) {
          Mark mark{kind, a.id, b ? b->id : FaceId(), frame};
          if (!IsSeenAs(seen, mark, curve) && !IsEndedBy(seen, mark, curve)) continue;
          const bool isBackwards = frames_[frame].See(curve.along) * (seen.end - seen.start) < 0;
          mark.PointTo(part_, isBackwards ? -curve.along : curve.along);
          if (curve.side == Vector()) {
            marks.push_back(mark);
            continue;
          }
          for (const int with : {a.id.feature, Part::GetComponent(a.id), Carried::InSpace}) {
            if (with == Carried::InSpace && !part_.IsAssembly()) continue;  // the component stays there
            mark.side = part_.Hold(with, curve.side);
            marks.push_back(mark);
          }
        }
      };
      for (const Face& a : part_.GetFaces()) {
        if (seen.IsRound()) {
          consider(isCut ? Mark::RingOfSection : Mark::Corner, a);
        } else {
          consider(Mark::Trace, a);
          consider(isCut ? Mark::Section : Mark::Outline, a);
        }
        for (const Face& b : part_.GetFaces()) {
          if (isCut || !Part::AreTogether(a.id, b.id)) continue;
          if (seen.IsRound()) {
            consider(Mark::Ring, a, &b);
          } else {
            // Where its features turn apart, it may go along with either.
            if (&b > &a || a.id.feature != b.id.feature) consider(Mark::Edge, a, &b);
            consider(Mark::FlatRing, a, &b);
          }
        }
      }
    }
    return marks;
  }

  // Where along the line it is seen there.
  double Locate(const Mark& mark, const Curve& line, const Point2& place) const {
    const Vector2 along = GetFrame(mark).See(line.along);
    return (place - GetFrame(mark).See(line.at)) * along / along.SquareNorm();
  }
  // From where to where along the line the part has it.
  std::vector<std::pair<double, double>> ListPieces(const Mark& mark, const Curve& line) const {
    constexpr double step = 0.23, beside = 1e-4;
    std::vector<double> places;
    for (double t = -reach; t < reach; t += step) places.push_back(t);
    // Two holes may leave less than a step between them.
    for (const Face& face : part_.GetFaces())
      for (const double t : ListCrossings(line, face)) places.insert(places.end(), {t - beside, t + beside});
    std::ranges::sort(places);
    std::vector<std::pair<double, double>> pieces;
    bool isOn = false;
    for (std::size_t i = 1; i < places.size(); ++i) {
      if (Has(mark, line, places[i]) == isOn) continue;
      double low = places[i - 1], high = places[i];
      while (high - low > 1e-8) {
        const double middle = (low + high) / 2;
        (Has(mark, line, middle) == isOn ? low : high) = middle;
      }
      if (!isOn) pieces.emplace_back(low, low);
      pieces.back().second = low;
      isOn = !isOn;
    }
    return pieces;
  }
  // Whether it is the section that steps there.
  bool EndsAtStep(const Mark& mark, const Curve& line, double t) const {
    constexpr double beside = 1e-4;
    const double x = GetFrame(mark).See(line.at + t * line.along).x;
    return view_.Shows(mark.frame, x - beside) != view_.Shows(mark.frame, x + beside);
  }
  // The faces in which the line ends there, and doesn't run along. An empty one: the section steps.
  std::vector<FaceId> ListEnds(const Mark& mark, const Curve& line, double t) const {
    std::vector<FaceId> found;
    for (const Face& each : part_.GetFaces())
      if (each.id != mark.a && each.id != mark.b && Part::AreTogether(each.id, mark.a) &&
          each.Contains(line.at + t * line.along) && !each.Contains(line.at + (t + 1) * line.along))
        found.push_back(each.id);
    if (found.empty()) found.emplace_back();
    return found;
  }

 private:
  // Whether the face is seen edge-on where the mark is.
  bool IsWall(const Mark& mark, const FaceId& id) const {
    const Face* const face = part_.Find(id);
    return face && !List(Mark::Trace, *face, nullptr, GetFrame(mark)).empty();
  }

  static constexpr double small = 1e-7;
  static constexpr double reach = 250;  // of any part
  static constexpr double near = 1e-7;  // beside a face, in millimetres
  static bool IsSmooth(const Vector& normal, const Vector& other) { return 1 - std::pow(normal * other, 2) < 1e-6; }
  static bool AreParallel(const Vector& a, const Vector& b) { return std::abs(std::abs(a * b) - 1) < small; }

  // Where the face is seen as such, or both are.
  std::vector<Curve> List(Mark::Kind kind, const Face& a, const Face* b, const Frame& frame) const {
    const Vector& eye = frame.n;
    const Face cut{Face::Flat, frame.origin, eye};
    const bool isRound = a.kind == Face::Cone;
    switch (kind) {
      case Mark::Trace:
        if (a.kind != Face::Flat || std::abs(a.axis * eye) > small) return {};
        return {{a.at, Cross(a.axis, eye), 0, a.axis}};
      case Mark::Edge:
        return b ? Meet(a, *b) : std::vector<Curve>();
      case Mark::Section:
        return Meet(a, cut);
      case Mark::Outline: {
        const Vector across = eye - (eye * a.axis) * a.axis;
        if (!isRound || across.Norm() < small) return {};
        std::vector<Curve> found = ListGenerators(a, across, a.slope * (a.axis * eye) / across.Norm());
        // Left or right of the axis, as it is seen. The outlines of a steep cone lie both on its far side.
        for (Curve& each : found) {
          const Vector left = Cross(across, a.axis);
          each.side = QORMathDirection(each.side * left > 0 ? left : -left);
        }
        return found;
      }
      case Mark::Axis:
        return isRound ? std::vector<Curve>{{a.at, a.axis}} : std::vector<Curve>();
      case Mark::Ring:
        return b ? MeetAround(a, *b) : std::vector<Curve>();
      case Mark::RingOfSection:
        return MeetAround(a, cut);
      case Mark::FlatRing:
        return b && isRound && AreParallel(a.axis, b->axis) ? List(Mark::Trace, *b, nullptr, frame)
                                                            : std::vector<Curve>();
      case Mark::Corner: {
        const Feature& turned = part_.GetFeature(a.id);
        if (turned.kind != Feature::Shaft) return {};
        const Point2 corner = turned.items[a.id.place].from;
        if (corner.x < small) return {};
        return {{turned.frame.origin + corner.y * a.axis, a.axis, corner.x}};
      }
    }
    return {};
  }
  // The straight lines on a cone whose distance from its axis makes that angle with the vector across it.
  static std::vector<Curve> ListGenerators(const Face& cone, const Vector& across, double cosine) {
    if (std::abs(cosine) > 1 + small) return {};
    const double sine = std::sqrt(std::max(1 - cosine * cosine, 0.0));
    const Vector x = QORMathDirection(across), y = Cross(cone.axis, x);
    std::vector<Curve> found;
    for (const int sign : {1, -1}) {
      if (sign < 0 && sine < 1e-6) break;  // the face touches it there
      const Vector side = cosine * x + sign * sine * y;
      found.push_back({cone.at + cone.radius * side,
                       QORMathDirection(cone.axis + cone.slope * side),
                       0,
                       QORMathDirection(side - cone.slope * cone.axis),
                       {},
                       side});
    }
    return found;
  }
  // Of a straight line with a flat face or a cone.
  static std::vector<double> ListCrossings(const Curve& line, const Face& face) {
    const Vector from = line.at - face.at;
    const double z = from * face.axis, rise = line.along * face.axis;
    if (face.kind == Face::Flat) return std::abs(rise) < small ? std::vector<double>() : std::vector{-z / rise};
    if (face.kind == Face::Torus) return {};
    const Vector out = from - z * face.axis, way = line.along - rise * face.axis;
    const double radius = face.radius + face.slope * z, widening = face.slope * rise;
    const double a = way * way - widening * widening, b = out * way - radius * widening,
                 c = out * out - radius * radius, square = b * b - a * c;
    if (std::abs(a) < small || square < 0) return {};
    return {(-b - std::sqrt(square)) / a, (-b + std::sqrt(square)) / a};
  }
  // In straight lines.
  static std::vector<Curve> Meet(const Face& a, const Face& b) {
    if (a.kind == Face::Flat && b.kind == Face::Cone) return Meet(b, a);
    if (a.kind == Face::Torus || b.kind != Face::Flat) return {};
    const double cosine = a.axis * b.axis, away = (b.at - a.at) * b.axis;
    const Vector across = b.axis - cosine * a.axis;
    const double width = across.Norm();
    if (width < (a.kind == Face::Flat ? 1e-6 : small)) return {};
    if (a.kind == Face::Flat)
      return {{a.at + away / (width * width) * across, QORMathDirection(Cross(a.axis, b.axis)), 0, a.axis, b.axis}};
    const bool isCylinder = std::abs(a.slope) < small;
    const double share = isCylinder ? away / a.radius / width : -cosine / a.slope / width;
    if (isCylinder ? std::abs(cosine) > small : std::abs(away - a.radius * width * share) > 1e-6) return {};
    std::vector<Curve> found = ListGenerators(a, across, share);
    for (Curve& each : found) each.other = b.axis;
    return found;
  }
  // In a circle. The rim of a slanting hole is an ellipse, about its axis all the same.
  static std::vector<Curve> MeetAround(const Face& a, const Face& b) {
    if (a.kind != Face::Cone || b.kind != Face::Flat) return {};
    const double cosine = a.axis * b.axis;
    if (!AreParallel(a.axis, b.axis) && (a.slope != 0 || std::abs(cosine) < 0.05)) return {};
    const double z = (b.at - a.at) * b.axis / cosine, radius = a.radius + a.slope * z;
    if (radius < small) return {};
    return {{a.at + z * a.axis, a.axis, radius}};
  }

  bool IsSeenAs(const Seen& seen, const Mark& mark, const Curve& curve) const {
    constexpr double close = 1e-5;
    const Point2 at = GetFrame(mark).See(curve.at);
    if (seen.IsRound()) return at.DistanceTo(seen.centre) < close && std::abs(curve.radius - seen.radius) < close;
    const Vector2 along = GetFrame(mark).See(curve.along), way = Unit(seen.end - seen.start);
    return along.Norm() > 1e-3 && std::abs(Cross(way, Unit(along))) < 1e-7 &&
           std::abs(Cross(way, at - seen.pick)) < close && Has(mark, curve, Locate(mark, curve, seen.pick)) &&
           IsOwn(seen, mark, curve);
  }
  // Whether the round face ends at that line, so near to its outline that the view shows only one of them.
  bool IsEndedBy(const Seen& seen, const Mark& mark, const Curve& outline) const {
    if (mark.kind != Mark::Outline) return false;
    constexpr double near = 2e-3;
    const Vector2 way = Unit(seen.end - seen.start), along = Unit(GetFrame(mark).See(outline.along));
    if (std::abs(Cross(way, along)) > 1e-7 || std::abs(Cross(way, GetFrame(mark).See(outline.at) - seen.pick)) > near)
      return false;
    return std::ranges::any_of(part_.GetFaces(), [&](const Face& flat) {
      const Mark edge{Mark::Edge, mark.a, flat.id, mark.frame};
      const std::vector<Curve> edges = List(edge.kind, *part_.Find(mark.a), &flat, GetFrame(mark));
      return std::ranges::any_of(edges, [&](const Curve& each) { return IsSeenAs(seen, edge, each); });
    });
  }
  // Whether its features end somewhere on the line: what lies in the plane of one of them may belong to a third. Of
  // faces that have grown together, a section may show another piece.
  bool IsOwn(const Seen& seen, const Mark& mark, const Curve& line) const {
    const double from = Locate(mark, line, seen.start), to = Locate(mark, line, seen.end);
    constexpr int pieces = 20;
    for (int i = 0; i < pieces; ++i)
      if (IsOwn(mark, line, from + (i + 0.5) / pieces * (to - from))) return true;
    for (double t = -reach; t < reach && !view_.cuts.empty(); ++t)
      if (IsCut(mark, line, t) && IsOwn(mark, line, t)) return true;
    return false;
  }
  bool IsOwn(const Mark& mark, const Curve& line, double t) const {
    const Frame& frame = GetFrame(mark);
    const Point at = line.at + t * line.along, p = view_.cuts.empty() ? at : frame.At(frame.See(at));
    const auto endsAt = [&](const FaceId& id, const auto& points) {
      const Feature& feature = part_.GetFeature(id);
      const auto inside = std::ranges::count_if(points, [&](const Point& each) { return feature.Contains(each); });
      return inside > 0 && inside < std::ssize(points);
    };
    if (mark.kind == Mark::Edge) {
      const auto corners = ListCorners(p, line.normal, line.other);
      return endsAt(mark.a, corners) && endsAt(mark.b, corners);
    }
    return view_.cuts.empty() || endsAt(mark.a, std::array{p + near * line.normal, p - near * line.normal});
  }
  // Whether the part has the line at that place.
  bool Has(const Mark& mark, const Curve& line, double t) const {
    const Frame& frame = GetFrame(mark);
    const Point p = line.at + t * line.along;
    const Point2 place = frame.See(p);
    if (!view_.cuts.empty()) return view_.Shows(mark.frame, place.x) && IsCut(mark, line, t);
    if (mark.kind == Mark::FlatRing) {
      const Face &cone = *part_.Find(mark.a), &flat = *part_.Find(mark.b);
      for (const Curve& ring : MeetAround(cone, flat)) {
        const Vector across = Cross(ring.along, frame.n);
        const double aside = (p - ring.at) * across, square = ring.radius * ring.radius - aside * aside;
        for (const int sign : {-1, 1}) {
          const Vector out = aside * across + sign * std::sqrt(std::max(square, 0.0)) * frame.n;
          const Vector normal = QORMathDirection(QORMathDirection(out) - cone.slope * cone.axis);
          if (square > 0 && HasEdge(mark.a, ring.at + out, normal, flat.axis)) return true;
        }
      }
      return false;
    }
    if (mark.kind != Mark::Trace) return HasEdge(mark.a, p, line.normal, line.other);
    for (double depth = -reach; depth < reach; depth += 0.37)
      if (HasEdge(mark.a, frame.At(place, depth), line.normal)) return true;
    return false;
  }
  bool IsCut(const Mark& mark, const Curve& line, double t) const {
    const Frame& frame = GetFrame(mark);
    const Point p = frame.At(frame.See(line.at + t * line.along));
    return HasEdge(mark.a, p, line.normal - (line.normal * frame.n) * frame.n);
  }
  // Beside the point, before and behind two faces that meet there, or the one where they go on from each other.
  static std::array<Point, 4> ListCorners(const Point& p, const Vector& normal, const Vector& other) {
    if (IsSmooth(normal, other)) return {p - near * normal, p + near * normal, p - near * normal, p + near * normal};
    const double cosine = normal * other, scale = near / (1 - cosine * cosine);
    const auto corner = [&](double s, double t) {
      return p + scale * ((s - cosine * t) * normal + (t - cosine * s) * other);
    };
    return {corner(-1, -1), corner(1, -1), corner(-1, 1), corner(1, 1)};
  }
  // Whether faces with these normals meet there, or the one alone bounds the part.
  bool HasEdge(const FaceId& id, const Point& p, const Vector& normal, const Vector& other = {}) const {
    if (other == Vector()) return part_.Contains(p + near * normal, id) != part_.Contains(p - near * normal, id);
    if (IsSmooth(normal, other)) return HasEdge(id, p, normal);
    bool corners[4];
    std::ranges::transform(ListCorners(p, normal, other), corners,
                           [&](const Point& at) { return part_.Contains(at, id); });
    return (corners[0] != corners[1] || corners[2] != corners[3]) &&
           (corners[0] != corners[2] || corners[1] != corners[3]);
  }

  const Part& part_;
  const View& view_;
  const std::vector<Frame> frames_;
};
