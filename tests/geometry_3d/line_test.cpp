/*
 * Checks points and straight lines in space: how a view shows them, how a line is cut, turned and
 * moved, and how both become geometry of the modeler. The expected values are worked out by hand
 * from planes whose axes follow those of space. Degenerate input gets as much attention as good
 * input, since a line that is too short counts as a point, and some ways of making one are
 * reported while others are not.
 */
#include <cmath>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint.h"
#include "tests/geometry_3d/part.h"
#include "tests/scene.h"

using PointAndLineTest = PartTest;

namespace {

const QORAnnConfiguration now;

// The caller owns the projection, so it goes straight into a unique_ptr, which stays null if
// nothing was made.
std::unique_ptr<QORAnn2DGeoObject> Project(const QORAnn3DGeoObject& object, const QORMathPlane& plane) {
  QORAnn2DGeoObject* projection = nullptr;
  EXPECT_EQ(object.ProjectOnPlane(plane, projection), S_OK);
  return std::unique_ptr<QORAnn2DGeoObject>(projection);
}

}  // namespace

TEST_F(PointAndLineTest, AreSeenInAView) {
  // The view drops y and measures x from 1, so (4, 9, 6) is seen at (3, 6).
  const QORMathPlane front({1, 0, 0}, {1, 0, 0}, {0, 0, 1});
  struct Case {
    const char* what;
    QORMathPoint start, end;
    QORMathPoint2D seenStart, seenEnd;  // equal: a point
  };
  // What counts is the length after projection, not the length in space. The third line is 1000
  // long and still a line at 0.1 wide, while the fourth shrinks to 0.0005 and becomes a point.
  const Case cases[] = {{"slanted", {1, 5, 2}, {4, 9, 6}, {0, 2}, {3, 6}},
                        {"end-on", {3, 5, 2}, {3, 90, 2}, {2, 2}, {2, 2}},
                        {"almost end-on, but long", {1, 0, 0}, {1.1, 1000, 0}, {0, 0}, {0.1, 0}},
                        {"too short once projected", {1, 0, 0}, {1.0005, 100, 0}, {0, 0}, {0, 0}}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    const auto seen = Project(QORAnnLine(each.start, each.end, now), front);
    EXPECT_STREQ(seen->IsA(), each.seenStart == each.seenEnd ? "QORAnnPoint2D" : "QORAnnLine2D");
    ExpectNear(seen->GetStartPoint().AsPoint(), each.seenStart);
    ExpectNear(seen->GetEndPoint().AsPoint(), each.seenEnd);
  }
  const auto seen = Project(QORAnnPoint({3, 4, 5}, now), front);
  ExpectNear(seen->GetStartPoint().AsPoint(), {2, 5});

  // What lies in a plane: closer than the length tolerance, an equal distance is out.
  const double length = GetAnnTolerance(AnnLength);
  EXPECT_TRUE(QORAnnPoint({3, length / 2, 5}, now).IsIncluded(front));
  EXPECT_FALSE(QORAnnPoint({3, length, 5}, now).IsIncluded(front));
  EXPECT_TRUE(QORAnnLine({0, 0, 0}, {5, 0, 5}, now).IsIncluded(front));
  // One end lies in the plane and the other is 1 away from it, so both ends have to be tested.
  EXPECT_FALSE(QORAnnLine({0, 0, 0}, {5, 1, 5}, now).IsIncluded(front));
}

// The line keeps its own direction whichever point is given first, and a refused cut leaves it at
// its full length from 0 to 10.
TEST_F(PointAndLineTest, ALineIsCutBackInItsOwnSense) {
  struct Case {
    const char* what;
    QORMathPoint first, second;
    HRESULT result;
    double start, end;
  };
  // A point 0.0005 before the start is within tolerance and is moved onto the end, so the line
  // starts at 0 and does not grow. A point 1 past the end, or 1 off to the side, makes the whole
  // cut fail.
  const Case cases[] = {{"forward", {2, 0, 0}, {5, 0, 0}, S_OK, 2, 5},
                        {"backward", {5, 0, 0}, {2, 0, 0}, S_OK, 2, 5},
                        {"an end barely missed", {-0.0005, 0, 0}, {5, 0, 0}, S_OK, 0, 5},
                        {"beyond the end", {2, 0, 0}, {11, 0, 0}, E_FAIL, 0, 10},
                        {"beside the line", {2, 0, 0}, {5, 0, 1}, E_FAIL, 0, 10}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    QORAnnLine line({0, 0, 0}, {10, 0, 0}, now);
    EXPECT_EQ(line.InnerRelimitation(each.first, each.second, 1), each.result);
    ExpectNear(line.GetStartPoint(), {each.start, 0, 0});
    ExpectNear(line.GetEndPoint(), {each.end, 0, 0});
  }
  // A line without length has nothing to cut, even when both points lie on it.
  QORAnnLine point(now);
  EXPECT_EQ(point.InnerRelimitation({}, {}, 1), E_FAIL);
}

TEST_F(PointAndLineTest, ALineTurnsAndMoves) {
  QORAnnLine line(part->CreateLine({1, 2, 3}, QORMathPoint(1, 2, 8)), now);
  double length;
  EXPECT_EQ(line.GetLength(length), S_OK);
  EXPECT_DOUBLE_EQ(length, 5);
  line.SetOrientation(1);
  ExpectNear(line.GetEndPoint(), {1, 2, 8});
  // An orientation of -1 exchanges the ends, so the line now runs down from z = 8 to z = 3.
  line.SetOrientation(-1);
  ExpectNear(line.GetEndPoint(), {1, 2, 3});
  ExpectNear(QORMathPoint() + line.GetDirection(), {0, 0, -1});
  // A quarter turn about x takes (y, z) to (-z, y). The start is (1, 2, 8) after the reversal and
  // so moves to (1, -8, 2).
  line.ApplyTransformation(QORMathTransformation::Rotation({QORMathPoint(), QORMathVector(1, 0, 0)}, QORPIBY2));
  ExpectNear(line.GetStartPoint(), {1, -8, 2});

  EXPECT_EQ(GetReportCount(), 0);
  // A length of 0.001 is too short for a line. It is treated as a point and reported once, which
  // the counts before and after pin down.
  const QORAnnLine none({1, 1, 1}, {1, 1, 1.001}, now);
  EXPECT_TRUE(none.IsPoint());
  EXPECT_EQ(GetReportCount(), 1);
  // A line without ends still has a usable direction, the x axis. Adding it to the origin only
  // turns it into a point that can be compared.
  ExpectNear(QORMathPoint() + QORAnnLine(now).GetDirection(), {1, 0, 0});
}

TEST_F(PointAndLineTest, GiveGeometryOfTheModeler) {
  const QORAnnLine line({1, 2, 3}, {1, 2, 8}, now);
  const QORAnnPoint point({1, 2, 3}, now);
  Cells list, points;
  EXPECT_EQ(line.GetGeometryList(list, part), S_OK);
  EXPECT_EQ(point.GetGeometryList(points, part), S_OK);
  // The lists count from 1.
  const QORLine_var made = list[1];
  ExpectNear(made->EvalPoint(made->GetLimits().GetHigh()), {1, 2, 8});
  ExpectNear(QORPoint_var(points[1])->GetPoint(), {1, 2, 3});

  // A list that already holds something is refused and left as it was, so a caller needs a fresh
  // list for each call.
  EXPECT_EQ(line.GetGeometryList(list, part), E_UNEXPECTED) << "the list must be empty";
  EXPECT_EQ(list.Size(), 1);
  Cells empty;
  EXPECT_EQ(line.GetGeometryList(empty, nullptr), E_UNEXPECTED);
  EXPECT_EQ(QORAnnLine(now).GetGeometryList(empty, part), E_FAIL) << "no length";
  // When the modeler itself fails, the list must stay empty and not hold a half-made entry.
  QORModelerProbe::FailAfter(1);
  EXPECT_EQ(line.GetGeometryList(empty, part), E_FAIL);
  EXPECT_EQ(empty.Size(), 0);
}

// The flat line is placed through the plane of the view, which maps (x, y) to (5, x, y).
TEST_F(PointAndLineTest, ALineOfAViewIsBroughtIntoSpace) {
  const Scene scene;
  const QORMathPlane side({5, 0, 0}, {0, 1, 0}, {0, 0, 1});
  const QORIView_var view = QORDrawingServices::NewProjectedView(scene.sheet, ViewProjection, "Side view", side);
  const QORAnnLine2D flat({1, 2}, {3, 4}, now);
  const QORAnnLine line(flat, view, now);
  ExpectNear(line.GetStartPoint(), {5, 1, 2});
  ExpectNear(line.GetEndPoint(), {5, 3, 4});
  EXPECT_EQ(GetReportCount(), 0);
  // A missing view gives a line without length, but unlike two ends that are too close it is not
  // reported.
  EXPECT_TRUE(QORAnnLine(flat, nullptr, now).IsPoint());
  EXPECT_EQ(GetReportCount(), 0) << "no view is no mistake";
}
