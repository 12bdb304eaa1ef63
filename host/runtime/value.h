// Values that travel between modules: sequences, a value of any type, byte streams and named values.
#pragma once

#include <utility>
#include <variant>
#include <vector>

#include "host/runtime/base.h"
#include "host/runtime/text.h"

[[noreturn]] void QORThrowRange(int position, int size);

// Positions from 0.
template <class T>
class QORSequence {
 public:
  QORSequence() = default;
  explicit QORSequence(int maximum) { elements_.reserve(maximum > 0 ? maximum : 0); }
  QORSequence(int count, const T* buffer) : elements_(buffer, buffer + (buffer && count > 0 ? count : 0)) {}

  int length() const { return static_cast<int>(elements_.size()); }
  void length(int count) { elements_.resize(count > 0 ? count : 0); }
  T& operator[](int i) { return elements_[Checked(i)]; }  // outside: throws QORErrorRange
  const T& operator[](int i) const { return elements_[Checked(i)]; }
  const T* GetBuffer() const { return elements_.data(); }

  friend bool operator==(const QORSequence& a, const QORSequence& b) { return a.elements_ == b.elements_; }

 private:
  std::size_t Checked(int i) const {
    if (i < 0 || i >= length()) QORThrowRange(i, length());
    return static_cast<std::size_t>(i);
  }
  std::vector<T> elements_;
};

class CORBAAny;
using _SEQUENCE_octet = QORSequence<unsigned char>;
using _SEQUENCE_CORBAAny = QORSequence<CORBAAny>;

// One value of one of the types below, or nothing. Reading asks for exactly the type that was written.
class CORBAAny {
 public:
  template <class T>
  void Set(const T& value) {
    value_ = value;
  }
  // 1; 0 and an unchanged value when this holds another type or nothing.
  template <class T>
  int Get(T& value) const {
    const T* held = std::get_if<T>(&value_);
    if (held) value = *held;
    return held != nullptr;
  }
  int GetType() const { return static_cast<int>(value_.index()); }  // one code for each type; 0 = empty

  friend bool operator==(const CORBAAny& a, const CORBAAny& b);

 private:
  friend class QORWOmxBinaryStream;
  friend class QORROmxBinaryStream;
  // The streams write the position in this list: add new types at its end.
  using Value = std::variant<std::monostate, bool, short, unsigned short, int, unsigned, double, QORUnicodeString,
                             _SEQUENCE_octet, _SEQUENCE_CORBAAny>;
  Value value_;
};

// Bytes in memory, little-endian, lengths in front.
class QORWOmxBinaryStream {
 public:
  void Write(int value);
  void Write(double value);
  void Write(const QORUnicodeString& text);
  void Write(const _SEQUENCE_octet& bytes);
  void Write(const CORBAAny& value);

  const unsigned char* GetBuffer() const { return bytes_.data(); }
  int GetLength() const { return static_cast<int>(bytes_.size()); }

 private:
  template <class T>
  void WriteNumber(T value);
  std::vector<unsigned char> bytes_;
};

// Reads what was written in the same order. Damaged or short data give 0, then and at every later call, and leave the
// value unchanged. The bytes must outlive the stream.
class QORROmxBinaryStream {
 public:
  QORROmxBinaryStream(const unsigned char* bytes, int length) : next_(bytes), left_(bytes && length > 0 ? length : 0) {}

  int Read(int& value);
  int Read(double& value);
  int Read(QORUnicodeString& text);
  int Read(_SEQUENCE_octet& bytes);
  int Read(CORBAAny& value);

 private:
  template <class T>
  int ReadNumber(T& value);
  int ReadBytes(const unsigned char*& bytes, int& length);
  int Fail() {
    left_ = -1;
    return 0;
  }
  const unsigned char* next_;
  int left_;  // -1 once something was damaged
  int depth_ = 0;
};

using QOROmxAny = CORBAAny;
using QOROmxKeyString = QORUnicodeString;

// Named values in the order in which they were first put in.
class QOROmxKeyValueBlock {
 public:
  HRESULT Put(const QOROmxKeyString& key, const QOROmxAny& value);   // replaces
  HRESULT Find(const QOROmxKeyString& key, QOROmxAny& value) const;  // absent: E_FAIL, value unchanged
  HRESULT Remove(const QOROmxKeyString& key);                        // absent: S_FALSE
  int Count() const { return static_cast<int>(entries_.size()); }
  void Empty() { entries_.clear(); }
  friend bool operator==(const QOROmxKeyValueBlock& a, const QOROmxKeyValueBlock& b) {
    return a.entries_ == b.entries_;
  }

  void Write(QORWOmxBinaryStream& stream) const;
  HRESULT Read(QORROmxBinaryStream& stream);  // replaces the content; damaged data: E_FAIL and empty

 private:
  std::vector<std::pair<QOROmxKeyString, QOROmxAny>> entries_;
};
