/*
 * Turns numbers, texts, byte sequences and values of mixed type into a flat run of bytes and back,
 * and lets a list of named values write and read itself through the same streams. Writer and
 * reader mirror each other: texts and sequences go behind an int with their length or count, a
 * CORBAAny behind its type code. A CORBAAny may hold a sequence of others, so both sides recurse.
 * The reader moves one cursor through the bytes, and once a read fails there, later ones fail too.
 */
#include "host/runtime/value.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <type_traits>

// The type counts as well: an int 1 and a double 1.0 are different.
bool operator==(const CORBAAny& a, const CORBAAny& b) { return a.value_ == b.value_; }

// ------------------------------------------------------------------------------------------------------------- Writing

template <class T>
void QORWOmxBinaryStream::WriteNumber(T value) {
  static_assert(std::endian::native == std::endian::little, "the stream is little-endian");
  const auto* bytes = reinterpret_cast<const unsigned char*>(&value);
  bytes_.insert(bytes_.end(), bytes, bytes + sizeof value);
}

void QORWOmxBinaryStream::Write(int value) { WriteNumber(value); }

void QORWOmxBinaryStream::Write(double value) { WriteNumber(value); }

void QORWOmxBinaryStream::Write(const QORUnicodeString& text) {
  // A surrogate pair takes 4 bytes for its two units, so 3 a unit is always enough and the
  // conversion can't cut the text.
  constexpr int mostForAUnit = 3;
  int length = mostForAUnit * text.GetLength();
  const std::size_t start = bytes_.size() + sizeof length;
  bytes_.resize(start + length);
  text.ConvertToUTF8(reinterpret_cast<char*>(bytes_.data() + start), &length);  // behind a zero character too
  // Only now is the real length known. For "é", 3 bytes are reserved and 2 used, so 2 goes in
  // front and the spare byte is dropped below.
  std::memcpy(bytes_.data() + start - sizeof length, &length, sizeof length);
  bytes_.resize(start + length);
}

void QORWOmxBinaryStream::Write(const _SEQUENCE_octet& bytes) {
  Write(bytes.length());
  bytes_.insert(bytes_.end(), bytes.GetBuffer(), bytes.GetBuffer() + bytes.length());
}

void QORWOmxBinaryStream::Write(const CORBAAny& value) {
  // An empty value is just its code 0, with nothing behind it.
  Write(value.GetType());
  std::visit(
      [this](const auto& held) {
        using Held = std::decay_t<decltype(held)>;
        if constexpr (std::is_arithmetic_v<Held>) {
          WriteNumber(held);
        } else if constexpr (std::is_same_v<Held, _SEQUENCE_CORBAAny>) {
          Write(held.length());
          for (int i = 0; i < held.length(); ++i) Write(held[i]);
        } else if constexpr (!std::is_same_v<Held, std::monostate>) {
          Write(held);
        }
      },
      value.value_);
}

// ------------------------------------------------------------------------------------------------------------- Reading

template <class T>
int QORROmxBinaryStream::ReadNumber(T& value) {
  // After a failure left_ is -1, less than any size, so this test also refuses later reads.
  // Without the cast, -1 would be compared as a huge unsigned number.
  if (left_ < static_cast<int>(sizeof value)) return Fail();
  // A bool must not be given the bits of a damaged byte, so anything but 0 reads as true.
  if constexpr (std::is_same_v<T, bool>)
    value = *next_ != 0;
  else
    std::memcpy(&value, next_, sizeof value);
  next_ += sizeof value;
  left_ -= static_cast<int>(sizeof value);
  return 1;
}

int QORROmxBinaryStream::ReadBytes(const unsigned char*& bytes, int& length) {
  int count = 0;
  if (!ReadNumber(count)) return 0;
  if (count < 0 || count > left_) return Fail();
  // Points into the stream's own data; the callers make their copy from it.
  bytes = next_;
  length = count;
  next_ += count;
  left_ -= count;
  return 1;
}

int QORROmxBinaryStream::Read(int& value) { return ReadNumber(value); }

int QORROmxBinaryStream::Read(double& value) { return ReadNumber(value); }

int QORROmxBinaryStream::Read(QORUnicodeString& text) {
  const unsigned char* bytes;
  int length;
  if (!ReadBytes(bytes, length)) return 0;
  text.BuildFromUTF8(reinterpret_cast<const char*>(bytes), length);
  return 1;
}

int QORROmxBinaryStream::Read(_SEQUENCE_octet& sequence) {
  const unsigned char* bytes;
  int length;
  if (!ReadBytes(bytes, length)) return 0;
  sequence = _SEQUENCE_octet(length, bytes);
  return 1;
}

namespace {

// Values inside values, further than anything writes them: the data are damaged.
constexpr int DeepestNesting = 32;

// An empty value of the type with this position in the variant; false for a position that has none.
template <class Variant, std::size_t... I>
bool SelectType(Variant& value, int type, std::index_sequence<I...>) {
  // Stops at the first match: type 4 puts in an int 0, while a negative or too large code matches
  // nothing.
  return ((type == static_cast<int>(I) && (value.template emplace<I>(), true)) || ...);
}

}  // namespace

int QORROmxBinaryStream::Read(CORBAAny& value) {
  int type = 0;
  if (!Read(type)) return 0;
  CORBAAny::Value read;
  if (!SelectType(read, type, std::make_index_sequence<std::variant_size_v<CORBAAny::Value>>())) return Fail();
  const int done = std::visit(
      [this](auto& held) {
        using Held = std::decay_t<decltype(held)>;
        if constexpr (std::is_arithmetic_v<Held>) {
          return ReadNumber(held);
        } else if constexpr (std::is_same_v<Held, _SEQUENCE_CORBAAny>) {
          int count = 0;
          if (!Read(count)) return 0;
          // Each entry takes at least its type.
          if (count < 0 || count > left_ / static_cast<int>(sizeof(int)) || depth_ == DeepestNesting) return Fail();
          // The check above bounds this allocation: with 40 bytes left, at most 10 entries are
          // accepted.
          held.length(count);
          // Counts the sequences now open: 32 may lie inside each other, the next one fails.
          ++depth_;
          int all = 1;
          for (int i = 0; i < count && all; ++i) all = Read(held[i]);
          --depth_;
          return all;
        } else if constexpr (!std::is_same_v<Held, std::monostate>) {
          return Read(held);
        } else {
          return 1;
        }
      },
      read);
  // Reading went into a local value, so a failure halfway through a sequence leaves the caller's
  // value as it was.
  if (done) value.value_ = std::move(read);
  return done;
}

// -------------------------------------------------------------------------------------------------------- Named values

HRESULT QOROmxKeyValueBlock::Put(const QOROmxKeyString& key, const QOROmxAny& value) {
  // Replacing in place keeps the entry's position, which matters because blocks are compared in
  // order.
  const auto found = std::find_if(entries_.begin(), entries_.end(), [&](const auto& e) { return e.first == key; });
  if (found == entries_.end())
    entries_.emplace_back(key, value);
  else
    found->second = value;
  return S_OK;
}

HRESULT QOROmxKeyValueBlock::Find(const QOROmxKeyString& key, QOROmxAny& value) const {
  for (const auto& entry : entries_)
    if (entry.first == key) {
      value = entry.second;
      return S_OK;
    }
  return E_FAIL;
}

HRESULT QOROmxKeyValueBlock::Remove(const QOROmxKeyString& key) {
  return std::erase_if(entries_, [&](const auto& entry) { return entry.first == key; }) ? S_OK : S_FALSE;
}

void QOROmxKeyValueBlock::Write(QORWOmxBinaryStream& stream) const {
  stream.Write(Count());
  for (const auto& [key, value] : entries_) {
    stream.Write(key);
    stream.Write(value);
  }
}

HRESULT QOROmxKeyValueBlock::Read(QORROmxBinaryStream& stream) {
  Empty();
  int count = 0;
  if (!stream.Read(count) || count < 0) return E_FAIL;
  // Nothing is reserved for the count, so one that is too large ends at the first failed read.
  for (int i = 0; i < count; ++i) {
    QOROmxKeyString key;
    QOROmxAny value;
    if (!stream.Read(key) || !stream.Read(value)) {
      Empty();
      return E_FAIL;
    }
    // A key that comes twice keeps its first position and gets the last value.
    Put(key, value);
  }
  return S_OK;
}
