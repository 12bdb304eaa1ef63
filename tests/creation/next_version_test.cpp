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
