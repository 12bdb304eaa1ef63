/*
 * Checks that edges and faces are classified by their shape, both as the modeler stores them and
 * after simpler geometry has been recognised in a spline. Each test builds geometry in the part,
 * wraps it in evaluators with recognition on and off, and compares the reported types. The
 * evaluators live in inner blocks, so that the object count taken afterwards shows whether they
 * left temporary geometry behind. The flag has opposite senses in the two classes: 0 turns
 * recognition on for edges, but 1 does so for faces.
 */
#include <cmath>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnEdgeEval.h"
#include "library/QORAnnToolBox.m/PublicInterfaces/QORAnnSurfEval.h"
#include "tests/geometry_3d/part.h"

using EvaluatorTest = PartTest;

TEST_F(EvaluatorTest, KnowAnEdgeByItsShape) {
  std::vector<QORMathPoint> onCircle, onLine;
  // The circle points cover 2 rad at radius 8, so an open piece is enough for recognition.
  for (int i = 0; i <= 200; ++i) {
    onCircle.push_back({8 * std::cos(i * 0.01), 8 * std::sin(i * 0.01), 1});
    onLine.push_back({0.1 * i, 0.2 * i, 0});
  }
  const QORMathPlane plane;
  struct Case {
    const char* what;
    QORCurve_var curve;
    // The first type is expected with recognition, the second without it. They differ only for the
    // two splines that follow a simpler shape.
    QORAnnEdgeType recognised, own;
  };
  const Case cases[] = {
      {"line", part->CreateLine({0, 0, 0}, QORMathPoint(1, 2, 3)), etLine, etLine},
      {"arc", part->CreateCircle(4, plane, 1, 2), etCircle, etCircle},
      {"ellipse", part->CreateEllipse(4, 2, plane), etEllipse, etEllipse},
      {"spline on a circle", part->CreateSpline(onCircle), etCircle, etCurve},
      {"spline on a line", part->CreateSpline(onLine), etLine, etCurve},
      {"spline", part->CreateSpline({{0, 0, 0}, {5, 1, 0}, {9, -4, 3}, {12, 0, 0}}), etCurve, etCurve}};
  for (const Case& each : cases) {
    SCOPED_TRACE(each.what);
    const QOREdge_var edge = QORBodyBuilder::MakeEdge(part, each.curve);
    const int before = QORModelerProbe::GetObjectCount(part);
    {
      const QORAnnEdgeEval recognised(edge, 0), own(edge, 1);
      EXPECT_EQ(recognised.GetEdgeType(), each.recognised);
      EXPECT_EQ(own.GetEdgeType(), each.own);
      // Without recognition the evaluator hands out the very curve of the edge and not a copy.
      EXPECT_EQ(own.GetCanonicalGeometry(), QORGeometry_var(edge->GetCurve()));
      const QORCircle_var circle = recognised.GetCanonicalGeometry();
      // Only this spline has a radius worth checking, because it was never given one: the 8 has to
      // be found from its points. For cases that are no circle the handle is empty and must not be
      // used.
      if (each.curve == cases[3].curve) {
        EXPECT_NEAR(circle->GetRadius(), 8, 1e-6);
      }
    }
    // Both evaluators are gone by now, and whatever they made in the part must be gone with them.
    EXPECT_EQ(QORModelerProbe::GetObjectCount(part), before);
  }
  // A null edge is allowed and gives an undefined type without geometry.
  const QORAnnEdgeEval none(nullptr, 0);
  EXPECT_EQ(none.GetEdgeType(), etUndef);
  EXPECT_FALSE(none.GetCanonicalGeometry());
}

TEST_F(EvaluatorTest, KnowAFaceByItsShape) {
  // A shaft through all kinds of profile, and an extruded spline that closes to a circle.
  const QORBody_var shaft = QORBodyBuilder::MakeShaft(
      part, QORMathPlane(), {0, 0, 1, 10, 0, 1, 10, 5, 1, 8, 9, 2, 6, 11, 8, 13, 4, 2, 7, 15, 5, 16, 1, 0, 20}, QOR2PI,
      "shaft");
  QORRawColldouble ring{10, 0, 4, 64};
  // The last point, at 64 * pi / 32 = 2 pi, falls on the first one and closes the ring.
  for (int i = 1; i <= 64; ++i) {
    ring.Append(10 * std::cos(i * QORPI / 32));
    ring.Append(10 * std::sin(i * QORPI / 32));
  }
  const QORBody_var tube = QORBodyBuilder::MakePad(part, QORMathPlane(), ring, 30, "tube");
  const QORBody_var wave =
      QORBodyBuilder::MakePad(part, QORMathPlane(), {0, 0, 4, 3, 5, 2, 9, -3, 14, 0, 1, 7, 20}, 30, "wave");
  struct Case {
    const char* label;
    const QORBody_var& body;
    QORAnnSurfType type, recognised;
  };
  // The shaft faces keep their type either way. The wall of the tube is a cylinder only once it is
  // recognised, and the wave has no simpler shape to find.
  const Case cases[] = {{"shaft.1", shaft, stPlane, stPlane},
                        {"shaft.2", shaft, stCylinder, stCylinder},
                        {"shaft.3", shaft, stCone, stCone},
                        {"shaft.4", shaft, stTorus, stTorus},
                        {"shaft.5", shaft, stRevolution, stRevolution},
                        {"tube.1", tube, stUndef, stCylinder},
                        {"wave.1", wave, stUndef, stUndef}};
  const QORAnnConfiguration configuration;
  for (const Case& each : cases) {
    SCOPED_TRACE(each.label);
    const QORFace_var face = Find<QORFace>(each.body, each.label);
    ASSERT_TRUE(face);
    const int before = QORModelerProbe::GetObjectCount(part);
    {
      const QORAnnSurfEval plain(face, 0, configuration), canonized(face, 1, configuration);
      EXPECT_EQ(plain.GetSurfType(), each.type);
      EXPECT_EQ(canonized.GetSurfType(), each.recognised);
      // The order must follow the values of the enumeration from 1 upwards, because the loop below
      // compares the type with i + 1. Exactly one conversion may succeed on a shaft face, and none
      // on the tube or the wave, since this evaluator does not recognise shapes.
      const QORAnnSurfType types[] = {
          plain.AsPlane() ? stPlane : stUndef, plain.AsCylinder() ? stCylinder : stUndef,
          plain.AsCone() ? stCone : stUndef,   plain.AsSphere() ? stSphere : stUndef,
          plain.AsTorus() ? stTorus : stUndef, plain.AsRevolution() ? stRevolution : stUndef};
      for (int i = 0; i < 6; ++i) EXPECT_EQ(types[i], each.type == i + 1 ? each.type : stUndef);
    }
    EXPECT_EQ(QORModelerProbe::GetObjectCount(part), before);
  }

  // What was only recognised is handed out as a copy.
  const QORGeoFactory_var other = QORCreatePXMContainer(0.001);
  QORGeometry_var kept;
  {
    const QORAnnSurfEval canonized(Find<QORFace>(tube, "tube.1"), 1, configuration);
    // Without a container to copy into, recognised geometry is not handed out at all.
    EXPECT_FALSE(canonized.GetCanonicalGeometry(nullptr));
    kept = canonized.GetCanonicalGeometry(other);
  }
  // The evaluator is already destroyed, so the checks prove that the cylinder does not depend on
  // it. The container is closed only after the last of them.
  const QORCylinder_var cylinder = kept;
  ASSERT_TRUE(cylinder);
  EXPECT_FALSE(cylinder->IsNull());
  EXPECT_NEAR(cylinder->GetRadius(), 10, 1e-3);
  QORClosePXMContainer(other);
}
