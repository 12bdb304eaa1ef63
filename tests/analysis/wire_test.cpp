// How a view looks at the faces of a part, and what all analyzers share.
#include <cmath>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnOrienter.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnParent.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWEdge.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnWire.h"
#include "tests/analysis/scene.h"

using WireTest = AnalysisTest;

namespace {

struct Wire : QORAnnWEdge {
  using QORAnnWEdge::QORAnnWEdge;
  using QORAnnWire::CreateRelimitedFace;
  using QORAnnWire::GetFaceExtremumsAlongAxis;
};

}  // namespace

TEST_F(WireTest, AViewLooksAtFacesFromTheEndTheSideOrAslant) {
  // A shaft about the y axis with a cylinder, a cone, a torus and a free-form profile, between two planes.
  const QORBody_var shaft = QORBodyBuilder::MakeShaft(
      part, QORMathPlane(), {0, 0, 1, 10, 0, 1, 10, 5, 1, 8, 9, 2, 6, 11, 8, 13, 4, 2, 7, 15, 5, 16, 1, 0, 20}, QOR2PI,
      "shaft");
  const QORMathPlane fromEnd({0, 0, 0}, {1, 0, 0}, {0, 0, 1}), fromSide, aslant({0, 0, 0}, {1, 0, 0}, {0, 1, 1});
  const QORListValQORBaseUnknown_var faces = shaft->ListFaces();
  int kinds[7] = {};
  for (const QORBaseUnknown_var& face : faces) {
    QORAnnSurfType type;
    QORAnnAnnotable(scene.view, face, now).GetSurfType(type);
    SCOPED_TRACE(type);
    ++kinds[type];
    const auto look = [&](const QORMathPlane& plane) {
      const std::unique_ptr<QORAnnOrienter> orienter(QORAnnOrienter::Create(face, plane));
      return orienter ? orienter->GetOrientation() : vwUnset;
    };
    const bool isPlane = type == stPlane;
    EXPECT_EQ(look(fromEnd), isPlane ? vwAxisInPlane : vwAlongAxis);
    EXPECT_EQ(look(fromSide), isPlane ? vwAlongAxis : vwAxisInPlane);
    EXPECT_EQ(look(aslant), vwOblique);
  }
  for (const QORAnnSurfType type : {stPlane, stCylinder, stCone, stTorus, stRevolution})
    EXPECT_GT(kinds[type], 0) << type;
  EXPECT_EQ(QORAnnOrienter::GetOrientation(QORMathVector(0, 0, 1), QORMathVector(0, 0, -1)), vwAlongAxis);
  EXPECT_EQ(std::unique_ptr<QORAnnOrienter>(QORAnnOrienter::Create(nullptr))->GetOrientation(), vwUnset);
}

// Half a shaft and the other half: two faces on one cylinder.
TEST_F(WireTest, TheFaceOfASplitCylinderReachesAsFarAsItsPieces) {
  const QORMathAxis axis({0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1});
  const QORBody_var shaft = QORBodyBuilder::MakeCylinder(part, axis, 5, 20, "c");
  const QORBody_var slot = QORBodyBuilder::MakeBox(part, {-9, -9, 8}, 18, 18, 4, "slot");
  const QORBody_var split = QORBodyBuilder::Combine(part, shaft, slot, 1);
  QORListValQORBaseUnknown_var pieces;
  split->FindCells("c.1", pieces);
  ASSERT_EQ(pieces.Size(), 2);
  const int before = QORModelerProbe::GetObjectCount(part);

  const QORAnnAnnotable annotable(NewView(front), pieces, now);
  const Wire wire(front, &annotable);
  QORFace_var face;
  ASSERT_EQ(wire.CreateRelimitedFace(face, 1), S_OK);
  const QORSurLimits limits = face->GetSurface()->GetLimits();
  EXPECT_NEAR(limits.GetHigh().GetV() - limits.GetLow().GetV(), 20, 1e-6);
  QORMathPoint low, high;
  ASSERT_EQ(wire.GetFaceExtremumsAlongAxis(QORMathLine({0, 0, 0}, QORMathDirection(0, 0, 1)), low, high), S_OK);
  EXPECT_NEAR(low.z, 0, 1e-6);
  EXPECT_NEAR(high.z, 20, 1e-6);
  EXPECT_EQ(QORModelerProbe::GetObjectCount(part), before);

  const QORFace_var untouched = face;
  const QORAnnAnnotable old(NewView(front), pieces, QORAnnConfiguration(51700));
  EXPECT_EQ(Wire(front, &old).CreateRelimitedFace(face, 1), E_FAIL);
  EXPECT_EQ(face, untouched);
}

// Where a bore starts, its rim is cut. Another feature has cut away the rest of it.
TEST_F(WireTest, ARimGoesOnWhereItsBoreStarts) {
  const auto at = [](double degrees) {
    const double radians = degrees * QORDegreeToRadian;
    return QORMathPoint(7 * std::cos(radians), 7 * std::sin(radians), 0);
  };
  QORListValQORBaseUnknown_var pieces;
  for (const auto& [from, to] : {std::pair(0, 30), {300, 360}, {150, 200}})
    pieces.Append(
        QORBodyBuilder::MakeEdge(part, part->CreateCircle(7, top, from * QORDegreeToRadian, to * QORDegreeToRadian)));
  const QORAnnParent parent(NewView(top), pieces, {}, now);
  QORAnn3DGeometry found;
  QORAnnAssociativity record;
  ASSERT_EQ(Wire(top, &parent).Extract(found, record), S_OK);
  ASSERT_TRUE(found.GetObject());
  EXPECT_LT(found.GetObject()->GetStartPoint().DistanceTo(at(300)), 1e-6);
  EXPECT_LT(found.GetObject()->GetEndPoint().DistanceTo(at(30)), 1e-6);
}

// Old dimensions that hang on a circle of free-form pieces keep the radius that they were made with.
TEST_F(WireTest, OldVersionsJoinTheFreeFormPiecesOfACircle) {
  QORListValQORBaseUnknown_var halves;
  for (const int half : {0, 1}) {
    std::vector<QORMathPoint> points;
    for (int i = 0; i <= 32; ++i) {
      const double radians = QORPI * (half + i / 32.0);
      points.push_back({7 * std::cos(radians), 7 * std::sin(radians), 0});
    }
    halves.Append(QORBodyBuilder::MakeEdge(part, part->CreateSpline(points)));
  }
  const auto isClosed = [&](int version) {
    const QORAnnParent parent(NewView(top), halves, {}, QORAnnConfiguration(version));
    QORAnn3DGeometry found;
    QORAnnAssociativity record;
    EXPECT_EQ(Wire(top, &parent).Extract(found, record), S_OK);
    QORAnn2DGeometry shown;
    EXPECT_EQ(found.ProjectOnPlane(top, shown), S_OK);
    return shown.GetStartPoint().DistanceTo(shown.GetEndPoint()) < 1e-3;
  };
  EXPECT_FALSE(isClosed(51700));
  EXPECT_TRUE(isClosed(52000));
  EXPECT_TRUE(isClosed(62150));
}
