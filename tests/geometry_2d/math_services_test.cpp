// The rules by which dimensions are read and compared.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <vector>

#include "host/drawing/view_data.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnConfiguration.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnMathServices.h"
#include "tests/scene.h"

using Math = QORAnnMathServices;

// Checks the numeric rules of QORAnnMathServices against tables worked out by hand: which way a
// direction reads, how angles are wrapped, when planes and transformations count as equal or
// mirrored, and the roots of quartics. Only the test of the view plane needs a drawing.
TEST(Reading, TurnsWhatWouldStandOnItsHead) {
  struct Case {
    QORMathVector2D vector;
    int isTurned;
    QORMathVector2D normal, normalBefore51400;
  };
  const Case cases[] = {
      {{-1, 0.1}, 1, {-1, 0.1}, {-1, 0.1}}, {{0, -1}, 1, {0, 1}, {0, 1}}, {{1, -0.1}, 0, {-1, 0.1}, {-1, 0.1}},
      {{0, 1}, 0, {0, 1}, {0, 1}},          {{-3, 0}, 1, {1, 0}, {1, 0}}, {{0.0001, -3}, 0, {-0.0001, 3}, {0, 1}},
  };
  for (const Case& each : cases) {
    QORMathVector2D vector = each.vector;
    // The sign of x decides, and y only when x is zero: (0.0001, -3) is left alone although it
    // points almost straight down.
    EXPECT_EQ(Math::AnnOrientVector(vector), each.isTurned);
    EXPECT_EQ(vector, each.isTurned ? -each.vector : each.vector);
    // For the normal y decides first. The versions differ in the last case only: from 51400 on the
    // small x is kept, while before it the result is exactly (0, 1).
    EXPECT_EQ(Math::AnnOrientNormal(each.vector, QORAnnConfiguration(51400)), QORMathDirection2D(each.normal));
    EXPECT_EQ(Math::AnnOrientNormal(each.vector, QORAnnConfiguration(51399)),
              QORMathDirection2D(each.normalBefore51400));
  }
}

TEST(Reading, BringsAnglesIntoOneTurn) {
  // Half the tolerance, so that angles this close to a full turn on either side have to snap to
  // it. The result lies above 0 and goes up to QOR2PI; 0 itself becomes QOR2PI.
  const double almost = GetAnnTolerance(AnnAngular) / 2;
  const struct {
    double angle, expected;
  } cases[] = {{0, QOR2PI}, {-0.0, QOR2PI},     {QOR2PI + almost, QOR2PI}, {-almost, QOR2PI}, {-QORPIBY2, 1.5 * QORPI},
               {1, 1},      {1 + 5 * QOR2PI, 1}};
  for (const auto& [angle, expected] : cases) {
    double formatted = angle;
    Math::FormatAngle(formatted);
    EXPECT_NEAR(formatted, expected, 1e-12) << angle;
  }
  EXPECT_EQ(Math::AnnAngleRefLdr({1, 0}, {0, 1}), 0);
  // Here 0 stays 0, unlike in FormatAngle. A direction at 90 degrees gives 0, yet one at 200 gives
  // 290, half a turn more than the 110 between them.
  EXPECT_NEAR(Math::AnnAngleRefLdr({1, 0}, QORMath2x2Matrix::Rotation(200 * QORDegreeToRadian) * QORMathVector2D(1, 0)),
              290 * QORDegreeToRadian, 1e-12);
}

TEST(Comparing, FindsTheSamePlanesAndMirrors) {
  const QORMathPlane plane({1, 2, 3}, {1, 0, 0}, {0, 1, 0}), back({7, 8, 3}, {0, 1, 0}, {1, 0, 0}),
      above({1, 2, 3.1}, {1, 0, 0}, {0, 1, 0});
  // Origin, axes and side do not count: this plane has its axes swapped and looks the other way,
  // but both lie at z = 3.
  EXPECT_TRUE(Math::AreIdentical(plane, back));
  EXPECT_FALSE(Math::AreIdentical(plane, above));

  const double c = std::cos(0.7), s = std::sin(0.7);
  EXPECT_FALSE(Math::IsReflection2D(QORMathTransformation2D::Rotation({}, 0.7)));
  EXPECT_TRUE(Math::IsReflection2D({QORMath2x2Matrix({1, 0}, {0, -1}), {}}));
  // The determinant is -c² - s² = -1, which makes it a mirror although it looks much like the
  // rotation above.
  EXPECT_TRUE(Math::IsReflection2D({QORMath2x2Matrix({c, s}, {s, -c}), {}}));

  const QORMath3x3Matrix twice({2, 0, 0}, {0, 2, 0}, {0, 0, 2}), skewed({1, 0, 0}, {1, 1, 0}, {0, 0, 1});
  EXPECT_EQ(Math::GetScaleRatio({twice, {1, 1, 1}}), 2);
  // Zero says that no single scale describes the matrix.
  EXPECT_EQ(Math::GetScaleRatio({skewed, {}}), 0);
}

TEST(ViewPlane, IsThatOfTheView) {
  const Scene scene;
  EXPECT_TRUE(Math::AreIdentical(Math::GetViewPlane(scene.view), QORMathPlane()));
  // A sheet is no view, so the default plane comes back.
  EXPECT_EQ(Math::GetViewPlane(scene.sheet), QORMathPlane());
  const QORIView_var top = QORDrawingServices::NewView(scene.sheet, ViewPrimary, "Top view");
  const QORMathPlane plane({0, 0, 5}, {0, 1, 0}, {0, 0, 1});
  QORAddGenerationData(top)->SetPlane(plane);
  EXPECT_EQ(Math::GetViewPlane(top), plane);
}

TEST(Quartic, FindsTheRealRoots) {
  const std::vector<double> cases[] = {{1, 2, 3, 4}, {-2, -1, 1, 2}, {-5, 0.5, 3, 40}, {-3, -0.25, 0, 7}};
  for (const std::vector<double>& roots : cases) {
    double c[5] = {1};  // multiplies the linear factors out
    // The index runs downwards so that c[i - 1] still holds the value from before this root. Roots
    // 1 and 2 give 1, -1 and then 1, -3, 2.
    for (const double root : roots)
      for (int i = 4; i > 0; --i) c[i] -= root * c[i - 1];
    for (const auto solve : {Math::SolveQuartic, Math::SolveQuarticScaled}) {
      double found[4];
      ASSERT_EQ(solve(found, c[1], c[2], c[3], c[4]), 4);
      // Sorted because the solvers are not held to an order of roots.
      std::sort(found, found + 4);
      for (int i = 0; i < 4; ++i) EXPECT_NEAR(found[i], roots[i], 1e-9);
    }
  }
  double none[4];
  EXPECT_EQ(Math::SolveQuartic(none, 0, 0, 0, 1), 0);
}
