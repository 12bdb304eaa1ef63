// A plate as it comes from the rolls, and a window in a ring: how far it goes round.
#include <cmath>

#include "tests/creation/part_scene.h"

namespace {

class TurnedByAnAngle : public PartDimension, public testing::WithParamInterface<std::tuple<bool, bool>> {
 protected:
  static constexpr double inner = 90, outer = 100;
  const bool isWindow = std::get<0>(GetParam()), isFromBelow = std::get<1>(GetParam());
  QORDocument* const part = QORPartBuilder::CreatePart("Shell");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);

  QORISpecObject_var Turn(double low, double high, double degrees, int remove) const {
    return QORPartBuilder::AddShaft(tool, {{}, {1, 0, 0}, {0, 0, 1}},
                                    {inner, low, 1, outer, low, 1, outer, high, 1, inner, high},
                                    degrees * QORDegreeToRadian, remove);
  }
  // At first by 110 degrees.
  QORISpecObject_var Draw() {
    if (isWindow) Turn(0, 50, 360, 0);
    view = sheet.Show(QORPartBuilder::GetRoot(part), {{}, {isFromBelow ? -1. : 1., 0, 0}, {0, 1, 0}});
    return isWindow ? Turn(20, 60, 110, 1) : Turn(0, 50, 110, 0);
  }
  QORMathPoint2D GetPlace(double degrees, double radius) const {
    const QORMathPoint2D fromAbove = QORMathPoint2D(radius, 0).Rotated({}, degrees * QORDegreeToRadian);
    return {isFromBelow ? -fromAbove.x : fromAbove.x, fromAbove.y};
  }
};
INSTANTIATE_TEST_SUITE_P(Is, TurnedByAnAngle, testing::Combine(testing::Bool(), testing::Bool()), [](const auto& each) {
  return std::string(std::get<0>(each.param) ? "AWindow" : "APlate") +
         (std::get<1>(each.param) ? "FromBelow" : "FromAbove");
});

TEST_P(TurnedByAnAngle, SaysItPastHalfATurn) {
  const QORISpecObject_var turned = Draw();
  Sheet::Update(view);
  const Pick start{GetPlace(0, 95)}, end{GetPlace(110, 95)};
  const std::vector<Pick> roundTheRest = isFromBelow ? std::vector{start, end} : std::vector{end, start};
  const QORIDrwDimDimension_var itself = Create(DrwDimAngle, {start, end}, GetPlace(55, 50)),
                                rest = Create(DrwDimAngle, roundTheRest, GetPlace(235, 50));
  for (const double degrees : {110, 256, 60, 180, 200, 20, 350, 170, 5}) {
    SCOPED_TRACE(degrees);
    QORFields(turned).SetReal("Size", degrees * QORDegreeToRadian);
    Expect(itself, degrees * QORDegreeToRadian);
    Expect(rest, (360 - degrees) * QORDegreeToRadian);
  }
}

// Up to half a turn, whichever way round that is.
TEST_P(TurnedByAnAngle, KeepsTheAngleFromItsEndToAHole) {
  constexpr double radius = 6;
  const double place = isWindow ? -35 : 35;
  const QORISpecObject_var turned = Draw();
  const QORMathPoint2D from = QORMathPoint2D(110, 0).Rotated({}, place * QORDegreeToRadian);
  QORPartBuilder::AddHole(tool, {from.x, from.y, 25}, {-from.x, -from.y, 0}, 2 * radius, 30);
  Sheet::Update(view);
  const double aside = std::asin(radius / 95) * QORRadianToDegree;
  const QORIDrwDimDimension_var angle =
      Create(DrwDimAngle, {{GetPlace(place + aside, 95), AnnPickAxis}, {GetPlace(110, 95)}}, GetPlace(50, 50));
  for (const double degrees : {110, 260, 300, 95, 275, 110}) {
    SCOPED_TRACE(degrees);
    QORFields(turned).SetReal("Size", degrees * QORDegreeToRadian);
    Expect(angle, std::min(degrees - place, 360 + place - degrees) * QORDegreeToRadian);
  }
}

}  // namespace
