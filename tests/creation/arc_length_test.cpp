// The length of an arc is told along an arc.
#include "interfaces/annotation.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"

namespace {

TEST_F(PartDimension, OfAnArcStaysRound) {
  const double radius = 20, middle = radius * std::sqrt(0.5);
  const QORMathPoint2D centre(80, 40),
      picked = centre + QORMathVector2D(radius * std::cos(0.5), radius * std::sin(0.5));
  constexpr int line = 1, arc = 2;
  QORFields(plate.pad).SetReals(
      "Profile", {0, 0, line, 100, 0, line, 100, 40, arc, centre.x + middle, centre.y + middle, 80, 60, line, 0, 60});
  Sheet::Update(view);
  const QORIDrawItem_var corner = FindItem(picked);
  for (const auto& [measuring, representation] : {std::pair(DrwDimProjectedMeasure, DrwDimRep6),
                                                  {DrwDimTrueDimMeasure, DrwDimRep6},
                                                  {DrwDimTrueDimMeasure, DrwDimRep7}}) {
    SCOPED_TRACE(testing::Message() << "measured " << measuring << ", drawn " << representation);
    QORDimensionDefinition record(DrwDimLengthCurvilinear);
    record.SetDimElement(0, corner, picked, AnnPickElement);
    record.SetDimLineOrientation(measuring, representation, nullptr, 0);
    record.SetLocationPoint({110, 70});
    QORVar<QORIDrwDimDimension> length;
    ASSERT_EQ(QORDrwDimFactory(view).CreateDimension(&record, length.Receive()), S_OK);
    EXPECT_NEAR(length->GetValue()->GetValue(), radius * QORPIBY2, 1e-6);
    const std::string look = Describe(length);
    QORIDrwDimDimensionMdl_var(length)->Build(DrwOriginProperty);
    EXPECT_EQ(Describe(length), look) << "with another property";
    EXPECT_EQ(QORIIsolate_var(length)->Isolate(0), S_OK);
    EXPECT_EQ(Describe(length), look);
  }
}

}  // namespace
