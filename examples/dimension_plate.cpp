// Builds a plate with holes and dimensions its view, by picks as a user would make them. Then the plate changes: every
// dimension tells what it said before and says now. The sheet is written as an SVG picture.
#include <cstdio>
#include <memory>

#include "examples/picture/sheet_picture.h"
#include "host/drawing/generated.h"
#include "host/features/fields.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "host/sketch/elements.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn2DGeometry.h"
#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnn3D2DSelection.h"

namespace {

const QORAnnConfiguration& now = QORAnnConfiguration::AnnGvqConfig;

struct Plate {
  QORISpecObject_var AddHole(double x, double y, double diameter) const {
    return QORPartBuilder::AddHole(tool, {x, y, thickness}, {0, 0, -1}, diameter, thickness);
  }

  static constexpr double thickness = 15;
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  QORISpecObject_var pad =
      QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 120, 0, 1, 120, 50, 1, 90, 80, 1, 0, 80}, thickness);
  QORISpecObject_var small = AddHole(25, 25, 12), large = AddHole(70, 40, 30);
};

struct Pick {
  QORMathPoint2D point;
  QORAnnInfo info = AnnPickElement;
};

// What the cursor finds.
QORIDrawItem_var FindLine(const QORIView_var& view, const QORMathPoint2D& point) {
  constexpr double reach = 0.5;
  QORListValQORIDrawItem_var lines;
  QORIDrwResult_var(view)->GetHlrView()->GetItems(lines);
  for (const QORIDrawItem_var& line : lines) {
    const QORAnn2DGeometry drawn(line, now);
    if (drawn.GetObject() && drawn.GetObject()->DistanceWithPoint(point) < reach) return line;
  }
  return nullptr;
}

QORIDrwDimDimension_var Measure(const QORIView_var& view, QORDrwDimType kind, const std::vector<Pick>& picks,
                                const QORMathPoint2D& place,
                                QORDrwDimMeasuringMode measuring = DrwDimProjectedMeasure) {
  std::vector<std::unique_ptr<QORAnn3D2DSelection>> owner;
  QORListPtrQORAnnSelection selections;
  for (const auto& [point, info] : picks) {
    owner.push_back(std::make_unique<QORAnn3D2DSelection>(view, FindLine(view, point), nullptr, &point, info, now));
    QORAnn2DType type;
    if (FAILED(owner.back()->Compute2DType(type))) return nullptr;
    selections.Append(owner.back().get());
  }
  return QORDrwDimFactory(view).CreateDrwDimension(kind, selections, &place.x, measuring, DrwDimProjectedRep, nullptr,
                                                   QORDrwDimFactory::Associative, 0, false);
}

}  // namespace

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/dimensions.svg";
  const Plate plate;
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Plate")->GetCurrentSheet();
  QORIDftSheetFormat_var(sheet)->SetFormat("A4 ISO");
  QORIDftSheetFormat_var(sheet)->SetFormatOrientation(SheetLandscape);
  const QORIView_var view =
      QORDrawingServices::NewGeneratedView(sheet, ViewPrimary, QORPartBuilder::GetRoot(plate.document), {});
  QORIDftViewMakeUp_var(view)->SetPosition(75, 65);

  const QORMathPoint2D smallRim(31, 25), largeRim(85, 40);
  const Pick leftSide{{0, 60}}, lowerSide{{100, 0}}, rightSide{{120, 30}}, slope{{105, 65}};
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
  if (FAILED(QORUpdateContainer(QORISpecObject_var(sheet)->GetFeatContainer()))) return 1;
  std::printf("%-20s %8s %8s\n", "", "before", "now");
  for (std::size_t i = 0; i < before.size(); ++i) {
    const double unit = dimensions[i].dimension->GetDimensionType() == DrwDimAngle ? QORRadianToDegree : 1;
    std::printf("%-20s %8.2f %8.2f\n", dimensions[i].what, before[i] * unit,
                dimensions[i].dimension->GetValue()->GetValue() * unit);
  }
  if (!WriteSheetPicture(sheet, path)) {
    std::fprintf(stderr, "%s can't be written\n", path);
    return 1;
  }
  std::printf("The sheet is drawn in %s\n", path);
  return 0;
}
