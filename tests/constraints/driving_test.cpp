// Driving constraints: what may move is moved until every value holds.
#include <algorithm>
#include <cmath>
#include <numeric>
#include <random>

#include "host/drawing/toolboxes.h"
#include "host/features/fields.h"
#include "host/features/undo.h"
#include "tests/constraints/constraint_scene.h"

using DrivingTest = ConstraintTest;

// Either line could give way, and the solver picks the second. It starts 5 above the first: a
// distance of 8 lifts it by 3, and an angle of 90 degrees turns it about its start, which takes
// its end from (10, 5) to (0, 15).
TEST_F(DrivingTest, TheSecondElementMovesAndTheFirstStays) {
  const struct {
    const char* what;
    int kind;
    double value;
    QORMathPoint2D start, end;  // of the second line afterwards
  } cases[] = {
      {"distance", CstDistance, 8, {0, 8}, {10, 8}},
      {"angle", CstAngle, 90, {0, 5}, {0, 15}},
  };
  for (const auto& c : cases) {
    // Both rounds draw into the same view, so the second solution has to keep the distance of the
    // first round true as well.
    const auto first = scene.Line({0, 0}, {10, 0}), second = scene.Line({0, 5}, {10, 5});
    const QORICst_var constraint = Drive(c.kind, first, second, c.value);
    ASSERT_TRUE(constraint) << c.what;
    ExpectLine(second, {0, 5}, {10, 5});  // not before it is asked for
    EXPECT_EQ(scene.view->GetSketch()->Recompute(), S_OK) << c.what;
    ExpectLine(first, {0, 0}, {10, 0});
    ExpectLine(second, c.start, c.end);
  }
}

// SetValue solves at once, without a call of Recompute. The line goes 3 across and 4 up, which is
// a length of 5. Twice that length keeps the start and the direction and puts the end at (1 + 6, 1
// + 8).
TEST_F(DrivingTest, ALineGetsItsLengthAndACircleItsRadius) {
  const auto line = scene.Line({1, 1}, {4, 5}), hole = scene.Circle({3, 3}, 5);
  const QORICst_var length = Drive(CstLength, line, nullptr, 5), radius = Drive(CstRadius, hole, nullptr, 5);
  length->SetValue(10);
  radius->SetValue(2.5);
  ExpectLine(line, {1, 1}, {7, 9});
  EXPECT_NEAR(QORI2DCircle_var(hole)->GetRadius(), 2.5, Near);

  // What can't be leaves the line and the value.
  length->SetValue(-3);
  ExpectLine(line, {1, 1}, {7, 9});
  EXPECT_NEAR(Value(length), 10, Near);
}

TEST_F(DrivingTest, LinesBecomeParallelWhereTheirDistanceIsDriven) {
  const auto first = scene.Line({0, 0}, {10, 0}), second = scene.Line({0, 4}, {10, 6});
  Drive(CstDistance, first, second, 7);
  EXPECT_EQ(scene.view->GetSketch()->Recompute(), S_OK);
  // The second line is sqrt(10 * 10 + 2 * 2) = 2 * sqrt(26) long and has its middle at (5, 5). It
  // turns about that middle, keeps its length and is lifted to y = 7, so it reaches sqrt(26) to
  // either side of x = 5.
  const double half = std::sqrt(26);
  ExpectLine(second, {5 - half, 7}, {5 + half, 7});
}

TEST_F(DrivingTest, FixedElementsNeverMove) {
  const auto first = scene.Line({0, 0}, {10, 0}), second = scene.Line({0, 5}, {10, 5});
  // With the second line held, the first one has to move although it would stay otherwise: 5 - 8 =
  // -3.
  QORSketchServices::SetFixed(second, 1);
  const QORICst_var gap = Drive(CstDistance, first, second, 5);
  gap->SetValue(8);
  ExpectLine(first, {0, -3}, {10, -3});
  ExpectLine(second, {0, 5}, {10, 5});

  // Now neither line can move. The distance of 20 is refused as a whole, and the 8 from before
  // stays in force.
  QORSketchServices::SetFixed(first, 1);
  gap->SetValue(20);
  ExpectLine(first, {0, -3}, {10, -3});
  EXPECT_NEAR(Value(gap), 8, Near) << "a value that can't be is refused";

  const auto third = scene.Line({0, 1}, {10, 1});
  // An axis can't move, so the first element does. It starts above the axis and stays on that
  // side. The solution also succeeds because the refused 20 has left nothing behind.
  Drive(CstDistance, third, Axis(1), 30);
  EXPECT_EQ(scene.view->GetSketch()->Recompute(), S_OK);
  ExpectLine(third, {0, 30}, {10, 30});
}

TEST_F(DrivingTest, AnUpdateBringsEditedElementsBackInLine) {
  const auto first = scene.Line({0, 0}, {10, 0}), second = scene.Line({0, 5}, {10, 5});
  const QORISpecObject_var gap = Drive(CstDistance, first, second, 5);
  EXPECT_EQ(gap->Update(nullptr), 0);
  const double start[] = {0, 2}, end[] = {10, 2};
  // The edited line keeps its new place and the other one follows, 2 + 5 = 7. The edit is not
  // taken back to make the distance true.
  QORSketchServices::SetLine(first, start, end);
  EXPECT_EQ(gap->Update(nullptr), 0);
  ExpectLine(first, {0, 2}, {10, 2});
  ExpectLine(second, {0, 7}, {10, 7});
  EXPECT_TRUE(gap->IsUpToDate(nullptr));

  QORSketchServices::SetFixed(first, 1);
  QORSketchServices::SetFixed(second, 1);
  QORSketchServices::SetLine(first, end, start);
  // Being fixed binds the solver but not SetLine. The first line now runs from (0, 3) to (10, 2),
  // no longer parallel to the second, and since neither may be moved the update has to fail.
  const double wrong[] = {0, 3};
  QORSketchServices::SetLine(first, wrong, end);
  EXPECT_NE(gap->Update(nullptr), 0) << "a value that is not true is no success";
}

TEST_F(DrivingTest, ContradictionsLeaveTheSketchAsItIs) {
  const auto first = scene.Line({0, 0}, {10, 0}), second = scene.Line({0, 5}, {10, 5});
  Drive(CstDistance, first, second, 8);
  // The same two lines in the other order can't be both 8 and 9 apart. The solver answers S_FALSE
  // and writes nothing, so no line is left half way.
  Drive(CstDistance, second, first, 9);
  EXPECT_EQ(scene.view->GetSketch()->Recompute(), S_FALSE);
  ExpectLine(first, {0, 0}, {10, 0});
  ExpectLine(second, {0, 5}, {10, 5});
}

// Coordinates can't be any finer, least of all far from the origin.
TEST_F(DrivingTest, WhatIsThereButForRoundingStaysThere) {
  const auto first = scene.Line({0, 0}, {10, 0}), second = scene.Line({0, 5}, {10, 5});
  const QORICst_var gap = Drive(CstDistance, first, second, 5);
  // This differs from 5 by a hundredth of Near. The parameter has to keep the number exactly as
  // given, so it is compared without a tolerance.
  constexpr double typed = 5 + 1e-8;
  gap->SetValue(typed);
  EXPECT_EQ(Value(gap), typed);
  ExpectLine(second, {0, 5}, {10, 5});
}

TEST_F(DrivingTest, APointThatLostItsCurveGetsNoValue) {
  const auto first = scene.Line({0, 0}, {10, 0}), second = scene.Line({0, 5}, {10, 5});
  // The point has its place only through the second line. When that line is deleted, nothing is
  // left to drive, so the new value is refused and the parameter keeps the 5 it was created with.
  const QORICst_var gap = Drive(CstDistance, first, factory->CreatePointOnCurve(second, 4.0), 5);
  QORDftModelToolbox::DeleteSpec(second);
  gap->SetValue(7);
  EXPECT_EQ(Value(gap), 5);
}

TEST_F(DrivingTest, JoinedLinesStayJoined) {
  // A triangle: its base grows, its other sides follow.
  const QORMathPoint2D corners[] = {{0, 0}, {10, 0}, {5, 8}};
  QORISpecObject_var points[3], lines[3];
  for (int i = 0; i < 3; ++i) points[i] = Point(corners[i]);
  for (int i = 0; i < 3; ++i) {
    lines[i] = scene.Line(corners[i], corners[(i + 1) % 3]);
    // One point object is the end of a line and the start of the next, and the remainder by 3
    // closes the ring. Sharing these points is what joins the lines.
    QORFields(lines[i]).SetObject("StartPoint", points[i]);
    QORFields(lines[i]).SetObject("EndPoint", points[(i + 1) % 3]);
  }
  const QORICst_var base = Drive(CstLength, lines[0], nullptr, 10);
  // The start of the base stays and its far corner moves to (14, 0). The second side begins at
  // that corner and follows, while the tip at (5, 8) doesn't move.
  base->SetValue(14);
  ExpectLine(lines[0], {0, 0}, {14, 0});
  ExpectLine(lines[1], {14, 0}, {5, 8});
  ExpectLine(lines[2], {5, 8}, {0, 0});
  EXPECT_NEAR(Place(points[1]).DistanceTo({14, 0}), 0, Near);

  // With the far end held, the near one gives way.
  QORSketchServices::SetFixed(points[1], 1);
  // The length shrinks from the other end this time, 14 - 10 = 4, and the third side ends at the
  // corner that moved.
  base->SetValue(10);
  ExpectLine(lines[0], {4, 0}, {14, 0});
  ExpectLine(lines[2], {5, 8}, {4, 0});
}

TEST_F(DrivingTest, AnalysisKnowsWhatIsTied) {
  const QORI2DConstraintAnalysis_var analysis = scene.view;
  const auto first = scene.Line({0, 0}, {10, 0}), second = scene.Line({0, 5}, {10, 5});
  // The first array names the same lines in the other order, the second adds an axis as a third
  // element.
  const QORBaseUnknown_var turned[] = {second, first, nullptr}, along[] = {first, second, Axis(2)};
  int status = -1;
  QORBaseUnknown_var found;
  Measure(CstDistance, first, second);
  EXPECT_EQ(analysis->AnalyseConstraint(CstDistance, turned, status, found), S_OK);
  EXPECT_EQ(status, 1) << "a measured one ties nothing";
  const QORBaseUnknown_var driving = Drive(CstDistance, first, second, 5);
  // Status 0 says that a driving constraint of this kind ties the elements already, and found then
  // holds it. Status 1 says that there is none. The order of the elements doesn't matter, but
  // another kind or an added axis makes it a different constraint.
  EXPECT_EQ(analysis->AnalyseConstraint(CstDistance, turned, status, found), S_OK);
  EXPECT_EQ(status, 0);
  EXPECT_EQ(found, driving);
  analysis->AnalyseConstraint(CstAngle, turned, status, found);
  EXPECT_EQ(status, 1);
  analysis->AnalyseConstraint(CstDistance, along, status, found);
  EXPECT_EQ(status, 1);

  QORSketchServices::SetFixed(second, 1);
  // A held element reports a single state, 11, and a diagnostic of 1, while one that reports no
  // state has a diagnostic of 5. The diagnostic is checked on each call, whatever the lambda
  // returns.
  const auto isFixed = [&](const QORBaseUnknown_var& element) {
    QORRawCollint states;
    analysis->GetElementStates(element, states);
    EXPECT_EQ(QORI2DCstDiagnostic_var(element)->GetDiagnostic(), states.Size() ? 1 : 5);
    return states.Size() == 1 && states[1] == 11;
  };
  // The origin and the axis are held without being fixed first. The first line is not, although a
  // driving distance ties it to a line that is.
  EXPECT_TRUE(isFixed(second) && isFixed(Axis(0)) && isFixed(Axis(1)));
  EXPECT_FALSE(isFixed(first));
}

TEST_F(DrivingTest, UndoGivesBackElementsAndValues) {
  const auto first = scene.Line({0, 0}, {10, 0}), second = scene.Line({0, 5}, {10, 5});
  const QORICst_var gap = Drive(CstDistance, first, second, 5);
  // The step encloses only the new value, so one undo takes back the value together with the line
  // that moved for it, and the lines and the constraint from before remain.
  QORUndoManager::Begin();
  gap->SetValue(9);
  QORUndoManager::Commit();
  ExpectLine(second, {0, 9}, {10, 9});
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  ExpectLine(second, {0, 5}, {10, 5});
  EXPECT_NEAR(Value(gap), 5, Near);
  EXPECT_EQ(QORUndoManager::Redo(), S_OK);
  ExpectLine(second, {0, 9}, {10, 9});
}

// Ends of a line, a point somewhere on it, and the centre of a hole.
TEST_F(DrivingTest, PointsOfCurvesAreDrivenWithThem) {
  const auto line = scene.Line({0, 0}, {10, 0}), hole = scene.Circle({40, 0}, 5);
  // Gives the line points for its ends and the circle one for its centre, which constraints can
  // then take as elements. A full circle gets no start.
  ASSERT_EQ(QORSketchServices::AddPoints(line), S_OK);
  ASSERT_EQ(QORSketchServices::AddPoints(hole), S_OK);
  const QORBaseUnknown_var end = QORI2DCurve_var(line)->GetEndElement();
  const QORBaseUnknown_var centre = QORI2DCircle_var(hole)->GetCenterElement();
  ASSERT_TRUE(end && centre && !QORI2DCurve_var(hole)->GetStartElement());
  // Adding points again succeeds but keeps the ones that are there, so what refers to them stays
  // good.
  EXPECT_EQ(QORSketchServices::AddPoints(line), S_OK);
  EXPECT_EQ(QORI2DCurve_var(line)->GetEndElement(), end);

  // The end lies at (10, 0) and the centre at (40, 0), which makes 30. For a distance of 20 the
  // centre, as second element, moves to (30, 0).
  QORICst_var(Drive(CstDistance, end, centre, 30))->SetValue(20);
  EXPECT_NEAR(Place(centre).DistanceTo({30, 0}), 0, Near);
  double place[2], radius;
  IDMCircle2D_var(hole)->GetCircleData(place, &radius);
  EXPECT_NEAR(QORMathPoint2D(place).DistanceTo({30, 0}), 0, Near) << "the circle goes along";
  EXPECT_NEAR(radius, 5, Near);

  const double middle[] = {5, 0};
  const auto onLine = factory->CreatePointOnCurve(line, middle);
  // The point starts on the axis, so it would be 7 away from it on either side, and only the size
  // of y is compared.
  Drive(CstDistance, Axis(1), onLine, 7);
  EXPECT_EQ(scene.view->GetSketch()->Recompute(), S_OK);
  EXPECT_NEAR(std::abs(Place(onLine).y), 7, Near);
}

TEST_F(DrivingTest, AClosedChainFindsItsShape) {
  // The corners start about 10 apart and have to end 30, 40 and 50 apart. Two constraints meet at
  // each corner, so moving one corner for one value disturbs another.
  const QORISpecObject_var corners[] = {Point({0, 0}), Point({10, 1}), Point({4, 9})};
  const double sides[] = {30, 40, 50};
  std::vector<QORICst_var> made;
  for (int i = 0; i < 3; ++i) made.push_back(Drive(CstDistance, corners[i], corners[(i + 1) % 3], sides[i]));
  EXPECT_EQ(scene.view->GetSketch()->Recompute(), S_OK);
  // The triangle may end up anywhere and turned in any way, so only its sides are compared.
  for (int i = 0; i < 3; ++i)
    EXPECT_NEAR(Place(corners[i]).DistanceTo(Place(corners[(i + 1) % 3])), sides[i], Near) << i;
}

// Trees of constraints, so that all values are possible, made in any order. Everything keeps its size, and stays on its
// side of the lines that it is measured from.
TEST_F(DrivingTest, RandomSketchesHoldAllTheirValues) {
  // The fixed seed gives the same sketches on each run, so one that fails can be looked at again
  // by its number.
  std::mt19937 random(7);
  const auto number = [&random](double low, double high) { return std::uniform_real_distribution(low, high)(random); };
  const auto index = [&random](int count) { return std::uniform_int_distribution(0, count - 1)(random); };
  constexpr int Count = 12;
  for (int sketch = 0; sketch < 40; ++sketch) {
    SCOPED_TRACE(sketch);
    // A scene for each sketch keeps the constraints of earlier sketches out of the solution.
    const Scene own;
    const QORI2DWFFactory_var make = own.view;
    std::vector<QORISpecObject_var> elements;
    std::vector<bool> isLine;
    for (int i = 0; i < Count; ++i) {
      const QORMathPoint2D place(number(-50, 50), number(-50, 50)), end(number(-50, 50), number(-50, 50));
      const int kind = index(3);
      elements.push_back(kind == 0   ? make->CreatePoint(&place.x)
                         : kind == 1 ? own.Circle(place, number(1, 20))
                                     : own.Line(place, end));
      isLine.push_back(kind == 2);
    }
    const QORISpecObject_var fixed = elements[index(Count)];
    QORSketchServices::SetFixed(fixed, 1);
    const std::vector<double> fixedPlace = QORFields(fixed).GetReals("Data");

    std::vector<int> order(Count - 1);
    std::iota(order.begin(), order.end(), 1);
    std::shuffle(order.begin(), order.end(), random);
    // The length of the data tells the elements apart: four numbers are the two ends of a line,
    // three are a centre and a radius, two are a point, which has the size 0.
    const auto getSize = [](const QORISpecObject_var& element) {
      const std::vector<double> data = QORFields(element).GetReals("Data");
      if (data.size() == 4) return QORMathPoint2D(&data[0]).DistanceTo(QORMathPoint2D(&data[2]));
      return data.size() > 2 ? data[2] : 0;
    };
    // The cross product is positive to the left of the line's direction. For a line from (0, 0) to
    // (10, 0) and a point at (5, 3) it is 10 * 3 - 0 * 5 = 30, so the point is on the left. A line
    // counts by its middle.
    const auto isLeftOf = [](const QORISpecObject_var& line, const QORISpecObject_var& element) {
      const std::vector<double> ends = QORFields(line).GetReals("Data"), data = QORFields(element).GetReals("Data");
      const QORMathPoint2D start(&ends[0]), place(&data[0]);
      const QORMathPoint2D middle = data.size() == 4 ? place + 0.5 * (QORMathPoint2D(&data[2]) - place) : place;
      return Cross(QORMathPoint2D(&ends[2]) - start, middle - start) > 0;
    };
    std::vector<double> sizes;
    for (const QORISpecObject_var& element : elements) sizes.push_back(getSize(element));
    struct Side {
      QORISpecObject_var line, element;
      bool isLeft;
    };
    std::vector<Side> sides;
    std::vector<std::pair<QORISpecObject_var, double>> wanted;
    for (const int i : order) {
      // Each element except the first is tied to one with a lower number. That gives 11
      // constraints for 12 elements and no closed loop, so no value can contradict another.
      const int other = index(i);
      // An angle needs two lines, and even then is chosen only half of the time.
      const bool turns = isLine[i] && isLine[other] && index(2);
      const double value = turns ? number(5, 175) : number(1, 60);
      const bool isSwapped = index(2);
      const int first = isSwapped ? other : i, second = isSwapped ? i : other;
      // Sides are noted for distances only and before anything is solved. Between two lines, the
      // first one of the constraint is the reference.
      if (!turns && (isLine[first] || isLine[second])) {
        const QORISpecObject_var &line = elements[isLine[first] ? first : second],
                                 &element = elements[isLine[first] ? second : first];
        sides.push_back({line, element, isLeftOf(line, element)});
      }
      wanted.emplace_back(QORICstFactory_var(own.view)->Create(turns ? CstAngle : CstDistance, elements[first],
                                                               elements[second], value, QORCstVal_Mode_Constrained),
                          value);
    }
    EXPECT_EQ(own.view->GetSketch()->Recompute(), S_OK);
    // Compared without a tolerance, since a fixed element must not be written at all.
    EXPECT_EQ(QORFields(fixed).GetReals("Data"), fixedPlace);
    for (int i = 0; i < Count; ++i) EXPECT_NEAR(getSize(elements[i]), sizes[i], Near);
    for (const Side& side : sides) EXPECT_EQ(isLeftOf(side.line, side.element), side.isLeft);
    for (const auto& [constraint, value] : wanted) {
      QORICst_var(constraint)->SetMode(QORCstVal_Mode_Measured);  // measures what the elements have now
      // Marks the value as old, so that the number compared below is a new measurement and not the
      // one asked for.
      constraint->SetUpToDate(0);
      constraint->Update(nullptr);
      EXPECT_NEAR(Value(constraint), value, Near);
    }
  }
}
