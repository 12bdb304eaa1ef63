// Undo and redo bring back what a connector stores. What that leads to is found anew.
#include "host/features/undo.h"
#include "library/LightConnector.m/LocalInterfaces/QORDrwConnectorFeat.h"

class QORDrwConnectorCacheUndoVisitor : public QORRichUndoVisitor {
  QOR_CLASS(QORDrwConnectorCacheUndoVisitor, QORRichUndoVisitor, QORImplementation)
 public:
  using QORRichUndoVisitor::QORRichUndoVisitor;
  // The result of the connector's update becomes the result of the visit. An object without the
  // connector extension gives E_UNEXPECTED and not a silent success.
  HRESULT VisitSynthesis() override {
    const QORBaseUnknown_var object = GetAppUndo();
    QORDrwConnectorFeat* connector = QORDrwConnectorFeat::Of(object);
    return connector ? connector->InternalDataUpdate() : E_UNEXPECTED;
  }
};

class QORDrwConnectorCacheAppUndo : public QORRichAppUndoExt {
  QOR_CLASS(QORDrwConnectorCacheAppUndo, QORRichAppUndoExt, QORDataExtension, "DrwConnector")
 public:
  QORRichUndoVisitor* CreateVisitor(QORTransSynthesis* synthesis, int mode) override {
    // Each call makes a new visitor for the object that this extension sits on. Nothing here
    // deletes it, so that is left to the receiving side.
    return new QORDrwConnectorCacheUndoVisitor(synthesis, GetImpl(), mode);
  }
};
QOR_TIE(QORDrwConnectorCacheAppUndo, QORIDftCacheCompAppUndo)
