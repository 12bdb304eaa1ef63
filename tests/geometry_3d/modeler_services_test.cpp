/*
 * Runs the modeler services on small bodies and checks both the answers and what is left behind.
 * Three of the four tests take a Traces before the calls and compare it with a new one at the end,
 * so scratch geometry or an unclosed container makes them fail. Output arguments are preset to
 * recognisable values, which shows whether a refused call wrote to them. The last test has its
 * results made in a second container and asks each of them where it stands.
 */
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnPXMServices.h"
#include "tests/geometry_3d/part.h"

namespace {

// The objects in the part and the open containers, which no service may change for good.
struct Traces {
  explicit Traces(const QORGeoFactory_var& part)
      : objects(QORModelerProbe::GetObjectCount(part)), containers(QORModelerProbe::GetContainerCount()) {}
  // Compares both counts, so one EXPECT_EQ covers objects and containers together.
  friend bool operator==(const Traces&, const Traces&) = default;
  int objects, containers;
};

// The normal is the product of the two directions: (1, 0, 0) x (0, 0, 1) = (0, -1, 0).
const QORMathPlane front(QORMathPoint(), QORMathVector(1, 0, 0), QORMathVector(0, 0, 1));  // looks along -y

}  // namespace

using ModelerServicesTest = PartTest;

TEST_F(ModelerServicesTest, FindTheMeetingNearestToTheFirstPoint) {
  const QORBody_var pipe = QORBodyBuilder::MakeCylinder(part, QORMathAxis(), 5, 20, "pipe");
  const QORFace_var side = Find<QORFace>(pipe, "pipe.1"), bottom = Find<QORFace>(pipe, "pipe.0");
  const QOREdge_var rim = QORBodyBuilder::MakeEdge(part, part->CreateCircle(5, QORMathPlane()));
  const QORVertex_var corner = QORBodyBuilder::MakeVertex(part, {0, 0, 0});
  const QORMathPoint untouched(7, 7, 7);
  struct Case {
    const char* what;
    QORBaseUnknown_var element;
    QORMathPoint p1, p2, nearest;
  };
  // The line through (9, 0, 3) and (8, 0, 3) meets the side of radius 5 at x = 5 and x = -5, which
  // are 4 and 14 away from p1, so 5 is expected. Neither point touches the face, so the two give a
  // line and not a segment. Starting from -9 the nearer meeting is -5.
  const Case cases[] = {
      {"face met twice", side, {9, 0, 3}, {8, 0, 3}, {5, 0, 3}},
      {"the same from the other side", side, {-9, 0, 3}, {8, 0, 3}, {-5, 0, 3}},
      {"face missed", side, {9, 0, 3}, {9, 1, 3}, untouched},
      {"plane that holds the line", bottom, {9, 0, 0}, {8, 0, 0}, untouched},
      {"edge", rim, {0, 9, 0}, {0, 8, 0}, {0, 5, 0}},
      {"neither face nor edge", corner, {0, 0, 1}, {0, 0, 2}, untouched},
  };
  const Traces before(part);
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    // Set anew in each round, so that a result from the round before can't pass for an unwritten
    // one.
    QORMathPoint nearest = untouched;
    QORAnnPXMServices::GetNearestIntersectionPoint(each.element, each.p1, each.p2, nearest);
    ExpectNear(nearest, each.nearest);
  }
  EXPECT_EQ(Traces(part), before);
}

TEST_F(ModelerServicesTest, OnlyTheSilhouetteStaysInThePart) {
  const QORBody_var pipe = QORBodyBuilder::MakeCylinder(part, QORMathAxis(), 5, 20, "pipe");
  const QORFace_var side = Find<QORFace>(pipe, "pipe.1"), bottom = Find<QORFace>(pipe, "pipe.0");
  const Traces before(part);
  QORBody_var lines;
  EXPECT_EQ(QORAnnPXMServices::ComputeReflectLines({side}, front, lines), S_OK);
  ASSERT_TRUE(lines);
  // Seen along y, the side of the pipe has its outline at x = 5 and x = -5.
  EXPECT_EQ(lines->ListEdges().Size(), 2);
  // The body counts as one object, so nothing else that was made on the way may remain.
  EXPECT_EQ(QORModelerProbe::GetObjectCount(part), before.objects + 1);
  QORAnnPXMServices::DeleteTheGeometry(lines);
  EXPECT_EQ(Traces(part), before);

  EXPECT_EQ(QORAnnPXMServices::ComputeReflectLines({bottom}, front, lines), S_OK);
  EXPECT_FALSE(lines) << "a plane has no silhouette";

  // Gives the output a value that the failing calls below must leave as it is.
  lines = pipe;
  QORModelerProbe::FailAfter(2);
  EXPECT_EQ(QORAnnPXMServices::ComputeReflectLines({side}, front, lines), E_FAIL) << "not computed is not none";
  // Set back before the next calls, which have to fail because of their arguments and not because
  // of the probe.
  QORModelerProbe::FailAfter(0);
  // An empty list, a body in place of a face, and a null after a good face, which spoils the whole
  // list.
  for (const Cells& wrong : {Cells(), Cells{pipe}, Cells{side, nullptr}})
    EXPECT_EQ(QORAnnPXMServices::ComputeReflectLines(wrong, front, lines), E_UNEXPECTED);
  EXPECT_EQ(lines, pipe);
  EXPECT_EQ(Traces(part), before);
}

TEST_F(ModelerServicesTest, TellWhatAPlaneOrAPointMeets) {
  const QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 0}, 10, 20, 30, "box");
  const Cells faces = box->ListFaces();
  const Traces before(part);
  // The box is 30 high: -1 passes below it, 31 above it, and 15 cuts the four upright faces but
  // not the bottom or the top.
  for (const double height : {-1.0, 15.0, 31.0}) {
    const QORMathPlane cut({0, 0, height}, {1, 0, 0}, {0, 1, 0});
    int met = 0;
    for (const QORCell_var face : faces) {
      // A flag left at 7 would spoil the sum, as would any value but 0 or 1 for a face.
      unsigned char intersects = 7;
      EXPECT_EQ(QORAnnPXMServices::IntersectSurfaceWithCell(face, cut, intersects), S_OK);
      met += intersects;
    }
    EXPECT_EQ(met, height == 15 ? 4 : 0) << height;
  }
  const QORMathDirection up(0, 0, 1), aside(1, 0, 0);
  // Straight up or down from (5, 5) the box is hit, while a line along x at height 99 passes over
  // it. S_FALSE says that nothing was hit; bad arguments give E_UNEXPECTED instead.
  EXPECT_EQ(QORAnnPXMServices::ProjectPointOnFaces({5, 5, 99}, faces, &up), S_OK);
  EXPECT_EQ(QORAnnPXMServices::ProjectPointOnFaces({5, 5, 99}, faces, &aside), S_FALSE);
  EXPECT_EQ(QORAnnPXMServices::ProjectPointOnFaces({5, 5, 99}, faces, nullptr), S_OK);
  EXPECT_EQ(QORAnnPXMServices::ProjectPointOnFaces({50, 50, 99}, faces, nullptr), S_FALSE);
  EXPECT_EQ(QORAnnPXMServices::ProjectPointOnFaces({}, Cells(), nullptr), E_UNEXPECTED);
  EXPECT_EQ(QORAnnPXMServices::ProjectPointOnFaces({}, {box}, nullptr), E_UNEXPECTED);
  unsigned char intersects = 7;
  EXPECT_EQ(QORAnnPXMServices::IntersectSurfaceWithCell(nullptr, front, intersects), E_UNEXPECTED);
  EXPECT_EQ(intersects, 7);
  EXPECT_EQ(Traces(part), before);
}

TEST_F(ModelerServicesTest, BodiesAndCopiesStandInTheContainerAskedFor) {
  const QORBody_var box = QORBodyBuilder::MakeBox(part, {0, 0, 0}, 10, 20, 30, "box");
  const QORFace_var top = Find<QORFace>(box, "box.5");
  const QORAnnTemporaryContainer other;
  QORBody_var fromFace, skin, none;
  EXPECT_EQ(QORAnnPXMServices::CreateBodyFromCell(other, top, fromFace), S_OK);
  EXPECT_EQ(QORAnnPXMServices::CreateSkinBody(other, QORMathPlane(), skin), S_OK);
  const QORGeometry_var copy = QORAnnPXMServices::CloneGeometry(box, other);
  for (const QORBody_var body : {QORGeometry_var(fromFace), QORGeometry_var(skin), copy}) {
    ASSERT_TRUE(body);
    EXPECT_EQ(body->GetFactory(), QORGeoFactory_var(other));
    // The copy keeps all six faces of the box; the other two bodies have one face each.
    EXPECT_EQ(body->ListFaces().Size(), body == copy ? 6 : 1);
  }
  // A section of the two shows that they are real.
  const QORMathPlane upright({5, 0, 0}, {0, 1, 0}, {0, 0, 1});
  // This plane is x = 5, halfway across the box, whose x runs from 0 to 10.
  EXPECT_TRUE(QORDynCreateIntersectionSurBody(other, upright, fromFace));
  EXPECT_TRUE(QORCreateTopIntersect(other, box, skin));

  EXPECT_EQ(QORAnnPXMServices::CreateBodyFromCell(other, nullptr, none), E_UNEXPECTED);
  EXPECT_EQ(QORAnnPXMServices::CreateSkinBody(nullptr, QORMathPlane(), none), E_UNEXPECTED);
  // CloneGeometry returns a handle and no code, so an empty handle is its way to refuse.
  EXPECT_FALSE(QORAnnPXMServices::CloneGeometry(box, nullptr));
  EXPECT_FALSE(QORAnnPXMServices::CloneGeometry(nullptr, other));
  EXPECT_EQ(QORAnnPXMServices::DeleteTheGeometry(nullptr), S_OK);
}
