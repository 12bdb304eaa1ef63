// A computed dimension: how its line moves, and what the legacy engine is told of it.
#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "library/QORAnnBase.m/PublicInterfaces/QORAnnError.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDescription.h"

namespace {

constexpr double tolerance = 1e-9;
const QORAnnConfiguration& configuration = QORAnnConfiguration::AnnGvqConfig;

void ExpectPoint(const QORMathPoint2D& point, double x, double y) {
  EXPECT_NEAR(point.x, x, tolerance);
  EXPECT_NEAR(point.y, y, tolerance);
}

struct Records {
  YqDimActions actions;
  YqDimHead head;
  YqDimSel sel;
  YqDimVal val;
  YqDimGeo geo;
  YqDimVisu visu;

  // The six records are filled together by one call while the object is being constructed. If the
  // description is refused, the exception leaves this constructor and no Records object exists,
  // which is what the test of refusals relies on.
  explicit Records(QORAnnDescription& description) {
    description.GetYqDescriptions(actions, head, sel, val, geo, visu);
  }
};

// The measured points become the feet of the extension lines, and the dimension line is laid
// beside them. A positive offset goes to the left as seen from start to end: from (0, 0) towards
// (100, 0) that is the side of positive y.
QORAnnDescription Distance(QORMathPoint2D start, QORMathPoint2D end, double offset) {
  QORAnnDescription distance(DrwDimDistance, configuration);
  const QORMathDirection2D along(end - start);
  const QORMathVector2D across = offset * QORMathVector2D(-along.y, along.x);
  distance.SetPoints(start + across, end + across, {}, start, end, {}, {});
  distance.SetValue(start.DistanceTo(end));
  return distance;
}

TEST(Description, MovesAStraightLineAlongItsExtensionLines) {
  QORAnnDescription upright = Distance({0, 0}, {100, 0}, 20);
  // Only the part of the move along the extension lines counts. The 30 is ignored, both ends go to
  // y = 50, and the feet stay where they were.
  EXPECT_EQ(upright.MoveDimensionLine({30, 50}), S_OK);
  ExpectPoint(upright.Pt1LDC(), 0, 50);
  ExpectPoint(upright.Pt2LDC(), 100, 50);
  ExpectPoint(upright.Pt1LDR(), 0, 0);

  // Slanted extension lines keep their slant.
  QORAnnDescription slanted(DrwDimDistance, configuration);
  slanted.SetPoints({10, 10}, {110, 10}, {}, {0, 0}, {100, 0}, {}, {});
  // The extension lines run from (0, 0) to (10, 10), so they rise by 1 for each 1 they go
  // sideways. Reaching y = 30 takes both ends 20 further in x as well, to 30 and 130. The 500 has
  // no effect.
  EXPECT_EQ(slanted.MoveDimensionLine({500, 30}), S_OK);
  ExpectPoint(slanted.Pt1LDC(), 30, 30);
  ExpectPoint(slanted.Pt2LDC(), 130, 30);

  QORAnnDescription point(DrwDimDistance, configuration);
  // No points were set, so the line has no direction in which it could be moved. A curvilinear
  // length is refused in the same way below.
  EXPECT_EQ(point.MoveDimensionLine({1, 1}), E_FAIL);
  QORAnnDescription curved(DrwDimLengthCurvilinear, configuration);
  EXPECT_EQ(curved.MoveDimensionLine({1, 1}), E_FAIL);
}

TEST(Description, MovesAnAngleByItsRadiusAndNeverOntoItsVertex) {
  QORAnnDescription angle(DrwDimAngle, configuration);
  angle.SetPoints({11, 5}, {1, 15}, {1, 5}, {}, {}, {}, {});
  // The vertex is (1, 5) and the radius is 10 at first. The new place lies 3 across and 4 up from
  // the vertex, so the radius becomes 5 and both ends move towards the vertex along their own
  // sides.
  EXPECT_EQ(angle.MoveDimensionLine({1 + 3, 5 + 4}), S_OK);
  ExpectPoint(angle.Pt1LDC(), 6, 5);
  ExpectPoint(angle.Pt2LDC(), 1, 10);
  // At the vertex the radius would be 0, and both ends would fall together and lose their
  // directions. The move fails and must leave the points as the last good move set them.
  EXPECT_EQ(angle.MoveDimensionLine({1, 5}), E_FAIL);
  ExpectPoint(angle.Pt1LDC(), 6, 5);
}

TEST(Description, TurnsARadiusAboutItsCircle) {
  QORAnnDescription radius(DrwDimRadius, configuration);
  radius.SetPoints({10, 0}, {0, 0}, {}, {}, {}, {}, {0, 0});
  // Both places lie on the same line through the centre, so the end on the circle must not jump
  // across to (-10, 0) for the second one.
  for (const QORMathPoint2D onTheSameLine : {QORMathPoint2D(30, 0), QORMathPoint2D(-30, 0)}) {
    EXPECT_EQ(radius.MoveDimensionLine(onTheSameLine), S_OK);
    ExpectPoint(radius.Pt1LDC(), 10, 0);
  }
  // A place straight above the centre turns the radius by a quarter, and its end stays 10 away
  // from the centre.
  EXPECT_EQ(radius.MoveDimensionLine({0, 30}), S_OK);
  ExpectPoint(radius.Pt1LDC(), 0, 10);
}

TEST(Description, CopiesKeepOldPointsOnlyWhenThereAreSome) {
  // The entries that aren't given are 0, so the 4 at index 3 shows whether the old points
  // survived.
  const double points[12] = {0, 0, 0, 4};
  QORAnnDescription moved(DrwDimDistance, configuration);
  moved.SetOldPoints(points);
  // The assigned description never got old points. Its kind is taken over, but the points that
  // were set before have to stay.
  moved = QORAnnDescription(DrwDimAngle, configuration);
  double read[12];
  moved.GetOldPoints(read);
  EXPECT_EQ(read[3], 4);
  EXPECT_EQ(moved.GetMode(), DrwDimAngle);
}

TEST(Description, TellsTheLegacyEngineTheKind) {
  // The first three fields are what is set on the description, and the others are what the records
  // must then hold. With one symbol a diameter goes from two sides and two lines to one of each. A
  // chamfer does the same when its representation goes from 1 to 2, while for a radius that step
  // changes the kind of line.
  struct Case {
    QORDrwDimType type;
    int representation, oneSymbol;
    int kind, subKind, lineKind, sides, lineCount;
  };
  const Case cases[] = {
      {DrwDimDistance, -1, 0, 1, 1, 1, 2, 2},       {DrwDimRadius, 1, 0, 4, 2, 1, 1, 1},
      {DrwDimRadius, 2, 0, 4, 2, 4, 1, 1},          {DrwDimDiameter, -1, 0, 5, 2, 1, 2, 2},
      {DrwDimDiameter, -1, 1, 5, 2, 1, 1, 1},       {DrwDimDiameterCylinder, -1, 0, 5, 4, 1, 2, 2},
      {DrwDimRadiusCylinder, -1, 0, 4, 4, 1, 1, 1}, {DrwDimChamfer, 1, 0, 6, -1, 1, 2, 2},
      {DrwDimChamfer, 2, 0, 6, -1, 1, 1, 1},
  };
  for (const Case& expected : cases) {
    SCOPED_TRACE(expected.type);
    QORAnnDescription description(expected.type, configuration);
    // All kinds get the same points and the value 100. A radius that measures 0 is refused, so
    // without a value some cases would throw before anything is compared.
    description.SetPoints({0, 20}, {100, 20}, {}, {0, 0}, {100, 0}, {}, {});
    description.SetValue(100);
    description.representation = expected.representation;
    description.oneSymbol = expected.oneSymbol;
    const Records records(description);
    EXPECT_EQ(records.head.kind, expected.kind);
    EXPECT_EQ(records.head.subKind, expected.subKind);
    EXPECT_EQ(records.head.lineKind, expected.lineKind);
    EXPECT_EQ(records.head.sides, expected.sides);
    EXPECT_EQ(records.geo.lineCount, expected.lineCount);
  }
}

TEST(Description, IsReadFromBelowAndFromTheRight) {
  // From (0, 0) to (-100, 0) the text would stand on its head, so the line is handed over from its
  // second end to its first and marked as turned. Running upwards to (0, 100) it can be read from
  // the right and stays as it is.
  for (const auto& [end, isTurned] : {std::pair(QORMathPoint2D(100, 0), false), {{-100, 0}, true}, {{0, 100}, false}}) {
    QORAnnDescription distance = Distance({0, 0}, end, 20);
    const Records records(distance);
    EXPECT_EQ(records.sel.lineStart, isTurned ? 2 : 1);
    EXPECT_EQ(records.sel.lineEnd, isTurned ? 1 : 2);
    EXPECT_EQ(records.sel.turned, isTurned);
    // The two codes must come out the same whether or not the line is turned.
    EXPECT_EQ(records.geo.codeA, 1);
    EXPECT_EQ(records.geo.codeB, 5);
  }
}

TEST(Description, RefusesWhatCantBeDrawn) {
  // The description is taken by value, so a check can't change the caller's object, which matters
  // for the angle that is checked twice. Just the library's own error counts as a refusal; another
  // exception would escape and fail the test.
  const auto isRefused = [](QORAnnDescription description) {
    try {
      Records{description};
      return false;
    } catch (const QORAnnError::ThrowSmartPtr&) {
      return true;
    }
  };
  constexpr double nan = std::numeric_limits<double>::quiet_NaN();
  EXPECT_FALSE(isRefused(Distance({0, 0}, {10, 0}, 5)));
  EXPECT_TRUE(isRefused(Distance({0, 0}, {nan, 0}, 5)));
  // Being finite isn't enough: a length of 1e9 is refused like one that isn't a number, while 10
  // is accepted.
  EXPECT_TRUE(isRefused(Distance({0, 0}, {1e9, 0}, 5)));

  QORAnnDescription radius(DrwDimRadius, configuration);  // measures 0
  EXPECT_TRUE(isRefused(radius));

  QORAnnDescription angle(DrwDimAngle, configuration);
  angle.SetPoints({10, 0}, {0, 10}, {}, {}, {}, {}, {});
  EXPECT_FALSE(isRefused(angle));
  // Both ends were 10 away from the vertex. With the second one at 12 they no longer lie on one
  // circle about it.
  angle.Pt2LDC() = {0, 12};  // no arc
  EXPECT_TRUE(isRefused(angle));
}

TEST(Description, HandsHalfAnAngleOverFromTheOtherEnd) {
  QORAnnDescription angle(DrwDimAngle, configuration);
  angle.SetPoints({10, 0}, {0, 10}, {}, {1, 0}, {0, 1}, {}, {});
  angle.dimensionMode = DrwDimHalfDim;
  // Without this order to keep, the two ends change places. All that belongs to an end must go
  // with it: its point on the arc, its foot and the state of its extension line. The line that is
  // hidden as the first here is therefore the second one in the records.
  angle.keepsOrder = 0;
  angle.extLine1 = LegacyHidden;
  const Records records(angle);
  ExpectPoint(records.geo.Pt1LDC, 0, 10);
  ExpectPoint(records.geo.Pt1LDR, 0, 1);
  EXPECT_EQ(records.sel.lineStart, 2);
  EXPECT_EQ(records.visu.firstLine, LegacyShown);
  EXPECT_EQ(records.visu.secondLine, LegacyHidden);
}

}  // namespace
