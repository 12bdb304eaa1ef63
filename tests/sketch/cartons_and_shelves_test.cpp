// Outlines that lines inside divide: the panels of cartons with their flaps, and the bays of shelves.
#include <gtest/gtest.h>

#include <cmath>
#include <set>
#include <tuple>
#include <vector>

#include "tests/sketch/plan_profile.h"
#include "tests/sketch/typed_plan.h"

namespace {

constexpr double Near = 1e-8;

using Element = PlanScene::Element;

// The panels of a carton in a row with their flaps, notches between these, and creases.
struct Carton : Profile {
  static constexpr int PerPanel = 5;  // corners, with the notch behind its flap
  const int count;
  static std::vector<QORMathPoint2D> ListCorners(int count, double width, double depth, double height) {
    std::vector<QORMathPoint2D> places;
    for (int i = 0; i < count; ++i) {
      const double left = i * width + (i > 0), right = (i + 1) * width - (i + 1 < count);
      places.insert(places.end(), {{left, 0}, {left, -depth}, {right, -depth}, {right, 0}});
      if (i + 1 < count) places.push_back({(i + 1) * width, 2});
    }
    for (int i = count; i >= 0; --i) places.push_back({i * width, height});
    return places;
  }
  explicit Carton(int panels) : Profile(ListCorners(panels, 70, 36, 120)), count(panels) {
    for (int i = 0; i < count; ++i) {
      Join(corners[PerPanel * i], corners[PerPanel * i + 3]);
      if (i > 0) Join(corners[PerPanel * i - 1], corners[corners.size() - 1 - i]);
    }
  }
};
TEST(Cartons, LeaveTheOtherFlapAsDeepAndThePanelsAsHigh) {
  constexpr int Left = 0, Right = 7;  // the outer sides of the flaps, drawn downwards and upwards
  for (const int flap : {Left, Right})
    for (const double more : {4, -4}) {
      SCOPED_TRACE(testing::Message() << "flap " << flap << ", by " << more);
      const Carton carton(2);
      carton.Drive(CstLength, carton.edges[Left + Right - flap]);
      carton.Type(carton.Drive(CstLength, carton.edges[flap]), more);
      carton.ExpectMoved(flap == Left ? std::set{1, 2} : std::set{6, 7}, -more);
    }
}

// All parameters change before the drawing is updated. In a long row, the last panels go far.
TEST(Cartons, TakeTheirNextSizeAtOnce) {
  for (const int count : {2, 8}) {
    const Carton carton(count);
    const QORINzkParmFactory_var factory = carton.GetContainer();
    const auto drive = [&](const QORINzkParm_var& parameter, std::size_t edge) {
      const QORICst_var length = carton.Drive(CstLength, carton.edges[edge]);
      EXPECT_TRUE(factory->CreateFormula("Size", length->GetParameter(), {parameter}, "a1"));
    };
    const QORINzkParm_var width = factory->CreateLength("Width", 0.07), depth = factory->CreateLength("Depth", 0.036),
                          height = factory->CreateLength("Height", 0.12);
    drive(height, carton.edges.size() - 1);
    for (int i = 0; i < count; ++i) {
      drive(width, carton.edges.size() - 2 - i);
      drive(depth, Carton::PerPanel * i);
    }
    QORUpdateContainer(carton.GetContainer());
    for (const auto& [w, d, h] :
         {std::tuple(80, 36, 120), std::tuple(75, 30, 150), std::tuple(60, 45, 90), std::tuple(70, 36, 120)}) {
      SCOPED_TRACE(testing::Message() << count << " panels, " << w << " wide");
      width->Valuate(w / 1000.0);
      depth->Valuate(d / 1000.0);
      height->Valuate(h / 1000.0);
      EXPECT_EQ(QORUpdateContainer(carton.GetContainer()), S_OK);
      const std::vector<QORMathPoint2D> expected = Carton::ListCorners(count, w, d, h);
      const QORMathVector2D shift = PlanScene::At(carton.corners[0]) - expected[0];
      for (std::size_t i = 0; i < expected.size(); ++i)
        EXPECT_LT(PlanScene::At(carton.corners[i]).DistanceTo(expected[i] + shift), Near) << i;
    }
  }
}

// The net of a tray: a flap on each side of its base. Both its flanks lie in one line with an edge of that.
TEST(Trays, KeepTheirBaseWhenAFlapGetsAnotherAngle) {
  enum { Front, FrontFlank, BackFlank = 5 };
  for (const bool isToCrease : {false, true}) {
    SCOPED_TRACE(isToCrease);
    const Profile tray({{0, 0},
                        {100, 0},
                        {100, 40},
                        {140, 40},
                        {140, 120},
                        {100, 120},
                        {100, 160},
                        {0, 160},
                        {0, 120},
                        {-40, 120},
                        {-40, 40},
                        {0, 40}});
    const std::vector<int> base = {2, 5, 8, 11};
    std::vector<Element> creases;
    for (int i = 0; i < 4; ++i) creases.push_back(tray.Join(tray.corners[base[i]], tray.corners[base[(i + 1) % 4]]));
    if (isToCrease) tray.Drive(CstDistance, creases[1], creases[3]);
    const QORICst_var angle = isToCrease ? tray.Drive(CstAngle, creases[1], tray.edges[BackFlank])
                                         : tray.Drive(CstAngle, tray.edges[Front], tray.edges[FrontFlank]);
    const std::vector<QORMathPoint2D> drawn = {{100, 40}, {100, 120}, {0, 120}, {0, 40}};
    tray.Type(angle, 8);
    for (int i = 0; i < 4; ++i) EXPECT_LT(tray.At(tray.corners[base[i]]).DistanceTo(drawn[i]), Near) << i;
  }
}

// A carton with a fold between its panel and the flap.
struct GlueFlap : Plan {
  void ExpectPlaces(double width, double slope) const {
    const double x = At(corners[1]).x;
    const QORMathPoint2D places[] = {{x - width, slope * width},      {x, 0}, {x + 80, 0}, {x + 80, 120}, {x, 120},
                                     {x - width, 120 - Slope * width}};
    for (int i = 0; i < 6; ++i) EXPECT_NEAR(At(corners[i]).DistanceTo(places[i]), 0, Near) << i;
  }

  static constexpr double Slope = 4.0 / 15;
  const Element corners[6] = {Point({0, 4}),    Point({15, 0}),   Point({95, 0}),
                              Point({95, 120}), Point({15, 120}), Point({0, 116})};
  const Element lower = Join(corners[0], corners[1]), upper = Join(corners[4], corners[5]),
                edge = Join(corners[5], corners[0]), fold = Join(corners[1], corners[4]),
                panel[3] = {Join(corners[1], corners[2]), Join(corners[2], corners[3]), Join(corners[3], corners[4])};
};

// These get longer, wherever the width is measured from, and the edge gets shorter than the fold.
TEST(GlueFlaps, GetWiderBetweenTheirFlanks) {
  for (const bool isFromTheFold : {false, true}) {
    SCOPED_TRACE(isFromTheFold ? "from the fold" : "from its edge");
    const GlueFlap flap;
    const QORICst_var width =
        isFromTheFold ? flap.Drive(CstDistance, flap.fold, flap.edge) : flap.Drive(CstDistance, flap.edge, flap.fold);
    for (const double typed : {18.0, 12.0, 25.0, 15.0}) {
      SCOPED_TRACE(typed);
      ASSERT_TRUE(flap.Type(width, typed));
      flap.ExpectPlaces(typed, GlueFlap::Slope);
    }
  }
}

// The panel keeps its height, also when the angle is measured from the edge of the flap.
TEST(GlueFlaps, TurnTheirFlankAboutTheFold) {
  for (const bool isFromTheFold : {false, true})
    for (const bool isFlankFirst : {false, true}) {
      SCOPED_TRACE(testing::Message() << isFromTheFold << isFlankFirst);
      const GlueFlap flap;
      const Element& other = isFromTheFold ? flap.fold : flap.edge;
      const QORICst_var angle =
          isFlankFirst ? flap.Drive(CstAngle, flap.lower, other) : flap.Drive(CstAngle, other, flap.lower);
      for (const double more : {5, -3, 8}) {
        const double typed = flap.Get(angle) + more, before = flap.At(flap.corners[0]).y / 15;
        ASSERT_TRUE(flap.Type(angle, typed));
        const double slope = std::abs(std::tan((90 - typed) * QORDegreeToRadian));
        EXPECT_NE(slope, before);
        flap.ExpectPlaces(15, slope);
      }
    }
}

// It is divided like a carton, but its bays are no flaps.
TEST(Shelves, StayInTheirCornerWhenABayGetsWider) {
  const Profile shelf({{0, 0}, {900, 0}, {1800, 0}, {1800, 400}, {1800, 800}, {900, 800}, {0, 800}, {0, 400}});
  const Element middle = shelf.Point({900, 400});
  for (const int end : {1, 3, 5, 7}) shelf.Join(middle, shelf.corners[end]);
  shelf.Type(shelf.Drive(CstLength, shelf.edges[0]), 100);
  for (const int corner : {0, 6, 7})
    EXPECT_LT(PlanScene::At(shelf.corners[corner]).DistanceTo(shelf.drawn[corner]), Near) << corner;
}

TEST(Shelves, StandOnTheirFloorWhenTheLowestGetsHigher) {
  const Profile shelf({{0, 0}, {0, 600}, {0, 1200}, {0, 1800}, {900, 1800}, {900, 1200}, {900, 600}, {900, 0}});
  for (const int end : {1, 2}) shelf.Join(shelf.corners[end], shelf.corners[7 - end]);
  shelf.Type(shelf.Drive(CstLength, shelf.edges[0]), 100);
  shelf.ExpectMoved({1, 2, 3, 4, 5, 6}, 100);
}

// Two lines lead from the corners of its lock side to the middle of the side that it is hung on.
TEST(Lockers, KeepTheSignOnWhichSideTheirDoorIsHung) {
  enum Side { Bottom, Right, Top, Left };
  for (const int hung : {Left, Right})
    for (const auto& [from, to, more] : {std::tuple(Left, Right, 50), {Left, Right, -50}, {Bottom, Top, 40}}) {
      SCOPED_TRACE(testing::Message() << "hung on side " << hung << ", typed to side " << to << ", by " << more);
      const Profile door({{0, 0}, {400, 0}, {400, 300}, {0, 300}});
      const Element &start = door.corners[hung], &end = door.corners[(hung + 1) % 4];
      const auto getMiddle = [&] { return PlanScene::At(start) + 0.5 * (PlanScene::At(end) - PlanScene::At(start)); };
      const Element tip = door.Point(getMiddle());
      for (const int corner : {2, 3}) door.Join(door.corners[(hung + corner) % 4], tip);
      door.Type(door.Drive(CstDistance, door.edges[from], door.edges[to]), more);
      if (to == Right)
        door.ExpectMoved({1, 2}, QORMathVector2D(more, 0));
      else
        door.ExpectMoved({2, 3}, more);
      EXPECT_LT(PlanScene::At(tip).DistanceTo(getMiddle()), Near);
    }
}

}  // namespace
