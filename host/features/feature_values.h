// What the attributes of features hold: keys, values and references.
#pragma once

#include <cstdint>
#include <cstring>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "host/features/anchor.h"
#include "host/features/feature_hooks.h"
#include "host/features/inherited.h"
#include "host/features/shared_list.h"
#include "host/features/spec_object.h"
#include "host/runtime/value.h"

// The key of an attribute: one object for each name and kind in the process. Notifications carry it.
class QORAttributeKey final : public QORImplements<QORISpecAttrKey> {
  QOR_CLASS(QORAttributeKey, QORBaseUnknown, QORImplementation)
 public:
  static QORAttributeKey* Get(const QORUnicodeString& name, int kind, int elementKind = 0);
  static const QORAttributeKey* Find(const QORUnicodeString& name);  // of any kind; null when nothing is called so
  static const QORAttributeKey* Find(const char* name);              // the same, without making a text

  // Behind the interface; one that no attribute has for null and for keys of others.
  static QORAttributeKey& Of(const QORISpecAttrKey_var& key);

  QORUnicodeString GetName() override { return *name; }
  int GetKind() override { return kind; }
  int GetElementKind() override { return elementKind; }
  int IsSameAs(const QORISpecAttrKey_var& other) override;

  const QORUnicodeString* name = nullptr;  // one address for each text: compare the pointers
  int kind = 0;
  int elementKind = 0;
  bool isOnlyOne = true;  // nothing else has this name
  unsigned number = 0;    // of this key, from 1

  static QORAttributeKey* WithNumber(std::size_t number) { return all_[number]; }  // null for 0

 private:
  inline static QORAttributeKey** all_ = nullptr;
};

// A pointer to a key in half the room.
class QORAttributeKeyNumber {
 public:
  QORAttributeKeyNumber(const QORAttributeKey* key = nullptr) : number_(key ? key->number : 0) {}
  explicit operator bool() const { return number_; }
  operator QORAttributeKey*() const { return QORAttributeKey::WithNumber(number_); }
  bool Is(const QORAttributeKey& key) const { return number_ == key.number; }
  QORAttributeKey* operator->() const { return *this; }

 private:
  unsigned number_;
};

// What a reference points at when that is no feature.
struct QORForeignTarget : QORHeld {
  mutable QORBaseUnknown_WR object;                // while somebody holds it; else its name leads to it
  QORBaseUnknown_var held;                         // an object without a lasting name is kept alive by the links to it
  mutable _SEQUENCE_octet name;                    // its link name as it was last known; empty when it has none
  _SEQUENCE_octet GetName() const;                 // as it is now
  std::string place;                               // one text for each target, whatever its document is called now
  const QORUnicodeString* document = &NoDocument;  // its identifier; empty when the target has no lasting name
  bool isNamedElsewhere = false;                   // as another document has it
  inline static const QORUnicodeString NoDocument;
};

// A number, a text, a link, or a part that nobody has asked for yet (see QORPartMaker). Nothing stands for a null
// reference or an entry that was never written. A drawing has millions of them, so they are small.
class QORFeatureValue {
 public:
  // Several: of QORFeatureValues.
  enum Type : unsigned char { Nothing, Integer, Real, Byte, Unmade, Text, Feature, Foreign, Several };

  QORFeatureValue() {}
  QORFeatureValue(int value) : QORFeatureValue(Integer, value) {}
  QORFeatureValue(double value) : QORFeatureValue(Real, value) {}
  QORFeatureValue(unsigned char value) : QORFeatureValue(Byte, value) {}
  QORFeatureValue(const std::u16string& text);
  QORFeatureValue(const QORPartMaker& maker, double value);
  explicit QORFeatureValue(const QORAnchor<QORFeature>& target) : QORFeatureValue(Feature, target.GetCell()) {}
  explicit QORFeatureValue(const QORHold<QORForeignTarget>& target) : QORFeatureValue(Foreign, target.Get()) {}
  QORFeatureValue(Type type, double number) : type_(type), number_(number) {}  // no link

  QORFeatureValue(const QORFeatureValue& other) : type_(other.type_), detail_(other.detail_) {
    if (type_ < Text)
      number_ = other.number_;
    else if (type_ == Several)
      new (&list_) List(other.list_);
    else if ((held_ = other.held_))
      held_->Hold();
  }
  // What it holds goes over as it is: lists of values are moved again and again.
  QORFeatureValue(QORFeatureValue&& other) noexcept {
    std::memcpy(static_cast<void*>(this), &other, sizeof other);
    other.type_ = Nothing;
  }
  ~QORFeatureValue() {
    if (type_ == Several)
      list_.~List();
    else if (type_ >= Text && held_)
      held_->LetGo();
  }
  QORFeatureValue& operator=(QORFeatureValue other) noexcept {
    const QORFeatureValue former(std::move(*this));  // whose end may come back to this one
    this->~QORFeatureValue();
    return *new (this) QORFeatureValue(std::move(other));
  }
  friend bool operator==(const QORFeatureValue& a, const QORFeatureValue& b);  // of links: the same target

  Type GetType() const { return static_cast<Type>(type_); }
  bool IsNothing() const { return type_ == Nothing; }
  bool IsLink() const { return type_ == Feature || type_ == Foreign; }
  double GetNumber() const { return type_ < Text ? number_ : 0; }
  const std::u16string* GetText() const;  // null when it is none
  const QORPartMaker* GetMaker() const;   // null but for an unmade part, whose value is the number

  // Links are numbered when they are stored: later ones have higher numbers, and those by which a part got its father
  // odd ones.
  std::uint64_t GetLinkNumber() const { return IsLink() ? detail_ : 0; }
  bool HasMadeFather() const { return GetLinkNumber() % 2; }
  void SetLinkNumber(std::uint64_t number) { detail_ = number; }
  QORFeature* GetFeature() const {  // that it leads to; null when that is gone for good, or no feature
    return type_ == Feature && held_ ? static_cast<const QORAnchor<QORFeature>::Cell*>(held_)->target : nullptr;
  }
  const QORForeignTarget* GetForeign() const {  // null when it leads to none
    return type_ == Foreign ? static_cast<const QORForeignTarget*>(held_) : nullptr;
  }

 private:
  friend class QORFeatureValues;
  using List = QORSharedList<QORFeatureValue>;
  QORFeatureValue(Type type, const QORHeld* held) : type_(type), held_(held) { held_->Hold(); }
  explicit QORFeatureValue(List list) : type_(Several), list_(std::move(list)) {}

  std::uint64_t type_ : 8 = Nothing;
  std::uint64_t detail_ : 56 = 0;  // the number of a link or of a maker
  union {
    double number_ = 0;
    const QORHeld* held_;  // null for an empty text
    List list_;
  };
};

// The value as T, with numbers converted where nothing is lost; neutral when it is null or something else.
template <class T>
T QORValueAs(const QORFeatureValue* value);

// The values of one attribute. Features of a type share lists, and undo steps what did not change. A single value takes
// no room but this one's own.
class QORFeatureValues {
 public:
  std::size_t size() const { return IsList() ? value_.list_.size() : !value_.IsNothing(); }
  bool empty() const { return !size(); }
  const QORFeatureValue& operator[](std::size_t i) const { return IsList() ? value_.list_[i] : value_; }
  auto begin() const { return IsList() ? value_.list_.begin() : List::Iterator(GetSingle(), 0); }
  auto end() const { return IsList() ? value_.list_.end() : List::Iterator(GetSingle(), size()); }
  auto rbegin() const { return std::reverse_iterator(end()); }
  auto rend() const { return std::reverse_iterator(begin()); }

  std::size_t FindLink(std::uint64_t number) const;  // size(): it isn't there

  void Set(std::size_t i, QORFeatureValue value);
  void Append(QORFeatureValue value);
  void Append(std::span<QORFeatureValue> values);  // which are moved from
  void Remove(std::size_t i);
  void Clear() { value_ = {}; }

  bool IsSameAs(const QORFeatureValues& other) const { return value_ == other.value_; }  // false also for equal lists
  template <class F>
  static void Compare(const QORFeatureValues& first, const QORFeatureValues& second, F visit) {  // as of shared lists
    if (first.IsList() || second.IsList()) List::Compare(first.GetList(), second.GetList(), visit);
    if (!first.IsList() || !second.IsList()) visit(first.GetSingle(), second.GetSingle());
  }

 private:
  using List = QORFeatureValue::List;
  bool IsList() const { return value_.GetType() == QORFeatureValue::Several; }
  List GetList() const { return IsList() ? value_.list_ : List(); }
  std::span<const QORFeatureValue> GetSingle() const { return {&value_, IsList() ? 0 : size()}; }
  List& MakeList();

  QORFeatureValue value_;  // nothing: there is none
};

struct QORFeatureAttribute {
  QORAttributeKeyNumber key;  // null: removed
  short place = 0;            // among the attributes of its feature
  signed char quality = 0;    // QORAttrInOut
  bool isValued : 1 = false;
  bool hasUnmadeParts : 1 = false;
  QORFeatureValues values;  // at most one for a single value

  bool IsList() const { return key->kind == tk_list; }
  int ElementKind() const { return IsList() ? key->elementKind : key->kind; }
  bool Owns() const { return ElementKind() == tk_feature || ElementKind() == tk_component; }
  const QORFeatureValue* At(int position) const;  // null outside; a single value ignores the position
  // Whether the attribute can store the value, which is converted where that loses nothing. The present value at its
  // place decides for kinds that take several types; null when there is none.
  bool Accepts(QORFeatureValue& value, const QORFeatureValue* present) const;

  bool HasLinks() const { return std::ranges::any_of(values, &QORFeatureValue::IsLink); }

  long GetPlace() const { return place; }
  bool IsGone() const { return !key; }
};
// Those that hold links are always the feature's own.
using QORFeatureAttributes = QORInherited<QORFeatureAttribute>;

// Slots by attribute kind and an index from 1. A dimension has a hundred of them, nearly all numbers, which are kept in
// little room.
class QORFacetSlots {
 public:
  struct Slot {
    int kind, index;
    QORFeatureValue value;

    long GetPlace() const { return PlaceOf(kind, index); }
    bool IsGone() const { return value.IsNothing(); }
  };
  bool Has(int kind, int index) const;
  QORFeatureValue Get(int kind, int index) const;        // nothing where none is
  void Set(int kind, int index, QORFeatureValue value);  // nothing: there is none any more

  const QORInherited<Slot>& GetTextsAndLinks() const { return textsAndLinks_; }  // all that are no numbers
  bool IsShared() const { return numbers_.GetOwn().empty() && std::ranges::all_of(textsAndLinks_.GetOwn(), IsLink); }
  void Share() {  // but not the links, which may keep their targets alive
    numbers_.Share([](const Number&) { return false; });
    textsAndLinks_.Share(IsLink);
  }

 private:
  struct Number {
    short kind;
    QORFeatureValue::Type type;
    int index;
    double value;  // holds all integers too

    long GetPlace() const { return PlaceOf(kind, index); }
    bool IsGone() const { return !type; }
  };
  static bool IsLink(const Slot& slot) { return slot.value.IsLink(); }
  static long PlaceOf(int kind, int index) { return static_cast<long>(kind) << 32 | index; }

  QORInherited<Number> numbers_;
  QORInherited<Slot> textsAndLinks_;
};

// A group of slots of an early object.
struct QORFacet {
  QORAttributeKey* key = nullptr;  // names the facet in notifications
  int kind = 0;
  QORFacetSlots slots;
};
