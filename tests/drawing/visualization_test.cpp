// Graphic properties, representations, and what the display is told.
#include "host/drawing/visualization.h"

#include <gtest/gtest.h>

#include "host/drawing/representation.h"
#include "host/drawing/toolboxes.h"
#include "host/features/undo.h"
#include "tests/scene.h"

namespace {

class TestShape : public QORExtIVisu {
  QOR_CLASS(TestShape, QORI2DGeoVisu, QORDataExtension, "TestShape")
 public:
  // Tells a representation that was built from one that was merely handed out again.
  int built = 0;
  QORRep* BuildNewRep() override { return ++built, new QOR2DRep; }
};
QOR_TIE(TestShape, QORI2DGeoVisu)

const bool registered = [] {
  QORFeatureCatalog::AddType("TestShape", "Feature", "");
  return true;
}();

// Red alone tells one look from another, so a test can compare a single number. Both colour and
// width are filled in, which lets the tests see whether the mask they pass is respected.
QORVisPropertiesValues Look(unsigned red, int width) {
  QORVisPropertiesValues values;
  values.SetColor(red, 0, 0);
  values.SetWidth(width);
  return values;
}

// Gives 0 when no colour is set: the query then leaves the values empty and GetColor fails. Tests
// should therefore set reds other than 0.
unsigned RedOf(const QORBaseUnknown_var& feature) {
  QORVisPropertiesValues values;
  unsigned r = 0, g = 0, b = 0;
  QORIVisProperties_var(feature)->GetPropertiesAtt(values, VisColor, VisGeomLines);
  return SUCCEEDED(values.GetColor(r, g, b)) ? r : 0;
}

TEST(VisProperties, AreKeptByPropertyAndPartOfTheFeature) {
  const Scene scene;
  const QORIVisProperties_var look = scene.Add("DrwSimpleText");
  QORVisPropertiesValues found;
  int state = 1, width = 0;
  EXPECT_TRUE(SUCCEEDED(look->GetPropertyState(state)) && state == 0);
  EXPECT_EQ(look->GetPropertiesAtt(found, VisAll, VisGeomLines), E_FAIL);
  EXPECT_EQ(look->SetPropertiesAtt({}, VisAll, VisGeomLines), E_INVALIDARG) << "no value";
  EXPECT_TRUE(FAILED(look->IsGeomTypeDefined(VisGeomLines)));

  // The values hold a width too, but the mask names the colour alone, so the width must not be
  // stored.
  EXPECT_EQ(look->SetPropertiesAtt(Look(9, 3), VisColor, VisGeomLines), S_OK);
  EXPECT_EQ(look->GetPropertiesAtt(found, VisWidth, VisGeomLines), E_FAIL) << "only the colour was asked for";
  // Replaces red 9 by 8 and now stores the width as well. The points of the feature stay
  // undefined, since each kind of geometry keeps its own values.
  EXPECT_EQ(look->SetPropertiesAtt(Look(8, 3), VisAll, VisGeomLines), S_OK);
  EXPECT_EQ(look->GetPropertiesAtt(found, VisAll, VisGeomLines), S_OK);
  EXPECT_TRUE(SUCCEEDED(found.GetWidth(width)) && width == 3);
  EXPECT_EQ(RedOf(look), 8u);
  EXPECT_TRUE(FAILED(look->IsGeomTypeDefined(VisGeomPoints)));

  // Takes away the colour and leaves the width; the state returns to 0 once the width has been
  // reset too.
  EXPECT_EQ(look->ResetPropertiesAtt(VisColor, VisGeomLines), S_OK);
  EXPECT_EQ(RedOf(look), 0u);
  EXPECT_EQ(look->GetPropertiesAtt(found, VisWidth, VisGeomLines), S_OK);
  EXPECT_EQ(look->ResetPropertiesAtt(VisWidth, VisGeomLines), S_OK);
  EXPECT_TRUE(SUCCEEDED(look->GetPropertyState(state)) && state == 0) << "nothing is left";
}

TEST(VisProperties, AreCopiedAndUndoneWithTheFeature) {
  const Scene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {1, 0});
  const QORIVisProperties_var look = line;
  // Set outside the transaction, so the undo further down goes back to red 1 and not to no colour.
  look->SetPropertiesAtt(Look(1, 1), VisAll, VisGeomLines);
  // Copied before the second change, so the copy must stay at 1 while the original becomes 2: the
  // two share no values.
  const QORISpecObject_var copy = line->InstanciateForCopy("Copy", nullptr, "QORISpecObject");
  QORUndoManager::Begin();
  look->SetPropertiesAtt(Look(2, 1), VisAll, VisGeomLines);
  QORUndoManager::Commit();
  EXPECT_EQ(RedOf(copy), 1u);
  EXPECT_EQ(RedOf(line), 2u);
  EXPECT_EQ(QORUndoManager::Undo(), S_OK);
  EXPECT_EQ(RedOf(line), 1u);
  EXPECT_EQ(QORUndoManager::Redo(), S_OK);
  EXPECT_EQ(RedOf(line), 2u);
}

TEST(Representation, IsBuiltAnewAfterAChange) {
  const Scene scene;
  const QORISpecObject_var shape = scene.Add("TestShape");
  const QORI2DGeoVisu_var shown = shape;
  const int& built = QORExtensionOf<TestShape>(shape)->built;
  QORRep* first = shown->GiveRep();
  ASSERT_TRUE(first);
  EXPECT_EQ(shown->GiveRep(), first);
  EXPECT_EQ(built, 1);
  // A change marks the representation as out of date, and the next GiveRep builds a new one. The
  // old pointer is not used after this.
  EXPECT_EQ(QORAnnModelToolbox::DispatchModify(shape), S_OK);
  EXPECT_FALSE(shown->IsRepUpToDate());
  EXPECT_TRUE(shown->GiveRep());
  EXPECT_EQ(built, 2);
  // GetRep hands out what is there without building, so it gives null once the representation has
  // been let go.
  shown->UnreferenceRep(shown->GetRep());
  EXPECT_FALSE(shown->GetRep());
  EXPECT_FALSE(shown->IsRepUpToDate());
}

TEST(Representation, OfABagSpansItsChildrenAndNeverContainsItself) {
  const auto outer = QORVar<QOR2DBagRep>::Adopt(new QOR2DBagRep);
  QORVar<QOR2DRep> left = QORVar<QOR2DRep>::Adopt(new QOR2DRep);
  left->SetBoundingElement({0, 1, 0, 1});
  {
    // These handles end with the block. Afterwards the nested bags and the right-hand shape live
    // on through their parents alone, and the boxes below show that they do.
    const auto inner = QORVar<QOR2DBagRep>::Adopt(new QOR2DBagRep),
               innermost = QORVar<QOR2DBagRep>::Adopt(new QOR2DBagRep);
    const auto right = QORVar<QOR2DRep>::Adopt(new QOR2DRep);
    right->SetBoundingElement({5, 9, -3, 0});
    EXPECT_EQ(innermost->AddChild(right), S_OK);
    EXPECT_EQ(inner->AddChild(innermost), S_OK);
    EXPECT_EQ(outer->AddChild(inner), S_OK);
    // Refused are the bag itself, an ancestor two levels up and null. The tree has to be joined
    // before this, or outer would not yet be an ancestor.
    for (QOR2DRep* bad :
         {static_cast<QOR2DRep*>(innermost), static_cast<QOR2DRep*>(outer), static_cast<QOR2DRep*>(nullptr)})
      EXPECT_EQ(innermost->AddChild(bad), E_INVALIDARG);
  }
  EXPECT_EQ(outer->AddChild(left), S_OK);
  const QOR2DBoundingBox box = outer->GetBoundingElement();
  // Left covers 0 to 1 both ways; right covers 5 to 9 in x and -3 to 0 in y, found through two
  // nested bags.
  EXPECT_TRUE(box.xmin == 0 && box.xmax == 9 && box.ymin == -3 && box.ymax == 1);
  // A quarter turn, twice as large, beside the rest: (x, y) goes to (20 - 2 y, 2 x).
  static_cast<QOR2DBagRep*>(outer->GetChild(0))->SetMatrix({{0, 2}, {-2, 0}, {20, 0}});
  const QOR2DBoundingBox turned = outer->GetBoundingElement();
  // The right shape moves to 20 to 26 in x (from y = 0 and -3) and to 10 to 18 in y (from x = 5
  // and 9). Left stays at the origin.
  EXPECT_TRUE(turned.xmin == 0 && turned.xmax == 26 && turned.ymin == 0 && turned.ymax == 18);
  EXPECT_EQ(outer->GetChildCount(), 2);
  // Children count from 0, unlike the lists, so 2 is already past the end and gives null.
  EXPECT_EQ(outer->GetChild(2), nullptr);
  EXPECT_EQ(left->GetParents().Size(), 1);
}

TEST(VisuLog, CountsWhatTheDisplayWasTold) {
  const Scene scene;
  const QORISpecObject_var line = scene.Line({0, 0}, {1, 0}), note = scene.Add("DrwSimpleText");
  // Drops whatever was logged while the scene was being set up.
  QORVisuLog::Clear();
  const double from[] = {0, 0}, to[] = {5, 5};
  // Both ends are set in one call, which must not send one message for each end.
  QORSketchServices::SetLine(line, from, to);
  EXPECT_EQ(QORVisuLog::Count("modify", line), 1) << "one edit, one message";
  QORIVisProperties_var(line)->SetPropertiesAtt(Look(1, 1), VisAll, VisGeomLines);
  EXPECT_EQ(QORVisuLog::Count("properties", line), 1);
  EXPECT_EQ(QORDoVisuConnections(note), S_OK);
  EXPECT_EQ(QORDftModelToolbox::DeleteSpec(line), S_OK);
  EXPECT_EQ(QORVisuLog::Count("delete", line), 1);
  EXPECT_EQ(QORVisuLog::Count("connect", NULL_var), 1);
  EXPECT_EQ(QORDfsVisuEventsToolbox::DispatchModify(NULL_var), E_INVALIDARG);
  QORVisuLog::Clear();
  EXPECT_EQ(QORVisuLog::Count("delete", NULL_var), 0);
}

}  // namespace
