#include "host/runtime/text.h"

#include <gtest/gtest.h>

#include <climits>
#include <clocale>

namespace {

TEST(Text, ReadsBytesAsUTF8OrElseAsWindows1252) {
  const struct {
    std::string bytes;
    std::u16string text;
  } cases[] = {
      {"45\xC2\xB0", u"45\u00B0"},              // UTF-8
      {"45\xB0", u"45\u00B0"},                  // the degree sign of old files
      {"\x80 5", u"\u20AC 5"},                  // a character between 0x80 and 0x9F
      {"\xF0\x9D\x84\x9E", u"\U0001D11E"},      // beyond 16 bits
      {"\xC0\x80", u"\u00C0\u20AC"},            // an overlong form is no UTF-8
      {"\xED\xA0\x80", u"\u00ED\u00A0\u20AC"},  // nor is half a surrogate pair
      {"", u""},
  };
  for (const auto& each : cases) {
    const QORUnicodeString text = each.bytes;
    EXPECT_EQ(text.View(), each.text) << testing::PrintToString(each.bytes);
    EXPECT_EQ(QORUnicodeString(text.ConvertToChar()), text);
  }
  EXPECT_EQ(QORUnicodeString(static_cast<const char*>(nullptr)).IsNull(), 1);
  EXPECT_EQ(QORUnicodeString(u"45\u00B0\u20AC\u4E00").ToLatin1(), "45\xB0\x80?");
}

TEST(Text, IsCutAtCharacterBoundaries) {
  const QORUnicodeString text = "a\u00B0b";
  char buffer[4] = "...";
  int length = 2;
  EXPECT_EQ(text.ConvertToUTF8(buffer, &length), 1);
  EXPECT_EQ(length, 4);
  EXPECT_STREQ(buffer, "a..") << "no half character, and nothing behind the room";
  QORUnicodeString read;
  read.BuildFromUTF8("a\xC2", 2);
  EXPECT_EQ(read, "a");
}

TEST(Text, NumbersIgnoreTheProcessLocale) {
  const char* const former = std::setlocale(LC_NUMERIC, "de_DE.UTF-8");
  EXPECT_EQ(QORNumText("%.2f", 1234.5), "1234.50");
  EXPECT_EQ(QORUnicodeString::FromNum(7, "%03d"), "007");
  EXPECT_EQ(QORNumText("%s", 1.0), "") << "a format that would read memory";
  EXPECT_EQ(QORNumText("%.1f %.1f", 1.0), "");
  if (former) std::setlocale(LC_NUMERIC, "C");

  const struct {
    const char* text;
    int read;
    double value;
  } cases[] = {{"1.5", 1, 1.5}, {"  +1,5 mm", 1, 1.5}, {"-.5", 1, -.5}, {"1e3x", 1, 1000}, {"", 0, 9},
               {"x1", 0, 9},    {"1e999", 0, 9},       {"nan", 0, 9},   {"inf", 0, 9},     {"0x10", 1, 0}};
  for (const auto& each : cases) {
    double value = 9;
    EXPECT_EQ(QORUnicodeString(each.text).ConvertToNum(value), each.read) << each.text;
    EXPECT_EQ(value, each.value) << each.text;
  }
  int whole = 9;
  EXPECT_EQ(QORUnicodeString("2147483648").ConvertToNum(whole), 0);
  EXPECT_EQ(QORUnicodeString("-2147483648").ConvertToNum(whole), 1);
  EXPECT_EQ(whole, INT_MIN);
}

TEST(Text, SearchesAndEdits) {
  QORUnicodeString text = "one.two.two";
  EXPECT_EQ(text.SearchSubString("two", 5), 8);
  EXPECT_EQ(text.SearchSubString("two", 0, 1), 8);
  EXPECT_EQ(text.SearchSubString("two", 1, 1), 4);
  EXPECT_EQ(text.SearchSubString("six"), -1);
  EXPECT_EQ(text.ReplaceSubString("two", "2"), 0);
  EXPECT_EQ(text, "one.2.two");
  EXPECT_EQ(text.ReplaceSubString("six", "6"), 1);
  EXPECT_EQ(text.GetSubString(4, 100), "2.two");
  EXPECT_EQ(text.GetSubString(40), "");
  EXPECT_EQ(QORUnicodeString("\u00C4b").Compare("\u00E4B"), 1);
  EXPECT_EQ(QORUnicodeString("ab").Compare("abc"), 0);

  QORUnicodeString directory, file;
  QORSplitPath("C:\\std/iso.xml", directory, file);
  EXPECT_EQ(directory, "C:\\std");
  EXPECT_EQ(file, "iso.xml");
}

}  // namespace
