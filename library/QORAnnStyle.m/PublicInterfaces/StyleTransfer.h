// Carries parameters between a style and what it dresses. A list of parameters is written once and works both ways:
//
//   StyleTransfer with(style, StyleTransfer::ToElement, "Font");
//   with.Name("Bold", YesWhenSet, text, &QORIDrwTextProperties::GetBold, &QORIDrwTextProperties::SetBold);
//
// A parameter that the style lacks leaves the property as it is, and a property that can't be read the parameter.
#pragma once

#include <functional>
#include <limits>
#include <string>
#include <type_traits>

#include "interfaces/standard.h"
#include "library/QORAnnStyle.m/PublicInterfaces/StyleNames.h"

std::string StylePath(const char* prefix, const char* member);  // the prefix may be empty

struct StyleColor {
  unsigned red = 0, green = 0, blue = 0;
};
// Black for a parameter that holds no colour; E_FAIL, and no change, for one that the style lacks.
HRESULT GetStyleColor(QORIDftStyle* style, const char* path, StyleColor& color);
HRESULT SetStyleColor(QORIDftStyle* style, const char* path, const StyleColor& color);

// A number as the style has it: multiplied, and with a value in place of those that are too small. That value also
// stands for a missing parameter when defaults are wanted.
struct StyleNumber {
  double otherwise = 0.0;
  double factor = 1.0;
  double least = std::numeric_limits<double>::lowest();

  double Sound(double value) const { return value < least ? otherwise : value; }
};

// What a getter reads: `HRESULT Get(Value&)`, `Value Get()`, or a function object `HRESULT (Object&, Value&)`.
template <class Get>
struct StyleProperty : StyleProperty<decltype(&Get::operator())> {};
template <class Object, class T>
struct StyleProperty<HRESULT (Object::*)(T&)> {
  using Value = T;
};
template <class Object, class T>
struct StyleProperty<T (Object::*)()> {
  using Value = T;
};
template <class Function, class Object, class T>
struct StyleProperty<HRESULT (Function::*)(Object&, T&) const> {
  using Value = T;
};

class StyleTransfer {
 public:
  enum Direction : int { ToElement, ToStyle };
  enum Missing : int { SkipMissing, SetDefaults };  // what becomes of a property whose parameter the style lacks

  StyleTransfer(QORIDftStyle* style, Direction direction, const char* prefix = "", Missing missing = SkipMissing)
      : style_(style), direction_(direction), prefix_(prefix), missing_(missing) {}

  bool IsToElement() const { return direction_ == ToElement; }
  // The first failure of a setter or, towards the style, of a parameter that took no value.
  HRESULT Result() const { return result_; }

  // A text that stands for a code. A null object is skipped, here as below.
  template <class Object, class Get, class Set>
  void Name(const char* path, const StyleNames& names, const QORVar<Object>& object, Get get, Set set) {
    Transfer<QORUnicodeString>(
        path, object, get, set, [&](const QORUnicodeString& name) { return names.Code(name); }, names.otherwise,
        [&](auto code) { return QORUnicodeString(names.Name(static_cast<int>(code))); });
  }
  template <class Object, class Get, class Set>
  void Number(const char* path, const QORVar<Object>& object, Get get, Set set, const StyleNumber& number = {}) {
    Transfer<double>(
        path, object, get, set, [&](double value) { return number.Sound(value / number.factor); }, number.otherwise,
        [&](double value) { return number.Sound(value) * number.factor; });
  }
  // A text or an integer as it stands.
  template <class Object, class Get, class Set>
  void Value(const char* path, const QORVar<Object>& object, Get get, Set set) {
    using Kept = typename StyleProperty<Get>::Value;
    const auto same = [](const Kept& value) { return value; };
    Transfer<Kept>(path, object, get, set, same, Kept(), same);
  }

 private:
  template <class Kept, class Object, class Get, class Set, class Decode, class Encode>
  void Transfer(const char* path, const QORVar<Object>& object, Get get, Set set, Decode decode,
                std::invoke_result_t<Decode, Kept> otherwise, Encode encode) {
    using Property = typename StyleProperty<Get>::Value;
    if (!object || !style_) return;
    const std::string full = StylePath(prefix_, path);
    if (direction_ == ToElement) {
      Kept kept{};
      const bool isThere = SUCCEEDED(Read(full.c_str(), kept));
      if (!isThere && missing_ == SkipMissing) return;
      const auto value = static_cast<Property>(isThere ? decode(kept) : otherwise);
      if constexpr (std::is_void_v<std::invoke_result_t<Set, Object&, const Property&>>)
        std::invoke(set, *object, value);
      else
        Note(std::invoke(set, *object, value));
      return;
    }
    Property value{};
    if constexpr (std::is_invocable_v<Get, Object&, Property&>) {
      if (FAILED(std::invoke(get, *object, value))) return;
    } else {
      value = std::invoke(get, *object);
    }
    Note(Write(full.c_str(), encode(value)));
  }

  HRESULT Read(const char* path, QORUnicodeString& value) const { return style_->GetStringValue(path, 1, value); }
  HRESULT Read(const char* path, double& value) const { return style_->GetRealValue(path, 1, &value); }
  HRESULT Read(const char* path, int& value) const { return style_->GetIntegerValue(path, 1, &value); }
  HRESULT Write(const char* path, const QORUnicodeString& value) { return style_->SetStringValue(path, 1, value); }
  HRESULT Write(const char* path, double value) { return style_->SetRealValue(path, 1, value); }
  HRESULT Write(const char* path, int value) { return style_->SetIntegerValue(path, 1, value); }
  void Note(HRESULT result) {
    if (SUCCEEDED(result_) && FAILED(result)) result_ = result;
  }

  QORIDftStyle* style_;
  Direction direction_;
  const char* prefix_;
  Missing missing_;
  HRESULT result_ = S_OK;
};
