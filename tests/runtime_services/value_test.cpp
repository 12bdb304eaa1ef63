// Values survive a stream, and damaged bytes are refused: they come from files.
#include "host/runtime/value.h"

#include <gtest/gtest.h>

#include <climits>
#include <memory>

#include "host/runtime/error.h"

namespace {

template <class T>
CORBAAny Any(const T& value) {
  // The type of the argument becomes the type of the value, hence short{-2} and the cast of 65535
  // in Sample.
  CORBAAny any;
  any.Set(value);
  return any;
}

const unsigned char Octets[] = {0, 255, 7};

QOROmxKeyValueBlock Sample() {
  const CORBAAny inner[] = {Any(-3), CORBAAny(), Any(true)};
  QOROmxKeyValueBlock block;
  block.Put("bool", Any(true));
  block.Put("short", Any(short{-2}));
  block.Put("unsigned short", Any(static_cast<unsigned short>(65535)));
  block.Put("unsigned", Any(UINT_MAX));
  block.Put("double", Any(-0.1));
  // The length is given because of the zero inside, which would end the text otherwise. It is 4 in
  // UTF-16 units: one for U+2300, one for the zero and two for U+1D11E.
  block.Put("text", Any(QORUnicodeString(u"\u2300\0\U0001D11E", 4)));
  block.Put("octets", Any(_SEQUENCE_octet(3, Octets)));
  block.Put("list", Any(_SEQUENCE_CORBAAny(3, inner)));
  return block;
}

std::vector<unsigned char> BytesOf(const QOROmxKeyValueBlock& block) {
  QORWOmxBinaryStream stream;
  block.Write(stream);
  return {stream.GetBuffer(), stream.GetBuffer() + stream.GetLength()};
}

// Reads from memory of exactly that size, so that the sanitizer sees a byte read behind it.
HRESULT ReadExactly(QOROmxKeyValueBlock& block, const std::vector<unsigned char>& bytes, std::size_t length) {
  // A length of 0 gives an array without elements, of which the stream may not read even the first
  // byte.
  const auto copy = std::make_unique<unsigned char[]>(length);
  std::copy_n(bytes.begin(), length, copy.get());
  QORROmxBinaryStream stream(copy.get(), static_cast<int>(length));
  return block.Read(stream);
}

TEST(Values, AreReadAsTheTypeThatWasWritten) {
  const CORBAAny any = Any(5);
  int whole = 0;
  double real = 7;
  EXPECT_EQ(any.Get(whole), 1);
  EXPECT_EQ(whole, 5);
  // There is no conversion, not even from int to double, and a refused Get leaves its target
  // alone.
  EXPECT_EQ(any.Get(real), 0);
  EXPECT_EQ(real, 7);
  EXPECT_EQ(CORBAAny().Get(whole), 0);
  EXPECT_NE(any, Any(5.0));
}

TEST(Values, ComeBackFromAStream) {
  const QOROmxKeyValueBlock written = Sample();
  const std::vector<unsigned char> bytes = BytesOf(written);
  QOROmxKeyValueBlock read;
  // Read has to replace what the block held, not add to it.
  read.Put("former", Any(1));
  ASSERT_EQ(ReadExactly(read, bytes, bytes.size()), S_OK);
  EXPECT_TRUE(read == written);
}

TEST(Values, ShortDataAreRefusedAtEveryLength) {
  const std::vector<unsigned char> bytes = BytesOf(Sample());
  for (std::size_t length = 0; length < bytes.size(); ++length) {
    QOROmxKeyValueBlock read;
    read.Put("former", Any(1));
    EXPECT_EQ(ReadExactly(read, bytes, length), E_FAIL) << length;
    // A failure leaves the block empty: neither the former entry nor those read before the data
    // ended may remain.
    EXPECT_EQ(read.Count(), 0) << length;
  }
}

TEST(Values, NoDamagedByteIsReadPastTheEnd) {
  const std::vector<unsigned char> bytes = BytesOf(Sample());
  for (std::size_t i = 0; i < bytes.size(); ++i)
    for (const int value : {0x00, 0x7F, 0x80, 0xFF}) {
      std::vector<unsigned char> damaged = bytes;
      damaged[i] = static_cast<unsigned char>(value);
      QOROmxKeyValueBlock read;
      // A damaged byte may still give a valid value, for instance another octet, so success is
      // allowed here. After a failure the block must be empty.
      if (FAILED(ReadExactly(read, damaged, damaged.size()))) {
        EXPECT_EQ(read.Count(), 0);
      }
    }
}

TEST(Values, AStreamStaysDamaged) {
  QORWOmxBinaryStream written;
  written.Write(-1);  // as a length
  written.Write(5);
  QORROmxBinaryStream stream(written.GetBuffer(), written.GetLength());
  QORUnicodeString text = "kept";
  int number = 9;
  EXPECT_EQ(stream.Read(text), 0);
  // The 5 itself is intact, but the stream refuses it because the text before it failed.
  EXPECT_EQ(stream.Read(number), 0) << "what follows a damaged value has no known place";
  EXPECT_EQ(text, "kept");
  EXPECT_EQ(number, 9);

  QOROmxKeyValueBlock block;
  QORROmxBinaryStream again(written.GetBuffer(), written.GetLength());
  EXPECT_EQ(block.Read(again), E_FAIL) << "a negative count";
}

TEST(Values, EndlessNestingIsRefused) {
  CORBAAny any = Any(1);
  // Each turn puts the value into a list of one, so the 1 ends up under 100 lists. Sample, with a
  // single level, has to pass.
  for (int i = 0; i < 100; ++i) any = Any(_SEQUENCE_CORBAAny(1, &any));
  QORWOmxBinaryStream written;
  written.Write(any);
  QORROmxBinaryStream stream(written.GetBuffer(), written.GetLength());
  CORBAAny read;
  EXPECT_EQ(stream.Read(read), 0);
  // The target ends up without a value, not with the outer levels that could be read.
  EXPECT_EQ(read.GetType(), 0);
}

TEST(Sequences, RefusePositionsOutside) {
  _SEQUENCE_octet sequence(3, Octets);
  EXPECT_EQ(sequence[1], 255);
  EXPECT_THROW(sequence[3], QORErrorRange::ThrowSmartPtr);
  // Positions are signed, so one below zero has to be refused just as one behind the last.
  EXPECT_THROW(sequence[-1], QORErrorRange::ThrowSmartPtr);
}

}  // namespace
