// What others have worked out of an object and will want again. It belongs to the object and is gone with it.
#pragma once

#include <map>
#include <memory>
#include <typeindex>

class QORFindings {
 public:
  // Made at the first question for that type. Nothing in it may hold the object.
  template <class T>
  T& Get() {
    std::shared_ptr<void>& found = findings_[typeid(T)];
    if (!found) found = std::make_shared<T>();
    return *static_cast<T*>(found.get());
  }

 private:
  std::map<std::type_index, std::shared_ptr<void>> findings_;
};
