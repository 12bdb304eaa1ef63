// What several have in common, in the room of one pointer. For one thread.
#pragma once

#include <cstddef>
#include <utility>

// Goes with the last one who holds it.
class QORHeld {
 public:
  QORHeld() = default;
  QORHeld(const QORHeld&) {}  // nobody holds a copy yet
  QORHeld& operator=(const QORHeld&) = delete;
  virtual ~QORHeld() = default;

  void Hold() const { ++holders_; }
  void LetGo() const {
    if (!--holders_) delete this;
  }
  bool IsShared() const { return holders_ > 1; }

 private:
  mutable unsigned holders_ = 0;
};

template <class T>
class QORHold {
 public:
  QORHold() = default;
  explicit QORHold(T* held) : held_(held) {
    if (held_) held_->Hold();
  }
  QORHold(const QORHold& other) : QORHold(other.held_) {}
  QORHold(QORHold&& other) noexcept : held_(std::exchange(other.held_, nullptr)) {}
  ~QORHold() {
    if (held_) held_->LetGo();
  }
  QORHold& operator=(QORHold other) noexcept {
    std::swap(held_, other.held_);
    return *this;
  }

  explicit operator bool() const { return held_; }
  T* operator->() const { return held_; }
  T* Get() const { return held_; }
  friend bool operator==(const QORHold& a, const QORHold& b) { return a.held_ == b.held_; }

 private:
  T* held_ = nullptr;
};
