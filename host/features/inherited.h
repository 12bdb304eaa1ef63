// Entries that copies have in common: each copy keeps only what it has changed, in order of the entries' places.
#pragma once

#include <algorithm>
#include <functional>
#include <iterator>
#include <memory>
#include <utility>
#include <vector>

// An entry tells its place with GetPlace(), and with IsGone() that there is none any more.
template <class Entry>
class QORInherited {
 public:
  const Entry* Find(long place) const {  // null when there is none
    const Entry* entry = FindIn(own_, place);
    if (!entry && shared_) entry = FindIn(*shared_, place);
    return entry && !entry->IsGone() ? entry : nullptr;
  }
  // The one that fits, which no change may alter.
  template <class F>
  const Entry* FindIf(F fits) const {
    for (const Entry& entry : own_)
      if (!entry.IsGone() && fits(entry)) return &entry;
    for (const Entry& entry : Shared())
      if (fits(entry)) return Find(entry.GetPlace());
    return nullptr;
  }
  long GetNextPlace() const {  // behind all that there have been
    long next = 0;
    for (const auto* entries : {&Shared(), &own_})
      if (!entries->empty()) next = std::max(next, entries->back().GetPlace() + 1);
    return next;
  }
  // An own one, to be changed; there must be one.
  Entry& Edit(long place) {
    const auto own = PlaceIn(own_, place);
    if (own != own_.end() && own->GetPlace() == place) return *own;
    return Insert(own, *FindIn(*shared_, place));
  }
  void Put(Entry entry) {  // in place of the one that is there; one that is gone takes it away
    const long place = entry.GetPlace();
    const bool isKept = !entry.IsGone() || (shared_ && FindIn(*shared_, place));
    const auto own = PlaceIn(own_, place);
    const bool isThere = own != own_.end() && own->GetPlace() == place;
    if (isThere && isKept)
      *own = std::move(entry);
    else if (isThere)
      own_.erase(own);
    else if (isKept)
      Insert(own, std::move(entry));
  }
  // Copies made from now on have this one's entries in common with it, but for those that have to be its own.
  template <class F>
  void Share(F isOwn) {
    if (std::ranges::all_of(own_, [&](const Entry& entry) { return !entry.IsGone() && std::invoke(isOwn, entry); }))
      return;
    std::vector<Entry> shared, own;
    for (const Entry& entry : *this) (std::invoke(isOwn, entry) ? own : shared).push_back(entry);
    shared_ = std::make_shared<const std::vector<Entry>>(std::move(shared));
    own_ = std::move(own);
  }
  const std::vector<Entry>& GetOwn() const { return own_; }  // with some that are gone

  class Iterator {
   public:
    using iterator_category = std::forward_iterator_tag;
    using value_type = Entry;
    using difference_type = std::ptrdiff_t;
    using pointer = const Entry*;
    using reference = const Entry&;

    Iterator() = default;
    Iterator(const std::vector<Entry>& shared, const std::vector<Entry>& own)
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
  Iterator begin() const { return {Shared(), own_}; }
  Iterator end() const {
    Iterator end;
    end.shared_ = end.sharedEnd_ = Shared().data() + Shared().size();
    end.own_ = end.ownEnd_ = own_.data() + own_.size();
    return end;
  }

 private:
  const std::vector<Entry>& Shared() const {
    static const std::vector<Entry> none;
    return shared_ ? *shared_ : none;
  }
  template <class Entries>
  static auto PlaceIn(Entries& entries, long place) {
    return std::ranges::lower_bound(entries, place, {}, &Entry::GetPlace);
  }
  static const Entry* FindIn(const std::vector<Entry>& entries, long place) {
    const auto found = PlaceIn(entries, place);
    return found != entries.end() && found->GetPlace() == place ? &*found : nullptr;
  }

  // There are many such lists, and few of them grow: little room is kept for more.
  Entry& Insert(typename std::vector<Entry>::iterator place, Entry entry) {
    const auto i = place - own_.begin();
    if (own_.size() == own_.capacity()) own_.reserve(own_.size() + 1 + own_.size() / 4);
    return *own_.insert(own_.begin() + i, std::move(entry));
  }

  std::shared_ptr<const std::vector<Entry>> shared_;
  std::vector<Entry> own_;
};
