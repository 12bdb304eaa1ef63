#pragma once

#include <memory>

// A value that copies have in common until one of them changes it.
template <class T>
class QORCopied {
 public:
  const T& operator*() const {
    static const T none;
    return value_ ? *value_ : none;
  }
  const T* operator->() const { return &**this; }
  T& Edit() {
    if (!value_ || value_.use_count() > 1) value_ = std::make_shared<T>(**this);
    return *value_;
  }

 private:
  std::shared_ptr<T> value_;  // null: as T starts
};
