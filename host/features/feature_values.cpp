#include "host/features/feature_values.h"

#include <cmath>
#include <limits>
#include <unordered_map>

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

}  // namespace

QORAttributeKey* QORAttributeKey::Get(const QORUnicodeString& name, int kind, int elementKind) {
  auto& named = Names()[name];
  if (!named) named = std::make_unique<NamedKeys>(NamedKeys{name, {}});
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

int QORAttributeKey::IsSameAs(const QORISpecAttrKey_var& other) {
  const auto* key = QORCast<QORAttributeKey>(other);
  return key && key->name == name;
}

// -------------------------------------------------------------------------------------------------------------- Values

namespace {

// The alternatives of QORFeatureValue.
enum Stored { Nothing, Integer, Real, Byte, Text, Reference, AnyNumber };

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
  return Convert(value, wanted);
}
