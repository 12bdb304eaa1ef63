// The same page shows one variant of a machine after the other: its numbers tell of the one that it is led to.
#include "host/features/link_services.h"
#include "host/knowledge/parameter.h"
#include "tests/creation/part_scene.h"

namespace {

struct PageOfVariants : PartDimension {
  PageOfVariants() { QORDeleteFeature(view); }  // it shows a part alone
  static QORDocument* MakeMachine() { return QORProductBuilder::CreateProduct("Machine"); }
  // The sheet is updated whatever the move of the links gave, so a page that could follow only in
  // part is redrawn too. The result is that of the move alone.
  HRESULT Show(QORDocument* machine) const {
    const HRESULT result = QORMoveLinksToDocument(sheet.GetContainer(), machine->GetDocId());
    QORUpdateContainer(sheet.GetContainer());
    return result;
  }
};

}  // namespace

TEST_F(PageOfVariants, TellsNumbersOfTheOneItShows) {
  QORDocument* const machines[] = {MakeMachine(), MakeMachine(), MakeMachine()};
  const auto number = [&](int machine, const char* name, int value) {
    const QORINzkParmFactory_var factory =
        QORISpecObject_var(QORProductBuilder::GetRoot(machines[machine]))->GetFeatContainer();
    return factory->CreateInteger(name, value);
  };
  // Machine 0 has a lid only, machine 1 both numbers with the body first, machine 2 a body only.
  // Were the link found by position instead of by name, machine 1 would show 10 and not 30.
  const QORINzkParm_var first = number(0, "Lid", 3);
  number(1, "Body", 10);
  number(1, "Lid", 30);
  number(2, "Body", 100);

  view = QORDrawingServices::NewView(sheet.sheet, ViewSketched, "List");
  QORUnicodeString text = "?";
  const QORIDrwBalloon_var balloon = QORDrwBalloonFactory(view).CreateBalloon(0, 0, 10, 10, text);
  balloon->SetPartNumber(first);
  const QORIDrwSubText_var note =
      QORDrwSimpleTextFactory(view).CreateFeatText(50, 0, JustifyLeft, 3, 1, &text, nullptr)->GetSubText(1);
  QORListValQORBaseUnknown_var inputs;
  inputs.Append(first);
  const QORINzkParmFactory_var drawing = sheet.GetContainer();
  note->SetLitteralFormula(drawing->CreateFormula("Quoted", note->GetLitteralText(), inputs, "\"Pos. \"+a1"));

  // The order counts: machine 2 fails, and its 30 is what the row before left in both texts. After
  // the row with 3 it would have to be 3.
  const struct {
    int machine;
    const char* number;
  } rows[] = {{1, "30"}, {0, "3"}, {1, "30"}, {2, "30"}};  // the last one has no lid
  for (const auto& [machine, expected] : rows) {
    SCOPED_TRACE(machine);
    EXPECT_EQ(FAILED(Show(machines[machine])), machine == 2);
    EXPECT_EQ(balloon->GetSubText(1)->GetText(0), expected);
    EXPECT_EQ(note->GetText(0), QORUnicodeString("Pos. ") + expected);
  }
  machines[0]->Close();
  // The machine is the one that row two could show, so the failure comes from closing it.
  EXPECT_TRUE(FAILED(Show(machines[0]))) << "a closed one can't be read";
}
