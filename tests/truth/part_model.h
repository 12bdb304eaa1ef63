// A part as its parameters tell it, without a body: whatever a drawing says can be worked out from it.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "host/math/math3d.h"

using Point = QORMathPoint;
using Vector = QORMathVector;
using Point2 = QORMathPoint2D;
using Vector2 = QORMathVector2D;

// A plane with its axes at hand.
struct Frame {
  Frame() = default;
  Frame(const QORMathPlane& plane) : origin(plane.GetOrigin()), n(plane.GetNormal()) {
    QORMathDirection first, second;
    plane.GetDirections(first, second);
    u = first;
    v = second;
  }
  Frame(const Point& origin, const Vector& u, const Vector& v) : Frame(QORMathPlane(origin, u, v)) {}
  operator QORMathPlane() const { return {origin, u, v}; }
  friend bool operator==(const Frame&, const Frame&) = default;

  Point At(const Point2& p, double up = 0) const { return origin + p.x * u + p.y * v + up * n; }
  Vector ToSpace(const Vector& local) const { return local.x * u + local.y * v + local.z * n; }
  Vector ToLocal(const Vector& space) const { return {space * u, space * v, space * n}; }
  Vector2 See(const Vector& space) const { return {space * u, space * v}; }
  Point2 See(const Point& p) const { return Point2() + See(p - origin); }

  Point origin;
  Vector u{1, 0, 0}, v{0, 1, 0}, n{0, 0, 1};
};

// The place of a face among the faces of its feature stays the same, whatever the sizes are.
struct FaceId {
  int feature = 0, place = 0;
  friend bool operator==(const FaceId&, const FaceId&) = default;
};

struct Face {
  enum Kind { Flat, Cone, Torus };  // a cylinder is a cone that keeps its radius, a ball a torus about itself

  bool Contains(const Point& p) const {
    const double z = (p - at) * axis, r = (p - at - z * axis).Norm();
    const double away = kind == Flat ? z : kind == Cone ? r - radius - slope * z : std::hypot(r - radius, z) - slope;
    return std::abs(away) < 1e-5;
  }

  Kind kind;
  Point at;
  Vector axis;        // of a flat one its normal
  double radius = 0;  // at that point; of a torus that of its middle line
  double slope = 0;   // how the radius grows along the axis; of a torus its small radius
  FaceId id = {};
};

// A line of a profile, or an arc.
struct ProfileItem {
  ProfileItem(const Point2& from, const Point2& to) : from(from), to(to) {}
  ProfileItem(const Point2& from, const Point2& middle, const Point2& to) : from(from), to(to), middle(middle) {
    const QORMathCircleArc2D arc(from, middle, to);
    centre = arc.GetCenter();
    radius = arc.GetRadius();
  }
  bool IsArc() const { return radius > 0; }
  friend bool operator==(const ProfileItem&, const ProfileItem&) = default;

  Point2 from, to, middle, centre;
  double radius = 0;
};

// Where the coordinates of its points stand in a profile that parts store. Arcs have one on their way.
inline std::vector<std::size_t> ListPoints(const std::vector<double>& profile) {
  std::vector<std::size_t> points = {0};
  for (std::size_t i = 2; i < profile.size(); i += 3) {
    points.push_back(i + 1);
    if (profile[i] == 1) continue;
    i += 2;
    points.push_back(i + 1);
  }
  return points;
}

struct Feature {
  enum Kind { Pad, Shaft, Hole };  // a hole starts at the plane and goes along its normal

  bool IsRound() const { return kind == Hole || profile.size() == 4; }  // made of a whole circle

  // As parts store profiles.
  void ReadProfile() {
    const std::vector<double>& p = profile;
    items.clear();
    if (kind == Hole) return;
    if (IsRound()) {
      const Point2 centre(p[1], p[2]);
      const Vector2 right(p[3], 0), up(0, p[3]);
      items = {{centre + right, centre + up, centre - right}, {centre - right, centre - up, centre + right}};
      return;
    }
    Point2 at(p[0], p[1]);
    for (std::size_t i = 2; i < p.size();) {
      const bool isLine = p[i] == 1;
      const Point2 next(&p[i + 1]);
      items.push_back(isLine ? ProfileItem(at, next) : ProfileItem(at, next, Point2(&p[i + 3])));
      at = items.back().to;
      i += isLine ? 3 : 5;
    }
    if (at.DistanceTo(items[0].from) > 1e-9) items.emplace_back(at, items[0].from);
  }
  bool Contains(const Point& p) const {
    const Vector local = frame.ToLocal(p - frame.origin);
    if (kind == Pad) return local.z * size > 0 && std::abs(local.z) < std::abs(size) && Surrounds({local.x, local.y});
    if (kind == Shaft) return Surrounds({std::hypot(local.x, local.z), local.y});
    const double r = std::hypot(local.x, local.y), radius = profile[0] / 2;
    return local.z > 0 && ((local.z < size && r < radius) || (local.z < profile[1] && r < 1.75 * radius));
  }
  void ListFaces(std::vector<Face>& all) const {
    const auto& [o, u, v, n] = frame;
    const auto add = [&](int place, Face::Kind shape, const Point& at, const Vector& axis, double radius = 0,
                         double slope = 0) {
      all.push_back({shape, at, axis, radius, slope, {number, place}});
    };
    if (kind == Hole) {
      const double diameter = profile[0], counterbore = profile[1];
      add(0, Face::Cone, o, n, diameter / 2);
      add(1, Face::Flat, o + size * n, n);
      add(2, Face::Flat, o, -n);
      if (counterbore <= 0) return;
      add(3, Face::Cone, o, n, 0.875 * diameter);
      add(4, Face::Flat, o + counterbore * n, n);
      return;
    }
    double area = 0;
    for (const ProfileItem& item : items) area += Cross(item.from - Point2(), item.to - Point2());
    const int turn = area > 0 ? 1 : -1;
    for (int i = 0; i < static_cast<int>(items.size()); ++i) {
      const ProfileItem& item = items[i];
      const Vector2 way = item.to - item.from;
      if (kind == Pad && item.IsArc())
        add(i, Face::Cone, frame.At(item.centre), n, item.radius);
      else if (kind == Pad)
        add(i, Face::Flat, frame.At(item.from), QORMathDirection(turn * (way.y * u - way.x * v)));
      else if (item.IsArc())
        add(i, Face::Torus, o + item.centre.y * v, v, item.centre.x, item.radius);
      else if (std::abs(way.y) < 1e-9)
        add(i, Face::Flat, o + item.from.y * v, (turn * way.x > 0 ? -1 : 1) * v);
      else if (item.from.x > 1e-9 || item.to.x > 1e-9)
        add(i, Face::Cone, o + item.from.y * v, v, item.from.x, way.x / way.y);
    }
    if (kind == Shaft) return;
    add(-1, Face::Flat, o, -n);
    add(-2, Face::Flat, o + size * n, n);
  }
  // A hole that has turned about its axis is the same.
  friend bool operator==(const Feature& a, const Feature& b) {
    const bool hasSameAxes = a.frame == b.frame || (a.kind == Hole && a.frame.n == b.frame.n);
    return hasSameAxes && a.frame.origin == b.frame.origin && a.profile == b.profile && a.size == b.size;
  }

  int number;  // from 1
  Kind kind;
  bool cuts;
  Frame frame;
  std::vector<double> profile;  // of a hole: diameter, and depth of the counterbore
  double size;                  // height, angle or depth
  std::vector<ProfileItem> items = {};

 private:
  bool Surrounds(const Point2& place) const {
    constexpr double off = 1.3e-10;  // no arc ends at such a height
    const Point2 p(place.x, place.y + off);
    int crossed = 0;
    for (const auto& [from, to, middle, centre, radius] : items) {
      if (radius == 0) {
        if ((from.y > p.y) != (to.y > p.y))
          crossed += from.x + (p.y - from.y) / (to.y - from.y) * (to.x - from.x) > p.x;
        continue;
      }
      const double up = p.y - centre.y, square = radius * radius - up * up;
      if (square <= 0) continue;
      for (const int side : {-1, 1}) {
        const Point2 at(centre.x + side * std::sqrt(square), p.y);
        crossed += at.x > p.x && Cross(to - from, at - from) * Cross(to - from, middle - from) > 0;
      }
    }
    return crossed % 2;
  }
};

// A direction that goes along with a feature or, by a number that no feature has, with its component.
struct Carried {
  static constexpr int InSpace = -1;  // goes along with nothing
  int with = InSpace;
  Vector way = {};  // in the axes of that
};

// The part alone, or several components of an assembly, which are all of this part.
class Part {
 public:
  using Places = std::vector<QORMathTransformation>;

  Part() = default;
  Part(const std::vector<Feature>& features, const Places& places) : countInEach_(features.size()) {
    for (std::size_t i = 0; i < places.size(); ++i) {
      components_.emplace_back(places[i] * QORMathPlane(Frame()));
      for (Feature each : features) {
        each.number += static_cast<int>(i) * numbersInEach;
        each.frame = places[i] * QORMathPlane(each.frame);
        each.ReadProfile();
        each.ListFaces(faces_);
        features_.push_back(std::move(each));
      }
    }
  }

  const std::vector<Face>& GetFaces() const { return faces_; }
  // Null: it has none any more.
  const Face* Find(const FaceId& id) const {
    const auto found = std::ranges::find(faces_, id, &Face::id);
    return found == faces_.end() ? nullptr : &*found;
  }
  const Feature& GetFeature(const FaceId& id) const {
    return *std::ranges::find(features_, id.feature, &Feature::number);
  }
  static bool AreTogether(const FaceId& a, const FaceId& b) {
    return a.feature / numbersInEach == b.feature / numbersInEach;
  }
  bool IsAssembly() const { return components_.size() > 1; }
  static int GetComponent(const FaceId& id) { return id.feature - id.feature % numbersInEach; }
  Carried Hold(int with, const Vector& inSpace) const { return {with, GetAxes(with).ToLocal(inSpace)}; }
  Vector Find(const Carried& carried) const { return GetAxes(carried.with).ToSpace(carried.way); }
  // In the component with that face.
  bool Contains(const Point& p, const FaceId& id) const {
    bool isInside = false;
    const std::size_t first = id.feature / numbersInEach * countInEach_;
    for (std::size_t i = first; i < first + countInEach_; ++i)
      if (isInside == features_[i].cuts && features_[i].Contains(p)) isInside = !features_[i].cuts;
    return isInside;
  }

 private:
  static constexpr int numbersInEach = 1000;
  Frame GetAxes(int of) const {
    if (of == Carried::InSpace) return {};
    if (of % numbersInEach == 0) return components_[of / numbersInEach];
    const auto feature = std::ranges::find(features_, of, &Feature::number);
    return feature == features_.end() ? Frame() : feature->frame;
  }

  std::size_t countInEach_ = 0;
  std::vector<Frame> components_;
  std::vector<Feature> features_;
  std::vector<Face> faces_;
};
