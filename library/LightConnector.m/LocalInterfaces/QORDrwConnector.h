// What a connector answers to those that use it. It keeps nothing: see QORDrwConnectorFeat.
#pragma once

#include "host/part/product.h"
#include "interfaces/lifecycle.h"

class QORDrwConnector : public QORLightConnector,
                        public QORImplements<QORIDrwConnector, QORIMove, QORIBloc, QORIZphPDFExportData> {
  QOR_CLASS(QORDrwConnector, QORLightConnector, QORCodeExtension, "DrwConnector")
 public:
  // ---- QORIConnector
  QORMathTransformation* GiveContext() override;
  // Geometry in space: of the cells, of what a technological link leads to, or what an isolated connector keeps.
  QORListValQORBaseUnknown_var ListPointedElements(const char* interfaceName,
                                                   const QORMathTransformation* context) override;
  QORILinkableObject_var GiveReferenceObject() override;

  // ---- QORIDrwConnector
  HRESULT GetPointedCell(QORCell** cell) override;
  HRESULT HasNoLinkStack(int* answer) override;
  // One path for a technological link, which answers the interfaces of 2D elements; else the geometry in space.
  HRESULT GetPointedElementList(QORIUnknownList** elements) override;
  HRESULT GetPathObject(QORIPathObject** path) override;  // E_FAIL without a technological link
  void SetStoredAssociativity(const QORAnnAssociativity& record) override;
  HRESULT GetStoredAssociativity(QORAnnAssociativity& record) override;
  HRESULT GetContextName(QORUnicodeString& name) override;
  HRESULT GetReferenceObject(QORILinkableObject** object) override;
  HRESULT GetPointedSpecFeat(QORISpecObject_var& feature) override;
  bool IsSOResolManufInProcessMode() override;

  // ---- QORIMove
  QORListValQORBaseUnknown_var GetMovable() override;

  // ---- QORIBloc: constraints on a connector belong to its view.
  void AddConstraint(QORICst_var constraint) override;
  int GetBlocKind() override { return 1; }
  void AddBloc(QORIBloc_var bloc) override;
  QORListValQORBaseUnknown_var ListMembers() override { return {}; }
  QORIBloc_var GetContainingBloc() override;
  QORListValQORBaseUnknown_var ListContainingBlocs() override;

  // ---- QORIZphPDFExportData, on the copy. What can't be led to the copied part is isolated.
  HRESULT ExportData(const QORBaseUnknown_Associations& associations, QORIZphPDFExportContext_var context) override;

 private:
  HRESULT MakePath(const QORBaseUnknown_var& firstElement, QORIPathObject** path);
  QORBaseUnknown_var FindNamedElement();
};
