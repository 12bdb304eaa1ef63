/*
 * Looks up legacy keywords in a table that grows by registration, splits dotted paths at their
 * last separator, and gives the widths of pens.
 */
#include "host/standard/services.h"

#include <unordered_map>
#include <vector>

namespace {

struct KeywordTable {
  std::unordered_map<QORUnicodeString, int> rows;
  std::vector<QORUnicodeString> aliases;
};

// Made on first use, since libraries add their keywords while they load.
KeywordTable& Keywords() {
  static KeywordTable table;
  return table;
}

}  // namespace

void QORDftStandardServices::AddKeyword(const QORUnicodeString& keyword, const QORUnicodeString& alias) {
  KeywordTable& table = Keywords();
  // The row is the position that the alias is about to take. A repeated keyword keeps its first
  // row, while its alias is still appended, so later rows go on matching.
  table.rows.emplace(keyword, static_cast<int>(table.aliases.size()));
  table.aliases.push_back(alias);
}

int QORDftStandardServices::GetIndexFromKeyword(const QORUnicodeString& keyword) {
  const auto found = Keywords().rows.find(keyword);
  return found == Keywords().rows.end() ? -1 : found->second;
}

QORUnicodeString QORDftStandardServices::GetParamFromKeyword(const QORUnicodeString& keyword) {
  const int row = GetIndexFromKeyword(keyword);
  return row < 0 ? QORUnicodeString() : Keywords().aliases[row];
}

QORUnicodeString QORDftStandardServices::GetFatherNode(const QORUnicodeString& path) {
  const int separator = path.SearchSubString(QORDftStdPersistence::QORDftStdNodeSeparator, 0, 1);
  return separator < 0 ? QORUnicodeString() : path.GetSubString(0, separator);
}

QORUnicodeString QORDftStandardServices::GetAttributeSingleName(const QORUnicodeString& path) {
  // Without a separator the search gives -1, so the text is taken from 0: the whole name.
  return path.GetSubString(path.SearchSubString(QORDftStdPersistence::QORDftStdNodeSeparator, 0, 1) + 1);
}

float QORGetMMThickness(int pen, int) {
  constexpr float widths[] = {0.13f, 0.35f, 0.70f, 1.0f, 1.4f, 2.0f, 2.3f, 2.6f};
  // Pen 3 reads widths[2], 0.70; pens 0 and 9 fall back to widths[0], 0.13.
  return widths[pen >= 1 && pen <= 8 ? pen - 1 : 0];
}
