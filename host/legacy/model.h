// The legacy side of a drawing: one container for each drawing container, which holds the legacy standard and the
// elements that draw texts, dimensions and dimension systems. An element has a number, which is never given twice and
// survives closing and loading, and a plug, the counted object that links and interfaces reach it by.
//
// Legacy elements take no part in undo: every Build makes them anew. One goes as soon as the last link to it does. The
// standard follows undo where its user asks for it.
#pragma once

#include <memory>
#include <string_view>

#include "host/features/document.h"
#include "host/features/transactional.h"
#include "host/legacy/dimension_records.h"
#include "host/legacy/standard.h"

class LegacyBlockReader;
class LegacyBlockWriter;
class LegacyContainer;
class LegacyDimension;
class LegacyElement;
class LegacyText;
class TrivexEntity;
class TrivexPlug;

// Spans the legacy containers of one document.
class TrivexModel : public std::enable_shared_from_this<TrivexModel> {
 public:
  static TrivexModel* GetCurrent();  // the oldest one until another is made current; null when there is none
  void MakeCurrent();
  int GetMnum() const { return number_; }  // from 1, unique in the session
  static TrivexModel* GetModelFromMnum(int number);
  TrivexEntity* EntityFromJele(int number) const;  // null when there is none, or no longer

  static std::shared_ptr<TrivexModel> Of(const QORDocument* document);  // for the containers, which share it
  ~TrivexModel();

 private:
  friend class LegacyContainer;
  friend class TrivexEntity;
  explicit TrivexModel(const QORDocument* document);

  int number_;
  const QORDocument* document_;
  int lastEntity_ = 0;
  QORSharedMap<int, TrivexEntity*> entities_;  // by their numbers
};

// A container or an element.
class TrivexEntity {
 public:
  virtual ~TrivexEntity();
  int GetJele() const { return number_; }                       // above 0 while it is alive; 0 removed
  TrivexModel* IsOfModel() const { return model_; }             // null once removed
  TrivexPlug* GetPlug() const { return plug_; }                 // borrowed; null for a container
  LegacyContainer* GetContainer() const { return container_; }  // of an element; null once removed

  virtual LegacyContainer* AsContainer() { return nullptr; }
  virtual LegacyText* AsText() { return nullptr; }
  virtual LegacyDimension* AsDimension() { return nullptr; }

  // A copy of an element in a container of any document, with a number of its own; null where that is impossible.
  virtual TrivexEntity* CopyTo(TrivexEntity* container) = 0;

 protected:
  TrivexEntity() = default;
  TrivexEntity(const TrivexEntity&) {}  // copies are entities of their own
  TrivexEntity& operator=(const TrivexEntity&) = delete;
  void Enter(TrivexModel* model, int number = 0);  // with the next number, or with one that was saved
  void Leave();

 private:
  friend class LegacyContainer;
  friend class TrivexPlug;
  int number_ = 0;
  TrivexModel* model_ = nullptr;
  LegacyContainer* container_ = nullptr;
  TrivexPlug* plug_ = nullptr;
};

// Base of texts, dimensions and dimension systems.
class LegacyElement : public TrivexEntity {
 public:
  int GetVersion() const { return version_; }  // of YqTextGpVersionner when it was made
  TrivexEntity* CopyTo(TrivexEntity* container) override;

 protected:
  LegacyElement();
  LegacyElement(const LegacyElement&) = default;

 private:
  friend class LegacyContainer;
  friend class TrivexPlug;
  virtual int Type() const = 0;  // 1 text, 2 dimension, 3 dimension system
  virtual std::unique_ptr<LegacyElement> Clone() const = 0;
  // Makes a copy say its texts in the same characters: its new container may know them by other numbers, or not yet.
  virtual void TakeGraphisms(const LegacyStandard& /*former*/, LegacyStandard& /*present*/) {}
  virtual void Save(LegacyBlockWriter& block) const = 0;
  virtual void Load(LegacyBlockReader& block) = 0;

  int version_;
};

// The element as links and queries see it, of late type "QOR_98_1" (text), "QOR_98_2" (dimension) or "QOR_98_3"
// (dimension system). It holds the element's data, and stays usable, empty, when the element is removed.
class TrivexPlug final : public QORImplements<QORILinkableObject, LifeCycleObject> {
 public:
  explicit TrivexPlug(std::unique_ptr<LegacyElement> element);
  static const char* ClassName() { return "TrivexPlug"; }
  QORMetaClass* GetMetaObject() const override { return type_; }

  TrivexEntity* GetEntity() const;  // null once removed
  int IsNull() const override { return GetEntity() == nullptr; }

  QORDocument* GetDocument() override;
  QORIContainer_var GetContainer(const char* interfaceName) override;
  HRESULT GetLinkName(_SEQUENCE_octet& name, int option) override;
  // Removes the element, unless a broken annotation held it: that one can't make its element again.
  void LastLinkGone(const QORISpecObject_var& holder) override;
  void remove(int mode) override;  // at once, whatever the mode

 private:
  friend class LegacyContainer;
  QORMetaClass* type_;
  std::unique_ptr<LegacyElement> element_;
};

// Of a legacy container or a plug, through whatever interface; null for other objects.
TrivexEntity* GetTrivexEntity(QORBaseUnknown* object);
TrivexModel* GetTrivexModel(QORBaseUnknown* object);

class LegacyStandardRecord;

// The container that elements live in, behind the container object of late type "YqAnndCont".
class LegacyContainer : public QORImplements<>, public TrivexEntity {
  QOR_CLASS(LegacyContainer, QORBaseUnknown, QORDataExtension, "YqAnndCont")

 public:
  LegacyContainer();
  ~LegacyContainer() override;

  // The legacy container of a new drawing container, in the same document, with a standard. One reference.
  static QORIContainer* Make(QORIContainer* drawing);

  LegacyContainer* AsContainer() override { return this; }
  TrivexEntity* CopyTo(TrivexEntity*) override { return nullptr; }
  LegacyStandard* Standard() { return &standard_; }
  void RecordStandard();  // call it before a change of the standard that undo has to take back

  // New elements; null when the container's document is closed. Kinds of text: see text.h.
  LegacyText* AddText(int kind);
  // The curve is a list of x, y, and three numbers for it; empty and null for most. Null also for infinite numbers.
  LegacyDimension* AddDimension(const YqDimHead& head, const YqDimSel& sel, const YqDimVal& val, const YqDimGeo& geo,
                                const YqDimVisu& visu, const std::vector<double>& curve, const double* parameters3);
  TrivexEntity* AddDimensionSystem();
  TrivexEntity* Add(std::unique_ptr<LegacyElement> element);
  void Remove(TrivexEntity* element);  // its data live as long as somebody holds the plug

  int Count() const { return static_cast<int>(elements_.size()); }
  TrivexEntity* Entity(int i) const;  // from 1, by rising number; null outside

  _SEQUENCE_octet Save() const;
  HRESULT Load(const _SEQUENCE_octet& bytes);  // malformed: E_FAIL and an empty container

  HRESULT ChangeComponentState(int from, int to, void* context) override;

 private:
  TrivexEntity* Add(std::unique_ptr<LegacyElement> element, int number);
  void RemoveAll();
  bool Read(const _SEQUENCE_octet& bytes);
  bool IsFree(int number, int lastNumber) const;

  std::shared_ptr<TrivexModel> sharedModel_;  // of all containers of the document
  LegacyStandard standard_;
  QORVar<LegacyStandardRecord> record_;
  QORSharedMap<int, QORVar<TrivexPlug>> elements_;  // by their numbers
};

// While one is open, new elements are made for that version of annotation. They nest.
class YqTextGpVersionner {
 public:
  explicit YqTextGpVersionner(int version) : former_(current_) { current_ = version; }
  ~YqTextGpVersionner() { current_ = former_; }
  YqTextGpVersionner(const YqTextGpVersionner&) = delete;
  YqTextGpVersionner& operator=(const YqTextGpVersionner&) = delete;
  static int GetCurrent() { return current_; }  // 0 outside

 private:
  static inline int current_ = 0;
  int former_;
};

// Selections of legacy elements travel as one number.
int LegacySelection(int kind, int subKind, int flag);
void DecodeLegacySelection(int code, int& kind, int& subKind, int& flag);

// The one-byte code of a character in the legacy symbol font: ASCII as it is, a symbol of LegacyTables 0x80 and its
// place there, anything else "?".
char UnicarToSymbol(char16_t character);
// What legacy elements hold as characters: UTF-8, or a single code of the legacy symbol font.
QORUnicodeString ReadLegacyCharacters(std::string_view bytes);
