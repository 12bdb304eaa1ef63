// Sheet piles, caissons, breakwaters and the slopes of a basin, drawn level or as the quay lies, also far from the
// origin.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "tests/sketch/plan_scene.h"

namespace {

using Element = PlanScene::Element;
using Places = std::vector<QORMathPoint2D>;

// Places are written as if the quay lay level at the origin. Drawing and comparing both send them
// through Put, so a test may turn the plan or shift it far away and keep its numbers.
struct Harbour : PlanScene {
  explicit Harbour(double degrees = 0, double far = 0) : turn(degrees * QORDegreeToRadian), origin(far, -far) {}

  struct Way {
    Element GetCorner(std::size_t i) const { return corners[i % corners.size()]; }
    std::vector<Element> corners, edges;
  };
  enum End { Open, Closed };
  // Edge i starts at corner i, and neighbouring edges share the element of their common corner,
  // which is what joins them. Tests pick edges by these indices, so the order of the places
  // matters.
  Way Draw(const Places& places, End end = Closed) const {
    Way way;
    for (const QORMathPoint2D& place : places) way.corners.push_back(Point(Put(place)));
    // Adding one to i, instead of taking one from size(), keeps an empty list from wrapping below
    // zero. Ten open places give nine edges; closed, the tenth edge leads back to corner 0.
    for (std::size_t i = 0; i + (end == Open) < places.size(); ++i)
      way.edges.push_back(Join(way.GetCorner(i), way.GetCorner(i + 1)));
    return way;
  }
  void DrawCentreLine(double from, double to) const { CentreLine(Put({0, from}), Put({0, to})); }
  void Expect(const Way& way, const Places& places) const {
    constexpr double Visible = 1e-5;
    for (std::size_t i = 0; i < places.size(); ++i)
      EXPECT_LT(At(way.corners[i]).DistanceTo(Put(places[i])), Visible) << "corner " << i;
  }

 private:
  QORMathPoint2D Put(const QORMathPoint2D& place) const {
    // The turn is about the plan's own origin and has to come before the shift. Turned afterwards,
    // a distant place would swing through the whole shift. The subtraction makes a vector of the
    // origin, as a point can't be added to a point.
    return place.Rotated({}, turn) + (origin - QORMathPoint2D());
  }

  const double turn;
  const QORMathPoint2D origin;
};

// About x = 0, or with its left foot there. Its legs lean by 3 in 8, and all of it is 12 mm thick.
Places DrawPile(double back, double height, double left) {
  constexpr double thick = 12, slope = 0.375;
  // Measured level, a leaning leg is wider than it is thick: 12 * hypot(1, 0.375) is about 12.82.
  // One thickness below the back the outer face is 4.5 further out, so the underside ends 12.82 -
  // 4.5 = 8.32 inside the end of the back. With a back of 300 and a height of 240 the feet reach
  // 150 + 90 = 240.
  const double foot = back / 2 + slope * height, leg = thick * std::hypot(1, slope), inset = leg - slope * thick;
  // Clockwise from the left foot: edges 0 to 2 are the outer faces with the back as edge 1, edges
  // 3 and 7 are the soles of the feet, and 4 to 6 are the inner faces.
  Places places = {{-foot, 0},
                   {-back / 2, height},
                   {back / 2, height},
                   {foot, 0},
                   {foot - leg, 0},
                   {back / 2 - inset, height - thick},
                   {inset - back / 2, height - thick},
                   {leg - foot, 0}};
  for (QORMathPoint2D& place : places) place.x += left;
  return places;
}

TEST(SheetPile, KeepsItsHeightAndItsLegsWhenItGetsWiderAboutItsCentreLine) {
  constexpr double back = 300, wider = 340, height = 240;
  for (const bool isFoot : {false, true}) {
    SCOPED_TRACE(isFoot ? "foot" : "back");
    const Harbour plan;
    const Harbour::Way pile = plan.Draw(DrawPile(back, height, 0));
    plan.DrawCentreLine(-30, 270);
    const QORICst_var width =
        isFoot ? plan.Drive(CstDistance, pile.corners[0], pile.corners[3]) : plan.Drive(CstLength, pile.edges[1]);
    // The legs keep their lean, so the span of the feet grows by the same 40 as the back: 300 to
    // 340, or 480 to 520, half of it on either side of the centre line.
    width->SetValue(PlanScene::Get(width) + wider - back);
    plan.Expect(pile, DrawPile(wider, height, 0));
  }
}

// There, the places of a plan are less exact after each value.
TEST(SheetPile, StaysAlikeAboutItsCentreLineFarFromTheOrigin) {
  const Harbour plan(157, 4.5e7);
  const Harbour::Way pile = plan.Draw(DrawPile(300, 240, 0));
  plan.DrawCentreLine(-30, 270);
  const QORICst_var back = plan.Drive(CstLength, pile.edges[1]),
                    feet = plan.Drive(CstDistance, pile.corners[0], pile.corners[3]);
  plan.Drive(CstDistance, pile.edges[3], pile.edges[1]);
  for (const auto& [face, other] : {std::pair(1, 5), {0, 6}, {2, 4}})
    plan.Drive(CstDistance, pile.edges[face], pile.edges[other]);
  // With the height given, the overhang per side goes from 90 to (480 - 375) / 2 = 52.5, then to
  // 124.5, 169.5 and 85.5. Both legs have to share it equally at each step.
  for (const auto& [typed, value] : {std::pair(back, 375), {feet, 624}, {back, 285}, {feet, 456}}) {
    typed->SetValue(value);
    constexpr double visible = 1e-4;
    EXPECT_NEAR(PlanScene::GetSpan(pile.edges[0]).Norm(), PlanScene::GetSpan(pile.edges[2]).Norm(), visible) << value;
  }
}

// It has no right angle that would tell how it lies.
TEST(SheetPile, GetsTheSameSizesInAQuayThatLiesAskew) {
  constexpr double back = 300, wider = 345, height = 240, higher = 276;
  for (const double degrees : {0.0, 23.0, 71.0})
    for (const double far : {0.0, 4.5e7}) {
      SCOPED_TRACE(testing::Message() << degrees << " at " << far);
      const Harbour plan(degrees, far);
      const Harbour::Way pile = plan.Draw(DrawPile(back, height, 0));
      plan.Drive(CstDistance, pile.edges[3], pile.edges[1]);
      plan.Drive(CstDistance, pile.edges[0], pile.edges[6]);
      plan.Drive(CstLength, pile.edges[1])->SetValue(wider);
      // No centre line is drawn here, so the left foot rests: the middle goes right by 22.5 while
      // half the span grows from 240 to 262.5.
      plan.Expect(pile, DrawPile(wider, height, (wider - back) / 2));
      // Its back gets shorter then.
      const Harbour::Way other = plan.Draw(DrawPile(back, height, 2000));
      plan.Drive(CstDistance, other.edges[3], other.edges[1])->SetValue(higher);
      // The feet rest and the legs keep their lean, so each end of the back comes in by 0.375 * 36
      // = 13.5 and 300 becomes 273.
      plan.Expect(other, DrawPile(back - 0.75 * (higher - height), higher, 2000));
    }
}

// Drawn as a single line: its troughs lie on y = 0.
TEST(SheetPile, MovesAllCrestsOfItsWallTogether) {
  constexpr double flat = 350, slope = 0.45, deep = 400, deeper = 460, pitch = flat + slope * deep;
  constexpr int count = 7;
  const auto draw = [](double depth) {
    // A crest that lies 60 higher starts 0.45 * 60 = 27 later and ends 27 sooner. It gets shorter,
    // while the slopes keep their lean and the troughs their places.
    const double more = slope * (depth - deep);
    Places places;
    for (int i = 0; i < count; ++i) {
      const bool isCrest = i % 2 == 1, isLast = i + 1 == count;
      for (const double end : {0.0, flat})
        places.emplace_back(i * pitch + end + (isCrest ? (end == 0 ? more : -more) : 0), isCrest ? depth : 0);
      if (isLast) places.back().x = i * pitch + flat;
    }
    return places;
  };
  const Harbour plan;
  const Harbour::Way wall = plan.Draw(draw(deep), Harbour::Open);
  // Flat i is edge 2 * i, so this measures from the third flat, a trough, to the crest after it.
  // The other two crests have to follow without a size of their own.
  plan.Drive(CstDistance, wall.edges[4], wall.edges[6])->SetValue(deeper);
  plan.Expect(wall, draw(deeper));
}

// Unlike the floors of recesses for ladders, each of which has a depth of its own.
TEST(QuayFront, GetsOneDeeperRecess) {
  const auto draw = [](double depth) {
    return Places{{0, 0},     {5000, 0},      {5000, 350},    {5600, 350}, {5600, 0},
                  {15000, 0}, {15000, depth}, {15600, depth}, {15600, 0},  {20000, 0}};
  };
  const Harbour plan;
  const Harbour::Way front = plan.Draw(draw(350), Harbour::Open);
  plan.Drive(CstDistance, front.edges[4], front.edges[6])->SetValue(420);
  plan.Expect(front, draw(420));
}

// From the sea bed over a berm up to the quay. What lies behind the slope goes aside, seen from the line that the angle
// is measured from.
TEST(Bank, KeepsItsLevelsWhenOneOfItsSlopesGetsAnotherAngle) {
  constexpr double steepness[] = {2, 2}, flatter = 2.5, heights[] = {6000, 4000};  // 1 in that
  // With left, the foot and the sea bed go aside, and what lies above the changed slope stays: a
  // lower slope of 1 in 2.5 runs 15000, and less 3000 the berm begins at 12000 as before.
  const auto draw = [&](double lower, double upper, double left = 0) {
    const double berm = heights[0] * lower - left, top = berm + 5000 + heights[1] * upper;
    return Places{{-20000 - left, 0}, {-left, 0}, {berm, 6000}, {berm + 5000, 6000}, {top, 10000}, {top + 8000, 10000}};
  };
  for (const int slope : {0, 1})
    for (const bool isFromAbove : {false, true})
      for (const bool isBermGiven : {false, true}) {
        SCOPED_TRACE(testing::Message() << slope << (isFromAbove ? " from above" : "")
                                        << (isBermGiven ? ", berm given" : ""));
        const Harbour plan(isFromAbove || isBermGiven ? 0 : 23);  // askew, nothing else would tell what is level
        const Harbour::Way bank = plan.Draw(draw(steepness[0], steepness[1]), Harbour::Open);
        if (isBermGiven) plan.Drive(CstLength, bank.edges[2]);
        const int edge = 2 * slope + isFromAbove;
        const QORICst_var angle = plan.Drive(CstAngle, bank.edges[edge], bank.edges[edge + 1]);
        const double before = std::atan(1 / steepness[slope]), after = std::atan(1 / flatter);
        angle->SetValue(PlanScene::Get(angle) + (after - before) / QORDegreeToRadian);
        const double left = isFromAbove ? heights[slope] * (flatter - steepness[slope]) : 0;
        plan.Expect(bank, slope == 0 ? draw(flatter, steepness[1], left) : draw(steepness[0], flatter, left));
      }
}

// Its chamber has a floor and a lid, so it doesn't end where the caisson does. A gate in its wall keeps its width.
TEST(Caisson, KeepsItsChamberInTheMiddleWhenOneOfItsWallsGetsThicker) {
  const auto draw = [](double left, double right, double low, double high) {
    return Places{{left, low}, {right, low}, {right, high}, {left, high}};
  };
  constexpr double half = 5000, ofChamber = 4500, ofGate = 3000, more = 100;
  for (const double inside : {ofChamber, ofGate}) {
    SCOPED_TRACE(inside);
    const Harbour plan;
    const Harbour::Way caisson = plan.Draw(draw(-half, half, 0, 9000)),
                       hollow = plan.Draw(draw(-inside, inside, 800, 8600));
    plan.DrawCentreLine(-1000, 10000);
    plan.Drive(CstDistance, caisson.edges[3], hollow.edges[3])->SetValue(half - inside + more);
    plan.Expect(caisson, draw(-half, half, 0, 9000));
    // A chamber from -4500 to 4500 shrinks evenly to -4400 and 4400, while a gate from -3000 to
    // 3000 moves aside to -2900 and 3100.
    plan.Expect(hollow, draw(more - inside, inside == ofGate ? inside + more : inside - more, 800, 8600));
  }
}

// The core of a breakwater lies on the sea bed, as its armour does. Each size is given on one side alone.
struct Breakwater : Harbour {
  struct Size {
    double crest = 6000, height = 9000, armour = 2000, top = 2000, degrees = 33;
  };
  static Places DrawTrapezoid(double half, double height, double degrees) {
    const double crest = half - height / std::tan(degrees * QORDegreeToRadian);
    return {{-half, 0}, {half, 0}, {crest, height}, {-crest, height}};
  }
  static double GetHalf(const Size& size) {
    return size.crest / 2 + size.height / std::tan(size.degrees * QORDegreeToRadian);
  }
  static Places DrawArmour(const Size& size) { return DrawTrapezoid(GetHalf(size), size.height, size.degrees); }
  static Places DrawCore(const Size& size) {
    // The armour is measured square to the slope, so along the sea bed it takes up more: 2000 at
    // 33 degrees is 2000 / sin(33), about 3672.
    const double level = size.armour / std::sin(size.degrees * QORDegreeToRadian);
    return DrawTrapezoid(GetHalf(size) - level, size.height - size.top, size.degrees);
  }
  // This hides the Expect of Harbour, so a test that compares one outline alone has to name the
  // base.
  void Expect(const Size& size) const {
    Harbour::Expect(armour, DrawArmour(size));
    Harbour::Expect(core, DrawCore(size));
  }

  // The base is built before these members, so Draw finds turn and origin ready.
  const Way armour = Draw(DrawArmour({})), core = Draw(DrawCore({}));
};

TEST(Breakwater, KeepsItsCoreInTheMiddleAndOnTheSeaBed) {
  constexpr Breakwater::Size sizes[] = {{.crest = 6900}, {.height = 8100}, {.armour = 2300}, {.degrees = 30}};
  for (const Breakwater::Size& size : sizes)
    for (const int side : {1, 3}) {
      SCOPED_TRACE(testing::Message() << size.crest << ", " << size.height << ", " << size.armour << ", "
                                      << size.degrees << " on side " << side);
      const Breakwater plan;
      plan.DrawCentreLine(-2000, 11000);
      const std::vector<Element>&edges = plan.armour.edges, &ofCore = plan.core.edges;
      // Another slope leaves the core as high as it is anyway.
      if (size.degrees == Breakwater::Size().degrees) plan.Drive(CstDistance, edges[2], ofCore[2]);
      const QORICst_var crest = plan.Drive(CstLength, edges[2]), height = plan.Drive(CstDistance, edges[0], edges[2]),
                        armour = plan.Drive(CstDistance, edges[side], ofCore[side]),
                        slope = plan.Drive(CstAngle, edges[0], edges[side]);
      // The angle may read as the supplement, depending on the side. Then 30 degrees have to be
      // typed as 150.
      const double degrees = PlanScene::Get(slope) < 90 ? size.degrees : 180 - size.degrees;
      // Sizes that already read as wanted are skipped, so what gets typed is the one that differs
      // from the defaults.
      for (const auto& [typed, value] :
           {std::pair(crest, size.crest), {height, size.height}, {armour, size.armour}, {slope, degrees}})
        if (std::abs(PlanScene::Get(typed) - value) > 1e-6) typed->SetValue(value);
      plan.Expect(size);
    }
}

TEST(Breakwater, TakesItsCoreAlongWhenItsHeightIsMeasuredFromTheCrest) {
  constexpr Breakwater::Size lower = {.height = 8100};
  const Breakwater plan;
  plan.DrawCentreLine(-2000, 11000);
  const std::vector<Element>&edges = plan.armour.edges, &ofCore = plan.core.edges;
  for (const int side : {1, 2, 3}) plan.Drive(CstDistance, edges[side], ofCore[side]);
  for (const int slope : {1, 3}) plan.Drive(CstAngle, edges[0], edges[slope]);
  plan.Drive(CstLength, edges[2]);
  // Measured from the crest, the height lets the crest rest and brings the sea bed up by 9000 -
  // 8100 = 900. The top of the core stays at 7000 and its base rises from 0 to 900.
  plan.Drive(CstDistance, edges[2], edges[0])->SetValue(lower.height);
  Places core = Breakwater::DrawCore(lower);
  for (QORMathPoint2D& place : core) place.y += 900;
  plan.Harbour::Expect(plan.core, core);
}

}  // namespace
