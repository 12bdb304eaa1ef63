#include "host/features/feature_values.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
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
    const Keys::value_type*& last = byPlace[reinterpret_cast<std::uintptr_t>(name) % byPlace.size()];
    if (last && last->first == name) return last->second;
    auto found = keys.find(std::string_view(name));
    if (found == keys.end()) found = keys.emplace(name, QORAttributeKey::Find(QORUnicodeString(name))).first;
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
    AskedNames::Get().Forget();
  }
  for (QORAttributeKey* key : named->keys)
    if (key->kind == kind && key->elementKind == elementKind) return key;
  auto* key = new QORAttributeKey;
  key->name = &named->name;
  key->kind = kind;
  key->elementKind = elementKind;
  named->keys.push_back(key);
  return key;
}

const QORAttributeKey* QORAttributeKey::Find(const QORUnicodeString& name) {
  const auto found = Names().find(name);
  return found == Names().end() ? nullptr : found->second->keys.front();
}

const QORAttributeKey* QORAttributeKey::Find(const char* name) { return AskedNames::Get().Find(name); }

int QORAttributeKey::IsSameAs(const QORISpecAttrKey_var& other) {
  const auto* key = QORExactCast<QORAttributeKey>(other);
  return key && key->name == name;
}

// -------------------------------------------------------------------------------------------------------------- Values

namespace {

// The alternatives of QORFeatureValue.
enum Stored { Nothing, Integer, Real, Byte, Text, Reference, Unmade, AnyNumber };

Stored StoredAs(int kind, const QORFeatureValue* present) {
  switch (kind) {
    case tk_integer:
      return Integer;
    case tk_double:
      return Real;
    case tk_boolean:
      return Byte;
    case tk_octet:  // the first write decides
      return present && present->index() ? static_cast<Stored>(present->index()) : AnyNumber;
    case tk_string:
      return Text;
    default:
      return Reference;
  }
}

// Changes the alternative where that loses nothing. A null reference is none of its own.
bool Convert(QORFeatureValue& value, Stored wanted) {
  const auto given = static_cast<Stored>(value.index());
  if (given == wanted || (given == Nothing && wanted == Reference)) return true;
  double number;
  if (const int* integer = std::get_if<int>(&value))
    number = *integer;
  else if (const unsigned char* byte = std::get_if<unsigned char>(&value))
    number = *byte;
  else if (const double* real = std::get_if<double>(&value))
    number = *real;
  else
    return false;
  const bool isWhole = std::trunc(number) == number;
  if (wanted == Real) {
    value = number;
  } else if (wanted == Integer && isWhole && number >= std::numeric_limits<int>::min() &&
             number <= std::numeric_limits<int>::max()) {
    value = static_cast<int>(number);
  } else if (wanted == Byte && isWhole && number >= 0 && number <= 255) {
    value = static_cast<unsigned char>(number);
  } else {
    return false;
  }
  return true;
}

}  // namespace

template <class T>
T QORValueAs(const QORFeatureValue* value) {
  if (!value) return T();
  if (const T* same = std::get_if<T>(value)) return *same;
  if constexpr (std::is_arithmetic_v<T>) {
    QORFeatureValue converted = *value;
    if (Convert(converted, static_cast<Stored>(QORFeatureValue(T()).index()))) return std::get<T>(converted);
  }
  return T();
}
template int QORValueAs(const QORFeatureValue*);
template double QORValueAs(const QORFeatureValue*);
template unsigned char QORValueAs(const QORFeatureValue*);
template std::u16string QORValueAs(const QORFeatureValue*);

const QORFeatureValue* QORFeatureAttribute::At(int position) const {
  const std::size_t place = IsList() ? static_cast<std::size_t>(position) - 1 : 0;
  return place < values.size() ? &values[place] : nullptr;
}

bool QORFeatureAttribute::Accepts(QORFeatureValue& value, const QORFeatureValue* present) const {
  const Stored wanted = StoredAs(ElementKind(), present);
  if (wanted == AnyNumber) return value.index() >= Integer && value.index() <= Byte;
  if (value.index() == Unmade) return Owns();
  return Convert(value, wanted);
}

// --------------------------------------------------------------------------------------------------------------- Slots

bool QORFacetSlots::Has(int kind, int index) const {
  const long place = PlaceOf(kind, index);
  return numbers_.Find(place) || textsAndLinks_.Find(place);
}

QORFeatureValue QORFacetSlots::Get(int kind, int index) const {
  if (const Number* number = numbers_.Find(PlaceOf(kind, index))) {
    if (number->type == Integer) return static_cast<int>(number->value);
    if (number->type == Byte) return static_cast<unsigned char>(number->value);
    if (number->type == Text) return std::u16string();
    return number->value;
  }
  const Slot* slot = textsAndLinks_.Find(PlaceOf(kind, index));
  return slot ? slot->value : QORFeatureValue();
}

// A text that is empty, as most are, stands with the numbers.
void QORFacetSlots::Set(int kind, int index, QORFeatureValue value) {
  const auto* text = std::get_if<std::u16string>(&value);
  const auto type = static_cast<unsigned char>(value.index());
  const bool isNumber = type == Integer || type == Real || type == Byte || (text && text->empty());
  const double number = isNumber && !text ? QORValueAs<double>(&value) : 0;
  numbers_.Put({static_cast<short>(kind), isNumber ? type : static_cast<unsigned char>(Nothing), index, number});
  textsAndLinks_.Put({kind, index, isNumber ? QORFeatureValue() : std::move(value)});
}
