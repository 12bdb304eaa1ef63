// Builds a plate with holes and dimensions its view, by picks as a user would make them. Then the plate changes: every
// dimension tells what it said before and says now. The sheet is written as an SVG picture.
#include <cstdio>

#include "examples/picture/plate.h"
#include "examples/picture/sheet_picture.h"
#include "host/features/fields.h"
#include "interfaces/dimension.h"

// Dimensions a generated view of a plate by points picked in the view, changes the holes, and
// prints each value before and after. The table pairs every dimension with its label, and the
// program stops at the first one that is null, before any value is read. The old values are copied
// out as numbers, since the dimensions themselves report the new ones after the update.
int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/dimensions.svg";
  const Plate plate;
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Plate")->GetCurrentSheet();
  QORIDftSheetFormat_var(sheet)->SetFormat("A4 ISO");
  QORIDftSheetFormat_var(sheet)->SetFormatOrientation(SheetLandscape);
  const QORIView_var view =
      QORDrawingServices::NewGeneratedView(sheet, ViewPrimary, QORPartBuilder::GetRoot(plate.document), {});
  QORIDftViewMakeUp_var(view)->SetPosition(75, 65);

  // Both points lie on the rims. With AnnPickAxis they stand for the centre of their hole, without
  // it for the circle itself, as the diameter and the radius need.
  const QORMathPoint2D smallRim(31, 25), largeRim(85, 40);
  const Pick leftSide{{0, 60}}, lowerSide{{100, 0}}, rightSide{{120, 30}}, slope{{105, 65}};
  // The dimensions are created while this table is filled, in the order of its rows.
  const struct {
    const char* what;
    QORIDrwDimDimension_var dimension;
  } dimensions[] = {
      {"width", Measure(view, DrwDimDistance, {leftSide, rightSide}, {60, -30})},
      {"height", Measure(view, DrwDimLength, {leftSide}, {-25, 40})},
      {"side to small hole", Measure(view, DrwDimDistance, {leftSide, {smallRim, AnnPickAxis}}, {12, -15})},
      {"between the holes",
       Measure(view, DrwDimDistance, {{smallRim, AnnPickAxis}, {largeRim, AnnPickAxis}}, {50, -15}, DrwDimXMeasure)},
      {"small hole", Measure(view, DrwDimDiameter, {{smallRim}}, {15, 50})},
      {"large hole", Measure(view, DrwDimRadius, {{largeRim}}, {100, 95})},
      {"slope", Measure(view, DrwDimAngle, {slope, lowerSide}, {140, 20})},
  };
  for (const auto& [what, dimension] : dimensions) {
    if (dimension) continue;
    std::fprintf(stderr, "The dimension \"%s\" can't be made\n", what);
    return 1;
  }

  std::vector<double> before;
  for (const auto& each : dimensions) before.push_back(each.dimension->GetValue()->GetValue());
  QORFields(plate.small).SetReal("Diameter", 16);
  QORFields(plate.small).SetReals("Origin", {30, 25, Plate::thickness});
  QORFields(plate.large).SetReal("Diameter", 36);
  // A single update, after all three changes, brings the view and its dimensions up to date.
  if (FAILED(QORUpdateContainer(QORISpecObject_var(sheet)->GetFeatContainer()))) return 1;
  std::printf("%-20s %8s %8s\n", "", "before", "now");
  for (std::size_t i = 0; i < before.size(); ++i) {
    // Angles are kept in radians and printed in degrees, while all other values are printed as
    // they are.
    const double unit = dimensions[i].dimension->GetDimensionType() == DrwDimAngle ? QORRadianToDegree : 1;
    std::printf("%-20s %8.2f %8.2f\n", dimensions[i].what, before[i] * unit,
                dimensions[i].dimension->GetValue()->GetValue() * unit);
  }
  return WriteSheetPicture(sheet, path) ? 0 : 1;
}
