// A value that holds one geometry wrapper of any kind. Base of QORAnn2DGeometry and QORAnn3DGeometry.
#pragma once

#include <memory>
#include <utility>

#include "library/QORAnnDimensionExpert.m/PublicInterfaces/QORAnnGeoObject.h"

// A class of wrappers that a holder takes, with the type it has there.
template <int typeOfClass, class WrapperClass>
struct QORAnnHeld {
  static constexpr int type = typeOfClass;
  using Class = WrapperClass;
};

// Type is the enumeration that tells what is held, 0 for an empty holder; Object the base of the wrappers; Held the
// list of their classes. A wrapper is copied as exactly the class it has, and one of any other class is refused.
template <class Type, class Object, class... Held>
class QORAnnGeometryHolder {
 public:
  QORAnnGeometryHolder() = default;
  QORAnnGeometryHolder(const QORAnnGeometryHolder& other) { SetObject(other.GetObject()); }
  QORAnnGeometryHolder(QORAnnGeometryHolder&& other) noexcept
      : type_(std::exchange(other.type_, Type(0))), object_(std::move(other.object_)) {}
  QORAnnGeometryHolder& operator=(QORAnnGeometryHolder other) noexcept {
    std::swap(type_, other.type_);
    std::swap(object_, other.object_);
    return *this;
  }
  virtual ~QORAnnGeometryHolder() = default;

  Type GetGeometryType() const { return type_; }
  HRESULT GetGeometryType(Type& type) const {
    type = type_;
    return S_OK;
  }

  // What is held, to work on in place; null in an empty holder.
  Object* GetObject() const { return object_.get(); }
  // The same where a Class is held, or one that derives from it; else null.
  template <class Class>
  const Class* Get() const {
    static_assert(((IsA<Class>(Type(Held::type)) == std::is_base_of_v<Class, typename Held::Class>)&&...),
                  "its type doesn't tell this class from others");
    return IsA<Class>(type_) ? static_cast<const Class*>(object_.get()) : nullptr;
  }

 protected:
  // Holds a copy from now on. E_FAIL for null and for a class that is not in the list: then the holder is empty.
  HRESULT SetObject(const Object* object) {
    object_ = CopyOf(object, type_);
    return object_ ? S_OK : E_FAIL;
  }

  // Holds a new one of a class in the list.
  template <class Class, class... Arguments>
  void Make(const Arguments&... arguments) {
    object_ = std::make_unique<Class>(arguments...);
    (void)((std::is_same_v<Class, typename Held::Class> && (type_ = Type(Held::type))) || ...);
  }

  // A new copy for the caller, who deletes it; null when something of another type is held.
  template <class Class>
  Class* CopyAs(Type type) const {
    if (type_ != type) return nullptr;
    Type copied;
    return static_cast<Class*>(CopyOf(object_.get(), copied).release());
  }

 private:
  template <class Class>
  static constexpr bool IsA(Type type) {
    return ((type == Type(Held::type) && std::is_base_of_v<Class, typename Held::Class>) || ...);
  }
  // With its type; null and 0 for null and for a class that is not in the list.
  static std::unique_ptr<Object> CopyOf(const Object* object, Type& type) {
    std::unique_ptr<Object> copy;
    type = Type(0);
    if (const QORMetaClass* exactClass = object ? object->GetMetaObject() : nullptr)
      (void)((exactClass == Held::Class::MetaObject() && Copy<Held>(*object, copy, type)) || ...);
    return copy;
  }
  template <class Each>
  [[gnu::noinline]] static bool Copy(const Object& object, std::unique_ptr<Object>& copy, Type& type) {
    using Class = typename Each::Class;
    copy = std::make_unique<Class>(static_cast<const Class&>(object));
    type = Type(Each::type);
    return true;
  }

  Type type_ = Type(0);
  std::unique_ptr<Object> object_;
};
