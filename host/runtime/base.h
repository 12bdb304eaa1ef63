// Result codes, identifiers and the export mark: the few things that every header needs.
#pragma once

#include <cstdint>

using HRESULT = std::int32_t;

constexpr HRESULT S_OK = 0;
constexpr HRESULT S_FALSE = 1;
constexpr HRESULT S_NOTAPPLIED = 0x00040201;  // success: nothing was applied, or the answer is fixed
constexpr HRESULT S_DEFAULTED = 0x00040202;   // success: a default in place of a stored value, or mixed values
constexpr HRESULT E_NOTIMPL = static_cast<HRESULT>(0x80004001);
constexpr HRESULT E_NOINTERFACE = static_cast<HRESULT>(0x80004002);
constexpr HRESULT E_FAIL = static_cast<HRESULT>(0x80004005);
constexpr HRESULT E_INVALIDARG = static_cast<HRESULT>(0x80070057);
constexpr HRESULT E_UNEXPECTED = static_cast<HRESULT>(0x8000FFFF);

constexpr bool SUCCEEDED(HRESULT result) { return result >= 0; }
constexpr bool FAILED(HRESULT result) { return result < 0; }

// Visible outside a library that is built with hidden symbols.
#define QOR_EXPORT __attribute__((visibility("default")))

// Sixteen bytes that name an interface or a class. Made from a text in registry form
// ("{0DB7D528-5C0D-4F0E-A72F-A47E0A958A16}") or from a name, whose identifier is the same in every build.
struct GUID {
  std::uint64_t high = 0;
  std::uint64_t low = 0;

  constexpr GUID() = default;
  constexpr GUID(std::uint64_t high, std::uint64_t low) : high(high), low(low) {}
  constexpr GUID(const char* text) {
    if (!text) return;
    if (*text == '{')
      ReadDigits(text);
    else
      HashName(text);
  }

  friend constexpr bool operator==(const GUID&, const GUID&) = default;
  friend constexpr bool operator<(const GUID& a, const GUID& b) {
    return a.high != b.high ? a.high < b.high : a.low < b.low;
  }

 private:
  constexpr void ReadDigits(const char* text) {
    for (int digits = 0; *text && digits < 32; ++text) {
      const char c = *text;
      const int value = c >= '0' && c <= '9'   ? c - '0'
                        : c >= 'a' && c <= 'f' ? c - 'a' + 10
                        : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                               : -1;
      if (value < 0) continue;
      std::uint64_t& half = digits < 16 ? high : low;
      half = half << 4 | static_cast<std::uint64_t>(value);
      ++digits;
    }
  }
  // Two 64-bit FNV-1a sums with different start values.
  constexpr void HashName(const char* name) {
    high = 0xcbf29ce484222325u;
    low = 0x84222325cbf29ce4u;
    for (; *name; ++name) {
      const auto byte = static_cast<unsigned char>(*name);
      high = (high ^ byte) * 0x100000001b3u;
      low = (low ^ static_cast<unsigned char>(byte + 31)) * 0x100000001b3u;
    }
  }
};
using IID = GUID;
using CLSID = GUID;
