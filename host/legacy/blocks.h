// Legacy data as blocks of doubles. Whole numbers are stored as such and texts six bytes to a double, also as whole
// numbers. No double is a NaN: two blocks are equal exactly when their contents are, and whatever was written can be
// read.
#pragma once

#include <cmath>
#include <string>
#include <type_traits>
#include <vector>

class LegacyBlockWriter {
 public:
  void operator()(int value) { values_.push_back(value); }
  void operator()(bool value) { values_.push_back(value); }
  void operator()(double value) { values_.push_back(std::isfinite(value) ? value : 0.0); }
  void operator()(const std::string& bytes);
  void Text(const char* bytes, int count);
  template <class T, int N>
  void operator()(const T (&elements)[N]) {
    if constexpr (std::is_same_v<T, char>)
      Text(elements, N);
    else
      for (const T& element : elements) (*this)(element);
  }
  template <class T, class Pass>  // pass(block, element) hands over one element, here and in the reader
  void List(const std::vector<T>& elements, Pass pass) {
    (*this)(static_cast<int>(elements.size()));
    for (T element : elements) pass(*this, element);
  }

  const std::vector<double>& Values() const { return values_; }

 private:
  std::vector<double> values_;
};

// Reads in the order of writing. Anything else than what a writer gives (a number out of range, a text that is no whole
// number, a block that is too short) fails this read and all later ones.
class LegacyBlockReader {
 public:
  LegacyBlockReader(const double* values, int count) : next_(values), end_(values + count) {}

  void operator()(int& value);
  void operator()(double& value);
  void operator()(bool& value);
  void operator()(std::string& bytes);
  void Text(char* bytes, int count);
  template <class T, int N>
  void operator()(T (&elements)[N]) {
    if constexpr (std::is_same_v<T, char>)
      Text(elements, N);
    else
      for (T& element : elements) (*this)(element);
  }
  template <class T, class Pass>
  void List(std::vector<T>& elements, Pass pass) {
    elements.clear();
    for (int count = Count(); count > 0 && !failed_; --count) pass(*this, elements.emplace_back());
  }

  void Refuse() { failed_ = true; }  // what was read makes no sense
  bool Failed() const { return failed_; }
  bool IsComplete() const { return !failed_ && next_ == end_; }

 private:
  bool Take(double& value);  // a finite number
  int Count();               // of elements to come, each of which takes a number at least

  const double* next_;
  const double* end_;
  bool failed_ = false;
};
