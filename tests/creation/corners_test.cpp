// Where round features overlap, or a bore opens the face that another one is in, several corners have one name. What
// was measured to one of them never goes on to another.
#include <cmath>

#include "tests/creation/part_scene.h"

namespace {

const double half = std::sqrt(75.0);  // of the line between the corners of circles of 10 mm, 10 mm apart
const QORMathPoint2D lower(50, 30 - half), upper(50, 30 + half);

class OverlappingRounds : public PartDimension {
 protected:
  void SetUp() override {
    QORDeleteFeature(plate.left);
    QORDeleteFeature(plate.right);
  }
  QORISpecObject_var AddBoss(const QORMathPoint2D& centre, double radius) const {
    return QORPartBuilder::AddPad(plate.tool, {{0, 0, 5}, {1, 0, 0}, {0, 1, 0}}, {5, centre.x, centre.y, radius}, 15);
  }
  // On the upper face of the plate.
  ItemPick PickCorner(const QORMathPoint2D& at) const {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
      if (const QORVertex_var vertex = item->GetVertex()) {
        const QORMathPoint point = vertex->GetPoint()->GetPoint();
        if (std::hypot(point.x - at.x, point.y - at.y, point.z - 10) < 1e-6) return {item, at};
      }
    ADD_FAILURE() << "no corner at " << at.x << ' ' << at.y;
    return {};
  }
  void ExpectMarked(const QORIDrwDimDimension_var& dimension, double value) const {
    EXPECT_TRUE(IsMarked(dimension));
    EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6);
  }
  void ExpectCornersToBeKept() {
    Sheet::Update(view);
    const QORIDrwDimDimension_var
        width = CreateDimension(view, DrwDimDistance, {PickCorner(lower), PickCorner(upper)}, {20, 30}),
        toUpper = CreateDimension(view, DrwDimDistance, {{FindItem({10, 0}), {10, 0}}, PickCorner(upper)}, {-10, 30}),
        toLower = CreateDimension(view, DrwDimDistance, {{FindItem({10, 0}), {10, 0}}, PickCorner(lower)}, {-20, 30});
    Expect(width, 2 * half);
    const QORISpecObject_var cover = AddBoss(upper, 4);
    QORUpdateContainer(sheet.GetContainer());
    ExpectMarked(width, 2 * half);  // it said 0
    ExpectMarked(toUpper, upper.y);
    Expect(toLower, lower.y);
    QORDeleteFeature(cover);
    Expect(width, 2 * half);
    Expect(toUpper, upper.y);
  }
};

TEST_F(OverlappingRounds, KeepTheirCornersWhereTwoBossesMeet) {
  AddBoss({45, 30}, 10);
  AddBoss({55, 30}, 10);
  ExpectCornersToBeKept();
}

TEST_F(OverlappingRounds, KeepTheirCornersWhereTwoHolesMeet) {
  plate.AddHole(45, 30, 20);
  plate.AddHole(55, 30, 20);
  ExpectCornersToBeKept();
}

// A boss stands in a groove and grows out of its wall at x = 46 and x = 54.
TEST_F(OverlappingRounds, KeepTheirSideWhenAGrooveIsCutLater) {
  const QORISpecObject_var groove = AddBox({-20, 36}, {140, 44}, 6, 46, 1);
  AddBoss({50, 39}, 5);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  const QORIDrwDimDimension_var left = Create(DrwDimDistance, {{{0, 3}}, {{46, 8}}}, {20, 40}),
                                right = Create(DrwDimDistance, {{{0, 3}}, {{54, 8}}}, {20, 50});
  Expect(left, 46);
  Expect(right, 54);
  groove->ChangeFather("Features", plate.tool, "Features");  // now it comes last, and cuts the boss, too
  Expect(left, 46);
  Expect(right, 54);
}

// ------------------------------------------------------------------------------------------------ Cut off by a bore

class BoredCorner : public PartDimension {
 protected:
  QORISpecObject_var Bore(const QORMathPoint& from, const QORMathVector& way, double diameter, double depth) const {
    return QORPartBuilder::AddHole(plate.tool, from, way, diameter, depth);
  }
  ItemPick FindCorner(const QORMathPoint2D& point) const {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
      if (const IDMPoint2D_var corner = item; corner && item->GetVertex())
        if (QORMathPoint2D at; SUCCEEDED(corner->GetPointData(&at.x)) && at.DistanceTo(point) < 1e-6)
          return {item, point};
    return {nullptr, point};
  }
};

// A bore along x opens the upper face, so that the rim of a hole has four corners there. Another bore takes both at the
// left: the distance must not go on to the right.
TEST_F(BoredCorner, IsMissedByItsDistance) {
  plate.SetDiameter(plate.right, 16);
  Bore({-5, 30, 8}, {1, 0, 0}, 8, 150);
  const QORISpecObject_var other = Bore({30, -5, 6}, {0, 1, 0}, 6, 41);
  Sheet::Update(view);
  const QORMathPoint2D corner(70 - std::sqrt(52.0), 30 + std::sqrt(12.0)), end(100, 60);
  const QORIDrwDimDimension_var distance =
      CreateDimension(view, DrwDimDistance, {FindCorner(corner), FindCorner(end)}, {80, 90});
  Expect(distance, corner.DistanceTo(end));
  QORFields(other).SetReals("Origin", {corner.x, -5, 8});
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsMarked(distance)) << "says " << distance->GetValue()->GetValue();
}

// An edge of a window ends in a bore that is older than the window. A thicker plate has more of that edge above it.
TEST_F(BoredCorner, StaysTheEndOfItsEdge) {
  Bore({40, -5, 10.5}, {0, 1, 0}, 4, 100);
  AddBox({40, 45}, {55, 57}, -1, 100, 1);
  view = sheet.Show(plate.GetRoot(), {{0, 0, 0}, {0.6, 0.8, 0}, {0, 0, 1}});  // shows each edge by itself
  const QORIDrwDimDimension_var length = Create(DrwDimLength, {{{69.6, 4}}}, {90, 4});
  Expect(length, 8.5);
  QORFields(plate.pad).SetReals("Size", {20});
  Expect(length, 8.5);
}

// They have four there.
TEST_F(PartDimension, MissesTheCornerOfTwoBoresThatCrossInTheUpperFace) {
  struct Bore {
    double at, height, radius;
  };
  struct Case {
    Bore alongX, alongY;
  };
  for (const auto& [alongX, alongY] : {Case{{20, 14, 5}, {70, 11, 6}},
                                       {{38, 15, 6}, {34, 12, 6}},
                                       {{24, 14, 3}, {39, 12, 4}},
                                       {{30, 11, 5}, {30, 13, 3}}}) {
    QORDocument* const document = QORPartBuilder::CreatePart("Plate");
    const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
    QORPartBuilder::AddPad(tool, {}, {-40, 0, 1, 100, 0, 1, 100, 60, 1, -40, 60}, 15);
    QORPartBuilder::AddPad(tool, {{15, 0, 0}, {0, 1, 0}, {0, 0, 1}}, {5, alongX.at, alongX.height, alongX.radius}, 70,
                           1);
    QORPartBuilder::AddPad(tool, {{0, 60, 0}, {1, 0, 0}, {0, 0, 1}}, {5, alongY.at, alongY.height, alongY.radius}, 58,
                           1);
    const double wide = std::sqrt(alongY.radius * alongY.radius - std::pow(15 - alongY.height, 2)),
                 deep = std::sqrt(alongX.radius * alongX.radius - std::pow(15 - alongX.height, 2));
    for (const int side : {-1, 1})
      for (const int end : {-1, 1}) {
        const QORMathPoint2D corner(alongY.at + side * wide, alongX.at + end * deep);
        SCOPED_TRACE(testing::Message() << "corner at " << corner.x << ", " << corner.y);
        QORDeleteFeature(view);
        view = sheet.Show(QORPartBuilder::GetRoot(document), Sheet::Top());
        QORIDrawItem_var shown;
        for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
          if (const QORVertex_var vertex = item->GetVertex())
            if (vertex->GetPoint()->GetPoint().DistanceTo({corner.x, corner.y, 15}) < 1e-5) shown = item;
        ASSERT_TRUE(shown);
        const QORIDrwDimDimension_var distance =
            CreateDimension(view, DrwDimDistance, {{FindItem({-40, 2}), {-40, 2}}, {shown, corner}}, {0, 80});
        Expect(distance, corner.x + 40);
        for (const int cuts : {0, 1}) {
          const QORISpecObject_var other =
              QORPartBuilder::AddPad(tool, {{0, 0, -5}, {1, 0, 0}, {0, 1, 0}}, {5, corner.x, corner.y, 2}, 30, cuts);
          QORUpdateContainer(sheet.GetContainer());
          EXPECT_TRUE(IsMarked(distance)) << (cuts ? "cut away" : "covered") << ": says "
                                          << distance->GetValue()->GetValue() << " for " << corner.x + 40;
          QORDeleteFeature(other);
          Expect(distance, corner.x + 40);
        }
      }
  }
}

}  // namespace
