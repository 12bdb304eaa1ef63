// The radius of a fillet is that of the part, however the view shows it.
#include <cmath>

#include "tests/creation/part_scene.h"

namespace {

// A plate with one round corner.
struct Rounded {
  QORDocument* document = QORPartBuilder::CreatePart("Rounded");
  QORISpecObject_var pad = QORPartBuilder::AddPad(QORPartBuilder::GetTool(document), QORMathPlane(), ProfileWith(5), 4);

  static QORRawColldouble ProfileWith(double radius) {
    const double cut = radius * (1 - std::sqrt(0.5));
    return {0, 0, 1, 40, 0, 1, 40, 30 - radius, 3, 40 - cut, 30 - cut, 40 - radius, 30, 1, 0, 30};
  }
  void SetRadius(double radius) const {
    const QORRawColldouble profile = ProfileWith(radius);
    QORFields(pad).SetReals("Profile", {profile.begin(), profile.end()});
  }
};

void ExpectRadius(const QORIDrwDimDimension_var& fillet, double radius) {
  const auto [start, end] = GetLineEnds(fillet);
  EXPECT_NEAR(fillet->GetValue()->GetValue(), radius, 1e-6);
  EXPECT_NEAR(start.DistanceTo(end), radius, 1e-6);
}

TEST(FilletDimension, HasTheRadiusOfThePartInAnyView) {
  const double half = std::sqrt(0.5);
  const struct {
    const char* what;
    QORMathPlane plane;
  } cases[] = {{"from above", Sheet::Top()}, {"tilted", {{0, 0, 0}, {1, 0, 0}, {0, half, half}}}};
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const Rounded part;
    const Sheet sheet;
    const QORIView_var view = sheet.Show(QORPartBuilder::GetRoot(part.document), each.plane);
    QORIDrwDimDimension_var fillet;
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
      const QORAnn2DGeometry drawn(item, QORAnnConfiguration::AnnGvqConfig);
      if (fillet || (drawn.GetGeometryType() != d2Circle && drawn.GetGeometryType() != d2Ellipse)) continue;
      const QORMathPoint2D pick = drawn.GetReferencePt(nullptr), place = pick + QORMathVector2D(12, 9);
      QORAnn3D2DSelection selection(view, item, nullptr, &pick, AnnPickElement, QORAnnConfiguration::AnnGvqConfig);
      QORAnn2DType type;
      ASSERT_EQ(selection.Compute2DType(type), S_OK);
      fillet = QORDrwDimFactory(view).CreateDrwDimension(DrwDimFillet, {&selection}, &place.x, DrwDimProjectedMeasure,
                                                         DrwDimProjectedRep, nullptr, QORDrwDimFactory::Associative, 0,
                                                         false);
      EXPECT_TRUE(fillet);
    }
    if (!fillet) continue;
    ExpectRadius(fillet, 5);
    part.SetRadius(8);
    ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    ExpectRadius(fillet, 8);
  }
}

}  // namespace
