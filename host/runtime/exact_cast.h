// What an object is exactly, for the price of a comparison: dynamic_cast searches all bases, and an object of this
// platform has many. For classes that nobody derives from.
#pragma once

#include <type_traits>
#include <typeinfo>

#include "host/runtime/object.h"

template <class T>
T* QORExactCast(const QORBaseUnknown* object) {  // null when it is anything else
  static_assert(std::is_final_v<T>);
  if (!object || typeid(*object) != typeid(T)) return nullptr;
  return static_cast<T*>(dynamic_cast<void*>(const_cast<QORBaseUnknown*>(object)));
}
