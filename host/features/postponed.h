// Work that many changes call for, and that is due once.
//
//   QORPostponed::Do(system, PutValuesApart);  // at each change of a member
//
// While a command, an update or an undo runs it waits for the end of that, or of an update inside of it. Else it is done
// at once.
#pragma once

#include "host/runtime/object.h"

struct QORPostponed {
  using Work = void (*)(const QORBaseUnknown_var& object);
  static void Do(const QORBaseUnknown_var& object, Work work);
  static bool Wait(const QORBaseUnknown_var& object, Work work);  // false: nothing runs that it could wait for
  static void Finish();  // all that waits. What fails stops nothing else

  // For who changes many objects. The outermost one finishes.
  class Scope {
   public:
    Scope();
    Scope(const Scope&) = delete;
    ~Scope();
  };
};
