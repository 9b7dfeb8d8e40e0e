/*
 * Encodes random pixels as rows of differences, lets PngRows undo them and compares each row with
 * the pixels. An encoded row is one byte for its way of foretelling, then the differences, and
 * kRoomBehind spare bytes follow the last row. Rows are taken in order, as most ways need the row
 * above.
 */
#include "host/image/formats/png_rows.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <random>
#include <span>

namespace tevk {
namespace {

/// As the format defines it.
int foretold(int way, int left, int above, int corner) {
  if (way == 0) return 0;
  if (way == 1) return left;
  if (way == 2) return above;
  if (way == 3) return (left + above) / 2;
  // The neighbour nearest to this sum wins, and ties go to left, then above. For left 10, above 20
  // and corner 15 the sum is 15, so corner is returned.
  const int sum = left + above - corner;
  const int to_left = std::abs(sum - left), to_above = std::abs(sum - above), to_corner = std::abs(sum - corner);
  if (to_left <= to_above && to_left <= to_corner) return left;
  return to_above <= to_corner ? above : corner;
}

TEST(PngRowsTest, RowsComeBackFromTheirDifferences) {
  constexpr int kWidth = 37, kHeight = 40, kWays = 5;
  for (const int colours : {1, 3, 4}) {
    const int size = kWidth * colours;
    std::mt19937 random(1);
    std::vector<uint8_t> pixels(size * kHeight), rows;
    // Three in four values are 250, so left + above often needs more than a byte.
    std::ranges::generate(pixels, [&] { return static_cast<uint8_t>(random() % 4 == 0 ? random() : 250); });
    for (int y = 0; y < kHeight; ++y) {
      // The ways follow as 0, 3, 1, 4, 2, and start again.
      rows.push_back(static_cast<uint8_t>(y * 3 % kWays));
      const auto at = [&](int row, int x) { return row < 0 || x < 0 ? 0 : pixels[row * size + x]; };
      for (int x = 0; x < size; ++x) {
        const int near = foretold(y * 3 % kWays, at(y, x - colours), at(y - 1, x), at(y - 1, x - colours));
        // The cast wraps: 3 - 250 is stored as 9.
        rows.push_back(static_cast<uint8_t>(at(y, x) - near));
      }
    }
    rows.resize(rows.size() + PngRows::kRoomBehind);
    PngRows restored(rows.data(), kWidth, colours);
    for (int y = 0; y < kHeight; ++y) {
      EXPECT_TRUE(std::ranges::equal(std::span(restored.next(), size), std::span(pixels).subspan(y * size, size)))
          << colours << " colours, row " << y;
    }
  }
}

TEST(PngRowsTest, AnUnknownWayIsDamage) {
  // The first byte is the way, and 5 is one past the last known one.
  const std::vector<uint8_t> row(1 + 5 + PngRows::kRoomBehind, 5);
  EXPECT_EQ(PngRows(row.data(), 5, 1).next(), nullptr);
}

}  // namespace
}  // namespace tevk
