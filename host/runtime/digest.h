// A number that tells whether two things are alike without keeping them. It is the same on each machine and in each
// version, so that it may be stored.
#pragma once

#include <bit>
#include <cstddef>
#include <cstdint>

class QORDigest {
 public:
  void Add(const char* bytes, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i) AddByte(static_cast<unsigned char>(bytes[i]));
  }
  void Add(std::uint64_t value) {
    for (int shift = 0; shift < 64; shift += 8) AddByte(static_cast<unsigned char>(value >> shift));
  }
  void Add(double value) { Add(std::bit_cast<std::uint64_t>(value)); }
  std::uint64_t Get() const { return digest_; }

 private:
  void AddByte(unsigned char byte) { digest_ = (digest_ ^ byte) * 0x100000001b3; }  // FNV-1a

  std::uint64_t digest_ = 0xcbf29ce484222325;
};
