// How objects are copied, exported, loaded, undone and published, and how constraints are reached. The host calls most
// of this on objects of every kind, and its own default classes answer where nothing else is bound.
#pragma once

#include "interfaces/types.h"

// ---------------------------------------------------------------------------------------------------------------
// Copy and paste

// The clipboard's order: BoundaryExtract on each object; Paste, or Create, once the copies are made and their links
// lead to each other; Update on every copy, also in the clipboard itself.
//
// Objects are paths of the objects to copy. Targets are the path that is pasted onto, its first element the place
// itself.
QOR_INTERFACE(QORICutAndPastable)
class QORICutAndPastable : public QORInterface<QORICutAndPastable> {
 public:
  virtual QORListPtrQORFormat ListExtractFormats() = 0;
  // Appends what must be copied along with the objects. Not 0 = extracted, 0 = refused.
  virtual int BoundaryExtract(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                              const QORFormat* format) const = 0;
  virtual QORBaseUnknown_var Extract(QORListValQORBaseUnknown_var& objects, const QORFormat* format) const = 0;
  virtual QORListPtrQORFormat ListPasteFormats() = 0;
  // A path for each pasted object.
  virtual QORListValQORBaseUnknown_var Paste(QORListValQORBaseUnknown_var& objects,
                                             QORListValQORBaseUnknown_var* targets, const QORFormat* format) = 0;
  virtual int Create(QORBaseUnknown_Associations& associations, const QORFormat* format) = 0;
  virtual int Update(QORBaseUnknown_Associations& associations, const QORFormat* format,
                     QORListValQORBaseUnknown_var* targets) = 0;
  virtual QORListPtrQORFormat ListLinkFormats() = 0;
  virtual QORListValQORBaseUnknown_var Link(QORListValQORBaseUnknown_var& objects, QORListValQORBaseUnknown_var* toLink,
                                            const QORFormat* format) = 0;
  virtual QORListPtrQORFormat ListRemoveFormats() = 0;
  virtual int BoundaryRemove(QORListValQORBaseUnknown_var& boundary, const QORListValQORBaseUnknown_var* objects,
                             const QORFormat* format) const = 0;
  virtual int Remove(QORListValQORBaseUnknown_var& objects, const QORFormat* format) = 0;
};

// Called on an instance whose reference changed.
QOR_INTERFACE(QORISpecSynchronize)
class QORISpecSynchronize : public QORInterface<QORISpecSynchronize> {
 public:
  virtual int Reserved1() { return 0; }
  virtual HRESULT Synchronize() = 0;
};

// Called on every feature whose links move to another document: first the check, then the links.
QOR_INTERFACE(QORIExternalLinkValuate)
class QORIExternalLinkValuate : public QORInterface<QORIExternalLinkValuate> {
 public:
  virtual HRESULT AcceptText(QORUnicodeString& text) = 0;  // S_OK
  virtual HRESULT CheckTargetDocument(QORIDocId* target, QORUnicodeString& text) = 0;
  virtual HRESULT ValuateLinks(QORIDocId* target) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Export

// Prepares objects for export and knows what becomes of them.
QOR_INTERFACE(QORIZphPDFExportContext)
class QORIZphPDFExportContext : public QORInterface<QORIZphPDFExportContext> {
 public:
  // 1 on entry; then 1 isolate it, 2 leave it alone, else go on.
  virtual HRESULT PrepareObject(QORBaseUnknown* object, int& status) = 0;
};

// Called on every copy in the exported document, with the table that leads from originals to copies.
QOR_INTERFACE(QORIZphPDFExportData)
class QORIZphPDFExportData : public QORInterface<QORIZphPDFExportData> {
 public:
  // S_FALSE: the copy was left as it is.
  virtual HRESULT ExportData(const QORBaseUnknown_Associations& associations, QORIZphPDFExportContext_var context) = 0;
};
QOR_INTERFACE(QORIDftPDFExportDataAbstract)
class QORIDftPDFExportDataAbstract : public QORInterface<QORIDftPDFExportDataAbstract> {
 public:
  virtual HRESULT ExportData(const QORBaseUnknown_Associations& associations, void* unused) = 0;
};
QOR_INTERFACE(QORIGlobalCopyIdentifierExportData)
class QORIGlobalCopyIdentifierExportData
    : public QORInterface<QORIGlobalCopyIdentifierExportData, QORIDftPDFExportDataAbstract> {};
QOR_INTERFACE(QORISCHTOLExportData)
class QORISCHTOLExportData : public QORInterface<QORISCHTOLExportData, QORIDftPDFExportDataAbstract> {};

// ---------------------------------------------------------------------------------------------------------------
// Loading, undo and replay

// Told when a container comes in that its document was open without. Closing and loading documents tell nothing.
QOR_INTERFACE(QORILoadModeListener)
class QORILoadModeListener : public QORInterface<QORILoadModeListener> {
 public:
  virtual HRESULT ContainerLoaded(QORDocument* document, QORIContainer* container) = 0;
  virtual HRESULT ContainerLoaded(QORIContainer* container) = 0;
  virtual HRESULT ContainerUnloaded(QORIContainer* container) = 0;
  virtual HRESULT ModeChanged(QORDocument* document) = 0;
  virtual HRESULT DocumentRemoved(QORDocument* document) = 0;
  virtual HRESULT SpecificChange(QORDocument* document) = 0;
};

QOR_INTERFACE(QORIUndoVisitor)
class QORIUndoVisitor : public QORInterface<QORIUndoVisitor> {
 public:
  virtual HRESULT Visit() = 0;  // once for each transaction that touched the feature
};
// Gives the visitors that bring caches in line with undone or redone data.
QOR_INTERFACE(QORIDftCacheCompAppUndo)
class QORIDftCacheCompAppUndo : public QORInterface<QORIDftCacheCompAppUndo> {
 public:
  virtual HRESULT GetVisitorForAbort(QORIUndoVisitor** visitor, int mode) = 0;
  virtual HRESULT GetVisitorForRedo(QORIUndoVisitor** visitor, int mode) = 0;
  virtual HRESULT CommitTransaction(int, int) = 0;
  virtual HRESULT ForgetTransaction(int) = 0;
};

// Writes a recorded modification into the auto-save log and makes it anew from there.
QOR_INTERFACE(QORMarshallableCorba)
class QORMarshallableCorba : public QORInterface<QORMarshallableCorba> {
 public:
  virtual int Marshal(int archive, int flag) = 0;
  virtual QORBaseUnknown* Unmarshal(int archive, void* context, int flag) = 0;
};

// ---------------------------------------------------------------------------------------------------------------
// Knowledge

// The parameters and other children that an object shows to formulas and rules.
QOR_INTERFACE(QORIParmPublisher)
class QORIParmPublisher : public QORInterface<QORIParmPublisher> {
 public:
  virtual HRESULT Append(QORISpecObject_var child) = 0;
  virtual HRESULT RemoveChild(QORISpecObject_var child) = 0;
  // Appended. "Length" of a dimension is what it shows; the parameter of its constraint is the radius also where a
  // diameter is shown.
  virtual void GetDirectChildren(const char* type, QORListValQORISpecObject_var& children) = 0;
  virtual void GetAllChildren(const char* type, QORListValQORISpecObject_var& children) = 0;
  virtual bool AllowUserAppend() const = 0;
  virtual QORIContainer_var GetContainer() = 0;
  virtual void VisitChildren(QORIVisitor* visitor, int mode) = 0;  // 0 the direct ones, 1 all
};

// Named attributes of an object, as rules read and write them. Those of annotations can only be read: of dimensions
// "DimensionType" and "DimensionValue" (in METRES or radians), of datum features "FeatureRefName", of datum targets
// "TargetRefName" and "TargetSize", and of all of these and coordinates "HavingAssocElem".
QOR_INTERFACE(QORIInstanceAttributes)
class QORIInstanceAttributes : public QORInterface<QORIInstanceAttributes> {
 public:
  virtual HRESULT SetValue(const QORUnicodeString& name, QORIValue* value) = 0;
  virtual QORIValue* GetValue(const QORUnicodeString& name) = 0;  // new; null: there is none of this name
  virtual QORBaseUnknown_var GetOwner() = 0;
};
QOR_INTERFACE(QORIInstance)
class QORIInstance : public QORInterface<QORIInstance> {
 public:
  virtual QORIType* Type() const = 0;  // with one reference
  virtual bool IsSupporting(const char* type) const = 0;
  virtual HRESULT SetValue(const QORUnicodeString& name, QORIValue* value) = 0;
  virtual QORIValue* GetValue(const QORUnicodeString& name) = 0;
  virtual QORBaseUnknown_var GetOwner() = 0;
};

// The parameter behind a constraint or a dimension.
QOR_INTERFACE(QORIParmSelector)
class QORIParmSelector : public QORInterface<QORIParmSelector> {
 public:
  virtual QORINzkParm_var GetParameter() = 0;  // null for a measured dimension
};

// ---------------------------------------------------------------------------------------------------------------
// Constraints

QOR_INTERFACE(QORIBloc)

// A constraint, or the one behind a dimension: that answers questions always, and changes only what lies in its own
// container. Values in millimetres and degrees; kinds are QORCstKind.
QOR_INTERFACE(QORICst)
class QORICst : public QORInterface<QORICst> {
 public:
  virtual QORIBloc_var GetBloc() = 0;
  virtual int GetCstType() = 0;  // 0 without a constraint
  virtual QORUnicodeString GetAttributeValue(const QORUnicodeString& name) = 0;
  virtual double GetRealAttributeValue(const QORUnicodeString& name) = 0;  // -1 without a constraint, or when it fails
  virtual void SetAttributeValue(const QORUnicodeString& name, const QORUnicodeString& value, int flag) = 0;
  virtual void SetRealAttributeValue(const QORUnicodeString& name, double value, int flag) = 0;
  virtual QORUnicodeString GetMode() = 0;
  virtual void SetMode(const QORUnicodeString& mode) = 0;  // may put another constraint in its place: fetch it again
  virtual QORBaseUnknown_var GetElement(int index) = 0;
  virtual QORListValQORBaseUnknown_var GetElementList() = 0;
  virtual void GetElements(QORBaseUnknown_var& first, QORBaseUnknown_var& second, QORBaseUnknown_var& third) = 0;
  // Null is allowed; the index after the last one appends.
  virtual HRESULT SetElement(int index, QORBaseUnknown_var element) = 0;
  virtual QORINzkParm_var GetParameter() = 0;
  virtual void SetValue(double value) = 0;
  virtual void SetSector(int sector) = 0;  // of an angle
  virtual int GetSector() = 0;
};

// Holds constraints and further blocs. A connector hands them on to the bloc that contains it.
class QORIBloc : public QORInterface<QORIBloc> {
 public:
  virtual void AddConstraint(QORICst_var constraint) = 0;
  virtual int GetBlocKind() = 0;  // 1 for a connector
  virtual void AddBloc(QORIBloc_var bloc) = 0;
  virtual QORListValQORBaseUnknown_var ListMembers() = 0;
  virtual QORIBloc_var GetContainingBloc() = 0;                    // null when the view doesn't list it
  virtual QORListValQORBaseUnknown_var ListContainingBlocs() = 0;  // a connector enters itself in the bloc of its view
};

// What constraints may do with an element; 3 = everything.
QOR_INTERFACE(QORICstElement)
class QORICstElement : public QORInterface<QORICstElement> {
 public:
  virtual int Reserved1() { return 3; }
  virtual int Reserved2() { return 3; }
  virtual int Reserved3() { return 3; }
};

QOR_INTERFACE(QORIPXMDomainBinder)
class QORIPXMDomainBinder : public QORInterface<QORIPXMDomainBinder> {
 public:
  virtual const char* GetDomainName() = 0;
};
