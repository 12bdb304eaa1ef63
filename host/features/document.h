// Documents and their containers.
#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "host/features/anchor.h"
#include "host/features/parameter_names.h"
#include "host/features/shared_list.h"
#include "host/features/spec_object.h"
#include "host/runtime/findings.h"
#include "host/runtime/value.h"
#include "interfaces/lifecycle.h"

class QORDocument;
struct QORLinkName;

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

// What belongs to a container: itself, the geometric factory that it holds, and nothing.
QOR_INTERFACE(QORIPartContainers, "{C50F7C36-3577-11D4-947C-0004AC961C60}")
class QORIPartContainers : public QORInterface<QORIPartContainers> {
 public:
  virtual HRESULT GetContainers(QORIContainer_var& container, QORBaseUnknown_var& geometricFactory,
                                QORBaseUnknown_var& third) = 0;
};

// Base of all containers: holds features and other objects. Its late type says what it is for ("QORDrwCont", ...).
class QORFeatureContainer : public QORImplements<QORIContainer, QORILinkableObject, QORIPartContainers> {
 public:
  // Only what lies in documents is recorded for undo and can be found by its links.
  enum Use { Documents, Clipboard, Startups };

  QORFeatureContainer(const char* lateType, QORDocument* document);
  explicit QORFeatureContainer(Use use);
  ~QORFeatureContainer() override;
  static const char* ClassName() { return "QORFeatureContainer"; }
  static QORFeatureContainer* Of(const QORBaseUnknown* container);      // null for other objects
  static QORFeatureContainer* OpenOf(const QORBaseUnknown* container);  // null too when nothing can be made in it now

  QORMetaClass* GetMetaObject() const override { return type_; }
  int IsNull() const final;  // its document is closed

  HRESULT ListMembers(const char* interfaceName, QORListValQORBaseUnknown_var& members) override;
  QORDocument* GetDocument() override { return document_; }
  const QORDocument* GetDocument() const { return document_; }
  QORIContainer_var GetContainer(const char* interfaceName) override;
  HRESULT GetLinkName(_SEQUENCE_octet& name, int option) override;
  HRESULT GetContainers(QORIContainer_var& container, QORBaseUnknown_var& geometricFactory,
                        QORBaseUnknown_var& third) override;

  // For objects that are no features: a geometric factory, other containers.
  void AddMember(const QORBaseUnknown_var& object);

  // For the records in it.
  const QORAnchor<QORFeatureContainer>& GetAnchor() const { return self_; }
  int NextNumber() { return ++lastNumber_; }
  void Add(int number, const QORBaseUnknown_var& object) { members_.Put({number, object}); }
  void Remove(int number) { members_.Remove(number); }
  QORBaseUnknown_var Find(int number) const;
  bool HasLost(int number) const { return number <= lastNumber_ && !Find(number); }  // it was there
  std::string GetPlace(int number) const;  // as QORDocument::FindFeature reads it
  Use GetUse() const { return use_; }
  QORParameterNames& GetParameterNames() { return parameterNames_; }
  const QORParameterNames& GetParameterNames() const { return parameterNames_; }
  void MakeParts();  // that nobody has asked for yet, of all features in it
  void ExpectUnmadeParts(int number) { wholeUpTo_ = std::min(wholeUpTo_, number - 1); }
  // The features where its next update has to go: their numbers, so in order of creation. Who was removed or owned
  // meanwhile leaves when the update finds it.
  using Numbers = QORSharedSet<int, std::identity{}>;
  Numbers& GetWaiting() { return waiting_; }
  void CountChange() { ++changeCount_; }
  int GetChangeCount() const { return changeCount_; }  // of all records in it
  // The late type of the container that the content comes from: another one only in the clipboard.
  QORUnicodeString GetContentType() const { return contentType_.IsNull() ? type_->GetName() : contentType_; }
  void SetContentType(const QORUnicodeString& type) { contentType_ = type; }

  // What others remember of its features, also while the document is closed. Nothing of it is saved or undone.
  template <class T>
  T& GetFindings() {
    return findings_.Get<T>();
  }

  // State of another folder, as bytes: asked for when the document closes and handed back when it is loaded again.
  struct Block {
    std::string name;
    std::function<_SEQUENCE_octet()> save;
    std::function<HRESULT(const _SEQUENCE_octet&)> load;
    QORBaseUnknown_var keeper;               // has the state; lives as long as the container
    std::shared_ptr<_SEQUENCE_octet> bytes;  // while closed
  };
  void AddBlock(const char* name, std::function<_SEQUENCE_octet()> save,
                std::function<HRESULT(const _SEQUENCE_octet&)> load, const QORBaseUnknown_var& keeper = nullptr);
  const Block* FindBlock(std::string_view name) const;  // null when there is none
  void Close();                                         // by the document
  void Load();

 private:
  QORMetaClass* type_;
  QORDocument* document_ = nullptr;
  Use use_ = Documents;
  QORUnicodeString contentType_;
  QORAnchor<QORFeatureContainer> self_;
  int lastNumber_ = 0;
  int changeCount_ = 0;
  QORSharedMap<int, QORBaseUnknown_var> members_;  // by their numbers
  std::vector<QORBaseUnknown_var> others_;         // the members that are no features
  QORParameterNames parameterNames_;
  Numbers waiting_;
  int wholeUpTo_ = 0;  // the features up to this number have all their parts
  std::vector<Block> blocks_;
  QORFindings findings_;
};

// ----------------------------------------------------------------------------------------------------------- Documents

class QORUuid {
 public:
  static QORUuid New();
  const QORUnicodeString& GetText() const { return text_; }
  friend bool operator==(const QORUuid&, const QORUuid&) = default;

 private:
  QORUnicodeString text_;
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

// Whether the content of a document's containers is there yet.
QOR_INTERFACE(QORILoadMode)
class QORILoadMode : public QORInterface<QORILoadMode> {
 public:
  virtual HRESULT AddListener(QORILoadModeListener* listener) = 0;     // held weakly
  virtual HRESULT RemoveListener(QORILoadModeListener* listener) = 0;  // S_FALSE: it was none
  virtual int IsInLoadMode(const char* containerClass) = 0;            // not 0 = not loaded yet
};
class QORLoadModeListenerAdapter : public QORImplements<QORILoadModeListener> {
  QOR_CLASS(QORLoadModeListenerAdapter, QORILoadModeListener, QORCodeExtension)
 public:
  HRESULT ContainerLoaded(QORDocument*, QORIContainer*) override { return S_OK; }
  HRESULT ContainerLoaded(QORIContainer*) override { return S_OK; }
  HRESULT ContainerUnloaded(QORIContainer*) override { return S_OK; }
  HRESULT ModeChanged(QORDocument*) override { return S_OK; }
  HRESULT DocumentRemoved(QORDocument*) override { return S_OK; }
  HRESULT SpecificChange(QORDocument*) override { return S_OK; }
};

// The session publishes the events of documents.
QOR_INTERFACE(QORIDocLifeEvents)
class QORIDocLifeEvents : public QORInterface<QORIDocLifeEvents> {
 public:
  virtual const char* GetLoadContainerEvent() = 0;  // brings a QORLoadContainerNotification
};
class QORSession {
 public:
  static QORBaseUnknown_var GetSession();
};

// Names a document, also one that is closed.
QOR_INTERFACE(QORIDocId)
class QORIDocId : public QORInterface<QORIDocId> {
 public:
  virtual HRESULT GetIdentifier(QORUnicodeString& text) = 0;
  virtual HRESULT GetType(QORUnicodeString& type) = 0;
  virtual HRESULT GetStorage(QORUnicodeString& text) = 0;
};

// Lives in memory, as long as the process: closing makes its objects report themselves null, loading brings them back.
// Its late type is the document type: "QORPart", "QORShape", "QORProduct", "QORDrawing", "model", "JOVNmodel".
class QORDocument : public QORImplements<QORInit, QORIUuid, QORILoadMode> {
 public:
  static const char* ClassName() { return "QORDocument"; }
  static QORDocument* Create(const QORUnicodeString& type, const QORUnicodeString& storageName);
  static QORDocument* Find(const QORUnicodeString& identifier);  // closed ones too; null when unknown
  static QORDocument* FindOpenByStorage(const QORUnicodeString& storageName);
  static QORIDocId_var MakeDocId(const QORLinkName& name);  // of the document in a link name, known or not
  QORMetaClass* GetMetaObject() const override { return type_; }
  int IsNull() const final { return !isOpen_; }

  QORUnicodeString GetType() { return type_->GetName(); }
  QORIDocId_var GetDocId() { return id_; }
  const QORUnicodeString& GetIdentifier() const { return uuid_.GetText(); }  // that of its identity
  QORUnicodeString StorageName() { return storageName_; }
  QORIContainer_var GetCompoundContainer() { return root_; }  // its members include the document's containers
  HRESULT GetUuid(QORUuid& id) override;
  QORIContainer_var GetRootContainer(const char* interfaceName) override;
  HRESULT AddListener(QORILoadModeListener* listener) override;
  HRESULT RemoveListener(QORILoadModeListener* listener) override;
  int IsInLoadMode(const char* containerClass) override;

  // For the host.
  const std::vector<QORVar<QORFeatureContainer>>& GetContainers() const { return containers_; }
  void AddContainer(const QORIContainer_var& container);
  void Close();  // no deletion, no deletion events
  void Load();
  // As long as there is one, the document can be read like an open one: what is told of it stands in its file, too.
  class Reading {
   public:
    explicit Reading(QORDocument& document) : isOpen_(document.isOpen_), wasOpen_(std::exchange(isOpen_, true)) {}
    Reading(const Reading&) = delete;
    ~Reading() { isOpen_ = wasOpen_; }

   private:
    bool& isOpen_;
    const bool wasOpen_;
  };
  void SaveAs(const QORUnicodeString& storageName) { storageName_ = storageName; }
  void SetLoadMode(const char* containerClass, bool notLoaded);  // false: tells the listeners that it is loaded now

  // Finds an object again by the text of its link name. The scheme is "F" for features; other folders add theirs. Where
  // the name tells what a feature is called, the text begins with the one that is called so here.
  using NameResolver = std::function<QORBaseUnknown_var(QORDocument* document, const std::string& text)>;
  void AddNameResolver(char scheme, NameResolver resolver) { resolvers_[scheme] = std::move(resolver); }
  QORBaseUnknown_var Resolve(const QORLinkName& name);             // null when closed or not found
  QORBaseUnknown_var FindFeature(const std::string& place) const;  // or the container that it names; null: not there

 private:
  QORDocument() = default;

  QORMetaClass* type_ = nullptr;
  QORUuid uuid_;
  QORUnicodeString storageName_;
  QORIDocId_var id_;
  QORVar<QORFeatureContainer> root_;
  std::vector<QORVar<QORFeatureContainer>> containers_;
  std::map<char, NameResolver> resolvers_;
  std::set<std::string> notLoaded_;  // classes of containers
  std::vector<QORBaseUnknown_WR> loadListeners_;
  bool isOpen_ = true;
};

// Each read of a slot or attribute asks for it.
inline int QORFeatureContainer::IsNull() const { return document_ && document_->IsNull(); }

// The octets by which links find an object of that document again. For GetLinkName of linkable objects.
// With what the feature is called that the text begins with, if any.
_SEQUENCE_octet QORMakeLinkName(QORDocument* document, char scheme, const std::string& text,
                                const std::string& calling = {});
