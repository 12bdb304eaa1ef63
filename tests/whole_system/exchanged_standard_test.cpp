// After a standard was exchanged, taken back and brought again, dimensions are drawn as if they were built anew.
#include "host/features/undo.h"
#include "tests/creation/drawn.h"
#include "tests/creation/part_scene.h"
#include "tests/standard_scene.h"

namespace {

class ExchangedStandard : public PartDimension, public testing::WithParamInterface<const char*> {
 protected:
  void Import(const char* keywords) const {
    constexpr int resetLegacy = 1;
    EXPECT_EQ(ImportStandard(sheet, keywords, resetLegacy), S_OK);
  }
  QORIDrwDimDimension_var MeasureWidth(double height) const {
    return Create(DrwDimDistance, {{{0, 20}}, {{100, 20}}}, {50, height});
  }
  void Do(char step) const {
    QORDocument* const document = QORILinkableObject_var(sheet.drawing)->GetDocument();
    if (step == 'u') QORUndoManager::Undo();
    if (step == 'r') QORUndoManager::Redo();
    if (step == 'l' || step == 'c') {
      document->Close();
      if (step == 'c') QORUndoManager::Undo();
      document->Load();
    }
    if (step == 'A' || step == 'd') {
      QORUndoManager::Begin();
      if (step == 'A') Import("ParentStandard,ANSI\n");
      if (step == 'd') MeasureWidth(-40);
      QORUpdateContainer(sheet.GetContainer());
      QORUndoManager::Commit();
    }
    QORUpdateContainer(sheet.GetContainer());
  }
};

// A: another standard, l: close and load, u: undo, c: undo while it is closed, r: redo, d: one more dimension.
TEST_P(ExchangedStandard, IsTakenBackWithTheLookOfItsDimensions) {
  Import("ParentStandard,JIS\n");
  const QORIDrwDimDimensionMdl_var width = MeasureWidth(-20);
  QORUpdateContainer(sheet.GetContainer());
  const std::string before = Describe(width);
  for (const char* step = GetParam(); *step; ++step) Do(*step);
  EXPECT_EQ(Describe(width), before);
  width->Build(DrwOriginUpdate);
  EXPECT_EQ(Describe(width), before) << "built anew";
}

INSTANTIATE_TEST_SUITE_P(, ExchangedStandard,
                         testing::Values("Au", "Aud", "Auru", "lAu", "Alu", "Alud", "Ac", "Acrlu"));

}  // namespace
