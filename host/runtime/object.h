// The object model: counted objects, handles, metaclasses, and the dictionary that binds classes to the interfaces they
// answer for a type of object.
//
// An object (a feature, a cell, a notification) may have extensions: one instance for each class that is bound to its
// type, made when an interface of that class is first asked for and kept with the object. Queries on an extension ask
// its object, so any interface of an object leads to any other.
//
// A class that answers interfaces derives from them and says for which type it does so:
//
//   class QORDrwText : public QORImplements<QORIDrwText> {
//     QOR_CLASS(QORDrwText, QORBaseUnknown, QORDataExtension, "DrwText")
//    public: ...
//   };
//   QOR_TIE(QORDrwText, QORIDrwText)   // in its source file
//
// Rules for such classes: bases only through QORImplements; a derived class repeats in its own QOR_TIE the interfaces
// that its base class is bound to; an extension never keeps a counted handle to its own object; nothing throws out of a
// destructor or ChangeComponentState.
#pragma once

#include <initializer_list>
#include <memory>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

#include "host/runtime/base.h"

class QORBaseUnknown;
class QORBaseUnknown_Associations;
class QORMetaClass;

// Null for a handle of any type.
struct NULL_varType {};
inline constexpr NULL_varType NULL_var;

[[noreturn]] void QORThrowNullHandle(const char* className);

// X_var: a handle that holds one reference. Where X is only declared, a handle can be passed, copied, stored and
// destroyed: whoever filled the first one has left word how its object is counted.
//
// A pointer may be taken from a handle that has a name, never from a temporary one, whose object could die with it.
template <class T>
class QORVar {
  using Pointer [[gnu::may_alias]] = T*;  // Receive lets others fill it in as void*
  using Counter = void (*)(T* object, bool add);

 public:
  QORVar() = default;
  QORVar(std::nullptr_t) {}
  QORVar(NULL_varType) {}
  QORVar(const QORVar& other) : object_(other.object_) {
    if (object_) count(object_, true);
  }
  QORVar(QORVar&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}

  // Adds a reference. A T stays the same pointer; any other object is asked for T, which gives null when it does not
  // answer.
  template <class U>
  QORVar(U* object) {
    if (object) Take(object);
  }
  template <class U>
  QORVar(const QORVar<U>& other) : QORVar(static_cast<U*>(other)) {}

  ~QORVar() { Drop(); }

  QORVar& operator=(QORVar other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  // Takes over the reference that the creator of a new object has.
  static QORVar Adopt(T* object) {
    QORVar handle;
    handle.object_ = object;
    count = Count;
    return handle;
  }

  // Empties the handle and lets a "T** out" argument fill it with a reference of its own.
  T** Receive() {
    Drop();
    object_ = nullptr;
    count = Count;
    return reinterpret_cast<T**>(&object_);
  }
  // The same for an "identifier, void** out" pair: auto out = handle.ReceiveAny(); GetX(out.iid, out.object).
  struct Out {
    const IID& iid;
    void** object;
  };
  Out ReceiveAny() { return {T::ClassId(), reinterpret_cast<void**>(Receive())}; }

  T* operator->() const {
    if (!object_) QORThrowNullHandle(T::ClassName());
    return object_;
  }
  T& operator*() const { return *operator->(); }

  operator T*() const& { return object_; }
  operator T*() const&& = delete;
  explicit operator bool() const { return object_ != nullptr; }

 private:
  static void Count(T* object, bool add) {
    if (add)
      object->AddRef();
    else
      object->Release();
  }
  template <class U>
  void Take(U* object) {
    static_assert(sizeof(T) && sizeof(U), "a pointer needs the declaration of its class");
    count = Count;
    if constexpr (std::is_convertible_v<U*, T*>) {
      object_ = object;
      object->AddRef();
    } else {
      static_assert(std::is_same_v<typename T::QORSelf, T>,
                    "this class is no interface of its own: it lacks QOR_INTERFACE");
      void* answer = nullptr;
      const_cast<std::remove_const_t<U>*>(object)->QueryInterface(T::ClassId(), &answer);
      object_ = static_cast<T*>(answer);
    }
  }
  void Drop() {
    if (object_) count(object_, false);
  }

  inline static Counter count = nullptr;
  Pointer object_ = nullptr;
};
using QORBaseUnknown_var = QORVar<QORBaseUnknown>;

enum ENUMTypeOfClass {
  QORImplementation = 1,
  QORDataExtension = 2,
  QORCodeExtension = 3,
  QORInterfaceExtension = 4,
  QORInterfaceClass = 8
};

// The root of all counted objects, interfaces and extensions.
class QORBaseUnknown {
 public:
  using QORSelf = QORBaseUnknown;
  using Associations = QORBaseUnknown_Associations;

  // A new object has one reference, its creator's; a copy too.
  QORBaseUnknown();
  QORBaseUnknown(const QORBaseUnknown&) : QORBaseUnknown() {}
  QORBaseUnknown& operator=(const QORBaseUnknown&) { return *this; }
  virtual ~QORBaseUnknown();

  // The interface with one reference; E_NOINTERFACE and null when it is not answered. An extension asks its object.
  virtual HRESULT QueryInterface(const IID& iid, void** out);

  // The object dies when its last reference goes. A reference on an extension holds its object too.
  unsigned AddRef() {
    if (object_) ++object_->references_;
    return ++references_;
  }
  unsigned Release() {
    const bool mayEnd = object_ ? !attached_ || object_->references_ == 1 : references_ == 1;
    if (mayEnd) return ReleaseLast();
    if (object_) --object_->references_;
    return --references_;
  }

  // Level 0 the object, level 1 the extension that answers this pointer (the object where there is none). Not counted.
  QORBaseUnknown* GetImpl(int level = 0) const;

  // Of an object its type, of an extension, which most handles point at, the extension's class.
  virtual QORMetaClass* GetMetaObject() const;
  const char* IsA() const;                     // the name of GetMetaObject(); one address for each name in the process
  int IsAKindOf(const char* className) const;  // by registered bases; an extension also counts as what its object is

  virtual int IsEqual(const QORBaseUnknown* other) const;  // the same object, whatever interface either pointer holds
  virtual int IsNull() const;                              // 1 = removed, or its document is closed, but still held

  // Told to extensions: 0 alive, 1 going, 2 gone. Overrides end with the base's.
  virtual HRESULT ChangeComponentState(int from, int to, void* context);
  // On removal of the object and when its document closes: tells all extensions (0, 1), then (1, 2), and forgets them.
  // One that is still held dies with its last handle. Called again by an extension that is being told: nothing happens.
  void DropExtensions();
  // Lets go of extensions that nobody holds and that keep no data: the next query makes them again. Call it where
  // nothing is being done with the object, as pointers from QORExtensionOf may end here.
  void DropIdleExtensions();

  static const IID& ClassId();
  static const char* ClassName() { return "QORBaseUnknown"; }
  static QORMetaClass* MetaObject();

  // For the templates below.
  struct Made {
    QORBaseUnknown* root = nullptr;
    void* self = nullptr;  // the same object as a pointer to exactly its class
  };
  void* Extension(QORMetaClass* extensionClass, Made (*make)());

 private:
  friend class QORBaseUnknown_WR;
  struct Companions;  // extensions and weak references: most objects have none
  Companions& GetCompanions();
  HRESULT AskAll(const IID& iid, void** out);  // all that may answer
  void* MakeExtension(QORMetaClass* extensionClass, Made (*make)());
  void ForgetWeakReferences();
  unsigned ReleaseLast();  // perhaps the last one
  void Destroy();

  QORBaseUnknown* object_;  // extended by this one; null for an object
  std::unique_ptr<Companions> companions_;
  unsigned references_ = 1;
  bool attached_ = false;  // an extension that its object still lists
  enum class Dropping : unsigned char { No, Telling, Deleting };
  Dropping dropping_ = Dropping::No;  // its extensions: told that they go, then deleted
};
using IUnknown = QORBaseUnknown;
inline constexpr IID IID_QORBaseUnknown = "QORBaseUnknown";
inline constexpr IID IID_IUnknown = IID_QORBaseUnknown;
inline constexpr CLSID CLSID_QORBaseUnknown = IID_QORBaseUnknown;  // a query for it gives the object itself

// Handles and pointers are equal when they lead to the same object, or are both null.
template <class T, class U>
bool operator==(const QORVar<T>& a, const QORVar<U>& b) {
  const QORBaseUnknown* first = static_cast<T*>(a);
  const QORBaseUnknown* second = static_cast<U*>(b);
  return first == second || (first && second && first->GetImpl() == second->GetImpl());
}
template <class T, class U>
bool operator==(const QORVar<T>& a, U* b) {
  const QORBaseUnknown* first = static_cast<T*>(a);
  return first == b || (first && b && first->GetImpl() == static_cast<const QORBaseUnknown*>(b)->GetImpl());
}
template <class T>
bool operator==(const QORVar<T>& a, std::nullptr_t) {
  return !a;
}

// A weak reference to an object, through whatever interface it is given. Get gives null once the object is gone, and
// while it reports IsNull.
class QORBaseUnknown_WR {
 public:
  QORBaseUnknown_WR() = default;
  QORBaseUnknown_WR(const QORBaseUnknown* target) : QORBaseUnknown_WR(Exactly, target ? target->GetImpl() : nullptr) {}
  QORBaseUnknown_var Get() const;
  // The object itself, which may be gone. True also while it reports IsNull.
  bool PointsAt(const QORBaseUnknown* object) const { return target_ && object && *target_ == object; }

 protected:
  enum Exact { Exactly };
  QORBaseUnknown_WR(Exact, QORBaseUnknown* target);

 private:
  std::shared_ptr<QORBaseUnknown*> target_;
};

// The same for who wants to be called back: to exactly this object or extension. An extension ends when it is dropped.
class QORSubscriber_WR : QORBaseUnknown_WR {
 public:
  using QORBaseUnknown_WR::Get;
  using QORBaseUnknown_WR::PointsAt;
  explicit QORSubscriber_WR(QORBaseUnknown* subscriber) : QORBaseUnknown_WR(Exactly, subscriber) {}
};

// Says whether an extension applies to an object: 1 = yes. Asked on each query.
using QORCondition = int (*)(QORBaseUnknown* object);

// A type that a class extends, written as a plain text or as {"Type", condition}.
struct QORExtended {
  QORExtended(const char* lateType, QORCondition condition = nullptr) : lateType(lateType), condition(condition) {}
  const char* lateType;
  QORCondition condition;
};

// Describes a class, an interface or a type of object by name. Lives for ever.
class QORMetaClass {
 public:
  const char* GetName() const { return name_.c_str(); }
  const IID& GetIID() const { return iid_; }
  ENUMTypeOfClass GetKind() const { return kind_; }
  QORMetaClass* GetBase() const { return base_; }
  int IsAKindOf(const char* className) const;

  static QORMetaClass* Find(const char* name);      // null when unknown; interfaces too
  static QORMetaClass* LateType(const char* name);  // found or made; one that nobody declares is a problem (see below)
  static QORMetaClass* DeclareLateType(const char* name, const char* base);  // completes an earlier mention

  // What is wrong with the bindings, a line each: a binding on an undeclared type, an interface bound twice on a type,
  // a binding of a base class that a derived class does not repeat.
  static std::vector<std::string> Problems();

  // For the macros below.
  static QORMetaClass* MakeInterface(const char* name, const IID& iid, QORMetaClass* base,
                                     void* (*cast)(QORBaseUnknown*), void* (*castToBase)(void*));
  static QORMetaClass* MakeClass(const char* name, QORMetaClass* base, ENUMTypeOfClass kind,
                                 void* (*cast)(QORBaseUnknown*), const std::type_info& type,
                                 std::initializer_list<QORExtended> extended);

 private:
  friend struct QORFillDictionary;
  friend struct QORDictionary;
  friend class QORBaseUnknown;
  friend QORBaseUnknown_var QORQuery(QORBaseUnknown* object, const IID& iid);

  struct Binding {
    QORMetaClass* answeringClass;
    QORMetaClass* itf;
    void* (*create)(QORBaseUnknown*);
    void* (*findIn)(void* extension);  // the interface in one that is there already
    QORCondition condition;
    bool isOwnType;  // the type is the first one that the class extends
  };
  struct Extends {
    QORMetaClass* lateType;
    QORCondition condition;
  };

  std::string name_;
  IID iid_;
  ENUMTypeOfClass kind_ = QORImplementation;
  QORMetaClass* base_ = nullptr;
  bool declared_ = false;
  void* (*cast_)(QORBaseUnknown*) = nullptr;
  void* (*castToBase_)(void*) = nullptr;
  const std::type_info* type_ = nullptr;
  std::vector<Extends> extends_;   // types that this class extends
  std::vector<Binding> bindings_;  // interfaces answered for this type
};

// Enters one binding into the dictionary; written by QOR_TIE and QOR_BOA.
struct QORFillDictionary {
  QORFillDictionary(QORMetaClass* answeringClass, QORMetaClass* itf, void* (*create)(QORBaseUnknown*),
                    void* (*findIn)(void* extension));
};

// ------------------------------------------------------------------------------------------------------------
// Interfaces

template <class T>
void* QORCastTo(QORBaseUnknown* object) {
  return dynamic_cast<T*>(object);
}
constexpr IID QORMakeIID(const char* name, const char* fixed = nullptr) { return fixed ? fixed : name; }
template <class Itf>
struct QORInterfaceInfo;

// One line above an interface: declares it, its handle and its identifier, which comes from the name unless a fixed one
// is given.
#define QOR_INTERFACE(Name, ...)                                                  \
  class Name;                                                                     \
  using Name##_var = QORVar<Name>;                                                \
  inline constexpr IID IID_##Name = QORMakeIID(#Name __VA_OPT__(, ) __VA_ARGS__); \
  template <>                                                                     \
  struct QORInterfaceInfo<Name> {                                                 \
    static constexpr const char* name = #Name;                                    \
    static constexpr const IID& id = IID_##Name;                                  \
  };

// Base of an interface. One that begins with the operations of another derives from it: QORInterface<Itf, Other>.
template <class Itf, class Base = QORBaseUnknown>
class QORInterface : public virtual Base {
 public:
  using QORSelf = Itf;  // tells a class without a declaration of its own
  static const IID& ClassId() { return QORInterfaceInfo<Itf>::id; }
  static const char* ClassName() { return QORInterfaceInfo<Itf>::name; }
  static QORMetaClass* MetaObject() {
    static QORMetaClass* const meta =
        QORMetaClass::MakeInterface(ClassName(), ClassId(), Base::MetaObject(), QORCastTo<Itf>,
                                    [](void* itf) -> void* { return static_cast<Base*>(static_cast<Itf*>(itf)); });
    return meta;
  }

 protected:
  QORInterface() { MetaObject(); }
};

// ---------------------------------------------------------------------------------------------------------------
// Classes

template <class... Itf>
class QORImplements : public virtual QORBaseUnknown, public virtual Itf... {};

// First line of a counted class: the class, the base that IsAKindOf knows, its kind, and the types that it extends, its
// own first.
#define QOR_CLASS(Class, MetaBase, Kind, ...)                                                                          \
 public:                                                                                                               \
  using QORSelf = Class;                                                                                               \
  static constexpr ENUMTypeOfClass QORKind = Kind;                                                                     \
  static const IID& ClassId() { return MetaObject()->GetIID(); }                                                       \
  static const char* ClassName() { return #Class; }                                                                    \
  static QORMetaClass* MetaObject() {                                                                                  \
    static QORMetaClass* const meta =                                                                                  \
        QORMetaClass::MakeClass(#Class, MetaBase::MetaObject(), Kind, QORCastTo<Class>, typeid(Class), {__VA_ARGS__}); \
    return meta;                                                                                                       \
  }                                                                                                                    \
  QORMetaClass* GetMetaObject() const override { return MetaObject(); }                                                \
                                                                                                                       \
 private:

// First line of a class that is not counted (geometry wrappers and the like): IsA and IsAKindOf. The root has the base
// void.
#define QOR_PLAIN_CLASS(Class, MetaBase)                                                                             \
 public:                                                                                                             \
  static const char* ClassName() { return #Class; }                                                                  \
  static QORMetaClass* MetaObject() {                                                                                \
    static QORMetaClass* const meta =                                                                                \
        QORMetaClass::MakeClass(#Class, QORMetaObjectOf<MetaBase>(), QORImplementation, nullptr, typeid(Class), {}); \
    return meta;                                                                                                     \
  }                                                                                                                  \
  virtual QORMetaClass* GetMetaObject() const { return MetaObject(); }                                               \
  virtual const char* IsA() const { return GetMetaObject()->GetName(); }                                             \
  virtual int IsAKindOf(const char* className) const { return GetMetaObject()->IsAKindOf(className); }               \
                                                                                                                     \
 private:

template <class Base>
QORMetaClass* QORMetaObjectOf() {
  if constexpr (std::is_void_v<Base>)
    return nullptr;
  else
    return Base::MetaObject();
}

template <class Class>
[[gnu::noinline]] QORBaseUnknown::Made QORMake() {
  if constexpr (std::is_default_constructible_v<Class>) {
    Class* made = new Class;
    return {made, made};
  } else {
    return {};
  }
}

// This very object as a T, or null. What an interface pointer points at is the extension that answers it.
template <class T>
T* QORCast(const QORBaseUnknown* object) {
  return dynamic_cast<T*>(const_cast<QORBaseUnknown*>(object));
}

// The one instance of exactly class C on the object behind the pointer, made if need be; null when C does not extend
// its type. Not counted: it lives as long as the extension.
template <class C>
C* QORExtensionOf(QORBaseUnknown* object) {
  static_assert(std::is_same_v<typename C::QORSelf, C>, "this class lacks QOR_CLASS");
  if constexpr (C::QORKind == QORImplementation)
    return dynamic_cast<C*>(object ? object->GetImpl() : nullptr);
  else
    return object ? static_cast<C*>(object->Extension(C::MetaObject(), QORMake<C>)) : nullptr;
}

// What a creation function answers: the interface with one reference. A null object gives a free instance of the class.
template <class Class, class Itf>
void* QORInterfaceOf(QORBaseUnknown* object) {
  static_assert(!std::is_abstract_v<Class>, "this class lacks an operation of its interfaces");
  static_assert(std::is_base_of_v<Itf, Class>, "this class does not derive from the interface it is bound to");
  Class* answer = object ? QORExtensionOf<Class>(object) : static_cast<Class*>(QORMake<Class>().self);
  if (answer && object) answer->AddRef();
  return static_cast<Itf*>(answer);
}

// The same in an extension that is there already, given as a pointer to exactly its class. Not counted.
template <class Class, class Itf>
void* QORInterfaceIn(void* extension) {
  return static_cast<Itf*>(static_cast<Class*>(extension));
}

// --------------------------------------------------------------------------------------------------------------
// Bindings

// Bind a class to the interfaces that it answers, at global scope in its source file. For each interface a creation
// function is exported (CreateTIE or CreateBOA, interface, class) and entered in the dictionary.
#define QOR_TIE(Class, ...) QOR_EXPAND(QOR_BIND(CreateTIE, Class, __VA_ARGS__))
#define QOR_BOA(Class, ...) QOR_EXPAND(QOR_BIND(CreateBOA, Class, __VA_ARGS__))

#define QOR_BIND(Create, Class, Itf, ...)                                                                    \
  extern "C" QOR_EXPORT void* Create##Itf##Class(QORBaseUnknown* object) {                                   \
    return QORInterfaceOf<Class, Itf>(object);                                                               \
  }                                                                                                          \
  static const QORFillDictionary Create##Itf##Class##_entry(Class::MetaObject(), Itf::MetaObject(),          \
                                                            Create##Itf##Class, QORInterfaceIn<Class, Itf>); \
  __VA_OPT__(QOR_BIND_NEXT QOR_PARENS(Create, Class, __VA_ARGS__))
#define QOR_BIND_NEXT() QOR_BIND
#define QOR_PARENS ()
#define QOR_EXPAND(...) QOR_EXPAND3(QOR_EXPAND3(QOR_EXPAND3(QOR_EXPAND3(__VA_ARGS__))))  // up to 80 interfaces
#define QOR_EXPAND3(...) QOR_EXPAND2(QOR_EXPAND2(QOR_EXPAND2(QOR_EXPAND2(__VA_ARGS__))))
#define QOR_EXPAND2(...) QOR_EXPAND1(QOR_EXPAND1(QOR_EXPAND1(QOR_EXPAND1(__VA_ARGS__))))
#define QOR_EXPAND1(...) __VA_ARGS__

// What answers the interface for the object, where only its identifier or name is known; null when nothing does.
QORBaseUnknown_var QORQuery(QORBaseUnknown* object, const IID& iid);
QORBaseUnknown_var QORQueryByName(QORBaseUnknown* object, const char* interfaceName);

// A free instance of the class that answers the interface for a type, with one reference; E_NOINTERFACE when none does.
HRESULT QORCreateByName(const char* lateType, const IID& iid, void** out);

// One named creation function; Create gives null for an unknown name.
struct QORNamedCreator {
  QORNamedCreator(const char* name, void* (*create)());
  static void* Create(const char* name);
};

// Objects that let another object answer an interface for them. Process-wide; both sides are held weakly.
struct QORDelegation {
  static void SetDelegate(QORBaseUnknown* object, QORBaseUnknown* delegate);
  static void RemoveDelegate(QORBaseUnknown* object, QORBaseUnknown* delegate);
  // S_OK: `pending` holds the delegate's interface with one reference. The object must be of the given type.
  static HRESULT canDelegate(const char* lateType, QORBaseUnknown* object, void** pending, const IID& iid);
};
