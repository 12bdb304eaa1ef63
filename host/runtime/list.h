// Lists as the modeler's interfaces use them: positions from 1, values copied, pointers never owned.
#pragma once

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "host/runtime/object.h"
#include "host/runtime/text.h"

[[noreturn]] void QORThrowRange(int position, int size);

template <class T>
class QORList {
 public:
  QORList() = default;
  QORList(std::initializer_list<T> elements) : elements_(elements) {}

  int Size() const { return static_cast<int>(elements_.size()); }
  T& operator[](int i) { return elements_[Checked(i)]; }  // outside 1..Size: throws QORErrorRange
  const T& operator[](int i) const { return elements_[Checked(i)]; }

  void Append(const T& element) { elements_.push_back(element); }
  void Append(const QORList& others) {
    elements_.reserve(elements_.size() + others.elements_.size());
    for (int i = 1, count = others.Size(); i <= count; ++i) elements_.push_back(others.elements_[i - 1]);
  }
  void InsertAt(int i, const T& element) {
    if (i != Size() + 1) Checked(i);
    elements_.insert(elements_.begin() + (i - 1), element);
  }
  void SetAt(int i, const T& element) {  // fills up with empty elements
    if (i < 1) QORThrowRange(i, Size());
    if (i > Size()) elements_.resize(i);
    elements_[i - 1] = element;
  }
  void RemovePosition(int i) { elements_.erase(elements_.begin() + static_cast<std::ptrdiff_t>(Checked(i))); }
  int RemoveValue(const T& element) {  // the first one; 1 = removed
    const int found = Locate(element);
    if (found) RemovePosition(found);
    return found != 0;
  }
  int Locate(const T& element, int from = 1) const {  // 0 = none; handles are equal when they lead to the same object
    for (int i = std::max(from, 1); i <= Size(); ++i)
      if (elements_[i - 1] == element) return i;
    return 0;
  }
  void RemoveAll(int = 0) { elements_.clear(); }
  void RemoveDuplicates() {  // keeps the first of each
    QORList kept;
    for (const T& element : elements_)
      if (!kept.Locate(element)) kept.Append(element);
    elements_ = std::move(kept.elements_);
  }
  template <class F>
  void QuickSort(F compare) {  // compare(a, b) is negative, 0 or positive; equal elements keep their order
    std::stable_sort(elements_.begin(), elements_.end(),
                     [&compare](const T& a, const T& b) { return compare(a, b) < 0; });
  }

  auto begin() { return elements_.begin(); }
  auto end() { return elements_.end(); }
  auto begin() const { return elements_.begin(); }
  auto end() const { return elements_.end(); }

 private:
  std::size_t Checked(int i) const {
    if (i < 1 || i > Size()) QORThrowRange(i, Size());
    return static_cast<std::size_t>(i - 1);
  }
  std::vector<T> elements_;
};

using QORRawCollint = QORList<int>;
using QORRawColldouble = QORList<double>;
using QORRawCollPV = QORList<void*>;
using QORListValQORUnicodeString = QORList<QORUnicodeString>;
using QORListValQORBaseUnknown_var = QORList<QORBaseUnknown_var>;

// Texts to pointers, in the order of insertion. Never owns a value. Two entries of one key are both kept; the first is
// found.
template <class V>
class QORHashDico {
 public:
  explicit QORHashDico(int = 0) {}

  void Insert(const QORUnicodeString& key, V value) {
    places_.emplace(key, entries_.size());
    entries_.push_back({key, value});
  }
  V Locate(const QORUnicodeString& key) const {  // null when absent
    const auto found = places_.find(key);
    return found == places_.end() ? V() : entries_[found->second].value;
  }
  V Remove(const QORUnicodeString& key) {  // what was removed, null when absent
    const auto found = places_.find(key);
    if (found == places_.end()) return V();
    const V value = entries_[found->second].value;
    entries_.erase(entries_.begin() + static_cast<std::ptrdiff_t>(found->second));
    places_.clear();
    for (std::size_t i = 0; i < entries_.size(); ++i) places_.emplace(entries_[i].key, i);
    return value;
  }
  void RemoveAll() {
    entries_.clear();
    places_.clear();
  }
  int Size() const { return static_cast<int>(entries_.size()); }
  const QORUnicodeString& GetKey(int i) const { return entries_.at(i).key; }  // from 0
  V GetValue(int i) const { return entries_.at(i).value; }

 private:
  struct Entry {
    QORUnicodeString key;
    V value;
  };
  std::vector<Entry> entries_;
  std::unordered_map<QORUnicodeString, std::size_t> places_;  // of the first entry of each key
};

// A list of objects that crosses interfaces. Positions from 0.
QOR_INTERFACE(QORIUnknownList)
class QORIUnknownList : public QORInterface<QORIUnknownList> {
 public:
  virtual HRESULT Count(int* count) = 0;
  // One reference; E_FAIL and null outside, on a gap, or when the object does not answer the interface.
  virtual HRESULT Item(int i, const IID& iid, void** out) = 0;
  virtual HRESULT Add(int i, QORBaseUnknown* object) = 0;  // inserts; gaps in front of a place behind the end hold null
};
class QORIUnknownListImpl : public QORImplements<QORIUnknownList> {
  QOR_CLASS(QORIUnknownListImpl, QORBaseUnknown, QORImplementation)
 public:
  HRESULT Count(int* count) override;
  HRESULT Item(int i, const IID& iid, void** out) override;
  HRESULT Add(int i, QORBaseUnknown* object) override;

 private:
  std::vector<QORBaseUnknown_var> objects_;
};

// A list of texts that crosses interfaces. Positions from 0; texts handed out are new[], released by the caller.
QOR_INTERFACE(QORIStringList)
class QORIStringList : public QORInterface<QORIStringList> {
 public:
  virtual HRESULT Count(int* count) = 0;
  virtual HRESULT Item(int i, char16_t** text) = 0;
  virtual HRESULT Add(const char16_t* text) = 0;
  virtual HRESULT Remove(int i) = 0;
};
class QORIStringListImpl : public QORImplements<QORIStringList> {
  QOR_CLASS(QORIStringListImpl, QORBaseUnknown, QORImplementation)
 public:
  QORIStringListImpl() = default;
  explicit QORIStringListImpl(const QORListValQORUnicodeString& texts) : texts_(texts.begin(), texts.end()) {}

  HRESULT Count(int* count) override;
  HRESULT Item(int i, char16_t** text) override;
  HRESULT Add(const char16_t* text) override;
  HRESULT Remove(int i) override;

 private:
  std::vector<QORUnicodeString> texts_;
};
