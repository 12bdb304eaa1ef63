// What the platform asks annotations, dimensions and details for: names, upgrades, allowed commands.
#include <gtest/gtest.h>

#include "host/features/copy_paste.h"
#include "host/features/feature_types.h"
#include "interfaces/annotation.h"
#include "tests/scene.h"

namespace {

TEST(Alias, IsKeptWithTheObject) {
  for (const char* type : {"DrwSimpleText", "DrwDimSystem"}) {
    const Scene scene;
    const QORISpecObject_var feature = scene.Add(type);
    const QORIAlias_var alias = feature;
    // Until an alias is set, the feature's name serves as one.
    EXPECT_EQ(alias->GetAlias(), feature->GetName()) << type;
    alias->SetAlias("Bore");
    EXPECT_EQ(alias->GetAlias(), "Bore") << type;

    ASSERT_EQ(QORClipboard::Copy({feature}), S_OK);
    // The temporary scene lives until the end of this statement, so it outlasts the paste. The
    // alias is read from the copy afterwards.
    const QORListValQORBaseUnknown_var pasted = QORClipboard::Paste(Scene().view);
    ASSERT_EQ(pasted.Size(), 1);
    EXPECT_EQ(QORIAlias_var(pasted[1])->GetAlias(), "Bore") << type;

    alias->SetAlias("");
    EXPECT_EQ(alias->GetAlias(), "") << type << ": an empty name is a name";
  }
}

TEST(DimensionUpgrade, NeedsTheModelOfTheDimension) {
  const Scene scene;
  const QORISpecObject_var dimension = scene.Add("DrwDimension");
  // With the interface to its model hidden, the dimension can't be upgraded and must report that
  // instead of claiming success.
  QORFeatureProbe::Hide(dimension, "QORIDrwDimDimensionMdl", true);
  EXPECT_EQ(QORIDibUpgrade_var(dimension)->Upgrade(), E_UNEXPECTED);
}

TEST(DetailEditor, AddsToTheListsOfCommands) {
  const Scene scene;
  const QORIDrwAnnotationEditor_var editor = QORDrawingServices::NewDetail2D(scene.sheet, "Detail");
  // Each list starts with one entry, so the sizes show that the editor appends its 18 and 9 codes
  // and doesn't clear what was there.
  QORRawCollint first{99}, second{99};
  EXPECT_EQ(editor->ListFirstCodes(nullptr, first), S_OK);
  EXPECT_EQ(editor->ListSecondCodes(nullptr, second), S_OK);
  EXPECT_EQ(first.Size(), 1 + 18);
  EXPECT_EQ(first[7], 32);
  EXPECT_EQ(second.Size(), 1 + 9);
}

}  // namespace
