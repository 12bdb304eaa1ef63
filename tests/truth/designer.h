// Draws parts as people draw them, each of them another one, and changes them.
#pragma once

#include <random>

#include "tests/truth/part_model.h"

class Designer {
 public:
  explicit Designer(unsigned seed) : random_(seed) {}

  double Between(double low, double high) {
    return std::round(std::uniform_real_distribution(low, high)(random_) * 100) / 100;
  }
  int Pick(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
  bool Chance(double share) { return std::uniform_real_distribution(0.0, 1.0)(random_) < share; }
  Vector PickDirection() {
    static constexpr Vector directions[] = {{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {-1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    return directions[Pick(6)];
  }
  // Quarters of a turn, or a little.
  double PickTurn(double quarters, double most) {
    return (Chance(quarters) ? 90 * (1 + Pick(3)) : Between(-most, most)) * QORDegreeToRadian;
  }

  std::vector<Feature> Draw() {
    static constexpr void (Designer::*designs[])() = {&Designer::DrawBracket, &Designer::DrawPlate,
                                                      &Designer::DrawFlange,  &Designer::DrawHousing,
                                                      &Designer::DrawShaft,   &Designer::DrawChannel};
    features_.clear();
    (this->*designs[Pick(6)])();
    for (int more = 1 + Pick(4); more > 0; --more) Add(Invent());
    return features_;
  }

  // Something that is added somewhere.
  Feature Invent() {
    const Point at(Between(5, 95), Between(5, 55), Between(2, 40));
    switch (Pick(8)) {
      case 0:
        return Box(at, {Between(6, 30), Between(6, 30), Between(6, 30)}, Cut);
      case 1:
        return Box(at, {Between(6, 30), Between(6, 30), Between(6, 20)}, Join);
      case 2:
        return Slot(PickFrame(at, 30), Between(8, 25), Between(2, 6), -60);
      case 3:
        return Drill({at.x, at.y, 80}, {0, 0, -1}, Between(4, 16), 160);
      case 4:
        return Drill(at - 60 * PickDirection(), PickDirection(), Between(4, 16), Between(60, 120));
      case 5: {  // a chamfer, or a slanting wall
        const double radians = Between(10, 80) * QORDegreeToRadian;
        return Box(at, {60, 60, 40}, Cut, QORMathTransformation::Rotation({{}, PickDirection()}, radians));
      }
      case 6: {  // a countersink
        const double r = Between(3, 7), wide = r + Between(2, 5);
        return Revolve(Upright({at.x, at.y, Between(4, 14)}),
                       {0, 0, 1, r, 0, 1, wide, Between(3, 8), 1, wide, 60, 1, 0, 60}, Cut);
      }
      default:
        return Boss({at.x, at.y, 0}, Between(4, 12), Between(15, 50));
    }
  }

  // Tells how. It may come out as it was.
  const char* Change(Feature& feature) {
    switch (Pick(4)) {
      case 0:
        feature.frame.origin += Between(1, 12) * PickDirection();
        return "moved";
      case 1: {
        const QORMathLine axis({50, 30, 15}, PickDirection());
        feature.frame = QORMathTransformation::Rotation(axis, PickTurn(0.3, 30)) * QORMathPlane(feature.frame);
        return "turned";
      }
      case 2: {
        const double factor = Between(0.6, 1.5);
        if (feature.kind != Feature::Shaft) feature.size *= factor;
        return "made longer or shorter";
      }
      default:
        ChangeProfile(feature);
        return "given another profile";
    }
  }

 private:
  using Profile = std::vector<double>;
  enum Use { Join, Cut };

  void ChangeProfile(Feature& feature) {
    const double factor = Between(0.7, 1.4);
    Profile& p = feature.profile;
    if (feature.IsRound()) {
      p[feature.kind == Feature::Hole ? 0 : 3] *= factor;
      return;
    }
    const std::vector<std::size_t> points = ListPoints(p);
    const bool hasArcs = p.size() + 1 < 3 * points.size();
    if (hasArcs) {
      for (const std::size_t at : points) {
        p[at] *= factor;
        p[at + 1] *= factor;
      }
      return;
    }
    // One side moves, and with it all that lies on its line.
    const std::size_t corner = points[Pick(static_cast<int>(points.size()))], axis = Pick(2);
    const double from = p[corner + axis], to = from + Between(-4, 6);
    for (const std::size_t at : points)
      if (std::abs(p[at + axis] - from) < 1e-9 && from != 0) p[at + axis] = to;
  }

  Frame PickFrame(const Point& at, double away) {
    const Frame frames[] = {Flat({at.x, at.y, away}),
                            Upright({at.x, -away, at.z}),
                            {{at.x, at.y, away}, {0, 1, 0}, {-1, 0, 0}},
                            {{at.x, at.y, away}, {0.8, 0.6, 0}, {-0.6, 0.8, 0}}};
    return frames[Pick(4)];
  }
  static Frame Flat(const Point& at) { return {at, {1, 0, 0}, {0, 1, 0}}; }
  static Frame Upright(const Point& at) { return {at, {1, 0, 0}, {0, 0, 1}}; }

  Feature Extrude(const Frame& frame, const Profile& profile, double height, Use use) {
    return {++lastNumber_, Feature::Pad, use == Cut, frame, profile, height};
  }
  Feature Revolve(const Frame& frame, const Profile& profile, Use use) {
    return {++lastNumber_, Feature::Shaft, use == Cut, frame, profile, QOR2PI};
  }
  Feature Drill(const Point& at, const Vector& into, double diameter, double depth, double counterbore = 0) {
    const Vector u = Cross(into, std::abs(into.x) < 0.9 ? Vector(1, 0, 0) : Vector(0, 1, 0));
    return {++lastNumber_, Feature::Hole, true, {at, u, Cross(into, u)}, {diameter, counterbore}, depth};
  }
  Feature Box(const Point& at, const Vector& size, Use use, const QORMathTransformation& turn = {}) {
    return Extrude({at, turn * Vector(1, 0, 0), turn * Vector(0, 1, 0)},
                   {0, 0, 1, size.x, 0, 1, size.x, size.y, 1, 0, size.y}, size.z, use);
  }
  Feature Boss(const Point& at, double radius, double height) {
    return Extrude(Flat(at), {5, 0, 0, radius}, height, Join);
  }
  Feature Slot(const Frame& frame, double length, double r, double depth) {
    return Extrude(frame, {0, -r, 1, length, -r, 2, length + r, 0, length, r, 1, 0, r, 2, -r, 0, 0, -r}, depth, Cut);
  }

  void DrawBracket() {
    const double length = Between(70, 110), height = Between(40, 70), t = Between(6, 12), width = Between(40, 60),
                 corner = Between(4, 12);
    Add(Extrude(Upright({0, width, 0}), {0, 0, 1, length, 0, 1, length, t, 1, t, t, 1, t, height, 1, 0, height}, width,
                Join));
    const double y = width / 2 + Between(2, 5), rib = Between(15, 30);
    Add(Extrude(Upright({0, y, 0}), {t - 1, t - 1, 1, t + rib, t - 1, 1, t - 1, t + rib + Between(-5, 5)},
                Between(4, 8), Join));
    for (const double side : {0.25, 0.75})
      Add(Drill({length * Between(0.6, 0.8), width * side, t}, {0, 0, -1}, Between(6, 12), t + 1,
                Chance(0.5) ? t / 3 : 0));
    Add(Drill({-1, width * Between(0.3, 0.7), height * Between(0.6, 0.8)}, {1, 0, 0}, Between(8, 16), t + 3));
    Add(Extrude(Flat({0, 0, -1}), {length - corner, -1, 1, length + 1, -1, 1, length + 1, corner * Between(0.6, 1.4)},
                t + 2, Cut));
  }
  void DrawPlate() {
    const double l = Between(80, 120), w = Between(50, 70), t = Between(8, 20), a = Between(5, 20), b = Between(5, 20),
                 r = Between(4, 10);
    Add(Extrude({},
                {0, 0, 1, l, 0, 1, l, w - b, 1, l - a, w, 1, r, w, 2, r - r * std::sqrt(0.5),
                 w - r + r * std::sqrt(0.5), 0, w - r},
                t, Join));
    const double x = Between(12, 20), y = Between(10, 16), pitch = Between(15, 25), d = Between(4, 9);
    for (int i = 0; i < 2; ++i)
      for (int j = 0; j < 2; ++j) Add(Drill({x + i * pitch, y + j * pitch, t}, {0, 0, -1}, d, t, i ? t / 3 : 0));
    Add(Slot({{l * 0.6, w * 0.5, t + 1}, {0.8, 0.6, 0}, {-0.6, 0.8, 0}}, Between(10, 20), Between(3, 6),
             -Between(5, 30)));
    Add(Revolve(Upright({l * 0.75, w * 0.3, 0}), {0, -1, 1, 4, -1, 1, 4, t * 0.4, 1, 9, t + 0.5, 1, 0, t + 0.5}, Cut));
  }
  void DrawFlange() {
    const double r = Between(40, 55), t = Between(8, 14), hub = Between(18, 25), h = Between(25, 45),
                 bore = Between(7, 12), draft = Between(0, 4);
    const Point centre(50, 30, 0);
    Add(Revolve(Upright(centre), {bore, 0, 1, r - 2, 0, 1, r, 2, 1, r, t, 1, hub + draft, t, 1, hub, h, 1, bore, h},
                Join));
    const int bolts = 3 + Pick(4);
    const double circle = Between(hub + 9, r - 6), d = Between(5, 9), start = Between(0, 1);
    for (int i = 0; i < bolts; ++i)
      Add(Drill(centre + Vector(circle * std::cos(start + i * QOR2PI / bolts),
                                circle * std::sin(start + i * QOR2PI / bolts), t),
                {0, 0, -1}, d, t));
    Add(Extrude(Flat({50, 30, -1}), {r * Between(0.7, 0.9), -70, 1, 80, -70, 1, 80, 70, 1, r * 0.8, 70}, 70, Cut));
    Add(Drill({50, -40, h - Between(6, 9)}, {0, 1, 0}, Between(4, 8), 70));
  }
  void DrawHousing() {
    const double l = Between(80, 110), w = Between(50, 65), h = Between(30, 45), t = Between(4, 9),
                 draft = Between(0, 6), floor = Between(4, 8);
    Add(Box({0, 0, 0}, {l, w, h}, Join));
    Add(Extrude(Upright({0, w - t, 0}), {t + draft, floor, 1, l - t - draft, floor, 1, l - t, h + 1, 1, t, h + 1},
                w - 2 * t, Cut));
    Add(Boss({l * Between(0.3, 0.4), w / 2, floor - 1}, Between(8, 12), h * 0.6));
    Add(Drill({l * 0.35, w / 2, h}, {0, 0, -1}, Between(5, 10), 2 * h));
    Add(Box({l * Between(0.55, 0.7), t - 1, floor - 1}, {Between(3, 6), w - 2 * t + 2, h * Between(0.3, 0.6)}, Join));
    Add(Drill({l + 1, w * Between(0.3, 0.7), h * Between(0.5, 0.7)}, {-1, 0, 0}, Between(8, 16), t + draft + 5));
  }
  void DrawShaft() {
    const double a = Between(8, 12), b = Between(13, 20), c = Between(9, 14), l = Between(20, 35),
                 m = l + Between(20, 30), n = m + Between(15, 35), edge = Between(1, 3);
    const Frame lying({0, 30, 15}, {0, 1, 0}, {1, 0, 0});
    Add(Revolve(
        lying, {0, 0, 1, a - edge, 0, 1, a, edge, 1, a, l, 1, b, l, 1, b, m, 1, c, m, 1, c - Between(1, 5), n, 1, 0, n},
        Join));
    Add(Slot(Flat({5 + edge, 30, 60}), Between(6, 12), Between(2, 4), -(60 - 15 - a + Between(2, 4))));
    Add(Drill({(l + m) / 2, 60, 15}, {0, -1, 0}, Between(4, 9), 60));
    const double flat = Between(0.6, 0.9);
    for (const int side : {-1, 1})
      if (Chance(0.7)) Add(Box({m + 3, 0, 15 + (side > 0 ? flat * c : -flat * c - 20)}, {Between(5, 12), 60, 20}, Cut));
    if (Chance(0.5)) Add(Drill({-1, 30, 15}, {1, 0, 0}, Between(4, 7), Between(15, 30)));
  }
  void DrawChannel() {
    const double l = Between(80, 110), w = Between(40, 60), h = Between(25, 45), t = Between(3, 8),
                 lean = Between(0, 12);
    Add(Extrude({{0, 0, 0}, {0, 1, 0}, {0, 0, 1}},
                {0, 0, 1, w, 0, 1, w + lean, h, 1, w + lean - t, h, 1, w - t, t, 1, t, t, 1, t, h, 1, 0, h}, l, Join));
    for (const double x : {0.2, 0.8}) Add(Drill({l * x, w / 2, t}, {0, 0, -1}, Between(5, 10), t));
    Add(Slot(Upright({l * 0.35, -1, h * 0.6}), Between(10, 20), Between(3, 6), -30));
    Add(Extrude(Upright({0, -5, 0}), {-1, h * Between(0.4, 0.6), 1, Between(10, 25), h + 1, 1, -1, h + 1}, -80, Cut));
  }

  void Add(const Feature& feature) { features_.push_back(feature); }

  std::mt19937 random_;
  std::vector<Feature> features_;
  int lastNumber_ = 0;
};
