// Legacy data as blocks of doubles. Whole numbers are stored as such and texts six bytes to a double, also as whole
// numbers, so that no double is a NaN and two blocks are equal exactly when their contents are.
#pragma once

#include <type_traits>
#include <vector>

class LegacyBlockWriter {
 public:
  void operator()(int value) { values_.push_back(value); }
  void operator()(double value) { values_.push_back(value); }
  void Text(const char* bytes, int count);
  template <class T, int N>
  void operator()(const T (&elements)[N]) {
    if constexpr (std::is_same_v<T, char>)
      Text(elements, N);
    else
      for (const T& element : elements) (*this)(element);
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
  void Text(char* bytes, int count);
  template <class T, int N>
  void operator()(T (&elements)[N]) {
    if constexpr (std::is_same_v<T, char>)
      Text(elements, N);
    else
      for (T& element : elements) (*this)(element);
  }

  bool Failed() const { return failed_; }
  int Remaining() const { return failed_ ? 0 : static_cast<int>(end_ - next_); }
  bool IsComplete() const { return !failed_ && next_ == end_; }

 private:
  bool Take(double& value);  // a finite number

  const double* next_;
  const double* end_;
  bool failed_ = false;
};
