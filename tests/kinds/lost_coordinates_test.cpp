// What becomes of coordinates that have lost their corner, or are deleted.
#include "host/features/undo.h"
#include "host/legacy/dimension.h"
#include "interfaces/legacy.h"
#include "library/QORAnnBase.m/PublicInterfaces/QORDrwAnnComponentServices.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/creation/part_scene.h"

namespace {

// They keep standing on the sheet, marked, whatever is undone or loaded.
class CoordinatesOfALostCorner : public PartDimension {
 protected:
  // Member initialisers run before this body, so the groove is already cut and the sheet updated
  // when the items are searched.
  CoordinatesOfALostCorner() {
    const auto items = Sheet::ItemsOf(view);
    // There is no break here: if several items lie at (0, 11), corner_ ends up holding the last of
    // them.
    for (const QORIDrawItem_var& item : items)
      if (const QORPoint_var point = item->GetGeometry(); point && point->GetPoint().DistanceTo({0, 11, 0}) < 1e-6)
        corner_ = item;
    double pick[] = {0, 11}, place[] = {-30, 20};
    QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(pick, corner_, place, coordinates_, 0);
    QORUpdateContainer(sheet.GetContainer());
  }
  // True only if the annotation still leads to a linked element and that element has an entity on
  // display; losing either one counts as not drawn.
  bool IsDrawn() const {
    QORILinkableObject_var element;
    QORDrwAnnComponentServices::GetYqObject(QORIDrwAnnotationComponent_var(coordinates_), element);
    return element && GetTrivexEntity(element);
  }
  // Deletion and update share one transaction, so a single Undo takes back both the lost corner
  // and what the update made of the dimension.
  void LoseCorner() {
    QORUndoManager::Begin();
    QORDeleteFeature(groove_);
    QORUpdateContainer(sheet.GetContainer());
    QORUndoManager::Commit();
  }

  // Must stay declared above corner_ and coordinates_: members are initialised in this order, and
  // the constructor needs the groove's corner to exist.
  const QORISpecObject_var groove_ = [this] {
    const QORISpecObject_var groove = plate.AddGroove(11, 20);
    QORUpdateContainer(sheet.GetContainer());
    return groove;
  }();
  QORIDrawItem_var corner_;
  QORIDrwCoordDimension_var coordinates_;
};

TEST_F(CoordinatesOfALostCorner, StayThroughUndoAndRedo) {
  ASSERT_TRUE(coordinates_);
  LoseCorner();
  EXPECT_TRUE(IsDrawn()) << "after the change";
  QORUndoManager::Undo();
  EXPECT_TRUE(IsDrawn()) << "after undo";
  QORUndoManager::Redo();
  EXPECT_TRUE(IsDrawn()) << "after redo";
  // Redo alone may restore a state that the next update would clear, so the drawing is checked on
  // both sides of it.
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsDrawn()) << "after redo and an update";
}

TEST_F(CoordinatesOfALostCorner, StayWhenTheDrawingIsClosedAndLoaded) {
  ASSERT_TRUE(coordinates_);
  LoseCorner();
  QORDocument* const document = QORILinkableObject_var(sheet.drawing)->GetDocument();
  document->Close();
  document->Load();
  // The handle coordinates_ was taken before the document was closed and is used again after
  // loading.
  QORUpdateContainer(sheet.GetContainer());
  EXPECT_TRUE(IsDrawn());
}

class DeletedCoordinates : public PartDimension, public testing::WithParamInterface<bool> {
 protected:
  int CountFeatures() const {
    QORListValQORBaseUnknown_var all;
    sheet.GetContainer()->ListMembers("QORISpecObject", all);
    return all.Size();
  }
};

TEST_P(DeletedCoordinates, LeaveNothingInTheDrawing) {
  // Updating first puts whatever an update adds by itself into the starting count.
  QORUpdateContainer(sheet.GetContainer());
  const int before = CountFeatures();
  if (GetParam()) QORUndoManager::Begin();
  for (const QORIDrawItem_var& item : Sheet::ItemsOf(view)) {
    if (!QORPoint_var(item->GetGeometry())) continue;
    double pick[] = {0, 0}, place[] = {-30, 20};
    QORIDrwCoordDimension_var coordinates;
    ASSERT_EQ(QORDrwCoordDimensionFactory(view).CreateDrwCoordDimension(pick, item, place, coordinates, 0), S_OK);
    // The dimension goes through a full update before it is deleted, so what the update made for
    // it has to disappear too.
    QORUpdateContainer(sheet.GetContainer());
    QORDeleteFeature(coordinates);
  }
  QORUpdateContainer(sheet.GetContainer());
  if (GetParam()) QORUndoManager::Commit();
  EXPECT_EQ(CountFeatures(), before);
}

INSTANTIATE_TEST_SUITE_P(WithAndWithoutATransaction, DeletedCoordinates, testing::Bool());

}  // namespace
