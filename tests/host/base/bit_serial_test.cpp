/*
 * Checks a bit stream that writes to memory or a file and reads from an array or a file. What is
 * written with some widths must come back when read with the same widths in the same order, at any
 * bit offset. Reads past the end give zeros and are reported by short_read, and failures of files
 * show in the results of open, create and close.
 */
#include "host/base/bit_serial.h"

#include <gtest/gtest.h>

#include <cstdio>
#include <random>
#include <vector>

namespace tevk {
namespace {

TEST(BitSerialTest, PutsTheHighestBitFirst) {
  BIT_SERIAL out;
  out.create();
  out.write_bits(1, 1);
  out.write_bits(0xFFFFFF01u, 7);  // bits above the width don't count
  out.write_bits(0x1234, 16);
  out.write_bits(1, 2);
  // The first byte is the bit 1 followed by 0000001, which is 0x81. The last two bits, 01, are
  // filled up with zeros to 0x40.
  EXPECT_EQ(out.take_written(), (std::vector<uint8_t>{0x81, 0x12, 0x34, 0x40}));
}

TEST(BitSerialTest, ReadsBackNumbersOfEveryWidth) {
  struct Item {
    uint32_t value;
    int width;
  };
  std::mt19937 random(7);
  std::vector<Item> items;
  for (int i = 0; i < 50000; ++i) {
    const int width = static_cast<int>(random() % 33);
    // Widths run from 0 to 32. The mask is computed in 64 bits because shifting a 32-bit number by
    // 32 is undefined; width 0 gives mask 0 and so the value 0.
    items.push_back({static_cast<uint32_t>(random() & ((uint64_t{1} << width) - 1)), width});
  }
  const std::string path = testing::TempDir() + "bit_serial_test.bin";
  BIT_SERIAL file;
  ASSERT_TRUE(file.create(path));
  for (const Item& item : items) file.write_bits(item.value, item.width);
  ASSERT_TRUE(file.close());

  ASSERT_TRUE(file.open(path));
  // The open file stays readable on POSIX systems after its name is removed, and nothing is left
  // behind if a check below fails.
  std::remove(path.c_str());
  for (const Item& item : items) ASSERT_EQ(file.read_bits(item.width), item.value);
  EXPECT_TRUE(file.eof());
  // Reading exactly up to the end sets eof but is not a short read.
  EXPECT_FALSE(file.short_read());
}

TEST(BitSerialTest, BytesKeepTheirOrderAtAnyBit) {
  const double number = -1234.5678;
  const uint8_t codes[] = {0x1B, 0x03};  // five codes of two bits
  for (int offset : {0, 3}) {
    BIT_SERIAL out;
    out.create();
    out.write_bits(0, offset);
    out.write_bytes(&number, 64);
    // Sizes are counted in bits here, despite the name. Of the last, incomplete byte the low bits
    // are used: 0x03 contributes 11 and comes back as 0x03.
    out.write_bytes(codes, 10);
    out.write_bits(static_cast<uint32_t>(-5), 4);
    const std::vector<uint8_t> bytes = out.take_written();

    BIT_SERIAL in;
    in.open_array(bytes);
    in.skip_bytes(offset);
    double number_read = 0;
    in.read_bytes(&number_read, 64);
    EXPECT_EQ(number_read, number);
    uint8_t codes_read[2] = {};
    in.read_bytes(codes_read, 10);
    EXPECT_EQ(codes_read[0], codes[0]);
    EXPECT_EQ(codes_read[1], codes[1]);
    // The four bits 1011 have their highest bit set, so they are extended to -5 and not read as
    // 11.
    EXPECT_EQ(in.read_signed_bits(4), -5);
    EXPECT_FALSE(in.short_read());
  }
}

TEST(BitSerialTest, PastTheEndEverythingIsZeroAndReported) {
  const uint8_t bytes[] = {0xFF, 0xFF, 0xFF};
  for (int cut : {0, 1, 2}) {
    BIT_SERIAL in;
    in.open_array(bytes);
    EXPECT_EQ(in.read_bits(16), 0xFFFFu);
    EXPECT_FALSE(in.eof());
    uint32_t buffer = 77;
    if (cut == 0) buffer = in.read_bits(9);
    if (cut == 1) in.read_bytes(&buffer, 32);
    if (cut == 2) in.skip_bytes(std::size_t(-1));
    // After 16 bits just 8 are left. Asking for 9 as a number gives 0, not the part that exists;
    // read_bytes delivers the 0xFF and clears the other three bytes; skipping doesn't touch the
    // buffer.
    EXPECT_EQ(buffer, cut == 2 ? 77u : cut == 1 ? 0xFFu : 0u);
    EXPECT_TRUE(in.short_read());
    EXPECT_TRUE(in.eof());
    EXPECT_EQ(in.read_bits(1), 0u);
    EXPECT_TRUE(in.short_read());
  }
}

TEST(BitSerialTest, FilesThatCantBeOpenedOrWrittenAreReported) {
  BIT_SERIAL file;
  EXPECT_FALSE(file.open("/nowhere/at/all"));
  EXPECT_FALSE(file.create("/nowhere/at/all"));
  // On Linux this device can be opened but refuses all data. The one byte may wait in a buffer
  // until the end, so the failure is checked at close.
  ASSERT_TRUE(file.create("/dev/full"));
  file.write_bits(1, 8);
  EXPECT_FALSE(file.close());
}

TEST(BitSerialTest, WordsAreTheNumbersOf32BitsFromAnyPlace) {
  constexpr uint32_t kCount = 39;  // more than are read at once, and some left over
  for (const int start : {0, 3, 8, 13}) {
    BIT_SERIAL file;
    file.create();
    file.write_bits(0, start);
    // Writes two numbers more than one call reads. The first shows that read_words stops at the
    // right bit, and the second is all that the next call finds before it runs short.
    for (uint32_t i = 1; i <= kCount + 2; ++i) file.write_bits(i * 0x12345678, 32);
    const std::vector<uint8_t> bytes = file.take_written();
    file.open_array(bytes);
    file.read_bits(start);
    std::vector<uint32_t> words(kCount);
    file.read_words(words);
    for (uint32_t i = 0; i < kCount; ++i) EXPECT_EQ(words[i], (i + 1) * 0x12345678) << start;
    EXPECT_EQ(file.read_bits(32), (kCount + 1) * 0x12345678) << start;
    EXPECT_FALSE(file.short_read());
    file.read_words(words);
    EXPECT_EQ(words[0], (kCount + 2) * 0x12345678) << start;
    EXPECT_TRUE(file.short_read());
  }
}

}  // namespace
}  // namespace tevk
