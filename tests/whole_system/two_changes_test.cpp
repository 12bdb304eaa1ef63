// What a view shows of a part and the part itself change in one update. Notes end where they do after two.
#include "host/features/undo.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// Checks that a note keeps its distance from the end of the line it points at when the plate is
// resized together with a second change, to the section or to the holes. Each test shows a view,
// writes notes and updates, then makes both changes with no update in between, so that a single
// one has to settle them together. The helpers work on the inherited plate and view, so a view has
// to be shown before it is cut.
class TwoChanges : public PartDimension {
 protected:
  struct Sizes {
    double length = 100, thickness = 10;
  };
  void Resize(const Sizes& sizes) const {
    const double length = sizes.length;
    QORFields(plate.pad).SetReals("Profile", {0, 0, 1, length, 0, 1, length, 60, 1, 0, 60});
    QORFields(plate.pad).SetReal("Size", sizes.thickness);
  }
  void Cut() const {
    const double start[] = {-5, 30}, end[] = {200, 30};
    QORI2DWFFactory_var(QORDrawingServices::MakeSection(view))->CreateLine(start, end);
  }
};

TEST_F(TwoChanges, LeaveNotesAsFarFromTheirEnds) {
  // Reads the view when it is called, as each round shows a new one.
  const auto uncut = [this] { QORDeleteFeature(view->GetGenerationData()->GetSection()); };
  const struct {
    const char* what;
    bool isCutAtFirst;
    std::function<void()> change;
  } cases[] = {{"section deleted", true, uncut},
               {"section made", false, [this] { Cut(); }},
               {"section with a new hole", true, [this] { plate.AddHole(87, 30, 4); }}};
  for (const auto& [what, isCutAtFirst, change] : cases)
    for (const Sizes& sizes : {Sizes{100, 6}, {120, 10}, {98, 14}}) {
      SCOPED_TRACE(testing::Message() << what << ", " << sizes.length << " x " << sizes.thickness);
      QORUndoManager::Begin();
      // The places of the notes below lie on the outline at 100 x 10, so the plate is set to that
      // first.
      Resize({});
      view = sheet.Show(plate.GetRoot(), Sheet::Front());
      if (isCutAtFirst) Cut();
      QORUpdateContainer(sheet.GetContainer());
      const QORIDrwLeader_var atSide = WriteNote(view, {100, 8}, FindItem({100, 8})),
                              below = WriteNote(view, {96, 0}, FindItem({96, 0}));
      QORUpdateContainer(sheet.GetContainer());
      change();
      // 120 x 10 takes the first note from (100, 8) to (120, 8) and the second from (96, 0) to
      // (116, 0).
      Resize(sizes);
      QORUpdateContainer(sheet.GetContainer());
      EXPECT_LT(atSide->GetPoint(1).DistanceTo({sizes.length, sizes.thickness - 2}), 1e-6) << atSide->GetPoint(1).y;
      EXPECT_LT(below->GetPoint(1).DistanceTo({sizes.length - 4, 0}), 1e-6) << below->GetPoint(1).x;
      QORUndoManager::Abort();
    }
}

// Its ends are those of the whole plate then.
TEST_F(TwoChanges, LeaveANoteOnTheGroundOfASlotThatBecomesThePlatesTop) {
  constexpr double ground = 7, slot[] = {35, 55};
  AddBox({slot[0], -5}, {slot[1], 65}, ground, 20, 1);
  Sheet::Update(view);
  view = sheet.Show(plate.GetRoot(), Sheet::Front());
  std::vector<QORIDrwLeader_var> notes;
  const std::vector<double> places{38, 52};
  for (const double x : places) notes.push_back(WriteNote(view, {x, ground}, FindItem({x, ground})));
  QORUpdateContainer(sheet.GetContainer());
  Cut();
  // At 7 thick the plate ends at the slot's ground, so the line from 35 to 55 becomes part of a
  // top from 0 to 100. The notes, 3 from the slot's walls, must stay at 38 and 52 and not go to 3
  // from the new ends.
  Resize({100, ground});
  QORUpdateContainer(sheet.GetContainer());
  for (std::size_t i = 0; i < places.size(); ++i)
    EXPECT_LT(notes[i]->GetPoint(1).DistanceTo({places[i], ground}), 1e-6) << notes[i]->GetPoint(1).x;
}

}  // namespace
