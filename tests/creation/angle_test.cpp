// Angles between drawn lines: which of them is shown, and where.
#include <gtest/gtest.h>

#include <cmath>

#include "host/features/undo.h"
#include "host/knowledge/parameter.h"
#include "host/runtime/system.h"
#include "interfaces/lifecycle.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnServices.h"
#include "tests/creation/drawn.h"
#include "tests/creation/drawn_scene.h"

namespace {

// Lines picked either way round, and the dimension between them, beside them or behind them.
TEST_F(DimensionCreation, ShowsTheAngleInWhichItStands) {
  const auto at = [](double degrees) { return QORMathPoint2D(50, 0).Rotated({}, degrees * QORDegreeToRadian); };
  const struct {
    double first, second, place, degrees;
  } cases[] = {{0, 30, 15, 30},   {30, 0, 15, 30},    {30, 0, 200, 330}, {0, 30, 100, 30},
               {0, 180, 90, 180}, {0, 180, 270, 180}, {180, 0, 80, 180}, {150, 0, 75, 150},
               {30, 0, 30, 30},   {30, 0, 0, 30},     {77, 12, 12, 65},  {77, 12, 77, 65}};
  for (const auto& each : cases) {
    SCOPED_TRACE(testing::Message() << each.first << " to " << each.second << " degrees, placed at " << each.place);
    const std::vector<Pick> picks{{scene.Line({0, 0}, at(each.first)), at(each.first)},
                                  {scene.Line({0, 0}, at(each.second)), at(each.second)}};
    const QORMathPoint2D place = at(each.place);
    const Dimension angle = Create(DrwDimAngle, picks, &place.x);
    ASSERT_TRUE(angle.feature);
    EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, each.degrees, 1e-6);
    const auto [start, end] = angle.GetEnds();
    EXPECT_NEAR((start - QORMathPoint2D()).GetOrientedAngleTo(end - QORMathPoint2D()), angle.GetValue(), 1e-6);
    const double toPlace = (start - QORMathPoint2D()).GetOrientedAngleTo(place - QORMathPoint2D());
    EXPECT_TRUE(toPlace < angle.GetValue() || each.degrees < 180) << "the line misses its place";
  }
  const Dimension unplaced =
      Create(DrwDimAngle, {{scene.Line({0, 0}, at(40)), at(40)}, {scene.Line({0, 0}, at(0)), at(0)}}, nullptr);
  EXPECT_NEAR(unplaced.GetValue() * QORRadianToDegree, 40, 1e-6);
}

// One line after the other. On its way, the first one passes the parallel.
TEST_F(DimensionCreation, KeepsAnAngleWhoseLinesTurnTogether) {
  const struct {
    QORMathPoint2D first[2], second[2], place;
    double degrees;
  } cases[] = {{{{52, 58}, {-65, 67}}, {{-2, -14}, {49, 66}}, {35, -66}, 90},
               {{{45, 44}, {25, 73}}, {{-71, -1}, {39, 22}}, {-16, -66}, 180},
               {{{-78, 58}, {-36, 26}}, {{27, -66}, {-29, -78}}, {-52, -36}, 90},
               {{{-20, 51}, {-12, 18}}, {{43, -16}, {60, 68}}, {-42, -78}, 270},
               {{{18, 29}, {74, 53}}, {{29, 31}, {51, 23}}, {90, 29}, 285},
               {{{48, 53}, {41, 43}}, {{19, 25}, {27, 58}}, {5, 14}, 75},
               {{{73, 53}, {16, 55}}, {{7, 54}, {83, 25}}, {78, 60}, 285}};
  for (const auto& [first, second, place, degrees] : cases) {
    SCOPED_TRACE(testing::Message() << "line at " << first[0].x << " turned by " << degrees);
    const QORISpecObject_var lines[] = {scene.Line(first[0], first[1]), scene.Line(second[0], second[1])};
    const std::vector<Pick> picks{{lines[0], first[0] + 0.7 * (first[1] - first[0])},
                                  {lines[1], second[0] + 0.7 * (second[1] - second[0])}};
    const Dimension angle = Create(DrwDimAngle, picks, &place.x);
    ASSERT_TRUE(angle.feature);
    const double before = angle.GetValue();
    const QORMathTransformation2D turn(QORMath2x2Matrix::Rotation(degrees * QORDegreeToRadian), {5, 7});
    for (const QORISpecObject_var& line : lines) {
      QORSketchServices::Transform(line, turn);
      QORUpdateContainer(scene.GetContainer());
    }
    EXPECT_NEAR(angle.GetValue(), before, 1e-9);
  }
}

// That of a switch stands beside its diverging track, also in the switch for the other hand.
TEST_F(DimensionCreation, KeepsTheValueOfAnAngleByItsLineWhenBothAreMirrored) {
  const auto at = [](double degrees) { return QORMathPoint2D(70, 0).Rotated({}, degrees * QORDegreeToRadian); };
  for (const double beside : {10, 55, 85}) {
    SCOPED_TRACE(beside);
    const QORISpecObject_var lines[] = {scene.Line({0, 0}, at(0)), scene.Line({0, 0}, at(70))};
    const QORMathPoint2D place = at(35);
    const Dimension angle = Create(DrwDimAngle, {{lines[0], at(0)}, {lines[1], at(70)}}, &place.x);
    ASSERT_TRUE(angle.feature);
    angle.dimension->PositionFromPoint(at(beside), DimMovesValue, DimSectorFromPoint);
    const auto getPlace = [&angle] {
      QORMathPoint2D value;
      angle.dimension->GetYqValuePosition(&value.x, DimValueAsDrawn);
      return value;
    };
    for (const QORMathTransformation2D& mirror :
         {QORMathTransformation2D({{1, 0}, {0, -1}}, {0, -30}), {{{-1, 0}, {0, 1}}, {240, 0}}}) {
      const QORMathPoint2D before = getPlace();
      for (const QORISpecObject_var& line : lines) QORSketchServices::Transform(line, mirror);
      QORUpdateContainer(scene.GetContainer());
      EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, 70, 1e-6);
      EXPECT_LT(getPlace().DistanceTo(mirror * before), 1e-6);
    }
  }
}

// A sundial for the other hemisphere, and then for another latitude: its marks are drawn anew one after the other, and
// cross each other on their way.
TEST_F(DimensionCreation, StaysBetweenMarksThatAreDrawnAnew) {
  for (const auto& [first, next, y] :
       {std::tuple(7.13, 12.88, -37.87), {11.22, 10.26, -4.68}, {12.05, 7.82, 47.36}, {10, 11.11, -19.36}}) {
    SCOPED_TRACE(y);
    const auto at = [y = y](double degrees, double distance) {
      return QORMathPoint2D(10, y) +
             distance * (QORMathPoint2D(1, 0).Rotated({}, degrees * QORDegreeToRadian) - QORMathPoint2D());
    };
    const auto getDegrees = [](int mark, double pitch) { return 90 - (mark - 1) * pitch; };
    std::vector<QORISpecObject_var> marks;
    std::vector<Pick> picks;
    for (const int mark : {0, 1, 2}) {
      const double degrees = getDegrees(mark, first);
      marks.push_back(scene.Line(at(degrees, 20), at(degrees, 80)));
      picks.push_back({marks.back(), at(degrees, 55)});
    }
    const QORMathPoint2D places[] = {at(getDegrees(0, first) - 1, 90), at(getDegrees(1, first) - 1, 90)};
    const Dimension angles[] = {Create(DrwDimAngle, {picks[0], picks[1]}, &places[0].x),
                                Create(DrwDimAngle, {picks[1], picks[2]}, &places[1].x)};
    QORUpdateContainer(scene.GetContainer());
    for (const QORISpecObject_var& mark : marks) QORSketchServices::Transform(mark, {{{1, 0}, {0, -1}}, {0, 3}});
    QORUpdateContainer(scene.GetContainer());
    for (const Dimension& angle : angles) EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, first, 1e-6);
    for (const int mark : {0, 1, 2}) {
      const QORMathPoint2D start = at(getDegrees(mark, next), 20), end = at(getDegrees(mark, next), 80);
      QORSketchServices::SetLine(marks[mark], &start.x, &end.x);
    }
    QORUpdateContainer(scene.GetContainer());
    for (const Dimension& angle : angles) EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, next, 1e-6);
  }
}

TEST_F(DimensionCreation, FollowsAMarkThatIsDraggedBeyondHalfATurn) {
  const auto at = [](double degrees, double distance) {
    return QORMathPoint2D(distance, 0).Rotated({}, degrees * QORDegreeToRadian);
  };
  const QORISpecObject_var resting = scene.Line(at(0, 30), at(0, 100)), dragged = scene.Line(at(128, 30), at(128, 100));
  const QORMathPoint2D place = at(64, 60);
  const Dimension angle = Create(DrwDimAngle, {{resting, at(0, 55)}, {dragged, at(128, 55)}}, &place.x);
  QORUpdateContainer(scene.GetContainer());
  for (const double degrees : {165, 202, 231}) {
    const QORMathPoint2D start = at(degrees, 30), end = at(degrees, 100);
    QORSketchServices::SetLine(dragged, &start.x, &end.x);
  }
  QORUpdateContainer(scene.GetContainer());
  EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, 231, 1e-6);
}

// As the sides of a casting with a little draft: they meet far away, and on the other side when the draft is reversed.
TEST_F(DimensionCreation, KeepsAnAngleBesideLinesThatAreAlmostParallel) {
  const QORMathPoint2D corner(0, 40);
  const auto turn = [&](double degrees) {
    return QORMathTransformation2D::Rotation(corner, degrees * QORDegreeToRadian);
  };
  for (const bool isLowerFirst : {true, false})
    for (const double x : {120.0, 50.0, -15.0}) {
      SCOPED_TRACE(testing::Message() << (isLowerFirst ? "lower" : "upper") << " line first, placed at " << x);
      const QORISpecObject_var lower = scene.Line({-60, 0}, {100, 0}), upper = scene.Line(corner, {100, 40});
      double present = -2;
      QORSketchServices::Transform(upper, turn(present));
      const std::vector<Pick> picks{{lower, {50, 0}}, {upper, {50, 38}}};
      const QORMathPoint2D place(x, 20);
      const Dimension angle =
          Create(DrwDimAngle, isLowerFirst ? picks : std::vector<Pick>(picks.rbegin(), picks.rend()), &place.x);
      ASSERT_TRUE(angle.feature);
      const auto expect = [&](double degrees, double at) {
        SCOPED_TRACE(testing::Message() << "turned by " << degrees);
        EXPECT_FALSE(angle.IsMarked());
        EXPECT_NEAR(angle.GetValue() * QORRadianToDegree, std::abs(degrees), 1e-6);
        const auto [start, end] = angle.GetEnds();
        EXPECT_NEAR(start.x, at, 5);
        EXPECT_NEAR(end.x, at, 5);
      };
      expect(present, x);
      constexpr double meetingOnLower = 40;
      for (const double next : {-1.0, -4.0, meetingOnLower, 0.5, 3.0, -0.25, -2.0}) {
        const Step step;
        QORSketchServices::Transform(upper, turn(next - present));
        QORUpdateContainer(scene.GetContainer());
        present = next;
        if (next != meetingOnLower) expect(next, x);
      }
      for (int i = 0; i < 3; ++i) QORUndoManager::Undo();
      expect(0.5, x);
      for (int i = 0; i < 3; ++i) QORUndoManager::Redo();
      expect(-2, x);
      for (const QORISpecObject_var& line : {lower, upper})
        QORSketchServices::Transform(line, QORMathTransformation2D({}, {700, 300}));
      QORUpdateContainer(scene.GetContainer());
      expect(-2, x + 700);
    }
}

// It shows twice what it measures.
TEST_F(DimensionCreation, KeepsHalfAnAngleWithinAFullTurn) {
  const QORISpecObject_var axis = scene.Line({0, 0}, {100, 0}), side = scene.Line({0, 0}, {80, 60});
  for (const bool isAxisFirst : {true, false})
    for (const QORMathPoint2D& place : {QORMathPoint2D(50, 10), {-50, 10}, {20, -50}, {0, 60}}) {
      QORDimensionDefinition record(DrwDimAngle);
      record.SetDimElement(isAxisFirst ? 0 : 1, axis, {70, 0}, AnnPickElement);
      record.SetDimElement(isAxisFirst ? 1 : 0, side, {40, 30}, AnnPickElement);
      record.SetLocationPoint(place);
      record.SetHalfDimMode(1);
      QORVar<QORIDrwDimDimension> made;
      ASSERT_EQ(QORDrwDimFactory(scene.view).CreateDimension(&record, made.Receive()), S_OK);
      for (int update = 0; update < 2; ++update) {
        EXPECT_LE(made->GetValue()->GetValue(), QORPI) << isAxisFirst << " at " << place.x << " " << place.y;
        QORIDrwDimDimensionMdl_var(made)->Build(DrwOriginUpdate);
      }
    }
}

// Its line runs from the axis to the side, whichever lies first, and has its arrow there.
TEST_F(DimensionCreation, DrawsHalfAnAngleBetweenItsLines) {
  const QORMathPoint2D low(50, 0), high = low.Rotated({}, QORPI / 6), between = low.Rotated({}, QORPI / 12);
  const Pick lower{scene.Line({0, 0}, low), low}, upper{scene.Line({0, 0}, high), high};
  QORDimensionDefinition record(DrwDimAngle);
  record.SetHalfDimMode(1);
  for (const auto& [axis, side] : {std::pair(lower, upper), {upper, lower}}) {
    const Dimension angle = Create(record, {axis, side}, between);
    ASSERT_TRUE(angle.feature);
    const LegacyDimensionLayout& layout = ElementOf(angle).Layout();
    ASSERT_EQ(layout.line.size(), 1u);
    EXPECT_LT(layout.line[0].p1.DistanceTo(low), 1e-6);
    EXPECT_LT(layout.line[0].p2.DistanceTo(high), 1e-6);
    ASSERT_EQ(layout.symbols.size(), 1u);
    EXPECT_LT(layout.symbols[0].tip.DistanceTo(side.point), 1e-6);
  }
}

}  // namespace
