/*
 * Turns link names into octets and back, and into the place by which links to the same object are
 * brought together. The octets have no tags, only the order of the fields tells what they are, so
 * ReadText and WriteText must change together.
 */
#include "host/features/link_name.h"

#include <cstdlib>
#include <cstring>
#include <string_view>

namespace {

// Each text has its length in front, like those of a QORWOmxBinaryStream. A link writes and reads a name when it is
// made, which takes a fraction of the time like this.
void Put(std::string& octets, std::string_view text) {
  const int length = static_cast<int>(text.size());
  octets.append(reinterpret_cast<const char*>(&length), sizeof length).append(text);
}
// Cuts one text off the front. After Put of "F12" there are the octets of an int that says 3, then
// these three. False when fewer are left than the length says; text is unchanged then.
bool Take(std::string_view& octets, std::string& text) {
  int length = 0;
  if (octets.size() < sizeof length) return false;
  std::memcpy(&length, octets.data(), sizeof length);
  octets.remove_prefix(sizeof length);
  if (length < 0 || static_cast<std::size_t>(length) > octets.size()) return false;
  text = octets.substr(0, length);
  octets.remove_prefix(length);
  return true;
}

}  // namespace

bool QORLinkName::Read(const _SEQUENCE_octet& octets) {
  return ReadText({reinterpret_cast<const char*>(octets.GetBuffer()), static_cast<std::size_t>(octets.length())});
}

bool QORLinkName::ReadText(std::string_view left) {
  QORLinkName read;
  if (!Take(left, read.document) || !Take(left, read.storage) || !Take(left, read.type) || !Take(left, read.text) ||
      read.text.empty() || read.document.empty())
    return false;
  read.scheme = read.text[0];
  read.text.erase(0, 1);
  // Names in the short form end before this. Home and calling stay empty then, which IsAtHome
  // takes for at home.
  if (Take(left, read.home) && Take(left, read.calling)) Take(left, read.missedBy);
  for (std::string number, name; Take(left, number) && Take(left, name);) read.names[std::atoi(number.c_str())] = name;
  *this = std::move(read);
  return true;
}

_SEQUENCE_octet QORLinkName::Write() const {
  const std::string octets = WriteText();
  return {static_cast<int>(octets.size()), reinterpret_cast<const unsigned char*>(octets.data())};
}

std::string QORLinkName::WriteText() const {
  std::string octets;
  // With ints of four octets, seven lengths and the scheme take 29 of the 32. What missedBy and
  // names need comes on top.
  octets.reserve(document.size() + storage.size() + type.size() + text.size() + home.size() + calling.size() + 32);
  for (const std::string_view field : {document, storage, type}) Put(octets, field);
  Put(octets, scheme + text);
  if (!calling.empty()) {
    Put(octets, home);
    Put(octets, calling);
    Put(octets, missedBy);
    for (const auto& [number, name] : names) {
      Put(octets, std::to_string(number));
      Put(octets, name);
    }
  }
  return octets;
}

_SEQUENCE_octet QORLinkName::Renew(const _SEQUENCE_octet& before, const _SEQUENCE_octet& now) {
  QORLinkName old, renewed;
  if (before == now || !old.Read(before) || old.names.empty() || !renewed.Read(now) || old.home != renewed.home)
    return now;
  const std::size_t known = renewed.names.size();
  // Merge takes over only numbers that the new name lacks: 3 "a" now, with 3 "b" and 5 "c" before,
  // gives 3 "a" and 5 "c".
  renewed.names.merge(old.names);
  return renewed.names.size() == known ? now : renewed.Write();
}

std::string QORLinkName::GetPlace() const {
  std::string place;
  place.reserve(document.size() + text.size() + home.size() + calling.size() + 4);
  (place.append(document) += afterDocument) += scheme;
  place += text;
  // At home this is all, as "D", a line break and "F12", so names that come or go don't change the
  // place. Storage and type are in no place.
  if (IsAtHome()) return place;
  ((((place += afterDocument) += home) += missedBy.empty() ? afterDocument : '?') += missedBy) += calling;
  for (const auto& [number, name] : names) ((place += afterDocument) += std::to_string(number) + ' ') += name;
  return place;
}
