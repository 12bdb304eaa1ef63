// Which object was copied to which, while copies are made.
#pragma once

#include <unordered_map>
#include <vector>

#include "host/features/document.h"

class QORBaseUnknown_Associations {
 public:
  explicit QORBaseUnknown_Associations(const QORIContainer_var& target = nullptr) : target_(target) {}

  QORBaseUnknown_var IsAssociatedTo(const QORBaseUnknown_var& source) const;  // its copy, null when none
  QORBaseUnknown_var WasAssociatedTo(const QORBaseUnknown_var& copy) const;   // its source
  int LocateSource(const QORBaseUnknown_var& source) const;                   // from 1; 0 when not part of this copy
  // Replaces an earlier copy of the source. A null copy: "copied to nothing".
  void AddAssociation(const QORBaseUnknown_var& source, const QORBaseUnknown_var& copy);
  QORIContainer_var GetTargetContainer() const { return target_; }  // where the copies are put

  // For the host: in the order in which they were made.
  struct Pair {
    QORBaseUnknown_var source;
    QORBaseUnknown_var copy;
  };
  const std::vector<Pair>& GetPairs() const { return pairs_; }

 private:
  static const QORBaseUnknown* ObjectOf(const QORBaseUnknown_var& any) { return any ? any->GetImpl() : nullptr; }

  QORIContainer_var target_;
  std::vector<Pair> pairs_;
  std::unordered_map<const QORBaseUnknown*, std::size_t> bySource_;
  std::unordered_map<const QORBaseUnknown*, std::size_t> byCopy_;
};
