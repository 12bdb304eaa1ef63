// A weak pointer that stays valid while its target is removed, and is emptied when the target is destroyed.
#pragma once

#include "host/features/held.h"

// The target makes the first one and empties it: *anchor = nullptr. All copies show the same.
template <class T>
class QORAnchor {
 public:
  struct Cell : QORHeld {
    explicit Cell(T* target) : target(target) {}
    T* target;
  };
  QORAnchor() = default;
  QORAnchor(std::nullptr_t) {}
  explicit QORAnchor(T* target) : cell_(new Cell(target)) {}

  explicit operator bool() const { return static_cast<bool>(cell_); }
  T*& operator*() const { return cell_->target; }
  Cell* GetCell() const { return cell_.Get(); }  // for who counts its holders himself
  friend bool operator==(const QORAnchor&, const QORAnchor&) = default;

 private:
  QORHold<Cell> cell_;
};
