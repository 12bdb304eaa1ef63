// Dimensions of single round faces that a view shows from the side.
#include "host/modeler/body_builder.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnDimKind.h"
#include "tests/experts/scene.h"

namespace {

class FaceTest : public ExpertTest {
 protected:
  // The body of this destructor runs before the members are released, so the container is closed
  // while part still refers to it. The sheet of the scene belongs to the base class and goes last.
  ~FaceTest() override { QORClosePXMContainer(part); }

  // The face of a profile that is turned about the z axis.
  QORBaseUnknown_var Turn(const QORRawColldouble& profile, const char* face, double radians = QOR2PI,
                          const QORMathVector& start = {1, 0, 0}) const {
    const QORBody_var body = QORBodyBuilder::MakeShaft(part, {{0, 0, 0}, start, {0, 0, 1}}, profile, radians, "shaft");
    QORListValQORBaseUnknown_var cells;
    body->FindCells(face, cells);
    return cells.Size() ? cells[1] : QORBaseUnknown_var();
  }

  const QORGeoFactory_var part = QORCreatePXMContainer(0.001);
  // The axes of this plane are the model's x and z, so y in the drawing is height in the model. A
  // pick at (10, 12) is on the right side of the cylinder at a height of 12.
  const QORMathPlane front{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};
  // This must stay below front and part, since members are initialised in the order of their
  // declaration and the view is made from front.
  const QORIView_var view = QORDrawingServices::NewProjectedView(scene.sheet, ViewProjection, "Front", front);
};

}  // namespace

TEST_F(FaceTest, AreMeasuredBetweenTheirSides) {
  const QORBaseUnknown_var cylinder = Turn({0, 0, 1, 10, 0, 1, 10, 30, 1, 0, 30}, "shaft.2"),
                           cone = Turn({0, 0, 1, 20, 0, 1, 10, 10, 1, 0, 10}, "shaft.2"),
                           ring = Turn({5, 30, 0, 5}, "shaft.1");
  // The cylinder has the radius 10, and the place (20, 50) lays its dimension line at y = 50. A
  // diameter begins at the side that is picked, a radius or half a diameter at the axis. The ring
  // is measured on its outside, where the centre of its section at 30 and the section's radius of
  // 5 make 35 on each side.
  const struct {
    const char* what;
    QORBaseUnknown_var face;
    QORMathPoint2D pick;
    QORDrwDimType type;
    double value;
    QORMathPoint2D start, end;
    bool isHalf = false;
  } cases[] = {
      {"diameter", cylinder, {10, 12}, DrwDimDiameterCylinder, 20, {10, 50}, {-10, 50}},
      {"diameter, other side", cylinder, {-10, 12}, DrwDimDiameterCylinder, 20, {-10, 50}, {10, 50}},
      {"half a diameter", cylinder, {10, 12}, DrwDimDiameterCylinder, 10, {0, 50}, {10, 50}, true},
      {"radius", cylinder, {-10, 12}, DrwDimRadiusCylinder, 10, {0, 50}, {-10, 50}},
      {"apex angle", cone, {15, 5}, DrwDimAngle, QORPIBY2, {-25.49510, -5.49510}, {25.49510, -5.49510}},
      {"apex angle, other side", cone, {-15, 5}, DrwDimAngle, QORPIBY2, {-25.49510, -5.49510}, {25.49510, -5.49510}},
      {"half the angle", cone, {15, 5}, DrwDimAngle, QORPIBY2 / 2, {0, -16.05551}, {25.49510, -5.49510}, true},
      {"ring, outside", ring, {35, 0}, DrwDimDiameterTorus, 70, {35, 50}, {-35, 50}},
  };
  // The sides of the cone go from (20, 0) to (10, 10), so they meet at (0, 20) at a right angle.
  // From there to the place (20, 50) is about 36.06, the radius of the arc. Along a side at 45
  // degrees that gives 25.495 in both directions and y = 20 - 25.495 = -5.495. Half the angle
  // starts straight below the apex, at 20 - 36.056 = -16.056.
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.what);
    // One function serves both runs, so they differ just in what they start from. Without a stored
    // result the expert gets the place as a point; with one it gets the position and the sector
    // that the first run gave back.
    const auto measure = [&](QORAnnAnnotable* face, const Computed* stored) {
      std::unique_ptr<QORAnnExpert> expert(
          stored ? QORAnnExpert::Create(expected.type, front, 1, &face, stored->placing.value, stored->placing.domain,
                                        DimPosFirst, now)
                 : QORAnnExpert::Create(expected.type, front, 1, &face, QORMathPoint2D(20, 50), DimPosFirst, now));
      expert->SetHalfDimMode(expected.isHalf);
      if (stored) {
        // The mode and the sector have to be set before Run. The sector is passed on only if the
        // first run found one, which leaves kinds without an angle alone.
        expert->SetOriginBuild(DrwOriginUpdate);
        if (stored->sector != DrwDimNoSector) expert->SetAngleCreationMode(stored->sector);
      }
      Computed result;
      result.isDone = expert->Run();
      expert->GetDescription(result.description);
      expert->GetAssociativity(1, result.records.emplace_back());
      expert->GetPositioningData(result.placing.value, result.placing.domain);
      result.sector = expert->GetComputedAngleSector();
      return result;
    };
    QORAnnSelection picked(view, expected.face, nullptr, &expected.pick, AnnPickElement, now);
    ASSERT_EQ(picked.FormatData(), S_OK);
    Computed made = measure(&picked, nullptr);
    EXPECT_NEAR(made.Value(), expected.value, 1e-9);
    ExpectPoint(made.description.Pt1LDC(), expected.start, 1e-4);
    ExpectPoint(made.description.Pt2LDC(), expected.end, 1e-4);
    // The parent is built from the stored record and has no pick. If the second run gives the same
    // dimension, the record holds enough to find the side again.
    QORAnnParent parent(view, expected.face, made.records[0], now);
    Computed again = measure(&parent, &made);
    ExpectSame(again, made);
  }
}

TEST_F(FaceTest, HalvesOfACylinderCountAsOne) {
  const auto measure = [&](double firstRadius, double secondRadius) {
    // Each half is turned by pi, one starting at positive x and the other at negative x, so
    // together they close the cylinder.
    const auto turnHalf = [&](double radius, double side) {
      return Turn({0, 0, 1, radius, 0, 1, radius, 30, 1, 0, 30}, "shaft.2", QORPI, {side, 0, 0});
    };
    // The selections get the addresses of these points, so the points are declared first and
    // outlive them.
    const QORMathPoint2D pick(10, 12), otherPick(-10, 12);
    QORAnnSelection first(view, turnHalf(firstRadius, 1), nullptr, &pick, AnnPickElement, now),
        second(view, turnHalf(secondRadius, -1), nullptr, &otherPick, AnnPickElement, now);
    QORAnnAnnotable* halves[] = {&first, &second};
    const std::unique_ptr<QORAnnExpert> expert(
        QORAnnExpert::Create(DrwDimDiameterCylinder, front, 2, halves, QORMathPoint2D(20, 50), DimPosFirst, now));
    // No diameter is negative, so -1 can stand for a refusal. Radii of 10 and 11 don't belong to
    // one cylinder and must end here.
    if (!expert->Run()) return -1.0;
    QORAnnDescription description(DrwDimNoType, now);
    expert->GetDescription(description);
    return description.GetValue();
  };
  EXPECT_NEAR(measure(10, 10), 20, 1e-9);
  EXPECT_EQ(measure(10, 11), -1);
}

TEST_F(FaceTest, TheSmallestDistanceRunsBetweenOutlines) {
  const QORMathPlane top;
  const QORIView_var above = QORDrawingServices::NewProjectedView(scene.sheet, ViewProjection, "Top", top);
  const auto makeLid = [&](const QORMathPoint& corner, double dx, double dy) {
    QORListValQORBaseUnknown_var faces;
    QORBodyBuilder::MakeBox(part, corner, dx, dy, 5, "box")->FindCells("box.5", faces);
    return faces[1];
  };
  // Seen from above, the plate covers 0 to 40 by 0 to 20. The nearest corner of the face beside it
  // is 3 across and 4 up from the corner (40, 20), which makes 5. The difference in height doesn't
  // count, since the measure is taken in the view.
  const QORBaseUnknown_var plate = makeLid({0, 0, 0}, 40, 20), beside = makeLid({43, 24, 9}, 10, 10),
                           over = makeLid({10, 5, 9}, 10, 10), touching = makeLid({40, 5, 0}, 10, 10);
  const QORBaseUnknown_var pin = QORBodyBuilder::MakeVertex(part, {20, 26, 3}),
                           pinOver = QORBodyBuilder::MakeVertex(part, {20, 16, 3});
  // The value -1 marks a pair that must be refused. That holds for an element inside the outline
  // of the plate and also for a face that shares its edge at x = 40, where the distance is 0.
  const struct {
    const char* what;
    QORBaseUnknown_var element;
    double value;
    QORMathPoint2D start, end;
  } cases[] = {
      {"a face beside it", beside, 5, {40, 20}, {43, 24}},
      {"a face over it", over, -1, {}, {}},
      {"a face that touches it", touching, -1, {}, {}},
      {"a point beside it", pin, 6, {20, 20}, {20, 26}},
      {"a point over it", pinOver, -1, {}, {}},
  };
  for (const auto& expected : cases)
    for (const bool isPlateFirst : {true, false}) {
      SCOPED_TRACE(expected.what);
      // Both elements get this one pick, though it lies on the plate and not on the face beside
      // it. The smallest distance must not be steered by it.
      const QORMathPoint2D pick(20, 10);
      QORAnnSelection first(above, isPlateFirst ? plate : expected.element, nullptr, &pick, AnnPickElement, now),
          second(above, isPlateFirst ? expected.element : plate, nullptr, &pick, AnnPickElement, now);
      first.FormatData();
      second.FormatData();
      QORAnnAnnotable* elements[] = {&first, &second};
      const std::unique_ptr<QORAnnExpert> expert(
          QORAnnExpert::Create(DrwDimDistanceMin, top, 2, elements, QORMathPoint2D(50, 50), DimPosFirst, now));
      const bool isDone = expert->Run();
      EXPECT_EQ(isDone, expected.value > 0);
      if (!isDone) {
        // A refusal has to give the text that the table of kinds holds for this kind. The
        // description is not read after that, as nothing was computed.
        EXPECT_STREQ(expert->GetRefusal().reason, GetAnnDimKind(DrwDimDistanceMin).needs);
        continue;
      }
      QORAnnDescription description(DrwDimNoType, now);
      expert->GetDescription(description);
      EXPECT_NEAR(description.GetValue(), expected.value, 1e-9);
      ExpectPoint(description.Pt1LDR(), isPlateFirst ? expected.start : expected.end);
      ExpectPoint(description.Pt2LDR(), isPlateFirst ? expected.end : expected.start);
    }
}
