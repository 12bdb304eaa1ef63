// Puts dimensions on a drawing. Then changes the drawing, and shows that the dimensions follow. Writes the sheet as an
// SVG picture.
#include <cstdio>

#include "examples/picture/bracket.h"
#include "examples/picture/sheet_picture.h"
#include "examples/picture/standard.h"

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/dimension_drawing.svg";
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Bracket")->GetCurrentSheet();
  if (FAILED(ImportStandard(sheet, "examples/data/workshop.QORDrwStandard", "ISO"))) return 1;
  const Bracket bracket(sheet);
  std::printf("As it was drawn:\n");
  if (!bracket.Print()) return 1;

  if (FAILED(bracket.MoveUpperEdge(150))) return 1;
  std::printf("With its upper edge 10 mm higher:\n");
  bracket.Print();

  return WriteSheetPicture(sheet, path) ? 0 : 1;
}
