// A container of modeler geometry that wrappers share. It is open while one of them lives.
#pragma once

#include "host/runtime/object.h"

class QORGeoFactory;

// Make one static object for each family of wrappers, and let each wrapper join it when it is made or copied and leave
// it when it dies. The object needs neither construction nor destruction, so wrappers in static objects of any file may
// use it; curves that outlive the container stay readable.
class QORAnnSharedContainer {
 public:
  // The exit function closes the container before the process ends.
  explicit constexpr QORAnnSharedContainer(int (*atExit)()) : atExit_(atExit) {}

  void Join();
  void Leave();
  void Close();

  // Null while it is closed.
  operator QORVar<QORGeoFactory>() const;
  QORGeoFactory* operator->() const { return factory_; }
  explicit operator bool() const { return factory_ != nullptr; }

 private:
  int (*atExit_)();
  QORGeoFactory* factory_ = nullptr;
  int members_ = 0;
  bool isExitKnown_ = false;
};
