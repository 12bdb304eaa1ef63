// The library's error for the user of the drawing. Allocate one and let the drafting framework throw or show it:
//
//   (new QORAnnError("Unpastable Dimension", "QORDrwError"))->ThrowOrShow(__FILE__, __LINE__);
#pragma once

#include "host/runtime/error.h"

class QORAnnError : public QORErrorOf<QORAnnError, QORDrwError> {
  QOR_CLASS(QORAnnError, QORDrwError, QORImplementation)
 public:
  explicit QORAnnError(unsigned id) : QORErrorOf(id) {}
  QORAnnError(unsigned id, const char* key, const char* catalog) : QORErrorOf(id, key, catalog) {}
  explicit QORAnnError(const char* key = "quelque chose", const char* catalog = "QORDrwError",
                       DRWERRORBEHAVIOR behavior = DrwErrorThrow)
      : QORErrorOf(key, catalog, behavior) {}

  QORAnnError& Setup(const char* file, int line) {
    QORError::Setup(file, line);
    return *this;
  }
  QORAnnError& Self() { return *this; }
};
