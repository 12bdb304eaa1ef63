// Documents and their containers.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "host/features/spec_object.h"

class QORDocument;

QOR_INTERFACE(QORIContainer)
class QORIContainer : public QORInterface<QORIContainer> {
 public:
  // Appends every live object in it that answers the interface, whatever its father, in order of creation; an empty
  // name lists all.
  virtual HRESULT ListMembers(const char* interfaceName, QORListValQORBaseUnknown_var& members) = 0;
};

// Objects that links can point at: features, containers, cells, legacy elements.
QOR_INTERFACE(QORILinkableObject)
class QORILinkableObject : public QORInterface<QORILinkableObject> {
 public:
  virtual QORDocument* GetDocument() = 0;  // null when detached
  virtual QORIContainer_var GetContainer(const char* interfaceName) = 0;
  // E_NOTIMPL: the object has no lasting name, links hold it directly.
  virtual HRESULT GetLinkName(_SEQUENCE_octet& name, int option) = 0;
  // No attribute of a live feature points here any more. Not called when a document closes.
  virtual void LastLinkGone(const QORISpecObject_var& holder) { (void)holder; }
};

// Base of all containers: holds features and other objects. Its late type says what it is for ("QORDrwCont", ...).
class QORFeatureContainer : public QORImplements<QORIContainer, QORILinkableObject> {
 public:
  QORFeatureContainer(const char* lateType, QORDocument* document);
  ~QORFeatureContainer() override;
  static QORFeatureContainer* Of(const QORBaseUnknown* container);  // null for other objects

  QORMetaClass* GetMetaObject() const override { return type_; }
  int IsNull() const override;  // its document is closed

  HRESULT ListMembers(const char* interfaceName, QORListValQORBaseUnknown_var& members) override;
  QORDocument* GetDocument() override { return document_; }
  QORIContainer_var GetContainer(const char* interfaceName) override;
  HRESULT GetLinkName(_SEQUENCE_octet& name, int option) override;

  // For objects that are no features: geometry, other containers.
  void AddMember(const QORBaseUnknown_var& object) { Add(NextNumber(), object); }

  // For the records in it.
  const std::shared_ptr<QORFeatureContainer*>& GetCell() const { return self_; }
  int NextNumber() { return ++lastNumber_; }
  void Add(int number, const QORBaseUnknown_var& object) { members_[number] = object; }
  void Remove(int number) { members_.erase(number); }
  QORBaseUnknown_var Find(int number) const;
  virtual bool IsClipboard() const { return false; }

 private:
  QORMetaClass* type_;
  QORDocument* document_;
  std::shared_ptr<QORFeatureContainer*> self_;
  int lastNumber_ = 0;
  std::map<int, QORBaseUnknown_var> members_;
};
