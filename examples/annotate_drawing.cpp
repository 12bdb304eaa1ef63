// Puts a note on a line of a drawing, and shows that it stays true to that line through changes, undo and a copy into
// another drawing.
#include <cstdio>

#include "host/drawing/drawing.h"
#include "host/drawing/view.h"
#include "host/features/copy_paste.h"
#include "host/features/feature_types.h"
#include "host/features/undo.h"
#include "host/sketch/elements.h"
#include "interfaces/annotation.h"

namespace {

void Print(const char* what, const QORIDrwAnnotation_var& note) {
  double x, y;
  note->GetPosition(x, y);
  std::printf("%-28s (%5.1f, %5.1f) at %5.1f degrees\n", what, x, y, note->GetOrientation());
}

QORIView_var NewFrontView(const char* drawingName) {
  const QORIDrawing_var drawing = QORDrawingServices::NewDrawing(drawingName);
  return QORDrawingServices::NewView(drawing->GetCurrentSheet(), ViewSketched, "Front view");
}

}  // namespace

int main() {
  const QORIView_var view = NewFrontView("Bracket");
  const double start[] = {0, 0}, end[] = {40, 0}, newEnd[] = {0, 40};
  const QORISpecObject_var line = QORI2DWFFactory_var(view)->CreateLine(start, end);

  const QORISpecObject_var feature =
      QORFeatureCatalog::Create("DrwSimpleText", QORISpecObject_var(view)->GetFeatContainer());
  view->AddElement(feature);
  const QORIDrwAnnotation_var note = feature;
  note->InitPosition(10, 3, 0);
  note->SetAssociativePosition(line, 0.0, 1, AssDefaultBehavior, AssNearestPoint);
  note->SetAssociativeOrientation(line, AssNearestPoint);
  feature->Update(nullptr);
  Print("A note, 3 mm from its line", note);

  QORUndoManager::Begin();
  QORSketchServices::SetLine(line, start, newEnd);
  feature->Update(nullptr);
  QORUndoManager::Commit();
  Print("The line is turned", note);
  QORUndoManager::Undo();
  Print("Undone", note);

  QORClipboard::Copy({feature});
  const QORListValQORBaseUnknown_var copies = QORClipboard::Paste(NewFrontView("Copy"));
  if (copies.Size() == 0) return 1;
  Print("A copy in another drawing", copies[1]);
  return 0;
}
