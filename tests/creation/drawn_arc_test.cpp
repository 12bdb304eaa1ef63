// The distance of a drawn line from an arc stays at the same place of the arc, however the line is turned.
#include <gtest/gtest.h>

#include <cmath>

#include "host/drawing/commands.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "tests/scene.h"

namespace {

// Dimensions an arc from a line, then turns the line step by step about its fixed corner and
// compares the distance with plain arithmetic. The arc is picked at its side, its end or its
// centre, and each case has a scene of its own. After each turn the container is updated before
// the value is read.
const QORMathPoint2D centre(50, 40), corner(20, 20);
constexpr double radius = 4, start = -1.5, end = 1.4;

QORMathPoint2D GetPlace(double radians) {
  return centre + radius * QORMathVector2D(std::cos(radians), std::sin(radians));
}

TEST(DrawnArc, IsMeasuredAtTheSamePlaceFromALineThatTurns) {
  // How far the place lies from the centre, across the line.
  const struct {
    const char* what;
    QORMathPoint2D pick;
    QORAnnInfo info;
    // Signed, and added to the signed distance of the centre before the absolute value is taken.
    // So the side is the one at -radius, also once the line has passed the centre.
    double (*getOffset)(const QORMathVector2D& across);
  } cases[] = {
      {"its side", GetPlace(-0.6), AnnPickElement, [](const QORMathVector2D&) { return -radius; }},
      {"its end", GetPlace(end), AnnPickElement,
       [](const QORMathVector2D& across) { return (GetPlace(end) - centre) * across; }},
      {"its centre", GetPlace(0), AnnPickAxis, [](const QORMathVector2D&) { return 0.0; }},
  };
  for (const auto& [what, pick, info, getOffset] : cases) {
    const Scene scene;
    const QORISpecObject_var arc = QORI2DWFFactory_var(scene.view)->CreateCircle(&centre.x, radius, start, end);
    const auto getWay = [](double degrees) {
      const double radians = degrees * QORDegreeToRadian;
      return QORMathVector2D(std::cos(radians), std::sin(radians));
    };
    const QORISpecObject_var line = scene.Line(corner, corner - 10 * getWay(40));
    const QORMathPoint2D onLine = corner - 2 * getWay(40), place(70, 10);
    const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
    QORAnnSelection first(scene.view, arc, nullptr, &pick, info, now),
        second(scene.view, line, nullptr, &onLine, AnnPickElement, now);
    const QORIDrwDimDimension_var distance =
        QORDrwDimFactory(scene.view)
            .CreateDrwDimension(DrwDimDistance, {&first, &second}, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep,
                                nullptr, QORDrwDimFactory::Associative, 0, false);
    ASSERT_TRUE(distance) << what;
    for (const double degrees : {40, 37, 36, 33, 30, 25, 20}) {
      const QORMathVector2D along = getWay(degrees), across(-along.y, along.x);
      const QORMathPoint2D far = corner - 10 * along;
      QORSketchServices::SetLine(line, &corner.x, &far.x);
      ASSERT_EQ(QORUpdateContainer(scene.GetContainer()), S_OK);
      // At 40 degrees the centre lies at -3.96 across the line, which makes 7.96 for the side. At
      // 33 degrees it lies at 0.43 on the other side of the line: 3.57 is right then, and 4.43
      // would be the opposite side of the circle.
      EXPECT_NEAR(distance->GetValue()->GetValue(), std::abs((centre - corner) * across + getOffset(across)), 1e-6)
          << what << ", at " << degrees << " degrees";
    }
  }
}

}  // namespace
