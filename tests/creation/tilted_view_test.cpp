// Holes that a view showed from the end, and shows aslant or from the side by now: what was measured on their circles
// is measured there again, or the dimension says that it can't be.
#include <cmath>
#include <functional>
#include <optional>

#include "host/features/fields.h"
#include "tests/creation/part_scene.h"

namespace {

constexpr double tolerance = 1e-6, thickness = 10;
const QORMathPoint2D left(25, 30), right(70, 45);

// Turned about the x axis of the part. The upper face comes to the front, and the lower one is its edge at y = 0.
struct Tilt {
  double radians;
  double Across() const { return std::cos(radians); }
  double SeenAt(double y, double z) const { return y * std::cos(radians) + z * std::sin(radians); }
};
using Expected = std::function<std::optional<double>(const Tilt&)>;
Expected Always(double value) {
  return [value](const Tilt&) { return value; };
}

}  // namespace

TEST_F(PartDimension, StaysOnTheCirclesOfHolesThatAreSeenAslant) {
  Plate::MoveHole(plate.right, right.x, right.y);
  const QORISpecObject_var sink = QORPartBuilder::AddShaft(plate.tool, {{50, 15, 10}, {1, 0, 0}, {0, 0, 1}},
                                                           {0, 0, 1, 8, 0, 1, 4, -4, 1, 0, -4}, QOR2PI, 1);
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);

  const Pick leftAxis{{31, 30}, AnnPickAxis}, rightAxis{{80, 45}, AnnPickAxis}, lower{{30, 0}}, side{{0, 20}};
  const auto none = [](const Tilt&) { return std::optional<double>(); };
  const Expected fromAxisToAxis = [](const Tilt& tilt) {
    return std::hypot(right.x - left.x, (right.y - left.y) * tilt.Across());
  };
  struct {
    const char* what;
    QORDrwDimType kind;
    std::vector<Pick> picks;
    Expected aslant, fromTheSide;
    QORIDrwDimDimension_var dimension = {};
  } cases[] = {{"from hole to hole", DrwDimDistance, {leftAxis, rightAxis}, fromAxisToAxis, Always(45)},
               {"from a side", DrwDimDistance, {side, leftAxis}, Always(25), Always(25)},
               {"up from an edge",
                DrwDimDistance,
                {lower, leftAxis},
                [](const Tilt& tilt) { return tilt.SeenAt(left.y, thickness); },
                none},
               {"to the near wall of a hole", DrwDimDistance, {side, {{19, 30}}}, Always(19), none},
               {"to the far wall of a hole", DrwDimDistance, {side, {{31, 30}}}, Always(31), none},
               {"the least to a hole", DrwDimDistanceMin, {side, {{19, 30}}}, Always(19), none},
               {"to the rim of a countersink", DrwDimDistance, {side, {{58, 15}}}, Always(58), none},
               {"a diameter", DrwDimDiameter, {{{31, 30}}}, none, none},
               {"a radius", DrwDimRadius, {{{31, 30}}}, none, none},
               {"the radius of a countersink", DrwDimRadius, {{{58, 15}}}, none, none}};
  std::vector<double> before;
  for (auto& each : cases) {
    each.dimension = Create(each.kind, each.picks, {-20, -20});
    ASSERT_TRUE(each.dimension) << each.what;
    before.push_back(each.dimension->GetValue()->GetValue());
  }

  for (const double radians : {0.1, 0.0, 0.6, QORPIBY2, 0.0, 0.3}) {
    const Tilt tilt{radians};
    const QORMathPlane plane({0, 0, 0}, {1, 0, 0}, {0, std::cos(radians), std::sin(radians)});
    ASSERT_EQ(view->GetGenerationData()->SetPlane(plane), S_OK);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    for (std::size_t i = 0; i < std::size(cases); ++i) {
      SCOPED_TRACE(testing::Message() << cases[i].what << ", turned by " << radians);
      const Expected& turned = radians == QORPIBY2 ? cases[i].fromTheSide : cases[i].aslant;
      const std::optional<double> expected = radians == 0 ? before[i] : turned(tilt);
      const QORIDrwDimDimension_var& dimension = cases[i].dimension;
      EXPECT_EQ(QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr), !expected);
      if (expected) {
        EXPECT_NEAR(dimension->GetValue()->GetValue(), *expected, tolerance);
      }
    }
  }
}
