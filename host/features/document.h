// Documents and their containers.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "host/features/spec_object.h"
#include "host/runtime/value.h"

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
  // Only what lies in documents is recorded for undo and can be found by its links.
  enum Use { Documents, Clipboard, Startups };

  QORFeatureContainer(const char* lateType, QORDocument* document);
  explicit QORFeatureContainer(Use use);
  ~QORFeatureContainer() override;
  static const char* ClassName() { return "QORFeatureContainer"; }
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
  Use GetUse() const { return use_; }
  // The late type of the container that the content comes from: another one only in the clipboard.
  QORUnicodeString GetContentType() const { return contentType_.IsNull() ? type_->GetName() : contentType_; }
  void SetContentType(const QORUnicodeString& type) { contentType_ = type; }

  // State of another folder, as bytes: asked for when the document closes and handed back when it is loaded again.
  struct Block {
    std::string name;
    std::function<_SEQUENCE_octet()> save;
    std::function<HRESULT(const _SEQUENCE_octet&)> load;
    std::shared_ptr<_SEQUENCE_octet> bytes;  // while closed
  };
  void AddBlock(const char* name, std::function<_SEQUENCE_octet()> save,
                std::function<HRESULT(const _SEQUENCE_octet&)> load);
  void Close();  // by the document
  void Load();

 private:
  QORMetaClass* type_;
  QORDocument* document_ = nullptr;
  Use use_ = Documents;
  QORUnicodeString contentType_;
  std::shared_ptr<QORFeatureContainer*> self_;
  int lastNumber_ = 0;
  std::map<int, QORBaseUnknown_var> members_;
  std::vector<Block> blocks_;
};

// ----------------------------------------------------------------------------------------------------------- Documents

class QORUuid {
 public:
  static QORUuid New();
  QORUnicodeString GetText() const;
  friend bool operator==(const QORUuid&, const QORUuid&) = default;

 private:
  GUID value_;
};

QOR_INTERFACE(QORIUuid)
class QORIUuid : public QORInterface<QORIUuid> {
 public:
  virtual HRESULT GetUuid(QORUuid& id) = 0;  // survives SaveAs
};

QOR_INTERFACE(QORInit)
class QORInit : public QORInterface<QORInit> {
 public:
  virtual QORIContainer_var GetRootContainer(const char* interfaceName) = 0;  // the first one that answers it
};

// Names a document, also one that is closed.
QOR_INTERFACE(QORIDocId)
class QORIDocId : public QORInterface<QORIDocId> {
 public:
  virtual HRESULT GetManager(QORBaseUnknown_var& manager) = 0;  // null: no data-management system
  virtual HRESULT GetIdentifier(QORUnicodeString& text) = 0;
  virtual HRESULT GetType(QORUnicodeString& type) = 0;
  virtual HRESULT GetStorage(QORUnicodeString& text) = 0;
};

// Lives in memory, as long as the process: closing makes its objects report themselves null, loading brings them back.
// Its late type is the document type: "QORPart", "QORShape", "QORProduct", "QORDrawing", "model", "JOVNmodel".
class QORDocument : public QORImplements<QORInit, QORIUuid> {
 public:
  static const char* ClassName() { return "QORDocument"; }
  static QORDocument* Create(const QORUnicodeString& type, const QORUnicodeString& storageName);
  static QORDocument* Find(const QORUnicodeString& identifier);  // closed ones too; null when unknown
  QORMetaClass* GetMetaObject() const override { return type_; }
  int IsNull() const override { return !isOpen_; }

  QORUnicodeString GetType() { return type_->GetName(); }
  QORIDocId_var GetDocId() { return id_; }
  QORUnicodeString StorageName() { return storageName_; }
  QORIContainer_var GetCompoundContainer() { return root_; }  // its members include the document's containers
  HRESULT GetUuid(QORUuid& id) override;
  QORIContainer_var GetRootContainer(const char* interfaceName) override;

  // For the host.
  void AddContainer(const QORIContainer_var& container);
  void Close();  // no deletion, no deletion events
  void Load();
  void SaveAs(const QORUnicodeString& storageName) { storageName_ = storageName; }

  // Finds an object again by the text of its link name. The scheme is "F" for features; other folders add theirs.
  using NameResolver = std::function<QORBaseUnknown_var(QORDocument* document, const std::string& text)>;
  void AddNameResolver(char scheme, NameResolver resolver) { resolvers_[scheme] = std::move(resolver); }
  QORBaseUnknown_var Resolve(char scheme, const std::string& text);  // null when closed or not found

 private:
  QORDocument() = default;

  QORMetaClass* type_ = nullptr;
  QORUuid uuid_;
  QORUnicodeString storageName_;
  QORIDocId_var id_;
  QORVar<QORFeatureContainer> root_;
  std::vector<QORVar<QORFeatureContainer>> containers_;
  std::map<char, NameResolver> resolvers_;
  bool isOpen_ = true;
};

// The octets by which links find an object of that document again. For GetLinkName of linkable objects.
_SEQUENCE_octet QORMakeLinkName(QORDocument* document, char scheme, const std::string& text);
