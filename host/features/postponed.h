// Work that many changes call for, and that is due once.
//
//   QORPostponed::Do(system, PutValuesApart);  // at each change of a member
//
// While a command, an update or an undo runs it waits for the end of that, or of an update inside of it. Else it is
// done at once, unless more changes of the object are announced.
#pragma once

#include "host/runtime/object.h"

struct QORPostponed {
  using Work = void (*)(const QORBaseUnknown_var& object);
  static void Do(const QORBaseUnknown_var& object, Work work);
  static void Finish();  // all that waits, announced or not. What fails stops nothing else

  // More changes of the object follow, each on its own: its work waits until it is let go.
  static void Announce(const QORBaseUnknown_var& object);
  static void LetGo(const QORBaseUnknown_var& object);  // what waits is done by who calls this, or when all is finished

  // For who changes many objects. The outermost one finishes.
  class Scope {
   public:
    Scope();
    Scope(const Scope&) = delete;
    ~Scope();
  };
  // As long as an undo step is open. Others may look at the objects in between.
  class Step : Scope {
   public:
    Step();
    ~Step();
  };
  static bool IsInOneCall();  // that changes many objects: nobody looks at them before it ends
};
