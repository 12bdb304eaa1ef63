// Connectors: what ties annotations and dimensions to the geometry of a part.
#pragma once

#include "interfaces/types.h"

QOR_INTERFACE(QORIConnector)
class QORIConnector : public QORInterface<QORIConnector> {
 public:
  virtual QORMathTransformation* GiveContext() = 0;  // from the product into the view: new, or null when there is none
  // All, whatever the arguments.
  virtual QORListValQORBaseUnknown_var ListPointedElements(const char* interfaceName,
                                                           const QORMathTransformation* context) = 0;
  virtual QORILinkableObject_var GiveReferenceObject() = 0;  // what it refers to in the part; may be null
};

// A connector points at a cell of a body, or by a technological link at elements that stand for one.
QOR_INTERFACE(QORIDrwConnector)
class QORIDrwConnector : public QORInterface<QORIDrwConnector> {
 public:
  virtual HRESULT GetPointedCell(QORCell** cell) = 0;
  // 1 on a cell, 0 a technological link. Preset the answer: E_UNEXPECTED leaves it.
  virtual HRESULT HasNoLinkStack(int* answer) = 0;
  virtual HRESULT GetPointedElementList(QORIUnknownList** elements) = 0;  // a new list, its positions count from 0
  virtual HRESULT GetPathObject(QORIPathObject** path) = 0;
  virtual void SetStoredAssociativity(const QORAnnAssociativity& record) = 0;
  virtual HRESULT GetStoredAssociativity(QORAnnAssociativity& record) = 0;  // S_FALSE: nothing is stored
  virtual HRESULT GetContextName(QORUnicodeString& name) = 0;
  virtual void Reserved8() {}
  virtual HRESULT GetReferenceObject(QORILinkableObject** object) = 0;  // null on failure
  virtual HRESULT GetPointedSpecFeat(QORISpecObject_var& feature) = 0;  // the feature that made the geometry
  virtual bool IsSOResolManufInProcessMode() = 0;
};

QOR_INTERFACE(QORIDrwConnectorAccess, "{F8DFA32E-1A61-4672-B328-806A607C93E7}")
class QORIDrwConnectorAccess : public QORInterface<QORIDrwConnectorAccess> {
 public:
  virtual HRESULT SetViewAttr(QORIView_var view) = 0;
  virtual HRESULT ChkViewForAgregation(unsigned char flag) = 0;
  virtual void SpecsHaveBeenChanged() = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Technological results: holes, threads, user features

QOR_INTERFACE(QORIDrwConnectorBaseAccess, "{ABFB237F-BCA6-4B64-9021-F316D05FEDAB}")
class QORIDrwConnectorBaseAccess : public QORInterface<QORIDrwConnectorBaseAccess> {
 public:
  virtual QORISpecObject_var GetTarget() = 0;  // null = none
};
QOR_INTERFACE(QORIDrwConnectorFeatureAccess)
class QORIDrwConnectorFeatureAccess : public QORInterface<QORIDrwConnectorFeatureAccess> {
 public:
  virtual QORISpecObject_var GetFeature() = 0;  // found again by its label when the link to it is lost
};

// Finds the result again that a connector points at, and links it.
QOR_INTERFACE(QORIDrwConnectorTechResReconciliation, "{A421E0A4-9125-45C5-A1FD-D8FDD3CFBA8C}")
class QORIDrwConnectorTechResReconciliation : public QORInterface<QORIDrwConnectorTechResReconciliation> {
 public:
  virtual void ReconcileByLabel(const QORUnicodeString& label, int* kind) = 0;  // 0 hole, 1 thread, 2 user feature
  // After a copy of the part.
  virtual HRESULT Reconcile(QORBaseUnknown_var* oldResult, QORBaseUnknown_Associations* associations) = 0;
};

// Answered by the containers of drawings.
QOR_INTERFACE(QORIDrwConnectorFactory)
class QORIDrwConnectorFactory : public QORInterface<QORIDrwConnectorFactory> {
 public:
  // E_FAIL when the feature doesn't belong to the product, or the product not to the drawing's document.
  virtual HRESULT CreateConnector(QORBaseUnknown_var& product, QORBaseUnknown_var& feature,
                                  QORAnnAssociativity* associativity, QORIConnector_var& connector,
                                  unsigned char flag) = 0;
};
