// Carries parameters between a style and what it dresses. A list of parameters is written once and works both ways:
//
//   StyleTransfer with(style, StyleTransfer::ToElement, "Font");
//   with.Name("Bold", YesWhenSet, text, &QORIDrwTextProperties::GetBold, &QORIDrwTextProperties::SetBold);
//
// A parameter that the style lacks leaves the property as it is, and a property that can't be read the parameter.
#pragma once

#include <array>
#include <functional>
#include <limits>
#include <optional>
#include <string>
#include <type_traits>

#include "interfaces/standard.h"
#include "library/QORAnnBase.m/PublicInterfaces/AnnColor.h"
#include "library/QORAnnYqStd.m/PublicInterfaces/StyleNames.h"

std::string StylePath(const char* prefix, const char* member);  // the prefix may be empty

// The colours of a style are opaque. Black for a parameter that holds no colour; E_FAIL, and no change, for one that
// the style lacks.
HRESULT GetStyleColor(QORIDftStyle* style, const char* path, AnnColor& color);
HRESULT SetStyleColor(QORIDftStyle* style, const char* path, const AnnColor& color);

// How a line is drawn: its colour, and its thickness as an index into those of the standard.
struct StyleLine {
  AnnColor color;
  int thickness = 1;
};

// A number as the style has it: multiplied, and with a value in place of those that are too small. That value also
// stands for a missing parameter when defaults are wanted.
struct StyleNumber {
  double otherwise = 0.0;
  double factor = 1.0;
  double least = std::numeric_limits<double>::lowest();

  double Sound(double value) const { return value < least ? otherwise : value; }
};

// What a getter reads: `HRESULT Get(Value&)`, `HRESULT Get(Value*)`, `Value Get()`, or a function or function
// object `HRESULT (Object&, Value&)`.
template <class Get>
struct StyleProperty : StyleProperty<decltype(&Get::operator())> {};
template <class Object, class T>
struct StyleProperty<HRESULT (Object::*)(T&)> {
  using Value = T;
};
template <class Object, class T>
struct StyleProperty<HRESULT (Object::*)(T*)> {
  using Value = T;
};
template <class Object, class T>
struct StyleProperty<T (Object::*)()> {
  using Value = T;
};
template <class Object, class T>
struct StyleProperty<HRESULT (*)(Object&, T&)> {
  using Value = T;
};
template <class Function, class Object, class T>
struct StyleProperty<HRESULT (Function::*)(Object&, T&) const> {
  using Value = T;
};

// Of two values that an object has and takes at once.
template <class Object, class Result, class T>
auto GetStylePair(Result (Object::*get)(T&, T&)) {
  return [get](Object& object, std::array<T, 2>& pair) -> HRESULT {
    if constexpr (std::is_void_v<Result>) {
      (object.*get)(pair[0], pair[1]);
      return S_OK;
    } else {
      return (object.*get)(pair[0], pair[1]);
    }
  };
}
template <class Object, class Result, class T>
auto SetStylePair(Result (Object::*set)(T, T)) {
  return [set](Object& object, const auto& pair) { (object.*set)(static_cast<T>(pair[0]), static_cast<T>(pair[1])); };
}

class StyleTransfer {
 public:
  enum Direction : int { ToElement, ToStyle };
  enum Missing : int { SkipMissing, SetDefaults };  // what becomes of a property whose parameter the style lacks

  StyleTransfer(QORIDftStyle* style, Direction direction, const char* prefix = "", Missing missing = SkipMissing)
      : style_(style), direction_(direction), path_(prefix), missing_(missing) {}

  bool IsToElement() const { return direction_ == ToElement; }
  // The first failure of a setter or, towards the style, of a parameter that took no value.
  HRESULT Result() const { return result_; }

  // A text that stands for a code. A null object is skipped, here as below.
  template <class Object, class Get, class Set>
  void Name(const char* path, const StyleNames& names, const QORVar<Object>& object, Get get, Set set) {
    Transfer<QORUnicodeString>(
        path, object, get, set, [&](const QORUnicodeString& name) { return names.Decode(name); }, names.otherwise,
        [&](auto code) { return QORUnicodeString(names.Name(static_cast<int>(code))); });
  }
  template <class Object, class Get, class Set>
  void Number(const char* path, const QORVar<Object>& object, Get get, Set set, const StyleNumber& number = {}) {
    Transfer<double>(
        path, object, get, set, [&](double value) { return std::optional(number.Sound(value / number.factor)); },
        number.otherwise, [&](double value) { return number.Sound(value) * number.factor; });
  }
  // A text or an integer as it stands.
  template <class Object, class Get, class Set>
  void Value(const char* path, const QORVar<Object>& object, Get get, Set set) {
    using Kept = typename StyleProperty<Get>::Value;
    Transfer<Kept>(
        path, object, get, set, [](const Kept& value) { return std::optional(value); }, Kept(),
        [](const Kept& value) { return value; });
  }

  // Parameters that an object takes at once, as an array: none is set when the style lacks one of them.
  template <class Object, class Get, class Set, std::size_t count>
  void Values(const char* const (&paths)[count], const QORVar<Object>& object, Get get, Set set) {
    const auto same = [](const auto& value) { return value; };
    TransferAll<typename StyleProperty<Get>::Value::value_type>(paths, object, get, set, same, same);
  }
  template <class Object, class Get, class Set, std::size_t count>
  void Names(const char* const (&paths)[count], const StyleNames& names, const QORVar<Object>& object, Get get,
             Set set) {
    TransferAll<QORUnicodeString>(
        paths, object, get, set, [&](const QORUnicodeString& name) { return names.Code(name); },
        [&](int code) { return QORUnicodeString(names.Name(code)); });
  }

  // The paths of the list, a function without arguments, stand below a further prefix.
  template <class List>
  auto Below(const char* prefix, List list) {
    const Extension extended(path_, prefix);
    return list();
  }

 private:
  // Makes a path longer for a scope.
  class Extension {
   public:
    Extension(std::string& path, const char* below) : path_(path), length_(path.size()) {
      if (length_) path += '.';
      path += below;
    }
    ~Extension() { path_.resize(length_); }

   private:
    std::string& path_;
    std::size_t length_;
  };

  template <class Kept, class Object, class Get, class Set, class Decode, class Encode>
  void Transfer(const char* path, const QORVar<Object>& object, Get get, Set set, Decode decode,
                typename std::invoke_result_t<Decode, Kept>::value_type otherwise, Encode encode) {
    using Property = typename StyleProperty<Get>::Value;
    if (!object || !style_) return;
    if (direction_ == ToElement) {
      Kept kept{};
      const bool isThere = SUCCEEDED(Below(path, [&] { return Read(kept); }));
      if (!isThere && missing_ == SkipMissing) return;
      const auto decoded = isThere ? decode(kept) : std::optional(otherwise);
      if (decoded) Tell(*object, set, static_cast<Property>(*decoded));
      return;
    }
    Property value{};
    if (Ask(*object, get, value)) Note(Below(path, [&] { return Write(encode(value)); }));
  }

  template <class Kept, class Object, class Get, class Set, std::size_t count, class Decode, class Encode>
  void TransferAll(const char* const (&paths)[count], const QORVar<Object>& object, Get get, Set set, Decode decode,
                   Encode encode) {
    using Property = typename StyleProperty<Get>::Value;
    static_assert(std::tuple_size_v<Property> == count);
    if (!object || !style_) return;
    Property values{};
    if (direction_ == ToStyle && !Ask(*object, get, values)) return;
    for (std::size_t i = 0; i < count; ++i) {
      if (direction_ == ToStyle) {
        Note(Below(paths[i], [&] { return Write(encode(values[i])); }));
        continue;
      }
      Kept kept{};
      if (FAILED(Below(paths[i], [&] { return Read(kept); }))) return;
      values[i] = static_cast<typename Property::value_type>(decode(kept));
    }
    if (direction_ == ToElement) Tell(*object, set, values);
  }

  template <class Object, class Get, class Property>
  static bool Ask(Object& object, Get get, Property& value) {
    if constexpr (std::is_invocable_v<Get, Object&, Property&>)
      return SUCCEEDED(std::invoke(get, object, value));
    else if constexpr (std::is_invocable_v<Get, Object&, Property*>)
      return SUCCEEDED(std::invoke(get, object, &value));
    else
      value = std::invoke(get, object);
    return true;
  }
  template <class Object, class Set, class Property>
  void Tell(Object& object, Set set, const Property& value) {
    if constexpr (std::is_void_v<std::invoke_result_t<Set, Object&, const Property&>>)
      std::invoke(set, object, value);
    else
      Note(std::invoke(set, object, value));
  }

  HRESULT Read(QORUnicodeString& value) { return style_->GetStringValue(path_.c_str(), 1, value); }
  HRESULT Read(double& value) { return style_->GetRealValue(path_.c_str(), 1, &value); }
  HRESULT Read(int& value) { return style_->GetIntegerValue(path_.c_str(), 1, &value); }
  HRESULT Read(AnnColor& color) { return GetStyleColor(style_, path_.c_str(), color); }
  HRESULT Read(StyleLine& line) {
    const HRESULT result = Below("Color", [&] { return Read(line.color); });
    return FAILED(result) ? result : Below("Thickness", [&] { return Read(line.thickness); });
  }
  HRESULT Write(const QORUnicodeString& value) { return style_->SetStringValue(path_.c_str(), 1, value); }
  HRESULT Write(double value) { return style_->SetRealValue(path_.c_str(), 1, value); }
  HRESULT Write(int value) { return style_->SetIntegerValue(path_.c_str(), 1, value); }
  HRESULT Write(const AnnColor& color) { return SetStyleColor(style_, path_.c_str(), color); }
  HRESULT Write(const StyleLine& line) {
    const HRESULT result = Below("Color", [&] { return Write(line.color); });
    const HRESULT thickness = Below("Thickness", [&] { return Write(line.thickness); });
    return FAILED(result) ? result : thickness;
  }
  void Note(HRESULT result) {
    if (SUCCEEDED(result_) && FAILED(result)) result_ = result;
  }

  QORIDftStyle* style_;
  Direction direction_;
  std::string path_;
  Missing missing_;
  HRESULT result_ = S_OK;
};
