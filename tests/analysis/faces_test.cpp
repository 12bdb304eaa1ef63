// What a pick on a face means, in every view of the part.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <random>

#include "host/runtime/error.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnAnnotableCache.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWCone.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWCyl.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWRevol.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWTorus.h"
#include "tests/analysis/scene.h"

namespace {

// Gtest makes a new fixture for each test, so the shaft and the ball are built afresh. Members are
// initialised in the order of their declaration: arc has to stand before shaft, whose profile is
// computed from it. Faces are looked up by body name and number: shaft.1 is the flat bottom,
// shaft.2 the cylinder, shaft.3 the cone, shaft.4 the torus and shaft.5 the free-form profile.
struct FacesTest : AnalysisTest {
  // The selection comes back unformatted and without an instance, which is the null argument. A
  // test calls FormatData before it reads the flat geometry or the record, and sets any
  // transformations before that.
  QORAnnSelection Pick(const QORIView_var& view, const QORBaseUnknown_var& face, const QORMathPoint2D& pick,
                       QORAnnInfo info = AnnPickElement) const {
    return QORAnnSelection(view, face, nullptr, &pick, info, now);
  }

  // About the z axis, from below: a cylinder of radius 10 up to z = 10, a cone up to radius 6 at z = 15, the inside of
  // a torus (radii 6 and 2), and a free-form profile from radius 4 at z = 17 over 5 to 4 at z = 25.
  const double arc = std::sqrt(2);
  // The plane's axes are x and z, so profile points read as radius and height. The middle point of
  // the torus section, (6 - arc, 17 - arc), is about (4.59, 15.59) and lies at distance 2 from the
  // centre (6, 17), as do the ends (6, 15) and (4, 17). Expected values in the tests come from
  // these points and have to change with them.
  const QORBody_var shaft = QORBodyBuilder::MakeShaft(
      part, QORMathPlane({0, 0, 0}, {1, 0, 0}, {0, 0, 1}),
      {0, 0, 1, 10, 0, 1, 10, 10, 1, 6, 15, 3, 6 - arc, 17 - arc, 4, 17, 4, 2, 5, 21, 4, 25, 1, 0, 25}, QOR2PI,
      "shaft");
  const QORBody_var ball =
      QORBodyBuilder::MakeShaft(part, front, {0, -7, 2, 7, 0, 0, 7}, QOR2PI, "ball");  // about the origin
};

// A view that was turned and moved at random, and with it all that it shows.
QORMathTransformation MakePlace(std::mt19937& random) {
  std::uniform_real_distribution<double> number(-1, 1);
  const QORMathVector along(number(random), number(random), number(random));
  // The axis runs through (1, 2, 3), so the turn as a rule moves the origin too. The angle lies
  // between -3 and 3 radians.
  const QORMathTransformation turn = QORMathTransformation::Rotation({{1, 2, 3}, along}, 3 * number(random));
  // The right factor acts first: the turn, then a shift of up to 100 along each axis.
  return QORMathTransformation({}, {100 * number(random), 100 * number(random), 100 * number(random)}) * turn;
}

}  // namespace

// What the view shows of a face competes by its distance from the pick. Seen from the front, (9,
// 4) is 1 away from the cylinder's right side at x = 10 and 9 away from its axis, so the side
// wins; (1, 4) finds the axis.
TEST_F(FacesTest, APickFindsTheLineOrCircleUnderIt) {
  // Upwards in this view is (0, 1, 1) at unit length, so a height z on the axis shows as z /
  // sqrt(2): the cylinder's 10 becomes 7.07 with its middle at 3.54, while widths along x keep
  // their size.
  const QORMathPlane aslant({0, 0, 0}, {1, 0, 0}, {0, 1, 1});
  struct Case {
    const char* what;
    // A reference, like view below: the table copies neither, so the bodies and planes must
    // outlive it.
    const QORBody_var& body;
    const char* face;
    const QORMathPlane& view;
    QORMathPoint2D pick;
    // As the cylinder cases show, 0 admits the sides, 1 the axis and 2 both. With 1 from above,
    // where the axis is a point, the result is still the circle, but recorded as ctAxis.
    QORAnnInfo info;
    QORAnn2DType type;      // undefined: there is nothing to measure
    QORMathPoint2D middle;  // of a line, or the centre
    double size;            // length or radius
    // Compared with Contour and SubElement of the record, by which a dimension finds the same line
    // or circle again without a pick.
    int contour, circle;
  };
  // The cone's side runs from radius 10 at z = 10 to radius 6 at z = 15, so it is about 6.4 long.
  const double slope = std::hypot(4, 5);
  // Picks lie a little off their target, yet nearer to it than to its rivals. On the torus from
  // above, 6.2 is 0.2 from the middle circle of radius 6 and 2.2 from the inner one of radius 4.
  // On the profile, 5.2 finds the widest circle of radius 5, and 3 the end circle of radius 4.
  // Note that the section at x = 6 is the one recorded as LeftSection.
  const Case cases[] = {
      {"cylinder from above", shaft, "shaft.2", top, {10, 1}, 2, d2Circle, {0, 0}, 10, ctUndefined, 0},
      {"its axis from above", shaft, "shaft.2", top, {10, 1}, 1, d2Circle, {0, 0}, 10, ctAxis, 0},
      {"cylinder, right side", shaft, "shaft.2", front, {9, 4}, 2, d2Line, {10, 5}, 10, ctRight, 0},
      {"cylinder, left side", shaft, "shaft.2", front, {-9, 4}, 2, d2Line, {-10, 5}, 10, ctLeft, 0},
      {"cylinder, axis", shaft, "shaft.2", front, {1, 4}, 2, d2Line, {0, 5}, 10, ctAxis, 0},
      {"cylinder, only sides", shaft, "shaft.2", front, {1, 4}, 0, d2Line, {10, 5}, 10, ctRight, 0},
      {"cylinder, only the axis", shaft, "shaft.2", front, {9, 4}, 1, d2Line, {0, 5}, 10, ctAxis, 0},
      {"cylinder aslant", shaft, "shaft.2", aslant, {9, 4}, 2, d2Line, {10, 5 * M_SQRT1_2}, 10 * M_SQRT1_2, ctRight, 0},
      {"cone from above, below", shaft, "shaft.3", top, {9, 0}, 2, d2Circle, {0, 0}, 10, ctUndefined, 6},
      {"cone from above, top", shaft, "shaft.3", top, {0, 7}, 2, d2Circle, {0, 0}, 6, ctUndefined, 7},
      {"cone, side", shaft, "shaft.3", front, {8, 13}, 2, d2Line, {8, 12.5}, slope, ctRight, 0},
      {"cone, axis", shaft, "shaft.3", front, {0, 13}, 2, d2Line, {0, 12.5}, 5, ctAxis, 0},
      {"torus from above", shaft, "shaft.4", top, {4, 0}, 2, d2Circle, {0, 0}, 4, ctEdge, QORAnnWTorus::Inner},
      {"torus, middle", shaft, "shaft.4", top, {0, 6.2}, 2, d2Circle, {0, 0}, 6, ctEdge, QORAnnWTorus::Middle},
      {"torus, section",
       shaft,
       "shaft.4",
       front,
       {4.6, 15.6},
       2,
       d2Circle,
       {6, 17},
       2,
       ctEdge,
       QORAnnWTorus::LeftSection},
      {"torus, other section",
       shaft,
       "shaft.4",
       front,
       {-4.6, 15.6},
       2,
       d2Circle,
       {-6, 17},
       2,
       ctEdge,
       QORAnnWTorus::RightSection},
      {"profile from above, widest",
       shaft,
       "shaft.5",
       top,
       {5.2, 0},
       2,
       d2Circle,
       {0, 0},
       5,
       ctUndefined,
       QORAnnWRevol::Widest},
      {"profile from above, ends",
       shaft,
       "shaft.5",
       top,
       {3, 0},
       2,
       d2Circle,
       {0, 0},
       4,
       ctUndefined,
       QORAnnWRevol::ProfileStart},
      {"profile, axis", shaft, "shaft.5", front, {0, 20}, 2, d2Line, {0, 21}, 8, ctAxis, 0},
      {"plane from above", shaft, "shaft.1", top, {3, 0}, 2, d2Undef, {}, 0, 0, 0},
      {"plane from the edge", shaft, "shaft.1", front, {3, 0}, 2, d2Line, {0, 0}, 20, ctUndefined, 0},
      {"sphere", ball, "ball.1", aslant, {7, 0}, 2, d2Circle, {0, 0}, 7, ctEdge, 0},
  };
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    const QORFace_var face = Find<QORFace>(each.body, each.face);
    ASSERT_TRUE(face);
    QORAnnSelection selection = Pick(NewView(each.view), face, each.pick, each.info);
    // Formatting fills in what the lines below read, so it comes first. A flat face seen from
    // straight above offers nothing to measure and has to fail.
    EXPECT_EQ(selection.FormatData(), each.type == d2Undef ? E_FAIL : S_OK);
    const QORAnn2DGeometry shown = GetFlat(selection);
    ASSERT_EQ(shown.GetGeometryType(), each.type);
    if (each.type == d2Undef) continue;
    QORAnnAssociativity record;
    selection.GetAssociativity(record);
    EXPECT_EQ(record.Contour, each.contour);
    EXPECT_EQ(record.SubElement, each.circle);
    // AsCircle hands over an object that the caller owns, and null if the geometry is no circle;
    // the other branch then measures a line.
    if (const std::unique_ptr<QORAnnCircle2D> circle(shown.AsCircle()); circle) {
      ExpectNear(circle->GetCenter().AsPoint(), each.middle, 1e-6);
      EXPECT_NEAR(circle->GetRadius(), each.size, 1e-6);
    } else {
      double length = 0;
      shown.GetObject()->GetLength(length);
      ExpectNear(shown.GetReferencePt(nullptr), each.middle, 1e-3);
      EXPECT_NEAR(length, each.size, 1e-3);
    }
  }
}

TEST_F(FacesTest, ExpertsAskForTheSidesInAPlaneOfTheirOwn) {
  const QORAnnAnnotable cylinder(scene.view, Find<QORFace>(shaft, "shaft.2"), now),
      cone(scene.view, Find<QORFace>(shaft, "shaft.3"), now);
  QORAnnLine left(now), right(now), axis(now);
  // The cylinder is seen along its axis here, where a projected axis would shrink to a point. The
  // axis line still has its full length of 10, because these queries answer in space.
  const QORAnnWCyl wall(top, &cylinder);
  EXPECT_NEAR(wall.GetRadius(), 10, 1e-9);
  ASSERT_EQ(wall.GetAxisLine(axis), S_OK);
  EXPECT_NEAR(axis.GetStartPoint().DistanceTo(axis.GetEndPoint()), 10, 1e-6);
  const QORMathPlane aslant({0, 0, 0}, {1, 0, 0}, {0, 1, 1});  // the sides keep their full distance
  // Left and right stand 20 apart, twice the radius, in both planes.
  for (const QORMathPlane& plane : {front, aslant}) {
    ASSERT_EQ(wall.GetLeftEdge(left, &plane), S_OK);
    ASSERT_EQ(wall.GetRightEdge(right, &plane), S_OK);
    EXPECT_NEAR(left.AsLine().DistanceTo(right.GetStartPoint()), 20, 1e-9);
  }
  // Without a plane of its own the query falls back on top, which looks along the axis and shows
  // no sides. The cylinder reports that by E_FAIL, the cone by throwing, so callers have to be
  // ready for both.
  EXPECT_EQ(wall.GetLeftEdge(left), E_FAIL);
  EXPECT_THROW(QORAnnWCone(top, &cone).GetLeftEdge(left), QORError::ThrowSmartPtr);
}

// A diameter is measured between both sides, also where the face has only one of them.
TEST_F(FacesTest, ASideThatTheViewDoesNotShowHasItsLineAllTheSame) {
  // The sweep is 2 radians, about 115 degrees. The two sides of a cylinder lie 180 degrees apart,
  // so this face can't reach both.
  const QORBody_var third = QORBodyBuilder::MakeShaft(part, front, {0, 0, 1, 10, 0, 1, 10, 12, 1, 0, 12}, 2, "third");
  const QORFace_var face = Find<QORFace>(third, "third.2");
  ASSERT_TRUE(face);
  const QORAnnAnnotable cylinder(scene.view, face, now);
  const QORAnnWCyl wall(front, &cylinder);
  QORAnnLine left(now), right(now);
  // S_OK means that the face has this side, S_FALSE that the line was supplied although the face
  // doesn't reach it. Comparing the smaller and the larger result leaves open which side is which.
  const HRESULT isLeft = wall.GetLeftEdge(left), isRight = wall.GetRightEdge(right);
  EXPECT_EQ(std::min(isLeft, isRight), S_OK);
  EXPECT_EQ(std::max(isLeft, isRight), S_FALSE);
  EXPECT_NEAR(left.AsLine().DistanceTo(right.GetStartPoint()), 20, 1e-9);

  QORAnnListing listing;
  QORAnnWCyl(front, &cylinder).ListGeometry(listing);
  // Unlike the single queries, the list offers just the side that the face really has, so nobody
  // can pick a line that isn't shown.
  EXPECT_EQ(std::ranges::count_if(listing.entries,
                                  [](const QORAnnListing::Entry& each) {
                                    return each.geometry.GetObject() && each.record.Contour != ctAxis;
                                  }),
            1);
}

TEST_F(FacesTest, AListMayBeEmptyOrHaveNothingPicked) {
  const QORMathPlane aslant({0, 0, 0}, {1, 0, 0}, {0, 1, 1});
  const auto list = [&](auto&& wire, std::size_t expected = 0) {
    // Starting from -1 proves that ListGeometry itself sets both numbers to 0, also when it fails
    // or finds nothing.
    QORAnnListing listing{{}, -1, -1};
    const HRESULT result = wire.ListGeometry(listing);
    EXPECT_EQ(listing.entries.size(), expected);
    EXPECT_EQ(listing.chosen, 0);
    EXPECT_EQ(listing.distance, 0);
    return result;
  };
  const auto pick = [&](const char* face) { return Pick(scene.view, Find<QORFace>(shaft, face), {1, 1}); };
  const QORAnnSelection cylinder = pick("shaft.2"), cone = pick("shaft.3"), torus = pick("shaft.4"),
                        profile = pick("shaft.5");
  // Both lists are empty in this view, but the torus calls that a failure and the profile a
  // success.
  EXPECT_EQ(list(QORAnnWTorus(aslant, &torus)), E_FAIL);
  EXPECT_EQ(list(QORAnnWRevol(aslant, &profile)), S_OK);
  constexpr int sidesAndAxis = 3;
  // Copying a selection into the base type leaves its pick behind. The sides and the axis are
  // still listed, with the first entry as the chosen one.
  const QORAnnAnnotable unpicked = cylinder, unpickedCone = cone;
  EXPECT_EQ(list(QORAnnWCyl(front, &unpicked), sidesAndAxis), S_OK);
  // The cone fills in its three entries and fails all the same for want of a pick, so E_FAIL
  // doesn't imply an empty list.
  EXPECT_EQ(list(QORAnnWCone(front, &unpickedCone), sidesAndAxis), E_FAIL);
}

// A dome has no circle where its profile starts on the axis.
TEST_F(FacesTest, APickOnADomeFindsACircleThatShows) {
  const QORBody_var dome = QORBodyBuilder::MakeShaft(part, front, {0, 9, 4, 2, 6, 6.5, 9, 0, 1, 0, 0}, QOR2PI, "dome");
  const QORIView_var view = NewView(top);
  // At 1.0 the pick is nearer to the axis than to the rim: a circle of radius 0 at the profile's
  // start would be 1 away and win over the rim, which is 8 away. Both picks have to find the rim
  // of radius 9.
  for (const double x : {1.0, 8.0}) {
    QORAnnSelection selection = Pick(view, Find<QORFace>(dome, "dome.1"), {x, 0});
    ASSERT_EQ(selection.FormatData(), S_OK) << x;
    const std::unique_ptr<QORAnnCircle2D> circle(GetFlat(selection).AsCircle());
    ASSERT_TRUE(circle);
    EXPECT_NEAR(circle->GetRadius(), 9, 1e-3);
  }
}

// A dimension measures again what was picked, wherever the instance of the part stands and from wherever it is seen.
TEST_F(FacesTest, AnInstanceShowsWhatThePartAloneShows) {
  // The fixed seed makes a failure come back when the same build runs again.
  std::mt19937 random(7);
  // The range covers the shaft from the front, -10 to 10 across and 0 to 25 up, with some room
  // around it.
  std::uniform_real_distribution<double> number(-12, 25);
  QORListValQORBaseUnknown_var cells;
  for (const QORBody_var& body : {shaft, ball})
    for (const int dimension : {0, 1, 2}) body->ListCells(dimension, cells);
  // Taken after the bodies are built, so that the comparison at the end counts only what the
  // analysis leaves behind in the part.
  const int before = QORModelerProbe::GetObjectCount(part);
  int found = 0;
  // The view changes with i % 3 and the kind of pick with i % 5. These have no common factor, so
  // in 60 rounds each of the three views gets 4 rounds of axis picks and 16 of element picks.
  for (int i = 0; i < 60; ++i) {
    // The angle is i in radians, so the view goes round the shaft in steps of about 57 degrees.
    const QORMathPlane around = QORMathTransformation::Rotation({{0, 0, 0}, QORMathVector(0, 0, 1)}, i) * front;
    const QORMathPlane aslant = MakePlace(random) * top;
    const QORMathPlane& view = i % 3 == 0 ? top : i % 3 == 1 ? around : aslant;
    const QORMathTransformation place = MakePlace(random), alignment = MakePlace(random);
    // The view is moved by the same two transformations, in the same order, as the instance.
    // Relative to the part nothing changes, so the flat results must agree.
    const QORIView_var alone = NewView(view), assembled = NewView(alignment * (place * view));
    for (const QORBaseUnknown_var& cell : cells) {
      const QORMathPoint2D pick(number(random), number(random));
      const QORAnnInfo info = i % 5 == 0 ? AnnPickAxis : AnnPickElement;
      QORAnnSelection selection = Pick(alone, cell, pick, info), instance = Pick(assembled, cell, pick, info);
      instance.SetAssemblyTransfo(place);
      instance.SetAlignedTransfo(alignment);
      const HRESULT result = selection.FormatData();
      ASSERT_EQ(instance.FormatData(), result);
      // A pick that finds nothing is fine as long as both sides agree on it, which was asserted
      // just before.
      if (FAILED(result)) continue;
      ++found;
      QORAnnAssociativity record, same;
      selection.GetAssociativity(record);
      instance.GetAssociativity(same);
      EXPECT_EQ(record.Contour, same.Contour);
      EXPECT_EQ(record.SubElement, same.SubElement);
      EXPECT_EQ(GetFlat(selection).IsIdentical(GetFlat(instance)), S_OK);

      // The parent gets no pick, just the record, and must arrive at the same geometry from it.
      QORAnnParent parent(assembled, cell, record, now);
      parent.SetAssemblyTransfo(place);
      parent.SetAlignedTransfo(alignment);
      parent.FormatData();
      if (info != AnnPickAxis) {
        EXPECT_EQ(GetFlat(parent).IsIdentical(GetFlat(selection)), S_OK);
      }
    }
  }
  // Guards against a run that passes because nearly all picks failed and were skipped.
  EXPECT_GT(found, 300);
  // The cache may hold on to objects of the part, so it is emptied before they are counted.
  QORAnnAnnotable::_AnnotableCache.Clear();
  EXPECT_EQ(QORModelerProbe::GetObjectCount(part), before);
}

// A flat face shows as a line, as long as the face is from there: also when the dimension was made from somewhere else.
TEST_F(FacesTest, AFlatFaceReachesFromCornerToCornerInATurnedView) {
  const QORMathPoint corners[] = {{5, 20, 0}, {30, 24, 0}, {25, 40, 0}, {10, 30, 0}};
  const QORBody_var pad = QORBodyBuilder::MakePad(part, top, {5, 20, 1, 30, 24, 1, 25, 40, 1, 10, 30}, 5, "pad");
  const QORListValQORBaseUnknown_var faces = pad->ListFaces();
  int lying = 0;
  for (const QORBaseUnknown_var& face : faces) {
    QORAnnSelection selection = Pick(NewView(front), face, {15, 2});
    if (FAILED(selection.FormatData())) continue;
    // A line with the same x at both ends has no width that could be compared below.
    if (const QORAnn2DGeometry line = GetFlat(selection); line.GetStartPoint().x == line.GetEndPoint().x) continue;
    ++lying;
    QORAnnAssociativity record;
    selection.GetAssociativity(record);
    for (const int degrees : {0, 10, 25, -30, -60, 110, 180}) {  // from where the middle of the view doesn't cut it
      const QORMathPlane view =
          QORMathTransformation::Rotation({{0, 0, 0}, QORMathVector(0, 0, 1)}, degrees * QORPI / 180) * front;
      std::vector<double> wanted;
      // The view turns about the vertical, so height has no influence on x and the corners at z =
      // 0 serve for the upper face as well.
      for (const QORMathPoint& corner : corners) {
        double x = 0, y = 0;
        view.Project(corner, x, y);
        wanted.push_back(x);
      }
      QORAnnParent parent(NewView(view), face, record, now);
      EXPECT_EQ(parent.FormatData(), S_OK);
      const QORAnn2DGeometry shown = GetFlat(parent);
      const double start = shown.GetStartPoint().x, end = shown.GetEndPoint().x;
      // Turned further, the line may run the other way: at 180 degrees left and right have changed
      // places. From there on just the smaller and the larger end count.
      if (std::abs(degrees) <= 30) {
        EXPECT_LT(start, end) << degrees;  // as in front
      }
      EXPECT_NEAR(std::min(start, end), *std::ranges::min_element(wanted), 1e-6) << degrees;
      EXPECT_NEAR(std::max(start, end), *std::ranges::max_element(wanted), 1e-6) << degrees;
    }
  }
  EXPECT_EQ(lying, 2);
}

// The switch for that is read when the program starts.
TEST(FacesSeenAslant, AreFoundAgainByTheirSilhouetteToo) {
  const std::string self = std::filesystem::read_symlink("/proc/self/exe");
  // The variable has to be there before the process starts, hence a second run of this same
  // program. The quotes keep spaces in the path and the star of the filter from the shell. The
  // filter leaves out this test, which would otherwise start itself without end, and has to follow
  // if the test it names is renamed.
  const std::string again = "DIM_ON_COMPLEX_SURFACE=1 '" + self + "' --gtest_filter='FacesTest.AnInstance*'";
  EXPECT_EQ(std::system(again.c_str()), 0);
}
