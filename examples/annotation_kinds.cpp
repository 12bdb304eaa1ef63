// Puts one annotation of each kind on a sheet, and writes the sheet as an SVG picture.
#include <cstdio>
#include <initializer_list>

#include "examples/picture/sheet_picture.h"
#include "host/drawing/annotation_parts.h"
#include "host/drawing/view.h"
#include "host/features/feature_types.h"
#include "host/knowledge/parameter.h"
#include "host/sketch/elements.h"
#include "interfaces/kinds.h"
#include "library/QORAnnFactory.m/PublicInterfaces/QORTextFactory.h"

namespace {

class Sheet {
 public:
  // An annotation at its place, with a piece for each text.
  QORISpecObject_var Add(const char* type, QORMathPoint2D place, std::initializer_list<const char*> texts) {
    const QORISpecObject_var annotation = QORFeatureCatalog::Create(type, container_);
    view_->AddElement(annotation);
    const QORIDrwTextStyle_var style = QORTextFactory::CreateTextStyle(container_);
    const double height = 5, width = 4;
    style->SetCharParameters(height, width, 0, 0, 0);
    QORIDrwAnnotationComponent_var(annotation)->SetGlobalTextStyle(style);
    for (const char* text : texts) {
      const QORIDrwSubText_var piece = QORTextFactory::CreateSubText(container_);
      piece->SetText(text);
      annotation->GetAttribute("SubtextList")->SetSpecObject(piece);
    }
    QORIDrwAnnotation_var(annotation)->InitPosition(place.x, place.y, 0);
    return annotation;
  }
  void AddLeader(const QORISpecObject_var& annotation, QORMathPoint2D end, const QORBaseUnknown_var& element,
                 QORSymbolType symbol = SymFilledArrow) {
    const QORIDrwLeader_var leader = QORTextFactory::CreateLeader(container_);
    leader->SetPoint(0, end.x, end.y);
    leader->SetSymbol(symbol);
    if (element) leader->SetPointedElement(element);
    QORIDrwEltWithLeader_var(annotation)->AddLeader(leader);
  }
  QORISpecObject_var DrawLine(QORMathPoint2D start, QORMathPoint2D end) {
    return QORI2DWFFactory_var(view_)->CreateLine(&start.x, &end.x);
  }
  bool Write(const char* path) { return SUCCEEDED(QORUpdateContainer(container_)) && WriteSheetPicture(sheet_, path); }
  const QORIContainer_var& GetContainer() const { return container_; }

 private:
  QORISheet_var sheet_ = [] {
    const QORISheet_var sheet = QORDrawingServices::NewDrawing("Kinds")->GetCurrentSheet();
    QORIDftSheetFormat_var(sheet)->SetFormat("A4 ISO");
    QORIDftSheetFormat_var(sheet)->SetFormatOrientation(SheetPortrait);
    return sheet;
  }();
  QORIView_var view_ = QORDrawingServices::NewView(sheet_, ViewSketched, "Front view");
  QORIContainer_var container_ = QORISpecObject_var(sheet_)->GetFeatContainer();
};

void AddTextsInFrames(Sheet& sheet) {
  double y = 270;
  for (const QORDrwFrameType type : {FrameNone, FrameRectangle, FrameSquare, FrameCircle, FrameScoredCircle,
                                     FrameDiamond, FrameTriangle, FrameRightFlag, FrameOblong}) {
    const QORISpecObject_var text = sheet.Add("DrwSimpleText", {20, y}, {"Drill", "\u2300 8"});
    const QORIDrwAnnFrame_var frame = QORTextFactory::CreateFrame(sheet.GetContainer());
    frame->SetFrameType(type);
    QORIDrwSimpleText_var(text)->SetGlobalFrame(frame);
    QORIDrwSimpleText_var(text)->SetAnchor(0, 1);
    y -= 30;
  }
}

void AddSymbols(Sheet& sheet) {
  const QORISpecObject_var edge = sheet.DrawLine({100, 130}, {190, 130});
  const QORISpecObject_var side = sheet.DrawLine({100, 130}, {100, 60});

  const QORISpecObject_var note = sheet.Add("DrwSimpleText", {145, 80}, {"Deburr", "all edges"});
  sheet.AddLeader(note, {180, 130}, edge);
  const QORISpecObject_var balloon = sheet.Add("DrwBalloon", {180, 265}, {"12"});
  sheet.AddLeader(balloon, {188, 130}, edge);
  const QORISpecObject_var datum = sheet.Add("DrwDatumFeature", {80, 95}, {"A"});
  QORIDrwSimpleText_var(datum)->SetAnchor(2, 1);
  sheet.AddLeader(datum, {100, 95}, side, SymFilledTriangle);
  const QORISpecObject_var target = sheet.Add("DrwDatumTarget", {120, 100}, {"10", "A1"});
  QORIDrwDatumTarget_var(target)->SetDiameterFlag(1);
  sheet.AddLeader(target, {100, 75}, side);

  const QORISpecObject_var frame = sheet.Add("DrwGDT", {110, 220}, {});
  const QORIDrwGDT_var tolerance = frame;
  enum { Position = 10, Parallelism = 9, Cylindrical = 1, MaximumMaterial = 1 };
  tolerance->SetToleranceType(1, Position);
  tolerance->SetTolerance(1, Cylindrical, "0.1", MaximumMaterial);
  tolerance->AddDatumReference(1, "A", 0);
  tolerance->AddDatumReference(1, "B", MaximumMaterial);
  tolerance->SetToleranceType(2, Parallelism);
  tolerance->SetTolerance(2, 0, "0.05", 0);
  sheet.AddLeader(frame, {102, 130}, edge);

  double x = 115;
  for (const int type : {1, 2, 3}) {
    const QORISpecObject_var symbol = sheet.Add("DrwRough", {x, 130}, {"1.6", "", "", "", "", ""});
    const QORIDrwRough_var roughness = symbol;
    roughness->SetRoughType(type);
    roughness->SetRoughMode(type);
    x += 27;
  }

  const QORISpecObject_var coordinates = sheet.Add("DrwCoordDimension", {120, 50}, {"", ""});
  const QORINzkParmFactory_var parameters = sheet.GetContainer();
  for (const char* name : {"LitDimensionedX", "LitDimensionedY"})
    coordinates->GetAttribute(name)->SetSpecObject(parameters->CreateLength(name, 0));
  sheet.AddLeader(coordinates, {100, 60}, nullptr);
}

}  // namespace

int main(int argc, char** argv) {
  const char* path = argc > 1 ? argv[1] : "build/annotation_kinds.svg";
  Sheet sheet;
  AddTextsInFrames(sheet);
  AddSymbols(sheet);
  if (!sheet.Write(path)) {
    std::fprintf(stderr, "%s can't be written\n", path);
    return 1;
  }
  std::printf("The sheet is drawn in %s\n", path);
  return 0;
}
