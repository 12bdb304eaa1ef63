#include <algorithm>
#include <cctype>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "host/features/revisions/rules.h"

namespace revisions {

namespace {

using Files = std::set<std::string>;
using Words = std::vector<std::string>;

Files ListFiles(const std::vector<Member>& members) {
  Files files;
  for (const Member& each : members)
    if (each.IsComponent()) files.insert(each.look->file);
  return files;
}

// Numbers belong to the word before them: "Op 12 Pipe 3" is "Op 12" and "Pipe 3", or "Op" and "Pipe" without them.
Words ListWords(const std::string& file, bool haveNumbers) {
  constexpr auto isLetter = [](unsigned char each) { return each >= 0x80 || std::isalpha(each); };
  constexpr auto isDigit = [](unsigned char each) { return std::isdigit(each) != 0; };
  Words words(1);
  char last = ' ';
  for (const char each : file) {
    const bool isOfNumber = haveNumbers && isDigit(each);
    if (isLetter(each) && !isLetter(last)) words.emplace_back();
    if (isOfNumber && !isDigit(last)) words.back() += ' ';
    if (isLetter(each) || isOfNumber) words.back() += each;
    last = each;
  }
  return words;
}

// Letters, and what the names of all documents that the other revision lacks have in common: the plant, job or version
// they were made for. Where no more than half of all are new, these are rather of one kind, such as both posts of a
// gate.
std::set<std::string> ListWordsOfVersion(const Files& files, const Files& others, bool haveNumbers) {
  std::map<std::string, std::size_t> counts;
  std::size_t made = 0;
  for (const std::string& file : files) {
    const bool isMade = !others.contains(file);
    const Words words = ListWords(file, haveNumbers);
    for (const std::string& word : std::set(words.begin(), words.end())) counts[word] += isMade;
    made += isMade;
  }
  const bool areMost = made > 1 && 2 * made > files.size();
  std::set<std::string> ofVersion;
  for (const auto& [word, count] : counts)
    if (word.size() == 1 || (areMost && count == made)) ofVersion.insert(word);
  return ofVersion;
}

// Those that the other revision lacks, by their names as a whole, or without the words of their version. Not where
// there are several: "Part 1" and "Part 2" are numbered.
std::map<std::string, std::string> ListFamilies(const Files& files, const Files& others, bool haveNumbers,
                                                bool isWhole) {
  std::set<std::string> ofVersion;
  if (!isWhole) ofVersion = ListWordsOfVersion(files, others, haveNumbers);
  std::map<std::string, std::string> families;
  for (const std::string& file : files) {
    std::string family;
    for (const std::string& word : ListWords(file, haveNumbers))
      if (!ofVersion.contains(word)) family += word;
    if (const auto [found, isFirst] = families.emplace(family, file); !isFirst) found->second.clear();
  }
  std::erase_if(families, [&others](const auto& each) {
    return each.first.empty() || each.second.empty() || others.contains(each.second);
  });
  return families;
}

}  // namespace

void NameAlikeInAllVersions(Families& families) {
  const Files first = ListFiles(families.first), second = ListFiles(families.second);
  std::map<std::string, std::string> names;
  for (const bool haveNumbers : {true, false})
    for (const bool isWhole : {true, false}) {
      const std::map<std::string, std::string> next = ListFamilies(second, first, haveNumbers, isWhole);
      for (const auto& [family, file] : ListFamilies(first, second, haveNumbers, isWhole))
        if (const auto found = next.find(family); found != next.end()) names.emplace(file, found->second);
    }
  for (Member& each : families.first)
    if (const auto name = each.IsComponent() ? names.find(each.look->file) : names.end(); name != names.end())
      each.look->file = name->second;
}

}  // namespace revisions
