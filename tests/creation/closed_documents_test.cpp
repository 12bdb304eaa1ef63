// A drawing is often open alone. What is done to it meanwhile counts once its part and assembly are loaded.
#include "host/features/copy_paste.h"
#include "interfaces/dimension_line.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

// Checks what becomes of dimensions and notes that are moved, written or pasted while the part,
// the assembly or both are closed. The fixture shows an assembly that holds the turned plate, and
// See converts points of the plate to places in that view. Each test closes the documents named by
// its parameter, makes its change, and calls LoadAndUpdate before it compares places.
class ClosedDocuments : public PartDimension, public testing::WithParamInterface<const char*> {
 protected:
  ClosedDocuments() {
    view = sheet.Show(QORProductBuilder::GetRoot(assembly), Sheet::Top());
    QORUpdateContainer(sheet.GetContainer());
  }
  void Close() const {
    // A P closes the part and any other letter the assembly, in the order of the letters: "PA"
    // closes the part first.
    for (const char* each = GetParam(); *each; ++each) (*each == 'P' ? plate.document : assembly)->Close();
  }
  void LoadAndUpdate() const {
    // Both are loaded whatever the parameter was, and before the update, which needs them to draw
    // the view.
    for (QORDocument* each : {plate.document, assembly}) each->Load();
    QORUpdateContainer(sheet.GetContainer());
  }
  // The component has made a quarter turn.
  static QORMathPoint2D See(double x, double y) { return {-y, 300 + x}; }
  static void ExpectAt(const QORMathPoint2D& found, const QORMathPoint2D& place) {
    EXPECT_LT(found.DistanceTo(place), 1e-6) << found.x << ", " << found.y;
  }

  // Members are set up in this order, after the base class and before the constructor's body: the
  // component needs both the plate and the assembly, and the body shows the assembly.
  QORDocument* const assembly = QORProductBuilder::CreateProduct("Assembly");
  // See repeats this placement and has to change with it. The plate's point (100, 20) comes to
  // (-20, 300 + 100) = (-20, 400).
  const QORIProduct_var component = QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(assembly), plate.document,
                                                                   {{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, {0, 300, 0}});
};

TEST_P(ClosedDocuments, LetLinesAndLeadersBeMoved) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{See(0, 20)}, {See(100, 20)}}, See(50, -15));
  const QORIDrawItem_var edge = FindItem(See(0, 20));
  const QORIBRepAccess_var access = QORGetAccessOf(edge);
  const QORIDrwLeader_var leader =
      WriteNote(view, See(0, 20),
                QORDrwConnectorFactory::CreateDrwConnector(sheet.GetContainer(), component, access->GetCell(),
                                                           access->GetBody(), view));
  QORUpdateContainer(sheet.GetContainer());
  Close();
  width->MoveDimensionLine(See(50, -18), 0);
  // Slides the tip along the plate's left edge, from y = 20 to y = 25, so it still lies on what it
  // points to.
  leader->GetAssociativePosition()->SetPoint(See(0, 25), 0);
  LoadAndUpdate();
  QORMathPoint2D ends[2];
  width->GetDimensionLine()->GetDimLinePoints(&ends[0].x, &ends[1].x, nullptr);
  ExpectAt(ends[0], See(0, -18));
  ExpectAt(ends[1], See(100, -18));
  ExpectAt(leader->GetPoint(1), See(0, 25));
  Expect(width, 100);
}

TEST_P(ClosedDocuments, LetTheFirstOneOfARowBePutAside) {
  const QORIDrwDimSystem_var row =
      LineUp(DimSystemChained, See(50, -30), {{See(0, 20)}, {See(25 + 3.6, 30 + 4.8), AnnPickAxis}, {See(100, 20)}});
  QORUpdateContainer(sheet.GetContainer());
  QORListValQORBaseUnknown_var members;
  row->GetDimensions(members);
  Close();
  QORIDrwDimDimension_var(members[1])->MoveDimensionLine(See(10, -37), 0);
  LoadAndUpdate();
  // Only the first member was put aside, to -37. The second has to stay at the row's own height of
  // -30.
  for (const auto& [member, height] : {std::pair(1, -37), {2, -30}}) {
    QORMathPoint2D start, end;
    QORIDrwDimDimension_var(members[member])->GetDimensionLine()->GetDimLinePoints(&start.x, &end.x, nullptr);
    ExpectAt(end, See(member == 1 ? 25 : 100, height));
  }
}

TEST_P(ClosedDocuments, LetNotesBeWritten) {
  Close();
  const QORMathPoint2D place = See(25 + 3.6, 30 + 4.8);
  // The item is looked up and the leader attached after the closing, so both have to work from the
  // drawing alone.
  const QORIDrwLeader_var leader = WriteNote(view, place, FindItem(place));
  LoadAndUpdate();
  ExpectAt(leader->GetPoint(1), place);
}

TEST_P(ClosedDocuments, LetDimensionsAndNotesBeCopied) {
  const QORIDrwDimDimension_var width = Create(DrwDimDistance, {{See(0, 20)}, {See(100, 20)}}, See(50, -15));
  const QORMathPoint2D tip = See(25 + 3.6, 30 + 4.8);
  const QORISpecObject_var leader = WriteNote(view, tip, FindItem(tip)), note = leader->GetFather();
  // This view shows the part by itself, without the component's turn, so the places expected of
  // the copies are plain plate coordinates.
  const QORIView_var ofPart = sheet.Show(plate.GetRoot(), Sheet::Top());
  QORUpdateContainer(sheet.GetContainer());
  ASSERT_EQ(QORClipboard::Copy({width, note}), S_OK);
  Close();
  QORIDrwDimDimension_var copiedWidth;
  QORIDrwEltWithLeader_var copiedNote;
  // Dimensions are annotations, too, so they have to be sorted out first, or the width would be
  // taken for the note.
  for (const QORBaseUnknown_var& copy : QORClipboard::Paste(ofPart))
    if (QORIDrwDimDimension_var(copy))
      copiedWidth = copy;
    else if (QORIDrwAnnotation_var(copy))
      copiedNote = copy;
  LoadAndUpdate();
  ASSERT_TRUE(copiedNote);
  ExpectAt(copiedNote->GetLeader(1)->GetPoint(1), {28.6, 34.8});
  Expect(copiedWidth, 100);
  // The copies have to follow the part: the right edge goes from 100 to 90, and the centre from 25
  // to 35, which takes the tip to 35 + 3.6 = 38.6.
  QORFields(plate.pad).SetReals("Profile", {0, 0, 1, 90, 0, 1, 90, 60, 1, 0, 60});
  Plate::MoveHole(plate.left, 35, 30);
  Expect(copiedWidth, 90);
  ExpectAt(copiedNote->GetLeader(1)->GetPoint(1), {38.6, 34.8});
}

INSTANTIATE_TEST_SUITE_P(PartOrAssembly, ClosedDocuments, testing::Values("P", "A", "PA"));

}  // namespace
