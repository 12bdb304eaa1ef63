// Draws one dimension of each kind, and what each of them can show, as an SVG picture.
#include <cstdio>
#include <vector>

#include "examples/picture/sheet_picture.h"
#include "examples/picture/standard.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "interfaces/dimension.h"
#include "interfaces/dimension_line.h"
#include "interfaces/text.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDimensionDefinition.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"
#include "library/QORAnnYqAnnot.m/PublicInterfaces/QORDrwAnnBrokenFactory.h"

namespace {

// Draws dimensions on a grid of cells, each with its own small geometry. Sample shifts local
// points to its cell, draws lines or arcs there, and returns each with a point on it, which
// Measure passes on as the pick. MeasureEachKind covers the kinds of dimension, and
// ShowWhatTheyCan sets tolerances, a second value, a frame, a funnel and other features. A
// dimension that can't be made comes back null, and that ends the program before a picture is
// written.
struct Pick {
  QORISpecObject_var element;
  QORMathPoint2D point;
};

// A corner of the sheet for one dimension. Its points count from there.
class Sample {
 public:
  // Columns are 70 apart and go right, rows are 48 apart and go down. Column 2 of row 1 starts at
  // (15 + 140, 155 - 48) = (155, 107).
  Sample(const QORIView_var& view, int column, int row) : view_(view), corner_(15 + 70 * column, 155 - 48 * row) {}

  Pick Line(QORMathPoint2D start, QORMathPoint2D end) const {
    const QORMathPoint2D from = There(start), to = There(end);
    // The pick lies at 0.7 of the way, off the middle. A line from (0, 0) to (40, 20) is picked at
    // (28, 14), counted from the corner.
    return {QORI2DWFFactory_var(view_)->CreateLine(&from.x, &to.x), from + 0.7 * (to - from)};
  }
  // Equal angles stand for the full circle, and the pick is then its rightmost point.
  Pick Circle(QORMathPoint2D centre, double radius) const { return Arc(centre, radius, 0, 0); }
  Pick Arc(QORMathPoint2D centre, double radius, double startRadians, double endRadians) const {
    const QORMathPoint2D middle = There(centre), start = middle + QORMathVector2D(radius, 0);
    // Turns the point at angle 0 to the middle of the arc. From 0.5 to 2.5 radians the pick sits
    // at 1.5, so it is on the drawn part as long as the end angle is the larger.
    return {QORI2DWFFactory_var(view_)->CreateCircle(&middle.x, radius, startRadians, endRadians),
            start.Rotated(middle, (startRadians + endRadians) / 2)};
  }
  // Null: the elements have no such dimension.
  QORIDrwDimDimension_var Measure(QORDrwDimType kind, const std::vector<Pick>& picks, QORMathPoint2D place,
                                  bool isHalf = false) const {
    QORDimensionDefinition definition(kind);
    int index = 0;
    // The elements are numbered from 0 in the order of the picks, so callers decide by that order
    // which one comes first.
    for (const Pick& pick : picks) definition.SetDimElement(index++, pick.element, pick.point, AnnPickElement);
    definition.SetLocationPoint(There(place));
    if (isHalf) definition.SetHalfDimMode(1);
    QORIDrwDimDimension_var dimension;
    if (FAILED(QORDrwDimFactory(view_).CreateDimension(&definition, dimension.Receive())))
      std::fprintf(stderr, "A dimension of kind %d can't be made\n", kind);
    return dimension;
  }
  QORIDrwDimDimension_var MeasureBar() const { return Measure(DrwDimLength, {Line({0, 10}, {50, 10})}, {25, 25}); }

 private:
  // Only points are shifted. Radii and angles are the same in every cell and go through unchanged.
  QORMathPoint2D There(QORMathPoint2D point) const { return corner_ + (point - QORMathPoint2D()); }

  const QORIView_var view_;
  const QORMathPoint2D corner_;
};

bool MeasureEachKind(const QORIView_var& view) {
  const Sample distance(view, 0, 0), length(view, 1, 0), angle(view, 2, 0), radius(view, 3, 0), diameter(view, 0, 1),
      chamfer(view, 1, 1), arc(view, 1, 3);
  // The bevel joins the two sides, from (20, 30) to (40, 10), so it cuts 20 off each way. Measure
  // gets it first, ahead of the sides.
  const Pick edge = chamfer.Line({0, 30}, {20, 30}), bevel = chamfer.Line({20, 30}, {40, 10}),
             side = chamfer.Line({40, 10}, {40, 0});
  // The chain stops at the first dimension that fails, and the samples after it aren't drawn.
  return distance.Measure(DrwDimDistance, {distance.Line({0, 0}, {40, 0}), distance.Line({0, 25}, {30, 25})},
                          {50, 12}) &&
         length.Measure(DrwDimLength, {length.Line({0, 0}, {40, 20})}, {15, 20}) &&
         angle.Measure(DrwDimAngle, {angle.Line({0, 0}, {45, 0}), angle.Line({0, 0}, {30, 30})}, {32, 12}) &&
         radius.Measure(DrwDimRadius, {radius.Circle({15, 15}, 12)}, {35, 30}) &&
         diameter.Measure(DrwDimDiameter, {diameter.Circle({20, 15}, 15)}, {25, 20}) &&
         chamfer.Measure(DrwDimChamfer, {bevel, edge, side}, {45, 35}) &&
         arc.Measure(DrwDimLengthCircular, {arc.Arc({20, 0}, 20, 0.5, 2.5)}, {20, 30});
}

bool ShowWhatTheyCan(const QORIView_var& view) {
  // These cells and those of MeasureEachKind don't overlap. The cell in column 3 of row 3 stays
  // free for the broken picture further down.
  const QORIDrwDimDimension_var limits = Sample(view, 2, 1).MeasureBar(), fit = Sample(view, 3, 1).MeasureBar(),
                                inches = Sample(view, 0, 2).MeasureBar(), exact = Sample(view, 2, 3).MeasureBar(),
                                broken = Sample(view, 3, 2).MeasureBar();
  const Sample half(view, 1, 2), funnel(view, 2, 2), shortened(view, 0, 3);
  const QORIDrwDimDimension_var halfWidth = half.Measure(DrwDimDistance,
                                                         {half.Line({0, 0}, {0, 20}), half.Line({40, 0}, {40, 20})},
                                                         {20, 30}, true),
                                groove = funnel.Measure(DrwDimLength, {funnel.Line({20, 0}, {26, 0})}, {23, 25}),
                                large = shortened.Measure(DrwDimRadius, {shortened.Arc({-100, 15}, 150, -0.1, 0.1)},
                                                          {40, 15});
  // Everything below calls through these handles, so all eight are checked first.
  if (!limits || !fit || !inches || !exact || !broken || !halfWidth || !groove || !large) return false;

  constexpr int asTheStandardShowsIt = 0;
  limits->SetNumericalTolerance(0.2, -0.1, asTheStandardShowsIt, asTheStandardShowsIt);
  fit->SetAlphanumericTolerance("H7", "", asTheStandardShowsIt, asTheStandardShowsIt);

  constexpr int below = 1;
  // The second value is switched on before its component is asked for and given a format.
  inches->GetValue()->SetDualValueDisplay(below);
  inches->GetValue()->GetDualValueComponent()->GetFormat(1)->SetFormatName("NUM.DINC");

  QORIDrwTextProperties_var(exact)->SetFrameType(FrameRectangle);

  QORIDrwDimExtensionLineLinear_var(groove->GetExtensionLine())->SetHaveFunnel(1);
  QORIAnnDimensionLineForeshortenedEditor_var(large)->SetForeshorten(1);

  QORIDrwAnnBroken_var picture;
  if (FAILED(QORDrwAnnBrokenFactory(view).CreateBrokenAnnotationFromDimension(broken, picture))) return false;
  // The matrix leaves size and direction alone, so this is a pure shift by one row of the grid. It
  // takes the picture from row 2 to the free cell in row 3.
  const QORMathTransformation2D below48(QORMath2x2Matrix({1, 0}, {0, 1}), {0, -48});
  QORIMove2D_var(picture)->Move(below48);
  return true;
}

}  // namespace

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/dimension_samples.svg";
  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Samples")->GetCurrentSheet();
  QORIDftSheetFormat_var(sheet)->SetFormat("A4 ISO");
  QORIDftSheetFormat_var(sheet)->SetFormatOrientation(SheetLandscape);
  // The standard is in place before the view and its dimensions are made.
  if (FAILED(ImportStandard(sheet, "examples/data/workshop.QORDrwStandard", "ISO"))) return 1;
  const QORIView_var view = QORDrawingServices::NewView(sheet, ViewSketched, "Front view");
  if (!MeasureEachKind(view) || !ShowWhatTheyCan(view)) return 1;
  if (FAILED(QORUpdateContainer(QORISpecObject_var(sheet)->GetFeatContainer()))) return 1;
  return WriteSheetPicture(sheet, path) ? 0 : 1;
}
