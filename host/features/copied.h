#pragma once

#include "host/features/held.h"

// A value that copies have in common until one of them changes it.
template <class T>
class QORCopied {
 public:
  QORCopied() = default;
  explicit QORCopied(T value) : held_(new Held(std::move(value))) {}

  const T& operator*() const {
    static const T none;
    return held_ ? held_->value : none;
  }
  const T* operator->() const { return &**this; }
  T& Edit() {
    if (!held_ || held_->IsShared()) held_ = QORHold(new Held(**this));
    return held_->value;
  }

 private:
  struct Held : QORHeld {
    explicit Held(T value) : value(std::move(value)) {}
    T value;
  };
  QORHold<Held> held_;  // null: as T starts
};
