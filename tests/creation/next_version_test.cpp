// A drawing is led to the next version of its part. Someone has renamed the body of the part since the drawing was
// made, and the next version has kept that name.
#include "host/features/feature.h"
#include "host/features/link_services.h"
#include "tests/creation/part_scene.h"

namespace {

struct NextVersion : PartDimension {
  NextVersion() {
    QORFeature::Of(next.tool)->SetName("Housing");
    Plate::SetDiameter(next.left, 16);
  }
  void ExpectFollows(const QORIDrwDimDimension_var& diameter) const {
    EXPECT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
    EXPECT_NEAR(diameter->GetValue()->GetValue(), 16, 1e-9);
    EXPECT_FALSE(QORIDrwDimDimensionMdl_var(diameter)->IsImpossibleUpdateColor(nullptr));
  }
  const Plate next;
};

}  // namespace

TEST_F(NextVersion, IsFollowedByADrawing) {
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  QORFeature::Of(plate.tool)->SetName("Housing");
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
  ExpectFollows(diameter);
}

TEST_F(NextVersion, IsFollowedInAnAssembly) {
  QORDeleteFeature(view);  // it shows the part alone
  const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly"));
  const QORIProduct_var instance = QORProductBuilder::AddInstance(root, plate.document), version = next.GetRoot();
  view = sheet.Show(root, Sheet::Top());
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  QORFeature::Of(plate.tool)->SetName("Housing");
  ASSERT_EQ(QORUpdateContainer(sheet.GetContainer()), S_OK);
  QORFields(instance).SetObject("Reference", version);
  ExpectFollows(diameter);
}

// The same, but the drawing was made after the body had its name.
TEST_F(NextVersion, IsFollowedWhenTheBodyHadItsNameBefore) {
  QORFeature::Of(plate.tool)->SetName("Housing");
  const QORIDrwDimDimension_var diameter = Create(DrwDimDiameter, {{{31, 30}}}, {35, 50});
  EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), next.document->GetDocId()), S_OK);
  ExpectFollows(diameter);
}

// The next version of a sill has no groove any more, and fewer sides. All dimensions but that of the groove stay.
TEST(NextProfile, KeepsItsSidesWithoutItsGroove) {
  struct Profile {
    QORIProduct_var GetRoot() const { return QORPartBuilder::GetRoot(document); }
    QORDocument* document = QORPartBuilder::CreatePart("Sill");
  };
  const auto make = [](const QORRawColldouble& outline) {
    const Profile profile;
    QORPartBuilder::AddPad(QORPartBuilder::GetTool(profile.document), QORMathPlane(), outline, 500);
    return profile;
  };
  const Profile grooved = make({0,  0, 1, 20, 0,  1, 20, 5,  1, 30, 5,  1, 30, 0, 1,
                                80, 0, 1, 80, 40, 1, 50, 40, 1, 50, 60, 1, 0,  60}),
                plain = make({0, 0, 1, 80, 0, 1, 80, 40, 1, 50, 40, 1, 50, 60, 1, 0, 60});
  const Sheet sheet;
  const QORIView_var view = sheet.Show(grooved.GetRoot(), Sheet::Top());
  const auto find = [&](const QORMathPoint2D& point) {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view))
      if (QORAnn2DGeometry(item, QORAnnConfiguration::AnnGvqConfig).GetObject()->DistanceWithPoint(point) < 1e-6)
        return item;
    return QORIDrawItem_var();
  };
  const auto measure = [&](const QORMathPoint2D& from, const QORMathPoint2D& to) {
    return CreateDimension(view, DrwDimDistance, {{find(from), from}, {find(to), to}}, {100, 70});
  };
  const QORIDrwDimDimension_var width = measure({0, 30}, {80, 20}), step = measure({50, 50}, {80, 20}),
                                height = measure({65, 40}, {10, 60}), groove = measure({20, 2}, {30, 3});
  for (const bool hasGroove : {false, true}) {
    EXPECT_EQ(QORMoveLinksToDocument(sheet.GetContainer(), (hasGroove ? grooved : plain).document->GetDocId()), S_OK);
    QORUpdateContainer(sheet.GetContainer());
    for (const auto& [dimension, value] : {std::pair{width, 80.0}, {step, 30.0}, {height, 20.0}, {groove, 10.0}}) {
      const bool isMarked = QORIDrwDimDimensionMdl_var(dimension)->IsImpossibleUpdateColor(nullptr);
      EXPECT_EQ(isMarked, dimension == groove && !hasGroove) << value;
      EXPECT_NEAR(dimension->GetValue()->GetValue(), value, 1e-6);
    }
  }
}
