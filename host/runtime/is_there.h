// Handles may outlive what they lead to. An object that was removed, or whose document is closed, would take whatever
// it is given, and keep nothing.
#pragma once

#include "host/runtime/object.h"

template <class Handle>
bool QORIsThere(const Handle& object) {  // false for null, too
  return object && !object->IsNull();
}
template <class Handle>
bool QORIsGone(const Handle& object) {  // null never was there: it takes a value away
  return object && object->IsNull();
}

// Null: the object isn't there, or lacks the interface.
template <class Interface>
QORVar<Interface> QORFindLiving(const QORBaseUnknown_var& object) {
  return QORIsThere(object) ? QORVar<Interface>(object) : QORVar<Interface>();
}
