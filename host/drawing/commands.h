// What the host does to several objects of a drawing together. Each object is asked for what it answers to; one that
// has no answer is passed over. All of them have their turn: the first failure is the result.
#pragma once

#include "host/drawing/drawing.h"
#include "host/math/math2d.h"

class QORIDrwDimSystem;
using QORIDrwDimSystem_var = QORVar<QORIDrwDimSystem>;
class QORIZphPDFExportContext;
using QORIZphPDFExportContext_var = QORVar<QORIZphPDFExportContext>;

struct QORDrawingCommands {
  // S_FALSE: one of them can't be moved, and stays.
  static HRESULT Move(const QORListValQORBaseUnknown_var& objects, const QORMathTransformation2D& transformation);
  // The move that follows a view which is exploded or scaled.
  static HRESULT MoveWithView(const QORListValQORBaseUnknown_var& objects,
                              const QORMathTransformation2D& transformation);

  // A copy, in the given view, of an annotation that the view has shown by reference only. Null when it can't be made.
  static QORISpecObject_var MakeLocal(const QORISpecObject_var& annotation, const QORIView_var& view,
                                      const QORMathPoint2D& position);

  // Copies objects into the drawing that is exported, where each copy puts its links right. Appends the copies of the
  // objects, which have no father there yet.
  enum ExportKind { ForPDF, ForGlobalCopy, ForTolerancing };
  static HRESULT Export(const QORListValQORBaseUnknown_var& objects, const QORIContainer_var& target, ExportKind kind,
                        const QORIZphPDFExportContext_var& context,  // for PDF only
                        QORListValQORBaseUnknown_var& copies);

  // To be called when a drawing of an older version is opened.
  static HRESULT Upgrade(const QORIDrawing_var& drawing);

  // Dimensions join a system, which is then laid out once.
  static HRESULT Join(const QORIDrwDimSystem_var& system, const QORListValQORBaseUnknown_var& members);
};
