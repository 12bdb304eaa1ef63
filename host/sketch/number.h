// Numbers that know how they change with the unknowns of a plan, so that a formula is written once and can be solved.
// For the sources of this folder alone.
#pragma once

#include <algorithm>
#include <cmath>
#include <vector>

#include "host/math/math2d.h"

class QORNumber {
 public:
  struct Slope {
    int unknown;
    double factor;
  };

  QORNumber(double value = 0) : value_(value) {}
  static QORNumber Unknown(int index, double value) {
    QORNumber number(value);
    number.Add({index, 1});
    return number;
  }
  QORNumber(const QORNumber& other) { *this = other; }
  QORNumber& operator=(const QORNumber& other) {
    value_ = other.value_;
    count_ = other.count_;
    many_ = other.many_;
    if (many_.empty()) std::copy_n(other.few_, count_, few_);
    return *this;
  }

  double GetValue() const { return value_; }
  const Slope* begin() const { return many_.empty() ? few_ : many_.data(); }
  const Slope* end() const { return begin() + count_; }

  // a and b with these factors, at that value.
  static QORNumber Combine(double value, const QORNumber& a, double factorOfA, const QORNumber& b, double factorOfB) {
    QORNumber sum(value);
    const Slope *left = a.begin(), *right = b.begin();
    while (left != a.end() || right != b.end()) {
      const bool takesLeft = right == b.end() || (left != a.end() && left->unknown <= right->unknown);
      const bool takesRight = left == a.end() || (right != b.end() && right->unknown <= left->unknown);
      const int unknown = takesLeft ? left->unknown : right->unknown;
      double factor = 0;
      if (takesLeft) factor += factorOfA * left++->factor;
      if (takesRight) factor += factorOfB * right++->factor;
      if (factor != 0) sum.Add({unknown, factor});
    }
    return sum;
  }
  QORNumber With(double value, double factor) const { return Combine(value, *this, factor, 0, 0); }

  friend QORNumber operator+(const QORNumber& a, const QORNumber& b) {
    return Combine(a.value_ + b.value_, a, 1, b, 1);
  }
  friend QORNumber operator-(const QORNumber& a, const QORNumber& b) {
    return Combine(a.value_ - b.value_, a, 1, b, -1);
  }
  friend QORNumber operator*(const QORNumber& a, const QORNumber& b) {
    return Combine(a.value_ * b.value_, a, b.value_, b, a.value_);
  }
  // Not a number when that is divided by nothing: the length of a line that has none, for one.
  friend QORNumber operator/(const QORNumber& a, const QORNumber& b) {
    if (b.value_ == 0) return std::nan("");
    return Combine(a.value_ / b.value_, a, 1 / b.value_, b, -a.value_ / (b.value_ * b.value_));
  }

 private:
  void Add(const Slope& slope) {
    if (count_ == Few) many_.assign(few_, few_ + Few);
    if (count_ < Few)
      few_[count_] = slope;
    else
      many_.push_back(slope);
    ++count_;
  }

  static constexpr int Few = 24;  // three corners of an outline, each told by two lines
  double value_ = 0;
  int count_ = 0;
  Slope few_[Few];           // by their unknowns
  std::vector<Slope> many_;  // all of them, once there are more
};

struct QORNumbers {  // a vector or a place
  QORNumber x, y;

  QORNumbers() = default;
  QORNumbers(const QORNumber& x, const QORNumber& y) : x(x), y(y) {}
  QORNumbers(const QORMathVector2D& vector) : x(vector.x), y(vector.y) {}

  QORMathVector2D GetValue() const { return {x.GetValue(), y.GetValue()}; }
  friend QORNumbers operator+(const QORNumbers& a, const QORNumbers& b) { return {a.x + b.x, a.y + b.y}; }
  friend QORNumbers operator-(const QORNumbers& a, const QORNumbers& b) { return {a.x - b.x, a.y - b.y}; }
  friend QORNumbers operator*(const QORNumber& factor, const QORNumbers& v) { return {factor * v.x, factor * v.y}; }
  friend QORNumber operator*(const QORNumbers& a, const QORNumbers& b) { return a.x * b.x + a.y * b.y; }
  friend QORNumber operator*(const QORNumbers& a, const QORMathVector2D& b) {
    return QORNumber::Combine(a.GetValue() * b, a.x, b.x, a.y, b.y);
  }
  friend QORNumber Cross(const QORNumbers& a, const QORNumbers& b) { return a.x * b.y - a.y * b.x; }
  friend QORNumber Cross(const QORMathVector2D& a, const QORNumbers& b) {
    return QORNumber::Combine(Cross(a, b.GetValue()), b.y, a.x, b.x, -a.y);
  }
  friend QORNumber Norm(const QORNumbers& a) {
    const double norm = a.GetValue().Norm();
    return norm == 0 ? QORNumber() : QORNumber::Combine(norm, a.x, a.x.GetValue() / norm, a.y, a.y.GetValue() / norm);
  }
  // Radians from a to b, in (-π, π].
  friend QORNumber GetAngle(const QORNumbers& a, const QORNumbers& b) {
    const QORNumber sine = Cross(a, b), cosine = a * b;
    const double s = sine.GetValue(), c = cosine.GetValue(), square = s * s + c * c;
    if (square == 0) return std::nan("");
    return QORNumber::Combine(std::atan2(s, c), sine, c / square, cosine, -s / square);
  }
};
