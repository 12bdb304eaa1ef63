// Dimensions in sections of a plate, one of whose revisions has two holes of one name. Which of them ends a land can't
// be told then.
#include <cmath>

#include "host/features/feature.h"
#include "tests/creation/part_scene.h"

namespace {

// Holes of 12 each 30, named "Hole 0" and on. The namesake is called like the one before it.
QORDocument* MakePlate(int namesake) {
  QORDocument* const document = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  const QORISpecObject_var pad =
      QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 160, 0, 1, 160, 60, 1, 0, 60}, 10);
  QORFeature::Of(pad)->SetName("Plate");
  for (int i = 0; i < 5; ++i) {
    const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, {20.0 + 30 * i, 30, 10}, {0, 0, -1}, 12, 10);
    QORFeature::Of(hole)->SetName(("Hole " + std::to_string(i == namesake ? i - 1 : i)).c_str());
  }
  return document;
}

}  // namespace

// Both ways, and back to the first revision, where every name is told again.
TEST_F(PartDimension, OfALandIsMarkedOrRightWhereARevisionHasTwoHolesOfOneName) {
  for (const bool isFirst : {false, true})
    for (int namesake = 1; namesake < 5; ++namesake) {
      QORDocument* const first = MakePlate(isFirst ? namesake : -1);
      const QORIProduct_var root = QORProductBuilder::GetRoot(QORProductBuilder::CreateProduct("Assembly")),
                            instance = QORProductBuilder::AddInstance(root, first),
                            next = QORPartBuilder::GetRoot(MakePlate(isFirst ? -1 : namesake));
      const Sheet own;
      view = own.Show(root, Sheet::Front());
      Sheet::Cut(view, {-5, 30, 165, 30});
      QORIDrwDimDimension_var lands[4];
      for (int i = 0; i < 4; ++i) lands[i] = Create(DrwDimLength, {{{35.0 + 30 * i, 10}}}, {35.0 + 30 * i, 20});
      int marked = 0;
      for (const QORIProduct_var& shown : {next, QORIProduct_var(QORPartBuilder::GetRoot(first))}) {
        QORFields(instance).SetObject("Reference", shown);
        QORUpdateContainer(own.GetContainer());
        marked = 0;
        for (int i = 0; i < 4; ++i) {
          ASSERT_TRUE(lands[i]);
          const bool isMarked = IsMarked(lands[i]);
          marked += isMarked;
          EXPECT_TRUE(isMarked || std::abs(lands[i]->GetValue()->GetValue() - 18) < 1e-6)
              << lands[i]->GetValue()->GetValue() << " for 18 between holes " << i << " and " << i + 1 << ", hole "
              << namesake << " is called like the one before";
        }
      }
      EXPECT_TRUE(isFirst || marked == 0) << "hole " << namesake;
    }
}
