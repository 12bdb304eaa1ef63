// The sides of a casting have a little draft: they are almost parallel, and meet far away.
#include <cmath>

#include "host/features/fields.h"
#include "tests/creation/part_scene.h"

TEST_F(PartDimension, KeepsAnAngleBesideSidesThatAreAlmostParallel) {
  struct Change {
    double degrees;       // by which the upper side rises from the left to the right
    double x = 0, y = 0;  // of the lower left corner
    double length = 100;
  };
  const auto apply = [this](const Change& change) {
    const auto& [degrees, x, y, length] = change;
    const double rise = length * std::tan(degrees * QORDegreeToRadian);
    QORFields(plate.pad).SetReals("Profile", {x, y, 1, x + length, y, 1, x + length, y + 60 + rise, 1, x, y + 60});
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  };
  // The second change is more than the first one undone: the sides meet on the left then.
  const Change changes[] = {{-1}, {2}, {0.25}, {-4}, {3, 700, -300}, {3, 0, 0}, {-2, 0, 0, 130}, {-2}};
  for (const bool isLowerFirst : {true, false})
    for (const double place : {115.0, 60.0, -15.0}) {
      apply({-2});
      std::vector<Pick> picks{{{50, 0}}, {{50, 60 - 50 * std::tan(2 * QORDegreeToRadian)}}};
      if (!isLowerFirst) std::swap(picks[0], picks[1]);
      const QORIDrwDimDimension_var angle = Create(DrwDimAngle, picks, {place, 30});
      ASSERT_TRUE(angle);
      bool isFromBehind = false;
      const auto expect = [&](const Change& change) {
        SCOPED_TRACE(testing::Message() << change.degrees << " degrees, at " << change.x << ", placed at " << place);
        EXPECT_FALSE(IsMarked(angle));
        EXPECT_NEAR(angle->GetValue()->GetValue() * QORRadianToDegree, std::abs(change.degrees), 1e-6);
        const auto [start, end] = GetLineEnds(angle);
        const double expected = change.x + place + (place > 50 ? change.length - 100 : 0);
        EXPECT_NEAR(start.x, isFromBehind ? -expected : expected, 6);
        EXPECT_NEAR(end.x, isFromBehind ? -expected : expected, 6);
      };
      expect({-2});
      for (const Change& change : changes) {
        apply(change);
        expect(change);
      }
      for (const double side : {-1.0, 1.0}) {
        isFromBehind = side < 0;
        view->GetGenerationData()->SetPlane({{0, 0, 0}, {side, 0, 0}, {0, 1, 0}});
        for (const double degrees : {-2.0, 1.5, -2.0}) {
          apply({degrees});
          expect({degrees});
        }
      }
    }
}
