// Replaces the drafting standard of a drawing by an American one, which its dimensions then follow. Writes the sheet as
// SVG pictures, before and after:  change_standard [BEFORE [AFTER]]
#include <cstdio>
#include <optional>

#include "examples/picture/bracket.h"
#include "examples/picture/sheet_picture.h"
#include "examples/picture/standard.h"

int main(int argc, char** argv) {
  const struct {
    const char *standard, *parent, *picture;
  } steps[] = {{"examples/data/workshop.QORDrwStandard", "ISO", argc > 1 ? argv[1] : "build/standard_before.svg"},
               {"examples/data/american.QORDrwStandard", "ANSI", argc > 2 ? argv[2] : "build/standard_after.svg"}};
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Bracket")->GetCurrentSheet();
  std::optional<Bracket> bracket;
  for (const auto& [standard, parent, picture] : steps) {
    if (FAILED(ImportStandard(sheet, standard, parent))) return 1;
    if (!bracket) bracket.emplace(sheet);
    std::printf("After %s:\n", parent);
    if (!bracket->Print()) return 1;
    if (!WriteSheetPicture(sheet, picture)) return 1;
  }
  return 0;
}
