// What leaders, associative parts and 2D elements point at, and where they, constraints, pictures, welding symbols,
// views and sheets go when they are pasted.
#include "host/drawing/toolboxes.h"
#include "host/drawing/visualization.h"
#include "host/features/fields.h"
#include "host/runtime/error.h"
#include "interfaces/annotation.h"
#include "interfaces/connector.h"

class QORElementOfDrawing : public QORImplements<QORIDrwElement> {
 public:
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var&) override { return S_OK; }
  HRESULT SetPointedElements(QORListValQORBaseUnknown_var&, QORListValQORBaseUnknown_var&) override {
    return E_NOTIMPL;
  }

 protected:
  [[noreturn]] static void RefuseOutsideViews() {
    QORError::Throw(new QORError("This can be pasted into a view only."), __FILE__, __LINE__);
  }
};

class QORSketchedElement : public QORElementOfDrawing {
  QOR_CLASS(QORSketchedElement, QORBaseUnknown, QORCodeExtension, "SketchElement", "DrwAxisLine", "DrwCenterLine",
            "ConstraintDRW", "ConstraintDYS", "ConstraintHYB")
 public:
  // A constraint may be there already: its dimension takes it along.
  void AdjustForPaste(QORISpecObject_var& target) override {
    const QORISpecObject_var element = GetImpl();
    if (element->GetFather()) return;
    const QORIDescendants_var view = QORDftModelToolbox::FindView(target);
    if (!view || FAILED(view->Append(element))) RefuseOutsideViews();
  }
};
QOR_TIE(QORSketchedElement, QORIDrwElement)

// What stands in a view beside its annotations, without being tied to anything.
class QORPastedSymbol : public QORElementOfDrawing {
  QOR_CLASS(QORPastedSymbol, QORBaseUnknown, QORCodeExtension, "AnnRasterImageStream", "AnnVectorImageStream",
            "DrwWelding", "DrwTable", "DrwArrow", "DrwPicture", "DrwAreaFill", "DrwOleSite", "DrwDitto")
 public:
  void AdjustForPaste(QORISpecObject_var& target) override {
    const QORIView_var view = QORDftModelToolbox::FindView(target);
    if (!view || FAILED(view->AddElement(GetImpl()))) RefuseOutsideViews();
    QORDoVisuConnections(GetImpl());
  }
};
QOR_TIE(QORPastedSymbol, QORIDrwElement)

namespace {

// What it shows came with it, so nobody adjusts that.
void ConnectPastedView(const QORIView_var& view) {
  const QORIDrwAnnotationHolder_var holder = view->GetAnnotationHolder();
  QORListValQORBaseUnknown_var annotations;
  if (holder) holder->ListMembers("QORIDrwSubscriber", annotations);
  for (const QORIDrwSubscriber_var annotation : annotations) {
    QORDoVisuConnections(annotation);
    annotation->DoConnection();
  }
  QORDoVisuConnections(view);
}

}  // namespace

class QORPastedView : public QORElementOfDrawing {
  QOR_CLASS(QORPastedView, QORBaseUnknown, QORCodeExtension, "View", "ViewZph", "DrwDetail")
 public:
  // Onto the sheet, or the one that the target stands on.
  void AdjustForPaste(QORISpecObject_var& target) override {
    QORISheet_var sheet = target;
    if (const QORIDrawing_var drawing = target) sheet = drawing->GetCurrentSheet();
    const QORIView_var view = sheet ? QORIView_var() : QORDftModelToolbox::FindView(target);
    if (view) sheet = view->GetSheet();
    if (!sheet || FAILED(QORFields(sheet).Append("_FtrList", GetImpl())))
      QORError::Throw(new QORError("A view can be pasted onto a sheet only."), __FILE__, __LINE__);
    sheet->SetCurrentView(GetImpl());
    ConnectPastedView(GetImpl());
  }
};
QOR_TIE(QORPastedView, QORIDrwElement)

class QORPastedSheet : public QORElementOfDrawing {
  QOR_CLASS(QORPastedSheet, QORBaseUnknown, QORCodeExtension, "Sheet", "SheetZph")
 public:
  // Into the drawing that the target belongs to.
  void AdjustForPaste(QORISpecObject_var& target) override {
    const QORIDrawing_var drawing = QORDftModelToolbox::FindDrawing(target);
    if (FAILED(QORFields(drawing).Append("_FtrList", GetImpl())))
      QORError::Throw(new QORError("A sheet can be pasted into a drawing only."), __FILE__, __LINE__);
    QORFields(drawing).SetObject("CurrentSheet", GetImpl());
    QORDoVisuConnections(GetImpl());
    for (const QORIView_var view : QORFields(this).GetObjects("_FtrList"))
      if (view) ConnectPastedView(view);
  }
};
QOR_TIE(QORPastedSheet, QORIDrwElement)

// They tell of what their own view shows, so they come with it, never alone.
class QORPartOfView : public QORElementOfDrawing {
  QOR_CLASS(QORPartOfView, QORBaseUnknown, QORCodeExtension, "DrwThread", "DrwProjectionCallout", "DrwSectionCallout",
            "DrwDetailCallout")
 public:
  void AdjustForPaste(QORISpecObject_var&) override {
    QORError::Throw(new QORError("This can't be pasted without its view."), __FILE__, __LINE__);
  }
};
QOR_TIE(QORPartOfView, QORIDrwElement)

// Leaders and associative parts come with their annotation, never alone.
class QORPartOfAnnotation : public QORElementOfDrawing {
 public:
  void AdjustForPaste(QORISpecObject_var&) override {
    QORError::Throw(new QORError("A leader can't be pasted without its annotation."), __FILE__, __LINE__);
  }
};

class QORAssociativePartElement : public QORPartOfAnnotation {
  QOR_CLASS(QORAssociativePartElement, QORBaseUnknown, QORCodeExtension, "DrwAssociativePosition",
            "DrwAssociativeOrientation")
 public:
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var& connectors, QORListValQORBaseUnknown_var& others) override {
    for (const char* link : {"Reference", "Second"}) {
      const QORBaseUnknown_var element = QORFields(this).GetObject(link);
      if (!element || QORIView_var(element)) continue;  // a view is not copied along with its annotations
      (QORIDrwConnector_var(element) ? connectors : others).Append(element);
    }
    return S_OK;
  }
};
QOR_TIE(QORAssociativePartElement, QORIDrwElement)

class QORLeaderElement : public QORPartOfAnnotation {
  QOR_CLASS(QORLeaderElement, QORBaseUnknown, QORCodeExtension, "DrwLeader")
 public:
  HRESULT GetPointedElements(QORListValQORBaseUnknown_var& connectors, QORListValQORBaseUnknown_var& others) override {
    for (const char* part : {"PointAssoc", "OrientAssoc"})
      if (const QORIDrwElement_var element = QORFields(this).GetObject(part))
        element->GetPointedElements(connectors, others);
    return S_OK;
  }
};
QOR_TIE(QORLeaderElement, QORIDrwElement)
