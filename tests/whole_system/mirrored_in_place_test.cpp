// A part becomes its own mirror image while its drawing goes on showing it: notes stay at their places of it.
#include "host/drawing/annotation_parts.h"
#include "host/features/undo.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"
#include "tests/truth/mirrored_part.h"

namespace {

class MirroredInPlace : public testing::Test {
 protected:
  // On a plate, with a hole through the boss.
  const std::vector<Feature> features_ = {
      {1, Feature::Pad, false, {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {0, -30, 1, 100, -30, 1, 100, 30, 1, 0, 30}, 10},
      {2, Feature::Pad, false, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {5, 30, 0, 8}, 25},
      {3, Feature::Pad, false, {{0, 0, 10}, {1, 0, 0}, {0, 1, 0}}, {60, -10, 1, 80, -10, 1, 80, 10, 1, 60, 10}, 15},
      {4, Feature::Hole, true, {{30, 0, 35}, {1, 0, 0}, {0, -1, 0}}, {6, 0}, 20}};

  void Make(const std::vector<Feature>& features) const {
    for (std::size_t i = 0; i < features.size(); ++i) {
      const auto& [number, kind, cuts, frame, profile, size, items] = features[i];
      const QORFields made(made_[i]);
      made.SetReal(kind == Feature::Hole ? "Depth" : "Size", size);
      if (kind == Feature::Hole) {
        made.SetReals("Origin", {frame.origin.x, frame.origin.y, frame.origin.z});
        made.SetReals("Direction", {frame.n.x, frame.n.y, frame.n.z});
        continue;
      }
      const QORMathPlane::Coordinates plane = QORMathPlane(frame).GetCoordinates();
      made.SetReals("Plane", {plane.begin(), plane.end()});
      made.SetReals("Profile", profile);
    }
  }
  void PointToEachCurve() {
    for (const QORIDrawItem_var& item : Sheet::ItemsOf(view_)) {
      if (const auto place = FindPlaceOn(item)) notes_.emplace_back(WriteNote(view_, *place, item), *place);
    }
  }
  void Expect(const char* when, const Mirror* mirror = nullptr) const {
    ASSERT_EQ(QORUpdateContainer(sheet_.GetContainer()), S_OK);
    for (const auto& [leader, place] : notes_) {
      const Vector there = mirror ? (*mirror)(Vector(place.x, 0, place.y)) : Vector(place.x, 0, place.y);
      const QORMathPoint2D tip = leader->GetPoint(1);
      EXPECT_LT(tip.DistanceTo({there.x, there.z}), 1e-6)
          << when << ": " << place.x << ", " << place.y << " is at " << tip.x << ", " << tip.y;
    }
  }

  const QORISpecObject_var root_ = MakePart(features_);
  const QORISpecObject_var tool_ = QORPartBuilder::GetTool(QORILinkableObject_var(root_)->GetDocument());
  const std::vector<QORBaseUnknown_var> made_ = QORFields(tool_).GetObjects("Features");
  const Sheet sheet_;
  const QORIView_var view_ = sheet_.Show(root_, Sheet::Front());
  std::vector<std::pair<QORIDrwLeader_var, QORMathPoint2D>> notes_;
};

TEST_F(MirroredInPlace, NotesStayAtTheirPlacesOfThePart) {
  for (const bool isCut : {false, true}) {
    if (isCut) {
      Sheet::Cut(view_, {-200, 0, 200, 0});
      EXPECT_EQ(QORUpdateContainer(sheet_.GetContainer()), E_FAIL) << "what some notes point at is cut away";
    }
    notes_.clear();
    PointToEachCurve();
    Expect("at first");
    for (const int axis : {0, 1, 2})
      for (const bool hasMirroredProfile : {false, true}) {
        SCOPED_TRACE(testing::Message() << "axis " << axis << (isCut ? ", cut" : ""));
        const Mirror mirror{axis, hasMirroredProfile};
        Make(mirror(features_));
        Expect("mirrored", &mirror);
        Make(features_);
        Expect("back");
      }
  }
}

TEST_F(MirroredInPlace, NotesKnowItAlsoWhenItIsUndoneOrWasDoneWhileTheDrawingWasClosed) {
  PointToEachCurve();
  Expect("at first");
  const Mirror mirror{0, false};
  QORUndoManager::Begin();
  Make(mirror(features_));
  Expect("mirrored", &mirror);
  QORUndoManager::Commit();
  QORUndoManager::Undo();
  Expect("undone");
  QORUndoManager::Redo();
  Expect("done again", &mirror);
  QORDocument* const drawing = QORILinkableObject_var(sheet_.GetContainer())->GetDocument();
  drawing->Close();
  Make(features_);
  drawing->Load();
  Expect("back while the drawing was closed");
}

// Its edges are where they were, and have only changed their directions.
TEST_F(MirroredInPlace, NotesStayOnAPlateThatIsOnlyDrawnTheOtherWayRound) {
  PointToEachCurve();
  Expect("at first");
  std::vector<Feature> redrawn = features_;
  redrawn[0].profile = {100, -30, 1, 0, -30, 1, 0, 30, 1, 100, 30};
  Make(redrawn);
  ASSERT_EQ(QORUpdateContainer(sheet_.GetContainer()), S_OK);
  for (const auto& [leader, place] : notes_) {
    const bool isOnSide = place.x < 1 || place.x > 99;  // these have changed their names
    EXPECT_TRUE(isOnSide || leader->GetPoint(1).DistanceTo(place) < 1e-6) << place.x << ", " << place.y;
  }
}

}  // namespace
