// Builds a plate with holes and shows it from the front and from the side, cut, and with a detail. Then a hole changes,
// and the views follow. The sheet is written as an SVG picture.
#include <cmath>
#include <cstdio>

#include "examples/picture/sheet_picture.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/generated.h"
#include "host/drawing/visualization.h"
#include "host/features/fields.h"
#include "host/part/part.h"
#include "host/part/product.h"

namespace {

// The plate lies in the XY plane, and the front view looks down on it.
constexpr double length = 120, width = 80, thickness = 15, corner = 12;
// In fromRight, minus Z points to the right, so the plate's upper face at z = 15 appears at x =
// -15, left of the lower one. fromBelow has Z upwards and serves for the section.
const QORMathPlane fromFront, fromRight{{0, 0, 0}, {0, 0, -1}, {0, 1, 0}}, fromBelow{{0, 0, 0}, {1, 0, 0}, {0, 0, 1}};

struct Plate {
  Plate() {
    // bend places the point halfway round each corner: 12 * (1 - 0.707) is about 3.51, so the
    // corner at the lower right runs from (108, 0) through (116.49, 3.51) to (120, 12).
    const double bend = corner * (1 - std::sqrt(0.5)), right = length - corner, top = width - corner;
    QORPartBuilder::AddPad(tool, QORMathPlane(), {corner, 0,      1, right,  0,      3, length - bend, bend,
                                                  length, corner, 1, length, top,    3, length - bend, width - bend,
                                                  right,  width,  1, corner, width,  3, bend,          width - bend,
                                                  0,      top,    1, 0,      corner, 3, bend,          bend,
                                                  corner, 0},
                           thickness);
    for (const double x : {corner, right})
      for (const double y : {corner, top}) AddHole(x, y, 9);
    // The middle hole must be added last, because GetBore takes the last one in the list.
    AddHole(length / 2, width / 2, 26);
    QORFields(GetBore()).SetReal("Counterbore", 5);
  }
  // Starts on the upper face and goes down by the thickness, so the hole ends exactly at the lower
  // face.
  void AddHole(double x, double y, double diameter) {
    holes.push_back(QORPartBuilder::AddHole(tool, {x, y, thickness}, {0, 0, -1}, diameter, thickness));
  }
  // Needs at least one hole in the list. The constructor calls it only after adding them.
  const QORISpecObject_var& GetBore() const { return holes.back(); }

  // Declared before tool, which is made from it. holes too exists before the constructor's body
  // fills it.
  QORDocument* document = QORPartBuilder::CreatePart("Plate");
  QORISpecObject_var tool = QORPartBuilder::GetTool(document);
  std::vector<QORISpecObject_var> holes;
};

void Place(const QORIView_var& view, double x, double y, double scale = 1) {
  const QORIDftViewMakeUp_var makeUp = view;
  makeUp->SetPosition(x, y);
  makeUp->SetScale(scale);
}

enum LineType { Dashed = 3, Chain = 4 };
constexpr int thinPen = 1;

// Takes the most general handle, since both lines drawn by hand and items generated from the part
// are given to it.
void SetLineType(const QORBaseUnknown_var& element, LineType type) {
  QORVisPropertiesValues values;
  values.SetLineType(type);
  values.SetWidth(thinPen);
  QORIVisProperties_var(element)->SetPropertiesAtt(values, VisAll, VisGeomWhole);
}

// The lines in this view that come from one hole. The list holds handles to the items themselves,
// so setting their look or reading them later acts on the view.
QORListValQORIDrawItem_var FindLines(const QORIView_var& view, const QORISpecObject_var& hole) {
  QORListValQORIDrawItem_var lines;
  QORIDrwResult_var(view)->GetHlrView()->GetItemsOfElement(hole, lines);
  return lines;
}

void DrawCentreLine(const QORIView_var& view, QORMathPoint2D start, QORMathPoint2D end) {
  SetLineType(QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x), Chain);
}

}  // namespace

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/plate.svg";
  // Being const protects the handles, not the features behind them: the bore is still changed
  // below.
  const Plate plate;
  const QORIProduct_var product = QORPartBuilder::GetRoot(plate.document);

  const QORISheet_var sheet = QORDrawingServices::NewDrawing("Plate")->GetCurrentSheet();
  QORIDftSheetFormat_var(sheet)->SetFormat("A3 ISO");
  const QORIView_var front = QORDrawingServices::NewGeneratedView(sheet, ViewPrimary, product, fromFront);
  const QORIView_var side = QORDrawingServices::NewGeneratedView(sheet, ViewProjection, product, fromRight);
  const QORIView_var section = QORDrawingServices::NewGeneratedView(sheet, ViewSection, product, fromBelow);
  const QORIView_var detail = QORDrawingServices::NewGeneratedView(sheet, ViewDetail, product, fromFront);
  Place(front, 50, 170);
  Place(side, 210, 170);
  Place(section, 50, 90);
  Place(detail, 65, 40, 2.5);

  // The section runs through the middle of the plate, the detail shows one corner.
  const double middle = width / 2, beyond = 8;
  // At y = 40 the cut passes through the middle hole at (60, 40) and misses the corner holes at y
  // = 12 and 68. It goes 8 beyond the plate on either side.
  const double cut[] = {-beyond, middle, length + beyond, middle};
  QORI2DWFFactory_var(QORDrawingServices::MakeSection(section))->CreateLine(cut, cut + 2);
  DrawCentreLine(front, {-beyond, middle}, {length + beyond, middle});
  DrawCentreLine(front, {length / 2, -beyond}, {length / 2, width + beyond});
  // Centre of the upper right hole and of the rounded corner alike, at (108, 68). The corner's arc
  // is 12 away, so a reach of 16 shows it whole.
  const QORMathPoint2D centre(length - corner, width - corner);
  constexpr double reach = 16;
  QORDrawingServices::MakeDetail(detail, {QORI2DWFFactory_var(front)->CreateCircle(&centre.x, reach)});
  QORI2DWFFactory_var(detail)->CreateCircle(&centre.x, reach);

  // From the side the holes are out of sight.
  for (const QORISpecObject_var& hole : plate.holes)
    for (const QORIDrawItem_var& line : FindLines(side, hole)) SetLineType(line, Dashed);

  // Another diameter: the same items show the new edges.
  const QORListValQORIDrawItem_var rims = FindLines(front, plate.GetBore());
  // The rims were collected before this change on purpose: the same handles are read again after
  // the update, to show that the items live on with new geometry.
  QORFields(plate.GetBore()).SetReal("Diameter", 30);
  if (FAILED(QORUpdateContainer(QORISpecObject_var(sheet)->GetFeatContainer()))) return 1;
  // Each item is asked for its circle. One that is none gives an empty handle and is passed over.
  // The new diameter of 30 appears as a radius of 15.
  for (const IDMCircle2D_var rim : rims) {
    double at[2], radius;
    if (rim && SUCCEEDED(rim->GetCircleData(at, &radius)))
      std::printf("%-22s radius %.2f\n", QORISpecObject_var(rim)->GetName().ConvertToChar(), radius);
  }
  return WriteSheetPicture(sheet, path) ? 0 : 1;
}
