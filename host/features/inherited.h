// Entries that copies have in common: each copy keeps only what it has changed, in order of the entries' places.
#pragma once

#include <algorithm>
#include <functional>
#include <iterator>
#include <span>
#include <utility>

#include "host/features/shared_list.h"

// An entry tells its place with GetPlace(), and with IsGone() that there is none any more.
template <class Entry>
class QORInherited {
 public:
  const Entry* Find(long place) const {  // null when there is none
    const Entry* entry = FindIn(own_, place);
    if (!entry) entry = FindIn(shared_, place);
    return entry && !entry->IsGone() ? entry : nullptr;
  }
  // The one that fits, which no change may alter; none that is gone does.
  template <class F>
  const Entry* FindIf(F fits) const {
    for (const Entry& entry : own_.GetNode())
      if (fits(entry)) return &entry;
    for (const Entry& entry : shared_.GetNode())
      if (fits(entry)) return FindIn(own_, entry.GetPlace()) ? nullptr : &entry;
    return nullptr;
  }
  long GetNextPlace() const {  // behind all that there have been
    long next = 0;
    for (const auto& entries : {shared_.GetNode(), own_.GetNode()})
      if (!entries.empty()) next = std::max(next, entries.back().GetPlace() + 1);
    return next;
  }
  // An own one, to be changed; there must be one.
  Entry& Edit(long place) {
    if (!FindIn(own_, place)) own_.Insert(IndexIn(own_, place), *FindIn(shared_, place));
    return own_.Edit(IndexIn(own_, place));
  }
  void Put(Entry entry) {  // in place of the one that is there; one that is gone takes it away
    const long place = entry.GetPlace();
    const bool isKept = !entry.IsGone() || FindIn(shared_, place);
    const std::size_t index = IndexIn(own_, place);
    const bool isThere = HasAt(own_, index, place);
    if (isThere && isKept)
      own_.Edit(index) = std::move(entry);
    else if (isThere)
      own_.Remove(index);
    else if (isKept)
      own_.Insert(index, std::move(entry));
  }
  // Copies made from now on have this one's entries in common with it, but for those that have to be its own.
  template <class F>
  void Share(F isOwn) {
    const auto staysOwn = [&](const Entry& entry) { return !entry.IsGone() && std::invoke(isOwn, entry); };
    if (std::ranges::all_of(GetOwn(), staysOwn)) return;
    Entries shared, own;
    for (const Entry& entry : *this) (std::invoke(isOwn, entry) ? own : shared).Append(entry);
    shared_ = std::move(shared);
    own_ = std::move(own);
  }
  std::span<const Entry> GetOwn() const { return own_.GetNode(); }  // with some that are gone

  class Iterator {
   public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = Entry;
    using difference_type = std::ptrdiff_t;
    using pointer = const Entry*;
    using reference = const Entry&;

    Iterator() = default;
    Iterator(std::span<const Entry> shared, std::span<const Entry> own)
        : shared_(shared.data()), sharedEnd_(shared_ + shared.size()), own_(own.data()), ownEnd_(own_ + own.size()) {
      SkipGone();
    }
    reference operator*() const { return IsOwn() ? *own_ : *shared_; }
    pointer operator->() const { return &**this; }
    Iterator& operator++() {
      Step();
      SkipGone();
      return *this;
    }
    Iterator operator++(int) { return std::exchange(*this, std::next(*this)); }
    friend bool operator==(const Iterator& a, const Iterator& b) { return a.shared_ == b.shared_ && a.own_ == b.own_; }

   private:
    friend class QORInherited;
    bool IsAtEnd() const { return shared_ == sharedEnd_ && own_ == ownEnd_; }
    bool IsOwn() const { return shared_ == sharedEnd_ || (own_ != ownEnd_ && own_->GetPlace() <= shared_->GetPlace()); }
    void Step() {
      if (!IsOwn()) {
        ++shared_;
        return;
      }
      if (shared_ != sharedEnd_ && own_->GetPlace() == shared_->GetPlace()) ++shared_;
      ++own_;
    }
    void SkipGone() {
      while (!IsAtEnd() && (**this).IsGone()) Step();
    }

    const Entry* shared_ = nullptr;
    const Entry* sharedEnd_ = nullptr;
    const Entry* own_ = nullptr;
    const Entry* ownEnd_ = nullptr;
  };
  Iterator begin() const { return {shared_.GetNode(), own_.GetNode()}; }
  Iterator end() const { return {shared_.GetNode().last(0), own_.GetNode().last(0)}; }

 private:
  using Entries = QORSharedArray<Entry>;
  static std::size_t IndexIn(const Entries& entries, long place) {  // or where one with that place belongs
    const std::span<const Entry> all = entries.GetNode();
    const auto isInFront = [place](const Entry& entry) { return entry.GetPlace() < place; };
    return std::partition_point(all.begin(), all.end(), isInFront) - all.begin();
  }
  static bool HasAt(const Entries& entries, std::size_t index, long place) {
    const std::span<const Entry> all = entries.GetNode();
    return index < all.size() && all[index].GetPlace() == place;
  }
  static const Entry* FindIn(const Entries& entries, long place) {
    const std::size_t index = IndexIn(entries, place);
    return HasAt(entries, index, place) ? &entries.GetNode()[index] : nullptr;
  }

  Entries shared_;
  Entries own_;
};
