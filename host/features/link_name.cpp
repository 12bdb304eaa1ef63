#include "host/features/link_name.h"

bool QORLinkName::Read(const _SEQUENCE_octet& octets) {
  QORROmxBinaryStream stream(octets.GetBuffer(), octets.length());
  QORLinkName read;
  _SEQUENCE_octet object;
  if (!stream.Read(read.document) || !stream.Read(read.storage) || !stream.Read(read.type) || !stream.Read(object) ||
      !object.length() || read.document.IsNull())
    return false;
  read.scheme = static_cast<char>(object[0]);
  read.text.assign(reinterpret_cast<const char*>(object.GetBuffer()) + 1, object.length() - 1);
  if (QORUnicodeString calling; stream.Read(read.home) && stream.Read(calling)) read.calling = calling.ConvertToChar();
  *this = std::move(read);
  return true;
}

_SEQUENCE_octet QORLinkName::Write() const {
  const std::string object = scheme + text;
  QORWOmxBinaryStream stream;
  stream.Write(document);
  stream.Write(storage);
  stream.Write(type);
  stream.Write(_SEQUENCE_octet(static_cast<int>(object.size()), reinterpret_cast<const unsigned char*>(object.data())));
  if (!calling.empty()) {
    stream.Write(home);
    stream.Write(QORUnicodeString(calling));
  }
  return {stream.GetLength(), stream.GetBuffer()};
}

std::string QORLinkName::GetPlace() const {
  std::string place = document.ConvertToChar() + (afterDocument + (scheme + text));
  if (!IsAtHome()) place += afterDocument + calling;
  return place;
}
