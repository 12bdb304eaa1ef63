// Dimensions a plate by picking one element after the other: a chain from hole to hole, heights that are stacked, and
// distances that count from one side. Then the plate changes, and its dimensions stay in line. Writes the sheet as an
// SVG picture.
#include <cstdio>

#include "examples/picture/plate.h"
#include "examples/picture/sheet_picture.h"
#include "examples/picture/standard.h"
#include "host/features/fields.h"
#include "interfaces/dimension_system.h"

namespace {

void Print(const char* what, const QORIDrwDimSystem_var& system) {
  QORListValQORBaseUnknown_var members;
  system->GetDimensions(members);
  std::printf("  %-28s", what);
  for (const QORIDrwDimDimension_var member : members) std::printf(" %6.1f", member->GetValue()->GetValue());
  std::printf("\n");
}

}  // namespace

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/line_up_dimensions.svg";
  const Plate plate;
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Plate")->GetCurrentSheet();
  QORIDftSheetFormat_var(sheet)->SetFormat("A4 ISO");
  QORIDftSheetFormat_var(sheet)->SetFormatOrientation(SheetLandscape);
  if (FAILED(ImportStandard(sheet, "examples/data/workshop.QORDrwStandard", "ISO"))) return 1;
  const QORIView_var view =
      QORDrawingServices::NewGeneratedView(sheet, ViewPrimary, QORPartBuilder::GetRoot(plate.document), {});
  QORIDftViewMakeUp_var(view)->SetPosition(90, 65);

  const Pick leftSide{{0, 60}}, rightSide{{120, 30}}, lowerSide{{100, 0}}, upperSide{{50, 80}},
      smallHole{{31, 25}, AnnPickAxis}, largeHole{{85, 40}, AnnPickAxis};
  const struct {
    const char* what;
    QORIDrwDimSystem_var system;
  } systems[] = {
      {"from one to the next", LineUp(view, DimSystemChained, {12, -15}, {leftSide, smallHole, largeHole, rightSide})},
      {"heights, one by one", LineUp(view, DimSystemStacked, {-15, 12}, {lowerSide, smallHole, largeHole, upperSide})},
      {"all from the left side",
       LineUp(view, DimSystemCumulated, {12, 100}, {leftSide, smallHole, largeHole, rightSide})}};
  std::printf("As it was drawn\n");
  for (const auto& [what, system] : systems) {
    if (!system) {
      std::fprintf(stderr, "The dimensions \"%s\" can't be made\n", what);
      return 1;
    }
    Print(what, system);
  }

  QORFields(plate.small).SetReals("Origin", {35, 30, Plate::thickness});
  if (FAILED(QORUpdateContainer(QORISpecObject_var(sheet)->GetFeatContainer()))) return 1;
  std::printf("With the small hole in another place\n");
  for (const auto& [what, system] : systems) {
    system->Update(SystemPlaceAndAlign);  // the lines are in place already, but values go back to the middle
    Print(what, system);
  }
  return WriteSheetPicture(sheet, path) ? 0 : 1;
}
