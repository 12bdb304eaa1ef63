// Features as their users see them: the object, its attributes and their keys, named properties, and the base class of
// feature behaviours.
//
// Attributes have three states: absent, present but unvalued, valued. Reads of anything that is absent, unvalued,
// removed or not loaded give 0, 0.0, an empty text or null and never throw. Position 0 is the value of a single
// attribute; lists count from 1, and a write at 0 appends. Writing the value that is stored already changes nothing.
#pragma once

#include "host/runtime/list.h"

template <class T>
class QORSequence;
using _SEQUENCE_octet = QORSequence<unsigned char>;
class CORBAAny;
class QORFeature;
class QORIContainer;
using QORIContainer_var = QORVar<QORIContainer>;
class QORILinkableObject;
using QORILinkableObject_var = QORVar<QORILinkableObject>;
class QORSpecTransaction;

enum TCKind {
  tk_double = 7,
  tk_boolean = 8,  // one byte: a Boolean or a code from 0 to 255
  tk_octet = 10,
  tk_component = 11,  // an owned feature
  tk_string = 18,
  tk_specobject = 23,  // a reference to a feature
  tk_external = 24,    // a reference to any linkable object
  tk_list = 25,
  tk_feature = 26,  // an owned feature
  tk_integer = 28
};

// What a change of the attribute means for the feature: nothing; out of date, with the pointed features updated first;
// written by Build, or children that are updated after their owner.
enum QORAttrInOut { sp_NEUTRAL = 0, sp_IN = 1, sp_OUT = 2 };

using QORFlavorParam = int;  // 0, 2 or 3; accepted without effect: reading a link never loads a document

QOR_INTERFACE(QORISpecObject)
QOR_INTERFACE(QORISpecAttrKey)
QOR_INTERFACE(QORISpecAttribute)
QOR_INTERFACE(QORISpecAttrAccess)
QOR_INTERFACE(LifeCycleObject)
QOR_INTERFACE(QORIProperty)
QOR_INTERFACE(QORIDescendants)

using QORListValQORISpecObject_var = QORList<QORISpecObject_var>;
using QORListValQORISpecAttrKey_var = QORList<QORISpecAttrKey_var>;
using QORListValQORISpecAttribute_var = QORList<QORISpecAttribute_var>;

// The name level of an attribute: one key serves all features that have it.
class QORISpecAttrKey : public QORInterface<QORISpecAttrKey> {
 public:
  virtual QORUnicodeString GetName() = 0;
  virtual int GetKind() = 0;         // TCKind
  virtual int GetElementKind() = 0;  // of a list, else 0
  virtual int IsSameAs(const QORISpecAttrKey_var& other) = 0;
};

// Answered by every feature, early object, parameter and product.
class QORISpecObject : public QORInterface<QORISpecObject> {
 public:
  virtual QORUnicodeString GetName() = 0;  // the given name, else "<type>.<n>"
  virtual QORUnicodeString GetType() = 0;
  virtual QORISpecObject_var GetReference() = 0;  // the startup it was instantiated from, or the source of an instance
  virtual QORISpecObject_var GetFather() = 0;     // null when not aggregated
  // Moves this feature from the one list to the end of the other, without events.
  virtual HRESULT ChangeFather(const QORUnicodeString& listOnFather, const QORISpecObject_var& newFather,
                               const QORUnicodeString& listOnNewFather) = 0;
  virtual QORIContainer_var GetFeatContainer() = 0;
  // Lets the object bring itself in line with its reference; nothing to do without one.
  virtual HRESULT Synchronize() = 0;

  // On this feature only. An attribute that exists is returned as it is.
  virtual QORISpecAttribute_var AddAttribute(const QORUnicodeString& name, int kind, int quality) = 0;
  virtual QORISpecAttribute_var AddAttribute(const QORUnicodeString& name, int list, int elementKind, int quality) = 0;
  virtual HRESULT RemoveAttribute(const QORUnicodeString& name) = 0;             // declared ones too
  virtual QORISpecAttribute_var GetAttribute(const QORUnicodeString& name) = 0;  // null when absent
  // Appends the attributes that point here, the oldest link first; a list once for each of its entries that does.
  virtual void ListPointing(QORListValQORISpecAttribute_var& links) = 0;

  // Detaches the component from this feature and deletes it.
  virtual void Remove(const QORBaseUnknown_var& component, int flag) = 0;

  // Brings the inputs up to date, runs Build when this feature is out of date, then updates its outputs. 0 = good; may
  // throw what Build throws.
  virtual int Update(QORBaseUnknown_var domain) = 0;
  virtual int Build() = 0;  // computes, without any effect on the update mark; 0 = good
  virtual unsigned char IsUpToDate(QORBaseUnknown_var domain) = 0;
  virtual void SetUpToDate(int flag) = 0;  // 0: out of date, with everything that depends on it
  virtual int GetUpdateStamp() = 0;        // changes at each successful Build that Update ran
  virtual void SetBindParameter(int mode) = 0;
  virtual int GetBindParameter() = 0;

  // A copy with all that this feature owns, in the given container or, when null, its own. Null when this feature does
  // not answer the interface.
  virtual QORISpecObject_var InstanciateForCopy(const QORUnicodeString& name, const QORIContainer_var& container,
                                                const char* interfaceName,
                                                QORBaseUnknown_Associations* associations = nullptr) = 0;
};

// Reads and writes the attributes of one feature by key. Early objects do not answer it.
class QORISpecAttrAccess : public QORInterface<QORISpecAttrAccess> {
 public:
  virtual QORISpecAttrKey_var GetAttrKey(const QORUnicodeString& name) = 0;  // null when this feature lacks it
  virtual QORISpecAttrKey_var GetAttrKey(const char* name) = 0;              // the same, faster
  virtual void ListAttrKeys(QORListValQORISpecAttrKey_var& keys) = 0;
  virtual int HasAttribute(const QORISpecAttrKey_var& key) = 0;

  // A list is valued from its first entry until Unset, even when it was emptied one by one.
  virtual int IsValued(const QORISpecAttrKey_var& key) = 0;
  virtual HRESULT Unset(const QORISpecAttrKey_var& key) = 0;

  virtual int GetInt(const QORISpecAttrKey_var& key, int position = 0) = 0;
  virtual double GetDouble(const QORISpecAttrKey_var& key, int position = 0) = 0;
  virtual unsigned char GetByte(const QORISpecAttrKey_var& key, int position = 0) = 0;
  virtual QORUnicodeString GetString(const QORISpecAttrKey_var& key, int position = 0) = 0;
  virtual QORISpecObject_var GetSpecObject(const QORISpecAttrKey_var& key, int position = 0) = 0;
  virtual HRESULT GetLinkable(const QORISpecAttrKey_var& key, QORFlavorParam flavor, QORILinkableObject_var& object,
                              int position = 0) = 0;
  virtual _SEQUENCE_octet GetLinkName(const QORISpecAttrKey_var& key, int position = 0) = 0;  // empty when none

  virtual HRESULT SetInt(const QORISpecAttrKey_var& key, int value, int position = 0) = 0;
  virtual HRESULT SetDouble(const QORISpecAttrKey_var& key, double value, int position = 0) = 0;
  virtual HRESULT SetByte(const QORISpecAttrKey_var& key, unsigned char value, int position = 0) = 0;  // Booleans too
  virtual HRESULT SetString(const QORISpecAttrKey_var& key, const QORUnicodeString& value, int position = 0) = 0;
  // Into an owning attribute: a feature without father gets this one as its father. Null is allowed.
  virtual HRESULT SetSpecObject(const QORISpecAttrKey_var& key, const QORISpecObject_var& value, int position = 0) = 0;
  virtual HRESULT SetLinkable(const QORISpecAttrKey_var& key, const QORILinkableObject_var& value,
                              int position = 0) = 0;
  // The target may be in a document that is not loaded.
  virtual HRESULT SetLinkName(const QORISpecAttrKey_var& key, const _SEQUENCE_octet& name, int position = 0) = 0;

  virtual int GetListSize(const QORISpecAttrKey_var& key) = 0;
  virtual HRESULT RemoveAt(const QORISpecAttrKey_var& key, int position) = 0;  // later entries move down
  virtual HRESULT RemoveObject(const QORISpecAttrKey_var& key, const QORISpecObject_var& value) = 0;  // its first entry
};

// One attribute of one feature, with the operations of QORISpecAttrAccess.
class QORISpecAttribute : public QORInterface<QORISpecAttribute> {
 public:
  virtual QORISpecObject_var GetOwner() = 0;
  virtual QORISpecAttrKey_var GetKey() = 0;

  virtual int IsValued() = 0;
  virtual HRESULT Unset() = 0;
  virtual int GetInt(int position = 0) = 0;
  virtual double GetDouble(int position = 0) = 0;
  virtual unsigned char GetByte(int position = 0) = 0;
  virtual QORUnicodeString GetString(int position = 0) = 0;
  virtual QORISpecObject_var GetSpecObject(int position = 0) = 0;
  virtual HRESULT GetLinkable(QORFlavorParam flavor, QORILinkableObject_var& object, int position = 0) = 0;
  virtual _SEQUENCE_octet GetLinkName(int position = 0) = 0;
  virtual HRESULT SetInt(int value, int position = 0) = 0;
  virtual HRESULT SetDouble(double value, int position = 0) = 0;
  virtual HRESULT SetByte(unsigned char value, int position = 0) = 0;
  virtual HRESULT SetString(const QORUnicodeString& value, int position = 0) = 0;
  virtual HRESULT SetSpecObject(const QORISpecObject_var& value, int position = 0) = 0;
  virtual HRESULT SetLinkable(const QORILinkableObject_var& value, int position = 0) = 0;
  virtual HRESULT SetLinkName(const _SEQUENCE_octet& name, int position = 0) = 0;
  virtual int GetListSize() = 0;
  virtual HRESULT RemoveAt(int position) = 0;
  virtual HRESULT RemoveObject(const QORISpecObject_var& value) = 0;
};

class LifeCycleObject : public QORInterface<LifeCycleObject> {
 public:
  virtual void remove(int mode) = 0;  // deletes the object; closing a document does not come here
};

// Named values of a feature or early object, copied and undone with it.
class QORIProperty : public QORInterface<QORIProperty> {
 public:
  virtual int HasProperty(const QORUnicodeString& name) = 0;
  virtual HRESULT GetProperty(const QORUnicodeString& name, CORBAAny& value) = 0;  // absent: E_FAIL, value untouched
  virtual HRESULT SetProperty(const QORUnicodeString& name, const CORBAAny& value) = 0;
  virtual HRESULT RemoveProperty(const QORUnicodeString& name) = 0;  // absent: S_OK
};

// Answered by features that carry the list "_FtrList".
class QORIDescendants : public QORInterface<QORIDescendants> {
 public:
  virtual HRESULT Append(const QORISpecObject_var& child) = 0;
};

// How every feature behaves unless a class of its own type says otherwise; base of such classes.
class QORSpecObjectExt : public QORImplements<QORISpecObject, LifeCycleObject> {
  QOR_CLASS(QORSpecObjectExt, QORBaseUnknown, QORCodeExtension, "Feature")

 public:
  QORSpecObjectExt();

  QORUnicodeString GetName() override;
  QORUnicodeString GetType() override;
  QORISpecObject_var GetReference() override;
  QORISpecObject_var GetFather() override;
  HRESULT ChangeFather(const QORUnicodeString& listOnFather, const QORISpecObject_var& newFather,
                       const QORUnicodeString& listOnNewFather) override;
  QORIContainer_var GetFeatContainer() override;
  HRESULT Synchronize() override;
  QORISpecAttribute_var AddAttribute(const QORUnicodeString& name, int kind, int quality) override;
  QORISpecAttribute_var AddAttribute(const QORUnicodeString& name, int list, int elementKind, int quality) override;
  HRESULT RemoveAttribute(const QORUnicodeString& name) override;
  QORISpecAttribute_var GetAttribute(const QORUnicodeString& name) override;
  void ListPointing(QORListValQORISpecAttribute_var& links) override;
  void Remove(const QORBaseUnknown_var& component, int flag) override;
  int Update(QORBaseUnknown_var domain) override;
  int Build() override;  // 0, computes nothing
  // Asked after each successful Build of an update: whether what depends on this feature has to be built as well.
  virtual bool HasChanged() { return true; }
  unsigned char IsUpToDate(QORBaseUnknown_var domain) override;
  void SetUpToDate(int flag) override;
  int GetUpdateStamp() override;
  void SetBindParameter(int mode) override;
  int GetBindParameter() override;
  QORISpecObject_var InstanciateForCopy(const QORUnicodeString& name, const QORIContainer_var& container,
                                        const char* interfaceName,
                                        QORBaseUnknown_Associations* associations = nullptr) override;

  // Sends the deletion events, removes what the feature owns, leaves father and container.
  void remove(int mode) override;

  void MarkForRebuild();
  static int ActiveUpdate();  // 1 while the update of a whole document runs

 private:
  QORFeature* record_;  // never null
};

// The same removal for a type that has a deletion behaviour of its own.
class QORSpecLifeCycleObjectExt : public QORImplements<LifeCycleObject> {
  QOR_CLASS(QORSpecLifeCycleObjectExt, QORBaseUnknown, QORCodeExtension)
 public:
  void remove(int mode) override;
};

HRESULT QORDeleteFeature(const QORBaseUnknown_var& object);  // through the father when there is one
void QORLetRest(const QORBaseUnknown_var& feature);          // it and its parts drop their idle extensions
// Updates every top feature in order of creation. What can't be updated, wherever it is, stops nobody else: the answer
// is E_FAIL then, the last error names it, and the log all of them. So it is told once of an annotation that has just
// lost what it points at, which stays where it was.
HRESULT QORUpdateContainer(const QORIContainer_var& container);

struct QORSpecObjServices {
  // 1 unless set otherwise. Only balloons ask for it, that of their view: with 0 they keep their numbers.
  static HRESULT GetUpdFlg(const QORISpecObject_var& object, int& flag);
  static HRESULT SetUpdFlg(const QORISpecObject_var& object, int flag);
  static QORSpecTransaction* GetCurrentTransaction(const QORISpecObject_var& object);  // null outside one
  static HRESULT SetSpecObject(const QORISpecObject_var& object, const QORISpecAttrKey_var& key,
                               const _SEQUENCE_octet& name, int position);
};

struct QORDbiUpdateToolbox {
  static HRESULT GetViewUpdateStatus(const QORBaseUnknown_var& view, int& status);  // 0 up to date, 1 not
};

// What tests can see and inject.
struct QORFeatureProbe {
  static int GetModificationCount(const QORBaseUnknown_var& object);
  static int GetFacetKind(const QORBaseUnknown_var& early, const QORUnicodeString& facet);  // 0: no such facet
  static void Hide(const QORBaseUnknown_var& object, const char* interfaceName, bool hidden);
};
