// Puts dimensions on a drawing as an application does: tells what was picked, and where the dimension shall stand. Then
// changes the drawing, and shows that the dimensions follow. Writes the sheet as an SVG picture.
#include <cstdio>
#include <filesystem>
#include <memory>

#include "examples/picture/sheet_picture.h"
#include "host/drawing/view.h"
#include "host/sketch/elements.h"
#include "host/standard/manager.h"
#include "interfaces/dimension.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/QORDrwParseStandard.h"

namespace {

// The dimensions look as the workshop wants them.
HRESULT ImportStandard(const QORIContainer_var& drawing) {
  QORDrwParseStandard converter("examples/data/workshop.QORDrwStandard");
  converter.Decode(QORDftStdKeyword);
  QORString file;
  QORDrwParseStandardUpgradeOptions options;
  converter.Encode(QORDftStdXML, std::filesystem::temp_directory_path().c_str(), file, options);
  constexpr int resetLegacy = 1;
  return file.empty() ? E_FAIL : QORImportStandard(drawing, file, "Workshop", "ISO", resetLegacy);
}

struct Pick {
  QORISpecObject_var element;
  QORMathPoint2D point;
  QORAnnInfo meant = AnnPickElement;
};

class Drawing {
 public:
  Drawing() {
    QORIDftSheetFormat_var(sheet)->SetFormat("A4 ISO");
    QORIDftSheetFormat_var(sheet)->SetFormatOrientation(SheetLandscape);
  }
  QORISpecObject_var Line(QORMathPoint2D start, QORMathPoint2D end) const {
    return QORI2DWFFactory_var(view_)->CreateLine(&start.x, &end.x);
  }
  QORISpecObject_var Circle(QORMathPoint2D centre, double radius) const {
    return QORI2DWFFactory_var(view_)->CreateCircle(&centre.x, radius);
  }
  static void Move(const QORISpecObject_var& line, QORMathPoint2D start, QORMathPoint2D end) {
    QORSketchServices::SetLine(line, &start.x, &end.x);
  }
  void Measure(const char* name, QORDrwDimType kind, const std::vector<Pick>& picks, QORMathPoint2D place) {
    std::vector<std::unique_ptr<QORAnnSelection>> owner;
    QORListPtrQORAnnSelection selections;
    for (const Pick& pick : picks) {
      owner.push_back(std::make_unique<QORAnnSelection>(view_, pick.element, nullptr, &pick.point, pick.meant,
                                                        QORAnnConfiguration::AnnGvqConfig));
      selections.Append(owner.back().get());
    }
    constexpr int alone = 0;
    constexpr bool mayBeZero = false;
    dimensions_.emplace_back(name, QORDrwDimFactory(view_).CreateDrwDimension(
                                       kind, selections, &place.x, DrwDimProjectedMeasure, DrwDimProjectedRep, nullptr,
                                       QORDrwDimFactory::Associative, alone, mayBeZero));
  }
  bool Print() const {
    for (const auto& [name, dimension] : dimensions_) {
      if (!dimension) return false;
      const double value = dimension->GetValue()->GetValue();
      const bool isAngle = dimension->GetDimensionType() == DrwDimAngle;
      std::printf("  %-20s %6.2f %s\n", name, isAngle ? value * QORRadianToDegree : value, isAngle ? "degrees" : "mm");
    }
    return true;
  }

  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Bracket")->GetCurrentSheet();

 private:
  const QORIView_var view_ = QORDrawingServices::NewView(sheet, ViewSketched, "Front view");
  std::vector<std::pair<const char*, QORIDrwDimDimension_var>> dimensions_;
};

}  // namespace

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/dimension_drawing.svg";
  Drawing drawing;
  if (FAILED(ImportStandard(QORISpecObject_var(drawing.sheet)->GetFeatContainer()))) return 1;
  const QORISpecObject_var bottom = drawing.Line({70, 60}, {220, 60}), left = drawing.Line({70, 60}, {70, 140}),
                           top = drawing.Line({70, 140}, {170, 140}), slope = drawing.Line({170, 140}, {220, 60}),
                           bore = drawing.Circle({105, 100}, 18), hole = drawing.Circle({160, 90}, 8);
  drawing.Measure("Width", DrwDimLength, {{bottom, {100, 60}}}, {145, 35});
  drawing.Measure("Height", DrwDimDistance, {{bottom, {75, 60}}, {top, {75, 140}}}, {45, 100});
  drawing.Measure("Slope", DrwDimAngle, {{slope, {200, 92}}, {bottom, {190, 60}}}, {195, 75});
  drawing.Measure("Between the holes", DrwDimDistance,
                  {{bore, {105, 118}, AnnPickAxis}, {hole, {160, 98}, AnnPickAxis}}, {130, 165});
  drawing.Measure("Bore", DrwDimDiameter, {{bore, {118, 113}}}, {130, 125});
  drawing.Measure("Hole", DrwDimRadius, {{hole, {168, 90}}}, {185, 112});
  std::printf("As it was drawn:\n");
  if (!drawing.Print()) return 1;

  Drawing::Move(left, {70, 60}, {70, 150});
  Drawing::Move(top, {70, 150}, {170, 150});
  Drawing::Move(slope, {170, 150}, {220, 60});
  if (FAILED(QORUpdateContainer(QORISpecObject_var(drawing.sheet)->GetFeatContainer()))) return 1;
  std::printf("With its upper edge 10 mm higher:\n");
  drawing.Print();

  if (!WriteSheetPicture(drawing.sheet, path)) {
    std::fprintf(stderr, "%s can't be written\n", path);
    return 1;
  }
  std::printf("The sheet is drawn in %s\n", path);
  return 0;
}
