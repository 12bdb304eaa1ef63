// Annotations that are tied to the lines of a part.
#include "interfaces/annotation.h"

#include <gtest/gtest.h>

#include "host/features/undo.h"
#include "tests/views/plate.h"

TEST(Note, FollowsTheLineOfAPart) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORListValQORIDrawItem_var rims;
  Sheet::HlrOf(top)->GetItemsOfElement(plate.left, rims);
  ASSERT_GT(rims.Size(), 0);

  const QORISpecObject_var feature = QORFeatureCatalog::Create("DrwSimpleText", sheet.GetContainer());
  top->AddElement(feature);
  const QORIDrwAnnotation_var note = feature;
  note->InitPosition(33, 30, 0);  // 2 mm to the right of the rim
  ASSERT_EQ(note->SetAssociativePosition(rims[1], 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  Sheet::Update(top);
  const auto positionOf = [&note] {
    QORMathPoint2D position;
    note->GetPosition(position.x, position.y);
    return position;
  };
  EXPECT_LT(positionOf().DistanceTo({33, 30}), 1e-6);

  Plate::SetDiameter(plate.left, 16);
  Sheet::Update(top);
  EXPECT_LT(positionOf().DistanceTo({35, 30}), 1e-6);
  Plate::MoveHole(plate.left, 30, 35);
  Sheet::Update(top);
  EXPECT_LT(positionOf().DistanceTo({40, 35}), 1e-6);

  plate.document->Close();
  Sheet::Update(top);
  EXPECT_LT(positionOf().DistanceTo({40, 35}), 1e-6);
}

TEST(Note, FindsItsLineAgainAfterUndo) {
  const Plate plate;
  const Sheet sheet;
  const QORIView_var top = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORListValQORIDrawItem_var rims;
  Sheet::HlrOf(top)->GetItemsOfElement(plate.left, rims);
  ASSERT_GT(rims.Size(), 0);
  const QORISpecObject_var feature = QORFeatureCatalog::Create("DrwSimpleText", sheet.GetContainer());
  top->AddElement(feature);
  const QORIDrwAnnotation_var note = feature;
  note->InitPosition(33, 30, 0);
  ASSERT_EQ(note->SetAssociativePosition(rims[1], 0.0, 1, AssDefaultBehavior, AssNearestPoint), S_OK);
  Sheet::Update(top);

  QORUndoManager::Begin();
  QORDeleteFeature(plate.left);
  QORUndoManager::Commit();
  Sheet::Update(top);  // which no transaction records
  QORBaseUnknown* element = nullptr;
  QORAssProjectingMode mode;
  note->GetAssociativePosition(element, mode);
  EXPECT_FALSE(element) << "there is nothing to follow";

  QORUndoManager::Undo();
  Plate::SetDiameter(plate.left, 16);
  Sheet::Update(top);
  QORMathPoint2D position;
  note->GetPosition(position.x, position.y);
  EXPECT_LT(position.DistanceTo({35, 30}), 1e-6);
}
