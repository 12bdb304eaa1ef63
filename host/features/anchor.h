// A weak pointer that stays valid while its target is removed, and is emptied when the target is destroyed.
#pragma once

#include <cstddef>
#include <utility>

// The target makes the first one and empties it: *anchor = nullptr. All copies show the same.
template <class T>
class QORAnchor {
 public:
  QORAnchor() = default;
  QORAnchor(std::nullptr_t) {}
  explicit QORAnchor(T* target) : cell_(new Cell{target, 1}) {}
  QORAnchor(const QORAnchor& other) : cell_(other.cell_) {
    if (cell_) ++cell_->holders;
  }
  QORAnchor(QORAnchor&& other) noexcept : cell_(std::exchange(other.cell_, nullptr)) {}
  ~QORAnchor() {
    if (cell_ && !--cell_->holders) delete cell_;
  }
  QORAnchor& operator=(QORAnchor other) noexcept {
    std::swap(cell_, other.cell_);
    return *this;
  }

  explicit operator bool() const { return cell_; }
  T*& operator*() const { return cell_->target; }
  friend bool operator==(const QORAnchor& a, const QORAnchor& b) { return a.cell_ == b.cell_; }

 private:
  struct Cell {
    T* target;
    unsigned holders;
  };
  Cell* cell_ = nullptr;
};
