// Copies of dimensions in an exported drawing show what the originals show, and leave them alone.
#include <gtest/gtest.h>

#include "host/drawing/commands.h"
#include "tests/dimension_extensions/look.h"
#include "tests/kinds/annotation.h"

namespace {

// A dimension is exported alone or with its view into a second drawing, and its look there is
// compared with the one read before. Export lists the dimensions of that drawing and gives the
// first, or an empty one when nothing was exported. The target drawing serves a whole test, so a
// copy has to be deleted before the next export.
class DimensionExportTest : public testing::Test {
 protected:
  Dimension Export(const QORBaseUnknown_var& object) const {
    QORListValQORBaseUnknown_var copies, dimensions;
    EXPECT_EQ(
        QORDrawingCommands::Export({object}, exported.GetContainer(), QORDrawingCommands::ForPDF, nullptr, copies),
        S_OK);
    exported.GetContainer()->ListMembers("QORIDrwDimDimension", dimensions);
    if (!dimensions.Size()) return {};
    return {dimensions[1], dimensions[1], dimensions[1]};
  }

  const DimensionScene scene;
  const Scene exported;
  const QORISpecObject_var lower = scene.Line({0, 0}, {100, 0}), upper = scene.Line({0, 40}, {80, 40}),
                           slanting = scene.Line({0, 0}, {50, 50});
};

TEST_F(DimensionExportTest, ShowsWhatTheOriginalShows) {
  for (const bool isWholeView : {false, true}) {
    for (const int sector : {-1, 0, 1, 2, 3, 4, 5, 6, 7}) {  // the first stands for a distance
      SCOPED_TRACE(testing::Message() << (isWholeView ? "with its view, " : "alone, ") << sector);
      const Dimension original = sector < 0 ? scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, 10})
                                            : scene.Measure(DrwDimAngle, CstAngle, {lower, slanting}, {60, 20});
      // A sector belongs to angles only; the distance stands in for the case without one.
      if (sector >= 0) {
        original.dimension->SetAngleSector(sector);
        original.feature->Update(nullptr);
      }
      const std::vector<double> look = GetLook(original);
      const Dimension copy =
          Export(isWholeView ? QORBaseUnknown_var(scene.view) : QORBaseUnknown_var(original.feature));
      ASSERT_TRUE(copy.feature);
      ExpectLook(copy, look);
      QORDeleteFeature(copy.feature);
      // Read again after the copy is deleted, so that a tie between the two drawings would show.
      ExpectLook(original, look);
      // The export must neither give the distance a sector nor take it from an angle.
      EXPECT_EQ(original.dimension->GetDimCst()->GetAngleSector() >= 0, sector >= 0);
      QORDeleteFeature(original.feature);
    }
  }
}

TEST_F(DimensionExportTest, LeavesOutWhatIsNotDrawn) {
  const Dimension original = scene.Measure(DrwDimDistance, CstDistance, {lower, upper}, {120, 10});
  // Without this link the dimension has nothing to be drawn by, and the export has to leave it out
  // instead of making an empty copy.
  QORDrwAnnComponentServices::UnsetLinkToYqObject(original.feature);
  EXPECT_FALSE(Export(original.feature).feature);
}

TEST_F(KindsTest, ExportsTheGraphicsOfTexts) {
  const QORISpecObject_var text = Make("DrwSimpleText", {"Plate"});
  text->Build();
  const Scene exported;
  QORListValQORBaseUnknown_var copies;
  EXPECT_EQ(QORDrawingCommands::Export({text}, exported.GetContainer(), QORDrawingCommands::ForPDF, nullptr, copies),
            S_OK);
  ASSERT_EQ(copies.Size(), 1);
  // The original goes before the copy is read, so the copy must have graphics of its own.
  QORDeleteFeature(text);
  EXPECT_EQ(Show(copies[1]), "Plate");
  // The element has to live in the model of the document that the copy belongs to, not in that of
  // the source.
  EXPECT_EQ(GetElement(copies[1])->IsOfModel(),
            TrivexModel::Of(QORILinkableObject_var(copies[1])->GetDocument()).get());
}

}  // namespace
