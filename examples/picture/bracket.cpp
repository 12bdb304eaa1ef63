/*
 * Draws an outline of four lines with two circles in a sketched view, and dimensions them through
 * selections that say which element was picked and where. The constructor does all the drawing and
 * measuring, and the dimensions are kept with their names. MoveUpperEdge then changes the lines
 * and updates the drawing, after which Print shows the values as they are now.
 */
#include "examples/picture/bracket.h"

#include <cstdio>
#include <memory>

#include "host/drawing/elements_2d.h"
#include "library/QORAnnDimension.m/PublicInterfaces/QORDrwDimFactory.h"

// view_ is declared first and so is ready when Line draws the edges in it.
Bracket::Bracket(const QORISheet_var& sheet)
    : view_(QORDrawingServices::NewView(sheet, ViewSketched, "Front view")),
      bottom_(Line({70, 60}, {220, 60})),
      left_(Line({70, 60}, {70, 140})),
      top_(Line({70, 140}, {170, 140})),
      slope_(Line({170, 140}, {220, 60})) {
  QORIDftSheetFormat_var(sheet)->SetFormat("A4 ISO");
  QORIDftSheetFormat_var(sheet)->SetFormatOrientation(SheetLandscape);
  const QORISpecObject_var bore = Circle({105, 100}, 18), hole = Circle({160, 90}, 8);
  Measure("Width", DrwDimLength, {{bottom_, {100, 60}}}, {145, 35});
  Measure("Height", DrwDimDistance, {{bottom_, {75, 60}}, {top_, {75, 140}}}, {45, 100});
  // Both picks lie on their lines, left of the corner at (220, 60), on the sides of the angle
  // inside the bracket: about 58 degrees.
  Measure("Slope", DrwDimAngle, {{slope_, {200, 92}}, {bottom_, {190, 60}}}, {195, 75});
  Measure("Between the holes", DrwDimDistance, {{bore, {105, 118}, AnnPickAxis}, {hole, {160, 98}, AnnPickAxis}},
          {130, 165});
  Measure("Bore", DrwDimDiameter, {{bore, {118, 113}}}, {130, 125});
  Measure("Hole", DrwDimRadius, {{hole, {168, 90}}}, {185, 112});
}

QORISpecObject_var Bracket::Line(QORMathPoint2D start, QORMathPoint2D end) const {
  return QORI2DWFFactory_var(view_)->CreateLine(&start.x, &end.x);
}
QORISpecObject_var Bracket::Circle(QORMathPoint2D centre, double radius) const {
  return QORI2DWFFactory_var(view_)->CreateCircle(&centre.x, radius);
}

void Bracket::Measure(const char* name, QORDrwDimType kind, const std::vector<Pick>& picks, QORMathPoint2D place) {
  // The list of selections holds bare pointers, so owner keeps the objects alive until the
  // dimension is made.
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

// height is a coordinate and not a length: the lower edge lies at 60, so 160 makes the bracket 100
// high. All three lines are set, so that their ends still meet.
HRESULT Bracket::MoveUpperEdge(double height) const {
  const auto move = [](const QORISpecObject_var& line, QORMathPoint2D start, QORMathPoint2D end) {
    QORSketchServices::SetLine(line, &start.x, &end.x);
  };
  move(left_, {70, 60}, {70, height});
  move(top_, {70, height}, {170, height});
  move(slope_, {170, height}, {220, 60});
  return QORUpdateContainer(bottom_->GetFeatContainer());
}

// Stops at the first dimension that is missing; those before it are already printed. Angles are
// held in radians.
bool Bracket::Print() const {
  for (const auto& [name, dimension] : dimensions_) {
    if (!dimension) return false;
    const double value = dimension->GetValue()->GetValue();
    const bool isAngle = dimension->GetDimensionType() == DrwDimAngle;
    std::printf("  %-20s %6.2f %s\n", name, isAngle ? value * QORRadianToDegree : value, isAngle ? "degrees" : "mm");
  }
  return true;
}
