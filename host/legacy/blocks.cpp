#include "host/legacy/blocks.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace {

constexpr int BytesInDouble = 6;

}  // namespace

void LegacyBlockWriter::Text(const char* bytes, int count) {
  for (int start = 0; start < count; start += BytesInDouble) {
    std::uint64_t packed = 0;
    for (int i = start; i < std::min(start + BytesInDouble, count); ++i)
      packed = packed << 8 | static_cast<unsigned char>(bytes[i]);
    values_.push_back(static_cast<double>(packed));
  }
}

void LegacyBlockWriter::operator()(const std::string& bytes) {
  (*this)(static_cast<int>(bytes.size()));
  Text(bytes.data(), static_cast<int>(bytes.size()));
}

bool LegacyBlockReader::Take(double& value) {
  failed_ = failed_ || next_ == end_ || !std::isfinite(*next_);
  if (failed_) return false;
  value = *next_++;
  return true;
}

void LegacyBlockReader::operator()(double& value) { Take(value); }

void LegacyBlockReader::operator()(int& value) {
  double number;
  if (!Take(number)) return;
  using Limits = std::numeric_limits<int>;
  failed_ = number != std::trunc(number) || number < Limits::min() || number > Limits::max();
  if (!failed_) value = static_cast<int>(number);
}

void LegacyBlockReader::operator()(bool& value) {
  int number = value;
  (*this)(number);
  value = number != 0;
}

void LegacyBlockReader::operator()(std::string& bytes) {
  int length = 0;
  (*this)(length);
  failed_ = failed_ || length < 0 || length / BytesInDouble > end_ - next_;
  if (failed_) return;
  bytes.resize(length);
  Text(bytes.data(), length);
}

int LegacyBlockReader::Count() {
  int count = 0;
  (*this)(count);
  failed_ = failed_ || count < 0 || count > end_ - next_;
  return failed_ ? 0 : count;
}

void LegacyBlockReader::Text(char* bytes, int count) {
  for (int start = 0; start < count; start += BytesInDouble) {
    const int length = std::min(BytesInDouble, count - start);
    double number;
    if (!Take(number)) return;
    failed_ = number < 0.0 || number != std::trunc(number) || number >= std::ldexp(1.0, 8 * length);
    if (failed_) return;
    auto packed = static_cast<std::uint64_t>(number);
    for (int i = start + length - 1; i >= start; --i, packed >>= 8) bytes[i] = static_cast<char>(packed & 0xFF);
  }
}
