// Puts one annotation of each kind on a sheet, and writes the sheet as an SVG picture.
#include "examples/picture/sheet_picture.h"
#include "host/drawing/annotation_parts.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/pictures.h"
#include "host/drawing/view.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORAnnLeaderFactory.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORDrwGeneralTextFactory.h"
#include "library/QORAnnImageStream.m/PublicInterfaces/QORAnnImageStreamFactory.h"

namespace {

// A part to point at, on a sheet of its own.
struct Scene {
  // The members build on each other in the order of their declaration: the view needs the sheet,
  // and both lines need the view. Moving one of them up would make it use a handle that isn't set
  // yet.
  QORISheet_var sheet = [] {
    const QORISheet_var sheet = QORDrawingServices::NewDrawing("Kinds")->GetCurrentSheet();
    QORIDftSheetFormat_var(sheet)->SetFormat("A4 ISO");
    QORIDftSheetFormat_var(sheet)->SetFormatOrientation(SheetPortrait);
    return sheet;
  }();
  QORIView_var view = QORDrawingServices::NewView(sheet, ViewSketched, "Front view");
  // The two lines share the corner (100, 130). The first runs right from there to x = 190, the
  // second down to y = 60. The symbols below take their points from these ranges.
  QORISpecObject_var edge = DrawLine({100, 130}, {190, 130}), side = DrawLine({100, 130}, {100, 60});

  QORISpecObject_var DrawLine(QORMathPoint2D start, QORMathPoint2D end) const {
    // The factory takes each point as an array of two numbers, so y has to follow x directly in
    // memory.
    return QORI2DWFFactory_var(view)->CreateLine(&start.x, &end.x);
  }
};

void AddTextsInFrames(const Scene& scene) {
  QORUnicodeString lines[] = {"Drill", "\u2300 8"};
  QORDrwSimpleTextFactory factory(scene.view);
  constexpr double height = 5;
  double y = 270;
  // Nine frames at steps of 30 go from y = 270 down to 270 - 8 * 30 = 30. Another frame type would
  // land at y = 0.
  for (const QORDrwFrameType frame : {FrameNone, FrameRectangle, FrameSquare, FrameCircle, FrameScoredCircle,
                                      FrameDiamond, FrameTriangle, FrameRightFlag, FrameOblong}) {
    const QORIDrwTextProperties_var text = factory.CreateFeatText(20, y, JustifyLeft, height, 2, lines, nullptr);
    text->SetFrameType(frame);
    text->SetAnchorPoint(AnchorMiddleLeft);
    y -= 30;
  }
}

// Ties the leader of an annotation to what it ends on.
void PointAt(const QORIDrwEltWithLeader_var& annotation, const QORBaseUnknown_var& element, QORSymbolType symbol) {
  // Works on the first leader, so the annotation must already have one.
  const QORIDrwLeader_var leader = annotation->GetLeader(1);
  leader->SetSymbol(symbol);
  leader->SetPointedElement(element);
}

void AddSymbols(const Scene& scene) {
  QORUnicodeString number = "12", datumName = "A", size = "10", targetName = "A1";
  // The first pair of numbers is a point of the geometry, here (189, 130) just inside the right
  // end of the edge. The second pair places the balloon above it. The datum feature and the datum
  // target follow the same pattern on the side, at x = 100.
  PointAt(QORDrwBalloonFactory(scene.view).CreateBalloon(189, 130, 189, 200, number), scene.edge, SymFilledArrow);
  PointAt(QORDrwDatumFeatureFactory(scene.view).CreateDatumFeature(100, 95, 70, 98.5, datumName), scene.side,
          SymFilledTriangle);
  PointAt(QORDrwDatumTargetFactory(scene.view).CreateDatumTarget(100, 75, 120, 105, size, targetName, 1), scene.side,
          SymFilledArrow);

  const QORIDrwGDT_var tolerance = QORDrwGDTFactory(scene.view).CreateGDT(110, 130);
  enum { Parallelism = 9, Position = 10, Cylindrical = 1, MaximumMaterial = 1 };
  // The first number in these calls is the row of the frame. Row 1 gets a tolerance of 0.1 and the
  // datums A and B. Row 2 gets 0.05 and no datum.
  tolerance->SetToleranceType(1, Position);
  tolerance->SetTolerance(1, Cylindrical, "0.1", MaximumMaterial);
  tolerance->AddDatumReference(1, "A", 0);
  tolerance->AddDatumReference(1, "B", MaximumMaterial);
  tolerance->SetToleranceType(2, Parallelism);
  tolerance->SetTolerance(2, 0, "0.05", 0);
  tolerance->SetPosition(62, 190);
  PointAt(tolerance, scene.edge, SymFilledArrow);

  // A note has no leader of its own.
  constexpr double height = 3.5;
  QORUnicodeString words = "Deburr";
  const QORIDrwEltWithLeader_var note =
      QORDrwSimpleTextFactory(scene.view).CreateFeatText(115, 122, JustifyLeft, height, 1, &words, nullptr);
  constexpr int nearest = 0;
  const QORIContainer_var drawing = QORISpecObject_var(scene.sheet)->GetFeatContainer();
  // This has to come before PointAt, which asks for leader 1. The leader ends at (100, 124), a
  // point of the side it is then tied to.
  note->AddLeader(QORAnnLeaderFactory::CreateLeader(drawing, nearest, 100, 124, SymFilledArrow));
  PointAt(note, scene.side, SymFilledArrow);

  const QORUnicodeString texts[] = {"", "1.6", "", "", "", ""};  // a single value stands on the short arm
  // The type also sets the place: types 1, 2 and 3 stand at x = 120, 145 and 170, all on the edge
  // at y = 130.
  for (const int type : {1, 2, 3})                               // basic, machined, not machined
    QORDrwRoughnessFactory(scene.view).CreateDrwRoughness(95 + 25 * type, 130, height, texts, type, 1, type);

  // The measured point is the lower end of the side, and its coordinates are written to the lower
  // right of it.
  double corner[] = {100, 60}, place[] = {120, 50};
  QORIDrwCoordDimension_var coordinates;
  QORDrwCoordDimensionFactory(scene.view).CreateDrwCoordDimension(corner, scene.side, place, coordinates, 0);
}

// Pictures start at the origin of their view. Whoever wants one elsewhere draws its lines there, or gives it a view of
// its own.
void AddPictures(const Scene& scene) {
  const unsigned char red[] = {200, 30, 30}, white[] = {255, 255, 255};
  std::vector<unsigned char> pixels;
  constexpr int columns = 8, rows = 4;
  for (int i = 0; i < columns * rows; ++i) {
    // Column plus row decides the colour, odd for red and even for white. Pixel 8 is column 0 of
    // row 1, which is red, and pixel 9 beside it is white. Each pixel adds three bytes, 96 in all.
    const auto& colour = (i / columns + i % columns) % 2 ? red : white;
    pixels.insert(pixels.end(), std::begin(colour), std::end(colour));
  }
  constexpr float pixelSize = 2;
  // With 8 by 4 pixels of size 2 the picture covers 16 by 8.
  const auto chequers = QORPixelImage_var::Adopt(new QORPixelImage(columns, rows, pixels.data(), pixelSize, pixelSize));
  const auto house = QORVectorImage_var::Adopt(new QORVectorImage);
  const float outline[] = {170, 20, 190, 20, 190, 32, 180, 40, 170, 32, 170, 20};
  // Twelve numbers make six points. The last repeats the first, which closes the outline.
  house->AddPolyline(std::size(outline) / 2, outline, 0x2040c0);

  const QORIContainer_var drawing = QORISpecObject_var(scene.sheet)->GetFeatContainer();
  QORBaseUnknown_var raster, vector;
  QORAnnRasterImageStreamFactory(drawing).CreateRasterImage(chequers, raster);
  QORAnnVectorImageStreamFactory(drawing).CreateVectorImage(house, vector);
  // The outline already has its coordinates in this view, so it is added as it is. The chequers
  // have none, and get a view of their own whose position puts them at (172, 45).
  scene.view->AddElement(vector);
  const QORIView_var place = QORDrawingServices::NewView(scene.sheet, ViewSketched, u"Chequers");
  QORIDftViewMakeUp_var(place)->SetPosition(172, 45);
  place->AddElement(raster);
}

}  // namespace

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/annotation_kinds.svg";
  const Scene scene;
  AddTextsInFrames(scene);
  AddSymbols(scene);
  AddPictures(scene);
  // Runs once everything is on the sheet, and before the picture is written.
  if (FAILED(QORUpdateContainer(QORISpecObject_var(scene.sheet)->GetFeatContainer()))) return 1;
  return WriteSheetPicture(scene.sheet, path) ? 0 : 1;
}
