// Random series of edits, moves, undo and redo: each annotation has one element, which says what the annotation says
// and stands where it stands.
#include <random>

#include "host/features/undo.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "tests/kinds/annotation.h"

namespace {

class SeriesTest : public KindsTest {
 protected:
  int Pick(int count) { return std::uniform_int_distribution(0, count - 1)(random_); }
  QORIDrwSimpleText_var PickAnnotation() {
    QORListValQORBaseUnknown_var all;
    scene.GetContainer()->ListMembers("QORIDrwSimpleText", all);
    return all.Size() ? all[1 + Pick(all.Size())] : QORBaseUnknown_var();
  }
  void Add() {
    static constexpr const char* types[] = {"DrwSimpleText", "DrwBalloon", "DrwDatumFeature", "DrwDatumTarget",
                                            "DrwRough"};
    Make(types[Pick(5)], {"1", "2", "", "", "", ""})->Build();
  }
  void Change() {
    const QORIDrwSimpleText_var text = PickAnnotation();
    if (!text) return Add();
    switch (Pick(5)) {
      case 0:
        return text->Move(Pick(9) - 4, Pick(9) - 4);
      case 1:
        return text->Rotate(15 * Pick(9));
      case 2:
        text->GetSubText(1)->SetText(std::to_string(Pick(1000)).c_str());
        QORISpecObject_var(text)->Build();
        return;
      case 3:
        AddLeader(text, Pick(100), Pick(100));
        QORISpecObject_var(text)->Build();
        return;
      default:
        return LifeCycleObject_var(text)->remove(0);
    }
  }
  void ExpectOneElementEach() {
    QORListValQORBaseUnknown_var all;
    scene.GetContainer()->ListMembers("QORIDrwSimpleText", all);
    EXPECT_EQ(CountElements(), all.Size());
    for (const QORISpecObject_var feature : all) {
      const QORIDrwSimpleText_var text = feature;
      double x, y;
      text->GetPosition(x, y);
      EXPECT_EQ(GetPlace(feature)[0], x);
      EXPECT_EQ(GetPlace(feature)[1], y);
      EXPECT_NEAR(GetPlace(feature)[2], text->GetOrientation(), 1e-9);
      EXPECT_NE(Show(feature).find(text->GetSubText(1)->GetText(0).ConvertToChar()), std::string::npos);
      ASSERT_TRUE(GetElement(feature));
      EXPECT_EQ(GetElement(feature)->Leaders().size(), QORIDrwEltWithLeader_var(feature)->GetNbLeader());
    }
  }

 private:
  std::mt19937 random_{7};
};

TEST_F(SeriesTest, KeepsOneElementForEachAnnotation) {
  for (int step = 0; step < 400 && !HasFailure(); ++step) {
    SCOPED_TRACE(step);
    const int action = Pick(10);
    if (action == 0) {
      QORUndoManager::Redo();
    } else if (action < 4) {
      QORUndoManager::Undo();
    } else {
      QORUndoManager::Begin();
      action < 6 ? Add() : Change();
      QORUndoManager::Commit();
    }
    ExpectOneElementEach();
  }
}

}  // namespace
