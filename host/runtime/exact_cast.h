// What an object is, for the price of a comparison: dynamic_cast searches all bases, and an object of this platform has
// many.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>
#include <typeinfo>

#include "host/runtime/object.h"

// For classes that nobody derives from. Null when it is anything else.
template <class T>
T* QORExactCast(const QORBaseUnknown* object) {
  static_assert(std::is_final_v<T>);
  if (!object || typeid(*object) != typeid(T)) return nullptr;
  return static_cast<T*>(dynamic_cast<void*>(const_cast<QORBaseUnknown*>(object)));
}

// Stands for the class of an object: its table of virtual functions, which a base under construction doesn't share with
// finished objects.
inline const void* QORClassOf(const QORBaseUnknown* object) {
  const void* ownClass;
  std::memcpy(&ownClass, static_cast<const void*>(object), sizeof ownClass);
  return ownClass;
}

// Where a base lies in objects of one class, as the last search has found it.
struct QORBasePlace {
  static constexpr std::ptrdiff_t None = PTRDIFF_MIN;
  const void* ownClass = nullptr;
  std::ptrdiff_t distance = None;

  bool IsKnownFor(const QORBaseUnknown* object) const { return ownClass == QORClassOf(object); }
  void Keep(const QORBaseUnknown* object, const void* base) {  // null: it has none
    ownClass = QORClassOf(object);
    distance = base ? static_cast<const char*>(base) - reinterpret_cast<const char*>(object) : None;
  }
  void* Find(QORBaseUnknown* object) const {
    return distance == None ? nullptr : reinterpret_cast<char*>(object) + distance;
  }
};

// dynamic_cast for a class that others derive from, quick as long as the objects asked are of one class.
template <class T>
T* QORSwiftCast(QORBaseUnknown* object) {
  static QORBasePlace place;
  if (!object) return nullptr;
  if (!place.IsKnownFor(object)) place.Keep(object, dynamic_cast<T*>(object));
  return static_cast<T*>(place.Find(object));
}
