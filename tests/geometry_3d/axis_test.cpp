/*
 * Checks how the axis of a round face is found and whether a section runs along it. The first test
 * turns an outline into a solid and compares the axis of single faces with the stretch that each
 * face covers. The second draws profile lines in a view and asks whether the plane through such a
 * line, along the view direction, contains the axis of a pipe. Both look up faces by name in the
 * body built before.
 */
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnLine.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "tests/geometry_3d/part.h"
#include "tests/scene.h"

using AxisTest = PartTest;

TEST_F(AxisTest, OfACylinderOrConeRunsAlongTheFace) {
  const QORAnnConfiguration now;
  // A shaft about the y axis: a cylinder up to 5, a cone up to 9.
  const QORBody_var shaft =
      QORBodyBuilder::MakeShaft(part, QORMathPlane(), {0, 0, 1, 10, 0, 1, 10, 5, 1, 6, 9, 1, 0, 9}, QOR2PI, "shaft");
  struct Case {
    // The cone narrows from radius 10 at 5 to radius 6 at 9. Its tip would be at 15, but the axis
    // has to end with the face, at 9.
    const char* face;
    double start, end;  // on the y axis; equal: there is none
  };
  for (const Case& each : {Case{"shaft.2", 0, 5}, Case{"shaft.3", 5, 9}, Case{"shaft.1", 7, 7}}) {
    SCOPED_TRACE(each.face);
    // The preset from 7 to 8 has to survive when a face has no axis, which is why the flat face
    // expects 7 and 8 below.
    QORAnnLine axis({0, 7, 0}, {0, 8, 0}, now);
    const int isRound = each.start != each.end;
    EXPECT_EQ(QORAnnMathServices::GetAxisLine(Find<QORFace>(shaft, each.face), axis, now), isRound);
    const double start = axis.GetStartPoint().y, end = axis.GetEndPoint().y;
    // Sorted, because the axis may run either way along y.
    EXPECT_NEAR(std::min(start, end), each.start, 1e-9);
    EXPECT_NEAR(std::max(start, end), isRound ? each.end : 8, 1e-9);
  }
}

TEST_F(AxisTest, LiesInTheSectionPlaneOrNot) {
  const QORAnnConfiguration now;
  const QORBody_var pipe =
      QORBodyBuilder::MakeCylinder(part, {{7, 4, 0}, {0, 1, 0}, {0, 0, 1}, {1, 0, 0}}, 2, 20, "pipe");  // along x
  const QORFace_var side = Find<QORFace>(pipe, "pipe.1"), cap = Find<QORFace>(pipe, "pipe.0");
  const Scene scene;
  const QORIView_var view = QORDrawingServices::NewProjectedView(scene.sheet, ViewProjection, "Top view",
                                                                 QORMathPlane({0, 1, 9}, {1, 0, 0}, {0, 1, 0}));
  // The view has its origin at y = 1, so a profile at 3 lies at y = 4 in space, on the axis of the
  // pipe. The 9 in z does not matter, as the section plane runs along z.
  const auto profile = [&view](QORMathPoint2D start, QORMathPoint2D end) {
    return QORI2DCurve_var(QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x));
  };
  const QORMathTransformation up({}, {0, 5, 0});
  struct Case {
    const char* what;
    QORCell_var face;
    QORI2DCurve_var profile;
    // Applied to the part but not to the profile: the axis goes from y = 4 to 9, which is 8 in the
    // view.
    const QORMathTransformation* moved;
    int isInPlane;
  };
  const Case cases[] = {{"along the axis", side, profile({0, 3}, {9, 3}), nullptr, 1},
                        {"along it, the other way", side, profile({9, 3}, {0, 3}), nullptr, 1},
                        {"beside it", side, profile({0, 3.1}, {9, 3.1}), nullptr, 0},
                        {"slanted", side, profile({7, 3}, {17, 4}), nullptr, 0},
                        {"slanted the other way", side, profile({7, 3}, {17, 2}), nullptr, 0},
                        {"across", side, profile({7, 0}, {7, 9}), nullptr, 0},
                        {"the part is moved", side, profile({0, 8}, {9, 8}), &up, 1},
                        {"no round face", cap, profile({0, 3}, {9, 3}), nullptr, 0},
                        {"no face", nullptr, profile({0, 3}, {9, 3}), nullptr, 0},
                        {"no profile", side, nullptr, nullptr, 0}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    // The whole axis has to lie in the plane. The slanted profiles pass through {7, 4} on the axis
    // and still give 0, as does a missing face or profile.
    EXPECT_EQ(QORAnnMathServices::IsAxisInSectionPlane(each.face, each.profile, now, each.moved), each.isInPlane);
  }
}
