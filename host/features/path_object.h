// Paths of objects, root first: how a selected or pasted object is reached.
#pragma once

#include "host/features/spec_object.h"

QOR_INTERFACE(QORIPathObject)
class QORIPathObject : public QORInterface<QORIPathObject> {
 public:
  virtual HRESULT GetCount(int* count) = 0;
  virtual HRESULT GetElement(int index, QORBaseUnknown_var& element) = 0;  // from 0
};

QOR_INTERFACE(QORISearchObject)
class QORISearchObject : public QORInterface<QORISearchObject> {
 public:
  virtual HRESULT Search(const GUID& interfaceId, void** found) = 0;  // the first element that answers; one reference
};

// Its late type is "QORPath2DLine" when the last element is a 2D line, else "QORPathObject". It answers the interfaces
// of 2D elements for its last element.
class QORPathElement : public QORImplements<QORIPathObject, QORISearchObject> {
 public:
  explicit QORPathElement(const QORListValQORBaseUnknown_var& elements) : elements_(elements) {}
  static const char* ClassName() { return "QORPathElement"; }
  QORMetaClass* GetMetaObject() const override;
  HRESULT QueryInterface(const IID& iid, void** out) override;

  HRESULT GetCount(int* count) override;
  HRESULT GetElement(int index, QORBaseUnknown_var& element) override;
  HRESULT Search(const GUID& interfaceId, void** found) override;

  const QORListValQORBaseUnknown_var& GetElements() const { return elements_; }

 private:
  QORListValQORBaseUnknown_var elements_;
};
using QORPathElement_var = QORVar<QORPathElement>;

// What a path leads to. Anything else is answered itself.
QORBaseUnknown_var QORGetEndOfPath(const QORBaseUnknown_var& element);

// Answered by every feature.
QOR_INTERFACE(QORIPathAccess)
class QORIPathAccess : public QORInterface<QORIPathAccess> {
 public:
  virtual QORPathElement_var GetPath() = 0;  // its fathers, then itself
};
QOR_INTERFACE(QORIPathObjectFactory)
class QORIPathObjectFactory : public QORInterface<QORIPathObjectFactory> {
 public:
  virtual HRESULT CreatePath(QORIUnknownList* elements, QORIPathObject** path) = 0;  // one reference
};

// Lasting names by which other protocols address an element. Features have none of their own.
QOR_INTERFACE(QORITechnoLink)
class QORITechnoLink : public QORInterface<QORITechnoLink> {
 public:
  // New texts, released by the caller. E_FAIL: the element has no name here.
  virtual HRESULT GetProtocolAndName(QORBaseUnknown* element, char16_t** protocol, char16_t** name) = 0;
};
QOR_INTERFACE(QORITechnoLinkable)
class QORITechnoLinkable : public QORInterface<QORITechnoLinkable> {
 public:
  virtual HRESULT FindByName(const char16_t* name, const GUID& interfaceId, void** found) = 0;
};
