// Annotations that are tied to the lines of a part.
#include "interfaces/annotation.h"

#include <gtest/gtest.h>

#include "host/features/undo.h"
#include "tests/views/plate.h"

// A note 2 mm to the right of the rim of a hole that has its centre at (25, 30).
class NoteOnAHole : public testing::Test {
 protected:
  NoteOnAHole() {
    QORListValQORIDrawItem_var rims;
    Sheet::HlrOf(top)->GetItemsOfElement(plate.left, rims);
    const QORISpecObject_var feature = QORFeatureCatalog::Create("DrwSimpleText", sheet.GetContainer());
    top->AddElement(feature);
    note = feature;
    note->InitPosition(33, 30, 0);
    EXPECT_EQ(note->SetAssociativePosition(rims[1], 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
    Sheet::Update(top);
  }
  void ExpectAt(QORMathPoint2D expected) const {
    Sheet::Update(top);
    QORMathPoint2D position;
    note->GetPosition(position.x, position.y);
    EXPECT_LT(position.DistanceTo(expected), 1e-6);
  }

  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORIDrwAnnotation_var note;
};

TEST_F(NoteOnAHole, FollowsIt) {
  ExpectAt({33, 30});
  Plate::SetDiameter(plate.left, 16);
  ExpectAt({35, 30});
  Plate::MoveHole(plate.left, 30, 35);
  ExpectAt({40, 35});
  plate.document->Close();
  ExpectAt({40, 35});
}

TEST_F(NoteOnAHole, FindsItAgainAfterUndo) {
  QORUndoManager::Begin();
  QORDeleteFeature(plate.left);
  QORUndoManager::Commit();
  ExpectAt({33, 30});  // after an update that no transaction records
  QORBaseUnknown* element = nullptr;
  QORAssProjectingMode mode;
  note->GetAssociativePosition(element, mode);
  EXPECT_FALSE(element) << "there is nothing to follow";

  QORUndoManager::Undo();
  Plate::SetDiameter(plate.left, 16);
  ExpectAt({35, 30});
}
