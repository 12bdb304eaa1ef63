/*
 * Answers queries for an interface by finding, creating, counting and dropping extensions of an
 * object. Static registrations fill the metaclasses with bindings. A query turns the object's type
 * and an identifier into a ranked, cached list of answers, then reuses an attached extension or
 * runs a creation function, which comes back through Extension and MakeExtension. A reference on
 * an extension counts on its object too, so the object outlives its held extensions.
 * DropExtensions tells the extensions that they go before it deletes them. The tables and counts
 * are shared without locks, so use must stay on one thread at a time.
 */
#include "host/runtime/object.h"

#include <cxxabi.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <span>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <utility>

#include "host/runtime/exact_cast.h"
#include "host/runtime/system.h"

// ------------------------------------------------------------------------------------------------------------
// Dictionary

namespace {

// What a type answers for an interface, best first.
struct Answer {
  void* (*create)(QORBaseUnknown*);
  void* (*findIn)(void* extension);
  QORCondition condition;
  QORMetaClass* answeringClass;
  std::vector<void* (*)(void*)> casts;  // from the bound interface up to the one asked for
};
// An empty list is kept as well, so the bindings are searched once for a question that no type
// answers.
struct AnswerList {
  std::vector<Answer> answers;
  // Of the first one, where it needs no cast.
  struct Best {
    // Stays null when there is no answer or the first one needs casts. QueryInterface then finds
    // no attached extension for it and leaves the question to AskAll.
    const QORMetaClass* answeringClass = nullptr;
    void* (*findIn)(void* extension) = nullptr;
    QORCondition condition = nullptr;
  } best;
  // Where no type answers, the object's own C++ bases may.
  mutable QORBasePlace base;

  // The pointer leads into the object itself, so the reference is counted on the object alone.
  // When there is no such base, the caller's pointer is left null.
  HRESULT GiveBase(QORBaseUnknown* object, void** out) const {
    *out = base.Find(object);
    if (!*out) return E_NOINTERFACE;
    object->AddRef();
    return S_OK;
  }
};

struct Question {
  const QORMetaClass* type = nullptr;
  IID iid;
  friend bool operator==(const Question&, const Question&) = default;
};
struct QuestionHash {
  std::size_t operator()(const Question& q) const {
    // The lowest bits of an allocated address hardly differ between metaclasses, so they are
    // shifted out before mixing.
    return q.iid.low ^ (reinterpret_cast<std::uintptr_t>(q.type) >> 4);
  }
};
struct IdentifierHash {
  std::size_t operator()(const IID& iid) const { return iid.low; }
};

}  // namespace

// Built on first use and never destroyed, so that the order in which static objects come and go does not matter.
struct QORDictionary {
  // The keys are views into name_ of the metaclasses themselves. They hold because metaclasses are
  // not freed and a name is set once, in FindOrMake.
  std::unordered_map<std::string_view, QORMetaClass*> byName;
  // Holds interfaces and classes alike. The first to register an identifier keeps it, as emplace
  // does not overwrite.
  std::unordered_map<IID, QORMetaClass*, IdentifierHash> interfaces;

  // Emptied by each new registration, which may come while an object is asked: what it reads stays until then.
  using Answers = std::unordered_map<Question, AnswerList, QuestionHash>;
  Answers answers;
  // Moving a map hands over its entries without changing their addresses, so a reference to a list
  // taken before a registration can still be read from here.
  std::vector<Answers> oldAnswers;
  // A depth and not a flag: a creation function can query again, and the inner question must not
  // free the lists that the outer one is still walking.
  int asked = 0;
  struct Asking {
    Asking() { ++Get().asked; }
    Asking(const Asking&) = delete;
    ~Asking() {
      QORDictionary& dictionary = Get();
      if (--dictionary.asked == 0 && !dictionary.oldAnswers.empty()) dictionary.oldAnswers.clear();
    }
  };
  // The last questions, found without a search. Each has its place here, which it shares with many others.
  struct Recent {
    Question question;
    const AnswerList* list = nullptr;
  };
  // Set up at compile time, so a hit in Find needs neither a first-use check nor a call of Get.
  static constinit std::array<Recent, 8192> recent;

  static QORDictionary& Get() {
    static QORDictionary& dictionary = *new QORDictionary;
    return dictionary;
  }

  QORMetaClass* FindOrMake(const char* name) {
    if (const auto found = byName.find(name); found != byName.end()) return found->second;
    auto* made = new QORMetaClass;
    made->name_ = name;
    made->iid_ = name;
    // The key must come from the stored name, because the caller's text may be shorter-lived than
    // the entry.
    byName.emplace(made->name_, made);
    return made;
  }

  QORMetaClass* FindInterface(const IID& iid) const {
    const auto found = interfaces.find(iid);
    return found == interfaces.end() ? nullptr : found->second;
  }

  // The steps up from one interface to another that it derives from; false when it does not.
  static bool CastsBetween(const QORMetaClass* from, const QORMetaClass* to, std::vector<void* (*)(void*)>& casts) {
    // With both the same, nothing is added and the result is true. After a false result the vector
    // still has the steps tried, so it must be thrown away.
    for (; from && from != to; from = from->base_) casts.push_back(from->castToBase_);
    return from != nullptr;
  }

  // For as long as the caller is asking.
  static const AnswerList& Find(const QORMetaClass* type, const IID& iid) {
    const std::size_t hash = QuestionHash()({type, iid});
    // Folding higher bits into the index lets them matter too, as the remainder by 8192 alone
    // would keep just the low 13. Two questions that share a place push each other out, which
    // costs a search and changes no answer.
    Recent& last = recent[(hash ^ hash >> 8) % recent.size()];
    // An unused place has a null type, which no object's question has, so its null list is not
    // read.
    return last.question.type == type && last.question.iid == iid ? *last.list : Remember(last, type, iid);
  }
  [[gnu::noinline]] static const AnswerList& Remember(Recent& last, const QORMetaClass* type, const IID& iid) {
    const Question question{type, iid};
    // The address stays good while the map grows, because rehashing an unordered_map does not move
    // its entries. ForgetAnswers must clear it before the map goes.
    last = {question, &Get().Look(question)};
    return *last.list;
  }
  const AnswerList& Look(const Question& question) {
    const auto [place, isNew] = answers.try_emplace(question);
    AnswerList& list = place->second;
    // The walk from the type up to its bases puts every answer bound to a derived type before
    // those of its base, whatever their rank within one type.
    if (const QORMetaClass* itf = isNew ? FindInterface(question.iid) : nullptr)
      for (const QORMetaClass* type = question.type; type; type = type->base_) AppendAnswers(type, itf, list.answers);
    // A first answer that needs casts is left out of best, because the quick path calls findIn and
    // applies no cast.
    if (!list.answers.empty() && list.answers[0].casts.empty()) {
      const Answer& first = list.answers[0];
      list.best = {first.answeringClass, first.findIn, first.condition};
    }
    return list;
  }
  void ForgetAnswers() {
    if (answers.empty()) return;  // as for most registrations, which come before the first question
    // These places point into the lists that are about to go, so they are emptied together with
    // them.
    recent.fill({});
    if (asked) oldAnswers.push_back(std::move(answers));
    // A moved-from map is valid but its content is unspecified, so it is cleared in both cases.
    answers.clear();
  }

  static void AppendAnswers(const QORMetaClass* type, const QORMetaClass* itf, std::vector<Answer>& list) {
    std::vector<std::pair<const QORMetaClass::Binding*, Answer>> level;
    for (const QORMetaClass::Binding& binding : type->bindings_) {
      Answer answer{binding.create, binding.findIn, binding.condition, binding.answeringClass, {}};
      // A binding to an unrelated interface is dropped here, together with the casts collected on
      // the way.
      if (CastsBetween(binding.itf, itf, answer.casts)) level.emplace_back(&binding, std::move(answer));
    }
    // The very interface before a derived one, the class's own type before further ones; the name decides between
    // equals.
    const auto rank = [](const auto& entry) {
      // Compared from left to right, with false before true: a direct binding of the own type (0,
      // false) precedes a direct one of a further type (0, true), and both precede a binding to an
      // interface one step below (1, false).
      return std::tuple(entry.second.casts.size(), !entry.first->isOwnType,
                        std::string_view(entry.second.answeringClass->GetName()));
    };
    std::sort(level.begin(), level.end(), [rank](const auto& a, const auto& b) { return rank(a) < rank(b); });
    for (auto& entry : level) list.push_back(std::move(entry.second));
  }

  // The condition under which a class extends an object; null when it does not extend its type at all.
  static const QORMetaClass::Extends* ExtensionOfType(const QORMetaClass* extensionClass, const QORMetaClass* type) {
    // The nearest type wins: an entry for the object's own type hides one for its base, including
    // that one's condition.
    for (; type; type = type->base_)
      for (const QORMetaClass::Extends& extends : extensionClass->extends_)
        if (extends.lateType == type) return &extends;
    return nullptr;
  }
};

constinit std::array<QORDictionary::Recent, 8192> QORDictionary::recent;

int QORMetaClass::IsAKindOf(const char* className) const {
  // Null is read as an empty name, since a string_view may not be made from a null pointer.
  const std::string_view wanted = className ? className : "";
  for (const QORMetaClass* meta = this; meta; meta = meta->base_)
    if (meta->name_ == wanted) return 1;
  return 0;
}

QORMetaClass* QORMetaClass::Find(const char* name) {
  const auto& byName = QORDictionary::Get().byName;
  const auto found = byName.find(name ? name : "");
  return found == byName.end() ? nullptr : found->second;
}

// The name must not be null here, unlike in Find. A type made this way stays undeclared until one
// of the functions below completes it.
QORMetaClass* QORMetaClass::LateType(const char* name) { return QORDictionary::Get().FindOrMake(name); }

QORMetaClass* QORMetaClass::DeclareLateType(const char* name, const char* base) {
  QORMetaClass* type = LateType(name);
  type->declared_ = true;
  // The base may be mentioned before its own declaration. Without a base given, one that is
  // already known is kept.
  if (base && *base) type->base_ = LateType(base);
  QORDictionary::Get().ForgetAnswers();
  return type;
}

QORMetaClass* QORMetaClass::MakeInterface(const char* name, const IID& iid, QORMetaClass* base,
                                          void* (*cast)(QORBaseUnknown*), void* (*castToBase)(void*)) {
  QORMetaClass* meta = LateType(name);
  // The first declaration wins. A mere mention through LateType has not set declared_, so it is
  // completed below and pointers taken to it earlier stay good.
  if (meta->declared_) return meta;
  meta->iid_ = iid;
  meta->kind_ = QORInterfaceClass;
  meta->base_ = base;
  meta->declared_ = true;
  meta->cast_ = cast;
  meta->castToBase_ = castToBase;
  QORDictionary::Get().interfaces.emplace(iid, meta);
  QORDictionary::Get().ForgetAnswers();
  return meta;
}

QORMetaClass* QORMetaClass::MakeClass(const char* name, QORMetaClass* base, ENUMTypeOfClass kind,
                                      void* (*cast)(QORBaseUnknown*), const std::type_info& type,
                                      std::initializer_list<QORExtended> extended) {
  QORMetaClass* meta = LateType(name);
  // Tests type_ and not declared_, because DeclareLateType may have declared a type of the same
  // name, and the class must still be able to add its cast, kind and extended types.
  if (meta->type_) return meta;
  meta->kind_ = kind;
  // A base given by DeclareLateType has precedence over the one from the class.
  if (!meta->base_) meta->base_ = base;
  meta->declared_ = true;
  meta->cast_ = cast;
  meta->type_ = &type;
  for (const QORExtended& each : extended) meta->extends_.push_back({LateType(each.lateType), each.condition});
  if (extended.size() == 0) meta->extends_.push_back({meta, nullptr});  // a class without a type is a type of its own
  // A class can be asked for by its identifier like an interface: an object of it answers with itself.
  QORDictionary::Get().interfaces.emplace(meta->iid_, meta);
  QORDictionary::Get().ForgetAnswers();
  return meta;
}

QORFillDictionary::QORFillDictionary(QORMetaClass* answeringClass, QORMetaClass* itf, void* (*create)(QORBaseUnknown*),
                                     void* (*findIn)(void* extension)) {
  bool isOwnType = true;
  for (const QORMetaClass::Extends& extends : answeringClass->extends_) {
    // One entry for each type the class extends, stored with the type so that a query need not go
    // through all classes. The class must have its extends_ filled already, which MakeClass does
    // before it returns.
    extends.lateType->bindings_.push_back({answeringClass, itf, create, findIn, extends.condition, isOwnType});
    isOwnType = false;
  }
  QORDictionary::Get().ForgetAnswers();
}

// --------------------------------------------------------------------------------------------------------------
// Problems

namespace {

// Walks the type information of the Itanium C++ ABI, as typeid alone cannot tell about bases. A
// type counts as derived from itself.
bool DerivesFrom(const std::type_info& derived, const std::type_info& base) {
  if (derived == base) return true;
  // This form stands for one public, non-virtual base at offset zero. Several or virtual bases, as
  // QORImplements gives, come in the second form; a class without bases has neither and ends the
  // search.
  if (const auto* single = dynamic_cast<const abi::__si_class_type_info*>(&derived))
    return DerivesFrom(*single->__base_type, base);
  if (const auto* several = dynamic_cast<const abi::__vmi_class_type_info*>(&derived))
    for (unsigned i = 0; i < several->__base_count; ++i)
      if (DerivesFrom(*several->__base_info[i].__base_type, base)) return true;
  return false;
}

}  // namespace

std::vector<std::string> QORMetaClass::Problems() {
  std::vector<std::string> problems;
  std::vector<const QORMetaClass*> types;
  for (const auto& entry : QORDictionary::Get().byName) types.push_back(entry.second);

  for (const QORMetaClass* type : types) {
    if (!type->bindings_.empty() && !type->declared_)
      problems.push_back("type " + type->name_ + " is extended by " + type->bindings_[0].answeringClass->name_ +
                         " but declared nowhere");

    for (std::size_t i = 0; i < type->bindings_.size(); ++i)
      for (std::size_t k = i + 1; k < type->bindings_.size(); ++k) {
        const Binding& a = type->bindings_[i];
        const Binding& b = type->bindings_[k];
        // Two bindings with a condition on either side are not reported, since they may be meant
        // for different objects.
        if (a.itf == b.itf && !a.condition && !b.condition)
          problems.push_back(a.itf->name_ + " is bound twice on " + type->name_ + ": by " + a.answeringClass->name_ +
                             " and " + b.answeringClass->name_);
      }

    // Where a derived class extends a type or one above it, a query for what only its base class is bound to would make
    // a second extension beside it.
    for (const Binding& derived : type->bindings_) {
      // Such a class is the object itself and not an extension, so no second instance can arise
      // beside it.
      if (derived.answeringClass->kind_ == QORImplementation) continue;
      for (const QORMetaClass* above = type; above; above = above->base_)
        for (const Binding& base : above->bindings_) {
          const bool isBase = base.answeringClass != derived.answeringClass && base.answeringClass->type_ &&
                              DerivesFrom(*derived.answeringClass->type_, *base.answeringClass->type_);
          if (!isBase) continue;
          // A binding to an interface derived from the base's one counts as a repeat too, because
          // a query for the base interface reaches it by casts.
          const bool repeated = std::any_of(type->bindings_.begin(), type->bindings_.end(), [&base](const Binding& b) {
            std::vector<void* (*)(void*)> casts;
            return b.answeringClass != base.answeringClass && QORDictionary::CastsBetween(b.itf, base.itf, casts);
          });
          if (!repeated)
            problems.push_back(derived.answeringClass->name_ + " on " + type->name_ + " does not repeat " +
                               base.itf->name_ + ", to which its base class " + base.answeringClass->name_ +
                               " is bound");
        }
    }
  }
  std::sort(problems.begin(), problems.end());
  // The same pair can be met through several bindings of the derived class, giving equal lines.
  // Sorting brings them together, and makes the order independent of the hash table.
  problems.erase(std::unique(problems.begin(), problems.end()), problems.end());
  return problems;
}

// ---------------------------------------------------------------------------------------------------------------
// Objects

struct QORBaseUnknown::Companions {
  struct Extended {
    QORMetaClass* extensionClass;
    Made made;
  };
  std::vector<Extended> extensions;
  std::shared_ptr<QORBaseUnknown*> weak;  // what weak references share

  const Made* Find(const QORMetaClass* extensionClass) const {  // null when there is none
    for (const Extended& extension : extensions)
      if (extension.extensionClass == extensionClass) return &extension.made;
    return nullptr;
  }
};

namespace {

// The object that the next constructed root will extend: known from the first line of an extension's constructor.
QORBaseUnknown* objectBeingExtended = nullptr;

// The extensions under construction, so that one that asks for itself in its constructor is stopped.
struct Construction {
  const QORBaseUnknown* object;
  const QORMetaClass* extensionClass;
};
std::vector<Construction>& Constructions() {
  static auto& constructions = *new std::vector<Construction>;
  return constructions;
}

// Added while an object is destroyed, because it and its extensions may still make and release handles to it.
constexpr unsigned Pinned = 1u << 30;

}  // namespace

// Cleared at once, so that other counted objects created in the rest of the extension's
// constructor become objects of their own.
QORBaseUnknown::QORBaseUnknown() : object_(objectBeingExtended) { objectBeingExtended = nullptr; }

QORBaseUnknown::~QORBaseUnknown() {
  if (!companions_) return;
  if (!companions_->extensions.empty()) {  // an object on the stack
    references_ += Pinned;
    DropExtensions();
  }
  ForgetWeakReferences();
}

void QORBaseUnknown::ForgetWeakReferences() {
  // All weak references share this one cell, so a single write empties them. The exchanged pointer
  // lives until the end of the statement, which keeps the cell there for the write even when
  // nobody else shares it.
  if (companions_ && companions_->weak) *std::exchange(companions_->weak, nullptr) = nullptr;
}

void QORBaseUnknown::Destroy() {
  references_ = Pinned;
  // Done before any destructor runs, so that Get cannot hand out a handle to a half-destroyed
  // object.
  ForgetWeakReferences();
  delete this;
}

QORBaseUnknown::Companions& QORBaseUnknown::GetCompanions() {
  if (!companions_) companions_ = std::make_unique<Companions>();
  return *companions_;
}

QORBaseUnknown* QORBaseUnknown::GetImpl(int level) const {
  return const_cast<QORBaseUnknown*>(level == 0 && object_ ? object_ : this);
}

HRESULT QORBaseUnknown::QueryInterface(const IID& iid, void** out) {
  if (!out) return E_INVALIDARG;
  // From here on this is the object, so the extensions and counts below are its own.
  if (object_) return object_->QueryInterface(iid, out);
  // Nearly always an extension answers that is there already, or nothing does.
  const AnswerList* known = &QORDictionary::Find(GetMetaObject(), iid);
  if (known->best.condition) {
    // When the best answer does not apply, the others may still do, and AskAll tries them in
    // order.
    if (!known->best.condition(this)) return AskAll(iid, out);
    known = &QORDictionary::Find(GetMetaObject(), iid);  // the condition may have added answers
  }
  // The base remembered from an earlier AskAll can be used only without answers, because an
  // extension that answers has precedence over the object's own bases.
  if (known->answers.empty() && known->base.IsKnownFor(this)) return known->GiveBase(this, out);
  if (const Made* there = companions_ ? companions_->Find(known->best.answeringClass) : nullptr) {
    ++references_;
    // Together with the line above this is what AddRef on the extension does: one on the
    // extension, one on its object.
    ++there->root->references_;
    *out = known->best.findIn(there->self);
    return S_OK;
  }
  return AskAll(iid, out);
}

HRESULT QORBaseUnknown::AskAll(const IID& iid, void** out) {
  *out = nullptr;
  // Decided before the dictionary is asked, so that no binding can replace the object's identity.
  if (iid == CLSID_QORBaseUnknown) {
    AddRef();
    *out = this;
    return S_OK;
  }
  // Conditions and creation functions may register classes. This keeps the list below readable
  // until the loop and the base search are done.
  const QORDictionary::Asking asking;
  const AnswerList& known = QORDictionary::Find(GetMetaObject(), iid);
  for (const Answer& answer : known.answers) {
    if (answer.condition && !answer.condition(this)) continue;
    // Null means that this class refuses, for instance while it is being constructed for this very
    // object; the next answer gets its turn.
    if (void* itf = answer.create(this)) {
      for (const auto cast : answer.casts) itf = cast(itf);
      *out = itf;
      return S_OK;
    }
  }
  if (!known.base.IsKnownFor(this)) {
    const QORMetaClass* itf = QORDictionary::Get().FindInterface(iid);
    // A null result is kept as well, so the dynamic_cast behind cast_ is not repeated for a base
    // that is not there.
    known.base.Keep(this, itf && itf->cast_ ? itf->cast_(this) : nullptr);
  }
  return known.GiveBase(this, out);
}

unsigned QORBaseUnknown::ReleaseLast() {
  // Copied first, as Destroy deletes this. With an attached extension held once by the last
  // handle, its count goes from 1 to 0 but it stays; releasing the object then ends the object,
  // which deletes the extension.
  if (QORBaseUnknown* object = object_) {
    const unsigned left = --references_;
    if (left == 0 && !attached_) Destroy();
    object->Release();  // may end the object, and an attached extension with it
    return left;
  }
  if (--references_ > 0) return references_;
  // Extensions may take and release handles while they are told and deleted. With the pin those
  // cannot bring the count to its end and start a second destruction.
  references_ = Pinned;
  DropExtensions();
  references_ -= Pinned;
  if (references_ > 0) return references_;  // an extension gave a handle away on its last way
  Destroy();
  return 0;
}

QORMetaClass* QORBaseUnknown::GetMetaObject() const { return MetaObject(); }

const char* QORBaseUnknown::IsA() const { return GetMetaObject()->GetName(); }

int QORBaseUnknown::IsAKindOf(const char* className) const {
  return GetMetaObject()->IsAKindOf(className) || (object_ && object_->IsAKindOf(className));
}

int QORBaseUnknown::IsEqual(const QORBaseUnknown* other) const { return other && other->GetImpl() == GetImpl(); }

int QORBaseUnknown::IsNull() const { return object_ ? object_->IsNull() : 0; }

HRESULT QORBaseUnknown::ChangeComponentState(int, int, void*) { return S_OK; }

void* QORBaseUnknown::Extension(QORMetaClass* extensionClass, Made (*make)()) {
  if (object_) return object_->Extension(extensionClass, make);
  // This gives one instance for each class and object, however many interfaces of the class are
  // asked for.
  if (const Made* there = companions_ ? companions_->Find(extensionClass) : nullptr) return there->self;
  return MakeExtension(extensionClass, make);
}

void* QORBaseUnknown::MakeExtension(QORMetaClass* extensionClass, Made (*make)()) {
  const QORMetaClass::Extends* extends = QORDictionary::ExtensionOfType(extensionClass, GetMetaObject());
  // New extensions are still accepted while the others are told, but not while they are deleted:
  // the list has been emptied by then and nobody would tell them.
  if (!extends || dropping_ == Dropping::Deleting || (extends->condition && !extends->condition(this))) return nullptr;

  auto& constructions = Constructions();
  // The whole stack is searched, so a detour is caught too: A asks for B in its constructor, and B
  // asks for A.
  for (const Construction& each : constructions)
    if (each.object == this && each.extensionClass == extensionClass) {
      QORSysLogError((std::string(extensionClass->GetName()) + " asks for itself while it is constructed").c_str());
      return nullptr;
    }
  struct Mark {  // undone on every way out of the constructor
    Mark(QORBaseUnknown* object, const QORMetaClass* extensionClass) {
      Constructions().push_back({object, extensionClass});
      objectBeingExtended = object;
    }
    ~Mark() {
      // Needed when no root was constructed, as for a class without a default constructor or after
      // an exception. Otherwise the next unrelated object would take this one as the object it
      // extends.
      objectBeingExtended = nullptr;
      Constructions().pop_back();
    }
  };
  Made made;
  {
    const Mark mark(this, extensionClass);
    made = make();
  }
  if (!made.self) return nullptr;
  made.root->attached_ = true;
  // The field is lowered directly, from 1 to 0, because the creator's reference was not counted on
  // the object and Release would take one away there. An attached extension that nobody holds
  // stands at 0.
  --made.root->references_;  // its creator is the object, which does not count
  // Objects live long, and have up to twenty: little room is kept for more.
  auto& extensions = GetCompanions().extensions;
  // A full list of 1 gets room for 2, a full list of 8 room for 11.
  if (extensions.size() == extensions.capacity()) extensions.reserve(extensions.size() + 1 + extensions.size() / 4);
  extensions.push_back({extensionClass, made});
  return made.self;
}

void QORBaseUnknown::DropExtensions() {
  if (object_) return object_->DropExtensions();
  if (!companions_ || dropping_ != Dropping::No) return;
  dropping_ = Dropping::Telling;
  // Extensions may query meanwhile, and even make others, which are told too.
  auto& extensions = companions_->extensions;
  // All hear that they are going before the first hears that it is gone, so they can still use
  // each other in the first round. Index and size are read anew each time, as an added extension
  // may move the list.
  for (const int from : {0, 1})
    for (std::size_t i = 0; i < extensions.size(); ++i)
      extensions[i].made.root->ChangeComponentState(from, from + 1, nullptr);

  dropping_ = Dropping::Deleting;
  // Taken out of the object first, so that a query from a destructor finds none of the extensions
  // being deleted.
  const std::vector<Companions::Extended> dropped = std::move(extensions);
  extensions.clear();
  for (const auto& extension : dropped) {
    QORBaseUnknown* root = extension.made.root;
    root->attached_ = false;
    ++root->references_;  // so that one that another one holds is not deleted twice
    root->ForgetWeakReferences();
  }
  // If A holds B, B stands at 2. With A first, A's destructor brings B to 1 and this loop deletes
  // it; with B first, B is left at 1 and goes when A lets go of it. An extension held from
  // elsewhere survives until its last handle.
  for (const auto& extension : dropped)
    if (--extension.made.root->references_ == 0) extension.made.root->Destroy();
  dropping_ = Dropping::No;
}

void QORBaseUnknown::DropIdleExtensions() {
  if (object_) return object_->DropIdleExtensions();
  if (!companions_ || dropping_ != Dropping::No) return;
  using Extended = Companions::Extended;
  auto& extensions = companions_->extensions;
  const auto isKept = [](const Extended& extension) {
    const QORBaseUnknown& root = *extension.made.root;
    const ENUMTypeOfClass kind = extension.extensionClass->GetKind();
    const bool isMadeAgain = kind == QORCodeExtension || kind == QORInterfaceExtension;
    // Companions on an extension come from a weak reference made to it. Deleting it would silently
    // end a subscription, so it stays even at count 0.
    return !isMadeAgain || root.references_ > 0 || root.companions_;  // some hold it weakly
  };
  if (std::ranges::all_of(extensions, isKept)) return;
  const auto firstIdle = std::stable_partition(extensions.begin(), extensions.end(), isKept);
  // Copied and taken off the list before anything is deleted, because a destructor may query the
  // object and change the list.
  const std::vector<Extended> idle(firstIdle, extensions.end());
  extensions.erase(firstIdle, extensions.end());
  extensions.shrink_to_fit();
  for (const Extended& extension : idle) {
    extension.made.root->attached_ = false;
    extension.made.root->Destroy();
  }
}

const IID& QORBaseUnknown::ClassId() { return IID_QORBaseUnknown; }

QORMetaClass* QORBaseUnknown::MetaObject() {
  static QORMetaClass* const meta = QORMetaClass::DeclareLateType("QORBaseUnknown", nullptr);
  return meta;
}

// -------------------------------------------------------------------------------------- Weak references, named things

QORBaseUnknown_WR::QORBaseUnknown_WR(Exact, QORBaseUnknown* target) {
  if (!target) return;
  auto& weak = target->GetCompanions().weak;
  // Made for the first weak reference and shared by the later ones, so most objects go without it.
  if (!weak) weak = std::make_shared<QORBaseUnknown*>(target);
  target_ = weak;
}

QORBaseUnknown_var QORBaseUnknown_WR::Get() const {
  // The cell itself outlives the target, so it can be read after the object is gone. The returned
  // handle adds a reference of its own.
  if (!target_ || !*target_ || (*target_)->IsNull()) return nullptr;
  return *target_;
}

QORBaseUnknown_var QORQuery(QORBaseUnknown* object, const IID& iid) {
  const QORMetaClass* itf = QORDictionary::Get().FindInterface(iid);
  void* answer = nullptr;
  // Classes are registered by identifier too, but have no castToBase_, so their answer could not
  // be turned into a root pointer below.
  if (!object || !itf || itf->kind_ != QORInterfaceClass || FAILED(object->QueryInterface(iid, &answer)))
    return nullptr;
  // The answer points at the interface, and with virtual bases the root may lie at another
  // address. Each step converts to the next base until the root, which has no further cast.
  for (; itf->castToBase_; itf = itf->base_) answer = itf->castToBase_(answer);
  // QueryInterface has already added the reference, so the handle takes it over instead of adding
  // another.
  return QORBaseUnknown_var::Adopt(static_cast<QORBaseUnknown*>(answer));
}

QORBaseUnknown_var QORQueryByName(QORBaseUnknown* object, const char* interfaceName) {
  const QORMetaClass* itf = QORMetaClass::Find(interfaceName);
  return itf ? QORQuery(object, itf->GetIID()) : nullptr;
}

HRESULT QORCreateByName(const char* lateType, const IID& iid, void** out) {
  if (!out) return E_INVALIDARG;
  *out = nullptr;
  const QORMetaClass* type = QORMetaClass::Find(lateType);
  if (!type) return E_NOINTERFACE;
  const QORDictionary::Asking asking;
  for (const Answer& answer : QORDictionary::Get().Find(type, iid).answers) {
    // A null object asks for a free instance. Conditions are not tested, since there is no object
    // to test them on.
    void* itf = answer.create(nullptr);
    if (!itf) continue;
    for (const auto cast : answer.casts) itf = cast(itf);
    *out = itf;
    return S_OK;
  }
  return E_NOINTERFACE;
}

namespace {

std::unordered_map<std::string, void* (*)()>& NamedCreators() {
  static auto& creators = *new std::unordered_map<std::string, void* (*)()>;
  return creators;
}

struct Delegate {
  QORBaseUnknown_WR object;
  QORBaseUnknown_WR delegate;
};
std::unordered_map<const QORBaseUnknown*, Delegate>& Delegates() {
  static auto& delegates = *new std::unordered_map<const QORBaseUnknown*, Delegate>;
  return delegates;
}

}  // namespace

// A later creator of the same name replaces the earlier one.
QORNamedCreator::QORNamedCreator(const char* name, void* (*create)()) { NamedCreators()[name] = create; }

void* QORNamedCreator::Create(const char* name) {
  const auto found = NamedCreators().find(name ? name : "");
  return found == NamedCreators().end() ? nullptr : found->second();
}

void QORDelegation::SetDelegate(QORBaseUnknown* object, QORBaseUnknown* delegate) {
  // Keyed by the object behind either pointer, so it does not matter through which extension it is
  // given. A second delegate for the same object replaces the first.
  if (object && delegate) Delegates()[object->GetImpl()] = {object->GetImpl(), delegate};
}

void QORDelegation::RemoveDelegate(QORBaseUnknown* object, QORBaseUnknown*) {
  if (object) Delegates().erase(object->GetImpl());
}

HRESULT QORDelegation::canDelegate(const char* lateType, QORBaseUnknown* object, void** pending, const IID& iid) {
  if (!object || !pending) return E_INVALIDARG;
  const auto found = Delegates().find(object->GetImpl());
  if (found == Delegates().end() || !object->IsAKindOf(lateType)) return S_FALSE;
  const QORBaseUnknown_var delegate = found->second.delegate.Get();
  // The key is a bare address, which a new object may get after the old one died. The weak
  // reference to the object tells the two apart.
  if (!delegate || !found->second.object.Get()) return S_FALSE;
  // Any other outcome of the delegate's query becomes S_FALSE, which tells the caller that nothing
  // was delegated.
  return delegate->QueryInterface(iid, pending) == S_OK ? S_OK : S_FALSE;
}
