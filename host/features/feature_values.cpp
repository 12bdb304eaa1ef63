/*
 * Keeps one key object for each name and kind of attribute, and converts, compares and stores the
 * values that go with them. Get files a new key by name and by number; a cache answers lookups by
 * plain text until a new name empties it. Accepts and QORValueAs share one lossless conversion, so
 * storing and reading follow the same rule. The tables are never freed, which keeps key pointers
 * and maker numbers valid.
 */
#include "host/features/feature_values.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <cstring>
#include <limits>
#include <unordered_map>

#include "host/runtime/exact_cast.h"

// ---------------------------------------------------------------------------------------------------------------- Keys

namespace {

struct NamedKeys {
  QORUnicodeString name;
  std::vector<QORAttributeKey*> keys;
};
std::unordered_map<QORUnicodeString, std::unique_ptr<NamedKeys>>& Names() {
  static auto& names = *new std::unordered_map<QORUnicodeString, std::unique_ptr<NamedKeys>>;
  return names;
}

// Plain texts that were looked for, also those that nothing is called so far.
struct AskedNames {
  struct Hash {
    using is_transparent = void;
    std::size_t operator()(std::string_view text) const { return std::hash<std::string_view>()(text); }
  };
  using Keys = std::unordered_map<std::string, const QORAttributeKey*, Hash, std::equal_to<>>;
  Keys keys;
  // Most callers have a text of the program, which always stands at the same place.
  std::array<const Keys::value_type*, 512> byPlace = {};

  static AskedNames& Get() {
    static AskedNames& names = *new AskedNames;
    return names;
  }
  const QORAttributeKey* Find(const char* name) {
    // Addresses 512 apart share an entry, and a buffer may hold another text by now, so the text
    // is compared before the entry is used.
    const Keys::value_type*& last = byPlace[reinterpret_cast<std::uintptr_t>(name) % byPlace.size()];
    return last && !std::strcmp(last->first.c_str(), name) ? last->second : Search(name, last);
  }
  [[gnu::noinline]] const QORAttributeKey* Search(const char* name, const Keys::value_type*& last) {
    auto found = keys.find(std::string_view(name));
    if (found == keys.end()) {
      constexpr std::size_t most = 10000;  // some may be put together from numbers
      if (keys.size() == most) Forget();
      // A null answer is kept too, so asking again for an unknown name stays cheap until Get adds
      // a name.
      found = keys.emplace(name, QORAttributeKey::Find(QORUnicodeString(name))).first;
    }
    // Elements of an unordered_map keep their address when it grows, so this pointer holds until
    // Forget.
    last = &*found;
    return last->second;
  }
  void Forget() {  // there is a new name
    byPlace.fill(nullptr);
    keys.clear();
  }
};

}  // namespace

QORAttributeKey* QORAttributeKey::Get(const QORUnicodeString& name, int kind, int elementKind) {
  auto& named = Names()[name];
  if (!named) {
    named = std::make_unique<NamedKeys>(NamedKeys{name, {}});
    // The cache may hold null for this name. A further kind of a known name changes nothing,
    // because Find returns the first key.
    AskedNames::Get().Forget();
  }
  for (QORAttributeKey* key : named->keys)
    if (key->kind == kind && key->elementKind == elementKind) return key;
  auto* key = new QORAttributeKey;
  key->name = &named->name;
  key->kind = kind;
  key->elementKind = elementKind;
  // Entry 0 is null, so the first key gets number 1 and a QORAttributeKeyNumber of 0 leads to
  // null.
  static auto& keys = *new std::vector<QORAttributeKey*>{nullptr};
  key->number = static_cast<unsigned>(keys.size());
  keys.push_back(key);
  // push_back may have moved the array, so the pointer behind WithNumber is renewed each time.
  all_ = keys.data();
  named->keys.push_back(key);
  if (named->keys.size() > 1)
    for (QORAttributeKey* namesake : named->keys) namesake->isOnlyOne = false;
  return key;
}

const QORAttributeKey* QORAttributeKey::Find(const QORUnicodeString& name) {
  const auto found = Names().find(name);
  return found == Names().end() ? nullptr : found->second->keys.front();
}

const QORAttributeKey* QORAttributeKey::Find(const char* name) { return AskedNames::Get().Find(name); }

QORAttributeKey& QORAttributeKey::Of(const QORISpecAttrKey_var& key) {
  static QORAttributeKey& none = *Get("", 0);
  auto* ours = QORExactCast<QORAttributeKey>(key);
  return ours ? *ours : none;
}

int QORAttributeKey::IsSameAs(const QORISpecAttrKey_var& other) {
  const auto* key = QORExactCast<QORAttributeKey>(other);
  // The kinds are left out: an integer key and a real key with one name count as the same.
  return key && key->name == name;
}

// -------------------------------------------------------------------------------------------------------------- Values

namespace {

using Type = QORFeatureValue::Type;

struct HeldText : QORHeld {
  explicit HeldText(const std::u16string& text) : text(text) {}
  const std::u16string text;
};

// By the number that a value keeps.
std::vector<const QORPartMaker*>& Makers() {
  static auto& makers = *new std::vector<const QORPartMaker*>;
  return makers;
}

bool IsNumber(Type type) { return type == Type::Integer || type == Type::Real || type == Type::Byte; }

// Changes the type where that loses nothing.
bool Convert(QORFeatureValue& value, Type wanted) {
  if (value.GetType() == wanted) return true;
  // Texts, links and nothing pass only as their own type. A value that is refused stays as it was.
  if (!IsNumber(value.GetType()) || !IsNumber(wanted)) return false;
  const double number = value.GetNumber();
  const auto isWholeWithin = [number](double lowest, double highest) {
    // NaN fails the first test because it equals nothing, and infinity fails the range. For
    // Integer, 3.0 becomes 3, while 3.5 and 3e9 are refused.
    return std::trunc(number) == number && number >= lowest && number <= highest;
  };
  if (wanted == Type::Integer && !isWholeWithin(std::numeric_limits<int>::min(), std::numeric_limits<int>::max()))
    return false;
  if (wanted == Type::Byte && !isWholeWithin(0, 255)) return false;
  value = QORFeatureValue(wanted, number);
  return true;
}

}  // namespace

QORFeatureValue::QORFeatureValue(const std::u16string& text) : QORFeatureValue(Text, 0.0) {
  // The constructor for held objects would call Hold on null, hence the 0.0 above. An empty text
  // keeps null, which GetText turns into an empty string.
  held_ = nullptr;
  if (text.empty()) return;
  // One feature after the other is given the same few texts.
  using Latest = std::array<QORHold<HeldText>, 64>;
  static Latest& latest = *new Latest;
  QORHold<HeldText>& known = latest[std::hash<std::u16string>()(text) % latest.size()];
  // Different texts can fall on the same entry, so the text itself decides. A text that is
  // replaced here lives on while values hold it.
  if (!known || known->text != text) known = QORHold(new HeldText(text));
  held_ = known.Get();
  held_->Hold();
}

QORFeatureValue::QORFeatureValue(const QORPartMaker& maker, double value) : QORFeatureValue(Unmade, value) {
  const auto known = std::ranges::find(Makers(), &maker);
  // For a new maker this is the present size, the index that push_back then gives it. Makers are
  // told apart by address and must outlive the values that name them.
  detail_ = known - Makers().begin();
  if (known == Makers().end()) Makers().push_back(&maker);
}

const std::u16string* QORFeatureValue::GetText() const {
  static const std::u16string empty;
  if (GetType() != Text) return nullptr;
  return held_ ? &static_cast<const HeldText*>(held_)->text : &empty;
}

const QORPartMaker* QORFeatureValue::GetMaker() const { return GetType() == Unmade ? Makers()[detail_] : nullptr; }

// Types must match first, so Integer 3 and Real 3.0 differ. Two foreign targets are equal when
// their places are, even if they are separate objects.
bool operator==(const QORFeatureValue& a, const QORFeatureValue& b) {
  if (a.GetType() != b.GetType()) return false;
  switch (a.GetType()) {
    case Type::Text:
      return *a.GetText() == *b.GetText();
    case Type::Feature:
      return a.held_ == b.held_;
    case Type::Foreign:
      return a.GetForeign()->place == b.GetForeign()->place;
    case Type::Several:
      return a.list_.IsSameAs(b.list_);
    default:
      return a.detail_ == b.detail_ && a.number_ == b.number_;
  }
}

template <class T>
T QORValueAs(const QORFeatureValue* value) {
  if (!value) return T();
  if constexpr (std::is_arithmetic_v<T>) {
    constexpr Type wanted = std::is_same_v<T, int>      ? Type::Integer
                            : std::is_same_v<T, double> ? Type::Real
                                                        : Type::Byte;
    if (value->GetType() == wanted) return static_cast<T>(value->GetNumber());
    // Convert works in place, so it gets a copy. A Real 2.0 read as int gives 2, a Real 2.5 gives
    // 0.
    QORFeatureValue converted = *value;
    return Convert(converted, wanted) ? static_cast<T>(converted.GetNumber()) : T();
  } else {
    const T* text = value->GetText();
    return text ? *text : T();
  }
}
template int QORValueAs(const QORFeatureValue*);
template double QORValueAs(const QORFeatureValue*);
template unsigned char QORValueAs(const QORFeatureValue*);
template std::u16string QORValueAs(const QORFeatureValue*);

QORFeatureValues::List& QORFeatureValues::MakeList() {
  if (!IsList()) {
    List list;
    if (!empty()) list.Append(std::move(value_));
    value_ = QORFeatureValue(std::move(list));
  }
  return value_.list_;
}

std::size_t QORFeatureValues::FindLink(std::uint64_t number) const {
  const auto isIt = [number](const QORFeatureValue& value) { return value.GetLinkNumber() == number; };
  // Links stand in the order in which they were made, unless one took the place of another.
  if (IsList()) {
    // With links 2, 4 and 7 in order, one lower number precedes 4, so it is expected at index 1.
    // Otherwise the search below decides.
    const std::size_t usual =
        value_.list_.Count([number](const QORFeatureValue& value) { return value.GetLinkNumber() < number; });
    if (usual < size() && isIt(value_.list_[usual])) return usual;
  }
  return std::find_if(begin(), end(), isIt) - begin();
}

// Nothing as a value takes a list: alone it would say that there is no value.
void QORFeatureValues::Set(std::size_t i, QORFeatureValue value) {
  if (IsList() || value.IsNothing())
    MakeList().Edit(i) = std::move(value);
  else
    value_ = std::move(value);
}

void QORFeatureValues::Append(QORFeatureValue value) {
  // The first value stays single and the second makes a list of both. A null reference needs a
  // list even when it comes first, so that size() is 1.
  if (IsList() || !empty() || value.IsNothing())
    MakeList().Append(std::move(value));
  else
    value_ = std::move(value);
}

void QORFeatureValues::Append(std::span<QORFeatureValue> values) {
  if (values.size() == 1)
    Append(std::move(values.front()));
  else if (!values.empty())
    MakeList().Append(values);
}

void QORFeatureValues::Remove(std::size_t i) {
  if (IsList()) value_.list_.Remove(i);
  // A list that runs empty is given up, but one with a single entry left stays a list. A single
  // value goes whatever i is.
  if (!IsList() || value_.list_.empty()) Clear();
}

const QORFeatureValue* QORFeatureAttribute::At(int position) const {
  // Positions in a list count from 1. Position 0 wraps to the largest size_t and fails the range
  // check, as negative ones do.
  const std::size_t place = IsList() ? static_cast<std::size_t>(position) - 1 : 0;
  return place < values.size() ? &values[place] : nullptr;
}

bool QORFeatureAttribute::Accepts(QORFeatureValue& value, const QORFeatureValue* present) const {
  switch (ElementKind()) {
    case tk_integer:
      return Convert(value, Type::Integer);
    case tk_double:
      return Convert(value, Type::Real);
    case tk_boolean:
      return Convert(value, Type::Byte);
    case tk_octet:  // the first write decides
      // Once a Byte is there, 256 is refused; while nothing is there, any number type is taken as
      // it comes.
      return present && !present->IsNothing() ? Convert(value, present->GetType()) : IsNumber(value.GetType());
    case tk_string:
      return Convert(value, Type::Text);
    default:
      // An unmade part is taken only by an attribute that owns its parts.
      return value.IsNothing() || value.IsLink() || (value.GetType() == Type::Unmade && Owns());
  }
}

// --------------------------------------------------------------------------------------------------------------- Slots

bool QORFacetSlots::Has(int kind, int index) const {
  const long place = PlaceOf(kind, index);
  return numbers_.Find(place) || textsAndLinks_.Find(place);
}

QORFeatureValue QORFacetSlots::Get(int kind, int index) const {
  const bool isLink = kind == tk_feature || kind == tk_specobject;
  // Links are never among the numbers, so their kinds skip this search. An empty text comes back
  // from here as a Text with number 0.
  if (const Number* number = isLink ? nullptr : numbers_.Find(PlaceOf(kind, index)))
    return {number->type, number->value};
  const Slot* slot = textsAndLinks_.Find(PlaceOf(kind, index));
  return slot ? slot->value : QORFeatureValue();
}

// A text that is empty, as most are, stands with the numbers.
void QORFacetSlots::Set(int kind, int index, QORFeatureValue value) {
  const Type type = value.GetType();
  const bool isNumber = IsNumber(type) || (type == Type::Text && value.GetText()->empty());
  // Both stores are written, and the one that does not take the value gets an entry that counts as
  // gone. Otherwise a slot changed from a number to a text would still show its old number in Get.
  numbers_.Put({static_cast<short>(kind), isNumber ? type : Type::Nothing, index, value.GetNumber()});
  textsAndLinks_.Put({kind, index, isNumber ? QORFeatureValue() : std::move(value)});
}
