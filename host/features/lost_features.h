// What has left a container, and may come back by undo.
#pragma once

#include <vector>

class QORMetaClass;

// Among the findings of the container.
class QORLostFeatures {
 public:
  void Add(int number, const QORMetaClass* type) {
    if (number >= static_cast<int>(types_.size())) types_.resize(number + 1);
    types_[number] = type;
  }
  // Null: it has never left.
  const QORMetaClass* GetType(int number) const {
    return number < static_cast<int>(types_.size()) ? types_[number] : nullptr;
  }

 private:
  std::vector<const QORMetaClass*> types_;  // in one piece: documents lose many thousands
};
