// A line that turns past the middle of a hole leaves the distance between them at the same wall.
#include <cmath>

#include "library/QORAnnDimension.m/LocalInterfaces/PickedElement.h"
#include "tests/creation/part_scene.h"

namespace {

TEST_F(PartDimension, StaysAtItsWallWhenALineTurnsPastTheMiddleOfAHole) {
  const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;
  const QORMathPoint2D middle(70, 30);
  constexpr double radius = 10;
  for (const double degrees : {0, 35, 90, 140})  // of the line that runs through the middle
    for (const auto& [side, isLineFirst] : {std::pair(1, true), {1, false}, {-1, true}, {-1, false}}) {
      SCOPED_TRACE(testing::Message() << "about " << degrees << " degrees, side " << side
                                      << (isLineFirst ? ", from the line" : ", from the hole"));
      const auto getWay = [&](double turn) {
        const double radians = (degrees + turn) * QORDegreeToRadian;
        return QORMathVector2D(std::cos(radians), std::sin(radians));
      };
      const QORMathVector2D across(-getWay(0).y, getWay(0).x);
      const QORMathPoint2D start = middle - 170 * getWay(0), wall = middle + side * radius * across, place(-20, 50);
      const auto getEnd = [&](double turn) { return start + 50 * getWay(turn); };
      const QORMathPoint2D before = getEnd(-1);
      const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(&start.x, &before.x);
      const auto onLine = PickedElement{line, start + 15 * getWay(-1)}.Select(view, now),
                 onWall = PickedElement{FindItem(wall), wall}.Select(view, now);
      QORAnn2DType type;
      dynamic_cast<QORAnn3D2DSelection&>(*onWall).Compute2DType(type);
      QORListPtrQORAnnSelection picked{onLine.get(), onWall.get()};
      if (!isLineFirst) picked = {onWall.get(), onLine.get()};
      const QORIDrwDimDimension_var distance = QORDrwDimFactory(view).CreateDrwDimension(
          DrwDimDistance, picked, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
          QORDrwDimFactory::Associative, 0, false);
      ASSERT_TRUE(distance);
      for (const double turn : {-1.0, -0.5, 0.5, 1.5, 0.7, -0.7}) {
        const QORMathPoint2D end = getEnd(turn);
        QORSketchServices::SetLine(line, &start.x, &end.x);
        ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
        EXPECT_NEAR(distance->GetValue()->GetValue(), std::abs(Cross(getWay(turn), middle - start) + side * radius),
                    1e-6)
            << "turned by " << turn;
      }
    }
}

}  // namespace
