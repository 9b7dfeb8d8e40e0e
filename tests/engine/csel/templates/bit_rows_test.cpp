/*
 * Checks runs of bits in byte rows, where bit 0 is the highest bit of the first byte; expected
 * rows are written in full, so bits beside the run are checked too.
 */
#include "engine/csel/templates/glyph_rows.h"

#include <gtest/gtest.h>

#include <array>

namespace tevk {
namespace {

using Row = std::array<uint8_t, 4>;

TEST(BitRowsTest, CopiesBetweenUnlikePlaces) {
  const Row ink{0b00000011, 0b10000000, 0, 0};
  Row row{0b10000001, 0xFF, 0xFF, 0xFF};
  // Ink bits 6 to 8 are set and straddle two bytes; they land on bits 2 to 4 of one byte, whose
  // outer bits must survive.
  bits_copy(row.data(), 2, ink.data(), 6, 3);
  EXPECT_EQ(row, (Row{0b10111001, 0xFF, 0xFF, 0xFF}));

  bits_copy_row_padded(row.data(), ink.data(), 6, 10, 4);
  EXPECT_EQ(row, (Row{0b11100000, 0, 0, 0}));
}

TEST(BitRowsTest, ClearsOnlyTheRun) {
  Row row{0xFF, 0xFF, 0xFF, 0xFF};
  bits_clear_run(row.data(), 5, 13);
  EXPECT_EQ(row, (Row{0b11111000, 0, 0b00111111, 0xFF}));
  bits_clear_run(row.data(), 0, 0);
  EXPECT_EQ(row[0], 0b11111000);
  EXPECT_EQ(bits_count(row.data(), 4), 19);
}

TEST(BitRowsTest, FindsTheNextPixelUpToALimit) {
  const Row row{0b11100000, 0, 0b00000100, 0};
  struct {
    // A search that finds nothing gives the limit, not -1.
    int from, limit, set, clear;
  } cases[] = {
      {0, 32, 0, 3}, {3, 32, 21, 3}, {3, 20, 20, 3}, {21, 32, 21, 22}, {22, 32, 32, 22}, {32, 32, 32, 32},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(bits_next_set(row.data(), c.from, c.limit), c.set) << c.from;
    EXPECT_EQ(bits_next_clear(row.data(), c.from, c.limit), c.clear) << c.from;
  }
}

}  // namespace
}  // namespace tevk
