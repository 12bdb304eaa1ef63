// Puts a note on a line of a drawing, and shows that it stays true to that line through changes, undo and a copy into
// another drawing. Then the same for an edge of a part, which the note reaches through a connector.
#include <cstdio>

#include "host/drawing/drawing.h"
#include "host/drawing/elements_2d.h"
#include "host/drawing/view.h"
#include "host/features/copy_paste.h"
#include "host/features/feature_types.h"
#include "host/features/undo.h"
#include "host/part/part.h"
#include "host/part/product.h"
#include "interfaces/annotation.h"
#include "library/LightConnector.m/PublicInterfaces/QORDrwConnectorFactory.h"

namespace {

// Ties a text to geometry and prints its place and angle after every change. In main the text
// holds to a sketched line. In FollowAnEdge it holds to the rim of a hole, which the drawing
// reaches through a connector. The placement printed is the one that the last Update, Undo or
// Paste left behind, so each change of geometry is followed by an Update of the text before Print.
void Print(const char* what, const QORIDrwAnnotation_var& note) {
  double x, y;
  note->GetPosition(x, y);
  std::printf("%-28s (%5.1f, %5.1f) at %5.1f degrees\n", what, x, y, note->GetOrientation());
}

QORIView_var NewFrontView(const char* drawingName) {
  const QORIDrawing_var drawing = QORDrawingServices::NewDrawing(drawingName);
  return QORDrawingServices::NewView(drawing->GetCurrentSheet(), ViewSketched, "Front view");
}

// The text is created in the container of its view, added to that view, and only then given its
// first position, in coordinates of the view.
QORISpecObject_var NewNote(const QORIView_var& view, double x, double y) {
  const QORISpecObject_var feature =
      QORFeatureCatalog::Create("DrwSimpleText", QORISpecObject_var(view)->GetFeatContainer());
  view->AddElement(feature);
  QORIDrwAnnotation_var(feature)->InitPosition(x, y, 0);
  return feature;
}

// Returns the first listed edge whose curve converts to a circle, so the order of ListEdges
// decides between several. Null if the body has none.
QORCell_var FindCircle(const QORBody_var& body) {
  for (const QOREdge_var edge : body->ListEdges())
    if (QORCircle_var(edge->GetCurve())) return edge;
  return nullptr;
}

int FollowAnEdge() {
  QORDocument* part = QORPartBuilder::CreatePart("Plate");
  const QORISpecObject_var tool = QORPartBuilder::GetTool(part);
  QORPartBuilder::AddPad(tool, QORMathPlane(), {0, 0, 1, 100, 0, 1, 100, 60, 1, 0, 60}, 10);
  // The hole starts on the upper face, at z = 10, and goes down 10, which is right through the
  // pad.
  const QORISpecObject_var hole = QORPartBuilder::AddHole(tool, {30, 30, 10}, {0, 0, -1}, 20, 10);
  const QORIProduct_var product = QORPartBuilder::GetRoot(part);
  const QORIDrawing_var drawing = QORDrawingServices::NewDrawing("Plate");
  const QORIView_var view =
      QORDrawingServices::NewGeneratedView(drawing->GetCurrentSheet(), ViewPrimary, product, QORMathPlane());

  const QORBody_var body = QORIGeometricalElement_var(tool)->GetBody();
  const QORIConnector_var connector = QORDrwConnectorFactory::CreateDrwConnector(
      QORISpecObject_var(view)->GetFeatContainer(), product, FindCircle(body), body, view);
  // The rim reaches x = 30 + 20 / 2 = 40, so x = 43 leaves 3. With the diameter at 30 the rim
  // reaches 45.
  const QORISpecObject_var feature = NewNote(view, 43, 30);
  const QORIDrwAnnotation_var note = feature;
  if (FAILED(note->SetAssociativePosition(connector, 0.0, 1, AssDefaultBehavior, AssNearestPoint))) return 1;
  feature->Update(nullptr);
  Print("A note, 3 mm from a hole", note);
  hole->GetAttribute("Diameter")->SetDouble(30);
  feature->Update(nullptr);
  Print("The hole is wider", note);
  return 0;
}

}  // namespace

int main() {
  const QORIView_var view = NewFrontView("Bracket");
  const double start[] = {0, 0}, end[] = {40, 0}, newEnd[] = {0, 40};
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(start, end);

  const QORISpecObject_var feature = NewNote(view, 10, 3);
  const QORIDrwAnnotation_var note = feature;
  note->SetAssociativePosition(line, 0.0, 1, AssDefaultBehavior, AssNearestPoint);
  note->SetAssociativeOrientation(line, AssNearestPoint);
  feature->Update(nullptr);
  Print("A note, 3 mm from its line", note);

  // The turned line and the text's Update lie in the same step, so a single Undo takes both back,
  // and the text is printed afterwards without another Update.
  QORUndoManager::Begin();
  QORSketchServices::SetLine(line, start, newEnd);
  feature->Update(nullptr);
  QORUndoManager::Commit();
  Print("The line is turned", note);
  QORUndoManager::Undo();
  Print("Undone", note);

  QORClipboard::Copy({feature});
  const QORListValQORBaseUnknown_var copies = QORClipboard::Paste(NewFrontView("Copy"));
  // The list counts from 1, so copies[1] is the first copy and needs a size of at least one.
  if (copies.Size() == 0) return 1;
  Print("A copy in another drawing", copies[1]);
  return FollowAnEdge();
}
