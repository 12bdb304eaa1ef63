// Outlines whose curves go over into each other, on both sides of a line. Another size changes what is beside it, and
// the rest of the outline stays where it was.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

#include "tests/sketch/plan_scene.h"

namespace {

constexpr double Near = 1e-6;

using Element = PlanScene::Element;

// Runs to the right from a round nose about the origin. Its tail is cut off squarely.
struct SmoothOutline : PlanScene {
  struct Curve {  // of the upper side, up to where it has this angle to the line
    double length, heading;
  };

  enum Nose { Round, CutOff };
  SmoothOutline(double nose, double heading, const std::vector<Curve>& curves, double degrees, Nose kind = Round)
      : degrees_(degrees) {
    QORMathPoint2D place = QORMathPoint2D() + nose * Turned(Towards(heading));
    AddJoint(place);
    for (const auto& [length, next] : curves) {
      const double radius = length / (next - heading);  // negative: bulging
      const QORMathPoint2D middle = place + radius * Turned(Towards(heading));
      place = middle - radius * Turned(Towards(next));
      AddJoint(place);
      const std::size_t end = upper.size() - 1, start = end - 1;
      const bool isLeft = radius > 0;
      const Element above = Point(Lay(middle, degrees_)), below = Point(Lay({middle.x, -middle.y}, degrees_));
      side = AddArc(upper[isLeft ? start : end], upper[isLeft ? end : start], above);
      AddArc(lower[isLeft ? end : start], lower[isLeft ? start : end], below);
      heading = next;
    }
    tail = Join(upper.back(), lower.back());
    if (kind == CutOff) {
      head = Join(lower.front(), upper.front());
      return;
    }
    centre = Point({0, 0});
    head = AddArc(upper.front(), lower.front(), centre);
  }
  void DrawLine() const {
    const QORMathVector2D along = Towards(degrees_ * QORDegreeToRadian), nose = At(upper.front()) - At(head);
    Line(At(head) - 2 * nose.Norm() * along, At(head) + 2 * GetPlace(upper.back()).x * along);
  }

  QORICst_var DriveWidth(std::size_t joint) const { return Drive(CstDistance, upper[joint], lower[joint]); }
  // As if the line lay level.
  QORMathPoint2D GetPlace(const Element& joint) const { return Lay(At(joint), -degrees_); }
  // Of the curves at each joint, how far they are from going over into each other.
  double GetBend() const {
    double most = 0;
    for (std::size_t i = 0; i < arcs_.size(); ++i)
      for (std::size_t k = 0; k < i; ++k)
        for (const Element& joint : ends_[i])
          if (std::ranges::count(ends_[k], joint) > 0)
            most = std::max(most, std::abs(Cross(Unit(At(joint) - At(arcs_[i])), Unit(At(joint) - At(arcs_[k])))));
    return most;
  }

  void ExpectAlike() const {
    for (std::size_t i = 0; i < upper.size(); ++i) {
      const QORMathPoint2D above = GetPlace(upper[i]), below = GetPlace(lower[i]);
      EXPECT_LT(above.DistanceTo({below.x, -below.y}), 1e-4) << i;  // a joint of flat arcs slides along them
    }
  }

  std::vector<Element> upper, lower;
  Element head, centre, tail, side;  // that ends at the tail

 private:
  static QORMathPoint2D Lay(const QORMathPoint2D& place, double degrees) {
    return place.Rotated({}, degrees * QORDegreeToRadian);
  }
  void AddJoint(const QORMathPoint2D& place) {
    upper.push_back(Point(Lay(place, degrees_)));
    lower.push_back(Point(Lay({place.x, -place.y}, degrees_)));
  }
  Element AddArc(const Element& start, const Element& end, const Element& middle) {
    arcs_.push_back(Arc(start, end, middle));
    ends_.push_back({start, end});
    return arcs_.back();
  }

  const double degrees_;
  std::vector<Element> arcs_;
  std::vector<std::vector<Element>> ends_;
};

const struct {
  const char* name;
  double nose, heading;
  std::vector<SmoothOutline::Curve> curves;
} outlines[] = {{"a ski", 64, -0.06, {{800, -0.003}, {750, 0.06}}},
                {"a bottle", 35, 0.02, {{120, -0.02}, {40, -0.6}, {45, -0.02}, {60, 0.03}}},
                {"the handle of a spoon", 9, -0.09, {{70, 0.02}, {50, -0.03}}}};

// The radii of their sides, which nobody has given, change instead.
TEST(SmoothOutlines, KeepTheirLengthWhenTheyGetWiderOrNarrower) {
  for (const auto& [name, nose, heading, curves] : outlines)
    for (const double degrees : {0.0, 25.0, 90.0})
      for (const bool hasLine : {true, false})
        for (const double share : {1.02, 0.97}) {
          SCOPED_TRACE(testing::Message() << name << " at " << degrees << ", " << hasLine << ", " << share);
          const SmoothOutline outline(nose, heading, curves, degrees);
          if (hasLine) outline.DrawLine();
          const QORMathPoint2D corner = outline.GetPlace(outline.upper.back());
          const QORICst_var radius = outline.Drive(CstRadius, outline.head), tip = outline.DriveWidth(0),
                            tail = outline.DriveWidth(outline.upper.size() - 1);
          const double typed = share * PlanScene::Get(tail), more = std::abs(typed - PlanScene::Get(tail));
          tail->SetValue(typed);
          EXPECT_NEAR(PlanScene::Get(tail), typed, Near);
          EXPECT_LT(outline.GetBend(), Near);
          EXPECT_LT(outline.GetPlace(outline.upper.back()).DistanceTo(corner), 1.5 * more);
          EXPECT_LT(outline.GetPlace(outline.head).DistanceTo({0, 0}), 1.5 * more);
        }
}

// Their nose tells where the middle is, also where no line is drawn.
TEST(SmoothOutlines, StayAlikeOnBothSidesWhenTheyGetLongerOrWider) {
  const struct {
    const char* name;
    QORICst_var (*drive)(const SmoothOutline&);
  } sizes[] = {{"length", [](const SmoothOutline& it) { return it.Drive(CstDistance, it.centre, it.tail); }},
               {"width", [](const SmoothOutline& it) { return it.DriveWidth(1); }},
               {"radius of the nose", [](const SmoothOutline& it) { return it.Drive(CstRadius, it.head); }}};
  for (const auto& [outlineName, nose, heading, curves] : outlines)
    for (const auto& [sizeName, drive] : sizes)
      for (const bool hasLine : {false, true}) {
        SCOPED_TRACE(testing::Message() << outlineName << ", " << sizeName << (hasLine ? " with a line" : ""));
        const SmoothOutline outline(nose, heading, curves, 25);
        if (hasLine) outline.DrawLine();
        const QORICst_var size = drive(outline);
        const double typed = 1.05 * PlanScene::Get(size);
        size->SetValue(typed);
        EXPECT_NEAR(PlanScene::Get(size), typed, Near);
        EXPECT_LT(outline.GetBend(), Near);
        outline.ExpectAlike();
      }
}

// Both ends are cut off squarely, so that only the sides tell where the middle is.
TEST(SmoothOutlines, OfAVaseStayAlikeOnBothSidesWhenItGetsWider) {
  for (const auto& [name, nose, heading, curves] : outlines)
    for (std::size_t joint = 0; joint <= curves.size(); ++joint)
      for (const double share : {1.05, 0.95}) {
        SCOPED_TRACE(testing::Message() << name << " without its nose, " << joint << ", " << share);
        const SmoothOutline vase(nose, heading, curves, 25, SmoothOutline::CutOff);
        const QORICst_var width = vase.DriveWidth(joint);
        const double typed = share * PlanScene::Get(width);
        width->SetValue(typed);
        EXPECT_NEAR(PlanScene::Get(width), typed, Near);
        EXPECT_LT(vase.GetBend(), Near);
        vase.ExpectAlike();
      }
}

// Beside the tail, with its like on the other side.
TEST(SmoothOutlines, GetAnotherRadiusAtTheirSides) {
  for (const auto& [name, nose, heading, curves] : outlines) {
    SCOPED_TRACE(name);
    const SmoothOutline outline(nose, heading, curves, 0);
    outline.DrawLine();
    const QORICst_var radius = outline.Drive(CstRadius, outline.side);
    const double typed = 1.1 * PlanScene::Get(radius);
    radius->SetValue(typed);
    EXPECT_NEAR(PlanScene::Get(radius), typed, Near);
    EXPECT_LT(outline.GetBend(), Near);
  }
}

}  // namespace
