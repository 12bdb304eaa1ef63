// The depth of a half pipe that lies on its side in a section. Both ends of its arc are level with its rim, so that
// only the bottom is any distance away from that.
#include <gtest/gtest.h>

#include <cmath>

#include "examples/picture/plate.h"
#include "host/features/fields.h"

namespace {

constexpr double radius = 500, wider = 600, wall = 8, rim = 60;

std::vector<double> MakeOutline(double r) {
  const double outside = r + wall, end = std::sqrt(outside * outside - wall * wall);
  return {-r,    0, 2, 0,        -r,   r,     0, 1,        r + rim, 0, 1,        r + rim, -wall, 1,  end,
          -wall, 2, 0, -outside, -end, -wall, 1, -r - rim, -wall,   1, -r - rim, 0,       1,     -r, 0};
}

struct Tilt {
  double yaw, pitch;
};
// Across the pipe, as far as it isn't tilted.
QORMathPlane Look(const Tilt& tilt, double bank) {
  const auto turn = [](const QORMathVector& axis, double degrees) {
    return QORMathTransformation::Rotation({QORMathPoint(), axis}, degrees * QORDegreeToRadian);
  };
  return turn({0, 0, 1}, tilt.yaw) * turn({0, 1, 0}, tilt.pitch) * turn({1, 0, 0}, bank) *
         QORMathPlane({}, {0, 1, 0}, {0, 0, 1});
}

}  // namespace

TEST(HalfPipe, IsMeasuredDownToItsBottomHoweverItIsCut) {
  constexpr Tilt tilts[] = {{0, 0}, {2, 3}, {0, 1}};
  constexpr double bank = 20;
  for (const Tilt& first : tilts) {
    SCOPED_TRACE(testing::Message() << "first cut " << first.yaw << " and " << first.pitch << " degrees from square");
    QORDocument* part = QORPartBuilder::CreatePart("Slide");
    const QORMathPlane start({-1000, 0, 0}, {0, 1, 0}, {0, 0, 1});
    const std::vector<double> outline = MakeOutline(radius);
    QORRawColldouble profile;
    for (const double each : outline) profile.Append(each);
    const QORISpecObject_var pipe = QORPartBuilder::AddPad(QORPartBuilder::GetTool(part), start, profile, 2000);
    const QORISheet_var sheet = QORDrawingServices::NewDrawing("Slide")->GetCurrentSheet();
    const QORMathPlane plane = Look(first, bank);
    const QORIView_var view =
        QORDrawingServices::NewGeneratedView(sheet, ViewSection, QORPartBuilder::GetRoot(part), plane);
    const double ends[] = {-2000, 0, 2000, 0};
    QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(ends, ends + 2);
    QORISpecObject_var(view)->Update(nullptr);

    const auto find = [&](double y, double z) {
      double u = 0, v = 0, along;
      plane.Intersect(QORMathLine({0, y, z}, QORMathVector(1, 0, 0)), u, v, along, 1e-9);
      return QORMathPoint2D(u, v);
    };
    const auto depth = Measure(view, DrwDimDistance, {{find(-radius - rim / 2, 0)}, {find(0, -radius)}}, {700, 0});
    ASSERT_TRUE(depth);
    for (const double r : {radius, wider})
      for (const Tilt& tilt : tilts) {
        QORFields(pipe).SetReals("Profile", MakeOutline(r));
        view->GetGenerationData()->SetPlane(Look(tilt, bank));
        EXPECT_EQ(QORUpdateContainer(QORISpecObject_var(sheet)->GetFeatContainer()), S_OK);
        const double lean = Look(tilt, bank).GetNormal().z;
        EXPECT_NEAR(depth->GetValue()->GetValue(), r / std::sqrt(1 - lean * lean), 1e-6);
      }
  }
}
