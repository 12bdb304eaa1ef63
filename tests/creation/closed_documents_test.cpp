// A drawing is often open alone. What is done to it meanwhile counts once its
// part and assembly are loaded.
#include "tests/creation/part_scene.h"
#include "tests/leader.h"

namespace {

class ClosedDocuments : public PartDimension, public testing::WithParamInterface<const char*> {
 protected:
  ClosedDocuments() {
    view = sheet.Show(QORProductBuilder::GetRoot(assembly), Sheet::Top());
    QORUpdateContainer(sheet.GetContainer());
  }
  void Close() const {
    for (const char* each = GetParam(); *each; ++each) (*each == 'P' ? plate.document : assembly)->Close();
  }
  void LoadAndUpdate() const {
    for (QORDocument* each : {plate.document, assembly}) each->Load();
    QORUpdateContainer(sheet.GetContainer());
  }
  // The component has made a quarter turn.
  static QORMathPoint2D See(double x, double y) { return {-y, 300 + x}; }
  static void ExpectAt(const QORMathPoint2D& found, const QORMathPoint2D& place) {
    EXPECT_LT(found.DistanceTo(place), 1e-6) << found.x << ", " << found.y;
  }

  QORDocument* const assembly = QORProductBuilder::CreateProduct("Assembly");
  const QORIProduct_var component = QORProductBuilder::AddInstance(QORProductBuilder::GetRoot(assembly), plate.document,
                                                                   {{{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}, {0, 300, 0}});
};

TEST_P(ClosedDocuments, LetNotesBeWritten) {
  Close();
  const QORMathPoint2D place = See(25 + 3.6, 30 + 4.8);
  const QORIDrwLeader_var leader = WriteNote(view, place, FindItem(place));
  LoadAndUpdate();
  ExpectAt(leader->GetPoint(1), place);
}

INSTANTIATE_TEST_SUITE_P(PartOrAssembly, ClosedDocuments, testing::Values("P", "A", "PA"));

}  // namespace
