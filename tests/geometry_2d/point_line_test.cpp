// Points and lines of a view, and the configuration and container that all wrappers share.
#include <gtest/gtest.h>

#include <array>
#include <cstdlib>
#include <filesystem>
#include <optional>
#include <string>

#include "host/drawing/curve_operations.h"
#include "host/modeler/factory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine2D.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnPoint.h"
#include "tests/scene.h"

namespace {

// Checks what a dimension reads from a line: its anchors, the stored position, and its ends after
// a cut or a reversal. Several checks go there and back: GetPositioningData gives a domain and a
// value that GetRefPoint turns into the place again, and one form of GetAnchorPoint fills a record
// that the other form reads. The tests of the zero-dimension switch and of the shared container
// rest on state of the whole process, so the first starts a child process and the second counts
// from the number it finds.
const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;

QORAnnLine2D Line(QORMathPoint2D start, QORMathPoint2D end) { return {start, end, now}; }

void ExpectEnds(const QORAnnLine2D& line, QORMathPoint2D start, QORMathPoint2D end) {
  EXPECT_EQ(line.GetStartPoint().AsPoint(), start);
  EXPECT_EQ(line.GetEndPoint().AsPoint(), end);
}

// An unbounded construction line.
class Construction : public QORCurveOperations, public QORImplements<IDMLine2D> {
  QOR_CLASS(Construction, QORBaseUnknown, QORImplementation)
 public:
  Construction(QORMathPoint2D origin, QORMathDirection2D direction) : origin_(origin), direction_(direction) {}
  HRESULT GetLineData(double* origin, double* unitDirection) override {
    origin_.GetCoord(origin);
    direction_.GetCoord(unitDirection);
    return S_OK;
  }

 protected:
  // Shape and line data come from the same two fields, so both describe one line, and neither
  // mentions an end.
  QORPCurve_var GetShape() override { return QORLooseCurves::Axis(origin_, direction_); }

 private:
  QORMathPoint2D origin_;
  QORMathDirection2D direction_;
};

}  // namespace

TEST(Configuration, KnowsWhichBehavioursItsVersionHas) {
  EXPECT_EQ(now.GetVersion(), 64270);
  EXPECT_TRUE(now.IsEffective(64270));
  // A behaviour is effective when its version is not above that of the configuration: 64270 is,
  // 64271 is not.
  EXPECT_FALSE(now.IsEffective(64271));
  EXPECT_FALSE(QORAnnConfiguration(51901).IsEffective(52000));
  // The third argument allows zero dimensions even at a version as low as 100.
  EXPECT_EQ(QORAnnConfiguration(100, 0, 1).IsNullDimAvailable(), 1);
  EXPECT_EQ(QORAnnConfiguration::AnnGvqConfigWithZeroDim.IsNullDimAvailable(), 1);

  const QORAnnConfiguration other;
  EXPECT_TRUE(other.IsIdentical(now));
  // Identity does not look at this pointer: two configurations made separately have different ones
  // and still count as identical, while a copy shares it.
  EXPECT_NE(other.GetPXMConfig(), now.GetPXMConfig());
  const QORAnnConfiguration copy = other;
  EXPECT_EQ(copy.GetPXMConfig(), other.GetPXMConfig());
}

// The switch counts when the library loads, so this test runs itself again in a process that has it.
TEST(Configuration, AllowsZeroDimensionsBySwitch) {
  // The branch of the child process. It returns before the launch below, without which every child
  // would start another. Only the shared configuration follows the switch; one built with an
  // explicit version does not.
  if (std::getenv("QOR_ZERODIM")) {
    EXPECT_EQ(now.IsNullDimAvailable(), 1);
    EXPECT_EQ(QORAnnConfiguration(64270).IsNullDimAvailable(), 0);
    return;
  }
  setenv("QOR_ZERODIM", "", 1);
  // Setting the variable now comes too late for this process, even for a configuration made
  // afterwards.
  EXPECT_EQ(QORAnnConfiguration().IsNullDimAvailable(), 0);
  const std::string program = std::filesystem::read_symlink("/proc/self/exe");
  // The child inherits the variable and runs this one test; its exit status is 0 only if the
  // checks passed.
  EXPECT_EQ(std::system((program + " --gtest_filter=Configuration.AllowsZeroDimensionsBySwitch >/dev/null").c_str()),
            0);
  unsetenv("QOR_ZERODIM");
}

TEST(Wrappers, ShareOneContainerWhileOneOfThemLives) {
  // Other containers may exist already, so the counts below are relative to this one.
  const int before = QORModelerProbe::GetContainerCount();
  QORPCurve_var curve;
  {
    // The optional allows the first wrapper to be destroyed while its copy lives on.
    std::optional<QORAnnLine2D> line = Line({0, 0}, {10, 0});
    EXPECT_EQ(QORModelerProbe::GetContainerCount(), before + 1);
    ASSERT_EQ(line->GetProjectedPCurve(curve), S_OK);
    const QORGeoFactory_var container = curve->GetFactory();
    const QORAnnLine2D copy = *line;
    EXPECT_EQ(QORModelerProbe::GetObjectCount(container), 1);
    line.reset();
    // The curve belonged to the first wrapper alone: it goes although the copy is alive. The copy
    // does keep the container.
    EXPECT_EQ(QORModelerProbe::GetObjectCount(container), 0);
    EXPECT_EQ(QORModelerProbe::GetContainerCount(), before + 1);
  }
  EXPECT_EQ(QORModelerProbe::GetContainerCount(), before);
  EXPECT_TRUE(curve->IsNull());
  EXPECT_EQ(curve->EvalUV(curve->GetLimits().GetHigh()), QORMathPoint2D(10, 0));  // still readable
}

TEST(Point, FindsItsPlaceInSpace) {
  QORAnnPoint place(now);
  // Two steps along y and three along z from (0, 0, 1) give (0, 2, 4).
  ASSERT_EQ(QORAnnPoint2D(2, 3, now).ConvertTo3D(QORMathPlane({0, 0, 1}, {0, 1, 0}, {0, 0, 1}), place), S_OK);
  EXPECT_EQ(place.AsPoint(), QORMathPoint(0, 2, 4));
}

TEST(Line, RemembersWhereADimensionStands) {
  struct Case {
    const char* what;
    QORDrwDimType type;
    QORMathPoint2D place;
    QORMathVector2D along;
    int curvePoint;
    HRESULT result;
    QORDimPositioningDomain domain;
    // In domain 0 the value is measured from the middle in half lengths: 7 on a line from 0 to 10
    // gives (7 - 5) / 5 = 0.4. In domain 1 it is a distance: 12 lies 2 beyond the end, and -4 lies
    // 4 before the start. The slanted direction sees the line from 0 to 6 and the place at 5.4, so
    // (5.4 - 3) / 3 = 0.8.
    double value;
  };
  const Case cases[] = {
      {"over the segment", DrwDimDistance, {7, 3}, {1, 0}, 0, S_OK, DimPosDomain0, 0.4},
      {"beyond its end", DrwDimDistance, {12, 3}, {1, 0}, 0, S_OK, DimPosDomain1, 2},
      {"before its start", DrwDimDistance, {-4, 3}, {1, 0}, 0, S_OK, DimPosDomain1, -4},
      {"across, from the end", DrwDimDistance, {12, 3}, {0, 1}, 1, S_OK, DimPosDomain1, 3},
      {"across, from nowhere", DrwDimDistance, {12, 3}, {0, 1}, apMiddle, E_FAIL, DimPosDomain2, 0},
      {"a length beside it", DrwDimLength, {12, 3}, {0, 1}, 0, S_OK, DimPosDomain1, 3},
      {"a slanted angle", DrwDimAngle, {5, 3}, {0.6, 0.8}, 0, S_OK, DimPosDomain0, 0.8},
      {"a kind without a place", DrwDimBalloon, {7, 3}, {1, 0}, 0, E_FAIL, DimPosDomain2, 0},
  };
  const QORAnnLine2D line = Line({0, 0}, {10, 0});
  for (const Case& each : cases) {
    QORAnnAssociativity record;
    record.CurvePoint = each.curvePoint;
    // Starts at a value that no case expects, so a failing call has to write its 0 and
    // DimPosDomain2 itself.
    double value = -1;
    QORDimPositioningDomain domain = DimPosDomain0;
    // The address of x is passed as an array of two numbers, which relies on y lying directly
    // behind it.
    EXPECT_EQ(line.GetPositioningData(each.type, &each.place.x, &each.along.x, record, value, domain), each.result)
        << each.what;
    EXPECT_EQ(domain, each.domain) << each.what;
    EXPECT_NEAR(value, each.value, 1e-12) << each.what;
    // The value leads back to the same place along the direction.
    QORMathPoint2D back;
    // The distance and length cases across the line are left out of the way back.
    if (each.result == S_OK && (each.type == DrwDimAngle || each.along.y == 0)) {
      EXPECT_EQ(line.GetRefPoint(each.type, &each.place.x, &each.along.x, value, domain, record, &back.x), S_OK);
      EXPECT_NEAR(back.DistanceTo(each.place), 0, 1e-12) << each.what;
    }
  }

  // A place at infinity is replaced by an end that can be drawn.
  QORAnnAssociativity record;
  const double origin[] = {0, 0}, along[] = {1, 0};
  QORMathPoint2D place;
  EXPECT_EQ(Line({2, 2}, {10, 2}).GetRefPoint(DrwDimDistance, origin, along, 2e8, DimPosDomain1, record, &place.x),
            S_OK);
  EXPECT_EQ(place, QORMathPoint2D(2, 2));
}

TEST(Line, AnchorsDimensionsAtItsEnds) {
  using Points = std::array<double, 4>;
  // No expected anchor has this coordinate, so a -7 that remains shows that the call did not write
  // there.
  constexpr double none = -7;
  struct Case {
    QORDrwDimType type;
    QORMathPoint2D pick;
    int curvePoint;
    Points expected;
  };
  // The pick selects the nearer end, and at (5, 1), equally far from both, the first. Some kinds
  // write two anchors: a length both ends, DrwDimDiameterEdge the picked end and the other,
  // DrwDimRadiusTorus the middle and the picked end. DrwDimDistanceMin succeeds without writing a
  // place.
  const Case cases[] = {
      {DrwDimDistance, {9, 1}, apExtremity2, {10, 0, none, none}},
      {DrwDimDistance, {5, 1}, apExtremity1, {0, 0, none, none}},
      {DrwDimLength, {9, 1}, apUndefined, {0, 0, 10, 0}},
      {DrwDimDiameterEdge, {9, 1}, apExtremity2, {10, 0, 0, 0}},
      {DrwDimRadiusTorus, {9, 1}, apExtremity2, {5, 0, 10, 0}},
      {DrwDimDistanceMin, {9, 1}, apUndefined, {none, none, none, none}},
  };
  const QORAnnLine2D line = Line({0, 0}, {10, 0});
  for (const Case& each : cases) {
    QORAnnAssociativity record;
    Points found{none, none, none, none}, again = found;
    EXPECT_EQ(line.GetAnchorPoint(each.type, &each.pick.x, nullptr, found.data(), record), S_OK);
    EXPECT_EQ(found, each.expected) << each.type;
    EXPECT_EQ(record.CurvePoint, each.curvePoint) << each.type;
    // The record alone, without the pick, must lead to the same anchors.
    EXPECT_EQ(line.GetAnchorPoint(each.type, record, nullptr, again.data()), S_OK);
    EXPECT_EQ(again, found) << each.type;
  }
  QORAnnAssociativity record;
  EXPECT_EQ(line.GetAnchorPoint(DrwDimDistance, record, nullptr, nullptr), E_FAIL);

  int count;
  double* points;
  QORAnnAssociativity* records;
  const double along[] = {3, 0}, across[] = {0, 3};
  // A distance measured along the line finds no anchors on it; measured across, it finds both
  // ends. The directions have length 3, so they need not be unit vectors.
  EXPECT_EQ(line.GetListOfAnchorPoint(DrwDimDistance, along, count, points, records), E_FAIL);
  // Nothing is left to free after the failure, so the pointers can be used again below.
  EXPECT_EQ(points, nullptr);
  ASSERT_EQ(line.GetListOfAnchorPoint(DrwDimDistance, across, count, points, records), S_OK);
  ASSERT_EQ(count, 2);
  EXPECT_EQ(points[2], 10);
  EXPECT_EQ(records[1].CurvePoint, apExtremity2);
  delete[] points;
  delete[] records;
}

TEST(Line, IsProjectedOnAndCutBack) {
  const QORAnnLine2D line = Line({0, 0}, {10, 0});
  QORMathPoint2D foot;
  double distance;
  // The foot would fall at x = -3, before the start, so the end is taken instead. S_FALSE reports
  // that, and the distance is that of the 3-4-5 triangle.
  EXPECT_EQ(line.ProjectPoint({-3, 4}, nullptr, foot, distance, nullptr, nullptr), S_FALSE);
  EXPECT_EQ(foot, QORMathPoint2D(0, 0));
  EXPECT_EQ(distance, 5);
  EXPECT_EQ(line.DistanceWithPoint({4, -2}), 2);
  EXPECT_TRUE(line.IsIdentical(Line({10, 0}, {0, 0})));

  struct Case {
    QORMathPoint2D first, second;
    HRESULT result;
    QORMathPoint2D start, end;
  };
  // The given places are first brought onto the line, and their order does not turn it round. A
  // place 0.0005 outside counts as the end, while one 2 outside fails and leaves the line as it
  // was.
  const Case cases[] = {
      {{2, 1}, {7, -1}, S_OK, {2, 0}, {7, 0}},
      {{7, 0}, {2, 0}, S_OK, {2, 0}, {7, 0}},
      {{-0.0005, 0}, {5, 0}, S_OK, {0, 0}, {5, 0}},
      {{12, 0}, {5, 0}, E_FAIL, {0, 0}, {10, 0}},
  };
  for (const Case& each : cases) {
    // A fresh copy for each case, because a successful cut changes the line.
    QORAnnLine2D cut = line;
    EXPECT_EQ(cut.InnerRelimitation(each.first, each.second, 1), each.result);
    ExpectEnds(cut, each.start, each.end);
  }
}

TEST(Line, ComesFromDrawingsBoundedOrNot) {
  const Scene scene;
  const IDMLine2D_var drawn = scene.Line({1, 2}, {4, 6});
  QORAnnLine2D line(drawn, now);
  ExpectEnds(line, {1, 2}, {4, 6});
  double length;
  line.GetLength(length);
  EXPECT_EQ(length, 5);
  EXPECT_TRUE(line.IsOffsetable());

  // The modeler line follows the ends.
  QORPCurve_var curve;
  // Asked for once before the reversal, so the later call cannot get by with handing out the
  // earlier curve unchanged.
  line.GetProjectedPCurve(curve);
  line.ReverseDirection();
  line.GetProjectedPCurve(curve);
  EXPECT_EQ(curve->EvalUV(curve->GetLimits().GetLow()), QORMathPoint2D(4, 6));

  QORBaseUnknown_var origin, horizontal, vertical;
  scene.view->GetSketch()->GetAxisSystem(origin, horizontal, vertical);
  // As an axis the endless direction is given a length of 30 from the origin.
  ExpectEnds(QORAnnAxis2D(QORI2DDirection_var(vertical), now), {0, 0}, {0, 30});
  ExpectEnds(QORAnnAxis2D(QORI2DDirection_var(horizontal), now), {0, 0}, {30, 0});

  // Neither end can be reached, whatever the slope and the place.
  const IDMLine2D_var unbounded[] = {vertical, IDMLine2D_var::Adopt(new Construction({0, 0}, {1, 1})),
                                     IDMLine2D_var::Adopt(new Construction({9e7, -9e7}, {-1, 1}))};
  // The vertical axis appears here again: wrapped as a plain line it counts as unbounded, although
  // QORAnnAxis2D gives it ends.
  for (const IDMLine2D_var& each : unbounded) {
    QORAnnLineCharacteristics ends;
    QORAnnLine2D(each, now).GetCharacteristics(ends);
    EXPECT_EQ(ends, AnnLineUnbounded);
  }
}

TEST(EdgeOnCircle, MeasuresRadiiOnItsWholeDiameter) {
  const double from[] = {-5, 0}, to[] = {5, 0};
  // The line itself runs from the centre to (5, 0); the other pair of ends spans the whole
  // diameter.
  QORAnnExtLine2D arc({0, 0}, {5, 0}, from, to, now);
  QORAnnAssociativity record;
  double anchor[4];
  arc.GetAnchorPoint(DrwDimDiameterEdge, nullptr, nullptr, anchor, record);
  // The diameter is anchored on the alternate ends, hence -5, while the length below stays on the
  // line's own and gives 0.
  EXPECT_EQ(anchor[0], -5);
  arc.GetAnchorPoint(DrwDimLength, nullptr, nullptr, anchor, record);
  EXPECT_EQ(anchor[0], 0);
  arc.ReverseDirection();
  ExpectEnds(arc, {5, 0}, {0, 0});
  // A reversal has to swap both pairs of ends, or the line and its diameter would run in opposite
  // directions.
  EXPECT_EQ(arc.GetAlternateStartPoint().AsPoint(), QORMathPoint2D(5, 0));
}
