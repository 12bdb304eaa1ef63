// The parameters of a legacy standard: values known by names of 8 characters and, some of them, by a number. The table
// of names is the same for every standard and comes from the library (LegacyTables).
#pragma once

#include <cstddef>
#include <string>
#include <vector>

#include "host/runtime/base.h"

class LegacyBlockReader;
class LegacyBlockWriter;

enum LegacyParameterType {
  LegacyInteger = 4,
  LegacyReal = 8,
  LegacyText8 = 18,  // texts of 8 characters, blank-padded, without a terminator
  LegacyText16 = 26  // the same of 16
};

// Names may be given padded with blanks or ended by a zero.
std::string LegacyName(const char* name, int length);

class LegacyParameters {
 public:
  // The defaults of a standard: "ISO", "ASME", "ANSI", "DIN" or "JIS". Another name has those of "ASME".
  explicit LegacyParameters(const char name[16]);
  static bool IsStandardName(const char name[16]);

  // 2: the whole value was copied; 0: there is no such parameter of this type and count, the value is untouched.
  int Read(const char* name, int type, int count, void* value) const;
  int ReadByNumber(int number, void* value) const;
  // The number in the table, else one of its own above 1000; 0 unknown.
  static int NumberOf(const char* name);

  // The whole value. E_INVALIDARG: there is no such parameter, or a real is no finite number.
  HRESULT Write(const char* name, int type, int count, const void* value);
  HRESULT WriteByNumber(int number, const void* value);

  // A parameter, or one of its elements, found once: whoever keeps it reads and writes without comparing names.
  struct Key {
    std::size_t offset = 0, size = 0;  // size 0: there is no such parameter of this type and count
    bool isReal = false;
  };
  static Key FindKey(const char* name, int type, int count, int element = 0);  // from 1; 0: the whole value
  void Read(const Key& key, void* value) const;                                // an unknown one leaves the value
  bool Holds(const Key& key, const void* value) const;
  HRESULT Write(const Key& key, const void* value);

  // One element, for callers that want a number: 0 when there is none.
  int Integer(const char* name, int element = 0) const;
  double Real(const char* name, int element = 0) const;

  void Save(LegacyBlockWriter& block) const;
  bool Load(LegacyBlockReader& block);  // false: malformed, nothing changed

 private:
  struct Row;
  struct Table;
  friend struct LegacyTables;

  const std::byte* At(std::size_t offset) const;
  void Complete() const;
  template <class Block>
  static void Transfer(Block& block, std::vector<std::byte>& values);

  // In the order of the table, which starts with the name; filled up with defaults when the table has grown.
  mutable std::vector<std::byte> values_;
};
