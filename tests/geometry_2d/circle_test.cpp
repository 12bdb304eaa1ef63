// Where dimensions hang on circles and arcs, and how they keep their place there.
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "host/modeler/geometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnCircle2D.h"
#include "tests/geometry_2d/places.h"
#include "tests/scene.h"

namespace {

// Tests whose result depends on a version build a configuration of their own instead of using this
// one.
const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
constexpr double r = 10;

// Around (0, 0), from the angle at which it starts.
QORAnnCircle2D Arc(double start, double sweep, const QORAnnConfiguration& configuration = now) {
  // The second argument is the vector from the centre to the start, so its length sets the radius.
  // A sweep of 0 gives the complete circle, not an empty arc: circle below is built that way.
  return {QORAnnPoint2D(0, 0, configuration), r * QORMathVector2D(std::cos(start), std::sin(start)), sweep,
          configuration};
}

// gtest builds this fixture anew for each test, so no test sees another's shapes. They are const,
// so a test that cuts one works on a copy.
struct Circle : testing::Test {
  // The quarter runs from (10, 0) to (0, 10), the half goes on to (-10, 0). The sides these two
  // lack are what several tests below ask for.
  const QORAnnCircle2D circle = Arc(0, 0), quarter = Arc(0, QORPIBY2), half = Arc(0, QORPI);
};

}  // namespace

// The same geometry is read from a drawn circle, a drawn arc, the modeler curve of that arc and
// its plain circle. Each way must keep centre, radius and both angles.
TEST_F(Circle, HasItsShapeFromAnySource) {
  const Scene scene;
  const double centre[] = {3, 4};
  // The last two numbers are the start and end angles, not start and sweep: the arc goes from 1 to
  // 2.5, which is 1.5 radians.
  const QORISpecObject_var drawnArc = QORI2DWFFactory_var(scene.view)->CreateCircle(centre, 2, 1, 2.5);
  const QORAnnCircle2D whole(IDMCircle2D_var(scene.Circle({3, 4}, 2)), now), arc(IDMCircle2D_var(drawnArc), now);
  QORPCurve_var curve;
  ASSERT_EQ(arc.GetProjectedPCurve(curve), S_OK);
  const QORAnnCircle2D again(QORPCircle_var(curve), now), fromArc(arc.AsCircle(), now);

  const struct {
    const QORAnnCircle2D& circle;
    unsigned char isClosed;
    double start, end;
  } cases[] = {{whole, 1, 0, QOR2PI}, {arc, 0, 1, 2.5}, {again, 0, 1, 2.5}, {fromArc, 0, 1, 2.5}};
  for (const auto& each : cases) {
    double start, end, length;
    // GetAngles returns a flag and not an HRESULT: 1 for a closed circle, 0 for an arc.
    EXPECT_EQ(each.circle.GetAngles(start, end), each.isClosed);
    EXPECT_NEAR(start, each.start, 1e-12);
    EXPECT_NEAR(end, each.end, 1e-12);
    each.circle.GetLength(length);
    // Radius 2 times the sweep: 2 * 1.5 = 3 for the arcs, 4 pi for the complete circle.
    EXPECT_NEAR(length, 2 * (each.end - each.start), 1e-12);
    ExpectNear(each.circle.GetCenter().AsPoint(), {3, 4});
    ExpectNear(each.circle.GetEndPoint().AsPoint(), {3 + 2 * std::cos(each.end), 4 + 2 * std::sin(each.end)});
  }
}

// The second argument of IsIncluded limits the answer to the arc. With 0 the complete circle
// counts, so (0, -10) is on the half although the half never gets there.
TEST_F(Circle, TellsWhatLiesOnTheArc) {
  EXPECT_TRUE(half.IsIncluded({0, r}, 1));
  EXPECT_FALSE(half.IsIncluded({0, -r}, 1));
  EXPECT_TRUE(half.IsIncluded({0, -r}, 0));
  EXPECT_TRUE(circle.IsIncluded({0, -r}, 1));

  // From (3, 4) the ray through the centre meets the quarter at (6, 8). From the two other points
  // the foot falls outside it, and the nearer end is taken with S_FALSE: (-3, -4.1) is 13.6 from
  // (10, 0) but 14.4 from (0, 10).
  const struct {
    QORMathPoint2D point, nearest;
    HRESULT result;
  } cases[] = {{{3, 4}, {6, 8}, S_OK}, {{-3, -4.1}, {10, 0}, S_FALSE}, {{-4.1, -3}, {0, 10}, S_FALSE}};
  for (const auto& [point, nearest, result] : cases) {
    QORMathPoint2D found;
    double distance;
    EXPECT_EQ(quarter.ProjectPoint(point, nullptr, found, distance, nullptr, nullptr), result);
    ExpectNear(found, nearest);
    EXPECT_NEAR(distance, point.DistanceTo(nearest), 1e-12);
    // This has to agree for points that fall back on an end, too, not just for those with a foot
    // on the arc.
    EXPECT_NEAR(quarter.DistanceWithPoint(point), distance, 1e-12);
  }
  const QORMathVector2D up(0, 1);  // along a direction the modeler answers
  QORMathPoint2D found;
  double distance;
  // Going straight up from (6, 1) meets the circle at (6, 8). Without the direction the nearest
  // point would be about (9.86, 1.64).
  EXPECT_EQ(quarter.ProjectPoint({6, 1}, &up, found, distance, nullptr, nullptr), S_OK);
  ExpectNear(found, {6, 8});
}

// Each case is asked twice: with the pick, which fills the record, then with the record alone, as
// when a stored dimension is updated. Both must give the same points.
TEST_F(Circle, AnchorsADimensionWhereItWasPicked) {
  // For a distance the anchor is where the circle reaches farthest square to this direction. Up
  // and down therefore both choose between (-10, 0) and (10, 0), and reversing the direction does
  // not swap the sides.
  const double up[] = {0, 1}, down[] = {0, -1}, right[] = {1, 0};
  struct Case {
    const char* what;
    const QORAnnCircle2D& on;
    QORDrwDimType type;
    const double* direction;
    QORMathPoint2D pick;
    // What the record must hold after the pick. Either the side of an extreme point is noted or a
    // named point of the curve, such as an end or the centre; what does not apply stays undefined.
    int side, curvePoint;
    std::vector<QORMathPoint2D> expected;
  };
  // On the quarter a pick at (-5, 1) asks for (-10, 0), which is not there. The end (0, 10)
  // replaces it and is recorded as apExtremity2, without a side. A minimum distance succeeds but
  // writes no point.
  const Case cases[] = {
      {"right of a full circle", circle, DrwDimDistance, up, {5, 1}, siRight, apUndefined, {{r, 0}}},
      {"the same upside down", circle, DrwDimDistance, down, {5, 1}, siRight, apUndefined, {{r, 0}}},
      {"below", circle, DrwDimDistance, right, {1, -5}, siLeft, apUndefined, {{0, -r}}},
      {"the centre", circle, DrwDimRadius, up, {0, 0}, siUndefined, apCenter, {{0, 0}}},
      {"an end, as the left point is missing",
       quarter,
       DrwDimDistance,
       up,
       {-5, 1},
       siUndefined,
       apExtremity2,
       {{0, r}}},
      {"the start itself", quarter, DrwDimDistance, right, {r, 0}, siUndefined, apExtremity1, {{r, 0}}},
      {"a tangent radius", circle, DrwDimRadiusTangent, up, {-5, 1}, siLeft, apUndefined, {{0, 0}, {-r, 0}}},
      {"a tangent diameter", circle, DrwDimDiameterTangent, up, {5, 1}, siRight, apUndefined, {{r, 0}, {-r, 0}}},
      {"the width of a quarter", quarter, DrwDimLength, up, {5, 1}, siUndefined, apUndefined, {{0, r}, {r, 0}}},
      {"a minimum distance has none", circle, DrwDimDistanceMin, up, {5, 1}, siUndefined, apUndefined, {}},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    // No expected point lies here, so an entry that still holds this value was not written.
    const QORMathPoint2D none(-77, -77);
    QORMathPoint2D found[2] = {none, none}, again[2] = {none, none};
    QORAnnAssociativity record;
    // The points go out as consecutive doubles. Tangent and length dimensions write two of them,
    // so the caller needs room for four doubles.
    EXPECT_EQ(each.on.GetAnchorPoint(each.type, &each.pick.x, each.direction, &found[0].x, record), S_OK);
    EXPECT_EQ(record.Side, each.side);
    EXPECT_EQ(record.CurvePoint, each.curvePoint);
    for (std::size_t i = 0; i < 2; ++i) ExpectNear(found[i], i < each.expected.size() ? each.expected[i] : none);
    EXPECT_EQ(each.on.GetAnchorPoint(each.type, record, each.direction, &again[0].x), S_OK);
    for (int i = 0; i < 2; ++i) ExpectNear(again[i], found[i]);
  }
  // An arc that has become shorter than the record remembers.
  QORAnnAssociativity record;
  // The record asks for the left side, which the quarter does not have.
  record.Side = siLeft;
  QORMathPoint2D found;
  // This overload may also change the record: it now names the end that replaced the missing side,
  // as the check below shows.
  quarter.GetAnchorPoint(DrwDimDistance, record, up, &found.x);
  ExpectNear(found, {0, r});
  EXPECT_EQ(record.CurvePoint, apExtremity2);
  // Without a direction there is no telling which points are extreme, so a distance fails even
  // with a filled record.
  EXPECT_EQ(circle.GetAnchorPoint(DrwDimDistance, record, nullptr, &found.x), E_FAIL);
}

// A rounded corner ends where its circle reaches farthest. That counts, however the ends were rounded.
TEST_F(Circle, ReachesAsFarAsItsCircleWhereAQuarterEnds) {
  // Forty quarters are ten turns around. The growing angle and the moving centre round the ends
  // differently each time, so some fall just short of the extreme point and some just past it.
  for (int quarters = 0; quarters < 40; ++quarters) {
    SCOPED_TRACE(quarters);
    const QORMathPoint2D centre(33.1 * quarters, -11.3);
    const auto at = [&](double more) {
      const double radians = (quarters + more) * QORPIBY2;
      return centre + 0.92 * QORMathVector2D(std::cos(radians), std::sin(radians));
    };
    // Built from its start, a point halfway and its end, so its angles have to be worked out from
    // rounded coordinates.
    const QORAnnCircle2D corner(QORMathCircleArc2D{at(0), at(0.5), at(1)}, now);
    for (const int end : {0, 1}) {
      // The pick is placed beside the wrong end on purpose. For quarters 0 and end 0 the direction
      // is (0, 0.92), so the extreme point is (0.92, 0), while the pick at 0.9 of the quarter is
      // close to (0, 0.92). Choosing the end nearest to the pick would fail here.
      const QORMathPoint2D besideOther = at(end == 0 ? 0.9 : 0.1);
      const QORMathVector2D across = at(1 - end) - centre;
      QORAnnAssociativity record;
      QORMathPoint2D found;
      EXPECT_EQ(corner.GetAnchorPoint(DrwDimDistance, &besideOther.x, &across.x, &found.x, record), S_OK);
      ExpectNear(found, at(end));
    }
  }
}

TEST_F(Circle, ListsItsAnchorPoints) {
  const double up[] = {0, 1};
  const struct {
    // The last case binds this reference to a temporary arc. That works because brace
    // initialisation of an aggregate extends the temporary's life to that of cases.
    const QORAnnCircle2D& on;
    QORDrwDimType type;
    std::vector<QORMathPoint2D> expected;
  } cases[] = {{circle, DrwDimDistance, {{-r, 0}, {0, 0}, {r, 0}}},
               {circle, DrwDimRadiusTangent, {{-r, 0}, {r, 0}}},
               {circle, DrwDimDiameter, {}},
               {half, DrwDimDistance, {{r, 0}, {0, 0}, {-r, 0}}},
               {Arc(-1, 2),
                DrwDimAngle,
                {Arc(-1, 2).GetStartPoint().AsPoint(), {0, 0}, Arc(1, 2).GetStartPoint().AsPoint(), {r, 0}}}};
  // The extremes of the half are also its ends and appear once. The arc from -1 to 1 has (10, 0)
  // in addition to its ends and centre; Arc(1, 2) just supplies the point at its end angle.
  for (const auto& [on, type, expected] : cases) ExpectAll(Places(on, type, up).points, expected);

  // For arcs seen in space: versions before 62140 name the start twice.
  for (const auto& [version, count] : {std::pair(62139, 4), std::pair(62140, 3)}) {
    const QORAnnConfiguration configuration(version);
    int found;
    double* points;
    ASSERT_EQ(Arc(0, QORPI, configuration).GetListOfAnchorPoint(up, found, points), S_OK);
    EXPECT_EQ(found, count);
    // The call allocates the array and leaves it to the caller, who must release it with delete[].
    delete[] points;
  }
}

TEST_F(Circle, KeepsTheValueOfADimensionInPlace) {
  const QORMathPoint2D centre;
  const QORMathVector2D along(0.6, 0.8);
  // Up to the circle the value is a fraction of the radius: 5 gives 0.5, and -10, right on the
  // circle, still gives -1. Outside it is the distance beyond the circle, with its sign: 15 gives
  // 5 and -12 gives -2.
  const struct {
    double distance;
    QORDimPositioningDomain domain;
    double value;
  } cases[] = {{5, DimPosDomain0, 0.5}, {-10, DimPosDomain0, -1}, {15, DimPosDomain1, 5}, {-12, DimPosDomain1, -2}};
  for (const auto& each : cases) {
    const QORMathPoint2D place = centre + each.distance * along;
    QORAnnAssociativity record;
    double value;
    QORDimPositioningDomain domain;
    ASSERT_EQ(circle.GetPositioningData(DrwDimAngle, &place.x, &along.x, record, value, domain), S_OK);
    EXPECT_EQ(domain, each.domain);
    EXPECT_NEAR(value, each.value, 1e-12);
    QORMathPoint2D back;
    // The value means nothing without its domain, so both are handed back together to find the
    // place again.
    ASSERT_EQ(circle.GetRefPoint(DrwDimAngle, &centre.x, &along.x, value, domain, record, &back.x), S_OK);
    ExpectNear(back, place);
  }
}

TEST_F(Circle, IsCutBackToTheWantedSide) {
  const QORMathPoint2D right(r, 0), below(0, -r);
  const struct {
    // The same two ends bound two pieces: mode 1 keeps the quarter between them, mode 2 the other
    // three quarters.
    int mode;
    double length;
  } cases[] = {{1, 0.5 * QORPI * r}, {2, 1.5 * QORPI * r}};
  for (const auto& [mode, expected] : cases) {
    // InnerRelimitation changes the object it is called on.
    QORAnnCircle2D cut = circle;
    ASSERT_EQ(cut.InnerRelimitation(right, below, mode), S_OK);
    double length;
    cut.GetLength(length);
    EXPECT_NEAR(length, expected, 1e-9);
    // This point is halfway along the short piece. It tells the pieces apart by position, not by
    // length alone.
    EXPECT_EQ(cut.IsIncluded({r * std::sqrt(0.5), -r * std::sqrt(0.5)}, 1), mode == 1);
  }
}
